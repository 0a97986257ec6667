// The window that shows the symbols of a library, sixteen in a row. A click puts the number into the dialog that asked for it. The dialog
// keeps library and number in one text, "library@number", and shows them in two fields.

#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/groups.h"
#include "base/kit/symbol_libraries.h"
#include "drawings/attributes/enable_fields.h"
#include "drawings/properties/layout_attributes.h"
#include "drawings/selection/picture_tables.h"
#include "fundora/log.h"

namespace {

constexpr char window[] = "SelectSymbolArea", world[] = "symbol_world";
// The grid is square: with 16 cells of 32 from 10 on, high is 10 + 16 * 32 = 522. Drawing and
// clicking both count from these values, so a change here moves both together.
constexpr double low = 10, cell = 32;
constexpr int perRow = 16;
constexpr double high = low + perRow * cell;

// The name is kept between calls: gr_create_symbol_table_cb() sets it, and a later click finds its
// dialog by it.
std::string& symbolDialog() {
    static std::string name = "symbol_dial";
    return name;
}

std::string libraryOf(std::string_view value) { return std::string(value.substr(0, value.find('@'))); }

// The number is what atoi() reads behind the '@': "steel@12" gives 12, while "steel" and "steel@"
// give 0.
int numberOf(const std::string& value) {
    const size_t at = value.find('@');
    return at == value.npos ? 0 : std::atoi(value.c_str() + at + 1);
}

int gr_set_symbol_number(int number) {
    const diaCurrentDialogScope_c scope{symbolDialog().c_str()};
    const int32_t value = number;
    return scope && diaSetFieldValue("symbol_number", &value);
}

void gr_draw_symbol_table(const std::string& library) {
    if (!kit_dxg_setsymbollibrary(library)) return logPrintf(2, "Unable to load symbol library: %s\n", library.c_str());
    ziv_w_dsegworld();
    kit_dxs_beginsegment(1, 0, 0);
    kit_dxg_setcolor(155);
    kit_dxg_setlinetype(1);
    kit_dxg_setlinewidth(1);
    // Seventeen lines each way, at 10, 42 and so on up to 522; the steps are exact in a double, so
    // <= reaches the last one.
    for (double at = low; at <= high; at += cell) {
        kit_dxg_move(at, low);
        kit_dxg_line(at, high);
        kit_dxg_move(low, at);
        kit_dxg_line(high, at);
    }
    constexpr double size = 10;
    for (int number = 0; number < perRow * perRow; ++number) {
        // Numbers run from the top left to the right and then down, while y grows upwards. Number
        // 17 is in column 1 of row 1, with its middle at x = 10 + 1.5 * 32 = 58 and y = 522 - 1.5
        // * 32 = 474.
        const double x = low + (number % perRow + 0.5) * cell, y = high - (number / perRow + 0.5) * cell;
        if (dxg_existsymbol(number)) {
            kit_dxg_move(x, y);
            kit_dxg_symbol(number, x, y, 0, size, size, 0, 0);
        }
    }
    kit_dxs_endsegment();
    ziv_w_flush();
}

int gr_create_symbol_table_cb(const char* dialog) {
    // Null keeps the dialog of the last call; a longer name is cut to 127 characters.
    if (dialog) symbolDialog() = std::string_view(dialog).substr(0, 127);
    char value[256] = "";
    {
        const diaCurrentDialogScope_c scope{symbolDialog().c_str()};
        diaGetFieldValue("symbol_io", value);
    }
    const std::string library = libraryOf(value);
    kit_dxg_unsetsymbollibrary(library.c_str());  // its file may have changed
    for (int command = 0; command < 2; ++command) das_sendmessage("INTERRUPT");
    constexpr int notThere = 1;
    if (kit_calls::daw_getworkareastate(window) != notThere) daw_deleteworkarea(window);
    constexpr int place[] = {500, 200, 500, 500};
    constexpr double margin = 20, area[] = {low - margin, low - margin, high + margin, high + margin};
    kit_daw_createworkarea(window, nullptr, place, world, diaGetLabelText("albl_Symbols"));
    constexpr int paper = 150;
    kit_daw_displayworkarea(window, area);  // makes the world
    dxw_setworldbackground(kit_daw_getworldpointer(world), paper);
    // The symbol world is made current just for the drawing; the former one, if there was one, is
    // set again below.
    const std::string before = kit_daw_getcurrentworld() ? kit_daw_getcurrentworld() : "";
    kit_daw_setcurrentworld(world);
    constexpr int keepsArea = 2;
    daw_setworkarearesizetype(window, keepsArea);
    gr_draw_symbol_table(library);
    if (!before.empty()) kit_daw_setcurrentworld(before.c_str());
    return 0;
}

const void* gr_format_symbol_io_callback(const char*, const char*, int type, const char* value) {
    // Static, because the caller gets a pointer into it; the text holds until the next conversion
    // overwrites it.
    static std::string shown;
    if (!value) return nullptr;
    enum { TO_TEXT = 1, TO_VALUE, ACCEPT };
    switch (type) {
        case TO_TEXT:
            gr_set_symbol_number(numberOf(value));
            shown = libraryOf(value);
            return shown.c_str();
        case TO_VALUE: {
            int32_t number = 0;
            diaGetFieldValue("symbol_number", &number);
            shown = libraryOf(value) + '@' + std::to_string(number);
            return shown.c_str();
        }
        case ACCEPT: return value;
        default: std::printf("Illegal format value: %d\n", type); return nullptr;
    }
}

void joinNumber(int number) {  // of the current dialog, into the text that it keeps
    char value[256] = "";
    diaGetFieldValue("symbol_io", value);
    diaSetFieldValue("symbol_io", (libraryOf(value) + '@' + std::to_string(number)).c_str());
}

int gr_symbol_number_callback(const char* dialog, const char* field, const char* enable) {
    const diaCurrentDialogScope_c scope{dialog};
    gr_switch_on_enable_field(dialog, field, enable);
    int32_t number = 0;
    diaGetFieldValue("symbol_number", &number);
    joinNumber(number);
    return 0;
}

int gr_mldr_layout_cb(const char* dialog) {
    static std::string last;
    const diaCurrentDialogScope_c scope{dialog};
    char layout[256] = "";
    diaGetFieldValue("gr_mldr_layout", layout);
    // An unchanged layout ends here, which keeps the chosen sheet; a new one refills the list and
    // puts the sheet back to 0.
    if (last == layout) return 0;
    gr_layout_fill_sheets("gr_mldr_sheet", last = layout);
    const int32_t first = 0;
    diaSetFieldValue("gr_mldr_sheet", &first);
    return 0;
}

}  // namespace

DA_CALLBACK(gr_create_symbol_table_cb);
DA_CALLBACK(gr_format_symbol_io_callback);
DA_CALLBACK(gr_symbol_number_callback);
DA_CALLBACK(gr_mldr_layout_cb);

int gr_select_symbol_at(const char*, const char* workarea, double x, double y) {
    if (!workarea || std::string_view(workarea) != window) return 0;
    // A click in the window but beside the grid still returns 1, without choosing anything. The
    // right and bottom edges are excluded, as y = 10 would give row 16, one past the last.
    if (x < low || x >= high || y <= low || y > high) return 1;
    // At x = 60, y = 480 the row is int(42 / 32) = 1 and the column int(50 / 32) = 1, so the
    // number is 1 * 16 + 1 = 17.
    const int number = int((high - y) / cell) * perRow + int((x - low) / cell);
    gr_set_symbol_number(number);
    if (const diaCurrentDialogScope_c scope{symbolDialog().c_str()}) joinNumber(number);
    return 1;
}

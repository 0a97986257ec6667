// The window that shows the patterns of hatches. A click puts the pattern into the dialog that asked for it.

#include <algorithm>
#include <cmath>
#include <string>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/groups.h"
#include "drawings/properties/hatch_fields.h"
#include "drawings/selection/picture_tables.h"
#include "plana/drawings.h"

namespace {

constexpr char window[] = "SelectHatchArea", world[] = "hatch_world";
constexpr double low = 0, high = 520;
constexpr int builtIn = 4;  // without "None"

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

std::string askingDialog, menu;  // who gets the pattern

// The library's list is read anew at each call, so count, columns and cell size follow it when
// names are added.
int count() { return builtIn + int(plana().GetHatchNames().size()); }
// The smallest square that holds all patterns: 10 of them give ceil(3.16) = 4 columns, so a cell
// measures 520 / 4 = 130.
int perRow() { return int(std::ceil(std::sqrt(count()))); }
double cell() { return (high - low) / perRow(); }
// The index counts from 0 and must be below count(). Built-in patterns are numbered from 1 in the
// library, so index 3 asks for number 4 and index 4 takes the first of the listed names.
std::string nameAt(int index) {
    return index < builtIn ? plana().GetHatchName(index + 1) : plana().GetHatchNames()[size_t(index - builtIn)];
}

void outline(int index, int colour, int width) {
    // Rows run downwards from the upper edge. The integer division comes before the
    // multiplication: with 4 columns of 130, index 5 is in row 1, column 1, and its upper left
    // corner is (130, 390).
    const double x = low + index % perRow() * cell(), y = high - index / perRow() * cell();
    kit_dxg_setcolor(colour);
    kit_dxg_setlinetype(1);
    kit_dxg_setlinewidth(width);
    kit_dxg_move(x, y);
    kit_dxg_line(x + cell(), y);
    kit_dxg_line(x + cell(), y - cell());
    kit_dxg_line(x, y - cell());
    kit_dxg_line(x, y);
}

void draw() {  // all of them, and a frame around the one that the dialog shows
    char current[256] = "";
    {
        // The field is read with the asking dialog as the current one. If there is no such dialog,
        // the name stays empty.
        const diaCurrentDialogScope_c scope{askingDialog.c_str()};
        if (scope) diaGetFieldValue(menu.c_str(), current);
    }
    ziv_w_dsegworld();
    kit_dxs_beginsegment(1, 0, 0);
    constexpr int ink = 155, chosen = 154;
    for (int i = 0; i < count(); ++i) {
        const double margin = cell() / 12, x = low + i % perRow() * cell() + margin, y = high - i / perRow() * cell() - margin;
        const double side = cell() - 2 * margin;
        const Vector_c corners[4] = {{x, y - side, 0}, {x + side, y - side, 0}, {x + side, y, 0}, {x, y, 0}};
        if (i < builtIn)
            plana().DrawBuiltInHatch(i + 1, corners, ink);
        else
            plana().DrawHatchSample(i - builtIn, corners, ink, 0, 4, 4, 0.1);  // larger than on paper
        outline(i, ink, 1);
    }
    // A second pass, because neighbouring cells share their edges: in the first one the thin
    // outlines of later cells would cover the thick frame.
    for (int i = 0; i < count(); ++i)
        if (nameAt(i) == current) outline(i, chosen, 3);
    kit_dxs_endsegment();
    ziv_w_flush();
}

void drawInItsWorld() {
    // Copied into a string, since the name is needed again after the current world has been
    // changed.
    const std::string before = kit_daw_getcurrentworld() ? kit_daw_getcurrentworld() : "";
    kit_daw_setcurrentworld(world);
    draw();
    if (!before.empty()) kit_daw_setcurrentworld(before.c_str());
}

int grCreateHatchTableCB(const char* dialog, const char* button) {
    if (dialog) askingDialog = dialog;
    // The button may have a path in front: "a.butPartHatchSelect" gives the field
    // "a.PartHatchType". Without a dot, rfind returns npos, and adding 1 wraps to 0, so the whole
    // text is the name and the prefix is empty.
    const std::string_view field = button ? button : "", name = field.substr(field.rfind('.') + 1);
    menu = std::string(field.substr(0, field.rfind('.') + 1)) + (name == "butPartHatchSelect"      ? "PartHatchType"
                                                                 : name == "butSectionHatchSelect" ? "SectionHatchType"
                                                                                                   : "hatch_name");
    for (int command = 0; command < 2; ++command) das_sendmessage("INTERRUPT");
    constexpr int notThere = 1;
    if (kit_calls::daw_getworkareastate(window) != notThere) daw_deleteworkarea(window);
    constexpr int place[] = {400, 200, 600, 600};
    constexpr double margin = 10, area[] = {low - margin, low - margin, high + margin, high + margin};
    kit_daw_createworkarea(window, nullptr, place, world, diaGetLabelText("albl_Hatches"));
    kit_daw_displayworkarea(window, area);  // makes the world
    constexpr int paper = 150, keepsArea = 2;
    dxw_setworldbackground(kit_daw_getworldpointer(world), paper);
    daw_setworkarearesizetype(window, keepsArea);
    drawInItsWorld();
    return 1;
}

}  // namespace

DA_CALLBACK(grCreateHatchTableCB);

int gr_hatch_area_clicked(const char* workarea, double x, double y) {
    if (!workarea || std::string_view(workarea) != window) return 0;
    // The right and lower edges are left out because dividing there would give a row or column
    // equal to perRow(). The remaining range matches the cells that outline() draws.
    if (x < low || x >= high || y <= low || y > high) return 1;
    // The inverse of the layout in outline(): with 10 patterns a click at (200, 300) is in row
    // int(220 / 130) = 1 and column int(200 / 130) = 1, thus index 5.
    const int index = int((high - y) / cell()) * perRow() + int((x - low) / cell());
    // The last cells can be empty: 10 patterns leave 10 to 15 of the 16 without one. Such a click
    // is still used up.
    if (index >= count()) return 1;
    gr_hatch_choose(askingDialog, menu, nameAt(index));
    // Drawn again after the choice, because draw() asks the dialog which pattern gets the frame.
    drawInItsWorld();
    return 1;
}

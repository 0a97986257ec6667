/*
 * Leads from chosen lines of a report list back to the model. The reading functions share one text
 * view by reference and cut off its front what they have read, so calling them again walks along
 * the line until nothing more is found. qzListLinesSelected, the callback of the list, fetches the
 * chosen lines, adds the objects kept for their keys, has all of them selected and the places
 * marked, and then picks the popup menu that fits. The cancel callback takes back the display of
 * the node.
 */
#include "reports/content/report_selection.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <string>

#include "analysis/manager/model_display.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/report_display.h"
#include "base/options/opt_options.h"
#include "corpa/model/model.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/frame/status_bar.h"
#include "drawings/editor/popup_menus.h"
#include "fundora/process.h"
#include "geometry/geo_transformation.h"
#include "model/components/macro_commands.h"
#include "plana/drawings.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

bool isOn(const char* option) { return optOptions_c::Get().GetBool(option); }

// --- Reading: each step takes from the front of the text what it has read

void skipTo(std::string_view& text, size_t position) { text.remove_prefix(std::min(position, text.size())); }
// When there is nothing but blanks the search gives npos, which skipTo limits to the length: the
// text becomes empty and the reading ends by itself.
void skipBlanks(std::string_view& text) { skipTo(text, text.find_first_not_of(" \t")); }

// Which spelling stands first in the list doesn't matter, but which stands first in the text does.
// Without a marker the text is left as it was.
bool skipMarker(std::string_view& text, std::initializer_list<std::string_view> spellings) {  // the earliest of them
    size_t end = text.npos;
    for (const std::string_view marker : spellings)
        if (const size_t found = text.find(marker); found != text.npos) end = std::min(end, found + marker.size());
    if (end == text.npos) return false;
    skipTo(text, end);
    return true;
}

// Blanks are taken away even when the sign isn't there, so a caller that needs the text unchanged
// has to pass a copy.
bool take(std::string_view& text, char sign) {
    skipBlanks(text);
    if (!text.starts_with(sign)) return false;
    skipTo(text, 1);
    return true;
}

template <class Number>
bool takeNumber(std::string_view& text, Number& number) {
    skipBlanks(text);
    // from_chars accepts no leading blanks, hence the step before, and reads a decimal point in
    // any locale. A number too large for the type is an error too, and its digits stay in the
    // text.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc()) return false;
    skipTo(text, end - text.data());
    return true;
}

qzObjectReference_s ParseNextObjectReference(std::string_view& text) {  // identifier 0: no more
    // A GUID anywhere in the rest goes before numbers: in "ID: 5 GUID: x" the 5 is passed over.
    // Numbers behind the last GUID are still read by the following calls.
    if (skipMarker(text, {"Guid:", "guid:", "GUID:"})) {
        skipBlanks(text);
        const std::string guid(text.substr(0, text.find_first_of(" \t")));
        skipTo(text, guid.size());
        return {model::Model_i::Get()->GetObjectByGuid(guid)};
    }
    // With the option on no marker is looked for: the number has to stand at the front, after
    // blanks at most.
    if (!isOn("QZ_LIST_CONSIDER_ALL_NUMBERS_AS_IDS")) {
        if (!skipMarker(text, {"Id:", "id:", "ID:"})) return {};
        // Starts at a digit from 1 to 9, so leading zeros and other signs after the marker are
        // skipped.
        skipTo(text, text.find_first_of("123456789"));
    }
    qzObjectReference_s reference;
    if (!takeNumber(text, reference.id)) return {};
    // "123 (4)" gives id 123 and sub 4, and without a bracket sub stays 0. Reading from a copy
    // leaves the bracket in the text, where the next search for a marker passes over it.
    if (std::string_view rest = text; take(rest, '(')) takeNumber(rest, reference.sub);
    return reference;
}

std::optional<Vector_c> ParseNextPosition(std::string_view& text) {
    if (!skipMarker(text, {"Position:", "position:"})) return {};
    const size_t digit = text.find_first_of("0123456789.");
    // The search finds the first digit or point, so a minus directly before it has to be fetched
    // back: for "Position: -1.5, 2, 3" it finds the 1 and steps back by one. Without a digit the
    // text becomes empty and the next step fails.
    skipTo(text, digit != text.npos && digit > 0 && text[digit - 1] == '-' ? digit - 1 : digit);
    double x, y, z;
    // All three coordinates are needed; an incomplete place gives nothing, which also ends the
    // loop in qzPositionsOfLine.
    if (!takeNumber(text, x) || !take(text, ',') || !takeNumber(text, y) || !take(text, ',') || !takeNumber(text, z)) return {};
    return Vector_c{x, y, z};
}

// --- Showing

void DrawPositionMarker(const Vector_c& p) {  // a pyramid that stands on its tip
    // The corners lie 500 above the place and 200 to each side, so the tip points at it.
    const auto corner = [&](double x, double y) { return Vector_c{p.x + x, p.y + y, p.z + 500}; };
    const Vector_c c1 = corner(200, -200), c2 = corner(200, 200), c3 = corner(-200, -200), c4 = corner(-200, 200);
    geoTransformation_t system;
    // The coordinates are meant globally, so the current system is set aside while drawing and put
    // back afterwards.
    geo_get_current_transformation(system);
    geo_reset_transformation_to_global();
    macroDrawTemporaryGraphicsSized({p, c1, c2, p, c3, c4, p, c4, c1, c3, c2, c4}, 12, 0.4);
    geo_set_current_transformation(system);
}

int selectObjectsOf(const std::vector<std::string>& lines, const Ids_t& more) {
    int count = 0;
    selt_unselect_all();
    // An object without a select type is neither selected nor counted; one that is named twice
    // counts twice.
    for (const int id : more)
        if (const int type = sel_get_object_select_type(id)) {
            selt_select_object(SELT_ADD, id, 0, type);
            ++count;
        }
    for (const std::string& line : lines) {
        for (const auto& [id, sub] : qzObjectsOfLine(line))
            if (const int type = sel_get_object_select_type(id)) {
                selt_select_object(SELT_ADD, id, sub, type);
                ++count;
            }
        for (const Vector_c& position : qzPositionsOfLine(line)) DrawPositionMarker(position);
    }
    if (lines.size() == 1) analysisShowListNode(lines.front().c_str());
    if (isOn("QZ_LIST_ENABLE_FIT_WORKAREA")) {
        if (tools::getasynckeystate('F')) kit_das_startaction("FitWorkAreaByParts");
        if (tools::getasynckeystate('Z')) kit_das_startaction("ZoomSelected");
    }
    // Told once, after the whole selection is made, rather than for each object.
    sel_notify_listeners();
    diaSetSelectedCountStatus(0);
    return count;
}

int qz_list_cancel_cb() {
    analysisShowListNode(nullptr);
    return 0;
}

}  // namespace

std::vector<qzObjectReference_s> qzObjectsOfLine(std::string_view line) {
    std::vector<qzObjectReference_s> references;
    // The assignment inside the condition ends the loop at the first identifier 0, which is not
    // added.
    for (qzObjectReference_s next; (next = ParseNextObjectReference(line)).id;) references.push_back(next);
    return references;
}

std::vector<Vector_c> qzPositionsOfLine(std::string_view line) {
    std::vector<Vector_c> positions;
    while (const std::optional<Vector_c> next = ParseNextPosition(line)) positions.push_back(*next);
    return positions;
}

int qzListLinesSelected(const char* dialog, const char* list) {
    if (isOn("QZ_DISABLE_LIST_DIALOG_OBJECT_SELECTION") || !model::Model_i::Get()->IsModelOpen()) return 0;
    const int listObject = diaFindKitObject(diaFindDialogObject(dialog ? dialog : "qz_report"), list ? list : "list_list");
    // Cleared before anything is read, so the node of the previous choice disappears also when no
    // line is chosen now.
    analysisShowListNode(nullptr);
    const std::vector<int> keys = diaListGetSelectedItemVector("list_list");
    std::vector<std::string> lines;
    if (!keys.empty()) kit_dad_listitemstostrings("list_list", keys.data(), static_cast<int>(keys.size()), &lines);

    Ids_t more;
    for (const int key : keys) {
        const Ids_t own = qzObjectsOfListLine(dialog ? dialog : "qz_report", key);
        more.insert(more.end(), own.begin(), own.end());
    }
    // The order matters: the objects are selected in the drawing editor too, where just the menu
    // differs. With no line chosen selectObjectsOf isn't reached, and the selection in the model
    // stays as it is.
    const bool hasObjects =
        !lines.empty() && selectObjectsOf(lines, more) && drawings::Drawings_i::Get()->GetEditorMode() != drawings::EDITOR_DRAWING;
    kit_dao_setattributes(listObject, "POPUPMENU", hasObjects ? gr_get_model_popup_menu_name() : "mdl_popup");
    diaFlush();
    return 0;
}

DA_CALLBACK_AS(qz_list_list_cb, qzListLinesSelected);
DA_CALLBACK(qz_list_cancel_cb);

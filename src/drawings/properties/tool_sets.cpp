/*
 * Remembers what the record of an object dialog held when it was filled and when it was last
 * applied, so that Modify can give the selected objects only what the user has changed. The copies
 * sit in setsOfTools under the dialog's name. Filling a dialog makes an entry, applying it or
 * following its object renews the copies, and grForgetSetOfTool drops them. A grOnlyChanged_c
 * lives around Modify: it compares the fields first, sets the ticks in TickChanged, and at its end
 * restores the dialog and renews the copies.
 */
#include "drawings/properties/tool_sets.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <string>
#include <string_view>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/enter_key.h"
#include "base/kit/tool_fields.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/drawing_resources.h"
#include "drawings/properties/object_attributes.h"
#include "drawings/properties/shown_sets.h"
#include "drawings/properties/views/view_modification.h"
#include "drawings/selection/selection_info.h"
#include "plana/drawings.h"

namespace {

struct ToolSet_s {
    std::vector<char> shown, taken;  // as the fields were before the user's last changes, and as they were last applied or given
    std::vector<int> objects{};      // for which the dialog was opened: the first one is shown, and ticked is where they are alike
    bool isAhead = false;            // others got from it what these haven't all got
};
std::map<std::string, ToolSet_s, std::less<>> setsOfTools;  // by dialog

std::vector<char> setOf(const gr_attr_dialog_t& row) {
    const char* const begin = static_cast<const char*>(row.pCurrentAttributes);
    return {begin, begin + row.AttributesSize};
}

// A dimension set is followed by its members: set 5 with members 8 and 9 gives 5, 8, 9.
std::vector<int> selectedObjects() {
    std::vector<int> ids;
    for (const drSelected_s& item : grseSelectionInfo_c().Items()) {
        ids.push_back(item.id);
        if (item.type == GR_O_DIM_SET) std::ranges::copy(drawings::Drawings_i::Get()->GetMembers(item.id), std::back_inserter(ids));
    }
    return ids;
}

bool areAllIn(const std::vector<int>& ids, const std::vector<int>& others) {
    return std::ranges::all_of(ids, [&](int id) { return std::ranges::count(others, id) > 0; });
}

bool tickChanged(const gr_attr_dialog_t& row, const std::vector<char>& before, const std::vector<char>& edited, void* set) {
    return gr_tick_where_different(gr_get_dialog_layout_name(row.pDialogName), set, before.data(), edited.data());
}

void noteChanges(const gr_attr_dialog_t& row, ToolSet_s& tool) {  // what a dialog below this one has changed touches no field here
    // The ticks go into a scratch copy, as only the answer counts here. If a field went from A to
    // B, shown gets A. Once B is taken, a second call finds no change and leaves shown at A, so
    // the next Modify still passes on the change to B.
    std::vector<char> now = setOf(row);
    if (!tickChanged(row, tool.taken, setOf(row), now.data())) return;
    tool.shown = tool.taken;
    diaNoteTouchedField(row.pDialogName, "");
}

}  // namespace

void grNoteSetOfTool(const gr_attr_dialog_t& row) {
    grForgetShownSet(row);
    if (*row.pParentName || !gr_is_object_dialog(row)) return;
    const diaCurrentDialogScope_c scope{row.pDialogName};
    if (!scope) return;
    diaGetFieldValues();
    // The new entry also empties objects and clears isAhead.
    setsOfTools[row.pDialogName] = {setOf(row), setOf(row)};
    diaNoteShownObject(diaNextObject);
}

void grNoteSetOfObject(const gr_attr_dialog_t& row, int id) {
    if (!diaEnterModifies_c::IsMeant()) return grForgetSetOfTool(row);
    grNoteSetOfTool(row);
    const auto set = setsOfTools.find(std::string_view(row.pDialogName));
    if (set == setsOfTools.end()) return;
    // With 4, 7 and 9 selected and id 7 the list becomes 7, 4, 9, since the first place stands for
    // the shown object. An id outside the selection stands alone.
    std::vector<int>& objects = set->second.objects = selectedObjects();
    if (const auto shown = std::ranges::find(objects, id); shown != objects.end())
        std::iter_swap(shown, objects.begin());
    else
        objects = {id};
}

void grNoteAppliedSetOfTool(const gr_attr_dialog_t& row) {
    const auto tool = setsOfTools.find(std::string_view(row.pDialogName));
    if (tool == setsOfTools.end()) return;
    // Has to come before taken is overwritten, or there would be no difference left to find.
    noteChanges(row, tool->second);
    tool->second.taken = setOf(row);
    diaNoteTakenFields(row.pDialogName);
}

void grNoteFollowedSet(const gr_attr_dialog_t& row, const std::vector<char>& set) {
    if (const auto tool = setsOfTools.find(std::string_view(row.pDialogName)); tool != setsOfTools.end())
        tool->second.shown = tool->second.taken = set;
}

void grForgetSetOfTool(const gr_attr_dialog_t& row) {
    grForgetShownSet(row);
    setsOfTools.erase(row.pDialogName);
    diaNoteShownObject(row.pDialogName, 0, {});
}

grOnlyChanged_c::grOnlyChanged_c(const gr_attr_dialog_t& row) : row(row) {
    const auto tool = setsOfTools.find(std::string_view(row.pDialogName));
    if (tool == setsOfTools.end()) return;
    isOfTool = true;
    diaGetFieldValues();
    edited = setOf(row);
    noteChanges(row, tool->second);
    selected = selectedObjects();
    const std::vector<int>& objects = tool->second.objects;
    const bool isShownOne = !objects.empty() && std::ranges::count(selected, objects.front());
    // All ticks are meant only if the shown object is selected, the dialog isn't ahead of it, and
    // nothing else has joined the selection. Opened for 7 and 4, Modify on 7 alone uses all ticks,
    // on 4 alone only the changes.
    if (!isShownOne || tool->second.isAhead || !areAllIn(selected, objects)) untouched.emplace(selected);
}

void grOnlyChanged_c::TickChanged() {
    // Set even if there is nothing to tick, because the destructor takes a missing call for a
    // refusal.
    isGiven = true;
    if (untouched && *untouched) tickChanged(row, setsOfTools[row.pDialogName].shown, edited, row.pCurrentAttributes);
}

void grOnlyChanged_c::ShowObjectAgain() const {  // in place of what others have got from its dialog
    const auto found = setsOfTools.find(std::string_view(row.pDialogName));
    if (found == setsOfTools.end()) return;
    ToolSet_s& tool = found->second;
    // An empty objects list never sets isAhead, as areAllIn is true for it, so front() has an
    // element here.
    if (tool.isAhead && std::ranges::count(selected, tool.objects.front())) {
        grShowSetAgain(row);
        tool.isAhead = tool.objects.size() > 1;
    }
    tool.isAhead |= !areAllIn(tool.objects, selected);
}

grOnlyChanged_c::~grOnlyChanged_c() {
    if (isGiven) grNoteGivenSet(row);
    if (!isOfTool) return;
    const bool areOthersKept = untouched && *untouched;
    // The ticks come back with this reset, so it must precede reading the fields, and the question
    // above must precede it.
    untouched.reset();
    if (const diaCurrentDialogScope_c scope{row.pDialogName}) diaGetFieldValues();  // the record, too, has its ticks again
    if (!isGiven) return;                                                           // the user goes on with what was refused
    grNoteAppliedSetOfTool(row);
    ShowObjectAgain();
    if (areOthersKept) diaTellOfUntouched();
}

// The panels with the two filters of a view. Each holds the table of an object group, and saves its rules for the kinds of filters that are
// ticked.

#include <algorithm>
#include <string_view>
#include <utility>

#include "base/attributes/attribute_files.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/panels/dialog_panels.h"
#include "drawings/production/drawing_filters.h"
#include "drawings/properties/views/view_dialog.h"
#include "fenestra/commands.h"
#include "groups/dialogs/object_group.h"
#include "groups/dialogs/picked_values.h"
#include "groups/dialogs/rule_callbacks.h"
#include "groups/dialogs/saving_options.h"
#include "groups/object_group_files.h"
#include "plana/drawings.h"

namespace {

// One entry serves a panel for the whole process, while its group lives only from initialise to
// close. Outside that span group is null, which is why the table callbacks test it before they do
// anything.
struct FilterPanel_s {
    const char *content, *table;
    gratPartType_e partType;
    diaGroupFields_s fields;
    diaDrawingObjectGroup_ci* group = nullptr;  // ends with the dialog, not with the process: then the kit is gone
    // Set when the chosen value is one of the two pick entries, and cleared by whichever comes
    // first: the picked objects arriving or the panel being left.
    bool isPicking = false;

    int Type() const { return gratFilterTypeOfDrawingDialog("view_dial", partType); }
    const char* Extension() const { return gratFilterDialog(Type()).extension; }
};
// These values index the array below, so both must keep the same order.
enum Panel_e { OF_PARTS, OF_NEIGHBOURS };
FilterPanel_s panels[] = {
    {"PanelFilter", "RuleTable", GRAT_PART, {"diaDrawingViewObjectGroup", "gr_view_filter_get_menu"}},
    {"PanelNeighborPartFilter",
     "gr_vnpfilter_RuleTable",
     GRAT_NEIGHBOR_PART,
     {"diaDrawingViewNPObjectGroup", "gr_vnpfilter_get_menu", "gr_vnpfilter_save", "gr_vnpfilter_"}},
};

// Compares the text of the content, not the pointer. There is no test for a miss, so only panels
// whose content stands in the array may be passed.
FilterPanel_s& of(const grPanel_s& panel) {
    return *std::ranges::find(panels, std::string_view(panel.node.content), &FilterPanel_s::content);
}

// The group must exist before it can take commands. It is owned here until close, so a second run
// without a close between would lose the first one.
void initialise(grPanel_s& panel) {
    FilterPanel_s& filter = of(panel);
    const std::string rules = gratFilterTexts(filter.Type()).dialog;
    filter.group = new diaDrawingObjectGroup_ci(panel.owner, filter.fields.group, filter.table, true);
    filter.group->OnCommandValue("SetRuleTable", rules);
    bool isModelEdited = drawings::Drawings_i::Get()->GetEditorMode() == drawings::EDITOR_MODEL;
    filter.group->OnCommandData("SetModelEditMode", &isModelEdited);
    FillObjectGroupFileMenu(filter.fields, "standard");
    SetFilterSavingCheckBoxes(filter.fields);
}

void store(grPanel_s& panel) { gratShownFilter(of(panel).Type()); }

// The flag is cleared even if no command is running. A command is interrupted only if this panel
// began a pick and the name ends in the suffix; the null test must come before the string_view is
// built.
void leave(grPanel_s& panel) {
    const char* command = das_getcommandname();
    if (std::exchange(of(panel).isPicking, false) && command && std::string_view(command).ends_with("_from_subdialog"))
        das_sendmessage("INTERRUPT");
}

// The pointer is already null when the destructor runs, and closing a panel that was never
// initialised deletes null, which does nothing.
void close(grPanel_s& panel) { delete std::exchange(of(panel).group, nullptr); }

void load(grPanel_s& panel, const std::string& name) {
    const FilterPanel_s& filter = of(panel);
    bool isFound = false;
    const std::string rules = gratReadFilterText(name, filter.Extension(), filter.fields.group, isFound);
    // Leaves before the table is touched, so a missing file keeps the rules that are shown.
    if (!isFound) return ReportMissingObjectGroup(name);
    filter.group->OnCommandValue("SetRuleTable", rules);
    filter.group->OnCommand("RuleTableChanged");
    SetFilterSavingCheckBoxes(filter.fields);
    store(panel);
}

void save(grPanel_s& panel, const std::string& name) {
    const FilterPanel_s& filter = of(panel);
    if (!SaveObjectGroupOfPanel(filter.fields, name)) return;
    const diaCurrentDialogScope_c scope{panel.owner};
    const std::string file = SanitizeAttributeFileName(filter.Extension(), name);
    // The menu gets the sanitized name without its extension, not the typed one. Only the last dot
    // counts: "a.b.ext" gives "a.b", and a name with no dot stays whole.
    FillObjectGroupFileMenu(filter.fields, file.substr(0, file.rfind('.')));
}

// Registration happens as this variable is initialised. It reads the array, so it must stay below
// it.
[[maybe_unused]] const bool hasSteps =
    grAddPanelSteps({.initialise = initialise, .leave = leave, .close = close, .load = load, .save = save, .store = store},
                    {panels[0].content, panels[1].content});

// What the user does in the table ticks the panel
template <Panel_e panel, auto callback>
int inTable(const char* dialog, const char* field) {
    const int answer = panels[panel].group ? callback(panels[panel].fields.group) : 0;
    // Tested anew after the callback: should that have closed the dialog, nothing is ticked.
    if (panels[panel].group) SelectDialogPanel(dialog, field);
    return answer;
}

template <Panel_e panel>
int selectRow(const char*) {
    // Does not go through inTable, so selecting a row does not itself tick the panel.
    return panels[panel].group ? diaObjectGroupTableCB(panels[panel].fields.group) : 0;
}

template <Panel_e panel>
int chooseValue(const char* dialog, const char* field) {
    FilterPanel_s& filter = panels[panel];
    if (!filter.group) return 0;
    const diaCurrentDialogScope_c scope{dialog};
    const auto row = filter.group->Table().SelectedRow();
    // Set before the callback runs, since the pick may start inside it. With no row selected, or
    // an ordinary value, an earlier pick is forgotten.
    filter.isPicking = row && (row->value == diaPickFromModel || row->value == diaPickFromDrawing);
    return inTable<panel, diaObjectGroupSelectValuesCB>(dialog, field);
}

int deleteAllRows(const char* group) {
    diaWithObjectGroup(group, [](diaObjectGroup_ci& each) { return each.OnCommand("DeleteAll"); });
    return 0;
}

template <Panel_e panel>
int changeKinds(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    if (panels[panel].group) UpdateNoTypeSelectedWarning(panels[panel].fields);
    return 0;
}

}  // namespace

// The template arguments that contain a comma need their own parentheses, or the preprocessor
// would split them into two macro arguments.
#define FILTER_CALLBACKS(name, panel)                                                           \
    DA_CALLBACK_AS(name##AddCB, (inTable<panel, diaObjectGroupAddBCB>));                        \
    DA_CALLBACK_AS(name##DeleteCB, (inTable<panel, diaObjectGroupDeleteBCB>));                  \
    DA_CALLBACK_AS(name##DeleteAllCB, (inTable<panel, deleteAllRows>));                         \
    DA_CALLBACK_AS(name##MoveUpCB, (inTable<panel, diaObjectGroupMoveRowUpBCB>));               \
    DA_CALLBACK_AS(name##MoveDownCB, (inTable<panel, diaObjectGroupMoveRowDownBCB>));           \
    DA_CALLBACK_AS(name##TableCB, selectRow<panel>);                                            \
    DA_CALLBACK_AS(name##TableChangeCB, (inTable<panel, diaObjectGroupTableChangeCB>));         \
    DA_CALLBACK_AS(name##CategoryColumnCB, (inTable<panel, diaObjectGroupCategoryColumnCB>));   \
    DA_CALLBACK_AS(name##PropertyColumnCB, (inTable<panel, diaObjectGroupPropertyColumnCB>));   \
    DA_CALLBACK_AS(name##ConditionColumnCB, (inTable<panel, diaObjectGroupConditionColumnCB>)); \
    DA_CALLBACK_AS(name##SelectValuesCB, chooseValue<panel>)
FILTER_CALLBACKS(gratFilterPanel, OF_PARTS);
FILTER_CALLBACKS(gratPanelNeighborPartFilter, OF_NEIGHBOURS);
// Written out because its name lacks the prefix that the macro would paste.
DA_CALLBACK_AS(gratFilterSelectionChangedCB, changeKinds<OF_PARTS>);
DA_CALLBACK_AS(gratPanelNeighborPartFilterSelectionChangedCB, changeKinds<OF_NEIGHBOURS>);

int dia_view_set_values(std::span<const int> ids, std::span<const int> subIds) {
    for (FilterPanel_s& filter : panels) {
        // Taking the flag uses up the pick, so a later call does not overwrite the value again. If
        // no panel is waiting, the objects are ignored and the result is still 1.
        if (!std::exchange(filter.isPicking, false)) continue;
        diaWithObjectGroup(filter.fields.group, [&](diaObjectGroup_ci& group) {
            group.OnCommandValue("SetValueField", PickedObjectsText(ids, subIds));
            group.OnCommandValue("UpdateValueOptionmenu", group.GetName());
            return group.OnCommand("FillValueOptionMenu");
        });
    }
    return 1;
}

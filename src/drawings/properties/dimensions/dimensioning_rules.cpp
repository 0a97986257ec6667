/*
 * Turns the dimensioning rules of an attribute set, kept there as one text, into rows of a dialog
 * table and back, once for the views of an object and once for groups of parts. The display and
 * load hooks parse the text and fill the table; the apply and save hooks read the rows, format
 * them and write the text. In between, the callbacks change only the rows, so the text stays
 * behind until one of those hooks runs. Rows of the view table hold a rule as its index in the
 * library's list of rules, while the text holds its name.
 */
#include "drawings/properties/dimensions/dimensioning_rules.h"

#include <algorithm>
#include <string>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "dialogs/controls/column_options.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/attributes/rule_tables.h"
#include "drawings/attributes/view_table.h"
#include "drawings/panels/dialog_panels.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/dimensions/dimension_sets.h"
#include "drawings/properties/record_layouts.h"
#include "groups/object_group_files.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& library() { return *drawings::Drawings_i::Get(); }

using Names_t = std::vector<std::string>;
// Empty names are dropped, so that no blank option is offered and the first name can serve as a
// default.
Names_t filesWith(const char* extension) {
    Names_t names;
    diaListAttributeFiles(extension, false, "", names);
    std::erase(names, "");
    return names;
}

// The pointers borrow the characters of names, which must therefore stay alive and unchanged
// during the call. The same list is handed over for each of the three texts that an option has.
void offer(const char* dialog, const char* table, const char* column, const Names_t& names) {
    std::vector<const char*> texts;
    for (const std::string& name : names) texts.push_back(name.c_str());
    diaSetColumnOptionStrings(dialog, table, column, texts.data(), texts.data(), texts.data(), int(texts.size()));
}

// Size counts the closing null: a place of 8 takes 7 characters, while 8 are refused with a
// message and the place keeps its former text.
template <size_t Size>
void keep(char (&place)[Size], const std::string& rules) {  // half a rule would be read as another one
    rules.size() < Size ? void(grSetText(place, rules)) : msgShowMessageDialog("dialog_err", "dimensioning_rules_too_long");
}

// Views of an object: each rule names who dimensions, for which objects, and the settings that he works by
// --------------------------------------------------------------------

constexpr char viewTable[] = "table_RuleTable", generalRule[] = "albl_General";

struct grat_view_dimensioning_row_at_t {  // a row of the kit
    char filter[1024];
    // An index into registry(), as the options of col_RuleName give it. Anything that reads it
    // goes through ruleAt, which checks the range.
    int32_t rule;
    char parameter[1024];
};
using ViewRow_t = grat_view_dimensioning_row_at_t;

// The label is also a value: a row without a filter holds it in its cell, and takeViewRules
// compares the cell with it to write an empty filter. Showing and taking must therefore get the
// same label.
std::string GetLabelForNoFilter() {
    enum DrawingType_e { SINGLE_PART = 2, ASSEMBLY = 3, CAST_UNIT = 5, CAST_UNIT_ALONE = 6 };
    switch (gratGetViewPropertiesDrawingType()) {
        case SINGLE_PART: return diaGetLabelText("albl_Current_part");
        case ASSEMBLY:
        case CAST_UNIT:
        case CAST_UNIT_ALONE: return diaGetLabelText("albl_Current_assembly");
        default: return diaGetLabelText("albl_Current");
    }
}

const std::vector<drDimensioningRule_s>& registry() { return library().DimensioningRules().Rules(); }

// With three rules, 0 to 2 give a rule, while -1 and 3 give null. An index equal to the size is
// what a search by name yields when it finds nothing.
const drDimensioningRule_s* ruleAt(int index) {
    return index >= 0 && index < int(registry().size()) ? &registry()[size_t(index)] : nullptr;
}

// Those of the general rule: of the drawing's kind, or of every kind that has such views while no drawing tells it.
std::vector<const gr_attr_dialog_t*> settingsDialogs() {
    constexpr int none = 0, severalDrawings = 4;
    const int type = gratGetViewPropertiesDrawingType();
    std::vector<const gr_attr_dialog_t*> rows;
    // Type 3 asks for its own dialog alone; 0 and 4 ask for those of 2, 3 and 5, in that order. A
    // type without such a dialog adds nothing, so the result can be empty.
    for (const int one : type == none || type == severalDrawings ? std::vector{2, 3, 5} : std::vector{type})
        if (const char* dialog = gratGetDimensioningAttributesDialogName(one)) rows.push_back(FindAttributeDialog(dialog));
    // A dialog that isn't in the table of attribute dialogs comes back as null. Dropping it here
    // lets the callers use the rows unchecked.
    std::erase(rows, nullptr);
    return rows;
}

// The general rule ignores its own extension, since its settings may come from several dialogs.
// Their files are joined in the order of the dialogs and a name is taken once: "standard" in two
// of them is offered a single time.
Names_t parametersOf(const drDimensioningRule_s& rule) {
    if (rule.name != generalRule) return filesWith(rule.extension.c_str());
    Names_t names;
    for (const gr_attr_dialog_t* row : settingsDialogs())
        std::ranges::copy_if(filesWith(row->pFileExtension), std::back_inserter(names),
                             [&](const std::string& name) { return !std::ranges::count(names, name); });
    return names;
}

// Only the general rule can have a filter file. The label for no filter goes first, because
// keepOffered falls back on the first name.
Names_t filtersOf(const drDimensioningRule_s& rule) {
    Names_t names = rule.name == generalRule ? filesWith(".vf") : Names_t();
    names.insert(names.begin(), GetLabelForNoFilter());
    return names;
}

// A value that isn't offered becomes the first one that is: "b" among "a" and "c" turns into "a".
// With nothing on offer it becomes empty.
template <size_t Size>
void keepOffered(char (&value)[Size], const Names_t& names) {
    if (!std::ranges::count(names, std::string(value))) grSetText(value, names.empty() ? std::string() : names.front());
}

// The callers make the dialog current first, as the table calls here name just the table.
void refreshViewRules(const char* dialog) {  // what the cells offer depends on the selected row
    std::vector<const char*> labels;
    std::vector<int> values;
    for (const drDimensioningRule_s& rule : registry()) {
        labels.push_back(diaGetLabelText(rule.name == generalRule ? "albl_Generic" : rule.name.c_str()));
        // The values run 0, 1, 2 and so on in step with the registry, which is what makes a chosen
        // option usable as the index in the row.
        values.push_back(int(values.size()));
    }
    diaSetColumnOptionInts(dialog, viewTable, "col_RuleName", labels.data(), labels.data(), values.data(), int(labels.size()));
    auto selected = grat_selected_rule<ViewRow_t>(viewTable);
    const drDimensioningRule_s* rule = selected.key ? ruleAt(selected.row.rule) : nullptr;
    // With no row selected, or one whose index fits no rule, the options of the other two columns
    // stay as they were.
    if (!rule) return;
    const Names_t filters = filtersOf(*rule), parameters = parametersOf(*rule);
    offer(dialog, viewTable, "col_FilterName", filters);
    offer(dialog, viewTable, "col_RuleParameter", parameters);
    // After another rule is chosen, the cells still hold the filter and parameter of the former
    // one. They are corrected in the copy of the row, which is then written back under its key.
    keepOffered(selected.row.filter, filters);
    keepOffered(selected.row.parameter, parameters);
    diaTableSetRow(viewTable, selected.key, FNK_BY_KEY, &selected.row);
}

// The rule must be a registered one, as both callers make sure; otherwise the search ends at the
// end of the list and the index would lie one past the last rule.
void append(const grclaViewSetDimensioningRow_c& rule) {
    const auto found = std::ranges::find(registry(), rule.rule, &drDimensioningRule_s::name);
    ViewRow_t row{};
    grSetText(row.filter, rule.filter.empty() ? GetLabelForNoFilter() : rule.filter);
    row.rule = int32_t(found - registry().begin());
    grSetText(row.parameter, rule.parameter);
    diaTableInsertRowAt(viewTable, 0, &row);
}

// Rules of programs that are not installed here stay in the text, behind the others.
std::vector<grclaViewSetDimensioningRow_c> unknownRules(const std::string& text) {
    std::vector<grclaViewSetDimensioningRow_c> rules = library().ParseDimensioningRules(text);
    std::erase_if(rules, [](const auto& rule) { return std::ranges::count(registry(), rule.rule, &drDimensioningRule_s::name) != 0; });
    return rules;
}

// Returns the array itself rather than a pointer, so that keep can deduce its size. The row must
// be that of the view dimensioning dialog, because its attributes are cast to that type.
auto& rulesOf(gr_attr_dialog_t* row) { return static_cast<grat_view_dimensioning_at_t*>(row->pCurrentAttributes)->aDimensioningPlugins; }

int showViewRules(gr_attr_dialog_t* row) {
    const diaCurrentDialogScope_c scope{row->pDialogName};
    diaTableDeleteAllRows(viewTable);
    // Rules that aren't registered get no row, since a row can't name them. They remain in the
    // text, from where takeViewRules fetches them again.
    for (const auto& rule : library().ParseDimensioningRules(rulesOf(row)))
        if (std::ranges::count(registry(), rule.rule, &drDimensioningRule_s::name)) append(rule);
    refreshViewRules(row->pDialogName);
    grat_table_update_rule_buttons(0, 0);
    return 1;
}

int takeViewRules(gr_attr_dialog_t* row) {
    const diaCurrentDialogScope_c scope{row->pDialogName};
    // Stops before the text is touched: with no dialog to read rows from, the rules in the text
    // have to stay.
    if (!scope) return 0;
    std::vector<grclaViewSetDimensioningRow_c> rules;
    const std::string noFilter = GetLabelForNoFilter();
    // Back from index to name, and from the label to an empty filter. A row whose index fits no
    // rule is left out.
    for (const ViewRow_t& shown : grat_ordered_table_read_rows<ViewRow_t>(viewTable))
        if (const drDimensioningRule_s* rule = ruleAt(shown.rule))
            rules.push_back({shown.filter == noFilter ? "" : shown.filter, rule->name, shown.parameter});
    // This reads the old text and so must come before keep overwrites it. If A, X, B were stored
    // and X isn't registered, A, B, X is written.
    std::ranges::copy(unknownRules(rulesOf(row)), std::back_inserter(rules));
    const std::string text = library().FormatDimensioningRules(rules);
    keep(rulesOf(row), text);
    return 1;
}

// The constant is there for its initialiser, which registers the hooks while the program's statics
// are set up. Save takes the rows just as apply does, and load shows them just as display does.
const bool areViewsHooked =
    grAddDialogHooks({.pDisplayCB = showViewRules, .pApplyCB = takeViewRules, .pSaveCB = takeViewRules, .pLoadCB = showViewRules},
                     {"gr_view_dimensioning_attrib"});

// Callbacks
constexpr char viewEnable[] = "ViewDimensioning_en";
// Callbacks that add, delete, move or change a row end here; merely selecting one doesn't. The 0
// is their own return value.
int changed(const char* dialog, const char* enable) {
    gratSwitchEnableOnCB(dialog, viewTable, enable);
    return 0;
}

// The options of the filter and parameter columns belong to the selected row, so each new
// selection needs them filled again.
int gratDimensioningRuleSelectCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    refreshViewRules(dialog);
    grat_table_update_rule_buttons<ViewRow_t>(viewTable);
    return 0;
}

int gratUpdateDimensioningRuleOptionMenus(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    refreshViewRules(dialog);
    return changed(dialog, viewEnable);
}

int gratDimensioningRuleAddCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    const auto general = std::ranges::find(registry(), std::string(generalRule), &drDimensioningRule_s::name);
    // Without the general rule in the registry there is nothing to start a new row with, and the
    // table stays as it is.
    if (general == registry().end()) return 0;
    const Names_t parameters = parametersOf(*general);
    // The new row starts with no filter and with the first parameter on offer, or an empty one if
    // there are no files.
    append({"", generalRule, parameters.empty() ? std::string() : parameters.front()});
    refreshViewRules(dialog);
    grat_table_update_rule_buttons<ViewRow_t>(viewTable);
    return changed(dialog, viewEnable);
}

int gratDimensioningRuleDeleteCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    diaTableDeleteSelectedRows(viewTable);
    grat_table_update_rule_buttons(0, 0);
    return changed(dialog, viewEnable);
}

// A negative step moves up, a positive one down. A move that the table turns down doesn't count as
// a change.
int moveViewRule(const char* dialog, int by) {
    const diaCurrentDialogScope_c scope{dialog};
    return grat_table_move_selected_row<ViewRow_t>(viewTable, by) ? changed(dialog, viewEnable) : 0;
}

int gratDimensioningRuleMoveUpCB(const char* dialog) { return moveViewRule(dialog, -1); }
int gratDimensioningRuleMoveDownCB(const char* dialog) { return moveViewRule(dialog, 1); }

int gratDimensioningRuleEditCB(const char* dialog) {  // the settings that its parameter names
    grSelectedRule_s<ViewRow_t> selected;
    {
        // The scope ends with this block, before another dialog is filled below; the selection is
        // copied out because it is needed after that.
        const diaCurrentDialogScope_c scope{dialog};
        selected = grat_selected_rule<ViewRow_t>(viewTable);
    }
    const drDimensioningRule_s* rule = selected.key ? ruleAt(selected.row.rule) : nullptr;
    const std::vector<const gr_attr_dialog_t*> dialogs = settingsDialogs();
    // Settings dialogs exist for the general rule alone; for other rules the button does nothing.
    if (!rule || rule->name != generalRule || dialogs.empty()) return 0;
    const std::string file = *selected.row.parameter ? selected.row.parameter : "standard";
    const auto isIts = [&file](const gr_attr_dialog_t* row) { return std::ranges::count(filesWith(row->pFileExtension), file) != 0; };
    const auto its = std::ranges::find_if(dialogs, isIts);
    // Where several dialogs are possible, the first that has a file of this name is opened, such
    // as the assembly's when only that one has it. If none has it, the first dialog is used.
    const char* settings = (its == dialogs.end() ? dialogs.front() : *its)->pDialogName;
    // The dialog is filled first and the file loaded on top, so that the values of the file are
    // those left in it.
    gr_fill_attr_dialog(settings);
    LoadAttributeFileIntoDialog(settings, file.c_str());
    return 0;
}

constexpr da_field_t viewColumns[] = {DA_FIELD(ViewRow_t, "col_FilterName", filter), DA_FIELD(ViewRow_t, "col_RuleName", rule),
                                      DA_FIELD(ViewRow_t, "col_RuleParameter", parameter)};

// Groups of parts in general arrangement drawings
// ---------------------------------------------------------------------------------------------------------------------

constexpr char groupTable[] = "table_PartFilter";

struct gr_dim_object_group_rule_at_t {  // a row of the kit
    char group[32];
    int32_t creation, x, y;
    char tag[32];
};
using GroupRow_t = gr_dim_object_group_rule_at_t;

int showGroupRules(gr_attr_dialog_t* row) {
    const diaCurrentDialogScope_c scope{row->pDialogName};
    diaTableDeleteAllRows(groupTable);
    // Unlike the view rules, these refer to no registry, so every parsed rule gets a row.
    for (const drObjectGroupRule_s& rule :
         library().ParseObjectGroupRules(static_cast<gr_gdcd_at_t*>(row->pCurrentAttributes)->ObjectGroupDimensioningRules)) {
        // The values go in by position, so the order of the members in GroupRow_t matters here and
        // in grAddRowToObjectGroupDimRuleCB. The two texts start empty and are set afterwards.
        GroupRow_t shown{{}, rule.creation, rule.x, rule.y, {}};
        grSetText(shown.group, rule.group);
        grSetText(shown.tag, rule.tag);
        diaTableInsertRowAt(groupTable, 0, &shown);
    }
    offer(row->pDialogName, groupTable, "col_ObjectGroup", filesWith(".SObjGrp"));
    grat_table_update_rule_buttons(0, 0);
    return 1;
}

int takeGroupRules(gr_attr_dialog_t* row) {
    const diaCurrentDialogScope_c scope{row->pDialogName};
    if (!scope) return 0;
    std::vector<drObjectGroupRule_s> rules;
    for (const GroupRow_t& shown : grat_ordered_table_read_rows<GroupRow_t>(groupTable)) {
        std::string tag = shown.tag;
        // A tag "A,B" is thus stored as "A B" and comes back that way the next time it is shown.
        // Left in, the comma would shift the values behind it when the text is parsed.
        std::ranges::replace(tag, ',', ' ');  // which separates the values of the text
        rules.push_back({shown.group, shown.creation, shown.x, shown.y, tag});
    }
    auto& text = static_cast<gr_gdcd_at_t*>(row->pCurrentAttributes)->ObjectGroupDimensioningRules;
    const std::string all = library().FormatObjectGroupRules(rules);
    keep(text, all);
    return 1;
}

const bool areGroupsHooked = grAddDialogHooks(
    {.pDisplayCB = showGroupRules, .pApplyCB = takeGroupRules, .pSaveCB = takeGroupRules, .pLoadCB = showGroupRules}, {"gr_gdcd_attrib"});

int grGroupDimRuleSelectCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    grat_table_update_rule_buttons<GroupRow_t>(groupTable);
    return 0;
}

int grAddRowToObjectGroupDimRuleCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    // A new row takes its values from a default-constructed rule, so the defaults are kept in that
    // type alone; the tag starts empty.
    const drObjectGroupRule_s usual;
    GroupRow_t row{{}, usual.creation, usual.x, usual.y, {}};
    grSetText(row.group, usual.group);
    diaTableInsertRowAt(groupTable, 0, &row);
    offer(dialog, groupTable, "col_ObjectGroup", filesWith(".SObjGrp"));
    grat_table_update_rule_buttons<GroupRow_t>(groupTable);
    return 0;
}

int grDelRowFromObjGroupDimRuleCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    diaTableDeleteSelectedRows(groupTable);
    grat_table_update_rule_buttons(0, 0);
    return 0;
}

// The group callbacks return 0 without switching on an enable box, in contrast to those of the
// view table.
int grMoveSelectedRuleUpCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    grat_table_move_selected_row<GroupRow_t>(groupTable, -1);
    return 0;
}

int grMoveSelectedRuleDownCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    grat_table_move_selected_row<GroupRow_t>(groupTable, 1);
    return 0;
}

constexpr da_field_t groupColumns[] = {DA_FIELD(GroupRow_t, "col_ObjectGroup", group), DA_FIELD(GroupRow_t, "col_DimCreation", creation),
                                       DA_FIELD(GroupRow_t, "col_PosX", x), DA_FIELD(GroupRow_t, "col_PosY", y),
                                       DA_FIELD(GroupRow_t, "col_Tag", tag)};

}  // namespace

DA_RECORD(grat_view_dimensioning_row_at_t);
DA_RECORD(gr_dim_object_group_rule_at_t);
DA_CALLBACK(gratDimensioningRuleSelectCB);
DA_CALLBACK(gratUpdateDimensioningRuleOptionMenus);
DA_CALLBACK(gratDimensioningRuleAddCB);
DA_CALLBACK(gratDimensioningRuleDeleteCB);
DA_CALLBACK(gratDimensioningRuleEditCB);
DA_CALLBACK(gratDimensioningRuleMoveUpCB);
DA_CALLBACK(gratDimensioningRuleMoveDownCB);
// The panel has callback names of its own for the same functions. This works because they take the
// dialog from their argument and never assume which one it is.
DA_CALLBACK_AS(gratUpdateDimensioningPanelRuleOptionMenus, gratUpdateDimensioningRuleOptionMenus);
DA_CALLBACK_AS(gratDimensioningPanelRuleMoveUpCB, gratDimensioningRuleMoveUpCB);
DA_CALLBACK_AS(gratDimensioningPanelRuleMoveDownCB, gratDimensioningRuleMoveDownCB);
DA_CALLBACK_AS(gratDimensioningPanelRuleDeleteCB, gratDimensioningRuleDeleteCB);
DA_CALLBACK_AS(gratDimensioningPanelRuleAddCB, gratDimensioningRuleAddCB);
DA_CALLBACK_AS(gratDimensioningPanelRuleEditCB, gratDimensioningRuleEditCB);
DA_CALLBACK(grGroupDimRuleSelectCB);
DA_CALLBACK(grAddRowToObjectGroupDimRuleCB);
DA_CALLBACK(grDelRowFromObjGroupDimRuleCB);
DA_CALLBACK(grMoveSelectedRuleUpCB);
DA_CALLBACK(grMoveSelectedRuleDownCB);

// The arrays are local to this source, so others reach them through these functions. They live as
// long as the program, which keeps the spans valid.
std::span<const da_field_t> grat_view_rule_columns() { return viewColumns; }
std::span<const da_field_t> gr_group_rule_columns() { return groupColumns; }

/*
 * Lets the user browse options by category or search, edit them, and apply the edits together.
 * Callbacks turn clicks into commands for OnCommand, which fills the option table, describes the
 * selected option or takes over an edited row. Edits don't reach the option store at once:
 * Changes_c holds them, and the rows are built from it, so the table shows an option as it would
 * be after applying. Apply warns about options with wider effects, then writes edits, role resets
 * and restored values, in this order, and saves the user's settings. Cancelling drops what was
 * collected.
 */
#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/options/opt_defaults.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_scan.h"
#include "corpa/store/quiet.h"
#include "dialogs/controls/column_options.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_commands.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/options/appl_property.h"
#include "dialogs/options/option_records.h"
#include "dialogs/options/options_dialogs.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "shell/settings/option_listeners.h"

struct dia_environment_variable_group_t {
    char label[100], text[100];
};
// One option row. The option member keeps the plain name, because shown may carry a remark behind
// it and can't serve as a key.
struct dia_environment_variables_data_t {
    char option[260], shown[260], value[1024], level[64];
};

namespace {

using Group_t = dia_environment_variable_group_t;
using Row_t = dia_environment_variables_data_t;

constexpr char dialogName[] = "diaEnvironmentVariableDialog", groupTable[] = "tblEnvironmentVariableGroups",
               optionTable[] = "tblEnvironmentVariables", ofModel[] = "MODEL(SYSTEM)", ofRole[] = "SYSTEM(ROLE)";

// Ties table columns to members of the row structs. Members without a column, such as label and
// option, still travel with the row and come back when it is read.
constexpr da_field_t fields[] = {DA_FIELD(Group_t, "colEnvironmentVariableGroup", text),
                                 DA_FIELD(Row_t, "colEnvironmentVariable", shown),
                                 DA_FIELD(Row_t, "colValue", value),
                                 DA_FIELD(Row_t, "colLevel", level),
                                 {}};
DA_RECORD(dia_environment_variable_group_t);
DA_RECORD(dia_environment_variables_data_t);
DA_DIALOG(diaEnvironmentVariableDialog, fields);

// Outlives the dialog, and the registry carries it on to the next session. Table positions count
// from 1, hence the + 1 and - 1 where the two meet.
int lastGroup = -1;  // counted from 0

optOptions_c& options() { return optOptions_c::Get(); }

// Cuts text that is too long to N - 1 bytes and ends it with a zero, so a row is never overrun.
template <size_t N>
void put(char (&place)[N], const std::string& text) {
    std::snprintf(place, N, "%s", text.c_str());
}

bool isTrue(std::string_view text) { return DStringIsTrue(DString_c(std::string(text))); }

// Whole numbers also as 0x1F or o17.
bool isNumber(std::string_view text, optType_e type) {
    // from_chars takes neither leading blanks nor a plus sign, so both are removed first.
    text = tools::Trimmed(text);
    if (text.starts_with('+')) text.remove_prefix(1);
    const char* const end = text.data() + text.size();
    if (double number = 0; type == optDouble) {
        const auto read = std::from_chars(text.data(), end, number);
        return read.ec == std::errc() && read.ptr == end && std::isfinite(number);
    }
    // The prefix is skipped before parsing: 0x1F starts at 1F and gives 31, o17 starts at 17 and
    // gives 15. Text left over, as in 12a, or a number beyond int makes the answer false.
    const int base = text.starts_with("0x") ? 16 : text.starts_with('o') ? 8 : 10;
    int number = 0;
    const auto read = std::from_chars(text.data() + (base == 16 ? 2 : base == 8), end, number, base);
    return read.ec == std::errc() && read.ptr == end;
}

// Edits are collected here until they are applied.
class Changes_c {
public:
    struct Change_s {
        std::string option, value;
    };

    // An option has one entry at most: a second edit replaces the value and leaves its place in
    // the order.
    void Set(const std::string& option, const std::string& value) {
        const auto found = Find(option);
        found == changes.end() ? changes.push_back({option, value}) : void(found->value = value);
    }
    void Forget(const std::string& option) {
        if (const auto found = Find(option); found != changes.end()) changes.erase(found);
    }
    bool Has(const std::string& option) { return Find(option) != changes.end(); }
    std::string Value(const std::string& option);  // as it will be
    std::string Level(const std::string& option);
    std::string Warnings(bool& affectsNumbering) const;
    void Apply();

    std::set<std::string> roleResets;  // the model gives up its own value of what the role tells
    std::set<std::string> restored;    // and of system options

private:
    std::vector<Change_s>::iterator Find(const std::string& option) { return std::ranges::find(changes, option, &Change_s::option); }

    std::vector<Change_s> changes;  // in order of their first edit
};

// The first that applies wins: a collected edit, the role's value after a reset, the saved value
// after a restore, and otherwise what the option holds now.
std::string Changes_c::Value(const std::string& option) {
    if (const auto found = Find(option); found != changes.end()) return found->value;
    if (const auto role = options().GetRoleValue(option); role && roleResets.contains(option)) return role->text;
    if (const auto saved = options().GetSavedValue(option); saved && restored.contains(option)) return *saved;
    return options().GetString(option);
}

std::string Changes_c::Level(const std::string& option) {
    const auto own = options().GetOptionLevel(option);
    if (!own) return "";
    // Where a role has a value, a reset counts as system level and an edit as the option's own
    // level; without either, the level that comes with the role's value holds.
    if (const auto role = options().GetRoleValue(option))
        return optLevelName(roleResets.contains(option) ? optSystem : Has(option) ? *own : role->level, true);
    // A saved value is the system's, put aside when the model got its own. So a system option is
    // the model's if it is edited now, or if a saved value exists and isn't about to be restored.
    const bool isModels = Has(option) || (options().GetSavedValue(option) && !restored.contains(option));
    return *own == optSystem && isModels ? ofModel : optLevelName(*own, false);
}

std::string Changes_c::Warnings(bool& affectsNumbering) const {
    std::vector<std::string> changed;
    for (const Change_s& change : changes) changed.push_back(change.option);
    changed.insert(changed.end(), roleResets.begin(), roleResets.end());
    changed.insert(changed.end(), restored.begin(), restored.end());
    std::string message;
    // Gathers the changed options for which isMeant is true and puts their names, one to a line,
    // in place of the label's %s. Adds nothing and returns false when there are none, so the
    // message stays empty if no group applies.
    const auto add = [&](const char* label, bool (optOptions_c::*isMeant)(std::string_view) const) {
        std::string names;
        for (const std::string& option : changed)
            if ((options().*isMeant)(option)) names += (names.empty() ? "- " : "\n- ") + option;
        if (names.empty()) return false;
        std::string text = diaGetLabelText(label);
        if (const size_t place = text.find("%s"); place != text.npos) text.replace(place, 2, names);
        message += (message.empty() ? "" : "\n\n") + text;
        return true;
    };
    affectsNumbering = add("albl_EnvironmentVariablesWarning1", &optOptions_c::GetOptionFlag);
    add("albl_EnvironmentVariablesWarning2", &optOptions_c::IsScope2Option);
    add("albl_EnvironmentVariablesWarning3", &optOptions_c::IsScope3Option);
    return message;
}

void Changes_c::Apply() {
    // The model counts as changed only if something other than user options is involved. With
    // nothing collected it isn't marked, as all_of is true for an empty list.
    const auto isOfUser = [](const Change_s& change) { return options().GetOptionLevel(change.option) == optUser; };
    if (!std::ranges::all_of(changes, isOfUser) || !roleResets.empty() || !restored.empty())
        model::store::MarkUnsaved(model::store::Db(model::store::DB_MODEL));
    for (const auto& [option, value] : changes) {
        const auto type = options().GetOptionType(option);
        if (!type) continue;
        // Must come before the setters, which would otherwise have replaced the system's value
        // before it is put aside.
        options().SaveValue(option);  // of a system option: the model has its own from now on
        if (*type == optBool) options().SetBool(option, isTrue(value));
        if (*type == optInt) options().SetInt(option, DString_c(value).ToInt());
        if (*type == optDouble) options().SetDouble(option, DString_c(value).ToDouble());
        if (*type == optString) options().SetString(option, value);
    }
    // Resets and restores run after the edits, so an option left in both places would lose its
    // edit; EditOption keeps them apart.
    for (const std::string& option : roleResets) {
        options().RemoveRoleOverride(option);
        options().RefreshOption(option);
    }
    for (const std::string& option : restored) options().RestoreSavedValue(option);
    *this = {};
    applSaveUserSettings();
    applShowChangedOptions();
}

class diaEnvironmentVariables_ci : public diaCommonDialog_ci {
public:
    diaEnvironmentVariables_ci(const DString_c& name, const DString_c& definition);
    ~diaEnvironmentVariables_ci() override { diaSetRegistryInt("GUI", "AdvancedOptionsGroupId", "", lastGroup); }

    bool OnCommand(const DString_c& command) override;
    bool OnCommandValue(const DString_c& command, const DString_c&) override { return OnCommand(command); }
    bool Apply() override;

private:
    bool ListCategory();
    bool FindOptions();
    void Show(std::vector<std::string> names, const std::string& title);
    Row_t RowOf(const std::string& option);
    bool ChooseOption();
    bool EditOption();

    Changes_c changes;
    bool m_IsFound = false;  // the list shows what was searched for, not a category
};

diaEnvironmentVariables_ci::diaEnvironmentVariables_ci(const DString_c& name, const DString_c& definition)
    : diaCommonDialog_ci(name, definition) {
    DisplayDirect();
    diaGetRegistryInt("GUI", "AdvancedOptionsGroupId", "", &lastGroup);
    const std::vector<std::string> labels = options().GetCategoryLabels();
    for (const std::string& label : labels) {
        Group_t row;
        put(row.label, label);
        put(row.text, diaGetLabelText(label.c_str()));
        diaTableInsertRow(groupTable, 0, 0, &row);
    }
    // The remembered position may not fit the categories there are now; then the model view
    // category is taken, or the first one if that is missing.
    if (lastGroup < 0 || lastGroup >= std::ssize(labels)) {
        const auto usual = std::ranges::find(labels, "albl_category_Model_View");
        lastGroup = usual == labels.end() ? 0 : static_cast<int>(usual - labels.begin());
    }
    diaTableSelectRow(groupTable, 0, lastGroup + 1, 0, true);
    ListCategory();
}

bool diaEnvironmentVariables_ci::OnCommand(const DString_c& command) {
    if (command == "COMMAND_GROUP_TABLE_SELECTION_CHANGE") return ListCategory();
    if (command == "COMMAND_FIND_VARIABLES") return FindOptions();
    // The check box affects both kinds of list, so the one on show is built again: the search is
    // repeated or the category is listed anew.
    if (command == "COMMAND_OPTIONS_WITHOUT_EFFECT") return m_IsFound ? FindOptions() : ListCategory();
    if (command == "COMMAND_ENVIRONMENT_VARIABLE_TABLE_SELECTION_CHANGE") return ChooseOption();
    if (command == "COMMAND_ENVIRONMENT_VARIABLE_TABLE_EDIT") return EditOption();
    if (command == "COMMAND_OK" || command == "COMMAND_APPLY") return Apply();
    // Nothing has to be undone here, because edits that are still collected haven't reached the
    // option store.
    if (command == "COMMAND_CANCEL" || command == "COMMAND_CLOSE") changes = {};
    return true;
}

// --- The lists

template <class Row>
bool readSelected(const char* table, Row& row, int* position = nullptr) {
    // Asks for the first selected row of the whole table; both variables are handed over by
    // address to receive where it was found. The caller's position stays as it was when nothing is
    // selected.
    int key = FNK_ALL, first = 1;
    if (!diaTableGetSelectedRows(table, &key, &first, &row)) return false;
    if (position) *position = first;
    return true;
}

bool diaEnvironmentVariables_ci::ListCategory() {
    diaFieldSetString("FindString", "");
    diaFieldSetInt("AllCategoriesCheckButton", 0);
    Group_t group;
    int position = 0;
    if (!readSelected(groupTable, group, &position)) return true;
    lastGroup = position - 1;
    m_IsFound = false;
    Show(options().GetCategoryOptions(group.label).value_or(std::vector<std::string>()), group.text);
    return true;
}

bool diaEnvironmentVariables_ci::FindOptions() {
    Group_t group;
    // A selected category is needed even when all of them are searched.
    if (!readSelected(groupTable, group)) return true;
    std::string wanted;
    diaFieldGetString("FindString", wanted);
    const std::vector<std::string> groups =
        diaIsCheckBoxOn("AllCategoriesCheckButton") ? options().GetCategoryLabels() : std::vector<std::string>{group.label};
    std::vector<std::string> found;
    // The wanted text may stand anywhere in the name: view becomes *view*. Empty text becomes **
    // and so lists every option of the groups.
    for (const std::string& label : groups)
        for (const std::string& name : options().GetCategoryOptions(label).value_or(std::vector<std::string>()))
            if (tool_match_wildcard(('*' + wanted + '*').c_str(), name.c_str(), 1)) found.push_back(name);
    m_IsFound = true;
    Show(std::move(found), diaGetLabelText("albl_Options_found"));
    return true;
}

// What nothing in the program asks for is listed on request.
void diaEnvironmentVariables_ci::Show(std::vector<std::string> names, const std::string& title) {
    if (!diaIsCheckBoxOn("WithoutEffectCheckButton"))
        std::erase_if(names, [](const std::string& name) { return !diaHasOptionEffect(name); });
    std::ranges::sort(names);
    std::vector<Row_t> rows;
    for (const std::string& name : names) rows.push_back(RowOf(name));
    // The old rows go first, also when the new list is empty. ChooseOption then brings the
    // description and help in line with whatever is selected afterwards.
    diaTableDeleteAllRows(optionTable);
    if (!rows.empty()) diaTableInsertRows(optionTable, static_cast<int>(rows.size()), nullptr, sizeof(Row_t), rows.data());
    ChooseOption();
    m_Title = diaGetLabelText("albl_Advanced_options") + (" - " + title);
    UpdateFrameTitle();
}

// Undefined values show as an empty cell, and EditOption turns an empty cell back. Doubles count
// as undefined within 0.001: if that value is -1, then -1.0004 shows empty and -1.002 doesn't.
// Truth values are brought to the two texts that the column offers.
std::string shownText(const std::string& option, const std::string& value) {
    const auto noInt = options().GetUndefinedInt(option);
    const auto noDouble = options().GetUndefinedDouble(option);
    if ((noInt && DString_c(value).ToInt() == *noInt) || (noDouble && std::abs(DString_c(value).ToDouble() - *noDouble) < 0.001)) return "";
    if (options().GetOptionType(option) == optBool) return isTrue(value) ? "TRUE" : "FALSE";
    return value;
}

Row_t diaEnvironmentVariables_ci::RowOf(const std::string& option) {
    Row_t row;
    put(row.option, option);
    put(row.level, changes.Level(option));
    put(row.shown, diaHasOptionEffect(option) ? option : option + "  (" + diaGetLabelText("albl_no_effect_yet") + ')');
    put(row.value, shownText(option, changes.Value(option)));
    return row;
}

// --- One option

void setChoices(const char* column, const std::vector<std::string>& texts) {
    std::vector<const char*> choices;
    for (const std::string& text : texts) choices.push_back(text.c_str());
    diaSetColumnOptionStrings(dialogName, optionTable, column, choices.data(), choices.data(), choices.data(),
                              static_cast<int>(choices.size()));
}

bool diaEnvironmentVariables_ci::ChooseOption() {
    Row_t row;
    if (!readSelected(optionTable, row)) {
        diaFieldSetString("txtDescription", "");
        diaSetDialogHelpUrl(dialogName, "sys_app_environment_variables");
        return true;
    }
    const std::string option = row.option;
    setChoices("colValue",
               options().GetOptionType(option) == optBool ? std::vector<std::string>{"FALSE", "TRUE"} : std::vector<std::string>());
    // An option without a level fits neither case and gets no choices, like a user option with no
    // role value. A system option gets the choice between SYSTEM and the model even when a role
    // has a value for it.
    const auto level = options().GetOptionLevel(option);
    if (options().GetRoleValue(option) && level && *level != optSystem)
        setChoices("colLevel", {ofRole, optLevelName(*level, true)});
    else if (level == optSystem)
        setChoices("colLevel", {"SYSTEM", ofModel});
    else
        setChoices("colLevel", {});

    const std::string key = options().GetOptionDescription(option).value_or("");
    std::string description = diaGetLabelText(key.c_str());
    // A label that gives back its own key has no text; the help hint takes its place.
    if (description.empty() || description == key) description = diaGetLabelText("albl_Press_f1_for_help_");
    if (const std::string usual = shownText(option, optFirstValue(option).value_or("")); !usual.empty())
        description += tools::FormatText(diaGetLabelText("albl_Default_value_of_option"), usual.c_str());
    if (!diaHasOptionEffect(option)) description += ' ' + std::string(diaGetLabelText(("idle_" + option).c_str()));
    diaFieldSetString("txtDescription", description);
    diaSetDialogHelpUrl(dialogName, option.c_str());
    return true;
}

bool diaEnvironmentVariables_ci::EditOption() {
    Row_t row;
    int position = 0;
    if (!readSelected(optionTable, row, &position)) return false;
    const std::string option = row.option, level = row.level;
    const Row_t before = RowOf(option);
    std::string value = row.value;
    const optType_e type = options().GetOptionType(option).value_or(optString);
    if (tools::Trimmed(value).empty() && options().GetUndefinedInt(option)) value = "-1";
    if (tools::Trimmed(value).empty() && options().GetUndefinedDouble(option)) value = "-1.000";
    if ((type == optInt || type == optDouble) && !isNumber(value, type)) {
        msgShowMessage1Dialog("info", "option_takes_a_number", option, msgWarning);
        return false;
    }

    const auto role = options().GetRoleValue(option);
    const bool isSystem = options().GetOptionLevel(option) == optSystem;
    if (role && level == ofRole && before.level != std::string_view(ofRole)) {
        // Back to the role: the edit goes, and the model's own value is given up on apply.
        changes.Forget(option);
        changes.roleResets.insert(option);
    } else if (isSystem && level == "SYSTEM" && before.level == std::string_view(ofModel)) {
        changes.Forget(option);
        // Without a saved value the model had nothing of its own yet, and forgetting the edit is
        // enough.
        if (options().GetSavedValue(option)) changes.restored.insert(option);
    } else if (role || level != before.level || row.value != std::string_view(before.value)) {
        // An edit takes back an earlier reset or restore, which would otherwise run after it in
        // Changes_c::Apply and undo it.
        changes.roleResets.erase(option);
        changes.restored.erase(option);
        changes.Set(option, value);
        // Left out for role and system options, where even the same value is a change: the option
        // gets one of its own.
        if (!role && !isSystem && value == options().GetString(option)) changes.Forget(option);  // back at what it is
    }
    // Read again because an edit may change other columns too: a new value for a SYSTEM option
    // moves its level to MODEL(SYSTEM).
    row = RowOf(option);
    return diaTableSetRow(optionTable, 0, position, &row);
}

bool diaEnvironmentVariables_ci::Apply() {
    bool affectsNumbering = false;
    if (const std::string message = changes.Warnings(affectsNumbering); !message.empty()) {
        // Only a warning about numbering can be declined; the others have just an OK button. Any
        // answer but 1 keeps the edits for later.
        const char* const cancel = affectsNumbering ? diaGetLabelText("albl__Cancel") : nullptr;
        const std::string title = diaGetLabelText("albl_Environment_variable_advanced_options"), ok = diaGetLabelText("albl__OK");
        if (kit_dad_displayquestiondialog(title.c_str(), "main_frame", affectsNumbering ? "warning" : "win_message", message.c_str(),
                                          ok.c_str(), cancel, nullptr, nullptr, nullptr, nullptr) != 1)
            return false;  // the dialog stays open, with its edits
    }
    changes.Apply();
    return true;
}

// --- Callbacks

int diaEnvironmentVariablesFindVariablesPCB(const char* dialog) {
    diaSend(dialog, "COMMAND_FIND_VARIABLES");
    return 0;
}

int diaDumpOptionsBCB() {
    const std::string path = tool_create_full_filename(sysSystemDirectories_c::GetModelDirectory(), "options.txt");
    if (!options().DumpToFile(true, true, true, path, true)) msgShowMessage1Dialog("dialog_err", "options_not_written", path, msgWarning);
    return 0;
}

}  // namespace

bool diaDisplayEnvironmentVariablesDialog() { return diaShowDialogByName(dialogName); }

DIA_FACTORY(diaEnvironmentVariables_ci);
// These callbacks just send a command, which OnCommand tells apart by its text, so the texts in
// both places must agree.
DA_CALLBACK_AS(diaEnvironmentVariablesGroupSelectionChangedCB, diaSends<"COMMAND_GROUP_TABLE_SELECTION_CHANGE">);
DA_CALLBACK_AS(diaEnvironmentVariablesFindVariablesCB, diaSends<"COMMAND_FIND_VARIABLES">);
DA_CALLBACK(diaEnvironmentVariablesFindVariablesPCB);
DA_CALLBACK_AS(diaEnvironmentVariablesWithoutEffectCB, diaSends<"COMMAND_OPTIONS_WITHOUT_EFFECT">);
DA_CALLBACK_AS(diaEnvironmentVariableSelectionChangedCB, diaSends<"COMMAND_ENVIRONMENT_VARIABLE_TABLE_SELECTION_CHANGE">);
DA_CALLBACK_AS(diaEnvironmentVariableValueACB, diaSends<"COMMAND_ENVIRONMENT_VARIABLE_TABLE_ACTIVATION">);
DA_CALLBACK_AS(diaEnvironmentVariableValueECB, diaSends<"COMMAND_ENVIRONMENT_VARIABLE_TABLE_EDIT">);
DA_CALLBACK_AS(diaEnvironmentVariableColumnValueCB, diaSends<"COMMAND_ENVIRONMENT_VARIABLE_TABLE_COLUMN_VALUE">);
DA_CALLBACK(diaDumpOptionsBCB);

// The rules by which analysis models join parts that pass selection filters.

#include <algorithm>

#include "analysis/attributes/model_attributes_dialog.h"
#include "analysis/dialogs/column_options.h"
#include "analysis/dialogs/model_rules.h"
#include "analysis/manager/analysis_commands.h"
#include "analysis/manager/model_manager.h"
#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/tool_fields.h"
#include "base/kit/touched_fields.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/tools/unit_settings.h"
#include "calvix/analysis.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/text.h"
#include "groups/object_group_files.h"

namespace {

constexpr char dialog_[] = "analysis_model_rules_dialog", priorityTable[] = "PriorityTable", connectivityTable[] = "ConnectivityTable";

// The one instance is shared: Display gets it, and adGetModelRulesDialogRecord hands it out. Its
// members are described twice, by DA_FIELD here and by GR_FIELD in adModelRulesLayout, so a change
// of a member has to reach both lists.
struct dia_analysis_model_rules_dialog_t {
    char get_menu[81], saveas_file[81];
} record;
// One row of the priority table as the table calls read and write it. In the whole numbers -1
// stands for not set, in the distance 0.
struct adPriorityRuleRow_t {
    char group[80];
    int priority, keepaxis;
    double mergedistance;
    int exactconnectivity;
};
struct adConnectivityRuleRow_t {
    char group1[80], group2[80];
    int status;
    double magneticdistance;
    int linkage1, linkage2;
};
DA_RECORD(dia_analysis_model_rules_dialog_t);
DA_RECORD(adPriorityRuleRow_t);
DA_RECORD(adConnectivityRuleRow_t);
// Ties each column name to a member of the row records. The names differ in places: "Linkage" is
// linkage1 and "OtherPartLinkage" is linkage2.
constexpr da_field_t fields[] = {DA_FIELD(dia_analysis_model_rules_dialog_t, "get_menu", get_menu),
                                 DA_FIELD(dia_analysis_model_rules_dialog_t, "saveas_file", saveas_file),
                                 DA_FIELD(adConnectivityRuleRow_t, "Group1", group1),
                                 DA_FIELD(adConnectivityRuleRow_t, "Group2", group2),
                                 DA_FIELD(adConnectivityRuleRow_t, "ConnectionStatus", status),
                                 DA_FIELD(adConnectivityRuleRow_t, "MagneticDistance", magneticdistance),
                                 DA_FIELD(adConnectivityRuleRow_t, "Linkage", linkage1),
                                 DA_FIELD(adConnectivityRuleRow_t, "OtherPartLinkage", linkage2),
                                 DA_FIELD(adPriorityRuleRow_t, "Group", group),
                                 DA_FIELD(adPriorityRuleRow_t, "Priority", priority),
                                 DA_FIELD(adPriorityRuleRow_t, "KeepAxis", keepaxis),
                                 DA_FIELD(adPriorityRuleRow_t, "MergeDistance", mergedistance),
                                 DA_FIELD(adPriorityRuleRow_t, "ExactConnectivity", exactconnectivity),
                                 {}};
DA_DIALOG(analysis_model_rules_dialog, fields);

// Set when the user goes off to the filter dialog, and cleared by the next command of either
// table, which then fills the group options once.
bool areGroupsStale = false;

std::string undefined() { return diaGetLabelText("albl_ad_rule_undefined"); }
// A row has no group yet if its name is empty or is the label for undefined, which depends on the
// label text at the time of the call.
bool isGroup(const char* name) { return *name && name != undefined(); }

template <class Row>
std::vector<Row> readRows(const char* table) {
    std::vector<Row> rows;
    // Rows count from 1, so the next one to read is the number already read plus one. With two
    // rows, 1 and 2 are read and the failing read of 3 ends the loop; an empty table gives an
    // empty vector.
    for (Row row; diaTableGetRowAt(table, static_cast<int>(rows.size()) + 1, &row);) rows.push_back(row);
    return rows;
}

template <class Row>
void setRows(const char* table, const std::vector<Row>& rows) {
    // The old rows go first, so an empty vector leaves an empty table.
    diaTableDeleteAllRows(table);
    for (const Row& row : rows) diaTableInsertRow(table, 0, 0, &row);
}

// Adds the rules of the tables to the caller's lists, which the callers pass in empty. The order
// of the rows is kept and has a meaning: where several rules match, test reports the last one as
// the one that counts.
void getRules(adPriorityRules_t& priorities, adConnectivityRules_t& connectivity) {
    for (const auto& row : readRows<adPriorityRuleRow_t>(priorityTable)) {
        if (!isGroup(row.group)) continue;
        adPriorityRule_t& rule = priorities.emplace_back();
        tools::CopyUtf8(rule.group, row.group);
        rule.priority = row.priority;
        rule.keepaxis = row.keepaxis;
        rule.mergedistance = row.mergedistance;
        rule.exactconnectivity = row.exactconnectivity;
    }
    for (const auto& row : readRows<adConnectivityRuleRow_t>(connectivityTable)) {
        // A pair needs both of its groups. A half-filled row is skipped here, so it is neither
        // stored, saved nor tested, but it stays in the table.
        if (!isGroup(row.group1) || !isGroup(row.group2)) continue;
        adConnectivityRule_t& rule = connectivity.emplace_back();
        tools::CopyUtf8(rule.group1, row.group1);
        tools::CopyUtf8(rule.group2, row.group2);
        rule.status = row.status;
        rule.magneticdistance = row.magneticdistance;
        rule.linkage1 = row.linkage1;
        rule.linkage2 = row.linkage2;
    }
}

// The way back from getRules: both lists are turned into rows and replace everything that the
// tables held, unconfirmed edits included.
void setRules(const adPriorityRules_t& priorities, const adConnectivityRules_t& connectivity) {
    std::vector<adPriorityRuleRow_t> first;
    for (const adPriorityRule_t& rule : priorities) {
        adPriorityRuleRow_t& row = first.emplace_back();
        tools::CopyUtf8(row.group, rule.group);
        row.priority = rule.priority;
        row.keepaxis = rule.keepaxis;
        row.mergedistance = rule.mergedistance;
        row.exactconnectivity = rule.exactconnectivity;
    }
    setRows(priorityTable, first);
    std::vector<adConnectivityRuleRow_t> second;
    for (const adConnectivityRule_t& rule : connectivity) {
        adConnectivityRuleRow_t& row = second.emplace_back();
        tools::CopyUtf8(row.group1, rule.group1);
        tools::CopyUtf8(row.group2, rule.group2);
        row.status = rule.status;
        row.magneticdistance = rule.magneticdistance;
        row.linkage1 = rule.linkage1;
        row.linkage2 = rule.linkage2;
    }
    setRows(connectivityTable, second);
}

void fillGroups() {
    std::vector<std::string> names;
    diaListAttributeFiles(".SObjGrp", true, nullptr, names);
    diaListAttributeFiles(".ObjGroup", true, "----------------", names);
    diaListAttributeFiles(".msf", false, "-----------------", names);
    // The first option joins an empty value to the label for undefined; isGroup refuses either
    // form. The three group columns share this list.
    std::vector<std::pair<std::string, std::string>> options{{"", undefined()}};
    for (const std::string& name : names) options.emplace_back(name, name);
    adSetColumnOptions(dialog_, priorityTable, "Group", options);
    for (const char* column : {"Group1", "Group2"}) adSetColumnOptions(dialog_, connectivityTable, column, options);
}

// Has to run after whatever may change the rows or their selection, so the constructor and
// OnCommand both end their work on the tables with it.
void updateButtons() {
    diaSetFieldAttributeFlag("RemovePrio", diaFieldSensitive, !diaListGetSelectedItemVector(priorityTable).empty());
    diaSetFieldAttributeFlag("RemovePartConn", diaFieldSensitive, !diaListGetSelectedItemVector(connectivityTable).empty());
}

template <class Row>
void move(const char* table, int by) {
    // Swaps the contents of two neighbouring rows and lets the selection follow. It needs exactly
    // one selected row, since a swap has no clear meaning for several.
    std::vector<int> keys, positions;
    diaTableGetSelection(table, keys, positions);
    if (positions.size() != 1) return;
    const int from = positions.front(), to = from + by;
    Row one, other;
    // Row 3 moved by -1 changes places with row 2. Row 1 would go to 0, which the first test
    // stops; below the last row, reading the target fails. Both rows are read before either is
    // written, so a refused move changes nothing.
    if (to < 1 || !diaTableGetRowAt(table, from, &one) || !diaTableGetRowAt(table, to, &other)) return;
    diaTableSetRow(table, 0, from, &other);
    diaTableSetRow(table, 0, to, &one);
    diaTableSelectRow(table, 0, from, 0, false);
    diaTableSelectRow(table, 0, to, 0, true);
}

// What the rules say of the selected parts, as a list
void test(bool isConnectivity) {
    const Ids_t parts = analysisCollectSelectedParts();
    // The indexes parts[0] and parts[1] further down rely on this count.
    if (parts.size() != (isConnectivity ? 2u : 1u))
        return msgShowInfo("info", isConnectivity ? "ad_select_two_parts" : "ad_select_one_part");
    // The rules are tried on a new model of its own, with what the tables show now. Unconfirmed
    // edits are thus tested, and the current model keeps its rules.
    const std::unique_ptr<analysis::AnalysisModel_i> model = analysis::Analysis_i::Get()->NewModel();
    adPriorityRules_t priorities;
    adConnectivityRules_t connectivity;
    getRules(priorities, connectivity);
    model->SetConnectivityRules(adRulesForLibrary(connectivity));
    model->SetPriorityRules(adPrioritiesForLibrary(priorities));

    std::vector<std::string> lines;
    const auto text = [](const char* label) { return std::string(diaGetLabelText(label)); };
    const std::string ruler(53, '-');
    for (const int part : parts) lines.push_back("Id: " + std::to_string(part));
    lines.insert(lines.end(), {"", text("albl_ad_matching_filters_"), ruler});
    std::vector<std::string> filters;
    if (isConnectivity) {
        for (const auto& [one, other] : model->GetMatchingFilters(parts[0], parts[1])) filters.push_back(one + " - " + other);
    } else {
        for (const PriorityRule_s& rule : model->GetMatchingPriorities(parts[0])) filters.push_back(rule.group);
    }
    // The last match gets the arrow, as it is the one that counts: of three filters, two are
    // indented and the third is marked. Without a match there is no line.
    for (size_t i = 0; i < filters.size(); ++i) lines.push_back((i + 1 < filters.size() ? "    " : ">>> ") + filters[i]);
    lines.insert(lines.end(), {"", "", text("albl_ad_rule_results_"), ruler});
    // Leaves out a distance of 0 or less, since 0 is what a row has when none was entered.
    const auto distance = [&](const char* label, double value) {
        constexpr int length = 10;
        if (value > 0) lines.push_back(text(label) + "  " + untFormatUnitValue(length, value, 1) + ' ' + untGetUnitLabel(length));
    };
    if (isConnectivity) {
        // The position in this array is the linkage number. Position 0 has no text and -1 is not
        // set, so only 1 to 5 give a line; 2, for example, gives the plain rigid link.
        constexpr const char* linkages[] = {"",
                                            "albl_ad_link_merge",
                                            "albl_ad_link_rigidlink",
                                            "albl_ad_link_rigidlink_pin1",
                                            "albl_ad_link_rigidlink_pin2",
                                            "albl_ad_link_rigidlink_bothpin"};
        if (model->IsConnectionDisabled(parts[0], parts[1]))
            lines.push_back(text("albl_ad_connection_status") + "  " + text("albl_Disabled"));
        // Starting from zeros means that a value which the call does not fill in adds no line to
        // the report.
        double magnetic = 0;
        int linkage[2] = {};
        model->GetConnectionProperties(parts[0], parts[1], magnetic, linkage[0], linkage[1]);
        distance("albl_ad_magnetic_distance", magnetic);
        for (const size_t i : {0u, 1u})
            if (linkage[i] > 0 && linkage[i] < std::ssize(linkages))
                lines.push_back(text(i ? "albl_ad_linkage2" : "albl_ad_linkage1") + "  " + text(linkages[linkage[i]]));
    } else if (const auto rules = model->GetMatchingPriorities(parts[0]); !rules.empty()) {
        // Only the last matching rule is reported. Where it has -1 the line is missing, and no
        // earlier match fills the gap.
        const PriorityRule_s& rule = rules.back();
        if (rule.priority >= 0) lines.push_back(text("albl_Priority") + "  " + std::to_string(rule.priority));
        if (rule.keepAxis >= 0) lines.push_back(text("albl_Keep_axis_position") + "  " + text(rule.keepAxis ? "albl_Yes" : "albl_No"));
        distance("albl_Merge_distance", rule.mergeDistance);
        if (rule.exactConnectivity >= 0)
            lines.push_back(text("albl_Exact_connectivity") + "  " + text(rule.exactConnectivity ? "albl_Yes" : "albl_No"));
    }

    constexpr char report[] = "dia_ad_rule_test_report", list[] = "list_list";
    // The buttons are switched on just for showing the report, and off again so that the setting
    // does not carry over to dialogs shown later.
    diaSetMinMaxButtons(1);
    diaShowKitDialog(report, "qz_list", nullptr);
    diaSetMinMaxButtons(0);
    diaSetFrameTitle(report, diaGetLabelText("albl_ad_rule_test"));
    // The list calls below name no dialog, so the report has to be the current one until the
    // function ends.
    const diaCurrentDialogScope_c scope{report};
    kit_dad_listclearitems(list);
    for (const std::string& line : lines) {
        // The call takes an array of strings, here one of length 1. The pointer belongs to the
        // line and is good for this round of the loop only.
        const char* const shown = line.c_str();
        kit_dad_listinsertitems(list, &shown, nullptr, 1, 0);
    }
}

// The callback is told the name of a dialog, so those of others are passed over, as are a null
// name and a result of 0. The work itself is left to OnCommandValue, which the command reaches
// through the dialog manager.
void onLoadAll(const char* dialog, const char* set, int result) {
    if (result && dialog && std::string_view(dialog) == dialog_) diaGetDialogManager()->SendCommandValue(dialog_, "LoadFromFile", set);
}

void onSaveAll(const char* dialog, const char* set, int result, int) {
    if (result && dialog && std::string_view(dialog) == dialog_) diaGetDialogManager()->SendCommandValue(dialog_, "SaveToFile", set);
}

// The dialog itself. Its tables are the working copy of the rules: Load fills them from the stored
// rules or a model, the commands edit them, and Store hands them on at OK or Apply.
class diaAnalysisModelRules_ci : public diaCommonDialog_ci {
public:
    diaAnalysisModelRules_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        if (!Display(&record)) return;
        FillAttributeFileOptionMenu("get_menu", ".adrules");
        fillGroups();
        // Load also covers what GetFromObject turns down, such as stored rules that wait for a
        // model or a dialog for a new model.
        if (!GetAndNote(analysisGetCurrentModelId())) Load();
        updateButtons();
        diaRegisterLoadAllCallback(onLoadAll);
        diaRegisterSaveAllCallback(onSaveAll);
    }
    ~diaAnalysisModelRules_ci() override {
        diaUnregisterLoadAllCallback(onLoadAll);
        diaUnregisterSaveAllCallback(onSaveAll);
    }
    bool GetFromObject(const int* model) override {  // also after each change, such as an undo
        // Refuses whenever the tables show something other than the rules of the current model;
        // loading then would replace confirmed rules that are still waiting, or those meant for a
        // new model.
        const bool isShown =
            *model && *model == analysisGetCurrentModelId() && !adRulesStored() && !diaIsDialogDisplayed(std::string(analysisNewDialog));
        if (isShown) Load();
        return isShown;
    }
    bool OnCommand(const DString_c& command) override;
    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        adPriorityRules_t priorities;
        adConnectivityRules_t connectivity;
        // The file is read into fresh lists first, so the tables keep their rows if reading fails.
        if (command == "LoadFromFile" && adReadModelRulesFile(std::string(value), priorities, connectivity)) {
            setRules(priorities, connectivity);
        } else if (command == "SaveToFile") {
            // Saves what the tables show, confirmed or not, less the rows without groups.
            getRules(priorities, connectivity);
            adAppendModelRules(std::string(value), priorities, connectivity);
        }
        return false;
    }

private:
    // The last confirmed ones that no model has taken yet, else those of the model whose properties are shown
    void Load() {
        if (adRulesStored()) return setRules(adGetStoredPriorityRules(), adGetStoredConnectivityRules());
        // Must live until the end of the function, as the pointer below may be to this model.
        // While the dialog for a new model is open, the rules that NewModel starts with are shown
        // in place of those of the current one.
        const std::unique_ptr<analysis::AnalysisModel_i> fresh = analysis::Analysis_i::Get()->NewModel();
        analysis::AnalysisModel_i* const model =
            diaIsDialogDisplayed(std::string(analysisNewDialog)) ? fresh.get() : analysisGetCurrentModel();
        if (model) setRules(adPrioritiesFromLibrary(model->GetPriorityRules()), adRulesFromLibrary(model->GetConnectivityRules()));
    }
    // A dialog of an analysis model that is open gives them to its model; else the active one gets them at once.
    bool Store() {
        adPriorityRules_t priorities;
        adConnectivityRules_t connectivity;
        getRules(priorities, connectivity);
        // Stored in every case, before it is known who takes them. On the early return they stay
        // stored, and Load finds them there when the dialog is next opened.
        adStoreRules(priorities, connectivity);
        analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
        if (!model || diaIsDialogDisplayed(std::string(analysisNewDialog)) || diaIsDialogDisplayed(std::string(analysisEditDialog)))
            return true;
        const diaModifyRuns_c runs{dialog_};
        model->SetPriorityRules(adPrioritiesForLibrary(priorities));
        model->SetConnectivityRules(adRulesForLibrary(connectivity));
        // The current model has them now, so they no longer wait. This comes before the commit
        // because GetFromObject also runs after changes and refuses while rules are stored.
        adSetRulesStored(false);
        model->Commit();
        model->Update();
        models().CommitChanges();
        diaNoteTakenFields(dialog_);
        return true;
    }
};

// OK and Apply leave at once with the answer of Store. The other commands known here go on to
// updateButtons, and unknown ones go to the base class.
bool diaAnalysisModelRules_ci::OnCommand(const DString_c& command) {
    const std::string text(command);
    const auto is = [&](const char* name) { return text == name; };
    if (is("COMMAND_OK") || is("COMMAND_APPLY")) return Store();
    if (is("AddPrio")) {
        // The -1 and 0 mean not set, the values that test leaves out of its report. Until a group
        // is chosen, getRules skips the row.
        adPriorityRuleRow_t row{"", -1, -1, 0, -1};
        tools::CopyUtf8(row.group, undefined());
        diaTableInsertRow(priorityTable, 0, 0, &row);
    } else if (is("AddPartConn")) {
        adConnectivityRuleRow_t row{"", "", -1, 0, -1, -1};
        tools::CopyUtf8(row.group1, undefined());
        tools::CopyUtf8(row.group2, undefined());
        diaTableInsertRow(connectivityTable, 0, 0, &row);
    } else if (is("RemovePrio")) {
        diaTableDeleteSelectedRows(priorityTable);
    } else if (is("RemovePartConn")) {
        diaTableDeleteSelectedRows(connectivityTable);
    } else if (is("MoveUpPrio") || is("MoveDownPrio")) {
        move<adPriorityRuleRow_t>(priorityTable, is("MoveUpPrio") ? -1 : 1);
    } else if (is("MoveUpPartConn") || is("MoveDownPartConn")) {
        move<adConnectivityRuleRow_t>(connectivityTable, is("MoveUpPartConn") ? -1 : 1);
    } else if (is("TestProperties") || is("TestConnectivity")) {
        test(is("TestConnectivity"));
    } else if (is("SelectFilters")) {
        areGroupsStale = true;  // the user may make new ones there
        diaShowDialogByName("diaSelectObjectGroup");
    } else if (is(priorityTable) || is(connectivityTable)) {
        // The exchange clears the flag as it reads it, so the files are listed again once after a
        // visit to the filter dialog and not at each click in a table.
        if (std::exchange(areGroupsStale, false)) fillGroups();
    } else {
        return diaCommonDialog_ci::OnCommand(command);
    }
    updateButtons();
    return true;
}

int diaAnalysisModelRulesDisplayDialog() { return diaShowDialogByName(dialog_); }

int onCommand(const char* dialog, const char*, const char* command) {
    diaSendCommandToDialog(dialog, command, nullptr);
    return 1;
}

}  // namespace

DIA_FACTORY(diaAnalysisModelRules_ci);
DA_CALLBACK(diaAnalysisModelRulesDisplayDialog);
DA_CALLBACK_AS(diaAnalysisModelRulesCB, onCommand);
DA_CALLBACK_AS(diaAnalysisModelRulesSCB, onCommand);

void* adGetModelRulesDialogRecord() { return &record; }

gr_resource_t adModelRulesLayout() {
    using Record_t = dia_analysis_model_rules_dialog_t;
    // Static, so that the array outlives the call for a result that refers to it.
    static constexpr gr_resource_field_t layout[] = {GR_FIELD(Record_t, get_menu), GR_FIELD(Record_t, saveas_file)};
    return {"dia_analysis_model_rules_dialog_t", layout};
}

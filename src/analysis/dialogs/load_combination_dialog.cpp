/*
 * Lets the user build a load combination for the current analysis model. The load modelling code
 * of the model decides which types the menu offers, and load groups move between a table of
 * available ones and a table of those in the combination. Rows in both tables carry the id of
 * their load group, which links them to the model. The fields are exchanged with one file-level
 * record, so callbacks read them before they use it. Applying checks the rows, makes a combination
 * from them and proposes the next name.
 */
#include "analysis/dialogs/load_combination_dialog.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "analysis/dialogs/combination_generation.h"
#include "analysis/dialogs/load_combinations.h"
#include "analysis/loads/combination_factors.h"
#include "analysis/loads/load_groups.h"
#include "analysis/loads/load_types.h"
#include "analysis/manager/model_manager.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "calvix/analysis.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/questions/error_dialogs.h"
#include "fundora/text.h"

namespace {

constexpr const char *dialogName = "dia_load_combination", *groupsTable = "loadgroups", *casesTable = "loadcases";

struct dia_load_combination_t {
    int type = 1;  // place in the menu
    char name[81] = "";
} record;
struct dia_load_combination_table0_t {  // load groups that can still be added
    char name[128], type[128], direction[4];
};
struct dia_load_combination_table_t {  // those of the combination
    char sign[2];
    double a, b, c;
    char name[128];
};
using GroupRow_t = dia_load_combination_table0_t;
using CaseRow_t = dia_load_combination_table_t;

DA_RECORD(dia_load_combination_t);
DA_RECORD(dia_load_combination_table0_t);
DA_RECORD(dia_load_combination_table_t);
// One list describes the dialog record and the rows of both tables; the empty entry ends it.
constexpr da_field_t fields[] = {DA_FIELD(dia_load_combination_t, "AnalysisType", type),
                                 DA_FIELD(dia_load_combination_t, "CombinationName", name),
                                 DA_FIELD(GroupRow_t, "Column_Group", name),
                                 DA_FIELD(GroupRow_t, "Column_GroupType", type),
                                 DA_FIELD(GroupRow_t, "Column_Direction", direction),
                                 DA_FIELD(CaseRow_t, "Column_Sign", sign),
                                 DA_FIELD(CaseRow_t, "Column_FactorA", a),
                                 DA_FIELD(CaseRow_t, "Column_FactorB", b),
                                 DA_FIELD(CaseRow_t, "Column_FactorC", c),
                                 DA_FIELD(CaseRow_t, "Column_Case", name),
                                 {}};
DA_DIALOG(dia_load_combination, fields);

// The label is looked up for the menu, the prefix begins generated names, and the kind is stored
// in the combination and selects the limit state for its factors.
struct Type_s {
    const char *label, *prefix;
    int kind;
};
constexpr Type_s ultimate{"albl_Ultimate_Limit_State", "ULS", 2}, service{"albl_Serviceability_Limit_State", "SLS", 7};

// The order is that of the menu, and record.type is a place in it counted from 1. A kind may occur
// more than once: for code 5 three entries have kind 2 and differ just in their labels. An unknown
// code gives an empty list, and then the dialog does not open.
std::vector<Type_s> typesOfCode(int code) {
    switch (code) {
        case 1:
            return {ultimate, {"albl_SLS_Rare", "SLSRC", 3},  {"albl_SLS_Quasi", "SLSQP", 4},
                    service,  {"albl_Accidental", "ACC", 12}, {"albl_EarthquakeLoads", "EARTHQUAKE", 36}};
        case 2: return {ultimate, service};
        // The first entry is preset when the dialog opens, so here that is the serviceability
        // state.
        case 4: return {service, ultimate};
        case 5:
            return {{"albl_NormalLoads", "ULS", 2},
                    {"albl_ExtremeLoads", "ULS", 2},
                    {"albl_Displacements", "SLSD", 11},
                    {"albl_Accidental", "ACC", 12},
                    ultimate,
                    service};
        case 6:
            return {{"albl_NormalLoads", "SLSNL", 13},
                    {"albl_UltimateLoads", "ULS", 2},
                    {"albl_UltimateAccidentalLoads", "ACCUL", 15},
                    ultimate,
                    service};
        case 7:
            return {{"albl_LoadsForPublicSteelStructures", "LFPSS", 16},
                    {"albl_LoadsForPublicSteelStructuresWithSnow", "LFPSSWS", 17},
                    {"albl_LoadsForSteelStructures", "LFSS", 18},
                    {"albl_LoadsForSteelStructuresWithSnow", "LFSSWS", 19},
                    {"albl_LoadsForPublicConcreteStructures", "LFPCS", 20},
                    {"albl_LoadsForPublicConcreteStructuresWithSnow", "LFPCSWS", 21},
                    {"albl_LoadsForConcreteStructures", "LFCS", 22},
                    {"albl_LoadsForConcreteStructuresWithSnow", "LFCSWS", 23},
                    ultimate,
                    service};
        case 8:
            return {{"albl_LoadsForPublicStructures", "LFPS", 24},
                    {"albl_LoadsForPublicStructuresWithSnow", "LFPSWS", 25},
                    {"albl_LoadsForNonPublicStructures", "LFNPS", 26},
                    {"albl_LoadsForNonPublicStructuresWithSnow", "LFNPSWS", 27},
                    ultimate,
                    service};
        case 9:
            // These prefixes end in a space because they end in a digit otherwise: combination 5
            // is named "ACITBL1 5" and not "ACITBL15".
            return {{"albl_ACI_Table_1", "ACITBL1 ", 28},
                    {"albl_ACI_Table_2", "ACITBL2 ", 29},
                    {"albl_ACI_Table_3", "ACITBL3 ", 30},
                    {"albl_ACI_Table_4", "ACITBL4 ", 31},
                    {"albl_ACI_Table_5", "ACITBL5 ", 32},
                    {"albl_ACI_Table_6", "ACITBL6 ", 33},
                    {"albl_ACI_Table_7", "ACITBL7 ", 34},
                    {"albl_ACI_Table_8", "ACITBL8 ", 35},
                    ultimate,
                    service};
        default: return {};
    }
}

std::vector<Type_s> currentTypes() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    return model ? typesOfCode(model->GetLoadModellingCode()) : std::vector<Type_s>();
}

Type_s chosenType() {
    const std::vector<Type_s> types = currentTypes();
    // A place outside the menu, or a missing model, gives an empty prefix and kind 0 instead of a
    // read past the end.
    return record.type >= 1 && record.type <= std::ssize(types) ? types[record.type - 1] : Type_s{"", "", 0};
}

// A name that the user typed stays. One that was made here follows the type, and after each combination the next number.
void updateName(bool afterApply) {
    // Prefix of the latest name that was made here. It is what tells such a name from one the user
    // typed.
    static std::string lastPrefix;
    const diaCurrentDialogScope_c scope{dialogName};
    if (!scope) return;
    diaGetFieldValues();
    const std::string prefix = chosenType().prefix, name = record.name;
    // The "x" is no digit and so marks the name as typed. After "ULS", the name "ULS4" leaves "4"
    // and may be replaced, while "ULS4b" leaves "4b" and stays.
    const std::string digits = lastPrefix.empty() || !name.starts_with(lastPrefix) ? "x" : name.substr(lastPrefix.size());
    const bool isOwn = name.empty() || digits.find_first_not_of("0123456789") == digits.npos;
    // A generated name also stays if the new type has the same prefix, unless a combination was
    // just made and the number has to move on.
    if (!isOwn || (!name.empty() && !afterApply && prefix == lastPrefix)) return;
    tools::CopyUtf8(record.name, prefix + std::to_string(diaGetNextCombinationId()));
    lastPrefix = prefix;
    diaSetFieldValues();
}

GroupRow_t rowOf(const LoadGroup_s& group) {
    GroupRow_t row{};
    tools::CopyUtf8(row.name, group.name);
    tools::CopyUtf8(row.type, loadmLoadTypeName(group.type));
    tools::CopyUtf8(row.direction, loadmDirectionText(group.direction));
    return row;
}

void fillGroups() {
    diaTableDeleteAllRows(groupsTable);
    diaTableDeleteAllRows(casesTable);
    // The group id becomes the row id, so a selected row leads straight to its load group.
    for (const diaCombinedGroup_s& group : diaListCombinedGroups()) {
        const GroupRow_t row = rowOf(group.group);
        diaTableInsertRowAt(groupsTable, group.id, &row);
    }
}

std::vector<int> selectedIn(const char* table) {
    // The rows are returned as a vector of their own, so callers can delete rows of the table
    // while they go through it. The positions are demanded by the call and not used.
    std::vector<int> rows, positions;
    diaTableGetSelection(table, rows, positions);
    return rows;
}

bool isOfStrength(int kind) {  // all kinds of the UBC, IBC and ACI codes are
    // The upper bound is excluded: earthquake combinations do not count as strength here.
    return kind == COMBINATION_ULS || (kind >= COMBINATION_LFPSS && kind < COMBINATION_EARTHQUAKE);
}

// Used for the lookup of the maximum factor alone; the load group keeps its type. A type that is
// not in the list stands for itself.
int typeWithFactors(int type) {  // some types have theirs under another name
    constexpr std::pair<int, int> same[] = {{2001, LOAD_TYPE_DEAD_ALONE}, {3001, LOAD_TYPE_DEAD_ALONE}, {3008, LOAD_TYPE_EARTHQUAKE}};
    const auto found = std::ranges::find(same, type, &std::pair<int, int>::first);
    return found == std::end(same) ? type : found->second;
}

// --- Events

int diaAnalysisTypeCB() {
    updateName(false);
    return 0;
}

int diaAddLoadPBC() {
    const diaCurrentDialogScope_c scope{dialogName};
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!scope || !model) return 0;
    // Brings the menu choice into the record, from which chosenType takes the limit state.
    diaGetFieldValues();
    const int limitState = isOfStrength(chosenType().kind) ? COMBINE_ULTIMATE : COMBINE_SERVICE;
    for (const int id : selectedIn(groupsTable)) {
        LoadGroup_s group;
        if (!model->GetLoadGroup(id, group)) continue;
        // The columns are the sign, then the reliability, combination and maximum factors. The
        // user can still edit them, and they are read again on apply.
        CaseRow_t row{"+", loadmGetEcReliabilityFactor(), loadmGetCombinationFactor(group.type, -1),
                      loadmGetMaxFactor(typeWithFactors(group.type), limitState), ""};
        tools::CopyUtf8(row.name, group.name);
        // The row is added just if it could be removed from the other table, so a group does not
        // end up in both.
        if (diaTableDeleteRow(groupsTable, id)) diaTableInsertRowAt(casesTable, id, &row);
    }
    return 0;
}

int diaGetBackPBC() {
    const diaCurrentDialogScope_c scope{dialogName};
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!scope || !model) return 0;
    for (const int id : selectedIn(casesTable)) {
        LoadGroup_s group;
        // The row is deleted first, so a group that the model no longer has simply vanishes from
        // the combination.
        if (!diaTableDeleteRow(casesTable, id) || !model->GetLoadGroup(id, group)) continue;
        // Built from the model again, because the row of the combination holds neither type nor
        // direction. Factors edited there are lost.
        const GroupRow_t row = rowOf(group);
        diaTableInsertRowAt(groupsTable, id, &row);
    }
    return 0;
}

// Gives 0 when the combination was made or the user cancelled, and -1 when nothing was made. A
// failed check leaves tables and name as they are, so the user can correct them.
int diaCombinationApplyCB(const char* dialog, const char*, int reason) {
    constexpr int cancelled = 3, nameMissing = -2217, checkFormat = -2214;
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope || reason == cancelled) return reason == cancelled ? 0 : -1;
    diaGetFieldValues();
    std::vector<int> groups;
    // The item ids of the table are the ids of the load groups.
    kit_dad_listgetitems(casesTable, &groups);
    if (groups.empty()) return -1;
    LoadCombination_c combination;
    combination.name = tools::Trimmed(record.name);
    combination.id = diaGetNextCombinationId();
    combination.kind = chosenType().kind;
    if (combination.name.empty()) {
        diaShowErrorDialog(nameMissing, nullptr, nullptr);
        return -1;
    }
    if (!diaCheckCombinationName(combination.id, combination.name)) return -1;
    for (const int id : groups) {
        CaseRow_t row;
        if (!diaTableGetRowSelector(casesTable, id, &row)) continue;
        // Factors a and c must be positive; b may be negative but not zero. Written as a negated
        // condition, this also refuses an a or c that is not a number.
        if (!(row.a > 0 && row.c > 0 && row.b != 0)) {
            diaShowErrorDialog(checkFormat, nullptr, nullptr);
            return -1;
        }
        // The sign column is folded into b: "-" with 0.7 is stored as -0.7, and "-" with -0.7 as
        // 0.7.
        combination.SetFactors(id, row.a, *row.sign == '-' ? -row.b : row.b, row.c);
    }
    if (!diaInsertNewCombination(combination)) return -1;
    // Has to follow the insertion, as it asks for the next free id once more.
    updateName(true);
    return 0;
}

}  // namespace

DA_CALLBACK(diaAnalysisTypeCB);
DA_CALLBACK(diaAddLoadPBC);
DA_CALLBACK(diaGetBackPBC);
DA_CALLBACK(diaCombinationApplyCB);

int diaOpenLoadCombinationDialog() {
    const std::vector<Type_s> types = currentTypes();
    // The dialog must be shown before the scope can make it the current one, and the calls below
    // work on the current dialog.
    if (types.empty() || !diaShowKitDialog(dialogName, dialogName, &record)) return 0;
    const diaCurrentDialogScope_c scope{dialogName};
    std::vector<const char*> labels;
    std::vector<int> places;
    for (const Type_s& type : types) {
        labels.push_back(diaGetLabelText(type.label));
        // Places count from 1, as chosenType expects of record.type.
        places.push_back(static_cast<int>(places.size()) + 1);
    }
    diaSetOptionMenuInts("AnalysisType", labels.data(), places.data(), static_cast<int>(places.size()));
    // The record still holds the values of the last time the dialog was open. The emptied name
    // lets updateName propose a new one.
    record.type = 1;
    *record.name = 0;
    diaSetFieldValues();
    fillGroups();
    updateName(false);
    return 1;
}

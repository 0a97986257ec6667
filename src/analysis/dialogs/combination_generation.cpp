/*
 * Holds for each design code its dialog, its combination kinds and its range of load types, and
 * has the current analysis model generate combinations from them. The dialog fills one shared
 * record of ticked kinds; applying it reads the fields, generates kind by kind and refills the
 * combination table. Load groups of another code stop the run before anything is changed, and
 * combinations of unknown origin are first settled with the user. The code for which the dialog
 * was opened is remembered, so that a later refresh can replace the dialog when the model's code
 * has changed.
 */
#include "analysis/dialogs/combination_generation.h"

#include <algorithm>

#include "analysis/dialogs/load_combinations.h"
#include "analysis/loads/combination_factors.h"
#include "analysis/loads/load_groups_dialog.h"
#include "analysis/loads/load_types.h"
#include "analysis/manager/analysis_questions.h"
#include "analysis/manager/model_manager.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/error_dialogs.h"
#include "fundora/text.h"

namespace {

// Indexed by the kind itself, so the array must reach the highest kind in the lists below, 36.
struct dia_combination_type_to_generate_t {
    int kinds[COMBINATION_EARTHQUAKE + 1] = {0, 0, 1};  // ticked: ultimate limit state
};
// One record serves the dialogs of all codes, so the kinds they share, 1, 2 and 7, use the same
// entries.
dia_combination_type_to_generate_t wanted;

// Their order is that in which they are made.
constexpr int eurocode[] = {1, 2, 7, 3, 4, 12, 36}, plain[] = {1, 2, 7}, cm66[] = {1, 2, 7, 9, 10, 11, 12},
              bael91[] = {1, 2, 7, 13, 14, 15}, ubc[] = {1, 2, 7, 16, 17, 18, 19, 20, 21, 22, 23}, ibc[] = {1, 2, 7, 24, 25, 26, 27},
              aci[] = {1, 2, 7, 28, 29, 30, 31, 32, 33, 34, 35};

// The load types from firstType to lastType, both included, get a row in the factor table. The
// codes skip 3, so a code is no index into this array.
constexpr struct Code_s {
    int code;
    const char *dialog, *container, *title;
    std::span<const int> kinds;
    int firstType, lastType;
} codes[] = {{1, "dia_load_combination_generation_ec", "cntr_Eurocode", "albl_Eurocode", eurocode, 1002, 1025},
             {2, "dia_load_combination_generation_bs", "cntr_British", "albl_British", plain, 2002, 2007},
             {4, "dia_load_combination_generation_aisc", "cntr_AISC", "albl_Aisc_US", plain, 3002, 3007},
             {5, "dia_load_combination_generation_fr_cm66", "cntr_CM66_FR", "albl_CM66_FR", cm66, 6001, 6007},
             {6, "dia_load_combination_generation_fr_bael91", "cntr_BAEL91_FR", "albl_BAEL91_FR", bael91, 7001, 7007},
             {7, "dia_load_combination_generation_ubc", "cntr_UBC", "albl_UBC", ubc, 8001, 8010},
             {8, "dia_load_combination_generation_ibc", "cntr_IBC", "albl_IBC", ibc, 9001, 9011},
             {9, "dia_load_combination_generation_aci", "cntr_ACI", "albl_ACI", aci, 9101, 9110}};

// Null for a code without an entry, such as 3. Otherwise the pointer leads into the static table,
// so two results can be compared to see whether the code is the same.
const Code_s* codeOf(int code) {
    const auto found = std::ranges::find(codes, code, &Code_s::code);
    return found == std::end(codes) ? nullptr : found;
}

// Null without a model, and also when the model's code has no entry in the table.
const Code_s* currentCode() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    return model ? codeOf(model->GetLoadModellingCode()) : nullptr;
}

const Code_s* opened = nullptr;  // the code for which the dialog was opened last

// Field name and index come from the same number: KIND(7) binds kind_7 to kinds[7]. A new kind
// needs an entry here as well as in the list of its code.
#define KIND(number) DA_FIELD(dia_combination_type_to_generate_t, "kind_" #number, kinds[number])
constexpr da_field_t fields[] = {KIND(1),  KIND(2),  KIND(3),  KIND(4),  KIND(7),  KIND(9),  KIND(10), KIND(11), KIND(12),
                                 KIND(13), KIND(14), KIND(15), KIND(16), KIND(17), KIND(18), KIND(19), KIND(20), KIND(21),
                                 KIND(22), KIND(23), KIND(24), KIND(25), KIND(26), KIND(27), KIND(28), KIND(29), KIND(30),
                                 KIND(31), KIND(32), KIND(33), KIND(34), KIND(35), KIND(36), {}};

// Load groups that the design code says nothing about would silently be left out.
bool areAllGroupsOfCode(analysis::AnalysisModel_i& model) {
    // Gathers the names first, so that one message tells of all the groups whose type has no name
    // or belongs to another code.
    std::string strangers;
    model.BeginLoadGroups();
    for (vamLoadGroup_c group; model.NextLoadGroup(group);)
        if (LoadGroup_s data; model.GetLoadGroup(group.id, data) &&
                              (loadmLoadTypeName(data.type).empty() || !loadmIsTypeOfCode(data.type, model.GetLoadModellingCode())))
            strangers += (strangers.empty() ? "" : ", ") + group.name;
    model.EndLoadGroups();
    if (strangers.empty()) return true;
    msgShowMessage1Dialog("dialog_err", "load_groups_of_another_code", strangers, msgWarning);
    return false;
}

void showFactors() {  // which of the combinations of EN 1990, and what differs by the site
    constexpr int eurocode = 1;
    if (!opened || opened->code != eurocode) return;
    vamCombinationGenerationParameters_t parameters;
    loadmGetEcFormula(parameters);
    const char* const names[] = {"6.10", "6.10a + 6.10b", diaGetLabelText("albl_EC_formula_permanent_alone")};
    // The formula number is clamped before it picks a name: 0 gives 6.10, and 5 gives the third
    // text.
    const std::string note = tools::FormatText(diaGetLabelText("albl_EC_formula_note"), names[std::clamp(parameters.formula, 1, 3) - 1]);
    diaSetTextLabelText(opened->dialog, "formula_note", note.c_str());
    constexpr int snow = 1012;
    std::string psi[3];
    for (int i = 0; i < 3; ++i) psi[i] = tools::ShortestNumber(loadmGetCombinationFactor(snow, i));
    const std::string ofSnow = tools::FormatText(diaGetLabelText("albl_EC_snow_note"), psi[0].c_str(), psi[1].c_str(), psi[2].c_str());
    diaSetTextLabelText(opened->dialog, "snow_note", ofSnow.c_str());
}

// Returns 0 if the check of the load groups fails, the code has no entry or the dialog can't be
// shown. The opened code is set only after that, and before showFactors, which finds its dialog
// through it.
int show() {
    if (!diaLoadMCheckLoadGroupTypes()) return 0;
    const Code_s* const code = currentCode();
    if (!code || !diaShowKitDialog(code->dialog, code->dialog, &wanted)) return 0;
    opened = code;
    const std::string title = std::string(diaGetLabelText("albl_load_combination_generation")) + " - " + diaGetLabelText(code->title);
    diaSetFrameTitle(code->dialog, title.c_str());
    showFactors();
    return 1;
}

// A program of before didn't note which combinations it had generated. Who says that they aren't typed by hand has them replaced.
void settleUnexplained(analysis::AnalysisModel_i& model) {
    std::string names;
    std::vector<LoadCombination_c> unexplained = model.GetUnexplainedCombinations();
    if (unexplained.empty()) return;
    // Only the names in the question are limited, not what the answer applies to: of 25
    // combinations 20 are named, but all 25 are marked.
    constexpr size_t mostNamed = 20;
    for (size_t i = 0; i < std::min(unexplained.size(), mostNamed); ++i) names += (names.empty() ? "" : ", ") + unexplained[i].name;
    if (unexplained.size() > mostNamed) names += "…";
    const std::string question = tools::FormatText(diaGetLabelText("albl_AD_replace_old_combinations"), names.c_str());
    // Only the first answer marks them as generated; any other result counts them as typed by
    // hand.
    const bool isReplaced = analysisAsk(question.c_str(), {"albl__Yes", "albl__No"}) == 1;
    for (LoadCombination_c& combination : unexplained) {
        combination.source = isReplaced ? LoadCombination_c::generatedBefore : LoadCombination_c::byHand;
        // Written back for either answer, so that the model keeps the decision with each
        // combination.
        model.ReplaceCombination(combination);
    }
}

// Kinds of the code come first, in the order of its list, if they are ticked or outdated; outdated
// kinds that it doesn't have follow. For code 2 with 2 ticked and 9 and 7 outdated, the result is
// 2, 7, 9.
std::vector<int> kindsToGenerate(analysis::AnalysisModel_i& model, const Code_s& code) {
    const std::vector<int> outdated = model.GetOutdatedCombinationKinds();
    std::vector<int> kinds;
    for (const int kind : code.kinds)
        if (wanted.kinds[kind] || std::ranges::count(outdated, kind)) kinds.push_back(kind);
    for (const int kind : outdated)  // of another code: they go
        if (!std::ranges::count(kinds, kind)) kinds.push_back(kind);
    return kinds;
}

int diaGenerateCombinationsPBC() { return show(); }

int diaCreateCombinationApplyCB(const char* dialog, const char*, int reason) {
    constexpr int cancelled = 3;
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope || reason == cancelled) return 0;
    diaGetFieldValues();
    const bool isDone = diaGenerateLoadCombinations();
    // The table is refilled even after a failure, because other kinds may have been generated all
    // the same.
    diaReadCombinationsIntoTable(false);
    return isDone ? 0 : 8;
}

int diaCreateCombinationOptionsCB() {
    diaShowDialogByName("dia_option_settings");
    diaSendCommandToDialog("dia_option_settings", "load_modeling_tab", opened ? opened->container : "");
    return 0;
}

}  // namespace

DA_RECORD(dia_combination_type_to_generate_t);
// All the dialogs use the same field table. A tick for a kind that the current code lacks does
// nothing, since kindsToGenerate looks up ticks only for the kinds in the code's list.
DA_DIALOG(dia_load_combination_generation_ec, fields);
DA_DIALOG(dia_load_combination_generation_bs, fields);
DA_DIALOG(dia_load_combination_generation_aisc, fields);
DA_DIALOG(dia_load_combination_generation_fr_cm66, fields);
DA_DIALOG(dia_load_combination_generation_fr_bael91, fields);
DA_DIALOG(dia_load_combination_generation_ubc, fields);
DA_DIALOG(dia_load_combination_generation_ibc, fields);
DA_DIALOG(dia_load_combination_generation_aci, fields);
DA_CALLBACK(diaGenerateCombinationsPBC);
DA_CALLBACK(diaCreateCombinationApplyCB);
DA_CALLBACK(diaCreateCombinationOptionsCB);

// An unknown code gives an empty span; the others view static arrays, so the result stays valid.
std::span<const int> diaCombinationKindsOfCode(int code) {
    const Code_s* const found = codeOf(code);
    return found ? found->kinds : std::span<const int>();
}

// The text must equal what CombinationKindText gives for a kind of the code. Without a known code
// the result is 0 with no message.
int diaCombinationKindFromText(const std::string& text) {
    const Code_s* const code = currentCode();
    if (!code) return 0;
    const auto found = std::ranges::find(code->kinds, text, CombinationKindText);
    constexpr int undefinedType = -2215;
    if (found == code->kinds.end()) {
        diaShowErrorDialog(undefinedType, nullptr, nullptr);
        return 0;
    }
    return *found;
}

// Looks for the maximum instead of counting, as ids may have gaps: 1, 2 and 7 give 7, and the next
// id is 8.
int diaGetHighestCombinationId() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    int highest = 0;
    if (!model || !model->BeginCombinations()) return 0;
    for (LoadCombination_c combination; model->NextCombination(combination);) highest = std::max(highest, combination.id);
    model->EndCombinations();
    return highest;
}

int diaGetNextCombinationId() { return diaGetHighestCombinationId() + 1; }

bool diaBuildCombinationFactorTable(int of, std::vector<vamCombinationFactor_t>& table, vamCombinationGenerationParameters_t& parameters) {
    const Code_s* const code = codeOf(of);
    table.clear();
    if (!code) return false;
    // Two types are added for every code, then its own range: code 2 gets 2 + 6 = 8 rows.
    std::vector<int> types{LOAD_TYPE_DEAD_ALONE, LOAD_TYPE_EARTHQUAKE};
    for (int type = code->firstType; type <= code->lastType; ++type) types.push_back(type);
    const bool isFixed = code->code == 2 || code->code == 4;  // they have no combination factors
    // How many psi factors are looked up: none for codes 2 and 4, four for 5, three for 1 and 6,
    // two for 7, 8 and 9.
    const int read = isFixed ? 0 : code->code == 5 ? 4 : code->code == 1 || code->code == 6 ? 3 : 2;
    for (const int type : types) {
        vamCombinationFactor_t& factor = table.emplace_back();
        factor.type = type;
        factor.maxULS = loadmGetMaxFactor(type, COMBINE_ULTIMATE, of);
        factor.minULS = loadmGetMinFactor(type, COMBINE_ULTIMATE, of);
        factor.middleULS = code->code == 2 ? loadmGetBsMiddleFactor(type, COMBINE_ULTIMATE, of) : 0;
        factor.maxSLS = loadmGetMaxFactor(type, COMBINE_SERVICE, of);
        factor.minSLS = loadmGetMinFactor(type, COMBINE_SERVICE, of);
        // Those not looked up become 1 for the first three places and 0 for the fourth: code 7
        // gets two values of its own, then 1 and 0.
        for (int i = 0; i < 4; ++i) factor.psi[i] = i < read ? loadmGetCombinationFactor(type, i, of) : i < 3 ? 1 : 0;
    }
    loadmGetEcFormula(parameters, of);
    return true;
}

bool diaGenerateLoadCombinations() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    const Code_s* const code = currentCode();
    vamCombinationGenerationParameters_t parameters;
    std::vector<vamCombinationFactor_t> factors;
    // These checks stand before settleUnexplained, the first step that changes combinations, so a
    // failure here leaves them as they were.
    if (!model || !code || !areAllGroupsOfCode(*model) || !diaBuildCombinationFactorTable(code->code, factors, parameters)) return false;
    settleUnexplained(*model);
    std::string failed;
    for (const int kind : kindsToGenerate(*model, *code)) {
        parameters.kind = kind;
        // The highest id is read anew for each kind, because the kind before may have added
        // combinations. A kind that fails is noted, and the others still get their turn.
        if (!model->GenerateCombinations(parameters, factors, diaGetHighestCombinationId()))
            failed += (failed.empty() ? "" : ", ") + CombinationKindText(kind);
    }
    // Comes before the test for failures, so that the kinds that succeeded are committed too.
    models().CommitChanges();
    if (failed.empty()) return true;
    msgShowMessage1Dialog("dialog_err", "too_many_load_combinations", failed, msgWarning);
    return false;
}

void diaRefreshCombinationGenerationDialog(bool areGroupsUsable) {
    if (!opened || !diaIsDialogDisplayed(opened->dialog)) return;
    // Compares entries of the code table. Without a known code the result is null, which also
    // counts as another code: the dialog is closed, and show opens none.
    const bool isOtherCode = currentCode() != opened;
    if (!areGroupsUsable || isOtherCode) diaDeleteKitDialog(opened->dialog);
    if (areGroupsUsable && isOtherCode) show();
    if (areGroupsUsable) showFactors();
}

/*
 * Keeps the menus of the toolbar in step with the active analysis model and turns a choice in them
 * into a change of that model or of the results shown. Filling goes from model to menu: the
 * entries are added, the toolbar is updated and then the current texts are set. The callbacks go
 * the other way and find the identifier that belongs to the chosen text. A load group and a
 * combination exclude each other as the source of the curves; a current combination of 0 means
 * that the group counts, and isGroupChosen keeps a refresh from undoing that.
 */
#include "analysis/design/analysis_toolbar.h"

#include <algorithm>
#include <string>
#include <vector>

#include "analysis/manager/analysis_results.h"
#include "analysis/manager/member_graph.h"
#include "analysis/manager/model_manager.h"
#include "analysis/manager/result_view.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "calvix/model.h"
#include "dialogs/frame/toolbars.h"

namespace {

constexpr char toolbar[] = "qz_analysis_model_toolbar";

// A menu with a copy of its entries and the text it should show, so that a choice can be checked
// and set again after the menu is rebuilt.
struct Selector_s {
    const char* menu;
    std::string shown{};
    std::vector<std::string> texts{};

    bool Add(const std::string& text) {
        texts.push_back(text);
        return diaAddToolbarOptionButton(toolbar, menu, text.c_str());
    }
    void Clear() {
        diaClearToolbarOptionMenu(toolbar, menu);
        texts.clear();
    }
    // Returns 1 only if the chosen text is one of the entries added; a text that can't be read
    // leaves shown as it was.
    int Apply() {
        char chosen[200] = "";
        if (!diaGetToolOptionValue(menu, chosen)) return 0;
        shown = chosen;
        return std::ranges::count(texts, shown) > 0;
    }
};
Selector_s combinations{"selLoadCombination"}, groups{"selLoadGroup"}, results{"selResultType"}, methods{"selViewMethod"};

struct Curve_s {
    const char *label, *command;
};
// The order is that of the menu, and the first curve is shown until another is chosen.
constexpr Curve_s curves[] = {
    {"albl_vam_current_res_normal_f", "MemberGraph_Axial"},     {"albl_vam_current_res_shear_y", "MemberGraph_ShearY"},
    {"albl_vam_current_res_shear_z", "MemberGraph_ShearZ"},     {"albl_vam_current_res_torsion", "MemberGraph_Torsion"},
    {"albl_vam_current_res_bending_y", "MemberGraph_BendingY"}, {"albl_vam_current_res_bending_z", "MemberGraph_BendingZ"}};
// The order matters: diaApplySelectedViewMethodCB tests for the texts at 0 and 1 and takes the
// remaining one as the unselected parts.
constexpr const char* methodLabels[] = {"albl_vam_full_model", "albl_vam_selected_parts", "albl_vam_unselected_parts"};

// Goes back to the full model at each call, while the entries, which depend on no model, are added
// once.
bool fillMethods() {
    methods.shown = diaGetLabelText(methodLabels[0]);
    return !methods.texts.empty() ||
           std::ranges::all_of(methodLabels, [](const char* label) { return methods.Add(diaGetLabelText(label)); });
}

// Unlike the view method, a type of result chosen earlier is kept.
bool fillCurves() {
    if (results.shown.empty()) results.shown = diaGetLabelText(curves[0].label);
    return !results.texts.empty() ||
           std::ranges::all_of(curves, [](const Curve_s& curve) { return results.Add(diaGetLabelText(curve.label)); });
}

std::string withoutCombination() { return diaGetLabelText("albl_No_combination"); }
std::string allOfThem() { return diaGetLabelText("albl_Greatest_of_all_combinations"); }
// The value for all combinations is tested first, as it is no identifier to look up. A current
// combination that can't be found, such as 0, reads as none.
std::string nameOfCurrent(analysis::AnalysisModel_i& model) {
    LoadCombination_c combination;
    const int current = model.GetCurrentCombination();
    return current == model.allCombinations             ? allOfThem()
           : model.GetCombination(current, combination) ? combination.name
                                                        : withoutCombination();
}
bool isGroupChosen = false;  // the curves are those of a load group: no combination counts until one is chosen

// Fails without a model, which also makes vamToolbarRefresh return 0.
bool fillGroups(analysis::AnalysisModel_i* model) {
    // Comes before the test for a model, so that the groups of the last one disappear in either
    // case.
    groups.Clear();
    if (!model) return false;
    int first = 0;
    bool isSound = true;
    model->BeginLoadGroups();
    // A refused entry ends the loop by its condition and not by a return, so EndLoadGroups is
    // still reached.
    for (vamLoadGroup_c group; isSound && model->NextLoadGroup(group);) {
        if (!first) first = group.id;
        isSound = groups.Add(group.name);
    }
    model->EndLoadGroups();
    // Makes the first group current when the model has none: with groups 4 and 7 and a current
    // group of 0 it becomes 4. An existing choice stays.
    if (first && !model->GetCurrentLoadGroup()) model->SetCurrentLoadGroup(first);
    LoadGroup_s current;
    groups.shown = first && model->GetLoadGroup(model->GetCurrentLoadGroup(), current) ? current.name : "";
    return isSound;
}

bool fillCombinations(analysis::AnalysisModel_i* model) {
    combinations.Clear();
    if (!model) return true;
    int first = 0;
    bool isSound = true;
    model->BeginCombinations();
    for (LoadCombination_c combination; isSound && model->NextCombination(combination);) {
        if (!first) first = combination.id;
        isSound = combinations.Add(combination.name);
    }
    model->EndCombinations();
    // The two general entries make sense only beside real combinations; without these the menu
    // stays empty.
    if (first) {
        combinations.Add(allOfThem());
        combinations.Add(withoutCombination());
    }
    // A current combination of 0 is either a fresh model, which gets the greatest of all, or the
    // result of choosing a load group, which has to stay.
    if (first && !model->GetCurrentCombination() && !isGroupChosen) model->SetCurrentCombination(model->allCombinations);
    combinations.shown = first ? nameOfCurrent(*model) : "";
    return isSound;
}

// The chosen ones are those of the curves along parts.
int diaApplySelectedLoadCombinationCB() {
    const int isKnown = combinations.Apply();
    analysis::AnalysisModel_i* const model = isKnown ? analysisGetCurrentModel() : nullptr;
    if (!model) return isKnown;
    model->BeginCombinations();
    // The text for all combinations gives a value at once and the loop then leaves it alone. The
    // text for none matches no combination and ends as 0.
    int chosen = combinations.shown == allOfThem() ? model->allCombinations : 0;
    // Runs through to the end even after a match, and of several combinations with the same name
    // the first one wins.
    for (LoadCombination_c each; model->NextCombination(each);)
        if (!chosen && each.name == combinations.shown) chosen = each.id;
    model->EndCombinations();
    model->SetCurrentCombination(chosen);
    // Choosing no combination hands the curves back to the load group.
    isGroupChosen = !chosen;
    analysisRefreshMemberGraph();
    return isKnown;
}

int diaApplySelectedLoadGroupCB() {
    const int isKnown = groups.Apply();
    analysis::AnalysisModel_i* const model = isKnown ? analysisGetCurrentModel() : nullptr;
    if (!model) return isKnown;
    model->BeginLoadGroups();
    int chosen = 0;
    for (vamLoadGroup_c each; model->NextLoadGroup(each);)
        if (!chosen && each.name == groups.shown) chosen = each.id;
    model->EndLoadGroups();
    model->SetCurrentLoadGroup(chosen);
    model->SetCurrentCombination(0);  // it would count
    // Has to follow both settings: it reads the combination of 0 back from the model, sets
    // isGroupChosen and makes the combination menu say that there is none.
    vamToolbarShowLoadCase();
    analysisRefreshMemberGraph();
    return isKnown;
}

int diaApplySelectedResultTypeCB() {  // its curve along the selected part
    if (!results.Apply()) return 0;
    for (const auto& [label, command] : curves)
        if (results.shown == diaGetLabelText(label)) analysisResultViewCommand(command);
    return 1;
}

int diaApplySelectedViewMethodCB() {  // which parts the window of results tells of
    if (!methods.Apply()) return 0;
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model) return 1;
    const Ids_t selected = analysisSelectedPartIds();
    // An empty list stands for the full model in the call below. A choice that fits no part
    // therefore has to end here with a message, or it would show everything.
    Ids_t parts;
    if (methods.shown != diaGetLabelText(methodLabels[0])) {
        const bool wantsSelected = methods.shown == diaGetLabelText(methodLabels[1]);
        // With parts 11, 12 and 13 and a selection of 12 and 99, the selected parts are 12 and the
        // unselected ones 11 and 13; 99 is not in the model and drops out.
        std::ranges::copy_if(model->GetParts(), std::back_inserter(parts),
                             [&](int id) { return (std::ranges::count(selected, id) > 0) == wantsSelected; });
        if (parts.empty()) {
            msgShowInfo("info", "no_such_analysis_parts");
            return 1;
        }
    }
    if (!analysisShowResultsOfParts(*model, parts)) analysisReportNoResults();
    return 1;
}

}  // namespace

DA_CALLBACK(diaApplySelectedLoadCombinationCB);
DA_CALLBACK(diaApplySelectedLoadGroupCB);
DA_CALLBACK(diaApplySelectedResultTypeCB);
DA_CALLBACK(diaApplySelectedViewMethodCB);

int vamToolbarRefresh() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    // Stops at the first menu that fails, and the toolbar is then not updated.
    if (!fillMethods() || !fillGroups(model) || !fillCombinations(model) || !fillCurves()) return 0;
    // The new entries have to be in the toolbar before one of them can be set as its value.
    kit_dam_updatetoolbar("main_frame", toolbar);
    return std::ranges::all_of(std::initializer_list<Selector_s*>{&methods, &groups, &combinations, &results},
                               [](Selector_s* selector) { return diaSetToolOptionValue(selector->menu, selector->shown.c_str()); });
}

// For a load case that was changed in the model: it sets the texts of two menus and leaves their
// entries as they are.
void vamToolbarShowLoadCase() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model) return;
    LoadGroup_s group;
    isGroupChosen = !model->GetCurrentCombination();
    combinations.shown = nameOfCurrent(*model);
    // If the current group can't be read, the text shown before remains.
    if (model->GetLoadGroup(model->GetCurrentLoadGroup(), group)) groups.shown = group.name;
    for (const Selector_s* selector : {&combinations, &groups}) diaSetToolOptionValue(selector->menu, selector->shown.c_str());
}

int vamToolbarClearLoads() {
    isGroupChosen = false;
    groups.Clear();
    combinations.Clear();
    kit_dam_updatetoolbar("main_frame", toolbar);
    // These entries don't depend on a model, so they are there even when no model is active.
    fillMethods();
    fillCurves();
    return 1;
}

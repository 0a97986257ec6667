#include "analysis/design/analysis_toolbar.h"

#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "analysis/manager/model_manager.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "calvix/model.h"
#include "dialogs/frame/toolbars.h"

namespace {

constexpr char toolbar[] = "qz_analysis_model_toolbar";

struct Selector_s {
    const char* menu;
    std::string shown{};
    std::vector<std::string> texts{};

    bool Add(const std::string& text) {
        texts.push_back(text);
        return diaAddToolbarOptionButton(toolbar, menu, text.c_str());
    }
    void Clear() { diaClearToolbarOptionMenu(toolbar, menu), texts.clear(); }
    int Apply() {
        char chosen[200] = "";
        if (!diaGetToolOptionValue(menu, chosen)) return 0;
        shown = chosen;
        return std::ranges::count(texts, shown) > 0;
    }
};
Selector_s combinations{"selLoadCombination"}, groups{"selLoadGroup"}, results{"selResultType"}, methods{"selViewMethod"};

constexpr const char* resultLabels[] = {
    "albl_vam_current_res_dispX",     "albl_vam_current_res_dispY",      "albl_vam_current_res_dispZ",
    "albl_vam_current_res_dispXYZ",   "albl_vam_current_res_normal_f",   "albl_vam_current_res_shear_y",
    "albl_vam_current_res_shear_z",   "albl_vam_current_res_torsion",    "albl_vam_current_res_bending_y",
    "albl_vam_current_res_bending_z", "albl_vam_current_res_comp_sy",    "albl_vam_current_res_tensile_sy",
    "albl_vam_current_res_comp_sz",   "albl_vam_current_res_tensile_sz", "albl_vam_current_res_nodal_min",
    "albl_vam_current_res_nodal_max", "albl_vam_current_res_res_chk",    "albl_vam_current_res_buckling",
    "albl_vam_current_res_concrete1", "albl_vam_current_res_concrete2",  "albl_vam_current_res_concrete3",
    "albl_vam_current_res_concrete4"};
constexpr const char* methodLabels[] = {"albl_vam_full_model", "albl_vam_selected_parts", "albl_vam_unselected_parts"};

bool fillOnce(Selector_s& selector, std::span<const char* const> labels) {
    selector.shown = diaGetLabelText(labels.front());
    if (!selector.texts.empty()) return true;
    return std::ranges::all_of(labels, [&](const char* label) { return selector.Add(diaGetLabelText(label)); });
}

bool fillGroups(analysis::AnalysisModel_i* model) {
    groups.Clear();
    if (!model) return false;
    int first = 0;
    bool isSound = true;
    model->BeginLoadGroups();
    for (vamLoadGroup_c group; isSound && model->NextLoadGroup(group);) {
        if (!first) first = group.id;
        isSound = groups.Add(group.name);
    }
    model->EndLoadGroups();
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
    if (first && !model->GetCurrentCombination()) model->SetCurrentCombination(first);
    LoadCombination_c current;
    combinations.shown = first && model->GetCombination(model->GetCurrentCombination(), current) ? current.name : "";
    return isSound;
}

// The library draws the chosen ones in its graphs of members.
int diaApplySelectedLoadCombinationCB() {
    const int isKnown = combinations.Apply();
    analysis::AnalysisModel_i* const model = isKnown ? analysisGetCurrentModel() : nullptr;
    if (!model) return isKnown;
    model->BeginCombinations();
    int chosen = 0;
    for (LoadCombination_c each; model->NextCombination(each);)
        if (!chosen && each.name == combinations.shown) chosen = each.id;
    model->EndCombinations();
    model->SetCurrentCombination(chosen);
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
    return isKnown;
}

int diaApplySelectedResultTypeCB() { return results.Apply(); }
int diaApplySelectedViewMethodCB() { return methods.Apply(); }

}  // namespace

DA_CALLBACK(diaApplySelectedLoadCombinationCB);
DA_CALLBACK(diaApplySelectedLoadGroupCB);
DA_CALLBACK(diaApplySelectedResultTypeCB);
DA_CALLBACK(diaApplySelectedViewMethodCB);

int vamToolbarRefresh() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!fillOnce(methods, methodLabels) || !fillGroups(model) || !fillCombinations(model) || !fillOnce(results, resultLabels)) return 0;
    kit_dam_updatetoolbar("main_frame", toolbar);
    return std::ranges::all_of(std::initializer_list<Selector_s*>{&methods, &groups, &combinations, &results},
                               [](Selector_s* selector) { return diaSetToolOptionValue(selector->menu, selector->shown.c_str()); });
}

int vamToolbarClearLoads() {
    groups.Clear(), combinations.Clear();
    kit_dam_updatetoolbar("main_frame", toolbar);
    fillOnce(methods, methodLabels), fillOnce(results, resultLabels);
    return 1;
}

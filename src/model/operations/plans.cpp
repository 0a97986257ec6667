/*
 * Records what the user decides on the differences between the model and a plan, and opens, closes
 * and shows plans. The four decisions share one loop over the selection, which commits and redraws
 * once when at least one object was changed. The other commands pass the menu's choices on to the
 * plan dialogs.
 */
#include "model/operations/plans.h"

#include <cstdlib>
#include <functional>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dialogs/model/plan_dialogs.h"
#include "dialogs/model/plan_mode.h"
#include "dialogs/model/plan_setup.h"
#include "view/libio/draw_views.h"
#include "view/selection/selection_table.h"

namespace {

Ids_t selectedWithMembers() {  // a click on a plate selects its component; what that has is decided with it
    const Ids_t objects = models().WithMembers(selt_get_selected_ids());
    // The same ids are looked up again with the compare store current, to add the members they
    // have there. The guard ends with the function, before the decisions are made.
    const model::store::DbGuard plan(model::store::DB_COMPARE);
    return models().WithMembers(objects);
}

int forSelected(const std::function<bool(model::PlanService_c&, int object)>& decide) {
    bool isAnyDone = false;
    // The |= doesn't stop at the first success, so the remaining objects are decided too.
    for (const int object : selectedWithMembers()) isAnyDone |= decide(models().Plans(), object);
    if (!isAnyDone) return 0;
    models().CommitChanges();
    io_redraw_model();  // what is decided is no difference any more
    return 1;
}

}  // namespace

int e3OpenPlan(const char* number) {
    constexpr int systemMacros = 1000000;
    if (!models().IsModelOpen()) return 0;
    // "12" passes 12, "S12" passes 1000012 and a null pointer 0.
    diaPlanShowOpenDialog(!number ? 0 : *number == 'S' ? systemMacros + std::atoi(number + 1) : std::atoi(number));
    return 1;
}

int e3ClosePlan(const char* parameter) { return models().Plans().GetOpenPlan() && diaPlanShowCloseDialog(parameter); }

int e3PlanDisplayModel() {
    int isOn = 0;
    if (!diaGetCheckValue("display_model", &isOn)) return 0;
    diaPlanSetDisplayModelField(isOn);
    diaPlanApplyDisplayModel(isOn);
    return 1;
}

int e3DoSelectedDifferencesToModel() {
    return forSelected([](model::PlanService_c& plans, int object) { return plans.Accept(object, diaPlanGetActionList()); });
}
int e3RejectSelectedObjects() { return forSelected(&model::PlanService_c::Reject); }
int e3IgnoreSelectedObjects() { return forSelected(&model::PlanService_c::Ignore); }
int e3UnignoreSelectedObjects() { return forSelected(&model::PlanService_c::Unignore); }

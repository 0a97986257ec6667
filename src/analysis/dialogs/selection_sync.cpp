/*
 * Hands the selected parts to the active analysis model and marks their results, unless an option,
 * a limit or the flag isOn, which callers can switch off and put back, prevents it.
 */
#include "analysis/dialogs/selection_sync.h"

#include <utility>

#include "analysis/manager/analysis_results.h"
#include "analysis/manager/engine_messages.h"
#include "analysis/manager/model_display.h"
#include "analysis/manager/model_manager.h"
#include "analysis/manager/result_view.h"
#include "base/options/opt_options.h"
#include "calvix/model.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {
bool isOn = true;
}

bool adSetSelectionSynchronised(bool on) { return std::exchange(isOn, on); }

void adSynchroniseSelection() {
    analysis::AnalysisModel_i* const model = isOn ? analysisGetCurrentModel() : nullptr;
    optOptions_c& options = optOptions_c::Get();
    if (!model || options.GetBool("QZ_AD_DISABLE_SELECTION_SYNCH")) return;
    if (analysisIsHighlightShown()) analysisRefreshDisplay();
    const Ids_t parts = analysisSelectedPartIds();
    analysisTestSelectionMessages(parts);
    const int limit = options.GetInt("QZ_AD_SELECTION_SYNCH_LIMIT");
    // A limit below 1 means none; with 100, a selection of 101 parts is not passed on.
    if (limit >= 1 && std::ssize(parts) > limit) return;
    // Selecting in the model may change the selection again, and the flag keeps that from starting
    // another round.
    isOn = false;
    model->SelectObjects(parts);
    analysisMarkResultsOf(parts);
    isOn = true;
}

void adSelectObjectIds(const Ids_t& ids) {
    for (const int id : ids) selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
}

/*
 * Runs a change between a savepoint and its deletion, and rolls back to the savepoint if Cancel
 * was pressed. The nested scopes set the order: the cancellable part is over before the rollback
 * begins, and the box stays until the rollback is done.
 */
#include "model/operations/whole_change.h"

#include "base/messages/message_status.h"
#include "base/messages/status_message.h"
#include "base/model_library.h"
#include "corpa/objects/cancellable_change.h"
#include "fundora/cancel.h"
#include "fundora/long_work.h"
#include "view/drawers/shown_change.h"
#include "view/selection/operation_lists.h"
#include "view/selection/selection_table.h"

bool mopChangeWhole(std::string_view message, const std::function<void()>& change) {
    diaForgetReadRefusal();  // that the same was cancelled before
    const drSelection_t selected = sel_get_selected_rows();
    int before = models().CreateSavepoint();
    const drShownChange_c shown;
    bool isCancelled = false;
    {
        const cnclBox_c box(selected.size(), message);
        {
            const model::CancellableChange_c cancellable;
            change();
            // Asked while the cancellable scope still exists, before its destructor runs.
            isCancelled = cncl_cancel_pressed();
        }
        const drTakingBack_c takingBack;
        if (isCancelled) models().RollbackToSavepoint(before);
    }
    models().DeleteSavepoint(before);
    if (!isCancelled) return true;
    // Selecting anew is left out where the selection came through unchanged.
    if (sel_get_selected_rows() != selected) {
        selt_unselect_all();
        selt_add_list(selected, true);
    }
    msgShowCancelled();
    return false;
}

#include "model/operations/whole_change.h"

#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/tools/progress.h"
#include "corpa/objects/cancellable_change.h"
#include "view/selection/operation_lists.h"
#include "view/selection/selection_table.h"

bool mopChangeWhole(std::string_view message, const std::function<void()>& change) {
    const drSelection_t selected = sel_get_selected_rows();
    int before = models().CreateSavepoint();
    bool isCancelled = false;
    {
        const Progress_c progress(message);
        {
            const model::CancellableChange_c cancellable;
            change();
            isCancelled = Progress_c::IsCancelled();
        }
        if (isCancelled) models().RollbackToSavepoint(before);
    }
    models().DeleteSavepoint(before);
    if (!isCancelled) return true;
    if (sel_get_selected_rows() != selected) {
        selt_unselect_all();
        selt_add_list(selected, true);
    }
    msgShowByMode("info", "operation_canceled", msgPrompt);
    return false;
}

#include "view/world/view_worlds.h"

#include <utility>

#include "corpa/model/model.h"
#include "dialogs/views/view_dialogs.h"
#include "model/lifecycle/undo_redo.h"
#include "plana/drawings.h"
#include "shell/views/application_view.h"
#include "view/selection/selection_table.h"

static int canDelete = 1;

int wrld_set_world_deletion(int on) { return std::exchange(canDelete, on); }
int wrld_clear_view_graphics(int view, int keep) { return applClearViewGraphics(view, keep); }

int wrld_delete_view(int view) {
    if (applIsViewOpen(view)) selt_unselect_object(view, 0);
    wrld_clear_view_graphics(view, 0);
    const int result = gr_delete_view(view);
    drawings::Drawings_i::Get(0)->DisplayChanged();
    return result;
}

int wrld_delete_modelling_world(int view) {
    if (!canDelete) return 1;
    const int before = wrld_set_world_deletion(0);  // its windows close meanwhile
    const int result = wrld_delete_view(view);
    wrld_set_world_deletion(before);
    cmdCloseUndoStep();
    diaRefreshViewLists();
    model::Model_i::Get()->NotifyViewClosed(view);
    return result;
}

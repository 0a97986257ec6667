/*
 * Runs one release or reset after another for a model that is being closed, from attribute dialogs
 * and analysis through profile catalog, view rows and selection to the caches of drawn
 * representations and view records.
 */
#include "shell/lifecycle/release_state.h"

#include "analysis/dialogs/load_combinations.h"
#include "analysis/dialogs/load_dialogs.h"
#include "analysis/manager/model_manager.h"
#include "base/model_library.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "catalogs/sketch/sketch_editor.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "shell/lifecycle/close_model.h"
#include "view/drawers/representation_cache.h"
#include "view/scene/graphics_objects.h"
#include "view/selection/pick_state.h"
#include "view/table/view_table.h"

void wrld_close_model_state() {
    gr_close_all_attr_dialogs();
    analysisManagerModelClosed();
    crossSectionEditorModelClosed();
    loadDialogsResetState();
    diaProfileCatalogCacheRelease();
    diaProfileDialogRelease();
    glRemoveClosedModelRows();
    // The selection is reset only at reopen state 0; with another value it stays, while the other
    // steps run regardless.
    if (cmdGetReopenState() == 0) selResetModelState();
    drResetRepresentationCache();
    models().RemoveCompactionCallback(1, "dglUpdatePlaneIdAfterCompactingCB");
    diaResetCombinationRecords();
    applClearViewRecordCache();
}

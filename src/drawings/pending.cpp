#include "base/kit/callback.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/properties/open_drawing_attributes.h"
#include "drawings/properties/record_layouts.h"
#include "drawings/properties/view_attributes.h"
#include "drawings/properties/view_style.h"
#include "drawings/selection/selection_info.h"
#include "drawings/selection/ui_selector.h"
#include "fundora/pending_call.h"
#include "model/lifecycle/save_model.h"
#include "plana/drawings.h"
#include "view/selection/selection_table.h"

// Attribute dialog handlers
PENDING_CALLBACK(grDisplaySelectedDrawingUDAs);

// Drawing view attributes and their dialogs
PENDING_CALLBACK(grAnchorPlanOnChangeCB);
PENDING_CALLBACK(grIncluded3dAttribChanged);

void gr_view_remove_style(int) { pendingCall("gr_view_remove_style"); }

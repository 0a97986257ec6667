#include "base/kit/callback.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/properties/open_drawing_attributes.h"
#include "drawings/properties/rebar_location.h"
#include "drawings/properties/record_layouts.h"
#include "drawings/properties/view_attributes.h"
#include "drawings/properties/view_style.h"
#include "drawings/selection/picture_tables.h"
#include "drawings/selection/selection_info.h"
#include "drawings/selection/ui_selector.h"
#include "fundora/pending_call.h"
#include "model/lifecycle/save_model.h"
#include "plana/drawings.h"
#include "view/selection/selection_table.h"

// Attribute dialog handlers
PENDING_CALLBACK(grDisplaySelectedDrawingUDAs);
PENDING_CALLBACK(grRebarDimensionsNeededCB);

// Grid and grid line properties
// View mark panel content editing
PENDING_CALLBACK(grRebarMarkLeaderLineTypeChangedCB);
PENDING_CALLBACK(grNeighborRebarMarkLeaderLineTypeChangedCB);

// Drawing view attributes and their dialogs
PENDING_CALLBACK(grAnchorPlanOnChangeCB);
PENDING_CALLBACK(grIncluded3dAttribChanged);

// Hatch selection and hatch attributes
PENDING_CALLBACK(grCreateHatchTableCB);
PENDING_CALLBACK(grHatchAutomaticChangeCB);
PENDING_CALLBACK(gratPanelHatchNameChangeCB);
PENDING_CALLBACK(gratPanelHatchAutomaticChangeCB);
PENDING_CALLBACK(gratPanelPartHatchScaleXChangeCB);
PENDING_CALLBACK(gratPanelPartHatchScaleYChangeCB);
PENDING_CALLBACK(gratPanelSectionHatchScaleXChangeCB);

// Mark dialog details
PENDING_CALLBACK(grScaleTypeChangedCB);
PENDING_CALLBACK(grLeaderLineTypeChangedCB);

// Dimension grouping table of the dimensioning dialogs
PENDING_CALLBACK(grDimGroupingTableSelectCB);
PENDING_CALLBACK(grDimElementTableSelectCB);
PENDING_CALLBACK(grDimElementTableDoubleClickCB);
PENDING_CALLBACK(grDimElementTableAddCB);
PENDING_CALLBACK(grDimElementTableRemoveCB);
PENDING_CALLBACK(grDimSelElementTableSelectCB);
PENDING_CALLBACK(grDimSelElementTableDblClickCB);
PENDING_CALLBACK(grDimElementMoveElementUpCB);
PENDING_CALLBACK(grDimElementMoveElementDownCB);

// Others
PENDING_CALLBACK(gratSymbolFilePromptOkCB);

int gr_hatch_area_clicked(const char*, double, double) { return pendingCall("gr_hatch_area_clicked"), 0; }
void gr_view_remove_style(int) { pendingCall("gr_view_remove_style"); }
int gr_customize_rebar_location(const Vector_c&, const char*) { return pendingCall("gr_customize_rebar_location"), 0; }

#include "base/kit/callback.h"
#include "fundora/pending_call.h"

// Attribute dialog handlers
PENDING_CALLBACK(grDisplaySelectedDrawingUDAs);

// Drawing view attributes and their dialogs
PENDING_CALLBACK(grAnchorPlanOnChangeCB);
PENDING_CALLBACK(grIncluded3dAttribChanged);

#include "base/kit/callback.h"
#include "fundora/pending_call.h"

// Drawing view attributes and their dialogs
PENDING_CALLBACK(grAnchorPlanOnChangeCB);
PENDING_CALLBACK(grIncluded3dAttribChanged);

#include "base/kit/callback.h"
#include "fundora/pending_call.h"
#include "misc/construction/cross_sections.h"
#include "misc/interaction/small_dialogs.h"
#include "misc/maintenance/ascii_model.h"
#include "misc/maintenance/identifier_limits.h"
#include "misc/objects/adaptivity.h"
#include "misc/objects/cut_faces.h"
#include "misc/objects/rebar_commands.h"
#include "misc/objects/weld_commands.h"

void exp_cut_faces(int, int) { pendingCall("exp_cut_faces"); }

// Small interface services

// MIS list export, shape catalog and connection browser dialogs

// Small model dialogs and queries

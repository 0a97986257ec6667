/*
 * Supplies diaProfileDefinitionAddCB through the macro, with no logic here.
 */
#include "base/kit/callback.h"
#include "fundora/pending_call.h"

PENDING_CALLBACK(diaProfileDefinitionAddCB);

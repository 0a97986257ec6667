/*
 * Hands the two template and symbol editor callbacks to PENDING_CALLBACK.
 */
#include "base/kit/callback.h"
#include "fundora/pending_call.h"

PENDING_CALLBACK(gratStartTemplateEditorCB);
PENDING_CALLBACK(gratStartSymbolEditorCB);

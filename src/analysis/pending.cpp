/*
 * Defines dialog callbacks and a few functions for design attributes; the functions report their
 * own name through pendingCall and then answer 0 or false.
 */
#include "analysis/dialogs/load_combination_defaults.h"
#include "analysis/dialogs/part_dialog.h"
#include "base/kit/callback.h"
#include "fundora/pending_call.h"

// Design parameters of analysis parts
PENDING_CALLBACK(diaMemberDesignParamTableCb);
PENDING_CALLBACK(diaMemberDesignParamTableActivateCb);
PENDING_CALLBACK(diaMemberDesignParamDefaultCb);
PENDING_CALLBACK(diaMemberDesignParamValueFormatCb);
PENDING_CALLBACK(diaMemberDesignParamValueCb);

// Design parameter value dialog and design-code factor tables
PENDING_CALLBACK(diaVamDesignParameterFormatCb);
PENDING_CALLBACK(diaVamDesignParameterOKPCB);
PENDING_CALLBACK(diaDesignCodeTableCb);
PENDING_CALLBACK(diaDesignCodeTableActivateCb);
PENDING_CALLBACK(diaDesignCodeValueFormatCb);

// Analysis part dialog fields and rules
PENDING_CALLBACK(diaCompositeBeamCB);

// Others
int diaLoadAnalysisDesignAttributes(const dia_attr_dialog_t&, const char*, const char*) {
    // The comma makes the call run first and the 0 behind it the result. The arguments have no
    // names because nothing reads them.
    return pendingCall("diaLoadAnalysisDesignAttributes"), 0;
}
int diaSaveAnalysisDesignAttributes(const char*, const char*) { return pendingCall("diaSaveAnalysisDesignAttributes"), 0; }
// The vector is left untouched, so on false a caller finds in it what it had put there.
bool lcGetDesignCodeDefaults(const std::string&, std::vector<double>&) { return pendingCall("lcGetDesignCodeDefaults"), false; }

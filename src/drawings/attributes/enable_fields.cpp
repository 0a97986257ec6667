#include "drawings/attributes/enable_fields.h"

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"

int gr_switch_on_enable_field(const char* dialog, const char* field, const char* enable) { return diaEnableOnCB(dialog, field, enable); }

void gr_switch_off_enable_field(const char* enable) {
    const int off = 0;
    if (diaIsCheckBoxOn(enable)) diaSetFieldValue(enable, &off);
}

DA_CALLBACK_AS(gr_enable_on_cb, gr_switch_on_enable_field);

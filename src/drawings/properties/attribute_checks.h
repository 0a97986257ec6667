#pragma once

struct gr_attr_dialog_t;

// Whether the values of a dialog's working set can be used: null, or the key of the message that tells what is wrong. Only enabled: what is
// not given to existing drawings and objects may be anything.
const char* gr_check_dialog_attributes(const gr_attr_dialog_t& row, bool onlyEnabled);

#pragma once

// With which values the attribute set of a dialog begins in a new model, before its file "standard" is read.

#include <string_view>

// What the fields are declared with, and what differs in sets of this dialog. Unknown dialogs get a set like any other of their layout.
bool gr_set_defaults(std::string_view dialog, void* set);  // false: no such dialog

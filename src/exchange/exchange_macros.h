#pragma once

// The imports and exports that run as macros. Each reads its format and its files from the attributes of the macro; 0: it failed.

#include "component_client/records.h"

int user_macro_4(const component::qz_macro_t&);
int user_macro_5(const component::qz_macro_t&);
int macro_7(const component::qz_macro_t&);
int macro_8(const component::qz_macro_t&);

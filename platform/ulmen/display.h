#pragma once

// Where the kits write their own messages: broken description files, refused bindings.

using kitDisplayHandler_t = int (*)(const char* text);

int kitSetDisplayHandler(kitDisplayHandler_t handler);  // answers 1; null or the start value = standard error
int kitDisplay(const char* format, ...) __attribute__((format(printf, 1, 2)));

#pragma once

// More ways to ask for options, beside those of state.h. For the library's own sources.

#include <string>

namespace drawings {

bool isTurnedOn(const char* name);               // also without a registry
int penOption(const char* name, int otherwise);  // 0 stands for none
std::string viewTitle(int drawingKind);          // of views without a name of their own

}  // namespace drawings

#pragma once

// Libraries loaded at run time. "x.dll" is looked for as libx.so, then x.so: in the folder told, else beside the program, then by the
// system's rules. Libraries that exist only on other systems are simply not there.

#include <string>
#include <string_view>

namespace os {

void* LoadModule(std::string_view name, std::string* error = nullptr);  // null when it can't be loaded
void FreeModule(void* module);
void* FindFunction(void* module, const char* name);
std::string FindModule(std::string_view name);  // the file that would be loaded; empty when there is none

}  // namespace os

#pragma once

#include <string>

// Components that a .NET method designs, while the model allows it.
int RunComponentExternalDesign(int component, const std::string& assembly, const std::string& method, bool force);  // 0 none, 3 failed
int RunObjectExternalDesign(int object, const std::string& assembly, const std::string& method, bool force);        // 1 none or started

#pragma once

// Plug-ins that insert components: what they take, by their name; 0 for other names.

#include <string>

int pluginGetInputKind(const std::string& name);      // as jointGetUserInputKind
int pluginGetComponentType(const std::string& name);  // as jointGetUserComponentType
int pluginGetRepeatCount(const std::string& name);    // secondary parts
int pluginGetPointCount(const std::string& name);
int pluginGetInputType(const std::string& name);  // 2 two points, 99 a polygon
bool pluginManagerReady();

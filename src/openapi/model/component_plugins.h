#pragma once

// Plug-ins that insert components: what they take, by their name (0 for other names), and handles that take the input of components.

#include <string>

namespace model {
struct PluginArguments_s;
}

int pluginGetInputKind(const std::string& name);      // as jointGetUserInputKind
int pluginGetComponentType(const std::string& name);  // as jointGetUserComponentType
int pluginGetRepeatCount(const std::string& name);    // secondary parts
int pluginGetPointCount(const std::string& name);
int pluginGetInputType(const std::string& name);  // 2 two points, 99 a polygon
bool pluginManagerReady();

bool dmHasPlugin(const std::string& component, int number);
bool dmStartPluginWithAttributes(int object, const std::string& name, const model::PluginArguments_s&);  // false: no handle takes it

#pragma once

// Drawing plug-ins by name. False: unknown, or refused.

#include <string>

bool grpluGetPluginName(const std::string& plugin, std::string& dialog);
bool grpluRunPlugin(const std::string& plugin);
bool grpluExplodePluginObject(int id);  // into what it has drawn

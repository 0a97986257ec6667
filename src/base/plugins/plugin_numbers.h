#pragma once

// Where components go by numbers, plug-ins have negative ones.

#include <string>

int PluginNumberByName(const std::string& plugin);  // 0: none
bool PluginNameByNumber(int number, std::string& plugin);
bool PluginDisplayName(const std::string& plugin, std::string& shown);

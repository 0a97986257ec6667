#pragma once

#include <string>
#include <vector>

// Checks of all descriptions that were read: each line tells an object and what it lacks. The program fenestra_check prints them.

namespace fenestra {

std::vector<std::string> FindBrokenLinks();      // to states, inputs, commands, actions, menus that no description has
std::vector<std::string> FindUnknownToSystem();  // callbacks that no table binds, fields of the system without description, texts

}  // namespace fenestra

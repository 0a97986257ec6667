#pragma once

#include <string>

namespace catalogs {

// The normal form of a profile as numbering compares it: all dimensions rounded as the option says. Numbers in stored models stand for it.
std::string ProfileNameForNumbers(const std::string& profile);

}  // namespace catalogs

#pragma once

#include <string>

namespace catalogs {

// The normal form of a profile as numbering compares it: with dimensions rounded as the option says, unless that is another sheet, as 1.3
// is for 1.25. Numbers in stored models stand for it; in models of before all dimensions were rounded.
std::string ProfileNameForNumbers(const std::string& profile, bool isOfBefore = false);

}  // namespace catalogs

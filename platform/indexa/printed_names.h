#pragma once

#include <string>

namespace catalogs {

// How drawings and lists name a profile: as it is stored, or with its sizes in inches as the trade writes them, PL3/8X6 for PL9.525*152.4.
std::string PrintedProfile(const std::string& profile, const std::string& times = "X");

}  // namespace catalogs

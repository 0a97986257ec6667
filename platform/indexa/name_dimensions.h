#pragma once

// "ANG120*10": which dimensions the names of a profile tell, in the order of their values.

#include <string>
#include <vector>

class pdbProfileItem_c;

namespace catalogs {

struct ClbItem_s;

std::vector<std::string> NameSymbols(const std::string& profile);  // of the catalog; none: it has no such profile, or one of fixed size
std::vector<std::string> NameSymbols(const ClbItem_s&);
std::vector<std::string> NameSymbols(const pdbProfileItem_c&);  // the shown variables, if it has several sections

}  // namespace catalogs

#pragma once

// "TAPER400*200": what the names of a profile with several sections tell.

#include <string>
#include <vector>

class pdbProfileItem_c;

namespace catalogs {

std::vector<std::string> NameSymbols(const pdbProfileItem_c&);  // the shown variables, in the order of their values

}  // namespace catalogs

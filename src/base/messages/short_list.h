#pragma once

// Names for one line of a message: "P/1, P/2, P/3 + 12", where there are 12 more.

#include <string>
#include <vector>

std::string msgShortList(const std::vector<std::string>& names);

#pragma once

// Files whose whole name matches a regular expression. A header of its own, because <regex> is slow to compile.

#include <regex>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tools {

std::vector<std::string> FindFilesInDirectory(std::string_view folder, const std::regex& pattern);              // in natural order
std::set<std::string> FindFilesInDirectories(std::span<const std::string> folders, const std::regex& pattern);  // each name once

}  // namespace tools

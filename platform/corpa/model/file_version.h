#pragma once

// Which version of a file somebody has read: by its size, its time and, where these differ, by what stands in it.

#include <string>

namespace model {

std::string FileStamp(const std::string& path);                           // its size and time; empty: there is no such file
std::string FileVersion(const std::string& path);                         // its stamp, and a sum of its bytes
bool IsSameVersion(const std::string& version, const std::string& path);  // also of a copy with another time

}  // namespace model

#pragma once

#include <string>

namespace environment {

bool IsWholeFile(const std::string& path);  // of options or attribute definitions: it holds just what was written into it

}  // namespace environment

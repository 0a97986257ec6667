#pragma once

// The program of an engine. For the library's own sources.

#include <string>
#include <vector>

namespace analysis {

struct EngineProgram_s {
    std::string path;  // absolute, or beside the running program; empty: it can't calculate
    std::vector<std::string> arguments;
};
EngineProgram_s programOf(const std::string& engine);

}  // namespace analysis

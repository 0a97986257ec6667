#pragma once

// The settings file beside the clash engine's library, for an engine that runs inside the program.

#include <optional>
#include <string>

struct clashEngineFiles_s {
    std::string input, rules;
};
// Sets the engine's environment variables, and keeps a log of the input or plays one back, as the file says; then `files` names other ones.
// The folders in which the engine looks for more libraries, each with a ':' behind it. Nullopt, and a message, when the file can't be read.
std::optional<std::string> clashReadEngineSettings(const std::string& file, clashEngineFiles_s& files);

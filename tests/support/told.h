#pragma once

#include <gtest/gtest.h>

#include <sstream>
#include <string>

#include "shell/startup/appl_script.h"

// Plays a script, and answers what the program tells meanwhile.
inline std::string Told(const std::string& script) {
    static std::string told;
    told.clear();
    std::istringstream lines(script);
    for (std::string line; std::getline(lines, line);)
        EXPECT_TRUE(vgRunScriptLine(line.c_str(), [](const char* text) { told += text; })) << line;
    return told;
}

#pragma once

#include <gtest/gtest.h>

#include <sstream>
#include <string>
#include <vector>

#include "shell/startup/appl_script.h"
#include "support/system.h"

// A test in a new model whose steps are lines as scripts have them ("VorskGirdex --help"). One that can't be done is a failure.
class Steps : public testing::Test {
protected:
    Steps() { system.NewModel(); }

    static void Do(const std::vector<std::string>& lines) {
        for (const std::string& line : lines) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    }
    static void Play(const std::string& script) {
        std::istringstream lines(script);
        for (std::string line; std::getline(lines, line);) Do({line});
    }
    System system;
};

#pragma once

#include <string>
#include <utility>
#include <vector>

#include "os/environment.h"
#include "os/process.h"

// A disabled test of this program, run in a process of its own: the partner in tests of what several programs share.
inline std::optional<os::Process_c> startStep(const std::string& test, std::vector<std::pair<std::string, std::string>> environment,
                                              const std::string& output = "/dev/null") {
    return os::Start(os::ExecutablePath(), {"--gtest_filter=" + test, "--gtest_also_run_disabled_tests"},
                     {.environment = std::move(environment), .output = output});
}
inline int runStep(const std::string& test, std::vector<std::pair<std::string, std::string>> environment,
                   const std::string& output = "/dev/null") {
    auto run = startStep(test, std::move(environment), output);
    return run ? run->Wait().value_or(-1) : -1;
}

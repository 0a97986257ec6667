#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "os/process.h"
#include "support/folders.h"

// The real host program with a home folder of its own, for what one process can't show: fresh starts, broken installations, two at a time.
// Scripts as shell/startup/appl_script.h tells.
class HostProgram {
public:
    explicit HostProgram(const std::string& installation = runFolder()) : installation(installation) {}

    struct Result_s {
        int code;
        std::string output, log, errors;
    };
    Result_s Run(const std::string& script, std::vector<std::string> arguments = {});  // it need not save its work
    std::optional<os::Process_c> Start(std::vector<std::string> arguments, const std::string& output);

    std::vector<std::pair<std::string, std::string>> environment;  // variables besides those of the home folder
    std::vector<std::string> startedBy;                            // {"prlimit", "--data=200000000"}: it may take no more memory
    const TemporaryFolder home;

private:
    std::string installation;
};

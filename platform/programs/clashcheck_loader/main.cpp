// clashcheckldr clash: runs the clash engine that stands beside it, on the files that CLASHCHECK_IN and its kin name.

#include <unistd.h>

#include <cstdio>
#include <string>
#include <string_view>

#include "os/environment.h"
#include "os/library.h"

// Checks the arguments and the environment, lowers its own priority, then loads the engine and
// returns the engine's result as its exit code.
int main(int count, char** words) {
    enum Result_e { Failed = 1, WrongArguments = 2 };
    if (count == 2 && std::string_view(words[1]) == "--version") {
        std::puts("clashcheckldr 1");
        return 0;
    }
    const std::string data = os::GetEnv("CLASHCHECK_IN"), rules = os::GetEnv("CLASHCHECK_RULES"), output = os::GetEnv("CLASHCHECK_OUT"),
                      control = os::GetEnv("CLASHCHECK_CONTROL");
    // An unset name and an empty one are treated alike, as long as GetEnv gives an empty string
    // for both.
    if (count != 2 || std::string_view(words[1]) != "clash" || data.empty() || rules.empty() || output.empty() || control.empty()) {
        std::fputs("clashcheckldr: started by the program, with CLASHCHECK_IN, _RULES, _OUT and _CONTROL\n", stderr);
        return WrongArguments;
    }
    if (nice(5) == -1) std::fputs("clashcheckldr: its priority stays as it is\n", stderr);
    const std::string program = os::ExecutablePath();
    std::string error;
    // The folder is kept with its slash: /opt/tool/clashcheckldr gives /opt/tool/. Without a
    // slash, rfind gives npos, npos + 1 is 0, and the bare name is left.
    void* engine = os::LoadModule(program.substr(0, program.rfind('/') + 1) + "clashcheck.dll", &error);
    // The cast checks nothing: these four strings and the int must match what the engine defines.
    const auto run = reinterpret_cast<int (*)(const char*, const char*, const char*, const char*)>(
        engine ? os::FindFunction(engine, "doClashCheck") : nullptr);
    if (!run) {
        std::fprintf(stderr, "clashcheckldr: no engine: %s\n", error.c_str());
        return Failed;
    }
    return run(data.c_str(), rules.c_str(), output.c_str(), control.c_str());
}

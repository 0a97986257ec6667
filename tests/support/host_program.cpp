/*
 * Runs the installed program as a child process in a temporary home folder and collects what it
 * leaves there. Run writes the script, lets Start launch the program, waits, and reads output and
 * logs from that home.
 */
#include "support/host_program.h"

HostProgram::Result_s HostProgram::Run(const std::string& script, std::vector<std::string> arguments) {
    const std::string lines = home / "script.txt", output = home / "output.txt",
                      logs = home / ".local/state/vorskgirdex/VorskGirdex_tester.";
    writeFile(lines, script + "\ndiscard\n");
    // The trace option goes in front of the caller's own arguments.
    arguments.insert(arguments.begin(), {"--trace", lines});
    auto program = Start(arguments, output);
    if (!program) return {-1, "", "", ""};
    // A file that was never written counts as empty; readFile alone would fail the test.
    const auto read = [](const std::string& path) { return std::filesystem::exists(path) ? readFile(path) : ""; };
    const auto readLog = [&](const std::string& name) {  // in the current folder when nobody has told where it belongs
        return read(home / ".local/state/vorskgirdex/" + name) + read(home / name);
    };
    // -1 stands both for a failed start and for a wait that ends without an exit code.
    const int code = program->Wait(110000).value_or(-1);
    return {code, read(output), readLog("VorskGirdex_tester.log"), readLog("VorskGirdex_tester.err")};
}

// The order of words matters to env: -i, then the variables, then the command. With startedBy
// {"prlimit", "--data=200000000"} env starts prlimit, which in turn starts the program.
std::optional<os::Process_c> HostProgram::Start(std::vector<std::string> arguments, const std::string& output) {
    // Nothing of the test's own environment: a system that it has started has written its options there.
    std::vector<std::string> words{"-i", "PATH=/usr/bin:/bin", "HOME=" + home.path().string(), "USERNAME=tester"};
    for (const auto& [name, value] : environment) words.push_back(name + "=" + value);
    words.insert(words.end(), startedBy.begin(), startedBy.end());
    words.push_back(installation + "/bin/VorskGirdex");
    words.insert(words.end(), arguments.begin(), arguments.end());
    return os::Start("/usr/bin/env", std::move(words), {.folder = home.path(), .output = output});
}

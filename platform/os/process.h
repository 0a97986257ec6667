#pragma once

// Starting programs, never through a shell.

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace os {

std::vector<std::string> SplitCommandLine(std::string_view);  // "…" groups, \" inside is a quote, any other '\' stays

struct StartOptions_s {
    std::string folder{};                                            // the program's current folder; empty: ours
    std::vector<std::pair<std::string, std::string>> environment{};  // besides ours
    std::string output{};                                            // a file for both streams
    bool ownGroup = true;                                            // not ended by the keyboard interrupt of our terminal
};

class Process_c {  // its end lets the program run on
public:
    ~Process_c();
    Process_c(Process_c&& other) noexcept;
    Process_c& operator=(Process_c&& other) noexcept;

    int Id() const { return id; }
    bool IsRunning();
    std::optional<int> Wait(int ms = -1);  // the exit code, 128 + signal when it was killed; nullopt at the time limit
    bool Stop(int graceMs = 2000);         // asks it to end, then ends it; true when it is gone
    void Detach();

private:
    friend std::optional<Process_c> Start(std::string_view, std::vector<std::string>, const StartOptions_s&);
    Process_c(int id, bool ownGroup) : id(id), ownGroup(ownGroup) {}
    int id;
    bool ownGroup;
    std::optional<int> code;  // once it has ended
};

// The program is looked up as a path, a plain name in PATH only; then both without ".exe". Nullopt when there is none or it can't be
// started. None is taken from a distrusted folder (os/inside.h).
std::optional<Process_c> Start(std::string_view program, std::vector<std::string> arguments, const StartOptions_s& = {});

std::string FindProgram(std::string_view program);     // what Start would run; empty when there is none
int CountProcesses(std::string_view pieceOfPath);      // other running programs whose path contains the text
bool OpenWithDesktop(std::string_view fileOrAddress);  // false without a desktop

}  // namespace os

#pragma once

#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>

namespace tools {

int64_t program_run_time();    // milliseconds since the process began; never runs backward
int64_t GetCurrentUserTime();  // processor time of the process, in units of 100 ns
void sleep(int milliseconds);  // pauses the calling thread

class Timer_c {  // wall time since its creation
public:
    explicit Timer_c(std::string_view name) : name(name) {}
    int64_t Milliseconds() const { return std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start).count(); }
    double Seconds() const { return std::chrono::duration<double>(Clock::now() - start).count(); }
    void Restart() { start = Clock::now(); }
    const std::string& Name() const { return name; }

private:
    using Clock = std::chrono::steady_clock;
    std::string name;
    Clock::time_point start = Clock::now();
};

}  // namespace tools

#pragma once

// A table of what commands cost in models of growing size, for the benchmarks that tools/bench runs.

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <fstream>
#include <functional>
#include <limits>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "fenestra/drive.h"
#include "fenestra/services.h"
#include "fundora/text.h"
#include "shell/startup/appl_script.h"
#include "support/host_program.h"

// --- Clocks

inline bool isProcessorTime = false;

inline double now() {
    if (!isProcessorTime) return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
    timespec own;
    rusage children;
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &own);
    getrusage(RUSAGE_CHILDREN, &children);
    const auto &user = children.ru_utime, &kernel = children.ru_stime;
    return own.tv_sec + own.tv_nsec / 1e9 + user.tv_sec + kernel.tv_sec + (user.tv_usec + kernel.tv_usec) / 1e6;
}

// Processor time of the user's thread: without that of a worker which saves the model meanwhile.
inline double ownTime() {
    timespec own;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &own);
    return own.tv_sec + own.tv_nsec / 1e9;
}

// The most memory that the program has while it plays a script, in KB. It is asked until it ends: what the system tells of ended children
// begins with the size of their parent.
inline double largestSize(HostProgram& program, const std::string& script, std::vector<std::string> arguments = {}) {
    const std::string lines = program.home / "memory.txt";
    writeFile(lines, script);
    arguments.insert(arguments.begin(), lines);
    std::optional<os::Process_c> running = program.Start(arguments, program.home / "memory.out");
    double size = 0;
    while (running && !running->Wait(10)) {
        std::ifstream status("/proc/" + std::to_string(running->Id()) + "/status");
        for (std::string word; status >> word;)
            if (word == "VmHWM:") status >> size;
    }
    return size;
}

// [--cpu] [SIZES…], usually 1,000, 10,000 and 100,000. Empty: something else was asked for.
inline std::vector<int> readSizes(int argc, char** argv) {
    std::vector<int> sizes;
    for (const std::string_view word : std::span(argv + 1, argv + argc)) {
        if (word == "--cpu") {
            isProcessorTime = true;
        } else if (const int size = tools::ReadInteger(word).value_or(0); size > 0) {
            sizes.push_back(size);
        } else {
            std::fprintf(stderr, "%s [--cpu] [SIZES…]\n", argv[0]);
            return {};
        }
    }
    return sizes.empty() ? std::vector{1'000, 10'000, 100'000} : sizes;
}

using Work_t = std::function<void()>;

inline double seconds(const Work_t& work) {
    const double start = now();
    work();
    return now() - start;
}

// --- The table

class Table_c {
public:
    // With what the command leaves to the event loop. Of several times in a run the middle one counts.
    void Time(const std::string& name, const Work_t& work) {
        const double start = ownTime();
        const double time = seconds([&] {
            work();
            das_processevents(0);
        });
        Add(ownTimes, name, ownTime() - start);
        Add(rows, name, time);
    }
    void AddRun(int parts) { runs.push_back(parts); }  // runs of one size make one column, which shows the least
    bool Has(const std::string& name) const { return std::ranges::count(rows, name, &Row_s::name) > 0; }
    double Last(const std::string& name) const { return Last(rows, name); }
    double LastOwn(const std::string& name) const { return Last(ownTimes, name); }  // whichever clock the table shows

    void Print(const char* what) const {  // that the sizes count
        std::vector<int> sizes = runs;
        sizes.erase(std::ranges::unique(sizes).begin(), sizes.end());
        std::printf("%-32s", (std::string(isProcessorTime ? "ms of processor time, " : "ms on the wall clock, ") + what + ':').c_str());
        for (const int parts : sizes) std::printf("%10d", parts);
        std::printf(sizes.size() > 1 ? "    growth\n" : "\n");
        for (const Row_s& row : rows) {
            std::printf("%-32s", row.name.c_str());
            for (const int parts : sizes) {
                const double least = Least(row, parts);
                std::printf("%10.*f", least < 0.01 ? 2 : 0, least * 1000);
            }
            if (sizes.size() > 1) std::printf("%10.1f", Least(row, sizes.back()) / Least(row, sizes[sizes.size() - 2]));
            std::printf("\n");
        }
    }

private:
    static double Middle(std::vector<double> times) {
        std::ranges::sort(times);
        return times[times.size() / 2];
    }

    struct Row_s {
        std::string name;
        std::vector<std::vector<double>> times;  // for each run
    };
    void Add(std::vector<Row_s>& to, const std::string& name, double time) const {  // to the last run
        auto row = std::ranges::find(to, name, &Row_s::name);
        if (row == to.end()) row = to.insert(row, {name, {}});
        row->times.resize(runs.size());
        row->times.back().push_back(time);
    }
    double Last(const std::vector<Row_s>& of, const std::string& name) const {
        return Least(*std::ranges::find(of, name, &Row_s::name), runs.back());
    }
    double Least(const Row_s& row, int parts) const {
        double least = std::numeric_limits<double>::infinity();
        for (size_t i = 0; i < row.times.size(); ++i)
            if (runs[i] == parts && !row.times[i].empty()) least = std::min(least, Middle(row.times[i]));
        return least;
    }

    std::vector<int> runs;  // the size of each
    std::vector<Row_s> rows, ownTimes;
};

// --- Commands

inline void act(const char* action) { EXPECT_TRUE(fenestra::drive::RunAction(action)) << action; }
inline void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }

// --- Targets

inline bool holds(const char* target, double value, double most) {
    std::printf("%-32s%10.2f   at most %g%s\n", target, value, most, value <= most ? "" : "   MISSED");
    return value <= most;
}

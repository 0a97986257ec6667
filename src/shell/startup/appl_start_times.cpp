/*
 * Gathers the measured steps of the start in one list for the whole process and makes a line of
 * text from a sorted copy of it.
 */
#include "shell/startup/appl_start_times.h"

#include <algorithm>

#include "fundora/text.h"

std::vector<applStartStep_s>& applStartSteps() {
    static std::vector<applStartStep_s> steps;
    return steps;
}

std::string applDearestSteps(size_t count) {
    const auto milliseconds = [](auto time) { return std::chrono::duration<double, std::milli>(time).count(); };
    auto steps = applStartSteps();
    std::chrono::steady_clock::duration all{};
    for (const applStartStep_s& step : steps) all += step.time;
    std::ranges::stable_sort(steps, std::greater(), &applStartStep_s::time);
    // Cut only after the sum, so the total also covers the steps left out. Without min, a larger
    // count would add steps with a null name.
    steps.resize(std::min(count, steps.size()));

    std::string text = tools::FormatText("%.0f ms", milliseconds(all));
    for (const char* separator = ": "; const applStartStep_s& step : steps) {
        text += tools::FormatText("%s%s %.1f", separator, step.name, milliseconds(step.time));
        separator = ", ";
    }
    return text;
}

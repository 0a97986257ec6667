#pragma once

// How long the steps of the start take. Login logs the dearest of them.

#include <chrono>
#include <string>
#include <vector>

struct applStartStep_s {
    const char* name;
    std::chrono::steady_clock::duration time;
};
std::vector<applStartStep_s>& applStartSteps();  // in the order of their end

template <class Function>
void applTimeStep(const char* name, Function&& step) {
    const auto begin = std::chrono::steady_clock::now();
    step();
    applStartSteps().push_back({name, std::chrono::steady_clock::now() - begin});
}

std::string applDearestSteps(size_t count);  // "412 ms: resource library 180, settings 75, …"

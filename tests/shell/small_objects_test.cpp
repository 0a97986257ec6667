/*
 * Puts the memory for small objects under load, first from several threads and then with one size
 * after the other. The first test passes strings between threads through a common vector and looks
 * for damaged content. The second fills and frees the same amount in different sizes and watches
 * the memory of the process.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <functional>
#include <memory>
#include <mutex>
#include <random>
#include <string>
#include <thread>
#include <utility>
#include <vector>

// The memory that host/small_objects.cpp gives to all programs.

namespace {

using Object_t = std::string;  // each letter of it is the same

// Needs a text that isn't empty, as it compares with the first letter; the test makes none shorter
// than 16.
bool isWhole(const Object_t& object) { return object.find_first_not_of(object[0]) == Object_t::npos; }

// Reads the resident memory that Linux reports for this process, or 0 if the entry isn't found.
double memoryNow() {  // MB
    std::ifstream status("/proc/self/status");
    std::string word;
    while (status >> word && word != "VmRSS:") {
    }
    double kilobytes = 0;
    status >> kilobytes;
    return kilobytes / 1024;
}

}  // namespace

TEST(SmallObjects, KeepTheirContentWhicheverThreadGivesThemBack) {
    std::mutex mutex;
    std::vector<Object_t> common;
    int broken = 0;
    const auto work = [&](unsigned seed) {
        std::mt19937 random(seed);
        std::vector<Object_t> own;
        for (int i = 0; i < 30'000; ++i) {
            own.emplace_back(16 + random() % 600, char('a' + random() % 26));
            // Mixes old objects with new ones, so that the half given back below is not simply the
            // youngest.
            if (random() % 2) std::swap(own[random() % own.size()], own.back());
            if (own.size() < 1000) continue;
            const std::lock_guard lock(mutex);
            // After the swap this thread checks and frees strings that another thread may have
            // made. The lock also guards the count of broken ones.
            common.swap(own);
            broken += int(std::ranges::count_if(own, std::not_fn(isWhole)));
            own.resize(own.size() / 2);
        }
    };
    for (unsigned round = 0; round < 3; ++round) {  // threads that end leave what they had at hand to others
        std::vector<std::jthread> threads;
        for (unsigned i = 0; i < 4; ++i) threads.emplace_back(work, 4 * round + i);
    }
    EXPECT_EQ(broken, 0);
}

#ifndef __SANITIZE_ADDRESS__  // which holds back what it was given

TEST(SmallObjects, LeaveTheirRoomToOthersOfAnotherSize) {
    constexpr size_t many = 100 << 20;
    const auto grow = [](size_t bytes) {
        std::vector<std::unique_ptr<char[]>> objects(many / bytes);
        for (auto& object : objects) (object = std::make_unique<char[]>(bytes))[0] = 1;
        return memoryNow();
    };
    const double first = grow(48);
    // Memory that stayed bound to its first size would add about 100 MB for the next one, far
    // beyond the 50 allowed here.
    for (const size_t bytes : {80, 144, 320}) EXPECT_LT(grow(bytes), first + 50) << bytes;
}

#endif

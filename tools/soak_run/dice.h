#pragma once

#include <cstdint>
#include <initializer_list>
#include <iterator>
#include <random>

// The same seed gives the same throws with every compiler, which the standard's distributions don't promise.
class Dice_c {
public:
    explicit Dice_c(uint64_t seed) : engine(seed) {}

    int Between(int lowest, int highest) { return lowest + static_cast<int>(engine() % static_cast<uint64_t>(highest - lowest + 1)); }
    bool Percent(int chance) { return Between(1, 100) <= chance; }
    template <class List>
    auto OneOf(const List& list) {  // not an empty one
        return *std::next(std::begin(list), Between(1, static_cast<int>(std::size(list))) - 1);
    }
    template <class T>
    T OneOf(std::initializer_list<T> list) {
        return OneOf<std::initializer_list<T>>(list);
    }

private:
    std::mt19937_64 engine;
};

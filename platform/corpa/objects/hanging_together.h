#pragma once

#include <cstddef>
#include <vector>

namespace model::objects {

// For each of so many things, the first of those with which it hangs together. `eachNext(one, reach)` calls `reach` with all that it holds.
template <typename EachNext>
std::vector<size_t> HangingTogether(size_t count, const EachNext& eachNext) {
    constexpr size_t none = size_t(-1);
    std::vector<size_t> firsts(count, none);
    for (size_t first = 0; first < count; ++first) {
        std::vector<size_t> found;
        const auto reach = [&](size_t one) {
            if (firsts[one] != none) return;
            firsts[one] = first;
            found.push_back(one);
        };
        reach(first);
        for (size_t i = 0; i < found.size(); ++i) eachNext(found[i], reach);
    }
    return firsts;
}

}  // namespace model::objects

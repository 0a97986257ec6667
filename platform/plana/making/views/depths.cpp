// Sections that tell how deep recesses are.

#include "plana/making/views/sections.h"

#include <algorithm>
#include <set>
#include <string>
#include <vector>

#include "plana/making/recesses.h"
#include "plana/state.h"

namespace drawings {

namespace {

// Those that are as deep as none through which a section goes
std::vector<Recess_s> recessesOfUntoldDepth(const drView_s& front) {
    // Recesses that no section goes through are taken out of `told` by their cut, so what remains
    // there gives the depths already known. A recess that shares one of these needs no section of
    // its own and leaves `left`.
    std::vector<Recess_s> left = recessesBesideSections(front), told = recessesIn(front);
    std::erase_if(told, [&left](const Recess_s& recess) { return std::ranges::count(left, recess.cut, &Recess_s::cut) > 0; });
    std::erase_if(left, [depths = depthsOf(told)](const Recess_s& recess) { return depths.contains(recess.Depth()); });
    return left;
}

}  // namespace

std::set<long> depthsOf(const std::vector<Recess_s>& recesses) {
    std::set<long> depths;
    for (const Recess_s& recess : recesses) depths.insert(recess.Depth());
    return depths;
}

// One after the other, each through as many depths as it can tell
void addSectionsOfDepths(const drDrawing_s& d, int viewId, const std::string& label, std::vector<int>& made) {
    const drView_s front = *state().current->ViewById(viewId);
    std::vector<Recess_s> left = recessesOfUntoldDepth(front);
    while (!left.empty()) {
        const auto middleOf = [](const Recess_s& recess) { return (recess.box.min.x + recess.box.max.x) / 2; };
        // Counts different depths, not recesses: a middle at x 500 that lies in three boxes from
        // 400 to 600, deep 50, 50 and 80, counts 2. A place within 1 of a box's side does not go
        // through it.
        const auto depthsAt = [&](const Recess_s& chosen) {
            std::set<long> depths;
            for (const Recess_s& recess : left)
                if (const double x = middleOf(chosen); x > recess.box.min.x + 1 && x < recess.box.max.x - 1) depths.insert(recess.Depth());
            return depths.size();
        };
        const double x = middleOf(*std::ranges::max_element(left, {}, depthsAt));
        made.push_back(addSection(d, viewId, x, x, label));
        const size_t before = left.size();
        left = recessesOfUntoldDepth(front);
        // A section that told nothing further would be chosen again without end, so the loop stops
        // here even if recesses are left.
        if (left.size() == before) return;
    }
}

}  // namespace drawings

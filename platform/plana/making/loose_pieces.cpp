/*
 * Decides which pieces leave an elevation because the main part of their assembly lies before or
 * behind the depth of the view and isn't shown. Candidates are gathered first, by assembly and
 * box. Then those bolted to something that stays are spared. Bolts and welds are judged last,
 * since it depends on the parts left whether they still join anything.
 */
#include "plana/making/loose_pieces.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "corpa/model/model.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "plana/making/features.h"
#include "plana/state.h"

namespace drawings {

// The cross product of the axes is the direction of depth. Its z is 0 for a level look and 1 for a
// plan; below 0.5 the look is tilted by less than 30 degrees.
bool isElevation(const drView_s& view) {
    constexpr double level = 0.5;
    const drCoordinateSystem_s& system = view.system;
    return std::abs(geometry::Normalised(geometry::Cross(system.xPoint - system.origin, system.yPoint - system.origin)).z) < level;
}

bool isFitting(int piece, int main, const drCoordinateSystem_s& system) {
    constexpr double reach = 300;
    geometry::Extrema_c own, around;
    // Without a box for either one the piece counts as fitting.
    if (!extentIn(system, piece, own) || !extentIn(system, main, around)) return true;
    const auto longest = [](const geometry::Extrema_c& box) {
        const Vector_c size = box.max - box.min;
        return std::max({size.x, size.y, size.z});
    };
    // Beside a main part of 6000, a piece of 2900 is short and one of 3000 isn't.
    const bool isShort = 2 * longest(own) < longest(around);
    around.Grow(reach);
    return isShort && around.Contains(own.min) && around.Contains(own.max);
}

std::vector<int> withoutLoosePieces(std::vector<int> shown, const drView_s& view) {
    model::Model_i* library = state().modelLibrary;
    if (!library || !isElevation(view)) return shown;
    std::unordered_set<int> left(shown.begin(), shown.end());
    // A box that only touches the border of the depth is beyond it. A main part without a box
    // isn't, so its pieces stay.
    const auto isBeyond = [&view](int part) {
        geometry::Extrema_c own;
        return extentIn(view.system, part, own) && (own.max.z <= view.box.min.z || own.min.z >= view.box.max.z);
    };
    std::unordered_set<int> loose;
    for (const int id : shown) {
        if (!model().Get<db_part_s>(id)) continue;
        const int main = library->GetMainPart(library->GetAssemblyOf(id));
        if (main && main != id && !left.contains(main) && isBeyond(main) && isFitting(id, main, view.system)) loose.insert(id);
    }
    if (loose.empty()) return shown;
    // Loose pieces bolted only to each other don't hold anything: one of the other parts must be
    // shown and not loose itself.
    const auto holdsOther = [&](int part) {
        return std::ranges::any_of(library->GetBolts(part), [&](int bolts) {
            return std::ranges::any_of(library->GetConnection(bolts).parts,
                                       [&](int other) { return left.contains(other) && !loose.contains(other); });
        });
    };
    std::vector<int> gone;
    std::ranges::copy_if(loose, std::back_inserter(gone), [&](int part) { return !holdsOther(part); });
    for (const int part : gone) left.erase(part);
    std::erase_if(shown, [&](int id) {
        if (!model().Get<db_bolt_s>(id) && !model().Get<db_weld_s>(id)) return !left.contains(id);
        const std::vector<int> parts = library->GetConnection(id).parts;
        // A bolt or weld goes when it joined a piece that went and none of its parts is left. One
        // that never touched such a piece stays, whatever it joins.
        return std::ranges::any_of(parts, [&gone](int part) { return std::ranges::count(gone, part); }) &&
               std::ranges::none_of(parts, [&left](int part) { return left.contains(part); });
    });
    return shown;
}

}  // namespace drawings

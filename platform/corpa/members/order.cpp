/*
 * Gives a bar a key made of its section, length, direction and place, and sorts parts by it.
 * Order_s compares its fields in the order of declaration, so values of which the larger should
 * come first are stored negated.
 */
#include "corpa/members/order.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "corpa/members/axes.h"
#include "corpa/objects/access.h"
#include "corpa/objects/profile_data.h"

namespace model::objects {

Order_s OrderOf(int part, const PartAxes_s& axes) {
    // 2999.9999 and 3000.0001 both become 3000 once the offset is added; without it, floor would
    // part them.
    constexpr double offGrid = 0.137;  // places and lengths that differ by noise only are round numbers
    const auto rounded = [](double value) { return std::floor(value + offGrid); };
    const Vector_c middle = (axes.frame.start + axes.frame.end) / 2, &x = axes.frame.x;
    constexpr double offAxes = 0.1037, step = 0.02;  // radians; the same for both senses
    // Opposite senses fall together modulo pi: along +x it gives 0.1037, along -x as well, and
    // both are step 5.
    const double turn = std::fmod(std::atan2(x.y, x.x) + M_PI + offAxes, M_PI);
    constexpr double widest = 110, highest = 1500;  // of posts that stand on beams, as those of a railing or of a truss
    const double length = geometry::Distance(axes.frame.start, axes.frame.end);
    const bool isLow = std::max(axes.height, axes.width) < widest && length < highest;
    return {.isBeam = !IsColumn(axes) || isLow,
            .lowness = -axes.height,
            .kind = IsTube(part)                          ? 1
                    : TypeOfProfile(part) == AngleProfile ? 2
                                                          : 0,
            .narrowness = -axes.width,
            .shortness = -rounded(length),
            .direction = std::floor(turn / step),
            .x = rounded(middle.x),
            .y = rounded(middle.y),
            .z = rounded(middle.z),
            .part = part};
}

void PutInOrder(Ids_t& parts) {
    std::unordered_map<int, Order_s> places;
    for (const int part : parts) {
        PartAxes_s axes;
        // What is no bar keeps the defaults: its lowness of 0 sorts after the negative one of a
        // bar that has a height.
        places[part].part = part;
        if (IsBar(part, axes)) places[part] = OrderOf(part, axes);
    }
    std::ranges::sort(parts, {}, [&places](int part) { return places.at(part); });
}

int FirstInOrder(Ids_t parts) {
    if (parts.size() > 1) PutInOrder(parts);
    return parts.empty() ? 0 : parts.front();
}

}  // namespace model::objects

#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <cmath>

#include "corpa/records/load.h"
#include "geometry/vector_math.h"

// What many pieces bring to a bar, gathered to a few straight courses.

using geometry::Distance;
using geometry::Dot;

namespace analysis::spreading {

namespace {

bool goesOn(const Load_s& course, const Load_s& next) {  // straight on
    if (course.object != next.object || std::abs(course.to - next.from) > 1e-9) return false;
    const double least = 1e-5 * std::max(geometry::Length(next.force), geometry::Length(next.forceTo));
    const Vector_c expected = course.forceTo + (course.forceTo - course.force) * ((next.to - next.from) / (course.to - course.from));
    return Distance(course.forceTo, next.force) <= least && Distance(expected, next.forceTo) <= least;
}

}  // namespace

// Each a straight course with the same sum and middle. What acts near an end of its tenth gets a shorter one, or it would pull there
// and push beyond.
void Spreader_c::AddTenths(const Tenths_s& tenths, const db_load_s* load) {
    const size_t first = result.size();
    for (const auto& [place, sum] : tenths.forces) {
        const double whole = 0.1 * frame.bars[static_cast<size_t>(place.first)].Length(), shortest = std::min(10 / whole, 1.0);
        const double square = Dot(sum.force, sum.force), middle = square > 0 ? Dot(sum.turned, sum.force) / square : 0.5;
        const bool hasOneWay = Distance(sum.turned, sum.force * middle) <= 0.01 * std::sqrt(square) && middle >= 0 && middle <= 1;
        const double share = hasOneWay ? std::clamp(3 * std::min(middle, 1 - middle), shortest, 1.0) : 1;
        const double begin = middle < 0.5 ? 0 : 1 - share, length = share * whole;
        const Vector_c turned = hasOneWay ? sum.force * std::clamp((middle - begin) / share, 1 / 3.0, 2 / 3.0) : sum.turned;
        Load_s made;
        made.object = place.first;
        made.from = (place.second + begin) / 10;
        made.to = (place.second + begin + share) / 10;
        made.force = (sum.force * 4 - turned * 6) / length;
        made.forceTo = (turned * 6 - sum.force * 2) / length;
        if (result.size() > first && goesOn(result.back(), made)) {
            result.back().to = made.to;
            result.back().forceTo = made.forceTo;
            continue;
        }
        Load_s& kept = Make(LOAD_BAR, place.first, load);
        kept.from = made.from;
        kept.to = made.to;
        kept.force = made.force;
        kept.forceTo = made.forceTo;
    }
}

}  // namespace analysis::spreading

/*
 * Turns one temperature load into a load on each bar it covers, where a part may lie in the frame
 * as several bars in a row. The middle of the whole row decides, so the pieces of a bent part are
 * judged by the same point.
 */
#include "calvix/spreading/spreader.h"

#include <algorithm>

#include "calvix/state.h"
#include "corpa/records/load.h"

// Parts that get warmer or colder.

namespace analysis::spreading {

// Of the parts whose middles lie in the box about the picked points; of bent ones that between their ends
bool Spreader_c::Covers(const db_load_s& load, const Bar_s& bar, const Vector_c& middle) const {
    // A load that names a part ignores the box, and reaches the bar through its twin as well.
    if (load.part) return load.part == bar.part || load.part == bar.twin;
    if (load.points.size() < 2 || !Passes(load, bar.part)) return false;
    const Vector_c &a = load.points[0], &b = load.points[1];
    const auto isWithin = [&bar](double value, double one, double other, double reach) {
        // The two points may come in either order. With 0 and 1000, a load reach of 100 and a bar
        // reach of 50, middles from -150 to 1150 count.
        return value >= std::min(one, other) - reach - bar.reach && value <= std::max(one, other) + reach + bar.reach;
    };
    return isWithin(middle.x, a.x, b.x, load.reach[0]) && isWithin(middle.y, a.y, b.y, load.reach[1]) &&
           isWithin(middle.z, a.z, b.z, load.reach[2]);
}

bool Spreader_c::IsWarmed(int part, int group) const {
    return std::ranges::any_of(ids, [&](int id) {
        const auto* load = db().Get<db_load_s>(id);
        return load && load->type == DB_TEMPERATURE_LOAD && load->part == part && load->loadGroup == group;
    });
}

void Spreader_c::AddTemperature(const db_load_s& load) {
    // Relies on the pieces of a part being neighbours in the list, from IsFirst to IsLast: first
    // is carried over from one round to the next.
    for (size_t i = 0, first = 0; i < frame.bars.size(); ++i) {
        const Bar_s& bar = frame.bars[i];
        if (bar.IsFirst()) first = i;
        size_t last = i;
        while (!frame.bars[last].IsLast()) ++last;
        if (!Covers(load, bar, (frame.bars[first].a + frame.bars[last].b) / 2)) continue;
        Load_s& made = Make(LOAD_TEMPERATURE, static_cast<int>(i), &load);
        const int twin = load.part && load.part == bar.twin ? bar.part : bar.twin;
        // With 20 on the part and 30 on its twin in the same group, the bar gets 10 from one load
        // and 15 from the other, 25 together.
        const double share = load.part && twin && IsWarmed(twin, load.loadGroup) ? 0.5 : 1;  // both have their own: the mean counts
        made.change = load.temperatures[0] * share;
        made.acrossY = load.temperatures[1] * share;
        made.acrossZ = load.temperatures[2] * share;
        // Per mille of the whole part's length, not the piece's: 3 over 6000 gives 0.5 in each
        // piece.
        made.strain = load.temperatures[3] * share / std::max(bar.whole, bar.Length()) * 1000;
    }
}

}  // namespace analysis::spreading

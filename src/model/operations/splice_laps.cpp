/*
 * Lengthens the two bars of a splice so that they overlap as it demands, and takes this back when
 * the splice goes. How far each bar was lengthened is stored with the splice as two attributes,
 * and a change applies just the difference between the new and the stored lap. A small class
 * remembers the offsets of spliced ends, so that a new cover for the whole bar doesn't undo the
 * laps.
 */
#include "model/operations/splice_laps.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "base/model_library.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/splices.h"
#include "corpa/records/crud.h"
#include "geometry/vector_math.h"

using model::objects::FirstLap, model::objects::SecondLap;

namespace {

enum JointType_e { LapLeft, LapRight, LapBoth };

bool lengthen(coRebar_c& bars, bool atEnd, double by) {
    if (by == 0) return true;
    constexpr int lengthOfLeg = 2;  // else it is the distance from the last point
    const int type = atEnd ? bars.GetEndOffsetType() : bars.GetStartOffsetType();
    // A leg grows with its length, but a distance from the last point has to shrink for the bar to
    // get longer. To add 100, a leg of 300 becomes 400 and a distance of 40 becomes -60.
    const double offset = (atEnd ? bars.GetEndOffset() : bars.GetStartOffset()) + (type == lengthOfLeg ? by : -by);
    return (atEnd ? bars.SetEndOffset(offset) : bars.SetStartOffset(offset)) && bars.Modify();
}

struct Lap_s {  // how far each of the bars runs on beyond the joint
    double first = 0, second = 0;
};

Lap_s lapOf(const coRebarSplice_c& splice, double gap) {
    // The gap has to be bridged before the overlap begins. A lap of 500 over a gap of 20 takes
    // 520, which is 260 for each bar with LapBoth. Bars that overlap by 600 already have a gap of
    // -600 and get 0.
    const double length = std::max(splice.GetLapLength() + gap, 0.0);  // less where they overlap already
    switch (splice.GetJointType()) {
        case LapLeft: return {0, length};
        case LapRight: return {length, 0};
        case LapBoth: return {length / 2, length / 2};
        default: return {gap / 2, gap / 2};  // in a coupler or a weld they touch
    }
}

// How far the bars end from each other, as each has its cover there.
double gapBetween(const coRebar_c& first, bool atEnd, const coRebar_c& second, bool atOtherEnd) {
    const std::vector<BarLine_s> bars = first.GetBarPolylines(), others = second.GetBarPolylines();
    if (bars.empty() || others.empty()) return 0;
    // The first bar of each group stands for the others.
    const std::vector<Vector_c>&one = bars.front().points, &other = others.front().points;
    if (one.size() < 2 || other.size() < 2) return 0;
    const Vector_c &end = atEnd ? one.back() : one.front(), &inner = atEnd ? one[one.size() - 2] : one[1];
    // Measured along the direction in which the first bar leaves its end. If it ends at 1000 and
    // the other begins at 1020, the gap is 20; if that begins at 900, it is -100, an overlap.
    return geometry::Dot((atOtherEnd ? other.back() : other.front()) - end, geometry::Normalised(end - inner));
}

bool lapBars(int id, const coRebarSplice_c& splice, bool isJoined) {
    const std::unique_ptr<coRebar_c> first(model::GetCoCreatorInterface()->OpenRebar(splice.Record().first)),
        second(model::GetCoCreatorInterface()->OpenRebar(splice.Record().second));
    if (!first || !second) return false;
    const auto [atEnd, atOtherEnd, doMeet] = model::objects::EndsOfSplice(splice.Record().first, splice.Record().second);
    Lap_s former;
    models().GetAttribute(id, FirstLap, former.first);
    models().GetAttribute(id, SecondLap, former.second);
    // The bars are measured with their present laps, so these are added to get the gap without
    // them. After laps of 260 each over a gap of 20, the measured gap is -500, and -500 + 520
    // gives 20 again. Lapping twice therefore changes nothing.
    const double gap = gapBetween(*first, atEnd, *second, atOtherEnd) + former.first + former.second;
    // Without a joint both laps become 0, and the bars shrink by what was stored.
    const Lap_s lap = isJoined && doMeet ? lapOf(splice, gap) : Lap_s{};
    // Each lap is stored right after its bar has changed. If the second bar then fails, the first
    // one's lap is still on record and can be taken back.
    return lengthen(*first, atEnd, lap.first - former.first) && models().SetAttribute(id, FirstLap, lap.first) &&
           lengthen(*second, atOtherEnd, lap.second - former.second) && models().SetAttribute(id, SecondLap, lap.second);
}

}  // namespace

bool mopLapBars(int id) {
    coRebarSplice_c splice;
    return splice.Select(id) && lapBars(id, splice, true);
}

void mopUnlapBars(int id) {
    const int type = models().dbGetObjectType(id);
    if ((type != DB_REBAR && type != DB_REBAR_SPLICE) || productmodel::RefuseLocked(id)) return;
    const Ids_t splices = type == DB_REBAR ? models().GetRelated(id, DB_REBAR_SPLICE) : Ids_t{id};
    // Checked for all splices before the first bar changes, so that a locked one doesn't leave the
    // work half done.
    if (std::ranges::any_of(splices, productmodel::RefuseLocked)) return;  // it stays, and the bar with it
    for (const int one : splices)
        if (coRebarSplice_c splice; splice.Select(one)) lapBars(one, splice, false);
}

mopSplicedEnds_c::mopSplicedEnds_c(const coRebar_c& bars) {
    const int id = bars.GetId();
    for (const int one : models().GetRelated(id, DB_REBAR_SPLICE)) {
        coRebarSplice_c splice;
        double lap = 0;
        // A splice without a stored lap hasn't lengthened this bar, so its end follows the new
        // cover like a free one.
        if (!splice.Select(one) || !models().GetAttribute(one, FirstLap, lap)) continue;
        const auto [atEnd, atOtherEnd, doMeet] = model::objects::EndsOfSplice(splice.Record().first, splice.Record().second);
        if (!doMeet) continue;
        // The same bar may be first in one splice and second in another, and the end that counts
        // depends on that.
        if (splice.Record().first == id ? atEnd : atOtherEnd)
            end = {bars.GetEndOffsetType(), bars.GetEndOffset()};
        else
            start = {bars.GetStartOffsetType(), bars.GetStartOffset()};
    }
}

bool mopSplicedEnds_c::Keep(coRebar_c& bars) const {
    // Exact comparison is enough, as the offsets were copied from the bar. Both ends are compared
    // before either is written back. Modify isn't called here, so that is left to the caller.
    const bool startChanges = start && (start->type != bars.GetStartOffsetType() || start->offset != bars.GetStartOffset()),
               endChanges = end && (end->type != bars.GetEndOffsetType() || end->offset != bars.GetEndOffset());
    if (startChanges) {
        bars.SetStartOffsetType(start->type);
        bars.SetStartOffset(start->offset);
    }
    if (endChanges) {
        bars.SetEndOffsetType(end->type);
        bars.SetEndOffset(end->offset);
    }
    return startChanges || endChanges;
}

#include "calvix/framing/builder.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <string>

#include "calvix/bodies.h"
#include "calvix/connectivity.h"
#include "calvix/state.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"

// How two bars are joined that meet.

using geometry::Dot;

namespace analysis::framing {

namespace {

// A beam that runs past the side of a column and is fixed there, not with its end. Moved to the column's axis, it would lose the lever
// with which it bends the column.
bool isOnSideOfColumn(const Bar_s& s, const Bar_s& t, double onS, double onT) {
    const bool isColumnFirst = isUpright(s);
    const Bar_s &column = isColumnFirst ? s : t, &beam = isColumnFirst ? t : s;
    const auto* part = db().Get<db_analysis_part_s>(beam.analysisPart);
    if (!part || !beam.mayStay || !isUpright(column) || steepnessOf(beam) > 0.2 || isHingedAtItsEnds(*part)) return false;
    const Vector_c along = geometry::Normalised(beam.b - beam.a);
    const Vector_c between = isColumnFirst ? t.At(onT) - s.At(onS) : s.At(onS) - t.At(onT);
    const Vector_c ofBodies = between + beam.toMiddle - column.toMiddle, way = geometry::Normalised({-along.y, along.x, 0});
    const double depth = bodyOf(column).HalfAlong(way) + bodyOf(beam).HalfAlong(way);
    return depth > 0 && std::abs(Dot(ofBodies, way)) > 0.9 * depth;
}

// From where to where on the first one two bars run along each other and touch; they are joined at both ends of that.
std::optional<std::array<double, 2>> lapOf(const Bar_s& s, const Bar_s& t, double depth) {
    const Vector_c along = geometry::Normalised(s.b - s.a);
    if (std::abs(Dot(along, geometry::Normalised(t.b - t.a))) < 0.9998) return {};
    const auto [from, to] = std::minmax({Dot(t.a - s.a, along), Dot(t.b - s.a, along)});
    const double first = std::max(from, 0.0), last = std::min(to, s.Length());
    if (last - first <= depth) return {};
    return std::array{first / s.Length(), last / s.Length()};
}

// Columns side by side, and parts that have supports of their own, each bring their loads to the ground.
bool standBeside(const Bar_s& s, const Bar_s& t, const std::array<double, 2>& lap) {
    const auto *one = db().Get<db_analysis_part_s>(s.analysisPart), *other = db().Get<db_analysis_part_s>(t.analysisPart);
    if (!one || !other || (lap[1] - lap[0]) * s.Length() < 0.8 * std::min(s.Length(), t.Length())) return false;
    constexpr int column = 1;
    return (one->analysisClass == column && other->analysisClass == column) || (hasSupport(*one) && hasSupport(*other));
}

}  // namespace

void Builder_c::Meet(const Contact_s& contact, Meetings_s& found) {
    const auto [i, j] = contact.bar;
    auto [onS, onT] = contact.place;
    const double distance = contact.distance;
    const Join_s& join = contact.join;
    const double gap = std::max(0.0, gapBetween(bodies[i], bodies[j]));
    const Bar_s &s = frame.bars[i], &t = frame.bars[j];
    const int numberS = static_cast<int>(i), numberT = static_cast<int>(j);
    const double depth = std::max(s.reach, 0.0) + std::max(t.reach, 0.0);
    if (join.status == CONNECTION_ALWAYS) found.met.insert(std::minmax(s.part, t.part));

    if (const std::optional<std::array<double, 2>> lap = s.part == t.part || join.isMerged ? std::nullopt : lapOf(s, t, depth)) {
        const bool isNeighbour = join.status != CONNECTION_ALWAYS && (standBeside(s, t, *lap) || contact.isApart);
        for (const double place : *lap) {
            Crossing_s crossing = CrossingOf(numberS, numberT, place, geometry::PlaceOnSegment(s.At(place), t.a, t.b), join);
            crossing.slides = place == lap->back();  // else both would carry as one profile of their whole height
            if (isNeighbour)
                found.neighbours.push_back({crossing, gap, true});
            else
                found.crossings.push_back(crossing);
        }
        return;
    }

    if (contact.isApart) {
        found.neighbours.push_back({CrossingOf(numberS, numberT, onS, onT, join), gap});
        return;
    }
    const bool isBeyondLimit = model.rigidLinkLimit > 0 && distance > model.rigidLinkLimit;
    const bool isOnSide = !join.isMerged && isOnSideOfColumn(s, t, onS, onT);
    int endS = EndOf(s, onS, reachAtEnd(s, onS, t, onT)), endT = EndOf(t, onT, reachAtEnd(t, onT, s, onS));
    const bool isBrace = areAskew(s, t) && (s.At(onS).z < t.At(onT).z ? endS : endT) >= 0;  // under a rafter, which it would only twist
    const bool isOnTop = !join.isMerged && !isBrace && lieOnEachOther(s, t, onS, onT);
    const bool isLinked = join.isLinked || isOnSide || isOnTop || IsStep(contact) || (!join.isMerged && isBeyondLimit);
    const auto passBend = [](const Bar_s& bar, int& end, double& place) {  // it is no end: others stand there
        if (end < 0 || !bar.runsOn[end]) return;
        place = end;
        end = -1;
    };
    if (s.part != t.part) {
        passBend(s, endS, onS);
        passBend(t, endT, onT);
    }
    const bool isGap = endS >= 0 && endT >= 0 && hasSupportAt(s, endS) && hasSupportAt(t, endT) && distance > merged;
    if (isGap && join.status != CONNECTION_ALWAYS) return;  // as between two halves of a building
    if (const bool isFirstBelow = s.At(onS).z < t.At(onT).z; isOnTop && (isFirstBelow ? endS : endT) >= 0)
        found.laden.push_back(isFirstBelow ? End_s{numberS, endS} : End_s{numberT, endT});
    if (isOnSide) {
        const bool isBeamFirst = !isUpright(s);
        const Bar_s &beam = isBeamFirst ? s : t, &column = isBeamFirst ? t : s;
        const End_s ofBeam = isBeamFirst ? End_s{numberS, endS} : End_s{numberT, endT},
                    ofColumn = isBeamFirst ? End_s{numberT, endT} : End_s{numberS, endS};
        const Vector_c along = geometry::Normalised(beam.b - beam.a), onAxis = column.At(isBeamFirst ? onT : onS);
        if (ofBeam.end >= 0) found.besides.push_back({ofBeam, beam.a + along * Dot(onAxis - beam.a, along)});
        if (ofColumn.end >= 0) found.besides.push_back({ofColumn, ofColumn.end ? column.b : column.a});
    }
    const auto stand = [&](size_t guest, int end, const Host_s& host) {
        std::optional<Host_s>& nearest = found.hosts[guest][static_cast<size_t>(end)];
        if (!nearest || distance < nearest->distance) nearest = host;
    };
    const bool isUnasked = s.part != t.part && !isAskedFor(join);
    if (isUnasked && endS < 0 && endT < 0) {
        found.crossings.push_back(CrossingOf(numberS, numberT, onS, onT, join));
        TellOfCrossing(i, j);
    } else if (isLinked || (endS < 0 && endT < 0))
        found.crossings.push_back(CrossingOf(numberS, numberT, onS, onT, join));
    else if (endS >= 0 && endT >= 0)
        found.joints.push_back({{numberS, endS}, {numberT, endT}});
    else if (endS >= 0)
        stand(i, endS, {distance, numberT, onT});
    else
        stand(j, endT, {distance, numberS, onS});
}

// A brace that goes through a beam or column carries it there, whether somebody meant that or not.
void Builder_c::TellOfCrossing(size_t i, size_t j) {
    const Bar_s &s = frame.bars[i], &t = frame.bars[j];
    constexpr double touching = 10, square = 0.17, least = 0.34, most = 0.94;  // 20 and 70 degrees
    const auto leans = [](const Bar_s& bar) {
        const double rise = std::abs(geometry::Normalised(bar.b - bar.a).z);
        return rise > least && rise < most;
    };
    const Vector_c plane = geometry::Normalised(geometry::Cross(s.b - s.a, t.b - t.a));
    if (leans(s) == leans(t) || std::abs(plane.z) > square || gapBetween(bodies[i], bodies[j]) > -touching || areTied(s.part, t.part))
        return;
    const Bar_s &brace = leans(s) ? s : t, &other = leans(s) ? t : s;
    frame.warnings.push_back(
        textOfPart(brace.part) + " goes through " + textOfPart(other.part) +
        " without a connection: the calculation joins them there. If nothing holds them, select both and use \"Disconnect two parts\"");
}

// A column on another, beside its axis: in one node both would lean, and lose the moment of what comes down.
bool Builder_c::IsStep(const Contact_s& contact) const {
    const Bar_s &s = frame.bars[contact.bar[0]], &t = frame.bars[contact.bar[1]];
    if (s.part == t.part || contact.join.isMerged || steepnessOf(s) < 0.9998 || steepnessOf(t) < 0.9998) return false;
    const auto isBelow = [](const Bar_s& one, const Bar_s& other) { return std::max(one.a.z, one.b.z) < (other.a.z + other.b.z) / 2; };
    return (isBelow(s, t) || isBelow(t, s)) && std::hypot(s.a.x - t.a.x, s.a.y - t.a.y) > merged;
}

Crossing_s Builder_c::CrossingOf(int i, int j, double onS, double onT, const Join_s& join) const {
    const Bar_s &s = frame.bars[static_cast<size_t>(i)], &t = frame.bars[static_cast<size_t>(j)];
    const int endS = EndOf(s, onS, reachAtEnd(s, onS, t, onT)), endT = EndOf(t, onT, reachAtEnd(t, onT, s, onS));
    return {{i, j}, {endS < 0 ? onS : endS, endT < 0 ? onT : endT}, {join.hinges[0], join.hinges[1]}};
}

}  // namespace analysis::framing

/*
 * Tells from the axes, profiles and neighbours of bars whether a bar is a web between two chords,
 * and whether a chord holds the end of another bar. Between two tubes it is enough that the far
 * end stands at a second chord; where at least one chord is no tube, the webs of the whole lattice
 * are gathered and counted first. Both ways take the end nearer to the given chord as the one that
 * stands there, and search the model in a small box around the other. IsOfTruss tries both, while
 * HoldsEnd uses the first to settle which of several bars at a node takes an end. Nothing is kept
 * between calls, so each answer follows the model as it is at that moment.
 */
#include "corpa/members/trusses.h"

#include <algorithm>
#include <array>
#include <vector>

#include "corpa/members/axes.h"
#include "corpa/members/bracing.h"
#include "corpa/members/seats.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/profile_data.h"
#include "geometry/current_system.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

// True if the plane through both axes is less than 30 degrees off level, as its normal is then
// that close to the vertical. Multiplying by the length saves normalising, and makes parallel
// bars, whose normal is zero, count as not flat.
bool liesFlat(const PartAxes_s& bar, const PartAxes_s& chord) {
    constexpr double flattest = 30 * M_PI / 180;
    const Vector_c normal = Cross(chord.frame.x, bar.frame.x);
    return std::abs(normal.z) > std::cos(flattest) * geometry::Length(normal);
}

// Declared ahead because it and isBetweenChords call each other. That ends after one round: it
// passes on bars that don't lie flat with the same chord, and for those isBetweenChords doesn't
// come back here.
bool areGirder(int chord, const PartAxes_s&, int other, const PartAxes_s& next);

// Both are tubes. Does the other end of the bar stand at one more chord?
bool isBetweenChords(int id, const PartAxes_s& bar, int chord, const PartAxes_s& axes) {
    constexpr double near = 20, mostBetweenChords = 35 * M_PI / 180;
    if (IsColumn(axes)) return false;
    // The end farther outside the chord is the one to look for at another chord; if both are
    // equally far, it is the start.
    const Vector_c& far = Outside(bar.frame.start, axes) < Outside(bar.frame.end, axes) ? bar.frame.end : bar.frame.start;
    geometry::Extrema_c around;
    around.Add(far);
    around.Grow(near);
    // IsBarAt fills the axes that the later conditions read, so it has to stay before them. The
    // costly search for a girder comes last, and just for a bar that lies flat.
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int other) {
        PartAxes_s next;
        return other != chord && other != id && IsTube(other) && IsBarAt(other, far, next) && Outside(far, next) < near &&
               std::abs(Dot(next.frame.x, axes.frame.x)) > std::cos(mostBetweenChords) &&
               (!liesFlat(bar, axes) || areGirder(chord, axes, other, next));
    });
}

// What lies flat between two beams is a joist of their floor, or a tie of two trusses. Diagonals make the two a girder, if a lorry can
// carry it.
bool areGirder(int chord, const PartAxes_s& axes, int other, const PartAxes_s& next) {
    constexpr double near = 20, widest = 3000;
    const Vector_c &x = axes.frame.x, apart = next.frame.start - axes.frame.start;
    // Taking off the part along the chord leaves the distance square to it, however far the two
    // are shifted lengthwise: with x along the chord, an offset of (4000, 2400, 0) leaves 2400,
    // which is within the limit.
    if (geometry::Length(apart - x * Dot(apart, x)) > widest) return false;
    geometry::Extrema_c around;
    around.Add(axes.frame.start);
    around.Add(axes.frame.end);
    around.Grow(near);
    bool isBraced = false;
    for (const int id : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s bar;
        if (id == chord || id == other || !IsTube(id) || !IsBar(id, bar)) continue;
        const auto reach = [&](const Vector_c& one, const Vector_c& two) { return Outside(one, axes) < near && Outside(two, next) < near; };
        // Bars may be drawn from either chord, so both directions are tried. One brace is enough,
        // but the loop goes on, since a later bar can still rule the girder out.
        isBraced |= IsBrace(bar, x) && (reach(bar.frame.start, bar.frame.end) || reach(bar.frame.end, bar.frame.start));
        const bool endsHere = std::min(Outside(bar.frame.start, axes), Outside(bar.frame.end, axes)) < near;
        // Overrules any brace found: if the chord has webs out of the flat plane that lead to
        // another chord, what lies flat merely ties it to its neighbour.
        if (endsHere && !liesFlat(bar, axes) && isBetweenChords(id, bar, chord, axes)) return false;  // the chord of a truss that stands
    }
    return isBraced;
}

// In a truss that climbs, diagonals may be flatter than the chords. Does this bar lead from the one that stands there to the other one?
bool leadsToOtherChord(int id, const PartAxes_s& bar, const Vector_c& end) {
    constexpr double slack = 5, steepest = 45 * M_PI / 180, parallel = 20 * M_PI / 180;
    const auto lengthOf = [](const PartAxes_s& one) { return Distance(one.frame.start, one.frame.end); };
    const Vector_c& far = Distance(end, bar.frame.start) < Distance(end, bar.frame.end) ? bar.frame.end : bar.frame.start;
    const auto climbingAt = [&](const Vector_c& place) {  // each with its way up
        geometry::Extrema_c around;
        around.Add(place);
        around.Grow(slack);
        std::vector<std::pair<int, Vector_c>> climbing;
        for (const int other : Model_i::Get()->ObjectsInBox(around)) {
            PartAxes_s axes;
            if (other == id || !IsBarAt(other, place, axes) || Outside(place, axes) > slack) continue;
            // The upward part of a unit vector is the sine of its slope, hence the sine of the
            // steepest angle below.
            const double slope = std::abs(axes.frame.x.z);
            if (lengthOf(axes) < lengthOf(bar)) continue;  // a diagonal of the chord that this one is
            // A chord has to be steeper than the bar in question but below 45 degrees. Its
            // direction is turned upwards, so that two parallel chords drawn in opposite
            // directions still compare as parallel.
            if (slope > std::abs(bar.frame.x.z) && slope < std::sin(steepest))
                climbing.emplace_back(other, axes.frame.x.z < 0 ? -axes.frame.x : axes.frame.x);
        }
        return climbing;
    };
    // With no climbing chord here the answer is no already, so the empty list is reused instead of
    // searching at the far end.
    const auto here = climbingAt(end), there = here.empty() ? here : climbingAt(far);
    return std::ranges::any_of(there, [&](const auto& chord) {
        // One bar found at both ends is no pair of chords, therefore the ids must differ. The two
        // may be up to 20 degrees apart.
        return std::ranges::any_of(
            here, [&](const auto& own) { return own.first != chord.first && Dot(own.second, chord.second) > std::cos(parallel); });
    });
}

// Across the plane of the two
bool isNarrower(const PartAxes_s& one, const PartAxes_s& other) {
    // For example, a half depth of 40 against 50 gives 47.2 and is narrower, while 45 gives 53.1
    // and is not.
    constexpr double wider = 1.18;  // than its flat wall holds
    const Vector_c normal = Normalised(Cross(one.frame.x, other.frame.x));
    return HalfDepth(one, normal) * wider < HalfDepth(other, normal);
}

// An angle, flat or channel that lies flat on the stem of a tee, as the webs of light trusses do
bool mayLieOnStem(int web, int chord) {
    constexpr int rolledChannel = 9, flatSided[] = {AngleProfile, ChannelProfile, FlatProfile, rolledChannel};
    return TypeOfProfile(chord) == TeeProfile && std::ranges::count(flatSided, TypeOfProfile(web));
}

// Looks at the profiles alone; where the angle lies is left to IsWebOfGirder.
bool isAngleOnFlange(int web, int chord) { return TypeOfProfile(web) == AngleProfile && TypeOfProfile(chord) == IProfile; }

bool liesOnStem(int web, const PartAxes_s& bar, int chord, const PartAxes_s& axes) {
    constexpr double inPlane = 0.01, mostGap = 5, uneven = 1;
    const Vector_c &aside = axes.frame.z, off = bar.frame.start - axes.frame.start;
    // The axis may leave the plane of the stem by about half a degree at most. Hence the offset
    // measured at its start holds for its whole length.
    if (!mayLieOnStem(web, chord) || std::abs(Dot(bar.frame.x, aside)) > inPlane) return false;
    constexpr int webThickness = 2;
    const double stem = gdGeometryDataProvider_c(0, 0).GetData(read<db_part_s>(chord)->profile).geometry.data.values[webThickness][0];
    // From the middle of the stem to the near side of the web, then less half the stem. With an
    // axis 29 off, a half depth of 25 and a stem of 8, the face is at 4 and the gap is 0.
    const double half = HalfDepth(bar, aside), face = std::abs(Dot(off, aside)) - half, gap = face - stem / 2;
    if (gap < -MostSunkBolted || gap > mostGap) return false;
    const geometry::SystemScope global{geoTransformation_t()};
    // The line starts in the middle plane of the stem and runs square to it through the web, to
    // three times the distance of its axis. An angle of 50 x 5 with its axis 29 off is met at 4 if
    // a leg lies on the stem, but first at 49 if that leg is on the far side, which is beyond the
    // face at 4 plus 1.
    const Vector_c middle = (bar.frame.start + bar.frame.end) * 0.5, onStem = middle - aside * Dot(off, aside);
    std::vector<Vector_c> met;  // not the edge of a leg, which stands across
    Model_i::Get()->IntersectLine(web, onStem, middle + (middle - onStem) * 2, met);
    return std::ranges::any_of(met, [&](const Vector_c& p) { return Distance(p, onStem) < face + uneven; });
}

// Quick test by profile that sorts out candidates before any geometry. A tube may go with any
// chord, the others depend on the profile of the chord.
bool mayBeWeb(int id, int chord) { return IsTube(id) || mayLieOnStem(id, chord) || isAngleOnFlange(id, chord); }

// Between two chords, with the bars that lead from one to the other
struct Lattice_s {
    // References, so both bars must outlive the lattice.
    const Bar_c &one, &two;
    // Of a pair of twins just one is listed, so that a double web counts once.
    Ids_t webs{};
    int diagonals = 0;
    // A web that doesn't lean and keeps at least 1000 from both ends of the first chord.
    bool hasInnerPost = false;
};

bool isNearEndOf(const Vector_c& place, const PartAxes_s& chord) {
    constexpr double farthest = 1000;
    return std::min(Distance(place, chord.frame.start), Distance(place, chord.frame.end)) < farthest;
}

// Deep ones look like the wall of a storey, whose posts stand on others, or carry them, and whose braces fill one bay.
bool isDeepLattice(const Lattice_s& lattice) {
    constexpr int fewestDiagonals = 2;
    // Two diagonals need an inner post as well, three or more do without.
    if (lattice.diagonals < fewestDiagonals || !(lattice.hasInnerPost || lattice.diagonals > fewestDiagonals)) return false;
    const auto goesOn = [&](const Vector_c& end, const Bar_c& chord) {
        const PartAxes_s there = chord.At(end);
        // At the ends of a chord a column is to be expected, so it says nothing about a storey.
        if (isNearEndOf(end, chord.Chord())) return false;
        geometry::Extrema_c around;
        around.Add(end);
        // The box reaches across the depth of the chord, to find a column on its other side.
        around.Grow(there.height + EndGap);
        return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
            PartAxes_s post;
            return !has(lattice.webs, id) && IsBar(id, post) && IsColumn(post);
        });
    };
    // One upright web that a column outside the lattice continues is enough to reject it.
    return std::ranges::none_of(lattice.webs, [&](int id) {
        PartAxes_s web;
        if (!IsBar(id, web) || !IsColumn(web)) return false;
        return std::ranges::any_of(std::array{web.frame.start, web.frame.end},
                                   [&](const Vector_c& end) { return goesOn(end, lattice.one) || goesOn(end, lattice.two); });
    });
}

}  // namespace

// A chord that passes the end holds it at once. Otherwise it must be a flatter bar at the end of a
// tube, not its continuation nor a diagonal itself, with no better holder there, and the tube must
// lead on to another chord.
bool HoldsEnd(int id, const PartAxes_s& chord, int member, const PartAxes_s& bar, const Vector_c& end) {
    constexpr double slack = 5, level = 1e-3;
    if (PassesEnd(chord, bar, end)) return true;
    const auto steepness = [](const PartAxes_s& one) { return std::abs(one.frame.x.z); };
    // The chord must be flatter by more than the tolerance, so of two level bars neither holds the
    // other this way.
    if (steepness(chord) >= steepness(bar) - level || Outside(end, chord) > slack || !IsTube(member)) return false;
    const auto awayFrom = [](const Vector_c& place, const PartAxes_s& one) {
        return Distance(place, one.frame.start) < Distance(place, one.frame.end) ? one.frame.x : -one.frame.x;
    };
    // Both directions point away from the node; nearly opposite ones, within 20 degrees, make one
    // straight run.
    if (Dot(awayFrom(end, chord), awayFrom(end, bar)) < -std::cos(20 * M_PI / 180)) return false;  // one goes on as the other
    if (leadsToOtherChord(id, chord, end)) return false;
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(slack);
    bool isCorner = true;  // of these two alone
    // Also clears isCorner on the way, as soon as a third bar is found. Stopping early does no
    // harm, since then the answer is no in any case.
    const bool isOthers = std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int other) {
        PartAxes_s next;
        if (other == id || other == member || !IsBarAt(other, end, next) || Outside(end, next) >= slack) return false;
        isCorner = false;
        const bool isFlatter = steepness(next) < steepness(chord), passes = PassesEnd(next, bar, end);
        return IsTube(other) ? passes || (isFlatter && !leadsToOtherChord(other, next, end)) : isFlatter && passes;  // also chords of beams
    });
    if (isCorner && IsColumn(bar) && isNarrower(chord, bar)) return false;  // no wall takes it: the rail of a gate ends at its stile
    return !isOthers && isBetweenChords(member, bar, id, chord);
}

// Picks tubes that are no columns from the ids the caller has gathered, and asks HoldsEnd about
// the end of the post nearer to the place.
bool EndsAtChord(int post, const PartAxes_s& axes, const Vector_c& place, const Ids_t& around) {
    return std::ranges::any_of(around, [&](int id) {
        PartAxes_s chord;
        return id != post && IsTube(id) && IsBarAt(id, place, chord) && !IsColumn(chord) && Outside(place, chord) < 5 &&
               HoldsEnd(id, chord, post, axes, EndNear(axes, place));
    });
}

// For a tube between two nearly parallel beams that are no tubes. The post alone proves nothing:
// another tube has to lead from one beam to the other too.
bool IsPostOfTruss(int post, const PartAxes_s& axes, int chord, const PartAxes_s& own) {
    constexpr double near = 20, highest = 3000, parallel = 0.999;
    if (IsColumn(own) || Distance(axes.frame.start, axes.frame.end) > highest || !IsTube(post) || IsTube(chord)) return false;
    const bool isUpAtStart = Outside(axes.frame.start, own) < Outside(axes.frame.end, own);
    const Vector_c &here = isUpAtStart ? axes.frame.start : axes.frame.end, &far = isUpAtStart ? axes.frame.end : axes.frame.start;
    // An end may stay off a beam by half the thickness of the post, so 40 for a post of 80 x 80.
    const double halfWidth = std::max(axes.height, axes.width) / 2;
    if (Outside(here, own) > halfWidth) return false;
    const auto around = [](std::initializer_list<Vector_c> places, double margin) {
        geometry::Extrema_c box;
        for (const Vector_c& place : places) box.Add(place);
        box.Grow(margin);
        return Model_i::Get()->ObjectsInBox(box);
    };
    return std::ranges::any_of(around({far}, near), [&](int other) {
        PartAxes_s next;
        if (other == post || other == chord || !IsBar(other, next) || Outside(far, next) > halfWidth) return false;
        if (std::abs(Dot(next.frame.x, own.frame.x)) < parallel) return false;
        return std::ranges::any_of(around({own.frame.start, own.frame.end}, near), [&](int id) {
            PartAxes_s bar;
            if (id == post || !IsTube(id) || !IsBar(id, bar)) return false;
            const auto holds = [&](const Vector_c& one, const Vector_c& two) {
                const double along = Dot(one - own.frame.start, own.frame.x), length = Distance(own.frame.start, own.frame.end);
                // The other tube must meet this beam away from its ends, so a mere frame of two
                // beams with posts at their ends is no truss.
                return Outside(one, own) < near && Outside(two, next) < near && along > EndGap && along < length - EndGap;
            };
            return holds(bar.frame.start, bar.frame.end) || holds(bar.frame.end, bar.frame.start);
        });
    });
}

// Finds the second chord at the far end, then gathers all webs between the two and judges the
// lattice as a whole, as a single bar can't tell a girder from a frame.
bool IsWebOfGirder(int id, const PartAxes_s& bar, int chord) {
    constexpr double near = 20, highest = 3000, mostBetweenChords = 35 * M_PI / 180, upright = 0.5, square = 0.05, slack = 1;
    constexpr size_t fewest = 3;
    const bool isOfTube = IsTube(id), isOfAngles = isAngleOnFlange(id, chord);
    const auto carries = [&](int one, const PartAxes_s& flange, const PartAxes_s& web) {
        if (!isOfTube && !isOfAngles) return !IsColumn(flange) && liesOnStem(id, web, one, flange);
        const Vector_c across = Cross(flange.frame.x, web.frame.x);
        // The length is the sine of the angle between them: below about 3 degrees they are nearly
        // parallel and span no usable plane.
        if (geometry::Length(across) < square) return false;
        const Vector_c normal = Normalised(across);
        const double width = 2 * HalfDepth(web, normal);
        // Which side of the chord lies across the lattice decides whether its width or its height
        // must take the web. Just tubes may be turned, and a web of 100 fits on 100, but one of
        // 120 doesn't.
        const bool isUpright = std::abs(Dot(flange.frame.y, normal)) < square,
                   isTurned = IsTube(one) && std::abs(Dot(flange.frame.z, normal)) < square;
        return !IsColumn(flange) && std::abs(normal.z) < upright && (isUpright || isTurned) &&
               width < (isUpright ? flange.width : flange.height) + slack;
    };
    // Id 0 yields an empty bar, so a part that can't be a web of this chord ends at the next line.
    const Bar_c own(mayBeWeb(id, chord) ? chord : 0);
    if (!own) return false;
    const auto isAt = [&](const Vector_c& place, const Bar_c& flange) { return Outside(place, flange.At(place)) < near; };
    const bool isStartHere = Outside(bar.frame.start, own.At(bar.frame.start)) < Outside(bar.frame.end, own.At(bar.frame.end));
    const Vector_c &here = isStartHere ? bar.frame.start : bar.frame.end, &far = isStartHere ? bar.frame.end : bar.frame.start;
    const PartAxes_s axes = own.At(here);
    if (!carries(chord, axes, bar)) return false;
    geometry::Extrema_c there, alongChord = own.Box();
    there.Add(far);
    there.Grow(near);
    alongChord.Grow(near);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(there), [&](int otherChord) {
        const Bar_c other(otherChord == chord || otherChord == id ? 0 : otherChord);
        if (!other || !isAt(far, other)) return false;
        const PartAxes_s next = other.At(far);
        if (!carries(otherChord, next, bar)) return false;
        const int tubes = IsTube(chord) + IsTube(otherChord);
        // Two tubes are left to isBetweenChords, which IsOfTruss asks first.
        if (tubes == 2 || std::abs(Dot(next.frame.x, axes.frame.x)) < std::cos(mostBetweenChords)) return false;
        Lattice_s lattice{own, other};
        for (const int one : Model_i::Get()->ObjectsInBox(alongChord)) {
            PartAxes_s web;
            if (!mayBeWeb(one, chord) || !IsBar(one, web)) continue;
            const auto holds = [&](const Vector_c& a, const Vector_c& b) { return isAt(a, own) && isAt(b, other); };
            if (!holds(web.frame.start, web.frame.end) && !holds(web.frame.end, web.frame.start)) continue;
            // Skips a part whose twin is in the list already.
            if (has(lattice.webs, read<db_part_s>(one)->twin)) continue;
            lattice.webs.push_back(one);
            const bool leans = IsBrace(web, axes.frame.x);
            lattice.diagonals += leans;
            lattice.hasInnerPost |= !leans && !isNearEndOf(web.frame.start, own.Chord()) && !isNearEndOf(web.frame.end, own.Chord());
        }
        const Vector_c off = far - axes.frame.start;
        const double depth = geometry::Length(off - axes.frame.x * Dot(off, axes.frame.x));
        // Three webs at least. Tubes between two chords that are no tubes may all be posts, other
        // lattices need a diagonal, and angles an inner post besides. A depth of 2400 then passes,
        // one of 3500 must also stand the test for deep lattices.
        return lattice.webs.size() >= fewest && ((isOfTube && tubes == 0) || lattice.diagonals > 0) &&
               (!isOfAngles || lattice.hasInnerPost) && (depth < highest || isDeepLattice(lattice));
    });
}

// The cheap tests of place and profile come first, since IsWebOfGirder searches the model several
// times.
bool IsPostOfGirder(int post, const PartAxes_s& axes, const Vector_c& place, double near, const Ids_t& around) {
    return std::ranges::any_of(around, [&](int chord) {
        PartAxes_s there;
        const bool mayBe = chord != post && !IsTube(chord) && IsBarAt(chord, place, there) && Outside(place, there) < near;
        return mayBe && IsWebOfGirder(post, axes, chord);
    });
}

// True if one and the same beam passes both the end of this bar and the near end of the tube post.
bool IsHeldBesidePost(const PartAxes_s& own, const Vector_c& end, int post, const PartAxes_s& axes, const Ids_t& around) {
    return IsTube(post) && std::ranges::any_of(around, [&](int id) {
               PartAxes_s beam;
               return id != post && !IsTube(id) && IsBar(id, beam) && !IsColumn(beam) && PassesEnd(beam, own, end) &&
                      PassesEnd(beam, axes, EndNear(axes, end));
           });
}

// A tube as chord lets just tubes through mayBeWeb, which is what isBetweenChords relies on. If
// that finds no second tube, the other chord may still be of another profile, so IsWebOfGirder is
// asked as well.
bool IsOfTruss(int chord, int member) {
    PartAxes_s own, bar;
    if (!mayBeWeb(member, chord) || !IsBar(chord, own) || !IsBar(member, bar)) return false;
    return (IsTube(chord) && isBetweenChords(member, bar, chord, own)) || IsWebOfGirder(member, bar, chord);
}

}  // namespace model::objects

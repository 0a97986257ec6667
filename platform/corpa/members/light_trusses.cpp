#include "corpa/members/light_trusses.h"

#include <algorithm>
#include <vector>

#include "corpa/members/axes.h"
#include "corpa/members/bracing.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/profile_data.h"
#include "geometry/current_system.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

bool mayBeWeb(int type) { return type == AngleProfile || type == FlatProfile || type == RodProfile; }
bool mayHoldWeb(int chord, int web) {  // other webs have rules of their own on the stem of a tee
    return chord == AngleProfile || chord == ChannelProfile || chord == FlatProfile || (chord == TeeProfile && web == RodProfile);
}

constexpr double LeastAcross = 0.2;  // sine: what runs more nearly along a chord is no web of it

double halfOf(const PartAxes_s& bar) { return std::max(bar.height, bar.width) / 2; }
bool isNear(const Vector_c& end, const PartAxes_s& web, const PartAxes_s& chord) {
    constexpr double touching = 5;
    return Outside(end, chord) < halfOf(web) + touching;
}

// What a line through the part meets, as pairs of faces, from where it begins
std::vector<double> facesAlong(int part, const Vector_c& from, const Vector_c& way) {
    constexpr double farthest = 500;
    std::vector<Vector_c> met;
    Model_i::Get()->IntersectLine(part, from - way * farthest, from + way * farthest, met);
    std::vector<double> faces;
    for (const Vector_c& p : met) faces.push_back(Dot(p - from, way));
    std::ranges::sort(faces);
    return faces;
}

// Does the web touch a leg of the chord near its end, on the line that lies so far beside its axis?
bool liesAtLegThere(int web, const PartAxes_s& bar, const Vector_c& end, const Vector_c& aside, int chord, const Vector_c& normal,
                    double farthest) {
    constexpr double step = 5, mostGap = 2, mostSunk = 1;
    const bool isRound = IsRod(web);  // a line through its axis may meet an edge of its solid
    const Vector_c inwards = Distance(end, bar.frame.start) < Distance(end, bar.frame.end) ? bar.frame.x : -bar.frame.x;
    for (int i = int(farthest / step); i > 0; --i) {  // from outside, as it can't pass the other leg
        const Vector_c from = end + aside + inwards * (i * step);
        const std::vector<double> own = isRound ? std::vector{-halfOf(bar), halfOf(bar)} : facesAlong(web, from, normal),
                                  other = own.empty() ? own : facesAlong(chord, from, normal);
        double gap = mostGap;
        for (size_t j = 1; j < own.size(); j += 2)
            for (size_t k = 1; k < other.size(); k += 2) gap = std::min(gap, std::max(other[k - 1] - own[j], own[j - 1] - other[k]));
        if (gap < mostGap) return gap > -mostSunk;
    }
    return false;
}

// Does the web lie flat at a leg of the chord, where it ends? Between twin angles, the toe of its other leg stands at the second one.
bool liesAtLeg(int web, const PartAxes_s& bar, const Vector_c& end, int chord, const PartAxes_s& axes) {
    constexpr double inToe = 0.95;
    const Vector_c across = Cross(axes.frame.x, bar.frame.x);
    if (geometry::Length(across) < LeastAcross) return false;
    const geometry::SystemScope global{geoTransformation_t()};
    const Vector_c normal = Normalised(across), side = Normalised(Cross(normal, bar.frame.x)),
                   toEdge = side * (HalfDepth(bar, side) * inToe);
    const double farthest = (halfOf(axes) * 2 + halfOf(bar)) / geometry::Length(across);
    const auto liesThere = [&](const Vector_c& aside) { return liesAtLegThere(web, bar, end, aside, chord, normal, farthest); };
    return liesThere({}) || (TypeOfProfile(web) == AngleProfile && (liesThere(toEdge) || liesThere(-toEdge)));
}

// Between this chord and another one to which it leads, with a diagonal beside it that goes back there. 0: it is no truss. The diagonals of
// a cross brace a wall.
double depthOfTruss(int web, const PartAxes_s& bar, int chord, const PartAxes_s& axes) {
    constexpr double parallel = 35 * M_PI / 180, deepest = 3000, deepestMast = 1200, upright = 0.5, mostAtNode = 1.0 / 3,
                     steepestDiagonal = 70 * M_PI / 180;
    const bool isStartHere = Outside(bar.frame.start, axes) < Outside(bar.frame.end, axes);
    const Vector_c &here = isStartHere ? bar.frame.start : bar.frame.end, &far = isStartHere ? bar.frame.end : bar.frame.start;
    const Vector_c &x = axes.frame.x, off = far - axes.frame.start;
    const double depth = geometry::Length(off - x * Dot(off, x));
    const bool isTruss = !IsColumn(axes) && std::abs(Normalised(Cross(x, off)).z) < upright;
    if (!isNear(here, bar, axes) || depth > (isTruss ? deepest : deepestMast)) return 0;
    const auto around = [](const Vector_c& place, double margin) {
        geometry::Extrema_c box;
        box.Add(place);
        box.Grow(margin);
        return Model_i::Get()->ObjectsInBox(box);
    };
    const auto goesBack = [&](const PartAxes_s& next, int id) {
        PartAxes_s one;
        if (id == web || !mayBeWeb(TypeOfProfile(id)) || !IsBar(id, one)) return false;
        if (std::abs(Dot(one.frame.x, x)) < std::cos(steepestDiagonal) || geometry::Length(Cross(one.frame.x, x)) < LeastAcross)
            return false;
        const Vector_c &a = one.frame.start, &b = one.frame.end;
        const auto leads = [&](const Vector_c& from, const Vector_c& to) {
            return isNear(from, one, axes) && isNear(to, one, next) &&
                   std::min(Distance(from, here), Distance(to, far)) < depth * mostAtNode;
        };
        return leads(a, b) || leads(b, a);
    };
    const bool isOne = std::ranges::any_of(around(far, halfOf(bar)), [&](int other) {
        PartAxes_s next;
        if (other == chord || other == web || !mayHoldWeb(TypeOfProfile(other), TypeOfProfile(web)) || !IsBar(other, next)) return false;
        if (std::abs(Dot(next.frame.x, x)) < std::cos(parallel) || !isNear(far, bar, next)) return false;
        const auto isDiagonal = [&](int id) { return goesBack(next, id); };
        return std::ranges::any_of(around(here, depth * mostAtNode), isDiagonal) ||
               std::ranges::any_of(around(far, depth * mostAtNode), isDiagonal);
    });
    return isOne ? depth : 0;
}

enum Leg_e { NoLeg, BesideLeg, AtLeg };
Leg_e legAt(int web, const PartAxes_s& bar, int chord) {
    constexpr double deepestJoist = 1200;
    const int type = TypeOfProfile(web);
    PartAxes_s axes;
    if (web == chord || !mayBeWeb(type) || !mayHoldWeb(TypeOfProfile(chord), type) || !IsBar(chord, axes)) return NoLeg;
    const double depth = depthOfTruss(web, bar, chord, axes);
    if (depth == 0) return NoLeg;
    const Vector_c& here = Outside(bar.frame.start, axes) < Outside(bar.frame.end, axes) ? bar.frame.start : bar.frame.end;
    if (liesAtLeg(web, bar, here, chord, axes)) return AtLeg;
    const bool mayHaveGusset = type != RodProfile && (read<db_part_s>(web)->twin || read<db_part_s>(chord)->twin);
    return depth < deepestJoist && !mayHaveGusset ? BesideLeg : NoLeg;
}

}  // namespace

bool IsWebAtLeg(int web, const PartAxes_s& bar, int chord) { return legAt(web, bar, chord) != NoLeg; }

Ids_t LegsAt(int web, const PartAxes_s& bar, const Vector_c& end) {
    if (!mayBeWeb(TypeOfProfile(web))) return {};
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(halfOf(bar));
    Ids_t at, beside;
    for (const int id : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s axes;
        if (!IsBarAt(id, end, axes) || !isNear(end, bar, axes)) continue;
        const Leg_e leg = legAt(web, bar, id);
        if (leg != NoLeg) (leg == AtLeg ? at : beside).push_back(id);
    }
    if (at.empty() && !beside.empty()) return {beside[0]};
    return at;
}

}  // namespace model::objects

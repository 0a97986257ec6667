/*
 * Measures how a part of the file lies to one that stands here, so that the comparison can tell
 * whether they are the same member, cut, moved or replaced. Lines and ends come from the records,
 * corners from the solids. Small gaps between two lines are settled by tolerances in mm; for
 * greater ones the model is asked what stands there, so such answers depend on the parts present
 * at the time. Lines without exactly two points are mostly turned down, and bent parts have no
 * ends here. Candidates are at last paired by their distance, with no part used twice.
 */
#include "exchange/next_file/lines.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <tuple>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_part.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/api/member_axis.h"
#include "geometry/geo_extrema.h"
#include "geometry/vector_math.h"
#include "voluma/query_interface.h"

namespace next_file {

using model::store::Db;

// Sorted, so that the order of the points doesn't matter.
std::vector<Cell_t> rounded(const std::vector<Vector_c>& points, double step) {
    // With a step of 1 the limit lies at .377 and not at .5: 12.499 and 12.5 both become 13, where
    // plain rounding would part them.
    const auto whole = [step](double mm) { return std::llround(mm / step + 0.123); };  // few lengths end there
    std::vector<Cell_t> cells;
    for (const Vector_c& p : points) cells.push_back({whole(p.x), whole(p.y), whole(p.z)});
    std::ranges::sort(cells);
    return cells;
}

// Empty if there is no solid. Callers must ask for that, as areAtSamePlaces finds two empty lists
// the same.
std::vector<Vector_c> cornersOf(int object) {
    const solids::SolidMode mode(solids::ModeBody);
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(object);
    return solid ? std::vector<Vector_c>(solid->vertices.begin(), solid->vertices.end()) : std::vector<Vector_c>();
}

// The order of the corners doesn't matter, but each needs a partner of its own, so the numbers
// must agree.
bool areAtSamePlaces(const std::vector<Vector_c>& a, const std::vector<Vector_c>& b) {
    constexpr double tolerance = 1;
    return a.size() == b.size() &&
           std::ranges::is_permutation(a, b, [](const Vector_c& p, const Vector_c& q) { return geometry::Distance(p, q) <= tolerance; });
}

// Gives nothing for bent parts and those without an axis: `at` is then empty and `height` zero,
// which the callers test.
Ends_s endsOf(const db_part_s& part) {
    qzMemberAxis_s axis;
    if (part.radius != 0 || part.contour.size() > 2 || !qzFindMemberAxis(part, axis)) return {};
    Ends_s ends{{axis.start + axis.ToMiddle(), axis.end + axis.ToMiddle()}, {}, {}, axis.y};
    // Kept before cuts move the ends, as haveOneAxis compares with both.
    ends.uncut = ends.at;
    const std::array cuts = qzFindCutEnds(part, {ends.at[0], ends.at[1]});
    for (const size_t end : {0, 1})
        if (ends.setbacks[end] = cuts[end].setback; cuts[end].setback != 0) ends.at[end] = cuts[end].at;
    return ends;
}
Ends_s endsOf(int part) { return endsOf(*Db().Get<db_part_s>(part)); }

Ids_t partsInModel() { return productmodel::Structural().ObjectIds(DB_PART); }

// The caller owns the part. It is released from the first pointer only once the cast has
// succeeded; any other object is deleted here and the result is null.
std::unique_ptr<coPart_c> openPart(int id) {
    std::unique_ptr<coCommonObject_c> object(model::GetCoCreatorInterface()->CreateFromObject(id));
    auto* const part = dynamic_cast<coPart_c*>(object.get());
    if (part) object.release();
    return std::unique_ptr<coPart_c>(part);
}

// Only what has the same father as the part counts, and of volumes only those that name this part
// as theirs.
Ids_t ownCuts(int part) {
    Ids_t cuts;
    for (const int type : {DB_ANTIMATERIAL, DB_FITTING, DB_CUT})
        for (const int cut : Db().Referrers(part, type)) {
            const auto* volume = Db().Get<db_part_s>(cut);
            if (Db().Find(cut)->father == Db().Find(part)->father && (!volume || volume->part == part)) cuts.push_back(cut);
        }
    return cuts;
}

// Adds the offsets of both ends along the line: 0 to 5000 with offsets of -100 and 50 becomes -100
// to 5050. Lines with more points stay as they are.
Line_t wholeLineOf(int part) {
    Line_t line = models().GetReferenceLine(part);
    if (line.size() != 2) return line;
    const Vector_c way = geometry::Normalised(line[1] - line[0]);
    const db_place_s& place = Db().Get<db_part_s>(part)->place;
    line[0] += way * place.d1[0];
    line[1] += way * place.d2[0];
    return line;
}

// For uprights with the same foot. If one stood from 0 to 4000, a head at 5500 is still its own,
// but one at 6000 isn't, as 2000 is no longer less than half of its height. The lines are copies
// because they are turned to run upwards.
bool hasOtherHead(Line_t now, Line_t was) {
    constexpr double most = 0.5;  // of its height: else it goes through another storey
    for (Line_t* const line : {&now, &was}) {
        if (line->size() != 2 || std::hypot(line->back().x - line->front().x, line->back().y - line->front().y) > sameLine) return false;
        if (line->front().z > line->back().z) std::swap(line->front(), line->back());
    }
    const double height = was[1].z - was[0].z;
    return geometry::Distance(now[0], was[0]) < sameLine && std::abs(now[1].z - was[1].z) < most * height;
}

namespace {

// Looks for parts whose box, widened by the gap, has both points. One without extrema is left out.
Ids_t partsWith(const Vector_c& p, const Vector_c& q) {  // inside or at their faces
    constexpr double gap = 40;
    geometry::Extrema_c both;
    both.Add(p);
    both.Add(q);
    Ids_t found = models().ObjectsInBox(both);
    std::erase_if(found, [&](int id) {
        geometry::Extrema_c box;
        return !models().GetExtrema(id, 0, box) || !geo_extrema_contains_point(p, box, gap) || !geo_extrema_contains_point(q, box, gap);
    });
    return found;
}

bool areInSamePart(const Vector_c& p, const Vector_c& q) { return !partsWith(p, q).empty(); }

// What runs within about 18 degrees of x doesn't count, or the member itself could pass for what
// cuts it.
bool isAcross(const Vector_c& p, const Vector_c& q, const Vector_c& x) {  // what stands there
    return std::ranges::any_of(partsWith(p, q), [&x](int id) {
        constexpr double alongside = 0.95;
        const Line_t line = models().GetReferenceLine(id);
        return line.size() == 2 && std::abs(geometry::Dot(geometry::Normalised(line[1] - line[0]), x)) < alongside;
    });
}

}  // namespace

bool isInPlaceOf(int part, int earlier) {
    const Line_t now = models().GetReferenceLine(part), was = models().GetReferenceLine(earlier);
    const auto isEndOfBoth = [&was](const Vector_c& p) {
        return std::ranges::any_of(was, [&p](const Vector_c& q) { return geometry::Distance(p, q) < sameLine; });
    };
    // With a common end, or another number of points, the new one counts as standing in its place
    // without more measuring.
    if (now.size() != was.size() || std::ranges::any_of(now, isEndOfBoth)) return true;
    // The mean move of all points. For a straight one the share along its axis is taken off, as
    // sliding lengthwise doesn't take it out of its place.
    Vector_c by;
    for (size_t i = 0; i < now.size(); ++i) by += (now[i] - was[i]) * (1.0 / double(now.size()));
    if (const Vector_c x = geometry::Normalised(was.back() - was.front()); was.size() == 2) by = by - x * geometry::Dot(by, x);
    const Vector_c x = geometry::Normalised(was.back() - was.front()), height = endsOf(earlier).height;
    std::vector<Vector_c> ways{geometry::Normalised(by)};  // on which they may pass each other
    // A straight one is measured along its height and its width apart. One 300 high and 150 wide
    // that moves 100 in both still overlaps its old place; 200 sideways is too far, if `sameLine`
    // is less than that.
    if (height != Vector_c()) ways = {height, geometry::Cross(x, height)};
    if (height == Vector_c() && !models().IsPlate(earlier)) {  // bent ones lie one in the other without touching
        const model::ProfileSize_s& size = model::GetProfileSize(Db().Get<db_part_s>(earlier)->profile);
        return geometry::Length(by) < std::max({sameLine, size.height, size.width});
    }
    const std::vector<Vector_c> corners = cornersOf(earlier);
    return std::ranges::all_of(ways, [&](const Vector_c& way) {
        geometry::Extrema_c section;
        for (const Vector_c& p : corners) section.Add(Vector_c(geometry::Dot(p, way), 0, 0));
        return std::abs(geometry::Dot(by, way)) < std::max(sameLine, section.max.x - section.min.x);
    });
}

// Both ends must lie near those of the other line, in either direction. Along the line the limit
// is 600 or a quarter of the length: for 2000 it is 500. From 120 on, one part must also hold both
// points, such as the column that the member is cut at.
bool areOneButForCuts(const Line_t& now, const Line_t& was, double across) {
    if (now.size() != 2 || was.size() != 2) return false;
    constexpr double mostCut = 600, mostOther = 120;  // mostOther: of what cuts it in both
    const Vector_c x = geometry::Normalised(was[1] - was[0]);
    const double most = std::min(mostCut, geometry::Distance(was[0], was[1]) / 4);
    const auto isNear = [&](const Vector_c& p, const Vector_c& q) {
        const double along = geometry::Dot(p - q, x);
        return std::abs(along) < most && geometry::Length(p - q - x * along) < across &&
               (std::abs(along) < mostOther || areInSamePart(p, q));
    };
    return (isNear(now[0], was[0]) && isNear(now[1], was[1])) || (isNear(now[0], was[1]) && isNear(now[1], was[0]));
}

bool haveOneAxis(int part, int earlier) {
    const Ends_s now = endsOf(part), was = endsOf(earlier);
    const auto heightOf = [&was](int id) {
        geometry::Extrema_c section;
        for (const Vector_c& p : cornersOf(id)) section.Add(Vector_c(geometry::Dot(p, was.height), 0, 0));
        return section.IsEmpty() ? 0 : section.max.x - section.min.x;
    };
    // If the depth changes and one face stays, the middle moves by half the difference: from 300
    // to 400 that is 50, so the tolerance grows by as much.
    const double across = sameAcross + std::abs(heightOf(part) - heightOf(earlier)) / 2;
    return areOneButForCuts(now.at, was.at, across) || areOneButForCuts(now.at, was.uncut, across);
}

// True if `now` is `was` or a piece of it, shortened only where something crosses. From 0 to 6000
// cut to 150 to 6000, a part across must hold both 0 and 150. A line that is longer by more than
// the tolerance is none.
bool isCutFrom(const Line_t& now, const Line_t& was) {
    if (now.size() != 2 || was.size() != 2) return false;
    constexpr double tolerance = 2;
    const Vector_c x = geometry::Normalised(was[1] - was[0]);
    const bool isForward = geometry::Dot(now[1] - now[0], x) > 0;
    const auto isCutAt = [&](size_t end) {
        const Vector_c &p = now[isForward ? end : 1 - end], &q = was[end], inwards = end ? x * -1 : x;
        // `now` may run the other way, so its ends are taken in the direction of `was`. Measured
        // inwards, a positive length is a shortening at both ends.
        const double along = geometry::Dot(p - q, inwards);
        if (along < -tolerance || geometry::Length(p - q - inwards * along) > tolerance) return false;
        return along < tolerance || isAcross(p, q, x);
    };
    return isCutAt(0) && isCutAt(1);
}

// Takes the shortest way first and skips any whose part or earlier one is taken. From A-1 at 5,
// A-2 at 7, B-1 at 9 and B-2 at 12 come A-1 and B-2. Equal lengths go by the ids, so that the
// result doesn't depend on the order given.
std::vector<std::pair<int, int>> nearest(std::vector<Way_s> ways) {
    std::ranges::sort(ways, {}, [](const Way_s& way) { return std::tuple(way.length, way.part, way.earlier); });
    std::vector<std::pair<int, int>> found;
    std::unordered_set<int> taken;
    for (const Way_s& way : ways)
        if (!taken.contains(way.part) && !taken.contains(way.earlier)) {
            found.emplace_back(way.part, way.earlier);
            taken.insert({way.part, way.earlier});
        }
    return found;
}

}  // namespace next_file

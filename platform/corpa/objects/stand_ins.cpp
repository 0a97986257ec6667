/*
 * Finds, among the objects in a box, the part that can take the place of another one once that is
 * moved by a transformation, and gives its id or 0. Each part is reduced to a path and the outline
 * at its start; the wanted one is moved and then compared with each candidate. The comparisons
 * give a distance that serves as a rank: about the same place first, then, where the caller allows
 * it, beams that are turned or of another size. Between equal ranks the longer common stretch
 * decides. The caller's own test comes last, for a candidate that would win.
 */
#include "corpa/objects/stand_ins.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <ranges>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/solid_source.h"
#include "geometry/matrix_math.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"

namespace model::objects {

using geometry::Cross, geometry::Dot, geometry::Length, geometry::Normalised;

namespace {

constexpr double tolerance = 0.5;
constexpr double farthestOff = 5;  // holes are drilled where the bolts have come

// The path of a plate leads from one face to the other, so its length is the thickness. That of an
// arc has three points: start, middle and end.
struct Swept_s {
    std::vector<Vector_c> path{}, section{};   // the section at the start of the path
    enum { Beam, Plate, Polybeam, Arc } kind;  // a beam may go on at both ends
    Vector_c up{};
    Vector_c Along() const { return Normalised((kind == Arc ? path.back() : path[1]) - path[0]); }
    Vector_c Middle() const { return (path.front() + path.back()) / 2; }
};

// None for what isn't a part, has no body, or has no path or outline to compare. Only the first
// loop of the outline counts.
std::optional<Swept_s> sweptBody(int id) {
    const db_part_s* part = read<db_part_s>(id);
    solids::Body_s body;
    if (!part || !DescribeBody(id, body, solids::ModeRaw) || body.path.size() < 2 || body.start.loops.empty()) return {};
    Swept_s swept{.kind = isPlate(*part) ? Swept_s::Plate : body.path.size() == 2 ? Swept_s::Beam : Swept_s::Polybeam};
    for (const solids::PathPoint_s& point : body.path) swept.path.push_back(point.p);
    if (const std::optional<solids::Arc_s> arc = ArcOf(*part)) {
        swept.kind = Swept_s::Arc;
        swept.path = {swept.path.front(), arc->middle, swept.path.back()};
    }
    // The part of up that runs along the path is taken out, so that y, z and the path are at right
    // angles and the outline isn't skewed.
    const Vector_c along = swept.Along(), z = Normalised(body.up - along * Dot(body.up, along));
    const Vector_c y = Cross(z, along);
    for (const solids::OutlinePoint_s& point : body.start.loops[0]) swept.section.push_back(swept.path[0] + y * point.y + z * point.z);
    swept.up = z;
    return swept;
}

// Up is a direction: as the difference of two moved points it turns but isn't shifted. This has to
// come before the loop, which overwrites path[0].
Swept_s moved(Swept_s body, const geoMatrix4x3_t& by) {
    body.up = Normalised(geometry::TransformPoint(by, body.path[0] + body.up) - geometry::TransformPoint(by, body.path[0]));
    for (std::vector<Vector_c>* points : {&body.path, &body.section})
        for (Vector_c& p : *points) p = geometry::TransformPoint(by, p);
    return body;
}

Vector_c centreOf(const std::vector<Vector_c>& points) {
    Vector_c sum;
    for (const Vector_c& p : points) sum += p;
    return sum / double(points.size());
}

Vector_c across(const Vector_c& v, const Vector_c& along) { return v - along * Dot(v, along); }

// The order of the points doesn't matter, nor where an outline begins. Without a free direction
// the zero vector takes nothing away, and the full distance counts.
bool haveSamePoints(const std::vector<Vector_c>& some, const std::vector<Vector_c>& others, const Vector_c& off,
                    const Vector_c& free = {}) {
    const auto isThere = [&](const Vector_c& p) {  // in the free direction they may be anywhere
        return std::ranges::any_of(others, [&](const Vector_c& q) { return Length(across(q - p - off, free)) < tolerance; });
    };
    return some.size() == others.size() && std::ranges::all_of(some, isThere);
}

using Distance_t = std::optional<double>;  // none: it can't take the other one's place

Distance_t unlessFar(double distance) { return distance <= farthestOff ? Distance_t(distance) : std::nullopt; }

// Measured across the faces only: with one from 0 to 10, another from 3 to 13 is 3 off, and one
// from 6 to 16 is too far. The same faces with another outline give the tolerance instead of 0, so
// that an exact match goes first and the caller still asks for the same profile and material.
Distance_t betweenPlates(const Swept_s& a, const Swept_s& b) {  // whatever their outlines
    const Vector_c along = a.Along();
    const auto faces = [&](const Swept_s& plate) {
        const double from = Dot(plate.path[0], along), to = Dot(plate.path[1], along);
        return std::pair(std::min(from, to), std::max(from, to));
    };
    const auto [lowest, highest] = faces(a);
    const auto [low, high] = faces(b);
    if (std::abs((highest - lowest) - (high - low)) > tolerance) return {};
    const bool isSame = std::abs(low - lowest) < tolerance && haveSamePoints(a.section, b.section, {}, along);
    return unlessFar(isSame ? 0 : std::max(std::abs(low - lowest), tolerance));
}

// The cross product drops the sign, so a path that runs the other way is parallel too. Beams may
// lie up to 5 aside and anywhere along their axis; polybeams and arcs have to coincide.
Distance_t between(const Swept_s& a, const Swept_s& b) {
    const Vector_c along = a.Along();
    if (a.kind != b.kind || Length(Cross(along, b.Along())) > 1e-4) return {};
    if (a.kind == Swept_s::Plate) return betweenPlates(a, b);
    const Vector_c off = centreOf(b.section) - centreOf(a.section);
    if (a.kind == Swept_s::Beam)
        return haveSamePoints(a.section, b.section, off, along) ? unlessFar(Length(across(off, along))) : std::nullopt;
    const bool isSame = haveSamePoints(a.section, b.section, {}, along) && haveSamePoints(a.path, b.path, {});
    return isSame ? Distance_t(0) : std::nullopt;
}

// A purlin that ends there as the other one, or a column on the same axis, turned by less than the corner of a polygon round a building.
Distance_t betweenTurned(const Swept_s& a, const Swept_s& b) {
    const double leastCosine = std::cos(35 * M_PI / 180);
    if (a.kind != Swept_s::Beam || b.kind != a.kind || std::abs(Dot(a.Along(), b.Along())) < leastCosine || Dot(a.up, b.up) < leastCosine)
        return {};
    if (geometry::DistanceOfSegments(a.path[0], a.path[1], b.path[0], b.path[1]) > farthestOff) return {};
    // Starts where the distances of parallel ones end, so that a turned one never goes before
    // them.
    return farthestOff + geometry::Distance(a.Middle(), b.Middle());
}

// A smaller or larger one of its kind on the same axis, or flush with it: a connection fits itself to that, as to another column of the
// row.
Distance_t betweenSizes(const Swept_s& a, const Swept_s& b, const db_part_s& one, const db_part_s& other) {
    constexpr double parallel = 0.9999;
    const ProfileSize_s &size = GetProfileSize(one.profile), &next = GetProfileSize(other.profile);
    const Vector_c along = a.Along(), aside = Cross(a.up, along);
    if (a.kind != Swept_s::Beam || b.kind != a.kind || size.type != next.type) return {};
    if (std::abs(Dot(along, b.Along())) < parallel || std::abs(Dot(a.up, b.up)) < parallel) return {};
    const auto extent = [](const std::vector<Vector_c>& section, const Vector_c& way) {
        const auto [least, most] = std::ranges::minmax(section | std::views::transform([&way](const Vector_c& p) { return Dot(p, way); }));
        return std::pair(least, most);
    };
    // Either may be the larger: 0 to 200 and 0 to 300 are flush at 0 and fit, 0 to 200 and 100 to
    // 300 stick out by 100 each and don't.
    const auto isWithin = [&](const Vector_c& way) {  // one of them the other, as seen along them
        const auto [from, to] = extent(a.section, way);
        const auto [low, high] = extent(b.section, way);
        return std::max(from - low, high - to) < farthestOff || std::max(low - from, to - high) < farthestOff;
    };
    if (!isWithin(a.up) || !isWithin(aside)) return {};
    return 1000 * farthestOff + Length(across(centreOf(b.section) - centreOf(a.section), along));  // an equal one goes first
}

// Negative where there is a gap: 0 to 6000 has 4000 in common with 2000 to 8000, 0 with 6000 to
// 12000, and -1000 with 7000 to 9000.
double commonLength(const Swept_s& a, const Swept_s& b) {
    const Vector_c along = a.Along();
    const auto [from, to] = std::minmax({Dot(a.path.front(), along), Dot(a.path.back(), along)});
    const auto [low, high] = std::minmax({Dot(b.path.front(), along), Dot(b.path.back(), along)});
    return std::min(to, high) - std::max(from, low);
}

}  // namespace

int StandInFor(int part, const geoMatrix4x3_t& by, const geometry::Extrema_c& box, bool mayBeTurned,
               const std::function<bool(int)>& isReached) {
    const std::optional<Swept_s> original = sweptBody(part);
    if (!original) return 0;
    const Swept_s wanted = moved(*original, by);
    const db_part_s& own = *read<db_part_s>(part);
    int nearest = 0;
    double least = std::numeric_limits<double>::max(), most = -least;
    for (const int id : Model_i::Get()->ObjectsInBox(box)) {
        const std::optional<Swept_s> other = id != part && typeOf(id) == DB_PART ? sweptBody(id) : std::nullopt;
        if (!other) continue;
        const db_part_s& record = *read<db_part_s>(id);
        const bool isNamedAlike = wanted.kind != Swept_s::Plate || record.name == own.name;  // else any plate in the same plane
        const bool isAlike = isNamedAlike && record.profile == own.profile && record.material == own.material;
        Distance_t distance = between(wanted, *other);
        // One in the very place will do whatever its profile or material; one that is off has to
        // be alike, and isn't tried as turned or of another size either.
        if (distance && *distance >= tolerance && !isAlike) continue;
        if (!distance && mayBeTurned && isAlike) distance = betweenTurned(wanted, *other);
        if (!distance && mayBeTurned) distance = betweenSizes(wanted, *other, own, record);
        if (!distance) continue;
        const double off = *distance < tolerance ? 0 : *distance, common = commonLength(wanted, *other);  // two may meet there in one line
        // At equal rank a later one has to share at least the tolerance more, else the first one
        // found stays.
        if (off > least || (off == least && common < most + tolerance) || !isReached(id)) continue;
        nearest = id;
        least = off;
        most = common;
    }
    return nearest;
}

}  // namespace model::objects

#include "corpa/objects/stand_ins.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/place.h"
#include "corpa/objects/solid_source.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"

namespace model::objects {

using geometry::Cross, geometry::Dot, geometry::Length, geometry::Normalised;

namespace {

constexpr double tolerance = 0.5;

struct Swept_s {
    std::vector<Vector_c> path{}, section{};   // the section at the start of the path
    enum { Beam, Plate, Polybeam, Arc } kind;  // a beam may go on at both ends
    Vector_c Along() const { return Normalised((kind == Arc ? path.back() : path[1]) - path[0]); }
};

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
    const Vector_c along = swept.Along(), z = Normalised(body.up - along * Dot(body.up, along));
    const Vector_c y = Cross(z, along);
    for (const solids::OutlinePoint_s& point : body.start.loops[0]) swept.section.push_back(swept.path[0] + y * point.y + z * point.z);
    return swept;
}

bool haveSamePoints(const std::vector<Vector_c>& some, const std::vector<Vector_c>& others, const Vector_c& free = {}) {
    const auto isThere = [&](const Vector_c& p) {
        return std::ranges::any_of(others, [&](const Vector_c& q) {
            const Vector_c between = q - p;
            return Length(between - free * Dot(between, free)) < tolerance;  // there they may be anywhere
        });
    };
    return some.size() == others.size() && std::ranges::all_of(some, isThere);
}

bool standAlike(const Swept_s& a, const Swept_s& b) {
    const Vector_c along = a.Along();
    if (a.kind != b.kind || Length(Cross(along, b.Along())) > 1e-4 || !haveSamePoints(a.section, b.section, along)) return false;
    const auto faces = [&](const Swept_s& plate) {
        const double from = Dot(plate.path[0], along), to = Dot(plate.path[1], along);
        return std::pair(std::min(from, to), std::max(from, to));
    };
    const auto areAlike = [](double x, double y) { return std::abs(x - y) < tolerance; };
    switch (a.kind) {
        case Swept_s::Plate: return areAlike(faces(a).first, faces(b).first) && areAlike(faces(a).second, faces(b).second);
        case Swept_s::Polybeam:
        case Swept_s::Arc: return haveSamePoints(a.path, b.path);
        default: return true;
    }
}

}  // namespace

int StandInFor(int part, const geoMatrix4x3_t& by, const geometry::Extrema_c& box, const std::function<bool(int)>& isReached) {
    std::optional<Swept_s> wanted = sweptBody(part);
    if (!wanted) return 0;
    for (std::vector<Vector_c>* points : {&wanted->path, &wanted->section})
        for (Vector_c& p : *points) p = geometry::TransformPoint(by, p);
    const Ids_t there = Model_i::Get()->ObjectsInBox(box);
    const auto found = std::ranges::find_if(there, [&](int id) {
        const std::optional<Swept_s> other = id != part && typeOf(id) == DB_PART ? sweptBody(id) : std::nullopt;
        return other && standAlike(*wanted, *other) && isReached(id);
    });
    return found == there.end() ? 0 : *found;
}

}  // namespace model::objects

#include "corpa/objects/crossed_openings.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <string>
#include <unordered_map>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/magnets.h"
#include "geometry/vector_math.h"

using geometry::Dot;

namespace model::objects {

namespace {

struct Side_s {  // of a floor, in plan
    Vector_c a, b, out;
    std::string cut;  // that has made it
};

std::vector<Side_s> sidesOf(const solids::Like_s& floor) {  // empty: it has no openings
    std::vector<Side_s> sides;
    bool hasOpenings = false;
    for (const solids::Loop_s& loop : floor.solid ? floor.solid->loops : std::vector<solids::Loop_s>()) {
        const solids::Face_s& face = floor.solid->faces[size_t(loop.face)];
        constexpr double upright = 0.1;
        if (std::abs(face.normal.z) > upright) continue;
        const Vector_c out = geometry::Normalised({face.normal.x, face.normal.y, 0}), along{-out.y, out.x, 0};
        const auto place = [&](int vertex) { return Dot(floor.solid->vertices[size_t(vertex)], along); };
        const auto [first, last] = std::ranges::minmax(loop.vertices, {}, place);
        const bool isCut = face.name.starts_with('c');
        hasOpenings |= isCut;
        sides.push_back({floor.solid->vertices[size_t(first)] + floor.by, floor.solid->vertices[size_t(last)] + floor.by, out,
                         isCut ? face.name.substr(0, face.name.find_first_not_of("0123456789", 1)) : ""});
    }
    return hasOpenings ? sides : std::vector<Side_s>();
}

// Where one cut is on three sides, with nothing of the floor between: an opening may be open to the edge. What lies along an edge isn't
// in it.
bool isInOpening(const Vector_c& p, const std::vector<Side_s>& sides) {
    constexpr double atEdge = 1;
    std::map<std::string, int> met;
    for (const Vector_c& way : {Vector_c{1, 0, 0}, Vector_c{-1, 0, 0}, Vector_c{0, 1, 0}, Vector_c{0, -1, 0}}) {
        const Side_s* nearest = nullptr;
        double least = 1e300;
        for (const Side_s& side : sides) {
            const double slope = Dot(way, side.out), away = std::abs(slope) > 1e-6 ? Dot(side.a - p, side.out) / slope : -1;
            const Vector_c along{side.b.x - side.a.x, side.b.y - side.a.y, 0};
            const double share = Dot(p + way * away - side.a, along);
            if (away <= -atEdge || away >= least || share < 0 || share > Dot(along, along)) continue;
            if (away < atEdge) return false;
            least = away;
            nearest = &side;
        }
        if (!nearest) continue;
        if (Dot(way, nearest->out) > 0) return false;  // from within
        ++met[nearest->cut];
    }
    return std::ranges::any_of(met, [](const auto& cut) { return !cut.first.empty() && cut.second > 2; });
}

bool crosses(const std::vector<Vector_c>& beam, const std::vector<Side_s>& sides) {
    constexpr double step = 250;  // it may end in a notch around its column
    const double length = geometry::Distance(beam[0], beam[1]);
    int inside = 0;
    for (double at = 0; at <= length && inside < 2; at += step)
        inside = isInOpening(beam[0] + (beam[1] - beam[0]) * (at / length), sides) ? inside + 1 : 0;
    return inside > 1;
}

bool isLevel(const std::vector<Vector_c>& line) {
    return line.size() == 2 && std::abs(line[0].z - line[1].z) < 1 && geometry::Distance(line[0], line[1]) > 1;
}

}  // namespace

std::vector<std::pair<int, int>> CrossedAnew(const std::vector<StandingPart_s>& then) {
    constexpr double under = 100;
    std::unordered_map<int, const StandingPart_s*> beams;
    for (const StandingPart_s& part : then)
        if (!part.component && isLevel(part.points)) beams.emplace(part.id, &part);
    std::vector<std::pair<int, int>> found;
    for (const StandingPart_s& floor : then) {
        const bool isFloor = !floor.component && floor.points.size() > 2 && find(floor.id);
        const std::vector<Side_s> before = isFloor ? sidesOf(floor.solid) : std::vector<Side_s>();
        if (before.empty()) continue;
        const solids::Like_s now = solids::FindLike(floor.id);
        const std::vector<Side_s> sides = sidesOf(now);
        geometry::Extrema_c box;
        for (const Side_s& side : sides)
            for (const Vector_c& p : {side.a, side.b}) box.Add(p);
        if (box.IsEmpty()) continue;
        box.min.z -= under;
        for (const int id : Model_i::Get()->ObjectsInBox(box)) {
            const auto beam = beams.find(id);
            const std::vector<Vector_c> line = beam == beams.end() ? std::vector<Vector_c>() : PointsThatLie(id);
            if (isLevel(line) && crosses(line, sides) && !crosses(beam->second->points, before)) found.emplace_back(id, floor.id);
        }
    }
    return found;
}

}  // namespace model::objects

/*
 * Keeps the visible pieces of lines and the triangles that face one camera. Each opaque triangle
 * casts a shadow, bounded by its own plane and three planes along the lines of sight through its
 * sides, and what lies in it is cut out of the lines. A new line is cut by the opaque triangles so
 * far, a new opaque triangle cuts the lines so far, so the order of adding doesn't matter. Objects
 * must be added before their triangles.
 */
#include "view/mouse3d/primitive_store.h"

#include <optional>

#include "view/mouse3d/pick_regions.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

namespace {

constexpr double shortest = 0.01, onPlane = 0.005;

using Segment_t = PrimitiveStore::Segment_t;
using Shadow_t = std::array<DxPlane_s, 4>;

bool isLong(const Segment_t& segment) { return Distance(segment[0], segment[1]) >= shortest; }

Vector_c sightAt(const glCamera_t& camera, const Vector_c& point) {
    return camera.projection == GL_PERSPECTIVE ? point - camera.eye : camera.direction;
}

Shadow_t shadowOf(const glCamera_t& camera, const PrimitiveStore::Triangle_t& corners) {
    const auto& [a, b, c] = corners;
    const auto side = [&](const Vector_c& from, const Vector_c& to) {
        return glPlaneThrough(from, Normalised(Cross(to - from, sightAt(camera, from))));
    };
    // All four normals point into the shadow, but only if the corners are anticlockwise for the
    // camera, as AddTriangle() arranges.
    return {glPlaneThrough(a, Normalised(Cross(c - a, b - a))), side(a, b), side(b, c), side(c, a)};
}

std::optional<Segment_t> partIn(const Shadow_t& shadow, Segment_t part) {
    for (const DxPlane_s& plane : shadow) {
        const double first = glDistanceFromPlane(plane, part[0]), second = glDistanceFromPlane(plane, part[1]);
        // Lines on the triangle's plane or along its sides, such as its own edges, stay visible.
        if (first < onPlane && second < onPlane) return {};
        // Moves the outer end onto the plane: distances -10 and 30 give -10 / -40, a quarter of
        // the way.
        if (first <= -onPlane || second <= -onPlane) part[first < 0 ? 0 : 1] = part[0] + (part[1] - part[0]) * (first / (first - second));
    }
    return part;
}

}  // namespace

int PrimitiveStore::AddObject(bool isSeenThrough, bool isTwoSided) {
    objects.push_back({isSeenThrough, isTwoSided});
    return static_cast<int>(objects.size()) - 1;
}

void PrimitiveStore::Hide(std::vector<Line_s>& some, const Triangle_t& triangle) const {
    const Shadow_t shadow = shadowOf(camera, triangle);
    // The count is fixed beforehand, since pieces appended here are already clear of this
    // triangle. A line from 0 to 100 hidden from 40 to 60 becomes 0 to 40 and 60 to 100; pieces
    // left without length go at the end.
    for (size_t i = 0, count = some.size(); i < count; ++i)
        if (const auto hidden = partIn(shadow, some[i].visible)) {
            Line_s beyond = some[i];
            beyond.visible[0] = (*hidden)[1];
            some[i].visible[1] = (*hidden)[0];
            some.push_back(beyond);
        }
    std::erase_if(some, [](const Line_s& line) { return !isLong(line.visible); });
}

void PrimitiveStore::AddLine(int object, const Segment_t& part, const Segment_t& whole) {
    if (!isLong(part)) return;
    std::vector<Line_s> pieces{{object, part, whole}};
    for (auto face = opaque.begin(); face != opaque.end() && !pieces.empty(); ++face) Hide(pieces, face->corners);
    lines.insert(lines.end(), pieces.begin(), pieces.end());
}

void PrimitiveStore::AddTriangle(int object, Triangle_t corners) {
    auto& [a, b, c] = corners;
    const Vector_c normal = Cross(b - a, c - a);
    if (!isLong({a, b}) || !isLong({b, c}) || !isLong({c, a}) || Length(normal) < shortest * shortest) return;
    // Throws for a number that AddObject() didn't give.
    const auto [isSeenThrough, isTwoSided] = objects.at(object);
    if (Dot(normal, sightAt(camera, a)) > 0) {
        if (!isTwoSided) return;
        // Swapping two corners makes the back anticlockwise, which shadowOf() relies on.
        std::swap(a, b);
    }
    (isSeenThrough ? seenThrough : opaque).push_back({object, corners});
    if (!isSeenThrough) Hide(lines, corners);
}

std::vector<PrimitiveStore::Face_s> PrimitiveStore::Triangles() const {
    std::vector<Face_s> all = opaque;
    all.insert(all.end(), seenThrough.begin(), seenThrough.end());
    return all;
}

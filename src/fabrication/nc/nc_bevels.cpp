#include "fabrication/nc/nc_bevels.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "fabrication/nc/nc_log.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "voluma/queries.h"

using geometry::Dot;

namespace {

constexpr double leastRise = 1e-6;  // what rises less counts as level

// An unwrapped tube has square edges everywhere: how its wall was cut shows on the round one. Of the cut that leaves the outside at the
// edge, this tells where it leaves the inside.
std::vector<ncSidePoint_t> sideOfWall(const ncPart_t& part, const ncFace_t& face, const Vector_c& edge, const Vector_c& outward,
                                      double height) {
    const double thickness = part.box.max.z - part.box.min.z, outer = part.profile.height / 2, middle = outer - thickness / 2;
    const double axis = (part.box.min.z + part.box.max.z) / 2;
    const auto onWall = [&](double radius, double off) {  // so far outside the edge
        const Vector_c flat = face.origin + Vector_c{edge.x, edge.y, 0} + outward * off;
        const double angle = flat.y / middle;
        return Vector_c{flat.x, radius * std::sin(angle), axis + radius * std::cos(angle)};
    };
    std::vector<ncSidePoint_t> best;
    double nearest = 0.5;  // the round tube has facets
    for (const solids::Face_s& cut : part.round->faces) {
        const Vector_c at = onWall(middle, 0), around = {0, at.y, at.z - axis};
        if (std::abs(Dot(cut.normal, around)) > 0.999 * middle) continue;  // the tube's own surface
        const auto leaves = [&](double radius, double& off) {
            off = 0;
            for (int step = 0; step < 20; ++step) {
                const double miss = Dot(cut.normal, onWall(radius, off)) - cut.distance;
                const double slope = (Dot(cut.normal, onWall(radius, off + 0.001)) - cut.distance - miss) / 0.001;
                if (std::abs(miss) < 1e-6) return true;
                if (slope < 0.02) return false;  // the material lies on the other side
                off = std::clamp(off - miss / slope, -12 * thickness, 12 * thickness);
            }
            return false;
        };
        double outside = 0, inside = 0;
        if (!leaves(outer, outside) || !leaves(outer - thickness, inside)) continue;
        double off = std::abs(outside);  // an opening is as large as on the outside, an end as long as its longest side
        if (height < 0) off = std::min(off, std::abs(std::max(outside, inside)));
        if (off >= nearest) continue;
        geometry::Extrema_c box;
        for (const int vertex : part.round->loops[size_t(cut.firstLoop)].vertices) box.Add(part.round->vertices[size_t(vertex)]);
        const Vector_c p = onWall(middle, (outside + inside) / 2), low = p - box.min, high = box.max - p;
        if (std::min({low.x, low.y, low.z, high.x, high.y, high.z}) < -0.5) continue;
        nearest = off;
        best = {{inside, face.low, false}, {outside, face.high, false}};
    }
    return best;
}

// One outline of the section, so that the material lies on the left of its edges. `turn`: which way round the outer one came.
std::vector<ncSidePoint_t> sidePoints(const solids::SectionLoop_s& loop, const Vector_c& at, const Vector_c& across, const Vector_c& out,
                                      double& turn) {
    std::vector<ncSidePoint_t> points;
    for (size_t i = 0; i < loop.points.size(); ++i) {
        const solids::Face_s* cut = solids::FaceOfSectionEdge(loop.edges[i]);
        points.push_back({Dot(loop.points[i] - at, across), Dot(loop.points[i] - at, out), cut && cut->surface});
    }
    const size_t n = points.size();
    double area = 0;
    for (size_t i = 0; i < n; ++i) area += points[i].across * points[(i + 1) % n].height - points[(i + 1) % n].across * points[i].height;
    if (turn == 0) turn = area;
    if (turn < 0) {
        std::ranges::reverse(points);
        const bool last = points[0].isCurved;  // a flag belongs to the edge behind its point
        for (size_t i = 0; i + 1 < n; ++i) points[i].isCurved = points[i + 1].isCurved;
        points[n - 1].isCurved = last;
    }
    return points;
}

struct Side_s {
    std::vector<ncSidePoint_t> points;
    double off = 1e9;  // how far it passes from the edge
};

// The chain of rising edges that begins at `first`, as far as it lies within the face's thickness.
Side_s risingSide(const std::vector<ncSidePoint_t>& points, size_t first, const ncFace_t& face, double height) {
    Side_s side;
    const size_t n = points.size();
    for (size_t i = first; i < first + n; ++i) {
        const ncSidePoint_t &a = points[i % n], &b = points[(i + 1) % n];
        if (b.height <= a.height + leastRise) break;
        if (b.height <= face.low + 0.01 || a.height >= face.high - 0.01) continue;
        const auto place = [&](double h) {
            return ncSidePoint_t{a.across + (b.across - a.across) * (h - a.height) / (b.height - a.height), h, a.isCurved};
        };
        if (side.points.empty())
            side.points.push_back(a.height < face.low ? place(face.low) : a);
        else
            side.points.back().isCurved = a.isCurved;
        side.points.push_back(b.height > face.high ? place(face.high) : b);
        if (height >= a.height - leastRise && height <= b.height + leastRise) side.off = std::min(side.off, std::abs(place(height).across));
    }
    if (height < 0 && !side.points.empty()) side.off = std::abs(std::ranges::max(side.points, {}, &ncSidePoint_t::across).across);
    return side;
}

}  // namespace

std::vector<ncSidePoint_t> NcSideAt(const ncPart_t& part, const ncFace_t& face, const Vector_c& edge, const Vector_c& outward,
                                    double height) {
    if (part.isUnwrapped) return sideOfWall(part, face, edge, outward, height);
    const geometry::SystemScope scope{geoTransformation_t()};
    const Vector_c at = face.origin + Vector_c{edge.x, 0, 0} + face.y * edge.y, across = Vector_c{outward.x, 0, 0} + face.y * outward.y;
    const Vector_c plane[3] = {at, at + across * 1000, at + face.out * 1000};
    Side_s nearest{{}, 0.1};
    for (const solids::SectionPolygon_s& polygon : solids::IntersectPlane(part.solid, plane).polygons) {
        double turn = 0;
        for (const solids::SectionLoop_s& loop : polygon.loops) {
            const std::vector<ncSidePoint_t> points = sidePoints(loop, at, across, face.out, turn);
            const size_t n = points.size();
            const auto rises = [&](size_t i) { return points[(i + 1) % n].height > points[i % n].height + leastRise; };
            for (size_t first = 0; first < n; ++first) {
                if (!rises(first) || rises(first + n - 1)) continue;  // no chain begins here
                Side_s side = risingSide(points, first, face, height);
                if (!side.points.empty() && side.off < nearest.off) nearest = std::move(side);
            }
        }
    }
    return nearest.points;
}

namespace {

ncEdgeBevel_t bevelOf(const std::vector<ncSidePoint_t>& side, double low) {
    ncEdgeBevel_t bevel;
    for (size_t i = 0; i + 1 < side.size(); ++i) {
        const ncSidePoint_t &a = side[i], &b = side[i + 1];
        if (a.isCurved) continue;
        const double angle = NcRound(-std::atan2(b.across - a.across, b.height - a.height) * 180 / M_PI, 4);
        if (std::abs(angle) < 0.1) continue;
        if (angle > bevel.topAngle) {
            bevel.topAngle = angle;
            bevel.topDepth = NcRound(a.height - low, 5);
        }
        if (angle < bevel.bottomAngle) {
            bevel.bottomAngle = angle;
            bevel.bottomDepth = NcRound(b.height - low, 5);
        }
    }
    return bevel;
}

double acrossAt(const std::vector<ncSidePoint_t>& side, double height) {
    for (size_t i = 1; i < side.size(); ++i) {
        const ncSidePoint_t &a = side[i - 1], &b = side[i];
        if (height <= b.height) return a.across + (b.across - a.across) * std::max(height - a.height, 0.0) / (b.height - a.height);
    }
    return side.back().across;
}

// Within what a torch can do, and as far as both have material: the wall of a tube gets thicker towards its corners.
bool isAlike(const std::vector<ncSidePoint_t>& a, const std::vector<ncSidePoint_t>& b) {
    constexpr double tolerance = 1;
    const auto isFlat = [](const auto& side) { return !side.empty() && std::ranges::none_of(side, &ncSidePoint_t::isCurved); };
    if (!isFlat(a) || !isFlat(b)) return true;
    const double low = std::max(a.front().height, b.front().height), high = std::min(a.back().height, b.back().height);
    return std::ranges::all_of(std::array{low, high}, [&](double h) { return std::abs(acrossAt(a, h) - acrossAt(b, h)) < tolerance; });
}

}  // namespace

std::vector<ncEdgeBevel_t> NcEdgeBevels(const ncPart_t& part, const ncFace_t& face, const std::vector<Vector_c>& polygon) {
    std::vector<ncEdgeBevel_t> bevels(polygon.size());
    const bool isSquare = !part.isUnwrapped && std::ranges::none_of(part.solid->faces, [&](const solids::Face_s& one) {
        const double slope = std::abs(Dot(one.normal, face.out));
        return slope > 0.002 && slope < 0.9998;
    });
    if (isSquare || polygon.size() < 4) return bevels;
    const double inside = face.Inside();  // of a hollow section the face also has the corners behind its wall
    constexpr double farthest = -1;
    const double height = NcKeepsSections() && !part.isUnwrapped ? face.section : farthest;
    bool isTwisted = false;
    const double side = NcRunsCounterClockwise(face) ? 1 : -1;  // holes run the other way: the material is on the same side of them
    for (size_t i = 0; i + 1 < polygon.size(); ++i) {
        const Vector_c way = geometry::Normalised(polygon[i + 1] - polygon[i]);
        if (geometry::Distance(polygon[i + 1], polygon[i]) < 0.1) continue;
        const auto sideAt = [&](double share) {
            return NcSideAt(part, face, polygon[i] + (polygon[i + 1] - polygon[i]) * share, Vector_c{way.y, -way.x, 0} * side, height);
        };
        const std::vector<ncSidePoint_t> middle = sideAt(0.5);
        bevels[i] = bevelOf(middle, inside);
        if (!part.isUnwrapped && bevels[i].HasAngle() && !(isAlike(sideAt(0.1), middle) && isAlike(sideAt(0.9), middle))) isTwisted = true;
    }
    if (isTwisted) NcLogFault(tools::FormatText("a bevel changes along an edge of face %c", face.letter));
    bevels.back() = bevels.front();
    return bevels;
}

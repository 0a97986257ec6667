#include "fabrication/nc/nc_bevels.h"

#include <cmath>

#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "voluma/queries.h"

using geometry::Dot;

namespace {

struct Side_s {  // a point of the cut across an edge: how far outside the edge, and how high
    double across, height;
};

// The side of the material at an edge, from its lowest point to its highest
std::vector<Side_s> sideAt(const ncPart_t& part, const ncFace_t& face, const Vector_c& edge, const Vector_c& outward) {
    const geometry::SystemScope scope{geoTransformation_t()};
    const Vector_c at = face.origin + Vector_c{edge.x, 0, 0} + face.y * edge.y, across = Vector_c{outward.x, 0, 0} + face.y * outward.y;
    const Vector_c plane[3] = {at, at + across * 1000, at + face.out * 1000};
    std::vector<Side_s> best;
    double nearest = 0.1;
    for (const solids::SectionPolygon_s& polygon : solids::IntersectPlane(part.solid, plane).polygons) {
        double turn = 0;
        for (const solids::SectionLoop_s& loop : polygon.loops) {
            std::vector<Side_s> points;
            for (const Vector_c& p : loop.points) points.push_back({Dot(p - at, across), Dot(p - at, face.out)});
            const int n = int(points.size());
            double area = 0;
            for (int i = 0; i < n; ++i)
                area += points[i].across * points[(i + 1) % n].height - points[(i + 1) % n].across * points[i].height;
            if (turn == 0) turn = area;  // of the outer loop: counter-clockwise the outside lies on the right
            if (turn < 0) std::ranges::reverse(points);
            const auto rises = [&](int i) { return points[(i + 1) % n].height > points[i % n].height + 1e-6; };
            for (int i = 0; i < n; ++i) {
                if (!rises(i) || rises(i + n - 1)) continue;  // a chain begins
                std::vector<Side_s> chain{points[i]};
                for (int k = i; rises(k) && k < i + n; ++k) chain.push_back(points[(k + 1) % n]);
                std::vector<Side_s> inside;
                for (size_t k = 0; k + 1 < chain.size(); ++k) {
                    Side_s a = chain[k], b = chain[k + 1];
                    const auto place = [&](double height) {
                        return Side_s{a.across + (b.across - a.across) * (height - a.height) / (b.height - a.height), height};
                    };
                    if (b.height <= face.low + 0.01 || a.height >= face.high - 0.01) continue;
                    const Side_s from = a.height < face.low ? place(face.low) : a, to = b.height > face.high ? place(face.high) : b;
                    if (inside.empty()) inside.push_back(from);
                    inside.push_back(to);
                }
                if (inside.empty()) continue;
                const double off = std::abs(std::ranges::max(inside, {}, &Side_s::across).across);
                if (off < nearest) nearest = off, best = std::move(inside);
            }
        }
    }
    return best;
}

ncEdgeBevel_t bevelOf(const std::vector<Side_s>& side, double low) {
    ncEdgeBevel_t bevel;
    for (size_t i = 0; i + 1 < side.size(); ++i) {
        const Side_s &a = side[i], &b = side[i + 1];
        const double angle = NcRound(-std::atan2(b.across - a.across, b.height - a.height) * 180 / M_PI, 4);
        if (std::abs(angle) < 0.1) continue;
        if (angle > bevel.topAngle) bevel.topAngle = angle, bevel.topDepth = NcRound(a.height - low, 5);
        if (angle < bevel.bottomAngle) bevel.bottomAngle = angle, bevel.bottomDepth = NcRound(b.height - low, 5);
    }
    return bevel;
}

}  // namespace

std::vector<ncEdgeBevel_t> NcEdgeBevels(const ncPart_t& part, const ncFace_t& face, const std::vector<Vector_c>& polygon) {
    std::vector<ncEdgeBevel_t> bevels(polygon.size());
    const bool isSquare = std::ranges::none_of(part.solid->faces, [&](const solids::Face_s& one) {
        const double slope = std::abs(Dot(one.normal, face.out));
        return slope > 0.002 && slope < 0.9998;
    });
    if (isSquare || polygon.size() < 4) return bevels;
    const double side = NcRunsCounterClockwise(face) ? 1 : -1;  // holes run the other way: the material is on the same side of them
    for (size_t i = 0; i + 1 < polygon.size(); ++i) {
        const Vector_c way = geometry::Normalised(polygon[i + 1] - polygon[i]);
        if (geometry::Distance(polygon[i + 1], polygon[i]) < 0.1) continue;
        bevels[i] = bevelOf(sideAt(part, face, (polygon[i] + polygon[i + 1]) / 2, Vector_c{way.y, -way.x, 0} * side), face.low);
    }
    bevels.back() = bevels.front();
    return bevels;
}

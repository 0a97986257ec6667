// Area, moments and stiffness of a cross section from its outline.

#include <cmath>

#include "indexa/outline.h"
#include "indexa/profile_manager.h"

namespace catalogs {

namespace {

struct Point_s {
    double y, z;
};
using Loop_t = std::vector<Point_s>;

double length(Point_s a, Point_s b) { return std::hypot(b.y - a.y, b.z - a.z); }

// The index wraps around, so the edge from the last point back to the first is included and loops
// need no repeated end point.
template <class Function>
void forEachEdge(const std::vector<Loop_t>& loops, Function f) {
    for (const Loop_t& loop : loops)
        for (size_t i = 0; i < loop.size(); ++i) f(loop[i], loop[(i + 1) % loop.size()]);
}

struct Part_s {
    double area = 0, moment = 0;  // moment about z = 0
};
// Sums signed trapezia over the edges, so a counterclockwise loop adds and a hole running
// clockwise subtracts. For a square from (0,0) to (2,2) and level 1, the right edge is cut to z
// from 1 to 2 and gives area 2 and moment 3, while the left edge at y = 0 gives nothing.
Part_s above(const std::vector<Loop_t>& loops, double level) {  // what lies above a horizontal line
    Part_s part;
    forEachEdge(loops, [&](Point_s a, Point_s b) {
        if (a.z < level && b.z < level) return;
        // Called only when exactly one end lies below the level, so the divisor is never zero. The
        // ends are copies, and cutting them leaves the loops alone.
        const auto at = [&](double z) { return Point_s{a.y + (b.y - a.y) * (z - a.z) / (b.z - a.z), z}; };
        if (a.z < level) a = at(level);
        if (b.z < level) b = at(level);
        // the trapezium between the edge and the line, seen from the z axis; edges along the line cancel out
        const double twice = (a.y + b.y) * (b.z - a.z);
        part.area += twice / 2;
        part.moment += (b.z - a.z) * (a.y * (2 * a.z + b.z) + b.y * (a.z + 2 * b.z)) / 6;
    });
    return part;
}

// Bisects for the level with half the area above it, then adds the moments of both halves about
// that level. A centred rectangle 100 wide and 200 high gives level 0 and 2 * 10000 * 50 =
// 1000000.
double plasticModulus(const std::vector<Loop_t>& loops, double bottom, double top) {
    const double whole = above(loops, bottom).area;
    double low = bottom, high = top;
    for (int i = 0; i < 60; ++i) {
        const double middle = (low + high) / 2;
        (above(loops, middle).area > whole / 2 ? low : high) = middle;
    }
    const Part_s upper = above(loops, low), all = above(loops, bottom);
    // The moments refer to z = 0, and subtracting level times area moves them to the dividing
    // line.
    return std::fabs(upper.moment - low * upper.area) + std::fabs(all.moment - upper.moment - low * (all.area - upper.area));
}

// Open sections as a set of thin walls: each boundary point carries half the wall behind it, whose thickness is the diameter of the largest
// circle inside the section that touches the boundary there. Compact ones by Saint-Venant's approximation, which is then the smaller one.
double openTorsion(const Loop_t& loop, double area, double polar) {
    struct Sample_s {
        Point_s p, inward;
        double length;
    };
    std::vector<Sample_s> samples;
    double perimeter = 0;
    for (size_t i = 0; i < loop.size(); ++i) perimeter += length(loop[i], loop[(i + 1) % loop.size()]);
    for (size_t i = 0; i < loop.size(); ++i) {
        const Point_s a = loop[i], b = loop[(i + 1) % loop.size()];
        const double l = length(a, b);
        // About 240 samples are shared out by length, at least one for each edge: an edge of 100
        // in a perimeter of 1000 gets 24.
        const int pieces = std::max(1, int(std::ceil(l / perimeter * 240)));
        for (int k = 0; k < pieces; ++k) {
            const double t = (k + 0.5) / pieces;
            // Samples sit in the middle of their pieces, away from corners, where the normal is
            // ambiguous. The normal points left of the edge, which is inward only for a
            // counterclockwise loop, and needs an edge of nonzero length.
            samples.push_back({{a.y + (b.y - a.y) * t, a.z + (b.z - a.z) * t}, {-(b.z - a.z) / l, (b.y - a.y) / l}, l / pieces});
        }
    }
    double sum = 0;
    for (const Sample_s& s : samples) {
        double thickness = 1e30;
        for (const Sample_s& o : samples) {
            const double y = o.p.y - s.p.y, z = o.p.z - s.p.z, depth = y * s.inward.y + z * s.inward.z;
            // A circle touching the boundary at s and passing through o has the diameter distance²
            // / depth, and the smallest one over all samples fits inside. Across a wall of 10 that
            // is 100 / 10 = 10. The depth test skips s itself and points on the same straight
            // edge.
            if (depth > 1e-9) thickness = std::min(thickness, (y * y + z * z) / depth);
        }
        if (thickness < 1e30) sum += s.length * thickness * thickness * thickness;
    }
    // A thin wall contributes length * thickness³ / 3, and since both its faces were sampled, the
    // sum is divided by 6. A strip of 100 by 10 gives about 2 * 100 * 1000 / 6 = 33333.
    return std::min(sum / 6, std::pow(area, 4) / (40 * polar));
}

}  // namespace

AreaValues_s ComputeArea(const Outlines_t& given) {
    AreaValues_s v;
    Outlines_t outline = given;
    if (!CleanOutline(outline)) return v;
    outline = WithoutChamfers(outline, 0.0005, 32);
    for (const auto& loop : outline)
        for (size_t i = 0; i < loop.size(); ++i) {
            const OutlinePoint_s &a = loop[i], &b = loop[(i + 1) % loop.size()];
            v.area += (a.y * b.z - b.y * a.z) / 2;
            // Only the first loop, the outer boundary, counts towards the perimeter, while the
            // area takes in all loops.
            if (&loop == &outline[0]) v.perimeter += std::hypot(b.y - a.y, b.z - a.z);
        }
    return v;
}

// Finds the centroid first and moves the loops there, because the moments, moduli and plastic
// values after it are all taken about axes through the origin. If the outline cannot be cleaned,
// the values come back as initialised.
SectionValues_s ComputeSectionValues(const Outlines_t& given, double tolerance) {
    SectionValues_s v;
    Outlines_t outline = given;
    if (!CleanOutline(outline)) return v;
    outline = WithoutChamfers(outline, std::max(tolerance, 1e-4), 32);
    std::vector<Loop_t> loops;
    for (const auto& loop : outline) {
        loops.emplace_back();
        for (const OutlinePoint_s& p : loop) loops.back().push_back({p.y, p.z});
    }

    double momentY = 0, momentZ = 0;
    forEachEdge(loops, [&](Point_s a, Point_s b) {
        const double twice = a.y * b.z - b.y * a.z;
        v.area += twice / 2;
        momentY += twice * (a.y + b.y) / 6;
        momentZ += twice * (a.z + b.z) / 6;
    });
    v.centreY = momentY / v.area;
    v.centreZ = momentZ / v.area;

    geometry::Extrema_c box;
    for (Loop_t& loop : loops)
        for (Point_s& p : loop) {
            p.y -= v.centreY;
            p.z -= v.centreZ;
            // Collected after the shift, so the box gives the distances of the outermost fibres
            // from the centroid.
            box.Add(Vector_c{0, p.y, p.z});
        }
    forEachEdge(loops, [&](Point_s a, Point_s b) {
        const double twice = a.y * b.z - b.y * a.z;
        v.momentX += twice * (a.z * a.z + a.z * b.z + b.z * b.z) / 12;
        v.momentY += twice * (a.y * a.y + a.y * b.y + b.y * b.y) / 12;
        v.product += twice * (a.y * b.z + 2 * a.y * a.z + 2 * b.y * b.z + b.y * a.z) / 24;
    });
    double outerPerimeter = 0, outerArea = 0, innerPerimeter = 0, innerArea = 0;
    // The sign test makes area positive for a counterclockwise outer loop and for clockwise holes,
    // so innerArea is the total size of the holes.
    for (size_t i = 0; i < loops.size(); ++i)
        for (size_t k = 0; k < loops[i].size(); ++k) {
            const Point_s a = loops[i][k], b = loops[i][(k + 1) % loops[i].size()];
            (i ? innerPerimeter : outerPerimeter) += length(a, b);
            (i ? innerArea : outerArea) += std::fabs(a.y * b.z - b.y * a.z) / 2 * ((a.y * b.z - b.y * a.z > 0) == (i == 0) ? 1 : -1);
        }
    v.perimeter = outerPerimeter;
    // The farther fibre governs: with z from -120 to 80 the divisor is 120.
    v.modulusX = v.momentX / std::max(-box.min.z, box.max.z);
    v.modulusY = v.momentY / std::max(-box.min.y, box.max.y);
    v.radiusX = std::sqrt(v.momentX / v.area);
    v.radiusY = std::sqrt(v.momentY / v.area);
    v.plasticX = plasticModulus(loops, box.min.z, box.max.z);
    std::vector<Loop_t> turned = loops;  // by a quarter, so that the vertical axis lies flat
    // Turning (y, z) into (-z, y) keeps the sense of the loops, so areas stay positive. The old y
    // becomes the height, hence the limits from box.min.y to box.max.y.
    for (Loop_t& loop : turned)
        for (Point_s& p : loop) p = {-p.z, p.y};
    v.plasticY = plasticModulus(turned, box.min.y, box.max.y);

    if (loops.size() == 1) {
        v.torsion = openTorsion(loops[0], v.area, v.momentX + v.momentY);
    } else {  // the closed wall around all holes, of constant thickness
        const double middleArea = (outerArea + innerArea) / 2, middleLine = (outerPerimeter + innerPerimeter) / 2;
        v.torsion = 4 * middleArea * middleArea / middleLine * (v.area / middleLine);
    }
    return v;
}

}  // namespace catalogs

/*
 * Cuts a loaded polygon into pieces small enough that the force of each can act at its middle.
 * EndsOfPieces sets the cuts along the two directions of the panel, and SpreadPanel clips the
 * polygon first into rows and then into columns. The force of a piece is its pressure times its
 * area, and GivePiece hands it on by the shares that SharesOf finds. The forces on bars gather in
 * one Given_s and are passed to AddTenths after the last piece, while those into the ground are
 * handed over at once.
 */
#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <utility>
#include <vector>

#include "corpa/records/load.h"
#include "geometry/vector_math.h"

// A surface in pieces, each of which lies between the same bars.

using geometry::Dot;

namespace analysis::spreading {

namespace {

// A polygon in the two directions of its panel
using Flat_t = std::vector<std::array<double, 2>>;

// Clips at `from` and then clips the result at `to`; the sign turns each limit so that the side to
// keep is positive. A hollow polygon may get edges that run back and forth along a limit, which
// add no area in pieceOf.
Flat_t cutBetween(const Flat_t& polygon, size_t axis, double from, double to) {
    Flat_t left = polygon;
    for (const auto& [limit, sign] : {std::pair(from, 1.0), std::pair(to, -1.0)}) {
        const Flat_t before = std::exchange(left, {});
        for (size_t i = 0; i < before.size(); ++i) {
            const auto &p = before[i], &q = before[(i + 1) % before.size()];
            const double a = (p[axis] - limit) * sign, b = (q[axis] - limit) * sign;
            if (a >= 0) left.push_back(p);
            // The edge is cut where it passes the limit: from 400 to 1600 with the limit at 1000,
            // a is -600 and b is 600, so halfway. A corner right on the limit gives a product of 0
            // and is not added twice.
            if (a * b < 0) left.push_back({std::lerp(p[0], q[0], a / (a - b)), std::lerp(p[1], q[1], a / (a - b))});
        }
    }
    return left;
}

// Sums a fan of triangles from the first corner. Their areas have signs, so that those outside a
// hollow shape cancel out; corners that run the other way round make the whole area negative.
Piece_s pieceOf(const Flat_t& polygon) {
    Piece_s piece;
    if (polygon.size() < 3) return piece;
    const auto& o = polygon[0];
    for (size_t i = 1; i + 1 < polygon.size(); ++i) {
        const auto &p = polygon[i], &q = polygon[i + 1];
        const double triangle = ((p[0] - o[0]) * (q[1] - o[1]) - (p[1] - o[1]) * (q[0] - o[0])) / 2;
        piece.area += triangle;
        for (size_t k = 0; k < 2; ++k) piece.middle[k] += (o[k] + p[k] + q[k]) / 3 * triangle;
    }
    for (size_t k = 0; k < 2; ++k) {
        const auto [least, most] = std::ranges::minmax(polygon, {}, [k](const auto& p) { return p[k]; });
        piece.size[k] = most[k] - least[k];
        // Without area there is nothing to divide by, and the first corner stands for the middle.
        piece.middle[k] = std::abs(piece.area) > 1e-6 ? piece.middle[k] / piece.area : o[k];
    }
    return piece;
}

// The place from 0 to 1 along the first two sides of a load with four corners
std::array<double, 2> placeWithin(const Flat_t& q, const std::array<double, 2>& p) {
    std::array<double, 2> place{0.5, 0.5};
    // Newton's method from the centre, as sides that are not parallel make the place nonlinear. In
    // a rectangle of 4000 by 2000 the point (1000, 500) is off by (1000, 500) at first, and one
    // step leads to (0.25, 0.25).
    for (int round = 0; round < 20; ++round) {
        const auto& [u, v] = place;
        std::array<double, 2> off{}, alongU{}, alongV{};
        for (size_t k = 0; k < 2; ++k) {
            off[k] = std::lerp(std::lerp(q[0][k], q[1][k], u), std::lerp(q[3][k], q[2][k], u), v) - p[k];
            alongU[k] = std::lerp(q[1][k] - q[0][k], q[2][k] - q[3][k], v);
            alongV[k] = std::lerp(q[3][k] - q[0][k], q[2][k] - q[1][k], u);
        }
        const double det = alongU[0] * alongV[1] - alongU[1] * alongV[0];
        // A quadrilateral squeezed flat has no step to take, and the last place stays.
        if (std::abs(det) < 1e-6 || std::hypot(off[0], off[1]) < 0.01) break;
        place = {std::clamp(u - (off[0] * alongV[1] - off[1] * alongV[0]) / det, 0.0, 1.0),
                 std::clamp(v - (alongU[0] * off[1] - alongU[1] * off[0]) / det, 0.0, 1.0)};
    }
    return place;
}

}  // namespace

// Where the pieces of a load end, along one direction of its panel: at the ends of the bars, where others begin to carry, and half way
// between, where the nearest one changes. None is longer than `longest`.
std::vector<double> Spreader_c::EndsOfPieces(const Panel_s& panel, const Vector_c& way, double from, double to, double longest) const {
    // Shorter pieces than this are avoided: 12 for a length of 6000.
    const double least = std::max((to - from) / 500, 1.0);
    std::vector<double> ends{to};
    const auto add = [&](const Vector_c& p) {
        if (const double at = Dot(p, way); at > from + least && at < to - least) ends.push_back(at);
    };
    for (const int i : panel.near) {
        add(frame.bars[static_cast<size_t>(i)].a);
        add(frame.bars[static_cast<size_t>(i)].b);
    }
    for (const Side_s& side : panel.sides) {
        add(side.a);
        add(side.b);
    }
    std::ranges::sort(ends);
    std::vector<double> all{from};
    for (const double end : ends) {
        const double begin = all.back(), length = end - begin;
        // An end too close to the one before is passed over, but `to` must stay or a strip of the
        // load would be lost.
        if (length < least && end < to) continue;
        // The number is even, so that the middle between two ends is an end, too: 3000 with a
        // longest of 1000 gives 4 pieces of 750. The small deduction keeps rounding from adding a
        // pair.
        const int halves = std::max(static_cast<int>(std::ceil(length / longest / 2 - 1e-6)), 1);
        for (int k = 1; k <= 2 * halves; ++k) all.push_back(begin + length * k / (2 * halves));
    }
    return all;
}

void Spreader_c::GivePiece(const Piece_s& piece, const Vector_c& force, const Panel_s& panel, const db_load_s& load, const Shares_t& shares,
                           Given_s& given) {
    // The whole force counts, even if no share of it follows.
    carried += geometry::Length(force);
    if (isBeside && !shares.empty()) {
        const double beyond = shares.front().first.distance;
        // Force times distance: 5 carried 200 aside adds 1000. The first share sets the distance
        // for the whole piece.
        carriedAside += geometry::Length(force) * beyond;
        farthestAside = std::max(farthestAside, beyond);
    }
    for (const auto& [hit, share] : shares) {
        // The ground is no index into frame.bars, so it has to be sorted out first.
        if (hit.bar == ground) {
            TakeIntoGround(hit, force * share, load);
            continue;
        }
        const Bar_s& bar = frame.bars[static_cast<size_t>(hit.bar)];
        const Vector_c along = geometry::Normalised(bar.b - bar.a);
        // How much of the bar the piece covers: its first size for a bar along the primary
        // direction, its second for one across, parts of both for one askew. Half of it goes on as
        // a fraction of the bar, so 500 on a bar of 5000 gives 0.05.
        const double reach = std::abs(Dot(along, panel.primary)) * piece.size[0] + std::abs(Dot(along, panel.secondary)) * piece.size[1];
        given.tenths.Add(hit, force * share, reach / 2 / bar.Length());
        if (hit.isBelow) given.onBarsBelow[hit.bar] += std::abs(piece.area * share);
    }
}

bool Spreader_c::SpreadPanel(const db_load_s& load, const std::vector<Vector_c>& p, const Panel_s& panel, int pieces,
                             const Counts_t& counts) {
    Flat_t corners;
    double height = 0;  // of its plane
    for (const Vector_c& corner : p) {
        corners.push_back({Dot(corner, panel.primary), Dot(corner, panel.secondary)});
        height += Dot(corner, panel.normal) / static_cast<double>(p.size());
    }
    const auto& m = load.magnitudes;
    const bool isEven = load.type == DB_UNIFORM_LOAD || p.size() > 4;
    // With more than four corners there is no place between them to mix by, and the mean of the
    // first four magnitudes acts everywhere: 2, 2, 4 and 4 give 3.
    const Vector_c even = load.type == DB_UNIFORM_LOAD ? m[0] : (m[0] + m[1] + m[2] + m[3]) / 4;
    const auto endsAlong = [&](size_t axis, const Vector_c& way) {
        const auto [least, most] = std::ranges::minmax(corners, {}, [axis](const auto& corner) { return corner[axis]; });
        const double size = most[axis] - least[axis];
        constexpr double fine = 400;  // as lines cross its bays
        // A size of 12000 in 10 pieces gives 400 instead of 1200. From 80000 on, a 200th of the
        // size takes over and bounds the number of cuts.
        const double longest = isDividedAtCorners(load) ? std::max(std::min(size / pieces, fine), size / 200) : size / pieces;
        return EndsOfPieces(panel, way, least[axis], most[axis], longest);
    };
    const std::vector<double> columns = endsAlong(0, panel.primary), rows = endsAlong(1, panel.secondary);
    Given_s given;
    for (size_t j = 0; j + 1 < rows.size(); ++j) {
        const Flat_t row = cutBetween(corners, 1, rows[j], rows[j + 1]);
        for (size_t i = 0; i + 1 < columns.size(); ++i) {
            const Piece_s piece = pieceOf(cutBetween(row, 0, columns[i], columns[i + 1]));
            if (std::abs(piece.area) < 1e-3) continue;
            Vector_c at = panel.primary * piece.middle[0] + panel.secondary * piece.middle[1] + panel.normal * height, pressure = even;
            if (!isEven) {
                const auto [u, v] = placeWithin(corners, piece.middle);
                const auto mix = [u, v](const auto& all) {
                    // The weights add up to 1: at u = v = 0.25 the corners count 9/16, 3/16, 1/16
                    // and 3/16 in their order.
                    return (all[0] * (1 - u) + all[1] * u) * (1 - v) + (all[3] * (1 - u) + all[2] * u) * v;
                };
                at = mix(p);
                pressure = mix(m);
            }
            // Left out before GivePiece, so that it is missing from `carried`, too.
            if (counts && !counts(at)) continue;
            GivePiece(piece, pressure * piece.area, panel, load, SharesOf(panel, load, at, false), given);
        }
    }
    AddTenths(given.tenths, &load);
    constexpr double sliver = 100;
    // The area must exceed a strip 100 wide along the bar, 400000 for a length of 4000, so that a
    // part just brushed by the load is not noted as carrying.
    for (const auto& [i, area] : given.onBarsBelow)
        if (const Bar_s& bar = frame.bars[static_cast<size_t>(i)]; area > sliver * bar.Length()) carryingBelow.insert(bar.part);
    // Tells whether a bar got a force; a load that went wholly into the ground answers false.
    return !given.tenths.forces.empty();
}

}  // namespace analysis::spreading

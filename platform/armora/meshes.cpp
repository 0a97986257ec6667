// Welded meshes: wires in two directions, cut to a polygon, or bent along a line.

#include <algorithm>
#include <cmath>

#include "armora/bars.h"
#include "geometry/vector_math.h"

namespace reinforcement {

using geometry::Cross;
using geometry::Distance;
using geometry::Dot;
using geometry::Normalised;

namespace {

constexpr double tolerance = 0.01;
constexpr double onEdge = 1e-6;  // a wire on an outer edge of the mesh is measured this far inside it
constexpr double touching = 0.05;

std::vector<double> places(const MeshWires_s& wires, double from, double to) {
    std::vector<double> found;
    size_t next = 0;
    for (double at = from; at <= to + tolerance && found.size() < size_t(mostWires);) {
        found.push_back(at);
        if (wires.pitches.empty() || !(wires.pitches[next] > tolerance)) break;
        at += wires.pitches[next];
        next = std::min(next + 1, wires.pitches.size() - 1);
    }
    return found;
}

using Loop_t = std::vector<std::pair<double, double>>;  // in the plane of the mesh
using Pieces_t = std::vector<std::pair<double, double>>;

Pieces_t across(const Loop_t& loop, double level, bool alongFirst) {  // where the line v = level runs in the loop
    std::vector<double> crossings;
    for (size_t i = 0; i < loop.size(); ++i) {
        auto [au, av] = loop[i];
        auto [bu, bv] = loop[(i + 1) % loop.size()];
        if (!alongFirst) {
            std::swap(au, av);
            std::swap(bu, bv);
        }
        if ((av > level) != (bv > level)) crossings.push_back(au + (bu - au) * (level - av) / (bv - av));
    }
    std::ranges::sort(crossings);
    Pieces_t pieces;
    for (size_t i = 0; i + 1 < crossings.size(); i += 2) pieces.emplace_back(crossings[i], crossings[i + 1]);
    return pieces;
}

// Of the levels between these two: between each pair of them all edges of the loop are straight.
std::vector<std::pair<double, double>> bandsOf(const Loop_t& loop, double low, double high, bool alongFirst) {
    std::vector<double> levels{low, high};
    for (const auto& [u, v] : loop)
        if (const double level = alongFirst ? v : u; level > low && level < high) levels.push_back(level);
    std::ranges::sort(levels);
    std::vector<std::pair<double, double>> bands;
    for (size_t i = 1; i < levels.size(); ++i) {
        const double clear = std::min(onEdge, (levels[i] - levels[i - 1]) / 4);
        bands.emplace_back(levels[i - 1] + clear, levels[i] - clear);
    }
    return bands;
}

// Where the loop reaches between two levels, whatever of them it takes there.
Pieces_t between(const Loop_t& loop, double low, double high, bool alongFirst) {
    Pieces_t pieces, joined;
    for (const auto& [from, to] : bandsOf(loop, low, high, alongFirst)) {
        const Pieces_t first = across(loop, from, alongFirst), last = across(loop, to, alongFirst);
        for (size_t k = 0; k < std::min(first.size(), last.size()); ++k)
            pieces.emplace_back(std::min(first[k].first, last[k].first), std::max(first[k].second, last[k].second));
    }
    std::ranges::sort(pieces);
    for (const auto& [from, to] : pieces)
        if (joined.empty() || from > joined.back().second + tolerance)
            joined.emplace_back(from, to);
        else
            joined.back().second = std::max(joined.back().second, to);
    return joined;
}

// A wire goes where any of its width would lie in the hole: its corners keep the cover, too, where that ends it at a slant. One that only
// touches the hole stays, on whichever side of it.
Pieces_t cutBy(const Loop_t& hole, double level, bool alongFirst, double radius) {
    const double reach = std::max(radius - touching, onEdge), shortest = 4 * radius;  // which cutters take out
    Pieces_t pieces = between(hole, level - reach, level + reach, alongFirst);
    for (auto& [from, to] : pieces)
        if (const double lacking = shortest - (to - from); lacking > 0) {
            from -= lacking / 2;
            to += lacking / 2;
        }
    return pieces;
}

// Where all that lies between two levels is in the loop.
Pieces_t throughout(const Loop_t& loop, double low, double high, bool alongFirst) {
    Pieces_t pieces{{-1e30, 1e30}};
    for (const auto& [from, to] : bandsOf(loop, low, high, alongFirst))
        for (const double level : {from, to}) {
            Pieces_t common;
            for (const auto& [a, b] : across(loop, level, alongFirst))
                for (const auto& [c, d] : pieces)
                    if (std::min(b, d) - std::max(a, c) > tolerance) common.emplace_back(std::max(a, c), std::min(b, d));
            pieces = std::move(common);
        }
    return pieces;
}

// Within the first loop, also where an edge of that ends them at a slant, and outside of the others, which may overlap and reach over its
// edge: a door does.
Pieces_t inside(const std::vector<Loop_t>& loops, double level, double low, double high, bool alongFirst, double diameter) {
    const double reach = std::max(diameter / 2 - touching, onEdge);
    Pieces_t pieces = throughout(loops[0], std::max(level - reach, low), std::min(level + reach, high), alongFirst);
    for (size_t i = 1; i < loops.size(); ++i)
        for (const auto& [from, to] : cutBy(loops[i], level, alongFirst, diameter / 2)) {
            Pieces_t left;
            for (const auto& [a, b] : pieces) {
                if (std::min(b, from) - a > tolerance) left.emplace_back(a, std::min(b, from));
                if (b - std::max(a, to) > tolerance) left.emplace_back(std::max(a, to), b);
            }
            pieces = std::move(left);
        }
    std::erase_if(pieces, [](const auto& piece) { return piece.second - piece.first <= tolerance; });
    return pieces;
}

struct Wire_s {  // runs from one place to another, on a level of the other direction
    double level, from, to;
};

std::vector<Wire_s> wiresIn(const std::vector<Loop_t>& loops, const std::vector<double>& levels, double low, double high, bool alongFirst,
                            double diameter) {
    std::vector<Wire_s> wires;
    for (const double level : levels)
        for (const auto& [from, to] :
             inside(loops, std::min(std::max(level, low + onEdge), high - onEdge), low, high, alongFirst, diameter))
            wires.push_back({level, from, to});
    return wires;
}

// What a hole leaves of a wire between itself and an edge falls off where no other wire holds it.
std::vector<Wire_s> heldBy(const std::vector<Wire_s>& others, std::vector<Wire_s> wires) {
    std::erase_if(wires, [&others](const Wire_s& wire) {
        auto other = std::ranges::lower_bound(others, wire.from - tolerance, {}, &Wire_s::level);
        for (; other != others.end() && other->level <= wire.to + tolerance; ++other)
            if (other->from <= wire.level + tolerance && other->to >= wire.level - tolerance) return false;
        return true;
    });
    return wires;
}

}  // namespace

Mesh_s MakeMesh(const MeshRequest_s& request) {
    Mesh_s mesh;
    const Vector_c x = Normalised(request.x), y = Normalised(request.y - x * Dot(request.y, x)), z = Cross(x, y);
    const double apart = (request.longitudinal.diameter + request.cross.diameter) / 2 * (request.crossAbove ? 1 : -1);
    if (geometry::Length(y) < 0.5) return mesh;

    if (request.type == 2) {  // the long wires follow the line, the cross wires stand square to it
        if (request.polygon.size() < 2 || !(request.width > tolerance)) return mesh;
        const Bar_s line = MakeBar(request.polygon, request.radii, request.longitudinal.diameter);
        for (const double at : places(request.longitudinal, request.cross.startOverhang, request.width - request.cross.endOverhang)) {
            Bar_s wire = line;
            for (Vector_c& p : wire.points) p += y * at;
            mesh.longitudinal.push_back(std::move(wire));
        }
        const std::vector<Vector_c> axis = CentreLine(line, 0.1);
        double length = 0, passed = 0;
        for (size_t i = 1; i < axis.size(); ++i) length += Distance(axis[i - 1], axis[i]);
        size_t piece = 1;
        for (const double at : places(request.cross, request.longitudinal.startOverhang, length - request.longitudinal.endOverhang)) {
            while (piece + 1 < axis.size() && passed + Distance(axis[piece - 1], axis[piece]) < at) {
                passed += Distance(axis[piece - 1], axis[piece]);
                ++piece;
            }
            const Vector_c way = Normalised(axis[piece] - axis[piece - 1]),
                           p = axis[piece - 1] + way * (at - passed) + Cross(way, y) * apart;
            mesh.cross.push_back({{p, p + y * request.width}, {}, request.cross.diameter});
        }
        return mesh;
    }

    std::vector<Loop_t> loops;
    const auto flat = [&](const std::vector<Vector_c>& points) {
        Loop_t loop;
        for (const Vector_c& p : points) loop.emplace_back(Dot(p - request.origin, x), Dot(p - request.origin, y));
        return loop;
    };
    if (request.type == 1)
        loops.push_back({{0, 0}, {request.length, 0}, {request.length, request.width}, {0, request.width}});
    else if (request.polygon.size() > 2)
        loops.push_back(flat(request.polygon));
    if (loops.empty()) return mesh;
    double low[2] = {1e30, 1e30}, high[2] = {-1e30, -1e30};
    for (const auto& [u, v] : loops[0]) {
        low[0] = std::min(low[0], u);
        high[0] = std::max(high[0], u);
        low[1] = std::min(low[1], v);
        high[1] = std::max(high[1], v);
    }
    for (const auto& hole : request.holes) loops.push_back(flat(hole));

    const auto at = [&](double u, double v, double height) { return request.origin + x * u + y * v + z * height; };
    std::vector<Wire_s> longitudinal =
        wiresIn(loops, places(request.longitudinal, low[1] + request.cross.startOverhang, high[1] - request.cross.endOverhang), low[1],
                high[1], true, request.longitudinal.diameter);
    std::vector<Wire_s> cross =
        wiresIn(loops, places(request.cross, low[0] + request.longitudinal.startOverhang, high[0] - request.longitudinal.endOverhang),
                low[0], high[0], false, request.cross.diameter);
    if (!request.holes.empty()) {
        std::vector<Wire_s> held = heldBy(cross, longitudinal);
        cross = heldBy(longitudinal, std::move(cross));
        longitudinal = std::move(held);
    }
    for (const auto& [v, from, to] : longitudinal)
        mesh.longitudinal.push_back({{at(from, v, 0), at(to, v, 0)}, {}, request.longitudinal.diameter});
    for (const auto& [u, from, to] : cross) mesh.cross.push_back({{at(u, from, apart), at(u, to, apart)}, {}, request.cross.diameter});
    return mesh;
}

}  // namespace reinforcement

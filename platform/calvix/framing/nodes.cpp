#include "calvix/framing/builder.h"

#include <algorithm>
#include <cmath>

#include "calvix/connectivity.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"

// Nodes: one for all that meets in a place.

using geometry::Distance;

namespace analysis::framing {

namespace {

uint64_t cellOf(const Vector_c& p, int x = 0, int y = 0, int z = 0) {  // or of a neighbour
    const auto cell = [](double value, int step) { return static_cast<int64_t>(std::floor(value / merged)) + step; };
    return static_cast<uint64_t>(cell(p.x, x) * 73856093 ^ cell(p.y, y) * 19349663 ^ cell(p.z, z) * 83492791);
}

}  // namespace

// Nodes
// Parts that must not be joined have nodes of their own, even in the same place.
bool Builder_c::AreApart(int part, int other) {
    const Join_s join = joins.Of(part, other);
    return join.status == CONNECTION_NEVER ||
           (part != other && join.status != CONNECTION_ALWAYS && (lonely.contains(part) || lonely.contains(other)));
}

bool Builder_c::Takes(int node, int part) {
    return !part || std::ranges::none_of(partsAt[static_cast<size_t>(node)], [&](int other) { return AreApart(part, other); });
}

void Builder_c::Take(int node, int part) {
    Ids_t& parts = partsAt[static_cast<size_t>(node)];
    if (part && !std::ranges::count(parts, part)) parts.push_back(part);
}

int Builder_c::NodeAt(const Vector_c& p, int part) {
    for (int x = -1; x <= 1; ++x)
        for (int y = -1; y <= 1; ++y)
            for (int z = -1; z <= 1; ++z)
                if (const auto [from, to] = cells.equal_range(cellOf(p, x, y, z)); from != to)
                    for (auto i = from; i != to; ++i)
                        if (Distance(frame.nodes[static_cast<size_t>(i->second)].at, p) < 1 && Takes(i->second, part)) {
                            Take(i->second, part);
                            return i->second;
                        }
    const int made = static_cast<int>(frame.nodes.size());
    frame.nodes.emplace_back().at = p;
    partsAt.emplace_back();
    Take(made, part);
    cells.emplace(cellOf(p), made);
    return made;
}

int Builder_c::NodeOn(Bar_s& bar, double place) {  // one that is near serves as well
    const double near = std::min(bar.merge / bar.Length(), 0.45);
    for (const auto& [at, node] : bar.nodes)
        if (std::abs(at - place) < near) return node;
    const int node = NodeAt(PlaceInFrame(bar, place), bar.part);
    bar.nodes.emplace_back(place, node);
    return node;
}

// Where a place of a bar lies in the calculation. A bar whose ends have gone to the nodes of others goes with them as a whole.
Vector_c Builder_c::PlaceInFrame(const Bar_s& bar, double place) const {
    const Vector_c own = bar.At(place);
    if (bar.keepsAxis || bar.nodes.empty()) return own;
    const auto [first, last] = std::ranges::minmax(bar.nodes);
    if (first.first != 0 || last.first != 1) return own;  // its ends have not met others yet
    const Vector_c &a = frame.nodes[static_cast<size_t>(first.second)].at, &b = frame.nodes[static_cast<size_t>(last.second)].at;
    const double opposite = geometry::PlaceOnSegment(own, a, b);
    const Vector_c at = a + (b - a) * (opposite > 0 && opposite < 1 ? opposite : place);
    return Distance(at, own) < 0.1 ? own : at;
}

void Builder_c::MoveNode(int node, const Vector_c& at) {
    frame.nodes[static_cast<size_t>(node)].at = at;
    cells.emplace(cellOf(at), node);
}

}  // namespace analysis::framing

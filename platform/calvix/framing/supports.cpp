/*
 * Puts supports on nodes from the end conditions of bars and from the edges of areas. Feet are
 * gathered first and handled by rising height, and a foot under which other columns lead down to a
 * support gets none but a warning. Edges come last and fill in only nodes that are still free. A
 * node thus keeps the first support it gets, and those set before the call stay as they are.
 */
#include "calvix/framing/builder.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <vector>

#include "calvix/state.h"
#include "geometry/segments.h"

// Supports at feet, ends and edges.

namespace analysis::framing {

void Builder_c::Support() {
    struct Foot_s {
        const Bar_s* bar;
        const db_end_condition_s* condition;
        int node;
    };
    // The entries point into the frame's bars, so that list must not change while they are in use.
    std::vector<Foot_s> feet;
    for (const Bar_s& bar : frame.bars) {
        const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
        if (!part || bar.nodes.empty()) continue;
        if (bar.IsFirst() && part->start.kind == 1) feet.push_back({&bar, &part->start, bar.nodes.front().second});
        if (bar.IsLast() && part->end.kind == 1) feet.push_back({&bar, &part->end, bar.nodes.back().second});
    }
    // From the ground upwards: who clamps the feet of all columns doesn't mean their splices. What holds a column only sideways is
    // meant.
    std::ranges::stable_sort(feet, {}, [this](const Foot_s& foot) { return frame.nodes[static_cast<size_t>(foot.node)].at.z; });
    std::set<int> goingOn;
    for (const auto& [bar, condition, node] : feet) {
        Node_s& at = frame.nodes[static_cast<size_t>(node)];
        if (at.supported) continue;
        const auto& code = condition->support.code;
        // Only a support with 0 in its first three codes can be left out; another one is set even
        // on top of a column.
        const bool isFoot = std::all_of(code.begin(), code.begin() + 3, [](int direction) { return direction == 0; });
        if (isFoot && isUpright(*bar) && GoesOnToTheGround(*bar, node)) {
            goingOn.insert(bar->part);
            continue;
        }
        at.supported = true;
        at.support = condition->support;
        at.x = condition->x;
        at.y = condition->y;
    }
    if (!goingOn.empty())
        frame.warnings.push_back("these columns stand on others, and their supports there are left out:" +
                                 listOf({goingOn.begin(), goingOn.end()}));
    for (const Area_s& area : frame.areas)
        if (const auto* part = db().Get<db_analysis_part_s>(area.analysisPart))
            for (const db_analysis_offset_s& edge : part->areaEdges)
                if (edge.hasSupport && edge.i == 0 && edge.j >= 0 && edge.j < std::ssize(area.corners)) SupportEdge(area, edge);
}

// Whether other columns go on below its foot as far as to a support
bool Builder_c::GoesOnToTheGround(const Bar_s& column, int foot) const {
    // The first and last entries are the ends of the bar only if its nodes are in order of place.
    const auto below = [this](int bar, int node) {  // where it ends below the node, else -1
        const Bar_s& of = frame.bars[static_cast<size_t>(bar)];
        const int low = (of.a.z < of.b.z ? of.nodes.front() : of.nodes.back()).second;
        return isUpright(of) && frame.nodes[static_cast<size_t>(low)].at.z < frame.nodes[static_cast<size_t>(node)].at.z - 1 ? low : -1;
    };
    // Each step goes down by more than 1, so the walk ends. From a foot at 6000 it may pass a bare
    // node at 3000 and find a support at 0, which gives true.
    for (int node = foot; node >= 0;) {
        const Node_s& at = frame.nodes[static_cast<size_t>(node)];
        if (node != foot && at.supported) return true;
        int next = -1;
        // The column itself is left out. Of several columns below, the one whose lower node has
        // the highest index is followed.
        for (const int bar : at.bars)
            if (&frame.bars[static_cast<size_t>(bar)] != &column) next = std::max(next, below(bar, node));
        node = next;
    }
    return false;
}

// The edge runs from corner j to the next and closes the ring: with four corners, edge 3 goes from
// corner 3 to corner 0.
void Builder_c::SupportEdge(const Area_s& area, const db_analysis_offset_s& edge) {  // all nodes that lie on it
    const size_t corner = static_cast<size_t>(edge.j);
    const Vector_c &a = area.corners[corner], &b = area.corners[(corner + 1) % area.corners.size()];
    for (Node_s& node : frame.nodes)
        if (!node.supported && geometry::DistanceToSegment(node.at, a, b) < least) {
            node.supported = true;
            node.support = edge.support;
        }
}

}  // namespace analysis::framing

/*
 * Brings the nodes and links that are stored as records into the computed frame. Each node record
 * is put on a bar, if it lies on one, or at a node of its own or one already there, and the map
 * from record to node index then serves both the links and the merges. Merging comes last, since
 * it has to redirect what bars, areas, links and hinges refer to, the links just added among them.
 */
#include "calvix/framing/builder.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

#include "calvix/state.h"
#include "geometry/geo_box_index.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"

// Nodes, links and merges that were given by hand.

using geometry::Distance;

namespace analysis::framing {

void Builder_c::AddOwnNodes() {
    std::map<int, int> byRecord;
    const geoBoxIndex_c boxes = boxesOf(frame.bars);
    for (const int id : db().Referrers(model.id, DB_ANALYSIS_NODE)) {
        const auto* own = db().Get<db_analysis_node_s>(id);
        if (!own) continue;
        int node = -1;
        for (const uint32_t i : boxes.FindAround(own->position, merged)) {  // on a bar it divides it
            Bar_s& bar = frame.bars[i];
            // The point may lie on the bar's own axis or on the line to which its end nodes have
            // drawn it. The first bar that fits gets the node.
            const double place = geometry::PlaceOnSegment(own->position, bar.a, bar.b);
            const bool isOnBar =
                Distance(bar.At(place), own->position) < merged || Distance(PlaceInFrame(bar, place), own->position) < merged;
            if (node < 0 && isOnBar) node = NodeOn(bar, place);
        }
        if (node < 0) node = NodeAt(own->position);
        // The node may have been there before, so two records can share one; its record is then
        // the later of them.
        Node_s& made = frame.nodes[static_cast<size_t>(node)];
        made.record = id;
        if (own->supported) {
            made.supported = true;
            made.support = own->support;
            // Three points: the origin, one along x and one along y.
            if (own->frame.size() == 3) {
                made.x = own->frame[1] - own->frame[0];
                made.y = own->frame[2] - own->frame[0];
            }
        }
        byRecord[id] = node;
    }
    for (const int id : db().Referrers(model.id, DB_ANALYSIS_NODELINK)) {
        const auto* own = db().Get<db_analysis_nodelink_s>(id);
        if (!own || !byRecord.contains(own->a) || !byRecord.contains(own->b)) continue;
        const int a = byRecord[own->a], b = byRecord[own->b];
        // Computed links have no record. Either order of the ends counts as the same link.
        std::erase_if(frame.links, [a, b](const Link_s& link) {  // the computed one, whose place it takes
            return !link.record && ((link.node[0] == a && link.node[1] == b) || (link.node[0] == b && link.node[1] == a));
        });
        // Two records at one node would link it to itself.
        if (a == b) continue;
        Link_s& link = frame.links.emplace_back(Link_s{id, {a, b}, id});
        link.localY = own->localY;
        if (own->hasReleases) {
            link.release[0] = own->releaseA;
            link.release[1] = own->releaseB;
        }
    }
    MergeNodes(byRecord);
}

// What met at the merged nodes meets at the one that stays.
void Builder_c::MergeNodes(const std::map<int, int>& byRecord) {
    // Maps a node that goes to the one that stays. If two records claim the same node, the higher
    // record id wins, as byRecord is sorted by it.
    std::map<int, int> into;
    for (const auto& [id, node] : byRecord)
        for (const int gone : db().Get<db_analysis_node_s>(id)->merged)
            if (const auto found = byRecord.find(gone); found != byRecord.end() && found->second != node) into[found->second] = node;
    if (into.empty()) return;
    const auto change = [&into](int& node) {
        // With 3 → 5 and 5 → 8, node 3 becomes 8. The bound on the steps ends the walk in a ring.
        for (size_t steps = 0; steps <= into.size(); ++steps)  // a chain, or in error a ring
            if (const auto found = into.find(node); found != into.end()) node = found->second;
    };
    for (const auto& [gone, stays] : into) {
        int node = stays;
        change(node);
        Node_s &from = frame.nodes[static_cast<size_t>(gone)], &to = frame.nodes[static_cast<size_t>(node)];
        // A support that the staying node has already is kept. Otherwise it gets the first one
        // found, by index of the nodes that go.
        if (from.supported && !to.supported) {
            to.supported = true;
            to.support = from.support;
            to.x = from.x;
            to.y = from.y;
        }
        // The node stays in the list, because others are referred to by their index.
        from.supported = false;
    }
    for (Bar_s& bar : frame.bars)
        for (auto& [place, node] : bar.nodes) change(node);
    for (Area_s& area : frame.areas)
        for (int& node : area.nodes) change(node);
    for (Link_s& link : frame.links) {
        change(link.node[0]);
        change(link.node[1]);
    }
    std::erase_if(frame.links, [](const Link_s& link) { return link.node[0] == link.node[1]; });
    std::set<std::pair<int, int>> moved;
    // The entries of a set can't be changed in place, so it is built anew; hinges that become
    // equal fall together.
    for (auto [bar, node] : hinges) {
        change(node);
        moved.emplace(bar, node);
    }
    hinges = std::move(moved);
}

}  // namespace analysis::framing

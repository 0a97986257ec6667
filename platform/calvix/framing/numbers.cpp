/*
 * Gives nodes and links their ids, then gives nodes, members, bars and areas their running
 * numbers. The ids must come first, because both the map of earlier numbers and the index of the
 * frame are keyed by them. Each number handed out goes back into that map, where the next
 * numbering looks for it. If the option is set, nodes are numbered by height beforehand.
 */
#include "calvix/framing/builder.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <tuple>
#include <vector>

#include "calvix/state.h"
#include "fundora/common.h"

// Numbers, which stay with their objects.

namespace analysis::framing {

// Nodes are known by their place, the others by their part.
void Builder_c::Number() {
    std::map<int, int> taken;
    for (size_t i = 0; i < frame.nodes.size(); ++i) {
        Node_s& node = frame.nodes[i];
        // Coordinates are rounded to whole units, so a node that shifts from 1200.2 to 1200.4
        // keeps its id.
        uint64_t hash = 1469598103934665603u;
        for (const double coordinate : {node.at.x, node.at.y, node.at.z})
            hash = (hash ^ static_cast<uint64_t>(std::llround(coordinate))) * 1099511628211u;
        // The ids lie between 0x20000000 and 0x3FFFFFFF, above those of the links, which count up
        // from 0x1F000001. Nodes with equal ids are told apart by counting on, in the order of the
        // list.
        node.id = 0x20000000 + static_cast<int>((hash >> 20) & 0x1FFFFFFF);
        if (node.record) node.id = node.record;
        while (taken.contains(node.id)) ++node.id;
        taken[node.id] = static_cast<int>(i);
    }
    int linkId = 0x1F000000;
    for (Link_s& link : frame.links)
        if (!link.id) link.id = ++linkId;
    // First come the numbers that a user wants, then those given before.
    const auto number = [&](auto& list, auto firstOf) {
        // Numbers differ within one list; a bar and a member may both be 1.
        std::set<int> known;
        const auto give = [&](auto& object, int next) {
            while (known.contains(next)) ++next;
            known.insert(numbers[object.id] = object.number = next);
        };
        // With a first number of 100, three members of one part get 100, 101 and 102. All of these
        // must be taken before earlier numbers are restored.
        for (size_t i = 0; i < list.size(); ++i) {
            frame.index[list[i].id] = static_cast<int>(i);
            if (const int first = firstOf(list[i]); first > 0) give(list[i], first);
        }
        // Of two objects with the same earlier number the first keeps it.
        for (auto& object : list)
            if (const auto before = numbers.find(object.id);
                !object.number && before != numbers.end() && known.insert(before->second).second)
                object.number = before->second;
        int next = 1;
        for (auto& object : list)
            if (!object.number) {
                give(object, next);
                next = object.number;
            }
    };
    const auto wanted = [](int analysisPart, int db_analysis_part_s::*first) {
        const auto* part = db().Get<db_analysis_part_s>(analysisPart);
        return part ? part->*first : 0;
    };
    const auto partOf = [this](const Member_s& member) { return frame.bars[static_cast<size_t>(member.bar)].analysisPart; };
    // Must run before the nodes are numbered below, which then only fills their index.
    if (state().options && state().options->GetBool("QZ_AD_NODE_NUMBER_BY_Z")) NumberNodesUpwards();
    number(frame.nodes, [](const Node_s&) { return 0; });
    number(frame.members, [&](const Member_s& member) { return wanted(partOf(member), &db_analysis_part_s::memberStart); });
    number(frame.bars, [&](const Bar_s& bar) { return wanted(bar.analysisPart, &db_analysis_part_s::barStart); });
    number(frame.areas, [&](const Area_s& area) { return wanted(area.analysisPart, &db_analysis_part_s::areaStart); });
}

void Builder_c::NumberNodesUpwards() {  // anew each time
    std::vector<Node_s*> nodes;
    for (Node_s& node : frame.nodes) nodes.push_back(&node);
    // The id comes last, so that nodes with the same rounded place have a definite order.
    std::ranges::sort(nodes, {}, [](const Node_s* node) {
        return std::tuple(std::lround(node->at.z), std::lround(node->at.y), std::lround(node->at.x), node->id);
    });
    for (size_t i = 0; i < nodes.size(); ++i) numbers[nodes[i]->id] = nodes[i]->number = static_cast<int>(i) + 1;
}

}  // namespace analysis::framing

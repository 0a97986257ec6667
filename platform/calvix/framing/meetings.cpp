/*
 * Joins bars that are given only as axes and bodies into a frame with common nodes. FindMeetings
 * picks pairs by their boxes, ContactOf measures each pair and drops what is too far apart, and
 * Meet files the rest in one Meetings_s. Connect completes the crossings in that record, gives
 * each bar end a node, and links the crossings last. Bars are named by their index in frame.bars
 * throughout, so that list must keep its order meanwhile.
 */
#include "calvix/framing/builder.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "calvix/bodies.h"
#include "calvix/connectivity.h"
#include "geometry/geo_box_index.h"
#include "geometry/vector_math.h"

// The bars that touch, and where they meet.

namespace analysis::framing {

namespace {

geometry::Extrema_c wholeBoxOf(const Bar_s& bar) {  // round its axis and its middle
    geometry::Extrema_c box = boxOf(bar);
    box.Add(boxOf(besideAxis(bar)));
    return box;
}

}  // namespace

void Builder_c::Connect() {
    Meetings_s found = FindMeetings();
    for (const End_s& end : found.laden) laden.emplace(end.bar, end.end);
    // Pairs that a user wants go in first: HangOnNeighbours counts crossings as holding, so a part
    // tied here to something held no longer falls.
    AddDistantPairs(found.met, found.crossings);
    HangOnNeighbours(found);
    Ends_t ends(frame.bars.size(), {-1, -1});
    StandOnHosts(found, ends);
    JoinEnds(found.joints, ChordsOf(found), ends);
    for (size_t i = 0; i < ends.size(); ++i)
        for (size_t end = 0; end < 2; ++end) {
            Bar_s& bar = frame.bars[i];
            int& node = ends[i][end];
            if (node < 0) node = NodeAt(end ? bar.b : bar.a, bar.part);
            // A node that is already on the bar moves to exactly 0 or 1; otherwise the bar would
            // carry it at two places.
            std::erase_if(bar.nodes, [&](const auto& on) { return on.second == node; });
            bar.nodes.emplace_back(static_cast<double>(end), node);
        }
    Straighten();
    for (const Crossing_s& crossing : found.crossings) Link(crossing);
    for (Area_s& area : frame.areas)
        for (const Vector_c& corner : area.corners) area.nodes.push_back(NodeAt(corner));
}

geoBoxIndex_c Builder_c::BoxesWithBodies() const {
    std::vector<geometry::Extrema_c> all;
    for (const Bar_s& bar : frame.bars) all.push_back(wholeBoxOf(bar));
    return geoBoxIndex_c(std::move(all));
}

Meetings_s Builder_c::FindMeetings() {
    const std::vector<Bar_s>& bars = frame.bars;
    Meetings_s found;
    found.hosts.resize(bars.size());
    std::vector<size_t> order(bars.size()), turnOf(bars.size());
    for (size_t i = 0; i < order.size(); ++i) order[i] = i;
    std::ranges::sort(order, {}, [&bars](size_t i) { return std::min(bars[i].a.x, bars[i].b.x) - bars[i].reach; });
    for (size_t turn = 0; turn < order.size(); ++turn) turnOf[order[turn]] = turn;
    const geoBoxIndex_c boxes = BoxesWithBodies();
    std::vector<Contact_s> contacts;
    for (const size_t index : order) {
        geometry::Extrema_c around = wholeBoxOf(bars[index]);
        around.Grow(joins.Distance() + packing);
        std::vector<size_t> turns;
        // Only bars later in the order, so that each pair comes up once and no bar meets itself.
        for (const uint32_t other : boxes.Find(around))
            if (turnOf[other] > turnOf[index]) turns.push_back(turnOf[other]);
        std::ranges::sort(turns);
        for (const size_t turn : turns)
            if (const auto contact = ContactOf(std::min(index, order[turn]), std::max(index, order[turn]))) contacts.push_back(*contact);
    }
    Sift(contacts);
    for (const Contact_s& contact : contacts) Meet(contact, found);
    return found;
}

std::optional<Contact_s> Builder_c::ContactOf(size_t i, size_t j) {
    const Bar_s &s = frame.bars[i], &t = frame.bars[j];
    double onS = 0, onT = 0;
    const double distance = nearestPlaces(s, t, onS, onT), depth = std::max(s.reach, 0.0) + std::max(t.reach, 0.0);
    const double beside = geometry::Length(s.toMiddle) + geometry::Length(t.toMiddle);
    // A cheap bound before the tests on bodies: with reaches of 100 and 150, no offset middles and
    // no joint distance, axes more than 270 apart are dropped.
    if (distance > depth + beside + joins.Distance() + packing) return {};
    // Pieces of one analysis part meet only where their axes do, within 1. Otherwise the pair goes
    // when the piece before or after either bar comes nearer.
    if (AreOfOnePart(i, j) ? distance > 1 : IsNearerBeside(i, j, distance) || IsNearerBeside(j, i, distance)) return {};
    Contact_s contact{{i, j}, {onS, onT}, distance, joins.Of(s.part, t.part)};
    const Join_s& join = contact.join;
    if (s.part == t.part) return distance <= depth + 1 ? std::optional(contact) : std::nullopt;
    if (AreApart(s.part, t.part) || ((s.isExact || t.isExact) && distance > join.distance + 1)) return {};
    const double most = packing + allowanceOf(s) + allowanceOf(t) + join.distance;
    contact.touches = gapBetween(bodies[i], bodies[j]) <= most;
    double besideS = 0, besideT = 0;
    // Near by the axes or by the lines through the middles, as an axis may lie off its body.
    const bool isNear = std::min(distance, nearestPlaces(besideAxis(s), besideAxis(t), besideS, besideT)) <= depth + join.distance + 1;
    if (!isNear) return contact.touches ? std::optional(contact) : std::nullopt;
    contact.touches = contact.touches || isAskedFor(join) || areTied(s.part, t.part);
    if (contact.touches) return contact;
    // Bodies that stay clear of each other may still be meant to meet: an end is drawn out by its
    // bar's own reach, and points at the other if that closes the gap.
    for (const size_t k : {0u, 1u})
        if (const int end = EndOf(contact, k); end >= 0)
            contact.points[k] = gapBetween(bodies[contact.bar[k]].DrawnOut(end, std::max(frame.bars[contact.bar[k]].reach, 0.0)),
                                           bodies[contact.bar[1 - k]]) <= most;
    return contact;
}

int Builder_c::EndOf(const Contact_s& contact, size_t k) const {
    const Bar_s &bar = frame.bars[contact.bar[k]], &other = frame.bars[contact.bar[1 - k]];
    const int end = EndOf(bar, contact.place[k], reachAtEnd(bar, contact.place[k], other, contact.place[1 - k]));
    // Where a bent part runs on there is no free end, so the place counts as between the ends.
    return end >= 0 && frame.bars[contact.bar[k]].runsOn[static_cast<size_t>(end)] ? -1 : end;
}

}  // namespace analysis::framing

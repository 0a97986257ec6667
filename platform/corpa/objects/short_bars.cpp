/*
 * Compares bars with what they were before a change, and lists those that lost most of their
 * number, leave the concrete or no longer reach an edge. BarsIn or AllBars has to take the records
 * before the change; ShortBars then reads the present ones and turns both into rows with rowOf. A
 * row consists of probes, points with a direction from which look measures how far the surface of
 * the solid is, and probes of then and now are compared by their place in the list. No record is
 * changed here.
 */
#include "corpa/objects/short_bars.h"

#include <algorithm>
#include <array>
#include <set>
#include <unordered_map>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/contacts.h"
#include "corpa/store/as.h"
#include "geometry/vector_math.h"
#include "voluma/queries.h"

using geometry::Distance, geometry::Normalised;
using reinforcement::Bar_s;

namespace model::objects {

namespace {

// An end nearer than atEdge to the surface counts as reaching it, and its gap has to grow by more
// than noticeable to count as shorter.
constexpr double farthest = 3000, atEdge = 150, noticeable = 100;

// More than half of the stretch has to be in the solid, so a small hole on the way does not
// matter.
bool isInside(const solids::Like_s& body, const Vector_c& from, const Vector_c& to) {
    std::vector<Vector_c> faces;
    double inside = 0;
    solids::IntersectLine(body.solid, from - body.by, to - body.by, faces, &inside);
    return inside > Distance(from, to) / 2;
}

struct Probe_s {  // from an end of a bar onwards, or from the first or last one of a row to its side
    Vector_c from, way;
    double gap = 0;      // to the edge
    double play = 0;     // by which a row may end elsewhere, as its spacing tells
    bool isOut = false;  // of the concrete
};

// The solid may stand elsewhere by body.by, so points are taken back by it before the cut and hits
// forward after it. Without a hit the gap stays at farthest, and such an end can never count as
// farther than before.
void look(Probe_s& probe, const solids::Like_s& body) {
    constexpr double least = 2;
    std::vector<Vector_c> faces;
    solids::IntersectLine(body.solid, probe.from - body.by, probe.from + probe.way * farthest - body.by, faces);
    probe.gap = farthest;
    for (const Vector_c& p : faces) probe.gap = std::min(probe.gap, Distance(p + body.by, probe.from));
    // Out is also an end whose way to the first face runs through air.
    probe.isOut = probe.gap < least || !isInside(body, probe.from, probe.from + probe.way * probe.gap);
}

// The same bar may be taken up to three times in a short row. So rows of two bars or more give
// equally many probes whatever their number, as long as their bars have two points at least, and
// can be compared one by one.
void addRow(std::vector<Probe_s>& probes, const std::vector<Bar_s>& bars) {
    if (bars.empty()) return;
    for (const Bar_s* bar : {&bars.front(), &bars[bars.size() / 2], &bars.back()}) {
        const std::vector<Vector_c>& p = bar->points;
        if (p.size() < 2) continue;
        probes.push_back({p.front(), Normalised(p[0] - p[1])});
        probes.push_back({p.back(), Normalised(p.back() - p[p.size() - 2])});
    }
    // With four points this is the mean of the second and third; with three both indexes give the
    // second.
    const auto middle = [](const Bar_s& bar) { return (bar.points[(bar.points.size() - 1) / 2] + bar.points[bar.points.size() / 2]) / 2; };
    const auto addSide = [&](const Bar_s& last, const Bar_s& next) {
        const Vector_c way = middle(last) - middle(next);
        // The spacing goes into play. At a spacing of 150 a side gap of 40 has to exceed 40 + 100
        // + 150 = 290 before the row counts as short, as even spacing alone can shift its last
        // bar.
        if (geometry::Length(way) > 1) probes.push_back({middle(last), Normalised(way), 0, geometry::Length(way)});
    };
    if (bars.size() < 2 || bars[0].points.size() < 2) return;
    addSide(bars[0], bars[1]);
    addSide(bars.back(), bars[bars.size() - 2]);
}

using Leg_t = std::array<Probe_s, 2>;  // from both its ends onwards

void addLegs(std::vector<Leg_t>& legs, const std::vector<Bar_s>& bars) {  // the longest one of the first, the middle and the last bar
    if (bars.empty()) return;
    for (const Bar_s* bar : {&bars.front(), &bars[bars.size() / 2], &bars.back()}) {
        const std::vector<Vector_c>& p = bar->points;
        size_t longest = 1;
        for (size_t i = 2; i < p.size(); ++i)
            if (Distance(p[i], p[i - 1]) > Distance(p[longest], p[longest - 1])) longest = i;
        if (p.size() < 3) continue;  // a straight one has its ends
        const Vector_c &from = p[longest - 1], &to = p[longest], way = Normalised(to - from);
        legs.push_back({Probe_s{from, -way}, Probe_s{to, way}});
    }
}

bool reachedBothEdges(const Leg_t& leg) {
    return std::ranges::all_of(leg, [](const Probe_s& end) { return !end.isOut && end.gap < atEdge; });
}

bool isFarther(const Probe_s& now, const Probe_s& before) { return !now.isOut && now.gap > before.gap + noticeable + now.play; }

struct Row_s {
    size_t count = 0;
    std::vector<Probe_s> probes{};
    std::vector<Leg_t> legs{};

    // Also where a bar goes on into a wall, and so stays with that.
    bool HasLegsShorterThan(const Row_s& before) const {
        // Legs are compared in pairs, as far as both rows have them.
        for (size_t i = 0; i < std::min(legs.size(), before.legs.size()); ++i)
            if (reachedBothEdges(before.legs[i]) && (isFarther(legs[i][0], before.legs[i][0]) || isFarther(legs[i][1], before.legs[i][1])))
                return true;
        return false;
    }
};

// The record comes by value, so that switching off its cuts does not touch the stored one.
Row_s rowOf(db_rebar_s rebar, const solids::Like_s& body) {
    rebar.cutByFatherCuts = 0;  // openings may have gone elsewhere since, and other wires of a mesh meet them
    const Bars_s bars = MakeBars(rebar);
    Row_s row{bars.longitudinal.size() + bars.cross.size()};
    addRow(row.probes, bars.longitudinal);
    addRow(row.probes, bars.cross);
    addLegs(row.legs, bars.longitudinal);
    for (Probe_s& probe : row.probes) look(probe, body);
    for (Leg_t& leg : row.legs)
        for (Probe_s& probe : leg) look(probe, body);
    return row;
}

bool areFarFewer(size_t now, size_t then, const solids::Like_s& body, const solids::Like_s& bodyThen) {
    if (2 * now >= then) return false;
    // The expected number shrinks with the volume but does not grow with it. If 20 stirrups stood
    // in a column that is now half as large, fewer than 20 * 0.5 / 2 = 5 count as far fewer; 8 do
    // not.
    const double left = solids::GetMass(body.solid).volume / solids::GetMass(bodyThen.solid).volume;
    return double(now) < double(then) * std::min(left, 1.0) / 2;  // a shorter column needs fewer stirrups
}

// The caller has made sure that both have equally many polygons, as they are read by the same
// index.
bool hasMovedBy(const db_rebar_s& now, const db_rebar_s& then, const Vector_c& by) {
    for (size_t i = 0; i < now.polygons.size(); ++i) {
        const std::vector<Vector_c>&points = now.polygons[i].points, &before = then.polygons[i].points;
        for (size_t k = 0; k < points.size(); ++k)
            if (k >= before.size() || Distance(points[k] - before[k], by) > 1) return false;
    }
    return true;
}

// In other concrete, or in an opening, which cuts the wires of a mesh.
bool mayEndAt(const Vector_c& at, const db_rebar_s& rebar) {
    geometry::Extrema_c around;
    around.Add(at);
    around.Grow(1);
    const bool isCut = IsMesh(rebar) && rebar.cutByFatherCuts;
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        // An opening counts only for a mesh that is cut by it, and only if it belongs to the same
        // part.
        if (typeOf(id) == DB_ANTIMATERIAL) return isCut && read<db_part_s>(id)->part == rebar.part;
        return id != rebar.part && typeOf(id) == DB_PART && isConcretePart(*read<db_part_s>(id));
    });
}

}  // namespace

BarsThen_t BarsIn(const Ids_t& parts) {
    // A bar can be near several parts and refer to one of them as well; the set keeps it from
    // coming twice.
    std::set<int> ids;
    for (const int part : parts) {
        geometry::Extrema_c box;
        if (Model_i::Get()->GetExtrema(part, GlobalBox, box))
            for (const int near : Model_i::Get()->ObjectsInBox(box))
                if (typeOf(near) == DB_REBAR) ids.insert(near);
        for (const int own : db().Referrers(part, DB_REBAR)) ids.insert(own);
    }
    BarsThen_t bars;
    // The shared pointer keeps the old record alive even if the bar is deleted later.
    for (const int id : ids) bars.emplace_back(id, find(id)->record);
    return bars;
}

BarsThen_t AllBars() {
    BarsThen_t bars;
    for (const int id : db().Ids(DB_REBAR)) bars.emplace_back(id, find(id)->record);
    return bars;
}

ShortBars_s ShortBars(const BarsThen_t& bars, const std::vector<StandingPart_s>& then) {
    // First each part that has bars is entered with null, then those found in then get their old
    // state. Parts that stay null are passed over below.
    std::unordered_map<int, const StandingPart_s*> parts;
    for (const auto& [id, record] : bars) parts.emplace(store::As<db_rebar_s>(*record)->part, nullptr);
    for (const StandingPart_s& part : then)
        if (const auto found = parts.find(part.id); found != parts.end()) found->second = &part;
    std::unordered_map<int, solids::Like_s> bodies;
    ShortBars_s found;
    for (const auto& [id, record] : bars) {
        const auto* const now = read<db_rebar_s>(id);
        const auto* const was = store::As<db_rebar_s>(*record);
        // Bars that are gone or went to another part cannot be compared and are left out.
        const auto part = now && was->part == now->part ? parts.find(now->part) : parts.end();
        if (part == parts.end() || !part->second || now->polygons.size() != was->polygons.size()) continue;
        // Bars of one part share its present solid, which is looked up just once.
        const auto [known, isNew] = bodies.try_emplace(now->part);
        if (isNew) known->second = solids::FindLike(now->part);
        const solids::Like_s &body = known->second, &bodyThen = part->second->solid;
        // If the solid is the same and the bar moved along with it, no gap can have changed, and
        // the probing is spared.
        if (!body || (body.solid == bodyThen.solid && hasMovedBy(*now, *was, body.by - bodyThen.by))) continue;
        const Row_s rowThen = rowOf(*was, bodyThen), row = rowOf(*now, body);
        if (areFarFewer(row.count, rowThen.count, body, bodyThen)) {
            found.fewer.push_back({id, rowThen.count, rowThen.count - row.count});
            continue;
        }
        const std::vector<Probe_s>&before = rowThen.probes, &after = row.probes;
        if (before.size() != after.size()) continue;
        // One end that was out before is enough to excuse the whole bar from being short at its
        // other ends, though not its legs.
        const bool goesOn = std::ranges::any_of(before, &Probe_s::isOut);  // into a wall, say, to whose place it keeps
        bool isShort = false, leaves = false;
        for (size_t i = 0; i < after.size(); ++i) {
            if (before[i].isOut) continue;
            isShort |= before[i].gap < atEdge && isFarther(after[i], before[i]);
            leaves |= after[i].isOut && !mayEndAt(after[i].from, *now);
        }
        // A bar comes into one list at most: far fewer bars go first, then those that leave the
        // concrete, then short ones.
        if (leaves)
            found.leaveConcrete.push_back(id);
        else if ((isShort && !goesOn) || row.HasLegsShorterThan(rowThen))
            found.endBeforeEdge.push_back(id);
    }
    return found;
}

}  // namespace model::objects

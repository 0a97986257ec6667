/*
 * Finds rows of bars in a floor or wall that had another row beside them or at their ends and now
 * border on bare concrete. NoteRows keeps the records of a part's bars before a change;
 * TakePartedRows compares them with the present ones and empties the store. Each row is reduced to
 * the longest legs of its first and last bar, and probes sent out from its edges measure how far
 * the next row is, then and now.
 */
#include "corpa/objects/parted_rows.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/bars_at_openings.h"
#include "corpa/objects/part_shapes.h"
#include "corpa/store/as.h"
#include "geometry/vector_math.h"
#include "voluma/queries.h"
#include "voluma/query_interface.h"

using geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

std::map<int, std::map<int, std::shared_ptr<const store::Record_s>>> rowsBefore;  // by part and bars

constexpr double widestSpacing = 300, noticeable = 100;

struct Leg_s {
    Vector_c from, to;

    Vector_c At(double share) const { return from + (to - from) * share; }
    Vector_c Way() const { return Normalised(to - from); }
};

struct Row_s {  // the longest leg of its first and its last bar, as they were drawn
    Leg_s first, last;
    bool isStraight = false;

    Vector_c Aside() const {  // from the first one to the last
        const Vector_c by = last.from - first.from, way = first.Way();
        return by - way * Dot(by, way);
    }
};

Leg_s longestLeg(const std::vector<Vector_c>& line) {
    Leg_s longest;
    for (size_t i = 1; i < line.size(); ++i)
        if (geometry::Distance(line[i - 1], line[i]) > geometry::Distance(longest.from, longest.to)) longest = {line[i - 1], line[i]};
    return longest;
}

// Meshes, and bars with fewer polygons than shapes, give an empty row, whose legs have no length,
// so covers() turns it down. With a single shape the last bar comes from LastOfRow.
Row_s rowOf(const db_rebar_s& bars) {
    const int shapes = IsMesh(bars) ? 0 : ShapeCount(bars);
    if (shapes < 1 || bars.polygons.size() < size_t(shapes)) return {};
    const std::vector<Vector_c>& line = bars.polygons[0].points;
    return {longestLeg(line), longestLeg(shapes > 1 ? bars.polygons[size_t(shapes) - 1].points : LastOfRow(bars)), line.size() == 2};
}

bool covers(const Row_s& row) {  // a floor or wall, as neither links do nor some bars beside an opening
    constexpr double shortest = 1000, narrowest = 500;
    return geometry::Distance(row.first.from, row.first.to) > shortest && geometry::Distance(row.last.from, row.last.to) > 1 &&
           geometry::Length(row.Aside()) > narrowest;
}

struct Probe_s {  // from the edge of a row: to its side, or past the ends of its bars
    Vector_c from, way, along;
    bool isPastEnds;
};

// A straight row gets twelve probes, a bent one six: the longest leg of a bent bar may end at a
// bend, so nothing is probed past its ends.
std::vector<Probe_s> probesOf(const Row_s& row) {
    std::vector<Probe_s> probes;
    const Vector_c aside = row.Aside();
    for (const double share : {0.25, 0.5, 0.75}) {
        probes.push_back({row.first.At(share), -Normalised(aside), row.first.Way(), false});
        probes.push_back({row.last.At(share), Normalised(aside), row.last.Way(), false});
        if (!row.isStraight) continue;
        const Vector_c from = row.first.from + (row.last.from - row.first.from) * share,
                       to = row.first.to + (row.last.to - row.first.to) * share;
        probes.push_back({from, -row.first.Way(), Normalised(aside), true});
        probes.push_back({to, row.first.Way(), Normalised(aside), true});
    }
    return probes;
}

// To the next row in the same layer that lies, or goes on, there. None: it is far away.
double toNext(const Probe_s& probe, int own, const std::map<int, Row_s>& rows) {
    constexpr double sameLayer = 60;
    const Vector_c bars = probe.isPastEnds ? probe.way : probe.along;
    // Here x is the way that the probe goes, so the near side of another row's box is its
    // distance.
    const Shape_s axes{probe.from, probe.way, probe.along, geometry::Cross(probe.way, probe.along), {}, {}};
    double nearest = std::numeric_limits<double>::max();
    for (const auto& [id, row] : rows) {
        if (id == own || std::abs(Dot(row.first.Way(), bars)) < 0.98) continue;
        geometry::Extrema_c box;
        for (const Vector_c& p : {row.first.from, row.first.to, row.last.from, row.last.to}) box.Add(axes.ToLocal(p));
        // Past the ends, bars up to 150 to either side still count as going on; beside a row the
        // probe itself must run into the other one, give or take 1.
        const double beside = probe.isPastEnds ? widestSpacing / 2 : 1;
        // A row that begins behind the probe and reaches beyond it is 0 away, so overlapping rows
        // have no gap. One that lies wholly behind is passed over.
        if (box.min.y < beside && box.max.y > -beside && box.min.z < sameLayer && box.max.z > -sameLayer && box.max.x > 1)
            nearest = std::min(nearest, std::max(box.min.x, 0.0));
    }
    return nearest;
}

double spacingOf(const db_rebar_s& bars) {
    const std::vector<reinforcement::Bar_s> made = MakeBars(bars).longitudinal;
    double widest = 0;
    for (size_t i = 1; i < made.size(); ++i) {
        const Leg_s leg = longestLeg(made[i].points);
        const Vector_c by = leg.from - longestLeg(made[i - 1].points).from;
        widest = std::max(widest, geometry::Length(by - leg.Way() * Dot(by, leg.Way())));
    }
    return widest;
}

// The line must run in concrete for its full length but 1 mm, so an opening or the edge of the
// part on the way rules a gap out.
bool isConcreteFor(const solids::Solid_t& part, const Probe_s& probe, double length) {
    std::vector<Vector_c> faces;
    double inside = 0;
    solids::IntersectLine(part, probe.from, probe.from + probe.way * length, faces, &inside);
    return inside > length - 1;
}

// Wider than their spacing, and where there were bars
bool isNewGap(const Probe_s& edge, int bars, const std::map<int, Row_s>& then, const std::map<int, Row_s>& now,
              const solids::Solid_t& part) {
    const double gap = toNext(edge, bars, now);
    if (gap < noticeable) return false;
    // Beside a row with bars every 150 the limit is 250: a gap of 240 passes, one of 260 counts if
    // the concrete goes on for 250. Past the ends the limit is 100.
    const double widest = (edge.isPastEnds ? 0 : spacingOf(*read<db_rebar_s>(bars))) + noticeable;
    Probe_s beyond = edge;
    beyond.from += edge.way * (noticeable / 2);
    // With 0 for its own identifier the row itself is looked at too, since it may have shrunk away
    // from this place, 50 beyond its present edge.
    return gap > widest && toNext(beyond, 0, then) == 0 && isConcreteFor(part, edge, widest);
}

// One set of bars deleted or given to another part ends it for the whole part, before anything is
// found.
void findParted(int part, const std::map<int, std::shared_ptr<const store::Record_s>>& before, std::set<int>& found) {
    std::map<int, Row_s> then, now;
    bool haveChanged = false;
    for (const auto& [id, record] : before) {
        const auto *const was = store::As<db_rebar_s>(*record), *const is = read<db_rebar_s>(id);
        if (!is || is->part != part) return;  // the user has changed them himself
        haveChanged |= !std::ranges::equal(was->polygons, is->polygons, {}, &db_polygon_s::points, &db_polygon_s::points);
        if (const Row_s row = rowOf(*was); covers(row)) {
            then.emplace(id, row);
            now.emplace(id, rowOf(*is));
        }
    }
    // The solid is made only when some polygon has changed; without one the loop runs over an
    // empty map.
    const solids::Solid_t concrete = haveChanged ? solids::GetQueryInterface()->sol_create(part) : solids::Solid_t();
    for (const auto& [id, row] : concrete ? now : std::map<int, Row_s>()) {
        const std::vector<Probe_s> edges = probesOf(row), edgesThen = probesOf(then[id]);
        for (size_t i = 0; i < std::min(edges.size(), edgesThen.size()); ++i)
            if (toNext(edgesThen[i], id, then) < (edges[i].isPastEnds ? 1 : widestSpacing) && isNewGap(edges[i], id, then, now, concrete))
                found.insert(id);
    }
}

}  // namespace

void NoteRows(int part, const Ids_t& bars) {
    // try_emplace leaves a part noted earlier as it is, so later calls change nothing. The shared
    // pointers keep the old records alive until they are taken.
    const auto [noted, isNew] = rowsBefore.try_emplace(part);
    for (const int id : isNew ? bars : Ids_t()) noted->second.emplace(id, find(id)->record);
}

void ForgetRows() { rowsBefore.clear(); }

std::set<int> TakePartedRows() {
    std::set<int> found;
    for (const auto& [part, before] : std::exchange(rowsBefore, {})) findParted(part, before, found);
    return found;
}

}  // namespace model::objects

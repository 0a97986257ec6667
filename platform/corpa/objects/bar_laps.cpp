/*
 * Finds ends of bars and of rows that lap in one part, and later shifts ends so that those laps
 * get their former length again. The constructor reads the ends from the database, pairs them and
 * stores laps, and levels of rows that end together at an opening; it leaves out laps that
 * openings or supports decide. Keep() reads the same ends afresh, compares them with the stored
 * ones and writes through move(). So the constructor must run while the bars are as before, and
 * Keep() once they have changed.
 */
#include "corpa/objects/bar_laps.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <set>

#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/slab_supports.h"
#include "corpa/records/rebar.h"

using geometry::Dot;

namespace model::objects {

namespace {

using End_s = Laps_c::End_s;
using enum Laps_c::Place_e;

const store::Store_c& model() { return store::Db(store::DB_MODEL); }

struct Held_s {               // an end, by the openings that its bar trims
    std::set<size_t> behind;  // which it has its anchorage
    bool isBefore = false;    // one of them
    bool isWhole = false;     // the whole bar trims one
};

// An end of length 0 stands for none: a stirrup, or the end of a row whose bars are bent or of
// mesh. The constructor drops these, and in Keep() their zero `out` fails the test of directions.
// `out` points away from the bar or row, so at the first bar it is the row's direction reversed.
End_s endOf(int bar, Laps_c::Place_e place) {
    const db_rebar_s& bars = *model().Get<db_rebar_s>(bar);
    const std::vector<Vector_c>& line = bars.polygons[0].points;
    if (line.size() < 2 || geometry::Distance(line.front(), line.back()) < 1) return {};  // a stirrup
    const std::vector<Vector_c> last = LastOfRow(bars);
    if (place == FIRST || place == LAST) {
        const Vector_c at = place == LAST ? line.back() : line.front(), leg = at - (place == LAST ? line[line.size() - 2] : line[1]);
        return {bar, place, at, geometry::Normalised(leg), geometry::Length(leg), last.empty() ? Vector_c() : last[0] - line[0]};
    }
    if (last.empty() || line.size() != 2 || IsMesh(bars)) return {};
    const Vector_c row = last[0] - line[0];
    return place == LAST_OF_ROW ? End_s{bar, place, last[0], geometry::Normalised(row), geometry::Length(row), line[1] - line[0]}
                                : End_s{bar, place, line[0], -geometry::Normalised(row), geometry::Length(row), line[1] - line[0]};
}

// Both rows are laid on the direction of the first, which begins at 0. If `a` is 1000 wide and `b`
// goes from 600 to 1600, they share 1000 - 600 = 400; with `b` from 1200 the result is -200, a
// gap.
double sharedWidth(const End_s& a, const End_s& b) {  // along the bars of two rows
    const double width = geometry::Length(a.across), other = Dot(b.across, geometry::Normalised(a.across)),
                 from = Dot(b.at - a.at, geometry::Normalised(a.across)), to = from + other;
    return std::min(width, std::max(from, to)) - std::max(0.0, std::min(from, to));
}

bool areBeside(const End_s& a, const End_s& b) {  // at least half of the narrower row
    return sharedWidth(a, b) > std::min(geometry::Length(a.across), std::abs(Dot(b.across, geometry::Normalised(a.across)))) / 2;
}

bool arePieces(const End_s& a, const End_s& b) {  // of rows that pass an opening, not some bars at its edge
    constexpr double widestTrim = 500;
    return !a.IsOfRow() && !b.IsOfRow() && std::min(geometry::Length(a.across), geometry::Length(b.across)) > widestTrim;
}

// How far the end of `a` goes past that of `b`, if they face each other; down to -1 a butt joint
// counts, too. For legs of 3000 and 2000 the limit is min(2999, 1999, 1500) = 1500. The rest of
// the offset must stay under 150, but between wide rows a shift along the row doesn't count, since
// their first bars needn't lie together.
std::optional<double> lapOf(const End_s& a, const End_s& b) {
    constexpr double aside = 150;
    const bool isOtherWay = Dot(a.across, b.across) < 0;  // the first bar of one row lies beside the last one of the other
    const Vector_c past = a.at - b.at - (isOtherWay ? b.across : Vector_c());
    const double lap = Dot(past, a.out);
    const double most = std::min({a.length - 1, b.length - 1, std::max(a.length, b.length) / 2});  // else they lie side by side, staggered
    const bool isLap = Dot(a.out, b.out) < -0.99 && lap > -1 && lap < most;
    Vector_c apart = past - a.out * lap;
    if (const Vector_c row = geometry::Normalised(a.across); arePieces(a, b) && areBeside(a, b)) apart -= row * Dot(apart, row);
    return isLap && geometry::Length(apart) < aside ? std::optional(lap) : std::nullopt;
}

// Here `across` runs along the bars and `out` along the row. A negative result is a gap between
// the rows, which counts like a lap while it is below 300 and below the length of either row.
std::optional<double> lapOfRows(const End_s& a, const End_s& b) {
    constexpr double widestSpacing = 300, aside = 150;
    const Vector_c way = geometry::Normalised(a.across), past = a.at - b.at;
    const double lap = Dot(past, a.out);
    const bool areParallel = Dot(a.out, b.out) < -0.99 && std::abs(Dot(b.across, way)) > 0.99 * geometry::Length(b.across),
               isNext = std::abs(lap) < std::min({widestSpacing, a.length, b.length}) &&
                        std::abs(Dot(past, geometry::Cross(way, a.out))) < aside;
    return areParallel && areBeside(a, b) && isNext ? std::optional(lap) : std::nullopt;
}

bool areLevel(const End_s& a, const End_s& b) {
    constexpr double aside = 150;
    return a.IsOfRow() && b.IsOfRow() && Dot(a.out, b.out) > 0.99 && std::abs(Dot(a.at - b.at, a.out)) < aside;
}

// A starter's foot is held by its bend, and so is the leg of a U-bar that comes to lie beside it: they don't lap.
bool isFootBesideLeg(const End_s& foot, const End_s& leg, const Shapes_t& part) {
    const auto pointsOf = [](const End_s& end) -> const std::vector<Vector_c>& {
        return model().Get<db_rebar_s>(end.bar)->polygons[0].points;
    };
    const std::vector<Vector_c>& line = pointsOf(foot);
    if (foot.IsOfRow() || line.size() < 3 || pointsOf(leg).size() < 3 || std::abs(foot.out.z) > 0.5) return false;
    const Vector_c &head = foot.place == FIRST ? line.back() : line.front(), &bend = foot.place == FIRST ? line.end()[-2] : line[1];
    return !IsInside(part, head) && geometry::Normalised(head - bend).z > 0.9;
}

bool isAt(const End_s& a, const End_s& b) { return a.bar == b.bar && a.place == b.place; }

void move(const End_s& end, const Vector_c& by) {
    edit<db_rebar_s>(end.bar, [&](db_rebar_s& bars) {
        const db_rebar_s before = bars;
        std::vector<Vector_c>&line = bars.polygons[0].points, &row = bars.polygons.back().points;
        if (!end.IsOfRow()) {
            Vector_c& p = end.place == FIRST ? line.front() : line.back();
            // This must be known before `p` moves: a line of places that begins at this end has to
            // go along with it.
            const bool isWithRange = bars.polygons.size() == 2 && geometry::Distance(p, row.front()) < 1;
            p += by;
            for (Vector_c& place : row)
                if (isWithRange) place += by;
        }
        if (end.place == LAST_OF_ROW) row.back() += by;
        if (end.place == FIRST_OF_ROW) {
            row.front() += by;
            for (Vector_c& p : line) p += by;
        }
        if (end.IsOfRow()) SpreadAsBefore(bars, before);
    });
}

}  // namespace

Laps_c::Laps_c(const Ids_t& bars, const Shapes_t& part, const std::vector<Change_s>& openings, const std::vector<Change_s>& supports,
               const Cages_t& cages) {
    // From 500 bars on nothing is stored and Keep() does nothing. With up to four ends each, 499
    // bars already give 1996 ends and nearly two million pairs.
    constexpr size_t most = 500;  // pairs of them are many more
    if (bars.size() >= most) return;
    std::vector<End_s> ends;
    for (const int id : bars)
        if (const auto* one = model().Get<db_rebar_s>(id); one->form == 0 && !one->polygons.empty())
            for (const Place_e place : {FIRST, LAST, FIRST_OF_ROW, LAST_OF_ROW})
                if (const End_s end = endOf(id, place); end.length > 0) ends.push_back(end);
    // In the box of the opening x counts outwards from the end, so an opening behind it has a
    // negative `max.x`. With a leg of 2000 and an opening from -1400 to -600, both ends go 600
    // past it; if an anchorage may be that long, the whole bar is trimmed by it. An opening that
    // starts at x = 0 is one before which the bar stops.
    const auto held = [&](const End_s& end) {
        Held_s found;
        std::map<size_t, double> trimmed = TrimmedBy(*model().Get<db_rebar_s>(end.bar), part, openings);
        AddCages(cages, end.bar, trimmed);
        for (const auto& [i, reach] : trimmed) {
            const geometry::Extrema_c hole = BoxOf(openings[i].before, {end.at, end.out, geometry::Normalised(end.across), {}, {}, {}});
            const double width = geometry::Length(end.across);
            const bool liesBeside = width > 0 && std::min(hole.max.y, width) - std::max(hole.min.y, 0.0) < 1;
            const auto isAnchorage = [reach](double past) { return reach > BesideEdge && past > 0 && past < LongestAnchorage + 1; };
            if (isAnchorage(-hole.max.x)) found.behind.insert(i);
            found.isBefore |= std::abs(hole.min.x) < BesideEdge && !liesBeside;
            found.isWhole |= isAnchorage(-hole.max.x) && isAnchorage(hole.min.x + end.length);
        }
        return found;
    };
    const auto areOfOneRow = [&](const End_s& one, const End_s& other) {
        return arePieces(one, other) && !cages.contains(one.bar) && !cages.contains(other.bar);
    };
    // Such a lap isn't stored, as the openings decide where its ends go. Ends that merely have the
    // same opening behind them don't count as held.
    const auto areHeld = [&](const End_s& one, const End_s& other) {  // by one opening, or by one each
        const Held_s a = held(one), b = held(other);
        return a.isBefore || b.isBefore || (a.isWhole && b.isWhole) || ((a.isWhole || b.isWhole) && !areOfOneRow(one, other)) ||
               (!a.behind.empty() && !b.behind.empty() && std::ranges::none_of(a.behind, [&](size_t i) { return b.behind.contains(i); }));
    };
    const auto trimmedBy = [&](const End_s& row) { return TrimmedBy(*model().Get<db_rebar_s>(row.bar), part, openings); };
    const auto isOverSupport = [&](const End_s& row) { return IsRowOverOne(*model().Get<db_rebar_s>(row.bar), supports); };
    const auto areEachForItself = [&](const End_s& a, const End_s& b) {
        return (isOverSupport(a) && !trimmedBy(b).empty()) || (isOverSupport(b) && !trimmedBy(a).empty());
    };
    std::set<std::pair<int, int>> lapping;
    for (size_t i = 0; i < ends.size(); ++i)
        for (size_t j = i + 1; j < ends.size(); ++j) {
            const End_s &a = ends[i], &b = ends[j];
            if (a.bar == b.bar || a.IsOfRow() != b.IsOfRow()) continue;
            const std::optional<double> lap = a.IsOfRow() ? lapOfRows(a, b) : lapOf(a, b);
            if (!lap || isFootBesideLeg(a, b, part) || isFootBesideLeg(b, a, part)) continue;
            // Recorded also for laps that openings hold, because the levels below need those
            // pairs. Both orders are stored, so that a lookup needn't sort them.
            if (!a.IsOfRow()) lapping.insert({{a.bar, b.bar}, {b.bar, a.bar}});
            if (!(a.IsOfRow() ? areEachForItself(a, b) : areHeld(a, b))) laps.push_back({a, b, *lap});
        }
    // A strip that another one continues, bar beside bar, stays with that, though shorter bars over a column end there, too.
    const auto continues = [&](const End_s& row, const Lap_s& with) {
        return std::ranges::any_of(laps, [&](const Lap_s& lap) {
            const End_s& next = isAt(lap.a, row) ? lap.b : lap.a;
            const End_s& shorter = isAt(with.a, row) ? with.b : with.a;
            return (isAt(lap.a, row) || isAt(lap.b, row)) && sharedWidth(row, next) > 2 * sharedWidth(row, shorter);
        });
    };
    // The test looks through all of `laps`, so that list must stay complete until the last one has
    // been tested.
    std::vector<Lap_s> kept;
    std::ranges::copy_if(laps, std::back_inserter(kept),
                         [&](const Lap_s& lap) { return !lap.a.IsOfRow() || !(continues(lap.a, lap) || continues(lap.b, lap)); });
    laps = std::move(kept);
    const auto isAtOpening = [&](const End_s& row) {
        return std::ranges::any_of(trimmedBy(row), [&](const auto& trimmed) {
            const geometry::Extrema_c hole = BoxOf(openings[trimmed.first].before, {row.at, row.out, {}, {}, {}, {}});
            return ToNearest(0, hole.min.x, hole.max.x) < BesideEdge;
        });
    };
    std::vector<End_s> led;
    if (!lapping.empty())
        std::ranges::copy_if(ends, std::back_inserter(led), [&](const End_s& end) { return end.IsOfRow() && isAtOpening(end); });
    // `led` grows while it is gone through: a row that follows leads others in turn, and `levels`
    // gets leaders before their followers. Hence the index and the copy of the leader, as
    // push_back may move the elements. An end that is in `led` already gets no second leader.
    for (size_t i = 0; i < led.size(); ++i)
        for (const End_s& end : ends) {
            const End_s leader = led[i];
            const auto isIt = [&](const End_s& other) { return isAt(end, other); };
            if (!areLevel(leader, end) || !lapping.contains({leader.bar, end.bar}) || std::ranges::any_of(led, isIt) || isOverSupport(end))
                continue;
            levels.push_back({leader, end, Dot(end.at - leader.at, leader.out)});
            led.push_back(end);
        }
}

void Laps_c::Keep() const {
    for (int pass = 0; pass < 2; ++pass)  // an end that goes past the other one of its row waits for that
        for (const Lap_s& level : levels) {
            const End_s a = endOf(level.a.bar, level.a.place), b = endOf(level.b.bar, level.b.place);
            // If `b` lay 50 beyond `a` and `a` has moved out by 200, the difference is now 150 and
            // `b` must move by 150 + 50 = 200.
            const double by = Dot(a.at - b.at, a.out) + level.length;
            if (std::abs(by) > 1 && Dot(a.out, b.out) > 0.99 && b.length + by > 1) move(b, b.out * by);
        }
    const auto isLed = [&](const End_s& end) {
        return std::ranges::any_of(levels, [&](const Lap_s& level) { return isAt(level.b, end); });
    };
    for (const Lap_s& lap : laps) {
        const End_s a = endOf(lap.a.bar, lap.a.place), b = endOf(lap.b.bar, lap.b.place);
        // A lap of 800 that has become 650 gives -150, and the follower moves out by 150. One that
        // has become 950 is drawn back by 150, if the follower is longer than 151. The ends are
        // read again for each lap, since an earlier one may have moved them.
        const double longer = Dot(a.at - b.at, a.out) - lap.length;
        if (std::abs(longer) < 1 || Dot(a.out, b.out) > -0.99) continue;
        // Later rules override earlier ones: the end that moved less, then the row of shorter
        // bars, then the wider of two rows, and last the end that `levels` has already set.
        bool leadsA = std::abs(Dot(a.at - lap.a.at, a.out)) < std::abs(Dot(b.at - lap.b.at, b.out));
        const double ofA = geometry::Length(a.across), ofB = geometry::Length(b.across);
        if (a.IsOfRow() && std::min(ofA, ofB) < 0.9 * std::max(ofA, ofB)) leadsA = ofA < ofB;
        if (arePieces(a, b) && std::abs(ofA - ofB) > BesideEdge) leadsA = ofA > ofB;  // others may lap with it, too
        if (isLed(a) != isLed(b)) leadsA = isLed(a);
        const End_s& follower = leadsA ? b : a;
        if (follower.length > longer + 1) move(follower, follower.out * -longer);
    }
}

}  // namespace model::objects

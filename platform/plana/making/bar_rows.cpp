/*
 * Finds the rows that equal single bars form in a view and numbers them. The constructor does all
 * the work: it sorts the bars by position and size, takes rows out of each sort pass by pass,
 * joins those that overlap in the view, and then notes for each bar of a row its number and
 * whether it is an inner one. A pass keeps the bars with the usual distance and hands back the
 * others, so rows with another distance can be found by the next. The questions asked later are
 * mere lookups.
 */
#include "plana/making/bar_rows.h"

#include <algorithm>
#include <array>
#include <string>
#include <utility>
#include <vector>

#include "corpa/objects/bars.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/records/rebar.h"
#include "geometry/vector_math.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/state.h"

namespace drawings {

namespace {

constexpr size_t fewest = 5;  // as the corners of a column are none

struct Bar_s {
    int id;
    Vector_c middle;
    geometry::Extrema_c box;  // in the view
};
using Bars_t = std::vector<Bar_s>;

std::map<std::string, Bars_t> equalBarsIn(const drView_s& view) {
    std::map<std::string, Bars_t> equal;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
        drPart_s part;
        geometry::Extrema_c box;
        const auto* bars =
            all().ReadRecord(id, part) && part.kind == GR_K_REBAR && !part.neighbour ? model().Get<db_rebar_s>(part.model) : nullptr;
        if (!bars || bars->kind != REBAR_SINGLE || !extentIn(view.system, part.model, box)) continue;
        // A record that makes no bar, or more than one, is left out: a row is built of bars that
        // have one middle each.
        const auto made = model::objects::MakeBars(*bars).longitudinal;
        if (made.size() != 1) continue;
        Vector_c sum;
        for (const Vector_c& p : made[0].points) sum += p;
        std::string position;
        all().GetReportProperty("REBAR_POS", part.model, position);
        // The middle is the mean of the points of the bar's line and isn't turned into the view;
        // only the box is. Spacing is measured between middles, overlap between boxes.
        equal[position + ' ' + bars->size].push_back({part.model, sum / double(made[0].points.size()), box});
    }
    return equal;
}

// Takes a copy, since nth_element reorders it. Of an even count it gives the upper middle value, 3
// for 1 2 3 4. The list must not be empty.
double medianOf(std::vector<double> values) {
    const auto middle = values.begin() + std::ptrdiff_t(values.size() / 2);
    std::ranges::nth_element(values, middle);
    return *middle;
}

// Takes the rows that have the distances which most of these bars have.
std::vector<Bars_t> takeRows(Bars_t& bars) {
    constexpr double tolerance = 0.03;  // of those around a ring at both faces of its wall
    std::vector<double> nearest, second;
    for (const Bar_s& bar : bars) {
        std::array<double, 2> least{1e30, 1e30};
        for (const Bar_s& other : bars) {
            const double distance = &other == &bar ? 1e30 : geometry::Distance(bar.middle, other.middle);
            // Keeps the two least distances in order: 200, 150 and 180 leave 150 and 180.
            if (distance < least[1]) least = {std::min(distance, least[0]), std::max(distance, least[0])};
        }
        nearest.push_back(least[0]);
        second.push_back(least[1]);
    }
    // The end bars of a row have their second neighbour twice as far away, which the median passes
    // over: five bars at 200 give 200 200 200 400 400, so `reach` is 206. Four would give 400.
    const double usual = medianOf(nearest), reach = medianOf(second) * (1 + tolerance);
    Bars_t others, left;
    for (size_t i = 0; i < bars.size(); ++i) (std::abs(nearest[i] - usual) > usual * tolerance + 1 ? others : left).push_back(bars[i]);
    std::vector<Bars_t> rows;
    while (!left.empty()) {
        Bars_t row{left.back()};
        left.pop_back();
        // The row grows while it is walked, so each bar that is added brings in its own
        // neighbours. An index stays valid when the insertion moves the row's storage; an iterator
        // would not.
        for (size_t i = 0; i < row.size(); ++i) {
            const auto beside = std::ranges::partition(
                left, [&, from = row[i].middle](const Bar_s& bar) { return geometry::Distance(from, bar.middle) > reach; });
            row.insert(row.end(), beside.begin(), beside.end());
            left.erase(beside.begin(), beside.end());
        }
        if (row.size() < fewest)
            others.insert(others.end(), row.begin(), row.end());
        else
            rows.push_back(std::move(row));
    }
    bars = std::move(others);
    return rows;
}

geometry::Extrema_c boxOf(const Bars_t& row) {
    geometry::Extrema_c box;
    for (const Bar_s& bar : row) {
        box.Add(bar.box.min);
        box.Add(bar.box.max);
    }
    // Without depth, bars behind one another in the view overlap.
    box.min.z = box.max.z = 0;
    return box;
}

void join(std::vector<Bars_t>& rows) {  // what lies over one another
    for (size_t i = 0; i < rows.size(); ++i)
        for (size_t other = i + 1; other < rows.size();) {
            if (!boxOf(rows[i]).Overlaps(boxOf(rows[other]))) {
                ++other;
                continue;
            }
            rows[i].insert(rows[i].end(), rows[other].begin(), rows[other].end());
            rows.erase(rows.begin() + std::ptrdiff_t(other));
            // The grown box may now reach a row that was passed before, so the search begins again
            // behind `i`.
            other = i + 1;
        }
}

std::set<int> outermostOf(const Bars_t& row) {
    std::set<int> found;
    for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
        found.insert(std::ranges::min_element(row, {}, [axis](const Bar_s& bar) { return bar.box.min.*axis; })->id);
        found.insert(std::ranges::max_element(row, {}, [axis](const Bar_s& bar) { return bar.box.max.*axis; })->id);
    }
    return found;
}

}  // namespace

BarRows_c::BarRows_c(const drView_s& view) {
    int number = 0;
    std::map<std::string, Bars_t> equal = equalBarsIn(view);
    for (auto& [position, bars] : equal) {
        std::vector<Bars_t> found;
        // Each pass that finds something takes at least `fewest` bars out of `bars`, so the loop
        // ends.
        while (bars.size() >= fewest) {
            const std::vector<Bars_t> some = takeRows(bars);
            if (some.empty()) break;
            found.insert(found.end(), some.begin(), some.end());
        }
        join(found);
        for (const Bars_t& row : found) {
            const std::set<int> outermost = outermostOf(row);
            // Counted before use and on through all sorts: the first row is 1, and 0 stays free
            // for bars in none.
            ++number;
            for (const Bar_s& bar : row) {
                rows[bar.id] = number;
                if (!outermost.contains(bar.id)) inner.insert(bar.id);
            }
        }
    }
}

int BarRows_c::Of(int bar) const {
    const auto found = rows.find(bar);
    return found == rows.end() ? 0 : found->second;
}

}  // namespace drawings

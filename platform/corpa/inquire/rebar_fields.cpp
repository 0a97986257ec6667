// Reinforcement: bars and groups, meshes, strands. `arg` above 0 names one bar of a group, from 1. Below 0 measures are taken without
// shape rules: -1 of all bars, -1 - n of bar n.
#include <algorithm>
#include <cmath>
#include <numeric>
#include <set>
#include <span>
#include <tuple>

#include "bendra/rebar_shapes.h"
#include "corpa/inquire/fields.h"
#include "corpa/inquire/figures.h"
#include "corpa/inquire/mesh_sheets.h"
#include "corpa/inquire/pour_shares.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/records/part.h"
#include "fundora/conversion.h"
#include "fundora/text.h"
#include "geometry/polygons.h"
#include "indexa/reinforcement.h"

namespace model::inquire {

using namespace objects;

namespace {

Model_i& model() { return *Model_i::Get(); }
const db_rebar_s& rebar(const Asked_s& asked) { return as<db_rebar_s>(asked); }

// The row is looked up by grade, size and the first bending radius, with 0 for a record that has
// none. Null comes back both without a catalog and where it has no such row, so callers have to
// test for it.
const ::catalogs::Rebar_s* catalogRow(const db_rebar_s& record) {
    ::catalogs::RebarCatalog_i* catalog = ::catalogs::GetRebarCatalog();
    return catalog ? catalog->Find(record.grade, record.size, 0, record.bendingRadii.empty() ? 0 : record.bendingRadii[0]) : nullptr;
}

// Looks the row up once, when it is made, so that a loop over the bars of a group doesn't search
// the catalog for each. For a mesh the row stays null and the weight follows from the diameter
// that is passed in.
class WeightPerMetre_c {
public:
    explicit WeightPerMetre_c(const db_rebar_s& record) : row(IsMesh(record) ? nullptr : catalogRow(record)) {}
    double Of(double diameter) const {
        // A catalog weight above 0 wins, and then the diameter plays no part. Otherwise a diameter
        // of 10 gives 3.1416 / 4 * 100 * 0.00785 = 0.617 per metre.
        return row && row->weightPerMetre > 0 ? row->weightPerMetre : M_PI / 4 * diameter * diameter * 7.85e-3;
    }

private:
    const ::catalogs::Rebar_s* row;
};

// Lists ask for many values of one object in a row, and of each of its bars; by turns of that and of the one that tells the sizes of its
// mark.
const std::vector<reinforcement::Bar_s>& allBars(const Asked_s& asked) {
    using Key_t = std::tuple<int, uint64_t, int>;
    // Two slots, keyed by database, revision and object, so a changed model never gets old bars.
    // The reference that is returned points into a slot: it outlasts a question about one other
    // object, but not about two.
    static std::pair<Key_t, std::vector<reinforcement::Bar_s>> known[2];
    static int last = 0;
    const Key_t now(store::CurrentDb(), db().Revision(), asked.id);
    // On a miss the other slot is tried, and if that misses too, it is the one overwritten. Asked
    // in turn for A, B, A, B, bars are made twice; a C after that replaces A and keeps B.
    if (known[last].first != now) last = 1 - last;
    auto& [key, all] = known[last];
    if (key != now) {
        db_rebar_s whole = rebar(asked);
        // A copy, because the record in the model must keep its unbonded lengths.
        whole.unbonding.clear();  // a strand is one, also where it has no bond
        Bars_s made = MakeBars(whole);
        all = std::move(made.longitudinal);
        // The cross bars follow the longitudinal ones, and bar numbers count through both: in a
        // mesh with 10 longitudinal bars, number 11 is the first cross bar.
        all.insert(all.end(), made.cross.begin(), made.cross.end());
        // The key is set last, so a slot never claims bars that were not finished.
        key = now;
    }
    return all;
}

// Selects the bars that a question is about, as a view into the slot of allBars, so it must not be
// kept while other objects are asked for.
std::span<const reinforcement::Bar_s> bars(const Asked_s& asked) {
    const std::span all(allBars(asked));
    // Both signs come down to one number: 0 and -1 give 0, which is the whole group; 3 and -4 both
    // give 3.
    const size_t bar = size_t(asked.arg < 0 ? -1 - asked.arg : asked.arg);
    // A number past the last bar gives an empty span, not an error. Whoever calls front() on the
    // result has to rule that out first.
    return bar == 0 ? all : bar <= all.size() ? all.subspan(bar - 1, 1) : all.subspan(all.size());
}

// With no bars all of these stay 0, so the least length is then 0 as well.
struct Sums_s {
    int count = 0;
    double length = 0, least = 0, most = 0;  // length: of all bars
    double weight = 0, leastWeight = 0, mostWeight = 0;
    double surface = 0;
};

// One pass over the selected bars yields every total and limit that the fields below pick from. It
// runs anew for each field, but the bars themselves come from the cache.
Sums_s sums(const Asked_s& asked) {
    Sums_s sum;
    const WeightPerMetre_c perMetre(rebar(asked));
    for (const reinforcement::Bar_s& bar : bars(asked)) {
        // Lengths are in mm and weights are per metre, hence the division by 1000.
        const double length = reinforcement::Length(bar), weight = length / 1000 * perMetre.Of(bar.diameter);
        // The first bar replaces the initial 0, which would otherwise remain the least for ever.
        // This relies on the count being raised at the end of the loop.
        sum.least = sum.count ? std::min(sum.least, length) : length;
        sum.leastWeight = sum.count ? std::min(sum.leastWeight, weight) : weight;
        sum.most = std::max(sum.most, length);
        sum.mostWeight = std::max(sum.mostWeight, weight);
        sum.length += length;
        sum.weight += weight;
        // The curved surface without the two end faces: a bar of diameter 10 and length 1000 has
        // 31416.
        sum.surface += M_PI * bar.diameter * length;
        ++sum.count;
    }
    return sum;
}

bool isSpiral(const db_rebar_s& record) { return record.form == 5 && !IsMesh(record) && record.kind != REBAR_STRAND; }

// No bars means no value, which also avoids a division by zero.
Answer_t mean(double sum, int count) { return count ? Answer_t(sum / count) : std::nullopt; }

// Turns the selected bars into shapes for the bending rules, one for each bar and in the same
// order. A caller that needs just the first passes `most` and saves the work for the rest.
std::vector<bendra::BarShape_s> shapes(const Asked_s& asked, size_t most = SIZE_MAX) {
    std::vector<bendra::BarShape_s> result;
    const WeightPerMetre_c perMetre(rebar(asked));
    for (const reinforcement::Bar_s& bar : bars(asked)) {
        if (result.size() == most) break;
        bendra::BarShape_s& shape =
            result.emplace_back(bendra::MakeBarShape(bar.points, bar.radii, bar.diameter, perMetre.Of(bar.diameter)));
        // Hooks are known from the record of the group and not from the points of a bar, so each
        // bar gets the same two marks.
        shape.startHook = rebar(asked).startHook.shape != 0;
        shape.endHook = rebar(asked).endHook.shape != 0;
    }
    return result;
}

// The selected bars are evaluated together, so that a name such as MAX_DIM_B can look across a
// group whose bars differ.
Answer_t measure(const Asked_s& asked) {
    return found(bendra::EvaluateGroup(shapes(asked), asked.name, asked.arg >= 0));
}  // DIM_A, ANG_S, MAX_DIM_B …

// The first selected bar speaks for the group, even where the others are bent differently. A bar
// number past the end gives no value.
Answer_t shape(const Asked_s& asked, std::string (*code)(const bendra::BarShape_s&)) {
    const std::vector<bendra::BarShape_s> first = shapes(asked, 1);
    return first.empty() ? std::nullopt : Answer_t(code(first.front()));
}

// Metric lengths are rounded to whole numbers, halves away from zero: 12.5 becomes "13". Imperial
// ones are written in steps of a sixteenth.
std::string lengthText(double length) {
    constexpr int sixteenths = 16;
    return conversion::getenv_imperial() ? conversion::create_value_text(1, length, sixteenths, true) : std::to_string(std::lround(length));
}

// The bends in the order of the sides A, B, C: "135 3*90 135". To the other side they are negative. "(90)" turns the bar about its axis
// before the next bend. A radius follows where the bar has several, and sides behind E, for which lists have no column. Whoever is to bend
// a bar that has a leg shorter than its bends reads that here, too.
Answer_t bends(const Asked_s& asked) {
    const std::vector<bendra::BarShape_s> all = shapes(asked);
    if (all.empty()) return std::nullopt;
    // As in shape(), the first bar stands for the group. It is put in the order of the letters
    // just when shape rules apply; otherwise the bends stay in the order of its points.
    const bendra::BarShape_s bar = asked.arg >= 0 ? bendra::AsLettered(all.front()) : all.front();
    // A straight bar and an arc have an empty text, which differs from the missing value for a
    // question that selects no bar.
    if (bar.angles.empty() || bendra::IsArc(bar)) return std::string();
    // This has to come after the return above: the minimum of an empty range is undefined, and a
    // bar without bends has no radii to compare.
    const auto [least, most] = std::ranges::minmax(bar.radii);
    std::vector<std::pair<std::string, int>> runs;
    for (size_t i = 0; i < bar.angles.size(); ++i) {
        // Rounds to a tenth of a degree and drops a trailing zero, so 44.96 reads "45" and 22.46
        // reads "22.5". Bends that differ by less then have equal texts and can be counted
        // together.
        const auto inDegrees = [](double angle) { return tools::FormatText("%.10g", std::round(angle * 10) / 10); };
        // A twist lies between two bends, so there is one fewer, and the first bend has none
        // before it.
        const double twist = i ? bar.twists[i - 1] : 0;
        std::string bend = twist > 1 ? "(" + inDegrees(twist) + ") " : "";
        bend += inDegrees(bar.angles[i]);
        if (most - least > 0.1) bend += " R" + lengthText(bar.radii[i]);
        // Neighbours are merged when their whole text is equal, with twist and radius. Angles of
        // 135, 90, 90, 90, 135 become three runs with the counts 1, 3 and 1.
        if (!runs.empty() && runs.back().first == bend)
            ++runs.back().second;
        else
            runs.emplace_back(bend, 1);
    }
    std::string text;
    for (const auto& [bend, count] : runs) {
        if (!text.empty()) text += ' ';
        // The short form pays from three equal bends on: two are written "90 90", three "3*90". A
        // text with a space in it holds a twist or a radius and is repeated in full, since the
        // count would seem to belong to its first half alone.
        const bool isShorter = count > 2 && bend.find(' ') == bend.npos;
        for (int i = 0; i < (isShorter ? 1 : count); ++i) text += (i ? " " : isShorter ? std::to_string(count) + '*' : "") + bend;
    }
    // Sides without a value or with 0 are passed over, so an ordinary bar gets nothing added here.
    // They are evaluated for the whole selection, with the same choice about shape rules as above.
    for (char letter = 'F'; letter <= 'K'; ++letter)
        if (const auto side = bendra::EvaluateGroup(all, std::string("DIM_") + letter, asked.arg >= 0); side && *side > 0)
            text += std::string("  ") + letter + ' ' + lengthText(*side);
    // front() can be called here because `all` has one shape for each selected bar and was found
    // not to be empty.
    if (reinforcement::Check(bars(asked).front()) == reinforcement::LegTooShort) text += "  no room for R " + lengthText(most);
    return text;
}

Answer_t couplers(const Asked_s& asked) {  // each counts with the first of the two bars that it joins
    constexpr int coupler = 3;
    // The joined group that comes second doesn't count the coupler, so a sum over both groups has
    // it once.
    const auto isIt = [&](int id) {
        const auto* splice = read<db_splice_s>(id);
        return splice->jointType == coupler && splice->first == asked.id;
    };
    // One splice joins whole groups, so it needs a coupler for each bar: two such splices on a
    // group of 10 bars make 20. The number of a single bar in the question changes nothing.
    return int32_t(std::ranges::count_if(db().Referrers(asked.id, DB_REBAR_SPLICE), isIt) * std::ssize(allBars(asked)));
}

// ---- Spacings

std::vector<double> risesOf(const db_rebar_s& spiral) {  // of each turn
    Vector_c a, b;
    // The height left for the turns is the distance less both end offsets and one diameter,
    // because the turns are measured between the middles of the bar.
    const double diameter = BarDiameter(spiral.grade, spiral.size),
                 offsets = spiral.fromPlaneOffset + spiral.secondFromPlaneOffset + diameter;
    if (!Distribution(spiral, a, b)) return {};
    std::vector<double> places = reinforcement::Distribute(SpacingOf(spiral), geometry::Distance(a, b) - offsets);
    // Too few places to form a difference: the spiral counts as a single turn over the whole
    // height.
    if (places.size() < 2) return {geometry::Distance(a, b) - offsets};
    // Places become differences in the same array. It has to run from the back, while the place
    // before is still unchanged: 0, 100, 250 turn into 0, 100, 150, and the leading 0 is then
    // removed.
    for (size_t i = places.size() - 1; i > 0; --i) places[i] = std::round((places[i] - places[i - 1]) * 100) / 100;
    places.erase(places.begin());
    return places;
}

std::vector<double> spacings(const Asked_s& asked, bool cross = false) {  // from bar to bar, as they lie
    // Chooses where spacings come from: the turns of a spiral, the stored lists of a mesh, the
    // stored list of a group if it fits, or else the bars as they were made. `cross` matters for
    // meshes alone.
    const db_rebar_s& record = rebar(asked);
    if (isSpiral(record)) return risesOf(record);
    if (IsMesh(record)) return cross ? record.crossSpacings : record.spacings;
    // Four spacings belong to five bars. If the numbers don't match, the stored list can't be
    // assigned to the bars, and the distances are measured instead.
    if (record.spacingType == 1 && record.spacings.size() + 1 == allBars(asked).size()) return record.spacings;  // else some have no bar
    std::vector<double> between;
    // When one bar is asked for, there is no neighbour in the span and the list stays empty.
    const std::span<const reinforcement::Bar_s> all = bars(asked);
    // Measured in a straight line between the first points of neighbours and rounded to
    // hundredths, so that equal spacings don't differ by noise.
    for (size_t i = 1; i < all.size(); ++i)
        between.push_back(std::round(geometry::Distance(all[i - 1].points[0], all[i].points[0]) * 100) / 100);
    return between;
}

template <bool Cross>
Answer_t spacingList(const Asked_s& asked) {
    return model().FormatList(spacings(asked, Cross));
}
// The limit goes through the same formatting as the list, as a list of one, so the two read alike.
// Without spacings it is 0.
template <bool Cross, bool Most>
Answer_t spacingLimit(const Asked_s& asked) {
    const std::vector<double> all = spacings(asked, Cross);
    const double limit[1] = {all.empty() ? 0 : Most ? std::ranges::max(all) : std::ranges::min(all)};
    return model().FormatList(limit);
}
// Spacing types below 3 have no target and give no value; for the others it is the first entry of
// the stored list.
Answer_t targetSpacing(const Asked_s& asked) {
    const db_rebar_s& record = rebar(asked);
    return record.spacingType >= 3 && !record.spacings.empty() ? Answer_t(model().FormatList({record.spacings.data(), 1})) : std::nullopt;
}

// ---- Hooks

template <bool End, int Which>  // 0 shape, then angle, radius, length
Answer_t hook(const Asked_s& asked) {
    // The stored hook is completed first, so the answers can hold values that the record itself
    // leaves open.
    const db_hook_s of = CompleteHook(rebar(asked), End ? rebar(asked).endHook : rebar(asked).startHook);
    // The shape is answered even if it is 0, while angle, radius and length have no value where
    // there is no hook.
    if (Which == 0) return std::to_string(of.shape);
    if (!of.shape) return std::nullopt;
    // The 0 in front just keeps the places in step with `Which`, whose 0 was answered above.
    const double values[] = {0, of.angle, of.radius, of.length};
    return model().FormatList({&values[Which], 1});
}

// Without a catalog row the actual and the nominal diameter are the same, taken from grade and
// size. A result that isn't above 0 counts as unknown.
Answer_t diameter(const Asked_s& asked, bool actual) {
    const ::catalogs::Rebar_s* row = catalogRow(rebar(asked));
    if (row) return actual ? row->actualDiameter : row->nominalDiameter;
    const double of = BarDiameter(rebar(asked).grade, rebar(asked).size);
    return of > 0 ? Answer_t(of) : std::nullopt;
}

// Which bars of a group are bent alike: those of a tapered one mostly have a shape of their own.
struct Sorts_s {
    std::vector<int> ofBars;                 // of each bar in its order, from 0
    std::vector<std::vector<double>> sides;  // of each sort
    std::vector<std::string> pours;          // the same; one of its own where its bars lie in several
    std::vector<int> series, firstOfSeries;  // of each bar: see "SERIES"
};

// Gives each bar the number of the first sort whose sides all agree with its own. A bar that fits
// none founds a new sort, so sorts are numbered in the order in which they first occur.
Sorts_s sortsOfBars(const std::vector<reinforcement::Bar_s>& all) {
    // Sides of 1000 and 1000.4 are the same, 1000 and 1000.6 are not. Comparison is with the bar
    // that founded the sort, so small steps can't add up unnoticed within one.
    constexpr double same = 0.5;
    const auto sidesOf = [](const reinforcement::Bar_s& bar) {
        std::vector<double> sides;
        for (size_t i = 1; i < bar.points.size(); ++i) sides.push_back(geometry::Distance(bar.points[i - 1], bar.points[i]));
        return sides;
    };
    const auto isAlike = [](double a, double b) { return std::abs(a - b) < same; };
    Sorts_s sorts;
    for (const reinforcement::Bar_s& bar : all) {
        std::vector<double> sides = sidesOf(bar);
        const auto known = std::ranges::find_if(sorts.sides, [&](const auto& sort) { return std::ranges::equal(sort, sides, isAlike); });
        // For a bar that fits no sort, the search ends at the end of the list, and that index is
        // the number the new sort gets on the next line.
        sorts.ofBars.push_back(int(known - sorts.sides.begin()));
        if (known == sorts.sides.end()) sorts.sides.push_back(std::move(sides));
    }
    return sorts;
}

// Checks that each side changes in equal steps from the first sort to the last. With 1000, 1100,
// 1200 the middle is expected at 1100 and passes; 1103 would fail. `last` must be greater than
// `first`, or the share divides by zero.
bool isEvenFrom(const std::vector<std::vector<double>>& sorts, size_t first, size_t last) {
    constexpr double tolerance = 1;  // mm between a side and what follows from the first and the last sort
    for (size_t i = first; i <= last; ++i) {
        // Sorts with different numbers of sides can't be compared side by side, so a series ends
        // there.
        if (sorts[i].size() != sorts[first].size()) return false;
        const double share = double(i - first) / double(last - first);
        for (size_t side = 0; side < sorts[i].size(); ++side)
            if (std::abs(std::lerp(sorts[first][side], sorts[last][side], share) - sorts[i][side]) > tolerance) return false;
    }
    return true;
}

// Finds runs of sorts that a list can shorten to a first and a last row. The sorts, their sides
// and their pours must be filled in before, as all three decide what may be joined.
void findSeries(Sorts_s& sorts) {
    constexpr size_t fewest = 6;  // fewer have a row each: it's easier to read
    std::vector<int> counts(sorts.sides.size());
    for (const int sort : sorts.ofBars) ++counts[size_t(sort)];
    // Until a series is found each bar stands for itself: 1 bar, and its own number, from 1, as
    // the first.
    sorts.series.assign(sorts.ofBars.size(), 1);
    sorts.firstOfSeries.resize(sorts.ofBars.size());
    std::iota(sorts.firstOfSeries.begin(), sorts.firstOfSeries.end(), 1);
    for (size_t first = 0, next; first < counts.size(); first = next) {
        size_t last = first;
        // A sort joins if it has as many bars as the first, lies in the same pour and keeps the
        // steps even. Evenness is tested again over the whole run, because each new last sort
        // changes the expected sides between.
        const auto goesOn = [&](size_t sort) {
            return counts[sort] == counts[first] && sorts.pours[sort] == sorts.pours[first] && isEvenFrom(sorts.sides, first, sort);
        };
        while (last + 1 < counts.size() && goesOn(last + 1)) ++last;
        next = last + 1;
        if (next - first < fewest) {
            // Moves on by one sort and not past the whole short run, since a long series may begin
            // inside it.
            next = first + 1;
            continue;
        }
        constexpr int between = -1;
        // The first bar of a sort, counted from 0. Each sort has at least one, because a bar
        // founded it.
        const auto barOf = [&](size_t sort) { return size_t(std::ranges::find(sorts.ofBars, int(sort)) - sorts.ofBars.begin()); };
        for (size_t bar = 0; bar < sorts.ofBars.size(); ++bar) {
            const auto sort = size_t(sorts.ofBars[bar]);
            if (sort < first || sort > last) continue;
            sorts.series[bar] = between;
            sorts.firstOfSeries[bar] = int(barOf(first)) + 1;
        }
        // Must follow the loop, which has marked all bars of the run as between. Eight sorts of 2
        // bars each give 16 on the first bar of the first sort, 0 on the first bar of the last and
        // -1 on the other 14.
        sorts.series[barOf(first)] = int(next - first) * counts[first];
        sorts.series[barOf(last)] = 0;
    }
}

// Finds one pour for each sort by going through its bars. findSeries compares these texts to
// decide which sorts may share a series.
std::vector<std::string> poursOfSorts(const Sorts_s& sorts, const db_rebar_s& group, const std::vector<reinforcement::Bar_s>& all) {
    std::vector<std::optional<std::string>> found(sorts.sides.size());
    for (size_t bar = 0; bar < all.size(); ++bar) {
        std::optional<std::string>& pour = found[size_t(sorts.ofBars[bar])];
        const std::string own = PourOfBar(group, all[bar]);
        // The number of the sort makes this text unlike that of any other sort, so a sort that is
        // spread over several pours never joins a series.
        if (pour.value_or(own) != own) pour = "several, of sort " + std::to_string(sorts.ofBars[bar]);
        if (!pour) pour = own;
    }
    std::vector<std::string> pours;
    for (const std::optional<std::string>& pour : found) pours.push_back(pour.value_or(""));
    return pours;
}

const Sorts_s* differentBars(const Asked_s& asked) {  // null: all are alike
    constexpr int tapered = 1, ofManySections = 4;
    const int form = rebar(asked).form;
    // Meshes and the forms outside this range are treated as alike without comparing any bars.
    if (form < tapered || form > ofManySections || IsMesh(rebar(asked))) return nullptr;
    static std::tuple<int, uint64_t, int> key;
    static Sorts_s sorts;
    // Remembers the last object asked for, as a list asks for position and series of bar after
    // bar. The pointer that is returned is good until another object is asked for or the model
    // changes.
    if (const std::tuple now(store::CurrentDb(), db().Revision(), asked.id); key != now) {
        sorts = sortsOfBars(allBars(asked));
        // The order matters: pours are collected by sort, and the series need both.
        sorts.pours = poursOfSorts(sorts, rebar(asked), allBars(asked));
        findSeries(sorts);
        key = now;
    }
    return sorts.sides.size() > 1 ? &sorts : nullptr;
}

Answer_t barPosition(const Asked_s& asked) {  // "B\\5.3": who bends the bars of a tapered group has to tell them apart
    const std::string group = PositionText(asked.id);
    // Without a bar number, or for a group that has no position yet, the position of the group is
    // answered as it is.
    const Sorts_s* const sorts = asked.arg < 1 || group.empty() ? nullptr : differentBars(asked);
    return sorts && size_t(asked.arg) <= sorts->ofBars.size() ? group + '.' + std::to_string(sorts->ofBars[size_t(asked.arg) - 1] + 1)
                                                              : group;
}

// For how many bars one stands in a list. Where bars change in even steps, the first stands for all of them, the last for 0, and those
// between are -1: a list may leave them out.
Answer_t series(const Asked_s& asked) {
    const Sorts_s* const sorts = asked.arg < 1 ? nullptr : differentBars(asked);
    return int32_t(sorts && size_t(asked.arg) <= sorts->series.size() ? sorts->series[size_t(asked.arg) - 1] : 1);
}
Answer_t firstOfSeries(const Asked_s& asked) {
    const Sorts_s* const sorts = asked.arg < 1 ? nullptr : differentBars(asked);
    // A bar outside any series is its own first, so the number in the question comes back.
    return int32_t(sorts && size_t(asked.arg) <= sorts->series.size() ? sorts->firstOfSeries[size_t(asked.arg) - 1] : asked.arg);
}

Answer_t pourOf(const Asked_s& asked) {  // "1, 2": a row of bars goes through both
    // The set drops repeats and sorts the names as text, so "10" comes before "2".
    std::set<std::string> pours;
    // A whole mesh is asked by its shares, while a single bar of it is placed by its own points
    // like any other bar.
    if (asked.arg == 0 && IsMesh(rebar(asked)))
        for (const PourShare_s& one : SharesOfMesh(rebar(asked))) pours.insert(one.pour);
    else
        for (const reinforcement::Bar_s& bar : bars(asked)) pours.insert(PourOfBar(rebar(asked), bar));
    std::string text;
    for (const std::string& pour : pours) text += (text.empty() ? "" : ", ") + pour;
    return text;
}

Answer_t assemblyPosition(const Asked_s& asked) { return fromText(PositionText(model().GetAssemblyOf(asked.id))); }

// LENGTH and WEIGHT are means for one bar, so that times NUMBER they give the total: bars of 1000
// and 2000 have a LENGTH of 1500 and a MAX_LENGTH of 2000. TOTAL_WEIGHT and the AREA fields are
// sums already.
constexpr Field_s rebarFields[] = {
    {"NAME", field<&db_rebar_s::name>},
    {"GRADE", field<&db_rebar_s::grade>},
    {"MATERIAL", field<&db_rebar_s::grade>},
    {"SIZE", field<&db_rebar_s::size>},
    {"CLASS", [](const Asked_s& a) -> Answer_t { return std::to_string(rebar(a).group); }},
    {"CLASS_ATTR", field<&db_rebar_s::group>},
    {"CATALOG_NAME", field<&db_rebar_s::catalogName>},
    {"POS", [](const Asked_s& a) -> Answer_t { return PositionText(a.id); }},
    {"BAR_POS", barPosition},
    {"SERIES", series},
    {"SERIES_FIRST", firstOfSeries},
    {"POUR", pourOf},
    {"PREFIX", [](const Asked_s& a) -> Answer_t { return rebar(a).series.prefix; }},
    {"SERIAL_NUMBER", [](const Asked_s& a) -> Answer_t { return SerialNumber(a.id); }},
    {"START_NUMBER", [](const Asked_s& a) -> Answer_t { return int32_t(rebar(a).series.start); }},
    {"GROUP_TYPE", field<&db_rebar_s::form>},
    {"NUMBER", [](const Asked_s& a) -> Answer_t { return int32_t(bars(a).size()); }},
    {"LENGTH", [](const Asked_s& a) -> Answer_t { return mean(sums(a).length, sums(a).count); }},
    {"LENGTH_GROSS", [](const Asked_s& a) -> Answer_t { return mean(sums(a).length, sums(a).count); }},
    {"MAX_LENGTH", [](const Asked_s& a) -> Answer_t { return sums(a).most; }},
    {"MIN_LENGTH", [](const Asked_s& a) -> Answer_t { return sums(a).least; }},
    {"LENGTH_MAX", [](const Asked_s& a) -> Answer_t { return sums(a).most; }},
    {"LENGTH_MIN", [](const Asked_s& a) -> Answer_t { return sums(a).least; }},
    {"WEIGHT", [](const Asked_s& a) -> Answer_t { return mean(sums(a).weight, sums(a).count); }},
    {"WEIGHT_NET", [](const Asked_s& a) -> Answer_t { return mean(sums(a).weight, sums(a).count); }},
    {"WEIGHT_GROSS", [](const Asked_s& a) -> Answer_t { return mean(sums(a).weight, sums(a).count); }},
    {"MAX_WEIGHT", [](const Asked_s& a) -> Answer_t { return sums(a).mostWeight; }},
    {"MIN_WEIGHT", [](const Asked_s& a) -> Answer_t { return sums(a).leastWeight; }},
    {"WEIGHT_MAX", [](const Asked_s& a) -> Answer_t { return sums(a).mostWeight; }},
    {"WEIGHT_MIN", [](const Asked_s& a) -> Answer_t { return sums(a).leastWeight; }},
    {"TOTAL_WEIGHT", [](const Asked_s& a) -> Answer_t { return sums(a).weight; }},
    {"WEIGHT_TOTAL", [](const Asked_s& a) -> Answer_t { return sums(a).weight; }},
    {"AREA", [](const Asked_s& a) -> Answer_t { return sums(a).surface; }},
    {"AREA_NET", [](const Asked_s& a) -> Answer_t { return sums(a).surface; }},
    {"AREA_GROSS", [](const Asked_s& a) -> Answer_t { return sums(a).surface; }},
    {"SHAPE", [](const Asked_s& a) { return shape(a, bendra::ShapeCode); }},
    {"BENDS", bends},
    {"COUPLERS", couplers},
    {"SHAPE_INTERNAL", [](const Asked_s& a) { return shape(a, bendra::InternalShape); }},
    {"DIAMETER_ACTUAL", [](const Asked_s& a) { return diameter(a, true); }},
    {"DIAMETER_NOMINAL", [](const Asked_s& a) { return diameter(a, false); }},
    {"DIM_R_ALL", [](const Asked_s& a) -> Answer_t { return model().FormatList(rebar(a).bendingRadii); }},
    {"CC", spacingList<false>},
    {"CC_EXACT", spacingList<false>},
    {"CC_MAX", spacingLimit<false, true>},
    {"CC_MIN", spacingLimit<false, false>},
    {"CC_TARGET", targetSpacing},
    {"NUMBER_OF_ROUNDS", [](const Asked_s& a) -> Answer_t { return isSpiral(rebar(a)) ? int32_t(spacings(a).size()) : 0; }},
    {"HOOK_START", hook<false, 0>},
    {"HOOK_START_ANGLE", hook<false, 1>},
    {"HOOK_START_RADIUS", hook<false, 2>},
    {"HOOK_START_LENGTH", hook<false, 3>},
    {"HOOK_END", hook<true, 0>},
    {"HOOK_END_ANGLE", hook<true, 1>},
    {"HOOK_END_RADIUS", hook<true, 2>},
    {"HOOK_END_LENGTH", hook<true, 3>},
    {"REBAR_PHASE", [](const Asked_s& a) -> Answer_t { return int32_t(rebar(a).phase); }},
    {"CAST_UNIT_POS", assemblyPosition},
    {"PART", [](const Asked_s& a) { return related(rebar(a).part); }},
    {"FATHER_ID", [](const Asked_s& a) { return related(rebar(a).part); }},
};

Answer_t otherOfRebar(const Asked_s& asked) {
    constexpr std::string_view byRules = "RULE_";  // "RULE_WEIGHT": lengths and weights, too, as the shape rules count them
    // Each bar is evaluated by itself and the mean is taken. This has to stand before the general
    // case for the same prefix below, which would pass the bars on as one group.
    if (asked.name == "RULE_DIM_L" || asked.name == "RULE_WEIGHT") {  // times their number that of all bars, also where they differ
        double sum = 0;
        const std::vector<bendra::BarShape_s> all = shapes(asked);
        for (const bendra::BarShape_s& bar : all) {
            const auto value = bendra::EvaluateGroup({&bar, 1}, asked.name.substr(byRules.size()));
            // One bar without a value leaves the mean without one, as a sum that lacks a bar would
            // look complete.
            if (!value) return std::nullopt;
            sum += *value;
        }
        return mean(sum, int(all.size()));
    }
    if (asked.name.starts_with(byRules)) return found(bendra::EvaluateGroup(shapes(asked), asked.name.substr(byRules.size())));
    for (const std::string_view start : {"DIM_", "MAX_DIM_", "MIN_DIM_", "ANG_"})
        if (asked.name.starts_with(start)) return measure(asked);
    return std::nullopt;
}

// ---- Meshes

template <int Which>
Answer_t overhang(const Asked_s& asked) {
    return rebar(asked).overhangs[Which];
}

Answer_t coveredArea(const Asked_s& asked) {
    // The area vector of the outline has the area as its length whichever way the mesh is turned,
    // so the polygon need not lie flat.
    if (rebar(asked).kind == REBAR_MESH_POLYGON) return geometry::Length(geometry::AreaVector(MeshOutline(rebar(asked))));
    const auto [length, width] = MeshSize(rebar(asked));
    return length * width;
}

Answer_t netArea(const Asked_s& asked) {
    // A mesh without holes takes the covered area, so net and gross are then exactly equal.
    const bool isCut = !MeshHoles(rebar(asked)).holes.empty();
    return isCut ? MeshArea(rebar(asked)) : coveredArea(asked);
}

const ::catalogs::Mesh_s* sheetOf(const Asked_s& asked) { return SheetOf(rebar(asked)); }

Answer_t sheetWeight(const Asked_s& asked) {
    const ::catalogs::Mesh_s* sheet = sheetOf(asked);
    const std::vector<double>&along = rebar(asked).spacings, &across = rebar(asked).crossSpacings;
    // Both spacings are divided by below. Written as "not above 0", the test also catches a value
    // that is no number.
    if (!sheet || along.empty() || across.empty() || !(along[0] > 0 && across[0] > 0)) return 0.0;
    const WeightPerMetre_c perMetre(rebar(asked));
    // Weight per area of the wires in one direction: per metre, then per mm, then shared over the
    // spacing. Wires of 8 at 150 both ways in a sheet of 5000 by 2000 give 26.3 for each
    // direction, 52.6 together.
    const auto ofWires = [&](double diameter, double space) { return perMetre.Of(diameter) / 1000 / space; };
    return sheet->length * sheet->width * (ofWires(sheet->longDiameter, along[0]) + ofWires(sheet->crossDiameter, across[0]));
}

// A mesh counts as one piece, so NUMBER is 1 and WEIGHT is the sum over its bars here, not the
// mean as for groups.
constexpr Field_s meshFields[] = {
    {"SHEETS", [](const Asked_s& a) -> Answer_t { return CountSheets({a.id})[0]; }},
    {"PIECES", [](const Asked_s& a) -> Answer_t { return int32_t(CountMeshPieces(rebar(a))); }},
    {"SHEET_WEIGHT", sheetWeight},
    {"SHEET_LENGTH", [](const Asked_s& a) -> Answer_t { return sheetOf(a) ? sheetOf(a)->length : 0.0; }},
    {"SHEET_WIDTH", [](const Asked_s& a) -> Answer_t { return sheetOf(a) ? sheetOf(a)->width : 0.0; }},
    {"NUMBER", [](const Asked_s&) -> Answer_t { return 1; }},
    {"TYPE",
     [](const Asked_s& a) -> Answer_t {
         return std::string(rebar(a).kind == REBAR_MESH_RECTANGLE ? "Rectangle" : rebar(a).kind == REBAR_MESH_BENT ? "Bent" : "Polygon");
     }},
    {"WEIGHT", [](const Asked_s& a) -> Answer_t { return sums(a).weight; }},
    {"WEIGHT_NET", [](const Asked_s& a) -> Answer_t { return sums(a).weight; }},
    {"WEIGHT_GROSS", [](const Asked_s& a) -> Answer_t { return sums(a).weight; }},
    {"LENGTH", [](const Asked_s& a) -> Answer_t { return MeshSize(rebar(a)).first; }},
    {"LENGTH_GROSS", [](const Asked_s& a) -> Answer_t { return MeshSize(rebar(a)).first; }},
    {"WIDTH", [](const Asked_s& a) -> Answer_t { return MeshSize(rebar(a)).second; }},
    {"AREA", netArea},
    {"AREA_NET", netArea},
    {"AREA_GROSS", coveredArea},
    {"REBAR_MESH_LEFT_OVERHANG_LONG", overhang<0>},
    {"REBAR_MESH_RIGHT_OVERHANG_LONG", overhang<1>},
    {"REBAR_MESH_LEFT_OVERHANG_CROSS", overhang<2>},
    {"REBAR_MESH_RIGHT_OVERHANG_CROSS", overhang<3>},
    {"CC_LONG", spacingList<false>},
    {"CC_EXACT_LONG", spacingList<false>},
    {"CC_MAX_LONG", spacingLimit<false, true>},
    {"CC_MIN_LONG", spacingLimit<false, false>},
    {"CC_CROSS", spacingList<true>},
    {"CC_EXACT_CROSS", spacingList<true>},
    {"CC_MAX_CROSS", spacingLimit<true, true>},
    {"CC_MIN_CROSS", spacingLimit<true, false>},
    {"CC_DIAMETER_LONG", field<&db_rebar_s::size>},
    {"CC_DIAMETER_CROSS", [](const Asked_s& a) -> Answer_t { return rebar(a).crossSize.empty() ? rebar(a).size : rebar(a).crossSize; }},
};

// `arg` is the number of one pour, from 1, of those through which the mesh goes.
const PourShare_s& shareOf(const Asked_s& asked) {
    static std::tuple<int, uint64_t, int> key;
    static std::vector<PourShare_s> shares;
    // The shares of the last mesh are kept, because a list asks for pour, weight, length and width
    // of the same one in a row.
    if (const std::tuple now(store::CurrentDb(), db().Revision(), asked.id); key != now) {
        shares = SharesOfMesh(rebar(asked));
        key = now;
    }
    // Numbers out of range are moved to the nearest pour: of three pours, 0 gives the first and 9
    // the third. There has to be at least one share.
    return shares[std::clamp<size_t>(size_t(std::max(asked.arg, 1)), 1, shares.size()) - 1];
}

constexpr Field_s meshInPourFields[] = {
    {"COUNT", [](const Asked_s& a) -> Answer_t { return int32_t(SharesOfMesh(rebar(a)).size()); }},
    {"POUR", [](const Asked_s& a) -> Answer_t { return shareOf(a).pour; }},
    {"WEIGHT",
     [](const Asked_s& a) -> Answer_t {
         // The number in the question means a pour here, but sums() would take it for a bar. It is
         // replaced by 0 to get the weight of the whole mesh, of which the share is then taken.
         return shareOf(a).share * sums({a.id, a.record, a.name, 0, a.options}).weight;
     }},
    {"LENGTH", [](const Asked_s& a) -> Answer_t { return shareOf(a).length; }},
    {"WIDTH", [](const Asked_s& a) -> Answer_t { return shareOf(a).width; }},
};

// ---- Strands

int strandCount(const db_rebar_s& record) { return record.polygons.empty() ? 0 : int(record.polygons[0].points.size()); }

// Rows of the table of unbonded lengths: strands with the same four lengths share one.
std::vector<std::pair<db_unbonding_s, std::vector<double>>> unbonded(const db_rebar_s& record) {
    std::vector<std::pair<db_unbonding_s, std::vector<double>>> rows;
    // Rows keep the order in which their lengths first occur. If strands 1 and 4 have the same
    // four lengths and 2 has others, the rows hold 1, 4 and then 2.
    for (const db_unbonding_s& one : record.unbonding) {
        const auto same = std::ranges::find_if(rows, [&](const auto& row) {
            return row.first.a == one.a && row.first.b == one.b && row.first.c == one.c && row.first.d == one.d;
        });
        (same == rows.end() ? rows.emplace_back(one, std::vector<double>()) : *same).second.push_back(one.strand);
    }
    return rows;
}

size_t rowNumber(std::string_view name) {
    // Reads the digits at the end of the name: "STRAND_DEBONDED_STRANDS_3" gives 3. A name without
    // digits, or with 0, means row 1, so the caller can subtract 1 without going below zero.
    return size_t(std::max(std::atoi(std::string(name.substr(name.find_last_not_of("0123456789") + 1)).c_str()), 1));
}

Answer_t otherOfStrand(const Asked_s& asked) {
    const auto rows = unbonded(rebar(asked));
    const size_t row = rowNumber(asked.name) - 1;
    // Rows past the last one are empty texts, so a table with fixed rows stays blank there.
    if (asked.name.starts_with("STRAND_DEBONDED_STRANDS_")) return row < rows.size() ? model().FormatList(rows[row].second) : std::string();
    if (asked.name.starts_with("STRAND_DEBOND_LEN_")) {
        const auto own = std::ranges::find(rebar(asked).unbonding, asked.arg, &db_unbonding_s::strand);  // of one strand
        // A strand number takes precedence over the row in the name. A strand that is bonded
        // throughout isn't in the list and has length 0, as has a row past the end.
        if (asked.arg > 0 ? own == rebar(asked).unbonding.end() : row >= rows.size()) return 0.0;
        const db_unbonding_s& of = asked.arg > 0 ? *own : rows[row].first;
        // The name selects the part of the strand, and without any of these words the four lengths
        // are added: 500, 200, 300 and 400 give 500 for the middle and 1400 in all.
        return asked.name.find("MIDDLE") != std::string::npos  ? of.b + of.c
               : asked.name.find("END") != std::string::npos   ? of.d
               : asked.name.find("START") != std::string::npos ? of.a
                                                               : of.a + of.b + of.c + of.d;
    }
    return otherOfRebar(asked);
}

constexpr Field_s strandFields[] = {
    {"NUMBER", [](const Asked_s& a) -> Answer_t { return int32_t(strandCount(rebar(a))); }},
    {"STRAND_TENSION", field<&db_rebar_s::tension>},
    {"STRAND_PULL_FORCE", field<&db_rebar_s::tension>},
    {"STRAND_N_PATTERN", [](const Asked_s& a) -> Answer_t { return int32_t(ShapeCount(rebar(a))); }},
    {"STRAND_N_STRAND", [](const Asked_s& a) -> Answer_t { return int32_t(strandCount(rebar(a))); }},
    {"STRAND_UNBONDED",
     [](const Asked_s& a) -> Answer_t {
         // For one strand the answer is 1 or 0, for the whole group a list of the strand numbers.
         if (a.arg > 0) return int32_t(std::ranges::count(rebar(a).unbonding, a.arg, &db_unbonding_s::strand) > 0);
         std::vector<double> strands;
         for (const db_unbonding_s& one : rebar(a).unbonding) strands.push_back(one.strand);
         return model().FormatList(strands);
     }},
};

constexpr std::string_view rebarNames[] = {"REBAR_", "MESH_", "STRAND_"};

}  // namespace

std::span<const Content_s* const> ReinforcementContents() {
    // These are static because the others point to it and the span that is returned refers to them
    // after the call.
    static const Content_s rebars = {"REBAR", rebarFields, otherOfRebar, nullptr, rebarNames, is<db_rebar_s>};
    static const Content_s meshes = {
        "MESH",  meshFields, nullptr,
        &rebars, rebarNames, [](const store::Record_s& r) { return is<db_rebar_s>(r) && IsMesh(static_cast<const db_rebar_s&>(r)); }};
    // Uses the test of `meshes`, so it has to be defined after it.
    static const Content_s meshesInPours = {"MESH_IN_POUR", meshInPourFields, nullptr, nullptr, {}, meshes.describes};
    static const Content_s strands = {"STRAND",
                                      strandFields,
                                      otherOfStrand,
                                      &rebars,
                                      rebarNames,
                                      [](const store::Record_s& r) { return is<db_rebar_s>(r) && static_cast<const db_rebar_s&>(r).kind == REBAR_STRAND; }};
    static const Content_s* const all[] = {&rebars, &meshes, &strands, &meshesInPours};
    return all;
}

}  // namespace model::inquire

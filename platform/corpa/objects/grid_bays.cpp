/*
 * Compares the lines of a grid before and after a change, and tells how far parts have to move
 * with them. ReadBays searches the cheapest way through pairs of old and new lines, and gives the
 * bays that were kept and the new line of each old one. BayShift_c turns that into distances for
 * lines and bays, and answers for single places, for spans and for whole objects. NoteUse has to
 * mark the old lines first, since costs and claims read its marks. ShareOut and KeepInMiddle come
 * before questions about heights, as they change what At answers.
 */
#include "corpa/objects/grid_bays.h"

#include <algorithm>
#include <cmath>
#include <compare>
#include <iterator>
#include <map>
#include <ranges>
#include <tuple>

#include "corpa/objects/access.h"
#include "corpa/objects/grid_labels.h"
#include "fundora/conversion.h"

namespace model::objects {

namespace {

constexpr double SameWidth = 0.01;
constexpr size_t MostPairs = 4'000'000;  // of lines: nobody changes such a grid bay by bay
// A price and no ban: a way with fewer changes wins against it, but where none is left the dear
// one is still found. ReadBays looks at the sum to notice that.
constexpr int Never = 1000;              // changes
constexpr double Beside = 500;           // brackets, plates and columns out of line belong to the line that they stand at

// Of two readings the one is meant that changes less. Lengths are whole hundredths of a millimetre, or sums of equal bays would differ.
struct Cost_s {
    int changes = 0;               // bays stretched, bays and lines that have come or gone
    long long stretched = 0;       // length
    int lost = 0, shortened = 0;   // bays and lines that have gone though parts stand there, or reach across
    int strangers = 0, moved = 0;  // ends of bays whose label, whose place is another one
    long long way = 0;
    // Compares field by field in the order they are declared, so one change less outweighs any
    // length stretched. Moving a field changes which reading wins.
    auto operator<=>(const Cost_s&) const = default;
    Cost_s operator+(const Cost_s& o) const {
        return {changes + o.changes,     stretched + o.stretched, lost + o.lost, shortened + o.shortened,
                strangers + o.strangers, moved + o.moved,         way + o.way};
    }
};

long long hundredths(double length) { return std::llround(length * 100); }

// The whole span has to lie there: 5600 to 6400 is beside a line at 6000, but 5600 to 6600 isn't.
bool isBeside(double line, double low, double high) { return low > line - Beside && high < line + Beside; }

// Two lines without a label are strangers to each other, not namesakes.
bool isSameLabel(const GridPlace_s& a, const GridPlace_s& b) { return !a.label.empty() && a.label == b.label; }

// --- Names

struct Namesakes_s {  // a line of before, and the new one of its name
    size_t line = 0, now = 0;
};
using Names_t = std::vector<Namesakes_s>;  // in the order of both

std::vector<std::string> labelsOf(const GridPlaces_t& places) {
    std::vector<std::string> labels;
    for (const GridPlace_s& place : places) labels.push_back(place.label);
    return labels;
}

bool areSeries(const std::vector<std::string>& labels) { return ContinuedLabels(labels, labels.size()) == labels; }

bool isName(const std::string& label) {  // a height names a place, whatever level lies there
    return !label.empty() && !label.starts_with('+') && !label.starts_with('-');
}

// Empty: a name stands twice, or lines have changed their names with each other.
Names_t namesakesOf(const GridPlaces_t& before, const GridPlaces_t& now) {
    // Heights and empty labels stay out of the map, so an old line with such a label finds nothing
    // and is passed over.
    std::map<std::string, size_t> places;
    for (size_t j = 0; j < now.size(); ++j)
        if (isName(now[j].label) && !places.emplace(now[j].label, j).second) return {};
    Names_t names;
    for (size_t i = 0; i < before.size(); ++i) {
        const auto found = places.find(before[i].label);
        if (found == places.end()) continue;
        // Catches both cases: a name that stands twice before finds the same new line again, and
        // lines that were swapped find an earlier one.
        if (!names.empty() && found->second <= names.back().now) return {};
        names.push_back({i, found->second});
    }
    return names;
}

// Empty: nobody knows them, or they have changed their order.
Names_t knownLines(const GridPlaces_t& before, const GridPlaces_t& now) {
    Names_t known;
    for (size_t i = 0; i < before.size(); ++i) {
        // A line without a plane isn't looked up, or it would match the first new line that has
        // none either.
        const auto found = before[i].plane ? std::ranges::find(now, before[i].plane, &GridPlace_s::plane) : now.end();
        if (found == now.end()) continue;
        const size_t j = size_t(found - now.begin());
        if (!known.empty() && j <= known.back().now) return {};
        known.push_back({i, j});
    }
    return known;
}

// Where as many lines lie between two of them as before, these have only got other names.
Names_t withThoseBetween(const Names_t& names, size_t lines, size_t linesNow) {
    Names_t all;
    size_t i = 0, j = 0;
    const auto addUpTo = [&](size_t line, size_t now) {
        // The numbers are compared once for each gap, as i and j then go on together. When A B C
        // become A X C, one line lies between A and C on both sides, so B is paired with X.
        for (const bool areAsMany = line - i == now - j; areAsMany && i < line; ++i, ++j) all.push_back({i, j});
    };
    for (const Namesakes_s& one : names) {
        addUpTo(one.line, one.now);
        all.push_back(one);
        i = one.line + 1;
        j = one.now + 1;
    }
    // The lines behind the last name count as a gap too. Without any name nothing is paired, or
    // the plain order would pass as knowledge.
    if (!names.empty()) addUpTo(lines, linesNow);
    return all;
}

// Who adds lines or deletes some leaves the others their names. Who numbers all of them afresh means their order, unless they would go
// farther then.
Names_t namesThatTell(const GridPlaces_t& before, const GridPlaces_t& now) {
    const std::vector<std::string> were = labelsOf(before), are = labelsOf(now);
    // Lists of different length are never equal, so both tests need as many lines or names as
    // before.
    const bool haveStayed = std::ranges::equal(before, now, [](const auto&a, const auto&b) { return std::abs(a.at - b.at) < SameWidth; }),
               haveKeptNames = std::ranges::equal(were | std::views::filter(isName), are | std::views::filter(isName));
    if (haveStayed || haveKeptNames || ContinuedLabels(were, are.size()) == are) return {};
    const Names_t names = namesakesOf(before, now);
    const bool hasAsMany = before.size() == now.size(),
               haveOnlyComeOrGone = !hasAsMany && names.size() == std::min(before.size(), now.size());
    // With another number of lines there is no order to compare, and `inOrder` stays at the
    // tolerance. A fresh series then loses to its order as soon as the names would move a line.
    double byName = 0, inOrder = SameWidth;
    for (const auto& [i, j] : names) {
        byName += std::abs(now[j].at - before[i].at);
        if (hasAsMany) inOrder += std::abs(now[i].at - before[i].at);
    }
    // B C D at 0, 6000, 12000 become A B C at 0, 6000, 12500. By name B would go 6000 and C 6500,
    // in order these two lines stay, so the names are dropped.
    if (!haveOnlyComeOrGone && areSeries(are) && byName > inOrder) return {};
    return withThoseBetween(names, before.size(), now.size());
}

// Who types "-6000 3*6000" in place of "0 2*6000" adds a line before the first one, which is still there. Empty: he doesn't.
Names_t firstBehindNewOnes(const GridPlaces_t& before, const GridPlaces_t& now) {
    const auto isFirst = [&](const GridPlace_s& line) { return std::abs(line.at - before[0].at) < SameWidth; };
    const size_t first = size_t(std::ranges::find_if(now, isFirst) - now.begin());
    return first > 0 && first < now.size() && now.size() > before.size() ? Names_t{{0, first}} : Names_t();
}

// --- Bays

class Reader_c {
public:
    // Both lists and the names are kept as references and must outlive the reader. The two counts
    // made here tell passesNamesakes at once which pair of names comes next.
    Reader_c(const GridPlaces_t& before, const GridPlaces_t& now, bool areStoreys, const Names_t& names)
        : before(before),
          now(now),
          names(names),
          hasAsMany(before.size() == now.size() && names.empty()),
          areStoreys(areStoreys),
          steps(before.size() * now.size()) {
        for (size_t i = 0; i < before.size(); ++i)
            namesBefore.push_back(size_t(std::ranges::upper_bound(names, i, {}, &Namesakes_s::line) - names.begin()));
        for (size_t j = 0; j < now.size(); ++j)
            namesNow.push_back(size_t(std::ranges::upper_bound(names, j, {}, &Namesakes_s::now) - names.begin()));
    }

    Cost_s Read() {
        // A step raises i or j or both, so in this order the cost of a pair is final before the
        // steps that leave it are priced.
        at(0, 0).isReached = true;
        for (size_t i = 0; i < before.size(); ++i)
            for (size_t j = 0; j < now.size(); ++j)
                if (at(i, j).isReached) leave(i, j);
        return at(before.size() - 1, now.size() - 1).cost;
    }

    std::vector<GridBay_s> Bays() const {
        std::vector<GridBay_s> bays;
        // Goes back from the last pair to the first. Steps that advance on one side alone are bays
        // that came or went and leave no entry; the others are found last to first and have to be
        // turned round.
        for (size_t i = before.size() - 1, j = now.size() - 1; i || j;) {
            const Step_s& step = steps[i * now.size() + j];
            if (step.from < i && step.newFrom < j) bays.push_back({step.from, i, step.newFrom, j});
            i = step.from;
            j = step.newFrom;
        }
        std::ranges::reverse(bays);
        return bays;
    }

private:
    struct Step_s {
        Cost_s cost;
        size_t from = 0, newFrom = 0;
        bool isReached = false;
    };
    Step_s& at(size_t i, size_t j) { return steps[i * now.size() + j]; }

    bool passesNamesakes(size_t i, size_t j, size_t i2, size_t j2) const {
        const size_t next = std::min(namesBefore[i], namesNow[j]);
        return next < names.size() && (names[next].line < i2 || names[next].now < j2);
    }

    void go(size_t i, size_t j, size_t i2, size_t j2, const Cost_s& price) {
        if (passesNamesakes(i, j, i2, j2)) return;
        const Cost_s cost = at(i, j).cost + price;
        // At the same cost the way found first stays.
        if (Step_s& step = at(i2, j2); !step.isReached || cost < step.cost) step = {cost, i, j, true};
    }

    void keep(size_t i, size_t j, size_t i2, size_t j2, int changes, double stretched) {
        Cost_s price{.changes = changes, .stretched = hundredths(std::abs(stretched))};
        // Both ends are priced, so a line between two kept bays counts twice, once for each of
        // them.
        for (const auto& [was, is] : {std::pair(i, j), std::pair(i2, j2)}) {
            const long long way = std::abs(hundredths(now[is].at - before[was].at));
            price.strangers += !isSameLabel(before[was], now[is]);
            price.moved += way > 0;
            price.way += way;
        }
        go(i, j, i2, j2, price);
    }

    void leave(size_t i, size_t j) {
        const size_t oldEnd = before.size(), newEnd = now.size();
        if (j + 1 < newEnd) {
            // A new level put in above the lowest one, while that one is still where the way
            // starts, would push the whole building up. So it gets the price that other readings
            // beat.
            const bool isLifted = areStoreys && i == 0 && now[j + 1].at > before[0].at + SameWidth;  // with its footings
            go(i, j, i, j + 1, {.changes = isLifted ? Never : 1});
        }
        if (i + 1 < oldEnd) {
            // From 0 to 2: one for parts within the bay, one for parts at both of its lines. For
            // storeys this also goes into the changes, so that an empty storey is given up sooner
            // than one in use.
            const int lost = before[i].isBayUsed + (before[i].isUsed && before[i + 1].isUsed);
            // Nobody takes the lower storeys away from under a building.
            const bool isLowered = areStoreys && j == 0 && now[0].at < before[i + 1].at - SameWidth;
            const int changes = isLowered ? Never : areStoreys ? 1 + lost : 1;
            go(i, j, i + 1, j, {.changes = changes, .lost = lost, .shortened = before[i].isBayCrossed});
        }
        // At the end of either list no bay is left to pair, and just the two steps above were
        // possible.
        if (i + 1 == oldEnd || j + 1 == newEnd) return;
        const auto wider = [&](size_t i2, size_t j2) { return (now[j2].at - now[j].at) - (before[i2].at - before[i].at); };
        const double more = wider(i + 1, j + 1);
        keep(i, j, i + 1, j + 1, std::abs(more) > SameWidth, std::abs(more) > SameWidth ? more : 0);
        // As many lines without names are matched bay by bay. Otherwise an old bay from 0 to 6000
        // may match new lines at 0, 2000 and 6000: the width is the same and one line has come,
        // which costs one change. The search stops once the new bays are wider.
        if (hasAsMany) return;
        // A line has come or gone within a bay.
        for (size_t k = j + 2; k < newEnd && wider(i + 1, k) < SameWidth; ++k)
            if (wider(i + 1, k) > -SameWidth) keep(i, j, i + 1, k, int(k - j - 1), 0);
        // The same the other way round: several old bays that together are as wide as one new bay.
        // Here each further old bay makes the difference smaller, so the search stops once it is
        // negative.
        for (size_t k = i + 2; k < oldEnd && wider(k, j + 1) > -SameWidth; ++k)
            if (wider(k, j + 1) < SameWidth) keep(i, j, k, j + 1, int(k - i - 1), 0);
        // Also where it gets another width, if the lines at its ends have kept their names.
        const size_t next = namesBefore[i];
        // The pair must be exactly a pair of names and another one must follow, as this step goes
        // from one to the next.
        if (!next || next == names.size() || names[next - 1].line != i || names[next - 1].now != j) return;
        const auto [i2, j2] = names[next];
        // Lines between the two names, old and new ones together.
        const size_t others = i2 - i + j2 - j - 2;
        // A at 0 and B at 6000 become A at 0, a new line at 3000 and B at 7000. One other line has
        // come, so the price is two changes and 1000 of length. Lines between them on both sides
        // are left to the other steps.
        if (others && std::min(i2 - i, j2 - j) == 1 && std::abs(wider(i2, j2)) > SameWidth)
            keep(i, j, i2, j2, int(others) + 1, wider(i2, j2));
    }

    const GridPlaces_t &before, &now;
    const Names_t& names;
    const bool hasAsMany, areStoreys;
    std::vector<size_t> namesBefore, namesNow;  // how many stand up to each line
    std::vector<Step_s> steps;                  // cheapest way to each pair of lines
};

// Where a bay has come, the line before it could be either of its two; where one has gone, two lines claim the same place.
std::vector<std::optional<size_t>> linesOf(const GridPlaces_t& before, const GridPlaces_t& now, const std::vector<GridBay_s>& bays,
                                           const Names_t& names) {
    std::vector<std::tuple<bool, bool, bool, size_t, size_t>> claims;
    const auto claim = [&](size_t i, size_t j) {
        // False sorts before true, so a line in use comes first, then one with the same label,
        // then one that hasn't moved, and at last the smaller index.
        claims.emplace_back(!before[i].isUsed, !isSameLabel(before[i], now[j]), std::abs(now[j].at - before[i].at) > SameWidth, i, j);
    };
    for (const GridBay_s& bay : bays) {
        claim(bay.from, bay.newFrom);
        claim(bay.to, bay.newTo);
    }
    for (size_t i = 1; i < before.size(); ++i) {  // beside a bay that has gone
        const auto nextTo = [&](size_t line, size_t other) {
            for (const GridBay_s& bay : bays)
                if (bay.from == other || bay.to == other) claim(line, bay.from == other ? bay.newFrom : bay.newTo);
        };
        if (std::ranges::any_of(bays, [i](const GridBay_s& bay) { return bay.from < i && bay.to >= i; })) continue;
        nextTo(i, i - 1);
        nextTo(i - 1, i);
    }
    // A single line has no bays to take claims from, so it may claim each new line, and the order
    // of the claims picks one.
    if (before.size() == 1)
        for (size_t j = 0; j < now.size(); ++j) claim(0, j);
    if (now.size() == 1) {  // the others leave what lies on them where it is
        const auto hasStayed = [&now](const GridPlace_s& line) { return std::abs(line.at - now[0].at) < SameWidth; };
        // If an old line already lies where the single new one is, it alone may claim that;
        // otherwise all of them may.
        const bool isKnown = std::ranges::any_of(before, hasStayed);
        for (size_t i = 0; i < before.size(); ++i)
            if (!isKnown || hasStayed(before[i])) claim(i, 0);
    }
    std::ranges::sort(claims);
    std::vector<std::optional<size_t>> lines(before.size());
    std::vector<bool> isTaken(now.size());
    // Names are settled before the claims, which can't take their lines away.
    for (const auto& [i, j] : names) {
        lines[i] = j;
        isTaken[j] = true;
    }
    for (const auto& [isUnused, isStranger, isMoved, i, j] : claims) {
        // A claim must not cross a pair of names, or a line from before it would end up behind it.
        // Old lines left without a claim that holds stay empty and count as gone.
        const auto isPassed = [i = i, j = j](const Namesakes_s& one) { return (one.line < i) != (one.now < j); };
        if (lines[i] || isTaken[j] || std::ranges::any_of(names, isPassed)) continue;
        lines[i] = j;
        isTaken[j] = true;
    }
    return lines;
}

double widthOf(const GridPlaces_t& lines, size_t from, size_t to) { return lines[to].at - lines[from].at; }

// As many lines as before: bays have gone and others come only where that changes fewer of them, and no more length.
bool isBetterThanTheirOrder(const GridPlaces_t& before, const GridPlaces_t& now, const std::vector<GridBay_s>& bays, const Cost_s& cost) {
    int changes = 0;
    // Starts with all widths of both grids, and the kept bays are taken off below. What remains is
    // the length of the bays that went and came, plus what the kept ones were stretched.
    double stretched = 0, replaced = double(cost.stretched) / 100 + widthOf(before, 0, before.size() - 1) + widthOf(now, 0, now.size() - 1);
    for (size_t i = 1; i < now.size(); ++i) {
        const double more = std::abs(widthOf(now, i - 1, i) - widthOf(before, i - 1, i));
        changes += more > SameWidth;
        stretched += more;
    }
    for (const GridBay_s& bay : bays) replaced -= widthOf(before, bay.from, bay.to) + widthOf(now, bay.newFrom, bay.newTo);
    // Bays of 3000 6000 3000 6000 become 6000 3000 6000 3000. In order four bays change by 12000
    // in all; dropping the first and adding one at the end takes two changes and 6000, so the
    // reading wins.
    return cost.changes < changes && replaced < stretched + SameWidth;
}

// "0 2*6000" that becomes "0 7000 2*6000": no new line 1, but another first bay, and one more at the end. None: that would change more.
std::optional<GridReading_s> byLabels(const GridPlaces_t& before, const GridPlaces_t& now, const std::vector<GridBay_s>& bays,
                                      int changes) {
    // The reading is in question only if it puts new lines before the first kept bay and there are
    // more lines than before.
    if (bays.empty() || bays[0].newFrom == 0 || now.size() <= before.size()) return std::nullopt;
    int others = int(now.size() - before.size());
    for (size_t i = 0; i < before.size(); ++i) {
        if (!isSameLabel(before[i], now[i])) return std::nullopt;
        others += i && std::abs(widthOf(now, i - 1, i) - widthOf(before, i - 1, i)) > SameWidth;
    }
    // In that example the order has one line more and one bay changed, which makes 2. The reading
    // has 1 change, and as the order may have one more than that, the order is taken.
    return others > changes + 1 ? std::nullopt : std::optional(InOrder(before.size()));
}

// One that stands aside of its share, if all others are at theirs. Of two it has to be close to that, or they are the headers of an
// opening.
void bringBack(std::vector<double>& places, double from, double to) {
    constexpr double farthest = 400;
    // With lines at 0 and 6000, three places have a gap of 1500 and one of them may stand 375
    // aside. Two places have a gap of 2000, and 100 is the most.
    const double gap = (to - from) / double(places.size() + 1), part = places.size() < 3 ? 0.05 : 0.25;
    std::vector<size_t> aside;
    const auto shareOf = [&](size_t k) { return from + gap * double(k + 1); };
    for (size_t k = 0; k < places.size(); ++k)
        if (std::abs(places[k] - shareOf(k)) >= 1) aside.push_back(k);
    // A single place has no others to show where it belongs, and with two or more aside the row
    // wasn't meant to be even.
    if (places.size() < 2 || aside.size() != 1) return;
    if (std::abs(places[aside[0]] - shareOf(aside[0])) > std::min(farthest, gap * part)) return;
    places[aside[0]] = shareOf(aside[0]);
}

// The outermost posts of a railing stay beside their lines, and the others divide what is between them. Empty: they aren't even.
std::vector<BayShift_c::Even_s> evenWithOutermost(const BayShift_c& lines, const std::vector<double>& places, double from, double to) {
    // `places` must be sorted for these searches. What lies within a millimetre of either line is
    // left out.
    const std::vector<double> row(std::ranges::upper_bound(places, from + 1), std::ranges::lower_bound(places, to - 1));
    if (row.size() < 3) return {};
    const double gap = (row.back() - row.front()) / double(row.size() - 1);
    if (std::max(row.front() - from, to - row.back()) > 1.5 * gap) return {};
    // Posts at 150, 2050, 3950 and 5850 between lines at 0 and 6000: the outer ones are near their
    // lines, so the shares run from 0 to 6000 and the inner posts get 2000 and 4000.
    const double first = lines.IsBetween(row.front()) ? row.front() : from, last = lines.IsBetween(row.back()) ? row.back() : to;
    std::vector<BayShift_c::Even_s> even;
    for (size_t k = 0; k < row.size(); ++k) {
        const double share = double(k) / double(row.size() - 1);
        if (std::abs(row[k] - std::lerp(row.front(), row.back(), share)) > 1) return {};
        // A post near a line is left out, since it moves with that line.
        if (lines.IsBetween(row[k])) even.push_back({row[k], std::lerp(first, last, share)});
    }
    return even;
}

// Two purlins, none on a line, and the next one beyond that as far away
bool goesOnEvenly(const std::vector<double>& all, const std::vector<double>& own, double from, double to) {
    if (own.size() != 2) return false;
    const double gap = own[1] - own[0];
    const auto isThere = [&all](double at) { return std::ranges::any_of(all, [at](double one) { return std::abs(one - at) < 2; }); };
    // Purlins at 1000 and 3000 between lines at 0 and 4000 have a gap of 2000. Both stand closer
    // than that to their lines, and one at 5000 or at -1000 shows that the row goes on.
    return std::max(own[0] - from, to - own[1]) < gap - 2 && (isThere(own[0] - gap) || isThere(own[1] + gap));
}

}  // namespace

// `places` must hold at least one line, in ascending order. The first line the part stands beside
// gets the mark and no bay does; a part beyond the grid marks the outermost line.
void NoteUse(GridPlaces_t& places, double low, double high) {
    const auto line = std::ranges::find_if(places, [&](const GridPlace_s& place) { return isBeside(place.at, low, high); });
    if (line != places.end()) {
        line->isUsed = true;
        return;
    }
    if (high < places.front().at) places.front().isUsed = true;
    if (low > places.back().at) places.back().isUsed = true;
    std::vector<size_t> under;
    for (size_t i = 1; i < places.size(); ++i)
        if (low < places[i].at - PointTolerance && high > places[i - 1].at + PointTolerance) under.push_back(i - 1);
    // With lines at 0, 6000 and 12000, a part from 1000 to 5000 marks the first bay as used, while
    // one from 1000 to 11000 marks both as crossed.
    for (const size_t i : under) (under.size() == 1 ? places[i].isBayUsed : places[i].isBayCrossed) = true;
}

std::optional<GridReading_s> ReadBays(const GridPlaces_t& before, const GridPlaces_t& now, bool areStoreys, Labels_e labels) {
    // With no lines on one side there is nothing to pair: no bays, and each old line counts as
    // gone.
    if (before.empty() || now.empty()) return GridReading_s{{}, std::vector<std::optional<size_t>>(before.size())};
    if (before.size() * now.size() > MostPairs) return std::nullopt;
    const Names_t known = knownLines(before, now);
    // If each line is known by its plane and none was added, the lines correspond one to one, and
    // there is no reading to give.
    if (known.size() == before.size() && before.size() == now.size()) return std::nullopt;
    // Planes come before labels, and labels before the place of the first line. Labels are asked
    // only if somebody typed them.
    const Names_t typed = known.empty() && labels == Labels_e::Typed ? namesThatTell(before, now) : Names_t(),
                  names = !known.empty()   ? known
                          : !typed.empty() ? typed
                                           : firstBehindNewOnes(before, now);
    Reader_c reader(before, now, areStoreys, names);
    const Cost_s cost = reader.Read();
    // Names that would lift or lower the building are given up. It repeats once at most, since
    // without typed labels `typed` stays empty.
    if (!typed.empty() && cost.changes >= Never) return ReadBays(before, now, areStoreys, Labels_e::Kept);
    GridReading_s reading{reader.Bays(), {}};
    if (names.empty()) {
        // Without names and with as many lines, the plain order stands unless the reading is
        // clearly better.
        if (before.size() == now.size() && !isBetterThanTheirOrder(before, now, reading.bays, cost)) return std::nullopt;
        if (std::optional<GridReading_s> labelled = byLabels(before, now, reading.bays, cost.changes)) return labelled;
    }
    reading.line = linesOf(before, now, reading.bays, names);
    return reading;
}

// Line i stays line i and each bay stays between the same two. For no lines both lists are empty.
GridReading_s InOrder(size_t lines) {
    GridReading_s reading;
    for (size_t i = 0; i < lines; ++i) {
        reading.line.emplace_back(i);
        if (i) reading.bays.push_back({i - 1, i, i - 1, i});
    }
    return reading;
}

// `reading.line` needs an entry for each old line. The lines get their own distances first, and
// then the bays add theirs, which may differ at the same line.
BayShift_c::BayShift_c(const GridPlaces_t& before, const GridPlaces_t& now, const GridReading_s& reading, bool isUpright)
    : isUpright(isUpright) {
    const auto way = [&](size_t i, size_t j) { return now[j].at - before[i].at; };
    for (size_t i = 0; i < before.size(); ++i)
        lines.push_back({before[i].at, reading.line[i] ? way(i, *reading.line[i]) : 0, {}, {}, {}, {Beside, Beside}, !reading.line[i]});
    for (const GridBay_s& bay : reading.bays) {
        const double by = way(bay.from, bay.newFrom);
        // A line has one distance as the start of a bay and another as the end of one. If 0, 6000,
        // 12000 become 0, 6000, 9000, 15000 and the old second bay is now the last one, the line
        // at 6000 ends its first bay by 0 and begins its second by 3000.
        lines[bay.from].beginning = by;
        lines[bay.to].ending = way(bay.to, bay.newTo);
        // A kept bay may cover several old ones; each of these gets the same pair of distances.
        // The end was set just before, so it has a value here.
        for (size_t i = bay.from; i < bay.to; ++i) lines[i].bay = {by, lines[bay.to].ending.value()};
        // Lines that vanished within a kept bay go with its beginning, in place of the 0 they got
        // above.
        for (size_t i = bay.from + 1; i < bay.to; ++i) lines[i].by = by;
    }
    noteReaches();
}

void BayShift_c::noteReaches() {
    const double part = isUpright ? 1.0 / 4 : 1.0 / 16;  // beams hang below their level; joists may lie close to each other
    // The two sides of a bay get the same reach: 375 for a bay of 6000 in plan, 400 for a storey
    // of 1600, and never above 500. The outer sides of the first and last line keep what they had.
    for (size_t i = 1; i < lines.size(); ++i)
        lines[i - 1].reach[1] = lines[i].reach[0] = std::min(Beside, (lines[i].at - lines[i - 1].at) * part);
}

// `own` needs a flag for each line, and at least one must be set. Indexes from LineNear on the
// result count just the lines that are left.
BayShift_c BayShift_c::With(const std::vector<bool>& own) const {
    BayShift_c others = *this;
    others.lines.clear();
    for (size_t i = 0; i < lines.size(); ++i) {
        Line_s* const before = others.lines.empty() ? nullptr : &others.lines.back();
        if (!own[i]) {
            // The bay before a dropped line now ends where the dropped line's bay ends. If either
            // of the two has gone, it stays as it is.
            if (before && before->bay && lines[i].bay) before->bay->high = lines[i].bay->high;
            continue;
        }
        Line_s line = lines[i];
        if (before && !own[i - 1]) {  // what reaches over several bays ends on its lines
            if (!before->isGone) before->beginning = before->by;
            if (!line.isGone) line.ending = line.by;
            // Lines at 0, 6000 and 12000 move by 0, 2000 and 1000. Without the middle one the bay
            // runs from 0 to 1000, and a place at 6000 goes 500 instead of 2000.
            if (before->bay) before->bay = {before->beginning.value_or(before->by), line.ending.value_or(line.by)};
        }
        others.lines.push_back(line);
    }
    // Another line may now be the outermost one, whose outer side noteReaches doesn't touch. The
    // inner sides are measured afresh for the wider bays.
    others.lines.front().reach[0] = others.lines.back().reach[1] = Beside;
    others.noteReaches();
    return others;
}

std::optional<size_t> BayShift_c::LineNear(double place) const {
    const Line_s* const line = lineNear(place);
    return line ? std::optional(size_t(line - lines.data())) : std::nullopt;
}

bool BayShift_c::IsNone() const {
    const auto isNone = [](const std::optional<double>& by) { return std::abs(by.value_or(0)) < SameWidth; };
    // A line moves if any of its three distances does: one that stays put itself may still begin a
    // bay that was pushed on.
    return std::ranges::all_of(lines, [&](const Line_s& line) { return isNone(line.by) && isNone(line.ending) && isNone(line.beginning); });
}

bool BayShift_c::HaveGoneTo(const std::vector<double>& levels) const {
    // The first line that moves stands for all. If 3000 goes to 3500, the answer is yes where the
    // levels hold 3500 and no longer 3000; without any moving line it is no.
    const auto first = std::ranges::find_if(lines, [](const Line_s& line) { return std::abs(line.by) > SameWidth; });
    const auto isThere = [&levels](double at) {
        return std::ranges::any_of(levels, [at](double one) { return std::abs(one - at) < SameWidth; });
    };
    return first != lines.end() && isThere(first->at + first->by) && !isThere(first->at);
}

const BayShift_c::Line_s* BayShift_c::lineNear(double place) const {
    // A height that is shared out within its storey isn't drawn to a line nearby, unless it lies
    // right on it.
    const bool isShared = IsShared(place);
    const auto isNear = [place, isShared](const Line_s& line) {
        const double out = place - line.at;
        return std::abs(out) < PointTolerance || (!isShared && (out < 0 ? -out < line.reach[0] : out < line.reach[1]));
    };
    const auto line = std::ranges::find_if(lines, isNear);
    return line == lines.end() ? nullptr : &*line;
}

double BayShift_c::Evenly(double place) const {
    // Places outside the grid move with the outermost line. This also makes sure that a line lies
    // before the place when std::prev is taken.
    if (place < lines.front().at) return lines.front().by;
    if (place > lines.back().at) return lines.back().by;
    const auto to = std::ranges::upper_bound(lines, place, {}, &Line_s::at), from = std::prev(to);
    if (to == lines.end()) return from->by;
    const Ends_s by = from->bay.value_or(Ends_s());
    // If the lines of a bay from 0 to 6000 move by 0 and 1000, a place at 1500 goes 250.
    return by.low + (by.high - by.low) * (place - from->at) / (to->at - from->at);
}

double BayShift_c::Nearest(double place) const {
    if (const Line_s* line = lineNear(place)) return line->by;
    const auto to = std::ranges::upper_bound(lines, place, {}, &Line_s::at);
    if (to == lines.begin() || to == lines.end()) return Evenly(place);
    // Positive before the middle, negative beyond it: for a bay from 0 to 6000 and a place at 2000
    // it is 2000. The limit of 2 below thus means one millimetre from the middle.
    const double nearer = to->at + std::prev(to)->at - 2 * place;
    const double unit = conversion::getenv_imperial() ? 25.4 / 16 : 1;  // that can be measured on site
    if (std::abs(nearer) < 2) return std::round(Evenly(place) / unit) * unit;
    const Ends_s by = std::prev(to)->bay.value_or(Ends_s());
    // Off the middle the place moves exactly as the nearer end of its bay, so its distance to that
    // line stays.
    return nearer > 0 ? by.low : by.high;
}

double BayShift_c::At(double place) const {
    if (const Line_s* line = lineNear(place)) return line->by;
    const double evenly = Evenly(place);
    // In plan, outside the grid and for heights that are shared out, the even distance holds; the
    // rest asks for a floor.
    if (!isUpright || !IsBetween(place) || IsShared(place)) return evenly;
    const auto above = std::ranges::upper_bound(lines, place, {}, &Line_s::at), floor = std::prev(above);
    // Doors, platforms and cranes stand as high above their floor as people need them, whatever the storey; unless that ends below them.
    const Ends_s by = floor->bay.value_or(Ends_s{floor->by, floor->by});
    // If the level at 3000 drops to 2000, a height of 1000 stays with the floor. One at 2500 would
    // end above the new level, so it goes down by 1000 with it.
    return above->at + by.high < place + by.low ? std::min(by.high, by.low) : by.low;
}

std::vector<BayShift_c::Even_s> BayShift_c::EvenAmong(std::vector<double> places) const {
    std::ranges::sort(places);
    // Places less than a millimetre apart count as one, or the gap between them would spoil the
    // row.
    places.erase(std::unique(places.begin(), places.end(), [](double a, double b) { return b - a < 1; }), places.end());
    // Kept before those near lines are taken out, since the posts beside the lines and the purlins
    // of the next bay are still needed for comparison.
    const std::vector<double> everywhere = places;
    if (!isUpright) std::erase_if(places, [this](double place) { return !IsBetween(place); });
    std::vector<Even_s> even;
    for (size_t i = 1; i < lines.size(); ++i) {
        const double from = lines[i - 1].at, to = lines[i].at;
        if (const std::vector<Even_s> row = isUpright ? std::vector<Even_s>() : evenWithOutermost(*this, everywhere, from, to);
            !row.empty()) {
            even.insert(even.end(), row.begin(), row.end());
            continue;
        }
        std::vector<double> own(std::ranges::upper_bound(places, from + 1), std::ranges::lower_bound(places, to - 1));
        if (own.size() < (isUpright ? 2 : 1)) continue;
        // The places as they were, because bringBack may move one of them; the result pairs each
        // drawn place with its even one.
        const std::vector<double> drawn = own;
        if (!isUpright) bringBack(own, from, to);
        // In plan they may begin closer to the lines, as the posts of a railing do.
        constexpr size_t fewestBlades = 4;
        constexpr double widestGap = 600;  // of a louvre, which may begin closer to its levels, too
        const bool areBlades = isUpright && own.size() >= fewestBlades && own[1] - own[0] < widestGap;
        // Three or more places in plan, or blades, are measured by their own spacing. Others have
        // to share the bay equally: rails at 1000 and 2000 in a storey of 3000 have a gap of 3000
        // / 3, and a single place in plan has to be in the middle.
        const double gap = own.size() > 2 && (!isUpright || areBlades) ? own[1] - own[0] : (to - from) / double(own.size() + 1);
        bool areEven = (isUpright && !areBlades) || own.size() < 3 ? std::abs(own[0] - from - gap) < 1
                                                                   : std::max(own[0] - from, to - own.back()) < 1.5 * gap;
        // Spacings may be off by up to 2, as each of the two places may be rounded.
        for (size_t k = 1; k < own.size(); ++k) areEven &= std::abs(own[k] - own[k - 1] - gap) < 2;
        areEven |= !isUpright && goesOnEvenly(everywhere, own, from, to);
        for (size_t k = 0; areEven && k < own.size(); ++k) even.push_back({drawn[k], own[k]});
    }
    return even;
}

void BayShift_c::ShareOut(const std::vector<double>& rails) {
    // Adds to the heights already known. From then on At spreads these over their storey instead
    // of keeping them with the floor.
    std::ranges::transform(EvenAmong(rails), std::back_inserter(evenHeights), &Even_s::at);
}

void BayShift_c::KeepInMiddle(double node) {
    // A height near a level or off the middle isn't taken, and keeps to its floor as before.
    if (IsInMiddle(node)) evenHeights.push_back(node);
}

// Counts the lines at or below the place: 0 is before the first line and Count() behind the last.
// With lines at 0, 6000 and 12000, 7000 lies in bay 2, and 6000 itself does too.
size_t BayShift_c::BayOf(double place) const { return size_t(std::ranges::upper_bound(lines, place, {}, &Line_s::at) - lines.begin()); }

double BayShift_c::WidthOf(size_t bay) const { return bay && bay < lines.size() ? lines[bay].at - lines[bay - 1].at : 0; }

bool BayShift_c::IsInMiddle(double place) const {
    if (!IsBetween(place)) return false;
    const auto above = std::ranges::upper_bound(lines, place, {}, &Line_s::at);
    // Compares twice the distance, so up to a millimetre from the middle is accepted. IsBetween
    // has made sure that a line lies on either side.
    return std::abs(above->at + std::prev(above)->at - 2 * place) < 2;
}

bool BayShift_c::IsShared(double place) const {
    return std::ranges::any_of(evenHeights, [place](double even) { return std::abs(even - place) < 1; });
}

// The outermost lines themselves are not within a bay.
bool BayShift_c::IsInBay(double place) const { return place > lines.front().at && place < lines.back().at; }

std::optional<double> BayShift_c::OfKeptBays(double low, double high) const {
    std::optional<double> way;
    for (size_t i = 1; i < lines.size(); ++i) {
        // Bays that the span merely touches at a line don't count.
        if (high < lines[i - 1].at + PointTolerance || low > lines[i].at - PointTolerance) continue;
        const std::optional<Ends_s>& bay = lines[i - 1].bay;
        // One bay that has gone, was stretched or moved by another distance than those before it
        // leaves no common answer. A span that covers no bay gets none either.
        if (!bay || std::abs(bay->high - bay->low) > SameWidth || std::abs(way.value_or(bay->low) - bay->low) > SameWidth)
            return std::nullopt;
        way = bay->low;
    }
    return way;
}

// Stricter than IsInBay: what is near enough to a line to move with it isn't between lines.
bool BayShift_c::IsBetween(double place) const { return !lineNear(place) && IsInBay(place); }

bool BayShift_c::IsOnLine(double place, double within) const {
    return std::ranges::any_of(lines, [&](const Line_s& line) { return std::abs(place - line.at) < within; });
}

std::vector<BayShift_c::Way_s> BayShift_c::LinesBetween(double low, double high) const {
    std::vector<Way_s> between;
    for (const Line_s& line : lines)
        if (!line.isGone && line.at > low - PointTolerance && line.at < high + PointTolerance) between.push_back({line.at, line.by});
    return between;
}

BayShift_c::Ends_s BayShift_c::Of(double low, double high) const {
    const Line_s *first = lineNear(low), *last = lineNear(high);
    // Both ends belong to the same line, so the part moves as a whole and keeps its length.
    if (first && first == last) return {first->by, first->by};
    Ends_s by{At(low), At(high)};
    const std::vector<Way_s> all = LinesBetween(low, high);
    const auto isOther = [&](const Way_s& line) { return !(first && line.at == first->at) && !(last && line.at == last->at); };
    const bool isOverOthers = std::ranges::any_of(all, isOther);  // then it ends on its line, else with its bay
    const auto isOfLine = [isOverOthers](const Line_s* line) { return line && isOverOthers && !line->isGone; };
    // A beam over one bay follows that bay, so its low end takes the distance where the bay
    // begins. Only if no bay begins there does it take the one that ends there, and then the
    // line's own.
    if (first) by.low = isOfLine(first) ? first->by : first->beginning ? *first->beginning : first->ending.value_or(first->by);
    if (last) by.high = isOfLine(last) ? last->by : last->ending ? *last->ending : last->beginning.value_or(last->by);
    constexpr double projection = 1000;  // of a raft, say, past the wall on the line
    const std::vector<Way_s> passed = isUpright ? std::vector<Way_s>() : all;
    // In plan a raft from 5400 to 12000, with lines at 6000 and 12000, begins 600 before its first
    // line. That end moves with the line at 6000 and keeps the projection, instead of taking its
    // share of the bay before.
    if (!first && !passed.empty() && passed.front().at - low < projection) by.low = passed.front().by;
    if (!last && !passed.empty() && high - passed.back().at < projection) by.high = passed.back().by;
    // A part that had a length and would lose it or turn round gets the default distances instead.
    if (high - low > PointTolerance && high + by.high - low - by.low < PointTolerance) return {};  // its bay has gone
    return by;
}

// For what can't be stretched: one distance for the whole, or none if it belongs to more than one
// line.
std::optional<double> BayShift_c::OfWhole(double low, double high) const {
    const Line_s *first = lineNear(low), *last = lineNear(high);
    const Line_s* on = first ? first : last;
    if (first && last && first != last) return std::nullopt;
    for (const Line_s& line : lines) {
        // Lines the span really crosses, apart from the one at its end. The first such line takes
        // it, and a second one leaves no answer.
        if (low > line.at - PointTolerance || high < line.at + PointTolerance || &line == on) continue;
        if (on) return std::nullopt;
        on = &line;
    }
    if (on && on != first && on != last) return on->by;
    const bool isLevel = high - low < PointTolerance;  // a deck belongs to the beams under it, not to the storey above
    // What has some height or width goes with the bay that begins at its line; what is flat goes
    // with the line itself.
    if (first) return isLevel ? first->by : first->beginning.value_or(first->by);
    const auto above = std::ranges::upper_bound(lines, low, {}, &Line_s::at);
    // Asked before the line at the upper end: a window from 900 to 2900 in a storey of 3000 is
    // near the level above, but stays with its floor.
    if (isUpright && above != lines.begin() && above != lines.end()) return std::prev(above)->bay.value_or(Ends_s()).low;
    if (last) return last->ending.value_or(last->by);
    // It lies between lines without touching any, so its middle decides, by floor for heights and
    // by the nearer line in plan.
    return isUpright ? At((low + high) / 2) : Nearest((low + high) / 2);
}

}  // namespace model::objects

// Things that are alike, or lie near one another, share a line.

#include "plana/making/telling/gatherer.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "corpa/records/part.h"
#include "plana/making/axis.h"
#include "plana/making/what_to_dimension.h"
#include "plana/state.h"

using geometry::Extrema_c;

namespace drawings {

namespace {

// Thins out the dimension lines by working on the `chains` member, where each chain is one line
// with its points. JoinNeighbours, LeaveOutRepeated and JoinRows each rewrite that list in place:
// they build a key or a reach for every chain, then merge or erase those that agree. Put and
// Lines_c work earlier, while parts are still being gathered, and collect points under a shared
// line before it becomes an entry of `chains`. In all of them a merged line keeps the flags of the
// chain that came first, apart from the few that are set by hand.
constexpr size_t fewestInRow = 3;

}  // namespace

// Things that lie near one another along the part share the line that tells where they are across it.
void Gatherer_c::JoinNeighbours() {
    if (!settings.prog_no) return;
    const auto fits = [](const Chain_s& c) { return c.kind == Chain_s::OfOne && c.axis == Y && !c.beyond && !c.bars; };
    const auto reach = [](const Chain_s& c) {
        // Takes the first and last x among the points. minmax needs at least one point, so a chain
        // without points must not reach this.
        const auto [first, last] = std::ranges::minmax(c.points, {}, [](const Feature_s& f) { return f.point.x; });
        return std::pair(first.point.x, last.point.x);
    };
    const auto rest = std::ranges::stable_partition(chains, fits);
    // `rest` looks into `chains` itself, so its chains are copied out before the erase below ends
    // their life there.
    std::vector<Chain_s> joined, others(rest.begin(), rest.end());
    chains.erase(rest.begin(), rest.end());
    // Sorted by where they start, so a later chain can't begin before a joined line does, and the
    // gap to the end of that line is enough to judge nearness.
    std::ranges::stable_sort(chains, {}, reach);
    for (const Chain_s& chain : chains) {
        const auto [from, to] = reach(chain);
        // The reach of a joined line is worked out anew, so it grows with each chain taken in.
        // With a distance of 100 and a length of 500, chains at 0 to 50 and 120 to 160 join (gap
        // 70, length 160), while one at 400 to 450 starts a new line (gap 240).
        const auto isNear = [&](const Chain_s& before) {
            const auto [first, last] = reach(before);
            return before.inside == chain.inside && from - last <= settings.subgroup_distance && to - first <= settings.subgroup_length;
        };
        const auto near = std::ranges::find_if(joined, isNear);
        if (near == joined.end()) {
            joined.push_back(chain);
            continue;
        }
        near->points.insert(near->points.end(), chain.points.begin(), chain.points.end());
        // The line counts as one of holes as long as all chains joined in it do.
        near->ofHoles &= chain.ofHoles;
    }
    joined.insert(joined.end(), others.begin(), others.end());
    chains = joined;
}

void Gatherer_c::Put(const Chain_s& one, const Extrema_c& box, std::vector<Layers_s>& layers) {
    const Axis_t across = one.axis == X ? Y : X;
    // Two parts share a layer if both their faces across the line agree within `same`, so a
    // thicker plate starting at the same face gets its own entry.
    const auto isBeside = [&](const Layers_s& other) {
        return other.chain.axis == one.axis && std::abs(other.from - box.min.*across) < same && std::abs(other.to - box.max.*across) < same;
    };
    if (const auto found = std::ranges::find_if(layers, isBeside); found != layers.end())
        found->chain.points.insert(found->chain.points.end(), one.points.begin(), one.points.end());
    else
        layers.push_back({box.min.*across, box.max.*across, one});
}

// Equal parts that stand alike across the main part: one of them tells it for all.
void Gatherer_c::LeaveOutRepeated() {
    constexpr size_t row = 3;
    std::map<std::string, std::vector<int>> alike;
    const auto keyOf = [](const Chain_s& chain) {
        const int part = chain.points.front().object;
        const auto isOther = [part](const Feature_s& f) { return f.object != part; };
        std::string key =
            chain.kind == Chain_s::OfOne && chain.axis == Y && !std::ranges::any_of(chain.points, isOther) && model().Get<db_part_s>(part)
                ? all().GetPositionText(part, 2)
                : "";
        // Heights are part of the key in tenths, so 12.34 becomes 123. Parts with the same mark
        // but other heights get other keys and are both told.
        if (!key.empty())
            for (const Feature_s& f : chain.points) key += ' ' + std::to_string(std::lround(f.point.y * 10));
        return key;
    };
    for (const Chain_s& chain : chains)
        if (const std::string key = keyOf(chain); !key.empty()) alike[key].push_back(chain.points.front().object);
    // The groups are complete before anything is erased, so the count holds for all. Of the
    // objects 12, 7 and 9 in one group, 7 stays, whatever their order in `chains`. An empty key
    // was not entered and so keeps its chain.
    std::erase_if(chains, [&](const Chain_s& chain) {
        const auto found = alike.find(keyOf(chain));
        return found != alike.end() && found->second.size() >= row && chain.points.front().object != std::ranges::min(found->second);
    });
}

// Equal parts in a row that doesn't run along the main part, such as the bars of a railing behind its corner, share a line.
void Gatherer_c::JoinRows() {
    const auto keyOf = [](const Chain_s& chain) {
        const int part = chain.points.front().object;
        const bool isPlain = chain.kind == Chain_s::OfOne && chain.points.size() == 1 && !chain.ofHoles && model().Get<db_part_s>(part);
        const std::string mark = isPlain ? all().GetPositionText(part, 2) : "";
        return mark.empty() ? mark : (chain.axis == X ? "x " : "y ") + mark;
    };
    std::map<std::string, std::vector<Feature_s>> rows;
    for (const Chain_s& chain : chains)
        if (const std::string key = keyOf(chain); !key.empty()) rows[key].push_back(chain.points.front());
    // Shorter rows are dropped from the map first, so that their chains are found in neither step
    // below and stay as they are.
    std::erase_if(rows, [](const auto& row) { return row.second.size() < fewestInRow; });
    std::erase_if(chains, [&](const Chain_s& chain) {
        const auto row = rows.find(keyOf(chain));
        return row != rows.end() && chain.points.front().object != row->second.front().object;
    });
    for (Chain_s& chain : chains)
        if (const auto row = rows.find(keyOf(chain)); row != rows.end()) {
            // The first part's chain now carries the points of the whole row. With more than one
            // point it no longer has a key here, and `beyond` keeps it out of JoinNeighbours.
            chain.points = row->second;
            chain.ofSteps = chain.beyond = true;
        }
}

// The first entry belongs to parts without likes. It must exist from the start, because Put copies
// its settings for every new line.
Gatherer_c::Lines_c::Lines_c(const Chain_s& ofOthers, const std::map<int, Alike_s>& alike)
    : alike(alike), lines{std::pair(Alike_s(), ofOthers)} {}

void Gatherer_c::Lines_c::Put(int object, const std::vector<Feature_s>& points, int count) {
    const auto found = alike.find(object);
    const Alike_s own = found == alike.end() ? Alike_s() : found->second;
    auto line = std::ranges::find_if(lines, [&](const auto& l) { return l.first.IsWith(own); });
    if (line == lines.end()) {
        lines.emplace_back(own, lines.front().second);
        // Growing the list may invalidate iterators, so the line is looked up again. The copy may
        // also bring points and a kind along, which are replaced below.
        line = lines.end() - 1;
        line->second.points.clear();
        line->second.alike.kind = own.kind;
    }
    Chain_s& chain = line->second;
    chain.points.insert(chain.points.end(), points.begin(), points.end());
    // An item is counted once, however many of its parts are put: a second part of the same item
    // adds its points but leaves the count alone.
    if (!own.kind || std::ranges::count(chain.alike.items, own.item)) return;
    chain.alike.items.push_back(own.item);
    chain.alike.count += count;
}

// The nearest to the part first. Of parts that stand less than a millimetre apart one tells it: nobody welds by more.
std::vector<ToTell_s::Chain_s> Gatherer_c::Lines_c::AllToWeld() const {
    std::vector<Chain_s> chains = All();
    for (Chain_s& chain : chains) {
        std::vector<Feature_s> kept;
        for (const Feature_s& f : chain.points) {
            // Compared with the points already kept, not with dropped ones: of three parts at 100,
            // 100.6 and 101.2 the second goes and the third stays, being 1.2 from the first.
            // Points of one object don't push each other out.
            const auto isBeside = [&](const Feature_s& other) {
                const double apart = std::abs(other.point.*chain.axis - f.point.*chain.axis);
                return other.object != f.object && apart > same && apart < 0.95;
            };
            if (std::ranges::none_of(kept, isBeside)) kept.push_back(f);
        }
        chain.points = kept;
    }
    return chains;
}

std::vector<ToTell_s::Chain_s> Gatherer_c::Lines_c::All() const {
    std::vector<Chain_s> chains;
    // The index wraps round, so of three lines the order is 1, 2, 0, and the line of parts without
    // likes comes last.
    for (size_t i = 1; i <= lines.size(); ++i) chains.push_back(lines[i % lines.size()].second);
    return chains;
}

}  // namespace drawings

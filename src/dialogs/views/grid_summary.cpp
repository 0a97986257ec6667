/*
 * Compares members before and after a grid change, finds those that have not simply gone with
 * their lines, and words what has happened to them. SurprisesAmong judges the corners of a member
 * against the lines of each moved grid and sorts its id into one of three sets. TakeAlike can then
 * pull out of such a set the ids whose effect equals that of known ones, and GroupsOf turns a set
 * into list lines, the smallest groups first. Effects are measured from the first corner on, so
 * both need ids that have corners before and now, as those from SurprisesAmong do.
 */
#include "dialogs/views/grid_summary.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <map>
#include <optional>
#include <ranges>
#include <tuple>
#include <utility>

#include "base/messages/message.h"
#include "base/tools/unit_settings.h"
#include "fundora/text.h"
#include "geometry/geo_box_index.h"
#include "geometry/vector_math.h"

using geometry::Dot;

namespace movedgrid {

namespace {

// --- Who follows what

enum Going_e { WithItsLine, Sharing, Along, Behind };  // the worst last

geometry::Extrema_c boxOf(const Member_s& member) {
    geometry::Extrema_c box;
    for (const Vector_c& p : member.corners) box.Add(p);
    return box;
}

// What lies on a level that has changed, and has gone with it: on this stand railings, stairs and machines.
class Floors_c {
public:
    // Keeps only flat pieces, no more than 1 high and at least 1000 long in x or y, measured as
    // they lay before the change. A piece of 3000 by 200 by 1 counts, one of 3000 by 200 by 150
    // does not.
    Floors_c(const Members_t& before, const Members_t& now) {
        constexpr double shortest = 1000;
        std::vector<geometry::Extrema_c> boxes;
        for (const auto& [id, is] : now) {
            const auto was = before.find(id);
            if (was == before.end() || was->second.corners.empty() || is.corners.empty()) continue;
            const geometry::Extrema_c box = boxOf(was->second);
            const Vector_c size = box.max - box.min;
            if (size.z > 1 || std::max(size.x, size.y) < shortest) continue;
            boxes.push_back(box);
            // Pushed together with its box, after the last continue, so that an index found in
            // IsUnder picks the way of the same piece.
            ways.push_back(is.corners[0].z - was->second.corners[0].z);
        }
        index.emplace(std::move(boxes));
    }

    // True if a flat piece near the member has gone as far as the level, to within 1. The plan is
    // the member's own, widened by 1000, but the height comes from the level, so a tall member is
    // looked for at this level only and not along its whole length.
    bool IsUnder(const Member_s& member, const Moved_s& level) const {
        constexpr double beside = 1000;
        geometry::Extrema_c place = boxOf(member);
        place.Grow(beside);
        place.min.z = level.from - Bays_s::Hanging;
        place.max.z = level.from + Bays_s::OnLevel;
        return std::ranges::any_of(index->Find(place), [&](uint32_t i) { return std::abs(ways[i] - level.Way()) < 1; });
    }

private:
    std::vector<double> ways;
    std::optional<geoBoxIndex_c> index;
};

// Judges one corner along one direction. The order of the rules matters: first the line it lay on,
// then standing still, then the lines on either side, then lines and floors close by. The lines
// must ascend by from, or upper_bound finds the wrong neighbours.
Going_e goingAt(const Bays_s& bays, const Moved_s& corner, const Member_s& member, const Floors_c& floors) {
    constexpr double exactly = 0.5, beside = 500;
    const auto goesWith = [&corner](const Moved_s& line) { return std::abs(corner.Way() - line.Way()) < 1; };
    const auto next = std::ranges::upper_bound(bays.lines, corner.from, {}, &Moved_s::from);
    const bool isLast = next == bays.lines.end(), isFirst = next == bays.lines.begin();
    const auto own = std::ranges::find_if(bays.lines, [&](const Moved_s& line) { return std::abs(line.from - corner.from) < exactly; });
    // Lying on a line that went elsewhere means Behind only if that line has gone further than
    // Least. On storeys a floor must have gone with the level, too; otherwise the equal height
    // counts as chance and the rules below decide.
    if (own != bays.lines.end() && !goesWith(*own)) {
        const bool isByChance = bays.AreStoreys() && !floors.IsUnder(member, *own);  // as a step that is as high
        if (std::abs(own->Way()) > Least && !isByChance) return Behind;
    }
    if (std::abs(corner.Way()) < Least) return WithItsLine;
    // Beyond the outermost line the one neighbour decides alone. Without any lines isFirst and
    // isLast both hold, so the function ends here at the latest and minmax below never gets an
    // empty range.
    if ((isFirst || goesWith(*std::prev(next))) && (isLast || goesWith(*next))) return WithItsLine;
    const auto isNear = [&](const Moved_s& line) {
        const double above = corner.from - line.from;
        return bays.AreStoreys() ? above > -Bays_s::Hanging && above < Bays_s::OnLevel : std::abs(above) < beside;
    };
    if (std::ranges::any_of(bays.lines, [&](const Moved_s& line) { return isNear(line) && goesWith(line); })) return WithItsLine;
    const bool standsOnFloor = bays.AreStoreys() && !isFirst && goesWith(*std::prev(next)) && floors.IsUnder(member, *std::prev(next));
    if (standsOnFloor) return WithItsLine;
    // If the lines have gone 0 and 200, a corner that has gone 100 is Sharing, and one that has
    // gone 300 is Along. The margin of 1 keeps a corner that went with an outermost way out of
    // Sharing.
    const auto [least, most] = std::ranges::minmax(bays.lines | std::views::transform(&Moved_s::Way));
    return corner.Way() > least + 1 && corner.Way() < most - 1 ? Sharing : Along;
}

// A footing belongs to the level under which it lies, however close to the next one its underside is.
bool hangsUnderItsLevel(const Bays_s& bays, const Member_s& was, const Member_s& now) {
    constexpr double deepest = 2000;
    if (!bays.AreStoreys() || was.corners.size() != 2 || geometry::Distance(was.corners[0], was.corners[1]) > deepest) return false;
    const auto [foot, head] = std::ranges::minmax(was.corners, {}, &Vector_c::z);
    const double way = now.corners[0].z - was.corners[0].z;
    // Both ends must have gone equally far in height; one that was stretched is left to the rules
    // for its corners.
    if (std::abs(now.corners[1].z - was.corners[1].z - way) > 1) return false;
    const auto isOn = [foot = foot.z](const Moved_s& line) { return std::abs(line.from - foot) < 1; };
    const auto isOver = [&, head = head.z](const Moved_s& line) {
        return std::abs(line.from - head) < Bays_s::Hanging && std::abs(line.Way() - way) < 1;
    };
    // An underside within 1 of a level rules this out, even if the head lies close to a level that
    // went the same way.
    return std::ranges::none_of(bays.lines, isOn) && std::ranges::any_of(bays.lines, isOver);
}

// The worst corner decides, which rests on the order of Going_e: one corner WithItsLine and one
// Along make Along. It reads now at each index of was, so the corner counts must agree, as
// SurprisesAmong checks beforehand.
Going_e goingOf(const Bays_s& bays, const Member_s& was, const Member_s& now, const Floors_c& floors) {
    if (hangsUnderItsLevel(bays, was, now)) return WithItsLine;
    Going_e worst = WithItsLine;
    for (size_t i = 0; i < was.corners.size(); ++i)
        worst = std::max(worst, goingAt(bays, {Dot(was.corners[i], bays.across), Dot(now.corners[i], bays.across)}, was, floors));
    return worst;
}

// --- What it looks like

enum What_e { Longer, Shorter, Taller, LessTall, Higher, Lower, AlongX, BackX, AlongY, BackY };
// textOf picks from these by the value of What_e, so the order has to stay that of the enum.
constexpr std::array texts{"grid_longer", "grid_shorter", "grid_taller", "grid_less_tall", "grid_higher",
                           "grid_lower",  "grid_along_x", "grid_back_x", "grid_along_y",   "grid_back_y"};

// by[i] is the amount for what[i]. The direction lies in What_e alone, so amounts carry no sign:
// -200.04 adds the lesser of the two with 2000. Whole numbers let equal effects meet as keys of a
// map or set.
struct Effect_s {
    std::vector<What_e> what;
    std::vector<long> by;  // whole tenths of a millimetre
    void Add(What_e more, What_e less, double amount) {
        if (std::abs(amount) <= Least) return;
        what.push_back(amount > 0 ? more : less);
        by.push_back(std::lround(std::abs(amount) * 10));
    }
};

// Of what gets another size one end may stay.
double wayOfAll(const Member_s& was, const Member_s& now, double Vector_c::*axis) {
    // Gives the smallest way that all corners share, or 0 as soon as one has stayed or gone
    // against the first: 200 and 150 give 150, 200 and 0 give 0. Both members need at least one
    // corner.
    double least = now.corners[0].*axis - was.corners[0].*axis;
    for (size_t i = 1; i < std::min(was.corners.size(), now.corners.size()); ++i) {
        const double way = now.corners[i].*axis - was.corners[i].*axis;
        if (way * least <= 0) return 0;
        if (std::abs(way) < std::abs(least)) least = way;
    }
    return least;
}

// The effects are added in a fixed order, as TakeAlike and GroupsOf compare the vectors element by
// element.
Effect_s effectOn(const Member_s& was, const Member_s& now) {
    Effect_s effect;
    const double longer = now.LongerThan(was);
    effect.Add(Longer, Shorter, longer);
    effect.Add(Taller, LessTall, now.TallerThan(was));
    effect.Add(Higher, Lower, wayOfAll(was, now, &Vector_c::z));
    if (std::abs(longer) > Least) return effect;  // girders of the next bays go along, too
    effect.Add(AlongX, BackX, wayOfAll(was, now, &Vector_c::x));
    effect.Add(AlongY, BackY, wayOfAll(was, now, &Vector_c::y));
    return effect;
}

std::string textOf(const std::vector<What_e>& what, const std::vector<long>& least, const std::vector<long>& most) {
    constexpr int length = 10;
    const auto format = [](long by) { return untFormatUnitValue(length, double(by) / 10, 1); };
    std::string text;
    for (size_t i = 0; i < what.size(); ++i) {
        // Amounts are turned back from tenths, and a range appears only where the ends differ:
        // 1500 and 2000 are formatted from 150 and 200.
        const std::string by = format(least[i]) + (least[i] == most[i] ? "" : " – " + format(most[i]));
        text += (i ? ", " : "") + tools::FormatText(msgGetText("info", texts[what[i]]).c_str(), by.c_str());
    }
    return text.empty() ? msgGetText("info", "grid_stayed") : text;
}

// The reference points into the member, which therefore has to outlive its use.
const std::string& nameOf(const Member_s& member) { return member.name.empty() ? member.profile : member.name; }

// "1 HEADER, 4 COLUMN, 12 GIRDER": all of them, the rarest first, as it is the one that may have gone wrong.
std::vector<qzListLine_s> linesOfNames(const Ids_t& parts, const Members_t& members) {
    constexpr size_t most = 6;  // in a line
    std::map<std::string, Ids_t> byName;
    for (const int id : parts) byName[nameOf(members.at(id))].push_back(id);
    // The map yields the names in order, and the stable sort keeps that order among kinds of equal
    // count.
    std::vector<std::pair<std::string, Ids_t>> kinds(byName.begin(), byName.end());
    std::ranges::stable_sort(kinds, {}, [](const auto& kind) { return kind.second.size(); });
    std::vector<qzListLine_s> lines;
    for (size_t i = 0; i < kinds.size(); ++i) {
        const auto& [name, ids] = kinds[i];
        // Eight kinds give one line of six and one of two. Index 0 opens the first line, so back()
        // never meets an empty vector.
        qzListLine_s& line = i % most ? lines.back() : lines.emplace_back();
        line.text += (i % most ? ", " : "") + std::to_string(ids.size()) + ' ' + name;
        line.objects.insert(line.objects.end(), ids.begin(), ids.end());
    }
    return lines;
}

}  // namespace

// Members that are new, have no corners or have another number of them are left out, since their
// corners can't be paired. An id ends up in one set at most.
Surprises_s SurprisesAmong(const Members_t& before, const Members_t& now, const std::vector<Bays_s>& all) {
    Surprises_s found;
    const Floors_c floors(before, now);
    for (const auto& [id, is] : now) {
        const auto member = before.find(id);
        if (member == before.end() || member->second.corners.empty() || member->second.corners.size() != is.corners.size()) continue;
        const Member_s& was = member->second;
        Going_e worst = WithItsLine;
        for (const Bays_s& one : all) {  // where several grids lie over each other, it may belong to any of them
            if (!one.HaveMoved()) continue;
            // Among grids with the same direction the kindest verdict counts, the unmoved ones
            // included; over the moved grids the harshest of these counts.
            Going_e best = Behind;
            for (const Bays_s& bays : all)
                if (geometry::Distance(bays.across, one.across) < 1e-6) best = std::min(best, goingOf(bays, was, is, floors));
            worst = std::max(worst, best);
        }
        if (worst != WithItsLine) (worst == Sharing ? found.sharing : worst == Along ? found.along : found.behind).insert(id);
    }
    return found;
}

// Alike means the same name, profile, effects and amounts to the tenth, so 200.0 and 200.1 differ.
// The ids returned are also removed from the set passed in.
std::set<int> TakeAlike(std::set<int>& from, const std::set<int>& known, const Members_t& before, const Members_t& now) {
    const auto kindOf = [&](int id) {
        Effect_s effect = effectOn(before.at(id), now.at(id));
        return std::tuple(nameOf(now.at(id)), now.at(id).profile, std::move(effect.what), std::move(effect.by));
    };
    std::set<decltype(kindOf(0))> kinds;
    for (const int id : known) kinds.insert(kindOf(id));
    std::set<int> alike;
    std::ranges::copy_if(from, std::inserter(alike, alike.end()), [&](int id) { return kinds.contains(kindOf(id)); });
    std::erase_if(from, [&alike](int id) { return alike.contains(id); });
    return alike;
}

std::vector<qzListLine_s> GroupsOf(const std::set<int>& parts, const Members_t& before, const Members_t& now, By_e by) {
    if (by == By_e::Kind) return linesOfNames({parts.begin(), parts.end()}, now);
    using Alike_t = std::map<std::vector<long>, Ids_t>;  // by how much
    // For By_e::Way the name in the key stays empty, so that parts of different names with the
    // same effects come together.
    std::map<std::pair<std::string, std::vector<What_e>>, Alike_t> kinds;
    for (const int id : parts) {
        Effect_s effect = effectOn(before.at(id), now.at(id));
        kinds[{by == By_e::Name ? nameOf(now.at(id)) : "", std::move(effect.what)}][std::move(effect.by)].push_back(id);
    }
    std::vector<qzListLine_s> groups;
    const auto add = [&](const std::string& name, const std::string& effect, Ids_t ids) {
        if (by == By_e::Name) {
            // The braces are evaluated from left to right, so the size is read before ids is moved
            // away.
            groups.push_back({std::to_string(ids.size()) + ' ' + name + ": " + effect, std::move(ids)});
            return;
        }
        // The effect is repeated in front of each line when there are more names than fit in one.
        for (qzListLine_s& line : linesOfNames(ids, now)) groups.push_back({effect + ": " + line.text, std::move(line.objects)});
    };
    constexpr size_t mostAmounts = 3, several = 3;
    for (auto& [kind, alike] : kinds) {
        const auto& [name, what] = kind;
        // Up to three different amounts get a group each if at least one of them is shared by
        // three parts. Five parts at 200 and one at 150 make two groups; one at each make a single
        // group with a range.
        const bool hasOddOnes = std::ranges::any_of(alike, [](const auto& one) { return one.second.size() >= several; });
        if (alike.size() == 1 || (alike.size() <= mostAmounts && hasOddOnes)) {
            for (auto& [amounts, ids] : alike) add(name, textOf(what, amounts, amounts), std::move(ids));
            continue;
        }
        // All the amounts under one key have as many entries as its effects, so they can be merged
        // index by index.
        std::vector<long> least = alike.begin()->first, most = least;
        Ids_t all;
        for (const auto& [amounts, ids] : alike) {
            all.insert(all.end(), ids.begin(), ids.end());
            for (size_t i = 0; i < amounts.size(); ++i) {
                least[i] = std::min(least[i], amounts[i]);
                most[i] = std::max(most[i], amounts[i]);
            }
        }
        add(name, textOf(what, least, most), std::move(all));
    }
    std::ranges::stable_sort(groups, {}, [](const qzListLine_s& group) { return group.objects.size(); });
    return groups;
}

}  // namespace movedgrid

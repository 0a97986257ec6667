// What a file brings for the first time may belong to parts that stand elsewhere here by now, or stand for one that was deleted.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/words.h"
#include "geometry/vector_math.h"
#include "voluma/measured_pairs.h"

namespace next_file {

using model::store::Db;

namespace {

// From where the file has a straight member to where it stands here, however both are cut. None: it was turned.
std::optional<Vector_c> wayOf(Line_t his, const Line_t& ours) {
    // Gives the shift only if it is the same sideways at both ends. For ours from (0, 0, 0) to
    // (5000, 0, 0) and his from (100, 300, 0) to (4900, 300, 0), the ends differ by -100 and 100
    // lengthwise. If that is beyond samePiece, the lengthwise part is put down to cuts and the way
    // is (0, -300, 0).
    if (his.size() != 2 || ours.size() != 2) return std::nullopt;
    const Vector_c x = geometry::Normalised(ours[1] - ours[0]);
    // Makes the ends correspond if the file draws the member the other way round.
    if (geometry::Dot(his[1] - his[0], x) < 0) std::swap(his[0], his[1]);
    const Vector_c first = ours[0] - his[0], last = ours[1] - his[1];
    const double along = geometry::Dot(first, x), alongAtEnd = geometry::Dot(last, x);
    const Vector_c aside = first - x * along;
    if (geometry::Distance(aside, last - x * alongAtEnd) > samePiece) return std::nullopt;
    return std::abs(along - alongAtEnd) < samePiece ? first : aside;
}

// The box of the part as if shifted by the given way. Each side gets 20 more, so two of these
// boxes still overlap with nearly 40 between the parts.
geometry::Extrema_c boxOf(int part, const Vector_c& by = {}) {  // and a little more
    constexpr double gap = 20;
    geometry::Extrema_c box, moved;
    models().GetExtrema(part, 0, box);
    moved.Add(box.min + by - Vector_c(gap, gap, gap));
    moved.Add(box.max + by + Vector_c(gap, gap, gap));
    return moved;
}

// Tries each end against each earlier end. The other end must then lie on the earlier line, and
// the length may differ by less than mostMoved: was 0 to 4000 and now 0 to 4300 gives longer =
// 300.
bool areOneButForAnEnd(const Line_t& now, const Line_t& was) {
    const Vector_c way = was[1] - was[0], x = geometry::Normalised(way);
    for (const size_t end : {0, 1})
        for (const size_t its : {0, 1}) {
            // Turned so that it runs like the earlier line whichever ends are paired; otherwise
            // longer would be far below zero for a member drawn in reverse.
            const Vector_c own = (now[1 - end] - now[end]) * (its == 0 ? 1 : -1);
            const double longer = geometry::Dot(own, x) - geometry::Length(way);
            const bool isAlong = geometry::Length(geometry::Cross(own, x)) < sameLine;
            if (geometry::Distance(now[end], was[its]) < sameLine && isAlong && std::abs(longer) < mostMoved) return true;
        }
    return false;
}

using Ways_t = std::map<int, Vector_c>;  // of what stands elsewhere here

// The new part still lies where the file has it, so it is shifted by each way before its box is
// held against the neighbour that already stands elsewhere.
std::vector<Vector_c> waysAt(int part, const Ways_t& ways) {  // each once
    std::vector<Vector_c> found;
    for (const auto& [id, way] : ways) {
        const auto isSame = [&way](const Vector_c& one) { return geometry::Distance(one, way) < samePiece; };
        if (boxOf(part, way).Overlaps(boxOf(id)) && std::ranges::none_of(found, isSame)) found.push_back(way);
    }
    return found;
}

bool standsIn(int part, int other) {  // lengthwise, and not at an end alone
    const Line_t own = endsOf(part).at, its = endsOf(other).at;
    if (own.empty() || its.empty()) return false;
    const Vector_c x = geometry::Normalised(own[1] - own[0]);
    constexpr double skew = 0.02, least = 1;
    // Compares the sine of the angle, about 1.1 degrees at most. Lines that run opposite ways pass
    // too.
    if (geometry::Length(geometry::Cross(x, geometry::Normalised(its[1] - its[0]))) > skew) return false;
    const auto [low, high] = std::minmax({geometry::Dot(own[0], x), geometry::Dot(own[1], x)});
    const auto [from, to] = std::minmax({geometry::Dot(its[0], x), geometry::Dot(its[1], x)});
    // The overlap must be at least half the shorter one: 0 to 4000 and 3000 to 5000 share 1000 of
    // 2000, which is just enough.
    if (std::min(high, to) - std::max(low, from) < std::min(high - low, to - from) / 2) return false;
    const solids::Like_s one = solids::FindLike(part), another = solids::FindLike(other);
    return one && another && solids::DepthInEachOther({one, solids::FormOfObject(part)}, {another, solids::FormOfObject(other)}) > least;
}

}  // namespace

// Moves new parts along with the earlier ones that they touch in the file, if those were left
// where they stand here. Those it can't decide on or move go to apart.
void Comparer_c::TakeAlong(Comparison_s& all) const {
    Ways_t ways;
    for (const auto& [his, earlier] : all.leftAsHere)
        if (const auto way = wayOf(his, endsOf(earlier).at); way && geometry::Length(*way) > samePiece) ways.emplace(earlier, *way);
    // The binary search needs before to be sorted. FindInOthers relies on that as well.
    const auto hasStayed = [&](int id) {
        return std::ranges::binary_search(before, id) && !ways.contains(id) && Db().Get<db_part_s>(id) && !Db().Find(id)->father;
    };
    Ids_t open = ways.empty() ? Ids_t() : parts;
    const auto goesAlong = [&](int part) {
        const std::vector<Vector_c> some = waysAt(part, ways);
        // More than one way is ambiguous, and a neighbour that has stayed holds the part where it
        // is.
        if (some.size() != 1 || std::ranges::any_of(models().ObjectsInBox(boxOf(part)), hasStayed)) return false;
        if (!models().MoveObjects({part}, some.front())) return false;
        // From now on the part passes its way on to whatever touches it, so chains are followed
        // link by link.
        ways.emplace(part, some.front());
        all.along.push_back(part);
        return true;
    };
    // Runs until a pass moves nothing. It comes to an end because each moved part leaves the open
    // ones.
    while (std::erase_if(open, goesAlong) > 0) {  // then what hangs on these
    }
    std::ranges::copy_if(open, std::back_inserter(all.apart), [&ways](int part) { return !waysAt(part, ways).empty(); });
}

// Takes a new part as one deleted earlier if its ends are among those sent and deleted, or if it
// continues a deleted line of a single piece with one end changed.
void Comparer_c::FindBroughtBack(Comparison_s& all) const {
    const auto isLonger = [this](int part) {  // or shorter: one end is where it was
        const Line_t now = deletedLines.empty() ? Line_t() : endsOf(part).uncut;
        return now.size() == 2 && std::ranges::any_of(deletedLines, [&now](const DeletedLine_s& was) {
                   return was.pieces.size() == 1 && areOneButForAnEnd(now, {was.pieces[0][0], was.pieces[0][1]});
               });
    };
    std::ranges::copy_if(parts, std::back_inserter(all.broughtBack),
                         [&](int part) { return sentAndDeleted.contains(endsIn(wordsOf(part))) || isLonger(part); });
}

// The file has another line for it than who drew the earlier one, say, or both have thought of the same member.
Ids_t Comparer_c::FindInOthers(const Ids_t& toldAnyway) const {
    // With no earlier parts nothing is looked for. The boxes only yield candidates; standsIn then
    // decides, and parts of connections and those in toldAnyway are left out.
    Ids_t found;
    std::ranges::copy_if(before.empty() ? Ids_t() : parts, std::back_inserter(found), [&](int part) {
        geometry::Extrema_c box;
        models().GetExtrema(part, 0, box);
        return std::ranges::any_of(models().ObjectsInBox(box), [&](int id) {
            return std::ranges::binary_search(before, id) && !Db().Find(id)->father && !std::ranges::count(toldAnyway, id) &&
                   standsIn(part, id);
        });
    });
    return found;
}

}  // namespace next_file

/*
 * Shares reinforcement between two parts at a joint, which is a plane through `on` with the normal
 * `across`; a positive distance along `across` means behind it, on the side of the new part.
 * ShareBars first breaks up rows that the joint crosses only partly, then divides what is left to
 * divide, gives the new ends a lap or cover, and hands the pieces to the part on their side. Both
 * pieces are marked with one GUID, and by this mark JoinDividedBars later finds those that belong
 * together.
 */
#include "corpa/objects/divided_bars.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <string>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bar_pieces.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/splices.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "geometry/vector_math.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

// Reinforcement that was divided with its part has the GUID of the one that it was once.
constexpr const char* dividedBars = "__DividedBars";

// Empty for bars that were never divided, which callers have to rule out before they compare two
// results. The bars have to exist.
std::string wholeOf(int bars) {
    const store::Value_t* stored = find(bars)->Attribute(dividedBars);
    const auto* guid = stored ? std::get_if<std::string>(stored) : nullptr;
    return guid ? *guid : std::string();
}

// Rounded up to the next 10: a diameter of 12.7 gives 635, so 640.
double usualLap(const db_rebar_s& bars) {
    constexpr double inDiameters = 50, step = 10;  // as usual in concrete of middling strength
    return std::ceil(inDiameters * BarDiameter(bars.grade, bars.size) / step) * step;
}

// The first bars run on into the second piece, beside those there.
void lap(int first, int second) {
    constexpr int lapRight = 1;  // the first ones are the longer ones
    const db_rebar_s& other = *read<db_rebar_s>(second);
    const std::vector<Vector_c>& line = other.polygons[0].points;
    // The lap can't be longer than the first leg of the second bars less the cover at their end:
    // where 600 is usual, a leg of 500 with a cover of 30 gives 470. Without a leg there is no
    // lap.
    const double length = std::min(usualLap(other), line.size() > 1 ? Distance(line[0], line[1]) - std::max(other.endOffset, 0.0) : 0);
    if (length <= 0) return;
    // A negative offset lets the bars stand out beyond their end, here over the joint.
    edit<db_rebar_s>(first, [&](db_rebar_s& one) { one.endOffset = -length; });
    if (IsMesh(other)) return;
    db_splice_s splice;
    splice.first = first;
    splice.second = second;
    splice.jointType = lapRight;
    splice.lapLength = length;
    if (const int made = Insert(splice)) db().SetAttribute(made, FirstLap, store::Value_t(length));
}

struct Row_s {
    int bars;
    bool isWhole;  // they don't reach over the joint, or not far enough for a lap
};

// A joint across a corner of the part divides only some bars of a row: the others become rows of their own.
std::vector<Row_s> rowsAt(int id, const Vector_c& on, const Vector_c& across, bool isLapped) {
    std::vector<Row_s> rows{{id, false}};
    // A copy, as the stored row gets shorter with each division below while the bars are still
    // compared as they were.
    const db_rebar_s all = *read<db_rebar_s>(id);
    Vector_c start, end;
    if (find(id)->father || all.kind != REBAR_GROUP || ShapeCount(all) != 1 || !Distribution(all, start, end)) return rows;
    const Vector_c row = SquareToBars(all.polygons[0].points, end - start);
    const std::vector<reinforcement::Bar_s> bars = MakeBars(all).longitudinal;
    const double least = isLapped ? usualLap(all) : 1;
    // Adds up the length of the bar on both sides of the joint. A leg of 1000 from -300 to 700 has
    // a share of 0.7 behind, so 700 there and 300 before. With a lap of 600 that is too little
    // before, and the bar stays whole.
    const auto isDivided = [&](const reinforcement::Bar_s& bar) {
        double before = 0, behind = 0;
        for (size_t i = 1; i < bar.points.size(); ++i) {
            const auto [low, high] = std::minmax({Dot(bar.points[i - 1] - on, across), Dot(bar.points[i] - on, across)});
            const double length = Distance(bar.points[i - 1], bar.points[i]), share = low >= 0 ? 1 : high <= 0 ? 0 : high / (high - low);
            behind += length * share;
            before += length * (1 - share);
        }
        return before > least && behind > least;
    };
    if (std::ranges::none_of(bars, isDivided) || geometry::Length(row) < 0.5) return rows;
    rows[0].isWhole = !isDivided(bars[0]);
    // Wherever a divided bar stands next to one that isn't, the row is parted midway between them.
    // If of five bars the third and fourth are divided, rows of two, two and one come out. The
    // rest after a division is the last row, so the next one has to go on there.
    for (size_t i = 1; i < bars.size(); ++i) {
        if (isDivided(bars[i - 1]) == isDivided(bars[i])) continue;
        const Vector_c between = (bars[i - 1].points[0] + bars[i].points[0]) / 2;
        const int rest = DivideStoredBars(rows.back().bars, between, {&row, 1}, Joint_e::OfSteel);
        if (rest) rows.push_back({rest, !isDivided(bars[i])});
    }
    return rows;
}

}  // namespace

void ShareBars(const Ids_t& reaching, int id, int made, const Vector_c& on, const Vector_c& across) {
    constexpr int inPlace = 1;
    const bool isLapped = read<db_part_s>(id)->castUnitType == inPlace;
    std::vector<Row_s> rows;
    for (const int bars : reaching) std::ranges::copy(rowsAt(bars, on, across, isLapped), std::back_inserter(rows));
    for (const auto& [bars, isWhole] : rows) {
        if (find(bars)->father) continue;
        // The state before the division: what has changed, and the offsets of the former ends, are
        // taken from it below.
        const db_rebar_s whole = *read<db_rebar_s>(bars);
        const bool isLine = whole.kind != REBAR_STRAND && (!IsMesh(whole) || whole.kind == REBAR_MESH_BENT);
        int crossings = 0;  // a loop would come back over the joint
        // A point in the joint itself counts as before it. A stirrup with points at -100, 200, 200
        // and -100 crosses twice and so stays whole.
        for (size_t i = 1; isLine && !whole.polygons.empty() && i < whole.polygons[0].points.size(); ++i) {
            const std::vector<Vector_c>& p = whole.polygons[0].points;
            crossings += (Dot(p[i - 1] - on, across) > 0) != (Dot(p[i] - on, across) > 0);
        }
        const bool staysWhole = isWhole || crossings > 1 || (isLapped && whole.kind == REBAR_STRAND);  // tendons run through joints
        const int second = staysWhole ? 0 : DivideStoredBars(bars, on, {&across, 1}, isLapped ? Joint_e::Lapped : Joint_e::OfConcrete);
        // Also reached when the division has yielded no second piece. The bars change their part
        // only if they all lie behind the joint; an empty list would pass that test, too, and is
        // ruled out first.
        if (!second) {  // a row may fill only the end of its line
            const auto isBehind = [&](const reinforcement::Bar_s& bar) {
                return std::ranges::all_of(bar.points, [&](const Vector_c& p) { return Dot(p - on, across) > 0; });
            };
            const std::vector<reinforcement::Bar_s> all = MakeBars(whole).longitudinal;
            if (whole.part == id && !all.empty() && std::ranges::all_of(all, isBehind)) Redirect(bars, id, made);
            continue;
        }
        // If the line of the bars has changed, the bars themselves were cut; if not, the joint
        // runs between them and has parted their row.
        const bool isAcross = read<db_rebar_s>(bars)->polygons[0].points != whole.polygons[0].points;
        constexpr int lengthOfLeg = 2;
        if (isAcross && isLine && isLapped) {
            lap(bars, second);
        } else if (isAcross && isLine) {
            // At the joint the first piece takes over the end offset of the whole, the second its
            // start offset: 30 stays 30, while -200, for bars that stood out, becomes 0. An offset
            // that gives the length of a leg is no cover.
            const auto cover = [](int type, double offset) { return type == lengthOfLeg ? 0 : std::max(offset, 0.0); };
            edit<db_rebar_s>(bars, [&](db_rebar_s& one) { one.endOffset = cover(whole.endOffsetType, whole.endOffset); });
            edit<db_rebar_s>(second, [&](db_rebar_s& one) { one.startOffset = cover(whole.startOffsetType, whole.startOffset); });
        }
        if (!isAcross && whole.kind == REBAR_GROUP) {  // their row ends at the joint, so that they follow their own piece from now on
            const Vector_c begin = whole.polygons[1].points.front(), end = whole.polygons[1].points.back(), way = end - begin;
            // Where the joint meets the line of the row, as a share of it: from 0 to 4000 with the
            // joint at 1000 it is 0.25. A row parallel to the joint has no such share and fails
            // the test below.
            const double before = Dot(on - begin, across) / Dot(way, across);
            const Vector_c joint = begin + way * before;
            if (before > 0 && before < 1) {
                edit<db_rebar_s>(bars, [&](db_rebar_s& one) {
                    one.polygons[1].points = {begin, joint};
                    // The end of the line moves, the bars don't: if it comes 3000 nearer, an
                    // offset of 3100 from it becomes 100. For the second piece the same is done at
                    // its start, and the shape of its bars moves along.
                    one.secondFromPlaneOffset -= Distance(joint, end);
                });
                edit<db_rebar_s>(second, [&](db_rebar_s& one) {
                    for (Vector_c& p : one.polygons[0].points) p += joint - begin;
                    one.polygons[1].points = {joint, end};
                    one.fromPlaneOffset -= Distance(begin, joint);
                });
            }
        }
        // The bars may run against `across`, so the first piece can be on either side; the sign of
        // the sum tells.
        double side = 0;  // of the first piece
        for (const auto& bar : MakeBars(*read<db_rebar_s>(bars)).longitudinal)
            for (const Vector_c& p : bar.points) side += Dot(p - on, across);
        for (const auto& [piece, part] : {std::pair(bars, side > 0 ? made : id), std::pair(second, side > 0 ? id : made)})
            if (whole.part != part) Redirect(piece, whole.part, part);
        // Bars divided before pass on the GUID they have been given, so that pieces of pieces
        // still have one origin.
        const std::string before = wholeOf(bars), guid = before.empty() ? find(bars)->guid.Text() : before;
        for (const int piece : {bars, second}) db().SetAttribute(piece, dividedBars, store::Value_t(guid));
    }
}

bool AreDividedFromOne(int bars, int other) { return !wholeOf(bars).empty() && wholeOf(bars) == wholeOf(other); }

// The first piece goes on as the same object with its GUID, so the result may be that piece, even
// `bars` itself.
int WholeOfDivided(int bars) {
    const std::string guid = wholeOf(bars);
    const store::Object_s* whole = guid.empty() ? nullptr : db().Find(store::Guid_s::Parse(guid));
    return whole && whole->type == DB_REBAR ? whole->id : 0;
}

void JoinDividedBars(int part, const Ids_t& ofSecond) {
    const auto meets = [](const db_rebar_s& head, const db_rebar_s& tail, size_t line) {
        return line < head.polygons.size() && line < tail.polygons.size() && !head.polygons[line].points.empty() &&
               !tail.polygons[line].points.empty() &&
               Distance(head.polygons[line].points.back(), tail.polygons[line].points.front()) < PointTolerance;
    };
    const auto leftOut = [](db_rebar_s row, bool isAtEnd) {  // how far the first or last bar lies from one that the user has left out
        const std::vector<reinforcement::Bar_s> bars = MakeBars(row).longitudinal;
        // Compares the row as it is with the same row without exclusions: if the first bar at a
        // spacing of 150 is left out, this gives 150.
        if (std::exchange(row.excludeType, 1) == 1 || bars.empty()) return 0.0;
        const std::vector<reinforcement::Bar_s> all = MakeBars(row).longitudinal;
        return isAtEnd ? Distance(bars.back().points[0], all.back().points[0]) : Distance(bars[0].points[0], all[0].points[0]);
    };
    const auto join = [&](int id, int next) {
        // Copies, as combining changes the stored bars and the former ends are needed after it.
        const db_rebar_s one = *read<db_rebar_s>(id), other = *read<db_rebar_s>(next);
        if (wholeOf(id) != wholeOf(next) || one.name != other.name || one.group != other.group ||
            one.series.prefix != other.series.prefix || one.series.start != other.series.start)
            return false;
        const bool areRows = one.kind == REBAR_GROUP && (meets(one, other, 1) || meets(other, one, 1));
        if (one.kind != REBAR_STRAND && !areRows && !meets(one, other, 0) && !meets(other, one, 0)) return false;
        if (!Model_i::Get()->CombineRebars(id, next)) return false;
        const bool isFirst = meets(one, other, 1);
        const db_rebar_s &head = isFirst ? one : other, &tail = isFirst ? other : one;
        // Takes the line from the start of one row to the end of the other, whichever comes first.
        // The gap of a left-out bar is added to the offset there.
        if (areRows)  // from end to end of the part again
            edit<db_rebar_s>(id, [&](db_rebar_s& row) {
                row.polygons = head.polygons;
                row.polygons[1].points.back() = tail.polygons[1].points.back();
                row.fromPlaneOffset = head.fromPlaneOffset + leftOut(head, false);
                row.secondFromPlaneOffset = tail.secondFromPlaneOffset + leftOut(tail, true);
            });
        return true;
    };
    for (const int other : ofSecond) {
        if (!find(other) || wholeOf(other).empty()) continue;
        // Bars of the second piece aren't joined with each other here. After a successful join the
        // search ends, as `other` has been used up.
        for (const int id : db().Referrers(part, DB_REBAR))
            if (!has(ofSecond, id) && join(id, other)) break;
    }
}

}  // namespace model::objects

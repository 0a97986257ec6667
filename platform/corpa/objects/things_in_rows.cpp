/*
 * Finds pieces across direction that stand in rows, such as joists, posts and purlins, and settles
 * how far each goes so that their spacing stays regular. findRows comes first: it enters even
 * places, purlins and their ways, and which pieces go with each other. shareOut then judges one
 * thing at a time by these, takes its ids out of loose and enters ways for its row. wayOfBeamOn
 * and wayOfRowAt read those ways for things that should follow a row. holdJoistsUnder changes them
 * where a frame stands on joists, and shareBesideFrames spreads that change to the joists beside.
 */
#include "corpa/objects/things.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <ranges>
#include <span>
#include <utility>

#include "corpa/objects/access.h"
#include "corpa/objects/locked_parts.h"

using geometry::Dot, geometry::Extrema_c;

namespace model::objects {

namespace {

const Vector_c up{0, 0, 1};

}  // namespace

// Makes the key by which even knows a piece. The position square to direction is not part of it,
// so pieces of one profile and height that are in line with each other share a key.
Things_c::Place_t Things_c::placeOf(const Reach_s& one) {
    const db_part_s* const part = read<db_part_s>(one.id);
    const auto [foot, head] = std::ranges::minmax(one.points, {}, &Vector_c::z);
    const bool isByHead = part && isPlate(*part);  // counterforts may stand on a floor that falls
    return {part ? part->profile : "", alike(isByHead ? head.z : foot.z), alike(one.low)};
}

bool Things_c::isPostOfStair(const Reach_s& one) {
    const auto isFlight = [this](const Reach_s* other) { return memberOf(*other) && stairs.IsAlongFlight(*other); };
    return memberOf(one) && memberOf(one)->IsAlong(up) && std::ranges::any_of(beside(one), isFlight);
}

// Holds for a post on a piece along a flight that is no longer loose, and for a piece along the
// flight that is beside such a post. Both have to be across direction, so this is about flights
// that run square to it.
bool Things_c::isOnStringer(const Reach_s& one) {
    const auto isStringer = [this](const Reach_s* other) {
        return !loose.contains(other->id) && isAcross(*other) && stairs.IsAlongFlight(*other);
    };
    const auto isPostThere = [&](const Reach_s* other) {
        const Member_s* const post = isAcross(*other) ? memberOf(*other) : nullptr;
        return post && post->IsAlong(up) && std::ranges::any_of(membersUnder(*other), isStringer);
    };
    return isPostThere(&one) || (isAcross(one) && stairs.IsAlongFlight(one) && std::ranges::any_of(beside(one), isPostThere));
}

// Asks on either side whether a lengthwise wall beside this one reaches past it by more than
// Narrow. On one side only, it stands at a corner; with walls going on to both sides, or to
// neither, it may still be one of a row.
bool Things_c::isWallOfCore(const Reach_s& one) {
    if (!isWall(one)) return false;
    const auto goesOn = [&](double side) {
        return std::ranges::any_of(beside(one), [&](const Reach_s* other) {
            return isWall(*other) && !isAcross(*other) && (side < 0 ? one.low - other->low : other->high - one.high) > Narrow;
        });
    };
    return goesOn(-1) != goesOn(1);
}

// Sorts loose pieces across direction into rows, enters the places that are even among each row,
// and then adds purlins, which need other tests. What is left uneven may still be kept together by
// its distances.
void Things_c::findRows() {
    struct Row_s {
        const BayShift_c* lines = nullptr;
        std::vector<double> places = {};
        std::vector<const Reach_s*> parts = {};
    };
    // Hides the member of the same name, which holds ids and is filled by shareOut. The extent in
    // the grid is part of the key, so pieces of one profile in different fields form rows of their
    // own.
    std::map<std::tuple<std::string, double, double, double>, Row_s> rows;
    for (const int id : loose) {
        const Reach_s& one = *reaches.at(id);
        const bool isBent = typeOf(id) == DB_PART && isPolybeam(*read<db_part_s>(id));  // as bicycle stands are
        if (!isAcross(one) || !(memberOf(one) || isBent || isWall(one)) || jambs.contains(id)) continue;
        if (stairs.IsStep(id) || isPostOfStair(one) || isWallOfCore(one)) continue;
        Extrema_c part;
        for (const Vector_c& p : one.points) part.Add(ofGrid(p));
        const auto& [profile, height, at] = placeOf(one);
        Row_s& row = rows[{profile, height, alike(part.min.y), alike(part.max.y)}];
        row.places.push_back(one.low);
        row.parts.push_back(&one);
        // The first piece that finds a bearer with a slope provides the lines for its whole row.
        // Rows without one are measured against shift.
        if (!row.lines) row.lines = linesOfRoof(one, false);
    }
    for (const auto& [row, beams] : rows)
        for (const auto& [at, share] : (beams.lines ? *beams.lines : shift).EvenAmong(beams.places)) {
            even.insert({std::get<0>(row), std::get<1>(row), alike(at)});
            // Remembers the place by which a piece shares its bay if that is not quite its own;
            // evenly looks it up later.
            if (share != at) asideOf.emplace(alike(at), share);
        }
    findPurlins();
    findPurlinsOnNodes();
    // Has to come after the search for purlins, since it drops pieces whose places are in even and
    // that search still adds some.
    for (auto& [row, beams] : rows) keepTogether(beams.parts);
}

// Links neighbours at equal distances within one bay, so that they can go together although they
// do not divide the bay evenly. Pieces at 1000, 2000 and 3000 are linked as 1000 with 2000 and
// 2000 with 3000, in both directions.
void Things_c::keepTogether(std::vector<const Reach_s*>& row) {
    std::erase_if(row, [this](const Reach_s* one) { return !shift.IsBetween(one->low) || even.contains(placeOf(*one)); });
    std::ranges::sort(row, {}, &Reach_s::low);
    for (size_t first = 0, next = 1; first < row.size(); first = next++) {
        const size_t bay = shift.BayOf(row[first]->low);
        while (next < row.size() && shift.BayOf(row[next]->low) == bay) ++next;
        const std::span group(row.data() + first, next - first);
        const double gap = group.size() > 1 ? group[1]->low - group[0]->low : 0;
        // Two pieces always have equal gaps, so a pair has to be close as well: in a bay of 6000 a
        // gap of 1500 will do, one of 4000 will not.
        bool areTogether = gap > Joint && (group.size() > 2 || gap < shift.WidthOf(bay) / 2 + 1);
        for (size_t i = 1; i < group.size(); ++i) areTogether &= std::abs(group[i]->low - group[i - 1]->low - gap) < 1;
        if (!areTogether || std::ranges::any_of(group, [this](const Reach_s* one) { return isSetOut(one->id); })) continue;
        for (size_t i = 1; i < group.size(); ++i) {
            goesWith[group[i]->id].push_back(group[i - 1]->id);
            goesWith[group[i - 1]->id].push_back(group[i]->id);
        }
    }
}

// Tells whether the thing around this piece has a part at an even place or along a flight. The
// answer is kept for all its parts, so even has to be complete before the first call.
bool Things_c::isSetOut(int id) {
    if (!setOut.contains(id)) {
        const Ids_t parts = thingsAmong(Ids_t{id}).front().parts;
        const bool areSetOut = std::ranges::any_of(parts, [this](int part) {
            const Reach_s& one = *reaches.at(part);
            return even.contains(placeOf(one)) || stairs.IsAlongFlight(one);
        });
        for (const int part : parts) setOut.emplace(part, areSetOut);
    }
    return setOut.at(id);
}

// Also true for no places at all, which keepDistances uses to pass over groups of two.
bool Things_c::lieOnLines(const auto& places) const {
    return std::ranges::all_of(places, [this](double at) { return !shift.LinesBetween(at - OnLine, at + OnLine).empty(); });
}

// Makes the place even and the piece loose, so that shareOut takes it into a row. Purlins found on
// lines may not have been loose before.
void Things_c::addPurlin(const Reach_s& one) {
    even.insert(placeOf(one));
    purlins.insert(one.id);
    loose.insert(one.id);
}

// Tells whether the girder goes on past one of its ends while no line is near that end. Such a
// length covers only a part of its bay, so its ends are no measure for a row.
bool Things_c::isSplicedInBay(const Reach_s& girder) {
    if (!memberOf(girder)) return false;
    const Run_s& run = runOf(girder);
    return (run.first->low < girder.low - Joint && !shift.IsOnLine(girder.low, Narrow)) ||
           (run.last->high > girder.high + Joint && !shift.IsOnLine(girder.high, Narrow));
}

// Takes the first lengthwise piece beside the purlin that is settled already and no wall. A
// sloping one will do as it is; a level one has to be a member without a splice in a bay and to
// pass a line well inside its length.
const Reach_s* Things_c::girderUnder(const Reach_s& purlin) {
    const std::vector<const Reach_s*>& there = beside(purlin);
    const auto isGirder = [&](const Reach_s* other) {
        if (isAcross(*other) || loose.contains(other->id) || isWall(*other)) return false;
        return isSloping(*other, Falling) ||
               (memberOf(*other) && !isSplicedInBay(*other) && !shift.LinesBetween(other->low + OnLine, other->high - OnLine).empty());
    };
    const auto girder = std::ranges::find_if(there, isGirder);
    return girder == there.end() ? nullptr : *girder;
}

// Gives the whole run of a rafter, so that purlins keep their distances across splices. If the
// first or last length is level or lies on other lines, the girder counts by itself.
Things_c::Run_s Things_c::lengthsOf(const Reach_s& girder) {
    const Run_s itself{&girder, &girder}, run = memberOf(girder) && isSloping(girder, Falling) ? runOf(girder) : itself;
    const auto isOfSlope = [&](const Reach_s& end) { return end.shift == girder.shift && isSloping(end, Falling); };  // no level arm
    return isOfSlope(*run.first) && isOfSlope(*run.last) ? run : itself;
}

// Finds groups of equal gaps along a girder and interpolates the ways inside each between those of
// its two ends. With ends at 0 and 6000 that go 0 and 400, a purlin at 1500 goes 100. Only groups
// with more than one gap are entered.
void Things_c::keepDistances(const Reach_s& girder, const Row_t& purlinsThere) {
    const std::vector<Row_t::value_type> row(purlinsThere.begin(), purlinsThere.end());
    const Run_s run = lengthsOf(girder);
    const double start = run.first->low, end = run.last->high;
    const auto isTaken = [&row](const BayShift_c::Way_s& line) {
        return std::ranges::any_of(row, [&line](const auto& one) { return std::abs(one.first - line.at) < OnLine; });
    };
    // On a level girder with a purlin at each line that it passes, the lines of the building set
    // the purlins out. Otherwise the girder's own lines do.
    const bool areSetOutByLines =
        !isSloping(girder, Falling) && std::ranges::all_of(shift.LinesBetween(start + OnLine, end - OnLine), isTaken);
    const BayShift_c& lines = areSetOutByLines ? shift : *girder.shift;  // whatever the girder lies on
    const BayShift_c::Ends_s by = girder.shift->Of(start, end);
    const std::vector<BayShift_c::Way_s> passed = lines.LinesBetween(start + OnLine, end - OnLine);
    const auto isOnLine = [&](double at) {
        return std::ranges::any_of(passed, [at](const BayShift_c::Way_s& line) { return std::abs(line.at - at) < OnLine; });
    };
    // A line at the end of a group comes first, then the ends of the girder if the group begins or
    // stops close to them. In between, an end goes evenly in its bay if the other one is on a
    // line, and otherwise in proportion along the girder.
    const auto wayOfEnd = [&](double at, double other) {
        if (isOnLine(at) || (areSetOutByLines && lines.IsOnLine(at, OnLine))) return lines.At(at);
        if (run.first == run.last && isSplicedInBay(girder)) return evenly(lines, at);  // as the posts of a lattice girder do
        if (at < start + Narrow) return by.low;
        if (at > end - Narrow) return by.high;
        return isOnLine(other) ? evenly(lines, at) : std::lerp(by.low, by.high, (at - start) / (end - start));
    };
    const auto gapBefore = [&row](size_t i) { return row[i].first - row[i - 1].first; };
    // A group stops at a line or where the gap changes by 1 or more, and the next begins with its
    // last purlin. Places 0, 1500, 3000 and 4200 give one group up to 3000 and a pair after it,
    // which is passed over.
    for (size_t first = 0, last = 1; last < row.size(); first = last++) {
        while (last + 1 < row.size() && !isOnLine(row[last].first) && std::abs(gapBefore(last + 1) - gapBefore(last)) < 1) ++last;
        const double from = row[first].first, to = row[last].first;
        if (lieOnLines(std::span(row).subspan(first + 1, last - first - 1) | std::views::keys)) continue;
        for (size_t i = first; i <= last && last - first > 1; ++i)
            for (const Reach_s* const one : row[i].second) {
                if (!isOnLine(one->low)) addPurlin(*one);
                ofRow[one->id] = std::lerp(wayOfEnd(from, to), wayOfEnd(to, from), (row[i].first - from) / (to - from));
            }
    }
}

// Looks for purlins in two ways: at least three of one profile between the same girders, not all
// on lines, on a roof with lines of its own; and rows along a girder, which keepDistances judges.
// The first loop only collects, since the count of pieces in line has to be complete before rows
// are compared with it.
void Things_c::findPurlins() {
    constexpr size_t fewest = 3;
    struct OnGirders_s {
        const Reach_s* first = nullptr;
        Row_t row = {};
    };
    std::map<std::tuple<std::string, double, double>, std::vector<const Reach_s*>> roofs;  // by the girders between which they lie
    std::map<std::tuple<std::string, double, double>, OnGirders_s> onGirders;              // that reach as far
    std::map<Place_t, size_t> inLine;
    for (const Reach_s& one : all) {
        const Member_s* const member = isAcross(one) ? memberOf(one) : nullptr;
        if (!member || member->IsAlong(up) || !(loose.contains(one.id) || shift.IsOnLine(one.low, OnLine))) continue;
        const Place_t place = placeOf(one);
        const std::string& profile = std::get<0>(place);
        const BayShift_c* const lines = linesOfRoof(one);
        const auto [from, to] = std::minmax({ofGrid(one.points[0]).y, ofGrid(one.points[1]).y});
        if (lines && lines->IsBetween(one.low)) roofs[{profile, alike(from), alike(to)}].push_back(&one);
        ++inLine[place];
        const Reach_s* const girder = girderUnder(one);
        if (!girder) continue;
        const Run_s run = lengthsOf(*girder);
        OnGirders_s& there = onGirders[{profile, alike(run.first->low), alike(run.last->high)}];
        there.first = girder;
        there.row[alike(one.low)].push_back(&one);
    }
    for (const auto& [place, row] : roofs)
        if (row.size() >= fewest && !lieOnLines(row | std::views::transform(&Reach_s::low)))
            std::ranges::for_each(row, [this](const Reach_s* one) { addPurlin(*one); });
    for (const auto& [reach, there] : onGirders) {  // in line with each other they go alike, whatever girder is under some
        // If four purlins are in line but only three lie on girders of this reach, the row is left
        // alone, or the fourth would part from the others.
        const auto isWhole = [&](const Row_t::value_type& line) { return inLine.at(placeOf(*line.second[0])) == line.second.size(); };
        if (std::ranges::all_of(there.row, isWhole)) keepDistances(*there.first, there.row);
    }
}

// Purlins at the nodes of a truss go with their node, and so do posts that have a node at each
// end. It runs after findPurlins, so the way of the node replaces one found by distances.
void Things_c::findPurlinsOnNodes() {
    const auto isLoose = [this](int chord) { return loose.contains(chord); };
    const auto isPostOfTruss = [&](const Reach_s& one) {
        return std::ranges::all_of(one.points, [&](const Vector_c& end) { return trusses.WayOfEnd(end, one.id, isLoose).has_value(); });
    };
    for (const Reach_s& one : all) {
        const Member_s* const member = isAcross(one) ? memberOf(one) : nullptr;
        if (!member || (member->IsAlong(up) && !isPostOfTruss(one))) continue;
        for (const Reach_s* const chord : beside(one))
            if (const auto way = loose.contains(chord->id) ? std::nullopt : trusses.WayOfNode(chord->id, one.low)) {
                addPurlin(one);
                ofRow[one.id] = *way;
                break;
            }
    }
}

// Returns the lines of the first bearer beside the piece that slopes enough, or null. With
// isOfFrame, loose bearers do not count, but a level one does if it lies on other lines than
// shift.
const BayShift_c* Things_c::linesOfRoof(const Reach_s& one, bool isOfFrame) {
    if (isWall(one)) return nullptr;  // outer walls pass lines, too
    const std::vector<const Reach_s*>& there = beside(one);
    const bool isPost = memberOf(one) && memberOf(one)->IsAlong(up);
    const double least = isPost ? Steep : Falling;  // joists of a flat roof share it, too
    const auto isBearer = [&](const Reach_s* other) {
        if (isAcross(*other) || (isOfFrame && loose.contains(other->id))) return false;
        return isSloping(*other, least) || (isOfFrame && other->shift != &shift);
    };
    const auto rafter = std::ranges::find_if(there, isBearer);
    return rafter == there.end() ? nullptr : (*rafter)->shift;
}

// Looks for the lines of a roof on which a narrow thing rests. Posts count only if their foot is
// at the frame. A settled sloping piece beside a part comes first, then a chord with a diagonal
// that meets it where the part is.
const BayShift_c* Things_c::linesOfRoof(const Thing_s& one) {
    for (const int id : one.IsNarrow() ? one.parts : Ids_t()) {
        const Reach_s& part = *reaches.at(id);
        const Member_s* const member = memberOf(part);
        if (!member || (member->IsAlong(up) && !isAtFrame(*std::ranges::min_element(part.points, {}, &Vector_c::z), id))) continue;
        const auto isRafter = [this](const Reach_s* other) { return !loose.contains(other->id) && isSloping(*other); };
        if (std::ranges::any_of(beside(part), isRafter)) return linesOfRoof(part);
        for (const Reach_s* const chord : beside(part))
            if (const BayShift_c* const lines = loose.contains(chord->id) ? nullptr : linesOfNode(*chord, part.low)) return lines;
    }
    return nullptr;
}

// Finds a settled diagonal with an end on the chord at this place, and returns its lines, as a
// level chord shows no slope itself.
const BayShift_c* Things_c::linesOfNode(const Reach_s& chord, double at) {
    for (const Reach_s* const other : isAcross(chord) || !memberOf(chord) ? std::vector<const Reach_s*>() : beside(chord)) {
        const bool isDiagonal = !loose.contains(other->id) && isSloping(*other) && memberOf(*other);
        const auto isThere = [&](const Vector_c& end) {
            return std::abs(Dot(end, direction) - at) < AtLine && memberOf(chord)->DistanceTo(end) < Joint;
        };
        if (isDiagonal && std::ranges::any_of(other->points, isThere)) return other->shift;
    }
    return nullptr;
}

// Ends more than Narrow below the top need no hold. So a post has to be held at its head only,
// while a level beam has to be held at both ends.
bool Things_c::isHeld(int id) {
    const Reach_s& one = *reaches.at(id);
    if (purlins.contains(id)) return true;
    const double top = std::ranges::max(one.points, {}, &Vector_c::z).z;
    return liesOnFrame(one) || std::ranges::all_of(one.points, [&](const Vector_c& end) {
               return end.z < top - Narrow || isAtFrame(end, id) || isAtWall(end, one);
           });
}

// Needs girders at two different places across the grid. Two lengths of one girder are in line,
// count once and so do not suffice.
bool Things_c::liesOnFrame(const Reach_s& joist) {
    std::set<double> girders;
    for (const Reach_s* const other : isLevel(joist) ? beside(joist) : std::vector<const Reach_s*>())
        if (!loose.contains(other->id) && !isAcross(*other) && isLevel(*other) && !isWall(*other))
            girders.insert(alike(ofGrid(other->points[0]).y));
    return girders.size() > 1;
}

bool Things_c::isOnJoist(const Reach_s& post) {
    if (!isAcross(post) || !memberOf(post) || !memberOf(post)->IsAlong(up)) return false;
    return std::ranges::any_of(beside(post), [&](const Reach_s* other) {
        return isAcross(*other) && std::abs(other->low - post.low) < OnLine && even.contains(placeOf(*other)) && liesOnFrame(*other);
    });
}

// The beam has to meet the wall away from the wall's ends by more than AtLine; at a corner the
// wall does not count as its support.
bool Things_c::isAtWall(const Vector_c& end, const Reach_s& beam) {
    if (!memberOf(beam) || memberOf(beam)->IsAlong(up)) return false;
    return std::ranges::any_of(MembersAt(end, reaches, beam.id, AtLine), [&](const Member_s& other) {
        return !other.IsAcross() && isWall(*other.reach) && beam.low > other.reach->low + AtLine && beam.low < other.reach->high - AtLine;
    });
}

// An edge will do if it is on a line or over a beam of the row: at 3095 it is on a beam with its
// axis at 3000 and a half depth of 100.
bool Things_c::endsOnRow(const Reach_s& plate, double edge, const std::unordered_set<int>& row) {
    return !linesOf(edge, edge).empty() || std::ranges::any_of(beside(plate), [&](const Reach_s* other) {
        const Member_s* const beam = row.contains(other->id) ? memberOf(*other) : nullptr;
        return beam && std::abs(Dot(beam->axes.frame.start, direction) - edge) < beam->HalfDepth(direction) + Joint;
    });
}

// Uses the place noted by findRows, if there is one, so that a piece slightly off its even place
// still gets the way of that place.
double Things_c::evenly(const BayShift_c& lines, double at) {
    const auto aside = asideOf.find(alike(at));
    return lines.Evenly(aside == asideOf.end() ? at : aside->second);
}

// Each end may be held by itself or by the end of the run to which the piece belongs, so that
// lengths spliced between supports count as held, too.
bool Things_c::isHeldAtEnds(const Reach_s& one) {
    const auto placeOf = [this](const Vector_c& p) { return Dot(p, direction); };
    const auto isHeldAt = [&](const Reach_s& length, bool isHigh) {
        const Vector_c& end = isHigh ? std::ranges::max(length.points, {}, placeOf) : std::ranges::min(length.points, {}, placeOf);
        return !linesOf(placeOf(end), placeOf(end)).empty() || isAtFrame(end, length.id);
    };
    return (isHeldAt(one, false) || isHeldAt(*runOf(one).first, false)) && (isHeldAt(one, true) || isHeldAt(*runOf(one).last, true));
}

// Decides whether a thing can be divided up, with its row going evenly in the bays and the pieces
// between stretched. If so, it enters ways and rows and returns true; if not, the row is loose
// again and the thing has to be moved in another manner.
bool Things_c::shareOut(const Thing_s& thing) {
    Ids_t row, others, footings;
    for (const int id : thing.parts) {
        const Reach_s& one = *reaches.at(id);
        const bool isOfRow = isAcross(one) && !isOfWindow(id) && even.contains(placeOf(one));
        (footingOf.contains(id) ? footings : isOfRow ? row : others).push_back(id);
    }
    const bool isAtOpening = std::ranges::any_of(others, isOpening);  // of which a single beam may be the header
    const auto isHeldHere = [&](int id) { return isHeld(id) || isOnJoist(*reaches.at(id)); };
    // A beam in the middle of a bay beside an opening is likely its header, so being held does not
    // make it one of a row there.
    const bool areHeld =
        std::ranges::all_of(row, [&](int id) { return isHeldHere(id) && !(isAtOpening && shift.IsInMiddle(reaches.at(id)->low)); });
    for (const int id : row) loose.erase(id);
    const std::unordered_set<int> inRow(row.begin(), row.end());
    const auto isBetween = [&](int id) {
        const Reach_s& one = *reaches.at(id);
        if (typeOf(id) == DB_PART && isPlate(*read<db_part_s>(id)))
            return endsOnRow(one, one.low, inRow) && endsOnRow(one, one.high, inRow);
        return memberOf(one) && !isAcross(one) && isHeldAtEnds(one);
    };
    const bool isFrameOfItsOwn = thing.lines.empty() && !others.empty();  // as of a door
    // A thing that reaches two lines is divided without further tests, and so is one made of row
    // pieces alone. With fewer lines its row has to be held, or the other parts have to end at
    // lines, at the frame or on the row, and then some line has to be among them.
    if (row.empty() || (thing.lines.size() < 2 && !areHeld && (isFrameOfItsOwn || !std::ranges::all_of(others, isBetween)))) {
        loose.insert(row.begin(), row.end());
        return false;
    }
    for (const int id : row) {
        const double at = reaches.at(id)->low;
        const BayShift_c* const roof = linesOfRoof(*reaches.at(id), purlins.contains(id));
        const BayShift_c& lines = roof ? *roof : shift;
        const auto own = ofRow.find(id);
        // A way found from purlins or nodes comes first. Otherwise a piece in a bay goes evenly,
        // and one that is not between lines as the lines do.
        ways[id] = own != ofRow.end() ? own->second : lines.IsBetween(at) ? evenly(lines, at) : lines.At(at);
        rows.insert(id);
    }
    // Footings come after the row, since they copy the way of their post. Those whose post has
    // none stay loose.
    for (const int id : footings)
        if (const auto post = ways.find(footingOf.at(id)); post != ways.end()) {
            ways[id] = post->second;
            loose.erase(id);
        }
    const auto runsToPost = [&](int id) {  // from one that divides the bay, as the rail over a door does
        const Reach_s& one = *reaches.at(id);
        if (isAcross(one) || !isLevel(one) || isWall(one)) return false;
        const Reach_s *const low = postAt(one, one.low), *const high = postAt(one, one.high);
        return low && high && (inRow.contains(low->id) || inRow.contains(high->id));
    };
    // What neither spans between supports nor runs to a post of the row stays loose and is not
    // stretched.
    std::erase_if(others, [&](int id) { return !isBetween(id) && !runsToPost(id); });
    for (const int id : others) loose.erase(id);
    between.insert(others.begin(), others.end());
    return true;
}

// Finds the way of a beam of a row that lies over the head of a post, so that the post can stay
// under it. The beam has to be level, at the same place along direction, and to reach over the
// head in the grid.
std::optional<double> Things_c::wayOfBeamOn(const Thing_s& post) {
    for (const int id : post.IsNarrow() ? post.parts : Ids_t()) {
        const Reach_s& one = *reaches.at(id);
        if (!isAcross(one) || !memberOf(one) || !memberOf(one)->IsAlong(up)) continue;
        const Vector_c& head = std::ranges::max(one.points, {}, &Vector_c::z);
        const auto isOver = [&](const Reach_s* other) {
            if (!rows.contains(other->id) || !isLevel(*other) || std::abs(other->low - one.low) > OnLine) return false;
            const auto [from, to] = std::minmax({ofGrid(other->points[0]).y, ofGrid(other->points[1]).y});
            const double at = ofGrid(head).y;
            return other->points[0].z > head.z - Joint && at > from - OnLine && at < to + OnLine;
        };
        std::vector<const Reach_s*> above = beside(one);
        for (const Reach_s* const girder : beside(one))  // on which it lies
            if (!isAcross(*girder) && memberOf(*girder) && girder->low < one.low && girder->high > one.low)
                std::ranges::copy(std::vector(beside(*girder)), std::back_inserter(above));
        if (const auto beam = std::ranges::find_if(above, isOver); beam != above.end()) return ways.at((*beam)->id);
    }
    return std::nullopt;
}

// Finds the way of the nearest row piece for a thing that is not in a row itself. Posts nearby are
// asked only if no neighbour gave an answer.
std::optional<double> Things_c::wayOfRowAt(const Thing_s& thing) {
    std::map<double, double> found;  // by distance
    std::set<double> under;          // ways of those that it passes, as a truss under purlins does
    const bool isCore = std::ranges::any_of(thing.parts, [this](int id) { return isWall(*reaches.at(id)); });  // beams end there
    const bool isKept = shift.OfKeptBays(thing.low, thing.high).has_value();  // then only purlins may share out more than that bay
    const auto note = [&](const Reach_s& one) {
        if (!rows.contains(one.id) || (isCore && memberOf(one) && !memberOf(one)->IsAlong(up))) return;
        if (isKept && !purlins.contains(one.id)) return;
        // Negative for pieces inside the thing: with one from 2000 to 4000, a beam at 4500 is 500
        // away and one at 3000 gives -1000. The latter counts as distance 0 and is noted as
        // passed.
        const double away = std::max(thing.low - one.low, one.low - thing.high);
        found.emplace(std::max(away, 0.0), ways.at(one.id));
        if (away < -Joint) under.insert(alike(ways.at(one.id)));
    };
    const auto passesUnder = [this](const Reach_s& one, const Reach_s& other) {  // as a stringer does under the beams round its opening
        constexpr double flattest = 0.3;
        const Member_s* const member = memberOf(one);
        const auto isAway = [&](const Vector_c& end) { return std::abs(Dot(end, direction) - other.low) > AtLine; };
        return member && !isAcross(one) && std::abs(member->axes.frame.x.z) > flattest && std::ranges::all_of(one.points, isAway);
    };
    for (const int id : thing.parts)
        for (const Reach_s* const other : beside(*reaches.at(id))) {
            if (passesUnder(*reaches.at(id), *other)) continue;
            note(*other);
            // Pieces between rows have no single way, so what is beside them is asked instead, and
            // the lines that they touch unless the bay is kept.
            if (!between.contains(other->id)) continue;
            for (const Reach_s* const end : beside(*other)) note(*end);
            for (const auto& [line, at] : isKept ? std::map<size_t, double>() : linesOf(other->low, other->high))
                found.emplace(std::max({thing.low - at, at - thing.high, 0.0}), shift.Nearest(at));
        }
    for (const int id : thing.parts)
        for (const Reach_s* const post : found.empty() ? postsNear(*reaches.at(id)) : std::vector<const Reach_s*>()) note(*post);
    // Passing pieces that go differently gives no answer, as one way could not suit them all. Of
    // equal distances the first that was noted counts, because emplace keeps it.
    return found.empty() || under.size() > 1 ? std::nullopt : std::optional(found.begin()->second);
}

// Makes joists go with the posts of a frame that stands on them. With fewer than two joists it
// returns false and changes nothing. The posts need their ways before the call, as at throws
// without them.
bool Things_c::holdJoistsUnder(const Thing_s& frame) {
    std::unordered_map<int, double> wayOfJoist;
    Ids_t joists;
    const auto add = [&](const Reach_s& joist, double way) {
        if (rows.contains(joist.id) && isLevel(joist) && !IsLocked(joist.id) && wayOfJoist.emplace(joist.id, way).second)
            joists.push_back(joist.id);
    };
    for (const int id : frame.IsNarrow() ? Ids_t() : frame.parts) {
        const Member_s* const post = isAcross(*reaches.at(id)) ? memberOf(*reaches.at(id)) : nullptr;
        for (const Reach_s* const under : post && post->IsAlong(up) ? membersUnder(*post->reach) : std::vector<const Reach_s*>())
            add(*under, ways.at(id));
    }
    if (joists.size() < 2) return false;
    // The list grows while it is walked, so that joists in line are followed from length to
    // length; hence the index, which stays valid when the vector moves.
    for (size_t i = 0; i < joists.size(); ++i)
        for (const Reach_s* const next : beside(*reaches.at(joists[i])))
            if (std::abs(next->low - reaches.at(joists[i])->low) < PointTolerance) add(*next, wayOfJoist.at(joists[i]));
    for (const auto& [id, way] : wayOfJoist) {
        const auto& [profile, height, at] = placeOf(*reaches.at(id));
        // Notes how far the joist leaves its former way: 150 instead of 100 is kept as 50, and
        // shareBesideFrames starts from that.
        underFrames[{profile, height}][at] = way - std::exchange(ways.at(id), way);
    }
    return true;
}

// Spreads what holdJoistsUnder changed over the other joists of the same profile and height, so
// that gaps beside a frame change gradually. It has to follow once all frames are done, since it
// adds to the ways and a second run would add again.
void Things_c::shareBesideFrames() {
    constexpr double everywhere = Extrema_c::big;
    const std::vector<BayShift_c::Way_s> lines = shift.LinesBetween(-everywhere, everywhere);
    for (const int id : rows) {
        const Reach_s& one = *reaches.at(id);
        const auto& [profile, height, at] = placeOf(one);
        const auto row = isLevel(one) && shift.IsBetween(one.low) ? underFrames.find({profile, height}) : underFrames.end();
        if (row == underFrames.end() || row->second.contains(at)) continue;
        std::map<double, double> aside = row->second;  // how far these have gone from where they would be even. Lines stay
        for (const BayShift_c::Way_s& line : lines) aside.emplace(line.at, 0);
        const auto next = aside.upper_bound(at);
        if (next == aside.begin() || next == aside.end()) continue;
        const auto& [from, low] = *std::prev(next);
        const auto& [to, high] = *next;
        // Between a line at 0, which adds nothing, and a joist at 3000 that went 60 aside, a joist
        // at 1500 goes 30 further.
        ways.at(id) += std::lerp(low, high, (at - from) / (to - from));
    }
}

}  // namespace model::objects

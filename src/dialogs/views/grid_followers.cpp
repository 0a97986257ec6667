/*
 * Compares the model before and after a change of grid lines, and tells the user which parts and
 * loads have followed, changed size or come out of place. A snapshot of lines, members, loads and
 * openings is taken when a watch begins, so it must begin before the change; the function it
 * returns reads the model again and builds the text. Members are first sorted by whether they kept
 * their size, and the ends of resized ones and rows of equal ones add spans to the bays. The
 * checks of distances then read these bays, so the spans have to be there first. What they find
 * goes into one text and into a list with sections, where a part stands once.
 */
#include "dialogs/views/grid_followers.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <map>
#include <memory>
#include <ranges>
#include <set>
#include <utility>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message.h"
#include "base/messages/message_log.h"
#include "base/messages/message_status.h"
#include "base/messages/report_display.h"
#include "corpa/members/railings.h"
#include "corpa/model/model.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/loaded_points.h"
#include "corpa/objects/place.h"
#include "corpa/records/crud.h"
#include "corpa/records/grid.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dialogs/framework/model_values.h"
#include "dialogs/views/grid_summary.h"
#include "dialogs/views/moved_lines.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "geometry/geo_box_index.h"
#include "geometry/vector_math.h"
#include "model/operations/load_names.h"
#include "view/selection/object_kinds.h"
#include "view/selection/operation_lists.h"

using geometry::Distance, geometry::Dot, model::objects::BoxOf;
using namespace movedgrid;

namespace {

// Show() opens the list under this name and diaCloseGridChanges() closes it by the same one, so
// both have to use this constant.
constexpr char listDialog[] = "grid_changes";

// The sine of the angle between the bar and the ground: 0 when level, 1 when plumb. A bar that
// goes 4 m sideways and 3 m up has 3/5 = 0.6. The bar needs two corners; callers check that first.
double steepnessOf(const Member_s& bar) { return std::abs(geometry::Normalised(bar.corners[1] - bar.corners[0]).z); }
// As angles: below 0.01 is within about 0.6 degrees of level, above 0.99 within about 8 degrees of
// plumb. What lies between is treated as a brace.
constexpr double level = 0.01, upright = 0.99;  // so steep

// Low and high are heights of its box and tell in which storey it is; the outline is kept as a
// member so that IsDistorted() can compare its shape with the former one.
struct Opening_s {
    int cast = 0;  // out of which it is cut
    double low = 0, high = 0;
    Member_s outline = {};
};
using Openings_t = std::map<int, Opening_s>;

Openings_t openingsNow() {  // without those of connections
    Openings_t openings;
    auto* const model = model::Model_i::Get();
    for (const int id : productmodel::Structural().ObjectIds(DB_ANTIMATERIAL)) {
        const auto* const cut = model::store::Db().Get<db_part_s>(id);
        // What has another object as its father was made with that one, and is told with it if at
        // all.
        if (!cut || model->GetFather(id) != id) continue;
        const geometry::Extrema_c box = BoxOf(id);
        // An empty box has no heights, and withOpeningsParted() could not assign it to a storey.
        if (box.IsEmpty()) continue;
        // The assignment leaves the outline empty for the loop below to fill. The reference stays
        // valid, as a std::map does not move its entries.
        Opening_s& opening = openings[id] = {cut->part, box.min.z, box.max.z};
        for (const db_corner_s& corner : cut->contour) opening.outline.corners.push_back(corner.p);
    }
    return openings;
}

// A mere shift moves all corners by the same way. So the ways of the second and the last corner
// are held against that of the first: if one end rises by 100 and the other stays, they differ by
// 100 and it has turned. Needs as many corners in `now` as in `was`.
bool hasTurned(const Member_s& was, const Member_s& now) {  // with the ramp on which it stands or lies
    constexpr double farther = 0.5;
    const auto by = [&](size_t i) { return now.corners[i] - was.corners[i]; };
    return was.corners.size() > 1 && (Distance(by(0), by(1)) > farther || Distance(by(0), by(was.corners.size() - 1)) > farther);
}

// Where several grids lie over each other, it may belong to any of them. What is far from all of them stays.
bool keepsItsDistance(const std::vector<Bays_s>& all, const Member_s& was, const Member_s& now) {
    // The way of its first corner says nothing about the rest once it has turned, so such a member
    // is not judged here.
    if (hasTurned(was, now)) return true;
    const auto keepsItAlong = [&](const Bays_s& one) {
        if (one.AreStoreys() && !one.HaveMoved()) return true;  // in other bays purlins rise with their rafters
        // Only the part of its way that is square to the lines counts; what it moves along them
        // does not change its distance from them.
        const double way = Dot(now.corners[0] - was.corners[0], one.across);
        // The strip which the member took up before, measured in the direction across the lines.
        const auto [low, high] =
            std::ranges::minmax(was.corners | std::views::transform([&](const Vector_c& p) { return Dot(p, one.across); }));
        if (std::abs(way) < Least && one.HoldAside(low, high)) return true;
        // Bays of another grid with the same direction count as well, unless the member is far
        // from them.
        const auto isNear = [&](const Bays_s& bays) { return Distance(bays.across, one.across) < 1e-6 && !bays.IsFar(low, high); };
        const auto keepsIt = [&](const Bays_s& bays) { return isNear(bays) && bays.Keep(low, high, way); };
        // With no bays near, nothing has to be kept. Otherwise it is enough that one of the
        // parallel grids explains the way, since the member may belong to that one.
        return std::ranges::none_of(all, isNear) || std::ranges::any_of(all, keepsIt);
    };
    // The cosine is 1 for parallel lines and 0 for square ones, and neither is askew. Grids turned
    // by 30 degrees to each other have 0.87 and are.
    const auto isAskew = [](const Bays_s& one, const Bays_s& other) {
        const double turn = std::abs(Dot(one.across, other.across));
        return turn > 1e-6 && turn < 1 - 1e-6;
    };
    // Tries each grid as the member's own: it must then keep its distance in that one and in those
    // parallel or square to it, such as the storeys, while grids askew to it are left out.
    return all.empty() || std::ranges::any_of(all, [&](const Bays_s& own) {  // among grids askew to each other, it belongs to one
               return std::ranges::all_of(all, [&](const Bays_s& one) { return isAskew(own, one) || keepsItAlong(one); });
           });
}

// --- What the user reads

class Names_c {
public:
    // Gathers the parts for one message, whose key this is. The pointer is kept and not the text,
    // so it has to outlive the object, as a literal does.
    explicit Names_c(const char* message) : message(message) {}

    const char* Message() const { return message; }
    const std::set<int>& Parts() const { return named; }
    bool Has(int id) const { return named.contains(id); }
    // A part that is added again is ignored, so checks may overlap. At the eighth name the short
    // form is frozen with its dots; Text() uses it only from the ninth on, so exactly eight are
    // shown without dots.
    void Add(int id, const Member_s& member) {
        if (!named.insert(id).second) return;
        all += (all.empty() ? "" : ", ") + member.name + ' ' + std::to_string(id);
        if (++count == most) first = all + ", …";
    }
    // Ends with a blank, so that texts can be put one after the other; textOf() trims the last
    // one. With more than eight names each call writes to the log, so ask once for each object.
    std::string Text() const {  // the log has them all
        if (!count) return "";
        if (count > most) logText(logOfCommands, textWith(all) + '\n');
        return textWith(count > most ? first : all) + ' ';
    }

private:
    // The text of the message is a format that takes the names as its one string.
    std::string textWith(const std::string& names) const { return tools::FormatText(msgGetText("info", message).c_str(), names.c_str()); }

    static constexpr int most = 8;
    const char* message;
    std::set<int> named;
    int count = 0;
    std::string all, first;
};

// What the warnings have named comes first. Then each part stands in the first section that has it: the worst comes first.
class List_c {
public:
    // Keeps references to both maps, which must live as long as the list, but copies the warnings,
    // so that its own sections can follow them.
    List_c(const Members_t& before, const Members_t& now, const std::vector<qzListLine_s>& warnings)
        : before(before), now(now), lines(warnings) {}

    // Answers the first groups for the line at the bottom.
    std::string Add(const char* message, std::set<int> parts, By_e by = By_e::Name) {
        return Add(message, std::move(parts), by, before, now);
    }
    // The sentence comes from Names_c::Text() here, so the one made for the groups is dropped.
    void Add(const Names_c& names) { Add(names.Message(), names.Parts()); }
    // Loads are held against their own maps, not those of the members. One that exists on one side
    // only, or whose corners are the same, is left out; the others count as resized if
    // LongerThan() differs by more than Least either way, else as moved.
    std::string AddLoads(const Members_t& were, const Members_t& are) {
        std::set<int> resized, moved;
        for (const auto& [id, load] : are)
            if (const auto was = were.find(id); was != were.end() && was->second.corners != load.corners)
                (std::abs(load.LongerThan(was->second)) > Least ? resized : moved).insert(id);
        // The resized ones alone go into the text for the user; those that only moved are found in
        // the list.
        const std::string text = Add("grid_resized_loads", std::move(resized), By_e::Name, were, are);
        Add("grid_moved_loads", std::move(moved), By_e::Name, were, are);
        return text;
    }
    void Show() const { qzShowObjectsInListDialog(listDialog, "albl_Grid_has_changed", lines); }

private:
    // Makes a section out of what no former section has: a heading with all its parts, then an
    // indented line for each group. With nothing left it adds no heading and answers an empty
    // text.
    std::string Add(const char* message, std::set<int> parts, By_e by, const Members_t& before, const Members_t& now) {
        // The order of the tests matters: insert() comes last, so an id that is missing in one of
        // the maps is not marked as listed. The later code may look up the rest in both maps.
        std::erase_if(parts, [&](int id) { return !before.contains(id) || !now.contains(id) || !listed.insert(id).second; });
        if (parts.empty()) return "";
        const std::string text = msgGetText("info", message);
        // The heading is the message without its place for names: "Bent: %s" becomes "Bent:". If
        // the message has no ": %s", rfind() finds nothing and the whole text is taken.
        lines.push_back({text.substr(0, text.rfind(": %s")) + ':', {parts.begin(), parts.end()}});
        constexpr size_t most = 4;
        std::string first;
        const std::vector<qzListLine_s> groups = GroupsOf(parts, before, now, by);
        for (size_t i = 0; i < groups.size(); ++i) {
            lines.push_back({"    " + groups[i].text, groups[i].objects});
            // Four groups are spelled out and the fifth becomes dots, whatever it holds. So six
            // groups give four texts and "…", while the list has all six.
            if (i <= most) first += (i ? "; " : "") + (i < most ? groups[i].text : "…");
        }
        return tools::FormatText(text.c_str(), first.c_str()) + ' ';
    }

    const Members_t &before, &now;
    // Shared by the sections, which makes the order of the calls to Add() decide where a part is
    // shown.
    std::set<int> listed;
    std::vector<qzListLine_s> lines;
};

// A member that exists on both sides. The pointers lead into the maps of the snapshot and of the
// present members, so these must stay unchanged while followers are in use.
struct Follower_s {
    int id = 0;
    const Member_s *was = nullptr, *now = nullptr;
};
using Followers_t = std::vector<Follower_s>;

// Its place is measured across the lines at its first corner, before and after the change.
struct Thing_s {
    Moved_s place;
    int id;
};

// How much the ramp rises on which a post stands square, or a plate lies. Of what is plumb or level, 0
double slopeUnder(const Member_s& member, const Vector_c& across) {
    // As a tangent, about 18 degrees. What leans farther is not taken to stand or lie on a ramp,
    // and gets 0.
    constexpr double steepest = 0.32;
    const std::vector<Vector_c>& p = member.corners;
    // The direction that would be upwards for the ramp: the axis of a bar, or the normal of a
    // plate by its first three corners. With fewer than two corners it is zero, the comparison
    // below fails, and nothing is divided by zero.
    const Vector_c up = p.size() == 2 ? p[1] - p[0] : p.size() > 2 ? geometry::Cross(p[1] - p[0], p[2] - p[0]) : Vector_c();
    // The upward direction (-0.1, 0, 1) with x across gives 0.1: the ramp rises by 100 in 1000.
    // The sign of `up` has no effect, as it cancels out in the quotient.
    return std::abs(Dot(up, across)) < steepest * std::abs(up.z) ? -Dot(up, across) / up.z : 0;
}

// Equal ones, in their order.
std::vector<std::vector<Thing_s>> rowsAcross(const Bays_s& bays, const Followers_t& members) {
    // The key holds the profile and the corners as they would be at place 0, so that equal things
    // which differ only in their place across the lines come into one row.
    std::map<std::pair<std::string, std::vector<long>>, std::vector<Thing_s>> rows;  // by their shape, and their place across
    for (const auto& [id, was, now] : members) {
        const double at = Dot(was->corners[0], bays.across);
        std::vector<long> shape;
        for (const Vector_c& p : was->corners) {
            // Takes away the place across, and the height which the ramp has gained there. Posts
            // at 1000 and 2000 on a ramp of 0.1, with their feet at 100 and 200, both get the
            // height 0 and so share a row.
            const Vector_c own = p - bays.across * at - Vector_c{0, 0, at * slopeUnder(*was, bays.across)};
            for (const double c : {own.x, own.y, own.z}) shape.push_back(std::lround(c));
        }
        rows[{was->profile, std::move(shape)}].push_back({{at, Dot(now->corners[0], bays.across)}, id});
    }
    std::vector<std::vector<Thing_s>> all;
    for (auto& [shape, row] : rows) {
        // Sorted by the former place, since callers compare neighbours as they were before the
        // change.
        std::ranges::sort(row, {}, [](const Thing_s& one) { return one.place.from; });
        all.push_back(std::move(row));
    }
    return all;
}

// Posts of a railing divide evenly what is between the outermost ones, which stay beside their lines.
void addSpansOfRows(Bays_s& bays, const Followers_t& members) {
    if (bays.AreStoreys() || !bays.HaveMoved()) return;
    // Finds the first line beyond the thing, which stands for its bay. With lines at 0, 6000 and
    // 12000, posts at 1000 and 5000 both get 6000; one exactly at 6000 gets 12000. The lines have
    // to be in the order of their former places.
    const auto bayOf = [&bays](const Thing_s& one) { return std::ranges::upper_bound(bays.lines, one.place.from, {}, &Moved_s::from); };
    const auto staysBesideLine = [&bays](const Thing_s& one) { return bays.Keep(one.place.from, one.place.from, one.place.Way()); };
    for (const std::vector<Thing_s>& row : rowsAcross(bays, members))
        for (size_t first = 0, next = 1; first < row.size(); first = next++) {
            while (next < row.size() && bayOf(row[next]) == bayOf(row[first])) ++next;
            // Two alone have nothing between them to divide. If an outermost one has not gone with
            // its line, the row gets no span and its posts are judged by the lines alone.
            if (next - first > 2 && staysBesideLine(row[first]) && staysBesideLine(row[next - 1]))
                bays.AddSpan(row[first].place, row[next - 1].place);
        }
}

// Equal things that took up to half of their bay.
std::set<int> drawnApart(const std::vector<Bays_s>& all, const Followers_t& members) {
    // Looks at neighbours of a row in bays that have moved. Both are reported when the bays find
    // that they have parted more than they should, though each may have kept its distance from a
    // line.
    std::set<int> found;
    for (const Bays_s& bays : all) {
        if (bays.AreStoreys() || !bays.HaveMoved()) continue;
        for (const std::vector<Thing_s>& row : rowsAcross(bays, members))
            for (size_t i = 1; i < row.size(); ++i) {
                const Moved_s &a = row[i - 1].place, &b = row[i].place;
                const Moved_s* const end = bays.EndOfBay(a.from);
                // Without a line beyond the first one, or with the second one at or behind that
                // line, they do not share a bay.
                if (!end || b.from > end->from - 1) continue;
                const double gap = b.from - a.from, width = end->from - std::prev(end)->from;
                // Things in the same place are no neighbours, hence more than 1. In a bay of 6000
                // a gap of 3000 still counts, as it is below 3001, but one of 3500 does not.
                if (gap > 1 && gap < width / 2 + 1 && bays.HaveParted(a, b)) found.insert({row[i - 1].id, row[i].id});
            }
    }
    return found;
}

// The box around the whole part, before and after, unlike the corners of a member.
struct Body_s {
    int id;
    geometry::Extrema_c was, is;
};

std::vector<Body_s> bodiesOf(const Members_t& before, const Members_t& members) {  // but for stairs and braces, which go their own ways
    std::vector<Body_s> bodies;
    for (const auto& [id, now] : members) {
        const auto was = before.find(id);
        const auto* const part = model::store::Db().Get<db_part_s>(id);
        if (was == before.end() || was->second.corners.empty() || now.corners.empty() || !part || model::objects::isPolybeam(*part))
            continue;
        // By their present steepness: what is neither level nor upright is a brace here.
        if (now.corners.size() == 2 && steepnessOf(now) > level && steepnessOf(now) < upright) continue;
        const geometry::Extrema_c box = BoxOf(id);
        if (box.IsEmpty()) continue;
        geometry::Extrema_c from, to;
        for (const Vector_c& p : was->second.corners) from.Add(p);
        for (const Vector_c& p : now.corners) to.Add(p);
        // The model has only the present box, so the former one is derived: each side goes back by
        // as much as the corners have gone on that side. With a side at 900 whose corners went
        // from 1000 to 1200 it was at 700. Taking both sides separately also suits members that
        // were resized.
        bodies.push_back({id, {box.min + (from.min - to.min), box.max + (from.max - to.max)}, box});
    }
    return bodies;
}

// What stood close beside something else, but doesn't now, though it touches neither.
std::set<int> noLongerBeside(const std::vector<Bays_s>& all, const Members_t& before, const Members_t& members) {
    constexpr double touching = 2, beside = 250;
    const std::vector<Body_s> bodies = bodiesOf(before, members);
    std::vector<geometry::Extrema_c> boxes;
    for (const Body_s& one : bodies) boxes.push_back(one.was);
    // The boxes stand in the order of the bodies, so a number that the index finds is also the
    // number of the body.
    const geoBoxIndex_c index(std::move(boxes));
    std::set<int> found;
    // Whether both share more than 5 in that direction. Else they pass each other and have no gap
    // between them.
    const auto overlap = [](const Vector_c& across, const geometry::Extrema_c& a, const geometry::Extrema_c& b) {
        constexpr double least = 5;
        return std::min(Dot(a.max - b.min, across), Dot(b.max - a.min, across)) > least;
    };
    for (const Bays_s& bays : all) {
        const Vector_c& across = bays.across;
        // Levels drop out here too, since their direction has neither x nor y.
        const bool isAlongAxis = std::max(across.x, across.y) > 1 - 1e-6;  // else boxes tell nothing
        if (!isAlongAxis || !bays.HaveMoved()) continue;
        for (const Body_s& one : bodies) {
            geometry::Extrema_c around = one.was;
            around.Grow(beside);
            for (const uint32_t i : index.Find(around)) {
                const Body_s& next = bodies[i];
                // From the far side of one to the near side of the next, so a pair is judged from
                // its lower side only. A body that finds itself has a gap of zero or less and is
                // passed over.
                const Moved_s end{Dot(one.was.max, across), Dot(one.is.max, across)},
                    begin{Dot(next.was.min, across), Dot(next.is.min, across)};
                const double gap = begin.from - end.from;
                // Swapping x and y turns the direction across the lines into the one along them,
                // which holds because the lines are parallel to an axis. Both must overlap there
                // and in height to be really beside each other.
                if (gap > touching && gap < beside && overlap({across.y, across.x, 0}, one.was, next.was) &&
                    overlap({0, 0, 1}, one.was, next.was) && bays.HaveParted(end, begin))
                    found.insert({one.id, next.id});
            }
        }
    }
    return found;
}

// What stands upright in one line, in its order: bars of a railing, and the posts between them.
std::vector<std::vector<Follower_s>> uprightsInLine(const Bays_s& bays, const Followers_t& members) {
    // Height is not in the key, so what stands in a higher storey over the same line is in the
    // same group; areAsHigh() keeps the two apart later.
    std::map<std::pair<long, long>, std::vector<Follower_s>> lines;  // by their place across
    for (const Follower_s& one : members) {
        if (one.now->corners.size() != 2 || steepnessOf(*one.now) < upright) continue;
        // The foot without its part across the lines: equal for what stands in one line with the
        // direction of `across`.
        const Vector_c &foot = one.was->corners[0], own = foot - bays.across * Dot(foot, bays.across);
        lines[{std::lround(own.x), std::lround(own.y)}].push_back(one);
    }
    std::vector<std::vector<Follower_s>> all;
    for (auto& [place, line] : lines) {
        std::ranges::sort(line, {}, [&bays](const Follower_s& one) { return Dot(one.was->corners[0], bays.across); });
        all.push_back(std::move(line));
    }
    return all;
}

// Both former ranges of height must overlap. Bars from 0 to 1000 and from 3000 to 4000 do not, nor
// do those where one begins exactly where the other ends.
bool areAsHigh(const Follower_s& one, const Follower_s& other) {  // and not in another storey
    const auto [low, high] = std::ranges::minmax(one.was->corners, {}, &Vector_c::z);
    const auto [from, to] = std::ranges::minmax(other.was->corners, {}, &Vector_c::z);
    return low.z < to.z && from.z < high.z;
}

// Bars of railings that leave more room between them, or beside a post, than they did, and than a railing may have.
std::set<int> barsFartherApart(const std::vector<Bays_s>& all, const Followers_t& members) {
    constexpr double widest = 100, farthest = 200;  // clear; what was drawn farther apart are posts
    std::set<int> found;
    for (const Bays_s& bays : all) {
        if (bays.AreStoreys() || !bays.HaveMoved()) continue;
        const auto placeOf = [&bays](const Follower_s& one) {
            return Moved_s{Dot(one.was->corners[0], bays.across), Dot(one.now->corners[0], bays.across)};
        };
        // The absolute values add up the sides of the box whichever way the lines run. For lines
        // askew to the axes this is at least the true half width.
        const auto halfWidthOf = [&bays](const geometry::Extrema_c& box) {
            return Dot(box.max - box.min, {std::abs(bays.across.x), std::abs(bays.across.y), 0}) / 2;
        };
        for (const std::vector<Follower_s>& line : uprightsInLine(bays, members))
            for (auto one = line.begin(); one != line.end(); ++one) {
                // Passes over what stands in another storey, which may lie between two neighbours
                // in this order.
                const auto next = std::find_if(one + 1, line.end(), [&one](const Follower_s& other) { return areAsHigh(*one, other); });
                if (next == line.end()) continue;
                const Moved_s a = placeOf(*one), b = placeOf(*next);
                const double gap = b.from - a.from, wider = b.Way() - a.Way();
                // These tests need no boxes and so come first. If even the distance between the
                // axes is below 100, the clear room is too; and a gap that grew by less than 1 was
                // not made by this change.
                if (gap > farthest || wider < 1 || gap + wider < widest) continue;
                const geometry::Extrema_c box = BoxOf(one->id), nextBox = BoxOf(next->id);
                if (box.IsEmpty() || nextBox.IsEmpty() || !model::objects::BelongsToRailing(next->id)) continue;
                const double half = halfWidthOf(box), nextHalf = halfWidthOf(nextBox);
                // Bars 12 thick that were 110 apart and went 8 farther have 118 - 6 - 6 = 106
                // clear, and are told.
                if (gap + wider - half - nextHalf <= widest) continue;
                // The thicker of two is taken for the post. A bar of half width 6 beside a post of
                // 25 passes this test and the post fails the next one; two equally thick bars pass
                // both.
                if (half < nextHalf + 1) found.insert(one->id);  // and no post beside it
                if (nextHalf < half + 1) found.insert(next->id);
            }
    }
    return found;
}

// Rungs of ladders, and hoops of the cages around these, that were one above the other, and have wider gaps in a higher storey than one may
// climb.
std::set<int> rungsFartherApart(const std::vector<Bays_s>& all, const Followers_t& members) {
    // The first group of numbers decides what looks like a part of a ladder, by its size in plan
    // and its former distances; `farther` is by how much a gap must have grown.
    constexpr double narrowest = 200, widest = 800, mostStep = 400, widestHoop = 1500, mostBetweenHoops = 1800, farther = 5;
    constexpr double allowed = 305, allowedBetweenHoops = 1220;
    const auto isHoop = [](int id) {
        const auto* const part = model::store::Db().Get<db_part_s>(id);
        return part && part->contour.size() > 4 && model::objects::isPolybeam(*part);
    };
    // Judges the row by its lowest two things, so the row must have two; the caller tests that
    // first.
    const auto isPartOfLadder = [&isHoop](const std::vector<Thing_s>& row) {
        const geometry::Extrema_c box = BoxOf(row[0].id);
        // The diagonal of the box in plan. An empty box gives 0, which is too small for a rung and
        // for a hoop.
        const double size = box.IsEmpty() ? 0 : std::hypot(box.max.x - box.min.x, box.max.y - box.min.y);
        const double mostGap = row[1].place.from - row[0].place.from;
        const auto* const part = model::store::Db().Get<db_part_s>(row[0].id);
        // Hoops may be from 400 to 3000 in size and need no more than a pair. Rungs are held to
        // stricter rules, with at least four in a row, since other short bars could look like
        // them.
        return isHoop(row[0].id)
                   ? size > narrowest * 2 && size < 2 * widestHoop && mostGap < mostBetweenHoops
                   : part && part->contour.empty() && row.size() > 3 && size > narrowest && size < widest && mostGap < mostStep;
    };
    std::set<int> found;
    for (const Bays_s& levels : all) {
        if (!levels.AreStoreys() || !levels.HaveMoved()) continue;
        // For storeys `across` points upwards, so a row holds equal things one above the other,
        // from the lowest up.
        for (const std::vector<Thing_s>& row : rowsAcross(levels, members)) {
            if (row.size() < 2 || !isPartOfLadder(row)) continue;
            const double widestNow = isHoop(row[0].id) ? allowedBetweenHoops : allowed;
            for (size_t i = 1; i < row.size(); ++i) {
                const Moved_s &below = row[i - 1].place, &above = row[i].place;
                // Both conditions are needed: a ladder that was too wide before and only rose is
                // not told. Rungs at 3000 and 3300 that are now at 3000 and 3320 are 20 farther
                // apart, and 320 is above 305, so both are found.
                if (above.Way() - below.Way() > farther && above.to - below.to > widestNow) found.insert({row[i - 1].id, row[i].id});
            }
        }
    }
    return found;
}

// Walls of which some openings have gone with their floor, as doors do, and others have not, as windows of a cellar.
std::set<int> withOpeningsParted(const std::vector<Bays_s>& all, const Openings_t& before, const Openings_t& openings) {
    std::set<int> found;
    for (const Bays_s& levels : all) {
        if (!levels.AreStoreys() || !levels.HaveMoved()) continue;
        // The line that closes the storey stands for it in the key. Its address is usable as the
        // bays are not changed meanwhile.
        std::map<std::pair<int, const Moved_s*>, double> ways;  // of the first one of each wall and storey
        for (const auto& [id, now] : openings) {
            const auto was = before.find(id);
            if (was == before.end()) continue;
            const Moved_s* const ceiling = levels.EndOfBay(was->second.low);
            // What reaches up to near the ceiling may hang on it rather than stand on the floor,
            // and is not compared.
            if (!ceiling || ceiling->from - was->second.high < Bays_s::Hanging) continue;
            const double way = now.low - was->second.low;
            // try_emplace() keeps a value that is there already, so the first opening is held
            // against itself and the later ones against it. If a door stayed and a window rose by
            // 200, they differ by 200 and the wall is found.
            const double ofFirst = ways.try_emplace({now.cast, ceiling}, way).first->second;
            if (std::abs(way - ofFirst) > 1) found.insert(now.cast);
        }
    }
    return found;
}

// The key has the profile, the direction in hundredths, the start along the bar's own axis in tens
// and, if `areLevel`, the height in tens. Without the height, purlins that climb a roof come into
// one row.
std::vector<Followers_t> rowsOf(const Followers_t& bars, bool areLevel) {  // equal ones side by side: of one floor, or on a slope
    std::map<std::pair<std::string, std::array<long, 5>>, Followers_t> rows;
    for (const Follower_s& bar : bars) {
        const Vector_c &from = bar.was->corners[0], x = geometry::Normalised(bar.was->corners[1] - from);
        // Steeper than 30 degrees is for steepRowsOf(), which takes up at the same limit, so a bar
        // falls to one of the two.
        if (std::abs(x.z) > 0.5) continue;
        rows[{bar.was->profile,
              {std::lround(x.x * 100), std::lround(x.y * 100), std::lround(x.z * 100), std::lround(Dot(from, x) / 10),
               areLevel ? std::lround(from.z / 10) : 0}}]
            .push_back(bar);
    }
    std::vector<Followers_t> all;
    for (auto& [kind, row] : rows) {
        const std::vector<Vector_c>& ends = row[0].was->corners;
        // The bars of a row share their direction, so the first one gives the horizontal direction
        // in which to sort them. Steep ones are out, so the cross product cannot vanish.
        const Vector_c across = geometry::Normalised(geometry::Cross({0, 0, 1}, ends[1] - ends[0]));
        std::ranges::sort(row, {}, [&across](const Follower_s& bar) { return Dot(bar.was->corners[0], across); });
        all.push_back(std::move(row));
    }
    return all;
}

// Posts, bars and diagonals, in their order across the lines of a grid
std::vector<Followers_t> steepRowsOf(const Followers_t& bars, const Vector_c& across) {
    std::map<std::pair<std::string, std::vector<long>>, Followers_t> rows;  // by their profile, and their place but for that
    for (const Follower_s& bar : bars) {
        const std::vector<Vector_c>& ends = bar.was->corners;
        if (steepnessOf(*bar.was) <= 0.5) continue;
        std::vector<long> place;
        // Both ends lose the place of the first one, and not each its own, so that the lean stays
        // in the key: a diagonal from 1000 to 4000 keeps 0 and 3000, and is not mixed with posts.
        for (const Vector_c& p : {ends[0] - across * Dot(ends[0], across), ends[1] - across * Dot(ends[0], across)})
            for (const double c : {p.x, p.y, p.z}) place.push_back(std::lround(c / 10));
        rows[{bar.was->profile, std::move(place)}].push_back(bar);
    }
    std::vector<Followers_t> all;
    for (auto& [kind, row] : rows) {
        std::ranges::sort(row, {}, [&across](const Follower_s& bar) { return Dot(bar.was->corners[0], across); });
        all.push_back(std::move(row));
    }
    return all;
}

// The middle one of three equal ones that were evenly apart within a bay, and no longer are, whatever has moved them.
std::set<int> unevenNow(const std::vector<Bays_s>& all, const Members_t& before, const Members_t& members) {
    // It was even if off by less than 1. It is uneven now if off by more than 5 and by more than 2
    // % of the former distance between the outer two.
    constexpr double even = 1, least = 5, part = 0.02;
    Followers_t bars;
    for (const auto& [id, now] : members) {
        const auto was = before.find(id);
        if (was != before.end() && now.corners.size() == 2 && was->second.corners.size() == 2) bars.push_back({id, &was->second, &now});
    }
    // Lines within 1 of either bar do not divide them, so bars that stand on the lines themselves
    // still count as in one bay.
    const auto areDivided = [&all](const Vector_c& a, const Vector_c& b) {  // by a line, where another bay begins
        return std::ranges::any_of(all, [&](const Bays_s& bays) {
            const auto [low, high] = std::minmax({Dot(a, bays.across), Dot(b, bays.across)});
            const auto isBetween = [low = low, high = high](const Moved_s& line) { return line.from > low + 1 && line.from < high - 1; };
            return bays.HaveMoved() && std::ranges::any_of(bays.lines, isBetween);
        });
    };
    // Level bars are put in rows twice, by floor and regardless of height. What is found twice is
    // no matter, as the results go into a set.
    std::vector<Followers_t> rows = rowsOf(bars, true);
    std::ranges::move(rowsOf(bars, false), std::back_inserter(rows));
    for (const Bays_s& bays : all)
        if (bays.HaveMoved() && !bays.AreStoreys()) std::ranges::move(steepRowsOf(bars, bays.across), std::back_inserter(rows));
    std::set<int> found;
    for (const Followers_t& row : rows)
        for (size_t i = 2; i < row.size(); ++i) {
            const auto unevenness = [&](const Member_s* Follower_s::*when) {
                const auto at = [&](size_t k) { return (row[k].*when)->corners[0]; };
                // Zero when the middle one is halfway, else twice its distance from there. Bars at
                // 0, 1000 and 2000 give 0; if the last goes to 2200 it is 200, more than the
                // allowed 2 % of 2000 = 40, and the middle one is found.
                return Distance(at(i - 2) + at(i), at(i - 1) * 2);
            };
            const Vector_c &first = row[i - 2].was->corners[0], &last = row[i].was->corners[0];
            if (unevenness(&Follower_s::was) < even && unevenness(&Follower_s::now) > std::max(least, part * Distance(first, last)) &&
                !areDivided(first, last))
                found.insert(row[i - 1].id);
        }
    return found;
}

// Members that went on in one line where they met, and have a bend there now.
std::set<int> bentWhereTheyMeet(const Members_t& before, const Members_t& members) {
    constexpr double inLine = 0.003, bend = 0.003;  // sines: some millimetres a metre
    struct End_s {
        int id;
        // Unit vectors pointing out of the member at this end, before and after. Where two members
        // go on in one line, theirs are opposite.
        Vector_c out, now;  // of the member, along its axis
    };
    std::vector<End_s> ends;
    std::vector<Vector_c> places;
    for (const auto& [id, now] : members) {
        const auto was = before.find(id);
        if (was == before.end() || now.corners.size() != 2 || was->second.corners.size() != 2) continue;
        const auto wayOf = [](const Member_s& member) { return geometry::Normalised(member.corners[1] - member.corners[0]); };
        const Vector_c then = wayOf(was->second), is = wayOf(now);
        // Two ends for each member, in the order in which its corners go into `places`, so that
        // one number serves both vectors and the index.
        ends.insert(ends.end(), {{id, -then, -is}, {id, then, is}});
        places.insert(places.end(), was->second.corners.begin(), was->second.corners.end());
    }
    const geoBoxIndex_c index(places);
    std::set<int> found;
    for (size_t i = 0; i < ends.size(); ++i) {
        // No bend is lost by this: if both ends had turned by less than half of it, the angle
        // between them could not have grown by the whole. It is enough that one of the two passes.
        if (Distance(ends[i].out, ends[i].now) < bend / 2) continue;  // the other one has turned, if any
        for (const uint32_t k : index.FindAround(places[i], 1)) {
            // Near 0 if both were in one line. An end also finds itself, but is then 2 away from
            // its own opposite and drops out.
            const double former = Distance(ends[i].out, -ends[k].out);
            if (former < inLine && Distance(ends[i].now, -ends[k].now) > former + bend) found.insert({ends[i].id, ends[k].id});
        }
    }
    return found;
}

// `all`: none of these is nearer.
bool standsOn(const std::vector<Line_s>& lines, const Lines_t& all, const Member_s& member) {
    // Whether the member belongs to one of `lines`: near it with all its corners, and with no
    // parallel line clearly nearer to its first corner.
    constexpr double beside = 500;
    return std::ranges::any_of(lines, [&](const Line_s& line) {
        const auto outOf = [&member](const Line_s& one) { return Dot(member.corners[0], one.across) - one.at; };
        // Nearer by more than 1, so the line itself and others in the same place do not count. A
        // post 200 from its line and 100 from another belongs to the other.
        const auto isNearer = [&](const Line_s& other) {
            return Distance(other.across, line.across) < 1e-6 && std::abs(outOf(other)) < std::abs(outOf(line)) - 1;
        };
        // Above a level the limit is a different one than beside a line; below it, and on either
        // side of a line, it is 500.
        const double farthest = std::abs(line.across.z) > 0.5 ? Bays_s::OnLevel : beside;
        return std::ranges::none_of(all | std::views::values, isNearer) && std::ranges::all_of(member.corners, [&](const Vector_c& p) {
                   const double out = Dot(p, line.across) - line.at;
                   return out > -beside && out < farthest;
               });
    });
}

// `surprises`: without what is told here already, and its equals that have gone as far.
std::string textOfDistances(const Members_t& before, const Members_t& members, const Openings_t& openings, const std::vector<Bays_s>& bays,
                            const Followers_t& whole, Surprises_s& surprises, List_c& list) {
    Names_c elsewhere("grid_parts_elsewhere"), apart("grid_parts_drawn_apart"), sparse("grid_bars_farther_apart"),
        rungs("grid_rungs_farther_apart"), withParted("grid_openings_parted"), bent("grid_parts_bent");
    for (const auto& [id, was, now] : whole)
        if (!keepsItsDistance(bays, *was, *now)) elsewhere.Add(id, *now);
    // TakeAlike() also takes what it answers out of these sets, so that textOf() later lists the
    // rest of them without repeating it.
    for (std::set<int>* const others : {&surprises.behind, &surprises.along, &surprises.sharing})
        for (const int id : TakeAlike(*others, elsewhere.Parts(), before, members)) elsewhere.Add(id, members.at(id));
    std::set<int> parted = drawnApart(bays, whole);
    parted.merge(noLongerBeside(bays, before, members));
    for (const int id : parted) apart.Add(id, members.at(id));
    // A bar that has been named as drawn apart is not named a second time for its gap.
    for (const int id : barsFartherApart(bays, whole))
        if (!apart.Has(id)) sparse.Add(id, members.at(id));
    for (const int id : rungsFartherApart(bays, whole)) rungs.Add(id, members.at(id));
    // Openings are cut out of parts that need not be among the members, so the wall is looked up
    // first. The other checks take their ids from `members`, where at() finds them.
    for (const int id : withOpeningsParted(bays, openings, openingsNow()))
        if (const auto wall = members.find(id); wall != members.end()) withParted.Add(id, wall->second);
    for (const int id : bentWhereTheyMeet(before, members)) bent.Add(id, members.at(id));
    // Listed before the rest, so bent parts stand in this section even if they are uneven or
    // elsewhere too.
    list.Add(bent);
    std::string text = bent.Text() + list.Add("grid_parts_uneven", unevenNow(bays, before, members), By_e::Kind);
    // This order is that of the sentences and of the sections alike. A part may be named in two
    // sentences, but is listed under the first of them.
    for (const Names_c* const names : {&elsewhere, &apart, &sparse, &rungs, &withParted}) {
        list.Add(*names);
        text += names->Text();
    }
    return text;
}

// Loads hang on the parts beneath their corners, and weigh more or less with them.
Members_t loadsNow() {
    // Kept in the form of members, so that the same comparisons and the same list serve for both.
    Members_t loads;
    for (const db_load_s& load : productmodel::Structural().Each<db_load_s>()) {
        if (load.type == DB_TEMPERATURE_LOAD) continue;
        // A load without points has nothing to compare and is left out.
        if (std::vector<Vector_c> corners = model::objects::LoadedPoints(load); !corners.empty())
            loads[load.id] = {mopNameOfLoad(load), std::move(corners), ""};
    }
    return loads;
}

// Making one reads the model, as its members are initialised by the functions that do so. The
// warnings are different: they are shared and still being gathered, and are read at the end.
struct Then_s {
    Lines_t lines = LinesNow();
    Members_t members = MembersNow(), loads = loadsNow();
    Openings_t openings = openingsNow();
    std::shared_ptr<const std::vector<qzListLine_s>> warnings = qzCollectNamedObjects();  // since then
};

// What ended on lines that have moved, but aren't magnetic
std::set<int> leftBehind(const Then_s& then, const Members_t& members) {
    constexpr double onLine = 50;
    std::vector<Line_s> moved;
    for (const auto& [id, now] : LinesNow()) {
        const auto was = then.lines.find(id);
        // The former line is kept, since parts that stayed are still where it was.
        if (was != then.lines.end() && !now.isMagnetic && std::abs(now.at - was->second.at) > Least) moved.push_back(was->second);
    }
    // Measures the distance square to the line and not along it, so what lies beyond its ends
    // counts as well.
    const auto isOnLine = [&moved](const Vector_c& p) {
        return std::ranges::any_of(moved, [&p](const Line_s& line) { return std::abs(Dot(p, line.across) - line.at) < onLine; });
    };
    std::set<int> left;
    // Its corners must be exactly as they were; one of them on a former line is enough.
    for (const auto& [id, was] : then.members)
        if (const auto now = members.find(id); now != members.end() && now->second.corners == was.corners)
            if (std::ranges::any_of(was.corners, isOnLine)) left.insert(id);
    return left;
}

// Where nothing has gone along with the levels of a magnetic grid: what lies on them all the same, as its lines cross those of others.
std::set<int> heldByOthers(const Then_s& then, const Members_t& members) {
    // Their former heights, for the parts that have stayed there.
    std::map<int, std::vector<double>> raised;  // levels, by grid
    std::set<int> magnetic;
    for (const auto& [id, now] : LinesNow()) {
        const auto was = then.lines.find(id);
        if (!now.isMagnetic || was == then.lines.end()) continue;
        magnetic.insert(now.grid);
        if (now.across.z > 0.999 && std::abs(now.at - was->second.at) > Least) raised[now.grid].push_back(was->second.at);
    }
    std::set<int> held;
    // With a single magnetic grid there are no others that could hold parts, so the loop gets an
    // empty map.
    for (const auto& [id, levels] : magnetic.size() > 1 ? raised : decltype(raised)()) {
        const auto* const grid = model::store::Db().Get<db_grid_s>(id);
        if (!grid) continue;
        // The extent of the grid in its own directions. The ends and later the corners go through
        // the same transformation, so a grid that is turned is still compared with a box that fits
        // it.
        geometry::Extrema_c area;
        for (const GridLine_s& line : model::objects::LinesOf(*grid))
            for (const Vector_c& end : {line.a, line.b}) area.Add(geometry::TransformDirection(grid->frame.toLocal, end));
        area.Grow(1);
        const auto isOnLevel = [&](const Vector_c& p) {
            const Vector_c own = geometry::TransformDirection(grid->frame.toLocal, p);
            const auto isHere = [&p](double level) { return std::abs(p.z - level) < 1; };
            // The lowest z of the area is put in, so that Contains() decides by the plan alone;
            // the height has been compared with the levels already.
            return std::ranges::any_of(levels, isHere) && area.Contains({own.x, own.y, area.min.z});
        };
        for (const auto& [part, was] : then.members)
            if (const auto now = members.find(part); now != members.end() && now->second.corners == was.corners)
                if (std::ranges::any_of(was.corners, isOnLevel)) held.insert(part);
    }
    return held;
}

// The bays come by value, as spans are added to them here. `gone` and `come` are the lines that
// were deleted and made since the snapshot.
std::string textOf(const Then_s& then, std::vector<Bays_s> bays, const std::vector<Line_s>& gone, const std::vector<Line_s>& come,
                   bool isSeen) {
    const Members_t& before = then.members;
    int longer = 0, shorter = 0;
    std::set<int> resized, moved, distorted;
    Names_c without("grid_parts_without_line");
    Followers_t whole;  // those that keep their size
    const Members_t members = MembersNow();
    const Lines_t lines = LinesNow();
    for (const auto& [id, now] : members) {
        const auto found = before.find(id);
        // What is new has no former state, and without corners there is nothing to measure.
        if (found == before.end() || found->second.corners.empty() || now.corners.empty()) continue;
        const Member_s& was = found->second;
        // Asked of its former place among the former lines; for new lines below, of the present
        // place among the present ones.
        const bool isWithoutLine = standsOn(gone, then.lines, was);
        if (isWithoutLine) without.Add(id, now);
        const double more = now.MoreThan(was);
        if (std::abs(more) < Least) {
            if (now.corners != was.corners) moved.insert(id);
            // A member whose own line is gone or new has no way of that line to be held against,
            // so the checks of distances leave it out. Members that have not moved are in, as they
            // may have stayed wrongly.
            if (!isWithoutLine && !standsOn(come, lines, now)) whole.push_back({id, &was, &now});
            continue;
        }
        ++(more > 0 ? longer : shorter);
        (now.IsDistorted(was) ? distorted : resized).insert(id);
        // The ends of a resized bar show how the space between them has stretched, so they become
        // a span in each of the bays.
        if (now.corners.size() == 2 && was.corners.size() == 2)
            for (Bays_s& one : bays) {
                const auto end = [&](size_t i) { return Moved_s{Dot(was.corners[i], one.across), Dot(now.corners[i], one.across)}; };
                one.AddSpan(end(0), end(1));
            }
    }
    // Adds the part that has the opening. It need not be a member: the list drops ids that it does
    // not find in both maps.
    for (const auto& [id, now] : openingsNow())  // the teeth of a castellated beam, say
        if (const auto was = then.openings.find(id); was != then.openings.end() && now.outline.IsDistorted(was->second.outline))
            distorted.insert(now.cast);
    List_c list(before, members, *then.warnings);
    // This comes first in the list and, as withoutLine, in the text as well.
    list.Add(without);
    const std::string withoutLine = without.Text();
    std::string text = list.Add("grid_left_parts", leftBehind(then, members));
    if (resized.size() + distorted.size() + moved.size()) {
        // Has to come before the next two calls, which read the spans. The loop over the members
        // must be over by now, since `whole` has to be complete.
        for (Bays_s& one : bays) addSpansOfRows(one, whole);
        Surprises_s surprises = SurprisesAmong(before, members, bays);
        text += textOfDistances(before, members, then.openings, bays, whole, surprises, list);
        text += list.Add("grid_parts_distorted", distorted);
        text += list.Add("grid_parts_behind", surprises.behind);
        text += list.Add("grid_parts_along", surprises.along);
        text += list.Add("grid_parts_sharing", surprises.sharing);
        // The numbers are those of all members that changed, including the ones that have been
        // named above.
        text += tools::FormatText(msgGetText("info", "grid_took_parts_along").c_str(), int(moved.size()), longer, shorter) + ' ';
        text += list.Add("grid_resized_parts", resized);
        // The answer is dropped on purpose: the sentence before has told how many there are, and
        // the list shows which.
        list.Add("grid_moved_parts", moved, By_e::Way);
    } else {
        // Nothing has followed at all, so this looks for parts that another magnetic grid keeps
        // where they are.
        text += list.Add("grid_parts_of_others", heldByOthers(then, members));
    }
    text += list.AddLoads(then.loads, loadsNow());
    if (isSeen) list.Show();
    return std::string(tools::Trimmed(withoutLine + text));
}

// The snapshot is taken when this is called and not when its result runs, so call it before the
// change. Running the result again compares with the same start. The closure has to be copyable
// for std::function, and a copy copies the maps but shares the warnings.
std::function<std::string()> watch(bool isSeen) {
    return [then = Then_s(), isSeen] {
        const Lines_t now = LinesNow();
        // The lines of `some` whose ids `others` does not have, leaving out those that belong to
        // no grid. Called both ways round it gives the deleted and the new ones.
        const auto without = [](const Lines_t& some, const Lines_t& others) {
            std::vector<Line_s> found;
            for (const auto& [id, line] : some)
                if (line.grid && !others.contains(id)) found.push_back(line);
            return found;
        };
        return textOf(then, BaysBetween(then.lines, now), without(then.lines, now), without(now, then.lines), isSeen);
    };
}

}  // namespace

std::function<std::string()> diaWatchGridFollowers() { return watch(true); }
// Gives the same text, but does not open the list.
std::function<std::string()> diaWatchGridFollowersUnseen() { return watch(false); }

std::function<void()> diaWatchSelectedLines() {
    const auto isLine = [](const drSelected_s& row) {
        return row.type == SEL_GRID || row.type == SEL_GRID_INSIDE || sel_is_grid_plane(row.id);
    };
    const drSelection_t selected = sel_get_selected_rows();
    // With nothing selected, or something else among the lines, the answer is a function that does
    // nothing, so callers may run it without a test.
    if (selected.empty() || !std::ranges::all_of(selected, isLine)) return [] {};  // beside other objects they stay
    // The capture takes the snapshot at once; the message comes when the caller runs the function
    // after the change, and not at all if there is nothing to tell.
    return [tell = diaWatchGridFollowers()] {
        if (const std::string text = tell(); !text.empty()) msgShowInfoRaw(text);
    };
}

void diaCloseGridChanges() { diaDeleteKitDialog(listDialog); }
// The variable is there to have the call made while the program's static objects are initialised;
// its value is not read.
[[maybe_unused]] static const bool isForgotten = diaForgetWithModel(diaCloseGridChanges);

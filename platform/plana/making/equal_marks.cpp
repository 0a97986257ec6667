/*
 * Gathers marks that say the same near one another, so that one can speak for several objects. Add
 * puts each mark into a line of bars or, through cells keyed by view, kind and text, into a group;
 * Merge and MergeNew hand these to mergeMarks, so the adding has to come first. leadToMarked then
 * draws the leader lines, and leaveMerged takes out objects that are gone. For welds, groupWelds
 * finds what belongs together, and a note on the mark lists the welds it speaks for besides its
 * own.
 */
#include "plana/making/equal_marks.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>
#include <optional>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/seams.h"
#include "corpa/records/connectors.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/firm_options.h"
#include "plana/making/features.h"
#include "plana/making/notes.h"
#include "plana/making/settings.h"
#include "plana/state.h"

namespace drawings {

namespace {

constexpr int ofParts = 0, ofBolts = 1, ofBars = 4;  // drMark_s::kind
constexpr double rowGap = 50;                        // on paper; what stands farther apart doesn't read as one row

struct Reach_s {  // in which marks become one
    // Of the marked places in the view, and between the parts themselves
    double across = std::max(intOption("QZ_MAX_MERGE_DISTANCE_IN_HORIZONTAL", 1000), 1),
           upwards = std::max(intOption("QZ_MAX_MERGE_DISTANCE_IN_VERTICAL", 1000), 1),
           apart = doubleOption("QZ_PART_MERGE_MAX_DISTANCE", 1000);
    void Limit(double to) {
        across = std::min(across, to);
        upwards = std::min(upwards, to);
    }
    bool Holds(const Vector_c& a, const Vector_c& b) const { return std::abs(a.x - b.x) <= across && std::abs(a.y - b.y) <= upwards; }
};

double gap(const geometry::Extrema_c& a, const geometry::Extrema_c& b) {
    // Negative differences mean that the boxes overlap on this axis, which counts as 0. Spans of 0
    // to 100 and 300 to 400 are 200 apart, whichever box comes first.
    const auto between = [&](double Vector_c::*axis) { return std::max({a.min.*axis - b.max.*axis, b.min.*axis - a.max.*axis, 0.0}); };
    return std::hypot(between(&Vector_c::x), between(&Vector_c::y), between(&Vector_c::z));
}

}  // namespace

// Marks of parts, bolts and bars
// ----------------------------------------------------------------------------------------------------------------------

bool EqualMarks_c::AreMerged(const drMarkSet_s& set, int kind) {
    if (kind == ofBolts && boolOption("QZ_MARK_ALL_BOLT_GROUPS_SEPARATELY")) return false;
    // Bars count as merged with a leader line type alone, even where merging is off.
    return set.merge || (kind == ofBars && set.leader_line_type);
}

// Marks that aren't to be merged by their settings may still be gathered: those of parts in a view
// without a part if they would crowd each other on paper, those of bars in the view of a part if
// the bars cover each other.
void EqualMarks_c::Add(int id, const drMarkSet_s& set) {
    drMark_s mark;
    const drView_s* view = all().ReadRecord(id, mark) ? state().current->View(mark.view) : nullptr;
    if (!view) return;
    if (!AreMerged(set, mark.kind)) {
        constexpr double room = 8;  // on paper, from mark to mark
        if (!view->part_id && mark.kind == ofParts) AddToNeighbours(mark, *view, room * view->scale);
        if (view->part_id && mark.kind == ofBars) AddToCovered(mark, *view);
        return;
    }
    if (mark.kind != ofBars) return AddToNeighbours(mark, *view);
    enum { SIDE_BY_SIDE = 2, ABOVE_EACH_OTHER = 3 };
    constexpr double apart = 10;
    const Vector_c& at = mark.base.point;
    const long line = set.merge_dir == SIDE_BY_SIDE       ? std::lround(at.y / apart)
                      : set.merge_dir == ABOVE_EACH_OTHER ? std::lround(at.x / apart)
                                                          : 0;
    lines[line].push_back({.id = id, .type = GR_O_MARK});
}

// A mark joins the first group with the same view, kind and text that has a place within reach, or
// else starts its own. With a room given, only the distance of the marked points counts; without
// one, the boxes of the objects must be near each other, too.
void EqualMarks_c::AddToNeighbours(const drMark_s& mark, const drView_s& view, double room) {
    Reach_s reach;
    const bool isRow = view.part_id || room > 0;
    if (isRow) reach.Limit(room > 0 ? room : rowGap * view.scale);
    Place_s own{mark.base.point, {}};
    if (!(room > 0)) extentIn(view.system, mark.model, own.box);
    const std::string text = mark.shown.empty() ? markText(mark) : mark.shown;
    if (view.part_id) own.box.min.z = own.box.max.z = 0;  // the stringers of a stair are marked in one place, however wide it is
    const auto isBeside = [&](const Place_s& other) {
        return reach.Holds(own.at, other.at) && (room > 0 || gap(own.box, other.box) <= reach.apart);
    };
    // A cell is as large as the reach, so whatever is within reach lies in the same cell or in one
    // of the eight around it. Rounding down keeps the cells equally large on both sides of zero.
    const auto cellAt = [&](int right, int up) {
        return Cell_t{mark.view, mark.kind, text, std::lround(std::floor(own.at.x / reach.across)) + right,
                      std::lround(std::floor(own.at.y / reach.upwards)) + up};
    };
    for (const int right : {0, -1, 1})
        for (const int up : {0, -1, 1})
            if (const auto found = cells.find(cellAt(right, up)); found != cells.end())
                for (const size_t number : found->second) {
                    Group_s& group = groups[number];
                    if (std::ranges::none_of(group.places, isBeside)) continue;
                    group.marks.push_back({.id = mark.id, .type = GR_O_MARK});
                    // Outside of rows a group keeps only its first place, and everything in it is
                    // within reach of that one. A row grows with each mark: with a reach of 500,
                    // marks at 0, 400 and 800 become one, though the last is too far from the
                    // first.
                    if (!isRow) return;
                    group.places.push_back(own);
                    // The group has to be found from this cell as well, or the next mark of the
                    // row could miss it. It is listed once per cell, however many of its marks
                    // stand there.
                    if (std::vector<size_t>& here = cells[cellAt(0, 0)]; !std::ranges::count(here, number)) here.push_back(number);
                    return;
                }
    cells[cellAt(0, 0)].push_back(groups.size());
    groups.push_back({{own}, {{.id = mark.id, .type = GR_O_MARK}}});
}

// Single bars that lie one behind the other, as at both faces of a wall, would be marked twice at one place, and a row of them at each one.
void EqualMarks_c::AddToCovered(const drMark_s& mark, const drView_s& view) {
    constexpr double same = 5;
    const std::string text = mark.shown.empty() ? markText(mark) : mark.shown;
    geometry::Extrema_c box;
    if (!text.starts_with("1 ") || !extentIn(view.system, mark.model, box)) return;
    // Takes the place of the second coordinate in the key, so that the number of a row isn't mixed
    // up with a rounded position.
    constexpr long inRow = std::numeric_limits<long>::max();
    const int row = rows.try_emplace(mark.view, view).first->second.Of(mark.model);
    // A bar outside of any row is found by the lower left corner of its box, rounded to steps of
    // 5: corners at 101 and 102 both give 20. Depth is left out, since bars behind each other are
    // what is sought.
    std::vector<size_t>& here = row ? cells[{mark.view, mark.kind, text, row, inRow}]
                                    : cells[{mark.view, mark.kind, text, std::lround(box.min.x / same), std::lround(box.min.y / same)}];
    if (here.empty()) {
        here.push_back(groups.size());
        groups.emplace_back();
    }
    groups[here.front()].marks.push_back({.id = mark.id, .type = GR_O_MARK});
}

std::set<int> EqualMarks_c::Merge() const {
    // One mark alone can't be merged, so a smaller option is raised to 2. Only groups are held to
    // this number; the lines of bars are passed on whatever their length.
    const size_t least = size_t(std::max(intOption("QZ_MIN_MERGE_PART_COUNT", 2), 2));
    std::set<int> merged;
    for (const auto& [line, marks] : lines) merged.merge(mergeMarks(marks));
    for (const Group_s& group : groups)
        if (group.marks.size() >= least) merged.merge(mergeMarks(group.marks));
    return merged;
}

// Works on a copy, so the gathered groups stay as they are. Of the marks not in made, each group
// keeps just the first, for the new ones to join: with 7 and 8 made, the group 3, 5, 7, 8 becomes
// 3, 7, 8. A group without new marks shrinks to one and is passed over by Merge.
std::set<int> EqualMarks_c::MergeNew(const std::vector<int>& made, const std::set<int>& free) const {
    const auto isOld = [&made](const drSelected_s& mark) { return std::ranges::count(made, mark.id) == 0; };
    EqualMarks_c some;
    some.lines = lines;
    for (const Group_s& group : groups) {
        drSelection_t& marks = some.groups.emplace_back(group).marks;
        const auto firstNew = std::ranges::stable_partition(marks, isOld).begin();
        if (firstNew - marks.begin() > 1) marks.erase(marks.begin() + 1, firstNew);
        // If the old mark is free, it goes to the end and a new one leads the group: 3, 7, 8
        // becomes 7, 8, 3.
        if (marks.size() > 1 && isOld(marks.front()) && free.contains(marks.front().id)) std::ranges::rotate(marks, marks.begin() + 1);
    }
    return some.Merge();
}

void leadToMarked(int id) {
    drMark_s mark;
    const drView_s* view = all().ReadRecord(id, mark) ? state().current->View(mark.view) : nullptr;
    if (!view) return;
    // Goes through a copy of the list, because deleting the lines changes what refers to the mark.
    for (const int line : std::vector(state().current->store.Referrers(id, GR_O_LEADERLINE))) all().DeleteObjectById(line);
    const auto tipOf = [&](int object) {
        drMark_s one = mark;
        one.model = object;
        return markedPoint(one, *view);
    };
    // The mark's own object comes first, then the merged ones in their order. leaveMerged counts
    // on this when it matches lines with objects. An object without a point to lead to gets no
    // line.
    std::vector<std::pair<int, Vector_c>> tips;  // by object
    tips.emplace_back(mark.model, mark.base.point);
    for (const int object : mark.merged)
        if (const auto tip = tipOf(object)) tips.emplace_back(object, *tip);
    constexpr size_t most = 3;
    const bool isRow = mark.kind == ofBars ? !EqualMarks_c::AreMerged(mark.set.value, mark.kind)
                                           : mark.kind == ofParts && (view->part_id || !mark.set.value.merge);
    if (isRow && tips.size() > most) {  // the one in the middle has most room around it
        std::ranges::stable_sort(tips, {}, [](const auto& tip) { return tip.second.x; });
        // Up to three tips each get a line; of more, only the middle one by x stays. With five at
        // 0, 100, 200, 300 and 400 that is 200, and of four it is the third.
        tips = {tips[tips.size() / 2]};
        const auto& [object, tip] = tips.front();
        // The object in the middle becomes the mark's own and the former one takes its place among
        // the merged, so the mark still speaks for the same objects.
        if (const auto other = std::ranges::find(mark.merged, object); other != mark.merged.end()) std::swap(*other, mark.model);
        mark.part = all().GetDrawingObjectOf(object, mark.view);
        mark.base.point = tip;
        state().current->store.Update(mark);
    }
    for (const auto& [object, tip] : tips) addLeader(id, mark.position, tip);
}

// A bolt that isn't drawn in the view itself is represented by the first of its parts that is. The
// result is 0 if there is none.
int partOfMark(int object, int world) {
    int part = all().GetDrawingObjectOf(object, world);
    if (const auto* bolts = part ? nullptr : model().Get<db_bolt_s>(object))
        for (const int holed : bolts->parts)
            if (!part) part = all().GetDrawingObjectOf(holed, world);
    return part;
}

void leaveMerged(int world, const std::function<bool(int)>& isGone) {
    DrawingDb_c& db = *state().current;
    for (const int id : all().GetObjectIds(GR_O_MARK, world)) {
        drMark_s mark;
        if (!all().ReadRecord(id, mark) || mark.merged.empty()) continue;
        std::vector<int32_t> objects = mark.merged;
        objects.insert(objects.begin(), mark.model);
        const std::vector<int> lines = db.store.Referrers(id, GR_O_LEADERLINE);  // in the same order
        // A row may have one line for all its objects. Lines can be told apart by object only if
        // there are as many of them, otherwise they are left alone here.
        const bool hasOneEach = lines.size() == objects.size();
        // Backwards, so that erasing doesn't shift the objects still to be looked at and their
        // index still fits the lines.
        for (size_t i = objects.size(); i-- > 0;) {
            if (!isGone(objects[i])) continue;
            if (hasOneEach) all().DeleteObjectById(lines[i]);
            objects.erase(objects.begin() + static_cast<std::ptrdiff_t>(i));
        }
        if (objects.empty() || objects.size() == mark.merged.size() + 1) continue;  // with all of them the mark goes, too
        // The first object left takes over: if 10 is gone from a mark of 10 with 11 and 12 merged,
        // the mark is of 11 with 12 merged. Its old part stays if no drawn one is found.
        if (mark.model != objects.front()) {
            mark.model = objects.front();
            if (const int part = partOfMark(mark.model, world)) mark.part = part;
        }
        mark.merged.assign(objects.begin() + 1, objects.end());
        mark.changed = true;  // it tells another number
        db.store.Update(mark);
        all().PostEvent(GR_E_REBUILD, 0, id, world, GR_O_MARK);
    }
}

// Marks of welds
// --------------------------------------------------------------------------------------------------------------------------------------

namespace {

// What the mark of a weld would say with the settings of another one
drWeldMark_s markOf(int weld, drWeldMark_s like) {
    like.weld = weld;
    takeWeld(like);
    return like;
}
// Compares only what is told on paper, not the weld or the place of the mark.
bool saySame(const drWeldMark_s& a, const drWeldMark_s& b) {
    const auto told = [](const drWeldMark_s& m) { return std::tie(m.above, m.below, m.reference, m.w_around, m.w_workshop, m.number); };
    return told(a) == told(b);
}

// The parts of a flight are its treads: they make the row, whichever stringer they are welded to.
std::string attachedPart(const db_weld_s& weld, const drView_s& view) {
    const auto size = [&view](int part) {
        geometry::Extrema_c box;
        return extentIn(view.system, part, box) ? geometry::Length(box.max - box.min) : 0.0;
    };
    // The smaller part by the diagonal of its box is the attached one, and the secondary part if
    // both are equal. A part without an extent counts as 0.
    const bool isSecondary = size(weld.secondary) <= size(weld.main);
    const int part = isSecondary ? weld.secondary : weld.main;
    const auto* other = model().Get<db_part_s>(isSecondary ? weld.main : weld.secondary);
    // Without a position the part's own number is used, so its welds match only each other and not
    // those of another unnumbered part.
    const std::string position = all().GetPositionText(part, 2);
    return (position.empty() ? std::to_string(part) : position) + " on " + (other ? other->profile : "");  // stringers may be mirrored
}

struct Weld_s {
    int id;
    drWeldMark_s look;
    std::string part;
    Vector_c at;
};
// Gives nothing for a weld that isn't in the model or has no path in the view. The place is the
// middle point of the path; of two points it is the second.
std::optional<Weld_s> weldIn(const drView_s& view, int id) {
    const auto* weld = model().Get<db_weld_s>(id);
    const std::vector<Vector_c> path = weld ? weldPath(id, view.system) : std::vector<Vector_c>();
    if (path.empty()) return {};
    drView_s own;
    drWeldMark_s look;
    takeLook(look, viewFor(OWN_WELD_MARK, id, view, own).weld_marks.value);
    return Weld_s{id, markOf(id, look), attachedPart(*weld, view), path[path.size() / 2]};
}

}  // namespace

// The mark's own weld isn't among them, so whoever needs all of them adds it. The numbers come
// sorted and without duplicates; no drawing, no such mark or no note gives an empty list.
std::vector<int> equalWelds(int mark) {
    const model::store::Object_s* row = state().current ? state().current->store.Find(mark) : nullptr;
    const model::store::Value_t* value = row ? row->Attribute(equalWeldsNote) : nullptr;
    const std::set<int> welds = value ? numbersIn(*value) : std::set<int>();
    return {welds.begin(), welds.end()};
}

namespace {

// Half a ring or a handle stands with both ends on the other part: two joints, which are one weld to the model.
bool joinsBothEnds(const db_weld_s& weld, int bar) {
    if (!model().Get<db_part_s>(bar) || state().modelLibrary->IsContourPlate(bar)) return false;
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(bar);
    const int other = bar == weld.main ? weld.secondary : weld.main;
    const model::ProfileSize_s& size = model::GetProfileSize(model().Get<db_part_s>(bar)->profile);
    geometry::Extrema_c reach;
    if (line.size() < 2 || !extentIn(drCoordinateSystem_s{}, other, reach)) return false;
    // The line of the bar runs inside its profile and can end short of the other part's box, so
    // the box grows by the larger side of the profile.
    reach.Grow(std::max(size.height, size.width));
    if (!reach.Contains(line.front()) || !reach.Contains(line.back())) return false;
    std::set<int> ends;
    for (const WeldCrossSection_s& run : model::objects::SeamOf(weld, 1)) {
        const Vector_c middle = (run.path.front() + run.path.back()) / 2;
        const double first = geometry::Distance(middle, line.front()), last = geometry::Distance(middle, line.back());
        constexpr double near = 0.25;
        // A run belongs to an end if it is more than four times nearer to it than to the other: 20
        // against 300 does, 100 against 300 doesn't and gives 0.
        ends.insert(first < near * last ? 1 : last < near * first ? 2 : 0);
    }
    // Both ends must have a run and none may lie in between, since a single 0 makes the sets
    // differ.
    return ends == std::set{1, 2};
}

}  // namespace

// Counts the mark's own weld and the noted ones, with two for each that joins both ends of a bar.
// Three welds, one of them at a handle, give 4.
size_t markedJoints(int mark) {
    std::vector<int> welds = equalWelds(mark);
    welds.push_back(all().GetModelObject(mark));
    size_t joints = 0;
    for (const int id : welds) {
        const auto* weld = model().Get<db_weld_s>(id);
        joints += weld && (joinsBothEnds(*weld, weld->secondary) || joinsBothEnds(*weld, weld->main)) ? 2 : 1;
    }
    return joints;
}

// Replaces the whole note, as in "12 15 ", and takes the attribute away if the list is empty, then
// asks for the mark to be rebuilt.
void setEqualWelds(int mark, const std::vector<int>& welds) {
    std::string text;
    for (const int weld : welds) text += std::to_string(weld) + ' ';
    state().current->store.SetAttribute(mark, equalWeldsNote, welds.empty() ? std::nullopt : std::optional<model::store::Value_t>(text));
    all().PostEvent(GR_E_REBUILD, 0, mark, all().GetViewOfObject(mark), GR_O_WELD);
}

std::vector<EqualWelds_s> groupWelds(const drView_s& view, const std::vector<int>& welds) {
    std::vector<EqualWelds_s> found;
    if (!view.part_id) {  // a plan: each tells where it is
        for (const int weld : welds) found.push_back({{weld}});
        return found;
    }
    struct Group_s {
        EqualWelds_s result;
        std::vector<Weld_s> members;
    };
    std::vector<Group_s> groups;
    // The marks already in the view come first, with all the welds they speak for, so a new weld
    // joins one of them before it starts a group of its own.
    for (const int id : all().GetObjectIds(GR_O_WELD, view.world)) {
        Group_s& group = groups.emplace_back(Group_s{{{}, id}, {}});
        std::vector<int> marked = equalWelds(id);
        marked.push_back(all().GetModelObject(id));
        for (const int weld : marked)
            if (const auto one = weldIn(view, weld)) group.members.push_back(*one);
    }
    Reach_s reach;
    reach.Limit(rowGap * view.scale);
    for (const int id : welds) {
        const auto own = weldIn(view, id);
        // A weld that can't be placed in the view gets into no group and is missing from the
        // result.
        if (!own) continue;
        const auto isBeside = [&](const Weld_s& other) {
            return own->part == other.part && reach.Holds(own->at, other.at) && saySame(own->look, other.look);
        };
        const auto near = std::ranges::find_if(groups, [&](const Group_s& group) { return std::ranges::any_of(group.members, isBeside); });
        Group_s& group = near == groups.end() ? groups.emplace_back() : *near;
        group.result.welds.push_back(id);
        // Each weld added can bring the next one within reach, so a row may be longer than the
        // reach itself.
        group.members.push_back(*own);
    }
    // Groups of existing marks that got nothing new are left out; there is nothing to change about
    // them.
    for (Group_s& group : groups)
        if (!group.result.welds.empty()) found.push_back(std::move(group.result));
    return found;
}

// Brings the notes in line with the model and returns the welds that no longer say the same as
// their mark. If 5 is gone from a mark of 5 that notes 6, 7 and 8, and 8 has changed, the mark is
// of 6, notes 7, and 8 is returned.
std::set<int> leaveEqualWelds(const drView_s& view) {
    std::set<int> different;
    for (const int id : all().GetObjectIds(GR_O_WELD, view.world)) {
        drWeldMark_s mark;
        std::vector<int> welds = equalWelds(id);
        if (welds.empty() || !all().ReadRecord(id, mark)) continue;
        const size_t before = welds.size();
        const auto isGone = [&view](int weld) {  // or with its parts into another drawing
            return !model().Find(weld) || (view.part_id && !all().GetDrawingObjectOf(weld, view.world));
        };
        // Has to come before the comparison, which reads each weld from the model.
        std::erase_if(welds, isGone);
        if (isGone(mark.weld) && !welds.empty()) {
            mark.weld = welds.front();
            welds.erase(welds.begin());
            all().WriteRecord(mark);
        }
        const drWeldMark_s own = markOf(mark.weld, mark);
        const auto isOther = [&](int weld) { return !saySame(own, markOf(weld, mark)); };
        // Copied out before they are erased, as the erasing loses them.
        std::ranges::copy_if(welds, std::inserter(different, different.end()), isOther);
        std::erase_if(welds, isOther);
        if (welds.size() != before) setEqualWelds(id, welds);
    }
    return different;
}

}  // namespace drawings

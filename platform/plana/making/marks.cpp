// Marks of parts, bolts, connections and bars. The folder `marks` tells which are wanted, what they say, where they point and where they
// find room.

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <string>
#include <variant>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "geometry/vector_math.h"
#include "plana/cast_units.h"
#include "plana/making/bearer.h"
#include "plana/making/curve.h"
#include "plana/making/equal_marks.h"
#include "plana/making/features.h"
#include "plana/making/hand_places.h"
#include "plana/making/joints.h"
#include "plana/making/making.h"
#include "plana/making/marks/places.h"
#include "plana/making/marks/wanted.h"
#include "plana/making/notes.h"
#include "plana/making/plan_detail.h"
#include "plana/making/settings.h"
#include "plana/making/shapes.h"
#include "plana/making/told_pieces.h"
#include "plana/making_progress.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

// Answers 0 and stores nothing when the part can't be read, the mark has nothing to say or there
// is no point to lead to. With `bolts` the mark speaks of these, but `part` is still the holed
// part that bears it.
int insertMark(const drView_s& view, int partId, const drMarkSet_s& set, int kind, int bolts) {  // without leader lines and a place
    drPart_s part;
    if (!all().ReadRecord(partId, part)) return 0;
    drMark_s mark;
    mark.view = view.world;
    mark.model = bolts ? bolts : part.model;
    mark.part = partId;
    mark.kind = kind;
    mark.set.Take(set);
    mark.content = contentFor(set, part, kind, view, bolts != 0);
    if (!mark.content) return 0;
    mark.shown = markText(mark);

    const auto at = markedPoint(mark, view);
    if (!at) return 0;
    mark.base = {*at, 0};
    mark.position = beside(view, *at);
    if (!state().current->Insert(mark)) return 0;
    notePiece(mark.id);
    return mark.id;
}

// Apart from insertMark, so that markView can merge equal marks before any of them looks for room.
// The mark must be in the store already.
void place(int mark, const drView_s& view, Taken_s& taken) {
    leadToMarked(mark);
    placeFreely(mark, taken);
    tieMark(mark);
    all().PostEvent(GR_E_REBUILD, 0, mark, view.world, GR_O_MARK);
}

// Equal parts that lie one behind the other, as the bars of a rack seen from the side: the holes of the first one tell those of all.
class HolesInRow_c {
public:
    // True when another part of the same position has shown the same holes before. Part 11 with a
    // hole at 100.2, 50 and part 12 with one at 99.8, 50.3 both give "100 50": 11 is remembered,
    // and 12 is told by it. A second group in part 11 itself isn't.
    bool AreTold(const Holes_s& holes) {
        const auto* bolts = model().Get<db_bolt_s>(holes.bolts);
        // Bolts that go through several parts give 0 here, hence an empty key, and are never told
        // by others.
        const int part = bolts && bolts->parts.size() == 1 ? bolts->parts.front() : 0;
        std::string key = part ? all().GetPositionText(part, 2) : "";
        if (key.empty()) return false;
        // The set sorts the places and drops those that differ in depth only, so the order in
        // which the holes come doesn't matter.
        std::set<std::pair<long, long>> places;
        for (const Feature_s& hole : holes.centres) places.insert({std::lround(hole.point.x), std::lround(hole.point.y)});
        for (const auto& [x, y] : places) key += ' ' + std::to_string(x) + ' ' + std::to_string(y);
        return first.try_emplace(key + ' ' + std::to_string(holes.diameter), part).first->second != part;
    }

private:
    std::map<std::string, int> first;  // part
};

// In plans and elevations: where another part of an assembly now bears its mark, that one takes it over.
void passToNewBearers(const drView_s& view) {
    Store_c& store = state().current->store;
    // Objects marked now or at the last run. A bearer among them is passed over, so it gets no
    // second mark, nor one that the user has deleted.
    std::set<int> known = numbersIn(store.Meta(knownMarks(view.id)));
    const std::vector<int> marks = all().GetObjectIds(GR_O_MARK, view.world);
    for (const int id : marks) known.insert(all().GetModelObject(id));
    std::vector<int> passed;
    for (const int id : marks) {
        drMark_s mark;
        drPart_s bearer;
        const auto* part = all().ReadRecord(id, mark) ? store.Get<drPart_s>(mark.part) : nullptr;
        constexpr int ofParts = 0;
        if (!part || mark.kind != ofParts || !mark.merged.empty() || part->kind != GR_K_PART || isMain(*part)) continue;
        const int object = bearerOfMark(state().modelLibrary->GetAssemblyOf(part->model), view);
        // The mark moves only if its old part no longer wants one and the new bearer does.
        if (!object || known.contains(object) || !all().ReadPartRecord(object, view.world, bearer) ||
            wantsMark(markSetFor(view, *part), *part, view) || !wantsMark(markSetFor(view, bearer), bearer, view))
            continue;
        // Another mark of the same assembly later in this loop must not go to this bearer, too.
        known.insert(object);
        mark.model = object;
        mark.part = bearer.id;
        store.Update(mark);
        tieMark(id);
        // A mark that is fixed or was placed by hand changes its object but keeps its place.
        if (!mark.fixed && !hasHandPlace(id)) passed.push_back(id);
    }
    placeAnew(passed, view.world);
}

}  // namespace

// One mark by itself, placed at once and without the merging of markView.
int addMark(const drView_s& view, int partId, const drMarkSet_s& set, int kind, Taken_s& taken, int bolts) {
    const int mark = insertMark(view, partId, set, kind, bolts);
    if (mark) place(mark, view, taken);
    return mark;
}

Vector_c beside(const drView_s& view, const Vector_c& p) {
    const ViewMap_c map(view);
    // The step is taken on paper, so a mark begins equally far from its point at every scale.
    return map.FromPaper(map.ToPaper(p) + Vector_c{5, 5, 0});
}

// Gathers what wants a mark, inserts the marks without places, merges equal ones and only then
// looks for room. With `onlyNew`, objects seen at the last run get no new mark; without it, marks
// that the user has deleted are made again.
void markView(int viewId, bool onlyNew, bool isAsked) {
    const drView_s* found = state().current->ViewById(viewId);
    if (!found || found->view_type == GR_V_3D) return;
    // A copy, since marks are inserted into and deleted from the same store below.
    const drView_s view = *found;
    if (!isAsked && isOverview(view) && marksIn(viewId).empty()) return;
    const WallsBelow_c wallsBelow(view);
    // Before the marks are counted below, so that those passed on count for their new objects.
    if (onlyNew && !view.part_id && state().modelLibrary) {
        passToNewBearers(view);
        unmarkHidden(view, wallsBelow);
    }
    followConnections(view);
    Taken_s taken{takenIn(view.world), {}};
    model::Model_i* library = state().modelLibrary;
    Store_c& store = state().current->store;
    std::set<int> marked, markedHere;
    // Marks of all views go into `marked`, those of this one into `markedHere`, too. A merged mark
    // counts for each object that it stands for.
    for (const int id : all().GetObjectIds(GR_O_MARK))
        if (const auto* mark = store.Get<drMark_s>(id))
            for (std::set<int>* objects : {&marked, mark->view == view.world ? &markedHere : &marked}) {
                objects->insert(mark->model);
                objects->insert(mark->merged.begin(), mark->merged.end());
            }
    // What was there the last time and has no mark now has lost it by the user's will.
    const std::string key = knownMarks(viewId);
    const model::store::Value_t last = store.Meta(key);
    const std::set<int> known = onlyNew ? numbersIn(last) : std::set<int>();
    // An object without any mark although the settings of the other view want one there.
    const auto isUnwantedIn = [&](int object, const drView_s& other) {
        drPart_s part;
        if (marked.contains(object) || !store.Read(partOfMark(object, other.world), part)) return false;
        // The record is that of the part bearing the mark, as with holes. It is turned into one of
        // the bolts, so that their settings are asked and not those of the part.
        if (part.model != object) {
            part.model = object;
            part.kind = GR_K_BOLT;
        }
        return wantsMark(markSetFor(other, part), part, other);
    };
    const std::set<int> unwanted =
        onlyNew && std::holds_alternative<std::string>(last) ? unmarkedElsewhere(Note_e::Marks, viewId, isUnwantedIn) : std::set<int>();
    const auto* d = store.Get<drDrawing_s>(state().current->PropertiesId());
    const bool anchorPlan = library && !view.part_id && d && d->views.IsAnchorPlanDrawing;  // columns in the plan, bolts in the large views
    const auto anchored = anchorPlan ? columnsOnAnchors(view) : std::map<int, Feature_s>();
    const std::set<int> grouped = groupedWithoutMark();
    const bool tellsBars = view.part_id && isSection(view);  // which of them lies where: that is what it was cut for
    std::set<std::string> told;
    const auto isToldInFront = [&](int bars) {  // by equal ones that the section shows at the same place; or it shows none of these
        geometry::Extrema_c box;
        std::string position;
        if (!tellsBars || !model().Get<db_rebar_s>(bars) || !extentIn(view.system, bars, box)) return false;
        // A bar outside the box of the section counts as told, and so gets no mark.
        if (!box.Overlaps(view.box)) return true;
        all().GetReportProperty("REBAR_POS", bars, position);
        // Only the edges across and up go into the key. Equal bars one behind the other differ in
        // depth alone, so the second finds the key taken.
        for (const double edge : {box.min.x, box.min.y, box.max.x, box.max.y}) position += ' ' + std::to_string(std::lround(edge));
        return !told.insert(position).second;
    };
    const bool isReadAlone = view.placement & DR_VIEW_DETAIL || (!view.part_id && cutsOut(view));  // with marks of its own
    std::string seen;
    // Not a mere question: it also writes down the object for the next run and claims it in
    // `markedHere`. Ask it once for an object, after the checks that may still drop it.
    const auto isWanted = [&](int object, const drMarkSet_s& set) {
        if (grouped.contains(object) || (set.create && isOmitted(object, view))) return false;
        const bool isToldAgain = set.in_all_views || isReadAlone || (tellsBars && model().Get<db_rebar_s>(object));
        if (!isToldAgain && !markedHere.contains(object) &&
            (marked.contains(object) || (!known.contains(object) && unwanted.contains(object))))
            return false;  // as long as the other view shows it
        // If object 7 had a mark that the user deleted, it is still in `known`: it gets no mark,
        // but is written down again, and so stays without one in later updates.
        if (set.create || known.contains(object) || markedHere.contains(object)) seen += std::to_string(object) + ' ';
        // The insertion comes last and fails for an object already claimed, so a second record of
        // it in this view makes no second mark.
        return set.create && !known.contains(object) && markedHere.insert(object).second;
    };

    EqualMarks_c equal;
    constexpr int ofParts = 0;
    // Marks in plans that nobody has moved may be merged with new ones. In the view of an object
    // this stays empty, and only marks that already stand for several are offered.
    std::set<int> single = view.part_id ? std::set<int>() : freeMarks(view);
    std::map<int, std::vector<Rect_s>> places;                      // of those
    for (const int id : all().GetObjectIds(GR_O_MARK, view.world))  // new ones join them
        if (const auto* mark = store.Get<drMark_s>(id); mark && mark->kind == ofParts && (!mark->merged.empty() || !view.part_id)) {
            equal.Add(id, mark->set.value);
            if (!mark->merged.empty()) single.erase(id);
            // Read now, because a mark that is merged away below can't be asked for its texts any
            // more.
            if (single.contains(id)) places[id] = textsOf(id);
        }
    std::vector<int> made;
    const auto make = [&](int part, const drMarkSet_s& set, int kind, int bolts) {
        const int mark = insertMark(view, part, set, kind, bolts);
        if (!mark) return;
        made.push_back(mark);
        equal.Add(mark, set);
    };
    const auto holesWithMark = view.part_id && !Curve_c(view) ? holesOf(partsIn(view), view.system) : std::vector<Holes_s>();
    HolesInRow_c row;
    for (const Holes_s& holes : holesWithMark) {
        drPart_s group;
        group.kind = GR_K_BOLT;
        group.model = holes.bolts;
        const drMarkSet_s set = markSetFor(view, group);
        if (!set.in_all_views && !isBestViewOfHoles(view, holes.bolts)) continue;
        // AreTold comes before isWanted: in an update the first part may have its mark already,
        // and must still be remembered to silence the equal ones behind it.
        if (!isFor(set, group, view) || row.AreTold(holes) || !isWanted(holes.bolts, set)) continue;
        const db_bolt_s bolts = *model().Get<db_bolt_s>(holes.bolts);
        drPart_s part;
        // Such bolts bear the mark themselves if they have a record in this view. Otherwise the
        // search stops at the first holed part that has one and leaves it in `part`; the mark is
        // then given the bolts as its object.
        if (bolts.parts.size() > 1 && !(bolts.structure & 1) && all().ReadPartRecord(holes.bolts, view.world, part))  // bolted in the shop
            make(part.id, set, 1, 0);
        else if (std::ranges::any_of(bolts.parts, [&](int holed) { return all().ReadPartRecord(holed, view.world, part); }))
            make(part.id, set, 1, holes.bolts);
    }
    struct Wanted_s {
        int id, kind, object;
        drMarkSet_s set;
    };
    std::vector<Wanted_s> wanted;
    for (const int id : all().GetObjectIds(0, view.world)) {
        drPart_s part;
        // Leaving here skips SetMeta below, so the objects seen by a run broken off are not taken
        // for known.
        if (isMakingCancelled()) return;
        // Bolts whose holes were dealt with above must not get a second mark through their own
        // record.
        if (!all().ReadRecord(id, part) || part.hidden || std::ranges::count(holesWithMark, part.model, &Holes_s::bolts)) continue;
        const int kind = markKindOf(part.kind);
        if (kind < 0) continue;
        const bool isColumn = anchorPlan && (anchored.contains(part.model) || library->IsColumn(part.model));
        // In an anchor plan a bolt view marks bolts only, and the other views columns only.
        if (anchorPlan && (view.view_type == GR_V_BOLT ? part.kind != GR_K_BOLT : !isColumn)) continue;
        drMarkSet_s set = markSetFor(view, part);
        // When marks are asked for, parts of the view itself get them even if the settings say no;
        // neighbours don't.
        if (isAsked && part.kind == GR_K_PART && !isNeighbour(part)) set.create = 1;
        const bool isOtherPost = anchored.contains(part.model) && !isMain(part);  // of a frame that stands on several plates
        if (!isOtherPost && !isFor(set, part, view)) continue;
        if (const auto* bolts = model().Get<db_bolt_s>(part.model); bolts && !isAsked && goThroughNothing(*bolts)) continue;
        const bool isLeaf = part.kind == GR_K_PART && !part.neighbour && !set.in_all_views && isAmongLeaves(part.model, view);
        if (isLeaf && set.create && !isAsked && !isBestViewOfLeaf(view, part)) continue;
        const bool isTreatment = view.part_id && part.kind == GR_K_SURFACING && !set.in_all_views && model().Get<db_surface_s>(part.model);
        if (isTreatment && set.create && !isAsked && !isBestViewOfTreatment(view, part.model)) continue;
        const bool isHidden = set.create && isHiddenByOthers(part, view, wallsBelow);
        if (isHidden && !isAsked) continue;
        const size_t seenBefore = seen.size();
        const bool isNew = isWanted(part.model, set);
        // A hidden part comes this far only when asked for, and isn't written down. With `seen` at
        // "7 9 ", part 12 makes it "7 9 12 ", and cutting it back to four characters leaves "7 9
        // ".
        if (isHidden) seen.resize(seenBefore);
        // isWanted is asked first, so that only a bar that gets a mark is remembered as telling
        // the equal ones.
        if (isNew && !isToldInFront(part.model))
            wanted.push_back({id, isNeighbour(part) && part.kind == GR_K_PART ? 3 : kind, part.model, set});
    }
    std::set<int> tooSmall;
    // Whether the view is crowded depends on the marks it has and all that are wanted, so none of
    // the latter is made before the list is complete.
    const bool mayLeaveOut = !isAsked && !view.part_id && isCrowded(view, marksIn(viewId).size() + wanted.size());
    for (const Wanted_s& one : wanted) {
        if (mayLeaveOut && isSmallerThanText(one.object, view))
            tooSmall.insert(one.object);
        else
            make(one.id, one.set, one.kind, 0);
    }
    // Some of the new or single marks may be gone after this, hence the store.Find before each
    // later use.
    const std::set<int> merged = equal.MergeNew(made, single);
    // `taken` was filled before the merging. The texts of marks that are gone leave it, so that
    // their room is free again; growing by 0.1 lets a rectangle match in spite of rounding.
    for (const auto& [mark, texts] : places)
        for (const Rect_s& place : store.Find(mark) ? std::vector<Rect_s>() : texts)
            std::erase_if(taken.texts, [own = place.Grown(0.1)](const Rect_s& text) { return own.Holds(text); });
    for (const int mark : merged)
        if (!std::ranges::count(made, mark)) leadToMarked(mark);  // to the new ones, too
    // A cancelled run stops looking for places, but still goes through the steps below, so the
    // marks already inserted are written down.
    for (size_t i = 0; i < made.size() && !isMakingCancelled(); ++i) {
        if (store.Find(made[i])) place(made[i], view, taken);
        tellMaking(Making_e::Marks, double(i) / double(made.size()));
    }
    std::erase_if(made, [&store](int mark) { return !store.Find(mark); });  // merged
    settle(made, view);
    // Marks that still cover others after settling are deleted, and what deleteMarks answers is
    // left out together with the parts that were too small. Marks that the user asked for stay,
    // even if they cover something.
    if (!isAsked) tooSmall.merge(deleteMarks(coveringOthers(made, view)));
    // The next update reads this list as `known`. Once it is stored, even empty, the view counts
    // as marked before.
    store.SetMeta(key, seen);
    leaveOut(tooSmall, view);
    markWelds(viewId, onlyNew);
}

}  // namespace drawings

/*
 * Lets a component rebuild its objects while they keep their identifiers. SetAside notes the
 * record and look of what hangs on it, then blanks and detaches those objects. TakeOver hands the
 * identifiers out again by type, moving each note from aside to used, and DropRest returns to the
 * successors what they had before and erases what nobody took. BeginRun must precede TakeOver,
 * which serves the innermost running component. BetterOrder compares old looks with new ones, so
 * it has to come before DropRest or ForgetRun clears the notes. These are file-wide and keyed by
 * component, since runs can nest.
 */
#include "corpa/objects/runs.h"

#include <algorithm>
#include <deque>
#include <map>
#include <ranges>
#include <unordered_map>
#include <unordered_set>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/own_deletions.h"
#include "corpa/objects/own_places.h"
#include "corpa/objects/own_values.h"
#include "corpa/objects/pieces.h"
#include "corpa/objects/rules.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"

namespace model::objects {

namespace {

struct Look_s {  // what tells a plate from its neighbour
    geometry::Extrema_c inFrame, inModel;
    std::string profile;
};

// The record is shared and const, so what the object was stays readable here after empty has put a
// blank in its place.
struct Aside_s {
    int id = 0;
    std::shared_ptr<const store::Record_s> record;
    Look_s look;
};

struct Run_s {
    int component, phase;  // the current one when it began
};
// A stack: the last entry is the innermost run, the one that TakeOver, GiveBack and PhaseOfNew
// work for.
std::vector<Run_s> running;
using Notes_t = std::map<int, std::deque<Aside_s>>;  // component → its objects in order
// References to the values of a std::map survive the adding of keys. collect relies on this, as it
// holds one deque while its recursion adds others.
Notes_t aside;
Notes_t used;                  // those that have a successor
std::map<int, Notes_t> given;  // component → what the run around its own had set aside, of it and of those in it
std::unordered_set<int> taken;
std::map<int, geoTransformation_t> formerFrames;  // of components, in which their objects lay

Look_s lookOf(int id, const geoTransformation_t& frame) {
    const db_part_s* part = read<db_part_s>(id);
    Look_s look{{}, {}, part ? part->profile : std::string()};
    for (const Vector_c& p : HullOf(id)) {
        look.inFrame.Add(geometry::TransformPoint(frame.toLocal, p));
        look.inModel.Add(p);
    }
    return look;
}

Look_s lookBefore(int id, const geoTransformation_t& frame) {
    const geometry::Extrema_c deleted = BoxOfDeleted(id);
    return deleted.IsEmpty() ? lookOf(id, frame) : Look_s{deleted, geometry::TransformBox(frame.toGlobal, deleted), {}};
}

// As it was before the run began, when that has made it already
Aside_s takeBack(int id, int component, const geoTransformation_t& frame) {
    // An identifier among the used ones already carries what the unfinished run has made of it, so
    // the older note is moved back instead of reading the store. Points get no look because
    // BetterOrder passes over them.
    std::deque<Aside_s>& successors = used[component];
    const auto found = std::ranges::find(successors, id, &Aside_s::id);
    if (found == successors.end()) return {id, find(id)->record, typeOf(id) == DB_POINT ? Look_s() : lookBefore(id, frame)};
    Aside_s before = std::move(*found);
    successors.erase(found);
    return before;
}

// The identifier stays in the store with a blank record of the same type, while father 0 takes it
// out of the children of its component.
void empty(const Aside_s& one) {
    const std::shared_ptr<store::Record_s> blank = one.record->Blank().Clone();
    blank->type = one.record->type;
    blank->id = one.id;
    db().Update(*blank);
    SetFather(one.id, 0);
}

void collect(int component) {
    const std::deque<Aside_s> withoutSuccessor = std::exchange(aside[component], {});  // of those who built it anew around this one
    std::deque<Aside_s>& objects = aside[component];
    const geoTransformation_t frame = TakeFormerFrame(component);
    formerFrames.insert_or_assign(component, frame);
    // All looks are taken before the next loop blanks the first object, so each is read while its
    // neighbours are still whole.
    for (const int id : ChildrenInOrder(component))
        if (typeOf(id) != DB_ASSEMBLY) objects.push_back(takeBack(id, component, frame));  // its part finds it again
    for (const Aside_s& one : objects) {
        // A nested component is collected before it is blanked, while its own children and frame
        // can still be read.
        if (IsComponentType(one.record->type)) collect(one.id);
        empty(one);
    }
    if (withoutSuccessor.empty()) return;
    std::ranges::copy(withoutSuccessor, std::back_inserter(objects));
    Ids_t ids;
    for (const Aside_s& one : objects) ids.push_back(one.id);
    std::unordered_map<int, size_t> places;
    // The leftover notes were appended behind the present children. Ranking them all together
    // restores one sequence, which matters because TakeOver picks the first of a type.
    for (const int id : InOrder(ids)) places.emplace(id, places.size());
    std::ranges::sort(objects, {}, [&](const Aside_s& one) { return places.at(one.id); });
}

void noteGiven(int component, Notes_t& notes) {
    const auto found = aside.find(component);
    if (found == aside.end() || found->second.empty()) return;
    notes[component] = found->second;
    for (const Aside_s& one : found->second)
        if (IsComponentType(one.record->type)) noteGiven(one.id, notes);
}

// Each entry leaves its map before its nested components are visited, so the recursion never
// changes a deque that is being walked.
void forget(int component) {
    given.erase(component);
    formerFrames.erase(component);
    for (Notes_t* notes : {&aside, &used})
        if (const auto node = notes->extract(component))
            for (const Aside_s& one : node.mapped())
                if (IsComponentType(one.record->type)) forget(one.id);
}

bool isGiven(const db_number_s& number) { return number.number; }
bool isGiven(int number) { return number; }

// The mark stays until the next numbering, as that of a part that the user changes; a weld keeps its number for good.
template <class Record>
void keepNumber(const store::Record_s& old) {
    // The cast makes this do nothing for records of another type, so DropRest can call it for each
    // kind in turn. A number returns only where the new record has none: 12 before and 0 now gives
    // 12, but 12 before and 15 now stays 15.
    const auto* before = dynamic_cast<const Record*>(&old);
    const Record* now = before ? read<Record>(old.id) : nullptr;
    if (!now || !isGiven(before->number) || isGiven(now->number)) return;
    Record numbered = *now;
    numbered.number = before->number;
    db().Update(numbered);
}

// Phase 0 in the old record, as in the blanks that PutInOrder inserts, leaves the new phase alone.
void keepPhase(const store::Record_s& old) {  // the user may have given it another than the component's
    const auto* before = dynamic_cast<const db_object_s*>(&old);
    const store::Object_s* row = find(old.id);
    const auto* now = row ? dynamic_cast<const db_object_s*>(row->record.get()) : nullptr;
    if (before && before->phase && now && before->phase != now->phase) SetPhase(old.id, before->phase);
}

}  // namespace

int RunningComponent() { return running.empty() ? 0 : running.back().component; }
void BeginRun(int component) { running.push_back({component, Model_i::Get()->GetCurrentPhase()}); }
bool IsRunning(int component) { return std::ranges::find(running, component, &Run_s::component) != running.end(); }
void EndRun(int component) {
    // The search from the top finds the innermost run of this component, and whatever began after
    // it goes too: with 4, 9, 12 running, ending 9 leaves 4. base() points one past the element
    // found, hence the - 1.
    const auto at = std::find_if(running.rbegin(), running.rend(), [&](const Run_s& run) { return run.component == component; });
    if (at != running.rend()) running.erase(at.base() - 1, running.end());
}

int PhaseOfNew() {
    const int current = Model_i::Get()->GetCurrentPhase();
    const store::Object_s* row = find(RunningComponent());
    const auto* component = row ? dynamic_cast<const db_object_s*>(row->record.get()) : nullptr;
    // The component's phase counts only while the current phase is what it was when the run began.
    // With the component in 3 and the current phase 5 throughout, new objects get 3; once the
    // current one is changed to 7, they get 7. The result is at least 1.
    return std::max(component && current == running.back().phase ? component->phase : current, 1);
}

void SetPhase(int object, int phase) {
    const std::shared_ptr<store::Record_s> copy = find(object)->record->Clone();
    dynamic_cast<db_object_s&>(*copy).phase = phase;
    db().Update(*copy);
}

// Only objects still in the component's phase move: with the component in 2, an object in 2 whose
// assembly is in 5 goes to 5, while one in 3 stays there.
void KeepInPhaseOfAssemblies(int component) {
    const store::Object_s* row = find(component);
    if (!row) return;  // some only leave parts behind
    const auto* own = dynamic_cast<const db_object_s*>(row->record.get());
    const int phase = own ? own->phase : 0;
    for (const int id : db().Children(component)) {
        const auto* made = dynamic_cast<const db_object_s*>(find(id)->record.get());
        if (!made || made->phase != phase || !Model_i::Get()->KindHasPhase(find(id)->type)) continue;
        const int there = Model_i::Get()->GetPhaseOfObject(Model_i::Get()->GetAssemblyOf(id));
        if (there && there != phase) SetPhase(id, there);
    }
}

// The first note of the type is taken, so the third object of a type gets the identifier of the
// former third. 0 means that there is nothing to take over.
int TakeOver(int type) {
    if (Model_i::Get()->GetKeepStatus()) return 0;  // a body that only cuts: it will go again, and its number with it
    const auto found = aside.find(RunningComponent());
    if (found == aside.end()) return 0;
    const auto old = std::ranges::find(found->second, type, [](const Aside_s& one) { return one.record->type; });
    if (old == found->second.end()) return 0;
    const int id = old->id;
    used[found->first].push_back(*old);
    found->second.erase(old);
    taken.insert(id);
    return id;
}

bool GiveBack(int id) {
    const auto own = used.find(RunningComponent());
    if (own == used.end()) return false;
    const auto found = std::ranges::find(own->second, id, &Aside_s::id);
    // Components are refused, since empty blanks a single record and would not reach what a nested
    // component has built.
    if (found == own->second.end() || IsComponentType(found->record->type)) return false;
    empty(*found);
    // At the front, so that the next TakeOver of this type yields the same identifier and the
    // sequence holds.
    aside[own->first].push_front(std::move(*found));
    own->second.erase(found);
    return true;
}

// True once per takeover, as asking removes the mark.
bool IsTakenOver(int id) { return taken.erase(id) > 0; }

// Knows an object from TakeOver until DropRest or ForgetRun clears the notes of its component;
// null otherwise.
std::shared_ptr<const store::Record_s> BeforeRun(int id) {
    for (const auto& [component, objects] : used)
        for (const Aside_s& one : objects | std::views::reverse)  // mostly the last one is asked for
            if (one.id == id) return one.record;
    return nullptr;
}

int AssemblyBefore(int part) {
    const std::shared_ptr<const store::Record_s> before = BeforeRun(part);
    const auto* old = dynamic_cast<const db_part_s*>(before.get());
    return old ? old->assembly : 0;
}

void SetAside(int component) {
    JoinPieces(component);
    const Quiet_c quiet;
    // Has to precede collect, which mixes these notes with the present children, whereas ForgetRun
    // needs them as they were.
    if (Notes_t notes; noteGiven(component, notes), !notes.empty()) given[component] = std::move(notes);
    collect(component);
}

bool IsAside(int id) {
    return std::ranges::any_of(aside, [&](const auto& one) { return std::ranges::find(one.second, id, &Aside_s::id) != one.second.end(); });
}

namespace {

using Box_t = geometry::Extrema_c Look_s::*;

// A box shifted by 30 along one axis counts 60, 30 for each corner, and another profile adds 200.
// Where either box is empty, place counts nothing.
double difference(const Look_s& one, const Look_s& other, Box_t box) {
    constexpr double ofProfiles = 200;
    const geometry::Extrema_c &a = one.*box, &b = other.*box;
    const bool isSomewhere = !a.IsEmpty() && !b.IsEmpty();
    return (isSomewhere ? geometry::Distance(a.min, b.min) + geometry::Distance(a.max, b.max) : 0) +
           (one.profile == other.profile ? 0 : ofProfiles);
}

struct Pairs_s {
    std::vector<size_t> places;  // empty: simply the first ones
    double difference = 0;
};

// For each of the fewer objects the one among the many that it is most like, all in their order.
Pairs_s likest(const std::vector<Look_s>& few, const std::vector<Look_s>& many, Box_t box) {
    constexpr size_t most = 1'000'000;
    const size_t left = many.size() - few.size();  // that may be skipped
    // The table needs one cell per object and possible skip. 1000 objects against 2000 would take
    // 1000 × 1001 cells, which is over the limit, so the plain order is kept.
    if (few.size() * (left + 1) > most) return {};
    std::vector<double> sums(left + 1);  // up to here, by how many were skipped
    std::vector<std::vector<size_t>> skipped(few.size(), std::vector<size_t>(left + 1));
    for (size_t i = 0; i < few.size(); ++i) {
        double least = sums[0];
        for (size_t skip = 0, best = 0; skip <= left; ++skip) {
            if (sums[skip] < least) {
                least = sums[skip];
                best = skip;
            }
            skipped[i][skip] = best;
            // sums[skip] is the least total with few[i] paired to many[i + skip]. The loop has
            // read the previous object's value before it is overwritten here, so one row is
            // enough. For A, C against A, B, C, where unlike ones cost 200, the row goes from 0,
            // 200 to 200, 0; walking back from skip 1 then gives places 0 and 2.
            sums[skip] = least + difference(few[i], many[i + skip], box);
        }
    }
    size_t skip = size_t(std::ranges::min_element(sums) - sums.begin());
    // Another pairing must be better by at least 1 than taking the first ones. An empty few also
    // ends here, as its sums are all 0.
    if (sums[skip] > sums[0] - 1) return {{}, sums[0]};
    Pairs_s found{std::vector<size_t>(few.size()), sums[skip]};
    for (size_t i = few.size(); i-- > 0; skip = skipped[i][skip]) found.places[i] = i + skip;
    return found;
}

// With other inputs a component may stand elsewhere as a whole, or most of its objects stay where they are.
std::vector<size_t> likest(const std::vector<Look_s>& few, const std::vector<Look_s>& many) {
    const Pairs_s inFrame = likest(few, many, &Look_s::inFrame), inModel = likest(few, many, &Look_s::inModel);
    return inModel.difference < inFrame.difference - 1 ? inModel.places : inFrame.places;
}

}  // namespace

std::vector<Ids_t> BetterOrder(int component) {
    // Within the run of another component, which may have taken over some of its objects already: those would lose what is noted of them.
    if (const auto around = given.find(component);
        around != given.end() && around->second[component].size() != used[component].size() + aside[component].size())
        return {};
    struct Line_s {
        Ids_t ids;
        std::vector<Look_s> before;
        Ids_t now;
        bool hasLost = false;  // what it has made and deleted again
    };
    std::map<int, Line_s> lines;  // by type
    std::unordered_set<int> known;
    // Used before aside: TakeOver takes from the front, so for each type this gives the former
    // sequence again.
    for (const std::deque<Aside_s>* objects : {&used[component], &aside[component]})
        for (const Aside_s& one : *objects) {
            if (one.record->type == DB_POINT) continue;
            Line_s& line = lines[one.record->type];
            line.ids.push_back(one.id);
            line.before.push_back(one.look);
            if (objects == &aside[component]) continue;
            known.insert(one.id);
            if (find(one.id))
                line.now.push_back(one.id);
            else
                line.hasLost = true;
        }
    for (const int id : db().Children(component))
        if (const auto line = lines.find(typeOf(id)); line != lines.end() && !known.contains(id)) line->second.now.push_back(id);

    std::vector<Ids_t> orders;
    for (const auto& [type, line] : lines) {
        const bool hasMore = line.now.size() > line.before.size();
        if (line.hasLost || line.now.size() == line.before.size()) continue;
        std::vector<Look_s> now;
        for (const int id : line.now) now.push_back(lookOf(id, FrameOf(component)));
        const std::vector<size_t> places = hasMore ? likest(line.before, now) : likest(now, line.before);
        if (places.empty()) continue;
        Ids_t order(line.now.size());
        // With more objects than before, places tell where the old ones go and 0 marks the new:
        // 11, 12 with places 0, 2 become 11, 0, 12. With fewer, they tell which old ones to keep:
        // 11, 12, 13 with places 0, 2 become 11, 13, and 12 is added behind.
        for (size_t i = 0; i < places.size(); ++i) (hasMore ? order[places[i]] : order[i]) = line.ids[hasMore ? i : places[i]];
        for (const int id : line.ids) addOnce(order, id);  // the others behind them
        orders.push_back(std::move(order));
    }
    return orders;
}

void PutInOrder(int component, const std::vector<Ids_t>& orders) {
    JoinPieces(component);
    for (Ids_t order : orders) {
        const std::shared_ptr<const store::Record_s> like = find(*std::ranges::find_if(order, find))->record;
        for (int& id : order) {
            // A 0 gets a blank object under the component, to hold the place of the new one when
            // the component runs again.
            if (id) continue;
            const std::shared_ptr<store::Record_s> blank = like->Blank().Clone();
            blank->type = like->type;
            if (auto* object = dynamic_cast<db_object_s*>(blank.get())) object->phase = 0;  // the component gives it one
            id = db().Insert(*blank, component);
        }
        KeepOrder(order);
    }
}

void DropRest(int component) {
    given.erase(component);
    // Moved out first, because the nested calls below change the same map.
    std::deque<Aside_s> successors = std::exchange(used[component], {});
    std::ranges::stable_partition(successors, isPart, [](const Aside_s& one) { return one.record->type; });  // what joins them comes after
    if (const auto former = formerFrames.extract(component); former && find(component)) {
        Ids_t made;
        for (const Aside_s& one : successors) made.push_back(one.id);
        KeepOwnPlaces(component, made, former.mapped());
    }
    for (const Aside_s& one : successors) {
        if (IsComponentType(one.record->type)) DropRest(one.id);  // it was built in the same run
        keepNumber<db_part_s>(*one.record);
        keepNumber<db_rebar_s>(*one.record);
        keepNumber<db_weld_s>(*one.record);
        keepPhase(*one.record);
        KeepOwnValues(*one.record);
        Resettle(*one.record);
        // Compared only now that number, phase and the user's own values are back, so restoring
        // them does not count as a change of body.
        if (const store::Object_s* now = find(one.id); now && !SameBody(*one.record, *now->record)) MarkUsers(one.id);
    }
    used.erase(component);
    const auto found = aside.find(component);
    if (found == aside.end()) return;
    const std::deque<Aside_s> rest = std::move(found->second);
    aside.erase(found);
    for (const Aside_s& one : rest) {
        // What a nested component had set aside was detached from it, so it is dropped separately
        // before the component itself is erased.
        if (IsComponentType(one.record->type)) DropRest(one.id);
        Erase(one.id);
        Resettle(*one.record);
    }
}

void ForgetRun(int component) {
    Notes_t before;
    // Must be taken out before forget, which erases it. merge adds only keys that aside lacks, and
    // forget has just removed this component's entry.
    if (auto node = given.extract(component)) before = std::move(node.mapped());
    forget(component);
    aside.merge(before);  // the run around this one will drop them
}

}  // namespace model::objects

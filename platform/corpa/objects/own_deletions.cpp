/*
 * Remembers which objects a user has deleted from among those that a component made, and takes
 * them away again after each run. An object is known by its type and its place among the
 * component's children of that type, and the note is text in an attribute of the component. Around
 * a deletion, a list of the children is taken before and compared with what is left after. Around
 * a run, blank records fill the noted places first, so StandInForDeleted has to come before it,
 * and after it DeleteAgain erases what still bears the mark and writes the note anew.
 */
#include "corpa/objects/own_deletions.h"

#include <algorithm>
#include <cstdio>
#include <set>
#include <sstream>
#include <string>
#include <utility>

#include "corpa/model/callbacks.h"
#include "corpa/model/hooks.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/pieces.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/runs.h"
#include "corpa/objects/ties.h"
#include "corpa/records/component.h"
#include "geometry/matrix_math.h"

namespace model::objects {

namespace {

constexpr const char* standInNote = "__stands_in";  // of an object that will go again: its line

// Type 3 at place 2 with a box from 0, 0, 0 to 10, 20, 5 gives "3 2 0.0 0.0 0.0 10.0 20.0 5.0". An
// empty box leaves the two whole numbers alone, which WhichAreDeleted uses for a text that doesn't
// depend on where things lay.
std::string textOf(const Deleted_s& one) {
    std::string text = std::to_string(one.type) + ' ' + std::to_string(one.place);
    if (one.box.IsEmpty()) return text;
    for (const Vector_c& p : {one.box.min, one.box.max})
        for (const double value : {p.x, p.y, p.z}) {
            char number[40];
            std::snprintf(number, sizeof number, " %.1f", value);
            text += number;
        }
    return text;
}

// No row, no attribute, or one that holds no string gives an empty list. A line without two
// numbers, or with a negative place, is passed over; one with fewer than six coordinates keeps its
// object but gets an empty box.
std::vector<Deleted_s> notedOn(const store::Object_s* row, const char* name) {
    const store::Value_t* note = row ? row->Attribute(name) : nullptr;
    const auto* text = note ? std::get_if<std::string>(note) : nullptr;
    std::vector<Deleted_s> all;
    std::istringstream lines(text ? *text : std::string());
    for (std::string line; std::getline(lines, line);) {
        std::istringstream values(line);
        Deleted_s one;
        if (!(values >> one.type >> one.place) || one.place < 0) continue;
        Vector_c min, max;
        if (values >> min.x >> min.y >> min.z >> max.x >> max.y >> max.z) one.box = {min, max};
        all.push_back(one);
    }
    return all;
}

std::vector<Deleted_s> notedOn(int id, const char* name) { return notedOn(find(id), name); }

void note(int component, std::vector<Deleted_s> all) {
    // Sorted, so that equal deletions give equal text in whatever order they came. With nothing to
    // note it hands over nullopt and no empty string, since HasDeletions asks just whether the
    // attribute is there.
    std::ranges::sort(all, {}, [](const Deleted_s& one) { return std::pair(one.type, one.place); });
    std::string text;
    for (const Deleted_s& one : all) text += (text.empty() ? "" : "\n") + textOf(one);
    db().SetAttribute(component, deletedNote, text.empty() ? std::nullopt : std::optional<store::Value_t>(text));
}

std::vector<std::pair<int, Deleted_s>> madeBy(int component) {
    std::set<std::pair<int, int>> gone;
    for (const Deleted_s& one : notedOn(component, deletedNote)) gone.emplace(one.type, one.place);
    const geoMatrix4x3_t toLocal = FrameOf(component).toLocal;
    std::map<int, int> places;        // the next one of each type
    std::map<int, int> placeOfWhole;  // of parts that the user has divided
    std::vector<std::pair<int, Deleted_s>> made;
    for (const int id : ChildrenInOrder(component)) {
        const int type = typeOf(id), whole = WholeOf(id);
        if (type == DB_ASSEMBLY) continue;  // comes and goes with its part
        Deleted_s one{type, 0, {}};
        if (const auto known = placeOfWhole.find(whole); whole && known != placeOfWhole.end()) {
            one.place = known->second;
        } else {
            // Places already noted as deleted are left free in the count: with 1 gone, the two
            // objects that remain get 0 and 2, as they had when three were there. Pieces of a
            // divided part share the place of the first of them.
            int& next = places[type];
            while (gone.contains({type, next})) ++next;
            one.place = next++;
            if (whole) placeOfWhole[whole] = one.place;
        }
        if (type != DB_POINT)
            for (const Vector_c& p : HullOf(id)) one.box.Add(geometry::TransformPoint(toLocal, p));
        made.emplace_back(id, one);
    }
    return made;
}

void noteMissing(int component, const std::vector<std::pair<int, Deleted_s>>& made) {
    std::set<std::pair<int, int>> there;  // a part is, as long as a piece of it is
    for (const auto& [id, one] : made)
        if (find(id)) there.emplace(one.type, one.place);
    std::vector<Deleted_s> all = notedOn(component, deletedNote);
    const size_t before = all.size();
    // Emplacing into the same set lets two deleted pieces of one part add a single entry, and none
    // if another piece is still there.
    for (const auto& [id, one] : made)
        if (there.emplace(one.type, one.place).second) all.push_back(one);
    if (all.size() > before) note(component, std::move(all));
}

bool isDeleting = false;

bool isEmpty(int component) {
    return std::ranges::all_of(db().Children(component), [](int id) { return typeOf(id) == DB_POINT; });
}

}  // namespace

DeletionByUser_c::DeletionByUser_c(const Ids_t& ids) : isOutermost(!std::exchange(isDeleting, true)) {
    // Within another one, during a run or in another database `made` stays empty, so the
    // destructor finds nothing to do.
    if (!isOutermost || RunningComponent() || store::CurrentDb() != store::DB_MODEL) return;
    const std::set<int> chosen(ids.begin(), ids.end());
    for (const int id : ids) {
        const store::Object_s* row = find(id);
        const int component = row ? row->father : 0;
        const store::Object_s* owner = find(component);
        if (!owner || !IsComponentType(owner->type) || made.contains(component) || chosen.contains(component)) continue;
        if (component == Model_i::Get()->GetEditedComponentId() || component == callbacks().GetEditedConnectionId()) continue;
        // Without one of its parts it makes something else.
        const Ids_t joined = TiedTo(*owner->record, Role_e::Joins);
        if (std::ranges::none_of(joined, [&](int part) { return chosen.contains(part); })) made[component] = madeBy(component);
    }
}

DeletionByUser_c::~DeletionByUser_c() {
    if (isOutermost) isDeleting = false;
    for (const auto& [component, objects] : made) {
        if (!find(component) || std::ranges::all_of(objects, [](const auto& one) { return find(one.first) != nullptr; })) continue;
        // Children that are all points count as nothing left; then the component goes, too, and
        // needs no note.
        if (isEmpty(component)) {
            Erase(component);
            continue;
        }
        noteMissing(component, objects);
        if (!ReasonOfStatus(component).empty()) MarkForRun(component);  // it may have been about what is gone
    }
}

bool HasDeletions(int component) { return find(component) && find(component)->Attribute(deletedNote); }

std::string WhichAreDeleted(const store::Object_s& component) {
    std::string text;
    for (const Deleted_s& one : notedOn(&component, deletedNote)) text += textOf({one.type, one.place, {}}) + '\n';
    return text;
}

void ForgetDeletions(int component) {
    if (HasDeletions(component)) db().SetAttribute(component, deletedNote, {});
}

void MirrorDeletions(int component) {
    std::vector<Deleted_s> all = notedOn(component, deletedNote);
    // z changes its sign, so its bounds swap: from 10 to 30 becomes from -30 to -10.
    for (Deleted_s& one : all)
        if (!one.box.IsEmpty()) one.box = {{one.box.min.x, one.box.min.y, -one.box.max.z}, {one.box.max.x, one.box.max.y, -one.box.min.z}};
    if (!all.empty()) note(component, std::move(all));
}

void StandInForDeleted(int component) {
    const Quiet_c quiet;
    for (const Deleted_s& one : notedOn(component, deletedNote)) {
        const std::shared_ptr<store::Record_s> blank = store::MakeRecord(one.type);
        if (!blank) continue;
        blank->type = one.type;
        if (auto* object = dynamic_cast<db_object_s*>(blank.get())) object->phase = 0;  // the component gives it one
        const int id = db().Insert(*blank, component);
        SetPlaceInRun(id, one.place);
        db().SetAttribute(id, standInNote, store::Value_t(textOf(one)));
    }
}

void DeleteAgain(int component) {
    if (!HasDeletions(component)) return;
    ForgetDeletions(component);
    const std::vector<std::pair<int, Deleted_s>> made = madeBy(component);
    Ids_t going;
    for (const auto& [id, one] : made)
        if (find(id)->Attribute(standInNote)) going.push_back(id);
    for (const int id : going) db().SetAttribute(id, standInNote, {});
    std::ranges::stable_partition(going, [](int id) { return typeOf(id) != DB_POINT; });  // those go with what they define
    for (const int id : going) Erase(id);
    if (find(component)) noteMissing(component, made);
}

geometry::Extrema_c BoxOfDeleted(int standIn) {
    const std::vector<Deleted_s> noted = notedOn(standIn, standInNote);
    return noted.empty() ? geometry::Extrema_c() : noted[0].box;
}

}  // namespace model::objects

/*
 * Compares the digest kept for a drawing with the model as it stands and gives a change code.
 * Questions about the list entry go through changeSince, which keeps the answers of compare by
 * entry, and asItStands puts them into a copy of the entry. For the drawing in the editor,
 * updates() holds a digest text for each numbered update, while the number itself lies in the
 * drawing's own store. beginUpdates has to run before countUpdate, which reads the last key of
 * that map.
 */
#include "plana/outdated.h"

#include <algorithm>
#include <map>
#include <optional>
#include <sstream>
#include <string>
#include <utility>
#include <variant>

#include "corpa/model/model.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/records/assembly.h"
#include "indexa/catalogs.h"
#include "plana/anchoring/members.h"
#include "plana/digests/answers.h"
#include "plana/digests/digest.h"
#include "plana/list.h"
#include "plana/making/making.h"
#include "plana/state.h"

namespace drawings {

namespace {

constexpr std::string_view calledName = "__drawing called after";

// The first difference found decides: a missing object, then its form, the records, the
// references, and last the quantity. A successor that passes skips the comparison of records.
int compare(const db_drawing_c_tag& entry, const Digest_s& digest) {
    if (entry.kind != KIND_GENERAL && entry.kind != KIND_MULTI && digest.quantity && !model().Find(entry.object)) {
        const int successor = successorOf(entry);
        if (!successor) return CHANGE_ALL_DELETED;
        if (!state().modelLibrary->IsNumbered(successor) || !isOfItsForm(successor, digest)) return CHANGE_PARTS;
    } else if (entry.object && isShownByAnother(entry.object, digest) && !isOfItsForm(entry.object, digest)) {
        return CHANGE_PARTS;
    } else if (const uint64_t records = recordsOf(digest.sources); records != digest.records) {
        // Working out a shape is saved for records that differ from those judged last; otherwise
        // the kept result counts again.
        auto& last = answers().shapes[entry.id];
        const bool isNew = last.first != records;
        // Where the forms differ, ~digest.shape stands in, a value that can't equal digest.shape.
        // So it counts as a change without calling shapeOf, unless the sizes turn out as they
        // were.
        if (isNew) last = {records, areFormsAsTheyWere(entry.object, digest.sources) ? shapeOf(digest.sources) : ~digest.shape};
        if (isNew && last.second != digest.shape && areSizesAsTheyWere(entry.object, digest.sources)) last.second = digest.shape;
        if (last.second != digest.shape) return CHANGE_PARTS;
    }
    if (!areReferencesAsTheyWere(digest.sources)) return CHANGE_PARTS;
    // Without an object or a known successor the quantity is 0. With 4 in the digest, 6 now gives
    // increased and 3 decreased.
    const bool isSuccessorKnown = std::ranges::count(digest.sources, FORM, &Source_s::kind) && successorOf(entry);
    const int quantity = entry.object || isSuccessorKnown ? quantityOf(entry) : 0;
    return quantity > digest.quantity ? CHANGE_QUANTITY_INCREASED : quantity < digest.quantity ? CHANGE_QUANTITY_DECREASED : CHANGE_NONE;
}

struct Updates_s {
    std::map<int32_t, std::string> digests;  // by number
    // The number whose digest was written to the list last.
    int32_t stored = 0;
};
Updates_s& updates() {
    static Updates_s updates;
    return updates;
}

constexpr const char* updatesKey = "updates";
int32_t updatesOf(const DrawingDb_c& db) {
    const model::store::Value_t number = db.store.Meta(updatesKey, 0);
    return std::holds_alternative<int32_t>(number) ? std::get<int32_t>(number) : 0;
}

// For the editor's drawing the digest goes under the present number too, and that number becomes
// the stored one, so isAsListed holds afterwards.
void write(const DrawingDb_c& db, const Digest_s& digest) {
    write(db.drawing, digest);
    if (&db == state().editor) {
        updates().digests[updatesOf(db)] = textOf(digest);
        updates().stored = updatesOf(db);
    }
}

}  // namespace

bool hasDigest(int drawing) {  // asked for each object that changes
    // The head has to fit into these characters; the rest of the digest isn't parsed here.
    constexpr size_t longestHead = 60;
    std::istringstream in(listedDigest(drawing).substr(0, longestHead));
    Digest_s head;
    return readHead(in, head);
}

std::string nameOfObject(const model::store::Store_c& store, int object) {
    const auto* assembly = store.Get<db_assembly_s>(object);
    const auto* part = store.Get<db_part_s>(assembly ? assembly->mainObject : object);
    return part ? part->name : "";
}

// The remembered name goes before the present one: if a part BEAM is renamed, its drawing BEAM
// still counts as named after it until noteShown remembers the new name.
bool isNamedAfterObject(const model::store::Store_c& store, int drawing, const std::string& name) {
    const model::store::Object_s* row = store.Find(drawing);
    const auto* entry = store.Get<db_drawing_c_tag>(drawing);
    const auto* called = row ? std::get_if<std::string>(row->Attribute(calledName)) : nullptr;
    if (!entry || (!entry->object && !called)) return false;  // a deleted object leaves 0
    return name == (called ? *called : nameOfObject(store, entry->object));
}

void beginUpdates() {
    const DrawingDb_c& db = *state().editor;
    updates() = {{{updatesOf(db), listedDigest(db.drawing)}}, updatesOf(db)};
}

// Counts on from the highest number with a digest, not from the present one. With digests for 3, 4
// and 5 and the drawing back at 3, the next is 6, so those of 4 and 5 aren't overwritten.
void countUpdate(DrawingDb_c& db) {
    if (&db == state().editor) db.store.SetMeta(updatesKey, updates().digests.rbegin()->first + 1);
}

// Call it after countUpdate, or it replaces the digest of the update before. The list and the
// stored number stay as they are.
void noteUpdate(DrawingDb_c& db) {
    const auto* entry = model().Get<db_drawing_c_tag>(db.drawing);
    if (entry && state().modelLibrary) updates().digests[updatesOf(db)] = textOf(digestOf(db, *entry));
}

bool isAsListed(const DrawingDb_c& db) { return &db != state().editor || updatesOf(db) == updates().stored; }

bool isRight(const DrawingDb_c& db, const db_drawing_c_tag& entry) {
    // changeSince answers CHANGE_NONE without a digest as well, hence the question for one first.
    if (isAsListed(db)) return hasDigest(db.drawing) && changeSince(entry) == CHANGE_NONE;
    const auto known = updates().digests.find(updatesOf(db));
    const std::optional<Digest_s> digest = known == updates().digests.end() ? std::nullopt : read(known->second);
    return digest && compare(entry, *digest) == CHANGE_NONE;
}

// An unknown number leaves the entry alone; a text that can't be read marks it as changed.
void noteTakenBack(const DrawingDb_c& db, db_drawing_c_tag& entry) {
    const auto known = updates().digests.find(updatesOf(db));
    if (known == updates().digests.end()) return;
    if (const std::optional<Digest_s> digest = read(known->second))
        write(db, *digest);
    else
        setChange(entry, CHANGE_PARTS);
}

void noteShown(DrawingDb_c& db) {
    const auto* entry = model().Get<db_drawing_c_tag>(db.drawing);
    if (!entry || !state().modelLibrary) return;
    // The kept shape was judged against the digest that is replaced now.
    answers().shapes.erase(db.drawing);
    write(db, digestOf(db, *entry));
    if (entry->object) model().SetAttribute(db.drawing, calledName, nameOfObject(model(), entry->object));
    if (passedOnBy(db.drawing)) model().SetAttribute(db.drawing, passedName, {});
}

void notePassed(DrawingDb_c& db) {
    // Has to be read before noteShown overwrites it. If 4 pieces were noted and there are 6 now,
    // the 4 is put back and compare still reports the increase.
    const std::optional<Digest_s> before = read(db.drawing);
    noteShown(db);
    std::optional<Digest_s> now = read(db.drawing);
    if (!before || !now) return;
    now->quantity = before->quantity;
    write(db, *now);
}

// The other contents of the digest stay, so a changed form is still reported.
void noteQuantity(int drawing) {
    std::optional<Digest_s> digest = read(drawing);
    const auto* entry = model().Get<db_drawing_c_tag>(drawing);
    if (!digest || !entry || !model().Find(entry->object)) return;
    digest->quantity = quantityOf(*entry);
    write(drawing, *digest);
}

int changeSince(const db_drawing_c_tag& entry) {
    static std::pair<uint64_t, int> revision;
    // A new catalogue revision or another reading of references drops the answers for all
    // drawings.
    if (const std::pair now(catalogRevision(), model::GetReferenceReadings()); now != revision) {
        answers().changes.clear();
        revision = now;
    }
    if (const auto known = answers().changes.find(entry.id); known != answers().changes.end()) return known->second;
    const std::optional<Digest_s> digest = state().modelLibrary ? read(entry.id) : std::nullopt;
    const int change = digest ? compare(entry, *digest) : CHANGE_NONE;
    return answers().changes[entry.id] = change;
}

bool hasPieceOfItsDigest(const db_drawing_c_tag& entry) {
    const std::optional<Digest_s> digest = model().Find(entry.object) ? read(entry.id) : std::nullopt;
    return digest && std::ranges::count(digest->sources, FORM, &Source_s::kind) && isOfItsForm(entry.object, *digest);
}

db_drawing_c_tag asItStands(const db_drawing_c_tag& stored) {
    db_drawing_c_tag entry = stored;
    if (const int successor = successorOf(stored)) entry.object = successor;
    if (const std::string name = nameByMark(stored); !name.empty())  // undo, too, gives an object another mark
        entry.bits = name == entry.key ? entry.bits & ~STATUS_MARK_CHANGED : entry.bits | STATUS_MARK_CHANGED;
    // Asks with the stored entry: with the successor filled in, compare would find the object
    // present and take another branch.
    const int change = entry.bits & STATUS_MARK_CHANGED && isSuperfluous(stored) ? int(CHANGE_ALL_DELETED) : changeSince(stored);
    if (change == CHANGE_NONE) return entry;
    // A lesser change doesn't replace a graver one: CHANGE_PARTS stays when the quantity has
    // grown, but gives way to CHANGE_ALL_DELETED.
    const bool worseKnown = entry.status == CHANGE_ALL_DELETED || (entry.status == CHANGE_PARTS && change != CHANGE_ALL_DELETED);
    if (!worseKnown) setChange(entry, change);
    if (entry.issue & STATUS_ISSUED) entry.issue |= STATUS_CHANGED_AFTER_ISSUE;
    return entry;
}

}  // namespace drawings

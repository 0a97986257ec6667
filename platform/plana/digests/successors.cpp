// Equal objects share a drawing, which names one of them. Who takes its place when that is gone or has another mark.

#include "plana/digests/answers.h"

#include <algorithm>
#include <optional>
#include <string>
#include <variant>

#include "corpa/model/model.h"
#include "plana/classes/values.h"
#include "plana/digests/digest.h"
#include "plana/list.h"
#include "plana/making/making.h"
#include "plana/outdated.h"
#include "plana/state.h"

namespace drawings {

// Gives the object that the drawing showed before passOn first changed it, or 0 when it was not
// passed on, is gone, or the attribute has another type.
int passedOnBy(int drawing) {
    const model::store::Object_s* row = model().Find(drawing);
    const auto* object = row ? std::get_if<int32_t>(row->Attribute(passedName)) : nullptr;
    return object ? *object : 0;
}

// The 0 for other kinds also serves as the test for drawings that do not stand for an object.
int typeDrawnBy(int kind) { return kind == KIND_SINGLE_PART ? DB_PART : kind == KIND_ASSEMBLY || kind == KIND_CAST_UNIT ? DB_ASSEMBLY : 0; }

// Finds the object whose name in this kind and sheet would be the key that the drawing has now, or
// 0. The first object of each position stands for its equals.
int objectCalledAs(const db_drawing_c_tag& entry) {
    const int type = typeDrawnBy(entry.kind);
    if (!type) return 0;
    // One table for each pair of kind and sheet, filled at the first question. Later questions
    // read it and do not go through the positions again.
    const auto [marks, isNew] = answers().marks.try_emplace({entry.kind, entry.sheet});
    if (isNew)
        for (const auto& [position, objects] : positions()) {
            // Where two positions give the same key, emplace keeps the first.
            std::string key;
            if (std::get<0>(position) == type && std::get<2>(position) && all().CanHaveDrawing(entry.kind, objects.front()) &&
                grdrDrawingName_c::GetDrawingName(entry.kind, objects.front(), entry.sheet, key))
                marks->second.emplace(key, objects.front());
        }
    const auto found = marks->second.find(entry.key);
    return found == marks->second.end() ? 0 : found->second;
}

// Gives the name that the drawing should have by the present mark of its object or successor. It
// is empty when that can't be told: another kind, no model library, an object that is gone or not
// numbered.
std::string nameByMark(const db_drawing_c_tag& entry) {
    std::string key;
    const int successor = successorOf(entry), object = successor ? successor : entry.object;
    // The library is tested before it is used, so the order of these conditions matters.
    const bool isKnown =
        typeDrawnBy(entry.kind) && state().modelLibrary && model().Find(object) && state().modelLibrary->IsNumbered(object);
    return isKnown && grdrDrawingName_c::GetDrawingName(entry.kind, object, entry.sheet, key) ? key : std::string();
}

// While the object exists, only a drawing that was passed on has a successor, and that is the
// object it names now. Once the object is gone, whatever bears the mark in the name takes its
// place.
int successorOf(const db_drawing_c_tag& entry) {
    if (!typeDrawnBy(entry.kind) || !state().modelLibrary) return 0;
    if (model().Find(entry.object)) return passedOnBy(entry.id) ? entry.object : 0;
    return objectCalledAs(entry);
}

// An empty name means unknown and does not count as a change.
bool HasLeftItsName(const db_drawing_c_tag& entry) {
    const std::string name = nameByMark(entry);
    return !name.empty() && name != entry.key;
}

// Three things must hold: another drawing has the new name, that one bears it rightly, and no
// object is called by the old name. If "[A/1]" should be "[A/2]", it is superfluous when "[A/2]"
// is rightly named and nothing has the mark A/1.
bool isSuperfluous(const db_drawing_c_tag& entry) {
    if (!HasLeftItsName(entry)) return false;
    const std::string name = nameByMark(entry);
    const auto* other = model().Get<db_drawing_c_tag>(all().FindDrawing(name));
    return other && other->id != entry.id && nameByMark(*other) == other->key && !objectCalledAs(entry);
}

// Looks through the drawings of all equal objects and returns the first one that waits for this
// name, or 0.
int DrawingOnItsWayTo(const std::string& nameKey, int object) {
    for (const int equal : equalsOf(object))
        for (const int drawing : model().Referrers(equal, DB_DRAWING)) {
            const auto& entry = *model().Get<db_drawing_c_tag>(drawing);
            std::string key;
            // Referrers may also give drawings that merely contain the object, hence the
            // comparison with entry.object. Locked drawings do not count as being on their way.
            if (entry.exists && entry.object == equal && entry.bits & STATUS_MARK_CHANGED && !(entry.lock & LOCK_LOCKED) &&
                grdrDrawingName_c::GetDrawingName(entry.kind, equal, entry.sheet, key) && key == nameKey)
                return drawing;
        }
    return 0;
}

// A digest without a FORM gives 0, as there is nothing to compare the object with.
int likeShown(const db_drawing_c_tag& entry) {
    const int object = objectCalledAs(entry);
    const std::optional<Digest_s> digest = object ? read(entry.id) : std::nullopt;
    const bool isKnown = digest && std::ranges::count(digest->sources, FORM, &Source_s::kind);
    return isKnown && isOfItsForm(object, *digest) ? object : 0;
}

// Cuts the mark out of the key and looks it up among the old marks. "B [P/7 - 2]" with sheet 2
// loses " - 2]" at its end and gives "P/7".
int heirOf(const db_drawing_c_tag& entry, const OldMarks_t& marks) {
    const std::string sheet = (entry.sheet > 1 ? " - " + std::to_string(entry.sheet) : "") + "]";
    // Without a bracket find gives npos, and adding 1 makes that 0, which the next condition
    // catches.
    const size_t begin = entry.key.find('[') + 1;
    if (!typeDrawnBy(entry.kind) || !begin || !entry.key.ends_with(sheet)) return 0;
    const auto heir = marks.find({typeDrawnBy(entry.kind), entry.key.substr(begin, entry.key.size() - begin - sheet.size())});
    return heir != marks.end() && all().CanHaveDrawing(entry.kind, heir->second) ? heir->second : 0;
}

// Gives the drawing another object. The digest is rewritten only if it was in order and the new
// object has the same form; otherwise it stays, and the difference can still be noticed.
void passOn(int drawing, int object) {
    changeEntryQuietly(drawing, [&](db_drawing_c_tag& entry) {
        // Only the first passing is recorded, so after several the attribute still names the
        // object of the beginning.
        if (!passedOnBy(drawing)) model().SetAttribute(drawing, passedName, int32_t(entry.object));
        entry.object = object;
        std::optional<Digest_s> digest = read(drawing);
        const bool isRight = digest && !(entry.bits & STATUS_MARK_CHANGED) && state().modelLibrary->IsNumbered(object);
        if (!isRight || !isOfItsForm(object, *digest)) return;
        Source_s own;  // as the other one was; what changes from now on is noticed
        own.object = object;
        own.kind = model().Get<db_part_s>(object) ? KIND_SINGLE_PART : KIND_ASSEMBLY;
        // Names of attributes and forms hold for the new object too. The rest described the old
        // one and gives way to a single source for the new one, before records and shape are
        // computed again.
        std::erase_if(digest->sources, [](const Source_s& source) { return source.kind != ATTRIBUTES && source.kind != FORM; });
        digest->sources.push_back(own);
        digest->records = recordsOf(digest->sources);
        digest->shape = shapeOf(digest->sources);
        write(drawing, *digest);
    });
}

}  // namespace drawings

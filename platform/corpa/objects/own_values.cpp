/*
 * Keeps the values that a user has changed on the objects of a component when it runs again. For a
 * changed field, an attribute with the prefix `madeAs` notes what the component had given, while
 * the record itself holds the user's value. NoteOwnValues writes these notes at a change. After a
 * run, KeepOwnValues compares the noted value, the component's new one and the user's: where the
 * component gives the same as before, the user's stays, and otherwise it is lost, unless the two
 * changes to a flat profile can be merged. KeepJoining does the same for one field on a record
 * that it is handed.
 */
#include "corpa/objects/own_values.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <map>
#include <optional>
#include <utility>

#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/own_deletions.h"
#include "corpa/objects/pieces.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/runs.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/store/fields.h"

namespace model::objects {

namespace {

const std::string madeAs = ownValueNote;
const std::string profileField = "profile";
// Adds up over the calls of KeepOwnValues until TakeLostValues asks for it.
bool isSomeLost = false;

// The fields that don't depend on where the object stands, by name: "hole", "seams.0.size", "place.depthOffset".
class Values_c : public store::FieldVisitor_i {
public:
    std::map<std::string, store::Value_t> values;
    // When false, a visit fills `values` from the record; when true, it writes them into the
    // record instead.
    bool isWriting = false;  // those that are listed

private:
    static bool IsOwn(std::string_view name) {
        static constexpr std::string_view names[] = {"name",
                                                     "profile",
                                                     "material",
                                                     "finish",
                                                     "group",
                                                     "standard",
                                                     "size",
                                                     "hole",
                                                     "extraLength",
                                                     "cutLength",
                                                     "slotX",
                                                     "slotY",
                                                     "slotDirection",
                                                     "slotType",
                                                     "slots",
                                                     "structure",
                                                     "assemblyType",
                                                     "threadIn",
                                                     "seams",
                                                     "reference",
                                                     "around",
                                                     "shop",
                                                     "process",
                                                     "electrodeClass",
                                                     "electrodeStrength",
                                                     "inspection",
                                                     "electrodeCoefficient",
                                                     "connectAssemblies",
                                                     "partNumber",
                                                     "assemblyNumber",
                                                     "place",
                                                     "contour",
                                                     "perfLength",
                                                     "direction"};
        return std::ranges::count(names, name) > 0;
    }
    // The list of names holds for the top level; inside a struct every field that comes here
    // counts, as its struct was let in by name. In writing, a value of another type than the field
    // is passed over.
    template <class T>
    void Take(std::string_view name, T& value) {
        if (prefix.empty() && !IsOwn(name)) return;
        const std::string path = prefix + std::string(name);
        if (!isWriting)
            values[path] = value;
        else if (const auto found = values.find(path); found != values.end())
            if (const T* given = std::get_if<T>(&found->second)) value = *given;
    }
    void Value(std::string_view name, int32_t& v) override { Take(name, v); }
    void Value(std::string_view name, std::string& v) override { Take(name, v); }
    void Numbers(std::string_view name, double* v, size_t n) override {
        if (n == 1) return Take(name, *v);
        // Arrays count inside a struct alone, number by number: item 1 of an array `a` in the
        // first seam is "seams.0.a.1".
        for (size_t i = 0; i < n && !prefix.empty(); ++i) Take(std::string(name) + '.' + std::to_string(i), v[i]);
    }
    // Takes single directions; positions depend on where the object stands. The prefix is set by
    // hand, or Take would turn down "x", "y" and "z" as unlisted names.
    void Places(std::string_view name, Vector_c* p, size_t n, bool isDirection) override {
        if (!isDirection || n != 1 || !IsOwn(name)) return;
        prefix = std::string(name) + '.';
        Take("x", p->x);
        Take("y", p->y);
        Take("z", p->z);
        prefix.clear();
    }
    size_t BeginList(std::string_view name, size_t size, size_t) override {
        list = name;
        element = 0;
        return size;
    }
    // Goes one level deep, so a struct within a struct is refused. An element of a list comes
    // without a name and gets the list's name and its number, which is why BeginList has to come
    // first and start again at 0.
    bool BeginStruct(std::string_view name) override {
        if (!prefix.empty() || !IsOwn(name.empty() ? list : name)) return false;
        prefix = name.empty() ? list + '.' + std::to_string(element++) + '.' : std::string(name) + '.';
        return true;
    }
    void EndStruct() override { prefix.clear(); }

    std::string prefix, list;
    int element = 0;
};

// The bolts of a group, in its own system: one value, as rows come and go.
const std::string patternOfBolts = "positions";

// Bolts at (0, 0) and (70, 0) give "0.00 0.00;70.00 0.00;". Adding 0.0 turns a negative zero into
// a plain one, which would else print with a sign and look like a change.
std::string patternOf(const db_bolt_s& bolts) {
    std::string pattern;
    for (const Vector_c& p : bolts.positions) {
        char text[80];
        std::snprintf(text, sizeof text, "%.2f %.2f;", p.x + 0.0, p.y + 0.0);
        pattern += text;
    }
    return pattern;
}

Values_c valuesOf(const store::Record_s& record) {
    Values_c found;
    const_cast<store::Record_s&>(record).Visit(found);  // it only reads
    // The visitor leaves positions out, so the pattern is added here; writing the values back
    // doesn't restore it either, and KeepOwnValues does that itself.
    if (const auto* bolts = dynamic_cast<const db_bolt_s*>(&record)) found.values[patternOfBolts] = patternOf(*bolts);
    return found;
}

bool isSame(const store::Value_t& a, const store::Value_t& b) {  // but for the noise of another place
    constexpr double noise = 1e-4;
    const auto *one = std::get_if<double>(&a), *other = std::get_if<double>(&b);
    // 12 and 12.00005 are the same, 12 and 12.001 aren't. Texts and whole numbers have to match
    // exactly.
    return one && other ? std::abs(*one - *other) < noise : a == b;
}

// The result is a copy with the prefix cut off, so callers can change the attributes while they go
// through it.
std::map<std::string, store::Value_t> notesIn(const store::Attributes_t* attributes) {  // by field
    std::map<std::string, store::Value_t> notes;
    if (!attributes) return notes;
    for (const auto& [name, value] : *attributes)
        if (name.Text().starts_with(madeAs)) notes.emplace(name.Text().substr(madeAs.size()), value);
    return notes;
}

std::map<std::string, store::Value_t> notesOf(const store::Object_s& row) { return notesIn(row.attributes.get()); }

bool isOfComponent(int id) {
    const store::Object_s* row = find(id);
    const store::Object_s* father = row ? find(row->father) : nullptr;
    return father && IsComponentType(father->type);
}

// A plate that the user has made thicker stays so when the component makes it wider.
std::optional<std::string> mergedFlat(const std::string& made, const std::string& now, const std::string& own) {
    // Halves can be told apart only in a flat profile with a single star.
    for (const std::string* one : {&made, &now, &own})
        if (GetProfileSize(*one).type != FlatProfile || std::ranges::count(*one, '*') != 1) return {};
    const auto half = [](const std::string& profile, bool isSecond) {
        const size_t star = profile.find('*');
        return isSecond ? profile.substr(star + 1) : profile.substr(0, star);
    };
    std::string merged;
    // Each half goes to whoever changed it. Made as PL10*200, now PL10*250 and set by the user to
    // PL15*200, it becomes PL15*250. If the component gives PL12*250, both have changed the first
    // half and nothing is merged. The halves are compared as text.
    for (const bool isSecond : {false, true}) {
        const std::string given = half(made, isSecond), changed = half(own, isSecond);
        if (given != changed && given != half(now, isSecond)) return {};
        merged += (isSecond ? "*" : "") + (given != changed ? changed : half(now, isSecond));
    }
    return merged;
}

// What the component would have given, had it not been asked for a plate as thick as the user's.
store::Value_t withoutOwnThickness(const store::Value_t& made, const store::Value_t& now, const store::Value_t& own) {
    const auto *before = std::get_if<std::string>(&made), *after = std::get_if<std::string>(&now), *users = std::get_if<std::string>(&own);
    if (!before || !after || !users || before->find('*') == std::string::npos) return now;
    const size_t star = after->find('*');
    // A run may have used the user's thickness, as told by OwnThicknesses. Made as PL10*200, now
    // PL15*250 and the user's PL15*200, it gives PL10*250, which mergedFlat then joins to
    // PL15*250. With PL15*250 left as it is, the first half would count as changed by both, and
    // the user's value would be lost.
    const bool isAsked = star != std::string::npos && after->substr(0, star) == users->substr(0, users->find('*'));
    return isAsked ? before->substr(0, before->find('*')) + after->substr(star) : now;
}

double thicknessOf(const store::Value_t& profile) {  // 0: of no plate
    const auto* name = std::get_if<std::string>(&profile);
    const ProfileSize_s size = name ? GetProfileSize(*name) : ProfileSize_s();
    return size.type == FlatProfile ? size.Thickness() : 0;
}

// Gives nothing if the user's value can't stay: the component has changed its mind about a field
// that isn't a flat profile, or about the same half of one.
std::optional<store::Value_t> ownValue(const store::Value_t& made, const store::Value_t& now, const store::Value_t& own) {
    if (isSame(now, made)) return own;
    const auto *before = std::get_if<std::string>(&made), *after = std::get_if<std::string>(&now), *users = std::get_if<std::string>(&own);
    return before && after && users ? mergedFlat(*before, *after, *users) : std::nullopt;
}

}  // namespace

void NoteOwnValues(const store::Record_s& before, const store::Record_s& now) {
    // What a component changes during its run is its own value, not the user's.
    if (RunningComponent() || !isOfComponent(now.id)) return;
    const Values_c old = valuesOf(before), given = valuesOf(now);
    bool isChanged = false;
    for (const auto& [name, value] : given.values) {
        const auto made = old.values.find(name);
        // A field that wasn't there before, such as one of an added seam, has no given value to
        // note.
        if (made == old.values.end() || isSame(made->second, value)) continue;
        isChanged = true;
        const std::string note = madeAs + name;
        // The first note stays: when a user goes from 10 to 15 and then to 20, it still says 10,
        // which is what the component gave.
        if (!find(now.id)->Attribute(note)) db().SetAttribute(now.id, note, made->second);
        const int component = find(now.id)->father;
        const auto* joint = read<db_joint_c_tag>(component);
        const bool isOurs = joint && joint->joint_no > 0 && !joint->definition;
        // A new thickness concerns the other parts of the joint too, so it has to run again; a new
        // width alone doesn't ask for that.
        if (isOurs && name == profileField && thicknessOf(made->second) != thicknessOf(value)) MarkForRun(component);
    }
    if (isChanged) ForgetLoss(find(now.id)->father);
}

std::string OwnThicknesses(int component) {
    std::string told;
    int place = 0;
    for (const int id : ChildrenInOrder(component)) {
        const auto* plate = read<db_part_s>(id);
        if (!plate || typeOf(id) != DB_PART) continue;
        const store::Value_t* made = find(id)->Attribute(madeAs + profileField);
        const double given = made ? thicknessOf(*made) : 0, own = thicknessOf(plate->profile);
        char text[80];
        // `place` counts all parts, also those that aren't told, so that it stays the part's
        // number in the order of children. If the second part went from 10 to 15, the text is "1
        // 10 15 ".
        std::snprintf(text, sizeof text, "%d %g %g ", place++, given, own);
        if (given > 0 && own > 0 && given != own) told += text;
    }
    return told;
}

// `before` is the record as it was ahead of the run, with the user's values; the store already
// holds what the run has made. An object that has become another type is left alone, which the
// cast of the bolts below relies on.
void KeepOwnValues(const store::Record_s& before) {
    const store::Object_s* row = find(before.id);
    if (!row || row->record->type != before.type) return;
    const std::map<std::string, store::Value_t> notes = notesOf(*row);
    if (notes.empty()) return;
    const Values_c own = valuesOf(before), made = valuesOf(*row->record);
    Values_c kept;
    for (const auto& [name, value] : notes) {
        const bool isPlace = madeAs + name == ownPlaceNote;
        if (isPlace && std::holds_alternative<std::string>(value)) continue;  // it has been moved there
        const auto now = made.values.find(name), users = own.values.find(name);
        const bool isKnown = now != made.values.end() && users != own.values.end();
        // Both agree already, so there is nothing to write, and the note stays for later runs.
        if (isKnown && isSame(now->second, users->second)) continue;
        const store::Value_t given = isKnown && name == profileField ? withoutOwnThickness(value, now->second, users->second)
                                     : isKnown                       ? now->second
                                                                     : store::Value_t();
        if (const auto mine = isKnown ? ownValue(value, given, users->second) : std::nullopt) {
            kept.values.emplace(name, *mine);
            // The note moves on to what the component gives now, or the next run would take this
            // change for a new one.
            db().SetAttribute(before.id, madeAs + name, given);
            continue;
        }
        // A field that has gone, such as one of a seam that is no longer made, drops its note
        // silently. It counts as a loss if the component gives another value, or if a place was
        // noted without how far.
        isSomeLost |= isKnown || isPlace;
        db().SetAttribute(before.id, madeAs + name, {});
    }
    if (kept.values.empty()) return;
    kept.isWriting = true;
    const std::shared_ptr<store::Record_s> changed = find(before.id)->record->Clone();
    changed->Visit(kept);
    // The pattern is just a text for comparing, rounded to two decimals, so the exact positions
    // come from the user's record. The distances and the shape go with them, or they would
    // describe other bolts than those that are there.
    if (auto* bolts = dynamic_cast<db_bolt_s*>(changed.get()); bolts && kept.values.contains(patternOfBolts)) {
        const auto& users = static_cast<const db_bolt_s&>(before);
        bolts->positions = users.positions;
        bolts->distX = users.distX;
        bolts->distY = users.distY;
        bolts->shape = users.shape;
    }
    db().Update(*changed);
}

// Puts the user's value into `made` if both records are of this type and the component still gives
// what was noted. False lets the caller try the next type.
template <class Connector>
bool keepJoining(store::Record_s& made, const store::Record_s& before, const store::Value_t& given) {
    auto* now = dynamic_cast<Connector*>(&made);
    const auto* users = dynamic_cast<const Connector*>(&before);
    if (!now || !users || given != store::Value_t(now->connectAssemblies)) return false;
    now->connectAssemblies = users->connectAssemblies;
    return true;
}

// Changes the record in place and doesn't store it. Without an earlier record or a note, it leaves
// it as it is. The object has to be in the store already, as its attributes are read without a
// check.
void KeepJoining(store::Record_s& made) {
    const std::shared_ptr<const store::Record_s> before = BeforeRun(made.id);
    const store::Value_t* given = before ? find(made.id)->Attribute(madeAs + "connectAssemblies") : nullptr;
    if (given && !keepJoining<db_weld_s>(made, *before, *given)) keepJoining<db_bolt_s>(made, *before, *given);
}

// Asking also resets it, so a loss is told once.
bool TakeLostValues() { return std::exchange(isSomeLost, false); }

std::set<std::string> OwnFields(const store::Attributes_t* attributes) {
    std::set<std::string> fields;
    for (const auto& [name, value] : notesIn(attributes)) fields.insert(name);
    // KeepOwnValues restores these three with the positions, though they have no notes of their
    // own.
    if (fields.contains(patternOfBolts)) fields.insert({"distX", "distY", "shape"});
    return fields;
}

// Deleted parts count as well, and they leave no child behind that could carry a note.
bool HasOwnValues(int component) {
    return HasDeletions(component) || std::ranges::any_of(db().Children(component), [](int id) {
               bool isAny = false;
               if (const auto& attributes = find(id)->attributes)
                   attributes->Each([&](const std::string& name, const auto&) { isAny |= name.starts_with(madeAs); });
               return isAny;
           });
}

// Clears the notes but not the values: the record keeps them until a run gives others, which
// KeepOwnValues then no longer holds back.
void ForgetOwnValues(int id) {
    const store::Object_s* row = find(id);
    if (!row) return;
    for (const auto& [name, value] : notesOf(*row)) db().SetAttribute(id, madeAs + name, {});
}

}  // namespace model::objects

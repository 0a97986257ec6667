/*
 * Reads and writes typed attributes on objects, keeps the label for objects created next, and
 * holds a working list for editing several objects at once. Each call first turns its identifier
 * into an object and a store, with 7 leading to the project object in the model database. Writes
 * pass the lock check, reach the store and are then reported to the callbacks. AttributeList_c
 * collects changes in memory, and its Store sends them through the same SetAttribute and
 * RemoveAttribute, so locks and callbacks apply there too.
 */
#include "corpa/objects/attributes.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "corpa/model/callbacks.h"
#include "corpa/model/model.h"
#include "corpa/model/privileges.h"
#include "corpa/objects/access.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/modify.h"
#include "corpa/records/service_records.h"

namespace model {

using namespace objects;

namespace {

constexpr int ProjectObject = 7;  // what callers pass in its place

// The model's own databases hold the project object; in the others only real identifiers count.
int objectOf(int id, bool make = false) {
    // Other identifiers up to 10 answer 0, which callers treat as no object.
    if (id != ProjectObject) return id > 10 ? id : 0;
    store::Store_c& model = store::Db(store::DB_MODEL);
    const Ids_t projects = model.Ids(DB_PROJECT);
    // Without `make` a missing project object answers 0, so merely reading never creates one.
    if (!projects.empty() || !make) return projects.empty() ? 0 : projects.front();
    db_project_c_tag project;
    return model.Insert(project);
}

// Has to agree with objectOf: the project's identifier is valid in the model database, whatever
// db() is at the time.
store::Store_c& storeOf(int id) { return id == ProjectObject ? store::Db(store::DB_MODEL) : db(); }

const Value_t* valueOf(int id, const std::string& name) {
    const int object = objectOf(id);
    const store::Object_s* row = object ? storeOf(id).Find(object) : nullptr;
    return row ? row->Attribute(name) : nullptr;
}

// Ten significant digits serve for display: 2.0 becomes "2" and 0.1 stays "0.1". The exact value
// travels in AttributeRow_s::number.
std::string textOf(const Value_t& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    char number[40];
    if (const auto* whole = std::get_if<int32_t>(&value))
        std::snprintf(number, sizeof number, "%d", *whole);
    else
        std::snprintf(number, sizeof number, "%.10g", std::get<double>(value));
    return number;
}

struct Labels_s {
    std::string current;
    std::vector<std::string> connections;
};
Labels_s& labels() {  // for objects created next; the commit empties it
    struct Emptied_c : store::StoreListener_i {
        Labels_s* labels;
        // Only the current label is emptied; labels saved by PushConnectionLabel stay, and a later
        // pop brings them back.
        void OnCommit(std::span<const store::Change_s>, store::Reason_e) override { labels->current.clear(); }
    };
    static Labels_s all;
    static Emptied_c listener;
    // The static initialiser registers the listener once, at the first use of any label, and sets
    // its pointer before a commit can reach it.
    static const bool listening = (listener.labels = &all, store::Db(store::DB_MODEL).AddListener(&listener), true);
    (void)listening;
    return all;
}

}  // namespace

bool ObjectAttributes_i::GetAttribute(int id, const std::string& name, int& out) {
    const Value_t* value = valueOf(id, name);
    if (!value) return false;
    if (const auto* whole = std::get_if<int32_t>(value)) {
        out = *whole;
        return true;
    }
    const auto* number = std::get_if<double>(value);
    // A stored 3.0 is read as 3, while 3.5, a NaN or a number beyond the int range is refused and
    // `out` stays untouched.
    if (!number || *number != std::floor(*number) || std::abs(*number) > 2147483647.0) return false;
    out = int(*number);
    return true;
}

// Takes whole numbers as well, so it also succeeds where the int overload does.
bool ObjectAttributes_i::GetAttribute(int id, const std::string& name, double& out) {
    const Value_t* value = valueOf(id, name);
    if (!value || std::holds_alternative<std::string>(*value)) return false;
    out = std::holds_alternative<double>(*value) ? std::get<double>(*value) : std::get<int32_t>(*value);
    return true;
}

bool ObjectAttributes_i::GetAttribute(int id, const std::string& name, std::string& out) {
    const Value_t* value = valueOf(id, name);
    const auto* text = value ? std::get_if<std::string>(value) : nullptr;
    if (!text) return false;
    out = *text;
    return true;
}

int ObjectAttributes_i::SetAttribute(int id, const std::string& name, const Value_t& value) {
    if (name.empty()) return 0;
    // The lock itself can always be changed, or nobody could take it away.
    if (id != ProjectObject && name != "OBJECT_LOCKED" && productmodel::RefuseLocked(id)) return 0;
    // The comparison includes the type, so a double 1.0 written over an integer 1 is a change. As
    // the lock is asked first, a locked object answers 0 even for a value it already has.
    if (const Value_t* now = valueOf(id, name); now && *now == value) return 2;
    const int object = objectOf(id, true);
    if (!object || !storeOf(id).SetAttribute(object, name, value)) return 0;
    // Any value but the integer 1 opens the lock, and what was held back by it can then run.
    if (name == "OBJECT_LOCKED" && value != Value_t(1)) RunHeldBy(id);
    callbacks().CheckUserAttributeChange(id, name);
    return 1;
}

// An attribute that is not there answers false, just as a refusal does; Store therefore asks
// valueOf first.
bool ObjectAttributes_i::RemoveAttribute(int id, const std::string& name) {
    if (!valueOf(id, name) || (id != ProjectObject && name != "OBJECT_LOCKED" && productmodel::RefuseLocked(id))) return false;
    if (!storeOf(id).SetAttribute(objectOf(id), name, std::nullopt)) return false;
    if (name == "OBJECT_LOCKED") RunHeldBy(id);
    callbacks().CheckUserAttributeChange(id, name);
    return true;
}

std::vector<AttributeRow_s> ObjectAttributes_i::GetAttributes(int id) {
    std::vector<AttributeRow_s> rows;
    const int object = objectOf(id);
    const store::Object_s* row = object ? storeOf(id).Find(object) : nullptr;
    if (!row || !row->attributes) return rows;
    for (const auto& [name, value] : *row->attributes) {
        AttributeRow_s& one = rows.emplace_back();
        one.name = name;
        // The type is the index within Value_t, so the order of its alternatives has to stay
        // integer, double, text.
        one.type = int(value.index());
        one.text = textOf(value);
        one.number = one.type == 0 ? std::get<int32_t>(value) : one.type == 1 ? std::get<double>(value) : 0;
        one.row = int(rows.size());
        // The owner is the identifier as passed, so a row of the project keeps 7 and
        // UpdateAttribute finds its way back.
        one.owner = id;
    }
    return rows;
}

AttributeList_c& ObjectAttributes_i::AttributeList() {
    static AttributeList_c list;
    return list;
}

// For types 0 and 1 the number counts and the text is ignored; type 0 drops any fraction. A value
// that was already so also answers true.
bool ObjectAttributes_i::UpdateAttribute(const AttributeRow_s& row) {
    const Value_t value = row.type == 0 ? Value_t(int32_t(row.number)) : row.type == 1 ? Value_t(row.number) : Value_t(row.text);
    return SetAttribute(row.owner, row.name, value) > 0;
}

bool ObjectAttributes_i::IsReservedName(const std::string& name) { return name.starts_with("__") || name == privilegePassword; }

bool ObjectAttributes_i::IsMainViewAttributeUsed(int id) {
    std::string view;
    int number = 0;
    // Both types are tried because texts do not convert; an empty text or a zero counts as unused.
    return (GetAttribute(id, "FixedMainView", view) && !view.empty()) || (GetAttribute(id, "FixedMainView", number) && number != 0);
}

bool ObjectAttributes_i::SetObjectLabel(const std::string& label) {
    labels().current = label;
    return true;
}

std::string ObjectAttributes_i::GetObjectLabel() { return labels().current; }

// Saves the current label on a stack, so nested connections each get theirs back through
// PopConnectionLabel. When it answers false nothing was saved, and a pop would take the label of
// an outer connection.
bool ObjectAttributes_i::PushConnectionLabel(int id) {  // what a connection makes carries the connection's label
    const db_object_s* component = common(id);
    if (!component) return false;
    labels().connections.push_back(labels().current);
    labels().current = component->label;
    return true;
}

bool ObjectAttributes_i::PopConnectionLabel() {
    if (labels().connections.empty()) return false;
    labels().current = labels().connections.back();
    labels().connections.pop_back();
    return true;
}

// Drops unsaved changes and rebuilds name by name; an object without an attribute simply has no
// entry under that name.
int AttributeList_c::Load(const Ids_t& ids) {
    Clear();
    objects = ids;
    for (const int id : ids)
        for (const AttributeRow_s& row : Model_i::Get()->GetAttributes(id))
            values[row.name][id] = row.type == 0 ? Value_t(int32_t(row.number)) : row.type == 1 ? Value_t(row.number) : Value_t(row.text);
    return int(values.size());
}

// Rows count from 0 in the order of Load, but a negative row takes the lowest identifier that has
// the value. After loading 40 and 12, row 0 is object 40 and row -1 gives the value of 12.
bool AttributeList_c::GetValue(const std::string& name, Value_t& value, int row) const {
    const auto found = values.find(name);
    if (found == values.end() || found->second.empty() || (row >= 0 && size_t(row) >= objects.size())) return false;
    const auto one = row < 0 ? found->second.begin() : found->second.find(objects[row]);
    if (one == found->second.end()) return false;
    value = one->second;
    return true;
}

bool AttributeList_c::Update(const std::string& name, const Value_t& value) {
    if (name.empty()) return false;
    for (const int id : objects) values[name][id] = value;
    changed[name] = false;
    return true;
}

bool AttributeList_c::Remove(const std::string& name) {
    if (!values.erase(name)) return false;
    changed[name] = true;
    return true;
}

// The objects written need not be those loaded: each gets the first value under the name, which
// Update has made equal for all. A failure does not stop the rest, it only turns the answer to
// false.
bool AttributeList_c::Store(const Ids_t& ids) {
    ChangeBracket bracket;
    Model_i& model = *Model_i::Get();
    bool all = true;
    const auto store = [&](const std::string& name) {
        const auto found = values.find(name);
        // Removing what is not there counts as done, and so does a value that was already so.
        for (const int id : ids)
            if (changed.at(name))
                all &= !valueOf(id, name) || model.RemoveAttribute(id, name);
            else if (found != values.end() && !found->second.empty())
                all &= model.SetAttribute(id, name, found->second.begin()->second) > 0;
    };
    // A lock opens before the other values are written, and closes after them.
    const std::string lock = "OBJECT_LOCKED";
    Value_t state;
    // After a Remove of the lock GetValue finds nothing, so that counts as opening and goes first.
    const bool closes = GetValue(lock, state) && state == Value_t(1);
    if (changed.contains(lock) && !closes) store(lock);
    for (const auto& [name, removed] : changed)
        if (name != lock) store(name);
    if (changed.contains(lock) && closes) store(lock);
    // Changes are forgotten even where some were refused; another attempt needs Update or Remove
    // again.
    changed.clear();
    return all;
}

void AttributeList_c::Clear() {
    values.clear();
    changed.clear();
    objects.clear();
}

}  // namespace model

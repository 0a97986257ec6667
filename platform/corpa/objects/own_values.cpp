#include "corpa/objects/own_values.h"

#include <algorithm>
#include <map>
#include <utility>

#include "corpa/objects/access.h"
#include "corpa/objects/runs.h"
#include "corpa/records/component.h"
#include "corpa/store/fields.h"

namespace model::objects {

namespace {

const std::string madeAs = "__made_";  // and the field's name: what the component had given it
bool isSomeLost = false;

// The fields that say nothing of shape and place, by name: "hole", "seams.0.size".
class Values_c : public store::FieldVisitor_i {
public:
    std::map<std::string, store::Value_t> values;
    bool isWriting = false;  // those that are listed

private:
    static bool IsOwn(std::string_view name) {
        static constexpr std::string_view names[] = {
            "name",      "profile",   "material", "finish",        "group",    "standard",       "size",      "hole",         "extraLength",
            "cutLength", "slotX",     "slotY",    "slotDirection", "slotType", "slots",          "structure", "assemblyType", "threadIn",
            "seams",     "reference", "around",   "shop",          "process",  "electrodeClass", "inspection"};
        return std::ranges::count(names, name) > 0;
    }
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
        if (n == 1) Take(name, *v);
    }
    size_t BeginList(std::string_view name, size_t size, size_t) override {
        list = name;
        element = 0;
        return size;
    }
    bool BeginStruct(std::string_view name) override {
        if (!prefix.empty() || !name.empty() || !IsOwn(list)) return false;
        prefix = list + '.' + std::to_string(element++) + '.';
        return true;
    }
    void EndStruct() override { prefix.clear(); }

    std::string prefix, list;
    int element = 0;
};

Values_c valuesOf(const store::Record_s& record) {
    Values_c found;
    const_cast<store::Record_s&>(record).Visit(found);  // it only reads
    return found;
}

std::map<std::string, store::Value_t> notesOf(const store::Object_s& row) {  // by field
    std::map<std::string, store::Value_t> notes;
    if (!row.attributes) return notes;
    for (const auto& [name, value] : *row.attributes)
        if (name.Text().starts_with(madeAs)) notes.emplace(name.Text().substr(madeAs.size()), value);
    return notes;
}

bool isOfComponent(int id) {
    const store::Object_s* row = find(id);
    const store::Object_s* father = row ? find(row->father) : nullptr;
    return father && IsComponentType(father->type);
}

}  // namespace

void NoteOwnValues(const store::Record_s& before, const store::Record_s& now) {
    if (RunningComponent() || !isOfComponent(now.id)) return;
    const Values_c old = valuesOf(before), given = valuesOf(now);
    for (const auto& [name, value] : given.values) {
        const auto made = old.values.find(name);
        if (made == old.values.end() || made->second == value) continue;
        const std::string note = madeAs + name;
        if (!find(now.id)->Attribute(note)) db().SetAttribute(now.id, note, made->second);
    }
}

void KeepOwnValues(const store::Record_s& before) {
    const store::Object_s* row = find(before.id);
    if (!row || row->record->type != before.type) return;
    const std::map<std::string, store::Value_t> notes = notesOf(*row);
    if (notes.empty()) return;
    const Values_c own = valuesOf(before), made = valuesOf(*row->record);
    Values_c kept;
    for (const auto& [name, value] : notes) {
        const auto now = made.values.find(name), users = own.values.find(name);
        if (now != made.values.end() && users != own.values.end() && now->second == value) {
            kept.values.insert(*users);
            continue;
        }
        isSomeLost |= now != made.values.end() && users != own.values.end() && now->second != users->second;
        db().SetAttribute(before.id, madeAs + name, {});
    }
    if (kept.values.empty()) return;
    kept.isWriting = true;
    const std::shared_ptr<store::Record_s> changed = find(before.id)->record->Clone();
    changed->Visit(kept);
    db().Update(*changed);
}

bool TakeLostValues() { return std::exchange(isSomeLost, false); }

void ForgetOwnValues(int id) {
    const store::Object_s* row = find(id);
    if (!row) return;
    for (const auto& [name, value] : notesOf(*row)) db().SetAttribute(id, madeAs + name, {});
}

}  // namespace model::objects

#pragma once

// Changing a field that all objects have, whatever their kind. Only for the sources of this folder.

#include <memory>
#include <string>
#include <string_view>

#include "corpa/model/state.h"
#include "corpa/records/common_part.h"
#include "corpa/records/crud.h"
#include "corpa/records/object.h"
#include "corpa/store/as.h"
#include "corpa/store/own_records.h"

namespace model {

// `change` gets a copy of the record. False: unknown object, one without common fields, or a locked one.
template <class Change>
bool changeObject(int id, Change change) {
    const store::Object_s* row = db().Find(id);
    if (!row || productmodel::RefuseLocked(id)) return false;
    const std::shared_ptr<store::Record_s> copy = row->record->Clone();
    auto* object = dynamic_cast<db_object_s*>(copy.get());
    if (!object) return false;
    change(*object);
    return store::UpdateOwn(db(), copy);
}

template <class R>
const R* recordOf(const store::Object_s* row) {
    if constexpr (requires { R::storedTypes; })
        return row ? store::As<R>(row->record.get()) : nullptr;
    else if constexpr (std::is_same_v<R, db_object_s>)
        return row ? CommonPart(row->record.get()) : nullptr;
    else
        return row ? dynamic_cast<const R*>(row->record.get()) : nullptr;
}

class References_c : public store::FieldVisitor_i {
public:
    Ids_t ids;

private:
    void Reference(std::string_view, int32_t& id) override {
        if (id) ids.push_back(id);
    }
    void References(std::string_view, std::vector<int32_t>& all) override { ids.insert(ids.end(), all.begin(), all.end()); }
};
inline Ids_t referencesOf(const store::Record_s& record) {  // everything that it refers to
    References_c visitor;
    const_cast<store::Record_s&>(record).Visit(visitor);  // reads only
    return std::move(visitor.ids);
}

inline Ids_t referencesIn(const store::Store_c& database, int id) {
    const store::Object_s* row = database.Find(id);
    return row ? referencesOf(*row->record) : Ids_t();
}

inline Ids_t withMembers(const store::Store_c& database, Ids_t ids) {  // and the members of those
    for (size_t i = 0; i < ids.size(); ++i) {
        const Ids_t members = database.Children(ids[i]);
        ids.insert(ids.end(), members.begin(), members.end());
    }
    return ids;
}

class TextField_c : public store::FieldVisitor_i {  // one text field of a record whose struct is not known here
public:
    static std::string Of(const store::Record_s& record, std::string_view field) {
        TextField_c visitor(field);
        record.Clone()->Visit(visitor);
        return visitor.found;
    }

private:
    explicit TextField_c(std::string_view field) : field(field) {}
    bool BeginStruct(std::string_view) override { return false; }
    void Value(std::string_view name, std::string& value) override {
        if (name == field) found = value;
    }
    std::string_view field;
    std::string found;
};

}  // namespace model

#pragma once

// The base of everything that is stored. Records are plain values: read one, change the copy, write it back.

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "corpa/store/fields.h"

namespace model::store {

struct Record_s {
    int32_t word0 = 0;  // always 0
    int32_t state = 0;  // 1 in records that were read or inserted
    int32_t type = 0;   // record type code
    int32_t id = 0;     // database identifier, 0 none

    virtual ~Record_s() = default;
    virtual std::shared_ptr<Record_s> Clone() const = 0;
    virtual void Visit(FieldVisitor_i&) = 0;             // names every further field once
    virtual const Record_s& Blank() const = 0;           // the struct as it is made: fields that equal it are not written to the file
    virtual bool Assign(const Record_s& from) = 0;       // false, and nothing changed, when `from` is another struct
    virtual std::span<const int32_t> Types() const = 0;  // record types that are kept in the struct
    virtual size_t Size() const = 0;                     // of the struct
};

// struct db_lot_s : RecordOf<db_lot_s, 44> { int number = 0; void Visit(FieldVisitor_i& v) override { v.Field("number", number); } };
// A struct that serves several types names its base and then the others: RecordOf<db_cut_s, 9, db_object_s, 12>.
template <class T, int32_t Type, class Base = Record_s, int32_t... More>
struct RecordOf : Base {
    static constexpr int32_t storedTypes[] = {Type, More...};
    RecordOf() { this->type = Type; }
    std::shared_ptr<Record_s> Clone() const override { return std::make_shared<T>(static_cast<const T&>(*this)); }
    const Record_s& Blank() const override {
        static const T blank;
        return blank;
    }
    bool Assign(const Record_s& from) override {
        const T* same = dynamic_cast<const T*>(&from);
        if (same) static_cast<T&>(*this) = *same;
        return same;
    }
    std::span<const int32_t> Types() const override { return storedTypes; }
    size_t Size() const override { return sizeof(T); }
};

// A record of a type that this program does not know: kept as it came and written back.
struct RawRecord_s : Record_s {
    std::string body;

    std::shared_ptr<Record_s> Clone() const override { return std::make_shared<RawRecord_s>(*this); }
    void Visit(FieldVisitor_i&) override {}
    const Record_s& Blank() const override;
    bool Assign(const Record_s& from) override;
    std::span<const int32_t> Types() const override { return {}; }
    size_t Size() const override { return sizeof *this; }
};

std::vector<int32_t> ReferencesOf(const Record_s&);  // every record it refers to, ascending, each once
// Gives every reference field the identifier that `map` answers for its present one. 0 empties the field, or takes the entry out of a list.
void MapReferences(Record_s&, const std::function<int32_t(int32_t)>& map);

// Libraries with record types of their own register them at start-up, before a model is opened: RegisterRecords<db_drawing_c_tag, …>().
// Records read before that stay raw until they are first asked for by their struct; their references are unknown until then.
void RegisterRecord(const Record_s& blank);
template <class... Records>
void RegisterRecords() {
    (RegisterRecord(Records{}), ...);
}
std::shared_ptr<Record_s> MakeRecord(int32_t type);  // an empty record of the type, null when no struct is known

}  // namespace model::store

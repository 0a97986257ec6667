#pragma once

// The tables behind the values for reports: for each content type, name and function.

#include <algorithm>
#include <optional>
#include <span>
#include <string_view>

#include "corpa/inquire/query.h"
#include "corpa/records/object.h"
#include "corpa/store/as.h"

namespace model::inquire {

struct Asked_s {
    int id = 0;
    const store::Record_s& record;
    std::string_view name;
    int arg = 0;
    const QueryOptions_s& options;
};
using Answer_t = std::optional<Value_t>;  // none: no value
using Get_t = Answer_t (*)(const Asked_s&);

struct Field_s {
    std::string_view name;  // the shortest of several; one that ends with a point answers every name that begins so
    Get_t get;
};

struct Content_s {
    std::string_view name;
    std::span<const Field_s> fields;
    Get_t other = nullptr;                                // names that follow a pattern
    const Content_s* next = nullptr;                      // answers what this one doesn't know
    std::span<const std::string_view> longer;             // what may stand before a name without changing it: "BOLT_LENGTH" is "LENGTH"
    bool (*describes)(const store::Record_s&) = nullptr;  // null: any object
};

const Content_s& PartContent();
const Content_s& AssemblyContent();
const Content_s& CastUnitContent();
std::span<const Content_s* const> ConnectorContents();  // bolts with their nuts, washers, holes, studs; welds
std::span<const Content_s* const> ReinforcementContents();
std::span<const Content_s* const> OtherContents();
const Content_s& CommonContent();  // what every object has

Answer_t Ask(const Content_s&, const Asked_s&);      // by name, also through related objects: "MAINPART.PROFILE"
const Content_s* ContentOf(const store::Record_s&);  // null: only the common values

// ---- For the tables

inline Value_t ToValue(int value) { return int32_t(value); }
inline Value_t ToValue(bool value) { return int32_t(value); }
inline Value_t ToValue(double value) { return value; }
inline Value_t ToValue(const std::string& value) { return value; }

template <class R>
const R* recordAs(const store::Record_s& record) {
    if constexpr (requires { R::storedTypes; })
        return store::As<R>(record);
    else
        return dynamic_cast<const R*>(&record);
}

template <class R, class T>
R recordOf(T R::*);

template <auto Member>
Answer_t field(const Asked_s& asked) {  // of the object's record
    const auto* record = recordAs<decltype(recordOf(Member))>(asked.record);
    return record ? Answer_t(ToValue(record->*Member)) : std::nullopt;
}

template <class R>
const R& as(const Asked_s& asked) {  // the content's `describes` has made sure of it
    return *recordAs<R>(asked.record);
}

template <class R>
bool is(const store::Record_s& record) {
    return recordAs<R>(record) != nullptr;
}

template <size_t N>
struct Name {  // a text as a template argument
    char text[N];
    constexpr Name(const char (&from)[N]) { std::copy_n(from, N, text); }
};

inline Answer_t related(int id) { return id ? Answer_t(int32_t(id)) : std::nullopt; }
inline Answer_t fromText(std::string text) { return text.empty() ? Answer_t() : Answer_t(std::move(text)); }
template <class T>
Answer_t found(const std::optional<T>& value) {
    return value ? Answer_t(*value) : std::nullopt;
}

std::string PositionText(int id);                                 // "P/12"; before numbering "P(?)"
Answer_t SerialNumber(int id);                                    // the number in it
int TotalLike(int id);                                            // objects with the same position; 1 before numbering
std::string Positions(const Ids_t&);                              // each once, by blanks
Answer_t HistoryEntry(int id, int entry, std::string_view name);  // TYPE USER TIME COMMENT REVISION_CODE of one change, from 0

}  // namespace model::inquire

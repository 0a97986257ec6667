#pragma once

// How a record names its fields. Each record struct has one function,
//
//     void Visit(FieldVisitor_i& v) override { v.Ref("part", part); v.Point("p", p); v.Field("name", name); }
//
// and everything that works on records of any kind is a visitor: writing and reading the file, comparing, finding references,
// moving points into another coordinate system, giving copies new references. The names are the keys in the file: never change one.

#include <algorithm>
#include <array>
#include <charconv>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "corpa/store/attributes.h"
#include "geometry/plain.h"

namespace model::store {

// Values by name that thousands of records have alike: they stand once in memory. Null: none.
using Values_t = std::map<std::string, Value_t>;
using SharedValues_t = std::shared_ptr<const Values_t>;

class FieldVisitor_i {
public:
    virtual ~FieldVisitor_i() = default;

    // For Visit functions. A field may be a number, a text, a Value_t, a Vector_c, a struct with a Visit function of its own,
    // and any array, vector or map of these. Vectors and maps must start empty.
    template <class T>
    void Field(std::string_view name, T& value);
    void Ref(std::string_view name, int32_t& id) { Reference(name, id); }  // identifier of another record, 0 none
    void Refs(std::string_view name, std::vector<int32_t>& ids) { References(name, ids); }
    void Point(std::string_view name, Vector_c& p) { Places(name, &p, 1, false); }     // a place in the model: moves with the object
    void Direction(std::string_view name, Vector_c& d) { Places(name, &d, 1, true); }  // turns with it
    template <size_t N>
    void Directions(std::string_view name, std::array<Vector_c, N>& d) {
        Places(name, d.data(), N, true);
    }
    void System(std::string_view name, geoTransformation_t& system) { Frame(name, system); }  // moves and turns
    template <size_t N>
    void Points(std::string_view name, std::array<Vector_c, N>& p) {
        Places(name, p.data(), N, false);
    }
    void Points(std::string_view name, std::vector<Vector_c>& p) { PlaceList(name, p); }
    void Shared(std::string_view name, SharedValues_t& values) { ValuesByName(name, values); }

protected:
    // For visitors. Each may be left out when the visitor has nothing to do there.
    virtual void Value(std::string_view, bool&) {}
    virtual void Value(std::string_view, int32_t&) {}
    virtual void Value(std::string_view, uint32_t&) {}
    virtual void Value(std::string_view, int64_t&) {}
    virtual void Value(std::string_view, std::string&) {}
    virtual void Value(std::string_view, Value_t&) {}
    virtual void Numbers(std::string_view, double*, size_t) {}  // one number, or a fixed array of them
    virtual void NumberList(std::string_view, std::vector<double>&) {}
    virtual void Reference(std::string_view, int32_t&) {}
    virtual void References(std::string_view, std::vector<int32_t>&) {}
    virtual void Places(std::string_view, Vector_c*, size_t, bool /*directions*/) {}
    virtual void PlaceList(std::string_view name, std::vector<Vector_c>& p) { Places(name, p.data(), p.size(), false); }
    virtual void Frame(std::string_view, geoTransformation_t&) {}
    virtual bool BeginStruct(std::string_view) { return true; }  // false: pass over it, without EndStruct
    virtual void EndStruct() {}
    virtual size_t BeginList(std::string_view, size_t size, size_t /*size in the twin*/) {
        return size;
    }  // the size that the list shall have
    virtual void EndList() {}
    virtual bool Keys(std::vector<std::string>&) { return false; }  // a reader answers the keys of the struct that was begun: it is a map
    virtual void Missing() {}                                       // the twin's map has an entry more

    // Values that others may have, too: a visitor that wants them hands them to one of the two functions below, and gets each by Value.
    virtual void ValuesByName(std::string_view, SharedValues_t&) {}
    void ReadEach(std::string_view name, const SharedValues_t&);
    void ChangeEach(std::string_view name, SharedValues_t&);  // in a copy

    // A visitor may go through two records of one struct side by side: the visited one and its twin.
    struct Twins_s {
        const char *first = nullptr, *end = nullptr, *twin = nullptr;
    } twins;
    template <class T>
    const T* Twin(const T& member) const {  // null: the twin has no such element
        const char* at = reinterpret_cast<const char*>(&member);
        return twins.twin && at >= twins.first && at < twins.end ? reinterpret_cast<const T*>(twins.twin + (at - twins.first)) : nullptr;
    }

private:
    template <class T>
    void Element(std::string_view name, T& value, const T* twin) {
        const Twins_s before = twins;
        const char* first = reinterpret_cast<const char*>(&value);
        twins = {first, first + sizeof(T), reinterpret_cast<const char*>(twin)};
        Field(name, value);
        twins = before;
    }
    template <class T>
    void List(std::string_view name, T& list);
    template <class T>
    void Map(std::string_view name, T& map);
};

namespace detail {
template <class T>
constexpr bool isMap = requires {
    typename T::mapped_type;
}
&&!requires { typename T::hasher; };  // ascending
template <class T, class... Of>
constexpr bool isOneOf = (std::is_same_v<T, Of> || ...);
}  // namespace detail

template <class T>
void FieldVisitor_i::Field(std::string_view name, T& value) {
    if constexpr (detail::isOneOf<T, bool, int32_t, uint32_t, int64_t, std::string, Value_t>)
        Value(name, value);
    else if constexpr (std::is_enum_v<T>)
        Value(name, reinterpret_cast<int32_t&>(value));
    else if constexpr (std::is_same_v<T, Vector_c>)
        Numbers(name, &value.x, 3);
    else if constexpr (std::is_same_v<T, geoTransformation_t>)
        Numbers(name, &value.toGlobal.r[0][0], 24);  // both matrices, without the stamp
    else if constexpr (std::is_same_v<std::remove_all_extents_t<T>, double>)
        Numbers(name, reinterpret_cast<double*>(&value), sizeof value / sizeof(double));
    else if constexpr (std::is_same_v<T, std::vector<double>>)
        NumberList(name, value);
    else if constexpr (requires { value.Visit(*this); }) {
        if (!BeginStruct(name)) return;
        value.Visit(*this);
        EndStruct();
    } else if constexpr (detail::isMap<T>)
        Map(name, value);
    else if constexpr (requires {
                           value.data();
                           typename std::tuple_size<T>::type;
                       } &&
                       std::is_same_v<std::remove_cvref_t<decltype(*std::data(value))>, double>)
        Numbers(name, value.data(), value.size());
    else
        List(name, value);
}

template <class T>
void FieldVisitor_i::List(std::string_view name, T& list) {
    using Element_t = std::remove_cvref_t<decltype(*std::begin(list))>;
    static const Element_t blank{};
    const T* twin = Twin(list);
    const size_t size = BeginList(name, std::size(list), twin ? std::size(*twin) : 0);
    if constexpr (requires { list.resize(size); }) list.resize(size);
    for (size_t i = 0; i < size && i < std::size(list); ++i) Element({}, list[i], twin && i < std::size(*twin) ? &(*twin)[i] : &blank);
    EndList();
}

template <class T>
void FieldVisitor_i::Map(std::string_view name, T& map) {
    using Key_t = typename T::key_type;
    const T* twin = Twin(map);
    if (!BeginStruct(name)) return;
    if (std::vector<std::string> keys; Keys(keys)) {
        map.clear();
        for (const std::string& text : keys) {
            Key_t key{};
            if constexpr (std::is_same_v<Key_t, std::string>)
                key = text;
            else
                std::from_chars(text.data(), text.data() + text.size(), key);
            Field(text, map[key]);
        }
    } else {
        static const T none;
        const T& others = twin ? *twin : none;
        auto other = others.begin();  // both ascend
        for (auto& [key, value] : map) {
            for (; other != others.end() && other->first < key; ++other) Missing();
            const bool isShared = other != others.end() && other->first == key;
            const auto* same = isShared ? &other->second : nullptr;
            if constexpr (std::is_same_v<Key_t, std::string>)
                Element(key, value, same);
            else
                Element(std::to_string(key), value, same);
            if (isShared) ++other;
        }
        if (other != others.end()) Missing();
    }
    EndStruct();
}

inline void FieldVisitor_i::ReadEach(std::string_view name, const SharedValues_t& values) {
    static const Values_t none;
    const SharedValues_t* twin = Twin(values);
    const Values_t* others = !twin ? nullptr : *twin ? twin->get() : &none;
    if (!values || values.get() != others) Element(name, const_cast<Values_t&>(values ? *values : none), others);
}

inline void FieldVisitor_i::ChangeEach(std::string_view name, SharedValues_t& values) {
    Values_t changed = values ? *values : Values_t();
    Field(name, changed);
    if (values ? changed != *values : !changed.empty()) values = std::make_shared<Values_t>(std::move(changed));
}

}  // namespace model::store

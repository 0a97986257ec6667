/*
 * Ties a record type to its object class and generates the accessors. Fields() gives the typed
 * view of the record that drObject_c holds, and DR_VALUE builds getters and setters on it. These
 * go through drValueOf and drSetValue, whose overloads let plain members and drOwn members be used
 * alike.
 */
#pragma once

// From a record to the class of its objects.

#include <type_traits>
#include <utility>

#include "plana/classes/object.h"
#include "plana/classes/visitor.h"
#include "plana/records/own.h"

template <class T, class R, class Base = drObject_c>
class drRecordObject_c : public Base {
public:
    using Record_t = R;
    // An unchecked cast: a record handed to the inherited constructor must really be an R.
    R& Fields() { return static_cast<R&>(*this->record); }
    const R& Fields() const { return static_cast<const R&>(*this->record); }
    bool Accept(grclaObjectVisitor_c& visitor) override {
        // Settled at compile time for each T, so a class without a matching Visit still compiles.
        if constexpr (requires { visitor.Visit(static_cast<T*>(this)); })
            return visitor.Visit(static_cast<T*>(this));
        else
            return false;  // visitors know no such class
    }

protected:
    using Base::Base;
    drRecordObject_c() : Base(std::make_shared<R>()) {}
};

template <class V>
const V& drValueOf(const V& member) {
    return member;
}
template <class V>
const V& drValueOf(const drOwn<V>& member) {
    return member.value;
}
// A plain member has no follow flag, so the last argument is ignored.
template <class M, class V>
bool drSetValue(M& member, V&& value, int) {
    member = std::forward<V>(value);
    return true;
}
template <class M, class V>
bool drSetValue(drOwn<M>& member, V&& value, int follow) {
    member.value = std::forward<V>(value);
    // With follow 0 the value changes but the flag stays as it was.
    if (follow) member.follow = false;
    return true;
}

// GetName() and SetName(value, follow) of a member. `follow` other than 0: the value is the object's own from now on.
#define DR_VALUE(Name, member)                                                                                        \
    auto Get##Name() const->std::decay_t<decltype(drValueOf(std::declval<const Record_t&>().member))> {               \
        return drValueOf(this->Fields().member);                                                                      \
    }                                                                                                                 \
    bool Set##Name(std::decay_t<decltype(drValueOf(std::declval<const Record_t&>().member))> value, int follow = 1) { \
        return drSetValue(this->Fields().member, std::move(value), follow);                                           \
    }

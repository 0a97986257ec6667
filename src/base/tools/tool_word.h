#pragma once

#include <cstdint>

// An integer or a pointer: keys and data of the C hash table and the pointer list. Pointers come back with As<T>().
struct toolWord_t {
    intptr_t value = 0;

    constexpr toolWord_t() = default;
    constexpr toolWord_t(intptr_t value) : value(value) {}
    template <class T>
    toolWord_t(T* pointer) : value(reinterpret_cast<intptr_t>(pointer)) {}

    constexpr operator intptr_t() const { return value; }
    template <class T>
    T* As() const {
        return reinterpret_cast<T*>(value);
    }
};

#pragma once

// An item of a message: one word with kind and size, then the bytes.

#include <cstddef>
#include <cstdint>

namespace component {

enum Kind_e : uint32_t { Value = 1, Array = 2, Reference = 3, Result = 4 };

struct Item_s {
    Kind_e kind;
    size_t size;

    constexpr uint32_t Word() const { return kind << 24 | uint32_t(size); }
};

constexpr Item_s ResultItem{Result, 8};  // the first four bytes are the answer

}  // namespace component

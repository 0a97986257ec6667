#pragma once

// A record that crosses the process boundary is bytes at fixed offsets, never a struct: its fields are named places.
//
//     qz_joint_t joint;                      // all zero
//     joint.Set(joint.secondaries[1], id);
//     const int count = joint.Get(joint.count);

#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

#include "geometry/plain.h"

namespace component {

static_assert(std::endian::native == std::endian::little);

constexpr int UnsetInteger = -2147483647 - 1;
constexpr double UnsetDouble = -2147483648.0;

template <class T>
struct Field_s {
    size_t offset;
    size_t stride = sizeof(T);  // to the next of a row
    constexpr Field_s operator[](size_t i) const { return {offset + i * stride, stride}; }
};
using Int_t = Field_s<int32_t>;
using Double_t = Field_s<double>;
using Point_t = Field_s<Vector_c>;

struct Text_t {
    size_t offset, size;  // the terminator included
    constexpr Text_t operator[](size_t i) const { return {offset + i * size, size}; }
};

inline std::string_view TextIn(std::span<const char> field) {  // to its terminator; without one, all but the last byte
    return field.empty() ? std::string_view() : std::string_view(field.data(), strnlen(field.data(), field.size() - 1));
}

inline bool PutText(std::span<char> field, std::string_view text) {  // zeros behind it; false: it had to be cut
    if (field.empty()) return false;
    const size_t length = std::min(text.size(), field.size() - 1);
    std::fill(std::copy_n(text.begin(), length, field.begin()), field.end(), '\0');
    return length == text.size();
}

template <size_t N>
struct Record_s {  // a place beyond its end reads as zero and takes nothing
    std::array<char, N> bytes{};

    template <class T>
    T Get(Field_s<T> field) const {
        T value{};
        if (Holds(field.offset, sizeof value)) std::memcpy(static_cast<void*>(&value), &bytes[field.offset], sizeof value);
        return value;
    }
    template <class T>
    void Set(Field_s<T> field, const std::type_identity_t<T>& value) {
        if (Holds(field.offset, sizeof value)) std::memcpy(&bytes[field.offset], &value, sizeof value);
    }
    std::string Get(Text_t field) const {
        return Holds(field.offset, field.size) ? std::string(TextIn({&bytes[field.offset], field.size})) : std::string();
    }
    bool Set(Text_t field, std::string_view text) {
        return Holds(field.offset, field.size) && PutText({&bytes[field.offset], field.size}, text);
    }

private:
    static constexpr bool Holds(size_t offset, size_t size) { return offset <= N && size <= N - offset; }
};

}  // namespace component

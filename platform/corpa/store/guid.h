#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <cstring>
#include <functional>
#include <string>
#include <string_view>

namespace model::store {

struct Guid_s {  // all zero: none
    std::array<uint8_t, 16> bytes{};

    static Guid_s Make();                   // a new one, after all that were made before: who goes by the order gets the same each time
    static Guid_s Parse(std::string_view);  // 36 characters, also behind "ID" or in braces; none for anything else
    std::string Text() const;               // "" for none
    operator std::string() const { return Text(); }
    explicit operator bool() const { return *this != Guid_s{}; }
    friend auto operator<=>(const Guid_s&, const Guid_s&) = default;
    friend bool operator==(const Guid_s&, const Guid_s&) = default;
    friend bool operator==(const Guid_s& a, std::string_view b) { return b.empty() ? !a : a && a == Parse(b); }
};

}  // namespace model::store

template <>
struct std::hash<model::store::Guid_s> {
    size_t operator()(const model::store::Guid_s& guid) const noexcept {  // which two of one program never share
        size_t half;
        std::memcpy(&half, guid.bytes.data(), sizeof half);
        return half;
    }
};

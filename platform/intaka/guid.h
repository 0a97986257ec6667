/*
 * Converts a 16-byte identifier to its 22-character IFC text and back. Both directions use the
 * same digit alphabet and split the bytes 1 + 5 × 3 into 2 + 5 × 4 characters, so a change to one
 * needs the same change to the other. An object becomes valid only through the two static
 * functions; until then it has no text.
 */
#pragma once

// Identifiers of objects in foreign files: 16 bytes, in IFC files written as 22 characters.

#include <array>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <optional>
#include <string>
#include <string_view>

namespace Intaka {

class ExternalGUID {
public:
    static ExternalGUID fromByteStream(const uint8_t* bytes, size_t length) {  // of another length than 16: none
        ExternalGUID guid;
        if (bytes && length == 16) {
            std::memcpy(guid.value.data(), bytes, 16);
            guid.valid = true;
        }
        return guid;
    }

    // Two characters for the first byte, then four for each three bytes, most significant first.
    std::string getIFCGlobalID() const {
        if (!valid) return {};
        std::string text;
        // Six bits a character, highest first: three bytes worth 65 give "0011", as 65 is 1 × 64 +
        // 1.
        const auto add = [&](uint32_t bits, int characters) {
            while (characters--) text += digits[bits >> 6 * characters & 63];
        };
        add(value[0], 2);
        for (int i = 1; i < 16; i += 3) add(uint32_t(value[i]) << 16 | uint32_t(value[i + 1]) << 8 | value[i + 2], 4);
        return text;
    }

    static std::optional<ExternalGUID> fromIFCGlobalID(std::string_view text) {
        if (text.size() != 22) return std::nullopt;
        ExternalGUID guid;
        // -1 stands for a character outside the alphabet; four characters need only 24 bits, so no
        // real result is negative. The length check above keeps front() off an empty text.
        const auto take = [&](int characters) -> int64_t {
            int64_t bits = 0;
            for (; characters--; text.remove_prefix(1)) {
                const size_t digit = digits.find(text.front());
                if (digit == std::string_view::npos) return -1;
                bits = bits << 6 | static_cast<int64_t>(digit);
            }
            return bits;
        };
        const int64_t first = take(2);
        // Two characters carry 12 bits for one byte: "3$" is 3 × 64 + 63 = 255, the highest
        // accepted, while "40" would be 256.
        if (first < 0 || first > 255) return std::nullopt;
        guid.value[0] = static_cast<uint8_t>(first);
        for (int i = 1; i < 16; i += 3) {
            const int64_t bits = take(4);
            if (bits < 0) return std::nullopt;
            guid.value[i] = static_cast<uint8_t>(bits >> 16);
            guid.value[i + 1] = static_cast<uint8_t>(bits >> 8);
            guid.value[i + 2] = static_cast<uint8_t>(bits);
        }
        guid.valid = true;
        return guid;
    }

    std::array<uint8_t, 16> bytes() const { return value; }
    friend bool operator==(const ExternalGUID&, const ExternalGUID&) = default;

private:
    static constexpr std::string_view digits = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz_$";
    std::array<uint8_t, 16> value{};
    // Compared by == too, so an object without identifier never equals one that was read.
    bool valid = false;
};

}  // namespace Intaka

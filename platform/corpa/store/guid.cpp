/*
 * Makes, reads and writes identifiers of 16 bytes. Make takes random bytes from a lot of 256 and
 * writes a rising time over the front, so later ones of a process compare greater. Parse and Text
 * turn the 36-character form into bytes and back, and share the places of the dashes.
 */
#include "corpa/store/guid.h"

#include <pthread.h>
#include <sys/random.h>

#include <algorithm>
#include <chrono>
#include <stdexcept>

namespace model::store {

namespace {

// Random bytes are fetched from the system for many GUIDs at once. A forked process starts with a fresh lot.
struct Lot_s {
    std::array<Guid_s, 256> guids;
    size_t left = 0;
};

Lot_s& lot() {
    static Lot_s fresh;
    // Without this, parent and child would both hand out the rest of the same lot. Being static,
    // it is registered once.
    static const int forked = pthread_atfork(nullptr, nullptr, [] { model::store::lot().left = 0; });
    (void)forked;
    return fresh;
}

int hexDigit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    return -1;
}

// Milliseconds and, in the last 12 bits, a count of those that were made in one.
uint64_t nextTime() {
    static uint64_t last = 0;
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    // If the clock stands still or is set back, last + 1 wins, so the result still rises. More
    // than 4096 in one millisecond run over into the bits of the milliseconds, which keeps the
    // order.
    last = std::max(last + 1, static_cast<uint64_t>(std::chrono::duration_cast<std::chrono::milliseconds>(now).count()) << 12);
    return last;
}

constexpr bool dashBefore(size_t byte) { return byte == 4 || byte == 6 || byte == 8 || byte == 10; }

}  // namespace

Guid_s Guid_s::Make() {
    Lot_s& from = lot();
    if (from.left == 0) {
        char* to = reinterpret_cast<char*>(from.guids.data());
        for (size_t done = 0; done < sizeof from.guids;) {
            // May give fewer bytes than asked for, so the loop goes on behind those that came.
            const ssize_t got = getrandom(to + done, sizeof from.guids - done, 0);
            if (got > 0)
                done += static_cast<size_t>(got);
            else if (errno != EINTR)
                throw std::runtime_error("no random numbers from the system");
        }
        from.left = from.guids.size();
    }
    Guid_s guid = from.guids[--from.left];
    const uint64_t time = nextTime();
    // The 48 bits of milliseconds, highest byte first: i = 0 shifts by 52, i = 5 by 12. So
    // comparing bytes compares times.
    for (size_t i = 0; i < 6; ++i) guid.bytes[i] = static_cast<uint8_t>(time >> (52 - 8 * i));
    guid.bytes[6] = static_cast<uint8_t>((time >> 8 & 0x0f) | 0x70);  // version 7, by time
    guid.bytes[7] = static_cast<uint8_t>(time);
    guid.bytes[8] = (guid.bytes[8] & 0x3f) | 0x80;
    return guid;
}

Guid_s Guid_s::Parse(std::string_view text) {
    // The prefix goes before the braces are looked for, so both together are read too.
    if (text.starts_with("ID") || text.starts_with("id")) text.remove_prefix(2);
    if (text.size() == 38 && text.front() == '{' && text.back() == '}') text = text.substr(1, 36);
    if (text.size() != 36) return {};
    Guid_s guid;
    const char* at = text.data();
    for (size_t i = 0; i < 16; ++i) {
        if (dashBefore(i) && *at++ != '-') return {};
        const int high = hexDigit(at[0]), low = hexDigit(at[1]);
        if (high < 0 || low < 0) return {};
        guid.bytes[i] = static_cast<uint8_t>(high * 16 + low);
        at += 2;
    }
    return guid;
}

std::string Guid_s::Text() const {
    if (!*this) return {};
    std::string text;
    text.reserve(36);
    for (size_t i = 0; i < 16; ++i) {
        if (dashBefore(i)) text += '-';
        text += "0123456789abcdef"[bytes[i] >> 4];
        text += "0123456789abcdef"[bytes[i] & 15];
    }
    return text;
}

}  // namespace model::store

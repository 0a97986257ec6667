#include "fundora/text_order.h"

#include <cctype>
#include <cstdint>

#include "os/text.h"

namespace tools {

namespace {

// The character there in small letters, as a number that sorts like it. Goes on behind it.
uint32_t next(std::string_view text, size_t& at) {
    const size_t begin = at++;
    if (const auto c = static_cast<unsigned char>(text[begin]); c < 0x80) return static_cast<uint32_t>(std::tolower(c));
    while (at < text.size() && at < begin + 4 && (text[at] & 0xC0) == 0x80) ++at;
    uint32_t letter = 0;
    for (const unsigned char c : os::ToLower(text.substr(begin, at - begin))) letter = letter << 8 | c;
    return letter;
}
bool digit(char c) { return c >= '0' && c <= '9'; }

// Length of the class that begins at pattern[0] == '['; 0 when it isn't closed, so that the bracket stands for itself.
size_t matchClass(std::string_view pattern, uint32_t letter, bool& matches) {
    size_t at = 1;
    const bool inverted = at < pattern.size() && (pattern[at] == '!' || pattern[at] == '^');
    at += inverted;
    bool found = false;
    for (const size_t first = at; at < pattern.size();) {
        if (pattern[at] == ']' && at > first) {
            matches = found != inverted;
            return at + 1;
        }
        const uint32_t from = next(pattern, at);
        uint32_t to = from;
        if (at + 1 < pattern.size() && pattern[at] == '-' && pattern[at + 1] != ']') to = next(pattern, ++at);
        found |= letter >= from && letter <= to;
    }
    return 0;
}

}  // namespace

bool NaturalLess(std::string_view a, std::string_view b) {
    size_t i = 0, j = 0;
    while (i < a.size() && j < b.size()) {
        if (digit(a[i]) && digit(b[j])) {
            while (i < a.size() && a[i] == '0') ++i;
            while (j < b.size() && b[j] == '0') ++j;
            const size_t firstA = i, firstB = j;
            while (i < a.size() && digit(a[i])) ++i;
            while (j < b.size() && digit(b[j])) ++j;
            if (i - firstA != j - firstB) return i - firstA < j - firstB;
            if (const int order = a.substr(firstA, i - firstA).compare(b.substr(firstB, j - firstB))) return order < 0;
        } else {
            const uint32_t x = next(a, i), y = next(b, j);
            if (x != y) return x < y;
        }
    }
    const bool endA = i == a.size(), endB = j == b.size();
    return endA && endB ? a < b : endA;
}

bool MatchesPattern(std::string_view text, std::string_view pattern) {
    constexpr size_t none = std::string_view::npos;
    size_t t = 0, p = 0, star = none, retry = 0;
    while (t < text.size()) {
        if (p < pattern.size() && pattern[p] == '*') {
            star = p++;
            retry = t;
            continue;
        }
        bool matches = false;
        size_t behindText = t, behindPattern = p;
        const uint32_t letter = next(text, behindText);
        if (p < pattern.size()) {
            if (pattern[p] == '[') behindPattern += matchClass(pattern.substr(p), letter, matches);
            if (behindPattern == p) matches = next(pattern, behindPattern) == letter || pattern[p] == '?';
        }
        if (matches) {
            t = behindText;
            p = behindPattern;
        } else if (star != none) {  // the last star takes one character more
            p = star + 1;
            next(text, retry);
            t = retry;
        } else {
            return false;
        }
    }
    while (p < pattern.size() && pattern[p] == '*') ++p;
    return p == pattern.size();
}

}  // namespace tools

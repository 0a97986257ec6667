#include "fundora/text_order.h"

#include <cctype>

namespace tools {

namespace {

int lower(char c) { return std::tolower(static_cast<unsigned char>(c)); }
bool digit(char c) { return c >= '0' && c <= '9'; }

// Length of the class that begins at pattern[0] == '['; 0 when it isn't closed, so that the bracket stands for itself.
size_t matchClass(std::string_view pattern, char c, bool& matches) {
    size_t at = 1;
    const bool inverted = at < pattern.size() && (pattern[at] == '!' || pattern[at] == '^');
    at += inverted;
    bool found = false;
    for (const size_t first = at; at < pattern.size(); ++at) {
        if (pattern[at] == ']' && at > first) {
            matches = found != inverted;
            return at + 1;
        }
        char to = pattern[at];
        const char from = to;
        if (at + 2 < pattern.size() && pattern[at + 1] == '-' && pattern[at + 2] != ']') to = pattern[at += 2];
        found |= lower(c) >= lower(from) && lower(c) <= lower(to);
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
            if (lower(a[i]) != lower(b[j])) return lower(a[i]) < lower(b[j]);
            ++i, ++j;
        }
    }
    const bool endA = i == a.size(), endB = j == b.size();
    return endA && endB ? a < b : endA;
}

bool MatchesPattern(std::string_view text, std::string_view pattern) {
    constexpr size_t none = std::string_view::npos;
    size_t t = 0, p = 0, star = none, retry = 0;
    while (t < text.size()) {
        bool matches = false;
        size_t width = 0;
        if (p < pattern.size() && pattern[p] == '*') {
            star = p++;
            retry = t;
            continue;
        }
        if (p < pattern.size()) {
            if (pattern[p] == '[') width = matchClass(pattern.substr(p), text[t], matches);
            if (!width) {
                width = 1;
                matches = pattern[p] == '?' || lower(pattern[p]) == lower(text[t]);
            }
        }
        if (matches) {
            ++t, p += width;
        } else if (star != none) {  // the last star takes one character more
            p = star + 1;
            t = ++retry;
        } else {
            return false;
        }
    }
    while (p < pattern.size() && pattern[p] == '*') ++p;
    return p == pattern.size();
}

}  // namespace tools

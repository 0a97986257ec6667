/*
 * Reduces names to capitals, digits and non-ASCII bytes for comparison, and notes a name with its
 * class as one word, "=RAFTER1/BEAM", that can be taken apart again.
 */
#include "exchange/api/file_names.h"

#include <algorithm>
#include <cctype>

#include "os/text.h"

namespace {

constexpr char sign = '=', between = '/';

std::string plain(const std::string& name) {
    std::string text;
    for (const char c : os::ToUpper(name))
        if (std::isalnum((unsigned char)c) || (unsigned char)c >= 0x80) text += c;
    return text;
}

}  // namespace

// Neither sign survives plain, so the first "/" surely parts name and class.
std::string qzCalledWord(const qzCalled_s& called) { return sign + plain(called.name) + between + plain(called.group); }

bool qzTakeCalledWord(std::vector<std::string>& words, std::vector<qzCalled_s>& known) {
    if (words.empty() || words.back().front() != sign) return false;
    const std::string& word = words.back();
    const size_t middle = word.find(between);
    if (middle != word.npos) known.push_back({word.substr(1, middle - 1), word.substr(middle + 1)});
    words.pop_back();
    return true;
}

bool qzIsCalled(const std::string& name, const std::string& known) {
    constexpr size_t shortest = 16;  // of those that are cut off
    const std::string a = plain(name), b = plain(known);
    // With fewer than 16 characters in either, "BEAM1" would pass for a shortened "BEAM12".
    return a == b || (std::min(a.size(), b.size()) >= shortest && (a.starts_with(b) || b.starts_with(a)));
}

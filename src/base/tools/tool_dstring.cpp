/*
 * Handles C strings and raw blocks for callers that hold them as plain pointers. Functions that
 * assign or append through a char** free or resize the old block with tool_memory and store the
 * new address, so that pointer has to be null or a heap block from there, and other pointers into
 * the old text become invalid. The editors in place keep or shorten a text, and new heap texts
 * belong to the caller. Numbers written as text stay in buffers of their functions. Comparisons
 * put null before any text.
 */
#include "base/tools/tool_dstring.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <string>
#include <string_view>

#include "base/tools/dstring.h"
#include "base/tools/tool_memory.h"
#include "fundora/misc.h"
#include "fundora/text.h"

namespace {

// Only ASCII letters change, whatever the locale, so the bytes of UTF-8 characters stay intact.
char upper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; }
char lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }
int sign(int difference) { return (difference > 0) - (difference < 0); }
int orderOfNulls(const void* a, const void* b) { return (a != nullptr) - (b != nullptr); }

// A negative limit takes the whole text. With a limit no byte beyond it is read, so the text needs
// no terminator there.
size_t lengthOf(const char* text, int limit) { return limit < 0 ? std::strlen(text) : strnlen(text, static_cast<size_t>(limit)); }

void printError(const char* function, const char* what) { std::fprintf(stderr, "Error: %s: %s\n", function, what); }

char* copyOf(const char* text, size_t length, const char* function) {
    const auto copy = static_cast<char*>(tool_malloc(length + 1));
    if (copy)
        std::memcpy(copy, text, length);
    else if (function)
        printError(function, "Memory allocation failed!");
    return copy;
}

char* copyOf(std::string_view text, const char* function) { return copyOf(text.data(), text.size(), function); }

// The new text may be a piece of the old one. When memory is exhausted the old one stays.
char* assign(char** to, const char* from, size_t length, const char* function) {
    char* const copy = copyOf(from, length, function);
    if (!copy) return nullptr;
    tool_free(*to);
    return *to = copy;
}

char* append(char** to, const char* from, int limit, const char* function) {
    if (!to) return nullptr;
    if (!from) return *to;
    // The whole text cannot be appended to itself, but a later piece of it can.
    if (*to == from) {
        printError(function, "*to == from!");
        return *to;
    }
    const size_t length = *to ? std::strlen(*to) : 0, more = lengthOf(from, limit);
    // Resizing may move the block and leave from dangling, so a piece is remembered by its offset.
    // With "abcdef" and from at "ef", place is 4 and the result is "abcdefef".
    const bool isInside = *to && from > *to && from <= *to + length;
    const size_t place = isInside ? static_cast<size_t>(from - *to) : 0;
    const auto grown = static_cast<char*>(tool_realloc(*to, length + more + 1));
    if (!grown) {
        printError(function, "Memory allocation failed!");
        return nullptr;
    }
    *to = grown;
    // The length of the piece was measured before, because its first byte lands on the old
    // terminator.
    std::memmove(grown + length, isInside ? grown + place : from, more);
    grown[length + more] = 0;
    return grown;
}

// Results stay in a buffer of their function until its next call. Each thread has its own.
template <size_t size>
const char* keep(char (&buffer)[size], const std::string& text) {
    // copy() returns how many bytes it took, at most size - 1, so the terminator fits and a longer
    // text is cut.
    buffer[text.copy(buffer, size - 1)] = 0;
    return buffer;
}

// Bits count from the lowest of the first byte: place 10 is bit 2 of the second byte.
bool bitAt(const unsigned char* bits, int place) { return bits[place / 8] >> place % 8 & 1; }

}  // namespace

// Copies and assignment ---------------------------------------------------------------------------------------------------------------

char* tool_strdup(const char* text) { return text ? copyOf(text, "tool_strdup") : nullptr; }

char* tool_strcpy(char** to, const char* from) {
    if (!to) return nullptr;
    if (!from) {
        tool_free_string(to);
        return nullptr;
    }
    // Without a function name a failed allocation prints nothing. Null comes back, and *to keeps
    // its old text.
    return *to == from ? *to : assign(to, from, std::strlen(from), nullptr);
}

char* tool_strcat(char** to, const char* from) { return append(to, from, -1, "tool_strcat"); }

char* tool_strncpy(char** to, const char* from, int count) {
    if (!to) return nullptr;
    if (!from) {
        tool_free_string(to);
        return nullptr;
    }
    // The text stays whole here even if count is shorter.
    if (*to == from) {
        printError("tool_strncpy", "*to == from!");
        return *to;
    }
    return assign(to, from, lengthOf(from, count), "tool_strncpy");
}

char* tool_strncat(char** to, const char* from, int count) { return append(to, from, count, "tool_strncat"); }

int tool_free_string(char** text) {
    if (!text) return 0;
    // Writes into the text before freeing it, so it must not be a literal.
    if (*text) **text = 0;
    tool_free(*text);
    *text = nullptr;
    return 1;
}

void* tool_memdup(const void* block, int size) {
    if (!block || size < 1) return nullptr;
    void* const copy = tool_malloc(static_cast<size_t>(size));
    if (!copy) {
        printError("tool_memdup", "Memory allocation failed!");
        return nullptr;
    }
    return std::memcpy(copy, block, static_cast<size_t>(size));
}

char* tool_sprintf(char** to, const char* format, va_list arguments) {
    if (!to) return nullptr;
    // The formatting is complete before the old text is freed, so *to may be one of its own
    // arguments, as in tool_strprintf(&text, "%s;", text).
    return tool_strcpy(to, format ? tools::FormatTextVA(format, arguments).c_str() : "");
}

char* tool_strprintf(char** to, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    char* const text = tool_sprintf(to, format, arguments);
    va_end(arguments);
    return text;
}

// Comparing and searching -------------------------------------------------------------------------------------------------------------

int tool_strcmp(const char* a, const char* b) { return a && b ? sign(std::strcmp(a, b)) : orderOfNulls(a, b); }

int tool_stricmp(const char* a, const char* b) {
    return a && b ? tool_strnicmp(a, b, std::numeric_limits<int>::max()) : orderOfNulls(a, b);
}

int tool_strncmp(const char* a, const char* b, int count) {
    if (!a || !b) return orderOfNulls(a, b);
    // A negative count compares the length of a, which asks whether b begins with a: "ab" and
    // "abc" give 0.
    return std::strncmp(a, b, count < 0 ? std::strlen(a) : static_cast<size_t>(count));
}

int tool_strnicmp(const char* a, const char* b, int count) {
    if (!a || !b) return orderOfNulls(a, b);
    for (size_t left = count < 0 ? std::strlen(a) : static_cast<size_t>(count); left > 0; --left, ++a, ++b) {
        // Unsigned bytes put characters beyond ASCII after it. The result is the difference
        // itself, not just its sign.
        const int difference = static_cast<unsigned char>(lower(*a)) - static_cast<unsigned char>(lower(*b));
        // With no difference, a terminator in a is one in b as well, so neither text is read
        // beyond its end.
        if (difference != 0 || *a == 0) return difference;
    }
    return 0;
}

int tool_strlen(const char* text) { return text ? static_cast<int>(std::strlen(text)) : 0; }
const char* tool_strchr(const char* text, char c) { return text ? std::strchr(text, c) : nullptr; }
const char* tool_strrchr(const char* text, char c) { return text ? std::strrchr(text, c) : nullptr; }
const char* tool_strstr(const char* text, const char* part) { return text && part ? std::strstr(text, part) : nullptr; }
const char* tool_strpbrk(const char* text, const char* set) { return text && set ? std::strpbrk(text, set) : nullptr; }

const char* tool_strrpbrk(const char* text, const char* set) {
    if (!text || !set) return nullptr;
    const size_t place = std::string_view(text).find_last_of(set);
    // An empty set finds nothing and gives null.
    return place == std::string_view::npos ? nullptr : text + place;
}

int tool_count_char(char c, const char* text) {
    if (!text || !*text) return 0;
    // The view ends before the terminator, which therefore counts as 1 here; an empty text has
    // already returned 0.
    return c == 0 ? 1 : static_cast<int>(std::ranges::count(std::string_view(text), c));
}

// strchr finds the terminator too, so '\0' belongs to a set that is not empty.
bool tool_char_in_set(char c, const char* set) { return set && *set && std::strchr(set, c); }
bool tool_isdigit(char c) { return c >= '0' && c <= '9'; }

char tool_char_at(const char* text, int index) {
    // Negative indexes count from the end: in "abc", -1 is 'c', -3 is 'a', and -4 is outside. A
    // null text has length 0, so every index is outside.
    const int length = tool_strlen(text), place = index < 0 ? length + index : index;
    return place >= 0 && place < length ? text[place] : '\0';
}

bool tool_set_char_at(char* text, int index, char c) {
    const int length = tool_strlen(text), place = index < 0 ? length + index : index;
    if (place < 0 || place >= length) return false;
    // Writing '\0' is allowed and shortens the text.
    text[place] = c;
    return true;
}

// Editing in place ----------------------------------------------------------------------------------------------------------------------

char* tool_strupr(char* text) {
    for (char* c = text; c && *c; ++c) *c = upper(*c);
    return text;
}

char* tool_strlwr(char* text) {
    for (char* c = text; c && *c; ++c) *c = lower(*c);
    return text;
}

char* tool_strrev(char* text) {
    if (!text) return nullptr;
    // In UTF-8 the bytes after the first of a character have the form 10xxxxxx.
    const auto isFollowing = [](char c) { return (c & 0xC0) == 0x80; };
    char* const end = text + std::strlen(text);
    std::reverse(text, end);
    for (char* c = text; c < end; ++c) {  // the bytes of each character in their own order again
        char* const begin = c;
        while (c < end && isFollowing(*c)) ++c;
        // The reversal put a character's first byte last, so c stands on it now. "aé" is 61 C3 A9,
        // then A9 C3 61, and after this step C3 A9 61. One-byte characters need no turn.
        if (c != begin && c < end) std::reverse(begin, c + 1);
    }
    return text;
}

char* tool_rot13(char* text) {
    for (char* c = text; c && *c; ++c) {
        // lower() only serves the test; the shift applies to the letter itself and keeps its case.
        // 'N' becomes 'A', and a second call restores the text.
        if (const char letter = lower(*c); letter >= 'a' && letter <= 'z') *c = static_cast<char>(letter < 'n' ? *c + 13 : *c - 13);
    }
    return text;
}

char* tool_replace_char(char* text, char from, char to) {
    for (char* c = text; c && *c; ++c)
        if (*c == from) *c = to;
    return text;
}

char* tool_remove_char(char* text, char c) {
    if (text) *std::remove(text, text + std::strlen(text), c) = 0;
    return text;
}

char* tool_slashes_to_backslashes(char* text) { return tool_replace_char(text, '/', '\\'); }
char* tool_backslashes_to_slashes(char* text) { return tool_replace_char(text, '\\', '/'); }

char* tool_str_cut_head(char* text, int count) {
    const int length = tool_strlen(text);
    // The ranges overlap, hence memmove, and the extra byte is the terminator. A count beyond the
    // length changes nothing, whereas tool_str_cut_tail then leaves an empty text.
    if (count >= 1 && count <= length) std::memmove(text, text + count, static_cast<size_t>(length - count) + 1);
    return text;
}

char* tool_str_cut_tail(char* text, int count) {
    if (text && count >= 1) text[std::max(tool_strlen(text) - count, 0)] = 0;
    return text;
}

char* tool_strip_leading(char* text, char c) {
    int count = 0;
    while (text && c && text[count] == c) ++count;
    return tool_str_cut_head(text, count);
}

char* tool_strip_trailing(char* text, char c) {
    int length = tool_strlen(text);
    while (c && length > 0 && text[length - 1] == c) text[--length] = 0;
    return text;
}

char* tool_squeeze_repeats(char* text, char c) {
    // '\0' stands for every character: "aabb" becomes "ab" with it, but "abb" with 'a'.
    const auto isRepeat = [c](char a, char b) { return a == b && (c == 0 || a == c); };
    if (text) *std::unique(text, text + std::strlen(text), isRepeat) = 0;
    return text;
}

char* tool_str_replace(char** text, const char* find, const char* replacement) {
    // A null replacement differs from any find, so it passes and deletes what is found.
    if (!text || !*text || !find || tool_strcmp(find, replacement) == 0) return text ? *text : nullptr;
    std::string result(*text);
    // Without a match the block and its address stay. If memory runs out, null is returned while
    // *text keeps the old text.
    return StdStringReplaceAll(result, find, replacement ? replacement : "") ? tool_strcpy(text, result.c_str()) : *text;
}

char* tool_collapse_backslashes(char** text) {
    if (!text || !*text || !**text) return text ? *text : nullptr;
    // The first character is kept unseen, so the two backslashes that begin a network path
    // survive: \\srv\\a becomes \\srv\a.
    char* to = *text + 1;
    for (const char* from = to; *from; ++from) {
        // Each pair becomes one, so four in a row inside the text leave two.
        if (from[0] == '\\' && from[1] == '\\') ++from;
        *to++ = *from;
    }
    *to = 0;
    return *text;
}

// New heap texts ------------------------------------------------------------------------------------------------------------------------

char* tool_double_backslashes(const char* text) {
    char* doubled = tool_strdup(text);
    tool_str_replace(&doubled, "\\", "\\\\");
    return doubled;
}

// Letters stay, and other characters become a backslash code with three decimal digits: "a1" gives
// a\049. Digits are coded too, so none can follow a code and be read as part of it by
// tool_unescape. An empty text gives null.
char* tool_escape(const char* text) {
    if (!text || !*text) return nullptr;
    std::string escaped;
    for (; *text; ++text) {
        if (const char letter = lower(*text); letter >= 'a' && letter <= 'z')
            escaped += *text;
        else if (*text == '\\')
            escaped += "\\\\";
        else if (*text == '\n')
            escaped += "\\n";
        else if (*text == '\r')
            escaped += "\\r";
        else
            escaped += tools::FormatText("\\%3.3d", static_cast<unsigned char>(*text));
    }
    return copyOf(escaped, "tool_escape");
}

char* tool_unescape(const char* text) {
    if (!text) return nullptr;
    std::string plain;
    while (*text) {
        const char c = *text++;
        const char* behind = text;
        unsigned code = 0;
        while (tool_isdigit(*behind)) code = code * 10 + static_cast<unsigned>(*behind++ - '0');
        if (c != '\\') {
            plain += c;
        } else if (static_cast<char>(code) != 0) {
            plain += static_cast<char>(code);
            text = behind;
        } else if (*text == '\\' || *text == 'n' || *text == 'r') {
            plain += *text == 'n' ? '\n' : *text == 'r' ? '\r' : '\\';
            ++text;
        } else {
            // An unknown escape keeps its backslash, and the next round adds what follows it.
            plain += c;
        }
    }
    return copyOf(plain, "tool_unescape");
}

int tool_change_tabulators_to_spaces(const char* text, char** out) {
    if (!text || !out) return 0;
    if (*out == text) {
        printError("tool_change_tabulators_to_spaces", "string == *tabbed_string!");
        return 0;
    }
    std::string spaced;
    size_t column = 0;
    for (; *text; ++text) {
        if (*text == '\t') {
            // Fills up to the next multiple of 8: after "a" a tabulator gives 7 blanks, at column
            // 8 a full 8.
            const size_t blanks = 8 - column % 8;
            spaced.append(blanks, ' ');
            column += blanks;
        } else {
            spaced += *text;
            column += (*text & 0xC0) != 0x80;  // the first byte of a character
        }
    }
    return tool_strcpy(out, spaced.c_str()) != nullptr;
}

// Numbers -------------------------------------------------------------------------------------------------------------------------------

int tool_atoi(const char* text) {
    if (!text) return 0;
    // The prefix must come first, without blanks: "0x1F" is 31 and "o17" is 15, but "017" is a
    // decimal 17. Going through unsigned makes "0xFFFFFFFF" -1.
    if (text[0] == '0' && lower(text[1]) == 'x') return static_cast<int>(std::strtoul(text, nullptr, 16));
    if (lower(text[0]) == 'o') return static_cast<int>(std::strtoul(text + 1, nullptr, 8));
    // Decimal numbers stop at the limits of int: "3000000000" gives 2147483647.
    return static_cast<int>(
        std::clamp<long>(std::strtol(text, nullptr, 10), std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

double tool_atof(const char* text) {
    if (!text) return 0;
    while (*text == ' ' || (*text >= '\t' && *text <= '\r')) ++text;
    // from_chars skips no blanks and takes no plus, so both go first. The plus of "+-5" stays,
    // which makes that text 0 rather than -5.
    if (text[0] == '+' && text[1] != '-') ++text;
    double value = 0;
    // Reads a '.' in any locale and stops at the first character that doesn't fit: "12mm" gives
    // 12. Without a number, or with one out of range, value stays 0.
    std::from_chars(text, text + std::strlen(text), value);
    return std::isfinite(value) ? value : 0;  // "information" is no infinity
}

const char* tool_itoa(int value) {
    thread_local char buffer[20];
    return keep(buffer, std::to_string(value));
}

const char* tool_itoa_format(const char* format, int value) {
    thread_local char buffer[200];
    return keep(buffer, tools::FormatText(format ? format : "%d", value));
}

const char* tool_ftoa(const char* format, double value) {
    thread_local char buffer[200];
    // Only a format with an 'f' is used, so "%g" is replaced by "%.3f".
    return keep(buffer, tools::FormatText(format && std::strchr(format, 'f') ? format : "%.3f", value));
}

const char* tool_ftoa_trimmed(int minimumDecimals, int maximumDecimals, double value) {
    thread_local char buffer[200];
    const int decimals = std::clamp(maximumDecimals, 0, 100), kept = std::clamp(minimumDecimals, 0, decimals);
    // The last byte is left for the terminator.
    char* end = std::to_chars(buffer, buffer + sizeof buffer - 1, value, std::chars_format::fixed, decimals).ptr;
    if (end == buffer + sizeof buffer - 1) return keep(buffer, tools::ShortestNumber(value));  // it did not fit: 1e+250
    // Removes zeros only down to the minimum: 2.5 with 1 to 4 decimals goes from "2.5000" to
    // "2.5". With no decimals surplus is 0, so the zeros of "100" stay.
    for (int surplus = decimals - kept; surplus > 0 && end[-1] == '0'; --surplus) --end;
    if (end[-1] == '.') --end;
    *end = 0;
    // Rounding can leave a sign without a digit that needs it: -0.001 with at most 2 decimals
    // would be "-0" and is returned as "0".
    const bool isMinusZero = std::isfinite(value) && buffer[0] == '-' && !std::strpbrk(buffer, "123456789");
    return isMinusZero ? buffer + 1 : buffer;
}

// Buffers and blocks ----------------------------------------------------------------------------------------------------------------------

int tool_strncpy_safe(char* buffer, const char* text, int size) {
    if (!buffer || size < 1) return 0;
    // The cut text is a separate string, so text may overlap the buffer. size includes the
    // terminator, and null counts as empty.
    const std::string cut = tools::CutUtf8(text ? text : "", static_cast<size_t>(size - 1));
    std::memcpy(buffer, cut.c_str(), cut.size() + 1);
    return 1;
}

int tool_strncat_safe(char* buffer, const char* text, int size) {
    if (!buffer || size < 1) return 0;
    const auto length = static_cast<int>(strnlen(buffer, static_cast<size_t>(size)));
    if (length == size) buffer[size - 1] = 0;  // what it held had no end
    // A buffer of 8 bytes holding 3 offers the remaining 5, terminator included. A full one stays
    // as it is and still returns 1.
    return length == size ? 1 : tool_strncpy_safe(buffer + length, text, size - length);
}

void* tool_memcpy(void* to, const void* from, size_t size) { return to && from ? std::memcpy(to, from, size) : nullptr; }
void* tool_memmove(void* to, const void* from, size_t size) { return to && from ? std::memmove(to, from, size) : nullptr; }
int tool_memcmp(const void* a, const void* b, size_t size) { return a && b ? sign(std::memcmp(a, b, size)) : orderOfNulls(a, b); }

void tool_memswap(void* a, void* b, size_t size) {
    // The blocks must not overlap.
    if (a && b) std::swap_ranges(static_cast<char*>(a), static_cast<char*>(a) + size, static_cast<char*>(b));
}

void tool_print_bits(const char* label, int count, const void* bits) {
    if (label) std::printf("%s", label);
    // The lowest bit comes first, so the byte 6 prints as 01100000.
    for (int i = 0; bits && i < count; ++i) std::printf("%d", bitAt(static_cast<const unsigned char*>(bits), i));
    std::printf("\n");
}

void tool_reverse_bits(int count, void* bits) {
    const auto bytes = static_cast<unsigned char*>(bits);
    for (int i = 0, j = count - 1; bytes && i < j; ++i, --j) {
        // Equal bits need no swap, and for different ones flipping both is the swap. Bits from
        // count on stay: with a count of 4, 0x21 becomes 0x28.
        if (bitAt(bytes, i) == bitAt(bytes, j)) continue;
        bytes[i / 8] ^= static_cast<unsigned char>(1 << i % 8);
        bytes[j / 8] ^= static_cast<unsigned char>(1 << j % 8);
    }
}

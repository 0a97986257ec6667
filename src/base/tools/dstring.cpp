/*
 * Holds the larger methods of DString_c, a byte string that also remembers whether it was ever
 * given a text, and functions that split, trim and match such texts or standard strings. Editing
 * methods change the text in place and return the object, so calls can be chained. Methods that
 * return parts build new objects, mostly through the constructor from std::string, which cuts at
 * the first NUL. Comparing, number formats and pattern matching are left to the tool functions,
 * with null arguments and missing texts settled here first where needed.
 */
#include "base/tools/dstring.h"

#include <cmath>
#include <cstdarg>
#include <cstring>

#include "base/tools/tool_dstring.h"
#include "base/tools/tool_scan.h"
#include "fundora/text.h"
#include "os/text.h"

namespace {

constexpr size_t longest = size_t{1} << 28;  // what a formula may make by repeating a text

std::string formatted(const char* format, const char* standard, auto value) { return tools::FormatText(format ? format : standard, value); }

int positionOf(size_t found) { return found == std::string::npos ? -1 : static_cast<int>(found); }

std::string withoutZeros(std::string number) {
    // The decimal point stays: "2.500000" becomes "2.5" and "100.000000" becomes "100.". The
    // number must contain a point, or "100" would shrink to "1".
    number.erase(number.find_last_not_of('0') + 1);
    return number;
}

}  // namespace

DString_c::DString_c(std::string other) : text(std::move(other)), assigned(true) {
    text.resize(std::strlen(text.c_str()));  // a NUL ends every text here
}

DString_c::DString_c(int value, const char* format) : text(formatted(format, "%d", value)), assigned(true) {}

// A format without 'f', such as "%d", would read a double wrongly, so it is replaced by the
// standard one: 2.5 then gives "2.500".
DString_c::DString_c(double value, const char* format)
    : text(formatted(format && std::strchr(format, 'f') ? format : nullptr, "%.3f", value)), assigned(true) {}

DString_c& DString_c::operator=(DString_c&& other) noexcept {
    // Without this check, assigning an object to itself would end in Clear() and lose the text.
    if (this != &other) {
        text = std::move(other.text);
        assigned = other.assigned;
        // A moved-from std::string has an unspecified value; clearing makes the source a plain "no
        // text".
        other.Clear();
    }
    return *this;
}

bool DString_c::SetDouble(double value, int minimumDecimals, int maximumDecimals) {
    // The defaults -1 and -1 become 1 and 12, while 0 and 12, as used when a number is assigned,
    // stay as they are.
    if (minimumDecimals < 0) minimumDecimals = 1;
    if (maximumDecimals < minimumDecimals) maximumDecimals = 12;
    *this = tool_ftoa_trimmed(minimumDecimals, maximumDecimals, value);
    return true;
}

bool DString_c::SetDoubleFormat(double value, const char* format) {
    *this = DString_c(value, format);
    return true;
}

DString_c& DString_c::Format(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    *this = format ? tools::FormatTextVA(format, arguments) : "";  // an argument may be its own text
    va_end(arguments);
    return *this;
}

// What it holds -------------------------------------------------------------------------------------------------------------------------

bool DString_c::IsInteger() const {
    // This is the index of the first digit: 1 after a sign, else 0. A sign alone and the empty
    // text fail the size test below.
    const size_t digits = text.starts_with('+') || text.starts_with('-') ? 1 : 0;
    return text.size() > digits && text.find_first_not_of("0123456789", digits) == std::string::npos;
}

// Walks once through sign, digits, point, digits and exponent, and accepts the text if nothing is
// left over. "12." passes on the digits before the point and ".5" on those after it, while "." has
// none and "1.5e" lacks the digits of its exponent.
bool DString_c::IsFloat() const {
    const auto skipDigits = [&](size_t& at) {
        const size_t begin = at;
        while (at < text.size() && tool_isdigit(text[at])) ++at;
        return at > begin;
    };
    const auto skipSign = [&](size_t& at) { at += at < text.size() && (text[at] == '+' || text[at] == '-'); };
    size_t at = 0;
    skipSign(at);
    bool hasDigits = skipDigits(at);
    if (at == text.size() || text[at++] != '.') return false;
    // skipDigits must stand first: the other way round, || would skip the call after "12" and
    // leave the decimals of "12.5" unread.
    hasDigits = skipDigits(at) || hasDigits;
    if (hasDigits && at < text.size() && (text[at] == 'e' || text[at] == 'E')) {
        skipSign(++at);
        hasDigits = skipDigits(at);
    }
    return hasDigits && at == text.size();
}

char DString_c::GetAt(int index) const {
    // In "abc", -1 means place 2, and -4 gives -1, which lies outside.
    const int place = index < 0 ? Length() + index : index;
    return place >= 0 && place < Length() ? text[static_cast<size_t>(place)] : '\0';
}

bool DString_c::SetAt(int index, char c) {
    const int place = index < 0 ? Length() + index : index;
    if (place < 0 || place >= Length()) return false;
    if (c)
        text[static_cast<size_t>(place)] = c;
    else
        text.resize(static_cast<size_t>(place));
    return true;
}

int DString_c::ToInt() const { return tool_atoi(*this); }
double DString_c::ToDouble() const { return tool_atof(*this); }
DString_c DString_c::Quoted() const { return DString_c('"' + text + '"'); }

// Comparing -------------------------------------------------------------------------------------------------------------------------------

int DString_c::Compare(const char* other) const { return tool_strcmp(*this, other ? other : ""); }
// A null pointer stands for "no text" here, so that tool_stricmp can tell it from "". The text is
// tested as well because appending a single char does not set assigned.
int DString_c::CompareNoCase(const char* other) const { return tool_stricmp(assigned || HasText() ? text.c_str() : nullptr, other); }
int DString_c::CompareNatural(const char* other) const { return tool_strcmp_natural(*this, other); }
bool DString_c::MatchPattern(const char* pattern, bool ignoreCase) const { return tool_match_wildcard(pattern, *this, ignoreCase) != 0; }

// Searching -------------------------------------------------------------------------------------------------------------------------------

int DString_c::FindCharFrom(char c, int start) const {
    return start < 0 || start >= Length() || !c ? -1 : positionOf(text.find(c, static_cast<size_t>(start)));
}

int DString_c::ReverseFind(char c) const { return c ? positionOf(text.rfind(c)) : -1; }
int DString_c::FindOneOf(const char* set) const { return set ? positionOf(text.find_first_of(set)) : -1; }

int DString_c::FindFrom(const char* part, int start) const {
    // An empty part is found at start itself, but in an empty text the answer is -1, since no
    // start lies inside it.
    return start < 0 || start >= Length() || !part ? -1 : positionOf(text.find(part, static_cast<size_t>(start)));
}

// Parts -----------------------------------------------------------------------------------------------------------------------------------

DString_c DString_c::Mid(int position, int count) const {
    if (position < 0 || position >= Length()) return {};
    // substr limits the count to what is left: Mid(1, 99) of "abc" gives "bc".
    return DString_c(text.substr(static_cast<size_t>(position), count < 0 ? std::string::npos : static_cast<size_t>(count)));
}

DString_c DString_c::Left(int count) const { return count < 0 ? *this : Mid(0, count); }
// Right(2) of "abcde" starts at 3. A count beyond the length starts at 0 and gives the whole text;
// a count of 0 starts at the end, where Mid returns nothing.
DString_c DString_c::Right(int count) const { return count < 0 ? DString_c() : Mid(std::max(Length() - count, 0), -1); }

// Editing ---------------------------------------------------------------------------------------------------------------------------------

DString_c& DString_c::MakeUpper() {
    tool_strupr(text.data());
    return *this;
}

DString_c& DString_c::MakeLower() {
    tool_strlwr(text.data());
    return *this;
}

DString_c& DString_c::MakeReverse() {
    tool_strrev(text.data());
    return *this;
}

DString_c& DString_c::TrimLeft(char c) {
    // If the text consists of c alone, the search gives npos and erase removes everything.
    text.erase(0, text.find_first_not_of(c));
    return *this;
}

DString_c& DString_c::TrimRight(char c) {
    // When no other character is found, npos + 1 wraps to 0 and the whole text goes.
    text.erase(text.find_last_not_of(c) + 1);
    return *this;
}

DString_c& DString_c::ReplaceChar(char from, char to) {
    tool_replace_char(text.data(), from, to);
    // Replacing with NUL puts terminators inside the string, so it is cut at the first one to keep
    // Length() in step with the C string.
    if (!to) text.resize(std::strlen(text.c_str()));
    return *this;
}

DString_c& DString_c::Replace(const char* find, const char* replacement) {
    StdStringReplaceAll(text, find ? find : "", replacement ? replacement : "");
    return *this;
}

DString_c& DString_c::Delete(int position, int count) {
    if (position >= 0 && position < Length())
        text.erase(static_cast<size_t>(position), count < 0 ? std::string::npos : static_cast<size_t>(count));
    return *this;
}

DString_c& DString_c::CutHead(int count) {
    if (count >= 1 && count <= Length()) text.erase(0, static_cast<size_t>(count));
    return *this;
}

DString_c& DString_c::CutTail(int count) {
    if (count >= 1) text.resize(static_cast<size_t>(std::max(Length() - count, 0)));
    return *this;
}

// Arithmetic ------------------------------------------------------------------------------------------------------------------------------

DString_c& DString_c::ReportSelfAppend() {
    if (HasText()) std::fprintf(stderr, "Error: tool_strcat: *to == from!\n");
    return *this;
}

DString_c& DString_c::operator-=(const DString_c& ending) {
    // "part.txt" without ".txt" is "part"; a text that ends differently stays as it is.
    if (text.ends_with(ending.text)) text.resize(text.size() - ending.text.size());
    return *this;
}

DString_c& DString_c::operator*=(int times) {
    // Widening to long first matters where long is larger than int, since the smallest int has no
    // positive counterpart in int.
    const size_t count = static_cast<size_t>(std::abs(static_cast<long>(times))), length = text.size();
    // A text of 2^20 bytes may be repeated 256 times, which is exactly 2^28; with 257 it is
    // cleared instead.
    if (length * count > longest) {
        std::fprintf(stderr, "Error: tool_strcat: Memory allocation failed!\n");
        Clear();
        return *this;
    }
    if (count == 0) text.clear();
    text.reserve(length * count);
    // The text already holds the first copy, so the loop starts at 1. The length taken before the
    // loop makes each pass add the original and not the grown text: "ab" times 3 takes two passes
    // to "ababab".
    for (size_t i = 1; i < count; ++i) text.append(text, 0, length);
    return *this;
}

DString_c& DString_c::operator/=(int divisor) {
    // "abcdefg" divided by 3 keeps 7 / 3 = 2 characters, "ab". A divisor of 0 changes nothing.
    if (divisor != 0) text.resize(static_cast<size_t>(Length() / std::abs(static_cast<long>(divisor))));
    return *this;
}

// Functions on them -----------------------------------------------------------------------------------------------------------------------

int DStringSplitToArray(const DString_c& text, DStringArray_c& pieces, char separator) {
    const auto found = StdStringSplitQuoted(text, separator);
    // Pieces are added behind those already in the array, and the number returned counts the new
    // ones alone.
    for (const std::string& piece : found) pieces.Add(piece);
    return static_cast<int>(found.size());
}

bool DStringGetKeyValue(const DString_c& line, const char* key, DString_c& value, const char* separators) {
    std::string found;
    const bool isThere = key && separators && tool_get_key_value(line, key, found, separators);
    // The value is overwritten even when the key is missing, so callers must go by the result and
    // not expect their old value to survive.
    value = found;
    return isThere;
}

bool DStringMatchAnyPattern(const DString_c& text, const DString_c& patterns, bool ignoreCase) {
    const auto matches = [&](const std::string& pattern) { return text.MatchPattern(pattern.c_str(), ignoreCase); };
    // A pattern that contains a blank can stand in double quotes. With no patterns the answer is
    // false.
    return std::ranges::any_of(StdStringSplitQuoted(patterns, ' '), matches);
}

DString_c DStringLeftChars(const DString_c& text, int count) {
    const std::string& all = text.String();
    size_t end = 0;
    // UTF-8 continuation bytes have the form 10xxxxxx and do not count. For "äb" and a count of 1,
    // the first byte of "ä" uses up the count, its second byte passes, and "b" ends the loop at 2,
    // so no character is cut in half.
    for (; end < all.size(); ++end)
        if ((all[end] & 0xC0) != 0x80 && count-- <= 0) break;  // the first byte of a character
    return DString_c(all.substr(0, end));
}

DString_c DStringTrimLeftWide(const DString_c& text, char16_t c) {
    // The character is compared in its full UTF-8 form, such as two bytes for U+00A0; trimming
    // single bytes could damage a neighbour that shares one of them. For a c of 0 nothing is
    // trimmed.
    const std::string unwanted = os::FromUtf16({&c, 1});
    std::string_view rest = text;
    while (c && rest.starts_with(unwanted)) rest.remove_prefix(unwanted.size());
    return DString_c(rest);
}

DString_c DStringTrimRightWide(const DString_c& text, char16_t c) {
    const std::string unwanted = os::FromUtf16({&c, 1});
    std::string_view rest = text;
    while (c && rest.ends_with(unwanted)) rest.remove_suffix(unwanted.size());
    return DString_c(rest);
}

DString_c DStringTrimWide(const DString_c& text, char16_t c) { return DStringTrimRightWide(DStringTrimLeftWide(text, c), c); }

int DStringCompactNumbers(int count, const double* values, DString_c& out, double tolerance) {
    std::string list;
    // Each pass handles one run and the next begins where it ended. Null values give an empty list
    // and the result 0.
    for (int begin = 0, end; values && begin < count; begin = end) {
        // Values are compared with the first of the run, not with their neighbour, so a slow drift
        // ends it: with tolerance 0.1, the values 1.0, 1.08 and 1.16 make a run of two and a
        // single one. Because the test is a negated >, a NaN does not end a run.
        for (end = begin + 1; end < count && !(std::abs(values[end] - values[begin]) > tolerance);) ++end;
        if (!list.empty()) list += ' ';
        if (end - begin > 1) list += std::to_string(end - begin) + '*';
        // "%f" writes six decimals for a finite value, so the point that withoutZeros relies on is
        // there. 100, 100, 100, 50.5 with tolerance 0 gives "3*100. 50.5".
        list += withoutZeros(tools::FormatText("%f", values[begin]));
    }
    out = list;
    return out.Length();
}

// Standard strings ------------------------------------------------------------------------------------------------------------------------

std::vector<std::string> StdStringSplit(std::string_view text, char separator, bool keepEmpty) {
    std::vector<std::string> pieces;
    // With <=, a separator at the very end still yields a last empty piece: "a,,b," gives "a", "",
    // "b", "" with keepEmpty and "a", "b" without it. An empty text gives one empty piece or none.
    for (size_t begin = 0; begin <= text.size();) {
        const size_t end = std::min(text.find(separator, begin), text.size());
        if (keepEmpty || end > begin) pieces.emplace_back(text.substr(begin, end - begin));
        begin = end + 1;
    }
    return pieces;
}

std::vector<std::string> StdStringSplitQuoted(std::string_view text, char separator) {
    std::vector<std::string> pieces;
    // Unlike StdStringSplit, this stops as soon as nothing is left, so "a;" gives just "a", while
    // "a;;b" still gives the empty piece in the middle.
    while (!text.empty()) {
        const bool isQuoted = text.front() == '"';
        if (isQuoted) text.remove_prefix(1);
        // If the closing quote is missing, find gives npos and the piece takes the whole rest.
        const std::string_view piece = text.substr(0, text.find(isQuoted ? '"' : separator));
        if (separator != ' ' || !piece.empty()) pieces.emplace_back(piece);
        // The extra 1 skips the closing quote or the separator; the limit covers a last piece that
        // has neither behind it.
        text.remove_prefix(std::min(piece.size() + 1, text.size()));
        if (isQuoted && text.starts_with(separator)) text.remove_prefix(1);  // it ends the same piece
    }
    return pieces;
}

bool StdStringReplaceAll(std::string& text, std::string_view old, std::string_view replacement) {
    std::string result;
    size_t begin = 0;
    // An empty text would be found at the same place again and again, and the loop would not end.
    if (old.empty()) return false;
    // The search goes on in the original text behind each match, so replacements are not searched
    // again: "a" to "aa" turns "aba" into "aabaa".
    for (size_t found; (found = text.find(old, begin)) != std::string::npos; begin = found + old.size())
        result.append(text, begin, found - begin).append(replacement);
    // Any match moves begin past 0, so 0 means that nothing was found and the text stays
    // untouched.
    if (begin == 0) return false;
    text = result.append(text, begin);
    return true;
}

std::string StdStringSqueezeChar(const char* text, char c) {
    std::string squeezed(text ? text : "");
    // Both neighbours must be c, so other doubled characters stay: squeezing blanks turns "a  bb"
    // into "a bb".
    const auto isRepeat = [c](char a, char b) { return a == c && b == c; };
    squeezed.erase(std::unique(squeezed.begin(), squeezed.end(), isRepeat), squeezed.end());
    return squeezed;
}

#pragma once

// DString_c: the text of dialog classes, records and the interfaces that name it. A value like std::string, with the operations and the
// number formats that these callers rely on. No text and "" are equal, except in CompareNoCase.
// Positions and lengths count bytes; searches answer -1 when nothing is found.

#include <compare>
#include <cstddef>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/tools/tool_array_template.h"

class DString_c {
public:
    DString_c() = default;
    DString_c(const char* text) : text(text ? text : ""), assigned(text) {}
    DString_c(std::string text);
    explicit DString_c(std::string_view text) : DString_c(std::string(text)) {}
    explicit DString_c(char c) : text(c ? 1 : 0, c), assigned(true) {}
    explicit DString_c(int value, const char* format = nullptr);     // "%d"
    explicit DString_c(double value, const char* format = nullptr);  // "%.3f", unless the format contains 'f'

    DString_c(const DString_c&) = default;
    DString_c(DString_c&& other) noexcept : text(std::move(other.text)), assigned(other.assigned) { other.Clear(); }
    DString_c& operator=(const DString_c&) = default;
    DString_c& operator=(DString_c&& other) noexcept;
    DString_c& operator=(const char* other) {
        text = other ? other : "";  // also a piece of its own text
        assigned = other;
        return *this;
    }
    DString_c& operator=(const std::string& text) { return *this = text.c_str(); }
    // Numbers: "%d", fractions with up to 12 decimals and without zeros at the end
    template <class Number, class = std::enable_if_t<std::is_arithmetic_v<Number>>>
    DString_c& operator=(Number value) {
        if constexpr (std::is_same_v<Number, char>) return *this = DString_c(value);
        if constexpr (std::is_integral_v<Number>) return *this = std::to_string(value);
        SetDouble(static_cast<double>(value), 0, 12);
        return *this;
    }
    bool SetDouble(double value, int minimumDecimals = -1, int maximumDecimals = -1);  // 1 and 12 when they make no sense
    bool SetDoubleFormat(double value, const char* format);                            // as the constructor
    void CopyTo(DString_c& other) const { other = *this; }
    void Clear() noexcept {
        text.clear();
        assigned = false;
    }
    DString_c& Format(const char* format, ...) __attribute__((format(printf, 2, 3)));  // always '.' for the decimal point

    // What it holds
    operator const char*() const { return text.c_str(); }  // never null
    operator std::string_view() const { return text; }
    const std::string& String() const { return text; }
    explicit operator bool() const = delete;  // it would be that of the pointer: always true
    int Length() const { return static_cast<int>(text.size()); }
    bool IsEmpty() const { return text.empty(); }
    bool HasText() const { return !text.empty(); }
    bool IsAssigned() const { return assigned || !text.empty(); }  // also with ""; false when there was never a text
    bool IsInteger() const;                                        // digits, a sign before them allowed
    bool IsFloat() const;                                          // a number with a decimal point: 12. and .5, but neither 12 nor 1e5
    char operator[](ptrdiff_t index) const { return GetAt(static_cast<int>(index)); }
    char GetAt(int index) const;    // a negative index counts from the end; 0 outside
    bool SetAt(int index, char c);  // NUL cuts the text there
    int ToInt() const;              // as tool_atoi, tool_atof
    double ToDouble() const;
    DString_c Quoted() const;  // in double quotes

    // Comparing
    int Compare(const char* other) const;  // -1, 0 or 1 by bytes
    int CompareNoCase(const char* other) const;
    int CompareNatural(const char* other) const;                            // a2 before a10
    bool MatchPattern(const char* pattern, bool ignoreCase = false) const;  // see tool_match_wildcard

    // Searching
    int FindChar(char c) const { return FindCharFrom(c, 0); }
    int FindCharFrom(char c, int start) const;
    int ReverseFind(char c) const;
    int FindOneOf(const char* set) const;
    int Find(const char* part) const { return FindFrom(part, 0); }
    int FindFrom(const char* part, int start) const;

    // Parts of it: empty when the position lies outside
    DString_c Mid(int position, int count) const;  // a negative count: to the end
    DString_c MidFrom(int position) const { return Mid(position, -1); }
    DString_c Left(int count) const;   // the whole text for a negative count
    DString_c Right(int count) const;  // nothing for a negative count

    // Editing
    DString_c& MakeUpper();  // the letters a to z
    DString_c& MakeLower();
    DString_c& MakeReverse();
    DString_c Upper() const { return DString_c(*this).MakeUpper(); }
    DString_c Lower() const { return DString_c(*this).MakeLower(); }
    DString_c Reverse() const { return DString_c(*this).MakeReverse(); }
    DString_c& TrimLeft(char c);
    DString_c& TrimRight(char c);
    DString_c& Trim(char c) { return TrimLeft(c).TrimRight(c); }
    DString_c& ReplaceChar(char from, char to);
    DString_c& Replace(const char* find, const char* replacement);
    DString_c& Delete(int position, int count);  // a negative count: to the end
    DString_c& CutHead(int count);               // unchanged when the text is shorter
    DString_c& CutTail(int count);               // empty when the text is shorter

    // Arithmetic, as formulas use it
    DString_c& operator+=(const DString_c& other) {
        if (this == &other) return ReportSelfAppend();
        text += other.text;
        assigned |= other.assigned;
        return *this;
    }
    DString_c& operator+=(const char* other) {
        if (other) {
            text += other;
            assigned = true;
        }
        return *this;
    }
    DString_c& operator+=(char c) {
        if (c) text += c;
        return *this;
    }
    DString_c& operator-=(const DString_c& ending);  // without this ending
    DString_c& operator*=(int times);                // repeated; the sign does not matter
    DString_c& operator/=(int divisor);              // the first Length() / divisor characters

private:
    DString_c& ReportSelfAppend();  // changes nothing

    std::string text;
    bool assigned = false;  // "" differs from no text in CompareNoCase
};

inline bool operator==(const DString_c& a, const DString_c& b) { return a.String() == b.String(); }
inline bool operator==(const DString_c& a, const char* b) { return a.String() == (b ? b : ""); }
inline std::strong_ordering operator<=>(const DString_c& a, const DString_c& b) { return a.String() <=> b.String(); }
inline std::strong_ordering operator<=>(const DString_c& a, const char* b) { return a.String() <=> (b ? b : ""); }

// Joining. Null texts count as empty.
inline DString_c DStringConcat(DString_c left, const DString_c& right) {
    left += right;
    return left;
}
inline DString_c DStringConcatCStr(DString_c left, const char* right) {
    left += right;
    return left;
}
inline DString_c DStringConcatChar(DString_c left, char right) {
    left += right;
    return left;
}
inline DString_c DStringConcatInt(DString_c left, int right) { return DStringConcatCStr(std::move(left), std::to_string(right).c_str()); }
inline DString_c DStringConcatCStrLeft(const char* left, const DString_c& right) { return DStringConcat(left, right); }
inline DString_c DStringConcatCStrLeftB(const char* left, const DString_c& right) { return DStringConcat(left, right); }
inline DString_c operator+(DString_c left, const DString_c& right) { return DStringConcat(std::move(left), right); }
inline DString_c operator+(DString_c left, const char* right) { return DStringConcatCStr(std::move(left), right); }
inline DString_c operator+(DString_c left, char right) { return DStringConcatChar(std::move(left), right); }
inline DString_c operator+(DString_c left, int right) { return DStringConcatInt(std::move(left), right); }
inline DString_c operator+(const char* left, const DString_c& right) { return DStringConcatCStrLeft(left, right); }

// The other operators of formulas; a number on the right is the right text's integer value.
inline DString_c DStringMinus(const DString_c& left, const DString_c& right) { return DString_c(left) -= right; }
inline DString_c DStringTimes(const DString_c& left, const DString_c& right) { return DString_c(left) *= right.ToInt(); }
inline DString_c DStringDivide(const DString_c& left, const DString_c& right) { return DString_c(left) /= right.ToInt(); }

using DStringArray_c = toolArray_c<DString_c>;

int DStringSplitToArray(const DString_c& text, DStringArray_c& pieces, char separator);  // see StdStringSplitQuoted; returns their number
bool DStringGetKeyValue(const DString_c& line, const char* key, DString_c& value, const char* separators);  // see tool_get_key_value
bool DStringMatchAnyPattern(const DString_c& text, const DString_c& patterns, bool ignoreCase);  // one of the patterns between blanks
inline bool DStringEndsWith(const DString_c& text, const DString_c& ending) { return text.String().ends_with(ending.String()); }
inline bool DStringIsTrue(const DString_c& text) { return text.Upper() == "TRUE"; }
DString_c DStringLeftChars(const DString_c& text, int count);  // characters as the user sees them, not bytes
inline int DStringCompareNaturalPair(const DString_c& a, const DString_c& b) { return a.CompareNatural(b); }
inline void DStringSwap(DString_c& a, DString_c& b) { std::swap(a, b); }
DString_c DStringTrimLeftWide(const DString_c& text, char16_t c);  // any character, not only those of one byte
DString_c DStringTrimRightWide(const DString_c& text, char16_t c);
DString_c DStringTrimWide(const DString_c& text, char16_t c);
// "3*100. 50.5": runs of values that differ from their first one by no more than the tolerance. Returns the length of the text.
int DStringCompactNumbers(int count, const double* values, DString_c& out, double tolerance);

// The same for standard strings
std::vector<std::string> StdStringSplit(std::string_view text, char separator, bool keepEmpty);
// Pieces in double quotes are whole, without their quotes, whatever stands in them. With a blank as separator empty pieces are dropped.
std::vector<std::string> StdStringSplitQuoted(std::string_view text, char separator);
bool StdStringReplaceAll(std::string& text, std::string_view old, std::string_view replacement);  // true when something was replaced
std::string StdStringSqueezeChar(const char* text, char c);                                       // each run of c becomes one

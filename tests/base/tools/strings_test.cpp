/*
 * Pins down the text layer: zeroed memory blocks, heap texts behind a char pointer, numbers as
 * text, and DString_c with its helpers. The heap functions get the address of the pointer, since
 * they may replace the block, and Text_c supplies that address and frees the text at the end.
 * Null, empty and overlapping arguments have results of their own, and the tests spell them out.
 * Non-ASCII letters check that characters are counted or kept whole where bytes would give a
 * different answer.
 */
#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <vector>

#include "base/tools/dstring.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/tool_memory.h"
#include "support/comma_locale.h"

namespace {

class Text_c {  // a dynamic string that a test owns
public:
    explicit Text_c(const char* text = nullptr) : text(tool_strdup(text)) {}
    ~Text_c() { tool_free_string(&text); }
    // A copy would free the same text twice.
    Text_c(const Text_c&) = delete;
    Text_c& operator=(const Text_c&) = delete;

    // Gives the address of the pointer inside, not of the object, so that the tools can put a new
    // block there.
    char** operator&() { return &text; }
    operator char*() { return text; }
    std::string string() const { return text ? text : "(null)"; }

private:
    char* text;
};

// Copies first and frees then, so a result can be compared within one expression without leaking.
std::string taken(char* text) {  // of a new heap text
    const std::string copy = text ? text : "(null)";
    tool_free_string(&text);
    return copy;
}

}  // namespace

TEST(Memory, IsZeroWhereverABlockGrows) {
    EXPECT_EQ(tool_malloc(0), nullptr);
    auto bytes = static_cast<char*>(tool_malloc(40));
    // After the first round the block grows from 5 bytes to the next size, and what lies behind
    // those 5 must be zero. The x written there before each cut would show up again if old content
    // came back.
    for (const size_t size : {9, 25, 4000, 100, 200'000, 300'000}) {
        const size_t kept = std::min<size_t>(size, 5);
        bytes = static_cast<char*>(tool_realloc(bytes, size));
        EXPECT_EQ(std::count(bytes + kept, bytes + size, 0), static_cast<ptrdiff_t>(size - kept)) << size;
        std::fill(bytes + kept, bytes + size, 'x');
        bytes = static_cast<char*>(tool_realloc(bytes, kept));  // what is cut off is forgotten
    }
    EXPECT_EQ(tool_realloc(bytes, 0), nullptr);
}

TEST(HeapTexts, AssignAppendAndCut) {
    Text_c text;
    EXPECT_STREQ(tool_strcat(&text, "abc"), "abc");
    tool_strncat(&text, "defgh", 2);
    // The text is target and argument at once, so the result must be complete before the old block
    // is given up.
    tool_strprintf(&text, "%s/%d", static_cast<const char*>(text), 7);
    EXPECT_EQ(text.string(), "abcde/7") << "formatted from its own text";
    // From abcde/7 the copy starts at the fourth character and gives de/7. Then two characters
    // from its second on are added: e/.
    tool_strcpy(&text, text + 3);
    tool_strncat(&text, text + 1, 2);
    EXPECT_EQ(text.string(), "de/7e/") << "a piece of its own text as source";

    testing::internal::CaptureStderr();
    // Appending the whole text to itself is refused with a message, unlike a piece of it, and the
    // text stays as it was.
    tool_strcat(&text, text);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Error: tool_strcat: *to == from!\n");
    EXPECT_EQ(text.string(), "de/7e/");

    tool_strncpy(&text, "abcdef", 3);
    EXPECT_EQ(text.string(), "abc");
    // Copying null leaves a null pointer, not an empty text.
    EXPECT_EQ(tool_strcpy(&text, nullptr), nullptr);
    EXPECT_EQ(text.string(), "(null)");
    // Far longer than a usual formatting buffer, so the length has to be measured.
    EXPECT_EQ(std::strlen(tool_strprintf(&text, "%0150000d", 5)), 150'000u);
}

TEST(HeapTexts, ComparisonsPutNullFirst) {
    EXPECT_EQ(tool_strcmp(nullptr, nullptr), 0);
    EXPECT_EQ(tool_strcmp(nullptr, ""), -1);
    EXPECT_EQ(tool_strcmp("", nullptr), 1);
    // 0xC3 is 195 and z is 122. As signed characters the order would be reversed.
    EXPECT_EQ(tool_strcmp("\xC3\xA9", "z"), 1) << "bytes without sign";
    // A length of -1 means no limit.
    EXPECT_LT(tool_strncmp("abc", "abd", -1), 0);
    EXPECT_EQ(tool_strncmp("abc", "abcd", -1), 0);
    EXPECT_EQ(tool_stricmp("Beam", "bEAM"), 0);
    EXPECT_EQ(tool_strnicmp("BEAM1", "beam2", 4), 0);
}

TEST(HeapTexts, EditInPlace) {
    // Functions with a second argument are wrapped in lambdas without captures, which convert to
    // the plain pointer type. Cutting more than there is differs by end: the head cut leaves abc
    // alone, the tail cut empties it. Reversing moves whole characters, so ö and ß survive.
    struct {
        const char* before;
        char* (*edit)(char*);
        const char* after;
    } const cases[] = {
        {"aabbb", [](char* s) { return tool_squeeze_repeats(s, 0); }, "ab"},
        {"aabbb", [](char* s) { return tool_squeeze_repeats(s, 'b'); }, "aab"},
        {"abc", [](char* s) { return tool_str_cut_head(s, 3); }, ""},
        {"abc", [](char* s) { return tool_str_cut_head(s, 4); }, "abc"},
        {"abc", [](char* s) { return tool_str_cut_tail(s, 5); }, ""},
        {"//a/", [](char* s) { return tool_strip_leading(s, '/'); }, "a/"},
        {"///", [](char* s) { return tool_strip_trailing(s, '/'); }, ""},
        {"a.b.c", [](char* s) { return tool_remove_char(s, '.'); }, "abc"},
        {"a/b", tool_slashes_to_backslashes, "a\\b"},
        {"Größe 3", tool_strrev, "3 eßörG"},
        {"Hello, Zoo", tool_rot13, "Uryyb, Mbb"},
        {"Ünit 3", tool_strupr, "ÜNIT 3"},
    };
    for (const auto& [before, edit, after] : cases) {
        Text_c text(before);
        EXPECT_STREQ(edit(text), after) << before;
    }
    char text[] = "abc";
    // Negative places count from the end, so -1 is the c. -4 lies before the text and 3 is the
    // terminator: both give 0.
    EXPECT_EQ(tool_char_at(text, -1), 'c');
    EXPECT_EQ(tool_char_at(text, -4), 0);
    EXPECT_EQ(tool_char_at(text, 3), 0);
    // Writing a zero at the last place shortens the text.
    EXPECT_TRUE(tool_set_char_at(text, -1, 0));
    EXPECT_STREQ(text, "ab");
}

TEST(HeapTexts, ReplaceAndEscape) {
    Text_c text("a.b.c");
    // The replacement contains the pattern, so searching has to go on behind the inserted text or
    // it would not end.
    tool_str_replace(&text, ".", "..");
    EXPECT_EQ(text.string(), "a..b..c");
    // Behind the leading pair, two backslashes become one in a single pass. The run of three
    // therefore keeps two: one for the pair and one left over.
    Text_c path("\\\\server\\\\share\\\\\\x");
    tool_collapse_backslashes(&path);
    EXPECT_EQ(path.string(), "\\\\server\\share\\\\x") << "the two at the beginning stay";

    // Letters stay, while the space and the digit become a backslash with three decimal digits: 32
    // and 49.
    EXPECT_EQ(taken(tool_escape("a 1")), "a\\032\\049");
    std::string all;
    for (int c = 1; c < 256; ++c) all += static_cast<char>(c);
    Text_c escaped(taken(tool_escape(all.c_str())).c_str());
    EXPECT_EQ(taken(tool_unescape(escaped)), all);
    // What is no valid code stays as it is, including \0 and a backslash at the end.
    EXPECT_EQ(taken(tool_unescape("x\\q\\0\\")), "x\\q\\0\\");

    Text_c spaced;
    EXPECT_EQ(tool_change_tabulators_to_spaces("äbc\td\t", &spaced), 1);
    // Stops lie 8 columns apart. äbc fills three columns although it has four bytes, so five
    // spaces follow, and seven after the d.
    EXPECT_EQ(spaced.string(), "äbc     d       ");
}

TEST(HeapTexts, SafeBuffersNeverOverflowNorSplitACharacter) {
    char buffer[6];
    EXPECT_EQ(tool_strncpy_safe(buffer, "abcdefgh", sizeof buffer), 1);
    EXPECT_STREQ(buffer, "abcde");
    // abcd and the two bytes of é would need 7 bytes with the terminator. Half a character must
    // not remain, so é is left out.
    tool_strncpy_safe(buffer, "abcdé", sizeof buffer);
    EXPECT_STREQ(buffer, "abcd");
    // One byte is free before the terminator, which is enough for x.
    tool_strncat_safe(buffer, "xyz", sizeof buffer);
    EXPECT_STREQ(buffer, "abcdx");
}

TEST(Numbers, ReadAndWriteWithAPointInEveryLocale) {
    const CommaLocale comma;
    if (!comma) GTEST_SKIP() << "no locale with a decimal comma can be made here";
    // A hexadecimal number may use all 32 bits and then turns negative, while a decimal one that
    // is too large stops at the largest int.
    const std::pair<const char*, int> integers[] = {{"0x1F", 31}, {"o17", 15}, {"12abc", 12},      {"", 0},
                                                    {" -7", -7},  {"x", 0},    {"0xFFFFFFFF", -1}, {"99999999999", 2147483647}};
    for (const auto& [text, value] : integers) EXPECT_EQ(tool_atoi(text), value) << text;
    // A comma ends the number even in this locale, so 1,5 gives 1. The beginning of information
    // must not be read as infinity.
    const std::pair<const char*, double> doubles[] = {{"1234.5mm", 1234.5}, {" +.5", 0.5}, {"1,5", 1}, {"information", 0}, {"-2e3", -2000}};
    for (const auto& [text, value] : doubles) EXPECT_EQ(tool_atof(text), value) << text;

    // Least and most decimals, value, text. Zeros are cut down to the least number. -1e-13 rounds
    // to zero at 8 decimals and must lose its sign as well.
    const std::tuple<int, int, double, const char*> trimmed[] = {{0, 12, 2.5, "2.5"},  {0, 12, 2, "2"},      {1, 12, 2, "2.0"},
                                                                 {0, 0, 100, "100"},   {3, 3, 0.5, "0.500"}, {1, 6, 0.1234567, "0.123457"},
                                                                 {1, 8, -1e-13, "0.0"}};
    for (const auto& [minimum, maximum, value, text] : trimmed) EXPECT_STREQ(tool_ftoa_trimmed(minimum, maximum, value), text);
    // %d does not fit a double, so the default of three decimals is used.
    EXPECT_STREQ(tool_ftoa("%d", 1.5), "1.500");
    // 1.25 is exact in binary, and the tie goes to the even digit.
    EXPECT_STREQ(tool_ftoa("%.1f", 1.25), "1.2");
    DString_c text;
    EXPECT_STREQ(text.Format("%.2f %s", 1.25, "x"), "1.25 x");
}

TEST(DString, ComparesLikeAText) {
    const DString_c none, empty(""), a("a"), b("b");
    // Null and empty count as equal for the operators and Compare, but CompareNoCase puts null
    // first.
    EXPECT_TRUE(none == empty && none == "" && none == nullptr && a != b && "a" == a);
    EXPECT_TRUE(none < a && a < b && a < "b" && "a" < b && !(empty < none) && a <= a);
    EXPECT_EQ(none.Compare(""), 0);
    EXPECT_EQ(none.CompareNoCase(""), -1);
    EXPECT_EQ(empty.CompareNoCase(""), 0);
    EXPECT_EQ(DString_c("ABC").CompareNoCase("abc"), 0);
}

TEST(DString, TellsNumbersFromTexts) {
    for (const char* text : {"12", "+12", "-0"}) EXPECT_TRUE(DString_c(text).IsInteger()) << text;
    for (const char* text : {"", "+", "1-2", "12.", "1 "}) EXPECT_FALSE(DString_c(text).IsInteger()) << text;
    // A point is required and needs a digit beside it, so 1e5 is no float here and neither is a
    // lone point. An exponent needs digits.
    for (const char* text : {"12.", ".5", "-1.5e+3", "1.E5"}) EXPECT_TRUE(DString_c(text).IsFloat()) << text;
    for (const char* text : {"12", "1e5", "1.5e", "1.5e+", ".", "1.2.3", "1.5e2.", "-", ".e5"})
        EXPECT_FALSE(DString_c(text).IsFloat()) << text;
}

TEST(DString, TakesNumbersPartsAndArithmetic) {
    DString_c number;
    // The way in decides the format: assignment writes 2.0 as 2, SetDouble keeps a decimal, and
    // the constructor writes three.
    EXPECT_EQ(number = 0.1, "0.1");
    EXPECT_EQ(number = 2.0, "2");
    EXPECT_EQ(number = 42, "42");
    EXPECT_TRUE(number.SetDouble(2) && number == "2.0");
    EXPECT_EQ(DString_c(1.5), "1.500");
    EXPECT_EQ(DString_c(7, "%03d"), "007");

    const DString_c text("abcabc");
    // Lengths out of range are clipped or have a meaning: Left(-1) gives the whole text, Right(-1)
    // nothing. Minus removes the last occurrence. Times ignores the sign of its factor. Divide
    // keeps 6 / 4 = 1 character, and dividing by 0 changes nothing.
    const std::pair<DString_c, const char*> cases[] = {
        {text.Mid(2, 3), "cab"},
        {text.Mid(6, 1), ""},
        {text.Mid(-1, 1), ""},
        {text.MidFrom(4), "bc"},
        {text.Left(2), "ab"},
        {text.Left(-1), "abcabc"},
        {text.Right(2), "bc"},
        {text.Right(9), "abcabc"},
        {text.Right(-1), ""},
        {DString_c(text).Delete(1, 100), "a"},
        {DString_c(text).Delete(1, 2), "aabc"},
        {DString_c(text).Replace("bc", "b"), "abab"},
        {DString_c("--a-").Trim('-'), "a"},
        {DStringMinus(text, "bc"), "abca"},
        {DStringMinus(text, "x"), "abcabc"},
        {DStringTimes("ab", "-3"), "ababab"},
        {DStringTimes("ab", "0"), ""},
        {DStringDivide("abcdef", "4"), "a"},
        {DStringDivide("abcdef", "0"), "abcdef"},
        {text + 1 + 'x' + "y" + DString_c("z"), "abcabc1xyz"},
        {DStringTrimWide("\u00A0a\u00A0\u00A0", u'\u00A0'), "a"},
        {DStringLeftChars("Größe", 4), "Größ"},
        {DStringLeftChars("Größe", 9), "Größe"},
    };
    for (const auto& [result, expected] : cases) EXPECT_EQ(result, expected);
    EXPECT_EQ(text.Find("ca"), 2);
    EXPECT_EQ(text.FindFrom("ab", 1), 3);
    EXPECT_EQ(text.FindFrom("ab", 6), -1);
    EXPECT_EQ(text.ReverseFind('b'), 4);

    testing::internal::CaptureStderr();
    // Two characters times 2,000,000,000 would exceed the range of int. The result is empty and a
    // message appears.
    EXPECT_EQ(DString_c("ab") *= 2'000'000'000, "") << "a formula must not take all memory";
    EXPECT_NE(testing::internal::GetCapturedStderr(), "");
}

TEST(DString, Splits) {
    const auto split = [](const char* text, char separator) {
        DStringArray_c pieces;
        std::string all;
        const int count = DStringSplitToArray(text, pieces, separator);
        EXPECT_EQ(count, pieces.Count());
        for (const DString_c& piece : pieces) all += piece.String() + '|';
        return all;
    };
    // With a space as separator, runs of it count once. With a comma, the empty piece stays.
    // Quotes protect a separator when they open a piece, but the one inside d"e is an ordinary
    // character.
    EXPECT_EQ(split("  a \"b c\"  d", ' '), "a|b c|d|");
    EXPECT_EQ(split("a,,\"b,c\",d\"e", ','), "a||b,c|d\"e|");
    EXPECT_EQ(StdStringSplit(";a;;b", ';', true), (std::vector<std::string>{"", "a", "", "b"}));
    EXPECT_EQ(StdStringSplit(";a;;b", ';', false), (std::vector<std::string>{"a", "b"}));

    DString_c list;
    const double distances[] = {100, 100.05, 100, 50.5, 7};
    // 100.05 lies within 0.1 of 100 and joins its group, which is written as count times value.
    // The result 14 is the length of the list.
    EXPECT_EQ(DStringCompactNumbers(5, distances, list, 0.1), 14);
    EXPECT_EQ(list, "3*100. 50.5 7.");
}

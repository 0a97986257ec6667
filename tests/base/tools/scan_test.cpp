/*
 * Checks the scanners that take texts apart: wildcards, natural order, tokens, brackets, variables
 * and values. Most tests run a table of inputs and expected results through one function, so a new
 * edge case usually needs just one more row. The functions that return new text hand over heap
 * memory, which the tests give back with tool_free_string. The tokenizers write into their input
 * and carry their place in a cursor from call to call.
 */
#include "base/tools/tool_scan.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

#include "base/tools/tool_dstring.h"

TEST(Wildcards, MatchWholeTexts) {
    // Some rows are easy to misread. A second star needs at least one character, so a** matches ab
    // but not a. An empty set matches nothing, and a bracket that is not closed stands for itself.
    // Sets keep their case even when case is ignored. A question mark takes a whole character,
    // such as the two bytes of ü. A null pattern matches a text, but a null text matches nothing.
    struct {
        const char *pattern, *text;
        int ignoreCase, result;
    } const cases[] = {
        {"a*b", "ab", 0, 1},   {"a*b", "axxb", 0, 1},      {"a*b", "abc", 0, 0},        {"a?c", "abc", 0, 1},          {"a?c", "ac", 0, 0},
        {"[xy]z", "yz", 0, 1}, {"[xy]z", "zz", 0, 0},      {"[]z", "z", 0, 0},          {"a[b", "a[b", 0, 1},          {"*", "", 0, 1},
        {"**", "", 0, 0},      {"a*", "a", 0, 1},          {"a**", "a", 0, 0},          {"a**", "ab", 0, 1},           {"A?C", "abc", 1, 1},
        {"A?C", "abc", 0, 0},  {"[ab]C", "Ac", 1, 0},      {"%.$x$", "part.dxf", 0, 1}, {"abc", "ABC", 1, 1},          {"", "", 0, 1},
        {"", "a", 0, 0},       {"M?ller", "Müller", 0, 1}, {"[äö]x*", "öx1", 0, 1},     {"*ab*cd", "xababcxcd", 0, 1}, {"*a?", "aaa", 0, 1},
        {nullptr, "a", 0, 1},  {"a", nullptr, 0, 0},       {nullptr, nullptr, 0, 0},
    };
    for (const auto& [pattern, text, ignoreCase, result] : cases)
        EXPECT_EQ(tool_match_wildcard(pattern, text, ignoreCase), result) << (pattern ? pattern : "-") << " " << (text ? text : "-");

    // The text has no b, so a matcher that tries again from every star would go through a huge
    // number of combinations before it gives up.
    const std::string pattern = "*a*a*a*a*a*a*a*a*a*a*a*a*b", text(5000, 'a');
    EXPECT_EQ(tool_match_wildcard(pattern.c_str(), text.c_str(), 0), 0) << "and not after hours";
}

TEST(NaturalOrder, ComparesNumbersByValue) {
    // Strictly rising, so the places of two entries give the expected sign. a1 stands before a01:
    // the value is equal and the leading zero decides. The last number with a does not fit into 32
    // bits.
    const char* sorted[] = {"", "a", "a1", "a01", "a2", "a9", "a10", "a10b", "a999999999", "a1000000000000", "b", "x", "y"};
    for (size_t i = 0; i < std::size(sorted); ++i)
        for (size_t j = 0; j < std::size(sorted); ++j)
            EXPECT_EQ(tool_strcmp_natural(sorted[i], sorted[j]), (i > j) - (i < j)) << sorted[i] << " " << sorted[j];
    EXPECT_EQ(tool_stricmp_natural("PART2", "part10"), -1);
    EXPECT_EQ(tool_compare_number_runs("-5", "3"), -1);
    EXPECT_EQ(tool_compare_number_runs("123456789012", "999"), 1);
}

TEST(Tokens, AreCutWithAndWithoutEmptyOnes) {
    // The text is taken by value because the tokenizers write into it. The separator that ended a
    // token is added after it, or a bar where the text ended.
    const auto cut = [](auto tokenizer, std::string text) {
        std::string all;
        char *cursor = nullptr, ended = 0;
        for (char* token = tokenizer(text.data(), ",;", &cursor, &ended); token; token = tokenizer(cursor, ",;", &cursor, &ended))
            all.append(token).append(1, ended ? ended : '|');
        // Asking again after the end must keep giving null.
        EXPECT_EQ(tokenizer(cursor, ",;", &cursor, &ended), nullptr);
        return all;
    };
    // tool_strtok_r skips the empty token between the two commas, while tool_strsep returns it.
    EXPECT_EQ(cut(tool_strtok_r, "a,,b;c"), "a,b;c|");
    EXPECT_EQ(cut(tool_strtok_r, ",;,"), "");
    EXPECT_EQ(cut(tool_strsep, "a,,b"), "a,,b|");

    // A null result drops the token. The others are joined without a separator: a gives aa, bc
    // gives bcbc.
    const auto doubled = [](const char* token, void*) {
        return *token == 'x' ? nullptr : tool_strdup((std::string(token) + token).c_str());
    };
    char* joined = tool_map_tokens("a,x,bc", ",", doubled, tool_free_string, nullptr);
    EXPECT_STREQ(joined, "aabcbc");
    tool_free_string(&joined);
}

TEST(Brackets, AreSkippedAsAWhole) {
    // Places of the first comma outside quotes and brackets, -1 for none. In the third row the
    // escaped quote does not end the string, so the comma at 7 counts. In {(},x),y the closing
    // brace also ends the bracket left open inside it, which gives 3. A closing bracket without an
    // opening one is passed over.
    const std::pair<const char*, int> commas[] = {{"f(a,b),c", 6}, {"\"a,b\",c", 5}, {"\"a\\\",b\",c", 7}, {"f(a,b", -1},
                                                  {"\"a,b", -1},   {"{(},x),y", 3},  {"a),b", 2},          {"(a)", -1}};
    for (const auto& [text, place] : commas) {
        const char* const found = tool_find_unquoted(text, ",");
        EXPECT_EQ(found ? found - text : -1, place) << text;
    }
    const char *open, *close, *text = "max(a,(b))+1";
    EXPECT_TRUE(tool_find_brace_pair(text, &open, &close));
    // close points at the bracket itself, hence the + 1.
    EXPECT_EQ(std::string(open, close + 1), "(a,(b))");
    testing::internal::CaptureStdout();
    EXPECT_FALSE(tool_find_brace_pair("f(a", &open, &close));
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "Syntax error (can not find matching brace): \n  'f(a'\n");
}

TEST(Variables, AreExpandedWhereTheyAreKnown) {
    // The value looks like a variable itself, so the results show that inserted text is not
    // expanded again. Null means unknown, and the name then stays with its signs.
    const auto lookup = [](const char* name) { return std::strcmp(name, "HOME") == 0 ? tool_strdup("%x%") : nullptr; };
    const std::pair<const char*, const char*> cases[] = {{"a %HOME% b", "a %x% b"},
                                                         {"%NAME%%HOME%", "%NAME%%x%"},
                                                         {"100 % of", "100 % of"},
                                                         {"50% %HOME%", "50% %x%"},
                                                         {"%%", "%%"},
                                                         {"", ""}};
    for (const auto& [text, expected] : cases) {
        char* expanded = tool_expand_percent_variables(text, lookup, tool_free_string);
        EXPECT_STREQ(expanded, expected);
        tool_free_string(&expanded);
    }
}

TEST(Scanning, ReadsValuesNumbersAndCharacterNames) {
    // A quoted value may hold a semicolon, and spaces may surround the equals sign. An open quote
    // or an empty value counts as not found.
    const std::tuple<const char*, bool, const char*> lines[] = {{"NAME = \"a b\" TYPE=3;", true, "3"},
                                                                {"TYPE  =  \"a;b\"", true, "a;b"},
                                                                {"TYPE x=3", false, ""},
                                                                {"TYPE=\"open", false, ""},
                                                                {"TYPE=;", false, ""},
                                                                {"KIND=3", false, ""}};
    for (const auto& [line, found, expected] : lines) {
        // The old content shows that a failed search empties the value.
        std::string value = "old";
        EXPECT_EQ(tool_get_key_value(line, "TYPE", value), found) << line;
        EXPECT_EQ(value, expected) << line;
    }
    // The 7 is the default for an unknown name. Case matters here: phi gives 248, PHI gives 216.
    const std::pair<const char*, int> characters[] = {{"none", 7},  {"\\65", 65},           {"A", 65}, {"phi", 248},
                                                      {"PHI", 216}, {"Unicode+8960", 8960}, {"ø", 248}};
    for (const auto& [name, code] : characters) EXPECT_EQ(tool_char_from_name(name, 7), code) << name;

    int values[2] = {};
    // Finds 12, 345 and 6 but has room for two: the third is counted and not stored, so the sum is
    // 12 + 345.
    EXPECT_EQ(tool_extract_numbers("12 ab 345x6", "0123456789", 2, values), 3);
    EXPECT_EQ(values[0] + values[1], 357);
}

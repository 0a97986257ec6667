/*
 * Compares the built-in option tables with fixed counts and sample rows, and checks rules that
 * each row must keep. The helpers turn rows into short texts, so a failed comparison shows the
 * whole difference at once. Nothing is changed here and the tests need no open store. Whoever
 * adds, removes or alters a row has to adjust the counts along with it.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <regex>
#include <set>
#include <string>

#include "base/options/opt_model_files.h"
#include "base/options/opt_tables.h"

namespace {

// Levels come in ascending order, and a level without rows gets no line. A type that is missing
// within a level prints as 0, because looking it up in the map creates the count.
std::string countRows(std::span<const optOptionEntry_t> table) {  // a line for each level: booleans, integers, doubles, texts
    std::map<int, std::map<int, int>> counts;
    for (const auto& row : table) ++counts[row.level][row.type];
    std::string lines;
    for (auto& [level, byType] : counts)
        for (const int type : {optBool, optInt, optDouble, optString})
            lines += std::to_string(byType[type]) + (type == optString ? "\n" : " ");
    return lines;
}

// Type, level and scope stand together as three digits: 412 is a text of level 1 with scope 2. Of
// the flags only two are shown, so a change to optByModel, for example, does not appear here.
std::string show(const optOptionEntry_t& row) {
    return std::string(row.pVariable) + " " + std::to_string(row.type) + std::to_string(row.level) + std::to_string(row.scope) + " " +
           std::to_string(row.flags & (optHidden | optNumbering)) + " \"" + row.defaultText + "\" " + std::to_string(row.undefinedMode);
}

std::string find(std::span<const optOptionEntry_t> table, std::string_view name) {
    // The search compares characters, not pointers, because the name is a string_view. The name
    // and the blank behind it are then cut from the result.
    const auto found = std::ranges::find(table, name, &optOptionEntry_t::pVariable);
    return found == table.end() ? "none" : show(*found).substr(name.size() + 1);
}

}  // namespace

TEST(OptionTables, AreComplete) {
    const auto main = optMainTable(), dialog = optDialogTable();
    EXPECT_EQ(countRows(main), "114 19 5 83\n86 31 12 46\n215 26 68 59\n165 60 68 141\n");
    // Three lines instead of four, as one level has no rows in this table.
    EXPECT_EQ(countRows(dialog), "6 2 8 0\n5 95 415 90\n8 10 5 3\n");

    std::map<int, int> scopes, flags, modes;
    std::set<std::string> names;
    for (const auto& row : main) {
        ++scopes[row.scope];
        ++flags[row.flags & (optHidden | optNumbering)];
        ++modes[row.undefinedMode];
        names.insert(row.pVariable);
    }
    // Each of these three groups adds up to the 1198 rows that the four lines for the main table
    // also give.
    EXPECT_EQ(scopes, (std::map<int, int>{{1, 965}, {2, 3}, {3, 230}}));
    EXPECT_EQ(flags, (std::map<int, int>{{0, 1079}, {optHidden, 87}, {optNumbering, 31}, {optHidden | optNumbering, 1}}));
    EXPECT_EQ(modes, (std::map<int, int>{{optAlwaysDefined, 890}, {optEmptyUnlessTrue, 283}, {optUndefinedIfMinusOne, 25}}));
    // A set keeps a repeated name once, so a name used in both tables also makes the total too
    // small.
    for (const auto& row : dialog) names.insert(row.pVariable);
    EXPECT_EQ(names.size(), main.size() + dialog.size()) << "a name in two rows";
}

TEST(OptionTables, HoldTheirRowsInOrder) {
    const auto main = optMainTable(), dialog = optDialogTable();
    EXPECT_EQ(show(main.front()), "APPL_ERROR_LOG 413 0 \"\" 0");
    EXPECT_EQ(show(dialog.front()), "QZ_HIDDEN_LINES_TYPE 231 0 \"0\" 0");
    const std::map<std::string, std::string> rows{{"QZ_FIRM", "412 0 \"\" 0"},
                                                  {"QZ_IMPERIAL", "131 0 \"FALSE\" 1"},
                                                  {"QZ_IMPERIAL_DATE", "123 0 \"FALSE\" 1"},
                                                  {"QZ_MAX_DECIMALS_IN_IMPERIAL_PROFILE_NAME", "231 0 \"6\" 0"},
                                                  {"QZ_UNCAMBERING_USES_ARC_LENGTH", "131 257 \"FALSE\" 0"},
                                                  {"QZ_DRAWING_SHEET_HEIGHT", "223 0 \"-1\" 2"},
                                                  {"QZ_SINGLE_SCALE", "341 0 \"-1.0\" 2"}};
    for (const auto& [name, row] : rows) EXPECT_EQ(find(main, name), row) << name;
    EXPECT_EQ(find(dialog, "QZ_UNIT_INPUT_LENGTH"), "231 0 \"1000\" 0");
    EXPECT_EQ(find(dialog, "QZ_LC_EC_MAXULSFACTORWIND"), "331 0 \"1.5\" 0");
    EXPECT_EQ(find(dialog, "QZ_LC_IBC_WINDLOAD"), "431 0 \"albl_WindLoad\" 0");

    // By name, but for a few runs that were added later.
    const auto place = [&](std::string_view name) { return std::ranges::find(main, name, &optOptionEntry_t::pVariable) - main.begin(); };
    int breaks = 0;
    // Counts the neighbours that stand against the order of their characters. A fully sorted table
    // would give 0, and the limit leaves room for the later runs.
    for (size_t i = 1; i < main.size(); ++i) breaks += std::string_view(main[i].pVariable) < main[i - 1].pVariable;
    EXPECT_LT(breaks, 60);
    // Both pairs stand against that order: E comes before D here, and QZ_ before QZT although T
    // sorts before the underscore. Sorting the whole table would break them.
    EXPECT_LT(place("QZ_EXTENSION_LINE_PROTECT_OLD_WAY"), place("QZ_DISABLE_WELD_PREP_SOLID"));
    EXPECT_LT(place("QZ_VIEW_WIDE_HIGHLIGHTS"), place("QZT_DISABLE_PROGRESS_DIALOG"));
}

// Models come by mail: what they tell must neither lead out of their folder, nor start or delete anything.
TEST(OptionTables, AModelMaySetNothingThatReachesBeyondIt) {
    // Must match the whole name: any beginning that ends in an underscore, then one of the words.
    // QZ_AUTOSAVE_DIRECTORY matches through its last word, and QZ_LOG_FILE_NAME through FILE_NAME.
    const std::regex reaching(
        "(.*_)?(DIR|DIRECTORY|PATH|HOME|FILE|FILE_NAME.*|LIBRARY|TABLE|PROGRAM|PLUGIN|MACROS?|REFERENCES|APPLICATIONS|"
        "SERVER.*|HOST|PORT|URL|ADDRESS|PROXY|PASSW.*|PROJECT|FIRM|INI|SAFETY_PERIOD)");
    for (const auto table : {optMainTable(), optDialogTable()})
        for (const auto& row : table) {
            const bool isFree = row.flags & optByModel;
            // Booleans are exempt, since true or false cannot name a place.
            EXPECT_FALSE(isFree && row.type != optBool && std::regex_match(row.pVariable, reaching)) << row.pVariable;
            // A text of the system level may not be free for models whatever its name is, so a
            // name the pattern does not know is covered as well.
            EXPECT_FALSE(isFree && row.level == optSystem && row.type == optString) << row.pVariable;
            // What belongs to the user is closed to models in both ways, booleans included.
            EXPECT_FALSE(row.level == optUser && row.flags & (optByModel | optInsideModel)) << row.pVariable;
        }
}

TEST(OptionTables, CategoriesNameOptionsOfTheMainTable) {
    std::vector<std::pair<std::string, int>> sizes;
    for (const auto& row : optCategories()) {
        // A new label starts a new count, so the rows of a category must stand together. One that
        // is split would be counted twice and the 29 would no longer hold.
        if (sizes.empty() || sizes.back().first != row.labelKey) sizes.emplace_back(row.labelKey, 0);
        ++sizes.back().second;
        // An option found only in the dialog table does not count here.
        EXPECT_NE(find(optMainTable(), row.option), "none") << row.option;
    }
    EXPECT_EQ(sizes.size(), 29u);
    EXPECT_EQ(optCategories().size(), 767u);
    EXPECT_EQ(sizes.front(), std::pair(std::string("albl_category_Analysis_Design"), 31));
    EXPECT_EQ(sizes[8], std::pair(std::string("albl_category_Drawing_properties"), 146));
    EXPECT_EQ(sizes.back(), std::pair(std::string("albl_category_Welds"), 10));
}

/*
 * Writes a list of attribute definitions and a second one that it includes, loads them and checks
 * what lookups by name return. The helper describe() joins the answers of GetDefinition and
 * GetType into one line, so that a comparison covers both calls.
 */
#include "ruvo/definitions.h"

#include <gtest/gtest.h>

#include "support/folders.h"

TEST(AttributeDefinitions, ComeFromAListWithPrefixesAndIncludes) {
    const TemporaryFolder folder;
    writeFile(folder / "more.lst", "PHASE INTEGER - - 0 5 RIGHT albl_Phase\n");
    // A dash stands for an empty value. The line with too few words is passed over, and the
    // include after it still counts.
    writeFile(folder / "list.lst",
              "// name type unit type unit decimals width justify prompt\n"
              "WEIGHT FLOAT Weight kg 1 10 RIGHT albl_Weight\n"
              "NAME   CHARACTER - - - 20 LEFT -\n"
              "ASSEMBLY.* =\n"
              "USERDEFINED.* CHARACTER\n"
              "BROKEN WORDS\n"
              "include more.lst\n");
    CtDefinitions definitions;
    EXPECT_EQ(definitions.GetType("WEIGHT", nullptr, nullptr, nullptr, nullptr, nullptr), 0) << "nothing is loaded yet";
    ASSERT_TRUE(definitions.Load((folder / "list.lst").c_str()));

    const auto describe = [&](const char* name) {
        std::string unitType, unit, type, justify, width, decimals, prompt;
        int places = -1;
        if (!definitions.GetDefinition(name, &unitType, &unit, &type, &places)) return std::string("unknown");
        definitions.GetType(name, &type, &justify, &width, &decimals, &prompt);
        return type + ',' + unitType + ',' + unit + ',' + std::to_string(places) + ',' + width + ',' + justify + ',' + prompt;
    };
    EXPECT_EQ(describe("WEIGHT"), "FLOAT,Weight,kg,1,10,RIGHT,albl_Weight");
    EXPECT_EQ(describe("ASSEMBLY.WEIGHT"), describe("WEIGHT"));
    // The prefix is taken off as often as it occurs, leaving NAME. Its dash for the decimals reads
    // as 0 places.
    EXPECT_EQ(describe("ASSEMBLY.ASSEMBLY.NAME"), "CHARACTER,,,0,20,LEFT,");
    // What remains after ASSEMBLY. matches the second pattern, which sets a type and nothing else.
    EXPECT_EQ(describe("ASSEMBLY.USERDEFINED.comment"), "CHARACTER,,,0,,,");
    EXPECT_EQ(describe("PHASE"), "INTEGER,,,0,5,RIGHT,albl_Phase") << "from the included file";
    EXPECT_EQ(describe("BROKEN"), "unknown");
    EXPECT_EQ(describe("ASSEMBLY.NONE"), "unknown");

    EXPECT_FALSE(definitions.Load((folder / "missing.lst").c_str()));
    EXPECT_EQ(describe("PHASE"), "INTEGER,,,0,5,RIGHT,albl_Phase") << "a missing file leaves what was loaded";
}

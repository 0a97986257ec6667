/*
 * Checks how names are exchanged for those of other programs, and how typed sizes are rounded and
 * written. The conversion test writes a file into the model folder, reads it into a table through
 * an object's attribute, and uses that one table in both directions.
 */
#include "misc/name_conversion.h"

#include <gtest/gtest.h>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "exchange/api/parameters.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "support/system.h"

TEST(NameConversion, GoesThereAndBackByTheFile) {
    System system;
    system.NewModel();
    EXPECT_TRUE(qz_conversion_file_name(-1, 11, "profile").ends_with("/prfexp_sdnf.cnv"));
    EXPECT_TRUE(qz_conversion_file_name(-1, 99, "field_bolt").ends_with("/fboltexp_pml.cnv"));

    const int source = models().CreatePoint({});  // any object can hold the settings
    models().SetAttribute(source, "mat_conv_file", std::string(".\\own.cnv"));
    // The string is split after \xD8 because the hex escape would otherwise take in the digits
    // that follow.
    ASSERT_TRUE(tools::SaveFile(db_get_project_directory_name() + "/own.cnv",
                                "! names\r\nHEA300 HE300A\r\nHE300A W12\nHEB 200,HE 200 B  \nSAME\n\"PL\" \"FL \"\n\nS235 37\nST37 37\n\xD8"
                                "20 RND20"));
    qz_conversion_table_t table;
    // The comment and the blank line do not count.
    EXPECT_EQ(qz_read_conversion_file(source, 3, table, "material"), 8);
    // The lines run in order, so HEA300 becomes HE300A and then W12. PL is replaced wherever it
    // stands in a name, and quotes keep the blank after FL. Small letters do not match in this
    // direction.
    for (const auto& [name, theirs] :
         {std::pair<const char*, const char*>{"HEA300", "W12"},  // each line sees what the ones before have made
          {"HEB 200", "HE 200 B"},
          {"SAME", "SAME"},
          {"PL10PL", "FL 10FL "},
          {"Ø20", "RND20"},  // the file is older than UTF-8
          {"hea300", "hea300"}}) {
        std::string converted = name;
        const bool isChanged = qz_convert_name(converted, table);
        EXPECT_EQ(converted, theirs);
        EXPECT_EQ(isChanged, converted != name);
    }
    std::string name = "37";
    // Both S235 and ST37 lead to 37; the way back takes the line that comes first.
    EXPECT_TRUE(qz_convert_name_back(name, table));
    EXPECT_EQ(name, "S235");
    name = "HE 200 b";
    EXPECT_TRUE(qz_convert_name_back(name, table)) << "in other letters";
    EXPECT_EQ(name, "HEB 200");
    name = "S238";
    EXPECT_FALSE(qz_convert_name_back(name, table));
}

TEST(NameConversion, RoundsTypedSizes) {
    System system;
    system.NewModel();
    for (const auto& [value, step, rounded] :
         {std::tuple(10.0, 5.0, 10.0), {10.2, 5.0, 15.0}, {-10.0, 5.0, -15.0}, {12.0, -5.0, 10.0}, {7.0, 0.0, 0.0}})
        EXPECT_NEAR(qz_round_to_step(value, step), rounded, 1e-9) << value << " " << step;
    // The steps are parts or multiples of an inch, from 1/32 (0.79375) to 2 (50.8), and carry the
    // sign of the length.
    for (const auto& [length, step] : {std::pair(10.0, 12.7), {-30.0, -25.4}, {0.5, 0.79375}, {60.0, 50.8}})
        EXPECT_NEAR(qz_imperial_step(length), step, 1e-9);
    EXPECT_EQ(qz_format_plate_thickness(12.5) + " " + qz_format_plate_thickness(10), "12.5 10");
    optOptions_c::Get().SetBool("QZ_IMPERIAL_INPUT", true);
    // 5/16 of an inch is 7.9375 mm, and all four decimals stay.
    EXPECT_EQ(qz_format_plate_thickness(25.4 * 5 / 16), "7.9375") << "a plate keeps its weight on its way to others and back";
    optOptions_c::Get().SetBool("QZ_IMPERIAL_INPUT", false);
}

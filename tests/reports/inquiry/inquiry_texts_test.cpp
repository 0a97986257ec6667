/*
 * Checks the texts an inquiry shows: coordinates and attributes lined up in columns, and property
 * values cut to what a record holds. The functions are called directly with values made here, and
 * no model is opened.
 */
#include "reports/inquiry/inquiry_texts.h"

#include <gtest/gtest.h>

#include "base/kit/dialog_kit_helpers.h"
#include "corpa/objects/co_object.h"
#include "support/system.h"

TEST(InquiryTexts, CoordinatesAndAttributesStandInColumns) {
    const System system;
    const Vector_c point{1, 22.5, -300};
    EXPECT_EQ(io_point_text(point, io_point_text_width(point)), "x =    1.000000 y =   22.500000 z = -300.000000");

    std::vector<std::string> lines;
    // Group 14 is empty and leaves no line, and 13 comes before 99. Names are padded to 30
    // letters, not bytes, so Höhe gets 26 blanks; a name of 31 is kept whole.
    io_attribute_group_lines({{99, {{"Höhe", "3"}}}, {14, {}}, {13, {{std::string(31, 'n'), "x"}}}}, lines);
    const std::string title = diaGetLabelText("albl_subhead_stringvaluepairattributes");
    EXPECT_EQ(lines, (std::vector<std::string>{"", "", title, "", std::string(31, 'n') + ": x", "Höhe" + std::string(26, ' ') + ": 3"}));
}

TEST(InquiryTexts, LongValuesAreCutButNoLetter) {
    PropertyValue_s value;
    io_inquire_value_t record;
    value.kind = 2;
    const std::string most(510, 'a');
    // At most 511 bytes are kept. The ä takes two, which would make 512, so it is dropped whole.
    for (const auto& [text, kept] : {std::pair<std::string, std::string>{"", " "}, {most + "bc", most + "b"}, {most + "ä", most}}) {
        value.text = text;
        io_property_value_to_record(value, record);
        EXPECT_EQ(record.text, kept);
    }
    value.kind = 5;
    value.list.resize(600);
    io_property_value_to_record(value, record);
    EXPECT_EQ(record.list.size(), 512u);
}

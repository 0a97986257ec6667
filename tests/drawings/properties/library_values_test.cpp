/*
 * Checks how attribute values of the dialogs pass into the records of drawings and back. A set
 * filled with the standard values is written into a drawing, and then either read into a second
 * set or applied again with changes. Applying collects bits that tell what kind of change was
 * made, and the functions share one variable for them. Further tests cover dimensions, placing,
 * stored attribute files and the contents of marks.
 */
#include <gtest/gtest.h>

#include <memory>

#include "drawings/attributes/attribute_sets.h"
#include "drawings/properties/dimensions/dimension_sets.h"
#include "drawings/properties/layout_attributes.h"
#include "drawings/properties/marks/mark_contents.h"
#include "drawings/properties/marks/mark_sets.h"
#include "drawings/properties/presentation_sets.h"
#include "drawings/properties/record_layouts.h"
#include "drawings/properties/stored_attributes.h"
#include "fundora/file.h"
#include "plana/records/graphics.h"
#include "plana/records/objects.h"
#include "plana/types.h"
#include "support/system.h"

namespace {

// The 1 is widened before the shift, as an int could not hold the higher bits. The number must be
// from 0 to 63.
constexpr uint64_t bit(int number) { return uint64_t(1) << number; }

// Each test gets a fixture of its own, so the drawing starts empty and no changes are noted. The
// model is made before the standard values are copied into the set.
class LibraryValues : public testing::Test {
protected:
    LibraryValues() {
        system.NewModel();
        gr_copy_adraw_attrib(set.get());
    }

    System system;
    std::unique_ptr<gr_wdr_at_t> set = std::make_unique<gr_wdr_at_t>();
    drDrawing_s drawing;
    uint64_t changes = 0;
};

}  // namespace

TEST_F(LibraryValues, GoIntoADrawingAndComeBack) {
    set->dl.take_fixed = 2;
    set->dp.rl_second_plate = set->dp.AddChamfers = 1;
    set->dp.inner_contours = 0;
    grSetText(set->dp.DotNETScriptNames, "bevels");
    set->dpm.txpl.quarter_2 = 0;
    grSetText(set->dpm.FontAttr.font_name, "Arial");
    grSetText(set->dcd.aPartGroupingElements, "NAME");
    set->dd.dimpl.dim_freepl_min = 7;
    set->dpro.weldt_prot_dimt = 0;

    PutLayoutAttributesToDrawing(set->dl, drawing);
    gr_dp_to_drawing_record(drawing, set->dp);
    gr_mark_to_library(set->dpm, drawing.part_mark, grMarkKind_e::part);
    gr_dcd_put_to_drawing(set->dcd, drawing);
    gr_dd_put_to_drawing(set->dd, drawing);
    gr_dpro_put_flat(drawing, set->dpro);

    // A new set and not a copy, so the values expected below can only have come through the
    // drawing.
    const auto read = std::make_unique<gr_wdr_at_t>();
    FillLayoutAttributesFromDrawing(read->dl, drawing);
    gr_dp_from_drawing_record(read->dp, drawing);
    gr_dpm_from_flat(read->dpm, drawing);
    gr_dcd_get_from_drawing(read->dcd, drawing);
    gr_dd_get_from_drawing(read->dd, drawing);
    gr_dpro_from_flat(read->dpro, drawing);

    EXPECT_STREQ(read->dl.layout, "assembly");
    EXPECT_EQ(read->dl.take_fixed + read->dl.take_calc, 3);
    EXPECT_EQ(read->dl.layout_en, 0) << "check boxes are off";
    EXPECT_EQ(read->dp.rl_second_plate + read->dp.AddChamfers, 2);
    EXPECT_EQ(read->dp.inner_contours, 0);
    EXPECT_STREQ(read->dp.DotNETScriptNames, "bevels");
    EXPECT_STREQ(read->dp.SectionHatch.hatch_name, "Automatic");
    // Each box comes back with its own bit, 1, 2, 4 or 8. The second was turned off, so 1 + 4 + 8
    // = 13.
    EXPECT_EQ(read->dpm.txpl.quarter_1 + read->dpm.txpl.quarter_2 + read->dpm.txpl.quarter_3 + read->dpm.txpl.quarter_4, 13);
    EXPECT_STREQ(read->dpm.FontAttr.font_name, "Arial");
    EXPECT_STREQ(read->dpm.ContentString4, set->dpm.ContentString4);
    EXPECT_STREQ(read->dcd.aPartGroupingElements, "NAME");
    EXPECT_EQ(read->dcd.main_part_extrema, 3);
    EXPECT_EQ(read->dd.dimpl.dim_freepl_min, 7);
    EXPECT_EQ(read->dpro.weldt_prot_diml - read->dpro.weldt_prot_dimt, 1);
}

// The drawing is first filled from the same set, so applying that set again must note nothing.
// After that a value counts only if its check box is on and it differs by more than rounding.
TEST_F(LibraryValues, ChangeOnlyWhatIsEnabledAndDiffers) {
    gr_dp_to_drawing_record(drawing, set->dp);
    gr_dd_put_to_drawing(set->dd, drawing);
    gr_mark_to_library(set->dnpm, drawing.neighbour_mark, grMarkKind_e::neighbourPart);

    gr_dp_modify_drawing_record(changes, drawing, set->dp);
    gr_dd_modify_drawing(changes, drawing, set->dd);
    gr_dnpm_to_flat(changes, drawing, set->dnpm);
    EXPECT_EQ(changes, 0u) << "nothing differs";

    set->dp.visible_colour = 160;
    // The colour differs but is switched off, and the two sizes differ by too little to count, so
    // none of the three may set a bit.
    set->dp.visible_colour_en = 0;
    set->dp.offset += 0.01;
    set->dd.dim_text_height += 0.005;
    gr_dp_modify_drawing_record(changes, drawing, set->dp);
    gr_dd_modify_drawing(changes, drawing, set->dd);
    EXPECT_EQ(changes, 0u);

    set->dp.draw_as = 3;
    set->dd.ReferenceTextColor = 160;
    grSetText(set->dnpm.ContentString1, "");
    gr_dp_modify_drawing_record(changes, drawing, set->dp);
    EXPECT_EQ(changes, bit(0) | bit(4));
    // Bits are only added to the variable, so it is cleared before each call whose own bits are to
    // be seen.
    changes = 0;
    gr_dd_modify_drawing(changes, drawing, set->dd);
    EXPECT_EQ(changes, bit(0)) << "dimensions needn't be drawn anew";
    changes = 0;
    gr_dnpm_to_flat(changes, drawing, set->dnpm);
    EXPECT_EQ(changes, bit(20));
    EXPECT_EQ(drawing.neighbour_mark.for_main, 1) << "without a content of their own marks say what is usual";
}

// Width and view scales differ from the drawing but have no effect with the present settings, so
// they set no bit. The attribute file does have one, and sets three.
TEST_F(LibraryValues, OfALayoutCountWhereTheyHaveAnEffect) {
    set->dl.autoscale = 0;
    PutLayoutAttributesToDrawing(set->dl, drawing);
    set->dl.width = 500;                     // the size is searched
    grSetText(set->dl.view_scales, "5 10");  // and the scale is not
    ApplyLayoutAttributesToDrawing(changes, drawing, set->dl);
    EXPECT_EQ(changes, 0u);
    grSetText(set->dl.single_attrib_file, "shop");
    ApplyLayoutAttributesToDrawing(changes, drawing, set->dl);
    EXPECT_EQ(changes, bit(1) | bit(16) | bit(24));

    // Blanks, semicolons and commas all separate values, and scales and units are accepted. One
    // part that is no number spoils the whole list.
    for (const auto& [text, isList] : {std::pair{"", true}, {"5 10;20,0.5", true}, {"1:10", true}, {"25mm", true}, {"5 x", false}})
        EXPECT_EQ(gr_is_valid_value_list(text), isList) << text;
}

TEST_F(LibraryValues, ShapeDimensionsByTheirMainType) {
    // Only a few fields are filled in, and none for the postfix. The postfix already in the record
    // must therefore survive, while the prefix is replaced. The main type 5 stays that of the
    // record and decides which fields of the set are used.
    const auto dim = std::make_unique<gr_dim_at_t>();
    dim->dim_type = 4;
    dim->curved_radial_dim_type = 1;
    dim->ShortExtensionLine = 2;
    grSetText(dim->aPrefix, "R");
    drDimension_s dimension;
    dimension.main_type = 5;
    dimension.postfix.kind = 2;
    dimension.postfix.text = "mark";
    gr_dim_to_dimension(*dim, dimension, nullptr, true);
    EXPECT_EQ(dimension.sub_type, 4);
    EXPECT_EQ(dimension.placing.mode, 1);
    EXPECT_TRUE(dimension.radial && dimension.short_extension2);
    EXPECT_EQ(dimension.prefix.kind, 1);
    EXPECT_EQ(dimension.postfix.text, "mark");
    const auto read = std::make_unique<gr_dim_at_t>();
    gr_dim_from_dimension(*read, dimension, nullptr);
    EXPECT_EQ(read->ShortExtensionLine, 2);
    EXPECT_STREQ(read->aPrefix, "R");
    EXPECT_EQ(read->dim_line_colour, 157);
}

// What counts is whether a box is ticked, not the number in it. Boxes one and three, both holding
// 1, give 1 + 4 = 5, where adding up the numbers would give 2. With no box ticked the first
// quarter is taken.
TEST_F(LibraryValues, TakeEachTickedQuarterForItself) {
    const struct {
        int ticked[4], quarters;  // a box holds its bit as it was read, and 1 once the user has ticked it
    } cases[] = {{{1, 2, 4, 8}, 15}, {{1, 0, 1, 0}, 5}, {{0, 1, 0, 0}, 2}, {{1, 2, 0, 0}, 3}, {{0, 0, 0, 0}, 1}};
    for (const auto& [ticked, quarters] : cases) {
        gr_txpl_at_t placing{};
        placing.quarter_1 = ticked[0];
        placing.quarter_2 = ticked[1];
        placing.quarter_3 = ticked[2];
        placing.quarter_4 = ticked[3];
        drPlacing_s record;
        gr_placing_to_library(placing, record);
        EXPECT_EQ(record.quarters, quarters);
    }
}

TEST_F(LibraryValues, AreThoseOfNewObjects) {
    drText_s symbol;
    ASSERT_TRUE(gr_stored_attributes_to_record(254, 3, "", symbol));
    EXPECT_EQ(symbol.text, "bramix");
    EXPECT_EQ(symbol.font.FontName, "romsim");
    drGraphic_s circle;
    ASSERT_TRUE(gr_stored_attributes_to_record(278, 2, "", circle));
    EXPECT_EQ(circle.hatch.hatch_name, "None");
    EXPECT_FALSE(gr_stored_attributes_to_record(278, 2, "no such file", circle));

    // The file is found by its name without the extension, in the attributes folder of the model.
    // Both values are tried, because one alone could also be the default of the record.
    for (const uint32_t shows : {1u, 0u}) {
        ASSERT_TRUE(tools::SaveFile(system / "hall/attributes/tiles.srf", "draw_cl " + std::to_string(shows) + "\n"));
        drPart_s tiles;
        ASSERT_TRUE(gr_stored_attributes_to_record(GR_O_DRAWING_PART, GR_K_SURFACING, "tiles", tiles));
        EXPECT_EQ(tiles.switches & 1u, shows) << "the pattern of a surface treatment";
    }
}

TEST(MarkContents, KeepTheirTextAndKinds) {
    System system;
    // The blank at the start comes back as a no-break space, and the ampersand survives although
    // the content is markup. Broken markup is refused.
    const std::string content = gr_text_to_mark_content(" two\nlines & more", "Arial", 155, 2.5);
    EXPECT_EQ(gr_mark_content_to_elements(content)->size(), 3u);
    std::string text;
    ASSERT_TRUE(gr_mark_content_to_text(content, text));
    EXPECT_EQ(text, "\u00a0two\nlines & more");
    EXPECT_FALSE(gr_mark_content_to_text("<broken", text));
    EXPECT_EQ(gr_elements_to_mark_content({}), "");

    // Going to the library and back must give the same kind again; kinds without a counterpart
    // yield 0 and are skipped. The numbers differ between the two sides: 71 of the library is 73
    // in the dialog, while 71 of the dialog has no counterpart.
    for (int kind = 1; kind <= 91; ++kind)
        EXPECT_TRUE(!gr_library_element_kind(kind) || gr_dialog_element_kind(gr_library_element_kind(kind)) == kind) << kind;
    EXPECT_EQ(gr_dialog_element_kind(54), 55);
    EXPECT_EQ(gr_dialog_element_kind(71), 73);
    EXPECT_EQ(gr_library_element_kind(71), 0);
}

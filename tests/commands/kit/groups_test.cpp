/*
 * Draws through the kit's wrappers in group coordinates and reads the result back from a dump of
 * the world. The fixture keeps a segment open for drawing; reading closes it, dumps and deletes it
 * and opens the next, so one test can check several drawings in turn. Besides the coordinates that
 * are refused, the tests cover how fonts are resolved and which symbol libraries are unloaded.
 */
#include "base/kit/groups.h"

#include <gtest/gtest.h>

#include <cmath>

#include "base/kit/symbol_libraries.h"
#include "base/options/opt_options.h"
#include "lineara/lineara.h"
#include "support/system.h"

namespace {

class Groups : public testing::Test {
protected:
    Groups() { Begin(); }
    // Makes world, group and segment current and sets the attributes that the dumps show as colour
    // 1. A test that calls NewModel has to call this again afterwards to go on drawing here.
    void Begin() {
        dxw_setcurrentworld(world);
        dxw_setcurrentsegmentgroup(dxw_createsegmentgroup(100, 200));
        dxs_beginsegment(0, 0, 0);
        dxg_setcolor(1);
        dxg_setlinewidth(1);
        dxg_setlinetype(1);
        dxr_settext_color(1, 0);
    }
    ~Groups() override {
        // The open segment lies in the world that is deleted next, so it is ended first.
        dxs_endsegment();
        dxw_deleteworld(world);
    }
    // Returns what was drawn since the last call. The first indented line begins the content; 3
    // skips its line break and two blanks. With nothing drawn there is no such line and the result
    // is empty.
    std::string Drawn() {  // in the coordinates of the group, without the lines that tell where
        dxs_endsegment();
        const std::string shown = lineara::Dump(world);
        dxs_deletesegment_all(1);
        dxs_beginsegment(0, 0, 0);
        const size_t at = shown.find("\n  ");
        return at == shown.npos ? "" : shown.substr(at + 3);
    }
    System system;
    dxkworld_s* world = dxw_createworld("groups");
};

}  // namespace

TEST_F(Groups, WhatIsNoPlaceIsLeftOut) {
    kit_dxg_move_world(0, 0);
    // The two bad places don't move the pen either: the line that is drawn starts at 0,0.
    kit_dxg_line_world(NAN, 5);
    kit_dxg_line_world(10, 1e11);
    kit_dxg_line_world(10, 0);
    EXPECT_EQ(Drawn(), "lines 0,0 10,0 colour 1\n");

    kit_dxg_move_world(0, 0);
    // The end is about 0.014 from the start, which counts as the same place; 0.02 below is far
    // enough to draw.
    kit_dxg_arc_world(0.01, 0.01, 0.5);
    EXPECT_EQ(Drawn(), "") << "an arc that ends where it begins";
    kit_dxg_move_world(0, 0);
    kit_dxg_arc_world(0.02, 0, 0.5);
    EXPECT_EQ(Drawn(), "arc 0,0 0.02,0 0.5,0 colour 1\n");

    double x[] = {0, 10, 10}, y[] = {0, 0, 10};
    kit_dxg_fill_world(3, x, y, nullptr);
    // The 22 characters end within the word after the last corner, so the attributes of the fill
    // are left open.
    EXPECT_EQ(Drawn().substr(0, 22), "fill 0,0 10,0 10,10 co");
    // A line skips a bad point, but one bad corner drops the whole polygon.
    y[1] = -INFINITY;
    kit_dxg_fill_world(3, x, y, nullptr);
    EXPECT_EQ(Drawn(), "");
    EXPECT_EQ(kit_dxg_symbol_world(1, NAN, 0, 0, 1, 1, 0, 0), -1);
}

TEST_F(Groups, FontsAreToldByTheirNames) {
    const std::string longest(31, 'x'), tooLong(32, 'x');
    system.NewModel();  // its drawings have the option
    Begin();
    optOptions_c::Get().SetDouble("QZ_TEXT_HEIGHT_FACTOR", 2);
    // A name counts as one of the kit's own fonts with its exact spelling: "Romsim" is a font of
    // the machine. For these the height is multiplied by the option, 5 to 10, and a width factor
    // of 0.5 becomes 1 while -0.5 gives 0.5. Kit fonts keep their height, but at least 0.001, and
    // a width factor of at least 0.1 without its sign. A name may have 31 characters; with 32 it
    // falls back to "romsim".
    const struct {
        const char* font;
        double height, widthFactor;
        kitFont_t expected;
    } cases[] = {
        {"romsim8", 5, -0.05, {"romsim8", 5, 0.1, false}}, {"romsim", 0, 0.5, {"romsim", 0.001, 0.5, false}},
        {"Romsim", 5, 0.5, {"Romsim", 10, 1, true}},       {"Arial", 5, -0.5, {"Arial", 10, 0.5, true}},
        {longest.c_str(), 1, 1, {longest, 2, 1, true}},    {tooLong.c_str(), 1, 1, {"romsim", 1, 1, false}},
    };
    for (const auto& [font, height, widthFactor, expected] : cases) {
        const kitFont_t found = kit_resolve_font(font, height, widthFactor);
        EXPECT_EQ(found.name, expected.name);
        EXPECT_DOUBLE_EQ(found.height, expected.height) << font;
        EXPECT_DOUBLE_EQ(found.widthFactor, expected.widthFactor) << font;
        EXPECT_EQ(found.isOfMachine, expected.isOfMachine) << font;
    }
    kit_dxg_settext_world("Arial", 0, 1, 0, 5, 1, 0);
    kit_dxg_text_world(1, 2, 0, "x");
    EXPECT_EQ(Drawn(), "systemtext \"x\" Arial 1,2 0,10 1,0 colour 1\n");
}

TEST_F(Groups, SymbolLibrariesAreForgottenButForTheStandardOne) {
    EXPECT_TRUE(kit_dxg_setsymbollibrary("bramix"));
    EXPECT_FALSE(kit_dxg_setsymbollibrary("no such library"));
    // Static, because a lambda that is turned into a plain function pointer can't capture a local.
    static std::string forgotten;
    kit_dxg_unsetsymbollibrary = +[](const char* name) {
        forgotten += name + std::string("; ");
        return 0;
    };
    kit_unset_symbol_libraries();
    // The redirection is global and has to end here, or later tests would unload nothing.
    kit_dxg_unsetsymbollibrary = dxg_unsetsymbollibrary;
    EXPECT_NE(forgotten.find("no such library; "), forgotten.npos) << forgotten;  // and what earlier tests have used
    EXPECT_EQ(forgotten.find("bramix"), forgotten.npos) << forgotten;

    // The standard library still draws after the others were forgotten.
    kit_dxg_setsymbollibrary("bramix");
    kit_dxg_symbol_world(1, 5, 5, 0, 20, 10, 0, 0);
    EXPECT_EQ(Drawn(), "symbol 5,5 units 20,10 0,0 colour 1\n");
}

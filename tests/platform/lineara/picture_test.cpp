/*
 * Drives the drawing library through its C-style calls and checks the results as picks, pixels,
 * text dumps and exported files. The fixture gives each test a world with one window; drawing
 * calls put primitives into the segment that is open, and picking, painting, printing and DXF
 * output then read the same world. Colours, fonts and line settings are shared state outside the
 * world, so the fixture sets the common ones again. The print and DXF tests go on to open a
 * document, draw a window onto it, end the document and inspect the file or raster.
 */
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>

#include <cmath>
#include <memory>
#include <string>

#include "lineara/dxf_file.h"
#include "lineara/fonts.h"
#include "lineara/lineara.h"
#include "pixela/map.h"
#include "pixela/raster.h"
#include "support/folders.h"

namespace {

class Lineara : public testing::Test {
protected:
    // The window is 200 by 100 pixels and shows 200 by 100 world units, so one unit is one pixel
    // until a test changes the area.
    Lineara() {
        setenv("GRK_FONTPATH", (runFolder() + "/fonts").c_str(), 1);
        // The first folder does not exist, so finding a symbol library also shows that the search
        // goes on to the next entry.
        setenv("GRK_SYMBOLPATH", ("/no/such/folder;" + runFolder() + "/symbols").c_str(), 1);
        static int number = 0;
        world = dxw_createworld(("test " + std::to_string(number++)).c_str());
        dxw_setcurrentworld(world);
        window = dxw_createwindow(world, "area");
        dxw_setwindowsize(window, 200, 100);
        dxw_setwindowarea(window, 0, 0, 200, 100);
        dxw_setwindoworiginal(window, 0, 0, 200, 100);
        // These calls name no world or window, so what one test sets would carry over into the
        // next one if it were not set again here.
        dxg_setcolor(1);
        dxg_setlinewidth(1);
        dxg_setlinetype(1);
        dxg_setfill(1, 1);
        dxg_setvisiblerange(-1, -1);
    }
    ~Lineara() override {
        dxw_deletewindow(window);
        dxw_deleteworld(world);
    }

    // Leaves the current point at x1, y1, from where a following dxg_line or dxg_arc carries on.
    static void line(double x0, double y0, double x1, double y1) {
        dxg_move(x0, y0);
        dxg_line(x1, y1);
    }
    dxksegment_s* segment(int layer, int pickId, double x0, double y0, double x1, double y1) {
        dxksegment_s* s = dxs_beginsegment(layer, 2, pickId);
        line(x0, y0, x1, y1);
        dxs_endsegment();
        return s;
    }
    // Reads the picks that the last pick call left, in the order in which they are handed out,
    // until ziv_p_nextpic returns something other than 0. Distances are in tenths, so 1.5 reads as
    // 15.
    std::string hits() {  // "id:distance ..."
        std::string all;
        int kind, id;
        dxksegment_s* s;
        for (double distance; ziv_p_nextpic(&kind, &id, &s, &distance) == 0;)
            all += (all.empty() ? "" : " ") + std::to_string(id) + ":" + std::to_string(std::lround(distance * 10));
        return all;
    }
    // A null type list with count 0 picks every kind of primitive.
    std::string at(double x, double y, double tolerance = 3) {
        dxp_pick_window(window, nullptr, 0, x, y, tolerance);
        return hits();
    }
    // With crossing 0 a primitive must lie wholly inside the area, with 1 it is enough that they
    // touch. The corners may come in either order.
    std::string area(int crossing, double x0, double y0, double x1, double y1) {
        dxp_pickarea_window(window, nullptr, 0, crossing, x0, y0, x1, y1);
        return hits();
    }
    // Rows count from the top while world y goes up: y 10.5 lies in row 89, as 100 - 10.5 = 89.5.
    // The caller owns the raster that Picture returns, hence the deleter.
    unsigned pixel(int x, int y) {  // of the window, as colour value
        const std::unique_ptr<ras_image_s, int (*)(ras_image_s*)> picture(lineara::Picture(window), ras_destroy);
        return ras_getpixel(picture.get(), x, y);
    }

    dxkworld_s* world;
    dxkwindow_s* window;
};

// Red is in the lowest byte and blue in the third, the reverse of the usual web notation.
constexpr unsigned black = 0, white = 0xffffff, red = 0x0000ff, green = 0x00ff00, blue = 0xff0000;

}  // namespace

TEST_F(Lineara, PicksWhatLiesUnderThePoint) {
    segment(5, 10, 0, 50, 200, 50);
    segment(10, 11, 0, 52, 200, 52);
    dxksegment_s* hidden = segment(5, 12, 0, 51, 200, 51);
    // The segment on layer 10 comes first although 12 is nearer; within layer 5 the distance
    // decides, 0 before 1.
    EXPECT_EQ(at(100, 51), "11:10 12:0 10:10") << "by layer, then by distance";
    dxs_setsegmentvisibility(hidden, 0, 0);
    EXPECT_EQ(at(100, 51), "11:10 10:10");
    // Detectability goes off before the segment is shown again, so the next pick proves that a
    // visible segment can still be left out.
    dxs_setsegmentdetectability(hidden, 0);
    dxs_setsegmentvisibility(hidden, 1, 0);
    EXPECT_EQ(at(100, 51), "11:10 10:10");
    EXPECT_EQ(at(100, 58), "");

    // Pieces of a segment, an arc, a fill and a text.
    dxs_beginsegment(1, 2, 20);
    line(10, 10, 20, 10);
    // The pick id may change while a segment is open and applies to the primitives that follow, so
    // one segment can answer with several ids.
    dxs_setcurrentsegmentpickid(21);
    dxg_move(100, 0);
    // The factor is the height of the arc over its chord: the chord from y 0 to 20 with 0.5 gives
    // a height of 10, so the arc passes through 110, 10.
    dxg_arc(100, 20, 0.5);  // half a circle to the right of the way up
    dxs_setcurrentsegmentpickid(22);
    double x[] = {40, 60, 60, 40}, y[] = {0, 0, 20, 20};
    dxg_fill(4, x, y, nullptr);
    dxs_endsegment();
    EXPECT_EQ(at(15, 11), "20:10");
    EXPECT_EQ(at(110, 10), "21:0");
    EXPECT_EQ(at(90, 10), "");
    EXPECT_EQ(at(50, 10), "22:15") << "half the tolerance on a filled area";
    EXPECT_EQ(at(41, 10), "22:10") << "but its edge is nearer";
    // The fill lies under this point but is of neither kind in the list, so nothing is found.
    const int types[] = {3, 4};
    dxp_pick_window(window, types, 2, 50, 10, 3);
    EXPECT_EQ(hits(), "");

    EXPECT_EQ(area(0, 30, -5, 70, 25), "22:0") << "wholly inside";
    EXPECT_EQ(area(1, 70, 25, 55, -5), "22:0") << "touched";
    EXPECT_EQ(area(0, 70, 25, 55, -5), "");
    // No edge of the fill crosses this area, so a test of edges alone would miss it.
    EXPECT_EQ(area(1, 45, 5, 50, 10), "22:0") << "the area lies within the fill";

    // Deleted since the pick: not handed out.
    at(100, 51);
    dxs_deletesegment_all(1);
    EXPECT_EQ(hits(), "");
    EXPECT_NE(dxs_movesegment(hidden, 1, 1), 0) << "a handle that is gone is refused";
}

TEST_F(Lineara, GroupsMoveAndHideTheirSegments) {
    dxkgroup_s* group = dxw_createsegmentgroup(100, 0);
    dxw_setcurrentsegmentgroup(group);
    // The group keeps coordinates relative to its origin: x 110 to 120 is stored as 10 to 20. With
    // the origin at 0, 50 the line therefore shows up at x 10 to 20 and y 60.
    segment(1, 7, 110, 10, 120, 10);  // world coordinates
    EXPECT_EQ(at(115, 10), "7:0");
    dxw_setsegmentgroup_origin(group, 0, 50);
    EXPECT_EQ(at(115, 10), "");
    EXPECT_EQ(at(15, 60), "7:0");
    dxksegment_s* s = segment(1, 8, 0, 50, 0, 60);
    // Stored relative to the origin 0, 50, the line runs from 0, 0 to 0, 10; the move makes x 100.
    // The bounding box is given in world coordinates again, with the origin added.
    dxs_movesegment(s, 100, 0);
    double x0 = 0, y0 = 0, x1 = 0, y1 = 0;
    dxs_getsegmentboundingbox(s, &x0, &y0, &x1, &y1);
    EXPECT_EQ(std::vector({x0, y0, x1, y1}), std::vector<double>({100, 50, 100, 60}));
    EXPECT_EQ(at(100, 55), "8:0");
    // The origin goes back to 0, 0 and the scale to 2, so x 100 becomes 200 and y 0 to 10 becomes
    // 0 to 20.
    ziv_w_setgrouporigin(group, 0, 0, 2, 2);
    EXPECT_EQ(at(200, 10), "8:0");
    dxw_setsegmentgroupispickable(group, 0);
    EXPECT_EQ(at(200, 10), "8:0") << "its segments are picked all the same";
    dxw_setsegmentgroupvisibility(group, 0);
    EXPECT_EQ(at(200, 10), "");
    // The segments go with the group. The old handle s then answers with pick id 0, and the world
    // holds nothing.
    dxw_deletesegmentgroup(group, 1);
    EXPECT_EQ(dxs_getsegmentpickid(s), 0);
    EXPECT_EQ(lineara::Dump(world), "");
}

TEST_F(Lineara, DrawingARubberBandAgainRemovesIt) {
    ziv_g_setxorcol(7);
    // Between ziv_w_setdispf(2) and ziv_w_setdispf(0) graphics go to an overlay, where an item
    // drawn a second time with the same coordinates cancels the first.
    const auto band = [](double x, double y) {
        ziv_w_setdispf(2);
        dxg_setsymbollibrary("bramix");
        line(10, 10, x, y);
        dxg_line(x, 10);
        dxg_symbol(65, x, y, 1, 7, 7, 0, 0);
        ziv_w_setdispf(0);
    };
    for (int i = 0; i < 100; ++i) {  // follows the pointer
        // Repeats the previous position with the same arithmetic, so that the coordinates match
        // exactly. After the loop only the last band is left, at 50 + 99 * 0.37 = 86.63.
        if (i) band(50 + (i - 1) * 0.37, 30);
        band(50 + i * 0.37, 30);
    }
    EXPECT_EQ(lineara::Dump(world),
              "overlay\n  lines 10,10 86.63,30 colour 7\n  lines 86.63,30 86.63,10 colour 7\n"
              "  symbol 86.63,30 pixels 7,7 0,0 colour 7\n");
    dxw_invalidateworld_area(0, 0, 200, 100);
    // The repaint must have kept the band, for otherwise this call would add it instead of taking
    // it away.
    band(50 + 99 * 0.37, 30);
    EXPECT_EQ(lineara::Dump(world), "");

    line(0, 0, 10, 10);  // other graphics over the picture go with the next repaint there
    dxw_invalidateworld_area(50, 50, 60, 60);
    EXPECT_NE(lineara::Dump(world), "");
    // The line from 0, 0 to 10, 10 meets this area at its corner 5, 5, whereas the area before lay
    // clear of it.
    dxw_invalidateworld_area(5, 0, 10, 5);
    EXPECT_EQ(lineara::Dump(world), "");
}

TEST_F(Lineara, PaintsWhatItKeeps) {
    dxs_beginsegment(1, 0, 0);
    dxg_setcolor(2);
    // The half unit puts the line in the middle of a pixel row, so row 89 is coloured and row 88
    // stays black.
    line(0, 10.5, 200, 10.5);
    dxg_setfill(3, 1);
    double x[] = {20, 60, 60, 20}, y[] = {20, 20, 60, 60};
    dxg_fill(4, x, y, nullptr);
    dxg_setcolor(4);
    // A width of 6 around x 100 reaches from 97 to 103, so columns 98 and 102 are both covered.
    dxg_setlinewidth(6);
    line(100, 0, 100, 100);
    dxg_setlinewidth(1);
    dxg_setcolor(1);
    dxg_setlinetype(2);
    line(0, 90.5, 200, 90.5);  // 4 mm dashes, 2 mm gaps, 4 pixels for a millimetre
    dxs_endsegment();
    dxksegment_s* higher = dxs_beginsegment(2, 0, 0);
    dxg_setlinetype(1);
    line(0, 50.5, 70, 50.5);
    dxs_endsegment();

    EXPECT_EQ(pixel(50, 89), red);
    EXPECT_EQ(pixel(50, 88), black);
    EXPECT_EQ(pixel(40, 60), green);
    EXPECT_EQ(pixel(98, 20), blue);
    EXPECT_EQ(pixel(102, 20), blue);
    EXPECT_EQ(pixel(8, 9), white);
    // A dash takes 4 * 4 = 16 pixels and a gap 2 * 4 = 8, so column 8 is in the first dash and
    // column 20 in the gap from 16 to 24.
    EXPECT_EQ(pixel(20, 9), black) << "a gap";
    EXPECT_EQ(pixel(40, 49), white) << "the higher layer lies on top";
    dxs_setsegmenthilite(higher, 1);
    // Row 50 is next to the line's own row 49, so it is coloured only if the highlight widens the
    // line; row 47 limits how wide.
    EXPECT_EQ(pixel(40, 50), 0x0099ffu) << "highlighted: orange and wide";
    EXPECT_EQ(pixel(10, 47), black);

    ras_image_s* tile = ras_create(10, 10, 24, 0);
    for (int i = 0; i < 100; ++i) ras_setpixel(tile, i % 10, i / 10, i / 10 < 5 ? red : blue);
    pxlmap_s* map = map_new("map");
    // The position is the top left corner and each tile pixel is 2 units: the tile covers y 40
    // down to 20, which is rows 60 to 80, red above row 70 and blue below.
    map_add_file(map_add_level(map), "tile", tile, 150, 40, 2);
    pxlmapset_s* set = dxm_createmapset("set", map);
    dxm_addwindowtomapset(set, window, 1, 1);
    EXPECT_EQ(pixel(160, 62), red);
    EXPECT_EQ(pixel(160, 75), blue);
    EXPECT_EQ(pixel(160, 82), black);
    // Deleting the map must also take it out of the set that the window still shows. The tile
    // belongs to the test and is destroyed after the map that uses it.
    map_delete(map);
    EXPECT_EQ(pixel(160, 62), black);
    dxm_deletemapset(set);
    ras_destroy(tile);
}

TEST_F(Lineara, TellsPresentersWhatChanged) {
    // Writes down the left and right edge of each reported area, followed by a space, so counting
    // spaces counts the reports.
    struct Screen : lineara::Presenter_i {
        std::string heard;
        void OnDirty(dxkwindow_s*, const lineara::Area_s& a) override {
            heard += std::to_string(std::lround(a.x0)) + "-" + std::to_string(std::lround(a.x1)) + " ";
        }
    } screen;
    lineara::Attach(&screen);
    const auto flushed = [&] {
        screen.heard.clear();
        ziv_w_flush();
        return screen.heard;
    };
    // Uses up what the fixture's own calls may have left to report, so that the next flush tells
    // of the new segments alone.
    flushed();
    dxksegment_s* s = segment(1, 1, 50, 10, 60, 10);
    segment(1, 1, 500, 10, 600, 10);  // outside the window
    EXPECT_EQ(flushed(), "48-62 ") << "with room for the line's width";
    EXPECT_EQ(flushed(), "");
    dxs_deletesegment(s, 0);
    EXPECT_EQ(flushed(), "") << "left to the caller";
    // A hundred separate areas must be merged into at most 16 reports.
    for (int i = 0; i < 100; ++i) dxw_invalidateworld_area(i, i, i + 0.5, i + 0.5);
    dxw_invalidateworld_area(1000, 1000, -1000, -1000);  // the box of nothing
    flushed();
    EXPECT_LE(std::ranges::count(screen.heard, ' '), 16);
    // The presenter lives on this test's stack, so the library must let go of it before the test
    // returns.
    lineara::Detach(&screen);
}

TEST_F(Lineara, TextsHaveTheSameLengthEverywhere) {
    ASSERT_EQ(dxg_settext("romsim", 0, 1, 0, 10, 10, 0), 0);
    EXPECT_NEAR(dxg_gettextlength("HEB300"), 58.1, 0.01);
    EXPECT_NEAR(dxg_gettextlength("Ø20"), 29.52, 0.01);
    dxg_settext("fixfont", 0, 1, 0, 5, 10, 0);  // half as wide
    // Both letters advance by the same amount in this font, 0.857 * 5 each, which makes 8.57
    // together.
    EXPECT_NEAR(dxg_gettextlength("iW"), 2 * 0.857 * 5, 0.01);
    EXPECT_EQ(dxg_settext("Arial", 0, 1, 0, 1, 1, 0), -1) << "no stroke font";
    dxr_settext("Arial", 10, 10, 0, 0);
    const double arial = dxr_gettextlength("HEB300");
    EXPECT_NEAR(arial, 54.14, 0.01);
    dxr_settext_font("No such font");
    // A name that is not found leaves the text length as it was with Arial.
    EXPECT_EQ(dxr_gettextlength("HEB300"), arial);
    dxr_settext_font("Arial Bold");
    EXPECT_GT(dxr_gettextlength("HEB300"), arial);
    EXPECT_TRUE(lineara::IsFont("Arial") && lineara::IsFont("romco") && lineara::IsFont("Liberation Sans Bold Italic"));
    EXPECT_FALSE(lineara::IsFont("No such font"));

    // A text is picked by its box, and painted within it.
    dxr_settext("Arial", 40, 40, 3, 0);
    dxs_beginsegment(1, 0, 5);
    // A quarter turn makes the letter's height run to the left of x 100, from 60 to 100, and its
    // narrow width run upwards from y 10. So 80, 12 is in its box, while 80, 30 is beyond it by
    // more than the tolerance.
    dxr_text(100, 10, std::acos(-1) / 2, "I");
    dxs_endsegment();
    EXPECT_EQ(at(80, 12), "5:0");
    EXPECT_EQ(at(80, 30), "");
    EXPECT_EQ(pixel(80, 82), green);
}

TEST_F(Lineara, LettersThatAFontLacksComeFromAnother) {
    lineara::Font_c& arial = lineara::FontAt(lineara::FindSystemFont("Arial"));
    // Both references are used after further calls of Glyph, so adding a glyph must not move those
    // that were handed out before.
    const lineara::Glyph_s &seen = arial.Glyph(U'\u0633'), &box = arial.Glyph(U'\uE123');  // an Arabic letter, and none
    EXPECT_FALSE(arial.Glyph(U'A').borrowed);
    EXPECT_TRUE(seen.borrowed);
    // A letter found in another font has its own outline; a character found nowhere gets the
    // placeholder outline.
    EXPECT_NE(seen.contours, box.contours);
    EXPECT_NEAR(seen.advance, 1.5, 1) << "in heights of a capital letter, as all are";
}

TEST_F(Lineara, SymbolsTakeHeightBeforeWidth) {
    ASSERT_EQ(dxg_setsymbollibrary("bramix"), 0);
    EXPECT_NE(dxg_setsymbollibrary("missing"), 0);
    EXPECT_EQ(dxg_existsymbol(16), 1) << "the old library stays";
    EXPECT_EQ(dxg_symbol(200, 0, 0, 0, 1, 1, 0, 0), -1);
    dxksegment_s* s = dxs_beginsegment(1, 0, 1);
    dxg_symbol(16, 100, 50, 0, 20, 60, 0, 0);  // a circle seen obliquely
    dxs_endsegment();
    double x0, y0, x1, y1;
    dxs_getsegmentboundingbox(s, &x0, &y0, &x1, &y1);
    EXPECT_NEAR(x1 - x0, 60, 0.01);
    EXPECT_NEAR(y1 - y0, 20, 0.01);

    // Constant size on the screen: 10 mm are 40 pixels.
    dxs_beginsegment(1, 0, 2);
    // The 1 fixes the size on the screen. Half of 40 pixels puts the edge at x 120 when one unit
    // is one pixel.
    dxg_symbol(4, 100, 50, 1, 10, 10, 0, 0);
    dxs_endsegment();
    EXPECT_EQ(at(120, 50, 1), "2:0");
    // Now 200 pixels show 20 units, so the same 20 pixels are 2 units and the edge moves to x 102.
    dxw_setwindowarea(window, 90, 45, 110, 55);  // ten times larger
    EXPECT_EQ(at(102, 50, 0.1), "2:0");
}

TEST_F(Lineara, ShowsPrimitivesInTheirRangeOnly) {
    // The limits are percentages of the original window: this line shows below 50 %, the next one
    // above. The range belongs to each primitive, so both can be in one segment.
    dxg_setvisiblerange(50, 0);
    dxksegment_s* s = dxs_beginsegment(1, 0, 1);
    line(0, 50.5, 200, 50.5);
    dxg_setvisiblerange(1e308, 50);
    dxs_setcurrentsegmentpickid(2);
    line(0, 52.5, 200, 52.5);
    dxs_endsegment();
    EXPECT_EQ(at(100, 51), "2:15");
    dxw_setwindowarea(window, 80, 40, 120, 60);  // 20 %
    EXPECT_EQ(at(100, 51), "1:5");

    EXPECT_NE(dxg_line(NAN, 0), 0);
    EXPECT_NE(dxg_line(1e12, 0), 0);
    // The first call opens a segment and the second must return null while it is open, which is
    // why one dxs_endsegment follows.
    EXPECT_EQ(dxs_beginsegment(1, 0, 1) && dxs_beginsegment(1, 0, 1), false) << "one at a time";
    dxs_endsegment();
    EXPECT_EQ(dxs_deletesegment(s, 1), 0);
}

TEST_F(Lineara, PrintsPagesAndRasters) {
    dxs_beginsegment(1, 0, 0);
    dxg_setcolor(2);
    line(0, 50, 100, 50);
    dxg_setcolor(3);
    double x[] = {0, 50, 50, 0}, y[] = {0, 0, 50, 50};
    dxg_setfill(3, 1);
    dxg_fill(4, x, y, nullptr);
    dxs_endsegment();

    ripoutput_s* raster = rip_createoutput(1, 1, 1, 100, 100, 96);
    ntoutput_s* output = rip_getntoutput(raster);
    nt_setcolor_index(output, 1, 3, 4);  // green as blue
    nt_startdocument(output);
    nt_startpage(output);
    // World 0 to 100 falls on pixels 10 to 90, 0.8 pixels a unit. Pixel 20, 80 is thus world 12.5,
    // 12.5, inside the fill, and pixel 70, 50 is 75, 50, on the line.
    ntwindow_s* page = nt_createwindow(output, "rip", 10, 10, 80, 80);
    ASSERT_EQ(nt_connectworldarea(page, world, 0, 0, 100, 100), 0);
    ASSERT_EQ(nt_drawwindow(page), 0);
    nt_deletewindow(page);
    nt_endpage(output);
    ASSERT_EQ(nt_enddocument(output), 0);
    ras_image_s* picture = rip_getrasimage(raster);
    EXPECT_EQ(ras_getpixel(picture, 5, 95), white) << "the margin";
    EXPECT_EQ(ras_getpixel(picture, 20, 80), blue);
    EXPECT_EQ(ras_getpixel(picture, 70, 50), red);
    ras_destroy(picture);
    rip_deleteoutput(raster);
    EXPECT_NE(nt_startpage(output), 0) << "gone with its raster";

    const TemporaryFolder folder;
    NtDevice_s device;
    device.printer = "no such printer";
    // Prints the world on one sheet and returns 0 on success. The chain of calls stops at the
    // first failure, and the output is deleted either way. With an empty path no file name is set
    // and the device decides where the print goes.
    const auto print = [&](const std::string& path) {
        ntoutput_s* printer = nt_createoutput(&device);
        if (!path.empty()) nt_setoutputfilename(printer, path.c_str());
        int failed = nt_startdocument(printer);
        if (!failed) {
            nt_startpage(printer);
            ntwindow_s* sheet = nt_createwindow(printer, "plot", 5, 5, 200, 287);
            nt_connectworldarea(sheet, world, 0, 0, 100, 100);
            failed = nt_drawwindow(sheet) || nt_endpage(printer) || nt_enddocument(printer);
        }
        nt_deleteoutput(printer);
        return failed;
    };
    dxs_beginsegment(3, 0, 0);
    ASSERT_EQ(dxg_settext("romsim", 0, 1, 0, 5, 5, 0), 0);
    dxg_text(10, 50, 0, "P/1");
    dxs_endsegment();
    ASSERT_EQ(print(folder / "a.pdf"), 0);
    const std::string pdf = readFile(folder / "a.pdf");
    // By default this signal ends the process when a file reaches the size limit; ignored, it lets
    // the write fail with an error that the printing code can report.
    signal(SIGXFSZ, SIG_IGN);
    rlimit unlimited;
    getrlimit(RLIMIT_FSIZE, &unlimited);
    // The limits make writing fail at the start, in the middle and at the last byte, which may
    // come out only when the file is closed.
    for (const rlim_t room : {rlim_t(0), rlim_t(pdf.size() / 2), rlim_t(pdf.size() - 1)}) {
        // Only the soft limit is lowered; the hard one stays as it was, because an ordinary
        // process could not raise it again.
        const rlimit limit{room, unlimited.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
        const int failed = print(folder / "cut.pdf");
        setrlimit(RLIMIT_FSIZE, &unlimited);
        EXPECT_NE(failed, 0) << room;
        EXPECT_FALSE(std::filesystem::exists(folder / "cut.pdf")) << room;
    }
    EXPECT_EQ(pdf.substr(0, 5), "%PDF-");
    EXPECT_NE(pdf.find("/ToUnicode"), std::string::npos) << "letters that are drawn as lines can be searched";
    ASSERT_EQ(print(folder / "a.svg"), 0);
    const std::string before = readFile(folder / "a.svg");
    EXPECT_NE(before.find("<svg"), std::string::npos);
    dxs_beginsegment(2, 0, 0);
    dxg_move(50, 80);
    dxg_circle(0.45);  // a bolt hole at a scale of 1 to 10
    dxs_endsegment();
    ASSERT_EQ(print(folder / "a.svg"), 0);
    const std::string after = readFile(folder / "a.svg");
    // The two prints differ by the circle alone, so the added L commands are its edges.
    EXPECT_GE(std::ranges::count(after, 'L') - std::ranges::count(before, 'L'), 20) << "not a polygon";
    EXPECT_NE(print(""), 0) << "an unknown printer";
    device.printer = "PDF file";
    device.options["file"] = folder / "b.pdf";
    EXPECT_EQ(print(""), 0);
    EXPECT_TRUE(std::filesystem::exists(folder / "b.pdf")) << "printers get the options that the user has chosen";
    EXPECT_NE(print(folder / "no/folder/a.pdf"), 0);
    // The three are a.pdf, a.svg and b.pdf.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path()), {}), 3) << "no half-written file stays";
}

namespace {

// What a CAD reader finds: entities of the model with layer, colour and numbers; the faults it sees.
std::string readDxf(const TemporaryFolder& folder, const std::string& path) {
    // The script prints one line for each entity, rounded to two decimals; adding 0 turns -0 into
    // 0. Areas of SOLIDs are summed with corners 3 and 4 swapped, since the format stores them
    // crosswise. An entity type missing from its table raises an error instead of being skipped.
    writeFile(folder / "read.py", R"(
import sys, ezdxf
doc = ezdxf.readfile(sys.argv[1])
number = lambda v: f'{round(v, 2) + 0:g}'
for space in doc.layouts:
    print(space.name)
    for e in space:
        d, kind = e.dxf, e.dxftype()
        p = {'LINE': lambda: (*d.start.vec2, *d.end.vec2), 'LWPOLYLINE': lambda: [v for q in e.get_points('xyb') for v in q],
             'CIRCLE': lambda: (*d.center.vec2, d.radius), 'POINT': lambda: d.location.vec2, 'TEXT': lambda: (*d.insert.vec2, d.height, d.rotation),
             'INSERT': lambda: (*d.insert.vec2, d.xscale, d.yscale), 'HATCH': lambda: [len(q.vertices) for q in e.paths],
             'WIPEOUT': lambda: [v for q in e.boundary_path_wcs() for v in q.vec2],
             'IMAGE': lambda: (*d.insert.vec2, *d.image_size), 'SOLID': lambda: (*d.vtx2.vec2, *d.vtx3.vec2),
             'VIEWPORT': lambda: (*d.center.vec2, d.width, d.height, d.view_height)}[kind]()
        print(' ', kind, d.layer, d.color, d.linetype, *map(number, p), *([e.plain_text()] if kind == 'TEXT' else []))
area = lambda q: abs(sum(a.x * b.y - b.x * a.y for a, b in zip(q, q[1:] + q[:1]))) / 2
if solids := doc.modelspace().query('SOLID'):
    print('solids', number(sum(area([e.dxf.vtx0, e.dxf.vtx1, e.dxf.vtx3, e.dxf.vtx2]) for e in solids)))
for error in doc.audit().errors: print('fault:', error.message)
)");
    std::string text;
    // Error output joins the normal output, so a script that fails shows up in the text that the
    // test compares.
    FILE* reader = popen(("/usr/bin/python3 " + folder / "read.py '" + path + "' 2>&1").c_str(), "r");
    for (char line[500]; fgets(line, sizeof line, reader);) text += line;
    pclose(reader);
    return text;
}

}  // namespace

TEST_F(Lineara, WritesTheSameDxfWhateverTheLastDigitsAre) {
    // The values differ only in digits far behind the decimal point, and rounding must give both
    // the same text.
    EXPECT_EQ(lineara::DxfText_c()(10, 302.4494477960034).text, lineara::DxfText_c()(10, 302.44944779600337).text);
    EXPECT_EQ(lineara::DxfText_c()(10, 25.4 / 64).text, "10\n0.396875\n");
}

TEST_F(Lineara, WritesDxfThatCadProgramsRead) {
    dxs_beginsegment(1, 7, 0);
    // Line, arc and line join end to end in one colour and become a single polyline. The arc
    // factor 0.5, a half circle, is written as bulge 1.
    line(10, 10, 50, 10);
    dxg_arc(50, 30, 0.5);
    dxg_line(10, 30);
    dxg_setcolor(2);
    dxg_setlinetype(3);
    line(-50, 50, 500, 50);  // cut at the edges
    dxg_setlinetype(1);
    dxg_move(100, 50);
    dxg_circle(10);
    // Drawn at the current point, which dxg_circle has left at its centre.
    dxg_point();
    // A square with a square hole, joined by a bridge.
    double x[] = {0, 40, 40, 0, 0, 10, 10, 30, 30, 10, 0}, y[] = {60, 60, 90, 90, 60, 70, 80, 80, 70, 70, 60};
    dxg_setfill(3, 1);
    dxg_fill(11, x, y, nullptr);
    double patchX[] = {50, 90, 90, 50}, patchY[] = {60, 60, 80, 80};
    dxg_setfill(9, 1);
    dxg_fill(4, patchX, patchY, nullptr);
    dxr_settext("Arial", 5, 5, 0, 0);
    dxr_text(120, 20, 0, "Ø20 <\n> mm^2");
    dxg_setsymbollibrary("bramix");
    dxg_symbol(0, 150, 50, 0, 10, 10, 0, 0);
    dxg_symbol(0, 180, 50, 0, 20, 20, 0, 0);
    char picture[] = "logo.png";
    dxg_bitmap(100, 80, 0, 30, 15, picture);
    dxs_endsegment();

    const TemporaryFolder folder;
    const std::string path = folder / "a.dxf";
    dwgoutput_s* output = dwgdirect_createoutput(path.c_str());
    ASSERT_TRUE(output);
    dwgdirect_setblockusage(output, 1);
    dwgdirect_setcodepage(output, 30);
    // Colour 9 in mode 2 turns the patch into a WIPEOUT, which covers what lies below, 0.6 wider
    // on each side; mode 0 further down leaves it out.
    dwgdirect_setcolor_visibility(output, 1, 9, 2);
    // The colon may not stand in a DXF layer name, so the file has "Parts_ all", while callers go
    // on using the original name.
    dwgdirect_definelayer(output, "Parts: all", 5, 0, "");
    dwgdirect_setlayernamecallback(output, [](dxksegment_s* s, int) { return dxs_getsegmentclass(s) == 7 ? "Parts: all" : nullptr; });
    dwgdirect_setrasterimageidcb(output, [](dwgoutput_s* o, const char* name, double, double) {
        return dwgdirect_definerasterimage(o, name, name, 200, 100) == 0 ? name : nullptr;
    });
    double offset;
    ASSERT_EQ(dwgdirect_addlayout(output, "Sheet", 420, 297, &offset, &offset), 0);
    ASSERT_EQ(dwgdirect_addlayout(output, "Second", 420, 297, &offset, &offset), 0);
    const auto draw = [&](double width, double height) {
        dwgwindow_s* w = dwgdirect_createwindow(output, "plot_window", 0, 0, width, height);
        dwgdirect_connectworldarea(w, world, 0, 0, 200, 100);
        EXPECT_EQ(dwgdirect_drawwindow(w), 0);
        dwgdirect_deletewindow(w);
    };
    draw(400, 200);  // twice as large
    // The name is matched without regard to case, as the layout was added as "Second".
    dwgdirect_activatelayout(output, "second");
    // The first four numbers are corner and size on the sheet, so the centre is 10 + 200 / 2 = 110
    // and 10 + 100 / 2 = 60; the last four are the part of the model shown.
    EXPECT_EQ(dwgdirect_addviewport(output, 10, 10, 200, 100, 0, 0, 400, 200), 0);
    EXPECT_FALSE(std::filesystem::exists(path)) << "it appears when it is whole";
    ASSERT_EQ(dwgdirect_enddocument(output), 0);
    EXPECT_NE(dwgdirect_setformat(output, 0), 0) << "DWG needs a converter";
    dwgdirect_deleteoutput(output);
    // Coordinates are twice those drawn, as 200 by 100 units fill 400 by 200. Both symbols refer
    // to a block and differ in scale only.
    EXPECT_EQ(readDxf(folder, path), R"(Model
  LWPOLYLINE Parts_ all 1 GRAFOLINE00 20 20 0 100 20 1 100 60 0 20 60 0
  LINE Parts_ all 2 GRAFOLINE02 0 100 400 100
  CIRCLE Parts_ all 2 GRAFOLINE00 200 100 20
  POINT Parts_ all 2 Continuous 200 100
  HATCH Parts_ all 3 Continuous 4 4
  WIPEOUT Parts_ all 9 Continuous 99.4 160.6 99.4 119.4 180.6 119.4 180.6 160.6 99.4 160.6
  TEXT Parts_ all 2 Continuous 240 40 10 0 Ø20 < > mm^2
  INSERT Parts_ all 2 Continuous 300 100 20 20
  INSERT Parts_ all 2 Continuous 360 100 40 40
  IMAGE Parts_ all 2 Continuous 200 160 200 100 0
Second
  VIEWPORT 0 256 BYLAYER 210 148.5 420 297 297
  VIEWPORT 0 256 Continuous 110 60 200 100 200
Sheet
  VIEWPORT 0 256 BYLAYER 210 148.5 420 297 297
)");

    output = dwgdirect_createoutput(path.c_str());  // replaces the old file
    dwgdirect_setfillmode(output, 2);
    dwgdirect_setcolor_visibility(output, 1, 9, 0);
    draw(200, 100);
    ASSERT_EQ(dwgdirect_enddocument(output), 0);
    dwgdirect_deleteoutput(output);
    // Fill mode 2 writes SOLIDs instead of a hatch: 40 * 30 - 20 * 10 = 1000 at scale 1. The patch
    // would add 40 * 20 = 800 if its colour were not switched off.
    EXPECT_NE(readDxf(folder, path).find("solids 1000\n"), std::string::npos) << "the square without its hole";
    EXPECT_FALSE(dwgdirect_createoutput((folder / "no/folder/a.dxf").c_str()));
}

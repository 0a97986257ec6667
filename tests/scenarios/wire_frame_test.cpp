/*
 * Drives the program by script lines and model calls, then checks what the first view draws in two
 * ways. Content gives the drawn world as text, in which Count finds how many objects of a class
 * there are. Look sets the window to a fixed size and area, draws it and hands back the pixels, so
 * a point of the model can be worked out as a pixel and tested. Changes are committed or undone
 * before either is asked. The settings of the part dialogs are shared by the process, so the
 * fixture saves them and puts them back.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "base/model_library.h"
#include "commands/acmd_command_stack.h"
#include "corpa/records/crud.h"
#include "dialogs/parts/part_values.h"
#include "fenestra/workareas.h"
#include "geometry/vector_math.h"
#include "lineara/lineara.h"
#include "pixela/raster.h"
#include "plana/drawings.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/selection_table.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/world/world_views.h"

// What a user sees in 2-D views. With WIRE_FRAME_PICTURES naming a folder, the pictures are left there.

namespace {

struct Picture_s {
    static constexpr int width = 1000, height = 800;
    // Row by row from the top, so the pixel at x, y is at y * width + x.
    std::vector<unsigned> pixels;  // 0 is the background

    bool IsLit(int x, int y) const { return pixels[y * width + x] != 0; }
    // Looks at the 5 by 5 pixels around the point, since a thin line may fall a pixel or two
    // beside the calculated place. The point must lie at least 2 pixels inside the picture, as
    // nothing checks the range.
    bool IsLitAbout(int x, int y) const {
        for (int i = 0; i < 25; ++i)
            if (IsLit(x + i % 5 - 2, y + i / 5 - 2)) return true;
        return false;
    }
    // The box is in pixels. It is the same as model units where the picture was taken at 1 per
    // pixel, apart from the offset.
    geometry::Extrema_c LitBox() const {
        geometry::Extrema_c box;
        for (int i = 0; i < width * height; ++i)
            if (pixels[i]) box.Add(Vector_c{double(i % width), double(i / width), 0});
        return box;
    }
};

class WireFrame : public testing::Test {
protected:
    WireFrame() {
        // Tests change the values that new parts get, for instance the column's profile. They are
        // copied here in the order of the dialogs.
        for (const auto& dialog : dia_part_dialogs()) applied.push_back(dialog.values);
    }
    ~WireFrame() override {
        Play({"action Interrupt"});
        acmd_forget_last_pick_point();
        // The copies go back by position, so the dialogs must come in the same number and order as
        // in the constructor.
        for (size_t i = 0; auto& dialog : dia_part_dialogs()) dialog.values = applied[i++];
    }

    static void Play(const std::vector<std::string>& lines) {
        for (const std::string& line : lines) EXPECT_TRUE(vgRunScriptLine(line.c_str(), [](const char*) {})) << line;
    }
    static dxkwindow_s* Window() { return daw_getworkareapointer(applGetViewFirstWindowName(1).c_str()); }
    static std::string Content() { return lineara::Dump(dxw_findworld("View_01")); }
    // Pieces are given with a space at the end, so that "class 4 " does not count "class 40 " too.
    static int Count(const std::string& piece) {
        const std::string content = Content();
        int count = 0;
        for (size_t at = 0; (at = content.find(piece, at)) != std::string::npos; ++at) ++count;
        return count;
    }

    // The point x, y comes to the middle of the picture, pixel 500, 400, and perPixel is how many
    // units a pixel covers. At 22 the picture shows 22000 by 17600.
    static Picture_s Look(const std::string& name, double x, double y, double perPixel) {
        const double across = Picture_s::width * perPixel / 2, up = Picture_s::height * perPixel / 2;
        dxw_setwindowsize(Window(), Picture_s::width, Picture_s::height);
        dxw_setwindowarea(Window(), x - across, y - up, x + across, y + up);
        ras_image_s* image = lineara::Picture(Window());
        if (const char* folder = std::getenv("WIRE_FRAME_PICTURES")) ras_write(image, (folder + ("/" + name + ".png")).c_str(), 25);
        Picture_s picture;
        // The mask keeps the lower three bytes, so the top byte cannot make a background pixel
        // look lit.
        for (int i = 0; i < Picture_s::width * Picture_s::height; ++i)
            picture.pixels.push_back(ras_getpixel(image, i % Picture_s::width, i / Picture_s::width) & 0xFFFFFF);
        ras_destroy(image);
        return picture;
    }

    System system;
    std::vector<std::remove_cvref_t<decltype(dia_part_dialogs().begin()->values)>> applied;
};

}  // namespace

TEST_F(WireFrame, ShowsTheDemonstrationWithBoltsAWeldAndACut) {
    system.NewModel();
    std::ifstream script(runFolder() + "/examples/frame.txt");
    // The model has been made already, so the lines that would make another are left out. Reading
    // stops before the numbering, as the rest is not needed for the views.
    for (std::string line; std::getline(script, line) && !line.starts_with("action NumberModified");)
        if (line.find("FileNew") == line.npos && line.find("NewModelDialog") == line.npos) Play({line});
    selt_unselect_all();
    EXPECT_EQ(Count("class 4 "), 13);
    for (const std::string label : {"1", "2", "A", "B", "C"}) EXPECT_EQ(Count("attributetext \"" + label + '"'), 1) << label;

    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    // Parts are listed as the script made them, so these positions depend on the order in the
    // example.
    const int column = parts[0], girder = parts[2];
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 20;
    bolts.hole = 22;
    bolts.cutLength = 100;
    bolts.positions = {{0, -50, 0}, {0, 50, 0}, {100, -50, 0}, {100, 50, 0}};
    ASSERT_TRUE(models().CreateBolts(bolts, {girder}, {400, 0, 3600}, {1400, 0, 3600}));
    db_weld_s weld;
    weld.seams[0].type = 10;
    weld.seams[0].size = 6;
    ASSERT_TRUE(models().CreatePolygonWeld(weld, column, girder, {{120, -90, 3600}, {120, 90, 3600}}));
    const Vector_c plane[] = {{6400, -300, 3600}, {6700, 300, 3600}, {6400, -300, 4000}};
    ASSERT_TRUE(models().CreateLineCut(girder, plane));
    models().CommitChanges();
    for (const char* kind : {"class 65 ", "class 13 ", "class 64 "}) EXPECT_EQ(Count(kind), 1) << kind;

    Look("plan", 3600, 6000, 22);
    // Pixel 500, 400 is the point 300, 0 and a pixel is one unit. Bolts at x = 400 and 500 and y =
    // -50 and 50 are therefore looked for at 600 and 700 across and at 350 and 450 down.
    const Picture_s corner = Look("plan_corner", 300, 0, 1);
    for (const int x : {600, 700}) EXPECT_TRUE(corner.IsLitAbout(x, 350) && corner.IsLitAbout(x, 450)) << "bolts";
    // Around 6700 the pixels 200 and 600 stand for x = 6400 and 6800, 90 beside the axis. The
    // slanting cut runs from 6400 to 6700 across the girder, so there the first is still steel and
    // the second is beyond it.
    const Picture_s end = Look("plan_cut", 6700, 0, 1);
    EXPECT_TRUE(end.IsLitAbout(200, 490) && !end.IsLitAbout(600, 490)) << "the girder ends at the cut";

    ASSERT_TRUE(wrld_rotate_view(1, -30, -60));
    // The turned view is handled as an event, so the events must be dispatched before its content
    // is counted.
    drawings::Drawings_i::Get()->DispatchEvents();
    EXPECT_EQ(Count("class 4 "), 13);
    geoTransformation_t display;
    ASSERT_TRUE(applGetViewDisplayTransformation(1, display));
    // Takes a point of the model into the plane of the turned view, as Look expects its middle
    // there.
    const auto shown = [&](const Vector_c& p) { return geometry::TransformPoint(display.toLocal, p); };
    const Vector_c middle = shown({3600, 6000, 1800}), head = shown({200, 0, 3500}), halfWayUp = shown({7200, 0, 1800});
    Look("oblique", middle.x, middle.y, 20);
    Look("oblique_corner", head.x, head.y, 1.2);
    // The middle of the column at 7200, 0 is brought to pixel 500, 400, so something must be drawn
    // right there.
    EXPECT_TRUE(Look("oblique_column", halfWayUp.x, halfWayUp.y, 50).IsLitAbout(500, 400));
}

TEST_F(WireFrame, AColumnIsAnIThatFollowsAMoveAndItsUndo) {
    system.NewModel();
    Play({"action ColumnProperties", "set column_attrib profile HEA240", "push column_attrib ok", "action CreateColumn", "keyin 3000,3000",
          "keyin 9000,3000", "action Interrupt"});
    const Picture_s before = Look("column", 3000, 3000, 1);
    const Vector_c size = before.LitBox().max - before.LitBox().min;
    // An HEA240 is 240 wide and 230 deep. Taking the larger and the smaller side leaves open which
    // way the column is turned.
    EXPECT_NEAR(std::max(size.x, size.y), 240, 2);
    EXPECT_NEAR(std::min(size.x, size.y), 230, 2);
    // The two points lie 4 beside the centre and 60 along, one for each direction. The web is 7.5
    // thick, so its face is about 4 from the axis, and just one of the two may be lit. The point
    // 60 off both ways lies in the hollow between web and flange.
    EXPECT_NE(before.IsLitAbout(504, 460), before.IsLitAbout(560, 404)) << "one web";
    EXPECT_FALSE(before.IsLitAbout(560, 460));

    const Ids_t columns = productmodel::Structural().ObjectIds(DB_PART);
    models().MoveObjects({columns[0]}, {200, 0, 0});
    models().CommitChanges();
    // The second column at x = 9000 is outside the picture, so the box belongs to the moved one
    // alone. At one unit per pixel a move of 200 is exactly 200 pixels.
    EXPECT_EQ(Look("column_moved", 3000, 3000, 1).LitBox().min.x, before.LitBox().min.x + 200);
    // The moved column is drawn anew and comes later in the content than the one that was not
    // touched, though it was made first.
    const auto placeOf = [content = Content()](int id) { return content.find("class 4 id " + std::to_string(id)); };
    EXPECT_LT(placeOf(columns[1]), placeOf(columns[0])) << "the other one is as old as it was";

    Play({"action Undo"});
    // All pixels are compared, so the column must be back in its place with nothing left over from
    // the move.
    EXPECT_TRUE(Look("column_back", 3000, 3000, 1).pixels == before.pixels);
}

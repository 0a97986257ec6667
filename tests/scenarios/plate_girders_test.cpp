// A bridge goes to the workshop: cambered girders, webs with a kink, landings of chequer plate, stairs.

#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>
#include <string>
#include <vector>

#include "base/model_library.h"
#include "corpa/objects/rules.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "plana/drawings.h"
#include "support/sheet_steps.h"

namespace {

// Everything here goes through script lines, several to a string and divided by line breaks, and
// the results are read back from files in the project's folder. The helpers keep nothing between
// calls. What does last is the model and the settings of the dialogs, so the order of the calls
// within a test matters.
class PlateGirders : public SheetSteps {
protected:
    static void Beam(const std::string& points) { Play("run acmd_create_part_by_two_points beam pos#" + points); }
    static void Connect() { Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect"); }
    // Numbering comes first, because the name that is asked for, such as P_1.nc1, carries the
    // number of the part. A file that can't be read comes back as an empty text and not as an
    // error, so the caller's expectations have to notice it.
    static std::string NcFile(const std::string& name) {
        Play("action NumberModified\naction CreateNCFiles\nset diaNCFilesDialog PartsOption 0\npush diaNCFilesDialog create");
        return tools::LoadFile(db_get_project_directory_name() + "/DSTV_Profiles/" + name).value_or("");
    }
    // x and y of its holes, or of the outline of its front
    static std::vector<std::pair<double, double>> Places(const std::string& file, const std::string& block) {
        std::istringstream lines(file.substr(std::min(file.find("\n" + block + "\n") + 1, file.size())));
        std::vector<std::pair<double, double>> places;
        std::string line;
        std::getline(lines, line);
        // Lines of data begin with a blank and the name of the next block stands in the first
        // column, so the first line without a blank ends the block.
        while (std::getline(lines, line) && line.starts_with(' ')) {
            // Letters stand before and right behind the figures, as in "v 100.00u 50.00", and
            // would stop the reading of numbers. With blanks in their place the first two numbers
            // are x and y; what follows them, like the diameter of a hole, is left unread.
            std::ranges::replace_if(
                line, [](char c) { return std::isalpha(static_cast<unsigned char>(c)) != 0; }, ' ');
            std::istringstream numbers(line);
            std::pair<double, double> place;
            numbers >> place.first >> place.second;
            places.push_back(place);
        }
        return places;
    }
    // An upright plate, 760 high all along, whose middle lies 40 higher than its ends: the lower
    // edge goes 0, 40, 0 and the upper one 760, 800, 760. The first corner is given again at the
    // end to close the outline.
    static void KinkedWeb() {
        Play(
            "action CreateContourPlate\nkeyin 0,0,0\nkeyin 8000,0,40\nkeyin 16000,0,0\nkeyin 16000,0,760\nkeyin 8000,0,800\nkeyin "
            "0,0,760\nkeyin 0,0,0\naction Interrupt");
    }
};

}  // namespace

// Their camber goes out under the dead load: then the floor is level.
TEST_F(PlateGirders, CarryTheSameBeamsAndPostsWithACamberAndWithout) {
    // The files of the straight girders are collected in the first text, those of the cambered
    // ones in the second.
    std::string made[2];
    for (const int camber : {0, 25}) {
        system.NewModel("camber" + std::to_string(camber));
        UseProfile("IPE600", camber);
        Beam("0:0:3000;8000:0:3000");
        Beam("0:2500:3000;8000:2500:3000");
        UseProfile("IPE240");
        Beam("2000:0:3000;2000:2500:3000");
        Beam("4000:0:3000;4000:2500:3000");
        UseProfile("HEA120");
        Beam("2000:0:3000;2000:0:4000");
        Beam("4000:0:3000;4000:0:4000");
        Connect();
        // One comparison covers the files P_1 to P_4 of each model, so both have to number their
        // parts alike. Files that were missing from both would be equal as well, which is why the
        // holes are counted before the texts are compared.
        for (int mark = 1; mark < 5; ++mark) made[camber != 0] += NcFile("P_" + std::to_string(mark) + ".nc1");
    }
    EXPECT_EQ(Places(made[0], "BO").size(), 8u) << "in the web of the girder";
    EXPECT_EQ(made[0], made[1]);
}

TEST_F(PlateGirders, OfOlderModelsHaveTheirStiffenersDrawnWhereTheStraightGirderHasThem) {
    UseProfile("IPE600", 60);
    Beam("0:0:3000;8000:0:3000");
    // Takes away the mark that a new girder gets, so that this one is like a girder from an older
    // model. The stiffener stands at 4000, the middle of 8000, where the camber of 60 is full: 300
    // in the model less 60 is the 240 that the drawing has to show.
    model::store::Db().SetAttribute(Find("IPE600"), model::objects::LiesStraight, std::nullopt);
    UseProfile("PL10*100");
    Beam("4000:6:2800;4000:106:2800");
    Play("action SelectAll\naction MakeAssembly");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, " 240 ", Dimensions("CreateAssemblyDrawings")) << "not 300, from its lower edge in the model";
}

TEST_F(PlateGirders, AreSetOutLevelWhereTheirWebHasAKink) {
    KinkedWeb();
    // Heights are measured upright and not along the sloping edges: 40 up to the lower kink, 720
    // from there to the upper corners at 760, and 40 more to the upper kink, 800 together.
    EXPECT_EQ(Dimensions("CreateSinglePartDrawings"), " 40 40 720 800 8000 8000 16000 ");
}

TEST_F(PlateGirders, AreDividedAtTheKinkOfTheirWeb) {
    Play(
        "action CreateContourPlate\nkeyin 0,0,0\nkeyin 8000,40,0\nkeyin 16000,0,0\nkeyin 16000,760,0\nkeyin 8000,800,0\nkeyin "
        "0,760,0\nkeyin 0,0,0\naction Interrupt");
    const int web = Find("PL20");
    // The line runs from 100 below the plate to 100 above it at the kink, so it crosses both
    // edges, at 40 and at 800. The halves are mirror images of 8000 by 760 each, hence the equal
    // volumes.
    Play("run acmdSplitPolygonPlate \"\" obj#" + std::to_string(web) + " poso#8000:-100:0;8000:900:0");
    std::vector<double> areas;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) areas.push_back(models().GetMass(id).volume);
    ASSERT_EQ(areas.size(), 2u);
    EXPECT_NEAR(areas[0], areas[1], 1);
}

TEST_F(PlateGirders, HaveRoomForTheirOwnWelds) {
    UseProfile("HI600-10-16*250");
    Beam("0:0:3000;6000:0:3000");
    Beam("0:2500:3000;6000:2500:3000");
    UseProfile("IPE240");
    Beam("2000:0:3000;2000:2500:3000");
    Connect();
    geometry::Extrema_c plate;
    ASSERT_TRUE(models().GetExtrema(Find("PL10"), 3, plate));
    // The girder's top is at 3000, its flange is 16 thick and 10 is left for the weld, so the
    // plate may reach 2974 at most.
    EXPECT_LE(plate.max.z, 3000 - 16 - 10) << "below the upper flange and the weld that holds it";
}

TEST_F(PlateGirders, HaveTwistedFlatsDrilledBeforeTheyAreTwisted) {
    Play(
        "action PartProperties\nset part_attrib profile PL10*200\nset part_attrib WarpingAngle1 90\nset part_attrib WarpingAngle2 "
        "90\npush part_attrib ok");
    Beam("0:0:0;1000:0:0");
    Play(
        "plan\naction CreateBolts\npick \"View_01 window_1\" 500 0 0\npick \"View_01 window_1\" 0 0 0 2\nkeyin 100,0,0\nkeyin "
        "200,0,0\naction Interrupt\naction PartProperties\nset part_attrib WarpingAngle1 0\nset part_attrib WarpingAngle2 0\npush "
        "part_attrib ok");
    const auto holes = Places(NcFile("P_1.nc1"), "BO");
    EXPECT_EQ(std::ranges::count(holes, std::pair(100.0, 50.0)), 1) << "square through the flat, which stands upright until then";
}

// A landing in two halves: each is the other's mirror image, and both have their ribs on top.
TEST_F(PlateGirders, HaveLandingsThatAreCutWithTheirRibsUp) {
    // A triangle with sides of 6000 and 4000 from x on. It is looked at from above with a tilt of
    // 60 and from below with -60, so the chequer pattern goes on opposite faces. The place picked
    // lies inside: 1500/6000 + 1500/4000 is 0.625, less than 1.
    const auto landing = [](int x, const std::string& tilt, const std::string& view) {
        const auto corner = [x](int along, const char* across) { return "\nkeyin " + std::to_string(x + along) + across; };
        Play("action CreateContourPlate" + corner(0, ",0,0") + corner(6000, ",0,0") + corner(0, ",4000,0") + corner(0, ",0,0") +
             "\naction Interrupt\naction SelectAll\nview3d 0 " + tilt + "\naction ZoomSelected\naction CreateSurfacingByFace\npick \"" +
             view + " window_1\" " + std::to_string(x + 1500) + " 1500 0\naction Interrupt");
    };
    landing(0, "60", "View_02");
    landing(10000, "-60", "View_03");
    const auto left = Places(NcFile("P_1.nc1"), "AK"), right = Places(NcFile("P_2.nc1"), "AK");
    ASSERT_EQ(left.size(), 4u);
    ASSERT_EQ(right.size(), 4u);
    // Exact comparison of doubles works here, as round figures are read from text. The four points
    // are three corners and the first one again.
    const auto hasLongSideAt = [](const std::vector<std::pair<double, double>>& outline, double y) {
        return std::ranges::count(outline, std::pair(0.0, y)) > 0 && std::ranges::count(outline, std::pair(6000.0, y)) > 0;
    };
    EXPECT_NE(hasLongSideAt(left, 0), hasLongSideAt(right, 0)) << "one lies on its long side, the other one hangs from it";
}

// The path is the middle of a plate of 5, so each outer face lies 2.5 beyond it: 45 becomes 47.5,
// and 270 with a face at both ends becomes 275. Blanks around the figures keep 45 from being found
// within a longer number.
TEST_F(PlateGirders, HaveTreadsThatArePressedByTheirOuterSizes) {
    UseProfile("PL5*1000");
    Play("action CreatePolybeam\nkeyin 0,0,-45\nkeyin 0,0,0\nkeyin 270,0,0\nkeyin 270,0,-45\nkeyin 270,0,-45\naction Interrupt");
    const std::string told = Dimensions("CreateSinglePartDrawings");
    for (const char* outer : {" 47.5 ", " 275 "}) EXPECT_PRED_FORMAT2(testing::IsSubstring, outer, told);
    for (const char* axis : {" 45 ", " 270 "}) EXPECT_PRED_FORMAT2(testing::IsNotSubstring, axis, told);
}

// The same gusset three times; the second one was drawn from another corner, and so lies the other way round.
TEST_F(PlateGirders, KeepTheNcFilesOfPiecesThatStay) {
    const auto gusset = [](int level, const std::vector<std::string>& corners) {
        std::string script = "action CreateContourPlate";
        for (const std::string& corner : corners) script += "\nkeyin " + corner + "," + std::to_string(level);
        Play(script + "\nkeyin " + corners.front() + "," + std::to_string(level) + "\naction Interrupt");
    };
    gusset(0, {"0,0", "400,0", "400,100", "50,100", "0,70"});
    // The same five corners in the same direction, but begun at the third one. The outline in the
    // file may not depend on where the drawing of the plate began, else it would change once the
    // first piece is gone.
    gusset(1000, {"400,100", "50,100", "0,70", "0,0", "400,0"});
    gusset(2000, {"0,0", "400,0", "400,100", "50,100", "0,70"});
    const auto before = Places(NcFile("P_1.nc1"), "AK");
    ASSERT_EQ(before.size(), 6u);
    Play("objects " + std::to_string(Find("PL20")) + "\naction DeleteSelected");
    EXPECT_EQ(Places(NcFile("P_1.nc1"), "AK"), before) << "the second one stands for both now";
}

TEST_F(PlateGirders, HaveStairsThatStandAsTheyAreBuilt) {
    Play(
        "action CreatePolybeam\nkeyin 0,500,0\nkeyin 2800,500,1800\nkeyin 4000,500,1800\nkeyin 4000,500,1800\nkeyin 0,1500,0\nkeyin "
        "2800,1500,1800\nkeyin 4000,1500,1800\nkeyin 4000,1500,1800\naction Interrupt");
    UseProfile("HEA300");
    Beam("1400:500:1000;1400:1500:1000");
    Play("action SelectAll\naction MakeAssembly");
    Dimensions("CreateAssemblyDrawings");
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    int upright = 0;
    for (const int id : all.GetViews()) {
        drView_s view;
        ASSERT_TRUE(all.ReadRecord(id, view));
        // The upright share of the view's upward axis: about 1 in a view from the side, 0 in one
        // from above, and below 0 if the view is upside down. At least one has to be upright, or
        // views from above alone would pass.
        const double up = view.system.yPoint.z - view.system.origin.z;
        EXPECT_GT(up, -0.1) << "a view stands on its head";
        upright += up > 0.9;
    }
    EXPECT_GT(upright, 0);
}

TEST_F(PlateGirders, GoToTheCuttingTableInFullLength) {
    Play(
        "action CreateContourPlate\nkeyin 0,0,0\nkeyin 4000,0,0\nkeyin 4000,150,0\nkeyin 0,150,0\nkeyin 0,0,0\naction Interrupt\naction "
        "NumberModified\naction SelectAll\naction CreateSinglePartDrawings\naction DrawingList\npush Drawing_selection "
        "select_all\naction ExportDrawings\nset diaExportDrawings chkUsePaperSpace 1\npush diaExportDrawings export\nset "
        "diaExportDrawings chkUsePaperSpace 0");
    std::istringstream file(tools::LoadFile(db_get_project_directory_name() + "/PlotFiles/P_1.dxf").value_or(""));
    // Group codes of DXF, in which a line with a code and a line with its value take turns.
    enum { ENTITY = 0, LAYER = 8, FROM_X = 10, TO_X = 11, ON_SHEET = 67 };
    std::string line, value, layer;
    bool isOnSheet = false;
    double low = 1e9, high = -1e9;
    while (std::getline(file, line) && std::getline(file, value)) {
        const int code = std::atoi(line.c_str());
        if (code == ENTITY) layer.clear();
        // A new entity counts as lying in the model until code 67 puts it on the sheet. That code
        // and the layer have to come before the coordinates of their entity, as these are judged
        // at once.
        if (code == ENTITY || code == ON_SHEET) isOnSheet = code == ON_SHEET;
        if (code == LAYER) layer = value.substr(0, value.find_last_not_of(" \r") + 1);
        if (isOnSheet || (code != FROM_X && code != TO_X)) continue;
        EXPECT_NE(layer, "Drawing sheet") << "its border lies across the plate";
        if (layer != "Part") continue;
        low = std::min(low, std::atof(value.c_str()));
        high = std::max(high, std::atof(value.c_str()));
    }
    // If no line of the part was found, low and high still have their first values and the
    // difference is far below zero, which fails too.
    EXPECT_NEAR(high - low, 4000, 0.1);
}

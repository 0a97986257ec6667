// What the sheet of a cast unit says to those who build its form and bend its steel: which way up, how large, how much cover.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <sstream>
#include <string>
#include <vector>

#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "drawings/editor/drawing_session.h"
#include "geometry/vector_math.h"
#include "plana/dimension_line.h"
#include "plana/drawings.h"
#include "plana/presentation.h"
#include "plana/records.h"
#include "shell/script/appl_drawing_summary.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace {

using Lines_t = std::vector<std::string>;

// Collects what the script lines report, for the message of a failed one. It stands outside the
// class because the callback in Play captures nothing, and it is not emptied between tests.
std::string told;

// One line of the list of drawing objects. The id is read but not kept; x and y are positions on
// the sheet.
struct Object_s {
    std::string kind, text;
    double x = 0, y = 0;
};

// Builds a concrete part by script, lets the program make its drawing without further help, and
// compares the figures on the sheet with sizes worked out by hand. OpenSheet must therefore come
// after the last change to the model, and Objects and Count after OpenSheet.
class SheetOfConcrete : public testing::Test {
protected:
    SheetOfConcrete() { system.NewModel("pumps", false); }
    // The drawing is closed here, while the member system still exists.
    ~SheetOfConcrete() override { gr_close_drawing_and_editor(); }

    static void Play(const Lines_t& lines) {
        for (const std::string& line : lines)
            EXPECT_TRUE(vgRunScriptLine(line.c_str(), [](const char* text) { told += text; })) << line << '\n' << told;
    }
    // The profile is height*thickness. The second 6000,0 ends the line of the panel, which runs
    // along x with its thickness centred on y 0.
    static void Wall(const std::string& profile) {  // 6 m long
        Play({"action ConcretePanelProperties", "set diaConcretePanel profile " + profile, "push diaConcretePanel ok",
              "action CreateConcretePanel", "keyin 0,0", "keyin 6000,0", "keyin 6000,0", "action Interrupt"});
    }
    // The corners are x:y:z in the model, parted by semicolons. The plane is set to x and z first,
    // as the opening is cut through an upright wall, and the script does not set it back
    // afterwards.
    static void Opening(const std::string& corners) {
        Play({"action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,0,1000",
              "run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(First()) + " posc#" + corners});
    }
    // The part that a test makes first is the one cut and drawn. There must be one already, since
    // front() of an empty list is undefined.
    static int First() { return productmodel::Structural().ObjectIds(DB_PART).front(); }
    // Numbering runs over everything before the drawing is made. Then the first part alone is
    // selected, so that the list holds one new drawing, which is opened from its first row.
    static void OpenSheet() {
        Play({"action Interrupt", "action SelectAll", "action NumberModified", "action UnselectAll", "objects " + std::to_string(First()),
              "action CreateCastUnitDrawings", "action DrawingList", "activate Drawing_selection dia_draw_select_list 1",
              "close Drawing_selection"});
    }

    // Keeps the order of the list, on which the tests rely when they take the first, the last or
    // the newly added objects. Lines that don't begin with a kind, an id and two numbers are
    // passed over. The text is cut at its first blank: "4 Ø14" becomes "4".
    static std::vector<Object_s> Objects(const std::string& kind) {
        std::vector<Object_s> objects;
        std::istringstream lines(applGetDrawingObjects());
        for (std::string line; std::getline(lines, line);) {
            Object_s o;
            int id = 0;
            std::istringstream words(line);
            if (!(words >> o.kind >> id >> o.x >> o.y) || o.kind != kind) continue;
            words >> o.text;
            objects.push_back(o);
        }
        return objects;
    }
    // Compares the whole figure, so "120" does not count "1200".
    static int Count(const std::string& figure) { return int(std::ranges::count(Objects("DIMENSION"), figure, &Object_s::text)); }

    // A new section through a view with this middle; it stands with its middle at x 1000, y 1000.
    static void Section(double x, double y, const std::string& line, const std::string& box) {
        const auto pick = [](double px, double py) {
            return "pick \"View_10 window_1\" " + std::to_string(px) + ' ' + std::to_string(py) + " 0";
        };
        // Millimetres on the sheet. For a view with its middle at 300,200, "level" and "above"
        // draw the line from 160,200 to 440,200 and open the box to 440,220. "upright" and "left"
        // put the line at x 230, from y 180 to 220, and open the box to 90,220.
        constexpr double wide = 140, high = 20;
        const bool isLevel = line == "level", isLow = box == "below" || box == "left";
        const double side = isLow ? -1 : 1;
        const std::string from = isLevel ? pick(x - wide, y) : pick(x - wide / 2, y - high),
                          to = isLevel ? pick(x + wide, y) : pick(x - wide / 2, y + high),
                          corner = isLevel ? pick(x + wide, y + side * high) : pick(x - wide / 2 + side * wide, y + high);
        // The first two picks give the line. Its start is picked again as the first corner of the
        // box, the next pick is the opposite corner, and the last one sets the view down away from
        // the others.
        Play({"action CutView", from, to, from, corner, pick(1000, 1000), "action Interrupt"});
    }

    System system;
};

}  // namespace

// The opening lies off centre both ways, 500 from the left end and 500 from the foot. That is what
// makes a mirrored view or one turned upside down show in the figures.
TEST_F(SheetOfConcrete, ShowsAWallUprightInEachSectionAndFromBehind) {
    Wall("3600*400");
    Opening("500:0:500;1500:0:500;1500:0:1500;500:0:1500");
    OpenSheet();
    Play({"action gr_UpView"});
    const Object_s top = Objects("DRAWING_PART").back();
    // Dimensions from this index on belong to the section just made. Each section is undone before
    // the next, so the number stays right.
    const size_t known = Objects("DIMENSION").size();
    // Above the opening there are 3600 - 1500 = 2100, beside it 6000 - 1500 = 4500. Seen from the
    // front, 4500 stands to the right of the opening's own 1000; seen from behind, to its left. Of
    // equal figures emplace keeps the first.
    const auto check = [&](const char* what, bool isMirrored) {
        SCOPED_TRACE(what);
        const std::vector<Object_s> all = Objects("DIMENSION");
        std::map<std::string, Object_s> figures;
        for (size_t i = known; i < all.size(); ++i) figures.emplace(all[i].text, all[i]);
        ASSERT_TRUE(figures.contains("2100") && figures.contains("4500")) << applGetDrawingObjects();
        EXPECT_LT(figures["500"].y, figures["2100"].y) << "the opening lies near the foot";
        EXPECT_EQ(figures["4500"].x < figures["1000"].x, isMirrored) << applGetDrawingObjects();
    };
    Section(top.x, top.y, "level", "above");
    check("from the front", false);
    drView_s along;
    drExtents_s sheet;
    ASSERT_TRUE(drawings::Drawings_i::Get()->ReadRecord(drawings::Drawings_i::Get()->GetViews().back(), along));
    ASSERT_TRUE(drawings::Drawings_i::Get()->GetDrawingExtents(sheet));
    // The box of the view is in model size, so it is divided by the scale before it is compared
    // with the sheet.
    EXPECT_LT((along.box.max.x - along.box.min.x) / along.scale, sheet.width) << "it fits on the sheet";
    Play({"action Undo"});
    Section(top.x, top.y, "level", "below");
    check("from behind", true);
    Play({"action Undo"});
    for (const char* box : {"left", "right"}) {
        Section(top.x, top.y, "upright", box);
        drView_s section;
        drawings::Drawings_i& all = *drawings::Drawings_i::Get();
        ASSERT_TRUE(all.ReadRecord(all.GetViews().back(), section) && section.view_type == GR_V_SECTION);
        // yPoint lies one unit from the origin along the view's upward axis. A difference of 1 in
        // z thus means that up on the sheet is up in the model, with no tilt.
        EXPECT_NEAR(section.system.yPoint.z - section.system.origin.z, 1, 1e-6) << "the wall stands, seen from the " << box;
        Play({"action Undo"});
    }
    Play({"action gr_BackView"});
    drView_s back;
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    ASSERT_TRUE(all.ReadRecord(all.GetViews().back(), back) && back.view_type == GR_V_BACK);
    EXPECT_NEAR(back.system.yPoint.z - back.system.origin.z, 1, 1e-6) << "one walks around a wall";
}

// The top of the slab is at z 0 and the cutting beam is 250 high with its top at the keyed z. At
// 130 it reaches down to -120, at 160 to -90, which gives the depths 120 and 90. The first gutter
// runs along y, the second along x, so one section cannot cut both across.
TEST_F(SheetOfConcrete, TellsHowDeepEachGutterInAFloorIs) {
    Play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 300", "set diaConcreteSlab position_depth Behind",
          "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin 0,0,0", "keyin 12000,0,0", "keyin 12000,10000,0",
          "keyin 0,10000,0", "keyin 0,0,0", "action ConcreteBeamProperties", "set diaConcreteBeam profile 250*200",
          "push diaConcreteBeam ok", "action CreateConcreteBeam", "keyin 500,700,130", "keyin 500,4700,130", "action CutWithPart",
          "pick \"View_01 window_1\" 6000 5000 0", "pick \"View_01 window_1\" 500 1000 130"});
    Play({"action CreateConcreteBeam", "keyin 5000,8000,160", "keyin 11000,8000,160", "action CutWithPart",
          "pick \"View_01 window_1\" 6000 5000 0", "pick \"View_01 window_1\" 6000 8000 160"});
    OpenSheet();
    EXPECT_EQ(Count("120"), 1) << "from above it looks as a hole does\n" << applGetDrawingObjects();
    EXPECT_EQ(Count("90"), 1) << "another one across is less deep";
}

TEST_F(SheetOfConcrete, NamesTheDepthOfAGutterWithoutASectionWhereOthersAreLessDeep) {
    Play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 300", "set diaConcreteSlab position_depth Behind",
          "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin 0,0,0", "keyin 12000,0,0", "keyin 12000,10000,0",
          "keyin 0,10000,0", "keyin 0,0,0", "action ConcreteBeamProperties", "set diaConcreteBeam profile 250*200",
          "push diaConcreteBeam ok"});
    // The depth is 250 less the keyed height: 250 - 100 = 150 and 250 - 150 = 100. The slab is
    // picked at y 8000, clear of the gutters, which end at 4700.
    for (const auto& [x, top] : {std::pair("1000", "100"), {"5000", "150"}, {"9000", "100"}})  // 150, 100 and 150 deep
        Play({"action CreateConcreteBeam", std::string("keyin ") + x + ",700," + top, std::string("keyin ") + x + ",4700," + top,
              "action CutWithPart", "pick \"View_01 window_1\" 6000 8000 0",
              std::string("pick \"View_01 window_1\" ") + x + " 1000 " + top});
    OpenSheet();
    const std::vector<Object_s> texts = Objects("TEXT");
    // Exactly one text: the shallower gutter in the middle must not get one, nor may the two equal
    // ones be told twice.
    ASSERT_EQ(texts.size(), 1u) << applGetDrawingObjects();
    EXPECT_TRUE(texts.front().text.starts_with("150")) << texts.front().text;
}

// The bolt group starts 700 from the end of the slab, with distances of 130 along and 110 across.
// Each of the three figures must appear once, so the holes are set out without repetition.
TEST_F(SheetOfConcrete, SetsOutTheHolesForWhatIsBoltedToIt) {
    Play({"action ConcreteSlabProperties",
          "set diaConcreteSlab profile 120",
          "push diaConcreteSlab ok",
          "action CreateConcreteSlab",
          "keyin 0,0,0",
          "keyin 3000,0,0",
          "keyin 3000,1000,0",
          "keyin 0,1000,0",
          "keyin 0,0,0",
          "action BoltProperties",
          "set screw_attrib sp_size 12",
          "set screw_attrib sp_distx 130",
          "set screw_attrib sp_disty 110",
          "set screw_attrib sp_perflen 300",
          "push screw_attrib ok",
          "action CreateBolts",
          "pick \"View_01 window_1\" 1500 500 0",
          "pick \"View_01 window_1\" 1500 500 0 2",
          "keyin 700,400,0",
          "keyin 1200,400,0"});
    OpenSheet();
    for (const char* const figure : {"700", "130", "110"}) EXPECT_EQ(Count(figure), 1) << figure << '\n' << applGetDrawingObjects();
    EXPECT_EQ(std::ranges::count_if(Objects("MARK"), [](const Object_s& mark) { return mark.text == "4"; }), 1) << "4 Ø14";
}

// The same column with the same corbel is built twice in local coordinates. Only the work plane
// differs, so the sheet has to show the same figures both times.
TEST_F(SheetOfConcrete, SetsOutBothSidesOfACorbelHoweverItsColumnStands) {
    for (const char* const far : {"1000,0,0", "579.23,579.23,-573.58"}) {  // upright in the mould, or drawn askew as a raker
        system.NewModel(std::string("corbel") + far[0], false);
        // The first character tells the two cases apart, '1' for 1000,0,0 and '5' for the slanting
        // axis. It also gives each model its own name.
        const bool isAskew = far[0] != '1';
        if (isAskew) Play({"answer \"Objects outside work area\" 1"});
        // The slanting point is 1000 from the origin too, and the third point is square to it:
        // -579.23 * 707.11 + 579.23 * 707.11 = 0. The keyed sizes below thus mean the same in both
        // planes.
        Play({"action WorkPlaneByThreePoints",
              "keyin !0,0,0",
              std::string("keyin !") + far,
              !isAskew ? "keyin !0,1000,0" : "keyin !-707.11,707.11,0",
              "action ConcreteBeamProperties",
              "set diaConcreteBeam profile 500*400",
              "set diaConcreteBeam position_plane Middle",
              "set diaConcreteBeam position_depth Middle",
              "push diaConcreteBeam ok",
              "action CreateConcreteBeam",
              "keyin 0,0,0",
              "keyin 3850,0,0",
              "action ConcreteBeamProperties",
              "set diaConcreteBeam profile 240*300",
              "push diaConcreteBeam ok",
              "action CreateConcreteBeam",
              "keyin 1500,200,0",
              "keyin 1500,450,0",
              "action SelectAll",
              "action CreateCastUnit"});
        OpenSheet();
        // The corbel is 300 wide about 1500, so it starts at 1350. It sticks out 450 - 200 = 250
        // from the face of the column. Being 240 high in a column of 500, it leaves (500 - 240) /
        // 2 = 130 on either side, hence at least two of those.
        for (const auto& [figure, least] : {std::pair("1350", 1), {"300", 1}, {"240", 1}, {"130", 2}, {"250", 1}})
            EXPECT_GE(Count(figure), least) << figure << ' ' << far << '\n' << applGetDrawingObjects();
    }
}

// The wall is 200 thick, so its face is at y -100. A cutting beam 200 wide about -130 reaches to
// -30, which is 70 deep; about -160 it reaches to -60, which is 40 deep.
TEST_F(SheetOfConcrete, TellsHowDeepEachNicheInAWallIs) {
    Wall("3000*200");
    const std::string wall = std::to_string(First());
    for (const auto& [x, y] : {std::pair("1000", "-130"), {"3000", "-160"}}) {
        // The beam is picked on its outer side, 100 beyond its axis and halfway along its 800,
        // where the wall is not in the way.
        Play({"action ConcreteBeamProperties", "set diaConcreteBeam profile 600*200", "push diaConcreteBeam ok",
              "action CreateConcreteBeam", std::string("keyin ") + x + ',' + y + ",1500",
              std::string("keyin !") + std::to_string(std::atoi(x) + 800) + ',' + y + ",1500", "action CutWithPart",
              "pick \"View_01 window_1\" 2500 -100 100",
              std::string("pick \"View_01 window_1\" ") + std::to_string(std::atoi(x) + 400) + ' ' + std::to_string(std::atoi(y) - 100) +
                  " 1500"});
    }
    OpenSheet();
    EXPECT_EQ(Count("70"), 1) << applGetDrawingObjects();
    EXPECT_EQ(Count("40"), 1);
}

// The hole has its middle 1500 above the foot and a radius of 300, so it begins at 900. A section
// through the middle may tell 600; one beside it would meet just a chord and must not tell that.
TEST_F(SheetOfConcrete, TellsARoundOpeningByItsDiameterOrNotAtAll) {
    Wall("2500*120");
    Play({"action ConcreteBeamProperties", "set diaConcreteBeam profile D600", "push diaConcreteBeam ok", "action CreateConcreteBeam",
          "keyin 2500,-500,1500", "keyin 2500,500,1500", "action CutWithPart", "pick \"View_01 window_1\" 1000 -60 500",
          "pick \"View_01 window_1\" 2500 -500 1500"});
    OpenSheet();
    EXPECT_EQ(Count("600"), 1) << "in the section, which goes through its middle\n" << applGetDrawingObjects();
    EXPECT_EQ(Count("900"), 2) << "from the foot, in the section as in the elevation";

    const Object_s front = Objects("DRAWING_PART").front();
    const std::vector<Object_s> before = Objects("DIMENSION");
    // Relies on the sheet being drawn at 1:25 and on the wall's middle, x 3000, standing at
    // front.x. The new section runs at 2700, which is 12 left of that on the sheet. There the hole
    // is cut 200 off its middle, along a chord of about 447.
    constexpr double scale = 25, beside = 200;
    const double x = front.x + (2500 + beside - 3000) / scale;
    const auto pick = [](double px, double py) {
        return "pick \"View_10 window_1\" " + std::to_string(px) + ' ' + std::to_string(py) + " 0";
    };
    Play({"action CutView", pick(x, front.y - 60), pick(x, front.y + 60), pick(x, front.y - 60), pick(x - 4, front.y + 60),
          pick(1000, 1000), "action Interrupt"});
    const std::vector<Object_s> now = Objects("DIMENSION");
    // New dimensions are required first, or the loop would pass with nothing to look at. Height
    // and thickness of the wall are the figures allowed.
    ASSERT_GT(now.size(), before.size());
    for (size_t i = before.size(); i < now.size(); ++i)
        EXPECT_TRUE(now[i].text == "2500" || now[i].text == "120") << "nobody measures a chord: " << now[i].text;
}

// Beam heights less cover above and below give the link: 1075 - 35 - 25 = 1015 where the section
// cuts, against 1100 - 60 = 1040 at the ridge. As the top falls 500 over 6000, a height of 1075
// lies 300 beside the ridge, and the sheet must tell the link found there.
TEST_F(SheetOfConcrete, TellsTheCoverOfTheLinkWhereATaperedBeamIsCut) {
    Play({"action WorkPlaneByThreePoints",
          "keyin !0,0,0",
          "keyin !1000,0,0",
          "keyin !0,0,1000",
          "action ConcreteSlabProperties",
          "set diaConcreteSlab profile 350",
          "push diaConcreteSlab ok",
          "action CreateConcreteSlab",
          "keyin 0,0",
          "keyin 12000,0",
          "keyin 12000,600",
          "keyin 6000,1100",
          "keyin 0,600",
          "keyin 0,0",
          "action RebarGroupProperties",
          "set rebar_group optmnuRebarGroupType \"Tapered to a ridge\"",
          "set rebar_group optMnuRebarMethod \"Equal spacing, by target\"",
          "set rebar_group txtFldTargetSpacing 200",
          "set rebar_group txtFldOffsetXY 35",
          "push rebar_group ok",
          "action CreateRebarGroup",
          "pick \"View_01 window_1\" 3000 -175 300"});
    // Three outlines of the link, at both ends and at the ridge, 350 wide and as high as the beam
    // is there. The first corner comes twice more: once to close the outline, once to end it.
    for (const auto& [x, height] : {std::pair("0", "600"), std::pair("6000", "1100"), std::pair("12000", "600")}) {
        const auto corner = [x](const char* y, const char* z) { return std::string("keyin !") + x + ',' + y + ',' + z; };
        Play({corner("-175", "0"), corner("175", "0"), corner("175", height), corner("-175", height), corner("-175", "0"),
              corner("-175", "0")});
    }
    OpenSheet();
    EXPECT_TRUE(Count("1075") && Count("1015")) << "35 above the link, 25 below its hook\n" << applGetDrawingObjects();
    EXPECT_EQ(Count("1040"), 0) << "the link at the ridge";
}

// The drawn leaf reaches from y -70 to 70, the other from -280 to -140. The bars take up -47 to
// -35, which leaves 70 + 35 = 105 on one side and 70 - 47 = 23 on the other. Measured to the
// outside of the other leaf it would be 280 - 47 = 233.
TEST_F(SheetOfConcrete, MeasuresTheCoverOfBarsInTheirOwnLeaf) {
    Wall("3600*140");
    Play({"action CreateConcretePanel", "keyin 0,-210", "keyin 6000,-210", "keyin 6000,-210", "action Interrupt", "action SelectAll",
          "action CreateCastUnit", "action CreateRebarGroup", "pick \"View_01 window_1\" 3000 0 3600", "keyin 0,-10,0", "keyin 6000,-10,0",
          "keyin 6000,-10,0", "keyin 0,-10,0", "keyin 0,-10,3600"});
    OpenSheet();
    EXPECT_TRUE(Count("105") && Count("23")) << applGetDrawingObjects();
    EXPECT_EQ(Count("233"), 0) << "to the outside of the other leaf";
}

TEST_F(SheetOfConcrete, TellsWhereBarsEndThatLieBesideAMesh) {
    Wall("2000*200");
    const auto bar = [](const std::string& from, const std::string& to) {
        Play({"action CreateSingleRebar", "pick \"View_01 window_1\" 3000 -100 200", "keyin " + from, "keyin " + to, "keyin " + to,
              "action Interrupt"});
    };
    // With all covers and end offsets at 0 the bars end exactly at the keyed points, so the
    // figures follow from those points alone.
    Play({"action SingleRebarProperties", "set single_rebar txtFldOffsetXY 0", "set single_rebar txtFldOffsetZ 0",
          "set single_rebar optMnuStartOffset \"Cover thickness\"", "set single_rebar txtFldStartOffset 0",
          "set single_rebar txtFldEndOffset 0", "push single_rebar ok"});
    bar("3925,0,1000", "5925,0,1000");
    bar("1000,0,60", "1000,0,1270");
    Play({"action RebarMeshProperties", "push rebar_mesh select_mesh", "tree rebar_mesh_catalog treeMeshControl select B500A/A393",
          "push rebar_mesh_catalog ok", "push rebar_mesh ok", "action CreateRebarMesh", "pick \"View_01 window_1\" 3000 -100 200",
          "keyin 0,-100,0", "keyin 6000,-100,0", "keyin 6000,-100,2000", "keyin 0,-100,2000", "keyin 0,-100,0", "keyin 0,-100,0",
          "keyin 6000,-100,0", "action Interrupt"});
    Opening("4400:0:1300;4800:0:1300;4800:0:1750;4400:0:1750");  // as high as the upright bar ends, but not beside it
    OpenSheet();
    // The level bar starts at 3925, is 2000 long and ends 6000 - 5925 = 75 before the end of the
    // wall. The upright one starts 60 above the foot, is 1270 - 60 = 1210 long and ends 2000 -
    // 1270 = 730 below the top.
    for (const char* figure : {"3925", "2000", "75", "60", "1210", "730"}) EXPECT_GE(Count(figure), 1) << figure << applGetDrawingObjects();
}

// Of the 20 bars just the first and the last are drawn. A leader that ends at one of the other 18
// would point to an empty place.
TEST_F(SheetOfConcrete, MarksPointToBarsThatAreDrawn) {
    Play({"action CreateConcreteColumn", "keyin 0,0", "action RebarGroupProperties", "set rebar_group txtFldNumberOfBars 20",
          "push rebar_group ok", "action CreateRebarGroup", "pick \"View_01 window_1\" 0 -200 1000", "keyin -200,-200,0",
          "keyin 200,-200,0", "keyin 200,-200,0", "keyin 200,-200,0", "keyin 200,-200,3600", "action CastUnitDrawingProperties",
          "tree cudraw_dial gratCastUnitDrawingAttributesMenuTree select \"Cast unit drawing properties/View creation\"",
          "push cudraw_dial gr_cudraw_rebar", "set cudrebar_dial BarAttr.visibility_in_groups \"The first and the last\"",
          "push cudrebar_dial ok", "push cudraw_dial ok"});
    OpenSheet();
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    int leaders = 0;
    for (const int id : all.GetObjectIds(GR_O_LEADERLINE)) {
        drLeaderLine_s leader;
        drMark_s mark;
        constexpr int ofBars = 4;
        // Goes from the leader to the mark that owns it and passes over marks of other kinds. The
        // view is then found through the mark, for its scale.
        if (!all.ReadRecord(id, leader) || !all.ReadRecord(leader.owner, mark) || mark.kind != ofBars) continue;
        ++leaders;
        drView_s view;
        ASSERT_TRUE(all.ReadRecord(all.GetIdentifierOfWorld(mark.view), view));
        // The last point of the leader is its tip. Divided by the scale, it can be compared with
        // the bars' own presentation below.
        const Vector_c tip = leader.points.back() / view.scale;
        bool isOnBar = false;
        for (const int part : all.GetObjectIds(GR_O_DRAWING_PART, mark.view)) {
            drPart_s bars;
            if (!all.ReadRecord(part, bars) || bars.kind != GR_K_REBAR) continue;
            const auto picture = all.CreatePresentation(*all.GetObjectById(part));
            ASSERT_TRUE(picture);
            // A bar upright in the view is a line whose extent has next to no width. The tip lies
            // on it when it is within 1 of it sideways and strictly between its ends.
            grprForEach(*picture, [&](const grprPrimitive_c& piece, auto*) {
                const geometry::Extrema_c line = grprGetExtrema(piece);
                constexpr double near = 1;
                isOnBar |= std::abs(line.min.x - tip.x) < near && line.min.y < tip.y && line.max.y > tip.y;
            });
        }
        EXPECT_TRUE(isOnBar) << view.name << ": " << tip.x << ' ' << tip.y;
    }
    EXPECT_EQ(leaders, 2) << "in the front view and in the section";
}

TEST_F(SheetOfConcrete, MarksTellInWhichFaceAndLayerBarsLie) {
    // The cover is set before the command starts, since the new group takes it from the dialog.
    // Entering the end twice closes the shape of the bar, and the range then goes from start to
    // last.
    const auto addBars = [](const std::string& object, const std::string& cover, const std::string& start, const std::string& end,
                            const std::string& last) {
        Play({"action RebarGroupProperties", "set rebar_group txtFldOffsetXY " + cover, "push rebar_group ok", "action CreateRebarGroup",
              "pick \"View_01 window_1\" " + object, "keyin " + start, "keyin " + end, "keyin " + end, "keyin " + start, "keyin " + last,
              "action Interrupt"});
    };
    // The three blanks before and the line break after make sure that the layer is the whole last
    // text of a line, not a piece of a longer one.
    const auto expectMarks = [](const Lines_t& layers) {
        const std::string objects = applGetDrawingObjects();
        for (const std::string& layer : layers)
            EXPECT_NE(objects.find("   " + layer + '\n'), std::string::npos) << layer << '\n' << objects;
    };
    Play({"action RebarGroupProperties", "set rebar_group txtFldSize 12", "push rebar_group ok", "action ConcreteSlabProperties",
          "set diaConcreteSlab position_depth Behind", "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin 0,0,0",
          "keyin 8000,0,0", "keyin 8000,6000,0", "keyin 0,6000,0", "keyin 0,0,0", "action Interrupt"});
    // Once for the lower face, once for the upper. Bars along x have a cover of 30 and are 12
    // thick, so those along y, with 30 + 12 = 42, lie right against them as the second layer.
    for (const std::string z : {",-250", ",0"}) {
        addBars("4000 3000 0", "30", "0,0" + z, "8000,0" + z, "0,6000" + z);
        addBars("4000 3000 0", "42", "0,0" + z, "0,6000" + z, "8000,0" + z);
    }
    OpenSheet();
    expectMarks({"T1", "T2", "B1", "B2"});

    // The drawing belongs to the first model and is closed before the second one is made, as the
    // destructor does at the end.
    gr_close_drawing_and_editor();
    system.NewModel("wall", false);
    Wall("3000*250");
    // One group in each face, y -125 and 125 being the two sides of a wall 250 thick. Each is the
    // first layer of its own face.
    for (const std::string y : {"-125", "125"}) addBars("3000 0 3000", "30", "0," + y + ",0", "6000," + y + ",0", "0," + y + ",3000");
    OpenSheet();
    expectMarks({"N1", "F1"});
}

TEST_F(SheetOfConcrete, MarksOfADetailStandBesideIt) {
    Wall("2500*120");
    Opening("350:0:350;850:0:350;850:0:850;350:0:850");
    OpenSheet();
    const Object_s front = Objects("DRAWING_PART").front();
    constexpr double scale = 20;
    // The opening has its middle at 600,600 and the wall at 3000,1250. At 1:20 this puts the
    // detail (600 - 3000) / 20 = -120 and (600 - 1250) / 20 = -32.5 from the middle of the view.
    const double x = front.x + (600 - 3000) / scale, y = front.y + (600 - 1250) / scale;
    const auto pick = [](double px, double py) {
        return "pick \"View_10 window_1\" " + std::to_string(px) + ' ' + std::to_string(py) + " 0";
    };
    // The second pick is 20 from the first, or 400 in the model, enough to enclose the opening,
    // whose corners are about 354 from its middle. The last pick places the detail at 1000,1000,
    // and its mark has to be near that point.
    Play({"action DetailView", pick(x, y), pick(x, y - 20), pick(x + 40, y - 40), pick(1000, 1000), "action Interrupt"});
    const Object_s mark = Objects("MARK").back();
    EXPECT_NEAR(mark.x, 1000, 80) << applGetDrawingObjects();
    EXPECT_NEAR(mark.y, 1000, 80);
}

// The sides go back at 45° from the middle piece, which makes an inner angle of 135° at each of
// its two corners. The opening is 2300 - 1100 = 1200 wide, and that width appears undistorted only
// in a view square to the middle piece.
TEST_F(SheetOfConcrete, ShowsABayWindowFromItsFrontAndTellsItsAngles) {
    Play({"action ConcretePanelProperties", "set diaConcretePanel profile 2700*240", "push diaConcretePanel ok",
          "action CreateConcretePanel", "keyin 0,0", "keyin 800,-800", "keyin 2600,-800", "keyin 3400,0", "keyin 3400,0",
          "action Interrupt"});
    Opening("1100:-800:900;2300:-800:900;2300:-800:2600;1100:-800:2600");
    OpenSheet();
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    EXPECT_EQ(Count("135°"), 2) << applGetDrawingObjects();
    drView_s front;
    ASSERT_TRUE(all.ReadRecord(all.GetViews().front(), front) && front.view_type == GR_V_FRONT);
    bool isWidthInFront = false;
    // Looks at the dimensions of the front view alone, as 1200 in some other view would prove
    // nothing about this one.
    for (const int id : all.GetObjectIds(GR_O_DIMENSION, front.world))
        if (drDimension_s d; all.ReadRecord(id, d) && d.main_type <= 2) isWidthInFront |= std::abs(drToldLength(d) - 1200) < 0.5;
    EXPECT_TRUE(isWidthInFront);
}

// The notch on the left ends at 6600 and that on the right at 3300, so up to the edge at 9000
// there remain 2400 and 5700. The two figures must stand at different sides of the sheet, more
// than 100 apart.
TEST_F(SheetOfConcrete, TellsTheNotchesInBothSidesOfASlabEachOnItsOwn) {
    Play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 200", "push diaConcreteSlab ok",
          "run acmd_create_polygon_plate concrete_slab posc#0:0:0;18000:0:0;18000:2700:0;17400:2700:0;17400:3300:0;18000:3300:0;"
          "18000:9000:0;0:9000:0;0:6600:0;600:6600:0;600:6000:0;0:6000:0"});
    OpenSheet();
    const std::vector<Object_s> figures = Objects("DIMENSION");
    const auto left = std::ranges::find(figures, "2400", &Object_s::text), right = std::ranges::find(figures, "5700", &Object_s::text);
    ASSERT_TRUE(left != figures.end() && right != figures.end()) << applGetDrawingObjects();
    EXPECT_GT(right->x, left->x + 100) << "no extension line runs across the slab";
}

// The outline is symmetrical about x 4000. With that axis upright the width is 7695 - 305 = 7390,
// and each slanting end measures 7695 - 6310 = 1690 - 305 = 1385 across. Turned along one of its
// sides, the gallery would give other figures.
TEST_F(SheetOfConcrete, ShowsAGalleryRoundAStageWithItsAxisUpright) {  // none of its sides runs so, or square to that
    Play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 200", "push diaConcreteSlab ok",
          "run acmd_create_polygon_plate concrete_slab posc#7695:1531:0;6828:2828:0;5531:3695:0;4000:4000:0;2469:3695:0;1172:2828:0;"
          "305:1531:0;1690:957:0;2232:1768:0;3043:2310:0;4000:2500:0;4957:2310:0;5768:1768:0;6310:957:0"});
    OpenSheet();
    EXPECT_EQ(Count("7390"), 1) << applGetDrawingObjects();
    EXPECT_EQ(Count("1385"), 2) << "both ends are equal";
}

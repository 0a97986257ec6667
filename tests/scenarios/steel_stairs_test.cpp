// Stairs of steel: what holds them, how they come to the site, and what another storey or bay makes of them.

#include <algorithm>
#include <cmath>
#include <set>
#include <string>
#include <tuple>

#include "base/options/opt_options.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "fenestra/frames.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "scenarios/connected_steel.h"
#include "support/ends.h"

using model::store::Db;
using tools::FormatText;

namespace {

// The helpers type the commands a user would give and read the result from the model. Most tests
// draw a stair on one grid, change the grid and compare the places of the parts; the others call
// Connect and look at the welds. A test that makes a new model calls LieInTheMiddle again where it
// relies on that setting.
class SteelStairs : public ConnectedSteel {
protected:
    SteelStairs() { LieInTheMiddle(); }

    // Serves both to make the grid and to change it later: the second call in a test is the one
    // that moves the parts. Coordinates are distances from line to line, so "0 1395 1500" puts
    // lines at 0, 1395 and 2895. The answer is given before the push that brings up the question.
    static void Grid(const std::string& x, const std::string& y, const std::string& z) {
        Play("action SelectAll\naction CreateGrid\nset dia_grid_dialog dia_grid_xcoord \"" + x +
             "\"\nset dia_grid_dialog dia_grid_ycoord \"" + y + "\"\nset dia_grid_dialog dia_grid_zcoord \"" + z +
             "\"\nset dia_grid_dialog chkbutMagnetic_1 1\nanswer \"New coordinates\" 1\npush dia_grid_dialog grid_modify\n"
             "push dia_grid_dialog grid_close\naction FitWorkArea");
    }
    // Names must match exactly, so "POST" leaves out "STAIR POST". Erasing keeps the order of the
    // ids, and tests rely on it when they pick a part by its index.
    static Ids_t Named(const std::string& name) {
        Ids_t ids = Db().Ids(DB_PART);
        std::erase_if(ids, [&](int id) { return Db().Get<db_part_s>(id)->name != name; });
        return ids;
    }
    // A beam gives two numbers, its start and then its end, in the order in which it was typed and
    // not sorted by height. Tests therefore reach step n, counted from one, at index 2 * n - 1.
    static std::vector<int> Heights(const std::string& name) { return Ends(&Vector_c::z, Named(name)); }
    // The rotation is put back to Top afterwards, as the setting stays in the dialog and would
    // turn the beams drawn next.
    static void Steps(const std::string& profile, const std::string& ends) {
        Play("action PartProperties\nset part_attrib rotation Front\npush part_attrib ok");
        Beams("STEP", profile, ends);
        Play("action PartProperties\nset part_attrib rotation Top\npush part_attrib ok");
    }
    // The caller has to repeat the last corner, which finishes the polybeam.
    static void Folded(const std::string& profile, const std::string& corners) {
        Play("action PartProperties\nset part_attrib name STEP\nset part_attrib profile " + profile +
             "\npush part_attrib ok\naction CreatePolybeam");
        Type(corners);
    }
    // True means that an upright line of 100 through the point meets the plate, so there is
    // material at that place; inside an opening the result is false.
    static bool IsPierced(int plate, const Vector_c& at) {
        std::vector<Vector_c> met;
        models().IntersectLine(plate, at - Vector_c{0, 0, 50}, at + Vector_c{0, 0, 50}, met);
        return !met.empty();
    }
};

}  // namespace

TEST_F(SteelStairs, HaveStringersThatAreNoBracesOnceTheyCarryPostsOrSteps) {
    // The steps climb 180 on 270 like the stringer, 1800 on 2700. The post starts 120 above the
    // axis, which is half the depth of 200 measured upright on that slope.
    const std::string post = "6000,0,2060 6000,0,3100",
                      steps = "7000,-500,2720 7000,500,2720 7270,-500,2900 7270,500,2900 7540,-500,3080 7540,500,3080";
    for (const auto& [what, profile, positions, gussets] : {std::tuple("a brace", "", "", 1),
                                                            {"with a post", "CHS42.4*3.2", post.c_str(), 0},
                                                            {"with steps", "PL30*250", steps.c_str(), 0}}) {
        system.NewModel(what);
        LieInTheMiddle();
        Beams("COLUMN", "HEA140", "8400,0,0 8400,0,4600");
        Beams("STRINGER", "UPE200", "5700,0,1740 8400,0,3540");
        // The plain brace has an empty profile and gets nothing more. The post is drawn by the
        // same helper as the steps and so bears the name STEP too; what differs is its profile and
        // that it stands upright.
        if (*profile) Steps(profile, positions);
        Connect();
        EXPECT_EQ(Components()[11], gussets) << what;
    }
}

TEST_F(SteelStairs, ComeInFlightsThatARailRoundTheLandingJoinsOnSite) {
    // Two flights that run in opposite directions, at y 170 and y 2430, each with a level piece at
    // 4395. Nothing but the rail bridges the gap between them.
    Beams("STRINGER", "UPN200",
          "0,170,2895 914,170,2895 914,170,2895 3389,170,4395 4600,2430,4395 3686,2430,4395 3686,2430,4395 1211,2430,5895");
    Beams("POST", "SHS40*4", "1337.5,170,3268.67 1337.5,170,4229 4450,2430,4500 4450,2430,5479");
    Beams("RAIL", "CHS42.4*3.2",
          "1237.5,170,4168.39 3400,170,5479 3400,170,5479 4600,170,5479 4600,170,5479 4600,2430,5479 4600,2430,5479 3800,2430,5479");
    Connect();
    // A set keeps each assembly once, so its size is the number of pieces that come to the site.
    std::set<int> assemblies;
    for (const int id : Db().Ids(DB_PART)) assemblies.insert(models().GetAssemblyOf(id));
    EXPECT_EQ(assemblies.size(), 2u);
    std::vector<std::string> onSite;
    for (const int id : Db().Ids(DB_WELDING)) {
        const db_weld_s& weld = *Db().Get<db_weld_s>(id);
        if (!weld.shop) onSite.push_back(Db().Get<db_part_s>(weld.main)->name + " " + Db().Get<db_part_s>(weld.secondary)->name);
    }
    // Comparing the whole list also fails when a second site weld appears or when the joint lies
    // between other parts.
    EXPECT_EQ(onSite, std::vector<std::string>{"RAIL RAIL"});
}

TEST_F(SteelStairs, PartAtOneWeldFromARailingThatNoLorryCarriesWithThem) {
    Beams("EDGE", "IPE300", "-100,0,1350 14100,0,1350");
    Beams("STRINGER", "UPN260", "6400,-60,1350 6400,-2500,-150 7600,-60,1350 7600,-2500,-150");
    // The steps end 35 inside the stringer axes at 6400 and 7600 and fall 172 on 280, nearly the
    // slope of the stringers, 1500 on 2440.
    for (int i = 1; i < 8; ++i)
        Steps("PL6*250", FormatText("6435,%d,%d 7565,%d,%d", 110 - 280 * i, 1500 - 172 * i, 110 - 280 * i, 1500 - 172 * i));
    for (const int x : {6400, 7600}) {
        Beams("STAIR POST", "SHS50*4", FormatText("%d,-200,1394 %d,-200,2290 %d,-2300,103 %d,-2300,999", x, x, x, x));
        Beams("STAIR RAIL", "SHS50*4", FormatText("%d,-25,2420 %d,-2400,960", x, x));
    }
    // The two railings cover 0 to 6400 and 7600 to 14000, which leaves the width of the stair open
    // between them.
    for (const int from : {0, 7600}) {
        const int to = from + 6400;
        Beams("RAIL", "SHS50*4", FormatText("%d,0,2575 %d,0,2575", from, to));
        std::string posts, knees, bars;
        for (int x = from; x <= to; x += 1600) {
            posts += FormatText("%d,0,1500 %d,0,2550 ", x, x);
            // The last post has no bay after it, so the loop ends before it would add a knee rail
            // and bars beyond the railing.
            if (x == to) break;
            knees += FormatText("%d,0,1600 %d,0,1600 ", x, x + 1600);
            // Eleven bars to a bay: the first stands 125 from the post, the last at 125 + 10 * 135
            // = 1475.
            for (int bar = x + 125; bar < x + 1550; bar += 135) bars += FormatText("%d,0,1625 %d,0,2550 ", bar, bar);
        }
        Beams("POST", "SHS50*4", posts);
        Beams("KNEE", "SHS50*4", knees);
        Beams("BAR", "CHS21.3*2.6", bars);
    }
    // The steps are plates, which Connect leaves alone unless this option is on. The options are
    // one shared object, so the value is set back at once and does not reach later tests.
    optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", true);
    Connect();
    optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", false);
    const Ids_t welds = Db().Ids(DB_WELDING);
    // With some hundred parts welded together, the one site weld is the place where stair and
    // railing come apart.
    EXPECT_EQ(std::ranges::count_if(welds, [](int id) { return !Db().Get<db_weld_s>(id)->shop; }), 1);
}

TEST_F(SteelStairs, HaveLandingsWithOpeningsForThePostsOnTheirStringers) {
    // The axis lies at 900 and the profile is 200 deep, so its top is at 1000. The plate hangs 5
    // below its contour at 1005 and rests right on it, and the posts start on top of the plate.
    Beams("STRINGER", "UPN200", "0,0,900 1500,0,900 1500,0,900 3500,0,-300");
    Play(
        "action ContourPlateProperties\nset contour_plate_dialog profile PL5\nset contour_plate_dialog position_depth Behind\n"
        "set contour_plate_dialog name LANDING\npush contour_plate_dialog ok\naction CreateContourPlate");
    // The first corner is typed again at the end to close the contour.
    Type("0,-50,1005 1300,-50,1005 1300,500,1005 0,500,1005 0,-50,1005");
    Beams("POST", "SHS40*4", "700,0,1005 700,0,1984");
    Beams("POST", "CHS42.4*3.2", "200,0,1005 200,0,1984");
    Connect();
    const int landing = Named("LANDING").at(0);
    for (const double x : {200, 700}) {
        // The posts reach 20 and 21.2 from their axes. A point at 23 lies just outside the post
        // and must still be in the opening, while at 40 there must be plate again, which keeps the
        // opening from being cut too large.
        EXPECT_FALSE(IsPierced(landing, {x + 23, 0, 1000})) << x;
        EXPECT_TRUE(IsPierced(landing, {x + 40, 0, 1000})) << x;
    }
    EXPECT_EQ(Clashes(), "");
}

TEST_F(SteelStairs, HavePostsThatAreWeldedHoweverShortTheirFlight) {
    for (const bool areFolded : {false, true}) {
        system.NewModel(areFolded ? "folded" : "flat");
        LieInTheMiddle();
        Beams("STRINGER", "UPN200", "-75,0,0 1350,0,950");
        for (int i = 0; i < 3; ++i) {
            // Shifts a point of the first step by i goings and risers, so both kinds of step are
            // written with the numbers of the first: 270,0,250 becomes 810,0,610 for the third.
            const auto at = [i](int x, int y, int z) { return FormatText("%d,%d,%d ", x + 270 * i, y, z + 180 * i); };
            if (areFolded)
                Folded("PL5*925", at(273, 500, 313) + at(273, 500, 358) + at(558, 500, 358) + at(558, 500, 333) + at(558, 500, 333));
            else
                Steps("PL30*250", at(270, 0, 250) + at(270, 900, 250));
        }
        Beams("POST", "CHS42.4*2.6", "81,0,224 81,0,1184 661.5,0,611 661.5,0,1571 1242,0,998 1242,0,1958");
        Beams("RAIL", "CHS42.4*2.6", "81,0,1184 1242,0,1958");
        Connect();
        // No screw in the model means that no joint was bolted, neither at the posts nor at the
        // steps.
        EXPECT_EQ(Db().Count(DB_SCREW), 0u) << areFolded;
    }
}

TEST_F(SteelStairs, HaveFoldedStepsThatAreWeldedToBothStringersOrNamed) {
    for (const auto& [profile, width] : {std::pair("PL5*925", 925), {"FPL5*925", 925}, {"PL5*1050", 1050}}) {
        // The first letter of the profile is added because two cases share the width: the names
        // are 925P, 925F and 1050P.
        system.NewModel(std::to_string(width) + profile[0]);
        LieInTheMiddle();
        // The stringer axes lie 37.5 beyond the edges of the steps. For a width of 925 that gives
        // 37.5 and 1037.5, for 1050 it gives -25 and 1100.
        const double beside = 537.5 + width / 2. + 37.5, before = 537.5 - width / 2. - 37.5;
        Beams("STRINGER", "UPN200", FormatText("0,%g,0 2200,%g,1333 0,%g,0 2200,%g,1333", before, before, beside, beside));
        for (int i = 0; i < 3; ++i) {
            const auto corner = [i](double x, double z) { return FormatText("%g,537.5,%g ", x + 275 * i, z + 166.6 * i); };
            Folded(profile, corner(365, 278) + corner(365, 318) + corner(635, 318) + corner(635, 278) + corner(635, 278));
        }
        Connect();
        // With the option off nothing is welded, and the status bar must name the steps that were
        // left out. The second Connect, with the option on, then welds three steps to two
        // stringers, which makes six.
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "STEP ", std::string(daf_getstatusbartext("main_frame", "status_text_1"))) << profile;
        EXPECT_EQ(Db().Count(DB_WELDING), 0u) << profile;
        optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", true);
        Connect();
        optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", false);
        EXPECT_EQ(Db().Count(DB_WELDING), 6u) << profile;
    }
}

TEST_F(SteelStairs, OrLaddersHaveCagesOfFlatBarsThatAreWeldedWhereTheyLieOnEachOther) {
    Play("action ColumnProperties\nset column_attrib rotation Top\npush column_attrib ok");
    Columns("FL60*10", 0, 5300, "-250,1775 -250,2225");
    Play("action PartProperties\nset part_attrib rotation Front\npush part_attrib ok");
    // The flats are placed so that they touch. A hoop of 8 at y 1766 reaches to 1770, where the
    // stile of 10 about 1775 begins; its back at x -950 reaches to -946, where the strap of 6
    // about -943 begins.
    for (const char* z : {"2300", "3700", "5100"}) {
        std::string corners;
        for (const char* at : {"-222,1766", "-400,1766", "-500,1650", "-800,1650", "-950,1800", "-950,2200", "-800,2350", "-500,2350",
                               "-400,2234", "-222,2234", "-222,2234"})
            corners += std::string(at) + ',' + z + ' ';
        Folded("FL50*8", corners);
    }
    Beams("STRAP", "FL40*6", "-943,2000,2275 -943,2000,5125");
    Connect();
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "STEP ", std::string(daf_getstatusbartext("main_frame", "status_text_1"))) << "the hoops";
    optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", true);
    Connect();
    optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", false);
    // Three hoops with three contacts each give nine welds.
    EXPECT_EQ(Db().Count(DB_WELDING), 9u) << "each hoop to both stiles and the strap";
    EXPECT_EQ(Clashes(), "");
    std::set<int> assemblies;
    for (const int id : Db().Ids(DB_PART)) assemblies.insert(models().GetAssemblyOf(id));
    EXPECT_EQ(assemblies.size(), 1u);
    Play(
        "action NumberModified\naction CreateReport\nset qz_report_dialog show_report 0\nselect qz_report_dialog qz_report_list "
        "connection_list\n"
        "push qz_report_dialog create_all");
    // The report is written into the folder of the model. It must list welds and no gusset, which
    // shows that the flats were not taken for braces.
    const std::string list = readFile(db_get_project_directory_name() + "/connection_list.qzr");
    EXPECT_NE(list.find("\nWeld "), std::string::npos) << list;
    EXPECT_EQ(list.find("Gusset"), std::string::npos) << list;
}

TEST_F(SteelStairs, GetEvenStepsThoughTheLastOneIsShorterBeforeTheBeamOfTheFloor) {
    Grid("0 1395 1500", "0 1700", "0 1080");
    Beams("COLUMN", "HEA160", "1395,0,0 1395,0,1074 1395,1700,0 1395,1700,1074");
    Beams("EDGE", "UPN260", "1395,0,944 1395,1700,944");
    Beams("STRINGER", "UPN200", "-75,400,0 1350,400,950 -75,1300,0 1350,1300,950");
    for (int i = 0; i < 5; ++i) {
        // Moves a corner of the first step up the flight by i times 270 and 180; y 850 is the
        // middle between the stringers at 400 and 1300.
        const auto corner = [i](double x, double z) { return FormatText("%g,850,%g ", x + 270 * i, z + 180 * i); };
        // The fifth step ends at 1080 + 264.5 = 1344.5. With the length of the others it would
        // reach 1367.5, into the edge beam about x 1395.
        const double end = i < 4 ? 287.5 : 264.5;
        Folded("PL5*825", corner(2.5, 132.5) + corner(2.5, 180) + corner(end, 180) + corner(end, 152.5) + corner(end, 152.5));
    }
    Grid("0 1395 1500", "0 1700", "0 1200");
    const Ids_t steps = Named("STEP");
    // Without this check a model with no steps would pass, because the loop below would not run.
    ASSERT_EQ(steps.size(), 5u);
    // The second corner of the contour is the front edge at the height of the tread. Six risers
    // fill the storey, so 1080 / 6 = 180 becomes 1200 / 6 = 200.
    for (size_t i = 0; i < steps.size(); ++i) EXPECT_NEAR(Db().Get<db_part_s>(steps[i])->contour[1].p.z, 200 * double(i + 1), 1) << i;
}

TEST_F(SteelStairs, EndAtTheEdgeBeamOfAGalleryWithJoistsInAnotherStorey) {
    Grid("0 5200 2400", "0 1800", "0 3600");
    Beams("COLUMN", "HEA160", "5200,0,0 5200,0,3594 5200,1800,0 5200,1800,3594");
    Beams("EDGE", "UPN280", "5200,0,3454 5200,1800,3454");
    Beams("JOIST", "IPE160", "5200,900,3514 7600,900,3514");
    Beams("STRINGER", "UPN220", "-57,400,0 5150,400,3458");
    Grid("0 5200 2400", "0 1800", "0 3480");
    // The storey loses 120 and so does the head, from 3458 to 3338, while the foot stays on the
    // floor.
    EXPECT_EQ(Heights("STRINGER"), (std::vector{0, 3338}));
}

TEST_F(SteelStairs, KeepTheirPostsOnBothStringersWhenTheyGetWider) {
    Grid("0 2205 2400", "0 400 900 400", "0 1620");
    // Each stringer lies 37.5 outside a grid line, at 400 and at 1300. When the second line goes
    // to 1400, its stringer has to follow to 1437.5 and take posts, rail and knee rails along.
    Beams("STRINGER", "UPN200", "-75,362.5,0 2160,362.5,1490 -75,1337.5,0 2160,1337.5,1490");
    for (int i = 0; i < 8; ++i) {
        const auto corner = [i](double x, double z) { return FormatText("%g,850,%g ", x + 270 * i, z + 180 * i); };
        Folded("PL5*900", corner(2.5, 132.5) + corner(2.5, 177.5) + corner(270, 177.5) + corner(270, 152.5) + corner(270, 152.5));
    }
    for (const char* y : {"362.5", "1337.5"}) {
        Beams("POST", "CHS42.4*2.6",
              FormatText("81,%s,224 81,%s,1184 1067,%s,881 1067,%s,1841 2052,%s,1538 2052,%s,2498", y, y, y, y, y, y));
        Beams("RAIL", "CHS42.4*2.6", FormatText("81,%s,1184 2052,%s,2498", y, y));
        Beams("KNEE", "CHS33.7*2.6", FormatText("102,%s,738 1046,%s,1367 1088,%s,1395 2031,%s,2024", y, y, y, y));
    }
    Grid("0 2205 2400", "0 400 1000 400", "0 1620");
    for (const char* const name : {"STRINGER", "POST", "RAIL", "KNEE"})
        for (const int id : Named(name)) {
            const double y = models().GetAxisPoints(id)[0].y;
            // Parts on the near side keep their y and those on the far side move by 100; the limit
            // of 900 tells the sides apart before and after the change.
            EXPECT_NEAR(y, y < 900 ? 362.5 : 1437.5, 0.1) << name;
        }
}

TEST_F(SteelStairs, HaveTheRailingOfTheirFloorEndBesideThemInAWiderBay) {
    Grid("0 6000 4000", "0 4000", "0 1800");
    Beams("COLUMN", "HEA160", "0,0,0 0,0,1800 6000,0,0 6000,0,1800 10000,0,0 10000,0,1800");
    Beams("EDGE", "IPE300", "0,0,1650 6000,0,1650 6000,0,1650 10000,0,1650");
    Beams("STRINGER", "UPN200", "2500,-2700,0 2500,0,1700 3500,-2700,0 3500,0,1700");
    for (int i = 1; i < 10; ++i) Steps("PL30*250", FormatText("2540,%d,%d 3460,%d,%d", 270 * i - 2700, 180 * i, 270 * i - 2700, 180 * i));
    // The posts rise above the highest level, so the question about objects outside the work area
    // is answered beforehand.
    Play("answer \"Objects outside work area\" 1");
    for (const int x : {3550, 4675, 5800, 6200, 8000}) Beams("POST", "CHS42.4*3.2", FormatText("%d,0,1800 %d,0,2900", x, x));
    Beams("RAIL", "CHS42.4*3.2", "3550,0,2900 10000,0,2900");
    Grid("0 6400 4000", "0 4000", "0 1800");
    // The stair stood in the middle of its bay and stays there: the bay grows by 400, so both
    // stringers move by 200 and keep their distance of 1000. They run along y, hence each x
    // appears twice.
    EXPECT_EQ(Ends(&Vector_c::x, Named("STRINGER")), (std::vector{2700, 2700, 3700, 3700}));
    EXPECT_EQ(Ends(&Vector_c::x, Named("RAIL")), (std::vector{3750, 10400}));
    // The railing starts 200 further on with the stair, and the posts on both sides of the line at
    // 6000 move by 400 with it. The post between stays halfway: (3750 + 6200) / 2 = 4975.
    EXPECT_EQ(Ends(&Vector_c::x, Named("POST")), (std::vector{3750, 3750, 4975, 4975, 6200, 6200, 6600, 6600, 8400, 8400}));
}

TEST_F(SteelStairs, StayInTheirBayThoughTheRailingBesideThemRunsOnIntoOneThatGetsWider) {
    Grid("0 2400 5500", "0 3000", "0 1800");
    Beams("COLUMN", "HEA160", "0,0,0 0,0,1650 2400,0,0 2400,0,1650 7900,0,0 7900,0,1650");
    Beams("EDGE", "IPE300", "0,0,1650 2400,0,1650 2400,0,1650 7900,0,1650");
    Beams("STRINGER", "UPN200", "4400,-2700,0 4400,0,1700 5400,-2700,0 5400,0,1700");
    for (int i = 1; i < 10; ++i) Steps("PL30*250", FormatText("4440,%d,%d 5360,%d,%d", 270 * i - 2700, 180 * i, 270 * i - 2700, 180 * i));
    Play("answer \"Objects outside work area\" 1");
    for (const int x : {100, 1550, 3000, 4400}) Beams("POST", "SHS50*4", FormatText("%d,0,1800 %d,0,2850", x, x));
    Beams("RAIL", "SHS50*4", "0,0,2875 4400,0,2875");
    Beams("KNEE", "SHS50*4", "100,0,2000 1550,0,2000 1550,0,2000 3000,0,2000 3000,0,2000 4400,0,2000");
    struct Case_s {
        const char* bays;
        int stair;
        std::vector<int> posts;
    };
    // The grids are applied one after another to the same model, so the second case also tests the
    // way back to the first places. In the third the line at 2400 moves to 3300 and takes the
    // stair along by 900, with the posts at 3000 and 4400; the post at 1550 goes to 2000, halfway
    // between 100 and 3900.
    for (const Case_s& one : {Case_s{"-900 3300 5500", 4400, {-800, 1100, 3000, 4400}},  // only the first line moves
                              Case_s{"0 2400 5500", 4400, {100, 1550, 3000, 4400}}, Case_s{"0 3300 5500", 5300, {100, 2000, 3900, 5300}}}) {
        SCOPED_TRACE(one.bays);
        Grid(one.bays, "0 3000", "0 1800");
        EXPECT_EQ(Ends(&Vector_c::x, Named("STRINGER")), (std::vector{one.stair, one.stair, one.stair + 1000, one.stair + 1000}));
        std::vector<int> posts, knees;
        for (size_t i = 0; i < one.posts.size(); ++i) {
            posts.insert(posts.end(), 2, one.posts[i]);
            // A knee rail reaches from the post before to this one, so the first post adds none.
            if (i) knees.insert(knees.end(), {one.posts[i - 1], one.posts[i]});
        }
        EXPECT_EQ(Ends(&Vector_c::x, Named("POST")), posts);
        EXPECT_EQ(Ends(&Vector_c::x, Named("KNEE")), knees);
    }
}

TEST_F(SteelStairs, LeadToGalleriesWhoseRailingsGetLongerWithThem) {
    Grid("0 4445 2400", "0 1700", "0 3000 3000");
    Beams("COLUMN", "HEA160", "4445,0,0 4445,0,2894 6845,0,0 6845,0,2894");
    Beams("SIDE", "IPE200", "4445,0,2894 6845,0,2894");
    Beams("POST", "CHS42.4*2.6", "4645,0,3000 4645,0,4100 5645,0,3000 5645,0,4100 6645,0,3000 6645,0,4100");
    Beams("RAIL", "CHS42.4*2.6", "4645,0,4100 6645,0,4100");
    // Reads the model anew at each call. Posts come first, with foot and head at the same x, then
    // the rail with its two ends.
    const auto places = [] {
        std::vector<int> all;
        for (const char* const name : {"POST", "RAIL"})
            for (const int id : Named(name))
                for (const Vector_c& p : models().GetAxisPoints(id)) all.push_back(int(std::lround(p.x)));
        return all;
    };
    for (const int bay : {2900, 2100}) {
        Grid(FormatText("0 4445 %d", bay), "0 1700", "0 3000 3000");
        // The outer posts keep 200 from the lines and the middle one stays at half the bay. For a
        // bay of 2900 this gives 4645, 5895 and 7145.
        const int from = 4645, to = 4445 + bay - 200, middle = 4445 + bay / 2;
        EXPECT_EQ(places(), (std::vector{from, from, middle, middle, to, to, from, to})) << bay;
    }
}

TEST_F(SteelStairs, GetEvenStepsInAnotherStoreyWithAllTheirFlights) {
    Grid("0 8400 6000", "0 4000", "0 3600");
    Beams("COLUMN", "HEA140", "8400,0,0 8400,0,3594 8400,4000,0 8400,4000,3594");
    Beams("GALLERY", "IPE200", "8400,0,3494 8400,4000,3494 8400,0,3494 14400,0,3494");
    for (const char* y : {"1000", "2000"})
        Beams("STRINGER", "UPE200",
              FormatText("2000,%s,-60 4700,%s,1740 4700,%s,1740 5700,%s,1740 5700,%s,1740 8400,%s,3540", y, y, y, y, y, y));
    for (int i = 1; i < 20; ++i) {  // the tenth is the landing
        // Steps above the landing are moved on by its length of 1000. The tenth place keeps its
        // height in the count, although no step is drawn there.
        const int x = 1875 + 270 * i + (i > 10 ? 1000 : 0), z = 180 * i;
        const std::string corners[] = {FormatText("%d,1500,%d ", x, z - 40), FormatText("%d,1500,%d ", x, z),
                                       FormatText("%d,1500,%d ", x + 250, z), FormatText("%d,1500,%d ", x + 250, z - 40)};
        if (i != 10) Folded("PL5*920", corners[0] + corners[1] + corners[2] + corners[3] + corners[3]);
    }
    Grid("0 8400 6000", "0 4000", "0 3780");
    // The landing lies at half the height and rises by half of the 180, from 1740 to 1830. The
    // head rises by the whole and the feet stay at -60.
    EXPECT_EQ(Heights("STRINGER"), (std::vector{-60, 1830, 1830, 1830, 1830, 3720, -60, 1830, 1830, 1830, 1830, 3720}));
    const Ids_t steps = Named("STEP");
    ASSERT_EQ(steps.size(), 18u);
    for (size_t i = 0; i < steps.size(); ++i)
        EXPECT_NEAR(Db().Get<db_part_s>(steps[i])->contour[1].p.z, 189 * double(i < 9 ? i + 1 : i + 2), 1) << i;
}

TEST_F(SteelStairs, ShareAnotherStoreyOutBetweenAllFlightsAlsoBeforeTheirStepsAreDrawn) {
    Grid("0 5000 5000", "0 5000", "0 3600 3600");
    Beams("PIER", "SHS400*10", "2500,2500,0 2500,2500,7200");
    Beams("CONSOLE", "HEA120",
          "2900,2100,900 3900,1100,900 2900,3900,1800 3900,3900,1800 2100,2900,2700 1100,3900,2700 2100,1100,3600 1100,1100,3600");
    Beams("STRINGER", "UPE180",
          "1100,1100,0 3900,1100,900 3900,1100,900 3900,3900,1800 3900,3900,1800 1100,3900,2700 1100,3900,2700 1100,1100,3600 "
          "1100,1100,3600 3900,1100,4500 3900,1100,4500 3900,3900,5400 3900,3900,5400 1100,3900,6300 1100,3900,6300 1100,1100,7200");
    Beams("NEWEL", "SHS50*4", "3900,1100,900 3900,1100,2000 3900,3900,1800 3900,3900,2900 1100,3900,2700 1100,3900,3800");
    for (const char* corners :
         {"7000,1000,0 9700,1000,1800 9700,2100,1800 7000,2100,0", "9700,1000,1800 9900,1000,1800 9900,3300,1800 9700,3300,1800",
          "9700,2200,1800 7000,2200,3600 7000,3300,3600 9700,3300,1800"}) {
        Play("action CreateConcreteSlab");
        // The text up to the first blank is the first corner, added again to close the contour.
        Type(corners + (" " + std::string(corners).substr(0, std::string(corners).find(' '))));
    }
    const Ids_t slabs = Db().Ids(DB_PART);
    Grid("0 5000 5000", "0 5000", "0 4000 3600");
    // The lower storey grows by 400, shared by its four flights: 900 each becomes 1000. The upper
    // storey keeps its height, so its flights keep their 900 and just move up.
    EXPECT_EQ(Heights("STRINGER"),
              (std::vector{0, 1000, 1000, 2000, 2000, 3000, 3000, 4000, 4000, 4900, 4900, 5800, 5800, 6700, 6700, 7600}));
    EXPECT_EQ(Heights("CONSOLE"), (std::vector{1000, 1000, 2000, 2000, 3000, 3000, 4000, 4000}));
    EXPECT_EQ(Heights("NEWEL"), (std::vector{1000, 2100, 2000, 3100, 3000, 4100}));
    std::vector<int> corners;
    // The slabs were drawn last and so have the last three ids. Their contours hold four corners
    // each, without the one typed to close them.
    for (size_t i = slabs.size() - 3; i < slabs.size(); ++i)
        for (const auto& corner : Db().Get<db_part_s>(slabs[i])->contour) corners.push_back(int(std::lround(corner.p.z)));
    EXPECT_EQ(corners, (std::vector{0, 2000, 2000, 0, 2000, 2000, 2000, 2000, 2000, 4000, 4000, 2000}));
}

TEST_F(SteelStairs, KeepALevelLandingWithItsRailsAboveItInAnotherStorey) {
    Grid("0 6000", "0 4000", "0 3600");
    std::string steps;
    // The flight turns back after the landing: x grows up to the tenth step and then falls, and
    // the second flight lies 1150 further along y.
    for (int step = 1; step < 20; ++step)  // the tenth is the edge of the landing
        for (const int side : {0, 1000})
            steps += FormatText("%d,%d,%d ", step > 10 ? 6265 - 270 * step : 865 + 270 * step, side + (step > 10 ? 1150 : 0), 180 * step);
    Steps("PL40*270", steps);
    Beams("LANDING", "UPN160",
          "3430,0,1714 3430,2150,1714 4530,0,1714 4530,2150,1714 3430,0,1714 4530,0,1714 3430,2150,1714 4530,2150,1714");
    Beams("POST", "SHS40*4", "1135,1000,60 1135,1000,1080 3295,1000,1500 3295,1000,2520 4530,1000,1800 4530,1000,2610");
    Beams("RAIL", "SHS40*4", "1135,1000,1080 3430,1000,2610 3430,1000,2610 4530,1000,2610");
    Grid("0 6000", "0 4000", "0 3780");
    EXPECT_EQ(Heights("LANDING"), std::vector<int>(8, 1804));
    for (int step = 1; step < 20; ++step) EXPECT_EQ(Heights("STEP")[size_t(2 * step - 1)], 189 * step);
    const std::vector<Vector_c> rail = models().GetAxisPoints(Named("RAIL")[0]), level = models().GetAxisPoints(Named("RAIL")[1]);
    // Twenty risers go from 180 to 189, so the slope must go from 2/3 to 0.7. Between the heights
    // of 1089 and 2700 that takes a run of about 2301 instead of 2295, so the rail cannot keep
    // both its ends at their old x; it must still meet the level rail.
    EXPECT_NEAR((rail[1].z - rail[0].z) / (rail[1].x - rail[0].x), 189. / 270, 1e-5) << "it stays on its posts";
    EXPECT_LT(geometry::Distance(rail[1], level[0]), 0.1);
    EXPECT_EQ(Heights("RAIL"), (std::vector{1089, 2700, 2700, 2700}));
}

TEST_F(SteelStairs, TakeTheWholeFrameOfTheirLandingAlongInAHigherStorey) {
    Grid("0 6000", "0 9000", "0 7000");
    Beams("COLUMN", "HEA140", "0,0,0 0,0,7000 7200,0,0 7200,0,7000 0,2300,0 0,2300,7000 7200,2300,0 7200,2300,7000");
    Beams("LANDING", "IPE180",
          "0,0,3410 7200,0,3410 0,2300,3410 7200,2300,3410 0,0,3410 0,2300,3410 7200,0,3410 7200,2300,3410 6100,0,3410 6100,2300,3410");
    Beams("STRINGER", "UPN200",
          "1100,200,0 6100,200,3500 6100,1050,3500 1100,1050,0 1100,1250,7000 6100,1250,3500 6100,2100,3500 1100,2100,7000");
    std::string steps;
    for (int step = 1; step < 20; ++step)
        steps += FormatText("%d,171,%d %d,1079,%d %d,1221,%d %d,2129,%d ", 1220 + 250 * step, 175 * step - 40, 1220 + 250 * step,
                            175 * step - 40, 5980 - 250 * step, 3460 + 175 * step, 5980 - 250 * step, 3460 + 175 * step);
    Steps("PL240*6", steps);
    Grid("0 6000", "0 9000", "0 7400");
    // All five beams must rise by 200, half of what the storey gains, including those that no
    // stringer touches.
    EXPECT_EQ(Heights("LANDING"), std::vector<int>(10, 3610));
}

TEST_F(SteelStairs, AreNamedWhereOnlyOneOfTheirFlightsGetsHigherRisers) {
    // In the first case the landing is tied to a level that stays, so just the upper flight would
    // get risers of 200 beside the 180 below. In the second the gain is shared by twenty risers of
    // 190, and nothing has to be told.
    for (const auto& [levels, higher, areNamed] : {std::tuple("0 1800 1800", "0 1800 2000", true), {"0 3600", "0 3800", false}}) {
        SCOPED_TRACE(levels);
        system.NewModel(areNamed ? "landing at a level" : "landing between levels");
        Grid("0 6000", "0 4000", levels);
        std::string steps;
        for (int step = 1; step < 20; ++step)
            for (const int side : {0, 1000})
                if (step != 10)
                    steps += FormatText("%d,%d,%d ", step > 10 ? 6265 - 270 * step : 865 + 270 * step, side + (step > 10 ? 1150 : 0),
                                        180 * step);
        Steps("PL40*270", steps);
        // The dialog is filled without Grid, because the push that changes the grid must go
        // through vgRunScriptLine to catch what is told.
        Play(FormatText("action SelectAll\naction CreateGrid\nset dia_grid_dialog dia_grid_zcoord \"%s\"\nanswer \"New coordinates\" 1",
                        higher));
        // The callback captures nothing and can reach this string because it is static. It
        // therefore keeps its text from one case to the next and has to be cleared.
        static std::string told;
        told.clear();
        EXPECT_TRUE(vgRunScriptLine("push dia_grid_dialog grid_modify", [](const char* text) { told += text; }));
        EXPECT_EQ(told.find("no longer all as high") != told.npos, areNamed) << told;
    }
}

TEST_F(SteelStairs, GetEvenStepsFromLandingToGalleryInAnotherStoreyAndBay) {
    Grid("0 2475 1200 2790 3000", "0 1700", "0 1800 1800");
    Beams("COLUMN", "HEA160", "2475,0,0 2475,0,1794 3675,0,0 3675,0,1794 6465,0,0 6465,0,3594");
    Beams("EDGE", "UPN260", "2475,0,1664 2475,1700,1664 3675,0,1664 3675,1700,1664 6465,0,3464 6465,1700,3464 9465,0,3464 9465,1700,3464");
    Beams("JOIST", "IPE160", "2475,850,1714 3675,850,1714 6465,850,3514 9465,850,3514");
    for (const int y : {400, 1300}) {
        Beams("STRINGER", "UPN200", FormatText("-75,%d,0 2430,%d,1670 3720,%d,1670 6420,%d,3470", y, y, y, y));
        Beams("POST", "CHS42.4*2.6", FormatText("1575,%d,1220 1575,%d,2180", y, y));
    }
    for (int i = 1; i < 20; ++i) {  // those at the beams are shorter
        // The tenth step starts 8 later, and the ninth and nineteenth end at 262 instead of 285,
        // to stay clear of the beams at the landing and the gallery.
        const int x = i < 10 ? 270 * (i - 1) : 3720 + 270 * (i - 10), z = 180 * i, from = i == 10 ? x + 8 : x,
                  to = x + (i % 10 == 9 ? 262 : 285);
        Folded("PL5*890",
               FormatText("%d,850,%d %d,850,%d %d,850,%d %d,850,%d %d,850,%d", from, z - 45, from, z, to, z, to, z - 25, to, z - 25));
    }
    const auto gaps = [](double Vector_c::*along) {  // the least and the greatest between the steps of each flight
        std::vector<double> places;
        for (const int id : Named("STEP")) places.push_back(Db().Get<db_part_s>(id)->contour[1].p.*along);
        std::set<long> found;
        for (size_t i = 1; i < places.size(); ++i)
            if (i != 9) found.insert(std::lround((places[i] - places[i - 1]) / 10));
        return found;
    };
    Grid("0 2475 1200 2790 3000", "0 1700", "0 1800 2000");
    EXPECT_EQ(gaps(&Vector_c::z), (std::set<long>{18, 20}));
    // The level at 1800 has not moved, so the step and the stringers that start there must stay,
    // and the upper flight alone takes the gain of 200.
    EXPECT_NEAR(Db().Get<db_part_s>(Named("STEP")[9])->contour[1].p.z, 1800, 1);
    EXPECT_EQ(Heights("STRINGER")[2], 1670);
    Grid("0 2775 1200 3090 3000", "0 1700", "0 1800 2000");
    // Both flights get 300 longer and their steps come to about 300. The 29 is the first gap of
    // the upper flight, which is some 8 shorter because its step starts later.
    EXPECT_EQ(gaps(&Vector_c::x), (std::set<long>{29, 30}));
    // A post moves by its share of the flight: it stands 1650 from the foot at -75, the flight was
    // 2505 long, so it gets 300 * 1650 / 2505, nearly 198.
    for (const int id : Named("POST")) EXPECT_NEAR(models().GetAxisPoints(id)[0].x, 1575 + 300 * 1650. / 2505, 1);
}

TEST_F(SteelStairs, StayWhereTheyAreOnTheEdgeOfADeeperGalleryWithThePostsAtTheirHead) {
    Grid("0 8400 6000", "0 4000", "0 3600 2400");
    Beams("COLUMN", "HEA140", "8400,0,0 8400,0,3500 8400,4000,0 8400,4000,3500");
    Beams("GALLERY", "IPE200", "8400,0,3500 8400,4000,3500");
    for (const char* y : {"1000", "2000"}) {
        Beams("STRINGER", "UPE200", FormatText("3000,%s,-60 8400,%s,3540", y, y));
        Beams("POST", "CHS42.4*3.2", FormatText("3500,%s,300 3500,%s,1300 8400,%s,3600 8400,%s,4700", y, y, y, y));
        Beams("RAIL", "CHS42.4*3.2", FormatText("3500,%s,1300 8400,%s,4700", y, y));
    }
    Beams("POST", "CHS42.4*3.2", "8400,3000,3600 8400,3000,4700");
    for (int i = 1; i < 20; ++i) Steps("PL5*250", FormatText("%d,1040,%d %d,1960,%d", 3000 + 270 * i, 180 * i, 3000 + 270 * i, 180 * i));
    Grid("0 8400 6000", "0 5000", "0 3600 2400");
    for (const char* const name : {"STRINGER", "RAIL"}) {
        const Ids_t pair = Named(name);
        // The bay grows from 4000 to 5000 along y. Stretching in proportion would put the stair at
        // 1250 and 2500; it has to stay at 1000 and 2000, with its rails.
        EXPECT_NEAR(models().GetAxisPoints(pair[0])[0].y, 1000, 1) << name;
        EXPECT_NEAR(models().GetAxisPoints(pair[1])[1].y, 2000, 1) << name;
    }
}

TEST_F(SteelStairs, StayInOnePieceInTheMiddleOfAWiderShaft) {
    Grid("0 4600", "0 2600", "0 3000");
    Beams("BEAM", "UPN240", "4600,0,1400 4600,2600,1400");
    for (const char* y : {"170", "1170"})
        Beams("STRINGER", "UPN200", FormatText("1200,%s,-105 3400,%s,1395 3400,%s,1395 4600,%s,1395", y, y, y, y));
    for (const char* y : {"1430", "2430"})
        Beams("STRINGER", "UPN200", FormatText("4600,%s,1395 3400,%s,1395 3400,%s,1395 1200,%s,2895", y, y, y, y));
    // One pass draws a step in each flight: the first climbs with x at y 670, the second runs back
    // at y 1930 from 1500 upwards.
    for (int i = 1; i < 9; ++i)
        for (const auto& [x, y, z] : {std::tuple(1200 + 275 * (i - 1), 670, 167 * i), {3130 - 275 * (i - 1), 1930, 1500 + 167 * i}})
            Folded("PL5*998", FormatText("%d,%d,%d %d,%d,%d %d,%d,%d %d,%d,%d %d,%d,%d", x, y, z - 40, x, y, z, x + 270, y, z, x + 270, y,
                                         z - 40, x + 270, y, z - 40));
    Grid("0 4600", "0 3000", "0 3000");
    std::set<long> stringers, steps;
    for (const int id : Named("STRINGER")) stringers.insert(std::lround(models().GetAxisPoints(id)[0].y));
    for (const int id : Named("STEP")) steps.insert(std::lround(Db().Get<db_part_s>(id)->contour[0].p.y));
    // The shaft gets 400 wider and the stair stays in its middle, so both flights move by 200 as
    // one piece, and neither their widths nor the gap between them change.
    EXPECT_EQ(stringers, (std::set<long>{370, 1370, 1630, 2630}));
    EXPECT_EQ(steps, (std::set<long>{870, 2130}));
}

TEST_F(SteelStairs, GetEvenStepsAlsoOverAPlinth) {
    Grid("0 8000", "0 4000", "0 3600");
    Beams("HEADER", "IPE200", "7400,0,3500 7400,4000,3500");
    Play(
        "action PadFootingProperties\nset diaConcretePadFooting profile 1000*300\nset diaConcretePadFooting top 180\n"
        "set diaConcretePadFooting bottom 0\npush diaConcretePadFooting ok\naction CreatePadFooting\nkeyin 2270,1500\naction Interrupt");
    // The plinth, 180 high at x 2270, takes the place of the first step, and the tenth is left to
    // the landing. Both still count as risers.
    for (int i = 2; i < 20; ++i)
        if (i != 10) Steps("PL5*250", FormatText("%d,1040,%d %d,1960,%d", 2000 + 270 * i, 180 * i, 2000 + 270 * i, 180 * i));
    Grid("0 8000", "0 4000", "0 3800");
    const std::vector<int> heights = Heights("STEP");
    // Two heights belong to a step, so i / 2 is its index. The first eight are risers 2 to 9, and
    // from i = 16 on the gap at the landing adds one more: 8 + 3 = 11, at 2090.
    for (size_t i = 0; i < heights.size(); i += 2) EXPECT_NEAR(heights[i], 190 * (i / 2 + (i < 16 ? 2 : 3)), 1) << i;
    geometry::Extrema_c plinth;
    const Ids_t parts = Db().Ids(DB_PART);
    EXPECT_TRUE(models().GetExtrema(*std::ranges::find_if(parts, [](int id) { return models().IsConcrete(id); }), 0, plinth));
    // The top of the plinth is one riser high and goes from 180 to 190 like the steps above it.
    EXPECT_NEAR(plinth.max.z, 190, 1);
}

TEST_F(SteelStairs, GetEvenStepsAlsoWhereTheLastOnesAreMissingYet) {
    // The storey of 2880 has sixteen risers of 180. With 14 or 11 steps drawn the rest must still
    // be counted: sixteen times 190 fill the new 3040, whereas a division by the steps drawn would
    // give other heights.
    for (const int drawn : {14, 11}) {
        system.NewModel(std::to_string(drawn));
        LieInTheMiddle();
        Grid("0 8000", "0 4000", "0 2880");
        Beams("HEADER", "IPE240", "6320,0,2760 6320,4000,2760");
        Beams("STRINGER", "UPN200", "2000,1000,60 6320,1000,2760 2000,2000,60 6320,2000,2760");
        for (int i = 1; i <= drawn; ++i)
            Steps("PL8*240", FormatText("%d,1000,%d %d,2000,%d", 2000 + 270 * i, 180 * i, 2000 + 270 * i, 180 * i));
        Grid("0 8000", "0 4000", "0 3040");
        const std::vector<int> heights = Heights("STEP");
        for (size_t i = 0; i < heights.size(); ++i) EXPECT_NEAR(heights[i], 190 * (i / 2 + 1), 1) << i;
        EXPECT_NEAR(Heights("STRINGER")[1], 2920, 4);
    }
}

TEST_F(SteelStairs, MeetTheLevelEndsOfTheirStringersAlsoInAnotherStorey) {
    Grid("0 8000", "0 3000", "0 4000");
    Beams("STRINGER", "UPE200", "0,1000,-100 500,1000,-100 500,1000,-100 7700,1000,3900 7700,1000,3900 8000,1000,3900");
    for (int i = 1; i < 24; ++i) {
        // There are 24 risers of 500 / 3 in the 4000; the 3.0 keeps the division from being cut to
        // a whole number.
        const double x = 635 + 300 * i, z = 8 + i * 500 / 3.0;
        Steps("PL6*270", FormatText("%g,1040,%g %g,1880,%g", x, z, x, z));
    }
    Grid("0 8000", "0 3000", "0 4250");
    const std::vector<int> ends = Ends(&Vector_c::x, Named("STRINGER"));
    EXPECT_EQ(ends[1], ends[2]);
    EXPECT_EQ(ends[3], ends[4]);
    // Steps keep their going of 300, so the sloping piece must keep its run of 24 * 300 = 7200.
    // The level pieces have to end where it begins and ends, or a gap would open at the bends.
    EXPECT_EQ(ends[3] - ends[2], 7200) << "it stays parallel to its steps";
    EXPECT_EQ(Heights("STRINGER"), (std::vector{-100, -100, -100, 4150, 4150, 4150}));
}

TEST_F(SteelStairs, KeepLevelTreadsThatAreWeldedToTheirStringersInAnotherStorey) {
    Grid("0 8000", "0 4000", "0 1750");
    Beams("STRINGER", "UPE200", "3800,1000,1635 1000,1000,60");
    Play(
        "action ContourPlateProperties\nset contour_plate_dialog name TREAD\nset contour_plate_dialog profile PL8\n"
        "push contour_plate_dialog ok\naction CreateContourPlate");
    for (int i = 1; i < 10; ++i) {
        const int from = 720 + 280 * i, to = from + 280, z = 175 * i;
        Type(FormatText("%d,1000,%d %d,1000,%d %d,2000,%d %d,2000,%d %d,1000,%d", from, z, to, z, to, z, from, z, from, z));
        // The command for the first plate is given before the loop. After the ninth none is
        // started, so no command is left waiting for corners.
        if (i < 9) Play("action CreateContourPlate");
    }
    const Ids_t treads = Named("TREAD"), stringers = Named("STRINGER");
    ASSERT_EQ(treads.size(), 9u);
    for (const int tread : treads) Play(FormatText("run acmd_create_welding \"\" obj#%d obj#%d", stringers[0], tread));
    ASSERT_EQ(Db().Ids(DB_WELDING).size(), 9u);
    // Higher, lower and back to the first height, on one model. Ten risers share the storey, so
    // they become 190, 165 and 175, and testing each corner shows that the treads stay level.
    for (const int storey : {1900, 1650, 1750}) {
        Grid("0 8000", "0 4000", "0 " + std::to_string(storey));
        for (size_t i = 0; i < treads.size(); ++i)
            for (const db_corner_s& corner : Db().Get<db_part_s>(treads[i])->contour)
                EXPECT_NEAR(corner.p.z, storey / 10. * double(i + 1), 0.1) << storey;
        EXPECT_EQ(Ends(&Vector_c::x, stringers), (std::vector{3800, 1000})) << storey;
    }
}

TEST_F(SteelStairs, LeaveTheEndOfACatwalkOnItsLineInAnotherStorey) {
    Grid("0 7200 4800", "0 3000", "0 4000");
    Beams("STRINGER", "UPE240", "0,1000,0 7200,1000,4000");
    Beams("CATWALK", "UPE200", "7200,1000,4000 12000,1000,4000");
    for (int i = 1; i < 24; ++i)
        Steps("PL6*270", FormatText("%d,1040,%g %d,1880,%g", 100 + 300 * i, i * 500 / 3.0, 100 + 300 * i, i * 500 / 3.0));
    Grid("0 7200 4800", "0 3000", "0 4300");
    // Stringer and catwalk meet on the line at 7200. Both must keep that point when the slope
    // changes, or they would come apart.
    EXPECT_EQ(Ends(&Vector_c::x, Named("STRINGER")), (std::vector{0, 7200}));
    EXPECT_EQ(Ends(&Vector_c::x, Named("CATWALK")), (std::vector{7200, 12000}));
}

TEST_F(SteelStairs, GoOnStandingOnTheSlabInAnotherStorey) {
    Grid("0 8000", "0 4000", "0 3240");
    Beams("HEADER", "IPE300", "6700,0,3090 6700,4000,3090");
    for (const char* y : {"1000", "2000"}) Beams("STRINGER", "UPN300", FormatText("2380,%s,130 6700,%s,3000", y, y));
    for (int i = 1; i < 18; ++i) Steps("PL5*250", FormatText("%d,1040,%d %d,1960,%d", 2000 + 270 * i, 180 * i, 2000 + 270 * i, 180 * i));
    // The axis alone would not tell whether the stringer stands on the slab: its square end tilts
    // with the slope and its lowest corner moves. So the box of the solid is measured, against the
    // value before the first change.
    const auto lowest = [] {  // of the corners of its end, which is sawn square
        geometry::Extrema_c box;
        EXPECT_TRUE(models().GetExtrema(Named("STRINGER").at(0), 0, box));
        return box.min.z;
    };
    const double before = lowest();
    for (const std::string storey : {"3420", "3060"}) {
        Grid("0 8000", "0 4000", "0 " + storey);
        EXPECT_NEAR(lowest(), before, 0.2) << storey;
    }
}

TEST_F(SteelStairs, WeldedInOnePieceGoWithTheirFloorWhetherTheStoreyGetsHigherOrLower) {
    for (const int storey : {3800, 3450}) {
        system.NewModel(std::to_string(storey));
        LieInTheMiddle();
        Grid("0 5400", "0 2600", "0 3600");
        Beams("BEAM", "IPE200", "5400,0,3494 5400,2600,3494");
        for (const char* y : {"1400", "2450"})
            Beams("STRINGER", "UPN200", FormatText("1200,%s,1694 4200,%s,3494 4200,%s,3494 5400,%s,3494", y, y, y, y));
        for (int i = 1; i < 10; ++i)
            Steps("PL6*280", FormatText("%d,1438,%d %d,2412,%d", 1350 + 300 * i, 1800 + 180 * i, 1350 + 300 * i, 1800 + 180 * i));
        // The welds must exist before the grid changes, as the test is about a stair that moves as
        // one welded piece.
        Connect();
        Grid("0 5400", "0 2600", "0 " + std::to_string(storey));
        const std::vector<int> heights = Heights("STRINGER");
        // Indices 0 and 4 are the feet and are left out. The others lie at the floor and keep
        // their 106 below it: 3694 for the higher storey, 3344 for the lower.
        for (const size_t end : {1, 2, 3, 5, 6, 7}) EXPECT_EQ(heights[end], storey - 106) << storey;
    }
}

TEST_F(SteelStairs, OfATowerStayInOnePieceInAnotherStoreyAndBay) {
    Grid("0 5400", "0 2600", "0 3600");
    Beams("BEAM", "IPE200", "0,0,1694 0,2600,1694 5400,0,3494 5400,2600,3494");
    for (const char* y : {"150", "1200"})
        Beams("STRINGER", "UPN200", FormatText("3880,%s,86 1200,%s,1694 1200,%s,1694 0,%s,1694", y, y, y, y));
    for (const char* y : {"1400", "2450"})
        Beams("STRINGER", "UPN200",
              FormatText("0,%s,1694 1200,%s,1694 1200,%s,1694 4200,%s,3494 4200,%s,3494 5400,%s,3494", y, y, y, y, y, y));
    for (int i = 1; i < 10; ++i) {
        Steps("PL6*280", FormatText("%d,188,%d %d,1162,%d", 4050 - 300 * i, 180 * i, 4050 - 300 * i, 180 * i));
        Steps("PL6*280", FormatText("%d,1438,%d %d,2412,%d", 1350 + 300 * i, 1800 + 180 * i, 1350 + 300 * i, 1800 + 180 * i));
    }
    Beams("POST", "CHS42.4*3.2", "3600,1200,371 3600,1200,1321 1500,1200,1631 1500,1200,2581");
    Beams("RAIL", "CHS42.4*3.2", "3700,1200,1261 1200,1200,2761 1200,1200,2761 600,1200,2761");
    Grid("0 5400", "0 2600", "0 3780");
    const std::vector<int> rails = Heights("RAIL");
    // The first number is the low end of the sloping rail. The other three lie above the landing
    // and rise with it by half of 180, from 2761 to 2851.
    EXPECT_EQ(std::vector(rails.begin() + 1, rails.end()), std::vector(3, 2851));
    const auto places = [] {
        std::vector<int> all;
        for (const char* const name : {"STEP", "POST", "RAIL", "STRINGER"})
            for (const int id : Named(name))
                for (const Vector_c& p : models().GetAxisPoints(id)) all.push_back(int(std::lround(p.x)));
        return all;
    };
    std::vector<int> expected = places();
    // The expected places are those after the change of storey, with the ends on the line at 5400
    // moved to 5700. So the heads of the stringers follow the wider bay while steps, posts and
    // rails stay.
    std::ranges::replace(expected, 5400, 5700);
    Grid("0 5700", "0 2600", "0 3780");
    EXPECT_EQ(places(), expected);
}

TEST_F(SteelStairs, OrRampsKeepTheirRailsAboveThemInAnotherStoreyAndTheirSplicesBackInTheOldOne) {
    Grid("0 21000 3000", "0 2000", "0 1500");
    Beams("COLUMN", "HEA160", "21000,0,0 21000,0,1500 21000,2000,0 21000,2000,1500 24000,0,0 24000,0,1500");
    Beams("EDGE", "IPE300", "21000,0,1350 21000,2000,1350 21000,0,1350 24000,0,1350");
    Beams("RAMP", "UPN260", "21000,1000,1370 12000,1000,750 12000,1000,750 10500,1000,750 10500,1000,750 1500,1000,130");
    Play("action FitWorkArea");
    // Foot of each post as x and z; two stand on the upper ramp, two on the level piece or beside
    // it, and one far down.
    const std::vector<std::pair<int, int>> feet{{20400, 1459}, {15600, 1128}, {11400, 880}, {9900, 839}, {2700, 343}};
    for (const auto& [x, z] : feet) Beams("POST", "SHS50*4", FormatText("%d,1000,%d %d,1000,%d", x, z, x, z + 950));
    Play("action FitWorkArea");
    Beams("RAIL", "SHS50*4", "21000,1000,2475 12000,1000,1855 12000,1000,1855 10500,1000,1855 10500,1000,1855 1500,1000,1235");
    Connect();
    const std::vector<int> splices = Ends(&Vector_c::x, Named("SPLICE PLATE"));
    // The last check compares these places with later ones and would pass on two empty lists.
    ASSERT_FALSE(splices.empty());
    Grid("0 21000 3000", "0 2000", "0 1860");
    EXPECT_EQ(Heights("RAMP"), (std::vector{1730, 750, 750, 750, 750, 130}));
    EXPECT_EQ(Heights("RAIL"), (std::vector{2835, 1855, 1855, 1855, 1855, 1235}));
    // The upper ramp takes the whole gain of 360, and a post on it rises by its share: at 20400 it
    // is 8400 of 9000 from the bend, so 1459 + 336 = 1795. From 11400 down nothing changes.
    EXPECT_EQ(Heights("POST"), (std::vector{1795, 2745, 1272, 2222, 880, 1830, 839, 1789, 343, 1293}));
    Grid("0 21000 3000", "0 2000", "0 1500");
    EXPECT_EQ(Heights("RAIL"), (std::vector{2475, 1855, 1855, 1855, 1855, 1235}));
    EXPECT_EQ(Ends(&Vector_c::x, Named("SPLICE PLATE")), splices);
}

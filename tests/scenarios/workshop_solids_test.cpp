// What a workshop gets from parts of the model: weights, saddles, flat lengths.

#include <gtest/gtest.h>

#include <numbers>
#include <sstream>

#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "corpa/model/model.h"
#include "corpa/store/store.h"
#include "geometry/vector_math.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "voluma/query_interface.h"

namespace {

constexpr double pi = std::numbers::pi;

// GoogleTest makes a new fixture for each test, so tests share no parts through the model. Members
// are built in the order they are declared: system must stay above m, so that it exists before
// Model_i::Get() is called. NewModel() runs after both.
class WorkshopSolids : public testing::Test {
protected:
    WorkshopSolids() { system.NewModel(); }

    // With a radius above zero, each point gets a contour entry of type 2 with that radius, the
    // end points included. Two points make a straight bar with no corner, so its contour is
    // emptied again.
    int Part(const std::string& profile, const std::vector<Vector_c>& points, double radius = 0) {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        for (const Vector_c& p : points) part.contour.push_back({p, radius > 0 ? 2 : 0, 0, radius});
        if (points.size() == 2) part.contour.clear();
        return m->CreatePolybeam(part, points);
    }
    // Reads only properties held as double: std::get throws on a value of another type, and that
    // ends the test.
    double Value(int id, const char* name) {
        model::store::Value_t value;
        EXPECT_TRUE(m->GetReportValue(id, name, value));
        return std::get<double>(value);
    }
    static solids::Solid_t Fine(int id) { return solids::GetQueryInterface()->sol_create(id, -1); }

    System system;
    model::Model_i* const m = model::Model_i::Get();
};

}  // namespace

TEST_F(WorkshopSolids, RoundSectionsWeighWhatTheFormulaSays) {
    // The area is in mm² and the bar is 1000 mm long, so area * 7850e-6 is its weight in kg at
    // 7850 kg/m³: 314.16 mm² gives 2.466 kg. For the tube, 45.1 is the mean diameter, 48.3 - 3.2.
    // The area also serves as the z of the bar, which keeps the two apart.
    for (const auto& [profile, area] : {std::pair("D20", pi * 100), {"CHS48.3*3.2", pi * 45.1 * 3.2}})
        EXPECT_NEAR(Value(Part(profile, {{0, 0, area}, {1000, 0, area}}), "WEIGHT_NET") / (area * 7850e-6), 1, 0.007) << profile;
}

TEST_F(WorkshopSolids, WithoutAWidthThereAreOnlyContourPlates) {  // a beam PL10 would have no body, and weigh nothing
    for (const auto& [action, dialog, takesThickness] : {std::tuple("PartProperties", "part_attrib", false),
                                                         {"FoldedPlateProperties", "folded_plate_dialog", false},
                                                         {"ContourPlateProperties", "contour_plate_dialog", true}}) {
        const std::string set = std::string("set ") + dialog + " profile PL10";
        EXPECT_TRUE(vgRunScriptLine((std::string("action ") + action).c_str(), nullptr));
        // The script call returns nonzero on success. A bare PL10 has to be refused by the first
        // two dialogs and taken by the third.
        EXPECT_EQ(vgRunScriptLine(set.c_str(), nullptr) != 0, takesThickness) << dialog;
        // The same line with *200 added sets PL10*200, which has a width and is taken in all three
        // dialogs.
        EXPECT_TRUE(vgRunScriptLine((set + "*200").c_str(), nullptr)) << dialog;
    }
}

TEST_F(WorkshopSolids, TheGrossWeightIsThatOfTheBarWhichFittingsAskFor) {
    const int part = Part("PL10*100", {{0, 0, 0}, {1000, 0, 0}});
    // The mitre holds the z direction and (1, 1, 0), so it is the plane x = 1100 + y, at 45
    // degrees. The square one is x = -50. Both lie beyond the ends of the bar, so the fittings
    // lengthen it.
    const Vector_c mitre[3] = {{1100, 0, 0}, {1100, 0, 100}, {1200, 100, 0}}, square[3] = {{-50, 0, 0}, {-50, 100, 0}, {-50, 0, 100}};
    ASSERT_TRUE(m->CreateFitting(part, mitre) && m->CreateFitting(part, square));
    const double length = Value(part, "LENGTH_GROSS"), perMetre = 10 * 100 * 7850e-6;
    EXPECT_GT(length, 1150);
    EXPECT_NEAR(Value(part, "WEIGHT_GROSS"), perMetre * length / 1000, 1e-3);
    // Two end faces of 10 by 100, and the perimeter of 2 * (10 + 100) along the gross length.
    EXPECT_NEAR(Value(part, "AREA_GROSS"), 2 * 10 * 100 + 2 * 110 * length, 1);
    // The mitre takes from one side of the axis what it leaves on the other, so the net volume is
    // that of a bar from -50 to 1100: 1.15 m at 7.85 kg/m, or 9.03 kg. The gross bar has to reach
    // the farthest tip of the mitre and is longer.
    EXPECT_NEAR(Value(part, "WEIGHT_NET"), perMetre * 1.15, 1e-3);
}

TEST_F(WorkshopSolids, ASaddleLiesOnTheTubeThatCutsIt) {
    const int branch = Part("CHS114.3*5", {{0, 0, 0}, {0, 1000, 0}});
    // The cutter is a full round bar along x with the outside diameter of the branch, so the cut
    // end has to follow a cylinder of radius 57.15 about the x axis.
    ASSERT_TRUE(m->CutPartWithPart(branch, Part("D114.3", {{-500, 0, 0}, {500, 0, 0}})));
    const solids::Solid_t solid = Fine(branch);
    ASSERT_TRUE(solid && solids::IsClosed(*solid));
    // Only the cut end near y = 0 is measured. The other end, at y = 1000, stays square.
    for (const Vector_c& p : solid->vertices)
        if (p.y < 500) {
            ASSERT_NEAR(std::hypot(p.y, p.z), 57.15, 0.1);
        }
}

TEST_F(WorkshopSolids, PostsAndBracesAreFittedToARoundRail) {
    constexpr double height = 1100;
    const std::vector<Vector_c> straight{{0, 0, height}, {1000, 0, height}}, bent{{0, 0, height}, {1000, 0, height}, {1000, 1000, height}};
    // The radius is half the outside diameter of the rail, as 42.4 / 2 = 21.2. A foot at x = 1500
    // makes a sloping brace, since the upper end is at x = 500 in each case. On the bent rail that
    // point lies on the first leg, so the same check about the x direction holds.
    const struct {
        const char* profile;
        Vector_c foot;
        const char* railProfile;
        double radius;
        std::vector<Vector_c> rail;
        bool isFlat = false;
    } cases[] = {
        {"CHS42.4*2.6", {500, 0, 0}, "CHS42.4*2.6", 21.2, straight},  {"CHS33.7*2.6", {1500, 0, 0}, "CHS42.4*2.6", 21.2, straight},
        {"CHS42.4*2.6", {500, 0, 0}, "CHS42.4*2.6", 21.2, bent},      {"SHS40*3.2", {500, 0, 0}, "CHS42.4*2.6", 21.2, straight},
        {"HEA100", {500, 0, 0}, "CHS139.7*5", 69.85, straight},       {"CHS33.7*2.6", {500, 0, 0}, "CHS33.7*2.6", 16.85, straight},
        {"HEA100", {500, 0, 0}, "CHS42.4*2.6", 21.2, straight, true},  // it is wider
    };
    for (const auto& [profile, foot, railProfile, radius, rail, isFlat] : cases) {
        const std::string ids = std::to_string(Part(profile, {foot, {500, 0, height}})) + " " + std::to_string(Part(railProfile, rail));
        m->CommitChanges();
        ASSERT_TRUE(vgRunScriptLine(("objects " + ids).c_str(), nullptr) && vgRunScriptLine("action FitSelectedParts", nullptr));
        EXPECT_TRUE(vgRunScriptLine("action SelectAll", nullptr) && vgRunScriptLine("action ClashCheckManager", nullptr)) << profile;
        // The post comes first in ids, and std::stoi stops at the space after it, so this is the
        // solid of the post.
        const solids::Solid_t solid = Fine(std::stoi(ids));
        ASSERT_TRUE(solid && solids::IsClosed(*solid)) << profile;
        double top = 0;
        for (const Vector_c& p : solid->vertices) {
            top = std::max(top, p.z);
            if (p.z < height / 2) continue;
            // The axis of the rail runs along x at y = 0 and z = height, so hypot gives the
            // distance of a vertex from it. A flat end lies at the underside of the rail instead:
            // 1100 - 21.2 = 1078.8.
            ASSERT_NEAR(isFlat ? height - p.z : std::hypot(p.y, p.z - height), radius, 0.1) << profile << " at " << p.x << ", " << p.y;
        }
        // The loop passes over vertices in the lower half, so a post cut off far too low would get
        // through it unmeasured. This makes sure that it still reaches the rail.
        EXPECT_GT(top, height - radius - 0.1);
        // The next case uses the same place and SelectAll, so the parts of this one must be gone
        // by then.
        m->DeleteObjects(model::store::Db().Ids(DB_PART));
    }
}

TEST_F(WorkshopSolids, APostGrowsWithItsHandrail) {
    const auto play = [](const std::string& script) {
        std::istringstream lines(script);
        for (std::string line; std::getline(lines, line);) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    };
    for (const char* const profile : {"CHS48.3*3.2", "HEA100"}) {
        const int post = Part(profile, {{1000, 0, 0}, {1000, 0, 980}}), rail = Part(profile, {{0, 0, 980}, {2000, 0, 980}});
        m->CommitChanges();
        const std::string ofPost = std::to_string(post), ofRail = std::to_string(rail), both = "objects " + ofPost + " " + ofRail;
        const auto topOfPost = [&] { return std::ranges::max(Fine(post)->vertices, {}, &Vector_c::z).z; };
        // Only the rail is selected, so the post keeps its height and a gap opens or closes
        // between them.
        const auto raiseRail = [&](const char* by) {
            play("objects " + ofRail + "\naction MoveTranslate\nset Move dz " + by + "\npush Move dia_move_apply\npush Move dia_move_ok");
        };
        // The answer is read from the status bar after numbering, so the action has to run first
        // each time. Where the test expects false after an earlier true, the old text must have
        // been replaced.
        const auto isToldToBeApart = [&] {
            play("action NumberModified");
            return std::string(daf_getstatusbartext("main_frame", "status_text_1")).find("too far apart") != std::string::npos;
        };
        play(both + "\naction FitSelectedParts\nrun acmd_create_welding \"\" obj#" + ofRail + " obj#" + ofPost);
        // Equal cylinders crossing at right angles meet in two half ellipses, with half axes 24.15
        // and 24.15 * √2 = 34.15. Together they measure about 184.5. The plain circumference,
        // 151.7, would fall outside the tolerance of 7.
        constexpr double aroundSaddle = 184.5;  // two cylinders of 48.3
        if (std::string_view(profile).starts_with("CHS")) {
            EXPECT_NEAR(Value(model::store::Db().Ids(DB_WELDING).back(), "LENGTH"), aroundSaddle, 7);
        }
        const double top = topOfPost();
        EXPECT_FALSE(isToldToBeApart()) << profile;
        raiseRail("100");
        EXPECT_TRUE(isToldToBeApart()) << profile;

        play("objects " + ofPost +
             "\naction ColumnProperties\npush column_attrib get\npush column_attrib all_values\n"
             "set column_attrib top_enable 1\nset column_attrib top 1080\npush column_attrib modify\npush column_attrib cancel");
        // The post ended at 980 and its top is set to 1080. The shaped end has to move up with it
        // by the same 100, not stay cut at the old height.
        EXPECT_NEAR(topOfPost(), top + 100, 0.1) << profile;
        EXPECT_FALSE(isToldToBeApart()) << profile;

        // The rail axis is now at 1075, 95 above where it began, and the new fit has to follow it
        // down.
        raiseRail("-5");
        play(both + "\naction FitSelectedParts");
        EXPECT_NEAR(topOfPost(), top + 95, 0.1) << profile << ": what had fitted it before is gone";
        m->DeleteObjects(model::store::Db().Ids(DB_PART));
    }
}

TEST_F(WorkshopSolids, PartsThatEndAtEachOtherAreFittedInTheCorner) {
    constexpr double height = 1100;
    // Equal sections are mitred, so both reach the outer corner: half a section above the height
    // and half a section behind x = 0. With the rail rising at 45 degrees, the post gains only
    // 21.2 * tan(22.5°) = 8.78. A rail narrower than the post stops at its face, x = 30, and the
    // post rises to the top of the rail. A wider round rail runs on to the far face, x = -30, and
    // the post ends under it, highest at its sides y = ±30: √(57.15² - 30²) = 48.6 below the axis.
    const struct {
        const char *post, *rail;
        Vector_c railEnd;
        double top, start;  // of the post; of the rail, along x
    } cases[] = {
        {"CHS42.4*2.6", "CHS42.4*2.6", {1000, 0, height}, height + 21.2, -21.2},
        {"SHS60*4", "SHS60*4", {1000, 0, height}, height + 30, -30},
        {"CHS42.4*2.6", "CHS42.4*2.6", {1000, 0, height + 1000}, height + 8.78, -21.2},
        {"SHS60*4", "CHS42.4*2.6", {1000, 0, height}, height + 21.2, 30},
        {"SHS60*4", "CHS114.3*5", {1000, 0, height}, height - 48.6, -30},
    };
    for (const auto& [post, rail, railEnd, top, start] : cases) {
        const int upright = Part(post, {{0, 0, 0}, {0, 0, height}}), level = Part(rail, {{0, 0, height}, railEnd});
        m->CommitChanges();
        for (const char* line : {"action SelectAll", "action FitSelectedParts", "action SelectAll", "action ClashCheckManager"})
            EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << post << ' ' << rail << ' ' << line;
        const solids::Solid_t ofPost = Fine(upright), ofRail = Fine(level);
        ASSERT_TRUE(ofPost && ofRail && solids::IsClosed(*ofPost) && solids::IsClosed(*ofRail));
        EXPECT_NEAR(ofPost->box.max.z, top, 0.2) << post << ' ' << rail;
        EXPECT_NEAR(ofRail->box.min.x, start, 0.2) << post << ' ' << rail;
        m->DeleteObjects(model::store::Db().Ids(DB_PART));
    }
}

TEST_F(WorkshopSolids, OneOfTwoBeamsThatMeetOnAColumnStaysWithinItsHalf) {
    const int column = Part("SHS60*4", {{0, 0, 0}, {0, 0, 1000}}), beam = Part("SHS100*5", {{0, 0, 1000}, {2000, 0, 1000}});
    // This beam is left out of the selection, so the fit is asked for the column and the other
    // beam alone.
    Part("SHS100*5", {{-2000, 0, 1000}, {0, 0, 1000}});
    m->CommitChanges();
    const std::string select = "objects " + std::to_string(column) + ' ' + std::to_string(beam);
    for (const char* line : {select.c_str(), "action FitSelectedParts", "action SelectAll", "action ClashCheckManager"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    // The beams are 100 high about z = 1000, so their underside is at 950.
    EXPECT_NEAR(Fine(column)->box.max.z, 950, 0.1);
    // A wider rail at a free corner runs on to the far face of its post. Here that would be x =
    // -30, inside the second beam, so the beam has to end at x = 0.
    EXPECT_NEAR(Fine(beam)->box.min.x, 0, 0.1);
}

TEST_F(WorkshopSolids, AChannelIsFittedAtOneEndAndTellsItsBendLines) {
    const int part = Part("PL10*100", {{0, 0, 0}, {1000, 0, 0}, {1000, 1000, 0}, {0, 1000, 0}}, 100);
    const auto bendLines = [&] {
        std::vector<double> places;
        // std::stod takes the number at the start of each line and ignores what follows. The
        // places come from decimal text, which is why they can be compared exactly.
        for (const std::string& line : m->GetUnfoldingLines(part, false)) places.push_back(std::stod(line));
        return places;
    };
    // Each bend is told at the middle of its arc, measured along the axis. The first leg is
    // straight for 900, and half a quarter arc of radius 100 is 78.54, which gives 978.54. The
    // second is at 900 + 157.08 + 800 + 78.54 = 1935.62.
    EXPECT_EQ(bendLines(), (std::vector{978.54, 1935.62}));

    const double whole = Value(part, "VOLUME_NET");
    const Vector_c plane[3] = {{600, 1000, 0}, {600, 1100, 0}, {600, 1000, 100}};  // more than half of the last leg goes
    ASSERT_TRUE(m->CreateFitting(part, plane));
    // The last leg runs back from x = 1000 to 0, so the plane at x = 600 takes off 600 mm of the
    // 10 by 100 section. Both bends lie before it, so their places must not change.
    EXPECT_NEAR(whole - Value(part, "VOLUME_NET"), 600 * 1000, 1);
    EXPECT_EQ(bendLines(), (std::vector{978.54, 1935.62}));
}

TEST_F(WorkshopSolids, ACutThatIsLeftOutIsToldUntilItIsMended) {
    const int part = Part("HEA300", {{0, 0, 0}, {1000, 0, 0}});
    ASSERT_TRUE(m->CutPartWithPart(part, Part("HEA300", {{500, 0, 0}, {600, 0, 0}, {600, 100, 0}})));  // too deep for its own bend
    const int cut = model::store::Db().Ids(DB_ANTIMATERIAL).at(0);
    const auto told = [&] {
        return std::ranges::any_of(solids::GetErrors(), [&](const solids::SolidError_s& error) {
            return error.object == part && error.text == "cut " + std::to_string(cut) + " failed and is left out";
        });
    };
    // A failed cut does not cost the part its solid: it is still built, with this flag set.
    EXPECT_TRUE(Fine(part)->flags & solids::SolidCutLeftOut);
    Value(part, "WEIGHT_GROSS");  // builds it without cuts
    // The error has to outlast the build for the gross weight, in which no cut can fail.
    EXPECT_TRUE(told());
    optOptions_c::Get().SetBool("QZ_ENABLE_SOLID_ERROR_DIALOG", true);
    m->CommitChanges();
    const std::string message = std::to_string(part) + ": cut " + std::to_string(cut) + " failed";
    EXPECT_PRED_FORMAT2(testing::IsSubstring, message, daf_getstatusbartext("main_frame", "status_text_1"));
    if (testing::UnitTest::GetInstance()->test_to_run_count() == 1) {  // as under ctest: the dialog comes once in a process
        EXPECT_PRED_FORMAT2(testing::IsSubstring, message, fenestra::drive::Text("solid_messages", "errors"));
    }
    // The options are reached through a global Get(), not the fixture, so the setting is put back
    // for tests that run later in the same process.
    optOptions_c::Get().SetBool("QZ_ENABLE_SOLID_ERROR_DIALOG", false);

    db_chamfer_s chamfer;  // where the part has no edge
    chamfer.part = part;
    chamfer.start = {0, 5000, 0};
    chamfer.end = {1000, 5000, 0};
    chamfer.x = chamfer.y = 10;
    const int second = model::store::Db().Insert(chamfer);
    // The solid is built for its effect alone: the chamfer has to fail before the commit that is
    // expected to report it. The message calls it a cut too, with the id of the chamfer.
    Fine(part);
    m->CommitChanges();
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "cut " + std::to_string(second) + " failed",
                        daf_getstatusbartext("main_frame", "status_text_1"));
    ASSERT_TRUE(m->DeleteObject(second));
    ASSERT_TRUE(m->DeleteObject(cut));
    // With the chamfer and the cut both deleted, nothing is left to fail, so the flag and the
    // stored error must both be gone.
    EXPECT_FALSE(Fine(part)->flags & solids::SolidCutLeftOut);
    EXPECT_FALSE(told());
}

TEST_F(WorkshopSolids, ANotchGoesThroughAChannelThatIsTurnedLater) {
    // Both channels lie in the same place, so one polygon notches them alike and their weights can
    // be compared.
    const auto channel = [&] { return std::to_string(Part("UPN240", {{0, 5000, 0}, {1500, 5000, 0}})); };
    const auto notch = [](const std::string& part) {
        // The polygon starts 100 before the end of the channel, so the notch is open there, and
        // reaches 140 along it. It lies to one side of the axis, from 20 to 400 off y = 5000.
        const std::string line =
            "run acmd_create_cut_with_polygon \"\" obj#" + part + " posc#-100:5020:0;140:5020:0;140:5400:0;-100:5400:0";
        // A failed ASSERT leaves only this lambda, and the test goes on after the call.
        ASSERT_TRUE(vgRunScriptLine(line.c_str(), nullptr));
    };
    const auto turn = [](const std::string& part) {
        for (const std::string& line : {"objects " + part, std::string("action PartProperties"), std::string("push part_attrib get"),
                                        std::string("push part_attrib all_values"), std::string("set part_attrib rotation Front"),
                                        std::string("set part_attrib value_rotation 10"), std::string("push part_attrib modify"),
                                        std::string("push part_attrib cancel")})
            ASSERT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    };
    const std::string before = channel(), later = channel();
    notch(before);
    turn(before);
    turn(later);
    notch(later);
    // One was notched and then turned by 10, the other turned and then notched. Equal weights mean
    // that the notch takes away as much in either order.
    EXPECT_NEAR(Value(std::stoi(before), "WEIGHT_NET"), Value(std::stoi(later), "WEIGHT_NET"), 0.001);
}

TEST_F(WorkshopSolids, ALineFromVeryFarAwayMeetsAColumn) {
    // The column starts at z = -100 so that the line at z = 0 passes through its sides and not
    // along its end face.
    const int column = Part("400*400", {{0, 0, -100}, {0, 0, 3000}});
    const size_t before = model::store::Db().Count(DB_POINT);
    // Near 1e15, neighbouring doubles are 0.125 apart, so sums with the far point lose fractions
    // of a millimetre. The line must still give two points, one where it enters the column and one
    // where it leaves.
    EXPECT_TRUE(m->CreatePartIntersections(column, {0, 1e15, 0}, {0, -1000, 0}));
    EXPECT_EQ(model::store::Db().Count(DB_POINT), before + 2);
}

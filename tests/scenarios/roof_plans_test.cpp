// Plans of roofs and foundations, as they come out of the grid.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "fenestra/frames.h"
#include "plana/classes/view.h"
#include "plana/dimension_line.h"
#include "plana/drawings.h"
#include "plana/making/plan_levels.h"
#include "plana/making/room.h"
#include "plana/presentation.h"
#include "plana/records/objects.h"
#include "support/steps.h"

namespace {

// Builds small steel and concrete structures by script lines, has a general arrangement drawing
// made of one view, and checks what that drawing shows. A test sets the grid, applies properties
// with Use and places parts with Beam, which takes whatever was applied last. OpenDrawingOf then
// numbers the model, makes the views and opens the drawing, after which Shown, EachPiece and the
// records tell its content. The open drawing is state shared through All(), so a test that goes on
// to another model closes it first.
class RoofPlans : public Steps {
protected:
    // Tests end with their drawing still open, and it has to be closed before the base class takes
    // down its part of the fixture.
    ~RoofPlans() override { All().CloseBackgroundDrawing(); }

    // The coordinates are distances from line to line, while the levels are the names of the
    // heights: "0 3600 3600" goes with "+0 +3600 +7200". Everything is selected first so that the
    // existing grid is modified instead of a second one being added. The answer stands before the
    // push that raises its question, and the work area is fitted last, when the new grid is there.
    static void SetGrid(const std::string& x, const std::string& y, const std::string& z, const std::string& levels) {
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_xcoord \"" + x + '"',
            "set dia_grid_dialog dia_grid_ycoord \"" + y + '"', "set dia_grid_dialog dia_grid_zcoord \"" + z + '"',
            "set dia_grid_dialog dia_grid_ztext \"" + levels + '"', "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
            "push dia_grid_dialog grid_close", "action FitWorkArea"});
    }
    // The name serves as the prefix of the assembly too, so marks can be told apart by it, as in
    // "CHORD\1". The values go into the script without quotes and therefore must not contain
    // blanks. With "Behind" the line of a beam is the top of its steel, with "Front" the beam sits
    // on its line.
    static void Use(const std::string& name, const std::string& profile, const std::string& depth) {
        Do({"action PartProperties", "set part_attrib name " + name, "set part_attrib profile " + profile,
            "set part_attrib assembly_number_prefix " + name, "set part_attrib position_depth " + depth, "push part_attrib ok"});
    }
    // Points are written x:y:z in millimetres. The beam gets the properties applied last.
    static void Beam(const std::string& from, const std::string& to) {
        Do({"run acmd_create_part_by_two_points beam pos#" + from + ';' + to});
    }
    static void BuildSlope() {  // a rafter of 10 m, and a purlin every 2 m
        SetGrid("0 6000", "0 10000", "0 5000", "+0 +5000");
        Use("RAFTER", "IPE400", "Behind");
        Beam("0:0:5000", "0:10000:5800");
        Use("PURLIN", "IPE140", "Front");
        for (const int y : {1000, 3000, 5000, 7000, 9000}) {
            // The slope is 800 on 10000, or 8 in 100. Multiplying before dividing keeps whole
            // numbers: 3000 * 8 / 100 = 240, which puts that purlin at 5240.
            const std::string place = std::to_string(y) + ':' + std::to_string(5000 + y * 8 / 100);
            Beam("0:" + place, "6000:" + place);
        }
    }
    // Opens the first drawing of the model, whichever view is asked for. A second drawing in the
    // same model has to be opened by its own mark, or the first deleted beforehand. The parts are
    // numbered and the scale is applied before the drawing is created. A failure to open ends only
    // this helper, not the test that called it.
    static void OpenDrawingOf(const std::string& view, int scale = 100) {
        Do({"action NumberModified", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view",
            "set gdv_dial gr_dv_main_scale " + std::to_string(scale), "push gdv_dial ok", "push gdraw_dial ok", "action GridViews",
            "push dia_grid_views_dialog grid_views_create", "push dia_grid_views_dialog grid_views_cancel", "action CreateGADrawing",
            "select \"Create GA-drawing\" dia_view_name_list \"" + view + '"', "push \"Create GA-drawing\" create",
            "push \"Create GA-drawing\" close"});
        ASSERT_TRUE(All().OpenDrawing(All().FindDrawing("G   [1]"), 3));
    }
    static drawings::Drawings_i& All() { return *drawings::Drawings_i::Get(); }
    // Identifiers of the model, not of the drawing. As a set it counts a part once even if the
    // drawing holds it several times.
    static std::set<int> Shown() {
        std::set<int> parts;
        for (const int id : All().GetObjectIds(GR_O_DRAWING_PART)) parts.insert(All().GetModelObject(id));
        return parts;
    }
    // Builds the presentation of each drawing object of the type, walks through its primitives and
    // hands on those of class Piece, with the identifier of the object they belong to. Objects
    // without a presentation are passed over. The primitives are reached through a tree that is
    // held for one object only, so callers copy what they want to keep.
    template <class Piece, class Function>
    static void EachPiece(int type, Function take) {
        for (const int id : All().GetObjectIds(type))
            if (const auto tree = All().CreatePresentation(*All().GetObjectById(id)))
                grprForEach(*tree, [&](const grprPrimitive_c& piece, auto*) {
                    if (const auto* own = dynamic_cast<const Piece*>(&piece)) take(id, *own);
                });
    }
    // The extent on paper; the third coordinate is dropped.
    static drawings::Rect_s RectOf(const grprPrimitive_c& piece) {
        const auto box = grprGetExtrema(piece);
        return {box.min.x, box.min.y, box.max.x, box.max.y};
    }
};

}  // namespace

TEST_F(RoofPlans, ShowALeanToBetweenTwoLevelsWholly) {
    SetGrid("0 6000 3000", "0 5000", "0 3000 3000", "+0 +3000 +6000");
    Use("GIRDER", "IPE200", "Behind");
    for (const char* level : {"3000", "6000"}) Beam(std::string("0:0:") + level, std::string("6000:0:") + level);
    Use("RAFTER", "IPE200", "Behind");
    // The lean-to falls from 3900 to 2700 and so passes through the level at 3000. Its purlins
    // follow the slope of 0.4: at x = 6500 the height is 3900 - 200 = 3700.
    for (const char* y : {"0", "5000"}) Beam(std::string("6000:") + y + ":3900", std::string("9000:") + y + ":2700");
    Use("PURLIN", "IPE120", "Front");
    for (const auto& [x, z] : {std::pair("6500", "3700"), std::pair("7500", "3300"), std::pair("8500", "2900")})
        Beam(std::string(x) + ":0:" + z, std::string(x) + ":5000:" + z);
    OpenDrawingOf("PLAN +3000");
    EXPECT_EQ(Shown().size(), 6u) << "the girder, both rafters and all purlins";
    // Parts are listed in the order they were made: two girders, then the rafters, so index 2 is
    // the first rafter.
    const int rafter = productmodel::Structural().ObjectIds(DB_PART).at(2);
    drView_s plan;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().front(), plan));
    const auto tree = All().CreatePresentation(*All().GetObjectById(All().GetDrawingObjectOf(rafter, plan.world)));
    ASSERT_TRUE(tree);
    // At 1:100 the line at 6000 lies at 60 mm on paper. The 3 mm of tolerance are 300 mm in the
    // model.
    EXPECT_NEAR(grprGetExtrema(*tree).min.x, 6000 / plan.scale, 3) << "up to the building";
}

TEST_F(RoofPlans, LeaveOutTheRoofBeamsAtTheHeadOfAWallBrace) {
    SetGrid("0 6000", "0 6000", "0 3600 3600", "+0 +3600 +7200");
    Use("BEAM", "IPE270", "Behind");
    Beam("0:0:3400", "6000:0:3400");
    Beam("0:6000:7000", "6000:6000:7000");
    // Taken before the next beam is made, since the last identifier is that of the newest part.
    const int roofBeam = productmodel::Structural().ObjectIds(DB_PART).back();
    Beam("0:0:7000", "0:6000:7000");
    Use("BRACE", "L80*80*8", "Middle");
    // The brace starts near the floor beam and ends at 6820, close under the roof beams at 7000.
    // Its head must not draw these into the plan of the floor.
    Beam("0:0:3220", "0:6000:6820");
    OpenDrawingOf("PLAN +3600");
    EXPECT_EQ(Shown().size(), 2u) << "the floor beam and the brace";
    EXPECT_FALSE(Shown().contains(roofBeam));
}

TEST_F(RoofPlans, CutAStairWithItsHandrails) {
    SetGrid("0 6000", "0 5000", "0 3000", "+0 +3000");
    Use("RAIL", "CHS42.4*2.6", "Middle");
    for (const char* y : {"1000", "2000"})
        for (const int above : {0, 500, 1000}) {  // the stringer, too
            // Two sides with three bars each, at 0, 500 and 1000 above the slope, which rises 2000
            // over a run of 3000.
            const std::string start = std::to_string(above), end = std::to_string(2000 + above);
            Beam(std::string("1000:") + y + ':' + start, std::string("4000:") + y + ':' + end);
        }
    Use("TREAD", "UPE100", "Middle");
    for (int i = 1; i < 12; ++i) {
        // The steps rise 500 for every 3 of them, as steep as the stringers: 250 * 2000 / 3000 is
        // about 166.7, rounded down by the whole division.
        const std::string x = std::to_string(1000 + 250 * i), z = ':' + std::to_string(i * 500 / 3);
        Beam(x + ":1000" + z, x + ":2000" + z);
    }
    OpenDrawingOf("PLAN +0");
    // The model has 6 sloping bars and 11 treads, so at least 7 of these 17 parts have to be
    // missing.
    EXPECT_LT(Shown().size(), 11u) << "the upper steps belong to the next plan";
}

TEST_F(RoofPlans, ShowAllOfTheRoofThoughATowerBesideItHasHigherLevels) {
    for (const auto& [levels, names] : {std::pair("0 11000", "+0 +11000"), std::pair("0 4800 6200", "+0 +4800 +11000")}) {
        All().CloseBackgroundDrawing();
        // The length of the text makes the names differ: "tower7" for the first pair and "tower11"
        // for the second.
        system.NewModel("tower" + std::to_string(std::string(levels).size()));
        SetGrid("0 6000", "0 7500 7500", "0 4800", "+0 +4800");
        // Nothing is selected here, unlike in SetGrid, and grid_create is pushed instead of
        // grid_modify, so the tower gets a grid of its own beside that of the house.
        Do({"action UnselectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_xcoord \"0 2400\"",
            "set dia_grid_dialog dia_grid_ycoord \"0 2400\"", std::string("set dia_grid_dialog dia_grid_zcoord \"") + levels + '"',
            std::string("set dia_grid_dialog dia_grid_ztext \"") + names + '"', "set dia_grid_dialog dia_grid_x0 -5000",
            "push dia_grid_dialog grid_create", "push dia_grid_dialog grid_close", "action FitWorkArea"});
        Use("POST", "SHS100*5", "Middle");
        Beam("-5000:0:0", "-5000:0:11000");
        Beam("-5000:0:5700", "-5000:2400:5700");  // as high as the ridge
        const int ofTower = productmodel::Structural().ObjectIds(DB_PART).back();
        Use("RAFTER", "IPE330", "Middle");
        for (const std::string x : {"0", "6000"})
            for (const char* eave : {":0:4800", ":15000:4800"}) Beam(x + eave, x + ":7500:5550");
        Use("PURLIN", "IPE140", "Front");
        for (const char* place : {":350:4835", ":3900:5190", ":7350:5535", ":7650:5535", ":11100:5190", ":14650:4835"})
            Beam(std::string("0") + place, std::string("6000") + place);
        // Brings back a selection, which was cleared before the second grid was made, ahead of
        // creating the views.
        Do({"action SelectAll"});
        OpenDrawingOf("PLAN +4800");
        // The post that passes through the level, 4 rafters and 6 purlins. The beam of the tower
        // is the twelfth part and stays out, although its 5700 is near the ridge at 5550.
        EXPECT_EQ(Shown().size(), 11u) << levels;
        EXPECT_FALSE(Shown().contains(ofTower)) << levels;
    }
}

TEST_F(RoofPlans, ShowARoofThatIsBuiltAfterThePlanWasDrawn) {
    SetGrid("0 10000", "0 6000", "0 4000", "+0 Roof");
    Use("EAVES", "IPE200", "Behind");
    for (const std::string x : {"0", "10000"}) Beam(x + ":0:4000", x + ":6000:4000");
    // The drawing is made while there are only the two eaves beams, and is closed again before the
    // roof is built.
    OpenDrawingOf("PLAN Roof");
    All().CloseBackgroundDrawing();
    Use("RAFTER", "IPE240", "Behind");
    // The roof climbs to 7000 over a grid that ends at 4000, so the question about the work area
    // is answered in advance, and once more before the purlins.
    Do({"answer \"Objects outside work area\" 1"});
    for (const std::string y : {"0", "6000"}) {
        Beam("0:" + y + ":4000", "5000:" + y + ":7000");
        Beam("10000:" + y + ":4000", "5000:" + y + ":7000");
    }
    Use("PURLIN", "IPE140", "Front");
    Do({"answer \"Objects outside work area\" 1"});
    // The first four characters are x and the rest is the colon with the height: "3400:6040"
    // becomes "3400:0:6040". This works only for an x of four digits.
    for (const std::string place : {"5000:7000", "3400:6040", "1700:5020"})
        Beam(place.substr(0, 4) + ":0" + place.substr(4), place.substr(0, 4) + ":6000" + place.substr(4));
    // The new parts are numbered first, then the existing drawing is updated from the list. No new
    // one is made, so its mark stays the same.
    Do({"action NumberModified", "action DrawingList", "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update",
        "close Drawing_selection"});
    ASSERT_TRUE(All().OpenDrawing(All().FindDrawing("G   [1]"), 3));
    // Two eaves beams, four rafters and three purlins.
    EXPECT_EQ(Shown().size(), 9u) << "also its upper purlins";
}

TEST_F(RoofPlans, ShowTheWholeRoofWhicheverLevelItStandsOn) {
    // The roof is the same both times. The name Roof belongs to the eaves at 4000 in the first
    // grid and to the ridge at 7000 in the second.
    for (const auto& [levels, names] : {std::pair("0 4000", "+0 Roof"), std::pair("0 4000 3000", "+0 +4000 Roof")}) {
        All().CloseBackgroundDrawing();
        system.NewModel("roof" + std::to_string(std::string(levels).size()));
        SetGrid("0 10000", "0 6000", levels, names);
        Use("PURLIN", "IPE140", "Front");
        // Only the lower grid leaves the ridge outside the work area. The text is turned into a
        // string because comparing two character pointers would not compare their content.
        if (std::string(levels) == "0 4000") Do({"answer \"Objects outside work area\" 1"});
        Beam("5000:0:7000", "5000:6000:7000");
        Use("BRACE", "L60*60*6", "Middle");  // in a wall, and no roof
        Beam("0:0:0", "0:6000:3900");
        Use("RAFTER", "IPE240", "Behind");
        for (const std::string y : {"0", "6000"}) {
            Beam("0:" + y + ":4000", "5000:" + y + ":7000");
            Beam("10000:" + y + ":4000", "5000:" + y + ":7000");
        }
        Use("PURLIN", "IPE140", "Front");
        for (const std::string place : {"0:4000", "1700:5020", "3400:6040", "10000:4000"}) {
            // Here x has one, four or five digits, so the place is split at its colon.
            const size_t colon = place.find(':');
            Beam(place.substr(0, colon) + ":0" + place.substr(colon), place.substr(0, colon) + ":6000" + place.substr(colon));
        }
        OpenDrawingOf("PLAN Roof");
        const std::set<int> shown = Shown();
        for (const int part : productmodel::Structural().ObjectIds(DB_PART)) EXPECT_TRUE(shown.contains(part)) << levels << ' ' << part;
        drView_s plan;
        ASSERT_TRUE(All().ReadRecord(All().GetViews().at(0), plan));
        // The lower edge of the view in the height of the model: the origin of its system plus the
        // least z of its box.
        EXPECT_GE(plan.system.origin.z + plan.box.min.z, 2000) << "the storey below has a plan of its own";

        std::vector<std::pair<int, drawings::Rect_s>> texts;
        // Each box is shrunk by 0.3 on its sides, so that texts which merely meet at their edges
        // don't count as touching.
        EachPiece<grprTextPrimitive_ci>(GR_O_MARK, [&](int id, const auto& text) { texts.emplace_back(id, RectOf(text).Grown(-0.3)); });
        for (const auto& [id, text] : texts)
            for (const auto& [other, its] : texts)
                EXPECT_TRUE(id == other || !text.Touches(its)) << levels << ' ' << text.x0 << ' ' << text.y0;
        // Nor may a line of a drawn part run through the text of a mark.
        EachPiece<grprLineSegmentPrimitive_ci>(GR_O_DRAWING_PART, [&](int, const auto& line) {
            for (const auto& [id, text] : texts) EXPECT_FALSE(text.IsCrossedBy(line.m_Start, line.m_End)) << levels << ' ' << text.x0;
        });
    }
}

TEST_F(RoofPlans, LeaveOutTheDeckBelowThoughAConveyorClimbsFromItsFloor) {
    SetGrid("0 6000 6000", "0 5000 5000", "0 3600 3600", "+0 +3600 Roof");
    Use("DECK", "IPE300", "Behind");
    Beam("0:5000:3600", "12000:5000:3600");
    const int deck = productmodel::Structural().ObjectIds(DB_PART).back();
    Use("RAFTER", "IPE400", "Behind");
    Do({"answer \"Objects outside work area\" 1"});
    for (const std::string y : {"0", "5000", "10000"}) Beam("0:" + y + ":7200", "12000:" + y + ":8461");
    Use("CONVEYOR", "HEA300", "Behind");
    // The conveyor rises from 700, below the deck at 3600, to 6000, above it. It ties the two
    // storeys together without making the deck part of the roof.
    Beam("6000:0:700", "6000:9000:6000");
    OpenDrawingOf("PLAN Roof");
    EXPECT_FALSE(Shown().contains(deck));
    // The three rafters. Whether the conveyor is shown as well is left open.
    EXPECT_GE(Shown().size(), 3u);
}

TEST_F(RoofPlans, LeaveOutTheFootingsThoughAStairReachesUpIntoThem) {
    // Runs from 0 at x = 4000 up to 3300 at x = 8000.
    const auto stringers = [](const std::string& y) {  // the first one without treads yet
        Use("STRINGER", "UPN300", "Middle");
        Beam("8000:" + y + ":3300", "4000:" + y + ":0");
    };
    for (const bool isOutside : {false, true}) {
        All().CloseBackgroundDrawing();
        system.NewModel(isOutside ? "stair outside" : "stair inside");
        SetGrid("0 12000", "0 6000", "0 5200", "+0 +5200");
        // The footings are made first, so they are the parts 0 and 1 in the checks below. The
        // rafters follow as 2 to 5.
        Do({"action CreatePadFooting", "keyin 0,0", "keyin 12000,6000", "action Interrupt"});
        Use("RAFTER", "IPE330", "Middle");
        Do({"answer \"Objects outside work area\" 1"});
        for (const std::string y : {"0", "6000"})
            for (const char* eaves : {"0", "12000"}) Beam(eaves + (':' + y) + ":5200", "6000:" + y + ":6500");
        // The grid ends at y = 6000, which puts 7000 outside the building and 3000 inside it.
        stringers(isOutside ? "7000" : "3000");
        if (isOutside) {
            stringers("8000");
            Use("TREAD", "PL250*40", "Middle");
            for (int i = 1; i < 15; ++i) {
                // A run of 4000 has 16 steps of 250, so tread i lies at 3300 * i / 16, on the line
                // of the stringers.
                const std::string place = std::to_string(4000 + 250 * i), height = std::to_string(3300 * i / 16);
                Beam(place + ":7000:" + height, place + ":8000:" + height);
            }
        }
        OpenDrawingOf("PLAN +5200");
        const std::set<int> shown = Shown();
        const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
        EXPECT_FALSE(shown.contains(parts.at(0)) || shown.contains(parts.at(1))) << isOutside;
        for (size_t i = 2; i < 6; ++i) EXPECT_TRUE(shown.contains(parts.at(i))) << isOutside;
    }
}

TEST_F(RoofPlans, HoldWhatIsBuiltAboveTheWorkArea) {
    SetGrid("0 6000", "0 6000", "0 3600", "+0 +3600");
    Use("ROOF", "IPE200", "Behind");
    // The answer is given anew for each beam, since each is made outside the work area, at 9000
    // over a grid that ends at 3600.
    for (const std::string x : {"0", "6000"})
        Do({"answer \"Objects outside work area\" 2",  // it stays as it is
            "run acmd_create_part_by_two_points beam pos#" + x + ":0:9000;" + x + ":6000:9000"});
    // No grid line or level lies at 9000, so the test makes a view of its own there. The name is
    // applied in the properties before the view is created.
    Do({"action ViewProperties", "set dia_view_dialog get_menu storey", "push dia_view_dialog v1_load", "set dia_view_dialog v1_name HIGH",
        "push dia_view_dialog v1_ok", "action CreateView", "set \"Modelling create view\" v1_coordinate 9000",
        "push \"Modelling create view\" v1_create"});
    OpenDrawingOf("HIGH");
    EXPECT_EQ(Shown().size(), 2u);
}

TEST_F(RoofPlans, OfFoundationsKeepExtensionLinesOffWhatTheyDontMeasure) {
    SetGrid("0 6000 6000", "0 6000 6000", "0", "+0");
    Do({"action PadFootingProperties", "set diaConcretePadFooting profile 1500*1500", "push diaConcretePadFooting ok",
        "action CreatePadFooting", "keyin 6000,6000", "action Interrupt", "action PadFootingProperties",
        "set diaConcretePadFooting profile 1200*1200", "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin 0,0",
        "keyin 0,6000", "keyin 6000,0", "keyin 12000,12000", "action Interrupt"});
    OpenDrawingOf("PLAN +0", 50);
    drView_s plan;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().at(0), plan));
    // Only the scale is applied, no shift, which takes the view to start from the origin of the
    // model.
    const auto onPaper = [&plan](double x, double y) { return Vector_c{x / plan.scale, y / plan.scale, 0}; };
    // The footing is 1200 wide, from -600 to 600. The rectangle stays 100 inside its edges, so
    // lines that end at the outline are allowed.
    const Vector_c low = onPaper(-500, 5500), high = onPaper(500, 6500);  // the footing beside the one in the middle
    const drawings::Rect_s footing{low.x, low.y, high.x, high.y};
    int lines = 0;
    EachPiece<grprLineSegmentPrimitive_ci>(GR_O_DIMENSION, [&](int, const auto& line) {
        ++lines;
        EXPECT_FALSE(footing.IsCrossedBy(line.m_Start, line.m_End)) << line.m_Start.x << ' ' << line.m_Start.y;
    });
    // Without this the test would also pass on a drawing that has no dimensions.
    EXPECT_GT(lines, 10);
}

TEST_F(RoofPlans, AndElevationsCutAWallOnTheirLineWhereItHasAnOpening) {
    SetGrid("0 6000", "0 6000 6000", "0 3600", "+0 +3600");
    // The concrete beam crosses the wall at y = 6000 and serves only to cut the opening. It is the
    // newest part, so the next line can delete it by the last identifier and leave just the hole.
    Do({"action CreateConcretePanel", "keyin 3000,1000,0", "keyin 3000,11000,0", "pick \"View_01 window_1\" 0 0 0 2",
        "action CreateConcreteBeam", "keyin 1000,6000,1500", "keyin 5000,6000,1500", "view3d 0 90", "action CutWithPart",
        "pick \"View_02 window_1\" 3000 2000 2500", "pick \"View_02 window_1\" 4500 6000 1500", "action Interrupt"});
    Do({"objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).back()), "action DeleteSelected"});
    OpenDrawingOf("GRID B", 20);
    std::vector<double> hatched;
    EachPiece<grprAreaPrimitive_ci>(GR_O_DRAWING_PART, [&](int, const auto& area) { hatched.push_back(RectOf(area).Height()); });
    ASSERT_EQ(hatched.size(), 2u) << "below the opening and above it";
    // At 1:20 a height of 2500 is 125 mm on paper. The two areas together have to stay 5 mm, or
    // 100 in the model, below that, which they can't if the opening is hatched too.
    EXPECT_LT(hatched[0] + hatched[1], 2500.0 / 20 - 5);
}

TEST_F(RoofPlans, BetweenTwoLevelsCutWallsAsFarUpAsTheDepthOfTheirView) {
    SetGrid("0 6000", "0 6000", "0 3600", "+0 +3600");
    Do({"action ConcretePanelProperties", "set diaConcretePanel profile 3400*300", "push diaConcretePanel ok",
        "run acmd_create_polygon_profile concrete_panel poso#0:0:0;6000:0:0"});
    // A function and not a value, since the newest part changes: first it is the wall that gets
    // the cut, later the beam that has made its hole and is to be deleted.
    const auto last = [] { return std::to_string(productmodel::Structural().ObjectIds(DB_PART).back()); };
    Do({"run acmd_create_cut_with_polygon \"\" obj#" + last() + " posc#1000:0:1500;1400:0:1500;1400:0:1900;1000:0:1900"});
    Do({"action ConcreteBeamProperties", "set diaConcreteBeam profile D300", "push diaConcreteBeam ok", "action CreateConcreteBeam",
        "keyin 3000,-500,1800", "keyin 3000,500,1800", "action CutWithPart", "pick \"View_01 window_1\" 5000 -150 3000",
        "pick \"View_01 window_1\" 3000 -500 1700", "action Interrupt"});
    // The view lies at 1600 and looks 100 upwards, so it reaches 1700. It is created first and
    // then picked and modified, as its name and depth are set through the properties.
    Do({"objects " + last(), "action DeleteSelected", "action CreateView", "set \"Modelling create view\" v1_coordinate 1600",
        "push \"Modelling create view\" v1_create", "push \"Modelling create view\" v1_cancel",
        "pick \"View_02 window_1\" -6000 -6000 1600", "action ViewProperties", "push dia_view_dialog v1_get",
        "set dia_view_dialog v1_perspective Plane", "set dia_view_dialog v1_name PIPES", "set dia_view_dialog v1_depth_up 100",
        "push dia_view_dialog v1_modify", "push dia_view_dialog v1_cancel"});
    OpenDrawingOf("PIPES");
    int hatched = 0;
    EachPiece<grprAreaPrimitive_ci>(GR_O_DRAWING_PART, [&](int, const auto&) { ++hatched; });
    // Two openings divide the wall into three pieces.
    EXPECT_EQ(hatched, 3) << "beside both openings";
    std::set<long> widths;
    for (const int id : All().GetObjectIds(GR_O_DIMENSION))
        if (drDimension_s d; All().ReadRecord(id, d)) widths.insert(std::lround(drToldLength(d)));
    // The cut polygon runs from 1000 to 1400, hence 400; the round hole has the diameter of its
    // beam, 300.
    EXPECT_TRUE(widths.contains(400) && widths.contains(300));
}

TEST_F(RoofPlans, AndElevationsHatchTheFootingsOnTheirLine) {
    SetGrid("0 6000", "0 6000", "0 3600", "+0 +3600");
    Do({"action PadFootingProperties", "set diaConcretePadFooting profile 1200*1200", "push diaConcretePadFooting ok",
        "action CreatePadFooting", "keyin 0,0", "keyin 6000,0", "action Interrupt"});
    OpenDrawingOf("GRID A");
    // Collects objects instead of areas, so a footing hatched in several pieces still counts once.
    std::set<int> hatched;
    EachPiece<grprAreaPrimitive_ci>(GR_O_DRAWING_PART, [&](int id, const auto&) { hatched.insert(id); });
    EXPECT_EQ(hatched.size(), 2u);
}

TEST_F(RoofPlans, OfAnchorsSignTheBasesThatHaveChanged) {
    SetGrid("0 6000", "0 6000", "0 3600", "+0 +3600");
    // The pick at x = 145 hits the face of the column: an HEA300 is 290 deep and stands with its
    // middle on 0. The option for anchor plans is applied before the drawing is made.
    Do({"action ColumnProperties", "set column_attrib profile HEA300", "set column_attrib top 3600", "push column_attrib ok",
        "action CreateColumn", "keyin 0,0", "action Interrupt", "action \"Detail 1101\"", "pick \"View_01 window_1\" 145 0 2000",
        "keyin 0,0,0", "action Interrupt", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view",
        "set gdv_dial optMnuIsAnchorPlanDrawing Yes", "push gdv_dial ok", "push gdraw_dial ok"});
    OpenDrawingOf("PLAN +0");
    // Counts the clouds of all dimensions. It is called before the change, when there must be
    // none, and again after the update.
    const auto signs = [] {
        size_t count = 0;
        for (const int id : All().GetObjectIds(GR_O_DIMENSION))
            if (drDimension_s d; All().ReadRecord(id, d)) count += d.clouds.size();
        return count;
    };
    EXPECT_EQ(signs(), 0u);
    All().CloseBackgroundDrawing();
    // Modifies the selected column in place, so the base detail stays and follows the deeper
    // HEB400.
    Do({"action ColumnProperties", "action SelectAll", "set column_attrib profile HEB400", "push column_attrib modify",
        "push column_attrib ok", "action NumberModified", "action DrawingList", "push Drawing_selection select_all",
        "action UpdateDrawing"});
    ASSERT_TRUE(All().OpenDrawing(All().FindDrawing("G   [1]"), 3));
    EXPECT_GT(signs(), 0u) << "the anchors stand farther apart";
}

TEST_F(RoofPlans, OfAnchorsSignTheColumnWhoseAnchorsGetAnotherSize) {  // where its mark tells the same as before
    SetGrid("0 6000", "0 6000", "0 3600", "+0 +3600");
    // Both columns come first and get the identifiers 0 and 1 in the list; the plates and anchors
    // of the details follow them.
    Do({"action ColumnProperties", "set column_attrib profile HEA200", "set column_attrib top 3600", "push column_attrib ok",
        "action CreateColumn", "keyin 0,0", "keyin 6000,0", "action Interrupt", "action \"Detail 1101\"",
        "pick \"View_01 window_1\" 95 0 2000", "keyin 0,0,0", "pick \"View_01 window_1\" 6095 0 2000", "keyin 6000,0,0", "action Interrupt",
        "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing Yes", "push gdv_dial ok",
        "push gdraw_dial ok"});
    OpenDrawingOf("PLAN +0");
    All().CloseBackgroundDrawing();
    // Opens the detail of the second column by a double click near its base. Its values are
    // fetched into the dialog before the diameter is set, so that the modification changes nothing
    // else.
    Do({"view3d 0 30", "action ZoomArea", "drag \"View_02 window_1\" 6000 0 -100 6000 0 600",
        "doubleclick \"View_02 window_1\" 6000 -150 20", "push joint_1101 get_button", "set joint_1101 diameter 24",
        "push joint_1101 modify_button", "push joint_1101 CANCEL_button", "action NumberModified", "action DrawingList",
        "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update"});
    ASSERT_TRUE(All().OpenDrawing(All().FindDrawing("G   [1]"), 3));
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    std::vector<int> signedParts;
    for (const int id : All().GetObjectIds(GR_O_MARK))
        if (drMark_s mark; All().ReadRecord(id, mark) && mark.changed) signedParts.push_back(mark.model);
    // Compared as a whole list: the second column exactly once, and no mark of the first.
    EXPECT_EQ(signedParts, std::vector{parts.at(1)});
}

TEST_F(RoofPlans, TellTheTopOfTheSteelOfTheirOwnLevel) {  // a mezzanine beside a house whose steel hangs under the next level
    SetGrid("0 2*6000", "0 5000", "0 2600 400 1500", "+0 +2600 +3000 +4500");
    Use("BEAM", "IPE200", "Behind");
    for (int i = 0; i < 8; ++i) {
        const auto beam = [](int x, const std::string& level) {
            Beam(std::to_string(x) + ":0:" + level, std::to_string(x) + ":5000:" + level);
        };
        // Four beams hang at 2592 in the mezzanine and five at 2850 in the house, just under the
        // level at 3000. The others are more numerous, so counting the steel near +2600 alone
        // would give the wrong level.
        if (i < 4) beam(2000 * i, "2592");
        if (i < 5) beam(6500 + 1300 * i, "2850");
        beam(1700 * i, "4500");
    }
    OpenDrawingOf("PLAN +2600");
    EXPECT_EQ(drawings::topOfSteel(All().GetWorldOfView(All().GetViews().at(0))), "Top of steel +2.592");
    // Written out because OpenDrawingOf opens the drawing [1], while this is the second one of the
    // model.
    Do({"action CreateGADrawing", "select \"Create GA-drawing\" dia_view_name_list \"PLAN +4500\"", "push \"Create GA-drawing\" create",
        "push \"Create GA-drawing\" close"});
    ASSERT_TRUE(All().OpenDrawing(All().FindDrawing("G   [2]"), 3));
    EXPECT_EQ(drawings::topOfSteel(All().GetWorldOfView(All().GetViews().at(0))), "Top of steel +4.500");
}

TEST_F(RoofPlans, AndElevationsTellHowHighARoofIsByTheEndsOfItsRafter) {
    BuildSlope();
    Use("CANOPY", "IPE200", "Behind");
    Beam("0:10000:4000", "0:12800:4000");
    OpenDrawingOf("GRID 1");
    std::multiset<long> heights, places;
    // The direction of a dimension is across what it measures: one that is set off sideways tells
    // a height, the others tell places along the building.
    for (const int id : All().GetObjectIds(GR_O_DIMENSION))
        if (drDimension_s d; All().ReadRecord(id, d))
            (std::abs(d.direction.x) > 0.5 ? heights : places).insert(std::lround(drToldLength(d)));
    // The rafter ends at 5000 and 5800, which gives 800. The canopy at 4000 lies 1000 below the
    // level at 5000.
    EXPECT_EQ(heights, (std::multiset<long>{800, 1000})) << "and that of no purlin";
    // Five purlins 2000 apart have four gaps, and the canopy runs from the last line at 10000 to
    // 12800.
    EXPECT_EQ(places.count(2000), 4u) << "between the purlins";
    EXPECT_EQ(places.count(2800), 1u) << "what stands out beyond the last line";
}

TEST_F(RoofPlans, TellTheLevelOfEachPurlinAndNoneOfASlope) {
    BuildSlope();
    OpenDrawingOf("PLAN +5000");
    std::set<std::string> told;
    // Marks and the labels of the views are both searched, as the text about the top of steel must
    // appear in neither.
    for (const int type : {GR_O_MARK, GR_O_DRAWING_VIEWS})
        EachPiece<grprTextPrimitive_ci>(type, [&](int, const grprTextPrimitive_ci& text) { told.insert(text.m_Text); });
    // A purlin sits on its line and is 140 high. At y = 1000 the line is at 5080 and the top at
    // 5220; at y = 5000 it is 5400 and 5540.
    EXPECT_TRUE(told.contains("(+5.220)") && told.contains("(+5.540)")) << testing::PrintToString(told);
    EXPECT_TRUE(told.contains("(+5.000 / +5.800)")) << "the rafter" << testing::PrintToString(told);
    EXPECT_FALSE(std::ranges::any_of(told, [](const std::string& text) { return text.starts_with("Top of steel"); }));
}

TEST_F(RoofPlans, TellTheLevelsOfSteepRaftersButOfNoBraceOrStringer) {
    // There is no SetGrid here: the test uses the grid that a new model comes with, including its
    // level +3600.
    Use("RAFTER", "IPE200", "Middle");
    Beam("0:0:3600", "0:3000:5000");
    Use("STRINGER", "IPE240", "Middle");
    for (const std::string x : {"3000", "4000"}) Beam(x + ":0:3600", x + ":3000:5100");
    Use("TREAD", "PL10*250", "Middle");
    for (int i = 1; i < 10; ++i) {
        // Treads at 150 for every 300, the slope of the stringers, which climb 1500 over 3000.
        const std::string place = ':' + std::to_string(300 * i) + ':' + std::to_string(3600 + 150 * i);
        Beam("3000" + place, "4000" + place);
    }
    Use("BRACE", "L60*60*6", "Middle");
    Beam("6000:0:3600", "6000:3000:4800");
    Use("EAVES", "IPE140", "Middle");
    Beam("6000:0:4800", "6000:3000:4800");
    OpenDrawingOf("PLAN +3600");
    std::vector<std::string> slopes;
    EachPiece<grprTextPrimitive_ci>(GR_O_MARK, [&](int, const grprTextPrimitive_ci& text) {
        if (text.m_Text.find(" / +") != std::string::npos) slopes.push_back(text.m_Text);
    });
    // The rafter is centred on its line, so its top is higher by half its depth measured upright.
    // It rises 1400 over 3000, a length of about 3311, and 100 * 3311 / 3000 is about 110: 3600
    // becomes 3710 and 5000 becomes 5110.
    EXPECT_EQ(slopes, std::vector<std::string>{"(+3.710 / +5.110)"});
}

TEST_F(RoofPlans, TellTheLevelsOfRadialRaftersFromLeftToRight) {
    SetGrid("-7000 7000 7000", "-7000 7000 7000", "0 4000", "+0 +4000");
    Use("RAFTER", "IPE200", "Behind");
    // Six rafters at 60 degrees from each other, between circles of 1000 and 7000: 500 and 866 are
    // the cosine and sine of 60 degrees times 1000. They fall outwards from 4400 to 4000.
    for (const auto& [inner, outer] :
         {std::pair("1000:0", "7000:0"), std::pair("500:866", "3500:6062"), std::pair("-500:866", "-3500:6062"),
          std::pair("-1000:0", "-7000:0"), std::pair("-500:-866", "-3500:-6062"), std::pair("500:-866", "3500:-6062")})
        Beam(std::string(inner) + ":4400", std::string(outer) + ":4000");
    OpenDrawingOf("PLAN +4000", 50);
    std::map<std::string, int> told;
    EachPiece<grprTextPrimitive_ci>(GR_O_MARK, [&](int, const grprTextPrimitive_ci& text) {
        if (text.m_Text.find(" / +") != std::string::npos) ++told[text.m_Text];
    });
    // Read from the left, the three rafters on the right begin at their inner, higher end and the
    // three on the left at their outer, lower end.
    EXPECT_EQ(told, (std::map<std::string, int>{{"(+4.000 / +4.400)", 3}, {"(+4.400 / +4.000)", 3}}));
}

TEST_F(RoofPlans, TellTheLevelOfTheChordsThatTheyShow) {  // whichever chord is the main part of its half of the truss
    SetGrid("0 18000", "0 5000", "0 3000 1600", "+0 +3000 +4600");
    Use("CHORD", "SHS120*6.3", "Middle");
    for (const std::string z : {"3000", "4600"}) {
        Beam("0:0:" + z, "9250:0:" + z);
        Beam("9250:0:" + z, "18000:0:" + z);
    }
    // Use is avoided here because it would set the assembly prefix to WEB. The prefix CHORD stays
    // applied for the webs too.
    Do({"action PartProperties", "set part_attrib name WEB", "set part_attrib profile SHS70*5", "push part_attrib ok"});
    for (int x = 0; x < 18000; x += 1800) {
        const std::string here = std::to_string(x), next = std::to_string(x + 1800);
        Beam(here + ":0:3000", here + ":0:4600");
        // The diagonals are mirrored about the middle at 9000: to the left they fall towards it,
        // to the right they rise away from it.
        Beam(x < 9000 ? here + ":0:4600" : next + ":0:4600", x < 9000 ? next + ":0:3000" : here + ":0:3000");
    }
    Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close"});
    OpenDrawingOf("PLAN +3000");
    std::multiset<std::string> told;
    EachPiece<grprTextPrimitive_ci>(GR_O_MARK, [&](int, const grprTextPrimitive_ci& text) { told.insert(text.m_Text); });
    // Only the two halves of the lower chord are marked, one mark for each. A multiset would show
    // a mark that is written twice.
    EXPECT_EQ(told, (std::multiset<std::string>{"CHORD\\1", "CHORD\\2"}));
}

TEST_F(RoofPlans, ShowAllStepsOfAStairWhoseStringersTheyShow) {
    SetGrid("0 6000", "0 6000", "0 3600", "+0 +3600");
    Use("STRINGER", "UPE200", "Middle");
    Beam("0:0:0", "4500:0:3600");
    Beam("0:1000:0", "4500:1000:3600");
    Use("TREAD", "PL250*40", "Middle");
    for (int i = 1; i < 18; ++i) {
        // Treads at 200 for every 250, as steep as the stringers with 3600 over 4500.
        const std::string x = std::to_string(250 * i), z = std::to_string(200 * i);
        Beam(x + ":0:" + z, x + ":1000:" + z);
    }
    OpenDrawingOf("PLAN +3600", 50);
    // Seventeen treads and two stringers.
    EXPECT_EQ(Shown().size(), 19u);
    std::set<std::string> told;
    EachPiece<grprTextPrimitive_ci>(GR_O_DIMENSION, [&](int, const grprTextPrimitive_ci& text) { told.insert(text.m_Text); });
    // Seventeen treads have sixteen gaps of 250 between them.
    EXPECT_TRUE(told.contains("16x250=4000")) << testing::PrintToString(told);
}

TEST_F(RoofPlans, ListTheMarksOfBeamsThatLieAboveEachOther) {
    SetGrid("0 6000", "0 6000", "0 3600", "+0 +3600");
    Use("BEAM", "HEA300", "Behind");
    // In plan the five beams cover each other completely, so their marks all want the same place.
    for (const std::string z : {"3600", "3200", "2800", "2400", "2000"}) Beam("0:0:" + z, "2000:0:" + z);
    OpenDrawingOf("PLAN +3600", 50);
    std::vector<std::pair<int, drawings::Rect_s>> texts;
    EachPiece<grprTextPrimitive_ci>(GR_O_MARK, [&](int id, const auto& text) { texts.emplace_back(id, RectOf(text)); });
    EXPECT_GE(texts.size(), 5u);
    // Each pair is compared both ways; texts of the same mark are let through, since one mark may
    // consist of several.
    for (const auto& [id, text] : texts)
        for (const auto& [other, its] : texts) EXPECT_TRUE(id == other || !text.Touches(its)) << text.y0 << ' ' << its.y0;
}

TEST_F(RoofPlans, TakeTheLargestScaleThatASheetHolds) {  // where the wanted one finds none
    SetGrid("0 26000", "0 7*5500", "0 4000", "+0 +4000");
    Beam("0:0:4000", "26000:0:4000");
    Beam("0:38500:4000", "26000:38500:4000");
    OpenDrawingOf("PLAN +4000", 50);
    drView_s plan;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().front(), plan));
    // At 1:50 the grid of 26000 by 38500 would take 520 by 770 mm on paper. At 1:75 it is about
    // 347 by 513.
    EXPECT_EQ(plan.scale, 75);
}

TEST_F(RoofPlans, LeadTheMarksOfNarrowPlatesToThem) {  // and don't list them beyond the next ones
    SetGrid("0 6000", "0 5500", "0 4000", "+0 +4000");
    Use("BEAM", "IPE160", "Behind");
    for (const std::string x : {"0", "1500", "3000", "4500", "6000"}) Beam(x + ":0:4000", x + ":5500:4000");
    Do({"action ContourPlateProperties", "set contour_plate_dialog profile PL8", "set contour_plate_dialog position_depth Front",
        "push contour_plate_dialog ok", "action CreateContourPlate"});
    for (const int x : {0, 1500, 3000, 4500}) {
        const std::string left = "keyin " + std::to_string(x), right = "keyin " + std::to_string(x + 1500),
                          end = ',' + std::to_string(5500 - x / 30) + ",4000";
        // The first corner is given again at the end to close the outline.
        Do({left + ",0,4000", right + ",0,4000", right + end, left + end, left + ",0,4000"});
    }
    Do({"action Interrupt"});
    OpenDrawingOf("PLAN +4000", 200);
    size_t plates = 0;
    for (const int id : All().GetObjectIds(GR_O_MARK)) {
        drMark_s mark;
        ASSERT_TRUE(All().ReadRecord(id, mark));
        const auto* part = model::store::Db().Get<db_part_s>(mark.model);
        // Marks of the beams are passed over, and so are marks whose model object is not a part.
        if (!part || !part->profile.starts_with("PL")) continue;
        ++plates;
        const bool isBeside = mark.position == mark.beside;  // without a leader line
        // A mark without a leader has to stay near the building, which runs from 0 to 6000. One
        // set farther out must have a leader, as it couldn't be matched to its plate.
        EXPECT_TRUE(!isBeside || (mark.position.x > -3500 && mark.position.x < 7500)) << mark.shown << ' ' << mark.position.x;
    }
    // Makes sure that the loop has met plates at all; there are four in the model.
    EXPECT_GE(plates, 3u);
}

TEST_F(RoofPlans, AndElevationsSetOutTheHeadOfAColumnThatLeansOutwards) {
    SetGrid("0 6000", "0 5000", "0 5000", "+0 +5000");
    Use("COLUMN", "HEA300", "Middle");
    Beam("0:0:0", "0:-882:5000");
    Beam("0:5000:0", "0:5000:5000");
    Use("EDGE", "HEA300", "Middle");
    Beam("0:-1500:0", "6000:-1500:0");  // stands farther out
    OpenDrawingOf("GRID 1");
    std::multiset<long> told;
    for (const int id : All().GetObjectIds(GR_O_DIMENSION))
        if (drDimension_s d; All().ReadRecord(id, d)) told.insert(std::lround(drToldLength(d)));
    // The head stands 882 out from the line and the edge beam 1500, so the rest between them is
    // 618.
    EXPECT_TRUE(told.contains(882) && told.contains(1500 - 882)) << testing::PrintToString(told);
}

TEST_F(RoofPlans, LeaveTheHeadOfALeaningColumnToThePlanInWhichItIs) {
    SetGrid("0 6000", "0 5000", "0 6000", "+0 +6000");
    Use("COLUMN", "HEA300", "Middle");
    Beam("6000:0:0", "7500:0:6000");
    // The head is 1500 out from the line at 6000, a measure that belongs to the upper plan and
    // must be absent from the lower one.
    for (const char* plan : {"PLAN +0", "PLAN +6000"}) {
        OpenDrawingOf(plan);
        std::multiset<long> told;
        for (const int id : All().GetObjectIds(GR_O_DIMENSION))
            if (drDimension_s d; All().ReadRecord(id, d)) told.insert(std::lround(drToldLength(d)));
        EXPECT_EQ(told.contains(1500), plan == std::string("PLAN +6000")) << plan << testing::PrintToString(told);
        All().CloseBackgroundDrawing();
        // The drawing is deleted so that the next round can again find its own under the mark [1].
        Do({"action DrawingList", "push Drawing_selection select_all", "answer Delete 1", "push Drawing_selection dia_draw_select_delete"});
    }
}

TEST_F(RoofPlans, TellHowHighARafterIsAtTheColumnThatCutsItShort) {
    Do({"action ColumnProperties", "set column_attrib profile HEA200", "set column_attrib rotation Top", "set column_attrib bottom 0",
        "set column_attrib top 3610", "push column_attrib apply", "action CreateColumn", "keyin 0,0", "action Interrupt",
        "set column_attrib top 3100", "push column_attrib ok", "action CreateColumn", "keyin 0,5000", "action Interrupt"});
    // Taken while the second, lower column is still the newest part, as the rafter comes next.
    const int low = productmodel::Structural().ObjectIds(DB_PART).back();
    Use("RAFTER", "IPE330", "Behind");
    Beam("0:0:3600", "0:5000:3000");
    // The connections are made before the column moves, so that the end of the rafter goes with it
    // from y = 5000 to 4400.
    Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close",
        "objects " + std::to_string(low), "action MoveTranslate", "push Move dia_move_clear", "set Move dy -600",
        "push Move dia_move_apply", "push Move dia_move_ok"});
    OpenDrawingOf("PLAN +3600");
    std::set<std::string> told;
    EachPiece<grprTextPrimitive_ci>(GR_O_MARK, [&](int, const grprTextPrimitive_ci& text) { told.insert(text.m_Text); });
    // The rafter falls 600 over 5000, or 0.12. At the moved column that makes 3600 - 4400 * 0.12 =
    // 3072 instead of the 3000 at the end of its line.
    EXPECT_TRUE(told.contains("(+3.600 / +3.072)")) << testing::PrintToString(told);
}

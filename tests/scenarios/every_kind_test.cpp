/*
 * Checks what two views show for objects that are rarer than beams and plates, from measurements
 * and weld marks to analysis markers. The fixture makes a model with one plate, the plan View_01,
 * which is read as a text dump, and a shaded view, which is read as a picture. A test looks at one
 * of them before and after an action and judges the difference alone, so the plate itself doesn't
 * count. Where a test inserts objects itself, it commits them before it reads the plan; Seen
 * commits by itself.
 */
#include <gtest/gtest.h>

#include <regex>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "commands/model/measure_workers.h"
#include "corpa/objects/co_objects.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/rules.h"
#include "corpa/records/component.h"
#include "corpa/records/types.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/engine/definitions.h"
#include "dialogs/object/engine/records.h"
#include "geometry/vector_math.h"
#include "indexa/bolts.h"
#include "lineara/lineara.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/dgl/analysis_markers.h"
#include "view/dgl/object_highlight.h"
#include "view/scene/graphics_objects.h"
#include "view/selection/selection_table.h"
#include "view/table/e3_view.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"

// The rarer things that views show, in the standard plan and in a rendered view of a plate of 800 × 500 whose top lies at 10.

namespace {

class EveryKind : public testing::Test {
protected:
    EveryKind() {
        system.NewModel();
        db_part_s part = Of("PL20");
        plate = models().CreatePlate(part, {{1000, 2000, 0}, {1800, 2000, 0}, {1800, 2500, 0}, {1000, 2500, 0}});
        models().CommitChanges();
        view = openShadedView();
        applView_t record;
        applGetViewRecord(record, view);
        // Clears the nine lowest flags and then sets bits 1, 3, 5 and 8 of them, as 0x12A is 256 +
        // 32 + 8 + 2. The higher flags stay as the view had them, so the mesh test can add bit 24
        // later.
        record.flags_c = (record.flags_c & ~0x1FFu) | 0x12A;  // parts, bolts, holes and welds exactly
        record.box_min = {500, 500, -1000};
        record.box_max = {5000, 5000, 1000};
        applUpdateViewRowAndRedraw(record);
    }

    static db_part_s Of(const char* profile) {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        part.group = "3";
        return part;
    }
    static std::string Plan() { return lineara::Dump(dxw_findworld("View_01")); }
    // Joins the texts of the plan to one string before and after act, and returns the later string
    // from the first character that differs. This gives what was added as long as new texts are
    // dumped behind the old ones. If act adds no text, the result is empty.
    static std::string TextsAfter(const std::function<void()>& act) {  // that it adds to the plan
        const auto texts = [] {
            const std::string plan = Plan();
            const std::regex text("attributetext \"([^\"]*)\"");
            std::string all;
            for (std::sregex_iterator at(plan.begin(), plan.end(), text), end; at != end; ++at) all += at->str(1) + ' ';
            return all;
        };
        const std::string before = texts();
        act();
        const std::string after = texts();
        return {std::ranges::mismatch(before, after).in2, after.end()};
    }
    // The camera has to be set before the first picture, as both must show the same section. At 2
    // mm per pixel a thing of 600 mm gives a difference 300 pixels wide. act runs with this view
    // as the current world, since calls such as dglDrawAnalysisCross aren't told a view.
    ViewPicture::Difference_s Seen(const Vector_c& direction, const std::function<void()>& act) const {  // at 2 mm per pixel
        lookAt(view, {1400, 2250, 0}, direction, 2);
        const ViewPicture before(view);
        wrld_set_current_world(view);
        act();
        models().CommitChanges();
        return ViewPicture(view).From(before);
    }

    static constexpr Vector_c fromAbove{0, 0, -1}, fromFront{0, 1, 0};
    System system;
    int plate = 0, view = 0;
};

}  // namespace

TEST_F(EveryKind, BoltSpacingsAndAnArcAreMeasuredInThePlan) {
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 20;
    bolts.hole = 22;
    bolts.cutLength = 100;
    bolts.positions = {{0, -80, 0}, {0, 80, 0}, {200, -80, 0}, {200, 80, 0}};
    models().CreateBolts(bolts, {plate}, {1200, 2100, 0}, {1200, 2400, 0});  // along y
    models().CommitChanges();
    // The bolts stand at y 2100 and 2300 and at x 1120 and 1280. Along y the plate from 2000 to
    // 2500 gives 100, 200 and 200; across it, from 1800 back to 1000, it gives 520, 160 and 120.
    EXPECT_EQ(TextsAfter([&] { cmdScrewMeasure(bolts.id, plate, 1); }), "100.00 200.00 200.00 520.00 160.00 120.00 ");

    double radius = 0, length = 0;
    // The second point lies between the ends: from 0° over 180° to 270° the arc has three quarters
    // of a circle, 1.5 · π · 500 = 2356.19. Three points on one line have no circle, so no text
    // may come, and the sum of 0 shows that the results of the first call were reset.
    EXPECT_EQ(TextsAfter([&] { cmdArcMeasure({500, 0, 0}, {-500, 0, 0}, {0, -500, 0}, radius, length, 1); }), "2356.19 500 ");
    EXPECT_EQ(TextsAfter([&] { cmdArcMeasure({0, 0, 0}, {100, 0, 0}, {300, 0, 0}, radius, length, 1); }), "");
    EXPECT_EQ(radius + length, 0);
}

TEST_F(EveryKind, ADistanceShowsWhileItsPartIsSelected) {
    coPlane_c plane;
    // The plane stands at x 700 and the plate begins at 1000, which gives the 300 of the distance
    // and of its text.
    plane.Record().p = {{{700, 0, 0}, {700, 600, 0}, {700, 0, 400}}};
    plane.Insert();
    db_distance_s distance;
    distance.object = plate;
    distance.subObject = 1;
    distance.plane = plane.GetId();
    distance.value = 300;
    distance.direction = {1, 0, 0};
    const int id = model::objects::Insert(distance);
    models().CommitChanges();
    for (const bool isSelected : {false, true, false}) {
        isSelected ? void(selt_select_object(SELT_ADD, plate, 0, SEL_PART)) : void(selt_unselect_all());
        EXPECT_EQ(Plan().find("\"300.00 (300.00, 0.00, 0.00)\"") != std::string::npos, isSelected);
        EXPECT_EQ(glIsObjectShown(id, 0, 0, 93, view), isSelected);
    }
}

TEST_F(EveryKind, AMacroHasItsSymbolAndLeavesTheDialogOfAnotherAlone) {
    od_select_object_dialog("macro");
    od_create_object(777, "Stairs", 0)->symbolNumber = 5;
    od_create_object(778, "Railing", 0);
    od_select_object(778);
    db_macro_c_tag macro;
    macro.joint_no = 777;
    macro.frame = {{{1200, 2600, 0}, {2200, 2600, 0}, {1200, 3600, 0}}};
    macro.points = {macro.frame[0], macro.frame[1]};
    EXPECT_GT(Seen(fromAbove, [&] { macro.id = model::objects::Insert(macro); }).pixels, 50);
    EXPECT_NE(Plan().find(" id " + std::to_string(macro.id) + '\n'), std::string::npos);
    EXPECT_EQ(od_find_object_dialog("macro")->current->number, 778);
}

TEST_F(EveryKind, AMeshIsSeenAsLargeAsItIsAlsoInAFastView) {
    db_rebar_s mesh;
    mesh.part = plate;
    mesh.kind = REBAR_MESH_RECTANGLE;
    mesh.size = mesh.crossSize = "8";
    mesh.grade = "B500A";
    mesh.group = 2;
    mesh.polygons = {{{{1100, 2100, 50}, {1800, 2100, 50}, {1800, 2800, 50}}}, {{{1100, 2100, 50}, {1800, 2100, 50}}}};
    mesh.length = 600;
    mesh.width = 300;
    mesh.spacings = mesh.crossSpacings = {100};
    mesh.overhangs = {50, 50, 50, 50};
    applView_t record;
    applGetViewRecord(record, view);
    record.flags_c |= 1u << 24;  // reinforcement as lines
    applUpdateViewRowAndRedraw(record);
    const auto seen = Seen(fromAbove, [&] { model::objects::Insert(mesh); });
    EXPECT_NEAR(seen.width, 300, 3);
    EXPECT_NEAR(seen.height, 150, 3);
}

TEST_F(EveryKind, AStudStandsOnItsPartAndMakesNoHole) {
    db_bolt_s stud;
    ASSERT_TRUE(catalogs::BoltCatalog_i::Get()->GetStudStandard(stud.standard, 1, {}));
    stud.size = 19;
    stud.hole = 21;
    stud.length = 100;
    stud.positions = {{}};
    const size_t corners = models().GetVertices(plate).size();
    EXPECT_NEAR(Seen(fromFront, [&] { models().CreateBolts(stud, {plate}, {1400, 2250, 10}, {1500, 2250, 10}); }).height, 50, 2);
    EXPECT_EQ(models().GetVertices(plate).size(), corners);
    EXPECT_EQ(models().GetBoltPositions(stud.id).at(0).parts, 1);
}

TEST_F(EveryKind, AWeldMarkTellsOfAWeldAllAroundAndFollowsTheStyle) {
    db_part_s post = Of("PL100*100");
    models().CreateBeam(post, {1050, 2250, 10}, {1050, 2250, 200});
    models().CommitChanges();
    const auto markOf = [&](bool isAround, bool isAisc) {
        optOptions_c::Get().SetBool("QZ_AISC_WELD_MARK", isAisc);
        db_weld_s weld;
        db_seam_s& seam = weld.seams[0];
        weld.around = isAround;
        seam.type = 10;
        seam.prefix = "a";
        seam.size = 8;
        seam.length = 50;
        seam.pitch = 150;
        seam.intermittent = 1;
        const int id = models().CreateWeld(weld, plate, post.id);
        models().CommitChanges();
        const auto seen = Seen(fromFront, [&] { dglHighlightObjectInWorld(id, 0, 13, DGL_SELECTED, view); });
        models().DeleteObject(id);
        models().CommitChanges();
        return seen;
    };
    const auto plain = markOf(false, false), aisc = markOf(true, true), around = markOf(true, false);
    EXPECT_GT(around.pixels, plain.pixels + 15);
    EXPECT_LT(aisc.width, around.width) << "50-150 in place of 50 (150)";
}

TEST_F(EveryKind, TheLinesOfAnalysisMarkersGoWithTheRest) {
    int counter = 0;
    EXPECT_GT(Seen(fromAbove, [&] { dglDrawAnalysisCross({1400, 2250, 100}, 200, counter); }).width, 190);
    // More than 190 pixels are more than 380 mm, so the cross reaches about 200 to both sides.
    // Removing it has to change the picture just as widely as drawing it did.
    EXPECT_GT(Seen(fromAbove, dglRemoveAnalysisMarkers).width, 190);
}

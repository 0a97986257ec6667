// Concrete drawings when the building changes late: what a sheet says after its update is what a new one would say.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <set>
#include <string>
#include <vector>

#include "geometry/vector_math.h"
#include "plana/dimension_line.h"
#include "plana/drawings.h"
#include "plana/presentation.h"
#include "plana/records/objects.h"
#include "support/steps.h"

namespace {

class LateConcrete : public Steps {
protected:
    static void OpenDrawingOf(const std::string& view) {
        Play(
            "action NumberModified\n"
            "action GridViews\n"
            "push dia_grid_views_dialog grid_views_create\n"
            "push dia_grid_views_dialog grid_views_cancel\n"
            "action CreateGADrawing\n"
            "select \"Create GA-drawing\" dia_view_name_list \"" +
            view +
            "\"\n"
            "set \"Create GA-drawing\" dia_open_drawing 1\n"
            "push \"Create GA-drawing\" create");
    }
    static void SetLevels(const std::string& levels, const std::string& names) {
        Play("set dia_grid_dialog chkbutMagnetic_1 1\nset dia_grid_dialog dia_grid_zcoord \"" + levels +
             "\"\nset dia_grid_dialog dia_grid_ztext \"" + names +
             "\"\nanswer \"New coordinates\" 1\npush dia_grid_dialog grid_modify\npush dia_grid_dialog grid_close");
    }
    static void Update() {
        Play(
            "action NumberModified\n"
            "action DrawingList\n"
            "push Drawing_selection select_all\n"
            "push Drawing_selection dia_draw_select_update\n"
            "activate Drawing_selection dia_draw_select_list 1");
    }
    static drawings::Drawings_i& All() { return *drawings::Drawings_i::Get(); }
    static std::multiset<int> Told() {
        std::multiset<int> told;
        for (const int id : All().GetObjectIds(GR_O_DIMENSION))
            if (drDimension_s d; All().ReadRecord(id, d)) told.insert(int(std::lround(drToldLength(d))));
        return told;
    }
    static drView_s View(size_t number) {
        drView_s view;
        EXPECT_TRUE(All().ReadRecord(All().GetViews().at(number), view));
        return view;
    }
};

}  // namespace

TEST_F(LateConcrete, KeepAWallUprightWhoseFootSlopesMore) {
    Play(
        "action CreateConcreteSlab\n"
        "keyin 0,0,2500\n"
        "keyin 25000,0,0\n"
        "keyin 25000,0,3600\n"
        "keyin 0,0,3600\n"
        "keyin 0,0,2500\n"
        "action Interrupt\n"
        "action SelectAll\n"
        "action NumberModified\n"
        "action CreateCastUnitDrawings\n"
        "action CreateGrid");
    SetLevels("0 5000 3600", "+0 +5000 +8600");
    Update();
    const std::multiset<int> told = Told();
    EXPECT_TRUE(told.contains(25000));
    EXPECT_EQ(*told.rbegin(), 25000) << "nothing is measured along the slope";
}

TEST_F(LateConcrete, ShowThePlanOfAStoreyAtItsNewLevelWhateverOtherGridsHave) {
    Play(
        "action CreateConcretePanel\n"
        "keyin 0,0,3600\n"
        "keyin 6000,0,3600\n"
        "keyin 6000,0,3600\n"
        "action Interrupt\n"
        "plan\n"
        "pick \"View_02 window_1\" 6000 3000 0\n"
        "action acmd_display_selected_object_dialog\n"
        "set dia_grid_dialog dia_grid_x0 -30000\n"
        "push dia_grid_dialog grid_create");
    OpenDrawingOf("PLAN +3600");
    Play(
        "action SaveDrawing\n"
        "action CloseDrawing\n"
        "pick \"View_02 window_1\" 6000 3000 0\n"
        "push dia_grid_dialog grid_get");
    SetLevels("0 3900 3600", "+0 +3900 +7500");
    Update();
    EXPECT_EQ(View(0).name, "PLAN +3900");
}

TEST_F(LateConcrete, TakeLevelsAndDetailsAlongWithAWindow) {
    Play(
        "action ConcretePanelProperties\n"
        "set diaConcretePanel profile 3000*240\n"
        "push diaConcretePanel ok\n"
        "action CreateConcretePanel\n"
        "keyin 0,0,0\n"
        "keyin 12000,0,0\n"
        "keyin 12000,0,0\n"
        "action Interrupt\n"
        "view3d 0 0\n"
        "action CutWithPolygon\n"
        "pick \"View_02 window_1\" 5000 0 500\n"
        "keyin 2000,0,900\n"
        "keyin 3510,0,900\n"
        "keyin 3510,0,2410\n"
        "keyin 2000,0,2410\n"
        "keyin 2000,0,900\n"
        "action Interrupt");
    OpenDrawingOf("GRID A");
    Play(
        "action CreateLevelMark\n"
        "pick \"View_10 window_1\" 138.4 197.5 0\n"
        "action Interrupt\n"
        "action DetailView\n"
        "pick \"View_10 window_1\" 108.2 197.5 0\n"
        "pick \"View_10 window_1\" 115 197.5 0\n"
        "pick \"View_10 window_1\" 95 190 0\n"
        "pick \"View_10 window_1\" 340 120 0\n"
        "action Interrupt");
    const Vector_c before = View(1).system.origin;
    Play(
        "action SaveDrawing\n"
        "action CloseDrawing\n"
        "pick \"View_02 window_1\" 2000 0 1500\n"
        "action MoveTranslate\n"
        "set Move dx 300\n"
        "set Move dz 100\n"
        "push Move dia_move_apply\n"
        "close Move");
    Update();
    const Vector_c way = View(1).system.origin - before;
    EXPECT_NEAR(way.x, 300, 0.1) << "the detail";
    EXPECT_NEAR(way.z, 100, 0.1);
    std::vector<double> levels;
    for (const int id : All().GetObjectIds(GR_O_TEXT))
        if (drText_s text; All().ReadRecord(id, text) && text.has_level) levels.push_back(text.level);
    ASSERT_EQ(levels.size(), 1u);
    EXPECT_NEAR(levels[0], 1000, 0.1);
}

TEST_F(LateConcrete, ShowAFloorThatFallsOutOfTheDepthOfThePlanWholly) {
    Play(
        "action CreateConcreteSlab\n"
        "keyin 0,0,2400\n"
        "keyin 25000,0,1200\n"
        "keyin 25000,10000,1200\n"
        "keyin 0,10000,2400\n"
        "keyin 0,0,2400\n"
        "action Interrupt");
    OpenDrawingOf("PLAN +3600");
    const double scale = View(0).scale;
    std::set<long> upright;  // where lines run across it
    for (const int id : All().GetObjectIds(GR_O_DRAWING_PART))
        if (const auto tree = All().CreatePresentation(*All().GetObjectById(id)))
            grprForEach(*tree, [&](const grprPrimitive_c& piece, auto*) {
                const auto box = grprGetExtrema(piece);
                if (box.max.x - box.min.x < 0.1 && box.max.y - box.min.y > 1) upright.insert(std::lround(box.min.x * scale / 100));
            });
    ASSERT_EQ(upright.size(), 2u) << "both ends alone";
    EXPECT_NEAR(double(*upright.rbegin() - *upright.begin()), 250, 2);
}

TEST_F(LateConcrete, MarkOnlyTheWallsOfTheStoreyThatAPlanShows) {
    Play(
        "action ConcretePanelProperties\n"
        "set diaConcretePanel profile 3400*240\n"
        "push diaConcretePanel ok\n"
        "action CreateConcretePanel\n"
        "keyin 3000,1000,0\n"
        "keyin 3000,9000,0\n"
        "keyin 3000,9000,0\n"
        "keyin 3000,1000,3600\n"
        "keyin 3000,9000,3600\n"
        "keyin 3000,9000,3600\n"
        "action Interrupt");
    OpenDrawingOf("PLAN +3600");
    const Ids_t marks = All().GetObjectIds(GR_O_MARK);
    ASSERT_EQ(marks.size(), 1u);
    drMark_s mark;
    ASSERT_TRUE(All().ReadRecord(marks[0], mark));
    EXPECT_TRUE(mark.merged.empty());
}

#include "view/selection/model_selection.h"

#include <gtest/gtest.h>

#include <chrono>

#include "commands/acmd_command_stack.h"
#include "corpa/model/model.h"
#include "corpa/records/crud.h"
#include "fenestra/commands.h"
#include "fundora/cancel.h"
#include "fundora/text.h"
#include "shell/startup/appl_model_summary.h"
#include "shell/startup/appl_script.h"
#include "shell/windows/application_window.h"
#include "support/system.h"
#include "view/selection/hierarchic_level.h"
#include "view/selection/select_switches.h"
#include "view/selection/selection_table.h"
#include "view/selection/view_switches.h"

namespace drive = fenestra::drive;

namespace {

constexpr int shift = 4, control = 8, altKey = 18;

// Two columns and the beam between them, clear of the lines of the grid.
class Clicks : public testing::Test {
protected:
    Clicks() {
        system.NewModel();
        system.Run("acmd_create_column", "", {"pos#2000:3000:0"});
        system.Run("acmd_create_column", "", {"pos#10000:3000:0"});
        system.Run("acmd_create_part_by_two_points", "beam", {"pos#2000:3000:0", "pos#10000:3000:0"});
        das_sendmessage("INTERRUPT");
        const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
        left = parts.at(0), right = parts.at(1), beam = parts.at(2);
    }
    ~Clicks() override {
        Switch([](sel_select_filter_t& switches) { switches = {}; });
        sel_reset_hierarchic_level();
        gl_set_crossing_selection(0);
        acmd_forget_last_pick_point();
    }

    static void Switch(void (*change)(sel_select_filter_t&)) { change(sel_get_select_switches()), sel_apply_switches_to_picker(); }
    static model::Model_i& library() { return *model::Model_i::Get(); }
    Ids_t Click(double x, double y, int keys = 0) {
        EXPECT_TRUE(drive::Click(view, x, y, 1, keys));
        return selt_get_selected_ids();
    }
    Ids_t Drag(double x1, double y1, double x2, double y2, int keys = 0) {
        EXPECT_TRUE(drive::Drag(view, x1, y1, x2, y2, 1, keys));
        return selt_get_selected_ids();
    }

    System system;
    std::string view = "View_01 window_1";
    int left, right, beam;
};

}  // namespace

TEST_F(Clicks, SelectAddToggleAndClear) {
    EXPECT_EQ(Click(2000, 3000), Ids_t{left}) << "not the beam that ends there";
    EXPECT_EQ(Click(4000, 3000), Ids_t{beam});
    EXPECT_EQ(Click(10000, 3000, shift), (Ids_t{beam, right}));
    EXPECT_EQ(Click(10000, 3000, shift), (Ids_t{beam, right}));
    EXPECT_EQ(Click(4000, 3000, control), Ids_t{right});
    EXPECT_EQ(Click(2000, 3000, control), (Ids_t{right, left}));

    EXPECT_EQ(Click(4000, 9000), Ids_t{1}) << "beside all objects lies the view";
    EXPECT_EQ(selt_count_rows_of_type(false, DB_VIEW), 1);
    Switch([](sel_select_filter_t& switches) { switches.sel_views = 0; });
    EXPECT_EQ(Click(4000, 3000 + 150 + selt_kit_pick_tolerance(view.c_str()) / 2), Ids_t{beam}) << "near enough";
    EXPECT_EQ(Click(4000, 9000), Ids_t{});
}

TEST_F(Clicks, AWindowTakesWhatIsInsideOrWhatItCrosses) {
    EXPECT_EQ(Drag(1000, 2000, 4000, 4000), Ids_t{left});
    EXPECT_EQ(Drag(9000, 2000, 11000, 4000, shift), (Ids_t{left, right}));
    EXPECT_EQ(Drag(1000, 2000, 11000, 4000, control), Ids_t{beam});
    EXPECT_EQ(Drag(4000, 2000, 1000, 4000), (Ids_t{left, beam})) << "drawn to the left";
    gl_set_crossing_selection(1);
    EXPECT_EQ(Drag(9000, 2000, 11000, 4000), (Ids_t{right, beam}));
}

TEST_F(Clicks, ADoubleClickOpensTheDialogThatChangesThePart) {
    EXPECT_TRUE(vgRunScriptLine(R"(doubleclick "View_01 window_1" 10000 3000)", nullptr));
    EXPECT_EQ(selt_get_selected_ids(), Ids_t{right});
    EXPECT_EQ(drive::Text("column_attrib", "profile"), "HEA400") << drive::Dump("column_attrib");
}

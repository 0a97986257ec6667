#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "commands/acmd_command_stack.h"
#include "fenestra/commands.h"
#include "fenestra/drive.h"
#include "fenestra/menus.h"
#include "fenestra/workareas.h"
#include "fundora/text.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

// A 2-D view of the model: what is clicked there goes the whole way through the dialog kit.
class CommandRoad : public testing::Test {
protected:
    CommandRoad() {
        const int place[] = {0, 0, 1000, 1000};
        const double area[] = {0, 0, 10000, 10000};
        daw_createworkarea(view, "FNK_MDI_PARENT", place, "View_01", "Plan");
        daw_displayworkarea(view, area);
        da_addcallbacks(extra);
    }
    ~CommandRoad() override {
        das_sendmessage("INTERRUPT");
        daw_deleteworkarea(view);
    }

    System system;
    static constexpr const char* view = "View_01 window_1";
    static inline std::string trace;

    static int showPoints(acmd_context_t* context, void*, const char* parameter) {
        trace += parameter;
        Vector_c point;
        std::vector<Vector_c> points;
        for (int i = 1; i <= acmd_context_count(context); ++i) {
            if (acmd_context_get_point(context, i, point))
                points = {point};
            else if (!acmd_context_get_points(context, i, points))
                continue;
            for (const Vector_c& p : points) trace += tools::FormatText(" %g,%g", p.x, p.y);
        }
        acmd_context_clear(*context);
        trace += '\n';
        return 0;
    }
    static inline const da_userfunc_entry_t extra[] = {{"test_show_points", da_bind<showPoints>}, {nullptr, nullptr}};
};

}  // namespace

TEST_F(CommandRoad, PicksReachTheCommand) {
    ASSERT_EQ(das_startcommand("ail_create_column", ""), 0);
    EXPECT_STREQ(acmd_stack_get_command_name(), "ail_create_column");
    EXPECT_EQ(acmd_get_context_depth(), 1);
    EXPECT_TRUE(dam_isactionenabled("NextPosition"));
    EXPECT_TRUE(drive::Click(view, 3000, 4000));
    EXPECT_NE(system.TakeLog().find("acmd_create_column"), std::string::npos);
    das_sendmessage("INTERRUPT");
    EXPECT_EQ(acmd_get_context_depth(), 0);
    EXPECT_FALSE(dam_isactionenabled("NextPosition"));
}

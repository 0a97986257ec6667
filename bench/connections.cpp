// What an end plate costs: the first one, which starts its application; one more among 1,000 and among 100,000 parts; and the share of
// the way between the programs. The exit code is 1 when a target is missed.

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>

#include "base/model_library.h"
#include "corpa/records/component.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dialogs/object/dialog_dispatch.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace {

double milliseconds(clockid_t clock) {
    timespec now;
    clock_gettime(clock, &now);
    return now.tv_sec * 1e3 + now.tv_nsec / 1e6;
}

int member(const char* profile, Vector_c a, Vector_c b) {
    db_part_s part;
    part.profile = profile;
    part.material = "S235JR";
    part.up = {0, 1, 0};
    return models().CreateBeam(part, a, b);
}

struct Cost_s {
    double wall, own;  // own: the processor time of the system, which is what the commands would cost if they were called directly
};

Cost_s connectOne() {
    static double y = 0;
    y -= 1000;
    const int column = member("HEA240", {0, y, 0}, {0, y, 4000}), beam = member("IPE400", {0, y, 3000}, {6000, y, 3000});
    models().CommitChanges();
    const Cost_s start{milliseconds(CLOCK_MONOTONIC), milliseconds(CLOCK_THREAD_CPUTIME_ID)};
    db_joint_c_tag joint;
    joint.joint_no = 101;
    const int id = models().InsertComponent(joint, column, {beam}, {});
    models().CommitChanges();
    const Cost_s cost{milliseconds(CLOCK_MONOTONIC) - start.wall, milliseconds(CLOCK_THREAD_CPUTIME_ID) - start.own};
    EXPECT_EQ(models().GetJointStatus(id), 0);
    return cost;
}

Cost_s usualCostAmong(size_t parts) {
    for (size_t i = model::store::Db().Count(DB_PART); i < parts; ++i) {
        const Vector_c at{i % 300 * 7000.0, i / 300 * 1000.0, 0};
        member("IPE400", at, {at.x + 6000, at.y, 0});
    }
    std::vector<Cost_s> costs(41);
    std::ranges::generate(costs, connectOne);
    std::ranges::sort(costs, {}, &Cost_s::wall);
    const Cost_s usual = costs[costs.size() / 2];
    std::fprintf(stderr, "among %6zu parts: %.2f ms, of which the system works %.2f ms\n", parts, usual.wall, usual.own);
    return usual;
}

double costOfGetAndModify() {  // of the last one, in the system's own time
    selt_unselect_all();
    selt_select_object(SELT_ADD, models().db_last_object_id(DB_JOINT), 0, SEL_JOINT);
    dia_set_dialog_from_selection("");
    std::vector<double> costs;
    for (int thickness = 11; thickness < 32; ++thickness) {
        const double start = milliseconds(CLOCK_THREAD_CPUTIME_ID);
        fenestra::drive::PressButton("joint_101", "get_button");
        fenestra::drive::Type("joint_101", "tpl1", std::to_string(thickness));
        EXPECT_TRUE(fenestra::drive::PressButton("joint_101", "modify_button"));
        costs.push_back(milliseconds(CLOCK_THREAD_CPUTIME_ID) - start);
    }
    std::ranges::sort(costs);
    std::fprintf(stderr, "Get and Modify: %.2f ms\n", costs[costs.size() / 2]);
    return costs[costs.size() / 2];
}

}  // namespace

TEST(Connections, MeetTheirTargets) {
    System system;
    system.NewModel();
    const double first = connectOne().wall;
    std::fprintf(stderr, "the first one: %.0f ms\n", first);
    const Cost_s few = usualCostAmong(1000);
    const double changeAmongFew = costOfGetAndModify();
    const Cost_s many = usualCostAmong(100'000);
    EXPECT_LT(costOfGetAndModify(), 2 * changeAmongFew);
    EXPECT_LT(first, 300);
    EXPECT_LT(many.own, 2 * few.own);
    EXPECT_LT(few.wall, 3 * few.own);
}

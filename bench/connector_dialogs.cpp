// Get and Modify of one bolt group and of one weld, among 1,000 and among 100,000 parts. The exit code is 1 when the cost more than
// doubles.

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <ctime>

#include "base/model_library.h"
#include "corpa/store/store.h"
#include "dialogs/object/dialog_dispatch.h"
#include "model/operations/part_creation.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace {

namespace drive = fenestra::drive;

// Joins one pair of beams by a bolt group and a weld and measures Get and Modify on both through
// their dialogs, among few parts and then among many. The same two objects are measured each time,
// so that only the model around them differs. fillUpTo adds the parts still missing, which lets
// the test grow one model instead of building a second.
void fillUpTo(size_t parts) {
    for (size_t i = model::store::Db().Count(DB_PART); i < parts; ++i) {
        // Part 601 gets x = 300 % 300 = 0, y = 1 * 1000 and z = 400, right above part 600.
        const Vector_c at{i / 2 % 300 * 7000.0, i / 600 * 1000.0, i % 2 * 400.0};  // in pairs, one upon the other
        db_part_s part;
        part.profile = "IPE400";
        part.material = "S235JR";
        models().CreateBeam(part, at, {at.x + 6000, at.y, at.z});
    }
    models().CommitChanges();
}

double costOfGetAndModify(int id, const char* dialog, const char* field) {  // processor time
    selt_unselect_all();
    selt_select_object(SELT_ADD, id, 0, models().dbGetObjectType(id));
    EXPECT_TRUE(dia_set_dialog_from_selection(""));
    std::vector<double> costs;
    for (int i = 0; i < 41; ++i) {
        const std::clock_t start = std::clock();
        // The value goes from 3 to 7 and round again, so each Modify brings another one than the
        // round before.
        EXPECT_TRUE(drive::PressButton(dialog, "get") && drive::Type(dialog, field, std::to_string(3 + i % 5)) &&
                    drive::PressButton(dialog, "modify"));
        costs.push_back(1e3 * double(std::clock() - start) / CLOCKS_PER_SEC);
    }
    std::ranges::sort(costs);
    // The middle of 41 sorted times, so a few slow rounds do not count.
    std::fprintf(stderr, "%s among %zu parts: %.2f ms\n", dialog, size_t(model::store::Db().Count(DB_PART)), costs[20]);
    return costs[20];
}

}  // namespace

TEST(ConnectorDialogs, CostTheSameInLargeModels) {
    System system;
    system.NewModel();
    fillUpTo(1000);
    const Ids_t parts = model::store::Db().Ids(DB_PART);
    // The bolts lie at z = 200, halfway between the axes of a pair at 0 and 400.
    const int bolts = cmdCreateBoltGroup({parts[0], parts[1]}, {100, 0, 200}, {500, 0, 200}), weld = cmdCreateWeld(parts[0], {parts[1]});
    models().CommitChanges();
    const auto ofBolts = [&] { return costOfGetAndModify(bolts, "screw_attrib", "sp_tolerance"); };
    const auto ofWeld = [&] { return costOfGetAndModify(weld, "welding_attrib", "txtFldSize"); };
    // Has to be measured before the model grows.
    const double boltsAmongFew = ofBolts(), weldAmongFew = ofWeld();
    fillUpTo(100'000);
    EXPECT_LT(ofBolts(), 2 * boltsAmongFew);
    EXPECT_LT(ofWeld(), 2 * weldAmongFew);
}

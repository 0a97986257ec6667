#include <gtest/gtest.h>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/part.h"
#include "fenestra/lists.h"
#include "support/system.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

namespace {

constexpr const char *browser = "diaModelBrowser", *tree = "model_tree";
constexpr int firstRow = 1'000'000;

void select(int id) {
    selt_unselect_all();
    selt_select_object(13, id, 0, sel_get_object_select_type(id));
    sel_notify_listeners();
}

}  // namespace

TEST(ModelBrowser, FollowsTheModelAndIsFollowed) {
    System system;
    system.NewModel();
    db_part_s part;
    part.profile = "HEA300", part.material = "S235JR";
    Ids_t beams;
    for (const double y : {0, 1000}) beams.push_back(models().CreateBeam(part, {0, y, 0}, {5000, y, 0}));
    models().CommitChanges();
    ASSERT_TRUE(drive::RunAction("ModelBrowser"));

    std::vector<int> rows;  // of both beams, whatever else is listed
    for (int row = firstRow; row < firstRow + 10; ++row)
        if (drive::SelectTreeRow(browser, tree, row))
            if (const std::vector<int> selected = selt_get_selected_ids(); selected.size() == 1 && std::ranges::count(beams, selected[0]))
                rows.push_back(selected[0]);
    EXPECT_EQ(rows, beams);

    const auto selectedRow = [] {
        const diaCurrentDialogScope_c current{browser};
        int row = 0;
        dad_treegetrowselected(tree, nullptr, &row, nullptr, nullptr);
        return row;
    };
    select(beams[0]);
    const int first = selectedRow();
    select(beams[1]);
    EXPECT_EQ(selectedRow(), first + 1);
    drive::CloseFrame(browser);
}

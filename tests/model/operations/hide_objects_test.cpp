#include "model/operations/hide_objects.h"

#include <gtest/gtest.h>

#include "corpa/records/schedule.h"
#include "corpa/store/store.h"
#include "model/model_support.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

TEST(HidingAndLocking, WorksOnWhatIsSelected) {
    System system;
    system.NewModel();
    system.OpenView(1);
    const int hidden = addBeam(0), kept = addBeam(3000);
    const auto select = [](int id) { selt_unselect_all(), selt_select_object(13, id, 0, 4); };

    select(hidden);
    EXPECT_EQ(HideSelectedObjects(), 1);
    EXPECT_FALSE(selt_has_rows()) << "nobody changes what can't be seen";
    EXPECT_EQ(HideSelectedObjects(), 0);

    db_task_s task;
    task.objects = {kept};
    selt_select_object(13, model::store::Db().Insert(task), 0, 70);
    EXPECT_EQ(HideSelectedObjects(), 1) << "all that belongs to the task";

    select(kept);
    system.Run("acmdLockSelectedObjects");
    EXPECT_FALSE(models().DeleteObject(kept));
    system.Run("acmdUnLockSelectedObjects");
    EXPECT_TRUE(models().DeleteObject(kept));
}

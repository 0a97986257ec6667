#include "model/operations/hide_objects.h"

#include <gtest/gtest.h>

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

    select(kept);
    system.Run("acmdLockSelectedObjects");
    EXPECT_FALSE(models().DeleteObject(kept));
    system.Run("acmdUnLockSelectedObjects");
    EXPECT_TRUE(models().DeleteObject(kept));
}

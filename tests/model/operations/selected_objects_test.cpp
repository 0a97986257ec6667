// What is selected is copied, moved and deleted.

#include <gtest/gtest.h>

#include "corpa/records/crud.h"
#include "model/model_support.h"
#include "model/operations/copy_move.h"
#include "model/operations/selection_commands.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace {

class SelectedObjects : public testing::Test {
protected:
    SelectedObjects() {
        selt_unselect_all();
        system.NewModel();
        beam = addBeam(0);
    }
    ~SelectedObjects() override { selt_unselect_all(); }
    static std::vector<Vector_c> Axis(int part) { return models().GetAxisPoints(part); }

    System system;
    int beam;
};

}  // namespace

TEST_F(SelectedObjects, GoWhereTheUserPicksInATurnedWorkPlane) {
    const int plane = models().CreateWorkPlane({{{0, 0, 0}, {0, 1, 0}, {-1, 0, 0}}});  // its x is the global y
    ASSERT_TRUE(models().SetWorkPlane(plane));
    selt_select_object(13, beam, 0, 4);
    cmdCopyMoveByVector({0, 0, 0}, {5000, 0, 0}, "MOVE");
    cmdCopyMoveByVector({0, 0, 0}, {1000, 0, 0}, "COPY");
    EXPECT_EQ(models().GetWorkPlane(), plane);
    models().ResetWorkPlanes();
    ASSERT_TRUE(models().SetWorkPlane(1));
    ASSERT_EQ(beams(), 2);
    EXPECT_NEAR(Axis(beam)[0].y, 5000, 0.01);
    EXPECT_NEAR(Axis(productmodel::Structural().ObjectIds(DB_PART)[1])[0].y, 6000, 0.01);
}

TEST_F(SelectedObjects, AreCopiedInPlaceOnlyWhenTheUserWantsIt) {
    selt_select_object(13, beam, 0, 4);
    system.Answer("Copy them all the same?", 2);
    cmdCopyMoveByVector({0, 0, 0}, {0.0005, 0, 0}, "COPY");
    EXPECT_EQ(beams(), 1);
}

TEST_F(SelectedObjects, AMovedHandleLeavesTheOtherEnd) {
    selt_select_object(13, beam, 2, 4);
    cmdCopyMoveByVector({0, 0, 0}, {0, 0, 500}, "MOVE");
    EXPECT_NEAR(Axis(beam)[0].z, 0, 0.01);
    EXPECT_NEAR(Axis(beam)[1].z, 500, 0.01);
}

TEST_F(SelectedObjects, AGridIsDeletedOnlyAlone) {
    db_grid_s grid;
    grid.coordinates[0] = grid.coordinates[1] = "0 2*5000";
    grid.coordinates[2] = "0";
    const std::unique_ptr<productmodel::DbStructCrud_i> records(productmodel::CrudObject_c::CreateDbStructCrud());
    ASSERT_TRUE(records->Insert(grid));
    models().CommitChanges();
    const auto grids = [] { return productmodel::Structural().ObjectIds(DB_RASTER).size() - 1; };  // beside the standard one
    selt_select_object(13, grid.id, 0, 54);
    selt_select_object(13, beam, 0, 4);
    for (int i = 0; i < 2; ++i) system.Answer("Delete", 1);  // grids are always asked about
    EXPECT_EQ(DeleteSelectedObjects(), 1);
    EXPECT_EQ(beams(), 0);
    EXPECT_EQ(grids(), 1u);
    EXPECT_EQ(DeleteSelectedObjects(), 1) << "it is still selected";
    EXPECT_EQ(grids(), 0u);
}

/*
 * Opens a rendered view with grids switched on and checks that the grid of a new model is drawn
 * with its labels, goes when it is deleted and returns with undo.
 */
#include <gtest/gtest.h>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "dialogs/views/view_settings.h"
#include "shell/lifecycle/undo_redo.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/scene/scene_tables.h"
#include "view/windows/view_camera.h"

TEST(ShadedGrid, TheGridOfANewModelIsSeenWithItsLabelsAndFollowsUndo) {
    System system;
    system.NewModel();
    const Ids_t grids = productmodel::Structural().ObjectIds(DB_RASTER);
    ASSERT_EQ(grids.size(), 1u);
    const int view = openShadedView([](dia_view1_dialog_t& settings) { settings.sd_grids = 1; });
    // The grid and axes are brought up to date before the picture is taken.
    const auto picture = [&] {
        glUpdateGridAndAxes(view);
        return ViewPicture(view);
    };
    lookAt(view, {7200, 6000, 0}, {1, 2, -1.5}, 40);
    const ViewPicture whole = picture();
    EXPECT_TRUE(glHasGridLineLabel(grids[0], view));

    const GlLayerRow* own = glSelectLayerRow(GL_LAYER_VIEW_OBJECTS, view);
    EXPECT_TRUE(!own || !own->objects.Size()) << "its planes draw no solid lines over the dashes";

    models().DeleteObject(grids[0]);
    models().CommitChanges();
    EXPECT_GT(picture().From(whole).pixels, 1000);
    EXPECT_FALSE(glHasGridLineLabel(grids[0], view));
    cmdPerformUndo();
    // This picture is taken without that update, so the undo itself must have brought the grid
    // back into the view.
    EXPECT_EQ(ViewPicture(view).From(whole).pixels, 0);
}

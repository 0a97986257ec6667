/*
 * Hides objects, turns them into shadows or locks them, and checks what can then be seen, picked
 * and deleted. With two views open, hiding acts on the one opened last, so the order of the
 * openShadedView calls matters. What is hidden is remembered past a change of the object: change()
 * commits one to have it drawn again, and the tests then ask the view or compare pictures of it.
 * Refreshing the whole view, or asking for the object, ends the hiding.
 */
#include "model/operations/hide_objects.h"

#include <gtest/gtest.h>

#include "corpa/objects/co_rebar.h"
#include "corpa/objects/rules.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/schedule.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "geometry/current_system.h"
#include "model/operations/members.h"
#include "support/model_support.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "support/view_mouse.h"
#include "view/dgl/object_highlight.h"
#include "view/drawers/visibility_status.h"
#include "view/libio/draw_views.h"
#include "view/libio/highlight.h"
#include "view/scene/graphics_objects.h"
#include "view/selection/object_kinds.h"
#include "view/selection/rollover.h"
#include "view/selection/selection_table.h"
#include "view/world/current_world.h"

namespace {

// Clears the selection first, so that the object is the only one in it.
void select(int id) {
    selt_unselect_all();
    selt_select_object(SELT_ADD, id, 0, SEL_PART);
}

void change(int beam) {
    db_part_s part = *model::store::Db().Get<db_part_s>(beam);
    // Switches between two values, so that each call is a real change: a group of 7 becomes 8,
    // then 7 again.
    part.group = part.group == "7" ? "8" : "7";
    model::store::Db().Update(part);
    models().CommitChanges();
}

}  // namespace

TEST(HidingAndLocking, WorksOnWhatIsSelected) {
    System system;
    system.NewModel();
    system.OpenView(1);
    const int hidden = addBeam(0), kept = addBeam(3000);

    select(hidden);
    EXPECT_EQ(HideSelectedObjects(), 1);
    EXPECT_FALSE(selt_has_rows()) << "nobody changes what can't be seen";
    // The first call emptied the selection, so there is nothing left to count.
    EXPECT_EQ(HideSelectedObjects(), 0);

    db_task_s task;
    task.objects = {kept};
    selt_select_object(SELT_ADD, model::store::Db().Insert(task), 0, SEL_TASK);
    EXPECT_EQ(HideSelectedObjects(), 1) << "all that belongs to the task";

    // Being hidden does not keep an object from being selected by its id or locked. The refused
    // deletion comes first, since the second one really removes the beam.
    select(kept);
    system.Run("acmdLockSelectedObjects");
    EXPECT_FALSE(models().DeleteObject(kept));
    system.Run("acmdUnLockSelectedObjects");
    EXPECT_TRUE(models().DeleteObject(kept));
}

TEST(HidingAndLocking, WhatIsHiddenStaysSoUntilItsViewIsDrawnAsAWhole) {
    System system;
    system.NewModel();
    const int beam = addBeam(0), other = openShadedView(), view = openShadedView();
    const auto isShown = [](int id, int in) { return dglIsObjectShown(id, 0, 4, in); };
    ASSERT_TRUE(HideObjectList({beam}));
    // Hiding alone would not show much: the beam has to be drawn again to prove that the view
    // still leaves it out.
    change(beam);
    EXPECT_FALSE(isShown(beam, view));
    EXPECT_TRUE(isShown(beam, other));
    io_redraw_snap_views();
    EXPECT_FALSE(isShown(beam, view)) << "only its grids were drawn anew";
    io_refresh_view(view, 0);
    change(beam);
    EXPECT_TRUE(isShown(beam, view));

    HideObjectList({beam});
    io_display_objects({&beam, 1});
    change(beam);
    EXPECT_TRUE(isShown(beam, view)) << "somebody has asked for it";

    const int bracket = addBeam(9000);
    ASSERT_TRUE(models().AttachToPart(beam, bracket));
    // The attached bracket becomes a child object with an id of its own, which can be hidden apart
    // from the beam.
    const int added = models().GetChildren(beam, DB_ADDMATERIAL).at(0);
    HideObjectList({added});
    ShowAddedMaterial({beam});
    change(added);
    EXPECT_TRUE(dglIsObjectShown(added, 0, sel_get_object_select_type(added), view)) << "the same";

    const int undone = addBeam(3000);
    HideObjectList({undone});
    system.Run("acmd_undo");
    EXPECT_TRUE(isShown(addBeam(6000), view)) << "it may have the same number";
}

TEST(HidingAndLocking, ClicksGoThroughShadowsToWhatIsShown) {
    System system;
    system.NewModel();
    const int inFront = addBeam(0), selected = addBeam(3000), view = openShadedView();
    lookAt(view, {3000, 0, 0}, {0, 1, 0}, 10);
    geometry::Extrema_c box;
    ASSERT_TRUE(models().GetExtrema(selected, 0, box));
    // The middle of the upper edge on the side of the smaller y. The first click there finds the
    // beam in front, so a later hit on the other one comes from the shadow.
    const Vector_c edge{(box.min.x + box.max.x) / 2, box.min.y, box.max.z};
    ViewMouse mouse(view);
    const auto clicked = [&] {
        mouse.Click(mouse.At(edge));
        return selt_get_selected_ids();
    };
    EXPECT_EQ(clicked(), Ids_t{inFront});
    select(selected);
    {
        // The work plane is moved 50 m away only while hiding, which must go by the selection and
        // not by the plane. The block ends before the next click.
        const geometry::SystemScope farAway{geometry::CoordinateSystem({0, 50000, 0}, {1, 0, 0}, {0, 0, 1})};  // the work plane
        HideUnselectedObjects();
    }
    selt_unselect_all();
    EXPECT_EQ(clicked(), Ids_t{selected});
    HideObjectList({selected});
    EXPECT_NE(clicked(), Ids_t{inFront}) << "nor is a shadow picked where nothing else is";
}

TEST(HidingAndLocking, WhatIsNotSelectedIsAShadowAndNothingIsLeftOfAHiddenConnection) {
    System system;
    system.NewModel();
    const int main = addBeam(0), plate = addBeam(300), selected = addBeam(3000), other = openShadedView(), view = openShadedView();
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 20;
    bolts.hole = 22;
    bolts.cutLength = 1000;
    bolts.positions = {{}};
    models().CreateBolts(bolts, {main, plate}, {3000, 0, 0}, {3100, 0, 0});
    db_joint_c_tag joint;
    joint.main = main;
    joint.frame = {Vector_c{}, {1000, 0, 0}, {0, 0, 1000}};
    const int id = model::objects::Insert(joint);
    models().CommitChanges();

    // The group is switched once before the first picture and twice after it, so it ends as it was
    // then. Otherwise the last comparison with whole could fail because of the group alone.
    change(main);
    coRebar_c bar;
    bar.SetFather(main);
    bar.SetSize("20");
    bar.SetClass(2);
    bar.SetPolygonCount(1);
    bar.SetPolygon(1, {{0, 6000, 0}, {3000, 6000, 0}});
    ASSERT_TRUE(bar.Insert() && models().CommitChanges());
    selt_unselect_all();
    io_refresh_view(view, 0);
    const ViewPicture whole(view);
    select(selected);
    const ViewPicture before(view), beside(other);
    HideUnselectedObjects();
    const ViewPicture shadows(view);
    EXPECT_GT(shadows.From(before).pixels, 300);
    EXPECT_EQ(ViewPicture(other), beside) << "only the view in which somebody works";
    for (const int id : {main, bolts.id, bar.GetId()})
        EXPECT_TRUE(drVisibilityStatusIsShadow(view, id)) << "bolts and bars, too, as the parts that they hold";
    for (int twice = 0; twice < 2; ++twice) change(main);
    // Leaves room for one or two pixels that come out differently when the shadow is drawn again.
    EXPECT_LT(ViewPicture(view).From(shadows).pixels, 3) << "it stays one when it changes";
    // Each call decides anew: main, a shadow until now, is shown in full again, and the beam
    // selected before becomes the shadow.
    select(main);
    HideUnselectedObjects();
    EXPECT_FALSE(drVisibilityStatusIsShadow(view, main));
    EXPECT_TRUE(drVisibilityStatusIsShadow(view, selected));
    selt_unselect_all();
    io_refresh_view(view, 0);
    EXPECT_FALSE(drVisibilityStatusIsShadow(view, selected));
    EXPECT_EQ(ViewPicture(view), whole);

    wrld_set_current_world(view);
    ASSERT_TRUE(glIsObjectShown(id, 0, 0, 5, view));
    // The connection is hidden while it is highlighted. Taking the highlight away must not draw it
    // again.
    selt_rollover_highlight(id, 0, 5);
    HideObjectList({id});
    selt_clear_rollover();  // by the next move of the mouse
    EXPECT_FALSE(glIsObjectShown(id, 0, 0, 5, view));
}

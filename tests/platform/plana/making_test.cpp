/*
 * Models a beam or a bent rail, numbers it, has a single-part drawing made and reads views, marks
 * and dimensions back out of it. Each test numbers the model before it makes the drawing, and
 * opens the drawing before it asks what is on it. The first test goes on through saving, a change
 * of the model, an update and reopening, and keeps the ids of one view and one mark to compare
 * both states. The others check one bent shape each.
 */
#include "object_drawings_fixture.h"
#include "plana/state.h"
#include "plana/view_map.h"

using model::store::Db;

TEST_F(ObjectDrawings, FollowTheirPartAndKeepWhatTheUserPlaced) {
    const int beam = Beam({0, 0, 0}, {3000, 0, 0});
    ASSERT_TRUE(beam);
    ASSERT_TRUE(Bolts({beam}, {500, 50, 0}, {1000, 50, 0}, "200"));
    Number();
    const int drawing = MakeDrawing(drawings::KIND_SINGLE_PART, beam);
    ASSERT_TRUE(drawing);
    EXPECT_EQ(all.GetModelObjectOfDrawing(drawing), beam);
    EXPECT_EQ(all.GetDrawingOfObject(beam), drawing);
    EXPECT_EQ(all.GetModelObjects(drawing), Ids_t{beam});

    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    const Ids_t views = all.GetViews();
    ASSERT_FALSE(views.empty());
    const int front = all.GetWorldOfView(views.front());
    // The bolts sit at 500 and 700, so one chain reads 500, 200 and 2300, which adds up to the
    // overall 3000.
    EXPECT_EQ(Values(front), (std::vector<double>{100, 200, 200, 300, 500, 2300, 3000}));

    // Everything stands on the sheet, and no view on another one
    drExtents_s sheet;
    ASSERT_TRUE(all.GetDrawingExtents(sheet));
    for (const int id : views) {
        const drFrame_s frame = all.GetViewFrame(id);
        EXPECT_GE(frame.origin.x, 0);
        EXPECT_GE(frame.origin.y, 0);
        EXPECT_LE(frame.origin.x + frame.width, sheet.width);
        EXPECT_LE(frame.origin.y + frame.height, sheet.height);
    }

    // A mark of the user's
    drPart_s part;
    ASSERT_TRUE(all.ReadPartRecord(beam, front, part));
    const auto mark = all.GetMark(0, front);
    mark->Fields().part = part.id;
    mark->Fields().model = beam;
    mark->Fields().base.point = {1500, 0, 0};
    mark->SetContent("");
    ASSERT_TRUE(mark->Insert());
    mark->SetPosition({1234, 567, 0});
    ASSERT_TRUE(mark->Modify());
    // Fetches the stored mark by its id on each call, so it also works after the drawing was
    // closed and opened again. The point is projected while the scope of the mark's own view is in
    // force and then taken to the sheet.
    const auto onSheet = [&] {
        Vector_c at;
        const auto stored = all.GetMark(mark->GetId());
        EXPECT_TRUE(stored && stored->GetPosition(at));
        const drawings::ViewScope scope(stored->GetViewId());
        return all.GroupToSheet(all.ProjectPoint(at));
    };
    const Vector_c before = onSheet();
    ASSERT_TRUE(all.CloseDrawing("save"));

    // The beam grows
    db_part_s record;
    record.id = beam;
    const std::unique_ptr<productmodel::DbStructCrud_i> crud(productmodel::CrudObject_c::CreateDbStructCrud());
    ASSERT_TRUE(crud->Read(record));
    db_point_s end;
    end.id = record.end;
    ASSERT_TRUE(crud->Read(end));
    // The bolts stay where they are, so of their chain just the last piece grows, from 2300 to
    // 2800, along with the overall length.
    end.p.x = 3500;
    ASSERT_TRUE(crud->Update(end));
    Db(1).Journal().Commit();
    int keep = 0;
    // The drawing is closed at this point; the update has to work on the stored one and leave none
    // open.
    ASSERT_TRUE(all.UpdateDrawing(drawing, 1, keep));
    EXPECT_EQ(all.GetActiveDrawingId(), 0);

    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    EXPECT_EQ(Values(front), (std::vector<double>{100, 200, 200, 300, 500, 2800, 3500}));
    EXPECT_LT(geometry::Distance(onSheet(), before), 0.01);
    EXPECT_NEAR(all.GetMark(mark->GetId())->GetBasePoint().point.x, 3151.5, 1)
        << "its leader line follows the part, to where that is not left out";
}

TEST_F(ObjectDrawings, MarkABentPartOnItsLongestLeg) {
    db_part_s rail;
    rail.profile = "CHS42.4*3.2";
    rail.material = "S235JR";
    rail.name = "RAIL";
    const int id = library->CreatePolybeam(rail, {{250, 0, 1200}, {2250, 0, 2800}, {2250, 900, 2800}});
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(drawings::KIND_SINGLE_PART, id), 0));
    const Ids_t marks = all.GetObjectIds(GR_O_MARK);
    drMark_s mark;
    ASSERT_TRUE(marks.size() == 1 && all.ReadRecord(marks.front(), mark));
    // The base point is kept in the system of the view, so it has to go back to model coordinates.
    // The first leg is about 2561 long and the second 900, hence the middle of the first: {1250,
    // 0, 2000}.
    const geoTransformation_t view = drawings::systemOf(drawings::state().current->View(mark.view)->system);
    EXPECT_LT(geometry::Distance(geometry::TransformPoint(view.toGlobal, mark.base.point), {1250, 0, 2000}), 1) << "not between its legs";
}

TEST_F(ObjectDrawings, ShowFromThreeSidesWhatIsBentInSpace) {
    db_part_s rail;
    rail.profile = "CHS42.4*2.6";
    rail.material = "S235JR";
    rail.name = "RAIL";
    // The rail first rises along z and then turns twice within the plane z = 1000, so no single
    // plane holds all its legs.
    const int id =
        library->CreatePolybeam(rail, {{2450, 400, 0}, {2450, 400, 1000}, {2450, 1000, 1000}, {1000, 2450, 1000}, {0, 2450, 1000}});
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(drawings::KIND_SINGLE_PART, id), 0));
    EXPECT_EQ(all.GetViews().size(), 3u);
}

TEST_F(ObjectDrawings, TellTheRadiusOfABendOnItsInnerSide) {
    db_part_s rail;
    rail.profile = "CHS42.4*3.2";
    rail.material = "S235JR";
    rail.name = "RAIL";
    const int id = library->CreatePolybeam(rail, {{0, 0, 0}, {1000, 0, 0}, {1000, 0, 900}});
    // Corners count from zero: 1 is the middle point, the one place where this rail bends.
    ASSERT_TRUE(library->SetCornerChamfer(id, 1, {{}, 2, 0, 150, 0}));
    Number();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(drawings::KIND_SINGLE_PART, id), 0));
    // A negative distance stands for the inner side. Comparing the whole list also demands that
    // there is exactly one such dimension.
    std::vector<bool> areInside;
    for (const int dimension : all.GetObjectIds(GR_O_DIMENSION))
        if (drDimension_s d; all.ReadRecord(dimension, d) && d.main_type == 4) areInside.push_back(d.distance < 0);
    EXPECT_EQ(areInside, std::vector{true});
}

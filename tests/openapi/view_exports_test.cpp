// What .NET code does with views and phases, and where it finds two objects in each other.

#include <gtest/gtest.h>

#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "openapi/interaction/view_exports.h"
#include "openapi/model/list_handlers.h"
#include "openapi/model/part_exports.h"
#include "openapi/model/phase_exports.h"
#include "support/system.h"
#include "view/dgl/temporary_graphics.h"

VG_EXPORT int dotExportGetIntersectionBoundingBoxes(int32_t* a, int32_t* b, dotClientId_t* client);

namespace {

int beam(const char* profile, Vector_c a, Vector_c b) {
    dotContour_t contour{};
    dotPart_t part{};
    part.head.type = DOT_BEAM;
    dotWrite(part.profile, profile);
    dotWrite(part.material, "S235JR");
    contour.nPoints = dotWritePoints(std::vector{a, b}, contour.points);
    return dotExportCreatePart(&contour, &part) ? part.head.object.id : 0;
}

// The ids aren't returned in the list record itself; they are left under its client id and taken
// from there.
std::vector<int32_t> views(int kind) {
    dotViewList_s list{{{5, 5}}, 0, kind};
    EXPECT_EQ(dotExportGetViews(&list), 1);
    return dotTakeClientInts(list.client);
}

// The operation stays in the caller's record, so each use of the same view has to go through here
// or set it anew.
int modify(dotView_s& view, int operation) {
    view.operation = operation;
    return dotExportModifyView(&view);
}

}  // namespace

TEST(NetViews, AreMadeShownLookedThroughAndDeleted) {
    System system;
    system.NewModel("hall", false);
    dotView_s view{};
    dotWrite(view.name, "FROM NET");
    // An origin and two directions, whose lengths don't matter. They come back as points one unit
    // away from the origin: {7, 0, 0} is read as {1, 0, 500}, and {0, 0, 3} as {0, 0, 501}.
    view.plane[0] = {0, 0, 500};
    view.plane[1] = {7, 0, 0};
    view.plane[2] = {0, 0, 3};  // looks along y
    view.min = {-1000, -1000, -1000};
    view.max = {7000, 7000, 4000};
    view.depthUp = view.depthDown = 800;
    view.is3d = 1;
    const size_t before = views(0).size();
    ASSERT_EQ(dotExportInsertView(&view), 1);
    EXPECT_EQ(views(0).size(), before + 1);
    EXPECT_EQ(dotExportInsertView(&view), 0) << "it is there";
    dotView_s read{};
    read.id = view.id;
    ASSERT_EQ(dotExportSelectView(&read), 1);
    EXPECT_EQ(std::tuple(dotRead(read.name), read.depthUp, read.max.x), std::tuple("FROM NET", 800, 7000));
    EXPECT_EQ(std::pair(read.plane[1], read.plane[2]), std::pair(Vector_c{1, 0, 500}, Vector_c{0, 0, 501}));

    EXPECT_EQ(modify(view, DOT_VIEW_CLOSE), 0) << "it isn't shown";
    dotClipPlane_s clip{0, 0, {3000, 0, 0}, {1, 0, 0}};
    // A clip plane needs a view that is shown. The same call succeeds once the view has been
    // opened, and then sets clip.id, by which the plane is changed and deleted.
    EXPECT_EQ(dotExportCreateClipPlane(&view.id, &clip), 0);
    ASSERT_EQ(modify(view, DOT_VIEW_SHOW), 1);
    ASSERT_EQ(dotExportCreateClipPlane(&view.id, &clip), 1);
    clip.location.x = 2000;
    EXPECT_EQ(dotExportModifyClipPlane(&view.id, &clip), 1);
    dotClipPlanes_s planes{};
    ASSERT_EQ(dotExportGetClipPlanes(&view.id, &planes), 1);
    EXPECT_EQ(std::pair(planes.count, planes.location[0][0]), std::pair(1, 2000.0));
    EXPECT_EQ(dotExportDeleteClipPlane(&view.id, &clip.id), 1);

    dotViewCamera_s camera{};
    ASSERT_EQ(dotExportGetViewCamera(&view.id, &camera), 1);
    // The plane is spanned by x and z, so the camera looks along y. Either sign will do.
    EXPECT_NEAR(std::abs(camera.direction.y), 1, 1e-6);
    camera.eye.x += 1000;
    EXPECT_EQ(dotExportSetViewCamera(&view.id, &camera), 1);
    // Read into a fresh record, so the values come from the view. Moving the eye must not change
    // the zoom, hence the check of pixelSize.
    dotViewCamera_s moved{};
    dotExportGetViewCamera(&view.id, &moved);
    EXPECT_NEAR(moved.eye.x, camera.eye.x, 1);
    EXPECT_NEAR(moved.pixelSize, camera.pixelSize, 1e-3);

    view.depthUp = 1200;
    view.isPerspective = 1;
    EXPECT_EQ(modify(view, DOT_VIEW_MODIFY), 1);
    dotExportGetViewCamera(&view.id, &moved);
    EXPECT_GT(moved.fieldOfView, 0);
    // The same record again: a modification that changes nothing still counts as done.
    EXPECT_EQ(modify(view, DOT_VIEW_MODIFY), 1);
    EXPECT_EQ(modify(view, DOT_VIEW_CLOSE), 1);
    ASSERT_EQ(dotExportSelectView(&read), 1) << "closed, and still there";
    EXPECT_EQ(std::pair(read.depthUp, read.isPerspective), std::pair(1200.0, 1));

    // The work area while the work plane is turned
    const auto areaOf = [](int id) {
        applView_t row;
        EXPECT_TRUE(models().ReadView(id, row));
        return std::pair(row.box_min, row.box_max);
    };
    {
        // The cosine and sine of 45 degrees, about 0.7071.
        const double c = std::sqrt(0.5);
        const geometry::SystemScope turned{geometry::CoordinateSystem({0, 0, 0}, {c, c, 0}, {-c, c, 0})};
        // This hides the outer before, which is the number of views and is used again after the
        // block.
        const auto before = areaOf(view.id);
        ASSERT_EQ(dotExportSelectView(&read), 1);
        // The stored box lies along the model's axes, while the record is in the work plane.
        // Boxing it anew on the way out and on the way in would make it grow: 8000 by 8000 would
        // become 11,314 and then 16,000. A record written back unchanged has to leave it alone.
        EXPECT_EQ(modify(read, DOT_VIEW_MODIFY), 1);
        EXPECT_EQ(areaOf(view.id), before) << "nothing has changed";
        read.min = {0, -100, 0};
        read.max = {1000, 100, 500};
        EXPECT_EQ(modify(read, DOT_VIEW_MODIFY), 1);
        const auto [min, max] = areaOf(view.id);
        // A box of 1000 by 200, turned by 45 degrees, covers (1000 + 200) * c = 848.5 in both x
        // and y.
        EXPECT_NEAR(max.x - min.x, 1200 * c, 0.01);
        EXPECT_NEAR(max.y - min.y, 1200 * c, 0.01);
    }
    EXPECT_EQ(modify(view, DOT_VIEW_DELETE), 1);
    EXPECT_EQ(views(0).size(), before);
    EXPECT_EQ(dotExportSelectView(&read), 0);
}

TEST(NetPhases, AreMadeGivenToObjectsAndDeletedUnlessInUse) {
    System system;
    system.NewModel();
    const int part = beam("HEA300", {0, 0, 0}, {6000, 0, 0});
    dotObjectPhase_s phase{};
    // Operation 3 makes a phase, 1 gives the object its phase and 4 deletes one. The record is
    // used for all of them, so fields from an earlier step are still set in the next.
    phase.operation = 3;
    phase.number = 7;
    dotWrite(phase.name, "Roof");
    dotWrite(phase.comment, "by crane");
    EXPECT_EQ(dotExportSetObjectPhase(&phase), 1);
    EXPECT_EQ(dotExportSetObjectPhase(&phase), 0) << "the number is taken";
    phase.operation = 1;
    phase.object = part;
    EXPECT_EQ(dotExportSetObjectPhase(&phase), 1);
    dotObjectPhase_s read{};
    read.object = part;
    ASSERT_EQ(dotExportGetObjectPhase(&read), 1);
    EXPECT_EQ(std::tuple(read.number, dotRead(read.name), dotRead(read.comment), read.isCurrent), std::tuple(7, "Roof", "by crane", 0));
    phase.operation = 4;
    EXPECT_EQ(dotExportSetObjectPhase(&phase), 0) << "in use";
    // The part goes to phase 1 so that nothing uses phase 7 any longer. Without this the deletion
    // would be refused again.
    phase.operation = 1;
    phase.number = 1;
    dotExportSetObjectPhase(&phase);
    phase.operation = 4;
    phase.number = 7;
    EXPECT_EQ(dotExportSetObjectPhase(&phase), 1);

    dotPhaseProperty_s property{"storey", 0, 1, 1, 4, 0, ""};
    EXPECT_EQ(dotExportSetGetPhaseProperty(&property), 1);
    // The number is cleared along with the switch to reading, so the 4 can only come from the
    // model.
    property.isWriting = property.integer = 0;
    EXPECT_EQ(dotExportSetGetPhaseProperty(&property), 1);
    EXPECT_EQ(property.integer, 4);

    property = {"comment", 2, 1, 1, 0, 0, "by crane"};
    EXPECT_EQ(dotExportSetGetPhaseProperty(&property), 1);
    // Type 0 is a whole number and 2 a text. The refused write must leave the text as it was,
    // which the read after it shows.
    property.type = 0;
    EXPECT_EQ(dotExportSetGetPhaseProperty(&property), 0) << "a number over a text";
    property = {"comment", 2, 0, 1, 0, 0, ""};
    EXPECT_EQ(dotExportSetGetPhaseProperty(&property), 1);
    EXPECT_EQ(dotRead(property.text), "by crane");
}

TEST(NetClashes, TellWhereTwoObjectsAreInEachOther) {
    System system;
    system.NewModel();
    // The lower beam fills z from -50 to 50, and the post passes through its middle. They share 50
    // along x, the post's width, and 100 along z, the beam's height.
    int32_t lower = beam("PL100*100", {0, 0, 0}, {6000, 0, 0}), post = beam("PL50*50", {3000, 0, -1000}, {3000, 0, 1000});
    dotClientId_t client{{8, 8}};
    ASSERT_EQ(dotExportGetIntersectionBoundingBoxes(&lower, &post, &client), 1);
    // The first point has the smallest coordinates and the second the largest. Taking them empties
    // the list, so the same client id can be used for the next call.
    const std::vector<Vector_c> corners = dotTakeClientPoints(client);
    EXPECT_NEAR(corners[1].x - corners[0].x, 50, 0.01);
    EXPECT_NEAR(corners[1].z - corners[0].z, 100, 0.01);
    {
        const double c = std::sqrt(0.5);
        const geometry::SystemScope turned{geometry::CoordinateSystem({0, 0, 0}, {c, c, 0}, {-c, c, 0})};
        ASSERT_EQ(dotExportGetIntersectionBoundingBoxes(&lower, &post, &client), 1);
        const std::vector<Vector_c> inPlane = dotTakeClientPoints(client);
        // Seen from above, the shared piece is a square of 50. Along the turned axes its diagonal
        // counts, 50 * 1.414 = 70.7, which is the same as 100 * c.
        EXPECT_NEAR(inPlane[1].y - inPlane[0].y, 100 * c, 0.01) << "the square stands on its corner";
    }
    // An id without an object gives -1, which keeps it apart from the 1 for boxes found.
    int32_t none = 5;
    EXPECT_EQ(dotExportGetIntersectionBoundingBoxes(&lower, &none, &client), -1);
}

TEST(NetViews, ShowColoursAndGraphicsForAWhile) {
    System system;
    system.NewModel("hall", false);
    const int part = beam("HEA300", {0, 0, 0}, {6000, 0, 0});
    models().CommitChanges();
    dotIdentifier_t object{part, 0, ""};
    int32_t state = 3;
    EXPECT_EQ(dotExportSetTemporaryState(&object, &state), 1);
    EXPECT_EQ(dotExportClearTemporaryState(&object), 1);
    // The first call has removed the state, so there is nothing left to clear.
    EXPECT_EQ(dotExportClearTemporaryState(&object), 0);

    dotTemporaryPolyLineWithId_s line{{1, 0, 0}, {}, 2, 1, {{6, 6}}};
    // The points have to be put under the client id before each drawing, because the call takes
    // them away. The second attempt therefore finds none.
    dotPutClientPoints(line.client, {{0, 0, 0}, {1000, 0, 0}, {1000, 1000, 0}});
    const int id = dotExportDrawTemporaryPolyLineWithId(&line);
    EXPECT_NE(id, 0);
    EXPECT_EQ(dotExportDrawTemporaryPolyLineWithId(&line), 0) << "the points were taken";
    // The same client id now carries the ids of the graphics to remove.
    dotPutClientInts(line.client, {id});
    EXPECT_EQ(dotExportRemoveTemporaryGraphicsObjects(&line.client), 1);
    EXPECT_FALSE(dglRemoveTemporaryGraphic(id, 0)) << "it is gone";
    dotTemporaryPolygon_s polygon{};
    // Two points are enough for a line, but a surface needs at least three corners.
    polygon.count = dotWritePoints(std::vector<Vector_c>{{0, 0, 0}, {1000, 0, 0}}, polygon.points);
    EXPECT_EQ(dotExportDrawTemporaryPolyLine(&polygon), 1);
    EXPECT_EQ(dotExportDrawTemporaryPolygonSurface(&polygon), 0) << "two corners";
    dotTemporaryText_s text{{0, 0, 0}, "here", {0, 0, 1}};
    EXPECT_EQ(dotExportDrawTemporaryText(&text), 1);
}

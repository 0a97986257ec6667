// Plug-ins that take part in modelling: what they hear of commands, picks and the mouse, what they answer, and their handles and previews.

#include <gtest/gtest.h>

#include "dotnet/hosting.h"
#include "fenestra/commands.h"
#include "openapi/interaction/manipulation_tools.h"
#include "openapi/model/part_exports.h"
#include "support/system.h"
#include "view/dgl/temporary_graphics.h"
#include "view/manipulation/direct_manipulation.h"
#include "view/manipulation/notices.h"
#include "view/mouse3d/mouse_manager.h"

namespace {

using dotnet::Call_s;
using dotnet::HandlerGuard;

// Returns the id that the export writes into the part's record, or 0 when it refuses. The beam
// runs along x from 0 to 6000, so its far end lies in the plane x = 6000.
int beam() {
    dotContour_t contour{};
    dotPart_t part{};
    part.head.type = DOT_BEAM;
    dotWrite(part.profile, "HEA300");
    dotWrite(part.material, "S235JR");
    contour.nPoints = dotWritePoints(std::vector<Vector_c>{{0, 0, 0}, {6000, 0, 0}}, contour.points);
    return dotExportCreatePart(&contour, &part) ? part.head.object.id : 0;
}

}  // namespace

TEST(Manipulation, HearsOfCommandsAndPicksAndTakesThemOver) {
    System system;
    system.NewModel();
    std::string heard;
    // The string must be declared before the guards: they hold it by reference, and locals are
    // destroyed in reverse order, so it outlives every handler that writes to it.
    const HandlerGuard started("OnDMCommandStarted", [&](const Call_s&) {
        dotCommandName_s command{};
        heard += dotExportGetCommandName(&command) ? dotRead(command.name) + ' ' : "nothing ";
        return 0;
    });
    const HandlerGuard picked("OnDMObjectPicked", [&](const Call_s&) {
        dotPickedObjects_s pick{};
        // Just the x of the first point is written down, which is enough to tell the two picks
        // apart: 100, then 6000.
        if (dotExportGetPickedObjects(&pick)) heard += std::to_string(int(pick.points[0].x)) + ' ';
        return 0;
    });
    const HandlerGuard ended("OnDMCommandEnded", [&](const Call_s&) {
        dotCommandName_s command{};
        // The end of a command has its own call for the name, apart from the one that answers at
        // the start.
        dotExportGetEndCommandName(&command);
        heard += "end of " + dotRead(command.name) + ' ';
        return 0;
    });
    ASSERT_EQ(das_startcommand("ail_create_part_by_two_points", "beam"), FNK_ERROR_OK);
    system.Pick(100, 0, 0);
    system.Pick(6000, 0, 0);
    das_sendmessage("INTERRUPT");
    EXPECT_EQ(heard, "ail_create_part_by_two_points 100 6000 end of ail_create_part_by_two_points ");
    dotCommandName_s command{};
    EXPECT_EQ(dotExportGetCommandName(&command), 0) << "none begins now";

    // Picks are kept: three objects of a line are one, and a record takes 50
    dotPickedObjects_s pick{};
    // Sixty picks are more than a record holds. For a line the objects count as 1 while 50 points
    // are still handed over; for plain objects both counts stop at 50.
    const std::vector<int> ids(60, 77);
    const std::vector<Vector_c> points(60, {1, 2, 3});
    for (const auto& [kind, count] : {std::pair(int(dmPickedLine), 1), {int(dmPickedObjects), 50}}) {
        dmNotifyObjectsPicked(kind, ids, points);
        EXPECT_EQ(dotExportGetPickedObjects(&pick), 1);
        EXPECT_EQ(std::pair(pick.count, pick.pointCount), std::pair(count, 50));
    }

    // A plug-in takes the input of a component over
    int starts = 0;
    // With this off, the plug-in hears the question but doesn't consume it, so the first call
    // below answers false and leaves starts at 1.
    bool takes = false;
    const HandlerGuard plugin("OnDMStartPlugin", [&](const Call_s&) {
        dotDMPlugin_s wanted{};
        EXPECT_EQ(dotExportGetDMPlugin(&wanted), 1);
        EXPECT_EQ(std::pair(dotRead(wanted.name), wanted.number), std::pair(std::string("Stairs"), -5));
        if (takes) dotExportSetCommandConsumed();
        ++starts;
        return 0;
    });
    EXPECT_FALSE(dmHasPlugin("Stairs", -5));
    takes = true;
    // The count is the expected total of starts. With no command running nothing is remembered, so
    // each question goes to the plug-in again.
    for (const int count : {2, 3}) {  // from its dialog, without a command
        EXPECT_TRUE(dmHasPlugin("Stairs", -5));
        EXPECT_EQ(starts, count);
    }
    // Within a command the first question raises starts to 4 and settles the matter. The second
    // one, though for another name, is answered without the event; otherwise the handler's check
    // for "Stairs" would fail.
    dmNotifyCommandStarted("ail_create_user_joint", "", false);
    EXPECT_TRUE(dmHasPlugin("Stairs", -5));
    EXPECT_TRUE(dmHasPlugin("Another", 1));
    EXPECT_EQ(starts, 4) << "the command was taken already";
    // The handler for started commands is still registered and may have written here, so the
    // string is emptied before the end is watched.
    heard.clear();
    dmOnCommandEnd("ail_create_user_joint", false);
    // A command that a plug-in has taken over ends without OnDMCommandEnded being raised.
    EXPECT_EQ(heard, "");

    const HandlerGuard typed("OnDMNumericInputComplete", [&](const Call_s&) {
        dotNumericInput_s values{};
        dotExportGetNumericInputValues(&values);
        // The plug-in's verdict becomes the result of the notification: 500 in the second place
        // with mode 1 is consumed, 400 is not.
        dotExportNumericInputConsumed(values.values[1] == 500 && values.mode == 1);
        return 0;
    });
    EXPECT_TRUE(dmNotifyNumericInputComplete({.values = {0, 500, 0}, .mode = 1}));
    EXPECT_FALSE(dmNotifyNumericInputComplete({.values = {0, 400, 0}, .mode = 1}));
}

TEST(Manipulation, ItsHandlesAreHitDraggedAndMayMoveAPick) {
    System system;
    system.NewModel("hall", false);
    dotDMHandle_s handle{0, -1, {100, 200, 300}, 1};
    ASSERT_EQ(dotExportCreateDMHandle(&handle), 1);
    // From here on the handle is known by the number in the record after its creation: for its
    // location, the hit, the drag and the deletion.
    dotDMHandleLocation_s location{handle.handle, 0, {}};
    EXPECT_EQ(dotExportGetDMHandleLocation(&location), 1);
    EXPECT_EQ(location.location, handle.location);

    glMouseManager_c& manager = *glGetMouseManager();
    const glPickerData cursor{{0, 0, 10000}, {0, 0, -1}, {0, 1, 0}, 1, 1, 50, 60, 800, 600, 10};
    std::string heard;
    const HandlerGuard hit("OnDMHandleHitTest", [&](const Call_s&) {
        dotTolerationData_s data{};
        EXPECT_EQ(dotExportGetHandleCursorData(&data), 1);
        // The cursor must survive the way into the plug-in's record and back unchanged.
        EXPECT_TRUE(dmCursorDataToPickerData(data.cursor) == cursor);
        // The hit test has no other answer than this one: what the plug-in sets here is what
        // HitTestHandles returns.
        dotExportSetHitDmHandleId(handle.handle);
        return 0;
    });
    const HandlerGuard drag("OnDMHandleDragOngoing", [&](const Call_s&) {
        dotTolerationData_s data{};
        EXPECT_EQ(dotExportGetHandleTolerationData(&data), 1);
        // Adds "1" for the right handle and "0" for another, so a result of "1" also proves that
        // start and end of the drag raise no event of this kind.
        heard += std::to_string(data.handle == handle.handle);
        return 0;
    });
    EXPECT_EQ(manager.HitTestHandles(cursor), handle.handle);
    manager.SetGrabbedHandle(handle.handle, cursor);
    manager.OnHandleDragStart();
    manager.OnHandleDrag(cursor);
    manager.OnHandleDragEnd(cursor);
    EXPECT_EQ(heard, "1");
    EXPECT_EQ(dotExportDeleteDMHandle(&handle.handle), 1);
    EXPECT_EQ(dotExportGetDMHandleLocation(&location), 0);

    dotDMTemporaryGraphics_s lines{};
    dotExportDMGetTemporaryGraphicsId(&lines.id);
    lines.isPickable = 1;
    // Works on the shared record by reference, so the points filled in below are seen by each call
    // and just the count differs.
    const auto draw = [&](int count) {
        lines.polygon.count = count;
        return dotExportDMDrawTemporaryLines(&lines);
    };
    for (int i = 0; i < 5; ++i) lines.polygon.points[i] = {1000.0 * i, 0, 0};
    // One point makes no line and 100 are refused as well; five are accepted.
    EXPECT_EQ(std::tuple(draw(1), draw(100), draw(5)), std::tuple(0, 0, 1));
    int drawn = 0;
    dglVisitTemporaryLines(lines.id, [&](int, const Vector_c&, const Vector_c&) { ++drawn; });
    // Five points give two lines, which fits pairs (0-1 and 2-3) with the fifth left over; a
    // connected polyline would have given four.
    EXPECT_EQ(drawn, 2);
    EXPECT_EQ(dotExportDMRemoveTemporaryGraphics(lines.id, lines.sub), 1);
}

TEST(Manipulation, ShowsShapesAndFindsFacesAgain) {
    System system;
    system.NewModel();
    // The first point stays at the origin, so three points make two segments. Swept by 500 along z
    // they give two faces over six points: the three given and the three above them.
    dotShapeLine_s line{};
    line.points.count = 3;
    line.points.points[1] = {1000, 0, 0};
    line.points.points[2] = {1000, 1000, 0};
    line.direction = {0, 0, 500};
    dotPolymeshTransfer_t out{0, 0, 0, {{4, 4}}};
    ASSERT_EQ(dotExportDMGetPreviewPolylinePolymeshForCreation(0, &line, &out), 1);
    EXPECT_EQ(std::pair(out.nPolymeshes, out.faceCount), std::pair(1, 2));
    EXPECT_EQ(dotTakeClientPoints(out.client).size(), 6u);
    line.points.count = 0;
    EXPECT_EQ(dotExportDMGetPreviewPolylinePolymeshForCreation(0, &line, &out), 0);

    const int part = beam();
    auto faces = std::make_unique<dotConnectedFaces_s>();
    faces->object = part;
    faces->count = 1;
    faces->faces[0].count = 3;
    // Three points in the end plane of the beam describe the face. After the split at 4000 the
    // part is shorter, and the stored face has to come back at its new end instead of at x = 6000.
    const Vector_c end[] = {{6000, 0, 0}, {6000, 50, 0}, {6000, 0, 50}};
    std::ranges::copy(end, faces->faces[0].points);
    ASSERT_EQ(dotExportDMSetConnectedFaces("STAIRS", faces.get()), 1);
    models().Split(part, {4000, 0, 0});
    ASSERT_EQ(dotExportDMGetConnectedFaces("STAIRS", faces.get()), 1);
    EXPECT_EQ(faces->count, 1);
    EXPECT_NEAR(faces->faces[0].points[0].x, 4000, 0.1) << "it is still the end of the beam";
    // Faces are kept under the name they were stored with, so another name finds none.
    EXPECT_EQ(dotExportDMGetConnectedFaces("OTHERS", faces.get()), 0);
}

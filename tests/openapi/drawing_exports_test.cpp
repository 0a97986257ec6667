// What .NET code does with drawings: makes them, draws in them, opens and closes them.

#include "openapi/drawings/drawing_exports.h"

#include <gtest/gtest.h>

#include <cmath>

#include "dotnet/hosting.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/production/general_drawings.h"
#include "drawings/properties/drawing_attributes.h"
#include "drawings/selection/selection_info.h"
#include "fenestra/drive.h"
#include "fenestra/frames.h"
#include "fenestra/workareas.h"
#include "geometry/vector_math.h"
#include "openapi/drawings/client_lists.h"
#include "openapi/drawings/core_calls.h"
#include "openapi/drawings/drawing_picker.h"
#include "openapi/drawings/file_exports.h"
#include "openapi/drawings/graphic_exports.h"
#include "openapi/drawings/grid_exports.h"
#include "openapi/drawings/object_enumeration.h"
#include "openapi/drawings/text_exports.h"
#include "openapi/drawings/type_conversions.h"
#include "openapi/interaction/view_exports.h"
#include "openapi/model/core_interface.h"
#include "openapi/model/list_handlers.h"
#include "openapi/model/part_exports.h"
#include "plana/records.h"
#include "support/system.h"

// As .NET code calls them
VG_EXPORT int dotExportCreateEmptyModel(dotNewModelRecord_s*);
VG_EXPORT int dotExportGetSetModelInfo(dotModelInfoRecord_s*);

namespace {

// Lists travel apart from the records that need them, so both sides name the same client id to
// find them again.
constexpr dotClientId_t client{{7, 7}};

// A new model for each test. The destructor closes the drawing and the editor while the base
// class, and with it the model, still stands.
struct Drawing_s : System {
    Drawing_s() { NewModel("hall", false); }
    ~Drawing_s() { gr_close_drawing_and_editor(); }

    // Makes a drawing through the same handler that .NET code calls and returns the id that the
    // handler has written into the record. The check is an EXPECT because ASSERT can't be used in
    // a function that returns a value.
    int Make(const char* name) {
        dotGrDrawingRecord drawing{};
        drawing.query = DOT_GR_INSERT;
        drawing.drawingType = 1;
        dotWrite(drawing.name, name);
        dotWrite(drawing.titles[1], "Level +3,600");
        EXPECT_EQ(dotGrExportDrawingHandler(&drawing), 0u);
        return drawing.id;
    }
};

// Gives a zeroed record with its head filled in. An insert leaves the id at 0 and finds the new
// object's id in head.object.id afterwards; a select or modify has to pass one.
template <class Record>
Record on(int drawing, int query, int id = 0) {  // the sheet
    Record record{};
    record.head.drawing.id = drawing;
    record.head.view.id = dotGrSheet;
    record.head.object.id = id;
    record.head.query = query;
    record.head.client = client;
    return record;
}

// Type 3 and colour 160 are the values that the undo test expects to get back after a change.
dotGrLine_t line(int drawing, Vector_c from, Vector_c to) {
    auto record = on<dotGrLine_t>(drawing, DOT_GR_INSERT);
    record.start = from;
    record.end = to;
    record.attributes.lineType = 3;
    record.attributes.lineColour = 160;
    return record;
}

// Sends a list in pieces of at most 50, the size of piece.values that the copy relies on. 120
// points go out as offset 0 with 50, offset 50 with 50 and offset 100 with 20, each with the total
// of 120. An empty list sends nothing.
void sendPoints(const std::vector<Vector_c>& points) {
    for (size_t at = 0; at < points.size(); at += 50) {
        dotGrPointList_t piece{int32_t(at), int32_t(points.size()), int32_t(std::min<size_t>(50, points.size() - at)), 0, {}, client};
        std::copy_n(points.begin() + at, piece.count, piece.values);
        EXPECT_EQ(dotGrExportPointListHandler(&piece), 1u);
    }
}

// The handler moves piece.offset on itself, so the loop just repeats the call until the offset
// reaches the total. The first call has to come before the test, as the total is unknown until
// then.
std::vector<Vector_c> fetchPoints() {
    std::vector<Vector_c> points;
    dotGrPointList_t piece{};
    piece.client = client;
    do {
        EXPECT_EQ(dotGrImportPointListHandler(&piece), 1u);
        points.insert(points.end(), piece.values, piece.values + piece.count);
    } while (piece.offset < piece.total);
    return points;
}

}  // namespace

TEST(NetDrawings, KeepWhatIsDrawnInThemWhileAnotherOneIsOpen) {
    Drawing_s system;
    // Two drawings, so that work in the closed one can be told apart from work in the one that the
    // editor shows.
    const int open = system.Make("Open"), plan = system.Make("Plan");
    // DOT_GR_OPEN_FIRST takes the drawing from the first field, whereas DOT_GR_OPEN takes it from
    // the second.
    dotGrDrawingCommandRecord command{open, 0, DOT_GR_OPEN_FIRST, 0};
    ASSERT_EQ(dotGrExportDrawingHandlerHandler(&command), 1u) << command.result;
    auto own = line(open, {10, 10, 0}, {60, 10, 0});
    ASSERT_EQ(dotGrExportLineHandler(&own), 1u);
    // The selection is set before anything is drawn in the other drawing, so that a lost or
    // changed one shows below.
    grseSelectObjectById(own.head.object.id);

    std::vector<Vector_c> wave;
    // 120 points need three pieces, and no two of them are alike, so a piece that is lost, doubled
    // or out of order fails the comparison after reopening.
    for (int i = 0; i < 120; ++i) wave.push_back({10.0 + 3 * i, 100 + 20 * std::sin(i / 5.0), 0});
    sendPoints(wave);
    auto polyline = on<dotGrPolyline_t>(plan, DOT_GR_INSERT);
    polyline.attributes.lineType = 1;
    // The record has no room for the points: the handler takes the list last sent under this
    // client id, which is why it must be sent first.
    ASSERT_EQ(dotGrExportPolylineHandler(&polyline), 1u);
    auto text = on<dotGrText_t>(plan, DOT_GR_INSERT);
    // The umlaut tests the conversion of characters in both directions, and the line feed makes
    // the two lines that lineCount reports later.
    dotWrite(text.text, "Träger\nGRIDER");
    // The sheet is flat: the 100 in z is dropped and 0 is read back.
    text.position = {50, 200, 100};
    text.placing.type = 1;
    // Angles come back between 0 and 360, so -30 is read as 330.
    text.attributes.angle = -30;
    text.attributes.preferredPlacing = 1;
    text.attributes.frame = {2, 155, 0, 0};
    text.attributes.font.height = 5;
    text.attributes.font.colour = 157;
    text.attributes.font.isBold = 1;
    dotWrite(text.attributes.font.name, "romsim");
    // Mind the two conventions: the handlers of texts, links and drawings return 0 for success,
    // those of lines, arcs, polylines and other plain shapes return 1.
    ASSERT_EQ(dotGrExportTextHandler(&text), 0u);

    // Drawing in the closed one must leave the editor alone: the same drawing is active and the
    // same line selected.
    EXPECT_EQ(drawings::Drawings_i::Get()->GetActiveDrawingId(), open);
    EXPECT_EQ(grseSelectionInfo_c().Items(), (drSelection_t{{own.head.object.id, 0, GR_O_GRAPHIC_OBJECT}}));

    ASSERT_TRUE(system.SaveModel());
    command = {2, 0, DOT_GR_CLOSE, 0};
    ASSERT_EQ(dotGrExportDrawingHandlerHandler(&command), 1u);
    ASSERT_TRUE(system.SaveModel());
    // Closing and reopening the model makes sure that the values checked below come from what was
    // stored and not from records still in memory.
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());

    // A select takes just the ids in the head; it fills the rest of the record and leaves the
    // points as a list for fetchPoints.
    auto read = on<dotGrPolyline_t>(plan, DOT_GR_SELECT, polyline.head.object.id);
    ASSERT_EQ(dotGrExportPolylineHandler(&read), 1u);
    EXPECT_EQ(fetchPoints(), wave);
    auto same = on<dotGrText_t>(plan, DOT_GR_SELECT, text.head.object.id);
    ASSERT_EQ(dotGrExportTextHandler(&same), 0u);
    EXPECT_EQ(dotRead(same.text), "Träger\nGRIDER");
    EXPECT_EQ(same.position, (Vector_c{50, 200, 0}));
    EXPECT_NEAR(same.attributes.angle, 330, 1e-9);
    EXPECT_EQ(std::tuple(same.attributes.font.height, same.attributes.font.colour, same.attributes.font.isBold, same.lineCount),
              std::tuple(5, 157, 1, 2));
    EXPECT_GT(same.attributes.frame.width, 10);
    // An id counts only within the drawing named in the head, so the line of the other drawing
    // isn't found here.
    auto gone = on<dotGrLine_t>(plan, DOT_GR_SELECT, own.head.object.id);
    EXPECT_EQ(dotGrExportLineHandler(&gone), 0u) << "it stands in the other drawing";

    // Drawings have a record of their own, without the common head, so id and query are set
    // directly.
    dotGrDrawingRecord drawing{};
    drawing.id = plan;
    drawing.query = DOT_GR_SELECT;
    ASSERT_EQ(dotGrExportDrawingHandler(&drawing), 0u);
    EXPECT_EQ(std::tuple(dotRead(drawing.name), dotRead(drawing.titles[1]), drawing.drawingType), std::tuple("Plan", "Level +3,600", 1));
    EXPECT_GT(drawing.layoutWidth, 100);
}

TEST(NetDrawings, ShowAtOnceWhatIsDrawnInTheOpenOneAndUndoTakesItBack) {
    Drawing_s system;
    const int drawing = system.Make("Plan");
    dotGrDrawingCommandRecord command{0, drawing, DOT_GR_OPEN, 0};
    ASSERT_EQ(dotGrExportDrawingHandlerHandler(&command), 1u);
    auto record = line(drawing, {10, 10, 0}, {60, 10, 0});
    ASSERT_EQ(dotGrExportLineHandler(&record), 1u);
    const int id = record.head.object.id;
    // The record is used again with the id that the insert gave it. The colour and the visibility
    // change in one call and so make one step to undo.
    record.head.query = DOT_GR_MODIFY;
    record.attributes.lineColour = 152;
    record.visibility.request = 3;
    ASSERT_EQ(dotGrExportLineHandler(&record), 1u);
    EXPECT_EQ(record.visibility.state, 1);
    dotGrCoreCallRecord undo{};
    undo.call = DOT_GR_UNDO;
    EXPECT_EQ(dotGrExportCoreInternalCallsHandler(&undo), 0u);
    // A fresh record, so that the values checked can't be those that the test itself put in before
    // the undo.
    record = on<dotGrLine_t>(drawing, DOT_GR_SELECT, id);
    ASSERT_EQ(dotGrExportLineHandler(&record), 1u);
    EXPECT_EQ(std::tuple(record.attributes.lineColour, record.attributes.lineType, record.visibility.state), std::tuple(160, 3, 0));
    // The first undo took back the modification and this one the insert, so the select that
    // follows finds no line.
    dotGrExportCoreInternalCallsHandler(&undo);
    EXPECT_EQ(dotGrExportLineHandler(&record), 0u) << "it was one step to draw it";

    dotGrDrawingRecord deletion{};
    deletion.id = drawing;
    deletion.query = DOT_GR_DELETE;
    // A drawing that stands in the editor can't be deleted. The refusal has a code of its own, and
    // the same record succeeds once the drawing is closed.
    EXPECT_EQ(dotGrExportDrawingHandler(&deletion), uint32_t(DOT_GR_IS_OPEN));
    // The target must be checked before the current drawing is closed, or a wrong id would leave
    // the user with an empty editor.
    command = {0, 999999, DOT_GR_OPEN, 0};
    EXPECT_EQ(dotGrExportDrawingHandlerHandler(&command), 0u);
    EXPECT_EQ(drawings::Drawings_i::Get()->GetActiveDrawingId(), drawing) << "another one that can't be opened takes nothing away";
    command = {0, 0, DOT_GR_CLOSE, 0};
    EXPECT_EQ(dotGrExportDrawingHandlerHandler(&command), 1u);
    EXPECT_EQ(dotGrExportDrawingHandler(&deletion), 0u);
    EXPECT_FALSE(drawings::Drawings_i::Get()->GetDrawingKind(drawing));
}

TEST(NetDrawings, LoseNoWorkWhenAnotherModelOpens) {
    Drawing_s system;
    const int drawing = system.Make("Plan");
    // Saved before the line is drawn, so the line exists just in the editor when the other model
    // is made. If the change of model dropped the open drawing, the line would be missing at the
    // end.
    system.SaveModel();
    dotGrDrawingCommandRecord command{drawing, 0, DOT_GR_OPEN_FIRST, 0};
    ASSERT_EQ(dotGrExportDrawingHandlerHandler(&command), 1u);
    auto drawn = line(drawing, {10, 10, 0}, {60, 10, 0});
    ASSERT_EQ(dotGrExportLineHandler(&drawn), 1u);
    dotNewModelRecord_s other{};
    dotWrite(other.folder, system / "");
    dotWrite(other.name, "second");
    ASSERT_EQ(dotExportCreateEmptyModel(&other), 1);
    EXPECT_EQ(drawings::Drawings_i::Get()->GetEditorMode(), 1);

    // Goes back to the first model, from its folder, to look for the line there.
    dotModelInfoRecord_s first{};
    dotWrite(first.folder, system / "hall");
    first.mode = first.autosave = 1;
    ASSERT_EQ(dotExportGetSetModelInfo(&first), 1);
    auto found = on<dotGrLine_t>(drawing, DOT_GR_SELECT, drawn.head.object.id);
    EXPECT_EQ(dotGrExportLineHandler(&found), 1u);
}

TEST(NetDrawings, TakeAllShapesAndFiles) {
    Drawing_s system;
    const int drawing = system.Make("Plan");
    // The ends are 12 apart and the radius is 10, so the centre lies 8 from the chord, as 10² - 6²
    // = 8², on one side or the other. The sign of the radius picks the side and must survive the
    // way through the stored form.
    auto arc = on<dotGrArc_t>(drawing, DOT_GR_INSERT);
    arc.start = {100, 100, 0};
    arc.end = {112, 100, 0};
    arc.radius = -10;
    ASSERT_EQ(dotGrExportArcHandler(&arc), 1u);
    EXPECT_NEAR(arc.radius, -10, 1e-9);
    auto rectangle = on<dotGrRectangle_t>(drawing, DOT_GR_INSERT);
    rectangle.start = {10, 10, 0};
    rectangle.end = {40, 30, 0};
    rectangle.attributes.hatch.scaleX = rectangle.attributes.hatch.scaleY = 1;
    ASSERT_EQ(dotGrExportRectangleHandler(&rectangle), 1u);
    auto circle = on<dotGrCircle_t>(drawing, DOT_GR_INSERT);
    circle.centre = {200, 100, 0};
    circle.radius = 15;
    dotWrite(circle.attributes.hatch.name, "steel");
    ASSERT_EQ(dotGrExportCircleHandler(&circle), 1u);
    EXPECT_EQ(std::pair(circle.radius, dotRead(circle.attributes.hatch.name)), std::pair(15.0, std::string("steel")));
    // The points are fetched straight after the insert, without a select: the handler sends back
    // the list of what it has made.
    sendPoints({{10, 150, 0}, {60, 150, 0}, {60, 190, 0}});
    auto cloud = on<dotGrPolygon_t>(drawing, DOT_GR_INSERT);
    ASSERT_EQ(dotGrExportCloudHandler(&cloud), 1u);
    EXPECT_EQ(fetchPoints().size(), 3u) << "its corners, not its arcs";

    auto link = on<dotGrLink_t>(drawing, DOT_GR_INSERT);
    // One handler serves several kinds of links, and dotType in the head says which is meant.
    link.head.dotType = DOT_GR_DRAWING_LINK;
    link.linkedDrawing.id = drawing;
    link.position = {300, 20, 0};
    link.font.height = 5;
    // With a given size the width and height are taken as they are, so 40 and 12 come back
    // unchanged.
    link.scalingType = dotGrGivenSize;
    link.width = 40;
    link.height = 12;
    ASSERT_EQ(dotGrExportLinkHandler(&link), 0u);
    EXPECT_EQ(std::tuple(link.linkedDrawing.id, link.linkedDrawingType, link.width, link.height), std::tuple(drawing, 1, 40, 12));

    for (const auto& [id, type] : {std::pair(arc.head.object.id, DOT_GR_ARC),
                                   {circle.head.object.id, DOT_GR_CIRCLE},
                                   {cloud.head.object.id, DOT_GR_CLOUD},
                                   {link.head.object.id, DOT_GR_DRAWING_LINK}}) {
        // The record below names an object but no drawing. The scope says in which drawing the id
        // is to be looked up.
        const dotGrExportScope_c scope(drawing);
        dotGrRecord_t record{};
        record.object.id = id;
        EXPECT_EQ(dotGrExportGetDotType(&record), 1u);
        EXPECT_EQ(record.dotType, type);
    }
}

TEST(NetDrawings, RefuseWhatMakesNoSense) {
    Drawing_s system;
    const int drawing = system.Make("Plan");
    // Reads the name of the file in which the drawing is stored. A save gives it another one, so
    // equal names before and after mean that no refused call has written anything.
    const auto file = [&] {
        db_drawing_c_tag entry;
        drawings::Drawings_i::Get()->ReadDrawingEntry(drawing, entry);
        return entry.file;
    };
    const std::string before = file();

    // Both calls are refused: 0 is the failure of the line handler, 1 that of the text file
    // handler.
    EXPECT_EQ(dotGrExportLineHandler(nullptr), 0u);
    EXPECT_EQ(dotGrExportTextFileHandler(nullptr), 1u);
    auto record = line(drawing, {10, 10, 0}, {60, 10, 0});
    // An unknown query is answered in the head too: query becomes 2 and result 1.
    record.head.query = 7;
    EXPECT_EQ(dotGrExportLineHandler(&record), 0u);
    EXPECT_EQ(std::pair(record.head.query, record.head.result), std::pair(2, 1));
    // The cases are an unknown drawing, an unknown view, a coordinate that is no number, and a
    // change without an object id. The plus turns each lambda into a function pointer, since the
    // list needs elements of one type.
    for (auto spoil : {+[](dotGrLine_t& r) { r.head.drawing.id = 999999; }, +[](dotGrLine_t& r) { r.head.view.id = 999999; },
                       +[](dotGrLine_t& r) { r.end.x = NAN; }, +[](dotGrLine_t& r) { r.head.query = DOT_GR_MODIFY; }}) {
        auto wrong = line(drawing, {10, 10, 0}, {60, 10, 0});
        spoil(wrong);
        EXPECT_EQ(dotGrExportLineHandler(&wrong), 0u);
        EXPECT_EQ(wrong.head.result, 1);
    }
    auto text = on<dotGrText_t>(drawing, DOT_GR_INSERT);
    // A placing that doesn't go with the rest of the record is told apart from other failures by
    // its own code.
    text.attributes.preferredPlacing = 3;
    EXPECT_EQ(dotGrExportTextHandler(&text), 2000u);

    // Pieces out of order, too long or beyond the end take the whole list with them.
    sendPoints({{0, 0, 0}, {10, 0, 0}});
    // This piece starts at 100 while the list that was sent has two points. The refusal drops
    // those two as well, so the polyline after it finds no points and fails.
    dotGrPointList_t late{100, 150, 50, 0, {}, client};
    EXPECT_EQ(dotGrExportPointListHandler(&late), 0u);
    auto polyline = on<dotGrPolyline_t>(drawing, DOT_GR_INSERT);
    EXPECT_EQ(dotGrExportPolylineHandler(&polyline), 0u);
    // The first has 51 values where 50 fit, the second starts before the list, the third has 5
    // values for a total of 3. The huge total of the first must not make the handler reserve
    // memory for it.
    for (const dotGrIntList_t& wrong : {dotGrIntList_t{0, 1 << 30, 51, {}, client}, {-1, 5, 5, {}, client}, {0, 3, 5, {}, client}}) {
        dotGrIntList_t piece = wrong;
        EXPECT_EQ(dotGrExportIntListHandler(&piece), 0u);
    }
    // A refused list leaves no buffer behind that a later call could take for its own.
    EXPECT_FALSE(dotGrClientData().HasDataBuffer(client));

    dotGrCoreCallRecord event{};
    event.call = DOT_GR_MOUSE_EVENT;
    // The count is checked before the points are read; for this handler 1 means refused.
    event.pointCount = 52;
    EXPECT_EQ(dotGrExportCoreInternalCallsHandler(&event), 1u);
    EXPECT_EQ(file(), before) << "nothing was saved";
}

TEST(NetDrawings, ListsComeBackInPiecesTheLastOneFirst) {
    System system;
    std::vector<double> numbers(120);
    for (size_t i = 0; i < numbers.size(); ++i) numbers[i] = double(i);
    {
        // Inside this scope the lists that are pushed belong to this client.
        const dotGrClientScope_c lists(client);
        dotGrPushDoubleList({1});
        // Its client id stays zero, so the handler switches to another client and has to switch
        // back when it is done. Otherwise the lists pushed next would go astray.
        dotGrEnumeratorRecord ofPlugin{};  // that runs within the call of another client
        ofPlugin.kind = DOT_GR_ENUMERATE_ALL;
        dotGrExportEnumeratorHandler(&ofPlugin);
        dotGrPushDoubleList(numbers);
        // Each kind of list has its own order: the doubles are fetched first below, although
        // strings and mark elements were pushed after them.
        dotGrPushStringList({std::string(2000, 'x')});
        dotGrPushMarkElementList(std::vector<dotGrMarkElement_t>(2));
    }

    std::string counts;
    dotGrDoubleList_t piece{};
    piece.client = client;
    // 120 numbers come as 50, 50 and 20. The last piece starts at 100, so its value 19 is number
    // 119.
    do {
        dotGrImportDoubleListHandler(&piece);
        counts += std::to_string(piece.count) + ' ';
    } while (piece.offset < piece.total);
    EXPECT_EQ(counts + std::to_string(piece.values[19]), "50 50 20 119.000000");
    dotGrStringList_t text{};
    text.client = client;
    dotGrImportStringListHandler(&text);
    // A string has room for 1024 characters with the closing zero, so 2000 are cut to 1023.
    EXPECT_EQ(dotRead(text.values[0]).size(), 1023u);
    dotGrMarkElementList_t element{};
    element.client = client;
    // Elements come one to a call. The result counts those left, this one included: 2, then 1,
    // then 0 when there was none to give.
    EXPECT_EQ(dotGrImportMarkElementListHandler(&element), 2u);
    EXPECT_EQ(dotGrImportMarkElementListHandler(&element), 1u);
    EXPECT_EQ(dotGrImportMarkElementListHandler(&element), 0u);
    EXPECT_TRUE(dotGrClientData().HasDataBuffer(client)) << "one list is left";
    // The offset stands at 120 after the first list and must go back to 0 to begin the next. That
    // is the list with a single 1, pushed first and therefore fetched last; with it the buffer
    // goes too.
    piece.offset = 0;
    dotGrImportDoubleListHandler(&piece);
    EXPECT_EQ(piece.total, 1);
    EXPECT_FALSE(dotGrClientData().HasDataBuffer(client));
}

TEST(NetDrawings, AreMadeWithTheLayoutThatTheyAreTold) {
    Drawing_s system;
    // The two runs set layoutValue1 and layoutFlag opposite to each other. With the first the
    // sheet stays 650 by 333; with the second the size is worked out anew and must differ.
    for (const bool isFixed : {true, false}) {
        dotGrDrawingRecord drawing{};
        drawing.query = DOT_GR_INSERT;
        drawing.drawingType = 1;
        drawing.layoutWidth = 650;
        drawing.layoutHeight = 333;
        drawing.layoutValue1 = isFixed;
        drawing.layoutFlag = !isFixed;
        drawing.layoutValue3 = 1;
        ASSERT_EQ(dotGrExportDrawingHandler(&drawing), 0u);
        EXPECT_EQ(std::tuple(drawing.layoutValue1, drawing.layoutFlag, drawing.layoutValue3), std::tuple(isFixed, !isFixed, 1));
        EXPECT_EQ(drawing.layoutWidth == 650 && drawing.layoutHeight == 333, isFixed) << drawing.layoutWidth;
    }
}

TEST(NetDrawings, KeepWhatDoesNotFitIntoTheRecord) {
    Drawing_s system;
    const int drawing = system.Make("Plan");
    dotGrDrawingCommandRecord command{drawing, 0, DOT_GR_OPEN_FIRST, 0};
    ASSERT_EQ(dotGrExportDrawingHandlerHandler(&command), 1u);
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();

    sendPoints({{10, 10, 0}, {60, 10, 0}, {60, 50, 0}, {10, 50, 0}});
    auto polygon = on<dotGrPolygon_t>(drawing, DOT_GR_INSERT);
    ASSERT_EQ(dotGrExportPolygonHandler(&polygon), 1u);
    drGraphic_s outline;
    ASSERT_TRUE(all.ReadRecord(polygon.head.object.id, outline));
    // The points that .NET code gets carry no bulge, so it can't send this one back. The handler
    // has to keep it when the corners are the same as before.
    outline.points[2].bulge = 0.3;  // the user bends one edge
    ASSERT_TRUE(all.WriteRecord(outline));
    polygon.head.query = DOT_GR_SELECT;
    ASSERT_EQ(dotGrExportPolygonHandler(&polygon), 1u);
    // Sends the corners back just as they came, the way a program does that changes nothing but
    // the colour.
    sendPoints(fetchPoints());
    polygon.head.query = DOT_GR_MODIFY;
    polygon.attributes.lineColour = 152;
    ASSERT_EQ(dotGrExportPolygonHandler(&polygon), 1u);
    // A copy, because the next line reads the stored record into the same object.
    const std::vector<drVertex_s> bent = outline.points;
    all.ReadRecord(outline.id, outline);
    EXPECT_EQ(outline.color, 152);
    EXPECT_EQ(outline.points, bent);

    auto note = on<dotGrText_t>(drawing, DOT_GR_INSERT);
    dotWrite(note.text, "General notes");
    note.position = {50, 200, 0};
    note.attributes.font.height = 5;
    note.attributes.preferredPlacing = note.placing.type = 1;
    note.attributes.frame = {2, 155, 0, 0};
    dotWrite(note.attributes.font.name, "romsim");
    ASSERT_EQ(dotGrExportTextHandler(&note), 0u);
    // The loop adds 16 characters at a time and stops at 912, more than the text of the record
    // holds.
    std::string notes;
    while (notes.size() < 900) notes += "All welds 5 mm. ";
    const auto stored = all.GetText(note.head.object.id);
    ASSERT_TRUE(stored->SetText(notes) && stored->Modify());
    // The select gives the program a shortened text. When it then moves the note, that text comes
    // back unchanged, and the handler must not write it over the full one.
    note.head.query = DOT_GR_SELECT;
    ASSERT_EQ(dotGrExportTextHandler(&note), 0u);
    note.head.query = DOT_GR_MODIFY;
    note.position.x = 60;
    ASSERT_EQ(dotGrExportTextHandler(&note), 0u);
    EXPECT_EQ(all.GetText(note.head.object.id)->GetText(), notes);
}

TEST(NetDrawings, AskTheUserForPoints) {
    Drawing_s system;
    const int drawing = system.Make("Plan");
    dotGrDrawingCommandRecord command{drawing, 0, DOT_GR_OPEN_FIRST, 0};
    ASSERT_EQ(dotGrExportDrawingHandlerHandler(&command), 1u);
    auto record = line(drawing, {100, 50, 0}, {200, 50, 0});  // picks snap to its ends
    ASSERT_EQ(dotGrExportLineHandler(&record), 1u);
    // The callback is a plain function pointer and can't capture anything, so the counter is
    // static. It is set to 0 apart from its declaration, since a static is initialised just once
    // even if the test is repeated.
    static int finished;
    finished = 0;
    // A pick has two phases: phase 1 starts it and returns at once, the callback tells when it is
    // over, and phase 2 fetches the result.
    dotGrPickerRecord pick{DOT_GR_PICK_TWO_POSITIONS, 2, 1, 0, 0, client, [] { ++finished; }};
    ASSERT_EQ(dotGrExportPickerHandler(&pick), 0u);
    EXPECT_EQ(finished, 0);
    const char* window = dau_getactiveworkareaname();
    // The first click alone doesn't end a pick of two positions; the callback comes once, after
    // the second.
    ASSERT_TRUE(fenestra::drive::Click(window, 100, 50) && fenestra::drive::Click(window, 200, 50));
    EXPECT_EQ(finished, 1);
    pick.phase = 2;
    EXPECT_EQ(dotGrExportPickerHandler(&pick), 0u);
    EXPECT_EQ(std::pair(pick.view, pick.isInterrupted), std::pair(dotGrSheet, 0));
    EXPECT_EQ(fetchPoints(), (std::vector<Vector_c>{{100, 50, 0}, {200, 50, 0}}));

    // The same click is made with two filters. It hits the line, so the filter for circles finds
    // nothing and the one for lines finds it.
    dotGrIntList_t circles{0, 1, 1, {DOT_GR_CIRCLE}, client}, lines{0, 1, 1, {DOT_GR_LINE}, client};
    const auto status = [] { return std::string(daf_getstatusbartext("main_frame", "status_text_1")); };
    for (dotGrIntList_t* types : {&circles, &lines}) {
        if (types == &circles) {
            const dotGrClientScope_c lists(client);
            // A string sent before the pick becomes the prompt. The second round sends none and
            // gets the standard text, which also shows that the first prompt was used up.
            dotGrPushStringList({"Pick the beam to label"});
        }
        dotGrExportIntListHandler(types);
        pick.type = DOT_GR_PICK_OBJECT_WITH_TYPES;
        pick.phase = 1;
        ASSERT_EQ(dotGrExportPickerHandler(&pick), 0u);
        EXPECT_EQ(status(), types == &circles ? "Pick the beam to label" : "Pick object");
        fenestra::drive::Click(window, 150, 50);
        // May be null when nothing was picked, hence the test before it is read.
        const dotGrFoundObjects_t* found = dotGrGetPickedObjects(client);
        EXPECT_EQ(found && found->size() == 1 && found->front().id == record.head.object.id, types == &lines);
    }
    pick.phase = 2;
    dotGrExportPickerHandler(&pick);
    EXPECT_EQ(pick.isInterrupted, 0);
    // Set to a known value, so that the 2 expected below means exactly one more call, the one for
    // the interrupted pick.
    finished = 1;

    pick.phase = 1;
    ASSERT_EQ(dotGrExportPickerHandler(&pick), 0u);
    dotGrCoreCallRecord interrupt{};
    interrupt.call = DOT_GR_INTERRUPT;
    // An interrupted pick calls back as well, or the program would wait for ever. Phase 2 then
    // reports view 0 and the interruption.
    dotGrExportCoreInternalCallsHandler(&interrupt);
    pick.phase = 2;
    dotGrExportPickerHandler(&pick);
    EXPECT_EQ(std::tuple(pick.view, pick.isInterrupted, finished), std::tuple(0, 1, 2));
    pick.type = 8;
    pick.phase = 1;
    EXPECT_EQ(dotGrExportPickerHandler(&pick), 1u);
}

TEST(NetDrawings, AreMadeOfPartsAndChangedWhileClosed) {
    Drawing_s system;
    dotContour_t contour{};
    dotPart_t part{};
    part.head.type = DOT_BEAM;
    part.partStartNumber = part.assemblyStartNumber = 1;
    dotWrite(part.profile, "HEA300");
    dotWrite(part.material, "S235JR");
    dotWrite(part.partPrefix, "P");
    dotWrite(part.assemblyPrefix, "A");
    // The length of the beam is the distance of these two points, 6000. dotWritePoints returns how
    // many it has written.
    contour.nPoints = dotWritePoints(std::vector<Vector_c>{{0, 0, 0}, {6000, 0, 0}}, contour.points);
    ASSERT_EQ(dotExportCreatePart(&contour, &part), 1);
    // Parts need their numbers before they can have drawings: the key checked below has P\1 in it,
    // from the prefix and the number given here.
    system.Run("acmd_partnumbers_all");

    dotGrDrawingRecord drawing{};
    // The same record goes through all the steps, so what one call has filled in is sent along
    // with the next, as .NET code does.
    const auto ask = [&](int query) {
        drawing.query = query;
        return dotGrExportDrawingHandler(&drawing);
    };
    drawing.modelObject = part.head.object.id;
    drawing.drawingType = 2;
    EXPECT_EQ(ask(DOT_GR_CHECK_PART_TYPE), 0u);
    drawing.drawingType = 3;
    EXPECT_EQ(ask(DOT_GR_CHECK_PART_TYPE), 1u) << "a part is no assembly";
    drawing.drawingType = 4;
    // This kind of drawing can't be made here; the result 500 says so apart from the return value.
    EXPECT_EQ(std::pair(ask(DOT_GR_INSERT), drawing.result), std::pair(1u, 500));
    drawing.drawingType = 2;
    dotWrite(drawing.name, "Girder");
    ASSERT_EQ(ask(DOT_GR_INSERT), 0u);
    EXPECT_EQ(std::tuple(dotRead(drawing.key), dotRead(drawing.mark), drawing.isUpToDate), std::tuple("W [P\\1]", "[P\\1]", 1));
    // The name is given by the record and not by the dialog. Anything put into the dialog's stored
    // texts on the way must be taken out again.
    EXPECT_EQ(gr_stored_drawing_texts(drawings::KIND_SINGLE_PART).texts[0], "") << "the user's dialog is as it was";

    // The field in the drawing holds 80 characters, so the longer name is cut rather than refused.
    dotWrite(drawing.name, std::string(150, 'n'));
    dotWrite(drawing.titles[2], "Third");
    drawing.isFrozen = 1;
    ASSERT_EQ(ask(DOT_GR_MODIFY), 0u);
    EXPECT_EQ(std::tuple(dotRead(drawing.name).size(), dotRead(drawing.titles[2]), drawing.isFrozen, drawing.isLocked),
              std::tuple(80, "Third", 1, 0));

    dotGrUserPropertyRecord property{};
    property.object.id = drawing.id;
    // Mode 1 writes and mode 0 reads. Type 2 is a text and type 0 a number.
    property.mode = 1;
    property.type = 2;
    dotWrite(property.name, "comment");
    dotWrite(property.text, "Ann");
    EXPECT_EQ(dotGrExportModelDatabaseUserPropertyHandler(&property), 1u);
    property.type = 0;
    EXPECT_EQ(dotGrExportModelDatabaseUserPropertyHandler(&property), 0u) << "a number over a text";
    property.type = 2;
    property.mode = 0;
    // Emptied first, so that "Ann" can come from nowhere but the stored property.
    property.text[0] = 0;
    EXPECT_EQ(dotGrExportModelDatabaseUserPropertyHandler(&property), 1u);
    EXPECT_EQ(dotRead(property.text), "Ann");
    property.type = 3;
    EXPECT_EQ(std::pair(dotGrExportModelDatabaseUserPropertyHandler(&property), property.result), std::pair(0u, 2));

    // The wizard file is found by its bare name in the model's attributes folder. It makes
    // assembly drawings, so the one looked for below carries the assembly's prefix and number,
    // A\1.
    writeFile(system / "hall/attributes/mine.dproc", "set_drawing_type(assembly) set_drawing_attributes(standard) create_drawings(all)");
    dotGrIntList_t all{0, 1, 1, {0}, client};
    dotGrExportIntListHandler(&all);
    dotGrAutomationRecord wizard{};
    wizard.client = client;
    wizard.query = 300;
    dotWrite(wizard.wizardFile, "mine.dproc");
    EXPECT_EQ(dotGrExportAutomationHandler(&wizard), 1u) << wizard.result;
    EXPECT_TRUE(drawings::Drawings_i::Get()->FindDrawing("A [A\\1]"));
    // An unknown query gives result 2.
    wizard.query = 301;
    EXPECT_EQ(std::pair(dotGrExportAutomationHandler(&wizard), wizard.result), std::pair(0u, 2));
    dotGrClientData().RemoveDataBuffer(client);
}

TEST(NetDrawings, AreToldOf) {
    Drawing_s system;
    // Takes the calls made to .NET since the last time and keeps those for drawing events, without
    // their prefix: grOnDrawingInserted becomes "DrawingInserted ". Taking empties the record, so
    // a second call in a row tells nothing.
    const auto told = [] {
        std::string events;
        for (const dotnet::Call_s& call : dotnet::TakeCalls())
            if (call.method.starts_with("grOn")) events += call.method.substr(4) + ' ';
        return events;
    };
    // Throws away what making the model has caused.
    told();
    const int drawing = system.Make("Plan");
    EXPECT_EQ(told(), "DrawingInserted ");
    dotGrDrawingCommandRecord command{drawing, 0, DOT_GR_OPEN_FIRST, 0};
    ASSERT_EQ(dotGrExportDrawingHandlerHandler(&command), 1u);
    EXPECT_EQ(told(), "DrawingEditorOpen DrawingLoaded ");
    auto record = line(drawing, {10, 10, 0}, {60, 10, 0});
    ASSERT_EQ(dotGrExportLineHandler(&record), 1u);
    // The insert before it sends no event of its own, so the selection is the one thing told here.
    grseSelectObjects(std::vector{record.head.object.id});
    EXPECT_EQ(told(), "DrawingSelectionChange ");
    auto other = line(drawing, {10, 20, 0}, {60, 20, 0});
    ASSERT_EQ(dotGrExportLineHandler(&other), 1u);
    told();
    dotGrCoreCallRecord undo{};
    undo.call = DOT_GR_UNDO;
    // Takes back the second line, which wasn't selected. The editor may rebuild its selection on
    // the way, but the program must not hear of a change that isn't one.
    dotGrExportCoreInternalCallsHandler(&undo);
    EXPECT_EQ(grseSelectionInfo_c().Items().size(), 1u);
    EXPECT_EQ(told(), "") << "the selection is as it was";
    // Closing empties the selection, and the program is told of that before it is told that the
    // editor closes.
    command = {0, 0, DOT_GR_CLOSE, 0};
    dotGrExportDrawingHandlerHandler(&command);
    dotGrDrawingRecord deletion{};
    deletion.id = drawing;
    deletion.query = DOT_GR_DELETE;
    dotGrExportDrawingHandler(&deletion);
    EXPECT_EQ(told(), "DrawingSelectionChange DrawingEditorClose DrawingDeleted ");
}

TEST(NetDrawings, ListTheirObjectsAndChangeTheLooksOfGrids) {
    Drawing_s system;
    ASSERT_TRUE(fenestra::drive::RunAction("TogglePerspective"));  // plans have a grid, turned views have none
    dotViewList_s views{{{5, 5}}, 0, 0};
    ASSERT_EQ(dotExportGetViews(&views), 1);
    const std::vector<int32_t> ids = dotTakeClientInts(views.client);
    // Made of the first view alone, so that the drawing has exactly one view to list.
    const int drawing = gr_make_general_drawing({ids.begin(), ids.begin() + 1});
    ASSERT_TRUE(drawing);
    int grid = 0, first = 0;
    drGrid_s stored;
    {
        // The drawing is closed; the scope opens it for dotGrLibrary. It isn't const, because the
        // change of the line type has to be reported to it with SetModified.
        dotGrExportScope_c scope(drawing);
        ASSERT_FALSE(dotGrLibrary().GetObjectIds(GR_O_GRID_LINE).empty());
        grid = dotGrLibrary().GetObjectIds(GR_O_GRID).at(0);
        first = dotGrLibrary().GetObjectIds(GR_O_GRID_LINE).at(0);
        ASSERT_TRUE(dotGrLibrary().ReadRecord(grid, stored));
        // A line type that the .NET record can't express. It has to outlast a change of colour and
        // height through that record.
        stored.line_type = 12;
        ASSERT_TRUE(dotGrLibrary().WriteRecord(stored));
        scope.SetModified();
    }
    // Goes through the pages by moving start on by the count of each until hasMore is 0. Returns
    // the number of objects and the first id of the last page, which is the first of all where one
    // page is enough. Without a parent it lists drawings instead of objects.
    const auto list = [&](int parent, int kind, int type = 0) {  // how many there are
        // The filter has one entry or, for type 0, none at all; an empty list means every type.
        dotGrIntList_t types{0, type != 0, type != 0, {type}, client};
        dotGrExportIntListHandler(&types);
        auto page = std::make_unique<dotGrEnumeratorRecord>();
        page->kind = kind;
        page->parent.id = parent;
        page->drawing.id = parent ? drawing : 0;
        page->client = client;
        int count = 0;
        do {
            count += dotGrExportEnumeratorHandler(page.get()) ? page->count : 0;
            page->start += page->count;
        } while (page->hasMore);
        // Removes the filter if the call has left it, or the next one could take it.
        dotGrClientData().RemoveDataBuffer(client);
        return std::pair(count, page->ids[0]);
    };
    EXPECT_EQ(list(0, DOT_GR_ENUMERATE_ALL), std::pair(1, drawing));
    const auto [viewCount, view] = list(dotGrSheet, DOT_GR_ENUMERATE_ALL, DOT_GR_VIEW);
    EXPECT_EQ(viewCount, 1);
    EXPECT_EQ(list(view, DOT_GR_ENUMERATE_ALL, DOT_GR_GRID), std::pair(1, grid));
    EXPECT_EQ(list(view, DOT_GR_ENUMERATE_ALL, DOT_GR_GRID_LINE).first, 0) << "they belong to the grid";
    EXPECT_GT(list(grid, DOT_GR_ENUMERATE_ALL).first, 2);
    // The way back: a grid line's related object is its grid.
    EXPECT_EQ(list(first, DOT_GR_ENUMERATE_RELATED), std::pair(1, grid));

    auto record = on<dotGrGrid_t>(drawing, DOT_GR_SELECT, grid);
    ASSERT_EQ(dotGrExportGridHandler(&record), 1u);
    record.head.query = DOT_GR_MODIFY;
    record.attributes.lineColour = 160;
    record.attributes.font.height = 7;
    ASSERT_EQ(dotGrExportGridHandler(&record), 1u);
    {
        const dotGrExportScope_c scope(drawing);
        ASSERT_TRUE(dotGrLibrary().ReadRecord(grid, stored));
        EXPECT_EQ(stored.line_type.value, 12) << "one of the office's own";
    }
    // Grids come from the model, so a program can change them but not make them.
    record.head.query = DOT_GR_INSERT;
    EXPECT_EQ(std::pair(dotGrExportGridHandler(&record), record.head.query), std::pair(0u, 2));

    auto line = on<dotGrGridLine_t>(drawing, DOT_GR_SELECT, first);
    ASSERT_EQ(dotGrExportGridLineHandler(&line), 1u);
    const dotGrGridLine_t before = line;
    line.head.query = DOT_GR_MODIFY;
    ASSERT_EQ(dotGrExportGridLineHandler(&line), 1u);
    // Compared byte for byte: a record that is sent back as it was read must not move the labels
    // by even a rounding error.
    EXPECT_EQ(std::memcmp(line.ends, before.ends, sizeof line.ends), 0) << "unchanged values change nothing";
    // The direction of the grid line from its first end to its second, of length 1.
    const Vector_c out =
        (line.ends[1].labelBase - line.ends[0].labelBase) / geometry::Distance(line.ends[0].labelBase, line.ends[1].labelBase);
    // Moving the label along the line makes the line longer: the extension of this end and the
    // base of its label both follow by 300.
    line.ends[1].label += out * 300;
    ASSERT_EQ(dotGrExportGridLineHandler(&line), 1u);
    EXPECT_NEAR(line.attributes.extensions[1], before.attributes.extensions[1] + 300, 1e-6);
    EXPECT_NEAR(geometry::Distance(line.ends[1].labelBase, before.ends[1].labelBase), 300, 1e-6);
    EXPECT_GT(line.ends[0].frameWidth, 1);
    // At right angles to the line: for out = (1, 0) this is (0, 800). Moved like this the label
    // leaves the line, and its base has to stay.
    const Vector_c aside{-out.y * 800, out.x * 800, 0}, label = line.ends[0].label + aside;
    line.ends[0].label = label;
    ASSERT_EQ(dotGrExportGridLineHandler(&line), 1u);
    EXPECT_LT(geometry::Distance(line.ends[0].label, label), 1e-6);
    EXPECT_LT(geometry::Distance(line.ends[0].labelBase, before.ends[0].labelBase), 1e-6) << "the line itself stays";
}

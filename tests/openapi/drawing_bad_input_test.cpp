// What no caller should say of drawings: no record, lists of two billion entries, negative places, texts without an end, drawings and
// objects that there aren't. Calls refuse it or take what fits, and drawings stay as they are. Under a sanitizer this also finds a step
// over the end of a record.

#include <gtest/gtest.h>

#include <cstdlib>
#include <functional>
#include <memory>

#include "fenestra/commands.h"
#include "openapi/drawings/associativity_exports.h"
#include "openapi/drawings/client_lists.h"
#include "openapi/drawings/core_calls.h"
#include "openapi/drawings/dimension_exports.h"
#include "openapi/drawings/drawing_exports.h"
#include "openapi/drawings/drawing_picker.h"
#include "openapi/drawings/drawing_view_exports.h"
#include "openapi/drawings/file_exports.h"
#include "openapi/drawings/graphic_exports.h"
#include "openapi/drawings/grid_exports.h"
#include "openapi/drawings/mark_exports.h"
#include "openapi/drawings/model_object_exports.h"
#include "openapi/drawings/object_enumeration.h"
#include "openapi/drawings/object_handler.h"
#include "openapi/drawings/plugins/drawing_plugin_exports.h"
#include "openapi/drawings/reinforcement_exports.h"
#include "openapi/drawings/round_dimension_exports.h"
#include "openapi/drawings/text_exports.h"
#include "openapi/drawings/type_conversions.h"
#include "openapi/drawings/view_command_exports.h"
#include "openapi/drawings/view_mark_exports.h"
#include "openapi/model/part_exports.h"
#include "plana/records.h"
#include "support/system.h"

namespace {

// Neither byte is 0, so a text filled with one of them has no end. Four bytes of 0x78 make the int
// 2021161080, and eight of 0xFF make a double that is NaN.
constexpr unsigned char lessThanNothing = 0xFF, twoBillions = 0x78;  // -1, no number; "xxxx", a very large number

// Gives a record of raw bytes on which no constructor has run, so no default value replaces the
// pattern. The block is exactly sizeof(Record) long, and as it comes from malloc the shared_ptr
// has to be told to release it with std::free.
template <class Record>
std::shared_ptr<Record> filled(unsigned char byte) {  // of its own length: a sanitizer sees what lies behind it
    std::shared_ptr<Record> record(static_cast<Record*>(std::malloc(sizeof(Record))), std::free);
    std::memset(static_cast<void*>(record.get()), byte, sizeof(Record));
    return record;
}

// Where a call shall act. A drawing of 0 leaves the whole head as the byte filled it, so view,
// object and query count only together with a drawing.
struct Place_s {  // none: whatever the byte says
    int drawing = 0, view = 0, object = 0, query = 0;
};

// Brings handlers with different record types into one table. The constructor learns Record from
// the function pointer and wraps the call twice: once with a null pointer, once with a filled
// record. What a handler returns is dropped, since the test judges by the drawings afterwards.
struct Call_s {
    template <class Record>
    Call_s(const char* name, uint32_t (*call)(Record*))
        : name(name), withNothing([call] { call(nullptr); }), with([call](unsigned char byte, const Place_s& place) {
              const auto record = filled<std::remove_const_t<Record>>(byte);
              // Decided while compiling: a record without head.drawing gets the bytes alone,
              // whatever place says. Where there is such a head, it names a real drawing and a
              // query, while counts, texts and numbers behind it keep their nonsense.
              if constexpr (requires { record->head.drawing; })
                  if (place.drawing) {
                      record->head.drawing.id = place.drawing;
                      record->head.view.id = place.view;
                      record->head.object.id = place.object;
                      record->head.query = place.query;
                  }
              call(record.get());
          }) {}
    const char* name;
    std::function<void()> withNothing;
    std::function<void(unsigned char, const Place_s&)> with;
};
#define CALL(name) \
    { #name, name }

// The handlers run in this order, and on real drawings each meets what the ones before it left
// there. A handler that takes just a record pointer needs one CALL line. One with a further
// argument is wrapped in a lambda, and the + turns that into a function pointer, without which the
// constructor couldn't deduce Record.
const Call_s calls[] = {
    CALL(dotGrExportAssociativityRuleHandler),
    CALL(dotGrExportIntListHandler),
    CALL(dotGrExportDoubleListHandler),
    CALL(dotGrExportStringListHandler),
    CALL(dotGrExportPointListHandler),
    CALL(dotGrExportMarkElementListHandler),
    CALL(dotGrImportIntListHandler),
    CALL(dotGrImportDoubleListHandler),
    CALL(dotGrImportStringListHandler),
    CALL(dotGrImportPointListHandler),
    CALL(dotGrImportMarkElementListHandler),
    CALL(dotGrExportCoreInternalCallsHandler),
    CALL(dotGrExportStraightDimensionHandler),
    CALL(dotGrExportStraightDimensionSetHandler),
    CALL(dotGrExportStraightDimensionSetAttributesHandler),
    CALL(dotGrExportStraightDimensionSetExcludePartsAccordingToFilter),
    CALL(dotGrExportDrawingHandler),
    CALL(dotGrExportDrawingHandlerHandler),
    CALL(dotGrExportPrintDrawing),
    CALL(dotGrExportUserPropertyHandler),
    CALL(dotGrExportModelDatabaseUserPropertyHandler),
    CALL(dotGrExportAutomationHandler),
    CALL(dotGrExportPickerCommandHandler),
    CALL(dotGrExportPluginHandler),
    CALL(dotGrExportSetPluginInput),
    CALL(dotGrExportGetPluginInput),
    CALL(dotGrExportCurrentDefineInputClientId),
    CALL(dotGrExportDefineInputCompleted),
    CALL(dotGrExportViewHandler),
    CALL(dotGrExportViewAttributesHandler),
    CALL(dotGrExportTextFileHandler),
    CALL(dotGrExportEmbeddedObjectHandler),
    CALL(dotGrExportLinkHandler),
    CALL(dotGrExportTextFileAttributesHandler),
    CALL(dotGrExportLinkAttributesHandler),
    CALL(dotGrExportEmbeddedObjectAttributesHandler),
    CALL(dotGrExportLineHandler),
    CALL(dotGrExportArcHandler),
    CALL(dotGrExportPolylineHandler),
    CALL(dotGrExportPolygonHandler),
    CALL(dotGrExportCloudHandler),
    CALL(dotGrExportRectangleHandler),
    CALL(dotGrExportCircleHandler),
    CALL(dotGrExportGridHandler),
    CALL(dotGrExportGridLineHandler),
    CALL(dotGrExportGridAttributesHandler),
    CALL(dotGrExportGridLineAttributesHandler),
    CALL(dotGrExportMarkHandler),
    CALL(dotGrExportMarkAttributesHandler),
    CALL(dotGrExportSymbolHandler),
    CALL(dotGrExportSymbolAttributesHandler),
    CALL(dotGrExportLeaderLineHandler),
    CALL(dotGrExportDrawingObjectSelectorHandler),
    CALL(dotGrExportPartHandler),
    CALL(dotGrExportWeldHandler),
    CALL(dotGrExportSurfacingHandler),
    CALL(dotGrExportBoltHandler),
    CALL(dotGrExportEdgeChamferHandler),
    CALL(dotGrExportPourBreakHandler),
    CALL(dotGrExportReferenceModelHandler),
    CALL(dotGrExportWeldMarkHandler),
    CALL(dotGrExportConnectionHandler),
    CALL(dotGrExportPartAttributesHandler),
    CALL(dotGrExportSurfacingAttributesHandler),
    CALL(dotGrExportBoltAttributesHandler),
    CALL(dotGrExportEdgeChamferAttributesHandler),
    CALL(dotGrExportWeldAttributesHandler),
    CALL(dotGrExportPourBreakAttributesHandler),
    CALL(dotGrExportReferenceModelAttributesHandler),
    CALL(dotGrExportEnumeratorHandler),
    CALL(dotGrExportGetDotType),
    CALL(dotGrExportReinforcementHandler),
    CALL(dotGrExportReinforcementBaseAttributesHandler),
    CALL(dotGrExportAngleDimensionHandler),
    CALL(dotGrExportRadiusDimensionHandler),
    CALL(dotGrExportCurvedDimensionRadialHandler),
    CALL(dotGrExportCurvedDimensionOrthogonalHandler),
    CALL(dotGrExportCurvedDimensionSetRadialHandler),
    CALL(dotGrExportCurvedDimensionSetOrthogonalHandler),
    CALL(dotGrExportDimensionLinkHandler),
    CALL(dotGrExportAngleDimensionAttributeHandler),
    CALL(dotGrExportRadiusDimensionAttributeHandler),
    CALL(dotGrExportCurvedDimensionSetRadialAttributesHandler),
    CALL(dotGrExportCurvedDimensionSetOrthogonalAttributesHandler),
    CALL(dotGrExportTextHandler),
    CALL(dotGrExportTextAttributesHandler),
    CALL(dotGrExportViewCommandHandler),
    CALL(dotGrExportDetailMarkHandler),
    CALL(dotGrExportSectionMarkHandler),
    CALL(dotGrExportDetailMarkAttributesHandler),
    CALL(dotGrExportSectionMarkAttributesHandler),
    {"dotGrExportOpenGraphicObjectAttributesHandler",
     +[](dotGrOpenAttributes_t* a) { return dotGrExportOpenGraphicObjectAttributesHandler(a, DOT_GR_LINE); }},
    {"dotGrExportClosedGraphicObjectAttributesHandler",
     +[](dotGrClosedAttributes_t* a) { return dotGrExportClosedGraphicObjectAttributesHandler(a, DOT_GR_CIRCLE); }},
    {"dotGrExportPickerHandler",
     +[](dotGrPickerRecord* pick) {  // who sends a callback that is none ends the program
         if (pick) pick->finished = nullptr;
         return dotGrExportPickerHandler(pick);
     }},
};

// Lists and records carry this id, by which a handler finds the points sent ahead for it.
constexpr dotClientId_t client{{4, 4}};

// Starts from a zeroed record on the sheet of the drawing, so a caller sets just what its kind
// needs.
template <class Record>
Record on(int drawing, int query) {
    Record record{};
    record.head.drawing.id = drawing;
    record.head.view.id = dotGrSheet;
    record.head.query = query;
    record.head.client = client;
    return record;
}

// Returns the id of a new drawing with a line, a text and a dimension set. Success isn't the same
// number everywhere: the drawing and text handlers give 0, the line, point list and dimension set
// handlers 1.
int makeDrawing() {  // with something of each kind on its sheet
    dotGrDrawingRecord drawing{};
    drawing.query = DOT_GR_INSERT;
    drawing.drawingType = 1;
    EXPECT_EQ(dotGrExportDrawingHandler(&drawing), 0u);
    auto line = on<dotGrLine_t>(drawing.id, DOT_GR_INSERT);
    line.start = {10, 10, 0};
    line.end = {90, 10, 0};
    line.attributes.lineType = 1;
    EXPECT_EQ(dotGrExportLineHandler(&line), 1u);
    auto text = on<dotGrText_t>(drawing.id, DOT_GR_INSERT);
    dotWrite(text.text, "Check");
    dotWrite(text.attributes.font.name, "romsim");
    text.position = {10, 30, 0};
    text.placing.type = text.attributes.preferredPlacing = 1;
    text.attributes.font.height = 5;
    EXPECT_EQ(dotGrExportTextHandler(&text), 0u);
    auto dimension = on<dotGrStraightDimensionSet_t>(drawing.id, DOT_GR_INSERT);
    // The points of the dimension travel apart from its record: they are sent first under client,
    // and the insertion picks them up from there. The buffer is removed at the end, so that the
    // next drawing doesn't start with these points.
    dotGrPointList_t points{0, 3, 3, 0, {{0, 0, 0}, {50, 0, 0}, {80, 0, 0}}, client};
    EXPECT_EQ(dotGrExportPointListHandler(&points), 1u);
    dimension.direction = {0, 1, 0};
    dimension.distance = 10;
    dimension.attributes.exaggeration = {0, 1, 1, 0, 5, 5, 5};
    EXPECT_EQ(dotGrExportStraightDimensionSetHandler(&dimension), 1u);
    dotGrClientData().RemoveDataBuffer(client);
    return drawing.id;
}

// Lists the object ids of a drawing, each followed by a space: objects 12 and 15 give "12 15 ".
// Equal strings mean that no object came or went; changed values within an object don't show.
std::string contentOf(int drawing) {
    const dotGrExportScope_c scope(drawing);
    std::string content;
    for (const int id : dotGrLibrary().GetObjectIds(0)) content += std::to_string(id) + ' ';
    return content;
}

}  // namespace

// Goes through the table three times: without a place, where both drawings must keep exactly their
// objects; on real drawings and objects, where new objects may come but the old ones must stay;
// and after the model is closed.
TEST(NetDrawings, SurviveWhatNoCallerShouldSay) {
    System system;
    system.NewModel();
    // One drawing is opened and the other stays closed, so the calls meet both.
    const int open = makeDrawing(), closed = makeDrawing();
    dotGrDrawingCommandRecord command{open, 0, DOT_GR_OPEN_FIRST, 0};
    ASSERT_EQ(dotGrExportDrawingHandlerHandler(&command), 1u);
    const std::string before[] = {contentOf(open), contentOf(closed)};
    // Two empty lists would also compare equal, so the drawing must have something in it first.
    EXPECT_GT(before[0].size(), 4u);
    for (const Call_s& call : calls) {
        SCOPED_TRACE(call.name);
        call.withNothing();
        for (const unsigned char byte : {lessThanNothing, twoBillions}) call.with(byte, {});
        // Checked after each handler and not once at the end, so the trace names the one that
        // changed something.
        EXPECT_EQ(dotGrLibrary().GetActiveDrawingId(), open);
        EXPECT_EQ(contentOf(open), before[0]);
        EXPECT_EQ(contentOf(closed), before[1]);
    }

    // Of drawings and objects that are there. What is new or changed then makes sense at least to the drawing: it is read, and stored.
    for (const int drawing : {open, closed}) {
        // 0 stands for no object. The ids are taken before the calls, so objects that the calls
        // add don't lengthen the loop.
        std::vector<int> objects{0};
        {
            const dotGrExportScope_c scope(drawing);
            std::ranges::copy(dotGrLibrary().GetObjectIds(0), std::back_inserter(objects));
        }
        for (const Call_s& call : calls)
            for (const int object : objects)
                for (const int query : {DOT_GR_INSERT, DOT_GR_MODIFY, DOT_GR_SELECT})
                    for (const unsigned char byte : {lessThanNothing, twoBillions}) call.with(byte, {drawing, dotGrSheet, object, query});
        const std::string now = contentOf(drawing);
        // The spaces on both sides keep an id from being found inside a longer one: " 5 " isn't in
        // " 15 25 ". The queries were insert, modify and select, so each id from before has to be
        // there still.
        for (const int object : objects) EXPECT_TRUE(!object || (' ' + now).find(' ' + std::to_string(object) + ' ') != now.npos) << object;
    }
    das_sendmessage("INTERRUPT");
    command = {0, 0, DOT_GR_CLOSE, 0};
    EXPECT_EQ(dotGrExportDrawingHandlerHandler(&command), 1u);
    system.CloseModel();
    // No model is open now and nothing is compared any more: that the calls return is the result.
    for (const Call_s& call : calls) call.with(twoBillions, {});
}

// What .NET code does with dimensions, marks and drawing plug-ins.

#include <gtest/gtest.h>

#include <map>
#include <ranges>

#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/engine/definitions.h"
#include "dotnet/hosting.h"
#include "drawings/selection/selection_info.h"
#include "fenestra/commands.h"
#include "fenestra/workareas.h"
#include "geometry/vector_math.h"
#include "openapi/catalogs/catalog_items.h"
#include "openapi/drawings/dimension_exports.h"
#include "openapi/drawings/drawing_exports.h"
#include "openapi/drawings/drawing_picker.h"
#include "openapi/drawings/graphic_exports.h"
#include "openapi/drawings/mark_exports.h"
#include "openapi/drawings/object_enumeration.h"
#include "openapi/drawings/plugins/drawing_plugin_exports.h"
#include "openapi/drawings/plugins/drawing_plugins.h"
#include "openapi/drawings/round_dimension_exports.h"
#include "openapi/drawings/type_conversions.h"
#include "openapi/model/part_exports.h"
#include "openapi/plugins/plugin_exports.h"
#include "plana/records.h"
#include "support/system.h"

namespace {

// Names the lists of the test itself; the plug-in further down has an id of its own.
constexpr dotClientId_t client{{9, 9}};
// The library works on the drawing of the current scope or, without one, on the drawing in the
// editor.
drawings::Drawings_i& plana() { return dotGrLibrary(); }

// The ids that the tests need are gathered once: the girder in the model, its drawing, the part in
// the drawing that shows the girder, and the view in which it stands.
struct Girder_s : System {  // with its drawing, closed
    Girder_s() {
        NewModel("hall", false);
        dotContour_t contour{};
        dotPart_t part{};
        part.head.type = DOT_BEAM;
        part.partStartNumber = part.assemblyStartNumber = 1;
        dotWrite(part.profile, "HEA300");
        dotWrite(part.material, "S235JR");
        dotWrite(part.partPrefix, "P");
        dotWrite(part.assemblyPrefix, "A");
        contour.nPoints = dotWritePoints(std::vector<Vector_c>{{0, 0, 0}, {6000, 0, 0}}, contour.points);
        EXPECT_EQ(dotExportCreatePart(&contour, &part), 1);
        girder = part.head.object.id;
        // The drawing below is of a numbered part, so the numbers are given first.
        Run("acmd_partnumbers_all");
        dotGrDrawingRecord record{};
        record.query = DOT_GR_INSERT;
        record.drawingType = 2;
        record.modelObject = girder;
        EXPECT_EQ(dotGrExportDrawingHandler(&record), 0u);
        drawing = record.id;
        // The drawing is closed, and its objects can be listed just within a scope.
        const dotGrExportScope_c scope(drawing);
        for (const int id : plana().GetObjectIds(GR_O_DRAWING_PART))
            if (!shown && plana().GetModelObject(id) == girder) shown = id;
        // Records name views by the ids that .NET knows, which differ from those of the library,
        // so the id is converted here.
        view = dotGrWorldToViewId(plana().GetViewOfObject(shown));
    }
    // Closes the editor if the test has opened it and drops lists that nobody has fetched, so that
    // the next test doesn't find them under the same client id.
    ~Girder_s() {
        dotGrDrawingCommandRecord close{0, 0, DOT_GR_CLOSE, 0};
        if (isOpen) dotGrExportDrawingHandlerHandler(&close);
        dotGrClientData().RemoveDataBuffer(client);
    }
    // isOpen is set after the check. A failed ASSERT leaves the function before that, and the
    // destructor then has nothing to close.
    void Open() {
        dotGrDrawingCommandRecord command{drawing, 0, DOT_GR_OPEN_FIRST, 0};
        ASSERT_EQ(dotGrExportDrawingHandlerHandler(&command), 1u);
        isOpen = true;
    }
    // Fills the head for an object in the girder's view, not on the sheet, so that coordinates are
    // those of the view.
    template <class Record>
    Record On(int query, int id = 0) const {
        Record record{};
        record.head.drawing.id = drawing;
        record.head.view.id = view;
        record.head.object.id = id;
        record.head.query = query;
        record.head.client = client;
        return record;
    }
    int girder = 0, drawing = 0, view = 0, shown = 0;
    bool isOpen = false;
};

// One piece is enough here: the lists of these tests have few points, well below what a piece
// holds.
void sendPoints(const std::vector<Vector_c>& points) {
    dotGrPointList_t piece{0, int32_t(points.size()), int32_t(points.size()), 0, {}, client};
    std::ranges::copy(points, piece.values);
    EXPECT_EQ(dotGrExportPointListHandler(&piece), 1u);
}

// Makes a single call, which is enough for lists that fit into one piece.
std::vector<Vector_c> fetchPoints() {
    dotGrPointList_t piece{};
    piece.client = client;
    EXPECT_EQ(dotGrImportPointListHandler(&piece), 1u);
    return {piece.values, piece.values + piece.count};
}

dotGrMarkElement_t element(int kind, const std::string& text = {}) {
    dotGrMarkElement_t out{};
    out.kind = kind;
    dotWrite(out.text, text);
    dotWrite(out.font.name, "Arial");
    out.font.colour = 157;
    out.font.height = 3.5;
    return out;
}

// Elements go one to a call with a rising index, and a last call closes the list: index 1000 after
// elements, or -1 for a list that has none. Without it the next element would go into the same
// list.
void sendElements(const std::vector<dotGrMarkElement_t>& elements) {
    dotGrMarkElementList_t piece{};
    piece.client = client;
    for (const dotGrMarkElement_t& each : elements) {
        piece.element = each;
        EXPECT_EQ(dotGrExportMarkElementListHandler(&piece), 0u);
        ++piece.index;
    }
    piece.index = elements.empty() ? -1 : 1000;
    EXPECT_EQ(dotGrExportMarkElementListHandler(&piece), 0u);
}

// Ends at the call that returns 0. An empty list therefore costs one call and gives an empty
// vector, which fetchTags relies on.
std::vector<dotGrMarkElement_t> fetchElements() {
    std::vector<dotGrMarkElement_t> elements;
    dotGrMarkElementList_t piece{};
    piece.client = client;
    while (dotGrImportMarkElementListHandler(&piece)) elements.push_back(piece.element);
    return elements;
}

using Tags_t = std::map<int, std::string>;
// The order in which the lists for the places around a dimension's figure are fetched. It differs
// between a single dimension and a set, and the numbers are the keys of Tags_t.
constexpr int singleOrder[] = {1, 2, 5, 3, 8, 4, 6, 9, 7}, setOrder[] = {1, 2, 3, 8, 4, 5, 6, 9, 7}, freshOrder[] = {3, 8, 4, 6, 9, 7};
// What is sent last is taken first, so the lists go out in reverse. Places without a text send an
// empty list, since a missing one would shift the others to wrong places.
void sendTags(std::span<const int> order, Tags_t tags) {
    for (const int place : order | std::views::reverse)
        sendElements(tags.contains(place) ? std::vector{element(1, tags[place])} : std::vector<dotGrMarkElement_t>());
}

// Fetches one list for each place, empty or not, to keep in step with the order; just the places
// with a text enter the map.
Tags_t fetchTags(std::span<const int> order) {
    Tags_t tags;
    for (const int place : order)
        if (const auto elements = fetchElements(); !elements.empty()) tags[place] = dotRead(elements[0].text);
    return tags;
}

}  // namespace

TEST(NetDimensions, AreChainsThatReadBackAsTheyWereMade) {
    Girder_s system;
    auto set = system.On<dotGrStraightDimensionSet_t>(DOT_GR_INSERT);
    // The values of the file are loaded first and single ones then replaced, so whatever the test
    // doesn't set has the value of the file.
    dotWrite(set.attributes.file, "standard");
    EXPECT_EQ(dotGrExportStraightDimensionSetAttributesHandler(&set.attributes), 1u);
    // The client is set after loading. While it was zero, the handler left its lists under the
    // zero id, and these are removed here.
    set.attributes.client = client;
    dotGrClientData().RemoveDataBuffer({});
    set.attributes.arrow.type = 5;
    set.attributes.lineColour = 160;
    set.attributes.font.isBold = 1;
    set.attributes.font.isItalic = 1;
    set.attributes.font.height = 3.5;
    set.attributes.shortExtensions = 2;
    set.attributes.combine = 1;
    set.attributes.setFlag = 1;
    dotWrite(set.attributes.font.name, "Arial");
    // The direction is 2 and the height 8; both are checked below.
    set.attributes.exaggeration = {1, 2, 2, 0, 6, 7, 8};
    set.distance = 25;
    set.direction = {0, 1, 0};
    // Places at both ends of the order and in the middle, with gaps between them, so that a shift
    // by one would show.
    const Tags_t tags{{1, "ca. "}, {3, "left"}, {5, "below"}, {7, "right"}};
    const std::vector<Vector_c> points{{0, 145, 0}, {2000, 145, 0}, {6000, 145, 0}};
    sendPoints(points);
    sendTags(setOrder, tags);
    ASSERT_EQ(dotGrExportStraightDimensionSetHandler(&set), 1u);
    const int id = set.head.object.id;
    // The insert sends back points and texts as a select does.
    EXPECT_EQ(std::pair(fetchPoints(), fetchTags(setOrder)), std::pair(points, tags));

    auto again = system.On<dotGrStraightDimensionSet_t>(DOT_GR_SELECT, id);  // stored with the drawing, and opened anew
    ASSERT_EQ(dotGrExportStraightDimensionSetHandler(&again), 1u);
    const dotGrDimensionAttributes_t& a = again.attributes;
    EXPECT_EQ(std::tuple(a.arrow.position, a.arrow.type, a.lineColour, dotRead(a.font.name), a.font.isBold, a.font.isItalic, a.font.height),
              std::tuple(3, 5, 160, "Arial", 1, 1, 3.5));
    EXPECT_EQ(std::tuple(a.shortExtensions, a.combine, a.setFlag, a.exaggeration.direction, a.exaggeration.height),
              std::tuple(2, 1, 1, 2, 8.0));
    EXPECT_EQ(std::pair(again.distance, again.direction), std::pair(25.0, Vector_c(0, 1, 0)));
    EXPECT_EQ(dotRead(a.excludeFilter), "None");
    // Takes away the lists that the select has left, so that they aren't mistaken for the input of
    // the change below.
    fetchPoints();
    fetchTags(setOrder);

    again.head.query = DOT_GR_MODIFY;
    again.distance = 40;
    again.attributes.lineColour = 153;
    // No points are sent this time, and the set keeps those it has. The texts are replaced as a
    // whole: the places sent empty lose what they had.
    sendTags(setOrder, {{7, "end"}});
    ASSERT_EQ(dotGrExportStraightDimensionSetHandler(&again), 1u);
    EXPECT_EQ(std::pair(fetchPoints(), fetchTags(setOrder)), std::pair(points, Tags_t{{7, "end"}}));
    Ids_t members;
    {
        const dotGrExportScope_c scope(system.drawing);
        members = plana().GetMembers(id);
    }
    // Three points make two dimensions.
    ASSERT_EQ(members.size(), 2u);
    // The second one runs from 2000 to 6000, hence the figure of 4000, and ends at the third
    // point. Its distance and colour are those of the set after the change.
    auto single = system.On<dotGrStraightDimension_t>(DOT_GR_SELECT, members[1]);
    ASSERT_EQ(dotGrExportStraightDimensionHandler(&single), 1u);
    EXPECT_EQ(std::tuple(single.set.id, single.distance, dotRead(single.value), single.end), std::tuple(id, 40.0, "4000", points[2]));
    // A single dimension leaves two groups of texts. This shorter one comes first and must be
    // taken before the other can be read.
    EXPECT_EQ(fetchTags(freshOrder), (Tags_t{{7, "end"}}));
    EXPECT_EQ(fetchTags(singleOrder), Tags_t());
    EXPECT_EQ(std::pair(single.attributes.lineColour, single.attributes.shortExtensions), std::pair(153, 2)) << "else it would lose them";

    set.head.query = DOT_GR_DELETE;
    EXPECT_EQ(dotGrExportStraightDimensionSetHandler(&set), 1u);
    // Deleting twice is refused the second time: result 1 stands for an object that isn't there.
    EXPECT_EQ(std::pair(dotGrExportStraightDimensionSetHandler(&set), set.head.result), std::pair(0u, 1)) << "it is gone";
    // Result 2 stands for a query that this kind of object doesn't take.
    single.head.query = 4;
    EXPECT_EQ(std::pair(dotGrExportStraightDimensionHandler(&single), single.head.result), std::pair(0u, 2));
}

TEST(NetDimensions, TellFiguresThatAddUpToTheSumsBesideThem) {
    Girder_s system;
    for (const double up : {1, -1}) {  // above the girder and below it
        auto set = system.On<dotGrStraightDimensionSet_t>(DOT_GR_INSERT);
        dotWrite(set.attributes.file, "standard");
        dotGrExportStraightDimensionSetAttributesHandler(&set.attributes);
        set.attributes.client = client;
        dotGrClientData().RemoveDataBuffer({});
        constexpr int withSums = 3;
        set.attributes.type = withSums;
        set.distance = 25;
        set.direction = {0, up, 0};
        // The second stretch is 500.04 long and would be rounded to 500. The sums beside it read
        // 1000 and 1500.1, so its figure has to be 500.1 for the chain to add up.
        sendPoints({{0, 0, 0}, {1000.04, 0, 0}, {1500.08, 0, 0}});
        ASSERT_EQ(dotGrExportStraightDimensionSetHandler(&set), 1u);
        Ids_t members;
        {
            const dotGrExportScope_c scope(system.drawing);
            members = plana().GetMembers(set.head.object.id);
        }
        std::string told;
        // The figures must come in the same order and with the same values on both sides of the
        // girder.
        for (const int member : members) {
            auto single = system.On<dotGrStraightDimension_t>(DOT_GR_SELECT, member);
            ASSERT_EQ(dotGrExportStraightDimensionHandler(&single), 1u);
            told += dotRead(single.value) + ' ';
        }
        EXPECT_EQ(told, "1000 500.1 ") << up;
    }
}

TEST(NetDimensions, MeasureAnglesRadiiAndArcs) {
    Girder_s system;
    // A quarter of a circle with radius 1000 around the origin: both ends and the point halfway
    // between them.
    const Vector_c arc[] = {{0, 1000, 0}, {707.1, 707.1, 0}, {1000, 0, 0}};
    // Makes one dimension of the given kind, reads it back into a new record and returns that. The
    // type goes into the messages because five kinds share these checks.
    const auto isMade = [&](auto record, auto handler, int type) {
        record.distance = 12;
        record.attributes.lineColour = 161;
        record.attributes.arrow.height = 2;
        std::ranges::copy(arc, record.points);
        // Some records have a start and an end besides their points. The condition is decided for
        // each record type when it is compiled, so the others never see these fields.
        if constexpr (requires { record.start; }) {
            record.start = arc[0];
            record.end = arc[2];
        }
        // The points are sent as a list too, for the kind that takes them from there.
        sendPoints({arc[0], arc[1], arc[2]});
        EXPECT_EQ(handler(&record), 1u) << type;
        auto read = system.On<decltype(record)>(DOT_GR_SELECT, record.head.object.id);
        EXPECT_EQ(handler(&read), 1u) << type;
        EXPECT_EQ(std::pair(read.attributes.lineColour, read.attributes.arrow.height), std::pair(161, 2.0)) << type;
        // Compares how far the first and last points are apart, about 1414, and not the points
        // themselves, with some room for 707.1 being rounded.
        EXPECT_NEAR(geometry::Distance(read.points[0], read.points[2]), geometry::Distance(record.points[0], record.points[2]), 0.1)
            << type;
        EXPECT_NEAR(read.distance, 12, 1e-6) << type;
        const dotGrExportScope_c scope(system.drawing);
        dotGrExportGetDotType(&read.head);
        EXPECT_EQ(read.head.dotType, type);
        return read;
    };
    auto angle = isMade(system.On<dotGrAngleDimension_t>(DOT_GR_INSERT), dotGrExportAngleDimensionHandler, DOT_GR_ANGLE_DIMENSION);
    auto radius = isMade(system.On<dotGrRadiusDimension_t>(DOT_GR_INSERT), dotGrExportRadiusDimensionHandler, DOT_GR_RADIUS_DIMENSION);
    auto radial =
        isMade(system.On<dotGrRadialDimension_t>(DOT_GR_INSERT), dotGrExportCurvedDimensionRadialHandler, DOT_GR_CURVED_DIMENSION_RADIAL);
    isMade(system.On<dotGrOrthogonalDimension_t>(DOT_GR_INSERT), dotGrExportCurvedDimensionOrthogonalHandler,
           DOT_GR_CURVED_DIMENSION_ORTHOGONAL);
    isMade(system.On<dotGrRadialDimensionSet_t>(DOT_GR_INSERT), dotGrExportCurvedDimensionSetRadialHandler,
           DOT_GR_CURVED_DIMENSION_SET_RADIAL);
    EXPECT_EQ(fetchPoints().size(), 3u);

    const Vector_c measured = radius.points[0];
    // A change applies to the distance from the arc but not to the points measured. The handler
    // puts the true point back into the record in place of (5, 5).
    radius.head.query = DOT_GR_MODIFY;
    radius.distance = 20;
    radius.points[0] = {5, 5, 0};
    EXPECT_EQ(dotGrExportRadiusDimensionHandler(&radius), 1u);
    EXPECT_EQ(std::pair(radius.distance, radius.points[0]), std::pair(20.0, measured)) << "it measures what it did";
    radial.head.query = DOT_GR_MODIFY;
    // The return value alone doesn't tell here: it is 1, and the result of 500 says that this kind
    // can't be changed.
    EXPECT_EQ(std::pair(dotGrExportCurvedDimensionRadialHandler(&radial), radial.head.result), std::pair(1u, 500));
    for (int times = 0; times < 2; ++times) {
        radius.head.query = DOT_GR_DELETE;
        EXPECT_EQ(dotGrExportRadiusDimensionHandler(&radius), uint32_t(times == 0));
    }
    // One side exists and the other doesn't, so the link is refused with the result for a missing
    // object.
    auto link = system.On<dotGrDimensionLink_t>(DOT_GR_INSERT);
    link.first.id = angle.set.id;
    link.second.id = 999999;
    EXPECT_EQ(std::pair(dotGrExportDimensionLinkHandler(&link), link.head.result), std::pair(0u, 1));
}

TEST(NetMarks, SayWhatProgramsWant) {
    Girder_s system;
    auto mark = system.On<dotGrMark_t>(DOT_GR_INSERT);
    // The mark points at the part as it stands in the drawing. The handler finds the part of the
    // model behind it and returns that in attributes.modelObject.
    mark.markedObject = system.shown;
    mark.position = {3000, 800, 250};
    mark.attributes.preferredPlacing = 2;
    // This placing comes with a leader line, which ends at the point given next.
    mark.placing.type = 2;
    mark.placing.point = {3000, 0, 0};
    mark.attributes.frame = {2, 160, 0, 0};
    // Kind 5 opens a frame and kind 6 closes it; the elements between them stand inside.
    auto frame = element(5), end = element(6);
    frame.frameType = 4;
    end.frameType = 1;
    constexpr int profile = 24, lineFeed = 2;
    // The line feed makes two lines of it. The profile is sent without a value, and the handler
    // fills in HEA300 from the model.
    sendElements({element(1, "Träger "), frame, element(profile), end, element(lineFeed), element(1, "see plan")});
    ASSERT_EQ(dotGrExportMarkHandler(&mark), 0u) << mark.head.result;
    EXPECT_EQ(std::tuple(mark.position, mark.attributes.modelObject, mark.lineCount), std::tuple(Vector_c(3000, 800, 0), system.girder, 2));
    const auto told = fetchElements();
    ASSERT_EQ(told.size(), 6u);
    EXPECT_EQ(std::tuple(dotRead(told[0].text), told[1].frameType, dotRead(told[2].name), dotRead(told[2].value), told[2].font.colour),
              std::tuple("Träger ", 4, "PROFILE", "HEA300", 157));

    // Its leader line gets a corner, which stays when the mark moves.
    auto line = system.On<dotGrLeaderLine_t>(DOT_GR_SELECT);
    {
        const dotGrExportScope_c scope(system.drawing);
        line.head.object.id = grdbRelation_c::GetIDsOfChildren(mark.head.object.id, GR_O_LEADERLINE).at(0);
    }
    ASSERT_EQ(dotGrExportLeaderLineHandler(&line), 0u);
    line.head.query = DOT_GR_MODIFY;
    sendPoints({{3000, 400, 0}});
    ASSERT_EQ(dotGrExportLeaderLineHandler(&line), 0u);
    mark.head.query = DOT_GR_MODIFY;
    mark.position.x = 3500;
    // The elements sent replace the whole content, so one is left of six.
    sendElements({element(1, "Girder")});
    ASSERT_EQ(dotGrExportMarkHandler(&mark), 0u) << mark.head.result;
    EXPECT_EQ(dotRead(fetchElements().at(0).text), "Girder");
    line.head.query = DOT_GR_SELECT;
    ASSERT_EQ(dotGrExportLeaderLineHandler(&line), 0u);
    // The start follows the mark to 3500 while the corner at 3000 stays where the program put it.
    EXPECT_EQ(std::pair(line.start.x, fetchPoints()), std::pair(3500.0, std::vector<Vector_c>{{3000, 400, 0}}));
    line.head.query = DOT_GR_DELETE;
    // A leader line can't be deleted by itself. The handler returns 1 and sets the query to 2.
    EXPECT_EQ(std::pair(dotGrExportLeaderLineHandler(&line), line.head.query), std::pair(1u, 2));

    // A mark that the view has made
    auto own = system.On<dotGrMark_t>(DOT_GR_SELECT);
    {
        const dotGrExportScope_c scope(system.drawing);
        own.head.object.id = plana().GetObjectIds(GR_O_MARK).at(0);
    }
    ASSERT_EQ(dotGrExportMarkHandler(&own), 0u);
    auto content = fetchElements();
    ASSERT_FALSE(content.empty());
    // The elements read are sent back with a new one in front. This works if the handler accepts
    // what it has given out itself, including kinds that the test doesn't make.
    content.insert(content.begin(), element(1, "New "));
    own.head.query = DOT_GR_MODIFY;
    own.attributes.frame.colour = 153;
    sendElements(content);
    ASSERT_EQ(dotGrExportMarkHandler(&own), 0u) << own.head.result;
    EXPECT_EQ(std::pair(own.attributes.frame.colour, fetchElements().size()), std::pair(153, content.size()));

    auto refused = system.On<dotGrMark_t>(DOT_GR_INSERT);
    refused.markedObject = system.shown;
    refused.placing.type = 1;
    // The same code as for a text with such a placing. A missing object below gives the general 1
    // instead.
    refused.attributes.preferredPlacing = 3;
    sendElements({element(1, "x")});
    EXPECT_EQ(dotGrExportMarkHandler(&refused), 2000u);
    refused.attributes.preferredPlacing = 1;
    refused.markedObject = 0;
    sendElements({element(1, "x")});
    EXPECT_EQ(dotGrExportMarkHandler(&refused), 1u);

    auto symbol = system.On<dotGrSymbol_t>(DOT_GR_INSERT);
    dotWrite(symbol.library, "bramix");
    symbol.number = 12;
    symbol.position = {100, 100, 0};
    symbol.placing.type = 1;
    symbol.attributes.preferredPlacing = 1;
    symbol.attributes.size = 8;
    symbol.attributes.angle = -30;
    symbol.attributes.colour = 160;
    ASSERT_EQ(dotGrExportSymbolHandler(&symbol), 0u) << symbol.head.result;
    EXPECT_EQ(std::tuple(dotRead(symbol.library), symbol.number, symbol.attributes.size, symbol.attributes.colour),
              std::tuple("bramix", 12, 8.0, 160));
    EXPECT_NEAR(symbol.attributes.angle, 330, 1e-9);
    symbol.head.query = dotGrListSymbolFiles;
    EXPECT_EQ(dotGrExportSymbolHandler(&symbol), 1u);

    system.Open();
    // The objects to select travel as a list of ids; the selector record itself has but a type and
    // the client.
    dotGrIntList_t ids{0, 2, 2, {mark.head.object.id, own.head.object.id}, client};
    dotGrExportIntListHandler(&ids);
    dotGrSelectorRecord selector{1, client};
    EXPECT_EQ(dotGrExportDrawingObjectSelectorHandler(&selector), 0u);
    EXPECT_EQ(grseSelectionInfo_c().Items().size(), 2u);
    // With no list sent, the call reports a failure and yet empties the selection.
    selector.type = 0;
    EXPECT_EQ(dotGrExportDrawingObjectSelectorHandler(&selector), 1u) << "there is nothing to select";
    EXPECT_TRUE(grseSelectionInfo_c().Items().empty());
}

namespace {

// Keeps the lists of the plug-in's picks apart from those of the test.
constexpr dotClientId_t plugin{{3, 4}};

// A plug-in that takes a point and draws a line from there, as long as its dialog says.
struct Ruler_s {
    // Builds the dialog before the plug-in is registered under its name. The order counts: the
    // dialog is selected first because the calls that add the object and its attribute don't name
    // it. The 100 is the length used when no program sends another.
    explicit Ruler_s(const Girder_s& system) : system(system) {
        od_find_or_create_object_dialog("ruler", ".rul", "ruler_dial");
        od_select_object_dialog("ruler");
        od_create_object(1, "ruler", 0);
        od_create_attribute({.valueType = OD_FLOAT, .name = "length"});
        od_set_attribute_value(100.0);
        od_set_dialog_value_by_name("length", 100.0);
        const dotGrPluginRegistration_t registration{"Ruler", "ruler", 0, 2};
        EXPECT_EQ(dotGrExportAddPlugin(&registration), 1u);
    }
    ~Ruler_s() { od_delete_object_dialog("ruler"); }

    // Called when the user starts the plug-in. It begins the pick and returns; the rest happens in
    // TakeInput. The callback can't capture this, so the object is kept in a static pointer.
    int DefineInput() {
        asking = this;
        dotGrExportCurrentDefineInputClientId(&plugin);
        dotGrPickerRecord pick{DOT_GR_PICK_POSITION, 1, 1, 0, 0, plugin, [] { asking->TakeInput(); }};
        return int(dotGrExportPickerHandler(&pick));
    }
    // Fetches the picked point and hands it over as the plug-in's input. After an interrupted pick
    // there is no point and no input is set, but the end is reported all the same, since the host
    // waits for it.
    void TakeInput() const {  // when the pick is over
        dotGrPickerRecord pick{DOT_GR_PICK_POSITION, 1, 2, 0, 0, plugin, nullptr};
        dotGrExportPickerHandler(&pick);
        dotGrPointList_t points{};
        points.client = plugin;
        dotGrImportPointListHandler(&points);
        dotGrPluginInputRecord_t input{};
        input.type = 1;
        input.view = pick.view;
        input.pointCount = points.count;
        input.points.Set(0, points.values[0]);
        if (points.count) dotGrExportSetPluginInput(&input);
        dotGrExportDefineInputCompleted(&plugin);
    }
    // Draws the line into the view of the input, with the length that Start has read. Without
    // input or values it returns 1 and draws nothing.
    int Run() const {
        if (isBroken) throw std::runtime_error("broken");
        dotGrPluginInputRecord_t input{};
        dotPluginDoubleAttributes_t values{};
        input.index = 1;
        if (!dotGrExportGetPluginInput(&input) || !dotExportGetPluginDoubleAttributes(&values)) return 1;
        auto line = system.On<dotGrLine_t>(DOT_GR_INSERT);
        line.head.view.id = input.view;
        line.start = input.points.Get(0);
        line.end = {line.start.x + length, line.start.y, 0};
        line.attributes.lineType = 1;
        // Passes on whether the line could be drawn, apart from the return value, which says that
        // the plug-in itself ran through.
        dotExportSetPluginResult(int(dotGrExportLineHandler(&line)));
        return 0;
    }
    // Runs before Run and keeps the length for it. If the number of values isn't 1, the length
    // stays as it is.
    int Start() {
        dotPluginDoubleAttributes_t values{};
        dotExportGetPluginDoubleAttributes(&values);
        if (values.count == 1) length = values.values[0];
        dotExportExecutePluginResult(1);
        return 0;
    }

    static inline Ruler_s* asking = nullptr;
    const Girder_s& system;
    double length = 0;
    bool isBroken = false;
    // The guards route the host's calls to this object for as long as it lives. Being the last
    // members, they are the first to go, before the values that their handlers use.
    const dotnet::HandlerGuard start{"StartPlugin", [this](const dotnet::Call_s&) { return Start(); }};
    const dotnet::HandlerGuard define{"DefinePluginInput", [this](const dotnet::Call_s&) { return DefineInput(); }};
    const dotnet::HandlerGuard run{"RunPlugin", [this](const dotnet::Call_s&) { return Run(); }};
};

void sendInts(std::vector<int32_t> values) {
    dotGrIntList_t list{0, int32_t(values.size()), int32_t(values.size()), {}, client};
    std::ranges::copy(values, list.values);
    dotGrExportIntListHandler(&list);
}

// The list is on the heap because it has room for many long strings. Called with no values it
// sends an empty list, which still counts as one.
void sendTexts(const std::vector<std::string>& values) {
    const auto list = std::make_unique<dotGrStringList_t>();
    list->total = list->count = int32_t(values.size());
    list->client = client;
    for (size_t i = 0; i < values.size(); ++i) dotWrite(list->values[i], values[i]);
    dotGrExportStringListHandler(list.get());
}

// The values go as lists of names and lists of values for each type. Just one name and one number
// are sent; the empty lists hold the places of the others, as the handler takes a fixed number of
// them, the last one first.
void sendLength(double length) {
    sendTexts({});
    sendInts({});
    sendTexts({"length"});
    dotGrDoubleList_t list{0, 1, 1, 0, {length}, client};
    dotGrExportDoubleListHandler(&list);
    sendTexts({});
    sendTexts({});
}

}  // namespace

TEST(NetDrawingPlugins, DrawFromTheirInputAndFollowTheirValues) {
    Girder_s system;
    system.Open();
    Ruler_s ruler(system);
    // The lengths of the lines in the drawing. It looks at every object, and GetLine gives null
    // for those that are no lines.
    const auto lines = [] {
        std::vector<double> lengths;
        for (const int id : plana().GetObjectIds(0))
            if (const auto line = plana().GetLine(id)) {
                Vector_c from, to;
                line->GetPoints(from, to);
                lengths.push_back(to.x - from.x);
            }
        return lengths;
    };
    // Each number in picks says how many of the points belong to one input: {1} is an input of one
    // point, {2} one of two points, {1, 1} two inputs of one point.
    const auto insert = [&](std::vector<int32_t> picks) {
        sendPoints({{50, 60, 0}, {70, 60, 0}});
        sendInts(picks);
        sendInts({system.view, system.view});
        sendInts({0, 0});
        sendInts({});
        sendLength(250);
        auto record = system.On<dotGrPlugin_t>(DOT_GR_INSERT);
        dotWrite(record.name, "Ruler");
        return dotGrExportPluginHandler(&record);
    };
    // Without an id, a select asks what became of the last insert: it returns its result and,
    // after a success, the new object's id.
    auto record = system.On<dotGrPlugin_t>(DOT_GR_SELECT);
    dotWrite(record.name, "Ruler");
    ASSERT_EQ(insert({1}), 0u);
    EXPECT_EQ(lines(), std::vector{250.0});
    ASSERT_EQ(dotGrExportPluginHandler(&record), 0u);
    const int object = record.head.object.id;
    EXPECT_EQ(plana().GetObjectType(object), GR_O_PLUGIN);
    // The select has left the plug-in's values as lists. They must go before new ones are sent.
    dotGrClientData().RemoveDataBuffer(client);

    record.head.query = DOT_GR_MODIFY;
    sendLength(400);
    // The old line is replaced, not joined by a second: one length is left, and it is the new one.
    ASSERT_EQ(dotGrExportPluginHandler(&record), 0u) << "drawn anew";
    EXPECT_EQ(lines(), std::vector{400.0});
    dotGrClientData().RemoveDataBuffer(client);

    models().MoveObjects({system.girder}, {0, 0, 100});  // it follows the parts
    // Taking the calls empties the record, so those counted after the update were made by the
    // update.
    const size_t runs = dotnet::TakeCalls().size();
    int keep = 0;
    EXPECT_TRUE(plana().UpdateDrawing(system.drawing, 0, keep));
    EXPECT_GT(dotnet::TakeCalls().size(), 0u) << runs;
    EXPECT_EQ(lines(), std::vector{400.0});

    insert({2});
    // The insert itself isn't checked, as a plug-in's refusal of its input shows in this select.
    record.head.query = DOT_GR_SELECT;
    record.head.object.id = 0;
    EXPECT_EQ(dotGrExportPluginHandler(&record), 7u) << "it wants one point, not two";
    insert({1, 1});
    EXPECT_EQ(dotGrExportPluginHandler(&record), 7u) << "one was left over";
    // The refused plug-ins have left nothing in the drawing.
    EXPECT_EQ(lines().size(), 1u);

    record.head.query = DOT_GR_DELETE;
    record.head.object.id = object;
    EXPECT_EQ(dotGrExportPluginHandler(&record), 0u);
    EXPECT_TRUE(lines().empty()) << "what it has drawn goes with it";
}

TEST(NetDrawingPlugins, AreStartedByTheUser) {
    Girder_s system;
    system.Open();
    Ruler_s ruler(system);
    // Registering the plug-in has made a command of its name with DrawingPlugin in front.
    ASSERT_EQ(das_startaction("DrawingPluginRuler"), FNK_ERROR_OK);
    const char* window = dau_getactiveworkareaname();
    // The click ends the pick, and with that the input is set, the object made and the line drawn
    // before Click returns.
    ASSERT_TRUE(fenestra::drive::Click(window, 300, 20));
    const Ids_t objects = plana().GetObjectIds(GR_O_PLUGIN);
    ASSERT_EQ(objects.size(), 1u);
    drPlugin_s record;
    ASSERT_TRUE(plana().GetPluginRecord(objects[0], record));
    // The plug-in's object keeps the ids of what it has drawn, here the one line.
    ASSERT_EQ(record.children.size(), 1u);
    Vector_c from, to;
    plana().GetLine(record.children[0])->GetPoints(from, to);
    EXPECT_NEAR(to.x - from.x, 100, 1e-6) << "as long as the dialog says";

    bool isListed = false;  // in the catalogue of components
    const auto list = std::make_unique<dotcatComponentList_t>();
    // The catalogue comes in pages as well; the loop ends at the first page that has the name.
    do {
        dotcatExportEnumerateComponents(list.get());
        for (const auto& name : list->names) isListed |= dotRead(name) == "Ruler";
        list->start += list->count;
    } while (!isListed && list->hasMore);
    EXPECT_TRUE(isListed);

    // Run now throws. The commit is held back while a plug-in draws, and that has to end on this
    // way out too, or later work would hang on to the same undo step.
    ruler.isBroken = true;
    das_startaction("DrawingPluginRuler");
    fenestra::drive::Click(window, 300, 20);
    EXPECT_FALSE(plana().IsCommitDeferred()) << "what comes after it can be taken back";

    // Explodes the object made before the failed run. The plug-in goes and its line becomes an
    // ordinary one under the same id.
    EXPECT_TRUE(grpluExplodePluginObject(objects[0]));
    EXPECT_TRUE(plana().GetLine(record.children[0])) << "it stays, on its own";
}

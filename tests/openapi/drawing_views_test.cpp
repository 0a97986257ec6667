// What .NET code does with the views of drawings and with what they show of the model.

#include <gtest/gtest.h>

#include "geometry/vector_math.h"
#include "openapi/drawings/associativity_exports.h"
#include "openapi/drawings/client_lists.h"
#include "openapi/drawings/core_calls.h"
#include "openapi/drawings/drawing_exports.h"
#include "openapi/drawings/graphic_exports.h"
#include "openapi/drawings/object_enumeration.h"
#include "openapi/drawings/reinforcement_exports.h"
#include "openapi/drawings/type_conversions.h"
#include "openapi/drawings/view_command_exports.h"
#include "openapi/model/part_exports.h"
#include "openapi/model/rebar_exports.h"
#include "plana/presentation_factory.h"
#include "plana/records.h"
#include "support/system.h"

namespace {

// Lists and label texts travel apart from the records, in a buffer kept under this id. What one
// call leaves there is met by the next call with the same id, so the tests fetch or remove
// leftovers before they send something new.
constexpr dotClientId_t client{{8, 8}};

// A concrete beam with 13 stirrups, and its drawing: open in the editor or not.
struct Beam_s : System {
    // The order matters: the stirrups need the id of the beam as their father, and the drawing is
    // attached to an object related to the beam, which at(0) expects to exist after the numbering
    // has run.
    Beam_s() {
        NewModel("hall", false);
        dotContour_t contour{};
        dotPart_t part{};
        part.head.type = DOT_BEAM;
        part.partStartNumber = part.assemblyStartNumber = 1;
        dotWrite(part.profile, "600*400");
        dotWrite(part.material, "C25/30");
        dotWrite(part.partPrefix, "P");
        dotWrite(part.assemblyPrefix, "A");
        contour.nPoints = dotWritePoints(std::vector<Vector_c>{{0, 0, 0}, {6000, 0, 0}}, contour.points);
        EXPECT_EQ(dotExportCreatePart(&contour, &part), 1);
        beam = part.head.object.id;

        // make_unique value-initializes the record, so fields that are not set below do not hold
        // leftovers of memory.
        const auto group = std::make_unique<dotRebarGroup_t>();
        dotReinforcement_t& base = group->base;
        base.father.id = beam;
        base.client = client;
        dotWrite(base.grade, "A500HW");
        dotWrite(base.size, "12");
        group->kind = 1;
        group->polygonCount = 1;
        group->pointCount = 5;
        // A closed outline in the plane x = 0, 400 wide and 600 high like the profile. The first
        // point is repeated at the end, which is why four corners give pointCount 5.
        const std::vector<Vector_c> polygon{{0, -200, -300}, {0, 200, -300}, {0, 200, 300}, {0, -200, 300}, {0, -200, -300}};
        for (int i = 0; i < 5; ++i) {
            group->x[i] = polygon[i].x;
            group->y[i] = polygon[i].y;
            group->z[i] = polygon[i].z;
        }
        group->end = {6000, 0, 0};
        group->spacingType = 1;
        group->spacingCount = 12;
        // 12 gaps of 500 make 6000, the distance from the outline to the end point, and 12 gaps
        // have 13 ends: one stirrup at each.
        group->repeats[0] = 12;
        group->spacings[0] = 500;
        EXPECT_EQ(dotExportCreateRebarGroup(group.get()), 1);
        stirrups = group->base.head.object.id;
        Run("acmd_partnumbers_all");

        dotGrDrawingRecord record{};
        record.query = DOT_GR_INSERT;
        record.drawingType = 6;
        record.modelObject = dotGrLibrary().GetModelRelations(beam, 45).at(0);
        EXPECT_EQ(dotGrExportDrawingHandler(&record), 0u);
        drawing = record.id;
    }
    // A drawing that was not opened gets no close command. Tests that stay with the closed
    // drawing, or delete it, rely on this.
    ~Beam_s() {
        dotGrDrawingCommandRecord close{0, 0, DOT_GR_CLOSE, 0};
        if (isOpen) dotGrExportDrawingHandlerHandler(&close);
    }

    void Open() {
        dotGrDrawingCommandRecord command{drawing, 0, DOT_GR_OPEN_FIRST, 0};
        // A failed ASSERT leaves only this method, not the calling test. The flag is set after it,
        // so the destructor does not close what did not open.
        ASSERT_EQ(dotGrExportDrawingHandlerHandler(&command), 1u);
        isOpen = true;
    }
    // Takes back one step. Tests that make two changes have to call it twice.
    void Undo() {
        dotGrCoreCallRecord undo{};
        undo.call = DOT_GR_UNDO;
        dotGrExportCoreInternalCallsHandler(&undo);
    }
    int Shown(int object) {  // in the first view that shows it
        // The library calls below do not name a drawing. The scope tells them which one is meant,
        // so this also works while the drawing is closed.
        const dotGrExportScope_c scope(drawing);
        for (const int id : dotGrLibrary().GetObjectIds(GR_O_DRAWING_PART))
            if (dotGrLibrary().GetModelObject(id) == object) return id;
        // 0 stands for an object that no view shows.
        return 0;
    }
    // Gives a zeroed record with its head filled in. Handlers write their answer into the same
    // record, so tests select with it, change some fields, set another query and send it again.
    template <class Record>
    Record On(int query, int id) {
        Record record{};
        record.head.drawing.id = drawing;
        record.head.object.id = id;
        record.head.query = query;
        record.head.client = client;
        return record;
    }

    // The wanted type is sent first as a list of one value under the client, where the enumerator
    // finds it. The result of the enumerator is not checked, so a refusal looks like an empty
    // list. Only one page is read.
    std::vector<int> Listed(int parent, int type, int kind = DOT_GR_ENUMERATE_ALL) {
        dotGrIntList_t types{0, 1, 1, {type}, client};
        dotGrExportIntListHandler(&types);
        const auto page = std::make_unique<dotGrEnumeratorRecord>();
        page->kind = kind;
        page->parent.id = parent;
        page->drawing.id = drawing;
        page->client = client;
        dotGrExportEnumeratorHandler(page.get());
        // This clears whatever waits for the client, label texts included. Fetch the texts of a
        // view before listing anything.
        dotGrClientData().RemoveDataBuffer(client);
        return {page->ids, page->ids + page->count};
    }
    // Selecting a view also leaves its five label texts waiting under the client. Callers read
    // them with fetchTexts or throw them away before they send their own.
    dotGrView_t View(int id) {
        auto view = On<dotGrView_t>(DOT_GR_SELECT, id);
        EXPECT_EQ(dotGrExportViewHandler(&view), 0u);
        return view;
    }

    int beam = 0, stirrups = 0, drawing = 0;
    bool isOpen = false;
};

void sendTexts(const std::vector<std::string>& texts) {  // a list of elements for each: one text, or none
    for (const std::string& text : texts) {
        dotGrMarkElementList_t piece{};
        piece.client = client;
        // Index -1 sends an empty list and index 0 the first element of a filled one, which index
        // 1000 then closes. So {"Ansicht", "", "", "", "unten"} takes seven calls: 0, 1000, -1,
        // -1, -1, 0, 1000.
        piece.index = text.empty() ? -1 : 0;
        piece.element.kind = 1;
        piece.element.font.height = 3;
        dotWrite(piece.element.text, text);
        dotWrite(piece.element.font.name, "romsim");
        EXPECT_EQ(dotGrExportMarkElementListHandler(&piece), 0u);
        if (text.empty()) continue;
        piece.index = 1000;
        EXPECT_EQ(dotGrExportMarkElementListHandler(&piece), 0u);
    }
}

// Makes five imports and ends each with a bar, whether or not a text came. The order is the
// reverse of sending: "Ansicht" sent first and "unten" last come back as "unten||||Ansicht|", and
// five empty lists as "|||||".
std::string fetchTexts() {  // as they come: A5 first
    std::string texts;
    for (int i = 0; i < 5; ++i) {
        dotGrMarkElementList_t piece{};
        piece.client = client;
        if (dotGrImportMarkElementListHandler(&piece)) texts += dotRead(piece.element.text);
        texts += '|';
    }
    dotGrClientData().RemoveDataBuffer(client);
    return texts;
}

using Part_t = dotGrModelObject_t<dotGrPartAttributes_t>;

}  // namespace

TEST(NetDrawingViews, ShowPartsAndBarsAsProgramsWant) {
    Beam_s system;
    system.Open();
    // Drawing parts have ids of their own. Shown turns the id of the beam in the model into the id
    // of its picture in a view.
    auto part = system.On<Part_t>(DOT_GR_SELECT, system.Shown(system.beam));
    ASSERT_EQ(dotGrExportPartHandler(&part), 1u);
    EXPECT_EQ(part.model.id, system.beam);
    part.head.query = DOT_GR_MODIFY;
    part.attributes.visible = {4, 160};
    // Exclusive or flips both switches whatever they were, so the modify has a real change to
    // store.
    part.attributes.switches ^= DOT_GR_CENTRE_LINE | DOT_GR_INNER_CONTOURS;
    dotWrite(part.attributes.sectionHatch.hatch.name, "concrete");
    // The handler writes its answer over the record, so the value that was sent is kept aside for
    // the comparison.
    const uint32_t switches = part.attributes.switches;
    ASSERT_EQ(dotGrExportPartHandler(&part), 1u);
    EXPECT_EQ(std::tuple(part.attributes.visible.type, part.attributes.visible.colour, part.attributes.switches),
              std::tuple(4, 160, switches));
    EXPECT_EQ(dotRead(part.attributes.sectionHatch.hatch.name), "concrete");
    drPart_s stored;
    ASSERT_TRUE(dotGrLibrary().ReadRecord(part.head.object.id, stored));
    // The modify carries the complete set of attributes, but only what differs may stop following
    // the view. If the unchanged ones lost their follow flag too, later changes of the view would
    // no longer reach this part.
    EXPECT_FALSE(stored.visible_linetype.follow);
    EXPECT_TRUE(stored.hidden_linetype.follow && stored.offset.follow && stored.hatch.follow) << "the view still decides";

    // Hiding is a step of its own: request 1 gives state 2, and one undo brings back state 0 while
    // colour 160 from the earlier modify stays.
    part.visibility.request = 1;
    ASSERT_EQ(dotGrExportPartHandler(&part), 1u);
    EXPECT_EQ(part.visibility.state, 2);
    system.Undo();
    part.head.query = DOT_GR_SELECT;
    ASSERT_EQ(dotGrExportPartHandler(&part), 1u);
    EXPECT_EQ(std::pair(part.visibility.state, part.attributes.visible.colour), std::pair(0, 160));

    part.head.query = DOT_GR_MODIFY;
    part.attributes.visible = {9, 152};
    // This call answers 1 when it succeeds. A refusal is a returned 0 together with 1 in
    // head.result.
    EXPECT_EQ(std::pair(dotGrExportPartHandler(&part), part.head.result), std::pair(0u, 1));
    part.head.query = DOT_GR_INSERT;
    EXPECT_EQ(std::pair(dotGrExportPartHandler(&part), part.head.result), std::pair(0u, 1));
    // The record still holds the refused colour 152. Only a new select tells what is stored.
    part.head.query = DOT_GR_SELECT;
    ASSERT_EQ(dotGrExportPartHandler(&part), 1u);
    EXPECT_EQ(part.attributes.visible.colour, 160) << "nothing has changed";
    auto bolt = system.On<dotGrModelObject_t<dotGrBoltAttributes_t>>(DOT_GR_SELECT, part.head.object.id);
    EXPECT_EQ(dotGrExportBoltHandler(&bolt), 0u) << "it is a part";

    auto bars = system.On<dotGrRebar_t>(DOT_GR_SELECT, system.Shown(system.stirrups));
    dotGrExportReinforcementHandler(&bars);
    ASSERT_EQ(bars.head.result, 0);
    EXPECT_EQ(std::tuple(bars.attributes.visibility, bars.place, bars.attributes.meshVisibility[1]), std::tuple(1, 0.5, 1));
    bars.head.query = DOT_GR_MODIFY;
    bars.attributes.visibility = 3;
    bars.attributes.straightEnd = 5;
    dotGrExportReinforcementHandler(&bars);
    EXPECT_EQ(std::tuple(bars.head.result, bars.attributes.visibility, bars.attributes.straightEnd), std::tuple(0, 3, 5));
    // The select gave place 0.5 and the modify sent it back unchanged, which does not count as
    // choosing a bar, so custom1 stays false. Below, 1.5 is refused, while 0.25 sets custom1 and
    // is stored in t1.
    ASSERT_TRUE(dotGrLibrary().ReadRecord(bars.head.object.id, stored));
    EXPECT_FALSE(stored.custom1) << "no bar was chosen";
    bars.place = 1.5;
    dotGrExportReinforcementHandler(&bars);
    EXPECT_EQ(bars.head.result, 1);
    bars.place = 0.25;
    dotGrExportReinforcementHandler(&bars);
    ASSERT_TRUE(dotGrLibrary().ReadRecord(bars.head.object.id, stored));
    EXPECT_EQ(std::tuple(bars.head.result, stored.custom1, stored.t1), std::tuple(0, true, 0.25));
}

TEST(NetDrawingViews, KeepLineTypesOfTheOfficeWhenAProgramChangesOtherThings) {
    Beam_s system;
    system.Open();
    auto line = system.On<dotGrLine_t>(DOT_GR_INSERT, 0);
    // The line belongs to the sheet itself and not to one of its views.
    line.head.view.id = dotGrSheet;
    line.end = {100, 0, 0};
    ASSERT_EQ(dotGrExportLineHandler(&line), 1u);

    constexpr int ofTheOffice = 12;
    // Record is deduced from the handler that is passed in, and stored only supplies the type of
    // the library's record. typeOf returns a reference, so the same function serves for writing
    // the field and for reading it.
    const auto expectKept = [&]<class Record>(int id, auto stored, const auto& typeOf, uint32_t (*serve)(Record*)) {
        ASSERT_TRUE(dotGrLibrary().ReadRecord(id, stored));
        typeOf(stored) = ofTheOffice;
        // The value goes in through the library and not through an exported record, so the
        // handlers meet a line type that no program has sent them.
        ASSERT_TRUE(dotGrLibrary().WriteRecord(stored));
        auto record = system.On<Record>(DOT_GR_SELECT, id);
        // The modify sends back exactly what the select answered. A program that changes other
        // things does the same with the line type, so this round trip must not replace 12 by
        // something else.
        for (const int query : {DOT_GR_SELECT, DOT_GR_MODIFY}) {
            record.head.query = query;
            serve(&record);
            EXPECT_EQ(record.head.result, DOT_GR_DONE);
        }
        ASSERT_TRUE(dotGrLibrary().ReadRecord(id, stored));
        EXPECT_EQ(int(typeOf(stored)), ofTheOffice);
    };
    expectKept(
        line.head.object.id, drGraphic_s(), [](drGraphic_s & graphic) -> auto& { return graphic.linetype; }, dotGrExportLineHandler);
    expectKept(
        system.Shown(system.beam), drPart_s(), [](drPart_s & part) -> auto& { return part.hidden_linetype; }, dotGrExportPartHandler);
    expectKept(
        system.Shown(system.stirrups), drPart_s(), [](drPart_s & part) -> auto& { return part.bars.value.line_type; },
        dotGrExportReinforcementHandler);
}

TEST(NetDrawingViews, OfLockedDrawingsAreOnlyRead) {
    Beam_s system;
    dotGrDrawingRecord drawing{};
    drawing.id = system.drawing;
    // Locked comes first. The second pass then also shows that a locked drawing can be unlocked,
    // and the delete that succeeds is the last thing done with the drawing.
    for (const bool isLocked : {true, false}) {
        // The select fills the record first, so that the modify changes the lock and nothing else.
        drawing.query = DOT_GR_SELECT;
        ASSERT_EQ(dotGrExportDrawingHandler(&drawing), 0u);
        drawing.query = DOT_GR_MODIFY;
        drawing.isLocked = isLocked;
        ASSERT_EQ(dotGrExportDrawingHandler(&drawing), 0u);
        auto part = system.On<Part_t>(DOT_GR_SELECT, system.Shown(system.beam));
        ASSERT_EQ(dotGrExportPartHandler(&part), 1u);
        part.head.query = DOT_GR_MODIFY;
        part.attributes.visible.colour = 160;
        EXPECT_EQ(dotGrExportPartHandler(&part), isLocked ? 0u : 1u);
        drawing.query = DOT_GR_DELETE;
        // The drawing call answers 0 for success, the part call above 1, so the two expectations
        // run opposite ways.
        EXPECT_EQ(dotGrExportDrawingHandler(&drawing), isLocked ? 1u : 0u);
    }
}

TEST(NetDrawingViews, HaveFilesOfLooksAndRulesOfPlanes) {
    Beam_s system;
    // The calls do not agree on what success is: for a file that was read, the one for parts
    // returns 1, those for welds and bars return 0.
    for (const auto& [name, isRead] : {std::pair("standard", true), {"no such file", false}}) {
        dotGrPartAttributes_t part{};
        dotWrite(part.file, name);
        EXPECT_EQ(dotGrExportPartAttributesHandler(&part), isRead);
        dotGrWeldAttributes_t weld{};
        dotWrite(weld.file, name);
        EXPECT_EQ(dotGrExportWeldAttributesHandler(&weld), !isRead);
        dotGrRebarAttributes_t bars{};
        dotWrite(bars.file, name);
        EXPECT_EQ(dotGrExportReinforcementBaseAttributesHandler(&bars), !isRead);
        // The record starts from zero, so visibility is 1 if the file filled it and 0 if nothing
        // was written.
        EXPECT_EQ(bars.visibility, isRead);
    }

    auto rule = system.On<dotGrAssociativityRule_t>(DOT_GR_INSERT, 0);
    {
        // The drawing is not open in this test, so the direct library call needs a scope.
        const dotGrExportScope_c scope(system.drawing);
        rule.head.view.id = dotGrLibrary().GetViews().at(0);
    }
    for (const int value : {6, 7}) {  // the second one takes the place of the first
        rule.first = {1, DOT_GR_PLANE_AXIS_VERTICAL};
        rule.second = {2, 55};
        rule.value = value;
        // The list belongs to the rule and is sent anew before each insert. Seven values go in and
        // six come back below: 7 is not kept.
        dotGrIntList_t fits{0, 7, 7, {1, 2, 3, 4, 5, 6, 7}, client};
        dotGrExportIntListHandler(&fits);
        ASSERT_EQ(dotGrExportAssociativityRuleHandler(&rule), 0u);
    }
    rule.head.query = DOT_GR_SELECT;
    // Both planes are cleared so that what is compared can only come from the stored rule. The
    // type 55 that was sent for the second plane comes back as 0.
    rule.first = rule.second = {};
    ASSERT_EQ(dotGrExportAssociativityRuleHandler(&rule), 0u);
    EXPECT_EQ(std::tuple(rule.first.value, rule.first.type, rule.second.type, rule.value), std::tuple(1, 8, 0, 7));
    dotGrIntList_t fits{};
    fits.client = client;
    dotGrImportIntListHandler(&fits);
    EXPECT_EQ(std::vector(fits.values, fits.values + fits.count), (std::vector{1, 2, 3, 4, 5, 6}));
    rule.head.query = DOT_GR_DELETE;
    EXPECT_EQ(dotGrExportAssociativityRuleHandler(&rule), 0u);
    rule.head.query = DOT_GR_SELECT;
    // A select that finds no rule still returns 0. The 99 shows that the record was left
    // untouched, and no list may be left waiting either.
    rule.value = 99;
    EXPECT_EQ(dotGrExportAssociativityRuleHandler(&rule), 0u);
    EXPECT_EQ(rule.value, 99);
    EXPECT_FALSE(dotGrClientData().HasDataBuffer(client));
}

TEST(NetDrawingViews, AreReadChangedMadeAndDeleted) {
    Beam_s system;
    system.Open();
    const std::vector<int> views = system.Listed(dotGrSheet, DOT_GR_VIEW);
    ASSERT_FALSE(views.empty());
    dotGrView_t view = system.View(views[0]);
    // Throws away the texts that came with the select, so that they do not mix with those sent
    // further down.
    fetchTexts();
    const dotGrView_t before = view;
    EXPECT_EQ(std::tuple(view.head.view.id, view.head.drawing.id), std::tuple(dotGrSheet, system.drawing));
    EXPECT_GT(view.attributes.scale, 1);
    // The frame is measured on paper: the height of the box in the model divided by the scale.
    // Doubling the scale therefore halves the frame height below.
    EXPECT_NEAR(view.frameHeight, (view.max.y - view.min.y) / view.attributes.scale, 1e-6);

    view.head.query = DOT_GR_MODIFY;
    view.attributes.scale *= 2;
    view.attributes.labelVertical = 2;
    // The offset lies in the plane of the paper: {1, 2, 3} is read back as {1, 2, 0}.
    view.attributes.tags[0] = {{1, 2, 3}, 3, 0, 2, 0};
    view.attributes.labelSymbol = 2;
    dotWrite(view.name, "Längsschnitt");
    sendTexts({"Ansicht", "", "", "", "unten"});
    ASSERT_EQ(dotGrExportViewHandler(&view), 0u);
    // The modify itself answers with the stored texts. They are fetched here, before View leaves
    // another five.
    EXPECT_EQ(fetchTexts(), "unten||||Ansicht|");
    view = system.View(views[0]);
    EXPECT_EQ(std::tuple(view.attributes.scale, view.attributes.labelVertical, view.attributes.labelSymbol, dotRead(view.name)),
              std::tuple(before.attributes.scale * 2, 2, 2, "Längsschnitt"));
    EXPECT_EQ(std::tuple(view.attributes.tags[0].offset, view.attributes.tags[0].location, view.attributes.tags[0].alignment),
              std::tuple(Vector_c{1, 2, 0}, 3, 2));
    EXPECT_NEAR(view.frameHeight, before.frameHeight / 2, 1e-6);
    fetchTexts();
    auto flat = view;
    flat.head.query = DOT_GR_MODIFY;
    // Without a y axis there is no coordinate system, and the call is refused with 1. The scale of
    // 1 in the same record must not be stored either.
    flat.system.y = {};
    flat.attributes.scale = 1;
    EXPECT_EQ(dotGrExportViewHandler(&flat), 1u);
    // This undo has to reach the modify above. Had the refused call left a step, that one would be
    // taken back instead and the scale would still be doubled.
    system.Undo();
    view = system.View(views[0]);
    EXPECT_EQ(std::pair(view.attributes.scale, dotRead(view.name)), std::pair(before.attributes.scale, dotRead(before.name)));
    EXPECT_EQ(fetchTexts(), "|||||");

    // One more view of the same place shows all that is there, or what it was told to.
    for (const bool onlyBars : {false, true}) {
        auto fresh = view;
        fresh.head.query = DOT_GR_INSERT;
        // The copy still carries the id of the view it was taken from; the insert fills in a new
        // one, which the listings below use.
        fresh.head.object.id = 0;
        fresh.origin = {200, 100, 0};
        // Without a list the new view shows the beam and its stirrups. With a list it shows just
        // the objects named, here no part and one group of bars.
        if (onlyBars) {
            dotGrIntList_t objects{0, 1, 1, {system.stirrups}, client};
            dotGrExportIntListHandler(&objects);
        }
        ASSERT_EQ(dotGrExportViewHandler(&fresh), 0u);
        EXPECT_EQ(system.Listed(fresh.head.object.id, DOT_GR_PART).size(), onlyBars ? 0 : 1u);
        EXPECT_EQ(system.Listed(fresh.head.object.id, DOT_GR_REBAR_GROUP).size(), 1u);
        // Only origin was set; place is still that of the copied view until the insert answers
        // with the new position.
        EXPECT_EQ(std::pair(fresh.origin.x, fresh.place.y), std::pair(200.0, 100.0));
        fresh.head.query = DOT_GR_DELETE;
        EXPECT_EQ(dotGrExportViewHandler(&fresh), 0u);
        EXPECT_EQ(dotGrExportViewHandler(&fresh), 1u) << "it has gone";
    }
    EXPECT_EQ(system.Listed(dotGrSheet, DOT_GR_VIEW), views);

    dotGrViewAttributesRecord file{};
    file.client = client;
    dotWrite(file.attributes.file, "standard");
    EXPECT_EQ(dotGrExportViewAttributesHandler(&file), 1u);
    EXPECT_GE(file.attributes.scale, 1);
    fetchTexts();
    dotWrite(file.attributes.file, "no such file");
    // The call for view files returns 1 for a file that was read and 0 for one that is missing. In
    // the second case it leaves no texts behind.
    EXPECT_EQ(dotGrExportViewAttributesHandler(&file), 0u);
    EXPECT_FALSE(dotGrClientData().HasDataBuffer(client));
    auto sheet = system.On<dotGrView_t>(dotGrSelectSheet, 0);
    EXPECT_EQ(dotGrExportViewHandler(&sheet), 0u);
    EXPECT_GT(sheet.frameWidth, 100);
}

TEST(NetDrawingViews, AreMadeWithTheirMarks) {
    Beam_s system;
    system.Open();
    const std::vector<int> views = system.Listed(dotGrSheet, DOT_GR_VIEW);
    const dotGrView_t source = system.View(views.at(0));
    fetchTexts();
    dotGrDetailMarkAttributes_t detail{};
    dotGrSectionMarkAttributes_t section{};
    detail.client = section.client = client;
    dotWrite(detail.file, "standard");
    dotWrite(section.file, "standard");
    ASSERT_EQ(dotGrExportDetailMarkAttributesHandler(&detail), 1u);
    ASSERT_EQ(dotGrExportSectionMarkAttributesHandler(&section), 0u);
    // The files may bring texts of their own. Only those that run sends should be there when the
    // command counts them.
    dotGrClientData().RemoveDataBuffer(client);

    // Builds a complete command from the first view, sends the texts and stores the returned value
    // in head.result, so that callers get the answer and the ids of the new view and mark in one
    // record.
    const auto run = [&](int command, const std::vector<std::string>& texts) {
        auto record = system.On<dotGrViewCommandRecord>(0, views[0]);
        const Vector_c middle = (source.min + source.max) / 2, size = source.max - source.min;
        record.command = command;
        record.place = {200, 60, 0};
        record.attributes = source.attributes;
        record.attributes.scale = 5;
        record.detailMark = detail;
        record.sectionMark = section;
        dotWrite(record.detailMark.label, "D1");
        dotWrite(record.sectionMark.label, "S1");
        record.detailMark.boundary = 3;
        if (command == DOT_GR_DETAIL_VIEW) {
            record.a = middle;
            record.b = middle + Vector_c{200, 100, 0};
            record.c = middle + Vector_c{400, 300, 0};
        } else {  // it looks to the right
            // The cutting line passes through the middle of the box and reaches a full box height
            // to either side of it, twice as far as the box does, so it cuts right through. The
            // view is 300 deep, from the line to the right.
            record.a = {middle.x, middle.y + size.y, 0};
            record.b = {middle.x, middle.y - size.y, 0};
            record.depth[1] = {middle.x, 0, 0};
            record.depth[0] = {middle.x + 300, 0, 0};
        }
        sendTexts(texts);
        record.head.result = int(dotGrExportViewCommandHandler(&record));
        // A refused command may leave its texts unread. Five old ones in front of the next ten
        // would shift which text belongs to what.
        dotGrClientData().RemoveDataBuffer(client);
        return record;
    };
    // Detail and section commands take ten texts: five for the mark, then five for the label of
    // the view. A view without a mark, such as the top view below, takes only the latter.
    const std::vector<std::string> five{"", "", "", "", ""}, ten{"mark", "", "", "", "", "view", "", "", "", ""};
    for (const int command : {DOT_GR_DETAIL_VIEW, DOT_GR_SECTION_VIEW}) {
        EXPECT_EQ(run(command, five).head.result, 1) << "texts are missing";
        const dotGrViewCommandRecord made = run(command, ten);
        ASSERT_EQ(made.head.result, 0) << command;
        // View and mark must know each other: the mark leads to the view here, and the view leads
        // back to the mark below.
        EXPECT_EQ(system.Listed(made.mark, DOT_GR_VIEW, DOT_GR_ENUMERATE_RELATED), std::vector{made.view});
        const int markType = command == DOT_GR_DETAIL_VIEW ? DOT_GR_DETAIL_MARK : DOT_GR_SECTION_MARK;
        EXPECT_EQ(system.Listed(made.view, markType, DOT_GR_ENUMERATE_RELATED), std::vector{made.mark});
        EXPECT_EQ(system.View(made.view).attributes.scale, 5);
        EXPECT_EQ(fetchTexts(), "||||view|");
        EXPECT_EQ(std::pair(system.Listed(made.view, DOT_GR_PART).size(), system.Listed(made.view, DOT_GR_REBAR_GROUP).size()),
                  std::pair(size_t(1), size_t(1)));
        if (command == DOT_GR_DETAIL_VIEW) {
            auto mark = system.On<dotGrDetailMark_t>(DOT_GR_SELECT, made.mark);
            ASSERT_EQ(dotGrExportDetailMarkHandler(&mark), 0u);
            EXPECT_EQ(fetchTexts(), "||||mark|");
            EXPECT_EQ(std::pair(dotRead(mark.attributes.label), mark.attributes.boundary), std::pair(std::string("D1"), 3));
            // The select's texts were fetched already and no new ones are sent, so this modify
            // empties the texts of the mark.
            mark.head.query = DOT_GR_MODIFY;
            mark.attributes.boundary = 2;
            mark.attributes.symbol = 3;
            ASSERT_EQ(dotGrExportDetailMarkHandler(&mark), 0u);
            EXPECT_EQ(std::pair(mark.attributes.boundary, mark.attributes.symbol), std::pair(2, 3));
            EXPECT_EQ(fetchTexts(), "|||||") << "none were sent";
        } else {
            auto mark = system.On<dotGrSectionMark_t>(DOT_GR_SELECT, made.mark);
            ASSERT_EQ(dotGrExportSectionMarkHandler(&mark), 0u);
            EXPECT_EQ(std::tuple(dotRead(mark.attributes.label), mark.start, mark.attributes.start.symbol),
                      std::tuple("S1", made.b, section.start.symbol));
            drSectionMark_s renamed;
            ASSERT_TRUE(drawings::Drawings_i::Get()->ReadRecord(made.mark, renamed));
            // These flags are set after the mark was selected, so the record still holds plain
            // values for the same settings. Changing only the label must not turn those values
            // into settings of the mark's own.
            renamed.left.follow = renamed.ArrowLength.follow = renamed.symbol_colour.follow = true;
            ASSERT_TRUE(drawings::Drawings_i::Get()->WriteRecord(renamed));
            mark.head.query = DOT_GR_MODIFY;
            dotWrite(mark.attributes.label, "S2");
            ASSERT_EQ(dotGrExportSectionMarkHandler(&mark), 0u);
            drawings::Drawings_i::Get()->ReadRecord(made.mark, renamed);
            EXPECT_EQ(renamed.label_text, "S2");
            EXPECT_TRUE(renamed.left.follow && renamed.ArrowLength.follow && renamed.symbol_colour.follow) << "the drawing's settings";
        }
        // The first undo takes back the modify of the mark, the second the command that made the
        // view together with its mark. The refused run with five texts adds no step.
        system.Undo();
        system.Undo();
        EXPECT_EQ(system.Listed(dotGrSheet, DOT_GR_VIEW), views) << "view and mark are one step";
    }
    const dotGrViewCommandRecord above = run(DOT_GR_TOP_VIEW, five);
    ASSERT_EQ(above.head.result, 0);
    EXPECT_EQ(system.View(above.view).origin, (Vector_c{200, 60, 0}));
    EXPECT_FALSE(system.Listed(above.view, DOT_GR_REBAR_GROUP).empty());
    EXPECT_EQ(run(9, five).head.result, 1);
}

TEST(NetDrawingViews, OfClosedDrawingsAreMadeAndStored) {
    Beam_s system;
    const std::vector<int> views = system.Listed(dotGrSheet, DOT_GR_VIEW);
    // The top view is asked for with object id 0, without a source view, and the drawing is not
    // opened either.
    auto above = system.On<dotGrViewCommandRecord>(0, 0);
    above.command = DOT_GR_TOP_VIEW;
    above.place = {50, 50, 0};
    above.attributes = system.View(views.at(0)).attributes;
    // View left the texts of the existing view waiting. They have to go before the five for the
    // new view are sent.
    dotGrClientData().RemoveDataBuffer(client);
    sendTexts({"", "", "", "", "from above"});
    ASSERT_EQ(dotGrExportViewCommandHandler(&above), 0u);
    auto front = system.View(views[0]);
    front.head.query = DOT_GR_MODIFY;
    front.attributes.scale = 33;
    ASSERT_EQ(dotGrExportViewHandler(&front), 0u);
    dotGrClientData().RemoveDataBuffer(client);
    ASSERT_TRUE(system.SaveModel());
    // Closing and opening the model makes sure that what is read below comes from the saved files
    // and not from memory.
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    EXPECT_EQ(system.Listed(dotGrSheet, DOT_GR_VIEW).size(), views.size() + 1);
    EXPECT_EQ(system.View(above.view).origin, (Vector_c{50, 50, 0}));
    EXPECT_EQ(fetchTexts(), "from above|||||");
    EXPECT_EQ(system.View(views[0]).attributes.scale, 33);
    fetchTexts();
}

// Columns around a quarter of a circle of 10 m, 5 m of the way apart and one inside, are seen from outside side by side.
TEST(NetDrawingViews, LayFlatWhatStandsAlongAnArc) {
    System system;
    system.NewModel("round", false);
    std::vector<int> columns;
    const double radius = 10000;
    // Angles are in radians, so 0.5 on a radius of 10000 is 5000 along the arc. The second
    // argument moves a point outwards, or inwards if it is negative: at(0.5, -3000) lies 7000 from
    // the centre.
    const auto at = [&](double angle, double away = 0) { return Vector_c{std::cos(angle), std::sin(angle), 0} * (radius + away); };
    for (const Vector_c& foot : {at(0.25), at(0.75), at(1.25), at(0.5, -3000)}) {
        dotContour_t contour{};
        dotPart_t part{};
        part.head.type = DOT_BEAM;
        dotWrite(part.profile, "HEA300");
        dotWrite(part.material, "S235JR");
        contour.nPoints = dotWritePoints(std::vector{foot, foot + Vector_c{0, 0, 4000}}, contour.points);
        ASSERT_EQ(dotExportCreatePart(&contour, &part), 1);
        columns.push_back(part.head.object.id);
    }
    dotGrDrawingRecord drawing{};
    drawing.query = DOT_GR_INSERT;
    drawing.drawingType = 1;
    ASSERT_EQ(dotGrExportDrawingHandler(&drawing), 0u);

    dotGrView_t plan{};
    plan.head.drawing.id = drawing.id;
    plan.head.query = DOT_GR_INSERT;
    plan.head.client = client;
    plan.min = {-1000, -1000, -100};
    plan.max = {12000, 12000, 5000};
    plan.origin = {60, 60, 0};
    // The axes are those of the model, so the plan looks along z. Both systems need real axes,
    // since a view without a y axis is refused.
    plan.system = plan.displaySystem = {{}, {1, 0, 0}, {0, 1, 0}};
    plan.attributes.scale = 100;
    plan.attributes.shortestPiece = 400;
    // This record was not filled by a select or a file, so the settings of the label and the tags
    // are given by hand. The section copies them with the other attributes.
    plan.attributes.labelSymbol = plan.attributes.labelLineType = 1;
    plan.attributes.labelHorizontal = plan.attributes.labelVertical = 1;
    for (dotGrViewTag_t& tag : plan.attributes.tags) tag.location = 1;
    sendTexts({"", "", "", "", ""});
    ASSERT_EQ(dotGrExportViewHandler(&plan), 0u);
    dotGrClientData().RemoveDataBuffer(client);

    dotGrViewCommandRecord section{};
    section.head.drawing.id = drawing.id;
    section.head.object.id = plan.head.object.id;
    section.head.client = client;
    section.command = DOT_GR_CURVED_SECTION_VIEW;
    section.place = {300, 100, 0};
    section.attributes = plan.attributes;
    section.sectionMark.client = client;
    dotWrite(section.sectionMark.file, "standard");
    ASSERT_EQ(dotGrExportSectionMarkAttributesHandler(&section.sectionMark), 0u);
    dotGrClientData().RemoveDataBuffer(client);
    // The three points, at the angles 0, 0.5 and 1.5, lie on one circle and so determine it. The
    // arc of 1.5 radians is 15000 long, which is the width expected of the flat view.
    section.b = at(0);  // from outside: counter-clockwise that is the right side
    section.c = at(0.5);
    section.a = at(1.5);
    // The depth reaches from 9500 to 10500 from the centre. It takes in the three columns at 10000
    // and leaves out the one at 7000.
    section.depth[0] = at(0.5, 500);
    section.depth[1] = at(0.5, -500);
    sendTexts({"", "", "", "", "", "", "", "", "", ""});
    ASSERT_EQ(dotGrExportViewCommandHandler(&section), 0u);
    dotGrClientData().RemoveDataBuffer(client);

    const dotGrExportScope_c scope(drawing.id);
    // The library filters objects by the converted id of the view, while GetViewObject below takes
    // the view's own id.
    const int world = dotGrViewIdToWorld(section.view);
    std::vector<int> shown;
    for (const int id : dotGrLibrary().GetObjectIds(GR_O_DRAWING_PART, world)) shown.push_back(dotGrLibrary().GetModelObject(id));
    // The order counts as well: the loop at the end derives each expected position from the index.
    EXPECT_EQ(shown, (std::vector{columns[0], columns[1], columns[2]}));
    const auto view = dotGrLibrary().GetViewObject(section.view, 0);
    EXPECT_NEAR(view->Fields().box.max.x - view->Fields().box.min.x, 1.5 * radius, 0.01);
    EXPECT_NEAR(view->Fields().box.max.y - view->Fields().box.min.y, 4000, 3);
    EXPECT_TRUE(view->IsCurved() && view->ForbidsSectionViews());
    EXPECT_EQ(GetDotTypeOfObject(section.mark, GR_O_SECTION_MARK), DOT_GR_CURVED_SECTION_MARK);
    for (size_t i = 0; i < shown.size(); ++i) {  // their edges on paper: around the places along the arc
        geometry::Extrema_c drawn;
        // The plan shows the same columns, so the view has to be given to find the right picture
        // of each.
        const int id = dotGrLibrary().GetDrawingObjectOf(shown[i], world);
        const auto tree = grprGraphicalPresentationFactory_ci::CreatePresentation(*dotGrLibrary().GetObjectById(id));
        ASSERT_TRUE(tree);
        grprForEach(*tree, [&](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci*) {
            // Only straight segments are measured; other primitives of the drawing are passed
            // over.
            if (const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece)) {
                drawn.Add(line->m_Start);
                drawn.Add(line->m_End);
            }
        });
        // On paper the view is centred on the angle 0.75, the middle of the arc, at a scale of
        // 100. That gives -50, 0 and 50. A plain projection would put the outer columns at about
        // 47.9, since 10000 * sin(0.5) is 4794, far outside the tolerance.
        EXPECT_NEAR((drawn.min.x + drawn.max.x) / 2, (0.25 + 0.5 * double(i) - 0.75) * radius / 100, 0.1);
        // The width depends on how far the profile is turned to the arc: its diagonal is about
        // 417, or 4.2 on paper, so 3.0 to 5.2 is accepted. The height does not depend on that:
        // 4000 / 100 is 40.
        EXPECT_NEAR(drawn.max.x - drawn.min.x, 4.1, 1.1);  // a profile of 290 by 300, turned
        EXPECT_NEAR(drawn.max.y - drawn.min.y, 40, 0.1);
    }
}

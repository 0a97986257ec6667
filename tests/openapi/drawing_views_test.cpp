// What .NET code does with the views of drawings and with what they show of the model.

#include <gtest/gtest.h>

#include "openapi/drawings/associativity_exports.h"
#include "openapi/drawings/client_lists.h"
#include "openapi/drawings/core_calls.h"
#include "openapi/drawings/drawing_exports.h"
#include "openapi/drawings/reinforcement_exports.h"
#include "openapi/model/part_exports.h"
#include "openapi/model/rebar_exports.h"
#include "plana/records.h"
#include "support/system.h"

namespace {

constexpr dotClientId_t client{{8, 8}};

// A concrete beam with five stirrups, and its drawing: open in the editor or not.
struct Beam_s : System {
    Beam_s() {
        NewModel("hall", false);
        dotContour_t contour{};
        dotPart_t part{};
        part.head.type = DOT_BEAM, part.partStartNumber = part.assemblyStartNumber = 1;
        dotWrite(part.profile, "600*400"), dotWrite(part.material, "C25/30");
        dotWrite(part.partPrefix, "P"), dotWrite(part.assemblyPrefix, "A");
        contour.nPoints = dotWritePoints(std::vector<Vector_c>{{0, 0, 0}, {6000, 0, 0}}, contour.points);
        EXPECT_EQ(dotExportCreatePart(&contour, &part), 1);
        beam = part.head.object.id;

        const auto group = std::make_unique<dotRebarGroup_t>();
        dotReinforcement_t& base = group->base;
        base.father.id = beam, base.client = client;
        dotWrite(base.grade, "A500HW"), dotWrite(base.size, "12");
        group->kind = 1, group->polygonCount = 1, group->pointCount = 5;
        const std::vector<Vector_c> polygon{{0, -200, -300}, {0, 200, -300}, {0, 200, 300}, {0, -200, 300}, {0, -200, -300}};
        for (int i = 0; i < 5; ++i) group->x[i] = polygon[i].x, group->y[i] = polygon[i].y, group->z[i] = polygon[i].z;
        group->end = {6000, 0, 0}, group->spacingType = 1, group->spacingCount = 1, group->repeats[0] = 4, group->spacings[0] = 500;
        EXPECT_EQ(dotExportCreateRebarGroup(group.get()), 1);
        stirrups = group->base.head.object.id;
        Run("acmd_partnumbers_all");

        dotGrDrawingRecord record{};
        record.query = DOT_GR_INSERT, record.drawingType = 6, record.modelObject = dotGrLibrary().GetModelRelations(beam, 45).at(0);
        EXPECT_EQ(dotGrExportDrawingHandler(&record), 0u);
        drawing = record.id;
    }
    ~Beam_s() {
        dotGrDrawingCommandRecord close{0, 0, DOT_GR_CLOSE, 0};
        if (isOpen) dotGrExportDrawingHandlerHandler(&close);
    }

    void Open() {
        dotGrDrawingCommandRecord command{drawing, 0, DOT_GR_OPEN_FIRST, 0};
        ASSERT_EQ(dotGrExportDrawingHandlerHandler(&command), 1u);
        isOpen = true;
    }
    void Undo() {
        dotGrCoreCallRecord undo{};
        undo.call = DOT_GR_UNDO;
        dotGrExportCoreInternalCallsHandler(&undo);
    }
    int Shown(int object) {  // in the first view that shows it
        const dotGrExportScope_c scope(drawing);
        for (const int id : dotGrLibrary().GetObjectIds(GR_O_DRAWING_PART))
            if (dotGrLibrary().GetModelObject(id) == object) return id;
        return 0;
    }
    template <class Record>
    Record On(int query, int id) {
        Record record{};
        record.head.drawing.id = drawing, record.head.object.id = id, record.head.query = query, record.head.client = client;
        return record;
    }

    int beam = 0, stirrups = 0, drawing = 0;
    bool isOpen = false;
};

using Part_t = dotGrModelObject_t<dotGrPartAttributes_t>;

}  // namespace

TEST(NetDrawingViews, ShowPartsAndBarsAsProgramsWant) {
    Beam_s system;
    system.Open();
    auto part = system.On<Part_t>(DOT_GR_SELECT, system.Shown(system.beam));
    ASSERT_EQ(dotGrExportPartHandler(&part), 1u);
    EXPECT_EQ(part.model.id, system.beam);
    part.head.query = DOT_GR_MODIFY;
    part.attributes.visible = {4, 160}, part.attributes.switches ^= DOT_GR_CENTRE_LINE | DOT_GR_INNER_CONTOURS;
    dotWrite(part.attributes.sectionHatch.hatch.name, "concrete");
    const uint32_t switches = part.attributes.switches;
    ASSERT_EQ(dotGrExportPartHandler(&part), 1u);
    EXPECT_EQ(std::tuple(part.attributes.visible.type, part.attributes.visible.colour, part.attributes.switches),
              std::tuple(4, 160, switches));
    EXPECT_EQ(dotRead(part.attributes.sectionHatch.hatch.name), "concrete");
    drPart_s stored;
    ASSERT_TRUE(dotGrLibrary().ReadRecord(part.head.object.id, stored));
    EXPECT_FALSE(stored.visible_linetype.follow);
    EXPECT_TRUE(stored.hidden_linetype.follow && stored.offset.follow && stored.hatch.follow) << "the view still decides";

    part.visibility.request = 1;
    ASSERT_EQ(dotGrExportPartHandler(&part), 1u);
    EXPECT_EQ(part.visibility.state, 2);
    system.Undo();
    part.head.query = DOT_GR_SELECT;
    ASSERT_EQ(dotGrExportPartHandler(&part), 1u);
    EXPECT_EQ(std::pair(part.visibility.state, part.attributes.visible.colour), std::pair(0, 160));

    part.head.query = DOT_GR_MODIFY, part.attributes.visible = {9, 152};
    EXPECT_EQ(std::pair(dotGrExportPartHandler(&part), part.head.result), std::pair(0u, 1));
    part.head.query = DOT_GR_INSERT;
    EXPECT_EQ(std::pair(dotGrExportPartHandler(&part), part.head.result), std::pair(0u, 1));
    part.head.query = DOT_GR_SELECT;
    ASSERT_EQ(dotGrExportPartHandler(&part), 1u);
    EXPECT_EQ(part.attributes.visible.colour, 160) << "nothing has changed";
    auto bolt = system.On<dotGrModelObject_t<dotGrBoltAttributes_t>>(DOT_GR_SELECT, part.head.object.id);
    EXPECT_EQ(dotGrExportBoltHandler(&bolt), 0u) << "it is a part";

    auto bars = system.On<dotGrRebar_t>(DOT_GR_SELECT, system.Shown(system.stirrups));
    dotGrExportReinforcementHandler(&bars);
    ASSERT_EQ(bars.head.result, 0);
    EXPECT_EQ(std::tuple(bars.attributes.visibility, bars.place, bars.attributes.meshVisibility[1]), std::tuple(1, 0.5, 1));
    bars.head.query = DOT_GR_MODIFY, bars.attributes.visibility = 3, bars.attributes.straightEnd = 5;
    dotGrExportReinforcementHandler(&bars);
    EXPECT_EQ(std::tuple(bars.head.result, bars.attributes.visibility, bars.attributes.straightEnd), std::tuple(0, 3, 5));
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

TEST(NetDrawingViews, HaveFilesOfLooksAndRulesOfPlanes) {
    Beam_s system;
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
        EXPECT_EQ(bars.visibility, isRead);
    }

    auto rule = system.On<dotGrAssociativityRule_t>(DOT_GR_INSERT, 0);
    {
        const dotGrExportScope_c scope(system.drawing);
        rule.head.view.id = dotGrLibrary().GetViews().at(0);
    }
    for (const int value : {6, 7}) {  // the second one takes the place of the first
        rule.first = {1, DOT_GR_PLANE_AXIS_VERTICAL}, rule.second = {2, 55}, rule.value = value;
        dotGrIntList_t fits{0, 7, 7, {1, 2, 3, 4, 5, 6, 7}, client};
        dotGrExportIntListHandler(&fits);
        ASSERT_EQ(dotGrExportAssociativityRuleHandler(&rule), 0u);
    }
    rule.head.query = DOT_GR_SELECT, rule.first = rule.second = {};
    ASSERT_EQ(dotGrExportAssociativityRuleHandler(&rule), 0u);
    EXPECT_EQ(std::tuple(rule.first.value, rule.first.type, rule.second.type, rule.value), std::tuple(1, 8, 0, 7));
    dotGrIntList_t fits{};
    fits.client = client;
    dotGrImportIntListHandler(&fits);
    EXPECT_EQ(std::vector(fits.values, fits.values + fits.count), (std::vector{1, 2, 3, 4, 5, 6}));
    rule.head.query = DOT_GR_DELETE;
    EXPECT_EQ(dotGrExportAssociativityRuleHandler(&rule), 0u);
    rule.head.query = DOT_GR_SELECT, rule.value = 99;
    EXPECT_EQ(dotGrExportAssociativityRuleHandler(&rule), 0u);
    EXPECT_EQ(rule.value, 99);
    EXPECT_FALSE(dotGrClientData().HasDataBuffer(client));
}

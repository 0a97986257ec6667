// What each kind of object tells of itself.

#include <gtest/gtest.h>

#include "base/model_library.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/grid.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/records/sketch.h"
#include "corpa/store/store.h"
#include "model/operations/inquiry.h"
#include "reports/inquiry/number_format.h"
#include "reports/inquiry/totals.h"
#include "support/system.h"

namespace {

// The tests share a new model with two beams. The expected texts hold the ids 126 for beam and 130
// for other as plain numbers, so anything inserted before the beams, or a change of their order,
// breaks them.
class KindReports : public testing::Test {
protected:
    KindReports() {
        system.NewModel();
        beam = Beam("400*300", "C30/37", 0);
        other = Beam("IPE200", "S235JR", 1000);
    }

    // The record is taken by value, so a test can alter its own copy afterwards and insert it
    // again as a further object.
    template <class Record>
    static int Insert(Record record) {
        return model::store::Db().Insert(record);
    }
    static int Beam(const char* profile, const char* material, double y) {
        db_part_s part;
        part.profile = profile;
        part.material = material;
        part.partNumber.prefix = "P";
        part.assemblyNumber.prefix = "A";
        return models().CreateBeam(part, {0, y, 0}, {6000, y, 0});
    }
    // The inquiry writes its report into a dialog, and the text is read back from there.
    static std::string Of(int id) {
        InquireObject(id, 0);
        return fenestra::drive::Text("qz_inquire", "inquire_object");
    }

    System system;
    int beam, other;
};

}  // namespace

TEST_F(KindReports, EachTellsWhatItIs) {
    const auto expect = [](int id, std::initializer_list<const char*> pieces) {
        // The line break in front lets a piece such as "\nBolt\n" match the very first line too,
        // and so proves that the line holds nothing else.
        const std::string report = '\n' + Of(id);
        for (const char* piece : pieces) EXPECT_NE(report.find(piece), report.npos) << piece << " in" << report;
        return report;
    };
    db_bolt_s group;
    group.standard = "4014-8.8";
    group.size = 20;
    group.hole = 22;
    group.structure = 0x16;
    group.slotX = 10;
    group.positions = {{0, 0, 0}, {60, 0, 0}};
    // The tolerance is the hole less the size, 22 - 20 = 2. The second bolt lies 60 further along
    // x than the first picked point, 50 + 60 = 110. The part given second is told first, hence 126
    // -> 130.
    expect(models().CreateBolts(group, {other, beam}, {50, 1000, 0}, {250, 1000, 0}),
           {"\nBolt\n", ": 4014-M20*", "Tolerance [mm]                : 2\n", ": 10 0\n", "\n2: x =     110.00 y =    1000.00",
            "126 -> 130\n"});
    // With structure 1 the same group is told as a hole, with its diameter in place of a
    // tolerance.
    group.structure = 1;
    const std::string holes = expect(models().CreateBolts(group, {other}, {50, 1000, 0}, {250, 1000, 0}),
                                     {"\nHole\n", "Diameter [mm]                 : 22\n", "by ID: 130\n"});
    EXPECT_EQ(holes.find("Tolerance"), holes.npos);

    db_weld_s weld;
    weld.seams[0].type = 10;
    weld.seams[0].size = 5;
    weld.shop = 1;
    weld.number = 7;
    // Here too the second part comes first: beam is 126 and other is 130, so the report says 130
    // -> 126.
    expect(models().CreateWeld(weld, beam, other),
           {"\nWeld (Number 7)\n", ": Workshop\n", "Size [mm]                     : 5\n", "130 -> 126"});

    db_joint_c_tag joint;
    joint.name = "End plate";
    joint.code = "EP";
    joint.main = beam;
    joint.secondaries = {other};
    joint.positionType = 1;
    joint.frame = {{{100, 0, 0}, {200, 0, 0}, {150, 100, 0}}};
    // Only what follows the slash is shown as the rule.
    joint.ruleGroup = "Beams/to column";
    expect(Insert(joint),
           {"End plate (Code EP, Number 1)", "Secondary parts               : 130\n", "x =     100.00", ": to column\n", "Box plane"});
    db_macro_c_tag macro;
    macro.name = "Stair";
    macro.frame = joint.frame;
    // The y axis is squared to the x axis. From the origin 100,0,0 the third point lies at
    // 50,100,0; without its share along x that leaves 0,1,0.
    expect(Insert(macro), {"Component Stair", "\ny                             : x =       0.00 y =       1.00"});

    const Vector_c plane[3] = {{500, 0, 0}, {500, 100, 0}, {500, 0, 100}};
    expect(models().CreateLineCut(other, plane), {"\nCut\n", "Origin                        : x =     500.00"});
    expect(models().CreatePoint({1, 2, 3}), {"Global coordinates [mm]       : x =       1.00"});
    db_chamfer_s chamfer;
    chamfer.part = beam;
    chamfer.start = {0, 200, 150};
    chamfer.end = {6000, 200, 150};
    // The direction runs from the beam's axis to the chamfered edge at unit length: 0,200,150 is
    // 250 long, which gives 0.80 and 0.60.
    expect(Insert(chamfer), {"\nChamfer\n", "Up direction                  : x =       0.00 y =       0.80 z =       0.60"});
    db_construction_s line;
    line.type = DB_LINE;
    line.p = {{{0, 0, 0}, {1000, 0, 0}, {}}};
    line.extension = 100;
    // The extension moves the start back beyond the first point, 0 - 100 = -100.
    expect(Insert(line), {"Start point [mm]              : x =    -100.00"});
    line.type = DB_CIRCLE;
    // For a circle the first point is the centre and the second lies on the rim, so the radius is
    // their distance of 500. The extension left over from the line does not count.
    line.p[1] = {0, 500, 0};
    expect(Insert(line), {"Radius [mm]                   : 500\n"});
    db_distance_s distance;
    distance.name = "gap";
    distance.value = 12.5;
    expect(Insert(distance), {": gap\n", ": 12.5\n"});
    // The test inserts neither a grid nor a grid plane. The new model has to bring both, as front
    // needs a list that is not empty.
    expect(model::store::Db().Ids(DB_RASTER).front(), {"Coordinates x                 : 0 5*6000\n"});
    expect(model::store::Db().Ids(DB_PLANE).front(), {"Grid plane", ": 1\n"});

    db_surface_s paint;
    paint.kind = 1;
    paint.treatment = 4;
    paint.thickness = 2;
    paint.surfacingName = "SMOOTH";
    paint.face = "1";
    // The face is 6000 by 300 mm, which is 1.8 m².
    expect(models().CreateSurface(paint, beam, {{0, -150, 200}, {6000, -150, 200}, {6000, 150, 200}, {0, 150, 200}}),
           {": Steel finish\n", "Area [m²]                     : 1.8\n", "GUID"});
    db_sketch_item_s item;
    item.points = {{0, 0, 0}, {100, 0, 0}};
    item.items = {beam};
    expect(Insert(item), {"Related object 1              : 126\n", "End point [mm]                : x =     100.00"});
}

TEST_F(KindReports, ReinforcementAndLoads) {
    db_rebar_s bars;
    bars.part = beam;
    bars.assembly = models().GetAssemblyOf(beam);
    bars.name = "STIRRUP";
    bars.phase = 1;
    bars.kind = 1;
    bars.size = "10";
    bars.grade = "B500B";
    bars.bendingRadii = {20};
    // With this spacing type the value is the number of bars and not a distance, so 8 bars are
    // told.
    bars.spacingType = 2;
    bars.spacings = {8};
    // The length follows the first polygon along the middle of the bar. The legs make 260 + 200 +
    // 260 = 720. A bend has the radius 20 + 10 / 2 = 25, so each of the two corners loses 50 and
    // gains an arc of 39.27, which leaves 698.54.
    bars.polygons = {{{{60, -100, 100}, {60, -100, -160}, {60, 100, -160}, {60, 100, 100}}}, {{{60, -100, 0}, {5900, -100, 0}}}};
    const std::string report = '\n' + Of(Insert(bars));
    for (const char* piece : {"Reinforcement bar\n", "Number of bars                : 8\n", "Length [mm]                   : 698.54\n",
                              "Father ID                     : 126\n"})
        EXPECT_NE(report.find(piece), report.npos) << piece << report;
    bars.kind = 6;
    // For this kind the length comes from the field and no longer from the polygon, which is still
    // in the record.
    bars.length = 5000;
    bars.width = 2000;
    bars.spacings = {150};
    bars.crossSpacings = {200};
    bars.size = "7";
    EXPECT_NE(Of(Insert(bars)).find("Crossing spacings [mm]        : 200\nLength [mm]                   : 5000\n"), std::string::npos);

    db_loadgroup_s roof;
    roof.name = "Roof";
    db_load_s load;
    // The group goes in first, since the load refers to it by id.
    load.loadGroup = Insert(roof);
    load.points = {{0, 1000, 0}, {6000, 1000, 0}};
    load.type = DB_LINE_LOAD;
    // 2 N/mm is the same as 2 kN/m. Over the 6000 mm between the points it adds up to 12 kN, the
    // second force looked for.
    load.magnitudes[0] = load.magnitudes[1] = {0, 0, -2};  // N/mm
    const std::string ofLine = Of(Insert(load));
    for (const char* piece :
         {"Force [kN/m]                  : Fx =      0.00 Fy =      0.00 Fz =     -2.00\n", "Fz =    -12.00\n", ": Roof\n"})
        EXPECT_NE(ofLine.find(piece), ofLine.npos) << piece << ofLine;
    load.type = DB_UNIFORM_LOAD;
    load.points = {{0, 0, 0}, {2000, 0, 0}, {2000, 1000, 0}, {0, 1000, 0}};
    // 0.005 N/mm² is 5 kN/m². On 2000 by 1000 mm that makes 10 kN in all.
    load.magnitudes.fill({0, 0, -0.005});
    const std::string ofArea = Of(Insert(load));
    EXPECT_NE(ofArea.find("Fz =     -5.00\n"), ofArea.npos) << ofArea;
    EXPECT_NE(ofArea.find("Fz =    -10.00\n"), ofArea.npos) << ofArea;
    load.type = DB_AREA_LOAD;
    load.form = 1001;
    // Three corners are left, and the total must still be 10 kN: the fourth is completed to a
    // parallelogram, where a triangle would give only 5.
    load.points.pop_back();  // as it is picked
    const std::string ofCorners = Of(Insert(load));
    EXPECT_NE(ofCorners.find("Fz =    -10.00\n"), ofCorners.npos) << ofCorners;
}

TEST_F(KindReports, PhasesAndTheirObjects) {
    const int second = models().CreatePhaseHandler()->Add();
    ASSERT_TRUE(second);
    // This is a copy of the stored record, so the move counts only once Update has written it
    // back.
    db_part_s moved = *model::store::Db().Get<db_part_s>(other);
    moved.phase = 2;
    model::store::Db().Update(moved);
    io_display_inquire_phases_dialog();
    const std::string report = fenestra::drive::Text("qz_inquire", "inquire_object");
    const size_t phase = report.find("Phase                         : 2\n");
    ASSERT_NE(phase, report.npos) << report;
    // The search goes on from the heading of phase 2, so that lines of a phase listed before it
    // cannot match. One part is expected, as beam stays where it was.
    EXPECT_NE(report.find("Name                          : Phase 2\n", phase), report.npos);
    EXPECT_NE(report.find("Parts                         : 1\n", phase), report.npos) << report;
}

TEST(InquiryNumbers, OnlyIntegerFormatsAreUsed) {
    // A format counts only if it takes exactly one integer of a moderate width. A second
    // conversion, %s or %n would make printf read or write what was never passed, so the plain
    // number comes instead. A text without a conversion, such as none, is returned as it is.
    for (const auto& [format, expected] : {std::pair("", "12"),
                                           {"%04d", "0012"},
                                           {"W%%%d", "W%12"},
                                           {"%s", "12"},
                                           {"%d %d", "12"},
                                           {"%n", "12"},
                                           {"%9999d", "12"},
                                           {"none", "none"}})
        EXPECT_EQ(io_inquire_format_number(format, 12), expected) << format;
    // This text has no conversion either, yet the number comes back and not the text: there is a
    // limit to the length as well.
    EXPECT_EQ(io_inquire_format_number(std::string(32000, 'W'), 12), "12") << "of a stranger's model";
}

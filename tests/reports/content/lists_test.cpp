// Lists of what stands on and between parts.

#include <gtest/gtest.h>

#include <cmath>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "bendra/rebar_shapes.h"
#include "corpa/inquire/bar_picture.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/records/schedule.h"
#include "corpa/store/store.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "indexa/bolts.h"
#include "pixela/raster.h"
#include "reports/content/graphic_fields.h"
#include "reports/content/report_run.h"
#include "reports/content/template_files.h"
#include "support/list_text.h"
#include "support/system.h"

namespace {

// A concrete beam 300 × 400 × 6000 with stirrups and a mesh; a steel beam with a welded plate, a connection and a load.
class ReportLists : public testing::Test {
protected:
    // Records that refer to others come after them: the bars and the paint take the id of the
    // concrete beam, the weld and the connection those of the steel beam and the plate, and the
    // load that of its group. The numbering comes last, so that marks such as P\2 or R\1 exist
    // when a report is run.
    ReportLists() {
        system.NewModel();
        concrete = Beam("400*300", "C30/37", 3000);
        steel = Beam("IPE200", "S235JR", 0);
        plate = Beam("PL10*200", "S235JR", 0, 300, 7.8);

        db_rebar_s stirrups;
        stirrups.part = concrete;
        stirrups.assembly = models().GetAssemblyOf(concrete);
        stirrups.name = "STIRRUP";
        stirrups.kind = 1;
        stirrups.size = "10";
        stirrups.grade = "B500B";
        stirrups.series = {"R", 1};
        stirrups.bendingRadii = {20};
        stirrups.spacingType = 2;
        stirrups.spacings = {8};
        // The first polygon is the bent bar, the second the line along which eight of them stand.
        // The legs are 260, 200 and 260 between the corners on the axis. Reports measure them to
        // the outside of a bar of 10, so they show 265, 210 and 265.
        stirrups.polygons = {{{{60, 2900, 100}, {60, 2900, -160}, {60, 3100, -160}, {60, 3100, 100}}}, {{{60, 2900, 0}, {5900, 2900, 0}}}};
        bars = Insert(stirrups);
        db_rebar_s mesh = stirrups;
        mesh.kind = 6;
        mesh.length = 5000;
        mesh.width = 2000;
        mesh.spacings = {150};
        mesh.crossSpacings = {200};
        mesh.spacingType = 0;
        mesh.catalogName = "Q257";
        mesh.size = mesh.crossSize = "7";
        mesh.polygons = {{{{0, 2000, 0}, {5000, 2000, 0}, {5000, 4000, 0}}}};
        // Inserted directly after the stirrups, so its id is bars + 1, by which the test of the
        // drawings finds it. Another insertion between the two would break that.
        Insert(mesh);

        db_weld_s weld;
        weld.seams[0].type = 10;
        weld.seams[0].size = 5;
        weld.shop = 1;
        models().CreateWeld(weld, steel, plate);
        db_surface_s paint;
        paint.part = concrete;
        paint.kind = 1;
        paint.treatment = 1;
        paint.thickness = 2;
        paint.surfacingName = "SMOOTH";
        paint.code = "SM";
        paint.material = "C30/37";
        paint.face = "1";
        models().CreateSurface(paint, concrete, {{0, 2800, 150}, {6000, 2800, 150}, {6000, 3200, 150}, {0, 3200, 150}});
        db_joint_c_tag joint;
        joint.name = "End plate";
        joint.joint_no = 144;
        joint.code = "EP";
        joint.main = steel;
        joint.secondaries = {plate};
        Insert(joint);
        db_loadgroup_s group;
        group.name = "Roof";
        group.kind = 1012;
        db_load_s load;
        load.type = DB_LINE_LOAD;
        load.loadGroup = Insert(group);
        load.part = steel;
        load.points = {{0, 0, 0}, {6000, 0, 0}};
        // 2 for each millimetre over 6000 makes the -12.00 of the list, which acts at the middle,
        // x 3000.
        load.magnitudes[0] = load.magnitudes[1] = {0, 0, -2};
        Insert(load);
        Number();
    }

    static void Number() {
        models().CommitChanges();
        numbering::Settings_s settings;
        settings.full = true;
        EXPECT_TRUE(models().CreateNumberer()->Run(settings, {}, models().GetNumberingDatabase()->Lock(), nullptr));
    }

    // The record comes by value, so the caller's own can be altered and inserted again, as the
    // stirrups are for the mesh.
    template <class Record>
    static int Insert(Record record) {
        return model::store::Db().Insert(record);
    }
    static int Beam(const char* profile, const char* material, double y, double length = 6000, double z = 0) {
        db_part_s part;
        part.profile = profile;
        part.material = material;
        part.partNumber.prefix = "P";
        part.assemblyNumber.prefix = "A";
        return models().CreateBeam(part, {0, y, z}, {length, y, z});
    }
    static std::string Report(const std::string& name) {
        EXPECT_TRUE(qzRunReportTemplate(name, "./test.qzr", false, nullptr)) << qzGetReportFailure();
        return tools::LoadFile(qzResolveReportPath("./test.qzr")).value_or("");
    }

    System system;
    int concrete, steel, plate, bars;
};

}  // namespace

// By hand: a stirrup is 260 + 200 + 260 along its corners, less 21.5 in two bends, and weighs 0.617 kg/m.
TEST_F(ReportLists, EachListHasItsObjects) {
    // A bar of 10 bent round a radius of 20 turns on its axis at 25. That saves 2 × 25 - 39.3 =
    // 10.7 at each corner and leaves 698.5, shown as 699. At 0.617 kg/m a bar weighs 0.43 kg and
    // eight of them 3.4.
    const std::pair<const char*, const char*> cases[] = {
        {"rebar_list",
         "R\\1                      8  10          B500B     21                 699        265        210        265          0          0 "
         "       20  "
         "    "
         "0.43        3.4  90 90\n"},
        {"rebar_list", "R\\2                      1  Q257        B500B     Mesh              5000 x     2000"},
        {"weld_list", "  1     P\\2         P\\3          Workshop    Fillet                       5.0   None                 0.0"},
        {"connection_list", "End plate                       1   EP          P\\2         P\\3                           ok\n"},
        {"load_list",
         "Roof              Snow load                        Line load                  3000            0            0      0.00      0.00 "
         "   -12.00\n"},
        {"surface_treatment_list",
         "SMOOTH              Concrete finish   SM        C30/37         P\\1                  2.0        2.40\n"},
    };
    for (const auto& [name, line] : cases) {
        const std::string report = Report(name);
        // Both sides are squeezed, so a column may change its width but not its content.
        EXPECT_NE(squeezed(report).find(squeezed(line)), report.npos) << report;
    }
}

TEST_F(ReportLists, LoadsAreListedWithTheirSizeWhereTheyAct) {
    db_load_s drift;
    drift.type = DB_AREA_LOAD;
    drift.loadGroup = model::store::Db().Ids(DB_LOADGROUP).back();
    // Three corners are given and the report adds the fourth, 0/4000/0. The load falls from 2.55
    // at x 0 to 1.15 at x 6000, a mean of 1.85 kN/m² over 24 m², which makes 44.40.
    drift.points = {{0, 0, 0}, {6000, 0, 0}, {6000, 4000, 0}};
    drift.magnitudes[0] = drift.magnitudes[3] = {0, 0, -2.55e-3};
    drift.magnitudes[1] = drift.magnitudes[2] = {0, 0, -1.15e-3};
    Insert(drift);
    // A copy of the drift that still carries its magnitudes. They must not count as a force here:
    // the group stays at 12.00 + 44.40 = 56.40.
    db_load_s sun = drift;
    sun.type = DB_TEMPERATURE_LOAD;
    sun.points = {{0, 0, 0}, {6000, 0, 0}};
    sun.temperatures = {25, 0, 10, 0};
    Insert(sun);
    const std::string report = squeezed(Report("load_list"));  // at 6 m (2.55 + 2 1.15) / 3 (2.55 + 1.15)
    for (const char* piece : {"Area load 2622 2000 0 0.00 0.00 -44.40\n 0/0/-2.55 0/0/-1.15 0/0/-1.15 0/0/-2.55 kN/m² at 0/0/0 6000/0/0 "
                              "6000/4000/0 0/4000/0 mm\n",
                              " 25 K, top to bottom 10 K at 0/0/0 6000/0/0 mm\n", "Roof Snow load All of the group 0.00 0.00 -56.40\n"})
        EXPECT_NE(report.find(piece), report.npos) << piece << report;
}

TEST_F(ReportLists, EqualGroupsOfBarsBecomeOneRow) {
    db_rebar_s more = *model::store::Db().Get<db_rebar_s>(bars);
    // With id and number cleared the copy goes in as a new group, which the numbering finds equal
    // to the first, so one row shows 8 + 8 = 16 bars.
    more.id = 0;
    more.number = {};
    Insert(more);
    db_splice_s coupler;
    coupler.first = bars;
    coupler.second = more.id;
    coupler.jointType = 3;
    Insert(coupler);
    Number();
    const std::string report = squeezed(Report("rebar_list"));
    EXPECT_NE(report.find("R\\1 16 10 "), report.npos) << report;
    EXPECT_NE(report.find("Couplers 8 10 "), report.npos) << report;
    EXPECT_NE(report.find("0.43 6.9 90 90\n"), report.npos) << report;
    // The total adds the unrounded weights; 6.9 and 36.9 as printed would make 43.8.
    EXPECT_NE(report.find(" 43.7\n"), report.npos) << "with the mesh of 36.9 kg\n" << report;
}

TEST_F(ReportLists, BarsOfATaperedGroupAreListedOneByOne) {
    db_rebar_s tapered = *model::store::Db().Get<db_rebar_s>(bars);
    tapered.id = 0;
    tapered.number = {};
    tapered.series = {"T", 1};
    tapered.form = 1;
    tapered.kind = 1;
    tapered.spacings = {3};
    // In this form the second polygon is the bar at the far end, with legs of 160, and not a line
    // to stand along. The three bars have legs of 260, 210 and 160, and the list shows each with 5
    // more.
    tapered.polygons[1] = {{{5900, 2900, 100}, {5900, 2900, -60}, {5900, 3100, -60}, {5900, 3100, 100}}};
    Insert(tapered);
    Number();
    const std::string report = squeezed(Report("rebar_list"));  // one leg of 260 and one of 160 at the ends, and their mean
    // The search starts at the row T\1, since the stirrups R\1 also read 265 210 265. If that row
    // is absent, the inner search gives npos, the outer one then finds nothing, and the check
    // fails as it should.
    for (const char* legs : {" 265 210 265 ", " 215 210 215 ", " 165 210 165 "})
        EXPECT_NE(report.find(legs, report.find("T\\1")), report.npos) << report;
}

TEST_F(ReportLists, ShapesFollowTheRulesAsTheyAreNow) {
    const std::string file = system / "shapes.xml";
    const auto save = [&](const std::string& code) {
        writeFile(file, R"(<RebarShapeRules version="1"><Shape code=")" + code + R"("><Match legs="3"/></Shape></RebarShapeRules>)");
    };
    save("WRONG");
    // The container is emptied so that this file alone names the shape. Its one rule fits bars of
    // three legs, which the stirrups have.
    ClearRebarShapeEvaluatorContainer();
    ASSERT_TRUE(AddRebarShapeEvaluator(file));
    EXPECT_NE(Report("rebar_list").find("WRONG"), std::string::npos);
    // The file is rewritten but not added again, so the report itself has to take up the change.
    save("RIGHT1");
    EXPECT_NE(Report("rebar_list").find("RIGHT1"), std::string::npos) << "without opening the model again";
}

TEST_F(ReportLists, TurnsOfASpiralAreNoLength) {
    db_rebar_s spiral = *model::store::Db().Get<db_rebar_s>(bars);
    spiral.id = 0;
    spiral.number = {};
    spiral.series = {"S", 1};
    spiral.kind = 5;
    spiral.form = 5;
    spiral.spacingType = 0;
    spiral.spacings = {100};
    spiral.bendingRadii = {};
    // Three points on a circle of radius 100, then its axis, 1200 long. A pitch of 100 gives 12
    // turns.
    spiral.polygons = {{{{0, 2900, 0}, {0, 3000, 100}, {0, 3100, 0}}}, {{{0, 3000, 0}, {1200, 3000, 0}}}};
    Insert(spiral);
    Number();
    optOptions_c::Get().SetBool("QZ_IMPERIAL", true);
    // 100 mm is 3.94 inches, shown to the nearest eighth as 3 7/8. The 12 is a count and has to
    // stay as it is; taken for 12 mm it would read 1/2 inch.
    const std::string row = " 3 7/8\" 12 ";  // how far it rises in each of them
    EXPECT_NE(squeezed(Report("rebar_list")).find(row), std::string::npos);
    ClearRebarShapeEvaluatorContainer();
    InitializeRebarShapeEvaluatorContainer();
    EXPECT_NE(squeezed(Report("rebar_list")).find(row), std::string::npos) << "shapes of the firm's own, and none for spirals among them";
    // Set back for tests that run later in the same process and expect millimetres. The checks
    // above are EXPECT, which don't end the test, so this line is reached even when one fails.
    optOptions_c::Get().SetBool("QZ_IMPERIAL", false);
}

TEST_F(ReportLists, BarsAreDrawnAsTheyAreBent) {
    model::PictureTexts_s texts{.widthOf = [](const std::string& text) { return 2.0 * double(text.size()); },
                                .lengthOf = [](double length) { return std::to_string(std::lround(length)); }};
    const model::Picture_s picture = model::BarPicture_c(bars).Draw({}, texts);
    std::string legs;
    for (const auto& text : picture.texts) legs += text.text + ' ';
    EXPECT_EQ(legs, "265 210 265 ");
    EXPECT_TRUE(model::BarPicture_c(bars, 9).IsEmpty()) << "there are eight";
    // Drawn in full, the mesh would have 26 wires one way and 14 the other. One to the millimetre
    // over 10 by 4 leaves 11 and 5, so the drawing has to thin them out.
    const model::Picture_s mesh = model::BarPicture_c(bars + 1).Draw({.scale = {0.002, 0.002, 0.002}}, texts);
    EXPECT_LE(mesh.strokes.size(), 5u + 11u) << "on 10 x 4 mm of paper, and not one dark area";
    EXPECT_GE(mesh.strokes.size(), 8u);

    ASSERT_TRUE(qzRunReportTemplate("bending_schedule.pdf", "./schedule.html", false)) << qzGetReportFailure();
    const std::string page = tools::LoadFile(qzResolveReportPath("./schedule.html")).value_or("");
    // The widths follow from the size on paper: 44 / 25.4 × 100 = 173 and 62 / 25.4 × 100 = 244.
    const std::pair<std::string, int> pictures[] = {{std::to_string(bars) + "_1.png", 173}, {std::to_string(bars + 1) + ".png", 244}};
    for (const auto& [file, width] : pictures) {  // the stirrups, the mesh
        EXPECT_NE(page.find("<img src=\"schedule_images/" + file), page.npos) << page;
        ras_image_s* image = ras_open(qzResolveReportPath("./schedule_images/" + file).c_str(), 0);
        ASSERT_TRUE(image);
        EXPECT_EQ(ras_getwidth(image), width) << "44 and 62 mm at 100 dots per inch";
        // Counts the pixels whose lowest byte is below 200. More than a hundred of them show that
        // the picture isn't blank.
        int dark = 0;
        for (int x = 0; x < ras_getwidth(image); ++x)
            for (int y = 0; y < ras_getheight(image); ++y) dark += (ras_getpixel(image, x, y) & 255) < 200;
        EXPECT_GT(dark, 100);
        ras_destroy(image);
    }

    std::string withoutTexts = tools::LoadFile(runFolder() + "/templates/bending_schedule.pdf.rpt").value_or("");
    const std::string size = "\"FontSize\": 2.2";
    // The loop ends because the replacement doesn't contain the text that is searched for. With a
    // font size of 0 the pictures must still be drawn without stopping the report.
    for (size_t at; (at = withoutTexts.find(size)) != withoutTexts.npos;) withoutTexts.replace(at, size.size(), "\"FontSize\": 0");
    ASSERT_TRUE(tools::SaveFile(qzResolveReportPath("./bare.pdf.rpt"), withoutTexts));
    EXPECT_TRUE(qzRunReportTemplate("bare.pdf", "./bare.html", false)) << qzGetReportFailure();
}

// By hand: the plate is welded along both edges of 300; at a pitch of 150 two stitches of 50 fit each. 1.8 m² take 20 tiles of 300 × 300
// with joints of 5. In a Flemish bond a tile of 240 and one of 115 take 375 × 81 together.
TEST_F(ReportLists, StitchesAndTilesAreCounted) {
    db_weld_s stitched;
    stitched.seams[0].type = 10;
    // The size of 7 sets this weld apart from the fixture's weld of 5, so that the rule SIZE1 == 7
    // picks it out. Its length is 2 edges × 2 stitches × 50 = 200.
    stitched.seams[0].size = 7;
    stitched.seams[0].length = 50;
    stitched.seams[0].pitch = 150;
    models().CreateWeld(stitched, steel, plate);
    db_surface_s tiles;
    tiles.part = concrete;
    tiles.kind = 1;
    tiles.treatment = 3;
    tiles.thickness = 20;
    tiles.face = "1";
    for (const char* pattern : {"Stack bond", "Flemish bond"}) {
        tiles.pattern = pattern;
        models().CreateSurface(tiles, concrete, {{0, 2850, 150}, {6000, 2850, 150}, {6000, 3150, 150}, {0, 3150, 150}});
    }
    Number();
    // A layer of 20 mm on 1.8 m² holds 36 litres. The tiles' volume follows from their share of
    // the area, 300² / 305², which gives 35 and leaves 1 for mortar; 20 whole tiles would already
    // be 36. The Flemish bond needs 1800000 / (375 × 81) = 59.3, so 60 of each tile. The stack
    // bond has no second tile, and the blank before its empty field is dropped.
    tools::SaveFile(qzResolveReportPath("./test.rpt"), R"({"template": 3.0, "rows": [
        {"content": "WELD", "rule": "SIZE1 == 7", "lines": ["{LENGTH:.0} {WELD_LENGTH1:.0}"]},
        {"content": "SURFACING", "rule": "SURFACING_TYPE_NUMBER == 3", "sort": ["TILE_1.NUMBER"],
         "lines": ["{TILE_1.NUMBER} {TILE_1.WIDTH:.0} {TILE_VOLUME / 1000000:.0} {MORTAR_VOLUME / 1000000:.0} {TILE_2.WIDTH:.0}"]}]})");
    EXPECT_EQ(Report("test"), "200 50\n20 300 35 1\n60 240 30 6 115\n");
}

TEST_F(ReportLists, ALockNutOfAnotherStandardHasARowOfItsOwn) {
    catalogs::Assembly_s locked;
    tools::CopyUtf8(locked.ass_din, "4014-8.8");
    // Fills the record from the assembly named in ass_din. It then goes in under the name locked
    // with another second nut, and the rest stays as it was found.
    ASSERT_EQ(catalogs::BoltCatalog_i::Get()->GetAssemblyByName(locked), 0);
    tools::CopyUtf8(locked.ass_din, "locked");
    tools::CopyUtf8(locked.nut2, "4034");
    ASSERT_TRUE(catalogs::BoltCatalog_i::Get()->InsertAssembly(locked));
    db_bolt_s bolts;
    bolts.size = 20;
    bolts.hole = 22;
    bolts.standard = "locked";
    // One spacing of 100 makes two bolts, each with one nut of either standard and three washers,
    // hence 2, 2 and 6.
    bolts.distX = "100";
    bolts.distY = "0";
    bolts.cutLength = 60;
    bolts.structure = 0x3e;
    bolts.shape = 1;  // with all washers and both nuts
    ASSERT_TRUE(models().CreateBolts(bolts, {steel, plate}, {100, 0, 0}, {200, 0, 0}));
    Number();
    tools::SaveFile(qzResolveReportPath("./test.rpt"), R"({"template": 3.0, "rows": [
        {"content": "NUT", "sort": ["TYPE"], "combine": true, "lines": ["{TYPE} {NUMBER}"]},
        {"content": "WASHER", "sort": ["TYPE"], "combine": true, "lines": ["{TYPE} {NUMBER}"]}]})");
    EXPECT_EQ(Report("test"), "4032 2\n4034 2\n7089 6\n");
    // The catalogue is reached through Get and not through the model, so the added assembly is
    // taken out again here.
    catalogs::BoltCatalog_i::Get()->DeleteRecord(catalogs::AssemblyTable, "locked");
}

TEST(GraphicFields, PicturesFillTheirField) {
    // The tighter direction decides: of 50 / 40 and 10 / 20 the smaller gives 0.5. In the last
    // case the text takes 2 at any scale, so the answer is (50 - 2) / 400 = 0.12. The plain ratio
    // 50 / 402 would come out too wide, which is why the size is asked for again at each new
    // scale.
    const struct {
        tplSize_s natural;  // at scale 1
        double text;        // that doesn't grow
        double expected, tolerance;
    } cases[] = {{{40, 20}, 0, 0.5, 0}, {{10, 4}, 0, 2.5, 0.3}, {{400, 1}, 2, 0.12, 0.01}};
    for (const auto& [natural, text, expected, tolerance] : cases) {
        int tries = 0;
        const double scale = tplFitPictureScale(1, {50, 10}, [&](double s) {
            ++tries;
            return tplSize_s{natural.width * s + text, natural.height * s + text};
        });
        EXPECT_NEAR(scale, expected, tolerance) << natural.width;
        EXPECT_LE(tries, 10);
    }
}

TEST_F(ReportLists, RowsStandUnderWhatTheyBelongTo) {
    Beam("IPE200", "S235JR", 5000);
    db_task_s erect, lift;
    erect.name = "Erect";
    erect.objects = {steel};
    lift.name = "Lift";
    // The parent goes in first, because the child needs its id; the same holds for Site and House.
    lift.parent = Insert(erect);
    Insert(lift);
    db_hierarchic_s site, house;
    site.name = "Site";
    house.name = "House";
    house.parent = Insert(site);
    house.objects = {steel};
    Insert(house);
    Number();
    // REBAR leaves the mesh to MESH, SUB_ID > 6 keeps bars 7 and 8 of eight, and STRAND, which has
    // no objects here, adds nothing. SIMILAR_PART includes the part itself, so both beams list 0
    // and 5000. COMMENT gives one row wherever it stands. Lift appears under Erect and again at
    // the top, as no rule keeps it out. The cast unit weighs 0.72 m³ × 2500 = 1800 kg.
    const std::pair<const char*, const char*> cases[] = {
        {R"({"content": "PART", "rule": "MATERIAL == \"C30/37\"", "lines": ["{PROFILE}"], "rows": [
             {"content": "REBAR", "lines": [" {NAME} {PART.PROFILE}"], "rows": [
               {"content": "SINGLE_REBAR", "rule": "SUB_ID > 6", "lines": ["  {SUB_ID} {LENGTH:.0} {REBAR.NUMBER}"]}]},
             {"content": "MESH", "lines": [" {CATALOG_NAME}"]}, {"content": "STRAND", "lines": [" strand"]},
             {"content": "SURFACING", "lines": [" {CODE}"]}]})",
         "400*300\n STIRRUP 400*300\n  7 699 8\n  8 699 8\n Q257\n SM\n"},
        {R"({"content": "PART", "rule": "PROFILE == \"IPE200\"", "sort": ["START_Y"], "lines": ["{START_Y:.0}"], "rows": [
             {"content": "WELD", "lines": [" {SECONDARY.PROFILE}"]}, {"content": "CONNECTION", "lines": [" {NAME}"]},
             {"content": "SIMILAR_PART", "sort": ["START_Y"], "lines": [" like {START_Y:.0}"]}, {"content": "COMMENT", "lines": [" -"]},
             {"content": "LOADGROUP", "lines": [" {NAME}"], "rows": [{"content": "LOAD", "lines": ["  {TYPENAME}"]}]},
             {"content": "HIERARCHIC_OBJECT", "lines": [" {LBS_HIERARCHY}"]}]})",
         "0\n PL10*200\n End plate\n like 0\n like 5000\n -\n Roof\n  Line load\n Site/House\n5000\n like 0\n like 5000\n -\n"},
        {R"({"content": "TASK", "sort": ["NAME"], "lines": ["{NAME}"], "rows": [
             {"content": "TASK", "lines": [" {NAME}"]}, {"content": "PART", "lines": [" {PROFILE}"]}]})",
         "Erect\n Lift\n IPE200\nLift\n"},
        {R"({"content": "CAST_UNIT", "lines": ["{WEIGHT:.0}"], "rows": [{"content": "REBAR", "lines": [" {NUMBER}"]},
             {"content": "SURFACING", "lines": [" {CODE}"]}]}, {"content": "COMMENT", "lines": ["end"]})",
         "1800\n 8\n SM\nend\n"},
    };
    for (const auto& [rows, expected] : cases) {
        tools::SaveFile(qzResolveReportPath("./test.rpt"), std::string(R"({"template": 3.0, "rows": [)") + rows + "]}");
        EXPECT_EQ(Report("test"), expected);
    }
}

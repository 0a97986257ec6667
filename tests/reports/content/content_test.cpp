/*
 * Runs the report code against a small model, built anew for each test of the fixture, and
 * compares what comes out with figures worked out by hand. Some tests ask for single attributes by
 * content type, object id and name; others write a template of nested rows to a file, run it and
 * compare the text of the result. Tests that ask for totals of equal parts run the numbering
 * first.
 */
#include <gtest/gtest.h>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "reports/content/object_attributes.h"
#include "reports/content/objects/tpl_object.h"
#include "reports/content/output_objects.h"
#include "reports/content/report_run.h"
#include "reports/content/template_files.h"
#include "reports/content/value_format.h"
#include "support/system.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

// Two equal beams IPE200 of 6 m, 22.36 kg/m, that lie on their side. The first has a plate 10 × 200 × 300 on its web, in its assembly, with
// four bolts; the second has two such bolts and two holes. A concrete beam stands beside them.
class ReportContent : public testing::Test {
protected:
    // The beams come first, because assembly, bolts and holes refer to them by id. The plate's
    // axis lies 7.8 above that of the beam, which is half the web of 5.6 and half the plate of 10,
    // so that the two touch.
    ReportContent() {
        system.NewModel();
        first = Beam("IPE200", "S235JR", 0);
        second = Beam("IPE200", "S235JR", 1000);
        concrete = Beam("400*300", "C30/37", 3000);
        plate = Beam("PL10*200", "S235JR", 0, 300, 3007.8);
        assembly = models().GetAssemblyService()->MakeAssembly({first, plate});
        bolts = Bolts({first, plate}, 0, 4, 0x16);
        Bolts({second}, 1000, 2, 0x16);
        holes = Bolts({second}, 1000, 2, 1);
        models().CommitChanges();
    }

    static int Beam(const char* profile, const char* material, double y, double length = 6000, double z = 3000) {
        db_part_s part;
        part.name = "BEAM";
        part.profile = profile;
        part.material = material;
        part.partNumber.prefix = "P";
        part.assemblyNumber.prefix = "A";
        return models().CreateBeam(part, {0, y, z}, {length, y, z});
    }
    static int Bolts(const Ids_t& parts, double y, int count, int structure) {
        db_bolt_s group;
        group.standard = "4014-8.8";
        group.size = 20;
        group.hole = 22;
        group.cutLength = 100;
        group.structure = structure;
        // Positions step by 60, so four bolts reach from 0 to 180. Bare holes, structure 1, go to
        // +30 and bolts to -30, so that the holes in the second beam don't fall on its bolts.
        for (int i = 0; i < count; ++i) group.positions.push_back({i * 60.0, structure == 1 ? 30.0 : -30.0, 0});
        return models().CreateBolts(group, parts, {50, y, 3000}, {250, y, 3000});
    }
    static void Number() {
        numbering::Settings_s settings;
        // With holes left out of the comparison the two beams get one number, although four bolts
        // pass through the first, and two bolts and two holes through the second. The MODEL_TOTAL
        // of 2 rests on this.
        settings.holes = 0;
        settings.full = true;
        EXPECT_TRUE(models().CreateNumberer()->Run(settings, {}, models().GetNumberingDatabase()->Lock(), nullptr));
    }
    // A failed run is reported with its reason and the test goes on; the text is empty if the file
    // can't be read. Null objects means the whole model. Runs share one output file, so each
    // overwrites the last.
    static std::string Report(const std::string& name, const std::vector<int>* objects = nullptr) {
        EXPECT_TRUE(qzRunReportTemplate(name, "./test.qzr", false, objects)) << qzGetReportFailure();
        return tools::LoadFile(qzResolveReportPath("./test.qzr")).value_or("");
    }
    static std::string Rows(const std::string& rows, const std::vector<int>* objects = nullptr) {
        tools::SaveFile(qzResolveReportPath("./test.rpt"), R"({"template": 3.0, "rows": [)" + rows + "]}");
        return Report("test", objects);
    }

    System system;
    int first, second, concrete, plate, assembly, bolts, holes;
};

}  // namespace

TEST_F(ReportContent, ValuesAreThoseOfAHandCalculation) {
    Number();
    models().SetAttribute(first, "comment", std::string("primed"));
    models().SetAttribute(models().GetModelObject(), "site", std::string("harbour"));
    const int unit = models().GetAssemblyOf(concrete);
    // An expected {} means no answer, as for weight in small letters or a bolt group asked as a
    // PART. By hand: 6 m of 22.36 kg/m are 134.16 kg, and 138.87 with the plate of 4.71. The beam
    // lies on its side, so its flange of 100 reaches 50 above and below 3000, and seen from above
    // it covers 6000 × 200. The plate has 2 × 300 × 200 + 2 × 10 × 500 = 130000 mm² of surface.
    // The bolts hold 10 + 5.6 = 15.6 of material.
    const std::tuple<const char*, int, const char*, tplAnswer_t> cases[] = {
        {"PART", first, "WEIGHT", 134.16},
        {"PART", first, "LENGTH", 6000.0},
        {"PART", first, "WEB_THICKNESS", 5.6},
        {"PART", first, "FLANGE_THICKNESS_U", 8.5},
        {"PART", first, "FLANGE_WIDTH_B", 100.0},
        {"PART", first, "TOP_LEVEL", "+3.050"},
        {"PART", first, "BOTTOM_LEVEL_UNFORMATTED", 2950.0},
        {"PART", first, "AREA_PROJECTION_GXY_GROSS", 1200000.0},
        {"PART", first, "MODEL_TOTAL", 2},
        {"PART", first, "MAIN_PART", 1},
        {"PART", first, "HAS_HOLES", 1},
        {"PART", first, "USERDEFINED.X.comment", "primed"},
        {"PART", first, "ASSEMBLY_PREFIX", "A"},
        {"PART", first, "NUMBER_IN_PHASE(GetValue(\"PHASE\"))", 1},
        {"PART", first, "NUMBER_IN_PHASE(2)", 0},
        {"PART", first, "NUMBER_IN_PHASE(x)", {}},
        {"PART", first, "CAST_UNIT.WEIGHT", {}},
        {"PART", first, "CONNECTION.NAME", {}},
        {"PART", first, "weight", {}},
        {"PART", first, "TranslatedText(\"albl_Yes\")", "Yes"},
        {"PART", first, "TranslatedText(", {}},
        {"PART", plate, "WEIGHT", 4.71},
        {"PART", plate, "AREA_PER_TONS", 130000 / 4.71 * 1000},
        {"PART", plate, "MAIN_PART", 0},
        {"PART", plate, "SUPPLEMENT_PART_WEIGHT", 129.45},
        {"PART", plate, "ASSEMBLY.MAINPART.PROFILE", "IPE200"},
        {"PART", bolts, "WEIGHT", {}},
        {"ASSEMBLY", assembly, "WEIGHT", 138.87},
        {"ASSEMBLY", assembly, "PLWEIGHT", 4.71},
        {"ASSEMBLY", assembly, "ASSEMBLY_BOTTOM_LEVEL_GLOBAL", "+2.950"},
        {"ASSEMBLY", assembly, "ASSEMBLY.NAME", {}},
        {"CAST_UNIT", unit, "CAST_UNIT_VOLUME", 0.72e9},
        {"CAST_UNIT", unit, "AREA_FORM_SIDE", 2 * 300 * 6400.0},
        {"CAST_UNIT", unit, "CONTENTTYPE", "CAST_UNIT"},
        {"BOLT", bolts, "NUMBER", 4},
        {"BOLT", bolts, "SECONDARY_1.PROFILE", "PL10*200"},
        {"BOLT", bolts, "ASSEMBLY.ID", assembly},
        {"BOLT", bolts, "WASHER.NUMBER", 8},
        {"BOLT", bolts, "NUT.THICKNESS1", 18.0},
        {"BOLT", bolts, "NUT.TYPE", "4032"},
        {"BOLT", bolts, "MATERIAL_LENGTH", 15.6},
        {"BOLT", bolts, "BOLT_FULL_NAME", "M20*80 8.8"},  // the shortest of that standard
        {"NUT", bolts, "BOLT.DIAMETER", 20.0},
        {"HOLE", bolts, "DIAMETER", 22.0},
        {"HOLE", bolts, "SCREW_HOLE_TOLERANCE", 2.0},
        {"HEADER", first, "PROJECT.MODEL", "hall"},
        {"PART", first, "PROJECT.site", "harbour"},
        {"PROJECT", first, "ID", {}},
    };
    for (const auto& [type, id, name, expected] : cases) {
        const tplAnswer_t value = tplAskContent(type, id, name);
        // Reals may differ by one part in ten thousand, provided both sides hold a double.
        // Otherwise type and value must both be equal, so an integer 2 doesn't pass for 2.0, and a
        // missing answer matches {} alone.
        if (const double* real = value && expected && value->index() == 1 ? std::get_if<double>(&*expected) : nullptr)
            EXPECT_NEAR(std::get<double>(*value), *real, *real * 1e-4) << type << ' ' << name;
        else
            EXPECT_EQ(value, expected) << type << ' ' << name;
    }

    db_bolt_s usual = *model::store::Db(1).Get<db_bolt_s>(bolts);
    usual.standard = "7990";
    usual.structure = 0x28;  // its assembly names washer 2 and nut 1 only
    ASSERT_TRUE(model::store::Db(1).Update(usual));
    EXPECT_EQ(tplAskContent("WASHER", bolts, "TYPE"), tplAnswer_t("7989"));
    EXPECT_EQ(tplAskContent("NUT", bolts, "TYPE"), tplAnswer_t("4034"));
    usual.extraLength = 500;
    ASSERT_TRUE(model::store::Db(1).Update(usual));
    const tplAnswer_t tooLong = tplAskContent("BOLT", bolts, "BOLT_FULL_NAME");
    EXPECT_TRUE(tooLong && std::get<std::string>(*tooLong).ends_with('?')) << "nobody makes them";

    db_part_s skew;
    skew.profile = "IPE200";
    skew.material = "S235JR";
    skew.place.d1 = {-100, 0, 0};
    skew.place.d2 = {0, 300, 400};
    // The axis runs 3000 by 4000, so it is 5000 long. The offset of -100 at the start makes that
    // 5100, and the end is shifted sideways by 300 and 400, together 500. The length is the
    // hypotenuse of the two.
    const int moved = models().CreateBeam(skew, {0, 9000, 0}, {3000, 9000, 4000});
    EXPECT_NEAR(tplTypedValueToDouble(*tplAskContent("PART", moved, "LENGTH")), std::hypot(5100, 500), 0.01);
    EXPECT_NEAR(tplTypedValueToDouble(*tplAskContent("PART", moved, "LENGTH_NET")), std::hypot(5100, 500), 0.01) << "by its solid";

    Beam("IPE200", "S235JR", 2000);
    Number();
    EXPECT_EQ(tplAskContent("PART", first, "MODEL_TOTAL"), tplAnswer_t(3)) << "after a change";
}

TEST_F(ReportContent, AttributesWithoutATemplate) {
    models().SetAttribute(holes, "checked", 7);
    const std::string names[] = {"DIAMETER", "nothing", "CONTENTTYPE", "checked"};
    std::vector<std::string> texts;
    int integers[4] = {}, found[4], types[4] = {};
    double reals[4] = {};
    // Types come in the order of the names: 2 for a real, 0 for an unknown name, 3 for a text, 1
    // for an integer. Reals and integers stand at the index of their name, DIAMETER at 0 and
    // checked at 3, whereas HOLE is the first text although its name is the third.
    EXPECT_TRUE(tplGetObjectAttributes(names, holes, 3, texts, integers, reals, found, types));
    EXPECT_EQ(std::vector(types, types + 4), (std::vector{2, 0, 3, 1}));
    EXPECT_EQ(std::tuple(reals[0], texts.at(0), integers[3]), std::tuple(22.0, "HOLE", 7));
    texts.clear();
    // With 2 instead of 3 there is a text for each of the four names, and those without one read
    // Error. The types may be null.
    tplGetObjectAttributes(names, holes, 2, texts, integers, reals, found, nullptr);
    EXPECT_EQ(texts, (std::vector<std::string>{"Error", "Error", "HOLE", "Error"}));
}

// One bolt group passes through both parts, but its slot belongs to the plate, so the beam reports
// 0 and the plate 12. The combined holes make a single row under each part.
TEST_F(ReportContent, SlotsStandBelowThePartsThatHaveThem) {
    db_bolt_s slotted = *model::store::Db(1).Get<db_bolt_s>(bolts);
    slotted.slots = 2;  // the second part
    slotted.slotX = 12;
    ASSERT_TRUE(model::store::Db(1).Update(slotted));
    const std::vector<int> parts{slotted.parts.at(0), slotted.parts.at(1)};
    EXPECT_EQ(Rows(R"({"content": "PART", "sort": ["-WEIGHT"], "lines": ["{PROFILE}"], "rows": [
                         {"content": "HOLE", "combine": true, "lines": [" {LONG_HOLE_X}"]}]})",
                   &parts),
              "IPE200\n 0\nPL10*200\n 12\n");
}

// The heavier assembly comes first. Its bolts join both parts but are listed under the first of
// them, whereas the holes appear under each. The second beam shows H4 for its two bolts and two
// bare holes. A field of unknown name prints nothing.
TEST_F(ReportContent, RowsStandUnderTheirParents) {
    EXPECT_EQ(Rows(R"({"content": "ASSEMBLY", "sort": ["-WEIGHT"], "lines": ["A {sum(BOLT.NUMBER)}"], "rows": [
                         {"content": "PART", "lines": [" {PROFILE}{UNKNOWN}"], "rows": [
                           {"content": "BOLT", "lines": ["  B{NUMBER}"], "rows": [{"content": "WASHER", "lines": ["   W{NUMBER}"]}]},
                           {"content": "HOLE", "combine": true, "lines": ["  H{NUMBER}"]}]}]},
                      {"content": "CAST_UNIT", "lines": ["C {count(BOLT)}"], "rows": [{"content": "PART", "lines": [" {PROFILE}"]}]})"),
              "A 4\n IPE200\n  B4\n   W8\n  H4\n PL10*200\n  H4\nA 2\n IPE200\n  B2\n   W4\n  H4\nC 0\n 400*300\n");

    // Two parts of one assembly give that assembly once, and 999999, which is no object, is passed
    // over. The concrete beam gets no row as an ASSEMBLY. The summary is 134.16 + 4.71 = 138.87,
    // rounded to 138.9.
    const std::vector<int> some{plate, first, concrete, 999999};
    EXPECT_EQ(Rows(R"({"content": "ASSEMBLY", "lines": ["{NUMBER}"], "rows": [{"content": "BOLT", "lines": ["B{NUMBER}"]},
                         {"content": "ASSEMBLY_SUMMARY", "lines": ["{WEIGHT:.1}"]}]}, {"content": "XPART", "lines": ["x"]})",
                   &some),
              "1\nB4\n138.9\n");

    // The new assembly holds both others and weighs 138.87 + 134.16 = 273.03. The rule keeps the
    // outer rows to the top level.
    models().GetAssemblyService()->MakeAssembly({assembly, models().GetAssemblyOf(second)});
    EXPECT_EQ(Rows(R"({"content": "ASSEMBLY", "rule": "HIERARCHY_LEVEL == 0", "lines": ["{WEIGHT:.1}"],
                       "rows": [{"content": "ASSEMBLY", "sort": ["WEIGHT"], "lines": [" {WEIGHT:.1}"]}]})"),
              "273.0\n 134.2\n 138.9\n");
    // Adding the inner assemblies to the total again would double it to 546.1.
    EXPECT_NE(Report("assembly_list").find("273.0\nSub-assemblies count once"), std::string::npos) << Report("assembly_list");
}

TEST_F(ReportContent, MaterialIsListedWithTheWeightOfEachShape) {  // a rectangle of 300 × 200 and half of it
    std::vector<int> plates;
    for (const double y : {9000.0, 12000.0}) {
        db_part_s part;
        part.profile = "PL10";
        part.material = "S235JR";
        std::vector<Vector_c> corners{{0, y, 0}, {300, y, 0}, {300, y + 200, 0}};
        if (y < 10000) corners.push_back({0, y + 200, 0});
        plates.push_back(models().CreatePlate(part, corners));
    }
    // Passing the plates keeps the fixture's beams out of the total. Both have one profile and
    // material and so share a row: 4.71 + 2.355 = 7.065, shown as 7.1. Two full rectangles would
    // give 9.4.
    const std::string list = Report("material_list", &plates);
    EXPECT_NE(list.find("PL10*200                   S235JR           2"), list.npos) << list;
    EXPECT_NE(list.find("        7.1\n---"), list.npos) << "4.71 + 2.36 kg\n" << list;
    EXPECT_TRUE(list.ends_with("        7.1\n")) << list;
}

TEST_F(ReportContent, BoltListCountsEachBoltOnce) {
    const std::string list = Report("bolt_list");
    // Four bolts and two make 6, each with a nut and two washers. The group of four passes through
    // two parts, so counting by part would give 10. The bare holes add nothing.
    for (const auto& [item, count] : {std::pair("\nBolts", 6), {"\nNuts", 6}, {"\nWashers", 12}, {"\nStuds", 0}})
        EXPECT_EQ(std::stoi(list.substr(list.find(item) + strlen(item))), count) << list;
}

TEST_F(ReportContent, ASelectedPartBringsItsEqualsToTheNumberingCheck) {
    EXPECT_FALSE(qzNumberingIsUpToDate(false));
    Number();
    selt_select_object(SELT_ADD, first, 0, sel_get_object_select_type(first));
    EXPECT_EQ(CollectOutputObjects(true), (std::vector{first, second}));
    EXPECT_TRUE(qzNumberingIsUpToDate(true));
    // The first beam alone is selected, but a change to its equal is enough to put the numbering
    // out of date.
    db_part_s changed = *model::store::Db().Get<db_part_s>(second);
    changed.material = "S355JR";
    model::store::Db().Update(changed);
    EXPECT_FALSE(qzNumberingIsUpToDate(true));
}

TEST_F(ReportContent, LockedObjectsAreListedAfterTheOperation) {
    models().ReportModifiedLocked(plate);
    Beam("IPE200", "S235JR", 2000);
    system.Answer("locked", 1);
    models().CommitChanges();
    EXPECT_NE(fenestra::drive::Dump("qz_report").find(models().GetGuidText(plate)), std::string::npos);
}

TEST_F(ReportContent, TheFirstTemplateFolderCounts) {
    optOptions_c& options = optOptions_c::Get();
    tool_mkdir(system / "firm");
    for (const char* name : {"firm/part_list.rpt", "firm/old_list.rpt"}) tools::SaveFile(system / name, R"({"template": 3.0})");
    // The folder that doesn't exist and the empty entry between the semicolons are passed over, so
    // firm is the first that counts. With the option emptied below, old_list is no longer found.
    options.SetString("QZ_TEMPLATE_DIRECTORY", system / "missing" + ";;" + system / "firm");
    std::string path;
    double version = 0;
    EXPECT_TRUE(TemplateHasVersion3("part_list", tplReportTemplate, path, version));
    EXPECT_EQ(path, system / "firm/part_list.rpt");
    EXPECT_EQ(std::ranges::count(ListReportTemplates(), "part_list"), 1);
    EXPECT_EQ(std::ranges::count(ListReportTemplates(), "old_list"), 1);
    options.SetString("QZ_TEMPLATE_DIRECTORY", "");
    EXPECT_TRUE(TemplateFileMissing("old_list", tplReportTemplate));

    std::vector<std::string> marks, dates;
    ASSERT_GT(ListMarkTemplates(marks, dates), 0);
    EXPECT_TRUE(LocateMarkTemplateFile(toolStripExtension(marks[0]), path));
}

TEST(ValueFormat, UnitsAndDates) {
    System system;
    struct Case_s {
        double value;
        int decimals;
        const char *quantity, *unit, *expected;
    };
    // Halves round up, 11972.5 to 11973, and a tiny negative loses its sign. For cm/m the unit
    // depends on the rounded value: 999.96 mm is 99.996 cm, which would print as 100.0, so it
    // becomes 1.0 m, while 999.4 stays at 99.9 cm. 374.65 mm is 14.75 inches. Of kg|lbf the first
    // counts. 951868800 seconds from 1970 are midnight on 1 March 2000.
    for (const Case_s& c : std::initializer_list<Case_s>{{12.4, 0, "", "", "12"},
                                                         {11972.5, 0, "Length", "", "11973"},
                                                         {-0.01, 1, "Length", "", "0.0"},
                                                         {999.96, 1, "Length", "cm/m", "1.0"},
                                                         {999.4, 1, "Length", "cm/m", "99.9"},
                                                         {374.65, 0, "Length", "ft-frac", "1'-2 3/4\""},
                                                         {374.65, 0, "Length", "inch-frac", "14 3/4\""},
                                                         {0, 0, "DistanceList", "mm", "100 2*200 300"},
                                                         {1e6, 2, "Area", "sq.ft", "10.76"},
                                                         {100, 1, "Weight", "lbf", "220.5"},
                                                         {100, 1, "Weight", "", "100.0"},
                                                         {2.5, 1, "Stress", "N/mm2", "2.5"},
                                                         {3e4, 1, "Moment", "kNm", "30.0"},
                                                         {100, 1, "Weight", "kg|lbf", "100.0"},
                                                         {100, 1, "Weight", "stone", "none"},
                                                         {20, 0, "Temperature", "Fahrenheit", "68"},
                                                         {20, 0, "Temperature", "", "none"},
                                                         {42.7, 4, "LeadingZeroes", "", "0042"},
                                                         {0.5, 0, "Date", "", ""},
                                                         {951868800, 0, "Date&&Time", "mm/dd/yyyy", "03/01/2000 12:00:00am"},
                                                         {951868800 + 13 * 3600, 0, "Date&&Time", "dd.mm.yy", "01.03.00 13:00:00"},
                                                         {1, 0, "Colour", "", "none"}}) {
        // The rows that expect none rely on this start value: Format has to leave the text alone
        // when it doesn't know the quantity or unit.
        std::string text = "none";
        // DistanceList reads the text in the last member, not the value, and gathers equal
        // neighbours as 2*200.
        tplValueFormatter_s{c.decimals, 16, c.value, "100 200 200 300"}.Format(c.quantity, c.unit, text);
        EXPECT_EQ(text, c.expected) << c.quantity << ' ' << c.unit;
    }
}

/*
 * Checks the exchange of structural models as STEP text, by round trips and by hand-written files.
 * A round trip builds beams in a fresh model, exports them to a string, imports that string into
 * another fresh model and compares what both hold. The hand-written files cover notations of other
 * writers, and damaged copies of an export must be refused, which is read from the log. Import and
 * export work on the current model, so NewModel has to come between writing and reading back, or
 * the old beams would be counted too.
 */
#include <regex>

#include "exchange/exchange_run.h"

namespace {

constexpr int exporting = 1000004, importing = 1000005;

// Looks for the id of each NODE as the first or the last entry of a list: behind ".BEAM.,(" or
// between a comma and "),". The signs on both sides belong to the search, so that #1 is not found
// within #12.
std::vector<std::string> looseNodes(const std::string& file) {  // that no element ends at
    std::vector<std::string> loose;
    const std::regex node("(#[0-9]+)=NODE");
    for (std::sregex_iterator one(file.begin(), file.end(), node), end; one != end; ++one)
        if (const std::string id = (*one)[1]; file.find(".BEAM.,(" + id + ',') == file.npos && file.find(',' + id + "),") == file.npos)
            loose.push_back(id);
    return loose;
}

}  // namespace

TEST(Dstv, EveryVersionBringsEveryBeamBack) {
    System system;
    for (const std::string version : {"0", "1", "2", "3", "4"})
        for (const std::string isLocated : {"0", "1"}) {
            const std::string what = version + isLocated;
            system.NewModel("from" + what);
            makeBeams();
            Arc_s unused;
            // The list is sorted, so it can be compared with that of another model whatever ids
            // the import gives out.
            const std::vector<std::string> before = shapes(unused);
            ASSERT_EQ(before.size(), 4u);
            const std::string file =
                exportAll(exporting, "filename", {{"type", "0"}, {"version", version}, {"element_reference", isLocated}});
            // Versions are compared as strings, which works as long as each is a single digit.
            EXPECT_TRUE(version < "2" || looseNodes(file).empty()) << what << file.substr(0, 6000);
            for (const bool fromMembers : {false, true}) {
                if (fromMembers && version > "1" && isLocated == "0") continue;  // it has only elements
                // The name tells version, reference and way of import apart, as in "to41m", so
                // each pass reads into a model of its own.
                system.NewModel("to" + what + (fromMembers ? "m" : "e"));
                import(importing, "filename", file, {{"stype", "0"}, {"version", version}, {"import_other_elem", fromMembers ? "1" : "0"}, {
                                                         "import_static_elem",
                                                         fromMembers ? "0" : "1"
                                                     }});
                EXPECT_EQ(shapes(unused), before) << what << fromMembers << "\n" << file.substr(0, 6000);
            }
        }
}

TEST(Dstv, SplitsAndCombines) {
    System system;
    system.NewModel();
    db_part_s girder = part("IPE300"), post = part("IPE300");
    models().CreateBeam(girder, {0, 0, 0}, {6000, 0, 0});
    for (const double x : {2000.0, 4000.0}) models().CreateBeam(post, {x, 0, 0}, {x, 0, -3000});
    db_part_s lying = part("IPE300");  // goes on behind the girder, but on its side
    lying.place.rotation = 1;
    models().CreateBeam(lying, {6000, 0, 0}, {9000, 0, 0});
    const std::string file =
        exportAll(exporting, "filename", {{"type", "0"}, {"version", "4"}, {"element_reference", "1"}, {"split_members", "1"}});
    const auto count = [&](const char* combines) {
        system.NewModel(std::string("combined") + combines);
        import(importing, "filename", file, {{"stype", "0"}, {"version", "4"}, {"import_other_elem", "1"}, {
                                                 "combine_members",
                                                 combines
                                             }});
        return productmodel::Structural().ObjectIds(DB_PART).size();
    };
    // The posts meet the girder at x = 2000 and 4000 and split it in three; with 2 posts and the
    // lying beam that makes 6.
    EXPECT_EQ(count("0"), 6u) << "the girder in three pieces";
    // The three pieces become one again: 1 + 2 + 1. The lying beam has the same profile and axis,
    // but its rotation of 1 keeps it apart.
    EXPECT_EQ(count("1"), 4u);
}

TEST(Dstv, ReadsWhatOthersWrite) {
    System system;
    system.NewModel();
    import(importing, "filename", R"(ISO-10303-21;
HEADER; FILE_SCHEMA(('DATA_SECTION_SCHEMA_3_99')); ENDSEC;
DATA; /* a bar of its own sizes, and one that hangs 200 below its nodes and stands upright without a word about it */
#1=VERTEX($,0.,0.,0.,$); #2=VERTEX($,5000.,0.,0.,$); #3=VERTEX($,0.,0.,1000.,$);
#4=NODE('a',1,'t',$,#1);
#5=NODE('b',2,'t',$,#2);
#6=MATERIAL(1,'S355JR',$,$,$,$,$,$,$,$);
#7=CROSS_SECTION(1,.B.,$,'FL 100x10',100.,10.,$,$);
#8=CROSS_SECTION(2,.I.,$,'HEA240',$,$,$,$);
#9=CROSS_SECTION(3,.SO.,((0.,0.),(1.,1.)),'freehand',$);
#10=ELEMENT('c',1,'t',.TRUSS.,(#4,#5),#3,$,$,#7,#7,#6);
#11=ELEMENT('d',2,'t',.BEAM.,
  (#4,#5),$,$,$,#8,#8,#6);
#12=ELEMENT_ECCENTRICITY(1,.WCS.,#11,#4,0.,0.,-200.); #13=ELEMENT_ECCENTRICITY(2,.WCS.,#11,#5,0.,0.,-200.);
ENDSEC;
END-ISO-10303-21;
)",
           {{"stype", "0"}, {"version", "4"}, {"import_static_elem", "1"}, {"import_other_elem", "0"}, {
                "origin_y",
                "70"
            }});
    Arc_s unused;
    // origin_y moves both by 70: the flat is 10 thick, so its y runs from 65 to 75, and the HEA240
    // is 240 wide, from -50 to 190. The eccentricity of -200 puts the HEA240, 230 high, between
    // -315 and -85.
    const std::vector<std::string> expected{"FL10*100 (0.0 65.0 -50.0) (5000.0 75.0 50.0) (0.0 0.0 100.0)",
                                            "HEA240 (0.0 -50.0 -315.0) (5000.0 190.0 -85.0) (0.0 0.0 100.0)"};
    std::vector<std::string> made = shapes(unused);
    // Cuts out the volume, which stands between the profile and the first bracket, so that sizes
    // and position alone are compared.
    for (std::string& shape : made) shape.erase(shape.find(' '), shape.find(" (") - shape.find(' '));
    EXPECT_EQ(made, expected);
}

TEST(Dstv, AMemberMayEndBeforeItsNode) {
    System system;
    system.NewModel();
    import(importing, "filename",
           "ISO-10303-21; HEADER; ENDSEC; DATA;\n#1=VERTEX($,0.,0.,0.,$); #2=VERTEX($,5000.,0.,0.,$); #3=VERTEX($,0.,0.,1000.,$);\n"
           "#6=MATERIAL(1,'S235JR'); #7=CROSS_SECTION(1,.I.,$,'HEA240',$,$,$,$);\n"
           "#8=MEMBER(1,#7,#6,$,'1','b',LAENGEN_TYP(5000.),$,$,$);\n"
           "#9=MEMBER_LOCATION('l',1,'t',#8,$,$,$,#1,#2,#3,.M.,0.0,0.,-150.,0.,0.,$);\nENDSEC; END-ISO-10303-21;\n",
           {{"stype", "0"},
            {"version", "4"},
            { "import_other_elem",
              "1" }});
    geometry::Extrema_c box;
    models().GetExtrema(productmodel::Structural().ObjectIds(DB_PART).at(0), 0, box);
    // The nodes are 5000 apart, and the -150 in the location draws the far end back to 4850,
    // although the MEMBER itself gives a length of 5000.
    EXPECT_NEAR(box.max.x, 4850, 0.01);
}

TEST(Dstv, WritesNamesInTheSignsOfStepFiles) {
    System system;
    system.NewModel("from");
    db_part_s beam = part("HEA200");
    beam.name = "TRÄGER";
    models().CreateBeam(beam, {0, 0, 0}, {3000, 0, 0});
    const std::string file = exportAll(exporting, "filename", {{"type", "0"}, {"version", "4"}, {"element_reference", "1"}});
    EXPECT_NE(file.find(R"('TR\X2\00C4\X0\GER')"), file.npos) << file;
    system.NewModel("to");
    import(importing, "filename", file, {{"stype", "0"}, {"version", "4"}, { "import_other_elem", "1" }});
    db_part_s back;
    // One beam was exported, so the last record read is that beam; if nothing came in, back keeps
    // its initial name and the comparison fails.
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) models().ReadObjectRecord(id, DB_PART, back);
    EXPECT_EQ(back.name, "TRÄGER");
}

TEST(Dstv, SurvivesBrokenFiles) {
    System system;
    system.NewModel();
    makeBeams();
    const std::string whole = exportAll(exporting, "filename", {{"type", "0"}, {"version", "4"}, {"element_reference", "0"}});
    std::string log;
    // Empties the log before the import, so that a success reported for an earlier file cannot
    // count for this one. What the import logs stays in log for checks after the call.
    const auto expectRefused = [&](const std::string& text, const std::string& what) {
        system.TakeLog();
        import(importing, "filename", text, {{"stype", "0"}, {"version", "4"}, { "import_static_elem", "1" }});
        log = system.TakeLog();
        EXPECT_EQ(log.find("Database created OK"), std::string::npos) << what;
    };
    // Cuts at 0, 5, 10 and so on up to 95 percent: the first text is empty and none is whole.
    for (size_t i = 0; i < 20; ++i) expectRefused(whole.substr(0, whole.size() * i / 20), "cut off " + std::to_string(i));
    std::string nameless = whole;
    const size_t material = nameless.find("'S235JR'");
    // 8 is the length of 'S235JR' with its quotes. replace changes nameless itself and returns it,
    // so the import gets the text with the empty name.
    expectRefused(nameless.replace(material, 8, "''"), "a material without a name");
    EXPECT_NE(log.find(", a MATERIAL, cannot be read"), std::string::npos) << log;
    // nan and -1e99999 give no finite double, 1e300 does but is far beyond any building, and the
    // twenty digits exceed a 64-bit integer.
    for (const char* number : {"nan", "1e300", "-1e99999", "99999999999999999999"}) {
        std::string text = whole;
        // 12 is the length of the text searched for, so vertex is where the first coordinate
        // starts, which is then replaced up to the next comma. This relies on the exporter giving
        // number 9 to a VERTEX.
        const size_t vertex = text.find("#9=VERTEX($,") + 12;
        text.replace(vertex, text.find(',', vertex) - vertex, number);
        expectRefused(text, number);
    }
}

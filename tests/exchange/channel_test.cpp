// One channel, UPN200 (200 x 75, its centre of gravity 17.4 from the middle towards its web), as each format tells it: it runs along y at
// x 1000 and z 3000, and its height is turned to the right. So its web, right of an upright one, lies below. Boxes are computed by hand.

#include "exchange/exchange_run.h"

namespace {

// One file and the place where its channel must stand. y needs no field, as the channel runs from
// 2000 to 5000 in each case.
struct Case_s {
    const char* format;
    // Added to 1000000 it gives the number passed to import. It also decides the name under which
    // the text is handed over: "filename" for 5, "file" for 8.
    int macro;
    Parameters_t parameters;
    std::string text;
    double x, z;  // of the section's middle
};

// Shared beginning of both DSTV-PSS files: the line from #1 to #2, and #3 at x 2000, towards which
// the height points. It is left open, so each case adds its own records and the closing ENDSEC. It
// must stay above cases, whose initialisation reads it.
const std::string dstv =
    "ISO-10303-21; HEADER; ENDSEC; DATA;\n#1=VERTEX($,1000.,2000.,3000.,$); #2=VERTEX($,1000.,5000.,3000.,$); "
    "#3=VERTEX($,2000.,2000.,3000.,$);\n"
    "#4=NODE('a',1,'t',$,#1); #5=NODE('b',2,'t',$,#2); #6=MATERIAL(1,'S235JR'); #7=CROSS_SECTION(1,.U.,$,'UPN200',200.,75.,8.5,11.5);\n";

// Except for the column data, the files move the channel by 10 in x and by 20 up or down, each in
// its own units: in STAAD the joint 100 300 -200 in cm is 1000 2000 3000 here, and the offset 1 2
// 0 means 10 to the right and 20 up. A section centred on its line then has its middle at 1010 and
// 3020. Where the line runs along an edge, half a side is added or taken off: for SDNF 1010 + 100
// = 1110 and 3020 - 37.5 = 2982.5.
const Case_s cases[] = {
    {"SDNF, its lower left corner on the line",
     8,
     {{"type", "0"}},
     "Packet 00\na\nb\nc\nd\ne f\n0 g\nh\n0\nPacket 10\n\"meters\" 1\n1 1 1 1 \"b\" \"m\" 0\n\"UPN200\" \"S235JR\" 0 0 0\n"
     "1 0 0 1.01 2 3.02 1.01 5 3.02 0 0\n0 0\n0 0 0 0 0 0\n0 0 0 0 0 0 0 0 0 0 0 0\n",
     1010 + 100,
     3020 - 37.5},
    {"DSTV-PSS, an element beside its nodes",
     5,
     {{"stype", "0"}, {"version", "4"}, {"import_static_elem", "1"}, {"import_other_elem", "0"}},
     dstv + "#8=ELEMENT('c',1,'t',.BEAM.,(#4,#5),#3,$,$,#7,#7,#6);\n#9=ELEMENT_ECCENTRICITY(1,.WCS.,#8,#4,10.,0.,20.);\n"
            "#10=ELEMENT_ECCENTRICITY(2,.WCS.,#8,#5,10.,0.,20.);\nENDSEC; END-ISO-10303-21;\n",
     1010,
     3020},
    {"DSTV-PSS, a member on one side of its line",
     5,
     {{"stype", "0"}, {"version", "4"}, {"import_other_elem", "1"}},
     dstv + "#8=MEMBER(1,#7,#6,$,'1','b',LAENGEN_TYP(3000.),$,$,$);\n"
            "#9=MEMBER_LOCATION('l',1,'t',#8,$,$,$,#1,#2,#3,.NYPZ.,0.0,0.,0.,10.,20.,$);\nENDSEC; END-ISO-10303-21;\n",
     1010 + 100,
     2980 - 37.5},
    {"STAAD",
     5,
     {{"stype", "4"}, {"material", "S235JR"}},
     "Staad Space\nunit cm kn\njoint coordinates\n1 100 300 -200; 2 100 300 -500\nmember incidences\n1 1 2\nmember property european\n"
     "1 table st UPN200\nmember offsets\n1 start 1 2 0\n1 end 1 2 0\nconstants\nbeta 90 memb 1\nfinish\n",
     1010,
     3020},
    {"SACS",
     5,
     {{"stype", "1"}, {"strong_material", "S235JR"}},
     "OPTIONS      MN\nGRUP CHA UPN200\nJOINT 1       1.0    2.0    3.0\nJOINT 2       1.0    5.0    3.0\n"
     "MEMBER11   2    CHA                  90.0\nMEMBER OFFSETS                     1.0   0.0   2.0   1.0   0.0   2.0\n",
     1010,
     3020},
    {"XML",
     8,
     {{"type", "5"}},
     "<BramixModel><Structure><Name/><Part><Material>S235JR</Material><Location><Origin><Vector3D X='1000' Y='2000' Z='3000'/></Origin>"
     "<XAxis><Vector3D Y='1'/></XAxis><YAxis><Vector3D X='1'/></YAxis></Location><Beam Length='3000' SectionYReference='BOTTOM' "
     "SectionYOffset='10' SectionZReference='FRONT' SectionZOffset='-20'><SectionName>UPN200</SectionName></Beam></Part></Structure>"
     "</BramixModel>",
     1010 + 100,
     2980 - 37.5},
    {"HLI, to the left of its line",
     8,
     {{"type", "2"}},
     "'BEAM_PROFILE'\n1\n1\n'b'\n1\n1010 2000 3020\n1010 5000 3020\n'UPN200'\n90\n3\nS235JR\n{};\n",
     1010 + 100,
     3020},
    {"plain text",
     8,
     {{"type", "1"}},
     "1 UPN200 4\n0 0 0 0 0 0\nP\\1 b\nS235JR\n0\n1010,2000,3020\n1010,5000,3020\n2010,2000,3020\n",
     1010,
     3020},
    {"STAN3D, by its angle",
     5,
     {{"stype", "5"}, {"stan_3d_material", "S235JR"}},
     "NODE\n1,1.01,2,3.02,\n2,1.01,5,3.02,\nSECT\nC,x,3,5,0,0,0,0,,,,,,,,,,,\"UPN200\"\nMEMBER\n1,1,2,,,,,,,C,,0,90,\nSTOP\n",
     1010,
     3020},
    {"STAN3D, by a node in the plane of its height",
     5,
     {{"stype", "5"}, {"stan_3d_material", "S235JR"}},
     "NODE\n1,1.01,2,3.02,\n2,1.01,5,3.02,\n3,2,2,3.02,\nSECT\nC,x,3,5,0,0,0,0,,,,,,,,,,,\"UPN200\"\nMEMBER\n1,1,2,,,,,,,C,,2,3,\nSTOP\n",
     1010,
     3020},
    {"KNOTEN",
     5,
     {{"stype", "3"}},
     "KNOTEN;\nK1 1000 2000 3000\nK2 1000 5000 3000\nK3 1000 2000 9000\nELEMENTE;\n1 a S235JR b 1 2 3 1 -90 0 M x 10 20\n"
     "QUERSCHNITTE;\n1 UPN200 U200 x y\nENDE;\n",
     1010,
     3020},
    {"column data",
     8,
     {{"type", "3"}},
     "METERS IN USE\nCOLUMN DATA\n-\nBEAM DATA\n1 1 x HG-UPN200 x 270 y x 0 x E 1 N 2 U 3 x E 1 N 5 U 3\n-\nHBRA DATA\n-\nVBRA DATA\n-\n",
     1000 - 100 + 20.31,
     3000 + 37.5},
    {"INITIALIZE blocks",
     5,
     {{"stype", "2"}},
     "* Release 1\nSTART INITIALIZE\n  1  2    1 1\n\n\n\nM\nSTART JOINT\n       1.01        2.0       3.02\n       1.01        5.0       "
     "3.02\n"
     "START MEMBER\n  1  2 1 1 3       90.0\nSTART PROPERTY\n" +
         std::string(108, ' ') + "200 UPN\nSTART MATERIAL\n" + std::string(36, ' ') + "    355.0\n",
     1010,
     3020}};

}  // namespace

TEST(Exchange, AChannelStandsWhereItsFileSays) {
    System system;
    for (const Case_s& one : cases) {
        system.NewModel("m" + std::to_string(&one - cases));
        import(1000000 + one.macro, one.macro == 5 ? "filename" : "file", one.text, one.parameters);
        const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
        // parts[0] is read below, so the test stops unless there is exactly one part, and prints
        // the log to tell why.
        ASSERT_EQ(parts.size(), 1u) << one.format << system.TakeLog();
        geometry::Extrema_c box;
        models().GetExtrema(parts[0], 0, box);
        // The height lies along x, so half of 200 goes to each side there, and half of 75 in z.
        EXPECT_LT(geometry::Distance(box.min, {one.x - 100, 2000, one.z - 37.5}), 0.01)
            << one.format << " " << box.min.x << " " << box.min.z;
        EXPECT_LT(geometry::Distance(box.max, {one.x + 100, 5000, one.z + 37.5}), 0.01)
            << one.format << " " << box.max.x << " " << box.max.z;

        // A channel turned over has the same box, so the box cannot tell on which side the web is.
        // The centre of gravity can: the moment divided by the volume is its z, which must lie
        // 17.4 below the middle, towards the web.
        const solids::Mass_s mass = models().GetMass(parts[0]);
        EXPECT_NEAR(mass.moment.z / mass.volume - one.z, -17.4, 0.5) << one.format;
    }
}

TEST(Exchange, TheSameChannelInFilesForOthers) {
    System system;
    system.NewModel();
    db_part_s channel = part("UPN200");
    // These settings put the channel where the STAAD case above has it, with its height towards +x
    // and its middle at x 1010 and z 3020. As it runs along y, the plane offset of -10 means 10
    // more in x.
    channel.place.rotation = 1;
    channel.place.rotationOffset = 90;
    channel.place.planeOffset = -10;
    channel.place.depthOffset = 20;
    models().CreateBeam(channel, {1000, 2000, 3000}, {1000, 5000, 3000});
    models().CommitChanges();
    system.Run("acmd_partnumbers_all");
    // Formats that know offsets keep the line at 1000 and 3000 and add 10 and 20; the others write
    // 1010 and 3020. STAAD has y up, so 1000 2000 3000 becomes 1000 3000 -2000, and SCIA puts our
    // y first, which gives 2000 3020 1010. In PDMS the inner face of the web lies at -(37.5 - 8.5)
    // = -29; SCIA, looking from behind, has it at +29.
    const struct {
        const char* format;
        int macro;
        const char* type;
        std::vector<const char*> pieces;  // where it begins, which way its height points, how far it stands beside its line
    } cases[] = {
        {"DSTV-PSS",
         4,
         "0",
         {"VERTEX($,1000.000000,2000.000000,3000.000000,$)", ".BEAM.,(#14,#15),#18,", "#18=VERTEX($,2000.000000,2000.000000,3000.000000,$)",
          "#14,10.000000,0.000000,20.000000)"}},
        {"commands", 4, "1", {"X 1000.000000  Y 2000.000000  Z 3000.000000", "\n90.000000  ", "BEGIN 10.000000 0.000000 20.000000"}},
        {"STAAD", 4, "2", {"  1000.000000  3000.000000  -2000.000000\n", "BETA 90.000000 MEMB", "START 10.000000 20.000000 0.000000"}},
        {"PML", 7, "0", {"end1 = 1010.000000, 2000.000000, 3020.000000", "xsec_orient_vec = 1.000000, 0.000000, 0.000000"}},
        {"HLI", 7, "1", {"\n1010.000000 2000.000000 3020.000000\n1010.000000 5000.000000 3020.000000\n'UPN200'\n90.000000\n"}},
        {"plain text", 7, "3", {"\n1010.000000 2000.000000 3020.000000\n", "\n2010.000000 2000.000000 3020.000000\n"}},
        {"PDMS, the web at its -x, which is below",
         7,
         "5",
         {"AT X 1010.00 Y 2000.00 Z 3020.00", "ORI Y IS E WRT WORLD AND Z IS N WRT WORLD", "AT E-29.00 N75.56 ", "AT E37.50 N100.00 "}},
        {"XML",
         7,
         "7",
         {"<Vector3D X=\"1000.0000\" Y=\"2000.0000\" Z=\"3000.0000\"/>", "<Vector3D X=\"1.0000\" Y=\"0.0000\" Z=\"0.0000\"/>",
          "SectionYOffset=\"10.0000\" SectionZOffset=\"20.0000\""}},
        {"SCIA, whose x is our y, and which sees outlines from behind",
         7,
         "2",
         {"\ntr\n0.000000 1.000000 0.000000\n0.000000 0.000000 1.000000\n1.000000 0.000000 0.000000\n2000.000000 3020.000000 1010.000000\n",
          "   L 29.000000 75.563259\n"}},
    };
    for (const auto& [format, macro, type, pieces] : cases) {
        // Each format gets the same parameters apart from type, version included. As with the
        // imports, the macro decides whether the text goes by "filename" or "file".
        const std::string file = exportAll(1000000 + macro, macro == 4 ? "filename" : "file", {{"type", type}, {"version", "4"}});
        for (const char* piece : pieces) EXPECT_NE(file.find(piece), file.npos) << format << ": " << piece << "\n" << file;
    }
}

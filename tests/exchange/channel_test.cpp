// One channel, UPN200 (200 x 75, its centre of gravity 17.4 from the middle towards its web), as each format tells it: it runs along y at
// x 1000 and z 3000, and its height is turned to the right. So its web, right of an upright one, lies below. Boxes are computed by hand.

#include "base/options/opt_options.h"
#include "exchange/exchange_run.h"

namespace {

struct Case_s {
    const char* format;
    int macro;
    Parameters_t parameters;
    std::string text;
    double x, z;  // of the section's middle
};

const std::string dstv =
    "ISO-10303-21; HEADER; ENDSEC; DATA;\n#1=VERTEX($,1000.,2000.,3000.,$); #2=VERTEX($,1000.,5000.,3000.,$); "
    "#3=VERTEX($,2000.,2000.,3000.,$);\n"
    "#4=NODE('a',1,'t',$,#1); #5=NODE('b',2,'t',$,#2); #6=MATERIAL(1,'S235JR'); #7=CROSS_SECTION(1,.U.,$,'UPN200',200.,75.,8.5,11.5);\n";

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
     3020}};

}  // namespace

TEST(Exchange, AChannelStandsWhereItsFileSays) {
    System system;
    for (const Case_s& one : cases) {
        system.NewModel("m" + std::to_string(&one - cases));
        optOptions_c::Get().SetBool("QZ_SACS_IMPORT_ACCEPT_ALL_PROFILES_IN_GRUP_DATA", true);
        import(1000000 + one.macro, one.macro == 5 ? "filename" : "file", one.text, one.parameters);
        const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
        optOptions_c::Get().SetBool("QZ_SACS_IMPORT_ACCEPT_ALL_PROFILES_IN_GRUP_DATA", false);
        ASSERT_EQ(parts.size(), 1u) << one.format << system.TakeLog();
        geometry::Extrema_c box;
        models().GetExtrema(parts[0], 0, box);
        EXPECT_LT(geometry::Distance(box.min, {one.x - 100, 2000, one.z - 37.5}), 0.01)
            << one.format << " " << box.min.x << " " << box.min.z;
        EXPECT_LT(geometry::Distance(box.max, {one.x + 100, 5000, one.z + 37.5}), 0.01)
            << one.format << " " << box.max.x << " " << box.max.z;
        const solids::Mass_s mass = models().GetMass(parts[0]);
        EXPECT_NEAR(mass.moment.z / mass.volume - one.z, -17.4, 0.5) << one.format;
    }
}

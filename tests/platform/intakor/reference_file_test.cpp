#include "intakor/reference_file.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <sstream>

#include "geometry/vector_math.h"
#include "intaka/guid.h"
#include "intakor/foreign_object.h"
#include "os/environment.h"
#include "support/folders.h"
#include "support/ifc_house.h"

using namespace Intakor;

namespace {

double volumeOf(const Mesh_s& mesh) {
    const auto point = [&](uint32_t i) { return Vector_c{mesh.points[3 * i], mesh.points[3 * i + 1], mesh.points[3 * i + 2]}; };
    double sum = 0;
    for (size_t i = 0; i < mesh.triangles.size(); i += 3)
        sum += geometry::Dot(point(mesh.triangles[i]), geometry::Cross(point(mesh.triangles[i + 1]), point(mesh.triangles[i + 2]))) / 6;
    return sum;
}

int named(const ReferenceFile& file, const std::string& name) {
    for (int id = file.GetFirst(); id < file.GetFirst() + file.GetCount(); ++id)
        if (file.GetObject(id).name == name) return id;
    return -1;
}

std::string ifc(const std::string& data) {  // with metres, a project-less product #1 whose items are (#2)
    return "ISO-10303-21;\nHEADER;\nFILE_DESCRIPTION((''),'2;1');\nFILE_NAME('','',(''),(''),'','','');\nFILE_SCHEMA(('IFC4'));\nENDSEC;"
           "\nDATA;\n"
           "#1=IFCBEAM('0YvctVUKr0kugbFTf53O9L',$,'Body',$,$,#90,#91,$,$);\n#90=IFCLOCALPLACEMENT($,#92);\n#92=IFCAXIS2PLACEMENT3D(#93,#94,"
           "#95);\n"
           "#93=IFCCARTESIANPOINT((700000.,-30.,5.));\n#94=IFCDIRECTION((0.3,-0.2,0.9));\n#95=IFCDIRECTION((1.,0.5,0.));\n"
           "#91=IFCPRODUCTDEFINITIONSHAPE($,$,(#96));\n#96=IFCSHAPEREPRESENTATION($,'Body','',(#2));\n#97=IFCDIRECTION((0.,0.,1.));\n" +
           data + "ENDSEC;\nEND-ISO-10303-21;\n";
}

}  // namespace

TEST(ReferenceFile, TellsShapesTreeAndAttributesOfAHouse) {
    const TemporaryFolder folder;
    writeFile(folder / "house.ifc", ifcHouse);
    std::string error;
    const auto file = ReferenceFile::Open(folder / "house.ifc", {.cache = false}, {}, &error);
    ASSERT_TRUE(file) << error;
    ASSERT_EQ(file->GetCount(), 3) << "the building, the wall, the duct; the opening is cut out";
    const int wall = named(*file, "Wall 1"), duct = named(*file, "Duct 7");
    EXPECT_STREQ(file->GetIfcEntityName(wall), "IfcWallStandardCase");
    EXPECT_STREQ(file->GetIfcEntityName(duct), "IfcFlowSegment");
    EXPECT_EQ(file->GetObject(wall).parent, named(*file, "Building A"));
    EXPECT_EQ(file->GetLevel(duct), 2);
    EXPECT_EQ(Intaka::ExternalGUID::fromByteStream(file->GetObject(wall).guid.data(), 16).getIFCGlobalID(), "3YvctVUKr0kugbFTf53O9L");

    const Mesh_s& wallMesh = file->GetMesh(file->GetObject(wall).mesh);
    EXPECT_NEAR(volumeOf(wallMesh), 4 * 0.2 * 3 - 1 * 0.2 * 2, 1e-6);
    EXPECT_TRUE(wallMesh.closed);
    EXPECT_NEAR(volumeOf(file->GetMesh(file->GetObject(duct).mesh)), 4 * 0.3 * 0.3, 1e-6);
    const geometry::Extrema_c& box = file->GetObject(wall).box;
    EXPECT_NEAR(box.min.y, 1.9, 1e-6);
    EXPECT_NEAR(box.max.z, 3, 1e-6);
    EXPECT_EQ(file->GetColour(file->GetObject(wall).colour), (Colour_s{204, 102, 51, 255, true}));

    AttributeTableRow row;
    ASSERT_TRUE(file->FillRow(wall, row));
    EXPECT_EQ(row.getIFC2X3_PSet_WallCommon().FireRating, "F90");
    EXPECT_TRUE(row.getIFC2X3_PSet_WallCommon().LoadBearing);
    EXPECT_EQ(row.getIFC2X3_Material().name, "Brick");
    EXPECT_EQ(row.getIFC2X3_Product().person.familyName, "Architect");
    ASSERT_TRUE(file->FillRow(duct, row));
    ASSERT_EQ(row.getIFC2X3_PSet_CustomCount(), 1);
    EXPECT_EQ(row.getIFC2X3_PSet_Custom(0).set.getProperty(1).getPropertySingleValue().getRealValue(), 4000);
    ASSERT_TRUE(file->FillRow(-1, row));
    EXPECT_EQ(row.getIFC2X3_Product().name, "House");
}

// Volumes by hand. Each body stands turned, 700 km away.
TEST(ReferenceFile, BuildsTheBodiesOfIfc) {
    const TemporaryFolder folder;
    const std::string rectangle = "#3=IFCRECTANGLEPROFILEDEF(.AREA.,$,$,2.,1.);\n#4=IFCEXTRUDEDAREASOLID(#3,$,#97,3.);\n";
    const struct {
        const char* what;
        std::string data;
        double volume, within;
    } cases[] = {
        {"I-profile with fillets",
         "#3=IFCISHAPEPROFILEDEF(.AREA.,$,$,0.3,0.29,0.0085,0.014,0.027);\n#2=IFCEXTRUDEDAREASOLID(#3,$,#97,2.);\n",
         2 * (2 * 0.3 * 0.014 + (0.29 - 0.028) * 0.0085 + (4 - 3.14159265) * 0.027 * 0.027), 1e-4},
        {"hollow circle", "#3=IFCCIRCLEHOLLOWPROFILEDEF(.AREA.,$,$,0.5,0.1);\n#2=IFCEXTRUDEDAREASOLID(#3,$,#97,1.);\n",
         3.14159265 * (0.25 - 0.16), 3e-3},
        {"oblique extrusion downwards", rectangle + "#5=IFCDIRECTION((0.6,0.,-0.8));\n#2=IFCEXTRUDEDAREASOLID(#3,$,#5,5.);\n", 2 * 4, 1e-5},
        {"clipped at an angle",
         rectangle + "#5=IFCCARTESIANPOINT((0.,0.,2.));\n#6=IFCDIRECTION((1.,0.,1.));\n#7=IFCAXIS2PLACEMENT3D(#5,#6,$);\n#8=IFCPLANE(#7);\n"
                     "#9=IFCHALFSPACESOLID(#8,.F.);\n#2=IFCBOOLEANCLIPPINGRESULT(.DIFFERENCE.,#4,#9);\n",
         2 * 2, 1e-5},
        {"bounded clip",
         rectangle +
             "#5=IFCCARTESIANPOINT((0.,0.,2.));\n#7=IFCAXIS2PLACEMENT3D(#5,$,$);\n#8=IFCPLANE(#7);\n#10=IFCCARTESIANPOINT((0.,-9.));\n"
             "#11=IFCCARTESIANPOINT((9.,-9.));\n#12=IFCCARTESIANPOINT((9.,9.));\n#13=IFCCARTESIANPOINT((0.,9.));\n"
             "#14=IFCPOLYLINE((#10,#11,#12,#13,#10));\n#16=IFCCARTESIANPOINT((0.,0.,0.));\n"
             "#17=IFCAXIS2PLACEMENT3D(#16,$,$);\n#9=IFCPOLYGONALBOUNDEDHALFSPACE(#8,.F.,#17,#14);\n#2=IFCBOOLEANRESULT(.DIFFERENCE.,#4,#9);"
             "\n",
         6 - 1, 1e-5},
        {"common to two",
         rectangle + "#5=IFCBLOCK(#7,1.,1.,1.);\n#6=IFCCARTESIANPOINT((0.5,0.,2.5));\n#7=IFCAXIS2PLACEMENT3D(#6,$,$);\n"
                     "#2=IFCBOOLEANRESULT(.INTERSECTION.,#4,#5);\n",
         0.5 * 0.5 * 0.5, 1e-5},
        {"half a ring",
         "#3=IFCRECTANGLEPROFILEDEF(.AREA.,$,$,0.2,0.1);\n#5=IFCCARTESIANPOINT((2.,0.,0.));\n#6=IFCDIRECTION((0.,1.,0.));\n"
         "#7=IFCAXIS1PLACEMENT(#5,#6);\n#2=IFCREVOLVEDAREASOLID(#3,$,#7,3.14159265);\n",
         3.14159265 * 2 * 0.02, 1e-3},
        {"bent pipe",
         "#3=IFCCARTESIANPOINT((0.,0.,0.));\n#4=IFCCARTESIANPOINT((0.,0.,2.));\n#5=IFCCARTESIANPOINT((3.,0.,2.));\n"
         "#6=IFCPOLYLINE((#3,#4,#5));\n#2=IFCSWEPTDISKSOLID(#6,0.1,0.08,$,$);\n",
         16 * 0.19134172 * (0.01 - 0.0064) * 5, 1e-5},
        {"triangles",
         "#3=IFCCARTESIANPOINTLIST3D(((0.,0.,0.),(3.,0.,0.),(0.,2.,0.),(0.,0.,1.)));\n"
         "#2=IFCTRIANGULATEDFACESET(#3,$,.T.,((1,2,3),(1,4,2),(2,4,3),(3,4,1)),$);\n",
         1, 1e-5},
        {"mapped and mirrored",
         rectangle + "#5=IFCSHAPEREPRESENTATION($,'Body','',(#4));\n#6=IFCREPRESENTATIONMAP(#7,#5);\n#7=IFCAXIS2PLACEMENT3D(#10,$,$);\n#10="
                     "IFCCARTESIANPOINT((1.,2.,3.));\n"
                     "#8=IFCDIRECTION((0.,-1.,0.));\n#9=IFCCARTESIANTRANSFORMATIONOPERATOR3D($,#8,#10,2.,$);\n"
                     "#2=IFCMAPPEDITEM(#6,#9);\n",
         6 * 8, 1e-4},
        {"arcs by index",
         "#3=IFCCARTESIANPOINTLIST2D(((-1.,0.),(0.,-1.),(1.,0.)));\n#4=IFCINDEXEDPOLYCURVE(#3,(IFCARCINDEX((1,2,3)),IFCLINEINDEX((3,1))),$)"
         ";\n"
         "#5=IFCARBITRARYCLOSEDPROFILEDEF(.AREA.,$,#4);\n#2=IFCEXTRUDEDAREASOLID(#5,$,#97,1.);\n",
         3.14159265 / 2, 6e-3},
    };
    for (const auto& one : cases) {
        writeFile(folder / "body.ifc", ifc(one.data));
        std::string error;
        const auto file = ReferenceFile::Open(folder / "body.ifc", {.cache = false}, {}, &error);
        ASSERT_TRUE(file) << one.what << ": " << error;
        ASSERT_EQ(file->GetCount(), 1) << one.what;
        const int mesh = file->GetObject(file->GetFirst()).mesh;
        ASSERT_GE(mesh, 0) << one.what;
        EXPECT_NEAR(volumeOf(file->GetMesh(mesh)), one.volume, one.within) << one.what;
        EXPECT_TRUE(file->GetMesh(mesh).closed) << one.what;
        EXPECT_NEAR(file->GetBox().min.x, 700000, 20) << one.what;
        std::filesystem::remove(folder / "body.ifc");
    }
}

TEST(ReferenceFile, ComesBackFromItsCacheAndRefusesWhatIsNotWhole) {
    const TemporaryFolder folder;
    os::SetEnv("XDG_CACHE_HOME", folder / "cache");
    const std::string cache = os::KnownFolder(os::Folder_e::Cache) + "/references";
    const auto cached = [&] {
        std::error_code none;
        return std::distance(std::filesystem::directory_iterator(cache, none), std::filesystem::directory_iterator());
    };
    std::filesystem::remove_all(cache);
    writeFile(folder / "house.ifc", ifcHouse);
    std::vector<Guid_t> guids;
    for (int time = 0; time < 2; ++time) {
        const auto file = ReferenceFile::Open(folder / "house.ifc");
        ASSERT_TRUE(file);
        EXPECT_EQ(cached(), 1);
        const int duct = named(*file, "Duct 7");
        EXPECT_EQ(ReferenceFile::Find(duct), file);
        AttributeTableRow row;
        EXPECT_TRUE(file->FillRow(duct, row) && row.getIFC2X3_PSet_CustomCount() == 1) << time;
        EXPECT_NEAR(volumeOf(file->GetMesh(file->GetObject(duct).mesh)), 0.36, 1e-6) << time;
        guids.push_back(file->GetObject(duct).guid);
    }
    EXPECT_EQ(guids[0], guids[1]);

    for (const auto& entry : std::filesystem::directory_iterator(cache)) std::filesystem::resize_file(entry, 500);
    EXPECT_TRUE(ReferenceFile::Open(folder / "house.ifc")) << "a damaged cache is only a slower start";

    std::filesystem::remove_all(cache);
    const std::string text = ifcHouse;
    std::string error;
    for (int i = 1; i < 20; ++i) {
        writeFile(folder / "part.ifc", text.substr(0, text.size() * i / 20));
        EXPECT_FALSE(ReferenceFile::Open(folder / "part.ifc", {}, {}, &error)) << i;
        EXPECT_FALSE(error.empty());
    }
    std::string circle = text;
    circle.replace(circle.find("#13=IFCLOCALPLACEMENT($"), 23, "#13=IFCLOCALPLACEMENT(#22");
    writeFile(folder / "circle.ifc", circle);
    EXPECT_FALSE(ReferenceFile::Open(folder / "circle.ifc", {}, {}, &error));
    EXPECT_FALSE(ReferenceFile::Open(
        folder / "house.ifc", {}, [](int, int) { return false; }, &error));
    EXPECT_EQ(error, "cancelled");
    EXPECT_EQ(cached(), 0);
}

// Damaged files of others: what is left of them opens, and soon.
TEST(ReferenceFile, OpensWhatRefersToItselfOrToNothing) {
    const TemporaryFolder folder;
    const char* const cases[] = {
        "#3=IFCREPRESENTATIONMAP($,#5);\n#4=IFCCARTESIANTRANSFORMATIONOPERATOR3D($,$,$,$,$);\n#2=IFCMAPPEDITEM(#3,#4);\n",
        "#3=IFCCOMPOSITEPROFILEDEF(.AREA.,$,(#3,#3,#3),$);\n#2=IFCEXTRUDEDAREASOLID(#3,$,#97,1.);\n",
        "#2=IFCGEOMETRICSET((#2,#2,#2));\n",
        "#3=IFCMATERIALPROFILESETUSAGE(#3,$,$);\n#4=IFCRELASSOCIATESMATERIAL('',$,$,$,(#1),#3);\n",
        "#3=IFCCOMPLEXPROPERTY('a',$,'',(#3,#3,#3));\n#4=IFCPROPERTYSET('',$,'',$,(#3));\n#5=IFCRELDEFINESBYPROPERTIES('',$,$,$,(#1),#4);"
        "\n",
        "#3=IFCCARTESIANPOINT((0.,0.));\n#4=IFCVERTEXPOINT(#3);\n#5=IFCPOLYLINE(());\n#6=IFCEDGECURVE(#4,#4,#5,.T.);\n"
        "#7=IFCORIENTEDEDGE(*,*,#6,.T.);\n#8=IFCEDGELOOP((#7));\n#9=IFCFACEBOUND(#8,.T.);\n#10=IFCFACE((#9));\n#2=IFCCLOSEDSHELL((#10));"
        "\n"};
    for (const char* data : cases) {
        writeFile(folder / "body.ifc", ifc(data));
        const auto file = ReferenceFile::Open(folder / "body.ifc", {.cache = false});
        ASSERT_TRUE(file) << data;
        EXPECT_EQ(file->GetCount(), 1) << data;
        std::filesystem::remove(folder / "body.ifc");
    }
}

TEST(ReferenceFile, ReadsDrawings) {
    const TemporaryFolder folder;
    writeFile(
        folder / "plan.dxf",
        "0\nSECTION\n2\nHEADER\n9\n$INSUNITS\n70\n6\n0\nENDSEC\n0\nSECTION\n2\nENTITIES\n"
        "0\nLINE\n5\nA1\n8\nAXES\n62\n1\n10\n1\n20\n2\n30\n0\n11\n4\n21\n6\n31\n0\n"
        "0\n3DFACE\n8\nWALLS\n10\n0\n20\n0\n30\n0\n11\n1\n21\n0\n31\n0\n12\n1\n22\n1\n32\n0\n13\n0\n23\n1\n33\n0\n0\nENDSEC\n0\nEOF\n");
    const auto file = ReferenceFile::Open(folder / "plan.dxf", {.layers = "WALLS", .cache = false});
    ASSERT_TRUE(file);
    ASSERT_EQ(file->GetCount(), 2);
    EXPECT_EQ(file->GetObject(file->GetFirst()).box.max, (Vector_c{4, 6, 0}));
    EXPECT_EQ(file->GetColour(file->GetObject(file->GetFirst()).colour).green, 0);
    EXPECT_EQ(file->GetObject(file->GetFirst() + 1).mesh, -1) << "its layer is left out";
    EXPECT_EQ(file->GetLayers().size(), 2u);

    const struct {
        const char* angles;
        double left, top;
    } arcs[] = {{"50\n0\n51\n90\n", 0, 2},
                {"50\n270\n51\n0\n", 0, 0},
                {"50\n30\n51\n30\n", -2, 2},
                {"50\n-1e14\n51\n1e14\n", -2, 2},
                {"50\n1e14\n51\n-1e14\n", -2, 2}};
    for (const auto& [angles, left, top] : arcs) {
        writeFile(folder / "arc.dxf",
                  std::string("0\nSECTION\n2\nENTITIES\n0\nARC\n10\n0\n20\n0\n40\n2000\n") + angles + "0\nENDSEC\n0\nEOF\n");
        const auto arc = ReferenceFile::Open(folder / "arc.dxf", {.cache = false});
        ASSERT_TRUE(arc) << angles;
        if (std::string(angles).find('e') != std::string::npos) continue;  // anywhere, but soon
        EXPECT_NEAR(arc->GetBox().min.x, left, 0.02) << angles;
        EXPECT_NEAR(arc->GetBox().max.y, top, 0.02) << angles;
    }
}

namespace {

// A block of 3 x 2 x 1 m in a STEP file, in millimetres
std::string stepBlock() {
    std::string data =
        "#1=APPLICATION_CONTEXT('a');\n#2=PRODUCT_CONTEXT('',#1,'mechanical');\n#3=PRODUCT('Pump','Pump','',(#2));\n"
        "#4=PRODUCT_DEFINITION_FORMATION('','',#3);\n#5=PRODUCT_DEFINITION_CONTEXT('part definition',#1,'design');\n"
        "#6=PRODUCT_DEFINITION('','',#4,#5);\n#7=PRODUCT_DEFINITION_SHAPE('','',#6);\n#8=SHAPE_DEFINITION_REPRESENTATION(#7,#9);\n"
        "#9=ADVANCED_BREP_SHAPE_REPRESENTATION('',(#10),#11);\n#10=MANIFOLD_SOLID_BREP('',#15);\n"
        "#11=(GEOMETRIC_REPRESENTATION_CONTEXT(3)GLOBAL_UNIT_ASSIGNED_CONTEXT((#12,#13,#14))REPRESENTATION_CONTEXT('',''));\n"
        "#12=(LENGTH_UNIT()NAMED_UNIT(*)SI_UNIT(.MILLI.,.METRE.));\n#13=(NAMED_UNIT(*)PLANE_ANGLE_UNIT()SI_UNIT($,.RADIAN.));\n"
        "#14=(NAMED_UNIT(*)SI_UNIT($,.STERADIAN.)SOLID_ANGLE_UNIT());\n#15=CLOSED_SHELL('',(#500,#501,#502,#503,#504,#505));\n";
    const auto corner = [](int i) { return Vector_c{i & 1 ? 3000. : 0, i & 2 ? 2000. : 0, i & 4 ? 1000. : 0}; };
    const auto triple = [](const Vector_c& v) {
        return "(" + std::to_string(v.x) + "," + std::to_string(v.y) + "," + std::to_string(v.z) + ")";
    };
    for (int i = 0; i < 8; ++i)
        data += "#" + std::to_string(100 + i) + "=CARTESIAN_POINT(''," + triple(corner(i)) + ");\n#" + std::to_string(110 + i) +
                "=VERTEX_POINT('',#" + std::to_string(100 + i) + ");\n";
    constexpr int faces[6][4] = {{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}};
    int next = 1000;
    std::map<std::pair<int, int>, int> edges;
    for (int f = 0; f < 6; ++f) {
        std::string loop;
        for (int k = 0; k < 4; ++k) {
            const int a = faces[f][k], b = faces[f][(k + 1) % 4], low = std::min(a, b), high = std::max(a, b);
            int& edge = edges[{low, high}];
            if (!edge) {
                const std::string n = std::to_string(next), n1 = std::to_string(next + 1), n2 = std::to_string(next + 2);
                data += "#" + n + "=DIRECTION(''," + triple(geometry::Normalised(corner(high) - corner(low))) + ");\n#" + n1 +
                        "=VECTOR('',#" + n + ",1.);\n#" + n2 + "=LINE('',#" + std::to_string(100 + low) + ",#" + n1 + ");\n";
                edge = next + 3;
                data += "#" + std::to_string(edge) + "=EDGE_CURVE('',#" + std::to_string(110 + low) + ",#" + std::to_string(110 + high) +
                        ",#" + n2 + ",.T.);\n";
                next += 4;
            }
            data += "#" + std::to_string(next) + "=ORIENTED_EDGE('',*,*,#" + std::to_string(edge) + (a < b ? ",.T.);\n" : ",.F.);\n");
            loop += (k ? ",#" : "#") + std::to_string(next++);
        }
        const Vector_c p = corner(faces[f][0]), x = geometry::Normalised(corner(faces[f][1]) - p),
                       z = geometry::Cross(x, geometry::Normalised(corner(faces[f][3]) - p));
        const auto id = [&](int i) { return "#" + std::to_string(next + i); };
        data += id(0) + "=EDGE_LOOP('',(" + loop + "));\n" + id(1) + "=FACE_OUTER_BOUND(''," + id(0) + ",.T.);\n" + id(2) +
                "=DIRECTION(''," + triple(z) + ");\n" + id(3) + "=DIRECTION(''," + triple(x) + ");\n" + id(4) + "=AXIS2_PLACEMENT_3D('',#" +
                std::to_string(100 + faces[f][0]) + "," + id(2) + "," + id(3) + ");\n" + id(5) + "=PLANE(''," + id(4) + ");\n#" +
                std::to_string(500 + f) + "=ADVANCED_FACE('',(" + id(1) + ")," + id(5) + ",.T.);\n";
        next += 6;
    }
    return "ISO-10303-21;\nHEADER;\nFILE_DESCRIPTION((''),'2;1');\nFILE_NAME('','',(''),(''),'','','');\nFILE_SCHEMA(('AUTOMOTIVE_DESIGN'))"
           ";\n"
           "ENDSEC;\nDATA;\n" +
           data + "ENDSEC;\nEND-ISO-10303-21;\n";
}

std::string igesLine() {  // from the origin to (4, 3, 0) m; cards of 80 columns
    std::string file;
    const auto card = [&](std::string text, char section, int number) {
        text.resize(72, ' ');
        std::string place = std::to_string(number);
        file += text + section + std::string(7 - place.size(), ' ') + place + "\n";
    };
    card("By hand", 'S', 1);
    card("1H,,1H;,4Hline,4Hline,4Hhand,4Hhand,32,38,6,308,15,4Hline,1.0,2,2HMM,1,", 'G', 1);
    card("1.0,13H240506.070809,0.01,10000.0,4Hhand,4Hhand,11,0,13H240506.070809;", 'G', 2);
    card("     110       1       0       0       0       0       0       000000000", 'D', 1);
    card("     110       0       0       1       0                               0", 'D', 2);
    card("110,0.0,0.0,0.0,4000.0,3000.0,0.0;                                     1", 'P', 1);
    card("S      1G      2D      2P      1", 'T', 1);
    return file;
}

}  // namespace

TEST(ReferenceFile, ReadsStepAndIges) {
    const TemporaryFolder folder;
    writeFile(folder / "pump.stp", stepBlock());
    std::string error;
    const auto pump = ReferenceFile::Open(folder / "pump.stp", {.cache = false}, {}, &error);
    ASSERT_TRUE(pump) << error;
    ASSERT_EQ(pump->GetCount(), 1);
    const Object_s& object = pump->GetObject(pump->GetFirst());
    EXPECT_EQ(object.name, "Pump");
    EXPECT_NEAR(volumeOf(pump->GetMesh(object.mesh)), 6, 1e-6);
    EXPECT_TRUE(pump->GetMesh(object.mesh).closed);

    writeFile(folder / "line.igs", igesLine());
    const auto line = ReferenceFile::Open(folder / "line.igs", {.cache = false}, {}, &error);
    ASSERT_TRUE(line) << error;
    EXPECT_NEAR(line->GetBox().max.x, 4, 1e-6);
    EXPECT_NEAR(line->GetBox().max.y, 3, 1e-6);

    writeFile(folder / "cut.stp", stepBlock().substr(0, 4000));
    EXPECT_FALSE(ReferenceFile::Open(folder / "cut.stp", {.cache = false}, {}, &error));
}

TEST(ReferenceFile, TellsWhatIsDifferentInAnotherVersion) {
    const TemporaryFolder folder;
    std::string later = ifcHouse;
    const auto change = [&](const std::string& from, const std::string& to) {
        const size_t at = later.find(from);
        ASSERT_NE(at, std::string::npos);
        later.replace(at, from.size(), to);
    };
    change("IFCLABEL('F90')", "IFCLABEL('F30')");
    change("'1avctVUKr0kugbFTf53O9L',#5,'Duct 7'", "'2avctVUKr0kugbFTf53O9L',#5,'Duct 8'");
    writeFile(folder / "1.ifc", ifcHouse), writeFile(folder / "2.ifc", later);
    const auto before = ReferenceFile::Open(folder / "1.ifc", {.cache = false}),
               after = ReferenceFile::Open(folder / "2.ifc", {.cache = false});
    ASSERT_TRUE(before && after);
    const auto compared = [&](const bool(&options)[4]) {
        std::multiset<int> changes;
        for (const auto& [guid, kind] : after->Compare(*before, options)) changes.insert(kind);
        return changes;
    };
    EXPECT_EQ(compared({false, false, false, false}),
              (std::multiset{CHANGE_NEW + 0, CHANGE_MODIFIED + 0, CHANGE_DELETED + 0, CHANGE_NONE + 0}));
    EXPECT_EQ(compared({true, true, false, false}), (std::multiset{CHANGE_NEW + 0, CHANGE_DELETED + 0, CHANGE_NONE + 0, CHANGE_NONE + 0}));
}

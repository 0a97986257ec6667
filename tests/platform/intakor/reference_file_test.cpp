/*
 * Writes small IFC, DXF, DWG, STEP and IGES files into a temporary folder, opens them as reference
 * files and compares the objects, meshes, boxes, colours and attributes with values worked out by
 * hand. Most tests switch the cache off so that the file itself is read; one leaves it on to check
 * reopening, damage and refusal. Solids are judged by their signed volume and by whether the mesh
 * is closed. Damaged input is tried in two ways: some files must be refused with an error, others
 * must open with what is left of them.
 */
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
#include "support/shape_files.h"

using namespace Intakor;

namespace {

// Adds up the signed volumes of the tetrahedra between the origin and each triangle, a sixth of a
// triple product each. For a closed mesh the parts outside the body cancel, so the place of the
// origin does not matter. Triangles that face inwards give a negative sum, so comparing with a
// positive volume checks their direction too.
double volumeOf(const Mesh_s& mesh) {
    const auto point = [&](uint32_t i) { return Vector_c{mesh.points[3 * i], mesh.points[3 * i + 1], mesh.points[3 * i + 2]}; };
    double sum = 0;
    for (size_t i = 0; i < mesh.triangles.size(); i += 3)
        sum += geometry::Dot(point(mesh.triangles[i]), geometry::Cross(point(mesh.triangles[i + 1]), point(mesh.triangles[i + 2]))) / 6;
    return sum;
}

// Object numbers of a file begin at GetFirst, not at 0, and run on without gaps. The first object
// of that name wins; -1 means there is none.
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
    EXPECT_EQ(Intaka::ExternalGUID::fromByteStream(file->GetObject(wall).guid.data(), 16).getIFCGlobalID(), "3YvctVUKr0kugbFTf53O9L");

    const Mesh_s& wallMesh = file->GetMesh(file->GetObject(wall).mesh);
    // The wall is 4 m by 0.2 m by 3 m, and the opening takes 1 m by 2 m through its thickness: 2.4
    // - 0.4 = 2.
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
    // The row of the wall is filled again here, so nothing of the wall may be left to add to the
    // count.
    ASSERT_TRUE(file->FillRow(duct, row));
    ASSERT_EQ(row.getIFC2X3_PSet_CustomCount(), 1);
    EXPECT_EQ(row.getIFC2X3_PSet_Custom(0).set.getProperty(1).getPropertySingleValue().getRealValue(), 4000);
    // The number -1 stands for the file as a whole, which answers with the name of its project
    // instead of an object.
    ASSERT_TRUE(file->FillRow(-1, row));
    EXPECT_EQ(row.getIFC2X3_Product().name, "House");
}

// Volumes by hand. Each body stands turned, 700 km away.
TEST(ReferenceFile, NamesWhatItCannotShowRightForWantOfAnEntity) {
    const TemporaryFolder folder;
    // Takes one line out and leaves the references to it pointing at nothing. An empty line is
    // found at 0 and erases nothing, which gives the whole house to compare with.
    const auto readWithout = [&](const std::string& line) {
        std::string text = ifcHouse;
        text.erase(text.find(line), line.size());
        writeFile(folder / "house.ifc", text);
        return ReferenceFile::Open(folder / "house.ifc", {.cache = false});
    };
    const auto whole = readWithout("");
    std::istringstream lines(ifcHouse);
    for (std::string line; std::getline(lines, line);) {
        const bool isUnit = line.find("UNIT") != line.npos, isOpening = line.find("IFCRELVOIDS") != line.npos;  // it tells itself
        // Only entity lines are taken out; the header and the section marks stay. Units and
        // openings are passed over.
        const auto file = line.starts_with('#') && !isUnit && !isOpening ? readWithout(line) : nullptr;
        for (const char* name : {"Wall 1", "Duct 7"}) {
            const int id = file ? named(*file, name) : -1;
            // The product itself may be the line that went, or its name may be lost with it; then
            // there is nothing to compare.
            if (id < 0) continue;
            const Object_s &now = file->GetObject(id), &before = whole->GetObject(named(*whole, name));
            // The mesh number must be tested first, since the volume at the end is asked with it
            // and -1 is no mesh.
            const bool isSame = now.mesh >= 0 && geometry::Distance(now.box.min, before.box.min) < 1e-6 &&
                                geometry::Distance(now.box.max, before.box.max) < 1e-6 &&
                                std::abs(volumeOf(file->GetMesh(now.mesh)) - volumeOf(whole->GetMesh(before.mesh))) < 1e-6;
            // Either the shape is as before, or the object says that it is incomplete; a changed
            // shape that keeps silent is the failure looked for here.
            EXPECT_TRUE(isSame || now.isIncomplete) << name << " without " << line;
            const bool isOfShape = line.find("PROPERTY") == line.npos && line.find("COLOUR") == line.npos;
            // The other direction: losing a property or a colour leaves the shape whole, so it
            // must not raise the mark.
            EXPECT_TRUE(isOfShape || !now.isIncomplete) << name << " without " << line;
        }
    }
}

TEST(ReferenceFile, BuildsTheBodiesOfIfc) {
    const TemporaryFolder folder;
    // Goes 2 m up and then 3 m along x. A polyline counts its parameter by segments, not by
    // metres, so 0.5 to 1.5 is half of each leg: 1 + 1.5 = 2.5 m. The range 0 to 1 is expected to
    // cover the full 5 m. With a bend of 0.5 m each leg loses 0.5 m and a quarter circle of pi / 4
    // is added, which gives 4 + pi / 4.
    const std::string path =  // 2 m and 3 m long
        "#3=IFCCARTESIANPOINT((0.,0.,0.));\n#4=IFCCARTESIANPOINT((0.,0.,2.));\n#5=IFCCARTESIANPOINT((3.,0.,2.));\n"
        "#6=IFCPOLYLINE((#3,#4,#5));\n";
    // The area of a regular polygon with 16 corners on a radius of 0.1, about 0.0306 against
    // 0.0314 for the true circle. The narrow tolerances of the rods therefore fix the number of
    // chords; another number needs another constant here.
    constexpr double rod = 16 * 0.19134172 * 0.01;  // a metre of it
    // The list (5,4,3,2) given with the faces maps 1 to the fifth point, 2 to the fourth and so
    // on, which makes a tetrahedron of 3 * 2 * 1 / 6 = 1. The point at 9,9,9 belongs to no face; a
    // reader that skips the list would use it and miss the volume.
    const std::string ownList = "#3=IFCCARTESIANPOINTLIST3D(((9.,9.,9.),(0.,0.,1.),(0.,2.,0.),(3.,0.,0.),(0.,0.,0.)));\n";
    // Stands 2 by 1 by 3 and holds 6; cases that use it number their own entities from #5. The
    // slanted plane passes the middle at height 2, so on average 2 of 3 m remain and 4 is left.
    // The bounded clip reaches only x above 0 and takes 1 * 1 * 1. The oblique sweep of 5 m rises
    // 5 * 0.8 = 4 m, so it holds 2 * 4.
    const std::string rectangle = "#3=IFCRECTANGLEPROFILEDEF(.AREA.,$,$,2.,1.);\n#4=IFCEXTRUDEDAREASOLID(#3,$,#97,3.);\n";
    // For the I-profile the four fillets add (4 - pi) * r * r together, as each fills a square of
    // side r less a quarter circle. Rings follow from the area times the way of its centre: half a
    // turn at 2 m is 2 * pi, times 0.02, or times the mean area 0.015 where the ring tapers from
    // 0.02 to 0.01.
    const struct {
        const char* what;
        // The mapped item is doubled in size, so 6 becomes 6 * 8 = 48, and its second axis points
        // backwards, which mirrors it. The volume stays positive only if the reader turns the
        // triangles round again.
        std::string data;
        // A taper over the height h holds h / 3 times the sum of both end areas and the root of
        // their product: from 2 to 0.5 over 3 m that is 2 + 0.5 + 1. This needs both sides to
        // shrink alike. Towards the trapezium only one width changes, so the plain mean of 2 and
        // 1.5 is right there. The tolerance is absolute and wider where curves are replaced by
        // chords.
        double volume, within;
    } cases[] = {
        {"I-profile with fillets",
         "#3=IFCISHAPEPROFILEDEF(.AREA.,$,$,0.3,0.29,0.0085,0.014,0.027);\n#2=IFCEXTRUDEDAREASOLID(#3,$,#97,2.);\n",
         2 * (2 * 0.3 * 0.014 + (0.29 - 0.028) * 0.0085 + (4 - 3.14159265) * 0.027 * 0.027), 1e-4},
        {"hollow circle", "#3=IFCCIRCLEHOLLOWPROFILEDEF(.AREA.,$,$,0.5,0.1);\n#2=IFCEXTRUDEDAREASOLID(#3,$,#97,1.);\n",
         3.14159265 * (0.25 - 0.16), 3e-3},
        {"tapered downwards",
         rectangle + "#5=IFCRECTANGLEPROFILEDEF(.AREA.,$,$,1.,0.5);\n#6=IFCDIRECTION((0.,0.,-1.));\n#2=IFCEXTRUDEDAREASOLIDTAPERED(#3,$,#6,"
                     "3.,#5);\n",
         2 + 0.5 + 1, 1e-5},
        {"tapered pole, with fewer chords at its thin end",
         "#3=IFCCIRCLEHOLLOWPROFILEDEF(.AREA.,$,$,0.5,0.1);\n#5=IFCCIRCLEHOLLOWPROFILEDEF(.AREA.,$,$,0.03,0.01);\n"
         "#2=IFCEXTRUDEDAREASOLIDTAPERED(#3,$,#97,3.,#5);\n",
         3.14159265 * (0.25 + 0.015 + 0.0009 - 0.16 - 0.008 - 0.0004), 6e-3},
        {"from a rectangle to a trapezium",
         rectangle + "#5=IFCTRAPEZIUMPROFILEDEF(.AREA.,$,$,2.,1.,1.,0.5);\n#2=IFCEXTRUDEDAREASOLIDTAPERED(#3,$,#97,3.,#5);\n",
         3 * (2 - 0.25), 1e-5},
        {"half a ring that tapers",
         "#3=IFCRECTANGLEPROFILEDEF(.AREA.,$,$,0.2,0.1);\n#4=IFCRECTANGLEPROFILEDEF(.AREA.,$,$,0.2,0.05);\n"
         "#5=IFCCARTESIANPOINT((2.,0.,0.));\n#6=IFCDIRECTION((0.,1.,0.));\n"
         "#7=IFCAXIS1PLACEMENT(#5,#6);\n#2=IFCREVOLVEDAREASOLIDTAPERED(#3,$,#7,3.14159265,#4);\n",
         3.14159265 * 2 * 0.015, 1e-3},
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
        {"bent pipe", path + "#2=IFCSWEPTDISKSOLID(#6,0.1,0.08,$,$);\n", rod * 0.36 * 5, 1e-5},
        {"rod along all of its path, as some programs write it", path + "#2=IFCSWEPTDISKSOLID(#6,0.1,$,0.,1.);\n", rod * 5, 1e-5},
        {"rod along a part of its path", path + "#2=IFCSWEPTDISKSOLID(#6,0.1,$,0.5,1.5);\n", rod * 2.5, 1e-5},
        {"rod along a path that is a part of another one",
         path + "#7=IFCTRIMMEDCURVE(#6,(IFCPARAMETERVALUE(0.5)),(#8),.T.,.PARAMETER.);\n#8=IFCCARTESIANPOINT((1.5,0.,2.));\n"
                "#2=IFCSWEPTDISKSOLID(#7,0.1,$,$,$);\n",
         rod * 2.5, 1e-5},
        {"rod with a bend of 0.5 m", path + "#2=IFCSWEPTDISKSOLIDPOLYGONAL(#6,0.1,$,$,$,0.5);\n", rod * (4 + 3.14159265 / 4), 1e-4},
        {"elbow",
         "#3=IFCCARTESIANPOINT((0.,0.));\n#4=IFCAXIS2PLACEMENT2D(#3,$);\n#5=IFCCIRCLE(#4,2.);\n"
         "#2=IFCSWEPTDISKSOLID(#5,0.1,$,0.,1.57079633);\n",
         rod * 3.14159265, 1e-3},
        {"triangles",
         "#3=IFCCARTESIANPOINTLIST3D(((0.,0.,0.),(3.,0.,0.),(0.,2.,0.),(0.,0.,1.)));\n"
         "#2=IFCTRIANGULATEDFACESET(#3,$,.T.,((1,2,3),(1,4,2),(2,4,3),(3,4,1)),$);\n",
         1, 1e-5},
        {"triangles that count through a list of their own",
         ownList + "#2=IFCTRIANGULATEDFACESET(#3,$,.T.,((1,2,3),(1,4,2),(2,4,3),(3,4,1)),(5,4,3,2));\n", 1, 1e-5},
        {"faces that do so",
         ownList + "#4=IFCINDEXEDPOLYGONALFACE((1,2,3));\n#5=IFCINDEXEDPOLYGONALFACE((1,4,2));\n#6=IFCINDEXEDPOLYGONALFACE((2,4,3));\n"
                   "#7=IFCINDEXEDPOLYGONALFACE((3,4,1));\n#2=IFCPOLYGONALFACESET(#3,.T.,(#4,#5,#6,#7),(5,4,3,2));\n",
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
        // The box is in the coordinates of the world; the 20 m leave room for the size of the body
        // and its turning.
        EXPECT_NEAR(file->GetBox().min.x, 700000, 20) << one.what;
        std::filesystem::remove(folder / "body.ifc");
    }
}

TEST(ReferenceFile, ComesBackFromItsCacheAndRefusesWhatIsNotWhole) {
    const TemporaryFolder folder;
    // Must come before the cache folder is asked for, so that the test works inside its own folder
    // and not in the cache of the user.
    os::SetEnv("XDG_CACHE_HOME", folder / "cache");
    const std::string cache = os::KnownFolder(os::Folder_e::Cache) + "/references";
    // With an error code given, a missing folder yields the end iterator at once, so it counts as
    // 0 entries instead of throwing.
    const auto cached = [&] {
        std::error_code none;
        return std::distance(std::filesystem::directory_iterator(cache, none), std::filesystem::directory_iterator());
    };
    std::filesystem::remove_all(cache);
    writeFile(folder / "house.ifc", ifcHouse);
    std::vector<Guid_t> guids;
    // The first round reads the IFC file and leaves one entry in the cache, the second finds that
    // entry. Both must tell the same attributes, volume and identifier, and the count stays at 1.
    for (int time = 0; time < 2; ++time) {
        const auto file = ReferenceFile::Open(folder / "house.ifc");
        ASSERT_TRUE(file);
        EXPECT_EQ(cached(), 1);
        const int duct = named(*file, "Duct 7");
        // An object number alone leads back to the open file that holds it.
        EXPECT_EQ(ReferenceFile::Find(duct), file);
        AttributeTableRow row;
        EXPECT_TRUE(file->FillRow(duct, row) && row.getIFC2X3_PSet_CustomCount() == 1) << time;
        EXPECT_NEAR(volumeOf(file->GetMesh(file->GetObject(duct).mesh)), 0.36, 1e-6) << time;
        guids.push_back(file->GetObject(duct).guid);
    }
    EXPECT_EQ(guids[0], guids[1]);

    // Sets each entry to 500 bytes, so its content no longer fits; the file must then be read
    // anew.
    for (const auto& entry : std::filesystem::directory_iterator(cache)) std::filesystem::resize_file(entry, 500);
    EXPECT_TRUE(ReferenceFile::Open(folder / "house.ifc")) << "a damaged cache is only a slower start";

    // Emptied so that the count at the end shows that no refused or cancelled reading left an
    // entry behind.
    std::filesystem::remove_all(cache);
    const std::string text = ifcHouse;
    std::string error;
    // Cuts the file at every twentieth, from 5 to 95 percent; 20 would be the whole file, which is
    // valid.
    for (int i = 1; i < 20; ++i) {
        writeFile(folder / "part.ifc", text.substr(0, text.size() * i / 20));
        EXPECT_FALSE(ReferenceFile::Open(folder / "part.ifc", {}, {}, &error)) << i;
        EXPECT_FALSE(error.empty());
    }
    std::string circle = text;
    // Placement #22 already stands on #13, so putting #13 on #22 closes a ring. The 23 is the
    // length of the text searched for, including the dollar sign.
    circle.replace(circle.find("#13=IFCLOCALPLACEMENT($"), 23, "#13=IFCLOCALPLACEMENT(#22");
    writeFile(folder / "circle.ifc", circle);
    EXPECT_FALSE(ReferenceFile::Open(folder / "circle.ifc", {}, {}, &error));
    // A progress callback that returns false stops the reading. The cache is empty at this point,
    // so the house has to be read from its file and the callback gets its turn.
    EXPECT_FALSE(ReferenceFile::Open(
        folder / "house.ifc", {}, [](int, int) { return false; }, &error));
    EXPECT_EQ(error, "cancelled");
    EXPECT_EQ(cached(), 0);
}

// Damaged files of others: what is left of them opens, and soon.
TEST(ReferenceFile, OpensWhatRefersToItselfOrToNothing) {
    const TemporaryFolder folder;
    // A map without an origin, then a profile, a set, a material and a property that contain
    // themselves, and an edge along a polyline without points. Those with three references to
    // themselves triple the work at each level, so a mere limit on the depth would still take far
    // too long.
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
        // The beam #1 stays an object even when nothing of its shape can be drawn.
        EXPECT_EQ(file->GetCount(), 1) << data;
        std::filesystem::remove(folder / "body.ifc");
    }

    // A beam without an identifier costs that beam only.
    writeFile(folder / "body.ifc",
              ifc("#200=IFCBEAM($,$,'',$,$,#90,#91,$,$);\n#201=IFCBEAM('1YvctVUKr0kugbFTf53O9L',$,'',$,$,#90,#91,$,$);\n"));
    const auto file = ReferenceFile::Open(folder / "body.ifc", {.cache = false});
    ASSERT_TRUE(file);
    // Beam #1 of the frame and #201 remain; #200 has a dollar sign in place of its identifier.
    EXPECT_EQ(file->GetCount(), 2);
}

TEST(ReferenceFile, ReadsDrawings) {
    const TemporaryFolder folder;
    writeFile(
        folder / "plan.dxf",
        "0\nSECTION\n2\nHEADER\n9\n$INSUNITS\n70\n6\n0\nENDSEC\n0\nSECTION\n2\nENTITIES\n"
        "0\nLINE\n5\nA1\n8\nAXES\n62\n1\n10\n1\n20\n2\n30\n0\n11\n4\n21\n6\n31\n0\n"
        "0\n3DFACE\n8\nWALLS\n10\n0\n20\n0\n30\n0\n11\n1\n21\n0\n31\n0\n12\n1\n22\n1\n32\n0\n13\n0\n23\n1\n33\n0\n0\nENDSEC\n0\nEOF\n");
    // The layers option names what is left out, not what is shown.
    const auto file = ReferenceFile::Open(folder / "plan.dxf", {.layers = "WALLS", .cache = false});
    ASSERT_TRUE(file);
    ASSERT_EQ(file->GetCount(), 2);
    // The line runs from 1,2 to 4,6, and the unit code 6 stands for metres, so the numbers come
    // through unchanged.
    EXPECT_EQ(file->GetObject(file->GetFirst()).box.max, (Vector_c{4, 6, 0}));
    EXPECT_EQ(file->GetColour(file->GetObject(file->GetFirst()).colour).green, 0);
    EXPECT_EQ(file->GetObject(file->GetFirst() + 1).mesh, -1) << "its layer is left out";
    // A layer that is left out is still listed, and its object still counts; only the mesh is
    // absent.
    EXPECT_EQ(file->GetLayers().size(), 2u);

    const char* const ofEntities = "0\nSECTION\n2\nENTITIES\n";
    writeFile(folder / "ink.dxf", ofEntities + std::string("0\nLINE\n8\n0\n10\n0\n20\n0\n11\n4\n21\n6\n0\nENDSEC\n0\nEOF\n"));
    const auto ink = ReferenceFile::Open(folder / "ink.dxf", {.cache = false});
    ASSERT_TRUE(ink);
    EXPECT_EQ(ink->GetColour(ink->GetObject(ink->GetFirst()).colour), (Colour_s{0, 0, 0, 255, true})) << "also seen on white paper";

    for (const auto& [units, metres] : {std::pair("2", 0.3048), {"21", 1200.0 / 3937}, {"24", 1609.347}}) {  // feet, those of surveyors
        writeFile(folder / "site.dxf",
                  std::string("0\nSECTION\n2\nHEADER\n9\n$INSUNITS\n70\n") + units +
                      "\n0\nENDSEC\n0\nSECTION\n2\nENTITIES\n0\nLINE\n10\n0\n20\n0\n11\n1000\n21\n0\n0\nENDSEC\n0\nEOF\n");
        const auto site = ReferenceFile::Open(folder / "site.dxf", {.cache = false});
        ASSERT_TRUE(site) << units;
        // The tolerance of one millionth is narrow on purpose: 1000 feet are 304.8 m and 1000
        // survey feet 304.8006 m, which differ by two millionths. A reader that takes one for the
        // other fails.
        EXPECT_NEAR(site->GetBox().max.x, 1000 * metres, 1e-6 * 1000 * metres) << units;
    }

    // Arcs run anticlockwise from the first angle to the second and have a radius of 2000, read as
    // millimetres. From 270 to 0 passes through the lower right quarter only, so neither the left
    // nor the top goes beyond 0. Equal angles mean the full circle, from -2 to 2. The angles of
    // 1e14 would take hundreds of billions of steps if full turns were taken off one by one.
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
        // Chords stay a little inside the arc, hence the 2 cm.
        EXPECT_NEAR(arc->GetBox().max.y, top, 0.02) << angles;
    }
}

TEST(ReferenceFile, ReadsDrawingsInTheBinaryForm) {
    using namespace std::string_literals;
    // Hands over the bytes as they lie in memory. The binary form has the lowest byte first, so
    // this holds on machines that store numbers in the same order.
    const auto number = [](auto value) { return std::string(reinterpret_cast<const char*>(&value), sizeof value); };
    const TemporaryFolder folder;
    for (const bool isOld : {false, true}) {  // with codes of one byte
        // The older form keeps only the low byte of a group code, which is enough here because the
        // codes used all stay below 255.
        const auto code = [&](int16_t value) { return number(value).substr(0, isOld ? 1 : 2); };
        const auto text = [&](int16_t group, const std::string& value) { return code(group) + value + '\0'; };
        // The s behind the first literal matters: it keeps the zero byte that ends the signature,
        // where a plain literal would stop in front of it.
        std::string file = "AutoCAD Binary DXF\r\n\x1a\0"s + text(0, "SECTION") + text(2, "HEADER") + text(9, "$INSUNITS") + code(70) +
                           number(int16_t(6)) + text(0, "ENDSEC") + text(0, "SECTION") + text(2, "ENTITIES") + text(0, "LINE") +
                           text(8, "AXES");
        for (const auto& [group, value] : {std::pair(10, 1.0), {20, 2.0}, {30, 0.0}, {11, 4.25}, {21, -6.0}, {31, 0.5}})
            file += code(static_cast<int16_t>(group)) + number(value);
        writeFile(folder / "cut.dxf", file);
        // Without the end of the section and of the file the drawing counts as cut off and is
        // refused, although its line is complete.
        EXPECT_FALSE(ReferenceFile::Open(folder / "cut.dxf", {.cache = false}));
        writeFile(folder / "plan.dxf", file + text(0, "ENDSEC") + text(0, "EOF"));
        const auto plan = ReferenceFile::Open(folder / "plan.dxf", {.cache = false});
        ASSERT_TRUE(plan) << isOld;
        // Each corner takes the smaller or larger value axis by axis, so y is -6 from the end of
        // the line and 2 from its start.
        EXPECT_EQ(plan->GetBox().min, (Vector_c{1, -6, 0}));
        EXPECT_EQ(plan->GetBox().max, (Vector_c{4.25, 2, 0.5}));
    }
}

// Its lowest corner; none: it is named as incomplete.
static void expectFirstWall(const std::string& file, const std::optional<Vector_c>& corner) {
    const auto house = ReferenceFile::Open(file, {.cache = false});
    // A failed assertion here leaves only this helper; the test that called it goes on.
    ASSERT_TRUE(house);
    const auto& wall = house->GetObject(named(*house, "Wall 1"));
    EXPECT_EQ(wall.isIncomplete, !corner);
    if (corner) {
        EXPECT_LT(geometry::Distance(wall.box.min, *corner), 1e-6) << wall.box.min.x << ' ' << wall.box.min.y;
    }
}

// The wall stands 100 above the crossing of two axes, on a grid that is itself 1 m aside.
TEST(ReferenceFile, PlacesWhatStandsOnAGrid) {
    const TemporaryFolder folder;
    for (const bool isRead : {true, false}) {
        std::string file = ifcHouse;
        // Must match the house text to the letter, since the replacement throws if it is not
        // found.
        const std::string place = "#22=IFCLOCALPLACEMENT(#13,#21);";
        // An unknown kind of curve leaves the crossing without one of its axes, so the wall cannot
        // be placed and has to say so.
        const std::string axis = isRead ? "#302=IFCPOLYLINE((#300,#301));" : "#302=IFCNOSUCHCURVE((#300,#301));";
        file.replace(file.find(place), place.size(),
                     "#22=IFCGRIDPLACEMENT(#308,$);\n#300=IFCCARTESIANPOINT((0.,4000.));\n#301=IFCCARTESIANPOINT((9000.,4000.));\n" + axis +
                         "\n#303=IFCCARTESIANPOINT((6000.,0.));\n#304=IFCCARTESIANPOINT((6000.,9000.));\n#305=IFCPOLYLINE((#303,#304));\n"
                         "#306=IFCGRIDAXIS('A',#302,.T.);\n#307=IFCGRIDAXIS('1',#305,.T.);\n"
                         "#308=IFCVIRTUALGRIDINTERSECTION((#306,#307),(50.,0.,100.));\n"
                         "#309=IFCCARTESIANPOINT((1000.,0.,0.));\n#310=IFCAXIS2PLACEMENT3D(#309,$,$);\n#311=IFCLOCALPLACEMENT(#13,#310);\n"
                         "#312=IFCGRID('3ZvctVUKr0kugbFTf53O9M',#5,'Grid',$,$,#311,$,(#306),(#307),$);");
        writeFile(folder / "house.ifc", file);
        // In x the crossing at 6000 and the grid's own 1000 make 7 m. In y the axis at 4000 moves
        // by 50 to 4050, and the wall reaches 0.1 m, half its thickness, below that: 3.95. The 100
        // above gives 0.1 in z.
        expectFirstWall(folder / "house.ifc", isRead ? std::optional<Vector_c>({7, 3.95, 0.1}) : std::nullopt);
    }
}

TEST(ReferenceFile, PlacesWhatStandsAlongACurve) {
    const TemporaryFolder folder;
    const std::string place = "#22=IFCLOCALPLACEMENT(#13,#21);";
    // The first two rows give the place along the curve in two forms, each followed by the same
    // place written out in plain coordinates as #310. The third lacks #310, and the wall is then
    // expected to be incomplete.
    for (const auto& [values, isRead] : {std::pair("#13,#300,#310", true), {"#13,#302,#301,$,#310", true}, {"#13,#300,$", false}}) {
        std::string file = ifcHouse;
        file.replace(
            file.find(place), place.size(),
            "#22=IFCLINEARPLACEMENT(" + std::string(values) +
                ");\n#300=IFCAXIS2PLACEMENTLINEAR(#301,$,$);\n#301=IFCPOINTBYDISTANCEEXPRESSION(IFCLENGTHMEASURE(6000.),$,$,$,#302);\n"
                "#302=IFCPOLYLINE((#303,#304));\n#303=IFCCARTESIANPOINT((0.,4000.));\n#304=IFCCARTESIANPOINT((9000.,4000.));\n"
                "#309=IFCCARTESIANPOINT((6000.,4000.,100.));\n#310=IFCAXIS2PLACEMENT3D(#309,$,$);");
        writeFile(folder / "house.ifc", file);
        // The height of 0.1 comes from #310 alone, as the curve lies at 0; so the written-out
        // place is what counts.
        expectFirstWall(folder / "house.ifc", isRead ? std::optional<Vector_c>({6, 3.9, 0.1}) : std::nullopt);
    }
}

// A capital "I" is a line of its height.
TEST(ReferenceFile, DrawsTheTextsOfDxf) {
    const TemporaryFolder folder;
    // Lies beside the text cases in each file, but only the insert uses it: the letter stands at 1
    // with height 2, and the scale of 100 makes that 0.1 m and 0.2 m. With the normal along -y,
    // the upward direction of the block becomes z.
    const std::string block = "0\nSECTION\n2\nBLOCKS\n0\nBLOCK\n2\nB\n0\nTEXT\n10\n1\n40\n2\n1\nI\n0\nENDBLK\n0\nENDSEC\n";
    const struct {
        const char *what, *entity;
        // Lines of an MTEXT lie 5/3 of the height apart, so 300 gives 500. Hung from its top at
        // 2000, the first line stands on 1700 and the second on 1200, reaching up to 1500. In the
        // last case the text runs along y and hangs at its lower right corner, so its top points
        // to -x: 1 - 0.3 = 0.7.
        Vector_c foot, top;  // metres
    } cases[] = {
        {"text", "TEXT\n10\n1000\n20\n2000\n40\n500\n1\nI", {1, 2, 0}, {1, 2.5, 0}},
        {"turned", "TEXT\n10\n1000\n20\n2000\n40\n500\n50\n90\n1\nI", {1, 2, 0}, {0.5, 2, 0}},
        {"in a block that stands upright", "INSERT\n2\nB\n10\n0\n20\n0\n41\n100\n42\n100\n210\n0\n220\n-1", {0.1, 0, 0}, {0.1, 0, 0.2}},
        {"second line", "MTEXT\n10\n1000\n20\n2000\n40\n300\n71\n1\n1\n{\\fArial|b0;}\\PI", {1, 1.2, 0}, {1, 1.5, 0}},
        {"behind a letter of no code page", "MTEXT\n10\n1000\n20\n2000\n40\n300\n71\n1\n1\n\\U+00A0\\PI", {1, 1.2, 0}, {1, 1.5, 0}},
        {"below right", "MTEXT\n10\n1000\n20\n2000\n40\n300\n11\n0\n21\n1\n71\n9\n1\nI", {1, 2, 0}, {0.7, 2, 0}}};
    for (const auto& [what, entity, foot, top] : cases) {
        writeFile(folder / "text.dxf", block + "0\nSECTION\n2\nENTITIES\n0\n" + entity + "\n0\nENDSEC\n0\nEOF\n");
        const auto file = ReferenceFile::Open(folder / "text.dxf", {.cache = false});
        ASSERT_TRUE(file) << what;
        geometry::Extrema_c expected;
        // Both points are added because a turned letter has its top on the lower side in x; the
        // box sorts that out for each axis.
        expected.Add(foot);
        expected.Add(top);
        constexpr double beside = 0.25;  // the letter has room on both sides
        EXPECT_LT(geometry::Distance(file->GetBox().min, expected.min), beside) << what;
        EXPECT_LT(geometry::Distance(file->GetBox().max, expected.max), beside) << what;
        std::filesystem::remove(folder / "text.dxf");
    }
}

// What the converter makes of the binary drawing has a part's mark beside its block.
TEST(ReferenceFile, ReadsBinaryDrawingsThroughAConverter) {
    const TemporaryFolder folder;
    writeFile(folder / "plan.dwg", "AC1032 binary");
    std::string error;
    EXPECT_FALSE(ReferenceFile::Open(folder / "plan.dwg", {.cache = false}, {}, &error));
    // Without a converter the message has to name what is needed.
    EXPECT_NE(error.find("converter"), std::string::npos) << error;

    // The literal is split behind \xFC because the digits 12 would otherwise be read as part of
    // the hexadecimal number. That byte is ü in the Western code page. The two codes D83D and DD29
    // are halves of one character and must be joined, while \U+22 has too few digits and stays as
    // written.
    writeFile(folder / "made.dxf",
              "0\nSECTION\n2\nENTITIES\n0\nINSERT\n2\nBEAM\n66\n1\n0\nATTRIB\n2\nMARK\n1\nB\xFC"
              "12 \\U+2205\\U+D83D\\U+DD29 \\U+22\n0\nSEQEND\n"
              "0\nENDSEC\n0\nEOF\n");
    // Plays the converter: it is called with the drawing first and the result second, and copies
    // the prepared file from the folder of the drawing.
    writeFile(folder / "converter", "#!/bin/sh\ncp \"${1%/*}/made.dxf\" \"$2\"\n");
    std::filesystem::permissions(folder / "converter", std::filesystem::perms::owner_all);
    setenv("LINEARA_DWG_CONVERTER", (folder / "converter").c_str(), 1);
    const auto file = ReferenceFile::Open(folder / "plan.dwg", {.cache = false}, {}, &error);
    // Cleared before the assertions, which could leave the test early and pass the setting on to
    // the tests behind it.
    unsetenv("LINEARA_DWG_CONVERTER");
    ASSERT_TRUE(file) << error;
    ASSERT_EQ(file->GetCount(), 1);
    AttributeTableRow row;
    ASSERT_TRUE(file->FillRow(file->GetFirst(), row));
    EXPECT_EQ(row.pairs.back(), (std::pair<std::string, std::string>("MARK", "Bü12 ∅🔩 \\U+22")));
}

TEST(ReferenceFile, ReadsStepAndIges) {
    // The folder goes in front of the old path, so this program is found before another one of the
    // same name.
    setenv("PATH", (runFolder() + "/bin:" + std::getenv("PATH")).c_str(), 1);  // with the program that reads them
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

    std::string broken = stepBlock();
    broken.replace(broken.find("=LINE('',#100"), 13, "=LINE('',$");
    // One file ends too early; the other is complete to its end, but one line has lost the
    // reference to its point. Both must be refused as damaged rather than shown in part.
    for (const std::string& damaged : {stepBlock().substr(0, 4000), broken}) {
        writeFile(folder / "damaged.stp", damaged);
        EXPECT_FALSE(ReferenceFile::Open(folder / "damaged.stp", {.cache = false}, {}, &error));
        EXPECT_NE(error.find("damaged"), std::string::npos) << error;
    }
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
    // A new identifier makes this another object: the old duct counts as deleted and the new one
    // as added, however alike they are.
    change("'1avctVUKr0kugbFTf53O9L',#5,'Duct 7'", "'2avctVUKr0kugbFTf53O9L',#5,'Duct 8'");
    writeFile(folder / "1.ifc", ifcHouse);
    writeFile(folder / "2.ifc", later);
    const auto before = ReferenceFile::Open(folder / "1.ifc", {.cache = false}),
               after = ReferenceFile::Open(folder / "2.ifc", {.cache = false});
    ASSERT_TRUE(before && after);
    const auto compared = [&](const bool(&options)[4]) {
        // Only the kinds are collected, with their repeats, so the order in which the comparison
        // reports them does not matter.
        std::multiset<int> changes;
        for (const auto& [guid, kind] : after->Compare(*before, options)) changes.insert(kind);
        return changes;
    };
    // Four results from three objects: the duct counts twice, the wall is modified by its fire
    // rating and the building is unchanged. The added 0 makes plain integers of the constants, so
    // that both sets have the same type.
    EXPECT_EQ(compared({false, false, false, false}),
              (std::multiset{CHANGE_NEW + 0, CHANGE_MODIFIED + 0, CHANGE_DELETED + 0, CHANGE_NONE + 0}));
    // With the first two options set the changed fire rating no longer counts, and the wall joins
    // the building as unchanged. New and deleted objects are reported all the same.
    EXPECT_EQ(compared({true, true, false, false}), (std::multiset{CHANGE_NEW + 0, CHANGE_DELETED + 0, CHANGE_NONE + 0, CHANGE_NONE + 0}));
}

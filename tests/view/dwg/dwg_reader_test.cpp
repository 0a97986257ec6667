/*
 * Checks the reading of drawings by writing small ones as text, in pairs of a code and a value,
 * and looking at what they become. dwgReadSymbolDrawing returns lines and triangles with their
 * colours, while dwgReadFile puts construction lines, points or parts into the model, depending on
 * the entities and its options, and answers false when nothing could be taken over. The fixture
 * writes the drawing and fetches the records made from it.
 */
#include "view/dwg/dwg_reader.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/grid.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "geometry/vector_math.h"
#include "support/system.h"

namespace {

class DwgReader : public testing::Test {
protected:
    DwgReader() { system.NewModel(); }

    // Puts each word on a line of its own, so no value may contain a blank. Each call writes over
    // the same path, and an earlier drawing is gone after the next one.
    std::string Drawing(const std::string& entities) {  // codes and values, with blanks between them
        const std::string path = system / "drawing.dwg";
        std::istringstream words("0 SECTION 2 ENTITIES " + entities + " 0 ENDSEC 0 EOF");
        std::ofstream file(path);
        for (std::string word; words >> word;) file << word << '\n';
        return path;
    }
    template <class Record_t>
    static std::vector<Record_t> All(int type) {
        std::vector<Record_t> records;
        for (const int id : productmodel::Structural().ObjectIds(type)) records.push_back(*model::store::Db().Get<Record_t>(id));
        return records;
    }

    const std::string redSquare = "0 3DFACE 62 1 10 0 20 0 11 100 21 0 12 100 22 100 13 0 23 100 ";
    System system;
};

}  // namespace

TEST(DwgColours, GoByHueAndShade) {
    // Indices 0 and 256 take their colour from elsewhere in a drawing, so they give the default.
    const std::pair<int, dwgColour_t> cases[] = {{0, {}},           {5, {0, 0, 1}},         {9, {0.7, 0.7, 0.7}},   {11, {1, 0, 0}},
                                                 {94, {0, 0.6, 0}}, {175, {0.2, 0.2, 0.8}}, {252, {0.5, 0.5, 0.5}}, {256, {}}};
    for (const auto& [index, colour] : cases)
        for (const int i : {0, 1, 2}) EXPECT_NEAR(dwgColourFromIndex(index)[i], colour[i], 1e-9) << index;
}

TEST_F(DwgReader, ASymbolHasTheLinesAndTrianglesOfItsFile) {
    const dwgSymbolDrawing_t symbol =
        dwgReadSymbolDrawing(Drawing(redSquare + "0 LWPOLYLINE 62 5 90 2 10 1 20 2 10 3 20 4 210 0 220 0 230 -1"));
    ASSERT_EQ(symbol.lines.size(), 1u);
    ASSERT_EQ(symbol.triangles.size(), 2u);
    EXPECT_EQ(symbol.lines[0][1], (Vector_c{-3, 4, 0})) << "seen from below";
    EXPECT_EQ(symbol.triangles[1], (std::array<Vector_c, 3>{{{0, 0, 0}, {100, 100, 0}, {0, 100, 0}}}));
    EXPECT_EQ(symbol.lineColours[0], (dwgColour_t{0, 0, 1}));
    EXPECT_EQ(symbol.triangleColours[0], (dwgColour_t{1, 0, 0}));
}

TEST_F(DwgReader, ImportsConstructionLinesOrParts) {
    const std::string file = Drawing(redSquare + "70 2 0 LINE 62 3 39 50 10 0 20 0 11 1000 21 0");  // one edge of the face is hidden
    ASSERT_TRUE(dwgReadFile(file, {.scale = 2, .offset = {0, 0, 7}}));
    const auto lines = All<db_construction_s>(DB_LINE);
    // The face gives three edges, as bit 2 of code 70 hides the second one. Thickness 50 of the
    // line makes it an upright rectangle with four edges, whose top lies at 50 * 2 + 7 = 107.
    ASSERT_EQ(lines.size(), 3u + 4u);
    EXPECT_EQ(lines[4].p[1], (Vector_c{2000, 0, 107})) << "the upper edge of the thick line";

    ASSERT_TRUE(dwgReadFile(file, {.scale = 2, .createParts = true, .lineProfile = "PL10", .faceProfile = "PL8"}));
    const auto parts = All<db_part_s>(DB_PART);
    ASSERT_EQ(parts.size(), 2u);
    EXPECT_EQ(parts[0].profile, "PL8");
    // The height 50 is scaled by 2 and becomes the second measure of the profile.
    EXPECT_EQ(parts[1].profile, "PL10*100");
    EXPECT_EQ(models().GetReferenceLine(parts[1].id).back(), (Vector_c{2000, 0, 0}));

    const std::string inInches = system / "inches.dxf";
    writeFile(inInches,
              "0\nSECTION\n2\nHEADER\n9\n$INSUNITS\n70\n1\n0\nENDSEC\n0\nSECTION\n2\nENTITIES\n0\nLINE\n"
              "10\n0\n20\n0\n11\n120\n21\n0\n0\nENDSEC\n0\nEOF\n");
    ASSERT_TRUE(dwgReadFile(inInches, {}));
    // Unit 1 in the header means inches: 120 * 25.4 = 3048.
    EXPECT_EQ(All<db_construction_s>(DB_LINE).back().p[1], (Vector_c{3048, 0, 0})) << "10 feet";

    EXPECT_FALSE(dwgReadFile(system / "none.dwg", {}));
    EXPECT_NE(fenestra::drive::Text("Message dialog", "message_text").find("none.dwg"), std::string::npos);

    EXPECT_FALSE(dwgReadFile(Drawing("0 LINE 10 3500000000 20 0 11 3500001000 21 0"), {.scale = 1000}));
    EXPECT_NE(fenestra::drive::Text("Message 2 dialog", "message_text").find("too far away"), std::string::npos);
}

TEST_F(DwgReader, PointsOfASurveyorComeAsPoints) {  // but for those that a dimension keeps its places with
    const std::string file = Drawing("0 POINT 8 STUBS 10 12 20 6 30 0.1 0 POINT 8 Defpoints 10 1 20 1");
    const size_t before = All<db_point_s>(DB_POINT).size();
    ASSERT_TRUE(dwgReadFile(file, {.scale = 1000, .offset = {5, 0, 0}}));
    const auto points = All<db_point_s>(DB_POINT);
    ASSERT_EQ(points.size(), before + 1);
    // The scale comes before the offset: 12 * 1000 + 5 = 12005.
    EXPECT_EQ(points.back().p, (Vector_c{12005, 6000, 100}));
    EXPECT_EQ(points.back().kind, 1) << "which is seen and snapped to";
}

TEST_F(DwgReader, AFaceThatIsBentBecomesTwoPlates) {  // one would miss a corner by 800 mm
    const std::string file = Drawing("0 3DFACE 10 0 20 0 11 2000 21 0 12 2000 22 2000 32 800 13 0 23 2000 " + redSquare);
    ASSERT_TRUE(dwgReadFile(file, {.createParts = true, .faceProfile = "PL8"}));
    const auto plates = All<db_part_s>(DB_PART);
    // Two triangles for the bent face and one plate for the flat square.
    ASSERT_EQ(plates.size(), 3u);
    for (const int i : {0, 1}) EXPECT_EQ(plates[size_t(i)].contour.size(), 3u);
}

TEST_F(DwgReader, ALineWithAHeightGetsAProfileOfTheCatalog) {
    const std::string file = Drawing("0 LINE 39 100 10 0 20 0 11 1000 21 0");
    // The thickness 100 replaces or supplies the height of a plate or a plain rectangle, while
    // IPE200 keeps the section from the catalog.
    for (const auto& [given, made] : {std::pair("PL10", "PL10*100"), {"PL50*50", "PL50*100"}, {"IPE200", "IPE200"}, {"300", "300*100"}}) {
        EXPECT_TRUE(dwgReadFile(file, {.createParts = true, .lineProfile = given})) << given;
        EXPECT_EQ(All<db_part_s>(DB_PART).back().profile, made);
    }
    EXPECT_FALSE(dwgReadFile(file, {.createParts = true, .lineProfile = "IPE2000"}));
    EXPECT_NE(fenestra::drive::Text("Message 2 dialog", "message_text").find("Left out: 1"), std::string::npos);
    EXPECT_FALSE(dwgReadFile(Drawing("0 3DSOLID 8 0"), {})) << "nothing of it can be read";

    for (const std::string kind : {"MLINE", "3DSOLID"}) {  // walls of an architect, among others
        // The line can be read, so the call succeeds although it reports the other entity.
        EXPECT_TRUE(dwgReadFile(Drawing("0 LINE 10 0 20 0 11 1000 21 0 0 " + kind + " 8 0"), {}));
        EXPECT_NE(fenestra::drive::Text("Message 1 dialog", "message_text").find("were left out"), std::string::npos) << kind;
        // Closed so that the next round cannot read the message of this one.
        fenestra::drive::CloseFrame("Message 1 dialog");
    }
}

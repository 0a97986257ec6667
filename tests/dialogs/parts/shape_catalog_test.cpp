#include <gtest/gtest.h>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "dialogs/parts/item_shapes.h"
#include "support/folders.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

constexpr const char* catalog = "diaSelectShapeCatalogDialog";

std::string blockOfFaces(int x, int y, int z) {  // a drawing in millimetres
    constexpr int faces[6][4] = {{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}};
    std::string text = "0\nSECTION\n2\nENTITIES\n";
    for (const auto& face : faces) {
        text += "0\n3DFACE\n8\n0\n";
        for (int i = 0; i < 4; ++i)
            for (int axis = 0; axis < 3; ++axis)
                text += std::to_string(10 * (axis + 1) + i) + '\n' +
                        std::to_string(face[i] >> axis & 1 ? (axis == 0   ? x
                                                              : axis == 1 ? y
                                                                          : z)
                                                           : 0) +
                        '\n';
    }
    return text + "0\nENDSEC\n0\nEOF\n";
}

}  // namespace

TEST(ShapeCatalog, TakesShapesFromFilesAndGivesThemToItems) {
    System system;
    system.NewModel();
    writeFile(system / "Anchor.dxf", blockOfFaces(100, 200, 50));
    ASSERT_TRUE(drive::RunAction("ConcreteItemProperties"));
    system.Press("diaConcreteBrepPart", "select_shape");
    drive::AnswerFile("Import", system / "Anchor.dxf");
    system.Press(catalog, "import");
    const std::vector<db_shape_s> shapes = diaGetShapes();
    ASSERT_EQ(shapes.size(), 1u);
    EXPECT_EQ(shapes[0].faces.size(), 6u) << "whole faces, no triangles";
    EXPECT_EQ(std::pair(shapes[0].name, shapes[0].solid), std::pair(std::string("Anchor"), 1));

    ASSERT_TRUE(drive::SelectRows(catalog, "TableShapes", {1}));
    drive::AnswerFile("Export", system / "copy");
    system.Press(catalog, "export");
    system.Press(catalog, "ok");
    EXPECT_EQ(drive::Text("diaConcreteBrepPart", "shape"), "Anchor");

    system.Press("diaConcreteBrepPart", "apply");
    system.Run("acmd_create_part_by_two_points", "concrete_item", {"pos#0:0:0", "pos#1000:0:0"});
    const auto length = [item = productmodel::Structural().ObjectIds(DB_PART).at(0)] {
        geometry::Extrema_c box;
        EXPECT_TRUE(models().GetExtrema(item, 3, box));
        return box.max.x - box.min.x;
    };
    EXPECT_NEAR(length(), 100, 0.1);
    writeFile(system / "Anchor.dxf", blockOfFaces(300, 200, 50));
    std::string name;
    EXPECT_EQ(diaImportShape(system / "Anchor.dxf", true, name), SHAPE_IMPORTED);
    models().CommitChanges();
    EXPECT_NEAR(length(), 300, 0.1);
    for (const auto& [action, expected] : {std::pair("Undo", 100), {"Redo", 300}}) {
        ASSERT_TRUE(drive::RunAction(action));
        EXPECT_NEAR(length(), expected, 0.1) << action;
    }
}

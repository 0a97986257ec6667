/*
 * Takes a reference model that shows an IFC file through its exported calls: making and moving it,
 * listing its pieces, splitting it into objects and reading the attributes of one piece. A piece
 * is named by the model's id together with a number, where 0 stands for the whole. The steps build
 * on each other, so the later positions count on the move made near the start.
 */
#include "openapi/model/reference_exports.h"

#include <gtest/gtest.h>

#include <memory>

#include "corpa/model/reference_shapes.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "intakor/attribute_row.h"
#include "openapi/model/enumeration.h"
#include "support/ifc_house.h"
#include "support/system.h"

TEST(NetReferenceModels, ComeBackAndTellOfTheirObjects) {
    System system;
    system.NewModel();
    writeFile(system / "house.ifc", ifcHouse);
    dotReferenceModel_t house{};
    house.position = {1000, 0, 500};
    house.scale = 1;
    house.isVisible = 0;
    dotWrite(house.file, system / "house.ifc");
    dotWrite(house.texts[1], "second");
    ASSERT_EQ(dotExportCreateReferenceModel(&house), 1);
    const int id = house.head.object.id;
    house.position = {2000, 0, 500};
    EXPECT_EQ(dotExportModifyReferenceModel(&house), 1);
    dotReferenceModel_t read{};
    read.head.object.id = id;
    ASSERT_EQ(dotExportSelectReferenceModel(&read), 1);
    EXPECT_EQ(std::tuple(read.position, read.isVisible, dotRead(read.texts[1])),
              std::tuple(Vector_c{2000, 0, 500}, 0, std::string("second")));

    using Pieces_t = std::vector<std::pair<int, int>>;
    // Lists only the direct children of a piece: asking for 0 gives the building alone, and asking
    // for the building gives the two pieces in it.
    const auto contentOf = [](int object, int piece) {
        auto record = std::make_unique<dotEnumerateObjectsRecord_s>();
        record->kind = ENUMERATE_REFERENCE;
        record->object = {object, piece, {}};
        EXPECT_EQ(dotExportEnumerateObjects(record.get()), 1);
        Pieces_t found;
        for (int i = 0; i < record->count; ++i) found.push_back({record->rows[i].id, record->rows[i].second});
        return found;
    };
    EXPECT_EQ(contentOf(id, 0), (Pieces_t{{id, 1}})) << "the building";
    EXPECT_EQ(contentOf(id, 1), (Pieces_t{{id, 2}, {id, 3}})) << "the wall and the duct";
    read.scale = -1;
    EXPECT_EQ(dotExportModifyReferenceModel(&read), 0);

    // One that shows another file leaves those that show the first one alone, also where its pieces are objects of the model
    dotReferenceModel_t other = house;
    ASSERT_EQ(dotExportCreateReferenceModel(&other), 1);
    // After this the top piece is an object with an id of its own, and its content is found under
    // that id with piece 0.
    ASSERT_GT(model::SubdivideReference(other.head.object.id), 0);
    const Pieces_t top = contentOf(other.head.object.id, 0);
    ASSERT_EQ(top.size(), 1u);
    EXPECT_NE(top[0].first, other.head.object.id) << "an object of its own";
    EXPECT_EQ(contentOf(top[0].first, 0).size(), 2u);
    dotWrite(other.file, system / "later.ifc");
    EXPECT_EQ(dotExportModifyReferenceModel(&other), 1);
    ASSERT_EQ(dotExportSelectReferenceModel(&read), 1);
    EXPECT_EQ(dotRead(read.file), system / "house.ifc");

    // The duct, from a work plane that is turned by a quarter
    const geometry::SystemScope turned{geometry::CoordinateSystem({0, 0, 500}, {0, 1, 0}, {-1, 0, 0})};
    dotReferenceModelObjectAttribute_t duct{};
    duct.referenceModel = id;
    duct.piece = 3;
    ASSERT_EQ(dotExportCreateReferenceModelObjectAttributeEnumerator(&duct), 1);
    EXPECT_EQ(duct.type, Intaka::ATTRIBUTE_OBB);
    ASSERT_EQ(dotExportCreateReferenceModelObjectAttribute(&duct), 1);
    EXPECT_EQ(dotRead(duct.product[0]), "Duct 7");
    // The turned x axis is the model's y, and its y axis is the model's -x. In the model the duct
    // is thus at (2000, -150, 2850), which is the house's position {2000, 0, 500} plus (0, -150,
    // 2350) in the file.
    EXPECT_NEAR(duct.location.x, -150, 1e-3);
    EXPECT_NEAR(duct.location.y, -2000, 1e-3);
    EXPECT_NEAR(duct.location.z, 2350, 1e-3);
    // Only the size counts here, since the direction of the box's axis may be either way.
    EXPECT_NEAR(std::abs(duct.values[1]), 4000, 1e-3);
    duct.piece = 9;
    EXPECT_EQ(dotExportCreateReferenceModelObjectAttribute(&duct), 0);

    dotReferenceModelObject_t piece{};
    piece.head.object.id = id;
    piece.head.object.second = 2;
    ASSERT_EQ(dotExportSelectReferenceModelObject(&piece), 1);
    EXPECT_EQ(std::tuple(piece.referenceModel, piece.identity[0], piece.identity[1]), std::tuple(id, id, 2));
}

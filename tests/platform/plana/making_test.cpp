#include <cmath>

#include "corpa/objects/rules.h"
#include "corpa/objects/solid_source.h"
#include "corpa/records/part.h"
#include "drawings_fixture.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"
#include "platform/indexa/catalog_fixture.h"

using model::store::Db;

namespace {

struct ObjectDrawings : Drawings {  // with parts to draw
    ObjectDrawings() {
        options.values["QZ_PROFDB"] = runFolder() + "/catalogs/";
        catalogs::options::SetInstance(&options);
        EXPECT_TRUE(catalogs::OpenCatalogs(folder.path().string()));
        model::objects::UseRules();
        model::objects::GiveSolids();
        geometry::SetCurrent({});
    }
    ~ObjectDrawings() override {
        catalogs::CloseCatalogs();
        catalogs::options::SetInstance(nullptr);
    }

    model::Model_i* library = model::Model_i::Get();

    int Beam(const Vector_c& a, const Vector_c& b, const std::string& profile = "IPE300") {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        part.name = "BEAM";
        return library->CreateBeam(part, a, b);
    }
    int Bolts(const Ids_t& parts, const Vector_c& a, const Vector_c& b, const std::string& distances) {
        db_bolt_s bolts;
        bolts.size = 20;
        bolts.hole = 22;
        bolts.standard = "7990";
        bolts.distX = distances;
        bolts.distY = "0";
        bolts.shape = 1;
        return library->CreateBolts(bolts, parts, a, b);
    }
    void Number() {
        numbering::Settings_s settings;
        EXPECT_TRUE(library->CreateNumberer()->Run(settings, {}, std::make_shared<numbering::Lock_s>(), nullptr));
    }
    int MakeDrawing(int kind, int object) {  // in the order of the application
        if (!all.CanHaveDrawing(kind, object)) return 0;
        std::string name;
        all.BeginCreationScope();
        if (!all.GetDrawingName(kind, object, 1, name)) return all.EndCreationScope(), 0;
        all.SetDrawingDatabaseName(name);
        all.BeginCreation();
        all.OpenTables(1);
        all.BeginEventScope();
        all.SetEventMode(269, 55, 8);
        const std::string texts[4] = {"Beam", "First", "Second", "Third"};
        int drawing = 0;
        if (all.CreateDrawing(name, object, kind, "", texts)) {
            all.FinishContent();
            all.PlaceContent();
            drawing = all.StoreDrawing(name, object, kind, 0, texts, 1);
        }
        all.EndEventScope();
        all.EndCreation();
        all.CloseTables();
        all.EndCreationScope();
        return drawing;
    }
    std::vector<double> Values(int view) {  // of its straight dimensions, as they are measured
        std::vector<double> values;
        for (const int id : all.GetObjectIds(GR_O_DIMENSION, view)) {
            drDimension_s d;
            all.ReadRecord(id, d);
            values.push_back(std::round(std::abs(geometry::Dot(d.points[1] - d.points[0], {d.direction.y, -d.direction.x, 0}))));
        }
        std::ranges::sort(values);
        return values;
    }
    Options_c options;
};

}  // namespace

TEST_F(ObjectDrawings, FollowTheirPartAndKeepWhatTheUserPlaced) {
    const int beam = Beam({0, 0, 0}, {3000, 0, 0});
    ASSERT_TRUE(beam);
    ASSERT_TRUE(Bolts({beam}, {500, 50, 0}, {1000, 50, 0}, "200"));
    Number();
    const int drawing = MakeDrawing(drawings::KIND_SINGLE_PART, beam);
    ASSERT_TRUE(drawing);
    EXPECT_EQ(all.GetModelObjectOfDrawing(drawing), beam);
    EXPECT_EQ(all.GetDrawingOfObject(beam), drawing);
    EXPECT_EQ(all.GetModelObjects(drawing), Ids_t{beam});

    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    const Ids_t views = all.GetViews();
    ASSERT_FALSE(views.empty());
    const int front = all.GetWorldOfView(views.front());
    EXPECT_EQ(Values(front), (std::vector<double>{100, 200, 200, 300, 500, 2300, 3000}));

    // Everything stands on the sheet, and no view on another one
    drExtents_s sheet;
    ASSERT_TRUE(all.GetDrawingExtents(sheet));
    for (const int id : views) {
        const drFrame_s frame = all.GetViewFrame(id);
        EXPECT_GE(frame.origin.x, 0);
        EXPECT_GE(frame.origin.y, 0);
        EXPECT_LE(frame.origin.x + frame.width, sheet.width);
        EXPECT_LE(frame.origin.y + frame.height, sheet.height);
    }

    // A mark of the user's
    drPart_s part;
    ASSERT_TRUE(all.ReadPartRecord(beam, front, part));
    const auto mark = all.GetMark(0, front);
    mark->Fields().part = part.id;
    mark->Fields().model = beam;
    mark->Fields().base.point = {1500, 0, 0};
    mark->SetContent("");
    ASSERT_TRUE(mark->Insert());
    mark->SetPosition({1234, 567, 0});
    ASSERT_TRUE(mark->Modify());
    ASSERT_TRUE(all.CloseDrawing("save"));

    // The beam grows
    db_part_s record;
    record.id = beam;
    const std::unique_ptr<productmodel::DbStructCrud_i> crud(productmodel::CrudObject_c::CreateDbStructCrud());
    ASSERT_TRUE(crud->Read(record));
    db_point_s end;
    end.id = record.end;
    ASSERT_TRUE(crud->Read(end));
    end.p.x = 3500;
    ASSERT_TRUE(crud->Update(end));
    Db(1).Journal().Commit();
    int keep = 0;
    ASSERT_TRUE(all.UpdateDrawing(drawing, 1, keep));
    EXPECT_EQ(all.GetActiveDrawingId(), 0);

    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    EXPECT_EQ(Values(front), (std::vector<double>{100, 200, 200, 300, 500, 2800, 3500}));
    Vector_c at;
    ASSERT_TRUE(all.GetMark(mark->GetId())->GetPosition(at));
    EXPECT_EQ(at, (Vector_c{1234, 567, 0}));
    EXPECT_NEAR(all.GetMark(mark->GetId())->GetBasePoint().point.x, 1750, 1) << "its leader line follows the part";
}

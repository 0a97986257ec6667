/*
 * Sets up a drawing test with profile catalogs, a model and helpers that put parts, bolts and
 * drawings into it. The constructor installs the options before it opens the catalogs, and the
 * destructor closes the catalogs before it takes the options away. A test builds parts with Beam
 * and Bolts, calls Number, and then gets a drawing from MakeDrawing, which returns 0 where none
 * came about.
 */
#pragma once

#include <cmath>

#include "corpa/objects/rules.h"
#include "corpa/objects/solid_source.h"
#include "corpa/records/part.h"
#include "drawings_fixture.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"
#include "platform/indexa/catalog_fixture.h"

struct ObjectDrawings : Drawings {  // with parts to draw
    ObjectDrawings() {
        options.values["QZ_PROFDB"] = runFolder() + "/catalogs/";
        catalogs::options::SetInstance(&options);
        EXPECT_TRUE(catalogs::OpenCatalogs(folder.path().string()));
        model::objects::UseRules();
        model::objects::GiveSolids();
        geometry::SetCurrent({});
    }
    // The options are a member of this object, so the global pointer to them has to be cleared
    // before they are destroyed.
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
        // A refused name ends the creation scope at once, because the other scopes and the tables
        // are not open yet.
        if (!all.GetDrawingName(kind, object, 1, name)) {
            all.EndCreationScope();
            return 0;
        }
        all.SetDrawingDatabaseName(name);
        all.BeginCreation();
        all.OpenTables(1);
        all.BeginEventScope();
        all.SetEventMode(269, 55, 8);
        const std::string texts[4] = {"Beam", "First", "Second", "Third"};
        int drawing = 0;
        // If the creation fails, drawing stays 0 and the closing calls below still run, so what
        // was begun is also ended.
        if (all.CreateDrawing(name, object, kind, "", texts)) {
            if (all.NeedsPostCreation(kind, nullptr, object)) all.PostCreation(true);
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
            // The direction turned by a quarter gives the normal, and only the distance along it
            // counts: for direction (0, 1, 0) the normal is (1, 0, 0), so points at (0, 0) and
            // (3000, 40) measure 3000.
            values.push_back(std::round(std::abs(geometry::Dot(d.points[1] - d.points[0], {d.direction.y, -d.direction.x, 0}))));
        }
        std::ranges::sort(values);
        return values;
    }
    OptionTable_c options;
};

/*
 * Gives a test an empty model in a temporary folder with the drawing library attached, and helpers
 * that put small drawings into it. The services start once per process, while the store is cleared
 * before and after a test. Draw opens the creation scope and the tables, runs the caller's
 * function and then stores what that function inserted, so AddView and AddLine are called from
 * inside it.
 */
#pragma once

#include <gtest/gtest.h>

#include "corpa/model/model.h"
#include "corpa/objects/co_creator.h"
#include "corpa/records/crud.h"
#include "corpa/store/store.h"
#include "fundora/directory.h"
#include "plana/drawings.h"
#include "plana/records.h"
#include "support/folders.h"
#include "voluma/query_interface.h"

struct Drawings : testing::Test {  // a model of its own, with its folder, and the drawing library on it
    Drawings() {
        // A function-local static is initialised once per process, so later fixtures reuse the
        // registration and the tables.
        static const bool started = [] {
            setenv("GRK_FONTPATH", (runFolder() + "/fonts").c_str(), 1);
            drawings::ModelAdapter_c::Register(model::Model_i::Get(), model::GetCoCreatorInterface(), solids::GetQueryInterface(),
                                               productmodel::CrudObject_c::CreateDbStructCrud(), &productmodel::Structural());
            drawings::Drawings_i::Get()->InitialiseServices();
            drawings::Drawings_i::Get()->InitialiseTables();
            return true;
        }();
        EXPECT_TRUE(started);
        db_set_jobname(folder.path().string(), "model");
        model::store::Db(1).Clear();
        all.ModelOpenBegin();
    }
    ~Drawings() override {
        all.ModelOpenBegin();
        model::store::Db(1).Clear();
        // Members are destroyed after this body, so the job name lets go of the folder before the
        // folder's own destructor runs.
        db_set_jobname("", "");
    }

    // A stored general arrangement drawing that `fill` has drawn; answers its identifier.
    template <class Fill>
    int Draw(const std::string& name, Fill fill) {
        all.BeginCreationScope();
        all.OpenTables();
        fill();
        const int drawing = all.StoreDrawing(name, 0, drawings::KIND_GENERAL, 0, {"Plan", "First", "", ""}, 1);
        all.CloseTables();
        all.EndCreationScope();
        return drawing;
    }
    int AddView(Vector_c origin = {100, 100, 0}, double scale = 10) {  // answers its world
        grclaView_c view;
        view.Fields().origin = origin;
        view.Fields().scale = scale;
        view.Fields().box = geometry::Extrema_c{{0, 0, -100}, {1000, 500, 100}};
        EXPECT_TRUE(view.Insert());
        return view.GetWorld();
    }
    int AddLine(int view, Vector_c a, Vector_c b) {
        drLine_c line;
        line.SetView(view);
        line.SetPoints(a, b);
        EXPECT_TRUE(line.Insert());
        return line.GetId();
    }

    // Default member initialisers run before the constructor's body, which already uses both of
    // these.
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    TemporaryFolder folder;
};

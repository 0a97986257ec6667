/*
 * Runs the analysis library against a model in store 1 and checks how its model set inserts,
 * renames, copies and deletes, and what undo and redo do to it. The fixture hooks the library up
 * to the model, points the store's job at a temporary folder and starts from an empty store.
 * Models are reached through the set by id, their changes get to the store with Commit, and the
 * journal's own Commit closes an undo step.
 */
#include <gtest/gtest.h>

#include "calvix/analysis.h"
#include "calvix/records.h"
#include "corpa/model/model.h"
#include "corpa/objects/co_creator.h"
#include "corpa/records/crud.h"
#include "corpa/store/store.h"
#include "fundora/directory.h"
#include "support/folders.h"

namespace {

using model::store::Db;

struct AnalysisModels : testing::Test {
    AnalysisModels() {
        analysis::ModelAdapter_c::Register(model::Model_i::Get(), model::GetCoCreatorInterface(), &productmodel::Structural());
        db_set_jobname(folder.path().string(), "model");
        Db(1).Clear();
        library.OpenModels();
    }
    ~AnalysisModels() override {
        library.CloseModels();
        // The callbacks capture locals of a test body by reference, and the library object
        // outlasts the fixture, so none may stay behind for the next test.
        library.Callbacks() = {};
        Db(1).Clear();
        db_set_jobname("", "");
    }
    int insert(const std::string& name) {
        auto fresh = library.NewModel();
        fresh->SetName(name);
        return models()->Insert(std::move(fresh));
    }
    analysis::ModelSet_i* models() { return library.GetModelSet(); }

    analysis::Analysis_i& library = *analysis::Analysis_i::Get();
    TemporaryFolder folder;
};

}  // namespace

TEST_F(AnalysisModels, LiveInTheModelAndItsUndoSteps) {
    std::string told;
    library.Callbacks().modelCreated = [&](analysis::AnalysisModel_i* m) {
        told += "+" + m->GetName();
        return true;
    };
    library.Callbacks().modelDeleted = [&](int) {
        told += "-";
        return true;
    };

    const int frame = insert("Frame");
    ASSERT_GT(frame, 0);
    EXPECT_EQ(insert("Frame"), 0) << "the name is taken";
    EXPECT_EQ(insert(""), 0);
    // Ends the first undo step with the insert alone. The settings and the combination below form
    // the second, so the two Step(0) take them back one after the other.
    Db(1).Journal().Commit();

    analysis::AnalysisModel_i* model = models()->Get(frame);
    EXPECT_TRUE(model->SetIterationCount(50));
    EXPECT_FALSE(model->SetIterationCount(0)) << "refused, and the old value stays";
    EXPECT_FALSE(model->SetAnalysisMethod(4));
    EXPECT_TRUE(model->SetDesignCode(5, 7));
    EXPECT_FALSE(model->SetDesignCode(3, 7)) << "timber is class 5";
    ASSERT_TRUE(model->Commit());
    LoadCombination_c combination;
    combination.name = "ULS";
    combination.entries = {{7, 1, 1, 1.5}};
    ASSERT_TRUE(model->InsertCombination(combination, 1));
    Db(1).Journal().Commit();
    EXPECT_EQ(Db(1).Get<db_analysis_model_s>(frame)->iterationCount, 50);
    EXPECT_TRUE(model->SetCurrentCombination(1)) << "to look at: no change that would hold the others";

    Db(1).Journal().Step(0);
    EXPECT_EQ(model->GetIterationCount(), 20) << "the object follows an undo";
    Db(1).Journal().Step(0);
    EXPECT_EQ(models()->Get(frame), nullptr);
    EXPECT_TRUE(models()->GetIds().empty());
    Db(1).Journal().Step(1);
    ASSERT_NE(models()->Get(frame), nullptr);
    EXPECT_TRUE(models()->Delete(frame));
    // One creation and one deletion in all: the refused inserts, the undo and the redo add
    // nothing.
    EXPECT_EQ(told, "+Frame-");
}

TEST_F(AnalysisModels, HaveFoldersOfTheirOwn) {
    const int a = insert("Hall 1/2"), b = insert("Hall 1:2");
    EXPECT_EQ(models()->Get(a)->GetFolder(), folder / "Analysis/Hall 1_2");
    // Slash and colon both turn into an underscore, so this folder would coincide with the first
    // and takes the suffix _2.
    EXPECT_EQ(models()->Get(b)->GetFolder(), folder / "Analysis/Hall 1_2_2");
    writeFile(models()->Get(a)->GetFolder() + "/results.sqlite", "results");
    writeFile(folder / "Analysis/Deleted/results.sqlite", "others");
    const int c = insert("Deleted");
    EXPECT_EQ(models()->Get(c)->GetFolder(), folder / "Analysis/Deleted_2") << "undo may bring back whose results these are";
    ASSERT_TRUE(models()->Get(a)->SetName("Roof") && models()->Get(a)->Commit());
    // Renaming takes the files along.
    EXPECT_EQ(readFile(models()->Get(a)->GetFolder() + "/results.sqlite"), "results");

    const int copy = models()->Copy(a);
    EXPECT_EQ(models()->Get(copy)->GetName(), "Roof (2)");
    EXPECT_EQ(models()->GetPartDefaults()->GetId(), models()->GetPartDefaults()->GetId()) << "made once";
    EXPECT_EQ(models()->GetIds(), (Ids_t{a, b, c, copy})) << "the defaults are in no list";
}

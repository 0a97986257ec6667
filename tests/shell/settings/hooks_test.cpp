/*
 * Checks that a commit reaches the .NET side as one call to the model assembly and then one to
 * that of direct manipulation.
 */
#include <gtest/gtest.h>

#include "corpa/model/model.h"
#include "dotnet/hosting.h"
#include "support/system.h"

TEST(ModelHooks, EachCommitIsTold) {
    System system;
    model::Model_i& model = *model::Model_i::Get();
    int errors = 0;
    std::filesystem::create_directory(system / "hall");
    ASSERT_EQ(model.OpenDatabase({.path = system / "hall/hall.db1", .kind = 1}, errors), model::OPEN_DONE);
    model.SetUpNewModel();
    model.CommitChanges();
    // Drops the calls that opening and setting up the model have caused, so that the comparison
    // below sees those of the phase's commit alone.
    dotnet::TakeCalls();

    model.CreatePhaseHandler()->Add();
    model.CommitChanges();
    std::string calls;
    for (const dotnet::Call_s& call : dotnet::TakeCalls()) calls += call.assembly + '/' + call.method + ' ';
    EXPECT_EQ(calls, "Vorsk.Girdex.Model/OnDbCommit Vorsk.Girdex.DirectManipulation/OnDMDbCommit ");
    model.PrepareClose();
    model.CloseModelData();
    model.CloseDatabase(system / "hall");
}

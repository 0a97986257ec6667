// The services that the reference-model panel finds, and the list that does without it.

#include <gtest/gtest.h>

#include "base/model_library.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/objects/co_reference.h"
#include "corpa/records/types.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/referencemodels/reference_dialog.h"
#include "dialogs/referencemodels/reference_model_services.h"
#include "model/operations/hide_objects.h"
#include "shell/lifecycle/open_model.h"
#include "shell/lifecycle/undo_redo.h"
#include "support/ifc_house.h"
#include "support/model_support.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/libio/draw_views.h"
#include "view/scene/graphics_objects.h"
#include "view/selection/selection_table.h"

namespace {

// Gives each test a new model and two versions of one house. later.ifc differs from house.ifc in a
// single identifier, so a comparison finds an object that only one of them has.
class ReferencePanel : public testing::Test {
protected:
    ReferencePanel() {
        system.NewModel();
        writeFile(system / "house.ifc", ifcHouse);
        std::string other = ifcHouse;
        // 24 is the length of the 22 characters with their two quotes. If ifcHouse no longer
        // contained this identifier, find would return npos and replace would throw.
        other.replace(other.find("'1avctVUKr0kugbFTf53O9L'"), 24, "'2avctVUKr0kugbFTf53O9L'");
        writeFile(system / "later.ifc", other);
    }
    // Inserts at (1000, 2000, 0) with scale 2; the rotation is in radians. The changes are
    // committed before the ids are returned, and a file that can't be read has no id among them.
    std::vector<int> Insert(const std::vector<std::string>& files, double rotation = 0) {
        const auto ids = rmuiCreateInsertion()->InsertReferenceModels("Anna", "C1", {2024, 5, 6, 7, 8, 9}, files, 1000, 2000, 0, {}, "P",
                                                                      "2", 2, "House", "", "", rotation);
        models().CommitChanges();
        return ids;
    }
    System system;
};

}  // namespace

TEST_F(ReferencePanel, InsertsShowsAndHides) {
    system.Answer("work area", 0);
    const std::vector<int> ids = Insert({system / "house.ifc", system / "missing.ifc"}, M_PI / 2);
    ASSERT_EQ(ids.size(), 1u) << "a file that can't be read leaves no model behind";
    EXPECT_EQ(models().GetReferenceModels().size(), 1u);
    const geometry::Extrema_c box = model::GetReferenceBox(ids[0]);  // twice as large, and turned by a quarter
    // A quarter turn takes (x, y) to (-y, x). At scale 2 the house reaches 8000 along its own x
    // and 4200 along its own y, so it ends at y = 10000 and begins at x = -3200.
    EXPECT_NEAR(box.max.y, 2000 + 8000, 0.01);
    EXPECT_NEAR(box.min.x, 1000 - 4200, 0.01);
    const auto attributes = models().CreateReferenceService()->GetAttributes(ids);
    ASSERT_EQ(attributes.size(), 1u);
    EXPECT_EQ(attributes[0].texts.size(), 7u);

    const auto visibility = rmuiCreateVisibilityHandler();
    std::string calls;
    // The first callback notes "b" and the second "a", so "ba" below shows that each ran once and
    // in which order.
    const auto set = [&](int state) {
        visibility->SetVisibility(
            ids[0], state, [&] { calls += 'b'; }, [&] { calls += 'a'; });
    };
    set(1);
    set(2);
    EXPECT_EQ(calls, "") << "it is shown already, and there is no state 2";
    set(0);
    EXPECT_EQ(calls, "ba");
    EXPECT_EQ(visibility->GetVisibilities(), (std::vector<std::pair<int, int>>{{ids[0], 0}}));
    // The visibility is part of the model's changes, so undo must bring it back to 1.
    cmdPerformUndo();
    EXPECT_EQ(visibility->GetVisibilities(), (std::vector<std::pair<int, int>>{{ids[0], 1}}));
    system.Answer("Reference models", 1);  // there are attributes on it
    EXPECT_EQ(rmuiCreateCommandHandler()->DeleteObjects(ids, true), 1);
    EXPECT_TRUE(models().GetReferenceModels().empty());
}

TEST_F(ReferencePanel, HearsWhatIsDimmedBesideTheSelection) {
    const std::vector<int> ids = Insert({system / "house.ifc"});
    ASSERT_EQ(ids.size(), 1u);
    openShadedView();
    std::string heard;
    // Each entry is 1 if the id is that of the house, followed by the state: "13" is the house in
    // state 3. Another object would show as "03".
    rmuiGetCallbacks()->RegisterCallbacks(
        {}, {}, [&](int id, int state) { heard += std::to_string(id == ids[0]) + std::to_string(state) + " "; }, {}, {}, {}, {}, {});
    // With nothing selected the house itself is dimmed. Once it is selected, the same command
    // brings it back.
    selt_unselect_all();
    EXPECT_EQ(HideUnselectedObjects(), 1);
    selt_select_object(SELT_ADD, ids[0], 0, SEL_REFERENCE);
    HideUnselectedObjects();
    EXPECT_EQ(heard, "13 11 ") << "dimmed, and back again";
    // The callback refers to local variables of this test and must be gone before they are.
    rmuiGetCallbacks()->UnregisterCallbacks();
}

TEST_F(ReferencePanel, APieceThatIsHiddenStaysSoUntilItsViewIsDrawnAsAWhole) {
    const int house = Insert({system / "house.ifc"}).at(0), view = openShadedView();
    // Joins the numbers of the visible pieces, counted from 1. One character per piece holds only
    // below ten pieces, and the size check and substr below rely on that.
    const auto shown = [&] {
        std::string pieces;
        for (int piece = 1; piece <= model::GetReferencePieceCount(house); ++piece)
            if (glIsObjectShown(house, piece, 1, 88, view)) pieces += std::to_string(piece);
        return pieces;
    };
    // The number of the first visible piece is taken from the result instead of assumed, since the
    // house also has a piece that isn't shown.
    const std::string all = shown(), first = all.substr(0, 1);
    ASSERT_EQ(all.size(), 2u) << "a wall and a duct";
    selt_select_object(SELT_ADD, house, std::stoi(first), SEL_REFERENCE);
    EXPECT_EQ(HideSelectedObjects(), 1);
    EXPECT_EQ(shown(), all.substr(1));
    rmReferenceObjectAggregate_c object;
    // Each step runs only if the one before it succeeded. The commit has the house drawn anew, and
    // the hidden piece must stay hidden through that.
    ASSERT_TRUE(object.Select(house) && object.SetScale(3) && object.Modify() && models().CommitChanges());
    EXPECT_EQ(shown(), all.substr(1)) << "drawn anew, as after a change";
    // Refreshing the whole view is what ends the hiding.
    io_refresh_view(view, 0);
    EXPECT_EQ(shown(), all);

    selt_select_object(SELT_ADD, house, std::stoi(first), SEL_REFERENCE);
    constexpr int shift = 16;
    // With Shift held the command works on single pieces: only the selected one stays visible. The
    // key must be released again, as its state would last beyond this command.
    fenestra::drive::HoldKey(shift, true);
    HideUnselectedObjects();
    fenestra::drive::HoldKey(shift, false);
    EXPECT_EQ(shown(), first);
}

TEST_F(ReferencePanel, HearsOfChangesAndColoursThem) {
    const std::vector<int> ids = Insert({system / "house.ifc"});
    ASSERT_EQ(ids.size(), 1u);
    std::string heard;
    rmuiReferenceModelsCallbacks_c& panel = *rmuiGetCallbacks();
    // Only three of the eight callbacks are given; the empty ones must be accepted and never
    // called.
    panel.RegisterCallbacks([&] { heard += "model "; }, {}, {},
                            [&](std::vector<int> chosen) { heard += "selected" + std::to_string(chosen.size()) + " "; }, {}, {}, {},
                            [&] { heard += "attributes "; });
    const auto service = models().CreateReferenceService();
    service->WriteAttributes(ids[0], {{"Title", "Barn"}}, {}, {});
    models().CommitChanges();
    service->WriteAttributes(ids[0], {}, {{"OBJECT_LOCKED", 0}}, {});
    models().CommitChanges();
    // Two writes, each with its own commit, give a single "attributes " in all, and no "model ".
    EXPECT_EQ(heard, "attributes ");
    rmuiCreateVisibilityHandler()->SetVisibility(ids[0], 0, {}, {});
    EXPECT_EQ(heard, "attributes model ");
    panel.UnregisterCallbacks();
    // The visibility changes again, but after unregistering the text must stay as it was.
    rmuiCreateVisibilityHandler()->SetVisibility(ids[0], 1, {}, {});
    EXPECT_EQ(heard, "attributes model ");

    const auto comparison = rmuiCreateComparisonHandler();
    comparison->CompareFileVersions({system / "later.ifc", system / "house.ifc"}, ids, {});
    ASSERT_EQ(model::GetReferencePieceCount(ids[0]), 4) << "what only the other version has stands behind the others";
    // Pieces count from 1, so 4 is the one that the comparison added to the three of the house.
    // Its colour must lean to red.
    const auto duct = model::GetReferenceShape(ids[0], 4);
    ASSERT_TRUE(duct && duct->colour);
    EXPECT_GT(duct->colour->red, duct->colour->green);
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(cmdOpenModelFromCommandLine(lastModel().c_str()));
    EXPECT_EQ(model::GetReferencePieceCount(ids[0]), 4) << "the comparison is saved";
    // The handler was created before the model was closed and must still work on the reopened one.
    // Stopping takes the added piece away, from 4 back to 3.
    comparison->StopComparison();
    EXPECT_EQ(model::GetReferencePieceCount(ids[0]), 3);
}

TEST_F(ReferencePanel, ListAndModelSelectTheSame) {
    const std::vector<int> ids = Insert({system / "house.ifc"});
    const std::string list = "diaShowReferenceObjectListDialog";
    ASSERT_TRUE(diaShowDialogByName(list.c_str()));
    EXPECT_TRUE(fenestra::drive::SelectRows(list, "tableReferenceObjects", {1}));
    EXPECT_EQ(selt_get_selected_ids(), ids);
    system.Press(list, "hideReferenceModel");
    rmReferenceObjectAggregate_c object;
    EXPECT_TRUE(object.Select(ids[0]) && object.GetDisplayState() == 3);
    // Prepared before the button is pressed, because the question appears while the press is being
    // handled.
    system.Answer("Reference models", 1);
    system.Press(list, "deleteReferenceModel");
    EXPECT_TRUE(models().GetReferenceModels().empty());
    cmdPerformUndo();
    // The list was open during the deletion and the undo, so it has to follow both and show the
    // file again.
    EXPECT_NE(fenestra::drive::Dump(list).find("house.ifc"), std::string::npos);
    diaCloseDialogByName(list.c_str());
    // Upper and lower case don't matter, and the folder is replaced by ".\". In the next line
    // "hall2" merely begins like "hall"; that is another folder, so the path stays whole.
    EXPECT_EQ(dia_reference_relative_path("/home/X/Hall/a.ifc", "/home/x/hall/"), ".\\a.ifc");
    EXPECT_EQ(dia_reference_relative_path("/home/x/hall2/a.ifc", "/home/x/hall"), "/home/x/hall2/a.ifc");
}

/*
 * Checks how drawings are stored, undone, deleted and reopened, and how the library handles
 * events, shared texts and settings files. The tests on stored drawings make one with Draw, open
 * it by its identifier, change it and compare what the library then reports with what went in. An
 * open drawing has an undo of its own, while the list of drawings lives in the model's store and
 * follows the model's journal. CloseDrawing takes "save" or "no", and opening the drawing again
 * shows which content was kept.
 */
#include <filesystem>
#include <fstream>

#include "corpa/records/service_records.h"
#include "drawings_fixture.h"
#include "plana/callbacks.h"
#include "plana/presentation_file.h"
#include "tables/memora.h"

using model::store::Db;

TEST_F(Drawings, AreStoredListedOpenedAndChanged) {
    int line = 0;
    // The line's identifier is carried out of the lambda, because it stays valid as the key of the
    // line in the stored drawing.
    const int id = Draw("G   [1]", [&] { line = AddLine(AddView(), {0, 0, 0}, {100, 0, 0}); });
    ASSERT_GT(id, 0);
    EXPECT_EQ(all.FindDrawing("g   [1]"), id) << "whatever the case of the letters";
    EXPECT_EQ(all.GetDrawingMark("G   [1]"), "1");
    EXPECT_EQ(all.GetAllDrawingIds(), Ids_t{id});
    EXPECT_EQ(all.GetDrawingStatus(id), drawings::STATUS_EXISTS);
    EXPECT_EQ(all.GetActiveDrawingId(), 0) << "nothing stays open after a drawing was made";
    EXPECT_EQ(Db(1).Find(line), nullptr) << "identifiers of drawing objects are not used in the model";

    ASSERT_TRUE(all.OpenDrawing(id, 0));
    EXPECT_TRUE(all.gr_get_drawing_visibility());
    EXPECT_EQ(all.GetOpenDrawingType(), 1);
    EXPECT_FALSE(all.HasUnsavedChanges());
    const auto object = all.GetLine(line);
    ASSERT_TRUE(object);
    EXPECT_EQ(object->GetViewId(), 11);
    object->SetPoints({0, 0, 0}, {200, 0, 0});
    ASSERT_TRUE(object->Modify());
    all.Update();
    EXPECT_TRUE(all.HasUnsavedChanges());

    // Its undo is its own
    EXPECT_EQ(dbv_undo(0), 0);
    Vector_c a, b;
    all.GetLine(line)->GetPoints(a, b);
    EXPECT_EQ(b.x, 100);
    EXPECT_FALSE(all.HasUnsavedChanges()) << "it is as it was stored";
    ASSERT_TRUE(all.SaveDrawing(id, 1));
    // With 1 the step goes forward again, so the end is at 200 once more although the state with
    // 100 was saved in between.
    EXPECT_EQ(dbv_undo(1), 0) << "also after a save";
    all.GetLine(line)->GetPoints(a, b);
    EXPECT_EQ(b.x, 200);

    ASSERT_TRUE(all.CloseDrawing("save"));
    EXPECT_EQ(all.GetActiveDrawingId(), 0);
    EXPECT_EQ(all.GetDrawingStatus(id), drawings::STATUS_EXISTS | drawings::STATUS_EDITED);
    // Mode 3 gives the content to read, and Modify then answers false.
    ASSERT_TRUE(all.OpenDrawing(id, 3));
    all.GetLine(line)->GetPoints(a, b);
    EXPECT_EQ(b.x, 200);
    EXPECT_FALSE(all.GetLine(line)->Modify()) << "opened for reading";
    all.CloseBackgroundDrawing();

    // A snapshot stands beside the content
    std::ifstream snapshot(all.GetSnapshotName(id), std::ios::binary);
    grprBinarySerializer_c file(static_cast<std::istream&>(snapshot));
    EXPECT_EQ(file.DeserializeHeader().GetDrawingName(), "G   [1]");
    EXPECT_TRUE(file.Deserialize());
}

TEST_F(Drawings, TellThePaperThatTheirSheetNeedsNow) {
    const int id = Draw("G   [1]", [&] { AddLine(AddView(), {0, 0, 0}, {100, 0, 0}); });
    ASSERT_TRUE(all.OpenDrawing(id, 0));
    drSheet_s sheet;
    ASSERT_TRUE(all.ReadRecord(all.GetObjectIds(GR_O_SHEET).at(0), sheet));
    sheet.width = 841;
    sheet.height = 594;
    ASSERT_TRUE(all.WriteRecord(sheet));
    double width = 0, height = 0;
    // The size comes from the open drawing's sheet record while there is one, not from the stored
    // content. After closing with "no" the same call gives the stored width again.
    ASSERT_TRUE(all.GetPaperSize(id, width, height));
    EXPECT_EQ(std::pair(width, height), std::pair(841.0, 594.0)) << "not yet saved";
    ASSERT_TRUE(all.CloseDrawing("no"));
    ASSERT_TRUE(all.GetPaperSize(id, width, height));
    EXPECT_NE(width, 841);
}

// A save writes the content to another file and then changes the drawing's entry to name it.
// Putting the old entry back after the save gives the state of a program that stopped between
// these two steps, and the line deleted in the meantime must be there again.
TEST_F(Drawings, StayAsTheyWereWhenTheProgramDiesWhileSaving) {
    int line = 0;
    const int id = Draw("G   [1]", [&] { line = AddLine(AddView(), {0, 0, 0}, {100, 0, 0}); });
    db_drawing_c_tag before;
    ASSERT_TRUE(all.ReadDrawingEntry(id, before));
    ASSERT_TRUE(all.OpenDrawing(id, 0));
    all.DeleteObjectById(line);
    ASSERT_TRUE(all.SaveDrawing(id));
    ASSERT_TRUE(all.CloseDrawing("no"));

    // As if the new list had never reached the disk: the old entry names the old file, which nobody has touched.
    ASSERT_TRUE(all.WriteDrawingEntry(before));
    ASSERT_TRUE(all.OpenDrawing(id, 0));
    EXPECT_TRUE(all.IsValidObject(line));
    ASSERT_TRUE(all.CloseDrawing("no"));

    // The next version takes neither of the two names
    const auto files = [&] { return std::distance(std::filesystem::directory_iterator(folder.path() / "drawings"), {}); };
    // Counted with both versions of the first drawing in the folder. Had the new drawing taken
    // over one of their names, the count would stay the same instead of growing by one.
    const auto count = files();
    Draw("G   [2]", [&] { AddView(); });
    EXPECT_EQ(files(), count + 1);

    // A drawing whose content is gone says so and can be made anew
    std::filesystem::remove(folder / ("drawings/" + before.file));
    EXPECT_FALSE(all.OpenDrawing(id, 0));
    EXPECT_TRUE(all.GetDrawingStatus(id) & drawings::STATUS_EMPTY);
}

TEST_F(Drawings, DeletedOnesComeBackWithUndo) {
    const int id = Draw("G   [1]", [&] { AddView(); });
    // The commits on both sides make the deletion a step of its own, so one step back undoes it
    // and leaves the making of the drawing alone.
    Db(1).Journal().Commit();
    ASSERT_TRUE(all.DeleteDrawing(id));
    Db(1).Journal().Commit();
    EXPECT_EQ(all.FindDrawing("G   [1]"), 0);
    EXPECT_FALSE(all.OpenDrawing(id, 0));
    EXPECT_EQ(Db(1).Journal().Step(0), 0);
    EXPECT_EQ(all.FindDrawing("G   [1]"), id);
    EXPECT_TRUE(all.OpenDrawing(id, 0));
}

TEST_F(Drawings, DeletedOnesAreNotLoadedNorAreTheirRevisions) {
    const int kept = Draw("G   [1]", [&] { AddView(); }), deleted = Draw("G   [2]", [&] { AddView(); });
    for (const int drawing : {kept, deleted}) {
        db_revision_c_tag revision;
        // One revision for the kept drawing and one for the deleted one, so that loading the list
        // has to leave one of them out.
        revision.drawing = drawing;
        ASSERT_TRUE(Db(1).Insert(revision));
    }
    ASSERT_TRUE(all.DeleteDrawing(deleted));
    Db(1).Journal().Commit();
    all.LoadDrawingList();
    EXPECT_EQ(Db(1).Ids(DB_DRAWING), Ids_t{kept});
    EXPECT_EQ(Db(1).Ids(DB_REVISION).size(), 1u);
}

// The leader line hangs on the mark and the mark on the part through its part field, so deleting
// the part must take away both. The view is deleted last, by its world, as the first argument is
// zero.
TEST_F(Drawings, TakePartsOnOtherPartsAway) {  // an object goes with what means nothing without it
    Draw("G   [1]", [&] {
        const int view = AddView();
        drPart_s part;
        part.view = view;
        part.model = 4711;
        grclaPart_c shown;
        shown.Fields().Assign(part);
        ASSERT_TRUE(shown.Insert());
        grclaMark_c mark;
        mark.SetView(view);
        mark.Fields().part = shown.GetId();
        ASSERT_TRUE(mark.Insert());
        ASSERT_TRUE(mark.GetLeaderLineContainer().Prepare());
        EXPECT_EQ(all.GetObjectIds(GR_O_LEADERLINE).size(), 1u);
        ASSERT_TRUE(all.DeleteObjectById(shown.GetId()));
        EXPECT_TRUE(all.GetObjectIds(GR_O_MARK).empty());
        EXPECT_TRUE(all.GetObjectIds(GR_O_LEADERLINE).empty());
        ASSERT_TRUE(all.GetViewObject(0, view)->Delete());
        EXPECT_TRUE(all.GetViews().empty());
    });
}

TEST_F(Drawings, DeliverEventsOnceAndInOrder) {
    struct Application_s : drawings::DrawingsCB_i {
        std::string delivered;
        int DispatchViewMessage(int code, int, int, int view, void*) override {
            delivered += std::to_string(code) + ":" + std::to_string(view) + " ";
            // An event posted during delivery must neither be lost nor cut in before those that
            // already wait: 10:2 comes after 10:1 within the same dispatch.
            if (code == 4 && view == 1) drawings::Drawings_i::Get()->PostEvent(10, 0, 0, 2, GR_O_MODEL_VIEW);  // posts while it is called
            return 1;
        }
    } application;
    drawings::Register(application);
    all.PostEvent(4, 0, 0, 1, GR_O_MODEL_VIEW);
    all.PostEvent(10, 0, 0, 1, GR_O_MODEL_VIEW);
    all.PostEvent(4, 0, 0, 1, GR_O_MODEL_VIEW);
    all.DispatchEvents();
    // Three events were posted for view 1, but the second 4:1 equals the first one still waiting
    // and is delivered once.
    EXPECT_EQ(application.delivered, "4:1 10:1 10:2 ");

    application.delivered.clear();
    all.BeginEventScope();
    // Mode 2 keeps event 10 of model views from being delivered, and mode 8 puts event 20 behind
    // the others. So 20, 10, 17, 20 arrives as 17 and one 20, even though the scope has ended
    // before the dispatch.
    all.SetEventMode(GR_O_MODEL_VIEW, 10, 2);
    all.SetEventMode(20, 8);
    all.PostEvent(20, 0, 0, 1, GR_O_MODEL_VIEW);
    all.PostEvent(10, 0, 0, 1, GR_O_MODEL_VIEW);
    all.PostEvent(17, 0, 0, 1, GR_O_MODEL_VIEW);
    all.PostEvent(20, 0, 0, 1, GR_O_MODEL_VIEW);
    EXPECT_TRUE(all.IsCommitDeferred());
    all.EndEventScope();
    all.DispatchEvents();
    EXPECT_EQ(application.delivered, "17:1 20:1 ");
    // The application is a local object, so a callback object of static duration takes its place
    // before the function returns.
    static drawings::DrawingsCB_i none;
    drawings::Register(none);
}

// Both callbacks post an event themselves. The chain goes from a changed part to
// UpdatePluginObjectsNow, from there by GR_E_RUN_PLUGIN to UpdatePluginObjects, which reports
// changed parts again. That last report must not start another round, or the dispatch would go on
// without end.
TEST_F(Drawings, TellPluginsOnceThatPartsHaveChanged) {
    struct Application_s : drawings::DrawingsCB_i {
        std::string told;
        int UpdatePluginObjectsNow() override {
            drawings::Drawings_i::Get()->PostEvent(GR_E_RUN_PLUGIN, 0, 77, 0, GR_O_PLUGIN);
            told += "parts ";
            return 1;
        }
        int UpdatePluginObjects(int) override {
            drawings::Drawings_i::Get()->PostEvent(GR_E_PROPERTIES, 0, 0, 0, GR_O_DRAWING_PART);
            told += "run ";
            return 1;
        }
    } application;
    drawings::Register(application);
    Draw("G   [1]", [&] {
        all.PostEvent(GR_E_VIEW_FRAME, 0, 0, 0, GR_O_DRAWING_VIEWS);
        all.DispatchEvents();
        // A change of a view's frame is no change of parts, so neither callback is called.
        EXPECT_EQ(application.told, "");
        all.PostEvent(GR_E_PROPERTIES, 0, 0, 0, GR_O_DRAWING_PART);
        all.DispatchEvents();
        EXPECT_EQ(application.told, "parts run ");
    });
    static drawings::DrawingsCB_i none;
    drawings::Register(none);
}

// Equal texts share one identifier with a count of its users. Two calls with "mark" make two uses,
// ReleaseText gives up one, and storing "another" in place of b gives up the other, so the old
// text goes and the new one gets a different identifier. The empty text takes no entry and has the
// identifier 0.
TEST_F(Drawings, ShareTexts) {
    Draw("G   [1]", [&] {
        const int a = all.StoreText(0, "mark"), b = all.StoreText(0, "mark");
        EXPECT_EQ(a, b);
        EXPECT_EQ(all.StoreText(0, ""), 0);
        all.ReleaseText(a);
        EXPECT_EQ(all.GetStoredText(b), "mark") << "still used";
        const int changed = all.StoreText(b, "another");
        EXPECT_EQ(all.GetStoredText(b), "") << "nobody uses it any more";
        EXPECT_EQ(all.GetStoredText(changed), "another");
    });
}

TEST_F(Drawings, FindSettingsInTheirFoldersAndNowhereElse) {
    writeFile(folder / "attributes/standard.gd", "x");
    EXPECT_EQ(all.FindAttributeFile("standard.gd", nullptr, "r"), folder / "attributes/standard.gd");
    EXPECT_EQ(all.FindAttributeFile("other.gd", nullptr, "r"), "");
    // For writing, the file need not exist and its folder is made on the way. For reading, a
    // missing file gives an empty path.
    EXPECT_EQ(all.FindAttributeFile("new.gd", "sub", "w"), folder / "sub/new.gd");
    EXPECT_TRUE(std::filesystem::is_directory(folder / "sub"));
    // This file exists one level above the attributes folder, so the empty answers below come from
    // the form of the names and not from a missing file.
    writeFile(folder / "secret.gd", "x");
    for (const char* name : {"../secret.gd", "sub/../../secret.gd", "..\\secret.gd", "/etc/passwd", "C:\\x", ""})
        EXPECT_EQ(all.FindAttributeFile(name, nullptr, "r"), "") << name;
}

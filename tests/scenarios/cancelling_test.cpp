// The user cancels long work: the model and the files are what they were, and the same work can be done afterwards.

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <regex>

#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "components/commands/component_creation.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/body.h"
#include "corpa/store/store.h"
#include "fenestra/frames.h"
#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "plana/drawings.h"
#include "reports/content/report_creation.h"
#include "shell/startup/appl_progress.h"
#include "shell/startup/appl_script.h"
#include "support/ifc_house.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/drawers/put_off.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

// A line that returns false is reported with its text, and the test goes on. Lines that may
// rightly return false are therefore passed straight to vgRunScriptLine instead.
void play(const char* line) { EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line; }
int countParts() { return static_cast<int>(productmodel::Structural().ObjectIds(DB_PART).size()); }
// A file that cannot be read gives the same text as an empty one, so a test that looks for a
// change must start from a file that has some text.
std::string fileText() { return tools::LoadFile(db_get_project_directory_name() + "/out.txt").value_or(""); }

// The attributes are added before ucmdCreateMacro, which takes only the component's number. The
// name of the parameter for the file differs between components, so the caller passes it, while
// the file is always out.txt, the one that fileText reads back.
void runExchange(int component, const char* fileParameter, const char* type) {
    ucmdAddMacroAttributeString("type", type);
    ucmdAddMacroAttributeString(fileParameter, "out.txt");
    ucmdCreateMacro(component);
    models().CommitChanges();
}
// Exports need the parts selected first. Imports have nothing to select and call runExchange
// directly.
void exportParts(int component, const char* fileParameter, const char* type) {
    selt_select_all_parts();
    runExchange(component, fileParameter, type);
}

// Runs the work inside a cancel dialog and hands each position of its bar to watch, which may look
// at the model or press cancel while the work is still under way. The callbacks refer to the
// arguments of this call and must not outlive it, so the library is initialised anew at the end.
void watchBar(const std::function<void()>& work, const std::function<void(int percent)>& watch) {
    const auto setPosition = [&](int, int percent) {
        watch(percent);
        return 1;
    };
    cnclRegisterProgressDialogCallbacks([](auto...) { return 1; }, [] { return 1; }, [](auto...) { return 1; }, setPosition,
                                        [] { return 0; });
    cncl_display_cancel_dialog(0);
    work();
    cncl_delete_cancel_dialog();
    applInitCancelLibrary();
}

bool cancelInTheMiddle(const std::function<void()>& work, int percentBefore = 0) {  // whether it came so far
    bool isPressed = false;
    // The limit itself is not enough: with percentBefore 55, reports of 50 and 55 pass and one of
    // 60 presses cancel. With 0, the first report above 0 does. If the work ends without passing
    // the limit, nothing is pressed, the work is done in full and the result is false.
    watchBar(work, [&](int percent) {
        isPressed |= percent > percentBefore;
        if (percent > percentBefore) cnclPressForTest();
    });
    return isPressed;
}

// Writes the id and body of each stored object into one text, so two equal texts mean the same ids
// with the same contents. Views and windows are left out, as opening or changing one is no change
// of the building. The order is that of store.Ids().
std::string wholeModel() {
    const model::store::Store_c& store = model::store::Db();
    std::string text;
    for (const int id : store.Ids())
        if (const int type = store.Find(id)->type; type != DB_VIEW && type != DB_WINDOW) {
            text += '\n' + std::to_string(id) + ' ';
            model::store::WriteBody(*store.Find(id)->record, text, nullptr);
        }
    return text;
}

// Builds a column 8000 high with beams at heights 1000 and 2000. The map leads from each beam to
// the id that InsertComponent returned for its joint, which is what GetJointStatus takes. That
// makes five parts: a column, two beams and two plates.
std::map<int, int> connectTwoBeams() {  // to a column; their end plates
    db_part_s part;
    part.material = "S235JR";
    part.up = {0, 1, 0};
    part.profile = "HEA300";
    const int column = models().CreateBeam(part, {}, {0, 0, 8000});
    // The same record is used again for the beams, so the column must have been created before its
    // profile changes.
    part.profile = "IPE300";
    std::map<int, int> plates;
    for (const double z : {1000., 2000.}) {
        const int beam = models().CreateBeam(part, {0, 0, z}, {5000, 0, z});
        db_joint_c_tag joint;
        joint.joint_no = 101;
        plates[beam] = models().InsertComponent(joint, column, {beam}, {});
        // 0 is the status of a joint that worked. The test that moves the beams away waits for 2
        // instead.
        EXPECT_EQ(models().GetJointStatus(plates[beam]), 0);
    }
    models().CommitChanges();
    return plates;
}

}  // namespace

TEST(Cancelling, LeavesModelAndFilesAsTheyWere) {
    System system;
    system.NewModel();
    db_part_s beam;
    beam.profile = "IPE300";
    beam.material = "S235JR";
    for (const double y : {0., 2000., 4000.}) models().CreateBeam(beam, {0, y, 0}, {5000, y, 0});
    models().CommitChanges();
    // Each job selects its own objects, because the same function runs once under a pressed cancel
    // and once freely, and the second run must not depend on what the first left selected.
    const std::pair<const char*, std::function<void()>> jobs[] = {
        {"copy",
         [] {
             play("action SelectAll");
             play("action CopyTranslate");
             play("set Copy dy 500");
             vgRunScriptLine("push Copy dia_copy_apply", nullptr);  // false when nothing was copied
             play("push Copy dia_copy_ok");
         }},
        {"report", [] { qzCreateReport("part_list", "./out.txt", "all", "", "", "", true); }},
        {"SDNF", [] { exportParts(1000007, "file", "4"); }},
        {"DSTV-PSS", [] { exportParts(1000004, "filename", "0"); }}};
    for (const auto& [name, work] : jobs) {
        // Written anew for each job, since the full run of the job before may have replaced the
        // text.
        ASSERT_TRUE(tools::SaveFile(db_get_project_directory_name() + "/out.txt", "earlier"));
        const int before = countParts();
        cncl_display_cancel_dialog(0);
        // Cancel is pressed before the work starts, so the work meets it at its first check,
        // whether or not it ever moves a bar.
        cnclPressForTest();
        work();
        cncl_delete_cancel_dialog();
        EXPECT_EQ(countParts(), before) << name;
        EXPECT_EQ(fileText(), "earlier") << name;
        // Run again after the dialog is gone, which shows that the pressed cancel does not stick
        // to later work.
        work();
        // The copy adds parts and the other jobs write the file, so either change proves that the
        // job was done.
        EXPECT_TRUE(countParts() > before || fileText() != "earlier") << name;
    }
}

// Selection and dialog are set up once, outside the copying, so the second copy also relies on
// both having survived the cancelled one.
TEST(Cancelling, IsNoLongerToldWhenTheSameWorkIsDoneInTheEnd) {
    System system;
    system.NewModel();
    connectTwoBeams();
    const int before = countParts();
    const auto isTold = [] { return std::string_view(daf_getstatusbartext("main_frame", "status_text_1")).starts_with("Cancelled."); };
    play("action SelectAll");
    play("action CopyTranslate");
    play("push Copy dia_copy_clear");
    play("set Copy dy 5000");
    const auto copy = [] { vgRunScriptLine("push Copy dia_copy_apply", nullptr); };  // false when nothing was copied
    EXPECT_TRUE(cancelInTheMiddle(copy));
    EXPECT_TRUE(isTold());
    copy();
    // Five parts become ten. Anything left over from the cancelled copy would make it more.
    EXPECT_EQ(countParts(), 2 * before);
    EXPECT_FALSE(isTold());
    play("push Copy dia_copy_ok");
}

TEST(Cancelling, APlanIsGivenUpBeforeItIsStored) {
    System system;
    system.NewModel();
    db_part_s beam;
    beam.profile = "IPE300";
    beam.material = "S235JR";
    for (int row = 0; row < 20; ++row) models().CreateBeam(beam, {0, row * 1000., 0}, {5000, row * 1000., 0});
    models().CommitChanges();
    play("action NumberModified");
    play("action CreateGADrawing");
    play("select \"Create GA-drawing\" dia_view_name_list 1");
    const auto create = [&] { system.Press("Create GA-drawing", "create"); };
    // Looks for exactly number 1, so the last creation passes only if the plans given up before it
    // have not used up that number.
    const auto isThere = [] { return drawings::Drawings_i::Get()->FindDrawing("G   [1]") != 0; };
    // The limits stop the work at different stages. The result of cancelInTheMiddle need not be
    // checked: if a limit were never passed, the drawing would be finished and the next check
    // would fail.
    for (const int percentBefore : {0, 25, 45, 65}) {
        cancelInTheMiddle(create, percentBefore);
        EXPECT_FALSE(isThere()) << percentBefore;
    }
    create();
    EXPECT_TRUE(isThere());
}

TEST(Cancelling, ACopyIsTakenBackWhileItsConnectionsAreMade) {
    System system;
    system.NewModel();
    drSelection_t chosen;  // without the column, on which their copies get end plates of their own
    // Both the beam and its joint are chosen, so that the joint is copied as well and has to run
    // for the copy.
    for (const auto& [beam, plate] : connectTwoBeams())
        for (const int id : {beam, plate}) chosen.push_back({id, 0, sel_get_object_select_type(id)});

    // The selection is made anew in each run, so the second copy starts from the same objects
    // whatever the cancelled one did to it.
    const auto copy = [&] {
        selt_clear_table();
        selt_add_list(chosen, true);
        play("action CopyTranslate");
        play("push Copy dia_copy_clear");
        play("set Copy dz 4000");
        vgRunScriptLine("push Copy dia_copy_apply", nullptr);  // false when nothing was copied
        play("push Copy dia_copy_ok");
    };
    const Ids_t before = productmodel::Structural().ObjectIds();
    cancelInTheMiddle(copy, 55);  // all has been copied by then, and one of two has run
    // Compares ids and not just counts, so an object that was replaced by another would be noticed
    // too.
    EXPECT_EQ(productmodel::Structural().ObjectIds(), before);
    copy();
    // Two joints and their two copies.
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_JOINT).size(), 4u);
    // The five parts there were, and four copied: two beams and two plates. The column is not
    // copied.
    EXPECT_EQ(countParts(), 9);
}

TEST(Cancelling, TheBarIsNotFullBeforeAllConnectionsHaveRunThoughTheFirstOneFails) {
    System system;
    system.NewModel();
    const std::map<int, int> plates = connectTwoBeams();
    drSelection_t beams;
    for (const auto& [beam, plate] : plates) beams.push_back({beam, 0, sel_get_object_select_type(beam)});
    selt_replace(beams);
    play("action MoveTranslate");
    play("push Move dia_move_clear");
    play("set Move dy 3000");  // away from the column
    // Status 2 is a joint that has run and failed, which both must do once their beams are 3000
    // away from the column.
    const auto haveAllRun = [&] {
        return std::ranges::all_of(plates, [](const auto& plate) { return models().GetJointStatus(plate.second) == 2; });
    };
    int farthest = 0;
    // Only watches and does not press cancel. The farthest position is kept only while some joint
    // has still to fail, so what the bar shows after the last one does not count.
    watchBar([] { vgRunScriptLine("push Move dia_move_apply", nullptr); },  // false, as they fail
             [&](int percent) {
                 if (!haveAllRun()) farthest = std::max(farthest, percent);
             });
    // Without this the next check would also hold if the bar had never moved before the joints
    // were through.
    EXPECT_GT(farthest, 0);
    EXPECT_LT(farthest, 90);
    EXPECT_TRUE(haveAllRun());
    play("push Move dia_move_ok");
}

TEST(Cancelling, AChangeOfEverythingHappensWhollyOrNotAtAll) {
    System system;
    system.NewModel();
    connectTwoBeams();
    // Adds a second phase before the model is noted down, as the job for another phase selects row
    // 2 of the table.
    play("action PhaseManager");
    play("push diaPhaseManager butAddPhase");
    play("push diaPhaseManager butOk");
    const int view = openShadedView();
    const std::string before = wholeModel();
    const ViewPicture picture(view);

    const std::pair<const char*, std::vector<const char*>> jobs[] = {
        {"move",
         {"action MoveTranslate", "push Move dia_move_clear", "set Move dx 1000", "push Move dia_move_apply", "push Move dia_move_ok"}},
        {"delete", {"action DeleteSelected"}},
        {"explode", {"action ExplodeComponent"}},
        {"group", {"action GroupObjects"}},
        {"lock", {"action LockObjects"}},
        {"other phase",
         {"action PhaseManager", "select diaPhaseManager tablePhases 2", "push diaPhaseManager butModifyObjects",
          "push diaPhaseManager butOk"}},
        {"other profile",
         {"action PartProperties", "push part_attrib get", "set part_attrib profile IPE400", "push part_attrib modify",
          "push part_attrib cancel"}}};
    for (const auto& [name, lines] : jobs) {
        const auto work = [&] {
            play("action SelectAll");
            for (const char* line : lines) vgRunScriptLine(line, nullptr);  // false when nothing was changed
        };
        // A job may be through before it reaches a higher limit, so only the limit 0 has to lead
        // to a cancel.
        for (const int percent : {0, 20, 40, 60, 80}) {
            const bool isCancelled = cancelInTheMiddle(work, percent);
            EXPECT_TRUE(isCancelled || percent > 0) << name;
            // Cancelled work must leave the model equal, and finished work must have changed it.
            // If a job's bar ends at 70, the limit 80 is not passed, isCancelled is false and the
            // texts have to differ.
            EXPECT_EQ(wholeModel() == before, isCancelled) << name << " at " << percent;
            // Only for finished work: after a cancelled job there is nothing of it to undo, and
            // Undo would reach for an earlier change.
            if (!isCancelled) play("action Undo");
            // Nothing was selected when the first picture was taken, so the selection has to go
            // before pictures are compared.
            play("action UnselectAll");
            // Compared as a bool, so that a failure does not print two whole models.
            EXPECT_EQ(wholeModel() == before, true) << name << " at " << percent;
            EXPECT_EQ(ViewPicture(view).From(picture).pixels, 0) << name << " at " << percent;
        }
    }
}

TEST(Cancelling, APlantLooksAsBeforeThoughItsViewHasPutDetailsOff) {
    System system;
    system.NewModel();
    connectTwoBeams();
    Ids_t whole;
    for (const int type : {DB_PART, DB_JOINT})
        for (const int id : model::store::Db().Ids(type))
            if (!model::store::Db().Find(id)->father) whole.push_back(id);
    // 300 steps of 900 carry the row to y = 270000, and the camera below looks at it from near y =
    // 90000.
    models().CopyObjects(whole, {0, 900, 0}, 300);  // so many that views look through what they put off once, at the end
    models().CommitChanges();

    // The call returns the value it replaces, which is set back at the end because it would
    // otherwise hold for later tests too. An ASSERT in between would leave the test early and skip
    // that.
    const size_t largeBefore = drSetLargeView(0);
    const int view = openShadedView();
    play("close \"View_01 window_1\"");  // which shows all of them
    lookAt(view, {0, 90'000, 4000}, {-1, 0.5, -0.4}, 500);
    play("action RedrawViews");
    // Lists the ids that this view has put off, in the order of the store, so that two lists can
    // be compared directly.
    const auto putOff = [&] {
        Ids_t ids = model::store::Db().Ids();
        std::erase_if(ids, [&](int id) { return !drIsPutOff(view, id); });
        return ids;
    };
    const Ids_t detailsBefore = putOff();
    const std::string modelBefore = wholeModel();
    const ViewPicture picture(view);
    // Makes sure that the view really has put off many details; with none the comparisons below
    // would say little.
    EXPECT_GT(detailsBefore.size(), 100u);
    const std::pair<const char*, std::vector<const char*>> jobs[] = {
        {"move",
         {"action MoveTranslate", "push Move dia_move_clear", "set Move dx 900", "push Move dia_move_apply", "push Move dia_move_ok"}},
        {"copy",
         {"action CopyTranslate", "push Copy dia_copy_clear", "set Copy dz 9000", "push Copy dia_copy_apply", "push Copy dia_copy_ok"}}};
    for (const auto& [name, lines] : jobs) {
        const auto work = [&] {
            play("action SelectAll");
            for (const char* line : lines) vgRunScriptLine(line, nullptr);  // false when nothing was changed
        };
        // The cancel must really happen, as there is no Undo here and a finished job would spoil
        // the start of the next one. The limit 90 lets nearly all of the work be done first.
        EXPECT_TRUE(cancelInTheMiddle(work, 90)) << name;
        play("action UnselectAll");
        EXPECT_EQ(putOff(), detailsBefore) << name;
        EXPECT_EQ(wholeModel() == modelBefore, true) << name;
        constexpr int crossings = 20;  // of lines of two parts: whichever was drawn first
        EXPECT_LE(ViewPicture(view).From(picture).pixels, crossings) << name;
    }
    drSetLargeView(largeBefore);
}

TEST(Cancelling, ANewAnalysisModelIsMadeOfAllItsPartsOrNotAtAll) {
    System system;
    system.NewModel();
    connectTwoBeams();
    const std::string before = wholeModel();
    const auto create = [] {
        play("action SelectAll");
        play("action NewAnalysisModel");
        vgRunScriptLine("push diaAnalysisModelAttributesNew ok", nullptr);  // false when there is none
    };
    EXPECT_TRUE(cancelInTheMiddle(create));
    EXPECT_EQ(wholeModel() == before, true);
    create();
    // One each for the column and the two beams. The end plates get none.
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_ANALYSIS_PART).size(), 3u);
}

TEST(Cancelling, ImportsTakeBackWhatTheyHaveMade) {
    System system;
    system.NewModel("from");
    db_part_s beam;
    beam.profile = "IPE300";
    beam.material = "S235JR";
    for (const double y : {0., 2000., 4000.}) models().CreateBeam(beam, {0, y, 0}, {5000, y, 0});
    models().CommitChanges();
    std::vector<std::string> files;
    // The texts are kept in memory, because the next NewModel changes the project directory that
    // out.txt is read from. The first belongs to the SDNF import and the second to the XML import,
    // so the order must match that of the jobs.
    for (const char* type : {"4", "7"}) {
        exportParts(1000007, "file", type);
        files.push_back(fileText());
    }

    system.NewModel("to");
    writeFile(system / "house.ifc", ifcHouse);
    const std::pair<const char*, std::function<void()>> jobs[] = {{"SDNF", [] { runExchange(1000008, "file", "0"); }},
                                                                  {"XML", [] { runExchange(1000008, "file", "5"); }},
                                                                  {"reference model", [&] {
                                                                       // The answer for the file dialog is given inside the
                                                                       // job, before the action that asks for it, because
                                                                       // the job runs twice.
                                                                       fenestra::drive::AnswerFile("Import", system / "house.ifc");
                                                                       play("action InsertReferenceModel");
                                                                       play("keyin 10000,0,0");
                                                                   }}};
    const auto objects = [] { return productmodel::Structural().ObjectIds(); };
    for (size_t i = 0; i < std::size(jobs); ++i) {
        const auto& [name, work] = jobs[i];
        // The reference model has no entry in files: for i = 2 nothing is written and the result
        // is true.
        const auto save = [&](const std::string& text) {
            return i >= files.size() || tools::SaveFile(db_get_project_directory_name() + "/out.txt", text);
        };
        // The cancelled import reads a file from which every grade has been removed, and the full
        // one reads the file as exported. A message about grades after the full import could thus
        // only stem from the cancelled one.
        ASSERT_TRUE(save(i < files.size() ? std::regex_replace(files[i], std::regex("S235JR"), "") : ""));
        // Taken anew for each job, as the objects of the earlier imports stay in the model.
        const Ids_t before = objects();
        cancelInTheMiddle(work);
        EXPECT_EQ(objects(), before) << name;
        ASSERT_TRUE(save(i < files.size() ? files[i] : ""));
        work();
        EXPECT_GT(objects().size(), before.size()) << name;
        EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "no grade", daf_getstatusbartext("main_frame", "status_text_1")) << name;
    }
}

TEST(Cancelling, AViewThatIsNotDrawnToItsEndIsWholeTheNextTime) {
    System system;
    system.NewModel();
    db_part_s beam;
    beam.profile = "HEB400";
    beam.material = "S235JR";
    for (int i = 0; i < 20; ++i) models().CreateBeam(beam, {0, 1000. * i, 0}, {5000, 1000. * i, 0});
    models().CommitChanges();
    const int view = openShadedView();
    play("action RedrawViews");
    const ViewPicture whole(view);

    const std::pair<const char*, std::function<void()>> jobs[] = {{"redraw", [] { play("action RedrawViews"); }},
                                                                  {"colours",
                                                                   [] {
                                                                       play("action ObjectRepresentation");
                                                                       play("push diaObjectRepresentation dia_modify");
                                                                       play("push diaObjectRepresentation dia_cancel");
                                                                   }},
                                                                  {"larger work area", [] { play("action FitWorkArea"); }}};
    for (const auto& [name, work] : jobs) {
        cancelInTheMiddle(work, 30);
        // The job is done once more in full before the redraw, so what is compared is the view
        // after an interrupted and a finished run.
        work();
        play("action RedrawViews");
        EXPECT_EQ(ViewPicture(view).From(whole).pixels, 0) << name;
    }
    cncl_display_cancel_dialog(0);
    // Selecting everything under a pressed cancel must select nothing rather than a part of the
    // objects.
    cnclPressForTest();
    play("action SelectAll");
    cncl_delete_cancel_dialog();
    EXPECT_EQ(selt_count_selected(false), 0);
    play("action SelectAll");
    // At least the 20 beams; other objects may be selected with them.
    EXPECT_GE(selt_count_selected(false), 20);
}

TEST(Cancelling, WhatAChangeOfConcreteWouldHaveLeftStandingOutIsNotNamed) {
    System system;
    system.NewModel();
    // Static, so that the callback in tell can add to it without capturing anything. It keeps its
    // text between calls and is therefore cleared before each round.
    static std::string printed;
    const auto tell = [](const char* line) { vgRunScriptLine(line, [](const char* text) { printed += text; }); };
    // Three columns of 300*300 under a slab whose edges lie 150 outside their points, so their
    // outer faces are flush with it. The first corner of the slab is keyed in again at the end to
    // close the outline.
    for (const char* const line : {"action ConcreteColumnProperties",
                                   "set diaConcreteColumn profile 300*300",
                                   "set diaConcreteColumn bottom 0",
                                   "set diaConcreteColumn top 3000",
                                   "push diaConcreteColumn ok",
                                   "action CreateConcreteColumn",
                                   "keyin 0,0",
                                   "keyin 5000,0",
                                   "keyin 10000,0",
                                   "action Interrupt",
                                   "action ConcreteSlabProperties",
                                   "set diaConcreteSlab profile 200",
                                   "set diaConcreteSlab position_depth Front",
                                   "push diaConcreteSlab ok",
                                   "action CreateConcreteSlab",
                                   "keyin -150,-150,3000",
                                   "keyin 10150,-150,3000",
                                   "keyin 10150,5000,3000",
                                   "keyin -150,5000,3000",
                                   "keyin -150,-150,3000",
                                   "action Interrupt"})
        play(line);
    // The second part is the middle column, at x = 5000.
    const std::string before = wholeModel(), column = std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(1));
    play(("objects " + column).c_str());
    // Only fills in the dialog. At 400*400 a column centred on its point reaches 200 out, 50
    // beyond the slab's edge at y = -150, but that happens only when modify is pushed.
    for (const char* const line :
         {"action ConcreteColumnProperties", "push diaConcreteColumn get", "set diaConcreteColumn profile 400*400"})
        play(line);
    for (const int percentBefore : {0, 50}) {
        printed.clear();
        EXPECT_TRUE(cancelInTheMiddle([&] { tell("push diaConcreteColumn modify"); }, percentBefore));
        EXPECT_EQ(wholeModel(), before) << percentBefore;
        // A further change that has nothing to do with the column. Anything the cancelled change
        // had left to be told would be printed here.
        tell("run acmd_create_part_by_two_points \"\" pos#0:2000:0 pos#3000:2000:0");
        EXPECT_EQ(printed, "") << percentBefore;
        // Takes back the part just made, so that the next round again starts from the model in
        // before, and the column is then selected again for modify.
        play("action Undo");
        play(("objects " + column).c_str());
    }
    tell("push diaConcreteColumn modify");
    // The same change, done to its end, does name the column, which shows that the silence above
    // came from the cancelling.
    EXPECT_NE(printed.find("stand out now: 1. COLUMN"), printed.npos) << printed;
}

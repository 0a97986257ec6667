/*
 * Numbers small models through menu commands, actions and dialogs and checks the marks that parts
 * and assemblies get, together with what the status bar says about them. Many tests follow one
 * pattern: add beams, number, change some, number again and compare the message. Others follow the
 * dialogs around numbering: its settings, the question before drawings, the results that can be
 * saved or taken back, and the comment of a save. Options, listeners and privileges belong to more
 * than one test, so a test that changes them has to put them back.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "base/messages/error_listener.h"
#include "base/messages/message.h"
#include "base/options/opt_options.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "fenestra/drive.h"
#include "fenestra/frames.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "model/numbering/compare_objects.h"
#include "model/numbering/number_objects.h"
#include "model/numbering/numbering_check.h"
#include "model/numbering/numbering_results.h"
#include "model/operations/model_maintenance.h"
#include "plana/drawings.h"
#include "support/model_support.h"
#include "support/system.h"
#include "view/selection/selection_table.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/world/view_worlds.h"

namespace drive = fenestra::drive;

namespace {

// Places each beam 500 further along y than the one before, so no two of them coincide. The
// counter is static and runs on through the tests, so the position has to be read from the beam
// where it matters. Parts count in series "P" from 1, assemblies in the given series from 1. The
// change is committed here, as numbering is started right afterwards.
int addBeam(double length, const std::string& profile, const char* assemblies = "A") {
    static int place = 0;
    place += 500;
    db_part_s beam;
    beam.profile = profile;
    beam.material = "S235JR";
    beam.partNumber = {"P", 1};
    beam.assemblyNumber = {assemblies, 1};
    const int id = models().CreateBeam(beam, {0, 1. * place, 0}, {length, 1. * place, 0});
    models().CommitChanges();
    return id;
}
// Returns nothing because the fatal assertions in it need a void function. They end only this
// helper, not the test that calls it.
void setProfile(int beam, const char* profile) {
    db_part_s part;
    ASSERT_TRUE(models().ReadObjectRecord(beam, DB_PART, part));
    part.profile = profile;
    ASSERT_TRUE(model::store::Db().Update(part));
    models().CommitChanges();
}
// No other beam here is made with HEA320, so a thickened beam can't match one that was left as it
// was.
void thicken(int beam) { setProfile(beam, "HEA320"); }
// 0 stands for a part that has no number yet. The id must exist, since the result of the lookup is
// dereferenced unchecked.
int numberOf(int id) { return model::store::Db().Get<db_part_s>(id)->number.number; }
std::string status() { return daf_getstatusbartext("main_frame", "status_text_1"); }
// Looks the message up by group and id, so the tests don't depend on its wording.
bool tells(const char* group, const char* id) { return status().find(msgGetText(group, id)) != std::string::npos; }

}  // namespace

TEST(Numbering, FromTheMenu) {
    System system;
    system.NewModel();
    const int a = addBeam(6000, "HEA300"), b = addBeam(6000, "HEA300"), other = addBeam(5000, "HEA300");

    system.Run("acmd_partnumbers_all");
    EXPECT_GT(numberOf(a), 0);
    EXPECT_EQ(numberOf(a), numberOf(b));
    EXPECT_NE(numberOf(a), numberOf(other));
    EXPECT_NE(status().find("umbering"), std::string::npos) << status();

    // Both are unnumbered, but only the first is selected. It equals the first beams and must join
    // their number instead of getting a new one.
    const int late = addBeam(6000, "HEA300"), later = addBeam(4000, "HEA300");
    selt_select_object(SELT_ADD, late, 0, SEL_PART);
    system.Run("acmd_partnumbers_selected");
    EXPECT_EQ(numberOf(late), numberOf(a));
    EXPECT_EQ(numberOf(later), 0) << "it wasn't chosen";
    // With nothing selected the command must say so and number nothing, rather than fall back to
    // all parts.
    selt_unselect_all();
    system.Run("acmd_partnumbers_selected");
    EXPECT_TRUE(tells("by_number", "msg_no_80")) << status();
    EXPECT_EQ(numberOf(later), 0);
    system.Run("acmd_partnumbers_all");
    EXPECT_GT(numberOf(later), 0);
}

TEST(Numbering, NamesWhatHasChangedUnderItsMarkOrHasAnotherOne) {  // drawings and NC files of before don't fit any more
    System system;
    system.NewModel();
    // The 6000 beam is alone under P\1, while two beams of 5000 share P\2. Once thickened, the
    // lone one may keep its mark though it is another piece now; the other has to leave its twin
    // and becomes P\3, which is the "1 of 2" in the message.
    const int lone = addBeam(6000, "HEA300"), one = addBeam(5000, "HEA300");
    addBeam(5000, "HEA300");
    system.Run("acmd_partnumbers_all");
    const std::string mark = "P\\" + std::to_string(numberOf(lone));
    thicken(lone);
    thicken(one);
    system.Run("acmd_partnumbers_all");
    EXPECT_EQ(status(),
              "Numbering finished. Changed, but still called as before: A\\1, P\\1. Called differently now: A\\2 → A\\3 (1 of 2), "
              "P\\2 → P\\3 (1 of 2)");

    // Nothing has changed since the last run, so the mark must not be reported a second time.
    system.Run("acmd_partnumbers_all");
    EXPECT_EQ(status().find(mark), std::string::npos) << status();
}

TEST(Numbering, TellsThatAllHaveAnotherMarkAlsoWhereOthersHaveGotTheirs) {
    System system;
    system.NewModel();
    const int beams[] = {addBeam(6000, "HEA300"), addBeam(6000, "HEA400")};
    system.Run("acmd_partnumbers_all");
    // The two beams swap their profiles and so their marks. Each mark is still in use with the
    // same content as before, so this counts as called differently, not as changed under the old
    // mark.
    setProfile(beams[0], "HEA400");
    setProfile(beams[1], "HEA300");
    system.Run("acmd_partnumbers_all");
    EXPECT_EQ(status(), "Numbering finished. Called differently now: A\\1 → A\\2, A\\2 → A\\1, P\\1 → P\\2, P\\2 → P\\1");
}

TEST(Numbering, NamesAllAssembliesWhosePartHasChangedUnderItsMark) {
    System system;
    system.NewModel();
    // The parts are equal and share one mark, but their assemblies belong to the series A and G.
    // When both get thicker, the part mark stays and both assemblies have to be named.
    const int beams[] = {addBeam(6000, "HEA300"), addBeam(6000, "HEA300", "G")};
    system.Run("acmd_partnumbers_all");
    std::ranges::for_each(beams, thicken);
    std::string told;  // to programs and scripts
    const msgErrorListener_t before = msgSetWarningListener([&told](const std::string& text) { told += text; });
    system.Run("acmd_partnumbers_all");
    // The listener holds a reference to a local string, so it must be gone before the test ends.
    msgSetWarningListener(before);
    for (const std::string& text : {status(), told})
        for (const char* mark : {"P\\", "A\\", "G\\"}) EXPECT_NE(text.find(mark), std::string::npos) << mark << ": " << text;
}

// Both beams get heavier, and the cleat of the first one goes to the second.
TEST(Numbering, GivesTheMarkOfAnAssemblyToNoneThatIsMadeOfOtherParts) {
    System system;
    system.NewModel();
    const int beams[] = {addBeam(6000, "HEA300"), addBeam(6000, "HEA300")};
    // Welds a new cleat to the beam and answers the id of the cleat, so that it can be deleted
    // again later.
    const auto weldCleatTo = [](int beam) {
        const int cleat = addBeam(400, "L70*70*7");
        db_weld_s weld;
        weld.connectAssemblies = 1;
        EXPECT_TRUE(models().CreateWeld(weld, beam, cleat));
        models().CommitChanges();
        return cleat;
    };
    const int cleat = weldCleatTo(beams[0]);
    system.Run("acmd_partnumbers_all");
    EXPECT_TRUE(models().DeleteObjects(Ids_t{cleat}));
    weldCleatTo(beams[1]);
    std::ranges::for_each(beams, thicken);
    system.Run("acmd_partnumbers_all");
    // Both beams are alike and keep P\1, while the assemblies have traded their make-up. Since a
    // list of new marks would follow this one, matching the end of the text also proves that no
    // mark was passed on.
    EXPECT_TRUE(status().ends_with("Changed, but still called as before: A\\1, A\\2, P\\1")) << status();
}

TEST(Numbering, NamesThemAlsoWhenItComparesInAnotherWayNow) {
    System system;
    system.NewModel();
    const int changed = addBeam(6000, "HEA300");
    addBeam(5000, "HEA300");
    system.Run("acmd_partnumbers_all");
    thicken(changed);
    const char* const names = "QZ_CONSIDER_REBAR_NAME_IN_NUMBERING";
    const bool before = optOptions_c::Get().GetBool(names);
    // Flipping this option between the two runs changes how parts are compared. The thickened beam
    // must still be recognized as changed, and the untouched one must not be reported.
    optOptions_c::Get().SetBool(names, !before);
    system.Run("acmd_partnumbers_all");
    EXPECT_EQ(status(), "Numbering finished. Changed, but still called as before: A\\1, P\\1");
    optOptions_c::Get().SetBool(names, before);
}

TEST(Numbering, ComparesOwnAttributesThatOnlyTheDialogOfBeamsHas) {
    System system;
    system.NewModel();
    // The two attributes differ in the field after the format: "yes" for COAT and "no" for NOTE.
    // Only the one with "yes" may split a number, as the three equal beams below show.
    writeFile(system / "hall/objects.inp",
              "beam(0, \"Beam\") { tab_page(\"\", \"Own\", 20) {\n"
              "attribute(\"COAT\", \"Coat\", string, \"%s\", yes, none, \"0.0\", \"0.0\") { value(\"\", 0) }\n"
              "attribute(\"NOTE\", \"Note\", string, \"%s\", no, none, \"0.0\", \"0.0\") { value(\"\", 0) } } modify(1) }\n");
    // The model is opened again after the file is written and before the attributes are used.
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    const int plain = addBeam(6000, "HEA300"), noted = addBeam(6000, "HEA300"), painted = addBeam(6000, "HEA300");
    models().SetAttribute(noted, "NOTE", "late");
    models().SetAttribute(painted, "COAT", "red");
    models().CommitChanges();
    system.Run("acmd_partnumbers_all");
    EXPECT_EQ(numberOf(noted), numberOf(plain));
    EXPECT_NE(numberOf(painted), numberOf(plain));
}

TEST(Numbering, PartsTappedFromPlainHolesByTheirOwnAttribute) {  // but not by what is noted on bolts
    System system;
    system.NewModel();
    writeFile(system / "hall/objects.inp",
              "bolt(0, \"Bolt\") { tab_page(\"\", \"Own\", 20) {\n"
              "attribute(\"THREAD\", \"Thread\", string, \"%s\", yes, none, \"0.0\", \"0.0\") { value(\"\", 0) } } modify(1) }\n");
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    constexpr int holesOnly = 1;
    std::vector<int> groups, beams;
    // Four equal plates get two groups with holes only and two groups with real bolts, in that
    // order, so indexes 0 and 1 are holes and 2 and 3 are bolts.
    for (const int structure : {holesOnly, holesOnly, 0, 0}) {
        beams.push_back(addBeam(6000, "PL20*200"));
        db_bolt_s group;
        group.size = 12;
        group.hole = 10.2;
        group.standard = "7990";
        group.structure = structure;
        group.positions = {{0, 0, 0}, {100, 0, 0}};
        // The y of the beam depends on how many were added before, so it is read back to put the
        // bolts on the plate.
        const double y = models().GetAxisPoints(beams.back())[0].y;
        groups.push_back(models().CreateBolts(group, {beams.back()}, {500, y, 0}, {600, y, 0}));
        ASSERT_GT(groups.back(), 0);
    }
    models().CommitChanges();
    system.Run("acmd_partnumbers_all");
    // Holes with or without bolts give the same number as long as no attribute is set.
    for (const int beam : beams) EXPECT_EQ(numberOf(beam), numberOf(beams[0]));
    // One group of each kind gets the thread. Only the plate with holes, index 1, may leave the
    // common number; the plate with bolts, index 3, stays.
    for (const int group : {groups[1], groups[3]}) models().SetAttribute(group, "THREAD", "M12");
    models().CommitChanges();
    system.Run("acmd_partnumbers_all");
    EXPECT_NE(numberOf(beams[1]), numberOf(beams[0]));
    EXPECT_EQ(numberOf(beams[3]), numberOf(beams[0]));
    numCompareObjects("part", {beams[0], beams[1]});
    EXPECT_TRUE(tells("diff", "free_attribute")) << status();
}

TEST(Numbering, NamesMarksOfAnAssemblyThatAnotherPartHas) {
    System system;
    system.NewModel();
    // Part and assembly series are both "P" here, so this beam is P\1 twice, which is harmless as
    // it is the same piece.
    addBeam(6000, "HEA300", "P");
    system.Run("acmd_partnumbers_all");
    EXPECT_EQ(status(), "Numbering finished.") << "whoever gets it, gets the same piece";
    // Now the marks fall apart: P\2 is the 5000 beam as a part, but the 4000 beam as an assembly,
    // since the 5000 beam's assembly counts in series A.
    addBeam(5000, "HEA300");
    addBeam(4000, "HEA300", "P");
    system.Run("acmd_partnumbers_all");
    EXPECT_EQ(status(), "Numbering finished. An assembly and another part have the same mark (give one of them another prefix): P\\2");
}

TEST(Numbering, NeedsTheRight) {
    System system;
    system.NewModel();
    const int beam = addBeam(6000, "HEA300");
    const std::string file = system / "hall/attributes/privileges.inp";
    tool_mkdir(system / "hall/attributes");
    // The level 0 for this user must stop the command before it numbers anything and bring up the
    // dialog that is looked for below.
    writeFile(file, "PerformNumbering tester 0\n");
    models().LoadPrivileges();
    system.Run("acmd_partnumbers_all");
    EXPECT_EQ(numberOf(beam), 0);
    EXPECT_NE(drive::Dump("insufficient_privileges_for_numbering_settings"), "");
    // The restriction is removed and the privileges are read again, so it doesn't outlast this
    // test.
    std::remove(file.c_str());
    models().LoadPrivileges();
}

TEST(Numbering, DrawingsAskForItAndWait) {
    System system;
    system.NewModel();
    const int beam = addBeam(6000, "HEA300");
    int runs = 0;
    // Puts the question before a drawing and queues a job for after the numbering. The full check
    // reads -1 while nothing is asked and 0 once the question is open, so calling this again also
    // proves that cancelling has reset it.
    const auto ask = [&] {
        EXPECT_EQ(numGetFullNumberingCheck(), -1);
        ASSERT_EQ(numCheckNumberingBeforeDrawing(0, 0), 1);
        EXPECT_EQ(numGetFullNumberingCheck(), 0);
        drawings::Drawings_i::Get()->RunAfterNumbering([&] { ++runs; });
    };
    ask();
    system.Press("run_numbering", "numbering_cancel");
    ask();
    system.Press("run_numbering", "numbering_run");
    EXPECT_GT(numberOf(beam), 0);
    // Two jobs were queued, one before the cancel and one before the run. A count of 2 would mean
    // that the first had survived.
    EXPECT_EQ(runs, 1) << "what was cancelled doesn't come back";

    ASSERT_EQ(numCheckNumberingBeforeDrawing(1, 1), 1);
    EXPECT_TRUE(numIsModifiedNumberingChecked());
    const int late = addBeam(5000, "HEA300");
    system.Press("run_numbering_selected", "numbering_run");
    EXPECT_GT(numberOf(late), 0) << "all that has changed, not the selection";

    // The first beam is marked for numbering but not selected, the second the other way round.
    // Running on the selection must still include the marked one.
    const int shown = addBeam(4000, "HEA300"), selected = addBeam(3000, "HEA300");
    models().MarkForNumbering(Ids_t{shown});
    ASSERT_EQ(numCheckNumberingBeforeDrawing(1, 0), 1);
    selt_select_object(SELT_ADD, selected, 0, SEL_PART);
    system.Press("run_numbering_selected", "numbering_run");
    EXPECT_GT(numberOf(shown), 0) << "the drawing waits for this one";

    // Without an open model there is nothing to wait for: the prompt is answered and the check
    // returns 0.
    system.CloseModel();
    system.Answer("umbering", 1);
    EXPECT_EQ(numCheckNumberingBeforeDrawing(0, 0), 0);
}

TEST(Numbering, IsSavedAndTheModelOpenedAgain) {
    System system;
    system.NewModel();
    const int beam = addBeam(6000, "HEA300");
    numNumberObjects({beam}, false);
    const int number = numberOf(beam);
    EXPECT_TRUE(models().HasUnsavedChanges());
    // One lock is handed on from writing the results to opening the model again, so both steps
    // work under the same one.
    auto lock = models().GetNumberingDatabase()->Lock();
    numWriteNumberingResults(lock, true);
    EXPECT_FALSE(models().HasUnsavedChanges()) << system.TakeLog();

    // This beam is made after the results were written. That it is unknown after reopening shows
    // that the model was really read from disk and not just kept.
    const int unsaved = addBeam(5000, "HEA300");
    numReopenAfterNumbering(lock);
    ASSERT_TRUE(models().IsModelOpen());
    EXPECT_EQ(numberOf(beam), number);
    EXPECT_FALSE(models().IsKnownObject(unsaved));
}

TEST(Numbering, FollowsItsSettingsAndKeepsThemInFiles) {
    System system;
    system.NewModel();
    const int longer = addBeam(6000, "HEA300"), shorter = addBeam(5000, "HEA300");
    drive::RunAction("NumberModified");
    EXPECT_EQ(numberOf(longer), 1);

    drive::RunAction("NumberingSettings");
    // Cancel must drop this setting, otherwise the next run would put the question about
    // renumbering, for which no answer is prepared.
    drive::SetCheck("m3_dialog", "m3_renumber_all", true);
    system.Press("m3_dialog", "m3_add_series");
    system.Press("m3_dialog", "m3_cancel");
    drive::RunAction("NumberModified");  // would ask

    drive::RunAction("NumberingSettings");
    drive::SetCheck("m3_dialog", "m3_renumber_all", true);
    // Sorting by descending y puts the shorter beam first, as it was added later and lies 500
    // further out. It should therefore go from number 2 to 1.
    drive::Choose("m3_dialog", "m3_SortBy1", "Y");
    drive::Choose("m3_dialog", "radiobox_11900", "albl_Descending");
    // The field for an attribute name takes input only while its sort key is set to a part
    // attribute: the first key is Y, so typing fails, and the second one is switched over before
    // typing.
    EXPECT_FALSE(drive::Type("m3_dialog", "m3_SortByUDA1", "comment"));
    drive::Choose("m3_dialog", "m3_SortBy2", "albl_Part_attribute");
    EXPECT_TRUE(drive::Type("m3_dialog", "m3_SortByUDA2", "comment"));
    drive::Type("m3_dialog", "saveas_file", "backward");
    system.Press("m3_dialog", "attrib_saveas");
    system.Press("m3_dialog", "m3_ok");
    // The first answer declines, and the check at the start of the second turn finds the number
    // still 2. The second answer agrees, and the result is checked after the loop.
    for (const int answer : {2, 1}) {
        EXPECT_EQ(numberOf(shorter), 2);
        system.Answer("Renumber all", answer);
        drive::RunAction("NumberModified");
    }
    EXPECT_EQ(numberOf(shorter), 1);

    system.SaveModel();
    system.OpenModel();
    EXPECT_NE(numGetSettings().renumber, 0) << "each model begins with the standard";
    EXPECT_DOUBLE_EQ(numGetSettings().tolerance, 1.01);
    // Loading the saved file brings back the second sort key along with its attribute name, so the
    // field takes input again without choosing the key anew.
    drive::RunAction("NumberingSettings");
    drive::Choose("m3_dialog", "get_menu", "backward");
    system.Press("m3_dialog", "attrib_get");
    EXPECT_EQ(numGetSettings().sortAttributes[1], "comment");
    EXPECT_TRUE(drive::Type("m3_dialog", "m3_SortByUDA2", "other"));
}

TEST(Numbering, SeriesJoinAndLeaveFamilyNumbering) {
    System system;
    system.NewModel();
    addBeam(6000, "HEA300");
    // Reads the flags of the first series from the model, not from the dialog, so it shows what
    // has been applied. It throws if there is no series.
    const auto flags = [] {
        std::vector<model::Series_s> series;
        models().GetSeries(series);
        return series.at(0).flags;
    };
    drive::RunAction("NumberingSettings");
    EXPECT_FALSE(drive::SetCheck("m3_dialog", "MaterialButton", true)) << "of no series";
    system.Press("m3_dialog", "m3_add_series");
    // Taking over the row removes it from the list, so selecting the same row fails when the list
    // is opened again.
    ASSERT_TRUE(drive::ActivateRow("m3AddSerieDialog", "list_4695", 1));
    EXPECT_TRUE(drive::SetCheck("m3_dialog", "MaterialButton", true));
    system.Press("m3_dialog", "m3_add_series");  // forgets nothing
    EXPECT_FALSE(drive::SelectRows("m3AddSerieDialog", "list_4695", {1}));
    // The check mark lives only in the dialog until OK is pressed; after that the model has the
    // flags 1 and 8, together 9.
    EXPECT_EQ(flags(), 0u);
    system.Press("m3_dialog", "m3_ok");
    EXPECT_EQ(flags(), 1u + 8);

    // Removing the series and cancelling must leave the flags at 9, which the second turn checks
    // first. Applying the same removal then clears them.
    for (const char* button : {"m3_cancel", "m3_apply"}) {
        EXPECT_EQ(flags(), 1u + 8);
        drive::RunAction("NumberingSettings");
        system.Press("m3_dialog", "m3_remove_series");
        system.Press("m3_dialog", button);
    }
    EXPECT_EQ(flags(), 0u);
}

TEST(Numbering, ResultsAreSavedOrTakenBack) {
    System system;
    system.NewModel();
    // Keeps its own length and adds 100 per call, giving 5100, 5200 and so on, so each new beam
    // differs from those before and needs a new number. Numbers are given at once, but the model
    // stays unsaved until the results dialog is settled.
    auto next = [&, length = 5000]() mutable {
        drive::RunAction("NumberingSettings");
        drive::SetCheck("m3_dialog", "m3_save_numbering_save", true);
        system.Press("m3_dialog", "m3_ok");
        const int beam = addBeam(length += 100, "HEA300");
        drive::RunAction("NumberModified");
        EXPECT_GT(numberOf(beam), 0);
        EXPECT_TRUE(models().HasUnsavedChanges());
        EXPECT_TRUE(drive::SelectRows("qz_report", "list_list", {2})) << "what has changed";
        return beam;
    };
    int beam = next();
    EXPECT_EQ(drive::Text("qz_report", "NumberingResults_Counter"), "Saving automatically in 5 seconds");
    // One view is closed and two are opened while the results wait. Taking the results back must
    // restore the earlier set of views, each in window 1, and leave no window behind for the id
    // that follows the last one.
    const std::vector<int> views = applGetOpenViewIds();
    wrld_delete_view(views.front());
    ASSERT_TRUE(wrld_open_view_on_work_plane());
    ASSERT_TRUE(wrld_open_view_on_work_plane());
    system.Press("qz_report", "results_cancel");
    EXPECT_EQ(numberOf(beam), 0) << "the beam itself was saved";
    EXPECT_FALSE(tool_exist_file(system / "hall/hall.db1_tester")) << "nothing is left to be asked about";
    EXPECT_EQ(applGetOpenViewIds(), views);
    for (const int view : views) EXPECT_EQ(applGetViewWindowNumbers(view), std::vector{1});
    EXPECT_TRUE(applGetViewWindowNumbers(views.back() + 1).empty());

    beam = next();
    // Made after the numbering, so taking back would lose it and a question comes first. Answer 2
    // keeps the results open, and saving them afterwards keeps both the number and the late beam.
    const int late = addBeam(1000, "HEA300");
    system.Answer("changed since", 2);
    system.Press("qz_report", "results_cancel");
    system.Press("qz_report", "results_save");
    EXPECT_FALSE(models().HasUnsavedChanges());
    EXPECT_TRUE(numberOf(beam) > 0 && models().IsKnownObject(late));

    for (const bool isStopped : {true, false}) {
        // The time is 5 when the dialog opens and is set to 0 while it waits, so the countdown has
        // to follow the option as it runs. The dialog must then close by itself, unless the button
        // has stopped the timer.
        optOptions_c::Get().SetInt("QZ_NUMBERING_RESULTS_DIALOG_DISPLAY_TIME", 5);
        next();  // also while the last results still wait
        if (isStopped) system.Press("qz_report", "TimerOverride_button");
        optOptions_c::Get().SetInt("QZ_NUMBERING_RESULTS_DIALOG_DISPLAY_TIME", 0);  // the time is up
        drive::Idle(200);
        EXPECT_EQ(drive::Dump("qz_report").empty(), !isStopped);
    }
    EXPECT_FALSE(models().HasUnsavedChanges());
}

TEST(Numbering, WaitsForTheCommentOfItsSave) {
    System system;
    system.NewModel();
    const int beam = addBeam(6000, "HEA300");
    drive::RunAction("NumberingSettings");
    drive::SetCheck("m3_dialog", "m3_save_numbering_save", true);
    system.Press("m3_dialog", "m3_ok");
    optOptions_c::Get().SetBool("QZ_SAVE_WITH_COMMENT", true);

    drive::RunAction("NumberModified");
    // An ordinary save started while the numbering waits for its comment takes its place.
    // Confirming the comment then saves without numbering, so the beam stays at 0.
    drive::RunAction("acmd_save_model");  // he has changed his mind
    system.Press("SaveComment", "save_comment_ok");
    EXPECT_EQ(numberOf(beam), 0);

    addBeam(5000, "HEA300");
    int runs = 0;
    // The queued job has to wait as long as the numbering does: it runs once, after the comment is
    // confirmed and not when the command is started.
    drawings::Drawings_i::Get()->RunAfterNumbering([&] { ++runs; });
    drive::RunAction("NumberModified");
    EXPECT_EQ(runs, 0);
    system.Press("SaveComment", "save_comment_ok");
    EXPECT_GT(numberOf(beam), 0);
    EXPECT_EQ(runs, 1);
    optOptions_c::Get().SetBool("QZ_SAVE_WITH_COMMENT", false);
}

TEST(Numbering, TellsWhyObjectsDiffer) {
    System system;
    system.NewModel();
    const int a = addBeam(6000, "HEA300"), same = addBeam(6000, "HEA300"), profile = addBeam(6000, "HEA200"),
              shape = addBeam(5000, "HEA300");
    db_part_s changed = *model::store::Db().Get<db_part_s>(profile);
    // This beam now differs in material as well as in profile, and the message must still name the
    // profile.
    changed.material = "S355J2";
    model::store::Db().Update(changed);
    models().CommitChanges();
    numNumberObjects({a, same, profile, shape}, false);

    struct Case {
        Ids_t objects;
        const char* message;
    };
    // The beams differ in nothing, in profile or in length; a length shows up as a difference of
    // geometry. Three objects are refused, as the comparison is between two.
    for (const auto& [objects, message] : {Case{{a, same}, "equal"}, Case{{a, profile}, "profil"}, Case{{a, shape}, "planes_geometry"},
                                           Case{{a, same, shape}, "not_2_selected"}}) {
        numCompareObjects("part", objects);
        EXPECT_TRUE(tells("diff", message)) << message << ": " << status();
    }
    selt_select_object(SELT_ADD, a, 0, SEL_PART);
    selt_select_object(SELT_ADD, profile, 0, SEL_PART);
    system.Run("acmd_compare_two_objects", "part");
    EXPECT_TRUE(tells("diff", "profil")) << status();
    // The same two parts are still selected, but neither is a rebar, so the command has nothing to
    // compare.
    system.Run("acmd_compare_two_objects", "rebar");
    EXPECT_TRUE(tells("diff", "not_2_rebars_selected")) << status();
    selt_unselect_all();
}

TEST(Maintenance, ChecksAndDumpsTheModel) {
    System system;
    system.NewModel();
    const int beam = addBeam(6000, "HEA300");
    system.Run("acmd_check_database");
    EXPECT_TRUE(tells("message", "database_ok")) << status();
    system.Run("acmdFixIdGaps");
    EXPECT_NE(status().find("No gaps were found"), std::string::npos) << status();

    // The dump is written before the beam is deleted, so reading it has to bring the count from 0
    // back to 1.
    system.Run("acmd_create_dump_output");
    models().DeleteObject(beam);
    models().CommitChanges();
    EXPECT_EQ(beams(), 0);
    system.Run("acmd_read_dump");
    EXPECT_EQ(beams(), 1);

    char text[128];
    // 200 characters are cut to 127, which leaves the last of the 128 bytes for the terminating
    // zero.
    CopyDStringTo128(text, std::string(200, 'x').c_str());
    EXPECT_EQ(std::string(text), std::string(127, 'x'));
}

/*
 * Works dialogs and actions as a user would, by name, and then looks for the effect in the model,
 * in the dialog's text or in files. A test sets up its System first and then a model. Questions
 * and file choosers come up while an action runs, so their answers are handed over before it
 * starts. Import tests save the other model before they read it, since the import takes it from
 * its folder.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/object/dialog_dispatch.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "misc/interaction/user_feedback.h"
#include "misc/maintenance/database_dump.h"
#include "scriva/macro.h"
#include "shell/lifecycle/undo_redo.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/drawers/colour_by.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"

namespace drive = fenestra::drive;

namespace {

// The two beams differ only in their place, y 0 and y 1000, and come back in the order they were
// made, so tests can change one and compare it with the other.
Ids_t makeBeams() {
    db_part_s part;
    part.name = "BEAM";
    part.profile = "HEA300";
    part.material = "S235JR";
    Ids_t beams;
    for (const double y : {0, 1000}) beams.push_back(models().CreateBeam(part, {0, y, 0}, {5000, y, 0}));
    models().CommitChanges();
    return beams;
}

// The old selection is cleared first, so that the next press works on just these objects.
void select(const Ids_t& ids) {
    selt_unselect_all();
    for (const int id : ids) selt_select_object(SELT_ADD, id, 0, models().dbGetObjectType(id));
}

}  // namespace

TEST(TaskBrowser, TasksTakeAndGiveBackObjects) {
    System system;
    system.NewModel();
    const Ids_t beams = makeBeams();
    constexpr const char* browser = "diaTaskBrowser";
    const auto service = models().CreateTaskService();
    ASSERT_TRUE(drive::RunAction("TaskBrowser"));

    select({beams[0]});
    system.Press(browser, "create");
    const Ids_t tasks = productmodel::Structural().ObjectIds(DB_TASK);
    ASSERT_EQ(tasks.size(), 1u);
    // The new task takes what was selected when the button was pressed.
    EXPECT_EQ(service->ObjectsOf(tasks[0]), Ids_t{beams[0]});

    select({beams[1]});
    system.Press(browser, "add");  // to the row that was selected for the new task
    EXPECT_EQ(service->ObjectsOf(tasks[0]), beams);
    select({beams[0]});
    system.Press(browser, "remove");
    EXPECT_EQ(service->ObjectsOf(tasks[0]), Ids_t{beams[1]});
    cmdPerformUndo();
    EXPECT_EQ(service->ObjectsOf(tasks[0]), beams) << "one step for each press";

    // The tree is asked for the row by this number, while the database is asked for the task by
    // tasks[0].
    constexpr int firstTask = 1'000'001;
    EXPECT_NE(drive::Dump(browser).find("+"), std::string::npos) << "it can be opened";
    EXPECT_TRUE(drive::OpenTreeRow(browser, "model_tree", firstTask, true));
    // After the undo the task holds both beams again, and the opened row lists them by name and
    // profile.
    EXPECT_NE(drive::Dump(browser).find("BEAM HEA300"), std::string::npos) << drive::Dump(browser);
    EXPECT_TRUE(drive::EditTreeRow(browser, "model_tree", firstTask, "Erection"));
    coTask_c task;
    // The name is read back from the stored record, so the edit has reached the model and not just
    // the tree.
    EXPECT_TRUE(task.Select(tasks[0]) && task.Record().name == "Erection");

    // The test selected beams[0] last, so the second task gets that beam too. From there the
    // related objects are the beam and the two tasks that hold it, 1 + 2 = 3; beams[1] is in the
    // first task but is not reached.
    system.Press(browser, "create");
    system.Press(browser, "related");
    EXPECT_EQ(selt_get_selected_ids().size(), 3u) << "the beam and both its tasks";

    // Script lines find a tree row by the labels on the way to it, joined by slashes. The task is
    // therefore called by the name it was just given.
    const std::string tree = std::string("tree ") + browser + " model_tree ", erection = "\"All tasks/Erection",
                      begin = "/Properties/Planned start date: ";
    // The order matters: a row is opened before those below it are used. The date is part of its
    // row's label, so after the first edit the last two lines must use the path with 04.01.2027 in
    // it. The word in the final edit is no date and must leave the value alone.
    for (const std::string& line : {"open " + erection + '"', "open " + erection + "/Properties\"", "select " + erection + begin + '"',
                                    "edit " + erection + begin + "\" \"Planned start date: 4.1.2027\"",
                                    "select " + erection + begin + "04.01.2027\"", "edit " + erection + begin + "04.01.2027\" soon"})
        EXPECT_TRUE(vgRunScriptLine((tree + line).c_str(), nullptr)) << line << drive::Dump(browser);
    EXPECT_TRUE(task.Select(tasks[0]));
    // Read as day, month and year, at midnight. It still holds after the edit that gave no date.
    EXPECT_EQ(task.Record().plannedStart, tools::DateAndTimeToSeconds(4, 1, 2027, 0, 0, 0));
    EXPECT_NE(drive::Dump(browser).find("Planned start date: 04.01.2027"), std::string::npos) << drive::Dump(browser);
    drive::CloseFrame(browser);
}

TEST(StandardJoints, FillTheDialogOfAConnection) {
    System system;
    system.NewModel();
    // The class chosen here decides which connection opens under the plain name, and its dialog is
    // then called joint_101.
    ASSERT_TRUE(dia_set_object_dialog_class("joint", 101));
    dia_open_object_dialog_by_name("joint");
    constexpr const char *connection = "joint_101", *dialog = "Dstv joint attributes";
    system.Press(connection, "dstv1");
    EXPECT_TRUE(drive::Type(dialog, "filter_string", "IPE4*"));
    system.Press(dialog, "select");
    // Rows count from 1, and the filter has to be applied first, since it decides which profile
    // stands in that row.
    EXPECT_TRUE(drive::SelectRows(dialog, "dstv_list", {1}));
    system.Press(dialog, "ok");
    // Pressing ok carries the type and its sizes over to the connection, so they are read from the
    // fields there and not from the list dialog.
    EXPECT_EQ(drive::Text(connection, "dstv_type"), "Example3");
    EXPECT_EQ(drive::Text(connection, "tpl1"), "20.00");
    EXPECT_EQ(drive::Text(connection, "lbd"), "2*150");
    drive::CloseFrame(connection);
}

TEST(CadImport, LinesBecomeConstructionLinesOrParts) {
    System system;
    system.NewModel();
    const std::string file = system / "plan.dxf";
    // A DXF file alternates a group code with its value, a line for each. Codes 10 and 20 are the
    // start of the line and 11 and 21 its end, so this one runs from 0,0 to 5000,0.
    ASSERT_TRUE(tools::SaveFile(file, "0\nSECTION\n2\nENTITIES\n0\nLINE\n10\n0\n20\n0\n11\n5000\n21\n0\n0\nENDSEC\n0\nEOF\n"));
    constexpr const char* dialog = "dia_import_dwg";
    ASSERT_TRUE(drive::RunAction("ImportDWG"));
    drive::Type(dialog, "file_name", "missing.dwg");
    system.Press(dialog, "import");
    EXPECT_NE(drive::Dump("Message dialog").find("There is no file"), std::string::npos);
    EXPECT_TRUE(drive::Type(dialog, "file_name", file) && drive::Type(dialog, "dwg_scale", "0"));
    system.Press(dialog, "import");
    // A scale of zero would shrink the drawing to a point; the dialog puts 1 in its place and
    // imports with that.
    EXPECT_EQ(drive::Text(dialog, "dwg_scale"), "1");
    EXPECT_EQ(productmodel::Structural().ObjectIds(24).size(), 1u);
    const std::string endless = system / "endless.dxf";  // one line, ten thousand times ten thousand times
    // The insert repeats block A in 10000 columns (code 70) and 10000 rows (code 71), which makes
    // a hundred million lines out of a few bytes. The import has to give up on it and leave the
    // model as it was, with the one line from before.
    ASSERT_TRUE(tools::SaveFile(endless,
                                "0\nSECTION\n2\nBLOCKS\n0\nBLOCK\n2\nA\n0\nLINE\n10\n0\n11\n5\n0\nENDBLK\n0\nENDSEC\n"
                                "0\nSECTION\n2\nENTITIES\n0\nINSERT\n2\nA\n70\n10000\n71\n10000\n44\n9\n45\n9\n0\nENDSEC\n0\nEOF\n"));
    drive::Type(dialog, "file_name", endless);
    system.Press(dialog, "import");
    EXPECT_NE(drive::Dump("Message 1 dialog").find("Nothing was imported"), std::string::npos);
    EXPECT_EQ(productmodel::Structural().ObjectIds(24).size(), 1u);
    drive::Type(dialog, "file_name", file);
    EXPECT_TRUE(drive::SetCheck(dialog, "create_parts", true) && drive::Type(dialog, "beam_profile", "IPE200"));
    system.Press(dialog, "import");
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), 1u);
    // The first line is the same as in the last import and the second is new. A line that is
    // already known must not give a second beam, so the count goes from 1 to 2 and not to 3.
    ASSERT_TRUE(tools::SaveFile(file,
                                "0\nSECTION\n2\nENTITIES\n0\nLINE\n10\n0\n20\n0\n11\n5000\n21\n0\n"
                                "0\nLINE\n10\n0\n20\n3000\n11\n5000\n21\n3000\n0\nENDSEC\n0\nEOF\n"));
    system.Press(dialog, "import");
    const Ids_t beams = productmodel::Structural().ObjectIds(DB_PART);
    ASSERT_EQ(beams.size(), 2u) << "the next drawing has one more";
    // The first beam gets another profile and material through its own dialog. It is selected
    // first, and its values are fetched before two of them are replaced, so that modify writes the
    // others back as they were.
    for (const std::string& line :
         {"objects " + std::to_string(beams[0]), std::string("action PartProperties"), std::string("push part_attrib get"),
          std::string("set part_attrib profile HEA300"), std::string("set part_attrib material S355JR"),
          std::string("push part_attrib modify"), std::string("push part_attrib cancel")})
        EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    // The first line has moved from y 0 to y 300 while the second stays. The beams must keep their
    // ids, and the one that moved must keep what was set by hand.
    ASSERT_TRUE(tools::SaveFile(file,
                                "0\nSECTION\n2\nENTITIES\n0\nLINE\n10\n0\n20\n300\n11\n5000\n21\n300\n"
                                "0\nLINE\n10\n0\n20\n3000\n11\n5000\n21\n3000\n0\nENDSEC\n0\nEOF\n"));
    system.Press(dialog, "import");
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART), beams) << "the first line has moved";
    const auto* const beam = model::store::Db().Get<db_part_s>(beams[0]);
    EXPECT_EQ(beam->profile + ' ' + beam->material, "HEA300 S355JR") << "of which lines tell nothing";
    EXPECT_EQ(models().GetReferenceLine(beams[0]).front().y, 300);
    // Four steps go back, the latest first: the move, the changed properties, the second beam, and
    // the import that made the first beam.
    cmdPerformUndo();
    cmdPerformUndo();
    cmdPerformUndo();
    cmdPerformUndo();
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), 0u);
    drive::CloseFrame(dialog);
}

TEST(Feedback, WritesNothingWithoutConsent) {
    System system;
    system.NewModel();
    const std::string log = optOptions_c::Get().GetString("QZ_LOGPATH") + "/UserFeedbackLog.txt";
    constexpr const char* dialog = "dia_user_experience";
    // Nobody has agreed yet, so neither the start nor the exit may leave a file behind.
    EXPECT_FALSE(uxpStartupStep());
    uxpExitStep();
    EXPECT_FALSE(tool_exist_file(log));

    // ASSERT_TRUE returns from this lambda alone, so the test goes on even if the dialog does not
    // open.
    const auto takePart = [&](const char* answer) {
        ASSERT_TRUE(drive::RunAction("FeedbackProgram"));
        EXPECT_TRUE(drive::Choose(dialog, "participationRadiobox", answer));
        system.Press(dialog, "ok");
    };
    takePart("1");
    drive::RunAction("SelectAll");
    drive::RunAction("ProjectProperties");
    drive::Type("dia_project_dialog", "pd_projectno_1", "Jane Doe Ltd");
    // The log is read after the exit step, which the test calls by hand in place of closing the
    // program.
    uxpExitStep();
    const std::string text = tools::LoadFile(log).value_or("");
    // The name of the field that was used is logged, but not the text typed into it.
    EXPECT_NE(text.find("pd_projectno_1"), text.npos) << text;
    EXPECT_EQ(text.find("Jane"), text.npos) << "what users type is theirs";
    // Position 0 means that the file begins with the rule and the version, with nothing before
    // them.
    EXPECT_EQ(text.find("--------------------\nVersion: "), 0u);
    EXPECT_NE(text.find("SelectAll"), text.npos) << text;

    EXPECT_TRUE(drive::RunAction("FeedbackProgram"));
    system.Press(dialog, "send");  // there is no address
    // A log that could not be sent stays whole.
    EXPECT_EQ(tools::LoadFile(log), text);
    // After the user has left the programme, further actions and another exit must not add a
    // character, while what was written before stays.
    takePart("0");
    drive::RunAction("SelectAll");
    uxpExitStep();
    EXPECT_EQ(tools::LoadFile(log), text);
    // The test begins by checking that there is no such file, so it takes its own away at the end.
    tool_remove_file(log);
}

TEST(DatabaseDump, StaysInTheModelsFolder) {
    System system;
    system.NewModel();
    makeBeams();
    const std::string folder = db_get_project_directory_name();
    // The part before the bar names the output, which gets .txt added and lands in the model
    // folder.
    dump_command("model|silent");
    EXPECT_NE(tools::LoadFile(folder + "/model.txt").value_or("").find("HEA300"), std::string::npos) << "unsaved, too";
    // A name that leads out of the model folder must write nothing there.
    dump_command("../outside|silent");
    EXPECT_FALSE(tool_exist_file(folder + "/../outside.txt"));
    // The next dump names the model's own file, so the beams are saved to it first. Its output
    // goes beside that file, with .txt added to the full name.
    ASSERT_TRUE(system.SaveModel());
    dump_command(("FILE=" + db_get_full_modelname() + "|silent").c_str());
    EXPECT_TRUE(tool_exist_file(db_get_full_modelname() + ".txt"));
}

TEST(ModelImport, BringsTheObjectsOfAnotherModel) {
    System system;
    system.NewModel("other");
    makeBeams();
    const std::string other = db_get_project_directory_name(), dialog = "/CustomComponentDialogFiles/Bracket.inp";
    const Ids_t all = productmodel::Structural().ObjectIds(DB_PART);
    // The first beam becomes the content of a component, while the second stays a part on its own.
    // The later steps depend on having one of each.
    ASSERT_TRUE(models().DefineCustomPart("Bracket", "", {all[0]}, {{0, 0, 0}}, true));
    db_part_s part = *model::store::Db().Get<db_part_s>(all[1]);
    part.profile = "OWN99";
    ASSERT_TRUE(model::store::Db().Update(part));
    // The component also has a dialog file and saved attributes in the model folder. An import has
    // to copy both, as the objects alone would arrive without them.
    writeFile(other + dialog, "page(\"VorskGirdex\",\"\") { }");
    writeFile(other + "/attributes/heavy.p_Bracket", "saved");
    ASSERT_TRUE(system.SaveModel());
    system.NewModel("mine");
    // What the new model already holds is counted first, so the check is for two more parts and
    // not for two in all.
    const size_t before = productmodel::Structural().ObjectIds(DB_PART).size();
    system.Run("diaImportModelFileCB", other);
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), before + 2);
    EXPECT_TRUE(tool_exist_file(db_get_project_directory_name() + dialog));
    EXPECT_TRUE(tool_exist_file(db_get_project_directory_name() + "/attributes/heavy.p_Bracket"));
    // The unknown profile is reported with the number of parts that use it, here one.
    EXPECT_NE(drive::Text("Unknown names dialog", "message_text").find("OWN99 (1)"), std::string::npos) << system.TakeLog();
    // The second import of the same model finds nothing new and says so; the answer has to be
    // ready before that message comes up.
    system.Answer("Nothing was imported", 1);
    system.Run("diaImportModelFileCB", other);

    system.NewModel("from the menu");
    // With this option the imported objects arrive locked, which is why they are unlocked further
    // down before they are deleted.
    optOptions_c::Get().SetBool("QZ_MODEL_IMPORT_LOCK_OBJECTS", true);
    const std::vector<int> views = applGetOpenViewIds();
    system.Answer("Model import", 1);
    fenestra::drive::AnswerFile("Browse for the model folder", other);
    ASSERT_TRUE(drive::RunAction("ImportModelFile"));
    EXPECT_EQ(applGetOpenViewIds(), views) << "which show them at once";
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    ASSERT_EQ(parts.size(), 2u);
    bool isLocked = false;
    EXPECT_TRUE(models().IsObjectLocked(parts[0], isLocked) && isLocked);

    for (const int id : parts) models().UnlockObject(id);
    // A part that is its own father stands alone; the part in the bracket has another one. With
    // two parts, if the first is not alone, the second is.
    ASSERT_TRUE(models().DeleteObject(models().GetFather(parts[0]) == parts[0] ? parts[0] : parts[1]));  // not that in the bracket
    models().CommitChanges();
    // The import asks about objects that were deleted here. Answer 1 leaves the beam deleted, so
    // one part remains; answer 2 brings it back, which makes two.
    for (const auto& [answer, count] : {std::pair(1, 1u), std::pair(2, 2u)}) {
        system.Answer("were deleted from this one: ", answer);
        fenestra::drive::AnswerFile("Browse for the model folder", other);
        ASSERT_TRUE(drive::RunAction("ImportModelFile"));
        EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), count);
    }

    // What a connection here had given up comes with its later state there.
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        const int bracket = models().GetFather(id);
        if (bracket == id) continue;
        // The bracket loses its part and then gets the time 1, so its state in the other model
        // counts as later. The time is set after the deletion, as the last change to the bracket.
        model::store::HeaderChange_s earlier;
        earlier.modified = 1;
        ASSERT_TRUE(models().UnlockObject(id) && models().DeleteObject(id));
        ASSERT_TRUE(model::store::Db().SetHeader(bracket, earlier));
    }
    models().CommitChanges();
    ASSERT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), 1u);
    // Earlier imports did ask about deleted objects, so the log is emptied before the check that
    // this one does not.
    system.TakeLog();
    fenestra::drive::AnswerFile("Browse for the model folder", other);
    ASSERT_TRUE(drive::RunAction("ImportModelFile"));
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), 2u);
    EXPECT_EQ(system.TakeLog().find("were deleted from this one"), std::string::npos);
}

// Each office adds a beam and numbers. Each then takes in the other one's model, and numbers again.
TEST(ModelImport, EndsWithTheSameMarksInBothOffices) {
    System system;
    system.NewModel("one");
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    // Both offices start from copies of one saved model. The copy is made while the model is
    // closed, so that the files are complete.
    std::filesystem::copy(system / "one", system / "two", std::filesystem::copy_options::recursive);
    // Marks are kept by profile, because ids may differ between the two models. Beams with the
    // same profile share one entry, which holds the mark of the last.
    const auto marks = [] {
        std::map<std::string, std::string> all;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART))
            if (model::Position_s position; models().GetPosition(id, position))
                all[model::store::Db().Get<db_part_s>(id)->profile] = position.text;
        return all;
    };
    for (const auto& [office, profile] : {std::pair("one", "IPE200"), {"two", "IPE300"}}) {
        ASSERT_TRUE(system.OpenModel(office));
        db_part_s part = *model::store::Db().Get<db_part_s>(makeBeams().front());
        // Only the first of the two new beams gets the office's own profile; the other stays
        // HEA300 in both offices.
        part.profile = profile;
        ASSERT_TRUE(model::store::Db().Update(part) && models().CommitChanges());
        drive::RunAction("NumberModified");
        // Only the second office makes drawings, and the first must later be told that they do not
        // come along.
        if (office == std::string("two"))
            for (const char* action : {"SelectAll", "CreateSinglePartDrawings"}) drive::RunAction(action);
        ASSERT_TRUE(system.SaveModel());
        system.CloseModel();
    }
    std::map<std::string, std::string> ofOne;
    // The order counts: the first office takes in the second one's beams and numbers, and the
    // second then imports that result.
    for (const auto& [office, other] : {std::pair("one", "two"), {"two", "one"}}) {
        ASSERT_TRUE(system.OpenModel(office));
        system.Answer("After an import", 1);
        fenestra::drive::AnswerFile("Browse for the model folder", system / other);
        ASSERT_TRUE(drive::RunAction("ImportModelFile"));
        drive::RunAction("NumberModified");
        if (office == std::string("one")) {
            ofOne = marks();
            // Each office numbered without knowing of the other, so both new beams could carry the
            // same mark. Together in one model they must differ.
            EXPECT_NE(ofOne["IPE200"], ofOne["IPE300"]);
            EXPECT_PRED_FORMAT2(testing::IsSubstring, "in the other one: W [", drive::Dump("Drawings of the other model"))
                << "they stay there";
        }
        // This compares the marks with themselves for the first office; the test proper is the
        // second round, where they come from the other model.
        EXPECT_EQ(marks(), ofOne) << office << system.TakeLog();
        ASSERT_TRUE(system.SaveModel());
        system.CloseModel();
    }
}

TEST(ModelImport, TellsWhatBothHaveChangedAndWhatTheOtherHasDeleted) {
    System system;
    system.NewModel("office");
    // Three pairs for three cases: beams change in both models and are later here, more change
    // only in the other model, and others change in both and are later there.
    const Ids_t beams = makeBeams(), more = makeBeams(), others = makeBeams();
    ASSERT_TRUE(system.SaveModel());
    const std::string office = db_get_project_directory_name(), mailed = system / "office, back", kept = system / "kept";
    const auto changeProfile = [&](int beam, const char* profile) {
        db_part_s part = *model::store::Db().Get<db_part_s>(beam);
        part.profile = profile;
        EXPECT_TRUE(model::store::Db().Update(part));
        models().CommitChanges();
    };
    const auto profileOf = [](int beam) { return model::store::Db().Get<db_part_s>(beam)->profile; };
    system.CloseModel();
    // This copy is the common state from before the changes. The model is first changed as the
    // other office would, then moved aside, and the copy takes its place under the old name.
    std::filesystem::copy(office, kept, std::filesystem::copy_options::recursive);

    ASSERT_TRUE(system.OpenModel("office"));
    changeProfile(beams[0], "IPE360");
    changeProfile(more[0], "IPE200");
    changeProfile(others[0], "IPE240");
    ASSERT_TRUE(models().DeleteObject(beams[1]));
    // The guid is noted before the attaching, because more[1] then stops being a part and its id
    // finds nothing afterwards.
    const model::store::Guid_s stiffener = model::store::Db().Find(more[1])->guid;
    const std::string attach = "run acmdAttachToPart \"\" obj#" + std::to_string(more[0]) + " obj#" + std::to_string(more[1]);
    ASSERT_TRUE(vgRunScriptLine(attach.c_str(), nullptr));
    // The record is read afresh, so that writing it back does not undo the profile that was set
    // above.
    db_part_s ofTheirSteel = *model::store::Db().Get<db_part_s>(more[0]);
    ofTheirSteel.material = "THEIRS";
    ASSERT_TRUE(model::store::Db().Update(ofTheirSteel));
    models().CommitChanges();
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    std::filesystem::rename(office, mailed);
    std::filesystem::rename(kept, office);

    ASSERT_TRUE(system.OpenModel("office"));
    changeProfile(beams[0], "IPE400");
    changeProfile(others[0], "IPE270");
    // Times are set by hand, after the profiles, so the outcome does not depend on how fast the
    // test runs. The early time lies before the changes in the other model and the late one after
    // them.
    const auto setTime = [](int beam, int64_t modified) {
        model::store::HeaderChange_s header;
        header.modified = modified;
        EXPECT_TRUE(model::store::Db().SetHeader(beam, header));
        models().CommitChanges();
    };
    constexpr int64_t early = 1, late = 4'000'000'000;
    setTime(beams[0], late);
    setTime(others[0], early);
    // The answer concerns the objects that the other model has deleted. The result is the text of
    // the conflict log, or an empty string if there is none.
    const auto import = [&](int answer) {
        system.Answer("deleted from the other model", answer);
        fenestra::drive::AnswerFile("Browse for the model folder", mailed);
        EXPECT_TRUE(drive::RunAction("ImportModelFile"));
        return tools::LoadFile(office + "/logs/conflicts.log").value_or("");
    };
    enum { Yes = 1, No = 2 };
    system.Answer("After an import", Yes);
    // With No the beam that was deleted there stays here, and the same question can be answered
    // with Yes in the second import.
    const std::string told = import(No);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "IPE400 -> IPE360", told);
    EXPECT_EQ(profileOf(beams[0]), "IPE400") << "which was later";
    EXPECT_EQ(profileOf(more[0]), "IPE200") << "nobody has changed it here";
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "THEIRS", drive::Dump("Unknown names dialog")) << "the catalog has no such material";
    EXPECT_EQ(model::store::Db().Find(stiffener)->type, DB_ADDMATERIAL) << "it was attached there";
    EXPECT_FALSE(model::store::Db().Find(more[1])) << "it is no part any more";
    EXPECT_TRUE(model::store::Db().Find(beams[1]));

    EXPECT_PRED_FORMAT2(testing::IsSubstring, "what came in its place", told);
    EXPECT_EQ(profileOf(others[0]), "IPE240") << "which was later";
    // The profile that lost, IPE270, is gone from the model but can still be read in this log.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "IPE270", tools::LoadFile(office + "/conflict.log").value_or(""));

    import(Yes);
    EXPECT_EQ(profileOf(beams[0]), "IPE400") << "nothing new has come";
    // Now that the deletion is accepted, the beam goes here too.
    EXPECT_FALSE(model::store::Db().Find(beams[1]));
}

TEST(ObjectColours, FollowTheDialogWhereTheRepresentationLeavesThem) {
    System system;
    system.NewModel();
    constexpr const char* dialog = "model_presentation";
    ASSERT_TRUE(drive::RunAction("ObjectColours"));
    // The numbers of the dialog are not those of the drawer: choice 3 sets mode 1 and choice 1
    // sets mode 2.
    EXPECT_TRUE(drive::Choose(dialog, "presentation_type", "3"));
    system.Press(dialog, "apply");
    EXPECT_EQ(drGetColorByMode(), 1) << "by phase";
    // The dialog stays open after apply, so the next choice needs no new action.
    EXPECT_TRUE(drive::Choose(dialog, "presentation_type", "1"));
    system.Press(dialog, "ok");
    EXPECT_EQ(drGetColorByMode(), 2) << "by class";

    // This colouring is set without the dialog, which must show it when it opens and must not
    // replace it when the user just presses ok.
    drSetColorByUserAttribute("comment", "checked");  // as a model brings it with it
    ASSERT_TRUE(drive::RunAction("ObjectColours"));
    EXPECT_EQ(drive::Text(dialog, "attribute_value"), "checked");
    system.Press(dialog, "ok");
    std::string name, value;
    EXPECT_TRUE(drGetColorByUserAttribute(name, value) && name == "comment");
    // The colouring is put back to the one by class, which the dialog had set before.
    drSetColorByClass();
}

// The dialogs "new", "open" and "save as", from the menu.

#include <gtest/gtest.h>

#include <filesystem>
#include <set>

#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "corpa/store/store.h"
#include "dialogs/frame/startup_dialog.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/model/model_dialog.h"
#include "dialogs/model/model_list_files.h"
#include "dialogs/model/model_server.h"
#include "dialogs/model/model_templates.h"
#include "drawings/editor/drawing_session.h"
#include "fenestra/overview.h"
#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "model/lifecycle/save_to_folder.h"
#include "plana/drawings.h"
#include "shell/lifecycle/open_model.h"
#include "support/model_support.h"
#include "support/system.h"

namespace fs = std::filesystem;
namespace drive = fenestra::drive;

namespace {

using Names_t = std::vector<std::string>;
constexpr char newDialog[] = "NewModelDialog", openDialog[] = "OpenModelDialog", saveDialog[] = "SaveModelDialog";
constexpr char folderField[] = "DirectoryOptionMenu", nameField[] = "ModelNameOptionMenu";

// State 3 is the one that counts as shown, whatever other states a dialog may have.
bool isShown(const char* dialog) { return dad_getdialogstate(dialog) == 3; }
std::string status() { return daf_getstatusbartext("main_frame", "status_text_1"); }

// Makes the dialog current, because the table is asked for by its own name alone. Rows count from
// 1, so the number of texts read so far plus one is the next row, and the loop ends where the
// table has no more.
Names_t column(const char* dialog, const char* name = "ModelsColumn") {
    Names_t texts;
    dad_setcurrentdialog(dialog);
    for (diaModelInfo_t row; diaTableGetRowAt("ModelTable", std::ssize(texts) + 1, &row);) texts.push_back(diaModelColumnText(name, row));
    return texts;
}

// Gives each test its own System and puts back what outlives a dialog. The order of the members
// matters: the folder is made from the system, and the template directory is read before a test
// can change it.
class ModelDialogs : public testing::Test {
protected:
    // Runs while the system member still exists. Sort order, proposed template and template
    // directory are kept outside the dialogs, so without this a test would start with what an
    // earlier one chose.
    ~ModelDialogs() override {
        diaCloseModelDialogs();
        optOptions_c::Get().SetString("QZ_MODEL_TEMPLATE_DIRECTORY", shippedTemplates);
        for (const char* name : {"ModelTable_SortColumn", "ModelTable_SortInverse"}) das_setregistryvalue("Tables", name, 4, "");
        das_setregistryvalue("GUI", "NewModelDialogModelTemplateOptionMenu", 4, "");
        cmdSetOpenModelFlag(0);
    }
    // Leaves a saved and closed model behind, so a test that wants to work in it has to open it.
    // The designer goes into the project record before the save, since the lists are expected to
    // show it.
    void Make(const std::string& name, const std::string& designer = {}) {  // with one beam
        system.NewModel(name);
        addBeam(0);
        db_project_c_tag project;
        models().GetProject(project);
        project.text[5] = designer;
        model::store::Db().Update(project);
        models().CommitChanges();
        system.SaveModel();
        system.CloseModel();
    }
    void ShowNew() {
        drive::RunAction("FileNew");
        drive::Type(newDialog, folderField, folder);
    }
    // Cuts off as many characters as the test folder has, without comparing them: with the folder
    // "/t/" a model in "/t/site/hall" gives "site/hall". With no model open the shorter length is
    // taken, so substr can't throw and the result is empty.
    std::string OpenOne() const { return db_get_jobname().folder.substr(std::min(folder.size(), db_get_jobname().folder.size())); }

    System system;
    // Ends with a slash, so names can be appended directly, and it compares equal to what the
    // folder field shows.
    const std::string folder = fs::path(system / "x").parent_path().string() + "/";
    const std::string shippedTemplates = optOptions_c::Get().GetString("QZ_MODEL_TEMPLATE_DIRECTORY");
};

}  // namespace

TEST_F(ModelDialogs, NewProposesAFreeNameAndRefusesWhatIsNone) {
    // Both the plain name and the one with 1 are taken, so the proposal has to count on to 2.
    Make("New model");
    Make("New model 1");
    ShowNew();
    EXPECT_EQ(drive::Text(newDialog, "ModelNameTextField"), "New model 2");

    drive::Type(newDialog, "ModelNameTextField", "New model");
    // The status bar tells of the clash while the name is typed, before the button is pressed.
    EXPECT_EQ(status(), "A model with the name New model exists already.");
    // An answer is laid ready before the press that raises its question; the other tests keep this
    // order, too.
    system.Answer("exists already", 1);
    system.Press(newDialog, "NewModelOkButton");
    // An empty name, the parent folder, a path out of the folder and a colon are refused alike.
    for (const char* name : {"", "..", "../out", "a:b"}) {
        drive::Type(newDialog, "ModelNameTextField", name);
        system.Answer("no model with this name", 1);
        system.Press(newDialog, "NewModelOkButton");
    }
    EXPECT_FALSE(models().IsModelOpen());

    // Blanks at both ends are dropped, while "%s" must come through as plain text and not be taken
    // for a format.
    drive::Type(newDialog, "ModelNameTextField", " 100%s hall ");
    drive::Type(newDialog, folderField, folder + "site");
    // The first round declines and the second agrees. As the check stands at the top of the loop,
    // its second run proves that declining made no folder.
    for (const int answer : {2, 1}) {
        EXPECT_FALSE(fs::exists(folder + "site"));
        system.Answer("Do you want to create it", answer);
        system.Press(newDialog, "NewModelOkButton");
    }
    EXPECT_EQ(OpenOne(), "site/100%s hall");
    EXPECT_FALSE(isShown(newDialog));
}

TEST_F(ModelDialogs, NewOnAServerThatDoesNotAnswerMakesNothing) {
    ShowNew();
    // The server field takes no text until the model type is multi-user.
    EXPECT_FALSE(drive::Type(newDialog, "ServerNameOptionMenu", "srv"));
    drive::Choose(newDialog, "ModelTypeOptionMenu", "albl_Multiuser");
    EXPECT_TRUE(drive::Type(newDialog, "ServerNameOptionMenu", "srv"));
    system.Answer("server cannot be reached", 1);
    system.Press(newDialog, "NewModelOkButton");
    // The folder is still empty, so the server is tried before anything is written.
    EXPECT_TRUE(fs::is_empty(folder));

    ASSERT_TRUE(drive::Choose(newDialog, "ModelTemplateOptionMenu", "Empty")) << "as it ships";
    // With this template the multi-user type can't be chosen, and the same button then makes a
    // model without asking for a server.
    EXPECT_FALSE(drive::Choose(newDialog, "ModelTypeOptionMenu", "albl_Multiuser"));
    system.Press(newDialog, "NewModelOkButton");
    EXPECT_TRUE(fs::exists(folder + "New model/New model.db1"));

    // A bare name gets the port 1238, and a colon or blank before a port becomes a comma. An
    // address with several colons is kept whole, so there a port has to follow a comma. What
    // already has the prefix stays as it is.
    for (const auto& [typed, address] : {std::pair{"srv", "tcpip:srv,1238"},
                                         {"srv:15", "tcpip:srv,15"},
                                         {"srv 15", "tcpip:srv,15"},
                                         {"a:b:c:d", "tcpip:a:b:c:d,1238"},
                                         {"a:b:c:d,15", "tcpip:a:b:c:d,15"},
                                         {"tcpip:x,1", "tcpip:x,1"}})
        EXPECT_EQ(diaNormaliseServerName(typed), address);
}

TEST_F(ModelDialogs, NewCopiesATemplateAndLeavesItAlone) {
    Make("templates/Shed");
    system.OpenModel(folder + "templates/Shed");
    const std::string guid = models().GetModelGuid(), database = readFile(folder + "templates/Shed/Shed.db1");
    system.CloseModel();
    // Writes a description with blanks around the name, which the reader has to drop for "Shed" to
    // be found.
    const auto describe = [&](const std::string& subfolder, const std::string& name, const std::string& mark) {
        writeFile(folder + "templates/" + subfolder + "/VorskGirdexModel.xml",
                  "<VorskGirdexModels><M><Name> " + name + " </Name><IsTemplate>" + mark + "</IsTemplate></M></VorskGirdexModels>");
    };
    // The first three must not be offered: one isn't valid XML, one has a name that leads out of
    // its folder, and one says it is no template. The last counts although its mark is in small
    // letters.
    describe("Broken", "<", "TRUE");
    describe("Escape", "../templates/Shed", "TRUE");
    describe("Plain", "Plain", "FALSE");
    describe("Shed", "Shed", "true");
    // Attributes belong in a copy and sharing keys don't. The letter makes "letters" a folder that
    // exists without being a model.
    for (const char* file : {"templates/Shed/attributes/ours.prt", "templates/Shed/ModelSharing/key", "letters/offer.txt"})
        writeFile(folder + file, "");
    // The blank at the end is meant: the option has to work with it.
    optOptions_c::Get().SetString("QZ_MODEL_TEMPLATE_DIRECTORY", folder + "templates ");

    ShowNew();
    for (const char* name : {"../templates/Shed", "Plain"}) EXPECT_FALSE(drive::Choose(newDialog, "ModelTemplateOptionMenu", name));
    ASSERT_TRUE(drive::Choose(newDialog, "ModelTemplateOptionMenu", "Shed"));
    // A folder that holds no model is refused just the same, and its file has to survive.
    drive::Type(newDialog, "ModelNameTextField", "letters");
    system.Answer("exists already", 1);
    system.Press(newDialog, "NewModelOkButton");
    EXPECT_TRUE(fs::exists(folder + "letters/offer.txt"));
    drive::Type(newDialog, "ModelNameTextField", "barn");
    system.Press(newDialog, "NewModelOkButton");
    EXPECT_EQ(OpenOne(), "barn");
    EXPECT_EQ(beams(), 1);
    // The beam is copied but the identity isn't, so the new model and its template can be told
    // apart.
    EXPECT_NE(models().GetModelGuid(), guid);
    EXPECT_TRUE(fs::exists(folder + "barn/attributes/ours.prt"));
    EXPECT_FALSE(fs::exists(folder + "barn/ModelSharing"));
    addBeam(1);
    EXPECT_TRUE(system.SaveModel());
    // Compares the whole database with what was read at the start, after the copy has been changed
    // and saved.
    EXPECT_EQ(readFile(folder + "templates/Shed/Shed.db1"), database);

    system.CloseModel();
    drive::RunAction("FileOpen");
    EXPECT_EQ(column(openDialog, "TemplateColumn"), Names_t{"Shed"});

    // Now neither the database file nor the description inside bears the folder's name. The
    // template is still offered, under the name of its folder, and can be copied.
    fs::rename(folder + "templates/Shed", folder + "templates/Large shed");
    ShowNew();
    ASSERT_TRUE(drive::Choose(newDialog, "ModelTemplateOptionMenu", "Large shed"));
    drive::Type(newDialog, "ModelNameTextField", "byre");
    system.Press(newDialog, "NewModelOkButton");
    EXPECT_EQ(OpenOne(), "byre");
    EXPECT_EQ(beams(), 1);
}

TEST_F(ModelDialogs, TheOpenModelBecomesATemplate) {
    constexpr char dialog[] = "SaveModelTemplateDialog", field[] = "TemplateNameTextField", ok[] = "SaveTemplateOkButton";
    optOptions_c::Get().SetString("QZ_MODEL_TEMPLATE_DIRECTORY", folder + "templates");
    Make("hall");
    // Takes the name "Shed_new" with something that must be neither replaced nor removed, as the
    // end of the test checks.
    writeFile(folder + "templates/Shed_new/VorskGirdexModel.xml", "another template");
    // Output of the job, which has to stay in the model and must not get into the template.
    for (const char* const made : {"hall/DSTV_Profiles/P_1.nc1", "hall/PlotFiles/P_1.pdf", "hall/order.csv"}) {
        fs::create_directories(fs::path(folder + made).parent_path());
        writeFile(folder + made, "of that job");
    }
    system.OpenModel(folder + "hall");
    for (const int count : {2, 3}) {  // the second time it replaces the first, once the user agrees
        addBeam(count);
        drive::RunAction("SaveAsModelTemplate");
        EXPECT_EQ(drive::Text(dialog, field), "hall");
        drive::Type(dialog, field, "Shed");
        // In the first round there is nothing to replace, so the answer 2 is skipped and the
        // button pressed once. In the second it is pressed twice: declined, which leaves the
        // dialog open, and then agreed.
        for (const int answer : {2, 1}) {
            if (count == 3) system.Answer("Replace it?", answer);
            if (count == 3 || answer == 1) system.Press(dialog, ok);
        }
        EXPECT_FALSE(isShown(dialog));
        EXPECT_EQ(OpenOne(), "hall");
    }
    drive::RunAction("SaveAsModelTemplate");
    // A folder that isn't a template made here is refused outright, without the offer to replace
    // it.
    for (const auto& [name, refusal] : {std::pair{"../hall", "no model with this name"}, {"Shed_new", "exists already"}}) {
        drive::Type(dialog, field, name);
        system.Answer(refusal, 1);
        system.Press(dialog, ok);
    }
    system.Press(dialog, "SaveTemplateCancelButton");
    system.CloseModel();

    for (const char* const made : {"DSTV_Profiles", "PlotFiles", "order.csv"}) {
        EXPECT_FALSE(fs::exists(folder + "templates/Shed/" + made)) << made;
        EXPECT_TRUE(fs::exists(folder + "hall/" + made)) << made;
    }
    // The template was replaced when the hall had 3 beams; this one makes 4, the number that a
    // model made from it must have.
    system.OpenModel(folder + "templates/Shed");
    addBeam(4);
    system.SaveModel();
    // A copy of a template beside it, which must not be listed as a second one.
    ASSERT_TRUE(cmdSaveModelToNewFolder(folder + "templates/copy/copy.db1", false));
    system.CloseModel();

    ShowNew();
    ASSERT_TRUE(drive::Choose(newDialog, "ModelTemplateOptionMenu", "Shed"));
    drive::Type(newDialog, "ModelNameTextField", "barn");
    system.Press(newDialog, "NewModelOkButton");
    EXPECT_EQ(OpenOne(), "barn");
    EXPECT_EQ(beams(), 4) << "a template that was corrected is still offered";
    EXPECT_EQ(diaListModelTemplates().size(), 1) << "a copy of one isn't";
    EXPECT_TRUE(fs::exists(folder + "templates/Shed_new/VorskGirdexModel.xml"));
    EXPECT_FALSE(fs::exists(folder + "templates/.saving")) << "nothing else is left there";
}

TEST_F(ModelDialogs, OpenListsSortsAndFindsModels) {
    Make("hall 10", "Ärne & <Co>");
    Make("Hall 2", "zoe");
    Make("bridge", "zoe");
    // The description breaks off in the middle, so bridge has to be listed without its designer.
    writeFile(folder + "bridge/VorskGirdexModel.xml", "<VorskGirdexModels><Model>");
    // A folder whose database doesn't bear its name is no model and stays out of the lists below.
    writeFile(folder + "no model/qzdb.qz", "");
    // Going back 364 days from the 10th of a month leads to about the 11th a year before. Sorting
    // by the day before the year would therefore put this model in the wrong place.
    fs::last_write_time(folder + "Hall 2/Hall 2.db1",
                        fs::file_time_type::clock::now() - std::chrono::days(364));  // a later day of the month

    drive::RunAction("FileOpen");
    EXPECT_EQ(drive::Text(openDialog, folderField), folder);
    EXPECT_EQ(drive::Text(openDialog, nameField), "bridge") << "the last one";
    // Numbers in names are compared as numbers and case is ignored; compared as plain text, 10
    // would come before 2.
    EXPECT_EQ(column(openDialog), (Names_t{"bridge", "Hall 2", "hall 10"}));
    EXPECT_EQ(column(openDialog, "DesignerColumn"), (Names_t{"", "zoe", "Ärne & <Co>"})) << "a damaged description hides no model";
    EXPECT_NE(drive::Dump(openDialog).find("Single user | Hall 2 | "), std::string::npos) << drive::Dump(openDialog);

    // The same letter again goes on to the next match and, after the last, round to the first.
    // More letters are matched from the start of the name without regard to case, and where
    // nothing fits the selection stays.
    for (const auto& [typed, found] :
         {std::pair{"h", "Hall 2"}, {"h", "hall 10"}, {"h", "Hall 2"}, {"HALL 1", "hall 10"}, {"x", "hall 10"}}) {
        diaGetDialogManager()->SendTableInput(openDialog, "ModelTable", "COMMAND_TABLE_INPUT", typed);
        EXPECT_EQ(drive::Text(openDialog, nameField), found) << typed;
    }
    // The first press puts the oldest on top, the second turns the order round. That order must
    // survive closing the dialog.
    drive::PressHeader(openDialog, "ModelTable", "DateModifiedColumn");
    EXPECT_EQ(column(openDialog).front(), "Hall 2");
    drive::PressHeader(openDialog, "ModelTable", "DateModifiedColumn");
    system.Press(openDialog, "OpenModelCancelButton");
    drive::RunAction("FileOpen");
    EXPECT_EQ(column(openDialog).back(), "Hall 2") << "sorted as it was left";

    // Row 3 is "Hall 2", as the reversed order has put the oldest last. Activating a row opens it
    // without the button.
    drive::ActivateRow(openDialog, "ModelTable", 3);
    EXPECT_EQ(OpenOne(), "Hall 2");
    EXPECT_FALSE(isShown(openDialog));
    // The list file that the dialog leaves in the folder has the three models and not the folder
    // without one.
    const auto listed = diaReadModelEntries(folder + "VorskGirdexModels.xml");
    ASSERT_TRUE(listed && listed->size() == 3);
    EXPECT_STREQ(listed->front().designer, "zoe");
}

TEST_F(ModelDialogs, OpenGoesToOtherFolders) {
    for (const char* name : {"site/pier", "site/quay", "hall"}) Make(name);
    drive::RunAction("FileOpen");
    // Answer 2 declines to look further, so the field and the list go back to the folder before.
    system.Answer("does not exist", 2);
    drive::Type(openDialog, folderField, folder + "nowhere");
    EXPECT_EQ(drive::Text(openDialog, folderField), folder);
    EXPECT_EQ(column(openDialog), Names_t{"hall"});

    system.Answer("contains no models", 1);
    // The folder typed is itself a model and has none inside, so another is asked for. The answer
    // names a model again; its parent becomes the folder and the model itself the selection.
    drive::AnswerFile("model folder", folder + "site/quay");  // a model, where its folder was asked for
    drive::Type(openDialog, folderField, folder + "hall");
    EXPECT_EQ(drive::Text(openDialog, folderField), folder + "site/");
    EXPECT_EQ(column(openDialog), (Names_t{"pier", "quay"}));
    EXPECT_EQ(drive::Text(openDialog, nameField), "quay");

    drive::Type(openDialog, nameField, "missing");
    system.Press(openDialog, "OpenModelOkButton");
    EXPECT_FALSE(models().IsModelOpen());
    // A full path opens a model outside the folder that is listed, even with a slash at the end.
    drive::Type(openDialog, nameField, folder + "hall/");
    system.Press(openDialog, "OpenModelOkButton");
    EXPECT_EQ(OpenOne(), "hall");
}

TEST_F(ModelDialogs, WorkThatWasDoneWhileOneIsOpenIsAskedAbout) {
    Make("other");
    system.NewModel("hall");
    // Nothing is unsaved yet, so the dialog comes up without a question. The beam added behind it
    // means that the button has to ask.
    drive::RunAction("FileOpen");
    addBeam(0);
    drive::Type(openDialog, nameField, "other");
    // Answer 3 stays in the open model, as the check at the top of the second round shows. Answer
    // 1 saves it and goes on, so its beam is there at the end.
    for (const int answer : {3, 1}) {
        EXPECT_EQ(OpenOne(), "hall");
        system.Answer("Save the open model", answer);
        system.Press(openDialog, "OpenModelOkButton");
    }
    EXPECT_EQ(OpenOne(), "other");
    system.OpenModel("hall");
    EXPECT_EQ(beams(), 1);
}

TEST_F(ModelDialogs, SaveAsShowsTheNeighboursAndGoesOnInTheCopy) {
    Make("bridge", "ann");
    Make("hall", "zoe");
    system.OpenModel("hall");
    // Stays unsaved in "hall": the copy must have 2 beams and the original just the 1 it was saved
    // with.
    addBeam(1);
    for (const int answer : {2, 1}) {
        EXPECT_FALSE(isShown(saveDialog));
        system.Answer("working in the copy", answer);
        drive::RunAction("acmdDisplaySaveModelAsDialog");
    }
    EXPECT_EQ(column(saveDialog, "DesignerColumn"), (Names_t{"ann", "zoe"})) << "also of a model that was only made and saved";
    // The second name is made so long that folder and name together have 256 characters, whatever
    // the length of the test folder; a folder of 56 gives a name of 200.
    for (const std::string& name : {std::string(".."), std::string(256 - folder.size(), 'x')}) {
        drive::Type(saveDialog, nameField, name);
        system.Answer("no model with this name", 1);
        system.Press(saveDialog, "SaveModelOkButton");
    }
    // The name may contain a folder that doesn't exist yet, which is made after a question.
    drive::Type(saveDialog, nameField, "versions/second");
    system.Answer("Do you want to create it", 1);
    system.Press(saveDialog, "SaveModelOkButton");
    EXPECT_FALSE(isShown(saveDialog));
    EXPECT_EQ(OpenOne(), "versions/second");
    EXPECT_EQ(beams(), 2);
    system.OpenModel("hall");
    EXPECT_EQ(beams(), 1);
}

TEST_F(ModelDialogs, ModelsOfAServerAndSharedOnesOpenForOneUser) {
    Make("served");
    Make("shared");
    // These two files are what makes the models count as multi-user and shared; their databases
    // are ordinary ones.
    writeFile(folder + "served/served.server", "tcpip:srv,1238");
    writeFile(folder + "shared/ModelSharing/Key/ModelSharingService.key", "key");
    // Closes the model left open by the step before and picks a row, numbered from 1 in the sorted
    // list: "served" is 1 and "shared" is 2.
    const auto choose = [&](int row, const char* entry) {
        system.CloseModel();
        drive::RunAction("FileOpen");
        drive::SelectRows(openDialog, "ModelTable", {row});
        drive::OpenPopup(openDialog, "ModelTable");
        EXPECT_TRUE(drive::ChoosePopup(entry));
        EXPECT_FALSE(isShown(openDialog));
    };
    system.Answer("served is a multi-user model", 1);
    choose(1, "OpenAsSingleUser");
    EXPECT_EQ(OpenOne(), "served");
    EXPECT_EQ(cmdGetOpenModelFlag(), 0) << "the next one is asked about again";

    choose(2, "SaveSharedAsSingleUser");
    constexpr char dialog[] = "SaveSharedModelAsSingleDialog";
    // "served" is still a multi-user model here, so opening it for one user didn't convert it.
    EXPECT_EQ(column(dialog, "ModelTypeColumn"), (Names_t{"mdl_multiuser_model", "mdl_shared_model"}));
    system.Answer("exists already", 1);
    // The first name is taken and is refused; the second is accepted, and the answer is needed
    // once.
    for (const char* name : {"served", "mine"}) {
        drive::Type(dialog, nameField, name);
        system.Press(dialog, "SaveModelOkButton");
    }
    EXPECT_EQ(OpenOne(), "mine");
    EXPECT_EQ(beams(), 1);
    EXPECT_STREQ(diaModelTypeOfFolder(folder + "mine"), "mdl_singleuser_model");
}

TEST_F(ModelDialogs, TheStartUpDialogLeadsToThemUntilItIsSwitchedOff) {
    constexpr char startUp[] = "diaStartupDialog";
    constexpr int shift = 16;
    Make("hall");
    for (const auto& [button, next] : {std::pair{"NewModelButton", newDialog}, {"OpenModelButton", openDialog}}) {
        diaShowStartupDialog();
        system.Press(startUp, button);
        EXPECT_TRUE(isShown(next));
        EXPECT_FALSE(isShown(startUp));
    }
    diaShowStartupDialog();
    // Opening a model takes the start-up dialog away without a button being pressed.
    ASSERT_TRUE(system.OpenModel());
    EXPECT_FALSE(isShown(startUp)) << "it would hide the views";
    diaShowStartupDialog();
    system.Answer("help is not installed", 1);
    system.Press(startUp, "HelpButton");
    drive::SetCheck(startUp, "DontShowAgain", true);
    drive::CloseFrame(startUp);
    // Once switched off, the dialog comes up just while Shift is held, which is the way to get at
    // it again. The key is released afterwards, because it is held by the test and not by a hand.
    for (const bool isHeld : {false, true}) {
        drive::Key(shift, isHeld);
        diaShowStartupDialog();
        EXPECT_EQ(isShown(startUp), isHeld);
    }
    drive::Key(shift, false);
}

TEST_F(ModelDialogs, OddNamesGoThroughAllThree) {
    // The names are awkward in different ways: other scripts, dots, format and shell characters,
    // words that mean something in a file, and great length.
    for (const std::string& name : Names_t{"Hallé 塔", "a.db1", "v1.2", "ends.", ".hidden", "albl_Open", "%s%n", "a&b;c'd $(x)", "-rf",
                                           "[MODEL]", "[FOLDER]", "a,b #1", "logs", std::string(120, 'x')}) {
        SCOPED_TRACE(name);
        // Each name gets a site folder of its own, so the list there has exactly the model and its
        // copy. The copy's name is cut to 20 bytes, which keeps the long one short, and the "2 "
        // makes it differ from the original.
        const std::string site = folder + "site " + name + "/", copy = "2 " + name.substr(0, 20);
        fs::create_directory(site);
        drive::RunAction("FileNew");
        drive::Type(newDialog, folderField, site);
        drive::Type(newDialog, "ModelNameTextField", name);
        system.Press(newDialog, "NewModelOkButton");
        ASSERT_EQ(db_get_jobname().folder, site + name);
        addBeam(0);
        // With the description gone, the save has to write it anew, and reading it back shows
        // whether the name was escaped properly.
        fs::remove(site + name + "/VorskGirdexModel.xml");
        drive::RunAction("acmd_save_model");
        const auto described = diaReadModelEntries(site + name + "/VorskGirdexModel.xml");
        ASSERT_TRUE(described && described->size() == 1);
        EXPECT_EQ(described->front().name, name);

        // Not saved before the copy is made, so the original keeps 1 beam and the copy has 2.
        addBeam(1);
        system.Answer("working in the copy", 1);
        drive::RunAction("acmdDisplaySaveModelAsDialog");
        drive::Type(saveDialog, nameField, copy);
        system.Press(saveDialog, "SaveModelOkButton");
        EXPECT_EQ(db_get_jobname().folder, site + copy);
        system.CloseModel();

        for (const auto& [chosen, count] : {std::pair{name, 1}, {copy, 2}}) {
            drive::RunAction("FileOpen");
            const Names_t listed = column(openDialog);
            ASSERT_EQ(listed.size(), 2u);
            // Which of the two is sorted first depends on the name, so the row is looked up in the
            // list.
            drive::ActivateRow(openDialog, "ModelTable", listed[0] == chosen ? 1 : 2);
            EXPECT_EQ(db_get_jobname().folder, site + chosen);
            EXPECT_EQ(beams(), count);
            system.CloseModel();
        }
    }
}

TEST_F(ModelDialogs, SaveAsNeverGoesIntoTheOpenModelOrOverItsFolders) {
    Make("site/hall");
    system.OpenModel(folder + "site/hall");
    addBeam(1);
    system.Answer("working in the copy", 1);
    drive::RunAction("acmdDisplaySaveModelAsDialog");
    // Names that lead to the open model itself, in other spelling too, into it, to the folder
    // around it or to the root. After each attempt the same model has to be open still.
    for (const std::string& name : Names_t{"hall", "HALL", "hall/.", "hall/inner", "hall/attributes", "../site", "/"}) {
        drive::Type(saveDialog, nameField, name);
        system.Press(saveDialog, "SaveModelOkButton");
        EXPECT_EQ(OpenOne(), "site/hall") << name << system.TakeLog();
    }
    EXPECT_EQ(beams(), 2);
}

TEST_F(ModelDialogs, OpenMovesAModelToAServerThatAnswers) {
    // Stands in for a server and keeps the last address it was asked for. Three addresses connect,
    // but "full" then refuses to take a model, so a failure after the connection can be tried as
    // well.
    struct Server_s : model::ServerClient_i {
        std::string connected;
        bool Connect(const std::string& server) override {
            connected = server;
            return server == "tcpip:srv,1238" || server == "tcpip:other,7" || server == "tcpip:full,1";
        }
        bool MakeMultiUser(const std::string&) override { return connected != "tcpip:full,1"; }
        bool OwnsModel(const std::string&) override { return true; }
        double GetVersion() override { return 2.1; }
    };
    models().SetServerClient(std::make_unique<Server_s>());
    constexpr char textBox[] = "TextBoxDialog";
    Make("site/hall");
    system.NewModel("site/mine");
    addBeam(0);
    // Makes a drawing and saves, so that the open model starts without unsaved work but has a
    // drawing that can be changed later.
    for (const char* action : {"NumberModified", "SelectAll", "CreateSinglePartDrawings", "acmd_save_model"}) drive::RunAction(action);
    drawings::Drawings_i& drawings = *drawings::Drawings_i::Get();
    ASSERT_TRUE(gr_open_drawing_by_id(drawings.GetAllDrawingIds().front()));
    // Row 1 is "hall", sorted before "mine"; the model to be moved is therefore not the one that
    // is open.
    const auto ask = [&](const char* entry) {
        drive::RunAction("FileOpen");
        drive::SelectRows(openDialog, "ModelTable", {1});
        EXPECT_FALSE(drive::OpenPopup(openDialog, "ModelTable").empty());
        EXPECT_TRUE(drive::ChoosePopup(entry)) << entry << drive::Dump(openDialog);
    };
    ask("OpenAsMultiUser");
    system.Press(textBox, "ok");
    EXPECT_TRUE(isShown(textBox)) << "without a name";
    // This becomes an address the server class doesn't accept, so the model must stay as it was
    // and the open one must stay open.
    drive::Type(textBox, "ServerNameOptionMenu", "nobody");
    system.Answer("server cannot be reached", 1);
    system.Press(textBox, "ok");
    EXPECT_FALSE(models().IsMultiUserFolder(folder + "site/hall"));
    EXPECT_EQ(OpenOne(), "site/mine");
    // Deleting a mark changes the drawing and not the model, and this alone has to bring up the
    // question about saving.
    drawings.DeleteObjectById(drawings.GetObjectIds(GR_O_MARK).front());
    ASSERT_TRUE(drawings.HasUnsavedChanges());
    drive::Type(textBox, "ServerNameOptionMenu", "srv");
    system.Answer("Save the open model", 2);  // it asks once
    system.Press(textBox, "ok");
    EXPECT_EQ(OpenOne(), "site/hall");
    EXPECT_TRUE(models().IsMultiUser());
    EXPECT_FALSE(isShown(textBox));
    EXPECT_FALSE(isShown(openDialog));
    system.CloseModel();

    ask("ChangeModelServer");
    EXPECT_NE(drive::Text(textBox, "OptionalMessageLabel").find("hall is tcpip:srv,1238"), std::string::npos);
    // Connects, but the model can't be moved there. The failure has to leave the old server's name
    // in place, or the model would be looked for where it isn't.
    drive::Type(textBox, "ServerNameOptionMenu", "full:1");
    system.Answer("server cannot be reached", 1);
    system.Press(textBox, "ok");
    EXPECT_EQ(models().GetServerName(), "tcpip:srv,1238") << "the old one still has the model";
    drive::Type(textBox, "ServerNameOptionMenu", "other:7");
    system.Answer("from 'tcpip:srv,1238' to 'tcpip:other,7'", 1);
    system.Press(textBox, "ok");

    // Two ways to stop waiting for a locked model: answering the question with 2, and pressing
    // cancel in the dialog while it waits. Both return false.
    system.Answer("being saved by anna", 2);
    EXPECT_FALSE(diaLockedModelRetryCallback("anna", 1, false));
    cncl_display_cancel_dialog(0);
    cnclPressForTest();
    EXPECT_FALSE(diaLockedModelRetryCallback("anna", 1, true));
    cncl_delete_cancel_dialog();
    models().SetMultiUser(false);
    // Lets go of the local server class, so that later tests don't reach it through the shared
    // model access.
    models().SetServerClient(nullptr);
}

TEST_F(ModelDialogs, ThatAreAboutAModelCloseWithIt) {
    // The start-up dialog is left out, as it comes and goes for reasons of its own.
    const auto openOnes = [] {
        std::set<std::string> names;
        for (const drive::Named_s& dialog : drive::OpenDialogs()) names.insert(dialog.name);
        names.erase("diaStartupDialog");
        return names;
    };
    system.NewModel();
    // Taken before the five are opened, so the comparison holds whatever else is on the screen.
    std::set<std::string> expected = openOnes();  // a message that nobody has read stays, too
    for (const char* action : {"PublishAsWebPage", "NumberWelds", "Lots", "Snapshot", "EditToolbars"})
        ASSERT_TRUE(drive::RunAction(action));
    EXPECT_EQ(openOnes().size(), expected.size() + 5);
    system.CloseModel();
    // Four of the five are about the model and close with it; the toolbar editor isn't and has to
    // be closed by hand.
    expected.insert("ToolbarEditor");
    EXPECT_EQ(openOnes(), expected);
    drive::CloseFrame("ToolbarEditor");
}

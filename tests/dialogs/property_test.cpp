/*
 * Checks in which order the settings files are read, what is written back for the user and for the
 * model, and that a failed save leaves the old files in place. Most tests build a Site, which
 * points the options that name the settings folders into a temporary system, write files there,
 * load them and compare option values. Options belong to the whole process, so whatever a test
 * changes outside Site's list it must put back itself. The last test tries the rename and delete
 * steps of a save on plain files.
 */
#include "dialogs/options/appl_property.h"

#include <gtest/gtest.h>

#include <map>

#include "base/options/opt_options.h"
#include "base/process/appl_command_line.h"
#include "base/process/appl_resources.h"
#include "corpa/model/model.h"
#include "dialogs/frame/macro_folders.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "model/lifecycle/save_transactions.h"
#include "support/locked_folder.h"
#include "support/system.h"

namespace {

optOptions_c& options() { return optOptions_c::Get(); }
std::string option(const std::string& name) { return options().GetString(name); }

// A machine with settings of every level. What the test changes of the system's places returns at its end.
class Site {
public:
    // Each old value is noted before it is replaced, since the destructor has nothing else to
    // restore from. The program's name is set too, so that Program.ini is looked for in the same
    // folder.
    Site() {
        for (const auto& [name, folder] : places) {
            before[name] = option(name);
            options().SetString(name, system / folder);
        }
        applSetApplicationFileName(system / "Program");
    }
    // The options and the program's name come back first, then the model's name is emptied and its
    // settings are reset. The system's folder still exists here, because members are destroyed
    // after this body.
    ~Site() {
        for (const auto& [name, value] : before) options().SetString(name, value);
        applSetApplicationFileName(program);
        db_set_jobname("", "");
        applResetModelSettings();
    }

    // The first file sets all options, each further one sets one less: each then tells the file that won over those before it.
    void Write(const std::vector<std::string>& files, const std::vector<std::string>& names) {
        for (size_t i = 0; i < files.size(); ++i) {
            std::string lines;
            // File i writes the names from i on, so name k is written by files 0 to k and must end
            // up with file k. TEXT_Y_SIZE, for example, is in env_Site.ini and role_Site.ini; it
            // holds "role_Site.ini" only if that one is read later.
            for (size_t k = i; k < names.size(); ++k) lines += "set " + names[k] + "=" + files[i] + "\n";
            writeFile(system / files[i], lines);
        }
    }
    // Takes the same two lists as Write, in the same order. There must be at least as many names
    // as files, since names[i] isn't checked.
    static void Expect(const std::vector<std::string>& files, const std::vector<std::string>& names) {
        for (size_t i = 0; i < files.size(); ++i) EXPECT_EQ(option(names[i]), files[i]) << names[i];
    }

    // It must stay declared before places, whose initializer already uses it.
    System system;

private:
    // The paths are completed with the system's folder in the constructor. QZ_SYSTEM becomes a
    // list of two folders, of which only the second gets files, so the search must go on past a
    // missing one.
    const std::map<std::string, std::string> places = {{"QZ_ENVIRONMENT_INI", "env_Site.ini"},
                                                       {"QZ_ROLE_INI", "role_Site.ini"},
                                                       {"QZ_COMPANY_SETTINGS_DIRECTORY", "company"},
                                                       {"QZ_USER_SETTINGS_DIRECTORY", "user"},
                                                       {"QZ_SYSTEM", "none;" + system / "system"},
                                                       {"QZ_FIRM", "firm"},
                                                       {"QZ_PROJECT_DEFAULT", "project"},
                                                       {"QZ_AUTOSAVE_DIRECTORY", ""}};
    std::map<std::string, std::string> before;
    // Initialized before the constructor's body runs, so it still holds the name that was set
    // before this Site.
    const std::string program = applGetApplicationFileName();
};

}  // namespace

TEST(SettingsLevels, AtLoginTheParticularWinsOverTheGeneral) {
    Site site;
    // The files stand in the order in which they must be read, the weakest first. A new level
    // belongs at its place in this list, with one more name at the end of the other.
    const std::vector<std::string> files = {"env_Site.ini",        "role_Site.ini",       "extra.ini",
                                            "company/company.ini", "user/user.ini",       "system/options.ini",
                                            "firm/options.ini",    "project/options.ini", "user/options.bin"},
                                   names = {"TEXT_X_SIZE",     "TEXT_Y_SIZE",         "QZ_CLASH_CHECK_LOG",
                                            "QZ_GRID_COLOR",   "QZ_IMPORT_MODEL_LOG", "QZ_MACRO_LOG",
                                            "QZ_MIS_SEQUENCE", "QZ_SHARING_TEMP",     "QZ_EXPORT_CODEPAGE"};
    site.Write(files, names);
    // Only the place of the file changes. Its lines still say "extra.ini", which is what Expect
    // compares with.
    const std::string extra = System::Home() + "/extra.ini";  // named for the rest of the process
    std::filesystem::rename(site.system / "extra.ini", extra);
    const char* const arguments[] = {"-i", extra.c_str()};
    applParseCommandLine(2, arguments);
    EXPECT_EQ(applLoadLoginSettings(), 1);
    Site::Expect(files, names);

    // The user's file keeps what the user has changed, and nothing that a site may want to change later.
    options().SetString("TEXT_X_SIZE", "by hand");
    applSaveUserSettings();
    // Of the nine options only two are written: the one changed by hand and the one that came from
    // options.bin itself. The other seven came from files of other levels and would hide later
    // changes there if they were copied.
    EXPECT_EQ(tool_read_lines(site.system / "user/options.bin"),
              (std::vector<std::string>{"TEXT_X_SIZE=by hand", "QZ_EXPORT_CODEPAGE=user/options.bin"}));

    // A failed save leaves the old file whole, and tells; the next one brings everything.
    site.system.TakeLog();
    options().SetString("TEXT_Y_SIZE", "later");
    {
        // The folder is locked only within this block, so the save after it can succeed.
        const LockedFolder user(site.system / "user");
        applSaveUserSettings();
    }
    EXPECT_NE(site.system.TakeLog().find("Error: the user's settings can't be written"), std::string::npos);
    EXPECT_EQ(tool_read_lines(site.system / "user/options.bin").size(), 2);
    applSaveUserSettings();
    // The third line is TEXT_Y_SIZE, which was still waiting to be saved after the failure.
    EXPECT_EQ(tool_read_lines(site.system / "user/options.bin").size(), 3);
}

TEST(SettingsLevels, AModelHasTheLastWordAndKeepsItsOwnValues) {
    Site site;
    // Here "hall" stands where the project's folder would be, and the model's own file comes last.
    // Program.ini, named after the program, is the weakest.
    const std::vector<std::string>
        files = {"Program.ini",        "env_Site.ini",     "role_Site.ini",    "company/company.ini", "user/user.ini",
                 "system/options.ini", "firm/options.ini", "hall/options.ini", "model/options.ini"},
        names = {"QZNEST",        "QZ_AD_ENVIRONMENT", "QZ_ADAPTIVE_OBJECTS", "QZ_DOT_EXCEL_PLUGIN", "QZ_EXPORT_FILLMODE",
                 "QZ_LINE_WIDTH", "QZ_FLAT_PREFIX",    "QZ_CUT_SYMBOL_FONT",  "QZ_DIMENSION_FONT"};
    site.Write(files, names);
    const std::string model = site.system / "model", hall = site.system / "hall";
    // Only the model sets this option, so it shows later whether a reset really takes the model's
    // values away. The line has no "set" before it, unlike those of Write; both forms must be
    // read.
    writeFile(model + "/options.ini", readFile(model + "/options.ini") + "QZ_LOD_RADIUS_SCALE=3\n");
    // The project's folder is named inside another settings file, so user.ini has to be read
    // before hall/options.ini can be found.
    writeFile(site.system / "user/user.ini", readFile(site.system / "user/user.ini") + "set QZ_PROJECT=" + hall + "\n");
    // A value from before the model is opened must not survive into it: the load is expected to
    // replace it with "BL".
    options().SetString("QZ_PLATE_NAME", "left over");

    db_set_jobname(model, "model");
    EXPECT_EQ(applLoadModelSettings((model + "/model.db1").c_str(), true), 1);
    Site::Expect(files, names);
    EXPECT_EQ(option("QZ_PLATE_NAME"), "BL");
    EXPECT_EQ(option("QZ_LOD_RADIUS_SCALE"), "3");
    EXPECT_EQ(sysSystemDirectories_c::GetProjectDirectory(), hall);

    writeFile(hall + "/EnvironmentVariables.txt", "");
    EXPECT_EQ(applLocateEnvironmentVariablesFile(2), hall + "/EnvironmentVariables.txt");
    // The three results are joined, so one comparison with "" proves that each of them is empty.
    EXPECT_EQ(applLocateEnvironmentVariablesFile(1) + applLocateEnvironmentVariablesFile(3) + applLocateEnvironmentVariablesFile(4), "");

    // What somebody changes in the model wins over all files from then on.
    const auto save = [&] {
        // applSaveModelSettings only gets the list of steps to fill; the files take their places
        // in Commit. Each save needs a list of its own, and both parts have to succeed.
        cmdSaveTransactions_c transactions;
        return applSaveModelSettings(false, transactions) && transactions.Commit();
    };
    options().SetString("QZ_AD_ENVIRONMENT", "by hand");
    options().SetString("QZ_FLAT_PREFIX", "by hand too");
    // Saved twice because the .bak file checked below needs an earlier save that it can keep.
    EXPECT_TRUE(save() && save());
    EXPECT_TRUE(applModelOptionsDatabaseExists());
    EXPECT_TRUE(tool_exist_file(model + "/options_drawings.db.bak")) << "the last save but one";
    EXPECT_TRUE(applResetModelSettings());
    // With the model's settings gone, the scale falls from 3 back to 1 and the project's folder is
    // empty again.
    EXPECT_EQ(option("QZ_LOD_RADIUS_SCALE"), "1");
    EXPECT_EQ(sysSystemDirectories_c::GetProjectDirectory(), "");
    applLoadModelSettings(model.c_str(), false);
    // The values had come from env_Site.ini and firm/options.ini, which are still there with their
    // old lines; the saved ones must win over both.
    EXPECT_EQ(option("QZ_AD_ENVIRONMENT") + ", " + option("QZ_FLAT_PREFIX"), "by hand, by hand too");

    // While the model keeps files for each user, those of the model stay as they are.
    model::Model_i::Get()->SetAutosave(true);
    applLoadModelSettings(model.c_str(), false);
    EXPECT_EQ(option("QZ_AD_ENVIRONMENT"), "by hand") << "this user has none yet";
    options().SetString("QZ_AD_ENVIRONMENT", "of tester");
    // Also saved twice, but here no .bak may appear: the files of a user are replaced without a
    // backup.
    EXPECT_TRUE(save() && save());
    EXPECT_FALSE(tool_exist_file(model + "/options_model.db_tester.bak"));
    applLoadModelSettings(model.c_str(), false);
    EXPECT_EQ(option("QZ_AD_ENVIRONMENT"), "of tester");
    // With the user's files removed and autosave off, the model's own value appears again. It is
    // still "by hand", so the two saves above didn't touch it.
    applRemoveUserModelOptionFiles(model.c_str());
    model::Model_i::Get()->SetAutosave(false);
    applLoadModelSettings(model.c_str(), false);
    EXPECT_EQ(option("QZ_AD_ENVIRONMENT"), "by hand");

    // A save that can't write its files moves none.
    options().SetString("QZ_AD_ENVIRONMENT", "lost with the save");
    {
        // The failure may come from writing or from Commit, as save() joins both. The load after
        // the block reads what is on the disk.
        const LockedFolder locked(model);
        EXPECT_FALSE(save());
    }
    applLoadModelSettings(model.c_str(), false);
    EXPECT_EQ(option("QZ_AD_ENVIRONMENT"), "by hand");
}

// Models come by mail.
TEST(SettingsLevels, WhatAModelMayNotSetIsToldAndStaysWithTheUser) {
    Site site;
    const std::string model = site.system / "model";
    // One example for each kind of option that a model's file must not decide. All of them go into
    // the same options.ini as the two permitted ones below.
    const std::map<std::string, std::string> ofStranger = {
        {"QZ_APPLICATIONS", "x"},                                // programs
        {"QZ_MACRO_REFERENCES", "x/a.lua"},                      // code
        {"QZ_PROJECT", "x"},                                     // a folder with further options
        {"QZ_REPORT_OUTPUT_DIRECTORY", "Lists/../../.config"},   // a way out of the model
        {"QZ_DELETE_UNNECESSARY_DG_FILES_SAFETY_PERIOD", "-1"},  // what is deleted
    };
    // These two must get through although refused lines stand in the same file. The path stays
    // below the model, unlike the one with "..".
    std::string lines = "QZ_MIS_FILE_DIRECTORY=.\\Lists\nQZ_ROUND_SEGMENTS=24\n";
    for (const auto& [name, value] : ofStranger) lines += name + "=" + value + "\n";
    const auto open = [&] {
        db_set_jobname(model, "model");
        applLoadModelSettings((model + "/model.db1").c_str(), true);
    };
    const auto save = [&] {
        cmdSaveTransactions_c transactions;
        return applSaveModelSettings(false, transactions) && transactions.Commit();
    };
    writeFile(model + "/options.ini", lines);
    open();
    // Only the model's value is excluded here; what the option holds instead depends on the user's
    // other settings.
    for (const auto& [name, value] : ofStranger) EXPECT_NE(option(name), value) << name;
    EXPECT_EQ(option("QZ_MIS_FILE_DIRECTORY") + option("QZ_ROUND_SEGMENTS"), ".\\Lists24");
    EXPECT_NE(site.system.TakeLog().find("A model may not set QZ_APPLICATIONS=x\n"), std::string::npos);

    // The user may set them for this model, and nobody else gets them with it.
    options().SetString("QZ_REPORT_OUTPUT_DIRECTORY", "/server/lists");
    options().SaveValue("QZ_MACRO_REFERENCES");
    options().SetString("QZ_MACRO_REFERENCES", "/firm/a.lua");
    ASSERT_TRUE(save());
    applResetModelSettings();
    // After the reset the value is gone from the session, so finding it again below proves that it
    // was stored for this model.
    EXPECT_EQ(option("QZ_MACRO_REFERENCES"), "");
    open();
    EXPECT_EQ(option("QZ_REPORT_OUTPUT_DIRECTORY") + option("QZ_MACRO_REFERENCES"), "/server/lists/firm/a.lua");
    applResetModelSettings();
    // The same files under another path stand for a copy that somebody else received. The two
    // values the user had set no longer apply, while QZ_ROUND_SEGMENTS from options.ini still
    // does.
    std::filesystem::rename(model, model + " of a colleague");
    db_set_jobname(model + " of a colleague", "model");
    applLoadModelSettings((model + " of a colleague/model.db1").c_str(), true);
    EXPECT_EQ(option("QZ_REPORT_OUTPUT_DIRECTORY") + option("QZ_MACRO_REFERENCES"), "");
    EXPECT_EQ(option("QZ_ROUND_SEGMENTS"), "24");
}

TEST(SettingsLevels, TheFirstLoginOfAUserAndMissingFiles) {
    Site site;
    writeFile(site.system / "company/company.ini", "set QZ_FIRM=\n");
    // Both names are emptied to get the two log lines checked below. The default role is emptied
    // as well, and as Site doesn't restore that one, it is kept here and set again at the end.
    options().SetString("QZ_ENVIRONMENT_INI", "");
    options().SetString("QZ_ROLE_INI", "");
    const std::string role = option("QZ_DEFAULT_ROLE"), data = option("QZDATADIR");
    options().SetString("QZ_DEFAULT_ROLE", "");
    applLoadLoginSettings();
    // No user.ini was written before, so the login must create it as a copy of the common default.
    EXPECT_EQ(readFile(site.system / "user/user.ini"), readFile(data + "/environments/common/default_user.ini"));
    const std::string log = site.system.TakeLog();
    for (const char* line : {"No environment initialization file\n", "No role initialization file\n"})
        EXPECT_NE(log.find(line), std::string::npos) << log;

    // A folder that can't be made; a user who has none
    writeFile(site.system / "file", "");
    options().SetString("QZ_USER_SETTINGS_DIRECTORY", site.system / "file/user");
    applLoadLoginSettings();
    EXPECT_NE(site.system.TakeLog().find("Error: the folder of the user's settings can't be written"), std::string::npos);
    options().SetString("QZ_DEFAULT_ROLE", role);
}

TEST(SettingsLevels, TheUsersFileMayNameTheCompanysAndWinsOverIt) {
    Site site;
    // Site points to "company", but user.ini names "server". The login must therefore follow the
    // user's file to find company.ini and still let "my own" win over the colour given there.
    const std::string company = site.system / "server";
    writeFile(company + "/company.ini", "set QZ_FIRM=of the company\nset QZ_GRID_COLOR=of the company\n");
    writeFile(site.system / "user/user.ini", "set QZ_COMPANY_SETTINGS_DIRECTORY=" + company + "\nset QZ_GRID_COLOR=my own\n");
    applLoadLoginSettings();
    EXPECT_EQ(option("QZ_FIRM") + ", " + option("QZ_GRID_COLOR"), "of the company, my own");
}

// A server that isn't connected stays missing, so that opening a model can tell it.
TEST(SettingsLevels, OnlyTheUsersOwnMacroFolderIsMadeAnew) {
    System system;
    const std::string before = option("QZ_MACRO_DIRECTORY"), server = system / "server", own = system / "own/macros";
    // The list holds two folders, neither of which exists yet. The first must stay missing, while
    // the second is made together with its subfolder.
    options().SetString("QZ_MACRO_DIRECTORY", server + "/macros;" + own);
    diaInitMacroFolders(1);
    EXPECT_FALSE(tool_exist_directory(server));
    EXPECT_TRUE(tool_exist_directory(own + "/modeling"));
    // This test uses no Site, so it restores the option itself and has the folders set up again
    // from it.
    options().SetString("QZ_MACRO_DIRECTORY", before);
    diaInitMacroFolders(1);
}

TEST(SettingsLevels, TheEnvironmentIsNamedByItsFolder) {
    System system;
    EXPECT_EQ(applGetCurrentEnvironmentName(), "default");
}

TEST(SaveTransactions, AreDoneAllOrNone) {
    TemporaryFolder folder;
    // Lists the files that exist with their contents, in a fixed order. One comparison thus shows
    // both what is there and what is not.
    const auto texts = [&] {
        std::string all;
        for (const char* name : {"a", "a.bak", "a.new", "b", "b.new"})
            if (tool_exist_file(folder / name)) all += std::string(name) + "=" + readFile(folder / name) + " ";
        return all;
    };
    writeFile(folder / "a", "1");
    writeFile(folder / "a.new", "2");
    writeFile(folder / "b.new", "2");
    // A folder named b blocks the last rename, after steps that would already have replaced a and
    // deleted a.bak.
    std::filesystem::create_directory(folder / "b");
    cmdSaveTransactions_c transactions;
    transactions.AddRename(folder / "a", folder / "a.bak");
    transactions.AddRename(folder / "a.new", folder / "a");
    transactions.AddDelete(folder / "a.bak");
    // A step whose source doesn't exist must be passed over: it is still in the list when the
    // second Commit succeeds.
    transactions.AddRename(folder / "missing", folder / "a");
    transactions.AddRename(folder / "b.new", folder / "b");
    EXPECT_FALSE(transactions.Commit()) << "b is a folder";
    // Everything is as before the call. Even the old content of a is back, although the list
    // includes the deletion of its backup.
    EXPECT_EQ(texts(), "a=1 a.new=2 b.new=2 ");

    std::filesystem::remove(folder / "b");
    // The steps are kept after a failure, so the same object can be committed again once the
    // obstacle is gone.
    EXPECT_TRUE(transactions.Commit());
    EXPECT_EQ(texts(), "a=2 b=2 ");
}

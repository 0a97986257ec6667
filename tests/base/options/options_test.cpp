/*
 * Drives the one option store of the process through its life: log in, read settings files of each
 * kind, open a model, change and save values, close again. The fixture logs in before each test
 * and closes the store after it, so a test begins with the defaults or what the environment gives.
 * Model options need a further step: they can be set only between opening and closing a model.
 * Files read between the begin and the end of a settings load reach the listeners together at the
 * end. The environment is shared state too, because setting a system option also writes its
 * variable.
 */
#include "base/options/opt_options.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <map>

#include "base/options/borrowed_options.h"
#include "base/tools/tool_dstring.h"
#include "fundora/conversion.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "support/folders.h"

namespace {

class Options : public testing::Test {  // logged in
    BorrowedOptions borrowed;

protected:
    Options() {
        // Recorded before Login and before a test can set a system option, so that the destructor
        // can put back what was there.
        for (const auto& row : optMainTable())
            if (const char* value = std::getenv(row.pVariable)) environment[row.pVariable] = value;
        Login("");
    }
    ~Options() override {
        // The variables are put back after closing, and those that were absent are removed.
        // Otherwise a value set by one test would be the default in the next.
        options.CloseOptions();
        for (const auto& row : optMainTable())
            environment.contains(row.pVariable) ? setenv(row.pVariable, environment[row.pVariable].c_str(), 1) : unsetenv(row.pVariable);
    }
    void Login(const std::string& roleModelOptions) {
        // The list must lie in the folder before Initialise is called on it. A second Login within
        // a test starts over from the defaults, without what files had set.
        writeFile(folder / "options_role_model.lst", roleModelOptions);
        options.Initialise(folder.path().string());
    }
    // The model's database is loaded first and the firm's settings after it, yet a value saved in
    // the model wins over the firm's. The model's options.ini comes last. Loading the database
    // succeeds for a model that was never saved, too.
    void OpenModel(const std::string& settings = {}) {  // the settings as a file of the firm tells them
        options.OpenModelOptions(folder / "model");
        EXPECT_TRUE(options.LoadLevelFile(optModel, folder / "model/options_model.db", false));
        options.BeginSettingsLoad();
        Read(settings, optFirmOpenFile);
        // The result is not checked, as a model need not have this file.
        options.ReadOptionsFile(folder / "model/options.ini", optModelFile);
        options.EndModelSettingsLoad(false);
    }
    void SaveModel() {
        std::filesystem::create_directories(folder / "model");
        EXPECT_TRUE(options.SaveLevel(optModel, folder / "model/options_model.db", false, false, false));
    }
    // Success means that the file could be read, not that its lines were accepted: tests pass
    // lines here that change nothing.
    void Read(const std::string& lines, optFileKind_e kind) {
        writeFile(folder / "some.ini", lines);
        EXPECT_TRUE(options.ReadOptionsFile(folder / "some.ini", kind));
    }

    TemporaryFolder folder;
    std::map<std::string, std::string> environment;
    optOptions_c& options = optOptions_c::Get();
};

}  // namespace

TEST_F(Options, ReadByNameInAnyForm) {
    EXPECT_EQ(options.GetInt("QZ_POUR_BREAK_COLOR"), 59);
    EXPECT_EQ(options.GetString("QZ_POUR_BREAK_COLOR"), "59");
    EXPECT_EQ(options.GetString("QZ_IMPERIAL_DATE"), "") << "FALSE counts as no value";
    EXPECT_EQ(options.GetString("QZ_DISABLE_CIS2"), "FALSE");
    EXPECT_EQ(options.GetString("QZ_ALWAYS_CONFIRM_SAVE_WHEN_EXIT"), "TRUE");
    // An unknown name reads as an empty text and as zero, which std::to_string writes with six
    // decimals.
    EXPECT_EQ(options.GetString("QZ_NO_SUCH_OPTION") + std::to_string(options.GetDouble("QZ_NO_SUCH_OPTION")), "0.000000");

    EXPECT_TRUE(options.SetDouble("QZ_HANDLE_SCALE", 1.23456789));
    EXPECT_EQ(options.GetString("QZ_HANDLE_SCALE"), "1.23456789");
    EXPECT_TRUE(options.SetString("QZ_FIRM", "/firm"));
    EXPECT_STREQ(std::getenv("QZ_FIRM"), "/firm") << "for the programs that are started";
    options.ResetToDefault("QZ_HANDLE_SCALE");
    options.ResetToDefault("QZ_FIRM");
    EXPECT_EQ(options.GetString("QZ_HANDLE_SCALE") + options.GetString("QZ_FIRM"), "1/firm") << "only options of the user return";

    // A new name becomes a system option, made from the text of the value.
    EXPECT_TRUE(options.SetDouble("QZ_OF_A_SITE", 1.23456789));
    // The text holds six significant digits, so 1.23456789 comes back as 1.23457. The existing
    // double option above keeps all its digits.
    EXPECT_EQ(options.GetDouble("QZ_OF_A_SITE"), 1.23457);
    EXPECT_EQ(options.GetOptionLevel("QZ_OF_A_SITE"), optSystem);
    // The name is not in the main table, so the fixture would not remove its variable.
    unsetenv("QZ_OF_A_SITE");

    // Unlike GetString, this gives back the name itself for an unknown option. The caller owns the
    // copy and releases it with free.
    char* const copy = optGetStringCopy("QZ_NO_SUCH_OPTION");
    EXPECT_STREQ(copy, "QZ_NO_SUCH_OPTION");
    free(copy);
}

TEST_F(Options, AFileChangesNothingByWhatNobodyCanRead) {
    options.SetInt("QZ_POUR_BREAK_COLOR", 7);
    // The order of the rows matters, as each starts from the value the one before left. 7 survives
    // a word and a decimal comma, which is not cut to 2; a number with a word behind it counts as
    // 12, and an empty value as 0.
    for (const auto& [line, value] : {std::pair{"QZ_POUR_BREAK_COLOR=blue", 7},
                                      {"QZ_POUR_BREAK_COLOR=2,5", 7},
                                      {"QZ_POUR_BREAK_COLOR=12 blue", 12},
                                      {"QZ_POUR_BREAK_COLOR=", 0}}) {
        Read(line, optLoginFile);
        EXPECT_EQ(options.GetInt("QZ_POUR_BREAK_COLOR"), value) << line;
    }
    Read("QZ_DISABLE_CIS2=true", optLoginFile);
    EXPECT_TRUE(options.GetBool("QZ_DISABLE_CIS2"));
    Read("QZ_DISABLE_CIS2=FALSE", optLoginFile);
    options.ResetToDefault("QZ_POUR_BREAK_COLOR");
}

TEST_F(Options, MinusOneMeansNoValueWhereTheTableSaysSo) {
    EXPECT_FALSE(options.IsIntegerDefined("QZ_DRAWING_SHEET_HEIGHT"));
    options.SetInt("QZ_DRAWING_SHEET_HEIGHT", 0);
    EXPECT_TRUE(options.IsIntegerDefined("QZ_DRAWING_SHEET_HEIGHT"));
    EXPECT_TRUE(options.IsIntegerDefined("QZ_POUR_BREAK_COLOR"));
    EXPECT_FALSE(options.IsIntegerDefined("QZ_FIRM"));
    // QZ_SINGLE_SCALE is neither a system nor a user option, so a model must be open before it can
    // be set.
    OpenModel();
    // Doubles are compared with -1 within a tolerance: -1.00005 still means no value, while -1.001
    // is a value.
    options.SetDouble("QZ_SINGLE_SCALE", -1.00005);
    EXPECT_FALSE(options.IsDoubleDefined("QZ_SINGLE_SCALE"));
    options.SetDouble("QZ_SINGLE_SCALE", -1.001);
    EXPECT_TRUE(options.IsDoubleDefined("QZ_SINGLE_SCALE"));
    options.CloseModelOptions();
}

TEST_F(Options, ListenersHearEachChangeOnceAndSettingsFilesAtTheirEnd) {
    static std::string heard;  // listeners stay for the life of the process
    // The initialiser of a static runs once, so repeating the test in one process does not add the
    // listeners a second time, which would double what is heard.
    static const bool isListening = [&] {
        options.AddListener("QZ_CLASH_CHECK_COLOR", std::function([](int value) { heard += "b" + std::to_string(value) + " "; }));
        options.AddAllOptionsListener(std::function([](const std::string& name, int value) {
            if (name == "QZ_CLASH_CHECK_COLOR") heard += "a" + std::to_string(value) + " ";
        }));
        return true;
    }();
    ASSERT_TRUE(isListening);
    heard.clear();
    options.SetInt("QZ_CLASH_CHECK_COLOR", 3);
    options.SetInt("QZ_CLASH_CHECK_COLOR", 3);
    options.RefreshOption("QZ_CLASH_CHECK_COLOR");
    // Setting the same value again is told as well, and so is a refresh: three calls, three pairs.
    // The listener to all options hears before the one for the name.
    EXPECT_EQ(heard, "a3 b3 a3 b3 a3 b3 ");
    EXPECT_TRUE(options.GetRefreshedOptions().contains("QZ_CLASH_CHECK_COLOR"));

    heard.clear();
    options.BeginSettingsLoad();
    options.SetInt("QZ_CLASH_CHECK_COLOR", 4);
    Read("QZ_CLASH_CHECK_COLOR=5\n", optLoginFile);
    // Neither the direct change to 4 nor the 5 from the file is told while the load is running. At
    // its end only the final value is heard, once.
    EXPECT_EQ(heard, "");
    options.EndLoginSettingsLoad();
    EXPECT_EQ(heard, "a5 b5 ");

    OpenModel("QZ_IMPERIAL=TRUE\n");
    // OpenModel ends a settings load of its own, and by then the conversion must have heard of the
    // firm's value.
    EXPECT_TRUE(conversion::getenv_imperial()) << "the registry's own listeners";
    options.SetBool("QZ_IMPERIAL", false);
    EXPECT_FALSE(conversion::getenv_imperial());
    options.CloseModelOptions();
}

TEST_F(Options, OfAModelLastAsLongAsItIsOpen) {
    EXPECT_EQ(options.GetInt("QZ_PART_NUMBER_TYPE"), 1);
    // A refused change returns false and leaves the value as it was.
    EXPECT_FALSE(options.SetInt("QZ_PART_NUMBER_TYPE", 7)) << "no model is open";
    EXPECT_EQ(options.GetInt("QZ_PART_NUMBER_TYPE"), 1);

    OpenModel("QZ_PART_NUMBER_TYPE=2\nQZ_ROUND_SEGMENTS=24\n");
    EXPECT_EQ(options.GetInt("QZ_PART_NUMBER_TYPE"), 2) << "the firm's value for a new model";
    options.SetInt("QZ_PART_NUMBER_TYPE", 3);
    options.SetString("QZ_STD_PART_MODEL", "parts");
    SaveModel();
    options.CloseModelOptions();
    EXPECT_EQ(options.GetInt("QZ_PART_NUMBER_TYPE"), 1);

    OpenModel("QZ_PART_NUMBER_TYPE=2\n");
    EXPECT_EQ(options.GetInt("QZ_PART_NUMBER_TYPE"), 3) << "the model's own value wins over the firm's";
    // The 24 came from the firm's file at the first opening only. It was saved with the model, so
    // it is still there although the second file does not name it.
    EXPECT_EQ(options.GetString("QZ_STD_PART_MODEL") + options.GetString("QZ_ROUND_SEGMENTS"), "parts24");
    options.CloseModelOptions();
}

// Nobody has chosen what a model holds from a time when nothing asked for the option.
TEST_F(Options, OfOldModelsCountOnceTheyHaveAnEffect) {
    const std::string settings = "QZ_POLYBEAM_CHORD_TOLERANCE=1\nQZ_POUR_BREAK_COLOR=7\n";
    for (const bool isOld : {true, false}) {
        options.OpenModelOptions(folder / "model");
        // Changed from its default before saving, unlike QZ_POLYBEAM_CHORD_TOLERANCE, which is
        // saved with its untouched value of 2.
        options.SetInt("QZ_DISTANT_OBJECT_FINDER_TOLERANCE", 5);
        // The mark in the model's store tells that late options count. Taking it out before saving
        // makes this an old model. The leading colons are needed because the fixture has a member
        // named environment.
        if (isOld) ::environment::Options(::environment::Model)->Remove("__late options count");
        SaveModel();
        options.CloseModelOptions();
        OpenModel(settings);
        // In the old model the saved 2 does not count, so the firm's 1 is taken; in the new one
        // the saved 2 wins.
        EXPECT_EQ(options.GetDouble("QZ_POLYBEAM_CHORD_TOLERANCE"), isOld ? 1 : 2);
        // This option can be set with no model open, and a file of the kind optFirmOpenFile does
        // not reach such options, so the 7 is passed over.
        EXPECT_EQ(options.GetInt("QZ_POUR_BREAK_COLOR"), 59);
        EXPECT_EQ(options.GetInt("QZ_DISTANT_OBJECT_FINDER_TOLERANCE"), 5) << "somebody has chosen it";
        options.CloseModelOptions();
    }
}

TEST_F(Options, RoleModelOptionsFollowTheRoleUntilTheModelOverridesThem) {
    // Blanks around a name in the list do not matter. The names listed here are model options that
    // take their value from the role as system options.
    Login("  QZ_PART_MATERIAL \nQZ_ROUND_SEGMENTS\n");
    options.BeginSettingsLoad();
    options.SetString("QZ_PART_MATERIAL", "A36");  // as the role's file does
    options.EndLoginSettingsLoad();
    OpenModel();
    EXPECT_EQ(options.GetString("QZ_PART_MATERIAL"), "A36");
    EXPECT_EQ(options.GetRoleValue("QZ_PART_MATERIAL")->level, optSystem);

    // With a model open the change goes to the model and hides the role's value without losing it:
    // the level turns to optModel while the text stays A36. Removing the override brings A36 back.
    options.SetString("QZ_PART_MATERIAL", "S355");
    EXPECT_EQ(options.GetString("QZ_PART_MATERIAL"), "S355");
    EXPECT_EQ(options.GetRoleValue("QZ_PART_MATERIAL")->level, optModel);
    EXPECT_EQ(options.GetRoleValue("QZ_PART_MATERIAL")->text, "A36");
    EXPECT_TRUE(options.RemoveRoleOverride("QZ_PART_MATERIAL"));
    EXPECT_EQ(options.GetString("QZ_PART_MATERIAL"), "A36");
    // An option that is not on the role's list has no override to remove and no role value.
    EXPECT_FALSE(options.RemoveRoleOverride("QZ_FIRM"));
    EXPECT_FALSE(options.GetRoleValue("QZ_FIRM"));
    options.CloseModelOptions();
}

TEST_F(Options, FilesSetWhatTheirKindMay) {
    // Each row is read on top of the one before, so a rejected line shows the last accepted value.
    // The first equals sign divides name and value, and later ones belong to the value. A leading
    // set is allowed, but not with a blank before it. The Latin byte DC arrives as UTF-8, and a
    // line of a megabyte is passed over.
    const std::vector<std::pair<std::string, std::string>> lines{
        {"QZ_DEFAULT_FONT=a", "a"},
        {"set QZ_DEFAULT_FONT = b = c ", "b = c"},
        {"Set QZ_DEFAULT_FONT=d\r", "d"},
        {"#QZ_DEFAULT_FONT=x", "d"},
        {" SET QZ_DEFAULT_FONT=x", "d"},
        {"QZ_DEFAULT_FONT", "d"},
        {"=x", "d"},
        {"QZ_DEFAULT_FONT=", ""},
        {"QZ_DEFAULT_FONT=\xDC"
         "ber",
         "Über"},
        {"QZ_DEFAULT_FONT=" + std::string(1 << 20, 'x'), "Über"},
    };
    for (const auto& [line, value] : lines) {
        Read("\n" + line + "\n", optUserFile);
        EXPECT_EQ(options.GetString("QZ_DEFAULT_FONT"), value) << line;
    }

    // Without an open model the options of the last two levels could not be set.
    OpenModel();
    const std::vector<std::string> names{"QZ_FIRM", "QZ_DEFAULT_FONT", "QZ_PROJECT", "QZ_MARK_FONT"};  // of the four levels
    // One character for each name above: the number of the file's kind where the file set the
    // option, and a dash where it left it alone. So 22-- says that a login file sets system and
    // user options but none of the model's.
    const std::map<optFileKind_e, std::string> expected{
        {optModelFile, "---0"}, {optUserFile, "-1--"}, {optLoginFile, "22--"}, {optOpenFile, "--33"}, {optFirmOpenFile, "--44"}};
    for (const auto& [kind, result] : expected) {
        std::string file, set;
        for (const auto& name : names) {
            // Put back before each kind, so that a value from the previous file is not taken for
            // one of this file.
            options.SetString(name, "-");
            file += name + "=" + std::to_string(kind) + "\n";
        }
        Read(file, kind);
        for (const auto& name : names) set += options.GetString(name);
        EXPECT_EQ(set, result) << kind;
    }
    EXPECT_FALSE(options.ReadOptionsFile(folder / "missing.ini", optUserFile));
    options.CloseModelOptions();
}

TEST_F(Options, AModelBorrowsSystemOptions) {
    writeFile(folder / "model/options.ini", "QZ_LOD_RADIUS_SCALE=2\n");
    OpenModel();
    // OpenModel has read this file already. Reading it again must not take the borrowed 2 for the
    // value to return to.
    options.ReadOptionsFile(folder / "model/options.ini", optModelFile);
    EXPECT_EQ(options.GetDouble("QZ_LOD_RADIUS_SCALE"), 2);
    EXPECT_EQ(options.GetSavedValue("QZ_LOD_RADIUS_SCALE"), "1") << "from before the first reading";

    options.SetBool("QZ_ALIGN_CUT_SYMBOL_BY_VERTICAL_LINE", true);  // hidden
    // A difference as small as 1e-12 leaves no line in the file below.
    options.SetDouble("QZ_HATCH_SCALE_LIMIT", 0.1 + 1e-12);
    SaveModel();
    EXPECT_EQ(readFile(folder / "model/options.ini"), "QZ_ALIGN_CUT_SYMBOL_BY_VERTICAL_LINE=TRUE\nQZ_LOD_RADIUS_SCALE=2\n");
    options.CloseModelOptions();
    // Closing the model gives the system option its earlier value and forgets the saved one.
    EXPECT_EQ(options.GetDouble("QZ_LOD_RADIUS_SCALE"), 1);
    EXPECT_FALSE(options.GetSavedValue("QZ_LOD_RADIUS_SCALE"));
}

TEST_F(Options, OfTheUserAreSavedWhenTheyDifferFromTheFirms) {
    Read("QZ_DEFAULT_FONT=Firm\nQZ_CLASH_CHECK_COLOR=5\n", optLoginFile);
    // From here on the firm's values are the defaults of the user. Only the font then differs and
    // is written, while the colour 5 is left out. That is why the firm's later 2 reaches the user
    // in Mine2.
    options.MakeUserValuesDefault();
    options.SetString("QZ_DEFAULT_FONT", "Mine");
    ASSERT_TRUE(options.WriteOptionsFile(folder / "options.bin", optUserFile));

    Login("");
    Read("QZ_DEFAULT_FONT=New\nQZ_CLASH_CHECK_COLOR=2\n", optLoginFile);
    options.MakeUserValuesDefault();
    ASSERT_TRUE(options.ReadOptionsFile(folder / "options.bin", optUserFile));
    EXPECT_EQ(options.GetString("QZ_DEFAULT_FONT") + options.GetString("QZ_CLASH_CHECK_COLOR"), "Mine2");
    options.ResetToDefault("QZ_DEFAULT_FONT");
    EXPECT_EQ(options.GetString("QZ_DEFAULT_FONT"), "New");
    EXPECT_FALSE(options.WriteOptionsFile(folder / "missing/folder/options.bin", optUserFile));

    // What another program of the same user has saved meanwhile stays, but for the font, which was reset here.
    // So does the option of a newer program.
    writeFile(folder / "options.bin", "QZ_DEFAULT_FONT=Mine\nQZ_DEFAULT_FONT_SIZE=11\nQZ_OF_NEXT_YEAR=7\n");
    options.SetInt("QZ_CLASH_CHECK_COLOR", 3);
    ASSERT_TRUE(options.WriteOptionsFile(folder / "options.bin", optUserFile));
    EXPECT_NE(tools::LoadFile(folder / "options.bin")->find("QZ_OF_NEXT_YEAR=7\n"), std::string::npos);
    Login("");
    ASSERT_TRUE(options.ReadOptionsFile(folder / "options.bin", optUserFile));
    // The font is empty again, because the new Login read no file of the firm and the reset kept
    // Mine out of the saved file. The size 11 comes from the other program and the colour 3 from
    // here.
    EXPECT_EQ(options.GetString("QZ_DEFAULT_FONT") + options.GetString("QZ_DEFAULT_FONT_SIZE") + options.GetString("QZ_CLASH_CHECK_COLOR"),
              "113");

    // Begins like a gzip stream but cannot be unpacked. Saving has nothing to merge with then, so
    // it keeps the old content beside the new file and still succeeds.
    const std::string damaged = "\x1f\x8b\x08 cut off";
    writeFile(folder / "options.bin", damaged);
    ASSERT_TRUE(options.WriteOptionsFile(folder / "options.bin", optUserFile));
    EXPECT_EQ(readFile(folder / "options.bin.damaged"), damaged);
}

TEST_F(Options, AnEnvironmentVariableReplacesADefault) {
    setenv("QZ_CLASH_CHECK_COLOR", "4", 1);
    // The variable is read during Initialise, so the fixture's own Login came too early for it.
    // Removing it afterwards changes nothing: 4 stays the value and is also what a reset returns
    // to.
    Login("");
    unsetenv("QZ_CLASH_CHECK_COLOR");
    EXPECT_EQ(options.GetInt("QZ_CLASH_CHECK_COLOR"), 4);
    options.SetInt("QZ_CLASH_CHECK_COLOR", 1);
    options.ResetToDefault("QZ_CLASH_CHECK_COLOR");
    EXPECT_EQ(options.GetInt("QZ_CLASH_CHECK_COLOR"), 4);
}

TEST_F(Options, CategoriesLeaveHiddenOptionsOut) {
    EXPECT_EQ(options.GetCategoryOptions("albl_category_Multiuser")->size(), 3u);
    // Keys are compared with their case, and an unknown one gives no list at all.
    EXPECT_FALSE(options.GetCategoryOptions("albl_category_multiuser"));
    EXPECT_EQ(std::ranges::count(*options.GetCategoryOptions("albl_category_Speed_and_Accuracy"), "QZ_SOLID_TEST"), 0);
    // A hidden option still belongs to its category, although the list for the category leaves it
    // out.
    EXPECT_TRUE(options.IsOptionInAnyCategory("QZ_SOLID_TEST"));
    EXPECT_FALSE(options.IsOptionInAnyCategory("QZ_PART_NUMBER_TYPE"));
}

TEST_F(Options, DumpAndStatistics) {
    Login("QZ_PART_MATERIAL\n");
    OpenModel();
    ASSERT_TRUE(options.DumpToFile(false, true, false, folder / "dump.txt", false));
    const std::string model = readFile(folder / "dump.txt");
    // The line breaks on both sides make this match a whole line. The option is a model's by the
    // table, but the role makes it a system option here.
    EXPECT_NE(model.find("\r\nQZ_PART_MATERIAL=S235JR [SYSTEM(ROLE)]\r\n"), std::string::npos);
    EXPECT_NE(model.find("\r\nQZ_IMPERIAL=FALSE [MODEL]\r\n"), std::string::npos);
    EXPECT_EQ(model.find("USER]"), std::string::npos);
    EXPECT_EQ(model.find("QZ_ALIGN_CUT_SYMBOL_BY_VERTICAL_LINE"), std::string::npos) << "hidden, and as it ships";
    options.CloseModelOptions();

    // Must be set before the model is opened whose use is to be counted. QZ_RUNPATH names the
    // folder where the file is looked for below.
    options.SetInt("QZT_COLLECT_OPTION_STATISTICS", 2);
    options.SetString("QZ_RUNPATH", folder.path().string());
    OpenModel();
    for (int i = 0; i < 3; ++i) {
        options.SetInt("QZ_CLASH_CHECK_COLOR", i);
        options.GetInt("QZ_CLASH_CHECK_COLOR");
        options.GetInt("QZ_CLASH_CHECK_COLOR");
    }
    options.CloseModelOptions();
    options.WriteUsageStatistics();
    std::string statistics;
    for (const auto& file : std::filesystem::directory_iterator(folder.path()))
        if (file.path().filename().string().starts_with("optstat_")) statistics = readFile(file.path());
    EXPECT_EQ(statistics.find(folder / "model\n"), 0u);
    // The name of 20 characters is filled up to a column of 50. The loop makes three changes and
    // six readings, yet the count is 3, so not every reading is counted.
    EXPECT_NE(statistics.find("\nQZ_CLASH_CHECK_COLOR" + std::string(30, ' ') + " 3\n"), std::string::npos) << statistics;
    options.SetInt("QZT_COLLECT_OPTION_STATISTICS", 0);
    OpenModel();
    options.CloseModelOptions();
}

TEST(OptionsInThePropertyStore, ReadAndWrite) {  // the store is chosen when the registry is made, so this needs a process of its own
    // This style starts the program anew for the child, so the registry is not yet made there. A
    // plain fork would inherit one that an earlier test had made.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(
        {
            setenv("DISABLE_ENVOPTIONSDB", "", 1);
            optOptions_c& options = optOptions_c::Get();
            options.Initialise("");
            bool isRight = options.GetInt("QZ_POUR_BREAK_COLOR") == 59 && options.SetInt("QZ_POUR_BREAK_COLOR", 7) &&
                           options.GetString("QZ_POUR_BREAK_COLOR") == "7" && options.SetBool("QZ_IMPERIAL_DATE", true) &&
                           options.IsImperialDate();
            options.OpenModelOptions("/model");
            isRight = isRight && options.SetDouble("QZ_TEXT_HEIGHT_FACTOR", 2.5) && options.GetDouble("QZ_TEXT_HEIGHT_FACTOR") == 2.5;
            isRight = isRight && !options.LoadLevelFile(optModel, "x", false) && options.CloseModelOptions() && options.CloseOptions();
            std::exit(isRight ? 0 : 1);
        },
        testing::ExitedWithCode(0), "");
}

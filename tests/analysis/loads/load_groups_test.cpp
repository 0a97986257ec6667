// Load groups in their dialog, their file and the toolbar; load types and the factors of the design codes.

#include <gtest/gtest.h>

#include "analysis/dialogs/load_dialogs.h"
#include "analysis/loads/combination_factors.h"
#include "analysis/loads/current_load_group.h"
#include "analysis/loads/load_group_file.h"
#include "analysis/loads/load_groups.h"
#include "analysis/loads/load_types.h"
#include "analysis/manager/model_manager.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "calvix/analysis.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/part.h"
#include "fenestra/frames.h"
#include "fenestra/menus.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

constexpr char dialog[] = "diaLoadMLoadGroups", table[] = "diaLoadMGroupTable";

// Each test starts on a new model with the groups Permanent, Live load, Snow and Wind, the first
// being current. The analysis library is reached through a static Get and outlives the fixture, so
// the destructor sets its code to 1; the last test would otherwise leave 9 behind.
struct LoadGroups : testing::Test {
    LoadGroups() { system.NewModel(); }
    ~LoadGroups() override { analysis::Analysis_i::Get()->SetLoadModellingCode(1); }

    // Follows the order of loadmListGroups, ends each name with a bar and puts @ before the
    // current group, so that one string comparison checks names, order and current group together.
    static std::string Names() {
        std::string names;
        for (const auto& group : loadmListGroups()) names += (group.id == diaGetCurrentLoadGroup() ? "@" : "") + group.name + '|';
        return names;
    }
    static int IdOf(const std::string& name) { return models().FindLoadGroup(name); }
    // Stores a point load with a single default point in the group and gives its database id, or 0
    // if it could not be inserted.
    static int Load(int group) {
        coLoad_c load;
        load.Record().loadGroup = group;
        load.Record().points = {{}};
        return load.Insert() ? load.GetId() : 0;
    }
    System system;
};

}  // namespace

// Two orders are in play: the rows of the table count from 1 and are sorted by name, while Names
// follows loadmListGroups, where new groups come last.
TEST_F(LoadGroups, AreMadeChangedAndDeletedInTheirDialog) {
    EXPECT_EQ(Names(), "@Permanent|Live load|Snow|Wind|");
    ASSERT_TRUE(drive::RunAction("LoadGroups"));
    drive::SelectRows(dialog, table, {4});  // by name: Live load, Permanent, Snow, Wind
    system.Press(dialog, "add_group");
    system.Press(dialog, "add_group");
    EXPECT_EQ(Names(), "@Permanent|Live load|Snow|Wind|Group 1|Group 2|");
    EXPECT_EQ(loadmReadGroup(IdOf("Group 1"))->kind, 1013) << "like the selected one";

    // By name the rows are now Group 1, Group 2, Live load, Permanent, Snow, Wind. Crane sorts
    // first as well, so row 1 is the same group after the renaming.
    EXPECT_TRUE(drive::EditCell(dialog, table, 1, "GroupNameCol", "Crane")) << drive::Dump(dialog);  // Group 1
    drive::SelectRows(dialog, table, {1});
    system.Press(dialog, "ok");
    EXPECT_EQ(IdOf("Group 1"), 0);
    ASSERT_GT(IdOf("Crane"), 0);

    // The current group has a load: first the user keeps it, then not
    const int load = Load(diaGetCurrentLoadGroup());
    models().CommitChanges();
    ASSERT_TRUE(drive::RunAction("LoadGroups"));
    // The order of the answers matters: 2 leaves the group and its load alone, so Permanent is
    // still row 4 in the second round, where 1 deletes both.
    for (const int button : {2, 1}) {
        drive::SelectRows(dialog, table, {4});  // Crane, Group 2, Live load, Permanent
        system.Answer("", button);
        system.Press(dialog, "delete_group");
        EXPECT_EQ(models().dbGetObjectType(load) == DB_POINT_LOAD, button == 2);
    }
    EXPECT_EQ(Names(), "Live load|Snow|Wind|@Crane|Group 2|") << "the first by name is current";

    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    EXPECT_EQ(Names(), "Live load|Snow|Wind|@Crane|Group 2|");
}

// loadGeneration of an analysis part maps the id of a load group to a number. Deleting a group
// must take its entry out of the map, here Snow with 1000, and leave Wind with 500.
TEST_F(LoadGroups, TakeWhatTheyPutOnSlabsWithThem) {
    db_part_s slab;
    slab.profile = "200";
    slab.material = "C30/37";
    const int plate = models().CreatePlate(slab, {{0, 0, 0}, {6000, 0, 0}, {6000, 4000, 0}, {0, 4000, 0}}), snow = IdOf("Snow");
    auto fresh = analysis::Analysis_i::Get()->NewModel();
    fresh->SetName("Floor");
    analysis::ModelSet_i& all = *analysis::Analysis_i::Get()->GetModelSet();
    // The move leaves fresh empty, so the model is fetched from the set by the id that Insert
    // returns.
    analysis::AnalysisModel_i* const model = all.Get(all.Insert(std::move(fresh)));
    coAnalysisPart_c part;
    ASSERT_TRUE(part.Select(model->GetId(), plate));
    part.Record().loadGeneration = {{snow, 1000}, {IdOf("Wind"), 500}};
    ASSERT_TRUE(part.Modify() && loadmDeleteGroup(snow));
    // Selected again so that the comparison reads what the deletion left in the database, not the
    // record that Modify wrote.
    ASSERT_TRUE(part.Select(model->GetId(), plate));
    EXPECT_EQ(part.Record().loadGeneration, (std::map<int, double>{{IdOf("Wind"), 500}}));
}

// The link runs both ways: choosing an option makes its group current, and setting the current
// group changes the option shown. SetToolOption fails for a name that is not offered, which shows
// whether Snow is in the list.
TEST_F(LoadGroups, AreChosenOnTheToolbar) {
    dam_settoolbarvisible("qz_model3_toolbar_loads_and_analysis", 1);
    EXPECT_TRUE(drive::SetToolOption("main_frame", "load_group2", "Live load"));
    EXPECT_EQ(Names(), "Permanent|@Live load|Snow|Wind|");
    EXPECT_EQ(loadDialogAreaLoadGroup(), diaGetCurrentLoadGroup()) << "new loads follow";
    char shown[256] = "";
    ASSERT_TRUE(diaLoadMSetCurrentLoadGroup(IdOf("Wind")));
    daf_gettooloptionvalue("main_frame", "load_group2", shown);
    EXPECT_STREQ(shown, "Wind");

    ASSERT_TRUE(loadmDeleteGroup(IdOf("Snow")));
    // The commit closes the deletion as a step that Undo can take back. The toolbar is rebuilt by
    // a call here; after Undo and Redo the test makes no such call, so the list has to follow by
    // itself.
    models().CommitChanges();
    diaLoadMRebuildLoadGroupToolbars();
    EXPECT_FALSE(drive::SetToolOption("main_frame", "load_group2", "Snow"));
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_TRUE(drive::SetToolOption("main_frame", "load_group2", "Snow")) << "it is back";
    ASSERT_TRUE(drive::RunAction("Redo"));
    EXPECT_FALSE(drive::SetToolOption("main_frame", "load_group2", "Snow"));
    dam_settoolbarvisible("qz_model3_toolbar_loads_and_analysis", 0);
}

TEST_F(LoadGroups, TravelInFiles) {
    const std::string file = system / "groups";
    ASSERT_TRUE(diaLoadMExportLoadGroups(file, std::array{IdOf("Snow"), IdOf("Wind")}));
    const std::string written = readFile(file + ".lgr");
    EXPECT_EQ(std::ranges::count(written, '\n'), 30);
    EXPECT_TRUE(written.starts_with("pOutFile\tNOT_SET\n"));
    // Both names are still taken, so the import adds numbered copies and leaves the existing
    // groups as they are.
    EXPECT_TRUE(diaLoadMImportLoadGroups(file + ".lgr"));
    EXPECT_EQ(Names(), "@Permanent|Live load|Snow|Wind|Snow (2)|Wind (2)|");
    writeFile(file + ".lgr", "pOutFile\tNOT_SET\npGroupNameInputField\tA\nColor\t0x10\nLoadType\t1012");
    EXPECT_TRUE(diaLoadMImportLoadGroups(file + ".lgr"));
    EXPECT_EQ(loadmReadGroup(IdOf("A"))->colour, 16);

    // A missing folder, a text of another kind and a missing file are each refused. None of them
    // may leave a group behind; the A in the last list comes from the import before.
    EXPECT_FALSE(diaLoadMExportLoadGroups(system / "missing/groups", std::array{IdOf("Snow")}));
    writeFile(file + ".lgr", "this is no load group");
    EXPECT_FALSE(diaLoadMImportLoadGroups(file + ".lgr"));
    EXPECT_FALSE(diaLoadMImportLoadGroups(system / "missing.lgr"));
    EXPECT_EQ(Names(), "@Permanent|Live load|Snow|Wind|Snow (2)|Wind (2)|A|");
}

TEST_F(LoadGroups, HaveTypesAndFactorsOfTheDesignCode) {
    analysis::Analysis_i& library = *analysis::Analysis_i::Get();
    for (const int code : {1, 2, 4, 5, 6, 7, 8, 9}) {
        ASSERT_TRUE(library.SetLoadModellingCode(code));
        for (const int type : loadmTypesOfCode(code))
            EXPECT_EQ(loadmLoadTypeFromName(loadmLoadTypeName(type)), type)
                << code << ' ' << loadmLoadTypeName(type) << ": names must differ";
        EXPECT_EQ(loadmMenuIndexToCode(loadmCodeToMenuIndex(code)), code);
    }
    EXPECT_FALSE(models().CommitChanges()) << "undo would take it back, but not the setting that it follows from";
    // The loop ends with code 9, while 1004 is a type of code 1, so its name does not lead back to
    // a type.
    EXPECT_EQ(loadmLoadTypeFromName(loadmLoadTypeName(1004)), 0) << "of another code";

    EXPECT_EQ(loadmGetMaxFactor(1002, COMBINE_ULTIMATE), 0) << "no analysis model";
    auto fresh = library.NewModel();
    fresh->SetName("Factors");
    analysisActivateModel(library.GetModelSet()->Insert(std::move(fresh)));
    const struct {
        int code, type;
        double maxULS, minULS, maxSLS, psi0;
    } rows[] = {{1, 1002, 1.15, 0.9, 1, 1},   {1, 1004, 1.5, 0, 1, 0.7},  {1, 1025, 1.35, 0.9, 1, 1}, {2, 2003, 1.6, 1.2, 1, 1},
                {4, 3003, 1.6, 0.5, 1, 1},    {5, 6004, 1.5, 1, 1, 1.75}, {6, 7005, 1.5, 0.5, 1, 2},  {7, 8005, 1.6, 0.2, 1, 3.5},
                {8, 9001, 1.4, 0.9, 1, 1.34}, {9, 9105, 1.4, 1, 1, 1}};
    for (const auto& [code, type, maxULS, minULS, maxSLS, psi0] : rows) {
        // The code is set on the current analysis model here, not on the library, so a model has
        // to be inserted and activated first; without one the factor above was 0.
        analysisGetCurrentModel()->SetLoadModellingCode(code);
        EXPECT_EQ(loadmGetMaxFactor(type, COMBINE_ULTIMATE), maxULS) << type;
        EXPECT_EQ(loadmGetMinFactor(type, COMBINE_ULTIMATE), minULS) << type;
        EXPECT_EQ(loadmGetMaxFactor(type, COMBINE_SERVICE), maxSLS) << type;
        EXPECT_EQ(loadmGetCombinationFactor(type, 0), psi0) << type;
    }
    // The options are shared by the whole process, so the value goes to 1.4 once the changed one
    // has been read.
    optOptions_c::Get().SetDouble("QZ_LC_ACI_MAXULSSEISMICLOAD", 1.7);
    EXPECT_EQ(loadmGetMaxFactor(LOAD_TYPE_EARTHQUAKE, COMBINE_ULTIMATE), 1.7) << "read at each call";
    optOptions_c::Get().SetDouble("QZ_LC_ACI_MAXULSSEISMICLOAD", 1.4);
}

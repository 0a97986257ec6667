// Properties of loads: what Modify gives to whom, the direction of a load panel, and a combination that is made by hand.

#include <gtest/gtest.h>

#include <cmath>

#include "analysis/dialogs/load_panel.h"
#include "analysis/dialogs/load_record.h"
#include "analysis/loads/load_groups.h"
#include "analysis/loads/load_membership.h"
#include "analysis/manager/model_manager.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/crud.h"
#include "support/system.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

namespace {

// Gives each test a new model and short ways to insert, read and select loads. Read takes the
// record from the store and not from a dialog, so it shows what Modify has really written.
struct LoadDialogs : testing::Test {
    LoadDialogs() { system.NewModel(); }

    // Whatever its type, the load gets the same two points and the same force at both, so a
    // changed component is easily told from the others. Answers 0 if it can't be inserted.
    static int Insert(int type, const char* group) {
        coLoad_c load(type);
        load.Record().points = {{0, 0, 0}, {6000, 0, 0}};
        load.Record().magnitudes[0] = load.Record().magnitudes[1] = {1, 0, -2};
        load.Record().form = 1002;
        load.Record().loadGroup = models().FindLoadGroup(group);
        return load.Insert() ? load.GetId() : 0;
    }
    static db_load_s Read(int id) {
        coLoad_c load;
        EXPECT_TRUE(load.Select(id));
        return load.Record();
    }
    // The kind is looked up for each object, so loads of different types can be selected together.
    static void Select(const Ids_t& ids) {
        selt_unselect_all();
        for (const int id : ids) selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
    }
    System system;
};

}  // namespace

TEST_F(LoadDialogs, ModifyGivesTickedValuesToLoadsOfTheirKind) {
    constexpr char line[] = "diaLoadMLineLoad";
    const int one = Insert(DB_LINE_LOAD, "Snow"), two = Insert(DB_LINE_LOAD, "Wind"), point = Insert(DB_POINT_LOAD, "Wind");
    models().CommitChanges();
    // The point load stands first in the selection on purpose: get has to pass over it to the
    // first line load, and modify has to leave it alone.
    Select({point, one, two});
    ASSERT_TRUE(drive::RunAction("LineLoadProperties"));
    system.Press(line, "get");
    EXPECT_EQ(drive::Text(line, "loadm_pz1_input"), "-2.00") << "kN/m, of the first line load";
    system.Press(line, "all_values");
    drive::Type(line, "loadm_px1_input", "7");  // ticks itself
    drive::Type(line, "LoadDispersionAngle", "30");
    system.Press(line, "modify");
    // Components are given one by one: X at the first point becomes 7, Z there stays -2, and the
    // second point keeps its 1.
    for (const int id : {one, two}) {
        EXPECT_EQ(Read(id).magnitudes[0], (Vector_c{7, 0, -2}));
        EXPECT_EQ(Read(id).magnitudes[1], (Vector_c{1, 0, -2}));
    }
    EXPECT_EQ(Read(one).loadGroup, models().FindLoadGroup("Snow"));
    EXPECT_EQ(Read(two).dispersionAngle, 30);
    EXPECT_EQ(Read(point).magnitudes[0], (Vector_c{1, 0, -2}));
    drive::RunAction("Undo");
    EXPECT_EQ(Read(two).magnitudes[0], (Vector_c{1, 0, -2}));

    // After the move both line loads belong to Snow and the point load remains in Wind, so
    // selecting by group finds just the two. A group that doesn't exist is refused.
    EXPECT_TRUE(diaMoveLoadToGroup(two, models().FindLoadGroup("Snow")));
    EXPECT_FALSE(diaMoveLoadToGroup(two, 999999));
    diaSelectLoadsOfGroups(std::array{models().FindLoadGroup("Snow")});
    EXPECT_EQ(selt_get_selected_ids(), (Ids_t{one, two}));
}

TEST_F(LoadDialogs, ADriftKeepsItsShapeBesideAUniformLoad) {
    Ids_t loads;
    // The first load is even, with -2 kN/m² at all four corners; the second is a drift with -2,
    // -2, -6, -6. The records hold N/mm², hence the factor 1e-3.
    for (const double far : {-2, -6}) {
        coLoad_c load(DB_AREA_LOAD);
        load.Record().form = 1001;
        load.Record().points = {{0, 0, 0}, {6000, 0, 0}, {6000, 5000, 0}};
        load.Record().magnitudes = {{{0, 0, -2e-3}, {0, 0, -2e-3}, {0, 0, far * 1e-3}, {0, 0, far * 1e-3}}};
        load.Record().loadGroup = models().FindLoadGroup("Snow");
        ASSERT_TRUE(load.Insert());
        loads.push_back(load.GetId());
    }
    models().CommitChanges();
    Select(loads);
    ASSERT_TRUE(drive::RunAction("acmd_display_selected_object_dialog"));
    drive::Type("diaLoadMAreaLoad", "loadm_pz1_input", "-4");
    system.Press("diaLoadMAreaLoad", "modify");
    // Turns the stored forces into whole kN/m², so that the comparison doesn't depend on the last
    // digits of a fraction.
    const auto forces = [](int id) {
        std::vector<long> found;
        for (const Vector_c& force : Read(id).magnitudes) found.push_back(std::lround(force.z * 1e3));
        return found;
    };
    // Only the first corner was typed. In the even load the others follow it, and it stays even.
    EXPECT_EQ(forces(loads[0]), (std::vector<long>{-4, -4, -4, -4}));
    // In the drift the second and third corners stay, and the fourth is the first plus the third
    // minus the second: -4 - 6 + 2 = -8.
    EXPECT_EQ(forces(loads[1]), (std::vector<long>{-4, -2, -6, -8})) << "the fourth corner stays in one plane with the others";
}

// Temperatures and the elongation share one array, with the elongation last. The same load goes
// both ways, each time starting from what the step before has left.
TEST_F(LoadDialogs, NeverLeaveATemperatureBesideAnElongation) {  // though only the new value is ticked
    db_load_s load;
    load.type = DB_TEMPERATURE_LOAD;
    load.temperatures = {30, 0, 5, 0};
    dia_loadm_load_t typed;
    typed.TemperatureChangeEnable = typed.TempDiffSideToSideEnable = typed.TempDiffTopToBottomEnable = 0;
    // The selection now stands at the elongation: 2 is written, and the 30 and the 5 have to go
    // although their own ticks are off.
    typed.LoadSelection = 1;
    typed.AxialElongation = 2;
    diaSetLoadFromRecord(load, typed, false);
    EXPECT_EQ(load.temperatures, (std::array<double, 4>{0, 0, 0, 2}));
    typed.TemperatureChangeEnable = 1;
    typed.AxialElongationEnable = 0;
    // The way back: 20 is written as the temperature, and the 2 of the elongation is cleared
    // without its tick.
    typed.LoadSelection = 0;
    typed.TemperatureChange = 20;
    diaSetLoadFromRecord(load, typed, false);
    EXPECT_EQ(load.temperatures, (std::array<double, 4>{20, 0, 0, 0}));
}

TEST_F(LoadDialogs, TakeTheDirectionOfAPanelFromAPart) {
    constexpr char area[] = "diaLoadMAreaLoad";
    system.Run("acmd_create_part_by_two_points", "beam", {"pos#0:0:0", "pos#4000:0:0"});
    const int beam = productmodel::Structural().ObjectIds(DB_PART).at(0);
    ASSERT_TRUE(drive::RunAction("AreaLoadProperties"));
    // The word after the semicolon chooses the direction. The beam runs along X, so the
    // perpendicular axis is (0, 1, 0).
    EXPECT_EQ(diaSetPrimaryAxisFromPick("diaLoadMAreaLoad;perpendicular", beam), 1);
    EXPECT_EQ(std::stod(drive::Text(area, "PrimaryAxisX")), 0);
    EXPECT_EQ(std::stod(drive::Text(area, "PrimaryAxisY")), 1);
    // A load is no part and has no direction to give, so the pick is refused with 0.
    EXPECT_EQ(diaSetPrimaryAxisFromPick("diaLoadMAreaLoad;parallel", Insert(DB_LINE_LOAD, "Snow")), 0);
    EXPECT_FALSE(drive::Type(area, "PrimaryAxisWeight", "0.3")) << "a panel that spans one way has no weight";
    // The weight can be typed only after the panel spans two ways and the automatic weight is
    // switched off.
    ASSERT_TRUE(drive::Choose(area, "LoadSpanning", "2") && drive::Choose(area, "AutoPrimaryAxisWeight", "0"));
    EXPECT_TRUE(drive::Type(area, "PrimaryAxisWeight", "0.3"));
}

TEST_F(LoadDialogs, GiveAmericanCombinationsTheFactorsOfStrength) {  // their tables have no others
    constexpr char dialog[] = "dia_load_combination";
    analysis::Analysis_i& library = *analysis::Analysis_i::Get();
    const int load = Insert(DB_POINT_LOAD, "Permanent");
    // One load and its group serve all three codes. The group gets the kind that belongs to the
    // code before a model with this code is made and activated, since the dialogs work on the
    // active model.
    for (const auto& [code, deadLoad] : {std::pair(7, 8001), {8, 9001}, {9, 9101}}) {
        db_loadgroup_s group = loadmReadGroup(models().FindLoadGroup("Permanent")).value();
        group.kind = deadLoad;
        ASSERT_TRUE(loadmModifyGroup(group));
        auto fresh = library.NewModel();
        fresh->SetName("Code " + std::to_string(code));
        // The set owns the model after Insert, and the moved pointer is empty, so the model is
        // fetched again by its id.
        analysis::AnalysisModel_i* const model = library.GetModelSet()->Get(library.GetModelSet()->Insert(std::move(fresh)));
        model->SetLoadModellingCode(code);
        model->AddObjects({load}, true);
        analysisActivateModel(model->GetId());
        ASSERT_TRUE(drive::RunAction("LoadCombinations"));
        system.Press("dia_all_combinations", "new");
        ASSERT_TRUE(drive::SelectRows(dialog, "loadgroups", {1})) << drive::Dump(dialog);
        system.Press(dialog, "add");
        system.Press(dialog, "ok");
        system.Press("dia_all_combinations", "ok");
        LoadCombination_c made;
        ASSERT_TRUE(model->GetCombination(1, made)) << drive::Dump(dialog);
        // With the permanent load as its only entry, the combination has to carry 1.4 in each of
        // the codes.
        EXPECT_EQ(made.entries.at(0).c, 1.4) << code;
    }
}

TEST_F(LoadDialogs, MakeACombinationByHand) {
    constexpr char table[] = "dia_all_combinations", dialog[] = "dia_load_combination";
    analysis::Analysis_i& library = *analysis::Analysis_i::Get();
    const Ids_t loads{Insert(DB_POINT_LOAD, "Permanent"), Insert(DB_POINT_LOAD, "Wind")};
    auto fresh = library.NewModel();
    fresh->SetName("Frame");
    analysis::AnalysisModel_i* const model = library.GetModelSet()->Get(library.GetModelSet()->Insert(std::move(fresh)));
    model->AddObjects(loads, true);
    analysisActivateModel(model->GetId());
    ASSERT_TRUE(drive::RunAction("LoadCombinations"));
    system.Press(table, "new");
    EXPECT_EQ(drive::Text(dialog, "CombinationName"), "ULS1");
    ASSERT_TRUE(drive::SelectRows(dialog, "loadgroups", {1, 2})) << drive::Dump(dialog);
    system.Press(dialog, "add");
    // Rows follow the order in which the groups were added, so the second one is Wind.
    ASSERT_TRUE(drive::EditCell(dialog, "loadcases", 2, "Column_Sign", "-"));
    system.Press(dialog, "apply");
    LoadCombination_c made;
    ASSERT_TRUE(model->GetCombination(1, made)) << drive::Dump(dialog);
    // The sign is kept apart from the factor: Wind has -1 and a positive 1.5, not -1.5.
    EXPECT_EQ(made.entries, (std::vector<CombinationEntry_s>{{models().FindLoadGroup("Permanent"), 1, 1, 1.15},
                                                             {models().FindLoadGroup("Wind"), 1, -1, 1.5}}));
    // Apply has stored the first combination, and the dialog stays open with the next free name.
    EXPECT_EQ(drive::Text(dialog, "CombinationName"), "ULS2");

    // What can't be read stays where it was typed, and changes nothing
    for (const char* wrong : {"1,5", "0x1.5", "1x1x1x1", "1x-2"}) {
        // Each text has to raise a warning, which is closed here; without one there would be no
        // button to press. The entries are read into a second object, so that those made above
        // remain the measure for every pass.
        ASSERT_TRUE(drive::SelectRows(table, "combinations", {1}));
        ASSERT_TRUE(drive::EditCell(table, "combinations", 1, "Column_Load2", wrong)) << drive::Dump(table);
        system.Press(table, "apply");
        EXPECT_TRUE(drive::PressButton("co_warning_message", "WarningOK")) << wrong;
        LoadCombination_c now;
        EXPECT_TRUE(model->GetCombination(1, now) && now.entries == made.entries) << wrong;
    }
    // The cell still holds the last wrong text, so one that can be read must replace it before ok.
    // It is written as sign and factor, -1 and 1.5, the values the entry has already; only the
    // name changes.
    drive::EditCell(table, "combinations", 1, "Column_Load2", "-1x1.5");
    drive::EditCell(table, "combinations", 1, "Column_Name", "Storm");
    system.Press(table, "ok");
    ASSERT_TRUE(model->GetCombination(1, made));
    EXPECT_EQ(made.name, "Storm");
}

// Rows on each kind of object, made in the dialog as a user makes them.

#include <gtest/gtest.h>

#include <fstream>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/unit_settings.h"
#include "corpa/history/history.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/records/schedule.h"
#include "fundora/date.h"
#include "fundora/units.h"
#include "groups/dialogs/object_group.h"
#include "groups/dialogs/picked_values.h"
#include "groups/object_group_files.h"
#include "groups/rules/properties.h"
#include "support/system.h"
#include "view/selection/filters/view_filters.h"

namespace drive = fenestra::drive;

namespace {

constexpr const char* dialog = "diaSelectObjectGroup";

// A model with one object of each kind, all tied to beam a or b, and the filter dialog open on it.
// A test types a row into the dialog, applies it and compares the letters of the objects that
// pass. The attributes set here are the values that the rows later look for, so changing one
// changes the expected letters.
class Categories : public testing::Test {
protected:
    Categories() {
        system.NewModel();
        for (const char name : {'a', 'b'}) {
            db_part_s beam;
            // The inch mark and the space make this name a hard one to pick: in a row, a space
            // separates alternatives and quotes hold one together.
            beam.name = name == 'a' ? "MAIN 12\" BEAM" : "RAIL";
            beam.profile = "HEA300";
            beam.material = "S235JR";
            beam.assemblyNumber = {name == 'a' ? "M" : "R", 1};
            const double z = name == 'a' ? 0 : 290;
            // Beam b is 1828.8 long, exactly 6 feet, for the rows in imperial units. It lies 290
            // above a, the height of an HEA300, so the two touch.
            ids[name] = models().CreateBeam(beam, {0, 0, z}, {name == 'a' ? 6000 : 1828.8, 0, z});
        }
        db_bolt_s bolt;
        bolt.standard = "7990";
        bolt.size = 20;
        bolt.hole = 22;
        bolt.cutLength = 100;
        bolt.positions = {{0, 80, 0}};
        ids['s'] = models().CreateBolts(bolt, {ids['a'], ids['b']}, {500, 0, 0}, {600, 0, 0});
        db_weld_s weld;
        weld.seams[0].type = 10;
        weld.seams[0].size = 6;
        ids['w'] = models().CreateWeld(weld, ids['a'], ids['b']);

        db_joint_c_tag joint;
        joint.name = "End plate";
        joint.code = "EP1";
        joint.joint_no = 144;
        joint.main = ids['a'];
        joint.secondaries = {ids['b']};
        Insert('j', joint);
        db_rebar_s bar;
        bar.part = ids['a'];
        bar.name = "STIRRUP";
        bar.size = "12";
        bar.grade = "B500B";
        bar.polygons.emplace_back().points = {{0, 0, 0}, {1000, 0, 0}};
        Insert('r', bar);
        db_load_s load;
        load.type = DB_LINE_LOAD;
        load.points = {{0, 0, 0}, {1000, 0, 0}};
        Insert('l', load);
        db_task_s task;
        task.name = "Erect";
        // The task holds only beam a, which is why rows about tasks pass "at": the task itself and
        // its part.
        task.objects = {ids['a']};
        task.plannedStart = Day(10, 3, 2030);
        Insert('t', task);

        // One hour past midnight, so "Equals 10.03.2020" finds it only if whole days are compared.
        models().SetAttribute(ids['a'], "PLANNED_ERECTION", Day(10, 3, 2020) + 3600);
        models().SetAttribute(ids['b'], "PLANNED_FABRICATION", Today());
        models().SetAttribute(ids['a'], "AD_start_axial", 12500.0);
        models().SetAttribute(ids['s'], "comment", std::string("torque"));
        drive::RunAction("SelectionFilter");
    }
    // The options and units are reached through global accessors and would stay imperial for the
    // tests that follow.
    ~Categories() override { SetImperial(false); }

    static int Day(int day, int month, int year) { return int(tools::DateAndTimeToSeconds(day, month, year, 0, 0, 0)); }
    // Goes through the date text without a time, which drops the hours and leaves the start of the
    // day.
    static int Today() { return int(tools::parse_date_string(tools::get_current_date_string(false), false, false)); }
    void SetImperial(bool isOn) {
        for (const char* option : {"QZ_IMPERIAL", "QZ_IMPERIAL_INPUT", "QZ_IMPERIAL_DATE"}) optOptions_c::Get().SetBool(option, isOn);
        untGetUnitSettings().OnUnitOption("QZ_UNIT_INPUT_LENGTH", isOn ? 1005 : metricUnit);
    }
    // The record is not const because its id is read back after the insert; that id is what ids
    // keeps under the letter.
    void Insert(char name, db_object_s& record) {
        const std::unique_ptr<productmodel::DbStructCrud_i> crud(productmodel::CrudObject_c::CreateDbStructCrud());
        EXPECT_TRUE(crud->Insert(record)) << name;
        ids[name] = record.id;
    }

    // Relies on the dialog being open, which the constructor sees to with the SelectionFilter
    // action.
    static diaRuleTableControl_ci& Table() {
        diaSetCurrentDialog(dialog);
        return diaFindObjectGroupDialog(dialog)->Table();
    }
    static void Cell(const char* column, const std::string& text) {
        EXPECT_TRUE(drive::EditCell(dialog, "RuleTable", 1, column, text)) << column << ": " << text;
    }
    // Leaves exactly one row, the one that Cell() edits. The category goes in first because the
    // properties on offer depend on it.
    void OnlyRow(const std::string& category, const std::string& property) {
        Table().Clear();
        system.Press(dialog, "add_row_button");
        Cell("Category", category);
        Cell("Property", property);
    }
    // Applies the dialog, then asks a copy of the resulting selection filter about every known
    // object. The letters come in the order of the map's keys, so expected texts must be sorted:
    // "ab", never "ba".
    std::string Passing() {
        system.Press(dialog, "dia_pa_apply");
        std::string names;
        for (const auto filter = sel_copy_select_filter(); const auto& [name, id] : ids)
            if (filter->PassesFilter(id, false)) names += name;
        return names;
    }

    struct Case_s {
        const char *category, *property, *condition, *value, *passing;
    };
    void Expect(std::initializer_list<Case_s> cases) {
        for (const auto& [category, property, condition, value, passing] : cases) {
            SCOPED_TRACE(std::string(category) + ' ' + property + ' ' + condition + ' ' + value);
            OnlyRow(category, property);
            Cell("Condition", condition);
            Cell("Value", value);
            EXPECT_EQ(Passing(), passing);
        }
    }

    System system;
    // Read before the constructor body or a test changes any unit, so SetImperial(false) can
    // return to it.
    const int metricUnit = untGetUnitSettings().GetUnit(10);
    std::map<char, int> ids;  // a, b parts; joint, load, rebar, screws, task, weld
};

}  // namespace

TEST_F(Categories, RowsFindTheirObjects) {
    models().LockObject(ids['b']);
    // This entry gives beam a the save comment "moved" and the code "R2" that two of the rows
    // below look for.
    libhistory::HistoryManager_c::GetInstance()->Append({{models().GetGuidText(ids['a']), {libhistory::UPDATED, 1, "me", "moved", "R2"}}});
    // A space in a value separates alternatives: "16 20" finds the bolt of 20, while "End plate"
    // needs its quotes to stay one name. Rows on an assembly pass its parts. An empty value with
    // Equals finds parts that have none, so beam b passes where only a has a force or a date. The
    // axial force is stored as 12500 and compared in kN, hence 12.5.
    Expect({
        {"Part", "Locked", "Equals", "Yes", "b"},
        {"Part", "proSAVE_COMMENT", "Equals", "moved", "a"},
        {"Part", "proPROJECT_CODE", "Equals", "R2", "a"},
        {"Part", "proNUMBER", "<", "1", "ab"},
        {"Bolt", "Size", "Equals", "16 20", "s"},
        {"Bolt", "Size", "Greater than", "20", ""},
        {"Bolt", "Standard", "Begins with", "79", "s"},
        {"Bolt", "Comment", "Contains", "orq", "s"},
        {"Weld", "proTYPE", "Equals", "Fillet", "w"},
        {"Weld", "proWELDING_SITE", "Equals", "Workshop", ""},
        {"Weld", "proSIZE", "<=", "6", "w"},
        {"Component", "Name", "Equals", "\"End plate\"", "j"},
        {"Assembly", "Prefix", "Equals", "R", "b"},
        {"Assembly", "Name", "Equals", "RAIL", "b"},
        {"CoRebar.Group", "Diameter", ">=", "12", "r"},
        {"loadm_pointload", "Load type", "Equals", "albl_line__load", "l"},
        {"Task", "Name", "Equals", "Erect", "at"},
        {"Task", "proPlannedStartDate", "<", "11.03.2030", "at"},
        {"Task", "proActualStartDate", "<", "11.03.2030", ""},
        {"Object", "proOBJECT_TYPE", "Equals", "Weld", "w"},
        {"Object", "Comment", "Equals", "torque", "s"},
        {"Part", "AD_start_axial", ">", "12", "a"},  // kN
        {"Part", "AD_start_axial", "Equals", "12.5", "a"},
        {"Part", "AD_start_axial", "Equals", "", "b"},
        {"Part", "Planned erection", "<", "albl_Review_date", "a"},  // no date is not an early one
        {"Part", "Planned erection", "Equals", "10.03.2020", "a"},
        {"Part", "Planned erection", "Equals", "", "b"},
        {"Part", "Planned erection", "!=", "10.03.2020", "b"},
        {"Part", "Planned fabrication", "Equals", "albl_Review_date", "b"},
    });
}

TEST_F(Categories, OwnListsAreComparedByTheirTexts) {
    std::ofstream(system / "hall/objects.inp")
        << "part(0, \"Part\") { tab_page(\"\", \"Own\", 20) {\n"
           "attribute(\"COAT\", \"Coat\", option, \"%s\", no, none, \"0.0\", \"0.0\") {"
           " value(\"none\", 2) value(\"C3 high\", 0) value(\"C5-M\", 0) }\n"
           "attribute(\"ZONE\", \"Zone\", option, \"%s\", no, none, \"0.0\", \"0.0\") { value(\"1\", 0) value(\"2\", 0) value(\"3\", 0) }\n"
           "} modify(1) }\n";
    // The new attribute lists are to be read when the model is opened, so it is saved, closed and
    // opened again. The ids stay valid through this.
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    models().SetAttribute(ids['a'], "COAT", 0);
    models().SetAttribute(ids['a'], "ZONE", 1);
    models().CommitChanges();
    drive::RunAction("SelectionFilter");
    // Beam b has no value of its own and counts as "none", so it passes both "Equals none" and "!=
    // C3 high". The 0 stored on beam a is found by its text "C3 high" and also by the bare number.
    Expect({
        {"Part", "Coat", "Equals", "C3 high", "a"},
        {"Part", "Coat", "Equals", "\"C3 high\" C5-M", "a"},
        {"Part", "Coat", "Equals", "C5-M", ""},
        {"Part", "Coat", "!=", "C3 high", "b"},
        {"Part", "Coat", "Equals", "none", "b"},
        {"Part", "Coat", "Equals", "0", "a"},  // as saved filters have it
        {"Part", "Zone", "Equals", "1", "a"},
    });
    OnlyRow("Part", "Coat");
    ASSERT_TRUE(AddPickedObjectValues(Table(), std::to_string(ids['a'])));
    // The picked text is written in quotes, as otherwise C3 and high would be read as two
    // alternatives.
    EXPECT_EQ(Table().ReadRows()[0].value, "\"C3 high\"");
    EXPECT_EQ(Passing(), "a");
}

// Goes through every property that each category offers, in metric and imperial units. The value
// is picked from an example object, and the row made of it must pass that object, first through
// the dialog and then after a trip through a file.
TEST_F(Categories, APickedValueFindsItsObjectAgainAlsoFromAFile) {
    const std::pair<const char*, char> examples[] = {
        {"co_part", 'a'}, {"co_bolt", 's'},   {"co_weld", 'w'},         {"co_component", 'j'},     {"CoRebar.Group", 'r'},
        {"co_task", 't'}, {"co_object", 'b'}, {"loadm_pointload", 'l'}, {"TemplateCategory", 'a'}, {"co_assembly", 'A'}};
    // Added for this test only. Its capital letter keeps it apart from beam a and sorts before the
    // small ones.
    ids['A'] = models().GetAssemblyOf(ids['a']);
    for (const bool isImperial : {false, true})
        for (SetImperial(isImperial); const auto& [category, name] : examples) {
            diaProperties_t properties;
            BuildPropertyList(category, properties);
            for (const auto& property : properties) {
                if (property.GetName() == diaSeparatorName || property.GetName() == "WEIGHT_M") continue;  // it has no tolerance
                OnlyRow(category, property.GetName());
                ASSERT_TRUE(AddPickedObjectValues(Table(), std::to_string(ids[name])));
                ObjectGroupRules_t rows = Table().ReadRows();
                SCOPED_TRACE(sel_rules_to_text(rows));
                // Looks for the one letter instead of comparing the whole text, since other
                // objects may share the value.
                EXPECT_NE(Passing().find(name), std::string::npos);
                // Loading overwrites rows, so the filter below is built from what the file held
                // and not from the table.
                ASSERT_TRUE(WriteObjectGroupFile(system / "picked", rows) && LoadObjectGroupFile(system / "picked", rows));
                selFilter_c loaded;
                loaded.SetRows(rows);
                EXPECT_TRUE(loaded.PassesFilter(ids[name], false)) << rows[0].value;
            }
        }
}

TEST_F(Categories, PickedValuesComeAllOrNotAtAll) {
    const std::string a = std::to_string(ids['a']), both = a + ' ' + std::to_string(ids['b']);
    OnlyRow("co_part", "proNAME");
    // Beam a is named twice; the repetition must not make the call fail.
    ASSERT_TRUE(AddPickedObjectValues(Table(), both + ' ' + a));
    EXPECT_EQ(Passing(), "ab");

    // One text of 40000 characters fits into a row but two do not. The refused call must leave the
    // value of beam a in the row as it was, so a alone still passes.
    for (const char name : {'a', 'b'}) models().SetAttribute(ids[name], "comment", std::string(40000, name));
    OnlyRow("co_part", "comment");
    EXPECT_TRUE(AddPickedObjectValues(Table(), a));
    EXPECT_FALSE(AddPickedObjectValues(Table(), both)) << "cut at its end, the list would find other objects";
    EXPECT_EQ(Passing(), "a");
}

TEST_F(Categories, AFileMeansTheSameInOtherUnits) {
    SetImperial(true);
    // A bare 72 counts as inches, which is 6 feet. 19'-8 7/32" is 5999.96 and still finds the beam
    // of 6000, and the space inside it does not split it. A bolt of 20 is larger than 3/4" or
    // 19.05, and a weld of 6 is close enough to 1/4" or 6.35.
    Expect({{"Template", "LENGTH", "Equals", "6'-0\"", "b"},
            {"Template", "LENGTH", "Equals", "72 19'-8 7/32\"", "ab"},
            {"Bolt", "Size", ">", "3/4\"", "s"},
            {"Weld", "proSIZE", "Equals", "1/4\" 3/8\"", "w"}});
    untGetUnitSettings().OnUnitOption("QZ_UNIT_INPUT_DIMENSION", 1406);
    db_part_s plate;
    // 12.7 by 133.35 is 1/2" by 5 1/4", so the first row below must read the space in "5 1/4" as
    // part of one profile. In the second row the space does separate two alternatives.
    plate.profile = "PL12.7*133.35";
    plate.material = "A36";
    ids['p'] = models().CreateBeam(plate, {0, 900, 0}, {100, 900, 0});
    Expect({{"Part", "Profile", "Equals", "PL1/2\"*5 1/4\"", "p"}, {"Part", "Profile", "Equals", "PL1/2* HEA300", "abp"}});
    // SetImperial() does not touch this option, so it has to be set here.
    untGetUnitSettings().OnUnitOption("QZ_UNIT_INPUT_DIMENSION", 1400);
    // Each row is written while units are imperial and read while they are metric, and must find
    // the same beam. 03/10/2020 has the month first: it is the 10.03.2020 set on beam a.
    for (const Case_s& row :
         {Case_s{"Template", "LENGTH", "Equals", "6'-0\"", "b"}, {"Part", "Planned erection", "Equals", "03/10/2020", "a"}}) {
        SetImperial(true);
        Expect({row});
        ObjectGroupRules_t rows = Table().ReadRows();
        ASSERT_TRUE(WriteObjectGroupFile(system / "feet", rows));
        SetImperial(false);
        ASSERT_TRUE(LoadObjectGroupFile(system / "feet", rows) && Table().ReplaceRows(rows));
        EXPECT_EQ(Passing(), row.passing) << rows[0].value;
    }
}

TEST_F(Categories, ADrawingFilterIsSavedAndFindsThePartsOfAPour) {
    for (const char name : {'p', 'q'}) {
        db_part_s slab;
        slab.profile = "250";
        slab.material = name == 'p' ? "C25/30" : "C30/37";
        slab.castUnitType = 1;
        const double z = name == 'p' ? 3000 : 6000;
        ids[name] = models().CreatePlate(slab, {{0, 0, z}, {4000, 0, z}, {4000, 3000, z}, {0, 3000, z}}, model::PLATE_SLAB);
    }
    // Comes after both slabs are made, as the pours that the row asks about are worked out from
    // them.
    models().UpdatePours(0);

    constexpr const char* ofDrawings = "diaGADrawingObjectGroup";
    system.Run("diaDisplayObjectGroupDialogCB", ofDrawings);
    const ObjectGroupRule_s row{.category = "co_pour_object", .property = "proMATERIAL", .condition = "==", .value = "C30*"};
    diaSetCurrentDialog(ofDrawings);
    ASSERT_TRUE(diaFindObjectGroupDialog(ofDrawings)->Table().ReplaceRows({&row, 1}) && drive::Type(ofDrawings, "saveas_file", "strong"));
    system.Press(ofDrawings, "attrib_saveas");

    bool isFound = false;
    selDrawingFilter_c filter;
    // The rows come from the saved file by its name, not from the dialog. The row is about the
    // material of a pour, yet the ids asked about are slabs: C30* passes q with C30/37 and not p
    // with C25/30.
    ASSERT_TRUE(filter.SetRowsFromText(ObjectGroupFileToSerializedText(ofDrawings, "strong", "", isFound)) && isFound);
    EXPECT_FALSE(filter.PassesFilter(ids['p'], true));
    EXPECT_TRUE(filter.PassesFilter(ids['q'], false));
}

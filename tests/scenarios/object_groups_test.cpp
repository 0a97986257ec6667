// The frame of the demonstration, selected and shown by rules.

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "dialogs/parts/part_values.h"
#include "fundora/directory.h"
#include "groups/dialogs/object_group.h"
#include "groups/selection_filter.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/dgl/object_highlight.h"
#include "view/selection/filters/view_filters.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

namespace {

// Selects and hides the parts of a frame by rules, working the dialogs through script lines. play
// runs one line and fails the running test if it isn't accepted. The fixture draws the frame from
// an example script and leaves the selection filter open; AddRow and Cell fill its table, and
// SelectedParts counts what Select All then takes. One test carries a saved filter through a view,
// undo, a reopened model and an import; the other edits rows, picks values and answers the
// question about parentheses.
void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }

class ObjectGroups : public testing::Test {
protected:
    static constexpr const char *selection = "diaSelectObjectGroup", *viewFilter = "diaViewObjectGroup";

    // The values of the dialogs outlive a model, so they are copied before anything is played. The
    // destructor puts them back by their position in the same list.
    ObjectGroups() {
        for (const auto& dialog : dia_part_dialogs()) applied.push_back(dialog.values);
        system.NewModel();
        std::ifstream script(runFolder() + "/examples/frame.txt");
        std::string line;
        // Stops with the Select All line still in the string, so that the loop below plays it
        // first. That one ends at the line that starts with say Numbered, which isn't played.
        while (std::getline(script, line) && line != "action SelectAll") {
        }
        do play(line);
        while (std::getline(script, line) && !line.starts_with("say Numbered"));
        play("action SelectionFilter");
    }
    ~ObjectGroups() override {
        for (size_t i = 0; i < applied.size(); ++i) dia_part_dialogs()[i].values = applied[i];
    }

    void Cell(int row, const char* column, const char* text) {
        EXPECT_TRUE(drive::EditCell(selection, "RuleTable", row, column, text)) << text << '\n' << drive::Dump(selection);
    }
    // Rows count from 1. The property is chosen before the condition, since a property may replace
    // that: the planned start date in the second test turns it to ==.
    void AddRow(int row, const char* property, const char* condition, const char* value) {
        system.Press(selection, "add_row_button");
        Cell(row, "Property", property);
        Cell(row, "Condition", condition);
        Cell(row, "Value", value);
    }
    static int SelectedParts() {
        play("action SelectAll");
        return std::ranges::count_if(selt_get_selected_ids(), [](int id) { return models().dbGetObjectType(id) == DB_PART; });
    }

    System system;
    std::vector<dia_part_attr_t> applied;
};

}  // namespace

TEST_F(ObjectGroups, ASavedFilterSelectsAndHides) {
    EXPECT_EQ(SelectedParts(), 13);
    AddRow(1, "Name", "Equals", "COLUMN");
    system.Press(selection, "dia_pa_apply");
    EXPECT_EQ(SelectedParts(), 6);
    EXPECT_EQ(GetSelectionToolbarFilter(), "") << "no file holds these rules";

    // 6 columns and, by Or, 3 more parts whose profile begins with IPE4 make 9 of the 13.
    Cell(1, "AndOr", "Or");
    AddRow(2, "Profile", "Begins with", "IPE4");
    system.Press(selection, "ToggleAdvancedSavingOptionsButton");
    ASSERT_TRUE(drive::SetCheck(selection, "ModelViewsCBox", true) && drive::Type(selection, "saveas_file", "frames"));
    system.Press(selection, "attrib_saveas");
    system.Press(selection, "dia_pa_ok");
    EXPECT_EQ(SelectedParts(), 9);
    EXPECT_EQ(GetSelectionToolbarFilter(), "frames");

    constexpr int view = 2;
    play("view3d");
    const auto drawnParts = [&] {
        return std::ranges::count_if(productmodel::Structural().ObjectIds(DB_PART),
                                     [](int id) { return dglIsObjectShown(id, 0, 4, view); });
    };
    EXPECT_EQ(drawnParts(), 13);
    // The view is made the only selected object first, for the dialog reads the selection.
    // attrib_get loads the chosen filter, and dia_pa_modify applies it.
    const auto filterView = [&] {
        selt_unselect_all();
        selt_select_object(SELT_ADD, view, 0, DB_VIEW);
        play("action ViewProperties");
        system.Press("dia_view_dialog", "v1_get");
        system.Press("dia_view_dialog", "v1_filter");
        EXPECT_TRUE(drive::Choose(viewFilter, "get_menu", "frames"));
        system.Press(viewFilter, "attrib_get");
        system.Press(viewFilter, "dia_pa_modify");
    };
    filterView();
    EXPECT_EQ(drawnParts(), 9);
    play("action Undo");
    EXPECT_EQ(drawnParts(), 13);
    play("action Redo");
    EXPECT_EQ(drawnParts(), 9);
    // Applies the view dialog as well: had it kept its former filter, all 13 parts would come
    // back.
    system.Press("dia_view_dialog", "v1_modify");
    EXPECT_EQ(drawnParts(), 9) << "its properties hold the same filter";
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        db_part_s part = *model::store::Db().Get<db_part_s>(id);
        part.group = "7";
        ASSERT_TRUE(model::store::Db().Update(part));
    }
    models().CommitChanges();
    EXPECT_EQ(drawnParts(), 9) << "also when they change";
    play("action CreateBeam");
    play("keyin 0,0,0");
    play("keyin 0,0,500");
    play("action Interrupt");
    EXPECT_EQ(drawnParts(), 10) << "but what is made is seen";
    play("action Undo");
    db_part_s column = *model::store::Db().Get<db_part_s>(productmodel::Structural().ObjectIds(DB_PART).front());
    ASSERT_EQ(std::exchange(column.name, "OTHER"), "COLUMN");
    ASSERT_TRUE(model::store::Db().Update(column) && models().CommitChanges());
    EXPECT_EQ(drawnParts(), 8) << "it is no column any more";
    // The first step takes back the new name, the second the groups, as the two were committed one
    // after the other.
    for (int step = 0; step < 2; ++step) play("action Undo");
    EXPECT_EQ(drawnParts(), 9);
    // The ids come from the model and not from the view, so the 4 hidden parts are deleted and
    // restored too.
    std::string all = "objects";
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) all += ' ' + std::to_string(id);
    play(all);
    play("action DeleteSelected");
    EXPECT_EQ(drawnParts(), 0);
    play("action Undo");
    EXPECT_EQ(drawnParts(), 9) << "what it leaves out stays out when it comes back";

    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    system.OpenView(view);
    EXPECT_EQ(drawnParts(), 9);
    EXPECT_EQ(SelectedParts(), 13);
    ASSERT_TRUE(drive::SetToolOption("main_frame", "sel_filter", "frames"));
    EXPECT_EQ(SelectedParts(), 9);

    // The file announces one rule and holds none. The former filter stays in force, so the count
    // is still 9.
    writeFile(system / "hall/attributes/Bolts.SObjGrp", "TITLE_OBJECT_GROUP { version 1.05 Count= 1 }");
    ASSERT_TRUE(drive::SetToolOption("main_frame", "sel_filter", "Bolts"));
    EXPECT_EQ(SelectedParts(), 9) << "a damaged file changes nothing";
    EXPECT_EQ(GetSelectionToolbarFilter(), "frames");

    // Read before the new model is made, for afterwards the function tells the directory of that
    // one.
    const std::string hall = db_get_project_directory_name();
    system.NewModel("annex");
    std::filesystem::copy(hall + "/attributes", db_get_project_directory_name() + std::string("/attributes"),
                          std::filesystem::copy_options::recursive | std::filesystem::copy_options::skip_existing);
    play("view3d");
    filterView();
    play("action CreateBeam");
    play("keyin 0,0,0");
    play("keyin 0,0,500");
    play("action Interrupt");
    // The only part so far. After the import it counts as 1 of the 10 drawn, beside 9 of the 13
    // parts that came in.
    db_part_s own = *model::store::Db().Get<db_part_s>(productmodel::Structural().ObjectIds(DB_PART).front());
    system.Run("diaImportModelFileCB", hall);
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), 14u);
    own.group = "7";
    ASSERT_TRUE(model::store::Db().Update(own) && models().CommitChanges());
    EXPECT_EQ(drawnParts(), 10) << "what is imported is no news to look at, what was made before still is";
}

TEST_F(ObjectGroups, RowsAreEditedPickedAndChecked) {
    const auto rows = [] {
        const diaCurrentDialogScope_c scope{selection};
        return diaFindObjectGroupDialog(selection)->Table().ReadRows();
    };
    AddRow(1, "Name", "Contains", "Select from model...");
    system.Pick(0, 0, 1000);
    EXPECT_EQ(rows().at(0).value, "COLUMN");

    system.Press(selection, "add_row_button");
    Cell(2, "Category", "Task");
    Cell(2, "Property", "albl_Planned_start_date");
    EXPECT_EQ(rows().at(1).condition, "==") << "a date contains nothing";
    Cell(2, "Value", "Select date...");
    ASSERT_TRUE(drive::Type("diaSelectValuesList", "DaysBefore", "5"));
    system.Press("diaSelectValuesList", "ok");
    EXPECT_NE(drive::Dump(selection).find("5 days before review date"), std::string::npos) << drive::Dump(selection);

    system.Press(selection, "MoveUp");
    EXPECT_EQ(rows().at(0).category, "co_task");
    // Closes a parenthesis that no row opens, so OK asks a question. Answer 2 leaves 13 parts
    // selectable, answer 1 applies the rules and leaves the 6 columns.
    Cell(1, "ParenthesisClosed", ")");
    system.Answer("parentheses", 2);
    system.Press(selection, "dia_pa_ok");
    EXPECT_EQ(SelectedParts(), 13) << "kept for correction, and not applied";
    system.Answer("parentheses", 1);
    system.Press(selection, "dia_pa_ok");
    EXPECT_EQ(SelectedParts(), 6);

    std::string many;  // the last one tells of a part
    // 500 ids of six digits with a blank each make 3500 characters before the one that matters, so
    // a value cut short would select nothing.
    for (int id = 900000; id < 900500; ++id) many += std::to_string(id) + ' ';
    const Ids_t selected = selt_get_selected_ids();
    play("action SelectionFilter");
    {
        const diaCurrentDialogScope_c scope{selection};
        const int part = *std::ranges::find(selected, int(DB_PART), [](int id) { return models().dbGetObjectType(id); });
        const ObjectGroupRule_s row{0, true, "co_object", "proId", "albl_Id", "==", "albl_Equals", many + std::to_string(part), 0, ""};
        ASSERT_TRUE(diaFindObjectGroupDialog(selection)->Table().ReplaceRows({&row, 1}));
    }
    system.Press(selection, "dia_pa_ok");
    EXPECT_EQ(SelectedParts(), 1);
}

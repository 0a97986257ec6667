/*
 * Checks four small pieces of the dialog layer in isolation: file selection, option button order,
 * the custom object list and file filter repair. The first three create a System before touching
 * folders, label texts or a model; the filter test works on plain strings. No test uses the
 * results of another.
 */
#include <algorithm>
#include <filesystem>

#include "base/kit/dialog_kit_helpers.h"
#include "corpa/model/model.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "dialogs/controls/custom_object_list.h"
#include "dialogs/controls/file_selection.h"
#include "dialogs/controls/option_button.h"
#include "dialogs/described.h"

namespace drive = fenestra::drive;
namespace fs = std::filesystem;

TEST(FileSelection, BringsTheCurrentFolderBack) {
    System system;
    fs::create_directory(system / "elsewhere");
    fs::current_path(System::Home());
    {
        // The inner block bounds the life of the selection: inside it the folder chosen by the
        // callback is still current, and after its end the folder from before is back.
        diaFileSelection selection;
        selection.SetTitleKey("albl_Open");
        drive::AnswerFile("Open", system / "elsewhere/plate.dxf");
        EXPECT_EQ(selection.Show([](const char* path) {
            fs::current_path(fs::path(path).parent_path());
            return 0;
        }),
                  0);
        EXPECT_EQ(fs::current_path().filename(), "elsewhere");
    }
    EXPECT_TRUE(fs::equivalent(fs::current_path(), System::Home()));
}

TEST(OptionButtons, SortByWhatTheUserReads) {
    System system;
    // The two No entries differ in their last field alone and start as b, a. The expected "zabc"
    // thus needs that field as tie-break, since std::sort promises no order for equal elements.
    std::vector<diaOptionButton_ci> menu{{"mdl_part", "", "albl__Yes", "c"},
                                         {"mdl_part", "", "albl_No", "b"},
                                         {"mdl_part", "", "albl__Cancel", "z"},
                                         {"mdl_part", "", "albl_No", "a"}};
    std::sort(menu.begin(), menu.end());
    std::string values;
    for (const auto& entry : menu) values += entry.bitmap.String();
    EXPECT_EQ(values, "zabc");
}

TEST(CustomObjectList, NamesTheDefinitionsOfTheModel) {
    System system;
    system.NewModel();
    model::Model_i& model = *model::Model_i::Get();
    const std::unique_ptr<productmodel::DbStructCrud_i> records(productmodel::CrudObject_c::CreateDbStructCrud());
    db_macro_c_tag stairs;
    db_joint_c_tag endPlate, placed;
    stairs.name = "stairs";
    endPlate.name = "end plate";
    placed.name = "placed in the model";
    // Goes in before the switch to database 2, so the list must leave it out.
    records->Insert(placed);
    model.SetCurrentDatabase(2);
    records->Insert(stairs);
    records->Insert(endPlate);
    model.SetCurrentDatabase(1);

    describe(system, "dialog test_components { list diaCustomObjectList }");
    diaShowKitDialog("test_components", "test_components", nullptr);
    diaCustomObjectListControl_ci list("diaCustomObjectList");
    list.Fill();
    list.Fill();
    // Ids count from 1 in the order of names, not of insertion: stairs went in first but comes
    // second.
    const int ids[] = {1, 2};
    std::vector<std::string> names;
    list.ItemsToStrings(ids, 2, &names);
    EXPECT_EQ(names, (std::vector<std::string>{"end plate", "stairs"}));
    EXPECT_EQ(model.GetCurrentDatabase(), 1);
}

TEST(FileFilter, EndsAfterItsLastWholePair) {
    // Text and pattern form a pair, each closed by a bar. In "a|*.a|b|" the b has no pattern and
    // is cut off; without one whole pair the filter becomes empty, and the result is still true.
    for (const auto& [given, kept] : {std::pair{"a|*.a|b|*.b|", "a|*.a|b|*.b|"}, {"a|*.a|b|", "a|*.a|"}, {"a|", ""}, {"a", ""}}) {
        std::string filter = given;
        EXPECT_TRUE(NormaliseFileFilter(filter));
        EXPECT_EQ(filter, kept);
    }
}

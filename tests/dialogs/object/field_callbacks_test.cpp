/*
 * Fills a menu with object groups and filters from files in the model's attribute folder and
 * checks the entries and their order.
 */
#include "dialogs/object/field_callbacks.h"

#include <gtest/gtest.h>

#include "base/attributes/attribute_lists.h"
#include "base/kit/dialog_kit_helpers.h"
#include "support/system.h"

TEST(ObjectGroupMenu, ListsGroupsAndThenFiltersOfOtherNames) {
    System system;
    system.NewModel();
    // "walls" exists as a group and as a filter and is listed once, among the groups; "posts" is
    // only a filter and comes behind the line.
    for (const char* file : {"walls.SObjGrp", "decks.SObjGrp", "walls.msf", "posts.msf"}) writeFile(system / "hall/attributes/" + file, "");
    // The files were written directly, so a cached listing would not have them.
    ClearAttributeFileCache();
    const int definition = dao_createobject(1, "dialog", "groups", 0, {});
    dao_createobject(definition, "optionmenu", "filter", 0, {{"TYPE", "char"}});
    ASSERT_TRUE(diaShowKitDialog("groups", "groups", nullptr));

    dia_fill_object_group_menu("posts", "filter");
    EXPECT_EQ(fenestra::drive::Text("groups", "filter"), "posts");
    const int menu = diaFindKitObject(diaFindDialogObject("groups"), "filter");
    std::string items, label;
    // Walks the buttons one by one, each search starting after the last one found, until 0 ends
    // it.
    for (int item = 0; (item = dao_findobject(menu, "optionbutton", nullptr, item));)
        if (dao_getattributes(item, {{"LABEL", &label}}) == FNK_ERROR_OK && label != "standard") items += label + ' ';
    EXPECT_EQ(items, "None Bolts Concrete parts Reinforcement Steel parts decks walls ----------------- posts ");
    dao_deleteobject(definition);
}

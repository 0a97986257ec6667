#include <cstring>

#include "fenestra/dialogs.h"
#include "fenestra/frames.h"
#include "fenestra/objects.h"
#include "kit.h"

using namespace fenestra;

namespace {

const char* const description = R"(
dialog test_part "Part" STRUCT test_part_t {
  row { text profile "Profile" TYPE char LENGTH 15 FORMATCALLBACK formatUpper; text number TYPE int FORMATCALLBACK limitNumber }
  text length TYPE double FORMATCALLBACK formatLength
  checkbutton visible "Visible" CALLBACK notePressed CALLBACKPARAMETER seen
  optionmenu kind "Kind" TYPE char { optionbutton b "Beam" VALUESTRING beam; optionbutton c "Column" VALUESTRING column }
  text free TYPE double
  text guarded TYPE int CALLBACK refuseChange
  pushbutton ok "OK" CLASS OK CALLBACK notePressed CALLBACKPARAMETER done
  pushbutton apply "Apply" CLASS APPLY CALLBACK notePressed
  pushbutton cancel "Cancel" CLASS CANCEL CALLBACK notePressed
  pushbutton stay "Stay" CLASS OK CALLBACK stayOpen
  pushbutton close "Close" CLASS OK CALLBACK closeOwnDialog
}
)";

template <class Value>
Value Get(const char* field) {
    Value value{};
    EXPECT_EQ(dad_getfieldvalue(field, &value), 0) << field;
    return value;
}
std::string GetText(const char* field) {
    std::string value(dad_getfieldsize(field), 'x');
    EXPECT_EQ(dad_getfieldvalue(field, value.data()), 0) << field;
    return value.c_str();
}

}  // namespace

TEST_F(Kit, FieldsStoreShowAndReadBack) {
    Describe(description);
    ASSERT_EQ(dad_displaydialog("Part", "test_part", nullptr), 0);

    struct Case {
        const char *field, *typed, *shown;
    };
    for (const auto& [field, typed, shown] :
         {Case{"profile", "hea300", "HEA300"}, Case{"profile", "abcdefghijklmnö", "HEA300"},   // too long: unchanged
          Case{"number", "4", "4"}, Case{"number", "12", "10"}, Case{"number", "many", "10"},  // refused: unchanged
          Case{"number", "3000000000", "10"}, Case{"length", "1500", "1500 mm"}, Case{"length", "x", "1500 mm"},
          Case{"length", "", "1500 mm"}, Case{"free", "2,5", "2.5"}, Case{"free", "2.5 m", "2.5"}, Case{"guarded", "3", "0"}}) {
        EXPECT_TRUE(drive::Type("Part", field, typed)) << field;
        EXPECT_EQ(drive::Text("Part", field), shown) << field << " typed " << typed;
    }
    EXPECT_EQ(Get<double>("length"), 1.5);
    EXPECT_EQ(dad_setfieldvalue("profile", "ABCDEFGHIJKLMNö"), 0);
    EXPECT_EQ(GetText("profile"), "ABCDEFGHIJKLMN") << "whole characters only";

    const double length = 0.25;
    EXPECT_EQ(dad_setfieldvalue("length", &length), 0);
    EXPECT_EQ(drive::Text("Part", "length"), "250 mm");

    EXPECT_TRUE(drive::Choose("Part", "kind", "Column"));
    EXPECT_EQ(GetText("kind"), "column");
    EXPECT_EQ(dad_setfieldvalue("kind", "plate"), FNK_ERROR_REFUSED) << "no item has this value";
    const char* labels[] = {"Slab", "Column, round"};
    const char* values[] = {"slab", "column"};
    EXPECT_EQ(dad_setoptionmenuliststring("kind", nullptr, labels, values, 2), 0);
    EXPECT_EQ(drive::Text("Part", "kind"), "Column, round") << "the chosen value stays when it is still there";
    EXPECT_EQ(dad_setoptionmenuliststring("kind", nullptr, labels, values, 1), 0);
    EXPECT_EQ(drive::Text("Part", "kind"), "Slab");
}

TEST_F(Kit, RecordsFollowTheButtons) {
    Describe(description);
    test_part_t record{"IPE200", 3, 2.0, 1, "column"};
    ASSERT_EQ(dad_displaydialog("Part", "test_part", &record), 0);
    ASSERT_EQ(dad_displaydialog("Second", "test_part", &record), 0) << "one record, two dialogs";
    EXPECT_EQ(drive::Text("Part", "profile") + drive::Text("Second", "length"), "IPE2002000 mm");

    drive::Type("Second", "profile", "HEB100");
    drive::Type("Part", "number", "5");
    record.length = 9;  // written by code: an old field must not overwrite it
    EXPECT_TRUE(drive::PressButton("Part", "apply"));
    EXPECT_EQ(record.number, 5);
    EXPECT_EQ(record.length, 9);
    EXPECT_STREQ(record.profile, "IPE200");
    EXPECT_TRUE(drive::PressButton("Second", "cancel"));
    EXPECT_STREQ(record.profile, "IPE200") << "cancel leaves the record alone";
    EXPECT_EQ(dad_getdialogstate("Second"), 1);
    EXPECT_EQ(dad_getcurrentdialog(), nullptr) << "after the current dialog has gone there is none";

    ASSERT_EQ(dad_displaydialog("Part", "test_part", &record), 0) << "displayed: raised and written again";
    EXPECT_EQ(drive::Text("Part", "length"), "9000 mm");
    TakeTrace();
    EXPECT_TRUE(drive::SetCheck("Part", "visible", false));
    EXPECT_TRUE(drive::PressButton("Part", "stay"));
    EXPECT_EQ(dad_getdialogstate("Part"), 3);
    EXPECT_TRUE(drive::PressButton("Part", "ok"));
    EXPECT_EQ(TakeTrace(), "Part.visible(0,seen) stay Part.ok(0,done) ");
    EXPECT_EQ(dad_getdialogstate("Part"), 1);
    EXPECT_EQ(record.isVisible, 0);

    ASSERT_EQ(dad_displaydialog("Part", "test_part", &record), 0);
    EXPECT_TRUE(drive::PressButton("Part", "close")) << "a dialog may go in its own callback";
    ASSERT_EQ(dad_displaydialog("Part", "test_part", &record), 0);
    EXPECT_TRUE(drive::CloseFrame("Part"));
    EXPECT_EQ(TakeTrace(), "close Part.cancel(3,) ") << "the close box is the cancel button";

    Describe("dialog test_wrong STRUCT test_small_t { text number TYPE int; text only TYPE int }");
    test_small_t small{4};
    ASSERT_EQ(dad_displaydialog("Wrong", "test_wrong", &small), 0);
    drive::Type("Wrong", "number", "1");
    EXPECT_EQ(dad_getfieldvalues(), 0);
    EXPECT_EQ(drive::Text("Wrong", "only"), "4") << "a field outside the record stays unbound, the others work";
}

TEST_F(Kit, UsersReachOnlyWhatTheySee) {
    Describe(R"(
dialog test_reach {
  container panel { text inner; checkbutton box "Box" }
  tabbedwindow pages { tabbeditem first "First" { text a }; tabbeditem second "Second" { text b } }
  pushbutton go "Go" CALLBACK notePressed
  list items
}
group panels ITEMS inner box TYPE FIELDGROUP
)");
    EXPECT_FALSE(drive::PressButton("Reach", "go"));
    ASSERT_EQ(dad_displaydialog("Reach", "test_reach", nullptr), 0);
    const int32_t off = 0, on = 1;
    EXPECT_EQ(dad_setfieldattribute("panel", 0, &off), 0);
    EXPECT_FALSE(drive::Type("Reach", "inner", "x")) << "a greyed container greys its content";
    EXPECT_EQ(dad_setfieldattribute("panel", 0, &on), 0);
    EXPECT_EQ(dad_setfieldgroupattribute("panels", 1, &off), 0);
    EXPECT_FALSE(drive::SetCheck("Reach", "box", true));
    EXPECT_EQ(dad_setfieldgroupattribute("panels", 1, &on), 0);
    EXPECT_TRUE(drive::ShowTab("Reach", "second"));
    EXPECT_STREQ(dad_gettabbeditem("pages"), "second");
    EXPECT_EQ(drive::Dump("Reach"),
              "Reach \"\"\n"
              "  text inner = \"\"\n"
              "  checkbutton box \"Box\" = off\n"
              "  tabbeditem first \"First\"\n"
              "    text a = \"\"\n"
              "  tabbeditem second \"Second\" (shown)\n"
              "    text b = \"\"\n"
              "  pushbutton go \"Go\"\n"
              "  list items\n");
    daf_hideframe("Reach");
    EXPECT_FALSE(drive::PressButton("Reach", "go"));
    EXPECT_EQ(dad_getdialogstate("Reach"), 4);
}

TEST_F(Kit, AnEditableOptionMenuTakesAnyText) {
    Describe("dialog test_combo { optionmenu free TYPE char EDITABLE TRUE; optionmenu fixed TYPE char }");
    ASSERT_EQ(dad_displaydialog("Combo", "test_combo", nullptr), 0);
    EXPECT_FALSE(drive::Type("Combo", "fixed", "mine"));
    EXPECT_TRUE(drive::Type("Combo", "free", "mine"));
    const char* const items[] = {"a", "b"};
    dad_setoptionmenuliststring("free", nullptr, items, items, 2);
    EXPECT_EQ(drive::Text("Combo", "free"), "mine") << "new items leave the text";
    EXPECT_TRUE(drive::Choose("Combo", "free", "b"));
    EXPECT_EQ(drive::Text("Combo", "free"), "b");
}

// Toolbars, choosers, popup menus, pictures, and the fields of files and profiles.

#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"
#include "described.h"
#include "dialogs/controls/bitmap_control.h"
#include "dialogs/controls/colour_chooser.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/file_fields.h"
#include "dialogs/controls/popup_menu_control.h"
#include "dialogs/controls/profile_format.h"
#include "dialogs/frame/main_work_area.h"
#include "dialogs/frame/toolbars.h"
#include "dialogs/options/drawing_frames.h"
#include "dialogs/referencemodels/subdivide_progress.h"
#include "fenestra/menus.h"
#include "fundora/conversion.h"
#include "pixela/raster.h"
#include "shell/startup/appl_script.h"
#include "view/table/view_table.h"

namespace drive = fenestra::drive;

TEST(Toolbars, OfAGroupTakeTurnsInOnePlace) {
    System system;
    // The definition is used three times with $n replaced, which gives test_page1 to test_page3.
    // Their titles differ only in the number, and "Test pages " without it is the name under which
    // the group's current page is kept.
    describe(system, R"(define page n { toolbar test_page$n "Test pages $n" VISIBLE FALSE {
                            toolbutton next CALLBACK diaChangeToolbarCB CALLBACKPARAMETER Next
                            toolbutton back CALLBACK diaChangeToolbarCB CALLBACKPARAMETER Prev; optionmenu kinds TYPE char } }
                        use page 1; use page 2; use page 3)");
    diaSetToolbarVisible("test_page3", true);
    // The place is given to page 3 alone; page 1 must take it over when its turn comes.
    ASSERT_TRUE(diaSetToolbarPosition("test_page3", {.x = 120, .docked = "FALSE", .attach = ""}));
    // Next on the last page wraps round to page 1 and hides page 3, so the same button can't be
    // pressed twice.
    EXPECT_TRUE(drive::PressToolButton("test_page3", "next"));
    EXPECT_FALSE(drive::PressToolButton("test_page3", "next")) << "hidden";
    diaToolbarPosition_t position;
    diaGetToolbarPosition("test_page1", position);
    EXPECT_EQ(std::to_string(position.x) + position.docked, "120FALSE");
    // Back from page 1 wraps to page 3 and back again leads to page 2, hence the 2 read from the
    // registry. The order matters, as each button works only while its page is visible.
    EXPECT_TRUE(drive::PressToolButton("test_page1", "back") && drive::PressToolButton("test_page3", "back"));
    int current = 0;
    diaGetRegistryInt("GUI", "Current", "Test pages ", &current);
    EXPECT_EQ(current, 2);
    EXPECT_EQ(diaStepToolbarGroup("qz_snapping_toolbar", "Next"), "");

    EXPECT_TRUE(diaAddToolbarOptionButton("test_page2", "kinds", "steel"));
    // An option already in the menu is refused; once the menu is cleared the same name is accepted
    // again.
    EXPECT_FALSE(diaAddToolbarOptionButton("test_page2", "kinds", "steel"));
    EXPECT_TRUE(diaClearToolbarOptionMenu("test_page2", "kinds") && diaAddToolbarOptionButton("test_page2", "kinds", "steel"));
}

TEST(Choosers, AreAnsweredByScripts) {
    System system;
    // The callback's parameter names two fields: the one that takes the chosen font and the box to
    // tick when a choice was made.
    describe(system, R"(dialog test_font { checkbutton is_font; text font TYPE char LENGTH 43
                                           pushbutton choose CLASS USER CALLBACK dia_select_font_cb CALLBACKPARAMETER "font is_font" })");
    diaDisplayKitDialog("test_font", "test_font", nullptr);
    drive::Type("test_font", "font", "Arial Bold Italic");
    // The answer must be waiting before the button is pressed. Weight 600 becomes Bold, and the
    // Italic of the old font is not carried over.
    drive::AnswerFont("Arial", "Courier", 600);
    system.Press("test_font", "choose");
    EXPECT_EQ(drive::Text("test_font", "font"), "Courier Bold");
    EXPECT_TRUE(diaIsCheckBoxOn("is_font"));

    // No colour has a component of -1, so the value shows that a chooser without an answer leaves
    // its arguments untouched.
    int red = -1, green = -1, blue = -1;
    EXPECT_FALSE(diaChooseColour(&red, &green, &blue));
    EXPECT_EQ(red, -1);
    // The script line supplies the answer that the next call of the chooser takes.
    ASSERT_TRUE(vgRunScriptLine("colour 10 20 30", [](const char*) {}));
    EXPECT_TRUE(diaChooseColour(&red, &green, &blue));
    EXPECT_EQ(std::tuple(red, green, blue), std::tuple(10, 20, 30));
}

namespace {
std::string called;
// Appends rather than assigns, so a call for the wrong item or a second call would show in the
// result.
void note(const char* parameter) { called += parameter; }
}  // namespace

TEST(PopupControl, CallsItsFunctionWithEachItemsParameter) {
    System system;
    describe(system, "popupmenu test_popup; dialog test_owner { list things }");
    diaDisplayKitDialog("test_owner", "test_owner", nullptr);
    // The popup is opened through the list it is attached to, so without this the menu could not
    // be reached from the dialog.
    dam_attachpopupmenu("things", "test_popup");
    diaCommonPopupMenuControl_ci popup("test_popup");
    for (const char* name : {"cut", "copy"}) {
        // The setters describe the next item and AddItem adds it, so all three have to be called
        // before each AddItem.
        popup.SetItemName(name);
        popup.SetItemLabel(name);
        popup.SetCallbackParameter(name);
        EXPECT_TRUE(popup.AddItem(da_bind<note>, "test_edit"));
    }
    EXPECT_EQ(drive::OpenPopup("test_owner", "things"), (std::vector<std::string>{"cut", "copy"}));
    EXPECT_TRUE(drive::ChoosePopup("copy"));
    EXPECT_EQ(called, "copy");
    // Clearing removes the items but not the attachment: the menu still opens, with nothing in it.
    popup.Clear();
    EXPECT_TRUE(drive::OpenPopup("test_owner", "things").empty());
}

TEST(BitmapControl, FindsPicturesOrShowsTheMissingOne) {
    System system;
    // Each picture has a width of its own, by which the test later tells which file was loaded.
    for (const auto& [file, width] : {std::pair("a.bmp", 3), {"b.BMP", 4}, {"missing_bitmap.bmp", 5}}) {
        ras_image_s* picture = ras_create(width, 2, 24, 0);
        ras_write(picture, (system / file).c_str(), 1);
        ras_destroy(picture);
    }
    describe(system, "dialog test_pictures { subframe pictures }");
    diaDisplayKitDialog("test_pictures", "test_pictures", nullptr);
    diaCommonBitmapControl_ci control("test_pictures", "pictures", 32, 32, "Arial", nullptr);
    control.AddBitmapFolder(system / "");
    // Three ways to name a picture: "a" is found in the folder with its extension added, the
    // second is a full path, and "c" has no file and gets missing_bitmap.bmp. Their widths are 3,
    // 4 and 5, which is 3 + i.
    const std::vector<std::string> names{"a", system / "b.BMP", "c"};
    ASSERT_TRUE(control.SetBitmaps(names, names));
    // Lists of different length are refused, and the pictures set before must stay, as the next
    // lines still read them.
    EXPECT_FALSE(control.SetBitmaps(names, {}));
    for (int i = 0; i < 3; ++i) EXPECT_EQ(ras_getwidth(control.GetBitmap(i)), 3 + i);
    // An index just past the last picture gives null.
    EXPECT_EQ(control.GetBitmap(3), nullptr);
    std::vector<int> selected;
    control.Select(2);
    control.GetSelection(selected);
    EXPECT_EQ(selected, std::vector{2});
}

TEST(FileFields, TakePathsThatFitIntoAttributeFiles) {
    System system;
    system.NewModel();
    describe(system, R"(define file name { checkbutton $(name)_enable; text $name TYPE char LENGTH 255
                                           pushbutton $(name)_btn CLASS USER CALLBACK dia_browse_file_cb CALLBACKPARAMETER $name }
                        dialog test_files { use file plain; use file conv })");
    // The project folder has 81 characters and fits has 80, so one more letter makes a path of 81.
    const std::string project = '/' + std::string(80, 'p'), fits = '/' + std::string(79, 'a');
    optOptions_c::Get().SetString("QZ_PROJECT", project + '/');
    // A path of 80 characters is stored and one of 81 is not, except in macro_12, which takes it.
    // The file directly in the project folder has 81 + 6 = 87 characters but is stored in 18 with
    // the folder replaced by its option name. The one in a subfolder is not shortened, and at 91
    // it is refused.
    const std::string cases[][4] = {{"test_files", "plain", fits, fits},
                                    {"test_files", "plain", fits + 'a', ""},
                                    {"macro_12", "plain", fits + 'a', fits + 'a'},
                                    {"test_files", "conv", project + "/x.cnv", "%QZ_PROJECT%\\x.cnv"},
                                    {"test_files", "conv", project + "/sub/x.cnv", ""}};
    for (const auto& [dialog, field, chosen, stored] : cases) {
        diaDisplayKitDialog(dialog.c_str(), "test_files", nullptr);
        drive::AnswerFile("Browse", chosen);
        system.Press(dialog, field + "_btn");
        EXPECT_EQ(drive::Text(dialog, field), stored);
        // The check box is looked up in the current dialog, as the call names none.
        diaSetCurrentDialog(dialog.c_str());
        // The box is ticked only if a path was stored; a refused choice leaves it off.
        EXPECT_EQ(diaIsCheckBoxOn((field + "_enable").c_str()), !stored.empty());
        // The same dialog name comes again in the next round, which must start with empty fields.
        diaDeleteKitDialog(dialog.c_str());
    }
    // Options are shared by the whole process, so the folder must not stay set for later tests.
    optOptions_c::Get().SetString("QZ_PROJECT", "");

    // Each pair is copied because the filter is completed in place. Empty parts and a label
    // without a pattern are dropped, so "|Text||*.txt|lone|" keeps only Text with *.txt. An entry
    // for *.* of the caller's own gives way to the standard one, which would otherwise appear
    // twice.
    for (auto [filter, start] : {std::pair<std::string, std::string>("", ""),
                                 {"*", ""},
                                 {"|Text||*.txt|lone|", "Text|*.txt|"},
                                 {"Text|*.txt|Any (*.*)|*.*", "Text|*.txt|"}}) {
        diaCompleteFilter(true, filter);
        EXPECT_EQ(filter, start + "All files (*.*)|*.*||");
    }
}

TEST(ProfileFields, ShowDimensionsInTheUsersUnits) {
    System system;
    system.NewModel();
    drive::RunAction("ColumnProperties");
    drive::Type("column_attrib", "profile", "hea300");
    EXPECT_EQ(drive::Text("column_attrib", "profile"), "HEA300");

    optOptions_c::Get().SetBool("QZ_IMPERIAL_INPUT", true);
    drive::Type("column_attrib", "profile", "PL10*200");
    // With imperial input alone, the profile is still shown as it was typed.
    EXPECT_EQ(drive::Text("column_attrib", "profile"), "PL10*200");

    optOptions_c::Get().SetBool("QZ_IMPERIAL", true);
    const diaFormatParamProfString_c formatter;
    const int fractions = conversion::get_max_fractions();
    // Dimensions are converted one by one: 1/2 inch is 12.7 and 6 inches are 152.4. HEA300 and
    // NOTHING5 come through unchanged, so digits in a name are not taken for a length.
    for (const auto& [shown, stored] : {std::pair("PL1/2\"*6\"", "PL12.7*152.4"), {"HEA300", "HEA300"}, {"NOTHING5", "NOTHING5"}}) {
        DString_c internal;
        std::string again;
        formatter.ConvertFromCurrentUnits(shown, internal);
        formatter.ConvertToCurrentUnits(stored, again);
        EXPECT_EQ(internal.String(), stored);
        EXPECT_EQ(again, shown);
    }
    // The formatter must not leave the global number of fractions changed after writing its own.
    EXPECT_EQ(conversion::get_max_fractions(), fractions);
    optOptions_c::Get().SetBool("QZ_IMPERIAL", false);
    optOptions_c::Get().SetBool("QZ_IMPERIAL_INPUT", false);
}

TEST(DistanceLists, AreTypedInTheUsersUnits) {
    System system;
    system.NewModel();
    for (const char* option : {"QZ_IMPERIAL", "QZ_IMPERIAL_INPUT"}) optOptions_c::Get().SetBool(option, true);
    optOptions_c::Get().SetInt("QZ_UNIT_INPUT_LENGTH", 1005);
    // One dialog for each action, since every such field needs the conversion on its own account.
    for (const auto& [action, dialog, field] : {std::tuple("RebarGroupProperties", "rebar_group", "txtFldOffsetXY"),
                                                {"RebarMeshProperties", "rebar_mesh", "txtCrossPitching"},
                                                {"PointsAlongExtension", "dia_point_dist", "dia_pi_distances"}}) {
        drive::RunAction(action);
        drive::Type(dialog, field, "2\" 2*1'");
        EXPECT_EQ(drive::Text(dialog, field), "2\" 2*1'") << field;
        diaSetCurrentDialog(dialog);
        std::string stored;
        EXPECT_TRUE(diaFieldGetString(field, stored));
        // Each distance is converted but the repeat count is not: 2" is 50.8, and 2*1' stays two
        // times 304.8. The field goes on showing the text as typed.
        EXPECT_EQ(stored, "50.8 2*304.8") << field;
    }
    // These settings are global as well and would change how later tests read lengths.
    for (const char* option : {"QZ_IMPERIAL", "QZ_IMPERIAL_INPUT"}) optOptions_c::Get().SetBool(option, false);
    optOptions_c::Get().SetInt("QZ_UNIT_INPUT_LENGTH", 1000);
}

TEST(DrawingFrames, AreSavedAndLoadedByName) {
    System system;
    system.NewModel();
    const char* const dialog = "dia_drframe_dialog";
    ASSERT_TRUE(drive::RunAction("DrawingFrames"));
    drive::Type(dialog, "x1_2", "20");
    drive::Type(dialog, "saveas_file", "wide");
    system.Press(dialog, "save_as");
    EXPECT_NE(readFile(system / "hall/attributes/wide.fms").find("x1_2 20.0"), std::string::npos);
    // Overwrites the field after saving, so the 20 at the end can only have come from the loaded
    // file.
    drive::Type(dialog, "x1_2", "0");
    // The name just saved must already be offered in the menu, without the dialog being opened
    // again.
    ASSERT_TRUE(drive::Choose(dialog, "get_menu", "wide"));
    system.Press(dialog, "load");
    system.Press(dialog, "ok");
    // Takes the value out of the shared record and leaves 0 there for the tests that follow.
    EXPECT_EQ(std::exchange(diaGetDrawingFrameRecord()->x1_2, 0), 20);
}

TEST(PourDisplay, IsSwitchedOnAndOffAgain) {
    System system;
    system.NewModel();
    // Reads the record anew at each call, so the comparison is with what was really stored for
    // view 1.
    const auto flags = [] {
        applView_t view;
        applGetViewRecord(view, 1);
        return std::pair<unsigned, unsigned>(view.flags_a, view.flags_c);
    };
    const auto before = flags();
    ASSERT_TRUE(diaPourRepresentation());
    // One call sets bit 29 of the first word and bit 28 of the second, keeping the other bits; the
    // next call must restore both words exactly.
    EXPECT_EQ(flags(), std::pair(before.first | 1u << 29, before.second | 1u << 28));
    ASSERT_TRUE(diaPourRepresentation());
    EXPECT_EQ(flags(), before);
}

TEST(SubdivideProgress, GoesForwardWithFewModelsAndWithMany) {
    using Progress_t = diaReferenceModelSubdivideProgressDialog_ci;
    // Sets the counts first and then plays the events in order, each as many times as its pair
    // says. The events are copied, as the loop counts times down.
    const auto after = [](int models, int objects, std::vector<std::pair<int, int>> events) {
        Progress_t progress;
        progress.SetCount(Progress_t::Models, models);
        progress.SetCount(Progress_t::ObjectsOfFirstPass, objects);
        for (auto [event, times] : events)
            while (times--) progress.Step(event);
        return progress.Position();
    };
    EXPECT_EQ(after(4, 20, {{Progress_t::FirstPassObject, 8}}), 2);
    // AllSubdivided comes again after the commits and must not pull the position back from 95.
    EXPECT_EQ(after(1, 0, {{Progress_t::AllSubdivided, 1}, {Progress_t::ModelCommitted, 2}, {Progress_t::AllSubdivided, 1}}), 95);
    // Reports 8 objects although only 3 were announced, so the position must not run ahead when
    // the count is exceeded.
    EXPECT_EQ(after(50, 3, {{Progress_t::FirstPassObject, 8}}), 2);
    // With 200 models a single one is worth less than one step of the bar, and the small shares
    // must still add up to 80.
    EXPECT_EQ(after(200, 3, {{Progress_t::FirstPassDone, 200}}), 80);
}

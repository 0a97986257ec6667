/*
 * Checks the drawing attributes from their built-in values through files and dialogs to the set
 * that is stored for new drawings. Tests drive the dialogs as a user would and then read the
 * stored set with value, so what is typed and what is applied can be told apart. Saving writes a
 * file and loading fills the dialog, while apply and ok change the stored set. The sets and the
 * dialog table outlive a single test, so the fixture starts each test with a new model.
 */
#include "drawings/attributes/attribute_sets.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <memory>
#include <sstream>

#include "base/attributes/attribute_resources.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/attributes/drawing_resources.h"
#include "plana/drawings.h"
#include "support/folders.h"
#include "support/system.h"

using namespace fenestra;

namespace {

// Looks the key up in the dialog's layout and reads the field straight from the stored set, not
// from an open dialog. The dialog must have a row in the table, since the row is used without a
// check. Numbers become text, so that one table of cases can hold fields of different types.
std::string value(const char* dialog, const std::string& key) {  // as applied
    const gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    grRegisterDrawingResources();
    const auto field = ResolveAttributeKey(key, "", gr_get_dialog_layout_name(dialog), row->pStoredAttributes);
    if (!field) return "no such field";
    if (field->type == "int") return std::to_string(*static_cast<int*>(field->address));
    if (field->type == "str") return static_cast<char*>(field->address);
    char text[32];
    std::snprintf(text, sizeof text, "%g", *static_cast<double*>(field->address));
    return text;
}

// A failed assertion leaves this helper but not the test that called it, which goes on with the
// next step.
void showPanel(const char* dialog, int row) { ASSERT_TRUE(drive::SelectTreeRow(dialog, "gratCastUnitDrawingAttributesMenuTree", row)); }

// Reading switches check boxes on whatever the file says, so their lines would differ after a
// round trip that lost nothing else. The blank in "_en " ties the match to the end of a key, and a
// key with "_end" in it is kept.
std::string values(const std::string& file) {  // without check boxes, which come back on
    std::istringstream lines(file);
    std::string line, kept;
    while (std::getline(lines, line))
        if (line.find("_en ") == line.npos && line.find("_enable ") == line.npos) kept += line + '\n';
    return kept;
}

class DrawingAttributes : public testing::Test {
protected:
    DrawingAttributes() { system.NewModel(); }
    std::string File(const std::string& name) const { return system / ("hall/attributes/" + name); }

    System system;
};

}  // namespace

TEST_F(DrawingAttributes, BeginAsEachKindOfDrawingWantsThem) {
    // The same key may begin differently in each dialog: dl.layout is "Workshop" for wdraw_dial
    // but "assembly" for adraw_dial. The last case compares a whole mark, whose content is kept as
    // XML in one text field.
    const struct {
        const char *dialog, *key, *value;
    } cases[] = {
        {"wdraw_dial", "dl.layout", "Workshop"},
        {"adraw_dial", "dl.layout", "assembly"},
        {"mdraw_dial", "dl.layout", "Workshop"},
        {"gdraw_dial", "StyleName", "standard"},
        {"mdraw_dial", "StyleName", ""},
        {"wdraw_dial", "dsm.text_colour", "158"},
        {"cudraw_dial", "djm.create_en", "0"},
        {"cudraw_dial", "dsm.create", "1"},
        {"cudraw_dial", "dsm.CustomPresentation_en", "1"},
        {"cudraw_dial", "dsm.RebarGroupMarkAttributes.TaggedRebarDimMarkLocation", "3"},
        {"adraw_dial", "NeighborRebarMark.txpl.quarter_2", "0"},
        {"gdraw_dial", "NeighborRebar.MeshAttr.line_colour", "162"},
        {"view_dial", "vpm.for_main", "1"},
        {"view_dial", "ViewLabelMarkA5.HorizontalOffset", "-10"},
        {"dim_dial", "PrefixMark.create_en", "0"},
        {"symbol_dial", "text_io", "bramix@0"},
        {"revision_dial", "revh_number", " "},
        {"pmark_dial", "ContentString3", ""},
        {"pmark_dial", "ContentString1",
         "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"no\"?><!DOCTYPE Mark><Mark><MarkPart groupid=\"0\">"
         "<Element name=\"PART_POS\" value=\"\" subType=\"23\"><Format font=\"romsim\" color=\"155\" height=\"2.500\"/></Element>"
         "</MarkPart></Mark>"},
    };
    for (const auto& [dialog, key, expected] : cases) EXPECT_EQ(value(dialog, key), expected) << dialog << ' ' << key;
}

TEST_F(DrawingAttributes, ComeBackFromTheirFiles) {
    // These hold records of all the others.
    for (const char* dialog :
         {"adraw_dial", "gdraw_dial", "view_dial", "dim_dial", "text_dial", "wld_dial", "go_circle_dial", "fo_link_dial"}) {
        // The row gives both the address of the stored set and its size, so the loop needs no
        // knowledge of the record behind a dialog.
        const gr_attr_dialog_t& row = *FindAttributeDialog(dialog);
        ASSERT_TRUE(gr_write_attribute_file_with_layouts(dialog, row.pStoredAttributes, "a.x")) << dialog;
        const std::string before = values(readFile(File("a.x")));
        // The buffer starts as zeros and not as a copy of the stored set. A field that the file
        // fails to carry would stay zero and show up as a difference in the second file.
        const std::unique_ptr<char[]> set(new char[row.AttributesSize]());
        ASSERT_TRUE(gr_read_attribute_file_with_layouts(dialog, set.get(), File("a.x")));
        ASSERT_TRUE(gr_write_attribute_file_with_layouts(dialog, set.get(), "a.x"));
        EXPECT_EQ(values(readFile(File("a.x"))), before) << dialog;
    }
}

TEST_F(DrawingAttributes, AreThoseOfTheModelBeforeThoseOfTheSystem) {
    // The file goes into the model's folder under the name "standard", and the model is closed and
    // opened again because its settings are taken up on opening. It sets two fields, so the others
    // show where values come from when the model has none.
    writeFile(File("standard.ad"), "title_1 \"of the model\"\ndv.main_scale 20\n");
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    EXPECT_EQ(value("adraw_dial", "title_1"), "of the model");
    EXPECT_EQ(value("adraw_dial", "dv.main_scale"), "20");
    EXPECT_EQ(value("adraw_dial", "dl.autoscale"), "1") << "what the file leaves out is as delivered";
    EXPECT_EQ(value("adraw_dial", "dl.layout"), "assembly") << "or built in";

    // The other model has no such file, and nothing of the first may be left in the stored set.
    system.NewModel("other");
    EXPECT_EQ(value("adraw_dial", "title_1"), "") << "the next model begins anew";
}

TEST_F(DrawingAttributes, AreSavedAppliedAndForgottenByTheirDialog) {
    ASSERT_TRUE(drive::RunAction("AssemblyDrawingProperties"));
    ASSERT_TRUE(drive::Type("adraw_dial", "Text_288", "Frame"));
    showPanel("adraw_dial", 4);
    ASSERT_TRUE(drive::Type("adraw_dial", "gr_dv_main_scale", "20"));
    ASSERT_TRUE(drive::Type("adraw_dial", "gr_adraw_saveas_file", "shop"));
    // Saving writes shop.ad from the fields of the dialog and leaves the stored set alone, and
    // cancel then drops what was typed.
    system.Press("adraw_dial", "save_as");
    EXPECT_EQ(value("adraw_dial", "title_1"), "") << "nothing is applied yet";
    system.Press("adraw_dial", "cancel");

    ASSERT_TRUE(drive::RunAction("AssemblyDrawingProperties"));
    ASSERT_TRUE(drive::Choose("adraw_dial", "gr_adraw_get_menu", "shop"));
    system.Press("adraw_dial", "load");
    const std::string saved = readFile(File("shop.ad"));
    // Saving again straight after loading must give the same file, which shows that the values
    // pass through the dialog unchanged.
    system.Press("adraw_dial", "save_as");
    EXPECT_EQ(readFile(File("shop.ad")), saved);
    system.Press("adraw_dial", "apply");
    // Joining the two values checks both at once: the title "Frame" and the scale "20" give
    // "Frame20". Further down an empty title and the scale 10 give "10".
    EXPECT_EQ(value("adraw_dial", "title_1") + value("adraw_dial", "dv.main_scale"), "Frame20");

    ASSERT_TRUE(drive::Choose("adraw_dial", "gr_adraw_get_menu", "standard"));
    system.Press("adraw_dial", "load");
    system.Press("adraw_dial", "ok");
    EXPECT_EQ(value("adraw_dial", "title_1") + value("adraw_dial", "dv.main_scale"), "10");

    ASSERT_TRUE(drive::RunAction("AssemblyDrawingProperties"));
    // A scale of zero is not accepted, so apply leaves the 10 from before in the stored set.
    ASSERT_TRUE(drive::Type("adraw_dial", "gr_dv_main_scale", "0"));
    system.Press("adraw_dial", "apply");
    system.Press("adraw_dial", "cancel");
    EXPECT_EQ(value("adraw_dial", "dv.main_scale"), "10") << "refused";

    ASSERT_TRUE(drive::RunAction("AssemblyDrawingProperties"));
    showPanel("adraw_dial", 5);
    ASSERT_TRUE(drive::Type("adraw_dial", "dc.cut_scale", "33"));
    // This button belongs to the panel's own menu and loads a setting for section views, which
    // replaces the 33 just typed with 10.
    system.Press("adraw_dial", "load_gr_dc_get_menu");
    EXPECT_EQ(drive::Text("adraw_dial", "dc.cut_scale"), "10") << "of section views alone";
}

TEST_F(DrawingAttributes, TakeThoseOfTheUserAlong) {
    // The field of the user must travel in the same file as the built-in ones. It is saved and the
    // dialog cancelled, so that the empty field after reopening proves that the text shown at the
    // end came from the file.
    ASSERT_TRUE(drive::RunAction("AssemblyDrawingProperties"));
    showPanel("adraw_dial", 8);
    ASSERT_TRUE(drive::Type("adraw_dial", "USER_FIELD_1", "north")) << drive::Dump("adraw_dial");
    ASSERT_TRUE(drive::Type("adraw_dial", "gr_adraw_saveas_file", "shop"));
    system.Press("adraw_dial", "save_as");
    system.Press("adraw_dial", "cancel");

    ASSERT_TRUE(drive::RunAction("AssemblyDrawingProperties"));
    showPanel("adraw_dial", 8);
    EXPECT_EQ(drive::Text("adraw_dial", "USER_FIELD_1"), "");
    ASSERT_TRUE(drive::Choose("adraw_dial", "gr_adraw_get_menu", "shop"));
    system.Press("adraw_dial", "load");
    EXPECT_EQ(drive::Text("adraw_dial", "USER_FIELD_1"), "north");
}

TEST_F(DrawingAttributes, HaveOneRowForEachDialog) {
    const size_t count = AttributeDialogs().size();
    EXPECT_EQ(count, 360u);
    EXPECT_EQ(FindAttributeDialog(nullptr), nullptr);
    // A child dialog is found by its parent together with the name of the attribute, so the same
    // parent gives nothing for a name that it does not have.
    EXPECT_STREQ(FindChildAttributeDialog("wdraw_dial", "gr_wdl_attrib"), "wdl_dial");
    EXPECT_EQ(FindChildAttributeDialog("wdraw_dial", "gr_view_attrib"), nullptr);
    for (const gr_attr_dialog_t& row : AttributeDialogs()) {
        const std::string_view layout = gr_get_dialog_layout_name(row.pDialogName);
        EXPECT_FALSE(layout.empty()) << row.pDialogName;
        // A row either stands at the top, with an empty parent, or names a parent that has a row
        // itself.
        EXPECT_TRUE(!*row.pParentName || FindAttributeDialog(row.pParentName)) << row.pDialogName;
    }
    // This is a copy, so the table does not change until the row is added.
    gr_attr_dialog_t row = *FindAttributeDialog("wdl_dial");
    row.DialogType = 0;
    // Adding a row under a name already present replaces the old one, which is why the count stays
    // the same while the type becomes 0.
    AddAttributeDialog(row, "gr_dl_at_t");
    EXPECT_EQ(AttributeDialogs().size(), count);
    EXPECT_EQ(FindAttributeDialog("wdl_dial")->DialogType, 0);
    // Brings back the row as built in, with type 4, so that the change does not reach later tests.
    AttributeDialogTable();
    EXPECT_EQ(FindAttributeDialog("wdl_dial")->DialogType, 4);
}

TEST_F(DrawingAttributes, ListTheViewsOfNewDrawings) {
    ASSERT_TRUE(drive::RunAction("AssemblyDrawingProperties"));
    showPanel("adraw_dial", 4);
    // Rows count from 1 here: the second is switched off and the seventh deleted, which leaves six
    // lines in the text checked at the end.
    ASSERT_TRUE(drive::EditCell("adraw_dial", "table_ViewsTable", 2, "col_OnOff", "Off"));
    ASSERT_TRUE(drive::SelectRows("adraw_dial", "table_ViewsTable", {7}));
    system.Press("adraw_dial", "delete_view");

    // A setting of its own for the front view
    ASSERT_TRUE(drive::SelectRows("adraw_dial", "table_ViewsTable", {1}));
    system.Press("adraw_dial", "edit_view");
    ASSERT_TRUE(drive::Type("view_dial", "gr_view_scale", "20") && drive::Type("view_dial", "gr_view_saveas_file", "small"));
    system.Press("view_dial", "save_as");
    system.Press("view_dial", "close");
    EXPECT_NE(readFile(File("small.vi")).find("view_scale 20"), std::string::npos);
    ASSERT_TRUE(drive::SelectRows("adraw_dial", "table_ViewsTable", {1}));
    // Saving the setting as "small" does not assign it to the view. The cell of the row has to
    // name it.
    ASSERT_TRUE(drive::EditCell("adraw_dial", "table_ViewsTable", 1, "col_ViewProperties", "small"));
    system.Press("adraw_dial", "ok");
    // A line holds the kind of view, whether it is on, an empty part and the name of its setting.
    // The first number is not the row: the fifth line begins with 7. Row 2, switched off, gives
    // "2;0;;standard".
    EXPECT_EQ(value("adraw_dial", "dv.aDrawingViews"),
              "1;1;;small\n2;0;;standard\n3;1;;standard\n4;1;;standard\n7;1;;standard\n5;1;;standard\n");
    // The switches outside the list must agree with it, so the top view is 0 now that its row is
    // off, while the cuts stay at 1.
    EXPECT_EQ(value("adraw_dial", "dv.cre_top_view") + value("adraw_dial", "dv.cre_cuts"), "01");
}

TEST_F(DrawingAttributes, OfARowAndOfAViewAreNotMixedUp) {
    ASSERT_TRUE(drive::RunAction("AssemblyDrawingProperties"));
    showPanel("adraw_dial", 4);
    // Opens view_dial for the first row of the table. The same dialog also serves a view of a
    // drawing, and the buttons tell the two uses apart: close for a row, modify for a view.
    const auto editRow = [&] {
        ASSERT_TRUE(drive::SelectRows("adraw_dial", "table_ViewsTable", {1}));
        system.Press("adraw_dial", "edit_view");
    };
    // Searches the dump of the whole dialog. The quotes around 35 make it match a complete value
    // and not digits inside a longer one.
    const auto shows = [](const char* text) { return drive::Dump("view_dial").find(text) != std::string::npos; };
    editRow();
    ASSERT_TRUE(drive::Type("view_dial", "gr_view_scale", "35") && drive::RunAction("DrawingViewProperties"));
    EXPECT_TRUE(shows("pushbutton modify") && !shows("\"35\"")) << drive::Dump("view_dial");
    editRow();
    EXPECT_TRUE(shows("pushbutton close") && !shows("pushbutton modify"));

    ASSERT_TRUE(drive::Type("view_dial", "gr_view_scale", "35"));
    // A setting that is not there must leave the dialog as it was, with the typed 35 in place, and
    // report the missing name in a message.
    EXPECT_FALSE(LoadAttributeFileIntoDialog("view_dial", "gone"));
    EXPECT_TRUE(shows("\"35\"") && !shows("gone")) << "there is no such setting";
    EXPECT_NE(drive::Dump("Message 1 dialog").find("gone"), std::string::npos);
}

TEST_F(DrawingAttributes, OfViewsStandInPanels) {
    // The item is what the user picks and the value is the number stored for it, as "Long dashes"
    // gives 3. Field and key are given apart because some differ: vg.gr_view_grid_on is stored as
    // vg.grid_on.
    const struct {
        int row;
        const char *field, *item, *key, *value;
    } cases[] = {
        {7, "vpm.MergeMarks", "Yes", "vpm.MergeMarks", "1"},
        {12, "vwel.create", "Yes", "vwel.create", "1"},
        {16, "vp.visible_linetype", "Long dashes", "vp.visible_linetype", "3"},
        {17, "vs.draw_as", "Symbol", "vs.draw_as", "3"},
        {18, "vnp.np_which", "All", "vnp.np_which", "4"},
        {19, "vsurf.draw_hidden", "Yes", "vsurf.draw_hidden", "1"},
        {20, "ViewWeld.Colour", "Red", "ViewWeld.Colour", "154"},
        {21, "vrebar.MeshAttr.line_colour", "Blue", "vrebar.MeshAttr.line_colour", "156"},
        {22, "vref.Colour", "Green", "vref.Colour", "155"},
        {23, "vg.gr_view_grid_on", "Yes", "vg.grid_on", "1"},
        {23, "vg.gr_grid_text_frame", "Circle", "vg.text_frame", "4"},
        {24, "NeighborRebar.BarAttr.line_type", "Dotted", "NeighborRebar.BarAttr.line_type", "5"},
    };
    system.Run("grDisplayAttrDialog", "view_dial");
    // The choices are made on panel after panel before ok is pressed once, so those of the earlier
    // panels must survive the change to later ones.
    for (const auto& each : cases) {
        showPanel("view_dial", each.row);
        EXPECT_TRUE(drive::Choose("view_dial", each.field, each.item)) << each.field;
    }
    system.Press("view_dial", "ok");
    // An empty dump means that the dialog has closed. If ok was refused, the log tells why.
    EXPECT_EQ(drive::Dump("view_dial"), "") << system.TakeLog();
    for (const auto& each : cases) EXPECT_EQ(value("view_dial", each.key), each.value) << each.key;
}

TEST_F(DrawingAttributes, AreAsTheyWereAfterTheirPanelsWereShown) {
    for (const char* dialog : {"wdraw_dial", "adraw_dial", "cudraw_dial", "view_dial"}) {
        const gr_attr_dialog_t& row = *FindAttributeDialog(dialog);
        // Writes the stored set and returns the lines worth comparing. Check boxes are dropped by
        // values, and the names listed here are dropped wherever they occur in a line.
        const auto written = [&] {  // but for what says the same in another way
            EXPECT_TRUE(gr_write_attribute_file_with_layouts(dialog, row.pStoredAttributes, "a.x"));
            std::istringstream lines(values(readFile(File("a.x"))));
            std::string line, kept;
            while (std::getline(lines, line))
                if (std::ranges::none_of(
                        std::array{"in_file", "aCreate3dViewAttrib", "cre_cuts", "aDrawingViews", "text_frame", "aViewMarkA"},
                        [&](const char* key) { return line.find(key) != line.npos; }))
                    kept += line + '\n';
            return kept;
        };
        const std::string before = written();
        system.Run("grDisplayAttrDialog", dialog);
        // Showing the panels gives each a chance to write its fields back on ok, even though
        // nothing was edited. The result is ignored, so the dialogs need not have the same number
        // of panels.
        for (int panel = 25; panel > 0; --panel) drive::SelectTreeRow(dialog, "gratCastUnitDrawingAttributesMenuTree", panel);
        system.Press(dialog, "ok");
        EXPECT_EQ(written(), before) << dialog;
    }
}

TEST_F(DrawingAttributes, AreSavedUnderTheNameThatAPanelShows) {
    ASSERT_TRUE(drive::RunAction("AssemblyDrawingProperties"));
    showPanel("adraw_dial", 5);
    // Types a new name and a depth and then saves, which gives a file of its own for the name.
    const auto save = [&](const char* name, const char* value) {
        drive::Type("adraw_dial", "new_gr_dc_get_menu", name);
        drive::Type("adraw_dial", "dc.cut_depth_plus", value);
        system.Press("adraw_dial", "save_gr_dc_get_menu");
    };
    save("near", "111");
    save("far", "222");
    // After the two saves the last name typed was "far". Choosing and loading "near" must take its
    // place, so that the 333, saved without typing a name, goes to near.adc and leaves the 222 in
    // far.adc.
    ASSERT_TRUE(drive::Choose("adraw_dial", "gr_dc_get_menu", "near"));
    system.Press("adraw_dial", "load_gr_dc_get_menu");
    drive::Type("adraw_dial", "dc.cut_depth_plus", "333");
    system.Press("adraw_dial", "save_gr_dc_get_menu");
    EXPECT_NE(readFile(File("near.adc")).find("333"), std::string::npos);
    EXPECT_NE(readFile(File("far.adc")).find("222"), std::string::npos);
}

TEST_F(DrawingAttributes, OfTheLastModelAreForgottenWithItsFilters) {
    auto& plana = *drawings::Drawings_i::Get();
    // The filter is put into the cache by hand, so the lookup could find it again if the new model
    // did not clear the cache. The name and index are the same in both calls.
    plana.CacheFilter("standard.gd.filter", 0, "steel only");
    system.NewModel("next");
    std::string rules;
    EXPECT_FALSE(plana.GetCachedFilter("standard.gd.filter", 0, rules)) << rules;
}

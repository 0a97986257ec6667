// Objects of an open drawing get other properties in their dialogs.

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <bit>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <numbers>
#include <sstream>
#include <thread>

#include "base/attributes/attribute_resources.h"
#include "base/model_library.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/records/service_records.h"
#include "corpa/store/store.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/attributes/custom_presentations.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/editor/test_commands.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/marks/mark_contents.h"
#include "drawings/properties/object_dialogs.h"
#include "drawings/properties/rebar_location.h"
#include "drawings/properties/record_layouts.h"
#include "drawings/properties/stored_attributes.h"
#include "drawings/properties/views/view_attributes.h"
#include "drawings/properties/views/view_modification.h"
#include "drawings/selection/selection_info.h"
#include "fenestra/frames.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "os/environment.h"
#include "plana/drawer.h"
#include "plana/drawings.h"
#include "plana/pullout.h"
#include "shell/script/appl_drawing_summary.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

namespace {

// The literal pick lines in the tests below repeat this name, so a change here has to be made in
// them as well.
constexpr char window[] = "View_10 window_1";

// Asks for the interface again at each call, so a test keeps no reference of its own while
// drawings are closed and opened.
drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// Each test gets a model of its own, because GoogleTest builds a new fixture object for each one:
// an IPE300 beam 6000 long, its single part drawing, and that drawing open in the editor. Numbers
// such as 600.0 or 150 mm in the tests derive from this beam, so another profile or length here
// changes what they have to expect.
class DrawingObjects : public testing::Test {
protected:
    // The order matters. The profile is applied before the beam is created from it, numbering
    // comes before the drawing, and the list has to be there before Open can activate a row of it.
    // Do reports with EXPECT, since GoogleTest's fatal ASSERT macros can't be used in a
    // constructor.
    DrawingObjects() {
        system.NewModel();
        for (const char* line : {"action PartProperties", "set part_attrib profile IPE300", "push part_attrib apply", "action CreateBeam",
                                 "keyin 0,0,0", "keyin 6000,0,0", "action NumberModified", "action SelectAll",
                                 "action CreateSinglePartDrawings", "action UnselectAll", "action acmd_save_model", "action DrawingList"})
            Do(line);
        Open();
    }
    // The body of a destructor runs before the members are destroyed, so the editor closes while
    // the system member still exists.
    ~DrawingObjects() override { gr_close_drawing_and_editor(); }

    // A line that fails is reported with its own text and the test goes on. Lines that are
    // expected to be refused go through drive::PressButton instead, whose result the tests don't
    // check.
    static void Do(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }
    // Row 1 is the drawing the fixture made. Tests that make a second drawing and want to see it
    // idle in the same way and activate row 2 themselves.
    static void Open() {
        drive::Idle(50);
        Do("activate Drawing_selection dia_draw_select_list 1");
    }

    // One line of applGetDrawingObjects: kind, id, x, y, and the rest as text. A line "MARK 17
    // 80.5 60 P\1   IPE300" gives id 17, the place 80.5, 60 and the text "P\1   IPE300". The
    // clicks take x and y as they are, in the coordinates of the drawing window.
    struct Object_s {
        int id = 0;
        double x = 0, y = 0;
        std::string text;
    };
    // Returns the first object of the kind in the order of the list, so with several of them the
    // later ones can't be reached this way. Each call reads the list anew, and a result kept from
    // before a change still holds the old place and text.
    static Object_s Find(const std::string& kind) {
        std::istringstream lines(applGetDrawingObjects());
        for (std::string line; std::getline(lines, line);) {
            std::istringstream words(line);
            std::string word;
            Object_s found;
            // The four words are read before the kind is compared. A line that lacks one of them,
            // or has something else where a number belongs, is skipped just like a line of another
            // kind.
            if (!(words >> word >> found.id >> found.x >> found.y) || word != kind) continue;
            // Only the blanks before the text are dropped. Those inside it stay, which is why the
            // tests can compare "P\1   IPE300" with its three blanks. An object without text
            // leaves the field empty.
            std::getline(words >> std::ws, found.text);
            return found;
        }
        // This doesn't end the test. The caller goes on with id 0 at 0, 0, so further failures
        // after this one may be mere consequences of it.
        ADD_FAILURE() << "no " << kind << " in\n" << applGetDrawingObjects();
        return {};
    }
    // Looks up the place at the time of the click, so it also hits an object that has moved since
    // the test last asked for it.
    static void DoubleClick(const std::string& kind) {
        const Object_s object = Find(kind);
        EXPECT_TRUE(drive::DoubleClick(window, object.x, object.y));
    }
    // GetFrameSize hands both sizes back through its last two arguments. They begin at 0, and the
    // height is dropped.
    static double WidthOfMark(int id) {
        double width = 0, height = 0;
        plana().GetFrameSize(*plana().GetMark(id), 1, width, height);
        return width;
    }
    // As a member it is constructed before the body of the constructor runs, which calls NewModel
    // on it at once.
    System system;
};

}  // namespace

// Follows the content of a mark through its dialog, Undo and Redo, and then through saving,
// updating and opening again. Each push of modify is one step for Undo, so a single Undo takes
// back the added element and leaves the earlier removal in place.
TEST_F(DrawingObjects, AMarkSaysMore) {
    // Asks again each time, because every check below comes after a change to the mark.
    const auto text = [] { return Find("MARK").text; };
    ASSERT_EQ(text(), "P\\1   IPE300") << "as it is made";
    DoubleClick("MARK");
    for (const char* line :
         {"select pmark_dial gr_mark_selected_elements 2 3", "push pmark_dial gr_remove_element", "push pmark_dial modify"})
        Do(line);
    EXPECT_EQ(text(), "P\\1");
    // Element 3 of the list of available ones is the profile. Adding this one element brings back
    // the whole former text with its blanks.
    for (const char* line : {"select pmark_dial gr_mark_elements 3", "push pmark_dial gr_add_element", "push pmark_dial modify"}) Do(line);
    EXPECT_EQ(text(), "P\\1   IPE300");
    Do("action Undo");
    EXPECT_EQ(text(), "P\\1");
    Do("action Redo");
    Do("action SaveDrawing");
    Do("action CloseDrawing");
    int keep = 0;
    // The update runs while the drawing is closed, and Open then loads it again. The last check
    // therefore reads what was saved and updated and not what the editor still held in memory.
    EXPECT_TRUE(plana().UpdateDrawing(plana().GetAllDrawingIds().front(), drawings::KIND_SINGLE_PART, keep));
    Open();
    EXPECT_EQ(text(), "P\\1   IPE300");
}

// The mark begins below the beam. Allowing only the upper side moves it up, but once it has been
// dragged by hand, allowing only the lower side no longer moves it.
TEST_F(DrawingObjects, AMarkGoesWhereItMayStandUnlessSomebodyHasPutItElsewhere) {
    const Object_s before = Find("MARK");
    const double beam = Find("DRAWING_PART").y;
    // If the mark stood above from the beginning, the move upwards below would show nothing.
    ASSERT_LT(before.y, beam);
    // Takes the whole way through both dialogs. The cancel at the end closes the mark dialog, so
    // that the next call opens it afresh for the mark as it is then.
    const auto allow = [](bool above) {
        DoubleClick("MARK");
        Do("push pmark_dial place");
        // For above, quarter 1 is switched on and 3 and 4 off; for below, 4 is switched on and 1
        // and 2 off. The quarter that isn't named keeps its setting. Both sides of the conditional
        // have to be of one type, and do so because each is an array of three const char pointers.
        for (const char* quarter :
             above ? std::array{"quarter_1 1", "quarter_3 0", "quarter_4 0"} : std::array{"quarter_4 1", "quarter_1 0", "quarter_2 0"})
            Do(std::string("set pmpl_dial ") + quarter);
        // The placing dialog hands its values to the mark dialog with ok, and only modify there
        // brings them to the mark. The two can't change places.
        for (const char* line : {"push pmpl_dial ok", "push pmark_dial modify", "push pmark_dial cancel"}) Do(line);
    };
    allow(true);
    EXPECT_GT(Find("MARK").y, beam);
    Do("action Undo");
    EXPECT_EQ(Find("MARK").y, before.y);
    Do("action Redo");
    const Object_s above = Find("MARK");
    // The click selects the mark first, and the drag then moves what is selected.
    drive::Click(window, above.x, above.y);
    drive::Drag(window, above.x, above.y, above.x + 20, above.y + 5);
    const Object_s moved = Find("MARK");
    // Makes sure that the drag of 20 has really moved the mark. Otherwise the last check would
    // compare a mark that nobody had touched.
    ASSERT_GT(moved.x, above.x + 10);
    allow(false);
    // Exactly equal and not just near: a mark put somewhere by hand isn't placed anew at all.
    EXPECT_EQ(Find("MARK").y, moved.y);
}

// The rows are numbered from 1 and shift with each step. The mark begins as value, blank, profile.
// The text goes in before row 3, and the frame around rows 1 and 2 then adds a row on each side.
// That makes six: frame begin, value, blank, frame end, text, profile.
TEST_F(DrawingObjects, AMarkTakesTextsAndFrames) {
    DoubleClick("MARK");
    for (const char* line :
         {"select pmark_dial gr_mark_elements 15", "select pmark_dial gr_mark_selected_elements 3", "push pmark_dial gr_add_element",
          "set gr_mark_text gr_text \"see \"", "push gr_mark_text gr_mark_prompt_ok", "select pmark_dial gr_mark_selected_elements 1 2",
          "push pmark_dial gr_internal_frame", "push pmark_dial modify"})
        Do(line);
    EXPECT_EQ(Find("MARK").text, "P\\1   see  IPE300");
    const auto elements = gr_mark_content_to_elements(plana().GetMark(Find("MARK").id)->GetContent());
    // The indices 0 and 3 below need both a successful conversion and all six elements, so the
    // test stops here if either is missing.
    ASSERT_TRUE(elements && elements->size() == 6);
    // The beginning of the frame is element 0 and its end element 3, after the two framed rows. An
    // equal pair is what ties them together.
    EXPECT_EQ((*elements)[0].pair, (*elements)[3].pair) << "the frame stands around the selected rows";
    // Row 4 is the end of the frame, counted from 1. Removing it has to take the beginning in row
    // 1 along, after which the text stands in row 3 again.
    Do("select pmark_dial gr_mark_selected_elements 4");
    Do("push pmark_dial gr_remove_element");
    EXPECT_EQ(drive::Dump("pmark_dial").find("Frame begins"), std::string::npos) << "both ends go together";

    // Selects the rows and opens their context menu, and returns the number of its entries. Since
    // the menu stays open, the call also serves as preparation for ChoosePopup further down.
    const auto menuOf = [](const char* rows) {
        Do(std::string("select pmark_dial gr_mark_selected_elements ") + rows);
        return drive::OpenPopup("pmark_dial", "gr_mark_selected_elements").size();
    };
    EXPECT_EQ(menuOf("1"), 0u) << "a value can't be asked for again";
    EXPECT_EQ(menuOf("2 3"), 0u);
    ASSERT_GT(menuOf("3"), 0u) << drive::Dump("pmark_dial");
    EXPECT_TRUE(drive::ChoosePopup("Change"));
    // A text that is already in the mark is confirmed with the modify button of the small dialog,
    // while a new one was confirmed with ok.
    for (const char* line : {"set gr_mark_text gr_text \"like \"", "push gr_mark_text gr_mark_prompt_modify", "push pmark_dial modify"})
        Do(line);
    EXPECT_EQ(Find("MARK").text, "P\\1   like  IPE300");
    // Called only to have the menu of row 3 open; the count doesn't matter here.
    menuOf("3");
    drive::ChoosePopup("Remove");
    Do("push pmark_dial modify");
    EXPECT_EQ(Find("MARK").text.find("like"), std::string::npos);
}

// The first half sets a unit through the dialog. The second half writes elements straight into the
// mark, in order to give a weight a unit of length, and shows that the weight takes no notice of
// it.
TEST_F(DrawingObjects, OnlyLengthsInAMarkHaveUnits) {
    DoubleClick("MARK");
    for (const char* line : {"select pmark_dial gr_mark_elements 9", "push pmark_dial gr_add_element", "push pmark_dial modify"}) Do(line);
    for (const char* line : {"select pmark_dial gr_mark_selected_elements 4", "set pmark_dial length_units Centimetres",
                             "set pmark_dial length_precision 2", "set pmark_dial length_format Written", "push pmark_dial modify"})
        Do(line);
    // The beam is 6000 mm long, which is 600 centimetres, and the chosen precision writes one
    // decimal.
    EXPECT_TRUE(Find("MARK").text.ends_with("600.0")) << Find("MARK").text;
    const auto mark = plana().GetMark(Find("MARK").id);
    auto elements = gr_mark_content_to_elements(mark->GetContent());
    ASSERT_TRUE(elements && !elements->empty());
    // The last element is the length that was just added. With format and precision back at 0 it
    // is written without decimals, as "600".
    elements->back().format = elements->back().precision = 0;
    constexpr int centimetres = 2;
    // The weight begins as a copy of the length and gets only another name, so the two differ in
    // nothing else that could explain a different result.
    drMarkElement_s length = elements->back(), weight = length;
    length.unit = weight.unit = centimetres;
    weight.name = "WEIGHT";
    // Replaces the whole content by the one element, so that the text of the mark is just that
    // value.
    const auto text = [&](const drMarkElement_s& element) {
        mark->SetContent(gr_elements_to_mark_content({element}));
        mark->Modify();
        return Find("MARK").text;
    };
    EXPECT_EQ(text(length), "600");
    // An IPE300 weighs about 42 kg per metre, so 6 m come to about 253. Were the unit applied as
    // it is to a length, a tenth of that would be left, and the comparison with 250 would fail.
    // The text with unit 0 has to be the same as well.
    const std::string told = text(weight);
    weight.unit = 0;
    EXPECT_GT(std::strtod(told.c_str(), nullptr), 250) << told;
    EXPECT_EQ(told, text(weight)) << "as settings of earlier releases have it";
}

TEST_F(DrawingObjects, AMarkStaysWhereItsPlacingSaysSo) {
    const int mark = Find("MARK").id;
    // Fetches the mark anew at each call, so it tells what is stored and not what an older object
    // still holds.
    const auto isFixed = [mark] { return plana().GetMark(mark)->IsFixed(); };
    ASSERT_FALSE(isFixed());
    DoubleClick("MARK");
    Do("push pmark_dial place");
    // The mark isn't fixed at first, so Fixed comes before Free; in this order each of the two
    // rounds is a real change.
    for (const char* place : {"Fixed", "Free"}) {
        ASSERT_TRUE(drive::Choose("pmpl_dial", "text_placing_mode", place)) << drive::Dump("");
        // Here modify is pushed in the placing dialog itself. It reaches the mark directly,
        // without a push of modify in the mark dialog.
        Do("push pmpl_dial modify");
        // The second letter tells the two words apart: "Fixed" has an i there and "Free" an r. So
        // the mark is expected to be fixed only in the first round.
        EXPECT_EQ(isFixed(), place[1] == 'i') << place;
    }
}

// The mark is emptied first, so that its width afterwards comes from the template alone. Pushing
// ok before a row is chosen has to leave the list of templates open.
TEST_F(DrawingObjects, AMarkShowsATemplate) {
    const int mark = Find("MARK").id;
    DoubleClick("MARK");
    for (const char* line :
         {"select pmark_dial gr_mark_selected_elements 1 2 3", "push pmark_dial gr_remove_element", "select pmark_dial gr_mark_elements 21",
          "push pmark_dial gr_add_element", "push gr_mark_template gr_mark_prompt_ok"})
        Do(line);
    // Dump gives an empty string for a dialog that isn't open, so a text that isn't empty shows
    // that ok was refused.
    EXPECT_NE(drive::Dump("gr_mark_template"), "") << "none is chosen yet";
    for (const char* line : {"select gr_mark_template tableFiles 1", "push gr_mark_template gr_mark_prompt_ok", "push pmark_dial modify"})
        Do(line);
    EXPECT_GE(WidthOfMark(mark), 30) << "that of the template";
}

// A text and a dimension are selected together while the dialog of dimensions is open. Its modify
// may change the dimension only, and one Undo has to restore the whole list of objects.
TEST_F(DrawingObjects, ADialogChangesOnlyItsOwnKind) {
    // With id 0 this is an object that isn't in the drawing yet. Its fields are filled first;
    // Insert puts it into the drawing, and only then is its id used.
    const auto text = plana().GetText(0, 10);
    text->Fields().text = "checked by hand";
    text->Fields().position = {200, 40, 0};
    ASSERT_TRUE(text->Insert());
    plana().Update();
    const int line = Find("DIMENSION").id;
    const auto precision = [&] { return plana().GetDimension(line)->Dimension().precision; };
    const int before = precision();
    // Taken after the text has been inserted, so that the comparison after Undo covers the text
    // too.
    const std::string textBefore = applGetDrawingObjects();

    DoubleClick("DIMENSION");
    EXPECT_NE(drive::Dump("dim_dial").find("angle_dim_type \"Angles as\" = \"Angle\" (greyed)"), std::string::npos);
    // The selection takes the id of the set of dimensions and not that of the single dimension
    // that Find returned.
    const int both[] = {plana().GetDimensionSetOf(line), text->GetId()};
    ASSERT_TRUE(grseSelectObjects(both));
    ASSERT_TRUE(drive::Choose("dim_dial", "dim_precision", "Three, or 1/16\"")) << drive::Dump("dim_dial");
    Do("push dim_dial modify");
    // The value 4 is how the record holds the choice "Three, or 1/16"".
    EXPECT_EQ(precision(), 4);
    EXPECT_EQ(plana().GetText(text->GetId())->GetText(), "checked by hand");
    Do("action Undo");
    EXPECT_EQ(precision(), before);
    EXPECT_EQ(applGetDrawingObjects(), textBefore);

    // A prefix that is itself a number would run into the measured number. The modify has to leave
    // the prefix of the dimension empty, so the button is pressed without expecting success.
    Do("set dim_dial aPrefix 12");
    drive::PressButton("dim_dial", "modify");
    EXPECT_TRUE(plana().GetDimension(line)->Dimension().prefix.text.empty()) << "a number before the number is refused";
}

TEST_F(DrawingObjects, EnterChangesWhatWasOpened) {  // not the next new one
    // Makes a text and ends the command, so that the dialog opened next belongs to an existing
    // text and Enter has to act on it.
    for (const char* line : {"action CreateText", "keyin 100,100", "action Interrupt"}) Do(line);
    DoubleClick("TEXT");
    Do("set text_dial text_io \"checked by hand\"");
    // Key 13 is Enter. It is pressed and then released, as a keyboard would do it.
    drive::Key(13, true);
    drive::Key(13, false);
    EXPECT_EQ(Find("TEXT").text, "checked by hand");

    for (const char* line : {"push text_dial cancel", "action DrawingProperties", "set wdraw_dial Text_288 \"for approval\""}) Do(line);
    drive::Key(13, true);
    drive::Key(13, false);
    // The dialog is closed and opened again, so the title that is read next comes from the drawing
    // and not from what was typed into the field.
    for (const char* line : {"push wdraw_dial cancel", "action DrawingProperties"}) Do(line);
    EXPECT_EQ(drive::Text("wdraw_dial", "Text_288"), "for approval");
    Do("action Undo");
    // Undo of the title may leave nothing uncommitted in the journal of the store, or that rest
    // would become part of the next step.
    EXPECT_FALSE(model::store::Db().Journal().HasOpenChanges()) << "the list of drawings would follow with the user's next change";
}

TEST_F(DrawingObjects, AnotherHeightOfADimensionLineLeavesTheTextsOfItsDimensions) {
    const int view = plana().GetDimension(Find("DIMENSION").id)->Dimension().view;
    // The first three points give two dimensions, from 0 to 500 and from 500 to 3000. The fourth
    // point adds none, as the check for two members shows.
    const int set = plana().CreateDimension(view, {{0, -150, 0}, {500, -150, 0}, {3000, -150, 0}, {0, -900, 0}}, "x");
    const Ids_t line = plana().GetMembers(set);
    ASSERT_EQ(line.size(), 2u);
    // Joins the prefixes of all members with a bar after each one, so a prefix that moved to
    // another member would change the result just as a lost one would.
    const auto prefixes = [&] {
        std::string texts;
        for (const int id : line) texts += plana().GetDimension(id)->Dimension().prefix.text + "|";
        return texts;
    };
    const auto first = plana().GetDimension(line[0]);
    // A reference into the record of first, so changes through it are part of what Modify writes.
    // It is valid only as long as first exists.
    drTag_s& prefix = first->Dimension().prefix;
    prefix.kind = 1;
    prefix.text = "A - B ";
    ASSERT_TRUE(first->Modify());
    plana().Update();
    const std::string before = prefixes();
    // The whole set is selected, not its members, yet the precision has to reach the second member
    // while each one keeps its own prefix.
    ASSERT_TRUE(grseSelectObjects({{set}}));
    Do("action acmd_display_selected_drawing_object_dialog");
    ASSERT_TRUE(drive::Choose("dim_dial", "dim_precision", "Three, or 1/16\"")) << drive::Dump("dim_dial");
    Do("push dim_dial modify");
    EXPECT_EQ(plana().GetDimension(line[1])->Dimension().precision, 4);
    EXPECT_EQ(prefixes(), before);
}

// Each text says the number of its own colour, such as "153" for colour 153. As long as text and
// colour agree, neither has been overwritten from the other object. The first round changes values
// after pushing all_values, the second one without it.
TEST_F(DrawingObjects, SeveralTextsChangeOnlyWhereTheUserSaysSo) {
    std::vector<int> texts;
    for (const int colour : {153, 160}) {
        const auto text = plana().GetText(0, 10);
        text->Fields().text = std::to_string(colour);
        text->Fields().text_colour = colour;
        // The colour also serves as x, which puts the two texts at 153 and 160 and so beside each
        // other.
        text->Fields().position = {colour * 1.0, 40, 0};
        ASSERT_TRUE(text->Insert());
        texts.push_back(text->GetId());
    }
    plana().Update();
    ASSERT_TRUE(grseSelectObjects(texts));
    for (const char* line : {"action acmd_display_selected_drawing_object_dialog", "push text_dial all_values", "set text_dial height 7",
                             "set text_dial angle 90", "push text_dial modify"})
        Do(line);
    for (const int id : texts) {
        // Copies the fields, because the object that GetText returns lives only until the end of
        // this statement.
        const drText_s text = plana().GetText(id)->Fields();
        EXPECT_EQ(text.text, std::to_string(text.text_colour));
        EXPECT_EQ(text.height, 7);
        // The dialog takes the angle in degrees, the record holds it in radians: 90 becomes half
        // of pi.
        EXPECT_NEAR(text.angle, std::numbers::pi / 2, 1e-6);
    }
    for (const char* line : {"action acmd_display_selected_drawing_object_dialog", "set text_dial height 5", "push text_dial modify"})
        Do(line);
    for (const int id : texts) {
        const drText_s text = plana().GetText(id)->Fields();
        EXPECT_EQ(text.text, std::to_string(text.text_colour)) << "what differs stays, though the first text fills the dialog";
        EXPECT_EQ(text.height, 5);
    }
}

// The text is made with "first" and height 5, and the dialog of the tool is then set to "second"
// and height 7. From there on, every difference between dialog and text shows which of the values
// a modify has carried over.
TEST_F(DrawingObjects, TheDialogOfAToolChangesSelectedOnesOnlyWhereTheUserDoes) {
    for (const char* line : {"action TextProperties", "set text_dial text_io first", "set text_dial height 5", "push text_dial ok",
                             "action CreateText", "keyin 100,100", "action Interrupt", "action TextProperties",
                             "set text_dial text_io second", "set text_dial height 7", "push text_dial ok"})
        Do(line);
    const int id = Find("TEXT").id;
    // Gathers what the checks compare: text, height, colour and whether the placing is free.
    // Fetched anew at each call.
    const auto look = [id] {
        const auto text = plana().GetText(id);
        const drText_s& fields = text->Fields();
        return std::tuple(fields.text, fields.height, fields.text_colour, text->GetPlacingAttributes().free);
    };
    const auto [text, height, colour, isFree] = look();
    ASSERT_TRUE(grseSelectObjects({{id}}));
    for (const char* line : {"action TextProperties", "set text_dial text_colour Red", "push text_dial modify"}) Do(line);
    // Takes the number of the new colour from the text itself, so the checks don't have to know
    // which number Red has.
    const auto red = std::get<2>(look());
    EXPECT_NE(red, colour);
    EXPECT_EQ(look(), std::tuple(text, height, red, isFree));

    // Picks the placing that the text doesn't have, since choosing the present one would change
    // nothing.
    const std::string otherPlacing = isFree ? "Fixed" : "Free";
    // What is changed in the placing dialog counts as a change of the text dialog once ok has been
    // pushed there. Text and height still have to stay those of the text.
    for (const std::string& line : {std::string("push text_dial place"), "set txpl_dial text_placing_mode " + otherPlacing,
                                    std::string("push txpl_dial ok"), std::string("push text_dial modify")})
        Do(line);
    EXPECT_EQ(look(), std::tuple(text, height, red, !isFree));
    // After cancel the dialog begins again without changes by the user. A modify then means all of
    // its values, and the text finally becomes "second" with height 7.
    for (const char* line : {"push text_dial cancel", "action TextProperties", "push text_dial modify"}) Do(line);
    EXPECT_EQ(std::tuple(std::get<0>(look()), std::get<1>(look())), std::tuple("second", 7)) << "nothing was changed: all of it is meant";
}

// Undo refreshes the value that had been applied and leaves alone what the user has typed but not
// applied yet. The height goes from 7 back to 5, while Red stays in its field.
TEST_F(DrawingObjects, AnOpenDialogShowsWhatItsTextHasAfterUndo) {
    for (const char* line : {"action TextProperties", "set text_dial text_io note", "set text_dial height 5", "push text_dial ok",
                             "action CreateText", "keyin 100,100", "action Interrupt"})
        Do(line);
    DoubleClick("TEXT");
    for (const char* line : {"set text_dial height 7", "push text_dial modify", "set text_dial text_colour Red", "action Undo"}) Do(line);
    EXPECT_EQ(drive::Text("text_dial", "height") + ' ' + drive::Text("text_dial", "text_colour"), "5.00 Red");
    Do("push text_dial modify");
    // If the dialog had kept 7 after Undo, this modify would have written it to the text again.
    EXPECT_EQ(plana().GetText(Find("TEXT").id)->Fields().height, 5);
}

// A cut view is made beside the front view, and each of the two gets extents of its own. A change
// to both at once, and changes through a dialog left open, must not carry extents or scale where
// they weren't meant to go.
TEST_F(DrawingObjects, ViewsThatAreSelectedTogetherKeepTheirExtents) {
    const Ids_t views = plana().GetObjectIds(GR_O_DRAWING_VIEWS);
    ASSERT_EQ(views.size(), 1u);
    const Object_s front = Find("DRAWING_PART");
    // Builds a script line for a point that is given relative to the part, so the picks follow the
    // place where the drawing has put it.
    const auto pick = [&](double x, double y) { return tools::FormatText("pick \"%s\" %g %g 0", window, front.x + x, front.y + y); };
    for (const std::string& line : {std::string("action CutView"), pick(-30, 0), pick(30, 0), pick(-30, -5), pick(30, 5), pick(0, -90),
                                    std::string("action Interrupt")})
        Do(line);
    // Reads the view the way its dialog does and takes the width from the extents found there, in
    // the same values that a modify could overwrite.
    const auto widthOf = [](int id) {
        gr_view_at_t set;
        gr_view_attrib_from_view(set, *plana().GetViewObject(id, 0));
        return set.xmax - set.xmin;
    };
    const Ids_t both = plana().GetObjectIds(GR_O_DRAWING_VIEWS);
    ASSERT_EQ(both.size(), 2u);
    // Opens the dialog for exactly the given views and applies one field. The old selection has to
    // go first, because the new ids would otherwise be added to it. The ASSERT leaves only this
    // lambda, which therefore can't return a value.
    const auto give = [](const std::vector<int>& ids, const char* field) {
        grseClearSelection();
        ASSERT_TRUE(grseSelectObjects(ids));
        Do("action acmd_display_selected_drawing_object_dialog");
        Do("tree view_dial gratCastUnitDrawingAttributesMenuTree select \"View properties/Attributes\"");
        Do(std::string("set view_dial ") + field);
        Do("push view_dial modify");
    };
    for (const int id : both) give({id}, "gr_view_size_mode 0");
    const double before[] = {widthOf(both[0]), widthOf(both[1])};
    // If both views were about as wide, one could take over the width of the other without the
    // check below noticing it.
    ASSERT_GT(std::abs(before[0] - before[1]), 100);
    give({both.begin(), both.end()}, "gr_view_depth_pos 333");
    for (const size_t i : {0u, 1u}) EXPECT_NEAR(widthOf(both[i]), before[i], 1);

    // Doesn't open the dialog: it uses the one that is already open and changes only the selection
    // under it. An empty field means modify without any change by the user.
    const auto giveOpen = [](int id, const std::string& field) {  // while the dialog of another one is open
        ASSERT_TRUE(grseClearSelection() && grseSelectObjectById(id));
        if (!field.empty()) Do("set view_dial " + field);
        Do("push view_dial modify");
    };
    const auto scaleOf = [](int id) { return plana().GetViewObject(id, 0)->GetRecord().scale; };
    const double scale = scaleOf(both[0]);
    giveOpen(both[1], "gr_view_scale 20");
    // Only the depth was changed since the last modify, so the scale of 20 given to the other view
    // must not come along.
    giveOpen(both[0], "gr_view_depth_pos 444");
    EXPECT_EQ(std::pair(scaleOf(both[0]), scaleOf(both[1])), std::pair(scale, 20.0));
    giveOpen(both[1], "gr_view_scale 25");
    // Nothing was changed since 25 was given to the other view, so this modify repeats that for
    // the newly selected one.
    giveOpen(both[0], "");
    EXPECT_EQ(scaleOf(both[0]), 25) << "the same for the next one";
    Do("push view_dial cancel");
}

TEST_F(DrawingObjects, DrawingsGetOnlyWhatWasChangedSinceAnotherOneGotSomething) {
    // Ends in the middle of a quoted path. Each use adds the name of the page and the closing
    // quote.
    const std::string panel = "tree wdraw_dial gratCastUnitDrawingAttributesMenuTree select \"Single drawing properties/";
    // The second drawing gets a title and another protection, then the first one gets only "LATE".
    // The get at the end reads the first drawing back into the dialog. The list needs a single
    // element type, and some lines are joined from parts, so the others are wrapped in std::string
    // too.
    for (const std::string& line : {std::string("action SaveDrawing"),
                                    std::string("action CloseDrawing"),
                                    std::string("action CreateColumn"),
                                    std::string("keyin 0,3000"),
                                    std::string("action Interrupt"),
                                    std::string("action NumberModified"),
                                    std::string("action SelectAll"),
                                    std::string("action CreateSinglePartDrawings"),
                                    std::string("action DrawingList"),
                                    std::string("select Drawing_selection dia_draw_select_list 2"),
                                    std::string("action SinglePartDrawingProperties"),
                                    std::string("push wdraw_dial get"),
                                    std::string("set wdraw_dial Text_288 SECOND"),
                                    panel + "Protection\"",
                                    std::string("set wdraw_dial dpro.corn_prot_text off"),
                                    std::string("push wdraw_dial modify"),
                                    std::string("select Drawing_selection dia_draw_select_list 1"),
                                    panel + "Titles\"",
                                    std::string("set wdraw_dial Text LATE"),
                                    std::string("push wdraw_dial modify"),
                                    std::string("push wdraw_dial get")})
        Do(line);
    // The bar separates the two titles: nothing before it means that "SECOND" didn't come along
    // from the other drawing, and "LATE" after it has arrived.
    EXPECT_EQ(drive::Text("wdraw_dial", "Text_288") + '|' + drive::Text("wdraw_dial", "Text"), "|LATE");
    // Turns to the page of protection first, as the dump is searched for a field of that page.
    Do(panel + "Protection\"");
    EXPECT_NE(drive::Dump("wdraw_dial").find("dpro.corn_prot_text = on"), std::string::npos);
    Do("push wdraw_dial cancel");
}

TEST_F(DrawingObjects, ATextThatIsSelectedWhileTheDialogOfAnotherIsOpenKeepsWhatItSays) {
    std::vector<int> texts;
    for (const char* said : {"first", "second"}) {
        const auto text = plana().GetText(0, 10);
        text->Fields().text = said;
        text->Fields().position = {texts.empty() ? 20.0 : 60.0, 40, 0};
        ASSERT_TRUE(text->Insert());
        texts.push_back(text->GetId());
    }
    plana().Update();
    // Selects exactly the given texts under the dialog and applies one change, without opening the
    // dialog again. The word "open" is a special case that opens it instead.
    const auto modify = [&](const Ids_t& ids, const std::string& change) {
        ASSERT_TRUE(grseClearSelection() && grseSelectObjects({ids.begin(), ids.end()}));
        if (change == "open") return Do("action acmd_display_selected_drawing_object_dialog");
        Do("set text_dial " + change);
        Do("push text_dial modify");
    };
    modify({texts[0]}, "open");
    modify({texts[0]}, "height 5");
    // The height of 5 was given to the first text before, so it must not reach this one, though
    // the dialog stayed open in between.
    modify({texts[1]}, "angle 90");
    // Reduces a text to what it says, whether its height is 5 and whether it is turned. An angle
    // of 90 degrees is about 1.57 in radians, so comparing with 1 tells it from 0.
    const auto look = [&](int id) {
        const drText_s text = plana().GetText(id)->Fields();
        return std::tuple(text.text, text.height == 5, text.angle > 1);
    };
    EXPECT_EQ(look(texts[0]), std::tuple("first", true, false));
    EXPECT_EQ(look(texts[1]), std::tuple("second", false, true));
    modify({texts[0]}, "text_colour Red");
    EXPECT_EQ(look(texts[0]), std::tuple("first", true, false)) << "only the other one was turned";
    // The dialog has to show the first text again and not the 90 degrees that were typed for the
    // second one.
    EXPECT_EQ(drive::Text("text_dial", "angle"), "0.00");
    modify(texts, "height 5");
    EXPECT_EQ(look(texts[0]), std::tuple("first", true, false));
    EXPECT_EQ(look(texts[1]), std::tuple("second", true, true)) << "added to the selection";
}

// The framed text is opened first and the one without a frame after it, so a "Circle" left over in
// the dialog would show up in the second round.
TEST_F(DrawingObjects, ADialogShowsWhatWasHitAndNothingOfTheLastOne) {
    constexpr int circle = 4;
    for (const int frame : {circle, 0}) {
        const auto text = plana().GetText(0, 10);
        text->Fields().text = "framed";
        text->Fields().frame_type = frame;
        // Puts the circled text at x 180 and the other one at 100. The double clicks go one unit
        // to the right and above, at 181 and 101.
        text->Fields().position = {100.0 + 20 * frame, 40, 0};
        ASSERT_TRUE(text->Insert());
    }
    plana().Update();
    for (const auto& [x, frame] : {std::pair{181, "\"Circle\""}, {101, "\"None\""}}) {
        EXPECT_TRUE(drive::DoubleClick(window, x, 41));
        EXPECT_NE(drive::Dump("text_dial").find(std::string("frame_type \"Frame\" = ") + frame), std::string::npos)
            << drive::Dump("text_dial");
    }

    for (const char* line : {"action DetailSymbol", "pick \"View_10 window_1\" 100 224 0", "pick \"View_10 window_1\" 108 224 0",
                             "pick \"View_10 window_1\" 108 240 0", "action Interrupt"})
        Do(line);
    EXPECT_EQ(Find("DETAIL_MARK").text, "DET  A");
    // The first two picks are 8 apart, from 100 to 108. This double click goes 8 above the first
    // pick, to 232, and so hits the circle around it.
    EXPECT_TRUE(drive::DoubleClick(window, 100, 232));
    EXPECT_NE(drive::Dump("detail_dial").find("= \"A\""), std::string::npos) << drive::Dump("detail_dial");
}

TEST_F(DrawingObjects, AClickSelectsTheMarkUnderItAndNotTheDimensionBesideIt) {
    const Object_s mark = Find("MARK"), dimension = Find("DIMENSION");
    // The click is only a real test of the choice between the two when they stand close together.
    ASSERT_LT(mark.y - dimension.y, 5) << "they are near each other";
    // Beside the exact place of the mark, so that the choice depends on what lies under the
    // pointer.
    EXPECT_TRUE(drive::Click(window, mark.x + 2, mark.y - 1.1));
    const drSelection_t selected = grseSelectionInfo_c().Items();
    // There has to be exactly one item, and front may only be called when there is one.
    ASSERT_EQ(selected.size(), 1u);
    EXPECT_EQ(selected.front().id, mark.id);
}

// Runs on the drawing exactly as the fixture has made and opened it.
TEST_F(DrawingObjects, ANewDrawingPassesTheCheckForDevelopers) { EXPECT_TRUE(grcmdTestCheckDrawingDatabase()); }

TEST_F(DrawingObjects, ADetailIsCalledAsItsMark) {
    // The picks make the detail mark and its view, and key 27, Escape, ends the command so that
    // the double click reaches the mark.
    for (const char* line : {"action DetailView", "pick \"View_10 window_1\" 240 230 0", "pick \"View_10 window_1\" 255 230 0",
                             "pick \"View_10 window_1\" 265 245 0", "pick \"View_10 window_1\" 300 150 0", "key 27"})
        Do(line);
    DoubleClick("DETAIL_MARK");  // where the first click brings a handle of the detail's view
    for (const char* line : {"set detail_dial aIndexText Q", "push detail_dial modify"}) Do(line);
    EXPECT_EQ(Find("DETAIL_MARK").text, "DET  Q");
    // The index is changed in the mark only, and the title of the detail's view has to follow it.
    EXPECT_NE(applGetDrawingObjects().find("DETAIL  Q"), std::string::npos) << applGetDrawingObjects();
}

// One click goes just inside the upper edge of the beam and one just outside it. Both marks have
// to take the level of the edge and not that of the pointer.
TEST_F(DrawingObjects, LevelMarksTellTheLevelOfTheEdgeAtThePointer) {
    const Object_s part = Find("DRAWING_PART");
    Do("action CreateLevelMark");
    constexpr double edge = 30, near = 0.4;  // 150 mm at 1:5
    // The beam is 300 high, so its edge is 150 mm or 30 on the sheet above the middle. The clicks
    // go to x - 40 with 29.6 and to x + 40 with 30.4. Levels taken from the pointer would differ
    // by 0.8 on the sheet, which is 4 mm.
    for (const double beside : {-near, near}) EXPECT_TRUE(drive::Click(window, part.x + 100 * beside, part.y + edge + beside));
    Do("key 27");
    std::vector<double> levels;
    for (const int id : plana().GetObjectIds(GR_O_TEXT)) levels.push_back(plana().GetText(id)->Fields().level);
    ASSERT_EQ(levels.size(), 2u);
    EXPECT_NEAR(levels[0], levels[1], 0.01);
}

TEST_F(DrawingObjects, LevelMarksWriteTheirNumberAsTheUserWants) {
    const Object_s part = Find("DRAWING_PART");
    Do("action CreateLevelMark");
    // The first click tells the place to measure, the second one, 20 higher, where the text goes.
    for (const double up : {0.0, 20.0}) EXPECT_TRUE(drive::Click(window, part.x, part.y + up));
    Do("key 27");
    const int id = Find("TEXT").id;
    EXPECT_EQ(plana().GetText(id)->GetLeaderLineContainer().Count(), 1) << "to the place whose level it tells";
    // Sets the level directly, so that the expected numbers don't depend on where the beam lies.
    // Update then brings the new number into the list that Find reads.
    const auto level = [&](double height) {
        const auto text = plana().GetText(id);
        text->Fields().level = height;
        text->Modify();
        plana().Update();
    };
    level(3600);
    EXPECT_EQ(Find("TEXT").text, "+3.600") << "as marks of parts write it";
    const double begin = plana().GetText(id)->Fields().position.x;
    DoubleClick("TEXT");
    // The steps build on each other, since each one changes a single field and keeps the earlier
    // ones. "Left out" drops the last zero of 3.60. In feet, 3600 mm are 141.73 inches, that is 11
    // feet and 9.73 inches, written as 9 3/4. When the number is hidden, prefix and postfix stay
    // with both of their blanks.
    const std::pair<const char*, const char*> steps[] = {{"LevelMarkPrecision Two", "+3.60"},
                                                         {"text_positive_prefix No", "3.60"},
                                                         {"LevelMarkFormat \"Left out\"", "3.6"},
                                                         {"text_io \"TOS \"", "TOS 3.6"},
                                                         {"aLevelMarkPostfix \" m\"", "TOS 3.6 m"},
                                                         {"LevelMarkUnits Millimetres", "TOS 3600 m"},
                                                         {"UseDigitGrouping Yes", "TOS 3 600 m"},
                                                         {"LevelMarkUnits \"Feet and inches\"", "TOS 11'-9 3/4\" m"},
                                                         {"LevelMarkTextHidden \"Not shown\"", "TOS  m"}};
    for (const auto& [field, shown] : steps) {
        Do(std::string("set level_dial ") + field);
        Do("push level_dial modify");
        EXPECT_EQ(Find("TEXT").text, shown) << field;
    }
    EXPECT_EQ(plana().GetText(id)->Fields().position.x, begin) << "it goes on beginning where it did";
    for (const char* line : {"set level_dial Alignment Right", "set level_dial LevelMarkTextHidden Shown", "push level_dial modify"})
        Do(line);
    // The hidden number is shown again and makes the text longer. Aligned to the right, it grows
    // to the left, so its beginning moves to a smaller x.
    EXPECT_LT(plana().GetText(id)->Fields().position.x, begin) << "its end stays";

    // Files from before there was a choice say 0.
    const auto hasPlus = [](const char* file) {
        drText_s text;
        // A file that can't be read gives -1, which fits neither of the two values expected below.
        return gr_stored_attributes_to_record(GR_O_TEXT, GR_T_LEVEL_MARK, file, text) ? int(text.has_plus) : -1;
    };
    for (const char* line :
         {"set level_dial text_positive_prefix No", "set level_dial gr_text_saveas_file plain", "push level_dial save_as"})
        Do(line);
    // Written by hand with 0, which has to be read as a plus, whereas the No saved from the dialog
    // has to be read as none. The two therefore must not look the same in a file.
    ASSERT_TRUE(tools::SaveFile(db_get_project_directory_name() + "/attributes/old.lev", "text_positive_prefix 0\nheight 3\n"));
    EXPECT_EQ(hasPlus("plain"), 0);
    EXPECT_EQ(hasPlus("old"), 1);
}

// A circle in one drawing gets a link to the second one, and a double click on it has to open that
// one. The drawing is saved before this, since the link leads away from it.
TEST_F(DrawingObjects, AShapeLinksToADrawing) {
    Do("action CloseDrawing");
    for (const char* line : {"action CreateBeam", "keyin 0,1000,0", "keyin 5000,1000,0", "key 27", "action NumberModified",
                             "action SelectAll", "action CreateSinglePartDrawings", "action UnselectAll"})
        Do(line);
    Open();
    const std::vector<int> drawings = plana().GetAllDrawingIds();
    ASSERT_EQ(drawings.size(), 2u);
    // The comparison is used as an index: if the first drawing is the open one it gives 1 and so
    // the second drawing, otherwise 0 and the first.
    const int opened = plana().GetActiveDrawingId(), other = drawings[drawings[0] == opened];
    ASSERT_TRUE(plana().CreateCircle(10, {300, 40, 0}, {310, 40, 0}));
    plana().Update();
    // The centre is at 300 and the second point at 310, so this click hits the line of the circle
    // and not the empty middle.
    ASSERT_TRUE(drive::Click(window, 310, 40));
    Do("action acmd_display_selected_drawing_object_dialog");
    Do("push go_circle_dial link");
    // The link names the drawing by its mark and not by its id.
    Do("set go_circle_fo_dial identifier " + plana().GetDrawingMark(plana().GetDatabaseNameOfDrawing(other)));
    for (const char* line : {"push go_circle_fo_dial ok", "push go_circle_dial modify", "action SaveDrawing"}) Do(line);
    EXPECT_TRUE(drive::DoubleClick(window, 310, 40));
    EXPECT_EQ(plana().GetActiveDrawingId(), other);
}

TEST_F(DrawingObjects, AnotherLineTypeLeavesAShapeAsRoundAsItIs) {
    const int id = plana().CreatePolygon(10, {{300, 40, 0}, {320, 40, 0}, {320, 60, 0}, {300, 60, 0}});
    drGraphic_s shape;
    ASSERT_TRUE(plana().ReadRecord(id, shape));
    // Gives a bulge to the edge from 320, 40 to 320, 60 alone. The double click at 310, 40 goes to
    // the middle of the straight edge before it.
    shape.points[1].bulge = 0.3;  // only this edge
    ASSERT_TRUE(plana().WriteRecord(shape));
    plana().Update();
    EXPECT_TRUE(drive::DoubleClick(window, 310, 40));
    ASSERT_TRUE(drive::Choose("go_polygon_dial", "linetype", "Dashed")) << drive::Dump("go_polygon_dial");
    Do("push go_polygon_dial modify");
    // Kept before the record is read again into the same variable.
    const auto before = shape.points;
    ASSERT_TRUE(plana().ReadRecord(id, shape));
    EXPECT_EQ(shape.linetype, 2);
    EXPECT_EQ(shape.points, before);
    // The switch bulge_en has to be on for the bulge to count as meant. Then it reaches the edges
    // that were straight too, such as the one at index 2.
    for (const char* line : {"set go_polygon_dial bulge_en 1", "set go_polygon_dial bulge 0.2", "push go_polygon_dial modify"}) Do(line);
    ASSERT_TRUE(plana().ReadRecord(id, shape));
    EXPECT_EQ(shape.points[2].bulge, 0.2) << "when the user says so";
}

TEST_F(DrawingObjects, AFileInADrawingStaysItWhenItIsMovedOrRecoloured) {
    for (const char* line : {"action InsertTextFile", "set fo_asc_dial identifier notes.txt", "push fo_asc_dial apply",
                             "pick \"View_10 window_1\" 250 50 0", "pick \"View_10 window_1\" 290 60 0", "action Interrupt"})
        Do(line);
    const int id = Find("GRAPHIC_OBJECT").id;
    // Reads the file object inside the graphic object. EXPECT is used since a lambda that returns
    // a value can't leave through ASSERT.
    const auto inside = [&] {
        drForeignObject_s file;
        EXPECT_TRUE(plana().GetForeignObject(id, file));
        return file;
    };
    EXPECT_TRUE(drive::DoubleClick(window, 250, 55));
    for (const char* line : {"push fo_asc_dial all_values", "set fo_asc_dial color Blue", "push fo_asc_dial modify"}) Do(line);
    EXPECT_EQ(inside().identifier, "notes.txt");
    // The get at the end fills the dialog from the object again, so the dump shows the file name
    // that is stored there.
    for (const char* line : {"set fo_asc_dial text_height 5", "push fo_asc_dial modify", "push fo_asc_dial get"}) Do(line);
    EXPECT_EQ(inside().text_height, 5);
    EXPECT_NE(drive::Dump("fo_asc_dial").find("\"notes.txt\""), std::string::npos) << drive::Dump("fo_asc_dial");
    Do("action SelectAll");
    ASSERT_TRUE(grseIsItemSelected({id, 0, GR_O_GRAPHIC_OBJECT}));
    // The graphic object is selected as a whole. The file inside it must not turn up as an item of
    // its own.
    for (const drSelected_s& item : grseSelectionInfo_c().Items()) EXPECT_NE(item.type, GR_O_FOREIGN_OBJECT) << "its contents";
}

// Picks without a chosen file must make nothing. With a file, two picks make the frame, which is
// then moved as a whole and afterwards pulled at one corner.
TEST_F(DrawingObjects, AFileIsChosenFirstThenMovedAndPulledLarger) {
    const auto count = [] { return plana().GetObjectIds(GR_O_GRAPHIC_OBJECT).size(); };
    const size_t before = count();
    Do("action InsertTextFile");
    drive::Click(window, 250, 50);
    drive::Click(window, 290, 60);
    EXPECT_EQ(count(), before) << "nothing is chosen yet";
    const std::string file = sysSystemDirectories_c::GetModelDirectory() + "/notes.txt";
    std::ofstream(file) << "Weld all round\n";
    // The answer has to be ready before browse is pushed, because that push opens the question for
    // the file.
    drive::AnswerFile("Browse", file);
    Do("push fo_asc_dial browse");
    drive::Click(window, 250, 50);
    drive::Click(window, 290, 60);
    ASSERT_EQ(count(), before + 1);
    const int id = Find("GRAPHIC_OBJECT").id;
    const auto frame = [id] {
        drGraphic_s record;
        plana().ReadRecord(id, record);
        return record.points;
    };
    // The click on the upper edge selects the frame, and the drag from 60 to 80 moves it up by 20.
    // Its lower corner goes from 50 to 70.
    drive::Click(window, 270, 60);
    drive::Drag(window, 265, 60, 265, 80);
    ASSERT_EQ(frame().size(), 2u);
    EXPECT_NEAR(frame()[0].point.y, 70, 0.3);
    drive::Click(window, 290, 80);
    // Starts at the upper right corner, at 290, 80 after the move. Only this corner may follow;
    // the other one stays at 70.
    drive::Drag(window, 290, 80, 310, 90);
    EXPECT_NEAR(frame()[0].point.y, 70, 0.3);
    EXPECT_NEAR(frame()[1].point.x, 310, 0.5);
}

// A small script named xdg-open stands in for the program that opens documents and writes down
// what it was asked to open. Of the six links, the two to notes.txt and the web address are
// expected to get there, while notes.sh and the missing new.txt are not.
TEST_F(DrawingObjects, ALinkOpensDocumentsAndRunsNothing) {
    const std::string folder = sysSystemDirectories_c::GetModelDirectory(), told = folder + "/opened";
    const std::string programs = tool_get_dir_from_filename(folder) + "/bin";  // none in the model's folder is started
    std::filesystem::create_directory(programs);
    // Both files get the same content, so notes.sh would leave a line in the list too if it were
    // started.
    for (const std::string& program : {programs + "/xdg-open", folder + "/notes.sh"}) {
        tools::SaveFile(program, "#!/bin/sh\necho \"$1\" >> '" + told + "'\n");
        std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    }
    tools::SaveFile(folder + "/notes.txt", "Paint it.");
    const std::string path = os::GetEnv("PATH"), display = os::GetEnv("DISPLAY");
    // The folder goes in front of the old path, so that its xdg-open is found before an installed
    // one.
    setenv("PATH", (programs + ":" + path).c_str(), 1);
    setenv("DISPLAY", ":0", 1);

    ASSERT_TRUE(plana().CreateCircle(10, {300, 40, 0}, {310, 40, 0}));
    plana().Update();
    constexpr int hyperlink = 1, textFile = 2;
    for (const auto& [kind, link] : {std::pair(hyperlink, "notes.sh"),
                                     {hyperlink, "new.txt"},
                                     {hyperlink, "notes.txt"},
                                     {hyperlink, "https://example.com/a"},
                                     {textFile, "notes.sh"},
                                     {textFile, "notes.txt"}}) {
        drForeignObject_s inside;
        inside.file_type = kind;
        inside.identifier = link;
        // The same circle gets a new link in each round, so one double click at the same place
        // tries each of them.
        plana().SetForeignObject(Find("GRAPHIC_OBJECT").id, inside);
        drive::DoubleClick(window, 310, 40);
    }
    std::string opened;
    const auto lines = [&] { return std::ranges::count(opened, '\n'); };
    // Waits for at most 3000 times 10 ms, which is half a minute, and stops as soon as three lines
    // are there. Until the first one is written the file may not exist, which counts as empty.
    for (int i = 0; i < 3000 && lines() < 3; ++i) {  // programs of their own write it
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        opened = tools::LoadFile(told).value_or("");
    }
    EXPECT_EQ(lines(), 3) << opened << "notes.sh is a program";
    EXPECT_NE(opened.find(folder + "/notes.txt\n"), std::string::npos) << opened;
    EXPECT_NE(opened.find("https://example.com/a\n"), std::string::npos) << opened;
    EXPECT_FALSE(std::filesystem::exists(folder + "/new.txt"));
    // The environment belongs to the whole process, so both variables are put back for the tests
    // that follow. An empty DISPLAY is removed and not set to an empty text.
    setenv("PATH", path.c_str(), 1);
    display.empty() ? unsetenv("DISPLAY") : setenv("DISPLAY", display.c_str(), 1);
}

TEST_F(DrawingObjects, PartsGetLinesAndHatches) {
    const int id = Find("DRAWING_PART").id;
    // Returns a copy of the fields as they are at the time of the call, so the checks after modify
    // and after Undo each read the present state.
    const auto part = [&] { return plana().GetPart(id)->Fields(); };
    ASSERT_TRUE(grseSelectObjects(std::array{id}));
    Do("action acmd_display_selected_drawing_object_dialog");
    EXPECT_TRUE(drive::Choose("part_dial", "SectionHatchType", "hardware_SOLID")) << drive::Dump("part_dial");
    EXPECT_TRUE(drive::Choose("part_dial", "PartHatchType", "steel"));
    EXPECT_TRUE(drive::Choose("part_dial", "visible_colour", "Blue"));
    EXPECT_TRUE(drive::Choose("part_dial", "draw_cl", "No"));
    EXPECT_TRUE(drive::Choose("part_dial", "draw_north_mark", "No"));
    Do("push part_dial modify");
    EXPECT_EQ(part().section_hatch.value.hatch_name, "hardware_SOLID");
    EXPECT_EQ(part().hatch.value.hatch_name, "steel");
    EXPECT_EQ(part().visible_colour.value, 156);
    EXPECT_FALSE(part().visible_colour.follow) << "it keeps the colour when the view gets another one";
    // The mask 0x11 covers two switches, bit 0 and bit 4, and both have to be off. After Undo the
    // test looks at bit 0 alone.
    EXPECT_EQ(part().switches & 0x11u, 0u) << "neither a centre line nor a north mark";
    Do("action Undo");
    EXPECT_EQ(part().switches & 1u, 1u);
}

TEST_F(DrawingObjects, BoltMarksTellWhatIsDrilled) {
    const int beam = plana().GetModelObject(Find("DRAWING_PART").id);
    db_bolt_s bolts;
    bolts.size = 20;
    // Differs from the size of 20, so the 22 expected in the mark can only come from the hole and
    // not from the bolt.
    bolts.hole = 22;
    bolts.standard = "7990";
    bolts.distX = "80";
    bolts.distY = "86";
    bolts.shape = bolts.structure = 1;
    bolts.cutLength = 60;
    const int group = models().CreateBolts(bolts, {beam}, {1100, 0, 150}, {1300, 0, 150});
    // The bolts have to be in the model before the mark of the beam is pointed at them below.
    models().CommitChanges();
    const auto mark = plana().GetMark(Find("MARK").id);
    mark->Fields().model = group;
    grMarkElements_t elements;
    // Both names have to lead to the same text. The elements are built anew for each of them.
    for (const char* hole : {"HOLE.DIAMETER", "SCREW_HOLE_DIAMETER"}) {  // the second one in the settings of new marks
        elements.clear();
        for (const auto& [kind, name] : {std::pair{15, ""}, {9, hole}, {46, ""}, {47, ""}}) {
            elements.emplace_back().kind = kind;
            elements.back().name = name;
        }
        mark->SetContent(gr_elements_to_mark_content(elements));
        ASSERT_TRUE(mark->Modify());
        EXPECT_EQ(Find("MARK").text, "4   22 Ø22") << "a blank between values, which a back space takes away";
    }
}

TEST_F(DrawingObjects, ANoteSaysWhatItsPartIs) {
    const Object_s part = Find("DRAWING_PART");
    Do("action CreateNote");
    EXPECT_TRUE(drive::Click(window, part.x, part.y));
    Do("key 27");
    EXPECT_EQ(Find("TEXT").text, "P\\1") << applGetDrawingObjects();
    DoubleClick("TEXT");
    // The note takes elements like a mark does, and element 3 is the profile here too.
    for (const char* line : {"select note_dial gr_mark_elements 3", "push note_dial gr_add_element", "push note_dial modify"}) Do(line);
    EXPECT_EQ(Find("TEXT").text, "P\\1   IPE300");
    Do("action Undo");
    EXPECT_EQ(Find("TEXT").text, "P\\1");
}

TEST_F(DrawingObjects, ADimensionTellsWhatItMeasures) {
    const int line = Find("DIMENSION").id;
    DoubleClick("DIMENSION");
    Do("push dim_dial butPostfixMark");
    for (const char* content :
         {"select dim_postfix_mark_dial gr_mark_elements 3", "push dim_postfix_mark_dial gr_add_element", "push dim_postfix_mark_dial ok"})
        Do(content);
    // The dialog shows this in place of a typed text as long as the postfix is made of mark
    // elements.
    EXPECT_NE(drive::Dump("dim_dial").find("<< Mark >>"), std::string::npos) << drive::Dump("dim_dial");
    Do("push dim_dial modify");
    EXPECT_EQ(plana().GetDimension(line)->Dimension().postfix.kind, 2);
    EXPECT_NE(Find("DIMENSION").text.find("IPE300"), std::string::npos) << applGetDrawingObjects();
    // A typed text takes the place of the elements, and the record then holds "mm" as it was
    // typed.
    Do("set dim_dial aPostfix mm");
    Do("push dim_dial modify");
    EXPECT_EQ(plana().GetDimension(line)->Dimension().postfix.text, "mm");
}

TEST_F(DrawingObjects, ADimensionLineGoesAsFarFromThePartAsItsPlacingSays) {
    const int line = Find("DIMENSION").id;
    const auto distance = [&] { return plana().GetDimension(line)->Dimension().distance; };
    const double before = distance();
    DoubleClick("DIMENSION");
    Do("push dim_dial modify");
    // The modify before this sends a dialog in which nothing was changed. The line must not be
    // placed anew by it.
    EXPECT_EQ(distance(), before) << "nothing has changed";
    for (const char* step : {"push dim_dial place", "set dimpl_dial dim_freepl_min 60", "push dimpl_dial ok", "push dim_dial modify"})
        Do(step);
    // The setting is a least distance, so the line may also end up farther away than 60.
    EXPECT_GE(distance(), 60) << drive::Dump("dimpl_dial");
    Do("action Undo");
    EXPECT_EQ(distance(), before);
}

// The settings are saved under names first, "bare" for the dimensions and "quiet" for the view,
// because the table of views refers to a view's settings by their name. The beam that is created
// afterwards gets its drawing by these tables.
TEST_F(DrawingObjects, ANewDrawingFollowsTheTablesOfViewsAndRules) {
    Do("action CloseDrawing");
    for (const char* line :
         {"action SinglePartDrawingProperties",
          "tree wdraw_dial gratCastUnitDrawingAttributesMenuTree select \"Single drawing properties/View creation\"",
          "push wdraw_dial gr_wdraw_diming", "set wdcd_dial main_part_extrema None", "set wdcd_dial gr_wdcd_saveas_file bare",
          "push wdcd_dial save_as", "push wdcd_dial cancel", "select wdraw_dial table_ViewsTable 1", "push wdraw_dial edit_view",
          "tree view_dial gratCastUnitDrawingAttributesMenuTree select \"View properties/Dimensioning\"", "push view_dial btnAddRule",
          "set view_dial gr_view_saveas_file quiet", "push view_dial save_as", "push view_dial close"})
        Do(line);
    EXPECT_TRUE(drive::EditCell("wdraw_dial", "table_ViewsTable", 1, "col_ViewProperties", "quiet")) << drive::Dump("wdraw_dial");
    for (const char* line : {"push wdraw_dial ok", "action CreateBeam", "keyin 0,1000,0", "keyin 5000,1000,0", "key 27",
                             "action NumberModified", "action SelectAll", "action CreateSinglePartDrawings", "action UnselectAll"})
        Do(line);
    drive::Idle(50);
    Do("activate Drawing_selection dia_draw_select_list 2");
    // The height of the profile would appear as a dimension of 300. The blank in front keeps the
    // name IPE300 from being taken for it.
    EXPECT_EQ(std::string(applGetDrawingObjects()).find(" 300"), std::string::npos) << applGetDrawingObjects();
}

TEST_F(DrawingObjects, ADrawingIsMadeThoughFilesThatItNamesAreGone) {
    Do("action CloseDrawing");
    auto& set = *static_cast<gr_wdr_at_t*>(FindAttributeDialog("wdraw_dial")->pStoredAttributes);
    // The test writes into the stored settings of the dialog itself, which don't belong to the
    // fixture. This copy puts them back as soon as the drawing has been made.
    const auto before = std::make_unique<gr_wdr_at_t>(set);
    std::strcpy(set.dl.layout, "gone");
    std::strcpy(set.dv.aDrawingViews, "1;1;;gone");
    for (const char* line : {"action CreateBeam", "keyin 0,1000,0", "keyin 5000,1000,0", "key 27", "action NumberModified",
                             "action SelectAll", "expect gone.vi", "action CreateSinglePartDrawings", "action UnselectAll"})
        Do(line);
    set = *before;
    drive::Idle(50);
    Do("expect \"layout of this drawing\"");
    Do("activate Drawing_selection dia_draw_select_list 2");
    // The drawing still has its view, and the dimension of 5000 is the length of the new beam.
    EXPECT_EQ(plana().GetViews().size(), 1u);
    EXPECT_EQ(Find("DIMENSION").text, "5000");
}

TEST_F(DrawingObjects, SettingsTellWhatIsDimensionedTogether) {
    Do("action CloseDrawing");
    for (const char* line : {"action SinglePartDrawingProperties",
                             "tree wdraw_dial gratCastUnitDrawingAttributesMenuTree select \"Single drawing properties/View creation\"",
                             "push wdraw_dial gr_wdraw_diming", "select wdcd_dial grTableDimensionGrouping 2"})
        Do(line);
    // Reads the field as the dialog shows it, which depends on the row that is selected in the
    // table.
    const auto least = [] { return drive::Text("wdcd_dial", "grOptionMinNumber"); };
    EXPECT_TRUE(drive::EditCell("wdcd_dial", "grTableDimensionGrouping", 2, "col_IsGrouped", "Yes")) << drive::Dump("wdcd_dial");
    // Number and element go to row 2, the selected one. Going to row 1 and back shows that the
    // dialog keeps them for each row apart.
    for (const char* line : {"set wdcd_dial grOptionMinNumber 4", "select wdcd_dial gr_mark_elements 3", "push wdcd_dial gr_add_element",
                             "select wdcd_dial grTableDimensionGrouping 1"})
        Do(line);
    EXPECT_EQ(least(), "0") << "each kind has a number of its own";
    Do("select wdcd_dial grTableDimensionGrouping 2");
    EXPECT_EQ(least(), "4");
    Do("push wdcd_dial ok");
    // After ok the values are read from the stored settings, where row 2 is the bolts and row 1
    // the parts. The parts still have 0 and no elements, so nothing of the other row has slipped
    // over.
    const auto& set = *static_cast<const gr_dcd_at_t*>(FindAttributeDialog("wdcd_dial")->pStoredAttributes);
    EXPECT_EQ(set.ActivateBoltGrouping, 1);
    EXPECT_EQ(set.MinNumberForBolts, 4);
    EXPECT_EQ(set.MinNumberForParts, 0);
    EXPECT_NE(std::string(set.aBoltGroupingElements).find("HOLE.DIAMETER"), std::string::npos) << set.aBoltGroupingElements;
    EXPECT_STREQ(set.aPartGroupingElements, "");
}

TEST_F(DrawingObjects, TheBarThatStandsForItsGroupIsPicked) {
    Do("action CloseDrawing");
    db_part_s concrete;
    concrete.profile = "500*1600";
    concrete.material = "C30/37";
    concrete.name = "FOOTING";
    const int footing = models().CreateBeam(concrete, {7000, 5000, 0}, {9000, 5000, 0});
    db_rebar_s bars;
    bars.part = footing;
    bars.assembly = models().GetAssemblyOf(footing);
    bars.kind = 1;
    bars.size = "16";
    bars.grade = "A500HW";
    bars.series = {"R", 1};
    bars.spacingType = 2;
    bars.spacings = {8};
    // The first polygon is the bar, 1400 long from y 4300 to 5700. The second is the line along
    // which the bars are spread, 1880 long from x 7060 to 8940. Both lengths come back in the
    // checks below.
    bars.polygons = {{{{7060, 4300, -190}, {7060, 5700, -190}}}, {{{7060, 4300, -190}, {8940, 4300, -190}}}};
    ASSERT_TRUE(model::store::Db().Insert(bars));
    models().CommitChanges();
    for (const char* line : {"action NumberModified", "action SelectAll", "action CreateCastUnitDrawings", "action UnselectAll"}) Do(line);
    drive::Idle(50);
    Do("activate Drawing_selection dia_draw_select_list 2");
    // Parts and bars are objects of the same type in a drawing, so the right one is found by the
    // id that the group has in the model. The first match is taken.
    std::unique_ptr<drRebar_c> group;
    for (const int id : plana().GetObjectIds(GR_O_DRAWING_PART))
        if (!group && plana().GetModelObject(id) == bars.id) group = plana().GetRebar(id);
    ASSERT_TRUE(group) << applGetDrawingObjects();
    ASSERT_TRUE(grseSelectObjects(std::array{group->GetId()}));

    int mark = 0;
    for (const int id : plana().GetObjectIds(GR_O_MARK))
        if (!mark && plana().GetModelObject(id) == bars.id) mark = id;
    drMarkElement_s picture;
    picture.kind = 60;
    // std::bit_cast puts the bytes of a default drPullout_s into the field. It compiles only if
    // both types have the same size and can be copied bytewise.
    picture.pullout = std::bit_cast<decltype(picture.pullout)>(drPullout_s());
    const auto marked = plana().GetMark(mark);
    ASSERT_TRUE(marked);
    marked->SetContent(gr_elements_to_mark_content({picture}));
    marked->Modify();
    constexpr double length = 1400;
    // The bar is 1400 long and the picture shows it at the scale of the view, so at 1:20 it would
    // be 70 wide. A tolerance of 3 is left for what is around it.
    EXPECT_NEAR(WidthOfMark(mark), length / plana().GetViewScale(marked->GetViewId()), 3) << "it shows a bar as long as the view does";

    drView_s view;
    ASSERT_TRUE(plana().ReadRecord(plana().GetIdentifierOfWorld(group->GetViewId()), view));
    // Turns a point of the model into one of the sheet. xPoint and yPoint are points and not
    // directions, so the origin is subtracted first; the products are coordinates as long as the
    // two lie one unit from the origin. The scope has to last until the projection is done.
    const auto onSheet = [&](const Vector_c& global) {
        const drawings::ViewScope scope(view.world);
        const auto along = [&](const Vector_c& axis) { return geometry::Dot(global - view.system.origin, axis - view.system.origin); };
        return plana().GroupToSheet(plana().ProjectPoint({along(view.system.xPoint), along(view.system.yPoint), 0}));
    };
    const auto pick = [&](const Vector_c& global) {
        const Vector_c at = onSheet(global);
        Do("pick \"View_10 window_1\" " + std::to_string(at.x) + ' ' + std::to_string(at.y) + " 0");
    };
    Do("action CustomizeRebarLocation");
    pick({7060, 5000, -190});  // the group, by its first bar
    // Picks a place along the spread and returns how far along it the shown bar now stands, as a
    // share of the whole. Select reads the group again before it is asked.
    const auto placeOf = [&](double x) {
        pick({x, 5000, -190});
        double along = 0, across = 0;
        EXPECT_TRUE(group->Select() && group->IsLocationCustom() && group->GetGroupPosition(along, across));
        return along;
    };
    // A quarter of 1880 is 470, so the pick is at x 7530 and 0.25 is expected.
    EXPECT_NEAR(placeOf(7060 + 1880 * 0.25), 0.25, 0.02);
    // 6500 lies before the beginning at 7060. The share stays at 0 and doesn't become negative.
    EXPECT_EQ(placeOf(6500), 0) << "before the first one";
    Do("action Interrupt");
    ASSERT_TRUE(grseClearSelection());
    // With nothing selected and no ids given there is nothing to refresh, and the result is 0.
    EXPECT_EQ(gr_customize_rebar_location({}, "REFRESH"), 0);
}

TEST_F(DrawingObjects, EqualGroupsOfBarsShareAMarkThatTellsHowFarApartTheyAre) {
    Do("action CloseDrawing");
    db_part_s concrete;
    concrete.profile = "500*1600";
    concrete.material = "C30/37";
    concrete.name = "FOOTING";
    const int footing = models().CreateBeam(concrete, {0, 5000, 0}, {4000, 5000, 0});
    std::vector<int> groups;
    // The groups are equal and begin 1000 and 1500 apart. These two distances are what the merged
    // mark has to tell.
    for (const double x : {100, 1100, 2600}) {
        db_rebar_s bars;
        bars.part = footing;
        bars.assembly = models().GetAssemblyOf(footing);
        bars.kind = 1;
        bars.size = "16";
        bars.grade = "A500HW";
        bars.series = {"R", 1};
        bars.spacingType = 2;
        bars.spacings = {4};
        bars.polygons = {{{{x, 4300, -190}, {x, 5700, -190}}}, {{{x, 4300, -190}, {x + 800, 4300, -190}}}};
        ASSERT_TRUE(model::store::Db().Insert(bars));
        groups.push_back(bars.id);
    }
    models().CommitChanges();
    for (const char* line : {"action NumberModified", "action SelectAll", "action CreateCastUnitDrawings", "action UnselectAll"}) Do(line);
    drive::Idle(50);
    Do("activate Drawing_selection dia_draw_select_list 2");
    int world = 0;
    std::vector<int> marks;
    for (const int id : plana().GetObjectIds(GR_O_MARK)) {
        const auto mark = plana().GetMark(id);
        // Takes only marks of the three groups, and only from the view in which the first of them
        // was found. The same bars may have marks in other views too, and those would spoil the
        // count of three.
        if (!std::ranges::count(groups, plana().GetModelObject(id)) || (world && mark->GetViewId() != world)) continue;
        world = mark->GetViewId();
        marks.push_back(id);
    }
    ASSERT_EQ(marks.size(), 3u) << applGetDrawingObjects();
    ASSERT_TRUE(grseSelectObjects(marks));
    Do("action MergeMarks");
    // The first mark takes in the other two, so it holds two merged ones besides itself.
    ASSERT_EQ(plana().GetMark(marks[0])->Fields().merged.size(), 2u) << applGetDrawingObjects();
    gr_display_object_attr_on_double_click(marks[0], 0, GR_O_MARK, 0, 0);
    ASSERT_TRUE(grseSelectObjects(std::array{marks[0]}));
    for (const char* line : {"select mrm_dial gr_merge_elements 3", "push mrm_dial gr_merge_add_element",
                             "push gr_merge_groups_dist_dialog gr_mark_prompt_ok", "push mrm_dial modify"})
        Do(line);
    EXPECT_NE(applGetDrawingObjects().find(" c/c 1000/1500"), std::string::npos) << applGetDrawingObjects() << drive::Dump("mrm_dial");
    // Goes through the page for merged marks in the dialog of views as well, adding an element and
    // removing it again. The cancel at the end drops the changes.
    for (const char* line : {"run grDisplayAttrDialog view_dial",
                             "tree view_dial gratCastUnitDrawingAttributesMenuTree select \"View properties/Marks/Reinforcement mark\"",
                             "tab view_dial vrm.gr_merged_mark_tab", "select view_dial vrm.gr_merge_elements 2",
                             "push view_dial vrm.gr_merge_add_element", "select view_dial vrm.gr_merge_selected_elements 1",
                             "set view_dial vrm.merge_height 5", "push view_dial vrm.gr_merge_remove_element", "push view_dial cancel"})
        Do(line);
    Do("action SplitMarks");
    EXPECT_EQ(applGetDrawingObjects().find("c/c 1000"), std::string::npos) << "each tells its own bars again";
}

// A small plug-in remembers which presentation it was asked for. With it the test follows the
// choice from the dialogs of a part, a mark and a weld, and from the settings of a view, to the
// stored records and to the drawing of the part.
TEST_F(DrawingObjects, APlugInDrawsWhatIsToldToUseIt) {
    struct PlugIn_s final : grprPresentationPluginCaller_c {
        void SetPluginFolder(const char*) override {}
        void SetDrawer(grprDrawer_c*) override {}
        std::unique_ptr<grprPrimitiveGroup_c> CreateFieldGraphics(int, const char*, const grprGraphicalSegment_ci&) override { return {}; }
        std::unique_ptr<grprPrimitiveGroup_c> CreatePresentation(const drObject_c&, const char* name,
                                                                 const grprPrimitiveGroup_c&) override {
            // Remembers the last name only. Returning no graphics is enough here, since the test
            // looks at the request and not at the lines.
            asked = name;
            return nullptr;
        }
        void ListPresentations(int kind, std::map<std::string, std::string>& to) override {
            if (kind == 0 || kind == 6 || kind == 10) to["wavy"] = "Wavy lines";
        }
        std::string Describe(const char* id) override { return std::string(id) + ": drawn by hand"; }
        // Has to name the same kinds as ListPresentations, so that a choice is offered just where
        // there is an entry for it.
        bool IsAvailable(int kind, std::function<void(const char*)>) override { return kind == 0 || kind == 6 || kind == 10; }
        void SetRebarLeaderLineHook(std::function<void(int, std::vector<Vector_c>&)>) override {}
        std::string asked;
    } plugIn;
    const int id = Find("DRAWING_PART").id;
    ASSERT_TRUE(grseSelectObjects(std::array{id}));
    Do("action acmd_display_selected_drawing_object_dialog");
    // Without a plug-in the dialog doesn't have the field at all.
    EXPECT_EQ(drive::Dump("part_dial").find("presentation"), std::string::npos) << "nothing to choose";
    Do("push part_dial cancel");

    // Both places keep a pointer to a local object. They have to be set to null again at the end
    // of the test, before plugIn is destroyed.
    SetOptionMenuPresentations(&plugIn);
    plana().SetDrawingPresentationPluginCaller(&plugIn);
    Do("action acmd_display_selected_drawing_object_dialog");
    EXPECT_TRUE(drive::Choose("part_dial", "aCustomPresentation", "Wavy lines")) << drive::Dump("part_dial");
    EXPECT_NE(drive::Dump("part_dial").find("wavy: drawn by hand"), std::string::npos) << drive::Dump("part_dial");
    Do("push part_dial modify");
    EXPECT_EQ(plugIn.asked, "wavy");

    const int mark = Find("MARK").id;
    // The record holds only a reference to the name, so the text has to be fetched through
    // GetStoredText before it can be compared.
    const auto marks = [&] { return plana().GetStoredText(plana().GetMark(mark)->Fields().set.value.presentation); };
    DoubleClick("MARK");
    EXPECT_TRUE(drive::Choose("pmark_dial", "aCustomPresentation", "Wavy lines")) << drive::Dump("pmark_dial");
    Do("push pmark_dial modify");
    EXPECT_EQ(marks(), "wavy");
    Do("action Undo");
    EXPECT_EQ(marks(), "");

    for (const char* line : {"action CreateWeldMark", "pick \"View_10 window_1\" 80 150 0", "action Interrupt"}) Do(line);
    DoubleClick("WELD");
    EXPECT_TRUE(drive::Choose("wld_dial", "aCustomPresentation", "Wavy lines")) << drive::Dump("wld_dial");
    Do("push wld_dial modify");
    EXPECT_EQ(plana().GetStoredText(plana().GetWeldMark(Find("WELD").id)->Fields().presentation), "wavy");

    const auto view = plana().GetViewObject(plana().GetViews().front(), 0);
    const auto edited = std::make_unique<gr_view_at_t>();
    gr_view_attrib_from_view(*edited, *view);
    // Switches on the fields that say which values are meant. Then the two names that are set
    // below count as changes.
    SetAttributeEnableFields("view_dial", edited.get(), 1);
    // Goes through pointers to the whole arrays, so the size of 926 stays part of the type that
    // grSetText receives.
    for (char(*text)[926] : {&edited->vg.aCustomPresentation, &edited->vwel.aCustomPresentation}) grSetText(*text, "wavy");
    EXPECT_TRUE(gr_view_modify_view(*view, *edited));
    const drView_s modified = view->GetRecord();
    for (const int text : {modified.grid.value.presentation, modified.weld_marks.value.presentation})
        EXPECT_EQ(plana().GetStoredText(text), "wavy") << "grids and weld marks of a view";

    // Clears the remembered name before the change, so that a name found afterwards can only come
    // from this call of ModifyDrawing.
    const auto isDrawnAnew = [&](unsigned what, const std::function<void(drDrawing_s&)>& change) {
        drDrawing_s d = plana().GetDrawing()->Fields();
        plugIn.asked.clear();
        change(d);
        return plana().ModifyDrawing(d, what) && !plugIn.asked.empty();
    };
    EXPECT_TRUE(isDrawnAnew(drawings::DrawingCreation_i::MODIFY_LOOK, [](drDrawing_s& d) { d.parts.hidden_colour = 160; }));
    EXPECT_FALSE(isDrawnAnew(0, [](drDrawing_s& d) { d.titles[0] = "Hall 3"; })) << "a title changes no line of a part";
    // From here on nothing refers to plugIn any more, which ends with this scope.
    SetOptionMenuPresentations(nullptr);
    plana().SetDrawingPresentationPluginCaller(nullptr);
}

// The second "A" belongs to the revision that the first one began, so three marks give two
// revisions.
TEST_F(DrawingObjects, EachNewRevisionMarkBeginsARevision) {  // the dialog stays open meanwhile
    const int drawing = plana().GetActiveDrawingId();
    for (const char* mark : {"A", "A", "B"}) {
        for (const std::string& line :
             {std::string("action CreateRevisionMark"), std::string("set revision_dial gr_revh_mark ") + mark,
              std::string("set revision_dial gr_revh_text4 \"issue ") + mark + '"', std::string("push revision_dial apply"),
              std::string("pick \"View_10 window_1\" 150 150 0"), std::string("action Interrupt")})
            Do(line);
    }
    db_revision_c_tag revision;
    EXPECT_EQ(models().GetLastRevision(drawing), 2);
    ASSERT_TRUE(models().GetRevision(drawing, 2, revision));
    // The field gr_revh_text4 is counted from 1 and the array from 0, hence index 3. Joined with
    // the mark "B", "issue B" gives "Bissue B".
    EXPECT_EQ(revision.mark + revision.text[3], "Bissue B");
}

TEST_F(DrawingObjects, ARevisionMarkWithoutAMarkAsksForOne) {
    for (const char* line : {"action CreateRevisionMark", "pick \"View_10 window_1\" 150 150 0"}) Do(line);
    // The message may stand in any of the three fields of the status bar, so they are joined. A
    // field without text gives a null pointer and is passed over.
    std::string shown;
    for (const char* field : {"status_text_1", "status_text_2", "status_text_3"})
        if (const char* text = daf_getstatusbartext("main_frame", field)) shown += text;
    EXPECT_NE(shown.find("Type the mark of the revision first"), std::string::npos) << shown;
    Do("action Interrupt");
}

// Two marks "A" share one revision and "B" has its own. The first Undo takes B and its revision,
// the second one of the two marks A, and only the third one the last A and with it the revision.
// Three times Redo brings all of it back.
TEST_F(DrawingObjects, ARevisionGoesAndComesWithItsMark) {
    const int drawing = plana().GetActiveDrawingId();
    // Writes all revisions of the drawing in one line, such as "A ofA, post;". Numbers begin at 1,
    // and one that can't be read is left out.
    const auto told = [drawing] {
        std::string all;
        db_revision_c_tag revision;
        for (int n = 1; n <= models().GetLastRevision(drawing); ++n)
            if (models().GetRevision(drawing, n, revision)) all += revision.mark + ' ' + revision.text[3] + ", " + revision.text[4] + ';';
        return all;
    };
    const auto place = [](const std::string& mark) {
        for (const std::string& line :
             {std::string("action CreateRevisionMark"), "set revision_dial gr_revh_mark " + mark,
              "set revision_dial gr_revh_text4 of" + mark, std::string("set revision_dial gr_revh_text5 post"),
              std::string("push revision_dial apply"), std::string("pick \"View_10 window_1\" 150 150 0"), std::string("action Interrupt")})
            Do(line);
    };
    place("A");
    // Saved after the first mark, which is the state to which closing without saving has to return
    // at the end.
    Do("action SaveDrawing");
    place("A");
    place("B");
    const std::string both = "A ofA, post;B ofB, post;", first = "A ofA, post;";
    EXPECT_EQ(told(), both);
    Do("action Undo");
    EXPECT_EQ(told(), first);
    Do("action Undo");
    EXPECT_EQ(told(), first) << "its other mark is still there";
    Do("action Undo");
    EXPECT_EQ(told(), "");
    for (int step = 0; step < 3; ++step) Do("action Redo");
    EXPECT_EQ(told(), both);

    // The last text is the mark of B. The get fills the dialog from it, so a modify with another
    // letter changes the mark of that revision and keeps its texts.
    grseSelectObjectById(plana().GetObjectIds(GR_O_TEXT).back());
    for (const char* line : {"push revision_dial get", "set revision_dial gr_revh_mark C", "push revision_dial modify"}) Do(line);
    EXPECT_EQ(told(), first + "C ofB, post;");
    Do("action Undo");
    EXPECT_EQ(told(), both);

    Do("action CloseDrawing");
    // Closing a changed drawing asks first, and the answer is not to save. The revisions that came
    // after the saving have to go with their marks.
    Do("push gr_close_dr_editor_confirm_instance gr_close_save_dr_editor_no");
    EXPECT_EQ(told(), first) << "as it was saved";
}

// Works from the list, with the drawing closed. The add button gives the numbers 1 and 2 in turn,
// the older revision can be changed but not deleted, and a locked drawing refuses all three
// buttons.
TEST_F(DrawingObjects, ADrawingGetsRevisions) {
    const int drawing = plana().GetAllDrawingIds().front();
    Do("action CloseDrawing");
    for (const char* line : {"action DrawingList", "select Drawing_selection dia_draw_select_list 1", "action DrawingRevisions",
                             "set dia_mod_revh_dialog mod_revh_mark A", "set dia_mod_revh_dialog mod_revh_date1 24.12.2026",
                             "push dia_mod_revh_dialog add", "set dia_mod_revh_dialog mod_revh_mark B", "push dia_mod_revh_dialog add"})
        Do(line);
    db_revision_c_tag revision;
    ASSERT_TRUE(models().GetRevision(drawing, 2, revision));
    EXPECT_EQ(revision.mark, "B");
    EXPECT_NE(drive::Dump("Drawing_selection").find(" 2 "), std::string::npos) << drive::Dump("Drawing_selection");

    // Typing a number brings that revision into the dialog, which the date typed for the first one
    // shows.
    Do("set dia_mod_revh_dialog mod_revh_number 1");
    EXPECT_NE(drive::Dump("dia_mod_revh_dialog").find("24.12.2026"), std::string::npos) << drive::Dump("dia_mod_revh_dialog");
    drive::PressButton("dia_mod_revh_dialog", "delete");
    EXPECT_EQ(models().GetLastRevision(drawing), 2) << "only the newest one can go";
    // The number is set again, so that the modify below is meant for the first revision whatever
    // the refused deletion has left in the dialog.
    Do("set dia_mod_revh_dialog mod_revh_number 1");
    Do("set dia_mod_revh_dialog mod_revh_mark A1");
    Do("push dia_mod_revh_dialog modify");
    ASSERT_TRUE(models().GetRevision(drawing, 1, revision));
    EXPECT_EQ(revision.mark, "A1");
    Do("action LockDrawing");
    for (const char* button : {"add", "modify", "delete"}) drive::PressButton("dia_mod_revh_dialog", button);
    EXPECT_EQ(models().GetLastRevision(drawing), 2) << "it is locked";
}

TEST_F(DrawingObjects, RevisionsThatAreChangedTogetherKeepWhatNobodyHasTyped) {
    // Joins mark and first two texts of revision 1 of each drawing. The order is that of
    // GetAllDrawingIds and needn't be that of the rows, so the check below accepts both.
    const auto told = [] {
        std::string text;
        db_revision_c_tag revision;
        for (const int drawing : plana().GetAllDrawingIds())
            if (models().GetRevision(drawing, 1, revision)) text += revision.mark + "," + revision.text[0] + "," + revision.text[1] + ";";
        return text;
    };
    for (const char* line : {"action CloseDrawing", "action SelectAll", "action CreateAssemblyDrawings", "action UnselectAll",
                             "action DrawingList", "select Drawing_selection dia_draw_select_list 1", "action DrawingRevisions"})
        Do(line);
    for (const auto& [row, name] : {std::pair("1", "Ann"), {"2", "Bob"}}) {
        Do(std::string("select Drawing_selection dia_draw_select_list ") + row);
        // The star takes the first letter of the name, so "Ann" gets the mark A and "Bob" the mark
        // B.
        Do(std::string("set dia_mod_revh_dialog mod_revh_mark ") + *name);
        Do(std::string("set dia_mod_revh_dialog mod_revh_text1 ") + name);
        Do("push dia_mod_revh_dialog add");
    }
    const std::string before = told();
    // With both rows selected only the second text is typed. Mark and first text differ between
    // the two and have to stay as they are in each.
    for (const char* line : {"select Drawing_selection dia_draw_select_list 1 2", "set dia_mod_revh_dialog mod_revh_text2 Cay",
                             "push dia_mod_revh_dialog modify"})
        Do(line);
    EXPECT_TRUE(told() == "A,Ann,Cay;B,Bob,Cay;" || told() == "B,Bob,Cay;A,Ann,Cay;") << told();
    for (const char* line : {"action Undo", "select Drawing_selection dia_draw_select_list 1", "set dia_mod_revh_dialog mod_revh_text1 Dee",
                             "push dia_mod_revh_dialog modify", "action Undo"})
        Do(line);
    EXPECT_EQ(told(), before);
    // The date isn't part of what told writes, so the line must stay the same. If the dialog still
    // held "Dee" or "Cay" after the two Undos, this modify would write it again.
    Do("set dia_mod_revh_dialog mod_revh_date1 24.12.2026");
    Do("push dia_mod_revh_dialog modify");
    EXPECT_EQ(told(), before) << "the dialog has followed";
}

TEST_F(DrawingObjects, ARevisionMarkBeginsARevision) {
    const int drawing = plana().GetAllDrawingIds().front();
    for (const char* line : {"action CreateRevisionMark", "set revision_dial gr_revh_mark C", "set revision_dial gr_revh_text1 Ann",
                             "set revision_dial gr_revh_date1 24.12.2026", "push revision_dial apply"})
        Do(line);
    // The two clicks pass this modifier as their last argument.
    constexpr int shift = 4;  // picks anywhere
    drive::Click(window, 100, 120, 1, shift);
    drive::Click(window, 120, 130, 1, shift);
    Do("key 27");
    db_revision_c_tag revision;
    ASSERT_TRUE(models().GetRevision(drawing, 1, revision)) << applGetDrawingObjects();
    EXPECT_EQ(revision.mark + revision.text[0], "CAnn");
    // The mark in the drawing shows just the letter of the revision and not the name typed with
    // it.
    EXPECT_EQ(Find("TEXT").text, "C");
}

TEST_F(DrawingObjects, ASymbolTakesItsLibraryFromTheList) {
    gr_fill_attr_dialog("symbol_dial");
    Do("push symbol_dial select_file");
    const std::string listed = drive::Dump("gr_symbol_file");
    EXPECT_NE(listed.find("welds"), std::string::npos) << listed;
    Do("activate gr_symbol_file tableFiles 1");
    // An empty dump means that the list is no longer open.
    EXPECT_TRUE(drive::Dump("gr_symbol_file").empty()) << "it closes with the choice";

    // Reads the stored settings of the dialog and not its field, so it shows whether apply has
    // accepted what was typed.
    const auto stored = [] {
        return std::string(static_cast<const gr_text_at_t*>(FindAttributeDialog("symbol_dial")->pStoredAttributes)->text_io);
    };
    const std::string before = stored();
    Do("set symbol_dial symbol_io nowhere");
    // Pressed without expecting success, because a symbol that can't be found has to leave the
    // stored one as it was.
    drive::PressButton("symbol_dial", "apply");
    EXPECT_EQ(stored(), before) << "nothing would be drawn";
}

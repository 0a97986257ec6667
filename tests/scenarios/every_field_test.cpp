// The fields of all dialogs that an action opens, with their panels.

#include <gtest/gtest.h>

#include <fstream>
#include <ranges>
#include <set>
#include <sstream>
#include <typeinfo>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "drawings/selection/selection_info.h"
#include "fenestra/objects.h"
#include "fenestra/overview.h"
#include "fenestra/refusals.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "plana/presentation_file.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

// The string starts empty, so an attribute the call leaves untouched reads as "". fieldsOf relies
// on this to tell a check box without a label.
std::string textOf(int object, const char* attribute) {
    std::string text;
    dao_getattributes(object, {{attribute, &text}});
    return text;
}
std::string nameOf(int object) {
    std::string name;
    dao_getobjectname(object, &name);
    return name;
}

// Walks the tree depth first: each object is handed to use before anything below it, so callers
// can take an object as the start of what follows. fieldsOf needs that order to put items into the
// right menu.
template <class Use>
void forEachBelow(int object, const Use& use) {
    // Passing the last child as the starting point makes the search go on behind it; 0 starts from
    // the beginning and also ends the loop.
    for (int child = dao_findobject(object, nullptr, nullptr, 0); child; child = dao_findobject(object, nullptr, nullptr, child)) {
        // The search may run on into objects of another parent, and the first of these ends the
        // walk of this level.
        if (dao_getobjectparent(child) != object) return;
        // An unmanaged object is skipped together with all that is below it, as the recursion is
        // skipped too.
        if (textOf(child, "MANAGED") == "FALSE") continue;  // left out of the dialog
        std::string type;
        dao_getobjecttype(child, &type);
        use(child, type);
        forEachBelow(child, use);
    }
}

// One input of a dialog as a user sees it. Only menus have items, and an empty checkBox means that
// nothing decides whether the value is taken. The items are labels as the dialog stores them, so
// they go through diaGetLabelText before they are compared with shown text.
struct Field_s {
    std::string type, name;
    std::string checkBox;            // before it in its row: whether Modify takes the value
    std::vector<std::string> items;  // of a menu
};

// Lists the text fields, menus and labelled check boxes in the order of the tree. A check box
// without a label is no field of its own: it is remembered and attached to the fields after it
// that have the same parent.
std::vector<Field_s> fieldsOf(const std::string& dialog) {
    std::vector<Field_s> fields;
    std::set<std::string> names;
    int checkBox = 0, menu = 0;
    // The three variables outside the lambda carry state from one object to the next, so the
    // result depends on forEachBelow visiting a row from its first object to its last.
    forEachBelow(dao_findobject(1, "dialog", dialog.c_str(), 0), [&](int object, const std::string& type) {
        if (type == "optionmenu") menu = object;
        // The buttons of a menu directly follow it in the walk, so the last field is still that
        // menu. Buttons with another parent are passed over.
        if (type == "optionbutton" && dao_getobjectparent(object) == menu) fields.back().items.push_back(textOf(object, "LABEL"));
        if (type != "text" && type != "optionmenu" && type != "checkbutton") return;
        // Names must be unique because the drive functions find a field by dialog and name alone.
        // Check boxes without a label count here too.
        EXPECT_TRUE(names.insert(nameOf(object)).second) << dialog << " has two fields " << nameOf(object) << ": the last one counts";
        if (type == "checkbutton" && textOf(object, "LABEL").empty()) {
            checkBox = object;
            return;
        }
        // A remembered check box is not cleared at the end of its row, so the parents are compared
        // to keep it from reaching into the next one.
        const bool hasOwn = checkBox && dao_getobjectparent(checkBox) == dao_getobjectparent(object);
        const std::string box = hasOwn ? nameOf(checkBox) : "";
        // Some rows have the check box behind its field. With "size", "size_en" and "grade" in one
        // row, "size_en" is the last box seen when "grade" comes, but it equals "size" + "_en", so
        // "grade" gets no box. The test for empty protects back().
        const bool isBehind = !fields.empty() && box == fields.back().name + "_en";  // that of the field before
        fields.push_back({type, nameOf(object), isBehind ? "" : box, {}});
    });
    return fields;
}

// Shared by two tests. The first one puts a space between dialog and field and the second one does
// not, so their entries stay apart and neither skips a field because the other has tried it.
std::set<std::string> tried;

// Changes each field within reach, checks that the dialog keeps the value and ticks the box in
// front of it, and puts the old values back at the end. It is called again for each row of a tree,
// and takes only the fields that have not had their turn.
void tryFieldsOf(const std::string& dialog) {
    std::vector<std::pair<Field_s, std::string>> changed;  // with its text before
    for (const Field_s& field : fieldsOf(dialog)) {
        // Reach is asked first, so a hidden field is not marked as tried and gets its chance when
        // another tree row or choice shows it.
        if (!drive::IsWithinReach(dialog, field.name) || !tried.insert(dialog + ' ' + field.name).second) continue;
        const std::string before = drive::Text(dialog, field.name);
        const bool isTicked = !field.checkBox.empty() && drive::IsWithinReach(dialog, field.checkBox);
        // Makes one change and checks it. A check box ignores the value and flips. For a menu the
        // new text is compared only if Choose reports success.
        const auto change = [&](const std::string& value) {
            // The box is cleared before each change, so that a tick found afterwards can only come
            // from this change and not from the one before.
            if (isTicked) drive::SetCheck(dialog, field.checkBox, false);
            const std::string last = drive::Text(dialog, field.name);
            if (field.type == "text") drive::Type(dialog, field.name, value);
            if (field.type == "checkbutton") drive::SetCheck(dialog, field.name, last != "1");
            const bool isChosen = field.type == "optionmenu" && drive::Choose(dialog, field.name, value);
            const std::string after = drive::Text(dialog, field.name);
            const std::string shown = dialog + ' ' + field.name + ' ' + after;
            EXPECT_TRUE(!isChosen || after == diaGetLabelText(value.c_str())) << shown << ": not " << value;
            // The tick is required only if the text really changed. A refused value, or an item
            // that was chosen already, leaves after equal to last and proves nothing.
            EXPECT_TRUE(!isTicked || after == last || drive::Text(dialog, field.checkBox) == "1") << shown << " would be lost";
        };
        if (field.type == "checkbutton") change("");
        // The number must differ from what the field holds, or the check of its box would be
        // empty: "7" and "70" are changed to "8", and "300" or an empty text to "7".
        const char* const number = drive::Text(dialog, field.name).starts_with('7') ? "8" : "7";
        // A profile is no plain number, so its field gets a text with two sizes.
        if (field.type == "text") change(field.name == "profile" ? "70*70" : number);
        // Does nothing for fields that are not menus, as they have no items.
        for (const std::string& item : field.items) change(item);
        changed.emplace_back(field, before);
    }
    // Dialogs remember what was chosen, and tests after this one find it. Backwards, as a choice brings fields within reach.
    for (const auto& [field, before] : changed | std::views::reverse) {
        if (field.type == "checkbutton") drive::SetCheck(dialog, field.name, before == "1");
        if (field.type == "text") drive::Type(dialog, field.name, before);
        // The old text is the label as shown, while Choose takes the stored one, so the item is
        // found by comparing translated labels. Other fields have no items and pass by.
        for (const std::string& item : field.items)
            if (diaGetLabelText(item.c_str()) == before) drive::Choose(dialog, field.name, item);
    }
}

}  // namespace

// Runs the actions one after the other in a single model and tries every dialog that one of them
// opens. Each dialog is tried the first time it appears, but closed each time, so that it does not
// count as opened by the next action.
TEST(EveryField, KeepsWhatIsChosenAndTicksItsCheckBox) {
    System system;
    system.NewModel();
    const std::set<std::string_view> others{"ExitProgram", "FileNew", "FileOpen"};
    std::set<std::string> seen{"Drawing_selection"};  // its menu starts a search
    for (const auto& [action, label] : drive::Actions()) {
        if (others.contains(action) || action.starts_with("Sketch")) continue;  // which lock the rest
        // The selection is renewed for each action, as the one before may have changed it.
        drive::RunAction("SelectAll");
        drive::RunAction(action);
        for (const auto& [dialog, title] : drive::OpenDialogs()) {
            if (seen.insert(dialog).second) {
                tryFieldsOf(dialog);
                // Stays empty for a dialog without a tree, which then keeps the loop below from
                // running. With several trees the last one is used.
                std::string tree;
                forEachBelow(dao_findobject(1, "dialog", dialog.c_str(), 0), [&](int object, const std::string& type) {
                    if (type == "treecontrol") tree = nameOf(object);
                });
                // Rows count from 1, and the first one that can't be selected ends the loop. Each
                // row may bring other fields within reach; those already tried are skipped through
                // the shared set.
                for (int row = 1; !tree.empty() && drive::SelectTreeRow(dialog, tree, row); ++row) tryFieldsOf(dialog);
            }
            drive::CloseFrame(dialog);
        }
        drive::Key(27, true);
        drive::Key(27, false);
    }
    drive::RunAction("MeasureSelectedParts");  // once more ends it
    // A lower bound, as all checks above sit in loops: if no dialog opened or no field were within
    // reach, they would pass without having looked at anything.
    EXPECT_GT(tried.size(), 1000u);
}

// Sends each value to the drawing or view with "modify" and reads it back with "get". Since "get"
// overwrites what the dialog shows, a value that was not stored comes back as the old one and
// fails the comparison.
TEST(EveryField, ComesBackFromTheDrawingOrViewThatItWasGivenTo) {
    System system;
    system.NewModel();
    const auto play = [](std::initializer_list<const char*> lines) {
        for (const char* line : lines) EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    };
    play({"run acmd_create_column \"\" pos#0:0:0", "action NumberModified", "action SelectAll", "action CreateAssemblyDrawings",
          "action DrawingList", "select Drawing_selection dia_draw_select_list 1"});
    // Tells by name whether a field belongs to the drawing or view at all. The first list matches
    // anywhere in the name, the second only at its end, so a longer name that merely contains
    // "text_frame" is still tried.
    const auto isGiven = [](std::string_view name) {
        for (const char* other : {"menu", "saveas", "new_", "gr_layout", "_en", "tab_page"})  // files, check boxes, what is shown
            if (name.find(other) != name.npos) return false;
        for (const char* other : {"text_frame", "text_line_colour"})  // of selected rows
            if (name.ends_with(other)) return false;
        return name != "dc.SectionMark.CutLineSide" && name != "dc.SectionMark.text_colour";  // of new marks alone
    };
    // Each text field gets a number of its own, beginning with 21, so that a value that ends up in
    // a neighbouring field doesn't look right there by chance.
    int number = 20, given = 0;
    // Tries the fields of the panel that is showing. Values are not put back, as each field is
    // compared only with what was given to it.
    const auto tryPanel = [&](const std::string& dialog) {
        for (const Field_s& field : fieldsOf(dialog)) {
            if (!isGiven(field.name) || !drive::IsWithinReach(dialog, field.name) || !tried.insert(dialog + field.name).second) continue;
            const auto shown = [&] { return drive::Text(dialog, field.name); };
            const std::string before = shown();
            if (field.type == "text") drive::Type(dialog, field.name, std::to_string(++number));
            if (field.type == "checkbutton") drive::SetCheck(dialog, field.name, before != "1");
            // The first item that changes the shown text is kept: once the text differs from
            // before, the remaining items are passed over.
            for (const std::string& item : field.items)
                if (shown() == before) drive::Choose(dialog, field.name, item);
            const std::string wanted = shown();
            if (wanted == before) continue;  // what can only be picked
            // The answer has to be there before the button is pressed, because the question comes
            // up while "modify" runs. It doesn't come for every change, so what is left over is
            // cleared before the next step.
            drive::Answer("views of drawings change", 1);
            system.Press(dialog, "modify");
            drive::UnusedAnswers();
            system.Press(dialog, "get");
            EXPECT_EQ(shown(), wanted) << dialog << ' ' << field.name;
            ++given;
        }
    };
    // The first "get" fills the dialog from the selected object, so that the fields not under test
    // go back with the values they had.
    const auto tryPanels = [&](const std::string& dialog) {
        system.Press(dialog, "get");
        for (int row = 1; drive::SelectTreeRow(dialog, "gratCastUnitDrawingAttributesMenuTree", row); ++row) tryPanel(dialog);
    };
    play({"action AssemblyDrawingProperties"});
    tryPanels("adraw_dial");
    play({"activate Drawing_selection dia_draw_select_list 1", "action DrawingViewProperties"});
    // The view properties work on what is selected, so a view is selected before its panels are
    // read.
    grseSelectObjectById(drawings::Drawings_i::Get()->GetViews().at(0));
    tryPanels("view_dial");
    EXPECT_GT(given, 200);
}

namespace {

// Turns the sheet into text that can be compared with ==, one line for each piece. Two pictures
// are the same when their pieces come in the same order with the same type, box, text or symbol,
// and drawing state. The texts are only good for comparing within one run, as type names depend on
// the compiler.
std::string pictureOfSheet(const std::string& path) {
    EXPECT_TRUE(drawings::Drawings_i::Get()->WritePresentationData(path));
    std::ifstream stream(path, std::ios::binary);
    grprBinarySerializer_c file(static_cast<std::istream&>(stream));
    // The header stands before the pieces, so it must be read first. After that the trees come one
    // by one until a null one ends the loop.
    file.DeserializeHeader();
    std::ostringstream all;
    while (const auto tree = file.Deserialize())
        grprForEach(*tree, [&](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci* state) {
            const geometry::Extrema_c box = grprGetExtrema(piece);
            all << typeid(piece).name();
            // Boxes are rounded to hundredths, so noise in the last digits doesn't count as a
            // change: 12.3412 and 12.3408 both give 1234, while 12.35 gives 1235.
            for (const double at : {box.min.x, box.min.y, box.max.x, box.max.y}) all << ' ' << std::lround(at * 100);
            if (const auto* text = dynamic_cast<const grprTextPrimitive_ci*>(&piece)) all << text->m_Text << text->m_Font;
            if (const auto* symbol = dynamic_cast<const grprSymbolPrimitive_ci*>(&piece)) all << symbol->m_Library << symbol->m_Number;
            // Not each piece comes with a state. The casts to int write the colours as numbers,
            // whatever their type is.
            if (state)
                all << ' ' << int(state->m_LineColour) << ' ' << state->m_LineType << ' ' << state->m_DrawState.brush.families.size() << ' '
                    << int(state->m_DrawState.colour);
            all << '\n';
        });
    return all.str();
}

// Gives the values of the dialog to what is selected. Whether the button could be pressed is
// checked, but not the one of the message, as that dialog appears only for some values.
void modify(const std::string& dialog) {
    drive::Answer("views of drawings change", 1);
    EXPECT_TRUE(drive::PressButton(dialog, "modify")) << dialog;
    drive::PressButton("Message dialog", "warning_ok");  // not every text may hold a number
    drive::UnusedAnswers();
}

using Dialogs_t = std::vector<std::string>;  // the first one changes the drawing, each other stands below the one before it

// Hands values up from the innermost dialog to the drawing. With three dialogs, "apply" is pressed
// in the third and then the second, and "modify" in the first. With one dialog the loop doesn't
// run. The list must not be empty, as the index would wrap around.
void give(const Dialogs_t& dialogs) {
    for (size_t i = dialogs.size(); --i > 0;) drive::PressButton(dialogs[i], "apply");
    modify(dialogs.front());
}

// Tells whether some value of the field alters the sheet. It gives one value after the other until
// the picture differs from the one at the start, then restores the old value, so the next field
// begins with the same sheet. It returns true as well if no value could be set.
bool changesPicture(const Dialogs_t& dialogs, const Field_s& field, const std::string& path) {
    const std::string& dialog = dialogs.back();
    const std::string before = drive::Text(dialog, field.name), picture = pictureOfSheet(path);
    // Reports whether the dialog now shows something else. Values that are refused, or equal to
    // the old one, are skipped without the cost of another picture.
    const auto set = [&](const std::string& value) {
        if (field.type == "text") drive::Type(dialog, field.name, value);
        if (field.type == "checkbutton") drive::SetCheck(dialog, field.name, value == "1");
        if (field.type == "optionmenu") drive::Choose(dialog, field.name, value);
        return drive::Text(dialog, field.name) != before;
    };
    std::vector<std::string> values = field.items;
    // Several texts, as one alone may be refused, be the old value or make no difference. If the
    // field holds "7", that one is skipped and "300" is the first to be given.
    if (field.type == "text") values = {"7", "300", "1", "x"};
    if (field.type == "checkbutton") values = {before == "1" ? "0" : "1"};
    bool isOther = false, isGiven = false;
    for (const std::string& value : values) {
        if (isOther || !set(value)) continue;
        isGiven = true;
        give(dialogs);
        isOther = pictureOfSheet(path) != picture;
    }
    set(before);
    // Without a value given, the drawing still has the old one, and there is nothing to take back.
    if (isGiven) give(dialogs);
    return isOther || !isGiven;  // some fields only tell something
}

// Fields without effect on the sheet of a column that is welded to its base plate, by pieces of their names
constexpr std::string_view withoutEffect[] = {
    // It has no such objects,
    "vrebar.", "NeighborRebar", "vrm.", "vref.", "vsurf", "vjm.", "vsm.", "vs.", "vnpm.", "vnp.",
    // nor parts that are twisted, tubes, chamfered, cut or in sub-assemblies,
    "optViewOpenings", "gr_view_unwarped", "gr_view_cut_skew_parts", "vp.inner_contours", "vp.AddPopMarks", "vp.AddChamfers",
    "_second_beam", "_main_plate", "_polygon", "vp.SectionHatch", "Subass", "vpm.OutOfPlane", "vpm.MergeMarks",
    // nor levels, and its weld is a plain fillet.
    "ElevationDatum", "Prefix", "SizeBelow", "TypeBelow", "vwel.Angle", "vwel.Contour", "vwel.Finish", "vwel.Length", "vwel.Pitch",
    "vwel.EffectiveThroat", "vwel.RootOpening", "vwel.WorkshopSite", "vwel.Weld", "vwel.number",
    // The other view has nothing more to tell, and shows the north mark.
    "in_all_views", "vp.draw_north_mark",
    // Only the next arranging of views asks for this one,
    "gr_view_place",
    // and this one waits for other borders.
    "gr_view_size_mode",
    // Those of selected rows
    "text_frame", "text_line_colour",
    // What is shown, and files
    "menu", "new_", "saveas", "CBox", "tab_page"};

// Fields that others need before they show anything
constexpr std::pair<const char*, const char*> needed[] = {{"ViewWeld.Create", "Yes"}, {"optionmenu", "Circle"}};

}  // namespace

// Draws a column with a welded base plate and checks that the fields of its view properties alter
// the sheet, except those listed above. A field that is new in the dialog is thus tried without
// being named here.
TEST(EveryField, OfAViewChangesItsPicture) {
    System system;
    system.NewModel();
    for (const char* line : {"action ColumnProperties", "set column_attrib profile HEA300", "set column_attrib bottom 0",
                             "set column_attrib top 3600", "push column_attrib ok", "action CreateColumn", "keyin 0,0", "action Interrupt",
                             "action \"Detail 1101\"", "pick \"View_01 window_1\" 0 0 2000", "keyin 0,0,0", "action Interrupt",
                             "action NumberModified", "action SelectAll", "action CreateAssemblyDrawings", "action DrawingList",
                             "activate Drawing_selection dia_draw_select_list 1", "action DrawingViewProperties"})
        ASSERT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    constexpr char dialog[] = "view_dial", tree[] = "gratCastUnitDrawingAttributesMenuTree";
    grseSelectObjectById(drawings::Drawings_i::Get()->GetViews().at(0));
    system.Press(dialog, "get");
    const std::string path = system / "sheet.dpm";
    std::set<std::string> seen;
    int changing = 0;
    // Goes on past rows that can't be selected, unlike the loops that end at the first of these,
    // so the number of rows needs a fixed limit.
    for (int row = 1; row < 30; ++row) {
        if (!drive::SelectTreeRow(dialog, tree, row)) continue;
        if (drive::IsWithinReach(dialog, "ViewWeld.SizeLimit")) drive::Type(dialog, "ViewWeld.SizeLimit", "1");
        for (const auto& [field, value] : needed)
            if (drive::IsWithinReach(dialog, field)) drive::Choose(dialog, field, value);
        // What was just turned on must be in the drawing before the first picture is taken.
        // Otherwise it would arrive together with the first field and make that one seem to have
        // an effect.
        modify(dialog);
        for (const Field_s& field : fieldsOf(dialog)) {
            const auto has = [&](std::string_view piece) { return field.name.find(piece) != field.name.npos; };
            // The pieces match anywhere in a name, so a short one covers a whole group: "vs."
            // leaves out each field that has it in its name.
            if (std::ranges::any_of(withoutEffect, has) || field.name.ends_with("_en")) continue;
            // A field is noted only once it is within reach, so one that is hidden in this row can
            // still be tried in a later one.
            if (!drive::IsWithinReach(dialog, field.name) || !seen.insert(field.name).second) continue;
            EXPECT_TRUE(changesPicture({dialog}, field, path)) << field.name;
            ++changing;
        }
    }
    EXPECT_GT(changing, 50);
    // Closing a changed drawing asks about saving, so the answer is laid ready first.
    system.Answer("Save", 2);
    drive::RunAction("CloseDrawing");
    drive::UnusedAnswers();
}

namespace {

// Fields without effect on the objects below
constexpr std::string_view withoutEffectOnObjects[] = {
    // The column hides none of its lines here, and has neither tubes, chamfers nor connections.
    "part_dial inner_contours", "part_dial draw_hidden", "part_dial draw_own", "part_dial hidden_", "part_dial draw_north_mark",
    "part_dial connecting_side_mark", "AddPopMarks", "AddChamfers", "SectionHatch",
    // Its length is a whole number, alone in its line and wide enough.
    "dim_precision", "CombineDims", "MinNumToCombine", "short_dim_type", "Exaggeration", "PlateSideMark", "aExcludePartsFilter",
    "EnableTagItemCount", "UpdateDimensionGrouping",
    // Texts and symbols without leader lines, as they stay in their place
    "text_dial arrow", "symbol_dial arrow", "Alignment",
    // The level has few digits.
    "LevelMarkFormat", "UseDigitGrouping",
    // These marks have no views of their own.
    "ViewLabel",
    // Fillets have neither gaps nor angles, and the weld says no more.
    "weld_dial Prefix", "weld_dial Size", "weld_dial Type", "weld_dial Angle", "weld_dial Contour", "weld_dial Finish",
    "weld_dial Effective", "weld_dial Root", "weld_dial Length", "weld_dial Pitch", "weld_dial EdgeAround", "weld_dial WorkshopSite",
    "weld_dial Weld", "surfacing_dial draw_hidden", "surfacing_dial hidden",
    // No bar lies behind another one, and the mesh lies on the concrete.
    "HiddenByRebar", "rebar_dial HiddenLine", "rebar_mesh_dial HiddenLine", "rebar_mesh_dial DrawHidden",
    // What is picked from lists, and files
    "font_name", "symbol_io", "text_frame", "text_line_colour", "menu", "saveas"};

// Opens the properties of the objects one by one and tries the fields of each kind of dialog once.
// The caller owns the set: dialogs put into it beforehand are left out, and afterwards it tells
// which ones were reached.
void tryObjects(const std::string& path, std::set<std::string>& seen) {  // of the open drawing, one for each dialog
    for (const int id : drawings::Drawings_i::Get()->GetObjectIds(0)) {
        // With more than one object selected, "modify" would change them together, so the
        // selection is emptied first.
        grseClearSelection();
        grseSelectObjectById(id);
        drive::RunAction("acmd_display_selected_drawing_object_dialog");
        for (const auto& [dialog, title] : drive::OpenDialogs()) {
            // Keeps dialogs of single objects, such as "part_dial", and leaves out those of the
            // whole drawing, such as "adraw_dial", and of the view, which have tests of their own.
            const bool isOfObject = dialog.ends_with("_dial") && !dialog.ends_with("draw_dial") && dialog != "view_dial";
            if (!isOfObject || !seen.insert(dialog).second) continue;
            EXPECT_TRUE(drive::PressButton(dialog, "get")) << dialog;
            // These choices bring arrows, frames and symbols into the picture, without which their
            // sizes and colours would show nothing. Results are ignored, as not each dialog has
            // these fields.
            drive::Choose(dialog, "arrow", "Both ends");
            drive::Choose(dialog, "frame_type", "Rectangle");
            drive::Choose(dialog, "draw_as", "Symbol");
            modify(dialog);
            for (const Field_s& field : fieldsOf(dialog)) {
                // The dialog is part of the name, so a piece like "text_dial arrow" leaves the
                // field out in one dialog and keeps it in the others.
                const std::string name = dialog + ' ' + field.name;
                const auto has = [&](std::string_view piece) { return name.find(piece) != name.npos; };
                if (std::ranges::any_of(withoutEffectOnObjects, has) || name.ends_with("_en") || name.ends_with("_enable")) continue;
                if (!drive::IsWithinReach(dialog, field.name)) continue;
                EXPECT_TRUE(changesPicture({dialog}, field, path)) << name;
            }
            drive::CloseFrame(dialog);
        }
    }
}

}  // namespace

// Draws one object with each command, at places given in the coordinates of the view, and then
// tries the dialogs of all objects on the sheet.
TEST(EveryField, OfADrawnObjectChangesItsPicture) {
    System system;
    system.NewModel();
    const auto play = [](const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; };
    for (const char* line : {"run acmd_create_column \"\" pos#0:0:0", "action NumberModified", "action SelectAll",
                             "action CreateAssemblyDrawings", "action DrawingList", "activate Drawing_selection dia_draw_select_list 1"})
        play(line);
    struct Drawn_s {
        const char* action;
        std::vector<std::pair<int, int>> picks;
    };
    const Drawn_s drawn[] = {{"DrawLine", {{20, 50}, {30, 60}}},
                             {"DrawCircle", {{50, 50}, {55, 50}}},
                             {"DrawRectangle", {{70, 50}, {80, 60}}},
                             {"DrawArc", {{95, 50}, {105, 60}, {95, 60}}},
                             {"CreateText", {{120, 50}}},
                             {"CreateSymbol", {{150, 50}}},
                             {"CutSymbol", {{60, 170}, {60, 135}}},
                             {"DetailSymbol", {{80, 153}, {86, 153}, {95, 172}}},
                             {"CreateLevelMark", {{122, 144}}}};
    // Each command gets its points in order and is then interrupted, so that its picks don't run
    // into the next command. The line, for instance, is picked at 20 50 0 and 30 60 0.
    for (const Drawn_s& object : drawn) {
        play(std::string("action ") + object.action);
        for (const auto& [x, y] : object.picks) play(tools::FormatText("pick \"View_10 window_1\" %d %d 0", x, y));
        play("action Interrupt");
    }
    drive::CloseFrame("text_dial");  // it has asked what the new text is to say
    std::set<std::string> seen;
    tryObjects(system / "sheet.dpm", seen);
    // Counts dialogs, not objects: two objects that share a dialog count once.
    EXPECT_GE(seen.size(), 12u);
    system.Answer("Save", 2);
    drive::RunAction("CloseDrawing");
    drive::UnusedAnswers();
}

namespace {

// Fields without effect on the girder below, by pieces of the names of dialog and field
constexpr std::string_view withoutEffectOnDrawings[] = {
    // It has no parts that are twisted, round, chamfered or in sub-assemblies, no levels,
    "gr_dv_unwarped", "ElevationDatum", "inner_contours", "AddPopMarks", "AddChamfers", "radius_dims", "ubass", "sec_skewed_bolt",
    // nor plates with an axis of their own, and its main part is none; its secondary parts have no centred holes,
    "main_plate", "second_plate", "main_polygon", "pos_cent_screw",
    // its welds are plain fillets,
    "Below", "PrefixAbove", "AngleAbove", "ContourAbove", "FinishAbove", "LengthAbove", "PitchAbove", "EffectiveThroat", "RootOpening",
    "EdgeAround", "WorkshopSite", "adwel_dial Weld", "adwel_dial number",
    // no hatch has a section, one bolt the main part, and nothing of the neighbour lies skewed or behind it.
    "SectionHatch", "ads_dial main", "gr_ds_symbol_hole", "np_use_skew", "adnp_dial draw_hidden", "adnpm_dial for_sec", "np_collect_by",
    "adsurf_dial hidden", "adsurfm_dial in_all", "TriangleBase",
    // Its views have no names, and details are made by hand,
    "optMnuDetailSymbolColor_1", "text_16724", "DetailLabel", "detail_",
    // the sheet suits it, and sections are too short to be cut.
    "gr_size_searching_mode", "gr_take_fixed", "als_height", "np_extrema_size", "gr_wdl_cut_scales", "cut_skew_parts", "dc.cut_",
    "_cut_dir", "dc.SectionMark.CutLineSide", "dc.SectionMark.text_colour",
    // Nothing is grouped, and the lines of the grid are dimensioned already.
    "DisplayTags", "InTag", "GroupedItems", "UpdateGrouping", "grOptionMinNumber", "GridToCenterline", "grid_to_part_ends", "part_internal",
    // For marks there is room everywhere.
    "quarter_", "placing_mode", "MaxSearchDistance",
    // What is shown, and files
    "TextContent", "InFile", "SaveAs", "saveas", "menu", "new_", "tab_page", "text_frame", "text_line_colour", "classifier", "USER_FIELD",
    "comment"};

// What others need before they show anything
constexpr std::pair<const char*, const char*> turnedOn[] = {{"create", "Yes"},
                                                            {"Create", "Yes"},
                                                            {"SizeLimit", "1"},
                                                            {"min_filter", "1"},
                                                            {"np_which", "All"},
                                                            {"np_use_bolts", "Yes"},
                                                            {"visibility", "Yes"},
                                                            {"frame_type", "Rectangle"},
                                                            {"GridDimension", "Yes"},
                                                            {"adcd_extreme_bolts", "Of the main part"},
                                                            {"adcd_screw_combine", "3x70"},
                                                            {"min_bolts_num_to_combine", "3"},
                                                            {"min_parts_num_to_combine", "3"},
                                                            {"adcd_prog_no", "Share a line"},
                                                            {"adcd_create_knock_off_dims", "Yes"},
                                                            {"Exaggeration", "Yes"},
                                                            {"ExaggerationOrigin", "The extension lines"},
                                                            {"PlateSideMarkType", "Where a face is dimensioned"},
                                                            {"dc.DirMarksForSectionViews", "Yes"},
                                                            {"dc.SectionMark.ViewLabelMarkSymbolIndex", "Circle"}};

// The number of test instances and the divisor that deals out the fields. Both use this constant,
// so that together the instances cover each remainder.
constexpr int quarters = 4;
// Every instance walks the same dialogs in the same order and counts the same fields, but tries
// only those whose count falls into its quarter. This works only as long as the walk doesn't
// depend on the quarter.
class WholeDrawing_c {  // a quarter of the fields of its dialogs, and of those below them
public:
    WholeDrawing_c(std::string path, int quarter) : path(std::move(path)), quarter(quarter) {}
    // Tries the last dialog of the list and then, by calling itself, those that its buttons open.
    // The dialogs before it are needed to carry a value up to the drawing. Returns how many fields
    // this quarter has tried, except those of the first loop.
    int TryAll(const Dialogs_t& dialogs) {
        const std::string& dialog = dialogs.back();
        for (const Field_s& field : fieldsOf(dialog)) {
            const std::string name = dialog + ' ' + field.name;
            // This field is tried by each instance, whatever its quarter, and noted in seen by
            // each, so the counting stays the same in all of them.
            if (field.name != "short_dim_type" || !seen.insert(name).second) continue;
            EXPECT_TRUE(changesPicture(dialogs, field, path)) << name << ": before dimensions are drawn wider, with room for their arrows";
        }
        for (const auto& [field, value] : turnedOn)
            if (drive::IsWithinReach(dialog, field)) drive::Choose(dialog, field, value) || drive::Type(dialog, field, value);
        // Puts what was turned on into the drawing before the pictures are compared.
        give(dialogs);
        // A count of its own, which hides the set of the same name above.
        int tried = 0;
        for (const Field_s& field : fieldsOf(dialog)) {
            const std::string name = dialog + ' ' + field.name;
            if (isWithoutEffect(name) || !drive::IsWithinReach(dialog, field.name) || !seen.insert(name).second) continue;
            // The field is noted before this line, so the count goes on in each instance, tried or
            // not. The fifth name makes the size 5, and 5 % 4 = 1 gives it to quarter 1. Testing
            // the quarter first would make the instances count differently and leave gaps.
            if (static_cast<int>(seen.size() % quarters) != quarter) continue;
            EXPECT_TRUE(changesPicture(dialogs, field, path)) << name;
            ++tried;
        }
        // The names are collected before any button is pressed, so that no dialog opens or closes
        // during the walk through the objects. The callback tells the buttons that open further
        // attributes from the others.
        std::vector<std::string> buttons;
        forEachBelow(dao_findobject(1, "dialog", dialog.c_str(), 0), [&](int object, const std::string& type) {
            if (type == "pushbutton" && textOf(object, "CALLBACK") == "gr_display_attr_dialog_cb") buttons.push_back(nameOf(object));
        });
        for (const std::string& button : buttons) {
            // A button doesn't tell which dialog it opens. The one that is open afterwards and
            // wasn't before must be it.
            const std::vector<drive::Named_s> before = drive::OpenDialogs();
            if (!drive::IsWithinReach(dialog, button) || !drive::PressButton(dialog, button)) continue;
            for (const drive::Named_s& open : drive::OpenDialogs()) {
                if (std::ranges::count(before, open.name, &drive::Named_s::name)) continue;
                // A copy, so that the next button starts again from the dialogs above. From
                // "adraw_dial" a button may lead to "adwel_dial"; then "apply" is pressed in the
                // latter and "modify" in the former.
                Dialogs_t below = dialogs;
                below.push_back(open.name);
                // The space keeps the form of dialog and field, so the pieces that name a dialog
                // can leave it out as a whole. It is closed in either case.
                if (!isWithoutEffect(open.name + ' ')) tried += TryAll(below);
                drive::CloseFrame(open.name);
                break;
            }
        }
        return tried;
    }

private:
    // Expects the dialog, a space and the field, as some pieces span both, such as "adwel_dial
    // Weld".
    static bool isWithoutEffect(const std::string& name) {
        const auto has = [&name](std::string_view piece) { return name.find(piece) != name.npos; };
        return name.ends_with("_en") || name.ends_with("_enable") || std::ranges::any_of(withoutEffectOnDrawings, has);
    }

    std::string path;
    int quarter;
    // Lives as long as the object, over all tree rows and dialogs, as the numbering of the fields
    // rests on its size.
    std::set<std::string> seen;
};

int plate(const char* profile, const std::vector<Vector_c>& corners) {
    db_part_s part;
    part.profile = profile;
    part.material = "S235JR";
    part.name = "PLATE";
    return models().CreatePlate(part, corners);
}
// Returns the number of the part, as plate does, by which welds, bolts and cuts refer to it.
int beam(const char* profile, const Vector_c& from, const Vector_c& to) {
    db_part_s part;
    part.profile = profile;
    part.material = "S235JR";
    part.place.rotation = 1;
    part.assemblyNumber.prefix = "A";
    return models().CreateBeam(part, from, to);
}
enum Bolts_e { Holes, InTheShop, OnSite };
// The points of the bolts are given in a system of their own, with its origin at first and its
// axes along x and y, which holds until the function ends. The group therefore runs from first
// along x, and across sets its distances along y.
void bolt(Bolts_e what, const Ids_t& parts, const Vector_c& first, const Vector_c& x, const Vector_c& y, const char* along,
          const char* across) {
    const geometry::SystemScope face(geometry::CoordinateSystem(first, x, y));
    db_bolt_s bolts;
    bolts.size = 20;
    bolts.hole = 22;
    bolts.standard = "7990";
    bolts.distX = along;
    bolts.distY = across;
    bolts.cutLength = 60;
    bolts.shape = 1;
    // Each kind sets at most one flag: shop bolts connect the assemblies, holes set the structure,
    // and site bolts leave both off.
    bolts.connectAssemblies = what == InTheShop;
    bolts.structure = what == Holes;
    EXPECT_TRUE(models().CreateBolts(bolts, parts, {}, {100, 0, 0}));
}
void makeGirder() {  // bolted to a column, with plates, a bracket, an opening and skewed ends
    // The sizes fit together: a HEA300 is 290 deep, so the face of the column lies at -165 + 145 =
    // -20, and the end plate of 20 around -10 fills the gap to the girder at 0.
    const int girder = beam("IPE300", {0, 0, 0}, {6000, 0, 0}), column = beam("HEA300", {-165, 0, -1000}, {-165, 0, 1000});
    const int endPlate = plate("PL20", {{-10, -100, -170}, {-10, 100, -170}, {-10, 100, 230}, {-10, -100, 230}});
    const int gusset = plate("PL12", {{4000, 0, 150}, {4400, 0, 150}, {4400, 0, 300}, {4250, 0, 450}, {4000, 0, 450}});
    // The gusset is 12 thick around 0, so its face is at 6. The packing of 10 around 11 begins
    // right there, and the shop bolts start in that plane.
    const int packing = plate("PL10", {{4000, 11, 300}, {4250, 11, 300}, {4250, 11, 440}, {4000, 11, 440}});
    const int bracket = beam("IPE160", {3000, 3.55, 0}, {3500, 400, 0});
    // The packing is left out, as it is bolted to the gusset and not welded to the girder.
    Ids_t welded{endPlate, gusset, bracket};
    // Stiffeners between the flanges: half the web of 7.1 gives 3.55, and 150 less the flange of
    // 10.7 gives 139.3.
    for (const double x : {1700, 1900, 2100, 2300})
        welded.push_back(plate("PL10", {{x, 3.55, -139.3}, {x, 70, -139.3}, {x, 70, 139.3}, {x, 3.55, 139.3}}));
    for (const int part : welded) {
        db_weld_s weld;
        weld.seams[0].type = 10;
        weld.seams[0].size = 6;
        weld.shop = weld.connectAssemblies = 1;
        EXPECT_TRUE(models().CreateWeld(weld, girder, part));
    }
    db_part_s opening;
    // The thickness reaches far beyond the width of the girder, so the cut goes all the way
    // through.
    opening.profile = "PL400";
    EXPECT_TRUE(models().CreatePolygonCut(opening, girder, {{3200, 0, -60}, {3500, 0, -60}, {3500, 0, 40}, {3200, 0, 40}}));
    // Three points of the plane that ends the girder. It leans by 100 over the height of 300, from
    // 5880 at the bottom to 5980 at the top.
    const Vector_c skewed[3] = {{5880, 0, -150}, {5880, 100, -150}, {5980, 0, 150}};
    EXPECT_TRUE(models().CreateFitting(girder, skewed));
    db_surface_s paint;
    paint.name = paint.surfacingName = "PAINT";
    paint.thickness = 1;
    EXPECT_TRUE(models().CreateSurface(paint, girder, {{500, -3.6, -100}, {1500, -3.6, -100}, {1500, -3.6, 100}, {500, -3.6, 100}}));
    bolt(Holes, {girder}, {5750, 0, -110}, {0, 0, 1}, {1, 0, 0}, "60 60 60", "0");
    // The axes are turned within the plane of the web, for skewed dimensions. They have length 1,
    // as 0.64 + 0.36 = 1, and are at right angles, as -0.48 + 0.48 = 0.
    bolt(Holes, {girder}, {2500, 0, -60}, {0.8, 0, 0.6}, {-0.6, 0, 0.8}, "70 70", "60");
    bolt(InTheShop, {gusset, packing}, {4060, 6, 340}, {1, 0, 0}, {0, 0, 1}, "70", "60");
    bolt(OnSite, {endPlate, column}, {-10, 0, -90}, {0, 0, 1}, {0, 1, 0}, "175 105", "110");
    models().CommitChanges();
}

}  // namespace

// The parameter is the quarter, from 0 to 3, so that each instance is a test of its own with its
// own model and drawing.
class QuarterOfTheFields : public testing::TestWithParam<int> {};

TEST_P(QuarterOfTheFields, OfAWholeDrawingChangesItsPicture) {
    System system;
    system.NewModel();
    makeGirder();
    for (const char* line : {"action NumberModified", "action SelectAll", "action CreateAssemblyDrawings", "action DrawingList",
                             "activate Drawing_selection dia_draw_select_list 1", "action AssemblyDrawingProperties"})
        ASSERT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    constexpr char dialog[] = "adraw_dial", tree[] = "gratCastUnitDrawingAttributesMenuTree";
    system.Press(dialog, "get");
    // Made once, outside the loop over the rows: a new one for each row would forget which fields
    // were seen and begin to count again.
    WholeDrawing_c drawing(system / "sheet.dpm", GetParam());
    int tried = 0;
    for (int row = 1; drive::SelectTreeRow(dialog, tree, row); ++row) tried += drawing.TryAll({dialog});
    EXPECT_GT(tried, 40);
    system.Answer("Save", 2);
    drive::RunAction("CloseDrawing");
    drive::UnusedAnswers();
}

// The end of the range is not part of it, so this gives 0, 1, 2 and 3, just the remainders that
// TryAll compares with.
INSTANTIATE_TEST_SUITE_P(EveryField, QuarterOfTheFields, testing::Range(0, quarters));

// Adds a footing with bars and a mesh to the girder, and paint and weld marks to the drawings, to
// reach the dialogs of objects that the tests above don't draw.
TEST(EveryField, OfAModelObjectInADrawingChangesItsPicture) {
    System system;
    system.NewModel();
    makeGirder();
    const auto play = [](std::initializer_list<const char*> lines) {
        for (const char* line : lines) EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    };
    // The bars follow the footing: half of 1500 gives the 750 of the points, and -830 is its
    // bottom. The pick at 750 0 -500 hits a side face between -230 and -830. Changing the footing
    // means changing these points too.
    play({"action PadFootingProperties",
          "set diaConcretePadFooting profile 1500*1500",
          "set diaConcretePadFooting top -230",
          "set diaConcretePadFooting bottom -830",
          "push diaConcretePadFooting ok",
          "action CreatePadFooting",
          "keyin 0,0",
          "action Interrupt",
          "action RebarGroupProperties",
          "set rebar_group txtFldSize 16",
          "set rebar_group txtFldGrade B500B",
          "set rebar_group optMnuRebarMethod target",
          "set rebar_group txtFldTargetSpacing 150",
          "push rebar_group ok",
          "action CreateRebarGroup",
          "pick \"View_01 window_1\" 750 0 -500",
          "keyin -750,-750,-830",
          "keyin 750,-750,-830",
          "keyin 750,-750,-830",
          "keyin -750,-750,-830",
          "keyin -750,750,-830",
          "action Interrupt"});
    // The mesh lies on the top of the footing, at -230, with the same corners.
    play({"action RebarMeshProperties", "push rebar_mesh ok", "action CreateRebarMesh", "pick \"View_01 window_1\" 750 0 -500",
          "keyin -750,-750,-230", "keyin 750,-750,-230", "keyin 750,750,-230", "keyin -750,750,-230", "keyin -750,-750,-230",
          "keyin -750,-750,-230", "keyin 750,-750,-230", "action Interrupt"});
    // Welds and marks are turned on in the properties before the drawings are created, as the
    // drawings take them from there. Without this there would be no such objects to select.
    play({"action AssemblyDrawingProperties",
          "tree adraw_dial gratCastUnitDrawingAttributesMenuTree select \"Assembly drawing properties/View creation\"",
          "push adraw_dial gr_adraw_dweld", "set adweldobject_dial Create Yes", "set adweldobject_dial SizeLimit 1",
          "push adweldobject_dial ok", "push adraw_dial gr_adraw_dwel_mark", "set adwel_dial create Yes", "set adwel_dial min_filter 1",
          "push adwel_dial ok", "push adraw_dial gr_adraw_surfmark", "set adsurfm_dial create Yes", "push adsurfm_dial ok",
          "push adraw_dial ok", "action NumberModified", "action SelectAll", "action CreateAssemblyDrawings",
          "action CreateCastUnitDrawings", "action DrawingList"});
    std::set<std::string> seen{"part_dial", "dim_dial", "pmark_dial"};  // they are tried above
    for (const char* line : {"activate Drawing_selection dia_draw_select_list 1", "activate Drawing_selection dia_draw_select_list 3"}) {
        play({line});
        // Both drawings share the set, so the second one adds only the dialogs that the first one
        // didn't have.
        tryObjects(system / "sheet.dpm", seen);
        system.Answer("Save", 2);
        drive::RunAction("CloseDrawing");
        drive::PressButton("gr_close_dr_editor_confirm_instance", "gr_close_save_dr_editor_no");
        drive::UnusedAnswers();
    }
    // The kinds are named one by one, as a mere count wouldn't show which of them is no longer
    // drawn.
    for (const char* dialog : {"rebar_dial", "rebar_mesh_dial", "rebar_mark_dial", "screw_dial", "smark_dial", "surfacing_dial",
                               "surf_mark_dial", "weld_dial", "weldobject_dial"})
        EXPECT_TRUE(seen.contains(dialog)) << dialog;
}

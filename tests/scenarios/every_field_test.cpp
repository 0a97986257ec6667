// The fields of all dialogs that an action opens, with their panels.

#include <gtest/gtest.h>

#include <fstream>
#include <ranges>
#include <set>
#include <sstream>
#include <typeinfo>

#include "base/kit/dialog_kit_helpers.h"
#include "drawings/selection/selection_info.h"
#include "fenestra/objects.h"
#include "fenestra/overview.h"
#include "fenestra/refusals.h"
#include "fundora/text.h"
#include "plana/drawings.h"
#include "plana/presentation_file.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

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

template <class Use>
void forEachBelow(int object, const Use& use) {
    for (int child = dao_findobject(object, nullptr, nullptr, 0); child; child = dao_findobject(object, nullptr, nullptr, child)) {
        if (dao_getobjectparent(child) != object) return;
        if (textOf(child, "MANAGED") == "FALSE") continue;  // left out of the dialog
        std::string type;
        dao_getobjecttype(child, &type);
        use(child, type);
        forEachBelow(child, use);
    }
}

struct Field_s {
    std::string type, name;
    std::string checkBox;            // before it in its row: whether Modify takes the value
    std::vector<std::string> items;  // of a menu
};

std::vector<Field_s> fieldsOf(const std::string& dialog) {
    std::vector<Field_s> fields;
    std::set<std::string> names;
    int checkBox = 0, menu = 0;
    forEachBelow(dao_findobject(1, "dialog", dialog.c_str(), 0), [&](int object, const std::string& type) {
        if (type == "optionmenu") menu = object;
        if (type == "optionbutton" && dao_getobjectparent(object) == menu) fields.back().items.push_back(textOf(object, "LABEL"));
        if (type != "text" && type != "optionmenu" && type != "checkbutton") return;
        EXPECT_TRUE(names.insert(nameOf(object)).second) << dialog << " has two fields " << nameOf(object) << ": the last one counts";
        if (type == "checkbutton" && textOf(object, "LABEL").empty()) {
            checkBox = object;
            return;
        }
        const bool hasOwn = checkBox && dao_getobjectparent(checkBox) == dao_getobjectparent(object);
        const std::string box = hasOwn ? nameOf(checkBox) : "";
        const bool isBehind = !fields.empty() && box == fields.back().name + "_en";  // that of the field before
        fields.push_back({type, nameOf(object), isBehind ? "" : box, {}});
    });
    return fields;
}

std::set<std::string> tried;

void tryFieldsOf(const std::string& dialog) {
    std::vector<std::pair<Field_s, std::string>> changed;  // with its text before
    for (const Field_s& field : fieldsOf(dialog)) {
        if (!drive::IsWithinReach(dialog, field.name) || !tried.insert(dialog + ' ' + field.name).second) continue;
        const std::string before = drive::Text(dialog, field.name);
        const bool isTicked = !field.checkBox.empty() && drive::IsWithinReach(dialog, field.checkBox);
        const auto change = [&](const std::string& value) {
            if (isTicked) drive::SetCheck(dialog, field.checkBox, false);
            const std::string last = drive::Text(dialog, field.name);
            if (field.type == "text") drive::Type(dialog, field.name, value);
            if (field.type == "checkbutton") drive::SetCheck(dialog, field.name, last != "1");
            const bool isChosen = field.type == "optionmenu" && drive::Choose(dialog, field.name, value);
            const std::string after = drive::Text(dialog, field.name);
            const std::string shown = dialog + ' ' + field.name + ' ' + after;
            EXPECT_TRUE(!isChosen || after == diaGetLabelText(value.c_str())) << shown << ": not " << value;
            EXPECT_TRUE(!isTicked || after == last || drive::Text(dialog, field.checkBox) == "1") << shown << " would be lost";
        };
        if (field.type == "checkbutton") change("");
        if (field.type == "text") change(drive::Text(dialog, field.name).starts_with('7') ? "8" : "7");
        for (const std::string& item : field.items) change(item);
        changed.emplace_back(field, before);
    }
    // Dialogs remember what was chosen, and tests after this one find it. Backwards, as a choice brings fields within reach.
    for (const auto& [field, before] : changed | std::views::reverse) {
        if (field.type == "checkbutton") drive::SetCheck(dialog, field.name, before == "1");
        if (field.type == "text") drive::Type(dialog, field.name, before);
        for (const std::string& item : field.items)
            if (diaGetLabelText(item.c_str()) == before) drive::Choose(dialog, field.name, item);
    }
}

}  // namespace

TEST(EveryField, KeepsWhatIsChosenAndTicksItsCheckBox) {
    System system;
    system.NewModel();
    const std::set<std::string_view> others{"ExitProgram", "FileNew", "FileOpen"};
    std::set<std::string> seen{"Drawing_selection"};  // its menu starts a search
    for (const auto& [action, label] : drive::Actions()) {
        if (others.contains(action) || action.starts_with("Sketch")) continue;  // which lock the rest
        drive::RunAction("SelectAll");
        drive::RunAction(action);
        for (const auto& [dialog, title] : drive::OpenDialogs()) {
            if (seen.insert(dialog).second) {
                tryFieldsOf(dialog);
                std::string tree;
                forEachBelow(dao_findobject(1, "dialog", dialog.c_str(), 0), [&](int object, const std::string& type) {
                    if (type == "treecontrol") tree = nameOf(object);
                });
                for (int row = 1; !tree.empty() && drive::SelectTreeRow(dialog, tree, row); ++row) tryFieldsOf(dialog);
            }
            drive::CloseFrame(dialog);
        }
        drive::Key(27, true);
        drive::Key(27, false);
    }
    drive::RunAction("MeasureSelectedParts");  // once more ends it
    EXPECT_GT(tried.size(), 1000u);
}

TEST(EveryField, ComesBackFromTheDrawingOrViewThatItWasGivenTo) {
    System system;
    system.NewModel();
    const auto play = [](std::initializer_list<const char*> lines) {
        for (const char* line : lines) EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    };
    play({"run acmd_create_column \"\" pos#0:0:0", "action NumberModified", "action SelectAll", "action CreateAssemblyDrawings",
          "action DrawingList", "select Drawing_selection dia_draw_select_list 1"});
    const auto isGiven = [](std::string_view name) {
        for (const char* other : {"menu", "saveas", "new_", "gr_layout", "_en", "tab_page"})  // files, check boxes, what is shown
            if (name.find(other) != name.npos) return false;
        for (const char* other : {"text_frame", "text_line_colour"})  // of selected rows
            if (name.ends_with(other)) return false;
        return name != "dc.SectionMark.CutLineSide" && name != "dc.SectionMark.text_colour";  // of new marks alone
    };
    int number = 20, given = 0;
    const auto tryPanel = [&](const std::string& dialog) {
        for (const Field_s& field : fieldsOf(dialog)) {
            if (!isGiven(field.name) || !drive::IsWithinReach(dialog, field.name) || !tried.insert(dialog + field.name).second) continue;
            const auto shown = [&] { return drive::Text(dialog, field.name); };
            const std::string before = shown();
            if (field.type == "text") drive::Type(dialog, field.name, std::to_string(++number));
            if (field.type == "checkbutton") drive::SetCheck(dialog, field.name, before != "1");
            for (const std::string& item : field.items)
                if (shown() == before) drive::Choose(dialog, field.name, item);
            const std::string wanted = shown();
            if (wanted == before) continue;  // what can only be picked
            drive::Answer("views of drawings change", 1);
            system.Press(dialog, "modify");
            drive::UnusedAnswers();
            system.Press(dialog, "get");
            EXPECT_EQ(shown(), wanted) << dialog << ' ' << field.name;
            ++given;
        }
    };
    const auto tryPanels = [&](const std::string& dialog) {
        system.Press(dialog, "get");
        for (int row = 1; drive::SelectTreeRow(dialog, "gratCastUnitDrawingAttributesMenuTree", row); ++row) tryPanel(dialog);
    };
    play({"action AssemblyDrawingProperties"});
    tryPanels("adraw_dial");
    play({"activate Drawing_selection dia_draw_select_list 1", "action DrawingViewProperties"});
    grseSelectObjectById(drawings::Drawings_i::Get()->GetViews().at(0));
    tryPanels("view_dial");
    EXPECT_GT(given, 200);
}

namespace {

std::string pictureOfSheet(const std::string& path) {
    EXPECT_TRUE(drawings::Drawings_i::Get()->WritePresentationData(path));
    std::ifstream stream(path, std::ios::binary);
    grprBinarySerializer_c file(static_cast<std::istream&>(stream));
    file.DeserializeHeader();
    std::ostringstream all;
    while (const auto tree = file.Deserialize())
        grprForEach(*tree, [&](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci* state) {
            const geometry::Extrema_c box = grprGetExtrema(piece);
            all << typeid(piece).name();
            for (const double at : {box.min.x, box.min.y, box.max.x, box.max.y}) all << ' ' << std::lround(at * 100);
            if (const auto* text = dynamic_cast<const grprTextPrimitive_ci*>(&piece)) all << text->m_Text << text->m_Font;
            if (const auto* symbol = dynamic_cast<const grprSymbolPrimitive_ci*>(&piece)) all << symbol->m_Library << symbol->m_Number;
            if (state)
                all << ' ' << int(state->m_LineColour) << ' ' << state->m_LineType << ' ' << state->m_DrawState.brush.families.size();
            all << '\n';
        });
    return all.str();
}

void modify(const std::string& dialog) {
    drive::Answer("views of drawings change", 1);
    EXPECT_TRUE(drive::PressButton(dialog, "modify")) << dialog;
    drive::PressButton("Message dialog", "warning_ok");  // not every text may hold a number
    drive::UnusedAnswers();
}

bool changesPicture(const std::string& dialog, const Field_s& field, const std::string& path) {
    const std::string before = drive::Text(dialog, field.name), picture = pictureOfSheet(path);
    const auto set = [&](const std::string& value) {
        if (field.type == "text") drive::Type(dialog, field.name, value);
        if (field.type == "checkbutton") drive::SetCheck(dialog, field.name, value == "1");
        if (field.type == "optionmenu") drive::Choose(dialog, field.name, value);
        return drive::Text(dialog, field.name) != before;
    };
    std::vector<std::string> values = field.items;
    if (field.type == "text") values = {"7", "300", "1", "x"};
    if (field.type == "checkbutton") values = {before == "1" ? "0" : "1"};
    bool isOther = false, isGiven = false;
    for (const std::string& value : values) {
        if (isOther || !set(value)) continue;
        isGiven = true;
        modify(dialog);
        isOther = pictureOfSheet(path) != picture;
    }
    set(before);
    if (isGiven) modify(dialog);
    return isOther || !isGiven;  // some fields only tell something
}

// Fields without effect on the sheet of a column that is welded to its base plate, by pieces of their names
constexpr std::string_view withoutEffect[] = {
    // It has no such objects,
    "vrebar.", "NeighborRebar", "vrm.", "vref.", "vsurf", "vjm.", "vsm.", "vs.", "vnpm.", "vnp.",
    // nor parts that are twisted, tubes, chamfered, cut or in sub-assemblies,
    "optViewOpenings", "gr_view_unwarped", "gr_view_cut_skew_parts", "vp.inner_contours", "vp.AddPopMarks", "vp.AddChamfers",
    "_second_beam", "_main_plate", "vp.SectionHatch", "Subass", "vpm.OutOfPlane", "vpm.MergeMarks",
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
    for (int row = 1; row < 30; ++row) {
        if (!drive::SelectTreeRow(dialog, tree, row)) continue;
        if (drive::IsWithinReach(dialog, "ViewWeld.SizeLimit")) drive::Type(dialog, "ViewWeld.SizeLimit", "1");
        for (const auto& [field, value] : needed)
            if (drive::IsWithinReach(dialog, field)) drive::Choose(dialog, field, value);
        modify(dialog);
        for (const Field_s& field : fieldsOf(dialog)) {
            const auto has = [&](std::string_view piece) { return field.name.find(piece) != field.name.npos; };
            if (std::ranges::any_of(withoutEffect, has) || field.name.ends_with("_en")) continue;
            if (!drive::IsWithinReach(dialog, field.name) || !seen.insert(field.name).second) continue;
            EXPECT_TRUE(changesPicture(dialog, field, path)) << field.name;
            ++changing;
        }
    }
    EXPECT_GT(changing, 50);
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
    // These marks have no views of their own, and the detail's letters stand in no symbol.
    "ViewLabel", "DetailMarkSymbolSize",
    // What is picked from lists, and files
    "font_name", "symbol_io", "text_frame", "text_line_colour", "menu", "saveas"};

}  // namespace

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
    for (const Drawn_s& object : drawn) {
        play(std::string("action ") + object.action);
        for (const auto& [x, y] : object.picks) play(tools::FormatText("pick \"View_10 window_1\" %d %d 0", x, y));
        play("action Interrupt");
    }
    const std::string path = system / "sheet.dpm";
    std::set<std::string> seen;
    for (const int id : drawings::Drawings_i::Get()->GetObjectIds(0)) {
        grseClearSelection();
        grseSelectObjectById(id);
        drive::RunAction("acmd_display_selected_drawing_object_dialog");
        for (const auto& [dialog, title] : drive::OpenDialogs()) {
            const bool isOfObject = dialog.ends_with("_dial") && !dialog.ends_with("draw_dial") && dialog != "view_dial";
            if (!isOfObject || !seen.insert(dialog).second) continue;
            system.Press(dialog, "get");
            drive::Choose(dialog, "arrow", "Both ends");
            drive::Choose(dialog, "frame_type", "Rectangle");
            modify(dialog);
            for (const Field_s& field : fieldsOf(dialog)) {
                const std::string name = dialog + ' ' + field.name;
                const auto has = [&](std::string_view piece) { return name.find(piece) != name.npos; };
                if (std::ranges::any_of(withoutEffectOnObjects, has) || name.ends_with("_en") || name.ends_with("_enable")) continue;
                if (!drive::IsWithinReach(dialog, field.name)) continue;
                EXPECT_TRUE(changesPicture(dialog, field, path)) << name;
            }
            drive::CloseFrame(dialog);
        }
    }
    EXPECT_GE(seen.size(), 12u);
    system.Answer("Save", 2);
    drive::RunAction("CloseDrawing");
    drive::UnusedAnswers();
}

/*
 * Turns a displayed frame into indented text, and reads single fields as a user would see them.
 * Dump checks that the frame has state, then hands it to a Dump_c, which writes the title, menu,
 * children and status texts in that order. The walk down the children is recursive: each thing
 * adds its line to one shared string, then passes its children, rows or tree rows on one level
 * deeper. Text takes the other way in and gives the value of one field or tool option without
 * building a dump.
 */
#include <algorithm>

#include "fenestra/drive.h"
#include "fenestra/inside/current.h"
#include "fenestra/inside/fields.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/rows.h"
#include "fenestra/inside/toolbars.h"
#include "fenestra/inside/workarea_state.h"

// What a screen would show, as text: a line for each thing, `class name "label" = "value"`. Layout leaves no trace.

namespace fenestra::drive {
namespace {

// Rows written per list or table; the rest is only counted, so 1200 rows give 1000 lines and "and
// 200 more".
constexpr int mostRows = 1000;

// Escaping line breaks keeps each quoted value on a single line of the dump.
std::string Quoted(const std::string& text) {
    std::string quoted = "\"";
    for (const char c : text) quoted += c == '\n' ? "\\n" : c == '"' ? "\\\"" : std::string(1, c);
    return quoted + '"';
}

class Dump_c {
public:
    std::string text;

    void Line(int depth, const std::string& line) { text += std::string(depth * 2, ' ') + line + '\n'; }

    void Children(Object_s& object, int depth) {
        // Loops over a copy of the list, so the iteration stays valid even if the object's
        // children change meanwhile.
        for (Object_s* child : std::vector(object.children)) Thing(*child, depth);
    }

    // The frame must have state: it is dereferenced unchecked here, and Dump tests it beforehand.
    void Frame(const Object_s& frame) {
        const Frame_s& state = *FrameState(&frame);
        Line(0, frame.Name() + ' ' + Quoted(frame.Text("TITLE")) + (state.isIconic ? " (minimised)" : ""));
        if (const std::string menu = frame.Text("MENU"); !menu.empty()) {
            std::string line = "menu " + menu;
            // When no such menu is found, the line still carries its name, without entries.
            if (const Object_s* shown = SearchRoot("menu", menu))
                for (const Object_s* option : shown->children) line += ' ' + Quoted(ShownLabel(option->Text("LABEL")));
            Line(1, line);
        }
        for (Object_s* child : std::vector(frame.children))
            if (!child->Is("toolbar") || IsToolbarShown(*child)) Thing(*child, 1);
        for (const auto& [field, shown] : state.status)
            if (!shown.empty()) Line(1, "status " + field + " = " + Quoted(shown));
    }

private:
    void Thing(Object_s& object, int depth) {
        // Leaving here drops everything beneath the object too, whatever the switches of its
        // children say.
        if (!object.Switch("VISIBLE", true) || !object.Switch("MANAGED", true)) return;
        const bool isLayout = object.Is("dialog") || object.Is("row") || object.Is("container") || object.Is("maincontainer") ||
                              object.Is("bulletinboard") || object.Is("tabbedwindow");
        // Layout objects write no line and pass their own depth on, so regrouping fields in rows
        // or containers does not alter the indentation.
        if (isLayout) return Children(object, depth);
        if (object.Is("optionbutton") || object.Is("column") || object.Is("separator") || object.Is("bitmap")) return;

        std::string line = *object.cls + ' ' + object.Name();
        std::string label = object.Text("LABEL");
        // An object without a label of its own borrows that of its action, if it has one.
        if (const Object_s* action = label.empty() ? ActionOf(object) : nullptr) label = action->Text("LABEL");
        if (!label.empty() && !object.Is("textlabel")) line += ' ' + Quoted(ShownLabel(label));
        if (object.Is("checkbutton"))
            line += std::get<int32_t>(ValueOf(object).value) ? " = on" : " = off";
        else if (object.Is("checkoption"))
            line += CheckValue(object) ? " = on" : " = off";
        else if (HoldsValue(object))
            line += " = " + Quoted(ShownText(object));
        if (object.Is("tabbeditem") && IsShownTab(object)) line += " (shown)";
        if (!object.Switch("SENSITIVE", true) || !IsEntryEnabled(object)) line += " (greyed)";
        if (object.Is("workarea") && object.state) line += Area(static_cast<const WorkArea_s&>(*object.state));
        Line(depth, line);
        // Rows replace the children here: the columns of a table appear as its header line
        // instead.
        if (HoldsRows(object)) return Rows(object, depth + 1);
        if (object.Is("treecontrol")) return TreeRows(TreeOf(object), 0, depth + 1);
        if (!object.Is("optionmenu")) Children(object, depth + 1);
    }

    // With no CURRENTITEM set, the first child counts as the shown tab.
    static bool IsShownTab(const Object_s& item) {
        const std::string current = item.parent->Text("CURRENTITEM");
        return current.empty() ? item.parent->children.front() == &item : current == item.Name();
    }

    static std::string Area(const WorkArea_s& workarea) {
        if (workarea.isExternal) return " (external)";
        char area[128];
        // %g keeps six significant digits, so 1234567 is written as 1.23457e+06.
        std::snprintf(area, sizeof area, " (%g, %g) - (%g, %g)", workarea.area[0], workarea.area[1], workarea.area[2], workarea.area[3]);
        return area;
    }

    void Rows(Object_s& field, int depth) {
        Rows_c& rows = RowsOf(field);
        const auto columns = ColumnsOf(field);
        if (!columns.empty()) {
            std::string header;
            for (const Object_s* column : columns) header += (header.empty() ? "  " : " | ") + ShownLabel(column->Text("LABEL"));
            Line(depth, header);
        }
        // Positions start at 1, so the extra element leaves index 0 unused. The selection comes as
        // slots and has to be converted to positions first.
        std::vector<bool> selected(rows.Count() + 1);
        for (const uint32_t slot : rows.Selection()) selected[rows.PositionOf(slot)] = true;
        for (int position = 1; position <= std::min(rows.Count(), mostRows); ++position) {
            std::string line;
            for (Object_s* column : columns) line += (line.empty() ? "" : " | ") + CellText(field, position, *column);
            if (columns.empty()) line = rows.Text(position);
            Line(depth, (selected[position] ? "* " : "  ") + line);
        }
        if (rows.Count() > mostRows) Line(depth, "  and " + std::to_string(rows.Count() - mostRows) + " more");
    }

    // Parent 0 holds the top rows. Only open rows are descended into, one level deeper each time.
    // An open, selected row "Part" with checked 2 reads "-* [x] Part", a closed, unselected one
    // without a check "+ Part".
    void TreeRows(const Tree_s& tree, int parent, int depth) {
        for (const int id : tree.rows.at(parent).children) {
            const TreeRow_s& row = tree.rows.at(id);
            const char* state = !row.CanOpen() ? " " : row.isOpen ? "-" : "+";
            const char* check = row.checked == 2 ? "[x] " : row.checked == 3 ? "[.] " : "";
            Line(depth, std::string(state) + (tree.selected == id ? "* " : " ") + check + row.text);
            if (row.isOpen) TreeRows(tree, id, depth + 1);
        }
    }
};

}  // namespace

std::string Text(std::string_view dialog, std::string_view name) {
    Object_s* shown = FindDialog(dialog);
    // When no dialog of that name is found, the same name is tried as the owner of a tool option.
    Object_s* field = shown ? FieldOf(*shown, name) : FindToolOption(dialog, name);
    if (!field) return {};
    if (field->Is("checkoption") || field->Is("toolbutton")) return std::to_string(CheckValue(*field));
    if (HoldsValue(*field)) return ShownText(*field);
    if (field->Is("treecontrol")) {
        const Tree_s& tree = TreeOf(*field);
        // A selected id of 0 means that no row is selected, which gives an empty text.
        return tree.selected ? tree.rows.at(tree.selected).text : "";
    }
    if (HoldsRows(*field)) {  // the first selected row
        Rows_c& rows = RowsOf(*field);
        if (rows.Selection().empty()) return {};
        const int position = rows.PositionOf(rows.Selection().front());
        if (field->Is("list")) return rows.Text(position);
        std::string text;
        for (Object_s* column : ColumnsOf(*field)) text += (text.empty() ? "" : " | ") + CellText(*field, position, *column);
        return text;
    }
    return ShownLabel(field->Text("LABEL"));
}

std::string Dump(std::string_view name) {
    const Object_s* frame = FindFrame(name);
    // Must precede Frame, which relies on the state being there.
    if (!FrameState(frame)) return {};
    Dump_c dump;
    dump.Frame(*frame);
    return dump.text;
}

}  // namespace fenestra::drive

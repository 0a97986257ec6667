// What the user does in dialogs.

#include <algorithm>

#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/rows.h"
#include "user.h"

using namespace fenestra;
using std::to_string;

namespace {

// The kinds that UseField can work on, apart from buttons.
bool isInput(const Object_s& object) {
    return std::ranges::any_of(std::array{"text", "checkbutton", "optionmenu", "scale", "tabbeditem", "list", "table", "treecontrol"},
                               [&](const char* kind) { return object.Is(kind); });
}
// Menus count only if they are editable; without the attribute they are not.
bool takesText(const Object_s& object) { return object.Is("text") || (object.Is("optionmenu") && object.Switch("EDITABLE", false)); }
bool isButton(const Object_s& object) { return object.Is("pushbutton"); }
// Buttons that are likely to make use of what has been entered. VisitDialog prefers them in its
// last turn.
bool usesValues(const Object_s& object) {
    const std::string label = ShownLabel(object.Text("LABEL"));
    return isButton(object) && (label == "OK" || label == "Apply" || label == "Modify" || label == "Create");
}

}  // namespace

// Fills in fields for up to 11 turns, with a button in about 15 of 100, and keeps the last turn
// for a button. A dialog that is still open at the end is closed in 40 of 100 cases; otherwise it
// stays for DoSomething to come back to.
void User_c::VisitDialog(const std::string& name) {
    session.tally.dialogs.insert(name);
    for (int turns = dice.Between(1, 12); turns > 0; --turns) {
        // Looked up anew in each turn, because the turn before may have closed the dialog.
        Object_s* dialog = std::ranges::count(openDialogs(), name) ? FindDialog(name) : nullptr;
        if (!dialog) return;
        // Checked before each use, so that no button is pushed while a field holds such a path.
        if (LeadsOutside(*dialog)) return void(session.Do({"close", name}));
        Objects_t fields = turns == 1 && dice.Percent(70) ? objectsBelow(*dialog, usesValues) : Objects_t();
        // Also the way out if the last turn finds no button of the preferred kind.
        if (fields.empty()) fields = objectsBelow(*dialog, turns == 1 || dice.Percent(15) ? isButton : isInput);
        if (!fields.empty()) UseField(name, *dice.OneOf(fields));
    }
    if (Object_s* dialog = FindDialog(name); dialog && (dice.Percent(40) || LeadsOutside(*dialog))) session.Do({"close", name});
}

// The fence would hold, but the script is also played without one, and what other folders contain is not the same in the next run.
bool User_c::LeadsOutside(Object_s& dialog) const {
    // With the folder "/tmp/run", "/tmp/run/a" stays inside, while "/tmp/run2/a" and
    // "/tmp/run/../a" lead outside. The slash added to the folder is what tells "run" from "run2".
    return std::ranges::any_of(objectsBelow(dialog, takesText), [&](Object_s* field) {
        const std::string text = ShownText(*field);
        return text.starts_with('/') && (!text.starts_with(session.folder + '/') || text.find("..") != std::string::npos);
    });
}

void User_c::UseField(const std::string& dialog, Object_s& field) {
    const std::string name = field.Name();
    if (isButton(field))
        session.Do({"push", dialog, name});
    else if (field.Is("tabbeditem"))
        session.Do({"tab", dialog, name});
    else if (HoldsRows(field))
        UseRows(dialog, field);
    else if (field.Is("treecontrol"))
        UseTree(dialog, field);
    else
        session.Do({"set", dialog, name, Value(field)});
}

// Rows are numbered from 1. Of 100 rolls 8 go to a header, 22 to a cell, 15 to a selection with
// two row numbers, 40 to a single row and 15 activate one. Without columns the first 30 also
// select with two numbers.
void User_c::UseRows(const std::string& dialog, Object_s& field) {
    const std::string name = field.Name();
    const int count = RowsOf(field).Count(), choice = dice.Between(1, 100);
    // With no rows there is no number to roll below.
    if (count == 0) return;
    const std::string row = to_string(dice.Between(1, count));
    const Objects_t columns = ColumnsOf(field);
    if (choice <= 30 && !columns.empty()) {
        Object_s& column = *dice.OneOf(columns);
        choice <= 8 ? session.Do({"header", dialog, name, column.Name()})
                    : session.Do({"cell", dialog, name, row, column.Name(), Value(column)});
    } else if (choice <= 45) {
        session.Do({"select", dialog, name, row, to_string(dice.Between(1, count))});
    } else {
        session.Do({choice <= 85 ? "select" : "activate", dialog, name, row});
    }
}

void User_c::UseTree(const std::string& dialog, Object_s& field) {
    const Tree_s& tree = TreeOf(field);
    std::string path;
    // Row 0 is the root, which is not part of the path. The first step down is certain, each
    // further one has a chance of 70 in 100, and a row without children ends the walk. So the path
    // is empty only if the root has no children.
    for (int row = 0; !tree.rows.at(row).children.empty() && (row == 0 || dice.Percent(70));) {
        row = dice.OneOf(tree.rows.at(row).children);
        path += '/' + tree.rows.at(row).text;
    }
    if (path.empty()) return;
    session.Do(
        {"tree", dialog, field.Name(), dice.OneOf({"select", "select", "open", "shut", "check", "uncheck", "edit"}), path.substr(1), "A"});
}

// For a field or a column: mostly sound, now and then odd. Never a path that leads out of a folder.
std::string User_c::Value(Object_s& field) {
    if (field.Is("checkbutton")) return to_string(dice.Between(0, 1));
    const Objects_t items = objectsBelow(field, [](const Object_s& object) { return object.Is("optionbutton"); });
    // An editable menu takes one of its own entries half of the time, and typed text otherwise.
    if (!items.empty() && (!takesText(field) || dice.Percent(50))) {
        const Object_s& item = *dice.OneOf(items);
        // An entry without a name is addressed by its label.
        return item.Name().empty() ? item.Text("LABEL") : item.Name();
    }
    if (field.Name().ends_with("copies")) return dice.OneOf({"1", "2", "3", "10", "0", "-1", "2147483647"});  // thousands are only slow
    if (dice.Percent(4)) return std::string(dice.OneOf({30, 90, 300, 3000}), dice.OneOf({'9', 'W'}));
    // Comes before the look at the type, so fields for numbers get words and broken numbers too.
    if (dice.Percent(20))
        return dice.OneOf({"",    " ",          "0",           "-1",          "-500",   "0.0001",     "1e9",  "1e300",
                           "nan", "2147483647", "-2147483648", "99999999999", "%s%n%d", "Träger ÄÖ€", "a\"b", "a;b'c",
                           "*",   "0*0",        "-3*100",      "1/0",         "PL0*0",  "HE",         "D-5"});
    if (TypeOf(field) != Type_e::Text) return dice.OneOf({"1", "2", "3", "5", "10", "45", "90", "100", "250", "1000", "3000"});
    // The name of the field hints at what it takes: "prof" is tried before "mat", and anything
    // else gets numbers, lists of distances or plain words.
    const std::string name = field.Name();
    if (name.find("prof") != std::string::npos) return dice.OneOf({"HE300A", "IPE200", "PL10*200", "D20", "400*400", "L100*10", "PL12"});
    if (name.find("mat") != std::string::npos) return dice.OneOf({"S235JR", "S355J2", "C30/37"});
    return dice.OneOf({"1", "3", "100", "1000", "0 3000 6000", "0 3*2000", "2*150", "A B C", "A", "hall", "standard"});
}

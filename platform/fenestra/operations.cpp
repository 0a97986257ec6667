/*
 * Runs a user operation given as a verb and its arguments, and tells in words why one cannot run.
 * The table verbs maps each verb to the place it needs and the function that does it. Run tests in
 * a fixed order: FlawOf looks at the words, QuestionBefore at waiting questions, IsPlaceOpen at
 * the dialog or work area; then the verb runs. WhyNot goes through these tests in the same order
 * and ends with a sentence for the verb. WithRowsByText replaces row numbers by texts, which RowOf
 * turns back into rows.
 */
#include <algorithm>
#include <array>
#include <optional>

#include "fenestra/drive.h"
#include "fenestra/gestures.h"
#include "fenestra/inside/actions.h"
#include "fenestra/inside/callbacks.h"
#include "fenestra/inside/current.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/guests.h"
#include "fenestra/inside/rows.h"
#include "fenestra/inside/toolbars.h"
#include "fenestra/inside/workarea_state.h"
#include "fenestra/overview.h"
#include "fenestra/refusals.h"
#include "fenestra/screen.h"
#include "fenestra/workareas.h"
#include "fundora/text.h"
#include "os/process.h"

// User operations as data: what the observers were told can be run again.

namespace fenestra::drive {
namespace {

// Reads arguments in whatever type the function needs. One past the end is an empty text or 0, so
// optional arguments need no test. It keeps only a reference, so the values must outlive it.
class Arguments_c {
public:
    explicit Arguments_c(const std::vector<Value_t>& values) : values(values) {}

    size_t Count() const { return values.size(); }
    // A bool becomes 1 or 0, and a double gets six decimals, so 2.5 reads as 2.500000.
    std::string Text(size_t i) const {
        if (i >= values.size()) return {};
        if (const auto text = std::get_if<std::string>(&values[i])) return *text;
        if (const auto on = std::get_if<bool>(&values[i])) return *on ? "1" : "0";
        if (const auto number = std::get_if<int64_t>(&values[i])) return std::to_string(*number);
        std::string text = std::to_string(std::get<double>(values[i]));
        return text;
    }
    // A text goes through strtod, which makes 0 of one that is no number; FlawOf catches such
    // words only for the arguments it knows to be numbers.
    double Number(size_t i) const {
        if (i >= values.size()) return 0;
        if (const auto number = std::get_if<double>(&values[i])) return *number;
        if (const auto number = std::get_if<int64_t>(&values[i])) return static_cast<double>(*number);
        if (const auto on = std::get_if<bool>(&values[i])) return *on;
        return std::strtod(std::get<std::string>(values[i]).c_str(), nullptr);
    }
    int Whole(size_t i) const { return static_cast<int>(Number(i)); }
    int Button(size_t i) const { return i < values.size() ? Whole(i) : 1; }  // the left one goes without saying
    ModelPoint_t Point(size_t i) const { return {Number(i), Number(i + 1), Number(i + 2)}; }
    bool IsIn3d() const {
        const WorkArea_s* shown = DisplayedWorkArea(Text(0));
        return shown && shown->isExternal;
    }

private:
    const std::vector<Value_t>& values;
};

bool SetField(const Arguments_c& a) {  // by the field's class
    Object_s* dialog = FindDialog(a.Text(0));
    const Object_s* field = dialog ? SearchObject(*dialog, {}, a.Text(1)) : nullptr;
    if (!field) return false;
    // The word on reads as number 0 and so needs the second test; any number but 0 switches on.
    if (field->Is("checkbutton")) return SetCheck(a.Text(0), a.Text(1), a.Number(2) != 0 || a.Text(2) == "on");
    // What Choose does not take falls through to TypeInto.
    if (field->Is("optionmenu") && Choose(a.Text(0), a.Text(1), a.Text(2))) return true;
    if (field->Is("scale")) return DragScale(a.Text(0), a.Text(1), a.Whole(2));
    return TypeInto(a.Text(0), a.Text(1), a.Text(2)) == Typed_e::Taken;
}

// Goes down one level for each text that begins the path. With rows a and a/b and the path a/b/c,
// row a is tried with b/c first; if that fails, row a/b is tried with c. The answer is 0 for none,
// which is the number RunTree starts from and so no row that can be found.
int FindTreePath(const Tree_s& tree, int parent, std::string_view path) {  // texts may contain the separator themselves
    for (const int id : tree.rows.at(parent).children) {
        const std::string& text = tree.rows.at(id).text;
        if (path == text || path == tools::Trimmed(text)) return id;
        // The path is longer than the text here, as equal ones have returned above, so the index
        // is in range.
        if (path.starts_with(text) && path[text.size()] == '/')
            if (const int below = FindTreePath(tree, id, path.substr(text.size() + 1))) return below;
    }
    return 0;
}

bool RunTree(const Arguments_c& a) {
    const std::string dialog = a.Text(0), tree = a.Text(1), what = a.Text(2);
    Object_s* shown = FindDialog(dialog);
    Object_s* field = shown ? SearchObject(*shown, "treecontrol", tree) : nullptr;
    const int row = field ? FindTreePath(TreeOf(*field), 0, a.Text(3)) : 0;
    if (!row) return false;
    if (what == "select") return SelectTreeRow(dialog, tree, row);
    if (what == "activate") return ActivateRow(dialog, tree, row);
    if (what == "open" || what == "shut") return OpenTreeRow(dialog, tree, row, what == "open");
    if (what == "check" || what == "uncheck") return CheckTreeRow(dialog, tree, row, what == "check");
    if (what != "edit") return false;
    const bool isSelected = TreeOf(*field).selected == row || SelectTreeRow(dialog, tree, row);  // a person clicks it first
    return isSelected && EditTreeRow(dialog, tree, row, a.Text(4));
}

// True means that the handler was called, whatever it did.
bool RunCallback(const Arguments_c& a) {
    const da_handler_t handler = da_findcallback(a.Text(0).c_str());
    if (!handler) return false;
    const std::string name = a.Text(0), parameter = a.Text(1);
    if (CommandsWithStep(name).empty())
        da_call(handler, DA_ACTION, {0, Place(name), 0, Place(parameter)});
    else
        CallStep(handler, parameter);
    return true;
}

bool RunNamedAction(const Arguments_c& a) {  // an action's own parameter may have been another one then
    const Object_s* action = SearchRoot("action", a.Text(0));
    if (!action || !IsEntryEnabled(*action)) return false;
    const std::string parameter = a.Text(1);
    // The action's command is started directly when the given parameter differs from its present
    // one; with the same parameter or none RunAction takes the usual way.
    if (a.Count() > 1 && action->Find("COMMAND") && parameter != action->Text("COMMANDPARAMETER"))
        return das_startcommand(action->Text("COMMAND").c_str(), parameter.c_str()) == FNK_ERROR_OK;
    return RunAction(a.Text(0));
}

// By its number or its text. In a table that of any cell: the first column that has such a text decides. -1 none, or several.
int RowOf(const Arguments_c& a, size_t i) {
    // A number is taken as it stands, without a look at the table, so a row whose text is a number
    // can only be meant by its position.
    if (tools::ReadNumber(a.Text(i))) return a.Whole(i);
    Object_s* dialog = FindDialog(a.Text(0));
    Object_s* field = dialog ? SearchObject(*dialog, {}, a.Text(1)) : nullptr;
    if (!field || !HoldsRows(*field)) return -1;
    std::vector<Object_s*> columns = ColumnsOf(*field);
    if (columns.empty()) columns.push_back(nullptr);  // a list
    for (Object_s* column : columns) {
        int found = -1, count = 0;
        for (int row = 1; row <= RowsOf(*field).Count(); ++row) {
            const std::string text = column ? CellText(*field, row, *column) : RowsOf(*field).Text(row);
            if (text != a.Text(i) && !text.starts_with(a.Text(i) + "  ")) continue;  // "part_list   (firm)"
            found = row;
            ++count;
        }
        // Two matches in one column give -1 even if a later column would have a single one.
        if (count) return count == 1 ? found : -1;
    }
    return -1;
}

// A text is used only if RowOf leads from it back to the same row; else the number stays. Of
// "part_list   (firm)" the part before the first two spaces is tried. Dialog and name must hold
// strings, or std::get throws.
Value_t TextOfRow(const Value_t& dialog, const Value_t& name, int row) {
    Object_s* const shown = FindDialog(std::get<std::string>(dialog));
    Object_s* const field = shown ? SearchObject(*shown, {}, std::get<std::string>(name)) : nullptr;
    if (!field || !HoldsRows(*field) || row < 1 || row > RowsOf(*field).Count()) return int64_t{row};
    std::vector<Object_s*> columns = ColumnsOf(*field);
    if (columns.empty()) columns.push_back(nullptr);
    for (Object_s* column : columns) {
        const std::string whole = column ? CellText(*field, row, *column) : RowsOf(*field).Text(row),
                          text = whole.substr(0, whole.find("  "));
        const std::vector<Value_t> words{dialog, name, text};
        if (!text.empty() && !tools::ReadNumber(text) && RowOf(Arguments_c(words), 2) == row) return text;
    }
    return int64_t{row};
}

bool IsButtonWithKeys(double button, double keys) {
    constexpr double buttons[] = {1, 2, 3}, heldKeys[] = {0, 4, 8, 12};  // Shift, Ctrl, both
    return std::ranges::count(buttons, button) && std::ranges::count(heldKeys, keys);
}

// Each point has its Z, or both lie at 0: WORKAREA X Y X Y [BUTTON KEYS], WORKAREA X Y Z X Y Z [BUTTON KEYS]
bool DragIn3d(const Arguments_c& a) {
    // Seven arguments fit both forms. In view 0 0 10 10 1 4 the last two are a button and keys, so
    // the points are 0 0 0 and 10 10 0. In view 0 0 5 10 10 5 the second 10 is no button, so each
    // point has its own Z.
    constexpr size_t whole = 7;
    if (a.Count() > whole || (a.Count() == whole && !IsButtonWithKeys(a.Number(5), a.Number(6))))
        return DragPoints(a.Text(0), a.Point(1), a.Point(4), a.Button(7), a.Whole(8));
    return DragPoints(a.Text(0), {a.Number(1), a.Number(2), 0}, {a.Number(3), a.Number(4), 0}, a.Button(5), a.Whole(6));
}

struct Verb_s {
    const char* name;
    // FlawOf counts these words, and a word of one letter or NUMBER asks for a number; the text is
    // also shown in its messages.
    std::string_view arguments;  // those that it needs
    enum { Anywhere, InDialog, InWorkArea } place;
    // Null only for value, which Run handles before it gets here. The lambdas must not capture
    // anything, or they would not convert to this pointer.
    bool (*run)(const Arguments_c&);
};

constexpr auto rows = [](const Arguments_c& a, size_t from) {
    std::vector<int> positions;
    for (size_t i = from; i < a.Count(); ++i) positions.push_back(RowOf(a, i));
    return positions;
};

const std::array verbs{
    Verb_s{"push", "DIALOG BUTTON", Verb_s::InDialog, [](const Arguments_c& a) { return PressButton(a.Text(0), a.Text(1)); }},
    Verb_s{"set", "DIALOG FIELD VALUE", Verb_s::InDialog, SetField},
    Verb_s{"value", "DIALOG FIELD", Verb_s::InDialog, nullptr},  // it answers a text: see Run
    Verb_s{"tab", "DIALOG TAB", Verb_s::InDialog, [](const Arguments_c& a) { return ShowTab(a.Text(0), a.Text(1)); }},
    Verb_s{"close", "FRAME", Verb_s::Anywhere, [](const Arguments_c& a) { return CloseFrame(a.Text(0)); }},
    Verb_s{"select", "DIALOG LIST", Verb_s::InDialog, [](const Arguments_c& a) { return SelectRows(a.Text(0), a.Text(1), rows(a, 2)); }},
    Verb_s{"activate", "DIALOG LIST ROW", Verb_s::InDialog,  // row 0: Enter in a text field
           [](const Arguments_c& a) {
               // A text without a row gives -1, not 0, and so is not taken for Enter.
               const int row = RowOf(a, 2);
               return row ? ActivateRow(a.Text(0), a.Text(1), row) : EnterText(a.Text(0), a.Text(1));
           }},
    Verb_s{"cell", "DIALOG TABLE ROW COLUMN TEXT", Verb_s::InDialog,
           [](const Arguments_c& a) { return EditCell(a.Text(0), a.Text(1), RowOf(a, 2), a.Text(3), a.Text(4)); }},
    Verb_s{"header", "DIALOG TABLE COLUMN", Verb_s::InDialog,
           [](const Arguments_c& a) { return PressHeader(a.Text(0), a.Text(1), a.Text(2)); }},
    Verb_s{"tree", "DIALOG TREE HOW PATH", Verb_s::InDialog, RunTree},
    Verb_s{"action", "NAME", Verb_s::Anywhere, RunNamedAction},
    Verb_s{"callback", "NAME", Verb_s::Anywhere, RunCallback},
    Verb_s{"menu", "MENU PATH", Verb_s::Anywhere, [](const Arguments_c& a) { return ChooseMenu(a.Text(0), a.Text(1)); }},
    Verb_s{"openpopup", "PLACE", Verb_s::Anywhere, [](const Arguments_c& a) { return !OpenPopup(a.Text(0), a.Text(1)).empty(); }},
    Verb_s{"popup", "ENTRY", Verb_s::Anywhere, [](const Arguments_c& a) { return ChoosePopup(a.Text(0)); }},
    Verb_s{"option", "FRAME OPTION VALUE", Verb_s::Anywhere,
           [](const Arguments_c& a) { return SetToolOption(a.Text(0), a.Text(1), a.Text(2)); }},
    Verb_s{"toolproperties", "TOOLBAR BUTTON", Verb_s::Anywhere,
           [](const Arguments_c& a) { return DoubleClickToolButton(a.Text(0), a.Text(1)); }},
    Verb_s{"pick", "WORKAREA X Y Z", Verb_s::InWorkArea,
           [](const Arguments_c& a) { return Pick(a.Text(0), a.Number(1), a.Number(2), a.Number(3), a.Button(4), a.Whole(5)); }},
    Verb_s{"doubleclick", "WORKAREA X Y", Verb_s::InWorkArea,
           [](const Arguments_c& a) {
               return a.IsIn3d() ? DoubleClickPoint(a.Text(0), a.Point(1))
                                 : DoubleClick(a.Text(0), a.Number(1), a.Number(2), a.Button(3), a.Whole(4));
           }},
    Verb_s{"drag", "WORKAREA X Y X Y", Verb_s::InWorkArea,
           [](const Arguments_c& a) {
               return a.IsIn3d() ? DragIn3d(a)
                                 : Drag(a.Text(0), a.Number(1), a.Number(2), a.Number(3), a.Number(4), a.Button(5), a.Whole(6));
           }},
    Verb_s{"key", "NUMBER", Verb_s::Anywhere, [](const Arguments_c& a) { return Key(a.Whole(0), true) && Key(a.Whole(0), false); }},
    Verb_s{"answer", "PIECE NUMBER", Verb_s::Anywhere,
           [](const Arguments_c& a) {
               // True says that the answer was handed over, not that a question took it.
               Answer(a.Text(0), a.Whole(1));
               return true;
           }},
    Verb_s{"file", "PIECE PATH", Verb_s::Anywhere,
           [](const Arguments_c& a) {
               AnswerFile(a.Text(0), a.Text(1));
               return true;
           }},
    Verb_s{"colour", "R G B", Verb_s::Anywhere,
           [](const Arguments_c& a) {
               AnswerColour("", a.Whole(0), a.Whole(1), a.Whole(2));
               return true;
           }},
    Verb_s{"font", "FACE", Verb_s::Anywhere,
           [](const Arguments_c& a) {
               AnswerFont("", a.Text(0));
               return true;
           }},
};

// Null for an unknown verb; Run and WhyNot use the result without a test because FlawOf has
// refused those before.
const Verb_s* VerbOf(const Operation_s& operation) {
    const auto found = std::ranges::find(verbs, operation.verb, &Verb_s::name);
    return found == verbs.end() ? nullptr : &*found;
}

// State 3 counts as open for frames and work areas alike. A verb for anywhere passes without a
// test.
bool IsPlaceOpen(const Verb_s& verb, const std::string& place) {
    if (verb.place == Verb_s::InDialog) return StateOfFrame(place) == 3;
    return verb.place != Verb_s::InWorkArea || daw_getworkareastate(place.c_str()) == 3;
}

std::string Quoted(const std::string& text) { return '"' + text + '"'; }

std::string WhatItTakes(const Object_s& field) {  // of a list
    constexpr size_t most = 30;
    std::string items;
    // This goes on counting past the limit so that the end can say there are others: with 31
    // labels 30 are listed. The result begins with a semicolon because it is hung onto a sentence.
    size_t count = 0;
    for (const Object_s* item : field.children) {
        const std::string label = item->Is("optionbutton") ? std::string(ShownLabel(item->Text("LABEL"))) : "";
        if (!label.empty() && ++count <= most) items += (items.empty() ? "" : ", ") + Quoted(label);
    }
    return items.empty() ? "" : "; it takes " + items + (count > most ? " and others" : "");
}

std::string WhatCellTakes(const Arguments_c& a) {
    Object_s* const dialog = FindDialog(a.Text(0));
    Object_s* const table = dialog ? SearchObject(*dialog, {}, a.Text(1)) : nullptr;
    const Object_s* const column = table ? FindColumn(*table, a.Text(3)) : nullptr;
    return column ? WhatItTakes(*column) : "";
}

// What the place lacks that the operation names.
std::string WhatIsMissing(const std::string& verb, const Arguments_c& a) {
    const std::string first = Quoted(a.Text(0)), second = Quoted(a.Text(1)), third = Quoted(a.Text(2));
    // With the rows a, b and c this reads: no row "a", or no row "b", "c". It names them all, as
    // it is not known here which one failed.
    std::string rows = "no row " + third;
    for (size_t i = 3; i < a.Count(); ++i) rows += (i == 3 ? ", or no row " : ", ") + Quoted(a.Text(i));
    if (verb == "select" || verb == "activate")
        return second + " has " + rows + "; rows go by a text that no other row has there, or by numbers from 1 in the order of \"show " +
               a.Text(0) + '"';
    if (verb == "tree") return second + " shows no row " + Quoted(a.Text(3)) + " to " + a.Text(2);
    if (verb == "header") return second + " has no column " + third;
    if (verb == "cell")
        return second + " has no cell in row " + a.Text(2) + ", column " + Quoted(a.Text(3)) + ", that takes " + Quoted(a.Text(4)) +
               WhatCellTakes(a);
    if (verb == "menu") return first + " has no entry " + second + " that can be chosen now";
    if (verb == "popup") return "no context menu with an entry " + first + " is open";
    if (verb == "openpopup") return first + " has no context menu now";
    if (verb == "option") return first + " has no option " + second + " that takes " + third;
    if (verb == "doubleclick" && a.IsIn3d()) return "a rendered view takes a point that it shows: X Y Z";
    if (verb == "drag" && a.IsIn3d()) return "a rendered view takes two points that it shows: X Y X Y or X Y Z X Y Z, and [BUTTON KEYS]";
    if (verb == "toolproperties") return first + " has no button " + second + " with properties";
    // Reached by verbs without a sentence above, such as push or key.
    return "a user could not do that now";
}

}  // namespace

// Texts still find their rows after the order has changed. select may have many rows, activate and
// cell have just one as the third argument; a text, or a number whose row has no text of its own,
// stays as it is.
Operation_s WithRowsByText(Operation_s operation) {
    constexpr size_t first = 2, most = 20;  // of many rows the user has meant all that were there
    const bool areMany = operation.verb == "select";
    // With more than 20 rows, that is over 22 arguments, the numbers stay.
    if ((!areMany && operation.verb != "activate" && operation.verb != "cell") || operation.arguments.size() > first + most)
        return operation;
    const size_t end = areMany ? operation.arguments.size() : std::min(first + 1, operation.arguments.size());
    for (size_t i = first; i < end; ++i)
        if (const auto* row = std::get_if<int64_t>(&operation.arguments[i]))
            operation.arguments[i] = TextOfRow(operation.arguments[0], operation.arguments[1], static_cast<int>(*row));
    return operation;
}

Run_e Run(const Operation_s& operation, Value_t* result) {
    // This comes first because VerbOf may be used without a test only after it, and the functions
    // of the table rely on the needed arguments being there.
    if (!FlawOf(operation).empty() || !QuestionBefore(operation).empty()) return Run_e::Failed;
    const Verb_s* verb = VerbOf(operation);
    const Arguments_c a(operation.arguments);
    // NotYet differs from Failed: the place may still open, so the caller can try again.
    if (!IsPlaceOpen(*verb, a.Text(0))) return Run_e::NotYet;
    // Only reads, so it needs neither the guest test nor a function from the table.
    if (operation.verb == "value") {
        Object_s* dialog = FindDialog(a.Text(0));
        if (dialog && !FieldOf(*dialog, a.Text(1))) return Run_e::Failed;
        if (result) *result = Text(a.Text(0), a.Text(1));
        return Run_e::Done;
    }
    // Must come before the verb, since WhyGuestWasRefused is asked after it.
    BeginGuestOperation();
    // close has no place to be tested, but its first argument is a frame too, so RefuseToGuest has
    // to look at it.
    const bool isInDialog = verb->place == Verb_s::InDialog || operation.verb == "close";
    // A refused guest never reaches the verb. A verb that says it is done still fails if a refusal
    // came up while it ran.
    const bool isDone = !(isInDialog && RefuseToGuest(FindFrame(a.Text(0)))) && verb->run(a) && WhyGuestWasRefused().empty();
    if (result) *result = isDone;
    return isDone ? Run_e::Done : Run_e::Failed;
}

// Gives a line for each button, written as the push operation that answers with it.
std::string WithItsAnswers(const OpenQuestion_s& question) {
    std::string text = question.text;
    for (const Named_s& button : question.buttons) text += "\n  push " + question.dialog + ' ' + button.name + "   for " + button.label;
    return text;
}

std::string QuestionBefore(const Operation_s& operation) {
    // These pass while a question waits; answer and file, for example, could otherwise be held up
    // by it.
    constexpr std::array always{"value", "key", "answer", "file", "colour", "font"};
    if (std::ranges::count(always, operation.verb)) return {};
    // An operation on a dialog with a question of its own may go on, as that is how push can
    // answer it.
    if (QuestionIn(Arguments_c(operation.arguments).Text(0))) return {};  // of several any may be answered first
    for (const Named_s& dialog : OpenDialogs())
        if (const auto question = QuestionIn(dialog.name)) return "the program waits for an answer: " + WithItsAnswers(*question);
    return {};
}

// Looks only at the words, not at what is open, so it can judge an operation before anything is
// displayed.
std::string FlawOf(const Operation_s& operation) {
    const Verb_s* verb = VerbOf(operation);
    if (!verb) return "there is no operation " + Quoted(operation.verb);
    const Arguments_c a(operation.arguments);
    const std::string form = operation.verb + ' ' + std::string(verb->arguments);
    const std::vector<std::string> needed = os::SplitCommandLine(verb->arguments);
    if (a.Count() < needed.size()) return "a word is missing: " + form;
    for (size_t i = 0; i < needed.size(); ++i) {
        // X, Y, Z, R, G and B are numbers by this rule: pick view 1 2 up is refused because up
        // stands for Z. Rows are not tested, as they may be texts.
        const bool isNumber = needed[i].size() == 1 || needed[i] == "NUMBER";
        if (isNumber && !tools::ReadNumber(a.Text(i))) return Quoted(a.Text(i)) + " is no number: " + form;
    }
    for (size_t i = needed.size(); verb->place == Verb_s::InWorkArea && i < a.Count(); ++i)  // what may follow: Z, the button, the keys
        if (!a.Text(i).empty() && !tools::ReadNumber(a.Text(i))) return Quoted(a.Text(i)) + " is no number";
    return {};
}

bool IsVerb(std::string_view verb) { return std::ranges::find(verbs, verb, &Verb_s::name) != verbs.end(); }

std::string WhyNot(const Operation_s& operation) {
    if (std::string flaw = FlawOf(operation); !flaw.empty()) return flaw;
    if (std::string question = QuestionBefore(operation); !question.empty()) return question;
    // Run asks the same after the verb, so this belongs right after the Run that failed.
    if (std::string refusal = WhyGuestWasRefused(); !refusal.empty()) return refusal;
    const Verb_s& verb = *VerbOf(operation);
    const Arguments_c a(operation.arguments);
    const std::string first = Quoted(a.Text(0)), second = Quoted(a.Text(1));
    // Only a dialog or a work area can fail here, as a verb for anywhere passes.
    if (!IsPlaceOpen(verb, a.Text(0))) return (verb.place == Verb_s::InDialog ? "no dialog " : "no work area ") + first + " is open";
    if (operation.verb == "action")
        return SearchRoot("action", a.Text(0)) ? "the action " + first + " cannot be chosen now" : "there is no action " + first;
    if (operation.verb == "callback") return "there is no callback " + first;
    if (Object_s* dialog = verb.place == Verb_s::InDialog ? FindDialog(a.Text(0)) : nullptr) {
        // In each dialog verb the second argument names something in the dialog, so this test
        // holds for all of them.
        const Object_s* field = SearchObject(*dialog, {}, a.Text(1));
        if (!field) return "the dialog has no " + second + "; \"show " + a.Text(0) + "\" tells what it has";
        if (!IsWithinReach(a.Text(0), a.Text(1))) return second + " is greyed or hidden";
        // Length goes first, since the next sentence would blame the text itself.
        if (operation.verb == "set" && IsTooLong(*field, a.Text(2)))
            return "the field " + second + " takes " + std::to_string(LongestTyped(*field)) +
                   " letters (others than A to Z may count more than once)";
        if (operation.verb == "set") return "the field " + second + " does not take " + Quoted(a.Text(2)) + WhatItTakes(*field);
    }
    return WhatIsMissing(operation.verb, a);
}

}  // namespace fenestra::drive

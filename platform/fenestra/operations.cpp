#include <array>
#include <optional>

#include "fenestra/drive.h"
#include "fenestra/inside/actions.h"
#include "fenestra/inside/callbacks.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/rows.h"
#include "fenestra/inside/toolbars.h"
#include "fenestra/workareas.h"

// User operations as data: what the observers were told can be run again.

namespace fenestra::drive {
namespace {

class Arguments_c {
public:
    explicit Arguments_c(const std::vector<Value_t>& values) : values(values) {}

    size_t Count() const { return values.size(); }
    std::string Text(size_t i) const {
        if (i >= values.size()) return {};
        if (const auto text = std::get_if<std::string>(&values[i])) return *text;
        if (const auto on = std::get_if<bool>(&values[i])) return *on ? "1" : "0";
        if (const auto number = std::get_if<int64_t>(&values[i])) return std::to_string(*number);
        std::string text = std::to_string(std::get<double>(values[i]));
        return text;
    }
    double Number(size_t i) const {
        if (i >= values.size()) return 0;
        if (const auto number = std::get_if<double>(&values[i])) return *number;
        if (const auto number = std::get_if<int64_t>(&values[i])) return static_cast<double>(*number);
        if (const auto on = std::get_if<bool>(&values[i])) return *on;
        return std::strtod(std::get<std::string>(values[i]).c_str(), nullptr);
    }
    int Whole(size_t i) const { return static_cast<int>(Number(i)); }
    int Button(size_t i) const { return i < values.size() ? Whole(i) : 1; }  // the left one goes without saying

private:
    const std::vector<Value_t>& values;
};

bool SetField(const Arguments_c& a) {  // by the field's class
    Object_s* dialog = FindDialog(a.Text(0));
    const Object_s* field = dialog ? SearchObject(*dialog, {}, a.Text(1)) : nullptr;
    if (!field) return false;
    if (field->Is("checkbutton")) return SetCheck(a.Text(0), a.Text(1), a.Number(2) != 0);
    if (field->Is("optionmenu") && Choose(a.Text(0), a.Text(1), a.Text(2))) return true;
    if (field->Is("scale")) return DragScale(a.Text(0), a.Text(1), a.Whole(2));
    return Type(a.Text(0), a.Text(1), a.Text(2));
}

int FindTreePath(const Tree_s& tree, int parent, std::string_view path) {  // texts may contain the separator themselves
    for (const int id : tree.rows.at(parent).children) {
        const std::string& text = tree.rows.at(id).text;
        if (path == text) return id;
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
    if (what == "open" || what == "shut") return OpenTreeRow(dialog, tree, row, what == "open");
    if (what == "check" || what == "uncheck") return CheckTreeRow(dialog, tree, row, what == "check");
    return what == "edit" && EditTreeRow(dialog, tree, row, a.Text(4));
}

bool RunCallback(const Arguments_c& a) {
    const da_handler_t handler = da_findcallback(a.Text(0).c_str());
    if (!handler) return false;
    const std::string name = a.Text(0), parameter = a.Text(1);
    da_call(handler, DA_ACTION, {0, Place(name), 0, Place(parameter)});
    return true;
}

bool RunNamedAction(const Arguments_c& a) {  // an action's own parameter may have been another one then
    const Object_s* action = SearchRoot("action", a.Text(0));
    if (!action || !IsEntryEnabled(*action)) return false;
    const std::string parameter = a.Text(1);
    if (a.Count() > 1 && action->Find("COMMAND") && parameter != action->Text("COMMANDPARAMETER"))
        return das_startcommand(action->Text("COMMAND").c_str(), parameter.c_str()) == FNK_ERROR_OK;
    return RunAction(a.Text(0));
}

struct Verb_s {
    const char* name;
    size_t arguments;  // at least
    enum { Anywhere, InDialog, InWorkArea } place;
    bool (*run)(const Arguments_c&);
};

constexpr auto rows = [](const Arguments_c& a, size_t from) {
    std::vector<int> positions;
    for (size_t i = from; i < a.Count(); ++i) positions.push_back(a.Whole(i));
    return positions;
};

const std::array verbs{
    Verb_s{"push", 2, Verb_s::InDialog, [](const Arguments_c& a) { return PressButton(a.Text(0), a.Text(1)); }},
    Verb_s{"set", 3, Verb_s::InDialog, SetField},
    Verb_s{"tab", 2, Verb_s::InDialog, [](const Arguments_c& a) { return ShowTab(a.Text(0), a.Text(1)); }},
    Verb_s{"close", 1, Verb_s::Anywhere, [](const Arguments_c& a) { return CloseFrame(a.Text(0)); }},
    Verb_s{"select", 2, Verb_s::InDialog, [](const Arguments_c& a) { return SelectRows(a.Text(0), a.Text(1), rows(a, 2)); }},
    Verb_s{"activate", 3, Verb_s::InDialog, [](const Arguments_c& a) { return ActivateRow(a.Text(0), a.Text(1), a.Whole(2)); }},
    Verb_s{"cell", 5, Verb_s::InDialog,
           [](const Arguments_c& a) { return EditCell(a.Text(0), a.Text(1), a.Whole(2), a.Text(3), a.Text(4)); }},
    Verb_s{"header", 3, Verb_s::InDialog, [](const Arguments_c& a) { return PressHeader(a.Text(0), a.Text(1), a.Text(2)); }},
    Verb_s{"tree", 4, Verb_s::InDialog, RunTree},
    Verb_s{"action", 1, Verb_s::Anywhere, RunNamedAction},
    Verb_s{"callback", 1, Verb_s::Anywhere, RunCallback},
    Verb_s{"menu", 2, Verb_s::Anywhere, [](const Arguments_c& a) { return ChooseMenu(a.Text(0), a.Text(1)); }},
    Verb_s{"openpopup", 1, Verb_s::Anywhere, [](const Arguments_c& a) { return !OpenPopup(a.Text(0), a.Text(1)).empty(); }},
    Verb_s{"popup", 1, Verb_s::Anywhere, [](const Arguments_c& a) { return ChoosePopup(a.Text(0)); }},
    Verb_s{"option", 3, Verb_s::Anywhere, [](const Arguments_c& a) { return SetToolOption(a.Text(0), a.Text(1), a.Text(2)); }},
    Verb_s{"pick", 4, Verb_s::InWorkArea,
           [](const Arguments_c& a) { return Pick(a.Text(0), a.Number(1), a.Number(2), a.Number(3), a.Button(4), a.Whole(5)); }},
    Verb_s{
        "drag", 5, Verb_s::InWorkArea,
        [](const Arguments_c& a) { return Drag(a.Text(0), a.Number(1), a.Number(2), a.Number(3), a.Number(4), a.Button(5), a.Whole(6)); }},
    Verb_s{"key", 1, Verb_s::Anywhere, [](const Arguments_c& a) { return Key(a.Whole(0), true) && Key(a.Whole(0), false); }},
    Verb_s{"answer", 2, Verb_s::Anywhere, [](const Arguments_c& a) { return Answer(a.Text(0), a.Whole(1)), true; }},
    Verb_s{"file", 2, Verb_s::Anywhere, [](const Arguments_c& a) { return AnswerFile(a.Text(0), a.Text(1)), true; }},
};

}  // namespace

Run_e Run(const Operation_s& operation, Value_t* result) {
    const Arguments_c arguments(operation.arguments);
    if (operation.verb == "value" && arguments.Count() >= 2) {
        if (StateOfFrame(arguments.Text(0)) != 3) return Run_e::NotYet;
        if (result) *result = Text(arguments.Text(0), arguments.Text(1));
        return Run_e::Done;
    }
    for (const Verb_s& verb : verbs) {
        if (operation.verb != verb.name) continue;
        if (arguments.Count() < verb.arguments) return Run_e::Failed;
        const std::string place = arguments.Text(0);
        if (verb.place == Verb_s::InDialog && StateOfFrame(place) != 3) return Run_e::NotYet;
        if (verb.place == Verb_s::InWorkArea && daw_getworkareastate(place.c_str()) != 3) return Run_e::NotYet;
        const bool isDone = verb.run(arguments);
        if (result) *result = isDone;
        return isDone ? Run_e::Done : Run_e::Failed;
    }
    return Run_e::Failed;
}

}  // namespace fenestra::drive

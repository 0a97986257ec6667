#include "fenestra/check.h"

#include <algorithm>
#include <array>

#include "fenestra/binding.h"
#include "fenestra/inside/tree.h"
#include "fenestra/services.h"

#pragma weak DaDialogs

namespace fenestra {
namespace {

class Findings_c {
public:
    void Add(const Object_s& object, const std::string& what) {
        std::string path;
        for (const Object_s* above = &object; above->parent; above = above->parent)
            path = *above->cls + ' ' + above->Name() + (path.empty() ? "" : ", ") + path;
        lines.push_back(path + ": " + what);
    }
    std::vector<std::string> lines;
};

template <class Visit>
void ForEachBelow(const Object_s& object, Visit visit) {
    for (const Object_s* child : object.children) {
        visit(*child);
        ForEachBelow(*child, visit);
    }
}

struct Link_s {
    const char *cls, *attribute, *target;  // what objects of a class name, and the class of that
};
constexpr std::array links{Link_s{"state", "INPUT", "input"},        Link_s{"state", "SUBCOMMAND", "subcommand"},
                           Link_s{"action", "COMMAND", "command"},   Link_s{"suboption", "ACTION", "action"},
                           Link_s{"toolbutton", "ACTION", "action"}, Link_s{"frame", "MENU", "menu"},
                           Link_s{"table", "POPUPMENU", "popupmenu"}};

bool IsStateOf(const Object_s& command, const std::string& name) {
    return name.empty() || name == "END" || name == "START" ||
           std::ranges::any_of(command.children, [&](const Object_s* state) { return state->Is("state") && state->Name() == name; });
}

bool IsTextKey(const std::string& text) {
    return std::ranges::any_of(std::array{"albl_", "lbl_", "prompt_", "tip_"}, [&](const char* start) { return text.starts_with(start); });
}

const Object_s* FindField(const Object_s& dialog, std::string_view name) {
    const Object_s* found = nullptr;
    ForEachBelow(dialog, [&](const Object_s& field) {
        if (field.Name() == name || field.Text("MEMBER") == name) found = &field;
    });
    return found;
}

}  // namespace

std::vector<std::string> FindBrokenLinks() {
    Findings_c findings;
    ForEachBelow(Root(), [&](const Object_s& object) {
        for (const auto& [cls, attribute, target] : links)
            if (const std::string name = object.Is(cls) ? object.Text(attribute) : ""; !name.empty() && !SearchRoot(target, name))
                findings.Add(object, "there is no " + std::string(target) + ' ' + name);
        const Object_s* command = object.Is("state") ? object.parent : object.Is("case") ? object.parent->parent : nullptr;
        if (command && !IsStateOf(*command, object.Text("NEXT"))) findings.Add(object, "there is no state " + object.Text("NEXT"));
        if (object.Is("group") && object.Text("TYPE") != "FIELDGROUP")
            for (int i = 0; const da_value* item = object.Find("ITEMS", i); ++i)
                if (!SearchRoot("action", ToText(*item))) findings.Add(object, "there is no action " + ToText(*item));
    });
    return findings.lines;
}

std::vector<std::string> FindUnknownToSystem() {
    Findings_c findings;
    ForEachBelow(Root(), [&](const Object_s& object) {
        for (const auto& [name, value] : object.attributes) {
            const auto text = std::get_if<std::string>(&value.content);
            if (!text || text->empty() || object.Is("string")) continue;
            if (name.ends_with("CALLBACK") && !da_findcallback(text->c_str())) findings.Add(object, "no table binds " + *text);
            if (IsTextKey(*text) && das_getstring(text->c_str()) == text->c_str()) findings.Add(object, "there is no text " + *text);
        }
    });
    for (const da_dialog_t* row = DaDialogs; row && row->dialog; ++row) {
        const Object_s* dialog = SearchRoot("dialog", row->dialog);
        if (!dialog) findings.lines.push_back("there is no dialog " + std::string(row->dialog));
        for (const da_field_t* field = row->fields; dialog && field->name; ++field)
            if (!FindField(*dialog, field->name)) findings.Add(*dialog, "there is no field " + std::string(field->name));
    }
    return findings.lines;
}

}  // namespace fenestra

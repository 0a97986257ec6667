/*
 * Decides which names the component editor accepts and makes new parameter names. The check of a
 * component name is in diaIsValidCustomComponentName, while diaCustomObjectNameChanged just passes
 * a typed name to the dialog that must judge it.
 */
#include "components/editor/component_names.h"

#include <algorithm>

#include "base/model_library.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/engine/dialog_names.h"
#include "expression/expression.h"
#include "fundora/directory.h"

namespace {

// Strings rather than single characters, because signs such as "€" can take several bytes.
constexpr const char* forbidden[] = {".", ",", ":", ";", "\t", "\"", "?", "!", "=", "<", ">", "/", "\\", "|", "*",
                                     "@", "^", "#", "¤", "£",  "$",  "€", "%", "&", "'", "~", "¨", "´",  "`"};

// A component gets an object dialog of its name. These and the dialogs of model objects are there already.
constexpr std::string_view reserved[] = {"joint", "macro", "item", "concrete_item", "rebar_splice", "task", "tab", "jointtab"};

}  // namespace

int diaCustomObjectNameChanged(const char* dialog, const char* name) {
    const DString_c receiver = dialog;
    if (diaDialogManager_c* const manager = diaGetDialogManager())
        if (receiver == "diaCustomObjectCreate" || receiver == "SaveCustomObjectAsDialog")
            manager->SendCommandValue(receiver, "COMMAND_CHECKNAME", name);
    return 0;
}

bool diaIsValidCustomComponentName(const std::string& name) {
    const auto contains = [&](const char* character) { return name.find(character) != name.npos; };
    return !name.empty() && !std::ranges::any_of(forbidden, contains) && !std::ranges::count(reserved, std::string_view(name)) &&
           !od_is_model_object_dialog(name) && tool_is_valid_filename(name) && !od_is_component_name(name);
}

bool CanFormulasName(const std::string& variable) {
    // The text must parse to an expression whose sole name is the text itself: "P1" does, while
    // "P1+P2" yields two names and fails.
    const auto parsed = expression::Expression_c::Parse(variable);
    return expression::IsReservedName(variable) || (parsed && parsed->GetNames() == std::vector{variable});  // the former is told elsewhere
}

bool MakeParameterName(DString_c& name, int& number, int category) {
    constexpr int ofModel = 1;
    // Parameters of category 1 are numbered under object 0, the others under the active editor
    // object. A free number 3 gives "MP3" or "P3".
    number = models().GetNextParameterNumber(DB_PARAMETER, category == ofModel ? 0 : models().GetActiveEditorObject());
    name = DString_c((category == ofModel ? "MP" : "P") + std::to_string(number));
    return true;
}

#include "components/editor/component_names.h"

#include <algorithm>

#include "base/model_library.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/engine/dialog_names.h"
#include "fundora/directory.h"

namespace {

constexpr const char* forbidden[] = {".", ",", ":", ";", "\t", "\"", "?", "!", "=", "<", ">", "/", "\\", "|", "*",
                                     "@", "^", "#", "¤", "£",  "$",  "€", "%", "&", "'", "~", "¨", "´",  "`"};

// A component gets an object dialog of its name.
constexpr std::string_view reserved[] = {"part",
                                         "bolt",
                                         "welding",
                                         "beam",
                                         "beamortho",
                                         "column",
                                         "twinprofile",
                                         "contourplate",
                                         "foldedplate",
                                         "rebar",
                                         "pad_footing",
                                         "strip_footing",
                                         "concrete_column",
                                         "concrete_beam",
                                         "concrete_panel",
                                         "concrete_slab",
                                         "reference",
                                         "reference_part",
                                         "project",
                                         "surfacing",
                                         "steelassembly",
                                         "precastassembly",
                                         "insituassembly",
                                         "joint",
                                         "macro",
                                         "item",
                                         "concrete_item"};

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
           !od_is_drawing_dialog_name(name) && tool_is_valid_filename(name) && !models().FindDefinition(name);
}

bool MakeParameterName(DString_c& name, int& number, int category) {
    constexpr int ofModel = 1;
    number = models().GetNextParameterNumber(DB_PARAMETER, category == ofModel ? 0 : models().GetActiveEditorObject());
    name = DString_c((category == ofModel ? "MP" : "P") + std::to_string(number));
    return true;
}

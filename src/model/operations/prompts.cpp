/*
 * Shows the status texts that tell the user what to pick, above all while a component is applied.
 * The input kinds of a custom component choose between the wording for parts and for components;
 * others go by the caller's key and the count of their class. The prompts for secondaries keep a
 * running count between calls, so a first prompt has to come before the next ones.
 */
#include "model/operations/prompts.h"

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/messages/status_message.h"
#include "base/tools/dstring.h"
#include "corpa/model/model.h"
#include "dialogs/object/current_user_joint.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/dialog_dispatch.h"
#include "model/components/component_commands.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"

int ShowPrompt(const char* key) {
    msgShowInfo("prompt", key ? key : "");
    return 1;
}

int ShowLabelPrompt(const char* label) {
    diaPrintStatusMessage(nullptr, diaGetLabelText(label));
    return 1;
}

// --- While a component is applied ----------------------------------------------------------------

namespace {

int secondary = 0, mostSecondaries = 0;  // the one that is picked now, from 1

struct Inputs_s {  // of a custom component; those that came with the program take parts
    int main = 0;
    std::vector<int> secondaries;
};

bool isComponent(int kind) { return kind == 3 || kind == 4; }

// A handle of 0 or below stands for a custom component; with a higher one the name is empty, which
// the callers take as built in.
std::string customComponent() { return dia_get_object_dialog_handle("joint") <= 0 ? dia_get_current_user_joint_name() : ""; }

Inputs_s inputsOf(const std::string& component) {
    Inputs_s inputs;
    if (!component.empty()) model::Model_i::Get()->GetInputKinds(component, inputs.main, inputs.secondaries);
    return inputs;
}

// Without a second value the [VALUE2] mark is removed from the text.
void showValues(const char* label, int value1, std::optional<int> value2 = {}) {
    std::string text = diaGetLabelText(label);
    StdStringReplaceAll(text, "[VALUE1]", std::to_string(value1));
    StdStringReplaceAll(text, "[VALUE2]", value2 ? std::to_string(*value2) : "");
    diaPrintStatusMessage(nullptr, text.c_str());
}

}  // namespace

void cmdShowMainObjectPrompt(const char* key) {
    const std::string component = customComponent();
    if (component.empty()) {
        ShowPrompt(key);
        return;
    }
    const bool hasArea = model::Model_i::Get()->IsAreaAllowed(component);
    // Where no kinds are found main stays 0, which asks for a part.
    if (isComponent(inputsOf(component).main))
        ShowLabelPrompt(hasArea ? "albl_Pick_Main_Component_or_Area" : "albl_Pick_Main_Component");
    else
        ShowLabelPrompt(hasArea ? "albl_Pick_Main_Part_or_Area" : "albl_Pick_Main_Part");
}

void cmdShowSecondaryPartsPrompt(const char* key) {
    const std::string_view asked = key ? key : "";
    const bool isOne = asked == "albl_Pick_secondary_part", isFirst = isOne || asked == "albl_Pick_secondary_parts_In_total_x_parts";
    // Other keys leave the running count as it is.
    if (!isFirst && asked != "albl_Pick_next_secondary_part") return;

    const std::vector<int> kinds = inputsOf(customComponent()).secondaries;
    if (isFirst) {
        secondary = 1;
        mostSecondaries = static_cast<int>(kinds.size());
        // The list of kinds is empty for a built-in component, so its class tells how many.
        if (!mostSecondaries) mostSecondaries = jointGetClassRepeatCount(dia_get_object_dialog_handle("joint"));
    } else if (++secondary > mostSecondaries) {
        return showValues("albl_Maximum_number_of_secondary_parts_picked", secondary, mostSecondaries);
    }
    const size_t index = secondary - 1;
    // True for an empty list too, so built-in components ask for parts.
    const bool areParts = std::ranges::all_of(kinds, [](int kind) { return kind == 2; });
    // With kinds 2 and 3 the first prompt asks for a part, in total 2, the next for a component as
    // number 2 of 2, and one more reports the maximum. The prompt for a single secondary goes by
    // the whole list: one kind other than 2 makes it ask for a component.
    const bool takesComponent = isOne ? !areParts : index < kinds.size() && isComponent(kinds[index]);
    if (!isFirst)
        showValues(takesComponent ? "albl_Pick_next_secondary_component" : "albl_Pick_next_secondary_part", secondary, mostSecondaries);
    else if (!isOne && areParts)
        showValues(key, mostSecondaries);
    else
        showValues(takesComponent ? "albl_Pick_secondary_component_In_total_x" : "albl_Pick_secondary_part_In_total_x", mostSecondaries);
}

void cmdShowPickPlanePrompt() {
    constexpr unsigned plainParts = 0x101800, plainComponents = 0x230000;  // drawn without faces to pick
    applView_t view;
    const bool isRead = applGetViewRecord(view, wrld_get_current_world());
    // Both masks have to be hit: where either parts or components still show faces, there is
    // something to pick. A view that can't be read gets the advice to change as well.
    if (!isRead || (view.flags_c & plainParts && view.flags_c & plainComponents))
        ShowLabelPrompt("albl_Change_to_rendered_presentation_to_select_clip_plane");
    else
        ShowPrompt("Pick_plane");
}

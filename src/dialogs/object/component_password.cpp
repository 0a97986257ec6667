/*
 * Asks for a component's password and opens the custom component editor when it is right.
 * componentPasswordAsk shows the dialog and notes the component in pendingComponent; the OK and
 * Cancel callbacks run later and learn from there which one was meant, and both clear it.
 */
#include <cstdint>
#include <string>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/object/component_editor_views.h"
#include "dialogs/questions/question.h"
#include "model/components/component_editor.h"

namespace {

constexpr const char* dialogName = "diaComponentPassword";
std::string pendingComponent;

void tellInvalid() {
    diaQuestion_c question;
    question.SetTitle("albl_ComponentProtected");
    question.SetMessage("albl_InvalidPassword");
    question.SetThirdText("warning");
    question.SetButton1("albl__OK", 1);
    question.Ask();
}

int diaComponentPasswordOkPCB(const char* dialog) {
    // Taken and cleared in one step, so that no early return below leaves a component pending.
    const std::string component = std::exchange(pendingComponent, {});
    std::string typed;
    {
        // The inner block ends this scope before the dialog is deleted.
        const diaCurrentDialogScope_c scope{dialog};
        if (!scope || !diaFieldGetString("PasswordTextField", typed)) return 0;
        diaFieldSetString("PasswordTextField", "");  // the kit keeps what its fields hold
    }
    diaDeleteKitDialog(dialog);
    if (!models().HasPassword(component)) return 0;
    if (models().CheckPassword(component, typed))
        jointOpenCustomComponentEditor(component.c_str());
    else
        tellInvalid();
    return 0;
}

int diaComponentPasswordCancelPCB() {
    pendingComponent.clear();
    return 0;
}

}  // namespace

DA_CALLBACK(diaComponentPasswordOkPCB);
DA_CALLBACK(diaComponentPasswordCancelPCB);

int componentPasswordAsk(const std::string& component) {
    // The component is noted only once the dialog is shown; a failure leaves pendingComponent as
    // it was.
    if (!diaShowKitDialog(dialogName, dialogName, nullptr)) return 0;
    diaSetFrameTitle(dialogName, (std::string(diaGetLabelText("albl_ComponentProtected")) + " - " + component).c_str());
    pendingComponent = component;
    return 1;
}

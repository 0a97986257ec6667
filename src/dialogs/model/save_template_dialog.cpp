// The dialog "save as model template": what it makes, the dialog "new" offers.

#include <algorithm>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/model/model_description.h"
#include "dialogs/model/model_list.h"
#include "dialogs/model/model_templates.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/warnings.h"

namespace {

constexpr char dialogName[] = "SaveModelTemplateDialog", nameField[] = "TemplateNameTextField",
               textField[] = "TemplateDescriptionTextField", title[] = "albl_Save_as_model_template",
               folderOption[] = "QZ_MODEL_TEMPLATE_DIRECTORY";

std::string textOf(const char* field) { return std::string(tools::Trimmed(diaFieldText(field))); }

// Two hurdles in this order: a name that diaMayBeModelTemplate refuses ends with a warning and no
// choice, while the name of a listed template may still be taken if the user agrees to replace it.
bool mayTakeName(const std::string& name) {
    if (!diaMayBeModelTemplate(name)) {
        cmdShowWarning(title, cmdModelExistsText(name));
        return false;
    }
    const std::vector<diaModelTemplate_s> templates = diaListModelTemplates();
    // A name that no template has needs no question.
    if (std::ranges::find(templates, name, &diaModelTemplate_s::name) == templates.end()) return true;
    std::string question = diaGetLabelText("albl_Replace_model_template");
    StdStringReplaceAll(question, "[NAME]", name);
    // 1 stands for the first button, here "Replace"; any other answer leaves the existing template
    // alone.
    return cmdAskWarning(title, question, "albl_Replace", "albl__Cancel") == 1;
}

class diaSaveModelTemplate_ci : public diaCommonDialog_ci {
public:
    // The dialog is displayed before its fields are set. It proposes the name and the trimmed
    // description of the open model, and selects the name so that typing replaces it.
    diaSaveModelTemplate_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        DisplayDirect();
        diaModelInfo_t model{};
        diaFillModelDescription(model);
        diaFieldSetString(nameField, db_get_jobname().name);
        diaFieldSetString(textField, std::string(tools::Trimmed(model.description)));
        kit_dad_selectfield(nameField);
    }

    // True only once the template has been written. The texts are read and trimmed up front, so "
    // Hall " is checked, compared and saved as "Hall".
    bool Ok() override {
        const std::string name = textOf(nameField), text = textOf(textField);
        if (!tool_is_valid_filename(name)) {
            cmdShowWarning(title, diaGetLabelText("albl_Name_of_the_model_is_not_valid"));
            return false;
        }
        // The order matters: the user is asked about the name before the model is saved, and the
        // template is made only after that save has succeeded. A refusal at any of the three ends
        // here with nothing written as a template.
        if (!models().IsModelOpen() || !mayTakeName(name) || !cmdSaveModelDefault()) return false;
        if (diaSaveModelAsTemplate(name, text)) return true;
        std::string warning = diaGetLabelText("albl_Model_template_not_saved");
        StdStringReplaceAll(warning, "[FOLDER]", optOptions_c::Get().GetString(folderOption));
        cmdShowWarning(title, warning);
        return false;
    }
};

int acmdDisplaySaveAsModelTemplateDialog() {
    // The && serves as an if: without an open model no dialog is shown, and the callback returns 0
    // either way.
    models().IsModelOpen() && diaShowDialogByName(dialogName);
    return 0;
}

}  // namespace

DIA_FACTORY(diaSaveModelTemplate_ci);
DA_CALLBACK(acmdDisplaySaveAsModelTemplateDialog);

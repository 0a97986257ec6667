// The dialog "new": an empty model or a copy of a template, for one user or on a server.

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/frame/status_bar.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/model/model_description.h"
#include "dialogs/model/model_dialog.h"
#include "dialogs/model/model_templates.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "model/lifecycle/warnings.h"
#include "shell/lifecycle/new_model.h"

namespace {

constexpr char dialogName[] = "NewModelDialog", nameField[] = "ModelNameTextField", typeField[] = "ModelTypeOptionMenu",
               serverField[] = "ServerNameOptionMenu", templateField[] = "ModelTemplateOptionMenu";
constexpr char noTemplate[] = "albl__None_";
enum ModelType_e { MultiUser = 0, SingleUser = 1 };

bool isOn(const char* option) { return optOptions_c::Get().GetBool(option); }

void showStatus(const std::string& text) {
    kit_daf_setstatusbartext("main_frame", "status_text_1", text.c_str());
    diaUpdateStatusBar();
}

std::string textOf(const char* field) { return std::string(tools::Trimmed(diaFieldText(field))); }

int chosenType() {
    int type = -1;
    diaFieldGetValue(typeField, &type);
    return type;
}

void updateAutomaticModelName() {  // one of the user's own stays
    const std::string name = textOf(nameField);
    if (!isOn("QZ_AUTOMATIC_NEW_MODEL_NAME"))
        diaFieldSetString(nameField, "");
    else if (name.empty() || name.find(diaGetLabelText("albl_New_model")) != std::string::npos)
        diaFieldSetString(nameField, diaMakeNewModelName());
}

int diaModelTemplateSelectionChangedCB() {  // a copy of a template is always for a single user
    const bool isEmptyModel = textOf(templateField) == noTemplate;
    diaFieldSetAttribute0(typeField, isEmptyModel);
    if (isEmptyModel) return 0;
    diaFieldSetInt(typeField, SingleUser);
    diaFieldSetAttribute0(serverField, false);
    return 0;
}

class diaNewModel_ci : public diaModelDialog_ci {
public:
    diaNewModel_ci(const DString_c& name, const DString_c& definition);

    bool OnCommandValue(const DString_c& command, const DString_c& value) override;
    bool OnCommand(const DString_c& command) override;
    bool Ok() override;

private:
    void InitTemplates();
    bool TakeFolder(const std::string& folder);
    bool BrowseModelFolder() override { return TakeFolder(AskForFolder(GetFolder())); }
    void CheckTypedName(std::string_view typed);
    bool CreateModel();

    Memory_t m_Servers{serverField};
    diaCommonStringOptionMenuControl_ci m_Templates{templateField};
};

diaNewModel_ci::diaNewModel_ci(const DString_c& name, const DString_c& definition) : diaModelDialog_ci(name, definition) {
    m_Servers.SetRegistryKey(serverField);
    m_Servers.LoadRemembered();
    m_Servers.UpdateList();

    int type = SingleUser;
    diaGetRegistryInt("GUI", dialogName, typeField, &type);
    diaFieldSetInt(typeField, type == MultiUser ? MultiUser : SingleUser);
    diaFieldSetAttribute0(serverField, type == MultiUser);

    InitTemplates();
    TakeFolder(diaGetDefaultModelsFolder());
    kit_dad_selectfield(nameField);
}

void diaNewModel_ci::InitTemplates() {
    m_Templates.AddEntry(noTemplate, noTemplate);
    for (const auto& [name, description] : diaListModelTemplates()) m_Templates.AddEntry(name + " - " + description, name);
    m_Templates.UpdateList();
    std::string standard = optOptions_c::Get().GetString("QZ_DEFAULT_MODEL_TEMPLATE");
    if (standard.empty()) standard = diaGetRegistryText("GUI", dialogName, templateField);
    if (m_Templates.SetText(standard)) diaModelTemplateSelectionChangedCB();
}

bool diaNewModel_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    if (command == "Add directory to menu") return TakeFolder(value.String());
    if (command == "Directory selected from DirectoryOptionMenu") return TakeFolder(GetFolder());
    if (command == "SetModelNameToOptionMenu") return diaFieldSetString(nameField, value);
    if (command == "CheckIfModelNameMatches") {
        CheckTypedName(tools::Trimmed(value));
        return true;
    }
    if (command != "SetServerNameSensitivity") return false;
    const bool needsServer = value.ToInt() != SingleUser;
    diaFieldSetAttribute0(serverField, needsServer);
    if (needsServer) kit_dad_selectfield(serverField);
    return true;
}

bool diaNewModel_ci::OnCommand(const DString_c& command) {
    if (command == "COMMAND_CANCEL" || command == "CheckIfModelNameMatches") {  // the latter of an empty name
        showStatus("");
        return true;
    }
    return diaModelDialog_ci::OnCommand(command);
}

bool diaNewModel_ci::TakeFolder(const std::string& folder) {
    if (!AddDirectoryToMenu(folder)) return false;
    diaSetModelsFolder(folder);
    updateAutomaticModelName();
    return true;
}

void diaNewModel_ci::CheckTypedName(std::string_view typed) {
    std::string warning = !typed.empty() && tool_exist_directory(GetFolder().append(typed)) ? cmdModelExistsText(typed) : "";
    std::erase(warning, '\n');
    showStatus(warning);
}

bool diaNewModel_ci::Ok() {
    const bool isCreated = CreateModel();
    if (!isOn("QZ_DO_NOT_SAVE_NEW_MODEL"))
        showStatus("");
    else if (isCreated)
        showStatus(diaGetLabelText("albl_New_model_was_not_saved"));
    return isCreated;
}

bool diaNewModel_ci::CreateModel() {
    const int type = chosenType();
    const std::string folder = GetFolder(), name = textOf(nameField), server = textOf(serverField), templateName = textOf(templateField);
    diaSetRegistryInt("GUI", dialogName, typeField, type);
    diaSetRegistryString("GUI", dialogName, templateField, templateName.c_str());
    diaSetModelsFolder(folder);
    if (!tool_is_valid_filename(name)) {
        cmdShowWarning("albl_New", diaGetLabelText("albl_Name_of_the_model_is_not_valid"));
        return false;
    }
    if (!diaConfirmModelFolder(dialogName, folder) || !MayLeaveOpenModel()) return false;

    const std::string address = type == MultiUser ? diaNormaliseServerName(server) : "";
    const bool isCreated = templateName == noTemplate ? cmdNewModel_ci::cmdNewModelDialog(name, folder, type, address, 0)
                                                      : diaCreateModelFromTemplate(folder, name, templateName);
    if (!isCreated) return false;
    const diaCurrentDialogScope_c scope(m_Name);
    Remember(m_Servers, server);
    Remember(m_Directories, folder);
    diaWriteModelDescriptionFile();
    return true;
}

const char* diaCheckModelNameFormatCB(const char*, const char*, int type, const void* value) {  // any text is accepted as it is
    constexpr int typed = 3;
    const auto name = static_cast<const char*>(value);
    if (type == typed) diaSendCommandToDialog(dialogName, "CheckIfModelNameMatches", name);
    return name;
}

int diaModelTypeOptionMenuCB() {
    diaSendCommandToDialog(dialogName, "SetServerNameSensitivity", DString_c(chosenType()));
    return 0;
}

}  // namespace

DIA_FACTORY(diaNewModel_ci);
DA_CALLBACK(diaCheckModelNameFormatCB);
DA_CALLBACK(diaModelTemplateSelectionChangedCB);
DA_CALLBACK(diaModelTypeOptionMenuCB);

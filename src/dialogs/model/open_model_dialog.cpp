// The dialog "open": the user chooses a model here, model/lifecycle opens it.

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/model/model_dialog.h"
#include "dialogs/model/model_list_files.h"
#include "dialogs/model/model_paths.h"
#include "dialogs/model/save_as_dialog.h"
#include "dialogs/model/server_dialog.h"
#include "dialogs/questions/question.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "model/lifecycle/open_checks.h"
#include "model/lifecycle/warnings.h"
#include "shell/lifecycle/open_model.h"

namespace {

class diaOpenModel_ci : public diaModelDialog_ci {
public:
    diaOpenModel_ci(const DString_c& name, const DString_c& definition);

    bool OnTableInput(const DString_c& table, const DString_c& command, const DString_c& typed) override;
    bool OnCommandValue(const DString_c& command, const DString_c& value) override;
    bool OnCommand(const DString_c& command) override;
    bool Ok() override { return Open(false); }

private:
    bool FillTable(const std::string& folder);  // false: it has no models
    bool ShowFolder(const std::string& folder);
    bool BrowseModelFolder() override { return BrowseFrom(m_Folder); }
    bool BrowseFrom(const std::string& start);
    void RestoreFolder();
    void SelectLastModel();
    bool AttachPopupMenu();

    bool Open(bool asSingleUser);
    bool OpenChosen(bool asSingleUser);  // once the user may leave the open model
    bool OpenAsSingleUser();
    bool SaveShared(const char* mode, const std::string& server);

    bool AskForServer(bool isShared);
    bool AskForOtherServer();
    bool ConnectTo(const std::string& server);  // the chosen model becomes one of its
    bool OpenAsMultiUser(const std::string& server);
    bool ChangeServer(const std::string& server);

    std::string m_Folder = diaGetModelsFolder();  // the last one that had models, or the first that was shown
};

diaOpenModel_ci::diaOpenModel_ci(const DString_c& name, const DString_c& definition) : diaModelDialog_ci(name, definition) {
    CreateTable();
    const std::string first = m_Folder;
    AddDirectoryToMenu(first);
    ShowFolder(first);
    if (m_Folder == first) SelectLastModel();
}

bool diaOpenModel_ci::OnTableInput(const DString_c& table, const DString_c& command, const DString_c& typed) {
    return diaModelDialog_ci::OnTableInput(table, command, typed) && AttachPopupMenu();
}

bool diaOpenModel_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    if (command == "Fill the table according to the selected directory") return ShowFolder(GetFolder());
    if (command == "Save shared as multiuser") return SaveShared("save_shared_as_multi", value.String());
    if (command == "Open single-user model as multiuser") return OpenAsMultiUser(value.String());
    if (command == "Change the server") return ChangeServer(value.String());
    return diaModelDialog_ci::OnCommandValue(command, value);
}

bool diaOpenModel_ci::OnCommand(const DString_c& command) {
    if (command == "Open selected model") {
        if (!Open(false)) return false;
        diaCloseDialogByName(m_Name);
        return true;
    }
    if (command == "Open multiuser model as single-user") {
        if (!OpenAsSingleUser()) return false;
        diaCloseDialogByName(m_Name);
        return true;
    }
    if (command == "Attach popup menu and enable open as single-user button") return AttachPopupMenu();
    if (command == "Save shared as single-user") return SaveShared("save_shared_as_single", {});
    if (command == "Initialize change server name dialog") return AskForOtherServer();
    if (command == "Initialize set server name dialog") return AskForServer(false);
    if (command == "Initialize set server name dialog for shared") return AskForServer(true);
    return diaModelDialog_ci::OnCommand(command);
}

// --- Choosing

bool diaOpenModel_ci::FillTable(const std::string& folder) {
    diaSetModelsFolder(folder);
    diaScanModelsFolder(folder);
    m_Table->Clear();
    m_ModelNames.SetText("");
    if (diaModelList.empty()) return false;
    m_Folder = diaGetModelsFolder();
    for (int row = 0; const auto& [name, scanned] : diaModelList) {
        const std::string file = diaMakeFilePath(m_Folder + name, diaModelFileName);
        if (!tool_exist_file(file)) diaCreateModelFile(file);
        diaModelInfo_t model = diaReadModelFile(file);
        model.row = ++row;
        m_Table->InsertModelRow(model);
    }
    SortTable();
    if (diaModelList.size() == 1 && SelectModel(diaModelList.begin()->first)) kit_dad_selectfield("ModelNameOptionMenu");
    AttachPopupMenu();
    return true;
}

bool diaOpenModel_ci::ShowFolder(const std::string& folder) {
    AddDirectoryToMenu(folder);
    if (FillTable(folder)) return true;
    const bool exists = tool_exist_directory(folder);
    std::string text = diaGetLabelText(exists ? "albl_Folder_does_not_contain_models" : "albl_Folder_does_not_exist");
    StdStringReplaceAll(text, "[FOLDER]", folder);
    text += std::string("\n\n") + diaGetLabelText("albl_Do_you_want_to_browse_for_model_folders");
    if (cmdAskWarning("albl_Open", text, "albl__Yes", "albl__No") == 1) return BrowseFrom(exists ? folder : m_Folder);
    RestoreFolder();
    return false;
}

bool diaOpenModel_ci::BrowseFrom(const std::string& start) {
    const std::string chosen = AskForFolder(start), name = tools::GetFileName(chosen);
    if (chosen.empty()) {
        RestoreFolder();
        return false;
    }
    const bool isModel = diaResolveModelFolder(chosen, name);
    if (!ShowFolder(std::string(diaGetModelsFolder()))) return false;
    if (isModel) SelectModel(name);
    return AttachPopupMenu();
}

void diaOpenModel_ci::RestoreFolder() {  // the table always shows the folder above it
    if (GetFolder() == m_Folder) return;
    AddDirectoryToMenu(m_Folder);
    FillTable(std::string(m_Folder));
}

void diaOpenModel_ci::SelectLastModel() {
    const std::string last = optOptions_c::Get().GetBool("QZ_DISABLE_AUTOMATIC_OPEN_MODEL_NAME") ? "" : diaGetLastModel();
    if (last.empty() || !SelectModel(tools::GetFileName(last))) return;
    if (m_ModelNames.AddEntry(last, last)) m_ModelNames.UpdateList();
    AttachPopupMenu();
}

bool diaOpenModel_ci::AttachPopupMenu() {
    const std::string_view type = diaModelTypeOfFolder(GetFolderAndName().Path());
    return m_Table->SetPopupMenu(type == "mdl_multiuser_model" ? "mdl_open_model_as_singleuser_popup"
                                 : type == "mdl_shared_model"  ? "mdl_saveas_open_shared_as_single_or_multiuser_popup"
                                                               : "mdl_open_model_as_multiuser_popup");
}

// --- Opening

bool diaOpenModel_ci::Open(bool asSingleUser) {
    const Entry_s entry = GetFolderAndName();
    if (entry.name.empty()) kit_dad_selectfield("ModelNameOptionMenu");
    return !entry.name.empty() && MayLeaveOpenModel() && OpenChosen(asSingleUser);
}

bool diaOpenModel_ci::OpenChosen(bool asSingleUser) {
    const Entry_s entry = GetFolderAndName();
    cmdSetOpenModelFlag(asSingleUser);
    if (!cmdOpenModel_ci::cmdOpenSelectedDatabase(entry.name, entry.folder)) return false;
    RememberEntry(entry);
    return true;
}

bool diaOpenModel_ci::OpenAsSingleUser() {
    const std::string name = TextOf(m_ModelNames);
    std::string text = diaGetLabelText("albl_Model_is_multiuser_model");
    StdStringReplaceAll(text, "[MODEL]", name);
    return !name.empty() && cmdAskWarning("albl_Open", text, "albl__OK", "albl__Cancel") == 1 && Open(true);
}

bool diaOpenModel_ci::SaveShared(const char* mode, const std::string& server) {
    const Entry_s entry = GetFolderAndName();
    if (entry.name.empty() || !MayLeaveOpenModel()) return false;
    diaOpenSaveModelAsDialog(mode, entry.folder, entry.name, server);
    return true;
}

// --- Models of a server

bool diaOpenModel_ci::AskForServer(bool isShared) {
    std::string text = diaGetLabelText("albl_Please_enter_server_name");
    StdStringReplaceAll(text, "[MODEL]", GetFolderAndName().name);
    return diaAskServerName("albl_Open_as_multiuser_model", text,
                            isShared ? "Save shared as multiuser" : "Open single-user model as multiuser");
}

bool diaOpenModel_ci::AskForOtherServer() {
    const Entry_s entry = GetFolderAndName();
    std::string server, id, text = diaGetLabelText("albl_For_the_model_Vorsk_Girdex_server_is");
    models().GetModelServer(entry.Path(), server, id);
    text += std::string("\n\n") + diaGetLabelText("albl_It_is_safe_to_change_server_if") + "\n\n" +
            diaGetLabelText("albl_Enter_name_of_replacing_server");
    StdStringReplaceAll(text, "[SERVER]", server);
    StdStringReplaceAll(text, "[MODEL]", entry.name);
    return diaAskServerName("albl_Change_server", text, "Change the server");
}

bool diaOpenModel_ci::ConnectTo(const std::string& server) {
    const Entry_s entry = GetFolderAndName();
    const std::string address = diaNormaliseServerName(server);
    if (entry.name.empty() || address.empty()) return false;
    if (cmdConnectModelServer(address, [&] { return models().MakeMultiUser(entry.Path()); })) return true;
    diaTellServerNotReached();
    return false;
}

bool diaOpenModel_ci::OpenAsMultiUser(const std::string& server) {
    if (!MayLeaveOpenModel()) return false;  // else it would find itself on the other server
    const std::string path = GetFolderAndName().Path();
    const bool wasMultiUser = models().IsMultiUserFolder(path);
    if (!ConnectTo(server) || !OpenChosen(false)) {
        if (!wasMultiUser) models().RevertToSingleUser(path);
        return false;
    }
    diaCloseDialogByName(m_Name);
    diaCloseServerName();
    return true;
}

bool diaOpenModel_ci::ChangeServer(const std::string& server) {
    const auto quoted = [] {
        const std::string name = models().GetServerName();
        return name.empty() ? name : "'" + name + "'";
    };
    const std::string before = quoted();
    if (!ConnectTo(server)) return false;
    std::string text = diaGetLabelText("albl_Server_changed_to_");
    StdStringReplaceAll(text, "[SERVER OLD]", before);
    StdStringReplaceAll(text, "[SERVER NEW]", quoted());
    diaQuestion_c told;
    told.SetTitle("albl_Vorsk_Girdex_server");
    told.SetMessage(text.c_str());
    told.SetSecondText("main_frame");
    told.SetThirdText("win_message");
    told.SetButton1("albl__OK", 1);
    told.Ask();
    return true;
}

int diaOpenModelAsSingleUserPopupCB() { return diaSendCommandToDialog("OpenModelDialog", "Open multiuser model as single-user", nullptr); }

int diaSaveAsOpenSharedModelAsSingleUserPopupCB() {
    return diaSendCommandToDialog("OpenModelDialog", "Save shared as single-user", nullptr);
}

}  // namespace

DIA_FACTORY(diaOpenModel_ci);
DA_CALLBACK(diaOpenModelAsSingleUserPopupCB);
DA_CALLBACK(diaSaveAsOpenSharedModelAsSingleUserPopupCB);

/*
 * Runs the dialog that saves a model under another name, in three kinds that share one class and
 * differ by the dialog's name. The plain kind saves the open model. The two shared kinds first
 * open a given shared model, save it as a copy and exclude that from sharing; the multi-user kind
 * then also puts the copy on a server. The opening function shows the dialog and afterwards sends
 * it the shared model and server as commands, which are kept until OK.
 */
#include "dialogs/model/save_as_dialog.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/model_library.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/model/model_dialog.h"
#include "dialogs/model/model_list_files.h"
#include "dialogs/model/model_paths.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "model/lifecycle/model_paths.h"
#include "model/lifecycle/open_checks.h"
#include "model/lifecycle/save_as.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/save_to_folder.h"
#include "model/lifecycle/warnings.h"
#include "sharing/sharing_state.h"
#include "shell/lifecycle/open_model.h"

namespace {

constexpr char plainDialog[] = "SaveModelDialog", singleUserDialog[] = "SaveSharedModelAsSingleDialog",
               multiUserDialog[] = "SaveSharedModelAsMultiDialog";

class diaSaveModelAs_ci : public diaModelDialog_ci {
public:
    diaSaveModelAs_ci(const DString_c& name, const DString_c& definition);

    bool OnCommandValue(const DString_c& command, const DString_c& value) override;
    bool Ok() override;

private:
    void ShowFolder(const std::string& folder);
    bool BrowseModelFolder() override;
    bool SaveShared(const Entry_s& target);
    bool PutOnServer(const Entry_s& target);

    // Source and server for the shared kinds. Both are empty in the constructor, since the
    // commands that fill them arrive after the dialog is shown.
    Entry_s m_Shared;
    std::string m_Server;
};

diaSaveModelAs_ci::diaSaveModelAs_ci(const DString_c& name, const DString_c& definition) : diaModelDialog_ci(name, definition) {
    m_Title = diaGetLabelText(name == singleUserDialog  ? "albl_Saveas_Open_shared_as_singleuser_model"
                              : name == multiUserDialog ? "albl_Saveas_Open_shared_as_multiuser_model"
                                                        : "albl_Saveas");
    UpdateFrameTitle();
    // The table has to exist before ShowFolder, which clears and fills it.
    CreateTable();
    ShowFolder(std::string(diaGetModelsFolder()));
    ProposeNewModelName();
    kit_dad_selectfield("ModelNameOptionMenu");
}

// The command texts for the shared model must match those that diaOpenSaveModelAsDialog sends,
// letter for letter. Commands not known here go on to the base class.
bool diaSaveModelAs_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    if (command == "Fill the table according to the selected directory") {
        ShowFolder(GetFolder());
    } else if (command == "Directory selected from DirectoryOptionMenu") {
        // Sets the folder and proposes a name, but leaves the table alone; filling it has its own
        // command above.
        diaSetModelsFolder(GetFolder());
        ProposeNewModelName();
    } else if (command == "Save as shared model parent directory") {
        m_Shared.folder = value.String();
    } else if (command == "Save as shared model name") {
        m_Shared.name = value.String();
    } else if (command == "Save as shared model server") {
        m_Server = value.String();
    } else {
        return diaModelDialog_ci::OnCommandValue(command, value);
    }
    return true;
}

// Makes the folder the current one before scanning, as the loop below builds its paths from
// diaGetModelsFolder. The list holds what the scan and the list file give together.
void diaSaveModelAs_ci::ShowFolder(const std::string& folder) {
    AddDirectoryToMenu(folder);
    diaSetModelsFolder(folder);
    diaScanModelsFolder(folder);
    diaMergeModelsListFile();
    m_Table->Clear();
    for (int row = 0; const auto& [name, listed] : diaModelList) {
        // The name is put straight after the folder, which therefore has to end with its
        // separator.
        const std::string file = diaMakeFilePath(diaGetModelsFolder() + name, diaModelFileName);
        // The model's own file goes before the list's entry, which serves where there is no such
        // file.
        diaModelInfo_t model = tool_exist_file(file) ? diaReadModelFile(file) : listed;
        // Rows are numbered from 1 in the order of the list, before sorting.
        model.row = ++row;
        m_Table->InsertModelRow(model);
    }
    SortTable();
}

bool diaSaveModelAs_ci::BrowseModelFolder() {
    const std::string chosen = AskForFolder(GetFolder());
    // An empty answer means no folder was chosen; folder, table and name stay as they were.
    if (chosen.empty()) return false;
    ShowFolder(chosen);
    ProposeNewModelName();
    return true;
}

bool diaSaveModelAs_ci::Ok() {
    constexpr size_t longestPath = 255;
    const Entry_s target = GetFolderAndName();
    // The limit is for folder and name together, in bytes: a path of 255 passes, one of 256 is
    // refused.
    if (target.name.empty() || target.Path().size() > longestPath || !tool_is_valid_filename(target.name)) {
        cmdShowWarning("albl_Saveas", diaGetLabelText("albl_Name_of_the_model_is_not_valid"));
        return false;
    }
    if (!diaConfirmModelFolder(m_Name, target.folder)) return false;
    // The plain kind needs an open model. The shared kinds do not, as they open their own source.
    const bool isSaved = m_Name == plainDialog ? models().IsModelOpen() && cmdSaveModel_ci::cmdSaveModelAsFlag0(target.name, target.folder)
                                               : SaveShared(target);
    if (!isSaved) return false;
    // Reached only after a successful save, so a failed target is not remembered.
    RememberEntry(target);
    diaSendCommandToDialog("ElementCatalogDialog", "CLEAR_MODEL_FOLDER", nullptr);
    return true;
}

bool diaSaveModelAs_ci::SaveShared(const Entry_s& target) {
    // Checked before the open model is left, so that a name already taken costs the user nothing.
    if (tool_exist_directory(target.Path())) {
        cmdShowWarning("albl_Saveas", cmdModelExistsText(target.name));
        return false;
    }
    if (!MayLeaveOpenModel()) return false;
    // While a question about the shared model waits for its answer, another one is still the open one.
    const bool isOpen = cmdOpenModel_ci::cmdOpenSelectedDatabase(m_Shared.name, m_Shared.folder, CMD_OPEN_REOPENED) &&
                        cmdIsCurrentModelFolder(cmdDatabasePathOfFolder(m_Shared.Path()));
    if (!isOpen || !cmdSaveModel_ci::cmdSaveModelAsFlag1(target.name, target.folder)) return false;
    shrExcludeFromSharing(true);
    // A failure on the server does not fail the save: the copy is turned back to single-user and
    // the dialog still ends with success.
    if (m_Name == multiUserDialog && !PutOnServer(target)) models().RevertToSingleUser(target.Path());
    return true;
}

bool diaSaveModelAs_ci::PutOnServer(const Entry_s& target) {
    if (!cmdSaveModelDefault()) return false;
    // Tried from left to right, stopping at the first failure, so the model is not converted
    // without a connection. An empty server name counts as a failed connection.
    if (m_Server.empty() || !cmdConnectModelServer(diaNormaliseServerName(m_Server)) || !models().MakeMultiUser(target.Path())) {
        cmdSwitchToSingleUser();
        cmdShowWarning("albl_Change_server", diaGetLabelText("albl_Server_connection_could_not_be_established_changing_server"));
        return false;
    }
    cmdSetOpenModelFlag(0);
    // The converted copy is opened again from its folder. If that fails, the caller turns it back
    // to single-user.
    return cmdOpenModel_ci::cmdOpenSelectedDatabase(target.name, target.folder, CMD_OPEN_REOPENED);
}

bool wantsAnotherName() {
    // The answer 1 stands for OK; any other is taken as a no.
    return kit_dad_displayquestiondialog(diaGetLabelText("albl_Saveas"), "main_frame", "win_message",
                                         diaGetLabelText("albl_When_saving_model_with_a_different_name"), diaGetLabelText("albl__OK"),
                                         diaGetLabelText("albl__Cancel"), nullptr, nullptr, nullptr, nullptr) == 1;
}

}  // namespace

DIA_FACTORY(diaSaveModelAs_ci);

int diaOpenSaveModelAsDialog(const char* mode, const std::string& sharedFolder, const std::string& sharedName, const std::string& server) {
    const DString_c kind = mode;
    // Any mode other than the two shared ones gives the plain dialog.
    const char* dialog = kind == "save_shared_as_single"  ? singleUserDialog
                         : kind == "save_shared_as_multi" ? multiUserDialog
                                                          : plainDialog;
    // Asked only when a model is open, because the shared kinds may start without one.
    if (models().IsModelOpen() && !models().CanSaveAs()) {
        cmdShowWarning("albl_Error", diaGetLabelText("albl_Please_contact_Vorsk_Girdex_support"));
        return 0;
    }
    // Compares addresses, which works because dialog was set from these very arrays; a copy of the
    // text would not match.
    if (dialog == plainDialog && !(models().IsModelOpen() && wantsAnotherName())) return 0;
    // All three kinds pass plainDialog as the second argument. The first one carries the kind,
    // which the constructor and Ok read from the name.
    if (!diaGetDialogManager() || !diaGetDialogManager()->ShowDialog(dialog, plainDialog)) return 0;
    // These have to follow ShowDialog, since the dialog itself stores the values. The plain kind
    // receives them too but makes no use of them.
    diaSendCommandToDialog(dialog, "Save as shared model parent directory", sharedFolder.c_str());
    diaSendCommandToDialog(dialog, "Save as shared model name", sharedName.c_str());
    diaSendCommandToDialog(dialog, "Save as shared model server", server.c_str());
    return 1;
}

int diaShowSaveModelAsDialog(const char* mode) { return diaOpenSaveModelAsDialog(mode, {}, {}, {}); }

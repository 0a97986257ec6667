/*
 * Holds what the model dialogs share: choosing a folder and a name, sorting and searching the
 * table, and asking before the open model is left. Events of the fields reach the callbacks at the
 * end, which send command texts to the dialog; OnCommand and OnCommandValue compare these word for
 * word, so both ends must change together. What the user enters is read by GetFolderAndName, which
 * also moves the current models folder. The table exists only after CreateTable, so the command
 * handlers test for it first.
 */
#include "dialogs/model/model_dialog.h"

#include <algorithm>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/frame/status_bar.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/model/model_paths.h"
#include "drawings/editor/drawing_session.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "model/lifecycle/model_paths.h"
#include "model/lifecycle/warnings.h"
#include "plana/drawings.h"

namespace {

// The empty last entry ends the list. m_SortColumn holds one of these column names, "ModelsColumn"
// to begin with, and the destructor stores it under that name.
constexpr da_field_t tableColumns[] = {DA_FIELD(diaModelInfo_t, "ModelTypeColumn", type),
                                       DA_FIELD(diaModelInfo_t, "ModelsColumn", name),
                                       DA_FIELD(diaModelInfo_t, "DateModifiedColumn", date),
                                       DA_FIELD(diaModelInfo_t, "DesignerColumn", designer),
                                       DA_FIELD(diaModelInfo_t, "DescriptionColumn", description),
                                       DA_FIELD(diaModelInfo_t, "VersionColumn", version),
                                       DA_FIELD(diaModelInfo_t, "EnvironmentColumn", environment),
                                       DA_FIELD(diaModelInfo_t, "TemplateColumn", template_name),
                                       {}};

}  // namespace

DA_RECORD(diaModelInfo_t);
DA_DIALOG(OpenModelDialog, tableColumns);
DA_DIALOG(SaveModelDialog, tableColumns);

// The change stamp is taken before anything is displayed, so work done on the model while the
// dialog is open gives another stamp, which MayLeaveOpenModel looks for.
diaModelDialog_ci::diaModelDialog_ci(const DString_c& name, const DString_c& definition)
    : diaCommonDialog_ci(name, definition), m_AskedAtStamp(models().GetChangeStamp()) {
    diaCloseModelDialogs();
    DisplayDirect();
    InitFolderMenus();
}

// A dialog that never called CreateTable has no sorting to store. The two keys are those that
// CreateTable reads back.
diaModelDialog_ci::~diaModelDialog_ci() {
    if (!m_Table) return;
    m_Table->SaveRegistryValue("_SortColumn", m_SortColumn);
    m_Table->SaveRegistryValue("_SortInverse", DString_c(m_SortInverse));
}

void diaModelDialog_ci::InitFolderMenus() {
    for (const auto& [menu, field] : {std::pair{&m_Directories, "DirectoryOptionMenu"}, std::pair{&m_ModelNames, "ModelNameOptionMenu"}}) {
        menu->SetCapacity(10);
        // Comes before LoadRemembered, which is not told in any other way where the remembered
        // entries are kept.
        menu->SetRegistryKey(field);
        menu->LoadRemembered();
        menu->UpdateList();
    }
    // The folder that holds the last model, not the model's own: /m/Hall gives /m. When there was
    // no last model, or that folder is gone, the default one takes its place.
    const std::string folder = tool_get_dir_from_filename(diaGetLastModel());
    diaSetModelsFolder(diaIsFolderAvailable(folder) ? folder : diaGetDefaultModelsFolder());
}

// --- Commands

bool diaModelDialog_ci::OnTableInput(const DString_c&, const DString_c& command, const DString_c& typed) {
    // The text is sought in the column the table is sorted by, so once it is sorted by designer,
    // typing finds a designer. The answer is still a model's name, as SelectModel needs it.
    return command == "COMMAND_TABLE_INPUT" && m_Table && typed.HasText() &&
           SelectModel(m_Table->FindByTypedText(m_SortColumn, typed.String()));
}

bool diaModelDialog_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    if (command == "Add directory to menu") return AddDirectoryToMenu(value.String());
    DString_c column;
    // The value is the column's number as text, from diaModelTableSortCB. An unknown number is
    // refused before m_SortColumn changes, so a bad one is never remembered.
    if (command != "Sort model table" || !m_Table || !diaGetObjectName(column, value.ToInt())) return false;
    m_SortColumn = column;
    return m_Table->SortByColumn(column, m_SortInverse, false);
}

bool diaModelDialog_ci::OnCommand(const DString_c& command) {
    if (command == "Display browse for folder dialog") return BrowseModelFolder();
    if (command == "Set model name to the option menu according to the selected table row")
        return m_Table && SelectModel(m_Table->GetSelectedModel());
    return diaCommonDialog_ci::OnCommand(command);
}

// --- The table

void diaModelDialog_ci::CreateTable() {
    // Only loads the remembered column and direction; rows filled in later stay unsorted until
    // SortTable is called.
    m_Table = std::make_unique<diaModelTable_ci>("ModelTable", m_FrameObject);
    DString_c inverse;
    m_Table->LoadRegistryValue("_SortColumn", m_SortColumn);
    m_Table->LoadRegistryValue("_SortInverse", inverse);
    m_SortInverse = inverse.ToInt();
}

void diaModelDialog_ci::SortTable() { m_Table->SortByColumn(m_SortColumn, m_SortInverse, true); }

bool diaModelDialog_ci::SelectModel(const std::string& name) {
    // The row comes first: when the table can't select that name, the name field keeps its text.
    return m_Table->SelectModelByName(name, true) && m_ModelNames.SetText(name);
}

// --- Folder and name

void diaModelDialog_ci::Remember(Memory_t& menu, const std::string& text) {
    if (menu.Remember(text, text)) menu.UpdateList();
}

std::string diaModelDialog_ci::TextOf(const Memory_t& menu) {
    DString_c text;
    menu.GetText(text);
    return std::string(tools::Trimmed(text));
}

bool diaModelDialog_ci::AddDirectoryToMenu(const std::string& folder) {
    const diaCurrentDialogScope_c scope(m_Name);
    if (!scope || folder.empty()) return false;
    // With an empty file name this only makes the folder end with a separator, so that /m and /m/
    // don't become two entries. A folder already in the menu is still shown, as SetText doesn't
    // depend on AddEntry's answer.
    const std::string text = diaMakeFilePath(folder, "");
    if (m_Directories.AddEntry(text, text)) m_Directories.UpdateList();
    return m_Directories.SetText(text);
}

void diaModelDialog_ci::ProposeNewModelName() {
    // The proposed name is free in the current models folder, so that folder must be set before
    // this is called. With the setting off the field is emptied.
    m_ModelNames.SetText(optOptions_c::Get().GetBool("QZ_AUTOMATIC_NEW_MODEL_NAME") ? diaMakeNewModelName() : "");
}

std::string diaModelDialog_ci::AskForFolder(const std::string& start) {
    // Zeroed, so that a browser that writes nothing leaves the empty text that stands for a
    // cancel.
    char folder[1024] = {};
    kit_dad_directorybrowser(diaGetLabelText("albl_BrowseForTheModelFolder"), start.c_str(), folder, sizeof folder);
    return *folder ? cmdModelFolderPath(folder) : "";
}

// What is not a whole path counts from the user's models: the program's own current folder is that of the open model.
std::string diaModelDialog_ci::GetFolder() const {
    const diaCurrentDialogScope_c scope(m_Name);
    const std::string typed = NormalizePathSeparators(TextOf(m_Directories));
    // Joining by + works because the default folder ends with a separator: with /m/ as default,
    // "jobs" becomes /m/jobs/ and an empty field /m/ itself. Separators are normalised beforehand
    // since only '/' is looked for at the start.
    return diaMakeFilePath(cmdModelFolderPath(typed.starts_with('/') ? typed : diaGetDefaultModelsFolder() + typed), "");
}

diaModelDialog_ci::Entry_s diaModelDialog_ci::GetFolderAndName() const {
    const diaCurrentDialogScope_c scope(m_Name);
    Entry_s entry{GetFolder(), TextOf(m_ModelNames)};
    // A name with a separator is joined to the folder and parted anew: /m/ and "a/Hall" give the
    // folder /m/a/ and the name Hall. Names picked from the menu come this way too, because
    // RememberEntry stores whole paths there.
    if (entry.name.find_first_of("/\\") != std::string::npos) {
        const std::string path = cmdModelFolderPath(applJoinPath(entry.folder, entry.name));
        entry = {diaMakeFilePath(tool_get_dir_from_filename(path), ""), tools::GetFileName(path)};
    }
    diaSetModelsFolder(entry.folder);
    return entry;
}

void diaModelDialog_ci::RememberEntry(const Entry_s& entry) {
    const diaCurrentDialogScope_c scope(m_Name);
    Remember(m_Directories, entry.folder);
    Remember(m_ModelNames, entry.Path());
}

bool diaModelDialog_ci::MayLeaveOpenModel() {
    if (!models().IsModelOpen()) return true;
    // Unsaved changes count only if the stamp has moved since the user was last asked. Drawings
    // have no such stamp here, so unsaved ones bring the question each time.
    const bool isModelChanged = models().HasUnsavedChanges() && models().GetChangeStamp() != m_AskedAtStamp;
    if (!isModelChanged && !drawings::Drawings_i::Get()->HasUnsavedChanges()) return true;
    const int answer = cmdAskWarning("albl_Vorsk_Girdex", diaGetLabelText("albl_Save_the_open_model_first_"), "albl__Save",
                                     "albl__Do_not_save", "albl__Cancel");
    // 2 goes on without saving, 1 only if the saving succeeds; a cancel or a failed save keeps the
    // model open.
    if (answer != 2 && (answer != 1 || !gr_save_drawing_and_model())) return false;
    // Taken after the save, so the answer holds for the model as it is now. If the user declines
    // to save at stamp 41, the model alone brings no second question until the stamp differs from
    // 41.
    m_AskedAtStamp = models().GetChangeStamp();
    return true;
}

// --- For all three

std::string diaGetLastModel() { return diaGetRegistryText("Options", "", "LastModel"); }

bool diaConfirmModelFolder(const char* dialog, const std::string& folder) {
    if (tool_exist_directory(folder)) return true;
    const auto withFolder = [&](const char* label) { return DString_c(diaGetLabelText(label)).Replace("[FOLDER]", folder.c_str()); };
    const char* title = std::string_view(dialog) == "NewModelDialog" ? "albl_New" : "albl_Saveas";
    const int answer = kit_dad_displayquestiondialog(
        diaGetLabelText(title), "main_frame", "win_question", withFolder("albl_Folder_does_not_exist_Do_you_want_to_create"),
        diaGetLabelText("albl__Yes"), diaGetLabelText("albl__No"), nullptr, nullptr, nullptr, nullptr);
    if (answer == 1 && tool_mkdir(folder)) {
        kit_daf_setstatusbartext("main_frame", "status_text_1", withFolder("albl_Folder_created"));
        diaUpdateStatusBar();
        return true;
    }
    // With answer 1 this line is reached only when the folder could not be made. A "no" gets no
    // message, but in both cases the user is led back to the folder field.
    if (answer == 1) msgShowMessage1Dialog("dialog_err", "folder_not_made", folder, msgError);
    if (diaSetCurrentDialog(dialog)) kit_dad_selectfield("DirectoryOptionMenu");
    return false;
}

bool diaCloseModelDialogs() {
    for (const char* dialog : {"NewModelDialog", "SaveModelDialog", "OpenModelDialog"}) diaCloseDialogByName(dialog);
    return true;
}

std::string diaNormaliseServerName(std::string_view typed) {
    if (typed.empty() || typed.starts_with("tcpip")) return std::string(typed);
    // With three colons or more they belong to the address, and only a comma or a space sets off
    // the port: "a:b:c:d" becomes tcpip:a:b:c:d,1238 and "a:b:c:d 1500" tcpip:a:b:c:d,1500.
    const bool isAddressWithColons = std::ranges::count(typed, ':') >= 3;
    size_t separator = typed.find(',');
    if (separator == typed.npos && !isAddressWithColons) separator = typed.find(':');
    if (separator == typed.npos) separator = typed.find(' ');
    // A separator in first place has no name before it, so the whole text then counts as the name
    // and gets the default port.
    const bool hasPort = separator != typed.npos && separator > 0;
    return "tcpip:" + std::string(hasPort ? typed.substr(0, separator) : typed) + "," +
           std::string(hasPort ? typed.substr(separator + 1) : "1238");
}

// --- Their fields

namespace {

int send(const char* dialog, const char* command, const char* value = nullptr) {
    return diaSendCommandToDialog(dialog, command, value) ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}

int diaModelTableSelectionCB(const char* dialog) {
    // Only the answer to the first command is returned; a dialog that refuses the second one
    // doesn't make the selection fail.
    const int result = send(dialog, "Set model name to the option menu according to the selected table row");
    send(dialog, "Attach popup menu and enable open as single-user button");
    return result;
}

int diaModelTableDoubleClickCB(const char* dialog) {
    // Puts the clicked row's name into the name field before the dialog is told to open it.
    diaModelTableSelectionCB(dialog);
    return send(dialog, "Open selected model");
}

int diaModelTableSortCB(const char* dialog, const char*, int, const int* column) {
    // The column's number travels as text, and OnCommandValue turns it back into a number and then
    // a name.
    return column ? send(dialog, "Sort model table", DString_c(*column)) : FNK_ERROR_REFUSED;
}

int diaModelDirectorySelectionCB(const char* dialog) {  // each dialog takes what it understands
    std::string folder;
    if (!diaFieldGetString("DirectoryOptionMenu", folder)) return 0;
    send(dialog, "Fill the table according to the selected directory", folder.c_str());
    send(dialog, "Directory selected from DirectoryOptionMenu", folder.c_str());
    return 0;
}

int diaDisplayBrowseDialogBCB(const char* dialog) { return send(dialog, "Display browse for folder dialog"); }

}  // namespace

DA_CALLBACK(diaModelTableSelectionCB);
DA_CALLBACK(diaModelTableDoubleClickCB);
DA_CALLBACK(diaModelTableSortCB);
DA_CALLBACK(diaModelDirectorySelectionCB);
DA_CALLBACK(diaDisplayBrowseDialogBCB);

/*
 * Runs a drawing wizard on the selected objects, started from its dialog or by other code with a
 * list of objects. Both ways lead through RunDrawingWizardOnSelection and runNumbered, which
 * starts the script when the numbering is up to date, to RunDrawingWizard and execute. There the
 * script is read once and dispatched twice, first as a check and then for real, with one
 * WizardPass_s carrying the statement count over. The choice of log stands in one shared record,
 * so the dialog's fields are read into it before a run and written back after it.
 */
#include "drawings/production/wizard_run.h"

#include <algorithm>

#include "base/attributes/attribute_files.h"
#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/list_controls.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/production/drawing_commands.h"
#include "drawings/production/drawing_creation.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/production/setting_scope.h"
#include "drawings/production/wizard_script.h"
#include "fundora/file.h"
#include "fundora/process.h"
#include "model/numbering/numbering_check.h"
#include "plana/drawings.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

constexpr const char *dialogName = "dia_auto_drawings", *wizardList = "auto_drawings_list", *extension = ".dproc";

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }
dia_auto_drawings_t record;

// --- Scripts

std::string pathOf(const std::string& file) {
    // "C:\a.dproc", "/a.dproc" and paths that begin with two backslashes are taken as they stand.
    // A plain "columns.dproc" is searched for in the attribute folders.
    const bool isAbsolute = file.starts_with('/') || (file.size() > 3 && file[1] == ':' && file[2] == '\\') || file.starts_with("\\\\");
    return isAbsolute ? file : FindAttributeFileInFolders(file);
}

bool readScript(const std::string& path, std::string& script) {  // also a compressed one
    const ToolFilePtr file = path.empty() ? nullptr : tool_open(path, "r");
    char buffer[4096];
    // A read of zero bytes ends the loop. An empty file therefore counts as read, and gives a
    // script without statements, which passes.
    for (size_t size = 0; file && (size = tool_fread(buffer, sizeof buffer, file.get()));) script.append(buffer, size);
    return file != nullptr;
}

bool execute(const std::string& file, WizardLog_c& log) {
    const std::string path = pathOf(file);
    std::string script;
    if (!readScript(path, script)) {
        // The path is empty when the search found nothing, so the message then names what was
        // asked for.
        log.Write("Could not open file '%s'\n", (path.empty() ? file : path).c_str());
        return false;
    }
    // Both dispatches share this object: the check leaves the number of statements in it, from
    // which the real pass works out its progress.
    WizardPass_s pass;
    log.Write("Checking syntax...\n");
    if (!DrawingWizardDispatch(script, log, pass)) {
        log.Write("Error in executing macro\n");
        return false;
    }
    log.Write("Syntax check OK\nExecuting wizard...\n");
    pass.isCheck = false;
    // A cancelled run also comes back as true. The number of drawings is told in either case,
    // since those made before a failure are kept.
    const bool isDone = DrawingWizardDispatch(script, log, pass);
    log.Write(isDone ? "Wizard executed OK.\n" : "Error occured while executing wizard\n");
    msgShowInfoText("drawing", "n_drawings_created", std::to_string(pass.made));
    return isDone;
}

void showLog(const dia_auto_drawings_t& told) {
    const std::string path = WizardLogPath(told);
    if (told.create_log == dia_auto_drawings_t::NO_LOG) return;  // the file is of an earlier run
    if (told.display_log == dia_auto_drawings_t::HIDDEN || !*told.log_file_name) return;
    // When no program opens the file, the list dialog below shows it instead.
    if (told.display_log == dia_auto_drawings_t::OPENED && tools::OpenDocument(path)) return;
    qzShowReportInListDialog(path.c_str());
}

// --- What a run needs

bool areNumbered(Ids_t& wanting) {
    // One outdated object is enough to put the whole selection of its kind into the list, not just
    // that object.
    for (const int kind : {drawings::KIND_SINGLE_PART, drawings::KIND_ASSEMBLY, drawings::KIND_CAST_UNIT})
        if (const Ids_t objects = gr_selected_for_drawings(kind); !plana().IsNumberingUpToDate(objects))
            wanting.insert(wanting.end(), objects.begin(), objects.end());
    return wanting.empty();
}

// A false result has two meanings here, told apart by ok. With ok true the wizard failed or waits
// for the numbering; with ok false numbers are missing and nobody could be asked.
bool runNumbered(const std::string& selector, const std::string& file, bool& ok, bool interactive) {
    Ids_t wanting;
    // A run that was started without the dialog takes its log settings from the dialog's record
    // too.
    if (areNumbered(wanting)) return RunDrawingWizard(file, record, interactive);
    ok = interactive;
    if (!interactive) return false;
    models().MarkForNumbering(wanting);
    if (numCheckNumberingBeforeDrawing(1, selector == "all"))
        plana().RunAfterNumbering([selector, file] {
            // The selector and file are captured by value, so they outlive this call. The run
            // selects its objects anew, because the selection made for "all" is undone once
            // runNumbered has returned.
            bool isNumbered = true;
            RunDrawingWizardOnSelection(selector, file, isNumbered, true);
            plana().AfterWizard();
            plana().Update();
        });
    return false;
}

// --- The dialog

std::string selectedWizard() {  // its file; empty: the user was told to select one
    const diaCurrentDialogScope_c scope{dialogName};
    std::vector<std::string> names;
    diaCommonListControl_ci(wizardList).GetSelectedStrings(names);
    // The entry " " counts as no selection. List entries stand without extension, so "Columns"
    // becomes "Columns.dproc".
    if (names.size() == 1 && names.front() != " ") return names.front() + extension;
    msgShowInfo("info", "no_wizards_selected");
    return "";
}

int gr_auto_create_drawings_cb(const char*, const char*, const char* selector) {
    const std::string file = selectedWizard();
    if (file.empty()) return 0;
    // The record must hold what the user sees before the run, which reads its log settings from
    // there.
    if (const diaCurrentDialogScope_c scope{dialogName}; scope) diaGetFieldValues();
    bool ok = true;
    RunDrawingWizardOnSelection(selector ? selector : "", file, ok, true);
    if (const diaCurrentDialogScope_c scope{dialogName}; scope)
        diaSetFieldValues();  // a run that fails shows its log, as do those after it
    plana().AfterWizard();
    plana().Update();
    return 0;
}

int gr_display_wizard_file_cb() {
    if (const std::string path = pathOf(selectedWizard()); !path.empty()) qzShowReportInListDialog(path.c_str());
    return 0;
}

int gr_edit_wizard_file_cb() {
    const std::string path = pathOf(selectedWizard());
    if (path.empty()) return 0;
    const bool isStarted = tools::OpenDocument(path);
    msgShowInfo("info", isStarted ? "edit_wizard_file_ok" : "could_not_edit_wizard_file");
    return 0;
}

constexpr da_field_t fields[] = {DA_FIELD(dia_auto_drawings_t, "create_log", create_log),
                                 DA_FIELD(dia_auto_drawings_t, "display_log", display_log),
                                 DA_FIELD(dia_auto_drawings_t, "log_file_name", log_file_name),
                                 {}};

}  // namespace

DA_RECORD(dia_auto_drawings_t);
DA_DIALOG(dia_auto_drawings, fields);
DA_CALLBACK(gr_auto_create_drawings_cb);
// Two callback names lead to the same function, so both start the selected wizard.
DA_CALLBACK_AS(gr_auto_dwg_list_activate_cb, gr_auto_create_drawings_cb);
DA_CALLBACK(gr_display_wizard_file_cb);
DA_CALLBACK(gr_edit_wizard_file_cb);

int diaShowAutoDrawingsDialog() {
    // Asked before the dialog is displayed, since afterwards the answer would be yes. A dialog
    // that was open already keeps its list, which would otherwise get each wizard a second time.
    const bool wasShown = diaIsDialogDisplayed(dialogName);
    diaDisplayKitDialog(dialogName, dialogName, &record);
    const diaCurrentDialogScope_c scope{dialogName};
    if (!scope || wasShown) return 0;
    diaCommonListControl_ci list(wizardList);
    int id = 0;
    for (const std::string& name : ListAttributeFilesToVector(extension)) list.AddEntry(name, ++id);
    list.UpdateList();
    return 0;
}

bool RunDrawingWizard(const std::string& file, dia_auto_drawings_t& told, bool interactive) {
    bool isDone = false;
    {
        // The block ends the log's life before showLog is called: the destructor writes the last
        // line and closes the file.
        WizardLog_c log(told);
        const grDrawingListHold_c hold;
        isDone = execute(file, log);
        // Also after a failure, as drawings finished by then stay.
        models().CommitChanges();
    }
    if (isDone) {
        showLog(told);
    } else if (told.create_log != dia_auto_drawings_t::NO_LOG && interactive) {
        // This changes the caller's record, so later runs with it show their log too.
        if (told.display_log == dia_auto_drawings_t::HIDDEN) told.display_log = dia_auto_drawings_t::LISTED;
        showLog(told);
    } else {
        msgShowInfo("info", "error_executing_wizard");
    }
    return isDone;
}

bool RunDrawingWizardOnSelection(const std::string& selector, const std::string& file, bool& ok, bool interactive) {
    ok = true;
    if (selector != "all") return runNumbered(selector, file, ok, interactive);
    // Puts the user's selection back on return, after everything was selected for the run.
    const grSelectionScope_c selection;
    selt_unselect_all();
    selt_select_all_of_kind();
    return runNumbered(selector, file, ok, interactive);
}

bool RunDrawingWizardForObjects(const Ids_t& objects, const std::string& file, bool& ok) {
    const grSelectionScope_c selection;
    if (objects == Ids_t{0}) return RunDrawingWizardOnSelection("all", file, ok, false);
    selt_unselect_all();
    // Objects without a select type are passed over. The run that follows is not interactive, so
    // missing numbers end it with ok false.
    for (const int object : objects)
        if (const int type = sel_get_object_select_type(object)) selt_select_object(SELT_ADD, object, 0, type);
    return RunDrawingWizardOnSelection("", file, ok, false);
}

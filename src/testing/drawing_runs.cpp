/*
 * Runs one kind of work over all drawings of the model, and starts the making of drawings, NC
 * files and reports. Work on existing drawings goes through a loop that reads the drawing list,
 * calls the work for each row and combines the results into one. Lines in the log enclose the work
 * on each drawing and are flushed at once. Drawings are opened either in the editor, which is
 * closed once after the run, or in the background, where each is closed by itself. The DXF run
 * chains several of these functions as environment variables ask for them.
 */
#include "testing/drawing_runs.h"

#include <cstdlib>
#include <functional>
#include <string>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/error_listener.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/ask_value.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/editor/drawing_updater.h"
#include "drawings/output/export_drawings.h"
#include "drawings/production/drawing_commands.h"
#include "drawings/production/drawing_creation.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/production/general_drawings.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "fundora/timer.h"
#include "model/operations/drawing_files.h"
#include "plana/drawings.h"
#include "plana/records/list_entry.h"
#include "reports/content/report_creation.h"
#include "reports/content/report_run.h"
#include "testing/object_search.h"
#include "testing/session_logs.h"
#include "view/table/e3_view.h"
#include "view/table/view_table.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(0); }

using Row_t = gr_drawing_list_table_t;

// Flushing right after "Begin" is what makes a crash traceable: a line still waiting in a buffer
// would be lost with the process. "End" is also written when the work returns false, so it tells
// that the work came back, not that it succeeded.
bool betweenLines(const char* deed, const Row_t& row, const char* how, const std::function<bool()>& work) {
    const auto tell = [&](const char* when) {
        logPrintf(1, "%s %s drawing \"%s\" type=%s%s\n", when, deed, row.key, row.type, how);
        qztFlushAllLogs();
    };
    tell("Begin");
    const bool isDone = work();
    tell("End");
    return isDone;
}

// The call stands to the left of && so that it also runs after an earlier failure; the other way
// round, the first failure would skip all later drawings. The list is read once before the loop,
// so the work may delete drawings. An empty list gives true.
bool eachDrawing(const std::function<bool(const Row_t&)>& work) {  // a failure doesn't end the run
    bool areAllDone = true;
    gr_drawing_list_t list;
    gr_get_all_drawings(list);
    for (const Row_t& row : list) areAllDone = work(row) && areAllDone;
    return areAllDone;
}
bool eachDrawing(const char* deed, const std::function<bool(int drawing)>& work) {
    return eachDrawing([&](const Row_t& row) { return betweenLines(deed, row, "", [&] { return work(row.id); }); });
}

// Refreshing comes before saving, so that the saved drawing contains the refreshed state. The
// drawing stays open on return: callers close the editor after their run.
bool openInEditor(int drawing, bool save, bool refresh) {
    if (!gr_open_drawing(drawing, true)) return false;
    if (refresh) plana().RefreshAssociativity();
    return !save || gr_save_open_drawing();
}

// Saving is part of this path, and its result is the result of the whole. Only a drawing that did
// open is closed, but AfterBackgroundOpen follows a failed opening as well.
bool openDirectly(int drawing, bool refresh) {
    constexpr int withoutPresentation = 5;
    const bool isOpen = plana().OpenDrawing(drawing, withoutPresentation);
    bool isSaved = false;
    if (isOpen) {
        if (refresh) plana().RefreshAssociativity();
        isSaved = plana().SaveDrawing(drawing, 0);
        plana().CloseBackgroundDrawing();
    }
    plana().AfterBackgroundOpen();
    return isSaved;
}

// How a run treats its drawings. isSaved counts only in the editor; the other path saves whatever
// it says.
struct Run_s {
    bool inEditor = false, isSaved = false, isRefreshed = false;
};

// Closing the editor falls within the time that is logged. It is done once for the run and only if
// the run used the editor.
int timedRun(const char* name, const Run_s& run) {
    const tools::Timer_c timer(name);
    const bool isDone = eachDrawing("open", [&](int drawing) {
        return run.inEditor ? openInEditor(drawing, run.isSaved, run.isRefreshed) : openDirectly(drawing, run.isRefreshed);
    });
    if (run.inEditor) gr_close_drawing_and_editor();
    logPrintf(6, "%s completed at: %s, took %dms\n", name, tools::get_current_time_string(optOptions_c::Get().IsImperialTime()).c_str(),
              static_cast<int>(timer.Milliseconds()));
    return isDone;
}

int updateAll(bool recreate) {
    return eachDrawing("update", [&](int drawing) { return gr_update_drawing(drawing, recreate); });
}

// Only the presence of the variable counts: one set to "0" or to nothing also asks.
bool isAsked(const char* variable) { return std::getenv(variable) != nullptr; }

// atoi stops at the comma, so "1,tmp_" gives 1 and the prefix "tmp_". Without a comma the prefix
// is empty, and a null answer is read as 0.
int createAllReports(const char* answer) {  // "1,prefix": 1 for the selected objects
    const std::string text = answer ? answer : "";
    const size_t comma = text.find(',');
    qzCreateAllReports(std::atoi(text.c_str()) != 0, comma == text.npos ? "" : text.c_str() + comma + 1);
    return 0;
}

}  // namespace

int qztCreateSinglePartDrawings() { return CreateDrawingsForSelection(drawings::KIND_SINGLE_PART) != 0; }
int qztCreateAssemblyDrawings() { return CreateDrawingsForSelection(drawings::KIND_ASSEMBLY) != 0; }
int qztCreateCastUnitDrawings() { return CreateDrawingsForSelection(drawings::KIND_CAST_UNIT_ALONE) != 0; }

// One drawing made is enough for 1, even if other views failed: with three made out of four the
// result is still 1. Views without a name or with a number outside the model views are passed
// over. The hold lasts until after the commit.
int qztCreateGADrawings() {
    int made = 0;
    const grDrawingListHold_c hold;
    for (const applView_t& view : applReadAllViewRows())
        if (applIsModelViewIndex(view.view_number) && applViewHasName(view)) made += gr_make_general_drawing({view.id}) != 0;
    models().CommitChanges();
    return made != 0;
}

// The five runs differ only in these flags. Those that leave inEditor out go through the
// background path.
int qztOpenAllDrawings() { return timedRun("Open All Drawings", {.inEditor = true}); }
int qztOpenAndSaveAllDrawings() { return timedRun("Open And Save All Drawings", {.inEditor = true, .isSaved = true}); }
int qztOpenAndSaveAllDrawingsWithRefreshAssociativity() {
    return timedRun("Open And Save All Drawings With Refresh Associativity", {.inEditor = true, .isSaved = true, .isRefreshed = true});
}
int qztOpenAndSaveAllDrawingsNoPresentation() { return timedRun("Open And Save All Drawings No Presentation", {.isSaved = true}); }
int qztOpenAndSaveAllDrawingsNoPresentationWithRefreshAssociativity() {
    return timedRun("Open And Save All Drawings No Presentation With Refresh Associativity", {.isSaved = true, .isRefreshed = true});
}

int qztUpdateAllDrawings() { return updateAll(false); }
int qztUpdateAllDrawingsCommand() { return updateAll(true); }

// The editor is closed first, so that no drawing is open in it while it is deleted. A locked
// drawing stays and counts as a failure: with one locked among five, four can be deleted and the
// result is still 0. The changes are committed once, after the last drawing.
int qztDeleteAllDrawings() {
    gr_close_drawing_and_editor();
    const grDrawingListHold_c hold;
    const bool areAllDeleted = eachDrawing("delete", [](int drawing) {
        return !(plana().GetDrawingStatus(drawing) & drawings::STATUS_LOCKED) && plana().DeleteDrawing(drawing);
    });
    models().CommitChanges();
    return areAllDeleted;
}

// The export gets no drawing id, only the settings, so it relies on the drawing just opened; if
// opening fails, && skips the export. Each step has its own pair of log lines, which tells in
// which of the two a crash happened. Formats other than 1 return before anything is opened.
int qztExportAllDrawings(const char* layerFile, int format) {
    if (format != 1) return 0;
    expDrawingSettings_t settings;
    settings.LayerRuleFilename = layerFile ? layerFile : "";
    const bool isDone = eachDrawing([&](const Row_t& row) {
        return betweenLines("open", row, "", [&] { return openInEditor(row.id, false, false); }) &&
               betweenLines("export", row, " as DXF", [&] { return expExportDrawings(settings); });
    });
    gr_close_drawing_and_editor();
    return isDone;
}

// The number removed is derived from two counts of the files on disk: 120 before and 110 after are
// logged as 120 found, 10 without a drawing and 110 real ones.
int qztRemoveUnnecessaryDrawingFiles() {
    const auto count = [] {
        return static_cast<int>(tool_get_files_from_dir(applJoinPath(db_get_project_directory_name(), "drawings"), "D*.dg").size());
    };
    const int files = count();
    const bool areRemoved = RemoveUnnecessaryDrawingFiles();
    const int left = count();
    logPrintf(1,
              "Found %d .dg files, of which %d files did not have a corresponding drawing in the database (which means that %d actual "
              "drawing files existed).\n",
              files, files - left, left);
    return areRemoved;
}

int qztCreateDXFFiles(const char* layerFile, int keepSelection) {
    qztFlushLogsWhenAsked();
    // The steps that create part, assembly and cast unit drawings work on the selection, so it
    // must be set before them.
    if (!keepSelection) qztSelectAllObjects("standard");
    bool isDone = true;
    // A step that isn't asked for counts as done. One that is asked for runs even if an earlier
    // step failed, because isDone is tested last.
    const auto run = [&](const char* variable, int (*step)()) { isDone = (!isAsked(variable) || step()) && isDone; };
    run("QZT_UPDATE_DRAWINGS", qztUpdateAllDrawings);
    run("QZT_CREATE_PART_DRAWINGS", qztCreateSinglePartDrawings);
    run("QZT_CREATE_ASS_DRAWINGS", qztCreateAssemblyDrawings);
    run("QZT_CREATE_CU_DRAWINGS", qztCreateCastUnitDrawings);
    run("QZT_CREATE_GA_DRAWINGS", qztCreateGADrawings);
    if (isAsked("QZT_EXPORT_DRAWINGS_AS_DXF"))
        isDone = qztExportAllDrawings(layerFile, 1) && isDone;
    else
        msgTellErrorListener(
            "no DXF files are written: the program was started without the variable QZT_EXPORT_DRAWINGS_AS_DXF. "
            "ExportAllDrawings writes them in any case");
    qztFlushLogsWhenAsked();
    return isDone;
}

int qztCreateNCFiles(bool selectedOnly) {
    constexpr char dialog[] = "diaNCFilesDialog";
    // Has to be read before the dialog is shown, so that at the end only a dialog opened here is
    // closed again.
    const bool wasOpen = diaIsDialogDisplayed(dialog);
    diaShowNcDialog();
    {
        // The dialog is the current one only within this block, for setting the field; the command
        // below names its dialog itself.
        const diaCurrentDialogScope_c scope{dialog};
        if (!scope) return 0;
        diaFieldSetInt("PartsOption", selectedOnly);
    }
    const bool isDone = diaGetDialogManager()->SendCommand(dialog, "COMMAND_CREATE_NC_FILE");
    if (!wasOpen) diaCloseDialogByName(dialog);
    return isDone;
}

// A missing or empty file name is derived from the template: "parts" gives "parts.qzr". On failure
// the reason goes to the error listener, as the result alone tells only 0.
int qztWriteReport(const char* reportTemplate, const char* file, int all) {
    if (!reportTemplate || !*reportTemplate) return 0;
    const std::string name = file && *file ? file : std::string(reportTemplate) + ".qzr";
    const bool isCreated = qzCreateReport(reportTemplate, name, all ? "all" : "selected", "", "", "", true);
    if (!isCreated) msgTellErrorListener(qzGetReportFailure());
    return isCreated;
}

int qztCreateReport(const char* reportTemplate, bool selectedOnly) {
    qztFlushLogsWhenAsked();
    // With QZT_CREATEREPORT_TEST set, the selection stays as it is, yet the report is still asked
    // for "all". The variant with a file name below doesn't touch the selection at all.
    if (!selectedOnly && !isAsked("QZT_CREATEREPORT_TEST")) qztSelectAllObjects("standard");
    const int isCreated = qztWriteReport(reportTemplate, nullptr, !selectedOnly);
    qztFlushLogsWhenAsked();
    return isCreated;
}

int qztCreateReportToFile(const char* reportTemplate, const char* file, int all) {
    qztFlushLogsWhenAsked();
    const int isCreated = qztWriteReport(reportTemplate, file, all);
    qztFlushLogsWhenAsked();
    return isCreated;
}

int qztRegisterCreateAllReports() { return diaAskValue(createAllReports, "TestCreateAllReports", "TestCreateAllReports", false); }

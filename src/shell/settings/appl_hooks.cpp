#include "shell/settings/appl_hooks.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/plugins/dotnet_calls.h"
#include "clashcheck/clash_run.h"
#include "commands/acmd_command_stack.h"
#include "corpa/model/copied.h"
#include "dialogs/frame/status_bar.h"
#include "dialogs/referencemodels/reference_dialog.h"
#include "dialogs/views/snapshot.h"
#include "drawings/production/status_bar_feedback.h"
#include "exchange/api/next_file.h"
#include "fabrication/nc/nc_run.h"
#include "fabrication/nc/pop_marks.h"
#include "fabrication/nc/scribing.h"
#include "fundora/search_tree.h"
#include "intakor/reference_file.h"
#include "model/lifecycle/save_model.h"
#include "model/numbering/numbering_results.h"
#include "model/operations/check_options.h"
#include "openapi/plugins/dialog_events.h"
#include "plana/drawings.h"
#include "reports/content/operation_reports.h"
#include "shell/lifecycle/exit_program.h"
#include "shell/lifecycle/open_steps.h"
#include "shell/views/model_views.h"
#include "shell/windows/error_report_files.h"
#include "shell/windows/server_feedback.h"
#include "view/libio/autosave.h"
#include "view/libio/plot_buffer.h"
#include "view/manipulation/direct_manipulation.h"
#include "view/selection/filters/view_filters.h"
#include "view/selection/rollover.h"
#include "view/selection/selection_table.h"
#include "view/windows/current_face.h"

namespace {

template <const char* Event>  // for lists of plain functions
void raise() {
    dotRaiseEvent(Event);
}

constexpr char OnModelSave[] = "OnModelSave", OnVorskGirdexExit[] = "OnVorskGirdexExit", OnClashDetected[] = "OnClashDetected",
               OnClashCheckDone[] = "OnClashCheckDone", OnDMSelectionChanged[] = "OnDMSelectionChanged",
               OnDMPreSelection[] = "OnDMPreSelection";

void applInstallDirectManipulationHooks() {
    sel_add_listener(raise<OnDMSelectionChanged>);
    sel_add_preselection_listener(raise<OnDMPreSelection>);
    cmdRegisterModelLoadedCallback(
        "DM interrupt", [] { dotRaiseEvent("OnDMInterrupt"); }, true);
    models().AddCommitListener([] { return int(dotRaiseEvent("OnDMDbCommit")); });
}

void applInstallDotNetEventHooks() {
    models().SetNumberingListener([] { dotRaiseEvent("OnNumbering"); });
    cmdRegisterModelLoadedCallback(
        "Reload plugin dialogs", [] { dotdiaReloadDotNetDialogs(); }, false);
    cmdRegisterModelLoadedCallback(
        "OnModelLoad", [] { dotRaiseEvent("OnModelLoad"); }, true);
    cmdRegisterModelLoadedCallback("TM reload", ReloadSiteTaskManager, true);
    storeRegisterCallback(raise<OnModelSave>);
    sel_add_listener(applRaiseSelectionChange);
    sel_add_listener(UpdateAdaptivityCheckOptions);
    models().AddCommitListener([] { return int(dotRaiseEvent("OnDbCommit")); });
    cmdRegisterExitFunction(raise<OnVorskGirdexExit>);
    expClashCheckSetEventCallbacks(raise<OnClashDetected>, raise<OnClashCheckDone>);
    if (optOptions_c::Get().GetBool("QZ_DISABLE_DIRECT_MANIPULATION")) return;
    applInstallDirectManipulationHooks();
    dmStart();
}

void rememberCopy() {  // files of whoever has the other one may come
    if (model::IsCopied()) qzNextFile_c::RememberCopied();
}

int applCommitFlush() {  // many changes at once are drawn at their end
    const int state = models().GetCommitState();
    return state == model::COMMIT_BULK ? state : PlotBufferFlush();
}

}  // namespace

void applRaiseSelectionChange() { dotRaiseEvent("OnSelectionChange"); }

void applInstallModelHooks() {
    drawings::Drawings_i& drawings = *drawings::Drawings_i::Get(0);
    models().SetProcessControl(std::make_unique<ComDbProcessControl_c>());
    models().SetErrorFeedback(std::make_unique<CoUtilErrorHandler_c>());
    drawings.SetSnapshotHandler(diaSnapshotToFile);
    diaUseOwnReferenceDialog();
    cmdRegisterExitFunction([] { Intakor::ReferenceFile::RemoveOldCache(); });
    cmdRegisterModelLoadedCallback("View visibility", applSyncViewWindows, true);
    cmdRegisterModelLoadedCallback("Copied model", rememberCopy, false);
    cmdRegisterModelLoadedCallback("Last picked position", acmd_forget_last_pick_point, false);
    applInstallDotNetEventHooks();
    qzRegisterOperationReports();
    drawings.SetFrameSizeQuery([](int& width, int& height) { return diaGetMainFrameSize(&width, &height); });
    drawings.SetStatusBarFeedback(std::make_unique<DrawingsStatusBarFeedback_c>());
    models().SetPhaseStatusHandler([] {
        diaShowCurrentPhase(models().GetCurrentPhase());
        return 1;
    });
    models().SetMarkPointHandlers(NcPopMarkPointsCallback, NcScribingLinesCallback);
    numSetNcFileCheck(NcIsFileRight);

    applRegisterViewCompactingCallbacks();
    models().AddCompactionCallback("selUpdateViewFilterMapIdsAfterCompactingCB", selUpdateViewFilterMapIdsAfterCompactingCB);
    models().AddCompactionCallback("srchUpdateSearchTreeAfterCompactingCB", srchUpdateSearchTreeAfterCompactingCB);
    models().AddCompactionCallback("dglUpdatePlaneIdAfterCompactingCB", glUpdatePlaneIdAfterCompacting);
    models().AddCommitListener(applCommitFlush);
    models().AddCommitListener(io_autosave_on_commit);
    cmdRegisterModelLoadedCallback("WER", applRegisterErrorReportFiles, true);
    models().InstallHooks();
}

#include "shell/startup/appl_exit.h"

#include <atomic>

#include "analysis/manager/model_manager.h"
#include "clashcheck/clash_run.h"
#include "components/rpc/rpclib.h"
#include "corpa/model/model.h"
#include "dialogs/options/appl_property.h"
#include "drawings/editor/drawing_toolbars.h"
#include "fenestra/services.h"
#include "fundora/log.h"
#include "model/com_server/com_server.h"
#include "shell/settings/appl_usage_log.h"

namespace {

applExitCompleteCallback_t exitComplete = das_exit;

}  // namespace

void vgApplicationExit(int code) {
    logPrintf(1, "vgApplicationExit\n");
    analysisOnProgramEnds();
    grdrSwitchToModelingUI();  // an open drawing has hidden its toolbars, and the next start shows what is seen now
    exitComplete(code);
}

applExitCompleteCallback_t vgSetVGApplicationExitCompleteCallback(applExitCompleteCallback_t callback) {
    exitComplete = callback ? callback : das_exit;
    return callback;
}

void applExitFunction() {
    static std::atomic<bool> isDone = false;
    if (isDone.exchange(true)) return;
    applWriteUsageLine("Exit");
    clashStopWorker();
    ComServerExit();
    rpc_CloseAllConnections();
    applCloseOptions();
    model::Model_i::Get()->ReleaseRemaining();
    mainCloseErrorLog();
}

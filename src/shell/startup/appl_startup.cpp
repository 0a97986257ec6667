/*
 * Brings the process up in a fixed order: environment, logs, options and settings, then the dialog
 * kit with its language, texts and dialogs, and at last the automatic login. application_init goes
 * the whole way and calls vgInitWithoutPanora in the middle of it; that one can also be called
 * alone. What is printed before the log's place is known waits in memory and is copied on after
 * the settings have been read. The table of log streams remembers which redirects worked, both for
 * a second redirect and for the question about a log's size.
 */
#include "shell/startup/appl_startup.h"

#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <utility>
#include <vector>

#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/options/appl_settings_file.h"
#include "base/options/opt_options.h"
#include "base/process/appl_command_line.h"
#include "base/process/appl_path.h"
#include "base/process/appl_resources.h"
#include "calvix/analysis.h"
#include "dialogs/frame/help_viewer.h"
#include "dialogs/options/appl_property.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/output/plot_devices.h"
#include "fundora/common.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/process.h"
#include "fundora/registry.h"
#include "model/com_server/analysis_callback.h"
#include "model/com_server/com_server.h"
#include "model/lifecycle/model_error_log.h"
#include "os/environment.h"
#include "os/path.h"
#include "os/text.h"
#include "plana/drawings.h"
#include "shell/callbacks/registration.h"
#include "shell/settings/appl_hooks.h"
#include "shell/settings/appl_log.h"
#include "shell/settings/appl_plugin_files.h"
#include "shell/settings/appl_registry.h"
#include "shell/settings/appl_siblings.h"
#include "shell/settings/appl_usage_log.h"
#include "shell/settings/option_listeners.h"
#include "shell/settings/transformation_callback.h"
#include "shell/startup/appl_crash.h"
#include "shell/startup/appl_exit.h"
#include "shell/startup/appl_language.h"
#include "shell/startup/appl_login.h"
#include "shell/startup/appl_start_times.h"
#include "shell/startup/vorskgirdex_interface.h"
#include "shell/views/user_setup.h"

namespace {

// The dialog kit does without them when nobody refers to them; then a static library leaves them out.
[[gnu::used]] const void* const exportedToKit[] = {da_userfunc, da_structsizes, DaDialogs,
                                                   reinterpret_cast<const void*>(wrld_screenhandler)};

// --- Standard streams ------------------------------------------------------------------------------------

// Where the logs lie is known only after the first settings. What is printed until then waits in memory.
class StreamBeforeLog_c {
public:
    // The original descriptor is saved before dup2 replaces it, and the flush sends text that is
    // already buffered to the old target. If the memory file can't be made, the stream just goes
    // on writing where it did.
    explicit StreamBeforeLog_c(FILE* stream) : stream(stream), original(dup(fileno(stream))), kept(memfd_create("log", MFD_CLOEXEC)) {
        std::fflush(stream);
        if (kept >= 0) dup2(kept, fileno(stream));
    }
    StreamBeforeLog_c(const StreamBeforeLog_c&) = delete;
    StreamBeforeLog_c& operator=(const StreamBeforeLog_c&) = delete;
    ~StreamBeforeLog_c() {
        // Gives the stream back with its kept text if nobody has passed it on, as when
        // applRedirectStdStreams skips one that is a log already. After an earlier PassOn it does
        // nothing.
        PassOn([] { return false; });
    }

    template <class Redirect>
    bool PassOn(Redirect redirect) {  // without a log the stream stays what it was
        if (original < 0) return false;
        std::fflush(stream);
        // The flush before this moves buffered text into the memory file while the stream still
        // points there. Setting original to -1 marks the work as done, so that the destructor
        // doesn't repeat it.
        dup2(std::exchange(original, -1), fileno(stream));
        const bool isLog = redirect();
        char bytes[4096];
        // Writing has left the shared file position at the end, so reading must start again at 0.
        // As the redirect has already run, the kept text goes where the stream points now. Without
        // a memory file the first read fails and nothing is copied.
        lseek(kept, 0, SEEK_SET);
        for (ssize_t size; (size = read(kept, bytes, sizeof bytes)) > 0;)
            if (write(fileno(stream), bytes, size) < 0) break;
        close(kept);
        return isLog;
    }

private:
    FILE* stream;
    int original, kept;
};

struct LogStream_s {
    FILE* stream;
    const char* extension;
    // Set once the redirect has worked. Until then applGetLogSize answers 0 for this stream, and
    // afterwards applRedirectStdStreams leaves it alone.
    bool isLog = false;
};
LogStream_s logStreams[] = {{stdout, "log"}, {stderr, "err"}};

// Another session that still writes into the usual file keeps it to itself.
std::string claimLogFile(const std::string& usual, const char* extension) {
    // Static, so that the locks outlive the call and the name stays claimed while the process
    // runs.
    static std::vector<os::FileLock_c> locks;
    tool_mkdir(tool_get_dir_from_filename(usual));
    // For a usual path x.log the tries are x.log, x_2.log and so on up to x_9.log. When all nine
    // are taken the usual path is returned without a lock.
    for (int session = 1; session < 10; ++session) {
        const std::string path = session == 1 ? usual : PathRemoveExtension(usual) + '_' + std::to_string(session) + '.' + extension;
        os::FileLock_c lock;
        if (!lock.TryLock(path)) continue;
        locks.push_back(std::move(lock));
        return path;
    }
    return usual;
}

void applRedirectStdStreams(StreamBeforeLog_c& output, StreamBeforeLog_c& errors) {
    for (LogStream_s& log : logStreams) {
        if (log.isLog) continue;
        const std::string usual = applGetLogFilePath(log.extension), path = claimLogFile(usual, log.extension);
        log.isLog = (log.stream == stdout ? output : errors).PassOn([&] {
            return log.stream == stdout ? logger::SetLogFile(path) : logger::SetErrorFile(path);
        });
        // The path has to be stored when it differs, so that later questions for the log's place
        // lead to this session's file.
        if (log.isLog && path != usual) {
            applSetLogFilePath(log.extension, path);
            logPrintf(1, "Another session writes into '%s'\n", usual.c_str());
        }
        // Output comes first in the table. If it fails, the error stream is still held in memory,
        // and this message reaches the error log with the rest.
        if (!log.isLog) std::fprintf(stderr, "Error: the log can't be written into '%s'\n", path.c_str());
    }
}

// --- Steps -----------------------------------------------------------------------------------------------

int applRunMigration() {
    // The mark carries the version, so another version runs the wizard again: version 21.0 looks
    // for MigrationDone_21.0.
    const std::string version = unx_get_version_text(), name = "MigrationDone_" + version;
    const char* const key = "SOFTWARE\\Vorsk\\Girdex\\21.0\\Common";
    int isDone = 0;
    if (tool_reg_query_dword_value(1, key, name, isDone) && isDone) return 1;
    const std::string program = optOptions_c::Get().GetString("QZ_MIGRATION_WIZARD");
    // No mark is written when there is no wizard or its launch fails, so the next start tries
    // again.
    if (program.empty() || !tools::LaunchAppAndWait(program + " \"" + version + '"')) return 0;
    tool_reg_set_dword_value(1, key, name, 1);
    return 1;
}

void applInstallPropertyNameTranslator() {
    common::SetPropertyNameTranslator([](const std::string& name) {
        const char* text = kit_das_getstring(name.c_str());
        // A std::string must not be made from a null pointer; a name without a text becomes an
        // empty one.
        return std::string(text ? text : "");
    });
}

void applLoadDefaultFrameIcons() {  // in place of the kit's own
    for (const char* name : {"fnk_defaulticon16", "fnk_defaulticon32"}) {
        if (const int known = kit_dao_findobject(1, "bitmap", name, 3)) kit_dao_deleteobject(known);
        dau_loadbitmap(name, "frame");
    }
}

}  // namespace

void vgInitWithoutPanora(int argc, char** argv) {
    static bool isDone = false;
    // The flag is set before anything else, so a call that ends at the registration switches
    // counts too: a later call doesn't make up for the steps below.
    if (std::exchange(isDone, true)) return;
    if (RegistrationSwitches(argc, argv) == 2) return;
    applCreateApplicationObject();
    applInstallCrashHandler();
    applRegisterOptionListeners();
    drawings::Drawings_i::Get()->AddEditorOpenedListener(applRememberModelSwitches);
    applTimeStep("options", applInitialiseOptions);
    applTimeStep("program settings", applReadProductSettingsFile);
    // Asked only after the options and the settings file have been read, as either may set it.
    if (optOptions_c::Get().GetInt("QZT_FLUSH_LOG_IMMEDIATELY")) logger::SetFlushImmediately(true);
    cmdInitModelErrorLog("");
    applWriteUsageLine("Start");
    applSetUpLogger();
    SetAnalysisCallbackMode(1);
    applTimeStep("model hooks", applInstallModelHooks);
    applTimeStep("command line", [&] { applParseCommandLine(argc, argv); });
}

int application_init(int argc, char** argv) {
    os::PrepareEnvironment();
    if (os::GetEnv("QZ_DIR").empty()) os::SetEnv("QZ_DIR", tool_get_dir_from_filename(applGetApplicationFolder()));
    {
        // From here to the end of the block both streams are held back, so the command line and
        // the messages of the settings also get into the logs. Nothing that is meant for them
        // should be printed before.
        StreamBeforeLog_c output(stdout), errors(stderr);
        applLogCommandLine(argc, argv);
        vgInitWithoutPanora(argc, argv);
        applRedirectStdStreams(output, errors);
    }
    // The program's name isn't among the arguments, so a single word is argv[0]. Such a
    // registering run skips the migration only; the other steps follow.
    const auto isOnlyArgument = [&](const char* word) { return argc == 1 && os::CompareNoCase(argv[0], word) == 0; };
    if (!isOnlyArgument("regserver") && !isOnlyArgument("unregserver")) applTimeStep("migration", applRunMigration);
    // Exit handlers run in reverse order of registration, mixed with the destruction of statics.
    // Lists built earlier, such as the log locks and the step times, therefore still exist when
    // applExitFunction runs.
    std::atexit(applExitFunction);

    das_initregistry("Girdex\\21.0", applRegistryReadOverride, applRegistryWriteFilter);
    applInstallPropertyNameTranslator();
    applTimeStep("language", applSetDialogKitLanguage);
    applSetThreadLanguage();
    dau_setformatcbbehaviour(1);
    applLoadDefaultFrameIcons();
    das_sethelpcallback(diaShowHelpTopic);
    applTimeStep("descriptions", [] { grSetResourceDLL("vorskgirdex_resources.dll"); });  // a folder: the build's copy of data/kit
    applInstallTransformationCallbacks();
    applTimeStep(".NET side", applStartDotNetProxies);  // first gives the model library and the others their callback objects
    applTimeStep("plug-in definitions", applWritePluginInputFiles);
    applInitSingleByteFlag();
    applTimeStep("texts", msgLoadMessageFiles);
    applSetConcreteLabelOption();
    applTimeStep("drawing dialogs", AttributeDialogTable);
    applTimeStep("plot devices", prdb_create_tables);
    applAutoLogin();
    // std::remove also fails when there is no such file, so a non-zero answer doesn't mean that
    // the start went wrong.
    return std::remove(analysis::Analysis_i::Get()->GetStaleFile().c_str());
}

void applFlushLogs() { logger::Flush(); }

int64_t applGetLogSize(std::string_view kind) {
    // Text still in the buffer isn't part of the file's size yet.
    logger::Flush();
    for (const LogStream_s& log : logStreams) {
        struct stat file;
        if (log.isLog && kind == log.extension && fstat(fileno(log.stream), &file) == 0) return file.st_size;
    }
    return 0;
}

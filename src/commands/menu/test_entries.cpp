// The test menu: runs over whole models, questions for values, loops that put load on the program. Test macros run the entries by name.

#include <chrono>
#include <cstdlib>
#include <memory>
#include <thread>
#include <vector>

#include "analysis/manager/analysis_commands.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/process/appl_path.h"
#include "commands/menu/kit_dumps.h"
#include "commands/menu/menu_callback.h"
#include "commands/menu/test_values.h"
#include "dialogs/questions/ask_value.h"
#include "fundora/log.h"
#include "misc/maintenance/database_dump.h"
#include "os/environment.h"
#include "os/path.h"
#include "shell/windows/view_commands.h"
#include "testing/component_tests.h"
#include "testing/drawing_runs.h"
#include "testing/model_runs.h"
#include "testing/object_search.h"
#include "testing/savepoints.h"
#include "testing/session_logs.h"

using menu::Text_s;

MENU_CALLS(acmdTestClearDBHistory, qztClearDatabaseHistory);
MENU_CALLS(acmdTestClearSessionLog, qztMarkSessionLog);
MENU_CALLS(acmdTestCreateAllReports, qztRegisterCreateAllReports);
MENU_CALLS(acmdTestDeleteAllDrawings, qztDeleteAllDrawings);
MENU_CALLS(acmdTestDumpDialogDefsToFiles, acmd_test_dump_dialog_defs);
MENU_CALLS(acmdTestDumpEnvironmentToLog, qztDumpEnvironmentToLog);
MENU_CALLS(acmdTestEditCustomComponents, qztEditCustomComponents, 0);
MENU_CALLS(acmdTestExit, qztExitProgram, 0);
MENU_CALLS(acmdTestExportAllDrawings, qztExportAllDrawings, Text_s("standard"), 1);
MENU_CALLS(acmdTestModelSharingCB, test_model_sharing);
MENU_CALLS(acmdTestOpenAllDrawings, qztOpenAllDrawings);
MENU_CALLS(acmdTestOpenAndSaveAllDrawings, qztOpenAndSaveAllDrawings);
MENU_CALLS(acmdTestOpenAndSaveAllDrawingsWithRefreshAssociativity, qztOpenAndSaveAllDrawingsWithRefreshAssociativity);
MENU_CALLS(acmdTestOpenAndSaveAllDrawingsNoPresentation, qztOpenAndSaveAllDrawingsNoPresentation);
MENU_CALLS(acmdTestOpenAndSaveAllDrawingsNoPresentationWithRefresh, qztOpenAndSaveAllDrawingsNoPresentationWithRefreshAssociativity);
MENU_ANSWERS(acmdTestPrintSeparatorInLog, log_print_separator);
MENU_CALLS(acmdTestSelectAllComponentHandles, qztSelectAllComponentHandles);
MENU_CALLS(acmdTestSetActiveAnalysisModelEngine, analysisSetEngine);
MENU_CALLS(acmdTestSetSelectionMode, qztSetSelectionMode);
MENU_CALLS(acmdTestWriteDumpCB, dump_command);
MENU_CALLS(acmdTestDumpWriteGuidsCB, dump_command);

namespace {

bool isGiven(const char* parameter) { return parameter && *parameter; }

template <auto Operation, Text_s File>
int withFile(const char* file) {
    Operation(isGiven(file) ? file : static_cast<const char*>(File));
    return 0;
}

int acmdTestDisableKeep(const char* entry) {
    int isKept = 0;
    if (entry && kit_dam_getcheckvalue(entry, &isKept) == FNK_ERROR_OK) qztSetKeepDisabled(!isKept);
    return 0;
}

int acmdTestExportModelState(const char* kind) {
    if (std::string_view(kind ? kind : "") != "all") {
        qztExportModelState(kind);
        return 0;
    }
    for (const char* one : {"solids",       "solids_v2",      "solids_v3",         "objectpos",    "objectpos_v2",
                            "objectpos_v3", "objectpos_v4",   "modelsize",         "modelsize_v2", "selected_objects",
                            "db_problems",  "db_problems_v2", "db_problems_qzlib", "environment",  "qz_environment",
                            "no_clashes",   "screws",         "screws_v2",         "rebars",       "welds",
                            "weld_solids"})
        qztExportModelState(one);
    return 0;
}

int acmdTestListMenuItems() {
    if (std::FILE* file = os::Fopen("MenuList.tfr", "w")) {
        acmd_test_list_menu_items(file);
        std::fclose(file);
    }
    return 0;
}

// "a,b,,d": empty fields keep their place, missing ones are null.
template <auto Operation, size_t Count, size_t Needed>
int withFields(const char* parameter) {
    std::vector<std::string> texts(1);
    for (const char* c = parameter ? parameter : ""; *c; ++c)
        if (*c == ',')
            texts.emplace_back();
        else
            texts.back() += *c;
    if (texts.size() < Needed) return 0;
    std::array<const char*, Count> fields{};
    for (size_t i = 0; i < std::min(Count, texts.size()); ++i) fields[i] = texts[i].c_str();
    std::apply(Operation, fields);
    return 0;
}

int acmdTestSaveSessionLog(const char* log) {
    logPrintf(1, "acmdTestSaveSessionLog(%s)\n", log ? log : "");
    if (log) qztSaveSessionLog(log, ("vg_" + std::string(log) + ".tfl").c_str());
    return 0;
}

int acmdTestSelectMacroToRun() {
    kit_dad_setfileselectionparameters("", "*.cs|*.cs||", "cs");
    kit_dad_displayfileselectionbox("Select macro to run", acmd_test_run_macro_cb);
    return 0;
}

int acmdTestUpdateAllDrawings(const char* how) {
    if (how && std::string_view(how) == "TRUE")
        qztUpdateAllDrawingsCommand();
    else
        qztUpdateAllDrawings();
    return 0;
}

// "keyword,argument,,argument"
int acmdTarvoExtendedCommand(const char* text) {
    std::string_view rest = text ? text : "";
    rest.remove_prefix(std::min(rest.find_first_not_of(','), rest.size()));
    if (rest.empty()) return 0;
    std::vector<std::string> fields;
    for (size_t end = 0; end != rest.npos; rest.remove_prefix(end == rest.npos ? rest.size() : end + 1)) {
        end = rest.find(',');
        fields.emplace_back(rest.substr(0, end));
    }
    std::vector<const char*> arguments;
    for (size_t i = 1; i < fields.size(); ++i) arguments.push_back(fields[i].c_str());
    qztTarvoExtendedCommand(fields[0].c_str(), arguments.empty() ? nullptr : arguments.data(), static_cast<int>(arguments.size()));
    return 0;
}

// Values -------------------------------------------------------------------------------------------------------------------------------

template <Text_s Title, auto Answer, bool MultiLine = false>
int ask() {
    return diaAskValue(Answer, Title, Title, MultiLine);
}

int acmdZoomToObject() { return diaAskValue(acmd_zoom_to_object_cb, "Zoom to object", "Id or phrase:", true); }

int acmdTestExecutePreparedMacros() {
    std::string macros = os::GetEnv("QZT_PREPARE_RUN_PANORA_MACROS");
    std::ranges::replace(macros, ',', '\n');
    return diaAskValueInitial(acmd_test_run_macro_with_parameters_cb, "ExecuteMacros", "Macros", true, macros.c_str());
}

// Load ---------------------------------------------------------------------------------------------------------------------------------

int countOr(int usual, const char* parameter) { return isGiven(parameter) ? static_cast<int>(std::strtol(parameter, nullptr, 10)) : usual; }

constexpr char digits[] = "0123456789012345678901234567890123456789";

int acmdTestLoopLogPrintf(const char* count) {
    for (int i = 0; i < countOr(1000, count); ++i) logPrintf(1, "%d. %s\n", i, digits);
    return 0;
}

int acmdTestLoopPrintf(const char* count) {
    for (int i = 0; i < countOr(1000, count); ++i) std::printf("%d. %s\n", i, digits);
    return 0;
}

int acmdTestLoopMessagePanel(const char* count) {
    for (int i = 0; i < countOr(1000, count); ++i) msgShowByMode("message", digits, msgInfo);
    return 0;
}

int acmdTestLoopSleep(const char* count) {
    for (int i = 0; i < countOr(5000, count); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return 0;
}

int acmdTestLoopSimple(const char* count) {
    volatile double total = 0;
    for (int pass = 0; pass < countOr(10, count); ++pass) {
        unsigned sum = 0;
        for (int i = 0; i < 100000000; ++i) {
            sum += pass;
            total = total + sum;
        }
    }
    return 0;
}

struct Free_s {
    void operator()(void* block) const { std::free(block); }
};
using Block_t = std::unique_ptr<void, Free_s>;

// Passes of a hundred blocks, filled with zeros and freed again.
template <class NextSize_t>
int loopMemory(const char* name, int passes, NextSize_t nextSize) {
    int errors = 0;
    for (int pass = 0; pass < passes; ++pass) {
        std::vector<Block_t> blocks;
        uint32_t size = 1;
        for (uint32_t i = 0; i < 100; ++i) {
            size = nextSize(size, i, static_cast<uint32_t>(pass));
            blocks.emplace_back(std::malloc(size));
            if (blocks.back())
                std::fill_n(static_cast<volatile char*>(blocks.back().get()), size, 0);
            else if (size)
                ++errors;
        }
    }
    logPrintf(1, "%s passed with %d errors\n", name, errors);
    return 0;
}

int acmdTestLoopMemory(const char* count) {
    return loopMemory("acmdTestLoopMemory", countOr(10, count), [](uint32_t size, uint32_t i, uint32_t pass) {
        size = size * (i + 1) + pass;
        return size > 10485760 ? size & 0xffff : size;
    });
}

int acmdTestLoopMemoryRandom(const char* count) {
    std::srand(0);
    return loopMemory("acmdTestLoopMemoryRandom", countOr(10, count),
                      [](uint32_t, uint32_t, uint32_t) { return static_cast<uint32_t>((std::rand() & 32767) / 32767.0 * 1048576); });
}

int acmdTestTortureMemoryPeak(const char* size) {
    Block_t(std::calloc(std::max(countOr(104857600, size), 0), 1));
    return 0;
}

int acmdTestTortureMemoryLeak(const char* size) {
    static std::vector<Block_t> kept;
    if (const int bytes = countOr(10485760, size); bytes > 0) kept.emplace_back(std::calloc(bytes, 1));
    return 0;
}

int acmdTestTortureHogAllMemory() {
    std::vector<Block_t> blocks;
    for (size_t size = size_t{1} << 30; size > 4096; size /= 2)
        while (void* block = std::calloc(size, 1)) blocks.emplace_back(block);
    return 0;
}

// For the crash handler and the diagnostics of memory
int acmdTestTortureAssert() {
    qzAssert(false, "0");
    return 0;
}

int acmdTestTortureSmallAssert() {
    mainAssertLog("0", __FILE_NAME__, __LINE__);
    return 0;
}

int acmdTestTortureCrash() {
    int* volatile nowhere = nullptr;
    *nowhere = 0;
    return 0;
}

int acmdTestTortureFreeBadMemory() {
    static char notAllocated[64];
    void* volatile block = notAllocated + 16;
    std::free(block);
    return 0;
}

int acmdTestTortureUMR() {
    const Block_t block(std::malloc(64));
    void* volatile unseen = block.get();  // the compiler must not see through it
    logPrintf(1, "Uninitialised memory: %d\n", *static_cast<volatile int*>(unseen));
    return 0;
}

int acmdTestTortureSleepForever() {
    for (;;) std::this_thread::sleep_for(std::chrono::hours(1));
}

int acmdTestTortureLoopForever() {
    volatile bool isRunning = true;
    while (isRunning) continue;
    return 0;
}

// Save points --------------------------------------------------------------------------------------------------------------------------

int s_Savepoint = 0;

int acmdTestSetSavePoint() {
    qzAssert(!s_Savepoint, "!s_Savepoint");
    s_Savepoint = qztCreateSavepoint();
    qzAssert(s_Savepoint, "s_Savepoint");
    return 0;
}

int acmdTestRollbackToSavePoint() {
    qzAssert(s_Savepoint, "s_Savepoint");
    qzAssert(qztRollbackToSavepoint(s_Savepoint), "qztRollbackToSavepoint(s_Savepoint)");
    qzAssert(qztDeleteSavepoint(&s_Savepoint), "qztDeleteSavepoint(&s_Savepoint)");
    applRedrawAllViewsCmd();
    return 0;
}

int doNothing() { return 0; }

}  // namespace

MENU_BIND(acmdTestCloseAndCopyAnalysisLog, withFile, anaCloseAndCopyLog, Text_s("analysis.log"));
MENU_BIND(
    acmdTestFindMissingResources, withFile,
    [](const char* file) {
        acmd_test_find_missing_resources(file);
        return 0;
    },
    Text_s("missing_resources.tfr"));
MENU_BIND(acmdTestWriteModelInfo, withFile, qztWriteModelInfo, Text_s("modelinfo.dat"));
MENU_BIND(acmdTestRunAllAnalysisModels, withFields, anaRunAllAnalysisModels, 5, 2);
MENU_BIND(acmdTestSetActiveAnalysisModelDesignCodes, withFields, analysisSetDesignCodes, 3, 1);
DA_CALLBACK(acmdTestDisableKeep);
DA_CALLBACK(acmdTestExportModelState);
DA_CALLBACK(acmdTestListMenuItems);
DA_CALLBACK(acmdTestSaveSessionLog);
DA_CALLBACK(acmdTestSelectMacroToRun);
DA_CALLBACK(acmdTestUpdateAllDrawings);
DA_CALLBACK(acmdTarvoExtendedCommand);

MENU_BIND(acmdTestChangeComponentNumber, ask, Text_s("Change component number"), acmd_test_change_component_number_cb);
MENU_BIND(acmdTestCreateReport, ask, Text_s("Create reports"), acmd_test_create_reports_cb);
MENU_BIND(acmdTestDisplayDialog, ask, Text_s("Display dialog"), acmd_test_display_dialog_cb);
MENU_BIND(acmdTestDisplayObjectDialog, ask, Text_s("Display object dialog"), acmd_test_display_object_dialog_cb);
MENU_BIND(acmdTestDumpClassObjectsToFile, ask, Text_s("Dump class objects to file"), acmd_test_dump_class_objects_cb);
MENU_BIND(acmdTestDumpObjectDefToFile, ask, Text_s("Class & number & file"), acmd_test_dump_object_def_cb);
MENU_BIND(acmdDumpPropertiesToFile, ask, Text_s("DumpPropertiesToFile"), acmd_test_dump_properties_cb);
MENU_BIND(acmdTestExecuteMacroCode, ask, Text_s("Enter code"), acmd_test_execute_macro_code_cb, true);
MENU_BIND(acmdTestMinimizeModelComponents, ask, Text_s("MinimizeModelComponents"), acmd_test_minimize_model_components_cb);
MENU_BIND(acmdTestOpenModel, ask, Text_s("Open model"), acmd_test_open_model_cb);
MENU_BIND(acmdTestOpenModel_v2, ask, Text_s("Open model"), acmd_test_open_model_check_cb);
MENU_BIND(acmdTestSelectViewByName, ask, Text_s("Select View By Name"), acmd_test_select_view_by_name_cb);
MENU_BIND(acmdTestSetActiveAnalysisModel, ask, Text_s("Set active analysis model"), acmd_test_set_active_analysis_cb);
MENU_BIND(acmdTestSetActiveAnalysisModel_v2, ask, Text_s("Set active analysis model v2"), acmd_test_set_active_analysis_model_cb);
MENU_BIND(acmdTestShellExecute, ask, Text_s("Shell execute"), acmd_test_shell_execute_cb);
MENU_BIND(acmdTestTorturePanoraMacros, ask, Text_s("Loop panora macros"), acmd_test_loop_macros_cb, true);
MENU_BIND(acmdTestTorturePanoraMacrosThreaded, ask, Text_s("Loop panora macros threaded"), acmd_test_loop_macros_threaded_cb, true);
MENU_BIND(acmdTestWriteEntryInLog, ask, Text_s("Write entry to log"), acmd_test_write_log_entry_cb);
DA_CALLBACK(acmdZoomToObject);
DA_CALLBACK(acmdTestExecutePreparedMacros);

DA_CALLBACK(acmdTestLoopLogPrintf);
DA_CALLBACK(acmdTestLoopPrintf);
DA_CALLBACK(acmdTestLoopMessagePanel);
DA_CALLBACK(acmdTestLoopSleep);
DA_CALLBACK(acmdTestLoopSimple);
DA_CALLBACK(acmdTestLoopMemory);
DA_CALLBACK(acmdTestLoopMemoryRandom);
DA_CALLBACK(acmdTestTortureMemoryPeak);
DA_CALLBACK(acmdTestTortureMemoryLeak);
DA_CALLBACK(acmdTestTortureHogAllMemory);
DA_CALLBACK(acmdTestTortureAssert);
DA_CALLBACK(acmdTestTortureSmallAssert);
DA_CALLBACK(acmdTestTortureCrash);
DA_CALLBACK(acmdTestTortureFreeBadMemory);
DA_CALLBACK(acmdTestTortureUMR);
DA_CALLBACK(acmdTestTortureSleepForever);
DA_CALLBACK(acmdTestTortureLoopForever);

DA_CALLBACK(acmdTestSetSavePoint);
DA_CALLBACK(acmdTestRollbackToSavePoint);

// Measured elsewhere; the entries are still there.
DA_CALLBACK_AS(acmdInitializePerformanceTesting, doNothing);
DA_CALLBACK_AS(acmdUninitializePerformanceTesting, doNothing);
DA_CALLBACK_AS(acmdDisplayPerformanceTestDialog, doNothing);
DA_CALLBACK_AS(acmdTestPerformanceCoAssemblyCreate, doNothing);
DA_CALLBACK_AS(acmdTestPerformanceCoPartCreate, doNothing);
DA_CALLBACK_AS(acmdTestPerformanceSelectPart, doNothing);
DA_CALLBACK_AS(acmdTestPerformanceSelectOnlyPart, doNothing);
DA_CALLBACK_AS(acmdTestPerformanceSelectPartVirtual, doNothing);

/*
 * Runs macro files from copies in the folder TMP, in the order of the list. With wait a copy goes
 * to MacroRunAndWait; otherwise applStartMacroAction passes it to the action MacroRun or, with
 * QZT_MACRO_RUN_NEW set, straight to the function MacroRun. Only that last way reports to
 * applMacroFinished, which stores what applGetMacroResult hands out.
 */
#include "shell/settings/appl_macro.h"

#include <cstdlib>
#include <functional>
#include <string>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/process/appl_path.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "scriva/folders.h"
#include "scriva/macro.h"

namespace {

int copies = 0;  // made by this process
bool isFinished = false;
int resultCode = 0;

// Empty when there is no copy.
std::string copyOf(const std::string& macro) {
    const char* const folder = std::getenv("TMP");
    if (!folder) return {};
    // The counter rises before use: the first copy is panoramacro_1.cs, and no number repeats
    // within the process.
    const std::string copy = applJoinPath(folder, "panoramacro_" + std::to_string(++copies) + ".cs");
    return tool_copy_file_with_compression(macro, copy, false) ? copy : std::string();
}

int applMacroFinished(int code) {
    isFinished = true;
    return resultCode = code;
}

int applShowMacroCodeCB(const char* entry) {
    int isShown = 0;
    if (kit_dam_getcheckvalue(entry, &isShown) != FNK_ERROR_OK) return 1;
    std::function<void(const std::string&, const std::string&)> show;
    if (isShown) show = [](const std::string& line, const std::string&) { logText(1, line + '\n'); };
    // For an unchecked entry show is still empty, and that empty function is what gets passed.
    MacroSetRecordCallback("macro code", std::move(show));
    return 1;
}

}  // namespace

DA_CALLBACK(applShowMacroCodeCB);

int applRunMacros(const char* files, int wait) {
    if (!files) return 0;
    for (const std::string& file : applSplitAtSeparator(files, ';')) {
        const std::string copy = copyOf(file);
        if (copy.empty()) {
            logPrintf(2, "Error: the macro %s can't be run: it can't be copied into the folder TMP\n", file.c_str());
            // A failed copy costs only this macro: the others still run, and the result remains 1.
            continue;
        }
        if (wait) {
            MacroRunAndWait(copy);
            continue;
        }
        applStartMacroAction(copy.c_str());
        const char* const isTest = std::getenv("QAT_WAIT_WHILE_MACRO_RUNNING");
        while (isTest && std::atoi(isTest) && MacroIsRunning()) das_processevents(10);  // macros run in the event loop
    }
    return 1;
}

int applStartMacroAction(const char* file) {
    const std::string macro = scriva::FindMacro(file ? file : "");
    if (macro.empty()) {
        logPrintf(2, "Error: there is no macro \"%s\"\n", file ? file : "");
        return 0;
    }
    if (!std::getenv("QZT_MACRO_RUN_NEW")) {
        // The action takes the path from its attribute, so this has to come before the start.
        if (const int action = kit_dao_findobject(1, "action", "MacroRun", 3)) kit_dao_setattributes(action, {{"METHODPARAMETER", macro}});
        kit_das_startaction("MacroRun");
        return 0;
    }
    // Cleared before the start, because a macro that ended within MacroRun would otherwise lose
    // its result.
    isFinished = false;
    resultCode = 0;
    MacroRun(macro, applMacroFinished);
    logPrintf(1, "NewRunMacro RC=%d Macro=\"%s\" \n", resultCode, macro.c_str());
    logger::Flush();
    return 0;
}

bool applGetMacroResult(int* code) {
    // Until the macro has ended *code stays untouched; null is fine for asking only whether it
    // has.
    if (isFinished && code) *code = resultCode;
    return isFinished;
}

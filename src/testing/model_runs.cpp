/*
 * Lets a caller outside the program open, save, leave, number and undo the model, and make
 * components from a short name. qztOpenModel and an exit without saving first ask mayLeaveModel,
 * so work of others is not lost by them. qztCreateConnection reads the first letter of a name and
 * hands the rest on: a connection ends in createConnection, a macro component in
 * qztCreateMacroComponent, and both commit only when something was made. The result of dotRefuse
 * serves as the 0 that a refused call returns.
 */
#include "testing/model_runs.h"

#include <cstdlib>
#include <string_view>
#include <vector>

#include "analysis/manager/models_table.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/plugins/refusals.h"
#include "calvix/analysis.h"
#include "dialogs/frame/selection_switches.h"
#include "dialogs/numbering/numbering_settings.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/engine/object_files.h"
#include "dialogs/object/object_dialogs.h"
#include "model/components/component_commands.h"
#include "model/components/macro_commands.h"
#include "model/components/macro_input.h"
#include "model/copy_move/placement_checks.h"
#include "model/lifecycle/save_model.h"
#include "model/numbering/number_objects.h"
#include "model/operations/model_maintenance.h"
#include "scriva/folders.h"
#include "shell/lifecycle/close_model.h"
#include "shell/lifecycle/exit_program.h"
#include "shell/lifecycle/model_selection.h"
#include "shell/lifecycle/open_model.h"
#include "shell/lifecycle/open_questions.h"
#include "shell/lifecycle/undo_redo.h"
#include "testing/model_dump.h"
#include "testing/object_operations.h"
#include "testing/outside_call.h"
#include "testing/session_logs.h"
#include "testing/test_macros.h"

namespace {

// Only the presence of the variable counts: set to 0, it still runs both checks.
void checkDatabaseWhenAsked() {
    if (!std::getenv("QZT_CHECK_DATABASE")) return;
    cmdCheckDatabase("0");
    cmdCheckDatabase("QZ_LIB_CHECK");
}

// dotRefuse is reached only when work would be lost, so no reason is noted otherwise. Without an
// outside caller qztWouldLoseWork is false, and this lets everything pass.
bool mayLeaveModel() { return !qztWouldLoseWork() || dotRefuse(qztWorkOfOthers); }

// Tells whether some model is open, not whether it is the wanted one; qztOpenModel therefore needs
// the result of the opening as well.
int finishOpening() {
    diaRefreshSelectSwitches();
    checkDatabaseWhenAsked();
    return models().IsModelOpen();
}

// jointCreateComponent isn't given the number: the class comes from the dialog and class selected
// just before, so that selection must come first. Missing objects are refused before the dialog is
// touched.
int createConnection(int number, int main, std::span<const int> others) {
    if (!qztAreThere({&main, 1}) || !qztAreThere(others)) return 0;
    if (!od_select_object_dialog("joint") || !od_select_current_class(number, od_current_object_dialog()))
        return dotRefuse("there is no connection " + std::to_string(number));
    const int made = cmdKeepUnlessDouble(jointCreateComponent(main, {others.begin(), others.end()}, {}));
    if (made) models().CommitChanges();
    return made;
}

}  // namespace

// The question about lost work comes before all else, so a refused call leaves the open model as
// it was.
int qztOpenModel(const char* folder) {
    if (!mayLeaveModel()) return 0;
    qztFlushLogsWhenAsked();
    const bool isNewWay = std::getenv("QZT_OPENMODEL_NEW") != nullptr;
    // Only the new way closes the open model here, and only after mayLeaveModel has agreed.
    if (isNewWay && models().IsModelOpen()) cmdCloseModel(0);
    const bool isOpened = isNewWay ? cmdOpenModelFromCommandLine(folder) : cmdOpenModelDatabase(folder);
    // finishOpening stands first, so that it runs after a failed opening too.
    const int isOpen = finishOpening() && isOpened;
    // When the opening has stopped at the autosave question, it is answered with cancel, and the
    // caller gets this reason in place of the general one below.
    if (constexpr const char* question = "dia_load_autosave_confirm"; !isOpen && kit_dad_getdialogstate(question) == 3) {
        cmdOpenModel_ci::cmdAutosaveDialog(question, "cancel");
        return dotRefuse(cmdAutosavedVersionWaits);
    }
    qztFlushLogsWhenAsked();
    return isOpen ? 1 : dotRefuse("there is no such model, or it can't be opened");
}

int qztOpenModelFromCommandLine(const char* folder) {
    qztFlushLogsWhenAsked();
    cmdOpenModelFromCommandLine(folder);
    finishOpening();
    qztFlushLogsWhenAsked();
    return 0;
}

// Without an open model nothing is saved and the result is 0.
int qztSaveModel() { return models().IsModelOpen() && cmdSaveModelDefault(); }

// Saving keeps the work of everybody, so only leaving without it has to ask.
int qztExitProgram(int save) {
    if (!save && !mayLeaveModel()) return 0;
    qztFlushLogsWhenAsked();
    checkDatabaseWhenAsked();
    // Only the saving way can turn this to 0; cmdExitSequence gives no result that is used here.
    int hasLeft = 1;
    if (save)
        hasLeft = cmdSaveAndExit();
    else
        cmdExitSequence();
    qztFlushLogsWhenAsked();
    return hasLeft;
}

// Whether something was undone is read from the change stamp: the same stamp before and after
// means that nothing was.
int qztUndo() {
    const int stamp = models().GetChangeStamp();
    cmdPerformUndo();
    return models().GetChangeStamp() != stamp || dotRefuse("there is nothing to undo");
}

// The result comes from counting afterwards, not from the numbering itself: 1 needs an open model
// with no object left unnumbered. The choice of renumberAll stays in m3_options after the call.
int qztNumbering(int full, int renumberAll) {
    qztFlushLogsWhenAsked();
    m3_options.m3_renumber_all = renumberAll;
    numPerformNumbering(full ? "full" : "");
    qztFlushLogsWhenAsked();
    return models().IsModelOpen() && qztCountNotNumberedObjects() == 0;
}

// The name of the active model is read back after the change, so 1 means that it really is the
// active one now. There may be no model set, hence the test before Get.
int qztSetActiveAnalysis(const char* name, int withDialog) {
    if (!name || !*name) return 0;
    analysisSetActiveModelByName(name, withDialog != 0);
    analysis::Analysis_i* const all = analysis::Analysis_i::Get();
    analysis::AnalysisModel_i* const active = all->GetModelSet() ? all->GetModelSet()->Get(all->GetActiveModel()) : nullptr;
    return active && active->GetName() == name;
}

int qztSetActiveAnalysisModel(const char* name) {
    if (!name) return 0;
    analysisSelectActiveModelByName(name);
    return 1;
}

int qztClearDatabaseHistory() {
    models().ClearHistory();
    return 0;
}

int qztSetKeepDisabled(int isDisabled) {
    models().SetKeepDisabled(isDisabled);
    return 0;
}

// ---- Components

namespace {

// 1 means that the macro was found and handed over; how it ends is not known here.
int startMacro(const std::string& name) {
    const std::string path = scriva::FindMacro(name);
    if (path.empty())
        return dotRefuse("a connection is named by its number, as 144. An N starts a macro, and there is none " + dotQuoted(name));
    qztStartMacro(path.c_str(), false, false);
    return 1;
}

}  // namespace

// The first letter chooses the action and the rest is its argument: "c144" gives the letter c, the
// rest "144" and the number 144. An empty or null name has to leave early, since there would be no
// first letter to read.
int qztCreateConnection(const char* name, int main, std::span<const int> others) {
    const std::string_view whole = name ? name : "";
    if (whole.empty()) return 0;
    const std::string rest(whole.substr(1));
    const int number = std::atoi(rest.c_str());
    qztFlushLogsWhenAsked();
    int result = 0;
    switch (whole[0]) {
        case 'c':
        case 'C': result = qztCreateComponentByNumber(number, main, others); break;
        case 'W': result = qztMacroRunning(); break;
        // "m1000123/file" gives the number 1000123 and the attribute file "file". Without a slash,
        // or with the number 0, the result stays 0. The main object is not passed on.
        case 'm':
            if (const size_t slash = rest.find('/'); slash != rest.npos && number)
                result = qztCreateMacroComponent(number, rest.substr(slash + 1), others);
            break;
        case 'n':
        case 'N': result = startMacro(rest); break;
        // The first line of the rest names the macro, and only that is looked up; the whole rest,
        // with its further lines, goes to the run. Without a line break the whole rest is the
        // name.
        case 'p':
            if (const std::string macro = rest.substr(0, rest.find('\n')); !scriva::FindMacro(macro).empty()) {
                qztRunParametricMacro(rest.c_str());
                result = 1;
            } else {
                dotRefuse("a connection is named by its number, as 144. A p starts a macro, and there is none " + dotQuoted(macro));
            }
            break;
        case 'a': result = qztSetActiveAnalysis(rest.c_str(), 1); break;
        case 'q': break;  // "qMemPoolSize": there is no such pool
        default:
            // The whole name is read again here, as its first character is a digit of the number:
            // for "144" the variable number holds only 44.
            result = std::atoi(name) ? createConnection(std::atoi(name), main, others)
                                     : dotRefuse("a connection is named by its number, as 144, not " + dotQuoted(whole));
    }
    qztFlushLogsWhenAsked();
    return result;
}

// 1 to 999 are connections, 1000000 and above macro components, and numbers between them give 0:
// 144 goes to createConnection, 1000123 to qztCreateMacroComponent, 5000 to neither. For a macro
// component the main object becomes the first input.
int qztCreateComponentByNumber(int number, int main, std::span<const int> others) {
    if (number < 1) return dotRefuse("a connection is named by its number, as c144");
    if (number < 1000) return createConnection(number, main, others);
    std::vector<int> inputs = {main};
    inputs.insert(inputs.end(), others.begin(), others.end());
    return number >= 1000000 ? qztCreateMacroComponent(number, {}, inputs) : 0;
}

int qztCreateMacroComponent(int number, const std::string& attributeFile, std::span<const int> inputs) {
    if (!qztAreThere(inputs)) return 0;
    constexpr size_t mostInputs = 100;  // more would be cut, and make another component than was asked for
    // 100 inputs pass, 101 are refused before the command for the component is run.
    if (inputs.size() > mostInputs || !macroRunCommand(std::to_string(number).c_str())) return 0;
    // A file that can't be loaded ends the call before any component is made with other values.
    if (!attributeFile.empty() && !od_load_named_attribute_file(attributeFile)) return 0;
    macroInput_t& input = macroInputClear();
    // One 0 for each input, so both lists given to macroInputAddItems have the same length.
    const std::vector<int> wholes(inputs.size());
    const int made = macroInputAddItems(input, inputs, wholes) ? macroRunPluginOrMacro(input, "", nullptr) : 0;
    if (made) models().CommitChanges();
    return made;
}

/*
 * Takes the user through exporting and importing profiles, from choosing a file or folder to
 * starting the transfer. An import fills one importer object, asks about differing property
 * definitions one dialog at a time, and then shows all items in a table whose CONTINUE command
 * starts the import. The questions are answered after the function that opened them has returned,
 * so the importer is passed on by shared pointer from dialog to dialog. An export asks for its
 * target first, and a folder export also asks before it replaces files there.
 */
#include "catalogs/profiles/exchange_dialogs.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <memory>
#include <utility>

#include "base/catalog_library.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/tools/code_page.h"
#include "catalogs/profiles/profile_export.h"
#include "catalogs/profiles/profile_import.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/file_selection.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/question.h"
#include "fenestra/overview.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "indexa/profile_manager.h"

// One table row in the form the dialog kit reads through kitFields: the text lies in the struct
// itself, so the address of a local row can be given to the table functions.
struct dia_profile_conflict_t {
    char kind[32], name[64], state[32], action[32];
};
DA_RECORD(dia_profile_conflict_t);

namespace {

using Row_t = dia_profile_conflict_t;

constexpr da_field_t kitFields[] = {DA_FIELD(Row_t, "ObjectType", kind),
                                    DA_FIELD(Row_t, "ObjectName", name),
                                    DA_FIELD(Row_t, "State", state),
                                    DA_FIELD(Row_t, "Action", action),
                                    {}};
DA_DIALOG(diaProfileConflictHandling, kitFields);

constexpr char dialogName[] = "diaProfileConflictHandling", modifyDialog[] = "diaModifyProfileDialog", table[] = "ProfileTable";

// The selection dialog reports through a plain function that gets nothing but the path, so the
// result passes through this variable. askFile clears it before each use; otherwise a cancelled
// selection would return the path of the one before.
std::string chosenFile;
int chooseFile(const char* path) {
    chosenFile = path ? path : "";
    return 0;
}

std::string askFile(const char* title, const char* filter, const char* extension) {
    chosenFile.clear();
    diaFileSelection selection;
    selection.SetTitleKey(title);
    selection.folder = sysSystemDirectories_c::GetModelDirectory();
    selection.filter = filter;
    selection.extension = extension;
    selection.Show(chooseFile);
    return chosenFile;
}

// The buffer starts zeroed, so when no folder is written into it the result is an empty string,
// which the callers take as a cancel.
std::string askFolder(const char* title) {
    char folder[1024] = {};
    kit_dad_directorybrowser(diaGetLabelText(title), sysSystemDirectories_c::GetModelDirectory().c_str(), folder, sizeof folder);
    return folder;
}

// Asks at most once for all four files, and not at all when none of them is in the folder. With
// the error code passed in, exists() returns false instead of throwing when a path cannot be
// examined. Only the Continue button gives 1; every other answer keeps the files.
bool mayReplace(const dpmExportTarget_t& target) {
    const std::filesystem::path folder = target.folder;
    std::error_code error;
    if (std::ranges::none_of(std::initializer_list<std::string>{target.clbFile, target.lisFile, target.uelFile, target.rulesFile},
                             [&](const std::string& file) { return std::filesystem::exists(folder / file, error); }))
        return true;
    diaQuestion_c question;
    question.SetTitle("albl_dia_pmgr_Overwrite_existing_title");
    question.SetMessage("albl_dia_pmgr_Overwrite_existing_files_question");
    question.SetThirdText("warning");
    question.SetButton1("albl_Continue", 1);
    question.SetButton2("albl_Cancel", 2);
    return question.Ask() == 1;
}

// Handed to the importer as its callback. The first command makes the catalog dialog count the
// catalog as changed, so that its OK asks about saving; the last one shows the selected row
// afresh.
void refreshCatalogDialog() {
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!manager) return;
    manager->CloseDialog(dialogName);
    for (const char* command : {"SET_DATABASE_UPDATED", "FILTER_PROFILE_ITEMS", "TREE_ROW_SELECTED"})
        manager->SendCommand(modifyDialog, command);
}

// Lets the user decide what happens to each item of an import. Decisions are kept in this dialog's
// own copy of the selections and reach the importer only with CONTINUE, so RESET can drop them by
// reading the importer's list again.
class diaProfileConflictHandling_ci : public diaCommonDialog_ci {
public:
    diaProfileConflictHandling_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        DisplayDirect(true);
    }

    bool OnCommandData(const DString_c& command, void* data) override {
        if (command != "SET_IMPORTER_COMPONENT" || !data) return false;
        // The pointer behind data must be to exactly this shared_ptr type, as the cast from void*
        // converts nothing. The copy makes the dialog a co-owner of the importer.
        importer = *static_cast<std::shared_ptr<ImporterComponent_i>*>(data);
        return Reset();
    }
    bool OnCommand(const DString_c& command) override {
        if (command == "SET_SELECTED_REPLACE") return Decide(diaImportReplace);
        if (command == "SET_SELECTED_MERGE") return Decide(diaImportMerge);
        if (command == "SET_SELECTED_LEAVE") return Decide(diaImportLeave);
        if (command == "CONTINUE") {
            // Items that are the same on both sides may stay undecided; only a real difference
            // without a decision holds up the import.
            const auto isOpen = [](const ImportSelection& one) { return one.decision == diaImportOpen && !one.isSame; };
            if (std::ranges::any_of(selections, isOpen)) {
                msgShowByMode("info", "import_undecided", msgPromptAndBell);
                return false;
            }
            const auto running = importer;  // it closes this dialog
            // The importer gets its own copy of the list, because the member vector goes away with
            // the dialog while Import may still be working.
            if (running) running->Import(std::vector(selections));
            return true;
        }
        if (command == "RESET") return Reset();
        return command == "CLOSE" && diaCloseDialogByName(m_Name);
    }

private:
    bool Reset() {
        if (!importer) return true;
        selections = importer->GetSelections();
        // Ranks are 0 for new, 1 for existing but different, and 2 for identical items, so same,
        // different, new becomes new, different, same. The stable sort keeps the importer's order
        // within each group.
        const auto rank = [](const ImportSelection& selection) { return selection.isSame ? 2 : selection.exists; };
        std::ranges::stable_sort(selections, {}, rank);  // new ones first, then those that differ: nobody finds them among hundreds
        // Existing items keep the decision that the importer gave them, so those still open wait
        // for the user.
        for (ImportSelection& selection : selections)
            if (!selection.exists) selection.decision = diaImportReplace;  // new ones come unless the user says otherwise
        diaTableDeleteAllRows(table);
        // Row numbers start at 1 and follow the sorted vector: selections[0] is row 1, and Decide
        // goes back with key - 1. Reordering the vector without filling the table again would put
        // decisions on the wrong items.
        for (size_t i = 0; i < selections.size(); ++i) {
            const Row_t row = RowOf(selections[i]);
            diaTableInsertRow(table, int(i) + 1, 0, &row);
        }
        return true;
    }
    // Gives one decision to all selected rows and writes each row again so that its action text
    // follows. With nothing selected it changes nothing and still returns true.
    bool Decide(int decision) {
        std::vector<int> rows, positions;
        diaTableGetSelection(table, rows, positions);
        for (const int key : rows) {
            selections[key - 1].decision = decision;
            const Row_t row = RowOf(selections[key - 1]);
            diaTableSetRow(table, key, FNK_BY_KEY, &row);
        }
        return true;
    }
    static Row_t RowOf(const ImportSelection& selection) {
        // The index is the decision plus one, so decisions have to run from -1 to 2: -1 shows
        // albl_Unknown and 2 shows albl_Replace. A new decision value needs its label at the
        // matching place here.
        constexpr const char* actions[] = {"albl_Unknown", "albl_Leave", "albl_Merge", "albl_Replace"};
        Row_t row{};
        tools::CopyUtf8(row.kind, selection.kindName);
        tools::CopyUtf8(row.name, diaGetLabelText(selection.name.c_str()));  // rules may be called by a label
        tools::CopyUtf8(row.state, diaGetLabelText(selection.isSame   ? "albl_Same_in_both"
                                                   : selection.exists ? "albl_Existing"
                                                                      : "albl_New"));
        tools::CopyUtf8(row.action, diaGetLabelText(actions[selection.decision + 1]));
        return row;
    }

    std::shared_ptr<ImporterComponent_i> importer;
    std::vector<ImportSelection> selections;
};

// --- One question for each item that the catalog has otherwise

enum Object_e { ProfileObject, PropertyObject };
using Answer_t = std::function<void(int decision)>;
// Serves both as the dialog definition and as the start of each question's own name;
// diaCloseProfileImportQuestion finds the open questions by it.
constexpr char questionName[] = "diaProfileImportConfirmation";

// Puts one question and hands the button pressed to the stored callable. The object type has to
// arrive before the question, because it chooses the text, and until an answer callable is set the
// buttons do nothing.
class diaProfileImportConfirmation_ci : public diaCommonDialog_ci {
public:
    diaProfileImportConfirmation_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        DisplayDirect();
    }

    bool OnCommandData(const DString_c& command, void* data) override {
        if (!data) return false;
        if (command == "SET_ANSWER") {
            answer = *static_cast<const Answer_t*>(data);
            return true;
        }
        if (command != "SET_OBJECT_TYPE") return false;
        object = *static_cast<const int*>(data);
        // A property definition can only be replaced or left, so merging is switched off for it.
        return object != PropertyObject || diaFieldSetAttribute1("butMerge", false);
    }
    bool OnCommandValue(const DString_c& command, const DString_c& name) override {
        if (command != "SET_QUESTION") return false;
        const std::string text = diaGetLabelText(object == PropertyObject ? "albl_Existing__different_property" : "albl_Existing_profile");
        return diaFieldSetLabelText("txtLblQuestion", (text + " " + name.String()).c_str());
    }
    bool OnCommand(const DString_c& command) override {
        const int decision = command == "REPLACE_ITEM" ? diaImportReplace
                             : command == "MERGE_ITEM" ? diaImportMerge
                             : command == "LEAVE_ITEM" ? diaImportLeave
                                                       : diaImportOpen;
        if (decision == diaImportOpen || !answer) return false;
        // The member is emptied before the call, so a second press finds no callable and cannot
        // answer twice. The callable itself lives in a temporary during the call and does not
        // depend on the dialog staying open.
        std::exchange(answer, {})(decision);
        return true;
    }

private:
    int object = PropertyObject;
    Answer_t answer;
};

// Each item gets a dialog name of its own, the common prefix plus the item's name. The chain stops
// at the first step that fails. The addresses sent are those of parameters, which is enough
// because the dialog copies both values while it handles the command.
bool showImportConfirmation(int object, const std::string& name, Answer_t answer) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    const DString_c dialog = (questionName + name).c_str();
    return manager && manager->ShowDialog(dialog, questionName) && manager->SendCommandData(dialog, "SET_OBJECT_TYPE", &object) &&
           manager->SendCommandValue(dialog, "SET_QUESTION", name) && manager->SendCommandData(dialog, "SET_ANSWER", &answer);
}

bool showConflicts(const std::shared_ptr<dpmProfileImport_c>& importer) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    // Converted to the interface pointer first, since the dialog casts the address back to exactly
    // this type; the address of the derived pointer would be read wrongly.
    std::shared_ptr<ImporterComponent_i> component = importer;
    return manager && manager->ShowDialogByName(dialogName) && manager->SendCommandData(dialogName, "SET_IMPORTER_COMPONENT", &component);
}

// Asks about the property definitions one by one, then about the rest in one table.
bool askAndImport(const std::shared_ptr<dpmProfileImport_c>& importer, std::vector<std::string> definitions) {
    // The end of the chain: once no definition is left, the table for the remaining items opens.
    if (definitions.empty()) return showConflicts(importer);
    // Taken from the back, so for A and B the question about B comes first.
    const std::string name = definitions.back();
    definitions.pop_back();
    // Everything is captured by value, because this function returns while the question is still
    // open. The result therefore tells only whether this question could be shown. Only "leave" has
    // to be told to the importer; after any answer the chain goes on with the shorter list.
    return showImportConfirmation(PropertyObject, name, [=](int decision) {
        if (decision == diaImportLeave) importer->KeepDefinition(name);
        askAndImport(importer, definitions);
    });
}

// The callback signature carries three arguments that are not needed here. The result is 0 even
// when there is no manager or command, in which case nothing is sent.
int sendConflictCommand(const char*, const char*, int, const char* command) {
    if (diaDialogManager_c* const manager = diaGetDialogManager(); manager && command) manager->SendCommand(dialogName, command);
    return 0;
}

int sendConflictEntry(const char* command) { return sendConflictCommand(nullptr, nullptr, 0, command); }

}  // namespace

DIA_FACTORY(diaProfileConflictHandling_ci);
DIA_FACTORY(diaProfileImportConfirmation_ci);
DA_CALLBACK_AS(diaProfileConflictHandlingCB, sendConflictCommand);
DA_CALLBACK_AS(diaProfileConflictHandlingPopupCB, sendConflictEntry);

void diaCloseProfileImportQuestion() {
    // Compared by prefix, as the full name of each question ends with the name of its item.
    for (const auto& dialog : fenestra::drive::OpenDialogs())
        if (dialog.name.starts_with(questionName)) diaCloseDialogByName(dialog.name.c_str());
}

bool diaExportProfileRules(const pdbProfileTreeRule_t* rule, bool all) {
    dpmExportTarget_t target;
    target.folder = askFolder("albl_Export_profile_catalog");
    if (target.folder.empty() || !rule) return false;
    // For a single rule its label and a dot go before each of the four default file names, so
    // files of different rules can lie side by side. This must come before mayReplace, which has
    // to look for the final names.
    if (!all)
        for (std::string* file : {&target.clbFile, &target.lisFile, &target.uelFile, &target.rulesFile})
            *file = cpMakeFileName(diaGetLabelText(rule->name.c_str())) + "." + *file;
    return mayReplace(target) && dpmProfileExport_c(profiles()).ExportRulesToFolder(target, rule, all);
}

bool diaExportOneProfile(const std::string& profile) {
    if (!profiles()) return false;
    // Sketched and multi-section profiles are tested first, so one that is parametric as well
    // still goes to a uel file; other parametric ones go to clb and the rest to lis. For uel the
    // filter becomes "*.uel|*.uel||".
    const bool isSketched = profiles()->IsSketchedProfile(profile) || profiles()->IsMultiCSProfile(profile);
    const char* const ending = isSketched ? "uel" : profiles()->IsParametricProfile(profile) ? "clb" : "lis";
    const std::string path = askFile("albl_Export_profile_catalog", (std::string("*.") + ending + "|*." + ending + "||").c_str(), ending);
    return !path.empty() && dpmProfileExport_c(profiles()).ExportProfile(path, profile);
}

bool diaImportProfiles(bool folder) {
    const std::string path = folder ? askFolder("albl_Import_Directory___")
                                    : askFile("albl_Import_profile_catalog", "*.lis;*.clb;*.uel|*.lis;*.clb;*.uel||", "");
    if (path.empty() || !profiles()) return false;
    const auto importer = std::make_shared<dpmProfileImport_c>(profiles(), refreshCatalogDialog);
    // A failure ends the import only if nothing at all was read; with some items read, the user
    // goes on with those. Reading without failure but finding no items gets a message instead.
    if (!(folder ? importer->ImportDirectory(path) : importer->AddFile(path)) && importer->GetSelections().empty()) return false;
    if (importer->GetSelections().empty()) {
        msgShowMessage1Dialog("info", "no_profiles_to_import", path, msgMessage);
        return false;
    }
    // The single questions about definitions come up only for a file; a folder goes straight to
    // the table.
    return askAndImport(importer, folder ? std::vector<std::string>() : importer->GetDifferingDefinitions());
}

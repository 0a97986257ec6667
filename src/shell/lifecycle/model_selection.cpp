/*
 * Runs the dialog that browses folders for models and opens, creates or copies from the one
 * chosen. The two entry functions set the file's static variables and go through
 * cmdRefreshModelSelection, which settles the listed folder, shows the dialog and fills its lists.
 * The callbacks carry no context, so they learn from those statics which operation is meant and
 * which folder is listed. Selecting in a list only writes into a text field, and the confirming
 * callback reads that field back. Confirming and cmdOpenModelDatabase, which needs no dialog, both
 * end in cmdAcceptModelSelection, which checks the path before the current model is closed.
 */
#include "shell/lifecycle/model_selection.h"

#include <algorithm>
#include <filesystem>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "base/process/appl_single_byte.h"
#include "base/tools/dstring.h"
#include "base/tools/tool_scan.h"
#include "calvix/model_set.h"
#include "corpa/model/other_models.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/model/model_list.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "groups/selection_filter.h"
#include "model/copy_move/placement_checks.h"
#include "model/lifecycle/model_paths.h"
#include "model/lifecycle/model_state.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/save_to_folder.h"
#include "model/lifecycle/warnings.h"
#include "sharing/other_model.h"
#include "shell/lifecycle/close_model.h"
#include "shell/lifecycle/open_model.h"
#include "shell/lifecycle/open_questions.h"

namespace {

bool isOn(const char* option) { return optOptions_c::Get().GetBool(option); }

enum Operation_e { Open = 0, New = 1 };
// Shared by the dialog and the later callbacks. Each entry sets it first, because
// cmdAcceptModelSelection and cmdOpenOrCreateSelectedModel decide by it alone.
Operation_e operation = Open;
// Kept between calls so that an empty request repeats the last one. The copy dialog overwrites it
// too.
std::string operationText;
// Replaced with each request for a new model, also by null, and called only after a new model has
// been made successfully.
void (*afterNewModel)() = nullptr;

std::string listedFolder;  // with its last separator; empty until the first dialog of the process
// The proposal written into the field "curdir". The confirmed model is read from the field, since
// the user may have changed it.
std::string selectedModel;

// One of the three signs is enough. The same test sorts folders from models in the lists, finds
// unused names and guards the deletion of a folder, so a change here reaches all of them.
bool isModelFolder(const std::string& folder) {
    return tool_exist_file_in_directory(folder, "qzdb.qz") || tool_exist_file(cmdDatabasePathOfFolder(folder)) ||
           !diaFormerModelName(folder).empty();
}

// --- The folder that is listed

std::string cmdGetRunPathDirectory() {
    const std::string folder = optOptions_c::Get().GetString("QZ_RUNPATH");
    if (!folder.empty()) {  // the user's first model needs it
        // The folder is made on demand, so the first listing has something to show. Without the
        // option the user is told and browsing starts at the root.
        tool_mkdir(folder);
        return folder;
    }
    msgShowByMode("scdb", "runpathnotfnd", msgPromptAndBell);
    return "/";
}

std::string cmdNormaliseSelectionPath(std::string path) {  // models/Old/.. is models, models/*.db1 as well
    const auto parentAt = [&](size_t end) { return path.find_last_of('/', end); };
    if (path.ends_with("/.")) {
        path.resize(path.size() - 2);
    } else if (const size_t parent = path.size() >= 4 && path.ends_with("/..") ? parentAt(path.size() - 4) : std::string::npos;
               parent != std::string::npos) {
        path.resize(parent);
    } else if (path.ends_with('/')) {
        path.pop_back();
    } else if (const size_t star = path.find('*'); star != std::string::npos && star > 0 && parentAt(star - 1) != std::string::npos) {
        path.resize(parentAt(star - 1));
    }
    return path;
}

// The first call of the process takes the run path, whatever was wanted. Later "." keeps the
// folder but still returns true, so the dialog is shown and its lists are read again. Only the
// exact text of the listed folder, final separator included, returns false.
bool cmdSetModelSelectionDirectory(const std::string& wanted) {  // false: it is listed already
    std::string folder = listedFolder;
    if (listedFolder.empty())
        folder = selectedModel = cmdGetRunPathDirectory();
    else if (wanted != listedFolder && wanted != ".")
        folder = cmdNormaliseSelectionPath(NormalizePathSeparators(wanted));
    else if (wanted == listedFolder)
        return false;
    // Normalising can leave an empty text, as for "/a/..", and the separator added here turns that
    // into the root. The other functions join names to listedFolder without adding one.
    if (!folder.ends_with('/')) folder += '/';
    listedFolder = folder;
    return true;
}

// --- The dialog

std::string unusedModelName(const std::string& folder) {
    std::string name = msgGetTextOrDefault("command", "default_model_name", diaGetLabelText("albl_Default_model_name"));
    // The first candidate has no trailing spaces, but the numbered ones use the untrimmed text, so
    // a space at its end serves as the separator. With "New model" taken, the next candidates are
    // "New model 1" and "New model 2". A folder that exists but holds no model counts as unused.
    std::string free = applJoinPath(folder, name.substr(0, name.find_last_not_of(' ') + 1));
    for (int number = 1; isModelFolder(free); ++number)
        free = applJoinPath(folder, name + (name.ends_with(' ') ? "" : " ") + std::to_string(number));
    return free;
}

void chooseModelName(bool isAutomatic) {
    // The root is the one folder that keeps its separator, as nothing would be left without it.
    selectedModel = listedFolder.size() > 1 ? listedFolder.substr(0, listedFolder.size() - 1) : listedFolder;
    if (!isAutomatic) return;
    // A name is invented only where the folder exists. For opening, the last model from the
    // registry replaces the listed folder, unless it is missing or empty.
    if (operation == New && isOn("QZ_AUTOMATIC_NEW_MODEL_NAME") && tool_exist_directory(selectedModel)) {
        selectedModel = unusedModelName(selectedModel);
    } else if (operation == Open && !isOn("QZ_DISABLE_AUTOMATIC_OPEN_MODEL_NAME")) {
        const char* last = nullptr;
        if (kit_das_getregistryvalue("Options", "LastModel", 4, &last, nullptr) == FNK_ERROR_OK && last && *last) selectedModel = last;
    }
}

bool cmdShowModelSelectionDialog(bool isCopying, bool isAutomatic) {
    const char* dialog = isCopying ? "qz_copy_model" : "dia_modsel";
    const bool isShown = kit_dad_displaydialog(dialog, dialog, nullptr) == FNK_ERROR_OK;
    // The field for the default view and the title with two meanings belong to the selection
    // dialog, so the copy dialog skips them.
    if (!isCopying) {
        const int isNew = operation == New;
        kit_dad_setfieldattribute("CreateDefaultView", 1, &isNew);
        if (isNew) kit_dad_setfieldvalue("CreateDefaultView", &isNew);
        const std::string title =
            isNew ? msgGetTextOrDefault("dialog", "new_title", "New model") : msgGetTextOrDefault("dialog", "open_title", "Open model");
        kit_daf_setframetitle(dialog, title.c_str());
    }
    // Runs after the dialog is displayed, because the proposal goes straight into one of its
    // fields.
    chooseModelName(isAutomatic);
    if (kit_dad_existfield("curdir")) kit_dad_setfieldvalue("curdir", selectedModel.c_str());
    return isShown;
}

void fillList(const char* field, std::vector<std::string> names) {
    const bool isCaseIgnored = applIsSingleByteLanguage() && isOn("QZ_CASE_SENSITIVE_SORT_IN_MODEL_LIST");
    std::ranges::stable_sort(names, [&](const std::string& a, const std::string& b) {
        return (isCaseIgnored ? tool_strcmp_natural(DString_c(a).MakeLower(), DString_c(b).MakeLower())
                              : tool_strcmp_natural(a.c_str(), b.c_str())) < 0;
    });
    // These pointers refer into the strings of names, so names must not be changed between here
    // and the call that hands them over. The keys are the positions after sorting, from 0.
    std::vector<const char*> texts;
    std::vector<int> keys;
    for (const std::string& name : names) {
        keys.push_back(static_cast<int>(texts.size()));
        texts.push_back(name.c_str());
    }
    kit_dad_listclearitems(field);
    if (!texts.empty()) kit_dad_listsetitems(field, texts.data(), keys.data(), static_cast<int>(texts.size()));
}

void fillLists() {
    // Folders are listed with their full path, so a selected one can be normalised by itself. "."
    // and ".." are added by hand, and cmdNormaliseSelectionPath resolves them when they are
    // selected. Models are listed by bare name and get listedFolder in front later.
    std::vector<std::string> folders{listedFolder + ".", listedFolder + ".."}, found;
    const bool areModelsFolders = isOn("QZ_ADD_MODELS_TO_DIRECTORY_LIST");
    for (const std::string& name : tool_get_dir_subdirs(listedFolder)) {
        const bool isModel = isModelFolder(listedFolder + name);
        if (isModel) found.push_back(name);
        // With the option on, a model appears in both lists, so the user can also step into its
        // folder.
        if (!isModel || areModelsFolders) folders.push_back(listedFolder + name);
    }
    fillList("directory_list", std::move(folders));
    fillList("model_list", std::move(found));
}

int cmdRefreshModelSelection(const std::string& folder, bool isCopying, bool isAutomatic) {
    // The folder must be settled first, since both the proposed name and the lists are derived
    // from it. If it is listed already, nothing is redrawn.
    if (!cmdSetModelSelectionDirectory(folder) || !cmdShowModelSelectionDialog(isCopying, isAutomatic)) return 0;
    fillLists();
    kit_dad_flush();
    kit_daf_refreshframe("dia_modsel");
    return 0;
}

std::string textOf(const char* field) {
    char text[1024] = {};
    // A field larger than the buffer is read as empty, not cut off, because a shortened path could
    // name another folder.
    if (dad_getfieldsize(field) <= static_cast<int>(sizeof text)) kit_dad_getfieldvalue(field, text);
    return text;
}

// --- Opening and creating

bool cmdOpenOrCreateSelectedModel(const std::string& database) {
    const bool isThere = tool_exist_file(database);
    if (operation == Open) {
        // A missing database ends here, before the open model is closed.
        if (!isThere) return false;
        cmdCloseModel(0);
        cmdOpenModelRequest({.path = database, .kind = 0});
        return models().IsModelOpen();
    }
    if (isThere) {
        cmdAskWarning("albl_Model_name", cmdModelExistsText(PathDirectoryOf(database)), "albl__OK");
        if (kit_dad_setcurrentdialog("dia_modsel") == FNK_ERROR_OK && kit_dad_existfield("curdir")) kit_dad_selectfield("curdir");
        return false;
    }
    // The folder is made while the old model is still open, so a failure leaves the user's work as
    // it was. The request returns nothing, and success is therefore read from IsModelOpen
    // afterwards.
    if (!cmdCreateModelFolder(database)) return false;
    cmdCloseModel(0);
    cmdOpenModelRequest({.path = database});
    return models().IsModelOpen();
}

bool cmdAcceptModelSelection(const std::string& database) {
    logPrintf(1, "Selected name  : '%s'\n", database.c_str());
    std::string autosaved;
    // Called for new models as well, because of what it tells the user, although its result
    // matters only for opening.
    const bool isAutosaved = cmdCheckAutosaveFile(database.c_str(), autosaved);  // also tells of a path that is none
    // Only absolute paths go on. A relative one would depend on the current directory, which
    // opening a model changes.
    if (!tool_get_dir_from_filename(database).starts_with('/')) return false;
    // With the question still pending, this call opens nothing and reports false.
    if (operation == Open && isAutosaved && !models().IsAutosaveQuestionHandled()) {
        cmdAskLoadAutosave(database.c_str(), autosaved);
        return false;
    }
    if (!cmdOpenOrCreateSelectedModel(database)) return false;
    msgClearPrompt();
    msgClearInfo();
    return true;
}

// The default view comes before the save, so that the first saved state contains it. The caller's
// function runs last and finds the model complete.
void finishNewModel(bool hasDefaultView) {
    kit_dad_deletedialog("dia_modsel");
    if (hasDefaultView) diaCreateStandardGridAndView();
    if (!isOn("QZ_DO_NOT_SAVE_NEW_MODEL")) cmdSaveModelDefault();
    cmdClearTableLog();  // grid and view stay when everything is undone
    if (afterNewModel) afterNewModel();
}

int cmd_modsel_okCB() {
    int hasDefaultView = 0;
    // Both fields are read before anything can delete the dialog they belong to.
    const std::string model = textOf("curdir");
    kit_dad_getfieldvalue("CreateDefaultView", &hasDefaultView);
    kit_daf_refreshframe("main_frame");
    logPrintf(1, "Selected database: %s\n", model.c_str());
    cmdForgetLastModel();
    // For opening, the dialog goes away first, whatever comes of it. For a new model it stays
    // until creation has succeeded, so the user can correct the name after a refusal.
    if (operation == Open) {
        kit_dad_deletedialog("dia_modsel");
        cmdTakeNameOfFolder(model);
    }
    const bool isDone = cmdAcceptModelSelection(cmdDatabasePathOfFolder(model));
    if (operation == New && isDone) finishNewModel(hasDefaultView);
    // These two run after a failure too, so that an abandoned attempt leaves no state to the next
    // one.
    models().FinishOpenAttempt();
    ResetSelectionFilterToStandard();
    return 1;  // the dialog is gone already, or stays
}

// --- Its lists and fields

bool isCopyDialog(const char* argument) { return argument && std::string_view(argument) == "COPY_MODEL"; }

int cmd_modsel_filterCB(const char*, const char*, const char* argument) {
    return cmdRefreshModelSelection(textOf("filter_string"), isCopyDialog(argument), false);
}

int cmd_modsel_curdirCB(const char*, const char* field, const char* argument) {
    if (!field || std::string_view(field) != "filter_string") return 0;
    // An emptied field goes back to the run path.
    const std::string folder = textOf(field);
    return cmdRefreshModelSelection(folder.empty() ? optOptions_c::Get().GetString("QZ_RUNPATH") : folder, isCopyDialog(argument), false);
}

// Several selected items give the same empty answer as none, and the callers then leave their
// field untouched.
std::string selectedItem(const char* list) {  // empty unless it is just one
    std::vector<int> keys;
    std::vector<std::string> texts;
    dad_listgetselecteditems(list, &keys);
    if (keys.size() != 1 || kit_dad_listitemstostrings(list, keys.data(), 1, &texts) != FNK_ERROR_OK || texts.empty()) return {};
    return texts[0];
}

int cmd_modsel_dirselCB() {
    const std::string folder = selectedItem("directory_list");
    if (!folder.empty()) kit_dad_setfieldvalue("filter_string", cmdNormaliseSelectionPath(folder).c_str());
    return 0;
}

int cmd_modsel_modselCB() {
    const std::string model = selectedItem("model_list");
    if (!model.empty() && kit_dad_existfield("curdir")) kit_dad_setfieldvalue("curdir", (listedFolder + model).c_str());
    return 0;
}

// The order matters: the first call writes the folder into "filter_string" and the second reads it
// from there. If nothing is selected, the text already in the field is listed.
int cmd_modsel_diractivateCB(const char* dialog, const char* field, const char* argument) {
    cmd_modsel_dirselCB();
    return cmd_modsel_filterCB(dialog, field, argument);
}

// Works through "curdir" in the same way: the selection is written there, then confirmed as if the
// user had typed it.
int cmd_modsel_activateCB() {
    cmd_modsel_modselCB();
    return cmd_modsel_okCB();
}

// --- Copying from another model

int cmd_copy_model_copy_cb() {
    logPrintf(1, "cmd_copy_model_copy_cb started \n");
    const std::string model = textOf("curdir"), phases = textOf("system_numbers");
    logPrintf(1, "copy model, file= %s, system no= %s \n", model.c_str(), phases.c_str());
    Ids_t copied;
    const shrOtherModel_c other(model);
    const int result = models().CopyFromModel(NormalizePathSeparators(model), phases, copied);
    // 1 means that objects were copied and 2 that the other model could not be read. Anything else
    // is told as nothing copied.
    if (result == 1) {
        other.TakeOptions();
        other.FollowOwnSizes();
        int answer = 0;
        cmdCheckDuplicates(copied, CMD_COPYING, &answer);
        if (answer == CMD_CANCEL_PLACING) return 0;
        if (answer == CMD_DELETE_DUPLICATES) {
            // Deleting duplicates removes objects whose ids are still in the list. An id without
            // an object type is dropped, as the questions and the final step below work on this
            // list.
            std::erase_if(copied, [](int id) { return !models().dbGetObjectType(id); });
            analysis::DropEmptied(model::Arrivals());
        }
        analysis::TakeIn(model::Arrivals());
        // Asked only if something is left, since all arrivals may have been duplicates.
        if (!copied.empty()) cmdAskExpandForObjects(copied, cmdGetPlacementFlags(copied));
        models().CommitChanges();
        other.Finish(copied);
    } else {
        msgShowNumbered(result == 2 ? msgOtherModelUnreadable : msgNothingCopied, msgPromptAndBell);
    }
    if (result == 1 && model::AreArrivalsFromACopy()) msgShowInfo("info", "copied_from_a_copy");
    return 0;
}

int cmd_delete_model_directory_cb(const char* dialog) {
    const std::string folder = textOf("model_directory");
    std::error_code unknown;
    // Compares the folders themselves and not their spelling, so a symbolic link to the open model
    // is recognised too. The error_code form returns false on failure where the other would throw.
    const bool isOpen = models().IsModelOpen() && std::filesystem::equivalent(folder, sysSystemDirectories_c::GetModelDirectory(), unknown);
    if (isModelFolder(folder) && !isOpen) tool_rmdir(folder, true);
    kit_dad_deletedialog(dialog);
    return 1;
}

// --- A new model's folders

bool cmdCreateModelSubfolders(const std::string& folder) {  // true when one was made
    if (isOn("QZ_DO_NOT_CREATE_MODEL_SUBDIRECTORIES")) return false;
    bool isAnyMade = false;
    // A parent stands before its child, so "drawings" exists when "drawings/Snapshots" is made.
    // The |= doesn't short-circuit, so every folder is tried even after one was made.
    for (const char* name : {"drawings", "drawings/Snapshots", "attributes", "Analysis", "logs", "ShapeGeometries", "Shapes"})
        isAnyMade |= tool_mkdir(applJoinPath(folder, name));
    return isAnyMade;
}

}  // namespace

int cmdOpenOrNewModelByName(const char* text, void (*afterNew)()) {
    if (text && *text) operationText = text;
    operation = operationText == "new" ? New : Open;
    // The function is stored only for a new model. Opening leaves the old one in place, where it
    // isn't called.
    if (operation == New) afterNewModel = afterNew;
    return cmdRefreshModelSelection(".", false, true);
}

int cmdShowCopyModelDialog(const char* text) {
    // Without a text the remembered one becomes empty, so a following empty request means opening.
    operationText = text ? text : "";
    operation = Open;
    return cmdRefreshModelSelection(".", true, false);
}

bool cmdOpenModelDatabase(const char* path) {
    if (!path || !*path) return false;
    logPrintf(1, "Opening model database: %s\n", path);
    operation = Open;
    const std::string model = NormalizePathSeparators(path);
    // A directory whose name ends in ".db1" is still taken as a model folder; only something that
    // isn't a directory counts as the database itself.
    const bool isDatabase = model.ends_with(".db1") && !tool_exist_directory(model);
    if (!isDatabase) cmdTakeNameOfFolder(model);
    return cmdAcceptModelSelection(isDatabase ? model : cmdDatabasePathOfFolder(model));
}

bool cmdCreateModelFolder(const std::string& database) {
    const std::string folder = tool_get_dir_from_filename(database);
    // Has to be asked before the folder is made, as the answer would be lost afterwards.
    const bool isNew = !tool_exist_directory(folder);
    if (folder.empty() || !cmdMakeModelFolder(database)) return false;
    // An existing folder is accepted if at least one subfolder was missing; one that has them all
    // is reported as an existing model. The subfolders must stand first in the condition, because
    // with isNew in front a new folder would never get them. With subfolders switched off by the
    // option, only a new folder passes.
    if (cmdCreateModelSubfolders(folder) || isNew) return true;
    cmdShowWarning("albl_New", cmdModelExistsText(tools::GetFileName(database)));
    return false;
}

DA_CALLBACK(cmd_modsel_okCB);
DA_CALLBACK(cmd_modsel_activateCB);
DA_CALLBACK(cmd_modsel_curdirCB);
DA_CALLBACK(cmd_modsel_filterCB);
DA_CALLBACK(cmd_modsel_diractivateCB);
DA_CALLBACK(cmd_modsel_dirselCB);
DA_CALLBACK(cmd_modsel_modselCB);
DA_CALLBACK(cmd_copy_model_copy_cb);
DA_CALLBACK(cmd_delete_model_directory_cb);

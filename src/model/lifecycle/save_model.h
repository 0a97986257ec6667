#pragma once

// Saving the open model: questions before, the database with its side files, messages after. A save that fails leaves the files and the
// model as they were.

#include <string_view>

int cmdSaveModel(bool systemSave, bool interactive);  // systemSave: after an import or in sharing; 1 when it was saved
int cmdSaveModelDefault();                            // by the user
void cmdSaveModelWithCommentCheck();                  // asks for a comment first, where one is wanted, and saves after it

class cmdSaveModel_ci {  // "save as", for dialogs. The folder ends with a separator
public:
    static bool cmdSaveModelAsFlag0(std::string_view name, std::string_view folder);
    static bool cmdSaveModelAsFlag1(std::string_view name, std::string_view folder);  // without questions; an existing model is refused
};

int storeRegisterCallback(void (*function)());    // runs after each save by the user; 1, 0 without one
int storeUnregisterCallback(void (*function)());  // 1, 0 when it wasn't there

// What a save is part of
void cmdSetSaveCallbacksFlag(bool isByCommand);  // conflicts with other users are told, not asked about
bool cmdIsSavingOnExit();
void cmdSetSavingOnExit(bool);
int cmdGetReopenState();          // 1 the model is being closed to be opened again, -1 it is being opened again, else 0
void cmdSetStoreState(int word);  // the change manager's answer to "OnChangeManagementSave"; 0 refuses the save

void cmdShowConflictLog(bool throughShell);  // else in a dialog

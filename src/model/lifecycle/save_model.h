#pragma once

// Saving the open model: questions before, the database with its side files, messages after. A save that fails leaves the files and the
// model as they were.

struct cmdSaving_s {
    bool isBySystem = false;  // after an import or in sharing
    bool mayAsk = false;
};
int cmdSaveModel(cmdSaving_s);        // 1 when it was saved
int cmdSaveModelDefault();            // by the user
bool cmdAreSettingsSaved();           // false: the last save found no room for options, attribute definitions or profiles, and has told it
void cmdSaveModelWithCommentCheck();  // asks for a comment first, where one is wanted, and saves after it
bool cmdNeedsSaveComment();

void cmdNoteSavedStamp();  // the model is as its file
int cmdGetSavedStamp();    // what has changed since then has a later one; see ModelChanges_i::ChangedAfter

int storeRegisterCallback(void (*function)());    // runs after each save by the user; 1, 0 without one
int storeUnregisterCallback(void (*function)());  // 1, 0 when it wasn't there

// What a save is part of
void cmdSetSaveCallbacksFlag(bool isByCommand);  // conflicts with other users are told, not asked about
bool cmdIsSavingOnExit();
void cmdSetSavingOnExit(bool);
void cmdSetStoreState(int word);  // the change manager's answer to "OnChangeManagementSave"; 0 refuses the save

void cmdShowConflictLog(bool throughShell);  // else in a dialog

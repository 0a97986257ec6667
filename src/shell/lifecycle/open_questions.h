#pragma once

// What the user is asked before another model is opened: whether to save the open one, and whether to take an autosaved version. Both
// dialogs stay open after the call; their answers reach cmdOpenModelCloseConfirm and cmdAutosaveDialog of open_model.h.

#include <string>
#include <string_view>

bool cmdShowCloseConfirmDialog(std::string_view operation);  // "open", "new"; false for others
bool cmdShowModelDialog(const std::string& operation);       // the same
bool cmdHasUnsavedEdits();                                   // of a drawing, the catalog of profiles or a component, besides the model
bool cmdOpenModelDialogOk();                                 // goes on with that operation once the model was saved

bool cmdCheckAutosaveFile(const char* database, std::string& autosaved);  // true when there is one. Tells the user of a path that is none
bool cmdAskLoadAutosave(const char* database, const std::string& autosaved);  // false without a path
// The same for a program, which waits for the answer. Where nobody answers it gives its own before: answer "Open model" 1
int cmdAskVersionNow(const std::string& database, const std::string& autosaved);  // 1 the autosaved one, 2 the last saved one, else none
extern const char cmdAutosavedVersionWaits[];                                     // told to a program that has not chosen
void cmdSetModelPathBuffer(const char* database);                                 // the model that the question is about
void cmdRemoveOwnAutosave();         // the autosaved version of this session, which ends with nothing to save
void cmdForgetAutosaveOfLostWork();  // the same where the user gives up what he hasn't saved, unless an option keeps it for him
void cmdNoteAutosaveLeftBehind();    // the model was opened: an autosaved version that the user didn't take now stays until he saves

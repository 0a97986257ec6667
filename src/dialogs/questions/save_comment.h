#pragma once

// What the user is asked before a model is saved or left: a comment on what he has changed, whether to save at all, and whether to go on
// with a model of another server. The answers to the first two come later.

int diaAskSaveComment();                                // saves after it; 0, as the next two
int diaAskSaveCommentBeforeOpen(const char* database);  // saves the open model there, as a new one
int diaAskSaveCommentBeforeNumbering(int mode);         // numbers the model
int diaSetOpenAfterSave(int);                           // then the dialog for another model comes. 1
int diaSetRemoveAutosaveAfterSave(int);                 // then the program ends. 1

int diaShowCloseConfirmDialog(const char* next);  // "open", "new", others: the program is left. What the dialog kit answers
int diaGetCloseConfirmMode();                     // 1 before another model, 0 before the program ends
int diaSetCloseConfirmMode(int);                  // 1

int diaWarnMultiServerConflict(const char* database, const char* more);  // opens it all the same when the user wants to. 1

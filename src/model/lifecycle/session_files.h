#pragma once

// Files beside the model's database that a session changes are kept in their last saved state until the model is saved. A session that
// broke off is thereby taken back when its model is opened again. The .NET side keeps them; 1 when it did what it was told.

int cmdSessionFileRestore(const char* modelFolder);    // begins, also with what a broken session has left
int cmdSessionFileRestoreAddItem(const char* path);    // before the file is changed
int cmdSessionFileRestoreRenewItem(const char* path);  // after the user has saved the file, though not the model
int cmdSessionFileRestoreRollback(const char* modelFolder);
int cmdSessionFileRestoreClearAll();  // the model was saved
int cmdSessionFileRestoreDisconnect();

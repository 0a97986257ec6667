#pragma once

// Files that a save sets aside, so that a session that breaks off can be taken back. The .NET side keeps them; 1 when it was told.

int cmdSessionFileRestore(const char* modelFolder);  // begins to keep them
int cmdSessionFileRestoreAddItem(const char* path);
int cmdSessionFileRestoreRollback(const char* modelFolder);  // what a broken session has left is put back
int cmdSessionFileRestoreClearAll();
int cmdSessionFileRestoreDisconnect();

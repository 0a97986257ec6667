#pragma once

// The model selection dialog: browses folders for models, to open one, to create one, or to copy objects from one.

#include <string>

int cmdOpenOrNewModelByName(const char* operation, void (*afterNew)());  // "new", others open; "" as the last time. 0
int cmdShowCopyModelDialog(const char* unused);                          // 0
bool cmdOpenModelDatabase(const char* path);                             // without the dialog: a database or a model folder
bool cmdCreateModelFolder(const std::string& database);                  // with the folders that every model has

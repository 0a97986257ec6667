#pragma once

#include <string>

void cmdCloseModel(int mode);  // without questions. 0; or 1 when it is opened again at once: views and dialogs stay
void cmdReopenModel(const std::string& database, bool libraryFlag);
int cmdGetReopenState();  // 1 the model is being closed to be opened again, -1 it is being opened again, else 0

#pragma once

// Plans: models of others, whose differences the user takes over or not. Each is an object of the model and a file NAME.db3 in its folder.
// Its type is a class of the object dialog "macro", which holds its properties. Here: their list, and what is done from there.

#include <string>

void diaPlanShowOpenDialog(int type);  // 0: of all types. When there is none of a type, the dialog of a new one
void diaPlanShowNewDialog(int type);

// Of the list's dialog
int diaPlanFillModelList();  // how many
void diaPlanRefreshButtons();
std::string diaPlanGetNameField();
void diaPlanClearNameField();
int diaPlanGetSelectedPlan();  // of that name, or 0

int diaPlanCreateImportModel(const std::string& name, int type);  // with the applied values of the current object dialog; the plan, or 0
bool diaPlanShowProperties(int plan);                             // in the dialog of its type; false when that is not defined
bool diaPlanModifyProperties(int plan);                           // from that dialog
bool diaPlanImport(int plan);  // from the model that its property "file" names; without one the user chooses. Failures are told

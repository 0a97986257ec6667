#pragma once

#include <functional>
#include <string>
#include <vector>

int dia_import_dwg_open();
int mis_open_dialog();                         // material lists
int dia_print_report(const char* file);        // null: the user chooses it
bool diaShowShapeCatalog(const char* dialog);  // that waits for a shape; null: to look at them
int langShowSelectionDialog();
int pourBreakShowProperties();
int diaShowPresentationSetup();  // by what model views colour objects

// The dialog of this name shows the items; chosen gets the one that the user takes. Not when he cancels.
bool diaShowStringListDialog(const char* dialog, const std::string& title, const std::vector<std::string>& items,
                             const std::string& initial, std::function<void(const std::string&)> chosen);

#pragma once

// Fields of the current dialog that hold the name of a file, with a button to browse. Its CALLBACK is dia_browse_file_cb, its parameter
//     "field, title group, title id, filter group, filter id"   or   "field, title group, title id, by_button_name"
// of which any end may be missing. An id without a message stands for itself. A chosen file ticks the check box field_enable.

#include <string>

// Null: from the folder of the field's value; into the field. 0
int diaBrowseFile(const char* button, const char* specification, const char* startFolder = nullptr,
                  int (*selected)(const char* path) = nullptr);
bool diaBrowseForField(const char* dialog, const char* button, const char* flagField);  // for a button named field_btn, else false

// Of the field that was browsed for last
int diaFileSelectedCB(const char* path);  // stores it, or tells that it is too long for attribute files
std::string diaFolderOfFileField();       // empty: none
std::string diaFileFieldEnableName();

std::string diaFileTypeFilterOfButton(const char* button);
void diaCompleteFilter(bool addAllFiles, std::string& filter);        // whole pairs "text|pattern|", and "*.*" as the last
bool diaCheckFileFieldExists(const char* dialog, const char* field);  // tells the user when the file doesn't
std::string diaMakePathRelative(const std::string& path);  // ".\x" in the model's folder; "%QZ_PROJECT%\x", and so for firm and profiles

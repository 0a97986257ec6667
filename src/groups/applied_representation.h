#pragma once

#include <string>

#include "groups/representation_entry.h"

bool diaGetObjectRepresentation(int id, int objectClass, diaRepresentationEntry_t&);  // false: no rule is about the object

bool diaApplySavedRepresentation(const char* path);  // a ".rep" file: colours and visibility of objects in all views
bool diaClearAppliedRepresentation();                // true
void diaLoadUsedCustomColors();
void diaSaveUsedCustomColors();
bool diaShowObjectRepresentationDialog();
bool diaSetObjectRepresentationParent(const char* dialog);  // that wants the chosen one
bool diaRepresentationReadFile(const std::string& path);    // into that dialog
bool diaRepresentationSaveFile(const std::string& path);
bool diaRepresentationUsesAttribute(const char* name);  // objects look different with other values of it

#pragma once

// Foreign models come into the model: file, place, and all that the user is told about it.

#include <string>

// Reads the file of a reference model, and shows how far that is. 0, with the reason: it could not be
// read. Without a reason: the user has cancelled, and what was shown before stays.
int diaLoadReferenceModel(int id, std::string* fault = nullptr);

int diaInsertReferenceModel();  // asks for a file and then for its place; 0 when the user chose a file

// "text|pattern|…||" for the file box, with all files that can be reference models first.
std::string diaReferenceFileFilter();

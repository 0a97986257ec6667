#pragma once

// The kit's file box. Whatever happens in it, the process's current folder is the old one again when the object ends.

#include <filesystem>
#include <string>

#include "base/tools/dstring.h"

class diaFileSelection {
public:
    diaFileSelection();
    ~diaFileSelection();
    diaFileSelection(const diaFileSelection&) = delete;
    diaFileSelection& operator=(const diaFileSelection&) = delete;

    bool SetTitleKey(const char* labelKey);
    bool SetFolder(const DString_c& start) {
        folder = start;
        return true;
    }
    int Show(int (*selected)(const char* path)) const;  // the kit's status: 0 when a file was chosen

    DString_c title, folder, filter, extension;  // filter: "text|pattern|…||"

private:
    std::filesystem::path currentFolder;
};

bool NormaliseFileFilter(std::string& filter);  // cuts "text|pattern|…" after its last whole pair; false for an empty one

#pragma once

// The models of one folder, the current models folder, as the dialogs "open", "new" and "save as" show them. A model is a subfolder that
// holds a database of its own name, or had that name before somebody renamed it. What the folder can't tell of it stands in files:
// model_list_files.h.

#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <string_view>

struct diaModelInfo_t {  // also a row of the model tables
    char type[256];      // its picture: "mdl_singleuser_model", "mdl_multiuser_model", "mdl_shared_model"
    char name[256];
    char date[256];  // of the last save, as it is shown
    char designer[256];
    char description[512];
    char version[256];  // these three of the program that recorded it last
    char environment[80];
    char language[80];
    char template_name[256];  // that it was made from
    char is_template[80];
    char project_folder[256];
    char firm_folder[256];
    char system_folder[256];
    int32_t row;
};

using diaModelList_t = std::map<std::string, diaModelInfo_t>;  // by name
extern diaModelList_t diaModelList;

bool diaScanModelsFolder(const std::string& folder);  // refills the list with type, name and date; "" leaves it, and answers false
std::string diaFormerModelName(const std::string& modelFolder);  // of its database, when the folder was renamed since; else ""
const char* diaModelTypeOfFolder(const std::string& modelFolder);

// Folders end with a separator.
const std::string& diaGetModelsFolder();  // "" until one is set
void diaSetModelsFolder(std::string_view folder);
std::string diaGetDefaultModelsFolder();  // QZ_RUNPATH; where that is none, one in the user's home, which is made for it
bool diaIsFolderAvailable(std::string_view folder);

// Makes a chosen folder the current one. True when it turns out to be a model itself: then its parent is.
bool diaResolveModelFolder(const std::string& folder, const std::string& modelName);
std::string diaMakeNewModelName();  // free in the current folder: "New model", "New model 1" …

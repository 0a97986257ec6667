#pragma once

// What the dialogs tell of a model without opening it. Two files of one form: VorskGirdexModel.xml in each model's folder, with all
// fields, and VorskGirdexModels.xml in the models folder, with a few of each model. Missing and damaged files are passed over.

#include <optional>
#include <string>
#include <vector>

#include "dialogs/model/model_list.h"

inline constexpr char diaModelFileName[] = "VorskGirdexModel.xml";

std::optional<std::vector<diaModelInfo_t>> diaReadModelEntries(const std::string& path);  // as they stand; nothing when it can't be read
diaModelInfo_t diaReadModelFile(const std::string& path);  // the list's model in whose folder it lies, completed; without a name if none
bool diaWriteModelFile(const std::string& path, const diaModelInfo_t&);
bool diaCreateModelFile(const std::string& path);  // with only the name

bool diaMergeModelsListFile();  // completes the list from the current folder's file, which never adds a model; true when it knew one
// For the open model, whose parent becomes the current folder. An empty version, environment or language leaves the recorded one.
bool diaWriteModelsListFile(const std::string& designer, const std::string& description, const std::string& version,
                            const std::string& environment, const std::string& language);
bool diaRecordOpenModel();  // the same, with what the model and the program tell

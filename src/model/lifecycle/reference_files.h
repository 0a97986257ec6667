#pragma once

// The files that reference models show: some lie in the model's folder, others stay where the architect's files are kept.

#include <filesystem>
#include <string>
#include <vector>

struct ModelFile_s {
    std::string place, source;  // within the model's folder; where it lies now
};

bool cmdMayBeReferenceFile(const std::filesystem::path& place);
std::vector<ModelFile_s> cmdReferencePlaces();  // of all, also where neither file is there
std::vector<ModelFile_s> cmdReferenceFiles(bool onlyReadOnes = true);
bool cmdCopyReferenceFiles(const std::string& modelFolder);  // those that lie elsewhere, for a copy of the model

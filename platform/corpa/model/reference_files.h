#pragma once

#include <string>

namespace model {

// The files of reference models that lie beside a shared model are not everybody's. Their copy travels along, and stands in the folder of
// the model: "References/…". It is read where the file itself is out of reach. Empty for files inside that folder.
std::string CopyOfReferenceFile(const std::string& file);
std::string FindReferenceFile(const std::string& file);  // where it is read: in its own place, else from that copy

}  // namespace model

#pragma once

// Objects inside reference models, whose content belongs to the import library.

#include <array>
#include <cstdint>
#include <string>

namespace model::objects {

// GUID text of the object with this number in the model's file; empty while the file is not read.
std::string ContentGuid(int referenceModel, int foreignObject);

}  // namespace model::objects

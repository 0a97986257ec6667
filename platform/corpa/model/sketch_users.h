#pragma once

// Who has the cross section of a stored sketch. They know it by its name alone.

#include <string>

namespace model {

std::string ProfilesMadeOfSketch(const std::string& sketch);  // variable profiles that have it as one of their sections: "A, B"
bool IsSketchInUse(const std::string& sketch);                // by these, or by a part, variable or component of the model or a definition

}  // namespace model

#pragma once

#include <functional>

#include "dotnet/hosting.h"

// SessionFileRestore: protects the files beside the model database that a session overwrites or deletes. Their last saved state is kept
// below <model>/.session until the model is saved; a model that is opened after a session without a save gets it back.

namespace dotnet {

void AddSessionFileHandlers(const std::function<void(std::string_view path, Handler_t)>& add);

}

#pragma once

#include <functional>
#include <string>

// Runs in the order of registration after a model was opened; when it is only opened again, those with alsoWhenReopening.
void cmdRegisterModelLoadedCallback(const std::string& name, std::function<void()>, bool alsoWhenReopening);

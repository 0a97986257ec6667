#pragma once

// What is loaded after the database of a model: nineteen steps, in the order of their names.

#include <functional>
#include <string>

struct cmdOpenModelRequest_t;

void cmdInitModelEnvironment(const cmdOpenModelRequest_t&);  // attribute definitions; before the database is opened
void cmdRunOpenSteps(const cmdOpenModelRequest_t&, int reopenState);

// Runs in the order of registration after a model was opened; when it is only opened again, those with alsoWhenReopening.
void cmdRegisterModelLoadedCallback(const std::string& name, std::function<void()>, bool alsoWhenReopening);
int cmdRunModelLoadedCallbacks(bool isReopening);  // 1

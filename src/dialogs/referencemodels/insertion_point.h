#pragma once

// The point at which a reference model is inserted: the dialogs wait for it, and the command that picks it tells them.

#include <functional>
#include <string>

void rmSetInsertPointCallback(std::function<void(double x, double y, double z)>);
void rmTakeNextInsertPoint(std::function<void(double x, double y, double z)>);  // once, in place of the others
void rmSetInsertCancelCallback(std::function<void(const std::string&)>);
void rmCallInsertPointCallback(double x, double y, double z);  // nothing while nobody waits
void rmCallInsertCancelCallback();

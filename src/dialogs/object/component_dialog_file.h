#pragma once

// The definition file of a custom component's dialog: the model's folder CustomComponentDialogFiles holds one for each component whose
// parameters the user may change.

#include <string>
#include <vector>

#include "corpa/model/definitions.h"

std::string componentDialogFilePath(const std::string& component);  // the folder is made when it is missing
std::string componentDialogText(const std::vector<model::ParameterRecord_s>&, const std::string& component, int objectType, bool isDetail);

void componentRenameSavedSettings(const std::string& before, const std::string& now);  // those that lie in the model
void componentTakeSavedSettings(const std::string& otherModel, const std::string& there, const std::string& here);  // two names of one
void componentPutDialogFileAside(const std::string& component);  // of a deleted one, when there is a new one of its name

// Of a component that has come from another model, with its file there. That may have none: then the dialog has the variables which the
// definition shows, unless this model had one of that name.
void componentTakeDialogFile(const std::string& component, const std::string& theirs);

// Makes the object dialog anew, from the file or with the usual fields only. False: no definition has this identifier.
bool componentDefineDialog(int definition);

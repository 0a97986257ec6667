#pragma once

// New drawings of objects in the model, one for each position, from the attribute set that was last applied in the dialog of the kind.

#include <string>

#include "corpa/records/object.h"

struct drCreationData_s;

enum grCreation_e { GR_CREATION_PROBLEMS = 1, GR_CREATION_FAILED = 2, GR_CREATION_DONE = 4 };  // bits

// How many were made. An existing drawing is brought up to date instead; a locked one stays as it is. isCancelled: what was made remains.
int CreateDrawingsForObjects(const Ids_t& objects, int kind, bool& isCancelled);
int CreateDrawingForObject(int object, int kind, int sheet, int& drawing);  // grCreation_e

// Under this name key; a drawing that has it gets the new content and keeps its revisions and attributes. The drawing, 0: nothing has
// changed.
int gr_make_drawing(const std::string& nameKey, const drCreationData_s&);

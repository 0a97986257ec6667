#pragma once

// New drawings of objects in the model, one for each position, from the attribute set that was last applied in the dialog of the kind.

#include <string>

#include "corpa/records/object.h"

struct drCreationData_s;

enum grCreation_e { GR_CREATION_PROBLEMS = 1, GR_CREATION_FAILED = 2, GR_CREATION_DONE = 4 };  // bits

// What is selected and can have a drawing of this kind: assemblies stand for their parts, and parts for their assembly.
Ids_t gr_selected_for_drawings(int kind);

bool gr_is_drawing_wanted(int object, int kind);  // false: an assembly of one part, where the firm draws only the part

// How many were made. An existing drawing is brought up to date instead; a locked one stays as it is. isCancelled: what was made remains.
int CreateDrawingsForObjects(const Ids_t& objects, int kind, bool& isCancelled);
int CreateDrawingForObject(int object, int kind, int sheet, int& drawing);  // grCreation_e

// Of the drawings of what is selected; "by_parts", "by_assemblies" (also with "_use_layout"), "by_drawings" of those in the list.
int gr_make_multi_drawing(const std::string& mode, bool& isCancelled);

// Under this name key; a drawing that has it gets the new content and keeps its revisions and attributes. The drawing, 0: nothing has
// changed.
int gr_make_drawing(const std::string& nameKey, const drCreationData_s&);

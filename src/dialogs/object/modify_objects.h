#pragma once

// Modify of an object dialog: its enabled values become user-defined attributes of objects. Layers 1 to 3 are the dialog itself, its
// bolts, its welds. The caller completes the change.

#include <string>

#include "corpa/records/object.h"

int ModifySelectedObjects(int layer);                                        // by the current object dialog; 1
int uda_modify_objects_with_dialog(const char* objectDialog, const Ids_t&);  // 0: there is none of that name
int ModifyObjectFromDialog(int layer, int id, int sub, int selectionType);   // 0: no such object, or not stored
int ModifyChildObjectsFromDialog(int layer, int grid);                       // its planes; how many

void uda_apply(const char* objectDialog);  // what new objects get from now on, with what is typed in it

int uda_modify_drawing(int drawing);  // 0: the dialog is not for drawings
void uda_modify_selected_drawings();  // those of the drawing list, or the open one
int uda_modify_project();             // 1
int uda_modify_project_class1();

void od_note_changed_attribute(int objectType, const std::string& name);  // the model stored a user attribute; views may have to follow

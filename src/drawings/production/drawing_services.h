#pragma once

// Which drawings document which objects of the model.

#include <string>

#include "drawings/production/drawing_list.h"

int gr_drawings_of_selected_objects(gr_drawing_list_t&);  // of the listed ones, and those that show views of them; how many
void gr_drawing_list_add_linked_drawings(int drawing, gr_drawing_list_t&);      // those that show its views
bool gr_drawing_list_has_object_drawing(const gr_drawing_list_t&, int object);  // a part or an assembly
bool gr_get_drawing_of_object(int object, gr_drawing_list_t&);                  // the first one
std::string gr_drawing_revision_text(int drawing, bool asMark = false);         // of the last revision; empty: there is none
std::string gr_revision_text(int drawing, int number, bool asMark = false);
void gr_drawing_select_model_objects();  // what the selected drawings show

// Around the output of drawings: which one is open, and the list dialog stays as it is.
void gr_drawing_list_set_output_mode(bool);
int gr_get_current_drawing(gr_drawing_list_t&);  // the one that was open then

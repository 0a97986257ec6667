#pragma once

#include <functional>
#include <string>
#include <vector>

#include "drawings/production/classifier.h"

struct drDrawing_s;

// Other settings for the open drawing, else for those selected in the drawing list, as far as the dialog is for their kind: "gdraw_dial".
// change answers what follows from it (drawings::DrawingCreation_i::Modify_e); 0: it changed nothing.
void gr_change_drawings(const char* dialog, const std::function<unsigned(drDrawing_s&)>& change);

// The same for object-level settings: the drawings are made anew, once the user agrees.
void gr_modify_object_level_settings(const char* dialog, const gratRows_t&);

// What is ticked in the dialog, likewise. True: something has changed.
struct gr_attr_dialog_t;
bool gr_modify_drawing(const gr_attr_dialog_t&);

class grOpenDrawingTexts_c {  // around an undo or redo: the list and the title block follow the name and the titles of the open drawing
public:
    grOpenDrawingTexts_c();
    void Follow() const;

private:
    std::vector<std::string> before;
};

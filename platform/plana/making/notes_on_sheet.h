#pragma once

// Texts and lines that stand beside the views, and not in them. For the library's own sources.

#include "plana/making/sheet.h"

namespace drawings {

class NotesOnSheet_c {
public:
    NotesOnSheet_c();     // made before views and tables find other places
    void Follow() const;  // each goes with the view or table next to it, on the same side

private:
    Places_t places;
    Places_t whole;  // the same with dimensions and marks
};

std::vector<Rect_s> placesOfNotes();  // as they are drawn

}  // namespace drawings

#pragma once

// Shapes that lead to another drawing when they are double-clicked. They keep its name, and follow it when it gets another one.

#include <string>

struct drForeignObject_s;

namespace drawings {

class DrawingDb_c;

int FindLinkedDrawing(const std::string& name);              // users type its mark, "A/1" or "[A/1]"
void tieToDrawing(DrawingDb_c&, const drForeignObject_s&);   // as it is stored
void followDrawing(const DrawingDb_c&, drForeignObject_s&);  // tells the name that its drawing has now

}  // namespace drawings

#pragma once

// Visits to a drawing, for programs that come back call after call: it becomes current, opened without presentations if it is not open. On
// leaving one that was opened its changes are stored, and it stays at hand until another one is visited. Visits nest.

namespace drawings {

bool VisitDrawing(int drawing);  // false: nothing has changed, and there is nothing to leave
bool LeaveVisitedDrawing();      // false: it could not be stored

class DrawingDb_c;
void makeCurrent(DrawingDb_c*);  // for the library's own sources

class EmptyDrawing_c {  // the current drawing while this lives: new objects can try on settings, and nothing is left of them
public:
    EmptyDrawing_c();
    ~EmptyDrawing_c();
    EmptyDrawing_c(const EmptyDrawing_c&) = delete;
    EmptyDrawing_c& operator=(const EmptyDrawing_c&) = delete;

private:
    DrawingDb_c *const before, *empty;
};

}  // namespace drawings

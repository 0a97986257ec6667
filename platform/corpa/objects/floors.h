#pragma once

namespace model::objects {

// Notes whether a plate, a grating or a concrete floor lies on a beam where that connection holds it: its end plate must not stand above
// the beam then. What is laid there later counts when the user applies the connection's dialog anew.
void NoteFloor(int connection);

}  // namespace model::objects

#pragma once

// A wall on a sloping floor is cut by it: the cut is a copy of that floor. It goes on having its shape, also when bays and storeys of a
// grid get another size, whatever the ends of the wall do then, and when somebody gives the floor other corners, another thickness or
// height.

#include <utility>
#include <vector>

#include "corpa/store/journal.h"

namespace model::objects {

class CutsWithFloors_c {
public:
    CutsWithFloors_c();  // finds them, before the change
    void Follow() const;

private:
    std::vector<std::pair<int, int>> cuts;  // each with its floor
};

void NoteFloorThatCuts(const store::Change_s&);
bool HasNotedFloorsThatCut();
void CutWithNotedFloors();  // walls that they carry from end to end. What only served as a pattern may go elsewhere
void ForgetFloorsThatCut();

}  // namespace model::objects

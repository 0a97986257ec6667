#pragma once

// Drawings and the marks of the objects that they show.

#include <string>
#include <vector>

namespace drawings {

struct drNewMark_s {   // that objects have got by numbering
    std::string name;  // of the drawing that it lacks
    int kind = 0, object = 0;
    int pattern = 0;  // the drawing of the mark that the object had before; 0: it had none
};

// After numbering, before DrawingEvents_i::AfterNumbering: a drawing stays with its mark as long as an object has it, else it goes with its
// own object. Answers the marks that have no drawing yet, of the kinds that are drawn.
std::vector<drNewMark_s> FollowNumbers();
void FollowNumbersOfOthers();  // after a read-in: what has come may bear marks that objects here had, and is another piece

// The name of its object's mark. No step to undo, as the update that it belongs to is none.
void FollowMark(int drawing, const std::string& nameKey, int kind);

// Of the model: those, too, whose marks give files the same name, as they differ in capitals, separators or dots only
std::vector<int> FindDrawingsAlike(const std::string& nameKey);

// The drawing that goes with its object to this name, and gets it with its next update. 0: none does, or it is locked.
int DrawingOnItsWayTo(const std::string& nameKey, int object);

// An issued drawing that shows something else now, under the revision under which it went out
bool IsIssuedOtherwise(int drawing);

// Its object shares the mark of another drawing now, and nothing has that in its own name
bool IsOfLostMark(int drawing);

bool HasBareParts(int drawing);  // it was updated while it was frozen: what had come since has neither marks nor dimensions
bool HasItsObject(int drawing);  // or one that shares its mark; false: there is nothing left that it could show

}  // namespace drawings

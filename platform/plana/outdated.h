#pragma once

// Whether a drawing still tells the truth. Its list entry remembers a digest of what it shows, and the answer is worked out from the model
// when somebody asks: no change can be missed, and undoing a change makes the drawing right again. For the library's own sources.

#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "plana/marks.h"
#include "plana/records.h"

namespace model::store {
class Store_c;
}

namespace drawings {

class DrawingDb_c;

void noteShown(DrawingDb_c&);                          // it is right as the model stands now
void notePassed(DrawingDb_c&);                         // the same, but for the number of pieces
void noteQuantity(int drawing);                        // only the number of pieces is
bool hasDigest(int drawing);                           // drawings of earlier releases have none
int changeSince(const db_drawing_c_tag&);              // ChangeState_e; CHANGE_NONE also without a digest
db_drawing_c_tag asItStands(const db_drawing_c_tag&);  // with that in its status
bool hasPieceOfItsDigest(const db_drawing_c_tag&);     // false also where the digest doesn't tell that

// The drawing in the editor can be updated without being stored, and undo can take back an update that was. So it counts its updates as it
// changes, and this remembers what it showed after each.
void beginUpdates();                                        // it has been opened
void countUpdate(DrawingDb_c&);                             // one has begun; of other drawings nothing
void noteUpdate(DrawingDb_c&);                              // it is right as the model stands now, but not stored
bool isAsListed(const DrawingDb_c&);                        // it has the updates that it had when it was stored
bool isRight(const DrawingDb_c&, const db_drawing_c_tag&);  // as it is now
void noteTakenBack(const DrawingDb_c&, db_drawing_c_tag&);  // it is stored without an update that it had

// Views of an object that was moved or turned as a whole go with it.
void anchorViews(DrawingDb_c&);

int mainPartOf(int object);                                 // of an assembly; a part is its own
std::optional<drCoordinateSystem_s> ownSystem(int object);  // of a part, or of the main part of an assembly

// A drawing is called after its part, or the main part of its assembly, until a user gives it another name. So it remembers what that was
// called when it was last right.
std::string nameOfObject(const model::store::Store_c&, int object);
bool isNamedAfterObject(const model::store::Store_c&, int drawing, const std::string& name);

// Equal objects share a drawing, which names one of them. When that is deleted, another one of its mark takes its place. 0: the object is
// there, or was the last.
int successorOf(const db_drawing_c_tag&);

// Its object has another mark now. Whatever has the one in its name may be quite another object.
bool HasLeftItsName(const db_drawing_c_tag&);

// Its object has the mark of another drawing now, and nothing has the mark in its own name any more.
bool isSuperfluous(const db_drawing_c_tag&);

// When one of several equal objects is numbered anew, the drawing stays with those that keep its mark.
void watchNumbers();                             // from now on
int keeperOfMark(int object);                    // one that had the same mark as this object, and still has it; 0: none is left
int objectCalledAs(const db_drawing_c_tag&);     // one that has the mark in its name now; 0: none
int likeShown(const db_drawing_c_tag&);          // such a one that is as it shows, a copy say; 0: none
std::vector<drNewMark_s> marksWithoutDrawing();  // that objects have got since
void passOn(int drawing, int object);
using OldMarks_t = std::map<std::pair<int, std::string>, int>;  // type and mark -> an object that had it until just now
OldMarks_t oldMarks();
int heirOf(const db_drawing_c_tag&, const OldMarks_t&);  // of a drawing whose object is gone; 0: none
bool isMarkOfOthers(const db_drawing_c_tag&);            // only objects that had another one have the mark in its name now
void forgetWhoHasCome();                                 // the read-in is over
void forgetOldNumbers();                                 // the numbering is

// Of the ends of all objects that share its mark, in whole millimetres: one entry when they all lie at the same height.
std::set<std::pair<long, long>> heightsOf(int object);
// All that share the mark of its object lie alike to the grid lines across the axis.
bool areEqualInGrid(const drView_s&, double Vector_c::*axis);
bool doEqualsLieAlike(int object);  // not turned against each other

int modelsOpened();          // counts up whenever another model stands in the store
uint64_t contentRevision();  // raised with all changes of the model that a drawing could show, not with those of the drawing list

}  // namespace drawings

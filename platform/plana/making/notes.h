#pragma once

// What a drawing remembers beside its records: what each view has told already, and what was put where by the program. These notes go with
// a view wherever it is copied, and with the whole drawing to other model objects. For the library's own sources.

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "plana/state.h"

namespace drawings {

enum class Note_e {  // of a view
    Chains,          // names of the dimension lines that it has had
    Marks,           // model objects that were seen there
    Welds,           // the same
    MarkPlaces,      // marks that the user has not moved, and where they stand
    Grids,           // its lines as they were drawn
    GridLines,       // planes of the model whose lines were drawn
    Levels,          // level marks, and the corners that they tell
    Groups,          // sets of dimensions for each rule, and the places that they tell
    Bases,           // the large views of an anchor plan
    PulledSides,     // 1 for each of its six sides that was pulled, 0 for the others
    LostPoints,      // of dimensions, since the view was last dimensioned
    OwnChains,       // what the lines were like that the program has made
    CutParts,        // those that reached beyond its sides when the user last saw it
    RoundWalls,      // those whose radii it has told
    RoundSteel,      // rims and the beams that run towards their centre, and the angles between these
    Anchors,         // of each column in an anchor plan, as its large view tells them
    Depths,          // texts that tell them, and the cuts of the recesses
    AskewWalls,      // the sets that tell their doors, the walls and the jambs
    RadialBases,     // the sets that tell those on lines of the grid that lie askew, and their columns
};
std::string keyOf(Note_e, int viewId);  // in the store's meta values

inline constexpr const char* alikeNote = "measures what is alike";  // of a set of dimensions; no name that a user could ask for
inline constexpr const char* equalWeldsNote = "__equal welds";      // of a weld mark: "120 124 128"

using Other_t = std::function<int(int)>;  // what stands for an object now; 0: nothing does
void copyNotes(const DrawingDb_c& from, int view, DrawingDb_c& to, int copy, const Other_t& copyOf);  // of drawing objects
void passNotes(Store_c&, int object, const Other_t&);                         // of a mark or set, to other model objects
void passNotes(DrawingDb_c&, const std::map<int, int>& roles, int part = 0);  // of all that it has: old and new ones

// What the dimension lines of a view are called after: model objects. Those that have taken over stand in the list with the ones before
// them.
std::map<int, int> formerObjects(const std::string& chains);

// A dimension has lost the thing that it measured at one point. It told of all that lie in line with that, so others may need one now.
struct LostPoint_s {
    bool isInX = false;  // where it lay in the view, from left to right; else upwards
    double at = 0;
    int word = 0;  // likeWord
};
int likeWord(int word);  // the same for the same corners of all cuts
void noteLostPoint(int viewId, const drDimension_s&, size_t point);
std::vector<LostPoint_s> lostPoints(int viewId);

}  // namespace drawings

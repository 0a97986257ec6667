#pragma once

// Reinforcement and surface treatments follow their part: when it gets another size or place, their handles go along as their adaptivity
// says. Bars that reach into another part of their cast unit, as into a corbel, keep to that one there. Chamfers follow, too, and always
// stay on their edge. Cuts go on through it. A detail that stands at an end of its part goes with that end.

#include <array>
#include <set>
#include <vector>

#include "corpa/records/object.h"
#include "corpa/store/journal.h"
#include "geometry/plain.h"

namespace model::objects {

class BayShift_c;
struct PartThen_s;
struct Shape_s;
using Shapes_t = std::vector<Shape_s>;

enum Adaptivity_e {
    STAYS = 0,
    FOLLOWS_IN_PROPORTION = 1,
    KEEPS_DISTANCE = 2,  // from the nearer side of the part
};
constexpr const char* AdaptivityAttribute = "__Adaptivity";  // without it the model's default holds

void NoteShape(const store::Change_s&);  // keeps how a part was before. What changes by itself doesn't follow
void KeepBars(int part);                 // they and the details stay in spite of what was noted
void ForgetShapes();                     // all of them
bool HasNotedShapes();
bool HasNotedEnds();
void MoveCutsAndBars();                                             // of the parts noted
void NoteMovedLines(const BayShift_c&, const Vector_c& direction);  // of a grid, which has taken parts along
void MoveDetails();
const std::array<Vector_c, 2>* EndsBefore(int part);  // after MoveDetails: where a part with components had its ends. Null: there still
void NoteEndsBefore(int part, const std::array<Vector_c, 2>&);  // of one that was moved earlier, and its details with it
geometry::Extrema_c ConcreteBefore(int part);                   // after MoveCutsAndBars: where one was that has changed. Empty: there still
bool WasConcreteAt(int part, const Vector_c& place);
Shapes_t ShapesBefore(int part);                    // the same. None: it has them still
void NoteShapeBefore(int part, const PartThen_s&);  // of concrete that was changed earlier, and its details with it
void NoteFollowed(int part);                        // what stands at this concrete: so it is now as it was
bool HasChanged(int detail);                        // a bar, treatment, chamfer or cut, by itself or with its whole part
void NoteTakenAlong(int detail);                    // with its parts: so it has changed, and need not follow them again
void FollowShapes(const std::vector<PartThen_s>& before, const std::set<int>& details);  // these alone, which know the parts as they were
void FitCopiedBars(int source, int target, const geoMatrix4x3_t& by, const Ids_t& copies);  // that came from a part of another size

}  // namespace model::objects

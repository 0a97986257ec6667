#pragma once

#include <functional>

#include "corpa/records/component.h"

namespace model::objects {

// Of these parts, the steel that rests on concrete or ends at its side, where nothing holds it.
Ids_t LooseOnConcrete(const Ids_t& parts);

// Anchors reach as deep into the concrete as ordered, however thick the grout is between that and their base plate. Usual ones end before
// its far side.
void NoteConcreteBelow(int component);  // before it is built
// Whether anchors of a base plate have come to stand at the edge of concrete that hasn't moved, or no longer do.
bool MeetsEdgeOtherwise(int component, const std::function<bool(int)>& isMoving);
bool LiesOtherwise(int component);              // a base plate on its concrete, than when it was built: thinner, deeper, further along
bool NoteAnchorsBesideConcrete(int component);  // when it is built: whether some stand beside it, or at its very edge
bool HasLostConcrete(int component);            // a base plate, when it was built: it has stood on some at this place, or hangs above it
bool StandsInConcrete(int component);           // its base plate
Ids_t BasePlatesThatLost();                     // concrete below them, all or some, and don't know it yet
Ids_t AnchoredFromAside();                      // walls and columns: plans of anchors don't show these, nor do drawings of cast units
void EndGirdersAtFace(int changed);             // by their base plates, as before this wall or column got thicker or moved a little
Ids_t BasePlatesToReach(int changed);           // itself, or those on the concrete: for which that has changed since then

// Of other members, so near to where this one was placed last that the two may meet; none, if this is no base plate
Ids_t BasePlatesBeside(const db_joint_c_tag&);

}  // namespace model::objects

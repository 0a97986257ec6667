#pragma once

// Where a user has moved the plates, bolts and points of a component to: as far away from the place that the component gives them.

#include "corpa/records/object.h"

namespace model::objects {

void NoteOwnPlace(int id, const geoMatrix4x3_t& by);  // it was moved just now, but not its component
void MirrorOwnPlaces(int component);                  // with all that it has made
// After a run has put these objects where it wants them. `before`: the component's frame until then.
void KeepOwnPlaces(int component, const Ids_t& made, const geoTransformation_t& before);

Ids_t GoingAlong(int id);  // itself, and what moves with it: its points, holes, cuts

}  // namespace model::objects

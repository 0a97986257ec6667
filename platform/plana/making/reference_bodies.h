#pragma once

// Reference models as bodies that a view can draw among the parts.

#include <string>
#include <vector>

#include "plana/records.h"
#include "voluma/solid.h"

namespace drawings {

std::vector<int> referencesIn(const drView_s&, const std::string& filter);  // models that are shown and reach into the view
// The pieces of a model as far as the view goes. Their meshes may be open: each face looks at the viewer, so only depth decides what is
// hidden. Edges are those that this view shows: sharp ones, outlines of round faces, and where the view cuts through them; not where it ends. Lines without a body come
// last, as one.
std::vector<solids::Solid_t> bodiesOf(int referenceModel, const drView_s&);

}  // namespace drawings

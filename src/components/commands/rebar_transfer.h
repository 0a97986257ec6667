#pragma once

// Between the records of the reinforcement commands and the model's objects. A fill is false when the object must not be stored: a count
// is beyond its list, a value is no number, or the shape is refused.

#include "component_client/rebar_records.h"
#include "corpa/objects/co_rebar.h"

bool FillSingleRebar(coRebar_c&, const component::ucmdSingleRebar_t&);
bool FillRebarGroup(coRebarGroup_c&, const component::ucmdRebarGroup_t&);
bool FillRebarMesh(coRebarMesh_c&, const component::ucmdRebarMesh_t&);
bool FillStrandGroup(coRebarStrand_c&, const component::ucmdStrandGroup_t&);

// Lists and texts are cut to their fields.
bool ReadSingleRebar(const coRebar_c&, component::ucmdSingleRebar_t&);
bool ReadRebarGroup(const coRebarGroup_c&, component::ucmdRebarGroup_t&);
bool ReadRebarMesh(const coRebarMesh_c&, component::ucmdRebarMesh_t&);
bool ReadStrandGroup(const coRebarStrand_c&, component::ucmdStrandGroup_t&);
void ReadRebarGeometry(const BarLine_s&, component::ucmdRebarGeometry_t&);

#pragma once

// Between the values of the reinforcement dialogs and the model's objects. Reading leaves the check boxes alone. Writing gives an object
// the values whose check boxes are on and that differ from what the dialog would show of it; so nothing is rounded that nobody changed.
// False: a value was refused, and the object must not be stored. isOneOfSeveral: the values are those of another one but for what the user
// has changed, and what follows from the size of a bar is the object's own.

#include "corpa/objects/co_rebar.h"
#include "dialogs/reinforcement/rebar_attributes.h"

bool diaReadRebar(const coRebar_c&, dia_rebar_attr_t&);  // a single bar or a group
bool diaWriteRebar(const dia_rebar_attr_t&, coRebar_c&, bool isOneOfSeveral = false);
bool diaCanTakeRebarForm(const coRebarGroup_c&, int form);  // its sections were picked; only forms for as many can follow
bool diaAreRebarSpacingsFine(const dia_rebar_attr_t&);      // those of a group can be read, and none is negative

bool diaReadRebarMesh(const coRebarMesh_c&, dia_rebar_mesh_attr_t&);
bool diaWriteRebarMesh(const dia_rebar_mesh_attr_t&, coRebarMesh_c&, bool isOneOfSeveral = false);  // also false for a mesh of another form

bool diaReadStrands(const coRebarStrand_c&, dia_rebar_strand_pattern_t&, diaUnbonding_t&);
bool diaWriteStrands(const dia_rebar_strand_pattern_t&, const diaUnbonding_t&, coRebarStrand_c&, bool isOneOfSeveral = false);

bool diaReadRebarSplice(const coRebarSplice_c&, dia_rebar_splice_attr_t&);
bool diaWriteRebarSplice(const dia_rebar_splice_attr_t&, coRebarSplice_c&);

// How many shapes are picked for a new object, by what was applied: tapered groups and strands that change their direction have several,
// and then no line along which they stand.
int diaGetPickedRebarSections(const coCommonObject_c&);

void diaSetRebarEnables(dia_rebar_attr_t&, int value);  // all check boxes
void diaSetRebarEnables(dia_rebar_mesh_attr_t&, int value);
void diaSetRebarEnables(dia_rebar_strand_pattern_t&, int value);
void diaSetRebarEnables(dia_rebar_splice_attr_t&, int value);

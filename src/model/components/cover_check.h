#pragma once

// Do the bars of concrete parts lie deep enough behind each face, and inside at all? What is missing goes into a log, and into the history
// of all checks.

#include "corpa/records/object.h"
#include "geometry/plain.h"

int coverCheckRun();  // the selected parts; 1 when a bar lacks cover or goes on beyond the concrete

// Sides from 1: start, end, left, right, top, bottom, in this order also the required covers.
const char* coverCheckSideName(int side);  // "START"; "" for others
bool coverCheckIsConcretePart(int object);

enum coverVerdict_e {
    coverIsEnough,
    coverHasStarters,  // bars only go on beyond a face, to be lapped there: meant, or not
    coverIsShort,
};
coverVerdict_e coverCheckPart(int part);
Ids_t coverCheckBarsTooNear(int part);  // to a face, but not those that end in it: a joint may come there. Logs nothing
bool coverCheckLacksBeyond(int rebar);  // cover that another part asks for, into which it reaches. Logs nothing

// For the clash check
bool coverCheckRebarExtent(int object, geometry::Extrema_c& box);  // of the bars themselves, with room around them
bool coverCheckIsNearer(int rebar, int part, double cover);        // to a face of that concrete than this. Starters go on out of theirs
// Nearer than the tolerance: 1, else 0; -1 when the pair isn't tested. Tolerances for two bars, and for a bar with something else.
int coverCheckPairDistance(int a, int b, int code, double rebarTolerance, double otherTolerance, bool isCoverTested);

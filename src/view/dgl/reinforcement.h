#pragma once

// Reinforcing bars in 3-D views. Answers are 1 when done, 0 when not.

class coRebar_c;
struct BarLine_s;
struct db_splice_s;
struct glObject_t;

using dglDrawBars_t = int (*)(coRebar_c&, glObject_t&, int material);

int dglCompileReinforcement(coRebar_c&, int world, dglDrawBars_t);          // that is called only when the view has no bars of it yet
int dglDrawBarPolylines(coRebar_c&, glObject_t&, int material);             // the usual one, with the markers of splices
int dglAddBarPath(const BarLine_s&, int index, int material, glObject_t&);  // points in the current system

bool dglIsSpliceRepresented(const db_splice_s&);   // false: the representation hides it, or both of its bars
void dglDrawSpliceMarkers(int splice, int world);  // the sleeves of a coupling at the ends of its bars, in place of those before

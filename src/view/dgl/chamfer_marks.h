#pragma once

// Marks at the corners of plates and polybeams, by which their chamfers are picked. Each corner is a piece of the part, numbered from 1.

#include "geometry/plain.h"
#include "view/dgl/view_colors.h"

struct db_part_s;

bool dglDisplayChamfers();

// Points are in the part's system, which is the current one. Only that fraction of the way is marked.
void dglAddChamferLine(glObject_t&, glPart_t, Vector_c from, Vector_c to, double fraction, int material);
void dglAddChamferRectangle(glObject_t&, glPart_t, Vector_c from, Vector_c to, double fraction, double width, bool flip, int material);

void dglDrawPartChamferMarks(const db_part_s& polybeam, glObject_t&, int material, int layerType);  // lines along both legs of each bend
void dglDrawProfileChamferMarks(const db_part_s& plate, glObject_t&, int material, int layerType);  // rectangles on its edge faces

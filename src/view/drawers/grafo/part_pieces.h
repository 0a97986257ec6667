#pragma once

// The pieces of parts and bolt groups that are picked on their own in 2-D views, numbered from 1: handles, corners, edges.

#include "corpa/objects/geometry.h"

enum drPolybeamFlag_e { POLYBEAM_LINE = 4, POLYBEAM_CORNERS = 8, POLYBEAM_HANDLES = 16 };

// Piece 0: all, the line and the corners into the open segment. Any other: that one, into a segment of its own. 1 when done.
int drDrawPolybeam(int object, int piece, unsigned flags);

int drDrawPartHandle(const db_object_s&, int handle);  // of a part or a bolt group; 0: it has no such handle
int drDrawBoltHandles(const db_object_s&);             // both; 0 for other objects
void drDrawSelectedPartPiece(int object, int piece, int segmentClass);
void drDrawObjectEdges(int object, int type, int piece, int segmentClass, const std::string& profile);  // the profile names it in messages
model::PenLines_s drQueryObjectEdges(const model::OutlineRequest_s&, int segmentClass);

int drDeletePartSegments(const db_object_s&);  // its handles and corners. 1 for beams and polybeams, else 0

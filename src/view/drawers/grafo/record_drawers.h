#pragma once

// What 2-D views show of points, components and cuts, and of themselves. Each draws into the world that is being drawn, in place of what
// it showed of the object before, and answers 1, also for what lies outside the depth of the view.

#include "geometry/plain.h"

struct db_object_s;

int drDrawWorkAreaGrafo();
int drDrawOriginMarkerGrafo();

// Of the record only the common part is used, as it was read.
int drDrawPointGrafo(const db_object_s&);
int drDrawJointGrafo(const db_object_s&);
int drDrawMacroGrafo(const db_object_s&);
int drDrawCutGrafo(const db_object_s&);  // fittings and plane cuts

// Marks of a point. Mode 1: as large in the model as the size says; else a tenth of it, in millimetres on the screen.
void drDrawPointCross(int mode, double size, const Vector_c&);
void drDrawPointSymbol(int mode, double size, const Vector_c&);  // a square, or with QZ_USE_CIRCLE_IN_POINT_SYMBOL a circle
void drDrawCircleMark(int mode, double size, const Vector_c&);
bool drUseCircleInPointSymbol();

bool drBoxInViewDepth(const geometry::Extrema_c&);  // in the system of the view's plane

struct drProjection_t {
    Vector_c point;
    double t = 0, distance = 0;  // from the start: in lengths of the line, and in millimetres
};
drProjection_t drProjectPointOnLine(const Vector_c& start, const Vector_c& end, const Vector_c&);  // all 0 for a line shorter than 1

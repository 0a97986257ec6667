#pragma once

// New views that show certain objects. They answer not 0 when they tried; `view` gets the number of the view, 0 when none was free.

#include <string>

#include "geometry/plain.h"

int diaCreateObjectBasicView(int object, int* view = nullptr);  // with `view` the object is an assembly, here and below
int diaCreatePartFourViews(int object, int (*views)[4] = nullptr);
int diaCreateUndeformedView(int part);
int diaCreateAssemblyUndeformedView(int assembly, int* view);
int diaCreateUndeformedViewFromPoints(const Vector_c (&points)[3]);
int diaCreateUnfoldedView(int part);
int diaCreateProfilePreviewView(int part);
int diaCreateObjectPlaneView(int object, int plane, int* view = nullptr);  // 0 front, 1 top, 2 back, 3 bottom
void diaGetAssemblyViewPlane(int object, int plane, Vector_c (&points)[3], std::string& name, std::string& set);

int diaCreateComponentView(int component);
int diaCreateComponentFourViews(int component);
int diaCreateComponentImaginaryView(int component);

int diaCreateViewByExtrema();  // of all that is selected; the number of the view, 0 none

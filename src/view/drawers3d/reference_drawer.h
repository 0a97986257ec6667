#pragma once

#include "corpa/model/reference_shapes.h"

// One object of a reference model, as piece 1. False also when it lies outside the view's work area.
bool dglDrawReferenceShape(int id, int selectType, const model::ReferenceShape_s&, int world);

#pragma once

// The wizard that makes custom components waits for places in the model. 0: taken.

#include "geometry/plain.h"

int diaCustomObjectSavePosition(const Vector_c&);
int diaCustomObjectSavePositionOne(const Vector_c&);
int diaCustomObjectSavePositionTwo(const Vector_c&);
void diaSetCustomObjectFinishButtonActiveCallback();

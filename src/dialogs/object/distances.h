#pragma once

#include "corpa/records/object.h"

void diaCreateDistancesForSelectedObjects(const Ids_t& picked);  // which bind objects of the edited component to each other
void cmdCreateAutomaticDistances(const Ids_t& picked);

#pragma once

// What is delivered together. An assembly goes with the one that it is in, unless it has a lot of its own.

#include "corpa/records/object.h"

namespace model::objects {

Ids_t Outermost(Ids_t assemblies);                     // each once; what is in another one of them is moved, weighed and counted with that
double WeightInLot(int lot, const Ids_t& assemblies);  // kg, once they are there
double WeightOfLot(int lot);

}  // namespace model::objects

#pragma once

// Which objects carry a position number. Collected in one pass, and anew after the model has changed.

#include <string>
#include <vector>

#include "corpa/model/numbering.h"

namespace model {

Ids_t objectsAt(const Position_s&);  // ascending. Without a text: the number in every series
int countAt(const Position_s&);
int countAt(const Position_s&, int phase);  // assemblies by the phase of their main part
Ids_t objectsOfMark(int object);            // that carry the number of this one, and itself
// That both an assembly and another part have, as their series have one prefix: nobody knows which of them is meant. The main part may be
// called as its assembly, and concrete goes by its cast unit. In natural order.
std::vector<std::string> MarksOfTwoThings();
int firstOfMark(int object);  // that carries the number of this one, and is up to date: the same for all who share the model

}  // namespace model

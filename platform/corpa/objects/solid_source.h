#pragma once

#include "voluma/builder.h"
#include "voluma/form.h"
#include "voluma/query_interface.h"

namespace model::objects {

void GiveSolids();  // makes the model's objects known to the solids library; once
bool DescribeBody(int id, solids::Body_s&, unsigned mode = solids::ModeUsual);  // as it is built, with its cuts; false: it has none
solids::Form_s FormIn(unsigned mode, int part);  // of one that is compared with none: a key that only its present state has
// Holes through a bent part as they are drilled before it is bent: each once for every leg that it goes through.
std::vector<solids::Cut_s> HolesOnFlatPart(int part, std::vector<solids::Cut_s> holes);
int MakeAsMade(int part);   // a shape of it, before it gets its camber or twist; 0: it has none
bool IsSeenFlat(int part);  // its selected shape is the one before it is bent

}  // namespace model::objects

#pragma once

// References that lead back to where they begin. An object is where those are that it lives on, joins or stands under, and all that is
// asked of it is asked of them; so these references lead up, and never round. Internal to the store.

#include "corpa/store/shared.h"

namespace model::store {

bool LeadsUp(std::string_view reference);     // by its name in the record
int32_t FindOwnAncestor(const Rows_s& rows);  // an object that belongs to itself, or to more than any model needs; 0 none

// Takes out of the rows, whose `waysUp` were collected, whatever closes a circle, or makes a way longer than any model needs: of these
// references, and of definitions that contain themselves. The log tells each.
void MendCircles(Rows_s& rows);

}  // namespace model::store

#pragma once

// Pop marks and scribing lines show the workshop where others are welded on. Parts with other marks need other numbers, for
// one file is made for all parts of a number.

#include "corpa/records/object.h"

namespace model {

enum Marks_e { POP_MARKS = 1, SCRIBING_LINES = 2 };

int MarksOfNumbering();                     // those that the last numbering told parts apart by; kept with the model
bool AreMarksNumbered(const Ids_t& parts);  // false: the rules for marks are others now, and parts of one number may differ

}  // namespace model

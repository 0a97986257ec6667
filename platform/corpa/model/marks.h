#pragma once

// Pop marks and scribing lines show the workshop where others are welded on. Parts with other marks need other numbers, for
// one file is made for all parts of a number.

#include <string>
#include <vector>

#include "corpa/records/object.h"

namespace model {

enum Marks_e { POP_MARKS = 1, SCRIBING_LINES = 2 };

int MarksOfNumbering();                     // those that the last numbering told parts apart by; kept with the model
bool AreMarksNumbered(const Ids_t& parts);  // false: the rules for marks are others now, and parts of one number may differ

// Those of the numbers of these parts that numbering will divide, as their parts get different marks by the rules of now
struct DividedNumber_s {
    std::string mark;  // "P/12"
    int parts = 0, numbers = 0;
};
std::vector<DividedNumber_s> NumbersThatMarksDivide(const Ids_t& parts);

}  // namespace model

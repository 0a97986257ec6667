#pragma once

// What is called differently than before, as a user has to mark it on his prints.

#include <map>
#include <string>
#include <vector>

#include "corpa/records/object.h"

namespace model {

using Numbers_t = std::map<int, db_number_s>;  // by object; 0: it had none, or is new

Numbers_t NumbersOfAll();
std::vector<std::string> OtherMarks(const Numbers_t& before);  // "A/1 → A/3 (2 of 5)", in natural order. What it lacks has the marks it had
std::vector<std::string> OtherMarksOfAll(Numbers_t before);    // what it lacks is new

void NoteOtherMarks(std::vector<std::string>);  // of a read-in
std::vector<std::string> TakeOtherMarks();

}  // namespace model

#pragma once

// Phases and lots that two have made under one number, each for objects of his own.

#include <functional>
#include <string>
#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/records/object.h"
#include "corpa/store/store.h"

namespace model {

// Before those of a packet come in: what was made here since the baseline, and nobody else has yet, goes on under free numbers, and its
// objects with it. Of one name they are the same. Answers the rows that have changed.
Ids_t MoveNumbersApart(const store::Store_c& packet, int baselineStamp, std::vector<Conflict_s>& told);

// A copy of this model has taken in phases and lots that were made here, under other numbers. Whoever imports it may take these: then both
// have the same. But lists and NC files that are out tell the old ones, so he is asked, once for each.
class NumbersQuestion_c {  // while one lives
public:
    using Ask_t = std::function<bool(const std::string& numbers)>;  // "Stairs: 2 -> 3, …"
    explicit NumbersQuestion_c(Ask_t);
    ~NumbersQuestion_c();
    NumbersQuestion_c(const NumbersQuestion_c&) = delete;
    NumbersQuestion_c& operator=(const NumbersQuestion_c&) = delete;
};
std::vector<Conflict_s> TakeNumbersOfThere(const store::Store_c& copy);  // before TakeNumbersOfHere

// Another model, before something of it comes in, gets the numbers that its phases and lots have here, or will have: free ones where those
// that it has are taken. Of one name they are the same, and remain so. A comparison changes nothing here.
std::vector<Conflict_s> TakeNumbersOfHere(store::Store_c& other, bool isComparison = false);

}  // namespace model

#pragma once

#include <string>
#include <vector>

namespace model {

// Marks that the last numbering run left to objects that have changed, as nothing else had them: drawings and NC files that were issued
// under them are of the object as it was. In natural order.
std::vector<std::string> GetKeptMarks();
std::vector<std::string> GetOtherMarks();          // that it gave to what had one: "A/1 → A/3 (2 of 5)". None when all was numbered anew
std::vector<std::string> TakeMarksKeptByOthers();  // the same of what others have changed and numbered, of all read-ins since the last call

}  // namespace model

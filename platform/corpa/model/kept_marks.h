#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace model {

// Marks that the last numbering run left to objects that have changed, as nothing else had them: drawings and NC files that were issued
// under them are of the object as it was. In natural order. Without those of which all that has changed is still as it was issued;
// and with those that have become something else by several steps, each of which was less than the tolerance. None: nothing was issued.
// What has the shape that it had may only lie turned over, as after mirroring: then `isSamePiece` is asked, too. None: only the sheet of
// its assembly could tell, and that has become another one, so it is enough to name that.
std::vector<std::string> GetKeptMarks(const std::function<std::optional<bool>(int object)>& isAsIssued,
                                      const std::function<std::optional<bool>(int part)>& isSamePiece);
// Marks that stand for something else now than on issued drawings or in NC files, with both pieces. Each is told once, and not if it is
// among those `told` already, or if what was issued still holds.
std::vector<std::string> GetMarksIssuedForOthers(const std::vector<std::string>& told, const std::function<bool(int object)>& isAsIssued);
std::vector<std::string> GetOtherMarks();          // that it gave to what had one: "A/1 → A/3 (2 of 5)". None when all was numbered anew
std::vector<std::string> TakeMarksKeptByOthers();  // the same of what others have changed and numbered, of all read-ins since the last call

}  // namespace model

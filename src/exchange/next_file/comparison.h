#pragma once

// One file against what stands here.

#include <algorithm>
#include <array>
#include <map>
#include <ranges>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "exchange/api/file_names.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/words.h"

namespace next_file {

using Taken_t = std::array<bool, End>;  // what the engineer has changed
constexpr size_t fewestAlike = 3;       // less are so by chance

using GuidsByContent_t = std::unordered_map<std::string, std::string>;
struct FromFile_s {
    std::string content, mark;  // of what stands for it in the model
    std::string line;           // and its profile, if it is a straight member
    qzCalled_s called;
};

// Ids of parts here but for `moved`, which has pairs: a part of the file, and what it was.
struct Comparison_s {
    std::unordered_set<int> staying, changedHere, agreed;  // agreed: both have changed them alike
    Ids_t movedHere, equal, deleted, outdated;             // equal: of the file, and gone again
    std::vector<std::string> namesOfDeleted;
    using Ends_t = std::vector<std::pair<Line_t, int>>;  // where the file has those of parts here
    Ends_t leftAsHere, reshaped;                         // as the user has made them, or by the file
    std::vector<std::pair<int, int>> moved;
    std::map<int, Taken_t> taken;  // what the engineer has changed, by parts of the file
    struct Beside_s {
        int earlier;
        Taken_t own, his;  // what only the user has changed, and only the engineer
    };
    std::map<int, Beside_s> beside;            // parts of the file that come beside what they were: both have changed the same
    Ids_t changed, unchanged;                  // unchanged: by the engineer
    Ids_t calledHere;                          // and otherwise by him
    Ids_t along, apart, broughtBack;           // new ones: beside parts that stand elsewhere here, or for some that were deleted
    Ids_t inOthers;                            // new ones, lengthwise in earlier members
    size_t renamed = 0;                        // but else equal
    std::unordered_map<int, FromFile_s> told;  // by what stands for it here
    GuidsByContent_t guids;
    std::map<int, std::string> ofConnections;  // plates of the file, and the GUIDs of those that have them here
    std::string file;
    size_t furtherPieces = 0;  // among `deleted`: more than one of a part
    bool hasSome = false;      // of that file: what has changed, as a rule
    bool isFew = false;        // what stands for it here, which may be so by chance
    bool isVague = false;      // whether what lies near an earlier part is that one
    bool hasHadLast = true;    // its sender the last export; else the files have crossed in the mail,
    int lastHad = 0;           // and he had this one, or 0: none

    bool hasMembers = false;  // then plates don't count: connections may have brought them since
    size_t Count(const auto& ids) const {
        return size_t(std::ranges::count_if(ids, [this](int id) { return !hasMembers || !models().IsPlate(id); }));
    }
    void Note(const FromFile_s& one, int standing) {
        for (const std::string& known : {one.content, one.line})
            if (!known.empty()) guids[known] = models().GetGuidText(standing);
    }
    size_t CountStanding() const { return Count(std::views::values(moved)) + Count(staying); }
};

}  // namespace next_file

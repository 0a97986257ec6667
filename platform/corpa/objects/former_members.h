#pragma once

// Members as they were before a change. Who takes something along with them, or tells what they have left behind, compares.

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <span>

#include "corpa/records/part.h"
#include "corpa/store/journal.h"

namespace model::objects {

struct MemberState_s {
    std::shared_ptr<const db_part_s> part;  // null: it is no part, or one of a connection
    Vector_c start, end;
};
MemberState_s MemberNow(int id);

class FormerMembers_c {
public:
    // Those that this change gives another section or place. The first one of each counts.
    void Note(const store::Change_s&, const std::function<bool(int)>& concerns = {});
    MemberState_s Then(int id) const;  // one that hasn't changed: as it is

    std::map<int, MemberState_s> all;
};

Ids_t MembersChangedBy(std::span<const store::Change_s>);         // that were there before, and still are
std::set<int> ComponentsRunIn(std::span<const store::Change_s>);  // again, and have made their parts anew
bool HaveMovedAlike(std::span<const store::Change_s>);            // all of these by the same way

}  // namespace model::objects

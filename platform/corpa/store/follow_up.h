#pragma once

// Changes that nobody makes himself, because they follow from the work before, as when an analysis model takes in new parts.

#include <cstdint>
#include <functional>
#include <set>

#include "corpa/store/store.h"

namespace model::store {

class FollowUpScope_c {  // what changes while it lives is undone and repeated with the last step; in an open step it belongs to that one
public:
    explicit FollowUpScope_c(Store_c&);
    ~FollowUpScope_c();
    FollowUpScope_c(const FollowUpScope_c&) = delete;
    FollowUpScope_c& operator=(const FollowUpScope_c&) = delete;

private:
    Store_c& store;
    const bool isInStep;
};

// What an editor made for itself and took away at its end leaves the steps: undo would bring it back without its editor. Asked for each
// change, the oldest first.
void ForgetInSteps(Store_c&, const std::function<bool(const Object_s&)>& isGone);

// What has come since the save point is the work of others, which nobody undoes. Of the steps before it those remain that were made after
// the last one that has to do with it, or with `others`.
void KeepOwnSteps(Store_c&, int mark, const std::set<int32_t>& others);

}  // namespace model::store

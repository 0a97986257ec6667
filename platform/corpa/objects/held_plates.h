#pragma once

// Gratings and other plates that lie on members, and whether they still do when a user or a file has changed these.

#include <map>
#include <unordered_set>
#include <utility>

#include "corpa/records/object.h"

namespace model::objects {

class HeldPlates_c {
public:
    HeldPlates_c() = default;
    HeldPlates_c(const std::unordered_set<int>& changing, const std::unordered_set<int>& beside);
    Ids_t Hanging() const;  // by one of their edges

private:
    std::map<int, std::vector<size_t>> edges;  // that lay on what changes
};

}  // namespace model::objects

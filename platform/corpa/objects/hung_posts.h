#pragma once

// Posts that hang from what lies above them, as those of a platform under a girder do, and whether anything still holds them when that is
// gone.

#include <unordered_set>

#include "corpa/records/object.h"

namespace model::objects {

bool HangsFromAbove(int post);  // nothing lies under it, and what it carries reaches no ground either but by such posts

class HungPosts_c {
public:
    HungPosts_c() = default;
    HungPosts_c(const std::unordered_set<int>& changing, const std::unordered_set<int>& beside);
    Ids_t Hanging() const;

private:
    Ids_t posts;  // at what changes, and held then, directly or through others
};

}  // namespace model::objects

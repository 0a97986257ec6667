#pragma once

// How the model stood before a change that has just been made: what was there then can be measured as it was, whoever has changed it.

#include <memory>
#include <span>
#include <vector>

#include "corpa/store/store.h"

namespace model::store {

class FormerRows_c {  // while it lives, the rows stand as before these changes. No listener hears of it, and nothing may change meanwhile
public:
    FormerRows_c(Store_c&, std::span<const Change_s>);  // as OnCommit tells them
    ~FormerRows_c();
    FormerRows_c(const FormerRows_c&) = delete;
    FormerRows_c& operator=(const FormerRows_c&) = delete;
    static uint64_t Number();  // another one for each, while it lives; else 0

private:
    Store_c& store;
    struct Row_s {
        int32_t id, type;
        std::shared_ptr<const Object_s> now;
    };
    std::vector<Row_s> rows;
};

}  // namespace model::store

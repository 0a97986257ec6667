#pragma once

// What objects need beside themselves when they come from another model: the dialogs of their components with what was saved of
// them, and entries of its catalogs.

#include <cstdint>
#include <map>
#include <string>
#include <vector>

class shrOtherModel_c {  // made before they come
public:
    explicit shrOtherModel_c(std::string folder);
    void Finish(const std::vector<int>& objects) const;  // takes the dialogs, and tells what this model lacks or has otherwise

private:
    const std::string folder;
    const std::map<int, int64_t> before;  // definitions, with the time of their last change
};

#pragma once

// What the profiles looked like when numbers were last given. It is kept with the model: a catalog may change while another model is open.
// Only for the sources of this folder.

#include <map>
#include <string>
#include <unordered_map>

namespace model {

class NumberedSections_c {
public:
    NumberedSections_c();
    bool HasChanged(const std::string& profile);  // since then; false also for one that is new in the model
    void Store() const;                           // those that were asked for, as they look now

private:
    std::map<std::string, std::string> shapes;
    std::unordered_map<std::string, bool> asked;
    const std::pair<const std::string, bool>* last = nullptr;  // neighbours mostly have the same
};

}  // namespace model

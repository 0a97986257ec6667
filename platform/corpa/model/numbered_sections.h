#pragma once

// What the profiles looked like when numbers were last given. It is kept with the model: a catalog may change while another model is open.
// Only for the sources of this folder.

#include <algorithm>
#include <map>
#include <string>
#include <unordered_map>

namespace model {

class NumberedSections_c {
public:
    NumberedSections_c();
    bool HasChanged(const std::string& profile);                       // since then; false also for one that is new in the model
    bool AnyProfile(bool (*test)(const std::string& profile)) const {  // of those that were asked for
        return std::ranges::any_of(asked, [test](const auto& one) { return test(one.first); });
    }
    void Store() const;  // these, as they look now

private:
    std::map<std::string, std::string> shapes;
    std::unordered_map<std::string, bool> asked;
    const std::pair<const std::string, bool>* last = nullptr;  // neighbours mostly have the same
};

}  // namespace model

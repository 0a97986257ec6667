#pragma once

// Parts that a firm always makes alike keep their marks in a model of their own, which QZ_STD_PART_MODEL names. A part that numbering finds
// equal to one of them, under the same settings, gets its mark.

#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <utility>

#include "corpa/records/object.h"

namespace model {

class StandardParts_c {
public:
    static std::shared_ptr<const StandardParts_c> Read();  // none without the option; null: the model can't be read
    static std::string Version();                          // changes with the option and the model; empty without the option

    bool IsEmpty() const { return byKey.empty(); }
    const db_number_s* Find(const std::string& key) const;  // by what numbering compares; null: no standard part
    bool Has(const std::string& prefix, int number) const { return marks.contains({prefix, number}); }

private:
    std::unordered_map<std::string, db_number_s> byKey;
    std::set<std::pair<std::string, int>> marks;
};

}  // namespace model

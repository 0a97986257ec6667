#pragma once

// Lists of objects in a model and in a copy that comes back into it: the parts of an analysis model, the objects of a task. What only one
// of both has stays listed, or comes into the list, whoever's list holds. Only for the sources of this folder.

#include <map>
#include <memory>
#include <string>

#include "corpa/model/transfer.h"
#include "corpa/store/store.h"

namespace model {

class ListsOfBoth_c {
public:
    explicit ListsOfBoth_c(const store::Store_c& copy);  // before anything comes

    // Both list the same of what both have.
    bool AreAlike(const store::Object_s& present, const store::Object_s& incoming, const std::string& field) const;
    void Join(const Transfer_s& came) const;

private:
    const store::Store_c& copy;
    std::map<int, std::shared_ptr<const store::Record_s>> before;
};

}  // namespace model

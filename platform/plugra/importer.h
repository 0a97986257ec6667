#pragma once

// The base of importers that ask what to do with names that exist already.

#include <string>
#include <vector>

struct ImportSelection {
    std::string kindName, name;
    bool exists = false;
    int decision = -1;    // -1 open, 0 leave, 1 merge, 2 replace
    bool isSame = false;  // what exists has the same values
};

class ImporterComponent_i {  // of batch importers; the order is fixed
public:
    virtual ~ImporterComponent_i() = default;
    virtual bool Import(const std::vector<ImportSelection>&) = 0;
    virtual std::vector<ImportSelection> GetSelections() = 0;
};

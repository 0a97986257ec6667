#pragma once

#include <string>
#include <variant>

#include "base/options/opt_tables.h"
#include "tables/tabra.h"

struct optOptionMapItem_t {
    optType_e type;
    optLevel_e level = optSystem;
    std::string defaultText;
    std::string descriptionKey;
    int scope = 1;
    bool isHidden = false;
    bool affectsNumbering = false;
    optUndefined_e undefinedMode = optAlwaysDefined;
    bool isOfDialogTable = false;

    int usageCount = 0;                                                     // reads that the cached value could not answer
    std::variant<std::monostate, bool, int, double, std::string> cached{};  // the last value read, in the form that was asked for
};

class OptionsDbf_c : public tabra::FastMap_c<optOptionMapItem_t> {};  // all options by name, in the order of registration

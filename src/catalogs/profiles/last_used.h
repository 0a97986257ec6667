#pragma once

// The profiles last chosen in this model, at most 15, the newest first. The model keeps them.

#include "dialogs/controls/list_controls.h"

class diaLastUsedProfileOptionMenuControl_ci : public diaCommonStringOptionMenuControl_ci {
public:
    explicit diaLastUsedProfileOptionMenuControl_ci(const DString_c& name);

    bool AddLastUsed(const std::string& label, const std::string& value);  // false when it is there already: then it keeps its place
    void Show(const std::string& value);                                   // the list, and this one chosen if it is there, else a blank

private:
    std::string key;  // of the model
};

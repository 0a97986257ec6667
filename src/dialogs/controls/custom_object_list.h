#pragma once

#include "dialogs/controls/list_controls.h"

// The names of the model's custom components, in the dialog that saves one under a new name.
class diaCustomObjectListControl_ci : public diaCommonListControl_ci {
public:
    using diaCommonListControl_ci::diaCommonListControl_ci;

    bool Fill();  // connections first, then macros; an item's id is its place in the names, from 1. True

protected:
    std::vector<DString_c> m_Names;
};

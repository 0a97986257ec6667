#pragma once

// Which class serves which dialog: dialog_factories.inc. The source of a class says that it exists, outside any namespace; the class
// itself may stand in an unnamed one:
//
//     DIA_FACTORY(diaGrid_ci);  // constructed with (const DString_c& name, const DString_c& definition)

#include <string>

#include "base/tools/dstring.h"

class diaCommonDialog_ci;
class diaDialogManager_c;

void diaRegisterDialogFactories(diaDialogManager_c*);

#define DIA_FACTORY(class)                                                                            \
    diaCommonDialog_ci* dia_factory_##class(const std::string& dialog, const DString_c& definition) { \
        return new class(DString_c(dialog), definition);                                              \
    }                                                                                                 \
    static_assert(true)

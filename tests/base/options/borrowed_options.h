#pragma once

#include "ambra/options.h"
#include "base/options/opt_options.h"

// For fixtures that start and close the process's one option store. A System of an earlier test may have opened it, and closes it when the
// program ends: then the store is left open, with its defaults.
class BorrowedOptions {
public:
    ~BorrowedOptions() {
        if (wasOpen) optOptions_c::Get().Initialise("");
    }

private:
    const bool wasOpen = environment::Options(environment::System) != nullptr;
};

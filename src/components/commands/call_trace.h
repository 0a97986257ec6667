#pragma once

// The variable XC_PIPETEST (Y…) has the calls that ask for geometry printed, before and after they run: to test what a component
// application or an exchange format gets.

#include <cstdio>
#include <cstdlib>

#include "geometry/plain.h"

inline bool ucmdIsTraced() {
    const char* const wanted = std::getenv("XC_PIPETEST");
    return wanted && *wanted == 'Y';
}

inline void ucmdPrintPoint(const char* label, const Vector_c& p) { std::printf("%s x y z: %f  %f  %f\n", label, p.x, p.y, p.z); }

template <class Print, class Run>
int ucmdTraced(const char* operation, Print printArguments, Run run) {
    if (!ucmdIsTraced()) return run();
    int result = 0;
    for (const char* const moment : {"BEFORE (SLAVE): ", "AFTER (SLAVE): "}) {
        if (*moment == 'A') result = run();
        std::printf("%s%s\n", moment, operation);
        printArguments();
        std::printf("retval: %d\n", result);
    }
    return result;
}

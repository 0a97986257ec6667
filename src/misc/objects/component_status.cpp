#include "misc/objects/component_status.h"

namespace {
unsigned status = 0;
}

int jointStatusAddBits(unsigned bits) {
    status |= bits;
    return 1;
}

int jointStatusReset() {
    status = 0;
    return 1;
}

unsigned jointStatusGet() { return status; }

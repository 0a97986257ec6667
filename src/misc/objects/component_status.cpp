#include "misc/objects/component_status.h"

namespace {
unsigned status = 0;
}

int jointStatusAddBits(unsigned bits) { return status |= bits, 1; }
int jointStatusReset() { return status = 0, 1; }
unsigned jointStatusGet() { return status; }

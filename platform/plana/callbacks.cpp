/*
 * Keeps the address of the callback object registered last, which must outlive its use, and
 * answers with a neutral one before that.
 */
#include "plana/callbacks.h"

#include "plana/startup.h"

namespace drawings {

namespace {

DrawingsCB_i neutral;
DrawingsCB_i* registered = nullptr;

}  // namespace

bool Register(DrawingsCB_i& object) {
    registered = &object;
    return true;
}

DrawingsCB_i& callbacks() { return registered ? *registered : neutral; }

}  // namespace drawings

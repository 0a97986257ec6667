/*
 * Runs a deed and turns bad_alloc and length_error into a log line, a call to the handler and
 * false; other exceptions pass through to the caller.
 */
#include "fenestra/guard.h"

#include <new>
#include <stdexcept>

#include "fundora/log.h"

namespace fenestra {

namespace {
void (*memoryHandler)() = nullptr;
}

void SetMemoryHandler(void (*handler)()) { memoryHandler = handler; }

bool Guarded(const std::function<void()>& deed) {
    try {
        deed();
        return true;
    } catch (const std::bad_alloc&) {
    } catch (const std::length_error&) {  // more than any memory could hold
    }
    logText(2, "Error: there is not enough memory\n");
    if (memoryHandler) memoryHandler();
    return false;
}

}  // namespace fenestra

#pragma once

// While a question, a file box or a chooser waits for its user, a toolkit may run a loop of its own, without idle calls.

#include "fenestra/services.h"

fnk_error das_setaskinghandler(void (*handler)());  // called a few times a second meanwhile

namespace fenestra {

void ServeWhileAsking();  // by the presenter

}  // namespace fenestra

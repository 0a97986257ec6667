/*
 * Formats printf-style messages into a buffer of just their length and hands them to one
 * replaceable handler, which writes to standard error at first.
 */
#include "ulmen/display.h"

#include <cstdarg>
#include <cstdio>
#include <vector>

namespace {

int PrintError(const char* text) { return std::fputs(text, stderr) >= 0; }

kitDisplayHandler_t handler = PrintError;

}  // namespace

int kitSetDisplayHandler(kitDisplayHandler_t wanted) {
    handler = wanted ? wanted : PrintError;
    return 1;
}

int kitDisplay(const char* format, ...) {
    va_list arguments, again;
    va_start(arguments, format);
    // Measuring the length uses up `arguments`, so the writing pass needs its own copy.
    va_copy(again, arguments);
    std::vector<char> text(std::vsnprintf(nullptr, 0, format, arguments) + 1);
    std::vsnprintf(text.data(), text.size(), format, again);
    va_end(again);
    va_end(arguments);
    return handler(text.data());
}

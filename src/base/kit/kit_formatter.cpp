/*
 * Leads the kit's callback type to the matching step; an unknown type is logged and answers null.
 */
#include "base/kit/kit_formatter.h"

#include "fundora/log.h"

const void* kitFormatter_c::Format(int callbackType) {
    switch (callbackType) {
        case 1: return FormatValue();
        case 2: return ParseValue();
        case 3: return AcceptValue();
    }
    logPrintf(1, "Illegal callback type: %d\n", callbackType);
    return nullptr;
}

#include "fundora/pending_call.h"
#include "groups/object_colors.h"

std::function<void(bool)> diaReprMakeEightColorsListener() {
    return pendingCall("diaReprMakeEightColorsListener"), [](bool) {};
}

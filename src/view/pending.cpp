#include "fundora/pending_call.h"
#include "view/dgl/view_colors.h"
#include "view/selection/selection_table.h"

void selt_init() { pendingCall("selt_init"); }
std::function<void(bool)> dglMakeEightColorsListener() {
    return pendingCall("dglMakeEightColorsListener"), [](bool) {};
}

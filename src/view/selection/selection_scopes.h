#pragma once

// Around work that selects many objects.

#include "base/options/opt_options.h"
#include "fundora/cancel.h"
#include "view/dgl/world_contexts.h"

class seltSharedContexts_c {  // drawers read the settings of each view once
public:
    seltSharedContexts_c() : before(dglSetStaticWorldContexts(1)) {}
    ~seltSharedContexts_c() { dglSetStaticWorldContexts(before); }
    seltSharedContexts_c(const seltSharedContexts_c&) = delete;
    seltSharedContexts_c& operator=(const seltSharedContexts_c&) = delete;

private:
    int before;
};

class seltCancelDialog_c {  // appears when the work takes longer than the user wants to wait
public:
    seltCancelDialog_c() {
        const int delay = optOptions_c::Get().GetInt("QZ_OBJECT_SELECTION_CONFIRMATION");
        cncl_display_cancel_dialog(delay > 0 ? delay : 2000);
    }
    ~seltCancelDialog_c() { cncl_delete_cancel_dialog(); }
    seltCancelDialog_c(const seltCancelDialog_c&) = delete;
    seltCancelDialog_c& operator=(const seltCancelDialog_c&) = delete;
};

#pragma once

#include "fundora/pending_watch.h"

// Lives while a menu entry or a button calls the operation that it stands for. When that turns out not to be built, the user is told.
class msgOwnWork_c : public PendingWatch_c {
public:
    using PendingWatch_c::PendingWatch_c;
    ~msgOwnWork_c();
};

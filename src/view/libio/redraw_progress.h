#pragma once

// Tells how far the views are while many objects change in them. A box of the command that changes them has a bar of its own.

#include <algorithm>
#include <cstddef>

#include "fundora/cancel.h"

enum ioCancel_e {
    IO_MUST_END,    // the views have to show what the model holds
    IO_MAY_CANCEL,  // the caller asks cncl_cancel_pressed
};

class ioRedrawProgress_c {
public:
    explicit ioRedrawProgress_c(size_t all, ioCancel_e cancel = IO_MUST_END)
        : step(std::max<size_t>(all / 100, 1)), isTold(all >= 2000 || cancel == IO_MAY_CANCEL), isInside(cncl_is_displayed()) {
        constexpr size_t many = 50'000;  // of so many it is known to last
        if (isTold)
            cncl_display_cancel_dialog(all > many ? 500 : 1000, "albl_Drawing_the_view", {},
                                       cancel == IO_MUST_END ? "cancel_button_hidden" : "", {}, 1);
    }
    ~ioRedrawProgress_c() {
        if (isTold) cncl_delete_cancel_dialog();
    }
    ioRedrawProgress_c(const ioRedrawProgress_c&) = delete;
    ioRedrawProgress_c& operator=(const ioRedrawProgress_c&) = delete;

    void Tell(size_t done) const {
        if (!isTold || done % step) return;
        if (isInside)
            cncl_cancel_pressed();  // which keeps it alive
        else
            cncl_set_progress_pos(1, static_cast<int>(std::min<size_t>(done / step, 100)));
    }

private:
    const size_t step;
    const bool isTold, isInside;
};

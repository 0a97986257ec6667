#pragma once

// Tells how far the views follow a change of many objects. Without a cancel button: they have to show what the model holds.

#include <cstddef>

#include "fundora/cancel.h"

class ioRedrawProgress_c {
public:
    explicit ioRedrawProgress_c(size_t all) : all(all) {
        if (all >= many) cncl_display_cancel_dialog(2000, "albl_Drawing_the_view", {}, "cancel_button_hidden", {}, 1);
    }
    ~ioRedrawProgress_c() {
        if (all >= many) cncl_delete_cancel_dialog();
    }
    ioRedrawProgress_c(const ioRedrawProgress_c&) = delete;
    ioRedrawProgress_c& operator=(const ioRedrawProgress_c&) = delete;

    void Tell(size_t done) const {
        if (all >= many && done % (many / 10) == 0) cncl_set_progress_pos(1, static_cast<int>(100 * done / all));
    }

private:
    static constexpr size_t many = 2000;
    const size_t all;
};

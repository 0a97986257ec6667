#pragma once

// Long work that the user can stop. Its dialog appears only when the work lasts.

#include <algorithm>
#include <string_view>

#include "fundora/cancel.h"

class Progress_c {
public:
    explicit Progress_c(std::string_view message, size_t steps = 1) : steps(steps) {
        cncl_display_cancel_dialog(1000, message, {}, {}, {}, 1);
    }
    ~Progress_c() { cncl_delete_cancel_dialog(); }
    Progress_c(const Progress_c&) = delete;
    Progress_c& operator=(const Progress_c&) = delete;

    void Begin(size_t count) {
        steps = count;
        done = 0;
    }
    bool Next() {  // before each step. False: the user has cancelled
        const int percent = static_cast<int>(100 * std::min(done++, steps) / std::max<size_t>(steps, 1));
        if (percent != shown) cncl_set_progress_pos(1, shown = percent);
        return !IsCancelled();
    }
    bool Reach(size_t step, size_t count) {  // for who counts elsewhere
        steps = count;
        done = step;
        return Next();
    }
    static bool IsCancelled() { return cncl_cancel_pressed(); }

private:
    size_t steps, done = 0;
    int shown = 0;
};

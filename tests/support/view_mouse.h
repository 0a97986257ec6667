/*
 * Turns a test's mouse actions into pointer events for the first window of a view. Move remembers
 * the pixel, and the other events happen at that pixel, so a Move or Click comes before a Press or
 * Wheel. At gives the pixel for a point of the model.
 */
#pragma once

#include <gtest/gtest.h>

#include <cmath>

#include "fenestra/drive.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/table/application_window.h"

// A user's mouse in a 3-D view. It leaves the window at its end.
class ViewMouse {
public:
    using Input_t = fenestra::drive::PointerInput_s;
    // Left and Middle are passed as the button; Shift and Control are combined in keys, which goes
    // along with each event until the test changes it.
    enum { Left = 1, Middle = 2, Shift = 4, Control = 8 };

    struct Pixel_s {
        int x, y;
        Pixel_s By(int right, int down) const { return {x + right, y + down}; }
    };

    explicit ViewMouse(int view) : view(view), workarea(applGetViewFirstWindowName(view)) {}
    ~ViewMouse() { Leave(); }

    // Takes a copy, because the conversion replaces the model point by its window position. floor
    // keeps pixels even across zero: -0.5 becomes -1, where a plain cast gives 0.
    Pixel_s At(Vector_c point) const {
        EXPECT_TRUE(glModelPointToWindow(*glSelectWindowRow(view), point));
        return {int(std::floor(point.x)), int(std::floor(point.y))};
    }

    void Move(Pixel_s to) {
        at = to;
        Send(Input_t::Move);
    }
    void Press(int button = Left) { Send(Input_t::Press, button); }
    void Release(int button = Left) { Send(Input_t::Release, button); }
    // A notch counts 120, so Wheel(-2) sends -240.
    void Wheel(int notches) { Send(Input_t::Wheel, 0, 120 * notches); }
    void Leave() { Send(Input_t::Leave); }
    void Click(Pixel_s on, int button = Left) {
        Move(on);
        Press(button);
        Release(button);
    }
    void Drag(Pixel_s from, Pixel_s to, int button = Left) {
        Move(from);
        Press(button);
        // Ten steps, as a hand would move. Multiplying before dividing makes the last step end
        // exactly on the target: for 25 pixels the offsets are 2, 5, 7 and so on up to 25.
        for (int i = 1; i <= 10; ++i) Move(from.By((to.x - from.x) * i / 10, (to.y - from.y) * i / 10));
        Release(button);
    }

    int keys = 0;

private:
    void Send(Input_t::Kind_e kind, int button = 0, int delta = 0) const {
        fenestra::drive::Pointer(workarea, {kind, at.x, at.y, button, keys, delta});
    }

    const int view;
    const std::string workarea;
    Pixel_s at{};
};

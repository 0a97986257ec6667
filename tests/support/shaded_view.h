#pragma once

#include <array>
#include <functional>
#include <string>
#include <vector>

#include "geometry/plain.h"

struct dia_view1_dialog_t;

// A rendered 3-D view of the open model, oblique, with the whole model in it and without grids. Its number.
int openShadedView(const std::function<void(dia_view1_dialog_t&)>& change = {});
void lookAt(int view, const Vector_c& centre, const Vector_c& direction, double millimetresPerPixel);

struct ViewPicture {
    explicit ViewPicture(
        int view);  // as its window shows it; kept as <name of the test>.png when the variable KEEP_PICTURES names a folder
    friend bool operator==(const ViewPicture&, const ViewPicture&) = default;

    using Pixel_t = std::array<unsigned char, 3>;
    Pixel_t At(int x, int y) const { return pixels[y * width + x]; }
    Pixel_t Middle() const { return At(width / 2, height / 2); }

    struct Difference_s {
        int pixels = 0, width = 0, height = 0;  // how many, and the rectangle around them
    };
    Difference_s From(const ViewPicture& other) const;

    int width = 0, height = 0;
    std::vector<Pixel_t> pixels;
};

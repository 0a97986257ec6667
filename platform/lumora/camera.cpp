/*
 * Derives the axes of a view and the size of its pixels from a camera and a rectangle, and
 * converts between model points, pixels, bounding planes and a matrix. The constructor prepares
 * all that the other methods read. In perspective, lengths for a pixel are multiplied by the
 * depth; in a parallel view they are the same everywhere.
 */
#include "lumora/camera.h"

#include <cmath>
#include <numbers>

#include "geometry/vector_math.h"

namespace lumora {

using geometry::Cross;
using geometry::Dot;
using geometry::Length;
using geometry::Normalised;

Projector_c::Projector_c(const Camera_s& c, int l, int t, int w, int h)
    : position(c.position),
      direction(Normalised(c.direction)),
      isPerspective(c.projection == 1),
      left(l),
      top(t),
      width(std::max(w, 1)),
      height(std::max(h, 1)) {
    right = Cross(direction, c.up == DxPoint_s{} ? DxPoint_s{0, 0, 1} : c.up);
    // An up vector along the view direction gives no right side. The y axis replaces it, or the z
    // axis when the view itself runs nearly along y.
    if (Length(right) < 1e-9) right = Cross(direction, std::abs(direction.y) < 0.9 ? DxPoint_s{0, 1, 0} : DxPoint_s{0, 0, 1});
    right = Normalised(right);
    up = Cross(right, direction);
    const double half = c.fieldOfView * std::numbers::pi / 360;  // the field of view belongs to the larger side
    // With 60 degrees and 800 by 600 pixels: 2 * tan(30°) / 800, about 0.00144 at depth 1 and ten
    // times that at depth 10.
    pixel = isPerspective ? 2 * std::tan(half) / std::max(width, height) : c.scale;
}

DxPoint_s Projector_c::ToScreen(DxPoint_s p) const {
    const DxPoint_s d = p - position;
    const double depth = Dot(d, direction), size = isPerspective ? pixel * depth : pixel;
    return {left + width / 2.0 + Dot(d, right) / size, top + height / 2.0 - Dot(d, up) / size, depth};
}

void Projector_c::ToWorld(double x, double y, DxPoint_s* on, DxPoint_s* way) const {
    const DxPoint_s off = right * ((x - left - width / 2.0) * pixel) + up * ((top + height / 2.0 - y) * pixel);
    *on = isPerspective ? position : position + off;
    *way = isPerspective ? Normalised(direction + off) : direction;
}

void Projector_c::Step(DxPoint_s at, DxPoint_s* toRight, DxPoint_s* upwards) const {
    const double size = isPerspective ? pixel * std::max(Dot(at - position, direction), 0.0) : pixel;
    *toRight = right * size;
    *upwards = up * size;
}

DxPlane_s Projector_c::moved(DxPlane_s q, double pixels) const {
    const double way = pixels * pixel * Length(DxPoint_s{q.a, q.b, q.c});
    if (!isPerspective) return {q.a, q.b, q.c, q.d + way};
    // Adds way times the depth of a point to the plane's value, so the shift is nothing at the
    // camera and the same number of pixels at each depth.
    return {q.a + way * direction.x, q.b + way * direction.y, q.c + way * direction.z, q.d - way * Dot(direction, position)};
}

Volume_s Projector_c::VolumeOf(const DxRectangle_s& r) const {
    const auto side = [this](DxPoint_s n, double pixels) { return moved({n.x, n.y, n.z, -Dot(n, position)}, pixels); };
    const double x = left + width / 2.0, y = top + height / 2.0;
    return {{side(right, x - r.left), side(-right, r.right - x), side(-up, y - r.top), side(up, r.bottom - y)}};
}

Volume_s Projector_c::Widened(Volume_s volume, double pixels) const {
    for (DxPlane_s& q : volume.planes) q = moved(q, pixels);
    return volume;
}

void Projector_c::Matrix(int pictureWidth, int pictureHeight, double near, double far, float out[16]) const {
    std::fill_n(out, 16, 0.0f);
    out[0] = float(2 / (pictureWidth * pixel));
    out[5] = float(2 / (pictureHeight * pixel));
    float* const divisor = out + (isPerspective ? 8 : 12);  // the column that w comes from
    // The middle of the rectangle in clip space: left 0 and width 400 in a picture of 800 give
    // -0.5.
    divisor[0] = float((2.0 * left + width) / pictureWidth - 1);
    divisor[1] = float(1 - (2.0 * top + height) / pictureHeight);
    divisor[3] = 1;
    // Depth counts positive away from the camera; near becomes -1 and far 1.
    out[10] = float((isPerspective ? far + near : 2) / (far - near));
    out[14] = float(-(isPerspective ? 2 * far * near : far + near) / (far - near));
}

}  // namespace lumora

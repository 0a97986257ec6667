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
    if (Length(right) < 1e-9) right = Cross(direction, std::abs(direction.y) < 0.9 ? DxPoint_s{0, 1, 0} : DxPoint_s{0, 0, 1});
    right = Normalised(right);
    up = Cross(right, direction);
    const double half = c.fieldOfView * std::numbers::pi / 360;  // the field of view belongs to the larger side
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
    *toRight = right * size, *upwards = up * size;
}

void Projector_c::Matrix(DxPoint_s origin, double near, double far, float out[16]) const {
    const DxPoint_s d = origin - position;
    const DxPoint_s axes[]{right, up, direction};
    double eye[3][4];  // the point in the camera's system
    for (int i = 0; i < 3; ++i) eye[i][0] = axes[i].x, eye[i][1] = axes[i].y, eye[i][2] = axes[i].z, eye[i][3] = Dot(d, axes[i]);
    const double sx = 2 / (width * pixel), sy = 2 / (height * pixel), range = far - near;
    for (int column = 0; column < 4; ++column) {
        const double constant = column == 3;
        out[column * 4] = float(sx * eye[0][column]);
        out[column * 4 + 1] = float(sy * eye[1][column]);
        out[column * 4 + 2] = float(isPerspective ? (far + near) / range * eye[2][column] - 2 * far * near / range * constant
                                                  : 2 / range * eye[2][column] - (far + near) / range * constant);
        out[column * 4 + 3] = float(isPerspective ? eye[2][column] : constant);
    }
}

}  // namespace lumora

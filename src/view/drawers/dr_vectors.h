#pragma once

// Directions and rotations. Matrices stand row after row and turn columns; a positive angle turns x towards y about z.

#include <array>

#include "geometry/plain.h"

using Matrix3_t = std::array<double, 9>;
using Matrix4_t = std::array<double, 16>;

bool dr_vectors_parallel(const Vector_c& a, const Vector_c& b, double tolerance);  // or opposite; the tolerance is that of the cosine

const Matrix3_t& Matrix3_Identity();
const Matrix4_t& Matrix4_Identity();
Matrix4_t Matrix4_Multiply(const Matrix4_t& a, const Matrix4_t& b);
Matrix4_t Matrix4_RotationAroundAxis(const Vector_c& unitAxis, double radians);
bool RotateVectorAboutAxis(Vector_c&, const Vector_c& axis, double radians);  // an axis of any length. True

/*
 * Compares directions and turns vectors with 4 by 4 matrices stored row by row, which act on
 * column vectors: element 4 * i + j is row i, column j.
 */
#include "view/drawers/dr_vectors.h"

#include <cmath>

#include "geometry/vector_math.h"

// Opposite directions count as parallel too. The tolerance applies to the cosine, not the angle:
// one degree apart gives about 0.00015.
bool dr_vectors_parallel(const Vector_c& a, const Vector_c& b, double tolerance) {
    return std::abs(std::abs(geometry::Dot(a.GetNormal(), b.GetNormal())) - 1) < tolerance;
}

const Matrix3_t& Matrix3_Identity() {
    static constexpr Matrix3_t identity{1, 0, 0, 0, 1, 0, 0, 0, 1};
    return identity;
}

const Matrix4_t& Matrix4_Identity() {
    static constexpr Matrix4_t identity{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    return identity;
}

// In the product b acts first and a second, so the order of the arguments matters.
Matrix4_t Matrix4_Multiply(const Matrix4_t& a, const Matrix4_t& b) {
    Matrix4_t product{};
    for (int i = 0; i < 4; ++i)
        for (int j = 0; j < 4; ++j)
            for (int k = 0; k < 4; ++k) product[4 * i + j] += a[4 * i + k] * b[4 * k + j];
    return product;
}

// The axis must have length 1, or the result also stretches. A quarter turn about z takes (1, 0,
// 0) to (0, 1, 0).
Matrix4_t Matrix4_RotationAroundAxis(const Vector_c& axis, double radians) {
    const double cosine = std::cos(radians), sine = std::sin(radians), u[3] = {axis.x, axis.y, axis.z};
    const double cross[3][3] = {{0, -axis.z, axis.y}, {axis.z, 0, -axis.x}, {-axis.y, axis.x, 0}};
    Matrix4_t rotation = Matrix4_Identity();
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) rotation[4 * i + j] = (i == j ? cosine : 0) + (1 - cosine) * u[i] * u[j] + sine * cross[i][j];
    return rotation;
}

bool RotateVectorAboutAxis(Vector_c& v, const Vector_c& axis, double radians) {
    // The vector travels in the last column, so one matrix product turns it.
    Matrix4_t carrier = Matrix4_Identity();
    carrier[3] = v.x;
    carrier[7] = v.y;
    carrier[11] = v.z;
    const Matrix4_t turned = Matrix4_Multiply(Matrix4_RotationAroundAxis(axis.GetNormal(), radians), carrier);
    v = {turned[3], turned[7], turned[11]};
    return true;
}

/*
 * Supplies the geometry tests with repeatable random input, a comparison of points and a fixture
 * for the current transformation. Random points, directions and coordinate systems build on one
 * another and draw from the same engine, so adding a draw changes all that follow it in a test.
 * The fixture resets the global transformation state before and after each test that uses it.
 */
#pragma once

#include <gtest/gtest.h>

#include <numbers>
#include <random>
#include <source_location>
#include <vector>

#include "geometry/geo_transformation.h"
#include "shell/settings/transformation_callback.h"

// What real models bring, always the same: coordinates up to a kilometre, in any direction.
class Random_c {
public:
    double Number(double from, double to) { return std::uniform_real_distribution<double>(from, to)(engine); }
    int Whole(int from, int to) { return std::uniform_int_distribution<int>(from, to)(engine); }
    Vector_c Point(double range = 1e6) { return {Number(-range, range), Number(-range, range), Number(-range, range)}; }
    Vector_c Direction() {
        // Short vectors are drawn again, so the division by the length stays well-conditioned.
        for (;;)
            if (const Vector_c v = Point(1); geometry::Length(v) > 0.1) return geometry::Normalised(v);
    }
    geoTransformation_t System() {
        const Vector_c x = Direction();
        // The cross product of two unit vectors is as long as the sine of their angle. Below 0.1,
        // about 6 degrees, another direction is drawn, as y would be imprecise.
        Vector_c y = geometry::Cross(x, Direction());
        while (geometry::Length(y) < 0.1) y = geometry::Cross(x, Direction());
        return geometry::CoordinateSystem(Point(), x, geometry::Normalised(y));
    }

    // In the XY plane, counter-clockwise, around the origin, with inward and outward corners. No edge crosses another.
    std::vector<Vector_c> Star(int corners, double smallest = 100, double largest = 5000) {
        std::vector<Vector_c> polygon;
        for (int i = 0; i < corners; ++i) {
            // Each corner stays in the first 0.8 of its own sector, so the angles strictly
            // increase. Of four corners, the second lies between 90 and 162 degrees.
            const double angle = 2 * std::numbers::pi * (i + Number(0, 0.8)) / corners, radius = Number(smallest, largest);
            polygon.push_back({radius * std::cos(angle), radius * std::sin(angle), 0});
        }
        return polygon;
    }

private:
    // The fixed seed gives each new object the same sequence, so a failure can be repeated with
    // the same standard library.
    std::mt19937 engine{20};
};

inline std::vector<Vector_c> placed(std::vector<Vector_c> points, const geoMatrix4x3_t& at) {
    geo_transform_points_by_matrix(static_cast<int>(points.size()), points.data(), at);
    return points;
}

inline toolArray_c<Vector_c> arrayOf(const std::vector<Vector_c>& points) {
    toolArray_c<Vector_c> array;
    for (const Vector_c& p : points) array.Add(p);
    return array;
}

// The default for the location is evaluated at the call, so a failure points to the test's line
// and not into this helper.
inline void expectNear(const Vector_c& a, const Vector_c& b, double tolerance = 1e-6, const char* what = "",
                       std::source_location at = std::source_location::current()) {
    // A distance that isn't a number fails this comparison and is therefore reported.
    if (geometry::Distance(a, b) <= tolerance) return;
    ADD_FAILURE_AT(at.file_name(), static_cast<int>(at.line()))
        << what << ": " << a.x << ", " << a.y << ", " << a.z << " and " << b.x << ", " << b.y << ", " << b.z;
}

class CurrentSystem : public testing::Test {
protected:
    CurrentSystem() {
        applInstallTransformationCallbacks();
        geo_reset_transformation_to_global();
        geo_set_scaling_transformation({});
    }
    // The transformation outlives the test object, so it is reset here as well, for tests that
    // don't use this fixture.
    ~CurrentSystem() override {
        geo_set_scaling_transformation({});
        geo_reset_transformation_to_global();
    }
    static geoTransformation_t Current() {
        geoTransformation_t system;
        geo_get_current_transformation(system);
        return system;
    }
};

#pragma once

// Cross sections and materials as analysis sees them.

#include <array>
#include <string>
#include <vector>

#include "corpa/store/fields.h"
#include "geometry/plain.h"

struct Material_s {
    int id = 0, type = 0;                                  // 1 steel, 2 concrete, 5 timber, 0 other
    double density = 0;                                    // kg/m³
    double e = 0, poisson = 0, thermal = 0, strength = 0;  // N/mm², 1/K
};
struct CrossSection_s {  // mm, mm², mm³, mm⁴
    int id = 0;
    double area = 0, Ax = 0, Ay = 0, Ix = 0, Iy = 0, Iz = 0, Wy = 0, Wz = 0, Wply = 0, Wplz = 0, height = 0, width = 0, cy = 0, cz = 0;
};
struct vamSubSection_t {  // one piece of a built-up section
    std::string name, material;
    std::vector<Vector_c> outline;
    int kind = 0;
    bool flag = false;
    std::array<double, 19> values{};  // as whoever made it gave them
    void Visit(model::store::FieldVisitor_i&);
};
struct vamCrossSection_c {
    std::string name;
    std::array<double, 14> values{};  // in the order of CrossSection_s
    bool flag = false;
    std::vector<vamSubSection_t> parts;
};

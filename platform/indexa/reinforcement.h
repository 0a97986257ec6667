#pragma once

// Reinforcing bars and meshes.

#include <string>
#include <vector>

namespace catalogs {

struct Rebar_s {  // key: grade, size, usage
    std::string size, grade;
    int usage = 0;  // 1 main bar, 2 tie or stirrup
    double nominalDiameter = 0, actualDiameter = 0, weightPerMetre = 0, area = 0, bendingRadius = 0;
    struct Hook_s {
        double angle = 0, radius = 0, length = 0;
        friend bool operator==(const Hook_s&, const Hook_s&) = default;
    } hook[3];  // 90, 135, 180 degrees
};

struct Mesh_s {  // pitches are distance lists: "11*200"
    std::string grade, name;
    double longDiameter = 0;
    std::string longPitches;
    double length = 0, l1 = 0, l2 = 0, longLeft = 0, longRight = 0;
    double crossDiameter = 0;
    std::string crossPitches;
    double width = 0, w1 = 0, w2 = 0, crossLeft = 0, crossRight = 0;
    friend bool operator==(const Mesh_s&, const Mesh_s&) = default;
};

class RebarCatalog_i {
public:
    const std::vector<Rebar_s>& All();  // by grade, then natural size
    const Rebar_s* Find(const std::string& grade, const std::string& size, int usage = 0,
                        double bendingRadius = 0);                       // usage 0: any; the nearest radius
    bool GetHookValues(int shape, const Rebar_s&, double (&values)[3]);  // shapes 1, 2, 3: angle, radius, length
};

class MeshCatalog_i {
public:
    const std::vector<Mesh_s>& All();
    const Mesh_s* Find(const std::string& grade, const std::string& name);
};

RebarCatalog_i* GetRebarCatalog();  // null while none is loaded
MeshCatalog_i* GetMeshCatalog();

}  // namespace catalogs

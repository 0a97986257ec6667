#pragma once

// What drawers and exporters ask of a profile by its name alone.

#include <string>
#include <vector>

#include "geometry/plain.h"

struct posGeometryData_c {
    double values[5][2] = {};  // height, width, web thickness, flange thickness, rounding: at the start and at the end
    int words[4] = {};         // profile type, sub type, turned, 1 when the end differs from the start
};

struct gdGeometryData_s {
    int type = 0;  // 1 I, 2 angle, 4 9 channel, 5 plate profile, 6 round bar, 7 tube, 8 box, 10 T, 16 C …
    posGeometryData_c data;
};

struct gdGeometryResult_s {
    int error = 0;  // 1: unknown profile
    gdGeometryData_s geometry;
};

class gdGeometryDataProvider_c {
public:
    gdGeometryDataProvider_c(int type, int partCode) : type(type), partCode(partCode) {}
    gdGeometryResult_s GetData(const std::string& profile) const;

private:
    int type, partCode;
};

namespace model {

enum { IProfile = 1, AngleProfile = 2, ChannelProfile = 4, FlatProfile = 5, RodProfile = 6, TeeProfile = 10 };  // some of the catalog types

struct ProfileSize_s {             // of a profile at the start of a part
    int type = 0;                  // catalog type; 0 unknown
    double height = 0, width = 0;  // a plate's thickness is its width
    double Thickness() const { return width > 0 ? width : height; }
};
const ProfileSize_s& GetProfileSize(const std::string& profile);  // kept until the catalog changes

struct ProfileOutline_s {         // around the reference axis; height along x, width along y
    std::vector<Vector_c> outer;  // empty: unknown profile
    std::vector<std::vector<Vector_c>> holes;
};

}  // namespace model

#pragma once

// Results of a calculation, kept beside the model in analysis/<name>/results.sqlite.

#include <functional>
#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "geometry/plain.h"

struct MemberGraph_s {  // a curve of forces or stresses along a member
    std::vector<double> positions, values;
    std::string text;
};
struct StatusEntry_s {
    int id = 0, status = 0, reason = 0;
};
struct Result_s {  // asked by the first five, answered by the rest
    int type = 0, object = 0, loadCase = 0;
    double position = 0;
    int valueType = 0;
    Vector_c point;
    double value = 0;
    std::string guid;
};

struct ImportedMember_s {  // metres
    int key = 0;
    Vector_c start, end, orientation;
    std::string profile, material;
    Vector_c startOffset, endOffset;
    std::string cardinalPoint;
};
struct ImportedMemberEnd_s {
    int kind = 2, key = 0, code = 0;
    int end = 1;  // 1 start, 2 end
    int code2 = 0;
    double value = 0;
    std::string text;
};

namespace analysis {

class Importer_i {  // one at a time; members go out through the callbacks
public:
    virtual ~Importer_i() = default;
    virtual void SetFormat(const std::string&) = 0;  // "stp", "ifc", an engine whose property "FEMimport" is "1"
    virtual int Read(const std::string& file) = 0;   // 0: not read
    virtual bool AcceptsProfile(const std::string& name) = 0;
};

using PositionCallback_t = std::function<bool(int member, double position)>;

}  // namespace analysis

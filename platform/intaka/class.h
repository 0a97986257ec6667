#pragma once

#include <string>
#include <utility>

namespace Intaka {

enum DwgClass_e {        // 6 to 40: architectural objects, which no reader here makes
    DWG_BLOCKTABLE = 1,  // also lines, polylines and faces of a block
    DWG_PROXY = 2,
    DWG_TEXT = 3,
    DWG_MTEXT = 4,
    DWG_POLYFACEMESH = 5,
    DWG_INVALID = 41,
    DWG_3DSOLID = 42,
    DWG_BODY = 43,
    DWG_REGION = 44,
    DWG_POLYGONMESH = 45,
};

class ReferenceObjectClass {  // what an object of a foreign file is
public:
    ReferenceObjectClass() = default;
    ReferenceObjectClass(int kind, int code, std::string name) : kind(kind), code(code), name(std::move(name)) {}
    int getKind() const { return kind; }  // 1 IFC entity ("IfcBeam"), 2 layer or other name, 3 DWG class
    int getCode() const { return code; }  // of a DWG class
    std::string getName() const { return name; }
    friend bool operator==(const ReferenceObjectClass&, const ReferenceObjectClass&) = default;

private:
    int kind = 2, code = 0;
    std::string name;
};

}  // namespace Intaka

#pragma once

// The catalogs: what can be built with. Profiles, materials, bolts, reinforcing bars and meshes, in memory, answered by name, read from and
// written to their own files. Lengths in mm, areas in mm², densities in kg/m³, moduli in N/mm², angles in degrees.

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "geometry/plain.h"

namespace common {
struct Option_i;
struct MessageFeedback_i;
}  // namespace common

class mdbMaterialManager_i;
struct pdbProfileParameter_t;

namespace catalogs {

class ProfileManager_i;
class ProfileCatalogsCB_i;

using Value_t = std::variant<int, double, std::string, bool>;

struct OutlinePoint_s {  // of a cross section: y right, z up, seen against the part's direction; x along the part
    double x = 0, y = 0, z = 0;
    int chamfer = 0;  // 0 none, 10 bevel, 20 rounding, 30 arc point
    int kind = 0;     // 1: the edge that begins here is a chord of a curve
    double chamfer1 = 0, chamfer2 = 0, radius = 0, angle = 0;
};
using Outlines_t = std::vector<std::vector<OutlinePoint_s>>;  // the outer contour first, counter-clockwise, then holes

struct ProfileValue_s {
    std::string name;
    double value = 0;
};

class SketchSource_i {  // the sketches of the model, which may serve as profiles
public:
    virtual ~SketchSource_i() = default;
    virtual bool GetOutlines(const std::string& name, std::span<const ProfileValue_s>, Outlines_t&) = 0;
    virtual bool GetParameters(const std::string& name, std::vector<pdbProfileParameter_t>&) = 0;
    virtual bool FindSketch(const std::string& name, int& sketch, int& version) = 0;
};

class ProfileCatalogs_i {
public:
    static ProfileCatalogs_i* Get();        // never null
    ProfileManager_i* GetProfileManager();  // null while no catalog is loaded: fetch it for each operation
    bool IsReady();
    void ModelSavedAs();  // the model folder changed

    // Values of profile parameters: types 0 integer, 1 distance, 2 text, 3 flag, 5 angle, 18 number
    bool IsFormula(const std::string& text);  // begins with '='
};

class MaterialCatalog_i {  // a name may also be an alias
public:
    static MaterialCatalog_i* Get();             // never null
    mdbMaterialManager_i* GetMaterialManager();  // null while none is loaded; its class stands in indexa/materials.h
    bool IsReady();
    bool GetMaterialType(const std::string& name, int& type);        // 1 steel, 2 concrete, 3 bars, 4 mesh, 5 timber, 6 miscellaneous
    double GetDensity(const std::string& name, bool plate = false);  // 0: unknown
    bool GetProperty(const std::string& name, const std::string& property, double& value);
    bool GetProperty(const std::string& name, const std::string& property, int& value);
    bool GetProperty(const std::string& name, const std::string& property, bool& value);
    bool GetProperty(const std::string& name, const std::string& property, std::string& value);
};

// Loads all catalogs, each from the model folder or else from the folder that the option QZ_PROFDB names, then the parametric profiles of
// the model. What can't be read stands in the log. False when there are no profiles.
bool OpenCatalogs(const std::string& modelFolder);
void CloseCatalogs();  // drops everything

void SetSketchSource(SketchSource_i*);  // not owned
void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i>);

namespace options {
bool SetInstance(common::Option_i*);  // read at use; null: built-in defaults
}

}  // namespace catalogs

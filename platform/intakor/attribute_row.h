/*
 * Defines the value that a caller gets for one object: property sets, name and value pairs,
 * product, material, layers and at most one parametric shape. ReferenceFile::FillRow clears a row
 * and fills its public members, and callers then read through the getters. For the optional parts
 * a has function tells whether the file had them; the matching get function returns a default
 * record when it didn't. Macros generate the repeated profile and set members, so their names must
 * match the records in Intaka and the lists in attribute_row.cpp.
 */
#pragma once

// What a foreign file tells about one of its objects beside the geometry.

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "geometry/plain.h"
#include "intaka/property_set.h"

namespace Intaka {

// These numbers are also written to the cache file as part of each row, so a renumbered entry
// would give old caches another meaning.
enum AttributeType_t {  // which parametric record a row holds
    ATTRIBUTE_NONE = 0,
    ATTRIBUTE_C_SHAPE = 3,
    ATTRIBUTE_CIRCLE_HOLLOW = 4,
    ATTRIBUTE_CIRCLE = 5,
    ATTRIBUTE_ELLIPSE = 6,
    ATTRIBUTE_I_SHAPE = 7,
    ATTRIBUTE_L_SHAPE = 8,
    ATTRIBUTE_RECTANGLE_HOLLOW = 9,
    ATTRIBUTE_RECTANGLE = 10,
    ATTRIBUTE_T_SHAPE = 11,
    ATTRIBUTE_U_SHAPE = 12,
    ATTRIBUTE_Z_SHAPE = 13,
    ATTRIBUTE_CUSTOM = 14,
    ATTRIBUTE_OBB = 29,
};

// A straight extrusion of a profile; metres and radians.
#define INTAKA_PROFILE(Kind, first, count, ...)                                                    \
    struct IFC2X3_ParametricObject_##Kind##Profile_s {                                             \
        Vector_c origin, xDir, extrusion;                                                          \
        std::string name;                                                                          \
        double __VA_ARGS__;                                                                        \
        std::span<const double> Dimensions() const { return {&first, count}; } /* in this order */ \
    };
// Dimensions() starts at the member named second and covers as many doubles as the count says. A
// new dimension needs a higher count, and its place in the list decides which number of a row it
// receives. For a C shape, 0.2, 0.08 and 0.005 become depth, width and wallThickness.
INTAKA_PROFILE(CShape, depth, 5, depth = 0, width = 0, wallThickness = 0, girth = 0, internalFilletRadius = 0)
INTAKA_PROFILE(CircleHollow, radius, 2, radius = 0, wallThickness = 0)
INTAKA_PROFILE(Circle, radius, 1, radius = 0)
INTAKA_PROFILE(Ellipse, semiAxis1, 2, semiAxis1 = 0, semiAxis2 = 0)
INTAKA_PROFILE(IShape, overallWidth, 5, overallWidth = 0, overallDepth = 0, webThickness = 0, flangeThickness = 0, filletRadius = 0)
INTAKA_PROFILE(LShape, depth, 6, depth = 0, width = 0, thickness = 0, filletRadius = 0, edgeRadius = 0, legSlope = 0)
INTAKA_PROFILE(RectangleHollow, xDim, 5, xDim = 0, yDim = 0, wallThickness = 0, innerFilletRadius = 0, outerFilletRadius = 0)
INTAKA_PROFILE(Rectangle, xDim, 2, xDim = 0, yDim = 0)
INTAKA_PROFILE(TShape, depth, 9, depth = 0, flangeWidth = 0, webThickness = 0, flangeThickness = 0, filletRadius = 0, flangeEdgeRadius = 0,
               webEdgeRadius = 0, webSlope = 0, flangeSlope = 0)
INTAKA_PROFILE(UShape, depth, 7, depth = 0, flangeWidth = 0, webThickness = 0, flangeThickness = 0, filletRadius = 0, edgeRadius = 0,
               flangeSlope = 0)
INTAKA_PROFILE(ZShape, depth, 6, depth = 0, flangeWidth = 0, webThickness = 0, flangeThickness = 0, filletRadius = 0, edgeRadius = 0)
#undef INTAKA_PROFILE

struct ParametricObject_CustomProfile_s {
    // FillRow fills this record by position, and three neighbours have the same type: swapping
    // them here would compile and mix up the directions.
    Vector_c origin, xDir, extrusion;
    std::string name;
    // As many points as the profile has, so this record offers no fixed list of dimensions.
    std::vector<Vector_c> outline;
};
struct ParametricObject_OBB_s {  // the box of any other body
    std::string name;
    // Also filled by position, from four vectors of one type; their order matters just as much.
    Vector_c origin, xDir, yDir, extent;
};

}  // namespace Intaka

namespace Intakor {

struct Person_s {
    std::string familyName, givenName, middleNames, roles;
};
struct Organisation_s {
    std::string names, description, roles;
};
struct Application_s {
    std::string version, fullName, identifier;
};
struct OwnerHistory_s {
    int state = 0;
    int changeAction = 0;  // 0 no change 1 modified 2 added 3 deleted 4 undefined 5 not defined
    int64_t creationDate = 0;
    // Empty when there is no such date, which keeps it apart from a date of 0. creationDate can't
    // make that difference.
    std::optional<int64_t> lastModifiedDate;
};
// The cache lists these members one by one, so a new one here has to be added to Archive_s as well
// or it is lost on the way through the cache.
struct Product_s {
    Person_s person;
    Organisation_s organisation;
    Application_s application;
    OwnerHistory_s history;
    std::string name, description, objectType;
};
using Rgba_t = std::array<uint8_t, 4>;
struct Material_s {
    std::string name;
    // Empty means no colour, which is something else than four zeros.
    std::optional<Rgba_t> colour;
};
struct MaterialLayer_s {
    std::optional<double> thickness;
    int ventilated = 0;  // 0 unknown 1 no 2 yes
    std::string material;
    std::optional<Rgba_t> colour;
};
// The defaults aren't all zero: an object without layers yields direction 1 and sense 2. Ask the
// has function before using them.
struct MaterialLayerSetUsage_s {
    std::string name;
    int direction = 1;  // 1 to 3
    int sense = 2;      // 1 negative 2 positive
    double offset = 0;
    std::vector<MaterialLayer_s> layers;  // at most 16
};
struct CustomSet_s {
    std::string name;
    Intaka::IFC2X3PropertySet set;
};

// Copying a row copies all it holds, except that nested property sets are shared. References from
// its getters last only as long as the row, and a new FillRow changes what they refer to.
class AttributeTableRow {  // a value: the attributes of one object of a reference file
public:
    int getParametricObjectType() const { return parametric; }  // Intaka::AttributeType_t; the record of another kind is all zeros
// Makes a getter and the member behind it. All eleven records stand side by side in each row, so
// getParametricObjectType() has to tell which one counts.
#define ROW_PROFILE(Kind)                                                                                                            \
    const Intaka::IFC2X3_ParametricObject_##Kind##Profile_s& getIFC2X3_ParametricObject_##Kind##Profile() const { return m_##Kind; } \
    Intaka::IFC2X3_ParametricObject_##Kind##Profile_s m_##Kind;
    ROW_PROFILE(CShape)
    ROW_PROFILE(CircleHollow)
    ROW_PROFILE(Circle)
    ROW_PROFILE(Ellipse)
    ROW_PROFILE(IShape)
    ROW_PROFILE(LShape)
    ROW_PROFILE(RectangleHollow)
    ROW_PROFILE(Rectangle)
    ROW_PROFILE(TShape)
    ROW_PROFILE(UShape)
    ROW_PROFILE(ZShape)
#undef ROW_PROFILE
    const Intaka::ParametricObject_CustomProfile_s& getParametricObject_CustomProfile() const { return custom; }
    const Intaka::ParametricObject_OBB_s& getParametricObject_OBB() const { return obb; }

// The getter returns a copy, and for a missing set a default one whose texts are empty and
// Booleans false. Only the has function can tell that from a set which really says so.
#define ROW_SET(Set)                                                                             \
    bool hasIFC2X3_PSet_##Set() const { return m_##Set.has_value(); }                            \
    Intaka::Set##_s getIFC2X3_PSet_##Set() const { return m_##Set.value_or(Intaka::Set##_s()); } \
    std::optional<Intaka::Set##_s> m_##Set;
    ROW_SET(BeamCommon)
    ROW_SET(MemberCommon)
    ROW_SET(ColumnCommon)
    ROW_SET(CurtainWallCommon)
    ROW_SET(DoorCommon)
    ROW_SET(DoorWindowGlazingType)
    ROW_SET(DoorWindowShadingType)
    ROW_SET(RailingCommon)
    ROW_SET(RampCommon)
    ROW_SET(RoofCommon)
    ROW_SET(SlabCommon)
    ROW_SET(StairCommon)
    ROW_SET(WallCommon)
    ROW_SET(WindowCommon)
#undef ROW_SET
    int getIFC2X3_PSet_CustomCount() const { return static_cast<int>(customSets.size()); }
    // Holds only sets whose name isn't among the fixed ones; a caller who wants all sets has to
    // ask both. The index isn't checked.
    const CustomSet_s& getIFC2X3_PSet_Custom(int i) const { return customSets[i]; }

    int getNameValueCount() const { return static_cast<int>(pairs.size()); }
    // The same index gives the name and its value.
    std::string getNameValueNameW(int i) const { return pairs[i].first; }
    std::string getNameValueValueW(int i) const { return pairs[i].second; }
    bool hasIFC2X3_Product() const { return product.has_value(); }
    // By value, because the default for a missing product is a temporary to which no reference
    // could be returned.
    Product_s getIFC2X3_Product() const { return product.value_or(Product_s()); }
    bool hasIFC2X3_Material() const { return material.has_value(); }
    Material_s getIFC2X3_Material() const { return material.value_or(Material_s()); }
    bool hasIFC2X3_MaterialLayerSetUsage() const { return layers.has_value(); }
    MaterialLayerSetUsage_s getIFC2X3_MaterialLayerSetUsage() const { return layers.value_or(MaterialLayerSetUsage_s()); }

    // Filled by the importers
    int parametric = 0;
    // Filled only for ATTRIBUTE_CUSTOM, as `obb` is only for ATTRIBUTE_OBB.
    Intaka::ParametricObject_CustomProfile_s custom;
    Intaka::ParametricObject_OBB_s obb;
    std::vector<CustomSet_s> customSets;
    // A list rather than a map, so equal names and the order of the source survive.
    std::vector<std::pair<std::string, std::string>> pairs;
    std::optional<Product_s> product;
    std::optional<Material_s> material;
    std::optional<MaterialLayerSetUsage_s> layers;
};

}  // namespace Intakor

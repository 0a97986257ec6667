/*
 * Holds IFC properties in two shapes. The general one is a tree: a set lists named properties, and
 * a property has either a single value or a further set below it. The fixed records further down
 * have one member per known property, and the fill functions of attribute_row.cpp copy values from
 * the tree into them. In the fixed records an empty optional means that the file gave no value.
 */
#pragma once

// Properties that IFC files give their objects. Lengths in millimetres, areas in m², volumes in m³, weights in kg. Enumerations and lists
// are one text ("a, b"), bounded values "min – max".

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Intaka {

// Declared ahead because the types form a ring: set, property, complex, set. A shared_ptr may
// point to a type that is still incomplete, a plain member may not.
struct IFC2X3PropertySet;

// The type number tells which of text, integer and real counts. The getters neither check it nor
// convert, so an integer read as a real gives whatever `real` holds, 0 by default. Ask
// getValueType() first.
struct IFC2X3PropertySingleValue {
    // 1 text 2 Boolean 3 integer 4 plain real 5 length 6 volume 7 weight 8 area 10 date in seconds
    int getValueType() const { return type; }
    const std::string& getStringValue() const { return text; }
    // Booleans have no field of their own; they share `integer`.
    bool getBooleanValue() const { return integer != 0; }
    // Cuts to 32 bits. Dates in seconds beyond 2147483647 need getInt64Value().
    int getIntValue() const { return static_cast<int>(integer); }
    int64_t getInt64Value() const { return integer; }
    double getRealValue() const { return real; }

    int type = 1;
    std::string text;
    int64_t integer = 0;
    double real = 0;
};

struct IFC2X3PropertyComplex {
    const std::string& getUsageName() const { return usage; }
    // Needs a set: call it only when getType() of the property is 2, or it dereferences null.
    const IFC2X3PropertySet& getPropertySet() const { return *set; }

    std::string usage;
    // Copies of a property share this set, which is why it is const.
    std::shared_ptr<const IFC2X3PropertySet> set;
};

struct IFC2X3Property {
    const std::string& getName() const { return name; }
    // Derived from the pointer, so that no separate flag has to be kept in step with it.
    int getType() const { return complex.set ? 2 : 1; }  // 1 single value, 2 complex
    const IFC2X3PropertySingleValue& getPropertySingleValue() const { return single; }
    const IFC2X3PropertyComplex& getPropertyComplex() const { return complex; }

    std::string name;
    IFC2X3PropertySingleValue single;
    IFC2X3PropertyComplex complex;
};

struct IFC2X3PropertySet {
    int getCount() const { return static_cast<int>(properties.size()); }
    // The index isn't checked; it runs from 0 to getCount() - 1.
    const IFC2X3Property& getProperty(int i) const { return properties[i]; }

    std::vector<IFC2X3Property> properties;
};

// The sets with fixed members. Texts are empty and plain Booleans false when the file has none.
struct Measure_s {
    double value = 0;
    // The code has a meaning only together with its member: 1 is m³/s for the infiltration of a
    // door but W/m²K for the transmittance of a curtain wall.
    int unit = 1;
};
using Real_t = std::optional<double>;
using Flag_t = std::optional<bool>;
using Count_t = std::optional<int>;
using Unit_t = std::optional<Measure_s>;

// MemberCommon_s is the same type under another name, so a member added here appears in both sets.
struct BeamCommon_s {
    std::string Reference, FireRating;
    bool IsExternal = false, LoadBearing = false;
    Real_t Span, Slope;
};
using MemberCommon_s = BeamCommon_s;
struct ColumnCommon_s {
    std::string Reference, FireRating;
    bool IsExternal = false, LoadBearing = false;
    Real_t Slope;
};
struct CurtainWallCommon_s {
    std::string Reference, AcousticRating, FireRating, SurfaceSpreadOfFlame;
    bool IsExternal = false;
    Unit_t ThermalTransmittance;  // unit 1: W/m²K
    Flag_t Combustible;
};
struct DoorCommon_s {
    std::string Reference, FireRating, AcousticRating, SecurityRating;
    bool IsExternal = false;
    Unit_t Infiltration;          // unit 1: m³/s
    Unit_t ThermalTransmittance;  // unit 2: W/m²K
    Real_t GlazingAreaFraction;
    Flag_t HandicapAccessible, FireExit, SelfClosing;
};
struct DoorWindowGlazingType_s {
    std::string FillGas, GlassColor;
    // A plain number: 0 can mean that the file says nothing, unlike the optional thicknesses
    // below.
    int GlassLayers = 0;
    Real_t GlassThickness1, GlassThickness2, GlassThickness3;
    Flag_t IsTempered, IsLaminated, IsCoated, IsWired;
    Real_t Translucency, Reflectivity, BeamRadiationTransmittance, SolarHeatGainTransmittance;
    Unit_t ThermalTransmittanceSummer, ThermalTransmittanceWinter;  // unit 2
};
struct DoorWindowShadingType_s {
    Real_t ExternalShadingCoefficient, InternalShadingCoefficient, InsetShadingCoefficient;
};
struct RailingCommon_s {
    std::string Reference;
    bool IsExternal = false;
    Real_t Height, Diameter;
};
struct RampCommon_s {
    std::string Reference, FireRating;
    bool IsExternal = false, FireExit = false;
    Real_t RequiredSlope, RequiredHeadroom;
    Flag_t HasNonSkidSurface;
};
struct RoofCommon_s {
    std::string Reference, FireRating;
    bool IsExternal = false;
};
struct SlabCommon_s {
    std::string Reference, AcousticRating, FireRating, SurfaceSpreadOfFlame;
    bool IsExternal = false, LoadBearing = false;
    Flag_t Compartmentation, Combustible;
    Unit_t ThermalTransmittance;  // unit 1
    Real_t PitchAngle;            // degrees
};
struct StairCommon_s {
    std::string Reference, FireRating;
    // Plain here but optional in DoorCommon_s, so for a stair a missing value can't be told from a
    // false one.
    bool HandicapAccessible = false, IsExternal = false, FireExit = false, HasNonSkidSurface = false;
    Count_t NumberOfRiser, NumberOfTreads;
    Real_t RiserHeight, TreadLength, RequiredHeadroom;
};
struct WallCommon_s {
    std::string Reference, AcousticRating, FireRating, SurfaceSpreadOfFlame;
    bool IsExternal = false, LoadBearing = false;
    Unit_t ThermalTransmittance;
    Flag_t Combustible, ExtendToStructure, Compartmentation;
};
struct WindowCommon_s {
    std::string Reference, FireRating, AcousticRating, SecurityRating;
    bool IsExternal = false;
    Unit_t Infiltration, ThermalTransmittance;
    Real_t GlazingAreaFraction;
    Flag_t SmokeStop;
};

}  // namespace Intaka

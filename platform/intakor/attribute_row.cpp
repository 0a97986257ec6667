// What FillRow hands out: the sets of a file as the fixed records that callers know.

#include <algorithm>
#include <type_traits>

#include "intakor/content.h"

namespace Intakor {

namespace {

using namespace Intaka;

// The type of the member picks the overload, and with it the field that is read. Apart from the
// counts and reals below, the stored type number isn't looked at.
void take(const IFC2X3PropertySingleValue& v, std::string& to) { to = v.getStringValue(); }
void take(const IFC2X3PropertySingleValue& v, bool& to) { to = v.getBooleanValue(); }
void take(const IFC2X3PropertySingleValue& v, int& to) { to = v.getIntValue(); }
// The assignment engages the optional even for false, so a false from the file stays apart from a
// missing property.
void take(const IFC2X3PropertySingleValue& v, Flag_t& to) { to = v.getBooleanValue(); }
// Some files may give a count as a real; its fraction is cut off, so 17.9 becomes 17.
void take(const IFC2X3PropertySingleValue& v, Count_t& to) {
    to = v.getValueType() == 3 ? v.getIntValue() : static_cast<int>(v.getRealValue());
}
// An integer sits in another field than a real. Without the test, a slope stored as the integer 2
// would be read from `real`.
void take(const IFC2X3PropertySingleValue& v, Real_t& to) { to = v.getValueType() == 3 ? v.getIntValue() : v.getRealValue(); }
// The unit code comes from the calling fill function, not from the property.
void take(const IFC2X3PropertySingleValue& v, Unit_t& to, int unit = 1) { to = Measure_s{v.getRealValue(), unit}; }

// Keeps only a reference to the set, which therefore has to outlive the call of fill. Each member
// costs one search through the list.
struct Fields_s {  // hands each property to the member of its name
    const IFC2X3PropertySet& set;
    template <typename T>
    void operator()(const char* name, T& member, int unit = 1) const {
        // The names must agree exactly, in case too. Of several properties with one name the first
        // wins.
        const auto found = std::ranges::find(set.properties, name, &IFC2X3Property::name);
        // The member keeps its default, which is how an optional stays empty for a property that
        // the file lacks.
        if (found == set.properties.end()) return;
        // Only the overload for Unit_t has a unit parameter, so the other call wouldn't compile
        // with one.
        if constexpr (std::is_same_v<T, Unit_t>)
            take(found->single, member, unit);
        else
            take(found->single, member);
    }
};

// clang-format off
#define F(name) f(#name, s.name);
// The member's own name is turned into the text that is searched for. Renaming a member therefore
// changes which property is read, without any error from the compiler.
#define FU(name, unit) f(#name, s.name, unit);
// Also fills MemberCommon, which is the same type.
void fill(const Fields_s& f, BeamCommon_s& s) { F(Reference) F(FireRating) F(IsExternal) F(LoadBearing) F(Span) F(Slope) }
void fill(const Fields_s& f, ColumnCommon_s& s) { F(Reference) F(FireRating) F(IsExternal) F(LoadBearing) F(Slope) }
void fill(const Fields_s& f, CurtainWallCommon_s& s) {
    F(Reference) F(AcousticRating) F(FireRating) F(SurfaceSpreadOfFlame) F(IsExternal) F(ThermalTransmittance) F(Combustible)
}
void fill(const Fields_s& f, DoorCommon_s& s) {
    // The two measures of a door differ: infiltration gets the default unit 1, transmittance gets
    // 2.
    F(Reference) F(FireRating) F(AcousticRating) F(SecurityRating) F(IsExternal) F(Infiltration) FU(ThermalTransmittance, 2)
    F(GlazingAreaFraction) F(HandicapAccessible) F(FireExit) F(SelfClosing)
}
void fill(const Fields_s& f, DoorWindowGlazingType_s& s) {
    F(FillGas) F(GlassColor) F(GlassLayers) F(GlassThickness1) F(GlassThickness2) F(GlassThickness3) F(IsTempered) F(IsLaminated) F(IsCoated)
    F(IsWired) F(Translucency) F(Reflectivity) F(BeamRadiationTransmittance) F(SolarHeatGainTransmittance)
    FU(ThermalTransmittanceSummer, 2) FU(ThermalTransmittanceWinter, 2)
}
void fill(const Fields_s& f, DoorWindowShadingType_s& s) {
    F(ExternalShadingCoefficient) F(InternalShadingCoefficient) F(InsetShadingCoefficient)
}
void fill(const Fields_s& f, RailingCommon_s& s) { F(Reference) F(IsExternal) F(Height) F(Diameter) }
void fill(const Fields_s& f, RampCommon_s& s) {
    F(Reference) F(FireRating) F(IsExternal) F(FireExit) F(RequiredSlope) F(RequiredHeadroom) F(HasNonSkidSurface)
}
void fill(const Fields_s& f, RoofCommon_s& s) { F(Reference) F(FireRating) F(IsExternal) }
void fill(const Fields_s& f, SlabCommon_s& s) {
    F(Reference) F(AcousticRating) F(FireRating) F(SurfaceSpreadOfFlame) F(IsExternal) F(LoadBearing) F(Compartmentation) F(Combustible)
    F(ThermalTransmittance) F(PitchAngle)
}
// The four plain Booleans, the counts and the lengths of a stair each go through another take
// overload, chosen by the declaration in StairCommon_s.
void fill(const Fields_s& f, StairCommon_s& s) {
    F(Reference) F(FireRating) F(HandicapAccessible) F(IsExternal) F(FireExit) F(HasNonSkidSurface) F(NumberOfRiser) F(NumberOfTreads)
    F(RiserHeight) F(TreadLength) F(RequiredHeadroom)
}
void fill(const Fields_s& f, WallCommon_s& s) {
    F(Reference) F(AcousticRating) F(FireRating) F(SurfaceSpreadOfFlame) F(IsExternal) F(LoadBearing) F(ThermalTransmittance) F(Combustible)
    F(ExtendToStructure) F(Compartmentation)
}
void fill(const Fields_s& f, WindowCommon_s& s) {
    F(Reference) F(FireRating) F(AcousticRating) F(SecurityRating) F(IsExternal) F(Infiltration) F(ThermalTransmittance)
    F(GlazingAreaFraction) F(SmokeStop)
}
#undef F
#undef FU
// clang-format on

bool fillFixed(const CustomSet_s& set, AttributeTableRow& row) {
// One name drives it all: WallCommon compares with "Pset_WallCommon" and fills m_WallCommon. The
// emplace starts a fresh record, so a second set of the same name replaces the first one entirely
// instead of adding to it.
#define SET(Name)                                        \
    if (set.name == "Pset_" #Name) {                     \
        fill(Fields_s{set.set}, row.m_##Name.emplace()); \
        return true;                                     \
    }
    // clang-format off
    SET(BeamCommon) SET(MemberCommon) SET(ColumnCommon) SET(CurtainWallCommon) SET(DoorCommon) SET(DoorWindowGlazingType)
    SET(DoorWindowShadingType) SET(RailingCommon) SET(RampCommon) SET(RoofCommon) SET(SlabCommon) SET(StairCommon) SET(WallCommon)
    SET(WindowCommon);
    // clang-format on
#undef SET
    // Tells FillRow to keep the set as a custom one.
    return false;
}

// Works for each record made by INTAKA_PROFILE, since they share these members. The numbers go in
// by position, so the row has to list them in the order in which the record declares them.
template <typename Profile>
void fillProfile(const Row_s& from, Profile& to) {
    to.origin = from.origin;
    to.xDir = from.xDir;
    to.extrusion = from.along;
    to.name = from.profile;
    const auto dimensions = to.Dimensions();
    for (size_t i = 0; i < std::min(dimensions.size(), from.dimensions.size()); ++i)
        const_cast<double&>(dimensions[i]) = from.dimensions[i];
}

}  // namespace

// Ids count from `first`; a negative id asks for the row behind those of the objects. With first =
// 100 and three objects, 102 leads to row 2, -1 to row 3, and 99 fails. On failure the caller's
// row is left as it was.
bool ReferenceFile::FillRow(int id, AttributeTableRow& row) const {
    const int index = id < 0 ? GetCount() : id - first;
    if (index < 0 || index > GetCount()) return false;
    const Row_s& from = content->rows[index];
    // Callers may reuse one row. Without the reset, sets and profile records of the previous
    // object would stay in it.
    row = {};
    // A row holds only indices into the common list of sets. Each set ends up in one place: in its
    // fixed record, or as a copy among the custom sets.
    for (const int set : from.sets)
        if (!fillFixed(content->sets[set], row)) row.customSets.push_back(content->sets[set]);
    row.pairs = from.pairs;
    row.product = from.product;
    row.material = from.material;
    row.layers = from.layers;
    row.parametric = from.parametric;
    // Fills just the record that the type names; the others keep their zeros from the reset.
    switch (from.parametric) {
        case ATTRIBUTE_C_SHAPE: fillProfile(from, row.m_CShape); break;
        case ATTRIBUTE_CIRCLE_HOLLOW: fillProfile(from, row.m_CircleHollow); break;
        case ATTRIBUTE_CIRCLE: fillProfile(from, row.m_Circle); break;
        case ATTRIBUTE_ELLIPSE: fillProfile(from, row.m_Ellipse); break;
        case ATTRIBUTE_I_SHAPE: fillProfile(from, row.m_IShape); break;
        case ATTRIBUTE_L_SHAPE: fillProfile(from, row.m_LShape); break;
        case ATTRIBUTE_RECTANGLE_HOLLOW: fillProfile(from, row.m_RectangleHollow); break;
        case ATTRIBUTE_RECTANGLE: fillProfile(from, row.m_Rectangle); break;
        case ATTRIBUTE_T_SHAPE: fillProfile(from, row.m_TShape); break;
        case ATTRIBUTE_U_SHAPE: fillProfile(from, row.m_UShape); break;
        case ATTRIBUTE_Z_SHAPE: fillProfile(from, row.m_ZShape); break;
        case ATTRIBUTE_CUSTOM: row.custom = {from.origin, from.xDir, from.along, from.profile, from.outline}; break;
        // A box has no extrusion: here `along` carries its second axis, yDir.
        case ATTRIBUTE_OBB: row.obb = {from.profile, from.origin, from.xDir, from.along, from.extent}; break;
        // Other types keep their number in `parametric` but get no record.
        default: break;
    }
    return true;
}

}  // namespace Intakor

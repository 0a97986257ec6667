/*
 * Moves analysis properties between a flat dialog record and an analysis part, and keeps a pair of
 * such records for each kind of part. The fields are listed once, in part_fields.inc, which is
 * included under different macros to build the defaults, the comparison, the enable table and the
 * resource layout. Writing and reading are spelled out by hand and have to mirror each other,
 * since adPartHasFields finds differences by writing to a copy and reading it back.
 * adPartKeepChanges builds on that to switch off what the part already has.
 */
#include "analysis/dialogs/part_record.h"

#include <algorithm>
#include <iterator>

#include "analysis/dialogs/restraints.h"
#include "base/attributes/attribute_resources.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "corpa/records/part.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"

namespace {

using Record_t = dia_analysis_part_attr_t;

constexpr int kindCount = 11;

// With one value the index is 0 whatever the kind. With more, the kind picks by position, so such
// a list in part_fields.inc needs kindCount values in the order of kinds().
template <class... Values>
double valueOf(int kind, Values... values) {  // one for all kinds, or one for each
    const double all[] = {static_cast<double>(values)...};
    return all[sizeof...(values) == 1 ? 0 : kind];
}

Record_t standardOf(int kind) {
    Record_t record{};
#define TEXT(member, size, field)
#define INTEGER(member, field, ...) record.member = static_cast<int>(valueOf(kind, __VA_ARGS__));
#define REAL(member, field, ...) record.member = valueOf(kind, __VA_ARGS__);
#define ENABLE(member, field)
#include "analysis/dialogs/part_fields.inc"
#undef TEXT
#undef INTEGER
#undef REAL
#undef ENABLE
    return record;
}

// Built at the first call and never resized, so pointers to its rows stay valid and changes made
// through them are seen by later callers. A row put in between would shift those after it against
// the default lists in part_fields.inc.
std::span<adPartKind_t> kinds() {
    static std::vector<adPartKind_t> all = [] {
        std::vector<adPartKind_t> rows{
            {"analysis_part_beam_dialog", "beam", ".prt_ad", "albl_analysis_part_dlgtitle_beam", {}, {}},
            {"analysis_part_column_dialog", "column", ".clm_ad", "albl_analysis_part_dlgtitle_column", {}, {}},
            {"analysis_part_xm_column_dialog", "concrete_column", ".ccl_ad", "albl_analysis_part_dlgtitle_conc_column", {}, {}},
            {"analysis_part_xm_pad_footing_dialog", "pad_footing", ".cpf_ad", "albl_analysis_part_dlgtitle_pad_footing", {}, {}},
            {"analysis_part_beam_orthogonal_dialog", "beamortho", ".crs_ad", "albl_analysis_part_dlgtitle_ortho_beam", {}, {}},
            {"analysis_part_twin_profile_dialog", "twinprofile", ".dia_ad", "albl_analysis_part_dlgtitle_twin_profile", {}, {}},
            {"analysis_part_xm_beam_dialog", "concrete_beam", ".cbm_ad", "albl_analysis_part_dlgtitle_conc_beam", {}, {}},
            {"analysis_part_xm_panel_dialog", "concrete_panel", ".cpn_ad", "albl_analysis_part_dlgtitle_conc_panel", {}, {}},
            {"analysis_part_xm_strip_footing_dialog", "strip_footing", ".csf_ad", "albl_analysis_part_dlgtitle_strip_footing", {}, {}},
            {"analysis_part_contour_plate_dialog", "contourplate", ".cpl_ad", "albl_analysis_part_dlgtitle_plate", {}, {}},
            {"analysis_part_xm_slab_dialog", "concrete_slab", ".csl_ad", "albl_analysis_part_dlgtitle_conc_slab", {}, {}}};
        for (int i = 0; i < kindCount; ++i) rows[static_cast<size_t>(i)].stored = rows[static_cast<size_t>(i)].working = standardOf(i);
        return rows;
    }();
    return all;
}

// From the menu's code 1 on
constexpr int classTypes[][2] = {{1, 8},  {1, 5},  {1, 4},  {1, 1},  {2, 8},  {2, 2},  {2, 5}, {2, 4},  {2, 1}, {99, 8},
                                 {99, 2}, {99, 5}, {99, 4}, {99, 1}, {4, 6},  {4, 10}, {4, 9}, {4, 11}, {4, 3}, {4, 1},
                                 {3, 6},  {3, 7},  {3, 1},  {5, 6},  {5, 10}, {5, 9},  {5, 3}, {5, 1},  {1, 2}};

// Points at the fields of one end in a record, so that writeEnd and readEnd serve both ends. It is
// good only while that record lives.
struct End_s {  // of a part
    int* isSupport;
    adRestraintFields_s restraint;
    double *x[3], *y[3];
    const int *isSupportEnable, *rotationEnable;
};
// Needs a changeable record named r where it is used; END(1) pastes the digit into names such as
// UxType1.
#define END(n)                                                                                                                             \
    End_s {                                                                                                                                \
        &r.Support##n,                                                                                                                     \
            {{&r.UxType##n, &r.UyType##n, &r.UzType##n, &r.RxType##n, &r.RyType##n, &r.RzType##n},                                         \
             {&r.UxSpring##n, &r.UySpring##n, &r.UzSpring##n, &r.RxSpring##n, &r.RySpring##n, &r.RzSpring##n},                             \
             {&r.UxType##n##Enable, &r.UyType##n##Enable, &r.UzType##n##Enable, &r.RxType##n##Enable, &r.RyType##n##Enable,                \
              &r.RzType##n##Enable}},                                                                                                      \
            {&r.Support##n##LocalXx, &r.Support##n##LocalXy, &r.Support##n##LocalXz},                                                      \
            {&r.Support##n##LocalYx, &r.Support##n##LocalYy, &r.Support##n##LocalYz}, &r.Support##n##Enable, &r.Support##n##RotationEnable \
    }

// Settles first whether the end is a support, as that chooses where the freedoms go. If only
// enabled values are written and the support switch is off, an enabled freedom lands in the
// support or connection that the end already has.
void writeEnd(const End_s& end, bool all, db_end_condition_s& condition) {
    const int before = condition.kind;
    if (all || *end.isSupportEnable) condition.kind = *end.isSupport != 0;
    if (condition.kind && !before) condition.connection = {};  // else it would still turn on its support as it did in its joint
    adWriteRestraint(end.restraint, !all, condition.kind ? condition.support : condition.connection);
    // Axes belong to a support alone; for a connection the stored ones stay as they were, and
    // readEnd ignores them.
    if (!condition.kind || !(all || *end.rotationEnable)) return;
    // A vector of 0.01 or shorter is stored as it is, so a zero vector isn't divided by its
    // length; (0, 0, 2) becomes (0, 0, 1).
    const auto direction = [](const double* const(&v)[3]) {
        const Vector_c whole{*v[0], *v[1], *v[2]};
        return geometry::Length(whole) > 0.01 ? geometry::Normalised(whole) : whole;
    };
    condition.x = direction(end.x);
    condition.y = direction(end.y);
}
void readEnd(const db_end_condition_s& condition, const End_s& end) {
    *end.isSupport = condition.kind;
    adReadRestraint(condition.kind ? condition.support : condition.connection, end.restraint);
    // The length of x decides for both axes. A connection, or a support without a usable x, shows
    // the global directions.
    const bool isTurned = condition.kind && geometry::Length(condition.x) > 0.01;
    const Vector_c x = isTurned ? condition.x : Vector_c{1, 0, 0}, y = isTurned ? condition.y : Vector_c{0, 1, 0};
    *end.x[0] = x.x;
    *end.x[1] = x.y;
    *end.x[2] = x.z;
    *end.y[0] = y.x;
    *end.y[1] = y.y;
    *end.y[2] = y.z;
}

// Each listed field becomes a comparison followed by &&, and the closing true ends the chain.
// Enables are left out, as they tell what to write and not what is there. Texts compare up to
// their terminating zero. Numbers compare exactly, which suits records that both come out of
// adPartReadFields.
bool haveSameValues(const Record_t& a, const Record_t& b) {
#define TEXT(member, size, field) std::string_view(a.member) == b.member&&
#define INTEGER(member, field, ...) a.member == b.member&&
#define REAL(member, field, ...) a.member == b.member&&
#define ENABLE(member, field)
    return
#include "analysis/dialogs/part_fields.inc"
        true;
#undef TEXT
#undef INTEGER
#undef REAL
#undef ENABLE
}

// In the order of part_fields.inc. adPartKeepChanges takes eight neighbours from Support1Enable
// and from Support2Enable on as one group, so the enables of an end have to stay together in that
// list, with this one first.
constexpr int Record_t::*enables[] = {
#define TEXT(member, size, field)
#define INTEGER(member, field, ...)
#define REAL(member, field, ...)
#define ENABLE(member, field) &Record_t::member,
#include "analysis/dialogs/part_fields.inc"
#undef TEXT
#undef INTEGER
#undef REAL
#undef ENABLE
};

}  // namespace

gr_resource_t adPartLayout() {
    static constexpr gr_resource_field_t layout[] = {
#define TEXT(member, size, field) GR_FIELD(Record_t, member),
#define INTEGER(member, field, ...) GR_FIELD(Record_t, member),
#define REAL(member, field, ...) GR_FIELD(Record_t, member),
#define ENABLE(member, field) GR_FIELD(Record_t, member),
#include "analysis/dialogs/part_fields.inc"
#undef TEXT
#undef INTEGER
#undef REAL
#undef ENABLE
    };
    return {"dia_analysis_part_attr_t", layout};
}

adPartKind_t* adPartFindByDialog(std::string_view dialog) {
    const auto found = std::ranges::find(kinds(), dialog, &adPartKind_t::dialog);
    return found == kinds().end() ? nullptr : &*found;
}
adPartKind_t* adPartFindByName(std::string_view name) {
    const auto found = std::ranges::find(kinds(), name, &adPartKind_t::name);
    return found == kinds().end() ? nullptr : &*found;
}

// The tens of part.kind choose: 15 / 10 is 1, a column, and 62 / 10 is 6, a concrete beam. Below
// 10 the model is asked as well, to tell contour plates from beams. Ids up to 10, records that
// can't be read and other tens give null. Orthogonal beams and twin profiles never come out of
// here.
adPartKind_t* adPartKindOfPhysicalPart(int id) {
    db_part_s part;
    if (id <= 10 || !models().ReadObjectRecord(id, DB_PART, part)) return nullptr;
    switch (part.kind / 10) {
        case 0: return adPartFindByName(models().IsContourPlate(id) ? "contourplate" : "beam");
        case 1: return adPartFindByName("column");
        case 3: return adPartFindByName("pad_footing");
        case 4: return adPartFindByName("strip_footing");
        case 5: return adPartFindByName("concrete_column");
        case 6: return adPartFindByName("concrete_beam");
        case 7: return adPartFindByName("concrete_panel");
        case 8: return adPartFindByName("concrete_slab");
        default: return nullptr;
    }
}

// Codes count from 1 and the table from 0: code 6 reads entry 5 and gives class 2, type 2. On
// false both outputs stay untouched, so adPartWriteFields keeps the part's class when the code is
// unknown.
bool adPartClassOfTypeCode(int code, int& analysisClass, int& analysisType) {
    if (code < 1 || code > std::ssize(classTypes)) return false;
    analysisClass = classTypes[code - 1][0];
    analysisType = classTypes[code - 1][1];
    return true;
}
// Class 4 with type 6 gives 15. A pair that isn't in the table gives 0, which
// adPartClassOfTypeCode refuses, so reading such a part and writing it back leaves its class
// alone.
int adPartClassTypeCode(int analysisClass, int analysisType) {
    for (int code = 1; code <= std::ssize(classTypes); ++code)
        if (classTypes[code - 1][0] == analysisClass && classTypes[code - 1][1] == analysisType) return code;
    return 0;
}

// Without onlyEnabled the enables don't matter and all blocks are written. Otherwise a block whose
// enable is 0 leaves the part's own value in place.
void adPartWriteFields(const Record_t& record, bool onlyEnabled, db_analysis_part_s& part) {
    // END needs pointers to changeable fields, and the parameter is const.
    Record_t r = record;
    const bool all = !onlyEnabled;
    if (all || r.AnalysisClassTypeEnable) adPartClassOfTypeCode(r.AnalysisClassType, part.analysisClass, part.analysisType);
    if (all || r.BuiltupModeEnable) part.builtUpMode = r.BuiltupMode;
    if (all || r.DesignGroupEnable) part.designGroup = r.aDesignGroup;
    writeEnd(END(1), all, part.start);
    writeEnd(END(2), all, part.end);

    // The menu value goes into both members: 0 turns composite off, another value is the kind.
    // adPartReadFields shows 0 when it is off, whatever kind is stored.
    if (all || r.CompositeBeamEnable) {
        part.composite.on = r.CompositeBeam != 0;
        part.composite.kind = r.CompositeBeam;
    }
    if (all || r.CBMaterialEnable) part.composite.material = r.CBMaterial;
    if (all || r.CBSlabThicknessEnable) part.composite.slabThickness = r.CBSlabThickness;
    // This enable carries the divisor too; the one for the right side doesn't.
    if (all || r.CBWidthLeftEnable) {
        part.composite.leftMode = r.CBWidthModeLeft;
        part.composite.leftWidth = r.CBWidthLeft;
        part.composite.divisor = r.CBDiv;
    }
    if (all || r.CBWidthRightEnable) {
        part.composite.rightMode = r.CBWidthModeRight;
        part.composite.rightWidth = r.CBWidthRight;
    }

    if (all || r.SpanningEnable) part.loadSpanning = r.Spanning;
    if (all || r.SpanningDirectionEnable) part.primaryAxis = {r.SpanningDirectionX, r.SpanningDirectionY, r.SpanningDirectionZ};
    if (all || r.LoadGenerationSelfWeightEnable) part.selfWeight = r.LoadGenerationSelfWeight != 0;
    if (all || r.LoadGenerationGroupsEnable) {
        auto& generated = part.loadGeneration;  // the dialog shows six; a program may have given it more, which stay
        // Takes out the first six entries, or as many as there are, which are those that
        // adPartReadFields shows; of eight, two stay. Without this a group cleared in the dialog
        // would remain.
        generated.erase(generated.begin(), std::next(generated.begin(), std::min<long>(6, std::ssize(generated))));
        const int groups[] = {r.LoadGenerationGroup1, r.LoadGenerationGroup2, r.LoadGenerationGroup3,
                              r.LoadGenerationGroup4, r.LoadGenerationGroup5, r.LoadGenerationGroup6};
        const double values[] = {r.LoadGenerationValue1, r.LoadGenerationValue2, r.LoadGenerationValue3,
                                 r.LoadGenerationValue4, r.LoadGenerationValue5, r.LoadGenerationValue6};
        // Rows without a group or with value 0 leave no entry. Two rows with the same group make
        // one entry with the later value: group 3 with 1.0 and then with 0.5 stores 0.5.
        for (size_t i = 0; i < 6; ++i)
            if (groups[i] && values[i] != 0) part.loadGeneration[groups[i]] = values[i];
    }
    if (all || r.CreateFixedSupportsEnable) part.fixedSupports = r.CreateFixedSupports != 0;
    if (all || r.LoadPartNamesEnable) {
        part.loadPartNamesOn = r.LoadPartNamesInclude != 0;
        part.loadPartNames = r.LoadPartNames;
    }

    if (all || r.MemberAxisLocationEnable) part.memberAxis = r.MemberAxisLocation;
    if (all || r.AxisModifierXEnable) part.axisModifiers[0] = {r.AxisModifierX, r.AxisCoordX};
    if (all || r.AxisModifierYEnable) part.axisModifiers[1] = {r.AxisModifierY, r.AxisCoordY};
    if (all || r.AxisModifierZEnable) part.axisModifiers[2] = {r.AxisModifierZ, r.AxisCoordZ};
    if (all || r.AxisOffsetEnable) part.axisOffset = {r.AxisOffsetX, r.AxisOffsetY, r.AxisOffsetZ};
    if (all || r.KeepAxisEnable) part.keepAxis = r.KeepAxis;
    // On is kept as tolerance 0 and off as -1. Reading takes 0 alone for on, so a tolerance of 5
    // shows as off.
    if (all || r.ConnectivityEnable) part.connectivityTolerance = r.Connectivity ? 0 : -1;
    if (all || r.LongitOffsetEnable) part.longitudinalMode = r.LongitOffset;
    if (all || r.PhysicalFreezedEnable) analysis::Analysis_i::Get()->FreezePart(part, r.PhysicalFreezed != 0);
    if (all || r.SupportedEnable) part.isOnGround = r.Supported != 0;
    // The length counts only with offset type 0; type 1 with length 25 stores 0.
    if (all || r.Offset1Enable) {
        part.start.offsetType = r.OffsetType1;
        part.longitudinalOffset[0] = r.OffsetType1 ? 0 : r.OffsetX1;
    }
    if (all || r.Offset2Enable) {
        part.end.offsetType = r.OffsetType2;
        part.longitudinalOffset[1] = r.OffsetType2 ? 0 : r.OffsetX2;
    }

    if (all || r.ADProfileEnable) part.profile = tools::Trimmed(r.aADProfile);
    if (all || r.CurvedBeamEnable) part.curvedMode = r.CurvedBeam;
    if (all || r.SplitCountEnable) part.splitCount = r.SplitCount;
    if (all || r.SplitDistancesEnable) models().ParseList(r.aSplitDistances, part.splitDistances);
    if (all || r.BarStartNumberEnable) part.barStart = r.BarStartNumber;
    if (all || r.MemberStartNumberEnable) part.memberStart = r.MemberStartNumber;
    if (all || r.AreaElementTypeEnable) part.elementType = r.AreaElementType;
    if (all || r.AreaXYRotationEnable) part.rotationXY = r.AreaXYRotation;
    if (all || r.AreaElementSizeEnable) {
        part.elementSizes = {r.AreaElementSizeX, r.AreaElementSizeY};
        part.elementSizeAtHoles = r.AreaElementSizeHoles;
    }
    if (all || r.AreaStartNumberEnable) part.areaStart = r.AreaStartNumber;
    if (all || r.SimpleAreaEnable) part.simpleArea = r.SimpleArea != 0;
    if (all || r.AreaHoleLimitEnable) part.holeLimit = r.AreaHoleLimit;
    if (all || r.RigidDiaphragmFilterEnable) part.diaphragmFilter = r.RigidDiaphragmFilter;
}

// Leaves the enables alone, so a dialog keeps its switches. A field added to part_fields.inc needs
// a line here and one in adPartWriteFields; without the line here, adPartHasFields would see it as
// equal and adPartKeepChanges would drop it.
void adPartReadFields(const db_analysis_part_s& part, Record_t& r) {
    r.AnalysisClassType = adPartClassTypeCode(part.analysisClass, part.analysisType);
    r.BuiltupMode = part.builtUpMode;
    tools::CopyUtf8(r.aDesignGroup, part.designGroup);
    readEnd(part.start, END(1));
    readEnd(part.end, END(2));
    r.CompositeBeam = part.composite.on ? part.composite.kind : 0;
    tools::CopyUtf8(r.CBMaterial, part.composite.material);
    r.CBSlabThickness = part.composite.slabThickness;
    r.CBDiv = part.composite.divisor;
    r.CBWidthModeLeft = part.composite.leftMode;
    r.CBWidthLeft = part.composite.leftWidth;
    r.CBWidthModeRight = part.composite.rightMode;
    r.CBWidthRight = part.composite.rightWidth;
    r.Spanning = part.loadSpanning;
    r.LoadGenerationSelfWeight = part.selfWeight;
    r.SpanningDirectionX = part.primaryAxis.x;
    r.SpanningDirectionY = part.primaryAxis.y;
    r.SpanningDirectionZ = part.primaryAxis.z;
    int* const groups[] = {&r.LoadGenerationGroup1, &r.LoadGenerationGroup2, &r.LoadGenerationGroup3,
                           &r.LoadGenerationGroup4, &r.LoadGenerationGroup5, &r.LoadGenerationGroup6};
    double* const values[] = {&r.LoadGenerationValue1, &r.LoadGenerationValue2, &r.LoadGenerationValue3,
                              &r.LoadGenerationValue4, &r.LoadGenerationValue5, &r.LoadGenerationValue6};
    auto generated = part.loadGeneration.begin();
    // Shows the first six entries in the container's own order and fills the remaining rows with
    // zeros, which writing skips. The iterator must not be read or moved once it is at the end.
    for (size_t i = 0; i < 6; ++i) {
        const bool isAny = generated != part.loadGeneration.end();
        *groups[i] = isAny ? generated->first : 0;
        *values[i] = isAny ? generated->second : 0;
        if (isAny) ++generated;
    }
    r.CreateFixedSupports = part.fixedSupports;
    r.LoadPartNamesInclude = part.loadPartNamesOn;
    tools::CopyUtf8(r.LoadPartNames, part.loadPartNames);
    r.MemberAxisLocation = part.memberAxis;
    r.KeepAxis = part.keepAxis;
    r.Connectivity = part.connectivityTolerance == 0;
    r.AxisModifierX = part.axisModifiers[0].code;
    r.AxisCoordX = part.axisModifiers[0].coordinate;
    r.AxisModifierY = part.axisModifiers[1].code;
    r.AxisCoordY = part.axisModifiers[1].coordinate;
    r.AxisModifierZ = part.axisModifiers[2].code;
    r.AxisCoordZ = part.axisModifiers[2].coordinate;
    r.AxisOffsetX = part.axisOffset.x;
    r.AxisOffsetY = part.axisOffset.y;
    r.AxisOffsetZ = part.axisOffset.z;
    r.LongitOffset = part.longitudinalMode;
    r.PhysicalFreezed = part.physicalFrozen;
    r.Supported = part.isOnGround;
    r.OffsetType1 = part.start.offsetType;
    r.OffsetX1 = part.longitudinalOffset[0];
    r.OffsetType2 = part.end.offsetType;
    r.OffsetX2 = part.longitudinalOffset[1];
    tools::CopyUtf8(r.aADProfile, part.profile);
    r.CurvedBeam = part.curvedMode;
    r.SplitCount = part.splitCount;
    r.BarStartNumber = part.barStart;
    r.MemberStartNumber = part.memberStart;
    // 1200 and 600.5 become "1200.00000 600.50000". Comparisons work on this text, so 600.5 and
    // 600.500001 count as the same.
    std::string distances;
    for (const double distance : part.splitDistances) distances += (distances.empty() ? "" : " ") + tools::FormatText("%.5f", distance);
    tools::CopyUtf8(r.aSplitDistances, distances);
    r.AreaElementType = part.elementType;
    r.AreaXYRotation = part.rotationXY;
    r.AreaStartNumber = part.areaStart;
    r.AreaElementSizeX = part.elementSizes[0];
    r.AreaElementSizeY = part.elementSizes[1];
    r.AreaElementSizeHoles = part.elementSizeAtHoles;
    r.SimpleArea = part.simpleArea;
    r.AreaHoleLimit = part.holeLimit;
    tools::CopyUtf8(r.RigidDiaphragmFilter, part.diaphragmFilter);
}

void adPartEnableAll(Record_t& r) {
    for (int Record_t::*enable : enables) r.*enable = 1;
}

// Compares what the dialog would show before and after the write, not the raw input. Both sides so
// go through the same conversions: a support axis entered as (0, 0, 2) equals a stored (0, 0, 1),
// and an unknown class code counts as no change. With nothing enabled the answer is true.
bool adPartHasFields(const db_analysis_part_s& part, const Record_t& wanted) {
    db_analysis_part_s changed = part;
    adPartWriteFields(wanted, true, changed);
    Record_t before{}, after{};
    adPartReadFields(part, before);
    adPartReadFields(changed, after);
    return haveSameValues(before, after);
}

// Tries each enabled switch by itself on the unchanged part and keeps those that would alter
// something. If spanning and the kept axis are enabled and the part already has that spanning but
// not that axis setting, KeepAxisEnable alone remains. The values in r stay as they are.
bool adPartKeepChanges(const db_analysis_part_s& part, Record_t& r) {
    Record_t none = r;
    for (int Record_t::*enable : enables) none.*enable = 0;
    Record_t changes = none;
    const std::span all(enables);
    for (size_t i = 0, count = 0; i < all.size(); i += count) {
        // Tried alone, a freedom of a joint that is to become a support would go into the
        // connection, as writeEnd would see no support yet. So an end is tried with all its
        // enabled switches at once.
        constexpr size_t ofEnd = 8;  // what its freedoms mean depends on whether it is a support
        count = all[i] == &Record_t::Support1Enable || all[i] == &Record_t::Support2Enable ? ofEnd : 1;
        const auto group = all.subspan(i, count);
        if (std::ranges::none_of(group, [&r](int Record_t::*enable) { return r.*enable != 0; })) continue;
        Record_t one = none;
        // Copied and not set to 1, so a switch that was off in r stays off even where the rest of
        // its end differs.
        for (int Record_t::*enable : group) one.*enable = r.*enable;
        if (adPartHasFields(part, one)) continue;
        for (int Record_t::*enable : group) changes.*enable = r.*enable;
    }
    r = changes;
    return std::ranges::any_of(enables, [&r](int Record_t::*enable) { return r.*enable != 0; });
}

// What the file of a reference model tells of its objects, as labels and values in groups: reference_group_titles.inc.

#include "reports/inquiry/reference_attributes.h"

#include <cstdlib>
#include <optional>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/unit_settings.h"
#include "corpa/model/reference_shapes.h"
#include "fundora/date.h"
#include "geometry/vector_math.h"
#include "intakor/foreign_object.h"
#include "reports/inquiry/inquiry_texts.h"
#include "reports/inquiry/report_lines.h"
#include "view/selection/hierarchic_level.h"

namespace {

using namespace Intaka;
using Pairs_t = std::vector<std::pair<std::string, std::string>>;

constexpr int angle = 5;
constexpr double millimetres = 1000;
// Keys of the groups. Profiles take 1 to 12 as plain numbers in addProfiles, and the fixed sets
// bring theirs from property_sets.inc. A new group needs a key of its own, because merge joins
// whatever shares one.
enum Group_e {
    Nested = -1,
    NameValues = 13,
    CustomSets = 28,
    Product = 29,
    Material = 30,
    MaterialLayers = 31,
    DwgClass = 32,
    Content = 33
};

std::string label(const char* key) { return diaGetLabelText(key); }
// The suffix here and the value in measure follow the same mode, so a label names a unit only when
// the value was formatted in it. With the mode off, 2.5 is written as "2.500000" without a suffix.
std::string unitSuffix(int quantity) { return io_reference_units_mode() ? io_inquire_unit_suffix(quantity) : std::string(); }
std::string measure(int quantity, double value) {
    return io_reference_units_mode() ? untFormatUnitValue(quantity, value, 0) : std::to_string(value);
}
std::string truth(bool value) { return label(value ? "albl_True" : "albl_False"); }
std::string decimals3(double value) {
    // The longest double has 309 digits before the point; with a sign, the point, three decimals
    // and the closing zero that makes 315 characters, so the text fits.
    char text[400];
    std::snprintf(text, sizeof text, "%.3f", value);
    return text;
}
std::string dateText(int64_t moment) {
    optOptions_c& options = optOptions_c::Get();
    // A moment of 0 means no date. addProduct relies on this for a modification date that isn't
    // set.
    if (!moment) return {};
    return tools::get_date_time_string_ex(moment, {.imperialDate = options.IsImperialDate()});
}

void merge(io_reference_group_map& groups, int key, Pairs_t pairs) {
    // Appends to a group that exists, so sets with the same key follow one another in the order of
    // the calls. The group is created even when there are no pairs to add.
    Pairs_t& group = groups[key];
    std::ranges::move(pairs, std::back_inserter(group));
}

// --- Sets with fixed properties. What may be missing is only told when the file has it.

struct Lines_s {
    // In the order of the calls, which is the order in the report. The owner moves them out into
    // merge when the set is complete.
    Pairs_t pairs;

    void Add(const std::string& name, std::string value) { pairs.emplace_back(name, std::move(value)); }
    void Text(const char* key, const std::string& value) { Add(label(key), value); }
    void Truth(const char* key, bool value) { Add(label(key), truth(value)); }
    // The overloads for optional values add nothing when the file has no value, while those for
    // plain values always add a line. The macros below use one name for both and let the type of
    // the property choose.
    void Truth(const char* key, const Flag_t& value) {
        if (value) Truth(key, *value);
    }
    void Integer(const char* key, int value) { Add(label(key), std::to_string(value)); }
    void Integer(const char* key, const Count_t& value) {
        if (value) Integer(key, *value);
    }
    // A plain double converts to Real_t and so always gives a line, which addProfile makes use of.
    void Measure(const char* key, int quantity, const Real_t& value) {
        if (value) Add(label(key) + unitSuffix(quantity), measure(quantity, *value));
    }
    // Takes the two unit names only to be called like the overload for Unit_t, so REAL works for
    // both. A bare number carries no unit code, and they are ignored.
    void Real(const char* key, const Real_t& value, const char*, const char*) {
        if (value) Add(label(key), decimals3(*value));
    }
    void Real(const char* key, const Unit_t& value, const char* unit1, const char* unit2) {
        if (!value) return;
        // The code in the file picks one of the set's two unit names. Code 2 gives W_Per_m2_Kelvin
        // for DoorCommon but UNDEFINED for CurtainWallCommon, which has only one name. A set
        // without names gets no suffix at all, nor does any set while the units mode is off.
        const char* unit = value->unit == 1 ? unit1 : value->unit == 2 ? unit2 : nullptr;
        const std::string suffix = !io_reference_units_mode() || !unit1 ? "" : " [" + (unit ? label(unit) : "UNDEFINED") + "]";
        Add(label(key) + suffix, decimals3(value->value));
    }
};

// The units of measured properties, by set and code
struct Units_s {
    const char *first = nullptr, *second = nullptr;
};
// SET builds these names by pasting "Units" to the name of the set, so each set in
// property_sets.inc needs a constant here, even an empty one. Renaming one breaks the expansion.
[[maybe_unused]] constexpr Units_s noUnits, CurtainWallCommonUnits{"albl_Units_W_Per_m2_Kelvin"},
    DoorCommonUnits{"albl_Units_m3_Per_sec", "albl_Units_W_Per_m2_Kelvin"},
    DoorWindowGlazingTypeUnits{"albl_Units_m", "albl_Units_W_Per_m2_Kelvin"},
    SlabCommonUnits{"albl_Units_W_Per_m2_Kelvin", "albl_Units_Deg"}, BeamCommonUnits, ColumnCommonUnits, DoorWindowShadingTypeUnits,
    MemberCommonUnits, RailingCommonUnits, RampCommonUnits, RoofCommonUnits, StairCommonUnits, WallCommonUnits, WindowCommonUnits;

void addFixedSets(const Intakor::AttributeTableRow& row, io_reference_group_map& groups) {
// The included list consists of blocks that begin with SET and finish with END, with one line per
// property between them. SET opens an if block with its own set, lines and units, and END closes
// the brace, so the two must come in pairs. Property names are checked by the compiler, as they
// become members of set.
#define SET(Name, key)                                \
    if (row.hasIFC2X3_PSet_##Name()) {                \
        constexpr int group = key;                    \
        constexpr Units_s units = Name##Units;        \
        const auto set = row.getIFC2X3_PSet_##Name(); \
        Lines_s lines;
#define TEXT(key, Name) lines.Text(key, set.Name);
#define TRUTH(key, Name) lines.Truth(key, set.Name);
#define INTEGER(key, Name) lines.Integer(key, set.Name);
#define LENGTH(key, Name) lines.Measure(key, IO_LENGTH, set.Name);
#define ANGLE(key, Name) lines.Measure(key, angle, set.Name);
#define REAL(key, Name) lines.Real(key, set.Name, units.first, units.second);
// The cast uses units once, so a set without REAL lines doesn't leave the constant unused.
#define END                                       \
    static_cast<void>(units);                     \
    merge(groups, group, std::move(lines.pairs)); \
    }
#include "reports/inquiry/property_sets.inc"
#undef SET
#undef TEXT
#undef TRUTH
#undef INTEGER
#undef LENGTH
#undef ANGLE
#undef REAL
#undef END
}

// --- All other sets

std::string valueText(const IFC2X3PropertySingleValue& value) {
    // Factors to cubic and square millimetres: a volume of 0.5 is passed to measure as 500000000.
    constexpr double m3 = 1e9, m2 = 1e6;
    // The type decides which getter holds the value. Types 5 to 8 are the quantities, and addSet
    // has the same list for its suffixes, so the two must change together. A type without a case
    // is read as a real number and shown with three decimals.
    switch (value.getValueType()) {
        case 1: return value.getStringValue();
        case 2: return truth(value.getBooleanValue());
        case 3: return std::to_string(value.getIntValue());
        case 5: return measure(IO_LENGTH, value.getRealValue());
        case 6: return measure(IO_VOLUME, value.getRealValue() * m3);
        case 7: return measure(IO_WEIGHT, value.getRealValue());
        case 8: return measure(IO_AREA, value.getRealValue() * m2);
        case 10: return tools::Date_c(value.getInt64Value()).GetString(optOptions_c::Get().GetBool("QZ_IMPERIAL_DATE"));
        default: return decimals3(value.getRealValue());
    }
}

void addSet(const IFC2X3PropertySet& set, const std::string& prefix, int key, io_reference_group_map& groups) {
    Pairs_t pairs;
    for (int i = 0; i < set.getCount(); ++i) {
        const IFC2X3Property& property = set.getProperty(i);
        // Names grow into dotted paths. In a set "A", a complex property "B" with the usage name
        // "C" that holds "D" ends up as "A.B.C.D".
        std::string name = prefix + "." + property.getName();
        if (property.getType() == 2) {
            const IFC2X3PropertyComplex& complex = property.getPropertyComplex();
            // Inner sets share the key Nested at whatever depth they are, and are merged before
            // the simple properties of the outer set, which wait for the end of the loop.
            addSet(complex.getPropertySet(), name + "." + complex.getUsageName(), Nested, groups);
            continue;
        }
        const IFC2X3PropertySingleValue& value = property.getPropertySingleValue();
        const int type = value.getValueType();
        const int quantity = type == 5 ? IO_LENGTH : type == 6 ? IO_VOLUME : type == 7 ? IO_WEIGHT : type == 8 ? IO_AREA : 0;
        // The suffix becomes part of the name, so the keys that io_reference_get_attributes hands
        // out differ with the units mode.
        if (quantity) name += unitSuffix(quantity);
        pairs.emplace_back(std::move(name), valueText(value));
    }
    merge(groups, key, std::move(pairs));
}

// --- The profile of a body that is one extrusion

template <typename Profile>
void addProfile(const Profile& profile, int key, std::initializer_list<const char*> dimensions, io_reference_group_map& groups) {
    Lines_s lines;
    // Origin and extrusion are lengths and go from metres to millimetres; xDir is a direction and
    // isn't scaled.
    const Vector_c points[]{profile.origin * millimetres, profile.xDir, profile.extrusion * millimetres};
    // The widest of the three points sets the width for all of them, so that the coordinates stand
    // in columns.
    int width = 0;
    for (const Vector_c& p : points) width = std::max(width, io_point_text_width(p));
    const char* const names[]{"albl_Origin", "XDir", "albl_Extrusion"};
    for (int i = 0; i < 3; ++i) lines.Add(label(names[i]) + unitSuffix(IO_LENGTH), io_point_text(points[i], width));
    lines.Text("albl_Profile_name", profile.name);
    // For a profile type without Dimensions() this part isn't compiled, and the report has only
    // the placement and the name.
    if constexpr (requires { profile.Dimensions(); }) {
        size_t i = 0;
        // Names and values are matched by position alone. The list must follow the order of
        // Dimensions() and must not be longer than it.
        for (const char* name : dimensions) {
            const double value = profile.Dimensions()[i++];
            // The end of the key tells an angle from a length. A slope of 0.1 radians becomes
            // about 5.73 degrees, while a width of 0.3 becomes 300 millimetres. A new slope needs
            // a key with the same ending.
            if (std::string_view(name).ends_with("Slope"))
                lines.Measure(name, angle, value * 180 / M_PI);
            else
                lines.Measure(name, IO_LENGTH, value * millimetres);
        }
    }
    merge(groups, key, std::move(lines.pairs));
}

// Each case passes its own group key and the labels in the order of the profile's dimensions, so a
// label moved within a list would name another value. A row whose type has no case gets no profile
// group.
void addProfiles(const Intakor::AttributeTableRow& row, io_reference_group_map& groups) {
    constexpr const char *flange = "albl_Flange_thickness", *web = "albl_Web_thickness", *width = "albl_Flange_width",
                         *fillet = "albl_FilletRadius", *edge = "albl_EdgeRadius", *wall = "albl_WallThickness", *depth = "albl_Depth";
    switch (row.getParametricObjectType()) {
        case ATTRIBUTE_C_SHAPE:
            return addProfile(row.getIFC2X3_ParametricObject_CShapeProfile(), 1,
                              {depth, "albl_Width", wall, "albl_Girth", "albl_InternalFilletRadius"}, groups);
        case ATTRIBUTE_CIRCLE_HOLLOW:
            return addProfile(row.getIFC2X3_ParametricObject_CircleHollowProfile(), 2, {"albl_Radius", wall}, groups);
        case ATTRIBUTE_CIRCLE: return addProfile(row.getIFC2X3_ParametricObject_CircleProfile(), 3, {"albl_Radius"}, groups);
        case ATTRIBUTE_ELLIPSE:
            return addProfile(row.getIFC2X3_ParametricObject_EllipseProfile(), 4, {"albl_SemiAxis1", "albl_SemiAxis2"}, groups);
        case ATTRIBUTE_I_SHAPE:
            return addProfile(row.getIFC2X3_ParametricObject_IShapeProfile(), 5,
                              {"albl_OverallWidth", "albl_OverallDepth", web, flange, fillet}, groups);
        case ATTRIBUTE_L_SHAPE:
            return addProfile(row.getIFC2X3_ParametricObject_LShapeProfile(), 6,
                              {depth, "albl_Width", "albl_Thickness", fillet, edge, "albl_LegSlope"}, groups);
        case ATTRIBUTE_RECTANGLE_HOLLOW:
            return addProfile(row.getIFC2X3_ParametricObject_RectangleHollowProfile(), 7,
                              {"XDim", "YDim", wall, "albl_InnerFilletRadius", "albl_OuterFilletRadius"}, groups);
        case ATTRIBUTE_RECTANGLE: return addProfile(row.getIFC2X3_ParametricObject_RectangleProfile(), 8, {"XDim", "YDim"}, groups);
        case ATTRIBUTE_T_SHAPE:
            return addProfile(
                row.getIFC2X3_ParametricObject_TShapeProfile(), 9,
                {depth, width, web, flange, fillet, "albl_FlangeEdgeRadius", "albl_WebEdgeRadius", "albl_WebSlope", "albl_FlangeSlope"},
                groups);
        case ATTRIBUTE_U_SHAPE:
            return addProfile(row.getIFC2X3_ParametricObject_UShapeProfile(), 10,
                              {depth, width, web, flange, fillet, edge, "albl_FlangeSlope"}, groups);
        case ATTRIBUTE_Z_SHAPE:
            return addProfile(row.getIFC2X3_ParametricObject_ZShapeProfile(), 11, {depth, width, web, flange, fillet, edge}, groups);
        case ATTRIBUTE_CUSTOM: return addProfile(row.getParametricObject_CustomProfile(), 12, {}, groups);
        default: return;
    }
}

// --- Who made it, and of what

void addNameValues(const Intakor::AttributeTableRow& row, io_reference_group_map& groups) {
    Pairs_t pairs;
    for (int i = 0; i < row.getNameValueCount(); ++i) {
        std::string name = row.getNameValueNameW(i), value = row.getNameValueValueW(i);
        // These two hold a moment as digits in a text. Base 0 also accepts hexadecimal with 0x and
        // octal with a leading 0, and a text that doesn't start with a number gives 0. The date
        // keeps one form here, whatever the option for imperial dates says.
        if (name == "LASTMODIFIEDDATE" || name == "CREATIONDATE")
            value = tools::Date_c(std::strtoll(value.c_str(), nullptr, 0)).GetString(false);
        pairs.emplace_back(std::move(name), std::move(value));
    }
    // Merged even when there are no pairs, so every row that was filled leaves at least this
    // group.
    merge(groups, NameValues, std::move(pairs));
}

void addProduct(const Intakor::Product_s& product, io_reference_group_map& groups) {
    constexpr const char* actions[]{"NOCHANGE", "MODIFIED", "ADDED", "DELETED", "UNDEFINED", "NOTDEFINED"};
    Lines_s lines;
    lines.Text("albl_FamilyName", product.person.familyName);
    lines.Text("albl_GivenName", product.person.givenName);
    lines.Text("albl_MiddleNames", product.person.middleNames);
    lines.Text("albl_Roles", product.person.roles);
    // Organisation and application are told only at the top hierarchic level; the person and the
    // history below appear at each level.
    if (sel_get_hierarchic_level() == 0) {
        lines.Text("albl_OrganizationNames", product.organisation.names);
        lines.Text("albl_OrganizationDescription", product.organisation.description);
        lines.Text("albl_OrganizationRoles", product.organisation.roles);
        lines.Text("albl_Version", product.application.version);
        lines.Text("albl_ApplicationFullName", product.application.fullName);
        lines.Text("albl_ApplicationIdentifier", product.application.identifier);
    }
    const Intakor::OwnerHistory_s& history = product.history;
    lines.Integer("albl_status_titel_state", history.state);
    // The cast turns a negative action into a very large number, so a single comparison covers
    // both ends of the table. An action outside it leaves the value empty.
    lines.Text("albl_ChangeAction", size_t(history.changeAction) < std::size(actions) ? actions[history.changeAction] : "");
    lines.Text("albl_CreationDate", dateText(history.creationDate));
    // A missing date becomes 0 and so an empty text; the line after it tells whether the file had
    // one.
    lines.Text("albl_LastModifiedDate", dateText(history.lastModifiedDate.value_or(0)));
    lines.Truth("albl_IsSetLastModifiedDate", history.lastModifiedDate.has_value());
    lines.Text("albl_Name", product.name);
    lines.Text("albl_Description", product.description);
    lines.Text("albl_ObjectType", product.objectType);
    merge(groups, Product, std::move(lines.pairs));
}

std::string colourText(const Intakor::Rgba_t& c) {
    return "(" + std::to_string(c[0]) + ", " + std::to_string(c[1]) + ", " + std::to_string(c[2]) + ", " + std::to_string(c[3]) + ")";
}

void addMaterial(const Intakor::Material_s& material, io_reference_group_map& groups) {
    Lines_s lines;
    lines.Text("albl_Material", material.name);
    // The colour is optional and its line is left out without one, while the name is told even
    // when it is empty.
    if (material.colour) lines.Text("albl_Color", colourText(*material.colour));
    merge(groups, Material, std::move(lines.pairs));
}

void addLayers(const Intakor::MaterialLayerSetUsage_s& usage, io_reference_group_map& groups) {
    // Every name starts with the label of the set, and those of a layer also with the layer's own,
    // so all can share one group and still be told apart.
    const std::string set = label("albl_MaterialLayerSet") + ".";
    Lines_s lines;
    lines.Add(set + label("albl_Name"), usage.name);
    lines.Add(set + label("albl_OffsetFromReferenceLine") + unitSuffix(IO_LENGTH), measure(IO_LENGTH, usage.offset));
    constexpr const char* axes[]{"albl_Axis1", "albl_Axis2", "albl_Axis3"};
    // Directions count from 1, so 2 picks axes[1], the second axis. Another number gives no line,
    // as does a sense other than 1 or 2 below.
    if (usage.direction >= 1 && usage.direction <= 3) lines.Add(set + label("albl_Direction"), label(axes[usage.direction - 1]));
    if (usage.sense == 1 || usage.sense == 2)
        lines.Add(set + label("albl_Sense"), label(usage.sense == 1 ? "albl_Negative" : "albl_Positive"));
    for (size_t i = 0; i < usage.layers.size(); ++i) {
        const Intakor::MaterialLayer_s& layer = usage.layers[i];
        std::string name = label("albl_LayerN");
        // The number replaces the placeholder by plain text search, counted from 1: "Layer %d"
        // becomes "Layer 3" for usage.layers[2]. A label without the placeholder is used as it is.
        if (const size_t number = name.find("%d"); number != std::string::npos) name.replace(number, 2, std::to_string(i + 1));
        name = set + name + ".";
        if (layer.thickness) lines.Add(name + label("albl_Thickness") + unitSuffix(IO_LENGTH), measure(IO_LENGTH, *layer.thickness));
        constexpr const char* answers[]{"albl_Unknown", "albl_False", "albl_True"};
        // 0 is unknown, 1 false and 2 true; a value beyond that gives no line.
        if (size_t(layer.ventilated) < std::size(answers)) lines.Add(name + label("albl_Ventilated"), label(answers[layer.ventilated]));
        lines.Add(name + label("albl_Material"), layer.material);
        if (layer.colour) lines.Add(name + label("albl_Color"), colourText(*layer.colour));
    }
    merge(groups, MaterialLayers, std::move(lines.pairs));
}

void addRow(const Intakor::AttributeTableRow& row, io_reference_group_map& groups) {
    addProfiles(row, groups);
    addNameValues(row, groups);
    addFixedSets(row, groups);
    // All custom sets go into one group, where the set's name at the start of each property keeps
    // them apart.
    for (int i = 0; i < row.getIFC2X3_PSet_CustomCount(); ++i)
        addSet(row.getIFC2X3_PSet_Custom(i).set, row.getIFC2X3_PSet_Custom(i).name, CustomSets, groups);
    if (row.hasIFC2X3_Product()) addProduct(row.getIFC2X3_Product(), groups);
    if (row.hasIFC2X3_Material()) addMaterial(row.getIFC2X3_Material(), groups);
    if (row.hasIFC2X3_MaterialLayerSetUsage()) addLayers(row.getIFC2X3_MaterialLayerSetUsage(), groups);
}

// Adds at most one pair, the class of an object of kind 3, and only when the option asks for it.
// The position of a name in the table is its code, so code 3 reads as TEXT; entries must keep
// their places, including the INVALID in the middle.
void addDwgClass(const Intakor::ReferenceFile& file, int foreign, io_reference_group_map& groups) {
    // clang-format off
    constexpr const char* names[]{
        "INVALID",           "BLOCKTABLE",        "PROXY",           "TEXT",          "MTEXT",          "POLYFACEMESH",
        "AECDBMVBLOCKREF",   "AECDBENTREF",       "AECDBCAMERA",     "AECDBMASKBLOCKREF", "AECDBMASSELEM", "AECDBPOLYGON",
        "AECDBMASSGROUP",    "AECDBSLICE",        "AECDBLAYOUTCURVE", "AECDBLAYOUTGRID2D", "AECDBLAYOUTGRID3D", "AECDBCLIPVOL",
        "AECDB2DSECTION",    "AECDBBDGELEVLINE",  "AECDBBDGSECTIONLINE", "AECDBBDGSECTION", "AECDBCEILINGGRID", "AECDBCURTAINWALLLAYOUT",
        "AECDBCURTAINWALLUNIT", "AECDBDOOR",      "AECDBOPENING",    "AECDBRAILING",  "AECDBROOF",      "AECDBROOFSLAB",
        "AECDBSLAB",         "AECDBSPACE",        "AECDBSPACEBOUNDARY", "AECDBSTAIR", "AECDBWALL",      "AECDBWINDOW",
        "AECDBWINDOWASSEMBLY", "AECDBAREA",       "AECDBAREAGROUP",  "AECDBDIMENSIONGROUP", "AECDBSCHEDULETABLE", "INVALID",
        "3DSOLID",           "BODY",              "REGION",          "POLYGONMESH"};
    // clang-format on
    if (!optOptions_c::Get().GetBool("QZ_INCLUDE_DWG_ATTRIBUTES_IN_REPORTS_AND_INQUIRE")) return;
    const Intaka::ReferenceObjectClass cls = file.GetClass(foreign);
    if (cls.getKind() != 3) return;
    const size_t code = cls.getCode();
    // A code past the end of the table is shown as entry 0, INVALID.
    merge(groups, DwgClass, {{label("albl_DWG_Class"), names[code < std::size(names) ? code : 0]}});
}

// Finds the file that holds the picked piece and fills its row. foreign is set even when nothing
// is found. The caller gets shared ownership, so the file stays alive while its classes are read.
std::shared_ptr<const Intakor::ReferenceFile> rowOf(int id, int sub, int& foreign, Intakor::AttributeTableRow& row) {
    foreign = model::GetForeignObject(id, sub);
    auto file = Intakor::ReferenceFile::Find(foreign);
    // Only with no piece picked may the model's own content stand in; a piece whose file isn't
    // found gives null.
    if (!file && !sub) file = models().GetContent(id);  // the whole model: its project
    return file && file->FillRow(foreign, row) ? file : nullptr;
}

}  // namespace

io_reference_group_map io_reference_get_row_groups(int id, int sub) {
    io_reference_group_map groups;
    Intakor::AttributeTableRow row;
    int foreign = -1;
    const auto file = rowOf(id, sub, foreign, row);
    if (!file) return groups;
    addRow(row, groups);
    // A row can be filled while foreign is negative, and then there is no object whose class could
    // be asked for.
    if (foreign >= 0) addDwgClass(*file, foreign, groups);
    return groups;
}

bool io_reference_get_attributes(int id, int sub, bool withUnits, std::map<std::string, std::string>* labels) {
    // Must come before the groups are built, since names and values are formatted during that
    // step. The mode stays as it is set here after the return.
    io_reference_set_units_mode(withUnits);
    const io_reference_group_map groups = io_reference_get_row_groups(id, sub);
    // labels may be null when only the answer is wanted. The groups are flattened, so a name that
    // occurs again overwrites the earlier value.
    if (labels)
        for (const auto& [key, pairs] : groups)
            for (const auto& [name, value] : pairs) (*labels)[name] = value;
    // True as soon as a row was found, because addNameValues leaves a group even when it is empty.
    return !groups.empty();
}

int io_reference_content_group(int id, io_reference_group_map& groups) {
    const auto file = models().GetContent(id);
    // A model without content leaves the groups untouched.
    if (!file) return 0;
    Pairs_t pairs;
    // Classes without a name are left out of both the group and the returned count.
    for (int i = 0; i < file->getObjectCountByClassIndexCount(); ++i)
        if (const std::string name = file->getClassOfObjectCountByClass(i).getName(); !name.empty())
            pairs.emplace_back(name, std::to_string(file->getCountOfObjectCountByClass(i)));
    // Taken before the pairs are moved away, as their size can't be relied on afterwards.
    const int count = static_cast<int>(pairs.size());
    merge(groups, Content, std::move(pairs));
    return count;
}

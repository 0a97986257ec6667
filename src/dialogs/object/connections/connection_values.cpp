/*
 * Moves one named value at a time between a dialog value and a component record. Reading and
 * writing try the same places in the same order: the attribute block, then the fields that need
 * code of their own, then the user-defined attributes in the model's working list. A kind that
 * doesn't fit the block is logged and dropped there, not passed on. Up vectors and bolt structures
 * are composed of several dialog values that come one by one, so their parts are kept in
 * file-level state, which joint_remember_composed_values fills from a record.
 */
#include "dialogs/object/connections/connection_values.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "base/model_library.h"
#include "corpa/objects/co_bolt.h"
#include "dialogs/object/connections/connection_record.h"
#include "dialogs/object/user_attribute_values.h"
#include "fundora/log.h"

using model::store::Value_t;

namespace {

using BoltItems_t = std::array<int, 6>;  // bolt or only a hole, three washers, two nuts
// Six names for each structure, in the order of BoltItems_t. boltItemOf turns the position into
// structure and item, so neither the order nor the length may change alone.
constexpr std::string_view boltItemNames[] = {"bolt_or_hole",  "wash1",  "wash2",  "wash3",  "nut1",  "nut2",
                                              "bolt_or_hole2", "wash21", "wash22", "wash23", "nut21", "nut22"};
constexpr const char* boltStructures[] = {"screw_structure", "screw_structure2"};
// Indexed by the stored kind, so it has to follow the order of od_kind_e. OD_KIND_NONE must not
// get here; the callers ask isInBlock first.
constexpr const char* converters[] = {"int", "double", "char"};

// The dialog gives the code and the two angles in separate calls. Whichever comes, the other two
// are taken from here.
jointUpDirection_s rememberedUp;
BoltItems_t rememberedItems[2] = {};

bool isOfDialog(const std::string& name) { return name == "saveas_file" || name == "get_menu" || name == "name_enable"; }
bool isOfUp(const std::string& name) { return name == "zsuunta" || name == "zang1" || name == "zang2"; }
int integerOf(const db_component_fields_s& record, const char* name) { return std::get<int32_t>(record.attributes.Get(name)); }

// "nut22" stands at position 11, which gives quot 1 and rem 5: the last item of the second
// structure.
std::optional<std::div_t> boltItemOf(std::string_view name) {  // which structure, which item
    const auto found = std::ranges::find(boltItemNames, name);
    return found == std::end(boltItemNames) ? std::nullopt : std::optional(std::div(int(found - boltItemNames), 6));
}

BoltItems_t boltItemsOf(const db_component_fields_s& record, int structure) {
    BoltItems_t is{};
    coBolt_c::GetValuesFromBoltStructure(integerOf(record, boltStructures[structure]), is[0], is[1], is[2], is[3], is[4], is[5]);
    // The structure tells whether there is only a hole, the dialog whether there is a bolt. The
    // flag is turned round here and back again in writeField.
    is[0] = is[0] <= 0;
    return is;
}

jointUpDirection_s upOf(const db_component_fields_s& record) {
    jointUpDirection_s up = joint_up_direction(record.up);
    // The attribute overrules the code that was derived from the vector; the angles stay as
    // derived.
    if (integerOf(record, "zdir_auto") == 1) up.code = up.Automatic;
    return up;
}

// --- The attribute block

od_kind_e kindInBlock(const std::string& name) { return od_kind_e(AttributeBlock_c::TypeAt(AttributeBlock_c::PositionOf(name))); }
// A stored double may be shown as an integer, but a stored integer isn't given to a field of
// doubles, and text goes with text alone.
bool fits(od_kind_e stored, od_kind_e shown) { return stored == shown || (stored == OD_KIND_DOUBLE && shown == OD_KIND_INTEGER); }

template <class Record>
bool isInBlock(const std::string& name, const Record& record) {
    // For a named component the block counts only for the common names. Other names go on to the
    // later places, even if the block has a position for them.
    return kindInBlock(name) != OD_KIND_NONE && (joint_is_common_attribute(name) || !models().IsNamedComponent(record));
}

void readBlock(const std::string& name, const db_component_fields_s& record, od_kind_e kind, od_value_s& value) {
    const od_kind_e stored = kindInBlock(name);
    // On a mismatch the value keeps what the caller had in it.
    if (fits(stored, kind)) return value.Set(kind, record.attributes.Get(name));
    logPrintf(1, "illegal value type (%s_from_db)%s'%s'\n", converters[stored], stored == OD_KIND_INTEGER ? "" : " ", name.c_str());
}

void writeBlock(const std::string& name, db_component_fields_s& record, od_kind_e kind, const od_value_s& value) {
    const od_kind_e stored = kindInBlock(name);
    if (!fits(stored, kind)) return void(logPrintf(1, "illegal value type (%s_to_db) '%s'\n", converters[stored], name.c_str()));
    // Text of nothing but spaces, or of no characters, is stored as an empty string.
    const bool isBlank = kind == OD_KIND_TEXT && value.text.find_first_not_of(' ') == value.text.npos;
    record.attributes.Set(name, isBlank ? Value_t(std::string()) : value.Get(kind));
}

// --- The other fields

void writeUp(const std::string& name, db_component_fields_s& record, const od_value_s& value) {
    if (name == "zsuunta") {
        rememberedUp.code = value.integer;
        // Keeps this attribute in step with the code, since upOf goes by it when the record is
        // read again.
        record.attributes.Set("zdir_auto", int(value.integer == rememberedUp.Automatic));
    } else {
        (name == "zang1" ? rememberedUp.angle1 : rememberedUp.angle2) = value.real == OD_UNSET_DOUBLE ? 0 : value.real;
    }
    // Made anew from all three parts whenever one of them comes. If they give no vector, the
    // record keeps its old one.
    record.up = joint_up_vector(rememberedUp).value_or(record.up);
}

// True also for the names of isOfDialog, though nothing is written for them: they are claimed here
// so that they don't end up as user-defined attributes.
bool writeField(const std::string& name, db_component_fields_s& record, const od_value_s& value) {
    if (name == "joint_name") {
        record.name = od_cut_text(value.text, 81);
        return true;
    }
    if (name == "joint_code") {
        record.code = od_cut_text(value.text, 21);
        return true;
    }
    if (name == "joint_no") {
        record.joint_no = value.integer;
        return true;
    }
    if (name == "group_no") {
        record.group = value.integer;
        return true;
    }
    if (isOfUp(name)) {
        writeUp(name, record, value);
        return true;
    }
    const auto item = boltItemOf(name);
    if (!item) return isOfDialog(name);
    BoltItems_t& is = rememberedItems[item->quot];
    // One item changes, then the whole structure is encoded from all six. A 1 for "wash21" sets
    // item 1 of the second list, and the other five are the remembered ones. Negative numbers
    // count as 0.
    is[item->rem] = std::max(value.integer, 0);
    record.attributes.Set(boltStructures[item->quot], coBolt_c::GetBoltStructureFromParameters(!is[0], is[1], is[2], is[3], is[4], is[5]));
    return true;
}

// Empty when the name is no such field. "zsuunta" has to be asked before isOfUp, which accepts it
// too and would lead to an angle.
std::optional<Value_t> readField(const std::string& name, const db_component_fields_s& record) {
    if (name == "joint_name") return record.name;
    if (name == "joint_code") return record.code;
    if (name == "joint_no") return record.joint_no;
    if (name == "group_no") return record.group;
    if (name == "zsuunta") return upOf(record).code;
    if (isOfUp(name)) return name == "zang1" ? upOf(record).angle1 : upOf(record).angle2;
    if (const auto item = boltItemOf(name)) return boltItemsOf(record, item->quot)[item->rem];
    return {};
}

// --- User-defined attributes. Inserting puts all that the block has a place for into it, also for named components.

// With which a custom component calculates while it has been given none.
Value_t ownValue(int component, const std::string& name, od_kind_e kind) {
    // Stays unset for component 0 and for a name that is not among the component's parameters.
    od_value_s value;
    value.Unset();
    if (component)
        for (const auto& variable : models().GetParameterRecords(component))
            if (variable.name == name) value.Set(kind, variable.value);
    return value.Get(kind);
}

bool isShownAlike(const Value_t& a, const Value_t& b) {
    constexpr double lastDigit = 0.01;
    const auto *x = std::get_if<double>(&a), *y = std::get_if<double>(&b);
    return x && y ? std::abs(*x - *y) < lastDigit : a == b;
}

template <class Record>
void readStore(const std::string& name, const Record& record, od_kind_e kind, od_value_s& value) {
    // The working list comes first, then the record, then the component's own value, each of the
    // later two asked only while the value is unset. Differing values end the search, since a
    // single value from further down would hide that they differ.
    uda_value_from_db(name, kind, value, {});
    if (value.state == OD_VALUES_DIFFER) return;
    if (od_is_unset(value.Get(kind))) value.Set(kind, record.attributes.Get(name));
    if (od_is_unset(value.Get(kind))) value.Set(kind, ownValue(record.id, name, kind));
}

template <class Record>
void writeStore(const std::string& name, Record& record, od_kind_e kind, const od_value_s& value) {
    Value_t given;
    // Nothing is stored while the list lacks this name and the given value looks like the
    // component's own. With 100.0 in the definition, 100.004 from the dialog stays out; a name
    // already in the list is written even then.
    if (!models().AttributeList().GetValue(name, given) && !od_is_unset(value.Get(kind)) &&
        isShownAlike(value.Get(kind), ownValue(record.id, name, kind)))
        return;  // it goes on following its definition
    // The record's copy is renewed only where it has one, while the working list gets the value
    // either way.
    if (!od_is_unset(record.attributes.Get(name))) record.attributes.Set(name, value.Get(kind));
    uda_value_to_db(name, kind, value, {});
}

template <class Record>
void read(const std::string& name, const Record& record, od_kind_e kind, od_value_s& value) {
    constexpr int attributePrivileges = 71;
    const int privilege = models().GetPrivilege(attributePrivileges, name);
    // The privilege decides the state with which the search starts: 1 shows as differing values, 2
    // as the second state, others as one value.
    value.state = privilege == 1 ? OD_VALUES_DIFFER : privilege == 2 ? OD_SECOND_STATE : OD_ONE_VALUE;
    if (isInBlock(name, record)) return readBlock(name, record, kind, value);
    if (const std::optional<Value_t> field = readField(name, record)) return value.Set(kind, *field);
    if (!isOfDialog(name)) readStore(name, record, kind, value);
}

}  // namespace

bool joint_is_common_attribute(std::string_view name) {
    constexpr std::string_view names[] = {"ad_root",           "ac_root",
                                          "horizontal_offset", "vertical_offset",
                                          "zdir_auto",         "autodir_type",
                                          "detail_type",       "use_restraints",
                                          "restraints_sec",    "restraint_comb",
                                          "ux_type",           "uy_type",
                                          "uz_type",           "rx_type",
                                          "ry_type",           "rz_type",
                                          "support_condition", "hinged_torsion",
                                          "hinged_warping",    "member_axis",
                                          "OBJECT_LOCKED",     "horizontal_position",
                                          "vertical_position", "ALLOW_MULTIPLE",
                                          "exact_positions",   "use_externaldesign"};
    return std::ranges::count(names, name);
}

int joint_layout_attr_from_db(const std::string& name, const db_joint_c_tag& record, od_kind_e kind, od_value_s& value) {
    if (!isInBlock(name, record)) return 0;
    readBlock(name, record, kind, value);
    return 1;
}

int joint_layout_attr_to_db(const std::string& name, db_joint_c_tag& record, od_kind_e kind, const od_value_s& value) {
    if (!isInBlock(name, record)) return 0;
    writeBlock(name, record, kind, value);
    return 1;
}

// Goes through read, so unlike joint_layout_attr_from_db it also sets the state from the
// privilege.
int joint_get_layout_attribute(const std::string& name, const db_joint_c_tag& record, od_kind_e kind, od_value_s& value) {
    if (models().IsNamedComponent(record) || !isInBlock(name, record)) return 0;
    read(name, record, kind, value);
    return 1;
}

int joint_dialog_attr_to_db_attr(const std::string& name, db_joint_c_tag& record, od_kind_e kind, const od_value_s& value) {
    return joint_layout_attr_to_db(name, record, kind, value) ? 1 : writeField(name, record, value) ? 0 : -1;
}

void joint_dialog_attr_to_record(const std::string& name, db_joint_c_tag& record, od_kind_e kind, const od_value_s& value) {
    if (joint_dialog_attr_to_db_attr(name, record, kind, value) == -1) writeStore(name, record, kind, value);
}

void joint_db_attr_to_dialog_attr(const std::string& name, const db_joint_c_tag& record, od_kind_e kind, od_value_s& value) {
    read(name, record, kind, value);
    if (name == "OBJECT_LOCKED" && record.id) {  // what the model obeys
        Value_t lock;
        // Replaces what the block gave: 1 when the working list has the integer 1 under this name,
        // 0 when it has another value or none. A record without an id keeps the block's value.
        value.Set(kind, int(models().AttributeList().GetValue(name, lock) && lock == Value_t(1)));
    }
}

void dia_macro_attr_to_record(const std::string& name, db_macro_c_tag& record, od_kind_e kind, const od_value_s& value) {
    constexpr std::string_view positions[] = {"OnPlane", "Rotation", "AtDepth", "OnPlaneValue", "RotationValue", "AtDepthValue"};
    // Leaves before any of the places is tried, so an unset position reaches neither the block nor
    // the user-defined attributes.
    if (std::ranges::count(positions, std::string_view(name)) && od_is_unset(value.Get(kind))) return;
    if (isInBlock(name, record)) return writeBlock(name, record, kind, value);
    if (!writeField(name, record, value)) writeStore(name, record, kind, value);
}

void dia_macro_record_to_attr(const std::string& name, const db_macro_c_tag& record, od_kind_e kind, od_value_s& value) {
    read(name, record, kind, value);
}

// Belongs before the single parts of a record are written; otherwise the parts that don't come are
// those of the record handled before.
void joint_remember_composed_values(const db_component_fields_s& record) {
    rememberedUp = upOf(record);
    for (const int structure : {0, 1}) rememberedItems[structure] = boltItemsOf(record, structure);
}

int joint_set_attribute_by_name(const std::string& name, db_joint_c_tag& record, int kind, const Value_t& given) {
    if (kind < OD_KIND_INTEGER || kind > OD_KIND_TEXT) return 1;
    od_value_s value;
    value.Set(od_kind_e(kind), given);
    if (joint_dialog_attr_to_db_attr(name, record, od_kind_e(kind), value) != -1) return 1;
    // writeStore asks the list whether it has the name, so the list must hold this component's
    // attributes first. It is stored back only for a component with an id.
    models().AttributeList().Load({record.id});
    writeStore(name, record, od_kind_e(kind), value);
    if (record.id) models().AttributeList().Store({record.id});
    return 1;
}

// Connections, details and other components.

#include <algorithm>
#include <map>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/unit_settings.h"
#include "corpa/records/component.h"
#include "corpa/store/store.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "reports/content/objects/tpl_object.h"
#include "reports/inquiry/kind_reports.h"
#include "reports/inquiry/number_format.h"

namespace {

// Returns a std::string rather than the bare character pointer, so that callers can join it with +
// to literals and single characters.
std::string label(const char* key) { return diaGetLabelText(key); }

// Appends nothing when the joint has no rule group or when the first entry of the group is 1.
// Otherwise an empty line comes first, then the group, then the rule if it has a name.
void addRules(const db_joint_c_tag& joint, io_inquire_lines_t& lines) {
    if (joint.ruleGroup.empty() || joint.ruleGroup[0] == 1) return;  // not chosen by rules
    const model::RuleInfo_s info = models().GetRuleInfo(joint);
    // The group can be empty or hold the key "albl_no_root" itself. Both cases end up as the
    // translated label, so the raw key doesn't reach the report.
    const bool hasRoot = !info.group.empty() && info.group != "albl_no_root";
    lines.emplace_back();
    io_inquire_add_labelled_text(lines, "albl_Rule_group", hasRoot ? info.group : label("albl_no_root"));
    if (!info.rule.empty()) io_inquire_add_labelled_text(lines, "albl_Passed_AutoDefault_Rules", info.rule);
}

// The stored type is the index into keys, so 0 gives "albl_Middle" and 4 gives "albl_Gussetplane".
// The order of the array must therefore follow the stored numbers. A type such as -1 or 5 is
// logged and leaves the report without even the empty line.
void addPositionType(int type, io_inquire_lines_t& lines) {
    constexpr const char* keys[] = {"albl_Middle", "albl_Boxplane", "albl_Collisionplane", "albl_Endendplane", "albl_Gussetplane"};
    if (type < 0 || type >= int(std::size(keys))) {
        logPrintf(1, "Inquiry: a connection has the position type %d\n", type);
        return;
    }
    lines.emplace_back();
    io_inquire_add_labelled_text(lines, "albl_Position_type_", label(keys[type]));
}

// Merges two sources: the parameter records, which bring labels and value types, and the
// component's own attributes, which bring its actual values. Collecting them in a map sorts the
// lines by label, and a later entry with the same label replaces an earlier one.
void addAttributes(int id, io_inquire_lines_t& lines) {  // what its dialog offers; the component may have values of its own
    std::map<std::string, std::string> values;           // by label
    // The name is kept beside the label: label "Gap" and name "g1" give "Gap (g1)", while an empty
    // label gives "g1" alone. A length gets its unit in the label and its value in the user's
    // units.
    const auto add = [&](const std::string& label, const std::string& name, const model::store::Value_t& value, bool isLength) {
        if (name == "Password") return;
        const auto* number = std::get_if<double>(&value);
        values[(label.empty() ? name : label + " (" + name + ")") + (isLength ? io_inquire_unit_suffix(IO_LENGTH) : "")] =
            isLength ? untFormatUnitValue(IO_LENGTH, tplTypedValueToDouble(value), 0)
            : number ? io_inquire_plain_number(*number)
                     : tplTypedValueToString(value);
    };
    std::vector<model::ComponentAttribute_s> own = models().GetComponentAttributes(id);
    for (const model::ParameterRecord_s& parameter : models().GetParameterRecords(id)) {
        constexpr int lengths[] = {1, 6, 15, 23};  // plain ones, and diameters, sizes and lengths from catalogs
        // A value of the component's own goes before the one in the parameter record, which serves
        // when there is no match.
        const auto given = std::ranges::find(own, parameter.name, &model::ComponentAttribute_s::name);
        if (parameter.visible)
            add(parameter.label, parameter.name, given == own.end() ? parameter.value : given->value,
                std::ranges::count(lengths, parameter.valueType));
        // This is done for hidden parameters too, or the loop below could list them after all. It
        // has to come last, because erasing invalidates the iterator that the call above reads
        // from.
        if (given != own.end()) own.erase(given);
    }
    // What is left has no parameter record and so no value type, which is why it isn't treated as
    // a length.
    for (const model::ComponentAttribute_s& one : own)
        if (one.shown) add(one.prompt, one.name, one.value, false);
    for (const auto& [name, value] : values) lines.push_back(io_inquire_pad_label(name) + value);
}

}  // namespace

// x runs from the first point to the second. y is what remains of the direction to the third point
// once its share along x is taken off: with the points (0,0,0), (2,0,0) and (3,4,0), x is (1,0,0),
// the share is 3, and (0,4,0) becomes (0,1,0). The points must not lie on one line, as nothing
// would remain for y.
void io_inquire_add_coordinate_system(const std::array<Vector_c, 3>& global, io_inquire_lines_t& lines) {
    const Vector_c x = geometry::Normalised(global[1] - global[0]), inPlane = global[2] - global[0];
    const Vector_c y = geometry::Normalised(inPlane - x * geometry::Dot(x, inPlane));
    lines.push_back(label("albl_Coordinates") + io_inquire_unit_suffix(IO_LENGTH));
    // The heading above carries the unit, so these lines are written without one.
    const auto add = [&](const std::string& name, const Vector_c& p) {
        io_inquire_add_coordinates_line(lines, name, false, p, IO_LABEL_WIDTH, false);
    };
    add(label("albl_Origin"), geometry::ToLocal(global[0]));
    // Directions are only turned into the current system; ToLocal, as used for the origin, is for
    // positions.
    add("x", geometry::DirectionToLocal(x));
    add("y", geometry::DirectionToLocal(y));
}

void io_inquire_joint(int id, io_inquire_lines_t& lines) {
    const db_joint_c_tag* stored = model::store::Db().Get<db_joint_c_tag>(id);
    if (!stored) return;
    // The rest of the report reads this copy, so it doesn't depend on the pointer into the store
    // during the model calls that follow.
    const db_joint_c_tag joint = *stored;
    const std::string format = optOptions_c::Get().GetString("QZ_JOINT_NUMBER_FORMAT");
    // A connection without a running number is formatted as number 0.
    const int number = tplTypedValueToInt(tplAskContent("CONNECTION", id, "JOINT_RUNNING_NUMBER").value_or(0));
    // The heading shows the name, or joint_no when the name is empty. The formatted running number
    // follows in either case.
    lines.insert(lines.end(), {label("albl_Joint") + ' ' + (joint.name.empty() ? std::to_string(joint.joint_no) : joint.name) + " (" +
                                   label("albl_Code_") + ' ' + joint.code + ", " + label("albl_Number_") + ' ' +
                                   io_inquire_format_number(format, number) + ')',
                               ""});
    // Points can be among the secondaries but aren't parts. The count and the list both come from
    // this filtered vector, so they agree: 12, 13 and a point 14 give "2" and "12 13".
    Ids_t parts;
    for (const int input : joint.secondaries)
        if (models().dbGetObjectType(input) != DB_POINT) parts.push_back(input);
    std::string list;
    for (const int part : parts) list += (list.empty() ? "" : " ") + std::to_string(part);
    io_inquire_add_labelled_text(lines, "albl_Number_of_secondaries", std::to_string(parts.size()));
    io_inquire_add_labelled_text(lines, "albl_Primary_part", std::to_string(joint.main));
    io_inquire_add_labelled_text(lines, "albl_Secondary_parts", list);
    io_inquire_add_coordinates_line(lines, label("albl_Origin"), true, geometry::ToLocal(joint.frame[0]), IO_LABEL_WIDTH, false);
    addRules(joint, lines);
    addPositionType(joint.positionType, lines);
}

void io_inquire_component(int id, io_inquire_lines_t& lines) {
    constexpr int system = 1, systemNumbers = 1000000;
    const db_macro_c_tag* stored = model::store::Db().Get<db_macro_c_tag>(id);
    if (!stored) return;
    const db_macro_c_tag macro = *stored;
    // Both conditions are needed. With the flag set, 1000005 is shown as "S5", while 1000000
    // itself stays a plain number.
    const bool isSystem = (macro.classFlags & system) && macro.joint_no > systemNumbers;
    const std::string number = isSystem ? 'S' + std::to_string(macro.joint_no - systemNumbers) : std::to_string(macro.joint_no);
    // The number appears just for a nameless macro; a named component is headed by its name. The
    // attributes below are likewise left out when there is no name.
    lines.insert(lines.end(), {macro.name.empty() ? label("albl_Macro") + ' ' + number : label("albl_Component") + ' ' + macro.name, ""});
    if (!macro.name.empty()) addAttributes(id, lines);
    lines.emplace_back();
    io_inquire_add_coordinate_system(macro.frame, lines);
}

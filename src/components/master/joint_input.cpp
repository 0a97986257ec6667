/*
 * Translates a connection into the records that its application is run with. fillCall fills the
 * joint record; then the table of places drives the copying of attributes into the parameters,
 * screw groups and welds. Distance lists and weld contours come last, because they are worked out
 * from bolt counts and weld types read back from those records. A file of saved values takes the
 * same path once it is loaded into a connection.
 */
#include "components/master/joint_input.h"

#include <algorithm>
#include <vector>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "components/master/component_numbers.h"
#include "components/master/parameter_defaults.h"
#include "corpa/records/component.h"
#include "dialogs/object/connections/connection_dialog.h"
#include "fundora/misc.h"

using namespace component;

namespace {

constexpr size_t longestName = 19, longestList = 101;

// Where an attribute goes. For screws and welds the name holds a '#' in place of the number; for
// welds the size is also the step from one weld to the next.
struct Place_s {
    enum Record_e { Joint, Screw, Weld } record;
    size_t offset, size;
    std::string_view name;
};
constexpr Place_s places[] = {
#define JOINT(offset, size, name) {Place_s::Joint, offset, size, name},
#define SCREW(offset, size, name) {Place_s::Screw, offset, size, name},
#define WELD(offset, size, name) {Place_s::Weld, offset, size, name},
#include "components/master/joint_input.inc"
#undef JOINT
#undef SCREW
#undef WELD
};

std::string numbered(std::string_view name, const std::string& number) {
    // "ab#" becomes "ab2" with the number "2" and "ab" with an empty one. A name without '#' would
    // make replace throw.
    return std::string(name).replace(name.find('#'), 1, number).substr(0, longestName);
}
// The first group has no number: index 0 gives "", index 1 gives "2".
std::string suffixOfGroup(size_t index) { return index ? std::to_string(index + 1) : std::string(); }

// The type that the value holds picks the setter, not the table. The size matters only for texts,
// where one byte is kept back: a field of 20 takes 19. What is neither text nor double must be an
// int32_t, or std::get throws.
void put(auto& record, size_t offset, size_t size, const AttributeBlock_c::Value_t& value) {
    if (const auto* text = std::get_if<std::string>(&value))
        record.Set(Text_t{offset, size}, tools::CutUtf8(*text, size - 1));
    else if (const auto* number = std::get_if<double>(&value))
        record.Set(Double_t{offset}, *number);
    else
        record.Set(Int_t{offset}, std::get<int32_t>(value));
}
void put(auto& record, Text_t field, const AttributeBlock_c::Value_t& text) { put(record, field.offset, field.size, text); }

void fillCall(const db_joint_c_tag& connection, qz_joint_t& joint) {
    const Ids_t& inputs = connection.secondaries;
    joint.Set(joint.id, connection.id);
    joint.Set(joint.main, connection.main);
    for (size_t i = 0; i < std::min(inputs.size(), joint.MostSecondaries); ++i) joint.Set(joint.secondaries[i], inputs[i]);
    const bool isPoint = connection.joint_no > FirstDetail && inputs.size() == 1 && models().dbGetObjectType(inputs[0]) == DB_POINT;
    joint.Set(joint.count, isPoint ? 0 : inputs.size());  // the point of a detail takes the first place, but is no secondary
    joint.Set(joint.group, connection.group);
    joint.Set(joint.name, "JOINT");
    put(joint, joint.ruleGroup, connection.ruleGroup);
    put(joint, joint.boltStandard, connection.attributes.Get("screwdin"));
    put(joint, joint.material, connection.attributes.Get("mat"));
    jntmFillJointPositions(connection, joint);
}

// With 4 bolts and the distances 50 and 60 the slots become 50, 60, 60, and the rest unset. An
// empty or unreadable list leaves all of them unset. A list with more distances than the bolts
// need is not shortened.
void fillDistances(qz_screw_parameters_t& screw, Double_t slots, const AttributeBlock_c::Value_t& text, int bolts) {
    std::vector<double> values;
    if (const auto& list = std::get<std::string>(text); !list.empty() && !models().ParseList(list, values)) values.clear();
    // Taken before the resize, which fills up with zeros that must not count as distances.
    int count = std::min(values.size(), longestList);
    values.resize(longestList);
    jntmPadDistanceList(bolts, count, values);
    // Turns the zeros of the resize into unset, along with any distance up to 0.1.
    for (size_t i = 0; i < screw.MostDistances; ++i) screw.Set(slots[i], values[i] > 0.1 ? values[i] : UnsetDouble);
}

// The contour goes into the hundreds of the type: type 5 with contour 3 becomes 305, an unset type
// with contour 2 becomes 210. It adds to what is there, so it may run only once for each weld.
void addContour(qz_weld_parameters_t& welds, Int_t type, Int_t contour) {
    if (const int64_t code = welds.Get(contour); code != UnsetInteger && code != 0)
        welds.Set(type, int32_t((welds.Get(type) == UnsetInteger ? 10 : welds.Get(type)) + 100 * code));  // an unset type means a fillet
}

}  // namespace

int jntmPadDistanceList(int bolts, int& count, std::span<double> values) {
    // An empty list has no last value to repeat.
    if (count < 1 || size_t(count) > values.size()) return 0;
    // An unset bolt count pads up to 100 values, or to the end of the span if that comes first.
    const int wanted = std::min(bolts == UnsetInteger ? int(longestList) - 1 : bolts - 1, int(values.size()));
    for (; count < wanted; ++count) values[count] = values[count - 1];
    return count;
}

std::string jntmFillJointPosition(std::string_view prefix, int start, int position) {
    static constexpr const char* options[] = {"QZ_STARTNO_PART_WELD_PRIM", "QZ_STARTNO_PART_WELD_SEC", "QZ_STARTNO_PART_LOOSE",
                                              "QZ_STARTNO_ASSEMBLY_LOOSE"};
    // Positions beyond the four options have no default text, and start at 3001 when only a prefix
    // is given.
    const bool hasOption = position >= 1 && position <= int(std::size(options));
    std::string text = hasOption ? optOptions_c::Get().GetString(options[position - 1]) : "";
    // Without a prefix and a start number the option is used as it is. A prefix alone borrows the
    // number of the option: "A" with the option "P\1001" gives "A\1001". A start number alone
    // gives just that number.
    if (!prefix.empty() || start != UnsetInteger) {
        // Without a backslash find returns npos, and adding 1 wraps to 0, so the whole text is
        // read as the number.
        if (start == UnsetInteger) start = hasOption ? tool_atoi(text.substr(text.find('\\') + 1).c_str()) : 3001;
        text = std::string(prefix) + (prefix.empty() ? "" : "\\") + std::to_string(start);
    }
    return std::string(tools::CutUtf8(text, qz_joint_t::positions.size - 1));
}

int jntmFillJointPositions(const db_joint_c_tag& connection, qz_joint_t& joint) {
    for (size_t i = 0; i < joint.Positions; ++i) {
        const std::string number = std::to_string(i + 1);
        // std::get throws unless the prefix is held as a text and the start number as an int32_t.
        joint.Set(joint.positions[i], jntmFillJointPosition(std::get<std::string>(connection.attributes.Get("prefix_pos" + number)),
                                                            std::get<int32_t>(connection.attributes.Get("startno_pos" + number)), i + 1));
    }
    return 1;
}

int jntmFillJointInput(const db_joint_c_tag& connection, qz_joint_t& joint, qz_joint_parameters_t& parameters, qz_screw_groups_t& screws,
                       qz_weld_parameters_t& welds) {
    const AttributeBlock_c& values = connection.attributes;
    fillCall(connection, joint);
    for (const auto& [record, offset, size, name] : places) {
        if (record == Place_s::Joint) put(parameters, offset, size, values.Get(name));
        for (size_t i = 0; record == Place_s::Screw && i < screws.size(); ++i)
            put(screws[i], offset, size, values.Get(numbered(name, suffixOfGroup(i))));
        // Weld i lies i sizes behind the first: with offset 40 and size 4, the third one is at 48.
        for (size_t i = 0; record == Place_s::Weld && i < welds.Welds; ++i)
            put(welds, offset + i * size, size, values.Get(numbered(name, std::to_string(i + 1))));
    }
    // Must follow the loop over the places, since the bolt counts are read from the screw records.
    for (size_t i = 0; i < screws.size(); ++i) {
        qz_screw_parameters_t& screw = screws[i];
        fillDistances(screw, screw.lwd, values.Get("lwd" + suffixOfGroup(i)), screw.Get(screw.nw));
        fillDistances(screw, screw.lbd, values.Get("lbd" + suffixOfGroup(i)), screw.Get(screw.nb));
    }
    welds.Set(welds.number, connection.joint_no);
    welds.Set(welds.count, welds.Welds);
    // Also behind that loop: a type copied later would overwrite the contour added to it.
    for (size_t i = 0; i < welds.Welds; ++i) {
        addContour(welds, welds.type[i], welds.contour[i]);
        addContour(welds, welds.type2[i], welds.contour2[i]);
    }
    return 1;
}

int jntmGetJointAttributesByFile(int component, const std::string& file, qz_joint_parameters_t& parameters, qz_screw_groups_t& screws,
                                 qz_weld_parameters_t& welds) {
    db_joint_c_tag connection;
    qz_joint_t joint;
    // The joint record is needed only for the call and is dropped; when loading fails, the
    // caller's records stay untouched.
    return dia_load_joint_attribute_file(connection, component, file) && jntmFillJointInput(connection, joint, parameters, screws, welds);
}

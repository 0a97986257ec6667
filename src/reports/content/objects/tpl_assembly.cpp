/*
 * Answers the template fields of assemblies and cast units. A table ties each name or pattern to a
 * function, which reads the value, sends a changed name back through Answer, or passes the
 * question on to the main part or the assembly above. Cast units look into a small table of their
 * own first and share that of the assemblies for the rest.
 */
#include "reports/content/objects/tpl_assembly.h"

#include "base/model_library.h"
#include "corpa/inquire/content_value.h"
#include "fundora/text.h"

namespace {

using Q = const tplQuestion_s&;

tplAnswer_t ofMainPart(Q q) { return tplAskContent("PART", models().GetMainPart(q.id), q.name); }

// "ASSEMBLY_TOP_LEVEL" is cut after its first underscore and asked as "TOP_LEVEL".
tplAnswer_t assemblyLevel(Q q) {
    const std::string_view name = q.name.substr(q.name.find('_') + 1);
    return tplField::Level({q.object, q.id, name, name});
}

// An assembly given as its own parent has none above it. Without the 0, "ASSEMBLY.*" would answer
// with values of the same assembly.
int above(int assembly) {
    const int parent = models().GetAssemblyService()->GetParentAssembly(assembly);
    return parent == assembly ? 0 : parent;
}

tplAnswer_t numberInPhase(Q q) {  // NUMBER_IN_PHASE(3), NUMBER_IN_PHASE(GetValue("PHASE"))
    constexpr std::string_view call = "GetValue(\"", end = "\")";
    if (!q.name.ends_with(')')) return {};
    std::string_view argument = q.name.substr(q.name.find('(') + 1);
    argument.remove_suffix(1);
    std::optional<int> phase = tools::ReadInteger(argument);
    // GetValue("PHASE") leaves PHASE, which Answer takes to the main part. The length test keeps
    // the inner name from being empty and the subtraction from wrapping below zero.
    if (!phase && argument.starts_with(call) && argument.size() > call.size() + end.size())
        if (const tplAnswer_t value = q.object.Answer(argument.substr(call.size(), argument.size() - call.size() - end.size())))
            phase = tplTypedValueToInt(*value);
    return phase ? model::GetContentValue("ASSEMBLY", q.id, "NUMBER_IN_PHASE", *phase) : std::nullopt;
}

const tplFields_c assemblyFields{
    {"ASSEMBLY_ID", [](Q q) -> tplAnswer_t { return q.id; }},
    {"NAME", [](Q q) { return q.object.Answer("ASSEMBLY_NAME"); }},
    {"PHASE", ofMainPart},
    {"SYSTEM", ofMainPart},
    {"PHASE.*", ofMainPart},
    {"TOP_LEVEL*", tplField::Level},
    {"BOTTOM_LEVEL*", tplField::Level},
    {"ASSEMBLY_TOP_LEVEL*", assemblyLevel},
    {"ASSEMBLY_BOTTOM_LEVEL*", assemblyLevel},
    {"MAINPART.*", [](Q q) { return tplAskContent("PART", models().GetMainPart(q.id), q.rest); }},
    {"ASSEMBLY.*", [](Q q) { return tplAskContent("ASSEMBLY", above(q.id), q.rest); }},
    {"CAST_UNIT.*", [](Q q) { return tplAskContent("CAST_UNIT", above(q.id), q.rest); }},
    {"DRAWING.*", tplField::Drawing},
    {"USERDEFINED.*", tplField::UserDefined},
    {"LOGICAL_BUILDING_AREA.*", tplField::BuildingArea},
    {"LOCATION_BREAKDOWN_STRUCTURE.*", tplField::BuildingArea},
    {"OBJECT_TYPES.*", tplField::ObjectType},
    {"NUMBER_IN_PHASE(*", numberInPhase},
};

const tplFields_c castUnitFields{{"OWNER", ofMainPart}, {"OBJECT_LOCKED", tplField::AttributeText}};

}  // namespace

// An id that is no assembly gets no answer, whatever the name.
tplAnswer_t tplAssembly_c::AnswerBy(const char* table, std::string_view name) {
    return models().dbGetObjectType(GetId()) == DB_ASSEMBLY ? Lookup(assemblyFields, table, name) : std::nullopt;
}

tplAnswer_t tplAssembly_c::Answer(std::string_view name) { return AnswerBy("ASSEMBLY", name); }

tplAnswer_t tplCastUnit_c::Answer(std::string_view name) {
    return castUnitFields.Find(name) ? Lookup(castUnitFields, nullptr, name) : AnswerBy("CAST_UNIT", name);
}

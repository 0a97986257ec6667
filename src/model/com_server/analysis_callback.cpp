/*
 * Builds the class by which analysis engines report messages, results and imported members. A
 * wrapper rejects numbers that aren't finite, passes the values to a work function and stores its
 * answer behind the inputs. The work functions read values by position, so the parameter tables
 * and the indices must change together. One mode, shared by all objects of the class, decides what
 * is taken: results in normal mode, members during an import.
 */
#include "model/com_server/analysis_callback.h"

#include <cmath>
#include <string>

#include "analysis/manager/engine_messages.h"
#include "calvix/analysis.h"
#include "geometry/vector_math.h"

namespace {

enum Mode_e { Normal = 1, Importing = 2 };
int mode = Normal;

// These numbers describe the parameters to the outside. The getters below rely on Integer arriving
// as int32_t, Number as double and Text as a string.
enum Type_e { Integer = 0, Number = 2, Text = 3 };
using Values_t = std::span<const cmrValue_t>;

// std::get throws when the value holds another type, so an index must point to a parameter of the
// matching type.
int integer(Values_t values, size_t at) { return std::get<int32_t>(values[at]); }
double number(Values_t values, size_t at) { return std::get<double>(values[at]); }
const std::string& text(Values_t values, size_t at) { return std::get<std::string>(values[at]); }
// Takes three values in a row, so x, y and z must stay neighbours in the tables.
Vector_c vector(Values_t values, size_t at) { return {number(values, at), number(values, at + 1), number(values, at + 2)}; }

// The value type tells the dimension: 0.25 of type 302 is a length and becomes 250, 0.002 of type
// 401 is an area and becomes 2000. Other types pass unchanged.
double toModelUnits(int valueType, double value) {  // engines count in metres
    constexpr double length = 1000, area = 1'000'000;
    if (valueType >= 301 && valueType <= 303) return value * length;
    if ((valueType >= 400 && valueType <= 403) || (valueType >= 427 && valueType <= 431)) return value * area;
    return value;
}

int insertResult(Values_t v) {
    analysis::Analysis_i& library = *analysis::Analysis_i::Get();
    const int kind = integer(v, 0), member = integer(v, 1), loadCase = integer(v, 3), position = integer(v, 4), valueType = integer(v, 8);
    // The position comes in metres as well, whatever the value type, and gets the factor for
    // lengths.
    const Vector_c at = vector(v, 5) * 1000.;
    const double value = number(v, 9);
    if (mode != Normal) return 0;  // an import makes parts; results have no place in it
    return library.InsertResult(kind, member, text(v, 2), loadCase, position, at.x, at.y, at.z, valueType, toModelUnits(valueType, value));
}

int insertMember(Values_t v) {
    const auto& take = analysis::Analysis_i::Get()->Callbacks().importedMember;
    // -1 stands both for a call outside an import and for an import without a handler to take the
    // member.
    if (mode != Importing || !take) return -1;
    // The indices are places in the member table below: the start takes 3 to 5, for example, and
    // the profile is the first of the two cross-sections, at 12.
    return take({.key = integer(v, 0),
                 .start = vector(v, 3),
                 .end = vector(v, 6),
                 .orientation = vector(v, 9),
                 .profile = text(v, 12),
                 .material = text(v, 14),
                 .startOffset = vector(v, 15),
                 .endOffset = vector(v, 18),
                 .cardinalPoint = text(v, 25)});
}

using Names_t = std::vector<std::pair<const char*, Type_e>>;
// Adds the two outputs that both insert methods share. InsertResult has 11 inputs, at 0 to 10, so
// its answer goes to place 11 and the error code has place 12.
cmrMethod_s method(const char* name, const Names_t& in, int (*work)(Values_t)) {  // the answer is the value behind what comes in
    std::vector<cmrParameter_s> parameters;
    for (const auto& [parameter, type] : in) parameters.push_back({parameter, type, false, 0});
    parameters.push_back({"RetValue", Integer, true, 0});
    parameters.push_back({"ErrorCode", Integer, true, 0});
    // The number of inputs is copied into the function, since the table it comes from is gone when
    // a client calls.
    return {name, std::move(parameters), [work, at = in.size()](void*, std::span<cmrValue_t> values) {
                // One NaN or infinity ends the call with 1 before the work function sees it, so no
                // such number reaches the results or the model.
                for (const cmrValue_t& value : values)
                    if (const auto* given = std::get_if<double>(&value); given && !std::isfinite(*given)) return 1;
                values[at] = int32_t{work(values)};
                return 0;
            }};
}

}  // namespace

int SetAnalysisCallbackMode(int to) {
    // Holds for the whole process until it is set again. With a value other than 1 or 2 both
    // results and members are refused.
    mode = to;
    return 1;
}

cmrClass_s comMakeAnalysisCallbackClass() {
    // Described by hand, because its single output is the error code itself, at place 3 behind the
    // three inputs.
    const cmrMethod_s message{
        "Message",
        {{"Type", Integer, false, 0}, {"Parameter", Integer, false, 0}, {"Msg", Text, false, 0}, {"ErrorCode", Integer, true, 0}},
        [](void*, std::span<cmrValue_t> v) {
            v[3] = int32_t{analysisOnEngineMessage(integer(v, 0), integer(v, 1), text(v, 2).c_str())};
            return 0;
        }};
    // The order is what insertResult() reads by index; a parameter put in between would shift all
    // that follow.
    const Names_t result{{"ObjectType", Integer}, {"AnalysisMemberId", Integer}, {"PhysicalMemberGuid", Text},
                         {"LoadCase", Integer},   {"Position", Integer},         {"PositionX", Number},
                         {"PositionY", Number},   {"PositionZ", Number},         {"ValueType", Integer},
                         {"Value", Number},       {"ResultParameter", Text}};
    const Names_t member{{"AnalysisMemberId", Integer},
                         {"PhysicalMemberGuid", Text},
                         {"BeamType", Integer},
                         {"StartX", Number},
                         {"StartY", Number},
                         {"StartZ", Number},
                         {"EndX", Number},
                         {"EndY", Number},
                         {"EndZ", Number},
                         {"UpX", Number},
                         {"UpY", Number},
                         {"UpZ", Number},
                         {"StartCrossSection", Text},
                         {"EndCrossSection", Text},
                         {"Material", Text},
                         {"StartEccentricityX", Number},
                         {"StartEccentricityY", Number},
                         {"StartEccentricityZ", Number},
                         {"EndEccentricityX", Number},
                         {"EndEccentricityY", Number},
                         {"EndEccentricityZ", Number},
                         {"Radius", Number},
                         {"RadiusDirX", Number},
                         {"RadiusDirY", Number},
                         {"RadiusDirZ", Number},
                         {"MemberParameter", Text}};
    // Each client gets the same address, which serves merely as a handle that isn't null. Nothing
    // is allocated, so the function that ends an object has nothing to free.
    return {"XAnalysisCallbackVG210",
            {{"IXAnalysisCallbackVG210",
              {message, method("InsertResult", result, insertResult), method("InsertMember", member, insertMember)}}},
            []() -> void* { return &mode; },  // it has no data
            [](void*) {}};
}

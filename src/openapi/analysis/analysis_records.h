#pragma once

// Analysis models for .NET code. Most records begin with a head: the name of the model, the object, and what the object belongs to. What
// holds for the exports of the building model (openapi/model/record.h) holds here too, but for this:
// - Points are global. Lengths are in mm, forces in N, moments in Nmm, springs in N/mm and Nmm/rad, angles in radians.
// - The model "AnalysisPartDefaults" holds the properties that new analysis parts begin with.
// - Lists have at most 99 entries. Where a count tells more than that, the others were left out. Writing back a record with such a list
//   keeps them, or is refused.
// docs/analysis.cs reads, changes and calculates a model.

#include "calvix/analysis.h"
#include "geometry/current_system.h"
#include "openapi/model/object_records.h"
#include "openapi/model/record.h"

inline constexpr size_t dotAdListSize = 99;

struct dotAdHead_t {
    char modelName[80];
    dotIdentifier_t object;
    int32_t kind;
    dotIdentifier_t owner;
    int32_t ownerKind;
    dotIdentifier_t owner2;
    int32_t owner2Kind;
};
static_assert(sizeof(dotAdHead_t) == 308);

struct dotAdRestraint_t {  // ux uy uz rx ry rz
    int32_t codes[6];      // 0 fixed, 1 free, 2 spring, 3 partial release
    double springs[6];
};
static_assert(sizeof(dotAdRestraint_t) == 72);

class dotPluginInterface_c;
dotPluginInterface_c* GetCurrentAnalysisInterface();  // null before the start

// By its name; null without one
analysis::AnalysisModel_i* dotAdGetAnalysisModel(const std::string& name);
template <size_t N>
analysis::AnalysisModel_i* dotAdGetAnalysisModel(const char (&name)[N]) {
    return dotAdGetAnalysisModel(dotRead(name));
}
inline constexpr char dotAdPartDefaults[] = "AnalysisPartDefaults";

template <class Record>
void dotAdSuspectModel(const Record& record) {
    const auto look = [](const auto& name) {
        if (!dotAdGetAnalysisModel(name)) dotSuspect("there is no analysis model " + dotQuoted(dotRead(name)));
    };
    if constexpr (requires { record.head.modelName; }) look(record.head.modelName);
    if constexpr (requires { record.modelName; }) look(record.modelName);
}

template <class Record>
int dotAdServe(const std::type_identity_t<dotOperation_t<Record>>& operation, Record* record) {
    const auto serve = [&](Record& given) {
        if (!GetCurrentAnalysisInterface()) return dotRefuse("the system has not been started");
        const geometry::SystemScope global{geoTransformation_t()};
        const int answer = operation.run(given);
        if (!answer) dotAdSuspectModel(given);
        return answer;
    };
    return dotServeModel({serve, operation.call}, record);
}
template <class Record>  // of a model that exists
int dotAdServeModel(const std::type_identity_t<dotOperation_t<analysis::AnalysisModel_i, Record>>& operation, Record* record) {
    const auto serve = [&](Record& given) {
        analysis::AnalysisModel_i* const model = dotAdGetAnalysisModel(given.head.modelName);
        return model ? operation.run(*model, given) : dotRefuse("there is no analysis model " + dotQuoted(dotRead(given.head.modelName)));
    };
    return dotAdServe({serve, operation.call}, record);
}

// Lists. Writing answers how many entries there are.
template <class From, class To, size_t N>
int dotAdWriteList(const From& from, To (&to)[N]) {
    std::copy_n(from.begin(), std::min(from.size(), N), to);
    return int(from.size());
}
template <class To, class From, size_t N>
void dotAdReadList(std::vector<To>& to, const From (&from)[N], int count) {  // entries that had no place in the record stay
    const std::vector<To> beyond(to.begin() + std::min(to.size(), N), to.end());
    const auto given = dotPart(from, count);
    to.assign(given.begin(), given.end());
    if (given.size() == N) to.insert(to.end(), beyond.begin(), beyond.end());
}

Restraint_s dotAdRead(const dotAdRestraint_t&);
void dotAdWrite(dotAdRestraint_t&, const Restraint_s&);

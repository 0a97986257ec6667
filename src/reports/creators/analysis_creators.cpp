/*
 * Lists the parts and load combinations of the reported analysis model and answers the template's
 * questions about them. The part creator reads the forces of the model into one map when it makes
 * its first row, and later rows share that map. Answers are worked out when a field asks by name:
 * forces come from the map, while position, model name and combination data are looked up afresh.
 * Without a reported model the lists are empty.
 */
#include "reports/creators/analysis_creators.h"

#include <cmath>
#include <set>

#include "analysis/manager/analysis_results.h"
#include "analysis/manager/model_manager.h"
#include "calvix/analysis.h"
#include "calvix/model.h"
#include "corpa/store/store.h"
#include "reports/content/objects/tpl_part.h"

namespace {

analysis::AnalysisModel_i* modelToList() {
    analysis::AnalysisModel_i* const model = analysisGetReportedModel();
    if (!model && analysis::Analysis_i::Get()->HasModels()) analysisResultsAreAsked();  // or nothing tells why the list is empty
    return model;
}

// Compares by size but keeps the sign: with 5 stored, a range of -8 to 6 leaves -8. Equal size
// changes nothing, so of -8 and 8 the first to come stays.
void keepLarger(double& largest, double least, double most) {
    for (const double value : {least, most})
        if (std::abs(value) > std::abs(largest)) largest = value;
}

// Merges the counting cases into one entry for each part. Members with the same part share its
// entry, which so holds the extremes over the whole part.
tplForcesOfParts_t readForces(analysis::AnalysisModel_i& model) {
    enum { Axial, ShearY, ShearZ, Torsion, BendingY, BendingZ };
    tplForcesOfParts_t forces;
    const std::vector<int> cases = model.GetCountingCases();
    const std::set<int> counting(cases.begin(), cases.end());
    model.ForEachResultCase([&](int loadCase, const std::vector<NodeResult_s>&, const std::vector<MemberResult_s>& members) {
        if (!counting.contains(loadCase)) return true;
        for (const MemberResult_s& member : members) {
            tplMemberForces_s& of = forces[member.part];
            // Both ends start at 0 and move only outward. A part that is always compressed, from
            // -50 to -20, ends as 0 and -50, so index 0 never gets negative and index 1 never
            // positive.
            of.axial[0] = std::max(of.axial[0], member.most[Axial]);
            of.axial[1] = std::min(of.axial[1], member.least[Axial]);
            // Axis 0 is y and 1 is z: ShearY + 1 is ShearZ and BendingY + 1 is BendingZ, so the
            // enum must keep each pair together in this order.
            for (int axis = 0; axis < 2; ++axis) {
                keepLarger(of.shear[axis], member.least[ShearY + axis], member.most[ShearY + axis]);
                keepLarger(of.moment[axis], member.least[BendingY + axis] / 1000, member.most[BendingY + axis] / 1000);  // Nm
            }
        }
        return true;
    });
    return forces;
}

class tplAnalysisPart_c : public tplPart_c {  // has all values of a part, too
public:
    tplAnalysisPart_c(int id, int parent, std::shared_ptr<const tplForcesOfParts_t> forces)
        : tplPart_c(id, parent), m_Forces(std::move(forces)) {}

    tplAnswer_t Answer(std::string_view name) override {
        if (name == "AD$$UtilityRatio") return result(anaGetObjectUtilityRatio);
        if (name == "AD$$ReinforcementArea") return result(analysisReinforcementArea);
        if (name == "ANALYSIS_MODEL_NAME" || name.starts_with("POSITION")) return OfModel(name);
        // The start of the name picks the array through a pointer to member, the last character
        // picks the element: MAX_SHEAR_FORCE_2 gives shear[1], along z, and MAX_AXIAL_FORCE_1
        // gives axial[0], the tension.
        for (const auto& [start, values] : {std::pair("MAX_AXIAL_FORCE_", &tplMemberForces_s::axial),
                                            {"MAX_SHEAR_FORCE_", &tplMemberForces_s::shear},
                                            {"MAX_MOMENT_", &tplMemberForces_s::moment}})
            if (name.starts_with(start)) {
                analysisResultsAreAsked();
                const auto forces = m_Forces->find(GetId());
                // A part without an entry, or a name with another ending, gets no answer rather
                // than 0. The test of the ending also keeps the index below within 0 and 1.
                const bool isKnown = forces != m_Forces->end() && (name.ends_with("_1") || name.ends_with("_2"));
                return isKnown ? tplAnswer_t((forces->second.*values)[name.back() - '1']) : std::nullopt;
            }
        return tplPart_c::Answer(name);
    }

private:
    tplAnswer_t result(bool (*ask)(int, double&)) {
        double value = 0;
        ask(GetId(), value);
        return value;
    }
    tplAnswer_t OfModel(std::string_view name) {
        analysisInquiry_s inquiry;
        if (!analysisInquirePart(GetId(), inquiry)) return {};
        if (name == "ANALYSIS_MODEL_NAME") return inquiry.model;
        if (name == "POSITION") {
            AnalysisMember_c first;
            const bool isKnown = !inquiry.members.empty() && analysisGetReportedModel()->GetMember(inquiry.members.front(), first);
            return isKnown ? tplAnswer_t(first.label.number) : std::nullopt;
        }
        if (inquiry.positions.empty()) return {};
        const Vector_c& start = inquiry.positions.front();
        return name == "POSITION_X"   ? tplAnswer_t(start.x)
               : name == "POSITION_Y" ? tplAnswer_t(start.y)
               : name == "POSITION_Z" ? tplAnswer_t(start.z)
                                      : std::nullopt;
    }

    std::shared_ptr<const tplForcesOfParts_t> m_Forces;
};

class tplLoadCombination_c : public tplObject_c {
public:
    using tplObject_c::tplObject_c;
    tplAnswer_t Answer(std::string_view name) override {
        analysis::AnalysisModel_i* const model = analysisGetReportedModel();
        // The object id leads to the stored record, and the number in it to the combination in the
        // model. If either is missing, no field of the row has an answer, not even NUMBER.
        const auto* record = model::store::Db().Get<db_load_combination_s>(GetId());
        LoadCombination_c combination;
        if (!model || !record || !model->GetCombination(record->number, combination)) return {};
        if (name == "NAME") return combination.name;
        if (name == "TYPENAME") return CombinationKindText(combination.kind);
        if (name == "FACTORS") return analysisFactorsOf(*model, combination);
        if (name == "ANALYSIS_MODEL_NAME") return model->GetName();
        return name == "NUMBER" ? tplAnswer_t(record->number) : std::nullopt;
    }
};

}  // namespace

tplLoadCombinationCreator_c::tplLoadCombinationCreator_c()
    : tplObjectCreator_c(tplContent_e::LoadCombination, "LOAD_COMBINATION", DB_LOAD_COMBINATION) {}

std::vector<int> tplLoadCombinationCreator_c::GetAllObjects() {
    analysis::AnalysisModel_i* const model = modelToList();
    return model ? model::store::Db().Referrers(model->GetId(), DB_LOAD_COMBINATION) : std::vector<int>();
}

std::unique_ptr<tplObject_c> tplLoadCombinationCreator_c::CreateContentObject(int id, int parent) {
    return std::make_unique<tplLoadCombination_c>(id, m_Name, parent);
}

tplAnalysisModelPartCreator_c::tplAnalysisModelPartCreator_c()
    : tplObjectCreator_c(tplContent_e::AnalysisModelPart, "ANALYSIS_MODEL_PART", DB_PART) {}

int tplAnalysisModelPartCreator_c::CreateChildObjects(const tplRecord_s& parent, tplContent_e content) {
    using enum tplContent_e;
    switch (content) {
        case Assembly:
        case SimilarAssembly: return AddAssemblyMembers(parent);
        case CastUnit:
        case SimilarCastUnit: return AddCastUnitMembers(parent);
        case Drawing: return AddDrawingObject(parent);
        case Part:
        case AnalysisModelPart: return AddItself(parent);
        default: return 0;
    }
}

std::vector<int> tplAnalysisModelPartCreator_c::GetAllObjects() {
    analysis::AnalysisModel_i* const model = modelToList();
    return model ? model->GetParts() : std::vector<int>();
}

std::unique_ptr<tplObject_c> tplAnalysisModelPartCreator_c::CreateContentObject(int id, int parent) {
    analysis::AnalysisModel_i* const model = m_Forces ? nullptr : analysisGetReportedModel();
    // Even without a model an empty map is stored, so the pointer is set from then on and the
    // forces are read once at most. Rows hold a share of the map and can outlive this creator.
    if (!m_Forces) m_Forces = std::make_shared<const tplForcesOfParts_t>(model ? readForces(*model) : tplForcesOfParts_t());
    return std::make_unique<tplAnalysisPart_c>(id, parent, m_Forces);
}

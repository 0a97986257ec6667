#pragma once

// What the program that calculates gets. For the sources of this folder.

#include <map>
#include <nlohmann/json.hpp>
#include <string>
#include <utility>
#include <vector>

#include "calvix/design.h"
#include "calvix/plates.h"
#include "calvix/spread.h"

namespace analysis {

class EngineInput_c {
public:
    EngineInput_c(AnalysisModel_i& model, const Frame_s& of, const std::vector<Load_s>& loads);
    nlohmann::json Stays();

    nlohmann::json input;
    std::string problem;
    DesignNotes_s notes;

private:
    // engine_input.cpp
    int NodeId(int index) const;
    void AddNodes();
    void AddLink(const Link_s& link);
    int Section(const std::string& name, double place);
    int Material(const db_analysis_part_s& part);
    void AddMembers();
    void AddCombinations(bool weights);  // weights that belong to no group count in each

    // floors.cpp
    void HoldTogether(const HeldNodes_s& held);
    void HoldInPlane(const Vector_c& normal, int from, int to, double stiffness);

    // loads.cpp
    void Add(const Load_s& load, nlohmann::json& list);
    Vector_c TakeAside(int member, Vector_c& force) const;
    void AddToEnds(const Member_s& member, const Vector_c& force, const Vector_c& ofEnd, nlohmann::json& list) const;
    void AddToNode(const Load_s& load, const Bar_s& bar, nlohmann::json& list);

    AnalysisModel_i& model;
    const Frame_s frame;
    std::map<std::pair<std::string, double>, int> sections, materials;
    std::map<int, Vector_c> heldAlong;  // members, and the normal of the floor on them
    DesignValues_c design;
};

// engine_input.cpp
nlohmann::json freedom(const Restraint_s& r);  // springs in N/m and Nm
std::string stateOf(const nlohmann::json& input);
std::string stateOf(AnalysisModel_i& model, const nlohmann::json& input);  // and who calculates it, by which method

}  // namespace analysis

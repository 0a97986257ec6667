// The frame as the program that calculates reads it: its nodes, members and sections.

#include "calvix/calculating/engine_input.h"

#include <algorithm>
#include <array>
#include <map>
#include <nlohmann/json.hpp>
#include <string>
#include <utility>
#include <vector>

#include "calvix/changes.h"
#include "calvix/design.h"
#include "calvix/engine_input.h"
#include "calvix/partial_releases.h"
#include "calvix/plates.h"
#include "calvix/state.h"
#include "geometry/vector_math.h"

using nlohmann::json;

namespace analysis {

// Codes outside 0 to 2 are clamped to that range. The first three springs hold shifts and come in
// N/mm, so 5 becomes 5000 N/m. The last three hold turns and come in Nmm, so 2000000 becomes 2000
// Nm.
json freedom(const Restraint_s& r) {
    std::array<int, 6> code{};
    std::array<double, 6> spring{};
    for (size_t i = 0; i < 6; ++i) {
        code[i] = std::clamp(r.code[i], 0, 2);
        spring[i] = i < 3 ? r.spring[i] * 1000 : r.spring[i] / 1000;
    }
    return {{"code", code}, {"spring", spring}};
}

// Works on its own copy of the frame, as forPrograms returns it. The order matters: the floors
// fill heldAlong, which the loads read to send sideways forces to the ends of members, so loads
// come after floors. The design comes last, when the input has its members, sections and cases.
EngineInput_c::EngineInput_c(AnalysisModel_i& model, const Frame_s& of, const std::vector<Load_s>& loads)
    : model(model), frame(forPrograms(model, of)), design(model) {
    // Every list is there from the start, so a frame without links or combinations still gives
    // empty arrays instead of missing keys.
    input = {{"nodes", json::array()},     {"members", json::array()},     {"links", json::array()}, {"sections", json::array()},
             {"materials", json::array()}, {"hingedLinks", json::array()}, {"cases", json::array()}, {"combinations", json::array()}};
    AddMembers();
    AddNodes();
    for (const Link_s& link : frame.links) AddLink(link);
    for (const HeldNodes_s& held : diaphragmsOf(frame)) {
        HoldTogether(held);
        // emplace keeps the first normal, so a member along two floors belongs to the one that
        // came first.
        for (const int member : membersAlong(frame, held)) heldAlong.emplace(member, held.normal);
    }
    std::map<int, json> cases;
    // Naming the group here creates its case even if Add writes nothing. Such a case is still null
    // below and becomes an empty list.
    for (const Load_s& load : loads) Add(load, cases[load.group]);
    for (auto& [group, list] : cases)
        input["cases"].push_back({{"id", group}, {"loads", list.is_null() ? json::array() : std::move(list)}});
    // Group 0 holds the loads that belong to no group. Only if it has a case may the combinations
    // refer to it.
    AddCombinations(cases.contains(0));
    if (model.GetAnalysisMethod() == P_DELTA)
        input["secondOrder"] = {{"turns", model.GetIterationCount()}, {"accuracy", model.GetIterationAccuracy()}};
    notes = addDesign(frame, design, input);
}

// Uses the frame that the constructor prepared, not the one that was passed to it.
json EngineInput_c::Stays() { return staysOf(frame, design); }

// Members, links and loads name a node by its index in the frame, while the input names it by its
// id. The index must be valid, for it isn't checked.
int EngineInput_c::NodeId(int index) const { return frame.nodes[static_cast<size_t>(index)].id; }

void EngineInput_c::AddNodes() {
    for (const Node_s& node : frame.nodes) {
        json j{{"id", node.id}, {"at", metres(node.at)}};
        if (node.supported) j["support"] = freedom(node.support);
        // Takes from y what runs along x, so that the axes are square to each other: x (1, 0, 0)
        // with y (1, 1, 0) leaves (0, 1, 0).
        const Vector_c x = geometry::Normalised(node.x), across = node.y - x * geometry::Dot(node.y, x);
        // Without a usable x, or with y nearly parallel to it, the support gets no axes of its
        // own.
        if (node.supported && geometry::Length(x) > 0.5 && geometry::Length(across) > 1e-3) {
            const Vector_c y = geometry::Normalised(across);
            j["axes"] = {vectorOf(x), vectorOf(y), vectorOf(geometry::Cross(x, y))};
        }
        input["nodes"].push_back(std::move(j));
    }
}

void EngineInput_c::AddLink(const Link_s& link) {
    const int a = NodeId(link.node[0]), b = NodeId(link.node[1]);
    const Vector_c along = frame.nodes[static_cast<size_t>(link.node[1])].at - frame.nodes[static_cast<size_t>(link.node[0])].at;
    // A hinged link needs a direction, so one shorter than 1 mm is written as a plain pair of
    // nodes, like the links without hinges.
    if (!link.IsHinged() || geometry::Length(along) < 1) return input["links"].push_back({a, b});
    input["hingedLinks"].push_back(
        {{"nodes", {a, b}}, {"up", vectorOf(upOf(link, frame))}, {"release", {freedom(link.release[0]), freedom(link.release[1])}}});
}

// Returns the place of the section in the input's list and writes each pair of name and place only
// once. Members refer to sections by this number, so the list must keep its order.
int EngineInput_c::Section(const std::string& name, double place) {
    // The size is taken before the new key goes in, so the first section gets 0 and the next 1,
    // just where emplace_back puts them.
    const auto [known, isNew] = sections.try_emplace({name, place}, static_cast<int>(sections.size()));
    if (!isNew) return known->second;
    CrossSection_s s;
    // An unknown profile is noted in problem, but its entry is still written, so the numbers of
    // later sections keep matching the list.
    if (!sectionAt(name, place, s)) problem = "profile " + name + " is unknown";
    // From millimetres to metres: an area of 5000 mm² becomes 0.005 m². Second moments take 1e-12
    // and section moduli 1e-9.
    json& section = input["sections"].emplace_back(json{{"area", s.area * 1e-6},
                                                        {"shearArea", s.Ay * 1e-6},
                                                        {"torsion", s.Ix * 1e-12},
                                                        {"Iy", s.Iy * 1e-12},
                                                        {"Iz", s.Iz * 1e-12},
                                                        {"Wy", s.Wy * 1e-9},
                                                        {"Wz", s.Wz * 1e-9},
                                                        {"height", s.height / 1000},
                                                        {"width", s.width / 1000}});
    if (const Web_s web = webAt(name, s); web.area > 0) {
        section["web"] = {{"area", web.area * 1e-6}, {"bending", web.bending}};
        if (web.bendingAside > 0) section["web"]["bendingAside"] = web.bendingAside;
        if (web.across > 0) section["web"]["across"] = web.across * 1e-6;
    }
    const SkewSection_s skew = skewSectionAt(name, place);
    // Only sections whose main axes are turned have a product of inertia. For others the key is
    // left out.
    if (skew.product != 0) section["product"] = skew.product * 1e-12;
    for (const auto& [y, z] : skew.corners) section["corners"].push_back({y / 1000, z / 1000});
    return known->second;
}

int EngineInput_c::Material(const db_analysis_part_s& part) {
    const std::string name = materialOf(part);
    const Material_s* const m = design.MaterialOf(part);
    if (!m) problem = "material " + name + " is unknown";
    // Whatever is neither concrete nor timber, an unknown material too, counts as steel for the
    // factor.
    const int cls = m && (m->type == CONCRETE || m->type == TIMBER) ? m->type : STEEL;
    // The strength after its partial factor: 30 N/mm² with a factor of 1.5 gives 20, written below
    // as 20e6 Pa.
    const double strength = m ? design.StrengthOf(part, *m) / design.Factor(cls) : 0;
    // The strength is part of the key, because it is asked for each part: two parts of one
    // material with different strengths need two entries.
    const auto [known, isNew] = materials.try_emplace({name, strength}, static_cast<int>(materials.size()));
    if (isNew && m)
        input["materials"].push_back({{"e", m->e * 1e6}, {"poisson", m->poisson}, {"thermal", m->thermal}, {"strength", strength * 1e6}});
    return known->second;
}

void EngineInput_c::AddMembers() {
    for (const Member_s& member : frame.members) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(member.bar)];
        const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
        const std::string profile = sectionOf(bar);
        const bool isTapered = changesAlong(profile);
        // A profile that doesn't change uses place 0 for all its members, so they share one
        // section. A tapered one gets a section for each member's place, and two more for its ends
        // below.
        const int section = Section(profile, isTapered ? sectionPlaceOf(bar, member) : 0), material = Material(*part);
        json j{{"id", member.id},        {"nodes", {NodeId(member.node[0]), NodeId(member.node[1])}},
               {"up", vectorOf(bar.up)}, {"section", section},
               {"material", material},   {"release", {freedom(member.release[0]), freedom(member.release[1])}}};
        // 1 for tension, -1 for compression. Other members lack the key.
        if (part->analysisType == ANALYSIS_TENSION || part->analysisType == ANALYSIS_COMPRESSION)
            j["onlyCarries"] = part->analysisType == ANALYSIS_TENSION ? 1 : -1;
        if (isTapered) j["ends"] = {Section(profile, placeOnPart(bar, member.from)), Section(profile, placeOnPart(bar, member.to))};
        // The offsets lead from each node to the end of the axis, so they are zero where the axis
        // meets its nodes.
        if (bar.keepsAxis)  // its axis stays where the part is
            j["offset"] = {metres(bar.At(member.from) - frame.nodes[static_cast<size_t>(member.node[0])].at),
                           metres(bar.At(member.to) - frame.nodes[static_cast<size_t>(member.node[1])].at)};
        input["members"].push_back(std::move(j));
    }
}

// Weights go into each combination with factor 1, as group 0, because no entry of a combination
// names them.
void EngineInput_c::AddCombinations(bool weights) {
    model.BeginCombinations();
    for (LoadCombination_c c; model.NextCombination(c);) {
        json factors = json::array();
        if (weights) factors.push_back({0, 1});
        for (const CombinationEntry_s& e : c.entries) factors.push_back({e.group, e.Product()});
        // Negative ids keep combinations apart from load groups: combination 3 is written as -3.
        input["combinations"].push_back({{"id", -c.id}, {"factors", factors}});
    }
    model.EndCombinations();
}

// The keys of a json object are kept sorted, so equal inputs give equal text and an equal digest.
std::string stateOf(const json& input) { return digestOf(input.dump()); }
// The same input calculated by another engine or method counts as another state.
std::string stateOf(AnalysisModel_i& model, const json& input) {
    return stateOf(input) + ' ' + std::to_string(model.GetAnalysisMethod()) + ' ' + model.GetEngine();
}

// Only the input is returned. An unknown profile or material, noted in problem, is lost here with
// the notes, so a caller that needs these must keep an EngineInput_c itself.
json engineInputOf(AnalysisModel_i& model, const Frame_s& frame, const std::vector<Load_s>& loads) {
    return EngineInput_c(model, frame, loads).input;
}

}  // namespace analysis

// Calculating: the frame goes to the engine's program, its results come back.

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>
#include <ranges>
#include <set>
#include <sstream>

#include "calvix/changes.h"
#include "calvix/design.h"
#include "calvix/engine_files.h"
#include "calvix/engine_input.h"
#include "calvix/partial_releases.h"
#include "calvix/plates.h"
#include "calvix/result_store.h"
#include "calvix/state.h"
#include "corpa/model/model.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "fundora/common.h"
#include "fundora/conversion.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/json.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/geo_box_index.h"
#include "geometry/polygons.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"
#include "os/process.h"

using nlohmann::json;
namespace fs = std::filesystem;

namespace analysis {

namespace {

json freedom(const Restraint_s& r) {  // springs in N/m and Nm
    std::array<int, 6> code{};
    std::array<double, 6> spring{};
    for (size_t i = 0; i < 6; ++i) {
        code[i] = std::clamp(r.code[i], 0, 2);
        spring[i] = i < 3 ? r.spring[i] * 1000 : r.spring[i] / 1000;
    }
    return {{"code", code}, {"spring", spring}};
}

class Input_c {
public:
    Input_c(AnalysisModel_i& model, const Frame_s& of, const std::vector<Load_s>& loads)
        : model(model), frame(forPrograms(model, of)), design(model) {
        input = {{"nodes", json::array()},     {"members", json::array()},     {"links", json::array()}, {"sections", json::array()},
                 {"materials", json::array()}, {"hingedLinks", json::array()}, {"cases", json::array()}, {"combinations", json::array()}};
        AddMembers();
        AddNodes();
        for (const Link_s& link : frame.links) AddLink(link);
        for (const HeldNodes_s& held : diaphragmsOf(frame)) {
            HoldTogether(held);
            for (const int member : membersAlong(frame, held)) heldAlong.emplace(member, held.normal);
        }
        std::map<int, json> cases;
        for (const Load_s& load : loads) Add(load, cases[load.group]);
        for (auto& [group, list] : cases)
            input["cases"].push_back({{"id", group}, {"loads", list.is_null() ? json::array() : std::move(list)}});
        AddCombinations(cases.contains(0));
        if (model.GetAnalysisMethod() == P_DELTA)
            input["secondOrder"] = {{"turns", model.GetIterationCount()}, {"accuracy", model.GetIterationAccuracy()}};
        notes = addDesign(frame, design, input);
    }
    json Stays() { return staysOf(frame, design); }

    json input;
    std::string problem;
    DesignNotes_s notes;

private:
    int NodeId(int index) const { return frame.nodes[static_cast<size_t>(index)].id; }

    void AddNodes() {
        for (const Node_s& node : frame.nodes) {
            json j{{"id", node.id}, {"at", metres(node.at)}};
            if (node.supported) j["support"] = freedom(node.support);
            const Vector_c x = geometry::Normalised(node.x), across = node.y - x * geometry::Dot(node.y, x);
            if (node.supported && geometry::Length(x) > 0.5 && geometry::Length(across) > 1e-3) {
                const Vector_c y = geometry::Normalised(across);
                j["axes"] = {vectorOf(x), vectorOf(y), vectorOf(geometry::Cross(x, y))};
            }
            input["nodes"].push_back(std::move(j));
        }
    }

    void AddLink(const Link_s& link) {
        const int a = NodeId(link.node[0]), b = NodeId(link.node[1]);
        const Vector_c along = frame.nodes[static_cast<size_t>(link.node[1])].at - frame.nodes[static_cast<size_t>(link.node[0])].at;
        if (!link.IsHinged() || geometry::Length(along) < 1) return input["links"].push_back({a, b});
        input["hingedLinks"].push_back(
            {{"nodes", {a, b}}, {"up", vectorOf(upOf(link, frame))}, {"release", {freedom(link.release[0]), freedom(link.release[1])}}});
    }

    // In its plane only, by hinged links: on each level from one node to the others, and from there to the level on which most of them lie.
    // So a beam that bends below its slab doesn't push against it. The links give way alike, however long they are, and none begins at a
    // support: so supports of one floor share what it brings as their places say.
    void HoldTogether(const HeldNodes_s& held) {
        const auto at = [this](int index) { return frame.nodes[static_cast<size_t>(index)].at; };
        const auto levelOf = [&](int index) { return geometry::Dot(at(index), held.normal); };
        std::vector<int> byLevel = held.nodes;
        std::ranges::stable_sort(byLevel, {}, levelOf);
        std::vector<std::vector<int>> levels;
        for (const int index : byLevel) {
            if (levels.empty() || levelOf(index) - levelOf(levels.back().front()) > 1) levels.emplace_back();
            levels.back().push_back(index);
        }
        const auto isSupported = [this](int index) { return frame.nodes[static_cast<size_t>(index)].supported; };
        const auto isHeld = [&](int index) {
            return isSupported(index) || std::ranges::any_of(frame.links, [&](const Link_s& link) {
                       return (link.node[0] == index && isSupported(link.node[1])) || (link.node[1] == index && isSupported(link.node[0]));
                   });
        };
        const std::vector<int>& usual = *std::ranges::max_element(levels, {}, &std::vector<int>::size);
        const auto loose = std::ranges::find_if_not(usual, isHeld);
        const int centre = loose == usual.end() ? usual.front() : *loose;
        for (const std::vector<int>& level : levels) {
            int first = centre;
            if (&level != &usual) {
                const auto isAside = [&](int index) {  // a link needs a length
                    return geometry::Length(geometry::Cross(at(index) - at(centre), held.normal)) > 1;
                };
                auto found = std::ranges::find_if(level, [&](int index) { return isAside(index) && !isHeld(index); });
                if (found == level.end()) found = std::ranges::find_if(level, isAside);
                first = found == level.end() ? level.front() : *found;
                constexpr double betweenLevels = 100;
                HoldInPlane(held.normal, centre, first, betweenLevels);
            }
            for (const int index : level)
                if (index != first) HoldInPlane(held.normal, first, index, 1);
        }
    }
    void HoldInPlane(const Vector_c& normal, int from, int to, double stiffness) {
        const Node_s &first = frame.nodes[static_cast<size_t>(from)], &node = frame.nodes[static_cast<size_t>(to)];
        const Restraint_s fixed, acrossPlane{{0, 0, 1, 1, 1, 0}, {}};
        const Vector_c arm = normal * geometry::Dot(first.at - node.at, normal);
        if (geometry::Distance(first.at, node.at + arm) < 1) return;
        input["hingedLinks"].push_back({{"nodes", {first.id, node.id}},
                                        {"up", vectorOf(normal)},
                                        {"release", {freedom(fixed), freedom(acrossPlane)}},
                                        {"offset", {metres(Vector_c()), metres(arm)}},
                                        {"evenly", stiffness}});
    }

    int Section(const std::string& name, double place) {
        const auto [known, isNew] = sections.try_emplace({name, place}, static_cast<int>(sections.size()));
        if (!isNew) return known->second;
        CrossSection_s s;
        if (!sectionAt(name, place, s)) problem = "profile " + name + " is unknown";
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
        if (skew.product != 0) section["product"] = skew.product * 1e-12;
        for (const auto& [y, z] : skew.corners) section["corners"].push_back({y / 1000, z / 1000});
        return known->second;
    }
    int Material(const db_analysis_part_s& part) {
        const std::string name = materialOf(part);
        const Material_s* const m = design.MaterialOf(part);
        if (!m) problem = "material " + name + " is unknown";
        const int cls = m && (m->type == CONCRETE || m->type == TIMBER) ? m->type : STEEL;
        const double strength = m ? design.StrengthOf(part, *m) / design.Factor(cls) : 0;
        const auto [known, isNew] = materials.try_emplace({name, strength}, static_cast<int>(materials.size()));
        if (isNew && m)
            input["materials"].push_back(
                {{"e", m->e * 1e6}, {"poisson", m->poisson}, {"thermal", m->thermal}, {"strength", strength * 1e6}});
        return known->second;
    }

    void AddMembers() {
        for (const Member_s& member : frame.members) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(member.bar)];
            const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
            const std::string profile = sectionOf(bar);
            const bool isTapered = changesAlong(profile);
            const int section = Section(profile, isTapered ? sectionPlaceOf(bar, member) : 0), material = Material(*part);
            json j{{"id", member.id},        {"nodes", {NodeId(member.node[0]), NodeId(member.node[1])}},
                   {"up", vectorOf(bar.up)}, {"section", section},
                   {"material", material},   {"release", {freedom(member.release[0]), freedom(member.release[1])}}};
            if (part->analysisType == ANALYSIS_TENSION || part->analysisType == ANALYSIS_COMPRESSION)
                j["onlyCarries"] = part->analysisType == ANALYSIS_TENSION ? 1 : -1;
            if (isTapered) j["ends"] = {Section(profile, placeOnPart(bar, member.from)), Section(profile, placeOnPart(bar, member.to))};
            if (bar.keepsAxis)  // its axis stays where the part is
                j["offset"] = {metres(bar.At(member.from) - frame.nodes[static_cast<size_t>(member.node[0])].at),
                               metres(bar.At(member.to) - frame.nodes[static_cast<size_t>(member.node[1])].at)};
            input["members"].push_back(std::move(j));
        }
    }

    void Add(const Load_s& load, json& list) {
        if (!load.ActsOnFrame()) return;
        if (load.kind == LOAD_NODE) {
            list.push_back({{"node", NodeId(load.object)}, {"force", vectorOf(load.force)}, {"moment", metres(load.moment)}});
            return;
        }
        const Bar_s& bar = frame.bars[static_cast<size_t>(load.object)];
        if (bar.members.empty()) return AddToNode(load, bar, list);
        // Rods sag under their own weight, and nobody checks them for it: it hangs on their ends.
        const int type = db().Get<db_analysis_part_s>(bar.analysisPart)->analysisType;
        const bool isOfRod = load.kind == LOAD_SELF_WEIGHT && (type == ANALYSIS_TENSION || type == ANALYSIS_TRUSS);
        for (const int index : bar.members) {  // each member takes what lies on it
            const Member_s& member = frame.members[static_cast<size_t>(index)];
            const Vector_c ends[] = {bar.keepsAxis ? bar.At(member.from) : frame.nodes[static_cast<size_t>(member.node[0])].at,
                                     bar.keepsAxis ? bar.At(member.to) : frame.nodes[static_cast<size_t>(member.node[1])].at};
            const double length = geometry::Distance(ends[0], ends[1]) / 1000;
            const double own = (member.to - member.from) * bar.Length() / 1000;  // its ends may have gone on to the nodes
            const double thinned = std::abs(own - length) < 1e-6 ? 1 : own / length;
            const auto on = [&](double place) { return std::clamp((place - member.from) / (member.to - member.from), 0.0, 1.0) * length; };
            json j{{"member", member.id}};
            if (load.kind == LOAD_TEMPERATURE) {
                j.update({{"change", load.change}, {"acrossY", load.acrossY}, {"acrossZ", load.acrossZ}, {"strain", load.strain / 1000}});
            } else if (load.to > load.from) {
                const double from = std::max(load.from, member.from), to = std::min(load.to, member.to);
                if (to - from < 1e-9) continue;
                const auto forceAt = [&](double place) {
                    const double t = (place - load.from) / (load.to - load.from);
                    return (load.force * (1 - t) + load.forceTo * t) * (1000 * thinned);
                };
                Vector_c first = forceAt(from), last = forceAt(to);
                const auto takeToEnds = [&](Vector_c& force) {
                    if (!isOfRod) return TakeAside(index, force);
                    const Vector_c whole = force, way = geometry::Normalised(ends[1] - ends[0]);
                    force = way * geometry::Dot(force, way);
                    return whole - force;
                };
                const Vector_c firstAside = takeToEnds(first), lastAside = takeToEnds(last);
                const double run = on(to) - on(from);
                AddToEnds(
                    member, (firstAside + lastAside) * (run / 2),
                    (firstAside + lastAside) * (run / 2 * on(from) / length) + (firstAside + lastAside * 2) * (run * run / 6 / length),
                    list);
                j.update({{"from", on(from)}, {"to", on(to)}, {"force", vectorOf(first)}, {"forceTo", vectorOf(last)}});
            } else {
                if (load.from < member.from || load.from >= member.to + (index == bar.members.back())) continue;
                Vector_c force = load.force;
                const Vector_c aside = TakeAside(index, force);
                AddToEnds(member, aside, aside * (on(load.from) / length), list);
                j.update({{"from", on(load.from)}, {"force", vectorOf(force)}, {"moment", metres(load.moment)}});
            }
            list.push_back(std::move(j));
        }
    }

    // A beam on which a rigid floor lies doesn't bend sideways: what pushes it there goes to the floor, by its ends.
    Vector_c TakeAside(int member, Vector_c& force) const {
        const auto floor = heldAlong.find(member);
        if (floor == heldAlong.end()) return {};
        const Bar_s& bar = frame.bars[static_cast<size_t>(frame.members[static_cast<size_t>(member)].bar)];
        const Vector_c way = geometry::Normalised(geometry::Cross(bar.b - bar.a, floor->second)), aside = way * geometry::Dot(force, way);
        force -= aside;
        return aside;
    }
    void AddToEnds(const Member_s& member, const Vector_c& force, const Vector_c& ofEnd, json& list) const {
        for (const auto& [node, share] : {std::pair(member.node[0], force - ofEnd), std::pair(member.node[1], ofEnd)})
            if (geometry::Length(share) > 0)
                list.push_back({{"node", NodeId(node)}, {"force", vectorOf(share)}, {"moment", metres(Vector_c())}});
    }

    // A piece so short that both its ends have become one node has no members: what lies on it goes there.
    void AddToNode(const Load_s& load, const Bar_s& bar, json& list) {
        if (load.kind == LOAD_TEMPERATURE || bar.nodes.empty()) return;
        const int node = bar.nodes.front().second;
        const double length = (load.to - load.from) * bar.Length();
        const bool isSpread = load.to > load.from;
        const Vector_c from = bar.At(load.from) - frame.nodes[static_cast<size_t>(node)].at, run = (bar.b - bar.a) * (load.to - load.from);
        const Vector_c force = isSpread ? (load.force + load.forceTo) * (length / 2) : load.force;
        const Vector_c turned = (load.force + load.forceTo * 2) * (length / 6);  // the sum of each force by its share of the run
        const Vector_c moment = load.moment + geometry::Cross(from, force) + (isSpread ? geometry::Cross(run, turned) : Vector_c());
        list.push_back({{"node", NodeId(node)}, {"force", vectorOf(force)}, {"moment", metres(moment)}});
    }

    void AddCombinations(bool weights) {  // weights that belong to no group count in each
        model.BeginCombinations();
        for (LoadCombination_c c; model.NextCombination(c);) {
            json factors = json::array();
            if (weights) factors.push_back({0, 1});
            for (const CombinationEntry_s& e : c.entries) factors.push_back({e.group, e.Product()});
            input["combinations"].push_back({{"id", -c.id}, {"factors", factors}});
        }
        model.EndCombinations();
    }

    AnalysisModel_i& model;
    const Frame_s frame;
    std::map<std::pair<std::string, double>, int> sections, materials;
    std::map<int, Vector_c> heldAlong;  // members, and the normal of the floor on them
    DesignValues_c design;
};

std::string stateOf(const json& input) { return digestOf(input.dump()); }
std::string stateOf(AnalysisModel_i& model, const json& input) {  // and who calculates it, by which method
    return stateOf(input) + ' ' + std::to_string(model.GetAnalysisMethod()) + ' ' + model.GetEngine();
}

void writeLog(const std::string& text) { Analysis_i::Get()->WriteLog(text, true); }

void warn(AnalysisModel_i& model, const std::string& text) {
    constexpr int aWarning = 801;
    writeLog("WARNING: " + text);
    model.AddStatus(aWarning, text);
}

std::string pathOfProgram(const std::string& program) {
    if (program.empty() || fs::path(program).is_absolute()) return program;
    std::error_code error;
    const std::string installed = state().options ? state().options->GetString("QZBIN") : std::string();
    for (const fs::path& folder : {fs::path(installed), fs::read_symlink("/proc/self/exe", error).parent_path()})
        if (!folder.empty() && fs::exists(folder / program, error)) return (folder / program).string();
    return program;
}

// Numbers of the engine must be numbers, of objects that are known.
bool read(const std::string& path, const Frame_s& frame, std::vector<Row_s>& rows, std::vector<Sum_s>& sums, std::string& problem) {
    try {
        const json file = tools::ReadJson(path);
        for (const json& member : file.value("utilities", json::array())) {  // all that a trial wants
            const int id = member.at(0);
            const double utility = member.at(1);
            if (frame.Member(id) < 0 || !std::isfinite(utility)) throw std::runtime_error("unknown member " + std::to_string(id));
            rows.push_back({id, 0, 0, VALUE_UTILITY, utility});
        }
        if (file.contains("utilities")) {
            if (file.contains("fall")) rows.push_back({0, file["fall"].at("case"), 0, VALUE_FALL, 0});
            return true;
        }
        for (const json& c : file.at("cases")) {
            const int id = c.at("id");
            const auto add = [&](int object, double position, int type, double value) {
                if (!std::isfinite(value) || !std::isfinite(position)) throw std::runtime_error("a result is no number");
                rows.push_back({object, id, position, type, value});
            };
            const bool isSum = c.contains("sumOf");  // of load groups: then it tells only what can't be summed up
            for (const json& part : isSum ? c["sumOf"] : json::array()) {
                if (id >= 0 || !std::isfinite(part.at(1).get<double>())) throw std::runtime_error("a sum of nothing");
                sums.push_back({id, part.at(0), part.at(1)});
            }
            for (const json& n : isSum ? json::array() : c.at("nodes")) {
                const int node = n.at("id");
                if (frame.Node(node) < 0) throw std::runtime_error("unknown node " + std::to_string(node));
                for (int i = 0; i < 6; ++i)
                    add(node, 0, VALUE_MOVED_X + i, n.at("moved").at(static_cast<size_t>(i)).get<double>() * (i < 3 ? 1000 : 1));
                if (!frame.nodes[static_cast<size_t>(frame.Node(node))].supported || !n.contains("reaction")) continue;
                for (int i = 0; i < 6; ++i)
                    add(node, 0, VALUE_REACTION_X + i, n.at("reaction").at(static_cast<size_t>(i)).get<double>() * (i < 3 ? 1 : 1000));
            }
            for (const json& m : c.at("members")) {
                const int member = m.at("id");
                if (frame.Member(member) < 0) throw std::runtime_error("unknown member " + std::to_string(member));
                const auto addForces = [&](double place, const json& all) {  // newtons, Nmm
                    for (int i = 0; i < 6; ++i)
                        add(member, place, VALUE_AXIAL + i, all.at(static_cast<size_t>(i)).get<double>() * (i < 3 ? 1 : 1000));
                };
                const json forces = isSum ? json::array() : m.at("forces");
                for (size_t p = 0; p < forces.size(); ++p)
                    addForces(static_cast<double>(p) / static_cast<double>(std::max<size_t>(forces.size() - 1, 1)), forces[p]);
                for (const json& peak : m.value("peaks", json::array())) addForces(peak.at("at"), peak.at("forces"));
                if (m.contains("moved")) {  // engines of others may not tell, or name one place for all axes
                    const json &at = m["moved"].at("at"), &by = m["moved"].at("by");
                    for (size_t i = 0; i < 3; ++i)
                        add(member, at.is_array() ? at.at(i) : at, VALUE_MOVED_X + static_cast<int>(i), by.at(i).get<double>() * 1000);
                }
                add(member, 0, VALUE_UTILITY, m.at("utility"));
                if (m.contains("governs"))
                    add(member, 0, VALUE_BY_STRESS + std::clamp(m["governs"].at(0).get<int>(), 0, 2),
                        m["governs"].at(1).get<double>() * 1000);
            }
        }
        if (file.contains("fall")) {
            const int loadCase = file["fall"].at("case"), node = file["fall"].at("node");
            if (frame.Node(node) < 0 || !std::ranges::count(rows, loadCase, &Row_s::loadCase)) throw std::runtime_error("nothing falls");
            rows.push_back({0, loadCase, 0, VALUE_FALL, static_cast<double>(node)});
        }
        for (const json& part : file.value("reinforcement", json::array())) {  // for all cases: kept with the first of them
            const int member = part.at("member");
            const double area = part.at("area").get<double>() * 1e6;
            if (frame.Member(member) < 0 || !std::isfinite(area) || rows.empty()) throw std::runtime_error("reinforcement of nothing");
            rows.push_back({member, rows.front().loadCase, 0, VALUE_REINFORCEMENT, area});
        }
        return true;
    } catch (const std::exception& error) {
        problem = std::string("results of the engine: ") + error.what();
        return false;
    }
}

// "NODE$4711" as a user finds it. withIds: also as a line of the log that shows the node when it is clicked
std::string withNodes(std::string text, const Frame_s& frame, bool withIds = false) {
    constexpr std::string_view token = "NODE$";
    for (size_t at = 0; (at = text.find(token, at)) != text.npos; at += token.size()) {
        const size_t begin = at + token.size(), end = std::min(text.find_first_not_of("0123456789", begin), text.size());
        const int place = frame.Node(std::atoi(text.c_str() + begin));
        if (place < 0) continue;
        const Node_s& node = frame.nodes[static_cast<size_t>(place)];
        const auto length = [](double mm) { return conversion::Format("%.0f", mm); };
        const std::string name = "node " + std::to_string(node.number);
        const std::string position = " (" + length(node.at.x) + ", " + length(node.at.y) + ", " + length(node.at.z) + ')';
        text.replace(at, end - at, name + position + (withIds ? " NodeId: " + std::to_string(node.id) : ""));
    }
    return text;
}

// "LOAD$-3" as a user knows it: load groups by their number, combinations by its negative
std::string withLoads(std::string text, AnalysisModel_i& model) {
    constexpr std::string_view token = "LOAD$";
    for (size_t at = 0; (at = text.find(token, at)) != text.npos; at += 1) {
        const size_t begin = at + token.size(), end = std::min(text.find_first_not_of("-0123456789", begin), text.size());
        const int id = std::atoi(text.c_str() + begin);
        LoadCombination_c combination;
        LoadGroup_s group;
        const std::string name = id < 0                          ? model.GetCombination(-id, combination) ? combination.name : ""
                                 : model.GetLoadGroup(id, group) ? group.name
                                                                 : "";
        text.replace(at, end - at, (id < 0 ? "load combination \"" : "load group \"") + name + '"');
    }
    return text;
}

void tellOfDesign(AnalysisModel_i& model, const DesignNotes_s& notes) {
    Ids_t composite;
    for (const int id : model.GetAnalysisParts())
        if (const auto* part = db().Get<db_analysis_part_s>(id); part && part->composite.on && part->analysisType != ANALYSIS_IGNORED)
            composite.push_back(part->part);
    if (!composite.empty()) warn(model, "these composite beams are calculated without their slabs, as steel alone:" + listOf(composite));
    if (model.GetAnalysisMethod() == P_DELTA)
        writeLog(
            "Second order (P-delta): axial forces act where the ends of members have gone, in each load combination by itself. Not "
            "counted: "
            "how members bow between their ends, unless they have inner nodes, and imperfections that aren't drawn as loads.");
    if (notes.hasSteel)
        writeLog(
            "Steel: elastic stresses; flexural buckling by EN 1993-1-1, 6.3.1, with bending by 6.3.3 and its greatest factors. Not "
            "checked: "
            "torsional buckling, as of angles, lateral-torsional and local buckling, deflections. Hollow profiles count as cold formed. "
            "Lengths that aren't typed are those between the places where a part is held; frames that sway need more.");
    if (notes.hasConcrete)
        writeLog(
            "Concrete: reinforcement along the parts by EN 1992-1-1, equal at opposite faces, for bending with axial force in all load "
            "cases. The middle of its bars lies 20 mm below the cover, which is 30 mm where the part names none. Not checked: shear, "
            "torsion, "
            "cracks, deflections. Its utilisation counts elastic stresses only.");
    if (notes.hasTimber) writeLog("Timber: elastic stresses only. Buckling is not checked.");
    std::string parts;
    for (const int part : notes.withoutReinforcement) parts += ' ' + std::to_string(part);
    if (!parts.empty()) warn(model, "these concrete parts get no reinforcement area, for they are no solid rectangles:" + parts);
}

// An engine calculates by the first order, and only loads that rest, unless its description says more.
std::string beyond(AnalysisModel_i& model) {
    const auto can = [engine = model.GetEngine()](const char* property, char what) {
        std::string text;
        return Analysis_i::Get()->GetEngineProperty(engine, property, text) && text.find(what) != text.npos;
    };
    const int method = model.GetAnalysisMethod();
    if (method != FIRST_ORDER && !can("AnalysisMethods", static_cast<char>('0' + method)))
        return method == P_DELTA ? "second-order (P-delta) analysis" : "non-linear analysis";
    for (const int id : model.GetAnalysisParts())
        if (const auto* part = db().Get<db_analysis_part_s>(id);
            part && (part->analysisType == ANALYSIS_TENSION || part->analysisType == ANALYSIS_COMPRESSION) && !can("OneWayMembers", '1'))
            return "members that take only tension or only compression";
    Modal_s modal;
    if (model.GetModal(modal) && modal.count > 0 && (!modal.groups.empty() || modal.selfWeightMass) && !can("Modal", '1'))
        return "modal analysis";
    Seismic_s seismic;
    if (model.GetSeismic(seismic) && seismic.values[0] > 0 && !can("Seismic", '1')) return "seismic analysis";
    return {};
}

constexpr int whileOptimising = -1;  // of many runs the log tells the rules once
Ids_t tried;                         // parts to which the optimisation may give other profiles

Vector_c resultantOf(int load) {
    Vector_c sum;
    for (const auto& [name, axis] : {std::pair("RESULTANT_X", &Vector_c::x), {"RESULTANT_Y", &Vector_c::y}, {"RESULTANT_Z", &Vector_c::z}})
        if (model::store::Value_t value; state().model->GetReportValue(load, name, value))
            if (const double* number = std::get_if<double>(&value)) sum.*axis = *number;
    return sum;
}
// What the parts carry of each load. Those of temperature have no forces.
struct Carried_s {
    Vector_c force, turned, way;
    double size = 0;  // along the first of the forces: floors that reach out lift what is behind
    void Add(const Vector_c& at, const Vector_c& by) {
        if (!(geometry::Length(by) > 0)) return;
        if (force += by; geometry::Length(way) < 0.5) way = geometry::Normalised(by);
        size += geometry::Dot(by, way);
        turned += at * geometry::Dot(by, way);
    }
    Vector_c Middle() const { return turned / size; }
};
std::map<int, Carried_s> carriedOf(const Frame_s& frame, const std::vector<Load_s>& pieces) {
    std::map<int, Carried_s> carried;
    for (const Load_s& piece : pieces) {
        Carried_s& sum = carried[piece.load];
        if (piece.kind == LOAD_SURFACE || piece.kind == LOAD_TEMPERATURE || piece.OnlyTells()) continue;
        if (piece.kind == LOAD_GROUND) {
            sum.Add(piece.polygon.front(), piece.force);
            continue;
        }
        if (piece.kind == LOAD_NODE) {
            sum.Add(frame.nodes[static_cast<size_t>(piece.object)].at, piece.force);
            continue;
        }
        const Bar_s& bar = frame.bars[static_cast<size_t>(piece.object)];
        const double run = piece.to - piece.from;
        if (run > 0) {  // each half of its course has its middle a third from its own end
            const double half = run * bar.Length() / 2;
            sum.Add(bar.At(piece.from + run / 3), piece.force * half);
            sum.Add(bar.At(piece.to - run / 3), piece.forceTo * half);
        } else {
            sum.Add(bar.At(piece.from), piece.force);
        }
    }
    return carried;
}

// Where an even load acts
std::optional<Vector_c> middleOf(const db_load_s& load) {
    const std::vector<Vector_c>& p = load.points;
    if (geometry::Distance(load.magnitudes[0], load.magnitudes[1]) > 1e-9) return std::nullopt;
    if (load.type == DB_LINE_LOAD && p.size() > 1)
        return (p[0] + p[1] + geometry::Normalised(p[1] - p[0]) * (load.distances[0] - load.distances[1])) / 2;
    if (load.type != DB_UNIFORM_LOAD || p.size() < 3) return std::nullopt;
    const Vector_c normal = geometry::NormalOf(p);
    Vector_c sum;
    double area = 0;
    for (size_t i = 1; i + 1 < p.size(); ++i) {
        const double triangle = geometry::Dot(geometry::Cross(p[i] - p[0], p[i + 1] - p[0]), normal);
        sum += (p[0] + p[i] + p[i + 1]) * (triangle / 3);
        area += triangle;
    }
    return area > 0 ? std::optional(sum / area) : std::nullopt;
}

std::string nameOf(int load) {
    const auto* const record = db().Get<db_load_s>(load);
    const auto* const group = record ? db().Get<db_loadgroup_s>(record->loadGroup) : nullptr;
    return "load " + std::to_string(load) + (group ? " of the group \"" + group->name + '"' : "");
}

// Parts of the building under a load that run beside those that carry it, and aren't in the analysis model: in truth they take their share.
Ids_t neighboursUnder(AnalysisModel_i& model, const Frame_s& frame, const std::vector<Load_s>& pieces, const Load_s& surface) {
    const Vector_c normal = geometry::NormalOf(surface.polygon);
    std::vector<Vector_c> ways;
    const auto isAlong = [&ways](const Vector_c& way) {
        return std::ranges::any_of(ways, [&way](const Vector_c& other) { return std::abs(geometry::Dot(way, other)) > 0.98; });
    };
    for (const Load_s& piece : pieces)
        if (piece.load == surface.load && piece.kind == LOAD_BAR) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(piece.object)];
            const Vector_c way = geometry::Normalised(bar.b - bar.a);
            if (std::abs(geometry::Dot(way, normal)) < 0.7 && !isAlong(way)) ways.push_back(way);  // columns carry flat slabs otherwise
        }
    constexpr double nearPlane = 500;
    geometry::Extrema_c box;
    for (const Vector_c& corner : surface.polygon)
        for (const double away : {-nearPlane, nearPlane}) box.Add(corner + normal * away);
    Ids_t neighbours;
    for (const int id : state().model->ObjectsInBox(box)) {
        const model::store::Object_s* const row = db().Find(id);
        if (!row || row->type != DB_PART || state().model->IsPlate(id) || model.HasPart(id)) continue;
        const std::vector<Vector_c> axis = state().model->GetReferenceLine(id);
        if (axis.size() < 2 || !isAlong(geometry::Normalised(axis.back() - axis.front()))) continue;
        if (std::abs(geometry::Dot(axis.front() - surface.polygon[0], normal)) < nearPlane) neighbours.push_back(id);
    }
    return neighbours;
}

// How far a line load reaches beyond the parts under it, if these run along it
double beyondEnds(const db_load_s& load, const Frame_s& frame, const std::vector<Load_s>& pieces) {
    if (load.type != DB_LINE_LOAD || load.points.size() < 2) return 0;
    const Vector_c &start = load.points[0], along = geometry::Normalised(load.points[1] - start);
    double first = 1e300, last = -1e300;
    for (const Load_s& piece : pieces) {
        if (piece.load != load.id || piece.kind != LOAD_BAR) continue;
        const Bar_s& bar = frame.bars[static_cast<size_t>(piece.object)];
        if (std::abs(geometry::Dot(geometry::Normalised(bar.b - bar.a), along)) < 0.98) return 0;
        for (const double place : {piece.from, piece.to}) {
            first = std::min(first, geometry::Dot(bar.At(place) - start, along));
            last = std::max(last, geometry::Dot(bar.At(place) - start, along));
        }
    }
    const double end = geometry::Distance(start, load.points[1]) - load.distances[1];
    return first > last ? 0 : std::max(first - load.distances[0], end - last);
}

// What lies beyond the last part presses on that part's end, without the lever that it has in the model.
void tellOfOverhangs(AnalysisModel_i& model, const Frame_s& frame, const std::vector<Load_s>& pieces) {
    constexpr double unseen = 200;
    const std::map<int, Carried_s> carried = carriedOf(frame, pieces);
    std::set<int> told;
    for (const Load_s& surface : pieces) {
        if (surface.kind != LOAD_SURFACE || surface.aside < unseen) continue;
        const Ids_t neighbours = neighboursUnder(model, frame, pieces, surface);
        constexpr double balcony = 2500;
        if (neighbours.empty() && surface.farthest > balcony) {
            warn(model, "the " + nameOf(surface.load) + " reaches " + lengthText(surface.farthest) +
                            " beyond the parts that carry it, which it would turn about. Look whether its corners lie where you want them");
            told.insert(surface.load);
        }
        if (neighbours.empty()) continue;
        warn(model, "the " + nameOf(surface.load) +
                        " rests whole on this analysis model, though parts beside it carry some of it that aren't in it:" +
                        listOf(neighbours) + ". On the mean it lies " + lengthText(surface.aside) +
                        " beyond the parts that carry it. Make it as wide as these carry, or calculate with those parts");
        told.insert(surface.load);
    }
    for (const Load_s& force : pieces)
        if ((force.kind == LOAD_BAR || force.kind == LOAD_NODE) && force.aside > unseen)
            warn(model, "the " + nameOf(force.load) + " lies " + lengthText(force.aside) +
                            " beside the part that carries it, and does not twist that. If it should, give it a moment, too");
    for (const int id : model.GetLoads()) {
        if (told.contains(id)) continue;
        const auto* load = db().Get<db_load_s>(id);
        const auto found = carried.find(id);
        const std::optional<Vector_c> middle = load ? middleOf(*load) : std::nullopt;
        const bool isCarried = found != carried.end() && std::abs(found->second.size) > 1e-3;
        const Vector_c way = geometry::Normalised(resultantOf(id)),
                       between = middle && isCarried ? found->second.Middle() - *middle : Vector_c();
        const double away = geometry::Length(between - way * geometry::Dot(between, way));  // over or under them it has no lever
        constexpr double overColumns = 500;
        if (away > unseen)
            warn(model,
                 "the " + nameOf(id) + " reaches beyond the parts that carry it: they carry it " + lengthText(away) + " beside its middle");
        else if (const double beyond = load ? beyondEnds(*load, frame, pieces) : 0; beyond > overColumns)
            warn(model, "the " + nameOf(id) + " reaches " + lengthText(beyond) +
                            " beyond the parts that carry it: they carry that piece at their ends");
    }
}

// The part at the edge of a roof or floor, up to which the load doesn't reach any more: beside the edge of the load runs none.
int bareEdgeOf(const Load_s& surface, const Frame_s& frame, const std::vector<Load_s>& pieces, double& bare) {
    constexpr double atEdge = 200, mostBare = 1000, nextBay = 6000;
    const auto inPlan = [](const Vector_c& p) { return Vector_c{p.x, p.y, 0}; };
    const std::vector<Vector_c>& corners = surface.polygon;
    const double sense = geometry::AreaVector(corners).z;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector_c a = inPlan(corners[i]), b = inPlan(corners[(i + 1) % corners.size()]), along = geometry::Normalised(b - a);
        const Vector_c outwards = Vector_c{along.y, -along.x, 0} * (sense > 0 ? 1 : -1);
        const auto isBeside = [&](const Bar_s& bar) {
            const Vector_c way = geometry::Normalised(inPlan(bar.b - bar.a));
            const double from = geometry::Dot(inPlan(bar.a) - a, along), to = geometry::Dot(inPlan(bar.b) - a, along);
            return std::abs(geometry::Dot(way, along)) > 0.98 && std::max(from, to) > atEdge &&
                   std::min(from, to) < geometry::Distance(a, b) - atEdge && std::abs(bar.a.z - corners[i].z) < mostBare;
        };
        const auto beyond = [&](const Bar_s& bar) { return geometry::Dot(inPlan(bar.At(0.5)) - a, outwards); };
        const Bar_s* last = nullptr;
        for (const Load_s& piece : pieces)
            if (piece.load == surface.load && piece.kind == LOAD_BAR)
                if (const Bar_s& bar = frame.bars[static_cast<size_t>(piece.object)]; isBeside(bar) && beyond(bar) > -atEdge)
                    if (!last || beyond(bar) < beyond(*last)) last = &bar;
        if (!last || beyond(*last) < atEdge || beyond(*last) > mostBare) continue;
        bare = beyond(*last);
        const auto goesOn = [&](const Bar_s& bar) { return isBeside(bar) && beyond(bar) > bare + atEdge && beyond(bar) < bare + nextBay; };
        const auto liesThere = [&](const Load_s& other) {
            return other.kind == LOAD_SURFACE && other.group == surface.group && other.load != surface.load &&
                   geometry::IsInPlan((a + b) / 2 + outwards * (bare / 2), other.polygon);
        };
        if (std::ranges::none_of(frame.bars, goesOn) && std::ranges::none_of(pieces, liesThere)) return last->part;
    }
    return 0;
}
void tellOfBareEdges(AnalysisModel_i& model, const Frame_s& frame, const std::vector<Load_s>& pieces) {
    for (const Load_s& surface : pieces) {
        if (surface.kind != LOAD_SURFACE || std::abs(geometry::NormalOf(surface.polygon).z) < 0.7) continue;
        double bare = 0;
        if (const int part = bareEdgeOf(surface, frame, pieces, bare))
            warn(model, "the " + nameOf(surface.load) + " ends " + lengthText(bare) + " before the last part that carries it:" +
                            listOf({part}) + ". If it lies on the whole roof or floor, move its corners there");
    }
}

// The roof or floor goes on beside the load, by a bay that was added since, say: parts like those that carry it, and without any load
Ids_t partsWithoutLoad(const Load_s& surface, const Frame_s& frame, const std::vector<Load_s>& pieces, const std::set<int>& laden) {
    constexpr double nearPlane = 400, nextBay = 6000;
    const std::vector<Vector_c>& corners = surface.polygon;
    const Vector_c normal = geometry::NormalOf(corners);
    const auto isBeside = [&](const Bar_s& bar) {
        const Vector_c middle = bar.At(0.5);
        const auto isInPlane = [&](const Vector_c& p) { return std::abs(geometry::Dot(p - corners[0], normal)) < nearPlane; };
        if (!isInPlane(bar.a) || !isInPlane(bar.b) || geometry::IsInPlan(middle, corners)) return false;
        double away = nextBay;
        for (size_t i = 0; i < corners.size(); ++i)
            away = std::min(away, geometry::DistanceToSegment(middle, corners[i], corners[(i + 1) % corners.size()]));
        return away > nearPlane && away < nextBay;
    };
    const auto isLike = [](const Bar_s& one, const Bar_s& other) {
        const auto *const part = db().Get<db_part_s>(one.part), *const second = db().Get<db_part_s>(other.part);
        return part && second && part->name == second->name && part->profile == second->profile &&
               std::abs(geometry::Dot(geometry::Normalised(one.b - one.a), geometry::Normalised(other.b - other.a))) > 0.98;
    };
    std::set<int> found;
    for (const Bar_s& bar : frame.bars)
        if (!laden.contains(bar.part) && isBeside(bar) && std::ranges::any_of(pieces, [&](const Load_s& piece) {
                return piece.load == surface.load && piece.kind == LOAD_BAR && isLike(bar, frame.bars[static_cast<size_t>(piece.object)]);
            }))
            found.insert(bar.part);
    return {found.begin(), found.end()};
}
void tellOfPartsWithoutLoad(AnalysisModel_i& model, const Frame_s& frame, const std::vector<Load_s>& pieces) {
    std::set<int> laden;  // and those that were told
    for (const Load_s& piece : pieces)
        if (piece.load && piece.kind == LOAD_BAR) laden.insert(frame.bars[static_cast<size_t>(piece.object)].part);
    for (const Load_s& surface : pieces) {
        if (surface.kind != LOAD_SURFACE || surface.polygon.size() < 3 || std::abs(geometry::NormalOf(surface.polygon).z) < 0.7) continue;
        const Ids_t parts = partsWithoutLoad(surface, frame, pieces, laden);
        laden.insert(parts.begin(), parts.end());
        if (!parts.empty())
            warn(model, "these parts lie beside the " + nameOf(surface.load) + " like those that carry it, and carry no load at all:" +
                            listOf(parts) + ". If the roof or floor goes on there, move the corners of its loads");
    }
}

void tellOfFarLoads(AnalysisModel_i& model, const std::vector<Load_s>& pieces) {
    for (const Load_s& surface : pieces)
        if (surface.kind == LOAD_SURFACE && surface.away > 0)
            warn(model, "the " + nameOf(surface.load) + " lies " + lengthText(surface.away) +
                            " above or below the parts that carry it. If it isn't theirs, move it to where it belongs");
}

void tellOfPassedBeams(AnalysisModel_i& model, const std::vector<Load_s>& pieces) {
    for (const Load_s& surface : pieces)
        if (!surface.passed.empty())
            warn(model, "these parts lie under the " + nameOf(surface.load) +
                            ", and get nothing of it, for it goes to those on which they end:" + listOf(surface.passed) +
                            ". If they carry the floor, the roof or the wall, give the load another \"Primary axis direction\" on its tab "
                            "\"Load panel\", or name the parts that carry it on the tab \"Distribution\"");
}

void tellOfPartsBelowSlabs(AnalysisModel_i& model, const std::vector<Load_s>& pieces) {
    Ids_t carrying, spanned;
    for (const Load_s& piece : pieces) {
        if (piece.kind == LOAD_OF_SLAB_ABOVE) carrying.push_back(piece.object);
        if (piece.kind == LOAD_SPANNED) spanned.push_back(piece.object);
    }
    if (!carrying.empty())
        warn(model, "the slab above these parts doesn't touch them, and yet they carry it, for they may be its joists:" + listOf(carrying) +
                        ". If they only brace the frame, exclude their names in the slab's analysis properties: its loads go \"To all but "
                        "parts named\"");
    if (!spanned.empty())
        warn(model, "the slab above these parts doesn't touch them, and goes over them to the next ones. They get nothing of its load:" +
                        listOf(spanned) + ". If they carry it, move them up to it");
}

void tellOfWalls(AnalysisModel_i& model, const std::vector<Load_s>& pieces) {
    std::set<int> walls, hanging;
    std::map<int, Vector_c> byGroup;
    for (const Load_s& piece : pieces) {
        if (piece.kind == LOAD_HANGING) hanging.insert(piece.object);
        if (piece.kind != LOAD_GROUND) continue;
        walls.insert(piece.object);
        byGroup[piece.group] += piece.force;
    }
    std::string sums;
    for (const auto& [group, force] : byGroup) {
        const auto* record = db().Get<db_loadgroup_s>(group);
        sums += (sums.empty() ? "" : ", ") + tools::FormatText("%.2f kN", geometry::Length(force) / 1000) +
                (record ? " of the group \"" + record->name + '"' : "");
    }
    if (!walls.empty())
        warn(model, "these walls stand on the ground. They take their weight and what rests on them there, and no reaction holds it (" +
                        sums + "):" + listOf({walls.begin(), walls.end()}) + ". If one of them hangs on columns, bolt or weld it to these");
    if (!hanging.empty())
        warn(model, "these walls hang on the columns beside them, which carry their weight and what rests on them:" +
                        listOf({hanging.begin(), hanging.end()}));
}

// A floor that keeps the distances of its nodes lets no beam between them grow: right by the assumption, and seldom meant.
void tellOfHeatedFloors(AnalysisModel_i& model, const Frame_s& frame, const std::vector<Load_s>& pieces) {
    const auto isHeated = [](const Load_s& load) { return load.kind == LOAD_TEMPERATURE && load.change != 0; };
    if (std::ranges::none_of(pieces, isHeated)) return;
    std::set<int> pressing;
    for (const int id : model.GetDiaphragms()) {
        Diaphragm_s floor;
        if (!model.GetDiaphragm(id, floor)) continue;
        const auto isHeld = [&](const std::pair<double, int>& on) {
            const int node = frame.nodes[static_cast<size_t>(on.second)].id;
            return node == floor.master || std::ranges::count(floor.nodes, node) > 0;
        };
        for (const Load_s& load : pieces)
            if (isHeated(load))
                if (const Bar_s& bar = frame.bars[static_cast<size_t>(load.object)];
                    bar.nodes.size() > 1 && std::ranges::count_if(bar.nodes, isHeld) > 1)
                    pressing.insert(bar.part);
    }
    if (!pressing.empty())
        warn(model,
             "these parts get warmer or colder between nodes that a rigid diaphragm keeps apart, and press or pull as if they "
             "couldn't change their length at all:" +
                 listOf({pressing.begin(), pressing.end()}) +
                 ". Where the floor grows with them, calculate the temperature without the diaphragm");
}

// Frames that only the torsion of a beam holds, or hardly anything else, can be calculated, and fall over.
void tellOfFarNodes(AnalysisModel_i& model, const Frame_s& frame, const ResultStore_c& results) {
    geometry::Extrema_c box;
    for (const Node_s& node : frame.nodes)
        if (!node.bars.empty()) box.Add(node.at);
    if (box.IsEmpty()) return;
    const Vector_c size = box.max - box.min;
    constexpr double most = 0.05, flat = 1000;
    const double width = std::max(size.x, size.y), height = size.z < flat ? width : size.z;
    std::optional<Row_s> farthest;
    double times = 1;
    results.ForEach([&](const Row_s& row) {
        const int axis = row.valueType - VALUE_MOVED_X;
        if (axis < 0 || axis > 2 || frame.Node(row.object) < 0) return;
        const double limit = most * (axis == 2 ? std::max(width, size.z) : height);
        if (limit > 0 && std::abs(row.value) > times * limit) {
            times = std::abs(row.value) / limit;
            farthest = row;
        }
    });
    if (!farthest) return;
    const std::string text = "NODE$" + std::to_string(farthest->object) + " moves " + lengthText(std::abs(farthest->value)) + " along " +
                             "xyz"[farthest->valueType - VALUE_MOVED_X] + " in the LOAD$" + std::to_string(farthest->loadCase) +
                             ". Hardly anything holds the frame there: its forces and utilisations mean nothing until it has bracing, "
                             "stiff joints or supports";
    warn(model, withLoads(withNodes(text, frame), model));
}

// By loads that go down: what comes from aside goes from the floor straight into the braces of walls.
void tellOfRelievedParts(AnalysisModel_i& model, const Frame_s& frame, const ResultStore_c& results, const std::vector<Load_s>& pieces) {
    std::set<int> groups, others;
    for (const Load_s& piece : pieces) {
        const bool goesDown = std::hypot(piece.force.x, piece.force.y) <= 0.01 * std::abs(piece.force.z);
        (goesDown && piece.kind != LOAD_TEMPERATURE ? groups : others).insert(piece.group);
    }
    for (const int group : others) groups.erase(group);
    if (const Ids_t parts = partsRelieved(frame, results, groups); !parts.empty())
        warn(model, "a rigid diaphragm takes the axial forces that diagonals bring to these parts, and their results lack them:" +
                        listOf(parts) + ". To see them, take \"Slab - shell\" for the slab over them");
}

void tellOfNewParts(AnalysisModel_i& model) {
    const Ids_t later = model.GetLaterParts();
    if (!later.empty()) warn(model, "these parts touch the analysis model, and aren't in it, for they were drawn later:" + listOf(later));
}

void tellOfCombinations(AnalysisModel_i& model) {
    constexpr const char *inUltimate = " in the ultimate limit state", *inService = " in serviceability";
    std::string outdated, uncombined, unexplained, incomplete;
    const auto add = [](std::string& list, const std::string& name) { list += (list.empty() ? " \"" : ", \"") + name + '"'; };
    for (const int kind : model.GetOutdatedCombinationKinds()) add(outdated, CombinationKindText(kind));
    for (const UncombinedGroup_s& group : model.GetUncombinedGroups()) {
        add(uncombined, group.name);
        if (group.limitState) uncombined += group.limitState == COMBINATION_SLS ? inService : inUltimate;
    }
    for (const LoadCombination_c& combination : model.GetUnexplainedCombinations()) add(unexplained, combination.name);
    for (const LoadCombination_c& combination : model.GetIncompleteCombinations()) add(incomplete, combination.name);
    if (!outdated.empty())
        warn(model, "load groups, their types or factors have changed since these load combinations were generated:" + outdated);
    if (!uncombined.empty()) warn(model, "no load combination counts these load groups, so what is greatest lacks them:" + uncombined);
    if (!unexplained.empty())
        warn(model, "these load combinations aren't those that would be generated today. If nobody has typed them, generate them again:" +
                        unexplained);
    if (!incomplete.empty()) warn(model, "these load combinations that were made by hand lack permanent loads:" + incomplete);
}

// Loads that stand on nothing and a weight that counts twice don't stop the calculation, but the user has to know.
void tellOfLoads(AnalysisModel_i& model, int weightGroup) {
    bool isAnyLeftOut = false;
    std::string later;
    for (const LostLoad_s& load : model.GetLostLoads()) {
        const std::string name = nameOf(load.id);
        const auto kilonewtons = [](double newtons) { return tools::FormatText("%.2f", newtons / 1000); };
        if (load.isOutside) {
            later += (later.empty() ? " the " : ", the ") + name;
            continue;
        }
        if (load.carried > 0) {
            warn(model, "the parts carry " + kilonewtons(load.carried) + " of " + kilonewtons(load.whole) + " kN of the " + name);
            continue;
        }
        isAnyLeftOut = true;
        warn(model, "no part carries the " + name);
    }
    if (!later.empty())
        warn(model, "these loads act on the analysis model, and aren't in it, for they were drawn later:" + later +
                        ". Select them, and add them with \"Add selected\"");
    constexpr int distributionFailure = 4054;
    if (isAnyLeftOut && callbacks()) callbacks()->ShowErrorDialog(distributionFailure, "", 0);
    tellOfCombinations(model);
    if (!weightGroup) warn(model, "the model has no group of dead loads; the weight of the parts counts once in each combination");
}

// Codes of the engine's messages, and questions to who listens to them
enum Message_e { CANCELLED = 101, PROGRESS = 102 };

// What the engine has written since the last look: "102 40 Solving". Answers the last error, if there is one.
std::string tellMessages(const std::string& file, size_t& told, AnalysisModel_i& model, const Frame_s& frame) {
    std::string problem;
    const std::vector<std::string> lines = tool_read_lines(file);
    for (; told < lines.size(); ++told) {
        char* rest = nullptr;
        const int code = static_cast<int>(std::strtol(lines[told].c_str(), &rest, 10));
        const int value = static_cast<int>(std::strtol(rest, &rest, 10));
        const std::string text = withLoads(*rest == ' ' ? rest + 1 : rest, model);
        if (text.starts_with("ERROR: ")) problem = withNodes(text.substr(7), frame);
        if (state().callbacks.engineMessage)
            state().callbacks.engineMessage(code, value, withNodes(text, frame, true).c_str());
        else if (code != PROGRESS)
            writeLog(text);
    }
    return problem;
}

void tellOfCrammedParts(AnalysisModel_i& model, const json& input, const std::vector<Row_s>& rows) {
    std::map<int, double> most;  // the code allows no more steel
    for (const json& part : input.value("concrete", json::array()))
        most[part.at("members").at(0)] = 0.04e6 * part.at("height").get<double>() * part.at("width").get<double>();
    std::string crammed;
    for (const Row_s& row : rows)
        if (row.valueType == VALUE_REINFORCEMENT && row.value > most[row.object])
            crammed += ' ' + std::to_string(model.GetMemberPart(row.object));
    if (!crammed.empty()) warn(model, "these concrete parts are too small, for they need more than 4 % reinforcement:" + crammed);
}

}  // namespace

json engineInputOf(AnalysisModel_i& model, const Frame_s& frame, const std::vector<Load_s>& loads) {
    return Input_c(model, frame, loads).input;
}

bool AnalysisModel_i::TracksStatus() { return !programOf(GetEngine()).path.empty(); }
std::string AnalysisModel_i::GetRunProblem() { return data->problem; }

namespace {
Ids_t loadGroupsOf(AnalysisModel_i& model) {
    Ids_t groups;
    model.BeginLoadGroups();
    for (vamLoadGroup_c group; model.NextLoadGroup(group);) groups.push_back(group.id);
    model.EndLoadGroups();
    return groups;
}
}  // namespace

namespace {
std::string digestOfCombinations(AnalysisModel_i& model) {
    json all = json::array();
    model.BeginCombinations();
    for (LoadCombination_c c; model.NextCombination(c);) all.push_back({c.id, c.name, c.kind, c.Products()});
    model.EndCombinations();
    return digestOf(all.dump());
}

// The greatest forces at the ends of parts, by the names of the attributes that dialogs and rules of connections read
using EndForces_t = std::map<std::string, double>;
std::map<int, EndForces_t> endForcesOf(const Frame_s& frame, const ResultStore_c& results, const std::vector<int>& cases,
                                       const std::set<int>& wanted) {
    struct Part_s {
        int first = 0, last = 0;  // members
        double most[2][VALUE_BENDING_Z + 1] = {};
    };
    std::map<int, Part_s> parts;
    std::map<int, Part_s*> byMember;
    std::map<int, int> twins;  // they have the forces of the part that stands for both
    for (const Bar_s& bar : frame.bars) {
        if (bar.members.empty() || !(wanted.contains(bar.part) || wanted.contains(bar.twin))) continue;
        if (bar.twin) twins[bar.twin] = bar.part;
        Part_s& part = parts[bar.part];
        const auto idOf = [&](int member) { return frame.members[static_cast<size_t>(member)].id; };
        if (!part.first) byMember[part.first = idOf(bar.members.front())] = &part;
        byMember[part.last = idOf(bar.members.back())] = &part;
    }
    const std::set<int> counting(cases.begin(), cases.end());
    results.ForEach([&](const Row_s& row) {
        if (row.valueType < VALUE_AXIAL || row.valueType > VALUE_BENDING_Z || (row.position != 0 && row.position != 1)) return;
        const auto found = counting.contains(row.loadCase) ? byMember.find(row.object) : byMember.end();
        if (found == byMember.end() || row.object != (row.position == 0 ? found->second->first : found->second->last)) return;
        double& most = found->second->most[row.position == 1][row.valueType];
        if (std::abs(row.value) > std::abs(most)) most = row.value;
    });
    std::map<int, EndForces_t> forces;
    for (const int id : wanted) {
        const auto twin = twins.find(id);
        const auto found = parts.find(twin == twins.end() ? id : twin->second);
        if (found == parts.end()) continue;
        for (const bool atEnd : {false, true}) {
            const auto& most = found->second.most[atEnd];
            const std::string end = atEnd ? "AD_end_" : "AD_start_";
            forces[id][end + "axial"] = most[VALUE_AXIAL];
            forces[id][end + "shear"] = std::max(std::abs(most[VALUE_SHEAR_Y]), std::abs(most[VALUE_SHEAR_Z]));
            forces[id][end + "moment"] = std::max(std::abs(most[VALUE_BENDING_Y]), std::abs(most[VALUE_BENDING_Z])) / 1000;  // Nm
        }
    }
    return forces;
}

const double* heldBy(int part, const std::string& attribute) {
    const model::store::Object_s* const row = db().Find(part);
    const model::store::Value_t* const value = row ? row->Attribute(attribute) : nullptr;
    return value ? std::get_if<double>(value) : nullptr;
}

// Connections are designed by what the parts were given after an earlier calculation.
void tellOfOldEndForces(AnalysisModel_i& model, const Frame_s& frame, const ResultStore_c& results) {
    std::set<int> holding;
    for (const int part : model.GetParts())
        if (heldBy(part, "AD_start_axial") || heldBy(part, "AD_end_axial")) holding.insert(part);
    if (holding.empty()) return;
    Ids_t old;
    for (const auto& [part, forces] : endForcesOf(frame, results, model.GetCountingCases(), holding))
        if (std::ranges::any_of(forces, [part = part](const auto& force) {
                const double* const held = heldBy(part, force.first);
                return held && std::abs(*held - force.second) > 10 + 0.001 * std::abs(force.second);  // newtons
            }))
            old.push_back(part);
    if (!old.empty())
        warn(model,
             "these parts still have other end forces than this calculation gives. Get the results for them once more:" + listOf(old));
}

Ids_t combinationsThatCount(AnalysisModel_i& model) {  // as load cases; none: each load group does
    Ids_t cases;
    model.BeginCombinations();
    for (LoadCombination_c combination; model.NextCombination(combination);)
        if (combination.kind != COMBINATION_LG) cases.push_back(-combination.id);
    model.EndCombinations();
    return cases;
}
Ids_t combinationsOfService(AnalysisModel_i& model) {
    Ids_t cases = combinationsThatCount(model);
    std::erase_if(cases, [&model](int loadCase) {
        LoadCombination_c combination;
        return !model.GetCombination(-loadCase, combination) || !IsOfServiceability(combination.kind);
    });
    return cases;
}
}  // namespace

bool AnalysisModel_i::Run(int runFlag, bool& success) {
    success = false;
    data->problem.clear();
    data->runWarnings.clear();
    const auto fail = [this](const std::string& problem) {
        data->problem = problem;
        writeLog("ERROR: " + problem);
        return false;
    };
    const std::string program = pathOfProgram(programOf(GetEngine()).path);
    if (program.empty() || os::FindProgram(program).empty())
        return fail("the engine \"" + GetEngine() +
                    "\" has no program that calculates. Write its file by \"Exchange with other programs\", or choose another one in the "
                    "properties of the analysis model");
    if (const std::string what = beyond(*this); !what.empty()) return fail("the engine \"" + GetEngine() + "\" can do no " + what);
    const auto isCancelled = [] { return state().callbacks.engineMessage && state().callbacks.engineMessage(CANCELLED, 0, "") == 0; };
    const auto stop = [] {
        writeLog("cancelled");
        return true;
    };
    if (GetMembers().empty())
        return fail("the analysis model \"" + GetName() + "\" has no members" +
                    (GetAreas().empty() ? "" : ". Slabs and walls aren't calculated"));
    if (isCancelled()) return stop();
    data->Loads();
    if (isCancelled()) return stop();
    Input_c input(*this, data->Frame(), data->Loads());
    if (!input.problem.empty()) return fail(input.problem);
    if (isCancelled()) return stop();
    if (data->isTrial) input.input["onlyUtilities"] = combinationsThatCount(*this);
    if (data->isTrial && data->isOfFirstOrder) input.input.erase("secondOrder");
    if (data->isTrial) {  // what such a frame buckles for may be what was tried
        json& members = input.input["tried"] = json::array();
        for (const int part : tried)
            for (const int member : GetPartMembers(part)) members.push_back(member);
    }
    if (data->isTrial && data->isOfService) {
        input.input["ofService"] = combinationsOfService(*this);
        input.input["spans"] = spansOf(data->Frame());
    }
    if (runFlag != whileOptimising) {
        const geometry::SystemScope global{geoTransformation_t()};
        for (const std::string& warning : data->Frame().warnings) writeLog("WARNING: " + warning);
        tellOfLoads(*this, data->WeightGroup());
        tellOfOverhangs(*this, data->Frame(), data->Loads());
        tellOfBareEdges(*this, data->Frame(), data->Loads());
        tellOfPartsWithoutLoad(*this, data->Frame(), data->Loads());
        tellOfFarLoads(*this, data->Loads());
        tellOfPassedBeams(*this, data->Loads());
        tellOfPartsBelowSlabs(*this, data->Loads());
        tellOfWalls(*this, data->Loads());
        tellOfHeatedFloors(*this, data->Frame(), data->Loads());
        tellOfNewParts(*this);
    }
    if (isCancelled()) return stop();

    const fs::path folder = fs::path(GetFolder()) / "run";
    const bool isEmpty = tool_rmdir(folder.string(), true) && tool_mkdir(folder.string());
    json& file = input.input;
    file["stays"] = input.Stays();  // it follows from the rest, which tells whether results are up to date
    if (!isEmpty || !tools::SaveFile((folder / "input.json").string(), file.dump())) return fail(folder.string() + " cannot be written");
    file.erase("stays");
    std::vector<std::string> arguments = programOf(GetEngine()).arguments;
    arguments.push_back(folder.string());
    const std::string output = (folder / "messages.txt").string();
    auto process = os::Start(program, arguments, {.folder = folder.string(), .output = output});
    if (!process) return fail(program + " cannot be started");

    size_t told = 0;
    const auto listen = [&] {
        if (const std::string problem = tellMessages(output, told, *this, data->Frame()); !problem.empty()) data->problem = problem;
    };
    std::optional<int> code;
    for (int waited = 0; !(code = process->Wait(100)); waited += 100) {
        listen();
        const bool tooLong = waited > 3600 * 1000;
        if (tooLong || isCancelled()) {
            process->Stop();
            if (tooLong) fail("the engine did not end");
            return stop();
        }
    }
    listen();
    if (*code != 0) {
        if (data->problem.empty()) fail("the engine ended without results");
        return true;
    }
    std::vector<Row_s> rows;
    std::vector<Sum_s> sums;
    std::string problem;
    const std::string answer = (folder / "results.json").string();
    const bool isRead = read(answer, data->Frame(), rows, sums, problem);
    std::error_code error;
    if (isRead) fs::remove(answer, error);  // it is longer than all that is kept of it
    if (data->isTrial) {
        data->trialUtilities.clear();
        data->caseOfTrialFall.clear();
        for (const Row_s& row : rows)
            if (row.valueType == VALUE_UTILITY) {
                double& most = data->trialUtilities[GetMemberPart(row.object)];
                most = std::max(most, row.value);
            } else if (row.valueType == VALUE_FALL) {
                data->caseOfTrialFall = withLoads("LOAD$" + std::to_string(row.loadCase), *this);
            }
        success = isRead;
        if (!isRead) fail(problem);
        if (runFlag != whileOptimising) tellOfDesign(*this, input.notes);
        return true;
    }
    if (isRead && !data->Results().Replace(rows, sums, stateOf(*this, input.input))) problem = "the results cannot be stored";
    data->ForgetResults();
    if (!problem.empty()) {
        fail(problem);
        return true;
    }
    tellOfDesign(*this, input.notes);
    tellOfFarNodes(*this, data->Frame(), data->Results());
    tellOfRelievedParts(*this, data->Frame(), data->Results(), data->Loads());
    tellOfCrammedParts(*this, input.input, rows);
    tellOfOldEndForces(*this, data->Frame(), data->Results());
    data->problem.clear();
    success = true;
    Commit();  // settings that count in them
    rememberCalculated(GetFolder(), data->Read(), data->Frame(), loadGroupsOf(*this), digestOfCombinations(*this));
    call(state().callbacks.modelChanged, GetId());
    return true;
}

// Status
// ------------------------------------------------------------------------------------------------------------------------------------------------------

std::vector<LostLoad_s> AnalysisModel_i::GetLostLoads() {
    const std::map<int, Carried_s> carried = carriedOf(data->Frame(), data->Loads());
    std::vector<LostLoad_s> lost;
    for (const int load : GetLoads()) {
        const Vector_c whole = resultantOf(load);
        const double size = geometry::Length(whole);
        const auto found = carried.find(load);
        if (found == carried.end())
            lost.push_back({load, 0, size});
        else if (const double sum = geometry::Length(found->second.force);
                 sum > 0 && size > 0 && geometry::Distance(whole, found->second.force) > 0.01 * size)
            lost.push_back({load, sum, size});
    }
    for (const int load : data->LaterLoads()) lost.push_back({load, 0, geometry::Length(resultantOf(load)), true});
    return lost;
}

bool AnalysisModel_i::LacksLoads() {
    return !GetUncombinedGroups().empty() || !GetIncompleteCombinations().empty() || !GetLostLoads().empty();
}

// What a user draws once the parts were chosen, as braces, doesn't come into the model by itself.
Ids_t AnalysisModel_i::GetLaterParts() {
    constexpr int ofAll = 1;
    const std::vector<Bar_s>& bars = data->Frame().bars;
    Ids_t& later = data->laterParts;
    if (data->laterPartsRevision == data->frameRevision) return later;
    data->laterPartsRevision = data->frameRevision;
    later.clear();
    if (GetCreationMethod() == ofAll) return later;
    const geometry::SystemScope global{geoTransformation_t()};
    const geoBoxIndex_c boxes = boxesOf(bars);
    for (const int id : db().Ids(DB_PART)) {
        const model::store::Object_s* const row = data->IsLater(id) ? db().Find(id) : nullptr;
        geometry::Extrema_c box;
        if (row && !row->father && !HasPart(id) && !state().model->IsPlate(id) && state().model->GetExtrema(id, 0, box) &&
            !boxes.Find(box).empty())
            later.push_back(id);
    }
    return later;
}

bool AnalysisModel_i::HasResults() { return !data->ResultsBelongTo().empty(); }

// Frozen ones may be older than the model, too.
bool AnalysisModel_i::AreResultsUpToDate() {
    const std::string of = data->ResultsBelongTo();
    const bool isAsWanted = HoldsWhatIsWanted() && beyond(*this).empty();
    if (of.empty() || !isAsWanted) return false;
    const json input = Input_c(*this, data->Frame(), data->Loads()).input;
    return of == stateOf(*this, input) || of == stateOf(input);  // models of before remember less
}

bool AnalysisModel_i::CheckStatus(int& code) { return GetCalculationStatus(code); }
void AnalysisModel_i::RecheckStatus() { data->frameRevision = data->loadsRevision = ~uint64_t(0); }
bool AnalysisModel_i::UpdateStatus(int, int& code) { return GetCalculationStatus(code); }

bool AnalysisModel_i::GetCalculationStatus(int& code) {
    code = GetParts().empty() ? EMPTY : !HasResults() ? NOT_CALCULATED : AreResultsUpToDate() ? CALCULATED : OUT_OF_DATE;
    return true;
}

bool AnalysisModel_i::GetCombinationStatus(int& code) {
    const bool isChanged = HasResults() && areCombinationsChanged(GetFolder(), digestOfCombinations(*this));
    code = !GetCombinationCount() ? NOT_DEFINED : !GetOutdatedCombinationKinds().empty() ? OUT_OF_DATE : isChanged ? MODIFIED : DEFINED;
    return true;
}
bool AnalysisModel_i::GetAttributeStatus(int& code) {
    code = GetParts().empty() ? EMPTY : HasResults() && areSettingsChanged(GetFolder(), data->Read()) ? MODIFIED : UP_TO_DATE;
    return true;
}

namespace {
int worstOf(const std::vector<StatusEntry_s>& changed, bool isAny) { return !changed.empty() ? OUT_OF_DATE : isAny ? UP_TO_DATE : EMPTY; }
int worstOrNotIncluded(const std::vector<StatusEntry_s>& entries, bool isAny) {
    const bool isAnyChanged = std::ranges::any_of(entries, [](const StatusEntry_s& entry) { return entry.status != NOT_INCLUDED; });
    return !entries.empty() && !isAnyChanged ? NOT_INCLUDED : worstOf(entries, isAny);
}
}  // namespace

bool AnalysisModel_i::GetPartsStatus(int& code) {
    const std::vector<StatusEntry_s> entries = PartsStatus();
    const bool isOnlyLeftOut = !entries.empty() && entries.size() == GetLaterParts().size();
    code = isOnlyLeftOut ? NOT_INCLUDED : worstOf(entries, !GetParts().empty());
    return true;
}

bool AnalysisModel_i::GetLoadsStatus(int& code) {
    code = worstOrNotIncluded(LoadsStatus(), !GetLoads().empty());
    return true;
}

bool AnalysisModel_i::GetLoadGroupsStatus(int& code) {
    code = worstOrNotIncluded(LoadGroupsStatus(), !loadGroupsOf(*this).empty());
    return true;
}

std::vector<StatusEntry_s> AnalysisModel_i::PartsStatus() {
    if (!HasResults()) return {};
    std::vector<StatusEntry_s> all = changedParts(GetFolder(), data->Read(), data->Frame());
    for (const int part : GetLaterParts()) all.push_back({part, NOT_INCLUDED, 0});
    return all;
}

std::vector<StatusEntry_s> AnalysisModel_i::LoadsStatus() {
    if (!HasResults()) return {};
    std::vector<StatusEntry_s> all = changedLoads(GetFolder(), data->Read());
    for (const LostLoad_s& load : GetLostLoads())
        if (!std::ranges::count(all, load.id, &StatusEntry_s::id)) all.push_back({load.id, NOT_INCLUDED, 0});
    return all;
}

std::vector<StatusEntry_s> AnalysisModel_i::LoadGroupsStatus() {
    if (!HasResults()) return {};
    std::vector<StatusEntry_s> all = changedLoadGroups(GetFolder(), loadGroupsOf(*this));
    for (const vamLoadGroup_c& group : GetUncombinedGroups())
        if (!std::ranges::count(all, group.id, &StatusEntry_s::id)) all.push_back({group.id, NOT_INCLUDED, 0});
    return all;
}

// Results
// -----------------------------------------------------------------------------------------------------------------------------------------------------

bool AnalysisModel_i::GetResultValue(int kind, int part, double& value) {
    if ((kind != VALUE_UTILITY && kind != VALUE_REINFORCEMENT) || !HasResults()) return false;
    const Frame_s& frame = data->Frame();
    if (data->partValuesRevision != data->frameRevision) {  // reports and colours ask for each part
        data->partValues.clear();
        const std::vector<int> cases = GetCountingCases();
        const std::set<int> counting(cases.begin(), cases.end());
        data->Results().ForEach([&](const Row_s& row) {
            const bool isOfParts =
                (row.valueType == VALUE_UTILITY && counting.contains(row.loadCase)) || row.valueType == VALUE_REINFORCEMENT;
            const int member = isOfParts ? frame.Member(row.object) : -1;
            if (member < 0) return;
            const Bar_s& bar = frame.bars[static_cast<size_t>(frame.members[static_cast<size_t>(member)].bar)];
            for (const int owner : {bar.part, bar.twin}) {
                if (!owner) continue;
                double& most = data->partValues.try_emplace({row.valueType, owner}, row.value).first->second;
                most = std::max(most, row.value);
            }
        });
        data->partValuesRevision = data->frameRevision;
    }
    const auto found = data->partValues.find({kind, part});
    if (found == data->partValues.end()) return false;
    value = found->second;
    return true;
}

bool Analysis_i::GetResultValue(int kind, int part, double& value) {
    AnalysisModel_i* model = GetModelSet() ? GetModelSet()->Get(GetActiveModel()) : nullptr;
    return model && model->GetResultValue(kind, part, value);
}

// The greatest forces at each end over all cases that count
bool AnalysisModel_i::FetchResults(const Ids_t& ids, bool selectedOnly, int& count) {
    count = 0;
    if (!HasResults()) return false;
    const Ids_t all = selectedOnly || !ids.empty() ? ids : GetParts();
    for (const auto& [part, forces] : endForcesOf(data->Frame(), data->Results(), GetCountingCases(), {all.begin(), all.end()})) {
        for (const auto& [attribute, force] : forces) db().SetAttribute(part, attribute, force);
        ++count;
    }
    return true;
}

std::vector<int> AnalysisModel_i::GetResultCases() { return HasResults() ? data->Results().LoadCases() : std::vector<int>(); }

std::vector<LoadCombination_c> AnalysisModel_i::GetCombinationsWithoutResults() {
    std::vector<LoadCombination_c> missing;
    const std::vector<int> cases = GetResultCases();
    const bool isAnyCalculated = std::ranges::any_of(cases, [](int loadCase) { return loadCase < 0; });
    BeginCombinations();
    for (LoadCombination_c combination; NextCombination(combination);)
        if (isAnyCalculated && !std::ranges::count(cases, -combination.id)) missing.push_back(combination);
    EndCombinations();
    return missing;
}

std::string AnalysisModel_i::GetCaseOfFall() {
    const std::vector<Row_s> falls = HasResults() ? data->Results().Read(0, 0, VALUE_FALL) : std::vector<Row_s>();
    return falls.empty() ? "" : withLoads("LOAD$" + std::to_string(falls.front().loadCase), *this);
}

std::string AnalysisModel_i::GetCaseOfProposedFall() { return data->caseOfTrialFall; }

std::vector<int> AnalysisModel_i::GetCasesOfForces() {
    const std::vector<int> counting = GetCountingCases();
    std::vector<int> ofForces;
    std::ranges::copy_if(counting, std::back_inserter(ofForces), [this](int loadCase) {
        LoadCombination_c combination;
        return loadCase > 0 || !GetCombination(-loadCase, combination) || !IsOfServiceability(combination.kind);
    });
    return ofForces.empty() ? counting : ofForces;
}

std::vector<int> AnalysisModel_i::GetCountingCases() {
    std::vector<int> cases = GetResultCases(), counting;
    std::ranges::copy_if(cases, std::back_inserter(counting), [this](int loadCase) {
        LoadCombination_c combination;
        return loadCase < 0 && GetCombination(-loadCase, combination) && combination.kind != COMBINATION_LG;
    });
    return counting.empty() ? cases : counting;
}

namespace {

struct OfCase_s {
    std::vector<NodeResult_s> nodes;
    std::vector<MemberResult_s> members;

    void Add(const Frame_s& frame, const Row_s& row) {  // of an object one after the other
        if (row.valueType == VALUE_REINFORCEMENT) return;
        if (const int place = frame.Node(row.object); place >= 0) {
            const Node_s& node = frame.nodes[static_cast<size_t>(place)];
            if (node.bars.empty() && !node.record) return;  // a corner of a plate, which moves with nothing
            NodeResult_s& result = resultOf(row.object, nodes);
            result.number = node.number;
            result.at = node.at;
            if (row.valueType >= VALUE_REACTION_X && row.valueType < VALUE_REACTION_X + 6) {
                result.reaction[static_cast<size_t>(row.valueType - VALUE_REACTION_X)] = row.value;
                result.supported = true;
            } else if (row.valueType >= VALUE_MOVED_X && row.valueType < VALUE_MOVED_X + 6) {
                result.moved[static_cast<size_t>(row.valueType - VALUE_MOVED_X)] = row.value;
            }
        } else if (const int at = frame.Member(row.object); at >= 0) {
            const Member_s& member = frame.members[static_cast<size_t>(at)];
            MemberResult_s& result = resultOf(row.object, members);
            const Bar_s& bar = frame.bars[static_cast<size_t>(member.bar)];
            result.number = member.number;
            result.part = bar.part;
            if (row.valueType == VALUE_UTILITY) result.utility = row.value;
            if (row.valueType >= VALUE_BY_STRESS && row.valueType <= VALUE_BY_BUCKLING_Z) {
                result.cause = static_cast<MemberResult_s::Cause_e>(MemberResult_s::STRESS + row.valueType - VALUE_BY_STRESS);
                result.bucklingLength = row.value;
            }
            if (row.valueType >= VALUE_MOVED_X && row.valueType < VALUE_MOVED_X + 3)
                result.moved[static_cast<size_t>(row.valueType - VALUE_MOVED_X)] = row.value;
            if (row.valueType < VALUE_AXIAL || row.valueType > VALUE_BENDING_Z) return;
            const size_t i = static_cast<size_t>(row.valueType - VALUE_AXIAL);
            result.least[i] = std::min(result.least[i], row.value);
            result.most[i] = std::max(result.most[i], row.value);
        }
    }
    void Sort() {
        std::ranges::sort(nodes, {}, &NodeResult_s::number);
        std::ranges::sort(members, {}, &MemberResult_s::number);
    }

private:
    template <class Result>
    static Result& resultOf(int id, std::vector<Result>& list) {
        return list.empty() || list.back().id != id ? list.emplace_back(id) : list.back();
    }
};

}  // namespace

bool AnalysisModel_i::GetResults(int loadCase, std::vector<NodeResult_s>& nodes, std::vector<MemberResult_s>& members) {
    nodes.clear();
    members.clear();
    if (!HasResults()) return false;
    const Frame_s& frame = data->Frame();
    OfCase_s results;
    data->Results().ForEachByCase(loadCase, [&](const Row_s& row) {
        results.Add(frame, row);
        return true;
    });
    results.Sort();
    nodes = std::move(results.nodes);
    members = std::move(results.members);
    return true;
}

bool AnalysisModel_i::ForEachResultCase(const OfCase_t& function) {
    if (!HasResults()) return false;
    const Frame_s frame = data->Frame();  // the function may ask for what computes it anew
    std::optional<int> loadCase;
    OfCase_s results;
    const auto tell = [&] {
        if (!loadCase) return true;
        results.Sort();
        const bool goesOn = function(*loadCase, results.nodes, results.members);
        results = {};
        return goesOn;
    };
    bool goesOn = true;
    data->Results().ForEachByCase(std::nullopt, [&](const Row_s& row) {
        if (loadCase != row.loadCase) goesOn = tell();
        loadCase = row.loadCase;
        if (goesOn) results.Add(frame, row);
        return goesOn;
    });
    return goesOn && tell();
}

namespace {

using Curve_t = std::map<double, double>;  // by the place on a member

double valueAt(const Curve_t& curve, double place) {
    const auto next = curve.lower_bound(place);
    if (next == curve.end()) return curve.rbegin()->second;
    if (next == curve.begin() || next->first == place) return next->second;
    const auto& [before, value] = *std::prev(next);
    return std::lerp(value, next->second, (place - before) / (next->first - before));
}

// Axial forces become stresses in the fibre that has most.
bool becomeStresses(Curve_t& curve, Curve_t aboutY, Curve_t aboutZ, const Frame_s& frame, const Member_s& member,
                    const std::string& section) {
    const Bar_s& bar = frame.bars[static_cast<size_t>(member.bar)];
    CrossSection_s s;
    if (!sectionAt(section, sectionPlaceOf(bar, member), s)) return false;
    const SkewSection_s skew = skewSectionAt(section, sectionPlaceOf(bar, member));
    const bool isTapered = changesAlong(section);
    for (auto& [place, value] : curve) {
        if (isTapered) sectionAt(section, placeOnPart(bar, std::lerp(member.from, member.to, place)), s);
        if (!(std::min({s.area, s.Wy, s.Wz}) > 0)) return false;
        const double bending = bendingStress(s, skew, aboutY[place], aboutZ[place]);
        value = value / s.area + (value < 0 ? -bending : bending);
    }
    return true;
}

}  // namespace

bool AnalysisModel_i::ShowMemberGraph(int loadCase, int part, int kind, int& points) {
    constexpr int stress = 4;
    constexpr int types[] = {0, VALUE_BENDING_Y, VALUE_BENDING_Z, VALUE_TORSION, VALUE_AXIAL, VALUE_SHEAR_Z, VALUE_SHEAR_Y, VALUE_AXIAL};
    points = 0;
    data->graph = {};
    if (kind < 1 || kind > 7 || !HasResults()) return false;
    const ResultStore_c store = data->Results();
    const int current = GetCurrentCombination();
    const bool isOfAll = !loadCase && current == allCombinations;
    const std::vector<int> cases = isOfAll ? GetCasesOfForces()
                                           : std::vector{loadCase  ? loadCase
                                                         : current ? -current
                                                                   : GetCurrentLoadGroup()};
    if (cases.empty()) return false;
    int extremeCase = cases.front();
    double extreme = 0, before = 0;
    for (const int member : GetPartMembers(part)) {
        const std::vector<Vector_c> ends = GetMemberPoints(member);
        const double length = geometry::Distance(ends[0], ends[1]);
        const auto curveOf = [&](int wanted, int type) {
            Curve_t curve;
            int shown = wanted;
            for (const Row_s& row : store.Read(member, wanted, type)) {
                if (!shown) shown = row.loadCase;
                if (row.loadCase == shown) curve[row.position] = row.value;
            }
            return curve;
        };
        std::vector<Curve_t> curves;
        std::set<double> places;
        for (const int wanted : cases) {
            Curve_t& curve = curves.emplace_back(curveOf(wanted, types[kind]));
            if (kind == stress) {
                const Frame_s& frame = data->Frame();
                const Member_s& one = frame.members[static_cast<size_t>(frame.Member(member))];
                AnalysisMember_c its;
                if (!GetMember(member, its) || !becomeStresses(curve, curveOf(wanted, VALUE_BENDING_Y), curveOf(wanted, VALUE_BENDING_Z),
                                                               frame, one, its.start.section))
                    return false;
            }
            for (const auto& [place, value] : curve) {
                places.insert(place);
                if (std::abs(value) <= extreme) continue;
                extreme = std::abs(value);
                extremeCase = wanted;
            }
        }
        std::erase_if(curves, &Curve_t::empty);
        for (const double place : places) {
            const auto [least, most] =
                std::ranges::minmax(curves | std::views::transform([place](const Curve_t& curve) { return valueAt(curve, place); }));
            data->graph.positions.push_back(before + place * length);
            data->graph.values.push_back(most);
            if (isOfAll) data->graph.least.push_back(least);
        }
        before += length;
    }
    LoadCombination_c combination;
    LoadGroup_s group;
    if (extremeCase < 0 && GetCombination(-extremeCase, combination)) data->graph.text = combination.name;
    if (extremeCase > 0 && GetLoadGroup(extremeCase, group)) data->graph.text = group.name;
    points = static_cast<int>(data->graph.values.size());
    return points;
}

MemberGraph_s AnalysisModel_i::GetLastGraph() { return data->graph; }

bool AnalysisModel_i::ViewResults(int& shown) {
    shown = HasResults() && call(state().callbacks.resultView, this, false);
    return shown;
}

bool AnalysisModel_i::ViewResultsForSelected() { return HasResults() && call(state().callbacks.resultView, this, true); }
void AnalysisModel_i::ShowResults(bool) {}  // what views ask for is read from the file each time
bool AnalysisModel_i::HideResults(int& hidden) {
    call(state().callbacks.closeResultView);
    hidden = 1;
    return true;
}

namespace {

// The profiles of a series by their weight. The catalog is long, and stays as it is.
class Series_c {
public:
    static constexpr int mostFailures = 2;

    const std::string& Next(const std::string& profile, bool isLighter) {
        const auto [known, isNew] = next.try_emplace({profile, isLighter});
        if (isNew) known->second = Analysis_i::Get()->GetNextSection(profile, isLighter);
        return known->second;
    }

    // Which one to try next in place of one with this utilisation: of those that surely carry the lightest, else the first that may. One
    // that has failed may do it once the parts around it have changed, but not again and again.
    std::string Better(const std::string& profile, double utility, const std::map<std::string, int>& failures) {
        std::string better;
        const bool isLighter = utility <= 1;
        for (std::string one = Next(profile, isLighter); !one.empty(); one = Next(one, isLighter)) {
            if (const auto failed = failures.find(one); isLighter && failed != failures.end() && failed->second >= mostFailures) break;
            const auto [atLeast, atMost] = Compare(profile, one);
            const bool isSure = utility * atMost <= 1, isPossible = utility * atLeast <= 1;
            if (!isLighter || isSure || (isPossible && better.empty())) better = one;
            if (isLighter ? !isSure : isPossible) break;
        }
        return better;
    }

private:
    // By how much the utilisation grows, whatever it is that fails
    std::pair<double, double> Compare(const std::string& from, const std::string& to) {
        const CrossSection_s &a = Section(from), &b = Section(to);
        double least = 1e300, most = 0;
        for (double CrossSection_s::*value :
             {&CrossSection_s::area, &CrossSection_s::Wy, &CrossSection_s::Wz, &CrossSection_s::Iy, &CrossSection_s::Iz}) {
            const double ratio = a.*value / std::max(b.*value, 1e-9);
            least = std::min(least, ratio);
            most = std::max(most, ratio);
        }
        return {least, most};
    }
    const CrossSection_s& Section(const std::string& profile) {
        const auto [known, isNew] = sections.try_emplace(profile);
        if (isNew) sectionAt(profile, 0, known->second);
        return known->second;
    }
    std::map<std::pair<std::string, bool>, std::string> next;
    std::map<std::string, CrossSection_s> sections;
};

}  // namespace

void AnalysisModel_i::Data_s::WeighTrial() {
    const Frame_s& kept = frame;
    std::erase_if(loads, [](const Load_s& load) { return load.load == 0; });
    std::ranges::move(spreadLoads(kept, {}, WeightGroup()), std::back_inserter(loads));
    frameRevision = loadsRevision = sourcesRevision();
}

// Tries profiles of a series until each part has the lightest one that carries what it has to. Of all parts that have been looked at one is
// proposed, so that a group can take the largest; "FAILED" where the last of the series is too weak. The second order takes many times as
// long: it only confirms what the first one has found, and mends it where need be.
bool AnalysisModel_i::Optimise(const Ids_t& ids, int sls, bool byGroups) {
    std::map<std::string, std::map<std::string, int>> failures;  // how often, by group and profile
    std::map<int, db_analysis_part_s> before;                    // what is found is only proposed
    Series_c series;
    const auto setTrial = [this, sls](bool on) {  // the results of the model stay what they are
        tool_rmdir(GetFolder() + "/trial", true);
        data->isTrial = on;
        data->isOfService = on && sls;
        data->isOfFirstOrder = on && GetAnalysisMethod() == P_DELTA;
        tried.clear();
        data->ForgetResults();
    };
    const auto isOfSeries = [&](int part) {
        const auto* const found = db().Get<db_analysis_part_s>(FindPart(part));
        const std::string profile = found ? profileOf(*found) : "";
        return found && (!series.Next(profile, true).empty() || !series.Next(profile, false).empty());
    };
    const Ids_t wanted = ids.empty() ? GetParts() : ids;
    struct Group_s {  // that gets one profile
        Ids_t parts;
        std::string profile;
        double utility = 0;
    };
    const auto groupsOfLastRun = [&] {
        std::map<std::string, Group_s> groups;
        for (const int part : wanted) {
            const auto* found = db().Get<db_analysis_part_s>(FindPart(part));
            const auto utility = data->trialUtilities.find(part);  // of twins one has it
            if (!found || utility == data->trialUtilities.end()) continue;
            if (!isOfSeries(part)) continue;
            const std::string profile = profileOf(*found);
            const db_analysis_part_s& first = before.try_emplace(part, *found).first->second;
            Group_s& group = groups[byGroups ? Analysis_i::Get()->GetGroupText(part) + '\n' + profileOf(first) : std::to_string(part)];
            group.parts.push_back(part);
            group.profile = profile;
            group.utility = std::max(group.utility, utility->second);
        }
        return groups;
    };
    bool isConfirming = false;
    const auto change = [&](const std::map<std::string, Group_s>& groups) {  // true: others have to be tried
        bool isChanged = false;
        for (const auto& [name, group] : groups) {
            if (group.utility > 1) failures[name][group.profile] += isConfirming ? Series_c::mostFailures : 1;
            const std::string next = series.Better(group.profile, group.utility, failures[name]);
            for (const int part : next.empty() ? Ids_t() : group.parts) {
                db_analysis_part_s better = *db().Get<db_analysis_part_s>(FindPart(part));
                better.profile = next;
                isChanged |= db().Update(better);
            }
        }
        return isChanged;
    };
    setTrial(true);
    std::ranges::copy_if(wanted, std::back_inserter(tried), isOfSeries);
    std::map<int, std::string> settled;  // beside these none has to be changed
    bool success = true, again = true;
    int mostRounds = 40;
    for (int round = 0; again && Run(round ? whileOptimising : 0, success) && success; ++round) {
        const std::map<std::string, Group_s> groups = groupsOfLastRun();
        again = round < mostRounds && change(groups);
        if (!again && (round < mostRounds || settled.empty())) {
            const std::map<int, std::string> last = std::exchange(settled, {});
            for (const auto& [name, group] : groups)
                for (const int part : group.parts) settled[part] = group.utility > 1 ? "FAILED" : group.profile;
            if (settled != last && !isConfirming) {
                failures.clear();  // what failed beside other profiles may do beside these
                again = round < mostRounds && change(groups);
            }
        }
        if (!again && std::exchange(data->isOfFirstOrder, false)) {
            again = isConfirming = true;
            mostRounds += round;
        }
        if (again) data->WeighTrial();
    }
    setTrial(false);
    Ids_t parts;
    std::vector<std::string> groups;
    for (const auto& [part, old] : before) {
        constexpr int proposal = -10001;
        db().Update(old);
        if (!success) continue;
        call(state().callbacks.engineMessage, proposal, part, settled[part].c_str());
        parts.push_back(part);
        groups.push_back(Analysis_i::Get()->GetGroupText(part));
    }
    if (!parts.empty() && callbacks()) callbacks()->ExportAnalysisModelObjects(parts, groups);
    return !parts.empty();
}

int AnalysisModel_i::GetOptimisationStatus(int& status) {  // CALCULATED: there are results to go by
    return status = GetParts().empty() ? EMPTY : HasResults() ? CALCULATED : NOT_CALCULATED;
}

bool AnalysisModel_i::MayOptimiseSLS(int) { return !combinationsOfService(*this).empty(); }

void Analysis_i::FlushResults(bool) { ResultStore_c::Flush(); }

// For programs that bring or take results
// ------------------------------------------------------------------------------------------------------------------------

namespace {

int transferModel = 0;

AnalysisModel_i* modelOf(int id) {
    ModelSet_i* models = Analysis_i::Get()->GetModelSet();
    return models && id ? models->Get(id) : nullptr;
}

}  // namespace

bool Analysis_i::OpenTransfer(const AnalysisModel_i* model, const std::string&, int, PositionCallback_t) {
    if (!model) return false;
    transferModel = const_cast<AnalysisModel_i*>(model)->GetId();
    return true;
}

void Analysis_i::CloseTransfer() { transferModel = 0; }

int Analysis_i::InsertResult(int, int object, const std::string&, int loadCase, double position, double, double, double, int valueType,
                             double value) {
    AnalysisModel_i* model = modelOf(transferModel);
    if (!model || !object || !std::isfinite(position) || !std::isfinite(value)) return 0;
    const bool isFirst = !model->HasResults();
    ResultStore_c results = model->data->Results();
    if (!results.Add({object, loadCase, position, valueType, value})) return 0;
    model->data->partValuesRevision = ~uint64_t(0);
    if (!isFirst) return 1;
    results.SetState(stateOf(*model, Input_c(*model, model->data->Frame(), model->data->Loads()).input));
    model->data->ForgetResults();
    rememberCalculated(model->GetFolder(), model->data->Read(), model->data->Frame(), loadGroupsOf(*model), digestOfCombinations(*model));
    call(state().callbacks.modelChanged, model->GetId());
    return 1;
}

int Analysis_i::DeleteResults(int id, int object) {
    AnalysisModel_i* model = modelOf(id);
    if (!model) return 0;
    const int count = model->data->Results().Delete(object);
    model->data->ForgetResults();
    return count;
}

namespace {

std::string resultFolder() {  // of the transfer, else of the active model
    AnalysisModel_i* model = modelOf(transferModel ? transferModel : Analysis_i::Get()->GetActiveModel());
    return model && model->HasResults() ? model->GetFolder() : std::string();
}

}  // namespace

int Analysis_i::GetResultPositions(Result_s& wanted, std::vector<double>& positions, int count) {
    positions.clear();
    const std::string folder = resultFolder();
    if (folder.empty()) return 0;
    for (const Row_s& row : ResultStore_c(folder).Read(wanted.object, wanted.loadCase, wanted.valueType))
        if (static_cast<int>(positions.size()) < count && !std::ranges::count(positions, row.position)) positions.push_back(row.position);
    std::ranges::sort(positions);
    return static_cast<int>(positions.size());
}

int Analysis_i::QueryResult(Result_s& wanted) {
    const std::string folder = resultFolder();
    if (folder.empty()) return 0;
    const std::vector<Row_s> rows = ResultStore_c(folder).Read(wanted.object, wanted.loadCase, wanted.valueType);
    if (rows.empty()) return 0;
    const Row_s& row = *std::ranges::min_element(rows, {}, [&](const Row_s& r) { return std::abs(r.position - wanted.position); });
    wanted.position = row.position;
    wanted.value = row.value;
    wanted.loadCase = row.loadCase;
    wanted.valueType = row.valueType;
    return 1;
}

// Dumps, to compare
// ------------------------------------------------------------------------------------------------------------------------------------------------

namespace {

std::string geometryText(AnalysisModel_i& model) {
    std::string text;
    char line[200];
    for (const int id : model.GetMembers()) {
        AnalysisMember_c member;
        model.GetMember(id, member);
        std::snprintf(line, sizeof line, "member %d %.1f %.1f %.1f  %.1f %.1f %.1f  ", member.label.number, member.start.point.x,
                      member.start.point.y, member.start.point.z, member.end.point.x, member.end.point.y, member.end.point.z);
        text += line + member.start.section + '\n';
    }
    return text;
}

}  // namespace

bool Analysis_i::WriteGeometryDump(int id) {
    AnalysisModel_i* model = GetModelSet() ? GetModelSet()->Get(id) : nullptr;
    if (!model) return false;
    tool_mkdir(model->GetFolder());
    return tools::SaveFile(model->GetFolder() + "/geometry.txt", geometryText(*model));
}

bool Analysis_i::CompareGeometryDump(int id, const std::string& reference) {
    AnalysisModel_i* model = GetModelSet() ? GetModelSet()->Get(id) : nullptr;
    std::string text;
    for (const std::string& line : tool_read_lines(reference)) text += line + '\n';
    return model && text == geometryText(*model);
}

bool Analysis_i::WriteDatabaseDump(int id) {
    AnalysisModel_i* model = GetModelSet() ? GetModelSet()->Get(id) : nullptr;
    if (!model) return false;
    tool_mkdir(model->GetFolder());
    std::ostringstream file;
    file << "model " << model->GetName() << "\nparts " << model->GetParts().size() << "\nloads " << model->GetLoads().size() << "\nbars "
         << model->GetBars().size() << "\nmembers " << model->GetMembers().size() << "\nnodes " << model->GetNodes().size()
         << "\ncombinations " << model->GetCombinationCount() << '\n';
    return tools::SaveFile(model->GetFolder() + "/database.txt", file.str());
}

}  // namespace analysis

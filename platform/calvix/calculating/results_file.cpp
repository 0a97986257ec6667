// What the program that calculates has to say: its results, and messages while it runs.

#include "calvix/calculating/warnings.h"

#include <algorithm>
#include <cstdlib>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

#include "calvix/result_store.h"
#include "calvix/state.h"
#include "fundora/file.h"
#include "fundora/json.h"

using nlohmann::json;

namespace analysis {

namespace {}  // namespace

// Numbers of the engine must be numbers, of objects that are known.
bool readResults(const std::string& path, const Frame_s& frame, std::vector<Row_s>& rows, std::vector<Sum_s>& sums, std::string& problem) {
    // Missing keys and wrong types make the JSON library throw, as do the checks below, so each
    // failure ends in the handler at the bottom. Rows and sums grow while the file is read: after
    // false they may hold a part of it.
    try {
        const json file = tools::ReadJson(path);
        for (const json& member : file.value("utilities", json::array())) {  // all that a trial wants
            const int id = member.at(0);
            const double utility = member.at(1);
            if (frame.Member(id) < 0 || !std::isfinite(utility)) throw std::runtime_error("unknown member " + std::to_string(id));
            rows.push_back({id, 0, 0, VALUE_UTILITY, utility});
        }
        // Even an empty list of utilities marks the short form. Cases and reinforcement are then
        // not read, and a fall keeps its case but no node.
        if (file.contains("utilities")) {
            if (file.contains("fall")) rows.push_back({0, file["fall"].at("case"), 0, VALUE_FALL, 0});
            return true;
        }
        for (const json& c : file.at("cases")) {
            const int id = c.at("id");
            // Values of a case reach the rows through here, so a single infinite or undefined one
            // rejects the whole file.
            const auto add = [&](int object, double position, int type, double value) {
                if (!std::isfinite(value) || !std::isfinite(position)) throw std::runtime_error("a result is no number");
                rows.push_back({object, id, position, type, value});
            };
            const bool isSum = c.contains("sumOf");  // of load groups: then it tells only what can't be summed up
            for (const json& part : isSum ? c["sumOf"] : json::array()) {
                // Sums need a negative id. Case -2 with sumOf [[4, 1.35], [5, 1.5]] leaves the
                // entries {-2, 4, 1.35} and {-2, 5, 1.5}; nothing is added up here.
                if (id >= 0 || !std::isfinite(part.at(1).get<double>())) throw std::runtime_error("a sum of nothing");
                sums.push_back({id, part.at(0), part.at(1)});
            }
            for (const json& n : isSum ? json::array() : c.at("nodes")) {
                const int node = n.at("id");
                if (frame.Node(node) < 0) throw std::runtime_error("unknown node " + std::to_string(node));
                // The six kinds of value must follow each other in their enum, since i is added to
                // the first. Shifts grow by 1000, so 0.002 is kept as 2; the last three stay as
                // they come.
                for (int i = 0; i < 6; ++i)
                    add(node, 0, VALUE_MOVED_X + i, n.at("moved").at(static_cast<size_t>(i)).get<double>() * (i < 3 ? 1000 : 1));
                if (!frame.nodes[static_cast<size_t>(frame.Node(node))].supported || !n.contains("reaction")) continue;
                // Scaled the other way round than movements: forces stay, moments grow by 1000, so
                // 12 becomes 12000.
                for (int i = 0; i < 6; ++i)
                    add(node, 0, VALUE_REACTION_X + i, n.at("reaction").at(static_cast<size_t>(i)).get<double>() * (i < 3 ? 1 : 1000));
            }
            // A sum passes through here too. It skips the evenly spaced forces but still needs a
            // utility for each member it lists.
            for (const json& m : c.at("members")) {
                const int member = m.at("id");
                if (frame.Member(member) < 0) throw std::runtime_error("unknown member " + std::to_string(member));
                const auto addForces = [&](double place, const json& all) {  // newtons, Nmm
                    for (int i = 0; i < 6; ++i)
                        add(member, place, VALUE_AXIAL + i, all.at(static_cast<size_t>(i)).get<double>() * (i < 3 ? 1 : 1000));
                };
                const json forces = isSum ? json::array() : m.at("forces");
                // The list is spread evenly from 0 to 1: five entries stand at 0, 0.25, 0.5, 0.75
                // and 1. A single one stands at 0, as the divisor is at least 1; 0/0 would be
                // refused by add.
                for (size_t p = 0; p < forces.size(); ++p)
                    addForces(static_cast<double>(p) / static_cast<double>(std::max<size_t>(forces.size() - 1, 1)), forces[p]);
                for (const json& peak : m.value("peaks", json::array())) addForces(peak.at("at"), peak.at("forces"));
                if (m.contains("moved")) {  // engines of others may not tell, or name one place for all axes
                    const json &at = m["moved"].at("at"), &by = m["moved"].at("by");
                    for (size_t i = 0; i < 3; ++i)
                        add(member, at.is_array() ? at.at(i) : at, VALUE_MOVED_X + static_cast<int>(i), by.at(i).get<double>() * 1000);
                }
                add(member, 0, VALUE_UTILITY, m.at("utility"));
                // The clamp keeps the kind within three neighbouring values of the enum: a 5
                // counts as 2 and can't turn into an unrelated type of result.
                if (m.contains("governs"))
                    add(member, 0, VALUE_BY_STRESS + std::clamp(m["governs"].at(0).get<int>(), 0, 2),
                        m["governs"].at(1).get<double>() * 1000);
            }
        }
        // Must come after the cases, because a fall counts only for a case that already has rows.
        // The node travels as the value, while the object stays 0.
        if (file.contains("fall")) {
            const int loadCase = file["fall"].at("case"), node = file["fall"].at("node");
            if (frame.Node(node) < 0 || !std::ranges::count(rows, loadCase, &Row_s::loadCase)) throw std::runtime_error("nothing falls");
            rows.push_back({0, loadCase, 0, VALUE_FALL, static_cast<double>(node)});
        }
        for (const json& part : file.value("reinforcement", json::array())) {  // for all cases: kept with the first of them
            const int member = part.at("member");
            // An area of 0.0005 is kept as 500. Without any row there would be no first case to
            // attach it to, so that is an error.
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

// What the engine has written since the last look: "102 40 Solving". Answers the last error, if there is one.
std::string tellMessages(const std::string& file, size_t& told, AnalysisModel_i& model, const Frame_s& frame) {
    std::string problem;
    // The whole file is read at each look. The caller's counter says how many lines are done, so
    // it has to be kept between looks.
    const std::vector<std::string> lines = tool_read_lines(file);
    for (; told < lines.size(); ++told) {
        char* rest = nullptr;
        // "102 40 Solving" gives code 102, then value 40, and the text after one blank. Where no
        // number stands, strtol answers 0 and stays in place, so a plain line keeps its full text
        // with code 0 and value 0.
        const int code = static_cast<int>(std::strtol(lines[told].c_str(), &rest, 10));
        const int value = static_cast<int>(std::strtol(rest, &rest, 10));
        const std::string text = withLoads(*rest == ' ' ? rest + 1 : rest, model);
        // A later error replaces an earlier one, and only lines new in this look count: the answer
        // is empty if none of them is an error.
        if (text.starts_with("ERROR: ")) problem = withNodes(text.substr(7), frame);
        // A listener gets progress too, and its answer is not used here. Without one the texts go
        // to the log, except progress.
        if (state().callbacks.engineMessage)
            state().callbacks.engineMessage(code, value, withNodes(text, frame, true).c_str());
        else if (code != PROGRESS)
            writeLog(text);
    }
    return problem;
}

}  // namespace analysis

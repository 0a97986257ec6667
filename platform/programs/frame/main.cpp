// girdex-frame FOLDER: reads input.json, calculates, writes results.json. Tells on its standard output "<code> <value> <text>": 102
// progress in percent, others a line for the log. Ends with 0 when there are results.

#include <sys/prctl.h>

#include <algorithm>
#include <cmath>
#include <csignal>
#include <cstdio>
#include <fstream>
#include <map>
#include <nlohmann/json.hpp>
#include <set>
#include <span>

#include "fall.h"
#include "stays.h"
#include "twist.h"

using nlohmann::json;

namespace {

// Turns the description of a framed structure into a model with loads, solves it, and rates its
// members by stress, buckling, deflection and sway. A linear frame is solved per load case and its
// combinations are summed up from those results; with second order, or members that carry one way,
// the combinations are solved one by one. Members, nodes and cases have ids in the JSON but are
// indexes in the code, so the reading order matters. A trial ends early with one utility per
// member, while a full run writes forces, movements and reinforcement. Failures travel as
// exceptions up to main.
void tell(int code, int value, const std::string& text) {
    std::printf("%d %d %s\n", code, value, text.c_str());
    std::fflush(stdout);
}

// Maps `done` from 0 to 1 onto 20 to 70 percent, so 0.5 tells 45. `last` lives on between calls
// and only grows, so a solver that starts again from 0 doesn't make the progress jump back, and
// the same percent isn't told twice.
void tellSolved(double done) {  // between reading and results
    static int last = 20;
    if (const int percent = 20 + static_cast<int>(50 * done); percent > std::exchange(last, std::max(last, percent)))
        tell(102, percent, "");
}

frame::Vector_t vectorOf(const json& j) { return {j.at(0).get<double>(), j.at(1).get<double>(), j.at(2).get<double>()}; }
// A key that is missing counts as a zero vector, so loads need to name only the parts they have.
frame::Vector_t vectorAt(const json& j, const char* key) { return j.contains(key) ? vectorOf(j.at(key)) : frame::Vector_t::Zero(); }

frame::Freedom_s freedomOf(const json& j) { return {j.at("code").get<std::array<int, 6>>(), j.at("spring").get<std::array<double, 6>>()}; }

// Translates node ids to indexes through `nodes`; an id that isn't there throws from `at` and ends
// the run. Releases and offsets that aren't given keep the defaults of Member_s. It leaves the id,
// section and material to the caller.
frame::Member_s memberOf(const json& j, const std::map<int, int>& nodes) {  // also of a hinged link
    frame::Member_s member;
    member.up = vectorOf(j.at("up"));
    for (size_t end = 0; end < 2; ++end) {
        member.node[end] = nodes.at(j.at("nodes").at(end));
        if (j.contains("release")) member.release[end] = freedomOf(j.at("release").at(end));
        if (j.contains("offset")) member.offset[end] = vectorOf(j.at("offset").at(end));
    }
    return member;
}

// Sections and materials come before the members, whose indexes are checked against them, and
// nodes before whatever is attached to them. Cases come last, for their loads look up both maps.
frame::Model_s read(const json& j) {
    frame::Model_s model;
    std::map<int, int> nodes, members;
    for (const json& n : j.at("nodes")) {
        frame::Node_s node{n.at("id"), vectorOf(n.at("at")), {{1, 1, 1, 1, 1, 1}, {}}};
        if (n.contains("support")) node.support = freedomOf(n.at("support"));
        // The three given vectors become the rows of the matrix, not its columns.
        if (n.contains("axes"))
            for (int i = 0; i < 3; ++i) node.axes.row(i) = vectorOf(n.at("axes").at(static_cast<size_t>(i)));
        nodes[node.id] = static_cast<int>(model.nodes.size());
        model.nodes.push_back(node);
    }
    for (const json& s : j.at("sections")) {
        // Without a web this is an empty object, from which the defaults below are taken: no area,
        // bending 1, nothing aside or across. The values are given by position, so their order has
        // to follow the fields of the section type.
        const json web = s.value("web", json::object());
        model.sections.push_back({s.at("area"), s.at("shearArea"), s.at("torsion"), s.at("Iy"), s.at("Iz"), s.at("Wy"), s.at("Wz"),
                                  s.at("height"), s.at("width"), s.value("product", 0.0),
                                  s.value("corners", std::vector<std::array<double, 2>>()), web.value("area", 0.0),
                                  web.value("bending", 1.0), web.value("bendingAside", 0.0), web.value("across", 0.0)});
    }
    for (const json& m : j.at("materials")) model.materials.push_back({m.at("e"), m.at("poisson"), m.at("thermal"), m.at("strength")});
    for (const json& m : j.at("members")) {
        frame::Member_s member = memberOf(m, nodes);
        member.id = m.at("id");
        member.section = m.at("section");
        member.material = m.at("material");
        member.onlyCarries = m.value("onlyCarries", 0);
        for (size_t end = 0; m.contains("ends") && end < 2; ++end) member.ends[end] = m.at("ends").at(end);
        // A member that gives its ends must name existing sections there; one that doesn't may
        // also have -1. With 3 sections that allows 0 to 2 in the first case and -1 to 2 in the
        // second. Checking here keeps later code from indexing outside the lists.
        const int sections = static_cast<int>(model.sections.size()), least = m.contains("ends") ? 0 : -1;
        const auto isKnown = [sections, least](int end) { return end >= least && end < sections; };
        if (member.section < 0 || member.section >= sections || member.material < 0 ||
            member.material >= static_cast<int>(model.materials.size()) || !std::ranges::all_of(member.ends, isKnown))
            throw std::runtime_error("member without section or material");
        members[member.id] = static_cast<int>(model.members.size());
        model.members.push_back(member);
    }
    for (const json& link : j.value("links", json::array())) model.links.push_back({nodes.at(link.at(0)), nodes.at(link.at(1))});
    // This has to come after the members of the input: they keep the first places in the model,
    // and the writing in main counts on that. `members` doesn't learn of the links, so loads can't
    // name them.
    for (const json& link : j.value("hingedLinks", json::array()))
        frame::AddHingedLink(model, memberOf(link, nodes), link.value("evenly", 0.0));
    for (const json& c : j.at("cases")) {
        frame::Case_s& loads = model.cases.emplace_back();
        loads.id = c.at("id");
        for (const json& l : c.at("loads")) {
            frame::Load_s load;
            if (l.contains("node")) load.node = nodes.at(l.at("node"));
            if (l.contains("member")) load.member = members.at(l.at("member"));
            load.from = l.value("from", 0.0);
            // A load without `to` ends where it starts.
            load.to = l.value("to", load.from);
            load.force = vectorAt(l, "force");
            load.forceTo = vectorAt(l, "forceTo");
            load.moment = vectorAt(l, "moment");
            load.change = l.value("change", 0.0);
            load.acrossY = l.value("acrossY", 0.0);
            load.acrossZ = l.value("acrossZ", 0.0);
            load.strain = l.value("strain", 0.0);
            loads.loads.push_back(load);
        }
    }
    return model;
}

// What the checks of whole parts need; forces are found by the place of a member in the input.
struct Design_s {
    std::vector<frame::Strut_s> struts;
    std::vector<frame::ConcretePart_s> concrete;
    std::vector<frame::Span_s> spans;
    std::vector<frame::Line_s> lines;

    // Resolves the ids of parts to places in `model`, so it needs the model as `read` left it,
    // with the hinged links already behind the members.
    Design_s(const json& j, const frame::Model_s& model) {
        std::map<int, int> places;
        // `emplace` keeps the first of equal ids, so what stands behind the members of the input
        // can't take the place of one of them.
        for (size_t i = 0; i < model.members.size(); ++i) places.emplace(model.members[i].id, static_cast<int>(i));
        const auto membersOf = [&places](const json& part) {
            std::vector<int> members;
            for (const int id : part.at("members")) members.push_back(places.at(id));
            // Later code takes the first member of a part without asking, as for the reinforcement
            // in main.
            if (members.empty()) throw std::runtime_error("part without members");
            return members;
        };
        const auto pair = [](const json& part, const char* key) { return part.at(key).get<frame::Pair_t>(); };
        for (const json& part : j.value("struts", json::array()))
            struts.push_back({membersOf(part), pair(part, "length"), pair(part, "inertia"), pair(part, "imperfection"), part.at("yield")});
        for (const json& span : j.value("spans", json::array()))
            spans.push_back({membersOf(span), {span.at("held").at(0), span.at("held").at(1)}, span.at("most")});
        std::map<int, int> nodes;
        for (size_t i = 0; i < model.nodes.size(); ++i) nodes.emplace(model.nodes[i].id, static_cast<int>(i));
        for (const json& stays : j.value("stays", json::array())) {
            frame::Line_s& line = lines.emplace_back(
                frame::Line_s{stays.at("axis"), vectorOf(stays.at("way")), stays.at("at"), {}, stays.at("sure"), {}, {}});
            // `nodes`, `arms` and `members` run parallel to `at`, whose length sets the count. A
            // shorter list in the input throws.
            for (size_t i = 0; i < line.at.size(); ++i) {
                line.nodes.push_back(nodes.at(stays.at("nodes").at(i)));
                line.arms.push_back(vectorOf(stays.at("arms").at(i)));
                // The list is added before it is filled, so a place without members still gets an
                // empty one and the indexes stay in step.
                for (std::vector<int>& members = line.members.emplace_back(); const int id : stays.at("members").at(i))
                    members.push_back(places.at(id));
            }
        }
        for (const json& part : j.value("concrete", json::array()))
            concrete.push_back({membersOf(part), part.at("height"), part.at("width"), pair(part, "edge"), pair(part, "length"),
                                part.at("fck"), part.at("fcd"), part.at("fyk"), part.at("fyd"), part.at("isColumn")});
    }
};

// Builds one case out of scaled copies of the loads of its parts, for solving where results can't
// be added. A force of 10 with the factor 1.35 becomes 13.5; `from` and `to` are places and stay
// as they are. Parts whose case doesn't exist, or whose factor is 0, add nothing.
frame::Case_s combinedLoads(const json& combination, const std::vector<frame::Case_s>& cases) {
    frame::Case_s sum{combination.at("id"), {}};
    for (const json& part : combination.at("factors")) {
        const double factor = part.at(1);
        const auto of = std::ranges::find(cases, part.at(0).get<int>(), &frame::Case_s::id);
        // The index counts within `cases`. It stays right in solveEach because the groups keep
        // their places at the front of the model and the combinations are put behind them.
        if (of != cases.end() && factor != 0) sum.sumOf.emplace_back(of - cases.begin(), factor);
        for (frame::Load_s load : of == cases.end() || factor == 0 ? std::vector<frame::Load_s>() : of->loads) {
            load.force *= factor;
            load.forceTo *= factor;
            load.moment *= factor;
            load.change *= factor;
            load.acrossY *= factor;
            load.acrossZ *= factor;
            load.strain *= factor;
            sum.loads.push_back(load);
        }
    }
    return sum;
}

// Adds up results by their factors, which holds only where the frame is linear. `cases` must not
// be empty, since the first one lends its shape; main has refused a model without cases by then.
frame::Result_s combine(const json& combination, std::span<const frame::Result_s> cases) {
    frame::Result_s sum = cases.front();
    sum.id = combination.at("id");
    // A copy minus itself leaves zeros in lists of the right length. Without this the first case
    // would count once more than its factor says.
    sum.Add(cases.front(), -1);  // nothing, in the shape of a result
    for (const json& part : combination.at("factors"))
        if (const auto of = std::ranges::find(cases, part.at(0).get<int>(), &frame::Result_s::id); of != cases.end())
            sum.Add(*of, part.at(1));  // a group without loads has no case
    return sum;
}

using Problems_t = std::map<int, std::string>;  // by load case

// What isn't linear is solved for each combination by itself. A load group that can't stand alone is left out where combinations tell what
// is built. Of these only one whose members do not settle may be missing, and is named. Where a frame is only tried (`buckled` is given),
// none may, and those in which it buckles have the results of the first order, which tell what is pressed.
std::vector<frame::Result_s> solveEach(frame::Model_s model, const json& combinations, const json& secondOrder, bool mayMissOne,
                                       Problems_t* buckled) {
    // A copy, because model.cases grows in the next line while the combinations are still being
    // built from the groups.
    const std::vector<frame::Case_s> groups = model.cases;
    for (const json& combination : combinations) model.cases.push_back(combinedLoads(combination, groups));
    std::vector<std::string> problems;
    // Results and problems both follow the order of model.cases: first the groups, then the
    // combinations. The loop below relies on the index being the same in all three.
    std::vector<frame::Result_s> results =
        secondOrder.is_null() ? frame::SolveOneWay(model, problems, tellSolved)
                              : frame::SolveSwayed(model, secondOrder.at("turns"), secondOrder.at("accuracy"), problems, tellSolved);
    // Looks at the combinations alone, as results of single groups don't make up for them. Without
    // combinations it is false, and then a group that doesn't settle ends the run.
    const bool hasCombinations = !combinations.empty(),
               isAnyLeft = std::any_of(results.begin() + std::ssize(groups), results.end(),
                                       [](const frame::Result_s&result) { return !result.forces.empty(); });
    for (size_t i = 0; i < problems.size(); ++i) {
        if (problems[i].empty()) continue;
        const std::string text = "LOAD$" + std::to_string(model.cases[i].id) + ": " + problems[i];
        // With combinations present a group that fails is no more than a warning, whatever its
        // problem is.
        if (i < groups.size() && hasCombinations) {
            tell(1, 0, "WARNING: " + text + ". It has no results of its own");
        } else if (problems[i] == frame::unsettled && mayMissOne && isAnyLeft) {
            tell(1, 0, "WARNING: " + text + ". It has no results. Let one of two that cross carry both");
        } else {
            // Going on despite the problem takes both a caller that collects it and a second order
            // that can be dropped. Otherwise the first such case ends the whole run.
            if (!buckled || secondOrder.is_null()) throw std::runtime_error(text);
            frame::Model_s one = model;
            // Only id and loads are taken over. The list of summed cases is left behind, for its
            // indexes would point to groups that this model doesn't have. The loads are scaled
            // already, so nothing is lost.
            one.cases = {{model.cases[i].id, model.cases[i].loads}};
            std::vector<std::string> ofFirstOrder;
            results[i] = frame::SolveOneWay(one, ofFirstOrder, {}).front();
            // If the first order fails too, there are no forces by which blameForBuckling could
            // choose, so the problem of the second order is thrown.
            if (!ofFirstOrder.front().empty()) throw std::runtime_error(text);
            buckled->emplace(model.cases[i].id, text);
        }
    }
    // Must wait until after the loop, because it shifts the indexes. From here on a result is
    // known by its id and no longer by its place among the cases.
    std::erase_if(results, [](const frame::Result_s& result) { return result.forces.empty(); });
    return results;
}

// Between the even places: where one of the forces is greater or less than at all of them
void addPeaks(const frame::Forces_t& forces, std::set<size_t>& peaks) {
    for (size_t k = 0; k < 6; ++k) {
        size_t least = 0, most = 0;
        for (size_t i = 1; i < forces.size(); ++i) {
            // A later place has to win by more than a millionth, so rounding makes no peaks. With
            // a constant force of 100 the margin is 0.0002, both indexes stay at 0, and nothing is
            // added. As the even places come first, they also win ties.
            const double little = 1e-6 * (std::abs(forces[least][k]) + std::abs(forces[most][k]));
            if (forces[i][k] < forces[least][k] - little) least = i;
            if (forces[i][k] > forces[most][k] + little) most = i;
        }
        for (const size_t i : {least, most})
            if (i >= frame::places) peaks.insert(i);
    }
}

json forcesAt(const std::set<size_t>& peaks, const frame::Forces_t& forces, const std::vector<double>& at) {
    json list = json::array();
    for (const size_t i : peaks) list.push_back({{"at", at[i]}, {"forces", forces[i]}});
    return list;
}

// How far a member moves along each axis, and where: a beam sags at its middle, though it sways most at an end
json farthest(const std::vector<frame::Three_t>& moved, const std::vector<double>& at) {
    json places = json::array(), ways = json::array();
    for (size_t axis = 0; axis < 3; ++axis) {
        const auto most = std::ranges::max_element(moved, {}, [axis](const frame::Three_t& way) { return std::abs(way[axis]); });
        places.push_back(at[static_cast<size_t>(most - moved.begin())]);
        ways.push_back((*most)[axis]);
    }
    return {{"at", places}, {"by", ways}};
}

struct Utility_s {
    // The numbers go into the results as the first value of "governs", so a change of their order
    // changes what the file says.
    enum Cause_e { STRESS, BUCKLING_Y, BUCKLING_Z };
    double value = 0;
    int cause = STRESS;
    // Stays 0 where stress governs.
    double length = 0;  // that buckles
};

// The greater of buckling and stress for each member, together with its cause. `result` must hold
// forces for the whole model, as struts refer to members by index.
std::vector<Utility_s> utilitiesOf(const frame::Model_s& model, const Design_s& design, const frame::Result_s& result) {  // of members
    std::vector<Utility_s> utilities(model.members.size());
    for (const frame::Strut_s& strut : design.struts) {
        const auto [utility, axis] = frame::BucklingUtility(model, strut, result.forces, result.at);
        const Utility_s buckling{utility, axis ? Utility_s::BUCKLING_Z : Utility_s::BUCKLING_Y, strut.length[axis]};
        // A strut buckles as a whole, so its members share one value, even those that are pressed
        // less.
        for (const int member : strut.members) utilities[static_cast<size_t>(member)] = buckling;
    }
    // Comes after the struts so that it can replace their values. Buckling at 0.8 and stress at
    // 0.9 give 0.9 with the cause STRESS and length 0. On a tie stress wins, which also covers
    // members outside any strut that have no stress.
    for (size_t i = 0; i < utilities.size(); ++i)
        if (const double stress = frame::Utility(model, model.members[i], result.forces[i], result.at[i]); stress >= utilities[i].value)
            utilities[i] = {stress};
    return utilities;
}

// Of members, with what they bend on into in their line: a chord in pieces is as long as one in one piece
std::vector<double> lengthsInLine(const frame::Model_s& model) {
    constexpr double cosineOf20Degrees = 0.94;
    const std::vector<size_t> first = frame::FirstInLine(model, cosineOf20Degrees);
    std::vector<double> sums(first.size()), lengths;
    // The sum is gathered at the first member of a line and then handed to all in it. With `first`
    // 0, 0, 2 and lengths 3, 2, 4 the sums are 5, 0, 4, and the result is 5, 5, 4.
    for (size_t i = 0; i < first.size(); ++i) sums[first[i]] += static_cast<double>(frame::Run(model, model.members[i]).norm());
    for (const size_t line : first) lengths.push_back(sums[line]);
    return lengths;
}

// Of the parts that may still get another profile those that are nearest to giving way are too weak, whatever their stresses.
void blameForBuckling(const std::string& problem, const frame::Model_s& model, const Design_s& design, const std::set<int>& tried,
                      const frame::Result_s& result, std::vector<double>& utilities) {
    std::vector<std::pair<double, const frame::Strut_s*>> pressed;
    double greatest = 0;
    for (const frame::Strut_s& strut : design.struts) {
        const auto isTried = [&](int member) { return tried.contains(model.members[static_cast<size_t>(member)].id); };
        // One member that may change is enough for the strut to count.
        if (!std::ranges::any_of(strut.members, isTried)) continue;
        double pressure = 0, slenderness = 0;
        // Tension is positive, so the sign is turned and the greatest pressure is kept. A strut
        // that is only pulled stays at 0 and can't be blamed.
        for (const int member : strut.members)
            for (const frame::Six_t& forces : result.forces[static_cast<size_t>(member)]) pressure = std::max(pressure, -forces[0]);
        // By Euler the load at which a strut buckles goes with inertia over length squared, so
        // pressure times this ranks how near each is to it. A length of 4 and an inertia of 2 give
        // 8, and under a pressure of 100 a share of 800. The number has meaning only in comparison
        // with the others.
        for (size_t i = 0; i < 2; ++i) slenderness = std::max(slenderness, strut.length[i] * strut.length[i] / strut.inertia[i]);
        pressed.emplace_back(pressure * slenderness, &strut);
        greatest = std::max(greatest, pressed.back().first);
    }
    // No part that may change is under pressure, so another profile wouldn't help, and the problem
    // ends the run after all.
    if (greatest <= 0) throw std::runtime_error(problem);
    // Just above 1, beyond which a member counts as too weak.
    constexpr double tooMuch = 1.01;
    // Struts with at least half of the greatest share are raised: of 800, 500 and 300 the first
    // two. Their members are raised together, as they buckle together.
    for (const auto& [share, strut] : pressed)
        for (const int member : share < greatest / 2 ? std::vector<int>() : strut->members)
            utilities[static_cast<size_t>(member)] = std::max(utilities[static_cast<size_t>(member)], tooMuch);
}

// Those that resist the fall most, for without them none of the others would stop it
void blameForFall(const frame::Fall_s& fall, const frame::Model_s& model, const std::set<int>& tried, std::vector<double>& utilities) {
    // Members that can't change count as 0 here, but still with their full part in `all`.
    const auto shareOf = [&](size_t i) { return tried.contains(model.members[i].id) ? fall.resists[i] : 0; };
    double greatest = 0, all = 0;
    for (size_t i = 0; i < fall.resists.size(); ++i) {
        greatest = std::max(greatest, shareOf(i));
        all += fall.resists[i];
    }
    constexpr double little = 0.01;
    // If the members that may change do next to nothing against the fall, at most a hundredth,
    // none is blamed. Otherwise those with at least half of the greatest part are: with 50, 30 and
    // 10 the first two are raised to the share of the fall.
    for (size_t i = 0; i < utilities.size() && greatest > little * all; ++i)
        if (shareOf(i) >= greatest / 2) utilities[i] = std::max(utilities[i], fall.share);
}

// `folder` is empty or ends with a slash.
void save(const json& output, const std::string& folder) {
    std::ofstream file(folder + "results.json");
    file << output;
    // Streams don't throw by themselves, so a full disk would go unnoticed without this. The 100
    // percent is told only once the file has been flushed.
    if (!file.flush()) throw std::runtime_error("results cannot be written");
    tell(102, 100, "");
}

}  // namespace

// The steps are reading, solving, and then either the short output of a trial or the full one.
// Anything thrown in between ends in the catch at the bottom.
int main(int count, char** arguments) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);  // who ended the program that wants the results waits for none
    const std::string folder = count > 1 ? std::string(arguments[1]) + '/' : "";
    try {
        // A file that can't be opened reads as empty, which the parser refuses by throwing.
        const json input = json::parse(std::ifstream(folder + "input.json"));
        const frame::Model_s model = read(input);
        tell(102, 20, "");
        if (model.cases.empty()) throw std::runtime_error("there are no loads");
        Design_s design(input, model);
        const json combinations = input.value("combinations", json::array());
        const json secondOrder = input.value("secondOrder", json());
        // Only such results may be added up. One member that carries in a single direction is
        // enough to lose that, since which members act depends on the loads.
        const bool isLinear = secondOrder.is_null() &&
                              std::ranges::none_of(model.members, [](const frame::Member_s& member) { return member.onlyCarries != 0; });
        const auto tried = input.value("tried", std::set<int>());
        Problems_t buckled;
        const bool isTrial = input.contains("onlyUtilities");
        json output{{"cases", json::array()}};
        // FindFall wants a model without cases. It also serves below to get a Push_t from Solve
        // without solving loads again.
        frame::Model_s unloaded = model;
        unloaded.cases.clear();
        frame::Fall_s fall;
        // Leaves its finding in `fall`, which the trial reads later. It is called for the first
        // order only, as the second order reports buckling by itself.
        const auto lookForFall = [&](const frame::Push_t& push, const std::vector<frame::Result_s>& results) {
            const std::vector<double> lengths = lengthsInLine(model);
            fall = frame::FindFall(unloaded, push, results, [&](const frame::Result_s& result) {
                constexpr double ofMast = 2.1;  // what buckles on more than that of its own length isn't too weak: nothing holds it
                std::vector<char> isTold;
                // The size of `isTold` is the index of the member whose turn it is. In a line of
                // length 3 the limit is 6.3: a member that is too weak while buckling on 6 is
                // told, one that buckles on 7 isn't and stays in the search for a fall.
                for (const Utility_s& utility : utilitiesOf(model, design, result))
                    isTold.push_back(utility.value > 1 && utility.cause != Utility_s::STRESS &&
                                     utility.length < ofMast * lengths[isTold.size()]);
                return isTold;
            });
            if (fall.result < 0) return;
            const int loadCase = results[static_cast<size_t>(fall.result)].id, node = model.nodes[static_cast<size_t>(fall.node)].id;
            output["fall"] = {{"case", loadCase}, {"node", node}};
            // A trial turns the fall into utilities instead of a warning.
            if (!isTrial)
                tell(1, 0,
                     "WARNING: LOAD$" + std::to_string(loadCase) + ": the frame buckles, and gives way " +
                         frame::directions[static_cast<size_t>(fall.direction)] + " at NODE$" + std::to_string(node));
        };
        std::vector<frame::Result_s> results;
        if (isLinear) {
            results = frame::Solve(model, tellSolved, [&](const frame::Push_t& push, std::vector<frame::Result_s>& all) {
                // The sums go behind the load cases in the same list, and before the next two
                // calls, so that these see the combinations too. The span is made anew each time
                // because push_back may move the results, and it ends before the sums, so none is
                // added into another.
                for (const json& combination : combinations) all.push_back(combine(combination, std::span(all).first(model.cases.size())));
                // Has to come before lookForFall, which reads the struts through utilitiesOf.
                frame::BuckleOn(design.lines, model, push, all, design.struts, design.concrete);
                if (secondOrder.is_null()) lookForFall(push, all);
            });
        } else {
            results = solveEach(model, combinations, secondOrder, !isTrial, tried.empty() ? nullptr : &buckled);
            // The results are there already; this run is only for the Push_t that BuckleOn needs.
            frame::Solve(unloaded, {}, [&](const frame::Push_t& push, const std::vector<frame::Result_s>&) {
                frame::BuckleOn(design.lines, model, push, results, design.struts, design.concrete);
            });
            if (secondOrder.is_null()) {
                for (frame::Member_s& member : unloaded.members)
                    if (member.onlyCarries != 0) member.tautness = 0.5;  // of two rods that cross one is slack
                frame::Solve(unloaded, {},
                             [&](const frame::Push_t& push, const std::vector<frame::Result_s>&) { lookForFall(push, results); });
            }
        }
        tell(102, 70, "");
        if (isTrial) {  // the greatest of these cases; none: of all
            const auto wanted = input["onlyUtilities"].get<std::set<int>>();
            std::vector<double> most(model.members.size());
            // Keeps the greatest value of each member over the results, so one bad case is enough
            // to make it too weak.
            for (const frame::Result_s& result : results) {
                if (!wanted.empty() && !wanted.contains(result.id)) continue;
                const std::vector<Utility_s> utilities = utilitiesOf(model, design, result);
                for (size_t i = 0; i < most.size(); ++i) most[i] = std::max(most[i], utilities[i].value);
                if (const auto problem = buckled.find(result.id); problem != buckled.end())
                    blameForBuckling(problem->second, model, design, tried, result, most);
            }
            const auto ofService = input.value("ofService", std::set<int>());
            // Deflection counts only in the cases listed in `ofService`, and `wanted` doesn't
            // restrict them. It goes into the same list as stress and buckling, so the greatest of
            // them decides.
            for (const frame::Result_s& result : results)
                for (const frame::Span_s& span : ofService.contains(result.id) ? design.spans : std::vector<frame::Span_s>()) {
                    const double bent = frame::Deflection(span, model, result);
                    for (const int member : span.members)
                        most[static_cast<size_t>(member)] = std::max(most[static_cast<size_t>(member)], bent);
                }
            if (fall.result >= 0) blameForFall(fall, model, tried, most);
            output["utilities"] = json::array();
            for (size_t i = 0; i < input.at("members").size(); ++i)  // hinged links stand behind them
                output["utilities"].push_back({model.members[i].id, most[i]});
            save(output, folder);
            return 0;
        }
        // A trial has returned by now, so this concerns full results only.
        frame::RefuseHeldByTwist(model, results);
        // Of a sum only what can't be summed up is written. So the load cases tell their forces also where a sum has its peak.
        const size_t whole = isLinear ? model.cases.size() : results.size(), members = input.at("members").size();
        std::vector<std::set<size_t>> peaks(members);
        // In a linear frame the load cases need the forces at the peaks of every sum, or a reader
        // adding them up would miss those. So one set per member is gathered over all results.
        // Otherwise this loop does nothing.
        for (size_t i = 0; i < (isLinear ? members : 0); ++i)
            for (const frame::Result_s& result : results) addPeaks(result.forces[i], peaks[i]);
        for (size_t n = 0; n < results.size(); ++n) {
            const frame::Result_s& result = results[n];
            const std::vector<Utility_s> utilities = utilitiesOf(model, design, result);
            json& loadCase = output["cases"].emplace_back(json{{"id", result.id}, {"members", json::array()}});
            for (size_t i = 0; i < members; ++i) {
                json& member = loadCase["members"].emplace_back(json{{"id", model.members[i].id},
                                                                     {"moved", farthest(result.moved[i], result.at[i])},
                                                                     {"utility", utilities[i].value},
                                                                     {"governs", {utilities[i].cause, utilities[i].length}}});
                if (n >= whole) continue;
                // Results solved by themselves need only their own peaks, so the set is emptied
                // before it is filled again.
                if (!isLinear) addPeaks(result.forces[i], peaks[i] = {});
                member["forces"] = frame::Forces_t(result.forces[i].begin(), result.forces[i].begin() + frame::places);
                member["peaks"] = forcesAt(peaks[i], result.forces[i], result.at[i]);
            }
            if (n >= whole) {
                // In the linear case the sums follow the load cases in the order of
                // `combinations`: with 3 cases the result at index 4 belongs to combination 1. Its
                // forces aren't written, only the factors to add them up with.
                loadCase["sumOf"] = combinations[n - whole].at("factors");
                continue;
            }
            for (size_t i = 0; i < model.nodes.size(); ++i)
                loadCase["nodes"].push_back(
                    {{"id", model.nodes[i].id}, {"moved", result.displacements[i]}, {"reaction", result.reactions[i]}});
        }
        for (const frame::ConcretePart_s& part : design.concrete) {  // what all cases together need
            // The area is handed on from one result to the next, beginning with the least that the
            // part needs anyway, so what is written has gone through all of them.
            double area = frame::LeastReinforcement(part);
            for (const frame::Result_s& result : results) area = frame::Reinforcement(part, result.forces, area);
            output["reinforcement"].push_back({{"member", model.members[static_cast<size_t>(part.members.front())].id}, {"area", area}});
        }
        save(output, folder);
        return 0;
    } catch (const std::exception& error) {
        // Unknown ids, missing keys and frames that can't be solved come out here as one line for
        // the log, and the exit code tells the caller not to look for results.
        tell(1, 0, std::string("ERROR: ") + error.what());
        return 1;
    }
}

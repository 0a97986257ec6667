#pragma once

// What is least and greatest of all combinations, and in which of them. Forces are those of the ultimate limit state, displacements those
// of serviceability, where there are such combinations.

#include <array>
#include <map>
#include <set>

#include "calvix/model.h"

struct analysisNodeExtreme_s {
    int loadCase = 0;
    NodeResult_s result;  // what acts together with it
};
struct analysisWays_s {  // the farthest along each axis, and of nodes the greatest turns about them, each in a combination of its own
    std::array<double, 6> by{};
    std::array<int, 6> loadCases{};  // 0: none
    void Add(const analysisWays_s&);
};
struct analysisNodeExtremes_s {
    std::array<analysisNodeExtreme_s, 6> leastReaction, greatestReaction;  // of each force and moment
    std::array<analysisNodeExtreme_s, 3> leastWay, greatestWay;
    NodeResult_s node;
    analysisWays_s farthest;
};
struct analysisMemberExtreme_s {
    MemberResult_s result;  // in the combination that uses it most
    int loadCase = 0;       // 0: in none
    analysisWays_s farthest;
};

class analysisExtremes_c {
public:
    explicit analysisExtremes_c(analysis::AnalysisModel_i&);
    void Add(int loadCase, const std::vector<NodeResult_s>&, const std::vector<MemberResult_s>&);  // those that don't count are passed over

    std::map<std::pair<int, int>, analysisNodeExtremes_s> nodes;  // by number and identifier
    std::map<std::pair<int, int>, analysisMemberExtreme_s> members;

private:
    std::set<int> ofForces, ofWays;  // load cases
};

// Reads all load cases once, with progress. False: the user has cancelled
bool analysisForEachResultCase(analysis::AnalysisModel_i&, const analysis::AnalysisModel_i::OfCase_t&);

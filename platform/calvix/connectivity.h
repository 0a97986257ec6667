#pragma once

// Which parts of an analysis model are joined, and how: as the user wants it for these two, else as the rules of the model say.

#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "calvix/records.h"
#include "corpa/objects/partner_lists.h"

namespace analysis {

using model::objects::connectedPartsAttribute, model::objects::onlyThoseAttribute;
using model::objects::ReadConnectedParts, model::objects::WriteConnectedParts;

struct Join_s {
    int status = CONNECTION_AUTOMATIC;
    double distance = 0;                      // in addition to what the profiles allow
    bool isMerged = false, isLinked = false;  // neither: as their distance asks for
    bool hinges[2] = {};                      // of the link
};

bool areTied(int part, int other);  // by bolts, welds or a component, be it with a plate or cleat between them

class Joins_c {
public:
    explicit Joins_c(const db_analysis_model_s&);
    Join_s Of(int part, int other);                                        // physical parts; the first hinge is at the first one
    std::vector<const ConnectivityRule_s*> RulesFor(int part, int other);  // that match the two. The last one counts
    const PriorityRule_s* PriorityOf(int part);                            // null: none. The last one that matches
    bool AreApart(int part, int other) { return hasAny && Of(part, other).status == CONNECTION_NEVER; }
    double Distance() const { return farthest; }                            // the greatest that a rule adds
    const std::set<std::pair<int, int>>& Wanted() const { return wanted; }  // pairs that are joined wherever they are

private:
    bool Passes(const std::string& filter, int part);

    const db_analysis_model_s& model;
    bool hasAny = false;
    double farthest = 0;
    std::map<std::pair<int, int>, const PartConnection_s*> own;  // by the parts in ascending order, as all pairs here
    std::set<std::pair<int, int>> wanted, refused;
    std::set<int> exclusive;
    std::map<std::pair<std::string, int>, bool> passes;  // filter and part
};

}  // namespace analysis

#pragma once

#include <string>
#include <vector>

#include "corpa/records/object.h"

// Profiles that the analysis proposes: told one by one, then shown with the design group of each part. 1 done.
enum vamPurpose_e { VAM_IMPORT, VAM_OPTIMISATION };       // who proposes: another program, or ours
int vamOptimisationSetScope(const Ids_t&, vamPurpose_e);  // before: for which parts; none: all of the active model
int vamOptimisationSetResultValue(int value);             // stored with those that follow
int vamOptimisationAddResult(int key, const std::string& profile);
int vamOptimisationShowCollected(const Ids_t& parts, const std::vector<std::string>& groups);
// Of an import an empty profile stays: that of others in a design group
int vamOptimisationShowResults(const Ids_t& parts, const std::vector<std::string>& profiles, const std::vector<std::string>& groups);
bool vamOptimisationIsByGroups();  // as the dialog showed them last
bool vamOptimisationFailed();      // for some part: no profile of its series is strong enough

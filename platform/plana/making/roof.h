#pragma once

// For the library's own sources.

#include "plana/records.h"

namespace drawings {

// How deep a plan goes that nothing but a sloping roof lies above: from its ridge to its eaves, with the purlins on it. All others: as deep
// as they are.
drBox_s withSlopingRoof(const drView_s&);
bool isUnderParallelMember(int part);  // all along, as a brace in a wall: it is no rafter
void noteRoof(int viewId, bool hasOne, double top);  // the plan's own, without the roof
// What stands beside the hall, as high as its roof: a plan of its own shows that.
void leaveOutTowers(std::vector<int>& shown, const drView_s&, double top);
void leaveOutTowers(std::vector<int>& shown, const drView_s&);  // as noted
// A plan that was made before its roof goes as deep as that once it is there. Later its depth is for the user to say.
void followRoof(drView_s&);

}  // namespace drawings

#pragma once

// Before files for the workshop are made: are the numbers of what goes into them up to date?

#include <vector>

bool qzNumberingIsUpToDate(bool selectedOnly);

std::vector<int> CollectOutputObjects(bool selectedOnly);  // parts and reinforcement; a selected part brings all that have its position
std::vector<int> CollectSelectedPartsAndReinforcement();

#pragma once

namespace model::objects {

// Reinforcement that was copied or moved without its part, perhaps to another of its faces: a cover that leads out of the concrete there
// turns, and hooks with it.
void CoverWhereItHasCome(int bars);

}  // namespace model::objects

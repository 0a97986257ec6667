#pragma once

namespace model::objects {

void GiveSolids();  // makes the model's objects known to the solids library; once

}  // namespace model::objects

#pragma once

namespace model::objects {

// Whether it warns of what it met when it was built: another run tells whether that has ended.
bool WarnsOfWhatItMet(int component);

}  // namespace model::objects

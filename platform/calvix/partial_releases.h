#pragma once

// What programs that calculate a frame have to be told besides. For the library's own sources.

#include "calvix/frame.h"

namespace analysis {

class AnalysisModel_i;

// Partial releases and supports as springs: each keeps its share of what the members there resist to turning; ways that were partly
// released are held. And no hinged foot lets a column spin about its own axis.
Frame_s forPrograms(AnalysisModel_i&, Frame_s);

}  // namespace analysis

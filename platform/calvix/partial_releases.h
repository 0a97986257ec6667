#pragma once

// Partial releases and supports as springs, for programs that know no others. For the library's own sources.

#include "calvix/frame.h"

namespace analysis {

class AnalysisModel_i;

// Each spring keeps its share of what the members there resist to turning; ways that were partly released are held.
Frame_s withSprings(AnalysisModel_i&, Frame_s);

}  // namespace analysis

#pragma once

// The graphics of templates become primitives of the segment that is open in the drawing library (plana/presentation_model.h).

#include "wenta/template.h"

Wenta::DtDrawerInterface& GetTemplateDrawer();

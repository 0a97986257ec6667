#pragma once

void grInitDrawings();  // the drawing side's share of the start, with the presentation plug-ins

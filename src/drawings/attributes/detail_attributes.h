#pragma once

bool gratIsDetailBoundaryRectangle();  // of new detail marks; otherwise it is a circle

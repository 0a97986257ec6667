#pragma once

// Parts in 3-D views, with cut parts, added material and weld cuts. A solid is built once and shown by all views; lines and labels belong
// to one. A part without a solid is shown as its line. The global coordinate system is the current one.

struct db_part_s;
struct dglWorldContext_t;

int dglDrawPart(const db_part_s&, dglWorldContext_t&);  // 0 also for in-situ concrete in a view that shows pours

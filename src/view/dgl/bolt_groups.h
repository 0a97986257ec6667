#pragma once

struct db_bolt_s;
struct dglWorldContext_t;

int dglDrawBoltGroup(const db_bolt_s&, dglWorldContext_t&);  // its bolts and holes in a 3-D view; the record is global. Not 0: drawn

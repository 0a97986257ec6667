#pragma once

// Associative notes: texts that say what the object is that they belong to.

struct drText_s;
struct gr_mark_at_t;

void gr_note_attr_get(gr_mark_at_t&, const drText_s&);
void gr_note_attr_put(drText_s&, const gr_mark_at_t&, bool all);  // all: also what is not ticked

#pragma once

// Which segment of the 2-D kit draws which object. Each 2-D view has a table of its own; the operations work on the current one.

struct wrldSegmentHash_t;

wrldSegmentHash_t* wrld_segment_hash_create();  // not made current
void wrld_set_segment_hash(wrldSegmentHash_t*);
void wrld_segment_hash_clear();
void wrld_segment_hash_destroy();

#pragma once

// Which segment of the 2-D kit draws which object. Each 2-D view has a table of its own; the operations work on the current one.

#include <vector>

struct dxksegment_s;
struct wrldSegmentHash_t;

wrldSegmentHash_t* wrld_segment_hash_create();  // not made current
void wrld_set_segment_hash(wrldSegmentHash_t*);
int wrld_segment_hash_insert(int object, int sub, dxksegment_s*);  // 0 without a current table
dxksegment_s* wrld_segment_hash_find(int object, int sub);         // the last one inserted; null: none
void wrld_segment_hash_remove(int object, int sub);                // that one; those before it stay
std::vector<int> wrld_segment_hash_pieces(int object);             // that have segments, without 0
void wrld_segment_hash_clear();
void wrld_segment_hash_destroy();

#pragma once

struct acmd_cursor_t;
struct dxksegment_s;

dxksegment_s* acmd_draw_cursor(const acmd_cursor_t&);  // in a segment that nobody can pick; null when its view is gone

#pragma once

struct acmd_context_t;

int acmd_check_fo_point_number(acmd_context_t*, void* data, const char* kind);  // READY when an object of the kind needs no more points
void acmdClearUnselectCutViewPending();  // listens to the selection: views that were selected since then stay so

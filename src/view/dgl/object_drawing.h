/*
 * Declares drawing one object into an already opened view context.
 */
#pragma once

struct dglWorldContext_t;

int dglDrawObjectInContext(int id, int type, dglWorldContext_t*, int isForced);  // 1 drawn

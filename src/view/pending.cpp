/*
 * Hands the function's name to pendingCall and answers 0, whatever the spans hold.
 */
#include "fundora/pending_call.h"
#include "view/selection/filters/view_filters.h"

int drwSetViewFilterFromObjects(std::span<const int>, std::span<const int>) { return pendingCall("drwSetViewFilterFromObjects"), 0; }

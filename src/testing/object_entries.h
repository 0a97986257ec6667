#pragma once

// The objects of the model in an order that comes from where they are, for dumps that are compared: the same model made twice, or by
// another machine, is listed alike, though its identifiers differ.

#include <functional>
#include <vector>

#include "testing/record_texts.h"

struct qztObjectEntry_t {
    qztObjectPosition_t position;
    int id = 0, type = 0, component = 0;  // component: which made it; 0 none
};

// Of the types that the filter accepts. Objects without a position are left out, unless they are wanted all the same.
std::vector<qztObjectEntry_t> qztCollectObjectEntries(bool withoutPosition, const std::function<bool(int type)>& filter);

// -1, 0 or 1. Both count lengths in steps of 10 mm, and end with the identifier; the second one lists the members of components last.
int qztCompareEntries(const qztObjectEntry_t&, const qztObjectEntry_t&);
int qztCompareEntriesV2(const qztObjectEntry_t&, const qztObjectEntry_t&);

void qztSortEntries(std::vector<qztObjectEntry_t>&, int (*compare)(const qztObjectEntry_t&, const qztObjectEntry_t&));

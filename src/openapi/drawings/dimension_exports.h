#pragma once

// Straight dimensions. They stand in sets, chains through several points; a new one makes a set of its own. Distances are on paper.

#include "openapi/drawings/dimension_records.h"

struct dotGrStraightDimension_t {
    dotGrRecord_t head;
    dotIdentifier_t set;
    dotGrVisibility_t visibility;
    dotGrExaggeration_t exaggeration;  // comes before that of the attributes
    dotGrDimensionAttributes_t attributes;
    double distance;     // of the line from the farthest point
    Vector_c direction;  // from the points to the line
    char value[80];      // told: what it reads
    Vector_c start, end;
};
static_assert(sizeof(dotGrStraightDimension_t) == 1128);

struct dotGrStraightDimensionSet_t {  // its points are the client's list of points
    dotGrRecord_t head;
    dotGrVisibility_t visibility;
    dotGrDimensionAttributes_t attributes;
    double distance;
    Vector_c direction;
    double firstReach, lastReach;  // of the line beyond its ends, on paper
};
static_assert(sizeof(dotGrStraightDimensionSet_t) == 904);

// Nine lists of elements go with a record, one for each tag. They are taken in the order 1 2 5 3 8 4 6 9 7 of single dimensions, 1 2 3 8 4
// 5 6 9 7 of sets; of a single one the tags 3 8 4 6 9 7 as they are now are fetched before.
VG_EXPORT uint32_t dotGrExportStraightDimensionHandler(dotGrStraightDimension_t*);        // these two: 1 done
VG_EXPORT uint32_t dotGrExportStraightDimensionSetHandler(dotGrStraightDimensionSet_t*);  // modify takes a list of sets to join with it
VG_EXPORT uint32_t dotGrExportStraightDimensionSetAttributesHandler(dotGrDimensionAttributes_t*);  // a saved file and its tags; 0: none
VG_EXPORT uint32_t dotGrExportStraightDimensionSetExcludePartsAccordingToFilter(const dotGrRecord_t*);  // a list of texts for the client

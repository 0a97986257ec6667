#pragma once

// How dimensions look, and their tags: what the records of all kinds of dimensions share.

#include <array>
#include <span>

#include "openapi/drawings/client_lists.h"
#include "plana/classes/dimensions.h"

struct dotGrDimensionLooks_t {
    char file[80];       // a saved file of the dialog, for new ones; the values below come on top
    dotGrArrow_t arrow;  // the position is always 3
    int32_t lineColour;
    int32_t precision, format, units, groupsDigits, gap;
    int32_t placingMode, sides;  // bits: 1 positive, 2 negative
    double margin, minimum;
    dotGrFont_t font;
    int32_t frame, textOnLine;
    dotClientId_t client;  // for the export that reads a file
};
static_assert(sizeof(dotGrDimensionLooks_t) == 280 && offsetof(dotGrDimensionLooks_t, font) == 152);

struct dotGrExaggeration_t {  // of short dimensions
    int32_t isOn;
    int32_t direction, origin, gap;  // from 1 on
    double width, position, height;
};
static_assert(sizeof(dotGrExaggeration_t) == 40);

struct dotGrDimensionAttributes_t : dotGrDimensionLooks_t {  // of straight ones
    int32_t minimumToCombine, combine;                       // equal ones: 0 not, 1 and 2
    int32_t type;                                            // 1 relative, 2 from the first point, 3 both …
    int32_t shortExtensions;                                 // 0 to 2
    int32_t isShort, updatesGrouping;
    int32_t setFlag, creationWord;
    char excludeFilter[255];  // of parts; "None" as the dialog shows it
    char gap2;
    dotGrExaggeration_t exaggeration;
};
static_assert(sizeof(dotGrDimensionAttributes_t) == 608);

void dotGrTellDimensionLooks(const drDimension_s&, dotGrDimensionLooks_t&);
bool dotGrTakeDimensionLooks(const dotGrDimensionLooks_t&, drDimension_s&);  // false: numbers that make no sense
void dotGrReadDimensionAttributes(const drDimension_s&, dotGrDimensionAttributes_t&);
bool dotGrWriteDimensionAttributes(const dotGrDimensionAttributes_t&, drDimension_s&);               // but for the filter
void dotGrGiveLooks(grclaDimensionSetBase_c&, const std::string& file, const drDimension_s& looks);  // to all dimensions of a new set
dotGrExaggeration_t dotGrReadExaggeration(const drDimension_s&);
bool dotGrWriteExaggeration(const dotGrExaggeration_t&, drDimension_s&);

std::vector<std::string> dotGrExcludeFilterNames();  // the first one is "None"
void dotGrWriteExcludeFilter(const char (&name)[255], drDimension_s&);

// Tags by their places, 1 to 9 ("plana/classes/dimensions.h"). They travel as one list of elements each; the order is that in which the
// lists are taken, and fetched.
using dotGrDimensionTags_t = std::array<std::vector<dotGrMarkElement_t>, 10>;
std::vector<dotGrMarkElement_t> dotGrReadDimensionTag(const drDimensionBase_c&, int place);
bool dotGrWriteDimensionTag(const std::vector<dotGrMarkElement_t>&, drDimensionBase_c&, int place);
bool dotGrPopTags(std::span<const int> order, dotGrDimensionTags_t&);  // false: there were not enough lists
void dotGrPushTags(std::span<const int> order, const dotGrDimensionTags_t&);

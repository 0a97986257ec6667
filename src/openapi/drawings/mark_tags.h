#pragma once

// The texts around the labels of views, section marks and detail marks: five of them, A1 to A5.

#include <array>

#include "openapi/drawings/mark_elements.h"
#include "plana/records/grids.h"

struct dotGrMarkTag_t {
    Vector_c offset;        // on paper
    int32_t location, gap;  // 1 to 6
    int32_t showOn;         // 1 both ends of a section mark, 2 its start, 3 its end
    int32_t rotation;       // 1 to 4
};
struct dotGrViewTag_t {
    Vector_c offset;
    int32_t location, gap;
    int32_t alignment, gap2;  // 0 left, 1 centre, 2 right
};
static_assert(sizeof(dotGrMarkTag_t) == 40 && sizeof(dotGrViewTag_t) == 40);

using dotGrTags_t = std::array<drContent_s, 5>;
using dotGrMarkContent_t = std::array<std::vector<dotGrMarkElement_t>, 5>;

void dotGrReadMarkTagAttributes(const dotGrTags_t&, dotGrMarkTag_t (&)[5]);
void dotGrWriteMarkTagAttributes(const dotGrMarkTag_t (&)[5], dotGrTags_t&);
void dotGrReadViewTagAttributes(const dotGrTags_t&, dotGrViewTag_t (&)[5]);
void dotGrWriteViewTagAttributes(const dotGrViewTag_t (&)[5], dotGrTags_t&);

void dotGrReadMarkTagContents(int id, const dotGrTags_t&, dotGrMarkContent_t&);  // of the mark or view that has them
void dotGrWriteMarkTagContents(const dotGrMarkContent_t&, dotGrTags_t&);

// Five lists of the bound client. .NET code sends A1 first and fetches A5 first. False: some are missing, and empty.
bool dotGrPopMarkContent(dotGrMarkContent_t&);
void dotGrPushMarkContent(const dotGrMarkContent_t&);

// Codes. One that the other side doesn't know is an assertion, and becomes 0 where nothing else is told.
enum dotGrSymbolPlace_e { DOT_GR_OF_DETAIL_MARK, DOT_GR_AT_SECTION_START, DOT_GR_AT_SECTION_END, DOT_GR_OF_VIEW_LABEL };
int dotGrConvertViewMarkSymbolTypeToCore(int type, dotGrSymbolPlace_e);  // .NET 1 none, 2 circle, 3 slashed circle, 4 own, 101 … arrows
int dotGrConvertViewMarkSymbolTypeToDotNet(int symbol);
int dotGrConvertViewMarkTagLocationToCore(int);
int dotGrConvertViewMarkTagLocationToDotNet(int);
int dotGrConvertViewMarkTagRotationToCore(int);
int dotGrConvertViewMarkTagRotationToDotNet(int);  // 1
int dotGrConvertViewMarkTagShowOnToCore(int);
int dotGrConvertViewMarkTagShowOnToDotNet(int);  // 1
int ConvertTextAlignmentToCore(int);             // 255: as a section mark wants it
int ConvertTextAlignmentToDotNet(int);           // 1

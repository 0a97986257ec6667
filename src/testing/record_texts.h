#pragma once

// What dumps of the model tell about one object. Everything is global, and lengths are whole multiples of 10 mm, so that two runs on
// different machines give the same text. A text is empty when the dump has nothing to say about the object.

#include <string>

#include "geometry/plain.h"

std::string qztTypeCodeName(int type);    // "PART"; the number of an unnamed type
std::string qztTypeCodeNameV1(int type);  // as counts of the selection know them: 74 to 90 are numbers

struct qztObjectPosition_t {  // the axis point of a part is its end; of other objects it tells the direction
    Vector_c origin, axis, up;
};
bool qztReadObjectPosition(int id, qztObjectPosition_t&);  // false: an object without a position; all points stay as they are

// Which objects the one-line positions know besides parts, connectors, components, bars, loads and construction lines
enum qztPositionTypes_t { qztBasicTypes, qztWithAnalysisTypes, qztWithPourTypes };

std::string qztFormatRecordHeader(int id);
std::string qztFormatPositionRecord(int id);  // two lines
std::string qztFormatPositionRecordV2(int id, qztPositionTypes_t);

// "FVE" are numbers of faces, vertices and edges; "GEC" and "GES" centre and size of the box, "LES" its size in the object's own system.
std::string qztFormatSolidRecord(int id);                                    // of a part or treatment; three lines
std::string qztFormatSolidRecordV2(int id, bool withParts, bool withWelds);  // parts with treatments, cut parts and added material
std::string qztFormatSolidRecordV3(int id, bool withParts, bool withWelds, int form);  // and pours; form 4 also counts faces as seen

/*
 * Creates, modifies and reads bolt groups for .NET code. Each call brings two records: one for the
 * pattern of the bolts, one for the rest, such as parts, points, sizes and holes. Creating and
 * modifying both go through setAll, which fills a coBolt_c step by step and stops at the first
 * refusal, and only then write it to the model. Selecting goes the other way through the write
 * functions. The model keeps distances as text and has its own codes for holes and slots, so
 * helpers translate these both ways.
 */
#include "openapi/model/bolt_exports.h"

#include <algorithm>
#include <cstdio>
#include <optional>

#include "corpa/objects/bolts.h"
#include "corpa/objects/co_creator.h"
#include "dialogs/parts/bolt_attributes.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/geo_transformation.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"

namespace {

using namespace model::objects;

// Used when creating: points 1.2 apart are refused, 1.5 apart are accepted.
constexpr double shortestGroup = 1.5;  // between the two points

// The type in the head decides before the shape in the record, which counts only if the type is
// none of these three.
int shapeOf(const dotBoltGroup_t& record) {
    switch (record.head.type) {
        case DOT_BOLT_LIST: return BOLTS_LISTED;
        case DOT_BOLT_ARRAY: return BOLTS_IN_ARRAY;
        case DOT_BOLT_CIRCLE: return BOLTS_IN_CIRCLE;
        default: return record.shape;
    }
}

// Codes of the record in the order of the model's own ones.
constexpr int32_t holeTypes[] = {1, 0}, slotRotations[] = {2, 0, 1};

// The place of a code in the table is the model's code: for slotRotations, 2 in the record becomes
// 0, 0 becomes 1 and 1 becomes 2. An unknown code is logged and leaves out as it was.
template <size_t N>
bool readCode(const int32_t (&codes)[N], int32_t code, int& out, const char* what) {
    const auto found = std::ranges::find(codes, code);
    if (found != std::end(codes)) {
        out = int(found - codes);
        return true;
    }
    logPrintf(1, "Erroneous value for %s encountered", what);
    return false;
}

// The reverse of readCode, by plain indexing: model code 0 for slotRotations gives 2. The range
// check keeps a stored code outside the table from reading past it.
template <size_t N>
bool writeCode(const int32_t (&codes)[N], int code, int32_t& out, const char* what) {
    if (code >= 0 && code < int(N)) {
        out = codes[code];
        return true;
    }
    logPrintf(1, "Erroneous value for %s encountered", what);
    return false;
}

// --- Patterns ----------------------------------------------------------------------------------------------

std::string textOf(std::span<const double> values) {
    // Writes the form in which SetShape gets distances: 100 and 50.5 become " 100.000 50.500". The
    // three decimals are the reason that areSame has a tolerance.
    std::string text;
    char number[40];
    for (const double value : values) {
        std::snprintf(number, sizeof number, " %.3f", value);
        text += number;
    }
    return text;
}

// Stored texts and those of textOf are read by the same parser, so they can be compared by value
// and not by spelling.
std::vector<double> numbersOf(const std::string& text) {
    std::vector<double> numbers;
    models().ParseList(text, numbers);
    return numbers;
}

// The lengths must match too. A stored 33.3333 comes back as 33.333, which is 0.0003 off and
// counts as the same.
bool areSame(const std::vector<double>& a, const std::vector<double>& b) {  // the record's distances were rounded for a text
    return std::ranges::equal(a, b, [](double x, double y) { return std::abs(x - y) < 0.001; });
}

// A record holds 100 distances. If it comes full and the group has 120, the last 20 are taken from
// the group, so reading and writing back loses none. A list of 99 is taken as it is, since a
// caller may have shortened it.
std::vector<double> completed(std::span<const double> given, const std::string& now) {  // by those that a full list had no room for
    std::vector<double> all(given.begin(), given.end());
    if (const std::vector<double> before = numbersOf(now);
        given.size() == std::extent_v<decltype(dotBoltShape_t::x)> && before.size() > all.size())
        all.insert(all.end(), before.begin() + all.size(), before.end());
    return all;
}

// A circle uses the same two texts as the other shapes: the number of bolts goes where the x
// distances are, the diameter where the y distances are. writePattern reads them back in that way.
bool setPattern(const dotBoltShape_t& record, int shape, coBolt_c& bolts) {
    const auto x = dotPart(record.x, record.xCount), y = dotPart(record.y, record.yCount);
    const double circle[] = {record.boltCount, record.diameter};
    const bool isCircle = shape == BOLTS_IN_CIRCLE;
    if (!dotAreNumbers(x) || !dotAreNumbers(y) || (isCircle && !dotAreNumbers(circle))) return false;
    const db_bolt_s& now = bolts.Record();
    const std::string xText = isCircle ? textOf({circle, 1}) : textOf(completed(x, now.distX)),
                      yText = isCircle ? textOf({circle + 1, 1}) : textOf(completed(y, now.distY));
    // SetShape is skipped only if the shape and both texts are unchanged and the group already has
    // positions.
    const bool isSame = shape == now.shape && !now.positions.empty() && areSame(numbersOf(now.distX), numbersOf(xText)) &&
                        areSame(numbersOf(now.distY), numbersOf(yText));
    return isSame || bolts.SetShape(shape, xText, yText);  // bolts that were moved one by one stay where they are
}

// Distances beyond the 100 places are left out, and the count tells only those written.
// completed() puts the others back when such a list returns.
int writeList(const std::string& text, double (&list)[100]) {
    const std::vector<double> numbers = numbersOf(text);
    const size_t count = std::min(numbers.size(), std::size(list));
    std::copy_n(numbers.begin(), count, list);
    return int(count);
}

// Fills only the fields of the given shape; those of the other kind keep what the caller had in
// them.
void writePattern(const db_bolt_s& bolts, int shape, dotBoltShape_t& record) {
    if (shape != BOLTS_IN_CIRCLE) {
        record.xCount = writeList(bolts.distX, record.x);
        record.yCount = writeList(bolts.distY, record.y);
        return;
    }
    const std::vector<double> count = numbersOf(bolts.distX), diameter = numbersOf(bolts.distY);
    record.boltCount = count.empty() ? 0 : count.front();
    record.diameter = diameter.empty() ? 0 : diameter.front();
}

// --- Between the record and the group ----------------------------------------------------------------------

std::optional<Ids_t> partsOf(const dotBoltGroup_t& record) {
    // The order is kept by writeParts: first boltedTo, then toBeBolted, then the others. Too many
    // others give an empty result, which the callers refuse, rather than a shortened list.
    Ids_t parts{record.boltedTo.id, record.toBeBolted.id};
    if (record.otherCount > int(std::size(record.others))) return {};
    const auto others = dotPart(record.others, record.otherCount);
    parts.insert(parts.end(), others.begin(), others.end());
    return parts;
}

// Changes the group object in memory only; on false the callers return before Insert or Modify.
bool setAttributes(const dotBoltGroup_t& record, coBolt_c& bolts) {
    const double sizes[] = {record.size,  record.studLength,  record.cutLength,   record.extraLength,    record.tolerance, record.slotX,
                            record.slotY, record.planeOffset, record.depthOffset, record.rotationOffset, record.first.x,   record.second.x};
    // The tolerance may be negative as long as a hole remains: size 20 with -2 gives 18, with -20
    // it is refused.
    if (!dotAreNumbers(sizes) || !dotAreNumbers({&record.startOffset.x, 6}) || record.size <= 0 || record.size + record.tolerance <= 0)
        return false;
    db_bolt_s& data = bolts.Record();
    data.size = record.size;
    data.hole = record.size + record.tolerance;
    // An empty standard keeps the one that the group has: the user's for new bolts, the stored one
    // for existing ones.
    if (const std::string standard = dotRead(record.standard); !standard.empty()) data.standard = tools::CutUtf8(standard, 31);
    data.assemblyType = record.site;
    data.threadIn = record.threadInMaterial;
    data.cutLength = data.perfLength = record.cutLength;
    // Both lengths share one field of the model, so it depends on the kind of bolt which one is
    // taken.
    data.extraLength = bolts.IsStud() ? record.studLength : record.extraLength;
    data.slotX = record.slotX;
    data.slotY = record.slotY;
    data.place.plane = record.plane;
    data.place.planeOffset = record.planeOffset;
    data.place.depth = record.depth;
    data.place.depthOffset = record.depthOffset;
    data.place.rotation = record.rotation;
    data.place.rotationOffset = record.rotationOffset;
    data.place.d1 = {record.startOffset.x, record.startOffset.y, record.startOffset.z};
    data.place.d2 = {record.endOffset.x, record.endOffset.y, record.endOffset.z};
    data.connectAssemblies = record.connectAssemblies;
    // The low five bits of slots come from the record; higher ones are saved before SetHoles and
    // put back after it. With 0x23, the 0x20 is kept.
    const int beyondFifthPart = data.slots & ~0x1f;
    bolts.SetHoles(record.slotted);
    data.slots |= beyondFifthPart;
    bolts.SetBoltItems(record.hasBolts != 0, record.items);
    // Read in a statement of its own so that a wrong hole type doesn't keep a wrong rotation from
    // being logged.
    const bool isRotation = readCode(slotRotations, record.rotateSlots, data.slotDirection, "Rotate Slots");
    return readCode(holeTypes, record.holeType, data.slotType, "Hole Type") && isRotation;
}

bool setPoints(const dotBoltGroup_t& record, coBolt_c& bolts) {
    // The six numbers are the coordinates of first and second, which must lie next to each other
    // in the record.
    return dotAreNumbers({&record.first.x, 6}) && bolts.SetPoints(record.first, record.second);
}

void writeAttributes(const coBolt_c& bolts, dotBoltGroup_t& record) {
    const db_bolt_s& data = bolts.Record();
    record.size = data.size;
    // The model keeps the diameter of the hole, the record the difference: a hole of 22 for size
    // 20 gives 2. setAttributes adds it again.
    record.tolerance = data.hole - data.size;
    dotWrite(record.standard, data.standard);
    record.site = data.assemblyType;
    record.threadInMaterial = data.threadIn;
    record.cutLength = std::max(data.perfLength, data.cutLength);  // connections have set only one of them
    record.extraLength = data.extraLength;
    record.slotX = data.slotX;
    record.slotY = data.slotY;
    record.plane = data.place.plane;
    record.planeOffset = data.place.planeOffset;
    record.depth = data.place.depth;
    record.depthOffset = data.place.depthOffset;
    record.rotation = data.place.rotation;
    record.rotationOffset = data.place.rotationOffset;
    record.startOffset = {data.place.d1[0], data.place.d1[1], data.place.d1[2]};
    record.endOffset = {data.place.d2[0], data.place.d2[1], data.place.d2[2]};
    record.connectAssemblies = data.connectAssemblies;
    bolts.GetHoles(record.slotted);
    bool hasBolts = false;
    bolts.GetBoltItems(hasBolts, record.items);
    record.hasBolts = hasBolts;
    // What follows is for studs only, so fields for all bolts belong above this line. Studs report
    // their length from the shared field and no bolt items.
    if (!bolts.IsStud()) return;
    record.studLength = data.extraLength;
    std::ranges::fill(record.items, 0);
}

// The reverse of partsOf. A group without parts leaves the fields as they were.
void writeParts(const Ids_t& parts, dotBoltGroup_t& record) {
    if (parts.empty()) return;
    record.boltedTo.id = parts[0];
    // The index is 0 or 1: a group with a single part names it in both fields, and otherCount
    // becomes 0. With five parts, three go to the others; those without a place are left out.
    record.toBeBolted.id = parts[parts.size() > 1];
    record.otherCount = int(std::clamp<size_t>(parts.size(), 2, 2 + std::size(record.others))) - 2;
    std::copy_n(parts.begin() + std::min<size_t>(parts.size(), 2), record.otherCount, record.others);
}

// The count starts at 0 and grows with each bolt until the arrays are full; further bolts are not
// told.
void writePositions(int id, dotBoltGroup_t& record) {
    record.positionCount = 0;
    for (const model::BoltPlace_s& place : models().GetBoltPositions(id)) {
        if (record.positionCount == int(std::size(record.x))) break;
        const int i = record.positionCount++;
        record.x[i] = place.at.x;
        record.y[i] = place.at.y;
        record.z[i] = place.at.z;
    }
}

// --- Operations --------------------------------------------------------------------------------------------

bool setAll(const Ids_t& parts, const dotBoltShape_t& shape, const dotBoltGroup_t& record, coBolt_c& bolts) {
    // Each step tells its own reason for refusing. The pattern is compared with what the group
    // holds at this moment, so an existing group must have been selected before.
    if (!bolts.SetParts(parts)) return dotRefuse("it bolts parts, and one of these is none");
    if (!setPoints(record, bolts)) return dotRefuse("its points lie in one place, or a coordinate is no number");
    if (!setPattern(shape, shapeOf(record), bolts)) return dotRefuse("its distances, or the number and circle of its bolts, make no group");
    return setAttributes(record, bolts) || dotRefuse("its size or hole is 0 or less, or a value is no number or unknown code");
}

// Called after the group is in the model. It only gives a notice, and the call still succeeds.
// Sizes are compared exactly, so 20.1 is not found among 20 and 24.
void noticeCatalog(const db_bolt_s& bolts) {  // without an entry they have neither length nor weight
    catalogs::BoltCatalog_i& catalog = *catalogs::BoltCatalog_i::Get();
    const std::vector<double> sizes = catalog.GetSizes(bolts.standard);
    if (sizes.empty())
        dotNotice("the catalog has no bolts " + dotQuoted(bolts.standard));
    else if (!std::ranges::count(sizes, bolts.size))
        dotNotice("the catalog has no bolts " + dotQuoted(bolts.standard) + " of " + tools::ShortestNumber(bolts.size) + " mm");
}

void noticeUse(int id) {  // they stay, as the parts may follow, but the workshop would get them
    // The identity transformation makes the global system the current one while the stacks are
    // looked at, whatever system the caller works in. A stack with 0 parts is a bolt that misses
    // them all.
    const geometry::SystemScope global{geoTransformation_t()};
    const auto useless = std::ranges::count(StacksOf(id), 0, &BoltStack_s::parts);
    if (useless) dotNotice("bolts that go through none of their parts: " + std::to_string(useless));
}

int createBolts(dotBoltShape_t& shape, dotBoltGroup_t& record) {
    const std::optional<Ids_t> parts = partsOf(record);
    if (!parts) return dotRefuse("it has more parts than places for them");
    // Written as "not at least" so that a distance that is NaN is refused too; "less than" would
    // let it pass.
    if (!(geometry::Distance(record.first, record.second) >= shortestGroup)) return dotRefuse("its two points lie in one place");
    const dotSetObjectLabel label(record.head);
    coBolt_c bolts;
    // Must come before setAll, or the user's defaults would overwrite the values of the record.
    dia_screw_new_bolt_record(bolts.Record());  // what the record doesn't tell is as the user has it
    if (!setAll(*parts, shape, record, bolts) || !bolts.Insert()) return 0;
    noticeCatalog(bolts.Record());
    noticeUse(bolts.GetId());
    // Only after Insert does the group have its identity, which goes back to the caller in the
    // head.
    dotReadHead(bolts, record.head.object);
    return 1;
}

int modifyBolts(dotBoltShape_t& shape, dotBoltGroup_t& record) {
    dotFindType(record.head);
    coBolt_c bolts;
    const std::optional<Ids_t> parts = partsOf(record);
    if (!parts) return dotRefuse("it has more parts than places for them");
    if (dotIsObjectLocked(record.head.object.id)) return dotRefuse("the bolts are locked");
    // Loads the stored group, which setAll then changes. Without it there would be no old
    // distances to compare or complete, and no higher slot bits to keep.
    if (!bolts.Select(record.head.object.id)) return dotRefuse("there are no such bolts");
    if (!setAll(*parts, shape, record, bolts) || !bolts.Modify()) return 0;
    noticeCatalog(bolts.Record());
    noticeUse(bolts.GetId());
    return 1;
}

int selectBolts(dotBoltShape_t& shape, dotBoltGroup_t& record) {
    dotFindType(record.head);
    coBolt_c bolts;
    if (!bolts.Select(record.head.object.id)) return dotRefuse("there are no such bolts");
    dotReadHead(bolts, record.head.object);
    writeParts(bolts.GetParts(), record);
    bolts.GetPoints(record.first, record.second);
    writeAttributes(bolts, record);
    writePositions(bolts.GetId(), record);
    // The pattern is read by the shape that the record's head or shape field tells, not by the
    // shape stored in the group.
    writePattern(bolts.Record(), shapeOf(record), shape);
    // Both codes are tried, as in setAttributes. If one is unknown the result is 0, though the
    // other fields have been filled by then.
    const bool isRotation = writeCode(slotRotations, bolts.Record().slotDirection, record.rotateSlots, "Rotate Slots");
    return writeCode(holeTypes, bolts.Record().slotType, record.holeType, "Hole Type") && isRotation;
}

}  // namespace

int dotExportCreateBoltGroup(dotBoltShape_t* shape, dotBoltGroup_t* bolts) { return dotServeModel(createBolts, shape, bolts); }
int dotExportModifyBoltGroup(dotBoltShape_t* shape, dotBoltGroup_t* bolts) { return dotServeModel(modifyBolts, shape, bolts); }
int dotExportSelectBoltGroup(dotBoltShape_t* shape, dotBoltGroup_t* bolts) { return dotServeModel(selectBolts, shape, bolts); }

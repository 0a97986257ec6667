/*
 * Creates, modifies and reads reinforcement for .NET callers: single bars, groups, strands and
 * splices. For the first three, a set function copies a record into a bar object and a read
 * function does the reverse, while shared helpers handle creating, opening and storing. Points
 * travel inside the record when they fit and through the client's list otherwise, and both sides
 * make that choice by the same limits. Splices work on two existing bars and also have their laps
 * made or undone, in an order that matters when the bars change.
 */
#include "openapi/model/rebar_exports.h"

#include <cstdio>

#include "dialogs/reinforcement/rebar_values.h"
#include "geometry/vector_math.h"
#include "model/operations/splice_laps.h"

namespace {

using Points_t = std::vector<Vector_c>;

constexpr int mostPolygons = 1000, mostInlinePoints = 99;
constexpr double mostBars = 10'000;

// A code outside the range is reported and replaced by the usual one, so it doesn't make the call
// fail: spacing type 9 becomes 0.
int knownCode(int code, int first, int last, int usual, const char* what) {
    if (code >= first && code <= last) return code;
    std::printf("Error, the %s type of the rebar is not defined.\n", what);
    return usual;
}

// --- Polygons ----------------------------------------------------------------------------------------------

template <class Record>
bool fitsInline(const Record& record, int capacity) {
    // Reading and writing both ask this, so the two counts in the record alone tell where the
    // points are. Both have to be set before it is called.
    return record.polygonCount <= capacity && record.pointCount <= mostInlinePoints;
}

// `stride`: the distance of two polygons in the record.
template <class Record>
std::vector<Points_t> polygonsOf(const Record& record, int capacity, int stride) {  // empty: there are none, or not as many as it says
    const int count = record.polygonCount, each = record.pointCount;
    const bool isInline = fitsInline(record, capacity);
    const Points_t list = isInline ? Points_t() : dotTakeClientPoints(record.base.client);
    // The check of each comes before the division. With 3 polygons of 4 points, a list of 11 gives
    // 11 / 4 = 2 and is refused, while 12 or more will do.
    if (count < 1 || count > mostPolygons || each < 1 || (!isInline && list.size() / each < size_t(count))) return {};
    std::vector<Points_t> polygons(count);
    for (int p = 0; p < count; ++p)
        for (int i = 0; i < each; ++i) {
            // Inline polygons start a stride apart, those in the list follow each other without
            // gaps. With a stride of 99, point 5 of polygon 2 is at 2 * 99 + 5 = 203, counted from
            // 0.
            const int at = p * stride + i;
            polygons[p].push_back(isInline ? Vector_c{record.x[at], record.y[at], record.z[at]} : list[size_t(p) * each + i]);
            if (!dotAreNumbers({&polygons[p].back().x, 3})) return {};
        }
    return polygons;
}

// The counterpart of polygonsOf. It expects polygonCount times pointCount points, one polygon
// after the other, and both counts already in the record.
template <class Record>
void writePolygons(const Points_t& points, Record& record, int capacity, int stride) {
    if (!fitsInline(record, capacity)) return dotPutClientPoints(record.base.client, points);
    for (int p = 0; p < record.polygonCount; ++p)
        for (int i = 0; i < record.pointCount; ++i) {
            const Vector_c& point = points[size_t(p) * record.pointCount + i];
            const int at = p * stride + i;
            record.x[at] = point.x;
            record.y[at] = point.y;
            record.z[at] = point.z;
        }
}

// Polygons count from 1 in the bar object. A single polygon doesn't say how the bars are
// distributed, so a second one is made from start to end, unless the object already runs between
// those ends within 0.001.
bool setPolygons(const std::vector<Points_t>& polygons, const Vector_c& start, const Vector_c& end, coRebar_c& bars) {
    for (size_t i = 0; i < polygons.size(); ++i)
        if (!bars.SetPolygon(int(i) + 1, polygons[i])) return false;
    if (polygons.size() != 1) return true;
    Vector_c a, b;
    // These are the ends the object has now, so a modification that leaves them alone doesn't
    // replace its path by a straight line.
    const bool isSame = bars.GetDistribution(a, b) && geometry::Distance(a, start) < 0.001 && geometry::Distance(b, end) < 0.001;
    return isSame || (dotAreNumbers({{start.x, start.y, start.z, end.x, end.y, end.z}}) &&
                      bars.SetPolygon(2, {start, end}));  // the same ends may stand on an arc
}

void writeDistribution(const coRebar_c& bars, Vector_c& start, Vector_c& end) {
    // Zeroed first, so that a bar without a distribution doesn't return what the caller had there.
    start = end = {};
    bars.GetDistribution(start, end);
}

// --- Groups ------------------------------------------------------------------------------------------------

constexpr int groupCapacity = 10, groupStride = 99;

// Combines the number of polygons and the form in the record into one form of the group. One
// polygon with form 1 gives 5, three with form 2 give 3, and readGroup turns these back into 1 and
// 2. For the other forms the polygon count says enough, and 0 is read back.
int formOf(const dotRebarGroup_t& record) {  // -1: none
    switch (record.polygonCount) {
        case 1: return record.form == 0 ? 0 : record.form == 1 ? 5 : -1;
        case 2: return 1;
        case 3: return record.form == 2 ? 3 : 2;
        default: return record.polygonCount > 3 ? 4 : -1;
    }
}

dotSpacings_t spacingsIn(dotRebarGroup_t& record) { return {record.spacingCount, record.repeats, record.spacings}; }

// Type 1 takes a packed list, which is expanded first; other types take the values as they stand.
bool setSpacings(dotRebarGroup_t& record, coRebarGroup_c& group) {
    const int type = knownCode(record.spacingType, 0, 7, 0, "spacing");
    const auto given = dotPart(record.spacings, record.spacingCount);
    const auto list = type == 1 ? dotExpandSpacings(spacingsIn(record)) : std::vector<double>(given.begin(), given.end());
    if (!list || !dotAreNumbers(*list)) return false;
    // For type 2 the first value is the number of bars, not a distance, so it has to lie between 1
    // and 10000.
    if (type == 2 && (list->empty() || !(list->front() >= 1 && list->front() <= mostBars))) return false;
    return group.SetSpacingType(type) && group.SetSpacings(*list) && group.SetExcludeType(knownCode(record.exclude, 1, 4, 1, "exclude"));
}

bool setGroup(dotRebarGroup_t& record, coRebarGroup_c& group) {
    const std::vector<Points_t> polygons = polygonsOf(record, groupCapacity, groupStride);
    if (polygons.empty()) return dotRefuse("it has no polygons, or a coordinate is no number");
    // The chain stops at the first step that fails. Form and polygon count are set before the
    // polygons themselves.
    return group.SetForm(formOf(record)) && group.SetPolygonCount(record.polygonCount) &&
           setPolygons(polygons, record.start, record.end, group) && dotSetRebarValues(record.base, group) &&
           dotSetRebarHooks(record.startHook, record.endHook, group) &&
           (setSpacings(record, group) || dotRefuse("its spacings make no bars"));
}

// Fails when the group has no spacings or they can't be packed into the record.
bool readSpacings(const coRebarGroup_c& group, dotRebarGroup_t& record) {
    record.spacingType = knownCode(group.GetSpacingType(), 0, 7, 0, "spacing");
    std::vector<double> list = record.spacingType == 2 ? std::vector<double>{double(group.GetBarCount())} : group.GetSpacings();
    // Types other than 1 report just their first value: 200, 200, 200 becomes 200.
    if (record.spacingType != 1 && !list.empty()) list.resize(1);
    return dotPackSpacings(list, spacingsIn(record)) && !list.empty();
}

bool readGroup(const coRebarGroup_c& group, dotRebarGroup_t& record) {
    if (!dotReadRebar(group, record.base)) return false;
    const Points_t points = group.GetPolygonPoints();
    if (points.empty()) return false;
    dotReadRebarHooks(group, record.startHook, record.endHook);
    record.polygonCount = group.GetPolygonCount();
    // The polygons are taken to have equally many points: 24 points in 3 polygons give 8 each.
    record.pointCount = int(points.size()) / record.polygonCount;
    writePolygons(points, record, groupCapacity, groupStride);
    // The result is kept until the end, so the remaining fields are filled even when the spacings
    // fail.
    const bool areSpaced = readSpacings(group, record);
    writeDistribution(group, record.start, record.end);
    record.exclude = knownCode(group.GetExcludeType(), 1, 4, 1, "exclude");
    record.kind = group.GetKind();
    record.form = group.GetForm() == 5 ? 1 : group.GetForm() == 3 ? 2 : 0;
    return areSpaced;
}

int createGroup(dotRebarGroup_t& record) {
    // The kind in the record decides which group object the creator makes; its ownership passes to
    // the shared helper.
    return dotCreateRebar(std::unique_ptr<coRebarGroup_c>(model::GetCoCreatorInterface()->CreateRebarGroup(record.kind)), record, setGroup);
}
int modifyGroup(dotRebarGroup_t& record) {
    if (!dotModifyRebar(record, setGroup)) return 0;
    // Reads the stored group anew and hands its points back through the client's list, even where
    // they would fit in the record. If it can't be opened, the modification still counts as done.
    if (const auto group = dotOpenRebar<coRebarGroup_c>(record.base.head.object.id))
        dotPutClientPoints(record.base.client, group->GetPolygonPoints());
    return 1;
}
int selectGroup(dotRebarGroup_t& record) { return dotSelectRebar(record, readGroup); }

// --- Single bars -------------------------------------------------------------------------------------------

bool setBar(dotSingleRebar_t& record, coRebar_c& bar) {
    const Points_t points =
        record.pointCount > mostInlinePoints ? dotTakeClientPoints(record.base.client) : dotReadPoints(record.pointCount, record.points);
    // The empty check has to come first, as the next one takes the address of the first point.
    // That one reads the points as a run of doubles, three for each.
    if (points.empty() || !dotAreNumbers({&points[0].x, 3 * points.size()}))
        return dotRefuse("it has no points, or a coordinate is no number");
    return dotSetRebarValues(record.base, bar) && bar.SetPolygon(1, points) && dotSetRebarHooks(record.startHook, record.endHook, bar);
}

// Accepts a bar without points, which readBar refuses. The applied attributes need this, since
// they describe a bar that has no shape yet.
bool readAnyBar(const coRebar_c& bar, dotSingleRebar_t& record) {
    if (!dotReadRebar(bar, record.base)) return false;
    const Points_t points = bar.GetPolygonPoints();
    dotReadRebarHooks(bar, record.startHook, record.endHook);
    record.pointCount = int(points.size());
    if (record.pointCount > mostInlinePoints)
        dotPutClientPoints(record.base.client, points);
    else
        dotWritePoints(points, record.points);
    return true;
}
bool readBar(const coRebar_c& bar, dotSingleRebar_t& record) { return readAnyBar(bar, record) && record.pointCount > 0; }

int createBar(dotSingleRebar_t& record) { return dotCreateRebar(std::make_unique<coRebar_c>(), record, setBar); }
int modifyBar(dotSingleRebar_t& record) { return dotModifyRebar(record, setBar); }
int selectBar(dotSingleRebar_t& record) { return dotSelectRebar(record, readBar); }

// Fills a temporary bar from the attributes of the dialog and reads it like a stored one; nothing
// is inserted into the model.
int selectAppliedBar(dotSingleRebar_t& record) {
    dia_rebar_attr_t applied = diaGetSingleRebarAttributes();
    diaSetRebarEnables(applied, 1);
    coRebar_c bar;
    return diaWriteRebar(applied, bar) && readAnyBar(bar, record);
}

// --- Strands -----------------------------------------------------------------------------------------------

constexpr int strandCapacity = 20;

bool setUnbonding(const dotRebarStrand_t& record, coRebarStrand_c& strands) {
    std::vector<db_unbonding_s> rows;
    for (size_t i = 0; i < dotPart(record.strands, record.unbondingCount).size(); ++i) {
        // One row is gathered from five parallel arrays: the strand and its four lengths.
        rows.push_back({record.strands[i], record.fromStart[i], record.middleToStart[i], record.middleToEnd[i], record.fromEnd[i]});
        // Checks four doubles from a onward, so a, b, c and d have to stay next to each other in
        // the row.
        if (!dotAreNumbers({&rows.back().a, 4})) return false;
    }
    return strands.SetUnbonding(rows);
}

bool setStrands(dotRebarStrand_t& record, coRebarStrand_c& strands) {
    if (record.polygonCount) {  // else they stay where they are
        // The stride is the point count itself, so inline polygons are packed: with 4 points each,
        // point 1 of polygon 2 is at 9, counted from 0.
        const std::vector<Points_t> polygons = polygonsOf(record, strandCapacity, record.pointCount);
        if (polygons.empty() || !strands.SetPolygonCount(record.polygonCount)) return false;
        if (!setPolygons(polygons, record.start, record.end, strands)) return false;
    }
    // When the record brought no polygons, the object has to have some already. Modifying can
    // therefore leave them out, but creating can't.
    return strands.GetPolygonCount() > 0 && dotSetRebarValues(record.base, strands) && dotAreNumbers({&record.tension, 1}) &&
           strands.SetTension(record.tension) && setUnbonding(record, strands);
}

bool readStrands(const coRebarStrand_c& strands, dotRebarStrand_t& record) {
    if (!dotReadRebar(strands, record.base)) return false;
    const Points_t points = strands.GetPolygonPoints();
    const std::vector<db_unbonding_s> rows = strands.GetUnbonding();
    record.polygonCount = strands.GetPolygonCount();
    // The rows go into fixed arrays below, so too many of them fail the call before any is
    // written.
    if (points.empty() || rows.size() > std::size(record.strands)) return false;
    // With several polygons the start and end in the record are left as they were.
    if (record.polygonCount == 1) writeDistribution(strands, record.start, record.end);
    record.pointCount = int(points.size()) / record.polygonCount;
    writePolygons(points, record, strandCapacity, record.pointCount);
    record.unbondingCount = int(rows.size());
    for (size_t i = 0; i < rows.size(); ++i) {
        record.strands[i] = rows[i].strand;
        record.fromStart[i] = rows[i].a;
        record.middleToStart[i] = rows[i].b;
        record.middleToEnd[i] = rows[i].c;
        record.fromEnd[i] = rows[i].d;
    }
    record.tension = strands.GetTension();
    return true;
}

int createStrands(dotRebarStrand_t& record) { return dotCreateRebar(std::make_unique<coRebarStrand_c>(), record, setStrands); }
// Needs the id of the father in the record; without it nothing is modified.
int modifyStrands(dotRebarStrand_t& record) { return record.base.father.id && dotModifyRebar(record, setStrands); }
int selectStrands(dotRebarStrand_t& record) { return dotSelectRebar(record, readStrands); }

// --- Splices -----------------------------------------------------------------------------------------------

bool findType(dotObjectHead_t& head) {
    dotObjectType_t type{};
    // Fills in the type of the head from its object. A type of 0 counts as a failure, as does an
    // object that can't be looked up.
    return dotGetDotType(head.object, type) && (head.type = type.type);
}

// Both bars have to exist with a known type before the splice object is touched; the first goes to
// input 0, the second to input 1.
bool setSplice(dotRebarSplice_t& record, coRebarSplice_c& splice) {
    return findType(record.first.head) && findType(record.second.head) && dotAreNumbers({{record.lapLength, record.offset}}) &&
           splice.SetInput(0, Ids_t{record.first.head.object.id}) && splice.SetInput(1, Ids_t{record.second.head.object.id}) &&
           splice.SetJointType(record.type) && splice.SetLapLength(record.lapLength) && splice.SetOffset(record.offset) &&
           splice.SetBarPositions(record.barPositions);
}

int createSplice(dotRebarSplice_t& record) {
    const dotSetObjectLabel label(record.head);
    coRebarSplice_c splice;
    if (!setSplice(record, splice) || !splice.Insert()) return 0;
    // Lapping goes by the id of the splice, which it has after the insertion.
    mopLapBars(splice.Record().id);
    dotReadHead(splice, record.head.object);
    return 1;
}

// Changing which bars are spliced takes three steps in order: undo the lap of the old pair, store
// the splice, lap the new pair. Changing bar 12 to 15 in the pair 11 and 12 runs all three; a new
// lap length alone skips the first.
int modifySplice(dotRebarSplice_t& record) {
    coRebarSplice_c splice;
    const int id = record.head.object.id;
    if (dotIsObjectLocked(id) || !splice.Select(id) || !findType(record.head)) return 0;
    const auto barsOf = [](const coRebarSplice_c& of) { return std::pair(of.Record().first, of.Record().second); };
    // Taken before setSplice overwrites the inputs, since the old pair can't be told from the
    // object afterwards.
    const auto before = barsOf(splice);
    if (!setSplice(record, splice)) return 0;
    // Runs before Modify, while the stored splice still names the old bars.
    if (barsOf(splice) != before) mopUnlapBars(id);
    if (!splice.Modify()) return 0;
    mopLapBars(id);
    return 1;
}

int selectSplice(dotRebarSplice_t& record) {
    coRebarSplice_c splice;
    if (!splice.Select(record.head.object.id)) return 0;
    dotReadHead(splice, record.head.object);
    // Local heads are used so that the bars in the record stay unchanged unless both types are
    // found. After that just id and type are copied, not the other data of the bars.
    dotObjectHead_t first{}, second{};
    first.object.id = splice.Record().first;
    second.object.id = splice.Record().second;
    if (!findType(first) || !findType(second)) return 0;
    record.first.head.object.id = first.object.id;
    record.first.head.type = first.type;
    record.second.head.object.id = second.object.id;
    record.second.head.type = second.type;
    record.type = splice.GetJointType();
    record.barPositions = splice.GetBarPositions();
    record.lapLength = splice.GetLapLength();
    record.offset = splice.GetOffset();
    return 1;
}

}  // namespace

int dotExportCreateSingleRebar(dotSingleRebar_t* bar) { return dotServeModel(createBar, bar); }
int dotExportModifySingleRebar(dotSingleRebar_t* bar) { return dotServeModel(modifyBar, bar); }
int dotExportSelectSingleRebar(dotSingleRebar_t* bar) { return dotServeModel(selectBar, bar); }
int dotExportSelectSingleRebarApliedAttributes(dotSingleRebar_t* bar) { return dotServeModel(selectAppliedBar, bar); }
int dotExportCreateRebarGroup(dotRebarGroup_t* group) { return dotServeModel(createGroup, group); }
int dotExportModifyRebarGroup(dotRebarGroup_t* group) { return dotServeModel(modifyGroup, group); }
int dotExportSelectRebarGroup(dotRebarGroup_t* group) { return dotServeModel(selectGroup, group); }
int dotExportCreateRebarStrand(dotRebarStrand_t* strands) { return dotServeModel(createStrands, strands); }
int dotExportModifyRebarStrand(dotRebarStrand_t* strands) { return dotServeModel(modifyStrands, strands); }
int dotExportSelectRebarStrand(dotRebarStrand_t* strands) { return dotServeModel(selectStrands, strands); }
int dotExportCreateRebarSplice(dotRebarSplice_t* splice) { return dotServeModel(createSplice, splice); }
int dotExportModifyRebarSplice(dotRebarSplice_t* splice) { return dotServeModel(modifySplice, splice); }
int dotExportSelectRebarSplice(dotRebarSplice_t* splice) { return dotServeModel(selectSplice, splice); }

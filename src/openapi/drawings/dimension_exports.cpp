#include "openapi/drawings/dimension_exports.h"

#include <cmath>

#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/dimension_line.h"

namespace {

drawings::Drawings_i& plana() { return dotGrLibrary(); }
constexpr int straight = 1;
constexpr int singleOrder[] = {1, 2, 5, 3, 8, 4, 6, 9, 7}, setOrder[] = {1, 2, 3, 8, 4, 5, 6, 9, 7};
constexpr int freshOrder[] = {3, 8, 4, 6, 9, 7}, firstTags[] = {3, 8, 4}, lastTags[] = {6, 9, 7}, commonTags[] = {5, 1, 2};

void readTags(std::span<const int> places, const drDimensionBase_c& dimension, dotGrDimensionTags_t& tags) {
    for (const int place : places) tags[size_t(place)] = dotGrReadDimensionTag(dimension, place);
}
bool writeTags(std::span<const int> places, const dotGrDimensionTags_t& tags, drDimensionBase_c& dimension) {
    bool isDone = true;
    for (const int place : places) isDone &= dotGrWriteDimensionTag(tags[size_t(place)], dimension, place);
    return isDone;
}

Vector_c startOf(const drDimension_s& d) { return d.points.empty() ? Vector_c() : d.points.front(); }
Vector_c endOf(const drDimension_s& d) { return d.points.empty() ? Vector_c() : d.points.back(); }

// What a new one looks like: as the saved file says, and the record over it.
std::unique_ptr<drStraightDimension_c> makePattern(const dotGrDimensionAttributes_t& attributes, grclaDimensionSetBase_c* set = nullptr) {
    std::unique_ptr<drStraightDimension_c> pattern = plana().GetStraightDimension(0);
    pattern->SetCreationWord(attributes.creationWord);
    pattern->SetKind(straight);
    if (const std::string file = dotRead(attributes.file); !file.empty())
        plana().GetDimensionCreator()->LoadAttributes(file, *pattern, set);
    return pattern;
}

bool isLine(const Vector_c& direction, double distance) {
    return dotAreNumbers({&direction.x, 3}) && dotAreNumbers({&distance, 1}) && geometry::Length(direction) > 1e-9;
}

std::unique_ptr<grclaDimensionSetBase_c> create(int world, const std::vector<Vector_c>& points, const Vector_c& direction, double distance,
                                                const dotGrDimensionAttributes_t& attributes, const drDimension_s& looks) {
    auto set = plana().GetDimensionCreator()->CreateStraight(world, points, direction, distance, "", &looks, attributes.setFlag);
    if (!set) return nullptr;
    set->SetSetFlag(attributes.setFlag != 0);
    dotGrGiveLooks(*set, dotRead(attributes.file), looks);
    return set;
}

// All dimensions of a chain stay in one line. Below 0 it lies on the other side.
void moveLine(int set, const Vector_c& direction, double distance) {
    const Vector_c up = geometry::Normalised(distance < 0 ? -direction : direction);
    bool hasTurned = false;
    const auto write = [&](const Vector_c& to) {
        for (const int id : plana().GetMembers(set))
            if (const auto dimension = plana().GetStraightDimension(id)) {
                drDimension_s& d = dimension->Fields();
                hasTurned |= geometry::Distance(d.direction, up) > 1e-9;
                d.direction = to;
                d.distance = std::abs(distance);
                dimension->Modify();
            }
    };
    write(up);
    if (hasTurned) {
        write(-up);  // to flip a set places its line anew; linked ones can't be flipped
        if (!plana().FlipDimensionSet(set, nullptr)) write(up);
    }
    drawings::takeLinkedAlong(set);
}

void hide(const drObject_c& object, int request) {
    if (request) dotGrHideObject(object.GetId(), object.GetViewId(), request);
}

// --- Single dimensions -------------------------------------------------------------------------------------

void tell(const drStraightDimension_c& dimension, dotGrStraightDimension_t& out) {
    const drDimension_s& d = dimension.Fields();
    out.start = startOf(d);
    out.end = endOf(d);
    out.direction = d.direction;
    out.distance = d.distance;
    dotWrite(out.value, plana().FormatDimension(d, drToldLength(d)));
    dotGrReadDimensionAttributes(d, out.attributes);
    if (const auto set = plana().GetDimensionSet(d.set)) out.attributes.setFlag = set->GetSetFlag();
    out.visibility = dotGrReadVisibility(dimension);
    out.exaggeration = dotGrReadExaggeration(d);
}

bool answer(dotGrStraightDimension_t& record, const dotGrDimensionTags_t& tags) {
    dotGrDimensionTags_t now;
    if (const auto dimension = plana().GetStraightDimension(record.head.object.id)) readTags(freshOrder, *dimension, now);
    dotGrPushTags(singleOrder, tags);
    dotGrPushTags(freshOrder, now);
    return true;
}

bool insert(dotGrStraightDimension_t& record) {
    dotGrDimensionTags_t tags;
    const int world = dotGrViewIdToWorld(record.head.view.id);
    const bool areTagsSent = dotGrPopTags(singleOrder, tags);
    if (!areTagsSent || !world || !isLine(record.direction, record.distance) || !dotAreNumbers({&record.start.x, 6})) return false;
    const auto pattern = makePattern(record.attributes);
    drDimension_s& looks = pattern->Fields();
    if (!dotGrWriteDimensionAttributes(record.attributes, looks) || !dotGrWriteExaggeration(record.exaggeration, looks)) return false;
    const auto set = create(world, {record.start, record.end}, record.direction, record.distance, record.attributes, looks);
    const auto made = set && set->Count() ? plana().GetStraightDimension(set->GetDimensions().back()) : nullptr;
    if (!made) return false;
    writeTags(singleOrder, tags, *made);
    made->Modify();
    hide(*made, record.visibility.request);
    dotGrFillObjectIdentifiers(record.head, *made);
    record.set.id = set->GetId();
    tell(*made, record);
    return answer(record, tags);
}

bool modify(dotGrStraightDimension_t& record) {
    dotGrDimensionTags_t tags;
    dotGrPopTags(singleOrder, tags);
    const auto dimension = dotGrFind<drStraightDimension_c>(record.head);
    if (!dimension || !isLine(record.direction, record.distance)) return false;
    drDimension_s& d = dimension->Fields();
    if (!dotGrWriteDimensionAttributes(record.attributes, d) || !dotGrWriteExaggeration(record.exaggeration, d) ||
        !writeTags(singleOrder, tags, *dimension) || !dimension->Modify())
        return false;
    hide(*dimension, record.visibility.request);
    if (record.distance != d.distance || !(record.direction == d.direction))  // a chain stays in one line
        moveLine(d.set, record.direction, record.distance);
    if (const auto set = plana().GetDimensionSet(d.set); set && set->GetSetFlag() != (record.attributes.setFlag != 0)) {
        set->SetSetFlag(record.attributes.setFlag != 0);
        if (!set->Modify()) return false;
    }
    dimension->Select();
    tell(*dimension, record);
    return answer(record, tags);
}

bool select(dotGrStraightDimension_t& record) {
    const auto dimension = dotGrFind<drStraightDimension_c>(record.head);
    if (!dimension) return false;
    dotGrFillObjectIdentifiers(record.head, *dimension);
    record.set.id = dimension->GetSet();
    tell(*dimension, record);
    dotGrDimensionTags_t tags;
    readTags(commonTags, *dimension, tags);
    return answer(record, tags);
}

// --- Sets --------------------------------------------------------------------------------------------------

using Dimensions_t = std::vector<std::unique_ptr<drStraightDimension_c>>;
Dimensions_t dimensionsOf(const grclaDimensionSetBase_c& set) {
    Dimensions_t dimensions;
    for (const int id : set.GetDimensions())
        if (auto dimension = plana().GetStraightDimension(id)) dimensions.push_back(std::move(dimension));
    return dimensions;
}

bool tell(const grclaStraightDimensionSet_c& set, dotGrStraightDimensionSet_t& out) {
    const Dimensions_t dimensions = dimensionsOf(set);
    if (dimensions.empty()) return false;
    const drStraightDimension_c &first = *dimensions.front(), &last = *dimensions.back();
    dotGrFillObjectIdentifiers(out.head, first);
    out.head.object.id = set.GetId();
    out.direction = first.Fields().direction;
    out.distance = first.GetDistance();
    dotGrReadDimensionAttributes(first.Fields(), out.attributes);
    out.attributes.type = set.GetSubType();
    out.attributes.setFlag = set.GetSetFlag();
    out.firstReach = first.GetEndReach(1);
    out.lastReach = last.GetEndReach(2);
    out.visibility = dotGrReadVisibility(first);
    std::vector<Vector_c> points{startOf(first.Fields())};
    for (const auto& dimension : dimensions) points.push_back(endOf(dimension->Fields()));
    dotGrSetPointList(points);
    dotGrDimensionTags_t tags;
    readTags(firstTags, first, tags);
    readTags(lastTags, last, tags);
    readTags(commonTags, last, tags);
    dotGrPushTags(setOrder, tags);
    return true;
}

bool isSound(const dotGrStraightDimensionSet_t& record) {
    return dotAreNumbers({&record.firstReach, 2}) && record.firstReach >= 0 && record.lastReach >= 0 &&
           isLine(record.direction, record.distance);
}

// The ends of a chain have tags of their own, and the line may go on beyond them.
void writeEnds(const dotGrStraightDimensionSet_t& record, const dotGrDimensionTags_t& tags, const Dimensions_t& dimensions) {
    drStraightDimension_c &first = *dimensions.front(), &last = *dimensions.back();
    first.SetEndReach(record.firstReach, 1);
    last.SetEndReach(record.lastReach, 2);
    writeTags(firstTags, tags, first);
    writeTags(lastTags, tags, last);
    dotGrWriteExcludeFilter(record.attributes.excludeFilter, first.Fields());
}

bool insertSet(dotGrStraightDimensionSet_t& record) {
    dotGrDimensionTags_t tags;
    dotGrPopTags(setOrder, tags);
    const int world = dotGrViewIdToWorld(record.head.view.id);
    const std::vector<Vector_c> points = dotGrGetPointList();
    if (!world || !isSound(record) || points.size() < 2) return false;
    const auto pattern = makePattern(record.attributes);
    if (!dotGrWriteDimensionAttributes(record.attributes, pattern->Fields())) return false;
    const auto made = create(world, points, record.direction, record.distance, record.attributes, pattern->Fields());
    const Dimensions_t dimensions = made ? dimensionsOf(*made) : Dimensions_t();
    if (dimensions.empty()) return false;
    writeEnds(record, tags, dimensions);
    writeTags(commonTags, tags, *dimensions.back());
    for (const auto& dimension : dimensions) {
        dimension->Modify();
        hide(*dimension, record.visibility.request);
    }
    const auto set = plana().GetStraightDimensionSet(made->GetId());
    return set && tell(*set, record);
}

bool joinWith(dotGrStraightDimensionSet_t& record, std::vector<int32_t> others) {
    if (others.empty()) return true;
    others.push_back(record.head.object.id);
    const int joined = plana().JoinDimensionSets({others.begin(), others.end()});
    if (joined) record.head.object.id = joined;
    return joined != 0;
}

bool modifySet(dotGrStraightDimensionSet_t& record) {
    const auto set = dotGrFind<grclaStraightDimensionSet_c>(record.head);
    const Dimensions_t dimensions = set && isSound(record) ? dimensionsOf(*set) : Dimensions_t();
    if (dimensions.empty()) return false;
    dotGrDimensionTags_t tags;
    dotGrPopTags(setOrder, tags);
    std::vector<int32_t> others;
    dotGrPopIntList(others);

    const std::string file = dotRead(record.attributes.file);
    for (const auto& dimension : dimensions) {
        dimension->SetCreationWord(record.attributes.creationWord);
        drTag_s kept[std::size(freshOrder)];  // the file may have tags, too
        for (size_t i = 0; i < std::size(kept); ++i) kept[i] = dimension->GetTag(freshOrder[i]);
        if (!file.empty()) plana().GetDimensionCreator()->LoadAttributes(file, *dimension, nullptr);
        for (size_t i = 0; i < std::size(kept); ++i) dimension->SetTag(freshOrder[i], kept[i]);
        if (!dotGrWriteDimensionAttributes(record.attributes, dimension->Fields())) return false;
        writeTags(commonTags, tags, *dimension);
    }
    writeEnds(record, tags, dimensions);
    for (const auto& dimension : dimensions) {
        if (!dimension->Modify()) return false;
        hide(*dimension, record.visibility.request);
    }
    set->SetSubType(record.attributes.type);
    set->SetSetFlag(record.attributes.setFlag != 0);
    if (!set->Modify()) return false;
    moveLine(set->GetId(), dimensions.front()->Fields().direction, record.distance);
    const bool isJoined = joinWith(record, std::move(others));
    const auto now = dotGrFind<grclaStraightDimensionSet_c>(record.head);
    if (!now || !tell(*now, record)) return false;
    dotGrPushIntList({});
    return isJoined;
}

bool selectSet(dotGrStraightDimensionSet_t& record) {
    const auto set = dotGrFind<grclaStraightDimensionSet_c>(record.head);
    return set && tell(*set, record);
}

bool removeSet(dotGrStraightDimensionSet_t& record) {
    const auto set = dotGrFind<grclaStraightDimensionSet_c>(record.head);
    if (!set) return false;
    for (const int id : set->GetDimensions()) dotGrUnselect(id);
    dotGrUnselect(set->GetId());
    return plana().GetDimensionCreator()->DeleteSet(set->GetId());
}

constexpr dotGrRules_t rules{.hasLists = true, .illegal = "\"dotGrExportStraightDimensionHandler(): Illegal query type.\" && 0"};

// --- Saved attributes --------------------------------------------------------------------------------------

int readFile(dotGrDimensionAttributes_t& attributes) {
    const std::string file = dotRead(attributes.file);
    const auto pattern = makePattern({});
    pattern->SetCreationWord(attributes.creationWord);
    grclaStraightDimensionSet_c set;
    if (file.empty() || !plana().GetDimensionCreator()->LoadAttributes(file, *pattern, &set)) return 0;
    dotGrReadDimensionAttributes(pattern->Fields(), attributes);
    attributes.setFlag = set.GetSetFlag();
    dotGrDimensionTags_t tags;
    readTags(setOrder, *pattern, tags);
    const dotGrClientScope_c client(attributes.client);
    dotGrPushTags(setOrder, tags);
    return 1;
}

int tellFilters(const dotGrRecord_t& record) {
    const dotGrClientScope_c client(record.client);
    dotGrPushStringList(dotGrExcludeFilterNames());
    return 1;
}

}  // namespace

uint32_t dotGrExportStraightDimensionHandler(dotGrStraightDimension_t* dimension) {
    return dotGrServe(dimension, {.remove = dotGrDelete, .insert = insert, .modify = modify, .select = select, .rules = rules});
}
uint32_t dotGrExportStraightDimensionSetHandler(dotGrStraightDimensionSet_t* set) {
    return dotGrServe(set, {.remove = removeSet, .insert = insertSet, .modify = modifySet, .select = selectSet, .rules = rules});
}
uint32_t dotGrExportStraightDimensionSetAttributesHandler(dotGrDimensionAttributes_t* attributes) {
    return uint32_t(dotServe(readFile, attributes));
}
uint32_t dotGrExportStraightDimensionSetExcludePartsAccordingToFilter(const dotGrRecord_t* record) {
    return uint32_t(dotServe(tellFilters, record));
}

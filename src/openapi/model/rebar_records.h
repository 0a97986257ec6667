#pragma once

// What the records of all reinforcement begin with, and the steps that creating, changing and selecting it share.

#include <memory>
#include <optional>
#include <typeinfo>

#include "corpa/objects/co_creator.h"
#include "openapi/model/list_handlers.h"
#include "openapi/model/object_records.h"

struct dotReinforcement_t {
    dotObjectHead_t head;
    dotIdentifier_t father;  // a part; 0 none
    int32_t fatherType;      // told
    char reserved[92];
    char size[80], grade[80], name[80];
    int32_t number;  // of its class
    char prefix[80];
    int32_t startNumber;
    int32_t radiusCount, gap;
    double radii[99];
    double planeOffset;
    int32_t startOffsetType, gap2;
    double startOffset;
    int32_t endOffsetType, gap3;
    double endOffset;
    int32_t onPlaneCount, gap4;
    double onPlaneOffsets[99];
    dotClientId_t client;      // whose list of points holds those that the record has no room for
    double secondPlaneOffset;  // of groups and bent meshes
    int32_t creationMethod, gap5;
};
static_assert(sizeof(dotReinforcement_t) == 2328);

struct dotRebarHook_t {
    double angle, radius, length;
    int32_t shape, gap;
};

// The values of a record. False: the bars refuse one of them. What a list of the record has no room for stays as it is.
bool dotSetRebarFather(dotReinforcement_t&, coRebar_c&);  // with the creation method; also tells the type of the father
bool dotSetRebarPlane(const dotReinforcement_t&, coRebar_c&);
bool dotSetRebarOnPlaneOffsets(const dotReinforcement_t&, coRebar_c&);
bool dotSetRebarNames(const dotReinforcement_t&, coRebar_c&);                   // name, grade, numbers and class
bool dotSetRebarValues(const dotReinforcement_t&, coRebar_c&);                  // all but the father
bool dotSetRebarHooks(dotRebarHook_t& start, dotRebarHook_t& end, coRebar_c&);  // tells them as the catalog of bars completes them

bool dotReadRebar(const coRebar_c&, dotReinforcement_t&);
void dotReadRebarHooks(const coRebar_c&, dotRebarHook_t& start, dotRebarHook_t& end);

// Spacings, equal ones that follow each other as one entry. `count` is their number in full.
struct dotSpacings_t {
    int32_t& count;
    int32_t (&repeats)[99];
    double (&values)[99];
};
bool dotPackSpacings(const std::vector<double>&, const dotSpacings_t&);  // false: only the first 99 entries found a place
std::optional<std::vector<double>> dotExpandSpacings(const dotSpacings_t&);

// Stored reinforcement of just that class.
template <class Object>
std::unique_ptr<Object> dotOpenRebar(int id) {
    std::unique_ptr<coCommonObject_c> object(id < 11 ? nullptr : model::GetCoCreatorInterface()->CreateFromObject(id));
    const bool fits = object && typeid(*object) == typeid(Object);
    return std::unique_ptr<Object>(fits ? static_cast<Object*>(object.release()) : nullptr);
}

template <class Object, class Record>
int dotCreateRebar(std::unique_ptr<Object> bars, Record& record, bool (*set)(Record&, Object&)) {
    const dotSetObjectLabel label(record.base.head);
    if (!bars || !dotSetRebarFather(record.base, *bars) || !set(record, *bars)) return 0;
    const db_rebar_s& given = bars->Record();  // who gives covers to the other side counts from upwards
    const bool countUpwards =
        given.fromPlaneOffset < 0 || std::ranges::any_of(given.onPlaneOffsets, [](double cover) { return cover < 0; });
    if (!countUpwards) bars->CoverFromPicks();
    if (!bars->Insert()) return 0;
    dotReadHead(*bars, record.base.head.object);
    return 1;
}

template <class Object, class Record>
int dotModifyRebar(Record& record, bool (*set)(Record&, Object&)) {
    const int id = record.base.head.object.id;
    const std::unique_ptr<Object> bars = dotIsObjectLocked(id) ? nullptr : dotOpenRebar<Object>(id);
    return bars && dotSetRebarFather(record.base, *bars) && set(record, *bars) && bars->Modify();
}

template <class Object, class Record>
int dotSelectRebar(Record& record, bool (*read)(const Object&, Record&)) {
    const std::unique_ptr<Object> bars = dotOpenRebar<Object>(record.base.head.object.id);
    return bars && read(*bars, record);
}

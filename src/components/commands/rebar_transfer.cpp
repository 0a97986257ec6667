#include "components/commands/rebar_transfer.h"

#include "components/commands/library_access.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"

using namespace component;

namespace {

constexpr int mostBars = 10000;  // the model places no more in a group
enum Form_e { Normal, Tapered, Ridge, CurvedTaper, ManySections, Spiral };
enum Spacing_e { Derived, ByList, ByBarCount, ByTarget, LastExact = 7, LastSpacing = 8 };

// Reads what an application has sent, and remembers whether all of it was sound.
template <class R>
class Sent_c {
public:
    explicit Sent_c(const R& record) : record(record) {}
    explicit operator bool() const { return isSound; }

    int operator()(Int_t field) const { return record.Get(field); }
    std::string operator()(Text_t field) const { return record.Get(field); }
    template <class T>
    T operator()(Field_s<T> field) {
        const T value = record.Get(field);
        if (ucmdIsValid(value)) return value;
        isSound = false;
        return T();
    }
    template <class T>
    std::vector<T> operator()(const ListField_s<T>& list) {
        std::vector<T> items(Count(list.count, list.capacity));
        for (size_t i = 0; i < items.size(); ++i) items[i] = (*this)(list.items[i]);
        return items;
    }
    db_hook_s operator()(const ucmdRebarHook_t& hook) {
        return {record.Get(hook.shape), (*this)(hook.angle), (*this)(hook.radius), (*this)(hook.length)};
    }
    int Count(Int_t field, int capacity) {
        const int count = record.Get(field);
        if (count >= 0 && count <= capacity) return count;
        isSound = false;
        return 0;
    }

private:
    const R& record;
    bool isSound = true;
};

template <class T>
void put(auto& record, const ListField_s<T>& list, const std::vector<T>& items) {
    const int count = int(std::min<size_t>(items.size(), list.capacity));
    record.Set(list.count, count);
    for (int i = 0; i < count; ++i) record.Set(list.items[i], items[i]);
}

void put(auto& record, const ucmdRebarHook_t& at, const db_hook_s& hook) {
    record.Set(at.shape, hook.shape);
    record.Set(at.angle, hook.angle);
    record.Set(at.radius, hook.radius);
    record.Set(at.length, hook.length);
}

int spacingType(int type) { return type >= 0 && type <= LastSpacing ? type : 0; }
int modeCode(int mode) { return mode >= 2 && mode <= 4 ? mode : 1; }
int offsetType(int type) { return type == 1 ? 1 : 2; }

// The blocks that the kinds share

template <class R>
void SetCommonAttributes(coRebar_c& object, Sent_c<R>& get) {
    if (get(R::father) > 0) object.SetFather(get(R::father));
    if (!get(R::common.name).empty()) object.SetName(get(R::common.name));
    // These four pass over what is empty or negative.
    object.SetSize(get(R::common.size));
    object.SetGrade(get(R::common.grade));
    object.SetSeries(get(R::common.prefix), get(R::common.start));
    object.SetClass(get(R::common.group));
}

template <class R>
void GetCommonAttributes(const coRebar_c& object, R& record) {
    std::string prefix;
    int start = 0;
    object.GetSeries(prefix, start);
    record.Set(R::father, object.GetFather());
    record.Set(R::common.group, object.GetClass());
    record.Set(R::common.name, object.GetName());
    record.Set(R::common.start, start);
    record.Set(R::common.prefix, prefix);
    record.Set(R::common.size, object.GetSize());
    record.Set(R::common.grade, object.GetGrade());
}

template <class R>
void setHooks(coRebar_c& object, Sent_c<R>& get) {
    object.SetStartHook(get(R::startHook));
    object.SetEndHook(get(R::endHook));
}

template <class R>
void getHooks(const coRebar_c& object, R& record) {
    put(record, R::startHook, object.GetStartHook());
    put(record, R::endHook, object.GetEndHook());
}

template <class R>
void SetOffsets(coRebar_c& object, Sent_c<R>& get) {
    object.SetOnPlaneOffsets(get(R::offsets.onPlane));
    object.SetFromPlaneOffset(get(R::offsets.fromPlane));
    object.SetSecondFromPlaneOffset(get(R::offsets.fromPlane));  // only groups and bent meshes take it
    object.SetStartOffsetType(offsetType(get(R::offsets.startType)));
    object.SetStartOffset(get(R::offsets.start));
    object.SetEndOffsetType(offsetType(get(R::offsets.endType)));
    object.SetEndOffset(get(R::offsets.end));
}

template <class R>
void GetOffsets(const coRebar_c& object, R& record) {
    // The model takes every type but 2 for a cover, and so must the record, or a bar that is read and written back would change.
    const auto type = [](int stored) { return stored == 2 ? 2 : 1; };
    put(record, R::offsets.onPlane, object.GetOnPlaneOffsets());
    record.Set(R::offsets.fromPlane, object.GetFromPlaneOffset());
    record.Set(R::offsets.startType, type(object.GetStartOffsetType()));
    record.Set(R::offsets.start, object.GetStartOffset());
    record.Set(R::offsets.endType, type(object.GetEndOffsetType()));
    record.Set(R::offsets.end, object.GetEndOffset());
}

template <class R>
void setRadiiIfGiven(coRebar_c& object, Sent_c<R>& get) {
    if (const std::vector<double> radii = get(R::radii); !radii.empty()) object.SetBendingRadii(radii);
}

template <class R>
bool getPolygons(const coRebar_c& object, R& record) {  // false: there are none, or more than the record holds
    const int count = std::min(object.GetPolygonCount(), R::polygons.capacity);
    record.Set(R::polygons.count, count);
    record.Set(R::polygons.pointCount, 0);
    for (int i = 0; i < count; ++i) put(record, R::polygons[i], object.GetPolygon(i + 1));
    return count > 0 && count == object.GetPolygonCount();
}

template <class R>
bool getDistribution(const coRebar_c& object, R& record) {
    Vector_c start, end;
    if (!object.GetDistribution(start, end)) return false;
    record.Set(R::start, start);
    record.Set(R::end, end);
    return true;
}

// Groups

using Group_t = ucmdRebarGroup_t;

bool SetGroupForm(coRebarGroup_c& object, Sent_c<Group_t>& get) {
    switch (get(Group_t::polygons.count)) {
        case 0:
        case 1: return object.SetForm(get(Group_t::spiral) == 0 || get(Group_t::spiral) == 1 ? Normal : Spiral);
        case 2: return object.SetForm(Tapered);
        case 3: return object.SetForm(get(Group_t::curved) ? CurvedTaper : Ridge);
        default: return object.SetForm(ManySections);
    }
}

// A straight bar can't be repeated along itself: then the line leads a millimetre aside.
Vector_c distributionEnd(const std::vector<Vector_c>& bar, const Vector_c& start, const Vector_c& end) {
    const auto isAlongBar = [&](const Vector_c& way) { return geometry::Length(geometry::Cross(bar[1] - bar[0], way)) < 0.0001; };
    if (bar.size() != 2 || !isAlongBar(end - start)) return end;
    return start + (isAlongBar({1, 0, 0}) ? Vector_c{0, 1, 0} : Vector_c{1, 0, 0});
}

bool setGroupPolygons(coRebarGroup_c& object, Sent_c<Group_t>& get) {
    const int count = std::max(get.Count(Group_t::polygons.count, Group_t::polygons.capacity), 1);
    if (!get || !SetGroupForm(object, get) || !object.SetPolygonCount(count)) return false;
    for (int i = 0; i < count; ++i)
        if (!object.SetPolygon(i + 1, get(Group_t::polygons[i]))) return false;
    if (count > 1) return true;
    const Vector_c start = get(Group_t::start);
    return object.SetPolygon(2, {start, distributionEnd(object.GetPolygon(1), start, get(Group_t::end))});
}

bool DeriveSpacingType(coRebarGroup_c& object, size_t spacings) {
    return spacings > 0 && object.SetSpacingType(spacings == 1 ? ByTarget : ByList);
}

bool setGroupSpacing(coRebarGroup_c& object, Sent_c<Group_t>& get) {
    const int type = get(Group_t::spacingType), given = get(Group_t::barCount);
    const std::vector<double> spacings = get(Group_t::spacings);
    const bool wasByCount = object.GetSpacingType() == spacingType(ByBarCount);  // then it has no distances to keep
    if (type != Derived)
        object.SetSpacingType(spacingType(type));
    else if (!DeriveSpacingType(object, spacings.size()))
        return false;
    if (type != ByBarCount) return object.SetSpacings(spacings) || !wasByCount;
    return given <= mostBars && object.SetBarCount(given >= 1 ? given : std::max(int(spacings.size()) + 1, 2));
}

void getGroupSpacing(const coRebarGroup_c& object, Group_t& record) {
    const int type = spacingType(object.GetSpacingType());
    const bool hasTarget = type >= ByTarget && type <= LastExact;
    record.Set(record.spacingType, type);
    put(record, record.spacings, hasTarget ? std::vector{object.GetTargetSpacing()} : object.GetSpacings());
    record.Set(record.barCount, object.GetBarCount());
}

}  // namespace

bool FillSingleRebar(coRebar_c& object, const ucmdSingleRebar_t& record) {
    Sent_c get(record);
    SetCommonAttributes(object, get);
    SetOffsets(object, get);
    setHooks(object, get);
    object.SetPolygon(1, get(record.polygon));
    object.SetBendingRadii(get(record.radii));
    return bool(get);
}

bool ReadSingleRebar(const coRebar_c& object, ucmdSingleRebar_t& record) {
    GetCommonAttributes(object, record);
    getHooks(object, record);
    GetOffsets(object, record);
    put(record, record.radii, object.GetBendingRadii());
    put(record, record.polygon, object.GetPolygonPoints());
    return true;
}

bool FillRebarGroup(coRebarGroup_c& object, const ucmdRebarGroup_t& record) {
    Sent_c get(record);
    if (!setGroupPolygons(object, get)) return false;
    SetCommonAttributes(object, get);
    setHooks(object, get);
    SetOffsets(object, get);
    setRadiiIfGiven(object, get);
    object.SetExcludeType(modeCode(get(record.mode)));
    return setGroupSpacing(object, get) && get;
}

bool ReadRebarGroup(const coRebarGroup_c& object, ucmdRebarGroup_t& record) {
    GetCommonAttributes(object, record);
    getHooks(object, record);
    GetOffsets(object, record);
    getGroupSpacing(object, record);
    put(record, record.radii, object.GetBendingRadii());
    record.Set(record.mode, modeCode(object.GetExcludeType()));
    record.Set(record.curved, object.GetForm() == CurvedTaper);
    const bool hasPolygons = getPolygons(object, record);
    return getDistribution(object, record) && hasPolygons;
}

bool FillRebarMesh(coRebarMesh_c& object, const ucmdRebarMesh_t& record) {
    Sent_c get(record);
    SetCommonAttributes(object, get);
    setHooks(object, get);
    if (!object.SetCrossBarLocation(get(record.crossBarLocation))) logPrintf(1, "Error, can not map cross bar location.\n");
    if (!object.SetCutByFatherCuts(get(record.cutByFatherCuts))) logPrintf(1, "Error, can not map cut mesh by father cuts.\n");
    for (const int way : {0, 1}) {
        const int type = get(record.spacingTypes[way]);
        object.SetSpacingType(type ? spacingType(type) : 1);
        object.SetSpacings(get(record.spacings[way]), way + 1);  // an empty list changes nothing
    }
    object.SetOverhangs(get(record.longitudinalLeft), get(record.longitudinalRight), get(record.crossLeft), get(record.crossRight));
    if (const std::string name = get(record.common.catalogName); !name.empty()) object.SetCatalogName(name);
    object.SetPolygon(1, get(record.polygon));
    object.SetPolygon(2, {get(record.start), get(record.end)});
    SetOffsets(object, get);
    setRadiiIfGiven(object, get);
    return bool(get);
}

bool ReadRebarMesh(const coRebarMesh_c& object, ucmdRebarMesh_t& record) {
    GetCommonAttributes(object, record);
    getHooks(object, record);
    getDistribution(object, record);
    GetOffsets(object, record);
    record.Set(record.crossBarLocation, object.GetCrossBarLocation());
    record.Set(record.cutByFatherCuts, object.GetCutByFatherCuts());
    for (const int way : {0, 1}) {
        constexpr int equal = -1;  // a 0 would come back as a target
        record.Set(record.spacingTypes[way], object.GetSpacingType() ? object.GetSpacingType() : equal);
        put(record, record.spacings[way], object.GetSpacings(way + 1));
    }
    double left = 0, right = 0, crossLeft = 0, crossRight = 0;
    object.GetOverhangs(left, right, crossLeft, crossRight);
    record.Set(record.longitudinalLeft, left);
    record.Set(record.longitudinalRight, right);
    record.Set(record.crossLeft, crossLeft);
    record.Set(record.crossRight, crossRight);
    put(record, record.polygon, object.GetPolygonPoints());
    record.Set(record.type, object.GetKind() == REBAR_MESH_RECTANGLE ? 1 : object.GetKind() == REBAR_MESH_BENT ? 2 : 0);
    return true;
}

bool FillStrandGroup(coRebarStrand_c& object, const ucmdStrandGroup_t& record) {
    Sent_c get(record);
    SetCommonAttributes(object, get);
    const int count = get.Count(record.polygons.count, record.polygons.capacity);
    get.Count(record.polygons.pointCount, record.polygons.MostPoints);
    object.SetPolygonCount(count);
    for (int i = 0; i < count; ++i) object.SetPolygon(i + 1, get(record.polygons[i]));
    if (count == 1) object.SetPolygon(2, {get(record.start), get(record.end)});
    object.SetBendingRadii(get(record.radii));
    object.SetTension(get(record.tension));
    std::vector<db_unbonding_s> rows(get.Count(record.unbondingCount, record.MostUnbondings));
    for (size_t i = 0; i < rows.size(); ++i)
        rows[i] = {get(record.unbondedStrand[i]), get(record.fromStart[i]), get(record.middleToStart[i]), get(record.middleToEnd[i]),
                   get(record.fromEnd[i])};
    object.SetUnbonding(rows);
    return bool(get);
}

bool ReadStrandGroup(const coRebarStrand_c& object, ucmdStrandGroup_t& record) {
    GetCommonAttributes(object, record);
    getDistribution(object, record);
    getPolygons(object, record);
    put(record, record.radii, object.GetBendingRadii());
    record.Set(record.tension, object.GetTension());
    const std::vector<db_unbonding_s> rows = object.GetUnbonding();
    const int count = int(std::min<size_t>(rows.size(), record.MostUnbondings));
    record.Set(record.unbondingCount, count);
    for (int i = 0; i < count; ++i) {
        record.Set(record.unbondedStrand[i], rows[i].strand);
        record.Set(record.fromStart[i], rows[i].a);
        record.Set(record.middleToStart[i], rows[i].b);
        record.Set(record.middleToEnd[i], rows[i].c);
        record.Set(record.fromEnd[i], rows[i].d);
    }
    return true;
}

void ReadRebarGeometry(const BarLine_s& bar, ucmdRebarGeometry_t& record) {
    record.Set(record.diameter, bar.diameter);
    put(record, record.points, bar.points);
    put(record, record.radii, bar.bends);
}

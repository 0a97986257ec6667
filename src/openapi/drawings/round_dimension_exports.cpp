#include "openapi/drawings/round_dimension_exports.h"

#include <algorithm>

#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"

namespace {

drawings::Drawings_i& plana() { return dotGrLibrary(); }

enum MainType_e { ANGLE = 3, RADIUS, CURVED };

using Arc_t = std::array<Vector_c, 3>;
Arc_t arcOf(const drDimension_s& d) {  // from its first point on
    const Vector_c out = d.reference - d.centre;
    return {d.centre + out, d.centre + Vector_c{-out.y, out.x, 0}, d.centre - out};
}

template <size_t n>
Arc_t pointsOf(const Vector_c (&points)[n]) {
    return {points[0], points[1], points[2]};
}

// --- Looks -------------------------------------------------------------------------------------------------

void tellValues(const drDimension_s&, dotGrDimensionLooks_t&) {}

void tellValues(const drDimension_s& d, dotGrDimensionValues_t& out) {
    out.type = d.sub_type;
    out.value = d.main_type == ANGLE ? d.triangle : d.radial;
}

void takeValues(const dotGrDimensionLooks_t&, drDimension_s&) {}

void takeValues(const dotGrDimensionValues_t& from, drDimension_s& d) {
    dotGrSetOwn(from.type, d.sub_type);
    if (d.main_type == ANGLE)
        d.triangle = from.value;
    else
        qzAssert(from.value == 0 || from.value == 1, "0");
}

template <class Attributes>
void tellLooks(const drDimension_s& d, Attributes& out) {
    dotGrTellDimensionLooks(d, out);
    tellValues(d, out);
}

template <class Attributes>
bool takeLooks(const Attributes& from, drDimension_s& d) {
    if (!dotGrTakeDimensionLooks(from, d)) return false;
    takeValues(from, d);
    return true;
}

template <class Attributes>
std::unique_ptr<drDimensionBase_c> makePattern(const Attributes& attributes, int mainType, bool isRadial, bool& isLoaded) {
    std::unique_ptr<drDimensionBase_c> pattern = plana().GetStraightDimension(0);
    pattern->SetKind(mainType);
    pattern->Dimension().radial = isRadial;
    const std::string file = dotRead(attributes.file);
    isLoaded = !file.empty() && plana().GetDimensionCreator()->LoadAttributes(file, *pattern, nullptr);
    return pattern;
}

template <class Attributes>
int readFile(Attributes& attributes, int mainType, bool isRadial) {
    bool isLoaded = false;
    const auto pattern = makePattern(attributes, mainType, isRadial, isLoaded);
    if (!isLoaded) return 0;
    tellLooks(pattern->Dimension(), attributes);
    return 1;
}

// --- Single dimensions -------------------------------------------------------------------------------------

template <class Record>
struct Kind_s;
template <>
struct Kind_s<dotGrAngleDimension_t> {
    static constexpr int mainType = ANGLE;
    static constexpr bool isRadial = false;
    using Dimension_t = drAngleDimension_c;
};
template <>
struct Kind_s<dotGrRadiusDimension_t> {
    static constexpr int mainType = RADIUS;
    static constexpr bool isRadial = false;
    using Dimension_t = drRadiusDimension_c;
};
template <>
struct Kind_s<dotGrRadialDimension_t> {
    static constexpr int mainType = CURVED;
    static constexpr bool isRadial = true;
    using Dimension_t = drCurvedDimensionRadial_c;
};
template <>
struct Kind_s<dotGrOrthogonalDimension_t> {
    static constexpr int mainType = CURVED;
    static constexpr bool isRadial = false;
    using Dimension_t = drCurvedDimensionOrthogonal_c;
};

template <class Record>
constexpr bool isCurved = requires(Record r) {
    r.start;
};

template <class Record>
bool tell(const drDimensionBase_c& dimension, Record& out) {
    const drDimension_s& d = dimension.Dimension();
    dotGrFillObjectIdentifiers(out.head, dimension);
    out.set.id = d.set;
    if constexpr (!isCurved<Record>) out.visibility = dotGrReadVisibility(dimension);
    tellLooks(d, out.attributes);
    out.distance = d.distance;
    if (Kind_s<Record>::mainType == ANGLE) {
        out.points[0] = d.centre;
        out.points[1] = d.points.at(0);
        out.points[2] = d.points.at(1);
    } else {
        std::ranges::copy(arcOf(d), out.points);
    }
    if constexpr (isCurved<Record>) {
        out.start = d.points.at(0);
        out.end = d.points.at(1);
    }
    return true;
}

template <class Record>
std::unique_ptr<grclaDimensionSetBase_c> create(const Record& record, int world) {
    const auto creator = plana().GetDimensionCreator();
    const Arc_t points = pointsOf(record.points);
    if constexpr (isCurved<Record>) {
        if (!dotAreNumbers({&record.start.x, 6})) return nullptr;
        return creator->CreateCurved(world, points, {record.start, record.end}, record.distance, "", Kind_s<Record>::isRadial);
    } else if constexpr (Kind_s<Record>::mainType == ANGLE) {
        return creator->CreateAngle(world, points, record.distance, "");
    } else {
        return creator->CreateRadius(world, points, record.distance, "");
    }
}

template <class Record>
bool insert(Record& record) {
    const int world = dotGrViewIdToWorld(record.head.view.id);
    if (!world || !dotAreNumbers({&record.points[0].x, 9}) || !dotAreNumbers({&record.distance, 1})) return false;
    bool isLoaded = false;  // without its file it looks as the record says
    const auto pattern = makePattern(record.attributes, Kind_s<Record>::mainType, Kind_s<Record>::isRadial, isLoaded);
    if (!takeLooks(record.attributes, pattern->Dimension())) return false;
    const auto set = create(record, world);
    if (set) dotGrGiveLooks(*set, dotRead(record.attributes.file), pattern->Dimension());
    const auto made = set && set->Count() ? plana().GetDimension(set->GetDimensions().front()) : nullptr;
    if (!made) return false;
    if constexpr (!isCurved<Record>)
        if (dotGrHideObject(made->GetId(), world, record.visibility.request)) made->Select();
    return tell(*made, record);
}

template <class Record>
bool modify(Record& record) {
    const auto dimension = dotGrFind<typename Kind_s<Record>::Dimension_t>(record.head);
    if (!dimension || !dotAreNumbers({&record.points[0].x, 9}) || !dotAreNumbers({&record.distance, 1})) return false;
    drDimension_s& d = dimension->Fields();
    if (!takeLooks(record.attributes, d)) return false;
    d.distance = record.distance;
    if (Kind_s<Record>::mainType == ANGLE) {
        if (record.points[0] == record.points[1] || record.points[0] == record.points[2]) return false;
        d.centre = record.points[0];
        d.reference = record.points[1];
        d.points = {record.points[1], record.points[2]};
    }
    if (!dimension->Modify()) return false;
    if (dotGrHideObject(d.id, dimension->GetViewId(), record.visibility.request)) dimension->Select();
    return tell(*dimension, record);
}

template <class Record>
bool select(Record& record) {
    const auto dimension = dotGrFind<typename Kind_s<Record>::Dimension_t>(record.head);
    return dimension && tell(*dimension, record);
}

bool deleteSet(int id) {
    for (const int member : plana().GetMembers(id)) dotGrUnselect(member);
    return plana().GetDimensionCreator()->DeleteSet(id);
}

bool removeRadius(dotGrRadiusDimension_t& record) {
    const auto set = plana().GetDimensionSet(record.set.id);
    return dynamic_cast<grclaRadiusDimensionSet_c*>(set.get()) && deleteSet(record.set.id);
}

template <class Record>
uint32_t serveCurved(Record* record, const char* call = __builtin_FUNCTION()) {
    if (record && record->head.query == DOT_GR_MODIFY) {
        record->head.result = DOT_GR_UNSUPPORTED;
        return 1;
    }
    const dotGrRules_t rules{.illegal = "\"dotGrExportCurvedDimensionHandler(): Illegal query type.\" && 0"};
    return dotGrServe(record, {.remove = dotGrDelete, .insert = insert<Record>, .select = select<Record>, .rules = rules}, call);
}

// --- Sets --------------------------------------------------------------------------------------------------

template <class Attributes>
constexpr bool isRadial = std::is_same_v<Attributes, dotGrDimensionValues_t>;
template <class Attributes>
using Set_t = std::conditional_t<isRadial<Attributes>, grclaCurvedDimensionSetRadial_c, grclaCurvedDimensionSetOrthogonal_c>;

template <class Attributes>
bool tellSet(const grclaDimensionSetBase_c& set, dotGrCurvedDimensionSet_t<Attributes>& out) {
    std::vector<Vector_c> points;
    for (const int id : set.GetDimensions()) {
        drDimension_s d;
        if (!plana().ReadRecord(id, d) || d.points.size() < 2) continue;
        if (points.empty()) {
            tellLooks(d, out.attributes);
            std::ranges::copy(arcOf(d), out.points);
            out.distance = d.distance;
            if (const auto first = plana().GetDimension(id)) dotGrFillObjectIdentifiers(out.head, *first);
            points.push_back(d.points.front());
        }
        points.push_back(d.points.back());
    }
    out.head.object.id = set.GetId();
    return !points.empty() && dotGrSetPointList(points);
}

template <class Attributes>
bool insertSet(dotGrCurvedDimensionSet_t<Attributes>& record) {
    const int world = dotGrViewIdToWorld(record.head.view.id);
    const std::vector<Vector_c> points = dotGrGetPointList();
    if (!world || points.size() < 2 || !dotAreNumbers({&record.points[0].x, 9}) || !dotAreNumbers({&record.distance, 1})) return false;
    bool isLoaded = false;
    const auto pattern = makePattern(record.attributes, CURVED, isRadial<Attributes>, isLoaded);
    if (!takeLooks(record.attributes, pattern->Dimension())) return false;
    const auto set =
        plana().GetDimensionCreator()->CreateCurved(world, pointsOf(record.points), points, record.distance, "", isRadial<Attributes>);
    if (!set) return false;
    dotGrGiveLooks(*set, dotRead(record.attributes.file), pattern->Dimension());
    return tellSet(*set, record);
}

template <class Attributes>
bool modifySet(dotGrCurvedDimensionSet_t<Attributes>& record) {
    const auto set = dotGrFind<Set_t<Attributes>>(record.head);
    if (!set) return false;
    for (const int id : set->GetDimensions()) {
        const auto dimension = plana().GetDimension(id);
        if (!dimension || !takeLooks(record.attributes, dimension->Dimension()) || !dimension->Modify()) return false;
    }
    return true;
}

template <class Attributes>
bool selectSet(dotGrCurvedDimensionSet_t<Attributes>& record) {
    const auto set = dotGrFind<Set_t<Attributes>>(record.head);
    return set && tellSet(*set, record);
}

template <class Attributes>
bool removeSet(dotGrCurvedDimensionSet_t<Attributes>& record) {
    return dotGrFind<Set_t<Attributes>>(record.head) && deleteSet(record.head.object.id);
}

template <class Attributes>
uint32_t serveSet(dotGrCurvedDimensionSet_t<Attributes>* record, const char* call = __builtin_FUNCTION()) {
    const dotGrRules_t rules{.hasLists = true, .illegal = "\"dotGrExportStraightDimensionHandler(): Illegal query type.\" && 0"};
    return dotGrServe(record,
                      {.remove = removeSet<Attributes>,
                       .insert = insertSet<Attributes>,
                       .modify = modifySet<Attributes>,
                       .select = selectSet<Attributes>,
                       .rules = rules},
                      call);
}

// --- Links -------------------------------------------------------------------------------------------------

int setOf(int id) { return plana().GetObjectType(id) == GR_O_DIMENSION ? plana().GetDimensionSetOf(id) : id; }

bool insertLink(dotGrDimensionLink_t& record) {
    const int first = setOf(record.first.id), second = setOf(record.second.id);
    const auto isSet = [](int id) { return id > 0 && plana().GetObjectType(id) == GR_O_DIM_SET; };
    const auto link = isSet(first) && isSet(second) && first != second ? plana().CreateDimensionLink(first, second) : nullptr;
    if (!link || !link->Insert()) return dotRefuse("two dimension lines that run the same way can be linked");
    drawings::takeLinkedAlong(first);
    record.head.object.id = link->GetId();
    return true;
}

bool selectLink(dotGrDimensionLink_t& record) {
    const auto link = dotGrFind<grclaDimensionLink_c>(record.head);
    if (!link || !link->GetFirst() || !link->GetSecond()) return false;
    record.first.id = link->GetFirst();
    record.second.id = link->GetSecond();
    return true;
}

}  // namespace

uint32_t dotGrExportAngleDimensionHandler(dotGrAngleDimension_t* dimension) {
    using Record_t = dotGrAngleDimension_t;
    const dotGrRules_t rules{.illegal = "\"dotGrExportAngleDimensionHandler(): Illegal query type.\" && 0"};
    return dotGrServe(
        dimension,
        {.remove = dotGrDelete, .insert = insert<Record_t>, .modify = modify<Record_t>, .select = select<Record_t>, .rules = rules});
}

uint32_t dotGrExportRadiusDimensionHandler(dotGrRadiusDimension_t* dimension) {
    using Record_t = dotGrRadiusDimension_t;
    const dotGrRules_t rules{.illegal = "\"dotGrExportRadiusDimensionHandler(): Illegal query type.\" && 0"};
    return dotGrServe(
        dimension,
        {.remove = removeRadius, .insert = insert<Record_t>, .modify = modify<Record_t>, .select = select<Record_t>, .rules = rules});
}

uint32_t dotGrExportCurvedDimensionRadialHandler(dotGrRadialDimension_t* dimension) { return serveCurved(dimension); }
uint32_t dotGrExportCurvedDimensionOrthogonalHandler(dotGrOrthogonalDimension_t* dimension) { return serveCurved(dimension); }
uint32_t dotGrExportCurvedDimensionSetRadialHandler(dotGrRadialDimensionSet_t* set) { return serveSet(set); }
uint32_t dotGrExportCurvedDimensionSetOrthogonalHandler(dotGrOrthogonalDimensionSet_t* set) { return serveSet(set); }

uint32_t dotGrExportDimensionLinkHandler(dotGrDimensionLink_t* link) {
    if (link && link->head.query == DOT_GR_MODIFY) {
        qzAssert(false, "!\"Update not implemented for dimension link.\"");
        link->head.result = DOT_GR_UNSUPPORTED;
        return 0;
    }
    return dotGrServe(link, {.remove = dotGrDelete, .insert = insertLink, .select = selectLink});
}

uint32_t dotGrExportAngleDimensionAttributeHandler(dotGrDimensionValues_t* attributes) {
    return uint32_t(dotServe([](auto& a) { return readFile(a, ANGLE, false); }, attributes));
}

uint32_t dotGrExportRadiusDimensionAttributeHandler(dotGrDimensionLooks_t* attributes) {
    return uint32_t(dotServe([](auto& a) { return readFile(a, RADIUS, false); }, attributes));
}

uint32_t dotGrExportCurvedDimensionSetRadialAttributesHandler(dotGrDimensionValues_t* attributes) {
    return uint32_t(dotServe([](auto& a) { return readFile(a, CURVED, true); }, attributes));
}

uint32_t dotGrExportCurvedDimensionSetOrthogonalAttributesHandler(dotGrDimensionLooks_t* attributes) {
    return uint32_t(dotServe([](auto& a) { return readFile(a, CURVED, false); }, attributes));
}

#include "openapi/model/weld_exports.h"

#include "corpa/objects/co_creator.h"
#include "corpa/objects/seams.h"
#include "corpa/records/crud.h"
#include "dialogs/parts/weld_attributes.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

namespace {

// What only .NET code reads and writes is kept with the weld, out of the user's sight.
constexpr const char *firstText = "__net_text", *secondText = "__net_text2", *netCode = "__net_code";

template <class Record>  // read or written
struct SeamFields_t {
    template <class T>
    using In_t = std::conditional_t<std::is_const_v<Record>, const T, T>;
    In_t<int32_t>&type, &contour, &finish, &increments;
    In_t<double>&size, &angle, &length, &pitch, &rootOpening, &rootFace, &throat;
    In_t<char> (&prefix)[21];
};

template <class Record>
SeamFields_t<Record> above(Record& w) {
    return {w.typeAbove,   w.contourAbove, w.finishAbove,      w.incrementsAbove, w.sizeAbove,   w.angleAbove,
            w.lengthAbove, w.pitchAbove,   w.rootOpeningAbove, w.rootFaceAbove,   w.throatAbove, w.prefixAbove};
}
template <class Record>
SeamFields_t<Record> below(Record& w) {
    return {w.typeBelow,   w.contourBelow, w.finishBelow,      w.incrementsBelow, w.sizeBelow,   w.angleBelow,
            w.lengthBelow, w.pitchBelow,   w.rootOpeningBelow, w.rootFaceBelow,   w.throatBelow, w.prefixBelow};
}

bool readSeam(const SeamFields_t<const dotWeld_t>& from, int shape, db_seam_s& seam) {
    const double sizes[] = {from.size, from.angle, from.length, from.pitch, from.rootOpening, from.rootFace, from.throat};
    if (!dotAreNumbers(sizes)) return false;
    seam.type = from.type;
    seam.contour = from.contour;
    seam.finish = from.finish;
    seam.increments = from.increments;
    seam.size = from.size;
    seam.angle = from.angle;
    seam.length = from.length;
    seam.pitch = from.pitch;
    seam.rootOpening = from.rootOpening;
    seam.rootFace = from.rootFace;
    seam.throat = from.throat;
    dotReadInto(seam.prefix, from.prefix);
    seam.intermittent = shape;
    return true;
}

void writeSeam(const db_seam_s& seam, SeamFields_t<dotWeld_t> to) {
    to.type = seam.type;
    to.contour = seam.contour;
    to.finish = seam.finish;
    to.increments = seam.increments;
    to.size = seam.size;
    to.angle = seam.angle;
    to.length = seam.length;
    to.pitch = seam.pitch;
    to.rootOpening = seam.rootOpening;
    to.rootFace = seam.rootFace;
    to.throat = seam.throat;
    dotWrite(to.prefix, seam.prefix);
}

std::span<const int32_t> linkedWelds(const dotWeld_t& record) { return {std::begin(record.linked), std::ranges::find(record.linked, 0)}; }

bool canLink(const dotWeld_t& record, int weld, const Ids_t& alreadyLinked) {
    return std::ranges::all_of(linkedWelds(record), [&](int id) {
        if (id == weld || models().dbGetObjectType(id) != DB_WELDING || models().IsLogicalWeld(id)) return false;
        return !models().IsPartOfLogicalWeld(id) || std::ranges::find(alreadyLinked, id) != alreadyLinked.end();
    });
}

// --- Between the record and the weld -----------------------------------------------------------------------

bool setAttributes(const dotWeld_t& record, coWeld_c& weld) {
    db_weld_s& data = weld.Record();
    const int shape = record.shape;  // the flag "stitched" only says that it is not 0
    const double values[] = {record.electrodeStrength, record.electrodeCoefficient, record.direction.x, record.direction.y,
                             record.direction.z};
    if (!dotAreNumbers(values) || !readSeam(above(record), shape, data.seams[0]) || !readSeam(below(record), shape, data.seams[1]))
        return false;
    dotReadInto(data.reference, record.reference);
    data.around = record.around;
    data.shop = record.shop;
    if (record.head.type == DOT_WELD) {
        const bool isOblique = geometry::Dot(record.direction, record.direction) > 1e-4;
        // A weld of a connection has no direction: its seam lies where the parts meet, until a client wants it elsewhere.
        const bool hasNone = weld.GetId() && data.direction == Vector_c(), staysSo = record.position == dia_welding_vector_to_position({});
        if (isOblique || !hasNone || !staysSo)
            data.direction = isOblique ? record.direction : dia_welding_position_to_vector(record.position);
    }
    data.electrodeClass = record.electrodeClass;
    data.electrodeStrength = record.electrodeStrength;
    data.electrodeCoefficient = record.electrodeCoefficient;
    data.process = record.process;
    data.inspection = record.inspection;
    data.connectAssemblies = record.connectAssemblies & 0xff;

    const std::vector<Vector_c> polygon = dotTakeClientPoints(record.client);  // also one that something else has left there
    if (record.head.type == DOT_WELD) return true;
    const auto isSound = [](const Vector_c& p) { return dotAreNumbers({&p.x, 3}); };
    return polygon.empty() || (std::ranges::all_of(polygon, isSound) && weld.SetPolygon(polygon));
}

void storeCodes(const dotWeld_t& record) {
    const int id = record.head.object.id;
    dia_welding_store_code(id, weldPlacement, record.placement);
    dia_welding_store_code(id, weldPreparation, record.preparation);
    dia_welding_store_code(id, netCode, record.code);
    for (const auto& [name, text] : {std::pair(firstText, dotRead(record.text)), std::pair(secondText, dotRead(record.text2))})
        if (std::string now; text.empty())
            models().RemoveAttribute(id, name);
        else if (!models().GetAttribute(id, name, now) || now != text)
            models().SetAttribute(id, name, text);
}

bool writePart(int id, dotObjectHead_t& part) {
    dotObjectType_t type{};
    if (!dotGetDotTypeOfIdentifier(id, type)) return false;
    part.object.id = id;
    part.type = type.type;
    return true;
}

void writeAttributes(const coWeld_c& weld, dotWeld_t& record) {
    const db_weld_s& data = weld.Record();
    const int id = weld.GetId();
    writeSeam(data.seams[0], above(record));
    writeSeam(data.seams[1], below(record));
    dotWrite(record.reference, data.reference);
    record.around = data.around;
    record.shop = data.shop;
    record.position = dia_welding_vector_to_position(data.direction);
    const Vector_c apart = data.direction - dia_welding_position_to_vector(record.position);
    record.direction = geometry::Dot(apart, apart) > 1e-4 ? data.direction : Vector_c();
    record.shape = data.seams[0].intermittent;
    record.isStitched = record.shape != 0;
    record.electrodeClass = data.electrodeClass;
    record.electrodeStrength = data.electrodeStrength;
    record.electrodeCoefficient = data.electrodeCoefficient;
    record.process = data.process;
    record.inspection = data.inspection;
    record.connectAssemblies = data.connectAssemblies;
    record.placement = dia_welding_stored_code(id, weldPlacement);
    record.preparation = dia_welding_stored_code(id, weldPreparation);
    record.code = dia_welding_stored_code(id, netCode);
    std::string text, text2;
    models().GetAttribute(id, firstText, text);
    models().GetAttribute(id, secondText, text2);
    dotWrite(record.text, text);
    dotWrite(record.text2, text2);

    const Ids_t linked = models().GetRelated(id, DB_WELDING);
    record.onlyLinked = linked.size() == 1 ? linked.front() : 0;
    std::ranges::fill(record.linked, 0);
    std::copy_n(linked.begin(), std::min(linked.size(), std::size(record.linked)), record.linked);
    if (weld.IsPolygonWeld()) dotPutClientPoints(record.client, weld.GetPolygon());
}

// --- Operations --------------------------------------------------------------------------------------------

int createWeld(dotWeld_t& record) {
    const dotSetObjectLabel label(record.head);
    coWeld_c weld;
    dia_welding_apply_to_new_weld(weld.Record());    // what the record doesn't tell is as the user has it
    const bool isSet = setAttributes(record, weld);  // also takes the client's points, which would else wait for its next weld
    if (!isSet || !canLink(record, 0, {}))
        return dotRefuse("a value is no number or unknown code, or it can't be joined with the other welds");
    if (!weld.SetFirstConnectedPart(record.main.object.id) || !weld.SetSecondConnectedPart(record.secondary.object.id))
        return dotRefuse("it welds two parts, and one of these is none");
    const model::ChangeBracket bracket;
    if (!weld.Insert())
        return dotRefuse(record.main.object.id == record.secondary.object.id ? "a part isn't welded to itself"
                                                                             : "its seams have no size, or one of its parts is none");
    dotReadHead(weld, record.head.object);
    dia_welding_apply_codes_to_new_weld(weld.GetId());
    storeCodes(record);
    for (const int id : linkedWelds(record)) models().LinkWeld(weld.GetId(), id);
    return 1;
}

int modifyWeld(dotWeld_t& record) {
    dotFindType(record.head);
    const int id = record.head.object.id;
    coWeld_c weld;
    if (dotIsObjectLocked(id)) return dotRefuse("the weld is locked");
    if (!weld.Select(id)) return dotRefuse("there is no such weld");
    if (models().IsPartOfLogicalWeld(id)) return dotRefuse("it is joined with others, and changed with the one that stands for them");
    const Ids_t linked = models().GetRelated(id, DB_WELDING);
    const bool isSet = setAttributes(record, weld);
    if (!isSet || !canLink(record, id, linked) || record.main.object.id == record.secondary.object.id) return 0;
    if (!weld.SetFirstConnectedPart(record.main.object.id) || !weld.SetSecondConnectedPart(record.secondary.object.id)) return 0;
    const model::ChangeBracket bracket;
    if (!weld.Modify()) return 0;
    storeCodes(record);
    if (!std::ranges::equal(linked, linkedWelds(record))) {
        for (const int one : linked) models().UnlinkWeld(id, one);
        for (const int one : linkedWelds(record)) models().LinkWeld(id, one);
    }
    return 1;
}

int selectWeld(dotWeld_t& record) {
    dotFindType(record.head);
    coWeld_c weld;
    if (!weld.Select(record.head.object.id)) return dotRefuse("there is no such weld");
    if (!writePart(weld.GetFirstConnectedPart(), record.main) || !writePart(weld.GetSecondConnectedPart(), record.secondary)) return 0;
    writeAttributes(weld, record);
    dotReadHead(weld, record.head.object);
    return 1;
}

int getGeometry(dotWeldGeometry_t& record) {
    coWeld_c weld;
    if (!weld.Select(record.object.id)) return 1;  // `returned` tells that there is nothing
    dotReadHead(weld, record.object);
    if (record.seam != 1 && record.seam != 2) return 1;
    db_weld_s data = weld.Record();
    productmodel::ToGlobal(data);
    const std::vector<WeldCrossSection_s> runs = model::objects::WeldedSeamOf(data, record.seam);
    if (!runs.empty()) record.polygonCount = int32_t(runs.size());
    if (record.polygon < 0 || record.polygon >= int(runs.size()) || record.point < 0) return 1;
    const std::vector<Vector_c>& path = runs[record.polygon].path;
    if (record.point >= int(path.size())) return 1;
    const int count = std::min({record.capacity, int(dotPointColumns_t::capacity), int(path.size()) - record.point});
    for (int i = 0; i < count; ++i) record.points.Set(i, geometry::ToLocal(path[record.point + i]));
    record.point += std::max(count, 0);
    record.returned += std::max(count, 0);
    record.hasMore = record.point < int(path.size());
    return 1;
}

}  // namespace

int dotExportCreateWeld(dotWeld_t* weld) { return dotServeModel(createWeld, weld); }
int dotExportModifyWeld(dotWeld_t* weld) { return dotServeModel(modifyWeld, weld); }
int dotExportSelectWeld(dotWeld_t* weld) { return dotServeModel(selectWeld, weld); }
int dotExportGetWeldGeometry(dotWeldGeometry_t* geometry) { return dotServeModel(getGeometry, geometry); }

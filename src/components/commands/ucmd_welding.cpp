/*
 * Turns welding records from RPC into the model's welds and welds back into records. Creating and
 * modifying both read the record through ucmd_set_weld_parameters, which gives no weld when a
 * field could not be read, so neither of them stores a half-read record. The two select commands
 * share putShared and then add the fields of their own record. Placement and preparation are no
 * part of db_weld_s: they are stored as codes beside the weld, so they can be written once it has
 * an id.
 */
#include "components/commands/ucmd_welding.h"

#include "base/plugins/refusals.h"
#include "components/commands/library_access.h"
#include "components/commands/part_record.h"
#include "components/rpc/command.h"
#include "dialogs/parts/weld_attributes.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"

using namespace component;

namespace {

using R = ucmd_weld_record_t;
using Fields_t = ucmdFields_c<sizeof(R)>;

// A code outside 1 to most counts as not given: with most 2, a 2 stays 2, while 3 and -1 become 0.
int codeUpTo(int most, int code) { return code >= 1 && code <= most ? code : 0; }

// A direction up to 0.0001 long counts as none. Above 0.01 it is brought to length 1000, so (0, 0,
// 2) becomes (0, 0, 1000); between the two limits it is returned as it came.
std::optional<Vector_c> scaledDirection(const Vector_c& direction) {
    const double length = geometry::Length(direction);
    if (length <= 0.0001) return std::nullopt;
    return length > 0.01 ? direction * (1000 / length) : direction;
}

// The type field carries two numbers: 213 is type 13 with contour 2. An unset field is read as 10,
// which gives type 10 and contour 0.
db_seam_s seamOf(const R& record, Fields_t& get, const R::Seam_s& at) {
    const int code = record.Get(at.type) == UnsetInteger ? 10 : record.Get(at.type);
    db_seam_s seam;
    seam.type = code % 100;
    seam.contour = code / 100;
    seam.finish = get(at.finish);
    seam.increments = get(at.increments);
    // The shape is one field for the whole record, so both seams get the same value.
    seam.intermittent = codeUpTo(2, get(R::shape));
    seam.size = get(at.size);
    seam.length = get(at.length);
    seam.pitch = get(at.pitch);
    seam.angle = get(at.angle);
    seam.rootFace = get(at.rootFace);
    seam.rootOpening = get(at.rootOpening);
    seam.throat = get(at.throat);
    return seam;
}

std::optional<db_weld_s> ucmd_set_weld_parameters(const R& record) {
    Fields_t get(record);
    // The flags must be 0 or 1. The name goes into the assertion text so that a caller can tell
    // which field was wrong.
    const auto flag = [&](Int_t field, const std::string& name) {
        const int value = get(field);
        qzAssert(value == 0 || value == 1, "!\"Incorrect welding parameter (" + name + ") from RPC!\"");
        return value;
    };
    db_weld_s weld;
    // This flag and the one for the cast unit are checked but not kept in the weld.
    flag(R::invisible, "invisible");
    weld.connectAssemblies = flag(R::connectAssemblies, "connect_assemblies");
    weld.around = flag(R::around, "around");
    weld.shop = flag(R::shop, "wtype");
    flag(R::castUnit, "cast_unit");
    weld.number = get(R::number);
    weld.reference = get(R::reference);
    for (const int side : {0, 1}) weld.seams[side] = seamOf(record, get, R::seams[side]);
    // At most 100 points are read, whatever count the record states; a count of 0 or less gives no
    // polygon.
    for (int i = 0; i < std::min(get(R::polygonCount), 100); ++i) weld.polygon.push_back(get(R::polygon[i]));
    weld.direction = scaledDirection(get(R::direction)).value_or(Vector_c());
    // The reader is tested after the last field, because a failure at any of them must void the
    // whole weld.
    return get ? std::optional(weld) : std::nullopt;
}

// The fields that both outgoing records have. The type goes out bare here;
// ucmdSelectWeldingAttributes overwrites it with the form that includes the contour.
template <class Out>
void putShared(const db_weld_s& weld, Out& out) {
    for (const int side : {0, 1}) {
        const db_seam_s& seam = weld.seams[side];
        const auto& at = Out::seams[side];
        out.Set(at.type, seam.type);
        out.Set(at.finish, seam.finish);
        out.Set(at.size, seam.size);
        out.Set(at.length, seam.length);
        out.Set(at.pitch, seam.pitch);
        out.Set(at.angle, seam.angle);
    }
    out.Set(out.reference, weld.reference);
    out.Set(out.shop, weld.shop);
    out.Set(out.around, weld.around);
}

// On a weld that is built anew the user's choice stays while the component gives what it gave before.
void storeGivenCode(int weld, const char* name, int code) {
    // The component's last value lies under a name of its own, next to the code in use. If the
    // component gave 1 and the user chose 2, another 1 returns early and the 2 stays; a 3 replaces
    // both.
    const std::string given = "__given_" + std::string(name);
    if (code == dia_welding_stored_code(weld, given.c_str())) return;
    dia_welding_store_code(weld, given.c_str(), code);
    dia_welding_store_code(weld, name, code);
}

}  // namespace

int ucmd_create_welding(const ucmd_weld_record_t& record, const ucmd_connection_t& connection) {
    std::optional<db_weld_s> weld = ucmd_set_weld_parameters(record);
    const int main = connection.Get(connection.parts[0]), secondary = connection.Get(connection.parts[1]);
    // A weld needs exactly two parts, and they must differ. This is tested before the record's own
    // result, so a wrong connection is told even when the fields failed too.
    if (connection.Get(connection.count) != 2 || main == secondary) {
        logPrintf(1, "Error: Illegal connections for welding - welding not created\n");
        return dotRefuse("it welds two parts");
    }
    if (!weld) return 0;
    const std::vector<Vector_c> polygon = weld->polygon;
    const int id =
        polygon.empty() ? models().CreateWeld(*weld, main, secondary) : models().CreatePolygonWeld(*weld, main, secondary, polygon);
    if (!id)
        return dotRefuse("a part " + std::to_string(main) + " or " + std::to_string(secondary) + " is none, or its seams have no size");
    // The codes need the id, so they follow creation. A code out of range is stored as 0.
    storeGivenCode(id, weldPlacement, codeUpTo(2, record.Get(R::placement)));
    storeGivenCode(id, weldPreparation, codeUpTo(3, record.Get(R::preparation)));
    return id;
}

int ucmdModifyWelding(int id, const ucmd_weld_record_t& record, int changeSeams, int changeGeometry) {
    std::optional<db_weld_s> weld = ucmdRead<db_weld_s>(id);
    // The record is read when the id belongs to a weld; otherwise sent stays empty and nothing is
    // written.
    const std::optional<db_weld_s> sent = weld ? ucmd_set_weld_parameters(record) : std::nullopt;
    if (!sent) return 0;
    if (changeSeams) {
        for (const int side : {0, 1}) {
            db_seam_s seam = sent->seams[side];
            // The seam is replaced as a whole, so what must survive is copied into the new one
            // first: the intermittent code here and, on a polygon weld, the section, which seamOf
            // does not fill.
            seam.intermittent = weld->seams[side].intermittent;
            if (!weld->polygon.empty()) seam.section = weld->seams[side].section;
            weld->seams[side] = seam;
        }
        weld->reference = sent->reference;
        weld->shop = sent->shop;
        weld->around = sent->around;
    }
    if (changeGeometry && weld->polygon.empty()) {
        // One point makes no polygon. The return comes before the write, so seam changes already
        // made to this copy are dropped as well; no points at all are accepted.
        if (sent->polygon.size() == 1) return 0;
        weld->polygon = sent->polygon;
    }
    return ucmdWrite(*weld);
}

int ucmdSelectWeldingAttributes(int id, ucmd_weld_attributes_t& out) {
    const std::optional<db_weld_s> weld = ucmdRead<db_weld_s>(id);
    if (!weld) return 0;
    putShared(*weld, out);
    for (const int side : {0, 1}) {
        const db_seam_s& seam = weld->seams[side];
        const R::Seam_s& at = out.seams[side];
        // Puts together what seamOf takes apart: contour 2 and type 13 go out as 213.
        out.Set(at.type, seam.contour * 100 + seam.type);
        out.Set(at.increments, seam.increments);
        out.Set(at.rootFace, seam.rootFace);
        out.Set(at.rootOpening, seam.rootOpening);
        out.Set(at.throat, seam.throat);
    }
    // The record gets the low eight bits alone.
    out.Set(out.connectAssemblies, weld->connectAssemblies & 0xff);
    out.Set(out.placement, dia_welding_stored_code(id, weldPlacement));
    out.Set(out.preparation, dia_welding_stored_code(id, weldPreparation));
    return 1;
}

int ucmd_select_welding(int id, ucmd_weld_select_t& out) {
    const std::optional<db_weld_s> weld = ucmdRead<db_weld_s>(id);
    if (!weld) return ucmdFailed("ucmd_select_welding");
    putShared(*weld, out);
    out.Set(out.id, id);
    out.Set(out.system, weld->phase);
    out.Set(out.origin, {});
    // A weld without a usable direction leaves this field of the record untouched.
    if (const std::optional<Vector_c> direction = scaledDirection(weld->direction)) out.Set(out.direction, *direction);
    return 1;
}

RPC_COMMAND(ucmd_create_welding);
RPC_COMMAND(ucmdModifyWelding);
RPC_COMMAND(ucmdSelectWeldingAttributes);
RPC_COMMAND(ucmd_select_welding);

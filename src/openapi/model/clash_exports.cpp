// Clash checks for .NET code.

#include <cstddef>

#include "clashcheck/clash_run.h"
#include "dialogs/options/model_settings.h"
#include "openapi/model/list_handlers.h"
#include "voluma/query_interface.h"

namespace {

struct dotClashCheckOptions_t {
    double diameterExtra, lengthExtra;  // of bolts
    // 1 stores the two extras, 0 fills them in; with another value nothing happens and the answer
    // is 0.
    int32_t isWriting;                  // callers have 20 bytes
};
// The struct itself takes 24 bytes because its doubles align it to 8, so the offset of the last
// field is checked and not the size. Writing the struct as a whole would reach four bytes past
// what callers have.
static_assert(offsetof(dotClashCheckOptions_t, isWriting) == 16);

struct dotClashingObject_t {
    int32_t id, sub;
    char guid[64];
};
struct dotDetectedClash_t {
    dotClashingObject_t first, second;
    int32_t kind, gap;
    double overlap;
};
// Two objects of 72 bytes, two whole numbers and a double: 144 + 8 + 8 = 160.
static_assert(sizeof(dotDetectedClash_t) == 160);

int getOrSetOptions(dotClashCheckOptions_t& options) {
    if (options.isWriting == 1) {
        if (!dotAreNumbers({{options.diameterExtra, options.lengthExtra}})) return 0;
        return diaSetBoltClashCheckExtras(options.diameterExtra, options.lengthExtra);
    }
    return options.isWriting == 0 && diaGetBoltClashCheckExtras(&options.diameterExtra, &options.lengthExtra);
}

int getDetected(dotDetectedClash_t& record) {
    model::ClashRecord_s clash;
    if (!expClashCheckGetDetectedClash(&clash)) return 0;
    const auto write = [](dotClashingObject_t& object, int id, int sub) {
        object.id = id;
        object.sub = sub;
        dotWrite(object.guid, models().GetGuidText(id));
    };
    write(record.first, clash.first, clash.firstSub);
    write(record.second, clash.second, clash.secondSub);
    record.kind = clash.kind;
    record.overlap = clash.value;
    return 1;
}

int getCommonBoxes(const int32_t& a, const int32_t& b, const dotClientId_t& client) {
    const auto isSolid = [](int id) {
        const int type = models().dbGetObjectType(id);
        return id > 10 && (type == DB_PART || type == DB_SCREW || type == DB_REBAR || type == DB_SURFACING);
    };
    // -1 keeps objects without solids apart from two solids that have nothing in common, which
    // give 0.
    if (!isSolid(a) || !isSolid(b)) return -1;
    const solids::SolidMode mode(solids::ModeUsual);
    const auto solidOf = [](int id) { return solids::GetQueryInterface()->sol_create(id); };
    std::vector<Vector_c> corners;
    // Each box adds its lowest and then its highest corner, so three boxes put six points in the
    // list and the answer is 3.
    for (const geometry::Extrema_c& box : solids::OverlapBoxes(solidOf(a), solidOf(b))) {
        corners.push_back(box.min);
        corners.push_back(box.max);
    }
    dotPutClientPoints(client, corners);
    return int(corners.size() / 2);
}

}  // namespace

VG_EXPORT int dotExportGetSetClashCheckOptions(dotClashCheckOptions_t* options) { return dotServe(getOrSetOptions, options); }

VG_EXPORT int dotExportRunOrStopClashCheck(uint8_t run) {  // 1: it has begun, or has been stopped
    return dotServeModel([run] {
        if (!run) return expClashCheckStop();
        // The reset doubles as the test for a running check, so it has to come before the start.
        if (!expClashCheckResetClashCount()) return dotRefuse("a clash check is running");
        StartClashCheck();
        return 1;
    });
}

VG_EXPORT int dotExportGetNumberOfClashes(int32_t* count) {
    return dotServe(
        [](int32_t& out) {
            out = expClashCheckGetNumberOfClashes();
            return 1;
        },
        count);
}

VG_EXPORT int dotExportGetDetectedClash(dotDetectedClash_t* clash) { return dotServeModel(getDetected, clash); }

// The boxes of what two objects have in common, two corners each, wait in the client's list. How many; -1: they have no solids.
VG_EXPORT int dotExportGetIntersectionBoundingBoxes(int32_t* a, int32_t* b, dotClientId_t* client) {
    // Null is caught here because this call tells a failure by -1, while 0 would mean no common
    // box.
    return a && b && client ? dotServeModel(getCommonBoxes, a, b, client) : -1;
}

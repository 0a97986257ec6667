// Clash checks for .NET code.

#include <cstddef>

#include "clashcheck/clash_run.h"
#include "dialogs/options/model_settings.h"
#include "openapi/model/record.h"

namespace {

struct dotClashCheckOptions_t {
    double diameterExtra, lengthExtra;  // of bolts
    int32_t isWriting;                  // callers have 20 bytes
};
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
        object.id = id, object.sub = sub;
        dotWrite(object.guid, models().GetGuidText(id));
    };
    write(record.first, clash.first, clash.firstSub);
    write(record.second, clash.second, clash.secondSub);
    record.kind = clash.kind;
    record.overlap = clash.value;
    return 1;
}

}  // namespace

VG_EXPORT int dotExportGetSetClashCheckOptions(dotClashCheckOptions_t* options) { return dotServe(getOrSetOptions, options); }

VG_EXPORT int dotExportRunOrStopClashCheck(uint8_t run) {  // 1: it has begun, or has been stopped
    if (!run) return expClashCheckStop();
    if (!models().IsModelOpen() || !expClashCheckResetClashCount()) return 0;
    StartClashCheck();
    return 1;
}

VG_EXPORT int dotExportGetNumberOfClashes(int32_t* count) {
    return dotServe([](int32_t& out) { return out = expClashCheckGetNumberOfClashes(), 1; }, count);
}

VG_EXPORT int dotExportGetDetectedClash(dotDetectedClash_t* clash) { return dotServeModel(getDetected, clash); }

/*
 * Passes between the option registry and its users a few settings of the model: the default
 * adaptivity goes to the model library, the extras of the bolt clash check are read and set, and
 * the default bolt size is copied out as text. Nothing is kept here, so each call sees the options
 * as they are then.
 */
#include "dialogs/options/model_settings.h"

#include <cstdio>
#include <utility>

#include "base/options/opt_options.h"
#include "corpa/model/model.h"
#include "fundora/log.h"

namespace {

constexpr const char *diameterExtra = "QZ_BOLT_CLASH_CHECK_DIAM_EXTRA", *lengthExtra = "QZ_BOLT_CLASH_CHECK_LENGTH_EXTRA";

optOptions_c& options() { return optOptions_c::Get(); }

}  // namespace

// Not the extras of bolts: while the library has them, all its bolts are larger. A clash check hands them over for its own run.
void diaApplyModelSettingsFromOptions() {
    int adaptivity = options().GetInt("QZ_DEFAULT_ADAPTIVITY_TYPE");
    // A value outside 0 to 2 is reported and replaced: 3 reaches the library as 0. The option
    // itself keeps its value.
    if (adaptivity < 0 || adaptivity > 2) {
        mainReportAssert("OptionValue >= 0 && OptionValue <= 2", "dia_option_settings", __LINE__);
        adaptivity = 0;
    }
    model::Model_i::Get()->SetDefaultAdaptivity(adaptivity);
}

bool diaGetBoltClashCheckExtras(double* diameter, double* length) {
    if (!diameter || !length) return false;
    *diameter = options().GetDouble(diameterExtra);
    *length = options().GetDouble(lengthExtra);
    return true;
}

bool diaSetBoltClashCheckExtras(double diameter, double length) {
    // An extra that already has this value is not set again.
    for (const auto& [option, value] : {std::pair(diameterExtra, diameter), std::pair(lengthExtra, length)})
        if (options().GetDouble(option) != value) options().SetDouble(option, value);
    return true;
}

bool diaGetDefaultBoltSize(char* size) {
    // Cuts a longer text to 19 bytes and the ending zero.
    if (size) std::snprintf(size, diaBoltSizeLength, "%s", options().GetString("QZ_BOLT_SIZE").c_str());
    return size;
}

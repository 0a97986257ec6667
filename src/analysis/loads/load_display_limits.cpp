/*
 * Copies the height and magnitude limits of each kind of load from the options into the block that
 * the views hold, and sets the unit labels of the fields for them. Options and held values are
 * compared first. Only when something differs do the models get the limits, and only loads of the
 * changed kinds are replotted.
 */
#include "analysis/loads/load_display_limits.h"

#include <array>
#include <string>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/unit_settings.h"
#include "corpa/records/types.h"
#include "dialogs/controls/field_helpers.h"
#include "view/libio/plot_buffer.h"
#include "view/space/view_state.h"

namespace {

// A row's index here is also the index of its kind in the views' block and in the array for the
// models, so the order of the rows must agree with both.
constexpr struct Kind_s {
    int type;
    const char *minMagnitude, *minHeight, *maxMagnitude, *maxHeight;  // options
} kinds[LOAD_KINDS] = {
    {DB_POINT_LOAD, "QZ_POINTLOADMINMAGNITUDE", "QZ_POINTLOADMINHEIGHT", "QZ_POINTLOADMAXMAGNITUDE", "QZ_POINTLOADMAXHEIGHT"},
    {DB_LINE_LOAD, "QZ_LINELOADMINMAGNITUDE", "QZ_LINELOADMINHEIGHT", "QZ_LINELOADMAXMAGNITUDE", "QZ_LINELOADMAXHEIGHT"},
    {DB_AREA_LOAD, "QZ_AREALOADMINMAGNITUDE", "QZ_AREALOADMINHEIGHT", "QZ_AREALOADMAXMAGNITUDE", "QZ_AREALOADMAXHEIGHT"},
    {DB_UNIFORM_LOAD, "QZ_UNIFORMLOADMINMAGNITUDE", "QZ_UNIFORMLOADMINHEIGHT", "QZ_UNIFORMLOADMAXMAGNITUDE", "QZ_UNIFORMLOADMAXHEIGHT"},
    {DB_TEMPERATURE_LOAD, "QZ_TEMPERATURELOADMINMAGNITUDE", "QZ_TEMPERATURELOADMINHEIGHT", "QZ_TEMPERATURELOADMAXMAGNITUDE",
     "QZ_TEMPERATURELOADMAXHEIGHT"},
};

}  // namespace

bool loadmApplyLoadDisplayLimits() {
    std::array<wrldLoadLimits_t, LOAD_KINDS>& held = wrld_get_load_limits_block();
    std::array<bool, LOAD_KINDS> isChanged{};
    bool isAnyChanged = false;
    for (int kind = 0; kind < LOAD_KINDS; ++kind) {
        const auto option = [](const char* name) { return optOptions_c::Get().GetDouble(name); };
        const Kind_s& of = kinds[kind];
        const wrldLoadLimits_t wanted{option(of.minMagnitude), option(of.minHeight), option(of.maxMagnitude), option(of.maxHeight)};
        wrldLoadLimits_t& now = held[kind];
        // The comparison is exact: once an option has been copied into the block, it compares
        // equal until somebody changes it.
        isChanged[kind] = !(now.minMagnitude == wanted.minMagnitude && now.minHeight == wanted.minHeight &&
                            now.maxMagnitude == wanted.maxMagnitude && now.maxHeight == wanted.maxHeight);
        if (isChanged[kind]) {
            now = wanted;
            isAnyChanged = true;
        }
    }
    if (!isAnyChanged) return true;
    // Four numbers for each kind, changed or not, in the order of the struct: kind 2 fills places
    // 8 to 11.
    double all[4 * LOAD_KINDS];
    for (int kind = 0; kind < LOAD_KINDS; ++kind) {
        const wrldLoadLimits_t& of = held[kind];
        all[4 * kind] = of.minMagnitude;
        all[4 * kind + 1] = of.minHeight;
        all[4 * kind + 2] = of.maxMagnitude;
        all[4 * kind + 3] = of.maxHeight;
    }
    models().SetLoadLimits(all);  // before the loads are drawn by them
    // The flags were kept from the first loop because the old limits are overwritten by now.
    for (int kind = 0; kind < LOAD_KINDS; ++kind)
        if (isChanged[kind]) io_replot_objects_of_type(kinds[kind].type);
    PlotBufferFlush();
    return true;
}

int loadmSetLoadLimitUnitLabels() {
    // The quantity is only a part of the field's name, and the unit is given separately: the call
    // with "100", 9, 10 and 300 labels Unitlabel_100_9 and Unitlabel_100_10 with unit 300.
    const auto label = [](const char* quantity, int first, int last, int unit) {
        for (int i = first; i <= last; ++i)
            diaFieldSetLabelText((std::string("Unitlabel_") + quantity + '_' + std::to_string(i)).c_str(), untGetUnitLabel(unit).c_str());
    };
    label("100", 1, 2, 100);
    label("110", 3, 4, 110);
    label("120", 5, 8, 120);
    label("100", 9, 10, 300);
    label("10", 1, 10, 10);
    return 1;
}

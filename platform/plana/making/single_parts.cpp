/*
 * Prepares the settings of a drawing for views of single parts: takeSinglePartSettings loads the
 * saved set that the layout names, if any, and then lays the QZ_SINGLE options over it.
 * keepsItsScale asks for the same scale option again, so both must agree on when it counts as
 * given.
 */
#include "plana/making/single_parts.h"

#include <utility>

#include "plana/callbacks.h"
#include "plana/classes.h"
#include "plana/state.h"

namespace drawings {

namespace {

void takeOptions(drDrawing_s& d) {
    constexpr std::pair<const char*, int32_t drPartDimensioning_s::*> numbers[] = {
        {"QZ_SINGLE_PART_EXTREMA", &drPartDimensioning_s::main_part_extrema},
        {"QZ_SINGLE_PART_SHAPE", &drPartDimensioning_s::main_part_shape},
        {"QZ_SINGLE_SCREW_INTERNAL", &drPartDimensioning_s::screw_main_internal},
        {"QZ_SINGLE_SCREW_POSITIONS", &drPartDimensioning_s::main_part_screw_pos},
        {"QZ_SINGLE_USE_WORKING_POINTS", &drPartDimensioning_s::main_work_points},
        {"QZ_SINGLE_CENTERED_SCREW", &drPartDimensioning_s::pos_cent_screw},
        {"QZ_SINGLE_COMBINE_WAY", &drPartDimensioning_s::prog_no},
        {"QZ_SINGLE_CLOSE_DIMENSIONS", &drPartDimensioning_s::create_close_dim},
        {"QZ_SINGLE_CLOSE_SHORT_DIMENSIONS", &drPartDimensioning_s::close_dim},
        {"QZ_SINGLE_X_DIMENSION_TYPE", &drPartDimensioning_s::DimTypeInXDirection},
    };
    // The present value goes in as the fallback, so an option that nobody has set leaves what the
    // saved set brought. The table holds whole numbers of `dimensioning`; other types and
    // structures are dealt with below.
    for (const auto& [name, field] : numbers) d.dimensioning.*field = intOption(name, d.dimensioning.*field);
    d.dimensions.dim_type = intOption("QZ_SINGLE_DIMENSION_TYPE", d.dimensions.dim_type);
    d.dimensioning.base_forward_offset = doubleOption("QZ_SINGLE_FORWARD_OFFSET", d.dimensioning.base_forward_offset);
    d.dimensioning.subgroup_length = doubleOption("QZ_SINGLE_COMBINE_DISTANCE", d.dimensioning.subgroup_length);
    d.dimensioning.subgroup_distance = doubleOption("QZ_SINGLE_COMBINE_MIN_DISTANCE", d.dimensioning.subgroup_distance);
    // Zero or less means that no scale is wanted, and the one in the drawing stays.
    if (const double scale = doubleOption("QZ_SINGLE_SCALE", 0); scale > 0) d.views.main_scale = scale;
    if (boolOption("QZ_SINGLE_NO_SHORTEN")) d.views.ViewShorteningOn = 0;
}

}  // namespace

void takeSinglePartSettings(drDrawing_s& d) {
    // The saved set comes first, since loading it after the options would overwrite them. The
    // loader works on a handle, so the fields are copied into it and back again.
    if (const std::string file = d.layout.single_attrib_file; !file.empty()) {
        drDrawing_c handle;
        handle.Fields().Assign(d);
        callbacks().LoadIncludedSinglePartAttributes(handle, file);
        d = handle.Fields();
    }
    takeOptions(d);
}

// The same test as in takeOptions: a scale set by option is held, while one from the saved set may
// still change.
bool keepsItsScale(const drView_s& view) { return (view.placement & DR_VIEW_SINGLE_PART) && doubleOption("QZ_SINGLE_SCALE", 0) > 0; }

}  // namespace drawings

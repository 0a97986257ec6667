#include "shell/settings/option_listeners.h"

#include "base/options/opt_options.h"
#include "components/commands/environment_queries.h"
#include "fabrication/nc/nc_profile_names.h"
#include "groups/object_colors.h"
#include "view/dgl/view_colors.h"
#include "voluma/query_interface.h"

void applRegisterOptionListeners() {
    optOptions_c& options = optOptions_c::Get();
    options.AddListener("QZ_USE_EIGHT_COLORS_IN_MODELING_VIEWS", diaReprMakeEightColorsListener());
    options.AddListener("QZ_USE_EIGHT_COLORS_IN_MODELING_VIEWS", dglMakeEightColorsListener());
    options.AddListener("QZ_USE_FLAT_DESIGNATION", ncMakeFlatDesignationListener());
    const auto rebuildSolids = [](double) { solids::GetQueryInterface()->DropSolids(); };
    for (const char* option : {"QZ_BOLT_LENGTH_EPSILON", "QZ_WARP_MAX_ANGLE_BETWEEN_CS"})
        options.AddListener(option, std::function<void(double)>(rebuildSolids));
    options.AddListener("QZ_IMPERIAL_INPUT", std::function(ucmd_set_imperial_unit_used));
}

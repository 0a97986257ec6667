#include "dialogs/parts/bolt_attributes.h"

#include <algorithm>
#include <cmath>

#include "corpa/model/model.h"
#include "corpa/objects/co_bolt.h"
#include "fundora/text.h"
#include "indexa/bolts.h"

namespace {

void setCatalogSize(db_bolt_s& bolt) {
    catalogs::BoltCatalog_i& catalog = *catalogs::BoltCatalog_i::Get();
    const auto hasSize = [&](double size) { return std::abs(size - bolt.size) < 0.0001; };
    if (std::ranges::any_of(catalog.GetSizes(bolt.standard), hasSize)) return;
    for (const std::string& standard : catalog.GetStandards(0)) {
        const std::vector<double> sizes = catalog.GetSizes(standard);
        if (sizes.empty()) continue;
        bolt.standard = standard;
        bolt.size = sizes.front();
        return;
    }
}

}  // namespace

dia_screw_attr_t& dia_screw_get_attr() {
    static dia_screw_attr_t values;
    return values;
}

void dia_screw_new_bolt_record(db_bolt_s& bolt) {
    const dia_screw_attr_t& values = dia_screw_get_attr();
    bolt = {};
    bolt.standard = std::string(values.sp_standard).substr(0, 31);
    bolt.size = tools::ReadNumber(values.sp_size).value_or(0);
    setCatalogSize(bolt);
    bolt.hole = bolt.size + values.sp_tolerance;
    bolt.group = values.sp_group;
    bolt.perfLength = values.sp_perflen;
    bolt.extraLength = values.sp_extralen;
    bolt.slotX = values.sp_longholex;
    bolt.slotY = values.sp_longholey;
    bolt.slotDirection = values.LongHoleDirection;
    bolt.slotType = values.LongHoleType;
    bolt.slots = coBolt_c::CalculateUnifiedLongHolesValue(values.sp_longhole1, values.sp_longhole2, values.sp_longhole3,
                                                          values.sp_longhole4, values.sp_longhole5);
    bolt.structure = coBolt_c::GetBoltStructureFromParameters(values.sp_bolt, values.sp_wash1, values.sp_wash2, values.sp_wash3,
                                                              values.sp_nut1, values.sp_nut2);
    bolt.assemblyType = values.sp_assemblytype;
    bolt.threadIn = values.sp_thread_in;
    bolt.connectAssemblies = values.sp_connect_assemblies;
    bolt.place = {values.sp_pos_plane,
                  values.sp_rotation,
                  values.sp_pos_depth,
                  values.sp_value_pos_plane,
                  values.sp_value_rotation,
                  values.sp_value_pos_depth,
                  {values.sp_dx1, values.sp_dy1, values.sp_dz1},
                  {values.sp_dx2, values.sp_dy2, values.sp_dz2}};
    bolt.shape = values.sp_rastertype;
    bolt.distX = values.sp_distx;
    bolt.distY = values.sp_disty;
}

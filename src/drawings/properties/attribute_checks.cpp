#include "drawings/properties/attribute_checks.h"

#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/properties/dimension_sets.h"
#include "drawings/properties/layout_attributes.h"
#include "drawings/properties/view_creation.h"

const char* gr_check_dialog_attributes(const gr_attr_dialog_t& row, bool onlyEnabled) {
    const void* set = row.pCurrentAttributes;
    switch (row.DialogType) {
        case 4: return CheckLayoutAttributes(*static_cast<const gr_dl_at_t*>(set), onlyEnabled);
        case 5:
        case 141: return gr_dv_check_attributes(*static_cast<const gr_dv_at_t*>(set), onlyEnabled);
        case 7: return gr_dcd_check_attributes(*static_cast<const gr_dcd_at_t*>(set), onlyEnabled);
        case 8: return gr_dd_check_attributes(*static_cast<const gr_dd_at_t*>(set), onlyEnabled, row.pParentName);
        case 9: return gr_ddpl_check_attributes(*static_cast<const gr_ddpl_at_t*>(set), onlyEnabled);
        default: return nullptr;
    }
}

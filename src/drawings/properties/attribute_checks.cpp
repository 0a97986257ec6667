#include "drawings/properties/attribute_checks.h"

#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/dimension_sets.h"
#include "drawings/properties/layout_attributes.h"
#include "drawings/properties/view_creation.h"

namespace {

// The least distance, or height, that a value may have.
const char* tooSmall(double value, int isEnabled, bool onlyEnabled, const char* message) {
    return !(value >= 1) && (isEnabled || !onlyEnabled) ? message : nullptr;
}
const char* checkPlacing(const void* set, bool onlyEnabled, const char* message) {
    const auto& placing = *static_cast<const gr_txpl_at_t*>(set);
    return tooSmall(placing.text_freepl_min, placing.text_freepl_min_en, onlyEnabled, message);
}
const char* checkWeldMark(const void* set, bool onlyEnabled) {
    const auto& mark = *static_cast<const grat_weld_mark_at_t*>(set);
    return tooSmall(mark.text_height, mark.text_height_en, onlyEnabled, "text_attr_err_height");
}
const char* checkView(const void* set, bool onlyEnabled) {
    const auto& view = *static_cast<const gr_view_at_t*>(set);
    return !(view.view_scale > 0) && (view.scale_en || !onlyEnabled) ? "view_attr_err_view_scale" : nullptr;
}

}  // namespace

const char* gr_check_dialog_attributes(const gr_attr_dialog_t& row, bool onlyEnabled) {
    const void* set = row.pCurrentAttributes;
    switch (row.DialogType) {
        case 4: return CheckLayoutAttributes(*static_cast<const gr_dl_at_t*>(set), onlyEnabled);
        case 5:
        case 141: return gr_dv_check_attributes(*static_cast<const gr_dv_at_t*>(set), onlyEnabled);
        case 7: return gr_dcd_check_attributes(*static_cast<const gr_dcd_at_t*>(set), onlyEnabled);
        case 8: return gr_dd_check_attributes(*static_cast<const gr_dd_at_t*>(set), onlyEnabled, row.pParentName);
        case 9: return gr_ddpl_check_attributes(*static_cast<const gr_ddpl_at_t*>(set), onlyEnabled);
        case 14: return checkPlacing(set, onlyEnabled, "dpmpl_err_text_freepl_min");
        case 16: return checkPlacing(set, onlyEnabled, "dsmpl_err_text_freepl_min");
        case 49: return checkPlacing(set, onlyEnabled, "djmpl_err_text_freepl_min");
        case 60: return checkPlacing(set, onlyEnabled, "dnpmpl_err_text_freepl_min");
        case 20: return checkView(set, onlyEnabled);
        case 25:
        case 26:
        case 51:
        case 61: return checkPlacing(set, onlyEnabled, "vmpl_err_text_freepl_min");
        case 36:
        case 38:
        case 82: return checkPlacing(set, onlyEnabled, "txpl_attr_err_text_freepl_min");
        case 41:
        case 45: return checkWeldMark(set, onlyEnabled);
        case 99: return checkPlacing(set, onlyEnabled, "SurfaceTreatmentMarkPlacingIllegalMinimalDistance");
        default: return nullptr;
    }
}

#include "drawings/attributes/drawing_resources.h"

#include <algorithm>
#include <vector>

#include "base/attributes/attribute_resources.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/drawing_settings.h"
#include "drawings/properties/record_layouts.h"

namespace {

std::vector<gr_resource_map_entry_t> nameMap = {
#include "drawings/attributes/drawing_name_map.inc"
};

auto findRow(std::string_view dialog) { return std::ranges::find(nameMap, dialog, &gr_resource_map_entry_t::dialog); }

}  // namespace

void grRegisterDrawingResources() {
    SetAttributeResourceTable(grDrawingRecordLayouts());
    SetAttributeResourceMap(nameMap);
    grRegisterDrawingSettingUpgrade();
}

std::string_view GetDrawingResourceName(std::string_view dialog) {
    const auto row = findRow(dialog);
    return row == nameMap.end() ? std::string_view() : row->resource;
}

void SetDrawingResourceName(std::string_view dialog, std::string_view resource) {
    if (const auto row = findRow(dialog); row != nameMap.end()) {
        row->resource = resource;
    } else {
        nameMap.push_back({dialog, resource});
        grRegisterDrawingResources();  // the rows may have moved
    }
}

bool SetDrawingDialogEnables(const char* dialog, int value) {
    const gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    if (!row) return false;
    grRegisterDrawingResources();
    return SetAttributeEnableFields(dialog, row->pCurrentAttributes, value);
}

#include "drawings/attributes/detail_attributes.h"

#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/properties/attribute_records.h"

bool gratIsDetailBoundaryRectangle() {
    const gr_attr_dialog_t* row = FindAttributeDialog("detail_dial");
    return row && static_cast<const gr_detail_at_t*>(row->pStoredAttributes)->SymbolShape == 1;
}

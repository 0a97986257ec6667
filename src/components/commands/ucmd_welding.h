#pragma once

// Commands that make, change and read welds.

#include "component_client/command_records.h"

int ucmd_create_welding(const component::ucmd_weld_record_t& record,
                        const component::ucmd_connection_t& connection);  // the weld between its two parts
// With the seams go the reference text and the flags "shop" and "around". Only a weld without a polygon takes that of the record.
int ucmdModifyWelding(int id, const component::ucmd_weld_record_t& record, int changeSeams, int changeGeometry);

int ucmdSelectWeldingAttributes(int id, component::ucmd_weld_attributes_t& out);
int ucmd_select_welding(int id, component::ucmd_weld_select_t& out);

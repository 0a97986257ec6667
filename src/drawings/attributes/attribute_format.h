#pragma once

// The attribute file: a line "key value" for each field of a record, in any order. Texts stand in double quotes, with byte 1 for a line
// break. Lines that name no field are passed over, and fields that no line names keep their values.
// The layout is that of the dialog in the registered tables (attribute_resources.h).

#include <string>

class ToolFile_c;

bool ReadAttributeFile(const std::string& path, const char* dialog, void* record);                     // false leaves the record as it was
bool WriteAttributeResource(ToolFile_c*, const char* dialog, const void* record, const char* prefix);  // prefix of the keys, or null

bool RunAttributeConverter(const std::string& path);  // writes an old drawing setting anew, into the model's attributes. Always true

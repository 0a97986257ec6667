#pragma once

// The attribute file: a line "key value" for each field of a record, in any order. Texts stand in double quotes, with byte 1 for a line
// break. Lines that name no field are passed over, and fields that no line names keep their values.
// The layout is that of the dialog in the registered tables (attribute_resources.h).

#include <optional>
#include <string>

class ToolFile_c;

bool ReadAttributeFile(const std::string& path, const char* dialog, void* record);                     // false leaves the record as it was
bool WriteAttributeResource(ToolFile_c*, const char* dialog, const void* record, const char* prefix);  // prefix of the keys, or null

std::string FormatAttributeNumber(double);  // with six decimals, unless these would change it: an expansion of 1.17e-5 has more

// The text under the first key with this ending.
std::optional<std::string> ReadAttributeText(const std::string& path, std::string_view keyEnding);

// How the owner of some records brings their old files up to date. Both are called for every file that is read.
struct AttributeFileUpgrade_s {
    std::string (*convertFile)(const std::string& path, const char* dialog);  // the file to read in its place; "": itself
    void (*completeRecord)(const char* dialog, void* record);
};
void SetAttributeFileUpgrade(AttributeFileUpgrade_s);

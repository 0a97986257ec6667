#pragma once

// The layouts of the records in attribute_records.h, and new records by name.

#include <cstring>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

#include "base/attributes/attribute_resources.h"
#include "fundora/misc.h"

std::span<const gr_resource_t> grDrawingRecordLayouts();
size_t grRecordSize(std::string_view layout);               // 0: no such record
bool grBeginRecord(std::string_view layout, void* record);  // gives each field the value that it is declared with
template <size_t Size>
void grSetText(char (&field)[Size], std::string_view text) {  // cut to what it holds, never inside a character
    field[tools::CutUtf8(text, Size - 1).copy(field, Size - 1)] = 0;
}
template <class T>
void grClearRecord(T& record) {  // 0 and empty texts everywhere, check boxes too
    static_assert(std::is_trivially_copyable_v<T>);
    std::memset(static_cast<void*>(&record), 0, sizeof record);
}

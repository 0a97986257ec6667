/*
 * Compares the word exactly and runs the report or clean-up that belongs to it; null counts as an
 * empty word.
 */
#include "commands/kit/memory_inquiry.h"

#include <cstdarg>
#include <string_view>

#include "base/kit/callback.h"
#include "base/tools/allocator.h"
#include "corpa/model/model.h"
#include "fundora/log.h"

namespace {

// Passed to allocatorReport as its printer. A null format prints nothing, but va_end still has to
// follow va_start.
int kit_memory_log_callback(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    if (format) logger::Printf_ToStdOutAndExternal_VA(1, format, arguments);
    va_end(arguments);
    return 1;
}

}  // namespace

int kit_memory_inquiry(const char* command) {
    const std::string_view word = command ? command : "";
    if (word == "allocators") allocatorReport(kit_memory_log_callback);
    if (word == "tables") model::Model_i::Get()->PrintTables();
    if (word == "delete_solids") model::Model_i::Get()->DropSolids();
    return 0;
}

DA_CALLBACK_AS(acmd_inq_mem, kit_memory_inquiry);

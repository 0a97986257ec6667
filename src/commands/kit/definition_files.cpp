/*
 * Reads a description file with the kit's messages diverted into a string, and settles what
 * happens to texts defined twice. The reader calls the string check during reading, and the
 * handler from before is put back afterwards, whether reading worked or not.
 */
#include "commands/kit/definition_files.h"

#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "fundora/log.h"
#include "ulmen/display.h"

namespace {
// Kept here so that the current handler can be read back and restored.
kitDisplayHandler_t displayHandler = nullptr;
bool isRedefinitionReported = true;  // by the first file only
}  // namespace

kitDisplayHandler_t kit_get_display_handler() { return displayHandler; }

int kit_set_display_handler(kitDisplayHandler_t handler) {
    kitSetDisplayHandler(displayHandler = handler);
    return 1;
}

int kit_string_definition_check(int object, const char* name) {
    if (!name || !*name) return 1;
    // A text may exist under either class, so the plain one is tried when the first gives 0.
    int known = kit_dao_findobject(1, "string_utf8", name, 0);
    if (!known) known = kit_dao_findobject(1, "string", name, 0);
    if (known && known == object) return 0;
    if (isRedefinitionReported) {
        logPrintf(1, "String \"%s\" already defined. New definition ignored.\n", name);
        msgShowInfoText("info", "redefinition_of_string_ignored", name);
    }
    return 1;
}

bool kit_read_ail_file(const char* path) {
    const kitDisplayHandler_t before = kit_get_display_handler();
    kit_set_display_handler(logger::KitMessagesToString);
    // The result is dropped on purpose: a later failure should quote only this file's messages.
    logger::TakeKitMessages();
    const bool isRead = kit_das_readail(path, kit_string_definition_check) == FNK_ERROR_OK;
    if (!isRead) {
        logPrintf(1, "Failed reading file: \"%s\" %s\n", path, logger::TakeKitMessages().c_str());
        msgShowInfoText("info", "failed_reading_ail_file", path);
    }
    // Set after a failed reading too.
    isRedefinitionReported = false;
    kit_set_display_handler(before);
    return isRead;
}

/*
 * Shows a prompt with the name of the operation, and rings, if isReached is set when the object is
 * destroyed.
 */
#include "base/messages/own_work.h"

#include "base/messages/message_status.h"

msgOwnWork_c::~msgOwnWork_c() {
    if (isReached) msgShowTextByMode("message", "not_built_yet", name, msgPromptAndBell);
}

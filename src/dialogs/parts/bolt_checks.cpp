#include "dialogs/parts/bolt_checks.h"

#include <string>

#include "base/messages/message_status.h"
#include "corpa/inquire/content_value.h"

bool dia_screw_tell_if_not_made(int id) {
    const auto answer = model::GetContentValue("BOLT", id, "NAME_FULL");
    const std::string* const name = answer ? std::get_if<std::string>(&*answer) : nullptr;
    if (!name || !name->ends_with('?')) return false;
    msgShowPromptText("bolts", "not_in_catalog", *name);
    return true;
}

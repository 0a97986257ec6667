/*
 * Holds one set of status bits and one reason text for the whole program, so what a run adds stays
 * until jointStatusReset clears both.
 */
#include "misc/objects/component_status.h"

#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "corpa/objects/changes.h"

namespace {
unsigned status = 0;
std::string reason;
}  // namespace

int jointStatusAddBits(unsigned bits) {
    status |= bits;
    return 1;
}

int jointStatusReset() {
    status = 0;
    reason.clear();
    return 1;
}

unsigned jointStatusGet() { return status; }

void jointStatusSetReason(const std::string& text) { reason = text; }

bool jointStatusIsTold() {
    constexpr int none = 0;
    return model::objects::FollowsInputs(none);
}

// The reason and the warning bit are set even when the message is held back; bits set earlier
// stay.
int jointStatusWarn(const std::string& key) {
    constexpr unsigned warning = 1;
    jointStatusSetReason(msgGetText("joint", key));
    if (jointStatusIsTold()) msgShowInfo("joint", key);
    return jointStatusAddBits(warning);
}

const std::string& jointStatusReason() { return reason; }

#pragma once

#include <cstdint>
#include <string>

int diaChangeServerNamePopupCB();  // asks for another server of the model that the open dialog shows; 1
// A model is locked by somebody since that time (seconds since 1970, UTC): asks whether to wait, and waits. True: try again.
bool diaLockedModelRetryCallback(const std::string& owner, int64_t since, bool withoutAsking);

/*
 * Holds one listener for errors and one for warnings; setting one hands back its predecessor, so
 * that a caller can restore it later, and an empty function ends the telling.
 */
#include "base/messages/error_listener.h"

#include <utility>

namespace {
msgErrorListener_t listener, warningListener;
}

msgErrorListener_t msgSetErrorListener(msgErrorListener_t next) { return std::exchange(listener, std::move(next)); }

bool msgTellErrorListener(const std::string& text) {
    if (listener) listener(text);
    return listener != nullptr;
}

msgErrorListener_t msgSetWarningListener(msgErrorListener_t next) { return std::exchange(warningListener, std::move(next)); }

void msgTellWarningListener(const std::string& text) {
    if (warningListener) warningListener(text);
}

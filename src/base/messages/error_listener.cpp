#include "base/messages/error_listener.h"

#include <utility>

namespace {
msgErrorListener_t listener;
}

msgErrorListener_t msgSetErrorListener(msgErrorListener_t next) { return std::exchange(listener, std::move(next)); }

void msgTellErrorListener(const std::string& text) {
    if (listener) listener(text);
}

#pragma once

// Errors in the status line, those that ring the bell, for whoever has no status line to read.

#include <functional>
#include <string>

using msgErrorListener_t = std::function<void(const std::string& text)>;

msgErrorListener_t msgSetErrorListener(msgErrorListener_t);  // the one before
void msgTellErrorListener(const std::string& text);

void msgShowError(const std::string& text);  // such an error: in the info part, with the bell

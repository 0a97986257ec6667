#pragma once

// Errors in the status line, those that ring the bell, for whoever has no status line to read.

#include <functional>
#include <string>
#include <string_view>

using msgErrorListener_t = std::function<void(const std::string& text)>;

msgErrorListener_t msgSetErrorListener(msgErrorListener_t);  // the one before
bool msgTellErrorListener(const std::string& text);          // false: there is none

// The same for warnings there: the work is done, but somebody should look at it.
msgErrorListener_t msgSetWarningListener(msgErrorListener_t);
void msgTellWarningListener(const std::string& text);
// Such a warning, of the group "info", in the prompt part. The message log gets it with `inLog` where the argument had no room for all.
void msgShowWarning(std::string_view id, std::string_view argument = {}, std::string_view inLog = {});

void msgShowError(const std::string& text);  // such an error: in the info part, with the bell

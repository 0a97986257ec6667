#pragma once

// The kind of a message dialog, beside those of message_dialogs.h, that looks like a warning, but tells of work that is done: scripts and
// macros go on.
constexpr int msgCaution = 4;

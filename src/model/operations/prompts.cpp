#include "model/operations/prompts.h"

#include "base/messages/message_status.h"
#include "dialogs/dialog_kit_helpers.h"
#include "dialogs/status_bar.h"

int ShowPrompt(const char* key) { return msgShowInfo("prompt", key ? key : ""), 1; }
int ShowLabelPrompt(const char* label) { return diaPrintStatusMessage(nullptr, diaGetLabelText(label)), 1; }

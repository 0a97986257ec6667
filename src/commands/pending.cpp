#include "commands/acmd_command_stack.h"
#include "commands/callback.h"
#include "commands/kit/fenestra_interface.h"
#include "commands/named_callbacks.h"
#include "fundora/pending_call.h"

// Analysis, model-sharing and tool-launch callbacks

// Menu callbacks: model views, selection, inquiry, numbering and model maintenance

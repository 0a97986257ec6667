#include "fundora/pending_call.h"
#include "shell/callbacks/registration.h"

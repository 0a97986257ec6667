#include "commands/callback.h"

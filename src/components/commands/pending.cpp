#include "components/rpc/command.h"

PENDING_COMMAND(ucmdGetMarketSize);

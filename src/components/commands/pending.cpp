#include "components/rpc/command.h"

PENDING_COMMAND(ucmdCreateAreaLoad);
PENDING_COMMAND(ucmdGetMarketSize);
PENDING_COMMAND(ucmdGetWindLoadGroupInDir);
PENDING_COMMAND(ucmdModifyAreaLoad);
PENDING_COMMAND(ucmdSelectAreaLoad);

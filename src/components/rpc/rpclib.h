#pragma once

int rpc_CloseAllConnections();  // to component applications, at exit; 0 when all were closed

// The steps of model sharing, for the .NET program that moves the packets.

#include "openapi/model/core_interface.h"
#include "sharing/sharing_operations.h"

struct dotSharingRecord_s : SharingRequest_s {};

int dotPluginInterface_ci::SharingOperation(dotSharingRecord_s& record) { return shrRunOperation(record); }

// The steps of model sharing, for the .NET program that moves the packets.

#include "model/sharing/sharing_operations.h"
#include "openapi/model/core_interface.h"

struct dotSharingRecord_s : SharingRequest_s {};

int dotPluginInterface_ci::SharingOperation(dotSharingRecord_s& record) { return shrRunOperation(record); }

#pragma once

// The analysis side of the programming interface: its start, and what all its exports share.

#include "openapi/analysis/analysis_records.h"
#include "openapi/model/core_interface.h"

bool StartDotNetAnalysisProxy(const char* assembly, const char* method);  // makes the analysis interface, then calls the method

class dotAdDotNetInterface_ci : public dotPluginInterface_c {  // while there is one, the exports answer
public:
    dotAdDotNetInterface_ci();
    ~dotAdDotNetInterface_ci() override;
    dotAdDotNetInterface_ci(const dotAdDotNetInterface_ci&) = delete;
    dotAdDotNetInterface_ci& operator=(const dotAdDotNetInterface_ci&) = delete;
};

VG_EXPORT int DotAnalysisExportGetDotType(dotAdHead_t*);  // 1

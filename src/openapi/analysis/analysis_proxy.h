#pragma once

bool StartDotNetAnalysisProxy(const char* assembly, const char* method);  // makes the analysis interface, then calls the method

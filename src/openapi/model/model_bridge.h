#pragma once

bool StartModelBridge(const char* assembly, const char* method);  // makes the interface that exports ask, then calls the method

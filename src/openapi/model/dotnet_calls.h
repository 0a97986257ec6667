#pragma once

// Calls from the system into its .NET assemblies, each named by its full name.

bool CallDotNetStaticMethod(const char* assembly, const char* method);  // false, and a log line, when it failed

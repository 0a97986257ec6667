#pragma once

// Connects the system with what surrounds it: its callback objects for the other libraries, then the .NET side and its plug-ins.
bool applStartDotNetProxies();  // what the start of the plug-in manager answers

#pragma once

// An operation whose module is not built yet stands in its folder's pending.cpp: it calls pendingCall with its own name and answers
// the neutral value that its callers expect. Whoever builds the module deletes the entry.
void pendingCall(const char* name);   // logs the name, once a process

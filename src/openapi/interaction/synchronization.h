#pragma once

// .NET code that waits for the user hands over a function. It is called once, when the command that was started for it is over.

using dotSynchronization_t = void (*)();

void SetSynchronizationCallback(dotSynchronization_t);
int RunSynchronizationCallback();  // 1

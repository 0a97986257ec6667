#pragma once

int RunSynchronizationCallback();  // tells .NET code that waits for the user; once

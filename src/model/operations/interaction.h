#pragma once

int ResetInteractiveState();  // ends picks in the views and those that .NET code waits for

#pragma once

// Objects that others who share the model cannot change meanwhile.

int LockSelectedObjects();
int CheckLockForSelectedObjects();  // tells how many are locked

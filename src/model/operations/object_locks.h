#pragma once

// Locked objects refuse changes until somebody unlocks them. The status line tells how many were done.

int LockSelectedObjects();  // these two answer 1 when a lock has changed
int UnlockSelectedObjects();
int CheckLockForSelectedObjects();  // tells how many are locked

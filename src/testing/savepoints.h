#pragma once

// States of the model that tests come back to, by numbers that no other savepoint of the process gets. 0: failed, also for a savepoint of
// a model that was closed. Drawings are not taken back.

int qztCreateSavepoint();  // its number
int qztRollbackToSavepoint(int savepoint);
int qztDeleteSavepoint(int* savepoint);  // 0 afterwards

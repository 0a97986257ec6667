#pragma once

// States of the model that tests come back to. 0: failed.

int qztCreateSavepoint();  // its number
int qztRollbackToSavepoint(int savepoint);
int qztDeleteSavepoint(int* savepoint);  // 0 afterwards

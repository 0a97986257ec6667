#pragma once

int jntmGetComponentKind(int number);  // 1 connection 2 detail 3 user connection 4 user detail 5 none
int jntmGetComponentNumberInKind(int number);

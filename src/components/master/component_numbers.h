#pragma once

constexpr int FirstDetail = 1000, FirstMacro = 1'000'000, NumbersOfDeveloper = 10'000'000;

int jntmGetComponentKind(int number);  // 1 connection 2 detail 3 user connection 4 user detail 5 none
int jntmGetComponentNumberInKind(int number);

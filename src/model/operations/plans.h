#pragma once

// Plans: models of others, whose differences the user takes over or not. 1 done.

int e3OpenPlan(const char* number);
int e3ClosePlan(const char* parameter);
int e3PlanDisplayModel();  // beside it, as the menu switch says
int e3DoSelectedDifferencesToModel();
int e3RejectSelectedObjects();
int e3IgnoreSelectedObjects();
int e3UnignoreSelectedObjects();

#pragma once

// How a load spans over the parts under it: along the primary axis, or both ways by its weight.

int diaRefreshLoadSpanning();                                    // which fields of the current dialog can be used. 1
int diaSetPrimaryAxisFromPick(const char* parameter, int part);  // "dialog;parallel" or "…;perpendicular"; 1 done

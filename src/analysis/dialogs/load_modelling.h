#pragma once

// What the options dialog asks of loads and their combinations.

// QZ_ANALYSISCODE tells the design code by a number of its own, the dialog by the place in a menu, from 1. What is unknown is the Eurocode.
int diaAnalysisCodeToMenuIndex(int code);
int diaMenuIndexToAnalysisCode(int index);

bool diaApplyLoadModellingSettings();  // to the current analysis model, its load groups and the loads that are drawn

#pragma once

// What the user wants to see of a comparison or a plan, by the change flags that the model library gives for each object.

enum diaStatusFlag_e : unsigned { diaStatusEqual = 0x80, diaStatusIgnored = 0x100, diaStatusHidden = 0x200 };

int diaClassifyStatusWord(unsigned flags);  // 1 green, 2 yellow, 3 red; 0 none
bool diaComparisonShowsCategory(unsigned flags);
bool diaComparisonShowsOthers();  // of the categories that are switched off
bool diaComparisonShowsIgnored();

#pragma once

// The dialog that makes one load combination by hand: its type, its load groups and their factors. 1 shown
int diaOpenLoadCombinationDialog();

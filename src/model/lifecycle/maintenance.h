/*
 * Declares a single command without arguments, whose result is 0.
 */
#pragma once

int cmdFixIdGaps();  // 0

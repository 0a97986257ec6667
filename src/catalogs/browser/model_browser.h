/*
 * Lets a caller ask for a model browser by view kind.
 */
#pragma once

int diaShowModelBrowserForView(const char* viewKind);  // 0

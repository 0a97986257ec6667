#pragma once

int e3PrelimMarkSelected(const char* parameter);
int e3UnnumberSelectedParts(const char* parameter);

#pragma once

// The choices that a column of a table in a displayed dialog offers. They replace the old ones. 1, also when there is no such column.

int diaSetColumnOptionInts(const char* dialog, const char* table, const char* column, const char* const* names, const char* const* labels,
                           const int* values, int count);
int diaSetColumnOptionStrings(const char* dialog, const char* table, const char* column, const char* const* names,
                              const char* const* labels, const char* const* values, int count);
int diaSetColumnOptionIntTexts(const char* dialog, const char* table, const char* column, const char* const* names,
                               const char* const* labels, const int* values, int count);  // numbers, for a column of texts

int diaGetTableCurrentFormatRow(const char* dialog, const char* table);  // the row whose cell is being formatted, or 0

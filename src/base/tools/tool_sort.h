#pragma once

// Sorting C arrays and linked records in place. New code uses std::ranges::sort.

void tool_sort_ints(int* array, const int* count);
void tool_sort_ints_descending(int* array, const int* count);
void tool_sort_floats(float* array, const int* count);
void tool_sort_floats_descending(float* array, const int* count);
void tool_sort_doubles(double* array, const int* count);
void tool_sort_doubles_descending(double* array, const int* count);

// Without values that occur again. They return the new count and store it, too.
int tool_unique_ints(int* array, int count, int* newCount);  // drops what equals the one before
int tool_intarray_sort_unique(int* array, int count, int* newCount);
int tool_intarray_sort_unique_descending(int* array, int count, int* newCount);
// Drops what lies within the tolerance of the one before it in sorted order, so a chain of close values leaves its first.
int tool_floats_sort_unique(float* array, int count, float tolerance, int* newCount);
int tool_doubles_sort_unique(double* array, int count, double tolerance, int* newCount);

// From `low` to `high`, both included; compare answers below 0 when a comes first.
void tool_quicksort(int* array, int low, int high, int (*compare)(const int* a, const int* b));
void tool_quicksort(float* array, int low, int high, int (*compare)(const float* a, const float* b));
void tool_quicksort(double* array, int low, int high, int (*compare)(const double* a, const double* b));

// Linked records whose next (and previous) pointer is the word with this index. Stable; compare answers above 0 when b comes first.
using toolNodeCompare_t = int (*)(const void* a, const void* b, void* argument);
void* tool_linked_list_merge_sort(void* head, int next, toolNodeCompare_t, void* argument, int* count = nullptr);  // the new head
void* tool_linked_list_sort(void* head, int next, int previous, toolNodeCompare_t, void* argument, int* count = nullptr);

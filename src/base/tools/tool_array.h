#pragma once

// Growing C arrays in old records: a count and a pointer, both the caller's and passed by address. New code uses std::vector.

#include <cstddef>

int tool_array_add(int value, int* count, int** data);  // the new count; 0, and an empty count, when memory is exhausted
int tool_array_add_many(int number, const int* values, int* count, int** data);
int tool_array_contains(int value, int count, const int* data);
int tool_array_find(int value, int count, const int* data, int* position);   // position: one behind the first match, or -1
int tool_array_compare(int countA, const int* a, int countB, const int* b);  // shorter ones first
int tool_array_min_max_avg(int mode, int count, const int* data);            // mode 1 minimum, 2 maximum, 3 average
void* tool_array_reverse(int count, void* data, int elementSize);
int tool_array_free(int* count, int** data);

int tool_darray_add(const double* value, int* count, double** data);
int tool_darray_add_many(int number, const double* values, int* count, double** data);
int tool_darray_contains(double value, int count, const double* data, double tolerance);
int tool_darray_compare(int countA, const double* a, int countB, const double* b, double tolerance);
double tool_darray_min_max_avg(int mode, int count, const double* data);
int tool_darray_parse(const char* text, const char* delimiters, int* count, double** data);  // adds the numbers of a text
int tool_darray_free(int* count, double** data);

/*
 * Keeps growing int and double arrays in storage that the caller holds as a count and a pointer.
 * The capacity is stored nowhere: add and addMany derive it from the count, so an array has to
 * start with a null pointer and a count of 0 and grow through these functions alone. Many public
 * functions only pass on to the shared templates, and parsing a text ends in the same add. Freeing
 * resets both count and pointer.
 */
#include "base/tools/tool_array.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numeric>

#include "base/tools/tool_dstring.h"
#include "base/tools/tool_memory.h"
#include "base/tools/tool_scan.h"

namespace {

template <class Number>
bool resize(Number** data, int size) {
    const auto resized = static_cast<Number*>(tool_realloc(*data, static_cast<size_t>(size) * sizeof(Number)));
    if (resized) *data = resized;
    return resized != nullptr;
}

// The storage always has room for one more: 1000 elements at first, then 1000 more when the count gets to 999, 1999 …
template <class Number>
int add(Number value, int* count, Number** data) {
    if (!count) return 0;
    if (!data) return *count;
    // A count of 0 resizes even existing storage, because nothing tells how large that is.
    const bool isFull = !*data || *count == 0 || *count % 1000 == 999;
    // A count of 999 asks for room for 2000. After a failure the old block stays in *data and
    // still has to be freed.
    if (isFull && !resize(data, *data ? *count + 1001 : 1000)) return *count = 0;
    (*data)[(*count)++] = value;
    return *count;
}

template <class Number>
int addMany(int number, const Number* values, int* count, Number** data) {
    if (!count) return 0;
    if (!data || !values || number < 1 || *count < 0) return *count;
    // Rounds up past the new count, so that add() finds the room it expects: 990 + 9 gives room
    // for 1000, 990 + 10 for 2000.
    if (!resize(data, ((*count + number) / 1000 + 1) * 1000)) return *count = 0;
    std::copy_n(values, number, *data + *count);
    return *count += number;
}

template <class Number>
int release(int* count, Number** data) {
    if (count) *count = 0;
    if (!data) return 0;
    tool_free(*data);
    *data = nullptr;
    return 1;
}

template <class Number, class Sum>
Number minMaxAverage(int mode, int count, const Number* data, Sum sum) {
    if (!data || count < 1 || mode < 1 || mode > 3) return 0;
    // The type of sum is that of the total: long long keeps many large ints from overflowing. An
    // int average drops its fraction, so 1 and 2 give 1.
    if (mode == 3) return static_cast<Number>(std::accumulate(data, data + count, sum) / count);
    return mode == 1 ? *std::min_element(data, data + count) : *std::max_element(data, data + count);
}

// Null comes before an array, and two nulls are equal.
int compareNulls(const void* a, const void* b) { return (a != nullptr) - (b != nullptr); }

}  // namespace

int tool_array_add(int value, int* count, int** data) { return add(value, count, data); }
int tool_array_add_many(int number, const int* values, int* count, int** data) { return addMany(number, values, count, data); }

int tool_array_contains(int value, int count, const int* data) { return data && std::find(data, data + count, value) != data + count; }

int tool_array_find(int value, int count, const int* data, int* position) {
    if (!data || !position) return 0;
    const int* const found = std::find(data, data + count, value);
    *position = found == data + count ? -1 : static_cast<int>(found - data) + 1;
    return *position > 0;
}

int tool_array_compare(int countA, const int* a, int countB, const int* b) {
    if (countA != countB) return countA - countB;
    return a && b ? tool_memcmp(a, b, static_cast<size_t>(std::max(countA, 0)) * sizeof *a) : compareNulls(a, b);
}

int tool_array_min_max_avg(int mode, int count, const int* data) { return minMaxAverage(mode, count, data, 0LL); }

void* tool_array_reverse(int count, void* data, int elementSize) {
    const auto bytes = static_cast<char*>(data);
    const auto size = static_cast<size_t>(std::max(elementSize, 0));
    // Swaps pairs from both ends inwards; with an odd count the middle element stays.
    for (int i = 0, j = count - 1; data && i < j; ++i, --j)
        tool_memswap(bytes + static_cast<size_t>(i) * size, bytes + static_cast<size_t>(j) * size, size);
    return data;
}

int tool_array_free(int* count, int** data) { return release(count, data); }

int tool_darray_add(const double* value, int* count, double** data) { return value ? add(*value, count, data) : 0; }
int tool_darray_add_many(int number, const double* values, int* count, double** data) { return addMany(number, values, count, data); }

int tool_darray_contains(double value, int count, const double* data, double tolerance) {
    // The limit itself is outside, so a tolerance of 0 matches nothing. tool_darray_compare, in
    // contrast, takes a difference equal to its tolerance as equal.
    return data && std::any_of(data, data + count, [=](double element) { return std::abs(element - value) < tolerance; });
}

int tool_darray_compare(int countA, const double* a, int countB, const double* b, double tolerance) {
    if (countA != countB) return countA - countB;
    if (!a || !b) return compareNulls(a, b);
    for (int i = 0; i < countA; ++i)
        if (std::abs(a[i] - b[i]) > tolerance) return a[i] > b[i] ? 1 : -1;
    return 0;
}

double tool_darray_min_max_avg(int mode, int count, const double* data) { return minMaxAverage(mode, count, data, 0.0); }

int tool_darray_parse(const char* text, const char* delimiters, int* count, double** data) {
    struct Target_s {
        int* count;
        double** data;
    } target{count, data};
    // It has no captures, so the array reaches it through the void pointer. A token that is no
    // number adds a 0, as tool_atof returns it.
    const auto addNumber = [](const char* token, void* to) {
        const auto array = static_cast<Target_s*>(to);
        return add(tool_atof(token), array->count, array->data);
    };
    tool_foreach_token(text, delimiters, addNumber, &target);
    // The total, with the elements that were there before the text.
    return count ? *count : 0;
}

int tool_darray_free(int* count, double** data) { return release(count, data); }

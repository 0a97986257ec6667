#include "base/tools/tool_sort.h"

#include <algorithm>
#include <compare>
#include <vector>

namespace {

template <class Number>
bool isLess(Number a, Number b) {  // NaN, too, has its place
    if constexpr (std::is_floating_point_v<Number>)
        return std::strong_order(a, b) < 0;
    else
        return a < b;
}

template <class Number>
void ascending(Number* array, int count) {
    if (array && count > 1) std::sort(array, array + count, isLess<Number>);
}
template <class Number>
void ascending(Number* array, const int* count) {
    if (count) ascending(array, *count);
}
template <class Number>
void descending(Number* array, int count) {
    if (array && count > 1) std::sort(array, array + count, [](Number a, Number b) { return isLess(b, a); });
}
template <class Number>
void descending(Number* array, const int* count) {
    if (count) descending(array, *count);
}

// Keeps the first element and those that differ enough from the one before them.
template <class Number, class Differs>
int keepDifferent(Number* array, int count, int* newCount, Differs differs) {
    if (!newCount) return 0;
    int kept = 0;
    Number previous{};
    for (int i = 0; array && i < count; ++i) {
        const Number value = array[i];
        if (i == 0 || differs(previous, value)) array[kept++] = value;
        previous = value;
    }
    return *newCount = kept;
}

template <class Number>
int sortUnique(Number* array, int count, Number tolerance, int* newCount) {
    ascending(array, count);
    return keepDifferent(array, count, newCount, [=](Number previous, Number value) { return value > previous + tolerance; });
}

template <class Number>
void sortRange(Number* array, int low, int high, int (*compare)(const Number*, const Number*)) {
    if (array && compare && low < high)
        std::stable_sort(array + low, array + high + 1, [=](const Number& a, const Number& b) { return compare(&a, &b) < 0; });
}

void*& link(void* node, int index) { return static_cast<void**>(node)[index]; }

}  // namespace

void tool_sort_ints(int* array, const int* count) { ascending(array, count); }
void tool_sort_ints_descending(int* array, const int* count) { descending(array, count); }
void tool_sort_floats(float* array, const int* count) { ascending(array, count); }
void tool_sort_floats_descending(float* array, const int* count) { descending(array, count); }
void tool_sort_doubles(double* array, const int* count) { ascending(array, count); }
void tool_sort_doubles_descending(double* array, const int* count) { descending(array, count); }

int tool_unique_ints(int* array, int count, int* newCount) { return keepDifferent(array, count, newCount, std::not_equal_to<int>()); }

int tool_intarray_sort_unique(int* array, int count, int* newCount) {
    ascending(array, count);
    return tool_unique_ints(array, count, newCount);
}

int tool_intarray_sort_unique_descending(int* array, int count, int* newCount) {
    descending(array, count);
    return tool_unique_ints(array, count, newCount);
}

int tool_floats_sort_unique(float* array, int count, float tolerance, int* newCount) {
    return sortUnique(array, count, tolerance, newCount);
}
int tool_doubles_sort_unique(double* array, int count, double tolerance, int* newCount) {
    return sortUnique(array, count, tolerance, newCount);
}

void tool_quicksort(int* array, int low, int high, int (*compare)(const int*, const int*)) { sortRange(array, low, high, compare); }
void tool_quicksort(float* array, int low, int high, int (*compare)(const float*, const float*)) { sortRange(array, low, high, compare); }
void tool_quicksort(double* array, int low, int high, int (*compare)(const double*, const double*)) {
    sortRange(array, low, high, compare);
}

void* tool_linked_list_merge_sort(void* head, int next, toolNodeCompare_t compare, void* argument, int* count) {
    std::vector<void*> nodes;
    for (void* node = head; node; node = link(node, next)) nodes.push_back(node);
    if (count) *count = static_cast<int>(nodes.size());
    if (nodes.empty() || !compare) return head;
    std::ranges::stable_sort(nodes, [=](const void* a, const void* b) { return compare(b, a, argument) > 0; });
    for (size_t i = 0; i < nodes.size(); ++i) link(nodes[i], next) = i + 1 < nodes.size() ? nodes[i + 1] : nullptr;
    return nodes.front();
}

void* tool_linked_list_sort(void* head, int next, int previous, toolNodeCompare_t compare, void* argument, int* count) {
    head = tool_linked_list_merge_sort(head, next, compare, argument, count);
    void* before = nullptr;
    for (void* node = head; node; node = link(node, next)) {
        link(node, previous) = before;
        before = node;
    }
    return head;
}

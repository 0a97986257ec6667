/*
 * Holds two lists, of identifiers and of points, that storing replaces as a whole and taking
 * empties from the front, so that repeated takes walk through a long pick in order.
 */
#include "openapi/interaction/picked_input.h"

#include <algorithm>
#include <utility>

namespace {

std::vector<int> pickedIds;
std::vector<Vector_c> pickedPoints;

// The size limits the cut: asking for 99 of 40 gives 40, and an empty list gives none.
template <class T>
std::vector<T> takeFirst(std::vector<T>& list, size_t most) {
    const auto end = list.begin() + std::min(most, list.size());
    std::vector<T> first(list.begin(), end);
    list.erase(list.begin(), end);
    return first;
}

}  // namespace

void StorePickedIdentifiers(std::vector<int> ids) { pickedIds = std::move(ids); }
void StorePickedPoints(std::vector<Vector_c> points) { pickedPoints = std::move(points); }
void ClearPickedIdentifiers() { pickedIds.clear(); }
void ClearPickedPoints() { pickedPoints.clear(); }

std::vector<int> TakePickedIdentifiers(size_t most) { return takeFirst(pickedIds, most); }
std::vector<Vector_c> TakePickedPoints(size_t most) { return takeFirst(pickedPoints, most); }
bool HasPickedIdentifiers() { return !pickedIds.empty(); }
bool HasPickedPoints() { return !pickedPoints.empty(); }

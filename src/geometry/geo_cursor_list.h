#pragma once

// Lists that carry their own cursor: candidates are collected, walked, and dropped while walking. `clist_remove` already moves on, so that
// a walk reads either clist_current after it or clist_next. Without a current element the answers are null.

#include <cstdio>
#include <limits>
#include <list>

#include "geometry/geo_shape_primitives.h"

template <class Element>
struct clist_c {
    struct Node_s {
        Element element;
        double weight = std::numeric_limits<double>::max();  // for the caller to use, as what follows
        double scratch[2] = {};
        int marks[3] = {};
    };
    using Position_t = typename std::list<Node_s>::iterator;

    std::list<Node_s> nodes;
    Position_t current = nodes.end();

    clist_c() = default;
    clist_c(const clist_c& other) : nodes(other.nodes), current(nodes.end()) {}  // a copy has no current element yet
    clist_c& operator=(const clist_c& other) {
        nodes = other.nodes;
        current = nodes.end();
        return *this;
    }
    int Count() const { return static_cast<int>(nodes.size()); }
};

using geo_point_clist = clist_c<Vector_c>;
using geo_segment_clist = clist_c<geometry::Segment_t>;
using geo_point_clist_list = clist_c<geo_point_clist>;

template <class Element>
Element* clist_current(clist_c<Element>& list) {
    return list.current == list.nodes.end() ? nullptr : &list.current->element;
}

// After the current element (where = 2) or before it; without one at the tail or the head. The new element becomes the current one.
template <class Element>
Element* clist_insert(clist_c<Element>& list, const Element& element, int where) {
    auto before = list.current;
    if (where == 2 && before != list.nodes.end()) ++before;
    if (where != 2 && before == list.nodes.end()) before = list.nodes.begin();
    list.current = list.nodes.insert(before, {element});
    return clist_current(list);
}

template <class Element>
Element* clist_insert_before(clist_c<Element>& list, const Element& element) {
    return list.current == list.nodes.end() ? nullptr : clist_insert(list, element, 1);
}

template <class Element>
bool clist_remove(clist_c<Element>& list) {
    if (list.current == list.nodes.end()) return false;
    list.current = list.nodes.erase(list.current);
    return true;
}

template <class Element>
Element* clist_next(clist_c<Element>& list) {
    if (list.current != list.nodes.end()) ++list.current;
    return clist_current(list);
}

template <class Element>
Element* clist_prev(clist_c<Element>& list) {
    if (list.current == list.nodes.begin())
        list.current = list.nodes.end();
    else if (list.current != list.nodes.end())
        --list.current;
    return clist_current(list);
}

template <class Element>
Element* clist_first(clist_c<Element>& list) {
    list.current = list.nodes.begin();
    return clist_current(list);
}

template <class Element>
Element* clist_last(clist_c<Element>& list) {
    list.current = list.nodes.end();
    if (!list.nodes.empty()) --list.current;
    return clist_current(list);
}

// For a nested walk over the same list.
template <class Element>
auto clist_get_position(const clist_c<Element>& list) {
    return list.current;
}
template <class Element>
void clist_set_position(clist_c<Element>& list, typename clist_c<Element>::Position_t position) {
    list.current = position;
}

inline void clist_print_points(geo_point_clist& list) {  // for debugging
    std::puts("list");
    for (const Vector_c* p = clist_first(list); p; p = clist_next(list)) std::printf("%f %f %f\n", p->x, p->y, p->z);
}

#pragma once

#include <algorithm>
#include <utility>
#include <vector>

void toolArrayAssertion(const char* condition);  // one line on the standard error stream; the program goes on

// The growable array of interfaces that name it; std::vector everywhere else. An index outside is reported and reads an empty element.
template <class Element>
class toolArray_c {
public:
    int Count() const { return static_cast<int>(elements.size()); }
    int Capacity() const { return capacity; }
    bool IsEmpty() const { return elements.empty(); }

    int Add(Element element) {  // 1
        Grow();
        elements.push_back(std::move(element));
        return 1;
    }
    bool InsertAt(int index, Element element) {  // from 0 to Count()
        if (index < 0 || index > Count()) return false;
        Grow();
        elements.insert(elements.begin() + index, std::move(element));
        return true;
    }
    bool RemoveAt(int index) {
        if (index < 0 || index >= Count()) return false;
        elements.erase(elements.begin() + index);
        return true;
    }
    void RemoveAll() { *this = {}; }
    bool Contains(const Element& element) const { return std::ranges::find(elements, element) != elements.end(); }

    Element& At(int index) { return const_cast<Element&>(std::as_const(*this).At(index)); }
    const Element& At(int index) const {
        if (index >= 0 && index < Count()) return elements[static_cast<size_t>(index)];
        toolArrayAssertion("nIndex >= 0 && nIndex < m_Count");
        static Element empty;
        return empty = Element();
    }
    Element& operator[](int index) { return At(index); }
    const Element& operator[](int index) const { return At(index); }
    auto begin() { return elements.begin(); }
    auto end() { return elements.end(); }
    auto begin() const { return elements.begin(); }
    auto end() const { return elements.end(); }

    void Grow() {  // only when it is full: room for 4, 12, 28, 60 … elements, in the end 65536 more each time
        if (Count() < capacity) return;
        Reallocate(capacity + step);
        if (step < largestStep) step *= 2;
    }
    void Reallocate(int count) {
        elements.reserve(static_cast<size_t>(std::max(count, 0)));
        capacity = std::max(count, Count());
    }

private:
    static constexpr int largestStep = 65536;
    std::vector<Element> elements;
    int capacity = 0, step = 4;
};

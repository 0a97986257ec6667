#pragma once

// Walking over rows of one kind. The identifiers are taken when the walk begins: rows may be changed, inserted and deleted meanwhile;
// deleted ones are skipped, new ones are not met. The current record is a copy in the iterator.

#include <cstddef>
#include <functional>
#include <iterator>
#include <memory>
#include <vector>

namespace db {

template <class T>
class Iterator_c {
public:
    using iterator_category = std::input_iterator_tag;
    using value_type = T;
    using difference_type = std::ptrdiff_t;
    using pointer = T*;
    using reference = T&;
    using Read_t = std::function<bool(int id, T& record)>;  // false: the row is gone

    Iterator_c() = default;  // the end
    Iterator_c(std::vector<int> ids, Read_t read) : walk(std::make_shared<Walk_s>(std::move(ids), std::move(read))) { ++*this; }

    T& operator*() const { return walk->current; }
    T* operator->() const { return &walk->current; }
    Iterator_c& operator++() {
        while (walk) {
            if (walk->next == walk->ids.size())
                walk.reset();
            else if (walk->current = T(); walk->read(walk->ids[walk->next++], walk->current))
                break;
        }
        return *this;
    }
    void operator++(int) { ++*this; }
    explicit operator bool() const { return walk != nullptr; }  // while (it) { … ++it; }
    friend bool operator==(const Iterator_c& a, const Iterator_c& b) { return a.walk == b.walk; }

    Iterator_c begin() const { return *this; }  // for (const auto& record : Each<db_lot_c_tag>())
    Iterator_c end() const { return {}; }

private:
    struct Walk_s {
        Walk_s(std::vector<int> ids, Read_t read) : ids(std::move(ids)), read(std::move(read)) {}
        std::vector<int> ids;
        Read_t read;
        size_t next = 0;
        T current;
    };
    std::shared_ptr<Walk_s> walk;
};

template <class T>
class Table_c {  // the rows of one kind, in ascending order of identifiers; each Begin is a new walk
public:
    explicit Table_c(std::function<Iterator_c<T>()> open) : open(std::move(open)) {}
    Iterator_c<T> Begin() const { return open(); }
    Iterator_c<T> begin() const { return open(); }
    Iterator_c<T> end() const { return {}; }

private:
    std::function<Iterator_c<T>()> open;
};

}  // namespace db

#pragma once

// The rows of one run of a template, in the order of their arrival: which object stands under which, in which component.
// The engine knows objects by keys: small numbers, from 1, for pairs of identifier and sub-identifier. 0 and -1 are their own keys.

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "reports/content/objects/tpl_object.h"

class tplRelationTable_c {
public:
    struct Place_s {
        int key, parentKey, component;
        bool operator==(const Place_s&) const = default;
    };
    struct Row_s : Place_s {
        std::unique_ptr<tplObject_c> object;
    };

    int KeyOf(int id, int sub = 0);
    std::pair<int, int> IdsOfKey(int key) const;  // 0, 0 for an unknown one

    // False when that row is there already.
    bool InsertSubRow(int id, int sub, int parent, int parentSub, int component, std::unique_ptr<tplObject_c>);
    bool InsertRow(int id, int parent, int component, std::unique_ptr<tplObject_c> object) {
        return InsertSubRow(id, 0, parent, 0, component, std::move(object));
    }
    tplObject_c* FindByKeys(int key, int parentKey, int component) const;
    tplObject_c* FindSubRow(int id, int sub, int parent, int parentSub, int component);
    tplObject_c* FindRow(int id, int parent, int component) { return FindSubRow(id, 0, parent, 0, component); }

    const std::vector<Row_s>& Rows() const { return rows; }

private:
    struct Hash_s {
        size_t operator()(const Place_s& p) const { return (size_t(p.component) * 1000003 + p.parentKey) * 31 + p.key; }
    };
    std::vector<Row_s> rows;
    std::unordered_map<Place_s, size_t, Hash_s> index;
    mutable size_t last = 0;               // the row that was asked for
    std::vector<std::pair<int, int>> ids;  // of key 1, 2 …
    std::unordered_map<uint64_t, int> keys;
    int lastKey = 0;  // that was given
};

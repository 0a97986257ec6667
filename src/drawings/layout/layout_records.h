#pragma once

// What a layout dialog edits: copies of the layout's sizes, sheets or tables, each with what has become of it. The layout changes when they
// are committed.

#include <algorithm>
#include <cmath>
#include <string_view>
#include <vector>

#include "base/attributes/attribute_lists.h"
#include "plana/drawings.h"
#include "plana/records/layout.h"
#include "plana/records/layout_tables.h"

inline drawings::Drawings_i& grLayouts() { return *drawings::Drawings_i::Get(); }
inline drLayout_c* grCurrentLayout() { return grLayouts().GetCurrentLayout(); }

int grNewLayoutIdentifier();  // for a record that is inserted later. 0: no layout is open

inline bool grIsSameLength(double a, double b) { return std::abs(a - b) < 1e-3; }  // as a field shows them

enum grLayoutState_e { GR_NEW, GR_DELETED, GR_STORED, GR_MODIFIED };

template <class Record>
class grLayoutRecords_c {
public:
    void Load(std::vector<Record> stored) {
        records = std::move(stored);
        for (Record& record : records) record.state = GR_STORED;
    }
    void Clear() { records.clear(); }

    int Add(Record record) {  // its identifier
        record.state = GR_NEW;
        record.identifier = grNewLayoutIdentifier();
        if (record.identifier) records.push_back(record);
        return record.identifier;
    }
    bool Update(const Record& record) {  // also brings a deleted one back
        Record* known = Find(record.identifier);
        if (!known) return false;
        const int state = known->state == GR_NEW ? GR_NEW : GR_MODIFIED;
        *known = record;
        known->state = state;
        return true;
    }
    void Delete(int identifier) {
        std::erase_if(records, [=](const Record& record) { return record.identifier == identifier && record.state == GR_NEW; });
        if (Record* known = Find(identifier)) known->state = GR_DELETED;
    }

    Record* Find(int identifier) {
        const auto found = std::ranges::find(records, identifier, &Record::identifier);
        return found == records.end() ? nullptr : &*found;
    }
    int FindName(std::string_view name) const {  // also of a deleted one. 0: none
        const auto found = std::ranges::find_if(records, [=](const Record& record) { return name == record.name; });
        return found == records.end() ? 0 : found->identifier;
    }
    std::vector<Record>& All() { return records; }

    template <class Insert, class Modify, class Erase>
    void Commit(const Insert& insert, const Modify& modify, const Erase& erase) {
        for (Record& record : records) {
            if (record.state == GR_NEW) insert(record);
            if (record.state == GR_MODIFIED) modify(record);
            if (record.state == GR_DELETED) erase(record.identifier);
            if (record.state != GR_DELETED) record.state = GR_STORED;
        }
        std::erase_if(records, [](const Record& record) { return record.state == GR_DELETED; });
    }

private:
    std::vector<Record> records;
};

template <class Record>
std::vector<grListItem_s> grLayoutItems(const std::vector<Record>& records) {
    std::vector<grListItem_s> items;
    for (const Record& record : records) items.push_back({record.identifier, record.name});
    return items;
}

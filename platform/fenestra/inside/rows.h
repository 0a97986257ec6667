#pragma once

#include <algorithm>
#include <deque>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "fenestra/inside/fields.h"

// The rows of lists, tables and trees.

namespace fenestra {

// Items of a list or rows of a table. Records and texts stay where they are: sorting moves only their numbers.
// Positions count from 1.
class Rows_c : public State_s {
public:
    explicit Rows_c(int recordSize) : recordSize(recordSize) {}  // 0 for lists, which hold texts

    int Count() const { return static_cast<int>(order.size()); }
    int NextKey() const { return nextKey; }
    int Key(int position) const { return slots[order[position - 1]].key; }
    char* Record(int position) { return records.data() + static_cast<size_t>(order[position - 1]) * recordSize; }
    std::string& Text(int position) { return texts[order[position - 1]]; }
    int RecordSize() const { return recordSize; }

    int Find(int key);  // its position, 0 when there is none; the first one where a list repeats a key
    bool Has(int key) const { return keys.contains(key); }
    int Insert(int key, int position, const void* record, std::string_view text);  // position 0 appends; answers the new position
    void Remove(int position);
    void Clear();
    void Select(int position, bool selected);
    const std::deque<uint32_t>& Selection();  // slots, in shown order
    int PositionOf(uint32_t slot);
    template <class Less>
    void Sort(Less less) {  // less(slotA, slotB, positionA, positionB); stable
        std::vector<uint32_t> sorted(order.begin(), order.end());
        for (uint32_t i = 0; i < sorted.size(); ++i) slots[sorted[i]].position = i;
        std::stable_sort(sorted.begin(), sorted.end(), [&](uint32_t a, uint32_t b) {
            return less(a, b, static_cast<int>(slots[a].position) + 1, static_cast<int>(slots[b].position) + 1);
        });
        order.assign(sorted.begin(), sorted.end());
        known = 0;
        isSelectionKnown = false;
    }
    const char* RecordOfSlot(uint32_t slot) const { return records.data() + static_cast<size_t>(slot) * recordSize; }
    const std::string& TextOfSlot(uint32_t slot) const { return texts[slot]; }

    int current = 0;     // position of the row with the focus
    int formatted = -1;  // position of the row that a cell callback runs for

private:
    struct Slot_s {
        int key;
        uint32_t position;  // from 0; right while it is below `known`
        bool isSelected;
    };
    const int recordSize;
    std::deque<uint32_t> order;      // slots as shown
    std::deque<uint32_t> selection;  // right while isSelectionKnown
    bool isSelectionKnown = true;
    std::vector<Slot_s> slots;
    std::vector<uint32_t> freeSlots;
    std::vector<char> records;
    std::vector<std::string> texts;
    std::unordered_map<int, uint32_t> keys;
    uint32_t known = 0;
    int nextKey = 1;
};

struct TreeRow_s {
    int parent = 0;  // 0 = top level
    std::vector<int> children;
    std::string text;
    std::string_view bitmap;  // there are few: each is kept once
    bool isOpen = false;
    bool opensLater = false;  // its children come when it is opened
    int checked = 1;

    bool CanOpen() const { return opensLater || !children.empty(); }
};
struct Tree_s : State_s {
    std::unordered_map<int, TreeRow_s> rows;  // 0 holds the top level
    int selected = 0;
    int nextId = 1;
};

bool HoldsRows(const Object_s& field);  // list or table
Rows_c& RowsOf(Object_s& field);        // made at the first call
Tree_s& TreeOf(Object_s& field);

std::optional<Member_s> CellPlace(const Object_s& table, const Object_s& column);  // in the row record
FieldValue_t CellValue(Object_s& table, int position, const Object_s& column);
std::string CellText(Object_s& table, int position, Object_s& column);  // as shown
Object_s* FindColumn(Object_s& table, std::string_view name);
std::vector<Object_s*> ColumnsOf(const Object_s& table);

std::optional<int> CurrentRow(const Object_s& field, std::string_view attribute);  // CURRENTROW, CURRENTFORMATROW
bool ReadChosenItem(Object_s& list, void* value);                                  // the value of a list: its first selected item

class FormattedRow {  // while a cell callback runs
public:
    FormattedRow(Object_s& table, int position);
    ~FormattedRow();

private:
    int table;
};

}  // namespace fenestra

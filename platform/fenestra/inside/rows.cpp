/*
 * Stores the rows of lists and tables, and reads table cells out of their records. A row lives in
 * a slot that keeps its number while the row exists; the order of slots says what is shown where,
 * so moving a row touches no record or text. Positions, and the list of selected slots, are worked
 * out only when asked for and kept until a change spoils them. RowsOf and TreeOf make this state
 * at the first call and leave it with the field, where the cell functions find it again.
 */
#include "fenestra/inside/rows.h"

#include <algorithm>
#include <cstring>

#include "fenestra/inside/callbacks.h"
#include "fenestra/inside/current.h"
#include "fenestra/inside/frame_state.h"

namespace fenestra {

// --- Rows_c --------------------------------------------------------------------------------------

int Rows_c::Find(int key) {
    const auto found = keys.find(key);
    return found != keys.end() ? PositionOf(found->second) : 0;
}

// Stored positions are right only for the first `known` places. A slot not found there is searched
// from `known` on, and the positions passed are noted for later calls: with known = 2 and the slot
// at index 3, two entries are filled in, known becomes 4 and the answer is 4. A slot that is not
// in the order gives 0.
int Rows_c::PositionOf(uint32_t slot) {
    if (const uint32_t position = slots[slot].position; position < known && position < order.size() && order[position] == slot)
        return static_cast<int>(position) + 1;
    while (known < order.size()) {
        slots[order[known]].position = known;
        if (order[known++] == slot) return static_cast<int>(known);
    }
    return 0;
}

int Rows_c::Insert(int key, int position, const void* record, std::string_view text) {
    uint32_t slot;
    if (!freeSlots.empty()) {
        slot = freeSlots.back();
        freeSlots.pop_back();
    } else {
        slot = static_cast<uint32_t>(slots.size());
        slots.emplace_back();
        // Growing can move the whole buffer, so a pointer from Record must not be kept across an
        // insertion.
        if (recordSize)
            records.resize(records.size() + recordSize);
        else
            texts.emplace_back();
    }
    // A new row starts unselected, also in a reused slot, so the cached selection stays right.
    slots[slot] = {key, 0, false};
    if (recordSize)
        std::memcpy(records.data() + static_cast<size_t>(slot) * recordSize, record, recordSize);
    else
        texts[slot] = text;
    // With three rows, position 2 gives place 1, while 0 and 9 both give place 3, the end.
    const uint32_t place = position > 0 ? std::min<uint32_t>(position - 1, order.size()) : order.size();
    order.insert(order.begin() + place, slot);
    // Rows from this place on have shifted, so their stored positions no longer count.
    known = std::min(known, place);
    // A key that is there already stays with its earlier slot.
    keys.try_emplace(key, slot);
    // The next key stays above those inserted, without overflowing at INT32_MAX.
    nextKey = std::max(nextKey, key + (key < INT32_MAX));
    return static_cast<int>(place) + 1;
}

// The position must be from 1 to Count; it is not checked.
void Rows_c::Remove(int position) {
    const uint32_t place = position - 1, slot = order[place];
    const int key = slots[slot].key;
    // The slot is still marked as selected here, which tells whether the cached list holds it. A
    // stale list needs no care, as it is rebuilt from the order.
    if (slots[slot].isSelected && isSelectionKnown) selection.erase(std::ranges::find(selection, slot));
    order.erase(order.begin() + place);
    known = std::min(known, place);
    freeSlots.push_back(slot);
    // Only when the map points to this very row does the key need a new owner. The row has left
    // the order by now, so the search can't find it again.
    if (const auto found = keys.find(key); found != keys.end() && found->second == slot) {
        keys.erase(found);
        if (!recordSize)  // only lists repeat keys
            if (const auto other = std::ranges::find_if(order, [&](uint32_t s) { return slots[s].key == key; }); other != order.end())
                keys.emplace(key, *other);
    }
    // Removing row 2 moves the focus number from 5 to 4, so it stays on the same row. When the
    // focused row itself goes, the following one takes over its number, or the new last row if
    // there is none.
    if (current > position) --current;
    if (current > Count()) current = Count();
}

void Rows_c::Clear() {
    order.clear();
    selection.clear();
    slots.clear();
    freeSlots.clear();
    records.clear();
    texts.clear();
    keys.clear();
    isSelectionKnown = true;
    known = 0;
    nextKey = 1;
    current = 0;
}

void Rows_c::Select(int position, bool selected) {
    bool& isSelected = slots[order[position - 1]].isSelected;
    if (isSelected == selected) return;
    isSelected = selected;
    // The list is rebuilt at the next call of Selection, so many changes in a row cost one pass.
    isSelectionKnown = false;
}

// Answers the cache itself, so a caller that holds the reference sees it change with a later
// Remove, Clear or rebuild.
const std::deque<uint32_t>& Rows_c::Selection() {
    if (!isSelectionKnown) {
        selection.clear();
        for (const uint32_t slot : order)
            if (slots[slot].isSelected) selection.push_back(slot);
        isSelectionKnown = true;
    }
    return selection;
}

// --- Cells ---------------------------------------------------------------------------------------

namespace {

// Without a list of the system's, columns follow each other as in a plain struct.
Member_s NaturalPlace(const Object_s& table, const Object_s& column) {
    // Numbers are aligned to their own size and texts to 1: sizes 4, text of 10 and 8 land at
    // offsets 0, 4 and 16. A column that isn't in the table gets size 0.
    int offset = 0;
    for (const Object_s* each : ColumnsOf(table)) {
        const int size = ValueSize(*each), alignment = TypeOf(*each) == Type_e::Text ? 1 : size;
        offset = (offset + alignment - 1) / alignment * alignment;
        if (each == &column) return {offset, size};
        offset += size;
    }
    return {offset, 0};
}

int RecordSizeOf(const Object_s& table) {
    if (const int size = FindRecordSize(table.Text("STRUCT"))) return size;
    int size = 0;
    for (const Object_s* column : ColumnsOf(table))
        if (const auto place = CellPlace(table, *column)) size = std::max(size, place->offset + place->size);
    // Rounds up to a multiple of 8, so an end at 14 gives 16. The least is 8, because Rows_c takes
    // 0 to mean a list of texts.
    return std::max((size + 7) / 8 * 8, 8);
}

}  // namespace

bool HoldsRows(const Object_s& field) { return field.Is("table") || field.Is("list"); }

Rows_c& RowsOf(Object_s& field) {
    // The record size is fixed here for the life of the state; columns added later don't enlarge
    // it.
    if (!field.state) field.state = std::make_unique<Rows_c>(field.Is("table") ? RecordSizeOf(field) : 0);
    return static_cast<Rows_c&>(*field.state);
}

Tree_s& TreeOf(Object_s& field) {
    if (!field.state) {
        auto tree = std::make_unique<Tree_s>();
        // Row 0 stands for the top level, so it must be there before other rows can be hung below
        // it.
        tree->rows.emplace(0, TreeRow_s{});
        field.state = std::move(tree);
    }
    return static_cast<Tree_s&>(*field.state);
}

std::vector<Object_s*> ColumnsOf(const Object_s& table) {
    std::vector<Object_s*> columns;
    for (Object_s* child : table.children)
        if (child->Is("column")) columns.push_back(child);
    return columns;
}

// Names are tried on all columns before labels, so a label can't hide a column of that name
// further on.
Object_s* FindColumn(Object_s& table, std::string_view name) {
    for (Object_s* column : table.children)
        if (column->Is("column") && column->Name() == name) return column;
    for (Object_s* column : table.children)
        if (column->Is("column") && ShownLabel(column->Text("LABEL")) == name) return column;
    return nullptr;
}

std::optional<Member_s> CellPlace(const Object_s& table, const Object_s& column) {
    const Object_s* dialog = DialogOf(table);
    const int recordSize = FindRecordSize(table.Text("STRUCT"));
    if (dialog && recordSize) return FindMember(*dialog, column, recordSize);
    return NaturalPlace(table, column);
}

FieldValue_t CellValue(Object_s& table, int position, const Object_s& column) {
    Rows_c& rows = RowsOf(table);
    const auto place = CellPlace(table, column);
    // A column that reaches beyond the record is shown as empty instead of reading into the next
    // row.
    if (!place || place->offset + place->size > rows.RecordSize()) return std::string();
    return ReadMemory(TypeOf(column), rows.Record(position) + place->offset, place->size);
}

std::string CellText(Object_s& table, int position, Object_s& column) {
    FieldValue_t value = CellValue(table, position, column);
    if (!column.children.empty())
        if (const Object_s* item = FindItem(column, value)) return ShownLabel(item->Text("LABEL"));
    // Tells CurrentRow which row is being formatted while FormatValue runs; it ends with this
    // scope.
    const FormattedRow row(table, position);
    return FormatValue(column, value);
}

std::optional<int> CurrentRow(const Object_s& field, std::string_view attribute) {
    const bool isFormatted = attribute == "CURRENTFORMATROW";
    if (!isFormatted && attribute != "CURRENTROW") return {};
    if (HoldsRows(field)) {
        Rows_c& rows = RowsOf(const_cast<Object_s&>(field));
        return isFormatted ? rows.formatted : rows.current;
    }
    if (field.Is("treecontrol") && !isFormatted) return TreeOf(const_cast<Object_s&>(field)).selected;
    return {};
}

bool ReadChosenItem(Object_s& list, void* value) {
    Rows_c& rows = RowsOf(list);
    if (rows.Selection().empty()) return false;
    // The selection is in shown order, so its front is the topmost selected row. When nothing is
    // selected, the value is left untouched.
    const int position = rows.PositionOf(rows.Selection().front());
    if (TypeOf(list) == Type_e::Integer)
        WriteMemory(rows.Key(position), value, sizeof(int32_t));
    else
        WriteMemory(rows.Text(position), value, ValueSize(list));
    return true;
}

// Keeps the id and not a reference, because the table may be gone when the scope ends; the
// destructor looks it up again.
FormattedRow::FormattedRow(Object_s& field, int position) : table(field.id) { RowsOf(field).formatted = position; }
FormattedRow::~FormattedRow() {
    if (Object_s* field = FindObject(table)) RowsOf(*field).formatted = -1;
}

}  // namespace fenestra

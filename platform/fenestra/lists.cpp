#include "fenestra/lists.h"

#include <algorithm>
#include <cstring>
#include <unordered_set>

#include "fenestra/inside/current.h"
#include "fenestra/inside/notices.h"
#include "fenestra/inside/rows.h"
#include "fundora/text_order.h"

using namespace fenestra;

namespace {

// A list or table of the current dialog, and its rows.
struct Found_s {
    Object_s* field = nullptr;
    Rows_c* rows = nullptr;

    explicit operator bool() const { return rows; }
    fnk_error Done() const {
        NotifyValue(field->id);
        return FNK_ERROR_OK;
    }
};

Found_s FindRows(const char* name) {
    Object_s* field = FindField(name);
    if (!field || !HoldsRows(*field)) return {};
    return {field, &RowsOf(*field)};
}

Found_s FindRows(const char* name, std::string_view cls) {
    const Found_s found = FindRows(name);
    return found && found.field->Is(cls) ? found : Found_s{};
}

// Selector: FNK_BY_KEY, or a position. 0 when there is no such row.
int FindPosition(Rows_c& rows, int key, int selector) {
    if (selector == FNK_BY_KEY) return rows.Find(key);
    return selector > 0 && selector <= rows.Count() ? selector : 0;
}

fnk_error SelectKeys(const char* name, const int* keys, int count, bool selected) {
    const Found_s found = FindRows(name);
    if (!found || count < 0 || (count && !keys)) return FNK_ERROR_REFUSED;
    fnk_error result = FNK_ERROR_OK;
    for (int i = 0; i < count; ++i)
        if (const int position = found.rows->Find(keys[i]))
            found.rows->Select(position, selected);
        else
            result = FNK_ERROR_REFUSED;
    found.Done();
    return result;
}

void WriteRow(Rows_c& rows, int position, int* keyOut, int* positionOut, void* row) {
    *keyOut = rows.Key(position);
    *positionOut = position;
    if (!row) return;
    if (rows.RecordSize()) std::memcpy(row, rows.Record(position), rows.RecordSize());
}

}  // namespace

// --- Lists ---------------------------------------------------------------------------------------

fnk_error dad_listinsertitems(const char* field, const char* const* texts, const int* keys, int count, int position) {
    const Found_s found = FindRows(field, "list");
    if (!found || !texts || count < 0 || position < 0) return FNK_ERROR_REFUSED;
    for (int i = 0; i < count; ++i) found.rows->Insert(keys ? keys[i] : i, position ? position + i : 0, nullptr, texts[i] ? texts[i] : "");
    return found.Done();
}

fnk_error dad_listsetitems(const char* field, const char* const* texts, const int* keys, int count) {
    const Found_s found = FindRows(field, "list");
    if (!found || count < 0 || (count && !texts)) return FNK_ERROR_REFUSED;
    found.rows->Clear();
    return count ? dad_listinsertitems(field, texts, keys, count, 0) : found.Done();
}

fnk_error dad_listclearitems(const char* field) {
    const Found_s found = FindRows(field, "list");
    if (!found) return FNK_ERROR_REFUSED;
    found.rows->Clear();
    return found.Done();
}

fnk_error dad_listsort(const char* field) {
    const Found_s found = FindRows(field, "list");
    if (!found) return FNK_ERROR_REFUSED;
    found.rows->Sort(
        [&](uint32_t a, uint32_t b, int, int) { return tools::NaturalLess(found.rows->TextOfSlot(a), found.rows->TextOfSlot(b)); });
    return found.Done();
}

fnk_error dad_listgetitems(const char* field, std::vector<int>* keys) {
    const Found_s found = FindRows(field);
    if (!found || !keys) return FNK_ERROR_REFUSED;
    keys->clear();
    for (int i = 1; i <= found.rows->Count(); ++i) keys->push_back(found.rows->Key(i));
    return FNK_ERROR_OK;
}

fnk_error dad_listgetselectedpos(const char* field, std::vector<int>* positions) {
    const Found_s found = FindRows(field);
    if (!found || !positions) return FNK_ERROR_REFUSED;
    positions->clear();
    for (const uint32_t slot : found.rows->Selection()) positions->push_back(found.rows->PositionOf(slot));
    return FNK_ERROR_OK;
}

fnk_error dad_listgetselecteditems(const char* field, std::vector<int>* keys) {
    const fnk_error result = dad_listgetselectedpos(field, keys);
    if (result == FNK_ERROR_OK)
        for (const Found_s found = FindRows(field); int& position : *keys) position = found.rows->Key(position);
    return result;
}

fnk_error dad_listitemstostrings(const char* field, const int* keys, int count, std::vector<std::string>* texts) {
    const Found_s found = FindRows(field, "list");
    if (!found || !texts || count < 0 || (count && !keys)) return FNK_ERROR_REFUSED;
    texts->clear();
    for (int i = 0; i < count; ++i) {
        const int position = found.rows->Find(keys[i]);
        texts->push_back(position ? found.rows->Text(position) : "");
    }
    return FNK_ERROR_OK;
}

fnk_error dad_listpostoitem(const char* field, int position, int* key) {
    const Found_s found = FindRows(field);
    if (!found || !key || position < 1 || position > found.rows->Count()) return FNK_ERROR_REFUSED;
    *key = found.rows->Key(position);
    return FNK_ERROR_OK;
}

fnk_error dad_listselectitems(const char* field, const int* keys, int count) { return SelectKeys(field, keys, count, true); }
fnk_error dad_listdeselectitems(const char* field, const int* keys, int count) { return SelectKeys(field, keys, count, false); }

fnk_error dad_listselectpos(const char* field, int position, int selected) {
    return dad_tablesetrowselected(field, 0, position, 0, selected);
}

// --- Tables --------------------------------------------------------------------------------------

fnk_error dad_tableinsertrow(const char* table, int key, int position, const void* row) {
    const Found_s found = FindRows(table, "table");
    if (!found || !row || position < 0 || (key && found.rows->Has(key))) return FNK_ERROR_REFUSED;
    found.rows->Insert(key ? key : found.rows->NextKey(), position, row, {});
    return found.Done();
}

int dad_tablegetrow(const char* table, int* key, int* position, void* row) {
    const Found_s found = FindRows(table);
    if (!found || !key || !position) return 0;
    const int at = *position ? FindPosition(*found.rows, *key, *position) : found.rows->Count();
    if (!at) return 0;
    WriteRow(*found.rows, at, key, position, row);
    return 1;
}

int dad_tablegetrowselected(const char* table, int* key, int* position, void* row) {
    const Found_s found = FindRows(table);
    if (!found || !key || !position) return 0;
    const auto& selection = found.rows->Selection();
    const size_t wanted = std::max(*position, 1);
    if (wanted > selection.size()) return 0;
    WriteRow(*found.rows, found.rows->PositionOf(selection[wanted - 1]), key, position, row);
    return static_cast<int>(selection.size());
}

fnk_error dad_tablesetrow(const char* table, int key, int selector, const void* row) {
    const Found_s found = FindRows(table, "table");
    const int position = found && row ? FindPosition(*found.rows, key, selector) : 0;
    if (!position) return FNK_ERROR_REFUSED;
    std::memcpy(found.rows->Record(position), row, found.rows->RecordSize());
    return found.Done();
}

fnk_error dad_tabledeleterow(const char* table, int key, int selector, int) {
    const Found_s found = FindRows(table);
    if (!found) return FNK_ERROR_REFUSED;
    if (key == FNK_ALL && selector == FNK_ALL_ROWS) {
        found.rows->Clear();
        return found.Done();
    }
    const int position = FindPosition(*found.rows, key, selector);
    if (!position) return FNK_ERROR_REFUSED;
    found.rows->Remove(position);
    return found.Done();
}

fnk_error dad_tablesetrowselected(const char* table, int key, int selector, int, int selected) {
    const Found_s found = FindRows(table);
    if (!found) return FNK_ERROR_REFUSED;
    if (key == FNK_ALL && selector == FNK_ALL_ROWS) {
        for (int i = 1; i <= found.rows->Count(); ++i) found.rows->Select(i, selected);
        return found.Done();
    }
    const int position = FindPosition(*found.rows, key, selector);
    if (!position) return FNK_ERROR_REFUSED;
    found.rows->Select(position, selected);
    if (selected) found.rows->current = position;
    return found.Done();
}

fnk_error dad_tableshowrow(const char* table, int key, int selector) {
    const Found_s found = FindRows(table);
    const int position = found ? FindPosition(*found.rows, key, selector) : 0;
    if (!position) return FNK_ERROR_REFUSED;
    SetAttribute(*found.field, "SHOWNROW", position);  // a presenter scrolls there
    return FNK_ERROR_OK;
}

fnk_error dad_tablesort(const char* table, int (*compare)(const void*, const void*, int, int)) {
    const Found_s found = FindRows(table, "table");
    if (!found || !compare) return FNK_ERROR_REFUSED;
    const Rows_c& rows = *found.rows;
    found.rows->Sort([&](uint32_t a, uint32_t b, int positionA, int positionB) {
        return compare(rows.RecordOfSlot(a), rows.RecordOfSlot(b), positionA, positionB) < 0;
    });
    return found.Done();
}

fnk_error dad_tablesetsortarrow(const char* name, int direction) {
    Object_s* column = FindField(name);
    if (!column || !column->Is("column") || direction < -2 || direction > 2) return FNK_ERROR_REFUSED;
    SetAttribute(*column, "SORTARROW", direction);
    return FNK_ERROR_OK;
}

// --- Trees ---------------------------------------------------------------------------------------

namespace {

struct Node_s {
    Object_s* field = nullptr;
    Tree_s* tree = nullptr;
    int id = 0;

    explicit operator bool() const { return id; }
    TreeRow_s& Row() const { return tree->rows.at(id); }
    fnk_error Done() const {
        NotifyValue(field->id);
        return FNK_ERROR_OK;
    }
};

Node_s FindTree(const char* name) {
    Object_s* field = FindField(name);
    if (!field || !field->Is("treecontrol")) return {};
    return {field, &TreeOf(*field), 0};
}

int ParentRow(int parent) { return parent == FNK_TREE_TOP || parent == FNK_ALL ? 0 : parent; }

// (0, id, FNK_BY_KEY), or (parent, 0, k) = the k-th child.
Node_s FindNode(const char* name, int parent, int row, int selector) {
    Node_s found = FindTree(name);
    if (!found.tree) return {};
    if (selector == FNK_BY_KEY) {
        found.id = row != 0 && found.tree->rows.contains(row) ? row : 0;
    } else if (const auto above = found.tree->rows.find(ParentRow(parent)); above != found.tree->rows.end()) {
        const auto& children = above->second.children;
        if (selector > 0 && selector <= static_cast<int>(children.size())) found.id = children[selector - 1];
    }
    return found;
}

void RemoveNode(Tree_s& tree, int id) {
    const std::vector<int> children = tree.rows.at(id).children;
    for (const int child : children) RemoveNode(tree, child);
    if (tree.selected == id) tree.selected = 0;
    tree.rows.erase(id);
}

int FindText(const Tree_s& tree, int parent, std::string_view text) {
    for (const int id : tree.rows.at(parent).children) {
        if (tree.rows.at(id).text == text) return id;
        if (const int below = FindText(tree, id, text)) return below;
    }
    return 0;
}

}  // namespace

fnk_error dad_treeinsertrow(const char* name, int parent, int row, int position, const char* text) {
    const Node_s found = FindTree(name);
    const int above = ParentRow(parent);
    if (!found.tree || !text || row < 0 || position < 0 || !found.tree->rows.contains(above)) return FNK_ERROR_REFUSED;
    if (row && found.tree->rows.contains(row)) return FNK_ERROR_REFUSED;
    const int id = row ? row : found.tree->nextId;
    found.tree->nextId = std::max(found.tree->nextId, id + (id < INT32_MAX));
    found.tree->rows.try_emplace(id, TreeRow_s{.parent = above, .children = {}, .text = text, .bitmap = {}});
    TreeRow_s& holder = found.tree->rows[above];
    holder.opensLater = false;
    auto& siblings = holder.children;
    siblings.insert(position && position <= static_cast<int>(siblings.size()) ? siblings.begin() + position - 1 : siblings.end(), id);
    return found.Done();
}

fnk_error dad_treesetrow(const char* tree, int parent, int row, int selector, const char* text) {
    const Node_s found = FindNode(tree, parent, row, selector);
    if (!found || !text) return FNK_ERROR_REFUSED;
    found.Row().text = text;
    return found.Done();
}

fnk_error dad_treesetrowbitmap(const char* tree, int parent, int row, int selector, const char* bitmap) {
    const Node_s found = FindNode(tree, parent, row, selector);
    if (!found || !bitmap) return FNK_ERROR_REFUSED;
    static std::unordered_set<std::string> known;
    found.Row().bitmap = *known.emplace(bitmap).first;
    return found.Done();
}

fnk_error dad_treesetrowopened(const char* tree, int parent, int row, int selector, int open) {
    const Node_s found = FindNode(tree, parent, row, selector);
    if (!found) return FNK_ERROR_REFUSED;
    found.Row().isOpen = open == 1;
    found.Row().opensLater = open == 2;
    return found.Done();
}

fnk_error dad_treesetrowselected(const char* tree, int parent, int row, int selector, int selected) {
    const Node_s found = FindNode(tree, parent, row, selector);
    if (!found) return FNK_ERROR_REFUSED;
    if (selected) {
        found.tree->selected = found.id;
        for (int above = found.Row().parent; above; above = found.tree->rows[above].parent) found.tree->rows[above].isOpen = true;
    } else if (found.tree->selected == found.id) {
        found.tree->selected = 0;
    }
    return found.Done();
}

fnk_error dad_treesetrowchecked(const char* tree, int parent, int row, int selector, fnk_treecheckboxstate state) {
    const Node_s found = FindNode(tree, parent, row, selector);
    if (!found || state < FNK_TREE_UNCHECKED || state > FNK_TREE_PARTLY) return FNK_ERROR_REFUSED;
    found.Row().checked = state;
    return found.Done();
}

fnk_error dad_treegetrow(const char* tree, int parent, int row, int selector, std::string* text) {
    const Node_s found = FindNode(tree, parent, row, selector);
    if (!found || !text) return FNK_ERROR_REFUSED;
    *text = found.Row().text;
    return FNK_ERROR_OK;
}

fnk_error dad_treegetrowopened(const char* tree, int parent, int row, int selector, int* open) {
    const Node_s found = FindNode(tree, parent, row, selector);
    if (!found || !open) return FNK_ERROR_REFUSED;
    *open = found.Row().isOpen;
    return FNK_ERROR_OK;
}

fnk_error dad_treegetrowchecked(const char* tree, int parent, int row, int selector, int* state) {
    const Node_s found = FindNode(tree, parent, row, selector);
    if (!found || !state) return FNK_ERROR_REFUSED;
    *state = found.Row().checked;
    return FNK_ERROR_OK;
}

fnk_error dad_treegetrowselected(const char* tree, int* parent, int* row, int* position, std::string* text) {
    const Node_s found = FindTree(tree);
    if (!found.tree || !found.tree->selected) return FNK_ERROR_REFUSED;
    const int id = found.tree->selected;
    const TreeRow_s& selected = found.tree->rows.at(id);
    if (parent) *parent = selected.parent ? selected.parent : FNK_TREE_TOP;
    if (row) *row = id;
    if (position) {
        const auto& siblings = found.tree->rows.at(selected.parent).children;
        *position = static_cast<int>(std::ranges::find(siblings, id) - siblings.begin()) + 1;
    }
    if (text) *text = selected.text;
    return FNK_ERROR_OK;
}

int dad_treefindrow(const char* tree, const char* text) {
    const Node_s found = FindTree(tree);
    return found.tree && text ? FindText(*found.tree, 0, text) : 0;
}

fnk_error dad_treedeleterow(const char* tree, int parent, int row, int selector, int) {
    if (row == FNK_ALL && selector == FNK_ALL_ROWS) {
        const Node_s all = FindTree(tree);
        if (!all.tree) return FNK_ERROR_REFUSED;
        *all.tree = Tree_s();
        all.tree->rows.emplace(0, TreeRow_s{});
        return all.Done();
    }
    const Node_s found = FindNode(tree, parent, row, selector);
    if (!found) return FNK_ERROR_REFUSED;
    std::erase(found.tree->rows[found.Row().parent].children, found.id);
    RemoveNode(*found.tree, found.id);
    return found.Done();
}

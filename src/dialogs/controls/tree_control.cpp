/*
 * Wraps the kit's tree calls for one named tree, turning status codes into bool. Rows are mostly
 * addressed by their own number, for which the parent is passed as 0; insertion and changes of
 * text or bitmap also take a parent, whose 0 is translated to the kit's top level. The tree's name
 * serves for rows, its object number for attributes. Nothing is cached here, so each question goes
 * to the kit.
 */
#include "dialogs/controls/tree_control.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"

namespace {

// Needed wherever a parent and a position are given together; calls that find a row by FNK_BY_KEY
// pass a plain 0 instead.
int kitParent(int parent) { return parent ? parent : FNK_TREE_TOP; }

// Uses the success of reading a row as the test. The text is only there to receive the result and
// is dropped.
bool hasChild(const char* tree, int parent, int position) {
    std::string text;
    return kit_dad_treegetrow(tree, kitParent(parent), 0, position, &text) == FNK_ERROR_OK;
}

}  // namespace

diaCommonTreeControl_ci::diaCommonTreeControl_ci(const DString_c& name, int parentObject)
    : m_Name(name), m_TreeObject(kit_dao_findobject(parentObject, "treecontrol", name, 2)), m_ParentObject(parentObject) {}

bool diaCommonTreeControl_ci::Clear() {
    // A tree without a first row at the top level counts as cleared, and the kit isn't asked to
    // delete from it.
    return !hasChild(m_Name, 0, 1) || kit_dad_treedeleterow(m_Name, FNK_TREE_TOP, FNK_ALL, FNK_ALL_ROWS, 0) == FNK_ERROR_OK;
}

bool diaCommonTreeControl_ci::DeleteRow(int row) { return kit_dad_treedeleterow(m_Name, 0, row, FNK_BY_KEY, 0) == FNK_ERROR_OK; }

// Inserts first and sets the bitmap after, so a false answer can also mean that the row is in but
// its bitmap was refused.
bool diaCommonTreeControl_ci::InsertRow(int parent, int row, int position, const char* text, const char* bitmap) {
    if (kit_dad_treeinsertrow(m_Name, kitParent(parent), row, position, text) != FNK_ERROR_OK) return false;
    if (row) return SetRowBitmap(parent, row, FNK_BY_KEY, bitmap);
    // With row 0 the caller doesn't know the number, so the bitmap has to be set by position.
    // Counting goes up while a next child exists: with three children after the insertion,
    // position runs 1, 2, 3 and stops because there is no fourth. A position beyond the end, such
    // as 9, is corrected in the same way.
    if (!position || !hasChild(m_Name, parent, position))  // the kit has numbered it, and it is the last
        for (position = 1; hasChild(m_Name, parent, position + 1);) ++position;
    return SetRowBitmap(parent, 0, position, bitmap);
}

bool diaCommonTreeControl_ci::SetRow(int parent, int row, int selector, const char* text) {
    return text && kit_dad_treesetrow(m_Name, kitParent(parent), row, selector, text) == FNK_ERROR_OK;
}

bool diaCommonTreeControl_ci::SetRowBitmap(int parent, int row, int selector, const char* bitmap) {
    return bitmap && kit_dad_treesetrowbitmap(m_Name, kitParent(parent), row, selector, bitmap) == FNK_ERROR_OK;
}

// Reads into a local text first, so the caller's text stays as it was when the row isn't found.
bool diaCommonTreeControl_ci::GetRowText(int row, DString_c& text) const {
    std::string found;
    if (kit_dad_treegetrow(m_Name, 0, row, FNK_BY_KEY, &found) != FNK_ERROR_OK) return false;
    text = found;
    return true;
}

// A row that can't be found counts as closed.
bool diaCommonTreeControl_ci::IsRowOpened(int row) const {
    int isOpen = 0;
    return kit_dad_treegetrowopened(m_Name, 0, row, FNK_BY_KEY, &isOpen) == FNK_ERROR_OK && isOpen;
}

bool diaCommonTreeControl_ci::ExpandRow(int row) { return kit_dad_treesetrowopened(m_Name, 0, row, FNK_BY_KEY, 1) == FNK_ERROR_OK; }
bool diaCommonTreeControl_ci::OfferRow(int row) { return kit_dad_treesetrowopened(m_Name, 0, row, FNK_BY_KEY, 2) == FNK_ERROR_OK; }

// On failure text keeps its content, unlike in GetSelectedRowString, which empties it first.
bool diaCommonTreeControl_ci::GetSelectedRow(int* parent, int* row, int* position, DString_c& text) const {
    std::string found;
    if (kit_dad_treegetrowselected(m_Name, parent, row, position, &found) != FNK_ERROR_OK) return false;
    text = found;
    return true;
}

bool diaCommonTreeControl_ci::GetSelectedRowString(std::string& text) const {
    text.clear();
    return kit_dad_treegetrowselected(m_Name, nullptr, nullptr, nullptr, &text) == FNK_ERROR_OK;
}

bool diaCommonTreeControl_ci::SelectRow(int row) { return kit_dad_treesetrowselected(m_Name, 0, row, FNK_BY_KEY, 1) == FNK_ERROR_OK; }

bool diaCommonTreeControl_ci::SelectRowByText(const char* text) { return text && SelectRow(dad_treefindrow(m_Name, text)); }

bool diaCommonTreeControl_ci::SetPopupMenu(const char* menu) {
    return menu && kit_dao_setattributes(m_TreeObject, "POPUPMENU", menu) == FNK_ERROR_OK && diaFlush();
}

bool diaCommonTreeControl_ci::SetEditable(bool isOn) {
    return kit_dao_setattributes(m_TreeObject, "EDITABLE", isOn ? "TRUE" : "FALSE") == FNK_ERROR_OK;
}

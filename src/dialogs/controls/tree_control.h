#pragma once

// A tree of the current dialog. Rows have numbers from 1, which their owner chooses; parent 0 is the top level. Where a selector follows
// the row, FNK_BY_KEY means that row, and a number from 1 the child of the parent at that position.

#include <string>

#include "base/tools/dstring.h"
#include "fenestra/lists.h"

class diaCommonTreeControl_ci {
public:
    diaCommonTreeControl_ci(const DString_c& name, int parentObject);  // the dialog's frame or dialog object
    virtual ~diaCommonTreeControl_ci() = default;

    bool Clear();
    bool DeleteRow(int row);
    bool InsertRow(int parent, int row, int position, const char* text, const char* bitmap);  // position 0: last; no bitmap: ""
    bool SetRow(int parent, int row, int selector, const char* text);
    bool SetRowBitmap(int parent, int row, int selector, const char* bitmap);
    bool GetRowText(int row, DString_c& text) const;
    bool IsRowOpened(int row) const;
    bool ExpandRow(int row);
    bool OfferRow(int row);  // it can be opened: its rows are inserted then

    bool GetSelectedRow(int* parent, int* row, int* position, DString_c& text) const;  // the first three may be null
    bool GetSelectedRowString(std::string& text) const;                                // empty when none is
    bool SelectRow(int row);
    bool SelectRowByText(const char* text);
    bool SetPopupMenu(const char* menu);
    bool SetEditable(bool isOn);  // texts of rows

protected:
    DString_c m_Name;
    int m_TreeObject;
    int m_ParentObject;
    DString_c m_Text;  // free for derived classes
};

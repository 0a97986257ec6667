#pragma once

// The fields that show contents of the component catalog: a table or pictures in the catalog itself, lists of names in its small dialogs.

#include <string>
#include <vector>

#include "catalogs/components/element.h"
#include "dialogs/controls/bitmap_control.h"
#include "dialogs/controls/list_controls.h"
#include "dialogs/controls/table_control.h"

struct dccElementViewItem_s {  // what the two views show of an element
    int number = 0;
    std::string iconName, thumbnail, name, keywords, attributeFile;

    explicit dccElementViewItem_s(const dccElement_s&);
    dccElement_s Element() const;  // enough to find it
    const std::string& ShownName() const { return attributeFile.empty() ? name : attributeFile; }
};
using dccViewItems_t = std::vector<dccElementViewItem_s>;

struct dia_element_table_t {  // a row
    char icon[63] = {}, shownName[82] = {}, otherName[63] = {};
    char shownNumber[12] = {};  // none: it has only a name
    char keywords[127] = {};
    int number = 0;
    int isSwapped = 0;  // saved settings are shown, and their component is the other name
};

class diaElementCatalogTableControl_ci : public diaCommonTableControl_ci {
public:
    explicit diaElementCatalogTableControl_ci(int parentObject) : diaCommonTableControl_ci("tableElements", parentObject) {}
    bool Fill(dccViewItems_t, bool append = false);
    bool GetSelectedElements(dccElements_t&) const;  // appends; false: none is, here as in the next class

private:
    dccViewItems_t items;  // by the keys of their rows, from 1
};

class diaElementCatalogBitmapControl_ci {  // in the subframe "bitmapselector"
public:
    diaElementCatalogBitmapControl_ci(const std::string& dialog, int size, const std::string& font);
    bool Fill(dccViewItems_t);
    bool GetSelectedElements(dccElements_t&) const;
    const std::string& GetSelectorObjectName() const { return pictures.GetSelectorObjectName(); }

private:
    struct Handler_c : diaCommonBitmapControl_ci::CommonBitmapControlHandler_c {
        void OnSelectionChanged() override;
        void OnActivated(int) override;
        std::string dialog;
    } handler;
    dccViewItems_t items;
    diaCommonBitmapControl_ci pictures;
};

class diaCollectionsListControl_ci : public diaCommonListControl_ci {  // without the built-in groups
public:
    using diaCommonListControl_ci::diaCommonListControl_ci;
    bool Fill(std::vector<std::string> names);
    std::vector<std::string> GetSelectedNames() const;
    bool AddAndSelect(const std::string& name);  // false: it is listed
};

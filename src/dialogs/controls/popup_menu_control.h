#pragma once

// Fills a popup menu of the descriptions at run time. Name, label and parameter are set first, and stay for the items that follow.

#include "base/tools/dstring.h"
#include "fenestra/binding.h"

class diaCommonPopupMenuControl_ci {
public:
    explicit diaCommonPopupMenuControl_ci(const DString_c& popupName);
    virtual ~diaCommonPopupMenuControl_ci() = default;

    bool SetItemName(const DString_c& text) {
        name = text;
        return true;
    }
    bool SetItemLabel(const DString_c& text) {
        label = text;
        return true;
    }
    bool SetItemLabelKey(const DString_c& labelKey);
    bool SetCallbackParameter(const DString_c& text) {
        parameter = text;
        return true;
    }

    int AddItem(da_handler_t callback, const char* callbackName);  // its kit object; callback is da_bind<function>
    bool AddSeparator(int position = 0);                           // before this kit object; 0: at the end
    bool Clear();

private:
    int popup;
    DString_c name, label, parameter;
};

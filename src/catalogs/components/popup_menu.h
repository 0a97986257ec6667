#pragma once

// The popup menu of the selected components, made anew for each selection.

#include <string>

#include "catalogs/components/element.h"
#include "dialogs/controls/popup_menu_control.h"

constexpr char dccComponentsPopup[] = "cc_components_popup";

std::string dccPopupName(const dccElements_t& selected, bool asPictures);  // "single_plugin_operations_popup"

class dccPopupMenuControl_c : public diaCommonPopupMenuControl_ci {
public:
    explicit dccPopupMenuControl_c(const DString_c& ownerDialog) : diaCommonPopupMenuControl_ci(dccComponentsPopup), owner(ownerDialog) {}
    void Build(const std::string& popupName, bool separateFiles, bool foldersView, bool arePublished);  // with saved settings

private:
    DString_c owner;
};

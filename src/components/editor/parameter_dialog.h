#pragma once

// The dialog of variables, "diaParameterTable". The tables of sketches and parametric profiles derive from it, and make their own controls.

#include <memory>

#include "components/editor/parameter_table.h"
#include "dialogs/controls/list_controls.h"
#include "dialogs/framework/common_dialog.h"

class diaParameterTableCommon_ci : public diaCommonDialog_ci {
public:
    diaParameterTableCommon_ci(const DString_c& name, const DString_c& definition);
    ~diaParameterTableCommon_ci() override;

    bool OnCommandData(const DString_c& command, void* data) override;
    bool OnCommandValue(const DString_c& command, const DString_c& value) override;
    bool OnCommand(const DString_c& command) override;

    virtual bool AddParameter();
    virtual bool DeleteSelected();
    virtual bool DeleteObject(int id);

protected:
    bool Reload();
    int Category() const;  // for the name of a new parameter: 1 of the model, 3 of a sketch, else the edited component

    std::unique_ptr<diaParameterTableControl_ci> table;
    std::unique_ptr<diaCommonListControl_ci> categories;
    std::shared_ptr<void> listener;
};

bool RefreshParameterTable(const char* dialog = "");  // "": the common one. False: it is not open

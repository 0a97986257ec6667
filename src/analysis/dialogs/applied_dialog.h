#pragma once

// A dialog whose values stay for the next time when they are confirmed. Modify gives the ticked ones to objects, and Get reads them.

#include "base/attributes/attribute_lists.h"
#include "base/kit/dialog_kit_helpers.h"
#include "dialogs/framework/common_dialog.h"

template <class Record>  // of the fields
class adAppliedDialog_c : public diaCommonDialog_ci {
public:
    adAppliedDialog_c(const DString_c& name, const DString_c& definition, Record& record, Record& applied, const char* extension)
        : diaCommonDialog_ci(name, definition), record(record), applied(applied), extension(extension) {
        record = applied;
        if (Display(&record)) FillAttributeFileOptionMenu("get_menu", extension);
    }
    bool OnCommand(const DString_c& command) override {
        if (command == "COMMAND_OK" || command == "COMMAND_APPLY") {
            if (!diaGetFieldValues()) return false;
            applied = record;
            return true;
        }
        if (command == "update") {
            Update();
            return true;
        }
        return diaCommonDialog_ci::OnCommand(command);
    }
    bool ToggleEnables() override {
        static bool isOn = false;
        SetEnables(isOn = !isOn);
        return true;
    }

protected:
    virtual void Update() = 0;  // which fields can be used
    virtual void SetEnables(int on) = 0;
    bool ShowRecord() {  // as it was read from an object
        diaSetFieldValues();
        SetEnables(1);
        Update();
        FillAttributeFileOptionMenu("get_menu", extension);
        return true;
    }

    Record &record, &applied;
    const char* const extension;
};

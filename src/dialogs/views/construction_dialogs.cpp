#include "dialogs/views/construction_dialogs.h"

#include <algorithm>
#include <memory>

#include "base/attributes/attribute_lists.h"
#include "base/kit/dialog_kit_helpers.h"
#include "corpa/model/model.h"
#include "corpa/objects/co_creator.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/framework/model_values.h"
#include "dialogs/object/object_openers.h"
#include "view/selection/selection_table.h"

namespace {

using Record_t = dia_construction_object_t;

constexpr char lineDialog[] = "dia_construction_line", circleDialog[] = "dia_construction_circle";
constexpr Record_t initialLine{1000, 1, 6, 1, 0, 1, {}, {}}, initialCircle{0, 0, 6, 1, 0, 1, {}, {}};
Record_t lineDefaults = initialLine, circleDefaults = initialCircle;
Record_t lineValues = lineDefaults, circleValues = circleDefaults;

constexpr gr_resource_field_t fileFields[] = {
    GR_FIELD(Record_t, Extension), GR_FIELD(Record_t, EnableExtension), GR_FIELD(Record_t, Color),   GR_FIELD(Record_t, EnableColor),
    GR_FIELD(Record_t, Magnetic),  GR_FIELD(Record_t, EnableMagnetic),  GR_FIELD(Record_t, aInFile), GR_FIELD(Record_t, aOutFile)};
constexpr da_field_t kitFields[] = {DA_FIELD(Record_t, "txtExtension", Extension),
                                    DA_FIELD(Record_t, "EnableExtension", EnableExtension),
                                    DA_FIELD(Record_t, "optMenuColour", Color),
                                    DA_FIELD(Record_t, "EnableColor", EnableColor),
                                    DA_FIELD(Record_t, "MagneticButton", Magnetic),
                                    DA_FIELD(Record_t, "EnableMagnetic", EnableMagnetic),
                                    DA_FIELD(Record_t, "get_menu", aInFile),
                                    DA_FIELD(Record_t, "saveas_file", aOutFile),
                                    {}};

// The values, but neither the switches nor the names of files
void copyValues(const Record_t& from, Record_t& to) {
    to.Extension = from.Extension;
    to.Color = from.Color;
    to.Magnetic = from.Magnetic;
}

class diaConstructionObject_ci : public diaCommonDialog_ci {
public:
    diaConstructionObject_ci(const DString_c& name, const DString_c& definition, int type, Record_t& values, Record_t& defaults)
        : diaCommonDialog_ci(name, definition), type(type), values(values), defaults(defaults) {
        copyValues(defaults, values);
        values.EnableExtension = values.EnableColor = values.EnableMagnetic = type == DB_CIRCLE || diaGetDialogEnableState();
        Display(&values);
    }

    bool Ok() override { return Apply(); }
    bool Apply() override {
        if (!diaGetFieldValues()) return false;
        copyValues(values, defaults);
        return true;
    }

    bool CanModify() override {
        if (!diaGetFieldValues()) return false;
        bool isModified = false;
        for (const int id : selt_get_selected_ids()) {
            const auto object = Open(id);
            if (!object) continue;
            db_construction_s& record = object->Record();
            if (type == DB_LINE && values.EnableExtension) record.extension = values.Extension;
            if (type == DB_LINE && values.EnableMagnetic) record.magnetic = values.Magnetic;
            if (values.EnableColor) record.group = values.Color;
            isModified |= object->Modify();
        }
        return isModified;
    }

    bool GetFromObject(const int* id) override {
        const auto object = Open(*id);
        if (!object) return false;
        const db_construction_s& record = object->Record();
        values.Extension = record.extension;
        values.Color = record.group;
        values.Magnetic = record.magnetic;
        return diaSetFieldValues();
    }

    bool ToggleEnables() override {
        const int state = diaGetFieldValues() && !values.EnableExtension;
        return SetAllEnables(&state);
    }
    bool SetAllEnables(const int* state) override {
        values.EnableExtension = values.EnableColor = values.EnableMagnetic = *state;
        return diaSetFieldValues();
    }

private:
    std::unique_ptr<coRecordObject_c<db_construction_s>> Open(int id) const {  // null: another kind of object
        if (model::Model_i::Get()->dbGetObjectType(id) != type) return nullptr;
        std::unique_ptr<coRecordObject_c<db_construction_s>> object;
        if (type == DB_LINE)
            object = std::make_unique<coConstructionLine_c>();
        else
            object = std::make_unique<coConstructionCircle_c>();
        return object->Select(id) ? std::move(object) : nullptr;
    }

    const int type;
    Record_t &values, &defaults;
};

struct diaConstructionLine_ci : diaConstructionObject_ci {
    diaConstructionLine_ci(const DString_c& name, const DString_c& definition)
        : diaConstructionObject_ci(name, definition, DB_LINE, lineValues, lineDefaults) {}
};
struct diaConstructionCircle_ci : diaConstructionObject_ci {
    diaConstructionCircle_ci(const DString_c& name, const DString_c& definition)
        : diaConstructionObject_ci(name, definition, DB_CIRCLE, circleValues, circleDefaults) {}
};

}  // namespace

DA_RECORD(dia_construction_object_t);
DA_DIALOG(dia_construction_line, kitFields);
DA_DIALOG(dia_construction_circle, kitFields);
DIA_FACTORY(diaConstructionLine_ci);
DIA_FACTORY(diaConstructionCircle_ci);

dia_construction_object_t* diaGetConstructionLineRecord() { return &lineValues; }
gr_resource_t diaConstructionLayout() { return {"dia_construction_object_t", fileFields}; }

bool diaShowConstructionDialog(const char* dialog, const char* definition) {
    if (!diaGetDialogManager()->ShowDialog(dialog, definition)) return false;
    if (const diaCurrentDialogScope_c scope{lineDialog}) FillAttributeFileOptionMenu("get_menu", ".cnl");
    return true;
}

[[maybe_unused]] static const bool areForgotten = diaForgetWithModel([] {
    for (const char* dialog : {lineDialog, circleDialog})
        if (diaIsDialogDisplayed(dialog)) diaCloseDialogByName(dialog);
    lineValues = lineDefaults = initialLine;
    circleValues = circleDefaults = initialCircle;
});

int diaCopyConstructionObjectAttributes() {
    copyValues(lineValues, lineDefaults);
    return 1;
}

int dia_set_dialog_from_construction_object(int id) {
    const char* const dialog = model::Model_i::Get()->dbGetObjectType(id) == DB_LINE ? lineDialog : circleDialog;
    return diaShowConstructionDialog(dialog, dialog) && diaGetDialogManager()->SendCommandData(dialog, "COMMAND_GET", &id);
}

void diaGetConstructionLineDefaults(db_construction_s& line) {
    line.group = lineDefaults.Color;
    line.extension = lineDefaults.Extension;
    line.magnetic = lineDefaults.Magnetic;
}

void diaGetConstructionCircleDefaults(db_construction_s& circle) {
    circle.group = circleDefaults.Color;
    circle.extension = 1;
}

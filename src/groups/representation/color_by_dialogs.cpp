/*
 * Asks which attribute, or which limits of the utilization, a row is to be coloured by, and hands
 * the answer to the representation dialog. Each dialog class fills its fields when it is
 * constructed and then waits for COMMAND_OK or COMMAND_CANCEL. OK sends the choice through
 * tellRepresentation as an untyped pointer, so the data must have exactly the type that the
 * receiving command casts it to. Cancel sends the by-class colour instead.
 */
#include "groups/representation/color_by_dialogs.h"

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/list_controls.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "groups/applied_representation.h"

// The limits in the order low, optimal, full, slight fail, with the same defaults as a row of the
// table. limitFields ties each place to its text field.
struct dia_object_representation_by_analysis_t {
    double limits[4] = {0.5, 0.9, 1.0, 1.2};
};

namespace {

bool tellRepresentation(const char* command, void* data) {
    return diaGetDialogManager()->SendCommandData(diaRepresentationDialog, command, data);
}

bool giveUp() {  // the row has the code of the entry that asked
    int code = diaColorByClass;
    return tellRepresentation(diaSetRowColorCommand, &code);
}

class diaColorByAttribute_ci : public diaCommonDialog_ci {
public:
    diaColorByAttribute_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        if (!DisplayDirect()) return;
        diaCommonStringOptionMenuControl_ci menu(field);
        // The entry shows the translated label but carries the attribute's name, which is what OK
        // reads back.
        for (const model::ColourAttribute_s& attribute : models().GetColourAttributes())
            menu.AddEntry(diaGetLabelText(attribute.label.c_str()), attribute.name.c_str());
        menu.UpdateList();
    }

    bool OnCommand(const DString_c& command) override {
        if (command == "COMMAND_CANCEL") return giveUp();
        if (command != "COMMAND_OK") return false;
        std::string chosen[2];
        // OK without a choice gives up like a cancel, and still counts as handled.
        if (!diaFieldGetString(field, chosen[0]) || chosen[0].empty()) {
            giveUp();
            return true;
        }
        chosen[1] = diaGetColorAttributeLabel(chosen[0]);
        tellRepresentation(diaAddAttributeCommand, chosen);
        return true;
    }

private:
    static constexpr char field[] = "AttributesOptionmenu";
};

#define LIMIT(name, place) DA_FIELD(dia_object_representation_by_analysis_t, name, limits[place])
constexpr da_field_t limitFields[] = {
    LIMIT("LimitLowText", 0), LIMIT("LimitOptimalText", 1), LIMIT("LimitFullText", 2), LIMIT("LimitSlightFailText", 3), {}};

class diaColorByAnalysis_ci : public diaCommonDialog_ci {
public:
    diaColorByAnalysis_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        // The full limit is shown but can't be edited, so it stays 1.0.
        if (Display(&record)) diaFieldSetAttribute0("LimitFullText", false);
    }

    bool OnCommand(const DString_c& command) override {
        if (command == "COMMAND_CANCEL") return giveUp();
        // The fields are read into the record first. If that fails, nothing is sent and the
        // command counts as not handled.
        return command == "COMMAND_OK" && diaFieldGetValues() && tellRepresentation(diaAddAnalysisCommand, record.limits);
    }

private:
    dia_object_representation_by_analysis_t record;
};

}  // namespace

std::string diaGetColorAttributeLabel(const std::string& name) {
    // Kept in a local, since found points into it until the label has been read.
    const std::vector<model::ColourAttribute_s> offered = models().GetColourAttributes();
    const auto found = std::ranges::find(offered, name, &model::ColourAttribute_s::name);
    // An attribute that is offered with an empty label gives its name too.
    return found == offered.end() || found->label.empty() ? name : diaGetLabelText(found->label.c_str());
}

DA_RECORD(dia_object_representation_by_analysis_t);
DA_DIALOG(diaObjectRepresentationByAnalysis, limitFields);
DIA_FACTORY(diaColorByAttribute_ci);
DIA_FACTORY(diaColorByAnalysis_ci);

// "diaCrossSectionSketchDialog" asks for the name under which the edited sketch becomes a profile.

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "catalogs/sketch/cross_section_names.h"
#include "catalogs/sketch/sketch_editor.h"
#include "catalogs/sketch/stored_sketches.h"
#include "corpa/objects/co_objects.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "indexa/profile_manager.h"
#include "os/text.h"

struct dia_cross_section_sketch_save_t {
    char name[17]{};  // eight letters of two bytes at most
};

namespace {

using Record_t = dia_cross_section_sketch_save_t;
constexpr da_field_t fields[] = {DA_FIELD(Record_t, "CrossSectionName", name), {}};

// The name typed here passes through Ok: it is checked, written into the sketch and saved with it.
// If the editor is waiting in edobCloseAfterNaming, a successful Ok also carries the interrupted
// closing to its end, while Cancel calls it off.
class diaCrossSectionSketchDialogSave_ci : public diaCommonDialog_ci {
public:
    diaCrossSectionSketchDialogSave_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        std::string known;
        const coSketch_c* const sketch = edobGetCurrentSketch();
        // A sketch still called "Unnamed" leaves the field empty, so the placeholder is not
        // offered as a name. The record has to be filled before Display gets its address.
        if (sketch && sketch->GetProperty("proNAME", known) && known != "Unnamed")
            record.name[known.copy(record.name, sizeof record.name - 1)] = 0;
        Display(&record);
    }

    bool OnCommand(const DString_c& command) override {
        if (command == "COMMAND_OK") return Ok();
        if (command == "COMMAND_CANCEL") return Cancel();
        if (command == "COMMAND_TOGGLE_ENABLES") return ToggleEnables();
        if (command != "COMMAND_CLOSE" || !diaCloseDialogByName(m_Name)) return false;
        edobDropCurrentSketch();
        return true;
    }

    bool Ok() override {
        if (!diaFieldGetValues()) return false;
        // Upper case comes before the check, so that "box" is tested and stored as "BOX" and
        // "symbol" meets the reserved "SYMBOL".
        const std::string name = os::ToUpper(record.name);
        coSketch_c* const sketch = edobGetCurrentSketch();
        if (name.empty() || !sketch || !catalogs::ProfileCatalogs_i::Get()->GetProfileManager()) return false;
        if (int fault = 0; !edobIsValidNewCrossSectionName(name, fault)) {
            diaShowProfileNameMessage(fault);
            return false;
        }

        // Saving takes no name as an argument, so the new one must be in the sketch beforehand.
        // The old one is kept to put it back if saving fails.
        std::string before;
        sketch->GetProperty("proNAME", before);
        if (!sketch->SetProperty("proNAME", name) || !sketch->Modify()) return false;
        if (!edobSaveSketchToCatalog()) {
            sketch->SetProperty("proNAME", before);
            sketch->Modify();
            return false;
        }
        if (edobGetCloseState() == edobCloseAfterNaming) {
            // The state must change before the editor is closed: with edobCloseAfterNaming still
            // set, closing would show this dialog again and stop there.
            edobSetCloseState(edobCloseSaved);
            edobCloseCrossSectionEditor();
        }
        return true;
    }

    bool ToggleEnables() override {
        int32_t isOn = 0;
        return diaFieldGetValue("EnableName", &isOn) && diaFieldSetInt("EnableName", !isOn);
    }

private:
    static bool Cancel() {
        // Back to undecided, so that the next attempt to close asks about saving again instead of
        // going straight to this dialog.
        if (edobGetCloseState() == edobCloseAfterNaming) edobSetCloseState(edobCloseUndecided);
        return true;  // the kit closes it
    }

    Record_t record;
};

}  // namespace

DA_RECORD(dia_cross_section_sketch_save_t);
DA_DIALOG(diaCrossSectionSketchDialog, fields);
DIA_FACTORY(diaCrossSectionSketchDialogSave_ci);

// "diaModifyProfileCrossSection": the corners of the cross sections that were drawn in the model.

#include <cmath>
#include <string>
#include <string_view>

#include "base/catalog_library.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "catalogs/components/entries_in_use.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/list_controls.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/question.h"
#include "fundora/text.h"
#include "indexa/profile_manager.h"

// The dialog picks a cross section from a filtered list, shows one of its points at a time and
// writes edited points to the catalog. The record is both what the fields show and the memory of
// which point that is, so a pending edit must be offered for update before the record is replaced.
// Changes go into the catalog at once, but a state stored on opening is released when the dialog
// is destroyed. If something has changed, Ok leaves the closing to the save question.
struct dia_cross_section_point_t {
    char name[21]{};
    int32_t number = 0, chamfer = 0;  // number 0: no point is shown
    double chamferX = 0, chamferY = 0, x = 0, y = 0;
};

namespace {

using Record_t = dia_cross_section_point_t;

constexpr char dialogName[] = "diaModifyProfileCrossSection", saveDialog[] = "diaProfileDatabaseSave";

constexpr da_field_t fields[] = {DA_FIELD(Record_t, "txtFldCrossSectionName", name),
                                 DA_FIELD(Record_t, "optMnuPointNumber", number),
                                 DA_FIELD(Record_t, "optMnuPointChamfer", chamfer),
                                 DA_FIELD(Record_t, "txtFldChamferX", chamferX),
                                 DA_FIELD(Record_t, "txtFldChamferY", chamferY),
                                 DA_FIELD(Record_t, "txtFldPointX", x),
                                 DA_FIELD(Record_t, "txtFldPointY", y),
                                 {}};

class diaProfileCrossSectionModify_ci : public diaCommonDialog_ci {
public:
    diaProfileCrossSectionModify_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        Display(&record);
        // The name only tells which cross section is shown; it is picked in the list.
        diaFieldSetAttribute2("txtFldCrossSectionName", false);
        // Must come before any change, as this is the state that the destructor goes back to.
        hasState = profiles() && profiles()->StoreCatalogState();
        FillList();
    }
    ~diaProfileCrossSectionModify_ci() override {
        if (hasState && profiles()) profiles()->ReleaseCatalogState();  // what was not saved goes
    }

    bool OnCommand(const DString_c& command) override {
        if (!profiles()) return false;
        if (command == "FILTER_CROSS_SECTIONS") return FillList();
        if (command == "CROSS_SECTION_SELECTED") return ShowSelected();
        if (command == "DELETE_CROSS_SECTION") return Delete();
        if (command == "POINT_NUMBER_CHANGED") return ShowChosenPoint();
        if (command == "UPDATE_CROSS_SECTION_PROPERTIES") return WritePoint();
        // The assignment is meant: it sets the flag and returns true as the command's result.
        if (command == "UPDATE_NEEDED") return isEdited = true;
        return command == "COMMAND_OK" && Ok();
    }

    bool Ok() override {  // closes it itself, or leaves that to the question
        // Comes before the test of isCatalogChanged, because a yes to the question can set it.
        OfferUpdate();
        diaDialogManager_c* const manager = diaGetDialogManager();
        if (!isCatalogChanged) return manager->CloseDialog(m_Name);
        // The question gets this dialog's name after it is shown, so that it can close it once the
        // catalog is saved.
        return manager->ShowDialogByName(saveDialog) && manager->SendCommandValue(saveDialog, "SET_PARENT_DIALOG_NAME", m_Name);
    }

private:
    bool FillList() {
        std::string filter;
        diaFieldGetString("txtFldFilterString", filter);
        // A blank filter becomes "*", both in the field and for the search below.
        if (tools::Trimmed(filter).empty()) diaFieldSetString("txtFldFilterString", filter = "*");
        list.Clear();
        for (const auto& [id, name] : profiles() ? profiles()->ListUserCrossSections(filter) : std::vector<std::pair<int, std::string>>())
            list.AddEntry(name, id);
        list.UpdateList();
        // The new list has no selection, so the record is emptied as well. Its number 0 keeps
        // OfferUpdate and WritePoint from acting on a point that is no longer shown.
        record = {};
        numbers.SetEmpty();
        numbers.UpdateList();
        isEdited = false;
        return diaFieldSetValues();
    }

    void OfferUpdate() {
        // Asks only when a point is shown and was edited. The record must still hold that point,
        // so callers come here before they load another.
        if (!isEdited || !record.number) return;
        diaQuestion_c question;
        question.SetTitle("albl_Update_confirmation");
        question.SetMessage(
            (std::string(diaGetLabelText("albl_Update")) + " " + diaGetLabelText("albl_point") + " " + std::to_string(record.number) + "?")
                .c_str());
        question.SetThirdText("win_question");
        question.SetButton1("albl__Yes", 1);
        question.SetButton2("albl__No", 0);
        if (question.Ask() == 1) WritePoint();
    }

    bool ShowSelected() {
        std::vector<std::string> chosen;
        if (!list.GetSelectedStrings(chosen) || chosen.empty()) return false;
        // Has to precede the reset of the record, which would lose the number and name of the
        // edited point.
        OfferUpdate();
        record = {};
        tools::CopyUtf8(record.name, chosen[0]);
        numbers.SetEmpty();
        for (const int number : profiles()->GetPointNumbers(chosen[0])) numbers.AddEntry(std::to_string(number), number);
        // Each newly selected cross section starts at point 1.
        return numbers.UpdateList() && ShowPoint(1);
    }

    bool ShowChosenPoint() {
        int32_t chosen = 0;
        // Read before the question, since an update in between reads all fields into the record.
        if (!numbers.GetValue(&chosen)) return false;
        OfferUpdate();  // of the point before
        return ShowPoint(chosen);
    }

    // The record is changed only after the point was found, so a failure leaves the shown point in
    // place. Loading clears isEdited, because the fields then match the catalog.
    bool ShowPoint(int number) {
        CrossSectionPoint point;
        if (!profiles()->GetPoint(record.name, number, point)) return false;
        record.number = number;
        record.chamfer = point.chamfer;
        record.chamferX = point.chamferX;
        record.chamferY = point.chamferY;
        record.x = point.x;
        record.y = point.y;
        isEdited = false;
        return diaFieldSetValues();
    }

    bool WritePoint() {
        const int number = record.number;  // the menu may stand on the next one
        if (!number || !diaFieldGetValues()) return false;
        // Reading the fields also puts the menu's number into the record. If point 3 was edited
        // and the menu now stands on 4, the record would say 4 and the values of 3 would go to the
        // wrong point.
        record.number = number;
        const CrossSectionPoint point{record.name, number, record.x, record.y, record.chamfer, record.chamferX, record.chamferY};
        // Coordinates may be negative but must be finite. Chamfers may be 0 but not negative, and
        // a NaN fails the comparison as well.
        const bool isSound = std::isfinite(point.x) && std::isfinite(point.y) && point.chamferX >= 0 && point.chamferY >= 0;
        if (!isSound || !profiles()->UpdatePoint(point)) {
            msgShowInfoLabel("albl_The_cross_section_does_not_take_these_values");
            return false;
        }
        isEdited = false;
        // Sets the flag that makes Ok ask about saving, and returns true.
        return isCatalogChanged = true;
    }

    bool Delete() {
        // Taken before the removal, since removing a cross section can take profiles with it.
        // Comparing with this list afterwards shows which ones.
        const auto before = profiles()->ListProfiles(0);
        // An empty name means that nothing is selected.
        if (!*record.name || !profiles()->RemoveCrossSection(record.name, true)) return false;
        isCatalogChanged = true;
        // Empties the record, so it has to follow the removal, which needs the name. Its result is
        // kept until the lost profiles have been reported.
        const bool isShown = FillList();
        for (const auto& [name, kind] : before)
            if (!profiles()->IsLibraryProfile(name)) catalogTellOfLostProfile(name);
        return isShown;
    }

    Record_t record;
    diaCommonListControl_ci list{"listCrossSections"};
    diaCommonIntegerOptionMenuControl_ci numbers{"optMnuPointNumber"};
    // isEdited concerns the fields of the shown point, isCatalogChanged everything written since
    // opening. The first is cleared with each point loaded or written, the second stays set.
    bool isEdited = false, isCatalogChanged = false, hasState = false;
};

}  // namespace

DA_RECORD(dia_cross_section_point_t);
DA_DIALOG(diaModifyProfileCrossSection, fields);
DIA_FACTORY(diaProfileCrossSectionModify_ci);

// Returns 1 when the dialog was shown and 0 otherwise, also for a null or different name.
int diaShowModifyProfileCrossSectionDialog(const char* dialog) {
    if (diaIsDialogDisplayed("diaModifyProfileDialog")) {  // both take changes back
        msgShowInfoLabel("albl_Close_Modify_profile_catalog_first");
        return 0;
    }
    return dialog && std::string_view(dialog) == "NewModifyCrossSection" && diaShowDialogByName(dialogName);
}

/*
 * Sets which setting fields can be used and seen for a type of custom component, from one table
 * with a row for each field, and then applies the exact positions switch.
 */
#include "components/editor/settings_layout.h"

#include "base/kit/dialog_kit_helpers.h"
#include "dialogs/controls/field_helpers.h"

bool customSettingsLayOut(int type, bool exactPositions) {
    // Relies on the order of CustomType_e, with the connection first and the part last.
    if (type < CustomConnection || type > CustomPart) return false;
    const bool isPart = type == CustomPart, isDetail = type == CustomDetail, isSeam = type == CustomSeam;
    const struct {
        const char* field;
        bool isEnabled, isShown;
    } rows[] = {{"Positions", !isPart, true},
                {"PositionType", type == CustomConnection, true},
                {"ConnectionNote", !isPart, true},
                {"AllowMultipleRow", true, type == CustomConnection},
                {"ExactPositionsRow", true, isSeam || isPart},
                {"Advanced", true, isDetail || isSeam},
                {"DetailType", isDetail, isDetail},
                {"DefinitionPoint", isDetail, isDetail},
                {"SeamDefinitionPoint", true, isSeam}};
    for (const auto& [field, isEnabled, isShown] : rows) {
        diaFieldSetAttribute0(field, isEnabled);
        diaFieldSetAttribute1(field, isShown);
    }
    diaFieldSetLabelText("ExactPositionsTextLabel",
                         diaGetLabelText(isPart ? "albl_UseCenterOfBoundingBoxInPositioning" : "albl_Exact_Positions"));
    // Has to follow the table, which enables SeamDefinitionPoint: for a seam with exact positions
    // this call disables it again.
    return customSettingsExactPositions(type, exactPositions);
}

bool customSettingsExactPositions(int type, bool on) {
    if (type == CustomSeam) diaFieldSetAttribute0("SeamDefinitionPoint", !on);
    return true;
}

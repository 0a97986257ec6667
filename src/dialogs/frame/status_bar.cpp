/*
 * Composes the small texts of the status bar and writes them to its fields 2 to 5. Each function
 * gathers the current state afresh, except the selection count, which keeps running totals between
 * calls. diaUpdateStatusBar refreshes them all and makes the count start from the real selection.
 */
#include "dialogs/frame/status_bar.h"

#include <string>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "corpa/model/model.h"
#include "dialogs/frame/numeric_snap.h"
#include "dialogs/options/menu_switches.h"
#include "plana/drawings.h"
#include "view/selection/hierarchic_level.h"
#include "view/selection/selection_table.h"

namespace {

constexpr const char* frame = "main_frame";

// A switch whose value can't be had counts as off.
bool isSwitchOn(const char* name) {
    int isOn = 0;
    return diaGetMenuCheckValue(name, &isOn) && isOn;
}

}  // namespace

void diaUpdateStatusBar() {
    diaUpdateSelectedCount(0, 0);
    diaShowCurrentPhase(model::Model_i::Get()->GetCurrentPhase());
    diaUpdatePickStatus();
    diaUpdateMiddleButtonStatus();
}

void diaUpdatePickStatus() {
    int isOrtho = 0;
    diaGetCheckValue("ortho_pick", &isOrtho);
    dia_snap_numeric_values_t snap;
    diaNumericSnapGetValues(&snap);

    std::string text;
    // A switch that is off leaves blanks in its place. With only ortho and the Z lock on at level
    // 0, the default letters give "O ", twelve blanks, "Z " and " 0 ".
    const auto add = [&](bool isOn, const std::string& letter) { text += isOn ? letter : "   "; };
    add(isOrtho, msgGetTextOrDefault("info", "ortho_pick__char", "O "));
    add(isSwitchOn("smart_select"), msgGetTextOrDefault("info", "smart_select__char", "S "));
    add(isSwitchOn("enable_drag"), msgGetTextOrDefault("info", "drag_and_drop__char", "D "));
    add(snap.lock_x, "X ");
    add(snap.lock_y, "Y ");
    add(snap.lock_z, "Z ");
    text += ' ' + std::to_string(sel_get_hierarchic_level()) + ' ';
    kit_daf_setstatusbartext(frame, "status_text_2", text.c_str());
}

void diaUpdateMiddleButtonStatus() {
    const std::string text = isSwitchOn("middle_button_pan") ? msgGetTextOrDefault("info", "middle_button_pan__text", "Pan")
                                                             : msgGetTextOrDefault("info", "middle_button_scroll__text", "Scroll");
    kit_daf_setstatusbartext(frame, "status_text_3", text.c_str());
}

void diaShowCurrentPhase(int phase) {
    // Stays empty in the drawing editor, so the write below clears the field. Elsewhere phase 3
    // named "Roof" gives "Current phase: 3, Roof", and a phase without a name ends after the
    // number.
    std::string text;
    if (drawings::Drawings_i::Get()->GetEditorMode() != drawings::EDITOR_DRAWING) {
        text = msgGetTextOrDefault("info", "current_phase", "Current phase:") + ' ' + std::to_string(phase);
        if (const std::string name = model::Model_i::Get()->GetPhaseName(phase); !name.empty()) text += ", " + name;
    }
    // By the text, not by the number: the same number may have got another name, or belong to another model.
    const char* const before = daf_getstatusbartext(frame, "status_text_4");
    // The null test must come first, as a string can't be compared with a null pointer.
    if (!before || text != before) kit_daf_setstatusbartext(frame, "status_text_4", text.c_str());
}

void diaUpdateSelectedCount(int moreObjects, int morePieces) {
    constexpr int refreshStep = 100;
    static int objects = 0, pieces = 0;
    // Zero objects means a fresh count, even if morePieces is given. The second count includes the
    // objects, so they are subtracted to leave the pieces.
    if (moreObjects) {
        objects += moreObjects;
        pieces += morePieces;
    } else {
        objects = selt_count_selected(false);
        pieces = selt_count_selected(true) - objects;
    }
    // While adding, the text changes only when the sum is a multiple of 100: 98 + 2 is shown, 150
    // + 1 is not. A series of additions therefore needs a final call with two zeros to show the
    // exact count.
    if ((moreObjects || morePieces) && (objects + pieces) % refreshStep) return;
    const std::string text =
        std::to_string(objects) + " + " + std::to_string(pieces) + ' ' + msgGetTextOrDefault("info", "n_selected", "object(s) selected");
    kit_daf_setstatusbartext(frame, "status_text_5", text.c_str());
}

void diaSetSelectedCountStatus(int moreObjects) { diaUpdateSelectedCount(moreObjects, 0); }

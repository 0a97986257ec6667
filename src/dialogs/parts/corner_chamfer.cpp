/*
 * Carries the chamfer of one corner, or of several, between the model and a dialog. The fields are
 * bound to one static record, which also holds what new chamfers get, so reading or refreshing the
 * fields borrows that record and puts the old values back afterwards. A second static record
 * remembers which corner filled the fields, and a modification of several corners is compared with
 * it to find what the user has changed. Opening the dialog clears that memory, so a corner has to
 * be noted after the dialog is shown.
 */
#include "dialogs/parts/corner_chamfer.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <tuple>
#include <utility>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/tool_fields.h"
#include "base/kit/touched_fields.h"
#include "base/messages/error_listener.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "corpa/records/types.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/framework/model_values.h"
#include "dialogs/object/field_expressions.h"
#include "dialogs/parts/part_attributes.h"
#include "dialogs/parts/part_reading.h"
#include "fundora/text.h"
#include "view/selection/operation_lists.h"

namespace {

constexpr const char *dialogName = "dia_chamfer_dialog", *sketchDialog = "diaSketchChamferDialogEdit";

// Sizes are bound to their texts, not to the doubles, because a formula may be typed. The doubles
// are worked out in readFields.
constexpr da_field_t fields[] = {
    DA_FIELD(dia_chamfer_attr_t, "chamfer_type", chamfer_type),     DA_FIELD(dia_chamfer_attr_t, "proCHAMFER_X", proCHAMFER_X),
    DA_FIELD(dia_chamfer_attr_t, "proCHAMFER_Y", proCHAMFER_Y),     DA_FIELD(dia_chamfer_attr_t, "proCHAMFER_DZ1", proCHAMFER_DZ1),
    DA_FIELD(dia_chamfer_attr_t, "proCHAMFER_DZ2", proCHAMFER_DZ2), {}};

dia_chamfer_attr_t applied{};

// Gives nothing for a number outside 1 to the count of corners. An object that is neither a
// readable part nor a surface leaves the contour empty, so it ends the same way.
std::optional<dia_chamfer_attr_t> chamferOf(int object, int number) {
    std::vector<db_corner_s> contour;
    if (const auto part = dia_read_part(object))
        contour = part->contour;
    else if (db_surface_s surface; models().ReadObjectRecord(object, DB_SURFACING, surface))
        contour = surface.contour;
    if (number < 1 || number > std::ssize(contour)) return {};

    const db_corner_s& corner = contour[number - 1];
    // The order is that of the struct's members: type, x, y, two texts, both heights, two texts.
    // The texts get three decimals while the doubles stay exact.
    dia_chamfer_attr_t values{corner.chamfer, corner.x, corner.y, "", "", corner.dz1, corner.dz2, "", ""};
    tools::CopyUtf8(values.proCHAMFER_X, tools::FormatText("%.3f", corner.x));
    tools::CopyUtf8(values.proCHAMFER_Y, tools::FormatText("%.3f", corner.y));
    tools::CopyUtf8(values.proCHAMFER_DZ1, tools::FormatText("%.3f", corner.dz1));
    tools::CopyUtf8(values.proCHAMFER_DZ2, tools::FormatText("%.3f", corner.dz2));
    return values;
}

struct Corner_s {
    int object = 0, number = 0;
    dia_chamfer_attr_t values{};
};
Corner_s shown;

// Corners that are selected together get what the user has changed since one of them was shown: the chamfer, or a height.
class Change_c {
public:
    // The flags stay false, so that each corner takes the typed values whole, unless at least two
    // rows are selected and the shown corner is one of them.
    Change_c(const dia_chamfer_attr_t& typed, const drSelection_t& corners) : typed(typed) {
        const auto isShown = [](const drSelected_s& one) { return one.id == shown.object && one.sub == shown.number; };
        if (corners.size() < 2 || !std::ranges::any_of(corners, isShown)) return;
        // A group is kept when each of its members still equals what was shown. If just dz1 was
        // changed from 0 to 5, every corner keeps its own type, x, y and dz2 and gets 5 as dz1.
        const auto isKept = [&](auto... members) { return (same(typed.*members, shown.values.*members) && ...); };
        using V = dia_chamfer_attr_t;
        keepsChamfer = isKept(&V::chamfer_type, &V::x, &V::y);
        keepsHeight1 = isKept(&V::dz1);
        keepsHeight2 = isKept(&V::dz2);
        if (keepsChamfer && keepsHeight1 && keepsHeight2) keepsChamfer = keepsHeight1 = keepsHeight2 = false;  // all as the one shown
    }
    // Reads the corner's present values from the model, so it has to be called before that corner
    // is changed. A corner that can't be read gets the typed values.
    dia_chamfer_attr_t For(int object, int number) const {
        const auto own = chamferOf(object, number);
        dia_chamfer_attr_t values = typed;
        if (own && keepsChamfer) std::tie(values.chamfer_type, values.x, values.y) = std::tie(own->chamfer_type, own->x, own->y);
        if (own && keepsHeight1) values.dz1 = own->dz1;
        if (own && keepsHeight2) values.dz2 = own->dz2;
        return values;
    }

private:
    // A field showing 12.34567 reads back as 12.346. The 0.00033 between them must not count as a
    // change by the user.
    static bool same(double a, double b) { return std::abs(a - b) < 0.001; }  // as fine as fields show it

    const dia_chamfer_attr_t typed;
    bool keepsChamfer = false, keepsHeight1 = false, keepsHeight2 = false;
};

// The library counts corners from 0, callers here from 1.
bool setChamfer(int object, int number, const dia_chamfer_attr_t& values) {
    const db_corner_s chamfer{.p = {}, .chamfer = values.chamfer_type, .x = values.x, .y = values.y, .dz1 = values.dz1, .dz2 = values.dz2};
    return models().SetCornerChamfer(object, number - 1, chamfer);
}

// All bends of what is selected as a whole: of folded plates, or of bent bars where there are none. Their ends are no bends.
void setBends(const drSelection_t& selected, const dia_chamfer_attr_t& values) {
    std::vector<int> bent;
    for (const auto& [id, corner, type] : selected)
        if (type != SEL_SKETCH_ITEM && !corner && models().IsPolybeam(id) && !models().IsConcrete(id)) bent.push_back(id);
    const auto isPlate = [](int id) { return models().IsPlate(id); };
    // One folded plate among the selected objects is enough to leave the bars out.
    if (std::ranges::any_of(bent, isPlate)) std::erase_if(bent, std::not_fn(isPlate));
    // Starts at 2 and stops before the last corner: of four corners 2 and 3 are changed, of two
    // corners none.
    for (const int id : bent)
        for (int corner = 2; corner < models().GetCornerCount(id); ++corner) setChamfer(id, corner, values);
}

std::optional<dia_chamfer_attr_t> readFields() {  // nothing when a size can't be calculated, which the user is told
    // diaGetFieldValues writes into applied. The old values go back before any size is calculated,
    // so a wrong formula or a mere modification leaves the values for new chamfers alone.
    const dia_chamfer_attr_t before = applied;
    diaGetFieldValues();
    dia_chamfer_attr_t values = std::exchange(applied, before);
    for (const auto& [size, text] : {std::pair(&values.x, values.proCHAMFER_X), std::pair(&values.y, values.proCHAMFER_Y),
                                     std::pair(&values.dz1, values.proCHAMFER_DZ1), std::pair(&values.dz2, values.proCHAMFER_DZ2)}) {
        *size = dia_text_to_double(text);
        if (!std::isnan(*size)) continue;
        msgShowError(diaGetLabelText("albl_Cannot_calculate_expression") + (": " + std::string(text)));
        return {};
    }
    return values;
}

void allowHeights(bool isAllowed) {
    for (const char* field : {"proCHAMFER_DZ1", "proCHAMFER_DZ2"}) diaSetFieldAttributeFlag(field, diaFieldSensitive, isAllowed);
}

// Sharp corners and arc points have no size; roundings and arcs only a radius.
int allowSizesOfType() {
    int32_t type = 0;
    diaGetFieldValue("chamfer_type", &type);
    // Type 2, for example, opens X and closes Y, while 1 and 5 open both.
    diaSetFieldAttributeFlag("proCHAMFER_X", diaFieldSensitive, type != 0 && type != 4);
    diaSetFieldAttributeFlag("proCHAMFER_Y", diaFieldSensitive, type == 1 || type > 4);
    return 0;
}

void noteShown(int object, int corner, const dia_chamfer_attr_t& values) {  // in the current dialog
    shown = {object, corner, values};
    // The callback reads the corner again and leaves the fields as they are if it no longer
    // exists. applied is lent to the fields for a moment, so a refresh doesn't alter what new
    // chamfers get.
    diaNoteShownObject(object, [=] {
        const auto now = chamferOf(object, corner);
        if (!now) return;
        shown.values = *now;
        const dia_chamfer_attr_t ofTool = std::exchange(applied, *now);
        diaSetFieldValues();
        applied = ofTool;
    });
}

int dia_chamfer_apply_cb(const char* dialog) {
    // When a size can't be calculated, the earlier applied values stay.
    if (diaSetCurrentDialog(dialog)) applied = readFields().value_or(applied);
    return 0;
}

int dia_chamfer_get_cb() {
    const drSelection_t selected = sel_get_selected_rows();
    const auto [id, corner, type] = selected.empty() ? drSelected_s() : selected.front();
    if (type == SEL_SKETCH_ITEM) {
        diaSendCommandToDialog(sketchDialog, "COMMAND_GET", "");
    } else if (const auto values = chamferOf(id, corner)) {
        // Unlike a refresh, this is meant to last: the values taken from the corner are also those
        // for the next new chamfer.
        applied = *values;
        diaSetFieldValues();
        noteShown(id, corner, *values);
        allowHeights(models().IsContourPlate(id));
    }
    // Has to follow the filling of the fields, as it reads the type from its field.
    return allowSizesOfType();
}

int dia_chamfer_modify_cb() {
    const auto values = readFields();
    if (!values) return 0;
    const diaModifyRuns_c runs(dialogName);
    {
        // The inner block ends the bracket before CommitChanges is called.
        const model::ChangeBracket bracket;
        const drSelection_t selected = sel_get_selected_rows();
        // Needs the whole selection, so it is made once before the loop. Rows with corner 0 are
        // objects selected as a whole and are left to setBends.
        const Change_c change(*values, selected);
        for (const auto& [id, corner, type] : selected)
            if (type == SEL_SKETCH_ITEM)
                diaSendCommandToDialog(sketchDialog, "COMMAND_MODIFY", "");
            else if (corner)
                setChamfer(id, corner, change.For(id, corner));
        setBends(selected, *values);
    }
    models().CommitChanges();
    diaNoteTakenFields(dialogName);
    return 0;
}

}  // namespace

DA_RECORD(dia_chamfer_attr_t);
DA_DIALOG(dia_chamfer_dialog, fields);
DA_CALLBACK(dia_chamfer_apply_cb);
DA_CALLBACK_AS(dia_chamfer_ok_cb, dia_chamfer_apply_cb);
DA_CALLBACK(dia_chamfer_get_cb);
DA_CALLBACK(dia_chamfer_modify_cb);

// shown holds an object number, which means nothing in another model.
[[maybe_unused]] static const bool isForgotten = diaForgetWithModel([] {
    applied = {};
    shown = {};
});

dia_chamfer_attr_t& dia_chamfer_get_attr() { return applied; }

int dia_open_chamfer_dialog_for_command() { return dia_show_chamfer_dialog(applied); }

bool dia_show_chamfer_dialog(const dia_chamfer_attr_t& values) {
    applied = values;
    // Without this, a later modification could be compared with a corner of an earlier showing.
    shown = {};
    if (!diaShowKitDialog(dialogName, dialogName, &applied)) return false;
    // Makes the size fields follow each choice of type. The direct call below sets them for the
    // type shown at first.
    kit_dao_setattributes(diaFindKitObject(diaFindDialogObject(dialogName), "chamfer_type"), {{"PCALLBACK", da_bind<allowSizesOfType>}});
    allowSizesOfType();
    allowHeights(true);
    return true;
}

bool dia_set_chamfer_dialog_from_corner(int object, int corner) {
    const auto values = chamferOf(object, corner);
    if (!values || !dia_show_chamfer_dialog(*values)) return false;
    // Comes after the showing, which clears shown and opens both height fields.
    noteShown(object, corner, *values);
    allowHeights(models().IsContourPlate(object));
    return true;
}

bool dia_chamfer_corner(int object, int corner) {
    const auto before = chamferOf(object, corner);
    // Asks for a choice when neither the corner nor the applied values have a type. Applied type 0
    // on a corner that has a chamfer goes on and sets type 0 there.
    if (before && !before->chamfer_type && !applied.chamfer_type) {  // nobody has chosen one yet
        dia_open_chamfer_dialog_for_command();
        msgShowByMode("info", "choose_chamfer", msgPromptAndBell);
        return false;
    }
    return setChamfer(object, corner, applied);
}

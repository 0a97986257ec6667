// The fields of hatches, in the dialogs of parts and of what is drawn by hand. In a panel the place of its set stands before their names.

#include "drawings/properties/hatch_fields.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <string>
#include <string_view>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/option_menus.h"
#include "base/messages/message_dialogs.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/panels/dialog_panels.h"
#include "drawings/properties/attribute_records.h"
#include "plana/drawings.h"

namespace {

// Names the fields of one kind of hatch without their place, so the functions below can join place
// and name for whichever row they get. An empty scaleMode means there is no such field, hence the
// tests before its use.
struct Hatch_s {
    const char *name, *scaleMode, *scaleX, *scaleY, *keepRatio;
    std::initializer_list<const char*> ofColor, ofBackground, ofShape;  // the last ones only with a scale of its own
    bool hasAutomatic;
    // X divided by Y, and 2 until noteRatio has read two usable scales. It stays in the table
    // between dialogs, so the table can't be const.
    double ratio = 2;  // of the scales, while it is kept
};
// Adjacent literals are joined, so "PartHatch" gives "PartHatchType", "PartHatchScale_X" and so
// on. The third row below has names that don't follow this pattern and is written out.
#define HATCH(part)                                                                                                       \
    {                                                                                                                     \
        part "Type", part "Scale", part "Scale_X", part "Scale_Y", part "KeepRatio", {part "Color", part "Color_enable"}, \
            {part "BackgroundColor", part "BGColor_enable"},                                                              \
            {part "Angle",   part "Angle_enable",   part "Scale_X",  part "Scale_X_enable",                               \
             part "Scale_Y", part "Scale_Y_enable", part "KeepRatio"},                                                    \
            true                                                                                                          \
    }
// Shared by the dialogs and the panel. A row whose fields a dialog lacks does no harm there, since
// enableFields and noteRatio stop when a value can't be read.
std::array<Hatch_s, 3> hatches{{HATCH("PartHatch"),
                                HATCH("SectionHatch"),
                                {"hatch_name",
                                 "",
                                 "hatch_scale_x",
                                 "hatch_scale_y",
                                 "hatch_factor_type",
                                 {"hatch_color", "hatch_color_en"},
                                 {"HatchBackgroundColor", "HatchBackgroundColor_enable"},
                                 {"hatch_angle", "hatch_angle_en", "hatch_scale_x", "hatch_scale_x_en", "hatch_scale_y", "hatch_scale_y_en",
                                  "hatch_factor_type", "hatch_offset_x", "hatch_offset_x_en", "hatch_offset_y", "hatch_offset_y_en"},
                                 false}}};
#undef HATCH

// Without a point rfind gives npos, and npos + 1 is 0: "hatch_name" then has an empty place and is
// wholly the name. So placeOf and nameIn together give the field back in both cases.
std::string placeOf(std::string_view field) { return std::string(field.substr(0, field.rfind('.') + 1)); }  // "vp." of "vp.PartHatchType"
std::string_view nameIn(std::string_view field) { return field.substr(field.rfind('.') + 1); }

// The order is Automatic where the hatch has it, codes 0 to 4, then the names of GetHatchNames.
// enableFields compares the text of the menu, so "Automatic" has to be spelled alike in both.
void fillMenu(const Hatch_s& hatch, const std::string& place) {
    drawings::Drawings_i& plana = *drawings::Drawings_i::Get();
    constexpr int builtIn = 5;
    std::vector<std::string> names;
    if (hatch.hasAutomatic) names.push_back("Automatic");
    for (int code = 0; code < builtIn; ++code) names.push_back(plana.GetHatchName(code));
    std::ranges::copy(plana.GetHatchNames(), std::back_inserter(names));
    diaSetOptionMenuTexts(place + hatch.name, names);
}

// Derives from the chosen pattern which other fields can be edited. "Automatic" opens just the
// background, "None" or an empty text opens nothing, and a name that begins with "hardware_" opens
// just the color. Other patterns open color, background and scale mode, and the shape unless the
// hatch scales itself.
void enableFields(const Hatch_s& hatch, const std::string& place) {
    char text[256] = "";
    if (!diaGetFieldValue((place + hatch.name).c_str(), text)) return;
    const std::string_view name = text;
    const bool isAutomatic = name == "Automatic", isNone = name.empty() || name == "None",
               isPattern = !isAutomatic && !isNone && !name.starts_with("hardware_");
    // Stays 0 for a hatch without a scale mode, whose shape fields then depend on the pattern
    // alone.
    int32_t scalesItself = 0;
    if (*hatch.scaleMode) diaGetFieldValue((place + hatch.scaleMode).c_str(), &scalesItself);
    const auto allow = [&](std::initializer_list<const char*> fields, bool on) {
        for (const char* field : fields) diaSetFieldAttributeFlag(place + field, diaFieldSensitive, on);
    };
    allow(hatch.ofColor, !isAutomatic && !isNone);
    allow(hatch.ofBackground, isAutomatic || isPattern);
    allow(hatch.ofShape, isPattern && !scalesItself);
    if (*hatch.scaleMode) diaSetFieldAttributeFlag(place + hatch.scaleMode, diaFieldSensitive, isPattern);
}

// Keeps the former ratio if a scale can't be read or is about zero, as the quotient would be
// useless or infinite. Scales of 3 and 1.5 give 2.
void noteRatio(Hatch_s& hatch, const std::string& place) {
    double x = 0, y = 0;
    if (diaGetFieldValue((place + hatch.scaleX).c_str(), &x) && diaGetFieldValue((place + hatch.scaleY).c_str(), &y) &&
        std::abs(x) > 1e-6 && std::abs(y) > 1e-6)
        hatch.ratio = x / y;
}

void showHatch(Hatch_s& hatch, const std::string& place) {
    enableFields(hatch, place);
    noteRatio(hatch, place);
}

// Serves as the refresh step and as the end of dialogFilled. Fields of dialogs have no place
// before their names, thus the empty one.
int showHatches(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    for (Hatch_s& hatch : hatches) showHatch(hatch, "");
    return 1;
}

// Menus come first, then the values, then what depends on them: enableFields reads the pattern
// from its field, so it has to run after diaSetFieldValues.
int dialogFilled(gr_attr_dialog_t* row) {
    {
        const diaCurrentDialogScope_c scope{row->pDialogName};
        for (const Hatch_s& hatch : hatches) fillMenu(hatch, "");
        diaSetFieldValues();
    }
    return showHatches(row->pDialogName);
}

// Its initialization is what registers the steps; the value itself isn't read.
const bool isHooked = grAddDialogHooks(
    {.pRefreshCB = showHatches, .pDisplayCB = dialogFilled},
    {"gr_part_attrib", "gr_dp_attrib", "gr_vp_attrib", "gr_go_circle_attrib", "gr_go_rectangle_attrib", "gr_go_polygon_attrib"});

constexpr char ofViews[] = "vp.";
// Skips the hatch without an automatic choice. The two names are copied from the set before the
// menus are filled and go back into the fields afterwards; without a set the menus are filled all
// the same, but no name is put in.
void fillPanel(grPanel_s& panel) {
    const auto* set = static_cast<const gr_dp_at_t*>(panel.Set());
    const std::string ofFaces = set ? set->PartHatch.hatch_name : "", ofSections = set ? set->SectionHatch.hatch_name : "";
    for (const Hatch_s& hatch : hatches)
        if (hatch.hasAutomatic) fillMenu(hatch, ofViews);
    if (!set) return;
    diaSetFieldValue((std::string(ofViews) + "PartHatchType").c_str(), ofFaces.c_str());  // other fields may hold typed values
    diaSetFieldValue((std::string(ofViews) + "SectionHatchType").c_str(), ofSections.c_str());
}

void showPanel(grPanel_s&) {
    for (Hatch_s& hatch : hatches) showHatch(hatch, ofViews);
}

const bool hasSteps = grAddPanelSteps({.open = fillPanel, .refresh = showPanel, .show = showPanel}, {"PanelPart"});

// Old settings of drawings have hatches without a name, a color or a size: these are as in the properties of parts.
template <class Hatch>
void mend(Hatch& hatch, const Hatch& ofParts) {
    // One gap replaces the whole hatch: with a name and good scales but color 0, everything is
    // taken from the parts, not just the color. Scales count by their size, so -1 is no gap.
    constexpr double nothing = 0.01;
    const bool isWhole =
        *hatch.hatch_name && hatch.hatch_color && std::abs(hatch.hatch_scale_x) > nothing && std::abs(hatch.hatch_scale_y) > nothing;
    if (!isWhole) hatch = ofParts;
}

// Needs the row of part_dial and its stored set to be there, because they are used at once.
void mendHatches(gr_dp_at_t& set) {
    const auto& ofParts = *static_cast<const gr_part_at_t*>(FindAttributeDialog("part_dial")->pStoredAttributes);
    mend(set.PartHatch, ofParts.PartHatch);
    mend(set.SectionHatch, ofParts.SectionHatch);
}

// Mends the loaded record in place. The cast fits rows that hold a gr_wdr_at_t, so a dialog that
// is added to this hook has to have that record; planLoaded needs a gr_gdr_at_t in the same way.
int drawingLoaded(gr_attr_dialog_t* row) {
    auto& set = *static_cast<gr_wdr_at_t*>(row->pCurrentAttributes);
    mendHatches(set.dp);
    mendHatches(set.dnp);
    return 1;
}

int planLoaded(gr_attr_dialog_t* row) {
    auto& set = *static_cast<gr_gdr_at_t*>(row->pCurrentAttributes);
    mendHatches(set.dp);
    mendHatches(set.dnpart);
    return 1;
}

const bool areDrawingsHooked = grAddDialogHooks({.pLoadCB = drawingLoaded}, {"wdraw_dial", "adraw_dial", "cudraw_dial"}) &&
                               grAddDialogHooks({.pLoadCB = planLoaded}, {"gdraw_dial"});

// Finds the hatch by the bare name, then works on fields of the same place: a change of
// "vp.PartHatchScale" reads "vp.PartHatchType" and sets the other "vp." fields.
void fieldChanged(const char* dialog, const char* field, const char* enable) {
    {
        const diaCurrentDialogScope_c scope{dialog};
        for (const Hatch_s& hatch : hatches)
            if (nameIn(field) == hatch.name || nameIn(field) == hatch.scaleMode) enableFields(hatch, placeOf(field));
    }
    diaEnableOnCB(dialog, field, enable);
}

int grHatchNameChangeCB(const char* dialog, const char* field, const char* enable) {
    fieldChanged(dialog, field, enable);
    return 0;
}

int grHatchAutomaticChangeCB(const char* dialog, const char* field, const char* enable) {
    if (!dialog || !field) return 0;
    fieldChanged(dialog, field, enable);
    return 1;
}

// A changed scale takes the other one along while their ratio is kept.
int changeScale(const char* dialog, const char* field, const char* enable) {
    const diaCurrentDialogScope_c scope{dialog};
    const std::string place = placeOf(field);
    for (const Hatch_s& hatch : hatches) {
        const bool isX = nameIn(field) == hatch.scaleX;
        if (!isX && nameIn(field) != hatch.scaleY) continue;
        constexpr double nothing = 0.01, least = 0.1;
        const std::string otherField = place + (isX ? hatch.scaleY : hatch.scaleX);
        const bool isKept = diaIsCheckBoxOn((place + hatch.keepRatio).c_str());
        // A ratio near zero would make the division below explode, so the scales then count as
        // equal.
        const double ratio = std::abs(hatch.ratio) > nothing ? hatch.ratio : 1;
        double scale = 0, other = 0;
        if (!diaGetFieldValue(field, &scale) || !diaGetFieldValue(otherField.c_str(), &other)) continue;
        // Written as a negation so that a value that is not a number is refused as well. While the
        // ratio is kept, the refused scale is worked out from the other one: Y = 4 with a ratio of
        // 2 gives X = 8. Otherwise it becomes 1.
        if (!(scale > nothing)) {
            msgShowDialogText("hatch_scale", diaGetLabelText("albl_Scaling_factors_in_x_and_y_directions_must_be"), msgWarning);
            scale = isKept ? std::max(isX ? other * ratio : other / ratio, least) : 1;
            diaSetFieldValue(field, &scale);
        } else if (isKept) {
            // With a ratio of 2, X = 3 gives Y = 1.5 and Y = 3 gives X = 6. The lower limit holds
            // for the computed scale: X = 0.1 would give 0.05, so Y becomes 0.1.
            other = std::max(isX ? scale / ratio : scale * ratio, least);
            diaSetFieldValue(otherField.c_str(), &other);
        }
    }
    diaEnableOnCB(dialog, field, enable);
    return 1;
}

// Measures the ratio at the click, since changeScale doesn't update it while the scales are
// changed freely. X = 3 and Y = 1 give 3, and a later X = 6 then makes Y 2.
int keepRatio(const char* dialog, const char* field) {
    const diaCurrentDialogScope_c scope{dialog};
    for (Hatch_s& hatch : hatches)
        if (nameIn(field) == hatch.keepRatio) noteRatio(hatch, placeOf(field));
    return 1;
}

}  // namespace

// Ends without further changes if the dialog isn't there or the menu doesn't take the pattern.
// Otherwise fieldChanged does what follows a choice in the menu.
void gr_hatch_choose(const std::string& dialog, const std::string& menu, const std::string& pattern) {
    {
        const diaCurrentDialogScope_c scope{dialog.c_str()};
        if (!scope || !diaSetFieldValue(menu.c_str(), pattern.c_str())) return;
    }
    // "vp.PartHatchType" has the check box "vp.PartHatchType_enable", while that of hatch_name
    // doesn't follow this rule.
    const std::string enable = nameIn(menu) == "hatch_name" ? "hatch_type_en" : menu + "_enable";
    fieldChanged(dialog.c_str(), menu.c_str(), enable.c_str());
}

DA_CALLBACK(grHatchNameChangeCB);
DA_CALLBACK(grHatchAutomaticChangeCB);
DA_CALLBACK_AS(gratPanelHatchNameChangeCB, grHatchNameChangeCB);
DA_CALLBACK_AS(gratPanelHatchAutomaticChangeCB, grHatchAutomaticChangeCB);
// One function can serve these names because it finds the place, the hatch and the axis from the
// field it is given.
DA_CALLBACK_AS(grPartHatchScaleXChangeCB, changeScale);
DA_CALLBACK_AS(grPartHatchScaleYChangeCB, changeScale);
DA_CALLBACK_AS(grSectionHatchScaleXChangeCB, changeScale);
DA_CALLBACK_AS(grSectionHatchScaleYChangeCB, changeScale);
DA_CALLBACK_AS(gratPanelPartHatchScaleXChangeCB, changeScale);
DA_CALLBACK_AS(gratPanelPartHatchScaleYChangeCB, changeScale);
DA_CALLBACK_AS(gratPanelSectionHatchScaleXChangeCB, changeScale);
DA_CALLBACK_AS(grGraphicalObjectsHatchScaleXChangeCB, changeScale);
DA_CALLBACK_AS(grGraphicalObjectsHatchScaleYChangeCB, changeScale);
DA_CALLBACK_AS(grPartHatchScaleKeepRatioChangeCB, keepRatio);
DA_CALLBACK_AS(grSectionHatchScaleKeepRatioChangeCB, keepRatio);
DA_CALLBACK_AS(grGraphicalObjectsHatchScaleKeepRatioChangeCB, keepRatio);

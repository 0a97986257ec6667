// The fields of hatches, in the dialogs of parts and of what is drawn by hand.

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <string>
#include <string_view>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/properties/attribute_records.h"
#include "plana/drawings.h"

namespace {

struct Hatch_s {
    const char *name, *color, *angle, *scaleX, *scaleY, *keepRatio;
    bool hasAutomatic;
    double ratio = 2;  // of the scales, while it is kept
};
std::array<Hatch_s, 3> hatches{{
    {"PartHatchType", "PartHatchColor", "PartHatchAngle", "PartHatchScale_X", "PartHatchScale_Y", "PartHatchKeepRatio", true},
    {"SectionHatchType", "SectionHatchColor", "SectionHatchAngle", "SectionHatchScale_X", "SectionHatchScale_Y", "SectionHatchKeepRatio",
     true},
    {"hatch_name", "hatch_color", "hatch_angle", "hatch_scale_x", "hatch_scale_y", "hatch_factor_type", false},
}};

void fillMenu(const Hatch_s& hatch) {
    drawings::Drawings_i& plana = *drawings::Drawings_i::Get();
    constexpr int builtIn = 5;
    std::vector<std::string> names;
    if (hatch.hasAutomatic) names.push_back("Automatic");
    for (int code = 0; code < builtIn; ++code) names.push_back(plana.GetHatchName(code));
    std::ranges::copy(plana.GetHatchNames(), std::back_inserter(names));
    std::vector<const char*> texts;
    for (const std::string& name : names) texts.push_back(name.c_str());
    diaSetOptionMenuStrings(hatch.name, texts.data(), texts.data(), int(texts.size()));
}

void enableFields(const Hatch_s& hatch) {  // without a pattern there is nothing to set; an automatic one has its own scale
    char name[256] = "";
    if (!diaGetFieldValue(hatch.name, name)) return;
    const bool isDrawn = name != std::string_view("None") && *name, isChosen = isDrawn && name != std::string_view("Automatic");
    diaSetFieldAttributeFlag(hatch.color, diaFieldSensitive, isDrawn);
    for (const char* field : {hatch.angle, hatch.scaleX, hatch.scaleY, hatch.keepRatio})
        diaSetFieldAttributeFlag(field, diaFieldSensitive, isChosen);
}

int showHatches(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    for (const Hatch_s& hatch : hatches) enableFields(hatch);
    return 1;
}
int dialogFilled(gr_attr_dialog_t* row) {
    {
        const diaCurrentDialogScope_c scope{row->pDialogName};
        for (const Hatch_s& hatch : hatches) fillMenu(hatch);
        diaSetFieldValues();
    }
    return showHatches(row->pDialogName);
}
const bool isHooked = grAddDialogHooks({.pRefreshCB = showHatches, .pDisplayCB = dialogFilled},
                                       {"gr_part_attrib", "gr_go_circle_attrib", "gr_go_rectangle_attrib", "gr_go_polygon_attrib"});

// Old settings of drawings have hatches without a name, a color or a size: these are as in the properties of parts.
template <class Hatch>
void mend(Hatch& hatch, const Hatch& ofParts) {
    constexpr double nothing = 0.01;
    const bool isWhole =
        *hatch.hatch_name && hatch.hatch_color && std::abs(hatch.hatch_scale_x) > nothing && std::abs(hatch.hatch_scale_y) > nothing;
    if (!isWhole) hatch = ofParts;
}
void mendHatches(gr_dp_at_t& set) {
    const auto& ofParts = *static_cast<const gr_part_at_t*>(FindAttributeDialog("part_dial")->pStoredAttributes);
    mend(set.PartHatch, ofParts.PartHatch), mend(set.SectionHatch, ofParts.SectionHatch);
}
int drawingLoaded(gr_attr_dialog_t* row) {
    auto& set = *static_cast<gr_wdr_at_t*>(row->pCurrentAttributes);
    return mendHatches(set.dp), mendHatches(set.dnp), 1;
}
int planLoaded(gr_attr_dialog_t* row) {
    auto& set = *static_cast<gr_gdr_at_t*>(row->pCurrentAttributes);
    return mendHatches(set.dp), mendHatches(set.dnpart), 1;
}
const bool areDrawingsHooked = grAddDialogHooks({.pLoadCB = drawingLoaded}, {"wdraw_dial", "adraw_dial", "cudraw_dial"}) &&
                               grAddDialogHooks({.pLoadCB = planLoaded}, {"gdraw_dial"});

int grHatchNameChangeCB(const char* dialog, const char* field, const char* enable) {
    return showHatches(dialog), diaEnableOnCB(dialog, field, enable), 0;
}

// A changed scale takes the other one along while their ratio is kept.
int changeScale(const char* dialog, const char* field, const char* enable) {
    const diaCurrentDialogScope_c scope{dialog};
    for (const Hatch_s& hatch : hatches) {
        const bool isX = hatch.scaleX == std::string_view(field);
        if (!isX && hatch.scaleY != std::string_view(field)) continue;
        double scale = 0;
        if (!diaGetFieldValue(field, &scale) || !(std::abs(scale) > 1e-6) || !diaIsCheckBoxOn(hatch.keepRatio)) continue;
        const double other = isX ? scale / hatch.ratio : scale * hatch.ratio;
        diaSetFieldValue(isX ? hatch.scaleY : hatch.scaleX, &other);
    }
    return diaEnableOnCB(dialog, field, enable), 1;
}
int keepRatio(const char* dialog, const char* field) {
    const diaCurrentDialogScope_c scope{dialog};
    for (Hatch_s& hatch : hatches) {
        double x = 0, y = 0;
        if (hatch.keepRatio == std::string_view(field) && diaGetFieldValue(hatch.scaleX, &x) && diaGetFieldValue(hatch.scaleY, &y) &&
            std::abs(x) > 1e-6 && std::abs(y) > 1e-6)
            hatch.ratio = x / y;
    }
    return 1;
}

}  // namespace

DA_CALLBACK(grHatchNameChangeCB);
DA_CALLBACK_AS(grPartHatchScaleXChangeCB, changeScale);
DA_CALLBACK_AS(grPartHatchScaleYChangeCB, changeScale);
DA_CALLBACK_AS(grSectionHatchScaleXChangeCB, changeScale);
DA_CALLBACK_AS(grSectionHatchScaleYChangeCB, changeScale);
DA_CALLBACK_AS(grGraphicalObjectsHatchScaleXChangeCB, changeScale);
DA_CALLBACK_AS(grGraphicalObjectsHatchScaleYChangeCB, changeScale);
DA_CALLBACK_AS(grPartHatchScaleKeepRatioChangeCB, keepRatio);
DA_CALLBACK_AS(grSectionHatchScaleKeepRatioChangeCB, keepRatio);
DA_CALLBACK_AS(grGraphicalObjectsHatchScaleKeepRatioChangeCB, keepRatio);

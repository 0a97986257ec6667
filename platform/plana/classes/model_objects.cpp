/*
 * Carries out the setters and lookups of model objects that need more than a plain field: texts
 * kept in the drawing's store, weld values nested in a shared setting, and reinforcement looked up
 * in the model.
 */
#include "plana/classes/model_objects.h"

#include <algorithm>

#include "corpa/records/rebar.h"
#include "plana/state.h"

using drawings::all;

std::string drModelObject_c::GetCustomPresentation() const { return all().GetStoredText(Part().presentation); }

bool drModelObject_c::SetCustomPresentation(const std::string& text, int follow) {
    // The record keeps what StoreText returns, not the text itself.
    return drSetValue(Part().presentation, all().StoreText(Part().presentation, text), follow);
}

bool grclaWeld_c::SetColour(int colour, int follow) {
    // The weld settings have a follow flag of their own around the single values, so it must be
    // cleared too.
    if (follow) Fields().weld.follow = false;
    return drSetValue(Fields().weld.value.Colour, colour, follow);
}

bool grclaWeld_c::SetPresentationType(int type, int follow) {
    if (follow) Fields().weld.follow = false;
    return drSetValue(Fields().weld.value.PresentationType, type, follow);
}

int drRebar_c::GetKind() const {
    const auto* rebar = drawings::model().Get<db_rebar_s>(Fields().model);
    // 0 means that the model has no reinforcement under this identifier.
    if (!rebar) return 0;
    switch (rebar->kind) {
        case 0: return 1;
        case 3: return 4;
        case 6:
        case 7:
        case 8: return 3;
        default: return 2;
    }
}

bool drRebar_c::GetGroupPosition(double& t1, double& t2) const {
    t1 = Fields().t1;
    t2 = Fields().t2;
    return true;
}

bool drRebar_c::SetGroupPosition(double t1, double t2) {
    // Values are pulled into 0 to 1: -0.2 becomes 0 and 1.4 becomes 1.
    Fields().t1 = std::clamp(t1, 0.0, 1.0);
    Fields().t2 = std::clamp(t2, 0.0, 1.0);
    Fields().custom1 = Fields().custom2 = true;
    return true;
}

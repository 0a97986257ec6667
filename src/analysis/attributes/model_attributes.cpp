/*
 * Holds the values that stand in while no dialog of a model is open, and describes the attribute
 * record to the resource code. The record's members and this layout both expand from one list, so
 * a member added there appears in both, in the same order.
 */
#include "analysis/attributes/model_attributes.h"

#include "base/attributes/attribute_resources.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"
#include "dialogs/framework/model_values.h"

dia_analysis_model_attributes_t analysisModelAttributesDefaults{};
dia_damping_dialog_t analysisModelAttributesDampingDefaults;
// Registers the reset during static initialisation. It covers the damping values only; the record
// of defaults keeps its contents.
[[maybe_unused]] static const bool isForgotten = diaForgetWithModel([] { analysisModelAttributesDampingDefaults = {}; });

gr_resource_t analysisModelAttributesLayout() {
    using Record_t = dia_analysis_model_attributes_t;
    static constexpr gr_resource_field_t layout[] = {
#define TEXT(member, size, field) GR_FIELD(Record_t, member),
#define INTEGER(member, field) GR_FIELD(Record_t, member),
#define REAL(member, field) GR_FIELD(Record_t, member),
#include "analysis/attributes/model_attributes.inc"
#undef TEXT
#undef INTEGER
#undef REAL
    };
    return {"dia_analysis_model_attributes_t", layout};
}

std::string analysisModelAttributesGetDefaultEngine() {
    const std::string chosen = diaGetRegistryText("Options", "", "DefaultAnalysisEngine");
    // An empty registry text counts as no choice.
    return chosen.empty() ? optOptions_c::Get().GetString("QZ_AD_DEFAULT_ENGINE") : chosen;
}

// What the reference-model panel shows in the user's language and units: labels, attributes, numbers.

#include <map>
#include <string_view>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/unit_settings.h"
#include "dialogs/object/engine/queries.h"
#include "dialogs/referencemodels/reference_model_services.h"

namespace {

constexpr const char* locked = "OBJECT_LOCKED";

// The lock is among these names to keep it out of the ordinary rows; RowsOf gives it a row of its
// own.
bool isSystemAttribute(std::string_view name) {
    constexpr std::string_view names[]{"SUBDIVIDED", "__", locked, "ExtremaMin", "ExtremaMax", "ref_logical_name", "ref_info_string"};
    return std::ranges::find(names, name) != std::end(names);
}

// A text equal to its key counts as no translation. Keys that begin with "j_" or "jd_" get a
// second try with a prefix, "j_x" as "j_d_j_x". If that fails too, the key itself is shown.
std::string translated(const std::string& key) {
    if (key.empty()) return key;
    if (const std::string text = diaGetLabelText(key.c_str()); !text.empty() && text != key) return text;
    if (const std::string other = "j_d_" + key; key.starts_with("j_") || key.starts_with("jd_"))
        if (const std::string text = diaGetLabelText(other.c_str()); text != other) return text;
    return key;
}

using Rows_t = std::vector<rmuiAttributeRow_s>;

// Holds two indexes: from an attribute's name to its label, and from the label to a row with an
// empty value that serves as a template. RowsOf goes through both to find the unit, type and
// options of an attribute.
class Definitions_c {  // of the attributes that the environment has for reference models
public:
    Definitions_c() {
        for (const od_attribute_info_s& info : od_attribute_tables("reference")) {
            if (isSystemAttribute(info.name)) continue;
            const std::string label = translated(info.label.empty() ? info.name : info.label);
            // try_emplace keeps the first definition when a name or a label comes twice.
            labels.try_emplace(info.name, label);
            byLabel.try_emplace(label, rmuiAttributeRow_s{"", info.name, label, "", int(info.unitKind), int(info.valueType), info.options});
        }
    }

    // Gives the attributes that the model has, then the defined ones it lacks with empty values,
    // in the order of their labels, and the lock last.
    Rows_t RowsOf(const model::ReferenceAttributes_s& attributes) const {
        constexpr int option = 3;
        Rows_t rows;
        // A copy to strike names off, since the definitions serve all models of one call.
        auto remaining = byLabel;
        bool isLocked = false;
        const auto add = [&](const std::string& name, std::string value, int whole) {
            const auto known = labels.find(name);
            const std::string label = translated(known == labels.end() ? name : known->second);
            if (isSystemAttribute(name)) {
                // Only the text "1" locks. An integer 1 becomes just that, whereas a double would
                // arrive as "1.000000".
                if (name == locked) isLocked = value == "1";
                remaining.erase(name);
                return;
            }
            const auto definition = byLabel.find(label);
            // An attribute that the environment doesn't define starts from a default row and still
            // appears, with its name and value.
            rmuiAttributeRow_s row = definition == byLabel.end() ? rmuiAttributeRow_s() : definition->second;
            // Stored options count from 0 and the panel's from 1: a stored 2 becomes "3". Text
            // that is no number was read as 0 and so becomes "1".
            if (row.valueType == option) value = std::to_string(whole + 1);
            row.name = name;
            row.label = label;
            row.value = std::move(value);
            remaining.erase(label);
            rows.push_back(std::move(row));
        };
        for (const auto& [name, value] : attributes.texts) add(name, value, std::atoi(value.c_str()));
        for (const auto& [name, value] : attributes.integers) add(name, std::to_string(value), value);
        for (const auto& [name, value] : attributes.doubles) add(name, std::to_string(value), static_cast<int>(value));
        for (const auto& [label, row] : remaining) rows.push_back(row);
        // Present for every model, also when it has no such attribute; then the value is "0".
        rows.push_back({"", locked, locked, isLocked ? "1" : "0", 0, -1, {}});
        return rows;
    }

private:
    std::map<std::string, std::string> labels;  // by name
    std::map<std::string, rmuiAttributeRow_s> byLabel;
};

class rmuiReferenceModelAttributeAndStringHandler_ci : public rmuiReferenceModelAttributeAndStringHandler_c {
public:
    std::vector<std::string> TranslateLabels(const std::vector<std::string>& keys) override {
        std::vector<std::string> texts;
        for (const std::string& key : keys) texts.push_back(translated(key));
        return texts;
    }
    std::vector<std::pair<int, Rows_t>> GetReferenceModelAttributes() override {
        // Built once per call, so all models share one reading of the definitions and the next
        // call sees a changed environment.
        const Definitions_c definitions;
        std::vector<std::pair<int, Rows_t>> all;
        const Ids_t ids = models().GetReferenceModels();
        for (const auto& attributes : models().CreateReferenceService()->GetAttributes(ids))
            all.emplace_back(attributes.id, definitions.RowsOf(attributes));
        return all;
    }
};

class rmuiConfigurationAndApplicationStateInfoProvider_ci : public rmuiConfigurationAndApplicationStateInfoProvider_c {
public:
    rmuiUnitSettings_s GetUnitSettings() override {
        constexpr int length = 10, angle = 5;
        // The code is the label's place in the list, counted from 1, and 0 if it isn't there:
        // "albl_Units_m" is third and gives 3. Reordering a list would change the codes that the
        // panel receives.
        const auto codeOf = [](int quantity, std::initializer_list<std::string_view> labels) {
            const auto found = std::ranges::find(labels, units::GetLabel(untGetUnitSettings(), quantity));
            return found == labels.end() ? 0 : static_cast<int>(found - labels.begin()) + 1;
        };
        const auto decimals = [](const char* option) { return optOptions_c::Get().GetInt(option); };
        // Filled by position: length unit and its decimals, angle unit and its decimals, then the
        // decimals of factors.
        return {codeOf(length, {"albl_Units_mm", "albl_Units_cm", "albl_Units_m", "albl_Units_in", "albl_Units_ft", "albl_Units_ft_in"}),
                decimals("QZ_UNITDECIMALS_INPUT_LENGTH"), codeOf(angle, {"albl_Units_Deg", "albl_Units_Rad"}),
                decimals("QZ_UNITDECIMALS_INPUT_ANGLE"), decimals("QZ_UNITDECIMALS_INPUT_FACTOR")};
    }
};

}  // namespace

std::unique_ptr<rmuiReferenceModelAttributeAndStringHandler_c> rmuiCreateAttributeHandler() {
    return std::make_unique<rmuiReferenceModelAttributeAndStringHandler_ci>();
}
std::unique_ptr<rmuiConfigurationAndApplicationStateInfoProvider_c> rmuiCreateUnitSettingsProvider() {
    return std::make_unique<rmuiConfigurationAndApplicationStateInfoProvider_ci>();
}

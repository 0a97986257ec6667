/*
 * Answers the fields that a report template asks of a part. Answer looks the name up in `fields`,
 * where it leads either to one of the functions here or to a tplField kind that is left to Lookup.
 * The functions read the model library through valueOf, or pass the question on to the main part,
 * assembly or cast unit. An empty optional means that there is no answer, which differs from an
 * answer of 0.
 */
#include "reports/content/objects/tpl_part.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/history/history.h"
#include "corpa/inquire/content_value.h"
#include "fundora/conversion.h"
#include "indexa/printed_names.h"

namespace {

using Q = const tplQuestion_s&;

tplAnswer_t valueOf(int part, std::string_view name) { return model::GetContentValue("PART", part, name); }
// A missing value counts as 0 here, so who must tell the two apart asks valueOf.
double numberOf(int part, std::string_view name) { return tplTypedValueToDouble(valueOf(part, name).value_or(0)); }

tplAnswer_t profile(Q q) {
    optOptions_c& options = optOptions_c::Get();
    const bool isImperial = conversion::get_use_imperial_units_input();
    const int decimals = options.GetInt(isImperial ? "QZ_MAX_DECIMALS_IN_IMPERIAL_PROFILE_NAME" : "QZ_MAX_DECIMALS_IN_PROFILE_NAME");
    tplAnswer_t value = model::GetContentValue("PART", q.id, q.name, 0, {!options.GetBool("QZ_USE_FLAT_DESIGNATION"), decimals});
    // Only text is rewritten, in place inside `value`; an empty answer or another type goes out as
    // it came.
    if (std::string* name = value ? std::get_if<std::string>(&*value) : nullptr) {
        *name = options.GetBool("QZR_SHOW_INCH_MARK_IN_PROFILE_NAMES") ? models().ProfileToCurrent(*name) : catalogs::PrintedProfile(*name);
    }
    return value;
}

tplAnswer_t catalogValue(Q q) {  // catalogs hold label keys for what the user reads
    const tplAnswer_t value = valueOf(q.id, q.name);
    const std::string* text = value ? std::get_if<std::string>(&*value) : nullptr;
    return text && text->starts_with("albl_") ? diaGetLabelText(text->c_str()) : value;
}

// Per 1000 units of weight: an area of 2 at a weight of 50 gives 40. Weights up to 0.01 give no
// answer, which keeps zero out of the division.
tplAnswer_t areaPerTon(Q q) {
    const double weight = numberOf(q.id, "WEIGHT");
    return weight > 0.01 ? tplAnswer_t(numberOf(q.id, "AREA") / weight * 1000) : std::nullopt;
}

tplAnswer_t supplementWeight(Q q) {
    const double own = numberOf(q.id, "WEIGHT"), main = numberOf(models().GetMainPart(q.id), "WEIGHT");
    return main > 0 ? main - own : own;
}

tplAnswer_t isMainPart(Q q) { return int(models().GetMainPart(q.id) == q.id); }

// Without a position of the main part there is nothing to compare, hence no answer; a part that
// lacks its own gets 0, and the main part itself 1.
tplAnswer_t isSimilarToMainPart(Q q) {
    const tplAnswer_t main = valueOf(models().GetMainPart(q.id), "PART_POS");
    return main ? tplAnswer_t(int(main == valueOf(q.id, "PART_POS"))) : std::nullopt;
}

// A start number of 0 counts as none.
tplAnswer_t startNumber(Q q) { return numberOf(q.id, q.name) != 0 ? valueOf(q.id, q.name) : std::nullopt; }

tplAnswer_t controlNumber(Q q) {
    int number = 0;
    return q.object.GetIntValue("ACN", number) ? tplAnswer_t(number) : std::nullopt;
}

// Asks the assembly by the full name, whereas ASSEMBLY.* passes on only what follows its prefix.
tplAnswer_t ofAssembly(Q q) { return tplAskContent("ASSEMBLY", models().GetAssemblyOf(q.id), q.name); }

tplAnswer_t castUnit(Q q) {
    return models().IsInCastUnit(q.id) ? tplAskContent("CAST_UNIT", models().GetAssemblyOf(q.id), q.rest) : std::nullopt;
}

tplAnswer_t lastChange(Q q) {
    libhistory::HistoryData_c history(models().GetGuidText(q.id));
    libhistory::HistoryManager_c::GetInstance()->Load(history);
    if (history.GetItemCount() == 0) return {};
    // Entries count from 0 here, so of three the last is 2. The loaded history serves only for the
    // count; an entry without the value falls back on the common one under the full name.
    const tplAnswer_t value = model::GetHistoryEntryValue(q.id, history.GetItemCount() - 1, q.rest);
    return value ? value : q.object.GetCommonValue(q.name);
}

const tplFields_c fields{
    {"PROFILE", profile},
    {"CREATED", tplField::History},
    {"CREATED_BY", tplField::History},
    {"MODIFIED", tplField::History},
    {"MODIFIED_BY", tplField::History},
    {"MODIFIED_ACTION", tplField::History},
    {"TOUCHED", tplField::History},
    {"TOUCHED_BY", tplField::History},
    {"TOUCHED_ACTION", tplField::History},
    {"OWNER", tplField::History},
    {"COMMENT", tplField::History},
    {"REVISION_CODE", tplField::History},
    {"AREA_PER_TONS", areaPerTon},
    {"SUPPLEMENT_PART_WEIGHT", supplementWeight},
    {"MAIN_PART", isMainPart},
    {"MAINPART", isMainPart},
    {"SIMILAR_TO_MAIN_PART", isSimilarToMainPart},
    {"ASSEMBLY_START_NUMBER", startNumber},
    {"PART_START_NUMBER", startNumber},
    {"PRELIM_MARK", tplField::AttributeText},
    {"OBJECT_LOCKED", tplField::AttributeText},
    {"ACN", controlNumber},
    {"TOP_LEVEL*", tplField::Level},
    {"BOTTOM_LEVEL*", tplField::Level},
    {"ASSEMBLY_TOP_LEVEL*", ofAssembly},
    {"ASSEMBLY_BOTTOM_LEVEL*", ofAssembly},
    {"NUMBER_IN_PHASE(*", ofAssembly},
    {"ASSEMBLY.*", [](Q q) { return tplAskContent("ASSEMBLY", models().GetAssemblyOf(q.id), q.rest); }},
    {"MAINPART.*", [](Q q) { return tplAskContent("PART", models().GetMainPart(q.id), q.rest); }},
    {"CAST_UNIT.*", castUnit},
    {"DRAWING.*", tplField::Drawing},
    {"USERDEFINED.*", tplField::UserDefined},
    {"PROFILE.*", catalogValue},
    {"MATERIAL.*", catalogValue},
    {"LOGICAL_BUILDING_AREA.*", tplField::BuildingArea},
    {"LOCATION_BREAKDOWN_STRUCTURE.*", tplField::BuildingArea},
    {"OBJECT_TYPES.*", tplField::ObjectType},
    {"HISTORY.*", lastChange},
};

}  // namespace

tplAnswer_t tplPart_c::Answer(std::string_view name) {
    // Names with AD$$ are read as attributes and bypass Lookup, unless the table has an entry for
    // them.
    const bool isAnalysisAttribute = name.find("AD$$") != name.npos && !fields.Find(name);
    return isAnalysisAttribute ? GetTypedAttribute(std::string(name)) : Lookup(fields, "PART", name);
}

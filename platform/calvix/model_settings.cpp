// Settings of an analysis model. Getters read the record, setters change it; a value that makes no sense is refused.

#include <algorithm>
#include <cmath>

#include "calvix/connectivity.h"
#include "calvix/frame.h"
#include "calvix/state.h"

namespace analysis {

namespace {

// For settings without limits. A template, since the macro below calls it with several types.
template <class T>
bool any(const T&) {
    return true;
}

bool method(int value) { return value >= 1 && value <= 3; }
// Serves whole numbers too, which are converted. The finite test refuses infinity and values that
// are not numbers.
bool positive(double value) { return std::isfinite(value) && value > 0; }
bool notNegative(double value) { return std::isfinite(value) && value >= 0; }

constexpr const char* outputs[] = {"JointCoordinates",          "MemberInformation",   "ElementInformation", "MemberProperties",
                                   "MaterialProperties",        "SupportInformation",  "JointDisplacements", "MemberForces",
                                   "AnalysisResults",           "MemberSectionForces", "MemberStresses",     "ElementJointStresses",
                                   "ElementJointStressesSolid", "ElementForces",       "ModeShapes",         "SupportReactions",
                                   "EntireSteelTable",          "StoryDrift"};
// Upper and lower case must match.
bool isOutput(const std::string& name) {
    return std::ranges::any_of(outputs, [&](const char* known) { return name == known; });
}

// Classes 1, 2 and 5 have the places 0, 1 and 2. Any other class gives -1, which callers must
// check before they use it as an index.
int placeOfClass(int cls) { return cls == 1 ? 0 : cls == 2 ? 1 : cls == 5 ? 2 : -1; }  // in the record

}  // namespace

// Writes a getter and a setter for one member of the record. The setter calls valid first and
// returns false without touching anything if the value is refused. An equal value returns true but
// does not go through Write, so the model does not count as changed for it.
#define ANALYSIS_SETTING(type, Name, member, valid)                     \
    type AnalysisModel_i::Get##Name() { return data->Read().member; }   \
    bool AnalysisModel_i::Set##Name(const type& value) {                \
        if (!valid(value)) return false;                                \
        if (data->Read().member != value) data->Write().member = value; \
        return true;                                                    \
    }
// Each line needs a member in the record and a matching pair of declarations in the class. The
// last argument is the test: IterationCount refuses 0, while MergeDistance accepts it.
ANALYSIS_SETTING(int, CreationMethod, creationMethod, any)
ANALYSIS_SETTING(std::string, ModelFilter, modelFilter, any)
ANALYSIS_SETTING(int, ModelMerge, modelMerge, any)
ANALYSIS_SETTING(bool, PhysicalFrozen, physicalFrozen, any)
ANALYSIS_SETTING(bool, SecondaryAutodetect, secondaryAutodetect, any)
ANALYSIS_SETTING(std::string, SecondaryFilter, secondaryFilter, any)
ANALYSIS_SETTING(int, SecondaryKeepAxis, secondaryKeepAxis, any)
ANALYSIS_SETTING(bool, CurvedMode, curvedMode, any)
ANALYSIS_SETTING(bool, TwinProfiles, twinProfiles, any)
ANALYSIS_SETTING(std::string, Engine, engine, any)
ANALYSIS_SETTING(int, AnalysisMethod, analysisMethod, method)
ANALYSIS_SETTING(int, IterationCount, iterationCount, positive)
ANALYSIS_SETTING(double, IterationAccuracy, iterationAccuracy, positive)
ANALYSIS_SETTING(bool, NodeConstructionByJoint, nodeConstructionByJoint, any)
ANALYSIS_SETTING(bool, NodeConstructionByAutoJoint, nodeConstructionByAutoJoint, any)
ANALYSIS_SETTING(int, NodeConstructionMethod, nodeConstructionMethod, any)
ANALYSIS_SETTING(int, ReleaseMethod, releaseMethod, any)
ANALYSIS_SETTING(bool, ReleaseByJoint, releaseByJoint, any)
ANALYSIS_SETTING(bool, ReleaseByAutoJoint, releaseByAutoJoint, any)
ANALYSIS_SETTING(bool, ResultsFrozen, resultsFrozen, any)
ANALYSIS_SETTING(int, TransferValue, transferValue, any)
ANALYSIS_SETTING(int, IntegerSetting, integerSetting, any)
ANALYSIS_SETTING(double, DoubleSetting1, doubleSetting1, std::isfinite)
ANALYSIS_SETTING(double, DoubleSetting2, doubleSetting2, std::isfinite)
ANALYSIS_SETTING(bool, ExactConnectivity, exactConnectivity, any)
ANALYSIS_SETTING(double, RigidLinkLimit, rigidLinkLimit, notNegative)
ANALYSIS_SETTING(double, MergeDistance, mergeDistance, notNegative)
#undef ANALYSIS_SETTING

// Callers say 0 for the neutral axis and 2 for that of each part, as all others do that are not known.
int AnalysisModel_i::GetMemberAxisLocation() {
    const int stored = data->Read().memberAxisLocation;
    // Neutral is stored under a number of its own but told as 0, and whatever is not known is told
    // as 2. SetMemberAxisLocation does the reverse, so both must change together.
    return stored == NEUTRAL_AXIS ? 0 : stored == REFERENCE_AXIS || stored == ECCENTRIC_AXIS ? stored : 2;
}
bool AnalysisModel_i::SetMemberAxisLocation(const int& value) {
    const int stored = value == 0 ? NEUTRAL_AXIS : value == REFERENCE_AXIS || value == ECCENTRIC_AXIS ? value : AXIS_OF_EACH_PART;
    // Compared in the callers' numbers and not in the stored ones, since value is one of theirs.
    if (GetMemberAxisLocation() != value) data->Write().memberAxisLocation = stored;
    return true;
}

// The material is itself the place, 0 to 2, unlike the class that the design methods below take.
// Material 2 and class 5 therefore share one entry, design[2].
int AnalysisModel_i::GetDesignMethod(int material) { return material < 0 || material > 2 ? 0 : data->Read().design[material].method; }

bool AnalysisModel_i::SetDesignMethod(int material, int value) {
    if (material < 0 || material > 2) return false;
    data->Write().design[material].method = value;
    return true;
}

// 0 stands for a class without a place in the record.
int AnalysisModel_i::GetDesignCode(int cls) {
    const int place = placeOfClass(cls);
    return place < 0 ? 0 : data->Read().design[place].code;
}

bool AnalysisModel_i::SetDesignCode(int cls, int code) {
    const int place = placeOfClass(cls);
    if (place < 0) return false;
    data->Write().design[place].code = code;
    return true;
}

std::string AnalysisModel_i::GetDesignCodeName(int cls) {
    return Analysis_i::Get()->GetDesignCodeName(GetEngine(), cls, GetDesignCode(cls));
}

// An unknown class gives an empty list, just as a known class without factors does.
DesignFactors_t AnalysisModel_i::GetDesignFactors(int cls) {
    const int place = placeOfClass(cls);
    return place < 0 ? DesignFactors_t() : data->Read().design[place].factors;
}

bool AnalysisModel_i::SetDesignFactors(int cls, const DesignFactors_t& factors) {
    const int place = placeOfClass(cls);
    if (place < 0) return false;
    data->Write().design[place].factors = factors;
    return true;
}

DesignFactors_t AnalysisModel_i::GetChangedParameters(int cls) {
    const int place = placeOfClass(cls);
    return place < 0 ? DesignFactors_t() : data->Read().design[place].parameters;
}

// Keeps one entry for each parameter id. With 4 and 9 in the list, a new 9 takes the place of the
// old one, and a 6 is added as the third.
bool AnalysisModel_i::ChangeParameter(int cls, const DesignFactor_s& parameter) {
    const int place = placeOfClass(cls);
    if (place < 0) return false;
    DesignFactors_t& changed = data->Write().design[place].parameters;
    const auto known = std::ranges::find(changed, parameter.id, &DesignFactor_s::id);
    (known == changed.end() ? changed.emplace_back() : *known) = parameter;
    return true;
}

bool AnalysisModel_i::GetJob(std::array<std::string, 12>& job) {
    job = data->Read().job;
    return true;
}

// Written without a comparison, so even the same texts go through Write; the setters for modal,
// seismic and spectrum values do likewise.
bool AnalysisModel_i::SetJob(const std::array<std::string, 12>& job) {
    data->Write().job = job;
    return true;
}

bool AnalysisModel_i::GetModal(Modal_s& modal) {
    modal = data->Read().modal;
    return true;
}

bool AnalysisModel_i::SetModal(const Modal_s& modal) {
    data->Write().modal = modal;
    return true;
}

bool AnalysisModel_i::GetSeismic(Seismic_s& seismic) {
    seismic = data->Read().seismic;
    return true;
}

bool AnalysisModel_i::SetSeismic(const Seismic_s& seismic) {
    data->Write().seismic = seismic;
    return true;
}

// A spectrum equal to a newly made one counts as never set, even if somebody set it so.
bool AnalysisModel_i::GetSpectrum(Spectrum_s& spectrum) {
    if (data->Read().spectrum == Spectrum_s()) return false;  // never set: the caller's values stay
    spectrum = data->Read().spectrum;
    return true;
}

bool AnalysisModel_i::SetSpectrum(const Spectrum_s& spectrum) {
    data->Write().spectrum = spectrum;
    return true;
}

bool AnalysisModel_i::GetOutput(const std::string& name, bool& on, std::string& text) {
    if (!isOutput(name)) return false;
    const auto found = data->Read().output.find(name);
    // A known output that was never set gets the initial values of OutputSetting_s. Only an
    // unknown name returns false, and then on and text stay as they were.
    const OutputSetting_s setting = found == data->Read().output.end() ? OutputSetting_s() : found->second;
    on = setting.on;
    text = setting.text;
    return true;
}

bool AnalysisModel_i::SetOutput(const std::string& name, bool on, const std::string& text) {
    // Refused here, an unknown name never gets into the record through this method.
    if (!isOutput(name)) return false;
    data->Write().output[name] = {on, text};
    return true;
}

std::vector<ConnectivityRule_s> AnalysisModel_i::GetConnectivityRules() { return data->Read().connectivityRules; }

bool AnalysisModel_i::SetConnectivityRules(const std::vector<ConnectivityRule_s>& rules) {
    if (data->Read().connectivityRules != rules) data->Write().connectivityRules = rules;
    return true;
}

std::vector<PriorityRule_s> AnalysisModel_i::GetPriorityRules() { return data->Read().priorityRules; }

bool AnalysisModel_i::SetPriorityRules(const std::vector<PriorityRule_s>& rules) {
    if (data->Read().priorityRules != rules) data->Write().priorityRules = rules;
    return true;
}

// Keeps the rules whose group the part passes, in their stored order. Without a filter callback
// none can match, and the list is empty.
std::vector<PriorityRule_s> AnalysisModel_i::GetMatchingPriorities(int part) {
    std::vector<PriorityRule_s> rules = data->Read().priorityRules;
    std::erase_if(rules, [part](const PriorityRule_s& rule) {
        return !state().callbacks.passesFilter || !state().callbacks.passesFilter(rule.group, part);
    });
    return rules;
}

std::vector<std::pair<std::string, std::string>> AnalysisModel_i::GetMatchingFilters(int part, int other) {
    std::vector<std::pair<std::string, std::string>> filters;
    for (const ConnectivityRule_s* rule : Joins_c(data->Read()).RulesFor(part, other)) filters.emplace_back(rule->group1, rule->group2);
    return filters;
}

bool AnalysisModel_i::IsConnectionDisabled(int part, int other) { return Joins_c(data->Read()).AreApart(part, other); }

// The result is always filled: distance 0 and automatic linkage if no rule fits the two parts.
void AnalysisModel_i::GetConnectionProperties(int part, int other, double& distance, int& linkage1, int& linkage2) {
    distance = 0;
    linkage1 = linkage2 = LINKAGE_AUTOMATIC;
    Joins_c joins(data->Read());
    if (const auto rules = joins.RulesFor(part, other); !rules.empty()) {
        // If several rules fit, the last one decides.
        distance = rules.back()->distance;
        linkage1 = rules.back()->linkage1;
        linkage2 = rules.back()->linkage2;
    }
}

// Keeps at most one entry for each pair of parts, whichever is named first. A connection that sets
// nothing removes the entry. False if a part is missing, both are the same, or the list comes out
// as it was, as when a pair without an entry is cleared.
bool AnalysisModel_i::SetConnection(const PartConnection_s& wanted) {
    if (wanted.a == wanted.b || !wanted.a || !wanted.b) return false;
    std::vector<PartConnection_s> all = data->Read().connections;
    // Ordering the two numbers makes 7 with 12 and 12 with 7 the same pair.
    std::erase_if(all, [&](const PartConnection_s& c) { return std::minmax(c.a, c.b) == std::minmax(wanted.a, wanted.b); });
    // It gets the same two parts in the same order, so the comparison below depends on the
    // settings alone.
    PartConnection_s nothing;
    nothing.a = wanted.a;
    nothing.b = wanted.b;
    if (wanted != nothing) all.push_back(wanted);
    if (all == data->Read().connections) return false;
    data->Write().connections = std::move(all);
    return true;
}

// 0 in the record means that the model has no code of its own and follows the general one.
int AnalysisModel_i::GetLoadModellingCode() {
    const int own = data->Read().loadModellingCode;
    return own ? own : Analysis_i::Get()->GetLoadModellingCode();
}

bool AnalysisModel_i::SetLoadModellingCode(int code) {
    // The same codes that Analysis_i accepts. 0 is refused as well, so a model that has its own
    // code cannot give it up here.
    if (code < 1 || code > 9 || code == 3) return false;
    data->Write().loadModellingCode = code;
    return true;
}

// Texts among design values stand for numbers: 1 for the first one, and so on.
bool AnalysisModel_i::ValueToText(int value, std::string& text) {
    const auto& texts = data->Read().codedTexts;
    // The numbers start at 1, the places at 0. Other numbers leave the caller's text as it was.
    if (value < 1 || value > static_cast<int>(texts.size())) return false;
    text = texts[value - 1];
    return true;
}

// Gives the number of a text and adds the text if it is new. With "A" and "B" stored, "B" gives 2,
// while "C" is added and gives 3, which ValueToText turns back into "C". New texts go to the end,
// so numbers given out earlier stay right.
double AnalysisModel_i::TextToValue(const std::string& text) {
    const auto& texts = data->Read().codedTexts;
    const auto found = std::ranges::find(texts, text);
    // Must be worked out before the text is added, because a growing vector may move its contents
    // and make found invalid.
    const double number = static_cast<double>(found - texts.begin()) + 1;
    if (found == texts.end()) data->Write().codedTexts.push_back(text);
    return number;
}

}  // namespace analysis

/*
 * Chooses the connection for a meeting of members, and the files of default values for it, by
 * walking trees of rules. Choose finds the component, from a fixed setting or from the connection
 * tree, and DefaultFiles finds the files in the tree of defaults. Both go through match, which
 * tests nodes with holds, and holds asks Values_c for what a rule compares: names, profiles,
 * angles, loads. The trees, the names of the current sets and the switches lie in one shared
 * Settings_s, which the setters of ObjectComponents_i fill and which must be set before anything
 * can be chosen by rules.
 */
#include "corpa/objects/connection_rules.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "corpa/members/axes.h"
#include "corpa/members/bracing.h"
#include "corpa/members/railings.h"
#include "corpa/members/stringers.h"
#include "corpa/members/welded_frames.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/records/rule_trees.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"

using geometry::Cross, geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

// Marks a bound of a range as open.
constexpr double Undefined = -2147483648.0;

struct Settings_s {
    // The trees are only pointed to, so they have to outlive their use here.
    const autoJointRoot_t *connections = nullptr, *defaults = nullptr;
    std::string connectionSet, defaultGroup;
    AutoSettings_s framing;
    int on = 0;
};

Settings_s& settings() {
    static Settings_s now;
    return now;
}

// An empty or unknown name gives the first root, and null comes back only if there is no root at
// all.
const autoJointRoot_t* rootNamed(const autoJointRoot_t* first, const std::string& name) {
    for (const autoJointRoot_t* root = first; root && !name.empty(); root = root->next)
        if (root->name == name) return root;
    return first;
}

// Values that rules ask for. Code: of the connection vocabulary; those of the defaults are translated first.
class Values_c {
public:
    // Index 0 is the main part, 1 and 2 are the first two secondaries; further ones only count in
    // code 12. What is not a bar, or does not end near the meeting, stays unknown, and values that
    // need it come back empty. The meeting is held by reference and must outlive this object.
    explicit Values_c(const Meeting_s& meeting) : meeting(meeting) {
        known[0] = IsBar(meeting.main, axes[0]);
        for (size_t i = 0; i < 2 && i < meeting.secondaries.size(); ++i)
            known[i + 1] = IsBarEndingNear(meeting.secondaries[i], meeting.at, axes[i + 1]);
    }

    // The arithmetic turns a code into the index of a part: 3, 6 and 9 give 0, 1 and 2. Codes that
    // stand for numbers give nothing here, which sends holds on to Number.
    std::optional<std::string> Text(int code) const {
        switch (code) {
            case 3:
            case 6:
            case 9: return Of((code - 3) / 3, &db_part_s::name);
            case 5:
            case 8:
            case 11: return Of((code - 5) / 3, &db_part_s::profile);
            case 24:
            case 25:
            case 26: return Of(code - 24, &db_part_s::material);
            case 36:
            case 37: return Attribute(code - 35, "CONN_CODE_END");
            default: return {};
        }
    }
    std::optional<double> Number(int code) const {
        // Branches of pipe count as square to the main part in skew and slope, whatever their real
        // angles.
        switch (code) {
            case 0: return isOfPipe ? 0 : SkewOfRod();
            case 1: return isOfPipe ? 0 : SlopeOfBrace();
            case 2: return Angle(code);
            case 4:
            case 7:
            case 10: return Profile((code - 4) / 3, 0);
            case 12: return double(meeting.secondaries.size());
            case 13:
            case 14: return Offset(code - 12);
            case 15:
            case 16:
            case 17: return Profile(code - 15, 2);
            case 18:
            case 19:
            case 20: return Profile(code - 18, 4);
            case 21:
            case 22:
            case 23: return Profile(code - 21, 5);
            case 27:
            case 28:
            case 29: return Profile(code - 27, 3);
            case 30:
            case 31:
            case 32: return Load(1, code - 30);
            case 33:
            case 34:
            case 35: return Load(2, code - 33);
            case 38:
            case 39:
            case 40: {
                // The height between the flanges: 300 with flanges of 10 gives 280.
                const auto height = Profile(code - 38, 2), flange = Profile(code - 38, 5);
                return height && flange ? std::optional(*height - 2 * *flange) : std::nullopt;
            }
            case 41:
            case 43: return Strength((code - 39) / 2, "FY");
            case 42:
            case 44: return Strength((code - 40) / 2, "FU");
            default: return {};
        }
    }
    // Each angle is the arcsine of a component of a unit vector, so a secondary that meets the
    // face squarely has 0, and one that leans half its length aside has 30 degrees. The sign is
    // dropped.
    std::optional<double> Angle(int which) const {  // of the first secondary against the face that it meets: skew, slope, cant
        if (!known[0] || !known[1]) return {};
        const solids::PartFrame_s &main = axes[0].frame, &other = axes[1].frame;
        Vector_c up = main.y, side = main.x;  // in the face: a beam's web
        if (meeting.framing == BEAM_TO_BEAM_FLANGE) up = main.z;
        if (meeting.framing == BEAM_TO_COLUMN_WEB || meeting.framing == BEAM_TO_COLUMN_FLANGE) {
            up = main.x;
            side = meeting.framing == BEAM_TO_COLUMN_FLANGE ? main.z : main.y;
        }
        if (meeting.framing >= BEAM_SPLICE) side = main.z;
        const double across = geometry::Length(Cross(other.x, up));  // 0: along `up`, where nothing can cant
        // Dividing by `across` takes the slope out of the cant: with a slope of 60 degrees
        // `across` is 0.5, and a component of 0.25 then gives 0.5, a cant of 30 degrees.
        const double sine = which == 0 ? Dot(other.x, side) : which == 1 ? Dot(other.x, up) : across < 1e-6 ? 0 : Dot(other.z, up) / across;
        // Rounding can bring the sine just past 1, where asin would give no number.
        return std::abs(std::asin(std::clamp(sine, -1.0, 1.0))) * 180 / M_PI;
    }
    // The end nearer to the meeting, 1 for the start and 2 for the other; a tie gives 1. Names of
    // attributes are completed with it.
    int EndOf(int n) const { return Distance(axes[n].a, meeting.at) <= Distance(axes[n].b, meeting.at) ? 1 : 2; }

private:
    // Null for an unknown part, which each caller turns into an empty value.
    const db_part_s* Part(int n) const { return known[n] ? read<db_part_s>(n ? meeting.secondaries[n - 1] : meeting.main) : nullptr; }
    std::optional<std::string> Of(int n, std::string db_part_s::*field) const {
        const db_part_s* part = Part(n);
        return part ? std::optional(part->*field) : std::nullopt;
    }
    std::optional<double> Profile(int n, int value) const {  // 0 the type, else the place in the catalog's data record, from 1
        const db_part_s* part = Part(n);
        ::catalogs::ProfileData_s data;
        ::catalogs::ProfileManager_i* catalog = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
        if (!part || !catalog || !catalog->GetProfileData(part->profile, data)) return {};
        return value ? data.v[value - 1] : data.type;
    }
    std::optional<double> Strength(int n, const char* property) const {
        const db_part_s* part = Part(n);
        double value = 0;
        return part && ::catalogs::MaterialCatalog_i::Get()->GetProperty(part->material, property, value) ? std::optional(value)
                                                                                                          : std::nullopt;
    }
    // Rules know a brace of a roof by its skew: a rod however square it is.
    std::optional<double> SkewOfRod() const {
        const auto skew = Angle(0);
        // A skew that is known implies a first secondary, so reading secondaries[0] comes after
        // that test. A rod at 5 degrees is reported as 20, one at 35 as 35.
        const bool isTie = skew && meeting.isBraced && meeting.framing == BEAM_TO_BEAM_WEB && IsRod(meeting.secondaries[0]);
        return isTie ? std::max(*skew, flattest) : skew;
    }
    // Those of walls by their slope: one of tube however little it rises, and no rail or stringer of a stair.
    std::optional<double> SlopeOfBrace() const {
        const auto slope = Angle(1);
        const bool isAtColumn = meeting.framing == BEAM_TO_COLUMN_WEB || meeting.framing == BEAM_TO_COLUMN_FLANGE;
        if (!slope || !isAtColumn) return slope;
        const int member = meeting.secondaries[0];
        // These are reported as level before the lift to `flattest` below can make braces of them.
        if (IsOfRailing(member, axes[1], meeting.main, axes[0]) || IsStringer(member, axes[1])) return 0;
        if (IsTrestle(meeting.main, member)) return 0;  // which is welded
        return IsColumn(axes[0]) && meeting.isBraced && IsTube(member) ? std::max(*slope, flattest) : slope;
    }
    std::optional<double> Offset(int n) const {  // between the tops where they meet
        if (!known[0] || !known[n]) return {};
        const auto top = [this](const PartAxes_s& one) {
            // The height of the axis at the meeting, followed along the slope, plus half the
            // depth: an axis at 3000 with a depth of 300 and one at 3050 with 200 both give 3150,
            // so the offset is 0.
            return one.frame.start.z + one.frame.x.z * Dot(meeting.at - one.frame.start, one.frame.x) + one.height / 2;
        };
        return std::abs(top(axes[0]) - top(axes[n]));
    }
    std::optional<std::string> Attribute(int n, const std::string& name) const {
        std::string text;
        if (!known[n] || !Model_i::Get()->GetAttribute(meeting.secondaries[n - 1], name + std::to_string(EndOf(n)), text)) return {};
        return text;
    }
    std::optional<double> Load(int n, int which) const {  // that the connected end has to take: from the analysis, else what was typed
        static constexpr const char* names[] = {"shear", "axial", "moment"};
        const int id = known[n] ? meeting.secondaries[n - 1] : 0, end = EndOf(n);
        double value = 0;
        // The value under the AD_ name wins over the typed one, such as "shear1". Rules compare
        // sizes only, so the sign is dropped.
        const bool isKnown =
            id && (Model_i::Get()->GetAttribute(id, (end == 1 ? "AD_start_" : "AD_end_") + std::string(names[which]), value) ||
                   Model_i::Get()->GetAttribute(id, names[which] + std::to_string(end), value));
        return isKnown ? std::optional(std::abs(value)) : std::nullopt;
    }
    static constexpr double flattest = 20;  // degrees
    const Meeting_s& meeting;
    // Its initialiser reads `meeting`, which therefore has to be declared before it.
    const bool isOfPipe = AreBranchesOfPipe(meeting.secondaries, meeting.main, meeting.at);
    PartAxes_s axes[3];
    bool known[3] = {};
};

// Codes of the defaults vocabulary in that of the connections; -1: one of its own.
int connectionCode(int code) {
    static constexpr int codes[] = {30, 31, 32, -1, 0,  1,  2,  3,  4,  5,  6,  7,  8,  9,  10, 11, 12, 13,
                                    14, 15, 16, 17, 18, 19, 20, 21, 22, 23, -1, 41, 42, 43, 44, 24, 25, 26,
                                    27, 28, 29, -1, -1, -1, -1, -1, -1, 33, 34, 35, 36, 37, 38, 39, 40};
    return code >= 0 && code < int(std::size(codes)) ? codes[code] : -1;
}

// A rule is either a range, marked by the text "DEF", or a single value to be equal to. A value
// that is not known fails it, except where the range is open at both ends.
bool holds(const autoJointRule_t& rule, int kind, const Meeting_s& meeting, const Values_c& values) {
    if (rule.property == 10000) return true;
    int code = rule.property;
    if (kind == 2) {
        // These ask for the kind of framing: 41 with "TRUE" holds where the framing is 3, and with
        // another text where it is not.
        if (code >= 39 && code <= 44) return (rule.text == "TRUE") == (meeting.framing == code - 38);
        code = connectionCode(code);
    }
    if (rule.text == "DEF") {
        if (rule.lower == Undefined && rule.upper == Undefined) return true;
        const auto value = values.Number(code);
        // The bounds belong to the range, with 0.001 to spare for rounding.
        return value && (rule.lower == Undefined || *value >= rule.lower - 0.001) &&
               (rule.upper == Undefined || *value <= rule.upper + 0.001);
    }
    if (const auto text = values.Text(code)) {
        if (*text == rule.text) return true;
        ::catalogs::ProfileManager_i* catalog = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
        const bool isProfile = code == 5 || code == 8 || code == 11;
        // One profile can be written in several ways, so names that differ are compared again as
        // the catalog converts them.
        return isProfile && catalog && catalog->ConvertProfileName(*text) == catalog->ConvertProfileName(rule.text);
    }
    const auto value = values.Number(code);
    return value && std::abs(*value - std::atof(rule.text.c_str())) < 0.001;
}

// The first leaf whose rules and those of all nodes above it hold.
const autoJointNode_t* match(const autoJointNode_t* first, const Meeting_s& meeting, const Values_c& values) {
    for (const autoJointNode_t* node = first; node; node = node->next) {
        bool all = true;
        for (const autoJointRule_t* rule = node->rules; rule && all; rule = rule->next) all = holds(*rule, node->kind, meeting, values);
        if (!all) continue;
        if (!node->children) return node;
        // If no leaf below fits, the search goes on with the next sibling, although the rules of
        // this node hold.
        if (const autoJointNode_t* leaf = match(node->children, meeting, values)) return leaf;
    }
    return nullptr;
}

std::vector<std::string> filesOf(const autoJointParameter_t* first) {
    std::vector<std::string> files;
    for (; first; first = first->next)
        if (!first->file.empty()) files.push_back(first->file);
    return files;
}

}  // namespace

std::vector<std::string> DefaultFiles(const Meeting_s& meeting, int component, const std::string& rules) {
    const autoJointRoot_t* root = rootNamed(settings().defaults, rules.empty() ? settings().defaultGroup : rules);
    if (!root) return {};
    const Values_c values(meeting);
    for (const autoJointGroup_t& group : root->groups)
        for (const autoJointJoint_t& joint : group.joints) {
            // The first joint of that component decides, even if it yields no files; later groups
            // are not searched. Its own parameters serve where no leaf of its tree fits.
            if (joint.component != component) continue;
            if (const autoJointNode_t* leaf = match(joint.nodes, meeting, values)) return filesOf(leaf->parameters);
            return filesOf(joint.parameters);
        }
    return {};
}

std::vector<std::string> DefaultFiles(int main, const Ids_t& secondaries, int component, const std::string& rules) {
    PartAxes_s axes;
    // Without a bar among the secondaries, or without secondaries, it is a detail: a meeting of
    // the main part alone, for which FindMeeting is not asked.
    const bool isDetail = std::ranges::none_of(secondaries, [&](int id) { return IsBar(id, axes); });
    const std::optional<Meeting_s> meeting = isDetail ? Meeting_s{main, {}, 0, {}} : FindMeeting(main, secondaries);
    return meeting ? DefaultFiles(*meeting, component, rules) : std::vector<std::string>();
}

// Values that are not known become 0. The angles come straight from Angle, so they are the real
// ones, without the adjustments for pipes, rods and braces that rules see.
EndValues_s EndValues(const Meeting_s& meeting) {
    const Values_c values(meeting);
    const auto number = [&](int code) { return values.Number(code).value_or(0); };
    const auto angle = [&](int which) { return values.Angle(which).value_or(0); };
    return {values.EndOf(1), angle(0), angle(1), angle(2), number(13), number(30), number(31), number(32)};
}

Choice_s Choose(const Meeting_s& meeting) {
    const AutoSettings_s& framing = settings().framing;
    Choice_s choice;
    // Framings count from 1, the arrays from 0. A type of -2 means no connection, -1 that the
    // rules choose, and another value is the component itself.
    const int type = framing.type[meeting.framing - 1];
    if (type == -2) return choice;
    if (type != -1) {
        choice.component = type;
    } else if (const autoJointRoot_t* root = rootNamed(settings().connections, settings().connectionSet)) {
        const Values_c values(meeting);
        for (const autoJointBranch_t& branch : root->branches) {
            if (branch.framing != meeting.framing) continue;
            const autoJointNode_t* leaf = match(branch.nodes, meeting, values);
            // A branch with a tree of which no leaf fits gives 0, no component; its own component
            // counts only if it has no tree.
            choice.component = leaf ? leaf->component : branch.nodes ? 0 : branch.component;
            choice.set = root->name;
            choice.node = leaf ? leaf->name : std::string();
        }
    }
    if (choice.component && framing.parameters[meeting.framing - 1]) choice.files = DefaultFiles(meeting, choice.component);
    return choice;
}

}  // namespace model::objects

namespace model {

using objects::settings;

// Both pointers must really be to autoJointRoot_t, as the cast from void cannot check it.
void ObjectComponents_i::SetRuleTrees(const void* connections, const void* defaults) {
    settings().connections = static_cast<const autoJointRoot_t*>(connections);
    settings().defaults = static_cast<const autoJointRoot_t*>(defaults);
}

// The defaults come first here, the other way round than in SetRuleTrees. Names are looked up only
// when used, so they may be set before the trees.
void ObjectComponents_i::SetCurrentRuleSets(const std::string& defaults, const std::string& connections) {
    settings().defaultGroup = defaults;
    settings().connectionSet = connections;
}

// Choose does not look at this switch itself; callers have to ask here.
bool ObjectComponents_i::IsRuleSetUsed() { return settings().on && settings().connections; }
void ObjectComponents_i::SetAutoSettings(const AutoSettings_s& framing) { settings().framing = framing; }
// Gives back the former state, so that a caller can restore it afterwards.
int ObjectComponents_i::SwitchAutoConnection(int on) { return std::exchange(settings().on, on); }

}  // namespace model

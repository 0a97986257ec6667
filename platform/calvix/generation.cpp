/*
 * Makes load combinations from load groups and a table of factors. Groups are gathered into
 * actions, a rule is chosen by the kind asked for and by the types found in the table, and the
 * sets of actions that may act together are tried one by one. For each set the rule gives every
 * group three factors, or refuses, which drops the whole combination. Rules see natures, as bit
 * masks, rather than type numbers, and actions are passed on by pointer, so their list must stay
 * unchanged during the search.
 */
#include "calvix/generation.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <tuple>

namespace analysis {

// A type that is not in the list counts as LIVE, and so as an ordinary variable load.
unsigned natureOf(int type) {
    static const std::map<int, unsigned> natures = {
        {1002, DEAD},       {1003, DEAD},        {1012, SNOW},     {1013, WIND},        {1014, TEMPERATURE},    {1015, SWAY},
        {1017, SNOW},       {1018, ACCIDENT},    {1019, QUAKE},    {1020, SNOW},        {1021, SPECIAL},        {1025, DEAD},
        {2001, DEAD},       {2002, DEAD},        {2004, WIND},     {2005, TEMPERATURE}, {2006, VERTICAL_CRANE}, {2007, HORIZONTAL_CRANE},
        {3001, DEAD},       {3002, DEAD},        {3004, ROOF},     {3005, WIND},        {3006, SNOW},           {3007, RAIN},
        {3008, QUAKE},      {5000, DEAD},        {5001, QUAKE},    {6001, DEAD},        {6003, TEMPERATURE},    {6004, WIND},
        {6005, SNOW},       {6006, QUAKE},       {6007, QUAKE},    {7001, DEAD},        {7003, TEMPERATURE},    {7004, WIND},
        {7005, SNOW},       {7006, QUAKE},       {7007, ACCIDENT}, {8001, DEAD},        {8003, ROOF},           {8004, WIND},
        {8005, SNOW},       {8006, TEMPERATURE}, {8007, FLUIDS},   {8008, SOIL},        {8009, RAIN},           {8010, QUAKE},
        {9001, DEAD},       {9003, ROOF},        {9004, WIND},     {9005, SNOW},        {9006, TEMPERATURE},    {9007, FLUIDS},
        {9008, SOIL},       {9009, RAIN},        {9010, RAIN},     {9011, QUAKE},       {9101, DEAD},           {9103, ROOF},
        {9104, WIND},       {9105, QUAKE},       {9106, SNOW},     {9107, FLUIDS},      {9108, SOIL},           {9109, RAIN},
        {9110, TEMPERATURE}};
    const auto found = natures.find(type);
    return found == natures.end() ? LIVE : found->second;
}

namespace {

using Factor_t = vamCombinationFactor_t;

// Sway is chosen or left out like a variable action, but some rules give it the factors of the
// dead loads.
constexpr unsigned permanent = DEAD | SPECIAL, events = ACCIDENT | QUAKE, onRoof = ROOF | SNOW | RAIN,
                   crane = VERTICAL_CRANE | HORIZONTAL_CRANE, lastingOnes = permanent | SWAY;

// The factors point into the caller's table, which has to outlive the action.
struct Action_s {  // groups that act together
    struct Group_s {
        int id;
        const Factor_t* factor;
    };
    std::vector<Group_s> groups;
    unsigned nature = LIVE;
    int direction = 0;
    int bound = 0;             // compatibility number
    int turn = 0;              // of those bound together only one with this number acts
    std::set<int> excludes;    // incompatibility numbers
    std::set<int> directions;  // of all its groups

    // Needs at least one group. The first speaks for all, by the type of its factors, which can
    // differ from that of the group itself.
    int Type() const { return groups.front().factor->type; }
};

// What a rule may know of a set before it gives factors to the single actions. The leader points
// to one of the chosen actions.
struct Case_s {
    unsigned present = 0;               // natures of the variable actions and the event
    const Action_s* leading = nullptr;  // null: none does
    bool relieving = false;             // the dead loads work against the others
    bool withoutSpecial = false;

    bool Has(unsigned natures) const { return present & natures; }
    unsigned Leader() const { return leading ? leading->nature : 0; }
    bool IsLeading(const Action_s& action) const {  // what lies on several floors or bays is one action, if it is of one kind
        constexpr unsigned spread = LIVE | ROOF | SNOW;
        // Without a leader none leads, and the leader itself does.
        if (!leading || &action == leading) return leading != nullptr;
        // So two snow loads of one type both count in full when either leads, while two winds do
        // so only if they are bound together.
        return (action.nature & spread && action.Type() == leading->Type()) ||
               (action.bound && action.bound == leading->bound && action.nature == leading->nature);
    }
};

struct Term_s {  // the three factors multiplied: further, combination, partial
    double a = 1, b = 1, c = 1;
};
using Answer_t = std::optional<Term_s>;  // nullopt: the code has no such combination

// The defaults suit a code in which each variable action leads in turn; a rule states only where
// it differs. The factors are asked once for each group of each action in the set.
struct Rule_s {
    std::function<Answer_t(const Case_s&, const Action_s&, const Factor_t&)> factors;
    bool hasLeader = true;    // one of the variable actions counts in full
    bool canRelieve = false;  // dead loads also by their smaller factor
    unsigned event = 0;       // one action of these natures is always in it
    unsigned variable = ~(permanent | events);
    bool needsVariable = false;
    unsigned oneOf = 0;  // never two of these together: roof live load or snow or rain
};

// A missing or zero factor would drop the dead load from the combination, so it becomes 1.
double lasting(double least) { return least > 0 ? least : 1; }  // dead loads never go away

// --- Eurocode. Formula 1: 6.10. 2: 6.10a and 6.10b. 3: the same, with permanent loads alone in 6.10a.
// Without the reduction of 6.10b permanent loads count by the factor of type 1025.

Rule_s eurocodeUltimate(const vamCombinationGenerationParameters_t& parameters, double unreduced) {
    // A reliability that isn't given counts as 1.
    const double k = parameters.reliability > 0 ? parameters.reliability : 1;
    const int formula = parameters.formula;
    return {.factors = [=](const Case_s& now, const Action_s& action, const Factor_t& f) -> Answer_t {
                // Make tries both variants, so the special load appears once with its smaller and
                // once with its greater factor.
                if (action.nature == SPECIAL) return now.withoutSpecial ? Term_s{1, 1, f.minULS} : Term_s{k, 1, f.maxULS};
                if (action.nature & (DEAD | SWAY)) {
                    if (now.relieving) return Term_s{1, 1, lasting(f.minULS)};
                    // Without a leader there is no reduction. This is how the second pass for
                    // formula 2 gets the full permanent loads.
                    const bool isReduced = now.leading && formula != 1;
                    const bool isPrestress = f.type == 1003;
                    // With 1.15 in the table and 1.35 for type 1025, formula 1 gives 1.35, and
                    // formulas 2 and 3 give 1.15 under a leader and 1.35 without one. Type 1003
                    // keeps its own factor.
                    return Term_s{k, 1, isReduced || isPrestress ? f.maxULS : std::max(f.maxULS, unreduced)};
                }
                // With 1.5 and a combination factor of 0.7, the leading action counts 1.5 and
                // another one 1.05.
                return Term_s{k, now.IsLeading(action) ? 1 : f.psi[0], f.maxULS};
            },
            .canRelieve = true};
}

Rule_s eurocodeService(int kind) {
    const bool isQuasiPermanent = kind == COMBINATION_SLS_QP;
    return {.factors = [=](const Case_s& now, const Action_s& action, const Factor_t& f) -> Answer_t {
                if (action.nature & lastingOnes) return Term_s{1, 1, f.maxSLS};
                // Quasi-permanent combinations have no leader, so all variable actions count by
                // the third factor.
                return Term_s{1, isQuasiPermanent ? f.psi[2] : now.IsLeading(action) ? 1 : f.psi[0], f.maxSLS};
            },
            .hasLeader = !isQuasiPermanent};
}

// With an accident each variable action leads in turn by its second factor, and the others follow
// by the third. With an earthquake none leads, so all of them take the third.
Rule_s eurocodeEvent(unsigned event) {
    return {.factors = [=](const Case_s& now, const Action_s& action, const Factor_t& f) -> Answer_t {
                if (action.nature & lastingOnes) return Term_s{};
                // A factor of 0 in the table would lose the event itself, so 1 is used.
                if (action.nature & events) return Term_s{1, 1, f.maxULS > 0 ? f.maxULS : 1};
                return Term_s{1, now.IsLeading(action) ? f.psi[1] : f.psi[2], 1};
            },
            .hasLeader = event == ACCIDENT,
            .event = event};
}

// --- British code: the factors depend on which actions come together.

Rule_s britishUltimate(double deadAlone) {
    // There is no leader: the natures present in the set decide the factors, so one run for each
    // set is enough.
    return {.factors = [=](const Case_s& now, const Action_s& action, const Factor_t& f) -> Answer_t {
                // Both crane directions together count as one kind. Live load with wind makes 2:
                // the dead load then takes its middle factor, live load and wind their smallest.
                const int kinds = now.Has(LIVE) + now.Has(WIND) + now.Has(crane);
                switch (action.nature) {
                    case DEAD:
                        if (now.relieving) return Term_s{1, 1, lasting(f.minULS)};
                        return Term_s{1, 1, !now.present && deadAlone > 0 ? deadAlone : kinds > 1 ? f.middleULS : f.maxULS};
                    case LIVE: return Term_s{1, 1, now.Has(WIND) ? f.minULS : now.Has(crane) ? f.middleULS : f.maxULS};
                    case WIND: return Term_s{1, 1, now.Has(LIVE | crane) ? f.minULS : f.maxULS};
                    case VERTICAL_CRANE:
                    case HORIZONTAL_CRANE: {
                        // A crane counts in full only if it acts in one of its two ways and
                        // without live load; wind overrides both cases.
                        const bool isAlone = !now.Has(LIVE) && !(now.Has(VERTICAL_CRANE) && now.Has(HORIZONTAL_CRANE));
                        return Term_s{1, 1, now.Has(WIND) ? f.minULS : isAlone ? f.maxULS : f.middleULS};
                    }
                    default: return Term_s{1, 1, f.maxULS};
                }
            },
            .hasLeader = false,
            .canRelieve = true};
}

// --- American codes. Their tables give the greatest and the smallest factor of an action; the combination factors lead from the smallest
// to those between: dead 0.9 × 1.34 = 1.2, live 0.5 × 2.0 = 1.0, snow 0.2 × 2.5 = 0.5.

struct American_s {
    // The options are what the variants of one code differ in. Each rule made from them holds a
    // copy.
    enum Code_e { AISC, UBC, IBC, ACI } code;
    bool isPublic = true;        // live loads beside others count 1.0, else 0.5
    bool holdsSnow = true;       // snow beside an earthquake counts 0.7, else 0.2
    bool isReducedWind = false;  // ACI: 1.3 in place of 1.6
    bool isServiceQuake = true;  // ACI: 1.4 in place of 1.0
    bool isConcrete = false;     // UBC: all of a combination with an earthquake by 1.1
};

// The leader's nature stands for the formula of the code, and the other actions get what that
// formula has for them. A combination that fits none is refused here rather than kept from being
// tried; its smaller sets come up by themselves.
Rule_s americanUltimate(const American_s& of, double deadAlone) {
    using enum American_s::Code_e;
    const bool addsAll = of.code == UBC;  // temperature, fluids, soil and ponding come to each combination
    // For AISC the table holds the factor between the two directly; for the others it is the
    // smallest factor times one of the combination factors.
    const auto middle = [of](const Factor_t& f, int i = 0) {
        return of.code == AISC ? Term_s{1, 1, f.minULS} : Term_s{1, f.psi[i], f.minULS};
    };
    const auto factors = [=](const Case_s& now, const Action_s& action, const Factor_t& f) -> Answer_t {
        const unsigned leader = now.Leader();
        // Compares natures, not actions: if one live load leads, all live loads in the set count
        // in full.
        const bool leads = leader == action.nature, isWindOrQuake = leader == WIND || leader == QUAKE;
        const unsigned others = TEMPERATURE | FLUIDS | SOIL | (addsAll ? RAIN : 0u);
        // Dead load works against wind or earthquake alone, with at most soil beside them. With
        // live load in the set there is no such case.
        if (now.relieving && (!isWindOrQuake || now.Has(~(leader | SOIL)))) return std::nullopt;  // 0.9 D + W, 0.9 D + E
        // Roof loads on their own don't stop them: temperature may lead beside snow, but not
        // beside live load or wind.
        if ((leader & others) && now.Has(~others & (LIVE | onRoof | WIND | QUAKE)) && !(now.Has(onRoof) && !now.Has(LIVE | WIND | QUAKE)))
            return std::nullopt;  // these lead only where no other can
        const Term_s most{1, 1, f.maxULS}, least{1, 1, f.minULS};
        switch (action.nature) {
            case DEAD:
                if (now.relieving) return Term_s{1, 1, lasting(f.minULS)};
                // True for dead load alone or with fluids only. AISC then has a factor of its own,
                // if the table gives one.
                if (!now.Has(~unsigned(FLUIDS))) return of.code == AISC && deadAlone > 0 ? Term_s{1, 1, deadAlone} : most;
                return of.code == AISC ? most : middle(f);
            case LIVE:
                if (leads) return most;
                // Roof load, live load and wind in one set are refused when the roof load leads;
                // the sets with only one of the other two pass.
                if (leader & onRoof && now.Has(WIND)) return std::nullopt;  // one of the two
                return of.isPublic ? middle(f) : least;
            case ROOF:
            case RAIN:
                if (action.nature == RAIN && addsAll) return most;
                if (leader == QUAKE) return std::nullopt;
                return leads ? most : least;
            case SNOW:
                // Beside an earthquake snow is reduced, by the table's smallest factor or by the
                // middle one, depending on the code and its options.
                if (leader == QUAKE) return of.code == ACI || !of.holdsSnow ? least : middle(f);
                return leads ? most : middle(f, of.code == ACI ? 0 : 1);
            case WIND:
                // Wind is refused here under leaders of other formulas, so with live load it
                // appears only where the wind itself or a roof load leads.
                if (leader == QUAKE || leader == LIVE || (leader & others)) return std::nullopt;
                if (!leads) return least;
                return of.isReducedWind ? middle(f) : most;
            case QUAKE:
                // An earthquake in the set has to lead, so sets with it survive only in the run
                // where it does.
                if (!leads) return std::nullopt;
                if (of.code == UBC || (of.code == ACI && !of.isServiceQuake)) return least;
                return most;
            case TEMPERATURE:
                if (!addsAll && (isWindOrQuake || (leader & onRoof))) return std::nullopt;
                return most;
            case SOIL:
                // Soil may stay beside wind or earthquake when the dead load is relieving, and is
                // then taken in full.
                if (!addsAll && ((isWindOrQuake && !now.relieving) || (leader & onRoof))) return std::nullopt;
                return most;
            case FLUIDS: return addsAll || !now.Has(~unsigned(FLUIDS)) ? most : least;
            default: return most;
        }
    };
    return {.factors = [=](const Case_s& now, const Action_s& action, const Factor_t& f) -> Answer_t {
                Answer_t answer = factors(now, action, f);
                // Multiplies each term, dead loads included, but leaves the other two factors as
                // the table gives them.
                if (answer && of.isConcrete && now.Leader() == QUAKE) answer->a = 1.1;
                return answer;
            },
            .canRelieve = true,
            .variable = ~(permanent | ACCIDENT),
            .oneOf = addsAll ? ROOF | SNOW : onRoof};
}

// --- French codes

Rule_s cm66Normal() {
    return {.factors = [](const Case_s& now, const Action_s& action, const Factor_t& f) -> Answer_t {
                // The count of kinds chooses the combination factor. Live load takes the first
                // with one other kind and the second with two; wind takes the second and third;
                // snow takes the second to fourth, as it is reduced even alone.
                const int kinds = now.Has(LIVE) + now.Has(WIND) + now.Has(SNOW);
                switch (action.nature) {
                    case DEAD: return Term_s{1, 1, now.relieving ? lasting(f.minULS) : f.maxULS};
                    case LIVE: return kinds < 2 ? Term_s{1, 1, f.maxULS} : Term_s{1, f.psi[kinds - 2], f.minULS};
                    case WIND: return kinds < 2 ? Term_s{1, 1, f.maxULS} : Term_s{1, f.psi[kinds - 1], f.minULS};
                    case SNOW: return Term_s{1, f.psi[kinds], kinds == 2 && now.Has(WIND) ? f.minULS : f.maxULS};
                    default: return Term_s{1, 1, f.maxULS};
                }
            },
            .hasLeader = false,
            .canRelieve = true};
}

// Refuses sets without wind or snow. Permanent loads count 1.0 here, and live load takes the
// smaller factor of the table.
Rule_s cm66Extreme() {
    return {.factors = [](const Case_s& now, const Action_s& action, const Factor_t& f) -> Answer_t {
                if (!now.Has(WIND | SNOW)) return std::nullopt;
                if (action.nature & permanent) return Term_s{};
                if (action.nature == WIND) return Term_s{1, f.psi[0], f.minULS};
                if (action.nature == SNOW) return Term_s{1, f.psi[0], now.Has(WIND) ? f.minULS : f.maxULS};
                return Term_s{1, 1, f.minULS};
            },
            .hasLeader = false,
            .needsVariable = true};
}

// Wind never acts with the earthquake, and snow comes by its smaller factor. All that is neither
// snow nor event counts 1.0, live load too.
Rule_s cm66Quake() {
    return {.factors = [](const Case_s&, const Action_s& action, const Factor_t& f) -> Answer_t {
                if (action.nature == WIND) return std::nullopt;
                if (action.nature == SNOW) return Term_s{1, 1, f.minULS};
                return action.nature & events ? Term_s{1, 1, f.maxULS} : Term_s{};
            },
            .hasLeader = false,
            .event = QUAKE};
}

Rule_s bael91(bool isUltimate, unsigned event) {
    return {
        .factors = [=](const Case_s& now, const Action_s& action, const Factor_t& f) -> Answer_t {
            // The same rule serves both limit states; only the columns of the table change.
            const double most = isUltimate ? f.maxULS : f.maxSLS, least = isUltimate ? f.minULS : f.minSLS;
            if (action.nature & permanent) return Term_s{1, 1, event ? 1 : now.relieving ? lasting(least) : most};
            if (action.nature & events) return Term_s{1, 1, f.maxULS};
            if (now.IsLeading(action)) return Term_s{1, 1, most};
            // With an event none leads, so all variable actions come here and take the smaller
            // service factor. Snow is reduced further unless there is wind.
            return Term_s{1, action.nature == SNOW && !now.Has(WIND) ? f.psi[0] : 1, event ? f.minSLS : least};  // with wind half the snow
        },
        .hasLeader = !event,
        .canRelieve = isUltimate && !event,
        .event = event};
}

// All actions come in full and at once, so no leader is needed. On request, snow beside wind takes
// its smaller factor.
Rule_s plainService(bool halvesSnow) {
    return {.factors = [=](const Case_s& now, const Action_s& action, const Factor_t& f) -> Answer_t {
                return Term_s{1, 1, halvesSnow && action.nature == SNOW && now.Has(WIND) ? f.minSLS : f.maxSLS};
            },
            .hasLeader = false};
}

std::optional<Rule_s> ruleOf(const vamCombinationGenerationParameters_t& parameters, std::span<const Factor_t> factors) {
    // Returns 0 for a type that is not in the table, which the rules take as not given.
    const auto most = [&](int type) {
        const auto found = std::ranges::find(factors, type, &Factor_t::type);
        return found == factors.end() ? 0.0 : found->maxULS;
    };
    const int kind = parameters.kind;
    const auto has = [&](int type) { return std::ranges::find(factors, type, &Factor_t::type) != factors.end(); };
    // The code is recognised by a type that its table contains, and the first match decides. A
    // kind that this code doesn't know gives no rule, even if a later table would have one.
    if (has(1002)) {
        if (kind == COMBINATION_ACC) return eurocodeEvent(ACCIDENT);
        if (kind == COMBINATION_EARTHQUAKE) return eurocodeEvent(QUAKE);
        if (kind == COMBINATION_ULS) return eurocodeUltimate(parameters, most(1025));
        if (kind == COMBINATION_SLS || kind == COMBINATION_SLS_RC || kind == COMBINATION_SLS_QP) return eurocodeService(kind);
        return std::nullopt;
    }
    if (has(6001)) {
        if (kind == COMBINATION_ULS || kind == COMBINATION_ULS_NL) return cm66Normal();
        if (kind == COMBINATION_ULS_EL) return cm66Extreme();
        if (kind == COMBINATION_ACC) return cm66Quake();
        if (kind == COMBINATION_SLS || kind == COMBINATION_SLS_D) return plainService(true);
        return std::nullopt;
    }
    if (has(7001)) {
        if (kind == COMBINATION_ULS || kind == COMBINATION_ULS_UL) return bael91(true, 0);
        if (kind == COMBINATION_ACC_UL) return bael91(true, events);
        if (kind == COMBINATION_SLS || kind == COMBINATION_SLS_NL) return bael91(false, 0);
        return std::nullopt;
    }
    if (kind == COMBINATION_SLS) return plainService(false);
    const double alone = most(5000);
    using enum American_s::Code_e;
    if (kind == COMBINATION_ULS) {  // what covers all cases of the code
        if (has(2002)) return britishUltimate(alone);
        if (has(3002)) return americanUltimate({.code = AISC, .isPublic = false}, alone);
        if (has(8001)) return americanUltimate({.code = UBC, .isConcrete = true}, alone);
        if (has(9001)) return americanUltimate({.code = IBC}, alone);
        if (has(9101)) return americanUltimate({.code = ACI}, alone);
    }
    // The eight kinds must follow one another, since the distance from the first is read as bits.
    // For 5 snow is held, live loads are public, and all is multiplied by 1.1.
    if (const int i = kind - COMBINATION_LFPSS; i >= 0 && i < 8 && has(8001))
        return americanUltimate({.code = UBC, .isPublic = !(i & 2), .holdsSnow = (i & 1) != 0, .isConcrete = i >= 4}, alone);
    if (const int i = kind - COMBINATION_LFPS; i >= 0 && i < 4 && has(9001))
        return americanUltimate({.code = IBC, .isPublic = !(i & 2), .holdsSnow = (i & 1) != 0}, alone);
    // Here the bits mean other things than above: 6 gives public live loads, reduced wind and the
    // service earthquake.
    if (const int i = kind - COMBINATION_ACITBL1; i >= 0 && i < 8 && has(9101))
        return americanUltimate({.code = ACI, .isPublic = !(i & 1), .isReducedWind = (i & 2) != 0, .isServiceQuake = (i & 4) != 0}, alone);
    return std::nullopt;
}

// --- Making them

class Maker_c {
public:
    Maker_c(int kind, std::vector<Action_s> actions) : kind(kind), actions(std::move(actions)) {}

    // Tries each allowed set, with each leader and with dead loads at both factors. Returns false
    // if a limit stopped the search; what was made until then stays.
    bool Make(const Rule_s& rule) {
        const bool hasSpecial = std::ranges::any_of(actions, [](const Action_s& a) { return a.nature == SPECIAL; });
        std::vector<const Action_s*> variable;
        // An action that is neither permanent nor variable for this rule can come in only as the
        // event.
        for (const Action_s& action : actions)
            if (!(action.nature & permanent) && action.nature & rule.variable) variable.push_back(&action);
        const auto take = [&](const std::vector<const Action_s*>& chosen) {
            // Say a vertical load is bound to pushes to the left and to the right that take turns.
            // With the left push it is whole, since that excludes the right one; without either it
            // is torn and the set is dropped.
            const auto isTorn = [&](const Action_s* action) {  // from one that it always acts with
                return action->bound && std::ranges::any_of(variable, [&](const Action_s* other) {
                           return other->bound == action->bound && !std::ranges::count(chosen, other) &&
                                  std::ranges::none_of(chosen, [&](const Action_s* instead) {
                                      return instead->bound == other->bound && Exclude(rule, *instead, *other);
                                  });
                       });
            };
            if (std::ranges::any_of(chosen, isTorn)) return;
            Case_s now;
            for (const Action_s* action : chosen) now.present |= action->nature;
            // The event was put in before the search began, so it stands at the front.
            const size_t first = rule.event ? 1 : 0;  // the event comes first, and never leads
            std::vector<const Action_s*> leaders(chosen.begin() + static_cast<std::ptrdiff_t>(first), chosen.end());
            std::erase_if(leaders, [](const Action_s* action) { return action->nature == SWAY; });
            if (rule.needsVariable && leaders.empty()) return;
            // One run without a leader stands for rules that have none and for sets in which
            // nothing could lead. An empty list would make no combination, and dead load alone
            // would be lost.
            if (!rule.hasLeader || leaders.empty()) leaders = {nullptr};
            if (isPaired) leaders = {nullptr};
            for (const Action_s* leader : leaders)
                for (const bool relieving : {false, true}) {
                    // Dead load alone has nothing to work against, and a pair needs its relieving
                    // case just once.
                    if (relieving && (!rule.canRelieve || isPaired || chosen.empty())) continue;
                    for (const bool withoutSpecial : {false, true}) {
                        if (withoutSpecial && !hasSpecial) continue;
                        now.leading = leader;
                        now.relieving = relieving;
                        now.withoutSpecial = withoutSpecial;
                        Keep(rule, now, chosen);
                    }
                }
        };
        std::vector<const Action_s*> chosen;
        if (!rule.event) return Choose(rule, variable, 0, chosen, take);
        // Each event starts a search of its own, so two of them don't meet in one combination.
        for (const Action_s& event : actions) {
            if (!(event.nature & rule.event)) continue;
            chosen = {&event};
            if (!Choose(rule, variable, 0, chosen, take)) return false;
        }
        return true;
    }
    // Call it after Make on the same object: the mode is not reset, and combinations that are
    // known from the first pass are not made again.
    bool MakeWithoutLeader(const Rule_s& rule) {
        isPaired = true;
        return Make(rule);
    }
    // Gives each group a combination with all factors 1. No rule is asked, and groups bound
    // together are separated.
    void MakeEachAlone() {
        for (const Action_s& action : actions)
            for (const Action_s::Group_s& group : action.groups) {
                LoadCombination_c alone;
                alone.kind = kind;
                alone.SetFactors(group.id, 1, 1, 1);
                made.push_back(std::move(alone));
            }
    }
    std::vector<LoadCombination_c> made;

private:
    // Tells whether two actions can't be in one set. The order of the tests matters: for bound
    // actions the turn alone decides, so that neither opposite directions nor equal
    // incompatibility numbers tear them apart.
    static bool Exclude(const Rule_s& rule, const Action_s& a, const Action_s& b) {
        // Directions d and d + 3 are opposite: 1 faces 4, and 4 faces 1. Zero means no direction
        // and faces nothing.
        const auto faces = [&](int direction) {
            return direction && (b.directions.contains(direction + 3) || (direction > 3 && b.directions.contains(direction - 3)));
        };
        // Two snow loads may still act together; only different natures of this group shut each
        // other out.
        if (a.nature & rule.oneOf && b.nature & rule.oneOf && a.nature != b.nature) return true;
        if (a.bound && a.bound == b.bound) return a.turn && a.turn == b.turn;
        const bool areOpposite = a.nature == b.nature && a.nature & (WIND | QUAKE | SWAY) && std::ranges::any_of(a.directions, faces);
        return areOpposite || std::ranges::any_of(a.excludes, [&](int number) { return b.excludes.contains(number); });
    }
    // Goes through the sets by leaving out each action first and then taking it in, so the empty
    // set comes first and three actions give up to eight sets. False ends the whole search, while
    // true only means that this branch is done.
    template <class Take>
    bool Choose(const Rule_s& rule, const std::vector<const Action_s*>& from, size_t i, std::vector<const Action_s*>& chosen,
                const Take& take) {
        // Rules may refuse nearly all sets, so the number made would not stop the search by
        // itself: 20 independent actions already give over a million sets.
        constexpr size_t mostTried = 500'000;
        if (made.size() > mostCombinations || tried > mostTried) return false;
        if (i == from.size()) {
            ++tried;
            take(chosen);
            return made.size() <= mostCombinations;
        }
        if (!Choose(rule, from, i + 1, chosen, take)) return false;
        // One pair that can't act together rules out all larger sets with it, so the branch is cut
        // here.
        if (std::ranges::any_of(chosen, [&](const Action_s* other) { return Exclude(rule, *from[i], *other); })) return true;
        chosen.push_back(from[i]);
        const bool isDone = Choose(rule, from, i + 1, chosen, take);
        // Callers go on with the same list and need it as it was.
        chosen.pop_back();
        return isDone;
    }
    void Keep(const Rule_s& rule, const Case_s& now, const std::vector<const Action_s*>& chosen) {
        LoadCombination_c combination;
        combination.kind = kind;
        std::vector<std::pair<int, long>> key;
        for (const Action_s& action : actions) {
            // Permanent loads are in each combination, whether chosen or not.
            if (!(action.nature & permanent) && !std::ranges::count(chosen, &action)) continue;
            for (const auto& [id, factor] : action.groups) {
                const Answer_t term = rule.factors(now, action, *factor);
                // One refused group drops the combination, even if others have been given factors
                // already.
                if (!term) return;
                const double product = term->a * term->b * term->c;
                // A group that counts nothing is left out, which can make a set equal to a smaller
                // one.
                if (std::abs(product) < 1e-9) continue;
                combination.SetFactors(id, term->a, term->b, term->c);
                // Combinations are equal if their products agree to six decimals, however these
                // are split into factors. The one made first stays.
                key.emplace_back(id, std::lround(product * 1e6));
            }
        }
        std::ranges::sort(combination.entries, {}, &CombinationEntry_s::group);
        std::ranges::sort(key);
        if (!key.empty() && known.insert(std::move(key)).second) made.push_back(std::move(combination));
    }

    int kind;
    // The sets and the leaders point into this list, so it may not grow or be sorted after the
    // constructor.
    std::vector<Action_s> actions;
    bool isPaired = false;  // the second half of a pair, in which none leads
    std::set<std::vector<std::pair<int, long>>> known;
    size_t tried = 0;
};

}  // namespace

// Type 1003 has the nature of a dead load but is not counted as one here.
bool isDeadLoadType(int type) { return type != 1003 && natureOf(type) == DEAD; }

// Returns a pointer into the given table, or null if it has no factors for the type.
const vamCombinationFactor_t* factorOfType(std::span<const vamCombinationFactor_t> factors, int type) {
    // Two names for dead loads, and earthquakes that share their factors
    constexpr std::pair<int, int> same[] = {{2001, 2002}, {3001, 3002}, {1019, 5001}, {3008, 5001}};
    const auto other = std::ranges::find(same, type, &std::pair<int, int>::first);
    const auto found = std::ranges::find(factors, other == std::end(same) ? type : other->second, &Factor_t::type);
    // A type with a substitute needs its own code's table: 1019 takes the factors of 5001 only if
    // 1002 is there, too, and 3008 only with 3002.
    const bool isOwn = other == std::end(same) || std::ranges::find(factors, type / 1000 * 1000 + 2, &Factor_t::type) != factors.end();
    return found == factors.end() || !isOwn ? nullptr : &*found;
}

// Replaces what made held before. False means that a limit was reached and made is only a part. A
// kind without a rule gives an empty list and true.
bool makeCombinations(const vamCombinationGenerationParameters_t& parameters, std::span<const vamCombinationFactor_t> factors,
                      const std::vector<CombinedGroup_s>& groups, std::vector<LoadCombination_c>& made) {
    std::vector<Action_s> actions;
    const auto isVariable = [](const LoadGroup_s& group) { return !(natureOf(group.type) & permanent); };
    // A number that all groups bound together have keeps them from others. Where only some have it, or no others do, these take turns:
    // a crane pushes to the left or to the right.
    const auto takesTurns = [&](const LoadGroup_s& group) {
        if (group.incompatible <= 0 || natureOf(group.type) & events) return false;
        // The group counts itself in the first two. If two of three bound groups share a number,
        // they take turns. If all three do, they take turns only when no group outside has it.
        int bound = 0, alike = 0, others = 0;
        for (const auto& [id, other] : groups) {
            const bool isBound = other.compatible == group.compatible && isVariable(other),
                       isAlike = other.incompatible == group.incompatible;
            bound += isBound;
            alike += isBound && isAlike;
            others += !isBound && isAlike;
        }
        return alike > 1 && (alike < bound || !others);
    };
    std::map<std::tuple<int, unsigned, int>, size_t> together;  // compatibility number, and the group if it takes turns → action
    for (const auto& [id, group] : groups) {
        const Factor_t* const factor = factorOfType(factors, group.type);
        // Groups without factors are left out of all combinations.
        if (!factor) continue;
        const unsigned nature = natureOf(group.type);
        const bool isBound = group.compatible > 0 && isVariable(group), isInTurn = isBound && takesTurns(group);
        // The id gives a group that takes turns an action of its own; the others with the same
        // number and nature share one.
        const std::tuple key(group.compatible, nature, isInTurn ? id : 0);
        const auto known = isBound ? together.find(key) : together.end();
        // An index equal to the size means that a new action is to be added.
        const size_t index = known == together.end() ? actions.size() : known->second;
        if (index == actions.size())
            actions.push_back({{}, nature, group.direction, isBound ? group.compatible : 0, isInTurn ? group.incompatible : 0, {}, {}});
        if (isBound) together[key] = index;
        actions[index].groups.push_back({id, factor});
        // The action keeps the direction of its first group, while this set has those of all,
        // which the test for opposite ones needs.
        actions[index].directions.insert(group.direction);
        if (group.incompatible > 0) actions[index].excludes.insert(group.incompatible);
    }
    Maker_c maker(parameters.kind, std::move(actions));
    bool isComplete = true;
    if (parameters.kind == COMBINATION_LG) {
        maker.MakeEachAlone();
    } else if (const std::optional<Rule_s> rule = ruleOf(parameters, factors)) {
        isComplete = maker.Make(*rule);
        // Formula 2 needs each set twice: with a leader and reduced permanent loads, and with all
        // variable actions reduced and the permanent loads in full. If the first pass was stopped,
        // the second is not begun.
        const bool hasPair = parameters.kind == COMBINATION_ULS && parameters.formula == 2 && factorOfType(factors, 1002);
        if (hasPair) isComplete = isComplete && maker.MakeWithoutLeader(*rule);
    }
    made = std::move(maker.made);
    return isComplete;
}

}  // namespace analysis

/*
 * Turns the centre line of a reinforcing bar into legs, bends and twists, and tells from them the
 * bar's shape code and dimensions. MakeBarShape produces the BarShape_s that the queries take.
 * ShapeCode and Evaluate walk the rule files in the order they were added, reading the bar from
 * whichever end fits, and fall back on the built-in evaluator if that is switched on and no file
 * has settled the answer. Files and switch live in one container that these queries share, so what
 * was loaded before a query decides its result. Angles are in degrees, except inside the joining
 * of spirals.
 */
#include "bendra/rebar_shapes.h"

#include <tinyxml2.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <filesystem>
#include <numbers>
#include <numeric>
#include <sstream>
#include <stdexcept>
#include <tuple>
#include <utility>

#include "expression/expression.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"

using bendra::BarShape_s;

namespace {

constexpr double degree = std::numbers::pi / 180;

struct Condition_s {  // of one angle or twist
    bool any = false;
    bool isToSameSide = false;  // as the first bend, by any angle
    double value = 0;
};

// Order within a shape matters: a formula may use the rounded result of a value above it, but not
// of one below.
struct Value_s {
    std::string name;
    expression::Expression_c formula;
    double round = 0;
};

struct Shape_s {
    std::string code;
    size_t legs = 1;
    std::vector<Condition_s> angles, twists;  // empty: any
    std::vector<Condition_s> withinHooks;     // legs by their number: hooks that are bent in two have nothing straight there
    double tolerance = 1;
    std::optional<double> turn;  // of all bends together: 0 when the last leg runs as the first one does
    bool isRound = false;        // nothing of it is straight
    bool isSpiral = false;
    std::vector<Value_s> values;
};

// Time and size are those seen at the last attempt to read, even a failed one, while shapes and
// others stem from the last successful one.
struct RuleFile_s {
    std::string path;
    std::filesystem::file_time_type time;
    uintmax_t size = 0;
    std::vector<Shape_s> shapes;
    std::string others;  // the code of all that none of them fits, which have their sides in order; empty: the next file knows them
};

struct Container_s {
    std::vector<RuleFile_s> files;
    bool builtIn = false;
};
Container_s& container() {
    static Container_s instance;
    return instance;
}

// Twists keep their values, since they carry no sign. Angles {90, -45} turn into {-45, 90} and
// then, with the signs flipped, into {45, -90}: the first bend is positive again, as the rules
// expect.
BarShape_s reversed(BarShape_s bar) {
    std::ranges::reverse(bar.legs);
    std::ranges::reverse(bar.angles);
    std::ranges::reverse(bar.twists);
    std::ranges::reverse(bar.radii);
    std::swap(bar.startHook, bar.endHook);
    if (!bar.angles.empty() && bar.angles[0] < 0)  // seen from the other side, the first bend turns left again
        for (double& angle : bar.angles) angle = -angle;
    return bar;
}

bool isHoop(const BarShape_s& bar) { return bendra::IsArc(bar) && std::fabs(bar.angles[0]) > 359; }

// Radii are those of the inner face, so the centre line runs half a diameter further out. Legs of
// 200 and 300 with one bend of 90 degrees, radius 20 and diameter 10 give 500 + 25 * pi / 2 =
// 539.3. A spiral is unrolled instead: one turn is the hypotenuse of its circumference and its
// rise, times the number of turns.
double lengthOf(const BarShape_s& bar) {  // of the centre line
    if (bar.rise > 0) return bar.angles[0] / 360 * std::hypot((2 * bar.radii[0] + bar.diameter) * std::numbers::pi, bar.rise);
    double length = 0;
    for (const double leg : bar.legs) length += leg;
    for (size_t i = 0; i < bar.angles.size(); ++i) length += (bar.radii[i] + bar.diameter / 2) * std::fabs(bar.angles[i]) * degree;
    return length;
}

// Rule files

std::vector<Condition_s> conditions(const char* text) {
    std::vector<Condition_s> list;
    std::istringstream words(text ? text : "");
    for (std::string word; words >> word;) {
        Condition_s c{word == "*" || word == "+", word == "+", 0};
        // For "*" and "+" the parse fails and leaves the value at 0, which the check below lets
        // pass for these two words. Text behind a number, as in "90x", is refused because parsing
        // must end at the word's end.
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), c.value);
        if (!c.any && (error != std::errc() || end != word.data() + word.size())) throw std::runtime_error("\"" + word + "\" is no number");
        list.push_back(c);
    }
    return list;
}

class Names_c : public expression::Names_i {  // what the formulas of a shape may speak of
public:
    // Keeps a reference, so the bar must outlive this object.
    explicit Names_c(const BarShape_s& bar) : bar(bar) {}
    std::optional<expression::Value_t> Get(const std::string& name) override {
        // Values worked out earlier come first, so one that is named like a built-in name, say D,
        // hides it for the formulas after it.
        for (const auto& [known, value] : named)
            if (known == name) return value;
        if (name == "D") return bar.diameter;
        if (name == "W") return bar.weightPerMetre;
        if (name == "N") return double(bar.legs.size());
        if (name == "P") return bar.rise;
        size_t number = 0;
        const auto [end, error] = std::from_chars(name.data() + 1, name.data() + name.size(), number);
        if (error != std::errc() || end != name.data() + name.size()) return {};
        const std::vector<double>* list = name[0] == 'L'   ? &bar.legs
                                          : name[0] == 'A' ? &bar.angles
                                          : name[0] == 'T' ? &bar.twists
                                          : name[0] == 'R' ? &bar.radii
                                                           : nullptr;
        // Numbers start at 1: L1 is the first leg. In a bar of three legs L0 and L4 are unknown
        // names rather than zeros, which is how readShape finds a formula that reaches beyond its
        // shape.
        if (!list || !number || number > list->size()) return {};
        return (*list)[number - 1];
    }
    std::vector<std::pair<std::string, double>> named;

private:
    const BarShape_s& bar;
};

Shape_s readShape(const tinyxml2::XMLElement& element) {
    Shape_s shape;
    const char* code = element.Attribute("code");
    const tinyxml2::XMLElement* match = element.FirstChildElement("Match");
    if (!code || !match) throw std::runtime_error("a shape without code or match");
    shape.code = code;
    // A missing or unreadable attribute gives 0 and is refused here; the trial bar below relies on
    // at least one leg for its legs - 1 bends.
    const int legs = match->IntAttribute("legs");
    if (legs < 1 || legs > 1000) throw std::runtime_error("shape " + shape.code + " has no number of legs");
    shape.legs = size_t(legs);
    shape.angles = conditions(match->Attribute("angles"));
    shape.twists = conditions(match->Attribute("twists"));
    shape.withinHooks = conditions(match->Attribute("withinHooks"));
    // The numbers become indices into the legs in matching, so they must lie within 1 and the leg
    // count. The negated test also turns away NaN, and "*" or "+", whose value is 0.
    for (const Condition_s& leg : shape.withinHooks)
        if (!(leg.value >= 1 && leg.value <= double(legs)))
            throw std::runtime_error("shape " + shape.code + " has no such leg in its hooks");
    shape.tolerance = match->DoubleAttribute("tolerance", 1);
    // Presence is asked separately because 0 is a real demand: bends of 90 and -90 add up to it,
    // while a shape without the attribute takes any sum.
    if (match->Attribute("turn")) shape.turn = match->DoubleAttribute("turn");
    shape.isRound = match->BoolAttribute("round");
    shape.isSpiral = match->BoolAttribute("spiral");

    BarShape_s trial;  // a bar of that shape, so that a formula with an unknown name shows at once
    trial.legs.resize(shape.legs, 1);
    trial.angles.resize(shape.legs - 1, 90);
    trial.radii.resize(shape.legs - 1, 1);
    trial.twists.resize(shape.legs > 2 ? shape.legs - 2 : 0, 0);
    Names_c names(trial);
    for (const auto* value = element.FirstChildElement("Value"); value; value = value->NextSiblingElement("Value")) {
        const char *name = value->Attribute("name"), *formula = value->Attribute("formula");
        if (!name || !formula) throw std::runtime_error("a value without name or formula in shape " + shape.code);
        std::string error, unknown;
        const auto parsed = expression::Expression_c::Parse(formula, &error, expression::Degrees);
        if (!parsed) throw std::runtime_error(shape.code + " " + name + ": " + error);
        names.named.emplace_back(name, expression::Number(parsed->Evaluate(&names, &unknown)));
        if (!unknown.empty()) throw std::runtime_error(shape.code + " " + name + ": unknown name " + unknown);
        shape.values.push_back({name, *parsed, value->DoubleAttribute("round")});
    }
    return shape;
}

// Time and size; neither when the file can't be read.
std::pair<std::filesystem::file_time_type, uintmax_t> stateOf(const std::string& path) {
    std::error_code failed;
    const auto time = std::filesystem::last_write_time(path, failed);
    const uintmax_t size = failed ? 0 : std::filesystem::file_size(path, failed);
    if (failed) return {};
    return {time, size};
}

bool readRules(RuleFile_s& file) {  // false, with the reason in the log, and the rules as they were
    // Recorded before loading, so that a change made during the load shows as a difference at the
    // next update. It is also kept when reading fails, which stops UpdateRebarShapeEvaluators from
    // trying the same broken file again until it changes.
    std::tie(file.time, file.size) = stateOf(file.path);
    const bool failed = !file.size;
    try {
        tinyxml2::XMLDocument document;
        if (failed || document.LoadFile(file.path.c_str()) != tinyxml2::XML_SUCCESS)
            throw std::runtime_error(failed ? "cannot be read" : "line " + std::to_string(document.ErrorLineNum()) + " is not well-formed");
        const tinyxml2::XMLElement* root = document.FirstChildElement("RebarShapeRules");
        if (!root || root->IntAttribute("version") != 1) throw std::runtime_error("holds no shape rules of version 1");
        // Collected on the side and moved in once each shape has been read; an exception from a
        // later shape thus leaves the former rules in force.
        std::vector<Shape_s> shapes;
        for (const auto* element = root->FirstChildElement("Shape"); element; element = element->NextSiblingElement("Shape"))
            shapes.push_back(readShape(*element));
        file.shapes = std::move(shapes);
        const tinyxml2::XMLElement* others = root->FirstChildElement("Others");
        const char* code = others ? others->Attribute("code") : nullptr;
        file.others = code ? code : "";
    } catch (const std::exception& e) {
        logText(2, "Error: rebar shape rules " + file.path + ": " + e.what() + "\n");
        return false;
    }
    return true;
}

// No conditions fit any bar, and a single one is applied to each value; otherwise the counts must
// agree. The sign counts: a wanted 90 doesn't fit -90, and "+" refuses negative values while "*"
// takes both.
bool fits(const std::vector<Condition_s>& wanted, const std::vector<double>& values, double tolerance) {  // one value stands for all
    if (wanted.empty()) return true;
    if (wanted.size() != values.size() && wanted.size() != 1) return false;
    for (size_t i = 0; i < values.size(); ++i) {
        const Condition_s& c = wanted[wanted.size() == 1 ? 0 : i];
        if (c.any ? c.isToSameSide && values[i] < 0 : std::fabs(c.value - values[i]) > tolerance) return false;
    }
    return true;
}

// Which end comes first: that with the longer leg, or with the longer one behind it where these are equal but for their last digits.
bool isLongerFromStart(const BarShape_s& a, const BarShape_s& b) {
    // Compared in the order legs, angles, radii, and the first difference above this limit
    // decides. Legs of 300.05 and 300 count as equal, so that rounding in the coordinates can't
    // turn the bar around.
    constexpr double same = 0.1;
    for (const auto list : {&BarShape_s::legs, &BarShape_s::angles, &BarShape_s::radii})
        for (size_t i = 0; i < (a.*list).size(); ++i)
            if (const double more = (a.*list)[i] - (b.*list)[i]; std::fabs(more) > same) return more > 0;
    return false;
}

// The bar as the shape reads it, from the end that fits; from the longer first leg when both do.
std::optional<BarShape_s> matching(const Shape_s& shape, const BarShape_s& bar) {
    const auto turnsAsFar = [&](const BarShape_s& b) {
        return !shape.turn || std::fabs(std::accumulate(b.angles.begin(), b.angles.end(), 0.0) - *shape.turn) <= shape.tolerance;
    };
    const auto matches = [&](const BarShape_s& b) {
        return b.legs.size() == shape.legs && fits(shape.angles, b.angles, shape.tolerance) && turnsAsFar(b) &&
               fits(shape.twists, b.twists, shape.tolerance) && shape.isSpiral == (b.rise > 0) && (!shape.isRound || bendra::IsArc(b)) &&
               std::ranges::all_of(shape.withinHooks,
                                   [&](const Condition_s& leg) { return std::fabs(b.legs[size_t(leg.value) - 1]) < 0.5; });
    };
    // For a shape that takes both directions, legs {200, 500} come back as {500, 200}, since the
    // reversed bar leads by 300 at its first leg. When neither end leads, the bar keeps its own
    // direction. Leg numbers in withinHooks count from the end being tried.
    const BarShape_s back = reversed(bar);
    const bool forward = matches(bar), backward = matches(back);
    if (backward && (!forward || isLongerFromStart(back, bar))) return back;
    if (forward) return bar;
    return {};
}

bool isLetter(std::string_view quantity) {  // of a side: DIM_A to DIM_K
    return quantity.size() == 5 && quantity.starts_with("DIM_") && quantity[4] >= 'A' && quantity[4] <= 'K';
}

// Evaluates the shape's values in order until the wanted one is reached. The bar must be the one
// that matching returned, as L1 in a formula means the first leg in that direction.
std::optional<double> valueOf(const Shape_s& shape, const BarShape_s& bar, std::string_view quantity) {
    Names_c names(bar);
    bool hasLetters = false;
    for (const Value_s& value : shape.values) {
        double number = expression::Number(value.formula.Evaluate(&names));
        // Rounds to the nearest multiple: 237 with a step of 5 gives 47.4, then 47, then 235.
        // Later formulas work with the 235.
        if (value.round > 0) number = std::round(number / value.round) * value.round;
        if (value.name == quantity) return number;
        names.named.emplace_back(value.name, number);
        hasLetters |= isLetter(value.name);
    }
    // Empty would send Evaluate on to the next file. A shape that names some sides by letter
    // therefore answers for the remaining letters as well, with 0, while other quantities such as
    // WEIGHT are still passed on.
    if (hasLetters && isLetter(quantity)) return 0;  // the next evaluator gives them to other sides
    return {};
}

// The built-in evaluator

// Does it go around, and not only back at its ends? Hooks of 180 degrees are bent in two, with nothing straight between.
bool isClosed(const BarShape_s& bar) {
    const auto isHook = [&](size_t bend) { return std::fabs(bar.legs[bend + 1]) < 0.5 && std::fabs(bar.angles[bend]) > 45.1; };
    // Needs at least two bends, or last - 1 wraps around; builtInShape calls it with four or more,
    // and all of them positive.
    const size_t last = bar.angles.size() - 1;
    double turn = 0, hooks = 0;
    for (const double angle : bar.angles) turn += angle;
    if (isHook(0)) hooks += bar.angles[0] + bar.angles[1];
    if (isHook(last - 1)) hooks += bar.angles[last - 1] + bar.angles[last];
    // Four corners of 90 turn by 360 without hooks: closed. A straight bar with a hook of 90 + 90
    // at both ends also turns by 360, but the hooks account for all of it and 0 remains: open.
    // Three corners of 90 between two such hooks leave 270, just enough.
    return turn > 359 && turn - hooks > 269;
}

// Rise and twist are tested first, because the letters after them count bends and sides as if the
// bar lay in one plane. A bar without legs has no bends either and comes out as "A"; ShapeCode
// keeps such bars away, InternalShape doesn't.
std::string builtInShape(const BarShape_s& bar) {
    if (bar.rise > 0) return "O";
    if (std::ranges::any_of(bar.twists, [](double twist) { return std::fabs(twist) > 1; })) return "Z";
    const bool oneSide = std::ranges::all_of(bar.angles, [](double angle) { return angle > 0; });
    switch (bar.angles.size()) {
        case 0: return "A";
        case 1: return isHoop(bar) ? "G" : "B";
        case 2: return oneSide ? "C" : "D";
        case 3: return oneSide ? "E" : "F";
        default: return oneSide && isClosed(bar) ? "G" : "H";  // G: a closed stirrup, or a hoop
    }
}

std::pair<double, double> sizeInPlane(const BarShape_s& bar) {  // over the bar's faces, along its longest leg and square to it
    const size_t longest = size_t(std::ranges::max_element(bar.legs) - bar.legs.begin());
    // Start turned back by the bends before the longest leg, so that this leg runs along x. For
    // legs {200, 500} with a bend of 90 the walk starts at -90 and the second leg has heading 0.
    // Twists play no part.
    double heading = 0;
    for (size_t i = 0; i < longest; ++i) heading -= bar.angles[i];
    double x = 0, y = 0, low[2] = {0, 0}, high[2] = {0, 0};
    const auto go = [&](double length) {  // the ends are cut square
        const double alongX = std::cos(heading * degree), alongY = std::sin(heading * degree);
        for (const double way : {0.0, length})
            for (const double side : {-bar.diameter / 2, bar.diameter / 2}) {
                const double face[2] = {x + way * alongX - side * alongY, y + way * alongY + side * alongX};
                for (const int i : {0, 1}) {
                    low[i] = std::min(low[i], face[i]);
                    high[i] = std::max(high[i], face[i]);
                }
            }
        x += length * alongX;
        y += length * alongY;
    };
    for (size_t i = 0; i < bar.legs.size(); ++i) {
        go(bar.legs[i]);
        if (i == bar.angles.size()) break;
        // 90 degrees make 18 chords of 5. Heading moves by half a step before and after each
        // chord, since a chord points midway between the tangents at its ends; its length is 2 * r
        // * sin(step / 2) on the centre line.
        const int steps = std::max(1, int(std::fabs(bar.angles[i]) / 5));  // the bend in chords
        const double step = bar.angles[i] / steps;
        for (int k = 0; k < steps; ++k) {
            heading += step / 2;
            go(2 * (bar.radii[i] + bar.diameter / 2) * std::sin(std::fabs(step) / 2 * degree));
            heading += step / 2;
        }
    }
    return {high[0] - low[0], high[1] - low[1]};
}

// Empty means that the quantity is not known here, whereas 0 means that it is known but this bar
// has no such side or bend. DIM_L, DIM_R, DIM_X and DIM_Y must be answered before the letters,
// which end at K.
std::optional<double> builtInValue(const BarShape_s& bar, std::string_view quantity) {
    if (quantity == "DIM_L") return lengthOf(bar);
    // The division turns millimetres into metres.
    if (quantity == "WEIGHT") return lengthOf(bar) / 1000 * bar.weightPerMetre;
    if (quantity == "DIM_R") return bar.radii.empty() ? 0 : *std::ranges::max_element(bar.radii);
    if (quantity == "DIM_X") return sizeInPlane(bar).first;
    if (quantity == "DIM_Y") return sizeInPlane(bar).second;
    if (quantity.size() != 5) return {};
    const char letter = quantity[4];
    if (quantity.starts_with("ANG_") && letter >= 'S' && letter <= 'U') {
        // S, T and U stand for the first three bends; the sign, which tells the side, is dropped.
        const size_t i = size_t(letter - 'S');
        return i < bar.angles.size() ? std::fabs(bar.angles[i]) : 0;
    }
    if (!quantity.starts_with("DIM_") || letter < 'A' || letter > 'K') return {};
    const size_t leg = size_t(letter - 'A');
    if (bar.rise > 0) {  // its outer diameter, how far it climbs in a turn, and how many these are
        const double values[] = {2 * (bar.radii[0] + bar.diameter), bar.rise, bar.angles[0] / 360};
        return leg < std::size(values) ? values[leg] : 0;
    }
    if (leg >= bar.legs.size()) return 0;
    if (isHoop(bar)) {  // its outer diameter, and how far its ends lap
        // The part of the length beyond one full turn: 2000 at 400 degrees gives 2000 * (1 - 0.9)
        // = 200. From 359 to 360 degrees it would be negative and is held at 0.
        const double lap = lengthOf(bar) * (1 - 360 / std::fabs(bar.angles[0]));
        return leg ? std::max(lap, 0.0) : 2 * (bar.radii[0] + bar.diameter);
    }
    if (bendra::IsArc(bar)) return leg ? 0 : lengthOf(bar);
    double outer = bar.legs[leg];  // up to where the outer faces of neighbouring legs meet, or the bend's outermost point
    const auto add = [&](size_t bend) {
        // At 90 degrees with radius 20 and diameter 10 this adds 30, so a straight part of 200
        // between two such bends measures 260. Beyond 90 the outer faces would meet ever further
        // away, at 180 nowhere; held at 90, the sum ends at the bend's outermost point instead.
        const double angle = std::min(std::fabs(bar.angles[bend]), 90.0);
        outer += (bar.radii[bend] + bar.diameter) * std::tan(angle / 2 * degree);
    };
    if (leg > 0) add(leg - 1);
    if (leg < bar.angles.size()) add(leg);
    return outer;
}

// Arcs come as bends of up to 45 degrees with nothing straight between them. Those of a hook that is bent in two are sharper: it is one
// bend where the bar has no others.
void joinArcs(BarShape_s& bar) {
    // A copy, because the sums grow in bar.angles while the test for gentleness must see the
    // single bends. With three of 30, the last two become 60 and then all three 90; judged by its
    // sum, the 60 would stop the joining.
    const std::vector<double> each = bar.angles;
    const auto at = [](auto& list, size_t i) { return list.begin() + ptrdiff_t(i); };
    const bool isHook = each.size() == 2 && std::fabs(each[0] + each[1]) < 180.1;
    // From the back, so that erasing leaves the lower indices valid. Joining bends i - 1 and i
    // drops the leg between them, i, and their twist, i - 1, which keeps one leg more than bends
    // and one twist fewer. Opposite signs, a straight part, a twist or unequal radii keep them
    // apart.
    for (size_t i = each.size(); i-- > 1;) {
        const bool isGentle = std::max(std::fabs(each[i - 1]), std::fabs(each[i])) < 45.1;
        if ((!isGentle && !isHook) || each[i - 1] * each[i] < 0 || std::fabs(bar.legs[i]) > 0.01 || bar.twists[i - 1] != 0 ||
            std::fabs(bar.radii[i - 1] - bar.radii[i]) > 0.01)
            continue;
        bar.angles[i - 1] += bar.angles[i];
        bar.angles.erase(at(bar.angles, i));
        bar.radii.erase(at(bar.radii, i));
        bar.legs.erase(at(bar.legs, i));
        bar.twists.erase(at(bar.twists, i - 1));
    }
}

// A round spiral comes as gentle bends that climb: seen along its axis they make a circle, once around for each turn.
void joinSpiral(BarShape_s& bar, std::span<const Vector_c> axis) {
    using namespace geometry;
    Vector_c around;
    // The sum of the cross products points along the axis by the sense of turning, so orienting up
    // by it makes the turns positive for left-hand and right-hand spirals alike.
    for (size_t i = 2; i < axis.size(); ++i) around += Cross(axis[i - 1] - axis[i - 2], axis[i] - axis[i - 1]);
    const Vector_c way = axis.back() - axis.front();  // after whole turns it ends where it began
    const Vector_c up = Normalised(Dot(way, around) < 0 ? -way : way);
    const double radius = bar.radii[0] + bar.diameter / 2;
    const auto flat = [&](size_t leg) {
        const Vector_c way = axis[leg + 1] - axis[leg];
        return way - up * Dot(way, up);
    };
    double turn = 0, before = 0;     // in radians; what the last bend takes of its next leg
    double rise = 0, lastAngle = 0;  // for each radian; turns at the ends may climb less
    for (size_t i = 0; i < bar.angles.size(); ++i) {
        const Vector_c in = flat(i), out = flat(i + 1);
        const double angle = std::atan2(Dot(Cross(in, out), up), Dot(in, out)), tangent = radius * std::tan(angle / 2);
        if (!(angle > 0 && angle < 45.1 * degree) || std::fabs(bar.radii[i] - bar.radii[0]) > 0.01) return;
        // Seen along the axis, a leg must be used up by the tangents of the bends at its ends.
        // More than 0.5 left over means a straight part, so the bar is no round spiral and stays
        // as it was.
        if (std::fabs(Length(in) - before - tangent) > 0.5) return;
        // A leg spans half of the bend at either end, hence the mean of the two angles. With bends
        // of 36 degrees (0.628 rad) and 5 of climb per leg this is 10 / 1.257 = 7.96 per radian,
        // or 50 per turn after the factor 2 * pi below.
        if (i) rise = std::max(rise, 2 * std::fabs(Dot(axis[i + 1] - axis[i], up)) / (lastAngle + angle));
        turn += angle;
        before = tangent;
        lastAngle = angle;
    }
    if (turn < 359 * degree || Length(way) < 1 || std::fabs(Length(flat(bar.angles.size())) - before) > 0.5) return;
    // Nothing in the bar is changed before this point, so each return above leaves it whole. One
    // bend with two legs of zero remains, which IsArc accepts; rise above 0 sets it apart from a
    // hoop.
    bar.legs = {0, 0};
    bar.twists.clear();
    bar.radii.resize(1);
    bar.angles = {turn / degree};
    bar.rise = rise * 2 * std::numbers::pi;
}

}  // namespace

void InitializeRebarShapeEvaluatorContainer() { container().builtIn = true; }
// Drops the files and also switches the built-in evaluator off; until
// InitializeRebarShapeEvaluatorContainer is called again, bars without a matching rule give no
// value and the code "UNKNOWN".
void ClearRebarShapeEvaluatorContainer() { container() = {}; }

// Files are asked in the order of these calls, so the specific ones belong before the general. A
// file that can't be read is not kept, and later updates won't look for it.
bool AddRebarShapeEvaluator(const std::string& ruleFile) {
    RuleFile_s file;
    file.path = ruleFile;
    if (!readRules(file)) return false;
    container().files.push_back(std::move(file));
    return true;
}

bool UpdateRebarShapeEvaluators() {
    bool all = true;
    // A file that fails here keeps its former rules. False comes from the call that tried to read
    // it; the next one finds time and size unchanged and returns true.
    for (RuleFile_s& file : container().files)  // a broken one is told once, not with each list
        if (stateOf(file.path) != std::pair(file.time, file.size)) all &= readRules(file);
    return all;
}

namespace bendra {

BarShape_s MakeBarShape(std::span<const Vector_c> axis, std::span<const double> radii, double diameter, double weightPerMetre,
                        bool joinsArcs) {
    using namespace geometry;
    BarShape_s bar;
    bar.diameter = diameter;
    bar.weightPerMetre = weightPerMetre;
    // A bar without legs is the sign for "no shape", which Evaluate and ShapeCode check for.
    if (axis.size() < 2) return bar;
    for (size_t i = 1; i < axis.size(); ++i) bar.legs.push_back(Distance(axis[i - 1], axis[i]));
    Vector_c plane;  // normal of the bend before
    double side = 1;
    for (size_t i = 1; i + 1 < axis.size(); ++i) {
        const Vector_c in = Normalised(axis[i] - axis[i - 1]), out = Normalised(axis[i + 1] - axis[i]);
        const double turn = std::acos(std::clamp(Dot(in, out), -1.0, 1.0));
        // When there are fewer radii than bends, the last one serves for the rest.
        const double radius = radii.empty() ? 0 : radii[std::min(i - 1, radii.size() - 1)];
        // What the bend takes from the legs on both sides. With radius 20, diameter 10 and 90
        // degrees it is 25, so 300 between the points leaves 275 straight. The limit of 3.1 keeps
        // the tangent finite where the bar turns right back.
        const double tangent = (radius + diameter / 2) * std::tan(std::min(turn, 3.1) / 2);
        bar.legs[i - 1] -= tangent;
        bar.legs[i] -= tangent;
        const Vector_c normal = Normalised(Cross(in, out));
        if (i > 1) {
            const double cosine = std::clamp(Dot(plane, normal), -1.0, 1.0);
            double twist = std::acos(std::fabs(cosine)) / degree;  // between the planes; the side shows in the angle's sign
            if (twist < 0.01) twist = 0;
            // Opposite normals mean a bend to the other side. The sign carries over from bend to
            // bend: three bends alternating left and right give 90, -90, 90, and the first is
            // positive by definition.
            if (cosine < 0) side = -side;
            bar.twists.push_back(twist);
        }
        plane = normal;
        bar.angles.push_back(side * turn / degree);
        bar.radii.push_back(radius);
    }
    // Seven bends of up to 45.1 degrees reach 315.7 at most, short of the 359 a spiral needs. It
    // must come before joinArcs, which would merge flat bends that joinSpiral matches one by one
    // with the points of the axis.
    if (joinsArcs && bar.angles.size() > 7) joinSpiral(bar, axis);
    if (joinsArcs) joinArcs(bar);
    return bar;
}

bool IsArc(const BarShape_s& bar) {
    return bar.angles.size() == 1 && std::ranges::all_of(bar.legs, [](double leg) { return std::fabs(leg) < 0.5; });
}

BarShape_s AsLettered(const BarShape_s& bar) {
    for (const RuleFile_s& file : container().files) {
        // The first shape that fits decides, in whatever file. Without lettered sides in it the
        // built-in letters apply, and those follow the bar's own direction.
        for (const Shape_s& shape : file.shapes)
            if (const auto read = matching(shape, bar))
                return std::ranges::any_of(shape.values, [](const Value_s& value) { return isLetter(value.name); }) ? *read : bar;
        if (!file.others.empty()) break;
    }
    return bar;
}

std::optional<double> Evaluate(const BarShape_s& bar, std::string_view quantity) {
    for (const RuleFile_s& file : container().files) {
        bool isKnown = false;
        for (const Shape_s& shape : file.shapes)
            if (const auto read = matching(shape, bar)) {
                if (const auto value = valueOf(shape, *read, quantity)) return value;
                isKnown = true;
                break;  // the first matching shape of a file speaks for it
            }
        // A file with a code for the others claims the bars it has no shape for: later files are
        // skipped and the built-in evaluator answers. If a shape did match but lacks the quantity,
        // the next file is still asked.
        if (!isKnown && !file.others.empty()) break;
    }
    if (!container().builtIn || bar.legs.empty()) return std::nullopt;
    // Angles must be counted from the same end as the lettered sides of the rules, or ANG_S would
    // belong to a bend at the other end.
    return builtInValue(quantity.starts_with("ANG_") ? AsLettered(bar) : bar, quantity);
}

std::optional<double> EvaluateGroup(std::span<const BarShape_s> bars, std::string_view quantity, bool withRules) {
    if (bars.empty()) return {};
    // Without rules the built-in evaluator is asked directly, even when it is switched off in the
    // container.
    const auto evaluate = [withRules](const BarShape_s& bar, std::string_view name) {
        return withRules ? Evaluate(bar, name) : bar.legs.empty() ? std::nullopt : builtInValue(bar, name);
    };
    std::string_view name = quantity;
    int extreme = 0;
    // The marker may stand at either end: MAX_DIM_A and DIM_A_MAX both leave DIM_A.
    for (const auto& [word, sign] : {std::pair("MAX", 1), std::pair("MIN", -1)}) {
        if (name.starts_with(std::string(word) + "_")) {
            name.remove_prefix(4);
            extreme = sign;
        }
        if (name.ends_with(std::string("_") + word)) {
            name.remove_suffix(4);
            extreme = sign;
        }
    }
    // Without a marker the first bar speaks for the group. If it has no value the result is empty,
    // while later bars without one are passed over. For the minimum of 300 and 250, (250 - 300) *
    // -1 = 50 is positive, so 250 takes over.
    auto best = evaluate(bars[0], name);
    for (size_t i = 1; extreme && best && i < bars.size(); ++i)
        if (const auto value = evaluate(bars[i], name); value && (*value - *best) * extreme > 0) best = value;
    return best;
}

std::string ShapeCode(const BarShape_s& bar) {
    for (const RuleFile_s& file : container().files) {
        for (const Shape_s& shape : file.shapes)
            if (matching(shape, bar)) return shape.code;
        if (!file.others.empty()) return file.others;
    }
    return container().builtIn && !bar.legs.empty() ? builtInShape(bar) : "UNKNOWN";
}

// Asks neither the rule files nor the switch, so the letter stays the same whatever is loaded.
std::string InternalShape(const BarShape_s& bar) { return builtInShape(bar); }

}  // namespace bendra

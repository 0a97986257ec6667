/*
 * Makes the words that marks show: lengths, profiles, camber, compass points, sides, layers of
 * bars and gages of angles. Those that depend on the view measure in its own system, where a
 * larger z is nearer to the viewer; near and far come from that. Lengths that are worked out here
 * pass through lengthText, so the unit and precision of the mark element apply to them. What can't
 * be told becomes an empty text. The two texts on outstanding legs share one search, which returns
 * the legs sorted from near to far.
 */
#include "plana/mark_words.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <optional>

#include "corpa/inquire/content_value.h"
#include "corpa/model/model.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "indexa/printed_names.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/shapes.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

const drView_s* viewOf(int world) { return state().current ? state().current->View(world) : nullptr; }

// Both places are depths in the system of the view, so the gage is the distance from the heel to
// the row of bolts.
struct Leg_s {  // along the line of sight
    double heel = 0, row = 0;
    int angle = 0;
    double Gage() const { return std::abs(row - heel); }
};

// Nothing comes back for a part that isn't of type L, has no solid or extent, or has no bolts
// through the leg that points along the line of sight.
std::optional<Leg_s> outstandingLeg(int angle, const drView_s& view) {
    std::string type;
    geometry::Extrema_c box;
    const solids::Solid_t solid = all().GetReportProperty("PROFILE_TYPE", angle, type) && type == "L" ? plainSolid(angle) : nullptr;
    if (!solid || !extentIn(view.system, angle, box)) return {};
    const geoTransformation_t system = systemOf(view.system);
    double depth = 0;  // most corners lie near the heel
    // The mean depth of the corners shows on which side the heel is: in a box from 0 to 100, a
    // mean of 35 is below 50, so the heel lies at 0.
    for (const Vector_c& p : solid->vertices) depth += geometry::TransformPoint(system.toLocal, p).z / double(solid->vertices.size());
    Leg_s leg{depth < (box.min.z + box.max.z) / 2 ? box.min.z : box.max.z, 0, angle};
    // The bolts are compared with the box, which is in the system of the view, so their places
    // must be asked for in the same one.
    const geometry::SystemScope scope(system);
    double nearest = 1e300;
    for (const int bolts : state().modelLibrary->GetBolts(angle))
        for (const model::BoltPlace_s& bolt : state().modelLibrary->GetBoltPositions(bolts)) {
            const Vector_c axis = geometry::Normalised(bolt.axis);
            const auto across = std::abs(axis.x) > std::abs(axis.y) ? &Vector_c::y : &Vector_c::x;
            const auto isWithin = [&](double Vector_c::*along) {
                return bolt.at.*along > box.min.*along && bolt.at.*along < box.max.*along;
            };
            // Bolts through the outstanding leg lie nearly in the plane of the drawing. An axis
            // more than about 17 degrees out of it belongs to the other leg. The place must also
            // be inside the angle, across the bolt and in depth.
            if (std::abs(axis.z) > 0.3 || !isWithin(across) || !isWithin(&Vector_c::z)) continue;
            // Of several rows, the one nearest to the heel counts: with rows at 50 and 110 from
            // it, the gage is 50.
            if (const double gage = std::abs(bolt.at.z - leg.heel); gage < nearest) {
                nearest = gage;
                leg.row = bolt.at.z;
            }
        }
    return nearest < 1e300 ? std::optional(leg) : std::nullopt;
}

// Of an angle and the one behind it, or of those that the bolts hold; the nearer one first.
std::vector<Leg_s> outstandingLegs(int object, const drView_s& view) {
    std::vector<int> angles{object};
    geometry::Extrema_c own;
    if (const auto* bolts = model().Get<db_bolt_s>(object)) angles = bolts->parts;
    // Only a single angle is searched for a partner; bolts that hold several parts name them all
    // themselves.
    const bool isAlone = angles.size() == 1 && extentIn(view.system, object, own);
    for (const int other : isAlone ? partsIn(view) : std::vector<int>()) {
        geometry::Extrema_c box;
        const auto overlap = [&](double Vector_c::*axis) {
            // More than half of the first angle's own size must be shared. A partner does so
            // across the view both ways, but not in depth, so it lies in front or behind.
            return std::min(own.max.*axis, box.max.*axis) - std::max(own.min.*axis, box.min.*axis) > (own.max.*axis - own.min.*axis) / 2;
        };
        if (other != object && extentIn(view.system, other, box) && overlap(&Vector_c::x) && overlap(&Vector_c::y) &&
            !overlap(&Vector_c::z))
            angles.push_back(other);
    }
    std::vector<Leg_s> legs;
    for (const int angle : angles)
        if (const auto leg = outstandingLeg(angle, view)) legs.push_back(*leg);
    // Callers rely on this order: the first leg is the near one and the last the far one.
    std::ranges::sort(legs, std::greater(), &Leg_s::row);
    return legs;
}

}  // namespace

// With neither unit nor precision given, and no imperial units, a plain number with at most two
// decimals is enough: 152.004 becomes 152. Otherwise the length is written as a dimension would
// be, and imperial lengths without a precision get a default one.
std::string lengthText(double length, const drMarkElement_s& as) {
    const bool isImperial = boolOption("QZ_IMPERIAL");
    if (!as.unit && !as.precision && !isImperial) return tools::FormatText("%g", std::round(length * 100) / 100);
    constexpr int sixteenths = 4;
    drDimension_s look;
    look.units = as.unit;
    if (as.precision || isImperial) look.precision = as.precision ? as.precision : sixteenths;
    return all().FormatDimension(look, length);
}

std::string profileText(const std::string& profile) {
    const std::string times = option("QZ_CHANGE_MARK_ASTERISK_TO");
    return catalogs::PrintedProfile(profile, times.empty() ? "X" : times);
}

std::string profileOf(int object, std::string_view field) {
    const int decimals =
        intOption(boolOption("QZ_IMPERIAL") ? "QZ_MAX_DECIMALS_IN_IMPERIAL_PROFILE_NAME" : "QZ_MAX_DECIMALS_IN_PROFILE_NAME", -1);
    const char* content = model::GetContentType(object);
    const auto value = content ? model::GetContentValue(content, object, field, 0, {.decimals = decimals}) : std::nullopt;
    const auto* name = value ? std::get_if<std::string>(&*value) : nullptr;
    return name ? profileText(*name) : std::string();
}

// A text typed into the attribute goes before the number in the record, and is taken as it stands.
// A camber of zero gives no text.
std::string camberOf(int part, const drMarkElement_s& as) {
    const auto* record = model().Get<db_part_s>(part);
    const model::store::Value_t* typed = record ? model().Find(part)->Attribute("cambering") : nullptr;
    if (const auto* text = typed ? std::get_if<std::string>(typed) : nullptr; text && !text->empty()) return *text;
    return record && record->cambering != 0 ? lengthText(record->cambering, as) : std::string();
}

// Cuts off the letters in front: L100X10 gives 100X10. A name without any figure is kept whole.
std::string sizeOf(int part) {
    const std::string profile = model().Get<db_part_s>(part) ? profileOf(part) : std::string();
    const size_t figures = profile.find_first_of("0123456789");
    return figures == profile.npos ? profile : profile.substr(figures);
}

std::string facingOf(int part) {
    if (!model().Get<db_part_s>(part) || !state().current) return {};
    const geoTransformation_t front = systemOf(mainSystem(part, state().current->Properties().views));
    const Vector_c out = geometry::TransformDirection(front.toGlobal, {0, 0, 1});
    // A front that faces mostly up or down has no point of the compass.
    if (std::abs(out.z) > 0.7) return {};
    const std::string told = option("QZ_ORIENTATION_PROJECT_NORTH");
    const double north = told.empty() ? 90 : std::atof(told.c_str()), angle = std::atan2(out.y, out.x) * 180 / std::numbers::pi;
    static constexpr std::array points{"N", "NE", "E", "SE", "S", "SW", "W", "NW"};  // clockwise
    // With north at 90 degrees, a front towards +x has angle 0, which leaves 90 and so index 2, E.
    // The 720 keeps the remainder positive. At 350 the division rounds to 8, which the last
    // remainder brings back to N.
    return points[size_t(std::lround(std::fmod(north - angle + 720, 360) / 45) % 8)];
}

// The sides are told only when they hold for the mark as a whole. One part in the middle, or 2
// near and 1 far, gives nothing; 2 and 2 give the text for both sides.
std::string Sides_s::Text() const {
    if (middle || (near && far && near != far)) return {};
    if (near && far) return option("QZ_NSFS_POSTFIX_FOR_MERGED_PART_MARK", " N/S F/S");
    if (near) return option("QZ_NS_POSTFIX_FOR_MERGED_PART_MARK", " N/S");
    return far ? option("QZ_FS_POSTFIX_FOR_MERGED_PART_MARK", " F/S") : std::string();
}

Sides_s sidesOf(const std::vector<int>& parts, int world) {
    Sides_s sides;
    const drView_s* view = viewOf(world);
    model::Model_i* library = state().modelLibrary;
    for (const int part : parts) {
        geometry::Extrema_c own, main;
        const int carrier = view && library ? library->GetMainPart(library->GetAssemblyOf(part)) : 0;
        const bool hasSides = carrier && carrier != part && extentIn(view->system, part, own) && extentIn(view->system, carrier, main);
        // From the middle of the main part to that of this one, along the line of sight; positive
        // is nearer to the viewer.
        const double aside = hasSides ? (own.min.z + own.max.z - main.min.z - main.max.z) / 2 : 0;
        // A plate from 5 to 15 on a main part from -5 to 5 is 10 aside, more than a quarter of its
        // depth, so it is near. An end plate from -100 to 100 around the same middle is 0 aside
        // and counts as middle, as does the main part itself.
        const bool isAcross = std::abs(aside) <= (own.max.z - own.min.z) / 4;  // an end plate
        ++(!hasSides || isAcross ? sides.middle : aside > 0 ? sides.near : sides.far);
    }
    return sides;
}

// Names the layer of bars by its face and its number, counted from the face inwards, such as T2.
// Only other bars of the same concrete part that this view shows are counted.
std::string layerOfBars(int bars, int world) {
    const drView_s* view = viewOf(world);
    const auto* record = view ? model().Get<db_rebar_s>(bars) : nullptr;
    geometry::Extrema_c concrete;
    constexpr int single = 0;  // a diagonal at a corner, say, is no layer
    if (!record || record->kind == single || !extentIn(view->system, record->part, concrete)) return {};
    const Vector_c size = concrete.max - concrete.min;
    // Layers are told only where the concrete is seen on its broad face. A slab 200 thick and 3000
    // wide passes, a beam 300 deep and 400 wide doesn't.
    if (2 * size.z > std::min(size.x, size.y)) return {};
    const double middle = (concrete.min.z + concrete.max.z) / 2;
    struct Layer_s {
        double outside = 0, inside = 0;  // away from the face
        bool isNear = false;
    };
    const auto find = [&](int id) -> std::optional<Layer_s> {  // none: they go through the concrete, as links and chairs do
        geometry::Extrema_c box;
        if (!extentIn(view->system, id, box) || (box.min.z < middle && box.max.z > middle)) return {};
        const bool isNear = box.min.z >= middle;
        if (isNear) return Layer_s{concrete.max.z - box.max.z, concrete.max.z - box.min.z, true};
        return Layer_s{box.min.z - concrete.min.z, box.max.z - concrete.min.z, false};
    };
    const auto own = find(bars);
    if (!own) return {};
    std::vector<Layer_s> same;
    bool hasOther = false;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, world)) {
        const auto* shown = state().current->store.Get<drPart_s>(id);
        const auto* other = shown && shown->kind == GR_K_REBAR && !shown->hidden ? model().Get<db_rebar_s>(shown->model) : nullptr;
        const auto layer = other && other->part == record->part ? find(shown->model) : std::nullopt;
        if (!layer) continue;
        if (layer->isNear == own->isNear)
            same.push_back(*layer);
        else
            hasOther = true;
    }
    // With bars at one face only, there is nothing to tell apart.
    if (!hasOther) return {};
    constexpr double touching = 1;
    std::ranges::sort(same, {}, &Layer_s::outside);
    int number = 1;
    double inside = same.empty() ? own->inside : same.front().inside;
    // A new layer begins where bars start no more than 1 before the inner side of the last one.
    // With layers of 25 to 37, 37 to 49 and 38 to 48 from the face, the first is 1, the second
    // starts at 37 and is 2, and the third lies within it and is 2 as well. This needs the order
    // by outside.
    for (const Layer_s& layer : same) {
        if (layer.outside > own->outside) break;
        if (layer.outside < inside - touching) continue;
        ++number;
        inside = layer.inside;
    }
    const double up = geometry::TransformDirection(systemOf(view->system).toGlobal, {0, 0, 1}).z;
    constexpr double level = 0.7;
    // In a view from the side the faces are near and far. Otherwise the near face is the top when
    // seen from above, and the far one when seen from below.
    const char face = std::abs(up) < level ? (own->isNear ? 'N' : 'F') : own->isNear == (up > 0) ? 'T' : 'B';
    return face + std::to_string(number);
}

std::string gageOfOutstandingLeg(int object, int world, const drMarkElement_s& as) {
    const drView_s* view = viewOf(world);
    const std::vector<Leg_s> legs = view ? outstandingLegs(object, *view) : std::vector<Leg_s>();
    if (legs.empty() || (legs.size() == 1 && boolOption("QZ_NO_GOL_FOR_SINGLE_ANGLE_PROFILES"))) return {};
    const std::string before = option("QZ_GAGE_OF_OUTSTANDING_LEG_STRING");
    const Leg_s &near = legs.front(), &far = legs.back();
    // Gages of 60 and 60.5 are within the default tolerance of 1 and are told once, as is a single
    // leg, which is both near and far. Gages of 60 and 75 become 60 N/S 75 F/S by default, or
    // 60/75 when the sides are not wanted.
    if (std::abs(near.Gage() - far.Gage()) <= doubleOption("QZ_GOL_SYMMETRY_DISTANCE", 1)) return before + lengthText(near.Gage(), as);
    const bool isPlain = boolOption("QZ_DO_NOT_SHOW_NSFS_IN_ASYMMETRIC_GOL");
    return before + lengthText(near.Gage(), as) + (isPlain ? "" : Sides_s{1, 0, 0}.Text()) + (isPlain ? "/" : " ") +
           lengthText(far.Gage(), as) + (isPlain ? "" : Sides_s{0, 1, 0}.Text());
}

std::string betweenOutstandingLegs(int object, int world, const drMarkElement_s& as) {
    const drView_s* view = viewOf(world);
    const std::vector<Leg_s> legs = view ? outstandingLegs(object, *view) : std::vector<Leg_s>();
    if (legs.size() < 2) return {};
    // The legs are sorted from near to far, so the difference between their rows is not negative.
    return option("QZ_CENTER_TO_CENTER_DISTANCE_IN_TWO_PARTS_STRING") + lengthText(legs.front().row - legs.back().row, as);
}

}  // namespace drawings

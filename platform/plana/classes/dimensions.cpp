#include "plana/classes/dimensions.h"

#include "geometry/vector_math.h"
#include "plana/state.h"

using geometry::Dot;

namespace {

int tagOf(int place) {  // in the record; those that stand in front of and behind the value apart
    constexpr int tags[] = {0, 2, 3, 6,
                            4, 1, 5};  // left upper, left lower, middle lower, right upper, right lower, left middle, right middle
    return place < 3 || place > 9 ? -1 : tags[place - 3];
}

constexpr const char* reachNames[] = {"__first reach", "__last reach"};

}  // namespace

bool drDimensionBase_c::SetAttributes(const drDimension_s& from) {
    drDimension_s changed = from;
    drDimension_s& own = Dimension();
    changed.state = own.state;
    changed.id = own.id;
    changed.view = own.view;
    changed.set = own.set;
    changed.points = own.points;
    changed.bases = own.bases;
    changed.objects = own.objects;
    changed.centre = own.centre;
    changed.reference = own.reference;
    changed.direction = own.direction;
    changed.distance = own.distance;
    changed.main_type = own.main_type;
    changed.radial = own.radial;
    changed.clouds = own.clouds;
    own = changed;
    return true;
}

Vector_c drDimensionBase_c::GetReferencePoint() const { return Dimension().reference; }

bool drDimensionBase_c::SetDistance(double distance) {
    Dimension().distance = distance;
    return true;
}

drTag_s drDimensionBase_c::GetTag(int place) const {
    if (place == 1) return Dimension().prefix;
    if (place == 2) return Dimension().postfix;
    return tagOf(place) < 0 ? drTag_s() : Dimension().tags[tagOf(place)];
}

bool drDimensionBase_c::SetTag(int place, const drTag_s& tag) {
    if (place != 1 && place != 2 && tagOf(place) < 0) return false;
    (place == 1 ? Dimension().prefix : place == 2 ? Dimension().postfix : Dimension().tags[tagOf(place)]) = tag;
    return true;
}

Vector_c drStraightDimension_c::GetLineDirection() const {
    const Vector_c& d = Fields().direction;
    return {d.y, -d.x, 0};
}

// The line lies `distance` on paper away from the first point of its set.
Vector_c drStraightDimension_c::GetAnchorPoint() const {
    const double factor = drawings::all().GetDistanceFactor(0, Fields().view);
    return GetReferencePoint() + Fields().direction * (Fields().distance * factor);
}

bool drStraightDimension_c::SetAnchorPoint(const Vector_c& p) {
    const double factor = drawings::all().GetDistanceFactor(0, Fields().view);
    return SetDistance(Dot(p - GetReferencePoint(), Fields().direction) / factor);
}

Vector_c drStraightDimension_c::GetStartPoint() const { return GetAnchorPoint(); }

Vector_c drStraightDimension_c::GetEndPoint() const {
    const Vector_c along = GetLineDirection();
    return Fields().points.empty() ? GetAnchorPoint() : GetAnchorPoint() + along * Dot(Fields().points.back() - GetReferencePoint(), along);
}

// How far the line goes on beyond its ends, on paper: attributes of the stored object, which few have. One that isn't stored keeps it
// itself.
double drStraightDimension_c::GetEndReach(int end) const {
    if (end != 1 && end != 2) return 0;
    drawings::PropertyValue_t value;
    const bool isStored = GetId() && drawings::all().GetUserProperty(GetId(), reachNames[end - 1], value);
    const double* const stored = isStored ? std::get_if<double>(&value) : nullptr;
    return stored ? *stored : reach[end - 1];
}

bool drStraightDimension_c::SetEndReach(double value, int end) {
    if ((end != 1 && end != 2) || !(value >= 0)) return false;
    if (value == GetEndReach(end)) return true;
    reach[end - 1] = value;
    return !GetId() || drawings::all().SetUserProperty(GetId(), reachNames[end - 1], value);
}

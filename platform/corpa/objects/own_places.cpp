/*
 * Keeps an object where the user has moved it when its component runs again. NoteOwnPlace writes
 * the move as text into an attribute of the object, told along the component's axes. After a run,
 * KeepOwnPlaces reads it back, turns it to the component's new axes and moves the object on from
 * where the run has put it. The noted shift is that of the object's reference place, so a turn
 * goes about this place and not about the origin.
 */
#include "corpa/objects/own_places.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "corpa/objects/access.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/own_values.h"
#include "corpa/objects/pieces.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/runs.h"
#include "corpa/store/fields.h"
#include "geometry/matrix_math.h"

namespace model::objects {

namespace {

// How an object was moved and turned: about the place where it stands by itself, along the axes of its component.
using Way_t = geoMatrix4x3_t;

// Takes the first point or position that a record reports as its place; later ones don't count,
// nor do directions.
class Place_c : public store::FieldVisitor_i {
public:
    std::optional<Vector_c> found;

private:
    void Reference(std::string_view, int32_t& id) override {
        if (!found && typeOf(id) == DB_POINT) found = pointAt(id);
    }
    void Places(std::string_view, Vector_c* p, size_t n, bool areDirections) override {
        if (!found && n > 0 && !areDirections) found = *p;
    }
    bool BeginStruct(std::string_view) override { return false; }
};

std::optional<Vector_c> placeOf(int id) {
    const store::Object_s* row = find(id);
    if (!row) return {};
    Place_c place;
    const_cast<store::Record_s&>(*row->record).Visit(place);  // which only reads
    return place.found;
}

// Gives 3 numbers for a mere shift and 12 if it turns as well; wayOf tells the two by their count.
std::string textOf(const Way_t& way) {
    std::string text;
    const auto add = [&](double value) {
        char number[40];
        std::snprintf(number, sizeof number, "%.9g ", std::abs(value) < 1e-9 ? 0 : value);
        text += number;
    };
    for (const double value : {way.t.x, way.t.y, way.t.z}) add(value);
    if (Turns(way))
        for (const auto& row : way.r)
            for (const double value : row) add(value);
    return text;
}

// Gives nothing for a note that isn't text, such as the 1 that NoteOwnPlace sets, nor for a
// rotation that is cut short.
std::optional<Way_t> wayOf(int id) {
    const store::Object_s* row = find(id);
    const store::Value_t* note = row ? row->Attribute(ownPlaceNote) : nullptr;
    const auto* text = note ? std::get_if<std::string>(note) : nullptr;
    if (!text) return {};
    Way_t way;
    double* r = &way.r[0][0];
    const int count = std::sscanf(text->c_str(), "%lf %lf %lf %lf %lf %lf %lf %lf %lf %lf %lf %lf", &way.t.x, &way.t.y, &way.t.z, r, r + 1,
                                  r + 2, r + 3, r + 4, r + 5, r + 6, r + 7, r + 8);
    return count == 3 || count == 12 ? std::optional(way) : std::nullopt;
}

Way_t along(const Way_t& way, const geoMatrix4x3_t& axes) {  // what is told along other axes
    geoMatrix4x3_t to = axes;
    to.t = {};
    return geometry::After(to, geometry::After(way, geometry::Inverse(to)));
}

Vector_c axis(const geoTransformation_t& frame, int which) {
    const auto& r = frame.toGlobal.r;
    return {r[0][which], r[1][which], r[2][which]};
}

// The axes of a component follow its parts. Where only the ends of a part have changed places, up stays up.
Way_t withoutFlip(const Way_t& way, const geoTransformation_t& before, const geoTransformation_t& now) {
    geoMatrix4x3_t flip;
    // If y and z have both turned round, a noted shift of (0, 10, 5) becomes (0, -10, -5), which
    // is the same way in the model as before. x isn't compared: a shift along it goes with the
    // parts.
    for (int i = 1; i < 3; ++i)
        if (geometry::Dot(axis(before, i), axis(now, i)) < -0.99) flip.r[i][i] = -1;
    return along(way, flip);
}

Ids_t moveTo(int id, const geoMatrix4x3_t& by) {  // all that went
    const Ids_t all = GoingAlong(id);
    if (Turns(by)) RememberUp(all);
    for (const int one : all) {
        const std::shared_ptr<store::Record_s> record = find(one)->record->Clone();
        Move(*record, by);
        const auto isGoing = [&](int owner) { return has(all, owner); };
        // A point that nothing else in the moving set refers to goes through the other Update, not
        // straight into the store.
        if (typeOf(one) == DB_POINT && std::ranges::none_of(db().Referrers(one), isGoing))
            Update(*record);  // the corner of an object
        else
            db().Update(*record);
    }
    return all;
}

}  // namespace

void NoteOwnPlace(int id, const geoMatrix4x3_t& by) {
    // What a component moves during its run isn't the user's doing.
    if (RunningComponent()) return;
    const store::Object_s* row = find(id);
    const store::Object_s* component = row ? find(row->father) : nullptr;
    const std::optional<Vector_c> now = placeOf(id);
    if (!component || !IsComponentType(component->type) || !now) return;
    const std::optional<Way_t> known = wayOf(id);
    if (!known && row->Attribute(ownPlaceNote)) return;  // of an older program, which didn't note how far
    if (!db().Referrers(id, DB_DISTANCE).empty()) {      // which gives its place at the next run
        db().SetAttribute(id, ownPlaceNote, store::Value_t(1));
        return;
    }
    ForgetLoss(component->id);
    const geoTransformation_t frame = FrameOf(component->id);
    const Way_t before = along(known.value_or(Way_t()), frame.toGlobal);
    Way_t way = geometry::After(by, before);
    // How far the reference place went, which differs from by.t when it turns: a quarter turn
    // about the origin takes (100, 0, 0) to (0, 100, 0), so the shift is (-100, 100, 0) though
    // by.t is 0.
    way.t = before.t + *now - geometry::TransformPoint(geometry::Inverse(by), *now);
    db().SetAttribute(id, ownPlaceNote, store::Value_t(textOf(along(way, frame.toLocal))));
}

void MirrorOwnPlaces(int component) {
    geoMatrix4x3_t image;
    // Turns a shift of (3, 0, 5) into (3, 0, -5), and reverses turns about x and y but not about
    // z.
    image.r[2][2] = -1;
    for (const int id : db().Children(component))
        if (const std::optional<Way_t> way = wayOf(id)) db().SetAttribute(id, ownPlaceNote, store::Value_t(textOf(along(*way, image))));
}

void KeepOwnPlaces(int component, const Ids_t& made, const geoTransformation_t& before) {
    struct Moved_s {
        int id;
        Way_t way;
        Vector_c given;
    };
    // All places are read before the first move, as one move can take others of the list along.
    std::vector<Moved_s> moved;
    for (const int id : made)
        if (const std::optional<Way_t> way = wayOf(id))
            if (const std::optional<Vector_c> given = placeOf(id)) moved.push_back({id, *way, *given});
    if (moved.empty()) return;
    const geoTransformation_t frame = FrameOf(component);
    Ids_t gone;  // with what they lie in, too
    for (const auto& [id, noted, given] : moved) {
        const Way_t told = withoutFlip(noted, before, frame), way = along(told, frame.toGlobal);
        const bool isPoint = typeOf(id) == DB_POINT;  // moved beside its object
        // An object that went along with an earlier one and already stands at its goal would
        // otherwise be moved twice.
        const bool isThere = !isPoint && has(gone, id) && geometry::Distance(*placeOf(id), given + way.t) < PointTolerance;
        // The shift is chosen so that `given` lands on given + way.t: for a half turn about z at
        // (100, 0, 0), by.t is (200, 0, 0) plus way.t.
        geoMatrix4x3_t by = way;
        by.t = given + way.t - geometry::TransformDirection(way, given);
        if (!isThere)
            for (const int one : moveTo(id, by)) addOnce(gone, one);
        // The note has to follow the new axes, as the next run compares with this frame.
        db().SetAttribute(id, ownPlaceNote, store::Value_t(textOf(told)));
    }
}

}  // namespace model::objects

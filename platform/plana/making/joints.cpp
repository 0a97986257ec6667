/*
 * Keeps the connections that a view holds as drawing parts in step with those whose marks say
 * something there. followConnections collects the wanted ones from the parts shown, deletes the
 * rest and inserts what is missing. placeOfConnection tells whether a connection lies in the view
 * and where.
 */
#include "plana/making/joints.h"

#include <map>
#include <set>

#include "corpa/model/model.h"
#include "corpa/records/component.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/curve.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/shapes.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

std::set<int> connectionsToMark(const drView_s& view) {  // of the parts that it shows
    std::set<int> connections;
    // For these views the set stays empty, so followConnections deletes the connections that they
    // still hold.
    if (view.view_type == GR_V_3D || Curve_c(view)) return connections;
    const auto saysSomething = [&view](int joint) {
        // This record isn't stored: it serves to ask for the mark settings that a connection would
        // get in this view.
        drPart_s connection;
        connection.kind = GR_K_JOINT;
        connection.model = joint;
        const int content = markSetFor(view, connection).content[0];
        // Content of its own decides alone, also in views of a part; the code counts just where
        // there is none.
        if (content) return !all().GetStoredText(content).empty();
        return !view.part_id && !model().Get<db_joint_c_tag>(joint)->code.empty();  // the usual mark in plans tells the code
    };
    // A connection may refer to several of the parts shown, but is examined once.
    std::set<int> seen;
    for (const int part : partsIn(view))
        for (const int joint : model().Referrers(part, DB_JOINT))
            if (seen.insert(joint).second && saysSomething(joint) && placeOfConnection(joint, view)) connections.insert(joint);
    return connections;
}

}  // namespace

void followConnections(const drView_s& view) {
    std::map<int, int> shown;  // connection → part of the drawing
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world))
        if (const auto* part = state().current->store.Get<drPart_s>(id); part && part->kind == GR_K_JOINT) shown[part->model] = id;
    const std::set<int> wanted = connectionsToMark(view);
    for (const auto& [joint, part] : shown)
        if (!wanted.contains(joint)) all().DeleteObjectById(part);  // with its mark
    for (const int joint : wanted)
        if (!shown.contains(joint)) {
            drPart_s part = partIn(view, joint);
            state().current->Insert(part);
        }
}

std::optional<Vector_c> placeOfConnection(int joint, const drView_s& view) {
    const auto* record = model().Get<db_joint_c_tag>(joint);
    if (!record) return {};
    const geometry::Extrema_c room = view.box;
    geometry::Extrema_c made;
    // Children that are no parts, have no extent or lie outside the view don't count.
    for (const int id : model().Children(joint)) {
        geometry::Extrema_c own;
        if (!model().Get<db_part_s>(id) || !extentIn(view.system, id, own) || !own.Overlaps(room)) continue;
        // Cut to the view, a plate from -400 to 900 in a room from -200 to 500 counts as -200 to
        // 500, so its middle is 150 instead of 250.
        for (double Vector_c::*axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z}) {
            own.min.*axis = std::max(own.min.*axis, room.min.*axis);
            own.max.*axis = std::min(own.max.*axis, room.max.*axis);
        }
        made.Add(own);
    }
    // If nothing made by the connection reaches into the view, its own origin decides, provided
    // that it lies in the box.
    if (!made.IsEmpty()) return (made.min + made.max) / 2;
    const Vector_c origin = geometry::TransformPoint(systemOf(view.system).toLocal, record->frame[0]);
    return room.Contains(origin) ? std::optional(origin) : std::nullopt;
}

}  // namespace drawings

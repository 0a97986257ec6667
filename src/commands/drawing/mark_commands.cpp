// Marks of drawings: revision marks, weld marks, the symbols that show what has changed.

#include "base/kit/callback.h"
#include "base/messages/message_status.h"
#include "commands/drawing/drawing_change.h"
#include "commands/drawing/object_kinds.h"
#include "commands/model/picks.h"
#include "drawings/editor/revision_steps.h"
#include "drawings/interactive/text_creation.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// The first point and those that follow it, at most `count`.
std::vector<Vector_c> pointsFrom(const acmd_context_t* context, const Vector_c& first, int count) {
    // The next pick has the number size + 1, as the first is there already. The loop ends at the
    // first one missing: with a count of 3 and two picks, it finds pick 2, misses pick 3 and
    // returns two points.
    std::vector<Vector_c> points{first};
    for (Vector_c point; static_cast<int>(points.size()) < count; points.push_back(point))
        if (!acmd_context_get_point(context, static_cast<int>(points.size()) + 1, point)) break;
    return points;
}

// Marks come with the parts that they belong to.
int acmd_create_mark(acmd_context_t* context) {
    Picks_c(context).Clear();
    return 0;
}

int acmd_create_revision(acmd_context_t* context, void*, const char* kind) {
    Picks_c picks(context);
    const int view = picks.View(1);
    const std::vector<Vector_c> points = pointsFrom(context, picks.Point(1), 3);
    return picks.Do([&] {
        gr_revision_at_t revision{};
        gr_copy_revision_attrib(&revision);
        // This has to leave before the kind is set, because setting it also records the revision
        // in the model.
        if (!*revision.text_io && !*revision.revh_mark) return msgShowPrompt("drawing", "revision_mark_is_empty");
        acmd_gr_set_object_kind(kind, revision);
        std::vector<InputItem_c> inputs;
        for (const Vector_c& point : points) inputs.push_back({point, 0});
        enum { Show, Create };
        const int code = acmd_gr_object_code(kind);
        // Create runs only after Show has succeeded. The drawing is updated and the step is told
        // of the outcome in either case.
        const bool isMade =
            gr_create_text_with_leaderline(code, Show, view, inputs) && gr_create_text_with_leaderline(code, Create, view, inputs);
        plana().Update();
        grKeepRevisionsOfStep(isMade);
    });
}

int acmd_create_wld(acmd_context_t* context) {
    Picks_c picks(context);
    const int view = picks.View(1);
    // The second point is optional here; acmd_gr_points_needed asks for the placing mode + 1 with
    // GR_WLD.
    const std::vector<Vector_c> points = pointsFrom(context, picks.Point(1), 2);
    return acmd_gr_change(picks, [&] { return plana().CreateWeldMark(view, points); });
}

// Serves marks and associative notes alike, since RemoveChangeSymbol is given nothing but the id
// of the picked object.
int removeChangeSymbol(acmd_context_t* context) {
    Picks_c picks(context);
    const int object = picks.Object(1);
    return acmd_gr_change(picks, [&] { return plana().RemoveChangeSymbol(object); });
}

}  // namespace

DA_CALLBACK(acmd_create_mark);
DA_CALLBACK(acmd_create_revision);
DA_CALLBACK(acmd_create_wld);
DA_CALLBACK_AS(acmdRemoveMarkChangeSymbol, removeChangeSymbol);
DA_CALLBACK_AS(acmdRemoveAssociativeNoteChangeSymbol, removeChangeSymbol);

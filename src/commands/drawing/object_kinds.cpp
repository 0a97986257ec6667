/*
 * Turns the names of drawing object kinds into codes, and a code with its placing mode into the
 * number of points to pick. Setting the kind of a revision looks up the same code and then records
 * the revision in the model. Beside these stand helpers for commands, which orient arcs, align two
 * views, redraw an object or hand picked objects to a dialog. A single flag, set and read through
 * two functions, is the only state kept here.
 */
#include "commands/drawing/object_kinds.h"

#include <algorithm>
#include <cstdio>
#include <string_view>
#include <vector>

#include "base/kit/callback.h"
#include "commands/acmd_context.h"
#include "commands/menu/idle_actions.h"
#include "corpa/model/model.h"
#include "corpa/records/crud.h"
#include "drawings/attributes/placing_mode.h"
#include "drawings/editor/revision_steps.h"
#include "drawings/production/master_drawings.h"
#include "drawings/properties/marks/revision_mark_dialog.h"
#include "drawings/properties/views/view_dialog.h"
#include "fundora/text.h"
#include "geometry/geo_circle.h"
#include "geometry/vector_math.h"
#include "groups/object_group_dialog.h"
#include "plana/drawings.h"
#include "plana/types.h"

namespace {

struct Kind_s {
    std::string_view name;
    int code;
};
constexpr Kind_s kinds[] = {{"GR_TEXT0", 0},
                            {"GR_TEXT1", 1},
                            {"GR_TEXT2", 2},
                            {"GR_TEXT3", 3},
                            {"GR_TEXT32", 5},
                            {"GR_TEXT4", 4},
                            {"GR_SYMBOL0", 8192},
                            {"GR_SYMBOL1", 8193},
                            {"GR_SYMBOL2", 8194},
                            {"GR_LEVEL", 32},
                            {"GR_REVISION", 256},
                            {"GR_REVISION0", 128},
                            {"GR_REVISION1", 256},
                            {"GR_REVISION2", 512},
                            {"GR_REVISION4", 1024},
                            {"GR_REVISION0R", 2048},
                            {"GR_REVISION2R", 4096},
                            {"GR_NOTE_WITH_LEADER", 10002},
                            {"GR_NOTE_WITHOUT_LEADER", 10001},
                            {"GR_NOTE_ALONG_LINE", 10003}};

int pointsOfNote(int code) {
    const bool hasOwnPlace = gratGetPlacingMode("note_dial") == 1;
    // A placing mode of 1 gives the note a place of its own, which takes one more point. A code
    // that belongs to no note needs 0.
    if (code == 10001 || code == 10002) return hasOwnPlace ? 2 : 1;
    return code == 10003 ? (hasOwnPlace ? 3 : 2) : 0;
}

int pointsOfRevision(int code, int placing) {
    if (code == 128 || code == 2048) return placing;
    if (code == 256) return placing + 1;
    // An unknown code is reported, but still counts like the last group, with placing + 2.
    if (code != 512 && code != 1024 && code != 4096) std::printf("Internal error: unknown revision type \n");
    return placing + 2;
}

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

bool isUserInput = false;

}  // namespace

int acmd_gr_object_code(const char* name) {
    for (const Kind_s& kind : kinds)
        if (name && kind.name == name) return kind.code;
    // Null and unknown names get the code of GR_TEXT1.
    return 1;
}

int acmd_gr_points_needed(const char* kind, const gr_revision_at_t& revision) {
    const std::string_view name = kind ? kind : "";
    // GR_WLD isn't in the table and would come out as 1, so it is answered before the lookup.
    if (name == "GR_WLD") return gratGetPlacingMode("wld_dial") + 1;
    const int code = acmd_gr_object_code(kind);
    if (code == 32) return gratGetPlacingMode("level_dial") + 1;
    if (name.starts_with("GR_NOTE")) return pointsOfNote(code);
    int points;
    if (name.starts_with("GR_REVISION"))
        points = pointsOfRevision(code, revision.txpl.text_placing_mode);
    else if (name.starts_with("GR_SYMBOL"))
        points = gratGetPlacingMode("symbol_dial") + (code == 8192 ? 0 : code == 8193 ? 1 : 2);
    else
        points = gratGetPlacingMode("text_dial") + (code == 3 || code == 5 ? 2 : code);
    // GR_TEXT0 with a placing mode of 0 comes to 0 and is raised to one point. GR_TEXT32 has code
    // 5 but counts as 2, so with mode 1 it needs 3.
    return std::max(points, 1);
}

void acmd_gr_set_object_kind(const char* kind, gr_revision_at_t& revision) {
    // The whole array is copied, so text_io must hold at least as much as revh_mark.
    std::copy(std::begin(revision.revh_mark), std::end(revision.revh_mark), revision.text_io);
    revision.text_type = acmd_gr_object_code(kind);
    acmd_gr_record_revision(revision);
    plana().Update();
}

void acmd_gr_record_revision(const gr_revision_at_t& revision) {
    const int drawing = plana().GetActiveDrawingId();
    if (!drawing || !plana().GetDrawingKind(drawing)) return;
    const drawings::DatabaseScope model("Model");
    if (!model) return;
    const int next = model::Model_i::Get()->GetLastRevision(drawing) + 1;
    // A typed number is capped, so that it leaves no gap: with 2 as the last revision, 7 becomes
    // 3. Without a number the mark is read as one: "4" gives 4, while "B" gives 0 and nothing is
    // recorded.
    int number = std::min(tools::ReadInteger(revision.revh_number).value_or(0), next);
    if (!number) number = tools::ReadInteger(revision.revh_mark).value_or(0);
    if (number < 1) return;
    db_revision_c_tag record;
    // Say revision 2 has mark B and the dialog still shows 2: mark B again adds nothing, but mark
    // C becomes revision 3.
    if (model::Model_i::Get()->GetRevision(drawing, number, record)) {
        if (!*revision.revh_mark || record.mark == revision.revh_mark) return;  // one more mark of the same revision
        number = next;  // the dialog has stayed open, with the number of the last one
    }

    // The lookup may have filled the record with the revision it found, so it is emptied before it
    // is used for the new one.
    record = {};
    record.drawing = drawing;
    record.number = number;
    record.mark = *revision.revh_mark ? revision.revh_mark : std::to_string(number);
    const int dates[] = {revision.revh_date1, revision.revh_date2, revision.revh_date3};
    std::ranges::copy(dates, record.date);
    const char* const texts[] = {revision.revh_text1, revision.revh_text2, revision.revh_text3, revision.revh_text4,
                                 revision.revh_text5, revision.revh_text6, revision.revh_text7, revision.extra5};
    std::ranges::copy(texts, record.text);
    grChangeRevisions(drawing, [&record](productmodel::DbStructCrud_i& rows) { rows.Insert(record); });
    grShowRevisionNumber(number);
}

bool acmd_orient_arc_points(Vector_c& centre, Vector_c& start, Vector_c& between, Vector_c& end) {
    if (!geo_circle_centre_2d(centre, start, between, end)) return false;
    // A turn to the left is reversed, so that the points run clockwise. (1, 0), (0, 1), (-1, 0)
    // give 2 here, so start becomes (-1, 0) and end (1, 0); the point between stays.
    if (geometry::Cross(between - start, end - between).z >= 0) std::swap(start, end);
    return true;
}

void acmd_gr_two_point_operation(acmd_context_t& context, int direction) {
    Vector_c first, second;
    const int firstView = acmd_context_get_world(&context, 1), secondView = acmd_context_get_world(&context, 2);
    const bool isComplete =
        firstView && secondView && acmd_context_get_point(&context, 1, first) && acmd_context_get_point(&context, 2, second);
    // Both picks have been read by now, and are given up whether or not the views can be aligned.
    acmd_context_clear(context);
    const int told = acmdToldSoFar();
    if (isComplete && plana().AlignViews(firstView, first, secondView, second, direction))
        plana().Update();
    else
        acmdTellOfIdleCommand(told);
}

void acmd_gr_refresh_view_object(int id, int view) {
    const drawings::ViewScope scope(view);
    if (const auto object = plana().GetObjectById(id)) plana().DrawObject(*object);
}

bool acmd_gr_model_objects_of_pick(bool asAssembly, acmd_context_t& context, bool forView) {
    std::vector<int> ids, subIds;
    acmd_context_get_objects(&context, 1, ids, &subIds);
    for (int& id : ids) {
        // The type belongs to the drawing object, so it is read before the id is replaced by that
        // of a model object.
        const int type = plana().GetObjectType(id);
        if (asAssembly) {
            const int object = plana().GetModelObject(id, type);
            const Ids_t assemblies = plana().GetModelRelations(object, 45);
            // The first relation is taken; an object without any is passed on itself.
            id = assemblies.empty() ? object : assemblies.front();
        } else if (type == GR_O_DRAWING_PART || type == GR_O_WELD) {
            id = plana().GetModelObject(id, type);
        }
    }
    const drawings::DatabaseScope model("Model");
    const bool isAccepted = model && (forView ? dia_view_set_values : SetValueFieldFromPicked)(ids, subIds);
    acmd_context_clear(context);
    return isAccepted;
}

bool acmd_gr_query_flag() { return isUserInput; }
void acmd_gr_set_query_flag(bool isRunning) { isUserInput = isRunning; }

DA_CALLBACK_AS(acmdAddToMasterDrawingCatalog, gr_add_to_master_drawing_catalog);

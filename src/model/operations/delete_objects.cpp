#include "model/operations/delete_objects.h"

#include <algorithm>
#include <set>
#include <string>
#include <string_view>
#include <unordered_set>
#include <utility>

#include "base/kit/fenestra_interface.h"
#include "base/messages/error_listener.h"
#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "calvix/model.h"
#include "calvix/part.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/objects/contacts.h"
#include "corpa/objects/own_deletions.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "dialogs/questions/questions.h"
#include "model/components/validation_answers.h"
#include "model/copy_move/bars_in_openings.h"
#include "model/lifecycle/command_validator.h"
#include "model/lifecycle/sketch_commands.h"
#include "model/operations/selection_commands.h"
#include "model/operations/splice_laps.h"
#include "view/drawers/visibility_status.h"
#include "view/mouse3d/clip_planes.h"
#include "view/selection/filters/view_filters.h"
#include "view/selection/object_kinds.h"
#include "view/selection/operation_lists.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"

namespace {

bool isOfType(const drSelected_s& record, int type) { return record.type == type || record.type == type + 100; }  // also in a component
bool isSingleBolt(const drSelected_s& record) { return isOfType(record, SEL_BOLT) && !models().IsWholeGroup(record.id, record.sub); }

// A component goes as a whole when nothing of it would be left.
void FoldSelectedComponents(drSelection_t& records) {
    if (models().GetCurrentDatabase() != 1) return;  // not in the editor of components
    std::unordered_set<int> going, tried, folded;
    for (const drSelected_s& record : records)
        if (!isSingleBolt(record)) going.insert(record.id);
    const auto goes = [&](int member) { return going.contains(member) || models().dbGetObjectType(member) == DB_POINT; };

    drSelection_t components;
    for (const drSelected_s& record : records) {
        int type = 0;
        const int owner = models().GetFather(record.id, &type);
        if (owner == record.id || (type != DB_JOINT && type != DB_MACRO) || !tried.insert(owner).second) continue;
        const Ids_t members = models().GetChildren(owner);
        if (!std::ranges::all_of(members, goes) || std::ranges::any_of(members, productmodel::RefuseLocked)) continue;
        folded.insert(members.begin(), members.end());
        components.push_back({owner, 0, 0});
    }
    std::erase_if(records, [&](const drSelected_s& record) { return folded.contains(record.id); });
    records.insert(records.end(), components.begin(), components.end());
}

void replaceReferenceContent(drSelection_t& records) {  // by the reference model that it belongs to
    for (drSelected_s& record : records)
        if (const int owner = record.type == SEL_REFERENCE ? models().GetOwner(DB_FOREIGN_OBJECT, record.id) : 0)
            record = {owner, 0, SEL_REFERENCE};
    std::set<std::pair<int, int>> seen;
    std::erase_if(records, [&](const drSelected_s& record) { return !seen.emplace(record.id, record.sub).second; });
}

bool isAnalysisPart(const drSelected_s& record) {
    return models().dbGetObjectType(record.id) == DB_ANALYSIS_PART && sel_is_made_for_analysed_part(record.id);
}

// Those of parts that stay would be missing in the analysis. A window easily catches them, or an end of them, with the rest.
void leaveOutAnalysisParts(drSelection_t& records) {
    std::erase_if(records, [](const drSelected_s& record) { return record.sub && isAnalysisPart(record); });
    if (!std::ranges::all_of(records, isAnalysisPart)) std::erase_if(records, isAnalysisPart);
}

// A connection that some of the parts share with others that stay is made anew without them, as when nobody has selected it.
void leaveOutSharedConnections(drSelection_t& records) {
    std::unordered_set<int> going;
    for (const drSelected_s& record : records) going.insert(record.id);
    const auto goes = [&](int part) { return going.contains(part); };
    std::erase_if(records, [&](const drSelected_s& record) {
        db_joint_c_tag joint;
        return models().ReadObjectRecord(record.id, DB_JOINT, joint) && !goes(joint.main) && std::ranges::any_of(joint.secondaries, goes) &&
               !std::ranges::all_of(joint.secondaries, goes);
    });
}

// Those of parts that stay go only when no part is selected with them: a window round a rail easily catches the base plates below it.
int leaveOutConnectionsOfOthers(drSelection_t& records) {
    std::unordered_set<int> going;
    for (const drSelected_s& record : records) going.insert(record.id);
    if (std::ranges::none_of(going, [](int id) { return models().dbGetObjectType(id) == DB_PART; })) return 0;
    return int(std::erase_if(records, [&](const drSelected_s& record) {
        db_joint_c_tag joint;
        return models().ReadObjectRecord(record.id, DB_JOINT, joint) && !going.contains(joint.main) &&
               std::ranges::none_of(joint.secondaries, [&](int part) { return going.contains(part); });
    }));
}

// "Select all" and windows also take what the selection filter has no rule for, though the user may have nothing but some parts in mind.
bool mayDeleteBeyondFilter(drSelection_t records) {
    std::unordered_set<int> going;
    for (const drSelected_s& record : records) going.insert(record.id);
    std::erase_if(records, [&](const drSelected_s& record) {
        return record.type == SEL_VIEW || isOfType(record, SEL_GRID) || sel_is_grid_plane(record.id) ||
               std::ranges::any_of(models().GetConnection(record.id, 0).parts, [&](int part) { return going.contains(part); });
    });
    const size_t count = sel_count_beyond_select_filter(records);
    std::string text = msgGetText("dialog", "ask_to_delete_beyond_filter");
    size_t position = 0;
    msgPutArgument(text, position, std::to_string(count));
    return count < 2 || diaAskQuestionRemembered("albl_Delete_confirmation", "main_frame", "warning", text.c_str(),
                                                 {"albl_Delete", "albl_Cancel"}, nullptr) == 1;
}

bool removeFromAnalysis(int id) {  // with its part, so that the analysis model tells what it counts
    coAnalysisPart_c part;
    if (models().dbGetObjectType(id) != DB_ANALYSIS_PART || !part.Select(id) || !part.GetPartId()) return false;
    analysis::ModelSet_i* const set = analysis::Analysis_i::Get()->GetModelSet();
    analysis::AnalysisModel_i* const model = set ? set->Get(part.GetModelId()) : nullptr;
    return model && model->DeletePart(part);
}

bool DeleteObject(int id, int sub) {
    if (!mopDeleteObject(id)) return false;  // locked, or gone with another one
    if (drVisibilityStatusIsEnabled()) drVisibilityStatusObjectShown(1, id, sub);
    return true;
}

void DeleteGridObjects(const Ids_t& grids) {
    for (const int id : grids)
        if (id) DeleteObject(id, 0);
}

void DeleteRecordList(const drSelection_t& records) {
    const model::ChangeBracket bracket;
    Ids_t ids;
    for (const drSelected_s& record : records) ids.push_back(record.id);
    const model::objects::DeletionByUser_c noted(ids);
    model::objects::NoteContactsOf(ids);
    Ids_t grids;  // they go only when nothing else was selected: they are easily caught with the rest
    for (size_t done = 0; const drSelected_s& record : records) {
        if (model::CancellableChange_c::IsCancelled(++done, records.size())) return;
        if (record.type == SEL_VIEW || (record.type == SEL_REFERENCE && models().GetOwner(DB_FOREIGN_OBJECT, record.id))) continue;
        if (isOfType(record, SEL_GRID) || sel_is_grid_plane(record.id)) {
            const int plane = models().GetSubObject(record.id, record.sub);
            grids.push_back(plane || record.sub ? plane : record.id);
        } else if (isSingleBolt(record)) {
            models().RemoveBolt(record.id, record.sub);
        } else if (record.type == SEL_SKETCH_ITEM) {
            DeleteSketchItem(record.id);
        } else {
            DeleteObject(record.id, record.sub);
        }
    }
    if (grids.size() == records.size())
        DeleteGridObjects(grids);
    else if (!grids.empty())
        msgShowByMode("info", "grids_or_gridplanes_not_deleted", msgInfo);
}

void DeleteRecords(drSelection_t records) {
    std::ranges::stable_sort(records, [](const drSelected_s& a, const drSelected_s& b) {
        const int order = models().DeletionOrder(a.id, b.id);
        return order ? order > 0 : a.sub > b.sub;  // the last bolt first: those before it keep their numbers
    });
    for (const drSelected_s& record : records) selt_unselect_object(record.id, record.sub);
    DeleteRecordList(records);
}

bool deleteClipPlanes() {
    const char* workarea = dau_getactiveworkareaname();
    const bool is3d = workarea && !kit_daw_getworkareaworld(workarea) && std::string_view(workarea).find("Zoom") == std::string_view::npos;
    return is3d && glDeleteMarkedClipPlanes(applGetViewNumberFromName(workarea));
}

}  // namespace

bool mopDeleteObject(int id) {
    if (id <= 10 || id == models().GetCurrentSketch()) return false;  // reserved, or what the cross-section editor works on
    if (removeFromAnalysis(id)) return true;
    mopUnlapBars(id);
    const bool dividedPours =
        models().dbGetObjectType(id) == DB_POUR_BREAK && !productmodel::Structural().ObjectIds(DB_POUR_OBJECT).empty();
    {
        const model::ChangeBracket bracket;
        const model::objects::DeletionByUser_c noted({id});
        if (!models().DeleteObject(id)) return false;
    }
    if (dividedPours) models().UpdatePours(0);
    return true;
}

DeleteResult DeleteObjects(drSelection_t records, bool skipValidation) {
    DeleteResult result{.count = static_cast<int>(records.size())};
    replaceReferenceContent(records);  // first, so that the user is asked about what will really go
    leaveOutAnalysisParts(records);
    leaveOutSharedConnections(records);
    Ids_t ids;
    for (const drSelected_s& record : records) ids.push_back(record.id);
    if (ids.empty())
        result.count = deleteClipPlanes();
    else if (skipValidation || int_command_validator_Validate(funCommandValidator_c::DELETE_OBJECTS, ids, result.refusal))
        DeleteRecords(std::move(records));
    else
        result.count = 0;
    return result;
}

int DeleteSelectedObjects() {
    drSelection_t selected = sel_get_selected_rows();
    drSelection_t records = sel_expand_assemblies(sel_with_group_members(selected));
    const Ids_t hidden = mopFindHidden(records);
    FoldSelectedComponents(records);
    const int connections = leaveOutConnectionsOfOthers(records);
    if (!mayDeleteBeyondFilter(records)) return 0;
    const cmdBarsInDeleted_c bars(records);
    const auto [count, refusal] = DeleteObjects(std::move(records), false);
    if (!count) {
        cmdCheckEditableObjects(refusal);
        return 0;
    }
    std::erase_if(selected, [](const drSelected_s& row) {  // their numbers may be those of other bolts and lines now
        return row.sub && (isOfType(row, SEL_BOLT) || isOfType(row, SEL_GRID));
    });
    selt_unselect_all();
    selt_add_list(selected, true);  // those that are still there
    const auto gone = std::ranges::count_if(hidden, [](int id) { return !models().dbGetObjectType(id); });
    if (gone) msgShowWarning("deleted_hidden", std::to_string(gone));
    if (connections) msgShowWarning("connections_not_deleted", std::to_string(connections));
    bars.Tell();
    return count;
}

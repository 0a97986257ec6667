/*
 * Records the revision rows of a drawing before and after each change, so that the model can
 * follow when the drawing's own steps are undone, repeated, saved or dropped. grChangeRevisions
 * makes the change and gives its name to the next step of the drawing; grKeepRevisionsOfStep must
 * follow once the marks are done, and decides whether the record stays. After that the steps are
 * found by name, and closing brings the rows to the saved state before the list is emptied.
 */
#include "drawings/editor/revision_steps.h"

#include <algorithm>
#include <map>
#include <memory>
#include <ranges>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/service_records.h"
#include "corpa/store/journal.h"
#include "corpa/store/store.h"
#include "drawings/production/drawing_list_dialog.h"
#include "plana/drawings.h"
#include "plana/records.h"
#include "plana/scopes.h"
#include "plana/step_names.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

using Rows_t = std::map<int, db_revision_c_tag>;  // by their numbers

struct Step_s {
    std::string name;
    int drawing;
    Rows_t before, after;
    bool isDone = true, isSaved = false;
};
std::vector<Step_s> steps;  // of the open drawing

// The id is left out, because a row that was taken back and repeated is inserted anew with id 0
// instead of its old one.
bool isSame(const db_revision_c_tag& a, const db_revision_c_tag& b) {
    return a.mark == b.mark && std::ranges::equal(a.date, b.date) && std::ranges::equal(a.text, b.text);
}

Rows_t rowsOf(int drawing) {
    Rows_t rows;
    db_revision_c_tag row;
    // Numbers without a row are skipped, so the map can have gaps.
    for (int number = 1; number <= models().GetLastRevision(drawing); ++number)
        if (models().GetRevision(drawing, number, row)) rows[number] = row;
    return rows;
}

void change(const std::function<void(productmodel::DbStructCrud_i&)>& deed) {  // no step of the model
    const drawings::DatabaseScope inModel("Model");
    const model::store::UnloggedScope_c unlogged(model::store::Db(model::store::DB_MODEL).Journal());
    // The temporary object is destroyed at the end of this statement, while both scopes above
    // still hold.
    deed(*std::unique_ptr<productmodel::DbStructCrud_i>(productmodel::CrudObject_c::CreateDbStructCrud()));
}

// What somebody has changed in the list of drawings meanwhile stays.
void replace(int drawing, const Rows_t& old, const Rows_t& fresh) {
    change([&](productmodel::DbStructCrud_i& crud) {
        const Rows_t now = rowsOf(drawing);
        const auto isNow = [&now](int number, const db_revision_c_tag& row) { return now.contains(number) && isSame(now.at(number), row); };
        // Going from the highest number down matters, since a row is deleted only while it is the
        // last revision: of 3 and 4, 4 has to go before 3 can.
        for (const auto& [number, row] : old | std::views::reverse)
            if (!fresh.contains(number) && isNow(number, row) && number == models().GetLastRevision(drawing)) {
                // The row is taken as it stands in the model now, as its id may differ from the
                // recorded one.
                db_revision_c_tag gone = now.at(number);
                crud.Delete(gone);
            }
        for (const auto& [number, row] : fresh) {
            db_revision_c_tag wanted = row;
            // A number that somebody has used meanwhile is not inserted a second time.
            if (!old.contains(number)) {
                wanted.id = 0;
                if (!now.contains(number)) crud.Insert(wanted);
            } else if (isNow(number, old.at(number)) && !isSame(row, old.at(number))) {
                wanted.id = now.at(number).id;
                crud.Update(wanted);
            }
        }
    });
    models().CommitChanges();
    if (db_drawing_c_tag entry; plana().ReadDrawingEntry(drawing, entry)) gr_drawing_list_update_drawing(&entry, &entry);
    for (const int sheet : plana().GetObjectIds(GR_O_SHEET)) plana().PostEvent(GR_E_PROPERTIES, 0, sheet, 0, GR_O_SHEET);
}

// Does nothing when the step is already in the wanted state, so callers need not check.
void set(Step_s& step, bool isDone) {
    if (step.isDone == isDone) return;
    isDone ? replace(step.drawing, step.before, step.after) : replace(step.drawing, step.after, step.before);
    step.isDone = isDone;
}

}  // namespace

void grChangeRevisions(int drawing, const std::function<void(productmodel::DbStructCrud_i&)>& deed) {
    // The count runs on after the list is cleared, so no name comes twice while the program runs.
    static int count = 0;
    Step_s step{"revision " + std::to_string(++count), drawing, {}, {}};
    step.before = rowsOf(step.drawing);
    change(deed);
    step.after = rowsOf(step.drawing);
    drawings::NameNextStep(step.name);
    steps.push_back(std::move(step));
}

void grKeepRevisionsOfStep(bool isMarkMade) {
    models().CommitChanges();
    // An empty name leaves the step in the list. Otherwise it is removed and undo can no longer
    // find it; its rows are taken back first unless a mark was made.
    if (drawings::TakeStepName().empty() || steps.empty()) return;
    if (!isMarkMade) set(steps.back(), false);
    steps.pop_back();
}

void grStepRevisions(const std::string& name, bool isUndo) {
    const auto step = std::ranges::find(steps, name, &Step_s::name);
    // Steps of the drawing that changed no revisions have no entry here.
    if (step == steps.end()) return;
    set(*step, !isUndo);
    plana().Update();
}

void grSaveRevisions() {
    // A step that is undone at the time of saving counts as not saved, even if an earlier save
    // included it.
    for (Step_s& step : steps) step.isSaved = step.isDone;
}

void grCloseRevisions() {
    // Newest first, as later rows rest on earlier ones; then the saved steps that were undone are
    // repeated, oldest first. If step 1 was saved and undone and step 2 made after it, 2 is taken
    // back and then 1 repeated.
    for (Step_s& step : steps | std::views::reverse)
        if (!step.isSaved) set(step, false);
    for (Step_s& step : steps)
        if (step.isSaved) set(step, true);
    steps.clear();
}

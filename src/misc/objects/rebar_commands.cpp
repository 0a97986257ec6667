/*
 * Checks the ids of a pick or of the selection, has the model library make the change and turns
 * the outcome into a number. Attaching and detaching go through tell, which prompts and highlights
 * after a success; the adaptivity setters share one loop over the selection inside a change
 * bracket. Ungrouping the selection and setting the top face also commit here, while the other
 * functions make no commit of their own.
 */
#include "misc/objects/rebar_commands.h"

#include <algorithm>

#include "base/model_library.h"
#include "corpa/objects/shown_faces.h"
#include "misc/objects/adaptivity.h"
#include "model/copy_move/bars_in_openings.h"
#include "model/operations/prompts.h"
#include "model/operations/top_in_form.h"
#include "view/libio/highlight.h"
#include "view/selection/selection_table.h"
#include "voluma/query_interface.h"

namespace {

bool isRebar(int id) { return id > 10 && models().dbGetObjectType(id) == DB_REBAR; }

bool isFree(int id) {  // what a component has made changes only in its editor
    return isRebar(id) && (models().GetEditContext() || models().GetFather(id) == id);
}

Ids_t selectedRebars() {
    Ids_t ids = selt_get_selected_ids();
    std::erase_if(ids, [](int id) { return !isRebar(id); });
    return ids;
}

int tell(bool isDone, const char* prompt, int bars) {
    if (!isDone) return 0;
    ShowPrompt(prompt);
    io_highlight_object(bars, true);
    return 1;
}

bool isFollower(int id) {  // of the part that it lives on
    const int type = models().dbGetObjectType(id);
    return type == DB_REBAR || type == DB_SURFACING || type == DB_JOINT;
}

// The count is taken while the bracket is still open; it closes on return. Objects whose change
// fails aren't counted.
template <class Change>
int changeSelectedFollowers(Change change) {  // how many
    const model::ChangeBracket bracket;
    return int(std::ranges::count_if(selt_get_selected_ids(), [&](int id) { return isFollower(id) && change(id); }));
}

}  // namespace

int AttachRebar(int part, int bars) {
    if (!isRebar(bars) || !tell(models().AttachRebar(part, bars), "Rebar_attached", bars)) return 0;
    cmdTellMisplacedBars(bars);
    return 1;
}

int AttachSelectedRebars(int part) {
    int attached = 0;
    // attached is 1 as soon as one set succeeds, not a count; the later ones are still tried.
    for (const int id : selectedRebars()) attached |= AttachRebar(part, id);
    return attached;
}

int DetachRebar(int bars) { return isRebar(bars) && tell(models().DetachRebar(bars), "Rebar_detached", bars); }

int DetachSelectedRebars() {
    int detached = 0;
    for (const int id : selectedRebars()) detached |= DetachRebar(id);
    return detached;
}

int GroupRebars(const Ids_t& bars, int like) {
    Ids_t members = bars.empty() ? selectedRebars() : bars;
    // like is taken out and put back in front, so it comes once and first. With bars 21, 22, 23
    // and like 22, where 23 isn't free, the members become 22, 21; a list of 22 alone makes no
    // group.
    std::erase_if(members, [&](int id) { return id == like || !isFree(id); });
    members.insert(members.begin(), like);
    int group = 0;
    return isFree(like) && members.size() > 1 && models().CreateRebarGroup(members, group);
}

int UngroupRebarGroup(int group) {
    Ids_t made;
    if (group != -1) return isFree(group) && models().UngroupRebars(group, made);
    int ungrouped = 0;
    for (const int id : selectedRebars()) ungrouped |= isFree(id) && models().UngroupRebars(id, made);
    if (ungrouped) models().CommitChanges();
    return ungrouped;
}

int SetSelectedAdaptivityDefault() {
    return changeSelectedFollowers([](int id) { return models().SetAdaptivityToDefault(id); });
}
int SetSelectedAdaptivity(int mode) {
    return changeSelectedFollowers([=](int id) { return models().SetAdaptivity(id, mode); });
}

int SetTopInFormFace(int face) {
    model::FacePolygon_s picked;
    if (!models().GetShownFace(face, picked) || !models().IsConcrete(picked.part)) return 0;
    solids::Solid_t body;
    {
        // The mode holds for this block, so the solid is made under it and later calls aren't
        // affected.
        const solids::SolidMode uncut(solids::ModeBody);
        body = solids::GetQueryInterface()->sol_create(picked.part);
    }
    const solids::Face_s* const found = model::objects::FaceOfPick(body, picked);
    // Passed on counting from 1: the face with index 0 goes in as 1.
    if (!found || !models().SetPartTopInFormFace(picked.part, found->index + 1)) return 0;
    models().CommitChanges();
    return ShowTopInFormFaceOf(picked.part);
}

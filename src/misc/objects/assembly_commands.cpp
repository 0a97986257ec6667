/*
 * Commands that build, extend, split and show assemblies, on one object or on the selection. Those
 * that change the model run in one order: collect the objects, ask what must be asked, let the
 * assembly service do the work, highlight where there is a result, and commit. Where welds and
 * bolts may go, the question comes before a ConnectorDeletion_c switches the service's edit mode,
 * so a refusal leaves the mode and the model untouched. cmdShowAssemblies only draws.
 */
#include "misc/objects/assembly_commands.h"

#include <algorithm>
#include <string>
#include <unordered_set>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/error_listener.h"
#include "base/messages/message.h"
#include "base/model_library.h"
#include "corpa/records/part.h"
#include "dialogs/questions/question.h"
#include "dialogs/questions/questions.h"
#include "misc/objects/assembly_highlight.h"
#include "view/dgl/grouping_boxes.h"
#include "view/drawers/dr_drawer_factory.h"
#include "view/drawers/visibility_status.h"
#include "view/libio/draw_views.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"

namespace {

using IdSet_t = std::unordered_set<int>;

model::AssemblyService_c& service() { return *models().GetAssemblyService(); }

Ids_t objectList(int object) { return object == -1 ? selt_get_selected_ids() : Ids_t{object}; }

// all_of is true for an empty list, so emptiness is tested first; otherwise an assembly without
// members would count as wholly selected.
bool areAllIn(const Ids_t& objects, const IdSet_t& set) {  // and there are some
    return !objects.empty() && std::ranges::all_of(objects, [&](int id) { return set.contains(id); });
}

// The first object alone decides which assembly is highlighted.
void highlightTopAssembly(const Ids_t& objects) {
    if (!objects.empty()) asmHighlightAssembly(service().GetTopAssembly(objects.front()));
}

// Must be a named local that lives until the command ends: its destructor puts the earlier mode
// back on every way out.
class ConnectorDeletion_c {  // meanwhile a part that changes its assembly loses the welds and bolts that held it
public:
    ConnectorDeletion_c() { service().SetEditMode(1); }
    ~ConnectorDeletion_c() { service().SetEditMode(before); }
    ConnectorDeletion_c(const ConnectorDeletion_c&) = delete;
    ConnectorDeletion_c& operator=(const ConnectorDeletion_c&) = delete;

private:
    // Members are initialised before the constructor's body runs, so this still reads the old
    // mode, before SetEditMode(1).
    int before = service().GetEditMode();
};

// --- Questions

class Warning_c : public diaQuestion_c {  // a fact and a question, yes or no
public:
    // The numbers given to the buttons let Ask() be used as a condition: 1 for yes, 0 for no.
    Warning_c(const char* titleKey, const char* factKey, const char* questionKey) {
        SetTitle(titleKey);
        SetThirdText("warning");
        message = (std::string(diaGetLabelText(factKey)) + '\n' + diaGetLabelText(questionKey)).c_str();
        SetButton1("albl__Yes", 1);
        SetButton2("albl__No", 0);
    }
};

// With no weld or bolt among the objects, or no objects, this is true without a question.
bool confirmConnectorDeletion(const Ids_t& objects) {
    return std::ranges::none_of(objects, [](int id) { return models().IsAssemblyConnector(id); }) ||
           Warning_c("albl_Delete_confirmation", "albl_WeldingsAndBoltsFormAssembly", "albl_DeleteWeldingsAndBolts").Ask();
}

void warnMultiAssemblyComponent() {
    diaAskQuestionRemembered(diaGetLabelText("albl_ManyAssembliesInComponent"), "", "warning",
                             diaGetLabelText("albl_WeDoNotFullySupportMultiAssemblyComponents"), {diaGetLabelText("albl_OK")},
                             diaGetLabelText("albl_do_not_show_this_message_again"));
}

// --- What the objects of a command stand for

// Connections whose parts all lie in one of the assemblies among the objects.
Ids_t connectionsWithin(const Ids_t& objects) {
    Ids_t connections;
    IdSet_t taken;
    for (const int assembly : objects) {
        if (models().GetObjectType(assembly) != DB_ASSEMBLY) continue;
        Ids_t parts = service().GetAssemblyObjects(assembly);
        // Only parts may stay, as they are compared with the parts of a connection below.
        std::erase_if(parts, [](int id) { return models().GetObjectType(id) != DB_PART; });
        const IdSet_t inAssembly(parts.begin(), parts.end());
        IdSet_t tried;
        for (const int part : parts) {
            // With parts 1, 2 and 3 in the assembly, a connection of 1 and 2 is taken, but one of
            // 3 and 9 is not. `tried` saves checking a connection again for each of its parts;
            // `taken` keeps it from being listed twice when several assemblies are given.
            const int owner = models().GetFatherOfType(DB_JOINT, part);
            if (owner && tried.insert(owner).second && areAllIn(models().GetChildren(owner, DB_PART), inAssembly) &&
                taken.insert(owner).second)
                connections.push_back(owner);
        }
    }
    return connections;
}

// If the user agrees, a connection takes the place of its parts: assembly 50 with parts 1 and 2 of
// connection 10 becomes 50 and 10. If not, the list stays as it is.
void replacePartsByComponents(Ids_t& objects) {
    const Ids_t connections = connectionsWithin(objects);
    if (connections.empty() ||
        !diaAskYesNoRemembered(diaGetLabelText("lbl_Add_to_assembly"), diaGetLabelText("albl_Add_component_children_to_assembly_warning")))
        return;
    IdSet_t replaced;
    for (const int connection : connections) {
        objects.push_back(connection);
        for (const int part : models().GetChildren(connection, DB_PART)) replaced.insert(part);
    }
    std::erase_if(objects, [&](int id) { return replaced.contains(id); });
}

// Assemblies that are among the objects themselves, or with all their members.
IdSet_t findWholeAssemblies(const Ids_t& objects) {
    const IdSet_t given(objects.begin(), objects.end());
    IdSet_t whole;
    for (const int assembly : asmAssembliesOf(objects))
        if (given.contains(assembly) || areAllIn(service().GetAssemblyObjectsAll(assembly), given)) whole.insert(assembly);
    return whole;
}

// An explosion takes the welds and bolts of all members, not only those of the picked one.
Ids_t withFellowMembers(const Ids_t& objects) {
    Ids_t members;
    for (const int assembly : asmAssembliesOf(objects))
        for (const int member : service().GetAssemblyObjects(assembly, 0, 0)) members.push_back(member);
    return members;
}

std::string whyNotAssembled(const Ids_t& objects) {
    // A single object skips the search and gets the general message. Otherwise the first part
    // whose assembly has at least two objects is named.
    for (const int id : objects.size() > 1 ? objects : Ids_t()) {
        db_part_s part;
        if (!models().ReadObjectRecord(id, DB_PART, part) || service().GetAssemblyObjects(part.assembly).size() < 2) continue;
        std::string text = msgGetText("info", "part_has_an_assembly");
        size_t position = 0;
        msgPutArgument(text, position, part.name + ' ' + std::to_string(id));
        return text;
    }
    return diaGetLabelText("albl_Create_sub_assembly_error_message");
}

Ids_t hierarchyAround(int assembly) {  // those above it, the nearest first; itself; those in it
    Ids_t hierarchy, below;
    // The level tells how many assemblies lie above, so at level 2 this adds the parent and then
    // the parent's parent, and at level 0 nothing.
    for (int level = service().GetLevel(assembly), above = assembly; level > 0; --level)
        hierarchy.push_back(above = service().GetParentAssembly(above));
    hierarchy.push_back(assembly);
    service().GetSubAssemblies(assembly, below);
    hierarchy.insert(hierarchy.end(), below.begin(), below.end());
    return hierarchy;
}

}  // namespace

bool ConfirmIncompatibleParts(int kind) {
    if (kind == model::ASSEMBLY_STEEL)
        return diaAskYesNoRemembered(diaGetLabelText("lbl_Add_to_assembly"),
                                     diaGetLabelText("albl_Add_incompatible_parts_to_assembly_warning"));
    return (kind == model::ASSEMBLY_PRECAST || kind == model::ASSEMBLY_IN_SITU) &&
           diaAskYesNoRemembered(diaGetLabelText("albl_Add_to_cast_unit"),
                                 diaGetLabelText("albl_Add_incompatible_parts_to_castunit_warning"));
}

// The question comes up only if some parts don't fit. A no doesn't cancel: AddObjects still runs,
// but is told not to allow the incompatible ones.
asmAddition_s asmAddObjects(int target, const Ids_t& objects) {
    const auto adder = models().CreateAssemblyAdder();
    const bool allowsIncompatible =
        adder->HasIncompatibleParts(target, objects) && ConfirmIncompatibleParts(models().GetAssemblyKind(target));
    unsigned flags = 0;
    const int count = adder->AddObjects(target, objects, allowsIncompatible, flags);
    // Bit 0 of the flags reports a component with several assemblies; cmdAddToAssembly warns about
    // it.
    return {count, (flags & 1) != 0};
}

int cmdAddToAssembly(int object, int target) {
    Ids_t objects = objectList(object);
    if (!confirmConnectorDeletion(objects)) return 0;
    const ConnectorDeletion_c deletion;
    // After the question about welds and bolts, so that one looks at the objects as they were
    // picked.
    replacePartsByComponents(objects);
    const asmAddition_s added = asmAddObjects(target, objects);
    if (added.hasMultiAssemblyComponent) warnMultiAssemblyComponent();
    if (added.count > 0) highlightTopAssembly({target});  // the first of the objects may be one that has no assembly
    // Runs even if nothing was added.
    models().CommitChanges();
    return added.count;
}

// Tries a new assembly first and a sub-assembly only if that isn't possible. If neither is, the
// user is told why and nothing changes.
int cmdMakeIntoAssembly(const Ids_t& given) {
    Ids_t objects = given.empty() ? selt_get_selected_ids() : given;
    if (!service().CanMakeAssembly(objects)) {
        if (!service().CanMakeSubAssembly(objects)) {
            msgShowError(whyNotAssembled(objects));
            return 0;
        }
        // A no here doesn't cancel the command but leaves the whole assemblies out. With members 1
        // and 2 of assembly 50 and only member 3 of a larger assembly 60 selected, yes keeps all
        // three and no goes on with 3 alone.
        const IdSet_t whole = findWholeAssemblies(objects);
        if (!whole.empty() &&
            !Warning_c("albl_Whole_assemblies_selected", "albl_You_have_whole_assemblies_selected", "albl_Do_you_wish_to_continueQ").Ask())
            std::erase_if(objects, [&](int id) { return whole.contains(models().GetAssemblyOf(id)); });
    }
    const int made = service().MakeAssembly(objects);
    if (!made) return 0;
    highlightTopAssembly({made});
    models().CommitChanges();
    return 1;
}

int cmdRemoveFromAssembly(int object) {
    const Ids_t objects = objectList(object);
    if (!confirmConnectorDeletion(objects)) return 0;
    const ConnectorDeletion_c deletion;
    // Zero or less means nothing was removed, so there is nothing to highlight or commit.
    if (service().RemoveFromAssembly(objects) <= 0) return 0;
    // Looked up after the removal, so it shows the top assembly that the first object belongs to
    // now.
    highlightTopAssembly(objects);
    models().CommitChanges();
    return 1;
}

int cmdExplodeAssembly(int object) {
    const Ids_t objects = objectList(object);
    // The question covers all members, while the explosion itself gets the assemblies of the
    // objects.
    if (!confirmConnectorDeletion(withFellowMembers(objects))) return 0;
    const ConnectorDeletion_c deletion;
    const bool isExploded = service().ExplodeAssembly(asmAssembliesOf(objects)) > 0;
    models().CommitChanges();
    return isExploded;
}

int cmdExplodeSubassembly(int object) {
    const Ids_t objects = objectList(object);
    if (objects.empty()) return 0;
    const bool isExploded = service().ExplodeSubAssembly(objects.front());
    models().CommitChanges();
    return isExploded;
}

int cmdChangeMainObject(int object) {
    const Ids_t objects = objectList(object);
    if (objects.empty() || !service().SetMainObject(objects.front())) return 0;
    asmHighlightAssembly(objects.front());
    models().CommitChanges();
    return 1;
}

int cmdShowAssemblies() {
    // Boxes are drawn only in a 3D view; the members are drawn in any view.
    const bool hasBoxes = applGetViewType(wrld_get_current_world()) == DR_VIEW_3D;
    // Selected assemblies can share relatives. With 11 and 12 both under 10, these sets give 10
    // one box and draw its members once.
    IdSet_t boxed, drawn;
    for (const int assembly : asmAssembliesOf(selt_get_selected_ids())) {
        for (const int shown : hasBoxes ? hierarchyAround(assembly) : Ids_t())
            if (boxed.insert(shown).second) dglShowGroupingBox97(shown, DGL_BOX_ATTACHED);
        if (const int top = service().GetTopAssembly(assembly); drawn.insert(top).second)
            for (const int member : service().GetAssemblyObjects(top)) {
                drVisibilityStatusAskFor(member);
                io_plot_object(member, nullptr);
            }
    }
    return 0;
}

DA_CALLBACK(cmdShowAssemblies);

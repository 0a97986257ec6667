/*
 * Looks at objects after they have been placed: whether they double others, and whether they reach
 * beyond the work area or the depth of the current view. Duplicates come first, since the user may
 * cancel the placing there and then nothing is left to show. The checks of place gather two flags,
 * the flags choose the question, and a yes enlarges the view just as far as the flags ask.
 * Reaches_c carries the boxes from the check to the enlarging, so that they needn't be asked for
 * twice where the view isn't turned.
 */
#include "model/copy_move/placement_checks.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/messages/short_list.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "catalogs/sketch/sketch_editor.h"
#include "corpa/inquire/figures.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/objects/duplicates.h"
#include "corpa/records/component.h"
#include "corpa/store/store.h"
#include "dialogs/views/expand_questions.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "shell/lifecycle/undo_redo.h"
#include "view/libio/highlight.h"
#include "view/table/view_table.h"
#include "view/world/world_views.h"

namespace {

// Single bits, so that one number can hold both findings.
constexpr int outsideWorkArea = 1, outsideViewDepth = 2;
constexpr double margin = 100;  // around objects for which the view is enlarged

bool isSwitchedOn(const char* variable) {
    // A variable that isn't set means on. The value 0 switches off, and so does a text without a
    // number, which atoi reads as 0.
    const char* value = std::getenv(variable);
    return !value || std::atoi(value);
}

// Zeros from lists of copies are passed over, and so are points.
bool isPlaced(int object) { return object && models().dbGetObjectType(object) != DB_POINT; }

bool getGlobalExtrema(int object, geometry::Extrema_c& box) { return models().GetExtrema(object, 5, box); }
bool getExtremaInView(int object, const applView_t& view, geometry::Extrema_c& box) {
    // The box comes in the current system, so that of the view has to stay in force during the
    // call.
    const geometry::SystemScope system(view.view_system);
    return models().GetExtrema(object, 4, box);
}

bool isInDepth(const geometry::Extrema_c& inView, const applView_t& view) {
    // depth_down counts downwards as a positive number: with 500 down and 1000 up, z may run from
    // -500 to 1000, limits included.
    return inView.min.z >= -view.depth_down && inView.max.z <= view.depth_up;
}

// How far objects reach in the model and in a view. Where that isn't turned, one answer tells both: of a connection it takes a look at all
// that it holds.
class Reaches_c {
public:
    Reaches_c(std::span<const int> objects, const applView_t& view) : objects(objects), view(view) {
        const geoMatrix4x3_t& toView = view.view_system.toLocal;
        const auto isKept = [&toView](const Vector_c& way) { return geometry::TransformDirection(toView, way) == way; };
        // `known` gets its size only if the three axes keep their directions exactly. Left empty,
        // it tells the methods below to ask the model each time.
        if (isKept({1, 0, 0}) && isKept({0, 1, 0}) && isKept({0, 0, 1})) known.resize(objects.size());
    }
    bool Global(size_t i, geometry::Extrema_c& box) {
        if (known.empty()) return getGlobalExtrema(objects[i], box);
        // An empty box means not yet asked. If the model gives no box, it may be asked again next
        // time.
        if (known[i].IsEmpty() && !getGlobalExtrema(objects[i], known[i])) return false;
        box = known[i];
        return true;
    }
    bool InView(size_t i, geometry::Extrema_c& box) {
        if (known.empty()) return getExtremaInView(objects[i], view, box);
        if (!Global(i, box)) return false;
        // Two corners suffice because the view is merely shifted here; after a turn they would no
        // longer span the box.
        for (Vector_c* corner : {&box.min, &box.max}) *corner = geometry::TransformPoint(view.view_system.toLocal, *corner);
        return true;
    }

private:
    // Refers to the list of the caller, which must outlive this object. The view is a copy, so
    // enlarging the caller's view doesn't disturb the results.
    const std::span<const int> objects;
    const applView_t view;
    std::vector<geometry::Extrema_c> known;
};

bool isInside(const geometry::Extrema_c& box, const applView_t& view) {
    const Vector_c &min = view.box_min, &max = view.box_max;
    return box.min.x >= min.x && box.min.y >= min.y && box.min.z >= min.z && box.max.x <= max.x && box.max.y <= max.y && box.max.z <= max.z;
}

// Another one of its kind joins the same parts at the same place. They have made room for each other, so their plates are not alike.
bool isMadeTwice(int component) {
    const auto* const made = model::store::Db().Get<db_joint_c_tag>(component);
    const auto partsOf = [](const db_joint_c_tag& joint) {
        Ids_t parts = joint.secondaries;
        // Points among the joined objects are left out, and the rest is sorted, so that the order
        // of selection makes no difference.
        std::erase_if(parts, [](int id) { return models().dbGetObjectType(id) == DB_POINT; });
        std::ranges::sort(parts);
        return parts;
    };
    // What isn't a joint is not made twice. The search stays among the components of the same main
    // part, and the component doesn't count as its own double.
    return made && std::ranges::any_of(models().GetComponents(made->main), [&](int id) {
               const auto* const other = id == component ? nullptr : model::store::Db().Get<db_joint_c_tag>(id);
               return other && other->main == made->main && other->joint_no == made->joint_no && other->name == made->name &&
                      partsOf(*other) == partsOf(*made) && geometry::Distance(other->frame[0], made->frame[0]) < 1;
           });
}

// "PURLIN 151 at 2/B/+3600": parts, or else what there is of bolts, bars and others.
std::string namesOf(const Ids_t& objects) {
    std::vector<std::string> parts, others;
    for (const int id : objects) {
        db_part_s part;
        geometry::Extrema_c box;
        const bool isPart = models().ReadObjectRecord(id, DB_PART, part);
        std::string name = isPart ? part.name + " " + std::to_string(id) : models().GetIdentificationText(id);
        if (isPart && getGlobalExtrema(id, box))
            if (const std::string place = model::inquire::PositionCode(box, true); !place.empty()) name += " at " + place;
        (isPart ? parts : others).push_back(name);
    }
    // Bolts and others are named only if there is no part among the objects.
    return msgShortList(parts.empty() ? others : parts);
}

int askDuplicateAction(int placing, const Ids_t& duplicates) {
    struct Texts_s {
        const char *title, *message;
    };
    const Texts_s texts = placing == CMD_COPYING ? Texts_s{"albl_Vorsk_Girdex__Copy", "albl_Similar_objects_already_exist_where_copying"}
                          : placing == CMD_CREATING
                              ? Texts_s{"albl_Vorsk_Girdex__Create", "albl_Similar_objects_already_exist_where_creating"}
                              : Texts_s{"albl_Vorsk_Girdex__Move", "albl_Similar_objects_already_exist_where_moving"};
    // Whatever is neither copying nor creating counts as a move, as in the choice of texts above.
    const bool isMove = placing != CMD_COPYING && placing != CMD_CREATING;
    const char* given = std::getenv(isMove ? "QZT_DISCARD_MOVE_DUPLICATES" : "QZT_DISCARD_COPY_DUPLICATES");
    // A number other than 0 in the variable is the answer, and no question is shown. Unset, 0 or
    // plain text leads to the dialog.
    if (const int answer = given ? std::atoi(given) : 0) return answer;
    const std::string message = diaGetLabelText(texts.message) + ("\n" + namesOf(duplicates));
    const int pressed = kit_dad_displayquestiondialog(diaGetLabelText(texts.title), "main_frame", "warning", message.c_str(),
                                                      diaGetLabelText("albl_Keep_duplicates"), diaGetLabelText("albl_Delete_duplicates"),
                                                      diaGetLabelText("albl__Cancel"), nullptr, nullptr, nullptr);
    return pressed ? pressed : CMD_CANCEL_PLACING;  // closed by Escape
}

void takeBack() {
    if (!model::store::Db().Journal().HasOpenChanges()) return;  // a move by nothing has no step of its own
    cmdPerformUndo();                                            // ends the step without its reports
    msgShowCancelled();
}

}  // namespace

int cmdCheckDuplicates(std::span<const int> objects, int placing, int* answer) {
    // Both lists are filled together: the duplicates are what was placed now, the originals what
    // stood there before and is highlighted.
    Ids_t duplicates, originals;
    if (!models().FindDuplicates(objects, placing, duplicates, originals)) return 0;
    io_highlight_objects(originals, true, 6);
    // Without a place for the answer this only counts: nothing is asked, replaced or taken back.
    if (answer) {
        *answer = askDuplicateAction(placing, duplicates);
        if (*answer == CMD_DELETE_DUPLICATES) model::objects::ReplaceDuplicates(duplicates, originals);
        if (*answer == CMD_CANCEL_PLACING) takeBack();
    }
    // Comes after each answer, as the highlight would else stay on. The number returned is that
    // found, even if the duplicates have been replaced by now.
    io_highlight_objects(originals, false, 6);
    return static_cast<int>(duplicates.size());
}

int cmdKeepUnlessDouble(int component) {
    const Ids_t parts = component ? models().GetChildren(component, DB_PART) : Ids_t();
    // A component without parts can't be compared and is kept. The search among the parts runs
    // only if no twin was found, and it gets no answer pointer because the question follows here.
    if (parts.empty() || !(isMadeTwice(component) || cmdCheckDuplicates(parts, CMD_CREATING, nullptr))) return component;
    // Cancelling deletes the component just as the answer to delete does; callers see 0 for both.
    if (askDuplicateAction(CMD_CREATING, parts) == CMD_KEEP_DUPLICATES) return component;
    models().DeleteObject(component);
    return 0;
}

namespace {

void checkPlacement(std::span<const int> objects, const applView_t& view, Reaches_c& reaches, int& flags) {
    // Read once for the whole session; a later change of the variables has no effect.
    static const bool checksWorkArea = isSwitchedOn("QZ_CHECKWORKAREAENABLED"), checksDepth = isSwitchedOn("QZ_CHECKVIEWDEPTHENABLED");
    if ((!checksWorkArea && !checksDepth) || edobIsCrossSectionEditorActive()) return;
    for (size_t i = 0; i < objects.size(); ++i) {
        if (model::CancellableChange_c::IsCancelled(i + 1, objects.size())) {
            flags = 0;  // what is taken back is no question
            return;
        }
        // With both flags set, further objects can't add anything.
        if (flags == (outsideWorkArea | outsideViewDepth)) return;
        if (!isPlaced(objects[i])) continue;
        geometry::Extrema_c box;
        // Each check stops once its flag is set, which spares asking for boxes. An object without
        // a box sets no flag.
        if (checksWorkArea && !(flags & outsideWorkArea) && reaches.Global(i, box) && !isInside(box, view)) flags |= outsideWorkArea;
        if (checksDepth && !(flags & outsideViewDepth) && reaches.InView(i, box) && !isInDepth(box, view)) flags |= outsideViewDepth;
    }
}

// Whoever looks at the whole from two sides sees it in both.
void expandViewsOfSameArea(const Vector_c& min, const Vector_c& max, const geometry::Extrema_c& area) {
    constexpr int last = 9;
    constexpr double same = 1;
    for (int number = 1; number <= last; ++number) {
        applView_t view;
        // The current view is left to expandView, which updates it itself.
        if (number == applGetCurrentView() || !applIsViewOpen(number) || !applGetViewRecord(view, number)) continue;
        // Both corners must agree within 1, so a view of some other area keeps its own.
        if (geometry::Distance(view.box_min, min) > same || geometry::Distance(view.box_max, max) > same) continue;
        view.box_min = area.min;
        view.box_max = area.max;
        models().UpdateView(view);
    }
}

void expandView(std::span<const int> objects, applView_t view, Reaches_c& reaches, int flags) {
    // Starts from the present box, so that the area can grow but not shrink.
    geometry::Extrema_c area;
    area.Add(view.box_min);
    area.Add(view.box_max);
    for (size_t i = 0; i < objects.size(); ++i) {
        if (!isPlaced(objects[i])) continue;
        // The model is asked only for what was found wanting: without a flag, that side of the
        // view stays as it is.
        if (geometry::Extrema_c box; flags & outsideWorkArea && reaches.Global(i, box)) {
            box.Grow(margin);
            area.Add(box.min);
            area.Add(box.max);
        }
        if (geometry::Extrema_c box; flags & outsideViewDepth && reaches.InView(i, box)) {
            // A lowest z of -700 needs a depth of 100 + 700 = 800. A view that is already deeper
            // keeps its depth.
            view.depth_down = std::max(view.depth_down, margin - box.min.z);
            view.depth_up = std::max(view.depth_up, box.max.z + margin);
        }
    }
    // Has to come before the box of this view is changed, since the other views are compared with
    // the old one.
    if (flags & outsideWorkArea) expandViewsOfSameArea(view.box_min, view.box_max, area);
    view.box_min = area.min;
    view.box_max = area.max;
    models().UpdateView(view);
    drawings::Drawings_i::Get()->DispatchEvents();
}

bool doesUserExpand(int flags) {
    const auto ask = flags == outsideWorkArea                        ? diaAskExpandWorkArea
                     : flags == outsideViewDepth                     ? diaAskExpandViewDepth
                     : flags == (outsideWorkArea | outsideViewDepth) ? diaAskExpandWorkAreaAndViewDepth
                                                                     : nullptr;
    // Flags of 0 choose no question, which counts as a no.
    return ask && ask();
}

}  // namespace

// Adds to the flags that the caller passes in, but a cancelled check sets them to 0. Without a
// current view they stay as they were.
void cmdCheckPlacement(std::span<const int> objects, int& flags) {
    applView_t view;
    if (!wrld_get_view_record(applGetCurrentView(), view)) return;
    Reaches_c reaches(objects, view);
    checkPlacement(objects, view, reaches, flags);
}

int cmdGetPlacementFlags(std::span<const int> objects) {
    int flags = 0;
    cmdCheckPlacement(objects, flags);
    return flags;
}

bool cmdIsInViewDepth(int object, const applView_t& view) {
    geometry::Extrema_c box;
    // An object without a box counts as in depth, as there is nothing to show of it.
    return !getExtremaInView(object, view, box) || isInDepth(box, view);
}

void cmdAskExpandForObjects(std::span<const int> objects, int flags) {
    if (doesUserExpand(flags)) cmdExpandWorkAreaAndViewDepth(objects, flags);
}

void cmdAskToShowAll(std::span<const int> objects) {
    // Taking out the depth flag leaves either the question about the work area or none.
    cmdAskExpandForObjects(objects, cmdGetPlacementFlags(objects) & outsideWorkArea);  // a plan leaves out other storeys on purpose
}

void cmdExpandWorkAreaAndViewDepth(std::span<const int> objects, int flags) {
    applView_t view;
    if (!wrld_get_view_record(applGetCurrentView(), view)) return;
    Reaches_c reaches(objects, view);
    expandView(objects, view, reaches, flags);
}

void cmdCheckCopiedObjects(int placing, std::span<const int> objects) {
    // Stays 0 if the check is left out for too many objects, and the placement is then checked as
    // usual.
    int answer = 0;
    const int most = optOptions_c::Get().GetInt("QZ_DUPLICATE_CHECK_LIMIT_FOR_COPY_AND_MOVE");  // with more it would take too long
    if (std::ssize(objects) <= most) cmdCheckDuplicates(objects, placing, &answer);
    applView_t view;
    if (answer == CMD_CANCEL_PLACING || !wrld_get_view_record(applGetCurrentView(), view)) return;
    // One object serves both the check and the enlarging, so boxes found by the first are used
    // again by the second.
    Reaches_c reaches(objects, view);
    int flags = 0;
    checkPlacement(objects, view, reaches, flags);
    if (doesUserExpand(flags)) expandView(objects, view, reaches, flags);
}

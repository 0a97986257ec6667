#include "dialogs/views/object_views.h"

#include <algorithm>
#include <array>
#include <optional>

#include "base/model_library.h"
#include "corpa/model/views.h"
#include "dialogs/views/view_lists.h"
#include "dialogs/views/view_openers.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "view/selection/selection_table.h"
#include "view/world/view_extents.h"

namespace {

using geometry::Cross;

constexpr Vector_c up{0, 0, 1};

struct Frame_s {  // of an object, upright
    Vector_c origin, along, across;
};

std::optional<Frame_s> frameOf(int object, bool isComponent = false) {
    Vector_c p[3];  // origin, x point, y point
    const geometry::SystemScope global{geoTransformation_t()};
    if (!models().GetCoordinateSystem(object, p)) return {};
    Vector_c across = Cross(p[0] - p[1], up);
    if (geometry::Length(across) <= 0.01) across = isComponent ? Cross(p[0] - p[2], up) : Cross(p[2] - p[0], up);  // it stands upright
    across = geometry::Normalised(across);
    return Frame_s{p[0], Cross(across, up), across};
}

enum Plane_e { Front, Top, End };

void setPlane(diaViewSubject_s& subject, const Frame_s& frame, Plane_e plane) {
    const auto& [origin, along, across] = frame;
    const Vector_c points[] = {origin, origin + (plane == End ? across : along), origin + (plane == Top ? across : up)};
    std::ranges::copy(points, subject.plane);
}

bool measure(diaViewSubject_s& subject, int object, bool isAssembly) {
    const geometry::SystemScope there(subject.System());
    return models().GetExtrema(object, isAssembly ? 4 : 2, subject.extents);
}

class Presentation_c {  // some objects have another shape while it lives, and in views that were opened meanwhile
public:
    Presentation_c() : before(models().GetPresentationState()) {}
    ~Presentation_c() {
        models().SetPresentationState(before);
        if (shown) models().KeepPresentationState(shown);
    }
    Presentation_c(const Presentation_c&) = delete;
    Presentation_c& operator=(const Presentation_c&) = delete;

    void Show(int state) {
        if (state && models().SetPresentationState(state)) shown = state;
    }

private:
    int before, shown = 0;
};

int report(int view, int* number) {
    if (!view) diaReportTooManyViews();
    if (number) *number = view;
    return 1;
}

int openPartView(int object, diaObjectViewKind_e kind, int* view, const model::UndeformedRequest_s* request = nullptr) {
    const bool isAssembly = view;
    const int part = isAssembly ? models().GetMainPart(object) : object;
    diaViewSubject_s subject{.is3d = true, .kind = kind};
    if (kind == diaUndeformedView) {
        subject.name = isAssembly ? "(Undeformed view)" : request ? "(Custom undeformed view)" : "(Part undeformed view)";
        subject.sets = {isAssembly ? "assembly_undeformed_view" : request ? "custom_undeformed_view" : "part_undeformed_view"};
    } else if (kind == diaUnfoldedView) {
        subject.name = "(Part unfolded view)";
        subject.sets = {"part_unfolded_view"};
    } else {
        subject.name = kind == diaProfilePreview ? "(Profile preview)" : isAssembly ? "(Basic view)" : "(Part basic view)";
        subject.sets = {isAssembly ? "assembly_basic_view" : "part_basic_view"};
    }

    Presentation_c presentation;
    model::UndeformedRequest_s own;
    if (kind == diaUndeformedView && (request || models().GetUndeformedRequest(part, own))) {
        const int state = models().CreatePresentationState();
        models().AddUndeformed(state, request ? *request : own);
        presentation.Show(state);
    } else if (kind == diaUnfoldedView) {
        const int state = models().CreatePresentationState();
        models().AddUnfolded(state, part);
        presentation.Show(state);
    }
    if (request)
        std::ranges::copy(request->p, subject.plane);
    else if (const auto frame = frameOf(part))
        setPlane(subject, *frame, Front);
    if (request) {  // of the whole model
        geometry::Extrema_c model;
        wrld_get_model_extents(model);
        subject.extents = geometry::TransformBox(subject.System().toLocal, model);
    } else if (!measure(subject, object, isAssembly)) {
        return 0;
    }
    if (kind == diaUnfoldedView) {  // it lies along its first leg, as long as all of them
        const geometry::SystemScope there(subject.System());
        const std::vector<Vector_c> line = models().GetReferenceLine(part);
        double length = 0;
        for (size_t i = 1; i < line.size(); ++i) length += geometry::Distance(line[i - 1], line[i]);
        if (length > 0) subject.extents.Add(line[0] + geometry::Normalised(line[1] - line[0]) * length);
    }
    return report(diaOpenViewOf(subject), view);
}

struct Direction_s {
    const char* name;
    Plane_e plane;
    bool is3d;
};
constexpr Direction_s directions[] = {{"front", Front, false}, {"top", Top, false}, {"end", End, false}, {"persp", Top, true}};
std::string titleOf(const Direction_s& direction) { return direction.is3d ? "perspective" : direction.name; }

int openComponentViews(int component, std::span<const Direction_s> wanted, const char* title, bool isImaginary = false) {
    const int type = models().dbGetObjectType(component);
    if (type != DB_JOINT && type != DB_MACRO) return 1;
    const auto frame = frameOf(component, true);
    if (!frame) return 1;
    Presentation_c presentation;
    if (isImaginary) presentation.Show(models().GetImaginaryState(component));
    int view = 0, placement = 0;
    for (const Direction_s& direction : wanted) {
        diaViewSubject_s subject{.is3d = direction.is3d, .turnsOnce = &direction == &wanted.back(), .placement = ++placement};
        subject.isComponent = true;
        subject.keepsName = isImaginary;
        subject.name = "(Component " + (title ? std::string(title) : titleOf(direction)) + " view)";
        const std::string set = std::string("_") + (title ? "basic" : direction.name) + "_view";
        subject.sets = {"component" + set, "connection" + set, "joint" + set};
        setPlane(subject, *frame, direction.plane);
        if (!measure(subject, component, false)) {
            logPrintf(1, "%s has no extrema! Using 350 mm each direction!\n", type == DB_MACRO ? "Macro" : "Connection");
            subject.extents = {{0, 0, 0}, {0, 0, 0}};
        }
        view = diaOpenViewOf(subject);
    }
    if (!view && !isImaginary) diaReportTooManyViews();
    return 1;
}

}  // namespace

int diaCreateObjectBasicView(int object, int* view) { return openPartView(object, diaOrdinaryView, view); }
int diaCreateUndeformedView(int part) { return openPartView(part, diaUndeformedView, nullptr); }
int diaCreateAssemblyUndeformedView(int assembly, int* view) { return openPartView(assembly, diaUndeformedView, view); }
int diaCreateUnfoldedView(int part) { return openPartView(part, diaUnfoldedView, nullptr); }
int diaCreateProfilePreviewView(int part) { return openPartView(part, diaProfilePreview, nullptr); }

int diaCreateUndeformedViewFromPoints(const Vector_c (&points)[3]) {
    model::UndeformedRequest_s request;
    return models().MakeUndeformedRequest(points, request) ? openPartView(0, diaUndeformedView, nullptr, &request) : 0;
}

int diaCreatePartFourViews(int object, int (*views)[4]) {
    const auto frame = frameOf(views ? models().GetMainPart(object) : object);
    if (!frame) return 0;
    int view = 0;
    for (int i = 0; i < 4; ++i) {
        const Direction_s& direction = directions[i];
        diaViewSubject_s subject{.is3d = direction.is3d, .turnsOnce = i == 3, .placement = i + 1};
        std::string title = titleOf(direction) + " view)";
        if (views) title[0] = static_cast<char>(title[0] - 'a' + 'A');
        subject.name = (views ? "(" : "(Part ") + title;
        subject.sets = {std::string(views ? "assembly_" : "part_") + direction.name + "_view"};
        setPlane(subject, *frame, direction.plane);
        if (!measure(subject, object, views)) return 0;
        view = diaOpenViewOf(subject);
        if (views) (*views)[i] = view;
    }
    return report(view, nullptr);
}

void diaGetAssemblyViewPlane(int object, int plane, Vector_c (&points)[3], std::string& name, std::string& set) {
    constexpr struct {
        const char *name, *set;
        Plane_e plane;
    } sides[] = {{"(Front view)", "assembly_front_view", Front},
                 {"(Top view)", "assembly_top_view", Top},
                 {"(Back view)", "assembly_back_view", End},
                 {"(Bottom view)", "assembly_bottom_view", Top}};
    const auto frame = frameOf(object);
    if (!frame || plane < 0 || plane >= 4) return;
    diaViewSubject_s subject;
    setPlane(subject, *frame, sides[plane].plane);
    std::ranges::copy(subject.plane, points);
    name = sides[plane].name;
    set = sides[plane].set;
}

int diaCreateComponentView(int component) {
    constexpr Direction_s basic[] = {{"basic", Front, true}};
    return openComponentViews(component, basic, "basic");
}
int diaCreateComponentFourViews(int component) { return openComponentViews(component, directions, nullptr); }
int diaCreateComponentImaginaryView(int component) {
    constexpr Direction_s basic[] = {{"basic", Front, true}};
    return openComponentViews(component, basic, "Imaginary", true);
}

int diaCreateViewByExtrema() {
    diaViewSubject_s subject{.sets = {"basic_view"}, .name = "(Selected objects)", .is3d = true};
    const geometry::SystemScope there(subject.System());
    for (const int id : selt_get_selected_ids())
        if (geometry::Extrema_c box; models().GetExtrema(id, models().dbGetObjectType(id) == DB_ASSEMBLY ? 4 : 2, box))
            subject.extents.Add(box);
    if (subject.extents.IsEmpty()) return 0;
    int view = 0;
    report(diaOpenViewOf(subject), &view);
    return view;
}

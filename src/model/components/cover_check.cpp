#include "model/components/cover_check.h"

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "base/kit/callback.h"
#include "base/messages/message_status.h"
#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/co_creator.h"
#include "fundora/cancel.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/geo_point_in_polygon.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"
#include "model/operations/selected_objects.h"
#include "os/path.h"
#include "voluma/query_interface.h"

using geometry::Cross, geometry::Dot, geometry::Normalised;

namespace {

constexpr double tolerance = 0.01;

// --- Log and history: opened for each line, so that nothing is lost when the program ends

std::string pathOf(const char* option) {
    const std::string name = optOptions_c::Get().GetString(option);
    return name.empty() ? name : tool_create_full_filename(db_get_project_directory_name(), name);
}

void write(const std::string& line, const char* logMode = "a") {
    for (const auto& [option, mode] :
         {std::pair("QZ_COVER_THICKNESS_CHECK_LOG", logMode), std::pair("QZ_COVER_THICKNESS_CHECK_HISTORY", "a")}) {
        const std::string path = pathOf(option);
        FILE* file = path.empty() ? nullptr : os::Fopen(path, mode);
        if (!file) continue;
        std::fputs(line.c_str(), file);
        std::fclose(file);
    }
}

std::string now() {
    optOptions_c& options = optOptions_c::Get();
    return tools::get_current_date_string(options.IsImperialDate()) + " " + tools::get_current_time_string(options.IsImperialTime());
}

// --- Faces

struct Face_s {
    std::vector<Vector_c> polygon;
    Vector_c inward;
    int side = 0;
};

int sideOf(const Vector_c& inward, const Vector_c& x, const Vector_c& y) {  // the axis that the face looks along most
    const double limit = std::sqrt(0.5);                                    // 45 degrees
    if (const double along = Dot(inward, x); std::abs(along) >= limit) return along > 0 ? 1 : 2;
    if (const double along = Dot(inward, y); std::abs(along) >= limit) return along > 0 ? 6 : 5;
    return Dot(inward, Cross(x, y)) > 0 ? 3 : 4;
}

std::vector<Face_s> facesOf(int part) {
    std::vector<Face_s> faces;
    Vector_c system[3];
    const solids::SolidMode mode(0x105F);
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(part);
    if (!solid || !models().GetCoordinateSystem(part, system)) return faces;
    const Vector_c x = Normalised(system[1] - system[0]), toPlane = system[2] - system[0];
    const Vector_c y = Normalised(toPlane - x * Dot(toPlane, x));
    for (const solids::Face_s& face : solid->faces) {
        Face_s& found = faces.emplace_back();
        for (const int vertex : solid->loops[face.firstLoop].vertices) found.polygon.push_back(solid->vertices[vertex]);
        found.inward = -face.normal;
        found.side = sideOf(found.inward, x, y);
    }
    return faces;
}

std::vector<BarLine_s> barsOf(int rebar) {
    const std::unique_ptr<coCommonObject_c> object(model::GetCoCreatorInterface()->CreateFromObject(rebar));
    const auto* bars = dynamic_cast<const coRebar_c*>(object.get());
    return bars ? bars->GetBarPolylines(31) : std::vector<BarLine_s>();
}

// How far the surface of the bar reaches from this point of its axis: nowhere where the bar ends squarely before the face.
double reachTowards(const Vector_c& inward, const BarLine_s& bar, size_t point) {
    double reach = 0;
    for (const size_t leg : {point, point + 1})
        if (leg > 0 && leg < bar.points.size())
            reach = std::max(reach, geometry::Length(Cross(Normalised(bar.points[leg] - bar.points[leg - 1]), inward)));
    return reach * bar.diameter / 2;
}

double smallestShortCover(const Face_s& face, const std::vector<BarLine_s>& bars, const double (&required)[6]) {  // 0 none
    double smallest = 0;
    for (const BarLine_s& bar : bars) {
        if (cncl_cancel_pressed()) break;
        for (size_t i = 0; i < bar.points.size(); ++i) {
            const Vector_c& point = bar.points[i];
            const double depth = Dot(point - face.polygon[0], face.inward), cover = depth - reachTowards(face.inward, bar, i);
            if (depth > 0 && coverCheckIsShort(required, cover, face.side) && (smallest == 0 || cover < smallest) &&
                geo_point_in_polygon_3d(point, static_cast<int>(face.polygon.size()), face.polygon.data(), tolerance))
                smallest = cover;
        }
    }
    return smallest;
}

bool asksForCover(int part) {
    double cover[6] = {};
    return models().GetRequiredCover(part, cover) && std::ranges::max(cover) > 0;
}

}  // namespace

const char* coverCheckSideName(int side) {
    static constexpr const char* names[] = {"START", "END", "LEFT", "RIGHT", "TOP", "BOTTOM"};
    return side >= 1 && side <= 6 ? names[side - 1] : "";
}

bool coverCheckIsShort(const double (&required)[6], double cover, int side) {
    return cover > 0 && side >= 1 && side <= 6 && required[side - 1] - cover > 0.001;
}

bool coverCheckIsConcretePart(int object) {
    const int kind = models().GetPartCode(object) / 10;
    return kind >= 3 && kind <= 8;
}

bool coverCheckPart(int part) {
    double stored[6] = {};  // right, left, bottom, top, end, start
    if (!models().GetRequiredCover(part, stored)) return false;
    const double required[6] = {stored[5], stored[4], stored[1], stored[0], stored[3], stored[2]};
    const geometry::SystemScope global({});
    const Ids_t rebars = models().GetRebars(part);
    if (rebars.empty()) return false;
    std::vector<std::vector<BarLine_s>> bars;
    for (const int rebar : rebars) bars.push_back(barsOf(rebar));

    bool isShort = false;
    for (const Face_s& face : facesOf(part))
        for (size_t i = 0; i < rebars.size() && !cncl_cancel_pressed(); ++i) {
            const double cover = smallestShortCover(face, bars[i], required);
            if (cover == 0) continue;
            isShort = true;
            write(tools::FormatText("Failing -> %s <-> %s %s - %.1f < %.1f\n", models().GetIdentificationText(rebars[i]).c_str(),
                                    models().GetIdentificationText(part).c_str(), coverCheckSideName(face.side), cover,
                                    required[face.side - 1]));
        }
    return isShort;
}

int coverCheckRun() {
    const Ids_t objects = mopGetSelectedContent();
    if (objects.empty()) {
        msgShowInfo("info", "cover_check_needs_concrete");
        return 0;
    }
    write("*** Cover thickness check (" + db_get_username() + "): " + now() + "\n", "w");
    cncl_display_cancel_dialog(1000);
    bool isShort = false;
    for (size_t done = 0; done < objects.size() && !cncl_cancel_pressed();) {
        if (coverCheckIsConcretePart(objects[done])) isShort |= coverCheckPart(objects[done]);
        cncl_set_progress_pos(1, static_cast<int>(100 * ++done / objects.size()));
    }
    const bool hasConcrete = std::ranges::any_of(objects, coverCheckIsConcretePart);
    if (cncl_cancel_pressed())
        msgShowByMode("info", "operation_canceled", msgInfo);
    else
        msgShowInfo("info", !hasConcrete                                  ? "cover_check_needs_concrete"
                            : isShort                                     ? "cover_is_too_thin"
                            : std::ranges::none_of(objects, asksForCover) ? "cover_is_not_asked_for"
                                                                          : "cover_is_thick_enough");
    if (const std::string log = pathOf("QZ_COVER_THICKNESS_CHECK_LOG"); isShort && !log.empty()) qzShowReportInListDialog(log.c_str());
    cncl_delete_cancel_dialog();
    write("*** Operation finished: " + now() + "\n\n");
    return isShort;
}

bool coverCheckRebarExtent(int object, geometry::Extrema_c& box) {
    const std::unique_ptr<coCommonObject_c> handle(model::GetCoCreatorInterface()->CreateFromObject(object));
    const auto* mesh = dynamic_cast<const coRebarMesh_c*>(handle.get());
    geometry::Extrema_c found;
    if (mesh)
        for (const BarLine_s& bar : mesh->GetBarPolylines(31))
            for (const Vector_c& point : bar.points) found.Add(point);
    else if (!models().GetSolidExtrema(object, found))
        return false;
    if (found.IsEmpty()) return false;
    found.Grow(100);
    box = found;
    return true;
}

int coverCheckPairDistance(int a, int b, int code, double rebarTolerance, double otherTolerance, bool isCoverTested) {
    const auto isRebar = [](int id) { return models().dbGetObjectType(id) == DB_REBAR; };
    if (!isRebar(a)) std::swap(a, b);
    if (!isRebar(a)) return -1;
    if (isRebar(b)) return models().TestDistance(a, b, code, rebarTolerance);
    int material = 0;
    std::string name;
    const std::unique_ptr<coCommonObject_c> other(model::GetCoCreatorInterface()->CreateFromObject(b));
    if (!isCoverTested && other && other->GetProperty("proMATERIAL", name) && models().GetMaterialCatalog() &&
        models().GetMaterialCatalog()->GetMaterialType(name, material) && material == 2)
        return -1;  // a bar lies in concrete
    return models().TestDistance(a, b, code, isCoverTested ? otherTolerance : 0);
}

DA_CALLBACK_AS(acmdCheckCoverThickness, coverCheckRun);

/*
 * Converts welds to polygon welds and shows, sets or removes a weld's own cross section.
 * Conversion joins the runs of a seam into lines and makes one weld per line, the first of which
 * takes over the old weld. The section commands take the first selected weld; findSectionPlane
 * gives one global plane both for the view and for the points drawn in it, so that the two agree.
 * Changes are made on weld objects read by weldOf and reach the model with Modify or Insert.
 */
#include "misc/objects/weld_commands.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <set>

#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/co_weld.h"
#include "corpa/objects/seams.h"
#include "corpa/records/connectors.h"
#include "corpa/store/store.h"
#include "dialogs/views/view_openers.h"
#include "geometry/current_system.h"
#include "geometry/geo_matrix.h"
#include "geometry/vector_math.h"
#include "view/libio/plot_buffer.h"
#include "view/selection/selection_table.h"

using geometry::Cross, geometry::Dot;

namespace {

// The values are the seam numbers given to GetSeam and SetSeam, so they can't be reordered: 3 and
// 4 hold the custom sections for above and below.
enum Seam_e { Above = 1, Below, OwnAbove, OwnBelow };
using Seam_t = std::shared_ptr<coWeldSeam_i>;
using Plane_t = Vector_c[3];  // origin, x point, plane point

// Each call reads a weld object of its own; null when the id isn't a weld or can't be selected.
std::unique_ptr<coWeld_c> weldOf(int id) {
    auto weld = std::make_unique<coWeld_c>();
    return id > 10 && models().dbGetObjectType(id) == DB_WELDING && weld->Select(id) ? std::move(weld) : nullptr;
}

std::unique_ptr<coWeld_c> selectedWeld() {
    const Ids_t selected = selt_get_selected_ids();
    return selected.empty() ? nullptr : weldOf(selected.front());
}

void clearSeam(coWeldSeam_i& seam) {
    seam.SetAngle(0).SetContour(0).SetEffectiveThroat(0).SetFinish(0).SetIncrements(0).SetLength(0).SetPitch(0).SetSeamValueB({});
    seam.SetSide(2).SetRootFace(0).SetRootOpening(0).SetSize(0).SetSizePrefix("").SetType(0).SetSeamValueA("");
}

// a and b have one entry per piece of the path, so all three are turned together to keep entry i
// with the piece from point i to i + 1.
void turn(WeldCrossSection_s& line) {
    for (std::vector<Vector_c>* list : {&line.path, &line.a, &line.b}) std::ranges::reverse(*list);
}

// Runs that go on where another one ends are one line, as around a tube.
std::vector<WeldCrossSection_s> joinRuns(std::vector<WeldCrossSection_s> runs) {
    constexpr double gap = 2;  // what is too short to be welded is no run
    std::vector<WeldCrossSection_s> lines;
    while (!runs.empty()) {
        WeldCrossSection_s line = std::move(runs.front());
        runs.erase(runs.begin());
        // Grows the line at its back, turns it and grows it at the other end; the second turn
        // restores the direction.
        for (int ends = 0; ends < 2; ++ends, turn(line))
            while (!runs.empty()) {
                const auto away = [&line](const WeldCrossSection_s& run) {
                    const Vector_c& end = line.path.back();
                    return std::min(geometry::Distance(end, run.path.front()), geometry::Distance(end, run.path.back()));
                };
                const auto next = std::ranges::min_element(runs, {}, away);
                if (away(*next) > gap) break;
                // The run has to begin where the line ends.
                if (geometry::Distance(line.path.back(), next->path.front()) > away(*next)) turn(*next);
                // The first point is left out, as the line already ends there: 3 points and 3
                // points give 5, and the 2 + 2 entries of a still fit the 4 pieces.
                line.path.insert(line.path.end(), next->path.begin() + 1, next->path.end());
                line.a.insert(line.a.end(), next->a.begin(), next->a.end());
                line.b.insert(line.b.end(), next->b.begin(), next->b.end());
                runs.erase(next);
            }
        // Makes the end exactly the start, so that a ring is truly closed. A triangle needs 4
        // points; with 3 the path merely goes there and back.
        if (line.path.size() > 3 && geometry::Distance(line.path.front(), line.path.back()) <= gap) line.path.back() = line.path.front();
        lines.push_back(std::move(line));
    }
    return lines;
}

// A weld for one line of a seam. The AISC puts what is on the arrow's side below the line.
std::unique_ptr<coWeld_c> polygonWeld(const coWeld_c& weld, const std::vector<Vector_c>& line, int seam, bool isAisc) {
    std::unique_ptr<coWeld_c> made = weldOf(weld.GetId());
    const db_weld_s& record = weld.Record();
    const bool sharesLine = record.around && model::objects::HasSeam(record, Above) && model::objects::HasSeam(record, Below);
    if (sharesLine) return made && made->SetPolygon(line) ? std::move(made) : nullptr;
    // Read twice, since clearing one must leave the sizes in the other.
    const Seam_t sizes = weld.GetSeam(seam), none = weld.GetSeam(seam);
    if (!made || !sizes || !none) return nullptr;
    clearSeam(*none);
    const bool isDone =
        made->SetSeam(Above, isAisc ? none : sizes) && made->SetSeam(Below, isAisc ? sizes : none) && made->SetPolygon(line);
    return isDone ? std::move(made) : nullptr;
}

// Square to the seam, in the middle of its longest straight piece; global
bool findSectionPlane(const coWeld_c& weld, Plane_t& plane) {
    const Seam_t seam = weld.GetSeam(Above);
    const std::vector<WeldCrossSection_s> runs = seam ? seam->GetSeamValueB() : std::vector<WeldCrossSection_s>();
    if (runs.empty()) return false;
    const auto& [path, a, b, points] = runs.front();
    // a and b are indexed by piece below: three points need two entries in each.
    if (path.size() < 2 || a.size() != path.size() - 1 || b.size() != a.size()) return false;
    size_t longest = 0;
    for (size_t i = 1; i < a.size(); ++i)
        if (geometry::Distance(path[i], path[i + 1]) > geometry::Distance(path[longest], path[longest + 1])) longest = i;
    const Vector_c middle = (path[longest] + path[longest + 1]) / 2, x = a[longest];
    // Square to a and to the piece, and turned over below if it points away from b. Its length is
    // zero when a runs along the piece, and then there is no plane.
    Vector_c y = Cross(x, path[longest + 1] - path[longest]);
    if (Dot(y, b[longest]) < 0) y = -y;
    if (geometry::Length(y) < 1e-6) return false;
    const std::vector<Vector_c> system = weld.GetCoordinateSystem();
    geoMatrix4x3_t own;
    if (!geo_matrix_from_three_points(system[0], system[1], system[2], own)) return false;
    const Vector_c local[] = {middle, middle + x, middle + y};
    for (int i = 0; i < 3; ++i) plane[i] = geometry::TransformPoint(own, local[i]);
    return true;
}

bool setOwnSection(coWeld_c& weld, int seam, const std::string& text) {
    const Seam_t changed = weld.GetSeam(seam);
    if (!changed) return false;
    changed->SetSeamValueA(text);
    return weld.SetSeam(seam, changed);
}

}  // namespace

void cmdConvertToPolygonWeld(const Ids_t& welds) {
    const bool isAisc = optOptions_c::Get().GetBool("QZ_AISC_WELD_MARK");
    const geometry::SystemScope global{geoTransformation_t()};
    const model::ChangeBracket bracket;
    for (const int id : std::set<int>(welds.begin(), welds.end())) {
        const std::unique_ptr<coWeld_c> weld = weldOf(id);
        if (!weld || weld->IsPolygonWeld()) continue;
        std::vector<std::unique_ptr<coWeld_c>> made;
        for (const int seam : {Above, Below})
            for (const WeldCrossSection_s& line : joinRuns(model::objects::WeldedSeamOf(*model::store::Db().Get<db_weld_s>(id), seam)))
                made.push_back(polygonWeld(*weld, line.path, seam, isAisc));
        if (made.empty()) msgShowByMode("info", "weld_without_seam", msgPromptAndBell);
        if (std::ranges::any_of(made, [](const auto& one) { return !one; })) continue;  // all of it, or the weld stays as it is
        // The first keeps the old id and is modified; id 0 makes the others new. Three lines give
        // one Modify and two Inserts.
        for (size_t i = 1; i < made.size(); ++i) made[i]->SetIdentifier(0);
        for (const auto& one : made) one->GetIdentifier() ? one->Modify() : one->Insert();
    }
}

int cmdShowWeldCrossSectionView() {
    const std::unique_ptr<coWeld_c> weld = selectedWeld();
    Plane_t plane;
    if (weld && findSectionPlane(*weld, plane)) return diaCreateWeldCrossSectionView(plane, weld->GetId());
    msgShowByMode("info", weld ? "weld_without_seam" : "select_weld_first", msgPromptAndBell);
    return 0;
}

bool cmdDefineWeldCustomCrossSection(const std::vector<Vector_c>& points) {
    const std::unique_ptr<coWeld_c> weld = selectedWeld();
    Plane_t plane;
    if (!weld || points.size() < 3 || !findSectionPlane(*weld, plane)) return false;
    geoMatrix4x3_t section;
    if (!geo_inverse_matrix_from_three_points(plane[0], plane[1], plane[2], section)) return false;
    std::vector<Vector_c> drawn;
    // From the current system to global, then into the section plane, whose origin is the middle
    // of the seam's longest piece.
    for (const Vector_c& p : points) drawn.push_back(geometry::TransformPoint(section, geometry::ToGlobal(p)));
    return setOwnSection(*weld, OwnAbove, models().MakeCustomCrossSectionText(drawn)) && weld->Modify();
}

void cmdRemoveWeldCustomCrossSection() {
    const std::unique_ptr<coWeld_c> weld = selectedWeld();
    // Both sides are emptied before the one Modify, so a failure on either leaves the weld in the
    // model as it was.
    if (weld && setOwnSection(*weld, OwnAbove, "") && setOwnSection(*weld, OwnBelow, "")) weld->Modify();
}

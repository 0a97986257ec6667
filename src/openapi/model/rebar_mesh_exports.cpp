/*
 * Carries meshes between flat records and coRebarMesh_c objects, and hands out the bars of a
 * reinforcement page by page. Creating and changing both pass through setMesh, selecting and trial
 * placement both end in readMesh, so a type or unit told one way is taken back the same way. The
 * shared steps for opening, storing and the common values come from the rebar records. Paging
 * keeps no state here: the caller's page holds the place reached, and must come back unchanged to
 * go on.
 */
#include "openapi/model/rebar_mesh_exports.h"

#include <cstdio>

#include "dialogs/reinforcement/rebar_values.h"
#include "geometry/vector_math.h"

namespace {

using Points_t = std::vector<Vector_c>;

// The place in the table is the record's type, so kindOf looks up forwards and readMesh searches
// backwards. Place 0 stands for no known type.
constexpr int kinds[] = {0, REBAR_MESH_POLYGON, REBAR_MESH_RECTANGLE, REBAR_MESH_BENT};  // by the type in the record
// The record's 0, 1 and 2 become 0, 1 and 8 in the model; a stored 8 is told as 2.
constexpr int spacingTypes[] = {0, 1, 8};
constexpr int listedSpacings = 2;

int kindOf(const dotRebarMesh_t& record) { return record.type > 0 && record.type < int(std::size(kinds)) ? kinds[record.type] : 0; }

dotSpacings_t longitudinalIn(dotRebarMesh_t& record) {
    return {record.longitudinalCount, record.longitudinalRepeats, record.longitudinalSpacings};
}

dotSpacings_t crossIn(dotRebarMesh_t& record) { return {record.crossCount, record.crossRepeats, record.crossSpacings}; }

// Lists are expanded from count, repeats and values; the other types take values[0] of each
// direction and ignore the rest. An unknown type is reported and then goes on as type 0. Both
// directions are worked out before the mesh is touched, so a bad list changes nothing in it.
bool setSpacings(dotRebarMesh_t& record, coRebarMesh_c& mesh) {
    const bool isKnown = record.spacingType >= 0 && record.spacingType <= listedSpacings;
    if (!isKnown) std::printf("Error, the spacing type of the rebar is not defined.\n");
    const auto listOf = [&](const dotSpacings_t& from) -> std::optional<std::vector<double>> {
        if (record.spacingType == listedSpacings) return dotExpandSpacings(from);
        return dotAreNumbers({from.values, 1}) ? std::optional(std::vector<double>{from.values[0]}) : std::nullopt;
    };
    const auto longitudinal = listOf(longitudinalIn(record)), cross = listOf(crossIn(record));
    return longitudinal && cross && mesh.SetSpacingType(isKnown ? spacingTypes[record.spacingType] : 0) &&
           mesh.SetSpacings(*longitudinal, 1) && mesh.SetSpacings(*cross, 2);
}

bool setOutline(const dotRebarMesh_t& record, coRebarMesh_c& mesh) {
    const Points_t outline = dotReadPoints(record.pointCount, record.points);
    // The check reads the points as consecutive doubles, three to a point: 4 points are 12
    // numbers.
    if (outline.empty() || !dotAreNumbers({&outline[0].x, 3 * outline.size()}) || !mesh.SetInput(1, outline)) return false;
    // Start and end closer than 0.01 give no direction. They count as no line given, and the mesh
    // keeps the one it has.
    const bool isLine = geometry::Distance(record.start, record.end) > 0.01 && dotAreNumbers({&record.start.x, 6});
    if (mesh.GetKind() != REBAR_MESH_POLYGON && isLine) mesh.SetInput(2, Points_t{record.start, record.end});
    return true;
}

// The chain stops at the first refusal. The mesh in memory may then be half changed, but the
// callers store it only after a true result. The record's type must match the mesh, so a
// modification cannot turn a rectangle into a bent mesh.
bool setMesh(dotRebarMesh_t& record, coRebarMesh_c& mesh) {
    const dotReinforcement_t& base = record.base;
    const double sizes[] = {record.crossLeft,         record.longitudinalLeft, record.crossRight,
                            record.longitudinalRight, record.length,           record.width};
    const bool isBent = mesh.GetKind() == REBAR_MESH_BENT;
    // Length and width are passed on only for meshes that are not bent and whose spacings are not
    // lists; otherwise the record's values for them are ignored. Hooks are taken for bent meshes
    // alone.
    return kindOf(record) == mesh.GetKind() && dotAreNumbers(sizes) && dotSetRebarNames(base, mesh) &&
           dotSetRebarOnPlaneOffsets(base, mesh) && setSpacings(record, mesh) && mesh.SetCutByFatherCuts(record.isCutByFatherCuts) &&
           mesh.SetSizeTexts(dotRead(record.longitudinalSize), dotRead(record.crossSize)) &&
           mesh.SetCatalogName(dotRead(record.catalogName)) && mesh.SetCrossBarLocation(record.crossBarLocation) &&
           mesh.SetOverhangs(record.longitudinalLeft, record.longitudinalRight, record.crossLeft, record.crossRight) &&
           (!isBent || dotSetRebarHooks(record.startHook, record.endHook, mesh)) &&
           (isBent || record.spacingType == listedSpacings || mesh.SetLengths(record.length, record.width)) && setOutline(record, mesh) &&
           dotSetRebarPlane(base, mesh);
}

void readSpacings(const coRebarMesh_c& mesh, dotRebarMesh_t& record) {
    const auto type = std::ranges::find(spacingTypes, mesh.GetSpacingType());
    record.spacingType = type == std::end(spacingTypes) ? 0 : int(type - spacingTypes);
    for (const int direction : {1, 2}) {
        std::vector<double> spacings = mesh.GetSpacings(direction);
        // A target is one value for each direction, so just the first spacing is told, with a
        // count of 1.
        if (record.spacingType == 1 && !spacings.empty()) spacings.resize(1);
        dotPackSpacings(spacings, direction == 1 ? longitudinalIn(record) : crossIn(record));
    }
}

bool readMesh(const coRebarMesh_c& mesh, dotRebarMesh_t& record) {
    if (!dotReadRebar(mesh, record.base)) return false;
    Points_t outline = mesh.GetPolygon(1);
    if (outline.empty()) return false;
    record.type = int(std::ranges::find(kinds, mesh.GetKind()) - kinds);
    // A rectangle whose outline closes on itself is told without the repeated corner: 5 points
    // become 4.
    if (record.type == 2 && outline.size() > 3 && geometry::Distance(outline.front(), outline.back()) < 0.01) outline.pop_back();
    record.pointCount = dotWritePoints(outline, record.points);
    // Cleared first, so that no line from an earlier use of the record is left in it.
    record.start = record.end = {};
    mesh.GetDistribution(record.start, record.end);
    readSpacings(mesh, record);
    mesh.GetOverhangs(record.longitudinalLeft, record.longitudinalRight, record.crossLeft, record.crossRight);
    mesh.GetLengths(record.length, record.width);
    std::string longitudinal, cross;
    mesh.GetSizeTexts(longitudinal, cross);
    dotWrite(record.longitudinalSize, longitudinal);
    dotWrite(record.crossSize, cross);
    dotWrite(record.catalogName, mesh.GetCatalogName());
    record.crossBarLocation = mesh.GetCrossBarLocation();
    record.isCutByFatherCuts = mesh.GetCutByFatherCuts();
    if (mesh.GetKind() == REBAR_MESH_BENT) dotReadRebarHooks(mesh, record.startHook, record.endHook);
    return true;
}

// An unknown type ends here with 0, before a mesh is built.
int createMesh(dotRebarMesh_t& record) {
    const int kind = kindOf(record);
    return kind && dotCreateRebar(std::make_unique<coRebarMesh_c>(kind), record, setMesh);
}

int modifyMesh(dotRebarMesh_t& record) { return dotModifyRebar(record, setMesh); }
int selectMesh(dotRebarMesh_t& record) { return dotSelectRebar(record, readMesh); }

// Builds a mesh in memory from the user's current values, places it and reads it back into the
// record; nothing is inserted. The record is input too: its type and creation method are used
// before readMesh overwrites them.
int placeMesh(const Vector_c& first, int count, const dotIdentifier_t& father, dotRebarMesh_t& record) {
    dia_rebar_mesh_attr_t applied = diaGetRebarMeshAttributes();
    diaSetRebarEnables(applied, 1);
    // The kind is settled below, by the record or else by form_type itself, so the form is
    // switched off among the values to write.
    applied.form_type_enable = 0;
    const int types[] = {1, 2, 3};  // in the order of the dialog's menu
    // Clamped to stay inside the table: a form_type of 7 gives type 3. It is written to the record
    // because kindOf reads it from there.
    if (!kindOf(record)) record.type = types[std::clamp(applied.form_type, 0, 2)];
    coRebarMesh_c mesh(kindOf(record));

    const bool isPolygon = mesh.GetKind() == REBAR_MESH_POLYGON;
    // A bent mesh needs 2 outline points and a rectangle 3, each plus 2 for the line, hence 4 and
    // 5. The upper limit allows for those 2 on top of a full outline.
    const int fewest = isPolygon ? 2 : mesh.GetKind() == REBAR_MESH_BENT ? 4 : 5;
    if (count < fewest || count > int(dotPointColumns_t::capacity) + 2) return 0;
    // Of 6 points for a rectangle, the first 4 are the outline and the last 2 the line.
    const std::span<const Vector_c> points(&first, count), outline = isPolygon ? points : points.first(count - 2);
    if (!dotAreNumbers({&first.x, 3 * points.size()}) || !diaWriteRebarMesh(applied, mesh)) return 0;
    return mesh.SetCreationMethod(record.base.creationMethod) && mesh.SetInput(0, Ids_t{father.id, father.second}) &&
           mesh.SetInput(1, Points_t(outline.begin(), outline.end())) &&
           (isPolygon || mesh.SetInput(2, Points_t(points.end() - 2, points.end()))) && readMesh(mesh, record);
}

// --- Bars --------------------------------------------------------------------------------------------------

constexpr int pageSize = 990;

// The bar that the page goes to, by how many points the first one has; the others are usually alike.
int endOfPage(int first, size_t points) {
    // Bars of 4 points give 990 / 4 = 247 to a page, so a page from bar 0 ends at 246. A bar
    // without points counts as one point, which avoids a division by zero and keeps within the 990
    // slots.
    return points >= pageSize ? first + 10 : first - 1 + pageSize / int(std::max<size_t>(points, 1));
}

int readBars(dotRebarGeometries_t& page) {
    const std::unique_ptr<coRebar_c> object(model::GetCoCreatorInterface()->OpenRebar(page.object.id));
    if (!object) return 0;
    const std::vector<BarLine_s> bars = object->GetBarPolylines(8 | (page.optionA ? 4 : 0) | (page.optionB ? 2 : 0));
    const int all = int(bars.size());
    // A page holding just bar 0 looks like a fresh request, with first and last both 0; hasMore
    // tells them apart, so a fresh request must have it 0. To start at bar 5, set first to 5 and
    // last to 0.
    const bool goesOn =
        page.last > 0 || (page.last == 0 && page.first == 0 && page.hasMore == 1);  // behind a page of the very first bar, too
    const int first = goesOn ? page.last + 1 : page.first;
    // Asking on after the last bar ends here with 0, as does an object without bars, so
    // bars[first] below exists.
    if (first < 0 || page.last < 0 || first >= all || page.firstPoint < 0) {
        page.hasMore = 0;
        return 0;
    }
    const int last = std::min(endOfPage(first, bars[first].points.size()), all - 1);

    bool isWhole = true;
    int at = 0, bar = first;
    for (; bar <= last; ++bar) {
        const auto& [points, diameter, radii, isDebonded] = bars[bar];
        // With firstPoint 10, a bar of 12 points gives 2 and one of 8 gives none. Longer bars are
        // cut at 990; the rest is fetched with a higher firstPoint, and lastCount shows how far to
        // go.
        const int count = std::clamp(int(points.size()) - page.firstPoint, 0, pageSize), slot = bar - first;
        // The estimate came from the first bar, so the real sum is checked here. With firstPoint
        // 900, bars of 1000 points give 100 each: nine fit, the tenth would make 1000. This stands
        // before lastCount is set, which thus belongs to a bar of this page.
        if (bar > first && at + count > pageSize) break;  // the next page begins with it
        page.lastCount = int(points.size());
        // A bar has a radius for each inner corner, so 5 points need 3. One that does not fit is
        // passed over and the others are still told, but the result becomes 0.
        if (points.empty() || radii.size() + 2 != points.size()) {
            isWhole = false;
            continue;
        }
        page.pointCounts[slot] = count;
        page.diameters[slot] = diameter;
        std::copy_n(points.begin() + std::min<size_t>(page.firstPoint, points.size()), count, page.points + at);
        for (int i = 0; i < count && size_t(page.firstPoint) + i < radii.size(); ++i) page.radii[at + i] = radii[page.firstPoint + i];
        at += count;
    }
    // After a break or a full run, bar is the first one not handled. The next call starts from
    // what is stored here.
    page.first = first;
    page.last = bar - 1;
    page.hasMore = bar < all;
    return isWhole;
}

}  // namespace

int dotExportCreateRebarMesh(dotRebarMesh_t* mesh) { return dotServeModel(createMesh, mesh); }
int dotExportModifyRebarMesh(dotRebarMesh_t* mesh) { return dotServeModel(modifyMesh, mesh); }
int dotExportSelectRebarMesh(dotRebarMesh_t* mesh) { return dotServeModel(selectMesh, mesh); }

int dotExportCreateRebarMeshFromInputValues(const Vector_c* points, int count, dotIdentifier_t* father, dotRebarMesh_t* mesh) {
    // The count is captured because it is no record; the first point arrives as a reference, and
    // placeMesh takes its address to reach the others.
    const auto place = [&](const Vector_c& first, const dotIdentifier_t& host, dotRebarMesh_t& record) {
        return placeMesh(first, count, host, record);
    };
    return dotServeModel(place, points, father, mesh);
}

int dotExportSelectRebarGeometries(dotRebarGeometries_t* page) { return dotServeModel(readBars, page); }

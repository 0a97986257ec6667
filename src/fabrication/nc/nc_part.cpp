/*
 * Reads a part of the model into an ncPart_t: its profile, its body in the system of the machine,
 * the size of its bar and the saw cuts at its ends. NcReadPart selects the form and the solid
 * mode, lays the axes, turns them as asked, and only then measures the box and the angles, which
 * depend on them. The selected shape and the solid mode are state shared with the model library,
 * so the helpers answer for what is selected when they are called.
 */
#include "fabrication/nc/nc_part.h"

#include <cmath>
#include <utility>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/inquire/figures.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/solid_source.h"
#include "corpa/objects/treated_faces.h"
#include "corpa/store/store.h"
#include "fabrication/nc/nc_log.h"
#include "fabrication/nc/nc_profile_names.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "indexa/profile_manager.h"
#include "plana/drawings.h"
#include "voluma/query_interface.h"

using geometry::Cross, geometry::Dot, geometry::Normalised;

namespace {

constexpr unsigned withoutHoles = solids::ModeUsual & ~unsigned(solids::ModeBoltHoles);

bool isSet(const char* option) { return optOptions_c::Get().GetBool(option); }
const db_part_s* recordOf(int part) { return model::store::Db().Get<db_part_s>(part); }

// Another form of the part for the length of a scope
class Shape_c {
public:
    explicit Shape_c(int shape) : shape(shape), before(solids::GetSelectedShape()) { models().SelectShape(shape); }
    ~Shape_c() {
        // The earlier shape comes back first, so that the one released is no longer selected.
        models().SelectShape(before);
        if (shape) models().ReleaseShape(shape);
    }
    Shape_c(const Shape_c&) = delete;
    Shape_c& operator=(const Shape_c&) = delete;

private:
    int shape, before;
};

// For these systemOf negates x. As z is the cross product of x and y, it changes its sign too,
// which brings the web to the smallest z.
bool isTurnedRound(int type) {  // the web lies at the greatest z of the section
    return type == NC_ANGLE || type == NC_CHANNEL || type == NC_CHANNEL_C;
}

// A bar with a plate profile shows its width when that is the greater size: 10 high and 200 wide
// gives true, 200 by 10 false. An unset size gives false.
bool showsWidth(const db_part_s& part, int type) {
    if (type != NC_PLATE || model::objects::isPlate(part)) return type == NC_T;
    const model::ProfileSize_s& size = model::GetProfileSize(part.profile);
    return size.height > 0 && size.width > size.height;
}

// Gives no z: callers take Cross(x, y), so negating one of the two looks at the part from the
// other side. On false the outputs stay as they were.
bool systemOf(const db_part_s& part, int type, Vector_c& origin, Vector_c& x, Vector_c& y) {
    if (model::objects::isPlate(part)) {
        model::objects::PlateFrame_s plate;
        if (!model::objects::LayPlate(part, plate)) return false;  // as lists tell its size
        origin = plate.origin;
        x = plate.x;
        y = plate.y;
        return true;
    }
    model::objects::PartAxes_s axes;
    if (!model::objects::PlacePart(part, axes)) return false;
    solids::PartFrame_s& frame = axes.frame;
    if (!model::objects::isPolybeam(part)) {  // offsets of its ends turn the bar away from its line
        frame.x = Normalised(frame.end - frame.start);
        frame.z = Normalised(frame.z - frame.x * Dot(frame.z, frame.x));
        frame.y = Cross(frame.z, frame.x);
    }
    origin = frame.start;
    x = frame.x;
    y = frame.y;
    if (showsWidth(part, type)) y = frame.z;  // the flange of a T lies at the greatest y
    if (isTurnedRound(type)) {
        origin = frame.end;
        x = -frame.x;
    }
    return true;
}

// The face that the saw makes at an end. It goes through the whole section, so it can follow the largest face there only where the bar gets
// no longer than the part and nothing of the part is lost. Null: it has to cut square, and the outlines tell the rest.
const solids::Face_s* sawCutOf(const ncPart_t& part, const std::vector<Vector_c>& section, bool isEnd) {
    const solids::Solid_c& solid = *part.solid;
    const double along = isEnd ? 1 : -1;
    const solids::Face_s* largestFace = nullptr;
    double largest = 0;
    for (const solids::Face_s& face : solid.faces) {
        // Faces within about 10 degrees of the part's length are no ends: 0.17 is the sine of 9.8
        // degrees. This also keeps out.x away from 0, by which staysWithin divides.
        if (face.normal.x * along < 0.17) continue;  // along the part
        const auto& corners = solid.loops[size_t(face.firstLoop)].vertices;
        Vector_c area;
        for (size_t i = 1; i + 1 < corners.size(); ++i)
            area += Cross(solid.vertices[size_t(corners[i])] - solid.vertices[size_t(corners[0])],
                          solid.vertices[size_t(corners[i + 1])] - solid.vertices[size_t(corners[0])]);
        if (const double size = geometry::Length(area); size > largest + 0.01) {
            largest = size;
            largestFace = &face;
        }
    }
    if (!largestFace) return nullptr;
    constexpr double tolerance = 0.1;
    const Vector_c& out = largestFace->normal;
    const double limit = isEnd ? part.box.max.x : -part.box.min.x;
    // Measured outwards from either end, so one limit serves both. With the end at 1000, a 45
    // degree cut that starts there at y = 0 meets the edge y = 200 at 800 and fits. If it starts
    // only at y = 100, it meets the edge y = 0 at 1100: the bar would have to be longer, and the
    // result is null.
    const auto staysWithin = [&](const Vector_c& p) {
        return (largestFace->distance - out.y * p.y - out.z * p.z) / (out.x * along) < limit + tolerance;
    };
    const auto isKept = [&](const Vector_c& p) { return Dot(out, p) < largestFace->distance + tolerance; };
    return std::ranges::all_of(section, staysWithin) && std::ranges::all_of(solid.vertices, isKept) ? largestFace : nullptr;
}

// Looks along the bar, so x is not compared. A turn about x mirrors y and z at the middle of the
// box, one about y only z, one about z only y. A channel passes about z, as its flanges change
// places, but not about y, which takes its web to the other side.
bool liesAsBefore(const solids::Solid_c& bar, ncTurn_e turn) {
    constexpr double same = 0.01;
    const geometry::Extrema_c& box = bar.box;
    const auto isMet = [&](const Vector_c& p) {
        const double y = turn == NC_TURNED_ABOUT_Y ? p.y : box.min.y + box.max.y - p.y;
        const double z = turn == NC_TURNED_ABOUT_Z ? p.z : box.min.z + box.max.z - p.z;
        return std::ranges::any_of(bar.vertices,
                                   [&](const Vector_c& other) { return std::abs(other.y - y) < same && std::abs(other.z - z) < same; });
    };
    return std::ranges::all_of(bar.vertices, isMet);
}

solids::Solid_t barOf(int id, const geoTransformation_t& system) {  // before anything is cut off it
    // Replaces the mode, so that cuts stay out, but carries over the as-made bit that NcReadPart
    // sets for a part that is bent later.
    const solids::SolidMode mode(solids::ModeBody | (solids::GetSolidMode() & solids::ModeAsMade));
    return solids::Transform(solids::GetQueryInterface()->sol_create(id, -1), system.toLocal);
}

bool isTapered(const solids::Solid_c& bar) {
    geometry::Extrema_c ends[2];
    for (const Vector_c& p : bar.vertices)
        for (int end : {0, 1})
            if (std::abs(p.x - (end ? bar.box.max.x : bar.box.min.x)) < 0.01) ends[end].Add(p);
    const Vector_c a = ends[0].max - ends[0].min, b = ends[1].max - ends[1].min;
    return std::abs(a.y - b.y) > 0.1 || std::abs(a.z - b.z) > 0.1;
}

}  // namespace

ncBeside_c::ncBeside_c(const ncPart_t& part)
    : shape(part.isBentLater ? model::objects::MakeAsMade(part.id) : 0), before(solids::GetSelectedShape()) {
    if (shape) models().SelectShape(shape);
}
ncBeside_c::~ncBeside_c() {
    if (!shape) return;
    models().SelectShape(before);
    models().ReleaseShape(shape);
}

// Halves go to the greater number below zero too: with 0 decimals 2.5 gives 3 and -2.5 gives -2.
double NcRound(double value, int decimals) {
    const double scale = std::pow(10, decimals);
    return std::floor(value * scale + 0.5) / scale;
}

const char* NcProfileCode(int type) {
    switch (type) {
        case NC_I: return "I";
        case NC_ANGLE: return "L";
        case NC_CHANNEL:
        case NC_CHANNEL_C: return "U";
        case NC_PLATE:
        case NC_CONTOUR_PLATE:
        case NC_FOLDED_PLATE: return "B";
        case NC_ROUND_BAR: return "RU";
        case NC_TUBE: return "RO";
        case NC_BOX: return "M";
        case NC_T: return "T";
        case NC_LIPPED_C: return "C";
        default: return "SO";
    }
}

std::string NcPartProfileCode(int part) { return NcProfileCode(NcProfileRecord(part).type); }

ncProfileRecord_t NcProfileRecord(int id) {
    const db_part_s* part = recordOf(id);
    catalogs::ProfileManager_i* catalog = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    catalogs::ProfileData_s data;
    // The profile of an item is the number of its shape, which reads like the thickness of a plate.
    if (!part || model::objects::isItem(*part) || !catalog || !catalog->GetProfileData(part->profile, data)) return {};
    const double* v = data.v;
    ncProfileRecord_t record{data.type, v[1], v[2], v[3], v[4], v[5], v[9], v[10]};
    if (record.type == NC_PLATE && model::objects::isPlate(*part)) record.type = NC_CONTOUR_PLATE;
    // Afterwards height holds the plate's width and width its thickness, whatever the catalog's
    // order: 10 and 0 become 0 and 10, a flat of 10 by 200 becomes 200 by 10, and 200 by 10 stays.
    if (record.IsPlate()) {
        if (record.width <= 0 || showsWidth(*part, record.type)) std::swap(record.width, record.height);
        record.webThickness = record.flangeThickness = record.width;
    }
    return record;
}

bool NcIsUnwrappedTube(int id) {
    if (!NcProfileRecord(id).IsTube() || !isSet("QZ_TUBE_UNWRAP_WITH_CUT_HOLES") || models().IsPolybeam(id)) return false;
    std::vector<double> sections;  // cones and ellipses have two, and no flat form here
    return catalogs::ProfileCatalogs_i::Get()->GetProfileManager()->GetCrossSectionLocations(recordOf(id)->profile, sections) &&
           sections.size() == 1;
}

bool NcUnfoldPolybeam(int id) {
    if (NcPartProfileCode(id) != "B" || !isSet("QZ_DSTV_DO_NOT_UNFOLD_POLYBEAM_PLATES")) return true;
    const db_part_s* part = recordOf(id);
    Vector_c origin, x, y;
    if (!part || part->contour.size() <= 2 || !systemOf(*part, NC_PLATE, origin, x, y)) return true;
    const Vector_c z = Cross(x, y);
    for (const db_corner_s& corner : part->contour)
        if (std::abs(Dot(corner.p - part->contour[0].p, z)) > 0.5) {
            NcLog(" QZ_DSTV_DO_NOT_UNFOLD_POLYBEAM_PLATES is set but plate is not in a plane, unfolding\n");
            return true;
        }
    return false;
}

// Nothing comes back with a fault in the log when the part cannot be read, but without one when
// the wanted turn does not suit it.
std::optional<ncPart_t> NcReadPart(int id, bool mayUnwrap, ncTurn_e turn) {
    const db_part_s* record = recordOf(id);
    ncPart_t part;
    part.id = id;
    part.profile = NcProfileRecord(id);
    if (!record || !part.profile.type) {
        NcLogFault("unknown profile");
        return std::nullopt;
    }
    part.code = NcProfileCode(part.profile.type);
    part.isUnwrapped = mayUnwrap && NcIsUnwrappedTube(id);

    if (models().IsPolybeam(id) && !solids::GetQueryInterface()->sol_create(id)) {  // what it is bent from would look right
        NcLogFault("the profile is too deep for the bends of the part");
        return std::nullopt;
    }
    const int flat = models().IsPolybeam(id) && NcUnfoldPolybeam(id) ? models().MakeUnfolded(id) : 0;
    // Has to live until the function returns, as the body and the bar are both made from the
    // selected shape.
    const Shape_c shape(flat);
    part.isUnfolded = flat != 0;
    part.isBentLater = model::inquire::IsBentLater(*record);
    const bool isEndForEnd = turn == NC_TURNED_ABOUT_Y || turn == NC_TURNED_ABOUT_Z;
    // Two reversals cancel out: a channel turned about z runs from start to end again, a beam
    // turned about z from end to start.
    part.isReversed = isTurnedRound(part.profile.type) != isEndForEnd;
    part.showsWidth = showsWidth(*record, part.profile.type);
    // The holes of an unwrapped tube are cut as contours.
    const solids::SolidMode mode((part.isUnwrapped ? 0x107F : withoutHoles) | (part.isBentLater ? solids::ModeAsMade : 0u));
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(id, -1);
    Vector_c origin, x, y;
    if (!solid || !systemOf(*record, part.profile.type, origin, x, y)) {
        NcLogFault("the part has no body");
        return std::nullopt;
    }
    if (solid->flags & solids::SolidCutLeftOut) {
        NcLogFault("a cut of the part failed");
        return std::nullopt;
    }

    // A negative answer means that the treated side lies against z; y is negated for it, which
    // turns z over and brings that side up. A turn that would put a treated side down is refused.
    const int treated = part.profile.IsPlate() ? model::objects::TreatedSide(id, Cross(x, y)) : 0;
    const bool turnsOver = turn == NC_TURNED_ABOUT_X || turn == NC_TURNED_ABOUT_Y;
    part.keepsSide = treated != 0;
    if (part.keepsSide && turnsOver) return std::nullopt;
    if (treated < 0) y = -y;
    part.isFromBehind = isTurnedRound(part.profile.type) != (turnsOver || treated < 0);
    // Negating x alone is a turn about y, y alone about x, and both about z, which leaves z as it
    // was.
    if (isEndForEnd) x = -x;
    if (turn == NC_TURNED_ABOUT_X || turn == NC_TURNED_ABOUT_Z) y = -y;

    const auto takeSystem = [&] {
        part.system = geometry::CoordinateSystem(origin, x, y);
        part.solid = solids::Transform(solid, part.system.toLocal);
        if (part.solid) part.box = part.solid->box;
        return part.solid != nullptr;
    };
    if (!takeSystem()) {
        NcLogFault("the part has no body");
        return std::nullopt;
    }
    drawings::Drawings_i& drawings = *drawings::Drawings_i::Get();
    const bool isLyingAcross = part.Width() > part.Length() + 1e-6 && drawings.IsPlateTurned(id);
    const auto isFlat = [&](double width) { return drawings.FindFlat(record->material, part.profile.width, width); };
    // The shop may have a flat bar that is as wide as the plate is long.
    const double across = isLyingAcross ? part.Length() : part.Width(), along = part.Width() + part.Length() - across;
    // Here across is the width that the usual choice leads to. A plate 300 wide and 200 long that
    // is turned has 200 across; if the shop has no flat of 200 but one of 300, this becomes true,
    // cancels the turn in the next test and keeps 300 as the width.
    const bool isCutFromFlat = NcUseFlatDesignation() && isSet("QZ_CHECK_FLAT_LENGTH_ALSO") && !isFlat(across) && isFlat(along);
    if (part.profile.type == NC_CONTOUR_PLATE && isLyingAcross != isCutFromFlat) {
        x = std::exchange(y, -x);  // seen from the same side
        part.isSwapped = true;
        if (!takeSystem()) {
            NcLogFault("the part has no body");
            return std::nullopt;
        }
    }
    const solids::Solid_t uncut = part.isUnwrapped ? nullptr : barOf(id, part.system), bar = part.profile.IsPlate() ? nullptr : uncut;
    if (turn != NC_AS_IT_LIES && bar && !liesAsBefore(*bar, turn)) return std::nullopt;
    part.isTapered = bar && !models().IsPolybeam(id) && isTapered(*bar);
    // The machine clamps the whole bar, of which the header tells the size: places across it count from there, whatever is cut off along
    // it.
    if (bar && !isSet("QZ_DSTV_USE_REAL_DIMENSIONS_IN_HEADER")) {
        // x comes from the box itself, so Length stays that of the cut part. A beam 300 deep that
        // is notched to 250 all along gets its 300 back.
        part.box.Add(Vector_c{part.box.min.x, bar->box.min.y, bar->box.min.z});
        part.box.Add(Vector_c{part.box.min.x, bar->box.max.y, bar->box.max.z});
    } else if (uncut && !bar) {  // a plate keeps its thickness, whatever is milled off it
        part.box.min.z = std::min(part.box.min.z, uncut->box.min.z);
        part.box.max.z = std::max(part.box.max.z, uncut->box.max.z);
    }
    const Vector_c &low = part.box.min, &high = part.box.max;
    // Only y and z of these corners are read, so their x has no effect. Without a bar the edges of
    // the box serve, which therefore needs its final size by now.
    const std::vector<Vector_c> section = bar ? bar->vertices : std::vector{low, {0, low.y, high.z}, {0, high.y, low.z}, high};
    const solids::Face_s* const sawn[] = {sawCutOf(part, section, false), sawCutOf(part, section, true)};
    for (const size_t end : {0, 1}) {
        if (!sawn[end]) continue;
        const Vector_c& out = sawn[end]->normal;
        // The normal points outwards and only its x loses the sign, so parallel cuts get opposite
        // angles: (0.866, 0.5, 0) at the end gives 30 degrees, (-0.866, -0.5, 0) at the start -30.
        // An end without a sawn face keeps 0, which is square.
        part.angles[end] = std::atan2(out.y, std::abs(out.x)) * 180 / M_PI;
        part.angles[end + 2] = std::atan2(out.z, std::abs(out.x)) * 180 / M_PI;
    }
    // Only faces whose name begins with c are held against the two saw planes, by direction and
    // distance, so a parallel cut further in fails. An end without a sawn face accepts none.
    part.isOnlySawn = std::ranges::all_of(part.solid->faces, [&](const solids::Face_s& face) {
        const auto isIn = [&](const solids::Face_s* cut) {
            return cut && Dot(cut->normal, face.normal) > 1 - 1e-9 && std::abs(cut->distance - face.distance) < 0.01;
        };
        return !face.name.starts_with('c') || isIn(sawn[0]) || isIn(sawn[1]);
    });

    if (part.isUnwrapped) {
        const solids::SolidMode whole(solids::ModeUsual);
        part.round = solids::Transform(solids::GetQueryInterface()->sol_create(id, -1), part.system.toLocal);
        if (!part.round) {
            NcLogFault("the part has no body");
            return std::nullopt;
        }
        // From here on it is the plate that it is rolled from.
        part.code = "B";
        // IsPlate holds from here on and IsTube no longer, so later code has to ask isUnwrapped.
        // The wall becomes the thickness, while height is still the tube's.
        part.profile.type = NC_PLATE;
        part.profile.width = part.profile.webThickness = part.profile.flangeThickness;
        part.profile.radius = 0;
    }
    return part;
}

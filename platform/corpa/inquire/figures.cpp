/*
 * Measures parts for reports: lengths, areas, volumes, weights, centres and extents. Volume(),
 * Area() and Weight() go through the parts one by one and get a mass from massFor(), which starts
 * from the cached masses of massOf() and corrects them for sawn ends and attached material,
 * depending on the kind asked for. Along() supplies the lengths for these corrections. Volume(),
 * Weight() and CentreOfGravity() finally take off the concrete that castTwice() finds in two parts
 * at once. Figure() takes a report name apart and hands it to these functions.
 */
#include "corpa/inquire/figures.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>
#include <unordered_map>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"
#include "corpa/objects/plain_mass.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/sawn_length.h"
#include "corpa/records/pour.h"
#include "geometry/current_system.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"
#include "voluma/form.h"

namespace model::inquire {

using namespace objects;
using geometry::Dot;

namespace {

// A further kind for use in here. It indexes modes[] and is part of the cache key in massOf(), so
// kinds have to stay below 4.
constexpr int WHOLE = 3;  // as GROSS, with what was attached to the part
constexpr unsigned modes[] = {ModeToLength, solids::ModeUsual, ModeToLength, ModeToLength};

solids::Solid_t solidOf(int id, int kind, int accuracy = 0) {
    // The mode is in force while this object lives, so it needs a name and has to stand before the
    // request for the solid.
    const solids::SolidMode mode(modes[kind]);
    return solids::GetQueryInterface()->sol_create(id, accuracy);
}

// The solid may lie elsewhere, and `by` leads from there to this object. Lengths and areas can
// ignore that, positions can't: Extent() adds it to each corner.
solids::Like_s likeOf(int id, int kind, int accuracy = 0) {  // for what is only measured
    const solids::SolidMode mode(modes[kind]);
    return solids::FindLike(id, accuracy);
}

// A piece that can't be united is left out, and the union so far is kept. Without a solid for the
// part itself the result is null.
solids::Solid_t withAttached(int id) {
    solids::Solid_t whole = solidOf(id, GROSS, -1);
    for (const int attached : db().Referrers(id, DB_ADDMATERIAL))
        if (const solids::Solid_t added = solidOf(attached, NET, -1))
            if (const solids::Solid_t both = whole ? solids::Unite(whole, added) : nullptr) whole = both;
    return whole;
}

struct Masses_s : store::StoreListener_i {  // of the open model
    struct Entry_s {
        uint64_t stamp = 0;
        solids::Mass_s mass;
    };
    std::unordered_map<int64_t, Entry_s> known;

    Masses_s() { store::Db().AddListener(this); }
    // After a reload the same id may stand for another object, so the whole cache goes. Assigning
    // a new map also gives up its buckets, which clear() may keep.
    void OnReload() override { known = decltype(known)(); }
};

// Of all that gives the object its shape: the record of a treatment or a pour stays the same when its part changes.
uint64_t stampOf(int id) {
    uint64_t stamp = GeometryStamp(id);
    // Multiplying before adding makes the order of the others count as well as their stamps.
    const auto add = [&](int other) { stamp = stamp * 31 + GeometryStamp(other); };
    if (const db_part_s* part = read<db_part_s>(id)) {
        if (!isItem(*part)) return stamp;
        // An item's shape is a definition in the library, and its number stands in the profile
        // text. The guard has to be in place before add() asks for the stamp.
        const store::DbGuard definitions(store::DB_LIBRARY);
        add(std::atoi(part->profile.c_str()));
    } else if (const db_surface_s* surface = read<db_surface_s>(id)) {
        add(surface->part);
    } else if (const db_pour_s* pour = read<db_pour_s>(id)) {
        std::ranges::for_each(pour->parts, add);
        std::ranges::for_each(pour->breaks, add);
    }
    return stamp;
}

solids::Mass_s massOf(int id, int kind) {
    // A plain part needs neither a solid nor an entry in the cache. WHOLE is left out, since the
    // part's own shape says nothing of what was attached to it.
    if (solids::Mass_s mass; kind != WHOLE && GetPlainMass(id, modes[kind], mass)) return mass;
    static Masses_s& masses = *new Masses_s;  // others are kept as long as the solid would be. The store keeps this address to the end
    auto& known = masses.known;
    constexpr size_t most = 1'000'000;  // some 80 MB: a list asks for all of a plant more than once
    // This has to come before the reference to the entry is taken, which it would otherwise leave
    // dangling.
    if (known.size() >= most) known.clear();
    // Database and kind fill the upper 32 bits, the id the lower: database 2 with kind 3 gives 2 *
    // 4 + 3 = 11 above. A negative id would spill into the upper half.
    Masses_s::Entry_s& entry = known[(int64_t(store::CurrentDb()) * 4 + kind) << 32 | id];
    ::catalogs::ProfileManager_i* const profiles = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    const uint64_t stamp = stampOf(id) ^ (profiles ? profiles->Revision() << 40 : 0);  // its profile may have changed, too
    if (entry.stamp != stamp) {
        // Fine: a coarse round bar is a tenth too light.
        const solids::Like_s like = kind == WHOLE ? solids::Like_s{withAttached(id), {}} : likeOf(id, kind, -1);
        // An object without a solid is kept with an empty mass, so it isn't tried again until its
        // stamp changes.
        entry = {stamp, like.solid ? solids::GetMass(like) : solids::Mass_s()};
    }
    return entry.mass;
}

// A column of the rotation is the system's axis as a direction in global coordinates; 0 is x, 1 is
// y, 2 is z.
Vector_c axisOf(const geoTransformation_t& system, int axis) {
    return {system.toGlobal.r[0][axis], system.toGlobal.r[1][axis], system.toGlobal.r[2][axis]};
}

// Of a straight beam with square ends: most parts of a list are such, and need no solid.
std::optional<double> plainLength(int id) {
    const db_part_s* part = read<db_part_s>(id);
    if (!part || !isStraight(*part)) return {};
    const auto isShaping = [](int other) { return typeOf(other) == DB_FITTING || typeOf(other) == DB_CUT || isPart(typeOf(other)); };
    PartAxes_s axes;
    // Whatever may change the ends rules the shortcut out: a fitting, a cut with a line or another
    // part that refers to this one.
    if (std::ranges::any_of(db().Referrers(id), isShaping) || !PlacePart(*part, axes)) return {};
    return geometry::Distance(axes.frame.start, axes.frame.end);
}

bool isBar(const db_part_s& part) {  // sawn straight, whatever is done to it later
    return !isPlate(part) && !isPolybeam(part) && !isItem(part) && part.radius == 0;
}

// Whether a polygon or another part cuts all across a bar: the saw does that, too.
bool losesAnEnd(int id) {
    const db_part_s* part = read<db_part_s>(id);
    if (!part || !isBar(*part)) return false;
    const geoTransformation_t system = SystemOf(id);
    // Boxes are taken in the bar's own system, where y and z span its section however it lies in
    // the model.
    const auto boxOf = [&system](int object) {
        geometry::Extrema_c box;
        for (const Vector_c& p : HullOf(object)) box.Add(geometry::TransformPoint(system.toLocal, p));
        return box;
    };
    const Ids_t cutters = db().Referrers(id, DB_ANTIMATERIAL);
    const geometry::Extrema_c bar = cutters.empty() ? geometry::Extrema_c() : boxOf(id);
    return std::ranges::any_of(cutters, [&](int cutter) {
        constexpr double tolerance = 0.1;
        const geometry::Extrema_c cut = boxOf(cutter);
        const auto isCrossed = [&](double Vector_c::*axis) {
            // For a bar from -100 to 100 the cutter has to reach at least from -99.9 to 99.9. As y
            // and z must both be crossed, a notch or a hole that leaves some of the section
            // doesn't count.
            return cut.min.*axis <= bar.min.*axis + tolerance && cut.max.*axis >= bar.max.*axis - tolerance;
        };
        return !cut.IsEmpty() && isCrossed(&Vector_c::y) && isCrossed(&Vector_c::z);
    });
}

double extentAlong(int id, unsigned mode) {
    if (const auto length = mode != modes[NET] ? plainLength(id) : std::nullopt) return *length;
    const db_part_s* part = read<db_part_s>(id);
    // A part that is bent after sawing is measured as made, for once bent its ends lie closer
    // together than on the piece that is sawn.
    const solids::SolidMode scope(mode | (part && IsBentLater(*part) ? solids::ModeAsMade : 0u));
    const bool isSaddled =
        mode & solids::ModeCutParts && !db().Referrers(id, DB_ANTIMATERIAL).empty();  // on a tube, whose chords lie deeper
    const solids::Solid_t solid = solids::FindLike(id, isSaddled ? -1 : 0).solid;     // as long wherever it lies
    if (!solid) return 0;
    const Vector_c x = axisOf(SystemOf(id), 0);
    double low = HUGE_VAL, high = -HUGE_VAL;
    for (const Vector_c& p : solid->vertices) {
        low = std::min(low, Dot(p, x));
        high = std::max(high, Dot(p, x));
    }
    // The span of the corners along the part's own x axis. An offset of the solid is in both
    // values and cancels out.
    return high - low;
}

bool isFitted(int id) {
    const auto isFitting = [](int other) { return typeOf(other) == DB_FITTING || typeOf(other) == DB_CUT; };
    return std::ranges::any_of(db().Referrers(id), isFitting) || losesAnEnd(id);
}

// The piece that a fitted beam is cut from: as long as its fittings and cuts with lines make it, with square ends. None: only the solid can
// tell.
std::optional<solids::Mass_s> uncutBar(int id) {
    PartAxes_s axes;
    solids::Mass_s bar;
    if (!isFitted(id) || !GetPlainMass(id, solids::ModeRaw, bar) || !PlacePart(*read<db_part_s>(id), axes)) return {};
    const double length = geometry::Distance(axes.frame.start, axes.frame.end), share = Along(id, ModeToLength) / length;
    // Volume over length is the section, and a bar has two end faces, which keep their size while
    // the sides shrink. 1000 long with a section of 5000 and an area of 810000, cut to 800, leaves
    // 10000 + 800000 * 0.8 = 650000. This has to be worked out before the volume is scaled.
    const double bothEnds = 2 * bar.volume / length;
    bar.area = bothEnds + (bar.area - bothEnds) * share;
    bar.volume *= share;
    return bar;
}

// Before anything is cut off. None: nothing was attached to it.
std::optional<solids::Mass_s> withAdditions(int id) {
    if (db().Referrers(id, DB_ADDMATERIAL).empty()) return {};
    const solids::Mass_s whole = massOf(id, WHOLE);
    // A volume of 0 means that no whole body came about. None then lets massFor() go on to its
    // next way.
    return whole.volume > 0 ? std::optional(whole) : std::nullopt;
}

// What was attached to a part is no part of its own any more: it is ordered with this one.
solids::Mass_s attachedTo(int id) {
    solids::Mass_s attached;
    if (const auto whole = withAdditions(id)) {
        const solids::Mass_s alone = massOf(id, GROSS);
        // The difference counts material inside the part once: 1000 alone and 1200 united make
        // 200, even if the attached piece has 300 by itself.
        attached.volume = whole->volume - alone.volume;
        attached.area = whole->area - alone.area;
    }
    return attached;
}

// How much of its length a beam keeps where polygons and other parts cut off its ends
double shareLeft(int id) {
    const db_part_s* part = read<db_part_s>(id);
    if (!part || isPlate(*part) || isItem(*part) || db().Referrers(id, DB_ANTIMATERIAL).empty()) return 1;
    const bool isStraightBar = isBar(*part);
    if (isStraightBar && !losesAnEnd(id)) return 1;
    const double whole = isStraightBar ? extentAlong(id, ModeToLength) : SawnLength(*part, false, false);
    // Bars are measured with and without their cutters, other beams by their sawn length: 5400 of
    // 6000 gives 0.9. If no length is found, nothing is taken off.
    return whole > 0 ? (isStraightBar ? Along(id, ModeToLength) : SawnLength(*part, false, true)) / whole : 1;
}

solids::Mass_s sawnMass(int id, int kind) {
    solids::Mass_s mass = massOf(id, kind);
    // NET is measured with the ends already gone, and the share would take them off a second time.
    if (kind == NET) return mass;
    const double share = shareLeft(id);
    mass.volume *= share;
    mass.area *= share;
    return mass;
}

solids::Mass_s massFor(int id, int kind) {
    // The order matters: with material attached the part is taken whole, and the uncut bar is
    // tried after that. If neither applies, GROSS falls back on the sawn mass.
    if (kind == GROSS)
        for (const auto uncut : {withAdditions, uncutBar})
            if (const auto mass = uncut(id)) return *mass;
    solids::Mass_s mass = sawnMass(id, kind);
    if (kind == USUAL) {
        const solids::Mass_s attached = attachedTo(id);
        mass.volume += attached.volume;
        mass.area += attached.area;
    }
    return mass;
}

// Faces that look into the direction, within 45 degrees.
double facing(const Ids_t& parts, const Vector_c& direction) {
    double area = 0;
    for (const int id : parts)
        if (const solids::Solid_t solid = likeOf(id, NET, -1).solid)  // as for the whole surface
            for (const solids::Face_s& face : solid->faces) {
                // The root of 0.5 is the cosine of 45 degrees. The small allowance lets a face at
                // exactly 45 degrees pass in spite of rounding.
                if (Dot(face.normal, direction) < std::sqrt(0.5) - 1e-9) continue;
                Vector_c twice;  // of all loops: holes run the other way
                for (int loop = face.firstLoop; loop < face.firstLoop + face.loopCount; ++loop) {
                    const std::vector<int>& v = solid->loops[loop].vertices;
                    for (size_t i = 1; i + 1 < v.size(); ++i)
                        twice += geometry::Cross(solid->vertices[v[i]] - solid->vertices[v[0]],
                                                 solid->vertices[v[i + 1]] - solid->vertices[v[0]]);
                }
                // The loops were split into triangles from their first corner, whose cross
                // products add up to twice the area. The face counts with its full area, not with
                // its projection on the direction.
                area += Dot(twice, face.normal) / 2;
            }
    return area;
}

// The bodies are looked at together, so each has to lie in its own place. That is why this takes
// solidOf() and not likeOf().
double shadow(const Ids_t& parts, const Vector_c& direction, int kind) {
    std::vector<solids::Solid_t> bodies;
    for (const int id : parts)
        if (solids::Solid_t solid = solidOf(id, kind)) bodies.push_back(std::move(solid));
    const geometry::SystemScope global{geoTransformation_t()};
    return bodies.empty() ? 0 : solids::ShadowArea(bodies, direction);
}

double perimeterOf(const std::vector<Vector_c>& loop) {
    double sum = 0;
    // The remainder leads from the last corner back to the first and so closes the loop.
    for (size_t i = 0; i < loop.size(); ++i) sum += geometry::Distance(loop[i], loop[(i + 1) % loop.size()]);
    return sum;
}

double insideOfTube(int id, int kind) {
    constexpr int closed[] = {7, 8, 11, 13, 21};  // types of profiles: round and rectangular tubes, box girders
    const db_part_s* part = read<db_part_s>(id);
    ::catalogs::ProfileManager_i* profiles = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    ::catalogs::ProfileData_s data;
    if (!part || isPlate(*part) || isItem(*part) || !profiles || !profiles->GetProfileData(part->profile, data)) return 0;
    if (!std::ranges::count(closed, data.type)) return 0;
    const ProfileOutline_s outline = Model_i::Get()->GetProfileOutline(part->profile);
    const double section = data.v[11], outside = perimeterOf(outline.outer);
    if (section <= 0 || outside <= 0) return 0;
    double inside = 0;
    for (const auto& hole : outline.holes) inside += perimeterOf(hole);
    // Volume over section is the length that is left: 5000000 over 5000 gives 1000, and an inner
    // perimeter of 300 then gives 300000 before the correction for arcs.
    return inside * (data.v[12] * 1000 / outside) * sawnMass(id, kind).volume / section;  // arcs of the outline are polygons
}

int kindFor(int part, int kind) {  // nobody pours concrete into openings, or lifts it
    const db_part_s* record = kind == USUAL ? read<db_part_s>(part) : nullptr;
    return record && isConcretePart(*record) ? NET : kind;
}

// A beam PL20*200 is cut from the same sheets as a contour plate.
double densityOf(const db_part_s& part) {
    const bool isConcrete = isConcretePart(part);
    const double ofBars = Density(part.material, false, isConcrete), ofPlates = Density(part.material, true, isConcrete);
    // The profile matters only where the catalog has different densities for bars and plates, so
    // it isn't looked up otherwise.
    if (ofBars == ofPlates || isPlate(part)) return ofPlates;
    constexpr int plateProfile = 5;
    ::catalogs::ProfileManager_i* profiles = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    ::catalogs::ProfileData_s data;
    const bool isSheet =
        !isItem(part) && !isConcrete && profiles && profiles->GetProfileData(part.profile, data) && data.type == plateProfile;
    return isSheet ? ofPlates : ofBars;
}

// Where concrete parts of a cast unit lie in each other, as a corbel in a column that has become deeper, there is concrete only once.
struct Shared_s {
    double volume = 0, weight = 0;
    Vector_c moment;  // by density
};
Shared_s castTwice(const Ids_t& parts, int kind) {
    struct Body_s {
        int id = 0;
        double density = 0;
        geometry::Extrema_c box;
    };
    std::vector<Body_s> bodies;
    for (const int id : parts) {
        // A single part can't overlap another, and GROSS leaves overlaps in. In both cases no body
        // is gathered and the result is 0.
        const db_part_s* part = kind == GROSS || parts.size() < 2 ? nullptr : read<db_part_s>(id);
        geometry::Extrema_c box;
        constexpr int globalBox = 3;
        if (!part || !isConcretePart(*part) || !Model_i::Get()->GetExtrema(id, globalBox, box)) continue;
        box.Grow(-0.5);  // they may touch
        bodies.push_back({id, densityOf(*part), box});
    }
    Shared_s shared;
    std::map<double, solids::Solid_t> cast;  // by density
    for (const Body_s& body : bodies) {
        // Comparing boxes is cheap, making solids is not: a solid is made only for a body whose
        // box meets another of the same density.
        const auto isIn = [&](const Body_s& other) {
            return other.id != body.id && other.density == body.density && other.box.Overlaps(body.box);
        };
        const solids::Solid_t solid = std::ranges::any_of(bodies, isIn) ? solidOf(body.id, NET, -1) : nullptr;
        solids::Solid_t& before = cast[body.density];
        const solids::Solid_t both = solid && before ? solids::Unite(before, solid) : solid;
        if (!both) continue;
        if (before) {
            const solids::Mass_s a = solids::GetMass(before), b = solids::GetMass(solid), all = solids::GetMass(both);
            // A column of 1000 and a corbel of 300 that unite to 1200 share 100. If the union
            // fails, the loop has gone on before this, and nothing is taken off for that body.
            const double twice = a.volume + b.volume - all.volume;
            shared.volume += twice;
            shared.weight += twice * 1e-9 * body.density;
            shared.moment += (a.moment + b.moment - all.moment) * body.density;
        }
        before = both;
    }
    return shared;
}

int axisNamed(char letter) { return letter >= 'X' && letter <= 'Z' ? letter - 'X' : -1; }
double Vector_c::*const coordinates[] = {&Vector_c::x, &Vector_c::y, &Vector_c::z};

}  // namespace

double Density(const std::string& material, bool plate, bool isConcrete) {
    const double density = ::catalogs::MaterialCatalog_i::Get()->GetDensity(material, plate);
    // In kg per cubic metre; without a figure in the catalog, 2500 stands for concrete and 7850
    // for steel.
    return density > 0 ? density : isConcrete ? 2500 : 7850;
}

double TreatedArea(int treatment) {
    const db_surface_s* surface = read<db_surface_s>(treatment);
    // The coat is taken as evenly thick: a volume of 4000 at a thickness of 2 covers 2000.
    return surface && surface->thickness > 0 ? Volume({treatment}, NET) / surface->thickness : 0;
}

double TreatmentWeight(int treatment) {
    const db_surface_s* surface = read<db_surface_s>(treatment);
    return surface && !surface->material.empty() ? Volume({treatment}, NET) * 1e-9 * Density(surface->material, true) : 0;
}

double WeightPerMetre(const db_part_s& part) {
    ::catalogs::ProfileManager_i* profiles = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    ::catalogs::ProfileData_s data;
    // The profile's figure holds for a density of 7850 and is scaled to the part's own: 10 per
    // metre at 2700 becomes 3.44. An unknown profile gives 0, which makes Weight() go by volume.
    return profiles && profiles->GetProfileData(part.profile, data) ? data.v[13] * densityOf(part) / 7850 : 0;
}

bool ChangesAlong(const db_part_s& part) {
    ::catalogs::ProfileManager_i* profiles = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    std::vector<double> places;
    return profiles && profiles->GetCrossSectionLocations(part.profile, places) && places.size() > 1;
}

bool IsBentLater(const db_part_s& part) {
    return part.contour.empty() && part.radius == 0 && (objects::IsBentByCamber(part) || part.warping1 != 0 || part.warping2 != 0);
}

// If a cutter takes an end off, cuts by parts have to be switched on for the measurement, or the
// bar would come out at its uncut length.
double Along(int id, unsigned mode) { return extentAlong(id, mode == ModeToLength && losesAnEnd(id) ? mode | solids::ModeCutParts : mode); }

double Volume(const Ids_t& parts, int kind) {
    double volume = 0;
    for (const int id : parts) volume += massFor(id, kindFor(id, kind)).volume;
    // The sum holds the concrete of overlapping parts twice, so the shared volume comes off once.
    return volume - castTwice(parts, kind).volume;
}

double Area(const Ids_t& parts, int kind) {
    double area = 0;
    for (const int id : parts) area += massFor(id, kindFor(id, kind)).area;
    return area;
}

double OuterArea(const Ids_t& parts, int kind) {
    double area = Area(parts, kind);
    // The kind has to be chosen as in Area(), or the inner faces would come off for another length
    // than they were added for.
    for (const int id : parts) area -= insideOfTube(id, kindFor(id, kind));
    return area;
}

double Weight(const Ids_t& parts, int kind) {
    double weight = 0;
    for (const int id : parts) {
        const db_part_s* part = read<db_part_s>(id);
        if (!part) continue;
        const int own = kindFor(id, kind);
        const bool isCurved = objects::RadiusOf(*part) != 0 && isFitted(id);  // with skewed ends: the whole length was bought
        const double perMetre = own == USUAL && (isBar(*part) || isCurved) && !ChangesAlong(*part) ? WeightPerMetre(*part) : 0;
        // When the bar itself is weighed by the metre, the volume is just that of the attached
        // material; with the bar's own it would count twice.
        const double volume = perMetre > 0 ? attachedTo(id).volume : massFor(id, own).volume;
        weight += volume * 1e-9 * densityOf(*part);
        // Lengths are in millimetres: 50 kg per metre on 6000 make 300 kg.
        if (perMetre > 0) weight += perMetre * (isCurved ? Model_i::Get()->GetLength(id) : Along(id, modes[USUAL])) / 1000;
        if (const bool isBent = isPolybeam(*part) || part->radius != 0; isBent && volume <= 0 && perMetre <= 0)  // too sharply for a body
            weight += WeightPerMetre(*part) * Model_i::Get()->GetLength(id) / 1000;
    }
    return weight - castTwice(parts, kind).weight;
}

Vector_c CentreOfGravity(const Ids_t& parts) {
    Vector_c moment;
    double weight = 0;
    for (const int id : parts) {
        const db_part_s* part = read<db_part_s>(id);
        const solids::Mass_s mass = massOf(id, NET);
        const double density = part ? densityOf(*part) : 1;
        moment += mass.moment * density;
        weight += mass.volume * density;
    }
    const Shared_s twice = castTwice(parts, NET);
    moment -= twice.moment;
    // The sum here is cubic millimetres times kg per cubic metre, 1e9 times the kilograms that
    // castTwice() returns, so both are brought to the same scale.
    weight -= twice.weight * 1e9;
    return weight > 0 ? moment / weight : Vector_c{};
}

bool Extent(const Ids_t& objects, const geoTransformation_t& system, geometry::Extrema_c& box, int kind) {
    geometry::Extrema_c found;
    for (const int id : objects)
        if (const auto [solid, by] = likeOf(id, kind); solid)
            for (const Vector_c& p : solid->vertices) found.Add(geometry::TransformPoint(system.toLocal, p + by));
    // `box` is written on success only, so the caller's values survive when no object has a solid.
    if (found.IsEmpty()) return false;
    box = found;
    return true;
}

double PlanArea(const Ids_t& parts) { return shadow(parts, {0, 0, 1}, NET); }

geoTransformation_t SystemOf(int id) {
    geoTransformation_t system;
    const int main = typeOf(id) == DB_ASSEMBLY ? Model_i::Get()->GetMainPart(id) : id;
    FrameOf(main, system);
    return system;
}

std::optional<double> Figure(std::string_view name, const Ids_t& parts, const geoTransformation_t& own) {
    // On a match the prefix is cut off the name, and what follows sees the rest. The longer
    // AREA_FORM_ and AREA_PROJECTION_ therefore have to be tried before AREA_, which would use up
    // their beginning.
    const auto takes = [&](std::string_view prefix) {
        if (!name.starts_with(prefix)) return false;
        name.remove_prefix(prefix.size());
        return true;
    };
    const auto level = [&](bool top) -> std::optional<double> {  // in the work plane's system, or global
        geometry::Extrema_c box;
        if (!Extent(parts, takes("_GLOBAL") ? geoTransformation_t() : geometry::Current(), box)) return std::nullopt;
        return top ? box.max.z : box.min.z;
    };
    if (takes("TOP_LEVEL")) return level(true);
    if (takes("BOTTOM_LEVEL")) return level(false);
    if (takes("COG_")) {
        const int axis = name.size() == 1 ? axisNamed(name[0]) : -1;
        // Without a volume CentreOfGravity() would give the origin, so there is no value instead.
        if (axis < 0 || Volume(parts, NET) <= 0) return std::nullopt;
        return CentreOfGravity(parts).*coordinates[axis];
    }
    if (takes("BOUNDING_BOX_")) {
        const bool low = name.starts_with("MIN_");
        // BOUNDING_BOX_MIN_X leaves MIN_X here: five letters, with the axis as the last.
        const int axis = name.size() == 5 ? axisNamed(name[4]) : -1;
        geometry::Extrema_c box;
        if (axis < 0 || !Extent(parts, {}, box)) return std::nullopt;
        return (low ? box.min : box.max).*coordinates[axis];
    }
    if (takes("AREA_FORM_")) {  // below, above and beside: the shuttering of a horizontal form
        if (name == "TOP") return facing(parts, {0, 0, 1});
        if (name == "BOTTOM") return facing(parts, {0, 0, -1});
        // The side is what remains of the whole surface, so faces that lean more than 45 degrees
        // away from both up and down belong to it.
        if (name == "SIDE") return Area(parts, NET) - facing(parts, {0, 0, 1}) - facing(parts, {0, 0, -1});
        return std::nullopt;
    }
    if (takes("AREA_PROJECTION_")) {  // the missing letter is the direction of sight
        const geoTransformation_t system = takes("G") ? geoTransformation_t() : own;
        // AREA_PROJECTION_GXY_NET loses its G for the global system and is then seen along z, axis
        // 2. An ending other than _GROSS counts as NET.
        const int axis = name.starts_with("XY_") ? 2 : name.starts_with("XZ_") ? 1 : name.starts_with("YZ_") ? 0 : -1;
        if (axis < 0) return std::nullopt;
        return shadow(parts, axisOf(system, axis), name.ends_with("_GROSS") ? GROSS : NET);
    }
    if (takes("AREA_") && name.size() <= 3 && name.size() >= 2 && (name[0] == 'P' || name[0] == 'N')) {
        const bool global = name[1] == 'G';
        // PGX is global and has its axis third; NY has it second and looks against the object's
        // own y axis. A name of the wrong length for its system gets no axis and so no value.
        const int axis = name.size() == (global ? 3u : 2u) ? axisNamed(name.back()) : -1;
        if (axis >= 0) return facing(parts, axisOf(global ? geoTransformation_t() : own, axis) * (name[0] == 'P' ? 1 : -1));
    }
    return std::nullopt;
}

}  // namespace model::inquire

/*
 * Turns the flat record that a component sends into the part, bolt and surface records of the
 * model, and explains refusals. One Fields_t reads the values of a record and remembers whether
 * any was bad, so the converters read everything first and test the reader once at the end. A
 * surface goes through the part conversion and thereby shares its checks. The helpers for holes,
 * refusals and names work on their arguments and don't need the reader.
 */
#include "components/commands/part_record.h"

#include "base/messages/message.h"
#include "base/plugins/refusals.h"
#include "components/commands/environment_queries.h"
#include "components/commands/library_access.h"
#include "corpa/objects/part_forms.h"
#include "fundora/misc.h"
#include "fundora/text.h"
#include "indexa/profile_manager.h"

using namespace component;

namespace {

using R = ucmd_part_record_t;
using Fields_t = ucmdFields_c<sizeof(R)>;

// Takes the reader by reference, because a bad value found here must show in the test that the
// converter makes later; a copy would lose it.
db_place_s placeOf(Fields_t& get) {
    return {get(R::plane, 2),
            get(R::rotation, 3),
            get(R::depth, 2),
            get(R::planeOffset),
            get(R::rotationOffset),
            get(R::depthOffset),
            {get(R::dx1), get(R::dy1), get(R::dz1)},
            {get(R::dx2), get(R::dy2), get(R::dz2)}};
}

std::vector<db_corner_s> cornersOf(Fields_t& get) {
    // The bound on the count keeps the loop within the corner arrays of the record.
    std::vector<db_corner_s> corners(get(R::cornerCount, R::MostCorners));
    for (size_t i = 0; i < corners.size(); ++i)
        corners[i] = {get(R::corner[i]),   get(R::chamfer[i], 7), get(R::edge[i]),      get(R::chamferX[i]),
                      get(R::chamferY[i]), get(R::chamferDz1[i]), get(R::chamferDz2[i])};
    return corners;
}

void describePositions(db_bolt_s& bolt) {  // as its dialog shows them: texts that give the same places again
    double offset[2] = {};
    models().DescribeBoltPositions(bolt.positions, bolt.distX, bolt.distY, bolt.shape, offset);
    // An offset this small means that the distances and the shape describe the bolts well enough.
    // An offset of 3 and 4 has length 5 and goes on to the lists below.
    if (std::hypot(offset[0], offset[1]) < 0.01) return;
    std::vector<double> x, y;
    for (const Vector_c& p : bolt.positions) {
        x.push_back(p.x);
        y.push_back(p.y);
    }
    // From here the texts list the coordinates of each bolt: (0, 0), (75, 0) and (75, 60) become
    // 0, 75, 75 for x and 0, 0, 60 for y.
    bolt.shape = 0;
    bolt.distX = models().FormatList(x);
    bolt.distY = models().FormatList(y);
}

}  // namespace

std::optional<db_part_s> ucmd_part_record_to_db(const ucmd_part_record_t& record) {
    Fields_t get(record);
    db_part_s part;
    // Three types are taken from the record; with others the part keeps its default type and is
    // not refused for it.
    if (const int type = get(R::type); type == DB_ANTIMATERIAL || type == DB_ADDMATERIAL || type == DB_WELD_CUT) part.type = type;
    part.kind = get(R::kind, 999);
    part.name = get(R::name);
    part.material = get(R::material);
    part.finish = get(R::finish);
    part.group = get(R::group);
    // Without a catalog the profile name is used as it was sent.
    part.profile = ucmdProfiles() ? ucmdProfiles()->ConvertProfileName(get(R::profile)) : get(R::profile);
    part.partNumber = {get(R::partPrefix), get(R::partStart)};
    part.assemblyNumber = {get(R::assemblyPrefix), get(R::assemblyStart)};
    part.place = placeOf(get);
    part.contour = cornersOf(get);
    for (size_t i = 0; i < part.cover.size(); ++i) part.cover[i] = get(R::cover[i]);
    part.cambering = get(R::cambering);
    part.shortening = get(R::shortening);
    part.warping1 = get(R::warping[0]);
    part.warping2 = get(R::warping[1]);
    part.assemblyType = get(R::assemblyType);
    part.cutByFatherCuts = get(R::cutByFatherCuts) != 0;
    // Must stay behind the last read, or a bad value read later would go unnoticed.
    if (!get) dotRefuse("a value of its record is no number, or an unknown code");
    return get ? std::optional(part) : std::nullopt;
}

int ucmdRefusePart(const db_part_s& part) {
    // The profile is checked after the fact, just to choose between the two reasons.
    const bool isKnown = model::CheckProfile(part.profile, model::GetPartForm(part));
    return dotRefuse(isKnown ? "its points make no part"
                             : "the catalog has no profile " + dotQuoted(part.profile) + " for a part of this kind");
}

double ucmdHoleFor(double bolt, double given) {
    constexpr double tapped = 0.75;  // cores of threads are wider
    // No hole size given: it follows from the bolt and the unit system, and without a bolt size
    // there is no hole.
    if (given <= 0) return bolt > 0 ? UsualHole(bolt, ucmd_imperial_unit_used()) : 0;
    // For a bolt of 20 the limit is 15, so 14 brings the notice and 17 does not. The given size is
    // kept in both cases.
    if (given < tapped * bolt) dotNotice("its holes are narrower than its bolts: their size is the whole diameter");
    return given;
}

std::optional<db_bolt_s> ucmdBoltRecordToDb(const ucmd_part_record_t& record) {
    constexpr int washerAndNut = 0b10100;
    Fields_t get(record);
    db_bolt_s bolt;
    bolt.standard = get(R::boltStandard);
    bolt.group = get(R::group);
    bolt.place = placeOf(get);
    // Bolt positions arrive in the corner fields; the chamfers read along with them are dropped.
    for (const db_corner_s& corner : cornersOf(get)) bolt.positions.push_back(corner.p);
    bolt.size = get(R::boltSize);
    bolt.hole = ucmdHoleFor(bolt.size, get(R::holeSize));
    bolt.perfLength = get(R::perfLength);
    bolt.extraLength = get(R::extraLength);
    bolt.cutLength = get(R::cutLength);
    bolt.slots = get(R::slots);
    bolt.slotType = get(R::slotType);
    bolt.slotDirection = get(R::slotDirection);
    bolt.slotX = get(R::slotX);
    bolt.slotY = get(R::slotY);
    // The raw record is asked whether the structure was set at all, so a 0 that was sent stays 0
    // and does not turn into the default.
    bolt.structure = record.Get(R::boltStructure) == UnsetInteger ? washerAndNut : get(R::boltStructure);
    bolt.assemblyType = get(R::boltAssemblyType);
    bolt.threadIn = get(R::threadIn);
    if (!get) return std::nullopt;
    // Comes after the test, so that texts are made from sound positions and never from a refused
    // record.
    describePositions(bolt);
    return bolt;
}

std::optional<db_surface_s> ucmdSurfaceRecordToDb(const ucmd_part_record_t& record) {
    // A bad value has already been refused with its reason in there, so nothing is added here.
    const std::optional<db_part_s> part = ucmd_part_record_to_db(record);
    if (!part) return std::nullopt;
    db_surface_s surface;
    surface.kind = 2;
    surface.name = part->name;
    surface.material = part->material;
    surface.group = part->group;
    surface.surfacingName = part->finish;
    surface.code = part->partNumber.prefix;
    // Just the thickness of the profile survives. The rotation of the place is dropped too, as the
    // surface takes plane and depth alone.
    surface.thickness = model::GetProfileSize(part->profile).Thickness();
    surface.plane = part->place.plane;
    surface.planeOffset = part->place.planeOffset;
    surface.depth = part->place.depth;
    surface.depthOffset = part->place.depthOffset;
    surface.cutByFatherCuts = part->cutByFatherCuts;
    surface.contour = part->contour;
    return surface;
}

void ucmd_translate_part_name(db_part_s& part) {
    // A name without a translation stays as it is, uncut; a translated one is shortened to the
    // limit of 19.
    if (const char* text = msgLookupTranslation("part_names", part.name)) part.name = tools::CutUtf8(text, 19);
}

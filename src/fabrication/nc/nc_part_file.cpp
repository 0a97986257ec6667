/*
 * Builds the text of one part's NC file and returns it with sizes and flags for the caller; an
 * empty result means that there is no file to make. NcReadPart supplies the part, the header comes
 * first, then the outlines face by face, the hard stamp, the holes, the scribing and the bend
 * lines, and EN closes the text. One ncBoltHoles_c gathers holes and marks on the way, and
 * outlines may add corner holes to it, so it is written only after the last face.
 */
#include "fabrication/nc/nc_part_file.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/level_sections.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fabrication/nc/hard_stamps.h"
#include "fabrication/nc/nc_contacts.h"
#include "fabrication/nc/nc_contour.h"
#include "fabrication/nc/nc_header.h"
#include "fabrication/nc/nc_hole_changes.h"
#include "fabrication/nc/nc_holes.h"
#include "fabrication/nc/nc_log.h"
#include "fabrication/nc/nc_preview.h"
#include "fabrication/nc/pop_marks.h"
#include "fabrication/nc/scribing.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "voluma/pieces.h"

namespace {

constexpr char noIntersection[] =
    "Can't find intersection between solid and nc plane. Please try to adjust QZ_CNC_CUT_PLANE_HEIGHT (0.3 .. 1.0)";

// True when at least one outer outline gave a block; inner outlines are written but do not count.
// text and holes are only added to, so the calls for several faces build on each other.
bool writeFace(const ncPart_t& part, const ncFace_t& face, const ncRunRecord_t& record, ncBoltHoles_c& holes, std::string& text) {
    const ncContourSettings_t settings{record.cornerKind, record.cornerSize, record.flangeClearance};
    std::vector<Vector_c> cornerHoles;
    int pieces = 0;
    for (const ncOutline_t& outline : NcOutlines(part, face)) {
        const std::vector<ncContourPoint_t> contour = NcMakeContour(part, face, outline, settings, &cornerHoles);
        const std::string block = NcContourBlock(contour, face, outline.isOuter, NcRoundsWidth(part));
        NcDrawCut(part, face.letter, outline.points, contour);
        pieces += outline.isOuter && !block.empty();
        text += block;
    }
    // Holds for this kind and those after it in the enum, so the order of the enum matters. The
    // corners of all outlines of the face are added together.
    if (record.cornerKind >= NC_CORNER_HOLE) {
        const db_part_s* stored = model::store::Db().Get<db_part_s>(part.id);
        const bool isWeb = face.letter == 'v' || face.letter == 'h';
        // Web faces go by the plane position and flanges by the depth: 1 gives u, 2 gives o, and
        // anything else, as well as a part without a record, gives s.
        const int position = !stored ? 0 : isWeb ? stored->place.plane : stored->place.depth;
        holes.AddHoles(cornerHoles, record.cornerSize, face.letter, position == 1 ? 'u' : position == 2 ? 'o' : 's');
    }
    if (part.code == "B" && pieces > 1) NcLogFault(tools::FormatText("cuts divide the plate into %d pieces", pieces));
    return pieces > 0;
}

// Bend lines don't tell by how much a tube turns about itself between one bend and the next, nor how a stringer is twisted.
bool isBentInSpace(const ncPart_t& part) {
    const db_part_s* record = model::store::Db().Get<db_part_s>(part.id);
    if (!record) return false;
    if (part.code == "B") return model::objects::StaysLevel(*record);
    std::vector<Vector_c> legs;
    Vector_c axis;  // of the sharpest bend
    for (size_t i = 1; i < record->contour.size(); ++i) {
        legs.push_back(geometry::Normalised(record->contour[i].p - record->contour[i - 1].p));
        if (i < 2) continue;
        const Vector_c bend = geometry::Cross(legs[i - 2], legs[i - 1]);
        if (geometry::Length(bend) > geometry::Length(axis)) axis = bend;
    }
    constexpr double askew = 0.01;  // half a degree
    // All legs have to lie square to the axis of the sharpest bend. Legs along x, y and back along
    // x stay in one plane; with legs along x, y and z the axis is z and the third leg lies on it,
    // so the part is bent in space.
    return std::ranges::any_of(legs, [&](const Vector_c& leg) { return std::abs(geometry::Dot(leg, geometry::Normalised(axis))) > askew; });
}

// The lines at which a bent part is folded, on the flat one
std::string unfoldingLines(const ncPart_t& part) {
    std::string text;
    const bool isInSpace = isBentInSpace(part), isRound = part.profile.IsTube() || part.profile.type == NC_ROUND_BAR;
    if (isInSpace) NcLogFault("it is bent in space, so its bends are missing");
    for (const std::string& line : isInSpace ? std::vector<std::string>() : models().GetUnfoldingLines(part.id, false)) {
        double x1 = 0, y1 = 0, x2 = 0, y2 = 0, angle = 0, radius = 0;
        std::istringstream(line) >> x1 >> y1 >> x2 >> y2 >> angle >> radius;
        // A line with the same y at both ends is a bend in the plane of face v; where y runs along
        // the width it is the other way round. Such a bend is logged with its place and left out.
        // Round sections pass with either.
        if (!isRound && (y1 == y2) != part.showsWidth) {
            const std::string rolled = radius > 0 ? tools::FormatText(", inner radius %.0f mm", radius) : std::string();
            NcLogFault(tools::FormatText("a bend in the plane of %s is missing: %.2f degrees at %.0f mm%s",
                                         part.code == "B" ? "the plate" : "face v", std::abs(angle),
                                         part.isReversed ? part.Length() - x1 : x1, rolled.c_str()));
            continue;
        }
        // With x running from the part's end, a bend at 1200 on a length of 5000 lies at 3800.
        if (part.isReversed) {
            x1 = part.Length() - x1;
            x2 = part.Length() - x2;
        }
        if (part.isFromBehind) angle = -angle;
        text += tools::FormatText("  %10.2f %10.2f %10.2f %10.2f %10.2f %10.2f\n", x1, 0.0, x2, part.Width(), angle, radius);
    }
    if (!text.empty()) text.insert(0, "KA\n");
    if (optOptions_c::Get().GetBool("QZ_NC_WRITE_EMPTY_LINE_AFTER_UNFOLDING_INFORMATION")) text += "\n";
    return text;
}

}  // namespace

std::optional<ncPartText_t> NcWritePartFile(int id, const ncHeaderRequest_t& request, ncTurn_e turn) {
    if (models().IsCurvedBeam(id)) {
        NcLog(
            ", DSTV file not created for curved beam. As a straight beam with cambering, or as a polybeam with an arc at its middle "
            "corner, it "
            "gets the file of the straight bar");
        return std::nullopt;
    }
    if (NcProfileRecord(id).type == NC_FOLDED_PLATE) {
        NcLog(", DSTV file not created for profile type FPL");
        return std::nullopt;
    }
    if (models().IsItem(id)) {
        NcLog(", DSTV file not created for item");
        return std::nullopt;
    }
    const std::optional<ncPart_t> part = NcReadPart(id, true, turn);
    if (!part) return {};
    if (part->isTapered && part->profile.IsTube()) {
        NcLog(", DSTV file not created for tube of changing diameter");
        return std::nullopt;
    }

    ncPartText_t result{NcHeaderBlock(*part, request),
                        part->profile.IsPlate() ? part->Width() : part->profile.height,
                        part->profile.width,
                        part->isUnwrapped,
                        part->isOnlySawn,
                        part->keepsSide};
    // y of a T runs along its width, so the two sides change places.
    if (part->profile.type == NC_T) std::swap(result.webSide, result.flangeSide);
    ncBoltHoles_c holes;
    const ncRunRecord_t& record = request.record;
    const bool hasMarks = record.popMarkHoles && record.popMarksOn && std::ranges::count(record.profileCodes, part->code);
    if (part->isUnwrapped && (record.popMarksOn || record.scribingOn) && !NcWeldedParts(id).empty())
        NcLog(", no marks for what is welded to it, as it is round");
    // The holes of an unwrapped tube are already in its outlines, so collecting them would write
    // them twice.
    if (!part->isUnwrapped) holes.Collect(*part, hasMarks);
    if (record.popMarksOn && std::ranges::count(record.profileCodes, part->code))
        for (const ncPopMark_t& mark : NcPopMarks(*part)) {
            holes.AddMark(mark.face, mark.reference, mark.at.x, mark.at.y);
            if (NcMarkSettings().drawsMarks) NcDrawMark(*part, mark);
        }

    for (const char letter : {'v', 'o', 'u', 'h'}) {
        const std::optional<ncFace_t> face = NcFace(*part, letter);
        if (face && letter != 'v' && part->isTapered) {
            NcLogFault(tools::FormatText(
                "the profile changes along the part, so the outline of face %c is missing: cut it as a plate of its own", letter));
            continue;
        }
        if (face && NcHasBlindCuts(*part, *face))
            NcLogFault(tools::FormatText("a cut that does not go through is missing on face %c", letter));
        // A face that the part does not have is passed over without a fault. The loss of face v
        // gives up the file; after that of another face the work goes on without its outline.
        if (!face || writeFace(*part, *face, record, holes, result.text)) continue;
        NcLogFault(tools::FormatText("nothing is left of face %c, which no outline tells", letter));
        if (letter == 'v') return {};
    }
    // Plates were counted by their outlines in writeFace, and SO is not counted at all, so both
    // pass as 1.
    if (const int pieces = part->code == "B" || part->code == "SO" ? 1 : solids::CountPieces(part->solid); pieces > 1)
        NcLogFault(tools::FormatText("cuts divide the part into %d pieces", pieces));
    // The stamp gets the hole records, which are complete only now that writeFace has added the
    // corner holes of the last face.
    if (NcIsStamped(id, record.hardStampMode)) result.text += NcWriteHardStamp(*part, record.stamp, holes.HoleRecords());
    result.text += holes.Write();
    if (record.scribingOn) result.text += NcScribingBlocks(*part, record.stamp.height);
    if (part->isUnfolded) result.text += unfoldingLines(*part);
    result.text += "EN\n";
    return result;
}

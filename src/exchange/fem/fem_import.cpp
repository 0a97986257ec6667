// Files that the analysis library reads: it hands over one member after the other.

#include <cstdio>

#include "calvix/analysis.h"
#include "calvix/importer.h"
#include "corpa/objects/profile_data.h"
#include "exchange/api/outcome.h"
#include "exchange/api/parameters.h"
#include "exchange/api/points.h"
#include "exchange/exchange_formats.h"
#include "exchange/fem/fem_geometry.h"
#include "exchange/fem/fem_parts.h"
#include "exchange/fem/fem_pieces.h"
#include "fundora/file.h"
#include "misc/name_conversion.h"
#include "model/com_server/analysis_callback.h"

using geometry::Cross, geometry::Length, geometry::Normalised;

namespace {

constexpr int genericFormat = 17;  // of the files with names

struct Cardinal_s {
    std::string_view name;
    int depth, plane;
};
// A name is looked for anywhere in the given text, so text around it does no harm. The numbers are
// depth, then plane: left and right give depth 1 and 2, bottom and top give plane 1 and 2.
constexpr Cardinal_s cardinals[] = {{"cardinal_centroid", 0, 0},      {"cardinal_middle_center", 0, 0}, {"cardinal_bottom_left", 1, 1},
                                    {"cardinal_bottom_center", 0, 1}, {"cardinal_bottom_right", 2, 1},  {"cardinal_middle_left", 1, 0},
                                    {"cardinal_middle_right", 2, 0},  {"cardinal_top_left", 1, 2},      {"cardinal_top_center", 0, 2},
                                    {"cardinal_top_right", 2, 2}};

// A member that lies half its height or width beside its nodes is placed by its edge.
void placeByOffsets(std::array<Vector_c, 2>& offsets, const model::ProfileSize_s& size, fem_member_t& member) {
    constexpr double near = 0.1;
    // Both ends must lie at the same edge within 0.1. With a height of 300, y = 150 at both ends
    // gives FEM_LEFT and y = -150 gives FEM_RIGHT. An extent of 0.1 or less is passed over, as
    // half of it could not be told from no offset.
    const auto code = [&](double Vector_c::*side, double extent) {
        for (const auto& [sign, found] : {std::pair(-1, FEM_RIGHT), {1, FEM_LEFT}})
            if (extent > near && std::abs(offsets[0].*side - sign * extent / 2) < near &&
                std::abs(offsets[1].*side - sign * extent / 2) < near) {
                // The position code now stands for this distance; left in the offset, it would
                // count twice.
                offsets[0].*side = offsets[1].*side = 0;
                return int(found);
            }
        return int(FEM_MIDDLE);
    };
    member.plane = code(&Vector_c::y, size.height);
    member.depth = code(&Vector_c::z, size.width);
}

class Import_c {
public:
    explicit Import_c(int macro) {
        qz_read_conversion_file(macro, genericFormat, profiles, "profile");
        qz_read_conversion_file(macro, genericFormat, materials, "material");
    }

    bool Add(const ImportedMember_s& given) {
        constexpr double metre = 1000, least = 0.1;
        // Coordinates arrive in metres and are kept in millimetres.
        const Vector_c start = given.start * metre, end = given.end * metre, x = Normalised(end - start);
        std::string profile = given.profile, material = given.material;
        qz_convert_name_back(profile, profiles);
        qz_convert_name_back(material, materials);
        // What remains of the orientation at right angles to the axis: for x = (1,0,0) and an
        // orientation of (1,0,1) it is (0,0,1). Nothing remains if both are parallel, and the
        // usual height direction takes its place.
        const Vector_c across = Cross(Cross(x, given.orientation), x);
        const Vector_c height = Length(across) > 0.001 ? Normalised(across) : fem_height_direction(start, end, 0);

        fem_member_t member;
        member.nodes = {fem.NodeAt(start), fem.NodeAt(end)};
        member.length = geometry::Distance(start, end);
        member.orientationNode = fem.nodes.Insert({fem.NextFreeId(), start + height * metre}).id;
        member.section = fem.SectionOf(profile);
        if (!material.empty()) member.material = fem.MaterialOf(material);
        member.offsets = {given.startOffset * metre, given.endOffset * metre};
        // A named cardinal point decides the codes and leaves the offsets as given. Without one,
        // the codes are derived from the offsets.
        const auto cardinal =
            std::ranges::find_if(cardinals, [&](const Cardinal_s& c) { return given.cardinalPoint.find(c.name) != std::string::npos; });
        if (cardinal != std::end(cardinals)) {
            member.depth = cardinal->depth;
            member.plane = cardinal->plane;
        } else {
            placeByOffsets(member.offsets, model::GetProfileSize(profile), member);
        }
        // Must follow placeByOffsets, which may have cleared offsets that the codes replace.
        if (std::max(Length(member.offsets[0]), Length(member.offsets[1])) > least) member.offsetKind = FEM_LOCAL_OFFSETS;
        member.partSeries = "P\\1";
        member.assemblySeries = "A\\100";
        member.isHinged = given.isHinged;
        // With a standing part found for it, such a member later takes over that part's position
        // in fem_create_each_part.
        member.isAxisAlone = member.offsetKind == FEM_NO_OFFSETS && given.cardinalPoint.empty();
        // A nameless member counts as a column if its ends lie within 0.01 mm of each other in
        // plan; a slight slant makes it a beam.
        member.name = !given.name.empty() ? given.name : std::hypot(end.x - start.x, end.y - start.y) > 0.01 ? "BEAM" : "COLUMN";
        member.id = member.number = fem.NextFreeId();
        fem.members.Insert(std::move(member));
        return true;
    }

    fem_database_c fem;

private:
    qz_conversion_table_t profiles, materials;
};

std::vector<qzKnownLine_s> sentMembers() {  // by analysis models: their axes end where others meet them
    std::vector<qzKnownLine_s> lines;
    analysis::ModelSet_i* const models = analysis::Analysis_i::Get()->GetModelSet();
    // Members that were sent in pieces are left out.
    for (const int id : models->GetIds())
        for (const auto& [part, guid, member, line, pieces] : models->Get(id)->GetSentMembers())
            if (pieces.empty()) lines.push_back({part, member, line});
    return lines;
}

}  // namespace

int fem_generic_import(int macro, const std::string& format) {
    const std::string name = qzTextParameter("filename", macro);
    if (name.empty()) return qzFail(qzNoFileName);
    std::string path;
    const bool isThere = qz_open_model_file(name, path).has_value();
    const std::unique_ptr<analysis::Importer_i> importer = analysis::CreateImporter();
    importer->SetFormat(format);
    Import_c import(macro);
    auto& callback = analysis::Analysis_i::Get()->Callbacks().importedMember;
    // Read calls this for the members it finds. It refers to the local `import`, so it is taken
    // away again before this function returns.
    callback = [&import](const ImportedMember_s& member) { return import.Add(member); };
    SetAnalysisCallbackMode(2);
    const int read = isThere ? importer->Read(path) : 0;
    SetAnalysisCallbackMode(1);
    callback = nullptr;
    if (!read) return qzFailToRead(path, isThere ? importer->Problem() : "the file cannot be read");

    // Set after reading, as Add stores coordinates untransformed: they count from here on as
    // coordinates of the plane at the chosen origin.
    const geometry::SystemScope plane(qz_plane_at(qzOriginParameter(macro)));
    // The sent axes come first; fem_create_parts then joins once more, along the lines that it
    // knows itself.
    fem_join_pieces(import.fem, sentMembers());
    int failed = 0;
    const int made = fem_create_parts(macro, import.fem, failed);
    std::printf("Number of created parts = %d, number of failed parts =%d\n", made, failed);
    return qzFinishImport(made && !failed);
}

Ids_t fem_make_members(const std::vector<ImportedMember_s>& members) {
    constexpr int noMacro = -1;
    Import_c import(noMacro);
    for (const ImportedMember_s& member : members) import.Add(member);
    // The coordinates are global here, and nothing is joined or combined. A member that could not
    // be made gives 0 in the list.
    const geometry::SystemScope global{geoTransformation_t()};
    int failed = 0;
    fem_create_each_part(noMacro, import.fem, failed);
    Ids_t parts;
    for (const fem_member_t& member : import.fem.members) parts.push_back(member.part);
    return parts;
}

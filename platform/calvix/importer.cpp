/*
 * Turns a structural model in a STEP-encoded file into members for the host program.
 * Importer_c::Read parses the file, has either IfcReader_c or ReadCis2 build an Exchange_s, and
 * handOver passes its members one by one to the importedMember callback. ReadIfc gives the same
 * exchange model directly, with the supports and releases that handOver leaves out or reduces to
 * hinges. Lengths change on the way: IfcReader_c scales file units to metres, the exchange model
 * holds millimetres, and the callback gets metres again. SetFormat has to come before Read, since
 * the format picks the reader.
 */
#include "calvix/importer.h"

#include <unordered_map>

#include "calvix/analysis.h"
#include "calvix/exchange.h"
#include "geometry/vector_math.h"
#include "intakor/step.h"

using geometry::TransformDirection, geometry::TransformPoint;
using step::Entity_s;

namespace {

// The constructor gathers the length unit and the profile and material names by member; All then
// only looks them up, which is why it can be const.
class IfcReader_c {
public:
    // Profiles runs before the materials because both write the same map: a profile named by a
    // material profile set replaces one from the older kind of relation.
    explicit IfcReader_c(const step::File_c& file) : file(file) {
        FindUnit();
        Profiles();
        for (const int id : file.OfType("IFCRELASSOCIATESMATERIAL"))
            if (const Entity_s* relation = file.Find(id)) Material((*relation)[5].Reference(), (*relation)[4]);
    }

    // The order matters: members come first, then connections, and releases last, since a release
    // is placed by looking up both its member and its node.
    analysis::Exchange_s All() const {  // with supports and releases
        analysis::Exchange_s model;
        std::unordered_map<int, size_t> places;
        for (const char* type : {"IFCSTRUCTURALCURVEMEMBER", "IFCSTRUCTURALCURVEMEMBERVARYING"})
            for (const int id : file.OfType(type)) {
                ImportedMember_s found;
                found.key = id;
                const Entity_s* const entity = file.Find(id);
                if (!entity || !Place(*entity, found)) continue;
                // An index, not a pointer, because the vector may move its elements as it grows.
                // It is taken before push_back, so it is the place of the new member.
                places[id] = model.members.size();
                model.members.push_back({(*entity)[0].Text(),
                                         (*entity)[2].Text(),
                                         found.profile,
                                         found.material,
                                         {model.NodeAt(found.start * 1000), model.NodeAt(found.end * 1000)},
                                         found.orientation});
                model.members.back().partName = (*entity)[4].Text();
            }
        std::unordered_map<int, int> nodes;  // by connection
        for (const int id : file.OfType("IFCSTRUCTURALPOINTCONNECTION")) {
            const Entity_s* const entity = file.Find(id);
            const auto shapes = entity ? Get((*entity)[6])[2].List() : std::span<const step::Value_s>();
            const auto items = shapes.empty() ? shapes : Get(shapes[0])[3].List();
            if (items.empty()) continue;
            // Stored even when the connection holds nothing, because the releases below need its
            // node. They match a member's end by node index, so both must have got the same index
            // from NodeAt.
            const int node = nodes[id] = model.NodeAt(TransformPoint(Placement((*entity)[5]), Triple(Get(items[0])[0], {})) * scale * 1000);
            if (!(*entity)[7].Reference()) continue;
            model.nodes[static_cast<size_t>(node)].supported = true;
            model.nodes[static_cast<size_t>(node)].support = Condition((*entity)[7]);
            if (!(*entity)[8].Reference()) continue;
            const Entity_s& axes = Get((*entity)[8]);
            // Supports may be turned against the placement. The y axis is z cross x: with the
            // defaults (0,0,1) and (1,0,0) it is (0,1,0).
            const Vector_c z = Triple(axes[1], {0, 0, 1}), x = Triple(axes[2], {1, 0, 0});
            const geoMatrix4x3_t place = Placement((*entity)[5]);
            model.nodes[static_cast<size_t>(node)].x = TransformDirection(place, x);
            model.nodes[static_cast<size_t>(node)].y = TransformDirection(place, geometry::Cross(z, x));
        }
        for (const char* type : {"IFCRELCONNECTSSTRUCTURALMEMBER", "IFCRELCONNECTSWITHECCENTRICITY"})
            for (const int id : file.OfType(type)) {
                const Entity_s* const relation = file.Find(id);
                const auto member = relation ? places.find((*relation)[4].Reference()) : places.end();
                // A member that Place refused is not in the map, so its relations are passed over.
                // Without a condition the end keeps its default release.
                if (member == places.end() || !(*relation)[6].Reference()) continue;
                analysis::ExchangeMember_s& joined = model.members[member->second];
                const auto node = nodes.find((*relation)[5].Reference());
                for (size_t end = 0; end < 2; ++end)
                    if (node != nodes.end() && joined.node[end] == node->second) joined.release[end] = Condition((*relation)[6]);
            }
        // Loads are not read, only their presence is noted.
        for (const char* type : {"IFCSTRUCTURALLINEACTION", "IFCSTRUCTURALCURVEACTION", "IFCSTRUCTURALPOINTACTION"})
            model.hasLoads |= !file.OfType(type).empty();
        return model;
    }

private:
    // Each direction is held, free, or on a spring. In older files a number tells the first two as well: -1 and 0.
    Restraint_s Condition(const step::Value_s& reference) const {
        const Entity_s& condition = Get(reference);
        Restraint_s result;
        for (size_t i = 0; i < 6; ++i) {
            const step::Value_s& value = condition[i + 1];
            const double stiffness = value.Real();
            // A null value is not free; only a number equal to 0, or the enumeration F, is.
            const bool isFree = value.Enum().empty() ? !value.IsNull() && stiffness == 0 : value.Enum() == "F";
            result.code[i] = isFree ? 1 : value.Enum().empty() && stiffness > 0 ? 2 : 0;
            // From metres to millimetres: the first three are forces per length, the others
            // moments per angle. So 5000000 becomes 5000 for a displacement, but 20 becomes 20000
            // for a rotation.
            if (result.code[i] == 2) result.spring[i] = stiffness * (i < 3 ? 0.001 : 1000);
        }
        return result;
    }

    // A missing reference gives an empty entity instead of null, so that lookups can be chained
    // without a check at each step. It is static because callers keep the reference.
    const Entity_s& Get(const step::Value_s& reference) const {
        static const Entity_s none;
        const Entity_s* const found = reference.Reference() ? file.Find(reference.Reference()) : nullptr;
        return found ? *found : none;
    }

    void FindUnit() {  // in metres
        for (const int id : file.OfType("IFCSIUNIT"))
            if (const Entity_s* unit = file.Find(id); unit && (*unit)[1].Enum() == "LENGTHUNIT") {
                const std::string_view prefix = (*unit)[2].Enum();
                scale = prefix == "MILLI" ? 0.001 : prefix == "CENTI" ? 0.01 : prefix == "DECI" ? 0.1 : prefix == "KILO" ? 1000 : 1;
            }
        // Must follow the SI units, as the factor is counted in them: an inch given as 25.4 with
        // MILLI makes 0.001 * 25.4 = 0.0254.
        for (const int id : file.OfType("IFCCONVERSIONBASEDUNIT"))
            if (const Entity_s* unit = file.Find(id); unit && (*unit)[1].Enum() == "LENGTHUNIT")
                if (const double factor = Get((*unit)[3])[0].Real(); factor > 0) scale *= factor;
    }

    void Profiles() {
        for (const int id : file.OfType("IFCRELASSOCIATESPROFILEPROPERTIES"))
            if (const Entity_s* relation = file.Find(id)) {
                const Entity_s& properties = Get((*relation)[5]);
                const std::string& name = properties[0].Text().empty() ? Get(properties[1])[1].Text() : properties[0].Text();
                for (const step::Value_s& member : (*relation)[4].List()) profiles[member.Reference()] = name;
            }
    }

    void Material(int id, const step::Value_s& members) {
        const Entity_s* material = id ? file.Find(id) : nullptr;
        if (material && material->type == "IFCMATERIALPROFILESETUSAGE") material = &Get((*material)[0]);
        std::string name, profile;
        if (material && material->type == "IFCMATERIALPROFILESET") {
            const auto list = (*material)[2].List();
            // Only the first profile of a set counts, for the material as well.
            const Entity_s& first = Get(list.empty() ? step::Value_s() : list[0]);
            name = Get(first[2])[0].Text();
            profile = Get(first[3])[1].Text();
            if (profile.empty()) profile = first[0].Text();
        } else if (material && material->type == "IFCMATERIAL") {
            name = (*material)[0].Text();
        }
        for (const step::Value_s& member : members.List()) {
            // Empty names are not stored, so they can't wipe out what an earlier relation gave.
            if (!name.empty()) materials[member.Reference()] = name;
            if (!profile.empty()) profiles[member.Reference()] = profile;
        }
    }

    // Takes the coordinates from the first attribute of a point or direction. Anything but three
    // of them, as in a 2D point, gives the fallback.
    Vector_c Triple(const step::Value_s& reference, const Vector_c& otherwise) const {
        const auto list = Get(reference)[0].List();
        return list.size() == 3 ? Vector_c{list[0].Real(), list[1].Real(), list[2].Real()} : otherwise;
    }

    geoMatrix4x3_t Placement(const step::Value_s& reference, int depth = 0) const {  // of the object in the file
        constexpr int deepest = 50;
        const Entity_s& local = Get(reference);
        // Ends the chain at the outermost placement with the identity. The depth limit also stops
        // placements that refer to each other in a circle.
        if (local.type != "IFCLOCALPLACEMENT" || depth > deepest) return geoTransformation_t().toGlobal;
        const Entity_s& axes = Get(local[1]);
        const Vector_c z = geometry::Normalised(Triple(axes[1], {0, 0, 1})), towards = Triple(axes[2], {1, 0, 0});
        // The given x direction need not be square to z, so its part along z is taken off: z
        // (0,0,1) and (1,0,1) leave (1,0,0).
        const Vector_c x = geometry::Normalised(towards - z * geometry::Dot(towards, z)), y = geometry::Cross(z, x);
        const geoMatrix4x3_t outer = Placement(local[0], depth + 1);
        return geometry::CoordinateSystem(TransformPoint(outer, Triple(axes[0], {})), TransformDirection(outer, x),
                                          TransformDirection(outer, y))
            .toGlobal;
    }

    // False for whatever can't be a straight member between two vertices, or is no longer than a
    // millimetre. The fields may be partly filled by then, so the caller must drop them.
    bool Place(const Entity_s& entity, ImportedMember_s& member) const {
        const auto shapes = Get(entity[6])[2].List();
        const auto items = shapes.empty() ? shapes : Get(shapes[0])[3].List();
        if (items.empty()) return false;
        const Entity_s& edge = Get(items[0]);
        const Entity_s &start = Get(edge[0]), &end = Get(edge[1]);
        if (!edge.type.starts_with("IFCEDGE") || start.type != "IFCVERTEXPOINT" || end.type != "IFCVERTEXPOINT") return false;
        const geoMatrix4x3_t place = Placement(entity[5]);
        member.start = TransformPoint(place, Triple(start[0], {})) * scale;
        member.end = TransformPoint(place, Triple(end[0], {})) * scale;
        // Stays zero if the file gives no axis. It is turned as a direction, so the offset of the
        // placement doesn't count.
        const Vector_c axis = entity[8].Reference() ? Triple(entity[8], {}) : Vector_c{};  // of the height
        member.orientation = TransformDirection(place, axis);
        const auto nameOf = [&](const std::unordered_map<int, std::string>& names) {
            const auto found = names.find(member.key);
            return found == names.end() ? std::string() : found->second;
        };
        member.profile = nameOf(profiles);
        member.material = nameOf(materials);
        return geometry::Distance(member.start, member.end) > 0.001;
    }

    // Not owned: the file must outlive the reader.
    const step::File_c& file;
    double scale = 1;
    std::unordered_map<int, std::string> profiles, materials;  // by member
};

// Returns how many members the callback accepted; without a callback that is 0.
int handOver(const analysis::Exchange_s& model) {
    const auto& take = analysis::Analysis_i::Get()->Callbacks().importedMember;
    int count = 0;
    for (const analysis::ExchangeMember_s& one : model.members) {
        constexpr double metre = 1000;
        ImportedMember_s member;
        // Numbers follow the accepted members, so that they have no gaps: if the second is
        // refused, the third is offered with key 2 again.
        member.key = count + 1;
        member.start = model.nodes[static_cast<size_t>(one.node[0])].at / metre;
        member.end = model.nodes[static_cast<size_t>(one.node[1])].at / metre;
        member.orientation = one.up;
        member.profile = one.profile;
        member.material = one.material;
        member.name = one.partName;
        // An end is a hinge if either of the last two rotations is free. A spring, code 2, doesn't
        // count, nor does a free rotation at index 3.
        for (const size_t end : {0, 1}) member.isHinged[end] = one.release[end].code[4] == 1 || one.release[end].code[5] == 1;
        if (one.profile != analysis::rigidLink && take && take(member)) ++count;
    }
    return count;
}

class Importer_c : public analysis::Importer_i {
public:
    void SetFormat(const std::string& name) override { format = name; }
    const std::string& Problem() const override { return problem; }

    int Read(const std::string& path) override {
        // The message is set ahead of each step that can fail, so it already fits when that step
        // returns 0. It is not cleared on success, so Problem only means something after a result
        // of 0.
        problem = "its format is not known";
        if (format != "ifc" && format != "stp") return 0;
        const std::optional<step::File_c> file = step::File_c::Read(path, &problem);
        if (!file) return 0;
        problem = "it has no members of an analysis model";
        return handOver(format == "ifc" ? analysis::ReadIfc(*file) : analysis::ReadCis2(*file));
    }

private:
    std::string format, problem;
};

}  // namespace

analysis::Exchange_s analysis::ReadIfc(const step::File_c& file) { return IfcReader_c(file).All(); }

std::unique_ptr<analysis::Importer_i> analysis::CreateImporter() { return std::make_unique<Importer_c>(); }

// IFC 2x3 and 4: one object for each product and each level of the spatial tree.

#include <algorithm>
#include <cmath>
#include <set>
#include <span>

#include "fundora/log.h"
#include "geometry/matrix_math.h"
#include "intaka/guid.h"
#include "intakor/content.h"
#include "intakor/ifc_attributes.h"
#include "intakor/ifc_bodies.h"
#include "voluma/triangles.h"

namespace Intakor {

using geometry::Dot;
using step::Entity_s, step::Value_s;

namespace {

// Curves, bodies and placements are reckoned in millimetres, content is in metres. Lengths and
// translations pass through this factor on the way out; rotations don't.
constexpr double metres = 0.001;
constexpr size_t longestPath = 10'000;
constexpr char lacksEntities[] = "it refers to what the file doesn't have";

// The meeting of two faces is an edge where they turn by more than 20°.
void addEdges(const solids::Mesh_s& body, uint32_t first, std::vector<uint32_t>& edges) {
    constexpr double smooth = 0.9396926;
    // Keyed by the lower corner first, so that the two faces of an edge meet in one entry though
    // they run along it in opposite directions: 4 to 7 and 7 to 4 are both (4, 7).
    std::map<std::pair<int, int>, std::vector<const solids::Polygon_s*>> sides;
    for (const auto& polygon : body.polygons)
        for (const auto& loop : polygon.loops)
            for (size_t i = 0; i < loop.size(); ++i) sides[std::minmax(loop[i], loop[(i + 1) % loop.size()])].push_back(&polygon);
    // An edge with one face, or with more than two, has no single angle and is kept.
    for (const auto& [edge, faces] : sides)
        if (faces.size() != 2 || Dot(faces[0]->normal, faces[1]->normal) < smooth) {
            edges.push_back(first + edge.first);
            edges.push_back(first + edge.second);
        }
}

// Joins all bodies and lines of a shape into one mesh of floats about the middle of their box. It
// may set shape.fault, so the caller has to read the fault afterwards.
Mesh_s meshOf(IfcShape_s& shape) {
    geometry::Extrema_c box;
    for (const auto& body : shape.bodies) box.Add(solids::BoxOf(body));
    for (const Vector_c& p : shape.lines) box.Add(p);
    Mesh_s mesh;
    if (box.IsEmpty()) return mesh;
    const Vector_c origin = (box.min + box.max) / 2;
    mesh.origin = origin * metres;
    const auto add = [&](std::vector<float>& to, const Vector_c& p) {
        const Vector_c q = (p - origin) * metres;
        to.insert(to.end(), {static_cast<float>(q.x), static_cast<float>(q.y), static_cast<float>(q.z)});
    };
    mesh.closed = !shape.bodies.empty();
    // One allowance for all bodies of the shape, so that many difficult faces can't add up to
    // more. Plain triangles below spend nothing of it.
    int64_t stepsLeft = solids::mostTriangleSteps;
    for (const solids::Mesh_s& body : shape.bodies) {
        // Corners count within their own body; this is where its points begin in the mesh. A
        // second body after one of 8 points has its corner 2 at index 10.
        const auto first = static_cast<uint32_t>(mesh.points.size() / 3);
        for (const Vector_c& p : body.points) add(mesh.points, p);
        for (const solids::Polygon_s& polygon : body.polygons) {
            const auto& outline = polygon.loops[0];
            if (polygon.loops.size() == 1 && outline.size() == 3) {
                for (const int corner : outline) mesh.triangles.push_back(first + corner);
                continue;
            }
            for (const auto& triangle : solids::Triangles(body, polygon, stepsLeft))
                for (const int corner : triangle) mesh.triangles.push_back(first + corner);
        }
        mesh.closed &= solids::IsClosedMesh(body);
        addEdges(body, first, mesh.edges);
    }
    if (stepsLeft <= 0) shape.fault = "it has faces with too many corners";
    for (const Vector_c& p : shape.lines) add(mesh.lines, p);
    if (!mesh.lines.empty()) mesh.lineWidth = 0.002f;
    return mesh;
}

// Takes the points themselves, not the corners of a ready box, which could grow too large when
// turned. The placement has to be in metres, as the mesh is.
geometry::Extrema_c boxOf(const Mesh_s& mesh, const geoMatrix4x3_t& place) {
    geometry::Extrema_c box;
    for (const auto* points : {&mesh.points, &mesh.lines})
        for (size_t i = 0; i + 2 < points->size(); i += 3)
            box.Add(geometry::TransformPoint(place, mesh.origin + Vector_c{(*points)[i], (*points)[i + 1], (*points)[i + 2]}));
    return box;
}

// Holds what one run needs. The reading methods gather tables over the whole file, then addObject
// draws product after product and looks things up in them. Products, objects and placements share
// their index, and a parent comes before its children.
class Importer_c {
public:
    // The members are built in the order of their declaration, which matters: attributes gives
    // curves its units, and bodies works on curves. The tolerance becomes millimetres within 0.01
    // to 100, so 0.001 is 1.
    Importer_c(const step::File_c& file, Content_s& content, Import_s& import)
        : file(file),
          content(content),
          import(import),
          attributes(file, content),
          curves(file, {attributes.GetUnit("LENGTHUNIT") * 1000, attributes.GetUnit("PLANEANGLEUNIT")},
                 std::clamp(import.options.tolerance * 1000, 0.01, 100.0)),
          bodies(curves) {}

    bool Run() {
        readHeader();
        findProducts();
        readOpenings();
        readLayers();
        readGrids();
        content.objects.reserve(products.size());
        content.placements.reserve(products.size());
        content.meshes.reserve(products.size());
        content.rows.reserve(products.size() + 1);
        for (size_t i = 0; i < products.size(); ++i) {
            // Parsing reported the first half of the progress, so with 100 products the first one
            // here is 100 of 200.
            if (!import.Goes(static_cast<int>(products.size() + i), static_cast<int>(2 * products.size()))) return false;
            if (!addObject(static_cast<int>(i))) return false;
        }
        // addObject looks at the limits before it draws, so the last object could pass them
        // unnoticed without this.
        if (file.IsExhausted() || bodies.IsFileTooLarge()) {
            import.error = drawsTooMuch;
            return false;
        }
        // Follows the rows of all objects, so it belongs to none of them. Of several projects the
        // last counts; without one the row is empty.
        Row_s project;
        for (const int id : file.OfType("IFCPROJECT"))
            if (const auto e = file.Take(id)) project = attributes.RowOf(id, *e);
        content.rows.push_back(std::move(project));
        return true;
    }

private:
    void readHeader() {
        const step::Header_s& h = file.GetHeader();
        const auto joined = [](const std::vector<std::string>& texts) {
            std::string all;
            for (const std::string& text : texts) all += (all.empty() ? "" : ", ") + text;
            return all;
        };
        content.format = FORMAT_IFC;
        content.header = {h.timeStamp, joined(h.description), h.originatingSystem, joined(h.schemas)};
    }

    // Products have a placement or a shape where other entities have something else. The tree goes from the project down.
    void findProducts() {
        std::vector<int> found;
        for (const std::string_view type : file.GetTypes()) {
            if (!type.starts_with("IFC") || type.starts_with("IFCREL") || type.starts_with("IFCOPENING") || type == "IFCDISTRIBUTIONPORT" ||
                type == "IFCVIRTUALELEMENT" || type == "IFCVOIDINGFEATURE" || type.starts_with("IFCSTRUCTURAL"))
                continue;
            bool isRooted = false;  // of a type whose entities have an identifier of their own
            int others = 0;
            for (const int id : file.OfType(type)) {
                const auto e = file.Take(id);
                // Value 0 is the identifier, 5 the placement and 6 the shape, hence at least 7
                // values. A type is given up at its fifth unfit entity unless a fit one came
                // earlier; after a fit one, the unfit are skipped with a warning.
                if (!e || e->values.size() < 7 || (*e)[0].GetKind() != Value_s::String) {
                    if (isRooted) logPrintf(2, "Warning: #%d, a malformed %s, is left out\n", id, std::string(type).c_str());
                    if (!isRooted && ++others == 5) break;  // no products: nor are the rest of this type
                    continue;
                }
                isRooted = true;
                const auto refersTo = [&](size_t i, std::string_view word) {
                    const auto other = file.Take((*e)[i].Reference());
                    return other && other->type.find(word) != std::string_view::npos;
                };
                if (refersTo(5, "PLACEMENT") || refersTo(6, "SHAPE") || type == "IFCSITE" || type == "IFCBUILDING" ||
                    type == "IFCBUILDINGSTOREY")
                    found.push_back(id);
            }
        }
        std::ranges::sort(found);
        const std::set<int> known(found.begin(), found.end());
        std::map<int, int> parentOf;
        std::map<int, std::vector<int>> members;
        // The numbers say which value holds the parent and which the members; containment has them
        // the other way round. try_emplace keeps the first parent, so a part that is both
        // aggregated and contained goes to its aggregate. Relations with an end that is no product
        // are dropped.
        const auto relate = [&](const char* relation, int one, int many) {
            for (const int id : file.OfType(relation))
                if (const auto rel = file.Take(id))
                    for (const Value_s& member : (*rel)[many].List())
                        if (known.contains(member.Reference()) && known.contains((*rel)[one].Reference()))
                            parentOf.try_emplace(member.Reference(), (*rel)[one].Reference());
        };
        relate("IFCRELAGGREGATES", 4, 5);
        relate("IFCRELNESTS", 4, 5);
        relate("IFCRELCONTAINEDINSPATIALSTRUCTURE", 5, 4);
        std::vector<int> top;
        for (const int id : found) {
            const auto parent = parentOf.find(id);
            (parent == parentOf.end() ? top : members[parent->second]).push_back(id);
        }
        // Products reached twice are entered once, which also ends the walk where they contain
        // each other.
        std::set<int> done;
        const auto add = [&](int id, int parent) {
            if (done.insert(id).second) products.push_back({id, parent});
        };
        const auto addBelow = [&](size_t from) {  // level by level, so that a deep tree needs no stack
            // The list of products is the queue as well: it grows while the loop runs, so its size
            // and elements are read anew by index. What add gets as parent is the place in that
            // list, not the entity number.
            for (size_t i = from; i < products.size(); ++i)
                for (const int member : members[products[i].id]) add(member, static_cast<int>(i));
        };
        for (const int id : top) add(id, -1);
        addBelow(0);
        // Nobody in such a ring has made it into top. If 12 and 15 contain each other, 12 goes to
        // the top, 15 below it, and 12 as a member of 15 is passed over.
        for (const int id : found)  // who contain each other
            if (!done.contains(id)) {
                const size_t from = products.size();
                add(id, -1);
                addBelow(from);
            }
    }

    void readOpenings() {
        for (const int id : file.OfType("IFCRELVOIDSELEMENT"))
            if (const auto rel = file.Take(id)) openings[(*rel)[4].Reference()].push_back((*rel)[5].Reference());
    }

    // Values 7 to 9 are the axes in the three directions; each leads to the placement of its grid,
    // value 5, since a crossing names its axes but not the grid.
    void readGrids() {
        for (const int id : file.OfType("IFCGRID"))
            if (const auto grid = file.Take(id))
                for (const size_t along : {7, 8, 9})
                    for (const Value_s& axis : (*grid)[along].List()) gridOf[axis.Reference()] = (*grid)[5].Reference();
    }

    // An item in several layers stays in the first one read. The left-out test comes last, when
    // all layers are known.
    void readLayers() {
        for (const char* type : {"IFCPRESENTATIONLAYERASSIGNMENT", "IFCPRESENTATIONLAYERWITHSTYLE"})
            for (const int id : file.OfType(type))
                if (const auto layer = file.Take(id)) {
                    const int index = content.AddLayer((*layer)[0].Text());
                    for (const Value_s& one : (*layer)[2].List()) layerOf.try_emplace(one.Reference(), index);
                }
        for (Layer_s& layer : content.layers) layer.shown = !import.IsLeftOut(layer.name);
    }

    // An object may stand on the crossing of two grid axes. Newer files have the placement to which it is relative first.
    std::optional<Entity_s> intersectionOf(const Entity_s& place) const {
        for (const size_t i : {0, 1})
            if (auto e = file.Take(place[i].Reference()); e && e->type == "IFCVIRTUALGRIDINTERSECTION") return e;
        return std::nullopt;
    }
    // The grid is found by the first axis of the crossing. 0 when there is none, which placement
    // takes for no parent.
    int placementOfGrid(const Entity_s& place) const {
        const auto crossing = intersectionOf(place);
        const auto axes = crossing ? (*crossing)[0].List() : std::span<const Value_s>();
        const auto found = axes.empty() ? gridOf.end() : gridOf.find(axes[0].Reference());
        return found == gridOf.end() ? 0 : found->second;
    }
    // In the system of the grid. The offsets lie to the left of each axis, the third one upwards; x goes along the first axis.
    std::optional<geoMatrix4x3_t> crossingOf(const Entity_s& place) const {
        struct Axis_s {
            Vector_c at, along;
        };
        const auto crossing = intersectionOf(place);
        if (!crossing || (*crossing)[0].List().size() != 2) return std::nullopt;
        const auto offsets = (*crossing)[1].List();
        const auto offset = [&](size_t i) { return i < offsets.size() ? offsets[i].Real() * curves.units.length : 0; };
        std::vector<Axis_s> axes;
        for (const Value_s& one : (*crossing)[0].List()) {
            const auto axis = file.Take(one.Reference());  // tag, curve, sense
            const auto curve = axis ? curves.Curve((*axis)[1].Reference()) : std::nullopt;
            if (!curve || curve->points.size() != 2) return std::nullopt;  // an arc, say
            // A sense of F turns the axis round, and with it the side that counts as left. Left of
            // the x axis is (0, 1), so an offset of 500 moves that axis to y = 500.
            const Vector_c along = geometry::Normalised(curve->points[1] - curve->points[0]) * ((*axis)[2].Text() == "F" ? -1 : 1);
            axes.push_back({curve->points[0] + Vector_c{-along.y, along.x, 0} * offset(axes.size()), along});
        }
        const Axis_s &one = axes[0], &other = axes[1];
        const double turn = one.along.x * other.along.y - one.along.y * other.along.x;
        if (std::abs(turn) < 1e-6) return std::nullopt;
        const Vector_c way = other.at - one.at;
        // From one.at, the crossing lies s along the first axis, where s is the cross product of
        // way and other.along, divided by turn. With one at (0, 0) along x and the other at (3000,
        // -1000) along y, turn is 1 and s is 3000, which gives (3000, 0).
        Vector_c at = one.at + one.along * ((way.x * other.along.y - way.y * other.along.x) / turn), x = one.along;
        at.z += offset(2);
        for (const size_t i : {1, 2})  // the direction: given as such, or by another crossing, which isn't read
            if (const auto e = file.Take(place[i].Reference()); e && e->type == "IFCDIRECTION")
                x = geometry::Normalised(curves.Direction(place[i].Reference(), x));
        return geometry::CoordinateSystem(at, x, {-x.y, x.x, 0}).toGlobal;
    }

    // What stands along a curve says for readers like this one where that is, in its third value or, in older files, in its fifth. 0: not
    int positionAlong(const Entity_s& place) const {
        for (const size_t i : {2, 4})
            if (const auto e = file.Take(place[i].Reference()); e && e->type == "IFCAXIS2PLACEMENT3D") return place[i].Reference();
        return 0;
    }

    // Walks from the placement up to one already known or to the top, then reckons downwards,
    // without recursion. Results stay in placements, in the system of the file. nullopt means a
    // ring, with import.error set, and ends the whole import.
    std::optional<geoMatrix4x3_t> placement(int id) {  // millimetres
        std::vector<int> chain;
        std::set<int> isInChain;
        for (int at = id; at && !placements.contains(at);) {
            if (!isInChain.insert(at).second) {
                import.error = "the placements of its objects refer to each other";
                return std::nullopt;
            }
            chain.push_back(at);
            const auto e = file.Take(at);
            at = !e ? 0 : e->type == "IFCGRIDPLACEMENT" ? placementOfGrid(*e) : (*e)[0].Reference();
        }
        // The outermost lies at the end: with 30 in 20 in 10 the chain is 30, 20, 10 and is worked
        // off from 10, so placements[to] is there when it is needed.
        for (; !chain.empty(); chain.pop_back()) {
            const size_t missing = file.CountMissing();
            const auto e = file.Take(chain.back());
            geoMatrix4x3_t place;
            int to = 0;
            if (e && e->type != "IFCGRIDPLACEMENT") {
                const bool isLocal = e->type == "IFCLOCALPLACEMENT";
                const int axes = isLocal ? (*e)[1].Reference() : positionAlong(*e);
                if (isLocal || axes) place = curves.Axes(axes);
                // Nothing tells where along its curve this stands, so it is marked as lost.
                if (!isLocal && !axes) lostPlacements.insert(chain.back());
                to = (*e)[0].Reference();
                if (to) place = geometry::After(placements[to], place);
            }
            if (e && e->type == "IFCGRIDPLACEMENT") {
                const auto crossing = crossingOf(*e);
                const int grid = placementOfGrid(*e);
                if (crossing) place = grid ? geometry::After(placements[grid], *crossing) : *crossing;
                if (!crossing) lostPlacements.insert(chain.back());
                to = grid;
            }
            placements[chain.back()] = place;
            // Being lost passes on to whatever stands relative to it, as parents are done first. A
            // grown count means that something this placement refers to is lacking.
            if (file.CountMissing() > missing || lostPlacements.contains(to)) lostPlacements.insert(chain.back());
        }
        return id ? placements[id] : geoMatrix4x3_t();
    }

    // Items of one representation: the first named Body, else the first that isn't an axis, box or
    // other aid. Grids and annotations without a Body take whatever comes first. The
    // representation is left as it is when nothing fits, so callers set it to 0.
    std::vector<int> itemsOf(const Entity_s& product, int* representation) const {
        const auto definition = file.Take(product[6].Reference());
        std::vector<int> items;
        if (!definition) return items;
        const bool isGrid = product.type == "IFCGRID" || product.type == "IFCANNOTATION";
        for (const bool wantsBody : {true, false})
            for (const Value_s& one : (*definition)[2].List()) {
                const auto e = file.Take(one.Reference());  // context, identifier, type, items
                if (!e) continue;
                const std::string &name = (*e)[1].Text(), &type = (*e)[2].Text();
                const bool isOther = name == "Axis" || name == "Box" || name == "FootPrint" || name == "CoG" || name == "Clearance" ||
                                     name == "Lighting" || name == "Profile" || name == "Annotation" || type == "BoundingBox";
                if (wantsBody ? name != "Body" : isOther && !isGrid) continue;
                for (const Value_s& item : (*e)[3].List()) items.push_back(item.Reference());
                *representation = one.Reference();
                return items;
            }
        return items;
    }

    // Object, placement and row are added together at the end, so the three lists stay in step; a
    // false answer before that ends the import.
    bool addObject(int index) {
        const auto [id, parent] = products[index];
        const std::optional<Entity_s> entity = file.Take(id);
        if (!entity || bodies.IsFileTooLarge()) {
            import.error = drawsTooMuch;
            return false;
        }
        const Entity_s& e = *entity;
        Object_s object;
        object.id = index;
        object.parent = parent;
        object.cls = content.AddClass({1, 0, IfcName(e.type)});
        object.name = e[2].Text();
        const auto guid = Intaka::ExternalGUID::fromIFCGlobalID(e[0].Text());
        // Without a valid identifier the guid is made from the path up the tree: entity 57, W1, on
        // Level 2 of House gives W1#57/Level 2/House. The parents' names are there because parents
        // are added first.
        std::string path = object.name + "#" + std::to_string(id);
        for (int at = guid ? -1 : parent; at >= 0 && path.size() < longestPath; at = content.objects[at].parent)
            path += "/" + content.objects[at].name;
        object.guid = guid ? guid->bytes() : GuidOf(path);

        const auto place = placement(e[5].Reference());
        if (!place) return false;
        geoMatrix4x3_t inFile = *place;
        Row_s row = attributes.RowOf(id, e);

        // Taken before the items are read, so that any lacking entity from here on makes the
        // object incomplete.
        const size_t missing = file.CountMissing();
        int representation = 0;
        const std::vector<int> items = e.type == "IFCSPACE" ? std::vector<int>() : itemsOf(e, &representation);
        // The last item that has a layer decides; that of the representation, if any, overrides
        // it.
        for (const int one : items)
            if (const auto layer = layerOf.find(one); layer != layerOf.end()) object.layer = layer->second;
        if (const auto layer = layerOf.find(representation); layer != layerOf.end()) object.layer = layer->second;
        if (object.layer >= 0) ++content.layers[object.layer].count;
        const bool isShown = object.layer < 0 || content.layers[object.layer].shown;

        bool lacksSome = file.CountMissing() > missing;
        if (!items.empty() && isShown) {
            // Products that only place one body share its mesh.
            const auto only = items.size() == 1 && !openings.contains(id) ? file.Take(items[0]) : std::nullopt;
            const IfcMapping_s mapping = only && only->type == "IFCMAPPEDITEM" ? bodies.Mapping(*only) : IfcMapping_s();
            // 0 means that the product draws a mesh of its own: it has several items, openings to
            // cut, an unmapped item or a scaled mapping.
            const int shared = mapping.isScaled ? 0 : mapping.representation;
            // The shared mesh stays in the system of its representation, so the mapping's place
            // moves into the object's placement.
            if (shared) inFile = geometry::After(inFile, mapping.place);
            int styled = items[0];
            // A hundred equal windows become one mesh with a hundred placements. Index, colour
            // item and incompleteness come from the first of them.
            if (const auto known = shared ? meshes.find(shared) : meshes.end(); known != meshes.end()) {
                object.mesh = known->second.first;
                styled = known->second.second;
                object.isIncomplete = incomplete.contains(shared);
            } else {
                IfcShape_s shape;
                bodies.BeginObject();
                if (shared) {
                    if (const auto definition = file.Take(shared))
                        for (const Value_s& one : (*definition)[3].List()) shape.Add(bodies.Item(one.Reference()));
                } else {
                    for (const int one : items) shape.Add(bodies.Item(one));
                    if (!cutOpenings(id, *place, shape)) return false;
                }
                if (file.CountMissing() > missing) shape.fault = lacksEntities;
                // Too much for one object drops just its geometry, and the import goes on; too
                // much for the file ends it altogether.
                if (bodies.IsObjectTooLarge()) {
                    shape = {};
                    shape.fault = "it draws more than fits into memory";
                }
                Mesh_s mesh = meshOf(shape);
                object.isIncomplete = !shape.fault.empty();
                if (object.isIncomplete) report(e, shape.fault);
                if (!mesh.triangles.empty() || !mesh.lines.empty()) {
                    object.mesh = static_cast<int>(content.meshes.size());
                    content.meshes.push_back(std::move(mesh));
                }
                styled = shape.styled;
                // An empty result is kept as well, so it isn't tried again for the next product.
                if (shared) meshes[shared] = {object.mesh, styled};
                if (shared && object.isIncomplete) incomplete.insert(shared);
            }
            lacksSome = file.CountMissing() > missing;
            bool isFound = false;
            Colour_s colour = attributes.ColourOf(items[0], id, &isFound);
            if (styled != items[0] && hasColour(styled)) colour = attributes.ColourOf(styled, id, &isFound);
            if (isFound) object.colour = content.AddColour(colour);
            if (object.mesh >= 0) {
                geoMatrix4x3_t metric = inFile;
                metric.t = metric.t * metres;
                object.box = boxOf(content.meshes[object.mesh], metric);
                content.box.Add(object.box);
                // With openings or several items one extrusion would not tell the whole body. If
                // no profile was found, parametric is still unset and the oriented box steps in.
                if (items.size() == 1 && !openings.contains(id)) addProfile(items[0], *place, row);
                if (!row.parametric && !content.meshes[object.mesh].triangles.empty())
                    addOrientedBox(content.meshes[object.mesh], metric, row);
            }
        }
        const bool isElsewhere = object.mesh >= 0 && lostPlacements.contains(e[5].Reference());
        if (!object.isIncomplete && (lacksSome || isElsewhere)) {
            object.isIncomplete = true;
            report(e, lacksEntities);
        }
        inFile.t = inFile.t * metres;
        content.placements.push_back(inFile);
        content.objects.push_back(std::move(object));
        content.rows.push_back(std::move(row));
        return true;
    }

    bool hasColour(int item) const {
        bool isFound = false;
        attributes.ColourOf(item, 0, &isFound);
        return isFound;
    }

    // The opening's bodies are taken into the system of the host: out of their own into the file,
    // then back through the inverse of the host's. All tools are cut in one go. A failed cut is a
    // fault of the object; false, which ends the import, comes from a ring of placements.
    bool cutOpenings(int id, const geoMatrix4x3_t& place, IfcShape_s& shape) {
        const auto found = openings.find(id);
        if (found == openings.end()) return true;
        std::vector<solids::Mesh_s> tools;
        for (const int one : found->second) {
            const auto opening = file.Take(one);
            if (!opening) continue;
            const auto its = placement((*opening)[5].Reference());
            if (!its) return false;
            int representation = 0;
            const geoMatrix4x3_t toHost = geometry::After(geometry::Inverse(place), *its);
            for (const int item : itemsOf(*opening, &representation)) {
                IfcShape_s cut = bodies.Item(item);
                if (shape.fault.empty()) shape.fault = std::move(cut.fault);
                for (solids::Mesh_s& tool : cut.bodies) {
                    Move(tool, toHost);
                    tools.push_back(std::move(tool));
                }
            }
        }
        if (!IfcBodies_c::Cut(shape, tools)) shape.fault = "an opening could not be cut";
        return true;
    }

    // A body that is one straight extrusion tells its profile.
    void addProfile(int item, const geoMatrix4x3_t& place, Row_s& row) const {
        static const std::map<std::string_view, int> kinds{
            {"IFCCSHAPEPROFILEDEF", Intaka::ATTRIBUTE_C_SHAPE}, {"IFCCIRCLEHOLLOWPROFILEDEF", Intaka::ATTRIBUTE_CIRCLE_HOLLOW},
            {"IFCCIRCLEPROFILEDEF", Intaka::ATTRIBUTE_CIRCLE},  {"IFCELLIPSEPROFILEDEF", Intaka::ATTRIBUTE_ELLIPSE},
            {"IFCISHAPEPROFILEDEF", Intaka::ATTRIBUTE_I_SHAPE}, {"IFCLSHAPEPROFILEDEF", Intaka::ATTRIBUTE_L_SHAPE},
            {"IFCTSHAPEPROFILEDEF", Intaka::ATTRIBUTE_T_SHAPE}, {"IFCRECTANGLEHOLLOWPROFILEDEF", Intaka::ATTRIBUTE_RECTANGLE_HOLLOW},
            {"IFCUSHAPEPROFILEDEF", Intaka::ATTRIBUTE_U_SHAPE}, {"IFCRECTANGLEPROFILEDEF", Intaka::ATTRIBUTE_RECTANGLE},
            {"IFCZSHAPEPROFILEDEF", Intaka::ATTRIBUTE_Z_SHAPE}, {"IFCARBITRARYCLOSEDPROFILEDEF", Intaka::ATTRIBUTE_CUSTOM}};
        const auto solid = file.Take(item);
        if (!solid || solid->type != "IFCEXTRUDEDAREASOLID") return;
        const auto profile = file.Take((*solid)[0].Reference());
        const auto kind = profile ? kinds.find(profile->type) : kinds.end();
        if (kind == kinds.end()) return;
        const Entity_s& p = *profile;
        // The solid's own position within the product. The depth, value 3, stretches the
        // direction, value 2, and row.along carries both, in metres.
        geoMatrix4x3_t axes = geometry::After(place, curves.Axes((*solid)[1].Reference()));
        const Vector_c along = curves.Direction((*solid)[2].Reference(), {0, 0, 1}) * ((*solid)[3].Real() * curves.units.length);
        row.along = geometry::TransformDirection(axes, along) * metres;
        row.profile = p[1].Text();
        if (kind->second == Intaka::ATTRIBUTE_CUSTOM) {
            if (const auto outline = curves.Curve(p[2].Reference()))
                for (const Vector_c& corner : outline->points) row.outline.push_back(geometry::TransformPoint(axes, corner) * metres);
        } else {
            // A parametric profile has a place of its own in the plane of the solid, which moves
            // the origin and x stored below.
            axes = geometry::After(axes, curves.Axes(p[2].Reference()));
            // Dimensions begin at value 3. For an L the one at i = 5, value 8, is the slope of its
            // leg and is read as an angle; with a T they start at 7, with a U at 6. A depth of 100
            // mm is stored as 0.1.
            const int slope = profile->type == "IFCLSHAPEPROFILEDEF" ? 5 : profile->type == "IFCTSHAPEPROFILEDEF" ? 7 : 6;  // from here on
            const bool hasSlopes = slope != 6 || profile->type == "IFCUSHAPEPROFILEDEF";
            for (int i = 0; i < 9 && i + 3 < static_cast<int>(p.values.size()); ++i)
                row.dimensions.push_back(p[i + 3].Real() * (hasSlopes && i >= slope ? curves.units.angle : curves.units.length * metres));
        }
        // The early returns above leave this unset, by which addObject knows to add an oriented
        // box instead.
        row.parametric = kind->second;
        row.origin = axes.t * metres;
        row.xDir = {axes.r[0][0], axes.r[1][0], axes.r[2][0]};
    }

    // Measures the box in the mesh's own system and then places it, so it turns with the object.
    // The origin is the corner of least coordinates; row.along holds the y direction here, not an
    // extrusion.
    static void addOrientedBox(const Mesh_s& mesh, const geoMatrix4x3_t& place, Row_s& row) {
        const geometry::Extrema_c own = boxOf(mesh, {});
        row.parametric = Intaka::ATTRIBUTE_OBB;
        row.origin = geometry::TransformPoint(place, own.min);
        row.xDir = {place.r[0][0], place.r[1][0], place.r[2][0]};
        row.along = {place.r[0][1], place.r[1][1], place.r[2][1]};
        row.extent = own.max - own.min;
    }

    void report(const Entity_s& e, const std::string& fault) const {
        logText(2, "Warning: " + IfcName(e.type) + " \"" + e[2].Text() + "\" (" + e[0].Text() + ") in a reference model: " + fault + "\n");
    }

    struct Product_s {
        int id, parent;
    };
    const step::File_c& file;
    Content_s& content;
    Import_s& import;
    IfcAttributes_c attributes;
    IfcCurves_c curves;
    IfcBodies_c bodies;
    std::vector<Product_s> products;  // parents first
    std::map<int, std::vector<int>> openings;
    std::map<int, int> layerOf;  // representations and items
    std::map<int, int> gridOf;   // where the grid of an axis stands
    std::map<int, geoMatrix4x3_t> placements;
    std::set<int> lostPlacements;               // that refer to what the file doesn't have
    std::map<int, std::pair<int, int>> meshes;  // by representation: the mesh, and the item that gives its colour
    std::set<int> incomplete;                   // of these representations
};

}  // namespace

bool ImportIfc(std::string bytes, Content_s& content, Import_s& import) {
    // Parsing counts as half the progress: for 10 MiB it ends at 10240 of 20480. The shifts also
    // keep the numbers of large files within int.
    const auto file = step::File_c::Parse(std::move(bytes), &import.error, [&](size_t done, size_t total) {
        return import.Goes(static_cast<int>(done >> 10), static_cast<int>(total >> 9));  // the first half of the way
    });
    return file && Importer_c(*file, content, import).Run();
}

}  // namespace Intakor

// Reads a STEP or IGES file for the import library: intakor-shapes FILE step|iges TOLERANCE RESULT. The result is written as the library
// keeps its cache. Each line of the output tells how far it is, "3 20"; the last one, with exit code 1, what is wrong with the file.

#include <sys/resource.h>
#include <BRepAdaptor_Curve.hxx>
#include <BRepMesh_IncrementalMesh.hxx>
#include <BRep_Tool.hxx>
#include <GCPnts_TangentialDeflection.hxx>
#include <IGESCAFControl_Reader.hxx>
#include <Message.hxx>
#include <Message_Messenger.hxx>
#include <Message_PrinterOStream.hxx>
#include <Poly_Triangulation.hxx>
#include <Quantity_ColorRGBA.hxx>
#include <STEPCAFControl_Reader.hxx>
#include <Standard_Failure.hxx>
#include <TDF_LabelSequence.hxx>
#include <TDF_Tool.hxx>
#include <TDataStd_Name.hxx>
#include <TDocStd_Document.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <XCAFApp_Application.hxx>
#include <XCAFDoc_ColorTool.hxx>
#include <XCAFDoc_DocumentTool.hxx>
#include <XCAFDoc_ShapeTool.hxx>

#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <set>

#include "fundora/file.h"
#include "geometry/vector_math.h"
#include "intakor/content.h"

using namespace Intakor;

namespace {

// Converts a STEP or IGES file with the Open CASCADE kernel into the content that the library
// caches. The kernel delivers a tree of labels; Reader_c walks it depth first and adds an object,
// a placement and a row for each label, while Mesh_c triangulates a part's shape once, however
// often it is placed. Both work in metres from the moment a point is taken over. Results gather in
// one Content_s and the reason of a failure in one Import_s, from which main makes the output and
// the exit code. The memory limit has to be set before the kernel starts to read.
constexpr double metres = 0.001;  // the kernel hands out millimetres
constexpr int deepest = 100;      // assemblies in assemblies
constexpr size_t mostObjects = 1'000'000;

// A small file may describe a shape without end. The kernel takes some thirty times the size of a sound one.
void limitMemory(const std::filesystem::path& file) {
    std::error_code unknown;
    const uintmax_t size = std::filesystem::file_size(file, unknown);
    // 3 GiB plus 60 times the file, so a file of 10 MB may use 600 MB more than an empty one.
    // Where the size is unknown, the fixed part has to do. An allocation beyond the limit fails,
    // and main catches the std::bad_alloc that new throws then.
    const rlim_t most = (rlim_t(3) << 30) + (unknown ? 0 : 60 * size);
    const rlimit limit{most, most};
    setrlimit(RLIMIT_DATA, &limit);
}

std::string textOf(const TCollection_ExtendedString& text) {
    // One more than the length, for the zero that the conversion writes at the end; the resize
    // below cuts it off again.
    std::string utf8(text.LengthOfCString() + 1, '\0');
    char* start = utf8.data();
    text.ToUTF8CString(start);
    utf8.resize(std::strlen(utf8.c_str()));
    return utf8;
}

Vector_c pointOf(const gp_Pnt& p) { return Vector_c{p.X(), p.Y(), p.Z()} * metres; }

class Mesh_c {  // corners that several faces share become one, so that a closed surface is known as such
public:
    explicit Mesh_c(const TopoDS_Shape& shape, double tolerance) {
        // The constructor does all the work and leaves the triangles in the shape itself, where
        // AddFace finds them. The tolerance is an absolute length in millimetres, and 0.35 is an
        // angle in radians, about 20 degrees.
        BRepMesh_IncrementalMesh(shape, tolerance, false, 0.35, true);
        for (TopExp_Explorer faces(shape, TopAbs_FACE); faces.More(); faces.Next()) AddFace(TopoDS::Face(faces.Current()));
        // Edges are drawn only where there are no triangles, so that a shape of mere curves can
        // still be seen.
        if (mesh.triangles.empty())
            for (TopExp_Explorer edges(shape, TopAbs_EDGE); edges.More(); edges.Next()) AddEdge(TopoDS::Edge(edges.Current()), tolerance);
    }
    bool IsWhole() const { return isWhole; }  // else some of its faces can't be shown
    // Moves the mesh out, so it is to be called once, at the end.
    Mesh_s Take() {
        geometry::Extrema_c box;
        for (const auto* list : {&points, &lines})
            for (const Vector_c& p : *list) box.Add(p);
        // A shape without faces and edges to show gives an empty mesh, which Reader_c doesn't
        // store.
        if (box.IsEmpty()) return {};
        // Points are stored as floats from the middle of their box. At 1000 m from zero a float
        // moves in steps of 0.06 mm; near the middle of a part the steps are far finer.
        mesh.origin = (box.min + box.max) / 2;
        const auto add = [&](std::vector<float>& to, const std::vector<Vector_c>& from) {
            for (const Vector_c& p : from)
                for (const double value : {p.x - mesh.origin.x, p.y - mesh.origin.y, p.z - mesh.origin.z}) to.push_back(float(value));
        };
        add(mesh.points, points);
        add(mesh.lines, lines);
        mesh.lineWidth = lines.empty() ? 0 : 0.002f;
        // For each side, how often triangles run along it from the lower corner to the higher one,
        // less how often they run back. Neighbours that face the same way cancel out: 0 1 2 and 1
        // 0 3 give side 0-1 first +1, then -1. A side with one triangle keeps 1 or -1, and the
        // surface is open.
        std::map<std::pair<uint32_t, uint32_t>, int> sides;
        for (size_t i = 0; i < mesh.triangles.size(); i += 3)
            for (int k = 0; k < 3; ++k) {
                const uint32_t a = mesh.triangles[i + k], b = mesh.triangles[i + (k + 1) % 3];
                sides[std::minmax(a, b)] += a < b ? 1 : -1;
            }
        // Without triangles there are no sides to find fault with, so that case has to be excluded
        // here.
        mesh.closed = !sides.empty();
        for (const auto& [edge, balance] : sides) mesh.closed &= balance == 0;
        return std::move(mesh);
    }

private:
    uint32_t Corner(const Vector_c& p) {
        // Points are compared in whole micrometres: 0.0100001 and 0.0100004 both become 10000 and
        // share one corner, which keeps the position of the first.
        const std::array key{std::llround(p.x * 1e6), std::llround(p.y * 1e6), std::llround(p.z * 1e6)};
        const auto [found, isNew] = corners.try_emplace(key, static_cast<uint32_t>(points.size()));
        if (isNew) points.push_back(p);
        return found->second;
    }
    void AddFace(const TopoDS_Face& face) {
        TopLoc_Location place;
        const Handle(Poly_Triangulation) triangles = BRep_Tool::Triangulation(face, place);
        // One face without triangles marks the whole shape as incomplete, but the others are still
        // added.
        isWhole &= !triangles.IsNull();
        if (triangles.IsNull()) return;
        for (int i = 1; i <= triangles->NbTriangles(); ++i) {
            int nodes[3];
            triangles->Triangle(i).Get(nodes[0], nodes[1], nodes[2]);
            // The triangles follow the surface, not the face that uses it. Swapping two corners
            // turns them round; else neighbouring faces would run along their common side in the
            // same direction, and a closed body would count as open.
            if (face.Orientation() == TopAbs_REVERSED) std::swap(nodes[1], nodes[2]);
            uint32_t c[3];
            for (int k = 0; k < 3; ++k) c[k] = Corner(pointOf(triangles->Node(nodes[k]).Transformed(place)));
            // Corners that became one leave a triangle without area. Kept, 5 5 8 would add a side
            // 5-5 that nothing balances, and the mesh would never be closed.
            if (c[0] != c[1] && c[1] != c[2] && c[2] != c[0]) mesh.triangles.insert(mesh.triangles.end(), c, c + 3);
        }
    }
    void AddEdge(const TopoDS_Edge& edge, double tolerance) {
        // Such an edge has shrunk to a point, like the pole of a sphere, and has no curve in space
        // to follow.
        if (BRep_Tool::Degenerated(edge)) return;
        const BRepAdaptor_Curve curve(edge);
        const GCPnts_TangentialDeflection steps(curve, 0.35, tolerance);
        // The kernel counts points from 1. Each step stores both its ends, so 4 points make 3
        // lines and 6 entries.
        for (int i = 2; i <= steps.NbPoints(); ++i) {
            lines.push_back(pointOf(steps.Value(i - 1)));
            lines.push_back(pointOf(steps.Value(i)));
        }
    }

    Mesh_s mesh;
    bool isWhole = true;
    // In metres and in full precision until Take subtracts the origin; lines holds pairs of
    // points.
    std::vector<Vector_c> points, lines;
    std::map<std::array<long long, 3>, uint32_t> corners;
};

class Reader_c {
public:
    Reader_c(const Handle(TDocStd_Document) & document, Content_s& content, Import_s& import)
        : shapes(XCAFDoc_DocumentTool::ShapeTool(document->Main())),
          colours(XCAFDoc_DocumentTool::ColorTool(document->Main())),
          content(content),
          import(import) {}

    bool Run() {
        TDF_LabelSequence top;
        shapes->GetFreeShapes(top);
        // Progress counts the shapes at the top only, however much each contains. The first
        // refusal, from Goes or from Add, ends the run.
        for (int i = 1; i <= top.Length(); ++i)
            if (!import.Goes(i - 1, top.Length()) || !Add(top.Value(i), TopLoc_Location(), -1, "", 0)) return false;
        // After n objects there are n + 1 rows, the last one empty.
        content.rows.emplace_back();
        if (content.meshes.empty()) import.error = "the file has no shapes";
        return !content.meshes.empty();
    }

private:
    static std::string NameOf(const TDF_Label& label) {
        Handle(TDataStd_Name) name;
        return label.FindAttribute(TDataStd_Name::GetID(), name) ? textOf(name->Get()) : std::string();
    }
    bool FindColour(const TDF_Label& label, Quantity_ColorRGBA& colour) const {
        // What is set for the label or its shape comes first, and a surface colour before a
        // general one or that of curves.
        for (const XCAFDoc_ColorType type : {XCAFDoc_ColorSurf, XCAFDoc_ColorGen, XCAFDoc_ColorCurv})
            if (colours->GetColor(label, type, colour) || colours->GetColor(shapes->GetShape(label), type, colour)) return true;
        // As a last resort the first coloured face lends its colour to the whole part, since an
        // object has only one.
        for (TopExp_Explorer faces(shapes->GetShape(label), TopAbs_FACE); faces.More(); faces.Next())
            if (colours->GetColor(faces.Current(), XCAFDoc_ColorSurf, colour)) return true;
        return false;
    }

    // Adds a label and, after it, everything below it, so a parent's index is lower than those of
    // its members. The placement grows on the way down, and so does the path, from which the GUID
    // is made. False ends the whole reading, with the reason in import.error.
    bool Add(const TDF_Label& label, const TopLoc_Location& outside, int parent, const std::string& path, int depth) {
        if (depth > deepest) {
            import.error = "its assemblies contain each other";
            return false;
        }
        // Asked before each object, so the last mesh added may go beyond the limit. A shape counts
        // once, not for each of its placements.
        if (content.objects.size() >= mostObjects || drawn > mostInFile) {
            import.error = drawsTooMuch;
            return false;
        }
        TDF_Label shape = label;
        TopLoc_Location place = outside;
        // A reference only places a shape that stands elsewhere. Its own location applies first,
        // then that of the assembly around it. Name and colour are looked up at the reference
        // before the shape.
        if (shapes->IsReference(label)) {
            place = outside * shapes->GetLocation(label);
            shapes->GetReferredShape(label, shape);
        }

        Object_s object;
        object.id = static_cast<int>(content.objects.size());
        object.parent = parent;
        object.name = NameOf(label);
        if (object.name.empty() || object.name.starts_with("=>")) object.name = NameOf(shape);
        object.cls = content.AddClass({2, 0, shapes->IsAssembly(shape) ? "Assembly" : "Part"});
        // The running number tells members with the same name apart: two bolts in one frame become
        // /0Frame/0Bolt and /0Frame/1Bolt.
        const std::string own = path + "/" + std::to_string(siblings[path]++) + object.name;
        object.guid = GuidOf(own);

        const gp_Trsf t = place.Transformation();
        geoMatrix4x3_t m;
        // The kernel counts rows and columns from 1. Column 4 is the shift, the only part with a
        // length to convert.
        for (int i = 0; i < 3; ++i)
            for (int j = 0; j < 3; ++j) m.r[i][j] = t.Value(i + 1, j + 1);
        m.t = Vector_c{t.Value(1, 4), t.Value(2, 4), t.Value(3, 4)} * metres;

        if (!shapes->IsAssembly(shape)) {
            // -1 stays for a shape with nothing to draw, so it isn't meshed again at its next
            // placement.
            const auto [known, isNew] = meshes.try_emplace(shape.Tag(), -1);
            if (isNew) {
                // Meshed without a location, because all placements share the result. The
                // tolerance goes from metres to millimetres: 0.001 becomes 1, and anything below
                // 0.01 is raised to that, also the 0 that atof makes of a text without a number.
                Mesh_c faces(shapes->GetShape(shape).Located(TopLoc_Location()), std::max(import.options.tolerance / metres, 0.01));
                if (!faces.IsWhole()) incomplete.insert(shape.Tag());
                if (Mesh_s mesh = faces.Take(); !mesh.triangles.empty() || !mesh.lines.empty()) {
                    // Three indices make a triangle, and two points of three floats each make a
                    // line.
                    drawn += mesh.triangles.size() / 3 + mesh.lines.size() / 6;
                    known->second = static_cast<int>(content.meshes.size());
                    content.meshes.push_back(std::move(mesh));
                }
            }
            object.mesh = known->second;
            object.isIncomplete = incomplete.contains(shape.Tag());
            if (object.mesh >= 0) {
                const Mesh_s& mesh = content.meshes[object.mesh];
                // Each point is placed on its own: the box of a turned box would be too large.
                for (const auto* list : {&mesh.points, &mesh.lines})
                    for (size_t i = 0; i + 2 < list->size(); i += 3)
                        object.box.Add(geometry::TransformPoint(m, mesh.origin + Vector_c{(*list)[i], (*list)[i + 1], (*list)[i + 2]}));
                content.box.Add(object.box);
            }
            Quantity_ColorRGBA colour;
            if (FindColour(label, colour) || FindColour(shape, colour)) {
                double rgb[3];  // as a screen shows them; the kernel keeps them linear
                colour.GetRGB().Values(rgb[0], rgb[1], rgb[2], Quantity_TOC_sRGB);
                const auto byte = [](double part) { return static_cast<uint8_t>(std::lround(std::clamp(part, 0.0, 1.0) * 255)); };
                object.colour = content.AddColour({byte(rgb[0]), byte(rgb[1]), byte(rgb[2]), byte(colour.Alpha()), false});
            }
        }
        Row_s row;
        row.pairs = {{"NAME", object.name}};
        // Placements, rows and objects grow together, so that the object's id is the index in all
        // three.
        content.placements.push_back(m);
        content.rows.push_back(std::move(row));
        // Kept apart, as the object is moved away before its members need their parent.
        const int index = object.id;
        content.objects.push_back(std::move(object));

        TDF_LabelSequence members;
        if (shapes->IsAssembly(shape)) shapes->GetComponents(shape, members);
        for (int i = 1; i <= members.Length(); ++i)
            if (!Add(members.Value(i), place, index, own, depth + 1)) return false;
        return true;
    }

    Handle(XCAFDoc_ShapeTool) shapes;
    Handle(XCAFDoc_ColorTool) colours;
    Content_s& content;
    Import_s& import;
    size_t drawn = 0;                     // triangles and lines
    std::map<int, int> meshes;            // by shape
    std::set<int> incomplete;             // shapes
    std::map<std::string, int> siblings;  // how many stand at a place of the tree: names repeat
};

template <typename File_t>
bool transfer(const char* path, Handle(TDocStd_Document) & document) {
    File_t file;
    // Both modes have to be set before the transfer, which otherwise leaves colours and names
    // behind.
    file.SetColorMode(true);
    file.SetNameMode(true);
    return file.ReadFile(path) == IFSelect_RetDone && file.Transfer(document);
}

}  // namespace

int main(int count, char** arguments) {
    // Code 2 stands for a wrong call or a result that can't be saved, 1 for a file that can't be
    // read.
    if (count != 5) return 2;
    limitMemory(arguments[1]);
    const ImportOptions_s options{.tolerance = std::atof(arguments[3])};
    const Progress_t progress = [](int done, int total) {
        std::printf("%d %d\n", done, total);
        // Output into a pipe is held back until its buffer is full; without this the progress
        // would arrive in one lump.
        std::fflush(stdout);
        return true;
    };
    Import_s import{options, progress, {}};
    Content_s content;
    content.format = arguments[2] == std::string_view("iges") ? FORMAT_IGES : FORMAT_STEP;
    try {
        // The kernel's own messages would mix with the progress lines on the standard output.
        Message::DefaultMessenger()->RemovePrinters(STANDARD_TYPE(Message_PrinterOStream));
        Handle(TDocStd_Document) document;
        XCAFApp_Application::GetApplication()->NewDocument("MDTV-XCAF", document);
        const bool isRead = content.format == FORMAT_IGES ? transfer<IGESCAFControl_Reader>(arguments[1], document)
                                                          : transfer<STEPCAFControl_Reader>(arguments[1], document);
        // Success leaves the process inside this chain. Whatever gets past it is a failure and is
        // reported at the end.
        if (!isRead)
            import.error = "the file is damaged or has no shapes";
        else if (Reader_c(document, content, import).Run())
            std::_Exit(tools::SaveFile(arguments[4], ToCache(content)) ? 0 : 2);  // taking the kernel's data apart would only cost time
    } catch (const Standard_Failure& failure) {
        import.error = failure.GetMessageString();
    } catch (const std::exception& failure) {
        import.error = failure.what();
    }
    std::puts(import.error.empty() ? "the file is damaged" : import.error.c_str());
    // _Exit doesn't write out what is still buffered, so the message would be lost without this.
    std::fflush(stdout);
    std::_Exit(1);
}

/*
 * Writes trees of primitives to a binary stream, reads them back, and breaks library symbols up
 * into simpler primitives. Writer_c is a visitor that gathers a whole tree in memory before it
 * goes out; Reader_s narrows a view of the bytes to one primitive after another and must take the
 * fields in the order in which Writer_c puts them. The header goes first in both directions.
 * Header and primitive calls share the good flag: after a failure no further primitive is written
 * or read.
 */
#include "plana/presentation_file.h"

#include <bit>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <fstream>

#include "fundora/directory.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "lineara/symbols.h"
#include "os/new_file.h"

// Little-endian, field by field. Header: tag, int32 version, two doubles, name. A primitive: uint8 kind, uint32 length of what follows, its
// fields; what it holds follows as primitives inside that length. A text: uint32 length, UTF-8.

static_assert(std::endian::native == std::endian::little);

namespace {

// These numbers stand in files: don't change or reuse one. A new kind needs a Visit in Writer_c
// and a case in Reader_s::Content.
enum Kind_e : uint8_t {
    Line = 2,
    Arc = 3,
    Circle = 4,
    Path = 5,
    Area = 6,
    Segment = 7,
    Text = 8,
    Symbol = 9,
    Group = 10,
    Point = 11,
    Bitmap = 12,
    View = 13,
};
// Nesting is read by recursion, so this bounds the stack that a file can use. The topmost
// primitive has depth 0, so depth 64 still passes.
constexpr int deepest = 64;
// Nested and unknown primitives count too, and the count runs on from one Deserialize to the next.
constexpr int64_t mostPrimitives = 50'000'000;

class Writer_c : public grprConstPrimitiveVisitor_c {
public:
    std::string bytes;

    // The type of the argument decides the width in the file, which is why int members are cast to
    // int32_t first. The text "ab" becomes six bytes: a length of 2 in four, then the two letters.
    template <class T>
    void Put(const T& value) {
        if constexpr (std::is_same_v<T, std::string>) {
            Put(static_cast<uint32_t>(value.size()));
            bytes += value;
        } else if constexpr (std::is_same_v<T, Vector_c>) {
            Put(value.x);
            Put(value.y);
            Put(value.z);
        } else if constexpr (std::is_arithmetic_v<T>) {
            bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
        } else {  // a vector of numbers
            Put(static_cast<uint32_t>(value.size()));
            for (const auto& element : value) Put(element);
        }
    }

    bool Visit(const grprLineSegmentPrimitive_ci& p) override {
        return Write(Line, [&] {
            Put(p.m_Start);
            Put(p.m_End);
        });
    }
    bool Visit(const grprArcSegmentPrimitive_ci& p) override {
        return Write(Arc, [&] {
            Put(p.m_Start);
            Put(p.m_End);
            Put(p.m_ArcValue);
        });
    }
    bool Visit(const grprCirclePrimitive_ci& p) override {
        return Write(Circle, [&] {
            Put(p.m_Centre);
            Put(p.m_Radius);
        });
    }
    bool Visit(const grprPathPrimitive_ci& p) override {
        return Write(Path, [&] { Children(p.m_Segments); });
    }
    bool Visit(const grprAreaPrimitive_ci& p) override {
        return Write(Area, [&] {
            // The outer loop must go first, since the reader can tell it from the holes only by
            // its place.
            p.m_Outer->Accept(*this);
            Children(p.m_Inner);
        });
    }
    bool Visit(const grprTextPrimitive_ci& p) override {
        return Write(Text, [&] {
            Put(p.m_Text);
            Put(p.m_Font);
            Put(p.m_Position);
            Put(p.m_Angle);
            Put(p.m_Height);
            Put(p.m_Width);
        });
    }
    bool Visit(const grprSymbolPrimitive_ci& p) override {
        return Write(Symbol, [&] {
            Put(p.m_Library);
            Put(static_cast<int32_t>(p.m_Number));
            Put(p.m_Position);
            for (const double value : p.m_Values) Put(value);
        });
    }
    bool Visit(const grprPointPrimitive_ci& p) override {
        return Write(Point, [&] { Put(p.m_Position); });
    }
    bool Visit(const grprBitmapPrimitive_ci& p) override {
        return Write(Bitmap, [&] {
            Put(p.m_Position);
            Put(p.m_Width);
            Put(p.m_Height);
            Put(p.m_File);
        });
    }
    bool Visit(const grprGraphicalPrimitiveGroup_ci& p) override {
        return Write(Group, [&] {
            State(p);
            Children(p.m_Children);
        });
    }
    bool Visit(const grprGraphicalSegment_ci& p) override {
        return Write(Segment, [&] {
            Put(static_cast<int32_t>(p.m_PickId));
            Put(p.m_Level);
            Put(p.m_Class);
            State(p);
            Children(p.m_Children);
        });
    }
    bool Visit(const grprView_ci& p) override {
        return Write(View, [&] {
            Put(static_cast<int32_t>(p.m_World));
            Put(p.m_Origin);
            Put(p.m_System.origin);
            Put(p.m_System.xPoint);
            Put(p.m_System.yPoint);
            Put(p.m_System.zPoint);
            Put(p.m_InverseScale);
            Put(static_cast<uint8_t>(p.m_Flag));
            Put(p.m_SplitX);
            Put(p.m_SplitY);
            Put(p.m_Shift);
            Children(p.m_Children);
        });
    }
    // Nothing is written for a kind without a Visit of its own. As a child it is left out, as the
    // topmost primitive it makes Serialize fail.
    bool Visit(const grprPrimitive_c&) override { return false; }

private:
    template <class Fields>
    bool Write(Kind_e kind, Fields fields) {
        Put(static_cast<uint8_t>(kind));
        const size_t at = bytes.size();
        // The length isn't known before the fields are put, so four bytes are kept free and filled
        // in afterwards. Their place is kept as an offset, because bytes may move as it grows. A
        // point written at the front has at = 1 and ends at 29, which gives 29 - 1 - 4 = 24, three
        // doubles.
        Put(uint32_t{0});
        fields();
        const uint32_t length = static_cast<uint32_t>(bytes.size() - at - 4);
        std::memcpy(bytes.data() + at, &length, 4);
        return true;
    }
    template <class Primitives>
    void Children(const Primitives& children) {
        // No count is written: the reader takes children until the length of the parent is used
        // up. So they must come last, after the fields.
        for (const auto& child : children) child->Accept(*this);
    }
    void State(const grprGraphicalPrimitiveGroup_ci& p) {
        Put(p.m_LineColour);
        Put(p.m_LineType);
        Put(p.m_LineWidth);
        Put(static_cast<int32_t>(p.m_Extra));
        const grprDrawState& s = p.m_DrawState;
        Put(s.colour);
        Put(s.flag);
        Put(s.style);
        Put(s.brush.background);
        Put(s.brush.originX);
        Put(s.brush.originY);
        Put(s.brush.angle);
        Put(s.brush.spacing);
        Put(static_cast<uint32_t>(s.brush.families.size()));
        for (const grprHatchFamily_s& f : s.brush.families) {
            Put(f.angle);
            Put(f.x0);
            Put(f.y0);
            Put(f.dx);
            Put(f.dy);
            Put(f.dashes);
        }
    }
};

// Owns nothing: the bytes must outlive it, and count is the running total of its owner. Once good
// is false it stays so; what Take gives after that is meaningless and must be dropped.
struct Reader_s {
    std::string_view bytes;  // what is left of the primitive that is being read
    int64_t& count;
    bool good = true;

    template <class T>
    T Take() {
        T value{};
        if constexpr (std::is_same_v<T, std::string>) {
            const auto length = Take<uint32_t>();
            if (length > bytes.size()) {
                good = false;
                return value;
            }
            value = bytes.substr(0, length);
            bytes.remove_prefix(length);
        } else if constexpr (std::is_same_v<T, Vector_c>) {
            value.x = Take<double>();
            value.y = Take<double>();
            value.z = Take<double>();
        } else if constexpr (std::is_same_v<T, std::vector<double>>) {
            const auto size = Take<uint32_t>();
            // Divided, not multiplied: 8 times a size of 536870912 would wrap to 0 in 32 bits and
            // pass. With 24 bytes left, at most 3 numbers are accepted.
            if (size > bytes.size() / 8) {
                good = false;
                return value;
            }
            for (uint32_t i = 0; i < size; ++i) value.push_back(Take<double>());
        } else {
            if (sizeof value > bytes.size()) {
                good = false;
                return value;
            }
            std::memcpy(&value, bytes.data(), sizeof value);
            bytes.remove_prefix(sizeof value);
            // NaN and infinity count as faults, so no coordinate or size in a tree that was read
            // can be one.
            if constexpr (std::is_floating_point_v<T>) good &= std::isfinite(value);
        }
        return value;
    }

    template <class Use>
    void Children(int depth, Use use) {  // until the primitive ends
        // The loop must end: each round uses up at least the five bytes of a head or sets good to
        // false. A null child with good still true is skipped.
        while (good && !bytes.empty())
            if (auto child = Primitive(depth + 1)) use(std::move(child));
    }
    template <class Wanted>
    void ChildrenOf(int depth, std::vector<std::unique_ptr<Wanted>>& into) {
        Children(depth, [&](std::unique_ptr<grprPrimitive_c> child) {
            // A child of the wrong class is freed and left out without a fault, such as a circle
            // inside a path. For the right one the ownership moves from child to the list.
            if (auto* wanted = dynamic_cast<Wanted*>(child.get())) {
                child.release();
                into.emplace_back(wanted);
            }
        });
    }
    void State(grprGraphicalPrimitiveGroup_ci& p) {
        p.m_LineColour = Take<uint8_t>();
        p.m_LineType = Take<int16_t>();
        p.m_LineWidth = Take<uint8_t>();
        p.m_Extra = Take<int32_t>();
        grprDrawState& s = p.m_DrawState;
        s.colour = Take<uint8_t>();
        s.flag = Take<uint8_t>();
        s.style = Take<int16_t>();
        s.brush.background = Take<uint8_t>();
        s.brush.originX = Take<double>();
        s.brush.originY = Take<double>();
        s.brush.angle = Take<double>();
        s.brush.spacing = Take<Vector_c>();
        // A false count can't run on: a family takes at least 44 bytes, and the first one that
        // comes up short ends the loop.
        for (auto left = Take<uint32_t>(); left && good; --left) {
            grprHatchFamily_s& f = s.brush.families.emplace_back();
            f.angle = Take<double>();
            f.x0 = Take<double>();
            f.y0 = Take<double>();
            f.dx = Take<double>();
            f.dy = Take<double>();
            f.dashes = Take<std::vector<double>>();
        }
    }

    std::unique_ptr<grprPrimitive_c> Primitive(int depth) {  // null: unknown kind, or a fault
        const auto kind = Take<uint8_t>();
        const auto length = Take<uint32_t>();
        if (!good || length > bytes.size() || depth > deepest || ++count > mostPrimitives) {
            good = false;
            return nullptr;
        }
        // Reading goes on behind this primitive whatever Content used. That skips unknown kinds
        // whole, and also extra fields at the end of a known kind without children: of a point
        // with 32 bytes, 24 are read and 8 passed over.
        const std::string_view behind = bytes.substr(length);
        bytes = bytes.substr(0, length);
        std::unique_ptr<grprPrimitive_c> primitive = Content(kind, depth);
        bytes = behind;
        return good ? std::move(primitive) : nullptr;
    }

    std::unique_ptr<grprPrimitive_c> Content(uint8_t kind, int depth) {
        // At most one read may stand in an argument list, because C++ leaves the order in which
        // arguments are evaluated open; the others go into variables first.
        const auto point = [this] { return Take<Vector_c>(); };
        const auto number = [this] { return Take<double>(); };
        switch (kind) {
            case Line: {
                const Vector_c start = point();
                return std::make_unique<grprLineSegmentPrimitive_ci>(start, point());
            }
            case Arc: {
                const Vector_c start = point(), end = point();
                return std::make_unique<grprArcSegmentPrimitive_ci>(start, end, number());
            }
            case Circle: {
                const Vector_c centre = point();
                return std::make_unique<grprCirclePrimitive_ci>(centre, number());
            }
            case Path: {
                auto path = std::make_unique<grprPathPrimitive_ci>();
                ChildrenOf(depth, path->m_Segments);
                return path;
            }
            case Area: {
                std::vector<std::unique_ptr<grprPathPrimitive_ci>> loops;
                ChildrenOf(depth, loops);
                // An area without a loop is no fault: it is dropped and reading goes on with the
                // next primitive.
                if (loops.empty()) return nullptr;
                auto area = std::make_unique<grprAreaPrimitive_ci>(std::move(loops[0]));
                for (size_t i = 1; i < loops.size(); ++i) area->AddInner(std::move(loops[i]));
                return area;
            }
            case Text: {
                auto text = Take<std::string>(), font = Take<std::string>();
                const Vector_c position = point();
                const double angle = number(), height = number(), width = number();
                if (!good) return nullptr;
                return std::make_unique<grprTextPrimitive_ci>(std::move(text), font.empty() ? "Arial" : std::move(font), position, angle,
                                                              height, width);
            }
            case Symbol: {
                auto library = Take<std::string>();
                const auto symbol = Take<int32_t>();
                const Vector_c position = point();
                const double v1 = number(), v2 = number(), v3 = number(), v4 = number();
                return std::make_unique<grprSymbolPrimitive_ci>(std::move(library), symbol, position, v1, v2, v3, v4);
            }
            case Point: return std::make_unique<grprPointPrimitive_ci>(point());
            case Bitmap: {
                const Vector_c position = point();
                const double width = number(), height = number();
                return std::make_unique<grprBitmapPrimitive_ci>(position, width, height, Take<std::string>());
            }
            case Group: {
                auto group = std::make_unique<grprGraphicalPrimitiveGroup_ci>();
                State(*group);
                ChildrenOf(depth, group->m_Children);
                return group;
            }
            case Segment: {
                auto segment = std::make_unique<grprGraphicalSegment_ci>();
                segment->m_PickId = Take<int32_t>();
                segment->m_Level = Take<int16_t>();
                segment->m_Class = Take<int16_t>();
                State(*segment);
                ChildrenOf(depth, segment->m_Children);
                return segment;
            }
            case View: {
                const auto world = Take<int32_t>();
                const Vector_c origin = point();
                geoFrame4 system;
                system.origin = point();
                system.xPoint = point();
                system.yPoint = point();
                system.zPoint = point();
                auto view = std::make_unique<grprView_ci>(world, origin, system, number());
                view->m_Flag = Take<uint8_t>() != 0;
                view->m_SplitX = Take<std::vector<double>>();
                view->m_SplitY = Take<std::vector<double>>();
                view->m_Shift = number();
                ChildrenOf(depth, view->m_Children);
                return view;
            }
            default: return nullptr;  // a newer program wrote it
        }
    }
};

// A length from a file is not trusted: memory grows only with what really comes.
bool readBytes(std::istream& in, size_t length, std::string& bytes) {
    // At most one piece of 1 MiB is added before the stream has to deliver it. 2.5 MiB come in
    // three reads; a length of 4 GB in a short file fails at the first piece that can't be filled.
    // After false, bytes may hold a partly filled rest.
    constexpr size_t piece = 1 << 20;
    bytes.clear();
    while (bytes.size() < length) {
        const size_t before = bytes.size(), now = std::min(piece, length - before);
        bytes.resize(before + now);
        if (!in.read(bytes.data() + before, static_cast<std::streamsize>(now))) return false;
    }
    return true;
}

}  // namespace

bool grprBinarySerializer_c::SerializeHeader(const grprBinaryHeader_s& header) {
    Writer_c writer;
    writer.bytes.assign(header.tag, 4);
    writer.Put(header.version);
    writer.Put(header.width);
    writer.Put(header.height);
    writer.Put(header.drawingName);
    return good = good && out && out->write(writer.bytes.data(), static_cast<std::streamsize>(writer.bytes.size()));
}

bool grprBinarySerializer_c::Serialize(const grprPrimitive_c& primitive) {
    Writer_c writer;
    // The tree is complete in memory before its first byte goes out, as the lengths at its front
    // are known only at the end; so the stream needn't be able to seek.
    const bool known = primitive.Accept(writer);
    return good = good && known && out && out->write(writer.bytes.data(), static_cast<std::streamsize>(writer.bytes.size()));
}

grprBinaryHeader_s grprBinarySerializer_c::DeserializeHeader() {
    grprBinaryHeader_s header;
    std::string bytes, name;
    int64_t none = 0;
    // 28 is the fixed part: tag 4, version 4, two doubles 16, length of the name 4. The name
    // itself is read after its length has been checked.
    if (in && readBytes(*in, 28, bytes) && bytes.starts_with(std::string_view("DPM\0", 4))) {
        Reader_s reader{std::string_view(bytes).substr(4), none};
        header.version = reader.Take<int32_t>();
        header.width = reader.Take<double>();
        header.height = reader.Take<double>();
        const auto length = reader.Take<uint32_t>();
        if (reader.good && header.version > 0 && length < 100'000 && readBytes(*in, length, header.drawingName)) return header;
    }
    good = false;
    // A failure shows in three places: the good flag, the failed stream, and a version of 0, which
    // no accepted header has.
    if (in) in->setstate(std::ios::failbit);
    header = {};
    header.version = 0;
    return header;
}

// Null has two meanings: with good still true there was nothing more to read, with good false the
// data was cut off or faulty.
std::unique_ptr<grprPrimitive_c> grprBinarySerializer_c::Deserialize() {
    while (good && in && in->peek() != std::istream::traits_type::eof()) {
        std::string head, body;
        uint32_t length = 0;
        good = false;  // until it is whole
        // Five bytes are the kind and the length. They are joined with the body again, so that
        // Primitive can treat the topmost primitive like a nested one.
        if (!readBytes(*in, 5, head)) return nullptr;
        std::memcpy(&length, head.data() + 1, 4);
        if (!readBytes(*in, length, body)) return nullptr;
        head += body;
        Reader_s reader{head, primitives};
        std::unique_ptr<grprPrimitive_c> primitive = reader.Primitive(0);
        if (!reader.good) return nullptr;
        good = true;
        if (primitive) return primitive;  // else it was of an unknown kind
    }
    return nullptr;
}

bool grprWriteFile(const std::string& path, const std::function<bool(grprBinarySerializer_c&)>& content) {
    namespace fs = std::filesystem;
    std::error_code error;
    fs::create_directories(fs::path(path).parent_path(), error);
    os::NewFile_c fresh(path);
    std::ofstream stream(fresh.Path(), std::ios::binary | std::ios::trunc);
    grprBinarySerializer_c serializer(static_cast<std::ostream&>(stream));
    // The flush belongs to the test, because a full disk may show only when the buffered bytes are
    // written. On failure Replace isn't reached.
    if (!content(serializer) || !serializer.Good() || !stream.flush()) return false;
    // Closed before the replacement, since Windows may refuse to rename a file that is still open.
    stream.close();
    return fresh.Replace();
}

// Symbols -----------------------------------------------------------------------------------------------------------------------------

bool grprBinarySerializer_c::ExplodeSymbol(const grprSymbolPrimitive_ci& symbol, grprGraphicalPrimitiveGroup_ci& into,
                                           const std::string& symbolPath) {
    const std::string file = tools::LocateFile(symbolPath, symbol.m_Library + ".sym");
    lineara::SymbolLibrary_c library;
    const std::vector<lineara::SymbolRecord_s>* records = !file.empty() && library.Load(file) ? library.Symbol(symbol.m_Number) : nullptr;
    if (!records) {
        logPrintf(2, "Error: symbol %d of library %s is missing\n", symbol.m_Number, symbol.m_Library.c_str());
        return false;
    }
    const double c = std::cos(symbol.m_Values[2]), s = std::sin(symbol.m_Values[2]);
    const double width = symbol.m_Values[1], height = symbol.m_Values[0];  // as the kit takes them
    // Scales first, then turns, then moves. With width 2, height 3 and a quarter turn, the library
    // point (1,0) comes to (0,2) from the position of the symbol.
    const auto place = [&](double x, double y) {
        return symbol.m_Position + Vector_c{c * x * width - s * y * height, s * x * width + c * y * height, 0};
    };
    grprGraphicalPrimitiveGroup_ci* group = &into;
    Vector_c pen;
    for (const lineara::SymbolRecord_s& r : *records) {
        using Record_s = lineara::SymbolRecord_s;
        const auto& v = r.values;
        const Vector_c to = v.size() > 1 ? place(v[0], v[1]) : pen;
        switch (r.kind) {
            case Record_s::Move: pen = to; break;
            case Record_s::Line:
                group->Add(new grprLineSegmentPrimitive_ci(pen, to));
                pen = to;
                break;
            case Record_s::Arc:
                // Mirroring in one direction turns arcs round: with width -1 and height 1 an arc
                // value of 0.5 becomes -0.5. With both negative it is a half turn and the sign
                // stays.
                group->Add(new grprArcSegmentPrimitive_ci(pen, to, width * height < 0 ? -v[2] : v[2]));
                pen = to;
                break;
            // The centre is the pen, which stays there. The radius follows the width alone, so the
            // result is a circle even when height and width differ.
            case Record_s::Circle: group->Add(new grprCirclePrimitive_ci(pen, v[0] * width)); break;
            case Record_s::Fill: {
                auto outline = std::make_unique<grprPathPrimitive_ci>();
                for (size_t i = 0; i + 1 < v.size(); i += 2) {
                    // The last corner is joined to the first. With six values i is 0, 2, 4 and
                    // next is 2, 4, 0; a single value left over at the end is ignored.
                    const size_t next = i + 3 < v.size() ? i + 2 : 0;
                    outline->Add(new grprLineSegmentPrimitive_ci(place(v[i], v[i + 1]), place(v[next], v[next + 1])));
                }
                grprDrawState solid;
                grprDrawState_Init(solid, group->m_LineColour, 1);
                // An area is filled with the state of the group around it, so the solid fill needs
                // a group of its own; the current group keeps its state for what follows.
                auto filled =
                    std::make_unique<grprGraphicalPrimitiveGroup_ci>(group->m_LineColour, group->m_LineType, group->m_LineWidth, solid);
                filled->Add(new grprAreaPrimitive_ci(std::move(outline)));
                group->Add(std::move(filled));
                break;
            }
            case Record_s::Text:
                group->Add(new grprTextPrimitive_ci(r.text, "romsim", to, symbol.m_Values[2], v[2] * height, v[2] * width));
                break;
            case Record_s::Colour: {  // what follows has another colour
                // Each colour group hangs directly in into, so colours follow one another and
                // don't nest. The plain pointer stays good after the move, since into then owns
                // the same object.
                auto coloured = std::make_unique<grprGraphicalPrimitiveGroup_ci>(static_cast<uint8_t>(v[0]), into.m_LineType,
                                                                                 into.m_LineWidth, into.m_DrawState);
                group = coloured.get();
                into.Add(std::move(coloured));
                break;
            }
        }
    }
    return true;
}

/*
 * Writes the objects and the excluded pairs to two binary files for the engine, and reads its
 * findings back from a third that is still growing. ClashCheckInputWriter begins each file with a
 * header of zeros, appends records, and lets Finish put the counts in; the files are usable only
 * after that. ClashCheckResultReader keeps unread bytes between calls and moves on by whole
 * records, so a poll may end in the middle of one without losing it.
 */
#include "clashcheck/exchange_files.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>

#include "fundora/file.h"
#include "os/path.h"

static_assert(std::endian::native == std::endian::little);  // as the files are

namespace {

constexpr double tolerance = 0.002;
enum ShapeType_e : uint32_t { ClosedMesh = 2, OpenMesh = 3 };

// Appends values as they lie in memory, without gaps: two uint32_t and a double make 16 bytes.
// Only plain values may go in; a string or vector would write its own pointers.
class Bytes_c {
public:
    template <class... Values>
    Bytes_c& Add(const Values&... values) {
        (bytes.append(reinterpret_cast<const char*>(&values), sizeof(values)), ...);
        return *this;
    }
    const std::string& Get() const { return bytes; }

private:
    std::string bytes;
};

bool write(FILE* file, const std::string& bytes) { return file && std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size(); }

bool rewriteHeader(FILE* file, const std::string& header) {
    // Flushing makes a full disk show up here, since the closing of the stream reports nothing.
    return file && std::fseek(file, 0, SEEK_SET) == 0 && write(file, header) && std::fflush(file) == 0;
}

struct CutOff_s {};  // the record goes on in what the engine has yet to write

class Reader_c {
public:
    explicit Reader_c(std::string_view bytes) : bytes(bytes) {}

    template <class Value>
    Value Take() {
        static_assert(std::is_trivially_copyable_v<Value>);
        Value value;
        std::memcpy(&value, TakeBytes(sizeof(value)).data(), sizeof(value));
        return value;
    }
    std::string_view TakeBytes(size_t count) {
        if (count > bytes.size()) throw CutOff_s();
        const std::string_view taken = bytes.substr(0, count);
        bytes.remove_prefix(count);
        return taken;
    }
    size_t Left() const { return bytes.size(); }

private:
    std::string_view bytes;
};

// The fields depend on the kind. A Clash with two items has 4 + 4 bytes of ids, 8 of value, 4 of
// count, 2 * 48 of items and 48 of whole: 164 after its kind.
ClashCheckMessage readMessage(Reader_c& from, int kind) {
    constexpr size_t longestText = 1023;
    using enum ClashCheckMessage::Kind_e;
    ClashCheckMessage message;
    message.kind = kind;
    message.first = from.Take<int32_t>();
    if (kind != FailedSolid) message.second = from.Take<int32_t>();
    // The text is taken at full length and cut afterwards, so the next field is found behind all
    // of it.
    if (kind == FailedSolid || kind == Unused) message.text = from.TakeBytes(from.Take<uint32_t>()).substr(0, longestText);
    if (kind == Clash) message.value = from.Take<double>();
    if (kind == Clash || kind >= FailedSolid) {
        const uint32_t count = from.Take<uint32_t>();
        // Checked before resize, so a large count can't claim memory before its bytes have come:
        // with 100 bytes left, at most 2 items of 48 fit.
        if (count > from.Left() / sizeof(ClashCheckMessage::Item_t)) throw CutOff_s();
        message.items.resize(count);
        for (auto& item : message.items) item = from.Take<ClashCheckMessage::Item_t>();
    }
    if (kind == Clash || kind == ClashAtPoints) message.whole = from.Take<ClashCheckMessage::Item_t>();
    return message;
}

}  // namespace

TemporaryFile_c::TemporaryFile_c(std::string_view prefix) : path(os::TemporaryFile(prefix, "tmp")) {}
TemporaryFile_c::~TemporaryFile_c() { Remove(); }

void TemporaryFile_c::Remove() {
    if (!path.empty()) tool_remove_file(path);
}

// --- Out

ClashCheckInputWriter::ClashCheckInputWriter()
    : data("CC"), rules("CCC"), dataStream(os::Fopen(data.Path(), "wb")), rulesStream(os::Fopen(rules.Path(), "wb")) {
    // Placeholders. The headers in Finish must have the same sizes, 16 and 4 bytes, or they
    // wouldn't end where the first record begins.
    isComplete = write(dataStream.get(), Bytes_c().Add(uint32_t(0), uint32_t(0), 0.0).Get()) &&
                 write(rulesStream.get(), Bytes_c().Add(uint32_t(0)).Get());
}

bool ClashCheckInputWriter::AddSolid(int id, int group, const Box_t& box, const ClashSolid_s& solid, const Placement_t& placement) {
    // The length field has 32 bits. A solid refused here leaves the file whole, and Finish can
    // still succeed.
    if (solid.bytes.size() > std::numeric_limits<uint32_t>::max()) return false;
    const uint32_t length = static_cast<uint32_t>(solid.bytes.size());
    const bool isWritten = write(dataStream.get(), Bytes_c().Add(id, group, box, placement, solid.type, length).Get()) &&
                           write(dataStream.get(), std::string(solid.bytes.begin(), solid.bytes.end()));
    isComplete &= isWritten;  // half a record spoils all that follow
    objects += isWritten;
    return isWritten;
}

bool ClashCheckInputWriter::AddMesh(int id, int group, const GeometryObjectLib::CGeometryContainer& mesh) {
    const std::vector<Vector_c>& points = mesh.Positions().All();
    // The sum isn't finite when one of the coordinates isn't, so one test does for all three. A
    // mesh refused here has written nothing.
    if (!std::ranges::all_of(points, [](const Vector_c& p) { return std::isfinite(p.x + p.y + p.z); })) return false;
    const auto addLoop = [](Bytes_c& to, const GeometryObjectLib::CGeometryLoop& loop) {
        to.Add(static_cast<uint32_t>(loop.GetVertexCount()));
        for (size_t i = 0; i < loop.GetVertexCount(); ++i) to.Add(loop.GetVertex(i).position);
    };
    // Used for the count as well as for the loop below, so that the number in the record matches
    // the faces that follow.
    const auto isFace = [](const GeometryObjectLib::CGeometryFace& face) { return face.GetVertexCount() > 2; };
    Bytes_c shape;
    shape.Add(static_cast<uint32_t>(points.size()), static_cast<uint32_t>(std::ranges::count_if(mesh.Faces(), isFace)));
    geometry::Extrema_c box;
    for (const Vector_c& p : points) {
        shape.Add(p.x, p.y, p.z);
        box.Add(p);
    }
    // Without points the box is given one, so its corners don't come from an empty Extrema_c.
    if (points.empty()) box.Add(Vector_c());
    for (const GeometryObjectLib::CGeometryFace& face : mesh.Faces()) {
        if (!isFace(face)) continue;
        shape.Add(static_cast<uint32_t>(face.holes.size()));
        addLoop(shape, face);
        for (const auto& hole : face.holes) addLoop(shape, hole);
    }
    const std::string& bytes = shape.Get();
    return AddSolid(id, group, {box.min.x, box.min.y, box.min.z, box.max.x, box.max.y, box.max.z},
                    {mesh.IsClosed() ? ClosedMesh : OpenMesh, {bytes.begin(), bytes.end()}});
}

bool ClashCheckInputWriter::AddPair(int groupA, int groupB) {
    const bool isWritten = write(rulesStream.get(), Bytes_c().Add(groupA, groupB).Get());
    isComplete &= isWritten;
    pairs += isWritten;
    return isWritten;
}

bool ClashCheckInputWriter::Finish() {
    // isComplete stands last, so the headers are tried even after a failed record. A second call
    // finds the streams closed and returns false.
    isComplete = rewriteHeader(dataStream.get(), Bytes_c().Add(uint32_t(0), objects, tolerance).Get()) &&
                 rewriteHeader(rulesStream.get(), Bytes_c().Add(pairs).Get()) && isComplete;
    dataStream.reset();
    rulesStream.reset();
    return isComplete;
}

// --- Back

bool ClashCheckResultReader::Next(ClashCheckMessage& message) {
    const auto readOn = [this] {  // what the engine has written since
        pending.erase(0, std::exchange(next, 0));
        const std::unique_ptr<FILE, int (*)(FILE*)> file(os::Fopen(path, "rb"), std::fclose);
        if (!file || std::fseek(file.get(), static_cast<long>(read), SEEK_SET) != 0) return false;
        const size_t before = pending.size();
        char buffer[1 << 16];
        while (const size_t count = std::fread(buffer, 1, sizeof(buffer), file.get())) pending.append(buffer, count);
        read += pending.size() - before;
        return pending.size() > before;
    };
    for (;;) {
        // Built again on each pass, since readOn changes pending and the old view is then invalid.
        // As next moves only when a record is complete, a cut-off one is read again from its kind.
        Reader_c from(std::string_view(pending).substr(next));
        const auto isRead = [&] { next = pending.size() - from.Left(); };
        try {
            const uint32_t kind = from.Take<uint32_t>();
            if (kind > ClashCheckMessage::Unused) {
                isRead();
                return false;
            }
            if (kind > 0) {
                message = readMessage(from, static_cast<int>(kind));
                isRead();
                return true;
            }
            // Both are taken before either is stored, so a cut-off record leaves Done and Total as
            // a matching pair.
            const uint32_t doneNow = from.Take<uint32_t>(), totalNow = from.Take<uint32_t>();
            done = doneNow;
            total = totalNow;
            isRead();
        } catch (const CutOff_s&) {
            if (!readOn()) return false;
        }
    }
}

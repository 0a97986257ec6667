/*
 * Packs each finding into one binary record, a kind number and then its fields as raw bytes with
 * lengths in metres, and passes it to Write, which puts it into the file under a lock. Records are
 * built before the lock is taken, so threads wait for each other only while writing.
 */
#include "programs/clashcheck/findings.h"

#include <algorithm>

#include "geometry/vector_math.h"

namespace {

constexpr double metres = 0.001;

// The argument types fix the layout, with no padding between values: Progress gives 3 * 4 = 12
// bytes.
template <class... Values>
std::string bytesOf(const Values&... values) {
    std::string bytes;
    (bytes.append(reinterpret_cast<const char*>(&values), sizeof(values)), ...);
    return bytes;
}

std::string bytesOf(const geometry::Extrema_c& box) { return bytesOf(box.min * metres, box.max * metres); }

std::string itemsOf(const solids::Overlap_s& overlap) {
    constexpr size_t most = 100;
    // The count goes first and tells how many boxes follow: 250 pieces give 100.
    const uint32_t count = static_cast<uint32_t>(std::min(most, overlap.pieces.size()));
    std::string bytes = bytesOf(count);
    for (uint32_t i = 0; i < count; ++i) bytes += bytesOf(overlap.pieces[i].box);
    return bytes;
}

// These numbers go into the file, so a new kind mustn't shift them.
enum Kind_e : uint32_t { ProgressKind, InsideKind, MatchKind, ClashKind, FailedKind = 5, CutThroughKind };

}  // namespace

void Findings_c::Write(const std::string& record) {
    const std::lock_guard lock(mutex);
    std::fwrite(record.data(), 1, record.size(), file.get());
}

void Findings_c::Progress(uint32_t done, uint32_t total) { Write(bytesOf(ProgressKind, done, total)); }
void Findings_c::Inside(int32_t inner, int32_t outer) { Write(bytesOf(InsideKind, outer, inner)); }
void Findings_c::ExactMatch(int32_t a, int32_t b) { Write(bytesOf(MatchKind, a, b)); }

void Findings_c::Clash(int32_t a, int32_t b, const solids::Overlap_s& overlap) {
    geometry::Extrema_c all;
    // This box spans all pieces, also those past the hundred that itemsOf writes.
    for (const auto& piece : overlap.pieces) all.Add(piece.box);
    Write(bytesOf(ClashKind, a, b, overlap.pieces[0].width * metres) + itemsOf(overlap) + bytesOf(all));
}
void Findings_c::CutThrough(int32_t a, int32_t b, const solids::Overlap_s& overlap) {
    Write(bytesOf(CutThroughKind, a, b) + itemsOf(overlap));
}
void Findings_c::Failed(int32_t id, const std::string& reason) {
    const std::string text = reason.substr(0, 1023);
    // The length counts the text alone, not the zero after it.
    Write(bytesOf(FailedKind, id, static_cast<uint32_t>(text.size())) + text + bytesOf(uint32_t(0)));
}

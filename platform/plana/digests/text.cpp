// A digest as the entry of the drawing list has it.

#include "plana/digests/digest.h"

#include <array>
#include <iomanip>
#include <optional>
#include <sstream>
#include <string>
#include <variant>

#include "plana/anchoring/members.h"
#include "plana/state.h"

namespace drawings {

namespace {

constexpr std::string_view digestName = "__drawing shows";

// The order of these points is the order in the text. textOf and read both use it, so a change
// here makes stored digests unreadable.
std::array<Vector_c*, 5> pointsIn(Source_s& s) { return {&s.system.origin, &s.system.xPoint, &s.system.yPoint, &s.box.min, &s.box.max}; }

}  // namespace

// Takes a copy because pointsIn needs a source that can be written to.
std::string textOf(Digest_s digest) {
    std::ostringstream out;
    // 17 digits bring a double back exactly. Filters are quoted further down because they hold
    // spaces and line breaks.
    out << std::setprecision(17) << digest.records << ' ' << digest.shape << ' ' << digest.quantity;
    for (Source_s& source : digest.sources) {
        out << ' ' << source.object << ' ' << source.kind << ' ' << std::quoted(source.filter);
        for (const Vector_c* p : pointsIn(source)) out << ' ' << p->x << ' ' << p->y << ' ' << p->z;
    }
    return out.str();
}

void write(int drawing, const Digest_s& digest) { model().SetAttribute(drawing, digestName, textOf(digest)); }

// Gives an empty text when the drawing or its digest is missing; that one is static, so the
// reference stays valid.
const std::string& listedDigest(int drawing) {
    static const std::string none;
    const model::store::Object_s* row = model().Find(drawing);
    const std::string* text = row ? std::get_if<std::string>(row->Attribute(digestName)) : nullptr;
    return text ? *text : none;
}

// The three numbers stand first, so they can be read without the sources.
bool readHead(std::istream& in, Digest_s& digest) { return bool(in >> digest.records >> digest.shape >> digest.quantity); }

// No digest comes back when the head can't be read, as with an empty text.
std::optional<Digest_s> read(const std::string& text) {
    std::istringstream in(text);
    Digest_s digest;
    if (!readHead(in, digest)) return {};
    for (Source_s source; in >> source.object >> source.kind >> std::quoted(source.filter);) {
        for (Vector_c* p : pointsIn(source)) in >> p->x >> p->y >> p->z;
        digest.sources.push_back(source);
    }
    return digest;
}
std::optional<Digest_s> read(int drawing) { return read(listedDigest(drawing)); }

}  // namespace drawings

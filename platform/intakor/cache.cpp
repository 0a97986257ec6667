// The cache file: all of a content, one after the other, little-endian, and a checksum at the end.

#include <bit>
#include <cstring>

#define XXH_INLINE_ALL
#include <xxhash.h>

#include "intakor/content.h"

namespace Intakor {

namespace {

// Numbers are copied as they lie in memory, so on a big-endian machine the file would come out in
// another byte order.
static_assert(std::endian::native == std::endian::little);
// The stream has no field names or sizes. Whenever a Value function or a stored type changes, this
// text has to change too, or older files would pass the checksum and be read into the wrong
// fields.
constexpr std::string_view magic = "VGREF004";

// With `out` set it writes, otherwise it reads from `in`. Since both directions run through the
// same calls, the order of the arguments is the order in the file.
struct Archive_s {  // one description of each record serves both directions
    std::string* out = nullptr;
    std::string_view in{};
    bool isGood = true;

    void Raw(void* data, size_t size) {
        // An empty container may hand over a null pointer, which memcpy must not get even for zero
        // bytes.
        if (!size) return;
        if (out) return void(out->append(static_cast<const char*>(data), size));
        if (size > in.size()) {
            // A failed read isn't reported at once. It empties the input so that later reads fail
            // too, and gives zeros, so that counts become 0 and loops end.
            isGood = false;
            in = {};
            std::memset(data, 0, size);
            return;
        }
        std::memcpy(data, in.data(), size);
        in.remove_prefix(size);
    }
    template <typename Container>
    void Size(Container& c, size_t smallest) {  // a count is compared with what is left before anything is reserved
        // Always eight bytes, whatever the width of size_t.
        auto n = static_cast<uint64_t>(c.size());
        Raw(&n, 8);
        if (out) return;
        // With 20 bytes left, a list of doubles can have at most 20 / 8 = 2 elements; a count of 3
        // fails here, before any memory is taken for it.
        if (n > in.size() / smallest) {
            n = 0;
            isGood = false;
            in = {};
        }
        c.resize(n);
    }
    template <typename... T>
    void All(T&... values) {
        (Value(values), ...);
    }

    template <typename T>
    requires std::is_arithmetic_v<T>
    void Value(T& v) { Raw(&v, sizeof v); }
    // Only 0 and 1 are accepted. Any other byte spoils the archive and reads as false.
    void Value(bool& v) {
        uint8_t byte = v;
        Raw(&byte, 1);
        isGood &= byte < 2;
        v = byte == 1;
    }
    void Value(std::string& v) {
        Size(v, 1);
        Raw(v.data(), v.size());
    }
    template <typename T>
    void Value(std::vector<T>& v) {
        // Plain numbers go as one block. Other elements are handled singly, and as their size
        // varies, the count is tested with one byte each as the lower bound.
        constexpr bool isPlain = std::is_arithmetic_v<T>;
        Size(v, isPlain ? sizeof(T) : 1);
        if constexpr (isPlain)
            Raw(v.data(), v.size() * sizeof(T));
        else
            for (T& one : v) Value(one);
    }
    template <typename T>
    void Value(std::optional<T>& v) {
        // When reading, an absent value doesn't clear an optional that is already filled, so the
        // target has to be fresh.
        bool has = v.has_value();
        Value(has);
        if (has && !v) v.emplace();
        if (has) Value(*v);
    }
    void Value(std::pair<std::string, std::string>& v) { All(v.first, v.second); }
    // The length is part of the type, so none is stored.
    template <typename T, size_t n>
    void Value(std::array<T, n>& v) {
        Raw(v.data(), n * sizeof(T));
    }
    void Value(Vector_c& v) { Raw(&v, sizeof v); }
    void Value(geoMatrix4x3_t& v) {
        Raw(v.r, sizeof v.r);
        Value(v.t);
    }
    void Value(geometry::Extrema_c& v) { All(v.min, v.max); }

    void Value(Header_s& v) { All(v.timeStamp, v.viewDefinition, v.originatingSystem, v.schemaIdentifiers); }
    void Value(Layer_s& v) { All(v.name, v.shown, v.count); }
    void Value(Object_s& v) { All(v.id, v.parent, v.layer, v.mesh, v.colour, v.cls, v.name, v.guid, v.box, v.isIncomplete); }
    void Value(Mesh_s& v) { All(v.origin, v.points, v.triangles, v.lines, v.lineWidth, v.closed, v.edges); }
    void Value(Colour_s& v) { All(v.red, v.green, v.blue, v.alpha, v.twoSided); }
    // The class has no setters, so its values pass through locals and a new object is assigned.
    // When writing, that puts back an equal one.
    void Value(Intaka::ReferenceObjectClass& v) {
        int kind = v.getKind(), code = v.getCode();
        std::string name = v.getName();
        All(kind, code, name);
        v = {kind, code, name};
    }
    void Value(Intaka::IFC2X3Property& v) {
        // Binds by position to the four fields of the single value; their declaration order must
        // stay type, text, integer, real.
        auto& [type, text, integer, real] = v.single;
        All(v.name, type, text, integer, real, v.complex.usage);
        bool isComplex = v.complex.set != nullptr;
        Value(isComplex);
        if (!isComplex) return;
        // The nested set is const and may be shared, so the work is done on a copy that then takes
        // its place. Sets within sets recurse through this function; once the input has run out,
        // isComplex reads as false and the descent ends.
        auto inner = std::make_shared<Intaka::IFC2X3PropertySet>(v.complex.set ? *v.complex.set : Intaka::IFC2X3PropertySet());
        Value(inner->properties);
        v.complex.set = inner;
    }
    void Value(CustomSet_s& v) { All(v.name, v.set.properties); }
    void Value(Product_s& v) {
        All(v.person.familyName, v.person.givenName, v.person.middleNames, v.person.roles, v.organisation.names, v.organisation.description,
            v.organisation.roles, v.application.version, v.application.fullName, v.application.identifier, v.history.state,
            v.history.changeAction, v.history.creationDate, v.history.lastModifiedDate, v.name, v.description, v.objectType);
    }
    void Value(Material_s& v) { All(v.name, v.colour); }
    void Value(MaterialLayer_s& v) { All(v.thickness, v.ventilated, v.material, v.colour); }
    void Value(MaterialLayerSetUsage_s& v) { All(v.name, v.direction, v.sense, v.offset, v.layers); }
    void Value(Row_s& v) {
        All(v.sets, v.product, v.material, v.layers, v.pairs, v.parametric, v.profile, v.origin, v.xDir, v.along, v.extent, v.dimensions,
            v.outline);
    }
    void Value(Content_s& v) {
        All(v.format, v.header, v.box, v.layers, v.objects, v.placements, v.meshes, v.colours, v.classes, v.sets, v.rows);
    }
};

bool isWhole(const Content_s& c) {  // every index leads somewhere
    // -1 is allowed and means none.
    const auto fits = [](int index, const auto& list) { return index >= -1 && index < static_cast<int>(list.size()); };
    // Placements run parallel to the objects. The rows have one more, which FillRow gives out for
    // negative ids.
    if (c.placements.size() != c.objects.size() || c.rows.size() != c.objects.size() + 1) return false;
    for (size_t i = 0; i < c.objects.size(); ++i) {
        const Object_s& o = c.objects[i];
        // An id equals its position and a parent comes before its child, so following parents
        // always ends.
        if (o.id != static_cast<int>(i) || o.parent >= o.id || !fits(o.parent, c.objects) || !fits(o.layer, c.layers) ||
            !fits(o.mesh, c.meshes) || !fits(o.colour, c.colours) || !fits(o.cls, c.classes))
            return false;
    }
    return true;
}

}  // namespace

// Not const, because the archive takes the same changeable references for both directions; the
// content keeps its values. The checksum covers the magic text as well.
std::string ToCache(Content_s& content) {
    std::string bytes(magic);
    Archive_s{.out = &bytes}.Value(content);
    const uint64_t sum = XXH3_64bits(bytes.data(), bytes.size());
    return bytes.append(reinterpret_cast<const char*>(&sum), 8);
}

// The length test comes first so that there are eight bytes to take the checksum from. Once
// reading has begun, a false result can leave the content partly filled, so the caller should drop
// it.
bool FromCache(std::string_view bytes, Content_s& content) {
    if (bytes.size() < magic.size() + 8 || !bytes.starts_with(magic)) return false;
    uint64_t sum;
    std::memcpy(&sum, bytes.end() - 8, 8);
    bytes.remove_suffix(8);
    if (XXH3_64bits(bytes.data(), bytes.size()) != sum) return false;
    Archive_s archive{.in = bytes.substr(magic.size())};
    archive.Value(content);
    // Bytes left over count as failure too: they show that the file was laid out differently from
    // what was read.
    return archive.isGood && archive.in.empty() && isWhole(content);
}

// Derived from the text alone, so the same text gets the same identifier each time, without a
// stored table.
Guid_t GuidOf(std::string_view text) {
    const XXH128_hash_t hash = XXH3_128bits(text.data(), text.size());
    Guid_t guid;
    std::memcpy(guid.data(), &hash, 16);
    return guid;
}

}  // namespace Intakor

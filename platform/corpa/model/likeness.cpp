#include "corpa/model/likeness.h"

#include <algorithm>
#include <map>
#include <optional>
#include <tuple>
#include <utility>

#include "corpa/model/compare.h"
#include "corpa/model/number_run.h"
#include "corpa/model/position_index.h"
#include "corpa/model/state.h"
#include "corpa/objects/assemblies.h"
#include "geometry/vector_math.h"

namespace model {

std::string ShapeText(int object) {
    const numbering::Settings_s settings;
    Comparer_c comparer(settings);
    const auto ofMember = [&comparer](int member) { return shapeKey(comparer, member, numberedMark); };
    return shapeKey(comparer, object, ofMember);
}

namespace {

bool isSameWay(const geoMatrix4x3_t& a, const geoMatrix4x3_t& b) {
    constexpr double same = 0.01;
    return std::ranges::all_of(std::array{Vector_c{1, 0, 0}, Vector_c{0, 1, 0}}, [&](const Vector_c& axis) {
        return geometry::Distance(geometry::TransformDirection(a, axis), geometry::TransformDirection(b, axis)) < same;
    });
}

}  // namespace

namespace {

struct Pieces_s {
    std::map<std::pair<SeriesName_s, int>, int> byNumber;  // of those that stand for several shapes
    std::optional<uint64_t> revision;
};

std::optional<std::pair<SeriesName_s, int>> markOf(int object) {  // none: it has one of another series
    const db_number_s* number = positionOf(object);
    if (!number || !number->number) return {};
    SeriesName_s name = seriesOf(object);
    if (number->prefix != name.prefix) return {};
    return std::pair(std::move(name), number->number);
}

void findPieces(Pieces_s& pieces) {
    pieces.byNumber.clear();
    for (const int id : db().Ids(DB_NUMBERING_SERIES)) {
        const auto& series = *db().Get<db_numbering_s>(id);
        for (const int number : numbersOfSeveral(series)) pieces.byNumber[{{series.kind, series.prefix, series.start}, number}] = 0;
    }
    if (pieces.byNumber.empty()) return;
    const auto isOfSeveral = [&](int id) {
        const auto mark = markOf(id);
        return mark && pieces.byNumber.contains(*mark);
    };
    for (const int id : objectsOfKind(ASSEMBLIES))  // known by the marks of their parts
        if (const auto mark = markOf(id); mark && std::ranges::any_of(membersOf(id), isOfSeveral)) pieces.byNumber.try_emplace(*mark, 0);
    const numbering::Settings_s settings;
    Comparer_c comparer(settings);
    std::map<int, std::string> shapes;  // nobody's order of drawing or saving decides
    for (const int kind : {PARTS, BARS, ASSEMBLIES})
        for (const int id : objectsOfKind(kind)) {
            const auto mark = markOf(id);
            const auto found = mark ? pieces.byNumber.find(*mark) : pieces.byNumber.end();
            if (found == pieces.byNumber.end() || !isNumberUpToDate(id)) continue;
            int& piece = found->second;
            shapes[id] = shapeKey(comparer, id);
            if (!piece || std::tie(shapes[id], db().Find(id)->guid) < std::tie(shapes[piece], db().Find(piece)->guid)) piece = id;
        }
}

}  // namespace

namespace {

int mainPartOf(int object) {
    const auto* assembly = db().Get<db_assembly_s>(object);
    return assembly ? assembly->mainObject : object;
}

// Lengths that one key stands for differ by up to the tolerance, too. Bars are as they are drawn, and cast units may hold others.
int pieceOfKey(int object) {
    const auto* assembly = db().Get<db_assembly_s>(object);
    if (!db().Get<db_part_s>(object) && !(assembly && assembly->kind == ASSEMBLY_STEEL)) return object;
    const int piece = firstOfMark(object);
    const auto *own = db().Get<db_part_s>(mainPartOf(object)), *its = db().Get<db_part_s>(mainPartOf(piece));
    const bool isCalledAlike = own && its && own->profile == its->profile;  // PL10*60 lists its sides in another order than PL60*10
    return isCalledAlike && isNumberUpToDate(object) ? piece : object;
}

}  // namespace

int PieceOfMark(int object) {
    Pieces_s& pieces = perModel<Pieces_s>();
    if (pieces.revision != db().Revision()) {
        findPieces(pieces);
        pieces.revision = db().Revision();
    }
    const auto mark = pieces.byNumber.empty() ? std::nullopt : markOf(object);
    const auto found = mark ? pieces.byNumber.find(*mark) : pieces.byNumber.end();
    if (found == pieces.byNumber.end() || !found->second) return pieceOfKey(object);
    return isNumberUpToDate(object) ? found->second : object;
}

bool DoLieAlike(std::span<const int> equals) {
    if (equals.size() < 2) return true;
    const numbering::Settings_s settings;
    Comparer_c comparer(settings);
    const std::vector<geoMatrix4x3_t> first = comparer.PlacesOf(equals[0], numberedMark);
    return std::ranges::all_of(equals.subspan(1), [&](int other) {
        return std::ranges::any_of(comparer.PlacesOf(other, numberedMark), [&first](const geoMatrix4x3_t& place) {
            return std::ranges::any_of(first, [&place](const geoMatrix4x3_t& its) { return isSameWay(place, its); });
        });
    });
}

}  // namespace model

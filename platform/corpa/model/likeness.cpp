/*
 * Tells which objects are alike, for texts that are kept with what is issued and for marks that
 * several shapes share. Shapes and corners come from Comparer_c: ShapeText and SizesText write
 * them down, and HasSizes reads sizes back and holds an object against them with Likeness_c.
 * PieceOfMark chooses the object that speaks for a mark, first through Pieces_c, which is kept per
 * model and looks anew after each change of revision, then by the object's own key. DoLieAlike
 * compares directions, not positions.
 */
#include "corpa/model/likeness.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <sstream>
#include <tuple>
#include <utility>

#include "corpa/model/compare.h"
#include "corpa/model/forms.h"
#include "corpa/model/number_run.h"
#include "corpa/model/position_index.h"
#include "corpa/model/state.h"
#include "corpa/objects/assemblies.h"
#include "corpa/store/modelled.h"
#include "geometry/vector_math.h"
#include "voluma/form.h"

namespace model {

std::string ShapeText(int object) {
    // Default settings, not the stored ones, so a change of the user's numbering settings leaves
    // the text as it is.
    const numbering::Settings_s settings;
    Comparer_c comparer(settings);
    // Members are told by their shape instead of their mark, so new marks for them don't change
    // the text of the assembly.
    const auto ofMember = [&comparer](int member) { return shapeKey(comparer, member, numberedMark); };
    return shapeKey(comparer, object, ofMember);
}

namespace {

numbering::Settings_s settingsForSizes() {
    numbering::Settings_s settings;
    Basis_s::Stored().GiveTolerances(settings);
    settings.check4 = true;  // drawings show the welds, too
    return settings;
}

std::vector<Form_s> cornersOf(int object, const geoMatrix4x3_t& toLocal) {  // from the corner of their box
    const numbering::Settings_s settings = settingsForSizes();
    std::vector<Form_s> forms = Comparer_c(settings).FormsOf(object, numberedMark);
    for (Form_s& form : forms) {
        // Spots share corners. Each point is taken once for each `what`, and compared as the
        // comparer gave it, before it is transformed.
        std::set<std::tuple<uint64_t, double, double, double>> known;
        std::vector<Spot_s> corners;
        for (const Spot_s& spot : form.spots)
            for (const Vector_c& p : spot.points)
                if (known.emplace(spot.what, p.x, p.y, p.z).second)
                    corners.push_back({spot.what, {geometry::TransformPoint(toLocal, p)}, spot.tolerance});
        geometry::Extrema_c box;
        for (const Spot_s& corner : corners) box.Add(corner.points[0]);
        // Measured from the lowest corner of the box, the points don't depend on where the origin
        // of the local system lies, only on how its axes are turned.
        for (Spot_s& corner : corners) corner.points[0] = corner.points[0] - box.min;
        form.places = {geoMatrix4x3_t{}};
        form.spots = std::move(corners);
        // The hash stands for the text as one word, since HasSizes reads it back up to the first
        // blank.
        form.what = textOfHash(hashOf(form.what));
    }
    return forms;
}

// Coordinates are kept as whole steps: 1234.567 becomes 123457 and is read back as 1234.57, so
// rounding moves each by half a step at most.
constexpr double StepOfSizes = 0.01;

}  // namespace

std::string SizesText(int object, const geoMatrix4x3_t& toLocal) {
    constexpr size_t most = 2000;
    const std::vector<Form_s> forms = cornersOf(object, toLocal);
    // Only the first form is written. With more corners than this the text would grow too long,
    // and the caller gets none.
    if (forms.empty() || forms[0].spots.size() > most) return {};
    std::map<uint64_t, std::vector<Vector_c>> corners;
    for (const Spot_s& spot : forms[0].spots) corners[spot.what].push_back(spot.points[0]);
    std::ostringstream out;
    out << forms[0].what;
    for (const auto& [what, points] : corners) {
        // Each group is its `what`, the number of points and their coordinates: two points of
        // group 7 at (0, 0, 0) and (10, 0, 5.5) give " 7 2 0 0 0 1000 0 550".
        out << ' ' << what << ' ' << points.size();
        for (const Vector_c& p : points)
            for (const double at : {p.x, p.y, p.z}) out << ' ' << std::llround(at / StepOfSizes);
    }
    return out.str();
}

bool HasSizes(int object, const geoMatrix4x3_t& toLocal, const std::string& text) {
    std::istringstream in(text);
    Form_s known;
    // An empty text ends here: nothing is known, so nothing is confirmed.
    if (!(in >> known.what)) return false;
    known.places.emplace_back();
    size_t count = 0;
    for (uint64_t what = 0; in >> what >> count;)
        for (Vector_c p; count && in >> p.x >> p.y >> p.z; --count) known.spots.push_back({what, {p * StepOfSizes}});
    Likeness_c likeness;
    return likeness.Take({known}) && likeness.Holds(cornersOf(object, toLocal));
}

double ToleranceOfNumbering() {
    numbering::Settings_s settings = settingsForSizes();
    // The separate tolerances are levelled to the general one first, so that none of them can
    // decide which is the largest.
    settings.tolerance1 = settings.tolerance2 = settings.tolerance3 = settings.tolerance;
    return Comparer_c(settings).LargestTolerance();
}

namespace {

bool isSameWay(const geoMatrix4x3_t& a, const geoMatrix4x3_t& b) {
    // The distance between the tips of two unit vectors: 0.01 is a turn of about 0.57 degrees.
    // Shifts don't count, as only directions are transformed.
    constexpr double same = 0.01;
    return std::ranges::all_of(std::array{Vector_c{1, 0, 0}, Vector_c{0, 1, 0}}, [&](const Vector_c& axis) {
        return geometry::Distance(geometry::TransformDirection(a, axis), geometry::TransformDirection(b, axis)) < same;
    });
}

}  // namespace

namespace {

using Mark_t = std::pair<SeriesName_s, int>;

std::optional<Mark_t> markOf(int object) {  // none: it has one of another series
    const db_number_s* number = positionOf(object);
    if (!number || !number->number) return {};
    SeriesName_s name = seriesOf(object);
    // The object still has a mark of a series that it has left, for instance after its prefix was
    // changed.
    if (number->prefix != name.prefix) return {};
    return std::pair(std::move(name), number->number);
}

// Marks that stand for several shapes, and the piece of each, found when it is first asked for.
class Pieces_c {
public:
    int Of(int object) {  // 0: its mark is none of these
        // Both revisions must be unchanged for the cache to hold. Otherwise marks, pieces and
        // comparer are all renewed together, as the pieces were chosen with them.
        const std::pair now(store::ModelledRevision(db()), solids::DropRevision());
        if (state != now) {
            several.clear();
            for (const int id : db().Ids(DB_NUMBERING_SERIES)) {
                const auto& series = *db().Get<db_numbering_s>(id);
                for (const int number : numbersOfSeveral(series)) several.insert({{series.kind, series.prefix, series.start}, number});
            }
            pieces.clear();
            comparer = std::make_unique<Comparer_c>(settings);
            state = now;
        }
        // Where no mark stands for several shapes, the object needn't be looked at, nor can an
        // assembly have a part with such a mark.
        const auto mark = several.empty() ? std::nullopt : markOf(object);
        if (!mark) return 0;
        const auto [piece, isNew] = pieces.try_emplace(*mark, 0);
        if (isNew) piece->second = Find(*mark);
        return piece->second;
    }

private:
    int Find(const Mark_t& mark) {
        const int kind = mark.first.kind;
        Ids_t objects = objectsAt({"", mark.second, 1, kind});
        std::erase_if(objects, [&](int id) { return markOf(id) != mark; });
        const auto hasSuchPart = [&](int assembly) {  // assemblies are known by the marks of their parts
            return std::ranges::any_of(membersOf(assembly), [&](int id) {
                const auto its = markOf(id);
                return its && several.contains(*its);
            });
        };
        // An assembly's mark also counts if only a part in it has a mark of several shapes.
        if (!several.contains(mark) && (kind != ASSEMBLIES || std::ranges::none_of(objects, hasSuchPart))) return 0;
        int piece = 0;
        std::string shape;  // nobody's order of drawing or saving decides
        for (const int id : objects) {
            if (!isNumberUpToDate(id)) continue;
            std::string its = shapeKey(*comparer, id);
            // The smallest shape wins, and among equal shapes the smallest GUID. Objects that
            // aren't up to date were passed over, so the result is 0 if all of them are.
            if (piece && std::tie(its, db().Find(id)->guid) > std::tie(shape, db().Find(piece)->guid)) continue;
            piece = id;
            shape = std::move(its);
        }
        return piece;
    }

    inline static const numbering::Settings_s settings;
    std::pair<uint64_t, uint64_t> state;  // 0, 0: nothing is known
    std::set<Mark_t> several;
    std::map<Mark_t, int> pieces;
    std::unique_ptr<Comparer_c> comparer;
};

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
    // An assembly whose main object isn't a part has no profile to compare, and so stands for
    // itself.
    const bool isCalledAlike = own && its && own->profile == its->profile;  // PL10*60 lists its sides in another order than PL60*10
    return isCalledAlike && isNumberUpToDate(object) ? piece : object;
}

}  // namespace

int PieceOfMark(int object) {
    const int piece = perModel<Pieces_c>().Of(object);
    if (!piece) return pieceOfKey(object);
    // An object whose number is out of date may no longer be what its mark says, so it speaks for
    // itself.
    return isNumberUpToDate(object) ? piece : object;
}

bool DoLieAlike(std::span<const int> equals) {
    if (equals.size() < 2) return true;
    const numbering::Settings_s settings;
    Comparer_c comparer(settings);
    // A symmetrical object has several places. It is enough that one place of the other is turned
    // as one of these.
    const std::vector<geoMatrix4x3_t> first = comparer.PlacesOf(equals[0], numberedMark);
    return std::ranges::all_of(equals.subspan(1), [&](int other) {
        return std::ranges::any_of(comparer.PlacesOf(other, numberedMark), [&first](const geoMatrix4x3_t& place) {
            return std::ranges::any_of(first, [&place](const geoMatrix4x3_t& its) { return isSameWay(place, its); });
        });
    });
}

}  // namespace model

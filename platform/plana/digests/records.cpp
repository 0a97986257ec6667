// All that a picture is made from: when that is the same, so is the picture.

#include "plana/digests/digest.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <sstream>
#include <string>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "plana/making/making.h"
#include "plana/making/whole_flights.h"
#include "plana/outdated.h"
#include "plana/state.h"

namespace drawings {

namespace {

// Hashes the records behind a picture, which needs no solids and is therefore the quick test.
// recordsOf takes the sources in order, adds the place of each, and for views also the objects
// they show. addRecords follows a part to its points, attached objects and bolts, since a change
// in those alters the picture while the part's own record stays the same. objectsIn, largestDot,
// addMarkOfPiece and addWayOfDrilling serve the comparison of shapes as well, so a change to them
// affects both hashes.
enum Bolts_e { WithBolts, WithoutBolts };  // which are asked themselves

void addRecords(Hash_c& hash, int id, const std::vector<std::string>& attributes, Bolts_e bolts = WithBolts, int depth = 0) {
    const model::store::Object_s* row = model().Find(id);
    if (!row) return;
    hash.Add(uint64_t(id));
    hash.Add(*row->record);
    addAttributes(hash, id, attributes);
    // The record holds only the profile's name, so an edit of the catalog shows up through the
    // outline alone.
    if (const auto* part = model().Get<db_part_s>(id)) hash.Add(outlineOf(part->profile));
    // Points are referred to by id. Their position has to be added, or moving one would go
    // unnoticed here.
    for (const int other : model::store::ReferencesOf(*row->record))
        if (const auto* point = model().Get<db_point_s>(other)) hash.Add(point->p);
    // Only parts lead further, and the depth bounds the recursion: objects at depths 0 to 2 are
    // followed, those at depth 3 are still hashed but lead nowhere.
    if (!model().Get<db_part_s>(id) || depth > 2) return;
    for (const int other : state().modelLibrary->GetAttachedObjects(id, true)) addRecords(hash, other, attributes, bolts, depth + 1);
    for (const int other : bolts == WithBolts ? state().modelLibrary->GetBolts(id) : Ids_t())
        addRecords(hash, other, attributes, bolts, depth + 1);
}

}  // namespace

// For an object the filter lists ids of neighbours, and those that are gone are skipped; for an
// area it is the filter of the view. Sources of negative kind show nothing themselves and give an
// empty list.
std::vector<int> objectsIn(const Source_s& source) {
    if (source.kind < 0) return {};
    if (source.object) {
        std::vector<int> objects = model().Find(source.object) ? objectsOf(source.kind, source.object) : std::vector<int>();
        std::istringstream neighbours(source.filter);
        for (int id = 0; neighbours >> id;)
            if (model().Find(id)) objects.push_back(id);
        return objects;
    }
    return withWholeFlights(objectsInArea(source.system, source.box, source.filter), source.system, source.box, source.filter);
}

double largestDot(const std::vector<Source_s>& sources) {
    const auto holes = std::ranges::find(sources, NO_HOLES, &Source_s::kind);
    // Text without a number gives 0 too, so bolts then count as they do without such a source.
    return holes == sources.end() ? 0 : std::atof(holes->filter.c_str());
}

void addMarkOfPiece(Hash_c& hash, int object, const Source_s& marks) {
    const int piece = state().modelLibrary->GetAssemblyOf(object);
    addNumber(hash, piece);
    // With this filter a mark stands at the main part only, so it matters when another part takes
    // that role.
    if (marks.filter == atMainParts) hash.Add(uint64_t(state().modelLibrary->GetMainPart(piece) == object));
}

// Cambered beams are shown as they are drilled. Drawings of earlier releases have their holes where the model has them.
void addWayOfDrilling(Hash_c& hash, const Source_s& source) {
    const int part = source.object ? mainPartOf(source.object) : 0;
    constexpr int asDrilled = 1;
    // Nothing is added in the other cases, which leaves their hashes as they are. A part shown by
    // itself counts only if it has bolts, an assembly whose main part is straightened counts in
    // any case.
    if (straightened(part) && (part != source.object || !state().modelLibrary->GetBolts(part).empty())) hash.Add(uint64_t(asDrilled));
}

uint64_t recordsOf(const std::vector<Source_s>& sources) {
    const geometry::SystemScope global{geoTransformation_t()};
    Hash_c hash;
    const std::vector<std::string> attributes = attributesIn(sources);
    const auto marks = std::ranges::find(sources, MARKS, &Source_s::kind);
    const double dot = largestDot(sources);
    for (const Source_s& source : sources) {
        addPlace(hash, source);
        if (source.kind < 0) continue;
        addWayOfDrilling(hash, source);
        addRecords(hash, source.object, attributes);
        // An area asks for the objects near it rather than objectsIn, and all planes and foreign
        // objects of the model are added below.
        std::vector<int> objects = source.object ? objectsIn(source) : objectsNear(source.system, source.box, source.filter);
        if (!source.object)
            for (const int type : {DB_PLANE, DB_FOREIGN_OBJECT}) std::ranges::copy(model().Ids(type), std::back_inserter(objects));
        // The hash depends on order, so sorting keeps it the same when the lists come in another
        // one.
        std::ranges::sort(objects);
        for (const int object : objects) {
            // Small holes are left out only in views of an area with a dot size given; views of an
            // object follow their bolts.
            addRecords(hash, object, attributes, dot > 0 && !source.object ? WithoutBolts : WithBolts);
            if (marks != sources.end() && !source.object) addMarkOfPiece(hash, object, *marks);
        }
    }
    return hash.value;
}

}  // namespace drawings

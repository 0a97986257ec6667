#pragma once

// Parts that touch each other, or stand a joint apart, and whether they still do after many of them have moved.

#include <functional>
#include <memory>
#include <set>
#include <span>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "corpa/objects/former_places.h"
#include "corpa/objects/meeting_places.h"
#include "corpa/objects/short_bars.h"
#include "corpa/records/object.h"
#include "corpa/store/journal.h"
#include "geometry/geo_box_index.h"
#include "voluma/form.h"

namespace model::objects {

struct StandingPart_s {
    int id = 0;
    int component = 0;  // that has made it, and may make it anew at any time
    size_t place = 0;   // among all that this one has made
    solids::Like_s solid{};
    solids::Form_s form{};
    geometry::Extrema_c box{};
    std::vector<Vector_c> points{};
    double radius = 0;
    bool isStill = false;  // it stands there now as it did then
};

struct Apart_s {  // or in each other
    int one, other;
    double by;
};

class Contacts_c {
public:
    Contacts_c();                           // as all parts stand now
    explicit Contacts_c(const Ids_t& own);  // of those alone that are added later: the user changes these ones himself
    Contacts_c(const Ids_t& originals, const Ids_t& copies);
    bool IsOfFew() const { return !isWhole; }
    bool IsOwn(int part) const { return own.empty() || own.contains(part); }  // of a program all are
    // As they stood, and what stands around them and has not changed: not what these components have made anew
    void Add(std::vector<StandingPart_s> changed, const std::set<int>& components = {});
    void Index();  // when all were added
    // Which have met then, and now stand apart or beside their place on the other, and which stand in each other only now.
    std::vector<Apart_s> Parted() const { return Parted(PartsNow()); }
    std::vector<Apart_s> Parted(const std::vector<StandingPart_s>& now) const;
    std::vector<StandingPart_s> PartsNow() const;
    std::vector<Apart_s> CopiesInOriginals() const;
    std::vector<std::pair<int, int>> OpenedAnew() const;  // walls with an opening between them that has another width
    Ids_t CurvedAnew() const;                             // with another radius
    Ids_t UnevenStairs() const;                           // as their floor has another top
    void KnowPlacesThere(std::unordered_set<int> came, const PointsOfParts_t& placesThere);  // see NotePlacesThere
    const std::vector<StandingPart_s>& Then() const { return parts; }
    ShortBars_s Bars() const { return ShortBars(bars, parts); }

private:
    using IsAsked_t = std::function<bool(int a, int b)>;
    std::vector<Apart_s> partedOf(const std::vector<StandingPart_s>& then, const geoBoxIndex_c& boxesThen,
                                  const std::vector<StandingPart_s>& now, const IsAsked_t&) const;
    bool isWanted(int a, int b) const;
    bool areOfOneCopy(int a, int b) const;
    bool stoodSo(const StandingPart_s& then, double depth) const;

    bool isWhole = false;
    std::unordered_set<int> own, originals;   // the latter of what a user has copied
    std::vector<std::pair<int, int>> copied;  // each original with a copy
    std::vector<StandingPart_s> parts;
    std::unordered_map<int, size_t> places;   // among those that were added, by their ids
    std::set<int> remade;                     // components of which some parts have changed
    std::unordered_set<int> came, elsewhere;  // the latter stood there in another place than here, or not at all
    std::vector<StandingPart_s> partsThere;   // of both; without those that have got another form since
    BarsThen_t bars;
    std::unique_ptr<geoBoxIndex_c> boxes;
};

void NoteContacts();  // before a grid takes its parts along; the first in an operation counts
// And what has come from another model stands as it did there, while the rest has moved on here: these two touch as they did there.
void NotePlacesThere(const std::unordered_set<int>& came, const PointsOfParts_t& ofTheRest);
void NoteContactsOf(const Ids_t& changing);                    // before a user moves, changes or deletes these
void NoteContactsOfFile(const Ids_t& parts);                   // before a file does: nobody has looked where they end now
void NoteAlternatives(int one, int other);                     // of which the user is to delete one: they may stand in each other
void NoteContactsBefore(std::span<const store::Change_s>);     // when these have been made, whoever did it
void NoteCopies(const Ids_t& originals, const Ids_t& copies);  // the latter may be several times as many, 0 for those without one
bool AreContactsNoted();
void ForgetContacts();  // as the change is taken back
struct Parted_s {
    std::vector<Apart_s> pairs;
    std::vector<std::pair<int, int>> openedAnew, crossedAnew;  // the latter: beams and floors with an opening
    Ids_t curvedAnew, hanging;                                 // the latter where something held them
    Ids_t standingOut;                                         // of floors
    Ids_t unevenStairs;                   // whose last riser, or one of whose flights, has another height than the rest
    std::vector<Ids_t> ofMisplacedBolts;  // the parts of each group
    ShortBars_s bars;
    std::vector<Strayed_s> strayed = {};
};
Parted_s TakeParted();     // since then. Forgets what was noted
bool WasParted(int part);  // when that was asked last: whoever looks for the same has nothing to add

}  // namespace model::objects

#pragma once

// One numbering run, and the series that keep its outcome. Only for the sources of this folder.

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "corpa/model/alike_numbers.h"
#include "corpa/model/compare.h"
#include "corpa/model/gone_assemblies.h"
#include "corpa/model/issued_marks.h"
#include "corpa/model/numbered_sections.h"
#include "corpa/model/numbering.h"
#include "corpa/model/other_marks.h"
#include "corpa/model/shared_marks.h"
#include "corpa/model/standard_parts.h"
#include "corpa/records/assembly.h"
#include "corpa/records/service_records.h"
#include "corpa/store/store.h"

namespace model {

enum NumberingKind_e { PARTS = 0, ASSEMBLIES = 1, BARS = 2 };  // db_numbering_s::kind
int numberingKind(int type);                                   // -1: never numbered
int numberingKindOf(int object);
Ids_t objectsOfKind(int kind);

struct SeriesName_s {
    int kind = 0;
    std::string prefix;
    int start = 1;
    friend auto operator<=>(const SeriesName_s&, const SeriesName_s&) = default;
};
SeriesName_s seriesOf(int object);
std::string seriesText(const SeriesName_s&);            // "P/1001"
const db_numbering_s* findSeries(const SeriesName_s&);  // null: nothing has a number of it

const db_number_s* positionOf(int object);  // null: never numbered. Valid until the next change
bool isNumberUpToDate(int object);
bool areMembersUpToDate(int object);  // an assembly is known by their numbers
int lockOfMark(int object);           // the locked object that keeps its mark: itself, or the main part of the assembly; 0 none

std::string numberedMark(int object);  // "P/12", as assemblies are compared by
std::string shapeKey(Comparer_c&, int object,
                     const std::function<std::string(int member)>& markOf = numberedMark);  // of its series' numbers
constexpr std::string_view alikeSign = "as ";  // before the keys of db_numbering_s by which a number is known, too
bool standsFor(const db_numbering_s&, int number, const std::string& key);
std::set<int> numbersOfSeveral(const db_numbering_s&);  // that stand for objects with different keys
Ids_t assembliesAbove(int object);                      // that hold it, from its own to the top

// With their shape, later objects of it get the number as well.
void reassignNumber(const Ids_t&, const db_number_s&, bool theirShapeToo, const numbering::Settings_s&);
void forgetNumbers(const Ids_t&);
void setFamilyFlags(const SeriesName_s&, unsigned flags);
void noteNumbersOfOthers(const Ids_t&);              // they came with a packet: the next run keeps those that nothing else has here
bool isNumberOfOthers(int object);                   // such a one, and nobody has numbered it here since
void noteRemarkedByOthers(const Numbers_t& before);  // of these, those that had another mark here: the user has been told that
void noteChangedByOthers(const Ids_t&);              // who haven't numbered them since: the next run does what it would for one user
void noteKeptByOthers(const Ids_t&);                 // what they have changed is called as before: the user is told its marks

struct KnownNumber_s {
    SeriesName_s series;
    int number = 0;
    std::string shape;  // for which it was given; empty: nobody knows
};
// What can't be seen by the objects of a model: all that had the number are gone, or have `changed` since.
std::vector<KnownNumber_s> numbersWithoutObject(const store::Store_c&, const std::unordered_set<int>& changed);
void learnNumbers(const std::vector<KnownNumber_s>&, bool areOfOneBasis);  // not to be given again for something else
void settleNumbers(const std::vector<KnownNumber_s>&);                     // each stands for this shape, and for no other
void tellNumbered();

class NumberRun_c {
public:
    NumberRun_c(const numbering::Settings_s& settings, std::shared_ptr<const StandardParts_c> standards,
                const std::function<void(int done, int all)>& progress, std::function<bool()> cancelled)
        : settings(settings),
          standards(std::move(standards)),
          progress(progress),
          cancelled(std::move(cancelled)),
          comparer(settings),
          basis(settings),
          isRebased(basis != Basis_s::Stored()) {}

    bool Number(const Ids_t& objects);                 // none: the whole model. False: cancelled. Changes nothing yet
    bool Write();                                      // true when something changed
    int FreeNumber(int object);                        // of its series; given once. For a run that does nothing else
    bool AreAllKept() const { return given.empty(); }  // by what was numbered
    bool AreAllAsTheyWere() const { return AreAllKept() && changedUnderMark.empty(); }

    unsigned overflow = 0, state = 0;
    std::array<int, 3> repaired{};
    bool keepsNumbersOfOthers = false;  // whatever carries them here

private:
    struct Series_s {
        explicit Series_s(const SeriesName_s& name);
        SeriesName_s name;
        db_numbering_s record;
        std::unordered_map<int, std::string> keyOf;            // the other way round
        std::unordered_map<int, std::string> formerKeyOf;      // before the settings changed
        std::unordered_map<std::string, int> fresh;            // numbers that this run has given
        std::unordered_map<int, std::set<std::string>> alike;  // other keys that a number stands for, see KnownAs
        std::unique_ptr<AlikeNumbers_c> numbers;               // null until something asks for them
        int highest = 0, families = 0;
        int firstFree = 0;                     // all below it are carried
        std::unordered_map<int, int> members;  // of each family
        int nextSeries = 0;                    // where a later one of the same prefix begins; 0 none
    };
    Series_s& SeriesOf(int object);
    bool NumberKind(int kind, Ids_t objects);
    void ForgetKeys(int kind);
    void KeepMarksOfUsers(const std::unordered_set<int>& unchanged);
    using Renamed_t = std::map<Series_s*, std::unordered_map<std::string, std::string>>;  // keys, from before to now
    void LearnShapes(int kind, bool (*isConcerned)(int object));
    void LearnDetail(const std::function<std::string(const db_part_s&)>& detail,
                     const std::function<std::string(const std::string& detail)>& ofBefore);
    void PartDrills();
    void Rename(const Renamed_t&);
    void LookAtSection(int part);
    void LookAtBodies();
    void Reshape(int part);
    bool IsUnchanged(int object, int kind, int state);
    static Ids_t Held(const Ids_t&);  // sorted
    void Hold(int object, int kind);
    bool HaveChangedAlike(const db_number_s&, int carriers);
    void TellIssuedMarks();
    bool IsAnew() const { return settings.renumber == 0 && !settings.objectsGiven; }
    void NoteGoneAssemblies();
    bool HeldOtherParts(const std::string& number, int assembly) const;
    bool IsOnlyOfOthers(const db_number_s&, int assembly, const std::string& key);
    void NumberOne(int object, int kind, bool isUnchanged);
    std::string KnownAs(Series_s&, int object, const std::string& key, int old, bool isNew, bool isUnchanged);
    void FindNumbers(int kind);
    void NoteAlike(Series_s&, int number, const std::string& key);
    static void ForgetAlike(Series_s&, int number);
    bool MayKeepNumberOfOthers(Series_s&, int number, const std::string& key);
    void CountNumbersOfOthers(int kind);
    void Pass(int object);
    bool IsFree(const SeriesName_s&, int number) const;
    void NoteCrowded(int kind);
    void CountInSeries(const SeriesName_s&, int number, int change);
    bool IsCarriedInAnother(const SeriesName_s&, int number) const;
    bool IsKnownToAnother(const SeriesName_s&, int number) const;
    bool MayReuse(const SeriesName_s&, int number);
    int NextNumber(Series_s&);
    bool IsOfStandardPart(const SeriesName_s& name, int number) const { return name.kind == PARTS && standards->Has(name.prefix, number); }
    void AddFamily(Series_s&, int object, const std::string& key, const db_number_s& before, db_number_s&);
    std::string MarkOf(int object) const;
    void Sort(Ids_t&) const;

    const numbering::Settings_s& settings;
    const std::shared_ptr<const StandardParts_c> standards;
    const std::function<void(int, int)>& progress;
    std::function<bool()> cancelled;
    Comparer_c comparer;
    const Basis_s basis;
    const bool isRebased;  // the numbers in the model were given under other settings
    std::string learned;  // digits of the kinds whose reinforced objects are known by where their bars lie; "s": sheets by their thickness;
                          // "t", "d" and "b": parts, assemblies and bars by whole millimetres; "r" and "a": round parts, and their
                          // assemblies, by what can be seen of them; "h" and "f": also around bolt holes and axes;
                          // "m": meshes by the openings in them; "c": straight beams by their camber
    std::map<SeriesName_s, Series_s> series;
    std::map<std::pair<int, std::string>, std::unordered_map<int, int>> carried;  // kind and prefix: how many objects carry a number
    struct OfSeries_s {
        std::map<int, int> carriers;  // by the start of their series
        std::set<int> known;          // the starts of those that have given it
    };
    std::map<std::pair<int, std::string>, std::unordered_map<int, OfSeries_s>> crowded;  // numbers of prefixes that several series have
    std::map<std::pair<int, std::string>, std::unordered_map<int, int>> byOthers;        // how many of these have not been looked at here
    std::optional<Issued_c> issued;                                                      // asked where old numbers are used again
    std::set<int> countedByOthers;                                                       // the kinds of these
    struct Changed_s {
        Ids_t objects;
        int gone = 0;  // of these, to other marks
        std::optional<bool> areAlike;
        bool areOthersNow = false;  // than their mark stood for
    };
    std::map<std::pair<std::string, int>, Changed_s> changed;  // of the kind that is numbered, by the marks that they had
    std::set<std::pair<std::string, int>> left;                // marks, of that kind, of shapes that go by one of others now
    std::unordered_map<int, db_number_s> given;
    NumberedSections_c sections;
    GoneAssemblies_c gone;
    std::unordered_set<int> reshaped;          // parts whose profile looks different now
    std::unordered_set<int> rebuilt;           // parts and bars that are new or changed
    std::unordered_set<int> keptMarks;         // objects with marks that users gave, under other settings
    std::unordered_set<int> modified;          // these, and those that got another number
    std::unordered_set<int> awaiting;          // objects of the kind that is numbered whose numbers are open
    std::unordered_set<int> remarked;          // by others, as the user knows
    std::unordered_set<int> changedUnderMark;  // they keep their marks, which stand for another shape now
    Ids_t changedSlightly;                     // parts that keep theirs, as they still are what these stand for
    Ids_t keptShapes;                          // those of them that have the shape that they had
    Ids_t changedByBoth;                       // parts that keep theirs, though the workshop has something else under these
    std::vector<std::pair<int, int>> looked;   // objects and their states, 0 where it must be asked again
    Ids_t passed;                              // that the next run need not look at, until they change
    int done = 0, all = 0;
};

}  // namespace model

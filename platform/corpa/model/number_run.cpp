/*
 * Gives parts, bars and assemblies their numbers and keeps, for each series, which number stands
 * for which shape and in what state an object was last seen. A run goes through Number, which
 * hands each kind to NumberKind in the order parts, bars, assemblies, because the key of an
 * assembly is made from the marks of its members. NumberOne decides on one object at a time and
 * puts the outcome into "given"; the store still has the old numbers until Write puts in numbers,
 * states and series records and gathers what users are told. The free functions work on the same
 * stored records outside a run: for numbers that users give, that come from others or that are
 * forgotten. They and the run must agree on the forms of the keys in record.numbers.
 */
#include "corpa/model/number_run.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <iterator>
#include <map>
#include <numeric>
#include <optional>
#include <ranges>
#include <unordered_set>
#include <utility>

#include "corpa/model/callbacks.h"
#include "corpa/model/events.h"
#include "corpa/model/hooks.h"
#include "corpa/model/issued_marks.h"
#include "corpa/model/kept_marks.h"
#include "corpa/model/mark_text.h"
#include "corpa/model/model.h"
#include "corpa/model/other_marks.h"
#include "corpa/model/round_bodies.h"
#include "corpa/model/rows.h"
#include "corpa/model/settled.h"
#include "corpa/model/shared_marks.h"
#include "corpa/objects/assemblies.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/store/walk.h"
#include "fundora/common.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text_order.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"
#include "indexa/names_for_numbers.h"

namespace model {

namespace {

// NextNumber gives up beyond this and answers 0. It lies far enough below the greatest int that
// the search can step one past it without an overflow.
constexpr int highestNumber = 999'999'999;
// In place of a state: not looked at in this model.
constexpr int numberedByOthers = -2;
constexpr int remarkedByOthers = -3;  // had another mark here before, which the user has been told
// The state -1 is not among these. It also stands in place of a state, but for objects that a run
// must look at again without regard to whose number they carry.
bool isByOthers(int state) { return state == numberedByOthers || state == remarkedByOthers; }
// Name of the meta entry that holds one string of signs. NumberKind adds a sign for each kind of
// knowledge that the stored keys have been brought up to, so that each conversion is made once in
// a model; Write stores the string.
constexpr const char* learnedKinds = "numbered_reinforced";

bool areNumbersUnique(int kind) {
    // Bars have no such option, so for them, as for any other kind, the answer is false. It is
    // also false as long as there are no options at all.
    const char* const option = kind == PARTS ? "QZ_UNIQUE_NUMBERS" : kind == ASSEMBLIES ? "QZ_UNIQUE_ASSEMBLY_NUMBERS" : nullptr;
    return option && options::Instance() && options::Instance()->GetBool(option);
}

void writeNumber(int id, const db_number_s& number) {  // also for locked objects: the user changes nothing here
    // The stored record stays untouched: a clone gets the number and goes back through Update. The
    // object must exist. What is neither part, assembly nor bar is written back as it was.
    const std::shared_ptr<store::Record_s> copy = db().Find(id)->record->Clone();
    if (auto* part = dynamic_cast<db_part_s*>(copy.get())) part->number = number;
    if (auto* assembly = dynamic_cast<db_assembly_s*>(copy.get())) assembly->number = number;
    if (auto* bar = dynamic_cast<db_rebar_s*>(copy.get())) bar->number = number;
    db().Update(*copy);
}

using MarksOfChanged_t = std::map<std::string, std::map<std::string, int>, tools::NaturalOrder_s>;  // with those of parts, and one of each
// What the last runs have to tell the user about marks, one for each model. Write fills it by
// naming the members in this order, so a new member or another order must be carried over to
// there.
struct KeptMarks_s {
    MarksOfChanged_t marks;
    std::vector<std::string> others;
    std::set<std::string, tools::NaturalOrder_s> byOthers;
    MarksOfChanged_t slightly;           // of what has changed by less than the tolerance
    std::unordered_set<int> keptShapes;  // parts of these
    struct Issued_s {
        std::string withPieces;
        int carrier = 0;  // of the mark
    };
    // Keyed by the mark as text. Several objects can carry one mark; the first that is entered
    // becomes the carrier, and GetMarksIssuedForOthers asks about that one alone.
    std::map<std::string, Issued_s, tools::NaturalOrder_s> issuedForOthers;
    std::set<std::string> issuedByOthers;  // of these, what in another copy means something else
};

struct Index_s {  // name of a series -> its record
    std::map<SeriesName_s, int> records;
    Ids_t ids;
};
const std::map<SeriesName_s, int>& seriesRecords() {
    Index_s& index = perModel<Index_s>();
    // The list of ids is compared at each call, and only when it differs are the names read again.
    // An Update that leaves kind, prefix and start as they were needs no new index, and
    // recordOfSeries sets just these three to the name it was asked for. If two records had one
    // name, the first would hold.
    if (Ids_t ids = db().Ids(DB_NUMBERING_SERIES); ids != index.ids) {  // also after an undo
        index.records.clear();
        for (const int id : ids)
            if (const auto* record = db().Get<db_numbering_s>(id))
                index.records.emplace(SeriesName_s{record->kind, record->prefix, record->start}, id);
        index.ids = std::move(ids);
    }
    return index.records;
}
db_numbering_s recordOfSeries(const SeriesName_s& name) {  // the stored one, or a new one
    // The answer is a copy: changes to it count only after writeSeries or Update. A series without
    // a record yet gets an empty one whose id tells writeSeries to insert it.
    db_numbering_s record;
    if (const db_numbering_s* found = findSeries(name)) record = *found;
    record.kind = name.kind;
    record.prefix = name.prefix;
    record.start = name.start;
    return record;
}
void writeSeries(db_numbering_s& record) {  // does nothing when it is as it was
    if (record.id)
        db().Update(record);
    else
        db().Insert(record);
}

bool same(const db_number_s& a, const db_number_s& b) {
    return a.prefix == b.prefix && a.number == b.number && a.family == b.family && a.familyNumber == b.familyNumber;
}

// What makes a family, by the bits of the settings dialog.
std::string familyText(int id, unsigned flags) {
    // An assembly is described by its main part; the counts of parts, bars, meshes and strands
    // take in its other members, too. Without a main part the text is empty, so all such objects
    // of a series fall into one family. With the flags 9, for instance, only the bits 1 and 8 are
    // used, and the text is "1:" with the profile, then "8:" with the material, each closed by a
    // semicolon.
    const auto* assembly = db().Get<db_assembly_s>(id);
    const int main = assembly ? assembly->mainObject : id;
    const auto* part = db().Get<db_part_s>(main);
    if (!part) return {};
    std::string text;
    const auto add = [&](unsigned bit, const std::string& value) {
        // The bit goes in front of its value, so that equal values of two different properties
        // don't make equal texts.
        if (flags & bit) text += std::to_string(bit) + ":" + value + ";";
    };
    const auto count = [&](std::initializer_list<int> types) {
        size_t number = 0;
        for (const int type : types) number += db().Referrers(main, type).size();
        return std::to_string(number);
    };
    const auto treatments = [&](int group) {
        // A multiset, as the order in which surfaces were made must not make another family, while
        // two equal ones must count as two.
        std::multiset<std::string> all;
        for (const int one : db().Referrers(main, DB_SURFACING))
            if (const auto* surface = db().Get<db_surface_s>(one); surface->treatment == group)
                all.insert(surface->surfacingName + "," + surface->code + "," + surface->pattern + ",");
        return std::accumulate(all.begin(), all.end(), std::string());
    };
    constexpr int specialMix = 2, tileSurface = 3, strand = 3;
    size_t parts = 0, bars = 0, meshes = 0, strands = 0;
    // Embeds are counted by themselves under 8192, so the loop below leaves them out of the number
    // of parts. A bar is tested for being a mesh first and only then for being a strand: it counts
    // in one of the three sums.
    const Ids_t embeds = embedsOf(id);
    for (const int member : assembly ? membersOf(id) : Ids_t{id}) {
        if (const auto* bar = db().Get<db_rebar_s>(member))
            ++(objects::IsMesh(*bar) ? meshes : bar->kind == strand ? strands : bars);
        else if (std::ranges::find(embeds, member) == embeds.end())
            ++parts;
    }
    const auto *a = db().Get<db_point_s>(part->start), *b = db().Get<db_point_s>(part->end);
    add(1, part->profile);
    add(2, std::to_string(parts));
    add(4, count({DB_CHAMFER}));
    add(8, part->material);
    // The length is rounded to whole units, so 5999.6 and 6000.3 are both 6000 and make one
    // family. If an end point is missing, the length counts as 0.
    add(16, std::to_string(a && b ? std::lround(geometry::Distance(a->p, b->p)) : 0));
    add(32, count({DB_FITTING, DB_CUT, DB_ANTIMATERIAL, DB_ADDMATERIAL}));
    add(64, part->name);
    add(128, part->finish);
    add(256, treatments(tileSurface));
    add(512, treatments(specialMix));
    add(1024, std::to_string(bars));
    add(2048, std::to_string(meshes));
    add(4096, std::to_string(strands));
    add(8192, std::to_string(embeds.size()));
    return text;
}

bool isStateOfBefore(int id, int state) {
    // Compares with what stateOf would have answered under rules of before. Assemblies have one
    // such rule set and bars two; for parts there is none, so the answer is false and only the
    // present state counts. Without this, objects of older models would all look changed although
    // nobody has touched them.
    const auto isBy = [&](StateRules_e rules) { return state == stateOf(id, Basis_s::Stored(), rules); };
    if (db().Get<db_assembly_s>(id)) return isBy(STATE_WITHOUT_EXTENTS);
    return db().Get<db_rebar_s>(id) && (isBy(STATE_WITHOUT_OPENINGS) || isBy(STATE_WITHOUT_EXTENTS));
}

bool isThinSheet(const std::string& profile) {  // models of before know it by another thickness
    // Asks the catalog for the name under both rules; a difference means that keys made by the
    // former rule don't fit the present one. Without a profile manager nothing can be compared,
    // and no profile counts as thin.
    return ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager() &&
           ::catalogs::ProfileNameForNumbers(profile) != ::catalogs::ProfileNameForNumbers(profile, true);
}

bool isReinforced(int id) {  // or it is a bar itself
    const auto hasBars = [](int one) { return db().Find(one)->type == DB_REBAR || !db().Referrers(one, DB_REBAR).empty(); };
    return hasBars(id) ||
           (db().Get<db_assembly_s>(id) && (std::ranges::any_of(membersOf(id), hasBars) || std::ranges::any_of(membersBelow(id), hasBars)));
}

bool isRound(int id) {  // or a part of it is
    if (!db().Get<db_assembly_s>(id)) return hasRoundBody(id);
    return std::ranges::any_of(membersOf(id), hasRoundBody) || std::ranges::any_of(membersBelow(id), hasRoundBody);
}

bool isDrilledOrRound(int id) {
    const auto isDrilled = [](int one) { return hasHoles(one); };
    return isRound(id) || isDrilled(id) ||
           (db().Get<db_assembly_s>(id) &&
            (std::ranges::any_of(membersOf(id), isDrilled) || std::ranges::any_of(membersBelow(id), isDrilled)));
}

bool hasOtherLikeMain(int id) {  // models of before know an assembly by which of them leads
    const auto* assembly = db().Get<db_assembly_s>(id);
    const auto* main = assembly ? db().Get<db_part_s>(assembly->mainObject) : nullptr;
    // The main part is among the members itself. The comparison of record pointers leaves it out;
    // otherwise every assembly with a main part would answer yes.
    return main && std::ranges::any_of(membersOf(id), [&](int member) {
               const auto* part = db().Get<db_part_s>(member);
               return part && part != main && part->profile == main->profile;
           });
}

}  // namespace

std::vector<std::string> GetKeptMarks(const std::function<std::optional<bool>(int object)>& isAsIssued,
                                      const std::function<std::optional<bool>(int part)>& isSamePiece) {
    // Goes in two steps. Marks of what has clearly changed are told unless every part noted under
    // them is still as it was issued; an unknown answer counts as changed there. Marks of slight
    // changes are told only when a part is known to be another, so there an unknown answer counts
    // as unchanged.
    std::map<int, bool> known;
    std::set<std::string, tools::NaturalOrder_s> marks;
    for (const auto& [mark, changed] : perModel<KeptMarks_s>().marks) {
        const auto isAsBefore = [&](int id) {
            // The same part can stand under its own mark and under those of several assemblies.
            // The answer is kept, so that isAsIssued is asked once for each.
            const auto [answer, isNew] = known.try_emplace(id, false);
            if (isNew) answer->second = isAsIssued(id).value_or(false);
            return answer->second;
        };
        if (!std::ranges::all_of(changed | std::views::values, isAsBefore)) marks.insert(mark);
    }
    // Works on a copy of the marks as the first loop has left them. If it saw the set itself,
    // marks added by the second loop would change the answers for later ones, and the result would
    // hang on their order.
    const auto isAssemblyNamed = [changed = marks](int id) {
        return std::ranges::any_of(assembliesAbove(id),
                                   [&](int above) { return changed.contains(markText(ASSEMBLIES, *positionOf(above), above)); });
    };
    // A part of keptShapes still has the shape of its number exactly, so it may only have been
    // turned or drawn otherwise. Then isSamePiece decides. If that is not known, the part is
    // passed over when an assembly above it is already among the marks, since the user hears of
    // the change through that.
    const auto isAnother = [&](int id) {
        if (isAsIssued(id).value_or(true)) return false;
        const bool mayBeTurned = perModel<KeptMarks_s>().keptShapes.contains(id);
        return !mayBeTurned || !isSamePiece(id).value_or(isAssemblyNamed(id));
    };
    for (const auto& [mark, changed] : perModel<KeptMarks_s>().slightly)
        if (std::ranges::any_of(changed | std::views::values, isAnother)) marks.insert(mark);
    return {marks.begin(), marks.end()};
}
std::vector<std::string> GetMarksIssuedForOthers(const std::vector<std::string>& told, const std::function<bool(int object)>& isAsIssued) {
    std::vector<std::string> marks;
    // What means something else in another copy is told in any case. The others are told only if
    // the mark isn't in the given list already and its carrier is no longer as it was issued.
    for (const auto& [mark, issued] : perModel<KeptMarks_s>().issuedForOthers)
        if (perModel<KeptMarks_s>().issuedByOthers.contains(mark) || (!std::ranges::count(told, mark) && !isAsIssued(issued.carrier)))
            marks.push_back(issued.withPieces);
    return marks;
}
std::vector<std::string> GetOtherMarks() { return perModel<KeptMarks_s>().others; }
std::vector<std::string> TakeMarksKeptByOthers() {
    // The set is emptied with the reading, so each mark is told once.
    const auto marks = std::exchange(perModel<KeptMarks_s>().byOthers, {});
    return {marks.begin(), marks.end()};
}

void noteKeptByOthers(const Ids_t& changed) {
    // Takes objects that have a position, that is parts, bars and assemblies: the result of
    // positionOf is used without a test. Those without a number have no mark to tell of and are
    // left out.
    for (const int id : changed)
        if (positionOf(id)->number) perModel<KeptMarks_s>().byOthers.insert(markText(numberingKindOf(id), *positionOf(id), id));
}

const db_numbering_s* findSeries(const SeriesName_s& name) {
    const auto found = seriesRecords().find(name);
    // Null when the series has no record yet. The answer points to the stored record; whoever
    // wants to change it takes a copy first.
    return found == seriesRecords().end() ? nullptr : db().Get<db_numbering_s>(found->second);
}

int numberingKind(int type) { return type == DB_PART ? PARTS : type == DB_ASSEMBLY ? ASSEMBLIES : type == DB_REBAR ? BARS : -1; }
// Answers -1 for an object that doesn't exist as well as for one of a type that gets no numbers,
// so callers can compare kinds without looking for the object first.
int numberingKindOf(int object) {
    const store::Object_s* row = db().Find(object);
    return row ? numberingKind(row->type) : -1;
}
Ids_t objectsOfKind(int kind) {
    return productmodel::Structural().ObjectIds(kind == PARTS ? DB_PART : kind == BARS ? DB_REBAR : DB_ASSEMBLY);
}

SeriesName_s seriesOf(int object) {
    const store::Object_s* row = db().Find(object);
    if (const auto* part = recordOf<db_part_s>(row)) return {PARTS, part->partNumber.prefix, part->partNumber.start};
    if (const auto* bar = recordOf<db_rebar_s>(row)) return {BARS, bar->series.prefix, bar->series.start};
    const auto* assembly = recordOf<db_assembly_s>(row);
    if (!assembly) return {};
    const auto* main = db().Get<db_part_s>(assembly->mainObject);  // its series holds unless the assembly has one of its own
    // Prefix and start are taken from one and the same place: from the assembly if it has a
    // prefix, otherwise from its main part. A start at an assembly without a prefix doesn't count
    // as long as there is a main part.
    const db_series_s& series = assembly->series.prefix.empty() && main ? main->assemblyNumber : assembly->series;
    return {ASSEMBLIES, series.prefix, series.start};
}
std::string seriesText(const SeriesName_s& name) { return name.prefix + "/" + std::to_string(name.start); }

const db_number_s* positionOf(int object) {
    // The answer points into the stored record and is null for objects that bear no number.
    // Whoever writes and still needs the old number must copy it before, as reassignNumber and
    // NumberOne do.
    const store::Object_s* row = db().Find(object);
    if (const auto* part = recordOf<db_part_s>(row)) return &part->number;
    if (const auto* assembly = recordOf<db_assembly_s>(row)) return &assembly->number;
    if (const auto* bar = recordOf<db_rebar_s>(row)) return &bar->number;
    return nullptr;
}

bool isNumberUpToDate(int object) {
    const Basis_s& basis = Basis_s::Stored();
    // The cheap questions come first, since a state has to be worked out from the geometry and
    // from what hangs on the object. Otherwise the object needs a number and an entry in its
    // series whose state is the present one or one by rules of before. A yes is noted for the next
    // time; a no is worked out again.
    if (isSettled(object, basis) || isKnownUpToDate(object, basis)) return true;
    const db_number_s* number = positionOf(object);
    const db_numbering_s* series = number && number->number ? findSeries(seriesOf(object)) : nullptr;
    const int* seen = series ? series->seen.Find(object) : nullptr;
    const bool isSame = seen && (*seen == stateOf(object) || isStateOfBefore(object, *seen));
    if (isSame) noteUpToDate(object, basis);
    return isSame;
}

bool areMembersUpToDate(int object) {
    // What isn't an assembly has no members, so the answer is yes. Those of assemblies below
    // count, too, since their marks go into the mark of the whole.
    return !db().Get<db_assembly_s>(object) ||
           (std::ranges::all_of(membersOf(object), isNumberUpToDate) && std::ranges::all_of(membersBelow(object), isNumberUpToDate));
}

int lockOfMark(int object) {
    const auto* assembly = db().Get<db_assembly_s>(object);
    // Answers the id of what is locked, not only that something is: callers pass it on to say what
    // stands in the way. An assembly counts as locked when its main part is. 0 means that the mark
    // is free.
    for (const int id : {object, assembly ? assembly->mainObject : 0})
        if (objects::IsLocked(id)) return id;
    return 0;
}

std::string numberedMark(int object) {
    const db_number_s* number = positionOf(object);
    // The plain form with a slash, such as "P/7", and not the one that the user has set for marks,
    // which markText makes. Keys of assemblies are built from this one, so they don't change with
    // the display. Without a number the text ends in 0.
    return number ? number->prefix + "/" + std::to_string(number->number) : std::string();
}

Ids_t assembliesAbove(int object) {
    const auto* own = db().Get<db_assembly_s>(object);
    const auto* common = recordOf<db_object_s>(db().Find(object));
    // From the nearest assembly up to the topmost one. A part or bar starts with the assembly it
    // is in, an assembly with its parent, so the object itself isn't among them. The limit of 100
    // ends the loop if parents should ever form a ring.
    Ids_t above;
    for (const auto* one = db().Get<db_assembly_s>(own      ? own->parent
                                                   : common ? common->assembly
                                                            : 0);
         one && above.size() < 100; one = db().Get<db_assembly_s>(one->parent))
        above.push_back(one->id);
    return above;
}

std::string shapeKey(Comparer_c& comparer, int id, const std::function<std::string(int member)>& markOf) {
    // Only the key of an assembly uses markOf. That key holds the marks of the members, so the
    // same assembly has another key as soon as a part in it is renumbered, and it can be asked for
    // only once the members have their final marks.
    const int kind = numberingKindOf(id);
    return textOfHash(kind == PARTS ? comparer.PartKey(id) : kind == BARS ? comparer.BarKey(id) : comparer.AssemblyKey(id, markOf));
}

bool standsFor(const db_numbering_s& series, int number, const std::string& key) {
    // One number can be known by its own key and by further ones that begin with the sign for
    // alike shapes. Both must be looked for, otherwise an object within the tolerance would seem
    // to have a wrong number.
    const auto isIts = [&](const std::string& name) {
        const auto found = series.numbers.find(name);
        return found != series.numbers.end() && found->second == number;
    };
    return isIts(key) || isIts(std::string(alikeSign) + key);
}

std::set<int> numbersOfSeveral(const db_numbering_s& series) {
    std::set<int> numbers;
    // The map is sorted by its keys, so all that begin with the sign stand next to each other: the
    // loop starts at the first of them and ends at the first other key.
    for (auto entry = series.numbers.lower_bound(std::string(alikeSign));
         entry != series.numbers.end() && entry->first.starts_with(alikeSign); ++entry)
        numbers.insert(entry->second);
    return numbers;
}

// ---- Numbers given by the user

namespace {

// A shape that nobody has at the moment must not come back to a number that another one has got since.
void forgetOthersAt(const db_number_s& number, int kind, const std::string& shape) {
    // Goes over the series of the kind that share the prefix, since they share their marks.
    // Entries of families stay, as their values count families and not positions. Only records
    // that have lost something are written.
    const auto isOther = [&](const auto& entry) {
        return entry.second == number.number && entry.first != shape && !entry.first.starts_with("family");
    };
    for (const auto& [name, id] : seriesRecords()) {
        if (name.kind != kind || name.prefix != number.prefix) continue;
        db_numbering_s record = *db().Get<db_numbering_s>(id);
        if (std::erase_if(record.numbers, isOther)) db().Update(record);
    }
}

}  // namespace

void reassignNumber(const Ids_t& objects, const db_number_s& number, bool theirShapeToo, const numbering::Settings_s& settings) {
    if (objects.empty()) return;
    const int first = objects.front();
    // All given objects must carry the same number and have the same shape, as both are taken from
    // the first one. The old number is copied, because writeNumber below would change what
    // positionOf points to.
    const db_number_s old = *positionOf(first);
    Comparer_c comparer(settings);
    const std::string shape = shapeKey(comparer, first);
    if (old.prefix != number.prefix || old.number != number.number) forgetOthersAt(number, numberingKindOf(first), shape);
    std::set<int> assemblies;  // known by the marks of their parts: with new marks these keep their numbers
    if (const db_numbering_s* found = findSeries(seriesOf(first)); found && theirShapeToo) {
        db_numbering_s record = *found;
        // With theirShapeToo the shape moves with the mark. From 5 to 9, the key of the shape and
        // each other key with the value 5, such as one of an alike shape, get the value 9, so that
        // later objects like these get 9, too. With a mark of another prefix the record keeps its
        // entries.
        if (number.prefix == record.prefix)  // a mark of another series is theirs alone
            for (auto& [key, value] : record.numbers)
                if (key == shape || (value == old.number && old.prefix == record.prefix && !key.starts_with("family")))
                    value = number.number;
        db().Update(record);
        // Has to be asked before the numbers are written: the state of an assembly holds the
        // numbers of its parts, so after writeNumber none of these assemblies would be up to date
        // any more, and the next run would take them for changed.
        for (const int id : objects)
            if (numberingKindOf(id) != ASSEMBLIES)
                std::ranges::copy_if(assembliesAbove(id), std::inserter(assemblies, assemblies.end()), isNumberUpToDate);
    }
    for (const int id : objects) writeNumber(id, number);

    std::map<SeriesName_s, Ids_t> bySeries;
    for (const int id : assemblies) bySeries[seriesOf(id)].push_back(id);
    // The assemblies keep their numbers, but their keys are made from the new marks now. So the
    // entries with these numbers go out first, then each assembly enters its new key and its new
    // state. A key left behind would give the number to an assembly made of parts that bear the
    // old mark.
    for (const auto& [name, ids] : bySeries) {
        db_numbering_s record = *findSeries(name);
        std::unordered_set<int> numbers;
        for (const int id : ids) numbers.insert(positionOf(id)->number);
        std::erase_if(record.numbers,
                      [&](const auto& entry) { return !entry.first.starts_with("family") && numbers.contains(entry.second); });
        for (const int id : ids) {
            record.numbers[textOfHash(comparer.AssemblyKey(id, numberedMark))] = positionOf(id)->number;
            record.seen[id] = stateOf(id);
        }
        writeSeries(record);
    }
    NoteConfirmed({assemblies.begin(), assemblies.end()});
}

void forgetNumbers(const Ids_t& objects) {
    std::map<SeriesName_s, std::unordered_set<int>> gone;
    for (const int id : objects) {
        // The states go with the numbers, so the next run takes these objects for new. What the
        // series knows of shapes stays: with compareNew an object can get the same number back if
        // nothing else has come to bear it by then.
        gone[seriesOf(id)].insert(id);
        writeNumber(id, {});
    }
    for (const auto& [name, ids] : gone) {
        const db_numbering_s* found = findSeries(name);
        if (!found) continue;
        db_numbering_s record = *found;
        record.seen.EraseIf([&](int id) { return ids.contains(id); });
        writeSeries(record);
    }
}

void setFamilyFlags(const SeriesName_s& name, unsigned flags) {
    // No flags and no record is the same as a record without flags, so nothing is inserted just
    // for that. Family numbers themselves are given by the next run, in AddFamily.
    if (!findSeries(name) && !flags) return;
    db_numbering_s record = recordOfSeries(name);
    record.family = flags;
    writeSeries(record);
}

namespace {

void noteSeen(const Ids_t& objects, int state) {
    std::map<SeriesName_s, std::vector<store::IdMap_c::Entry_t>> noted;
    // Only numbers under the prefix of the series are noted. A mark with another prefix was given
    // by the user and is not a number of this series. The entries are gathered first, so that each
    // series is written once and not once for each object.
    for (const int id : objects) {
        const SeriesName_s name = seriesOf(id);
        const db_number_s* number = positionOf(id);
        if (number && number->number && number->prefix == name.prefix) noted[name].emplace_back(id, state);
    }
    for (auto& [name, entries] : noted) {
        db_numbering_s record = recordOfSeries(name);
        record.seen.Put(std::move(entries));
        writeSeries(record);
    }
}

// Keys with "was " pass here, as they do stand for a number that has been given. Those of families
// and of alike shapes don't: the former aren't positions, and the latter repeat a number that has
// a key of its own.
bool isOfShape(const std::string& key) { return !key.starts_with("family ") && !key.starts_with(alikeSign); }

}  // namespace

void noteNumbersOfOthers(const Ids_t& objects) { noteSeen(objects, numberedByOthers); }
bool isNumberOfOthers(int object) {
    const db_number_s* const number = positionOf(object);
    const db_numbering_s* const series = number && number->number ? findSeries(seriesOf(object)) : nullptr;
    const int* const seen = series ? series->seen.Find(object) : nullptr;
    return seen && isByOthers(*seen);
}
// The entry is set to -1 and not removed. NumberOne takes an object without an entry for a new one
// and forgets its old number; with -1 it is a known one that has changed, and the rules for
// changed objects hold.
void noteChangedByOthers(const Ids_t& objects) { noteSeen(objects, -1); }
void noteRemarkedByOthers(const Numbers_t& before) {
    Ids_t remarked;
    // Asks for the state numberedByOthers, so noteNumbersOfOthers has to come first, and the
    // numbers must be stored already. What was P/3 and is P/5 now is noted; what still reads P/3
    // keeps its state. A later run puts the noted ones into "remarked", and Write then doesn't
    // tell of them again.
    for (const auto& [id, was] : before) {
        const db_number_s* const now = positionOf(id);
        const db_numbering_s* const series =
            now && numberedMark(id) != was.prefix + "/" + std::to_string(was.number) ? findSeries(seriesOf(id)) : nullptr;
        const int* const seen = series ? series->seen.Find(id) : nullptr;
        if (seen && *seen == numberedByOthers) remarked.push_back(id);
    }
    noteSeen(remarked, remarkedByOthers);
}

std::vector<KnownNumber_s> numbersWithoutObject(const store::Store_c& model, const std::unordered_set<int>& changed) {
    // Collects the numbers that somebody carries. Objects in "changed" don't count as carriers, so
    // a number that only they have is among the results. Numbers are compared by prefix and not by
    // series, since two series of one prefix share their marks.
    std::map<std::pair<int, std::string>, std::unordered_set<int>> current;  // by kind and prefix
    for (const int type : {DB_PART, DB_REBAR, DB_ASSEMBLY})
        for (const int id : model.Ids(type))
            if (const db_number_s* const number = changed.contains(id) ? nullptr : numberOf(model.Find(id)->record.get()))
                current[{numberingKind(type), number->prefix}].insert(number->number);
    std::vector<KnownNumber_s> known;
    for (const int id : model.Ids(DB_NUMBERING_SERIES)) {
        const auto& series = *model.Get<db_numbering_s>(id);
        const std::unordered_set<int>& seen = current[{series.kind, series.prefix}];
        // A key with a space in it is "was n" here, which no shape can find. Such a number is
        // passed on with an empty shape, so that the receiver knows that it was given, though not
        // for what.
        for (const auto& [key, number] : series.numbers)
            if (isOfShape(key) && !seen.contains(number))
                known.push_back({{series.kind, series.prefix, series.start}, number, key.find(' ') == std::string::npos ? key : ""});
    }
    return known;
}

void learnNumbers(const std::vector<KnownNumber_s>& known, bool areOfOneBasis) {
    std::map<SeriesName_s, std::vector<const KnownNumber_s*>> bySeries;
    for (const KnownNumber_s& one : known) bySeries[one.series].push_back(&one);
    for (const auto& [name, all] : bySeries) {
        db_numbering_s record = recordOfSeries(name);
        std::unordered_set<int> here;
        // Numbers that are known here keep the meaning they have here; only unknown ones are
        // added. The shape comes along only if both sides were numbered under one basis and it has
        // no number here yet. If it has 5 here and comes in with 12, the entry "was 12" is made:
        // 12 isn't given again, and the shape stays at 5.
        for (const auto& [key, number] : record.numbers)
            if (isOfShape(key)) here.insert(number);
        const size_t before = here.size();
        for (const KnownNumber_s* const one : all) {
            if (!here.insert(one->number).second) continue;
            const bool isShapeFree = areOfOneBasis && !one->shape.empty() && !record.numbers.contains(one->shape);
            record.numbers[isShapeFree ? one->shape : "was " + std::to_string(one->number)] = one->number;
        }
        if (here.size() > before) writeSeries(record);
    }
}

void settleNumbers(const std::vector<KnownNumber_s>& settled) {
    std::map<SeriesName_s, std::map<int, std::string>> bySeries;
    // The first shape given for a number holds; a second one for the same number is left out.
    for (const KnownNumber_s& one : settled) bySeries[one.series].emplace(one.number, one.shape);
    for (const auto& [name, shapes] : bySeries) {
        db_numbering_s record = recordOfSeries(name);
        // All former keys of the settled numbers go first, then the new ones come in by ascending
        // number. If the shape had 4 and is settled at 7, it gets 7, and "was 4" keeps 4 from
        // being given again. A previous number of 0 means that the shape was not known.
        std::erase_if(record.numbers,
                      [&shapes](const auto& entry) { return !entry.first.starts_with("family ") && shapes.contains(entry.second); });
        for (const auto& [number, shape] : shapes)
            if (const int before = std::exchange(record.numbers[shape], number); before && before != number)
                record.numbers["was " + std::to_string(before)] = before;
        writeSeries(record);
    }
}

// ---- The run. Keys of numbers: 32 digits of an object's comparison; "family …" and "family n …" for families and their members;
// "was n" for a number that was given under other settings: no shape finds it, and it is not given again; "as " and 32 digits for what is
// alike within the tolerance, though its lengths fall into other cells.

NumberRun_c::Series_s::Series_s(const SeriesName_s& name) : name(name), record(recordOfSeries(name)) {
    // Sorts the keys of the stored record into the tables of the run. "family " has 7 characters:
    // a second space behind them means that a family number and a member's shape follow, as in
    // "family 3 …", which counts for members[3]; without it the entry is a family. Numbers of the
    // "was n" form count for the highest one, too, and that is why they aren't given again.
    for (const auto& [key, number] : record.numbers) {
        if (key.starts_with("family ")) {
            int& highestOne = key.find(' ', 7) == std::string::npos ? families : members[std::atoi(key.c_str() + 7)];
            highestOne = std::max(highestOne, number);
            continue;
        }
        if (key.starts_with(alikeSign)) {
            alike[number].insert(key.substr(alikeSign.size()));
            continue;
        }
        keyOf[number] = key;
        highest = std::max(highest, number);
    }
    // The nearest start above this one among series of the same kind and prefix. With starts at 1,
    // 100 and 500, the series at 1 gets 100 here. It doesn't stop the numbering: NextNumber only
    // reports when it is reached.
    for (const auto& [other, id] : seriesRecords())
        if (other.kind == name.kind && other.prefix == name.prefix && other.start > name.start && (!nextSeries || other.start < nextSeries))
            nextSeries = other.start;
}

NumberRun_c::Series_s& NumberRun_c::SeriesOf(int object) {
    const SeriesName_s name = seriesOf(object);
    // The record is read when a series is first needed. From then on the run works on this copy,
    // so what isNumberUpToDate finds in the store is still the state before the run.
    return series.try_emplace(name, name).first->second;
}

std::string NumberRun_c::MarkOf(int object) const {  // with the numbers of this run
    // Until Write the store has the old numbers. Keys of assemblies must be made with this and not
    // with numberedMark, or they would hold marks that their parts are about to lose.
    const auto found = given.find(object);
    return found == given.end() ? numberedMark(object) : found->second.prefix + "/" + std::to_string(found->second.number);
}

bool NumberRun_c::Number(const Ids_t& objects) {
    // An empty list means the whole model. False is the answer to a cancelled run: the rest of the
    // kinds is left out, and since nothing but memory has been changed so far, the model is as it
    // was unless Write is called.
    learned = metaText(learnedKinds);
    if (objects.empty()) {
        all = static_cast<int>(db().Count(DB_PART) + db().Count(DB_REBAR) + db().Count(DB_ASSEMBLY));
        return NumberKind(PARTS, objectsOfKind(PARTS)) && NumberKind(BARS, objectsOfKind(BARS)) &&
               NumberKind(ASSEMBLIES, objectsOfKind(ASSEMBLIES));
    }
    all = static_cast<int>(objects.size());
    for (const int kind : {PARTS, BARS, ASSEMBLIES}) {  // assemblies need the numbers of their parts
        Ids_t some;
        std::ranges::copy_if(objects, std::back_inserter(some), [&](int id) { return numberingKindOf(id) == kind; });
        // Under other settings all numbers of a kind must be looked at, so those that are up to
        // date join the chosen ones. What is not up to date and not chosen stays as it is, for the
        // user hasn't asked for it. The total for the progress grows by those that were added.
        if (isRebased) {  // no number may stay that tells less than the settings ask for
            const std::unordered_set<int> chosen(some.begin(), some.end());
            std::ranges::copy_if(objectsOfKind(kind), std::back_inserter(some),
                                 [&](int id) { return !chosen.contains(id) && isNumberUpToDate(id); });
            all += static_cast<int>(some.size() - chosen.size());
        }
        if (!NumberKind(kind, std::move(some))) return false;
    }
    return true;
}

void NumberRun_c::ForgetKeys(int kind) {
    for (const auto& [name, id] : seriesRecords()) {
        if (name.kind != kind) continue;
        Series_s& one = series.try_emplace(name, name).first->second;
        std::erase_if(one.record.numbers, [](const auto& entry) { return !entry.first.starts_with("family "); });
        // NumberOne still needs the former meaning, to tell whether a number that stays has come
        // to stand for something else. The keys themselves are of no use under new settings: each
        // number goes on as "was n", so that it can stay with its objects but isn't found by a
        // shape. Family entries keep their numbers.
        one.formerKeyOf = one.keyOf;
        one.alike.clear();
        for (auto& [number, key] : one.keyOf) {
            key = "was " + std::to_string(number);
            one.record.numbers[key] = number;
        }
        for (auto& [object, state] : one.record.seen)
            if (!isByOthers(state)) state = -1;  // until it is looked at
    }
}

// A mark that users gave with another prefix holds under new settings, too, while all that carry it still look the same.
void NumberRun_c::KeepMarksOfUsers(const std::unordered_set<int>& unchanged) {
    const std::string &before = Basis_s::Stored().others, now = settings.useStandardParts ? StandardParts_c::Version() : "";
    // The text of the stored basis shows whether standard parts were used when the marks were
    // given. If they were, and are gone or in another version now, a mark with a foreign prefix
    // may come from them and not from the user, so none is kept.
    const bool hadStandardParts = before.find(".db1 ") != std::string::npos;
    if (hadStandardParts && (now.empty() || before.find(now) == std::string::npos)) return;  // it may be the mark of one of these
    std::map<std::pair<std::string, int>, Ids_t> carriers;
    const auto markOf = [](int id) { return std::pair(positionOf(id)->prefix, positionOf(id)->number); };
    // The first pass notes marks whose prefix isn't that of the object's series, the second
    // collects all unchanged objects that bear them, also those for which the prefix is their own.
    // Only if all of these have one key under the new settings may the mark stay, otherwise it
    // would stand for different things.
    for (const int id : unchanged)
        if (positionOf(id)->prefix != seriesOf(id).prefix) carriers[markOf(id)];
    if (carriers.empty()) return;
    for (const int id : unchanged)
        if (const auto mark = carriers.find(markOf(id)); mark != carriers.end()) mark->second.push_back(id);
    for (const auto& [mark, ids] : carriers) {
        const auto keyOf = [this](int id) { return shapeKey(comparer, id, [this](int member) { return MarkOf(member); }); };
        const std::string key = keyOf(ids.front());
        if (std::ranges::all_of(ids, [&](int id) { return keyOf(id) == key; })) keptMarks.insert(ids.begin(), ids.end());
    }
}

// Models of before know reinforced and round objects by how they were drawn. There each number that is up to date goes over to the shape of
// those that carry it, so that marks stay and later ones of that shape get the same.
void NumberRun_c::LearnShapes(int kind, bool (*isConcerned)(int object)) {
    Renamed_t renamed;
    store::Walk(db(), objectsOfKind(kind), [&](int id) {
        // For each former key, the first object that is up to date gives the new one. Objects that
        // have been reshaped can't speak for their number, nor can those with a mark of another
        // prefix. An assembly with a part rebuilt in this run is left out as well: its key would
        // describe what it has become and not what the number was given for.
        const db_number_s* number = positionOf(id);
        if (!number->number || reshaped.contains(id) || !isConcerned(id)) return;
        Series_s& one = SeriesOf(id);
        const auto meaning = one.keyOf.find(number->number);
        if (number->prefix != one.name.prefix || meaning == one.keyOf.end() || meaning->second.starts_with("was ")) return;
        if (renamed[&one].contains(meaning->second) || !isNumberUpToDate(id)) return;
        const auto isRebuilt = [&](int member) { return rebuilt.contains(member); };
        if (kind == ASSEMBLIES && (std::ranges::any_of(membersOf(id), isRebuilt) || std::ranges::any_of(membersBelow(id), isRebuilt)))
            return;
        renamed[&one][meaning->second] = shapeKey(comparer, id, [this](int member) { return MarkOf(member); });
    });
    // Comes after the walk, because the walk looks up the old keys and would miss them once the
    // first ones had new names.
    Rename(renamed);
}

// They also know a sheet of 1.25 as one of 1.3, and what has a camber as what has none. A number that both carry stays with the latter.
void NumberRun_c::LearnDetail(const std::function<std::string(const db_part_s&)>& detail,
                              const std::function<std::string(const std::string& detail)>& ofBefore) {
    // Sorted by number first and then by the detail that was not told apart before, so one entry
    // shows all variants that share a number.
    std::map<std::pair<Series_s*, int>, std::map<std::string, Ids_t>> carriers;
    store::Walk(db(), objectsOfKind(PARTS), [&](int id) {
        const auto* part = db().Get<db_part_s>(id);
        if (part->number.number && part->number.prefix == part->partNumber.prefix)
            carriers[{&SeriesOf(id), part->number.number}][detail(*part)].push_back(id);
    });
    Renamed_t renamed;
    for (const auto& [mark, byDetail] : carriers) {
        const auto& [one, number] = mark;
        // Say parts of 1.25 and of 1.3 share a number, and both were known as 1.3. Then those of
        // 1.3 own it and those of 1.25 are reshaped, so that this run numbers them again. If there
        // are only some of 1.25, they own the number, and its key is made anew from one of them,
        // so the mark stays. Without an owner that is up to date the key is left alone.
        const std::string before = ofBefore(byDetail.begin()->first);
        const auto known = byDetail.find(before), owner = known == byDetail.end() ? byDetail.begin() : known;
        for (const auto& [own, ids] : byDetail)
            if (own != owner->first && ofBefore(own) == before)
                for (const int id : ids) Reshape(id);
        const auto first = std::ranges::find_if(owner->second, isNumberUpToDate);
        if (owner->first == before || first == owner->second.end()) continue;
        if (const auto meaning = one->keyOf.find(number); meaning != one->keyOf.end() && !meaning->second.starts_with("was "))
            renamed[one][meaning->second] = shapeKey(comparer, *first);
    }
    Rename(renamed);
}

// They know holes only within the tolerance. A number that parts with different drills carry stays with the oldest of them.
void NumberRun_c::PartDrills() {
    std::map<std::pair<Series_s*, int>, std::string> holes;
    store::Walk(db(), objectsOfKind(PARTS), [&](int id) {
        const auto* part = db().Get<db_part_s>(id);
        if (!part->number.number || part->number.prefix != part->partNumber.prefix || !isNumberUpToDate(id)) return;
        const std::string sizes = HoleSizesOf(id);
        // The first part met with a number settles which holes it stands for. Each further one
        // with other holes is reshaped, and so gets looked at even though its state is the same.
        // Parts that aren't up to date don't take part, as the run looks at them anyway.
        if (holes.try_emplace({&SeriesOf(id), part->number.number}, sizes).first->second != sizes) Reshape(id);
    });
}

void NumberRun_c::Rename(const Renamed_t& renamed) {
    for (const auto& [one, keys] : renamed) {
        std::map<std::string, int> numbers;
        for (const auto& [key, number] : one->record.numbers) {
            const bool isMember = key.starts_with("family ");
            // In the key of a family member the shape comes after the last space; only that piece
            // is exchanged, and the words before it stay. In all other keys the whole text is
            // looked up.
            const size_t shape = isMember ? key.rfind(' ') + 1 : 0;
            const auto now = keys.find(key.substr(shape));
            const std::string name = now == keys.end() ? key : key.substr(0, shape) + now->second;
            // Two former shapes can become one. If A had 3 and B had 8, and both are C now, C gets
            // 3, and 8 goes on as "was 8": its carriers keep it as long as they don't change, and
            // it isn't given to others. keyOf is set along with it, as both tables must tell the
            // same.
            const auto [entry, isNew] = numbers.try_emplace(name, number);
            if (isMember || (isNew && name == key)) continue;
            // Equal ones may have had several numbers: the lowest goes on, the others stay where they are.
            const int other = std::max(entry->second, number);
            if (!isNew) {
                numbers["was " + std::to_string(other)] = other;
                one->keyOf[other] = "was " + std::to_string(other);
            }
            entry->second = std::min(entry->second, number);
            one->keyOf[entry->second] = name;
        }
        one->record.numbers = std::move(numbers);
    }
}

// The state of a part doesn't tell what its profile looks like. If that has changed, the part is no longer what its number stands for.
void NumberRun_c::LookAtSection(int id) {
    if (sections.HasChanged(db().Get<db_part_s>(id)->profile)) Reshape(id);
}

void NumberRun_c::LookAtBodies() {  // that are cut out of parts or added to them
    for (const int type : {DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT})
        store::Walk(db(), db().Ids(type), [&](int id) {
            const auto* body = db().Get<db_part_s>(id);
            if (!sections.HasChanged(body->profile)) return;
            // A body can be part of another body, so the way up goes on until a part is found. At
            // most ten steps are taken, which also ends a ring. Several bodies may lead to one
            // part, which does no harm, as it is only marked.
            for (int depth = 0; body && body->type != DB_PART && depth < 10; ++depth) body = db().Get<db_part_s>(body->part);
            if (body && body->type == DB_PART) Reshape(body->id);
        });
}

void NumberRun_c::Reshape(int id) {
    // Both notes are needed: "reshaped" brings the part back if it counts as settled, and -1 keeps
    // IsUnchanged from finding its state equal. Without an entry nothing is set, since the object
    // is new then. States of others stay, so that NumberOne still sees whose number it is.
    reshaped.insert(id);
    store::IdMap_c& seen = SeriesOf(id).record.seen;
    if (const int* state = seen.Find(id); state && !isByOthers(*state)) seen[id] = -1;  // until it is looked at
}

bool NumberRun_c::IsUnchanged(int id, int kind, int state) {
    const int* before = SeriesOf(id).record.seen.Find(id);
    if (!before || !positionOf(id)->number) return false;
    // When the settings are new, the stored state was worked out under the former ones, so it is
    // compared with a state that isn't made with the basis of this run. Otherwise all objects
    // would seem changed merely because the settings are.
    if (*before != (isRebased ? stateOf(id) : state) && !isStateOfBefore(id, *before)) return false;
    const auto isModified = [&](int member) { return modified.contains(member); };
    // The state of an assembly is worked out from stored numbers, which don't show yet what this
    // run has given to its parts. So an assembly counts as changed as soon as one of its members,
    // on any level, is among the modified ones.
    return kind != ASSEMBLIES || modified.empty() ||
           (std::ranges::none_of(membersOf(id), isModified) && std::ranges::none_of(membersBelow(id), isModified));
}

bool NumberRun_c::NumberKind(int kind, Ids_t objects) {
    // With new settings the kind must be gone through even without objects, since ForgetKeys has
    // to take the old keys out of its series.
    if (objects.empty() && !isRebased) return true;
    const bool anew = IsAnew();
    const Ids_t held = anew ? Held(objects) : Ids_t();
    if (anew) {
        for (const auto& [name, id] : seriesRecords())
            if (name.kind == kind) {
                Series_s& one = series.try_emplace(name, name).first->second;
                // Only the copies of the run are emptied, so that all series begin at their start
                // again. Held has been asked before, and what it found is taken out of the
                // objects: those keep their numbers and are entered by Hold.
                one.record.numbers.clear();
                one.record.seen.clear();
                one.keyOf.clear();
                one.alike.clear();
                one.members.clear();
                one.highest = one.families = 0;
            }
        // The answers aren't used here, as all parts are numbered anyway. The question is asked
        // for what "sections" notes of the profiles, which Write stores for later runs.
        if (kind == PARTS) store::Walk(db(), objects, [&](int id) { sections.HasChanged(db().Get<db_part_s>(id)->profile); });
        if (!held.empty()) std::erase_if(objects, [&](int id) { return std::ranges::binary_search(held, id); });
    } else {
        // Has to come before the walk: CountInSeries counts only for prefixes that are entered as
        // crowded.
        NoteCrowded(kind);
        const std::string* prefix = nullptr;  // neighbours mostly have the same
        std::unordered_map<int, int>* numbers = nullptr;
        // Goes over all objects of the kind and not just the chosen ones. A number is free only
        // when nobody in the model has it, so IsFree and the counts in "carried" need every
        // carrier, also those that this run doesn't touch.
        store::Walk(db(), objectsOfKind(kind), [&](int id) {
            if (kind == PARTS) LookAtSection(id);  // also of those that get their first number now
            const db_number_s* number = positionOf(id);
            if (!number->number) return;
            if (!prefix || *prefix != number->prefix) {
                const auto entry = carried.try_emplace({kind, number->prefix}).first;
                prefix = &entry->first.second;
                numbers = &entry->second;
            }
            ++(*numbers)[number->number];
            if (!crowded.empty() && number->prefix == seriesOf(id).prefix && SeriesOf(id).record.seen.Find(id))
                CountInSeries(seriesOf(id), number->number, 1);
        });
    }
    if (kind == PARTS) LookAtBodies();
    // The pattern of all such steps below: if the sign is missing and the model has something that
    // it concerns, the keys are converted and the sign is added. With all numbers new or new
    // settings, the sign alone is added, since the keys are made in the present way then. While
    // there is nothing of the kind, the question stays open for a later run.
    if (kind == PARTS && learned.find('s') == std::string::npos && sections.AnyProfile(isThinSheet)) {
        if (!anew && !isRebased)
            LearnDetail([this](const db_part_s& part) { return comparer.ProfileName(part.profile); },
                        [](const std::string& profile) { return ::catalogs::ProfileNameForNumbers(profile, true); });
        learned += 's';
    }
    const auto hasCamber = [](int id) { return !CamberOfStraight(*db().Get<db_part_s>(id)).empty(); };
    if (kind == PARTS && learned.find('c') == std::string::npos && std::ranges::any_of(objects, hasCamber)) {
        if (!anew && !isRebased) LearnDetail(CamberOfStraight, [](const std::string&) { return std::string(); });
        learned += 'c';
    }

    constexpr std::string_view signs[] = {"t0rh", "d1afe", "b2ml"};  // by kind: who knows the first knows what the others stand for, too
    // If the first sign is missing, LearnShapes below goes over all objects of the kind, and the
    // whole string is added. For assemblies that is "d1afe", so the narrower steps for '1', 'a',
    // 'f' and 'e' are skipped, as their conversion is part of the general one.
    const bool isToLearn = learned.find(signs[kind][0]) == std::string::npos;
    // Must come before the settled objects are put aside, because the parts that it reshapes have
    // to be taken back from among them.
    if (isToLearn && kind == PARTS && settings.holes && !anew && !isRebased) PartDrills();

    if (!anew && !settings.full && !isRebased) {
        Ids_t known = takeSettled(objects, basis);
        std::unordered_set<int> affected;
        if (kind == PARTS) affected = reshaped;
        if (kind == ASSEMBLIES)
            for (const int id : modified) std::ranges::copy(assembliesAbove(id), std::inserter(affected, affected.end()));
        // Settled objects need no look at their state, unless this run has found a reason: a
        // reshaped part, or for assemblies a member that was modified. Those go back to the
        // objects, the others straight to the ones that Write settles again. Afterwards the list
        // is sorted, since what was put back stands at its end.
        for (const int id : known) (affected.contains(id) ? objects : passed).push_back(id);
        if (!affected.empty()) std::ranges::sort(objects);
    }
    std::unordered_map<int, int> states;
    std::unordered_set<int> unchanged;
    Ids_t open;  // those that aren't up to date
    store::Walk(db(), objects, [&](int id) {
        const int now = stateOf(id, basis);
        // Has to be found out before ForgetKeys sets the states to -1, after which nothing would
        // look unchanged. A bar or an assembly that only fits a state of before counts as
        // unchanged, but it isn't passed: it stays open, so that Write stores its present state.
        const bool isAsBefore = IsUnchanged(id, kind, now);
        const bool isKnown = isAsBefore && (kind == PARTS || *SeriesOf(id).record.seen.Find(id) == now);
        if (isKnown && !settings.full && !isRebased) return Pass(id);
        states[id] = now;
        if (isAsBefore) unchanged.insert(id);
        open.push_back(id);
    });
    objects = std::move(open);
    if (isToLearn && !objects.empty()) {
        if (!anew && !isRebased) LearnShapes(kind, [](int) { return true; });
        learned += signs[kind];
    }
    if (const char sign = static_cast<char>('0' + kind);
        learned.find(sign) == std::string::npos && db().Count(DB_REBAR) && std::ranges::any_of(objects, isReinforced)) {
        if (!anew && !isRebased) LearnShapes(kind, isReinforced);
        learned += sign;
    }
    if (const char sign = kind == PARTS ? 'r' : 'a'; kind != BARS && learned.find(sign) == std::string::npos &&
                                                     sections.AnyProfile(isRoundProfile) && std::ranges::any_of(objects, isRound)) {
        if (!anew && !isRebased) LearnShapes(kind, isRound);
        learned += sign;
    }
    if (const char sign = kind == PARTS ? 'h' : 'f';
        kind != BARS && learned.find(sign) == std::string::npos && std::ranges::any_of(objects, isDrilledOrRound)) {
        if (!anew && !isRebased) LearnShapes(kind, isDrilledOrRound);
        learned += sign;
    }
    if (kind == ASSEMBLIES && learned.find('e') == std::string::npos && std::ranges::any_of(objects, hasOtherLikeMain)) {
        if (!anew && !isRebased) LearnShapes(kind, hasOtherLikeMain);
        learned += 'e';
    }
    if (kind == BARS && learned.find('m') == std::string::npos && std::ranges::any_of(objects, HasOpenings)) {
        if (!anew && !isRebased) LearnShapes(kind, HasOpenings);
        learned += 'm';
    }
    if (kind == BARS && learned.find('l') == std::string::npos && std::ranges::any_of(objects, IsStraightBar)) {
        if (!anew && !isRebased) LearnShapes(kind, IsStraightBar);
        learned += 'l';
    }
    if (isRebased) {
        // The order matters: KeepMarksOfUsers makes its keys under the new settings, and
        // LearnShapes, which needs the old keys, has nothing to do in such a run.
        ForgetKeys(kind);
        KeepMarksOfUsers(unchanged);
    }
    // Before any other object gets its number, so that those of locked ones count as carried and
    // NextNumber steps over them.
    for (const int id : held) Hold(id, kind);
    // Only now, as it needs the parts whose shapes have changed under their marks, and these are
    // known when their own kinds are through. It must also come before the first assembly is
    // numbered.
    if (kind == ASSEMBLIES) NoteGoneAssemblies();
    // Both partitions are stable, so the order chosen by the user holds within each group. In the
    // end, what has its number from others comes first, then with new settings what is unchanged,
    // and then the rest, which takes the numbers that are left.
    Sort(objects);
    if (isRebased) std::ranges::stable_partition(objects, [&](int id) { return unchanged.contains(id); });  // they keep their numbers
    std::ranges::stable_partition(objects, [&](int id) {  // so that others like them get the same
        const int* const seen = SeriesOf(id).record.seen.Find(id);
        return seen && isByOthers(*seen);
    });
    changed.clear();
    left.clear();
    // Lists, for each mark, the objects that have it and have changed. Compared with the count in
    // "carried", that tells whether all of its carriers have changed or some still stand for the
    // old shape. It holds for one kind at a time.
    for (const int id : objects)
        if (const db_number_s& number = *positionOf(id); number.number && !unchanged.contains(id))
            changed[{number.prefix, number.number}].objects.push_back(id);
    // Objects whose number this run may still alter. FindNumbers leaves them out, since nobody
    // should be compared with an object that is about to lose its number; each leaves the set once
    // it has been decided.
    awaiting.clear();
    std::ranges::copy_if(objects, std::inserter(awaiting, awaiting.end()), [&](int id) { return isRebased || !unchanged.contains(id); });
    for (const int id : objects) {
        // Asked before each 64th object, so that a costly question doesn't slow the run down.
        if (cancelled && done % 64 == 0 && cancelled()) return false;
        NumberOne(id, kind, unchanged.contains(id));
        awaiting.erase(id);
        // If the table of alike shapes has been built, the object joins it with its new number, so
        // that later ones can be compared with it. If it hasn't, FindNumbers will take the object
        // in when it builds the table.
        if (Series_s& one = SeriesOf(id); one.numbers) {
            const auto found = given.find(id);
            const db_number_s& number = found == given.end() ? *positionOf(id) : found->second;
            if (number.number && number.prefix == one.name.prefix) one.numbers->Add(id, number.number);
        }
        // "rebuilt" is what has another shape or no known one, "modified" is also what has merely
        // got another number. LearnShapes asks for the first, IsUnchanged for the second, because
        // a new mark on a part is enough to change the assembly above it.
        if (kind != ASSEMBLIES && !unchanged.contains(id)) rebuilt.insert(id);
        if (kind != ASSEMBLIES && (!unchanged.contains(id) || given.contains(id))) modified.insert(id);
        // The state of an assembly holds the numbers of its parts, and these aren't stored yet. 0
        // tells Write to work the state out after it has stored them.
        looked.emplace_back(id, kind == ASSEMBLIES ? 0 : states[id]);
        if (++done % 1000 == 0 && progress) progress(done, all);
    }
    return true;
}

// What is locked bears its mark already. As long as it is what that was given for, it keeps it when all others get new ones.
Ids_t NumberRun_c::Held(const Ids_t& objects) {
    Ids_t held;
    // A lock alone is not enough: the object and all its members must be up to date. If one isn't,
    // the number no longer tells what it was given for, and the object is treated like the others.
    // The list is sorted because NumberKind looks things up in it by binary search.
    std::ranges::copy_if(objects, std::back_inserter(held),
                         [](int id) { return lockOfMark(id) && isNumberUpToDate(id) && areMembersUpToDate(id); });
    std::ranges::sort(held);
    return held;
}

void NumberRun_c::Hold(int id, int kind) {
    productmodel::RefuseLocked(lockOfMark(id));
    Series_s& one = SeriesOf(id);
    const db_number_s& number = *positionOf(id);
    ++carried[{kind, number.prefix}][number.number];
    looked.emplace_back(id, kind == ASSEMBLIES ? 0 : stateOf(id, basis));
    // Such a mark counts as carried, so that nobody else gets it, but it says nothing about the
    // shapes of this series and is not entered there.
    if (number.prefix != one.name.prefix) return;  // one that the user gave it
    const std::string key = shapeKey(comparer, id, [this](int member) { return MarkOf(member); });
    // emplace leaves an entry alone that an earlier held object has made, so the first one settles
    // what a number or a shape stands for. The highest number isn't raised; NextNumber passes over
    // held numbers because "carried" has them.
    one.record.numbers.emplace(key, number.number);
    one.keyOf.emplace(number.number, key);
    if (!one.record.family || !number.family) return;
    one.record.numbers.emplace("family " + textOfHash(hashOf(familyText(id, one.record.family))), number.family);
    one.record.numbers.emplace("family " + std::to_string(number.family) + " " + key, number.familyNumber);
    // The counters are raised to what is held. With a held family 4 and a counter at 2, the
    // counter goes to 4, and the next new family is 5 and doesn't run into it.
    one.families = std::max(one.families, number.family);
    one.members[number.family] = std::max(one.members[number.family], number.familyNumber);
}

void NumberRun_c::Pass(int id) {
    const auto* assembly = db().Get<db_assembly_s>(id);
    const bool isTold = assembly ? assembly->kind == ASSEMBLY_STEEL : db().Find(id)->type == DB_PART;
    if (isTold) passed.push_back(id);  // bars and cast units depend on catalogs, too, and nobody tells of a change there
}

void NumberRun_c::CountNumbersOfOthers(int kind) {
    // Done once for each kind, when the first such object comes up. The stored records are read
    // and not those of the run, since NumberOne sets the states to -1 there as it goes along. From
    // then on NumberOne takes one off for each object that it has looked at.
    if (!countedByOthers.insert(kind).second) return;
    for (const auto& [name, series] : seriesRecords())
        if (name.kind == kind)
            for (const auto& [id, state] : db().Get<db_numbering_s>(series)->seen)
                if (const db_number_s* number = isByOthers(state) ? positionOf(id) : nullptr)
                    ++byOthers[{kind, number->prefix}][number->number];
}

// Nobody who shares the model wants to see a mark change because somebody else has read the part in. It does so only when an equal part has
// another number here, or a different one the same.
bool NumberRun_c::MayKeepNumberOfOthers(Series_s& one, int number, const std::string& key) {
    const std::pair<int, std::string> name{one.name.kind, one.name.prefix};
    // More carriers than those with numbers from others means that something of our own has the
    // number. With 3 carriers, of which 2 are from others, it is taken.
    const auto isTaken = [&](int any) { return carried[name][any] > byOthers[name][any]; };
    if (const auto meaning = one.keyOf.find(number); meaning != one.keyOf.end() && meaning->second == key) return true;
    const auto isStillCarried = [&](int any) {  // by what hasn't changed since it got that, or keeps it in this run
        if (const auto fresh = one.fresh.find(key); fresh != one.fresh.end() && fresh->second == any) return true;
        const auto open = changed.find({one.name.prefix, any});
        // Takes off those that have changed and still have the number. If 3 of 4 carriers had
        // changed and 1 of these has left, the count is 3 and the open ones are 2, so one
        // unchanged object still stands for the number.
        return carried[name][any] > (open == changed.end() ? 0 : std::ssize(open->second.objects) - open->second.gone);
    };
    const auto equal = one.record.numbers.find(key);
    // No if the number is taken here by another shape. Also no if the shape has a number here that
    // is still in use and new objects are to be compared: then the object joins that one.
    if (isTaken(number) || (equal != one.record.numbers.end() && settings.compareNew && isStillCarried(equal->second))) return false;
    if (equal != one.record.numbers.end()) {  // only what has changed may have that one still
        // The shape now moves to the number from others, and the one it had here loses its
        // meaning. "left" remembers that, so that those still carrying it are told of as changed.
        // This alters the series, so the question isn't to be asked just for information.
        one.keyOf.erase(equal->second);
        left.emplace(one.name.prefix, equal->second);
    }
    return true;
}

// A number goes on with those that carry it when all of them have changed alike. Asked before the first of them gets another one.
bool NumberRun_c::HaveChangedAlike(const db_number_s& number, int carriers) {
    Changed_s& those = changed[{number.prefix, number.number}];
    if (!those.areAlike) {
        const auto keyOf = [this](int id) { return shapeKey(comparer, id, [this](int member) { return MarkOf(member); }); };
        const Ids_t& all = those.objects;
        // All carriers must be among the changed ones. If 3 have the mark and only 2 have changed,
        // the third still stands for the old shape, so the answer is no and the two have to leave.
        // With a single carrier no key is needed.
        const bool isWhole = std::ssize(all) >= carriers;
        const std::string first = isWhole && carriers > 1 ? keyOf(all[0]) : std::string();
        const auto isLikeFirst = [&](int id) {
            return keyOf(id) == first || comparer.AreAlike(all[0], id, [this](int member) { return MarkOf(member); });
        };
        // The answer is kept for the whole group. The counts change as soon as the first object
        // gets another number, and the later ones must be treated like the first.
        those.areAlike = isWhole && std::all_of(all.begin() + 1, all.end(), isLikeFirst);
    }
    return *those.areAlike;
}

void NumberRun_c::NoteGoneAssemblies() {
    if (changedUnderMark.empty()) return;
    gone.BeginChange();
    for (const int id : changedUnderMark) gone.NoteChanged(MarkOf(id));
    for (const auto& [name, id] : seriesRecords()) {
        if (name.kind != ASSEMBLIES) continue;
        std::unordered_map<int, int>& carriers = carried[{ASSEMBLIES, name.prefix}];
        // Reads the stored shapes, that is what the numbers stood for before this run, and tells
        // for each whether some assembly still has it. Entries that aren't a shape of their own
        // are left out.
        for (const auto& [key, number] : db().Get<db_numbering_s>(id)->numbers) {
            if (key.starts_with("family ") || key.starts_with("was ") || key.starts_with(alikeSign)) continue;
            const std::string text = name.prefix + "/" + std::to_string(number);
            carriers[number] > 0 ? gone.NoteCarried(text) : gone.NoteGone(text);
        }
    }
}

// Its parts have other shapes under their marks now, and nothing that has the number is still made of these.
bool NumberRun_c::IsOnlyOfOthers(const db_number_s& number, int assembly, const std::string& key) {
    // The marks of the members can read as before although the parts under them are different now,
    // and then the key of an assembly reads as before, too. The tests go from cheap to costly: all
    // who had the number have changed, this assembly has such a member, and none of the former
    // carriers has this key or is alike. Only then does the number belong to something that is
    // gone.
    const auto had = changed.find({number.prefix, number.number});
    if (changedUnderMark.empty() || !db().Get<db_assembly_s>(assembly) || had == changed.end()) return false;
    if (std::ssize(had->second.objects) < carried[{ASSEMBLIES, number.prefix}][number.number]) return false;
    const auto hasChanged = [this](int member) { return changedUnderMark.contains(member); };
    if (std::ranges::none_of(membersOf(assembly), hasChanged) && std::ranges::none_of(membersBelow(assembly), hasChanged)) return false;
    const auto markOf = [this](int member) { return MarkOf(member); };
    return std::ranges::none_of(had->second.objects,
                                [&](int id) { return shapeKey(comparer, id, markOf) == key || comparer.AreAlike(assembly, id, markOf); });
}

bool NumberRun_c::HeldOtherParts(const std::string& number, int assembly) const {
    // The counterpart of IsOnlyOfOthers for numbers that no assembly carries at the moment: there
    // are no carriers to compare with, so what was noted of the marks of their members decides.
    const auto isOther = [&](int member) { return gone.HeldAnother(number, MarkOf(member)); };
    return gone.IsAnyGone() && db().Get<db_assembly_s>(assembly) &&
           (std::ranges::any_of(membersOf(assembly), isOther) || std::ranges::any_of(membersBelow(assembly), isOther));
}

// What differs by hundredths may have another key than what its number was given for. Answers the key by which the series knows the object.
std::string NumberRun_c::KnownAs(Series_s& one, int id, const std::string& key, int old, bool isNew, bool isUnchanged) {
    // A number is for the object if its key is the same or if the key was noted as alike. If that
    // is true of its present number, the object is known by the key of that number and nothing
    // needs to be searched.
    const auto isFor = [&](int number) {
        const auto meaning = one.keyOf.find(number);
        return meaning != one.keyOf.end() && (meaning->second == key || (one.alike.contains(number) && one.alike[number].contains(key)));
    };
    if (old && (isUnchanged || !settings.compareModified) && isFor(old)) return one.keyOf[old];
    const auto equal = one.record.numbers.find(key);
    if (equal != one.record.numbers.end() && !one.alike.contains(equal->second)) return key;

    // These settle which numbers the search may answer. An unchanged object may move only if the
    // tolerances are other ones now. Its own number is open as long as it may stay; those of
    // others are open if equal ones are to be joined, or if the number was given to its shape in
    // this very run.
    const bool mayMove = !isUnchanged || (isRebased && !basis.HasSameTolerances(Basis_s::Stored()));
    const bool mayJoin = mayMove && (isNew ? settings.compareNew : settings.compareModified);
    const bool mayStay = !mayMove || isNew || settings.compareModified || settings.keepModified;
    const auto isOpen = [&](int number) {
        const auto meaning = one.keyOf.find(number);
        return meaning != one.keyOf.end() && ((number == old && mayStay) || mayJoin || (mayMove && one.fresh.contains(meaning->second)));
    };
    if (!one.numbers) FindNumbers(one.name.kind);
    if (const int number = one.numbers->Find(comparer, id, old, isOpen)) return one.keyOf[number];
    // Nothing alike was found. The key can be used if it is unknown or nobody carries its number.
    // Otherwise the object has the same rounded values but lies too far from the others, and needs
    // a name of its own: the key with "~2" behind it, or "~3" if that exists.
    if (equal == one.record.numbers.end() || carried[{one.name.kind, one.name.prefix}][equal->second] == 0) return key;
    std::string another;  // in the same cells, but too far from others with that number
    for (int n = 2; another.empty() || one.record.numbers.contains(another); ++n) another = key + "~" + std::to_string(n);
    return another;
}

void NumberRun_c::FindNumbers(int kind) {  // of all series, as one look at the objects is enough
    const auto markOf = [this](int member) { return MarkOf(member); };
    for (const int id : objectsOfKind(kind)) {
        Series_s& one = SeriesOf(id);
        // Each series with an object of the kind gets its table here, even if the object itself
        // isn't added, so that the table isn't built a second time. When only some objects are to
        // be numbered, the others count only if they are up to date; what has changed since may
        // not look like its number any more.
        if (!one.numbers) one.numbers = std::make_unique<AlikeNumbers_c>(settings, markOf);
        const auto found = given.find(id);
        const db_number_s& number = found == given.end() ? *positionOf(id) : found->second;
        if (!number.number || number.prefix != one.name.prefix || awaiting.contains(id)) continue;
        if (!settings.objectsGiven || isNumberUpToDate(id)) one.numbers->Add(id, number.number);
    }
}

void NumberRun_c::NoteAlike(Series_s& one, int number, const std::string& key) {
    // The table and the record must tell the same: the table answers questions in this run, the
    // record carries them to the next one.
    one.alike[number].insert(key);
    one.record.numbers[std::string(alikeSign) + key] = number;
}

void NumberRun_c::ForgetAlike(Series_s& one, int number) {
    const auto keys = one.alike.find(number);
    if (keys == one.alike.end()) return;
    for (const std::string& key : keys->second) one.record.numbers.erase(std::string(alikeSign) + key);
    one.alike.erase(keys);
}

void NumberRun_c::NumberOne(int id, int kind, bool isUnchanged) {
    Series_s& one = SeriesOf(id);
    // A copy of what the store has. An object is new without a number, with one of another prefix
    // or without an entry in its series. The old number also counts as none if it belongs to a
    // standard part, so that an object which isn't one has to leave it.
    const db_number_s stored = *positionOf(id);
    std::unordered_map<int, int>& carriers = carried[{kind, one.name.prefix}];
    const bool isNew = stored.number == 0 || stored.prefix != one.name.prefix || !one.record.seen.Find(id);
    std::string key = shapeKey(comparer, id, [this](int member) { return MarkOf(member); });
    const int old = isNew || IsOfStandardPart(one.name, stored.number) ? 0 : stored.number;
    const int seen = old ? *one.record.seen.Find(id) : 0;
    const bool isByOthers = ::model::isByOthers(seen);
    if (isByOthers) CountNumbersOfOthers(kind);
    if (seen == remarkedByOthers) remarked.insert(id);
    // From here on "drawn" is the exact shape and "key" the one by which the series knows it. They
    // differ when the object is alike to others within the tolerance, or when KnownAs had to make
    // a name of its own.
    const std::string drawn = std::exchange(key, KnownAs(one, id, key, old, isNew || isByOthers, isUnchanged));
    // MayKeepNumberOfOthers comes first in the condition because it also frees the shape from its
    // former number; it must run even if all numbers of others are kept anyway.
    const bool isKept = isByOthers && (MayKeepNumberOfOthers(one, old, key) || keepsNumbersOfOthers);
    if (isByOthers) {
        --byOthers[{kind, one.name.prefix}][old];
        one.record.seen[id] = -1;
    }

    const db_number_s* standard = kind == PARTS ? standards->Find(drawn) : nullptr;
    if (kind == PARTS && !standard && !standards->IsEmpty())
        standard = standards->Find(textOfHash(comparer.PartKey(id, true)));  // their model may be one of before
    // Standard parts go before all other rules and bring their whole mark with prefix and family.
    // The object leaves its old number, and the new one isn't counted, as IsFree refuses the
    // numbers of standard parts by itself.
    if (standard) {
        if (old) --carriers[old];
        if (!same(stored, *standard)) given[id] = *standard;
        return;
    }
    if (isUnchanged && stored.prefix != one.name.prefix && (!isRebased || keptMarks.contains(id))) return;  // the user gave it its own mark

    int number = 0;
    // A shape that is known but unused can have lost its number: to a standard part, to something
    // whose mark reads the same, or to another series with this prefix. Then its entry is dropped
    // altogether, and the shape gets a number like an unknown one.
    const auto isLost = [&](int known) {  // while nobody had it, others may have got what reads the same
        return IsOfStandardPart(one.name, known) || (carriers[known] == 0 && !IsFree(one.name, known)) ||
               IsCarriedInAnother(one.name, known);
    };
    if (const auto before = one.record.numbers.find(key); before != one.record.numbers.end() && isLost(before->second)) {
        ForgetAlike(one, before->second);
        one.keyOf.erase(before->second);
        one.record.numbers.erase(before);
    } else if (before != one.record.numbers.end() &&
               ((carriers[before->second] == 0 && HeldOtherParts(one.name.prefix + "/" + std::to_string(before->second), id)) ||
                IsOnlyOfOthers({one.name.prefix, before->second, 0, 0}, id, key))) {
        // Here the marks of the members read the same, but other parts bear them now. The number
        // isn't free for something else either, since it was given, so it stays known as "was n"
        // and only the shape is taken off it.
        const int known = before->second;
        ForgetAlike(one, known);
        one.record.numbers.erase(before);
        one.keyOf[known] = "was " + std::to_string(known);
        one.record.numbers[one.keyOf[known]] = known;
    }
    // These look-ups must come after the two branches above, which may have erased or renamed the
    // entries. "was n" as the meaning says that no shape claims the number, so an unchanged
    // carrier may go on with it.
    const auto equal = one.record.numbers.find(key);
    const auto fresh = one.fresh.find(key);
    const auto meaning = one.keyOf.find(old);
    const bool stillFits = meaning != one.keyOf.end() && meaning->second == key;
    const bool isUnclaimed = meaning != one.keyOf.end() && meaning->second.starts_with("was ");
    if (isUnchanged && !settings.full && !isRebased && (stillFits || isUnclaimed)) return;  // in a model of before: only its state is new
    // Worked out before any number is given, as HaveChangedAlike compares counts that the code
    // below alters.
    const bool staysWithAll = old && settings.keepModified && !isUnchanged && HaveChangedAlike(stored, carriers[old]);
    // The first rule that fits holds. Take an object with 5 that has been changed into the shape
    // of 2, with 8 as the highest number. If changed ones are compared, it gets 2. If not, it gets
    // the number that its shape has received in this run, or stays with 5 if all carriers have
    // changed alike and are to keep it, or else gets 9.
    if (isKept)
        number = old;
    else if ((isNew || isByOthers ? settings.compareNew : settings.compareModified) && equal != one.record.numbers.end())
        number = equal->second;
    else if (stillFits || (isUnchanged && isUnclaimed))  // also when only its bolts have other washers now
        number = old;
    else if (fresh != one.fresh.end())
        number = fresh->second;
    else if (staysWithAll)
        number = old;
    else
        number = NextNumber(one);
    // All numbers are used up. The object stays as it is, and nothing is entered for it.
    if (number == 0) return;
    const auto former = one.formerKeyOf.find(old);
    // Whether the old number stood for another shape. The first of a group gives the number its
    // new meaning, so for the next ones it already fits; areOthersNow passes the answer of the
    // first on to them.
    const bool wasAnother = isRebased ? !isByOthers && former != one.formerKeyOf.end() && former->second != key
                                      : (meaning != one.keyOf.end() && !stillFits && !isUnclaimed) || left.contains({one.name.prefix, old});
    if (staysWithAll && number == old) {
        Changed_s& those = changed[{stored.prefix, old}];
        those.areOthersNow |= wasAnother;
        if (those.areOthersNow) changedUnderMark.insert(id);
    }
    // Parts that keep their number though their state is another one: something has changed, but
    // not so much that the number means something else. They are told of separately. If others
    // numbered the part and the shape doesn't fit exactly, it counts as changed by both, provided
    // that it was issued under this mark.
    if (kind == PARTS && old && number == old && !isUnchanged && !changedUnderMark.contains(id)) {
        const bool isOfBoth = isKept && !stillFits;
        if (isOfBoth && !issued) issued.emplace(db());
        (isOfBoth && issued->Has(id, stored) ? changedByBoth : changedSlightly).push_back(id);
        if (stillFits && meaning->second == drawn) keptShapes.push_back(id);
    }

    if (equal == one.record.numbers.end() || equal->second != number) {  // the number stands for this shape from now on
        // A number has one key of its own. The former one is erased along with the alike ones,
        // otherwise the old shape would still lead to this number. "fresh" lets further objects of
        // this shape join in the same run, also where the settings don't compare them with older
        // ones.
        if (const auto before = one.keyOf.find(number); before != one.keyOf.end()) one.record.numbers.erase(before->second);
        ForgetAlike(one, number);
        one.record.numbers[key] = number;
        one.keyOf[number] = key;
        if (!isUnchanged || number != old) one.fresh[key] = number;
    } else if (key != drawn && !key.starts_with(drawn)) {
        NoteAlike(one, number, drawn);
    }
    if (number != old) {
        // The counts are moved at once, so that the next object sees the number as carried or
        // free. When the last carrier leaves 6 and old numbers are used again, every series of
        // this prefix may begin its search at 6.
        if (old && !isUnchanged) ++changed[{stored.prefix, old}].gone;
        if (old) CountInSeries(one.name, old, -1);
        CountInSeries(one.name, number, 1);
        if (old && --carriers[old] == 0 && settings.useOldNumbers)
            for (auto& [name, other] : series)
                if (name.kind == kind && name.prefix == one.name.prefix) other.firstFree = std::min(other.firstFree, old);
        ++carriers[number];
    }
    db_number_s result{one.name.prefix, number, 0, 0};
    if (one.record.family) AddFamily(one, id, key, stored, result);
    if (same(stored, result)) return;
    // In a full run an object that was known and still gets another number had a wrong one. The
    // three counters are for parts, assemblies and bars, in this order.
    if (settings.full && !isNew && !isRebased) ++repaired[static_cast<size_t>(kind == PARTS ? 0 : kind == ASSEMBLIES ? 1 : 2)];
    given[id] = result;
}

// Series of one prefix run into each other. A number that one of them has given is not that of another one, also when nothing has it at
// the moment.
void NumberRun_c::NoteCrowded(int kind) {
    std::map<std::string, std::vector<int>> series;
    for (const auto& [name, id] : seriesRecords())
        if (name.kind == kind) series[name.prefix].push_back(id);
    for (const auto& [prefix, ids] : series) {
        // A prefix with a single series has nobody to run into, so nothing is kept for it, and the
        // functions below answer at once. For each number the starts of the series that know it
        // are entered; "was n" counts, too.
        if (ids.size() < 2) continue;
        std::unordered_map<int, OfSeries_s>& numbers = crowded[{kind, prefix}];
        for (const int id : ids)
            for (const auto& [key, number] : db().Get<db_numbering_s>(id)->numbers)
                if (isOfShape(key)) numbers[number].known.insert(db().Get<db_numbering_s>(id)->start);
    }
}

void NumberRun_c::CountInSeries(const SeriesName_s& name, int number, int change) {
    // Does nothing for prefixes that aren't crowded, so callers needn't ask before.
    if (const auto numbers = crowded.find({name.kind, name.prefix}); numbers != crowded.end())
        numbers->second[number].carriers[name.start] += change;
}

bool NumberRun_c::IsCarriedInAnother(const SeriesName_s& name, int number) const {
    const auto numbers = crowded.find({name.kind, name.prefix});
    // Asks with contains before it reads, because the table is constant here and at would throw
    // for an unknown number.
    if (numbers == crowded.end() || !numbers->second.contains(number)) return false;
    return std::ranges::any_of(numbers->second.at(number).carriers,
                               [&](const auto& one) { return one.first != name.start && one.second > 0; });
}

bool NumberRun_c::IsKnownToAnother(const SeriesName_s& name, int number) const {
    const auto numbers = crowded.find({name.kind, name.prefix});
    if (numbers == crowded.end() || !numbers->second.contains(number)) return false;
    return std::ranges::any_of(numbers->second.at(number).known, [&](int start) { return start != name.start; });
}

// Old numbers are used again where the user wants that, but not those under which the workshop has something.
bool NumberRun_c::MayReuse(const SeriesName_s& name, int number) {
    // Without the reuse of old numbers it is enough that no other series of the prefix has given
    // this one. With it, the number may be known, but nothing may have been issued under the mark,
    // unless all numbers are given anew.
    if (!settings.useOldNumbers) return !IsKnownToAnother(name, number);
    if (!issued) issued.emplace(db());
    return IsAnew() || !issued->HasMark({name.prefix, number, 0, 0});
}

// No two different objects carry one mark, whatever their series.
bool NumberRun_c::IsFree(const SeriesName_s& name, int number) const {
    const auto isCarried = [](const std::unordered_map<int, int>& numbers, int any) {
        const auto found = numbers.find(any);
        return found != numbers.end() && found->second > 0;
    };
    const auto& [kind, prefix, start] = name;
    if (const auto own = carried.find({kind, prefix}); own != carried.end() && isCarried(own->second, number)) return false;
    if (IsOfStandardPart(name, number)) return false;
    // With unique numbers the prefix doesn't matter: if one carries B/7, then A/7 isn't free
    // either.
    const bool isUnique = areNumbersUnique(kind);
    std::string text;  // few series need it
    return std::ranges::none_of(carried, [&](const auto& series) {
        const auto& [ofKind, other] = series.first;
        if (ofKind != kind || other == prefix) return false;
        if (isUnique && isCarried(series.second, number)) return true;
        if (!other.starts_with(prefix) && !prefix.starts_with(other)) return false;
        if (text.empty()) text = markText(kind, {prefix, number, 0, 0}, 0);
        const char* const end = text.data() + text.size();
        int same = 0;  // without a separator "A1" 2 is "A12", too
        // The rest of the text behind the other prefix is read as a number, and the mark is made
        // again from it for comparison. That sorts out what only seems to match: with the prefix
        // "A1", the text "A102" leaves "02", which gives 2, but the mark of that is "A12" and not
        // "A102".
        return text.starts_with(other) && std::from_chars(text.data() + other.size(), end, same).ptr == end &&
               isCarried(series.second, same) && markText(kind, {other, same, 0, 0}, 0) == text;
    });
}

int NumberRun_c::NextNumber(Series_s& one) {
    // With a start of 100 and a highest number of 103 the search begins at 104 and goes on while a
    // number is carried or may not be used. If old numbers are used again, it begins at the lowest
    // that may be free, so a gap at 101 is found.
    int next = std::max({one.name.start, 1, settings.useOldNumbers ? one.firstFree : one.highest + 1});
    while (next <= highestNumber && (!IsFree(one.name, next) || !MayReuse(one.name, next))) ++next;
    // Set to the number itself and not to the one after it: the caller counts it as carried, so
    // the next search steps over it. If it is given back, it is still within reach.
    one.firstFree = next;
    if (next > highestNumber) {
        state |= numbering::HIGHEST_REACHED;
        return 0;
    }
    one.highest = std::max(one.highest, next);
    // The number is given all the same; only a bit for the kind is set, so that the user can be
    // told that the series has run into the next one.
    if (one.nextSeries && next >= one.nextSeries) overflow |= one.name.kind == PARTS ? 1 : one.name.kind == ASSEMBLIES ? 2 : 4;
    return next;
}

int NumberRun_c::FreeNumber(int object) {
    const SeriesName_s name = seriesOf(object);
    // Usable without a run: the first call counts who carries what. The answer is counted as
    // carried, though no object has it yet, so a further call gives another number.
    if (carried.empty()) {
        NoteCrowded(name.kind);
        for (const int id : objectsOfKind(name.kind)) ++carried[{name.kind, positionOf(id)->prefix}][positionOf(id)->number];
    }
    const int number = NextNumber(SeriesOf(object));
    ++carried[{name.kind, name.prefix}][number];
    return number;
}

void NumberRun_c::AddFamily(Series_s& one, int id, const std::string& key, const db_number_s& before, db_number_s& number) {
    std::map<std::string, int>& numbers = one.record.numbers;
    // The entry is made with 0 if the family is unknown, and 0 means that it gets the next number.
    // The reference stays good while the second entry is made, since a map doesn't move its
    // elements.
    int& family = numbers["family " + textOfHash(hashOf(familyText(id, one.record.family)))];
    if (family == 0) family = ++one.families;
    int& member = numbers["family " + std::to_string(family) + " " + key];
    // With new settings the key of the shape is a new one, and the member would get a new number.
    // If the mark and the family have stayed, it keeps the one it had.
    if (member == 0 && isRebased && before.number == number.number && before.family == family) member = before.familyNumber;
    if (member == 0) member = ++one.members[family];
    number.family = family;
    number.familyNumber = member;
}

// New numbers follow the order that the user chose; where it does not decide, the order of creation.
void NumberRun_c::Sort(Ids_t& ids) const {
    if (std::ranges::all_of(settings.sortKeys, [](int key) { return key == 0; })) return;
    using Key_t = std::pair<std::array<store::Value_t, 3>, int>;
    std::vector<Key_t> keys;
    for (const int id : ids) {
        const store::Object_s* row = db().Find(id);
        const auto* assembly = recordOf<db_assembly_s>(row);
        // An assembly is placed by its main part, and a part by its start point or, without one,
        // by the first point of its contour. A bar takes the first point of its first polygon.
        // What has none of these counts as lying at the origin.
        const store::Object_s* part = assembly ? db().Find(assembly->mainObject) : row;
        const auto* record = recordOf<db_part_s>(part);
        const auto* point = record ? db().Get<db_point_s>(record->start) : nullptr;
        Vector_c at = point ? point->p : record && !record->contour.empty() ? record->contour[0].p : Vector_c();
        if (const auto* bar = recordOf<db_rebar_s>(row); bar && !bar->polygons.empty() && !bar->polygons[0].points.empty())
            at = bar->polygons[0].points[0];
        Key_t& key = keys.emplace_back(std::array<store::Value_t, 3>{0, 0, 0}, id);
        for (size_t i = 0; i < 3; ++i) {
            const int wanted = settings.sortKeys[i];
            // Rounded to one decimal, so that differences from calculation don't decide before the
            // next sort key is asked: 1200.01 and 1200.04 count as equal.
            if (wanted >= 1 && wanted <= 3) key.first[i] = std::round((wanted == 1 ? at.x : wanted == 2 ? at.y : at.z) * 10) / 10;
            // 4 takes the attribute from the part or the main part, 5 from the assembly. A bar
            // gives its own in both cases. A missing attribute leaves the 0 from above in place.
            const store::Object_s* from = wanted == 4   ? part
                                          : wanted == 5 ? (assembly || !record ? row : db().Find(record->assembly))
                                                        : nullptr;
            if (const store::Value_t* value = from ? from->Attribute(settings.sortAttributes[i]) : nullptr) key.first[i] = *value;
        }
    }
    std::ranges::stable_sort(keys, [&](const Key_t& a, const Key_t& b) {
        for (size_t i = 0; i < 3; ++i)
            if (a.first[i] != b.first[i]) return (a.first[i] < b.first[i]) == (settings.sortOrder[i] != 2);
        return false;
    });
    std::ranges::transform(keys, ids.begin(), &Key_t::second);
}

// Whatever has come to bear a mark, and in whatever way: those who have what was issued under it must know. After a read-in or an import
// they are told of all that has come.
void NumberRun_c::TellIssuedMarks() {
    // Needs the new numbers in the store, since MarkText and positionOf read from there, and must
    // come after Write has replaced the former notes, which would otherwise wipe out what is
    // entered here.
    if (keepsNumbersOfOthers) return;
    Ids_t numbered;
    for (const auto& [id, state] : looked) numbered.push_back(id);
    IssuedPieces_c issuedPieces(db());
    const Ids_t others = issuedPieces.TakeOthers(numbered);
    issuedPieces.Store();
    KeptMarks_s& kept = perModel<KeptMarks_s>();
    // When all numbers are new, nothing is told, but the issued pieces have been brought up to
    // date and stored before that.
    for (const int id : IsAnew() ? Ids_t() : others) {
        if (issuedPieces.MeantAnotherElsewhere(id, *positionOf(id))) kept.issuedByOthers.insert(MarkText(id));
        kept.issuedForOthers.emplace(MarkText(id), KeptMarks_s::Issued_s{issuedPieces.TextOf(id), id});
    }
}

bool NumberRun_c::Write() {
    const uint64_t before = db().Revision();
    basis.Store();
    if (learned != metaText(learnedKinds)) db().SetMeta(learnedKinds, learned);
    std::string report = "Numbering " + tools::get_date_time_string(tools::current_time_ms() / 1000) + "\n";
    std::vector<std::pair<int, db_number_s>> sorted(given.begin(), given.end());
    // Sorted by id, so that the report doesn't depend on the order in which the numbers were
    // given.
    std::ranges::sort(sorted, {}, &std::pair<int, db_number_s>::first);
    Numbers_t numbersBefore;
    for (const auto& [id, number] : sorted) {
        const int kind = numberingKindOf(id);
        const std::string before = markText(kind, *positionOf(id), id), now = markText(kind, number, id);
        report += std::string(TypeName(db().Find(id)->type)) + "\tId: " + std::to_string(id) + "\t" + before + "\t" + now + "\n";
        // The old number has to be taken before writeNumber, as the store forgets it then. The
        // same goes for the texts in the report.
        if (!IsAnew()) numbersBefore.emplace(id, *positionOf(id));
        writeNumber(id, number);
    }
    std::map<int, Ids_t> changedAll;  // an assembly with a part of them has changed, too: with these
    for (const int id : std::set<int>(changedUnderMark.begin(), changedUnderMark.end())) {
        changedAll[id].push_back(id);
        // An assembly that keeps its mark is told of because of the parts in it. Parts whose mark
        // others have changed don't bring their assemblies along, for the user has heard of them
        // already.
        for (const int above : remarked.contains(id) ? Ids_t() : assembliesAbove(id)) changedAll[above].push_back(id);
    }
    MarksOfChanged_t kept;
    for (const auto& [id, those] : changedAll) {
        // What has a new number is no kept mark, and what has none has nothing to keep.
        if (given.contains(id) || remarked.contains(id) || !positionOf(id)->number) continue;
        const std::string mark = markText(numberingKindOf(id), *positionOf(id), id);
        report +=
            std::string(TypeName(db().Find(id)->type)) + "\tId: " + std::to_string(id) + "\t" + mark + "\thas changed and keeps its mark\n";
        for (const int one : those) kept[mark].emplace(markText(numberingKindOf(one), *positionOf(one), one), one);
    }
    const auto noteWithAssemblies = [this](int part, MarksOfChanged_t& marks) {
        Ids_t called = assembliesAbove(part);
        called.push_back(part);
        for (const int id : called)
            if (!given.contains(id) && !remarked.contains(id) && positionOf(id)->number)
                marks[markText(numberingKindOf(id), *positionOf(id), id)].emplace(markText(PARTS, *positionOf(part), part), part);
    };
    for (const int id : changedByBoth) noteWithAssemblies(id, kept);
    KeptMarks_s& told = perModel<KeptMarks_s>();
    // When numbers of others are kept, the run belongs to a read-in: its marks are added to those
    // that TakeMarksKeptByOthers hands out, and what an earlier run has told stays. Any other run
    // replaces all former notes.
    if (keepsNumbersOfOthers)
        std::ranges::copy(kept | std::views::keys, std::inserter(told.byOthers, told.byOthers.end()));
    else
        told = {std::move(kept), OtherMarks(numbersBefore), {}, {}, {}, {}, {}};
    for (const int id : changedSlightly) noteWithAssemblies(id, told.slightly);
    told.keptShapes.insert(keptShapes.begin(), keptShapes.end());
    // The states come last: that of an assembly holds the numbers of its parts.
    std::map<Series_s*, std::vector<store::IdMap_c::Entry_t>> seen;
    Ids_t confirmed;
    for (const auto& [id, state] : looked) {
        if (!positionOf(id)->number) continue;
        Series_s& one = SeriesOf(id);
        // The numbers are stored by now, so the states that NumberKind left at 0 can be worked out
        // with them.
        const int now = state ? state : stateOf(id);
        const int* const before = one.record.seen.Find(id);
        if (!given.contains(id) && (!before || *before != now || changedAll.contains(id))) confirmed.push_back(id);
        seen[&one].emplace_back(id, now);
    }
    if (!keepsNumbersOfOthers) NoteConfirmed(confirmed);
    // Entered only after the loop, because that compares with the former states to find what the
    // user has confirmed by this run.
    for (auto& [one, entries] : seen) one->record.seen.Put(std::move(entries));
    for (auto& [name, one] : series) {
        // Objects that have been deleted lose their entries here. A series that was only looked at
        // and has neither a record nor an object isn't stored.
        one.record.seen.EraseIf([](int id) { return !db().Find(id); });
        if (one.record.id || !one.record.seen.empty()) writeSeries(one.record);
    }
    // These are up to date now, so they join the ones that were passed, and the next run needn't
    // work out their states.
    for (const auto& [id, state] : looked)
        if (positionOf(id)->number) Pass(id);
    TellIssuedMarks();
    settle(passed, basis);
    const std::string folder = sysSystemDirectories_c::GetModelDirectory();
    if (!folder.empty()) {
        tools::SaveFile(tool_create_full_filename(folder, "numberingresults.txt"), report);
        if (ToolFilePtr history = tool_open(tool_create_full_filename(folder, "numberinghistory.txt"), "a");
            history && !(given.empty() && kept.empty()))
            tool_fwrite(report, history.get());
    }
    // Asked before "sections" and "gone" are stored, so that their notes don't count as a change
    // of the model. The scope below lasts until the return and so covers both.
    const bool hasChanged = db().Revision() != before;
    std::optional<store::UnloggedScope_c> apart;
    if (!hasChanged) apart.emplace(db().Journal());  // the first run in an older model: what it only notes is no work to undo
    sections.Store();
    gone.Store();
    return hasChanged;
}

}  // namespace model

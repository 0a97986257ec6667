/*
 * Gives position numbers to parts, assemblies and bars, and answers questions about them. A run
 * needs a lock from the database helper; NumberRun_c does the numbering and writes it, and the
 * listener hears of it if something was written. The other methods read the numbers from the
 * model, choose what a run should look at, or change single numbers by hand through assign.
 * Assemblies are compared by the marks of their members, so members need valid numbers first.
 * Welds take no part in this and are simply counted.
 */
#include "corpa/model/numbering.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdint>
#include <iterator>
#include <map>
#include <set>
#include <tuple>
#include <unordered_set>
#include <utility>
#include <vector>

#include "corpa/model/awaited_numbers.h"
#include "corpa/model/callbacks.h"
#include "corpa/model/compare.h"
#include "corpa/model/lock.h"
#include "corpa/model/mark_text.h"
#include "corpa/model/model.h"
#include "corpa/model/number_run.h"
#include "corpa/model/position_index.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/objects/changes.h"
#include "corpa/records/beside_model.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "geometry/vector_math.h"
#include "voluma/form.h"
#include "voluma/query_interface.h"

namespace numbering {

namespace {

// Only a weak reference is kept, so the lock ends when its last holder drops it and no unlock call
// is needed. While a holder exists, Lock returns null.
std::weak_ptr<Lock_s>& currentLock() {
    static std::weak_ptr<Lock_s> lock;
    return lock;
}

class Database_c : public DatabaseHelper_i {
    std::shared_ptr<Lock_s> Lock(const model::LockRetry_t&) override {
        if (!model::state().open || model::state().saving || !currentLock().expired() || IsLocked()) return nullptr;
        const auto lock = std::make_shared<Lock_s>(Lock_s{tool_get_dir_from_filename(model::state().path)});
        currentLock() = lock;
        return lock;
    }
    bool CanSave() override { return model::state().open && !model::state().saving && !IsLocked(); }
    // No lock entry, or one of our own, counts as not locked.
    bool IsLocked() override {
        const auto owner = model::readLock(model::state().path);
        return owner && !owner->IsUs();
    }
};

}  // namespace

bool Numberer_c::Run(Settings_s& settings, std::span<const int> objects, std::shared_ptr<Lock_s> lock, NumbererFeedback_i* feedback,
                     const model::LockRetry_t&) {
    overflow = state = 0;
    results = {};
    results.full = settings.full;
    // The caller must bring a lock; without one nothing is committed or numbered, and the results
    // hold only the full flag.
    if (!lock) {
        state = LOCKED;
        return false;
    }
    model::Model_i::Get()->CommitChanges();  // numbering is a step of its own

    const auto cancelled = [&] { return feedback && feedback->IsCancelled(); };
    // Without standard parts an empty set is used, so a null pointer here can only mean that
    // reading them failed.
    const auto standards = settings.useStandardParts ? model::StandardParts_c::Read() : std::make_shared<model::StandardParts_c>();
    if (!standards) {
        state = READ_ERROR;
        return false;
    }
    model::NumberRun_c run(settings, standards, progress, cancelled);
    const bool done = run.Number({objects.begin(), objects.end()});
    overflow = run.overflow;
    state = run.state;
    results.repaired = run.repaired;
    // Every run that does not finish gets CANCELLED, on top of what the run itself reported in its
    // state. Write is then skipped, so the listener is not told either.
    if (!done) {
        state |= CANCELLED;
        return false;
    }
    if (run.Write()) model::tellNumbered();
    return true;
}

}  // namespace numbering

namespace model {

using numbering::Settings_s;

namespace {

std::function<void()>& numberingListener() {
    static std::function<void()> listener;
    return listener;
}

struct Marked_s {  // for a drawing command that waits for numbering
    std::set<int> objects;
    int lastWeld = 0;
};
Marked_s& marked() { return perModel<Marked_s>(); }

struct WithSolid_s {  // by identifier; a list asks for the marks of all parts again and again
    std::tuple<int, uint64_t, uint64_t> moment;
    std::vector<bool> parts;
};

// True for a part with a father whose solid cannot be made; such a part does not count as
// numbered. Only successes are remembered, so a failed part is tried again on every call.
bool isFailedPartOfComponent(int id) {
    const store::Object_s* row = db().Find(id);
    if (!row || row->type != DB_PART || !row->father) return false;
    WithSolid_s& known = perModel<WithSolid_s>();
    const std::tuple now(store::CurrentDb(), objects::GeometryRevision(), solids::DropRevision());
    // The exchange stores the present moment and returns the former one. Another database, a
    // geometry change or dropped solids make them differ, and then what is known about all parts
    // is forgotten.
    if (std::exchange(known.moment, now) != now) known.parts.clear();
    if (size_t(id) < known.parts.size() && known.parts[size_t(id)]) return false;
    const solids::SolidMode usual(solids::ModeUsual);
    if (!solids::FindLike(id).solid) return true;
    // Grows with a quarter to spare, so rising identifiers do not resize it each time: identifier
    // 1000 gives 1251 entries.
    if (known.parts.size() <= size_t(id)) known.parts.resize(size_t(id) * 5 / 4 + 1);
    known.parts[size_t(id)] = true;
    return false;
}

// ---- What differs between two parts

unsigned differences(const Settings_s& settings, int a, int b) {
    const auto *one = db().Get<db_part_s>(a), *other = db().Get<db_part_s>(b);
    // If either is not a part, nothing is told apart and the result is 0.
    if (!one || !other) return 0;
    const auto name = [](const std::string& profile) { return Model_i::Get()->ConvertProfileName(profile); };
    const auto holes = [](int part) { return db().Referrers(part, DB_SCREW).size(); };
    unsigned flags = 0;
    if (one->partNumber.prefix != other->partNumber.prefix || one->partNumber.start != other->partNumber.start) flags |= 0x1;
    if (settings.profileName && one->name != other->name) flags |= 0x8;
    if (name(one->profile) != name(other->profile)) flags |= 0x10;
    if (one->material != other->material) flags |= 0x20;
    if (one->finish != other->finish) flags |= 0x40;
    if (settings.holes && holes(a) != holes(b)) flags |= 0x80;
    Settings_s ofShapes = settings;
    ofShapes.freeAttributes.clear();  // those of holes, too, are told as such
    Comparer_c comparer(settings), shapes(ofShapes);
    if (shapes.Shape(a) != shapes.Shape(b)) flags |= 0x4;
    // The full key is consulted only when nothing more specific was found, so 0x400 stands for a
    // difference that none of the tests above could name.
    if (flags == 0 && comparer.PartKey(a) != comparer.PartKey(b)) flags |= 0x400;
    // A lone shape or key difference may still be within what AreAlike accepts, and then the parts
    // count as equal. Together with another flag it stands: 0x14, profile and shape, is returned
    // as it is.
    if ((flags == 0x4 || flags == 0x400) && comparer.AreAlike(a, b, numberedMark)) flags = 0;
    return flags;
}

// Position 3 in a series that starts at 101 gives 103. The sum is made in 64 bits, so a huge start
// ends at INT_MAX instead of overflowing, and a negative result becomes 0.
int numberAt(int start, int position) {  // whatever somebody has typed
    return static_cast<int>(std::clamp<int64_t>(int64_t{start} - 1 + position, 0, INT_MAX));
}

int firstNumberOf(int object) { return std::max(seriesOf(object).start, 1); }  // no number is lower, whatever somebody has typed

}  // namespace

void tellNumbered() {
    // Calling an empty std::function throws, so a listener that was never set must be tested for.
    if (numberingListener()) numberingListener()();
}

// ---- Runs

std::shared_ptr<numbering::DatabaseHelper_i> ModelNumbering_i::GetNumberingDatabase() { return std::make_shared<numbering::Database_c>(); }

std::unique_ptr<numbering::Numberer_c> ModelNumbering_i::CreateNumberer(std::function<void(int, int)> progress) {
    return std::make_unique<numbering::Numberer_c>(std::move(progress));
}

unsigned ModelNumbering_i::WriteNumbering(std::shared_ptr<numbering::Lock_s> lock, const LockRetry_t&) {
    if (!lock) return numbering::LOCKED;
    db().Journal().Commit("numbering");
    return 0;
}

void ModelNumbering_i::EndNumbering() { marked().objects.clear(); }
void ModelNumbering_i::AfterNumbering() {}

int ModelNumbering_i::GetNumberingState() {
    return std::ranges::any_of(db().Ids(DB_NUMBERING_SERIES), [](int id) {
        const auto* series = db().Get<db_numbering_s>(id);
        return series && !series->seen.empty();
    });
}

bool ModelNumbering_i::IsNumberingAvailable() { return state().open && !state().dataClosed; }
void ModelNumbering_i::SetNumberingListener(std::function<void()> listener) { numberingListener() = std::move(listener); }

// Looks through the references of the drawing's record and marks those of the given kind; kind 0
// takes all that exist. An unknown drawing marks nothing.
void ModelNumbering_i::MarkForNumbering(int kind, int drawing) {  // what the drawing shows
    Ids_t objects;
    if (const store::Object_s* row = db().Find(drawing))
        for (const int id : referencesOf(*row->record))
            if (const store::Object_s* shown = db().Find(id); shown && (kind == 0 || shown->type == kind)) objects.push_back(id);
    MarkForNumbering(objects);
}

void ModelNumbering_i::MarkForNumbering(std::span<const int> objects) { marked().objects.insert(objects.begin(), objects.end()); }
Ids_t GetMarkedForNumbering() { return {marked().objects.begin(), marked().objects.end()}; }
bool ModelNumbering_i::IsMarkedForNumbering() { return !marked().objects.empty(); }

bool ModelNumbering_i::AreAssembliesMarked() {
    return std::ranges::any_of(marked().objects, [](int id) { return db().Get<db_assembly_s>(id) != nullptr; });
}

// Widens the objects to what their numbers depend on or influence: the assemblies above each one
// and, for an assembly, its members on all levels with the assemblies above those. The set removes
// duplicates and sorts the result by identifier.
Ids_t ModelNumbering_i::ChooseForNumbering(std::span<const int> objects, bool) {
    std::set<int> chosen;
    for (const int id : Model_i::Get()->WithMembers(objects)) {
        const store::Object_s* row = db().Find(id);
        if (!row || numberingKind(row->type) < 0 || productmodel::IsBesideModel(id)) continue;
        chosen.insert(id);
        for (const int assembly : assembliesAbove(id)) chosen.insert(assembly);
        if (row->type != DB_ASSEMBLY) continue;
        for (const int member : membersOf(id)) chosen.insert(member);
        for (const int member : membersBelow(id)) {
            chosen.insert(member);
            for (const int assembly : assembliesAbove(member)) chosen.insert(assembly);
        }
    }
    return {chosen.begin(), chosen.end()};
}

// Adds objects that share a mark with a chosen one and are themselves no longer numbered. Each
// round widens the newcomers through ChooseForNumbering, and these may bring in further marks, so
// it repeats until a round adds nothing.
Ids_t WithChangedOfTheirMarks(const Ids_t& chosen) {
    Model_i& library = *Model_i::Get();
    std::set<int> all(chosen.begin(), chosen.end());
    std::set<std::pair<int, std::string>> lookedAt;
    for (Ids_t added = chosen; !added.empty();) {
        Ids_t others;
        // Each pair of kind and mark is looked up once, however many objects carry it.
        for (const int id : added)
            if (!library.IsNumbered(id) && lookedAt.emplace(numberingKindOf(id), numberedMark(id)).second)
                std::ranges::copy_if(objectsOfMark(id), std::back_inserter(others),
                                     [&](int other) { return !all.contains(other) && !library.IsNumbered(other); });
        added = library.ChooseForNumbering(others, false);
        // Inserting and filtering are one step: what was already in the set is dropped from the
        // round, which is what makes the loop end.
        std::erase_if(added, [&](int id) { return !all.insert(id).second; });
    }
    return {all.begin(), all.end()};
}

// ---- Questions about numbers

bool ModelNumbering_i::IsNumbered(int id) { return isNumberUpToDate(id) && !isFailedPartOfComponent(id) && areMembersUpToDate(id); }

bool ModelNumbering_i::AreNumbered(std::span<const int> objects) {
    // The counter lives in the lambda and moves the progress bar at every 256th object. Objects of
    // a kind that gets no number pass, so a mixed selection can still be wholly numbered.
    return std::ranges::all_of(objects, [&, done = 0](int id) mutable {
        if (++done % 256 == 0) cncl_set_progress_pos(1, static_cast<int>(100 * done / objects.size()));
        return numberingKindOf(id) < 0 || IsNumbered(id);
    });
}

int ModelNumbering_i::IsNotNumbered(int id) { return !IsNumbered(id); }

bool ModelNumbering_i::GetPosition(int id, Position_s& position) {
    const db_number_s* number = positionOf(id);
    // An outdated number is reported but still returned; only a missing one or 0 gives false.
    if (number && !IsNumbered(id)) callbacks().SetNumberingNotUpToDate();
    if (!number || number->number == 0) return false;
    const int start = firstNumberOf(id);
    // The reverse of numberAt: number 103 in a series from 101 is position 3.
    position = {markText(numberingKindOf(id), *number, id), start, number->number - start + 1, numberingKindOf(id)};
    return true;
}

Ids_t ModelNumbering_i::ObjectsAtPosition(const Position_s& position) { return objectsAt(position); }

std::string ModelNumbering_i::FormatPosition(int kind, const std::string& prefix, int start, int position) {
    // A family mark keeps start and position as two values, while for the other kinds they merge
    // into one number.
    if (kind == 5) return markText(ASSEMBLIES, {prefix, 1, start, position}, 0);
    return markText(kind == 1 || kind == 3 ? ASSEMBLIES : PARTS, {prefix, numberAt(start, position), 0, 0}, 0);
}

namespace {

// The objects that a number is given to: parts themselves, or the assemblies that they stand for.
Ids_t addressed(int kind, std::span<const int> objects) {
    const bool assemblies = kind == 1 || kind == 3 || kind == 5;
    Ids_t ids = Model_i::Get()->ToSearchList(objects, assemblies);
    // What has no number record is dropped, so callers may dereference positionOf for each object
    // returned.
    std::erase_if(ids, [&](int id) { return !positionOf(id); });
    return ids;
}

bool shareNumber(const Ids_t& ids) {
    // An empty list shares nothing, so after a true result callers may use front().
    return !ids.empty() && std::ranges::all_of(ids, [&](int id) { return numberedMark(id) == numberedMark(ids.front()); });
}

// Gives the wanted number to the chosen objects, which must all be up to date and carry one mark.
// With all set, every object that has their old number follows. Returns 1 when done, 2 for
// differing marks, 3 if numbering must come first and 0 if refused.
int assign(const Settings_s& settings, const Ids_t& chosen, const db_number_s& wanted, bool all, common::MessageFeedback_i* feedback) {
    if (chosen.empty()) return 0;
    if (!std::ranges::all_of(chosen, isNumberUpToDate)) return 3;
    if (!shareNumber(chosen)) return 2;
    const int kind = numberingKindOf(chosen.front());
    // A copy, as reassignNumber is about to change the records.
    const db_number_s old = *positionOf(chosen.front());
    const std::unordered_set<int> own(chosen.begin(), chosen.end());
    Ids_t changed = chosen;
    // With all set, the loop below collects the list anew from the old number.
    if (all) changed.clear();
    for (const int id : objectsOfKind(kind)) {
        const db_number_s* number = positionOf(id);
        if (all && number->prefix == old.prefix && number->number == old.number) changed.push_back(id);
        // Holders of the old number are not others. A family assignment leaves prefix and number
        // as they were, so without this exception the object's own equals would block it.
        const bool isOther = !own.contains(id) && !(number->prefix == old.prefix && number->number == old.number);
        if (isOther && number->prefix == wanted.prefix && number->number == wanted.number) {  // another shape carries it
            if (feedback) feedback->Message("number_already_in_use");
            return 0;
        }
    }
    // One locked object refuses the whole assignment, before any number has changed.
    if (std::ranges::any_of(changed, [](int id) { return productmodel::RefuseLocked(lockOfMark(id)); })) return 0;
    reassignNumber(changed, wanted, all, settings);
    tellNumbered();
    return 1;
}

}  // namespace

bool ModelNumbering_i::GetAssignedNumber(int kind, std::span<const int> objects, std::string& prefix, int& start, int& position) {
    const Ids_t ids = addressed(kind, objects);
    if (!shareNumber(ids) || positionOf(ids.front())->number == 0) return false;
    const db_number_s& number = *positionOf(ids.front());
    prefix = number.prefix;
    // For number 103 in a series from 101, kind 0 tells start 101 and position 3, while kinds 2
    // and 3 tell 1 and 103.
    start = kind == 5 ? number.family : kind == 2 || kind == 3 ? 1 : firstNumberOf(ids.front());  // multi-numbers are told whole
    position = kind == 5 ? number.familyNumber : number.number - start + 1;
    return true;
}

int ModelNumbering_i::AssignNumber(const Settings_s& settings, int kind, const std::string& prefix, int start, int position,
                                   std::span<const int> objects, bool all, common::MessageFeedback_i* feedback) {
    const Ids_t ids = addressed(kind, objects);
    if (ids.empty() || position < 1 || start < 1) return 0;
    if (kind != 5) return assign(settings, ids, {prefix, numberAt(start, position), 0, 0}, all, feedback);
    // Starts from the present number, so only the two family fields change and the assembly's own
    // number stays.
    db_number_s number = *positionOf(ids.front());
    number.family = start;
    number.familyNumber = position;
    return assign(settings, ids, number, all, feedback);
}

int ModelNumbering_i::AssignRebarNumber(const Settings_s& settings, std::span<const int> objects, const std::string& prefix, int start,
                                        int position) {
    Ids_t bars(objects.begin(), objects.end());
    std::erase_if(bars, [](int id) { return !db().Get<db_rebar_s>(id); });
    // Bars are always assigned with all set: every bar that has the old number goes along, not
    // just the given ones.
    return position < 1 || start < 1 ? 0 : assign(settings, bars, {prefix, numberAt(start, position), 0, 0}, true, nullptr);
}

// Returns the first difference found, in the order of the tests, not a sum of flags. A bar
// compared with itself gives 0x100, like an object that is no bar.
int ModelNumbering_i::CompareRebars(const Settings_s& settings, int a, int b) {
    const auto *one = db().Get<db_rebar_s>(a), *other = db().Get<db_rebar_s>(b);
    if (!one || !other || a == b) return 0x100;
    const auto hooks = [](const db_rebar_s& bar) {
        return std::tuple(bar.startHook.shape, bar.startHook.angle, bar.endHook.shape, bar.endHook.angle);
    };
    if (one->series.prefix != other->series.prefix || one->series.start != other->series.start) return 0x1;
    if (one->name != other->name && optionIsOn("QZ_CONSIDER_REBAR_NAME_IN_NUMBERING")) return 0x2;
    if (one->size != other->size) return 0x4;
    if (one->grade != other->grade) return 0x8;
    if (one->kind != other->kind || one->form != other->form) return 0x10;
    if (hooks(*one) != hooks(*other)) return 0x800;
    for (const numFreeODAttribute_s& attribute : settings.freeAttributes) {
        const store::Value_t *x = db().Find(a)->Attribute(attribute.name), *y = db().Find(b)->Attribute(attribute.name);
        // A missing attribute counts as an empty value, so two bars that both lack it are equal in
        // it.
        if ((x ? *x : store::Value_t()) != (y ? *y : store::Value_t())) return 0x20;
    }
    Comparer_c comparer(settings);
    // Differing keys are not final: AreAlike may still accept the pair, and the spacings are
    // compared after that.
    if (comparer.BarKey(a) != comparer.BarKey(b) && !comparer.AreAlike(a, b, numberedMark)) return 0x40;
    if (one->spacings.size() != other->spacings.size()) return 0x200;
    return one->spacings == other->spacings ? 0 : 0x400;
}

bool ModelNumbering_i::CompareObjects(Settings_s& settings, std::span<const int> objects, numComparisonResult_s& result) {
    result.first.clear();
    result.second.clear();
    result.flags = 0;
    // Anything but a pair returns true with an empty result; false is kept for members that still
    // need numbers.
    if (objects.size() != 2) return true;
    const int a = objects[0], b = objects[1];
    if (db().Get<db_part_s>(a)) {
        result.flags = differences(settings, a, b);
        if (result.flags) {
            result.first = {a};
            result.second = {b};
        }
        return true;
    }
    // Assemblies are compared by the numbers of their parts, so these must hold.
    Ids_t first = membersOf(a), second = membersOf(b);
    if (!AreNumbered(first) || !AreNumbered(second) || !AreNumbered(membersBelow(a)) || !AreNumbered(membersBelow(b))) return false;
    const std::function<std::string(int)> mark = numberedMark;
    Comparer_c comparer(settings);
    // Equal assemblies leave here with flags 0 and empty lists, so everything below deals with a
    // difference that is already certain.
    if (seriesOf(a) == seriesOf(b) && (comparer.AssemblyKey(a, mark) == comparer.AssemblyKey(b, mark) || comparer.AreAlike(a, b, mark)))
        return true;
    // The pairs point to the two lists themselves, so leaving out bars and embedded objects also
    // affects the pairing and the count below.
    for (const auto& [assembly, members] : {std::pair(a, &first), std::pair(b, &second)}) {  // what the settings leave out
        const Ids_t embeds = settings.checks[1] ? Ids_t() : embedsOf(assembly);
        std::erase_if(*members,
                      [&](int id) { return (!settings.checks[0] && numberingKindOf(id) == BARS) || std::ranges::count(embeds, id); });
    }
    // Members are paired off by mark, each match using up one on the other side. With P/1, P/1,
    // P/2 against P/1, P/3, the first side keeps P/1 and P/2 and the second P/3.
    std::multimap<std::string, int> others;
    for (const int id : second) others.emplace(numberedMark(id), id);
    for (const int id : first) {
        if (const auto found = others.find(numberedMark(id)); found != others.end())
            others.erase(found);
        else
            result.first.push_back(id);
    }
    for (const auto& [mark, id] : others) result.second.push_back(id);
    if (seriesOf(a) != seriesOf(b)) result.flags |= 0x1;
    if (first.size() != second.size()) result.flags |= 0x200;
    const int main = db().Get<db_assembly_s>(a)->mainObject, otherMain = db().Get<db_assembly_s>(b)->mainObject;
    if (numberedMark(main) != numberedMark(otherMain)) result.flags |= differences(settings, main, otherMain);
    // The assemblies differ, but no test has said how. If all members found a partner, the
    // difference lies in their arrangement and is told as geometry; otherwise as components.
    if (result.flags == 0) result.flags |= result.first.empty() ? 0x4 : 0x100;
    return true;
}

// Turns a selection into parts and bars, or into assemblies, where a part stands for the one it
// belongs to. Two parts of one assembly list it once, at the place of the first; objects without a
// fitting target are left out.
Ids_t ModelNumbering_i::ToSearchList(std::span<const int> objects, bool assemblies) {
    Ids_t list;
    std::unordered_set<int> listed;
    for (const int id : objects) {
        const store::Object_s* row = db().Find(id);
        const auto* object = recordOf<db_object_s>(row);
        if (!object) continue;
        const int found = !assemblies                ? (row->type == DB_PART || row->type == DB_REBAR ? id : 0)
                          : row->type == DB_ASSEMBLY ? id
                                                     : object->assembly;
        if (found && listed.insert(found).second) list.push_back(found);
    }
    return list;
}

bool ModelNumbering_i::ClearNumbers(std::span<const int> objects) {
    Ids_t ids(objects.begin(), objects.end());
    // Locked objects are left out one by one and the rest is still cleared, unlike in assign. The
    // lock is tested last, so only objects that have a number to lose are asked about.
    std::erase_if(ids, [](int id) { return !positionOf(id) || positionOf(id)->number == 0 || productmodel::RefuseLocked(lockOfMark(id)); });
    if (ids.empty()) return false;
    forgetNumbers(ids);
    tellNumbered();
    return true;
}

int ModelNumbering_i::GivePreliminaryMark(int id) {
    Position_s position;
    // The attribute is only written when there is a position, even an outdated one.
    return GetPosition(id, position) && db().SetAttribute(id, "PRELIM_MARK", Value_t(position.text));
}

// ---- Welds are counted, not compared

int ModelNumbering_i::GetWeldStartNumber() {
    int highest = 0;
    for (const int id : db().Ids(DB_WELDING))
        if (const auto* weld = db().Get<db_weld_s>(id)) highest = std::max(highest, weld->number);
    // A model without welds starts at 1.
    return highest + 1;
}

// Numbers welds in the order of their list. Welds without a number are always handled; old also
// renumbers those that have one, and clear sets all of them to 0.
int ModelNumbering_i::NumberWelds(int start, bool reuse, bool old, bool clear, bool selected) {
    std::vector<int> ids, subs, types;
    if (selected) {
        callbacks().GetSelectionArrays(ids, subs, types);
        ids = Model_i::Get()->WithMembers(ids);
    } else {
        ids = db().Ids(DB_WELDING);
    }
    std::erase_if(ids, [](int id) { return !db().Get<db_weld_s>(id) || productmodel::IsBesideModel(id); });
    const auto changes = [&](const db_weld_s& weld) { return clear || old || weld.number == 0; };
    const std::unordered_set<int> wanted(ids.begin(), ids.end());
    std::set<int> used;
    int highest = 0;
    for (const int id : db().Ids(DB_WELDING)) {
        const auto* weld = db().Get<db_weld_s>(id);
        highest = std::max(highest, weld->number);
        // Collects the numbers that will stay. Those about to be replaced are left out and so
        // become free again.
        if (weld->number && !(wanted.contains(id) && changes(*weld))) used.insert(weld->number);
    }
    int next = std::max(start, 1);
    // New numbers normally continue above the highest one, while reuse fills gaps. With 1, 2 and 5
    // taken and start 1, a new weld gets 6, or 3 with reuse.
    if (!reuse && !old) next = std::max(next, highest + 1);
    for (const int id : ids) {
        db_weld_s weld = *db().Get<db_weld_s>(id);
        if (!changes(weld)) continue;
        while (!clear && used.contains(next)) ++next;
        weld.number = clear ? 0 : next++;
        db().Update(weld);
    }
    return 1;
}

// ---- The series for the settings dialog

int ModelNumbering_i::BeginSeries(db::ModelSaveCallbacks_i*, bool) { return state().open ? 1 : 8; }
unsigned ModelNumbering_i::EndSeries() { return 0; }

bool ModelNumbering_i::GetSeries(std::vector<Series_s>& series) {
    if (!state().open) return false;
    std::map<std::string, unsigned> all;
    for (const int id : objectsOfKind(ASSEMBLIES)) all.emplace(seriesText(seriesOf(id)), 0);
    // Recorded series overwrite the 0 entered above for series found on assemblies, and add those
    // that no assembly uses at present.
    for (const int id : db().Ids(DB_NUMBERING_SERIES))
        if (const auto* record = db().Get<db_numbering_s>(id); record && record->kind == ASSEMBLIES)
            all[seriesText({ASSEMBLIES, record->prefix, record->start})] = record->family;
    series.clear();
    for (const auto& [name, flags] : all) series.push_back({name, flags});
    return true;
}

int ModelNumbering_i::StoreSeries(const std::vector<Series_s>& series, db::ModelSaveCallbacks_i*, bool, unsigned& flags) {
    flags = 0;
    if (!state().open) return 8;
    for (const Series_s& one : series) {
        // The last slash separates the start number, so a prefix may contain slashes itself:
        // "A/B/10" is prefix "A/B" with start 10. A name without a slash is skipped.
        const size_t slash = one.name.rfind('/');
        if (slash == std::string::npos) continue;
        setFamilyFlags({ASSEMBLIES, one.name.substr(0, slash), std::atoi(one.name.c_str() + slash + 1)}, one.flags);
    }
    // One commit after the loop makes the whole table a single step in the journal.
    db().Journal().Commit("numbering series");
    return 1;
}

}  // namespace model
